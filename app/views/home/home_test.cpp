/*
 * Tests Home in a window of its own, with the clicks, keys and drags of a ViewDriver. Most tests
 * write rows by SQL or by helpers such as add and addFolder, wait until the list or the page shows
 * them, act, and then check the rows, the notices or the items on the screen. A write reaches the
 * views some time later, so what depends on one is awaited; a check without a wait is for what
 * must hold at once. Objects named answers reply to questions for as long as they are in scope.
 */
#include <gtest/gtest.h>

#include <QSignalSpy>

#include "app/state/open_recording/open_recording.h"
#include "app/views/home/detail/detail_pane_metrics.h"
#include "app/views/home/testing/home_window.h"
#include "core/files/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/spoken_texts.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {
// GoogleTest makes a new one for each test, so no test sees the rows, notices or selection of
// another.
struct Home : testing::Test, HomeWindow {};

/// Listens to a recording's working copy until it is told to stop.
struct LongCheck : NoAudioNormalizer {
  Task<bool> needsWorkingCopy(QString, QString) override { co_return true; }
  // Suspended until ended is set, by the test or by cancelJob; then the file itself serves as its
  // working copy.
  Task<QString> normalizeToWorkingCopy(QString file, QString, QString) override {
    co_await ended;
    co_return file;
  }
  // Each call finds the job one further, 1, 2, 3 of 1,000,000: it is seen to move but doesn't come
  // to its end by itself.
  std::optional<Progress> jobProgress(const QString&) override { return Progress{++heard, 1'000'000}; }
  void cancelJob(const QString&) override { ended.set(); }

  SharedResult<> ended;
  qint64 heard = 0;
};
}  // namespace

TEST_F(Home, EachSectionBeginsWithItsFirstRecording) {
  shootBoth("home-empty");
  EXPECT_TRUE(view->waitFor([&] { return view->find("importHere"); }));
  addFolder("f", "Season 2");
  add("1", "Field notes from the harbour, with a title that takes two lines", RecordingStatus::Transcoding);
  add("2", "Interview with Noor", RecordingStatus::Ready, "f");
  add("3", "Pilot episode");
  EXPECT_TRUE(shows("Field notes from the harbour, with a title that takes two lines"));
  shootBoth("home-importing");
  // 2,700 characters, enough to push the folder's cards down. The page has to bring card 2 into
  // sight nevertheless.
  session.run("UPDATE folders SET description = ?", {QString("All about the old harbour. ").repeated(100)});
  navigation->navigateToFolder("f");
  EXPECT_TRUE(shows("Interview with Noor"));
  EXPECT_TRUE(view->waitUntilInSight("card 2")) << "below a long description";
  shootBoth("home-folder");
  view->click("podcasts");
  EXPECT_TRUE(shows("Field notes from the harbour, with a title that takes two lines"));
  // The import ends by a write to its row alone. The page that is open has to take over the new
  // title and drop the running import.
  session.run("UPDATE recordings SET status = '600', title = 'Harbour' WHERE id = '1'");
  EXPECT_TRUE(shows("Harbour"));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("runningImport"); }));
}

TEST_F(Home, ANewFolderTakesTheRecordingThatWasDroppedOnItsPlace) {
  add("1", "Pilot");
  add("2", "Trailer");
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(shows("Pilot"));
  // Pilot is selected already, as its page is shown; Ctrl adds the second one. The drag of card 1
  // then carries both, which is why both end up in the new folder.
  view->click("card 2", Qt::ControlModifier);
  view->drag(view->middle("card 1"), view->middle("createFirstFolder"), 8);
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Season 1");
  view->click("podcasts");  // Leaving the field keeps the name.
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Season 1 2:Season 1"; }));
}

TEST_F(Home, ACardShowsWhatThisComputerHasOfItsRecording) {
  // The cloud's answers are laid out before the rows exist, as a download may begin as soon as its
  // row is there: 1 can be fetched, 2 stays on its way, 3 isn't found.
  cloud.files["1"] = "talk";
  cloud.next("2", {.delay = -1});
  cloud.next("3", {.status = 404});
  const char* titles[] = {"Here", "On its way", "Missing", "In the cloud"};
  for (int i = 1; i <= 4; i++) {
    const QString id = QString::number(i);
    add(id, titles[i - 1]);
    session.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES (?, 'ann', ?, ?, 'wav')",
        {"v" + id, id, id});
    // The first three are wanted on this computer, the fourth isn't. Only the third has an error
    // stored with it.
    session.run(
        "INSERT OR REPLACE INTO podcast_sync_intent(id, owner_id, enabled, download_error) "
        "VALUES (?, 'ann', ?, ?)",
        {id, i < 4, i == 3 ? SqlValue("unreachable") : SqlValue()});
  }
  const MultitrackPreparation tracks{
      .editedAt = "2026-03-01T10:00:00Z",
      .revisionId = "r",
      .project = {"project", 1},
      .sources = {{"a", "Ann", "wav", {{"a1", 1}}}, {"b", "Bob", "wav", {{"b1", 1}}}}};
  for (const char* id : {"2", "3"})
    session.run(
        "INSERT INTO multitrack_preparations(id, owner_id, recording_id, document) VALUES ('p' || ?1, 'ann', "
        "?1, ?2)",
        {id, tracks.document()});
  ASSERT_TRUE(lists("4"));
  // The icons below are read once, without a wait, so what the storage knows must be up to date by
  // then.
  resultOf(session.cubit->state().storage->refresh());
  QStringList icons;
  for (const char* card : {"card 1", "card 2", "card 3", "card 4"}) {
    const auto* icon = view->item(card)->findChild<QQuickItem*>("copyIcon");
    icons << (icon->isVisible() ? icon->property("name").toString() : "none");
  }
  // A copy that is here needs no icon, nor does one on its way. The failed one shows cloud_off,
  // and the one that isn't wanted here offers its download.
  EXPECT_EQ(icons, QStringList({"none", "none", "cloud_off", "cloud_download"}));
  EXPECT_TRUE(view->waitFor([&] {
    const auto* tag = view->item("card 3")->findChild<QQuickItem*>("multitrackTag");
    return tag && tag->isVisible();
  })) << "also when its download failed";
  shootBoth("home-copies");
}

