/*
 * Plays a second computer on the same account against the window under test. That computer writes
 * rows straight to the backend over HTTP, while the tests cut and mend the wire of this one, so
 * that a change can be made there before anything of it is known here. Each test lets its own
 * uploads finish before the first write from elsewhere, then waits for the window to show the
 * outcome. Rows and the files they name travel separately, and two of the tests hold the file back
 * to see what is shown in between.
 */
#include "app/models/record_stamps.h"
#include "app/start/testing/window_journey.h"
#include "app/views/home/list/local_copy.h"
#include "app/views/shell/listeners/connectivity_toast_listener.h"
#include "core/values/new_id.h"
#include "core/wire/account_messages.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace in_the_window {

namespace {

/// What another computer of the same person does while this one looks on, or has no network.
struct ElsewhereJourney : Journey {
  std::unique_ptr<CuttableWire> wire = layWire();
  TestClock notices;  ///< For those that `expectPassing` looks at.

  void TearDown() override {
    Journey::TearDown();
    // The first test hands the toasts the clock of this fixture, so they have to let go of it
    // while it still exists.
    OrvoToast::reset();
  }
  MultitrackCubit& multitrack() { return *holders->account()->multitrack(); }

  /// There, a row is made (PUT), changed (PATCH) or deleted. That network is never cut.
  void write(const char* method, const RowWrite& row) {
    httplib::Client computer("127.0.0.1", backend->port());
    httplib::Request request;
    request.method = method;
    request.path = "/api/upload_data/";
    request.headers = {{"Host", QUrl(backend->context().address).authority().toStdString()},
                       {"Authorization", "Bearer " + resultOf(auth.accessToken()).toStdString()},
                       {"Content-Type", "application/json"}};
    request.body = toJsonText(row.toJson()).toStdString();
    const auto answer = computer.send(request);
    ASSERT_TRUE(answer && answer->status == 200) << (answer ? answer->body : "no answer");
  }
  void write(const MultitrackPreparation& tracks) {
    Json columns{{"document", tracks.document().toStdString()}};
    // Tracks that belong to no recording send no such column at all, rather than an empty one.
    if (tracks.recordingId) columns["recording_id"] = tracks.recordingId->toStdString();
    write("PUT", {"multitrack_preparations", tracks.id, columns});
  }

