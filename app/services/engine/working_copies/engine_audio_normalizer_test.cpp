/*
 * Runs the normalizer on real files in a temporary folder with a fake engine, and counts its
 * probes and conversions. `metadata`, `layout` and `copyBytes` decide what the fake engine answers
 * or writes, so a test changes them between calls. Where the order matters, tasks are started
 * without being awaited, or the engine's reply is held back.
 */
#include "app/services/engine/working_copies/engine_audio_normalizer.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QFileInfo>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

using namespace editor_operation;

/// An engine whose working copies are as long as the test wants.
struct EngineAudioNormalizerTest : testing::Test {
  EngineAudioNormalizerTest() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId("ann");
    writeFileAtomically(source, "sound");
    engine.on<forgetAudioJob>([](const QString&) {});
    engine.on<probeAudioMetadata>([this](const QString&) { return metadata; });
    engine.on<probeChannelActivity>([this](const QString&, const QString&) {
      ++probes;
      return std::optional<ChannelActivityInfo>({.layout = layout});
    });
    engine.on<normalizeAudioToWorkingWav>([this](const QString&, const QString& target, const QString&) {
      ++conversions;
      // 70,000 bytes are above the 65,536 that a whole copy needs; a shorter one would be made
      // anew at each call.
      writeFileAtomically(target, QByteArray(copyBytes, 'a'));
    });
  }
  // The installed hooks outlive the fixture, so a test that ends early must not leave its loaded
  // recording to the next one.
  ~EngineAudioNormalizerTest() override { EditorHandleInvalidator::install({}); }

  QString copy(const QString& key) { return resultOf(normalizer.normalizeToWorkingCopy(source, key)); }
  static QStringList copies() { return QDir(AppPaths::workingCopies()).entryList(QDir::Files); }

  TemporaryFolder folder;
  FakeEngine engine;
  QString source = folder.path("source.wav");
  std::optional<AudioMetadata> metadata =
      AudioMetadata{.sampleRate = 48000, .channels = 2, .codec = "pcm_s24le", .bitsPerSample = 24};
  QString layout = "all_active";
  int copyBytes = 70'000, probes = 0, conversions = 0;
  EngineAudioNormalizer normalizer;
};

TEST_F(EngineAudioNormalizerTest, OnlyTheEnginesOwnFormWithSoundOnBothSidesNeedsNoCopy) {
  EXPECT_FALSE(resultOf(normalizer.needsWorkingCopy(source)));
  metadata->bitsPerSample = 16;
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  metadata.reset();
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
}

TEST_F(EngineAudioNormalizerTest, TheChannelsOfAFileAreMeasuredOnceForEachOfItsStates) {
  layout = "dead_channel";
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  // Answered from the stored verdict, so the count of probes stays at 1.
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  EXPECT_EQ(probes, 1);

  const QDir cache(AppPaths::channelProbes());
  // Version 2 must be ignored. If it were believed, "all_active" would turn the next answer into
  // false; instead a second probe follows.
  writeFileAtomically(cache.filePath(cache.entryList(QDir::Files).first()),
                      R"({"version":2,"layout":"all_active"})");
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  // The source grows from 5 to 11 bytes, so the verdict stored for its old state no longer fits,
  // and a third probe follows.
  writeFileAtomically(source, "other sound");
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  EXPECT_EQ(probes, 3);
}

