#include <gtest/gtest.h>

#include <QMimeData>

#include "app/attachments/account_file_transfers.h"
#include "app/state/holders/account_holders.h"
#include "core/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/print_text.h"
#include "testing/scripted_cloud.h"
#include "testing/test_session.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

struct Home : testing::Test {
  ScriptedCloud cloud;
  TestSession session{AccountFileTransfers::maker(
      {std::make_shared<OrvoApiService>(
           OrvoApiService::Setup{.address = [this] { return cloud.server.url(); },
                                 .token = []() -> Task<QString> { co_return QStringLiteral("token"); }}),
       std::make_shared<NoAudioNormalizer>()})};
  std::shared_ptr<NavigationCubit> navigation = std::make_shared<NavigationCubit>();
  std::shared_ptr<DetailPaneCubit> detailPane = std::make_shared<DetailPaneCubit>();
  std::unique_ptr<AccountHolders> account;
  std::unique_ptr<ViewDriver> view;

  Home() {
    session.signIn("ann");
    account = std::make_unique<AccountHolders>(
        AccountHolders::Window{session.cubit, navigation, detailPane}, session.auth, session.preferences,
        RecordingCubit::Services{
            .auth = session.auth,
            .analytics = session.analytics,
            .maintenance = session.maintenance,
            .preferences = session.preferences,
            .clock = SystemClock::instance(),
            .files = RecordingCubit::defaultServices(session.auth, session.preferences).files});
    view = std::make_unique<ViewDriver>("HomeViews", "HomePage",
                                        QVariantMap{{"account", QVariant::fromValue(account.get())}},
                                        QSize(1300, 768));
  }

  /// Newest first: "1", "2", ...
  void add(const QString& id, const QString& title, RecordingStatus status = RecordingStatus::Ready,
           const QString& folder = {}) {
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, folder_id, duration, created_at, last_modified) "
        "VALUES (?1, 'ann', ?2, ?3, ?4, 2530, '2026-03-0' || (10 - ?1) || 'T10:00:00Z', ?5)",
        {id, title, QString::number(codeOf(status)), folder.isEmpty() ? SqlValue() : SqlValue(folder),
         storedNow()});
  }
  void addFolder(const QString& id, const QString& title) {
    session.run(
        "INSERT INTO folders(id, owner_id, title, icon, color, created_at) VALUES (?, 'ann', ?, 'folder', "
        "'#8B5CF6', '2026-01-01')",
        {id, title});
  }
  QString foldersOfRecordings() {
    return session.text(
        "SELECT group_concat(r.id || ':' || ifnull(f.title, '-'), ' ') FROM (SELECT * FROM recordings ORDER "
        "BY "
        "id) r LEFT JOIN folders f ON f.id = r.folder_id");
  }
  bool shows(const QString& title) {
    return view->waitFor([&] {
      const QQuickItem* shown = view->find("title");
      return shown && shown->property("text") == title;
    });
  }
  bool lists(const QString& id) {
    return view->waitFor([&] { return view->find("card " + id); });
  }
  /// Saves the window once dark and once light, for people to look at.
  void shootBoth(const QString& name) {
    QTest::qWait(400);
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(name + (dark ? "-dark" : "-light"));
    }
    Theme::instance().setDark(true);
  }
  /// Files from the desktop, over the window and then let go.
  void hover(const QStringList& paths, QPoint at) {
    QList<QUrl> urls;
    for (const QString& path : paths) urls << QUrl::fromLocalFile(path);
    dragged.setUrls(urls);
    QDragEnterEvent enter(at, Qt::CopyAction, &dragged, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view->window(), &enter);
  }
  void drop(const QStringList& paths, QPoint at) {
    hover(paths, at);
    QDropEvent drop(at, Qt::CopyAction, &dragged, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view->window(), &drop);
  }
  QMimeData dragged;
  static QStringList notices() {
    QStringList messages;
    for (const auto& notice : OrvoToast::instance().rows()) messages << notice.message;
    return messages;
  }
};

}  // namespace

TEST_F(Home, EachSectionBeginsWithItsFirstRecording) {
  shootBoth("home-empty");
  EXPECT_TRUE(view->find("importHere"));
  addFolder("f", "Season 2");
  add("1", "Field notes from the harbour, with a title that takes two lines", RecordingStatus::Transcoding);
  add("2", "Interview with Noor", RecordingStatus::Ready, "f");
  add("3", "Pilot episode");
  EXPECT_TRUE(shows("Field notes from the harbour, with a title that takes two lines"));
  shootBoth("home-importing");
  navigation->navigateToFolder("f");
  EXPECT_TRUE(shows("Interview with Noor"));
  shootBoth("home-folder");
  view->click("podcasts");
  EXPECT_TRUE(shows("Field notes from the harbour, with a title that takes two lines"));
  session.run("UPDATE recordings SET status = '600', title = 'Harbour' WHERE id = '1'");
  EXPECT_TRUE(shows("Harbour"));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("runningImport"); }));
}

