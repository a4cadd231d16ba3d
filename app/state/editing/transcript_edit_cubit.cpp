/*
 * Builds the controllers of one recording's editor, hands them out and brings the editing to its
 * end. The controllers work on one shared session, and many are given others that were built
 * before them. Two paths lead to the last save: `close()`, when the recording is left, and
 * `saveAtQuit()`, which is registered with the quit saves. Either may begin while the other is
 * under way, so the second checks after its wait whether the session is closing. The wait for
 * unfinished work has a limit on both paths, after which what is there is saved without it.
 */
#include "app/state/editing/transcript_edit_cubit.h"

#include "app/services/lifecycle/unfinished_work.h"
#include "app/state/editing/export/export_requests.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pause_rules.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/playback/meters.h"
#include "app/state/editing/playback/previews.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/playback/waveforms.h"
#include "app/state/editing/project/auto_loader.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_loader.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/session/assistant_access.h"
#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/text/copy_paste.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/speakers.h"
#include "app/state/editing/text/staged_audio.h"
#include "app/state/editing/text/takes.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editing/text/word_timing.h"
#include "core/waiting/wait.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

// Only a timeout becomes false. Any other exception goes on to the caller.
Task<bool> comesWithin(Milliseconds limit, Task<> task, Clock& clock) {
  try {
    co_await waitAtMost(std::move(task), limit, clock);
  } catch (const TimedOut&) {
    co_return false;
  }
  co_return true;
}

}  // namespace

/// In the order in which they stand on each other.
struct TranscriptEditCubit::Controllers {
  // Members are initialised in the order of their declaration and destroyed in reverse, so each
  // must stand below all that it is given. `autoLoader` takes `loader` and `saver` and thus
  // follows both; moved above them, it would get references to objects that don't exist yet.
  EditSession& session;

  // Starts empty. `setSyncDependencies()` assigns to this same object later, when the controllers
  // that were given it already exist.
  SyncDependencies sync = {};
  ProjectSaver saver{session, sync};
  ProjectLoader loader{session, sync, saver};
  AutoLoader autoLoader{session, sync, loader, saver};
  FileSync files{session, sync, loader, autoLoader};

  Transport transport{session};
  Meters meters{session};
  Waveforms waveforms{session};
  Previews previews{session, transport};

  Levels levels{session, waveforms};
  Clips clips{session, transport};
  Effects effects{session, levels};
  Treatments treatments{session, transport};
  Breaths breaths{session, transport, previews};
  Separation separation{session};

  TextEdits text{session};
  PendingEdits pendingEdits{session, text};
  Compositions compositions{session, transport, effects, treatments};
  PauseRules pauseRules{session, pendingEdits};

  Corrections corrections{session, pendingEdits, separation};
  Speakers speakers{session};
  UndoRedo undoRedo{session, pendingEdits, effects};
  CopyPaste copyPaste{session, text, corrections};
  StagedAudio stagedAudio{session, text, transport};
  Takes takes{session, corrections};
  WordTiming wordTiming{session};

  AssistantAccess assistant{session, pendingEdits};
  ExportRequests exports{session};
};

std::shared_ptr<TranscriptEditCubit> TranscriptEditCubit::create(QString recordingId,
                                                                 EditSession::Services services) {
  const auto session = std::make_shared<EditSession>(std::move(recordingId), std::move(services));
  // Uses `new`, as `make_shared` can't reach the private constructor. The owner is set afterwards,
  // because inside the constructor there is no shared pointer to the cubit yet.
  const std::shared_ptr<TranscriptEditCubit> cubit(new TranscriptEditCubit(session));
  session->setOwner(cubit);
  return cubit;
}

// The controllers are built from the member, as the parameter is empty after the move. This needs
// `session_` to be declared before `controllers_`, which also lets the session pointer outlive
// them at destruction.
TranscriptEditCubit::TranscriptEditCubit(std::shared_ptr<EditSession> session)
    : session_(std::move(session)), controllers_(new Controllers{*session_}) {
  // Both callbacks hold a bare `this`, so the registration must end before the object does.
  session_->services().quitSaves.registerFlush(
      this, [this] { return saveAtQuit(); }, [this] { return controllers_->saver.title(); });
}
// Covers a cubit that is destroyed without `close()`. After a close it repeats the call with the
// same key.
TranscriptEditCubit::~TranscriptEditCubit() { session_->services().quitSaves.unregisterFlush(this); }

