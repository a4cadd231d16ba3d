#include "backend/identity/accounts.h"

#include <gtest/gtest.h>

#include <QDir>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

TEST(Accounts, ANewPasswordIsSetWhileTheBackEndRuns) {
  const TemporaryFolder folder;
  const QString file = folder.path("accounts.json"), ann = "ann@example.org", bob = "bob@example.org";
  Accounts running(file);
  const auto account = running.create(ann, {}, "forgotten");
  ASSERT_TRUE(account);
  Accounts command(file);
  ASSERT_TRUE(running.create(bob, {}, "secret"));
  EXPECT_TRUE(command.setPassword("Ann@example.org", "found"));
  EXPECT_FALSE(command.setPassword("eve@example.org", "found"));
  EXPECT_FALSE(running.signIn(ann, "forgotten"));
  const auto again = running.signIn(ann, "found");
  ASSERT_TRUE(again);
  EXPECT_EQ(again->sub, account->sub) << "the recordings belong to another account";
  EXPECT_TRUE(running.signIn(bob, "secret"));
}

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
