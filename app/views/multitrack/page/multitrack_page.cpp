/*
 * Opens the cubit's editor once the page is complete, routes keys to it while the page has them,
 * and reports each attempt to leave with closed or stayed. Changes of the cubit are passed on as
 * changed, from which QML reads the properties anew and closeWithoutTracks learns that the tracks
 * are gone. Leaving with unsaved changes can lead into publishing, which renders a temporary file,
 * makes it a recording's sound and shows that recording. isPublishing_ locks editing and leaving
 * all the while. The coroutines hold a QPointer to the page, which may be destroyed while they
 * wait.
 */
#include "app/views/multitrack/page/multitrack_page.h"

#include <QPointer>

#include "app/views/multitrack/page/mix_import.h"
#include "core/reports/logger.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/editor/model/keys/editor_keys.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_services.h"

MultitrackPage::~MultitrackPage() {
  // The key handler captures the page, so it goes before anything else is taken down.
  keys_.reset();
  // Without componentComplete nothing was watched or opened, and there may be no account to ask.
  if (!isComponentComplete()) return;
  if (const auto audio = account_->audioSettings()) audio->stopWatching();
  multitrack()->disconnect(this);  // It has said that it goes.
  multitrack()->closeEditor();
}

void MultitrackPage::componentComplete() {
  QQuickItem::componentComplete();
  // Both connections stand before the editor is opened, so no state that the opening brings is
  // missed.
  connect(multitrack(), &CubitBase::stateChanged, this, &MultitrackPage::changed);
  connect(this, &MultitrackPage::changed, this, &MultitrackPage::closeWithoutTracks);
  if (const auto audio = account_->audioSettings()) audio->startWatching();
  launch(multitrack()->openEditor(), "opening the tracks");
}

void MultitrackPage::itemChange(ItemChange change, const ItemChangeData& value) {
  if (change == ItemSceneChange) {
    // The old registration belongs to the window that is left. Without a new window the page has
    // no keys at all.
    keys_.reset();
    if (value.window)
      keys_ = WindowServices::of(value.window).keys->addEarly([this](const QKeyEvent& key, bool typing) {
        return !typing && isVisible() && hasKeys() && useKey(key);
      });
  }
  QQuickItem::itemChange(change, value);
}

// A menu lies in another branch of the window than the page, so focus in it is none of these.
// Focus on an item around the page still counts as the page's own.
bool MultitrackPage::hasKeys() const {
  const QQuickItem* focused = window()->activeFocusItem();
  return !focused || focused == this || isAncestorOf(focused) || focused->isAncestorOf(this);
}

// True means that the key is used up. Undo and redo are, even when there is nothing to undo or the
// page can't be edited; Escape is only when it broke a drag off, and otherwise goes on to others.
bool MultitrackPage::useKey(const QKeyEvent& key) {
  const auto command = EditorKeys::commandFor(key);
  if (command == EditorCommand::TogglePlayback) {
    togglePlayback();
  } else if (command == EditorCommand::Undo || command == EditorCommand::Redo) {
    const bool isRedo = command == EditorCommand::Redo;
    if (isInteractive() && (isRedo ? multitrack()->canRedo() : multitrack()->canUndo()))
      multitrack()->undo(isRedo);
  } else if (command == EditorCommand::Back) {
    leave(true);
  } else if (command == EditorCommand::ClearSelection) {
    return letGo();
  } else {
    return false;
  }
  return true;
}

bool MultitrackPage::letGo() {
  // Never delivered: it only gives access to the mouse's point, for which the pointing device
  // remembers who holds the exclusive grab.
  QMouseEvent event(QEvent::MouseMove, {}, {}, {}, Qt::NoButton, Qt::LeftButton, Qt::NoModifier);
  const QEventPoint& hand = event.point(0);
  if (!event.exclusiveGrabber(hand)) return false;
  event.setExclusiveGrabber(hand, this);  // Whoever loses it to another breaks its drag off.
  return true;
}

void MultitrackPage::togglePlayback() {
  if (!isInteractive()) return;
  launch(multitrack()->isPlaying() ? multitrack()->pause() : multitrack()->play(), "playing a mix");
}

bool MultitrackPage::isLinked() const {
  const auto& selected = multitrack()->state().selected;
  return selected && selected->recordingId;
}

void MultitrackPage::setPublishing(bool publishing) {
  // Set before changed goes out, since its listeners read the flag at once, closeWithoutTracks
  // among them.
  isPublishing_ = publishing;
  Q_EMIT changed();
}

// ---- Ways out

void MultitrackPage::leave(bool toApp) {
  launch(leaving_.run([=, this] { return tryToLeave(toApp); }), "leaving the multitrack page");
}

void MultitrackPage::closeWithoutTracks() {
  // Returns before hadTracks_ is updated, so tracks that vanish during publishing are noticed by
  // the changed that ends it.
  if (isPublishing_) return;
  // Only the step from tracks to none closes the page. While it opens and nothing is selected yet,
  // the old value is false and it stays.
  const bool hadTracks = std::exchange(hadTracks_, multitrack()->hasSelected());
  if (hadTracks && !hadTracks_) Q_EMIT closed(false);
}

