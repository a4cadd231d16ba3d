/*
 * Runs the menus and the deletion questions on an account with a test server and a local database.
 * The fixture writes rows by SQL and waits until the cubits show them. Its handler stands in for
 * the user: it notes each question's title, runs `whileAsked` and gives back `answer`, where no
 * value means that the user didn't agree. Changes made in `whileAsked` thus fall between the
 * question and the reply.
 */
#include "app/state/recording/podcast_actions.h"

#include <gtest/gtest.h>

#include "app/testing/account_in_use.h"
#include "core/files/files.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

/// The library of an account with its files.
struct RecordingMenus : testing::Test, AccountInUse {
  // Uploads are refused, so local changes keep waiting to be sent. The last test needs this for
  // its blocked removal.
  void SetUp() override {
    session.server.on("PATCH /api/upload_data/", {.status = 503});
    session.server.on("PUT /api/upload_data/", {.status = 503});
  }

  /// Newest first: "1", "2", ...
  void add(const QString& id, RecordingStatus status = RecordingStatus::Ready) {
    // The id is the title too and sets the day: "1" gives January 9 and "6" gives January 4, so a
    // higher id is an older recording. Only the ids 1 to 9 give a valid date.
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, created_at) VALUES (?1, 'ann', ?1, ?2, "
        "'2026-01-0' || (10 - ?1) || 'T10:00:00Z')",
        {id, QString::number(codeOf(status))});
    // The cubit takes the row from the database some time later. A failed ASSERT leaves only this
    // helper, not the test that called it.
    ASSERT_TRUE(becomes([&] { return library().state().find(id) != nullptr; }));
  }
  RecordingCubit& library() { return *account->recordings(); }
  Recording recording(const QString& id) { return *library().state().find(id); }
  bool becomes(const std::function<bool()>& condition) { return waitFor(condition); }
  /// Its labels; a submenu's stand in brackets.
  QString menuOf(const QString& id) {
    QStringList labels;
    for (const ActionItem& entry : entries(id)) {
      QStringList inner;
      // Only the first group of a submenu is read; the menu here never makes a second.
      if (!entry.subItems.empty())
        for (const ActionItem& item : entry.subItems[0]) inner << item.label;
      labels << entry.label + (inner.isEmpty() ? "" : " (" + inner.join(", ") + ")");
    }
    return labels.join(", ");
  }
  std::vector<ActionItem> entries(const QString& id) {
    // Without a list, so the entries concern this one recording and no selection. `menuActions`
    // makes a single group, hence the index.
    return account->podcastActions()->menuActions(recording(id), nullptr).value<ActionGroups>()[0];
  }

  QStringList questions;
  std::optional<QString> answer;
  std::function<void()> whileAsked = [] {};  ///< What happens on another device then.
  // Declared last and so released first, before the members that the handler uses.
  std::shared_ptr<void> answers = UIHelpers::answerWith([this](const QString& title) {
    questions << title;
    whileAsked();
    return answer;
  });
};

}  // namespace

