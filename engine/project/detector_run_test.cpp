/*
 * Finishes a run with a result that names a real file, destroys the run, and checks that the file
 * survives only if whenDone had handed the result out.
 */
#include "engine/project/detector_run.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "testing/temporary_folder.h"

namespace engine {

TEST(DetectorRun, AResultThatNobodyAsksForTakesItsFileAlong) {
  const TemporaryFolder folder;
  const QString path = folder.path("heard.bin");
  for (const bool isAsked : {false, true}) {
    writeFileAtomically(path, "music");
    {
      DetectorRun run;
      run.finish(run.begin(), DetectorRunResult{.savedFile = SavedFile{.uuid = "heard", .path = path}});
      if (isAsked) run.whenDone([](const auto&) {});
    }
    EXPECT_EQ(QFile::exists(path), isAsked);
  }
}

}  // namespace engine
