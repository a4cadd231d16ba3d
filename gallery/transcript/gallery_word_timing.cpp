/*
 * Reads a word and its neighbours from the engine into the value the word-timing dialog shows,
 * plays it for trial, and writes the accepted level and times back. The place is an index into a
 * snapshot of the transcript, so the two belong together and are replaced together when a new
 * timing is applied. Stepping moves the index first and then loads again.
 */
#include "gallery/transcript/gallery_word_timing.h"

#include <cmath>

namespace {

// Rounds to the nearest millisecond instead of cutting off: 1.2996 s gives 1300 ms.
Milliseconds ms(double seconds) { return Milliseconds(std::llround(seconds * 1000)); }

}  // namespace

std::optional<quint32> GalleryWordTiming::wordBeside(int direction) const {
  // The index is signed here so that going back from word 0 gives -1 and ends the loop; a quint32
  // would wrap round.
  for (qint64 i = qint64(index_) + direction; i >= 0 && i < transcript_.size(); i += direction)
    if (const TranscriptUnit unit = transcript_[quint32(i)]; !unit.isSilence() && !unit.isPendingDelete())
      return quint32(i);
  return std::nullopt;
}

Task<> GalleryWordTiming::load() {
  const TranscriptUnit unit = transcript_[index_];
  const OrvoUnitInfo info = co_await engine_.getUnitInfo(unit.id());
  FixTimingWord word{
      .text = unit.text().toString(), .start = ms(info.start), .end = ms(info.end), .gain = {unit.gainDb()}};
  for (const int direction : {-1, 1}) {
    const auto beside = wordBeside(direction);
    if (!beside) continue;
    const TranscriptUnit other = transcript_[*beside];
    const OrvoUnitInfo place = co_await engine_.getUnitInfo(other.id());
    (direction < 0 ? word.previous : word.next) =
        FixTimingNeighbor{*beside, other.text().toString(), ms(place.start), ms(place.end)};
  }
  const RecalibrationBounds bounds = co_await engine_.getRecalibrationBounds(index_);
  if (bounds.minStartSeconds) word.minimumStart = ms(*bounds.minStartSeconds);
  if (bounds.maxEndSeconds) word.maximumEnd = ms(*bounds.maxEndSeconds);
  // Set in one go after the last wait, so word() never shows a half-read word.
  word_ = word;
}

Task<> GalleryWordTiming::step(int direction) {
  // With no word on that side the index stays, and the same word is read again and announced.
  if (const auto beside = wordBeside(direction)) index_ = *beside;
  co_await load();
  Q_EMIT wordChanged();
}

Task<> GalleryWordTiming::previewRange(Milliseconds start, Milliseconds end) {
  const double at =
      co_await engine_.setTargetWordPreviewRange(index_, Seconds(start).count(), Seconds(end).count());
  // Playback starts where the engine says the preview lies, not at the start that was passed in.
  co_await engine_.seekAudio(at);
  co_await engine_.playAudio();
}

Task<std::optional<Milliseconds>> GalleryWordTiming::previewInContext() {
  const TimeRange word = transcript_[index_].time();
  co_await engine_.seekAudio(std::max(0., word.start.count() - 1));
  co_await engine_.playAudio();
  // The word plus two seconds: a word of 400 ms gives 2400 ms, from one second before it. A word
  // at 0.3 s starts from 0 and has the rest after it. The time is only returned; nothing here
  // stops the playback.
  co_return std::chrono::duration_cast<Milliseconds>(word.length()) + Milliseconds(2000);
}

Task<> GalleryWordTiming::stopPreview() {
  co_await engine_.stopAudio();
  co_await engine_.clearTargetWordPreview();
}

Task<EditResult> GalleryWordTiming::apply(FixWordTimingResult result) {
  // The level goes first, while index_ still names the word: a new timing can give it another
  // index.
  if (result.gainChanged) co_await engine_.setUnitGainDb(index_, result.gain.value);
  if (result.timingChanged) {
    const RecalibrationOutcome outcome = co_await engine_.recalibrateTargetWord(
        index_, Seconds(result.start).count(), Seconds(result.end).count());
    index_ = quint32(outcome.newStateIndex);
    transcript_ = TranscriptSnapshot().updated(co_await engine_.getTranscriptBlocks({}, false));
  }
  co_return EditResult::Applied;
}
