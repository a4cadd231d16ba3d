/*
 * Lets an export, a breath scan, an import, a request to the assistant, a deletion and a renaming
 * from elsewhere overlap while one recording is open and has been playing. Once the edits have
 * settled, the text and its length are noted, and the program quits while the export is still
 * running. After a new start both must be as noted, the new title must be there, and the import
 * must become ready.
 */
#include "app/models/record_stamps.h"
#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/lifecycle/quit_sequence.h"
#include "app/start/testing/window_journey.h"
#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/text/text_edits.h"
#include "app/testing/recorded_talk.h"
#include "core/wire/account_messages.h"

using namespace std::chrono_literals;

namespace in_the_window {

namespace {

/// Somebody who asks for a place in the text names it so that there is only one.
QString lastUniqueWord(const QString& text) {
  QStringList words = text.toLower().split(u' ');
  for (QString& word : words) word.remove(QRegularExpression("[^a-z]"));
  // In "this is another talk about the talk" the search from the end passes over "talk", which
  // occurs twice, and "the", which is too short, and returns "about". Without such a word the
  // result is empty.
  for (const QString& word : words | std::views::reverse)
    if (word.size() > 3 && words.count(word) == 1) return word;
  return {};
}

}  // namespace

TEST_F(Journey, EverythingAtOnce) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  recordTalk(folder.path("talk.wav"));
  speakToFile("This is another talk about the weather in the mountains.", folder.path("other.wav"));
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(folder.path("talk.wav"), QPoint(900, 400));
  ASSERT_TRUE(view->waitFor([&] { return isFree(view->find("edit")); }, 120'000));
  ASSERT_TRUE(edits());
  const QString card = "card " + editing().recordingId();
  const auto me = [&] { return editing().scope(); };
  const auto isApplied = [](const EditOutcome& edit) { return edit.result == EditResult::Applied; };
  resultOf(editing().session().engine(me()).awaitDetectors());
  // The enhancement and the scan below come after the analysis, so the session has to accept edits
  // that need it.
  ASSERT_TRUE(view->waitFor([&] { return editing().session().accepts(EditNeeds::Analyzed); }, 60'000));
  // An hour more, so that the export has enough to do.
  const quint64 last = editing().state().transcript.size() - 1;
  ASSERT_TRUE(isApplied(resultOf(editing().text().insertSilence(me(), last, 3600s))));
  ASSERT_TRUE(resultOf(editing().effects().retryEffectsSetup(me())));
  ASSERT_EQ(resultOf(editing().effects().autoEnhance(me())), EditResult::Applied);
  ASSERT_TRUE(view->waitFor([&] { return view->find("chip0"); }, 20'000));

  const auto plays = [&] {
    view->click(at(0));
    view->key(Qt::Key_Space);
    return view->waitFor([&] { return openEditor()->player()->isActive(); });
  };
  ASSERT_TRUE(plays());
  // The handle is kept because the export has to be cancelled after the window has closed, when
  // the editor can no longer be asked for it.
  const OrvoEditorHandle exported = editing().session().engine(me());
  auto exporting = AudioExportService::instance().runEngineExport(
      exported, {.format = ".mp3", .sampleRate = 44100, .bitRate = 128}, folder.path("export.mp3"));
  // None of these is awaited here, so that they run into each other. The results are collected
  // further down.
  auto scanning = editing().breaths().scanBreaths(me());
  auto importing = holders->account()->recordings()->createFromAudioFile(folder.path("other.wav"));
  const QString request = "add a 2 second pause after \"" + lastUniqueWord(text()) + '"';
  say(request);
  auto deleting =
      editing().text().deleteAtIndices(me(), {editing().state().transcript.indexAt(Seconds(4)).value()});
  const Json named{{"title", "Named elsewhere"}, {"last_modified", storedNow().toStdString()}};
  const Json title = RowWrite{"recordings", editing().recordingId(), named}.toJson();
  httplib::Client elsewhere("127.0.0.1", backend->port());
  const auto answer = elsewhere.Patch(
      "/api/upload_data/", {{"Authorization", "Bearer " + resultOf(auth.accessToken()).toStdString()}},
      toJsonText(title).toStdString(), "application/json");
  ASSERT_TRUE(answer && answer->status == 200);

  EXPECT_TRUE(isApplied(resultOf(std::move(deleting))));
  // The assistant may have planned for the words as they were before the deletion: then it says so.
  const auto answers = [&](const char* words) {
    return view->waitFor([&] { return reply().contains("Added a pause") || reply().contains(words); },
                         60'000);
  };
  EXPECT_TRUE(answers("Please ask again")) << reply().toStdString();
  // The deletion is complete by now, so a second plan is no longer overtaken by it.
  if (!reply().contains("Added a pause")) say(request);
  EXPECT_TRUE(answers("Added a pause")) << reply().toStdString();
  // Both are noted after the last edit, as they are the measure for what the next start shows.
  const QString shown = text();
  const double length = editing().state().transcript.duration().count();
  const QString other = resultOf(std::move(importing)).value();
  // Were the export done already, the edits would not have been tested against it. The added hour
  // keeps it busy until here.
  EXPECT_TRUE(AudioExportService::instance().isExporting.value());
  shootBoth("everything");
  EXPECT_TRUE(plays()) << "edits stop it";

  // The sequence runs while the window and its session still exist, because it has to save what
  // they hold.
  AppQuitSequence quit(QuitSaveFlusher::instance(), analytics);
  EXPECT_TRUE(resultOf(quit.run(QuitRoute::WindowClose)));
  closeWindow();
  // The test's process lives on, and without the cancelling the next line would wait for the whole
  // render.
  exported.cancelExportRender();  // The end of the process ends it.
  resultOf(std::move(exporting));
  resultOf(std::move(scanning));

  startProgram();
  openWindow();
  ASSERT_TRUE(shows(card));
  view->click(card);
  ASSERT_TRUE(says("title", "Named elsewhere"));
  ASSERT_TRUE(edits());
  EXPECT_EQ(text().toStdString(), shown.toStdString());
  // The lengths are compared exactly, so the hour of silence and the pause have to come back as
  // they were.
  EXPECT_EQ(editing().state().transcript.duration().count(), length);
  leaveEditor();
  const auto isReady = [&] {
    // The import may not be in the list yet, and then it counts as not ready.
    const Recording* recording = holders->account()->recordings()->state().find(other);
    return recording && recording->status == RecordingStatus::Ready;
  };
  EXPECT_TRUE(view->waitFor(isReady, 60'000));
  EXPECT_TRUE(says("title", "Named elsewhere"));
}

}  // namespace in_the_window
