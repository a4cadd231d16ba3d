#pragma once

#include <QProcess>
#include <cmath>
#include <random>
#include <stdexcept>
#include <vector>

/// A stretch of recorded speech or music as stereo samples at 48 kHz, left and right in turn.
inline std::vector<float> decodeRecording(const QString& path, double from, double seconds) {
  QProcess program;
  QStringList arguments = {"-v",  "error", "-ss", QString::number(from),
                           "-i",  path,    "-t",  QString::number(seconds),
                           "-ac", "2",     "-ar", "48000",
                           "-f",  "f32le", "-"};
  if (path.endsWith(QStringLiteral(".g722"))) arguments = QStringList{"-f", "g722"} + arguments;
  program.start(QStringLiteral("ffmpeg"), arguments);
  if (!program.waitForFinished(60'000) || program.exitCode() != 0)
    throw std::runtime_error("ffmpeg can't decode: " + program.readAllStandardError().toStdString());
  const QByteArray bytes = program.readAllStandardOutput();
  std::vector<float> samples(size_t(bytes.size()) / sizeof(float));
  std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
  return samples;
}

/// 40 seconds of a close, dry voice without a breath.
inline std::vector<float> recordedSpeech() {
  return decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/demo-instruct.g722"), 0,
                         40);
}

/// Inserts a breath of 0.3 s. It is found where somebody rests, in recordedSpeech() at 9.6 and 21.73 s.
inline void insertBreath(std::vector<float>& samples, double seconds) {
  constexpr double kRate = 48000;
  std::mt19937 random(5);
  std::vector<float> breath(size_t(0.3 * kRate) * 2);
  for (int tone = 0; tone < 400; ++tone) {
    const double step = 2 * M_PI * (1000 + double(random() % 2500)) / kRate, phase = double(random());
    for (size_t i = 0; i < breath.size(); ++i)
      breath[i] += 0.0004f * float(std::sin(phase + step * double(i / 2)));
  }
  samples.insert(samples.begin() + ptrdiff_t(seconds * kRate) * 2, breath.begin(), breath.end());
}

/// Adds a thump of air on the microphone: 40 Hz that die away within 0.4 s.
inline void addThump(std::vector<float>& samples, double seconds, double loudest) {
  constexpr double kRate = 48000;
  float* const thump = &samples.at(size_t(seconds * kRate) * 2);
  for (size_t i = 0; i < size_t(0.4 * kRate) * 2; ++i) {
    const double time = double(i / 2) / kRate;
    thump[i] += float(loudest * std::exp(-time / 0.08) * std::sin(2 * M_PI * 40 * time));
  }
}

inline const char* const kRecordedMusic[] = {"macroform-cold_day", "macroform-robot_dity",
                                             "macroform-the_simplicity", "reno_project-system"};
inline std::vector<float> recordedMusic(const char* piece, double seconds) {
  return decodeRecording(QStringLiteral("/usr/share/asterisk/moh/%1.g722").arg(QLatin1String(piece)), 10,
                         seconds);
}
