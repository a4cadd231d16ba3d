/*
 * Checks how the engine library is started, how its messages are cleaned and how bundled models
 * are verified against their manifest. Most tests build their assets in a temporary folder, so
 * each can put a wrong file there first and the right one afterwards. Failures are compared as
 * text, with a fixed answer for success. The last test instead reads the assets that lie beside
 * the built engine library.
 */
#include <gtest/gtest.h>

#include <QCryptographicHash>
#include <QFileInfo>

#include "app/services/engine/bundled_models.h"
#include "app/services/engine/engine_reports.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/storage/app_paths.h"
#include "bridge/engine_bridge.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "testing/built_file.h"
#include "testing/crash_reports.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

// Runs the task to its end and gives the message of what it threw. Success gives the fixed text
// "no failure", so one expectation can check either outcome.
template <class T>
QString failure(Task<T> task) {
  try {
    resultOf(std::move(task));
  } catch (const std::exception& error) {
    return QString::fromUtf8(error.what());
  }
  return QStringLiteral("no failure");
}

TEST(OrvoEditorRuntime, StartsOnceTheRightEngineIsThereAndReplacesAnOutdatedCopy) {
  // The test expects the engine to be uninitialized after a refused start, which can't hold in a
  // process where another test has started it.
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  TemporaryFolder folder;
  AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
  const PlatformAssets assets(folder.path());
  const QString packaged = assets.packaged("assets/orvo_editor/" + PlatformAssets::engineLibraryName());
  const QString installed = folder.path("support/" + PlatformAssets::engineLibraryName());
  OrvoEditorRuntime runtime(assets);

  // Only an outdated installed copy exists and nothing is packaged yet: the start must fail
  // instead of making do with the old file.
  writeFileAtomically(installed, "an engine of an earlier version");
  EXPECT_NE(failure(runtime.ensureInitialized()), "no failure");

  // A library that loads but was built for other bindings. The start must be refused by the hash
  // check, and must leave the bridge uninitialized so that a later attempt can still succeed.
  writeFileAtomically(packaged, readFile(builtFile("bridge/test_engine/libbridge_other_engine.so")));
  EXPECT_TRUE(failure(runtime.ensureInitialized()).startsWith("orvoeditor binding-hash check failed: "));
  EXPECT_FALSE(EngineBridge::isInitialized());

  // The engine that was refused is loaded in this process: the right one comes under another name.
  writeFileAtomically(assets.orvoEditorLibraryCandidates().last(),
                      readFile(builtFile("bridge/test_engine/libbridge_test_engine.so")));
  // Both starts are requested before either is waited for. The second must join or follow the
  // first without failing, although the engine is initialized once.
  Task<> first = runtime.ensureInitialized();
  Task<> second = runtime.ensureInitialized();
  resultOf(std::move(first));
  resultOf(std::move(second));
  EXPECT_TRUE(runtime.isInitialized());
}

TEST(EngineReports, HoldNoNamesAndPathsOfTheUser) {
  // The first text ends in a mark that is never closed, so its last word stays. The paths contain
  // a blank and an apostrophe, and must vanish up to the end of the file name while ": gone"
  // remains. The fraction 7/12 must not be taken for a path.
  const QList<std::pair<QString, QString>> texts = {
      {"no word 'a' and '' here, 'open", "no word '<redacted>' and '<redacted>' here, 'open"},
      {"can't open 'Ann's talk.wav'", "can't open '<redacted>'"},
      {"can't read /home/ann/My talk.wav: gone", "can't read <redacted>: gone"},
      {R"(can't read C:\Users\Ann O'Neil\talk 2.wav: gone)", "can't read <redacted>: gone"},
      {"index 7/12 is out of range", "index 7/12 is out of range"},
  };
  for (const auto& [text, shown] : texts) EXPECT_EQ(redactedEngineText(text), shown);
  // A run of digits becomes one sign: 12 and 34 give the same "#" as 5.
  EXPECT_EQ(engineReportFingerprint("12 units at 34, not 5").last(), "# units at #, not #");
}

