#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/holders/account_holders.h"

/// What Home does with preparations. What can't be taken back is asked about first.
class MultitrackActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static QVariant menuOf(AccountHolders* account, const MultitrackPreparation& preparation,
                                     bool isIdle);
  /// Selects a preparation, in the section where it is shown.
  Q_INVOKABLE static void show(AccountHolders* account, const MultitrackPreparation& preparation);
  /// Opens it without showing it. Not below a page on which one is being mixed: that one stays open.
  Q_INVOKABLE static void select(AccountHolders* account, const MultitrackPreparation& preparation) {
    if (account->multitrack()->isEditorOpen()) return;
    launch(account->multitrack()->select(preparation), "opening a preparation");
  }
  /// The selected preparation on its page.
  Q_INVOKABLE static void open(AccountHolders* account);
  /// One track alone.
  Q_INVOKABLE static void togglePlayback(AccountHolders* account, const QString& trackId);
  /// The names of the imported tracks, also before the preparation is open.
  Q_INVOKABLE static QStringList sourceNames(const MultitrackPreparation& preparation);

  /// Of a preparation in the trash.
  Q_INVOKABLE static QVariant deletedMenuOf(AccountHolders* account,
                                            const MultitrackPreparation& preparation);
};
