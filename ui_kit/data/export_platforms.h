#pragma once

#include <QString>
#include <QStringList>
#include <array>
#include <optional>
#include <vector>

struct LoudnessTarget {
  std::optional<double> lufs;  // None leaves the loudness as it is.
  QString label;

  bool operator==(const LoudnessTarget&) const = default;
};

/// One export preset. Rates and depths are the texts that people read.
struct ExportSpecification {
  QString name;
  QString format;  // A file extension.
  QString sampleRate;
  std::optional<QString> bitRate;   // Of compressed formats.
  std::optional<QString> bitDepth;  // Of uncompressed ones.
  LoudnessTarget loudness;

  /// Every preset in the order in which people see them. The last, "Custom", is theirs to change.
  static const std::array<ExportSpecification, 10>& all();
  /// The preset with this name, or null.
  static const ExportSpecification* named(const QString& name);

  // What a custom export may choose from: the distinct values of the presets, sorted as texts.

  /// Ends with a target that is no target, "Disabled".
  static std::vector<LoudnessTarget> allLufsTargets();
  static QStringList allSampleRates();
  static QStringList allFormats();
  static QStringList allBits();
};
