#include "testing/heard_project.h"

namespace {

/// Three words of 300 ms. Somebody laughs in the first pause between them, nobody in the second one.
struct Pauses : HeardProject {
  static constexpr int kLaughter = 900;

  void SetUp() override {
    HeardProject::SetUp();
    Samples samples(at(7));
    for (const auto& [start, length] : {std::pair(0, 300), {1300, kLaughter}, {3300, 300}, {6600, 300}})
      for (size_t sample = at(start / 1000.); sample < at((start + length) / 1000.); ++sample)
        samples[sample] = float(0.2 * std::sin(double(sample / 2) * 0.05));
    record(samples, {{0, 300}, {3300, 3600}, {6600, 6900}});
  }
  static qint64 lengthOf(const OrvoEditorHandle& project) {
    return std::llround(resultOf(project.getTotalDuration()) * 1000);
  }
  /// How long something is heard.
  double heardIn(const OrvoEditorHandle& project) const {
    const Samples samples = decoded(exportOf(project));
    return double(std::ranges::count_if(samples, [](float sample) { return std::abs(sample) > 0.01; })) / 96;
  }
};

TEST_F(Pauses, KeepWhatIsHeardInThem) {
  const OrvoEditorHandle untouched = import();
  const double heard = heardIn(untouched);
  const qint64 others = lengthOf(untouched) - 3000;
  const struct {
    int pause, asked;
    int atLeast, atMost;  ///< so long it is then
  } cases[] = {{1, 2500, 2490, 2510}, {1, 500, 900, 1500}, {1, 0, 900, 1500},
               {1, 4000, 4000, 4000}, {3, 500, 500, 500},  {3, 0, 0, 0}};
  for (const auto& [pause, asked, atLeast, atMost] : cases) {
    SCOPED_TRACE(testing::Message() << pause << " to " << asked);
    const OrvoEditorHandle project = import();
    const auto composition = resultOf(project.resizeSilenceAndCommit(pause, asked, 0)).commitId;
    const qint64 length = lengthOf(project) - others;
    EXPECT_GE(length, atLeast);
    EXPECT_LE(length, atMost);
    EXPECT_NEAR(heardIn(project), heard, 5);
    if (length <= asked) continue;
    resultOf(project.resizeSilenceAndCommit(pause, asked, *composition));
    EXPECT_EQ(lengthOf(project) - others, length) << "nothing of it is silent now";
  }
}

}  // namespace