TEST_F(Home, TheListOpensWithThePreparationsAboveTheSelectedRecording) {
  // Twenty cards don't fit into the window at once, so where the list opens makes a difference.
  for (int i = 1; i <= 20; i++) add(QString::number(i), "Talk");
  addTracks("p", "2090-03-01T10:00:00Z");
  ASSERT_TRUE(view->waitUntilInSight("card p"));
  view->click("trash");
  // The list has to be gone before the way back. Otherwise the last line could find the card still
  // in sight from the first opening, and nothing would be tested.
  ASSERT_TRUE(view->waitFor([&] { return !view->find("podcastList"); }));
  view->click("podcasts");
  EXPECT_TRUE(view->waitUntilInSight("card p"));
}

TEST_F(Home, APageThatLiesOverAnotherActsOnItsOwnRecording) {
  add("1", "Selected", RecordingStatus::Transcoding);
  add("2", "On top", RecordingStatus::Transcoding);
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(shows("Selected"));
  // The page is laid over the selected one without selecting its recording, so the two differ: 1
  // is selected, 2 is on top.
  detailPane->pushRecording(*account->recordings()->state().find("2"));
  ASSERT_TRUE(shows("On top"));
  const auto answers =
      UIHelpers::answerWith([](const QString&) { return QStringLiteral("Stop Processing"); });
  view->click("cancelImport");
  // Only 2 is gone. Had the button acted on the selection, 1 would be missing instead.
  EXPECT_TRUE(view->waitFor([&] { return session.text("SELECT group_concat(id) FROM recordings") == "1"; }));
}

TEST_F(Home, AnImportThatIsReadyBeforeItIsStoppedStays) {
  add("1", "Nearly ready", RecordingStatus::Transcribing);
  ASSERT_TRUE(shows("Nearly ready"));
  view->click("cancelImport");
  ASSERT_TRUE(view->waitFor([&] { return view->find("answerStop Processing"); }));
  // Becomes ready while the question is still open. The question must go away unanswered, since
  // there is nothing left to stop, and the page turns into that of a finished recording.
  session.run("UPDATE recordings SET status = '600'");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("answerStop Processing"); }));
  EXPECT_TRUE(view->waitFor([&] { return view->find("edit"); }));
}

TEST_F(Home, APageThatLiesOverAnotherGoesWithItsRecording) {
  add("1", "Selected");
  add("2", "On top");
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(shows("Selected"));
  // The selection stays on 1 all the time. When the row of 2 goes, its page has to leave by itself
  // and uncover the one below, without a click.
  detailPane->pushRecording(*account->recordings()->state().find("2"));
  ASSERT_TRUE(shows("On top"));
  session.run("DELETE FROM recordings WHERE id = '2'");  // As another computer does.
  EXPECT_TRUE(shows("Selected"));
}

TEST_F(Home, ADeletedRecordingIsRecoveredOnItsPage) {
  add("1", "Kept");
  add("2", "Thrown away");
  // Both recordings are in German, so the page of the first one shows the notice, and the deleted
  // one would have a reason for it too.
  session.run("UPDATE recordings SET ai_metadata = '{\"language\": \"de\"}'");
  ASSERT_TRUE(shows("Kept"));
  EXPECT_TRUE(view->waitFor([&] { return view->find("languageNotice"); }));
  shootBoth("details-language");
  view->click("dismissLanguageNotice");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("languageNotice"); }));
  ASSERT_TRUE(lists("2"));
  // A copy, taken while the recording is still in the list: after the deletion find gives nothing,
  // and the page has to be opened from what was known before.
  Recording deleted = *account->recordings()->state().find("2");
  resultOf(account->recordings()->deleteRecording("2"));
  ASSERT_TRUE(view->waitFor([&] { return !account->recordings()->state().find("2"); }));
  detailPane->pushRecording(deleted);
  ASSERT_TRUE(view->waitFor([&] { return view->find("recover"); }));
  // A deleted recording can be recovered but not worked on, so its page has neither the notice nor
  // a visible button for people.
  EXPECT_FALSE(view->find("languageNotice"));
  EXPECT_FALSE(view->find("editPeople") && view->item("editPeople")->isVisible());
  shootBoth("details-deleted");
  view->resize({1024, 700});
  ::shootBoth(*view, "details-deleted-small");
  view->resize({1300, 768});
  view->click("recover");
  // Recovering brings the card back into the list, and the page that is open stops offering it.
  EXPECT_TRUE(lists("2"));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("recover"); }));
}