void TranscriptEditCubit::setSyncDependencies(SyncDependencies sync) { controllers_->sync = std::move(sync); }
const SyncDependencies& TranscriptEditCubit::sync() const { return controllers_->sync; }

// These accessors are const yet give mutable references, since the pointer doesn't pass its
// constness on. The references last only as long as the cubit.
ProjectLoader& TranscriptEditCubit::loader() const { return controllers_->loader; }
FileSync& TranscriptEditCubit::files() const { return controllers_->files; }
ProjectSaver& TranscriptEditCubit::saver() const { return controllers_->saver; }
TextEdits& TranscriptEditCubit::text() const { return controllers_->text; }
Corrections& TranscriptEditCubit::corrections() const { return controllers_->corrections; }
CopyPaste& TranscriptEditCubit::copyPaste() const { return controllers_->copyPaste; }
StagedAudio& TranscriptEditCubit::stagedAudio() const { return controllers_->stagedAudio; }
Takes& TranscriptEditCubit::takes() const { return controllers_->takes; }
WordTiming& TranscriptEditCubit::wordTiming() const { return controllers_->wordTiming; }
UndoRedo& TranscriptEditCubit::undoRedo() const { return controllers_->undoRedo; }
PendingEdits& TranscriptEditCubit::pendingEdits() const { return controllers_->pendingEdits; }
PauseRules& TranscriptEditCubit::pauseRules() const { return controllers_->pauseRules; }
Compositions& TranscriptEditCubit::compositions() const { return controllers_->compositions; }
Transport& TranscriptEditCubit::transport() const { return controllers_->transport; }
Meters& TranscriptEditCubit::meters() const { return controllers_->meters; }
Waveforms& TranscriptEditCubit::waveforms() const { return controllers_->waveforms; }
Previews& TranscriptEditCubit::previews() const { return controllers_->previews; }
Speakers& TranscriptEditCubit::speakers() const { return controllers_->speakers; }
Levels& TranscriptEditCubit::levels() const { return controllers_->levels; }
Clips& TranscriptEditCubit::clips() const { return controllers_->clips; }
Effects& TranscriptEditCubit::effects() const { return controllers_->effects; }
Treatments& TranscriptEditCubit::treatments() const { return controllers_->treatments; }
Breaths& TranscriptEditCubit::breaths() const { return controllers_->breaths; }
Separation& TranscriptEditCubit::separation() const { return controllers_->separation; }
AssistantAccess& TranscriptEditCubit::assistant() const { return controllers_->assistant; }
ExportRequests& TranscriptEditCubit::exports() const { return controllers_->exports; }

/// What takes its time holds up neither the program's end for long, nor the close that it may wait for.
Task<> TranscriptEditCubit::saveAtQuit() {
  // Keeps the cubit alive through the waits, even if whoever shows it lets go.
  const auto self = shared_from_this();
  ProjectSaver& saver = controllers_->saver;
  if (session_->services().quitSaves.givesUpUnfinished) session_->deeds().callOff();
  // Not awaited here: what is already edited starts to be saved before the wait of up to 5 s. The
  // save further down takes in what came meanwhile.
  launch(saver.save(), "The save before the last one");
  const bool hasCome = co_await comesWithin(5s, session_->deeds().finished(), session_->clock());
  // A recording that was just left does the same for itself.
  const bool isLeft = session_->isClosing();
  // Asked after the wait, as `close()` may have begun during it. If it hasn't and the work took
  // too long, only the queue is waited for, since `settle()` could take another 30 s.
  if (!isLeft) co_await (hasCome ? settle() : session_->queue().finished());
  // Left out in one case: the work hasn't come and the recording is being closed.
  if (hasCome || !isLeft) co_await saver.save();
  // Thrown last, so that the save has been made by the time the caller learns that something is
  // missing.
  if (!hasCome) throw UnfinishedWork();
}

