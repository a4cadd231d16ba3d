// Finding the breaths of a recording, and how they are heard.
#include <cmath>
#include <set>

#include "bridge/wire/engine_failures.h"
#include "engine/edit/sound/edit_sound.h"
#include "engine/listening/breaths.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

// Both the stepping of one breath and the custom level are clamped between this and 0 dB, so no
// gain set here is louder than the recording.
constexpr float kDeepestDb = -30;
constexpr float kReducedDb = -12;
constexpr float kVolumeStepDb = 6;
// Lengths count frames of the sound; the constants give them in milliseconds. The step is larger
// than the least length that a shortened breath keeps.
constexpr uint32_t kLengthStep = 100 * kFramesPerMillisecond;
constexpr uint32_t kShortest = 80 * kFramesPerMillisecond;
constexpr uint32_t kShortestGap = 150 * kFramesPerMillisecond;

// The names that setBreathReduction takes. The name "custom" is left out on purpose: it comes with
// a gain and a confidence of its own through setBreathReductionCustom.
const std::map<QString, float> kLevels = {{QStringLiteral("off"), 0.0f},
                                          {QStringLiteral("light"), -6.0f},
                                          {QStringLiteral("medium"), -12.0f},
                                          {QStringLiteral("strong"), -20.0f}};

using Gaps = std::map<uint32_t, std::vector<PlaceRange>>;  ///< by the number of the sound

/// The pauses between the words as they were recorded, outside the music. A sound without words has none.
Gaps recordedGaps(const EditorState& state) {
  // Walks the original, not the edited list, so cuts made since don't change what is scanned.
  Gaps gaps;
  std::set<uint32_t> spoken;
  state.original.forEach(0, state.original.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.source == 0 || unit.is(kImported)) return;
    // The entry is made before the kind of the unit is known, so a spoken sound without any usable
    // pause is still listed, with no ranges. Without it, a scan would leave no trace of that
    // sound.
    std::vector<PlaceRange>& ofSource = gaps[unit.source];
    if (!unit.is(kSilence)) {
      spoken.insert(unit.source);
    } else if (unit.recordedFrames() >= kShortestGap) {
      const PlaceRange pause = soundOf(unit);
      std::ranges::copy(outside({&pause, 1}, state.parts->music), back_inserter(ofSource));
    }
  });
  // Taking out the music can leave pieces that are too short. A pause of 400 ms with music from
  // 100 to 300 ms leaves two pieces of 100 ms, and both go, as they are under 150 ms.
  for (auto& [source, ranges] : gaps)
    std::erase_if(ranges, [](const PlaceRange& range) { return range.frames() < kShortestGap; });
  // Whether a sound has words is known only after the whole walk, as its first units may be
  // silence.
  std::erase_if(gaps, [&](const auto& ofSource) { return !spoken.contains(ofSource.first); });
  return gaps;
}

// Compares the sounds alone, not their breaths: a sound whose scan found nothing has an empty
// entry in the findings and isn't scanned again. A spoken sound added later has no entry, which
// makes a new scan due.
bool isScanNeeded(const Editor& editor) {
  const FoundBreaths& found = *editor.state().breaths;
  return std::ranges::any_of(recordedGaps(editor.state()),
                             [&](const auto& gaps) { return !found.contains(gaps.first); });
}

/// What a scan reads, taken in turn with the edits.
struct Scan {
  // Shared, so the sounds stay alive while the search runs, whatever the edits do to the state
  // meanwhile.
  std::shared_ptr<const Material> material;
  Gaps gaps;
};

// Gathers the candidates of all gaps of a sound and only then lets the model judge them together.
// Each gap is one step of progress and one chance to cancel.
FoundBreaths findBreaths(const Scan& scan, const listening::BreathModel& model, Job& job) {
  // A cut or a change of gain beside a word fades within the pause.
  constexpr int64_t kMargin = 2 * kFadeFrames;
  uint64_t total = 0;
  for (const auto& [source, gaps] : scan.gaps) total += gaps.size();
  job.expect(total);
  FoundBreaths found;
  for (const auto& [source, gaps] : scan.gaps) {
    // Creates the entry even if the sound can't be read or has no breath; isScanNeeded relies on
    // that.
    std::vector<Breath>& breaths = found[source];
    std::vector<listening::BreathCandidate> candidates;
    const auto& sound = scan.material->source(source).sound;
    if (!sound) continue;
    const listening::RecordedSound recorded(sound);
    for (const PlaceRange& gap : gaps) {
      job.throwIfCancelled(kBreathScanCancelled);
      // Gaps are places in a numbering shared by all sounds. Taking off the place of frame 0 gives
      // the frames within this sound, which is what the listening code and the stored breaths
      // count in.
      const auto start = int64_t(gap.start - placeIn(source, 0));
      const listening::Range range = {start, start + int64_t(gap.frames())};
      for (listening::BreathCandidate& candidate : listening::breathCandidates(recorded, range)) {
        // With a margin of 100 frames, a candidate from 50 to 900 in a gap from 0 to 1000 becomes
        // 100 to 900. One that lies wholly within a margin ends before it starts, and the check
        // below drops it.
        candidate.range = {std::max(candidate.range.start, range.start + kMargin),
                           std::min(candidate.range.end, range.end - kMargin)};
        if (candidate.range.frames() > 0) candidates.push_back(std::move(candidate));
      }
      job.advance(1);
    }
    for (const auto& [range, confidence] : listening::findBreaths(candidates, model))
      breaths.push_back({uint32_t(range.start), uint32_t(range.end), confidence});
  }
  return found;
}

