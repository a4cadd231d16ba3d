#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/state/holders/account_holders.h"

/// What Home does with preparations. What can't be taken back is asked about first.
class MultitrackActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static QVariant menuOf(MultitrackCubit* multitrack, PodcastActions* copies,
                                     const MultitrackPreparation& preparation);
  /// Opens it without showing it. Not below a page on which one is being mixed: that one stays open.
  Q_INVOKABLE static void select(MultitrackCubit* multitrack, const MultitrackPreparation& preparation);
  /// The selected preparation on its page.
  Q_INVOKABLE static void open(AccountHolders* account);
  /// One track alone.
  Q_INVOKABLE static void togglePlayback(MultitrackCubit* multitrack, const QString& trackId);
  /// The names of the imported tracks, also before the preparation is open.
  Q_INVOKABLE static QStringList sourceNames(const MultitrackPreparation& preparation);

  /// Of a preparation in the trash.
  Q_INVOKABLE static QVariant deletedMenuOf(TrashCubit* trash, const MultitrackPreparation& preparation);
};
