/*
 * Leads from a recording's editor to its tracks, or to a draft made of its audio. Playback is
 * paused and the recording saved before anything opens, and a failed save ends the attempt.
 * openNow() disconnects the assistant, lets choose() start loading what is to be shown, and opens
 * the page without waiting for that load. If no page opens, the assistant is connected again. The
 * view and the account can go during a wait, so they are looked at again before they are used.
 */
#include "app/views/editor/audio_view.h"

#include "app/state/editing/playback/transport.h"
#include "app/state/editing/project/project_saver.h"
#include "app/views/multitrack/page/multitrack_page.h"
#include "app/views/multitrack/page/open_multitrack_editor.h"
#include "app/views/shell/window/app_navigator.h"
#include "core/waiting/best_effort.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

void tellFailure(const QString& message) {
  OrvoToast::show(message,
                  {.type = OrvoToastType::Error, .title = QStringLiteral("Couldn’t open the audio view")});
}

/// The recording is silent and saved afterwards. False when it couldn't be saved, which the user was told.
Task<bool> park(std::shared_ptr<TranscriptEditCubit> editing) {
  // Without an open session there is nothing to stop or save, which counts as success.
  if (!editing->session().isOpen()) co_return true;
  // The outcome isn't looked at: only the save decides whether the way goes on.
  co_await bestEffort(editing->transport().pausePlayback(editing->scope()),
                      QStringLiteral("Playback couldn't be stopped"));
  if (co_await bestEffort(editing->saver().save(), QStringLiteral("A recording couldn't be saved")))
    co_return true;
  tellFailure(QStringLiteral("Your latest changes could not be saved."));
  co_return false;
}

/// Its page is already there, and goes when that fails.
Task<> openDraft(QPointer<AccountHolders> account, QString audioPath, QString recordingId, QString title) {
  if (co_await account->multitrack()->openPodcastDraft(audioPath, recordingId, title)) co_return;
  tellFailure(QStringLiteral("The recording audio could not be opened."));
  // Only a multitrack page is left. If another page is on top by now, the cast gives null and that
  // page stays.
  if (const auto page = qobject_cast<MultitrackPage*>(AppNavigator::upperPage().value())) page->leave(false);
}

}  // namespace

Task<> openTracksOf(std::shared_ptr<TranscriptEditCubit> editing, QPointer<AccountHolders> account,
                    MultitrackPreparation preparation) {
  if (!co_await park(editing)) co_return;
  // Waits for the selection before the page opens, unlike AudioView. The account can go during
  // that wait, hence the second test.
  if (account) co_await account->multitrack()->select(preparation);
  if (account) co_await openMultitrackEditor(*account);
}

AudioView::AudioView(std::shared_ptr<TranscriptEditCubit> editing, AccountHolders& account,
                     std::shared_ptr<EditorAssistantCubit> assistant, QObject* parent)
    : QObject(parent), editing_(std::move(editing)), account_(&account), assistant_(std::move(assistant)) {
  connect(account.multitrack(), &CubitBase::stateChanged, this, &AudioView::followPreparations);
  // The signal tells only of later changes, so the present state is read here.
  followPreparations();
}

void AudioView::followPreparations() {
  MultitrackPreparation now =
      MultitrackCubit::preparationOf(account_->multitrack()->preparations(), editing_->recordingId());
  // The cubit's state can change for other reasons, so an equal preparation is not announced.
  if (now == preparation_) return;
  preparation_ = std::move(now);
  Q_EMIT preparationChanged();
}

Task<> AudioView::openNow() {
  const QPointer self(this);
  // A copy, so that the assistant outlasts the waits even if this object and its own pointer go.
  const auto assistant = assistant_;
  co_await assistant->connection().stopAndDisconnect();
  if (!self) co_return;
  const bool isOpening = co_await choose();
  if (!self || !account_) co_return;
  // When choose() gives false, no page is opened. `toApp` is then false, just as when the page
  // itself fails to open, and the editor stays with its assistant connected again.
  const bool toApp = isOpening && co_await openMultitrackEditor(*account_, true);
  if (!self) co_return;
  if (!toApp) assistant->connection().open();
  Q_EMIT left(toApp);
}

Task<bool> AudioView::choose() {
  const QPointer self(this);
  // Read from left to right: `self` and the account are tested after the wait, not before.
  if (!co_await park(editing_) || !self || !account_) co_return false;
  if (!preparation_.id.isEmpty()) {
    // Not awaited, so that the page can open while the tracks are still loading.
    launch(account_->multitrack()->select(preparation_), "opening a recording's tracks");
    co_return true;
  }
  const auto audio = co_await account_->multitrack()->podcastAudio(editing_->recordingId());
  if (!self || !account_) co_return false;
  // Without a path, `failure` holds the text for the user.
  if (!audio.path) {
    tellFailure(audio.failure);
    co_return false;
  }
  // openNow() opens the page meanwhile; openDraft() takes it away again if the audio fails.
  launch(openDraft(account_, *audio.path, editing_->recordingId(), title_), "opening a recording's audio");
  co_return true;
}
