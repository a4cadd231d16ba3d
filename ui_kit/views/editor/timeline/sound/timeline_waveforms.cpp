/*
 * Keeps the waveform slots for what the timeline shows, one line for the recording and one for
 * each clip sound. show() compares the view with what was last asked for and starts a coroutine
 * for the recording or the clips if too little is left. Each of the two runs at most once at a
 * time: requests made meanwhile leave a flag or a queue entry that its loop picks up. Slots are
 * replaced only when a result arrives, so old ones stay visible until then.
 */
#include "ui_kit/views/editor/timeline/sound/timeline_waveforms.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int clipTiles = 32;
/// How much is asked for on each side of the view, in views, and how much of that must be left before more is
/// asked for.
constexpr double askedMargin = 0.75, neededMargin = 0.25;

bool has(const std::vector<TimelineWaveformSlot>& slots, TimelineWaveformStatus status) {
  return std::ranges::find(slots, status, &TimelineWaveformSlot::status) != slots.end();
}
// Failed slots count as missing too, so they are asked for again when more has been computed.
bool isComplete(const std::vector<TimelineWaveformSlot>& slots) {
  return !has(slots, TimelineWaveformStatus::Pending) && !has(slots, TimelineWaveformStatus::Failed);
}

// If the two don't meet, the end comes before the start, so callers have to test the result for
// being empty.
TimeRange cut(const TimeRange& range, const TimeRange& to) {
  return {std::max(range.start, to.start), std::min(range.end, to.end)};
}

}  // namespace

TimelineWaveforms::TimelineWaveforms(TimelineDelegate* delegate, std::shared_ptr<TimelineSource> source,
                                     Clock& clock)
    : source_(std::move(source)), clock_(clock), gainChanges_(clock, 80ms, [this](int) { hearAgain(); }) {
  connect(delegate, &TimelineDelegate::waveformCacheChanged, this, &TimelineWaveforms::moreComputed);
  // The value means nothing. The throttle only keeps a quick row of changes from loading the
  // recording each time.
  connect(delegate, &TimelineDelegate::waveformsOutdated, this, [this] { gainChanges_.set(0); });
}

void TimelineWaveforms::close() {
  CubitBase::close();
  poll_.reset();
  recording_.tiles.clear();
  clipLines_.clear();
  clipsWanted_.clear();
}

WaveformResolver TimelineWaveforms::resolverOf(TimelineSound sound) const {
  // This holds the source itself and not `this`, so the resolver doesn't depend on the object.
  return [source = source_, sound](TimeRange window, int bucketCount) {
    return source->loadWaveform(sound, window, bucketCount);
  };
}

void TimelineWaveforms::show(const TimelineGeometry& geometry, const std::vector<const ClipPiece*>& clips) {
  geometry_ = geometry;
  if (isClosed() || geometry.isEmpty()) return;
  // With a view from 200 to 300 s, 125 to 375 s is asked for. The view can then move 50 s either
  // way before the needed 25 s on each side run out.
  if (!recording_.covers(geometry.visible(neededMargin), geometry.pixelsPerSecond)) askForRecording();

  clipsInView_.clear();
  std::unordered_map<QString, std::unique_ptr<Line>> kept;
  for (const ClipPiece* piece : clips) {
    const QString& id = piece->sound.id;
    // Pieces with the same sound share one line, and the first of them decides which clip it is
    // asked for.
    if (piece->isOnlyDetected() || kept.contains(id)) continue;
    auto& line = clipLines_[id];
    kept.emplace(id, line ? std::move(line) : std::make_unique<Line>(clipTiles));
    clipsInView_.push_back({piece->sound, piece->clip});
  }
  // Lines still in view were moved over with their tiles and slots. The rest go away here, so the
  // pending ones are counted anew.
  clipLines_ = std::move(kept);
  pendingClips_ =
      int(std::ranges::count_if(clipLines_, [](const auto& line) { return line.second->isPending; }));
  askForClips();
}

// The recording

void TimelineWaveforms::askForRecording() {
  if (isClosed()) return;
  // A running load sees this flag after its current wait and goes round once more with the newest
  // geometry.
  recordingWanted_ = true;
  if (!recordingLoads_) launch(loadRecording(), "loading the timeline's waveform");
}

Task<> TimelineWaveforms::loadRecording() {
  auto self = alive(this);
  recordingLoads_ = true;
  while (std::exchange(recordingWanted_, false) && !isClosed() && !geometry_.isEmpty() && source_->isOpen()) {
    // Only the tiles go. The slots stay, so the old waveform shows until the new one is there.
    if (std::exchange(recordingStale_, false)) recording_.tiles.clear();
    recording_.ask(geometry_.visible(askedMargin), geometry_.pixelsPerSecond);
    const auto result =
        co_await recording_.tiles.getForRange(resolverOf({}), recording_.asked, recording_.density);
    if (isClosed()) break;
    if (result.overtaken || result.slots.empty()) continue;
    recording_.isComplete = isComplete(result.slots);
    // Nothing was fetched and the slots are the same, so there is nothing to repaint.
    if (!result.fetched && result.slots == recording_.slots.items()) continue;
    recording_.slots = result.slots;
    Q_EMIT recordingChanged();
  }
  recordingLoads_ = false;
}

