/*
 * Runs recordings against a started engine and a test session, and checks when they are opened, go
 * on or are replaced. Changes from another device are played by writing to the recording's row,
 * either with plain SQL or as an applied answer of the back end. The tests then wait for the
 * signals and the editing state to follow. Pages close their editing state in the background, so
 * the fixture waits for that before it takes down what they use.
 */
#include "app/state/open_recording/open_recording.h"

#include <gtest/gtest.h>

#include "app/attachments/account_file_transfers.h"
#include "app/models/schema.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/testing/ten_words.h"
#include "app/state/editing/text/text_edits.h"
#include "app/testing/scripted_uploads.h"
#include "app/testing/test_session.h"
#include "sync/row_store.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

/// An account with two recordings whose files are here, "first" and "second", and the pages that open them.
struct RecordingPages : testing::Test {
  // Server and clock are taken from the session when the maker is called, not when this lambda is
  // written down.
  TestSession session{[this](auto... arguments) {
    const auto service = uploadsTo(session.server);
    return AccountFileTransfers::maker({service, std::make_shared<EngineAudioNormalizer>(), session.clock})(
        std::move(arguments)...);
  }};
  OrvoEditorService editor{startedEngine()};
  std::shared_ptr<WaveformCacheService> waveforms =
      std::make_shared<WaveformCacheService>([] { return QStringLiteral("ann"); }, session.clock);

  // Weak, so that the list itself doesn't keep alive what TearDown waits to see gone.
  std::vector<std::weak_ptr<TranscriptEditCubit>> opened;

  void TearDown() override {
    // What is still being opened would go on in the next test.
    const auto isOver = [](const auto& editing) { return editing.expired(); };
    EXPECT_TRUE(waitFor([&] { return std::ranges::all_of(opened, isOver); }));
    // Saves go first, as they may still need the engine's handle that is disposed of next.
    resultOf(session.saves.flushAll());
    resultOf(editor.disposeSharedHandle());
    resultOf(waveforms->close());
    OrvoToast::reset();
  }

  void signIn() { session.signIn(QStringLiteral("ann")); }
  /// The program has run before: the recordings are there, and nobody has signed in yet.
  void SetUp() override {
    OrvoToast::reset(session.clock);
    // Signed in just long enough to have a database for the rows below.
    signIn();
    for (const char* id : {"first", "second"}) {
      const QString root = AppPaths::storageRoot();
      writeTone(root + "/attachments/" + id + ".wav", 4);
      writeTenWords(root + "/transcripts/" + id + ".json");
      session.run("INSERT INTO recordings(id, owner_id, title) VALUES (?, 'ann', 'The talk')", {QString(id)});
      // The single bound value stands for ?1 three times: "first" becomes the id, the recording
      // and the audio key. With the extension "wav" that matches attachments/first.wav, written
      // above.
      session.run(
          "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) "
          "VALUES (?1, 'ann', ?1, ?1, 'wav', '2026-01-01T00:00:00Z')",
          {QString(id)});
      resultOf(PodcastFilesRepository(session.cubit->db(), QStringLiteral("ann")).setEnabled(id, true));
    }
    session.restart();
  }
  std::shared_ptr<OpenRecording> open(const QString& id) {
    const auto page =
        OpenRecording::create(session.cubit, Recording{.id = id, .title = QStringLiteral("The talk")},
                              {.editor = editor,
                               .runtime = startedEngine(),
                               .analytics = session.analytics,
                               .quitSaves = session.saves,
                               .clock = session.clock,
                               .waveforms = waveforms,
                               .accessToken = []() -> Task<QString> { co_return "token"; }});
    // Holds a plain pointer: a shared one inside the page's own connection would keep the page
    // alive for good. The signal tells of replacements alone, so the first editing state is noted
    // by hand.
    const auto note = [this, page = page.get()] { opened.push_back(page->editing()); };
    QObject::connect(page.get(), &OpenRecording::editingReplaced, note);
    note();
    return page;
  }
  static bool opens(const OpenRecording& recording) {
    const auto isEditable = [&] {
      // Asks for editing() at each try, so a replacement that happens during the wait is followed
      // too.
      const TranscriptEditCubit& editing = *recording.editing();
      return editing.state().history.currentCommitId && !editing.state().project.isAnalyzingAudio;
    };
    return waitFor(isEditable);
  }
  /// Why it couldn't, if so.
  static QString erase(const OpenRecording& recording) {
    // An empty reason means that the deletion went through, which is why the tests compare it with
    // QString().
    return resultOf(recording.editing()->text().deleteAtIndices(recording.editing()->scope(), {0})).reason;
  }
};

}  // namespace

