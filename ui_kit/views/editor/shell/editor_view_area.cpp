/*
 * Joins the parts of the open editor and decides who gets keys and focus, and how the editor is
 * left. componentComplete() makes the player, the commands, the search and the rest; the viewer
 * and the lanes come through their setters, which hand them on to those parts. enterWindow() ties
 * the key handlers to the present window, one set asked early and one late. Focus finds its way
 * back to the text by queued calls, and saving, deleting and the like run as launched tasks.
 */
#include "ui_kit/views/editor/shell/editor_view_area.h"

#include "core/waiting/best_effort.h"
#include "core/waiting/finish.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/window_cover.h"
#include "ui_kit/window/window_services.h"

namespace {
constexpr std::chrono::milliseconds kUntilWaitIsTold{300};
}

// The key handlers use `this`, `start_` and `commands_`, so they go before any member does. The
// player is shared and may outlive this view in other hands, so it is closed and not just let go.
// It is null if the component was never completed.
EditorViewArea::~EditorViewArea() {
  keys_.reset();
  leftKeys_.reset();
  if (player_) player_->close();
}

// Order matters: the coupling, the commands and the search are all given the player, so it is made
// first. partsMade() comes when all of them are there.
void EditorViewArea::componentComplete() {
  QQuickItem::componentComplete();
  player_ = std::make_shared<OrvoAudioPlayerState>(timeline_);
  player_->setStrings(strings_);
  coupling_ = std::make_unique<TimelineCoupling>(*document_, *transcript_, *timeline_, *player_, scrollSync_);
  commands_ = std::make_unique<EditorCommands>(*document_, *transcript_, *timeline_, *player_);
  connect(commands_.get(), &EditorCommands::leaveRequested, this, &EditorViewArea::leave);
  search_ = std::make_unique<SearchSteps>(*player_);
  levels_ = std::make_unique<LevelTargets>(*timeline_, *compositions_);
  start_ = std::make_unique<EditorStart>(*document_, *compositions_, firstComposition_);
  connect(start_.get(), &EditorStart::changed, this, [this] {
    // `changed` may come before the start is settled, and playback must not begin until then.
    if (start_->isSettled()) player_->start();
  });
  // The signal also comes when the active composition stays the same, so the last id is kept in
  // the lambda, and menus close only when it differs.
  connect(compositions_, &EditorCompositions::activeChanged, this,
          [this, shown = compositions_->activeId()]() mutable {
            const QString before = std::exchange(shown, compositions_->activeId());
            if (shown != before && lanes_) lanes_->letGoOfMenus();
          });
  connect(timeline_, &TimelineDelegate::dataChanged, this, &EditorViewArea::durationChanged);
  connect(document_, &EditorDocument::loadingChanged, this, [this] {
    Q_EMIT durationChanged();
    // Another composition is there.
    if (!document_->isLoading() && !timeline_->playing().value()) coupling_->revealPlayhead();
  });
  connect(this, &EditorViewArea::stringsChanged, this, [this] { player_->setStrings(strings_); });
  Q_EMIT partsMade();
  if (window()) enterWindow(window());
}

// Needs the parts made by componentComplete(). A null viewer is handed on as well, so that none of
// them keeps the old one.
void EditorViewArea::setViewer(EditorTranscriptViewerArea* viewer) {
  viewer_ = viewer;
  coupling_->setViewer(viewer);
  commands_->setViewer(viewer);
  search_->setViewer(viewer);
  if (viewer) {
    launch(start_->prepare(viewer->prepare()), "laying out a text");
    connect(viewer->text(), &QQuickItem::visibleChanged, this, &EditorViewArea::wantFocus);
    connect(viewer, &EditorTranscriptViewerArea::refused, this, &EditorViewArea::refused);
    // With `host_` as the context the connection ends with the host as well as with the viewer.
    connect(viewer, &EditorTranscriptViewerArea::clipExportRequested, host_,
            [this](double start, double end) { host_->exportRange({Seconds(start), Seconds(end)}); });
    connect(viewer, &EditorTranscriptViewerArea::speakerChangeRequested, host_,
            [this](const TranscriptSegment& segment, UnitRange words, const QRectF& beside) {
              host_->changeSpeakerOf(words, segment, this, beside);
            });
  }
  Q_EMIT viewerChanged();
}

void EditorViewArea::setLanes(VideoTimelineArea* lanes) {
  lanes_ = lanes;
  levels_->setLanes(lanes);
  coupling_->setLanes(lanes);
  Q_EMIT viewerChanged();
}

