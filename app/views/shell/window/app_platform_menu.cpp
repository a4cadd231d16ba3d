/*
 * Builds the File, Edit, View and Help menus from a snapshot of what is in front. Signals from the
 * holders, the account, the editor and the recent list lead to update(), which takes a new
 * snapshot with inFront() and stops when nothing in it differs. Otherwise it stores the snapshot
 * in shown_ before it calls the menu builders, because they read it from there. An action without
 * onSelected is a disabled entry. Actions run later than they are built, so they carry what they
 * need with them.
 */
#include "app/views/shell/window/app_platform_menu.h"

#include <QTextBoundaryFinder>
#include <cmath>

#include "app/services/preferences/recently_opened_store.h"
#include "app/views/shell/external_links.h"
#include "app/views/shell/updates/whats_new_dialog.h"
#include "app/views/shell/window/app_navigator.h"
#include "packages/orvo_desktop_windowing/orvo_desktop_windowing.h"
#include "packages/universal_toolbar/universal_toolbar.h"
#include "ui_kit/views/editor/shell/editor_view_area.h"
#include "ui_kit/window/pressed_key.h"
#include "ui_kit/window/window_services.h"

namespace {
constexpr int longestLabel = 48;

constexpr std::array kTextSizes = {14.0, 16.0, 18.0, 20.0};
constexpr double kUsualTextSize = 16;

/// The size that is so many steps larger, or the last one.
double textSizeBeside(double size, int steps) {
  // On a tie the smaller size wins: 17 counts as 16, so one step up gives 18 and one step down 14.
  // The index is clamped, so 20 plus a step stays 20.
  const auto nearest =
      std::ranges::min_element(kTextSizes, {}, [&](double each) { return std::abs(each - size); });
  return kTextSizes[size_t(std::clamp(int(nearest - kTextSizes.begin()) + steps, 0, 3))];
}

/// As the editor has it: there the key is handled, too.
std::optional<ToolbarAccelerator> acceleratorOf(EditorCommand command) {
  const auto keys = EditorKeys::bindings();
  const auto found = std::ranges::find(keys, command, &EditorKeyBinding::command);
  if (found == keys.end()) return std::nullopt;
  return ToolbarAccelerator{found->key, found->primary, found->shift, found->alt};
}

// Asks the meta-object for a method without parameters, so an item of whatever type qualifies by
// having, say, `copy()`. A null item can do nothing.
bool canDo(QQuickItem* text, const QByteArray& command) {
  return text && text->metaObject()->indexOfMethod(command + "()") >= 0;
}
}  // namespace

AppPlatformMenu::AppPlatformMenu(QQuickWindow& window, WindowHolders& holders)
    : window_(window), holders_(holders) {
  RecentlyOpenedStore::instance().load();
  recentlyOpened_ = RecentlyOpenedStore::instance().ids().listen([this](const QStringList&) { update(); });
  page_ = AppNavigator::upperPage().listen([this](QQuickItem* page) { followPage(page); });
  connect(holders.transcriptFontSize(), &CubitBase::stateChanged, this, &AppPlatformMenu::update);
  connect(&holders, &WindowHolders::accountChanged, this, &AppPlatformMenu::followAccount);
  connect(&holders, &WindowHolders::routeChanged, this, &AppPlatformMenu::update);
  // No menu tells the way back from the full screen. Whatever else Escape may end comes first.
  escape_ = WindowServices::of(&window).keys->addLate([&window](const QKeyEvent& event, bool typing) {
    if (typing || !isKey(event, Qt::Key_Escape, {}) || window.visibility() != QWindow::FullScreen)
      return false;
    if (event.type() == QEvent::KeyPress) OrvoDesktopWindowing::toggleFullScreen(window);
    return true;
  });
  followAccount();
}

// The entries refer to the window and to the account, so they must not stay behind.
AppPlatformMenu::~AppPlatformMenu() { UniversalToolbar::instance().clear(); }

