/*
 * Builds the lanes from the tracks in the cubit's state and carries changes by hand back to it. A
 * change is first held in `gains_` or `offsets_`, where update() finds it before the stored value;
 * then it is previewed, or stored by a coroutine that lets go of it once the edit has returned. A
 * slide goes from beginSlide() through slide() to endSlide() or cancelSlide(), and calls for a
 * track other than the sliding one are ignored.
 */
#include "app/views/multitrack/tracks/track_lanes.h"

#include <QPointer>
#include <algorithm>

#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

void TrackLanes::setMultitrack(MultitrackCubit* multitrack) {
  multitrack_ = multitrack;
  connect(multitrack, &CubitBase::stateChanged, this, &TrackLanes::update);
  update();
}

void TrackLanes::update() {
  // Copies, taken before assign() replaces the rows they come from. The whole lane is compared, so
  // a new gain of the active track is told as well.
  const QString activeBefore = activeId();
  const TrackLane before = active();
  std::vector<TrackLane> lanes;
  for (const PreparationTrack& track : multitrack_->state().tracks)
    lanes.push_back({.track = track,
                     .color = colorAt(qsizetype(lanes.size())),
                     .gain = gains_.shown(track.id, track.gain),
                     .offset = offsets_.shown(track.id, track.offset),
                     .storesPoints = storing_.value(track.id) > 0});
  assign(std::move(lanes));
  if (activeId() != activeBefore || active() != before) Q_EMIT activeChanged();
}

QColor TrackLanes::colorAt(qsizetype place) {
  // Neighbours differ as much as they can.
  static constexpr QRgb colors[] = {0xB571D6, 0x59B982, 0xE59533, 0x3BA4D7,
                                    0xDD72BE, 0xF6E26E, 0x54ADA4, 0xBE8B7B};
  // A colour belongs to the place, not to the track: place 9 gets 9 % 8 = 1, the green, and lanes
  // behind a removed one change theirs.
  return QColor(colors[place % std::ssize(colors)]);
}

QStringList TrackLanes::idsIn(int first, int last) const {
  QStringList ids;
  // Places outside the list are cut off: -1 to 10 among three lanes gives all three, and a first
  // behind the last gives none.
  for (int i = std::max(first, 0); i <= std::min(last, rowCount() - 1); i++) ids << rows()[i].track.id;
  return ids;
}

// ---- The active track

TrackLane TrackLanes::active() const {
  if (rows().empty()) return {};
  const auto found = std::ranges::find(rows(), selectedId_, &TrackLane::key);
  // A chosen id without a lane is not forgotten: its track is active again as soon as it is back.
  return found == rows().end() ? rows().front() : *found;
}

QString TrackLanes::activeId() const { return active().track.id; }

void TrackLanes::select(const QString& id) {
  if (std::exchange(selectedId_, id) != id) Q_EMIT activeChanged();
}

// ---- Volume

void TrackLanes::previewGain(const QString& id, double gain) {
  // Held before the cubit hears of it, so that an update() during the preview already shows the
  // new gain.
  gains_.hold(id, gain);
  update();
  multitrack_->preview(id, {.gain = gain});
}

void TrackLanes::commitGain(const QString& id, double gain) { launch(storeGain(id, gain), "setting a gain"); }

// The id is taken by value, because the coroutine can outlive the caller's string.
Task<> TrackLanes::storeGain(QString id, double gain) {
  const QPointer self(this);
  const quint64 change = gains_.hold(id, gain);
  co_await multitrack_->edit(id, {.gain = gain});
  // The lanes can be destroyed during the edit; no member may be touched before this check.
  if (!self) co_return;
  // The number from hold() ties the answer to this very change, not just to the track.
  gains_.answered(id, change);
  update();
}

void TrackLanes::previewPoints(const QString& id, const QList<OrvoVolumePoint>& points) {
  multitrack_->preview(id, {.points = points});
}

void TrackLanes::commitPoints(const QString& id, const QList<OrvoVolumePoint>& points) {
  launch(storePoints(id, points), "setting volume points");
}

Task<> TrackLanes::storePoints(QString id, OrvoVolumePoints points) {
  const QPointer self(this);
  // A count, not a flag: with two edits on their way, the first answer leaves 1 and the lane still
  // says that it stores points.
  storing_[id]++;
  update();
  co_await multitrack_->edit(id, {.points = points});
  if (!self) co_return;
  storing_[id]--;
  update();
}

