/*
 * Keeps one preparation selected and open, in step with the account's list, the editor page and
 * the downloads. The public methods queue their work on the core's chain, and the methods that
 * take an OnChain do it there. Choosing takes two steps: selectNow publishes the selection and
 * sets core_.openedRevision, then openNow opens it in the service and reads audio if the editor or
 * a wanted playback needs it. openNow goes on only while openedRevision matches the selection, so
 * emptying it holds openings back. Whenever the core has stepped, reconcile looks for a newer
 * revision in the list.
 */
#include "app/state/multitrack/preparation_selection.h"

#include <algorithm>

#include "core/waiting/failure.h"

namespace {

/// What another device did to a preparation that is open here.
bool isNewer(const MultitrackPreparation& listed, const MultitrackPreparation& open) {
  // The second test lets a listed one win even if compare puts it behind: open without a
  // recordingId and listed with "r1" counts as newer. The reverse, a listed one without a
  // recordingId, is left to compare alone.
  return MultitrackRepository::compare(listed, open) > 0 ||
         (listed.recordingId && listed.recordingId != open.recordingId);
}

/// One that waits for its files is only selected.
bool isSelectedOpen(const MultitrackCore& core) {
  // Compares ids only, so an older revision of the selected preparation still counts as open.
  const auto& open = core.service()->current();
  return open && core.state().selected && open->id == core.state().selected->id;
}

}  // namespace

PreparationSelection::PreparationSelection(MultitrackCore& core, MultitrackPlayback& playback,
                                           TrackEdits& edits, ReverbReduction& reverb,
                                           std::shared_ptr<PowerSyncCubit> session)
    : core_(core), playback_(playback), edits_(edits), reverb_(reverb), session_(std::move(session)) {
  // What holds a newer revision back, such as a save or unsaved changes, passes without the list
  // changing, so the list has to be looked at again after steps too.
  connect(&core, &MultitrackCore::stepped, this, &PreparationSelection::reconcile);
}

// ---- The list

void PreparationSelection::preparationsChanged(QList<MultitrackPreparation> all) {
  const QString id = core_.state().selected ? core_.state().selected->id : QString();
  // Rebuilt from each list, so one that was taken out of the trash can be selected again.
  gone_.clear();
  all.removeIf([this](const MultitrackPreparation& each) {
    const bool isGone = each.deleted || each.isTrashed();
    if (isGone) gone_.insert(each.id);
    return isGone;
  });
  core_.update([&](MultitrackState& state) { state.preparations = all; });
  if (!gone_.contains(id)) return reconcile();
  if (core_.isEditorOpen())  // Nobody here could delete them.
    MultitrackCore::tellOfOtherDevice(
        QStringLiteral("Tracks deleted elsewhere"),
        QStringLiteral("These tracks were deleted on another device. Any unsaved changes you made "
                       "here were discarded."));
  // Checks the id again when its turn comes, since something else may be selected by then.
  clearIfSelected(id);
}

std::optional<MultitrackPreparation> PreparationSelection::newerRevision() const {
  const MultitrackState& state = core_.state();
  if (!core_.service() || !state.selected || state.busy || state.saving || state.unsavedChanges ||
      state.waiting)
    return std::nullopt;
  // If the service still holds revision 1 while revision 2 is selected, a listed revision 2 is
  // newer than what is open but equal to the selection, so nothing is returned.
  const MultitrackPreparation shown = isSelectedOpen(core_) ? *core_.service()->current() : *state.selected;
  const auto listed = std::ranges::find(state.preparations, shown.id, &MultitrackPreparation::id);
  // One that was selected already opens when its files are here.
  const bool isWanted =
      listed != state.preparations.end() && isNewer(*listed, shown) && *listed != state.selected;
  return isWanted ? std::optional(*listed) : std::nullopt;
}

void PreparationSelection::reconcile() {
  if (const auto newer = newerRevision()) launch(openNewer(*newer), "Opening a newer revision");
}

Task<> PreparationSelection::openNewer(MultitrackPreparation newer) {
  const auto self = core_.alive();
  // Several steps can start a look while the first still waits for the answer about the files.
  // Each next() outdates the earlier tickets, so only one of them goes on to select.
  const auto look = looks_.next();
  // What is open stays until it is here: each step looks again, also the one that follows a download.
  const bool isHere = co_await core_.service()->queue()->filesAvailable({newer.project});
  // The state may have changed during the wait, so the same revision must still be wanted. Without
  // its files it is selected only if no older revision is open that would have to give way.
  if (!look.isCurrent() || newerRevision() != newer || (!isHere && isSelectedOpen(core_))) co_return;
  // What became a recording stands also over changes that were made here later.
  const bool isOverChanges = MultitrackRepository::compare(newer, *core_.state().selected) < 0;
  co_await select(newer);
  const auto& shown = core_.state().selected;
  if (isOverChanges && shown && shown->revisionId == newer.revisionId) MultitrackCore::tellOfMixElsewhere();
}

