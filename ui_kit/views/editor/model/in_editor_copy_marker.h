#pragma once

#include <QString>
#include <optional>

// Text that is copied from the transcript ends with a marker that names the program, a label and a copy id,
// as in "\n\nFrom Tambrel Studio • Episode 12 • 0a1b2c3d". By the id the editor knows its own copy again, and
// pastes the sound in place of the text.

QString generateCopyId();
QString embedCopyMarker(const QString& text, const QString& copyId, const QString& label);
/// The id of the marker that ends the text.
std::optional<QString> extractCopyId(const QString& text);
/// The text without its marker.
QString stripInEditorCopyMarker(const QString& text);