TEST_F(Home, WhoIsFasterThanTheEditButtonRenamesNothing) {
  add("1", "Pilot");
  const auto edited = OpenRecording::create(session.cubit, {.id = "1"}, {});
  // Must stay in scope: as long as this editor is held, the page of Harbour can't open its
  // recording and shows no edit button yet.
  const auto editor = edited->enterEditor();  // Until it is left no other recording opens.
  add("2", "Harbour");
  view->click("card 2");
  ASSERT_TRUE(shows("Harbour") && view->waitFor([&] { return view->find("burger"); }));
  const auto isRenaming = [&] { return view->item("title")->property("hasFocus").toBool(); };
  // 60 to the left of the menu is where the edit button will appear. A click that comes too early
  // must not fall through to the title and start renaming it. The click on the title itself,
  // further down, shows that renaming works at all.
  view->click(view->middle("burger") - QPoint(60, 0));
  EXPECT_FALSE(isRenaming());
  view->click("title");
  EXPECT_TRUE(isRenaming());
}

TEST(HomeAfterAnImport, WhoIsFasterThanTheEditButtonKeepsTheLocalCopy) {
  // Kept by the test as well as by the window, so that the check can be ended from here at the
  // right moment.
  const auto check = std::make_shared<LongCheck>();
  HomeWindow home(check);
  ViewDriver& view = *home.view;
  const auto files = home.session.cubit->state().recordingQueue;
  // Gives the recording a local file that counts as uploaded already. Its sound is thus both here
  // and in the cloud, and the local copy is one that could be removed.
  writeFileAtomically(home.session.folder.path("talk.wav"), "talk");
  resultOf(files->stageImport("1", home.session.folder.path("talk.wav"), "wav"));
  resultOf(files->importUploaded("1"));
  home.session.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES ('v', 'ann', '1', '1', "
      "'wav')");
  home.add("1", "Harbour");
  home.session.run("DELETE FROM ps_crud WHERE id > 0");  // As if the back end had the rows.
  ASSERT_TRUE(view.waitFor([&] { return view.find("localAudio"); }));
  home.shootBoth("details-preparing");
  // Measured while the copy is still being prepared, before there is an edit button to ask for its
  // place.
  const QPoint place = view.middle("burger") - QPoint(60, 0);
  view.click(place);
  // Whatever the early click may have set off in the storage is over before the check may end;
  // otherwise a removal could come after the last look.
  ASSERT_TRUE(view.waitFor([&] { return !home.session.cubit->state().storage->isBusy(); }));
  check->ended.set();
  // Ends with either outcome, so that a lost copy fails at the next line instead of after a
  // timeout.
  ASSERT_TRUE(view.waitFor([&] { return view.find("cloudOnly") || view.item("edit")->isVisible(); }));
  ASSERT_FALSE(view.find("cloudOnly"));
  // Proves that the click was on the right spot. Were the button elsewhere, the test would pass
  // without having tested anything.
  EXPECT_LT((view.middle("edit") - place).manhattanLength(), 20);
}

TEST_F(Home, ARecordingsTitleStandsAboveItsTextAtEveryWidth) {
  // Begins with Arabic, goes on in Japanese and English, and is too long for one line. A title
  // that took its alignment from its first letters would stand at the right, away from the
  // summary.
  const QString title =
      "مقابلة في الميناء القديم · 港の古い灯台についてのインタビュー · An interview that goes on and on "
      "about "
      "the boats, the people and the winter in which all of the harbour froze for three months, and more";
  add("1", title);
  ASSERT_TRUE(shows(title));
  const auto left = [&](const char* name) { return view->item(name)->mapToScene({}).x(); };
  for (const QSize size : {QSize(1024, 700), QSize(1920, 1080), QSize(2560, 1440)}) {
    view->resize(size);
    // Compared in the scene's coordinates, as the two items may have different parents. Awaited,
    // since the layout follows the new size later.
    EXPECT_TRUE(view->waitFor([&] { return left("title") == left("summary"); })) << size.width();
    ::shootBoth(*view, "details-" + QString::number(size.width()));
  }
}

