// Listening for music and noise in a recording that was opened.
#include "engine/operations/detector_operations.h"

#include "core/values/new_id.h"
#include "engine/detectors/detectors.h"
#include "engine/listening/sound.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

constexpr uint32_t kRecording = 1;  ///< the number of its sound

ApiNoiseReport reportOf(const listening::NoiseLevels& noise) {
  const float below = noise.soundDb - noise.noiseDb;
  return {.flag = noise.isHeard(),
          .value1 = noise.noiseDb,
          .value2 = noise.soundDb,
          .value3 = below,
          .verdict = noise.isHeard() ? QStringLiteral("Steady noise %1 dB below the sound").arg(qRound(below))
                                     : QStringLiteral("No steady noise")};
}

constexpr uint64_t kStep = listening::kMusicStep;  ///< ends of music are known no better
constexpr uint64_t kMargin = kWorkingRate / 10;    ///< in which a word may have begun, or may not have ended
constexpr uint64_t kLongMargin = 3 * kMargin;      ///< in which a word may fade away

/// Where the recording has no word yet, and no more, less the half second in which a voice may be heard
/// still. Nobody speaks there, whatever the music sounds like.
std::vector<PlaceRange> wordlessEnds(const Stretches<uint32_t>& spoken, PlaceRange recording) {
  if (spoken.isEmpty()) return {};
  const PlaceRange first = spoken.all().front().range, last = spoken.all().back().range;
  return {{recording.start, std::max(recording.start, first.start - kStep)},
          {std::min(recording.end, last.end + kStep), recording.end}};
}

/// By ear, a few words beside long music are music. The text knows better, but it has words that were heard
/// in music, too: a short one now and then, with nothing behind it.
void leaveOutSpeech(const Stretches<uint32_t>& spoken, PlaceRange music, PlaceRange alone,
                    std::vector<PlaceRange>& parts) {
  constexpr uint32_t kFewLetters = 5;
  constexpr uint64_t kShortestWord = kWorkingRate / 5;
  const auto add = [&](SoundPlace end) {
    if (alone.start + listening::kShortestAlone <= end + kStep) parts.push_back({alone.start, end});
  };
  const PlaceRange known = music.within(alone);
  for (const auto& [words, letters] : spoken.in({alone.start - kLongMargin, alone.end + kMargin})) {
    const bool isBeside = words.start <= known.start + kStep || words.end + kStep >= known.end;
    if (isBeside ? words.frames() < kShortestWord : letters <= kFewLetters) continue;
    add(std::min(alone.end, words.start - kMargin));
    alone.start = std::max(alone.start, words.end + kLongMargin);
  }
  add(alone.end);
}

/// By ear, nobody can tell music from a voice that begins where it ends: about a second is left in doubt. The
/// words can. Music without one up to its end is heard by itself to the end, and isn't under the voice.
void settleDoubt(const Stretches<uint32_t>& spoken, PlaceRange recording, PlaceRange& music,
                 PlaceRange& alone) {
  constexpr uint64_t kDoubt = 2 * kWorkingRate;
  if (alone.end < music.end && music.end - alone.end <= kDoubt) {
    const PlaceRange pause = spoken.gapAt(alone.end, recording);
    if (pause.frames() > 0 && pause.end + kStep >= music.end) {
      if (pause.end < recording.end)
        music.end = std::max(alone.end, std::min(music.end, pause.end - kMargin));
      alone.end = music.end;
    }
  }
  if (music.start < alone.start && alone.start - music.start <= kDoubt) {
    const PlaceRange pause = spoken.gapAt(alone.start - 1, recording);
    if (pause.frames() > 0 && pause.start <= music.start + kStep) {
      if (pause.start > recording.start)
        music.start = std::min(alone.start, std::max(music.start, pause.start + kLongMargin));
      alone.start = music.start;
    }
  }
}

/// In turn with the edits.
void use(Project& project, const Detected& detected) {
  std::vector<PlaceRange> music, alone;
  const auto placesOf = [](const listening::Range& range) {
    return PlaceRange{placeIn(kRecording, uint64_t(range.start)), placeIn(kRecording, uint64_t(range.end))};
  };
  for (const listening::Finding& found : detected.music) music.push_back(placesOf(found.range));
  const EditorState& state = project.editor().state();
  const PlaceRange recording = {placeIn(kRecording, 0),
                                placeIn(kRecording, state.material->source(kRecording).frames)};
  const Stretches<uint32_t> spoken = spokenIn(state.original, *state.material);
  for (const listening::Range& found : detected.musicAlone) {
    const PlaceRange range = placesOf(found);
    const auto under = std::ranges::find_if(
        music, [&](const PlaceRange& whole) { return whole.within(range).frames() > 0; });
    leaveOutSpeech(spoken, under == music.end() ? range : *under, range, alone);
  }
  for (const PlaceRange& end : wordlessEnds(spoken, recording)) {
    for (const PlaceRange& range : music) {
      const PlaceRange there = range.within(end);
      if (there.frames() >= uint64_t(listening::kShortestAlone)) alone.push_back(there);
    }
  }
  for (PlaceRange& range : music) {
    for (PlaceRange& part : alone)
      if (part.within(range).frames() > 0) settleDoubt(spoken, recording, range, part);
  }
  project.note([&](Editor& editor) { editor.setMusic(kRecording, music, alone); });
  project.noiseReport() = reportOf(detected.noise);
}

