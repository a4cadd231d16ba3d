/*
 * Pins down how a home folder turns into "~", in a single text and across an event, and which user
 * a report names. The second test reads its events back from the CrashReports object, which is
 * therefore created before the first capture.
 */
#include "app/services/telemetry/crash_reporting.h"

#include <gtest/gtest.h>

#include "testing/crash_reports.h"

TEST(CrashReporting, NoReportTellsTheUsersFolder) {
  const struct {
    const char *home, *text, *redacted;
  } cases[] = {
      {"/home/ann/", "no /home/ann/a.wav", "no ~/a.wav"},
      {"C:\\Users\\Ann", "C:\\users\\ann\\a, c:/Users/Ann/b, C:\\\\Users\\\\Ann\\\\c", "~\\a, ~/b, ~\\\\c"},
      {"C:\\", "C:\\a", "C:\\a"},
      {"/home/ann", "elsewhere", "elsewhere"},
  };
  for (const auto& [home, text, redacted] : cases) EXPECT_EQ(redactHomeDirectory(text, home), redacted);

  // In the fingerprint a "#" stands where the home has its digit 7, and the folder must be found
  // in that spelling too.
  const CrashEvent event = redactHomePaths({.message = "/home/ann7/a",
                                            .exceptions = {"D:/ann/b"},
                                            .fingerprint = {"panic", "/home/ann#/a line #"},
                                            .breadcrumbs = {"/home/ann7"}},
                                           {"/home/ann7", "D:\\ann"});
  EXPECT_EQ(event, (CrashEvent{.message = "~/a",
                               .exceptions = {"~/b"},
                               .fingerprint = {"panic", "~/a line #"},
                               .breadcrumbs = {"~"}}));
}

TEST(CrashReporting, NamesTheSignedInUserAgain) {
  CrashReports reports;
  Preferences preferences;
  restoreSentryUser(preferences);
  CrashReporter::instance().captureMessage("nobody");
  preferences.setText("id", "auth0|7");
  restoreSentryUser(preferences);
  CrashReporter::instance().captureMessage("somebody");
  EXPECT_EQ(reports.events[0].user, std::nullopt);
  EXPECT_EQ(reports.events[1].user, "auth0|7");
}
