/*
 * Reads, previews and commits a volume level for whatever a LevelTarget names. rowOf picks a Row
 * of three functions by the target's kind, and LevelTable calls the one it needs with the current
 * scope. Some levels belong to things with an id, others to a layer or a stretch of time; the rows
 * hide that difference from callers. A preview returns nothing to wait for, while a commit yields
 * an EditResult.
 */
#include "app/state/editor_page/level_table.h"

#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/levels.h"

namespace {

using Editing = TranscriptEditCubit;

// Read takes scope and target by value because some rows are coroutines, whose parameters must
// last beyond the first wait. Preview and commit hand their arguments on at once and get by with
// references.
struct Row {
  Task<std::optional<Decibels>> (*read)(Editing& editing, EditScope scope, LevelTarget target);
  void (*preview)(Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level);
  Task<EditResult> (*commit)(Editing& editing, const EditScope& scope, const LevelTarget& target,
                             Decibels level);
};

/// Of something that the engine knows by its id.
template <auto controller, auto read, auto preview, auto commit>
constexpr Row rowById{
    [](Editing& editing, EditScope scope, LevelTarget target) -> Task<std::optional<Decibels>> {
      // Two member pointers in a row: the first fetches the controller, the second is called on
      // it. For kSpeaker this comes to editing.levels().getSpeakerGain(scope, target.id).
      co_return co_await ((editing.*controller)().*read)(scope, target.id);
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      ((editing.*controller)().*preview)(scope, target.id, level);
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      // Returns the controller's task without awaiting it, so no second coroutine is needed.
      return ((editing.*controller)().*commit)(scope, target.id, level);
    }};

const Row kSpeaker =
    rowById<&Editing::levels, &Levels::getSpeakerGain, &Levels::setSpeakerGainLive, &Levels::setSpeakerGain>;
// Serves music clips and, through kNoiseRange, also sections of the noise, which are addressed by
// id in the same way.
const Row kSeparatedClip =
    rowById<&Editing::clips, &Clips::getClipGainDb, &Clips::setClipGainDbLive, &Clips::setClipGainDb>;
const Row kBackgroundClip = rowById<&Editing::clips, &Clips::getBackgroundClipGainDb,
                                    &Clips::setBackgroundClipGainDbLive, &Clips::setBackgroundClipGainDb>;

const Row kAllNoise{[](Editing& editing, EditScope, LevelTarget) -> Task<std::optional<Decibels>> {
                      // One value for the whole layer, kept in the state, so the engine isn't
                      // asked. It is a coroutine merely to fit the signature of read.
                      co_return Decibels{editing.state().sound.background.backgroundNoiseGlobalDb};
                    },
                    [](Editing& editing, const EditScope& scope, const LevelTarget&, Decibels level) {
                      editing.levels().setBackgroundNoiseGlobalDbLive(scope, level);
                    },
                    [](Editing& editing, const EditScope& scope, const LevelTarget&, Decibels level) {
                      return editing.levels().setBackgroundNoiseGlobalDb(scope, level);
                    }};

/// The section of the noise that a target names, or in which its range lies.
const ApiBackgroundNoiseSection* sectionOf(Editing& editing, const LevelTarget& target) {
  // A matching id wins at once, even over an enclosing section found earlier; without one, the
  // last section that encloses the range is taken. With sections 0–10 and 10–20, a range of 12–15
  // gives the second, and 8–12 gives null because neither holds it whole. The pointer leads into
  // the state and must not be kept across a change or a wait.
  const ApiBackgroundNoiseSection* around = nullptr;
  for (const ApiBackgroundNoiseSection& section : editing.state().sound.background.backgroundNoiseSections) {
    if (section.id == target.id) return &section;
    if (section.start <= target.range.start.count() && section.end >= target.range.end.count())
      around = &section;
  }
  return around;
}
/// A named section gets its level as a whole: its range in milliseconds would leave splinters beside it.
bool isSection(Editing& editing, const LevelTarget& target) {
  const ApiBackgroundNoiseSection* section = sectionOf(editing, target);
  // Finding a section isn't enough, as it may just surround the range; the id decides whether the
  // target names it.
  return section && section->id == target.id;
}

const Row kNoiseRange{
    [](Editing& editing, EditScope, LevelTarget target) -> Task<std::optional<Decibels>> {
      const ApiBackgroundNoiseSection* section = sectionOf(editing, target);
      // Outside the sections the noise has its global level. The pointer is used before any wait,
      // while the state it leads into is unchanged.
      co_return Decibels{section ? section->gainDb
                                 : editing.state().sound.background.backgroundNoiseGlobalDb};
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      // The section's id goes to the clip row, which changes it whole. A target without a section
      // of its own gets its level by range.
      if (isSection(editing, target)) return kSeparatedClip.preview(editing, scope, target, level);
      editing.levels().setBackgroundNoiseRangeDbLive(scope, target.range, level);
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      // Must choose as the preview does, or the level that is saved would cover another stretch
      // than the one just heard.
      return isSection(editing, target)
                 ? kSeparatedClip.commit(editing, scope, target, level)
                 : editing.levels().setBackgroundNoiseRangeDb(scope, target.range, level);
    }};

const Row kSpeechOrMusicRange{
    [](Editing& editing, EditScope scope, LevelTarget target) {
      return editing.levels().getRangeDb(scope, target.layer, target.range);
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      editing.levels().setRangeDbLive(scope, target.layer, target.range, level);
    },
    [](Editing& editing, const EditScope& scope, const LevelTarget& target, Decibels level) {
      return editing.levels().setRangeDb(scope, target.layer, target.range, level);
    }};

// The rows are constants of the file, so the reference stays valid while a task waits.
const Row& rowOf(const LevelTarget& target) {
  switch (target.kind) {
    case LevelTarget::Speaker:
      return kSpeaker;
    case LevelTarget::MusicClip:
      return kSeparatedClip;
    case LevelTarget::BackgroundClip:
      return kBackgroundClip;
    case LevelTarget::NoiseLayer:
      return kAllNoise;
    case LevelTarget::LayerRange:
      break;
  }
  // Noise has a row of its own because its ranges may be sections with an id and fall back to the
  // global level.
  return target.layer == VolumeLayer::Noise ? kNoiseRange : kSpeechOrMusicRange;
}

}  // namespace

Task<std::optional<Decibels>> LevelTable::read(LevelTarget target) const {
  // A copy in the coroutine's frame, so the read needn't reach through this object again once it
  // has started.
  const auto editing = editing_;
  try {
    // Cancelling is an ordinary end and is passed over in silence; other exceptions are logged.
    // Both lead to nullopt, so a caller can't tell them apart from a level that isn't there.
    co_return co_await rowOf(target).read(*editing, editing->scope(), target);
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("A level couldn't be read"), error);
  }
  co_return std::nullopt;
}

void LevelTable::preview(const LevelTarget& target, Decibels level) const {
  rowOf(target).preview(*editing_, editing_->scope(), target, level);
}

// Not a coroutine: the row's task goes straight to the caller, and so does an exception that comes
// out when it is awaited.
Task<EditResult> LevelTable::commit(const LevelTarget& target, Decibels level) const {
  return rowOf(target).commit(*editing_, editing_->scope(), target, level);
}
