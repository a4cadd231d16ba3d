/*
 * Makes SHA-256 digests as hexadecimal text; the schema's own is computed at the first call and
 * kept.
 */
#include "core/wire/assistant_schema.h"

#include <QCryptographicHash>

QString assistantSchemaHash() {
  static const QString hash = assistantHashOf(QStringLiteral("tambrel-assistant-4"));
  return hash;
}

QString assistantHashOf(const QString& text) {
  return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex());
}
