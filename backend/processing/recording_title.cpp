#include "backend/processing/recording_title.h"

#include <QRegularExpression>
#include <QSet>

#include "core/values/sentence_end.h"

namespace {

constexpr qsizetype kTitleWords = 6;

/// "ZOOM0012", "audio_2026-12-27", "Voice 001", "2026-12-27 10.15". A number alone is a date or a counter
/// when it is long: "1984" may be a title.
bool isDevicesName(const QString& name) {
  static const QRegularExpression madeUp(QStringLiteral("[0-9a-f]{8}(-?[0-9a-f]{4}){3}-?[0-9a-f]{12}"),
                                         QRegularExpression::CaseInsensitiveOption),
      word(QStringLiteral("\\p{L}+")), digit(QStringLiteral("\\d")),
      counted(QStringLiteral("^\\p{L}\\d{4,}$"));
  static const QSet<QString> words = {
      "zoom",  "audio",    "aud",     "record", "recording", "rec",      "voice",  "memo",      "track",
      "file",  "sound",    "clip",    "video",  "vid",       "movie",    "mov",    "mvi",       "img",
      "image", "dsc",      "dji",     "gopr",   "gopro",     "gx",       "tascam", "dr",        "ste",
      "new",   "untitled", "unnamed", "mic",    "orig",      "whatsapp", "ptt",    "wa",        "screen",
      "gmt",   "at",       "am",      "pm",     "tx",        "import",   "tmp",    "processing"};
  const QString known = QString(name).remove(madeUp);
  if (counted.match(known).hasMatch()) return true;
  int letters = 0;
  for (auto found = word.globalMatch(known); found.hasNext(); letters++)
    if (!words.contains(found.next().captured().toLower())) return false;
  return letters > 0 || known.size() < name.size() || known.count(digit) >= 6;
}

}  // namespace

QString recordingTitle(const QString& fileName, const Outline& outline, const QList<SpokenWord>& words) {
  if (!fileName.isEmpty() && !isDevicesName(fileName)) return fileName;
  if (!outline.title.isEmpty()) return outline.title;
  QStringList first;
  for (const SpokenWord& word : words.first(qMin(kTitleWords, words.size()))) {
    first += word.text;
    if (endsSentence(word.text)) break;
  }
  if (first.isEmpty()) return fileName.isEmpty() ? QStringLiteral("New recording") : fileName;
  QString title = first.join(u' ');
  while (title.size() > 1 && QStringView(u".,").contains(title.back())) title.chop(1);
  return title;
}