/// Each copy of a sound has breaths of its own.
QString sourceOf(const Material& material, const BreathPlace& place) {
  // The number of a sound also tells which copy it is: the quotient is 0 for the first and counts
  // up from there.
  const uint32_t copy = place.source / kMostSounds;
  return material.source(place.source).id + (copy == 0 ? QString() : u'+' + QString::number(copy));
}

// Copy 2 of the sound "a" with a breath at frame 48000 gives "a+2:48000". The start is the one in
// the recording, so the id holds when edits move the breath. placeOf compares with the same text,
// so both must be built here.
QString eventId(const Material& material, const BreathPlace& place) {
  return sourceOf(material, place) + u':' + QString::number(place.breath.start);
}

// Lists either the breaths that are heard or those that are removed, never both. What each one
// allows is worked out here, and must agree with what apply does with the action.
WireList<ApiBreathOccurrence> breathsOf(const Snapshot& edit, bool isRemoved) {
  static const QString kChanged = QStringLiteral("Another edit has changed this breath");
  static const QString kTooShort = QStringLiteral("This breath can't get any shorter");
  const BreathMix& mix = *edit.mix->breaths;
  WireList<ApiBreathOccurrence> breaths;
  for (const BreathPlace& place : placesOfBreaths(edit.list, *edit.breaths)) {
    // A removed breath is still a place, with no frames left.
    if ((place.frames == 0) != isRemoved) continue;
    // Treatments are kept by sound and recorded start. A breath without one follows the level
    // alone.
    const auto own = mix.treatments.find({place.source, place.breath.start});
    const auto treatment = own == mix.treatments.end() ? BreathMix::Treatment() : own->second;
    const bool canCut = place.isWhole && !place.isPending;
    ApiBreathOccurrence breath = {
        .stateIndex = place.first,
        .unitId = place.unitId,
        .start = secondsOf(place.breath.start),
        .end = secondsOf(place.breath.end),
        .timelineStart = secondsOf(place.timelineStart),
        .durationMs = millisecondsOf(place.frames),
        .confidence = place.breath.confidence,
        .source = sourceOf(*edit.material, place),
        .eventId = eventId(*edit.material, place),
        .review = place.breath.isLikely() ? QStringLiteral("likely") : QStringLiteral("needs_review"),
        .gated = place.breath.isLikely()};
    // The gain as it is heard, be it from the level or from a treatment. apply steps from the same
    // value.
    breath.gainDb = mix.gainOf(place.source, place.breath);
    // Frames missing from a breath that isn't whole are the work of another edit, and don't count
    // as shortening.
    breath.lengthChanged = place.isWhole && place.missingFrames() > 0;
    breath.shortenedMs = breath.lengthChanged ? millisecondsOf(place.missingFrames()) : 0;
    breath.volumeChanged = treatment.gainDb.has_value();
    breath.keepShown = treatment.isKept;
    // The order decides. A breath turned down by the level alone is "reduce" as well; "original"
    // needs a gain of its own that doesn't lower it, such as 0 dB set against the level "medium".
    breath.treatment = isRemoved                                   ? QStringLiteral("remove")
                       : treatment.isKept                          ? QStringLiteral("keep")
                       : breath.gainDb < 0 || breath.lengthChanged ? QStringLiteral("reduce")
                       : breath.volumeChanged                      ? QStringLiteral("original")
                                                                   : QStringLiteral("untreated");
    // These stay possible when another edit has cut into the breath: "reduce" changes only the
    // gain, and "keep" leaves the length of a part as it is.
    breath.canKeep = breath.canReduce = !isRemoved;
    breath.canRemove = !isRemoved && canCut;
    // At exactly 80 ms "reduce_length" would change nothing, hence the strict comparison.
    breath.canShorten = !isRemoved && canCut && place.frames > kShortest;
    if (!canCut) breath.unavailableReason = kChanged;
    if (!breath.canShorten) breath.shortenReason = canCut ? kTooShort : kChanged;
    breaths.append(std::move(breath));
  }
  return breaths;
}