void AppPlatformMenu::followAccount() {
  // Each account brings its own senders, so they are connected anew. Without an account the menus
  // are only refreshed.
  if (AccountHolders* account = holders_.account()) {
    connect(account->imports(), &HomeImports::changed, this, &AppPlatformMenu::update);
    connect(account->recordings(), &CubitBase::stateChanged, this, &AppPlatformMenu::update);
  }
  update();
}

void AppPlatformMenu::followPage(QQuickItem* page) {
  // An editor comes to the front again when a page over it has closed.
  if (const auto* editor = qobject_cast<EditorViewArea*>(page)) {
    // Unique, because the same editor can arrive here many times and would otherwise cause one
    // more update per visit.
    connect(editor->commands(), &EditorCommands::changed, this, &AppPlatformMenu::update,
            Qt::UniqueConnection);
    connect(editor->host(), &EditorHost::canImportChanged, this, &AppPlatformMenu::update,
            Qt::UniqueConnection);
  }
  update();
}

AppPlatformMenu::Shown AppPlatformMenu::inFront() const {
  using enum EditorCommand;
  QQuickItem* page = AppNavigator::upperPage().value();
  // An editor in front wins, whatever the route. Home counts only while no page lies over it, an
  // account is open and the route is Home; otherwise the snapshot stays empty and just the general
  // entries remain.
  if (auto* editor = qobject_cast<EditorViewArea*>(page)) {
    Shown now{.editor = editor,
              .canImport = editor->host()->canImport(),
              .textSize = holders_.transcriptFontSize()->fontSize()};
    // editAction() fixes enabled or disabled when the menu is built, so a change in these flags
    // has to cause a rebuild.
    for (const EditorCommand command : {Undo, Redo, Cut, Copy, Paste, DeleteSelection})
      now.canEdit << editor->commands()->isEnabled(command);
    return now;
  }
  AccountHolders* account = holders_.account();
  if (page || !account || holders_.route() != RootRoute::Home) return {};
  return {.account = account,
          .canImport = account->imports()->isAvailable(),
          .recent = recentlyOpenedPodcasts(RecentlyOpenedStore::instance().ids().value(),
                                           account->recordings()->state().watchedPodcasts)};
}

void AppPlatformMenu::update() {
  const Shown now = inFront();
  // The first call finds no snapshot and so builds the menus. A field added to Shown has to be
  // compared here, or a change in it alone won't reach them.
  if (shown_ && shown_->account == now.account && shown_->editor == now.editor &&
      shown_->canImport == now.canImport && shown_->canEdit == now.canEdit &&
      shown_->textSize == now.textSize && sameRecentlyOpenedPodcasts(shown_->recent, now.recent))
    return;
  shown_ = now;
  const void* owner = now.account;
  if (now.editor) owner = now.editor;
  UniversalToolbar::instance().configure({fileMenu(), editMenu(), viewMenu(), helpMenu()}, owner, &window_);
}

QString AppPlatformMenu::podcastMenuLabel(const QString& title) {
  QString label = title.trimmed();
  if (label.isEmpty()) return QStringLiteral("Untitled");
  // Counts what a reader sees as letters, so an accent or emoji isn't cut in half. A title of 50
  // letters becomes 48 and an ellipsis. One of exactly 48 ends at label.size() and stays whole; in
  // a shorter one the finder runs off the end and position() is -1.
  QTextBoundaryFinder letters(QTextBoundaryFinder::Grapheme, label);
  for (int i = 0; i < longestLabel && letters.toNextBoundary() >= 0; i++) continue;
  if (letters.position() >= 0 && letters.position() < label.size())
    label = label.left(letters.position()) + QStringLiteral("…");
  // A single & would mark a mnemonic, so "Q&A" becomes "Q&&A". This comes last, so the doubled
  // sign neither counts towards the limit nor gets split by the cut.
  return label.replace(QLatin1Char('&'), QLatin1String("&&"));
}

ToolbarMenuGroup AppPlatformMenu::homeFiles() const {
  AccountHolders* account = shown_->account;
  ToolbarAction import{.label = QStringLiteral("&Import…"),
                       .accelerator = ToolbarAccelerator{Qt::Key_O, true},
                       .bindAccelerator = true};
  if (shown_->canImport) import.onSelected = [account] { account->imports()->chooseFiles(); };
  return {{import, ToolbarAction{.label = QStringLiteral("&New Folder"),
                                 .accelerator = ToolbarAccelerator{Qt::Key_N, true, true},
                                 .onSelected = [account] { account->folderActions()->requestNew(); },
                                 .bindAccelerator = true}}};
}

