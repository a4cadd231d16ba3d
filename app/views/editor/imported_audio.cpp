/*
 * Plays, scrubs, adjusts and removes a piece of imported sound, and tracks how far it has played.
 * follow() turns the playhead of the whole recording into a share of the segment, while seeking
 * and scrubbing turn a share back into a time. Changes need a unit of the transcript, which is
 * looked up anew for each of them. setParts() has to come before playing or editing; setSegment()
 * may come earlier, since follow() then does nothing.
 */
#include "app/views/editor/imported_audio.h"

#include "app/state/editing/playback/transport.h"
#include "app/state/editing/sound/clips.h"
#include "core/waiting/finish.h"
#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

namespace {

/// As the timeline writes it.
QString clock(double time) { return TimelineRuler::label(std::llround(time)); }

}  // namespace

void ImportedAudio::setParts(EditorPageParts* parts) {
  parts_ = parts;
  editing_ = parts->editing();
  connect(&editing_->session(), &EditSession::playbackChanged, this, &ImportedAudio::follow);
  playhead_ = editing_->session().playhead().listen([this](const Playhead&) { follow(); });
  follow();
}

void ImportedAudio::setSegment(const TranscriptSegment& segment) {
  segment_ = segment;
  // A scrub under way belonged to the former segment; endScrub() would otherwise seek in the new
  // one.
  scrubbed_.reset();
  follow();
  Q_EMIT changed();
  Q_EMIT progressChanged();  // Another length, even if it has played as far.
}

// Looks at the middle of the segment, clear of the neighbours at its edges, and gives the first
// unit of the imported stretch found there. Nothing when no unit lies there or it wasn't imported;
// the changes below then do nothing.
std::optional<quint32> ImportedAudio::unit() const {
  const TranscriptSnapshot& transcript = editing_->state().transcript;
  if (const auto heard = transcript.indexAt(timeAt(0.5)))
    for (const UnitRange& sound : transcript.importedStretches())
      if (sound.contains(*heard)) return sound.first;
  return std::nullopt;
}

void ImportedAudio::follow() {
  if (!editing_) return;
  const double position = Seconds(editing_->session().playhead().value().position - segment_.start).count();
  // Both ends count as outside. With a start of 30 s and a duration of 10 s, the playhead at 34 s
  // gives 0.4, and at 30 or 40 s it gives 0. A duration of 0 is never inside, so nothing is
  // divided by zero.
  const bool isInside = position > 0 && position < duration();
  const double played = isInside ? position / duration() : 0;
  const bool isPlaying = editing_->state().playback.isPlaying && isInside;
  // While the playhead moves elsewhere, the share stays 0 and no signal is sent.
  if (played == played_ && isPlaying == isPlaying_) return;
  played_ = played;
  isPlaying_ = isPlaying;
  Q_EMIT progressChanged();
}

QString ImportedAudio::name() const { return PageTranscript::nameOfImport(segment_.importFilename); }

QString ImportedAudio::length() const {
  if (!isSeekable()) return {};
  const QString whole = clock(duration());
  // `isPlaying_` is false while another part of the recording plays, so the length then stands
  // alone.
  return isPlaying_ ? clock(duration() * progress()) + " / " + whole : whole;
}

double ImportedAudio::gainDb() const {
  const auto place = unit();
  return place ? double(editing_->state().transcript[*place].gainDb()) : 0;
}

// Playback

void ImportedAudio::seek(double part) {
  if (isSeekable())
    launch(editing_->transport().seekToTime(editing_->scope(), timeAt(part)), "playing imported sound");
}

void ImportedAudio::scrub(double part) {
  if (!isSeekable()) return;
  scrubbed_ = part;
  editing_->transport().scrubToTime(editing_->scope(), timeAt(part));
  Q_EMIT progressChanged();
}

void ImportedAudio::endScrub() {
  // Emptied before seeking, so a second call, or one without a scrub, does nothing.
  const auto part = std::exchange(scrubbed_, std::nullopt);
  if (!part) return;
  seek(*part);
  Q_EMIT progressChanged();
}

// Changes

void ImportedAudio::previewGain(double gainDb) {
  if (const auto place = unit()) editing_->clips().previewUnitGainLive(editing_->scope(), *place, {gainDb});
}
void ImportedAudio::commitGain(double gainDb) {
  if (const auto place = unit())
    launch(finish(editing_->clips().setUnitGainDb(editing_->scope(), *place, {gainDb})),
           "adjusting imported sound");
}
void ImportedAudio::endGainPreview() {
  if (const auto place = unit())
    launch(editing_->clips().endUnitGainPreview(editing_->scope(), *place), "ending a preview");
}

void ImportedAudio::remove() {
  // An index holds only for the present transcript, so the removal gets the unit's id.
  if (const auto place = unit())
    launch(finish(parts_->transcript()->removeImport(UnitId{editing_->state().transcript[*place].id()})),
           "deleting imported sound");
}
