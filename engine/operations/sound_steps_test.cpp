// Levels, pace and all else that lies between a recording and what is heard of it.
#include "core/values/json.h"
#include "testing/heard_project.h"

namespace {

/// Speech with a breath in a pause, thumps in its words, and hiss behind that.
class SoundSteps : public HeardProject {
 protected:
  void SetUp() override {
    HeardProject::SetUp();
    Samples samples = recordedSpeech();
    insertBreath(samples, 9.6);
    for (const double start : {3.0, 11.0}) addThump(samples, start, 0.3);
    std::mt19937 random(7);
    std::normal_distribution<float> hiss(0, float(std::sqrt(powerOf(samples, 0, 40) * std::pow(10, -1.7))));
    for (size_t i = at(10.2); i < samples.size(); ++i) samples[i] += hiss(random);
    for (float& sample : samples) sample /= 2;
    samples.resize(at(16));
    record(samples, {{830, 9500}, {10050, 12000}, {12000, 16000}});
  }

  static void use(const OrvoEditorHandle& project, const char* tool, const char* arguments) {
    const QString reply = resultOf(project.executeAssistantTool(
        QStringLiteral(R"({"tool_name": "%1", "arguments": %2})").arg(tool, arguments)));
    ASSERT_TRUE(reply.contains(u"\"applied\"")) << reply.toStdString();
    resultOf(project.acceptAllAndCommit(active(project)));
  }
  static quint64 active(const OrvoEditorHandle& project) {
    return resultOf(project.getActiveCommitId()).value_or(0);
  }
};

TEST_F(SoundSteps, ComeToTheSameInEveryOrder) {
  struct Step {
    const char* name;
    std::function<void(const OrvoEditorHandle&)> set, takeBack;
  };
  const auto speedUp = [](const OrvoEditorHandle& project) {
    use(project, "change_speed", R"({"target": {"start_ms": 0, "end_ms": 12000}, "speed": 1.25})");
  };
  const std::vector<Step> steps = {
      {"noise",
       [this](const OrvoEditorHandle& project) {
         resultOf(project.setEnhancementModelPath(voiceModel_));
         resultOf(project.authorNoiseSeparation(0, resultOf(project.getCurrentState()).size()));
         resultOf(project.setBackgroundNoiseGlobalDb(-40));
       },
       [](const OrvoEditorHandle& project) { resultOf(project.setBackgroundNoiseGlobalDb(0)); }},
      {"breaths",
       [this](const OrvoEditorHandle& project) {
         resultOf(project.scanBreaths(breathModel_, project.getBreathScanGeneration()));
         resultOf(project.setBreathReduction(QStringLiteral("strong"), active(project)));
       },
       [](const OrvoEditorHandle& project) {
         resultOf(project.setBreathReduction(QStringLiteral("off"), active(project)));
       }},
      {"plosives", [](const OrvoEditorHandle& project) { resultOf(project.setPlosiveRepairEnabled(true)); },
       [](const OrvoEditorHandle& project) { resultOf(project.setPlosiveRepairEnabled(false)); }},
      {"a word", [](const OrvoEditorHandle& project) { resultOf(project.setUnitGainDb(1, -12)); },
       [](const OrvoEditorHandle& project) { resultOf(project.setUnitGainDb(1, 0)); }},
      {"plosives of some words",
       [](const OrvoEditorHandle& project) {
         use(project, "repair_plosives", R"({"target": {"text": "words", "occurrence": 1}})");
       },
       nullptr},
  };
  const OrvoEditorHandle faster = import();
  speedUp(faster);
  const QByteArray plain = bytesOf(exportOf(faster));
  EXPECT_NEAR(resultOf(faster.getTotalDuration()), 12 / 1.25 + 4, 0.01);
  for (const Step& step : steps) {
    SCOPED_TRACE(step.name);
    const OrvoEditorHandle before = import(), after = import();
    step.set(before);
    speedUp(before);
    speedUp(after);
    step.set(after);
    const QByteArray heard = bytesOf(exportOf(after));
    EXPECT_NE(heard, plain);
    EXPECT_EQ(bytesOf(exportOf(before)), heard);
    const OrvoEditorHandle loaded = reopened(before);
    resultOf(loaded.setEnhancementModelPath(voiceModel_));
    EXPECT_EQ(bytesOf(exportOf(loaded)), heard);
    if (!step.takeBack) continue;
    step.takeBack(before);
    EXPECT_EQ(bytesOf(exportOf(before)), plain);
  }
}

}  // namespace
