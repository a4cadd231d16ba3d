#include "core/files/files.h"

#include <gtest/gtest.h>

#include "testing/full_disk.h"
#include "testing/temporary_folder.h"

TEST(WriteFileAtomically, AFullDiskLeavesTheFileAsItWas) {
  const TemporaryFolder folder;
  const QString path = folder.path("accounts.json");
  writeFileAtomically(path, "all accounts");
  {
    const FullDisk disk;
    EXPECT_THROW(writeFileAtomically(path, "all accounts, and one more"), FileError);
  }
  EXPECT_EQ(readFile(path), "all accounts");
}
