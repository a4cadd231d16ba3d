/*
 * Turns a title, a composition and a length into the names, durations and sizes that the export
 * shows and uses. A proposed name is only shortened and may still hold forbidden characters; the
 * functions for final names sanitize first and cut afterwards. That order matters, because
 * sanitizing can make a name longer. The functions keep no state between calls, apart from two
 * patterns that are built once.
 */
#include "app/state/export/export_names.h"

#include <QRegularExpression>

#include "core/values/time_format_utils.h"

namespace {

// Leaves 14 units below `kSavedUnits` for an ending: with " - clip.mp3" a full proposal comes to
// 117.
constexpr int kProposedUnits = 106;
constexpr int kSavedUnits = 120;
// From this length on, a title would get at most 106 - 3 - 96 = 7 units, so the composition's name
// stands alone.
constexpr int kLongCompositionName = 96;

void removeTrailingDots(QString& text) {
  while (text.endsWith(u'.') || text.endsWith(u' ')) text.chop(1);
}

// The first match wins. The result points into the caller's list and is good only while that list
// lives unchanged.
const CompositionInfo* find(const QList<CompositionInfo>& compositions, std::optional<quint64> commitId) {
  for (const CompositionInfo& composition : compositions)
    if (composition.commitId == commitId) return &composition;
  return nullptr;
}

}  // namespace

std::optional<QString> resolveExportCompositionName(std::optional<quint64> commitId,
                                                    const QList<CompositionInfo>& compositions) {
  const CompositionInfo* found = find(compositions, commitId);
  return found && !found->isRaw ? std::optional(found->name) : std::nullopt;
}

Milliseconds resolveExportDuration(const std::optional<ExportRange>& clip, std::optional<quint64> commitId,
                                   const QList<CompositionInfo>& compositions, double totalSeconds) {
  // A clip goes before the composition, and the composition before the total, which also serves
  // when the id isn't found.
  if (clip) return Milliseconds(qint64(clip->endMs - clip->startMs));
  const CompositionInfo* found = find(compositions, commitId);
  const double seconds = found ? found->durationSeconds : totalSeconds;
  return Milliseconds(std::llround(seconds * 1000));
}

QString defaultExportFileName(const std::optional<QString>& compositionName, const QString& title) {
  const QString name = sanitizeExportFileName(compositionName.value_or(QString()), QString());
  if (name.isEmpty()) return truncateToUnits(title, kProposedUnits);
  if (name.size() >= kLongCompositionName) return truncateToUnits(name, kProposedUnits);
  // The title gives way, not the composition's name: beside 95 units of name it keeps 106 - 3 - 95
  // = 8.
  return truncateToUnits(title, kProposedUnits - 3 - name.size()) + " - " + name;
}

QString sanitizeExportFileName(const QString& text, const QString& fallback) {
  static const QRegularExpression reserved(QStringLiteral("[<>:\"/\\\\|?*\\x00-\\x1f]"));
  static const QRegularExpression device(QStringLiteral("^(CON|PRN|AUX|NUL|COM[1-9]|LPT[1-9])$"),
                                         QRegularExpression::CaseInsensitiveOption);
  QString name = QString(text).replace(reserved, QStringLiteral(" ")).simplified();
  // Runs after the tidying, so that "My show ." loses both its dot and the blank before it.
  removeTrailingDots(name);
  while (name.startsWith(u'.')) name.remove(0, 1);
  if (name.isEmpty()) return fallback;
  // Device names count up to the first dot, whatever follows: "lpt1.txt" becomes "lpt1
  // export.txt", while "COM10" doesn't match and stays.
  const QString stem = name.section(u'.', 0, 0);
  return device.match(stem).hasMatch() ? stem + " export" + name.mid(stem.size()) : name;
}

QString truncateToUnits(const QString& text, qsizetype most) {
  // Also keeps the index below from going negative when nothing is left of the budget.
  if (most < 1) return {};
  if (text.size() <= most) return text;
  // A high surrogate as the last unit would lose its other half, so the cut moves one unit
  // forward.
  QString cut = text.left(text[most - 1].isHighSurrogate() ? most - 1 : most);
  removeTrailingDots(cut);
  return cut;
}

QString clampExportStem(const QString& stem, qsizetype reserved) {
  return truncateToUnits(stem, kSavedUnits - reserved);
}

QString ensureExportPathExtension(const QString& path, const QString& extension) {
  if (extension.isEmpty()) return path;
  const QString ending = extension.startsWith(u'.') ? extension : u'.' + extension;
  return path.endsWith(ending, Qt::CaseInsensitive) ? path : path + ending;
}

QString audioExportName(const QString& base, const QString& extension, bool isClip) {
  const QString mark = isClip ? QStringLiteral(" - clip") : QString();
  const QString stem = clampExportStem(sanitizeExportFileName(base), extension.size() + mark.size());
  // A name that already ends in the mark doesn't get it twice. Without a clip the mark is empty,
  // and both branches give the plain stem.
  return (stem.endsWith(mark) ? stem : stem + mark) + extension;
}

QString transcriptExportName(const QString& base, const QString& extension) {
  const QString name = sanitizeExportFileName(base, QStringLiteral("transcription"));
  return clampExportStem(name, extension.size() + 1) + u'.' + extension;
}

QString timelineExportStem(const QString& base) {
  return truncateToUnits(sanitizeExportFileName(base, QStringLiteral("timeline")), kProposedUnits);
}

QString formatExportDuration(Milliseconds duration, bool isClip) {
  const qint64 milliseconds = duration.count();
  if (!isClip || milliseconds >= 60'000) return TimeFormatUtils::formatAudioTime(double(milliseconds / 1000));
  // Tenths are cut off, not rounded: 59,960 ms gives 59.9, where rounding would show a sixtieth
  // second.
  return QStringLiteral("00:%1.%2").arg(milliseconds / 1000, 2, 10, QChar(u'0')).arg(milliseconds / 100 % 10);
}

qint64 estimateAudioExportBytes(int bitDepth, int kilobits, Milliseconds duration, bool isMp3,
                                int sampleRate) {
  constexpr int kChannels = 2, kWavHeader = 44;
  const double seconds = Seconds(duration).count();
  if (seconds <= 0) return 0;
  // `bitDepth` plays no part here, nor `kilobits` below. A minute at 128 kilobits is 60 * 128 *
  // 1000 / 8 = 960,000 bytes.
  if (isMp3) return std::llround(seconds * kilobits * 1000 / 8);
  return std::llround(seconds * sampleRate * kChannels * bitDepth / 8) + kWavHeader;
}