// ---- The selection

void PreparationSelection::forgetRequests() {
  playback_.forget();
  edits_.forget();
  core_.peaks()->clear();
}

void PreparationSelection::show(std::optional<MultitrackPreparation> selection) {
  // Fields that aren't named here fall back to their defaults, so the old selection's tracks go,
  // while the list and the marks of running work are carried over. openNow relies on the empty
  // tracks to know that it must refresh.
  const MultitrackState& now = core_.state();
  core_.publish({.preparations = now.preparations,
                 .selected = std::move(selection),
                 .busy = now.busy,
                 .waiting = now.waiting,
                 .saving = now.saving,
                 .task = now.task,
                 .message = now.message});
  core_.setPosition(0);
  reverb_.showProgress({});
}

Task<> PreparationSelection::select(MultitrackPreparation preparation) {
  const auto self = core_.alive();
  // Done at once and not in selectNow: a playback that is asked for while selectNow waits for its
  // turn belongs to the new selection, and openNow has to find it.
  forgetRequests();
  co_await core_.run([this, preparation](OnChain chain) { return selectNow(chain, preparation); });
  co_await open();
}

Task<> PreparationSelection::selectNow(OnChain chain, MultitrackPreparation preparation) {
  // Read before flushSave, which writes what is pending.
  const bool wasUnsaved = core_.hasPendingSave();
  co_await core_.flushSave(chain);
  const auto open = core_.service()->current();
  // Another preparation is taken in the newest revision that is here. For the open one, a save
  // that was just flushed makes the given revision outdated, so the service's own is kept, as it
  // is when the given revision lacks its files.
  if (!open || open->id != preparation.id)
    preparation = co_await core_.service()->queue()->newestHere(preparation);
  else if (wasUnsaved || !co_await core_.service()->queue()->filesAvailable({preparation.project}))
    preparation = *open;  // It stays until its newer revision is here.
  playback_.stopFollowing();
  if (const MultitrackSession session = core_.engine()) co_await session.pause();
  // Looked up after the waits above, as the list may have changed during them. clearIfSelected
  // can't catch this case, because this preparation isn't the selected one yet.
  if (gone_.contains(preparation.id)) co_return co_await clear(chain);  // Deleted since it was chosen.
  core_.openedRevision = preparation.revisionId;
  show(preparation);
  followDownload(preparation.id);
  const bool canOpen = co_await core_.service()->queue()->filesAvailable({preparation.project});
  core_.waitFor(canOpen ? MultitrackTask::Opening : MultitrackTask::None);
}

void PreparationSelection::followDownload(const QString& id) {
  const auto tracker = session_->state().downloadTracker;
  if (!tracker) return;
  downloads_ = tracker->watchByTag(id, [this](const DownloadGroupProgress& progress) {
    // Progress under this tag counts only while readTracks waits for the download; at other times
    // it would be shown for a different task.
    if (core_.state().task != MultitrackTask::Downloading) return;
    const auto bytes = progress.fraction();
    core_.setProgress(bytes ? bytes : progress.averageFraction);
  });
}

Task<> PreparationSelection::open() {
  const auto self = core_.alive();
  // One that hasn't begun will see all that is wanted by then. Without an account none ever begins.
  if (waitingOpen_ && !waitingOpen_->isReady()) {
    // A copy, because openNow resets waitingOpen_ while this call still waits for the result.
    const SharedResult<> opened = *waitingOpen_;
    co_return co_await opened;
  }
  const SharedResult<> opened;
  waitingOpen_ = opened;
  // The ticket is taken when the opening is queued, so a breakOff() before its turn makes it stale
  // and openNow returns without opening anything.
  co_await core_.run([this, wish = openings_.current()](OnChain chain) { return openNow(chain, wish); });
  // Reached after a failure too, which run hands back in its result, so calls that joined this one
  // don't wait for ever.
  opened.set();
}

Task<> PreparationSelection::openNow(OnChain chain, Generation::Ticket wish) {
  // Comes first: from here on the state is being read, so a later open() has to queue an opening
  // of its own to have its wishes seen.
  waitingOpen_.reset();
  if (!wish.isCurrent()) co_return;
  const auto service = core_.service();
  const auto wanted = core_.state().selected;
  if (!wanted || core_.openedRevision != wanted->revisionId) co_return;
  // Compares the whole preparation, not just the id, so another revision is opened anew. One that
  // is open already but was selected again only needs its tracks back, which show() dropped.
  if (service->current() != wanted) {
    if (!co_await service->queue()->filesAvailable({wanted->project}))
      co_return core_.waitFor(MultitrackTask::None);
    core_.waitFor(MultitrackTask::Opening);
    co_await service->open(*wanted);
    co_await core_.refresh();
  } else if (core_.state().tracks.isEmpty()) {
    co_await core_.refresh();
  }
  const auto request = playback_.request();
  // Selecting alone reads no audio; that waits until the editor or a playback needs it.
  if (!core_.isEditorOpen() && !request) co_return core_.waitFor(MultitrackTask::None);

  const auto playback = playback_.current();
  // request is only read with the editor closed, where the check above has made sure that it
  // exists. On false, readTracks has already set the task that should be shown.
  if (!co_await readTracks(core_.isEditorOpen() ? std::nullopt : request->trackId)) co_return;
  core_.waitFor(MultitrackTask::None);
  co_await playback_.startRequested(chain, playback);
}