Task<> TranscriptEditCubit::close() {
  const auto self = shared_from_this();
  // No wait lies between this test and `emplace()`, so a second call on the same thread can't slip
  // in and close twice.
  if (closed_) {
    co_await *closed_;
    co_return;
  }
  const SharedResult<> closed = closed_.emplace();
  // Noted once, so that quieting the engine and saving go by the same answer.
  const bool wasOpen = session_->isOpen();
  if (controllers_->saver.isAbandoned()) session_->deeds().callOff();
  session_->beginClosing();
  // Stands before the first wait, on which `quietEngine()` relies.
  if (wasOpen) quietEngine();
  OrvoEditorService& editor = session_->services().editor;
  // Whoever opens it next has them begin anew.
  launch(editor.quiesceDetectorsForRecording(recordingId()), "quiesceDetectors at the close");
  try {
    // The callback holds `self`, so the cubit stays alive for as long as the saver keeps it.
    if (wasOpen) co_await controllers_->saver.saveAndClose([self] { return self->endEdits(); });
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("The last save failed"), error);
    ProjectSaver::tellUnsaved(QStringLiteral("Couldn't save your changes"), error);
  }
  // Nobody is asked twice about what failed: the saver sees to it.
  session_->services().quitSaves.unregisterFlush(this);
  // Has to follow the save: `settle()`, which `endEdits()` runs, may still place a waiting import
  // in the transcript.
  controllers_->stagedAudio.cancelStagedAudio();
  session_->endLoad();
  session_->close();
  // Lets the callers that joined go on. A failed save is caught above, so they are released then
  // too.
  closed.set();
}

/// The project stays open in the engine, for whoever comes next. All calls are sent at once: after a wait it
/// may hold another recording.
void TranscriptEditCubit::quietEngine() {
  const OrvoEditorHandle& engine = session_->engine(scope());
  launch(engine.pauseAudio(), "pauseAudio at the close");
  launch(engine.clearTargetWordPreview(), "clearTargetWordPreview at the close");
  launch(engine.invalidateWaveformPeakCache(), "invalidateWaveformPeakCache at the close");
  // If speech is under way, the pause is left to `endEdits()`, which comes to it after settling.
  if (!session_->deeds().isAnyOnItsWay()) pauseStems();  // New speech is fitted to the separated one.
}

void TranscriptEditCubit::pauseStems() {
  // `endEdits()` gets here after waits, when the scope may have ended.
  if (!scope().isOver())
    launch(session_->engine(scope()).setStemWorkerPaused(true), "setStemWorkerPaused at the close");
}

/// Ends when everything has taken effect that was asked for. What doesn't come is given up.
Task<> TranscriptEditCubit::settle() {
  const auto self = shared_from_this();
  try {
    co_await waitAtMost(session_->deeds().finished(), 30s, session_->clock());
  } catch (const TimedOut&) {
    // Chosen before the work is called off, as that may change whether a correction is running.
    const QString notice = controllers_->corrections.isRunning()
                               ? QString::fromUtf8(Corrections::kTookTooLong)
                               : QStringLiteral("Couldn't finish your last change — it took too long");
    session_->deeds().callOff();
    OrvoToast::show(notice, {.type = OrvoToastType::Error});
  }
  // Outside the try, so this wait has no limit of its own. It comes before the import is placed,
  // so that the size below already counts the queued edits.
  co_await session_->queue().finished();
  // No view has placed it, as the editor was left before it came.
  if (const TranscriptEditState& state = session_->state(); state.text.pendingImport) {
    const quint64 end = state.transcript.size();
    // Goes in at the playhead, or at the end if that has no index. The smaller of the two keeps an
    // index that is too high within the transcript: with 40 units, 55 becomes 40. A negative one
    // turns into a huge unsigned number and ends up at 40 as well.
    co_await controllers_->stagedAudio.insertStagedAudioAtPosition(
        scope(), std::min(quint64(session_->playhead().value().stateIndex.value_or(qint64(end))), end));
  }
}

/// The engine keeps the recording meanwhile.
Task<> TranscriptEditCubit::endEdits() {
  const auto self = shared_from_this();
  // Settles before the pause, since speech that is still on its way depends on the separated
  // sound.
  co_await settle();
  pauseStems();
  session_->endLoad();
}