// Clips

void TimelineWaveforms::askForClips() {
  // The queue is built from scratch, so clips that have left the view are no longer waited for.
  clipsWanted_.clear();
  for (const Wanted& clip : clipsInView_) {
    const Line& line = *clipLines_.at(clip.sound.id);
    const TimeRange needed = cut(geometry_.visible(neededMargin), clip.clip);
    if (needed.isEmpty() || line.covers(needed, geometry_.pixelsPerSecond, clip.clip)) continue;
    clipsWanted_.push_back({clip.sound, clip.clip, cut(geometry_.visible(askedMargin), clip.clip)});
  }
  if (!clipsWanted_.empty() && !clipsLoad_) launch(loadClips(), "loading the waveforms of clips");
}

Task<> TimelineWaveforms::loadClips() {
  auto self = alive(this);
  clipsLoad_ = true;
  while (!clipsWanted_.empty() && source_->isOpen()) {
    const Wanted wanted = clipsWanted_.front();
    clipsWanted_.pop_front();
    const double density = geometry_.pixelsPerSecond;
    const auto known = clipLines_.find(wanted.sound.id);
    if (known == clipLines_.end()) continue;
    // Noted before the wait, so that askForClips() doesn't queue the same window again meanwhile.
    known->second->ask(wanted.window, density, wanted.clip);
    const auto result = co_await known->second->tiles.getForRange(resolverOf(wanted.sound), wanted.window,
                                                                  density, wanted.clip);
    // Looked up again, because show() may have replaced the map during the wait and close() may
    // have emptied it.
    const auto line = clipLines_.find(wanted.sound.id);
    if (isClosed() || line == clipLines_.end() || result.overtaken) continue;
    line->second->isComplete = isComplete(result.slots);
    // The line's old share is taken out before the new one goes in, so one that stays pending
    // still counts once.
    pendingClips_ -= line->second->isPending;
    pendingClips_ += line->second->isPending = has(result.slots, TimelineWaveformStatus::Pending);
    line->second->slots = result.slots;
    line->second->source = wanted.clip;
    Q_EMIT clipsChanged();
  }
  clipsLoad_ = false;
}

TimelineWaveforms::ClipWaveform TimelineWaveforms::clip(const ClipPiece& piece) const {
  const auto known = clipLines_.find(piece.sound.id);
  if (known == clipLines_.end()) return {};
  const Line& line = *known->second;
  // What was moved takes its waveform along, also while it is in the hand; what is trimmed keeps it in place.
  const auto movedBy = [](const TimeRange& from, const TimeRange& to) {
    const bool keepsLength = std::chrono::abs(from.length() - to.length()) < Seconds(0.001);
    return keepsLength ? to.start - from.start : Seconds(0);
  };
  // Say the slots came for a clip at 10 to 20 s that now lies at 15 to 25 s and is held at 18 to
  // 28 s: the shift is 5 + 3 = 8 s. Trimmed to 12 to 20 s, its length differs and the shift is 0.
  return {line.slots, movedBy(line.source, piece.clip) + movedBy(piece.clip, piece.span)};
}

// Changes

void TimelineWaveforms::soundChanged() {
  recording_.tiles.clear();
  // forget() sets the density to 0, which no geometry with something to show has, so covers()
  // fails and all is asked for again.
  recording_.forget();
  for (auto& [id, line] : clipLines_) {
    line->tiles.clear();
    line->forget();
  }
  if (geometry_.isEmpty()) return;
  askForRecording();
  askForClips();
}

void TimelineWaveforms::hearAgain() {
  recordingStale_ = true;
  askForRecording();
}

void TimelineWaveforms::moreComputed() {
  if (isClosed()) return;
  const bool isWaiting =
      recordingLoads_ || clipsLoad_ || !recording_.isComplete ||
      std::ranges::any_of(clipLines_, [](const auto& line) { return !line.second->isComplete; });
  // Further notices within the 100 ms find the timer set and are answered by the same request.
  if (!poll_ && isWaiting) poll_ = clock_.startTimer(100ms, [this] { askForIncomplete(); });
}

void TimelineWaveforms::askForIncomplete() {
  // Cleared first, since moreComputed() starts no timer while there is one.
  poll_.reset();
  if (recordingLoads_ || !recording_.isComplete) askForRecording();
  for (auto& [id, line] : clipLines_)
    if (!line->isComplete) line->forget();
  askForClips();
}
