/*
 * Shortens the list of other speakers to two names and a count of the rest: four people give "Ann,
 * Bo +2", nobody an empty text.
 */
#include "app/models/contact_appearance.h"

#include <QStringList>

QString ContactAppearance::othersLabel() const {
  constexpr int kNamed = 2;
  QStringList names;
  // first() must not be asked for more than there are.
  for (const Contact& contact : others.first(qMin(kNamed, others.size()))) names << contact.displayName();
  const QString more = others.size() > kNamed ? " +" + QString::number(others.size() - kNamed) : QString();
  return names.join(QStringLiteral(", ")) + more;
}
