/*
 * Turns a loosely written wish into an export request that holds only offered labels, or into an
 * error with the list of what is offered. from() checks one setting after the other and stops at
 * the first that fails. The request keeps only what was asked for; resolvedSettings() fills the
 * rest from the preset's row.
 */
#include "app/state/editing/export/export_request.h"

#include <algorithm>

#include "app/state/editing/export/export_labels.h"

namespace {

/// The offered text that people mean with `wanted`.
std::optional<QString> chosen(const QStringList& offered, const QString& wanted) {
  const QString lower = wanted.trimmed().toLower();
  // Returns the offered spelling, not the typed one: " spotify " gives "Spotify". Later lookups
  // such as loudnessTarget() compare labels exactly and rely on it.
  for (const QString& text : offered)
    if (text.toLower() == lower) return text;
  return std::nullopt;
}

QStringList formatNames() {
  QStringList names;
  for (const QString& format : ExportSpecification::allFormats()) names << format.mid(1);
  return names;
}

QStringList sampleRatesInHertz() {
  QStringList rates;
  for (const QString& label : ExportSpecification::allSampleRates())
    rates << QString::number(parseSampleRate(label));
  // Sorted as numbers, since as texts "8000" would come after "44100".
  std::ranges::sort(rates, {}, [](const QString& rate) { return rate.toLongLong(); });
  return rates;
}

QStringList bitratesInKbps() {
  QStringList rates;
  for (const int rate : kExportBitrates) rates << QString::number(rate);
  return rates;
}

ExportRequestResolution reject(const QString& error, const QStringList& offered) {
  return {.error = error, .offered = offered};
}

}  // namespace

Json ExportRequest::resolvedSettings() const {
  const ExportSpecification* found = ExportSpecification::named(preset);
  // A preset without a row of its own takes the last one.
  const ExportSpecification& row = found ? *found : ExportSpecification::all().back();
  // The "bitrate" entry takes the first that exists: the wished bitrate, the row's bitrate, the
  // row's bit depth, an empty text. A row with only a depth thus shows "24-bit".
  return {{"preset", preset},
          {"audio_format", format.value_or(row.format)},
          {"sample_rate", sampleRate.value_or(row.sampleRate)},
          {"bitrate", bitrate       ? *bitrate
                      : row.bitRate ? *row.bitRate
                                    : row.bitDepth.value_or(QString())},
          {"loudness", loudness.value_or(row.loudness.label)}};
}

std::optional<LoudnessTarget> ExportRequest::loudnessTarget() const {
  if (!loudness) return std::nullopt;
  for (const LoudnessTarget& target : ExportSpecification::allLufsTargets())
    if (target.label == *loudness) return target;
  return std::nullopt;
}

ExportRequestResolution ExportRequestResolution::from(const ExportWish& wish) {
  ExportRequest request{.preset = QStringLiteral("Custom"), .clipRange = wish.clipRange};
  std::optional<QString> effectiveFormat;

  if (wish.preset) {
    const auto name = chosen(exportPresetNames(), *wish.preset);
    if (!name)
      return reject(QStringLiteral("No export preset called \"%1\".").arg(*wish.preset), exportPresetNames());
    request.preset = *name;
    // Used only for the bitrate check at the end. `request.format` stays empty, which means the
    // preset's format.
    effectiveFormat = ExportSpecification::named(*name)->format;
  }
  if (wish.audioFormat) {
    QString bare = wish.audioFormat->trimmed();
    // ".wav" and "wav" are both accepted; the dot is put back once the format is found.
    if (const qsizetype dot = bare.indexOf('.'); dot >= 0) bare.remove(dot, 1);
    const auto format = chosen(formatNames(), bare);
    if (!format)
      return reject(QStringLiteral("This build cannot export \"%1\".").arg(*wish.audioFormat), formatNames());
    effectiveFormat = request.format = '.' + *format;
  }
  if (wish.sampleRateHz) {
    const QStringList labels = ExportSpecification::allSampleRates();
    // Compares the number in each label with the wish, so 44100 finds "44,100 Hz" and the label is
    // what gets stored.
    const auto label = std::ranges::find(labels, *wish.sampleRateHz, parseSampleRate);
    if (label == labels.end())
      return reject(QStringLiteral("%1 Hz is not an offered sample rate.").arg(*wish.sampleRateHz),
                    sampleRatesInHertz());
    request.sampleRate = *label;
  }
  if (wish.bitrateKbps) {
    if (std::ranges::find(kExportBitrates, *wish.bitrateKbps) == kExportBitrates.end())
      return reject(QStringLiteral("%1 kbps is not an offered bitrate. An unsupported rate would be silently "
                                   "rounded, leaving the label wrong about the file.")
                        .arg(*wish.bitrateKbps),
                    bitratesInKbps());
    request.bitrate = bitrateLabel(*wish.bitrateKbps);
  }
  if (wish.loudness) {
    request.loudness = chosen(exportLoudnessLabels(), *wish.loudness);
    if (!request.loudness)
      return reject(QStringLiteral("\"%1\" is not an offered loudness target.").arg(*wish.loudness),
                    exportLoudnessLabels());
  }
  // Comes last because a wished format overrides the preset's: a .wav preset with a bitrate is
  // refused, but passes if mp3 is wished too. With neither preset nor format, nothing is known to
  // be .wav and the bitrate passes.
  if (wish.bitrateKbps && effectiveFormat == QLatin1String(".wav"))
    return reject(
        QStringLiteral("A bitrate applies to a compressed format; .wav carries a bit depth instead."),
        formatNames());
  return {.request = request};
}
