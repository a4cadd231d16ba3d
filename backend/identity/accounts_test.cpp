#include "backend/identity/accounts.h"

#include <gtest/gtest.h>

#include <QDir>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

TEST(Accounts, WhatCantBeStoredHasntHappened) {
  const TemporaryFolder folder;
  const QString file = folder.path("accounts.json"), ann = "ann@example.org";
  Accounts accounts(file);
  QDir().mkpath(file + "/is in the way");
  EXPECT_THROW(accounts.create(ann, {}, "secret"), FileError);
  QDir(file).removeRecursively();
  const auto account = accounts.create(ann, {}, "secret");
  ASSERT_TRUE(account);

  QFile::remove(file);
  QDir().mkpath(file + "/is in the way");
  EXPECT_THROW(accounts.remove(account->sub), FileError);
  EXPECT_TRUE(accounts.signIn(ann, "secret"));
}