TEST_F(Home, ADoubleClickRenamesAFolderAndAnotherFolderEndsTheNaming) {
  addFolder("f", "Season 2");
  addFolder("g", "Trailers");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folder Trailers"); }));
  // The button may be hidden from those who use the mouse; focus by Tab has to make it fully
  // visible at once.
  view->item("newFolder")->forceActiveFocus(Qt::TabFocusReason);
  EXPECT_EQ(view->item("newFolder")->opacity(), 1) << "who comes there by key sees it";
  // Sorted by id, so f comes before g whatever they are called: the order of the result doesn't
  // change with the names.
  const auto titles = [&] {
    return session.text("SELECT group_concat(title) FROM (SELECT title FROM folders ORDER BY id)");
  };
  view->doubleClick("folder Season 2");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Best of");
  // One click does two things: it ends the naming of the first folder, keeping what was typed, and
  // goes to the other.
  view->click("folder Trailers");
  EXPECT_TRUE(view->waitFor([&] { return titles() == "Best of,Trailers"; }));
  view->doubleClick("folder Trailers");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Dropped");
  // Escape is the way to leave without keeping: "Dropped" must not get to the database.
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(view->waitFor([&] { return !view->find("folderName"); }));
  EXPECT_EQ(titles(), "Best of,Trailers");
}

TEST(Settings, SomePagesAreStillToCome) {
  QCoreApplication::setApplicationVersion("1.4.0");
  ViewDriver view(R"(
    import QtQuick
    import Orvo.HomeViews
    import Orvo.Kit
    Rectangle {
      width: 600; height: 300; color: Theme.bg0
      PlanStoragePage { anchors.fill: parent }
      Row { spacing: 8; ComingSoonBadge {} AppVersionLabel { objectName: "version" } }
    })");
  EXPECT_EQ(view.item("version")->property("text"), "Version 1.4.0");
  view.shoot("coming-soon");
}

TEST_F(Home, TheMenuOfACardMovesRecordingsAndTakesThemOutAgain) {
  addFolder("f", "Season 2");
  add("1", "Pilot");
  ASSERT_TRUE(lists("1"));
  // Opens the picker from the card's menu and waits for its field, as the keys that follow are
  // meant for it.
  const auto choose = [&] {
    view->rightClick("card 1");
    ASSERT_TRUE(view->waitFor([&] { return view->find("actionMove to..."); }));
    view->click("actionMove to...");
    ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField"); }));
    QTest::qWait(250);
  };
  choose();
  shootBoth("home-move-to");
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Season 2" && notices().size() == 1; }));
  // The picker stays open after a choice, with the same folder current. A second Return therefore
  // takes the recording out of Season 2 again.
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:-" && notices().size() == 2; }));
  // No folder has this name, so Return makes one and moves the recording there in the same step.
  view->type("Best of");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Best of"; }));
  // The notice may come after the row has changed, so it is awaited on its own before all three
  // are compared in their order.
  EXPECT_TRUE(view->waitFor([&] { return notices().size() == 3; }));
  EXPECT_EQ(notices(), QStringList({"\"Pilot\" moved to Season 2", "\"Pilot\" removed from Season 2",
                                    "Created \"Best of\" and moved recording"}));
}

TEST_F(Home, AfterAMoveTheNextClickAndTheNextWordsAreForAnotherRecording) {
  addFolder("f", "Season 2");
  for (const char* id : {"1", "2", "3", "4", "5", "6", "7"}) add(id, id);
  ASSERT_TRUE(lists("7"));
  ASSERT_TRUE(shows("1"));
  // Puts the cursor into the title of 1 first. That field is the one that could wrongly get the
  // words typed at the end.
  view->click("title");
  view->rightClick("card 1");
  view->click("actionMove to...");
  ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField"); }));
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  // Only the beginning is compared, as the six other recordings follow in the same text.
  ASSERT_TRUE(view->waitFor([&] { return foldersOfRecordings().startsWith("1:Season 2"); }));
  // Closes the picker and goes to another recording. What is typed next must reach neither the
  // picker nor the title of 1.
  view->click("card 7");
  view->type("lost");
  EXPECT_TRUE(shows("7"));
  EXPECT_FALSE(view->find("pickerField"));
  EXPECT_EQ(session.text("SELECT title FROM recordings WHERE id = '1'"), "1");
}

TEST_F(Home, AfterTheLastTracksAreDeletedTheRecordingsAreShown) {
  add("1", "Pilot");
  addTracks("p");
  ASSERT_TRUE(lists("p"));
  // The tracks' own page is open when they are deleted, so the pane loses what it shows and has to
  // go on to the recording that is left.
  view->click("card p");
  ASSERT_TRUE(view->waitFor([&] { return view->find("preparationTitle"); }));
  view->rightClick("card p");
  view->click("actionDelete");
  view->click("answerDelete");
  EXPECT_TRUE(shows("Pilot"));
}

TEST_F(Home, AQuestionAboutOneOfSeveralSelectedRecordingsNamesIt) {
  for (const char* id : {"1", "2", "3"}) add(id, QString("Take ") + id);
  ASSERT_TRUE(lists("3"));
  view->click("card 1");
  // Shift selects from 1 to 3, so the card that is clicked next lies in the middle of the
  // selection and is neither its first nor its last.
  view->click("card 3", Qt::ShiftModifier);
  view->rightClick("card 2");
  view->click("actionReset");
  ASSERT_TRUE(view->waitFor([&] { return view->find("answerReset"); }));
  // The text is a property of the dialog, which is found from its button by way of the surface
  // around it.
  const QQuickItem* question = OverlaySurface::around(view->item("answerReset"))->content();
  EXPECT_TRUE(question->property("description").toString().contains("“Take 2”"));
  view->click("answerCancel");
}

