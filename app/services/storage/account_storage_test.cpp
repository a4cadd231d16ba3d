/*
 * Runs the storage functions on a temporary folder and checks what is then on disk and in the
 * preferences. SetUp points AppPaths to the environment "dev", so data lies below
 * "environments/dev". Results are checked right after resultOf, except where a deletion goes on in
 * the background: there waitFor asks repeatedly.
 */
#include "app/services/storage/account_storage.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

struct AccountStorage : testing::Test {
  TemporaryFolder folder;
  Preferences preferences;

  // The roots are static and outlive a test, so each test sets them to its own folder before it
  // asks for a path.
  void SetUp() override { AppPaths::setRoots({folder.path(), folder.path("cache"), "dev"}); }
  void write(const QString& path) { writeFileAtomically(path, "x"); }
  /// What lies directly in a folder, discarded ones included.
  QStringList in(const QString& path) {
    return QDir(path).entryList(QDir::AllEntries | QDir::Hidden | QDir::NoDotAndDotDot);
  }
};

TEST_F(AccountStorage, EveryAccountOfEveryEnvironmentHasItsOwnFolder) {
  // The active account is static as well, and SetUp doesn't reset it.
  AppPaths::setActiveAccountId({});
  EXPECT_THROW(AppPaths::storageRoot(), NoActiveAccount);
  AppPaths::setActiveAccountId("auth|ann");
  EXPECT_EQ(AppPaths::databaseFile(), folder.path("environments/dev/accounts/" +
                                                  AppPaths::accountDirName("auth|ann") + "/rororozeroz.db"));
  EXPECT_TRUE(QDir(AppPaths::storageRoot()).exists());
  // Without the argument only the path is built; with true the folder is made, too.
  EXPECT_FALSE(QDir(AppPaths::attachments()).exists());
  EXPECT_TRUE(QDir(AppPaths::attachments(true)).exists());
  EXPECT_NE(AppPaths::accountRoot("auth|bob"), AppPaths::storageRoot());
}

TEST_F(AccountStorage, OnlyAMarkedAccountIsRemoved) {
  write(AppPaths::accountRoot("ann") + "/attachments/a.wav");
  write(AppPaths::accountRoot("bob") + "/attachments/b.wav");
  resultOf(markAccountForRemoval("ann"));
  resultOf(removeMarkedAccounts());
  EXPECT_FALSE(QDir(AppPaths::accountRoot("ann")).exists());
  EXPECT_TRUE(QFile::exists(AppPaths::accountRoot("bob") + "/attachments/b.wav"));
  // Ann's renamed folder is still counted here, as hidden names are listed: two entries until the
  // worker has deleted it, then only Bob's.
  EXPECT_TRUE(waitFor([&] { return in(AppPaths::environmentRoot() + "/accounts").size() == 1; }));
}

TEST_F(AccountStorage, WhatADiscardLeftBehindIsSweptLater) {
  const QString root = AppPaths::accountRoot("ann");
  // Stands for a deletion that a run didn't finish, on the deepest of the levels that are swept.
  write(root + "/.discarded-1/deep/file");
  write(root + "/attachments/a.wav");
  resultOf(sweepAccountDiscards());
  EXPECT_EQ(in(root), QStringList({"attachments"}));
}

TEST_F(AccountStorage, TheOnlyAccountOfAnOlderVersionKeepsItsData) {
  const QString root = AppPaths::environmentRoot();
  write(root + "/rororozeroz.db");
  write(root + "/attachments/a.wav");
  preferences.setText("local_data_owner_id_dev", "ann");
  resultOf(adoptLegacyLocalData(preferences));
  EXPECT_EQ(in(AppPaths::accountRoot("ann")), QStringList({"attachments", "rororozeroz.db"}));
  EXPECT_EQ(in(root), QStringList({"accounts"}));

  // The first move removed the owner's key, so this time "id" names the owner. The account has a
  // database by now, and the one in the root must stay.
  write(root + "/rororozeroz.db");
  preferences.setText("id", "ann");
  resultOf(adoptLegacyLocalData(preferences));
  EXPECT_TRUE(QFile::exists(root + "/rororozeroz.db")) << "never over a database that is there";
}

TEST_F(AccountStorage, ADataFolderThatCannotBeMadeStopsNothing) {
  // A file where a folder should be makes mkpath fail, so environmentRoot throws in every call
  // below.
  write(folder.path("environments"));
  resultOf(resetLegacyRootInstallState(preferences));
  // The stamp must be missing, so that the reset runs again at the next start.
  EXPECT_FALSE(preferences.contains("storage_root"));
  resultOf(adoptLegacyLocalData(preferences));
  resultOf(markAccountForRemoval("ann"));
  resultOf(removeMarkedAccounts());
}

TEST_F(AccountStorage, AnInstallationOlderThanTheDataFolderStartsAnewOnce) {
  testing::internal::CaptureStdout();
  resultOf(resetLegacyRootInstallState(preferences));
  EXPECT_EQ(testing::internal::GetCapturedStdout(), "") << "there was no earlier installation";

  // The run above stamped the fresh installation; without the stamp it looks like an older one.
  preferences.remove("storage_root");
  write(AppPaths::environmentRoot() + "/rororozeroz.db");
  preferences.setText("id", "ann");
  resultOf(resetLegacyRootInstallState(preferences));
  EXPECT_FALSE(QFile::exists(AppPaths::environmentRoot() + "/rororozeroz.db"));
  EXPECT_FALSE(preferences.contains("id"));
  // A second reset would remove this id. It stays because the stamp ends the function at its first
  // line.
  preferences.setText("id", "ann");
  resultOf(resetLegacyRootInstallState(preferences));
  EXPECT_TRUE(preferences.contains("id"));
}
