/*
 * Decides by a file's name whether it can be imported, and words the prompts and the refusal.
 * Everything derives from the two lists of extensions, so a new format added there is accepted and
 * named in the refusal at once.
 */
#include "app/l10n/import_formats.h"

#include <QFileInfo>

#include "app/l10n/app_localizations.h"

// The order shows: texts list the formats in it, and the prompt takes the first three. The list is
// made on first use and lives as long as the program, so the reference stays valid.
const QStringList& ImportFormats::audioExtensions() {
  static const QStringList all = {QStringLiteral("mp3"), QStringLiteral("wav"),  QStringLiteral("m4a"),
                                  QStringLiteral("aac"), QStringLiteral("flac"), QStringLiteral("ogg")};
  return all;
}

const QStringList& ImportFormats::videoExtensions() {
  static const QStringList all = {QStringLiteral("mp4"), QStringLiteral("mov"), QStringLiteral("m4v")};
  return all;
}

// Only the part after the last dot counts, in any case: "Talk.One.MP3" gives "mp3". A name without
// a dot has an empty suffix, which is in neither list.
bool ImportFormats::isSupported(const QString& fileName) {
  const QString extension = QFileInfo(fileName).suffix().toLower();
  return audioExtensions().contains(extension) || videoExtensions().contains(extension);
}

QString ImportFormats::importAllAudioFormats() {
  return audioExtensions().join(QStringLiteral(", ")).toUpper();
}
QString ImportFormats::importAllVideoFormats() {
  return videoExtensions().join(QStringLiteral(", ")).toUpper();
}
QString ImportFormats::importPromptAudioFormats() {
  return audioExtensions().mid(0, 3).join(QStringLiteral(", ")).toUpper();
}
QString ImportFormats::importDropZonePrompt() {
  return AppLocalizations::importDropZoneDescription(importPromptAudioFormats());
}

ImportFormats::Refusal ImportFormats::importUnsupportedFileTypeToast() {
  return {QStringLiteral("Unsupported file format"),
          AppLocalizations::importUnsupportedFileType(importAllAudioFormats(), importAllVideoFormats())};
}