TEST_F(Home, WhoDeletesAFolderStaysInAnotherSection) {
  const auto person = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  // The title serves as the id too, so both the cards and the rows can be named by it.
  for (const char* title : {"Season 1", "Season 2"}) addFolder(title, title);
  navigation->navigateToContacts();
  const auto remove = [&](const QString& folder) {
    view->rightClick("folder " + folder);
    view->click("actionDelete");
    return view->waitFor([&] { return !view->find("folder " + folder); });
  };
  ASSERT_TRUE(remove("Season 1"));
  // The deleted folder wasn't open, so the contacts stay. The second folder is opened before it is
  // deleted, and only then does Home have to go elsewhere.
  EXPECT_EQ(navigation->section(), NavigationSection::Contacts);
  view->click("folder Season 2");
  ASSERT_TRUE(remove("Season 2"));
  EXPECT_TRUE(view->waitFor([&] { return navigation->section() == NavigationSection::Podcasts; }));
}

TEST_F(Home, SaysWhatItCannotImport) {
  const QPoint here(900, 400);
  add("1", "Pilot");
  ASSERT_TRUE(shows("Pilot"));
  // A hover leaves the drag going, which lets the picture show the region. The move below goes on
  // with the same data, at a point over the list.
  hover({session.folder.path("talk.wav")}, here);
  shootBoth("home-drop");
  QDragMoveEvent move(QPoint(300, 400), Qt::CopyAction, &dragged, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&view->window(), &move);
  shootBoth("home-drop-on-list");
  QDragLeaveEvent leave;
  QCoreApplication::sendEvent(&view->window(), &leave);
  writeFileAtomically(session.folder.path("notes.txt"), "text");
  // Even a folder, which can't be imported, is answered with a copy: after a move the file manager
  // could delete what was dropped.
  EXPECT_EQ(drop({session.folder.path()}, here), Qt::CopyAction);
  drop({session.folder.path("notes.txt")}, here);
  // Sound and a video together are refused by their names; neither file exists.
  drop({"a.wav", "b.mp4"}, here);
  // In another section the place is what is wrong, so the answer is about that, although the same
  // file was refused for its kind before.
  navigation->navigateToContacts();
  drop({session.folder.path("notes.txt")}, here);
  EXPECT_EQ(notices(), QStringList({"Drop a file, not a folder.",
                                    "Please upload MP3, WAV, M4A, AAC, FLAC, OGG or MP4, MOV, M4V.",
                                    "Import cancelled: video files must be imported on their own. Multitrack "
                                    "recordings accept audio files only.",
                                    "Go to Recordings to import a file."}));
}

TEST_F(Home, AFailedImportSaysWhereAndOffersAnotherFile) {
  add("1", "Broken", RecordingStatus::UploadFailed);
  ASSERT_TRUE(view->waitFor([&] { return view->find("failedImport"); }));
  EXPECT_EQ(view->item("stepsHeading")->mapToScene({}).x(), view->item("title")->mapToScene({}).x());
  shootBoth("home-failed");
  int asked = 0;
  // Stands in for a person who closes the file dialog without a choice. It counts the questions,
  // as the button has to ask exactly once.
  const auto answers = FilePicker::answerWith([&](const FileQuestion&) {
    asked++;
    return QStringList();
  });
  view->click("retryImport");
  EXPECT_EQ(asked, 1);
  // The same failure with another reason: a file that can't be read calls for another page, but
  // the import can still be cancelled there.
  session.run("UPDATE recordings SET processing_error = 'Unsupported codec'");
  ASSERT_TRUE(view->waitFor([&] { return view->find("unsupportedImport"); }));
  shootBoth("home-unsupported");
  EXPECT_TRUE(view->find("cancelImport")->isVisible());
}

TEST_F(Home, AnImportThatWaitsForRoomSaysSoAndCanBeStopped) {
  add("1", "Long", RecordingStatus::Transcoding);
  ASSERT_TRUE(view->waitFor([&] { return view->find("runningImport"); }));
  // Only the error is written, the status stays. The import isn't shown as failed but as waiting,
  // and keeps its button to stop it.
  session.run("UPDATE recordings SET processing_error = 'The disk is full'");
  const auto title = [&] { return view->find("statusTitle")->property("text"); };
  EXPECT_TRUE(view->waitFor([&] { return title() == "Waiting for room"; }));
  shootBoth("home-full");
  EXPECT_EQ(view->item("cancelImport")->property("label"), "Cancel");
}