// Keys and focus

void EditorViewArea::itemChange(ItemChange change, const ItemChangeData& value) {
  // Before completion there is nothing to tie to a window yet; componentComplete() enters it then.
  // When the item is taken out of a window, `value.window` is null.
  if (change == ItemSceneChange && isComponentComplete()) enterWindow(value.window);
  if (change == ItemVisibleHasChanged) wantFocus();
  QQuickItem::itemChange(change, value);
}

// May run again for another window, so it first undoes all that tied this view to the last one.
// `presses_` is disconnected by itself because its sender is the window's press monitor and not
// the window. With a null window it stops there.
void EditorViewArea::enterWindow(QQuickWindow* window) {
  if (entered_) entered_->disconnect(this);
  entered_ = window;
  start_->setWindow(window);
  keys_.reset();
  leftKeys_.reset();
  disconnect(presses_);
  if (!window) return;
  // Queued, so that the change of focus is over when takeFocusBack() looks at it.
  connect(window, &QQuickWindow::activeFocusItemChanged, this, &EditorViewArea::takeFocusBack,
          Qt::QueuedConnection);
  presses_ = connect(WindowServices::of(window).presses, &PressMonitor::pressed, this, [this] {
    if (viewer_) viewer_->keys().endTyping();
  });
  // Where it has nothing to take back it is the full screen's: there it leads out.
  const auto isWindows = [=, this](const QKeyEvent& key) {
    return isKey(key, Qt::Key_Escape, Qt::NoModifier) && window->visibility() == QWindow::FullScreen &&
           !commands_->isEnabled(EditorCommand::DeleteSelection);
  };
  // The conditions are read when a key comes, so a region or viewer set later counts too. A key
  // that `start_` keeps doesn't reach the commands.
  const auto use = [=, this](const QKeyEvent& key, bool typing) {
    return !typing && isVisible() && region_ && region_->hasActiveFocus() && !focusedControl() &&
           !isWindows(key) && (start_->keep(key) || commands_->useKey(key));
  };
  // A menu that closes with the key's press leaves its release to whoever has the focus then.
  const auto isEscape = [](const QKeyEvent& key) {
    return key.type() == QEvent::KeyPress && isKey(key, Qt::Key_Escape, Qt::NoModifier);
  };
  // An Escape pressed in a control inside the region, outside typing, leads back to the text.
  keys_ = WindowServices::of(window).keys->addEarly([=, this](const QKeyEvent& key, bool typing) {
    return use(key, typing) || (!typing && isEscape(key) && leaveControl());
  });
  // The first that uses the key ends the search: the editor itself, then a command that reaches
  // beyond the text, then Escape as the way back. Here Escape works from a field as well, since
  // typing isn't asked.
  leftKeys_ = WindowServices::of(window).keys->addLate([=, this](const QKeyEvent& key, bool typing) {
    return use(key, typing) || useElsewhere(key, typing) || (isEscape(key) && returnToText());
  });
  wantFocus();
}

void EditorViewArea::wantFocus() {
  // Not at once: a window loses track of a focus that moves while views enter it.
  QMetaObject::invokeMethod(this, &EditorViewArea::takeFocusBack, Qt::QueuedConnection);
}

// A control is an item inside the region that is neither the lanes nor the viewer nor within the
// viewer. The region isn't one either, as isAncestorOf() is false for the item itself.
QQuickItem* EditorViewArea::focusedControl() const {
  QQuickItem* focused = isVisible() && region_ && viewer_ ? window()->activeFocusItem() : nullptr;
  const bool isControl = focused && region_->isAncestorOf(focused) && focused != lanes_ &&
                         focused != viewer_ && !viewer_->isAncestorOf(focused);
  return isControl ? focused : nullptr;
}

void EditorViewArea::focusText() {
  region_->forceActiveFocus();  // A correction that has it there keeps it.
  // If the region passed the focus on to a control that had it before, that control must let go,
  // or the region wouldn't be the active item in the check below. Focus deeper in the viewer stays
  // where it is.
  if (QQuickItem* control = focusedControl()) control->setFocus(false);
  QQuickItem* text = viewer_ ? viewer_->text() : nullptr;
  if (text && text->isVisible() && window()->activeFocusItem() == region_) text->forceActiveFocus();
}

bool EditorViewArea::leaveControl() {
  if (!focusedControl()) return false;
  focusText();
  return true;
}

