#include "core/values/short_quotations.h"

#include <QRegularExpression>

QString withShortQuotations(QString text) {
  static const QRegularExpression longOnes(QStringLiteral(R"("([^"]{60,99}?) [^"]{40,}")")),
      marks(QStringLiteral(R"((\w)[.,;:]")"), QRegularExpression::UseUnicodePropertiesOption);
  return text.replace(longOnes, QStringLiteral("\"\\1 …\"")).replace(marks, QStringLiteral("\\1\""));
}