Task<bool> PreparationSelection::readTracks(std::optional<QString> trackId) {
  const auto service = core_.service();
  if (!service->needsAudio(trackId)) {
    // No refresh follows on this path, so the reduction is started directly. After reading audio,
    // refresh starts it through the refreshed signal.
    reverb_.begin();
    co_return true;
  }
  const MultitrackPreparation wanted = *service->current();
  co_await service->queue()->requestDownload(wanted);
  if (!co_await service->queue()->available(wanted, trackId)) {
    core_.waitFor(MultitrackTask::Downloading);
    co_return false;
  }
  // Shared with the progress callback, so the mark lasts until the last holder lets go of it.
  const auto work = std::make_shared<MultitrackCore::WorkMark>(
      core_, MultitrackCore::Work{.task = MultitrackTask::Attaching, .isBusy = true});
  const bool isRead =
      co_await service->prepareAudio(trackId, [work](const QString& message) { work->say(message); });
  if (isRead)
    co_await core_.refresh();
  else
    core_.waitFor(MultitrackTask::None);
  co_return isRead;
}

Task<> PreparationSelection::clearIfSelected(QString id) {
  const auto self = core_.alive();
  // The lambda is no coroutine and only picks a task, so its captures aren't needed once it has
  // returned. nextTurn() gives the other branch a Task<> as well.
  co_await core_.run([this, id](OnChain chain) -> Task<> {
    return core_.state().selected && core_.state().selected->id == id ? clear(chain) : nextTurn();
  });
}

Task<> PreparationSelection::clear(OnChain, std::optional<MultitrackPreparation> keep) {
  // Goes first, so that changes to what is being closed aren't written afterwards. A preparation
  // given as keep is shown again but not open: with openedRevision empty, openNow passes it over
  // until selectNow has set it.
  core_.dropPendingSave();
  forgetRequests();
  core_.openedRevision.clear();
  downloads_.reset();
  co_await core_.service()->clear();
  show(keep);
  core_.waitFor(MultitrackTask::None);
}

void PreparationSelection::reset() {
  forgetRequests();
  // An open() for the next account must not join one that was queued for this one.
  waitingOpen_.reset();
  core_.setEditorOpen(false);
  waveformChanges_.reset();
  core_.peaks()->stop();
  downloads_.reset();
  // Unlike show(), this empties the list and the running task too.
  core_.publish({});
  core_.setPosition(0);
  reverb_.showProgress({});
}

void PreparationSelection::rename(const QString& title) {
  core_.runRename([this, title](OnChain chain) { return renameNow(chain, title.trimmed()); });
}

Task<> PreparationSelection::renameNow(OnChain chain, QString title) {
  const auto& selected = core_.state().selected;
  if (title.isEmpty() || !selected || title == selected->title) co_return;
  // Edits that wait are stored before the rename makes its own revision.
  co_await core_.flushSave(chain);
  const MultitrackCore::WorkMark work(core_, {.isSaving = true});
  const auto service = core_.service();
  const MultitrackPreparation renamed =
      co_await service->queue()->repository().rename(core_.state().selected->id, title);
  // The service, openedRevision and the selection must all get the new revision. With the old one
  // left in the service, openNow would open the preparation again; with the old openedRevision, it
  // would return early.
  if (service->current() && service->current()->id == renamed.id) service->setCurrent(renamed);
  core_.openedRevision = renamed.revisionId;
  core_.update([&](MultitrackState& state) { state.selected = renamed; });
}

// ---- The editor page

Task<> PreparationSelection::openEditor() {
  const auto self = core_.alive();
  // Set before the opening is queued, because openNow asks for it to decide whether audio is read.
  core_.setEditorOpen(true);
  if (!core_.service()) co_return;
  waveformChanges_ =
      core_.service()->waveforms().changes().listen([this] { core_.peaks()->waveformsChanged(); });
  co_await open();
}

