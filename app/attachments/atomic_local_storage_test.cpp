/*
 * Checks the storage against a real temporary folder: whole saves, refused names, deletion, the
 * cleaning up of part files and a full disk. The fixture's hooks write what they are told into
 * `told`, so the tests can compare the order of events as well as the files, and `refuses` makes
 * the commit hook throw.
 */
#include "app/attachments/atomic_local_storage.h"

#include <gtest/gtest.h>

#include <QCoreApplication>
#include <QDir>
#include <QFile>

#include "core/files/files.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

// Hands out the given pieces in turn. After the last it either ends with an empty piece or, with
// `breaks`, throws as a connection lost midway would.
struct Pieces : ByteStream {
  explicit Pieces(QByteArrayList pieces, bool breaks = false) : pieces(std::move(pieces)), breaks(breaks) {}
  Task<QByteArray> next() override {
    if (pieces.isEmpty() && breaks) throw std::runtime_error("broken");
    co_return pieces.isEmpty() ? QByteArray() : pieces.takeFirst();
  }
  QByteArrayList pieces;
  bool breaks;
};

struct Storage : testing::Test {
  TemporaryFolder folder;
  QStringList told;
  bool refuses = false;
  // Declared after `folder`, `told` and `refuses`, because it is built from the folder's path and
  // its hooks use the other two.
  AtomicLocalStorage storage{folder.path(),
                             "attachments",
                             {.beforeCommit = [this](QString name) -> Task<> {
                                told << "commit " + name;
                                if (refuses) throw std::runtime_error("no longer wanted");
                                co_return;
                              },
                              .saved = [this](QString name, qint64 bytes) -> Task<> {
                                told << QStringLiteral("saved %1 %2").arg(name).arg(bytes);
                                co_return;
                              },
                              .deleted = [this](QString name) -> Task<> {
                                told << "deleted " + name;
                                co_return;
                              }}};

  qint64 save(const QString& name, Pieces content) { return resultOf(storage.saveFile(name, content)); }
  QStringList files(const QString& name) { return QDir(folder.path(name)).entryList(QDir::Files); }
};

TEST_F(Storage, ASavedFileAppearsWholeOrNotAtAll) {
  EXPECT_EQ(save("a.wav", Pieces({"one", "two"})), 6);
  EXPECT_EQ(readFile(folder.path("attachments/a.wav")), "onetwo");
  EXPECT_EQ(told, QStringList({"commit a.wav", "saved a.wav 6"}));

  // The stream throws after "half" is already in the part file. The longer spelling names the same
  // target as "a.wav", so the old content is at stake.
  EXPECT_THROW(save("attachments/a.wav", Pieces({"half"}, true)), std::runtime_error);
  refuses = true;
  // Here the content arrives whole and the commit hook refuses it, so the part file is dropped
  // just before the rename.
  EXPECT_THROW(save("a.wav", Pieces({"unwanted"})), std::runtime_error);
  EXPECT_EQ(readFile(folder.path("attachments/a.wav")), "onetwo");
  EXPECT_EQ(files("attachments"), QStringList("a.wav"));
  EXPECT_EQ(told.count("saved a.wav 6"), 1);
}

TEST_F(Storage, NoNameLeadsOutOfTheMediaFolders) {
  // These fail in different ways: "." cleans to "attachments" and has no slash left,
  // "attachments/../../a" climbs to "../a", and "other/a.wav" lies in a folder that is no media
  // tree.
  for (const char* name : {"", ".", "..", "/etc/passwd", "../a", "attachments/../../a", "attachments/..",
                           "other/a.wav", "attachments\\a", "c:/a"}) {
    EXPECT_THROW(storage.path(name), std::invalid_argument) << name;
    EXPECT_THROW(resultOf(storage.deleteFile(name)), std::invalid_argument) << name;
  }
  // A bare name is put into the storage's folder, so it can't reach a file of that name directly
  // in the account's folder.
  EXPECT_EQ(storage.path("account.db"), folder.path("attachments/account.db"));
  EXPECT_EQ(storage.path("attachments/../transcripts/t.json"), folder.path("transcripts/t.json"));
  EXPECT_EQ(AtomicLocalStorage(folder.path(), "multitrack").path("a.wav"), folder.path("multitrack/a.wav"));
}

TEST_F(Storage, DeletingForgetsTheFileAlsoWhenItIsGone) {
  save("a.wav", Pieces({"x"}));
  told.clear();
  resultOf(storage.deleteFile("a.wav"));
  // The second call finds no file, yet succeeds and still tells the hook.
  resultOf(storage.deleteFile("a.wav"));
  EXPECT_EQ(told, QStringList({"deleted a.wav", "deleted a.wav"}));
  EXPECT_TRUE(files("attachments").isEmpty());
}

TEST_F(Storage, OnlyWhatCrashedRunsLeftBehindIsCleanedUp) {
  // A part file with this process's id could belong to a save still running, so it has to survive.
  const QString own = "a.wav.part-" + QString::number(QCoreApplication::applicationPid()) + "-0";
  for (const QString& name : {own, QStringLiteral("a.wav.part-1-0"), QStringLiteral("a.wav")})
    writeFileAtomically(folder.path("attachments/" + name), "x");
  resultOf(storage.removeStaleTemporaries());
  EXPECT_EQ(files("attachments"), QStringList({"a.wav", own}));
}

#ifdef Q_OS_LINUX
TEST_F(Storage, AFullDiskIsRecognised) {
  if (!QFile::exists("/dev/full")) GTEST_SKIP();
  QDir(folder.path()).mkpath("attachments");
  const QString part = "a.wav.part-" + QString::number(QCoreApplication::applicationPid()) + "-0";
  // A new storage counts from 0, so its first save opens exactly this name and writes through the
  // link to a device that reports a full disk on every write.
  ASSERT_TRUE(QFile::link("/dev/full", folder.path("attachments/" + part)));
  try {
    save("a.wav", Pieces({"x"}));
    FAIL() << "nothing was written";
  } catch (const FileError& error) {
    EXPECT_TRUE(error.isDiskFull());
  }
}
#endif

}  // namespace
