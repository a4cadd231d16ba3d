#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QProcess>

#include "testing/temporary_folder.h"

namespace {

struct Output {
  int code;
  QString text;
  QString errors;
};

Output run(const QString& program, const QStringList& arguments) {
  QProcess process;
  process.start(program, arguments);
  process.waitForFinished(60'000);
  bool ended = process.state() == QProcess::NotRunning && process.exitStatus() == QProcess::NormalExit;
  return {ended ? process.exitCode() : -1, QString::fromUtf8(process.readAllStandardOutput()),
          QString::fromUtf8(process.readAllStandardError())};
}

Output journey(const QStringList& arguments) {
  return run(QStringLiteral(JOURNEY), QStringList{QStringLiteral(ENGINE_LIBRARY)} + arguments);
}

class Journey : public testing::Test {
 protected:
  void SetUp() override {
    // Three words of two voices, half a second each.
    QFile file(transcript);
    ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(R"({"version": 1, "language": "en", "duration": 2000, "speakers": ["aaaa", "bbbb"],
                   "words": [["one", 0, 500, 0, 1], ["two", 500, 1000, 0, 1], ["three", 1000, 1500, 1, 1]]})");
  }

  TemporaryFolder folder;
  QString transcript = folder.path(QStringLiteral("transcript.json"));
};

TEST_F(Journey, BridgeFindsEveryImportedFormatAgainInANewProcess) {
  for (const char* extension : {"wav", "mp3", "flac", "m4a", "ogg"}) {
    SCOPED_TRACE(extension);
    const QString recording = folder.path(QStringLiteral("recording.") + extension);
    ASSERT_EQ(
        run(QStringLiteral("ffmpeg"),
            {QStringLiteral("-v"), QStringLiteral("error"), QStringLiteral("-f"), QStringLiteral("lavfi"),
             QStringLiteral("-i"), QStringLiteral("sine=d=2:r=44100"), recording})
            .code,
        0);
    const QString project = folder.path(extension);
    ASSERT_TRUE(QDir().mkpath(project));

    Output imported = journey({QStringLiteral("import"), recording, transcript, project});
    ASSERT_EQ(imported.code, 0) << imported.errors.toStdString();
    EXPECT_TRUE(imported.text.contains(u"three")) << imported.text.toStdString();
    EXPECT_FALSE(imported.text.contains(u"two"));

    Output loaded = journey({QStringLiteral("load"), project});
    ASSERT_EQ(loaded.code, 0) << loaded.errors.toStdString();
    EXPECT_EQ(loaded.text.toStdString(), imported.text.toStdString());
  }
}

TEST_F(Journey, BridgeTellsWhatIsWrongWithAFile) {
  const auto failure = [&](const QByteArray& content) {
    const QString recording = folder.path(QStringLiteral("broken.mp3"));
    QFile file(recording);
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(content);
    file.close();
    Output imported = journey({QStringLiteral("import"), recording, transcript, folder.path()});
    EXPECT_EQ(imported.code, 1);
    return imported.errors;
  };
  EXPECT_TRUE(failure({}).contains(u"no sound"));
  EXPECT_TRUE(failure("This is a letter, not a recording.").contains(u"no sound"));
}

}  // namespace
