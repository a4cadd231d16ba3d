#include "core/reports/native_crash_handler.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

TEST(NativeCrashHandler, ACrashIsToldAtTheNextStart) {
  TemporaryFolder folder;
  EXPECT_DEATH(
      {
        const NativeCrashHandler handler(folder.path("crashes"));
        raise(SIGSEGV);
      },
      "");
  const NativeCrashHandler next(folder.path("crashes"));
  ASSERT_TRUE(next.isOn());
  const QStringList crashes = next.takeEarlierCrashes();
  ASSERT_EQ(crashes.size(), 1);
  EXPECT_TRUE(crashes[0].startsWith("segmentation fault\n"));
  EXPECT_TRUE(next.takeEarlierCrashes().isEmpty());
}

TEST(NativeCrashHandler, SaysWhyItIsOff) { EXPECT_FALSE(NativeCrashHandler("/dev/null/crashes").isOn()); }