TEST_F(Home, ADraggedCardBringsItsSelectionAlongAndACardOutsideOfItComesAlone) {
  addFolder("f", "Season 2");
  addFolder("g", "Trailers");
  add("1", "Pilot", RecordingStatus::Ready, "f");
  add("2", "Noor");
  add("3", "Teaser");
  ASSERT_TRUE(lists("3") && shows("Pilot"));
  // Pilot is selected as its page is shown, so the selection is now 1 and 2, and 3 is outside of
  // it.
  view->click("card 2", Qt::ControlModifier);
  // Card 3 goes alone and must leave the selection as it is, for the next drag depends on it: card
  // 1 then brings 2 along to Season 2, where 1 has been from the start.
  view->drag(view->middle("card 3"), view->middle("folder Trailers"), 8);
  view->drag(view->middle("card 1"), view->middle("folder Season 2"), 8);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Season 2 2:Season 2 3:Trailers"; }));
}

TEST_F(Home, WhatHasLeftTheListIsNoLongerSelectedTogetherWithOthers) {
  const auto answers = UIHelpers::answerWith([](const QString&) { return QStringLiteral("Delete"); });
  const auto deleted = [&] {
    return session.text("SELECT group_concat(id) FROM recordings WHERE deleted_at IS NOT NULL");
  };
  const auto remove = [&](const QString& card) {
    view->rightClick(card);
    ASSERT_TRUE(view->waitFor([&] { return view->find("actionDelete"); }));
    view->click("actionDelete");
  };
  addFolder("f", "Season 2");
  addFolder("g", "Trailers");
  for (const char* id : {"1", "2", "3", "4"}) add(id, id, RecordingStatus::Ready, "f");
  ASSERT_TRUE(lists("4"));
  view->click("folder Season 2");
  ASSERT_TRUE(shows("1") && lists("4"));
  view->click("card 2", Qt::ControlModifier);
  // Both selected recordings leave the open folder. From then on only 1 may count as selected, or
  // the deletion of 3 below would take 2 with it.
  view->drag(view->middle("card 1"), view->middle("folder Trailers"), 8);
  ASSERT_TRUE(view->waitFor([&] { return account->recordings()->selectedPodcastIds() == QStringList("1"); }));
  view->click("card 3", Qt::ControlModifier);
  remove("card 3");
  // Just 3: neither 1 nor 2, which were selected before and are no longer in this list, may be
  // deleted along with it.
  EXPECT_TRUE(view->waitFor([&] { return deleted() == "3"; })) << deleted().toStdString();

  view->click("folder Trailers");
  ASSERT_TRUE(shows("1") && lists("2"));
  view->click("card 2", Qt::ControlModifier);
  // The selection of two is checked first, so that the last line can be put down to the row's
  // leaving the folder.
  ASSERT_EQ(account->recordings()->selectedPodcastIds(), QStringList({"1", "2"}));
  session.run("UPDATE recordings SET folder_id = NULL WHERE id = '2'");  // As another computer does.
  EXPECT_TRUE(view->waitFor([&] { return account->recordings()->selectedPodcastIds() == QStringList("1"); }));
}

TEST_F(Home, AfterADeletionWhatIsThereByThenIsSelected) {
  for (const char* id : {"1", "2", "3"}) add(id, id);
  ASSERT_TRUE(shows("1") && lists("3"));
  // Runs meanwhile between the question and its answer. What is selected afterwards has to be
  // worked out when the answer comes, not when the question is asked.
  const auto remove = [&](const QString& card, const std::function<void()>& meanwhile) {
    view->rightClick(card);
    ASSERT_TRUE(view->waitFor([&] { return view->find("actionDelete"); }));
    view->click("actionDelete");
    ASSERT_TRUE(view->waitFor([&] { return view->find("answerDelete"); }));
    meanwhile();
    view->click("answerDelete");
  };
  const RecordingState& library = account->recordings()->state();
  // 2 would have been next after 1 but disappears while the question is open, so the choice falls
  // on 3.
  remove("card 1", [&] {
    session.run("UPDATE recordings SET deleted_at = '2026' WHERE id = '2'");
    ASSERT_TRUE(view->waitFor([&] { return !library.find("2"); }));
  });
  EXPECT_TRUE(shows("3"));
  // 3 is the last one when the question comes up. 4 arrives before the answer and is what is left
  // to select.
  remove("card 3", [&] {
    add("4", "4");
    ASSERT_TRUE(view->waitFor([&] { return library.find("4"); }));
  });
  EXPECT_TRUE(shows("4"));
}

TEST_F(Home, AFolderThatWasDeletedElsewhereIsNotSelectedTogetherWithOthers) {
  for (const char* title : {"One", "Two", "Three"}) addFolder(title, title);
  view->click("folder One");
  view->click("folder Two", Qt::ControlModifier);
  session.run("DELETE FROM folders WHERE id = 'One'");
  ASSERT_TRUE(view->waitFor([&] { return !view->find("folder One"); }));
  view->rightClick("folder Two");
  // Renaming is offered for a single folder. Were One still counted, the menu would be the one for
  // several.
  EXPECT_TRUE(view->waitFor([&] { return view->find("actionRename"); })) << "it is the only one";
  view->key(Qt::Key_Escape);
  view->click("folder Three", Qt::ControlModifier);
  EXPECT_TRUE(view->waitFor([&] { return navigation->folderId() == "Three"; }));
}