bool EditorViewArea::useElsewhere(const QKeyEvent& key, bool typing) {
  const EditorKeyBinding* binding = EditorKeys::bindingFor(key);
  const QQuickItem* focused = window()->activeFocusItem();
  // isAncestorOf() is false for null, so `focused` can be used after this.
  if (!binding || !isVisible() || !isAncestorOf(focused)) return false;
  const bool isInText = typing || focused->inherits("QQuickTextEdit");
  // In a field the binding must reach at least Fields, on any other item at least Controls.
  return binding->reach >= (isInText ? EditorKeyReach::Fields : EditorKeyReach::Controls) &&
         commands_->run(binding->command);
}

bool EditorViewArea::returnToText() {
  // With the focus already in the region there is nothing to return from, and the key stays
  // unused.
  if (!isVisible() || !region_ || region_->hasActiveFocus()) return false;
  focusText();
  return true;
}

void EditorViewArea::takeFocusBack() {
  // Mostly runs from the event loop, when the window or the region may be gone since it was asked
  // for.
  if (!region_ || !isVisible() || !window()) return;
  const QQuickItem* focused = window()->activeFocusItem();
  // Only a view around the text has it, or a list around another one: whoever had asked for it gave it up.
  if (!focused || !focused->isVisible() || focused == region_ || focused->isAncestorOf(region_) ||
      focused->inherits("QQuickFlickable"))
    focusText();
}

// Leaving

void EditorViewArea::leave() {
  // Asking again, such as by a second Back during the save, starts nothing.
  if (!std::exchange(isLeaving_, true)) launch(saveAndLeave(), "leaving the editor");
}

// Stops playback, saves and only then tells exited(). The view may be destroyed during either
// wait, so `self` is checked after each one before a member is touched.
Task<> EditorViewArea::saveAndLeave() {
  const QPointer self(this);
  lastWait_.emplace();
  if (window()) lastWait_->cover = WindowCover::keep(new WindowCover(window()));
  // The notice is for long waits only: if pausing and saving take 100 ms together, `lastWait_` is
  // reset before it is due.
  lastWait_->untilTold = SystemClock::instance().startTimer(kUntilWaitIsTold, [this] {
    lastWait_->notice.emplace(strings_.syncSaving, LoadingToastOptions{.showCloseButton = false});
  });
  if (const auto engine = timeline_->engine())
    co_await bestEffort(engine->pauseAudio(), QStringLiteral("Playback couldn't be stopped"));
  if (!self) co_return;
  co_await bestEffort(document_->save(), QStringLiteral("The editor couldn't save"));
  if (!self) co_return;
  // The cover and the notice go first, because whoever hears exited() may destroy this view.
  lastWait_.reset();
  Q_EMIT exited();
}

// Speakers and compositions

void EditorViewArea::changeSpeaker(const TranscriptSegment& segment, QQuickItem* beside) {
  if (!segment.speakerId.isEmpty()) timeline_->changeSpeaker(segment.speakerId, segment.middle(), beside);
}

void EditorViewArea::unlinkSpeaker(const QString& speakerId) {
  if (!speakerId.isEmpty()) launch(finish(timeline_->deleteSpeaker(speakerId)), "unlinking a speaker");
}

void EditorViewArea::selectComposition(const QString& id) {
  if (id != compositions_->activeId()) launch(finish(compositions_->select(id)), "choosing a composition");
}

void EditorViewArea::renameComposition(const QString& id, const QString& name) {
  launch(finish(compositions_->rename(id, name)), "renaming a composition");
}

void EditorViewArea::duplicateComposition(const QString& id) {
  launch(finish(compositions_->duplicate(id)), "duplicating a composition");
}

void EditorViewArea::deleteComposition(const QString& id) {
  launch(askAndDelete(id), "deleting a composition");
}

// Takes the id by value: the coroutine goes on after its caller has returned, when a reference
// might no longer hold.
Task<> EditorViewArea::askAndDelete(QString id) {
  const QPointer self(this);
  const auto all = compositions_->list();
  const auto found = std::ranges::find(all, id, &EditorComposition::id);
  // An id that isn't in the list ends here, before the user is asked.
  if (found == all.end()) co_return;
  const bool confirmed =
      co_await UIHelpers::showConfirmBottomSheet({.title = strings_.deleteTitle,
                                                  .description = strings_.deleteDesc(found->name),
                                                  .actionText = strings_.deleteButton,
                                                  .isDestructive = true});
  // The view may have gone while the question was open, and `compositions_` with it.
  if (confirmed && self) co_await compositions_->remove(id);
}
