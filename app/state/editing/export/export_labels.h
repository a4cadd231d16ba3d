#pragma once

#include <QStringList>
#include <array>

// The settings of an export as people read them.

QStringList exportPresetNames();
QStringList exportLoudnessLabels();

/// Of MP3 files, in kbit/s.
inline constexpr std::array kExportBitrates = {128, 192, 256, 320};
inline QString bitrateLabel(qint64 kbps) { return QStringLiteral("%1 kbps").arg(kbps); }

// ---- What they mean
int parseSampleRate(QString label);          ///< "48,000 Hz"
int parseBitDepth(const QString& label);     ///< "24-bit"
int parseBitrateKbps(const QString& label);  ///< "192 kbps"
