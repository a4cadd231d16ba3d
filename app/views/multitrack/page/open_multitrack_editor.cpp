/*
 * Pushes the multitrack page and waits for its answer, pausing playback before it opens and after
 * it was left.
 */
#include "app/views/multitrack/page/open_multitrack_editor.h"

#include <QPointer>

#include "app/views/shell/window/app_navigator.h"
#include "ui_kit/views/overlay/create_view.h"

Task<bool> openMultitrackEditor(AccountHolders& account, bool fromPodcastEditor) {
  const QPointer self(&account);
  co_await account.multitrack()->pause(true);
  AppNavigator* navigator = AppNavigator::instance();
  // The account may be gone after the pause; false leaves the calling editor open.
  if (!self || !navigator) co_return false;
  const QVariant toApp = co_await navigator->push(
      viewFile(QStringLiteral("MultitrackViews"), QStringLiteral("MultitrackEditorPage")),
      {{QStringLiteral("account"), QVariant::fromValue(self.data())},
       {QStringLiteral("fromPodcastEditor"), fromPodcastEditor}},
      fromPodcastEditor ? PageArrival::Switched : PageArrival::Opened);
  if (self) co_await self->multitrack()->pause(true);
  // A page that went without an answer counts as false.
  co_return toApp.toBool();
}
