#pragma once

#include "app/services/editor/exports/audio_export_service.h"
#include "app/state/editing/export/export_labels.h"
#include "app/state/editing/export/export_request.h"
#include "core/state/cubit.h"

/// Settings as people read them.
struct AudioChoicesState {
  qsizetype preset = 0;  ///< Its row among the presets.
  QString format;        ///< With its dot.
  QString sampleRate;
  QString quality;  ///< The bitrate of an MP3 file, the bit depth of a WAV file.
  LoudnessTarget loudness;

  bool operator==(const AudioChoicesState&) const = default;
};

/// How a sound file is exported: by a preset for a platform, or, with the last one, as the user likes.
class AudioChoices : public Cubit<AudioChoicesState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the export dialog")
  Q_PROPERTY(QString preset READ preset WRITE choosePreset NOTIFY stateChanged)
  Q_PROPERTY(bool custom READ isCustom NOTIFY stateChanged)
  Q_PROPERTY(bool mp3 READ isMp3 NOTIFY stateChanged)
  Q_PROPERTY(QString format READ format WRITE chooseFormat NOTIFY stateChanged)
  Q_PROPERTY(QString sampleRate READ sampleRate WRITE chooseSampleRate NOTIFY stateChanged)
  Q_PROPERTY(QString quality READ quality WRITE chooseQuality NOTIFY stateChanged)
  Q_PROPERTY(QString loudness READ loudness WRITE chooseLoudness NOTIFY stateChanged)
  Q_PROPERTY(QStringList presets READ presets CONSTANT)
  Q_PROPERTY(QStringList formats READ formats CONSTANT)
  Q_PROPERTY(QStringList sampleRates READ sampleRates CONSTANT)
  Q_PROPERTY(QStringList qualities READ qualities NOTIFY stateChanged)
  Q_PROPERTY(QStringList loudnessTargets READ loudnessTargets CONSTANT)

 public:
  AudioChoices() { choosePreset(QStringLiteral("Custom")); }

  /// Whether there is such a preset. Otherwise nothing changes.
  bool apply(const ExportRequest& request);
  /// For the engine. The composition and the range are the caller's.
  AudioExport wanted() const;
  qint64 estimatedBytes(std::chrono::milliseconds duration) const;

  QString preset() const { return ExportSpecification::all()[size_t(state().preset)].name; }
  bool isCustom() const { return preset() == QLatin1String("Custom"); }
  bool isMp3() const { return format() == QLatin1String(".mp3"); }
  QString format() const { return state().format; }
  QString sampleRate() const { return state().sampleRate; }
  QString quality() const { return state().quality; }
  QString loudness() const { return state().loudness.label; }

  void choosePreset(const QString& name) { apply({.preset = name}); }
  void chooseFormat(const QString& format);
  void chooseSampleRate(const QString& rate);
  void chooseQuality(const QString& quality);
  void chooseLoudness(const QString& label);

  static QStringList presets() { return exportPresetNames(); }
  static QStringList formats() { return ExportSpecification::allFormats(); }
  static QStringList sampleRates() { return ExportSpecification::allSampleRates(); }
  QStringList qualities() const { return qualitiesOf(format()); }
  static QStringList loudnessTargets() { return exportLoudnessLabels(); }

 private:
  static QStringList qualitiesOf(const QString& format);
};
