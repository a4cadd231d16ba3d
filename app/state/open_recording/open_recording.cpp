/*
 * Keeps one recording's editing state in step with the account's session and with the recording's
 * row in the database. start() runs on creation, on session changes and when a foreign editor
 * closes, and gives up until the account has what it needs. The watched row then feeds
 * rowChanged(), which lets the editing state go on, saves it first or replaces it. Which editor is
 * open is shared by the whole process through one weak pointer and one event stream.
 */
#include "app/state/open_recording/open_recording.h"

#include "app/repositories/opened_recording.h"
#include "app/repositories/recording_repository.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/editing/project/project_saver.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

/// The editor that is open. There is one at most.
std::weak_ptr<void>& openEditor() {
  static std::weak_ptr<void> editor;
  return editor;
}
EventStream<>& editorClosed() {
  static EventStream<> closed;
  return closed;
}

// Takes the pointer by value: the coroutine keeps the editing state alive until it is closed, even
// when its owner has let go of it.
Task<> close(std::shared_ptr<TranscriptEditCubit> editing) { co_await editing->close(); }

}  // namespace

std::shared_ptr<OpenRecording> OpenRecording::create(std::shared_ptr<PowerSyncCubit> session,
                                                     const Recording& recording,
                                                     EditSession::Services services) {
  const std::shared_ptr<OpenRecording> open(
      new OpenRecording(std::move(session), recording, std::move(services)));
  // Only after a shared pointer owns the object, since saveBeside() calls shared_from_this(),
  // which throws before that.
  open->start();
  return open;
}

OpenRecording::OpenRecording(std::shared_ptr<PowerSyncCubit> session, const Recording& recording,
                             EditSession::Services services)
    : session_(std::move(session)),
      services_(std::move(services)),
      id_(recording.id),
      title_(recording.title) {
  makeEditing();
  connect(session_.get(), &CubitBase::stateChanged, this, &OpenRecording::start);
}

OpenRecording::~OpenRecording() {
  setAssistant(nullptr);
  launch(close(editing_), "closing a recording");
}

void OpenRecording::setAssistant(std::shared_ptr<EditorAssistant> assistant) {
  // The new assistant is in place before the former one is closed, so assistant() doesn't return
  // one that is closing.
  if (const auto former = std::exchange(assistant_, std::move(assistant))) former->close();
}

void OpenRecording::makeEditing() {
  editing_ = TranscriptEditCubit::create(id_, services_);
  editing_->saver().setTitle(title_);
  // The new editing state has no sync dependencies yet, so start() has to run through again.
  // isFollowed_ stays as it is: the row is watched once per object.
  isStarted_ = false;
}

void OpenRecording::start() {
  if (isStarted_) return;
  const PowerSyncState& account = session_->state();
  // Comes before the check for another editor, so the row is followed even while the recording has
  // to wait. Without a database isFollowed_ stays false, and a later call tries again.
  if (account.db && !std::exchange(isFollowed_, true))
    row_ = watchOpened(*account.db, id_, [this](const std::optional<OpenedRecording>& now) {
      rowChanged(now ? std::optional(now->row) : std::nullopt, now && now->isOnlyOpened);
    });
  // A live editor_ means that the open editor is this recording's own, which must not stop it from
  // being opened anew.
  if (openEditor().lock() && !editor_.lock()) {
    editorClosed_ = editorClosed().listen([this] { start(); });
    return;
  }
  // Leaving here keeps isStarted_ false, so the next change of the session comes back to this
  // point.
  const auto userId = session_->getUserId();
  if (!userId || !account.db || !account.recordingQueue || !account.recordingAttachmentSyncService ||
      !account.downloadTracker)
    return;
  isStarted_ = true;
  editing_->setSyncDependencies({.userId = *userId,
                                 .database = account.db,
                                 .queue = account.recordingQueue,
                                 .files = account.recordingAttachmentSyncService,
                                 .downloads = account.downloadTracker});
  launch(editing_->files().startSync(), "following the recording's files");
}

std::shared_ptr<void> OpenRecording::enterEditor() {
  if (openEditor().lock()) return nullptr;
  // The char only marks that an editor is open. When its last owner lets go, the weak pointers
  // have already expired as the deleter runs, so a start() called by the event finds no editor
  // open.
  const std::shared_ptr<void> editor(new char, [](char* mark) {
    delete mark;
    editorClosed().emit();
  });
  editor_ = openEditor() = editor;
  return editor;
}

