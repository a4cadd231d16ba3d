/*
 * Recognises a missing clip by the error's wording alone; the clip's name must stand in quotes.
 */
#include "app/services/editor/clip_errors.h"

#include <QRegularExpression>

bool isClipNotFoundError(const std::exception& error) {
  static const QRegularExpression clipNotFound(
      QStringLiteral("[Cc]lip [`'\u201c\u201d].*?[`'\u201c\u201d] not found"));
  return clipNotFound.match(QString::fromUtf8(error.what())).hasMatch();
}
