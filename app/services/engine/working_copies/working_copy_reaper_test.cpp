/*
 * Tests the clean-up on real files in a temporary folder. The first two tests call single steps
 * with folders of their own; the last one sets up an account with a database and goes through a
 * whole run.
 */
#include "app/services/engine/working_copies/working_copy_reaper.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/services/storage/app_paths.h"
#include "app/services/storage/working_copies.h"
#include "app/testing/account_database.h"
#include "bridge/wire/unsaved_sounds.h"
#include "core/files/files.h"
#include "core/values/new_id.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

// Each file that `put` writes holds four bytes, which the expected byte counts and probe names
// rely on.
struct Reaper : testing::Test {
  void put(const QStringList& names) {
    for (const QString& name : names) writeFileAtomically(folder.path(name), "1234");
  }
  QStringList left(const QString& inside = ".") {
    return QDir(folder.path(inside)).entryList(QDir::Files, QDir::Name);
  }
  TemporaryFolder folder;
};

TEST_F(Reaper, KeepsOnlyTheNewestWorkingCopiesOfPresentRecordings) {
  put({"a-1_x_10_5.wav", "a-1_x_10_4.wav", "a-1_x_10_4.wav.lock", "a-1_y_9_3.wav", "gone_x_1_1.wav",
       "open_x_1_1.wav", "a-1.wav", "note_10_5", "a-1_x_ten_5.wav", "channel_probes/gone_x_1_1.json"});
  const auto reap = [&](const QSet<QString>& ids) {
    return resultOf(reapWorkingCopies(ids, "open", folder.path(".")));
  };
  // Comes first on purpose: had it deleted anything, the counts below would be too low.
  EXPECT_TRUE(reap({}).skipped);
  // The copy of generation 4, its lock file and the one of "gone" are deleted: 3 files of 4 bytes
  // make 12. "open" isn't among the ids but stays because it is loaded.
  EXPECT_EQ(reap({"a-1"}), (ReapSummary{.deleted = 3, .bytes = 12}));
  EXPECT_EQ(left(), QStringList({"a-1.wav", "a-1_x_10_5.wav", "a-1_x_ten_5.wav", "a-1_y_9_3.wav", "note_10_5",
                                 "open_x_1_1.wav"}));
  // This name would be judged as that of a missing recording, but subfolders aren't looked into.
  EXPECT_EQ(left("channel_probes").size(), 1);
}

TEST_F(Reaper, ForgetsTheChannelsOfChangedFiles) {
  put({"attachments/talk.wav"});
  const QFileInfo talk(folder.path("attachments/talk.wav"));
  // The 4 is the size of talk.wav. Together with its path and time it names the probe that fits
  // the file as it is now.
  const QString probes = "audio_working_copies/channel_probes/",
                present = channelProbeName(talk.filePath(), 4, talk.lastModified().toMSecsSinceEpoch());
  // The second probe has another size and time, as if taken before the file changed.
  put({probes + present, probes + channelProbeName(talk.filePath(), 3, 0)});
  resultOf(deleteOldChannelProbes(folder.path()));
  EXPECT_EQ(left(probes), QStringList(present));
  QFile::remove(talk.filePath());
  resultOf(deleteOldChannelProbes(folder.path()));
  EXPECT_EQ(left(probes), QStringList());
}

TEST_F(Reaper, LooksThroughTheActiveAccount) {
  AppPaths::setRoots({folder.path("data"), folder.path("cache"), {}});
  AppPaths::setActiveAccountId("ann");
  AccountDatabase account;
  // The row has a deletion date, yet its copy must survive the run.
  account.run("INSERT INTO recordings (id, owner_id, deleted_at) VALUES ('trashed', 'ann', '2026-01-01')");
  const QString copies = AppPaths::workingCopies(true);
  // The ".part" file parses as the newest generation of a present recording, so the rule for
  // copies would spare it. That it is gone in the end shows that stale temporaries are removed
  // separately.
  for (const char* name : {"trashed_x_1_1.wav", "gone_x_1_1.wav", "trashed_x_1_1.wav.part-1-1"})
    writeFileAtomically(copies + u'/' + name, "1234");
  writeFileAtomically(AppPaths::storageRoot() + "/.discarded-1/old.wav", "1234");
  // Imported by a run that crashed before it was saved; and by this one.
  const QString sounds = AppPaths::attachments() + u'/', left = kUnsavedSound + newId() + ".wav",
                fresh = kUnsavedSound + newId() + ".wav", saved = newId() + ".wav";
  for (const QString& name : {left, fresh, saved}) writeFileAtomically(sounds + name, "1234");
  // Two files are made a day old. Of these only `left` has the prefix of unsaved sounds, so it
  // alone must go; `fresh` has the prefix but is new.
  for (const QString& name : {left, saved}) {
    QFile file(sounds + name);
    ASSERT_TRUE(file.open(QIODevice::ReadWrite) &&
                file.setFileTime(QDateTime::currentDateTime().addDays(-1), QFile::FileModificationTime));
  }
  // The second call is made before the first one's result is taken, so that the two can overlap.
  auto first = WorkingCopyReaper::run(account.database());
  resultOf(WorkingCopyReaper::run(account.database()));
  resultOf(std::move(first));
  EXPECT_EQ(QDir(copies).entryList(QDir::Files), QStringList("trashed_x_1_1.wav"));
  EXPECT_FALSE(QDir(AppPaths::storageRoot() + "/.discarded-1").exists());
  EXPECT_FALSE(QFile::exists(sounds + left));
  EXPECT_TRUE(QFile::exists(sounds + fresh) && QFile::exists(sounds + saved));
}

}  // namespace
