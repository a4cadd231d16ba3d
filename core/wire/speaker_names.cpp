#include "core/wire/speaker_names.h"

#include <QRegularExpression>

QList<qsizetype> speakersMeantBy(const QString& name, const QStringList& names) {
  static const QRegularExpression kNumbered(QStringLiteral("^speaker \\d+$"));
  const QString wanted = name.simplified().toLower();
  if (wanted.isEmpty()) return {};
  const auto those = [&](auto isMeant) {
    QList<qsizetype> found;
    for (qsizetype i = 0; i < names.size(); ++i)
      if (isMeant(names[i].simplified().toLower())) found << i;
    return found;
  };
  QList<qsizetype> found = those([&](const QString& one) { return one == wanted; });
  if (!found.isEmpty() || kNumbered.match(wanted).hasMatch()) return found;
  found = those([&](const QString& one) { return (u' ' + one).contains(u' ' + wanted); });
  if (!found.isEmpty()) return found;
  return those([&](const QString& one) {
    return !one.isEmpty() && (u' ' + wanted + u' ').contains(u' ' + one + u' ');
  });
}