ToolbarMenu AppPlatformMenu::fileMenu() const {
  ToolbarMenu menu{QStringLiteral("&File"), {}};
  if (EditorViewArea* editor = shown_->editor) {
    ToolbarAction import{.label = QStringLiteral("&Import Audio…"),
                         .accelerator = ToolbarAccelerator{Qt::Key_O, true},
                         .bindAccelerator = true};
    if (shown_->canImport) import.onSelected = [editor] { editor->host()->importAudio(); };
    menu.groups.push_back({{import}});
  }
  if (AccountHolders* account = shown_->account) {
    menu.groups.push_back(homeFiles());
    // Without recent recordings the submenu is left out, and Clear Menu with it.
    if (!shown_->recent.isEmpty()) {
      ToolbarMenuGroup recordings;
      // Each action owns a copy of its recording, since `shown_` may be replaced before the entry
      // is chosen.
      for (const Recording& recording : shown_->recent)
        recordings.entries.push_back(ToolbarAction{
            .label = podcastMenuLabel(recording.title),
            .onSelected = [account, recording] { account->selection()->openRecording(recording); }});
      const ToolbarAction clear{.label = QStringLiteral("&Clear Menu"),
                                .onSelected = [] { RecentlyOpenedStore::instance().clear(); }};
      menu.groups.push_back({{ToolbarSubmenu{QStringLiteral("Open &Recent"), {recordings, {{clear}}}}}});
    }
  }
  menu.groups.push_back(
      {{ToolbarAction{.label = QStringLiteral("E&xit"),
                      .accelerator = ToolbarAccelerator{Qt::Key_F4, false, false, true},
                      .onSelected = [&window = window_] { OrvoDesktopWindowing::closeWindow(window); }}}});
  return menu;
}

ToolbarAction AppPlatformMenu::editAction(const char* label, EditorCommand command,
                                          const char* textCommand) const {
  ToolbarAction action{.label = QString::fromUtf8(label), .accelerator = acceleratorOf(command)};
  // Held weakly, as the editor can be gone by the time the entry is chosen.
  const QPointer<EditorViewArea> editor = shown_->editor;
  // With an editor in front, its command decides whether the entry is enabled. Without one the
  // entry is enabled even if the focused item can't do it, and choosing it then does nothing.
  if (editor && !editor->commands()->isEnabled(command)) return action;
  action.onSelected = [&window = window_, editor, command, textCommand] {
    // The target is looked up when the entry is chosen, not when the menu is built. A focused item
    // that has the command takes it; otherwise it goes to the editor.
    QQuickItem* target = toolbarActionTarget(&window);
    if (canDo(target, textCommand))
      QMetaObject::invokeMethod(target, textCommand);
    else if (editor)
      editor->commands()->run(command);
  };
  return action;
}

ToolbarAction AppPlatformMenu::deleteAction() const {
  ToolbarAction action = editAction("De&lete", EditorCommand::DeleteSelection, "");
  // The menu shows the key of Backspace here, not that of DeleteSelection.
  action.accelerator = acceleratorOf(EditorCommand::Backspace);
  if (!action.onSelected) return action;
  action.onSelected = [&window = window_, deleteWords = action.onSelected] {
    QQuickItem* target = toolbarActionTarget(&window);
    // Having `selectAll()` is the sign of a text field here. It gets a Backspace press, which
    // removes the selection or, without one, the character before the cursor.
    if (!canDo(target, "selectAll")) return deleteWords();
    QKeyEvent press(QEvent::KeyPress, Qt::Key_Backspace, Qt::NoModifier);
    QCoreApplication::sendEvent(target, &press);
  };
  return action;
}