  bool tells(const QString& message) {
    // This asks the rows behind the notices and not the screen. Where a notice is drawn is the
    // concern of isCovered().
    return std::ranges::any_of(OrvoToast::instance().rows(),
                               [&](const ToastNotice& notice) { return notice.message == message; });
  }
  bool isCovered(const QString& button) {
    const auto place = [](const QQuickItem* item) { return item->mapRectToScene(item->boundingRect()); };
    const auto* shown = view->item("toasts")->property("contentItem").value<QQuickItem*>();
    // Both places are in scene coordinates, as notice and button have different parents.
    // Rectangles that merely touch don't intersect: a notice that starts at 140 leaves a button
    // that ends at 140 uncovered. Disabled notices don't count.
    return std::ranges::any_of(shown->childItems(), [&](const QQuickItem* notice) {
      return notice->isEnabled() && place(notice).intersects(place(view->item(button)));
    });
  }
  /// It comes, comes to rest beside the button, and goes by itself.
  void expectPassing(const QString& message, const QString& button) {
    // The list is awaited along with the message, because isCovered() takes it for granted.
    ASSERT_TRUE(view->waitFor([&] { return tells(message) && view->find("toasts"); }, 60'000));
    EXPECT_TRUE(view->waitFor([&] { return !isCovered(button); }, 20'000));
    // A notice that has gone covers nothing either, so the wait above would pass without it. This
    // tells the two cases apart.
    EXPECT_TRUE(tells(message));
    // The notice is timed by this clock, so it ends when the test says so and not during a slow
    // wait above. The toasts must have been given the clock before the message comes.
    notices.advance(5s);
    EXPECT_TRUE(view->waitFor([&] { return !tells(message); }, 20'000));
  }
};

}  // namespace

TEST_F(ElsewhereJourney, TracksAreEditedAndMixed) {
  QStringList files;
  for (const char* name : {"Ann.wav", "Ben.wav"}) {
    files << folder.path(name);
    speakToFile("Welcome to the program.", files.last());
  }
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(files, QPoint(900, 400));
  ASSERT_TRUE(shows("track Ben.wav") && shows("setUpTracks"));
  MultitrackPreparation there = multitrack().selected();
  const auto isUploaded = [&] {
    const MultitrackRepository& stored = session->state().multitrackQueue->repository();
    return !resultOf(stored.preparationHasPendingUploads(there.id));
  };
  // With an upload from here still pending, the two computers' writes would race for the same row.
  ASSERT_TRUE(view->waitFor(isUploaded, 60'000));

  // They are edited there, and the network goes before this computer has the new project. On the train
  // everything is as it was.
  const QByteArray project = readFile(session->state().multitrackQueue->file(there.project));
  // No stamp made here can be later than this one, so the row from elsewhere is the newer one.
  there.editedAt = "2999-01-01T00:00:00.000Z";
  there.revisionId = "there";
  there.title = "Harbour talk";
  // The id is new and nothing has been uploaded under it, so this computer can learn of the change
  // but can't fetch the project. The size is already right, since the same bytes follow under this
  // id once the wire is mended.
  there.project = {newId(), project.size()};
  write(there);
  ASSERT_TRUE(view->waitFor([&] { return multitrack().preparations().value(0) == there; }, 60'000));
  // The row has arrived by now and its project has not. The program then starts without a network
  // and has only what is stored here.
  wire->cut();
  closeWindow();
  startProgram();
  openWindow();
  const QString card = "card " + there.id;
  ASSERT_TRUE(shows(card));
  view->click(card);
  ASSERT_TRUE(shows("setUpTracks") && view->waitFor([&] { return multitrack().isReady(); }, 60'000));
  EXPECT_TRUE(view->item(card)->property("isLocal").toBool());
  view->click("setUpTracks");
  ASSERT_TRUE(shows("publish") && view->waitFor([&] { return multitrack().isReady(); }, 60'000));
  // The list took over the other version before the cut, but the selected tracks remain the former
  // ones as long as the new project is missing.
  EXPECT_NE(multitrack().selected(), there);
  // This comes before the listener, or its notice would not be timed by the clock that
  // expectPassing() advances.
  OrvoToast::reset(notices);
  {
    const ConnectivityToastListener offline(ConnectivityService::instance(), session);
    expectPassing("You're offline. Changes will sync when you're back online.", "publish");
  }

  // Back home the project comes.
  wire->mend();
  const QString file = folder.path("there.bin");
  writeFileAtomically(file, project);
  resultOf(OrvoApiService(uploadSetup())
               .uploadFile("bin", file, there.project.id, PresignType::assets,
                           {.contentType = "application/octet-stream"}));
  EXPECT_TRUE(
      view->waitFor([&] { return multitrack().selected() == there && multitrack().isReady(); }, 90'000));

  // They become a recording there, which can't be updated before it is processed.
  write("PUT", {"recordings",
                "mixed",
                {{"owner_id", session->getUserId()->toStdString()},
                 {"title", "Harbour talk"},
                 {"status", "400"},
                 {"created_at", "2026-01-01T00:00:00.000Z"}}});
  // The recording's row is written first, so that the link points to something that exists.
  write(there.linkedTo("mixed"));
  ASSERT_TRUE(view->waitFor(
      [&] {
        return view->item("publish")->property("label") == "Update Recording" && multitrack().isReady();
      },
      60'000));
  view->click("publish");
  expectPassing("Wait for the recording upload and processing to finish before updating its audio.",
                "publish");
  // The refusal is told as a passing notice and leaves no error behind on the tracks.
  EXPECT_EQ(multitrack().error(), "");
  view->key(Qt::Key_Left, Qt::AltModifier);
  EXPECT_TRUE(
      view->waitFor([&] { return holders->account()->selection()->page().recording.id == "mixed"; }, 20'000));
  shootBoth("mixed-elsewhere");
}

TEST_F(ElsewhereJourney, TheRecordingInTheEditorIsResetAndDeleted) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.wav"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.wav"), QPoint(900, 400));
  ASSERT_TRUE(edits());
  const QString id = editing().recordingId();
  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("history", false));
  leaveEditor();
  ASSERT_TRUE(view->waitFor([&] { return isAllUploaded(); }, 60'000));

  QString told;
  // Questions are answered with OK, and the latest one stays in `told`. The two titles awaited
  // below differ, so the answer to the reset can't pass for that to the deletion.
  const auto person = UIHelpers::answerWith([&](const QString& question) {
    told = question;
    return QStringLiteral("OK");
  });
  const auto isToldOf = [&](const RowWrite& row, const QString& title) {
    if (!edits()) return false;
    wire->cut();
    // The write has to wait until the database has noticed the cut. The change then reaches the
    // open editor as something to catch up on after the mending.
    if (!view->waitFor([&] { return !session->db()->status().state().connected; }, 90'000)) return false;
    // A row without columns stands for a deletion: {"recordings", id} is sent as DELETE, and the
    // reset with its columns as PATCH.
    write(row.columns.empty() ? "DELETE" : "PATCH", row);
    wire->mend();
    return view->waitFor([&] { return told == title && !view->find("viewer"); }, 60'000);
  };
  Json reset{{"last_modified", storedNow().toStdString()}};
  // Each name gets its suffix, as in "orvoproj_file_id", and a null clears that column. The row
  // itself stays, so the page still has its title afterwards.
  for (const char* file :
       {"orvoproj", "working_state", "named_states", "arrangement_state", "detector_state"})
    reset[file + std::string("_file_id")] = nullptr;
  ASSERT_TRUE(isToldOf({"recordings", id, reset}, "Recording reset elsewhere"));
  EXPECT_TRUE(says("title", "talk"));
  ASSERT_TRUE(isToldOf({"recordings", id}, "Recording deleted elsewhere"));
  EXPECT_TRUE(shows("importHere")) << "the page of what is gone stays";
}

TEST_F(ElsewhereJourney, ANewerEditStandsWhenAnOlderOneArrives) {
  speakToFile("Welcome to the program. Today we talk about the history of the city.",
              folder.path("talk.wav"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.wav"), QPoint(900, 400));
  const auto deletes = [&](const char* word) {
    if (!edits()) return false;
    view->doubleClick(at(wordAt(word)));
    view->key(Qt::Key_Delete);
    // This is read before leaving, since the text can be reached only while the editor is open.
    const bool isGone = reads(word, false);
    leaveEditor();
    return isGone;
  };
  ASSERT_TRUE(deletes("history"));
  const QString id = holders->account()->selection()->page().recording.id;
  const auto project = [&] {
    return resultOf(holders->account()->recordings()->getFullRecording(id))->orvoprojFileId.value_or("");
  };
  ASSERT_TRUE(view->waitFor([&] { return isAllUploaded(); }, 60'000));

  // There it is saved again, after a word was deleted here without a network.
  const QString there = newId(), saved = folder.path("there.bin");
  // The copy is taken between the two deletions, so it lacks "history" and still has "city". That
  // makes it possible to tell at the end whose version was opened.
  ASSERT_TRUE(QFile::copy(AppPaths::attachments() + "/" + project() + ".bin", saved));
  wire->cut();
  ASSERT_TRUE(deletes("city"));
  // The deletion of "city" is stamped with today's time and this row with the year 2999, so the
  // older edit is the one that gets sent later, after the mending.
  write("PATCH",
        {"recordings",
         id,
         {{"orvoproj_file_id", there.toStdString()}, {"last_modified", "2999-01-01T00:00:00.000Z"}}});
  wire->mend();
  // The edit's file comes later. The sound is here, and nobody is asked to give it up.
  const auto isArriving = [&] {
    const RecordingDetails* page = shownRecording();
    return page && page->recording().orvoprojFileId == there && page->isBeingUpdated();
  };
  // Both must hold: this computer has sent what it had, and the page still names the file from
  // elsewhere, whose bytes are not there yet.
  ASSERT_TRUE(view->waitFor([&] { return isAllUploaded() && isArriving(); }, 60'000));
  EXPECT_TRUE(view->item("edit")->isVisible());
  EXPECT_FALSE(view->item("cancelDownload")->isVisible());
  EXPECT_FALSE(view->find("localAudio"));
  const auto isNoted = [&] {
    return session->state().storage->state().snapshot->copies.value(id).restoring();
  };
  ASSERT_TRUE(view->waitFor(isNoted, 60'000));
  // The store counts the copy as being restored, but the card doesn't show it.
  EXPECT_FALSE(view->item("card " + id)->findChild<LocalCopy*>()->isRestoring());
  shootBoth("edit-arrives");
  // Its compositions stay in sight, and the one that is clicked opens when it is here.
  view->click("composition " + shownRecording()->compositions()->list().first().name);
  resultOf(
      OrvoApiService(uploadSetup())
          .uploadFile("bin", saved, there, PresignType::assets, {.contentType = "application/octet-stream"}));
  ASSERT_TRUE(shows("viewer"));
  // "city" was deleted here, so its return shows that the version from elsewhere was opened.
  EXPECT_TRUE(reads("city")) << text().toStdString();
}

}  // namespace in_the_window
