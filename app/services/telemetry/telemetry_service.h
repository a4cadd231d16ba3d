#pragma once

#include "app/repositories/telemetry_repository.h"
#include "bridge/records/speech_records.h"
#include "core/values/json.h"
#include "core/waiting/clock.h"

/// Tells the back end how the tools that correct single words were used, for the later improvement of the
/// engine. Never disturbs the editor: a failure is logged, and its record is lost.
class TelemetryService {
 public:
  /// The word that was corrected. Engine ids are 64 bits long.
  struct Word {
    QString recordingId;
    QString audioFileId;
    QString compositionId;
    quint64 unitId = 0;
    qint64 stateIndex = 0;
    QString text;
  };
  struct Times {
    qint64 startMs = 0;
    qint64 endMs = 0;
  };
  /// The signed-in user's id. Nothing when signed out.
  using GetUserId = std::function<std::optional<QString>()>;

  TelemetryService(std::shared_ptr<Database> database, GetUserId getUserId,
                   Clock& clock = SystemClock::instance())
      : database_(std::move(database)), getUserId_(std::move(getUserId)), clock_(clock) {}

  void recordWordVolumeAdjustment(const Word& word, double origGainDb, double newGainDb);
  /// The outcomes are what the engine did on each side of the word.
  void recordWordTimingRecalibration(const Word& word, Times before, Times after,
                                     std::optional<SideOutcome> leftOutcome,
                                     std::optional<SideOutcome> rightOutcome);
  void record(const Json& payload, const QString& recordingId, const QString& type);

 private:
  std::shared_ptr<Database> database_;
  GetUserId getUserId_;
  Clock& clock_;
};
