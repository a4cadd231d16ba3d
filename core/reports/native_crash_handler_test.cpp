/*
 * Ends a child process in four ways and checks that a handler made afterwards in the parent
 * reports each end once.
 */
#include "core/reports/native_crash_handler.h"

#include <gtest/gtest.h>

#include "testing/temporary_folder.h"

TEST(NativeCrashHandler, ACrashIsToldAtTheNextStart) {
  TemporaryFolder folder;
  const std::pair<void (*)(), const char*> ends[] = {{[] { raise(SIGSEGV); }, "segmentation fault\n"},
                                                     {[] { std::abort(); }, "aborted\n"},
                                                     {[] { std::terminate(); }, "aborted\n"},
                                                     {[] { qFatal("at a loss"); }, "aborted\n"}};
  for (const auto& [end, note] : ends) {
    // The block runs in a child process, which takes the crash; the parent lives on to read the
    // note.
    EXPECT_DEATH(
        {
          const NativeCrashHandler handler(folder.path("crashes"));
          end();
        },
        "");
    const NativeCrashHandler next(folder.path("crashes"));
    ASSERT_TRUE(next.isOn());
    const QStringList crashes = next.takeEarlierCrashes();
    ASSERT_EQ(crashes.size(), 1);
    EXPECT_TRUE(crashes[0].startsWith(note)) << crashes[0].toStdString();
    // Taking deletes the note, so the next round again finds exactly one.
    EXPECT_TRUE(next.takeEarlierCrashes().isEmpty());
  }
}

// /dev/null is no folder, so none can be made below it.
TEST(NativeCrashHandler, SaysWhyItIsOff) { EXPECT_FALSE(NativeCrashHandler("/dev/null/crashes").isOn()); }