ToolbarMenu AppPlatformMenu::editMenu() const {
  using enum EditorCommand;
  ToolbarMenu menu{QStringLiteral("&Edit"),
                   {{{editAction("&Undo", Undo, "undo"), editAction("&Redo", Redo, "redo")}},
                    {{editAction("Cu&t", Cut, "cut"), editAction("&Copy", Copy, "copy"),
                      editAction("&Paste", Paste, "paste")}}}};
  if (shown_->editor) {
    // Group 1 holds the clipboard entries. Delete goes in before Select All, which gives Cut,
    // Copy, Paste, Delete, Select All. Groups added later must go behind it, or the index below no
    // longer fits.
    menu.groups[1].entries.push_back(deleteAction());
    menu.groups.push_back({{editAction("Insert &Silence", InsertSilence, "")}});
  }
  menu.groups[1].entries.push_back(editAction("Select &All", SelectAll, "selectAll"));
  return menu;
}

ToolbarAction AppPlatformMenu::textSizeAction(const char* label, ToolbarAccelerator key, double from,
                                              double to) const {
  ToolbarAction action{.label = QString::fromUtf8(label), .accelerator = key, .bindAccelerator = true};
  TranscriptFontSizeCubit* text = holders_.transcriptFontSize();
  // The new size is fixed at build time. Once it is set, the cubit's signal leads to update(),
  // which builds the entries again from the new size.
  if (from != to) action.onSelected = [text, to] { text->setFontSize(to); };
  return action;
}

ToolbarMenu AppPlatformMenu::viewMenu() const {
  ToolbarMenu menu{QStringLiteral("&View"), {}};
  if (shown_->editor) {
    // Bigger and Smaller compare with the nearest step, so at 20 Bigger is disabled. Reset
    // compares the real size, so at 17 it is enabled and leads to 16.
    const double size = shown_->textSize, nearest = textSizeBeside(size, 0);
    menu.groups.push_back(
        // "=" lies on the key of "+" on many keyboards: there nobody presses Shift for it.
        {{textSizeAction("Make Text &Bigger", {.key = Qt::Key_Plus, .control = true, .second = Qt::Key_Equal},
                         nearest, textSizeBeside(size, 1)),
          textSizeAction("Make Text &Smaller", {Qt::Key_Minus, true}, nearest, textSizeBeside(size, -1)),
          textSizeAction("&Reset Text Size", {Qt::Key_0, true}, size, kUsualTextSize)}});
  }
  menu.groups.push_back(
      {{ToolbarAction{.label = QStringLiteral("&Full Screen"),
                      .accelerator = ToolbarAccelerator{Qt::Key_F11},
                      .onSelected = [&window = window_] { OrvoDesktopWindowing::toggleFullScreen(window); },
                      .bindAccelerator = true,
                      .isOfWindow = true}}});
  return menu;
}

ToolbarMenu AppPlatformMenu::helpMenu() const {
  ToolbarAction shortcuts{.label = QStringLiteral("&Keyboard Shortcuts"),
                          .accelerator = acceleratorOf(EditorCommand::ShowShortcuts)};
  // The shortcuts are shown by the editor, so elsewhere the entry is disabled.
  if (EditorViewArea* editor = shown_->editor)
    shortcuts.onSelected = [editor] { editor->commands()->run(EditorCommand::ShowShortcuts); };
  return {
      QStringLiteral("&Help"),
      {{{ToolbarAction{
           .label = QStringLiteral("&Check for Updates…"),
           .onSelected =
               [check = holders_.versionCheck()] { launch(check->check(true), "Checking for updates"); }}}},
       {{ToolbarAction{.label = QStringLiteral("&User Guide"), .onSelected = &ExternalLinks::openUserGuide},
         shortcuts}},
       {{ToolbarAction{.label = QStringLiteral("&Guided Tour"),
                       .onSelected = [tours = holders_.onboarding()] { tours->restart(); }}}},
       {{ToolbarAction{.label = QStringLiteral("&What's New"),
                       .onSelected = [] { launch(WhatsNewDialog::show(), "Showing what's new"); }},
         ToolbarAction{.label = QStringLiteral("Send &Feedback"),
                       .onSelected = &ExternalLinks::openFeedback}}}}};
}
