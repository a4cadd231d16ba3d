#include "core/values/search_text.h"

namespace {

/// Letters with a stroke are no others with an accent to Unicode, but to whoever types them.
constexpr QStringView kStruck = u"øłđħŧı", kPlain = u"oldhti";

QChar plain(QChar letter) {
  // What other scripts put on a letter makes another one of it.
  const bool hasAccents = letter.script() == QChar::Script_Latin || letter.script() == QChar::Script_Greek;
  while (hasAccents && letter.decompositionTag() == QChar::Canonical) letter = letter.decomposition().front();
  letter = letter.toCaseFolded();
  const qsizetype struck = kStruck.indexOf(letter);
  return struck < 0 ? letter : kPlain[struck];
}

}  // namespace

QString searchText(QString text) {
  // Nearly all that is searched is ASCII, which is done several letters at once.
  char16_t all = 0;
  for (QChar& letter : text) {
    char16_t& code = letter.unicode();
    all |= code;
    code |= char16_t(code - u'A') < 26 ? 0x20 : 0;
  }
  if (all < 0x80) return text;
  for (QChar& letter : text)
    if (letter.unicode() >= 0x80) letter = plain(letter);
  return text;
}