// The unit must match in either case. Given an event id, the index is ignored, since other edits
// may have moved the breath; without one, the index decides.
BreathPlace placeOf(const Editor& editor, quint64 index, quint64 unitId,
                    const std::optional<QString>& event) {
  const Snapshot edit = editor.snapshot();
  for (const BreathPlace& place : placesOfBreaths(edit.list, *edit.breaths)) {
    if (place.unitId == unitId && (event ? eventId(*edit.material, place) == *event : place.first == index))
      return place;
  }
  throw EngineError("This breath is no longer part of the edit");
}

/// What becomes of a breath. `frames` are those that are heard of it.
void apply(const QString& action, const BreathMix& mix, const BreathPlace& place, uint32_t& frames,
           BreathMix::Treatment& treatment) {
  // The most that an action can bring back. For a breath that isn't whole this is its present
  // length, so no action here undoes another edit's cut.
  const uint32_t all = place.isWhole ? place.allFrames() : place.frames;
  const float gainDb = mix.gainOf(place.source, place.breath);
  // Starts from the gain that is heard, not from the breath's own: under a level of -12 dB the
  // first step up gives -6. From -28, a step down stops at -30.
  const auto louder = [&](float stepDb) { return std::clamp(gainDb + stepDb, kDeepestDb, 0.0f); };
  if (action == u"keep") {
    // Replaces the whole treatment, so a gain set before is forgotten.
    treatment = {.isKept = true};
    frames = all;
  } else if (action == u"unkeep") {
    treatment.isKept = false;
  } else if (action == u"reduce") {
    treatment = {.gainDb = kReducedDb};
  } else if (action == u"remove") {
    treatment.isKept = false;
    frames = 0;
  } else if (action == u"restore" || action == u"reset") {
    treatment = {};
    // "reset" hands the breath back to the level; "restore" must sound as recorded, so it needs a
    // gain of its own wherever the level would lower it.
    if (action == u"restore" && mix.levelOf(place.breath) != 0) treatment.gainDb = 0;  // As it was recorded.
    frames = all;
  } else if (action == u"reduce_volume") {
    // A new treatment, so the breath is no longer marked as kept.
    treatment = {.gainDb = louder(-kVolumeStepDb)};
  } else if (action == u"increase_volume") {
    treatment = {.gainDb = louder(kVolumeStepDb)};
  } else if (action == u"reset_volume") {
    treatment.gainDb.reset();
  } else if (action == u"reduce_length") {
    treatment.isKept = false;
    // From 300 ms the steps give 200, 100, 80 and then stay. The inner minimum prevents a wrap
    // below zero of the unsigned frames; the outer one keeps a breath of 60 ms from growing to 80.
    frames = std::min(frames, std::max(kShortest, frames - std::min(frames, kLengthStep)));
  } else if (action == u"increase_length") {
    frames = std::min(all, frames + kLengthStep);
  } else if (action == u"reset_length") {
    frames = all;
  } else {
    throw EngineError("A breath can't be treated with \"" + action.toStdString() + "\"");
  }
}

CommittedEdit setLevel(Project& project, quint64 composition, const QString& level, float gainDb,
                       float minConfidence) {
  return project.edit([&](Editor& editor) {
    // The three values change together in one edit. Treatments of single breaths aren't touched
    // and still count.
    return answer(editor, editor.changeBreaths(composition, [&](BreathMix& mix) {
      mix.level = level;
      mix.gainDb = gainDb;
      mix.minConfidence = minConfidence;
    }));
  });
}

