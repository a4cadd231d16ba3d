#include "app/views/shell/window/app_platform_menu.h"

#include <QTextBoundaryFinder>

#include "app/services/preferences/recently_opened_store.h"
#include "app/views/shell/external_links.h"
#include "app/views/shell/updates/whats_new_dialog.h"
#include "packages/orvo_desktop_windowing/orvo_desktop_windowing.h"
#include "packages/universal_toolbar/universal_toolbar.h"

namespace {
constexpr int longestLabel = 48;
}

AppPlatformMenu::AppPlatformMenu(QQuickWindow& window, WindowHolders& holders)
    : window_(window), holders_(holders) {
  RecentlyOpenedStore::instance().load();
  recentlyOpened_ = RecentlyOpenedStore::instance().ids().listen([this](const QStringList&) { update(); });
  connect(&holders, &WindowHolders::accountChanged, this, &AppPlatformMenu::followAccount);
  connect(&holders, &WindowHolders::routeChanged, this, &AppPlatformMenu::update);
  followAccount();
}

AppPlatformMenu::~AppPlatformMenu() { UniversalToolbar::instance().clear(); }

void AppPlatformMenu::followAccount() {
  if (AccountHolders* account = holders_.account()) {
    connect(account->imports(), &HomeImports::changed, this, &AppPlatformMenu::update);
    connect(account->recordings(), &CubitBase::stateChanged, this, &AppPlatformMenu::update);
  }
  update();
}

void AppPlatformMenu::update() {
  Shown now;
  if (holders_.route() == RootRoute::Home) now.account = holders_.account();
  if (now.account) {
    now.canImport = now.account->imports()->isAvailable();
    now.recent = recentlyOpenedPodcasts(RecentlyOpenedStore::instance().ids().value(),
                                        now.account->recordings()->state().watchedPodcasts);
  }
  if (shown_ && shown_->account == now.account && shown_->canImport == now.canImport &&
      sameRecentlyOpenedPodcasts(shown_->recent, now.recent))
    return;
  shown_ = now;
  UniversalToolbar::instance().configure({fileMenu(), editMenu(), viewMenu(), helpMenu()}, now.account,
                                         &window_);
}

QString AppPlatformMenu::podcastMenuLabel(const QString& title) {
  QString label = title.trimmed();
  if (label.isEmpty()) return QStringLiteral("Untitled");
  QTextBoundaryFinder letters(QTextBoundaryFinder::Grapheme, label);
  for (int i = 0; i < longestLabel && letters.toNextBoundary() >= 0; i++) continue;
  if (letters.position() >= 0 && letters.position() < label.size())
    label = label.left(letters.position()) + QStringLiteral("…");
  return label.replace(QLatin1Char('&'), QLatin1String("&&"));
}

ToolbarMenu AppPlatformMenu::fileMenu() const {
  ToolbarMenu menu{QStringLiteral("&File"), {}};
  if (AccountHolders* account = shown_->account) {
    ToolbarAction import{.label = QStringLiteral("&Import…"),
                         .accelerator = ToolbarAccelerator{Qt::Key_O, true},
                         .bindAccelerator = true};
    if (shown_->canImport) import.onSelected = [account] { account->imports()->chooseFiles(); };
    menu.groups.push_back(
        {{import, ToolbarAction{.label = QStringLiteral("&New Folder"),
                                .accelerator = ToolbarAccelerator{Qt::Key_N, true, true},
                                .onSelected = [account] { account->folderActions()->requestNew(); },
                                .bindAccelerator = true}}});
    if (!shown_->recent.isEmpty()) {
      ToolbarMenuGroup recordings;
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

ToolbarAction AppPlatformMenu::textCommand(const char* label, ToolbarAccelerator accelerator,
                                           const char* command) const {
  return {.label = QString::fromUtf8(label),
          .accelerator = accelerator,
          .onSelected = [&window = window_, command] {
            QQuickItem* target = toolbarActionTarget(&window);
            if (target && target->metaObject()->indexOfMethod((QByteArray(command) + "()").constData()) >= 0)
              QMetaObject::invokeMethod(target, command);
          }};
}

ToolbarMenu AppPlatformMenu::editMenu() const {
  return {QStringLiteral("&Edit"),
          {{{textCommand("&Undo", {Qt::Key_Z, true}, "undo"),
             textCommand("&Redo", {Qt::Key_Z, true, true}, "redo")}},
           {{textCommand("Cu&t", {Qt::Key_X, true}, "cut"), textCommand("&Copy", {Qt::Key_C, true}, "copy"),
             textCommand("&Paste", {Qt::Key_V, true}, "paste"),
             textCommand("Select &All", {Qt::Key_A, true}, "selectAll")}}}};
}

ToolbarMenu AppPlatformMenu::viewMenu() const {
  return {
      QStringLiteral("&View"),
      {{{ToolbarAction{.label = QStringLiteral("&Full Screen"),
                       .accelerator = ToolbarAccelerator{Qt::Key_F11},
                       .onSelected = [&window = window_] { OrvoDesktopWindowing::toggleFullScreen(window); },
                       .bindAccelerator = true}}}}};
}

ToolbarMenu AppPlatformMenu::helpMenu() const {
  return {
      QStringLiteral("&Help"),
      {{{ToolbarAction{
           .label = QStringLiteral("&Check for Updates…"),
           .onSelected =
               [check = holders_.versionCheck()] { launch(check->check(true), "Checking for updates"); }}}},
       {{ToolbarAction{.label = QStringLiteral("&User Guide"), .onSelected = &ExternalLinks::openUserGuide}}},
       {{ToolbarAction{.label = QStringLiteral("&Guided Tour"),
                       .onSelected = [tours = holders_.onboarding()] { tours->restart(); }}}},
       {{ToolbarAction{.label = QStringLiteral("&What's New"),
                       .onSelected = [] { launch(WhatsNewDialog::show(), "Showing what's new"); }},
         ToolbarAction{.label = QStringLiteral("Send &Feedback"),
                       .onSelected = &ExternalLinks::openFeedback}}}}};
}
