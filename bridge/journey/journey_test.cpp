/*
 * Drives the built bridge_journey program from outside and judges it by exit code, printed text
 * and the files it writes. The fixture writes a small transcript into a temporary folder; each
 * test then makes or breaks a recording and hands both to the program's import. Load and export
 * work on the project folder that an import has filled, so import has to come first. The tests
 * start ffmpeg and espeak-ng by name, so both must be installed.
 */
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <cmath>
#include <cstring>

#include "testing/built_file.h"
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
  // A crash, or a program still running after the 60 seconds, becomes -1, which no test takes for
  // the 0 or 1 it expects.
  bool ended = process.state() == QProcess::NotRunning && process.exitStatus() == QProcess::NormalExit;
  return {ended ? process.exitCode() : -1, QString::fromUtf8(process.readAllStandardOutput()),
          QString::fromUtf8(process.readAllStandardError())};
}

Output journey(const QStringList& arguments) {
  return run(builtFile("bridge/journey/bridge_journey"),
             QStringList{builtFile("liborvoeditor.so")} + arguments);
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
  // Must stay below `folder`: members are initialised in the order of their declaration, and this
  // one asks the folder for a path.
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
    // A project folder for each format, so that load can't find what the format before it left.
    const QString project = folder.path(extension);
    ASSERT_TRUE(QDir().mkpath(project));

    Output imported = journey({QStringLiteral("import"), recording, transcript, project});
    ASSERT_EQ(imported.code, 0) << imported.errors.toStdString();
    EXPECT_TRUE(imported.text.contains(u"three")) << imported.text.toStdString();
    EXPECT_FALSE(imported.text.contains(u"two"));

    Output loaded = journey({QStringLiteral("load"), project});
    ASSERT_EQ(loaded.code, 0) << loaded.errors.toStdString();
    // Load runs in a process of its own, so equal output means that everything printed after the
    // import was read back from the project folder.
    EXPECT_EQ(loaded.text.toStdString(), imported.text.toStdString());
  }
}

/// Spoken numbers go in; some are cut. What comes out is listened to by a program that knows nothing of us.
TEST_F(Journey, Engine) {
  const auto path = [&](const QString& name) { return folder.path(name); };
  const auto ffmpeg = [&](const QString& command) {
    const Output output =
        run(QStringLiteral("ffmpeg"), QProcess::splitCommand(QStringLiteral("-nostats -y ") + command));
    // EXPECT, because ASSERT returns without a value and can't stand in a lambda that returns one.
    EXPECT_EQ(output.code, 0) << output.errors.toStdString();
    // ffmpeg writes its log to the error stream, the loudness report included.
    return output.errors;
  };
  // Decodes any file to mono floats at 48 kHz, so that the same index means the same moment in
  // each result. The raw file is overwritten by every call.
  const auto samplesOf = [&](const QString& file) {
    ffmpeg(QStringLiteral("-i %1 -f f32le -ac 1 -ar 48000 %2").arg(file, path(QStringLiteral("raw"))));
    QFile raw(path(QStringLiteral("raw")));
    EXPECT_TRUE(raw.open(QIODevice::ReadOnly));
    const QByteArray bytes = raw.readAll();
    std::vector<float> samples(size_t(bytes.size()) / sizeof(float));
    std::memcpy(samples.data(), bytes.constData(), samples.size() * sizeof(float));
    return samples;
  };

  // Ten words, half a second each.
  QString inputs, words;
  for (int i = 0; i < 10; ++i) {
    const QString word = path(QStringLiteral("%1.wav").arg(i));
    ASSERT_EQ(run(QStringLiteral("espeak-ng"), {QStringLiteral("-w"), word, QString::number(i)}).code, 0);
    inputs += QStringLiteral("-i %1 ").arg(word);
    words += QStringLiteral("%1[\"%2\", %3, %4, 0, 1]")
                 .arg(i == 0 ? "" : ", ")
                 .arg(i)
                 .arg(i * 500)
                 .arg(i * 500 + 500);
  }
  QString filter;
  // Padding with silence and then trimming makes each word exactly half a second, however long it
  // was spoken. Word 3 thus fills 1500 to 2000 ms, as the transcript says.
  for (int i = 0; i < 10; ++i) filter += QStringLiteral("[%1]apad,atrim=0:0.5[w%1];").arg(i);
  for (int i = 0; i < 10; ++i) filter += QStringLiteral("[w%1]").arg(i);
  const QString recording = path(QStringLiteral("recording.wav"));
  ffmpeg(inputs +
         QStringLiteral("-filter_complex %1concat=n=10:v=0:a=1 -ar 48000 %2").arg(filter, recording));
  QFile file(transcript);
  ASSERT_TRUE(file.open(QIODevice::WriteOnly));
  file.write(QStringLiteral(
                 R"({"version": 1, "language": "en", "duration": 5000, "speakers": ["a"], "words": [%1]})")
                 .arg(words)
                 .toUtf8());
  // Closing flushes the text to disk before another process reads it.
  file.close();

  ASSERT_EQ(journey({QStringLiteral("import"), recording, transcript, folder.path()}).code, 0);
  // "3" and "4" are cut, "0" is proposed to go, and a quarter of a second is quiet after "7".
  constexpr int kWord = 24000;
  std::vector<float> expected = samplesOf(recording);
  // The changes go from back to front, so that each index still counts in the untouched recording.
  // 240000 samples + 12000 - 48000 - 24000 = 180000, which is the 3.750 s expected below.
  expected.insert(expected.begin() + 8 * kWord, kWord / 2, 0.0f);
  expected.erase(expected.begin() + 3 * kWord, expected.begin() + 5 * kWord);
  expected.erase(expected.begin(), expected.begin() + kWord);
  for (const char* extension : {"wav", "mp3"}) {
    SCOPED_TRACE(extension);
    const QString exported = path(QStringLiteral("exported.") + extension);
    const Output output = journey({QStringLiteral("export"), folder.path(), exported});
    ASSERT_EQ(output.code, 0) << output.errors.toStdString();
    EXPECT_EQ(output.text, QStringLiteral("3.750 s\n"));

    const std::vector<float> heard = samplesOf(exported);
    // Has to stop the test: the loop below uses the index of one list for both.
    ASSERT_EQ(heard.size(), expected.size());
    double both = 0, energy = 0, expectedEnergy = 0;
    for (size_t i = 0; i < heard.size(); ++i) {
      both += double(heard[i]) * expected[i];
      energy += double(heard[i]) * heard[i];
      expectedEnergy += double(expected[i]) * expected[i];
    }
    // The normalised correlation ignores overall gain but falls when sound is missing, swapped or
    // shifted. Silent output gives NaN, which fails too.
    EXPECT_GT(both / std::sqrt(energy * expectedEnergy), 0.98);
    const QString report =
        ffmpeg(QStringLiteral("-i %1 -af loudnorm=print_format=json -f null -").arg(exported));
    // Takes what stands between the key and the next quote. Without a report this is empty and
    // converts to 0, which fails the check.
    const QString loudness = report.section(QStringLiteral("\"input_i\" : \""), 1).section(u'"', 0, 0);
    EXPECT_NEAR(loudness.toDouble(), -16, 0.2);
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
    // Exactly 1, so that a crash (-1) doesn't count as a reported failure.
    EXPECT_EQ(imported.code, 1);
    return imported.errors;
  };
  EXPECT_TRUE(failure({}).contains(u"no sound"));
  EXPECT_TRUE(failure("This is a letter, not a recording.").contains(u"no sound"));
}

}  // namespace