/// None on a full disk: the findings hold, and the next opening listens again.
std::optional<SavedFile> save(const Detected& detected, uint64_t frames,
                              const std::filesystem::path& folder) {
  const QString id = newId();
  const auto path = folder / (id.toStdString() + ".bin");
  try {
    std::filesystem::create_directories(folder);
    replaceFile(path, encodeDetected(detected, frames).toStdString());
  } catch (const std::exception&) {
    return std::nullopt;
  }
  return SavedFile{id, SavedFileType::detectorState, QString::fromStdString(textOf(path)), std::nullopt};
}

/// Goes with its file, unless somebody takes that.
struct UntakenFile {
  explicit UntakenFile(std::optional<SavedFile> file) : file(std::move(file)) {}
  ~UntakenFile() {
    std::error_code failure;
    if (file) std::filesystem::remove(pathOf(file->path), failure);
  }
  UntakenFile(const UntakenFile&) = delete;

  std::optional<SavedFile> file;
};

std::optional<Detected> storedFindings(const DetectorStart& start, uint64_t frames) {
  if (!start.stateFile || !std::filesystem::exists(*start.stateFile)) return std::nullopt;
  return decodeDetected(QByteArray::fromStdString(readFile(*start.stateFile)), digestOf(start.model), frames);
}

/// Any thread: beside the edits.
void listen(std::weak_ptr<Project> weak, const DetectorStart& start, std::shared_ptr<const WavReader> sound,
            const std::filesystem::path& folder) {
  const auto project = weak.lock();
  if (!project) return;
  const auto run = project->detectors().begin([=] { listen(weak, start, sound, folder); });
  const auto work = [=] {
    const auto inTurnWithEdits = [&](std::function<void(Project&)> finish) {
      if (const auto open = weak.lock()) {
        EngineDispatch::instance().lanes().run(Lane::Ordered, open, [=] {
          if (!run->isCancelled()) finish(*open);
        });
      }
    };
    try {
      const listening::RecordedSound recording(sound);
      const auto stored = storedFindings(start, sound->frames());
      const Detected detected = stored ? *stored : detect(recording, start.model, start.music, *run);
      const auto saved =
          std::make_shared<UntakenFile>(stored ? std::nullopt : save(detected, sound->frames(), folder));
      inTurnWithEdits([=](Project& open) {
        use(open, detected);
        open.detectors().finish(run, DetectorRunResult{.savedFile = std::exchange(saved->file, {}),
                                                       .recordingId = start.recordingId});
      });
    } catch (const std::exception&) {  // The recording can be edited without them.
      inTurnWithEdits([=](Project& open) { open.detectors().fail(run); });
    }
    if (const auto open = weak.lock()) open->detectors().stopped();
  };
  EngineDispatch::instance().lanes().run(Lane::Pool, nullptr, work);
}

}  // namespace

void startDetectors(const std::shared_ptr<Project>& project, const DetectorStart& start) {
  if (start.model.empty()) return project->detectors().cancel();
  listen(project, start, project->editor().state().material->source(kRecording).sound,
         project->place().folder);
}

namespace {

void fillInDetectors(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<musicDetectionPending>(Lane::Immediate,
                                   [](Project& project) { return project.detectors().isPending(); });
  engine.on<getMusicDetectionProgress>(Lane::Immediate,
                                       [](Project& project) { return project.detectors().fraction(); });
  engine.on<awaitDetectors>(Lane::Immediate,
                            [](Project& project, Reply<std::optional<DetectorRunResult>> reply) {
                              project.detectors().whenDone([=](const auto& result) { reply(result); });
                            });
  engine.on<quiesceDetectors>(
      Lane::Immediate, [](const std::shared_ptr<Project>& project, quint32 timeoutMs, Reply<bool> reply) {
        project->detectors().interrupt();
        inPool(reply,
               [=] { reply(project->detectors().waitUntilStopped(std::chrono::milliseconds(timeoutMs))); });
      });
  engine.on<getNoiseReport>(Lane::Ordered, [](Project& project) { return project.noiseReport(); });
}
ENGINE_OPERATIONS(fillInDetectors)

}  // namespace

}  // namespace engine
