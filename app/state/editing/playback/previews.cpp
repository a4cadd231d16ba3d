/*
 * Plays a short stretch through the engine and pauses it with a timer when its length is over.
 * Every preview draws a ticket from previews_ and checks it after each wait, so one that was
 * overtaken gives nothing. Transport's playbackTaken and silenced events and the closing of the
 * session lead to forget(), which voids the ticket, the timer and a word that is being tried. The
 * previews for views go through orNothing(), which turns failures into an empty result.
 */
#include "app/state/editing/playback/previews.h"

#include <algorithm>

#include "app/state/editing/attempt.h"
#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

Previews::Previews(EditSession& session, Transport& transport)
    : EditController(session),
      transport_(transport),
      taken_(session.playbackTaken().listen([this] { forget(); })),
      silenced_(transport.silenced().listen([this] { forget(); })),
      closing_(session.closing().listen([this](const EditScope&) { forget(); })) {}

void Previews::forget() {
  previews_.invalidate();
  end_.reset();
  // The flag is taken down before the engine is asked, so two events in a row clear the word only
  // once.
  if (std::exchange(triesWord_, false) && session_.isOpen()) launch(clearWord(session_.scope()), "Previews");
}

Task<> Previews::clearWord(EditScope scope) {
  const auto self = alive();
  co_await attempt("clearTargetWordPreview failed", [&]() -> Task<EditResult> {
    co_await session_.engine(scope).clearTargetWordPreview();
    co_return EditResult::Applied;
  });
}

Task<std::optional<Milliseconds>> Previews::play(EditScope scope, TimeRange heard) {
  const auto self = alive();
  // The ticket is drawn before the first wait. Whoever takes over while the old word is being
  // cleared is then noticed in the next check.
  const auto preview = previews_.next();
  if (std::exchange(triesWord_, false)) co_await clearWord(scope);
  if (!preview.isCurrent()) co_return std::nullopt;
  co_return co_await play(scope, heard, preview);
}

Task<std::optional<Milliseconds>> Previews::play(EditScope scope, TimeRange heard,
                                                 Generation::Ticket preview) {
  const auto self = alive();
  end_.reset();
  // Keeps the stretch within the transcript. From -100 ms to 1300 ms becomes 0 to 1300 ms, and the
  // timer below gets the shortened length.
  heard.start = std::max(heard.start, Seconds(0));
  heard.end = std::min(heard.end, session_.state().transcript.duration());
  if (heard.isEmpty()) co_return std::nullopt;

  co_await session_.engine(scope).seekAudio(heard.start.count());
  if (!preview.isCurrent()) co_return std::nullopt;
  co_await session_.engine(scope).playAudio();
  if (!preview.isCurrent()) co_return std::nullopt;
  // The engine was called directly, without Transport's own play and seek, which would emit
  // playbackTaken() and so end this very preview. Reporting it as a seek also makes Transport drop
  // a position it read before.
  transport_.updatePosition(heard.start, true);
  transport_.updatePlayingState(true);
  const auto length = std::chrono::round<Milliseconds>(heard.length());
  end_ = session_.clock().startTimer(length, [=, this] { launch(endTargetWordPreview(scope), "Previews"); });
  co_return length;
}

Task<std::optional<Milliseconds>> Previews::previewRangeInContext(EditScope scope, TimeRange range) {
  if (range.isEmpty()) co_return std::nullopt;
  co_return co_await orNothing(scope, play(scope, {range.start - 300ms, range.end + 300ms}));
}

Task<std::optional<Milliseconds>> Previews::previewTargetWordInContext(EditScope scope,
                                                                       UnitRange neighbours) {
  const TranscriptSnapshot& transcript = session_.state().transcript;
  // The end is exclusive: it may equal the number of units, but not exceed it.
  if (neighbours.isEmpty() || neighbours.end > transcript.size()) co_return std::nullopt;
  const TimeRange words = transcript.timeOf(neighbours);
  co_return co_await orNothing(scope, play(scope, {words.start - 1s, words.end + 1s}));
}

Task<std::optional<Milliseconds>> Previews::previewTargetWordRange(EditScope scope, quint64 stateIndex,
                                                                   TimeRange sourceTime) {
  if (sourceTime.isEmpty()) co_return std::nullopt;
  co_return co_await orNothing(scope, tryWord(scope, stateIndex, sourceTime));
}

Task<std::optional<Milliseconds>> Previews::tryWord(EditScope scope, quint64 stateIndex,
                                                    TimeRange sourceTime) {
  const auto self = alive();
  const auto preview = previews_.next();
  // Set before the engine is asked, so that forget() also clears the word when somebody takes over
  // during the wait.
  triesWord_ = true;
  const Seconds start(co_await session_.engine(scope).setTargetWordPreviewRange(
      stateIndex, sourceTime.start.count(), sourceTime.end.count()));
  if (!preview.isCurrent()) co_return std::nullopt;
  co_return co_await play(scope, {start, start + sourceTime.length()}, preview);
}

Task<std::optional<Milliseconds>> Previews::orNothing(EditScope scope, Task<Started> preview) {
  const auto self = alive();
  try {
    co_return co_await preview;
  } catch (const Cancelled&) {
    // Somebody else cancelled it, so playback isn't paused here.
    co_return std::nullopt;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("A preview failed"), error);
  }
  // Stands behind the handlers because co_await isn't allowed inside a catch block. It pauses what
  // may have begun before the failure.
  co_await endTargetWordPreview(scope);
  co_return std::nullopt;
}

Task<> Previews::endTargetWordPreview(EditScope scope) {
  const auto self = alive();
  // pausePlayback() emits playbackTaken() first, and through that forget() drops the timer and
  // clears the tried word.
  co_await bestEffort(transport_.pausePlayback(scope), QStringLiteral("A preview couldn't be stopped"));
}