TEST_F(RecordingPages, OpenTheirRecordingOnceTheAccountIsThere) {
  const auto page = open("first");
  // Without a user start() leaves before startSync(), so the engine has nothing open.
  EXPECT_FALSE(page->editing()->session().isOpen());
  signIn();
  EXPECT_TRUE(opens(*page));
}

TEST_F(RecordingPages, LeaveTheRecordingOpenThatIsEdited) {
  signIn();
  const auto edited = open("first");
  ASSERT_TRUE(opens(*edited));
  auto editor = edited->enterEditor();
  // Its start() finds the editor of "first" open and only listens for its end.
  const auto next = open("second");  // As Home does when an import arrives.
  EXPECT_FALSE(next->enterEditor());
  EXPECT_EQ(erase(*edited), QString());
  EXPECT_FALSE(next->editing()->session().isOpen());
  resultOf(edited->editing()->saver().save());
  // Letting go of the result runs the deleter, whose event makes the waiting recording start.
  editor.reset();
  EXPECT_TRUE(opens(*next));
}

TEST_F(RecordingPages, OpenTheirRecordingAgainOnceItsRemovedFilesAreBack) {
  signIn();
  const auto page = open("first");
  ASSERT_TRUE(opens(*page));
  // Nothing may be left to save when the handle is taken away below.
  resultOf(session.saves.flushAll());
  resultOf(editor.disposeIfHoldsRecording("first"));  // As the removal of its local copy does.
  // The same editing state opens the recording again; no replacement of it is needed.
  resultOf(page->editing()->files().catchUp());
  ASSERT_TRUE(opens(*page));
  EXPECT_EQ(erase(*page), QString());
}

TEST_F(RecordingPages, OpenTheirRecordingAgainAfterAResetBeforeItsFirstSave) {
  signIn();
  const auto page = open("first");
  resultOf(EditorSavedFilesWriter::clearPendingForRecording("first"));
  resultOf(editor.invalidateForRecording("first"));
  // The project is NULL before and after, so comparing names shows no reset. It is noticed because
  // the saver's generation is no longer current for the recording. last_modified gives the row a
  // change to be heard of.
  session.run("UPDATE recordings SET orvoproj_file_id = NULL, last_modified = 'now' WHERE id = 'first'");
  ASSERT_TRUE(opens(*page));
  EXPECT_EQ(erase(*page), QString());
}

TEST_F(RecordingPages, EndTheEditorWhenItsRecordingIsResetOrGoneAndSaySo) {
  QStringList told;
  const auto person = UIHelpers::answerWith([&](const QString& question) {
    told << question;
    return QStringLiteral("OK");
  });
  signIn();
  const auto page = open("first");
  ASSERT_TRUE(opens(*page));
  ASSERT_EQ(erase(*page), QString());
  // The row now names this page's own project, which must not count as foreign when the title
  // changes below.
  resultOf(session.saves.flushAll());
  // Held to the end: messages are shown only while an editor is open, and this one doesn't keep
  // its own recording from being opened anew.
  const auto editor = page->enterEditor();
  int ended = 0;
  QObject::connect(page.get(), &OpenRecording::editorOutdated, [&] { ended++; });
  const auto before = page->editing();

  session.run("UPDATE recordings SET title = 'Another' WHERE id = 'first'");
  ASSERT_TRUE(waitFor([&] { return page->title() == "Another"; }));
  EXPECT_EQ(ended, 0) << "its own save counts for another device's";
  // Goes from a named project to none, which replaces the editing state and tells of the reset.
  session.run("UPDATE recordings SET orvoproj_file_id = NULL WHERE id = 'first'");
  ASSERT_TRUE(waitFor([&] { return ended == 1; }));
  EXPECT_NE(page->editing(), before);
  // The user is still signed in, so the missing row counts as deleted.
  session.run("DELETE FROM recordings WHERE id = 'first'");
  EXPECT_TRUE(waitFor([&] { return ended == 2; }));
  EXPECT_EQ(told, QStringList({"Recording reset elsewhere", "Recording deleted elsewhere"}));
}

