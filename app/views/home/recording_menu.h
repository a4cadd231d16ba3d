#pragma once

#include "app/state/holders/account_holders.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

/// The menu of a recording's card.
class RecordingMenu : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  /// It concerns the whole selection, if the recording belongs to it. `card` is where pickers open.
  Q_INVOKABLE static QVariant of(AccountHolders* account, const QString& recordingId, QQuickItem* card) {
    const QStringList targets = account->recordings()->targetsOf(recordingId);
    return QVariant::fromValue(ActionGroups{
        {{.icon = "arrow_right", .label = "Move to...", .onTap = [=, card = QPointer<QQuickItem>(card)] {
            if (card) showMoveTo(account, targets, card);
          }}}});
  }
  /// Lets the user choose a folder for the recordings.
  static void showMoveTo(AccountHolders* account, const QStringList& recordingIds, QQuickItem* anchor) {
    UIHelpers::showAdaptivePicker(viewFile("HomeViews", "MoveToFolderSheet"),
                                  {{"account", QVariant::fromValue(account)}, {"recordingIds", recordingIds}},
                                  anchor, 300);
  }
};
