/*
 * Builds a recording from float samples, has ffmpeg encode it, and hands it with a transcript to
 * the engine through the bridge. Tests mix their samples with add(), then call record() and
 * import() in that order, since import() reads the two files that record() leaves in the folder.
 * From the handle, saved(), reopened() and exportOf() lead on, and decoded() turns an exported
 * file back into samples that powerOf() can measure. All of it lands in one folder per test, where
 * a second record() replaces the first.
 */
#pragma once

#include <gtest/gtest.h>

#include <QFile>
#include <QProcess>
#include <cmath>
#include <random>

#include "bridge/engine_bridge.h"
#include "bridge/wire/bridge_errors.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

/// A recording that is made of real sounds and opened through the bridge.
class HeardProject : public testing::Test {
 protected:
  using Samples = std::vector<float>;  ///< left and right in turn, at 48 kHz
  static constexpr double kRate = 48000;

  // The engine is set up once per program; later tests find it initialized and share it.
  void SetUp() override {
    if (!EngineBridge::isInitialized())
      resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
  }

  // Index of the left sample at that time: 0.5 s is frame 24000, so index 48000. Rounding before
  // doubling keeps it even, so left and right never swap.
  static size_t at(double second) { return size_t(std::llround(second * kRate)) * 2; }
  // Mean square over both channels. The tiny addend keeps silence above zero, so a ratio of two
  // results can be divided and put into decibels(). The range must not be empty and must lie
  // within the samples.
  static double powerOf(const Samples& samples, double from, double to) {
    double sum = 0;
    for (size_t i = at(from); i < at(to); ++i) sum += double(samples[i]) * samples[i];
    return sum / double(at(to) - at(from)) + 1e-30;
  }
  // Takes a ratio of powers, not of amplitudes, hence the factor 10: 100 gives 20 dB.
  static double decibels(double ratio) { return 10 * std::log10(ratio); }
  static void add(Samples& samples, const Samples& other, double second, float gain = 1) {
    // Grows the buffer with silence but never shortens it, so sounds can be added in any order and
    // sum where they overlap.
    samples.resize(std::max(samples.size(), at(second) + other.size()));
    for (size_t i = 0; i < other.size(); ++i) samples[at(second) + i] += gain * other[i];
  }

  void write(const QString& name, const QByteArray& content) const {
    QFile file(folder_.path(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
  }

  /// Words by their starts and ends in milliseconds.
  void record(const Samples& samples, const QList<std::pair<int, int>>& words) const {
    write(QStringLiteral("audio.raw"),
          {reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size() * sizeof(float))});
    // The raw file has no header, so rate, channels and sample format are repeated here and must
    // match Samples.
    ASSERT_EQ(QProcess::execute(QStringLiteral("ffmpeg"),
                                {"-v", "error", "-y", "-f", "f32le", "-ar", "48000", "-ac", "2", "-i",
                                 folder_.path("audio.raw"), "-c:a", "pcm_s24le", audio()}),
              0);
    // Two samples make a frame: 96000 samples are 48000 frames, so 1000 ms.
    const int milliseconds = int(double(samples.size()) / 2 / kRate * 1000);
    Transcript transcript{QStringLiteral("en"), milliseconds, {QStringLiteral("a")}, {}};
    for (const auto& [start, end] : words)
      transcript.words.append({QStringLiteral("words"), start, end, 0, 1});
    write(QStringLiteral("transcript.json"), transcript.toFile());
  }

  OrvoEditorHandle import(const std::optional<QString>& musicModel = {}) const {
    return resultOf(OrvoEditorHandle::importRecording(audio(), folder_.path("transcript.json"),
                                                      folder_.path(), musicModel, QStringLiteral("audio"),
                                                      QStringLiteral("recording"), {}))
        .handle;
  }
  /// Saves a project. Returns where.
  static QString saved(const OrvoEditorHandle& project) {
    const auto files = resultOf(project.saveProject());
    const auto file = std::ranges::find(files, SavedFileType::orvoProject, &SavedFile::fileType);
    return file == files.end() ? QString() : file->path;
  }
  /// Saves a project and opens it anew.
  OrvoEditorHandle reopened(const OrvoEditorHandle& project, const std::optional<QString>& detectorState = {},
                            const std::optional<QString>& musicModel = {}) const {
    // Saves first, so the new handle starts from what the project holds now. The given handle
    // stays open beside it.
    return resultOf(OrvoEditorHandle::loadProject(saved(project), audio(), folder_.path(), {}, {}, {}, {},
                                                  detectorState, musicModel, QStringLiteral("audio"),
                                                  QStringLiteral("recording")));
  }

  QString exportOf(const OrvoEditorHandle& project) const {
    const QString path = folder_.path(QStringLiteral("export-%1.wav").arg(++exports_));
    resultOf(project.exportNormalized({}, true, {}, {}, -1, path, QStringLiteral(".wav"), 48000, 24, 0));
    return path;
  }
  static QByteArray bytesOf(const QString& path) {
    QFile file(path);
    return file.open(QIODevice::ReadOnly) ? file.readAll() : QByteArray();
  }
  /// As another decoder hears it.
  static Samples decoded(const QString& path) {
    QProcess program;
    // Asks for no rate or channel count, so the samples keep those of the file; at() and powerOf()
    // fit only 48 kHz stereo.
    program.start(QStringLiteral("ffmpeg"), {"-v", "error", "-i", path, "-f", "f32le", "-"});
    EXPECT_TRUE(program.waitForFinished(60'000));
    const QByteArray bytes = program.readAllStandardOutput();
    Samples samples(size_t(bytes.size()) / sizeof(float));
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    return samples;
  }

  QString audio() const { return folder_.path(QStringLiteral("audio.wav")); }

  const TemporaryFolder folder_;
  // Has to stay above the model paths: members are initialized in the order of their declaration,
  // and these are built from it.
  const QString assets_ = builtFile("data/packaged/assets/");
  const QString musicModel_ = assets_ + QStringLiteral("music_detect/orvo-music-detect.onnx");
  const QString voiceModel_ = assets_ + QStringLiteral("audio_enhancement/orvo-denoise.onnx");
  const QString breathModel_ = assets_ + QStringLiteral("models/breath/orvo-breath-detect.onnx");

 private:
  // Mutable since exportOf() is const; counting up gives each export a file of its own, so that
  // two can be compared.
  mutable int exports_ = 0;
};
