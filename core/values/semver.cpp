#include "core/values/semver.h"

#include <QStringList>
#include <array>

namespace {

struct Version {
  std::array<int, 3> core{};
  QStringList preRelease;
};

Version parse(QString text) {
  text = text.trimmed();
  if (text.startsWith(QLatin1Char('v'), Qt::CaseInsensitive)) text.remove(0, 1);
  text = text.section(QLatin1Char('+'), 0, 0);
  Version version;
  if (const qsizetype dash = text.indexOf(QLatin1Char('-')); dash >= 0) {
    version.preRelease = text.mid(dash + 1).split(QLatin1Char('.'));
    text.truncate(dash);
  }
  const QStringList pieces = text.split(QLatin1Char('.'));
  for (int i = 0; i < 3 && i < pieces.size(); i++) version.core[i] = pieces[i].toInt();
  return version;
}

int order(const auto& a, const auto& b) { return a < b ? -1 : a > b ? 1 : 0; }

int compareIdentifiers(const QString& a, const QString& b) {
  bool aIsNumber = false, bIsNumber = false;
  const int aNumber = a.toInt(&aIsNumber), bNumber = b.toInt(&bIsNumber);
  if (aIsNumber && bIsNumber) return order(aNumber, bNumber);
  if (aIsNumber != bIsNumber) return aIsNumber ? -1 : 1;
  return order(a, b);
}

}  // namespace

int compareSemver(const QString& first, const QString& second) {
  const Version a = parse(first), b = parse(second);
  for (int i = 0; i < 3; i++)
    if (a.core[i] != b.core[i]) return a.core[i] - b.core[i];
  if (a.preRelease.isEmpty() || b.preRelease.isEmpty())
    return int(a.preRelease.isEmpty()) - int(b.preRelease.isEmpty());
  for (int i = 0; i < a.preRelease.size() && i < b.preRelease.size(); i++)
    if (const int result = compareIdentifiers(a.preRelease[i], b.preRelease[i])) return result;
  return order(a.preRelease.size(), b.preRelease.size());
}
