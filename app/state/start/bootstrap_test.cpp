/*
 * Runs a start in a temporary home with a model step that throws and a warm-up that hangs, and
 * checks that the view is shown all the same.
 */
#include "app/state/start/bootstrap.h"

#include <gtest/gtest.h>

#include "app/services/preferences/app_preferences.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

TEST(Bootstrap, ShowsTheFirstViewWhateverFails) {
  TemporaryFolder home;
  // Set before Bootstrap is made, since its constructor works out the folders from the
  // environment.
  for (const char* variable : {"XDG_DATA_HOME", "XDG_CACHE_HOME", "XDG_CONFIG_HOME", "XDG_RUNTIME_DIR"})
    qputenv(variable, home.path().toUtf8());
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", "");  // The desktop needn't hear of this program.
  QStringList steps;
  Bootstrap start;
  ASSERT_TRUE(start.isOnlyInstance({}));
  const auto failing = [&steps](const char* name) {
    return [&steps, name]() -> Task<> {
      steps << name;
      throw std::runtime_error("broken");
    };
  };
  const SharedResult<> never;
  resultOf(
      start.run([&steps] { steps << "view"; }, {.tagModels = failing("models"), .warmUp = [&]() -> Task<> {
                                                  steps << "engine";
                                                  co_await never;
                                                }}));
  // The warm-up comes before the view but is still waiting, which shows that the start doesn't
  // wait for it.
  EXPECT_EQ(steps, QStringList({"models", "engine", "view"}));
  appPreferences().flush();
  qputenv("PATH", path);
  never.set();  // The warm-up ends too, unheard.
}