TEST_F(Home, AHeldCardLiftsOffAndADragThatIsBrokenOffMovesNothing) {
  addFolder("f", "Season 2");
  add("1", "Pilot");
  ASSERT_TRUE(lists("1") && shows("Pilot"));
  const QPoint folder = view->middle("folder Season 2");
  for (const bool byKey : {true, false}) {
    view->press(view->middle("card 1"));
    // Holding the button down is enough to lift the card; the mouse hasn't moved yet.
    EXPECT_TRUE(view->waitFor([&] { return view->item("draggedCard")->isVisible(); }));
    // Approaches in steps, so that the drag is over the folder, ready to be dropped, when it is
    // broken off.
    for (const int before : {60, 30, 0}) view->hover(folder + QPoint(before, 0));
    if (byKey) shootBoth("home-drag");
    byKey ? view->key(Qt::Key_Escape) : view->interrupt();
    EXPECT_FALSE(view->item("draggedCard")->isVisible());
    // The button is still down after the drag has ended. Moving on and letting go over the folder
    // must neither lift the card again nor count as a drop.
    view->hover(folder + QPoint(5, 0));
    view->release(folder);
    EXPECT_FALSE(view->item("draggedCard")->isVisible());
    session.run("UPDATE folders SET icon = ''");  // After any write that the drop began.
    EXPECT_EQ(foldersOfRecordings(), "1:-");
  }
}

TEST_F(Home, WhatIsTypedInAFoldersPaneStaysWithThatFolder) {
  addFolder("f", "Season");
  addFolder("g", "Trailers");
  const auto folders = [&] {
    return session.text(
        "SELECT group_concat(title || ':' || ifnull(description, '')) FROM (SELECT * FROM folders ORDER BY "
        "id)");
  };
  ASSERT_TRUE(view->waitFor([&] { return view->find("folder Trailers"); }));
  navigation->navigateToFolder("f");
  // A position below the top shows that the pane is laid out; a click before that could miss its
  // field.
  ASSERT_TRUE(view->waitFor([&] { return view->item("folderDescription")->y() > 0; }));
  view->click("folderTitle");
  view->key(Qt::Key_End);
  view->type(" 2");
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return folders() == "Season 2:,Trailers:"; }));
  view->click("folderDescription");
  view->type("Boats");
  // The description was typed but not confirmed. Leaving has to store it for f, although the pane
  // shows g by then; a late look at the current folder would put "Boats" into Trailers.
  navigation->navigateToFolder("g");  // As an import does that arrives meanwhile.
  EXPECT_TRUE(view->waitFor([&] { return folders() == "Season 2:Boats,Trailers:"; }));
}

TEST_F(Home, AFolderKeepsTwoChangesThatComeBeforeTheListHasHeardOfEither) {
  addFolder("f", "Season");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folder Season"); }));
  // Nothing is awaited between the two, so the second starts from a list that still says "Season".
  // If it wrote the whole folder back, the result would be "Season:Boats".
  account->folderActions()->rename("f", "Season 2");
  account->folderActions()->describe("f", "Boats");
  session.run("UPDATE folders SET icon = ''");  // After both.
  EXPECT_EQ(session.text("SELECT title || ':' || description FROM folders"), "Season 2:Boats");
}

TEST_F(Home, ASearchSaysWhatItFindsOnceTypingRests) {
  // Made before anything is typed, so that it hears all that is said.
  SpokenTexts screenReader;
  add("1", "Pilot");
  ASSERT_TRUE(lists("1"));
  view->key(Qt::Key_P, Qt::ControlModifier);
  ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField") && view->window().activeFocusItem(); }));
  view->type("Pilot");
  EXPECT_TRUE(view->waitFor([&] { return screenReader.contains("Recordings (1)"); }));
  view->type("x");
  EXPECT_TRUE(view->waitFor([&] { return screenReader.contains("No results found"); }));
  // Typing "Pilot" passes through five searches but is spoken of once. A reader that got a message
  // for each letter would have more than these two texts.
  EXPECT_EQ(screenReader.take(), QStringList({"Recordings (1)", "No results found"}));
}

TEST_F(Home, AMoveThatFailsIsNotToldAsDone) {
  addFolder("f", "Season 2");
  add("1", "Pilot");
  ASSERT_TRUE(lists("1"));
  // SQLite allows INSTEAD OF only on views, so recordings is one. From here on each update of it
  // fails, while reading still works and the picker opens as usual.
  session.run("CREATE TRIGGER refuse INSTEAD OF UPDATE ON recordings BEGIN SELECT RAISE(ABORT, 'full'); END");
  account->podcastActions()->showMoveTo({"1"}, view->item("card 1"));
  // Keys go to whatever has the focus, so being visible isn't enough for the picker.
  ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField") && view->window().activeFocusItem(); }));
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return !notices().isEmpty(); }));
  EXPECT_EQ(notices(), QStringList("Failed to update recording folder"));
}

