/*
 * Plays a user who deletes things in the real window, with a back end beside it, and then looks on
 * disk for what is left. One test follows a single recording from upload to the emptied trash; the
 * other goes through recovery, removal of local copies, logout and the deletion of the account.
 * Person carries what they share: it answers dialogs from a table that is refilled before the
 * steps that ask, and waits until nothing is left to upload. The steps build on each other, so
 * their order matters.
 */
#include <QDirIterator>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/account_storage.h"
#include "app/start/testing/window_journey.h"
#include "app/state/start/bootstrap.h"
#include "core/sqlite/transaction.h"

namespace in_the_window {

/// What somebody does in the window again and again.
struct Person {
  explicit Person(Journey& journey) : in(journey) {
    // As the program's start does it: files that are still being saved count as work.
    EditorHandleInvalidator::install(EngineStart::whole().release);
  }
  // The handler is installed through a static function and would otherwise outlast this object.
  ~Person() { EditorHandleInvalidator::install({}); }

  Journey& in;
  /// The questions that come are answered so, by their title.
  QHash<QString, QString> answers;
  // Declared after answers, which the lambda reads, so it is destroyed before them. A title that
  // isn't in the table fails the test and gets an empty answer.
  std::shared_ptr<void> person =
      UIHelpers::answerWith([this](const QString& title) -> std::optional<QString> {
        EXPECT_TRUE(answers.contains(title)) << title.toStdString();
        return answers.value(title);
      });