void PreparationSelection::closeEditor() {
  const auto self = core_.alive();
  const bool wasOpen = core_.isEditorOpen();
  core_.setEditorOpen(false);
  if (!wasOpen || !core_.service()) return;
  // Reading audio occupies the chain, so it is cancelled from outside; otherwise the save queued
  // next would have to wait for it.
  if (core_.state().task == MultitrackTask::Attaching) core_.service()->cancelPreparing();
  // Queued ahead of afterEditor, which may close what the save belongs to.
  core_.run([this](OnChain chain) { return core_.flushSave(chain); });
  const MultitrackSession session = core_.engine();
  if (session) session.cancelDereverb();
  core_.run([this](OnChain chain) { return afterEditor(chain); });
  waveformChanges_.reset();
  core_.peaks()->stop();
  if (session) launch(session.stopWaveforms(), "Ending the tracks' waveforms");
  launch(playback_.pause(), "Ending playback");
}

Task<> PreparationSelection::afterEditor(OnChain chain) {
  // Renderings run beside the chain, so having a turn on it doesn't mean that they have ended.
  // Pruning or discarding comes only after them.
  co_await reverb_.settled();
  if (!core_.service()->isDraft()) {
    if (const MultitrackSession session = core_.engine()) co_await session.pruneDereverb();
    co_return;
  }
  co_await core_.service()->discardDraft();
  co_await clear(chain);
}

// ---- New ones

Task<std::optional<QString>> PreparationSelection::importFiles(QStringList paths, Cancellation cancellation) {
  const auto self = core_.alive();
  const auto imported =
      co_await core_.run([=, this](OnChain chain) { return importNow(chain, paths, cancellation); });
  // An empty result also stands for a cancelled import, since importNow doesn't rethrow a
  // cancellation.
  co_return imported.failure ? std::optional(failureText(imported.failure)) : std::nullopt;
}

Task<> PreparationSelection::importNow(OnChain chain, QStringList paths, Cancellation cancellation) {
  co_await core_.flushSave(chain);
  const auto before = core_.state().selected;
  playback_.stopFollowing();
  // An opening that is already queued must not go on with the old selection.
  core_.openedRevision.clear();
  core_.update([](MultitrackState& state) {
    state.playing = false;
    state.playbackTrackId.reset();
  });
  core_.waitFor(MultitrackTask::None);
  const auto work = std::make_shared<MultitrackCore::WorkMark>(
      core_, MultitrackCore::Work{.task = MultitrackTask::Importing, .isBusy = true});
  // Kept as a value because C++ allows no co_await in a catch handler, and the way back to the
  // earlier selection has to wait.
  const auto failure = co_await failureOf(
      importAll(paths, [work](const QString& message) { work->say(message); }, cancellation));
  if (!failure) co_return core_.services().analytics.fileImported("multitrack", "multitrack");
  co_await clear(chain, before);
  if (before) {
    co_await selectNow(chain, *before);
    // Not awaited: the opening gets its turn only after this step has ended, so waiting for it
    // here would never end.
    open();
  }
  if (!failureAs<Cancelled>(failure)) std::rethrow_exception(failure);  // A cancellation needs no telling.
}

Task<> PreparationSelection::importAll(QStringList paths, std::function<void(QString)> progress,
                                       Cancellation cancellation) {
  const auto service = core_.service();
  co_await service->importFiles(paths, progress, cancellation);
  forgetRequests();
  show(service->current());
  co_await core_.refresh();
  // A cancellation can come when the files are already imported. The new preparation is then
  // removed, and the throw below makes importNow return to the earlier one.
  if (cancellation.isCancelled()) co_await service->remove(*service->current());
  cancellation.throwIfCancelled();
}

Task<bool> PreparationSelection::openPodcastDraft(QString audioPath, QString recordingId, QString title) {
  const auto self = core_.alive();
  forgetRequests();
  core_.waitFor(MultitrackTask::PreparingRecording);
  const auto opened = co_await core_.run(
      [=, this](OnChain chain) { return openDraftNow(chain, audioPath, recordingId, title); });
  co_return !opened.failure;
}

Task<> PreparationSelection::openDraftNow(OnChain chain, QString audioPath, QString recordingId,
                                          QString title) {
  co_await core_.flushSave(chain);
  if (const MultitrackSession session = core_.engine()) co_await session.pause();
  core_.openedRevision.clear();
  const auto before = core_.state().selected;
  show(MultitrackPreparation{.title = title, .recordingId = recordingId});
  // Set again, since steps that ran before this one may have changed the task that
  // openPodcastDraft set.
  core_.waitFor(MultitrackTask::PreparingRecording);
  const auto service = core_.service();
  if (const auto failure = co_await failureOf(service->openPodcast(audioPath, recordingId, title))) {
    if (service == core_.service()) show(before);  // Otherwise the account has gone.
    std::rethrow_exception(failure);
  }
  co_await core_.refresh();
  core_.waitFor(MultitrackTask::None);
}
