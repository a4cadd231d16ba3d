/*
 * Tests which command is chosen with a runner that only records it, and the real runner with small
 * shell commands.
 */
#include "app/services/files/file_reveal.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

TEST(FileReveal, ShowsTheFileOrWhatIsLeftOfItsPlace) {
  TemporaryFolder folder;
  const QString file = folder.path("export.wav");
  writeFileAtomically(file, "sound");
  QStringList ran;
  int exitCode = 0;
  // Captures by reference, so that later changes to `exitCode` take effect in the following calls.
  const auto run = [&](QStringList command) -> Task<int> {
    ran = command;
    co_return std::as_const(exitCode);
  };
  EXPECT_TRUE(resultOf(revealInFileManager(file, FileReveal::windows, run)));
  EXPECT_EQ(ran, QStringList({"explorer", "/select,", file + ' '}));
  QFile::remove(file);
  // The same code is ignored for the explorer and makes the xdg-open case fail.
  exitCode = 1;
  EXPECT_TRUE(resultOf(revealInFileManager(file, FileReveal::windows, run)));
  EXPECT_EQ(ran, QStringList({"explorer", folder.path() + ' '}));
  EXPECT_FALSE(resultOf(revealInFileManager(file, FileReveal::freedesktop, run)));
  EXPECT_EQ(ran, QStringList({"xdg-open", folder.path()}));
  // Emptied so that the last check can tell that no command ran at all.
  ran.clear();
  EXPECT_FALSE(resultOf(revealInFileManager(folder.path("gone/export.wav"), FileReveal::freedesktop, run)));
  EXPECT_TRUE(ran.isEmpty());
}

TEST(FileReveal, RunsAProgramToItsEnd) {
  EXPECT_EQ(resultOf(runProcess({"sh", "-c", "exit 3"})), 3);
  // `test ! -p` succeeds when the path is no pipe, so 0 means that neither output leads back into
  // this program.
  EXPECT_EQ(resultOf(runProcess({"sh", "-c", "test ! -p /dev/stdout && test ! -p /dev/stderr"})), 0);
  EXPECT_THROW(resultOf(runProcess({"/no/such/program"})), std::runtime_error);
}
