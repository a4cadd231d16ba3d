#pragma once

#include <QFileInfo>
#include <cmath>

#include "app/services/engine/orvo_editor_runtime.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "testing/result_of.h"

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

/// A tone as a WAV file.
inline void writeTone(const QString& path, int seconds) {
  constexpr quint32 kRate = 44100;
  std::vector<qint16> samples(kRate * size_t(seconds));
  for (size_t i = 0; i < samples.size(); ++i) samples[i] = qint16(6000 * std::sin(double(i) * 0.05));
  writeFileAtomically(path, wavHeader(kRate, 1, 16, quint32(samples.size())) +
                                QByteArray(reinterpret_cast<const char*>(samples.data()),
                                           qsizetype(samples.size() * sizeof(qint16))));
}

/// "w0" to "w9", the first five by the speaker "aaaa", the others by "bbbb". Each begins 400 ms after the one
/// before.
inline void writeTenWords(const QString& path) {
  Transcript transcript{"en", 4000, {"aaaa", "bbbb"}, {}};
  for (int i = 0; i < 10; i++)
    transcript.words.append({QStringLiteral("w%1").arg(i), i * 400, i * 400 + 300, i / 5, 1});
  writeFileAtomically(path, transcript.toFile());
}

/// The engine is started once for all tests of a program.
inline OrvoEditorRuntime& startedEngine() {
  static OrvoEditorRuntime runtime(PlatformAssets(QFileInfo(builtFile("liborvoeditor.so")).path()));
  resultOf(runtime.ensureInitialized());
  return runtime;
}
