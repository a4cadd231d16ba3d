#pragma once

#include <QFile>
#include <QProcess>
#include <QRegularExpression>
#include <cmath>
#include <stdexcept>
#include <vector>

#include "core/values/json.h"
#include "core/values/units.h"

/// A file that was exported, as an independent reader finds it.
class ExportedFile {
 public:
  explicit ExportedFile(QString path) : path_(std::move(path)) {}

  struct Format {
    std::string codec;
    int sampleRate = 0;
    int kilobits = 0;  ///< Of an MP3 file.
    double seconds = 0;
  };
  Format format() const {
    const Json found = parseJson(run(QStringLiteral("ffprobe"),
                                     {"-v", "error", "-show_streams", "-show_format", "-of", "json", path_}));
    const Json& sound = found["streams"][0];
    const auto number = [](const Json& text) { return std::stod(text.get<std::string>()); };
    return {.codec = sound["codec_name"],
            .sampleRate = int(number(sound["sample_rate"])),
            .kilobits = int(number(sound["bit_rate"]) / 1000),
            .seconds = number(found["format"]["duration"])};
  }

  /// In LUFS. FFmpeg's `loudnorm` tells it, too, but is off by 0.3 where there are only seconds of sound.
  double loudness() const {
    const QByteArray report =
        run(QStringLiteral("ffmpeg"),
            {"-v", "info", "-nostats", "-i", path_, "-af", "ebur128=framelog=verbose", "-f", "null", "-"},
            QProcess::MergedChannels);
    static const QRegularExpression integrated(QStringLiteral("\\bI: +(-?[\\d.]+) LUFS"));
    return integrated.match(QString::fromUtf8(report)).captured(1).toDouble();
  }

  /// One channel with 8,000 samples a second.
  static constexpr int kRate = 8000;
  std::vector<float> samples() const {
    const QByteArray bytes = run(QStringLiteral("ffmpeg"), {"-v", "error", "-i", path_, "-ac", "1", "-ar",
                                                            QString::number(kRate), "-f", "f32le", "-"});
    std::vector<float> samples(size_t(bytes.size()) / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    return samples;
  }

  struct Caption {
    Milliseconds start{0}, end{0};
    QString text;  ///< Without its colours.
  };
  std::vector<Caption> captions() const {
    static const QRegularExpression look(
        QStringLiteral("(\\d+):(\\d+):(\\d+),(\\d+) --> (\\d+):(\\d+):(\\d+),(\\d+)\\s*\\n((?:.+\\n?)+)"));
    static const QRegularExpression tag(QStringLiteral("<[^>]*>"));
    const QString read =
        QString::fromUtf8(run(QStringLiteral("ffmpeg"), {"-v", "error", "-i", path_, "-f", "srt", "-"}));
    std::vector<Caption> captions;
    for (auto found = look.globalMatch(read); found.hasNext();) {
      const auto match = found.next();
      const auto time = [&](int first) {
        const auto part = [&](int i) { return match.capturedView(first + i).toLongLong(); };
        return Milliseconds(((part(0) * 60 + part(1)) * 60 + part(2)) * 1000 + part(3));
      };
      captions.push_back({time(1), time(5), match.captured(9).remove(tag).trimmed()});
    }
    return captions;
  }

 private:
  static QByteArray run(const QString& program, const QStringList& arguments,
                        QProcess::ProcessChannelMode channels = QProcess::SeparateChannels) {
    QProcess process;
    process.setProcessChannelMode(channels);
    process.start(program, arguments);
    if (!process.waitForFinished(60'000) || process.exitCode() != 0)
      throw std::runtime_error((program + " failed: " + process.readAllStandardError()).toStdString());
    return process.readAllStandardOutput();
  }

  QString path_;
};

/// How much of a stretch of sound is found anywhere in another: about 1 when it is there, whatever its level.
inline double likeness(std::vector<float> part, const std::vector<float>& whole) {
  const auto energy = [](const float* samples, size_t count) {
    double sum = 0;
    for (size_t i = 0; i < count; ++i) sum += double(samples[i]) * samples[i];
    return sum;
  };
  const double own = energy(part.data(), part.size());
  double best = 0;
  for (size_t at = 0; at + part.size() <= whole.size(); ++at) {
    float product = 0;
    for (size_t i = 0; i < part.size(); ++i) product += part[i] * whole[at + i];
    const double there = energy(whole.data() + at, part.size());
    if (own > 0 && there > 0) best = std::max(best, product / std::sqrt(own * there));
  }
  return best;
}
