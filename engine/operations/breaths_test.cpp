// Breaths through the bridge, as the application sees them.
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

namespace {

constexpr double kRate = 48000;

/// Recorded speech with a breath of 0.3 s inserted in each of two of its
/// pauses.
class Breaths : public testing::Test {
 protected:
  void SetUp() override {
    if (!EngineBridge::isInitialized())
      resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
    std::vector<float> samples = recordedSpeech();
    std::mt19937 random(5);
    for (const double pause : {21.73, 9.6}) {
      std::vector<float> breath(size_t(0.3 * kRate) * 2);
      for (int tone = 0; tone < 400; ++tone) {
        const double step = 2 * M_PI * (1000 + double(random() % 2500)) / kRate, phase = double(random());
        for (size_t i = 0; i < breath.size(); ++i)
          breath[i] += 0.0004f * float(std::sin(phase + step * double(i / 2)));
      }
      samples.insert(samples.begin() + ptrdiff_t(pause * kRate) * 2, breath.begin(), breath.end());
    }
    write(QStringLiteral("speech.raw"),
          {reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size() * sizeof(float))});
    QProcess::execute(QStringLiteral("ffmpeg"),
                      {"-v", "error", "-f", "f32le", "-ar", "48000", "-ac", "2", "-i",
                       folder_.path("speech.raw"), "-c:a", "pcm_s24le", audio()});
    Transcript transcript{QStringLiteral("en"), 40600, {QStringLiteral("a")}, {}};
    for (const auto& [start, end] : {std::pair{830, 9500}, {10050, 21900}, {22460, 40600}})
      transcript.words.append({QStringLiteral("words"), start, end, 0, 1});
    write(QStringLiteral("transcript.json"), transcript.toFile());
  }

  void write(const QString& name, const QByteArray& content) const {
    QFile file(folder_.path(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
  }
  QString audio() const { return folder_.path(QStringLiteral("speech.wav")); }

  const TemporaryFolder folder_;
  const QString model_ = builtFile("data/packaged/assets/models/breath/orvo-breath-detect.onnx");
};

/// What there is to know of each, in order. Records with lists are never equal.
QStringList told(const WireList<ApiBreathOccurrence>& breaths) {
  QStringList told;
  for (const ApiBreathOccurrence& breath : breaths) {
    told << QStringLiteral("%1 %2 %3 ms at %4 s, %5 dB, %6 ms shorter")
                .arg(breath.eventId, breath.treatment)
                .arg(breath.durationMs)
                .arg(breath.timelineStart)
                .arg(breath.gainDb)
                .arg(breath.shortenedMs);
  }
  return told;
}

TEST_F(Breaths, AreFoundTreatedTakenBackAndSaved) {
  const ImportedRecording imported =
      resultOf(OrvoEditorHandle::importRecording(audio(), folder_.path("transcript.json"), folder_.path(), {},
                                                 QStringLiteral("audio"), QStringLiteral("recording"), {}));
  const OrvoEditorHandle& project = imported.handle;
  EXPECT_TRUE(resultOf(project.breathScanNeeded()));
  const auto found = resultOf(project.scanBreaths(model_, project.getBreathScanGeneration()));
  ASSERT_EQ(found.size(), 2);
  EXPECT_NEAR(found[0].start, 9.6, 0.05);
  EXPECT_NEAR(found[1].end, 22.33, 0.05);
  EXPECT_FALSE(resultOf(project.breathScanNeeded()));
  EXPECT_EQ(project.getBreathScanProgress(), 1);

  const auto treat = [&](const ApiBreathOccurrence& breath, const char* action) {
    resultOf(project.treatBreath(breath.stateIndex, breath.unitId, QLatin1String(action), breath.eventId, 1));
  };
  const auto breaths = [&] { return resultOf(project.getBreaths()); };
  const double before = resultOf(project.getTotalDuration());
  EXPECT_EQ(resultOf(project.setBreathReduction(QStringLiteral("medium"), 0)).commitId, 1u);
  treat(breaths()[0], "keep");
  treat(breaths()[1], "reduce_length");
  EXPECT_EQ(breaths()[0].gainDb, 0);
  EXPECT_EQ(breaths()[1].gainDb, -12);
  EXPECT_EQ(breaths()[1].shortenedMs, 100u);
  treat(breaths()[1], "remove");
  EXPECT_EQ(breaths().size(), 1);
  const auto removed = resultOf(project.getRemovedBreaths());
  ASSERT_EQ(removed.size(), 1);
  EXPECT_NEAR(before - resultOf(project.getTotalDuration()), removed[0].end - removed[0].start, 1e-4);

  QString saved;
  for (const SavedFile& file : resultOf(project.saveProject()))
    if (file.fileType == SavedFileType::orvoProject) saved = file.path;
  const OrvoEditorHandle loaded =
      resultOf(OrvoEditorHandle::loadProject(saved, audio(), folder_.path(), {}, {}, {}, {}, {}, {},
                                             QStringLiteral("audio"), QStringLiteral("recording")));
  EXPECT_FALSE(resultOf(loaded.breathScanNeeded()));
  EXPECT_EQ(told(resultOf(loaded.getBreaths())), told(breaths()));
  EXPECT_EQ(told(resultOf(loaded.getRemovedBreaths())), told(removed));
  EXPECT_EQ(resultOf(loaded.getBreathPreset()).level, QStringLiteral("medium"));

  treat(removed[0], "restore");
  EXPECT_EQ(breaths()[1].shortenedMs, 0u);
  for (int step = 0; step < 5; ++step) resultOf(project.undo());
  EXPECT_EQ(told(breaths()), told(found));
  EXPECT_EQ(resultOf(project.getBreathPreset()).level, QStringLiteral("off"));
}

}  // namespace