TEST_F(RecordingMenus, TheNextRecordingTakesTheSelectionOver) {
  for (const char* id : {"1", "2", "3", "4", "5", "6"}) add(id);
  account->selection()->openRecording(recording("1"));
  // Deletes and returns the id that is selected afterwards, or an empty one if none is.
  const auto remove = [&](const QStringList& ids) {
    resultOf(ids.size() > 1 ? account->podcastActions()->confirmBulkDelete(ids)
                            : account->podcastActions()->confirmDelete(recording(ids[0])));
    // Without an answer nothing will vanish, so the wait ends at once.
    for (const QString& id : ids) becomes([&] { return !answer || !library().state().find(id); });
    return library().selectedPodcast().id;
  };
  EXPECT_EQ(remove({"2"}), "1");  // not agreed
  EXPECT_TRUE(library().state().find("2"));
  answer = "Delete";
  EXPECT_EQ(remove({"2"}), "1");
  // Now "3" to "6" are left, and the open "1" passes the selection to "3". Deleting "3" and "5"
  // together then has to skip to "4".
  EXPECT_EQ(remove({"1"}), "3");
  EXPECT_EQ(remove({"3", "5"}), "4");
  EXPECT_EQ(questions.last(), "Delete 2 Recordings");
  library().resetSelectedPodcast();
  // Nothing was selected before, yet the remaining "4" is selected afterwards.
  EXPECT_EQ(remove({"6"}), "4");
  // With a contact at hand, the page must still become the drop zone once the last recording is
  // gone, and not the contact's.
  resultOf(account->contacts()->createContact({.firstName = "Ben"}));
  EXPECT_EQ(remove({"4"}), "");
  EXPECT_EQ(account->selection()->page().kind, DetailPageKind::ImportDropZone);
}

TEST_F(RecordingMenus, WhoOpensAnotherRecordingDuringADeletionStaysThere) {
  for (const char* id : {"1", "2", "3"}) add(id);
  account->selection()->openRecording(recording("1"));
  answer = "Delete";
  auto deleting = account->podcastActions()->confirmDelete(recording("1"));
  // Opened before the deletion's result is awaited. The choice made for "1" is then out of date:
  // "3" must stay, though "2" would be next.
  account->selection()->openRecording(recording("3"));
  resultOf(std::move(deleting));
  EXPECT_EQ(library().selectedPodcast().id, "3");

  navigation->navigateToRecentlyDeleted();
  ASSERT_TRUE(becomes([&] { return !account->trash()->isEmpty(); }));
  answer = "Empty";
  // The same for the trash, which holds "1" by now: emptying it must not touch the open page.
  auto emptying = account->trashActions()->confirmEmptyTrash();
  account->selection()->openRecording(recording("3"));
  resultOf(std::move(emptying));
  EXPECT_TRUE(becomes([&] { return account->trash()->isEmpty(); }));
  EXPECT_EQ(library().selectedPodcast().id, "3");
}

TEST_F(RecordingMenus, APersonsPageStaysWhenARecordingIsDeletedFromIt) {
  for (const char* id : {"1", "2"}) add(id);
  navigation->navigateToContacts();
  const auto ben = resultOf(account->contacts()->createContact({.firstName = "Ben"}));
  ASSERT_TRUE(becomes([&] { return account->contacts()->hasSelectedContact(); }));
  answer = "Delete";
  resultOf(account->podcastActions()->confirmDelete(recording("1")));
  EXPECT_EQ(account->contacts()->selectedContact().id, ben->id);
  // Although "2" is left, it isn't selected, as no recording was open.
  EXPECT_FALSE(library().hasSelectedPodcast());
}

TEST_F(RecordingMenus, NothingIsDeletedForGoodWithoutAYes) {
  for (const char* id : {"1", "2", "3"}) add(id);
  // Copied before the update, because `recording` dereferences what the library finds, and that
  // may be nothing once the row is in the trash.
  const Recording first = recording("1");
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z'");
  const auto remove = [&] {
    resultOf(account->podcastActions()->confirmPermanentDelete(first));
    resultOf(account->podcastActions()->confirmBulkPermanentDelete({"2", "3"}));
    return session.text("SELECT count(*) FROM recordings");
  };
  // Both ways were refused, so all three rows are left, but each has asked once.
  EXPECT_EQ(remove(), "3");
  EXPECT_EQ(questions, QStringList({"Delete Permanently", "Delete Permanently"}));
  answer = "Delete Permanently";
  EXPECT_EQ(remove(), "0");
}

