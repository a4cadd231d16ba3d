/*
 * Sets up an account with a stored recording and all that opening it takes: the database, a
 * scripted cloud, the attachment queue, the file sync and the real engine. SetUp() writes the
 * files and rows first, then builds the services on them, and last the editing state, which gets
 * them as its sync dependencies. A test then calls opens(), which starts the sync and waits until
 * the recording is there. TearDown() closes them again, beginning with the editing state.
 */
#pragma once

#include "app/attachments/normalization/recording_attachment_sync_service.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_loader.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/testing/account_database.h"
#include "app/testing/scripted_uploads.h"
#include "testing/scripted_cloud.h"
#include "testing/wait_for.h"

/// An account with the recording "r", which was just transcribed: its files are here, and it has no project
/// yet. It is opened by the way that the program takes.
struct StoredRecording : testing::Test {
  TemporaryFolder folder;
  TestClock clock;
  Preferences preferences;
  AnalyticsService analytics{preferences, clock};
  QuitSaveFlusher quitSaves{clock};
  AccountDatabase account;
  ScriptedCloud cloud;
  OrvoEditorService editor{startedEngine(), builtAssets()};
  std::shared_ptr<WaveformCacheService> waveforms =
      std::make_shared<WaveformCacheService>([] { return QStringLiteral("ann"); }, clock);
  std::shared_ptr<PodcastAttachmentQueue> queue;
  SyncDependencies sync;
  std::shared_ptr<TranscriptEditCubit> editing;

  void SetUp() override {
    OrvoToast::reset(clock);
    // The roots and the account are set before the storage root is asked for, and the files below
    // are written under it.
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    const QString root = AppPaths::storageRoot();
    // The file's name has to match the audio key "original" and the extension "wav" in the row
    // below. The 4 seconds are the length that the transcript names, too.
    writeTone(root + "/attachments/original.wav", 4);
    writeTenWords(root + "/transcripts/r.json");
    // No project file is named here, so projectFile() has nothing to show until something stores
    // one.
    account.run("INSERT INTO recordings(id, owner_id, title) VALUES ('r', 'ann', 'The talk')");
    account.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) "
        "VALUES ('o', 'ann', 'r', 'original', 'wav', '2026-01-01T00:00:00Z')");

    const PodcastFilesRepository files(account.database(), QStringLiteral("ann"));
    resultOf(files.setEnabled("r", true));
    // One tracker for the queue and the sync, so that both speak of the same downloads.
    const auto downloads = std::make_shared<DownloadTracker>(clock);
    queue = PodcastAttachmentQueue::create({.service = uploadsTo(cloud.server),
                                            .repository = files,
                                            .downloads = downloads,
                                            .storageRoot = root,
                                            .arrivalsSince = clock.now(),
                                            .clock = clock});
    sync = {.userId = QStringLiteral("ann"),
            .database = account.database(),
            .queue = queue,
            .files = newFiles(),
            .downloads = downloads};
    // Only now, because newEditing() hands on `sync` as it is at that moment.
    editing = newEditing();
  }
  // Each thing is closed before what it works with: first the editing state, then the engine's
  // handle, and the queue only after the file sync has come to rest.
  void TearDown() override {
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
    // Ends when no audio is made ready any more.
    resultOf(sync.files->withRecordingParked("r", []() -> Task<> { co_return; }));
    resultOf(queue->close());
    resultOf(waveforms->close());
    OrvoToast::reset();
  }

  /// As after the program's start: it hasn't looked at the recording's files yet.
  std::shared_ptr<RecordingAttachmentSyncService> newFiles() {
    return std::make_shared<RecordingAttachmentSyncService>(RecordingAttachmentSyncService::Setup{
        queue->repository(), queue->localStorage(), std::make_shared<EngineAudioNormalizer>(), clock});
  }
  // Another editing state with the same services. The local name hides the member, so the
  // fixture's own state stays in place; TearDown() closes only that one, and a test has to close
  // any other itself.
  std::shared_ptr<TranscriptEditCubit> newEditing(const QString& id = QStringLiteral("r")) {
    const auto editing =
        TranscriptEditCubit::create(id, {.editor = editor,
                                         .runtime = startedEngine(),
                                         .assets = builtAssets(),
                                         .analytics = analytics,
                                         .quitSaves = quitSaves,
                                         .clock = clock,
                                         .waveforms = waveforms,
                                         .accessToken = []() -> Task<QString> { co_return "token"; }});
    editing->setSyncDependencies(sync);
    return editing;
  }
  /// Waits until the recording has opened by itself, and its audio has been analysed.
  bool opens() {
    // Listening begins before the sync is started, or the signal could come unheard. The listener
    // writes to this local variable, so the subscription is held in this function too and ends
    // with it.
    bool isAnalyzed = false;
    const auto analyzed = editing->session().analyzed().listen([&](const EditScope&) { isAnalyzed = true; });
    launch(editing->files().startSync(), "startSync");
    // Both are needed: the analysis has been reported, and the state has heard which composition
    // is current. The sync itself isn't awaited.
    return waitFor([&] { return isAnalyzed && state().history.currentCommitId; });
  }
  const TranscriptEditState& state() const { return editing->state(); }
  QString text() const { return textOf(editing->session().engine(editing->scope())); }
  QString projectFile() { return account.row("SELECT orvoproj_file_id FROM recordings"); }

  /// Deletes a word, and doesn't wait for it.
  Task<EditOutcome> erase(quint64 index) {
    // Goes through the session's edit() like an edit of the program, and not straight to the
    // engine, so a test can let it meet other work that is under way.
    EditSession& session = editing->session();
    return session.edit(editing->scope(), {.name = "erase", .units = UnitRange::at(index)},
                        [&](EditTurn turn) -> Task<EditResult> {
                          // The units and the composition come from the turn, not from `index`,
                          // which only says where the word was when the edit was asked for. The
                          // engine is given the last unit itself, not the end behind it.
                          co_await session.engine(turn.scope)
                              .deleteRangeAndCommit(turn.units.first, turn.units.last(), turn.compositionId);
                          co_return EditResult::Applied;
                        });
  }
};