// ---- Where tracks start

double TrackLanes::slidingOffset() const {
  const auto lane = std::ranges::find(rows(), slidingId_, &TrackLane::key);
  return lane == rows().end() ? 0 : lane->offset;
}

bool TrackLanes::movesTracks() const {
  return !slidingId_.isEmpty() ||
         std::ranges::any_of(rows(), [](const TrackLane& lane) { return lane.offset != lane.track.offset; });
}

void TrackLanes::moved() {
  // The rows come first, because whoever hears slidingChanged reads slidingOffset and movesTracks
  // from them.
  update();
  Q_EMIT slidingChanged();
}

void TrackLanes::beginSlide(const QString& id) {
  slidingId_ = id;
  Q_EMIT slidingChanged();
}

void TrackLanes::slide(const QString& id, double seconds) {
  if (id != slidingId_) return;
  // `seconds` is a step from the start shown now. From 1.5, a step of -2 stops at 0, and a
  // following 0.5 leads to 0.5: the overshoot isn't remembered.
  const double offset = std::max(0.0, slidingOffset() + seconds);
  slide_ = offsets_.hold(id, offset);
  moved();
  multitrack_->preview(id, {.offset = offset});
}

void TrackLanes::endSlide(const QString& id) {
  if (id != slidingId_) return;
  // Read before `slidingId_` is cleared, since slidingOffset() finds the lane by it and would give
  // 0.
  const double offset = slidingOffset();
  const PreparationTrack* track = multitrack_->state().track(id);
  slidingId_.clear();
  // moveTo() holds the same start anew, so the lane stays put while it is stored. A track that is
  // gone or back at its stored start needs no edit, and the hold is just released.
  if (track && offset != track->offset) return moveTo(id, offset);
  offsets_.answered(id, slide_);
  moved();
}

void TrackLanes::cancelSlide(const QString& id) {
  if (id != slidingId_) return;
  slidingId_.clear();
  offsets_.answered(id, slide_);
  moved();
  multitrack_->resetPreview();
}

void TrackLanes::noteProblem(const QString& id, bool hasOne) {
  if (hasOne == problems_.contains(id)) return;
  if (hasOne)
    problems_.insert(id);
  else
    problems_.remove(id);
  Q_EMIT problemsChanged();
}

void TrackLanes::moveTo(const QString& id, double offset) {
  launch(storeOffset(id, offset), "moving a track");
}

Task<> TrackLanes::storeOffset(QString id, double offset) {
  const QPointer self(this);
  const quint64 change = offsets_.hold(id, offset);
  // Shows the new start at once, without waiting for the edit.
  moved();
  co_await multitrack_->edit(id, {.offset = offset});
  if (!self) co_return;
  offsets_.answered(id, change);
  moved();
}

// ---- All tracks, and one less

void TrackLanes::reset() {
  // A start still held would cover the one that the reset brings back.
  offsets_ = {};
  moved();
  multitrack_->resetAdjustments();
}

Task<> TrackLanes::confirmRemoval(QString id) {
  const QPointer self(this);
  // A copy, because `track` points into it and must stay valid whatever happens to the cubit's
  // state.
  const MultitrackState state = multitrack_->state();
  const PreparationTrack* track = state.track(id);
  if (!track) co_return;
  double endOfOthers = 0;
  for (const PreparationTrack& other : state.tracks)
    if (other.id != id) endOfOthers = std::max(endOfOthers, other.offset + other.duration);
  // About 10 microseconds, so that rounding doesn't count as a shorter recording. If the others
  // end at 90 of 100 seconds, a linked recording forbids the removal; if another track ends at 100
  // too, it goes on to the question.
  constexpr double halfASample = 0.5 / 48000;
  if (state.selected && state.selected->recordingId && endOfOthers < state.duration - halfASample) {
    OrvoToast::show(
        QStringLiteral("Mute this track instead to preserve the existing transcript timing."),
        {.type = OrvoToastType::Warning, .title = QStringLiteral("Track sets the recording duration")});
    co_return;
  }
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete track?"),
       .description =
           QStringLiteral("Remove “%1” and its volume curve from this preparation? This cannot be undone "
                          "and clears adjustment history. Your original recording is kept.")
               .arg(track->name),
       .actionText = QStringLiteral("Delete track"),
       .isDestructive = true});
  if (agreed && self) co_await multitrack_->removeTrack(id);
}