// The row

void OpenRecording::rowChanged(const std::optional<Recording>& row, bool isOnlyOpened) {
  // Read before any signal is emitted, since a listener may let go of the editor in answer to
  // editorOutdated.
  const bool wasInEditor = !editor_.expired();
  const auto tellEditor = [&](Elsewhere what) {
    if (wasInEditor) launch(tell(what), "telling what happened elsewhere");
  };
  if (!row) {  // Deleted for good, unless the account itself goes.
    editing_->saver().abandonUnsavedChanges();
    Q_EMIT editorOutdated();
    // Without a user the row went with the account: nobody is told, and the recording doesn't
    // count as deleted.
    if (!session_->getUserId()) return;
    tellEditor(Elsewhere::Deleted);
    Q_EMIT deleted();
    return;
  }
  if (row->title != std::exchange(title_, row->title)) {
    editing_->saver().setTitle(title_);
    Q_EMIT titleChanged(title_);
  }
  Q_EMIT read(*row);
  const QString file = row->orvoprojFileId.value_or(QString());
  // Empty before the first reading, which therefore just notes the name. After that "a" followed
  // by "a" changes nothing, while "a" followed by "b" goes on to the checks below.
  const auto before = std::exchange(projectFile_, file);
  const bool isReset = file.isEmpty();
  // Before the first save a reset changes no file, but nothing is saved or opened for this state any more.
  const bool isCleared = isReset && !editing_->saver().generation().isCurrentFor(id_);
  if (!isCleared && (!before || file == *before)) return;
  // Who only opened it there for the first time made a project, too: what is open here goes on.
  if (!isReset && (isOnlyOpened || !editing_->saver().isForeignOrvoprojFileId(file))) return;
  // Edits from here are saved before the other project is opened. After a reset they are dropped
  // instead.
  if (!isReset && editing_->saver().hasUnsavedChanges()) {
    launch(saveBeside(), "saving what was edited here and elsewhere");
    return;
  }
  replaceEditing();
  tellEditor(isReset ? Elsewhere::Reset : Elsewhere::Edited);
}

Task<> OpenRecording::saveBeside() {
  // Keeps the object alive while the coroutine waits.
  const auto self = shared_from_this();
  const auto editing = editing_;
  co_await editing->saver().save();  // What fails is tried again by itself.
  // Read anew, as the row may have changed during the save. If it now names a project of this
  // saver, or the editing state was replaced meanwhile, there is nothing left to do.
  const auto row = co_await RecordingRepository(session_->state().db).getById(id_);
  if (editing != editing_ || !row ||
      !editing->saver().isForeignOrvoprojFileId(row->orvoprojFileId.value_or(QString())))
    co_return;
  const bool wasInEditor = !editor_.expired();
  replaceEditing();  // There was nothing to save.
  if (wasInEditor) co_await tell(Elsewhere::Edited);
}

void OpenRecording::replaceEditing() {
  // Also what is being saved just now, or waits to be kept. Another page of the recording may have done it.
  if (editing_->saver().generation().isCurrentFor(id_))
    launch(EditorSavedFilesWriter::clearPendingForRecording(id_), "dropping what a replaced edit saved");
  editing_->saver().abandonUnsavedChanges();
  Q_EMIT editorOutdated();
  // Must come before makeEditing(), which puts another editing state into editing_. The signal
  // comes last, so that its listeners find the new one.
  launch(close(editing_), "closing a recording that was replaced");
  makeEditing();
  start();
  Q_EMIT editingReplaced();
}

Task<> OpenRecording::tell(Elsewhere what) {
  const auto [title, text] =
      what == Elsewhere::Edited
          ? std::pair("Recording updated elsewhere",
                      "This recording was edited on another device, and the latest version has been loaded. "
                      "If you edited it here in the meantime, your edits are right below it in your list, as "
                      "“(other version)”.")
      : what == Elsewhere::Reset
          ? std::pair("Recording reset elsewhere",
                      "This recording was reset on another device. Any unsaved changes you made here were "
                      "discarded.")
          : std::pair("Recording deleted elsewhere",
                      "This recording was permanently deleted on another device. Any unsaved changes you "
                      "made here are lost.");
  // It comes while somebody works: a click that was meant for the editor neither closes it nor reaches what
  // lies behind.
  co_await UIHelpers::showConfirmActions<bool>(
      title, text, {{.label = QStringLiteral("OK"), .value = true, .isPrimary = true}}, false);
}