TEST_F(EngineAudioNormalizerTest, ACopyIsMadeOnceAndAnewWhenItIsCutOffOrItsSourceChanged) {
  Task<QString> first = normalizer.normalizeToWorkingCopy(source, "rec/1:a");
  // Waits for the first call at the lock of the path, then finds its copy whole: one conversion
  // serves both.
  Task<QString> second = normalizer.normalizeToWorkingCopy(source, "rec/1:a");
  const QString path = resultOf(std::move(first));
  EXPECT_EQ(resultOf(std::move(second)), path);
  // The slash and the colon have become underscores, and 5 is the length of "sound".
  EXPECT_TRUE(QFileInfo(path).fileName().startsWith("rec_1_a_5_"));
  EXPECT_EQ(conversions, 1);

  // The head promises 0x100000, that is 1,048,576 bytes of sound, but 80,000 follow. The size
  // alone would pass, so this case needs the head to be read; the other one is a single byte below
  // the limit.
  const QByteArray headOfMore("RIFF\0\0\0\0WAVEdata\0\0\x10\0", 20);
  for (const QByteArray& cutOff : {QByteArray(65'535, 'a'), headOfMore + QByteArray(80'000, 'a')}) {
    // Set back for each round, so that exactly one new conversion gives 2.
    conversions = 1;
    writeFileAtomically(path, cutOff);
    copy("rec/1:a");
    EXPECT_EQ(QFileInfo(path).size(), 70'000);
    EXPECT_EQ(conversions, 2);
  }

  EditorHandleInvalidator::install({.currentlyLoadedRecordingId = []() -> Task<std::optional<QString>> {
    co_return QStringLiteral("rec");
  }});
  // The new size gives the copy a new name. The key begins with "rec", the recording that is
  // loaded, so the older copy stays beside it.
  writeFileAtomically(source, "changed sound");
  copy("rec/1:a");
  EXPECT_EQ(copies().size(), 2) << "the editor may have the old one open";
  EditorHandleInvalidator::install({});
  // Now no recording is loaded, so both older copies go before the third is made.
  writeFileAtomically(source, "changed once more");
  const QString newest = copy("rec/1:a");
  EXPECT_EQ(copies(), QStringList(QFileInfo(newest).fileName()));
}

TEST_F(EngineAudioNormalizerTest, ASourceThatIsGoneCostsNoCopy) {
  const QString path = copy("rec_a");
  QFile::remove(source);
  EXPECT_THROW(copy("rec_a"), std::runtime_error);
  EXPECT_TRUE(QFile::exists(path));
}

TEST_F(EngineAudioNormalizerTest, AJobIsCancelledAlsoBeforeTheEngineKnowsIt) {
  Task<QString> copying = normalizer.normalizeToWorkingCopy(source, "rec_a", "job");
  // The request exists since the call above, though no conversion has begun; the cancellation must
  // stop it before that.
  normalizer.cancelJob("job");
  EXPECT_THROW(resultOf(std::move(copying)), std::runtime_error);
  EXPECT_EQ(conversions, 0);
}

TEST_F(EngineAudioNormalizerTest, WhoWaitsForACopySeesHowFarItIs) {
  std::optional<Reply<void>> conversion;
  QString running;
  engine.on<normalizeAudioToWorkingWav>(
      [&](const QString&, const QString& target, const QString& job, Reply<void> reply) {
        // The file is there at once, but the reply is held back: the first call keeps the lock of
        // the path until `conversion` is answered.
        writeFileAtomically(target, QByteArray(copyBytes, 'a'));
        running = job;
        conversion = reply;
      });
  engine.on<audioJobProgress>([&](const QString& job) {
    return job == running ? std::optional(AudioJobProgress{3, 8}) : std::nullopt;
  });
  Task<QString> making = normalizer.normalizeToWorkingCopy(source, "rec_a");
  ASSERT_TRUE(waitFor([&] { return conversion.has_value(); }));
  Task<QString> waiting = normalizer.normalizeToWorkingCopy(source, "rec_a", "job");
  // "job" has no engine work of its own yet; it sees the progress of the first call, which has the
  // same target.
  EXPECT_TRUE(waitFor([&] { return normalizer.jobProgress("job").has_value(); }));
  (*conversion)();
  EXPECT_EQ(resultOf(std::move(waiting)), resultOf(std::move(making)));
}

TEST_F(EngineAudioNormalizerTest, DeletesTheCopiesOfOneRecordingOnly) {
  // "abcd" begins with the same letters but is another recording, so its copy must stay. The lock
  // file goes with its copy, while the verdict in the subfolder stays.
  for (const char* name :
       {"abc_x_1_2.wav", "abc_x_1_2.wav.lock", "abcd_1_2.wav", "channel_probes/abc_1.channels.json"})
    writeFileAtomically(AppPaths::workingCopies() + '/' + name, "a");
  resultOf(normalizer.deleteWorkingCopiesForRecording("abc"));
  EXPECT_EQ(copies(), QStringList("abcd_1_2.wav"));
  EXPECT_TRUE(QFile::exists(AppPaths::channelProbes() + "/abc_1.channels.json"));
}

}  // namespace