/// A manifest with one model, and its file.
struct Models {
  // The members are initialized before this body runs, so the file's path is known here. The
  // manifest's digest is taken of the same text "model", which makes the pair valid from the
  // start.
  Models() {
    writeFileAtomically(file, "model");
    write({});
  }
  void write(const Json& changes) {
    Json model = {
        {"asset", "assets/music_detect/orvo-music-detect.onnx"},
        {"version", "1.2.3"},
        {"sha256", QCryptographicHash::hash("model", QCryptographicHash::Sha256).toHex().toStdString()},
        {"inference_contract", "music-1"}};
    // Changes replace single fields of a valid entry, so a refusal can be put down to the changed
    // field. The constructor passes no object, and the entry is then written as it stands.
    if (changes.is_object()) model.update(changes);
    writeFileAtomically(assets.packaged("assets/models/models.json"), toJsonText({{"music", model}}));
  }

  // The order of these members matters: assets is built from the folder's path, and file from the
  // candidates of assets.
  TemporaryFolder folder;
  PlatformAssets assets{folder.path()};
  QString file = assets.musicDetectModelCandidates().first();
  CrashReports reports;
};

TEST(BundledModels, OnlyTheVeryFileOfTheManifestIsAccepted) {
  Models models;
  resultOf(verifyBundledModel("music", models.file, models.assets));
  // An id that the manifest doesn't hold fails, but it sends no report, as the empty list of
  // events below shows.
  EXPECT_EQ(failure(verifyBundledModel("breath", models.file, models.assets)),
            "Unknown bundled model: breath");
  EXPECT_TRUE(models.reports.events.empty());

  // One more character changes the digest while the manifest stays the same. This failure is
  // reported, with tags that tell which model and version were affected.
  writeFileAtomically(models.file, "model!");
  EXPECT_TRUE(failure(verifyBundledModel("music", models.file, models.assets)).contains("checksum mismatch"));
  ASSERT_EQ(models.reports.events.size(), 1u);
  EXPECT_EQ(models.reports.events[0].tags["model.id"], "music");
  EXPECT_EQ(models.reports.events[0].tags["model.music.version"], "1.2.3");
}

TEST(BundledModels, RefuseAManifestThatNamesNoSafeAndExactModel) {
  Models models;
  const QString digest = resultOf(readBundledModels(models.assets)).first().sha256;
  // Each entry spoils one field: a digest in upper case or missing, a version that isn't three
  // plain numbers, an asset outside assets/, of another type or climbing out with "..", and an
  // empty contract.
  const std::vector<Json> refused = {
      {{"sha256", digest.toUpper()}},     {{"sha256", nullptr}},        {{"version", "1.2"}},
      {{"version", "1.2.3-beta"}},        {{"asset", "models/a.onnx"}}, {{"asset", "assets/a.bin"}},
      {{"asset", "assets/../../a.onnx"}}, {{"inference_contract", ""}},
  };
  for (const Json& changes : refused) {
    models.write(changes);
    EXPECT_NE(failure(readBundledModels(models.assets)), "no failure") << changes;
  }
  // Two dots within a folder's name don't lead upwards, so "a..b" is accepted. No such file was
  // written: reading the manifest doesn't ask for the model itself.
  models.write({{"asset", "assets/a..b/c.onnx"}});
  EXPECT_EQ(failure(readBundledModels(models.assets)), "no failure");
}

TEST(BundledModels, TheProgramBringsTheModelsOfItsManifest) {
  // The folder of the built library is the root of the assets here, so manifest and models are
  // those that the build put there.
  const PlatformAssets assets(QFileInfo(builtFile("liborvoeditor.so")).path());
  QStringList files;
  for (const BundledModel& model : resultOf(readBundledModels(assets))) {
    files.append(assets.packaged(model.asset));
    resultOf(verifyBundledModel(model.id, files.last(), assets));
  }
  EXPECT_EQ(files.size(), 3);
  // The places where the app looks for its models must be among the files that the manifest names
  // and that were verified above.
  for (const QString& sought : assets.enhancementModelCandidates() + assets.musicDetectModelCandidates())
    EXPECT_TRUE(files.contains(sought)) << sought.toStdString();
}

}  // namespace
