#include "core/files/file_clone.h"

#include <gtest/gtest.h>

#include <QDir>

#include "core/files/files.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

TEST(FileClone, LeavesAWholeCopyOrWhatWasThere) {
  TemporaryFolder folder;
  writeFileAtomically(folder.path("a"), "new");
  writeFileAtomically(folder.path("b"), "old");
  resultOf(cloneOrCopyFile(folder.path("a"), folder.path("b")));
  EXPECT_EQ(readFile(folder.path("b")), "new");
  EXPECT_THROW(resultOf(cloneOrCopyFile(folder.path("gone"), folder.path("b"))), FileError);
  EXPECT_EQ(readFile(folder.path("b")), "new");
  EXPECT_EQ(QDir(folder.path()).entryList(QDir::Files), QStringList({"a", "b"}));
}
