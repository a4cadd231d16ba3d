#pragma once

#include <QFile>

#include "core/files/files.h"
#include "core/wire/transcript.h"

/// Of a file of this many samples for each channel.
inline QByteArray wavHeader(quint32 rate, quint16 channels, quint16 bits, quint32 samples) {
  const auto number = [](auto value) {
    return QByteArray(reinterpret_cast<const char*>(&value), sizeof value);
  };
  const auto frameBytes = quint16(channels * bits / 8);
  const quint32 bytes = samples * frameBytes;
  return "RIFF" + number(36 + bytes) + "WAVEfmt " + number(quint32(16)) + number(quint16(1)) +
         number(channels) + number(rate) + number(rate * frameBytes) + number(frameBytes) + number(bits) +
         "data" + number(bytes);
}

/// The recording that benchmarks use: three hours with 100,000 words. A silence follows every fifth one, and
/// the speaker changes after 60.
namespace long_recording {

inline constexpr int kWords = 100'000;
inline constexpr quint32 kSeconds = 3 * 3600;

/// Silence that takes no room on the disk.
inline void writeAudio(const QString& path) {
  constexpr quint32 kRate = 48'000;
  writeFileAtomically(path, wavHeader(kRate, 2, 24, kSeconds * kRate));
  QFile::resize(path, 44 + qint64(kSeconds) * kRate * 6);
}

inline void writeTranscript(const QString& path, int speakers = 2) {
  Transcript transcript{QStringLiteral("en"), 0, {}, {}};
  for (int i = 0; i < std::max(2, speakers); ++i) transcript.speakers << QString(4, QChar(u'a' + i));
  for (int i = 0; i < kWords; ++i) {
    const int length = i % 5 == 4 ? 50 : 100;
    transcript.words.append(
        {QStringLiteral("word%1").arg(i % 5000), i * 108, i * 108 + length, i / 60 % speakers, 1});
  }
  writeFileAtomically(path, transcript.toFile());
}

}  // namespace long_recording
