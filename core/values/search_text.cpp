#include "core/values/search_text.h"

namespace {

/// Letters with a stroke are no others with an accent to Unicode, but to whoever types them.
constexpr QStringView kStruck = u"øłđħŧı", kPlain = u"oldhti";

QChar plain(QChar letter) {
  if (letter.unicode() < 0x80) return letter.toLower();
  // What other scripts put on a letter makes another one of it.
  const bool hasAccents = letter.script() == QChar::Script_Latin || letter.script() == QChar::Script_Greek;
  while (hasAccents && letter.decompositionTag() == QChar::Canonical) letter = letter.decomposition().front();
  letter = letter.toCaseFolded();
  const qsizetype struck = kStruck.indexOf(letter);
  return struck < 0 ? letter : kPlain[struck];
}

}  // namespace

QString searchText(QString text) {
  for (QChar& letter : text) letter = plain(letter);
  return text;
}
