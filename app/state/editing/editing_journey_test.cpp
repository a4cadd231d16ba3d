/*
 * Takes a recording through a whole editing life: speech becomes a recording, which is edited by
 * hand and by a fake assistant, undone, branched into a second composition, saved, left and
 * reopened in quick succession, found again after a restart and exported. Editing ties a cubit to
 * the account of the running journey and starts its sync; the test then drives the parts of that
 * cubit and reads its state. Later checks compare with texts kept from earlier steps (`edited`,
 * `shortened`, `last`), so the steps depend on their order.
 */
#include "app/services/editor/exports/audio_export_service.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/state/editor_actions/testing/recording_assistant.h"
#include "app/testing/journey.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/wait_for.h"

namespace {

struct Editing {
  explicit Editing(Journey& journey, const QString& recordingId)
      : journey(journey),
        cubit(TranscriptEditCubit::create(
            recordingId, {.analytics = journey.analytics,
                          .quitSaves = journey.saves,
                          .waveforms = waveforms,
                          .accessToken = [&journey] { return journey.auth.accessToken(); }})) {
    const PowerSyncState& account = journey.session->state();
    // The sync works with these, so they are set before it is started. The launch does not wait
    // for it; opens() does.
    cubit->setSyncDependencies({.userId = journey.preferences.text("id").value(),
                                .database = account.db,
                                .queue = account.recordingQueue,
                                .files = account.recordingAttachmentSyncService,
                                .downloads = account.downloadTracker});
    launch(cubit->files().startSync(), "startSync");
  }
  // Editing can begin once a composition is current and the audio has been analysed. Gives up
  // after 60 seconds and returns false.
  bool opens() const {
    return waitFor([&] { return state().history.currentCommitId && !state().project.isAnalyzingAudio; },
                   60'000);
  }
  const TranscriptEditState& state() const { return cubit->state(); }
  EditScope me() const { return cubit->scope(); }
  // The place of the first unit that begins with the word, in any case, so "city" also finds
  // "city.". Places shift with each edit, so ask again after one. Without a hit the test fails and
  // the list is empty, which callers that use first() must not meet.
  QList<quint64> at(const QString& word) const {
    for (const TranscriptUnit& unit : state().transcript)
      if (unit.text().startsWith(word, Qt::CaseInsensitive)) return {unit.index()};
    ADD_FAILURE() << "no " << word.toStdString();
    return {};
  }
  // Words that are only proposed for deletion are left out too, so a proposal reads here as if it
  // had been accepted.
  QString text() const {
    QStringList words;
    for (const TranscriptUnit& unit : state().transcript)
      if (!unit.isSilence() && !unit.isPendingDelete()) words << unit.text().toString();
    return words.join(u' ');
  }

  Journey& journey;
  // Stays before `cubit`, whose initializer already passes it on: members are built in the order
  // of their declaration.
  std::shared_ptr<WaveformCacheService> waveforms =
      std::make_shared<WaveformCacheService>([&journey = journey] { return journey.preferences.text("id"); });
  std::shared_ptr<TranscriptEditCubit> cubit;
};

/// As the back end will write it: two speakers, and somebody who says "um".
void addSpeakerAndFillers(const Recording& recording) {
  const QString path =
      AppPaths::storageRoot() + "/transcripts/" + recording.transcriptFileId.value_or(recording.id) + ".json";
  Transcript transcript = Transcript::fromFile(readFile(path));
  transcript.speakers += "bbbbbbbbbbbbbbbbbbbbbbbb";
  // The second half goes to the speaker just added, at index 1. With the 13 words of the first
  // talk that begins at word 6, "talk".
  for (qsizetype i = transcript.words.size() / 2; i < transcript.words.size(); ++i)
    transcript.words[i].speaker = 1;
  // If each spoken word is one entry, 2 and 8 are the first two "the" of the first talk.
  for (const qsizetype filler : {2, 8}) transcript.words[filler].text = "um";
  writeFileAtomically(path, transcript.toFile());
}

}  // namespace

TEST_F(Journey, Editing) {
  QStringList ids;
  for (const char* talk : {"Welcome to the program. Today we talk about the history of the city.",
                           "This is another talk about the weather in the mountains."}) {
    const QString path = folder.path("talk.wav");
    speakToFile(talk, path);
    ids += resultOf(library().createFromAudioFile(path)).value();
    ASSERT_TRUE(becomes(ids.last(), RecordingStatus::Ready));
  }
  const QString id = ids.first();
  const auto& files = session->state().recordingAttachmentSyncService;
  // The transcript has to be on the disk before it can be rewritten, and the rewriting has to come
  // before the recording is opened, so that the editor imports the changed words.
  ASSERT_TRUE(waitFor([&] { return resultOf(files->getSnapshot(id)).filesReady; }));
  addSpeakerAndFillers(*resultOf(library().getFullRecording(id)));

  auto editing = std::make_unique<Editing>(*this, id);
  ASSERT_TRUE(editing->opens());
  EXPECT_EQ(editing->state().transcript.speakerRuns().size(), 2u);
  const auto done = [](EditResult result) { return result == EditResult::Applied; };
  TranscriptEditCubit* cubit = editing->cubit.get();

  // Words are deleted, pasted and corrected.
  EXPECT_TRUE(done(resultOf(cubit->text().deleteAtIndices(editing->me(), editing->at("welcome"))).result));
  const quint64 talk = editing->at("talk").first();
  cubit->copyPaste().copyUnitsForStateRange(UnitRange::at(talk), "copy");
  EXPECT_TRUE(done(
      resultOf(cubit->copyPaste().pasteCopiedUnitsAfter(editing->me(), editing->at("history").first()))));
  // The correction is a proposal with a group of its own until that group is accepted.
  const Replacement correction =
      resultOf(cubit->corrections().replaceAtIndices(editing->me(), editing->at("city"), "town.", false));
  ASSERT_TRUE(correction.groupId);
  EXPECT_TRUE(done(resultOf(cubit->pendingEdits().acceptGroup(editing->me(), *correction.groupId))));

  // The assistant proposes to take fillers out: one stays.
  const auto assistant = std::make_shared<FakeAssistant>();
  const EditorActionRegistration& deleteFillers = *EditorActionRegistry::registrationFor("delete_fillers");
  // The arguments go through the action's own parser, as plain JSON would. Both fillers match, and
  // each becomes a group that can be decided on alone.
  resultOf(EditorActionRunner::run(deleteFillers, {editing->cubit, editing->me(), "call", assistant},
                                   deleteFillers.parser({{"words", {"um"}}}, *assistant).value));
  const QList<GroupInfo> fillers = resultOf(cubit->pendingEdits().getPendingGroups(editing->me()));
  ASSERT_EQ(fillers.size(), 2);
  // Discarding comes first, because acceptPendingEdits() then takes whatever is still proposed.
  EXPECT_TRUE(done(resultOf(cubit->pendingEdits().discardGroup(editing->me(), fillers[0].groupId))));
  EXPECT_TRUE(done(resultOf(cubit->pendingEdits().acceptPendingEdits(editing->me()))));
  const QString edited = editing->text();
  EXPECT_EQ(edited.count("um"), 1);
  EXPECT_TRUE(edited.endsWith("town.")) << edited.toStdString();

  EXPECT_TRUE(done(resultOf(cubit->undoRedo().undoLastEdit(editing->me()))));
  // The text would not show this undo, since text() skips words that are proposed for deletion;
  // only the flag tells that the acceptance was taken back.
  EXPECT_TRUE(editing->state().history.hasPendingEdits) << "one filler is only proposed to go again";
  EXPECT_TRUE(done(resultOf(cubit->undoRedo().redoLastEdit(editing->me()))));
  EXPECT_EQ(editing->text(), edited);

  // A second composition, which is shorter.
  const auto first = editing->state().history.currentCommitId;
  EXPECT_TRUE(done(resultOf(cubit->compositions().createCommit(editing->me(), "Short"))));
  EXPECT_TRUE(done(resultOf(cubit->text().deleteAtIndices(editing->me(), {0, 4})).result));
  const QString shortened = editing->text();
  EXPECT_TRUE(done(resultOf(cubit->compositions().restoreCommit(editing->me(), *first))));
  EXPECT_EQ(editing->text(), edited);

  // It saves itself.
  EXPECT_TRUE(cubit->saver().hasUnsavedChanges());
  // Nothing here asks for a save: the saver has to get there on its own.
  EXPECT_TRUE(waitFor([&] { return !cubit->saver().hasUnsavedChanges(); }));

  // Another recording is chosen right after an edit, then the first one, and again without an edit.
  auto edit = cubit->text().deleteAtIndices(editing->me(), editing->at("to"));
  std::vector<Task<>> closing;
  for (const QString& next : {ids[1], id, ids[1], id}) {
    // Closing is not awaited either: the next cubit opens while earlier ones may still be closing,
    // even for the same recording. The loop ends on the first recording, whose text is compared
    // below.
    closing.push_back(editing->cubit->close());
    editing = std::make_unique<Editing>(*this, next);
    ASSERT_TRUE(editing->opens());
  }
  for (Task<>& close : closing) resultOf(std::move(close));
  EXPECT_TRUE(done(resultOf(std::move(edit)).result));
  const QString last = editing->text();
  // "to" was the first word left after "Welcome" went, so the expected text is `edited` without
  // its first word and blank.
  EXPECT_EQ(last, edited.mid(edited.indexOf(' ') + 1));

  // A new run of the program finds it all.
  resultOf(editing->cubit->close());
  editing.reset();
  resultOf(OrvoEditorService::instance().disposeSharedHandle());
  endProgram();
  startProgram();
  editing = std::make_unique<Editing>(*this, id);
  ASSERT_TRUE(editing->opens());
  // The old pointer belonged to the first Editing, which the loop above replaced.
  cubit = editing->cubit.get();
  EXPECT_EQ(editing->text(), last);
  const QList<CompositionInfo> compositions = editing->state().history.compositions;
  ASSERT_EQ(compositions.size(), 3);
  EXPECT_EQ(compositions[2].name, "Short");

  const QString exported = folder.path("export.wav");
  resultOf(
      exportNormalized(cubit->session().engine(editing->me()), {.format = ".wav", .bitDepth = 24}, exported));
  const auto sound = resultOf(OrvoEditorHandle::probeAudioMetadata(exported));
  // The file has to last as long as the edited transcript, to a hundredth of a second.
  EXPECT_NEAR(sound->durationSeconds.value(), editing->state().transcript.duration().count(), 0.01);

  // The composition that was not current when the program ended has kept its text as well.
  EXPECT_TRUE(done(resultOf(cubit->compositions().restoreCommit(editing->me(), compositions[2].commitId))));
  EXPECT_EQ(editing->text(), shortened);
  resultOf(cubit->close());
  resultOf(OrvoEditorService::instance().disposeSharedHandle());
}
