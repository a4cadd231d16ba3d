/*
 * Finishes one export in a folder full of old and fresh leftovers, then compares what is left
 * there with the files that must survive.
 */
#include "app/services/editor/exports/unfinished_file.h"

#include <gtest/gtest.h>

#include <QDir>

#include "core/files/files.h"
#include "core/values/new_id.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

TEST(UnfinishedFiles, OfCrashedRunsGoAndNothingOfOthers) {
  const TemporaryFolder folder;
  const auto put = [&](const QString& name, int hoursAgo) {
    QFile file(folder.path(name));
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    ASSERT_TRUE(file.setFileTime(QDateTime::currentDateTime().addSecs(-hoursAgo * 3600),
                                 QFileDevice::FileModificationTime));
  };
  // Each of these two breaks one condition for removal: the first has our prefix but was touched
  // just now, so an export may still be writing it; the second is two hours old but lacks the
  // prefix.
  const QString running = ".tambrel-" + newId() + ".part", download = "." + newId() + ".part";
  put(".tambrel-" + newId() + ".part", 2);
  put(".tambrel-" + newId() + ".part.part-7-1", 2);  // The engine's.
  put(running, 0);
  put(download, 2);
  put("talk.mp3.part", 2);
  put("talk.mp3", 2);

  const UnfinishedFile talk(folder.path("talk.mp3"));
  writeFileAtomically(talk.path(), "new");
  resultOf(talk.finish());
  EXPECT_EQ(readFile(folder.path("talk.mp3")), "new");
  // Names with a leading dot are hidden, and without this flag a leftover would go unnoticed.
  QStringList left = QDir(folder.path(".")).entryList(QDir::Files | QDir::Hidden);
  QStringList expected = {running, download, "talk.mp3", "talk.mp3.part"};
  left.sort();
  expected.sort();
  EXPECT_EQ(left, expected);
}

}  // namespace