TEST_F(Home, ANoticeBeginsAtTheLeftWhateverTheTitlesScript) {
  addFolder("f", "Season 2");
  // The notice starts with the title in quotes, and the first letter with a direction decides for
  // the whole line. Without a countermeasure this Hebrew title would turn it round.
  add("1", "שיחה");
  ASSERT_TRUE(lists("1"));
  account->podcastActions()->showMoveTo({"1"}, view->item("card 1"));
  ASSERT_TRUE(view->waitFor([&] { return view->find("pickerField") && view->window().activeFocusItem(); }));
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  ASSERT_TRUE(view->waitFor([&] { return !notices().isEmpty(); }));
  EXPECT_FALSE(notices()[0].isRightToLeft()) << notices()[0].toStdString();
}

TEST_F(Home, ALongListChangesOneRowAndShowsWhatIsSelected) {
  addMany(200);
  ASSERT_TRUE(lists("r1"));
  const auto* rows = view->item("podcastList")->property("model").value<QAbstractItemModel*>();
  // Attached after the list is filled, so that it counts only what the write below causes.
  QSignalSpy changes(rows, &QAbstractItemModel::dataChanged);
  session.run("UPDATE recordings SET title = 'Other' WHERE id = 'r3'");
  ASSERT_TRUE(view->waitFor([&] { return view->item("card r3")->property("title") == "Other"; }));
  ASSERT_EQ(changes.size(), 1);
  // The first and the last changed index are the same: one row was announced, not the whole list,
  // which would have all visible cards bound anew.
  EXPECT_EQ(changes[0][0], changes[0][1]);

  // The exact place, including the margin above the first card, to be compared after the way there
  // and back.
  const QPoint first = view->middle("card r1");
  // Selected from outside the list, without a click on a card. The list has to scroll to r150 by
  // itself, and the card must lie inside the window, not just exist.
  account->selection()->openRecording(*account->recordings()->state().find("r150"));
  ASSERT_TRUE(lists("r150"));
  EXPECT_TRUE(QRect(QPoint(), view->window().size()).contains(view->middle("card r150")));
  EXPECT_TRUE(view->item("card r150")->property("isSelected").toBool());
  account->selection()->openRecording(*account->recordings()->state().find("r1"));
  ASSERT_TRUE(lists("r1"));
  EXPECT_TRUE(view->waitFor([&] { return view->middle("card r1") == first; })) << "below the margin again";
}

TEST_F(Home, TheListStandsWhereItStoodWhenThePageOverItIsLeft) {
  addMany(20);
  ASSERT_TRUE(lists("r1"));
  account->selection()->openRecording(*account->recordings()->state().find("r19"));
  // A card may exist below the edge of the window. 768 is the window's height, so the list has
  // really scrolled before the place is noted.
  ASSERT_TRUE(view->waitFor([&] { return view->find("card r19") && view->middle("card r19").y() < 768; }));
  const int place = view->middle("card r19").y();
  for (const bool isSeen : {false, true}) {
    view->root()->setVisible(isSeen);
    // Draws a frame in each state. Without it, hiding and showing could pass before the list had
    // reacted to either.
    view->window().grabWindow();
  }
  EXPECT_EQ(view->middle("card r19").y(), place);
}

TEST(DetailPaneLayout, FollowsThePanesWidth) {
  const struct {
    double pane, gutter, content, narrow;
  } cases[] = {{0, 48, 0, 0}, {600, 24, 552, 552}, {1000, 40, 920, 800}, {1500, 48, 1040, 800}};
  // In this table the gutter is 4 % of the pane, 24 of 600 and 40 of 1000, and stops at 48, where
  // 1500 would give 60. The content is what two gutters leave, 600 - 48 = 552, up to 1040, or 800
  // when narrow. A pane without a width yet gets no negative content.
  for (const auto& [pane, gutter, content, narrow] : cases) {
    EXPECT_EQ(DetailPaneMetrics::horizontalGutterFor(pane), gutter);
    EXPECT_EQ(DetailPaneMetrics::contentMaxWidthFor(false, pane), content);
    EXPECT_EQ(DetailPaneMetrics::contentMaxWidthFor(true, pane), narrow);
  }
  ViewDriver view(R"(
    import QtQuick
    import Orvo.HomeViews
    DetailPaneLayout {
      width: 1000; height: 600; narrow: true
      banner: Item { width: 1000; height: 40 }
      title: Item { height: 29 }
      Item { objectName: "body"; anchors.fill: parent }
    })");
  const auto body = [&] { return view.item("body")->mapRectToScene(view.item("body")->boundingRect()); };
  // 800 in the middle of 1000 leaves 100 at each side. The body begins at 112, below the banner of
  // 40 and the title of 29 with the space around them, and gets the remaining 488 of 600.
  EXPECT_EQ(body(), QRectF(100, 112, 800, 488));
  view.root()->setProperty("edgeToEdgeBody", true);
  // Only the body goes to the edges. Its top stays, and contentLeft still says 100, so what lines
  // up with the title keeps its place.
  EXPECT_EQ(body(), QRectF(0, 112, 1000, 488));
  EXPECT_EQ(view.root()->property("contentLeft"), 100);
}
