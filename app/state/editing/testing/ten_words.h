#pragma once

#include <QFileInfo>
#include <cmath>

#include "app/services/engine/orvo_editor_runtime.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "testing/long_recording.h"
#include "testing/result_of.h"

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

inline PlatformAssets builtAssets() {
  return PlatformAssets(QFileInfo(builtFile("liborvoeditor.so")).path());
}
/// The engine is started once for all tests of a program.
inline OrvoEditorRuntime& startedEngine() {
  static OrvoEditorRuntime runtime(builtAssets());
  resultOf(runtime.ensureInitialized());
  return runtime;
}
