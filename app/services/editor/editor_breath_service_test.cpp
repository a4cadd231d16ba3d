/*
 * Checks that a scan hands the engine only a verified model and a project that is still open, and
 * that breaths allow and compare as they should. The fake engine notes the model path of every
 * scan, so the tests can look at the installed file, damage it and see it repaired.
 */
#include "app/services/editor/editor_breath_service.h"

#include <gtest/gtest.h>

#include "app/services/editor/testing/packaged_breath_model.h"
#include "app/services/storage/app_paths.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"

namespace {

using namespace editor_operation;

struct Project {
  QStringList models;
};

struct EditorBreathServiceTest : testing::Test {
  EditorBreathServiceTest() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    // The tests expect this 5 to reach `started`.
    engine.on<getBreathScanGeneration>([](Project&) { return quint64(5); });
    engine.on<scanBreaths>([](Project& project, const QString& model, quint64) {
      project.models << model;
      return WireList<ApiBreathOccurrence>{{.unitId = 3}};
    });
  }

  // Stands first because the service below takes its path from it when it is made.
  TemporaryFolder folder;
  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  OrvoEditorHandle handle = engine.handle<OrvoEditorHandle>(project);
  EditorBreathService service{PlatformAssets(folder.path("program"))};
  std::optional<quint64> started;

  QList<BreathOccurrence> scan() { return scanWith(service); }
  QList<BreathOccurrence> scanWith(EditorBreathService& service) {
    return resultOf(service.scan([this] { return handle; }, [this](quint64 scan) { started = scan; }));
  }
};

TEST_F(EditorBreathServiceTest, OnlyTheVerifiedModelReachesTheEngine) {
  packageBreathModel(folder.path("program"), "another model");
  // The wrong model is refused before the scan begins, so `started` stays empty.
  EXPECT_THROW(scan(), std::runtime_error);
  EXPECT_EQ(started, std::nullopt);

  packageBreathModel(folder.path("program"));
  // The same service succeeds now: the failed installation was not kept.
  EXPECT_EQ(scan().size(), 1);
  EXPECT_EQ(started, 5);
  ASSERT_EQ(project->models.size(), 1);
  EXPECT_EQ(readFile(project->models.first()), "the model");
  scan();
  EXPECT_EQ(project->models[1], project->models[0]);

  // As long as "the model", nine bytes, so only comparing the contents can tell them apart.
  writeFileAtomically(project->models.first(), "damaged!!");
  // A new service, because the first one remembers its installation and would not look at the file
  // again.
  EditorBreathService next{PlatformAssets(folder.path("program"))};
  EXPECT_EQ(scanWith(next).size(), 1);
}

TEST_F(EditorBreathServiceTest, ARecordingThatWasClosedMeanwhileIsNotScanned) {
  packageBreathModel(folder.path("program"));
  int asked = 0;
  const auto closesMeanwhile = [&] {
    // The first question is for the generation, the second comes after the installation. Throwing
    // at the second stands for a project closed in between.
    if (++asked > 1) throw Cancelled("closed");
    return handle;
  };
  EXPECT_THROW(resultOf(service.scan(closesMeanwhile, [](quint64) {})), Cancelled);
  EXPECT_TRUE(project->models.isEmpty());
}

TEST(BreathOccurrence, AllowsWhatWouldChangeIt) {
  // On the limits: 80 ms is too short to shorten, and a gain of 0 cannot be raised. "original"
  // counts as untreated, so there is nothing to reset.
  ApiBreathOccurrence breath{
      .durationMs = 80, .treatment = "original", .canReduce = true, .canShorten = true};
  const auto allowed = [&] {
    QStringList actions;
    for (const char* action : {"keep", "unkeep", "reduce", "reset", "reduce_volume", "increase_volume",
                               "reduce_length", "increase_length", "purr"})
      if (BreathOccurrence(breath).allows(action)) actions << action;
    return actions;
  };
  EXPECT_EQ(allowed(), (QStringList{"reduce", "reduce_volume"}));
  breath.gainDb = -12;
  // One millisecond above the limit is enough for "reduce_length".
  breath.durationMs = 81;
  breath.treatment = "reduce";
  EXPECT_EQ(allowed(), (QStringList{"reduce", "reset", "reduce_volume", "increase_volume", "reduce_length"}));
  // The lowest gain takes "reduce_volume" away, while "increase_volume" stays.
  breath.gainDb = -30;
  breath.shortenedMs = 1;
  breath.treatment = "keep";
  EXPECT_EQ(allowed(), (QStringList{"unkeep", "reduce", "reset", "increase_volume", "reduce_length",
                                    "increase_length"}));
}

TEST(BreathOccurrence, IsEqualAlsoWhenItWasReadAgain) {
  // Each call makes lists of its own, so equality here has to come from the items.
  const auto read = [](quint64 unit) { return BreathOccurrence({.annotationUnitIds = {1, unit}}); };
  EXPECT_EQ(read(2), read(2));
  EXPECT_NE(read(2), read(3));
}

}  // namespace
