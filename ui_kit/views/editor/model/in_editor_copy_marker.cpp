/*
 * Writes the marker at the end of copied text and reads it back. embedCopyMarker() joins header,
 * label and id with the separator; extractCopyId() checks that ending, and
 * stripInEditorCopyMarker() cuts only when the check succeeds.
 */
#include "ui_kit/views/editor/model/in_editor_copy_marker.h"

#include <QRandomGenerator>
#include <algorithm>

namespace {
constexpr int kIdLength = 8;
const QString header = QStringLiteral("\n\nFrom Tambrel Studio");
const QString separator = QStringLiteral(" • ");
}  // namespace

QString generateCopyId() {
  // Pads 32 bits to eight lower-case hex digits, so 0x2a gives 0000002a; extractCopyId() accepts
  // no other form.
  return QStringLiteral("%1").arg(QRandomGenerator::system()->generate(), kIdLength, 16, QLatin1Char('0'));
}

QString embedCopyMarker(const QString& text, const QString& copyId, const QString& label) {
  const QString name = label.trimmed();
  return text + header + (name.isEmpty() ? QString() : separator + name) + separator + copyId;
}

std::optional<QString> extractCopyId(const QString& text) {
  const QString id = text.right(kIdLength);
  const bool isId = id.size() == kIdLength && std::all_of(id.begin(), id.end(), [](QChar c) {
                      return (c >= u'0' && c <= u'9') || (c >= u'a' && c <= u'f');
                    });
  if (!isId || !QStringView(text).chopped(kIdLength).endsWith(separator) || !text.contains(header)) return {};
  return id;
}

QString stripInEditorCopyMarker(const QString& text) {
  // Cuts at the last header, so an earlier marker inside the text stays.
  return extractCopyId(text) ? text.left(text.lastIndexOf(header)) : text;
}
