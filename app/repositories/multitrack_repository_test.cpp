/*
 * Checks against an account database which revision of a preparation wins, how changes and links
 * behave, and what still waits for its upload. A save goes through the repository, while an
 * arrival is written straight into multitrack_preparations, as if it came from another device. The
 * tests begin with the one id "p", so revisions compete by revision id, time, link and deletion.
 * Each result is awaited before the next step, which reads what the last one wrote.
 */
#include "app/repositories/multitrack_repository.h"

#include <gtest/gtest.h>

#include <QTest>

#include "app/testing/account_database.h"
#include "core/values/time_format_utils.h"

namespace {

const QString kMorning = "2026-01-05T10:00:00Z", kNoon = "2026-01-05T12:00:00Z";

// The title equals the revision id, so a list of titles tells which revision won. The sources are
// the same in each revision, whatever its id and time.
MultitrackPreparation revision(const QString& revisionId, const QString& editedAt = kMorning) {
  return {.id = "p",
          .title = revisionId,
          .editedAt = editedAt,
          .revisionId = revisionId,
          .project = {"project-" + revisionId, 1},
          .sources = {{"track", "Ann.wav", "wav", {{"chunk", 4}}}}};
}

/// Preparations of "me": what this computer saved, and what came from others.
struct Preparations : testing::Test {
  // An exception inside the transaction comes out of resultOf, which the test of refused saves
  // relies on.
  void save(const MultitrackPreparation& preparation) {
    resultOf(account.database()->write(
        [=](Transaction& transaction) { MultitrackRepository::save(transaction, "me", preparation); }));
  }
  // Replaces the shared row without the repository, so its check for links has no part in it and
  // the row saved here stays.
  void arrive(const MultitrackPreparation& preparation) {
    account.run(
        "INSERT OR REPLACE INTO multitrack_preparations (id, owner_id, document, recording_id) VALUES (?, "
        "'me', ?, ?)",
        {preparation.id, preparation.document(), preparation.recordingId});
  }
  QStringList shown(MultitrackRepository::Include include = MultitrackRepository::Present) {
    QStringList titles;
    for (const auto& preparation : resultOf(preparations.getAll(include))) titles << preparation.title;
    return titles;
  }

