#pragma once

#include <QString>
#include <QStringList>

/// Names for compositions.
struct CompositionNamer {
  /// Of one without a name: "Original", "Composition 4".
  static QString fallbackForIndex(quint64 compositionId) {
    return compositionId == 0 ? QStringLiteral("Original") : autoComposition(compositionId);
  }
  static QString autoComposition(quint64 number) { return QStringLiteral("Composition %1").arg(number); }
  static QString forDuplicate(const QString& name) { return name + QStringLiteral(" (Copy)"); }
  /// The name, with the first number from 2 on that makes it another one than those.
  static QString deconflict(const QString& name, const QStringList& existing) {
    QString free = name;
    for (int number = 2; existing.contains(free); ++number) free = name + QStringLiteral(" (%1)").arg(number);
    return free;
  }
};