void fillInScan(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<breathScanNeeded>(Lane::Ordered, [](Project& project) { return isScanNeeded(project.editor()); });
  engine.on<getBreathScanGeneration>(Lane::Immediate,
                                     [](Project& project) { return project.breathScanGeneration().load(); });
  engine.on<getBreathScanProgress>(
      Lane::Immediate, [](Project& project) { return project.job(Project::Work::BreathScan)->fraction(); });
  engine.on<cancelBreathScan>(Lane::Immediate, [](Project& project, std::optional<quint64> generation) {
    // Without a generation, the present one is meant.
    uint64_t cancelled = generation.value_or(project.breathScanGeneration().load());
    // Only a cancel for the present generation counts. At 4, a cancel of 4 moves it to 5, which
    // stops the scan started with 4; a second, late cancel of 4 finds 5 and does nothing to a
    // newer scan.
    if (project.breathScanGeneration().compare_exchange_strong(cancelled, cancelled + 1))
      project.job(Project::Work::BreathScan)->cancel();
  });
  engine.on<scanBreaths>(Lane::Immediate, [](const std::shared_ptr<Project>& project, const QString& model,
                                             quint64 generation, Reply<WireList<ApiBreathOccurrence>> reply) {
    // The job exists before the scan gets its turn, so progress and cancelling work while it
    // waits.
    const auto job = project->startJob(Project::Work::BreathScan);
    // A cancel that came before the job was there has changed the generation.
    const auto throwIfCancelled = [=] {
      if (generation != project->breathScanGeneration()) throw CancelledError(kBreathScanCancelled);
    };
    inTurn(project, reply, [=] {
      throwIfCancelled();
      if (model.isEmpty()) throw EngineError("Breath detection is not available: its model is not installed");
      const EditorState& state = project->editor().state();
      // The gaps and the material are taken here, in turn with the edits. The search itself must
      // use only this copy, never the editor.
      const auto search = [=, scan = Scan{state.material, recordedGaps(state)}] {
        return findBreaths(scan, listening::BreathModel(pathOf(model)), *job);
      };
      besideEdits(project, reply, search, [=](const FoundBreaths& found) {
        // A cancel may have come after the last gap was searched; its findings must not reach the
        // project.
        throwIfCancelled();
        return project->edit([&](Editor& editor) {
          editor.setBreaths(found);
          return breathsOf(editor.snapshot(), false);
        });
      });
    });
  });
  // They are part of the project file, which goes with the edits.
  engine.on<resetBreathData>(Lane::Immediate, [](const QString&, const WireList<QString>&) {});
}
ENGINE_OPERATIONS(fillInScan)

void fillInTreatments(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getBreaths>(Lane::Ordered,
                        [](Project& project) { return breathsOf(project.editor().snapshot(), false); });
  engine.on<getRemovedBreaths>(Lane::Ordered,
                               [](Project& project) { return breathsOf(project.editor().snapshot(), true); });
  engine.on<getBreathPreset>(Lane::Ordered, [](Project& project) {
    const BreathMix& mix = *project.editor().active().mix->breaths;
    return ApiBreathPreset{mix.level, mix.gainDb, mix.minConfidence};
  });
  engine.on<setBreathReduction>(
      Lane::Ordered, [](Project& project, const QString& level, quint64 composition) {
        const auto known = kLevels.find(level);
        if (known == kLevels.end()) throw EngineError("There is no such breath level");
        // A named level also puts the confidence back to its default, so a threshold from an
        // earlier custom level doesn't linger.
        return setLevel(project, composition, level, known->second, BreathMix().minConfidence);
      });
  engine.on<setBreathReductionCustom>(
      Lane::Ordered, [](Project& project, float gainDb, float minConfidence, quint64 composition) {
        // Must come before the clamping, which would let a NaN through.
        if (!std::isfinite(gainDb) || !std::isfinite(minConfidence))
          throw EngineError("The breath level is not a number");
        // A gain of 6 becomes 0, one of -45 becomes -30, and a confidence of 1.4 becomes 1.
        // getBreathPreset tells these values, not the ones asked for.
        return setLevel(project, composition, QStringLiteral("custom"), std::clamp(gainDb, kDeepestDb, 0.0f),
                        std::clamp(minConfidence, 0.0f, 1.0f));
      });
  engine.on<treatBreath>(
      Lane::Ordered, [](Project& project, quint64 index, quint64 unitId, const QString& action,
                        const std::optional<QString>& event, quint64 composition) {
        return project.edit([&](Editor& editor) {
          const BreathPlace place = placeOf(editor, index, unitId, event);
          const BreathMix& mix = *editor.active().mix->breaths;
          // Starts from the present treatment, as actions like "unkeep" and "reset_length" change
          // only a part of it.
          const auto own = mix.treatments.find({place.source, place.breath.start});
          auto treatment = own == mix.treatments.end() ? BreathMix::Treatment() : own->second;
          uint32_t frames = place.frames;
          // Works on local copies; an unknown action throws before the editor is asked to change
          // anything.
          apply(action, mix, place, frames, treatment);
          return answer(editor, editor.treatBreath(composition, place, frames, treatment));
        });
      });
}
ENGINE_OPERATIONS(fillInTreatments)

}  // namespace

}  // namespace engine