TEST_F(Home, ANewFolderTakesTheRecordingThatWasDroppedOnItsPlace) {
  add("1", "Pilot");
  add("2", "Trailer");
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(shows("Pilot"));
  view->click("card 2", Qt::ControlModifier);
  view->drag(view->middle("card 1"), view->middle("createFirstFolder"), 8);
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Season 1");
  view->click("podcasts");  // Leaving the field keeps the name.
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Season 1 2:Season 1"; }));
}

TEST_F(Home, ACardShowsWhatThisComputerHasOfItsRecording) {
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
    session.run(
        "INSERT OR REPLACE INTO podcast_sync_intent(id, owner_id, enabled, download_error) "
        "VALUES (?, 'ann', ?, ?)",
        {id, i < 4, i == 3 ? SqlValue("unreachable") : SqlValue()});
  }
  ASSERT_TRUE(lists("4"));
  resultOf(session.cubit->state().storage->refresh());
  QStringList icons;
  for (const char* card : {"card 1", "card 2", "card 3", "card 4"}) {
    const auto* icon = view->item(card)->findChild<QQuickItem*>("copyIcon");
    icons << (icon->isVisible() ? icon->property("name").toString() : "none");
  }
  EXPECT_EQ(icons, QStringList({"none", "none", "cloud_off", "cloud_download"}));
  shootBoth("home-copies");
}

TEST_F(Home, APageThatLiesOverAnotherActsOnItsOwnRecording) {
  add("1", "Selected", RecordingStatus::Transcoding);
  add("2", "On top", RecordingStatus::Transcoding);
  ASSERT_TRUE(lists("2"));
  ASSERT_TRUE(shows("Selected"));
  detailPane->pushRecording(*account->recordings()->state().find("2"));
  ASSERT_TRUE(shows("On top"));
  const auto answers =
      UIHelpers::answerWith([](const QString&) { return QStringLiteral("Stop Processing"); });
  view->click("cancelImport");
  EXPECT_TRUE(view->waitFor([&] { return session.text("SELECT group_concat(id) FROM recordings") == "1"; }));
}

TEST_F(Home, ADoubleClickRenamesAFolderAndAnotherFolderEndsTheNaming) {
  addFolder("f", "Season 2");
  addFolder("g", "Trailers");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folder Trailers"); }));
  const auto titles = [&] {
    return session.text("SELECT group_concat(title) FROM (SELECT title FROM folders ORDER BY id)");
  };
  view->click("folder Season 2");
  view->doubleClick("folder Season 2");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Best of");
  view->click("folder Trailers");
  EXPECT_TRUE(view->waitFor([&] { return titles() == "Best of,Trailers"; }));
  view->doubleClick("folder Trailers");
  ASSERT_TRUE(view->waitFor([&] { return view->find("folderName"); }));
  view->type("Dropped");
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
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:-" && notices().size() == 2; }));
  view->type("Best of");
  view->key(Qt::Key_Down);
  view->key(Qt::Key_Return);
  EXPECT_TRUE(view->waitFor([&] { return foldersOfRecordings() == "1:Best of"; }));
  EXPECT_TRUE(view->waitFor([&] { return notices().size() == 3; }));
  EXPECT_EQ(notices(), QStringList({"\"Pilot\" moved to Season 2", "\"Pilot\" removed from Season 2",
                                    "Created \"Best of\" and moved recording"}));
}

TEST_F(Home, SaysWhatItCannotImport) {
  const QPoint here(900, 400);
  add("1", "Pilot");
  ASSERT_TRUE(shows("Pilot"));
  hover({session.folder.path("talk.wav")}, here);
  shootBoth("home-drop");
  QDragMoveEvent move(QPoint(300, 400), Qt::CopyAction, &dragged, Qt::LeftButton, {});
  QCoreApplication::sendEvent(&view->window(), &move);
  shootBoth("home-drop-on-list");
  QDragLeaveEvent leave;
  QCoreApplication::sendEvent(&view->window(), &leave);
  writeFileAtomically(session.folder.path("notes.txt"), "text");
  drop({session.folder.path()}, here);
  drop({session.folder.path("notes.txt")}, here);
  navigation->navigateToContacts();
  drop({session.folder.path("notes.txt")}, here);
  EXPECT_EQ(notices(), QStringList({"Drop a file, not a folder.",
                                    "Please upload MP3, WAV, M4A, AAC, FLAC, OGG or MP4, MOV, M4V.",
                                    "Go to Recordings to import a file."}));
}

TEST_F(Home, AFailedImportSaysWhereAndOffersAnotherFile) {
  add("1", "Broken", RecordingStatus::UploadFailed);
  ASSERT_TRUE(view->waitFor([&] { return view->find("failedImport"); }));
  shootBoth("home-failed");
  int asked = 0;
  const auto answers = FilePicker::answerWith([&](const FileQuestion&) {
    asked++;
    return QStringList();
  });
  view->click("retryImport");
  EXPECT_EQ(asked, 1);
  session.run("UPDATE recordings SET processing_error = 'Unsupported codec'");
  ASSERT_TRUE(view->waitFor([&] { return view->find("unsupportedImport"); }));
  shootBoth("home-unsupported");
  EXPECT_TRUE(view->find("cancelImport")->isVisible());
}