  bool isGone(const QString& item) {
    // An item that is destroyed and one that is merely hidden both count as gone.
    return in.view->waitFor([&] { return !in.view->find(item) || !in.view->item(item)->isVisible(); },
                            20'000);
  }
  /// Nothing waits for its upload, so that nothing here is the only copy.
  bool cloudHasAll() {
    return in.view->waitFor(
        [&] {
          // The exception is the answer here: while it is thrown, something still exists only on
          // this computer and the wait goes on. Exceptions of other types aren't caught and fail
          // the test.
          try {
            resultOf(in.session->state().recordingQueue->ensureSafeToWipe());
            return true;
          } catch (const LocalCopyRemovalBlocked&) {
            return false;
          }
        },
        30'000);
  }
  /// A file that is just coming down isn't known to be safe yet, and its recording's copy stays.
  bool textHasCome(const QString& recording) {
    const PodcastFilesRepository files(in.session->db(), *in.session->getUserId());
    return in.view->waitFor(
        [&] {
          // The inventory is read afresh at each poll, since remoteSafe turns true some time after
          // the file itself has arrived.
          return std::ranges::any_of(
              resultOf(files.getInventory(recording)), [](const LocalPodcastFile& file) {
                return file.asset.kind == PodcastAssetKind::Transcript && file.remoteSafe;
              });
        },
        60'000);
  }
  void openSettings(const QString& page) {
    in.view->click("user");
    // A failed assertion leaves only this helper; the calling test runs on and fails at its own
    // next check.
    ASSERT_TRUE(in.shows("settings " + page));
    in.view->click("settings " + page);
  }
  /// The rows of every table below a folder, and every other file.
  static QStringList keptIn(const QString& place) {
    QStringList kept;
    QDirIterator files(place, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
    while (files.hasNext()) {
      // The -wal and -shm files are SQLite's companions of a database, whose rows are counted by
      // opening the database itself.
      const QString file = files.next();
      // What the back end signs with is its own.
      if (file.endsWith("-wal") || file.endsWith("-shm") || file.endsWith("/secret")) continue;
      if (!file.endsWith(".db")) {
        // Name and beginning of the content are kept together, so that a failed comparison shows
        // what was left. An empty account list reads "accounts.json []".
        kept << QFileInfo(file).fileName() + ' ' + QString::fromUtf8(readFile(file).left(2000));
        continue;
      }
      Connection database(file, Connection::Role::Writer);
      // A table without rows adds no line, so the mere schema doesn't count as something kept. A
      // table "history" with one row gives "history 1".
      Reader reader(database);
      for (const QString& table : reader.all("SELECT name FROM sqlite_schema WHERE type = 'table'", {},
                                             [](const Row& row) { return row.text(0); }))
        if (const qint64 count = database.number("SELECT count(*) FROM \"" + table + '"'))
          kept << table + ' ' + QString::number(count);
    }
    // The directory iterator promises no order, and the result is compared as a whole.
    kept.sort();
    return kept;
  }
};

TEST_F(Journey, WhatIsDeletedIsGone) {
  Person person(*this);
  // "Harbour" is both spoken and the file's name, so one search finds the title as well as the
  // transcript. The source file lies outside "data" and "backend" and isn't counted.
  speakToFile("Between you and me, the harbour will be sold next year.", folder.path("harbour.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  /// The files that hold sound or saved work, and all others in which the recording can be read of.
  const auto kept = [&] {
    QStringList names;
    for (const char* place : {"data", "backend"}) {
      QDirIterator files(folder.path(place), QDir::Files | QDir::Hidden, QDirIterator::Subdirectories);
      while (files.hasNext()) {
        const QString file = files.next();
        const bool isMedia = file.contains("/accounts/") || file.contains("/objects/");
        const bool isOfAll = file.contains(".db") || file.endsWith("/secret");
        // Sound can't be searched for a word, so media count by being there at all. Databases,
        // their companions and the secret exist without any recording and count only if their
        // bytes contain the word. Raw bytes are read on purpose: SQLite can leave the text of
        // deleted rows in free pages, and that would be found too.
        if ((isMedia && !isOfAll) || readFile(file).toLower().contains("harbour")) names << file;
      }
    }
    return names;
  };
  // The starting point has to be empty, or a later find couldn't be put down to this recording.
  ASSERT_EQ(kept(), QStringList());
  drop(folder.path("harbour.m4a"), QPoint(900, 400));
  ASSERT_TRUE(says("title", "harbour") && shows("edit"));
  const QString card = "card " + holders->account()->recordings()->selectedPodcast().id;
  // The upload is awaited first, so that the deletion has copies to remove in both places and none
  // is still under way.
  ASSERT_TRUE(shows(card) && person.cloudHasAll());
  // Shows that the search finds something while the recording exists; without this, the empty list
  // at the end would prove nothing.
  EXPECT_GT(kept().size(), 6);
  person.answers = {{"Delete Recording", "Delete"}, {"Empty Recently Deleted?", "Empty"}};
  chooseFrom(card, "Delete");
  view->click("trash");
  ASSERT_TRUE(shows("deleted harbour"));
  chooseFrom("trash", "Empty");
  EXPECT_TRUE(view->waitFor([&] { return kept().isEmpty(); }, 30'000)) << kept().join('\n').toStdString();
}

TEST_F(Journey, TrashAndAccount) {
  Person person(*this);
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.m4a"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.m4a"), QPoint(900, 400));
  const QString title = "talk";
  ASSERT_TRUE(says("title", title));
  const QString recording = holders->account()->recordings()->selectedPodcast().id;
  const QString card = "card " + recording;
  const auto noor =
      resultOf(holders->account()->contacts()->createContact({.firstName = "Noor", .lastName = "Haddad"}));
  // Works for recordings and contacts alike by trying the id on both lists of the chosen side.
  const auto isIn = [&](bool inTrash, const QString& id) {
    const AccountHolders& account = *holders->account();
    const TrashState& trash = account.trash()->state();
    if (!inTrash) return account.recordings()->state().find(id) || account.contacts()->find(id);
    return std::ranges::count(trash.recordings, id, &Recording::id) ||
           std::ranges::count(trash.contacts, id, &Contact::id);
  };
  // Both conditions must hold in the same poll. Listed false and trashed true means deleted, true
  // and false recovered, and false twice gone for good.
  const auto hasMoved = [&](const QString& id, bool isListed, bool isTrashed) {
    return view->waitFor([&] { return isIn(false, id) == isListed && isIn(true, id) == isTrashed; }, 20'000);
  };

  // Both go into the trash, and only one comes back.
  person.answers = {
      {"Delete Recording", "Delete"}, {"Delete Person", "Delete"}, {"Empty Recently Deleted?", "Empty"}};
  ASSERT_TRUE(shows(card));
  chooseFrom(card, "Delete");
  ASSERT_TRUE(hasMoved(recording, false, true));
  view->click("people");
  ASSERT_TRUE(shows("contact Noor Haddad"));
  chooseFrom("contact Noor Haddad", "Delete");
  ASSERT_TRUE(hasMoved(noor->id, false, true));
  view->click("trash");
  ASSERT_TRUE(shows("deleted " + title) && shows("deleted Noor Haddad"));
  shootBoth("trash");
  chooseFrom("deleted " + title, "Recover");
  ASSERT_TRUE(hasMoved(recording, true, false));
  // The recording was recovered before this, so emptying may take the contact only; its card is
  // looked for again afterwards.
  chooseFrom("trash", "Empty");
  ASSERT_TRUE(hasMoved(noor->id, false, false));
  view->click("podcasts");
  ASSERT_TRUE(shows(card));

  // Its copy on this computer goes, once the cloud has it.
  person.answers = {{"Remove all local copies?", "Remove All"}};
  person.openSettings("local_storage");
  ASSERT_TRUE(shows("stored " + recording));
  // Both waits come before the click because copies that aren't known to be safe would stay, and
  // "nothingStored" wouldn't appear.
  ASSERT_TRUE(person.textHasCome(recording) && person.cloudHasAll());
  view->click("removeAllCopies");
  ASSERT_TRUE(shows("nothingStored"));
  shootBoth("storage");

  person.openSettings("account");
  ASSERT_TRUE(shows("editAccount"));
  view->click("editAccount");
  ASSERT_TRUE(shows("jobTitle"));
  view->click("jobTitle");
  write("jobTitle", "Producer");
  view->click("save");
  ASSERT_TRUE(says("accountJob", "Producer"));
  shootAtAllSizes("account");

  person.answers = {{"Log out?", "Keep and Log Out"}};
  view->click("logOut");
  ASSERT_TRUE(shows("signIn") && person.isGone("loadingMessage"));
  // The page of the first sign-in is still in here and would end the wait below at once.
  page.clear();
  view->click("signIn");
  ASSERT_TRUE(view->waitFor([&] { return !page.isEmpty(); }));
  fillInTheSignInPage();
  ASSERT_TRUE(shows("podcasts"));
  view->click("podcasts");
  ASSERT_TRUE(shows(card));

  // Now everything goes, here and at the back end.
  ASSERT_TRUE(person.cloudHasAll());
  person.answers = {{"Delete your account?", "Continue"}, {"Confirm deletion", "delete"}};
  person.openSettings("account");
  ASSERT_TRUE(says("accountJob", "Producer"));
  view->click("deleteAccount");
  ASSERT_TRUE(shows("signIn") && person.isGone("loadingMessage"));
  // The window closes before the account's files are removed, so that nothing in it still uses
  // them.
  closeWindow();
  resultOf(removeMarkedAccounts());  // As the next start does.
  resultOf(sweepAccountDiscards());
  EXPECT_EQ(Person::keptIn(folder.path("data")), QStringList());
  // The server ends before its folder is read. What may remain is an empty account list and one
  // row each in two tables.
  backend.reset();
  EXPECT_EQ(Person::keptIn(folder.path("backend")),
            QStringList({"accounts.json []", "history 1", "left_out 1"}));
}

}  // namespace in_the_window