  // Declared before the repository, which is built with its database.
  AccountDatabase account;
  MultitrackRepository preparations{account.database(), "me"};
};

TEST_F(Preparations, TheNewestRevisionIsThePreparation) {
  // "z" at 10:00 loses to "a" at 12:00 though its id is greater. The linked revision of 10:00
  // beats "z" of 12:00. The last pair has the same time, and by id "linked" would beat "deleted",
  // so just the deletion can decide it.
  auto deleted = revision("deleted"), linked = revision("linked").linkedTo("recording");
  deleted.deleted = true;
  struct {
    const char* what;
    MultitrackPreparation lower, higher;
  } cases[] = {{"a later edit", revision("z"), revision("a", kNoon)},
               {"the greater id at the same time", revision("a"), revision("b")},
               {"a link before a later edit", revision("z", kNoon), linked},
               {"a deletion before everything", linked, deleted}};
  for (const auto& each : cases) {
    // Each pair runs both ways. When the higher one is local, the arrival has replaced the shared
    // row, and the local table alone still holds the winner.
    for (const bool isHigherLocal : {true, false}) {
      save(isHigherLocal ? each.higher : each.lower);
      arrive(isHigherLocal ? each.lower : each.higher);
      EXPECT_EQ(shown(MultitrackRepository::WithTrashAndDeleted), QStringList(each.higher.title))
          << each.what;
      // A link left over from one round could make the next save throw, since an unlinked revision
      // is refused once there is a link.
      account.run("DELETE FROM local_multitrack_preparations WHERE true");
      account.run("DELETE FROM multitrack_preparations WHERE true");
    }
  }
}

TEST_F(Preparations, AreRenamedTrashedRestoredAndDeleted) {
  save(revision("r"));
  EXPECT_EQ(resultOf(preparations.rename("p", "  A talk ")).title, "A talk");
  resultOf(preparations.setTrashed("p", true));
  EXPECT_EQ(shown(), QStringList());
  const auto trashed = resultOf(preparations.getAll(MultitrackRepository::WithTrash)).value(0);
  // Trashing it twice must not make a new revision: the one read before is still equal.
  resultOf(preparations.setTrashed("p", true));
  EXPECT_EQ(resultOf(preparations.getAll(MultitrackRepository::WithTrash)).value(0), trashed);
  resultOf(preparations.setTrashed("p", false));
  EXPECT_EQ(shown(), QStringList("A talk"));
  // The revision passed here is older than the restored one, and the preparation goes all the
  // same.
  resultOf(preparations.remove(trashed));
  EXPECT_EQ(shown(MultitrackRepository::WithTrash), QStringList());
  for (const char* table : {"multitrack_preparations", "local_multitrack_preparations"}) {
    // Whatever row stays behind to tell of the deletion, its document must not hold the title or
    // file names.
    const QString left = account.row(QStringLiteral("SELECT document FROM %1").arg(table));
    EXPECT_FALSE(left.contains("A talk") || left.contains("Ann.wav")) << left.toStdString();
  }
  EXPECT_THROW(resultOf(preparations.rename("p", "Again")), std::runtime_error);
}

TEST_F(Preparations, AChangeIsLaterThanWhatItChanges) {
  // The arrived revision is a day ahead of this clock. A rename stamped with the plain current
  // time would sort before it and never show.
  const QString ahead = TimeFormatUtils::toStored(QDateTime::currentDateTimeUtc().addDays(1));
  arrive(revision("z", ahead));
  EXPECT_EQ(resultOf(preparations.rename("p", "Mine")).title, "Mine");
  EXPECT_EQ(shown(), QStringList("Mine"));
}

TEST_F(Preparations, WhatBecameARecordingStaysItsOwn) {
  save(revision("r"));
  const auto linked = resultOf(preparations.linkRecording(revision("r"), "one"));
  // Linking keeps the revision id: it is the same revision, now with a recording.
  EXPECT_EQ(linked.revisionId, "r");
  EXPECT_THROW(resultOf(preparations.linkRecording(linked, "two")), std::runtime_error);
  // Being two hours later doesn't help a revision that lacks the link. The same one with the link
  // to "one" is accepted below.
  EXPECT_THROW(save(revision("later", kNoon)), std::runtime_error);
  EXPECT_EQ(shown(), QStringList("r"));
  save(revision("later", kNoon).linkedTo("one"));
  EXPECT_EQ(shown(), QStringList("later"));
}

TEST_F(Preparations, ALostRecordingLeavesAnUnlinkedOneWithTheSameFiles) {
  save(revision("r"));
  // The file names "p" as its preparation. After unlinking, the new id has to be the one that
  // waits for the upload, so the file must have moved along.
  account.run(
      "INSERT INTO multitrack_attachments (id, filename, state, meta_data) VALUES ('chunk', 'chunk.bin', 1, "
      "'{\"owner\":\"me\",\"preparation\":\"p\",\"bytes\":4}')");
  resultOf(preparations.requestDownload("p"));
  const auto linked = resultOf(preparations.linkRecording(revision("r"), "recording"));
  const auto unlinked = resultOf(preparations.unlink(linked));
  const auto all = resultOf(preparations.getAll());
  ASSERT_EQ(all, QList{unlinked});
  EXPECT_NE(unlinked.id, "p");
  EXPECT_FALSE(unlinked.recordingId);
  EXPECT_EQ(unlinked.files(), linked.files());
  // The whole hash is compared: the request moved to the new id, and none is left for "p".
  EXPECT_EQ(resultOf(preparations.downloadRequests()), (QHash<QString, bool>{{unlinked.id, true}}));
  EXPECT_TRUE(resultOf(preparations.getWaitingForUpload()).contains(unlinked.id));
}

TEST_F(Preparations, DraftsOfThisComputerAreUploadedOnce) {
  save(revision("r"));
  // Leaves the draft in the local table alone. The upload queue, ps_crud, is emptied after it,
  // because the save and this deletion may have queued entries of their own.
  account.run("DELETE FROM multitrack_preparations WHERE id = 'p'");
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(preparations.publishLocalDrafts());
  EXPECT_EQ(account.row("SELECT id FROM multitrack_preparations"), "p");
  EXPECT_TRUE(resultOf(preparations.preparationHasPendingUploads("p")));
  // An empty queue stands for a finished upload. Publishing again must queue nothing, as the
  // shared table has the draft by now.
  account.run("DELETE FROM ps_crud WHERE id > 0");
  resultOf(preparations.publishLocalDrafts());
  EXPECT_FALSE(resultOf(preparations.preparationHasPendingUploads("p")));
}

}  // namespace
