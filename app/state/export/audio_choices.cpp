/*
 * Keeps the settings of a sound export as the labels the user reads, and parses them into numbers
 * only when wanted() or estimatedBytes() asks. MP3 and other formats offer different qualities, so
 * both ways of changing the format also make sure that the quality is one on offer.
 */
#include "app/state/export/audio_choices.h"

#include "app/state/export/export_names.h"

bool AudioChoices::apply(const ExportRequest& request) {
  const ExportSpecification* row = ExportSpecification::named(request.preset);
  if (!row) return false;
  AudioChoicesState next{
      .preset = row - ExportSpecification::all().data(),
      .format = request.format.value_or(row->format),
      .sampleRate = request.sampleRate.value_or(row->sampleRate),
      .quality = request.bitrate.value_or(row->bitRate.value_or(row->bitDepth.value_or(QString()))),
      .loudness = request.loudnessTarget().value_or(row->loudness)};
  // The export must be what the user reads: a bitrate says nothing about a WAV file.
  const QStringList offered = qualitiesOf(next.format);
  if (!offered.contains(next.quality)) next.quality = offered.first();
  publish(next);
  return true;
}

AudioExport AudioChoices::wanted() const {
  // Only one of bit depth and bit rate is filled in, as the quality label can be read as just one
  // of them; the other is 0.
  return {.format = format(),
          .sampleRate = quint32(parseSampleRate(sampleRate())),
          .bitDepth = isMp3() ? 0 : quint32(parseBitDepth(quality())),
          .bitRate = isMp3() ? quint32(parseBitrateKbps(quality())) : 0,
          .loudnessTarget = state().loudness.lufs};
}

qint64 AudioChoices::estimatedBytes(std::chrono::milliseconds duration) const {
  return estimateAudioExportBytes(parseBitDepth(quality()), parseBitrateKbps(quality()), duration, isMp3(),
                                  parseSampleRate(sampleRate()));
}

void AudioChoices::chooseFormat(const QString& format) {
  update([&](AudioChoicesState& next) {
    next.format = format;
    next.quality = qualitiesOf(format).first();
  });
}
void AudioChoices::chooseSampleRate(const QString& rate) {
  update([&](AudioChoicesState& next) { next.sampleRate = rate; });
}
void AudioChoices::chooseQuality(const QString& quality) {
  update([&](AudioChoicesState& next) { next.quality = quality; });
}
void AudioChoices::chooseLoudness(const QString& label) {
  // A label that matches no target leaves the loudness as it was.
  for (const LoudnessTarget& target : ExportSpecification::allLufsTargets())
    if (target.label == label) update([&](AudioChoicesState& next) { next.loudness = target; });
}

QStringList AudioChoices::qualitiesOf(const QString& format) {
  if (format != QLatin1String(".mp3")) return ExportSpecification::allBits();
  QStringList labels;
  for (const int rate : kExportBitrates) labels << bitrateLabel(rate);
  return labels;
}