TEST_F(RecordingMenus, OnlyWhatWasAskedAboutAndIsStillInTheTrashGoesForGood) {
  for (const char* id : {"1", "2", "3"}) add(id);
  const Recording first = recording("1");
  const auto trashHolds = [&](size_t count) {
    return becomes([&] { return account->trash()->state().recordings.size() == count; });
  };
  // Puts "1" and "2" in the trash. During the first question "1" is recovered, so the yes that
  // follows must not delete it.
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z' WHERE id < '3'");
  whileAsked = [&] { session.run("UPDATE recordings SET deleted_at = NULL WHERE id = '1'"); };
  answer = "Delete Permanently";
  resultOf(account->podcastActions()->confirmPermanentDelete(first));
  ASSERT_TRUE(trashHolds(1));
  // "3" enters the trash while the question about emptying it is open. The wait makes sure that
  // the trash already shows it when the yes comes, so only "2" may go.
  whileAsked = [&] {
    session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z' WHERE id = '3'");
    EXPECT_TRUE(trashHolds(2));
  };
  answer = "Empty";
  resultOf(account->trashActions()->confirmEmptyTrash());
  EXPECT_EQ(session.text("SELECT group_concat(id, ' ') FROM (SELECT id FROM recordings ORDER BY id)"), "1 3");
}

TEST_F(RecordingMenus, ThePageOfWhatIsDeletedForGoodCloses) {
  add("1");
  account->selection()->openRecording(recording("1"));
  session.run("UPDATE recordings SET deleted_at = '2026-03-05T12:00:00Z'");  // On another device.
  // The open recording has to turn into its deleted form first, since the page of the trash is
  // what should close.
  ASSERT_TRUE(becomes([&] { return library().selectedPodcast().isDeleted(); }));
  answer = "Delete Permanently";
  resultOf(account->podcastActions()->confirmPermanentDelete(library().selectedPodcast()));
  EXPECT_FALSE(library().hasSelectedPodcast());
}

TEST_F(RecordingMenus, OfferWhatARecordingAllows) {
  add("1");
  add("2", RecordingStatus::Transcribing);
  // Reset is offered for a ready recording only.
  EXPECT_EQ(menuOf("1"), "Move to..., Reset, Delete");
  EXPECT_EQ(menuOf("2"), "Move to..., Delete");

  // Its audio is here, and the tracks of which it was made.
  const MultitrackPreparation preparation{.id = "p",
                                          .title = "Talk",
                                          .editedAt = "2026-01-05T10:00:00Z",
                                          .revisionId = "r",
                                          .project = {"project", 1},
                                          .sources = {{"a", "Ann", "wav", {}}, {"b", "Bob", "wav", {}}}};
  session.run(
      "INSERT INTO local_multitrack_preparations(id, owner_id, document, recording_id) VALUES ('p', 'ann', "
      "?, '1')",
      {preparation.document()});
  writeFileAtomically(AppPaths::storageRoot() + "/multitrack/project.bin", "P");
  session.run(
      "INSERT INTO podcast_sync_intent(id, owner_id, enabled, cleanup_pending) VALUES ('1', 'ann', 1, 0)");
  PodcastStorageCubit& storage = *session.cubit->state().storage;
  // The rows and the file were written past the cubit, so it has to look again.
  resultOf(storage.refresh());
  EXPECT_EQ(menuOf("1"), "Move to..., Remove local copy (Everything, Multitrack only), Reset, Delete");

  answer = "Remove local copy";
  // Entry 1 is "Remove local copy", and the first item of its only group is "Everything".
  entries("1")[1].subItems[0][0].onTap();
  // The handler replies at once, so the removal is already under way when `onTap` returns. The
  // entry must then be disabled, not missing.
  EXPECT_TRUE(storage.isBusy());
  EXPECT_FALSE(entries("1")[1].enabled);
  EXPECT_TRUE(becomes([&] { return !storage.isBusy(); }));
  EXPECT_EQ(questions.last(), "Remove local copy?");
  EXPECT_EQ(storage.notice(), PodcastStorageNotice::RemovalBlocked);  // The new row waits for its upload.
}
