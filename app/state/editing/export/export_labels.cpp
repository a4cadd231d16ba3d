/*
 * Lists the export settings as labels and reads the numbers back out of such labels. firstNumber()
 * does the reading for the three parsers, which differ in pattern and fallback.
 */
#include "app/state/editing/export/export_labels.h"

#include <QRegularExpression>

#include "ui_kit/data/export_platforms.h"

namespace {

int firstNumber(const QString& label, const char* pattern, int otherwise) {
  // Without a match the capture is empty and toInt() fails, as it does for a number beyond int;
  // both give the fallback.
  const auto match = QRegularExpression(QLatin1String(pattern)).match(label);
  bool isNumber = false;
  const int number = match.captured(1).toInt(&isNumber);
  return isNumber ? number : otherwise;
}

}  // namespace

QStringList exportPresetNames() {
  QStringList names;
  for (const ExportSpecification& preset : ExportSpecification::all()) names << preset.name;
  return names;
}

QStringList exportLoudnessLabels() {
  QStringList labels;
  for (const LoudnessTarget& target : ExportSpecification::allLufsTargets()) labels << target.label;
  return labels;
}

int parseSampleRate(QString label) {
  // "48,000 Hz" is stripped to "48000"; anything left besides digits gives 48000.
  return firstNumber(label.remove(u',').remove(QStringLiteral(" Hz")), "^(\\d+)$", 48000);
}
int parseBitDepth(const QString& label) { return firstNumber(label, "(\\d+)", 24); }
int parseBitrateKbps(const QString& label) { return firstNumber(label, "(\\d+)\\s*kbps", 192); }