TEST_F(RecordingPages, SaveWhatIsUnsavedBesideAnEditFromElsewhere) {
  signIn();
  const auto page = open("first");
  ASSERT_TRUE(opens(*page));
  resultOf(session.saves.flushAll());
  ASSERT_EQ(erase(*page), QString());
  const auto former = page->editing();
  const SharedResult<> isComing;
  const auto engineIsBusy = [=]() -> Task<> { co_await isComing; };
  // Occupies the engine with the save of another recording until isComing is set. The save started
  // next has to wait behind it, so the row changes while the edit is still unsaved.
  auto before = editor.saveProjectForRecording("another", true, engineIsBusy);
  auto saving = former->saver().save();

  QString project;
  QObject::connect(page.get(), &OpenRecording::read,
                   [&](const Recording& row) { project = row.orvoprojFileId.value_or(QString()); });
  const auto editThere = [&](const QString& file) {
    session.run(
        "UPDATE recordings SET orvoproj_file_id = ?, known_edits = '{\"there\": 1}' WHERE id = 'first'",
        {file});
    return waitFor([&] { return project == file; });
  };
  // Read while there are unsaved changes, so rowChanged() takes the way through saveBeside().
  ASSERT_TRUE(editThere("edited-there"));
  isComing.set();
  resultOf(std::move(before));
  resultOf(std::move(saving));
  // The page's own save has put its project in the place of "edited-there". The row is no longer
  // foreign, so the editing state stays.
  ASSERT_TRUE(waitFor([&] { return project != "edited-there"; }));
  EXPECT_EQ(page->editing(), former);
  // The save must not claim to know the edit made there, or the back end would take it for a
  // successor and drop the other one.
  const QString known = session.text("SELECT known_edits FROM recordings WHERE id = 'first'");
  EXPECT_FALSE(known.isEmpty() || known.contains("there")) << "the back end keeps both";

  resultOf(session.saves.flushAll());
  // Now everything is saved, so the same change replaces the editing state.
  ASSERT_TRUE(editThere("edited-there-again"));
  EXPECT_TRUE(waitFor([&] { return page->editing() != former; })) << "there is nothing to keep";
}

TEST_F(RecordingPages, GoOnWhenTheirRecordingIsOnlyOpenedElsewhereToo) {
  signIn();
  const auto page = open("first");
  ASSERT_TRUE(opens(*page));
  resultOf(session.saves.flushAll());
  ASSERT_EQ(erase(*page), QString());
  const auto editor = page->enterEditor();
  int ended = 0;
  QObject::connect(page.get(), &OpenRecording::editorOutdated, [&] { ended++; });
  QString project;
  QObject::connect(page.get(), &OpenRecording::read,
                   [&](const Recording& row) { project = row.orvoprojFileId.value_or(QString()); });
  const auto person = UIHelpers::answerWith([](const QString&) { return QStringLiteral("OK"); });
  // Applies a row as an answer of the back end and waits until the page has read it. Owner and
  // title are filled in with the values they had, so the project and its edit time are what
  // differs.
  const auto hears = [&](Json row) {
    session.run("DELETE FROM ps_crud WHERE id > 0");  // All that is here was sent.
    row.update({{"owner_id", "ann"}, {"title", "The talk"}});
    resultOf(session.cubit->db()->write([&](Transaction& transaction) {
      applyAnswer(transaction, accountSchema(), {}, {.rows = {{{"recordings", "first"}, row}}, .next = 1});
    }));
    return waitFor([&] { return project == row["orvoproj_file_id"].get<QString>(); });
  };
  // Without edited_at the project was only opened there, and the unsaved edit here goes on.
  ASSERT_TRUE(hears({{"orvoproj_file_id", "opened-there"}}));
  // With nothing left to save, the next foreign project is opened at once.
  resultOf(page->editing()->saver().save());
  ASSERT_TRUE(hears({{"orvoproj_file_id", "edited-there"}, {"edited_at", "2026-01-02T00:00:00.000Z"}}));
  ASSERT_TRUE(waitFor([&] { return ended > 0; }));
  // The count would be 2 if the project that was only opened had ended the editor too.
  EXPECT_EQ(ended, 1) << "for the edit alone";
}
