/*
 * Covers the word telemetry and the measuring of tasks. The first is checked by what ends up in
 * the ps_crud table of a real account database, the second by the spans that CrashReports collects
 * and by the results and exceptions that reach the caller.
 */
#include "app/services/telemetry/telemetry_service.h"

#include <gtest/gtest.h>

#include "app/services/telemetry/performance_service.h"
#include "app/testing/account_database.h"
#include "testing/crash_reports.h"
#include "testing/wait_for.h"

TEST(Telemetry, KeepsEveryDigitOfAUnitAndNothingOfSomebodySignedOut) {
  AccountDatabase account;
  std::optional<QString> user;
  // The lambda reads the variable at each call, so setting user later signs somebody in for the
  // same service.
  TelemetryService telemetry(account.database(), [&user] { return user; });
  // The largest 64-bit id fits neither a signed integer nor a double, so any detour through a
  // number would show in the text below.
  const TelemetryService::Word word{"r", "a", "c", std::numeric_limits<quint64>::max(), 3, "hello"};
  telemetry.recordWordVolumeAdjustment(word, 0, -3);
  user = "ann";
  telemetry.recordWordTimingRecalibration(word, {10, 20}, {12, 25}, SideOutcome::wordResized, {});
  const auto written = [&account] {
    return account.row(
        "SELECT data ->> '$.data.owner_id', data ->> '$.data.type', data ->> '$.data.payload' FROM ps_crud");
  };
  // The insert is launched and not awaited, so the row has to be polled for.
  ASSERT_TRUE(waitFor([&] { return !written().isEmpty(); }));
  EXPECT_EQ(written(),
            R"(ann word_timing_recalibration {"event":"word_timing_recalibration","v":1,"recordingId":"r",)"
            R"("orvoId":null,"audioFileId":"a","unitId":"18446744073709551615","stateIndex":3,)"
            R"("compositionId":"c","word":"hello","orig":{"startMs":10,"endMs":20},)"
            R"("after":{"startMs":12,"endMs":25},"leftOutcome":"wordResized","rightOutcome":null})");
}

TEST(PerformanceService, MeasuringChangesNoOutcome) {
  CrashReports reports;
  EXPECT_EQ(resultOf(PerformanceService::trackExport([]() -> Task<int> { co_return 7; }, "mp3")), 7);
  // Without a co_return this lambda is a plain function and throws at the call, before there is a
  // task to await. The JsonError must still come out with its own type.
  EXPECT_THROW(resultOf(PerformanceService::trackMusicDetection([]() -> Task<> { throw JsonError("no"); })),
               JsonError);
  ASSERT_EQ(reports.spans.size(), 2);
  EXPECT_EQ(reports.spans[0].status, "ok");
  EXPECT_EQ(reports.spans[0].tags["output_format"], "mp3");
  EXPECT_EQ(reports.spans[1].status, "internal_error");
}
