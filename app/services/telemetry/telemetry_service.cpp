/*
 * Turns the correction of a single word into a JSON payload and stores it as a row for the
 * signed-in user. Both word recorders start from the keys in common, add their own and end in
 * record, which looks up the owner, completes the row and launches the insert. Callers neither
 * wait for the insert nor learn its outcome.
 */
#include "app/services/telemetry/telemetry_service.h"

#include "core/reports/logger.h"
#include "core/values/new_id.h"

namespace {

// The unit id is written as text because many JSON readers take numbers as doubles, which are
// exact only up to 2^53. 18446744073709551615 would come back rounded.
Json common(const char* event, const TelemetryService::Word& word) {
  return {{"event", event},
          {"v", 1},
          {"recordingId", word.recordingId},
          {"orvoId", nullptr},
          {"audioFileId", word.audioFileId},
          {"unitId", QString::number(word.unitId)},
          {"stateIndex", word.stateIndex},
          {"compositionId", word.compositionId},
          {"word", word.text}};
}

Json json(TelemetryService::Times times) { return {{"startMs", times.startMs}, {"endMs", times.endMs}}; }
Json json(std::optional<SideOutcome> outcome) {
  // Indexed by the value of SideOutcome, so the names must stand in the order of the enum. A new
  // value needs its name at the same place, or the lookup reads past the end.
  static constexpr const char* names[] = {"noOp", "silenceResized", "silenceZeroed", "wordResized",
                                          "wordZeroed"};
  // A missing outcome is written as null; its key stays in the payload.
  return outcome ? Json(names[size_t(*outcome)]) : Json();
}

}  // namespace

void TelemetryService::recordWordVolumeAdjustment(const Word& word, double origGainDb, double newGainDb) {
  Json payload = common("word_volume_adjustment", word);
  payload["origGainDb"] = origGainDb;
  payload["newGainDb"] = newGainDb;
  // The type is stored twice, as "event" in the payload and as the row's own type, and the two
  // must stay equal.
  record(payload, word.recordingId, QStringLiteral("word_volume_adjustment"));
}

void TelemetryService::recordWordTimingRecalibration(const Word& word, Times before, Times after,
                                                     std::optional<SideOutcome> leftOutcome,
                                                     std::optional<SideOutcome> rightOutcome) {
  Json payload = common("word_timing_recalibration", word);
  payload["orig"] = json(before);
  payload["after"] = json(after);
  payload["leftOutcome"] = json(leftOutcome);
  payload["rightOutcome"] = json(rightOutcome);
  record(payload, word.recordingId, QStringLiteral("word_timing_recalibration"));
}

void TelemetryService::record(const Json& payload, const QString& recordingId, const QString& type) {
  // Asked at the moment of the call, so the row belongs to whoever is signed in now, even if the
  // insert ends later.
  const auto owner = getUserId_();
  if (!owner) {
    AppLogger::warning(QStringLiteral("TelemetryService.record: skipping — no owner id yet"));
    return;
  }
  launch(TelemetryRepository(database_).insert({.createdAt = clock_.now().toString(Qt::ISODateWithMs),
                                                .id = newId(),
                                                .ownerId = *owner,
                                                .payload = QString::fromUtf8(toJsonText(payload)),
                                                .recordingId = recordingId,
                                                .type = type}),
         "TelemetryService.record failed");
}
