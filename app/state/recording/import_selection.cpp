/*
 * Follows one import at a time by its token: `begin` hands out a new one, `target` names the
 * recording to wait for, and `lookFor` delivers it once and ends the wait. Calls with an older
 * token do nothing, as only the current one is accepted.
 */
#include "app/state/recording/import_selection.h"

#include "core/reports/logger.h"

using namespace std::chrono_literals;

ImportSelection::Token ImportSelection::begin(FirstVisible firstVisible) {
  timer_.reset();
  recordingId_.clear();
  firstVisible_ = std::move(firstVisible);
  // Tokens start at 1, so that neither 0 nor `none` can match an import that has begun.
  current_ = ++newest_;
  reactions_.startingChanged(true);
  return newest_;
}

void ImportSelection::target(Token token, const QString& recordingId) {
  if (token != current_) return;
  recordingId_ = recordingId;
  timer_ = clock_.startTimer(10s, [this, recordingId] { isLate(recordingId); });
}

void ImportSelection::isLate(QString recordingId) {
  AppLogger::warning("Import " + recordingId +
                     " created server-side but not synced down after 10s — restarting the sync stream");
  timer_ = clock_.startTimer(20s, [this, recordingId] { isVeryLate(recordingId); });
  reactions_.late(recordingId);
}

// Comes 30 s after `target`: 10 s and then 20 s. Only the notice ends; `recordingId_` stays, so
// `lookFor` still finds a row that comes later.
void ImportSelection::isVeryLate(QString recordingId) {
  AppLogger::warning("Import " + recordingId +
                     " still not synced down after a stream restart — releasing the import spinner");
  reactions_.startingChanged(false);
}

void ImportSelection::stopNotice(Token token) {
  if (token == current_) reactions_.startingChanged(false);
}

void ImportSelection::end(Token token) {
  if (token == current_) end();
}

void ImportSelection::stopWaitingFor(const QString& recordingId) {
  if (recordingId == recordingId_) end();
}

void ImportSelection::end() {
  current_ = 0;
  recordingId_.clear();
  firstVisible_ = {};
  timer_.reset();
  reactions_.startingChanged(false);
}

std::optional<ImportSelection::Arrival> ImportSelection::lookFor(const SharedList<Recording>& recordings) {
  if (recordingId_.isEmpty()) return std::nullopt;
  for (const Recording& recording : recordings) {
    if (recording.id != recordingId_) continue;
    // Taken before `end`, which clears the callback.
    Arrival arrival{recording, firstVisible_};
    end();
    return arrival;
  }
  return std::nullopt;
}