Task<> MultitrackPage::tryToLeave(bool toApp) {
  const QPointer self(this);
  // Whoever asked gets an answer in this case, too.
  if (!canLeave()) co_return Q_EMIT stayed();
  const bool losesChanges = co_await multitrack()->wouldLoseChanges();
  if (!self) co_return;
  if (losesChanges) {
    const auto saves = co_await UIHelpers::showConfirmActions<bool>(
        QStringLiteral("Save changes to the recording?"),
        QStringLiteral("Saving updates the recording audio with these changes. Leaving without saving "
                       "discards them."),
        {{.label = QStringLiteral("Discard"), .value = false, .isDestructive = true},
         {.label = QStringLiteral("Save to Recording"), .value = true, .isPrimary = true}});
    if (!self) co_return;
    // Neither button was chosen: the question was dismissed, which counts as staying.
    if (!saves) co_return Q_EMIT stayed();
    // publishNow emits closed or stayed itself, so nothing may follow here.
    if (*saves) co_return co_await publishNow(toApp);
  }
  Q_EMIT closed(toApp);
}

// ---- Publishing

Task<> MultitrackPage::publishNow(bool toApp) {
  const QPointer self(this);
  // The call that is already running emits the signal that ends it.
  if (isPublishing_) co_return;
  setPublishing(true);
  const QString work =
      isLinked() ? QStringLiteral("Updating recording audio…") : QStringLiteral("Creating recording…");
  // Stays empty when the render was cancelled, the mix came to nothing or an error was thrown. All
  // of these end in stayed.
  std::optional<QString> recordingId;
  QString failure;
  try {
    if (const auto mix = co_await renderMix(work)) {
      const OrvoLoadingToast notice(work, {.showCloseButton = false});
      if (self) recordingId = co_await publishMix(*mix);
    }
  } catch (const std::exception& error) {
    AppLogger::error("Could not publish a mix", error);
    // The text is made while the exception is still the current one, but shown only if the page is
    // still there.
    failure = failureText(std::current_exception());
  }
  if (!self) co_return;
  if (!failure.isEmpty()) OrvoToast::show(failure, {.type = OrvoToastType::Error});
  bool isShown = false;
  if (recordingId) {
    try {
      co_await show(*recordingId);
      // Not reached when the recording doesn't appear in time. It exists nevertheless, but the
      // page stays open.
      isShown = true;
    } catch (const std::exception& error) {
      AppLogger::error("Could not open podcast after multitrack publish", error);
      OrvoToast::show(
          QStringLiteral("The recording has not appeared yet. Check your connection and open it from "
                         "Recordings once it syncs."),
          {.type = OrvoToastType::Error, .title = QStringLiteral("Could not open recording")});
    }
    if (!self) co_return;
  }
  // Lowered before the signal, so that whoever hears stayed finds the page editable again.
  setPublishing(false);
  if (isShown)
    Q_EMIT closed(toApp);
  else
    Q_EMIT stayed();
}

Task<std::optional<QString>> MultitrackPage::renderMix(QString work) {
  const QPointer self(this);
  // Closing the notice may come after the cubit is gone, so the callback holds no plain pointer to
  // it.
  const QPointer mixer(multitrack());
  OrvoLoadingToast notice(work, {.onClose = [mixer] {
                            if (mixer) mixer->cancelRender();
                          }});
  // Ends the connection below when this coroutine ends. Declared after the notice, it is destroyed
  // before it, so progress never reaches a notice that is gone.
  const QObject listener;
  connect(mixer, &MultitrackCubit::progressChanged, &listener, [&notice, mixer] {
    if (mixer->progress() >= 0) notice.setProgress(mixer->progress());
  });
  const auto mix = co_await mixer->render();
  // With the page gone nobody would take the file, so it is deleted here instead of handed on.
  if (self || !mix) co_return mix;
  deleteTemporaryMix(*mix);
  co_return std::nullopt;
}

Task<std::optional<QString>> MultitrackPage::publishMix(QString mix) {
  // Read anew: another device may have published it meanwhile, or removed it.
  const auto mixed = multitrack()->state().selected;
  if (!mixed) {
    deleteTemporaryMix(mix);
    co_return std::nullopt;
  }
  // importMix takes the file over together with its deletion; an update leaves that to this
  // method.
  if (!mixed->recordingId) co_return co_await importMix(*account_->recordings(), *multitrack(), *mixed, mix);
  const QString recordingId = *mixed->recordingId;
  const bool isUpdated = co_await multitrack()->updatePodcastAudio(mix);
  deleteTemporaryMix(mix);
  co_return isUpdated ? std::optional(recordingId) : std::nullopt;
}

Task<> MultitrackPage::show(QString recordingId) {
  // Who opened the tracks from the recording's page comes back to it, even if it is in the trash by now.
  const auto isShown = [&] { return account_->selection()->page().recording.id == recordingId; };
  if (isShown()) co_return;
  const QPointer self(this);
  const Recording recording = co_await account_->recordings()->waitForPodcastInList(recordingId);
  // Looked up again, as the user may have got there during the wait. The page is checked first
  // because isShown reads its account.
  if (self && !isShown()) account_->selection()->openRecording(recording);
}
