/*
 * Carries the labels of the bar for stepping through proposed edits and applying or discarding
 * them, and builds its "2 of 5" counter text.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

/// The texts of the bar over proposed edits.
struct PendingEditsBarStrings {
  Q_GADGET
  QML_VALUE_TYPE(pendingEditsBarStrings)
  Q_PROPERTY(QString previousEdit MEMBER previousEdit)
  Q_PROPERTY(QString nextEdit MEMBER nextEdit)
  Q_PROPERTY(QString discardAll MEMBER discardAll)
  Q_PROPERTY(QString applyAll MEMBER applyAll)

 public:
  QString previousEdit = QStringLiteral("Previous edit");
  QString nextEdit = QStringLiteral("Next edit");
  QString discardAll = QStringLiteral("Discard All");
  QString applyAll = QStringLiteral("Apply All");

  /// Both count from 1.
  Q_INVOKABLE QString position(int current, int total) const {
    // The first arg fills %1 and the second %2, so position(2, 5) gives "2 of 5". Nothing is
    // clamped: position(0, 0) gives "0 of 0".
    return QStringLiteral("%1 of %2").arg(current).arg(total);
  }

  bool operator==(const PendingEditsBarStrings&) const = default;
};
