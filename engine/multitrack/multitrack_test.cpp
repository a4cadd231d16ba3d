// Long work that is broken off while it is under way.
#include "engine/multitrack/multitrack.h"

#include <gtest/gtest.h>

#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <future>
#include <set>

#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/temporary_folder.h"

namespace engine {

namespace {

// The tests start long work on another thread, break it off in the middle, and then look at the
// folder and the state that are left. folder_ is declared before session_ and so outlives it, with
// the files that the session uses.
class UnderWay : public testing::Test {
 protected:
  using Path = std::filesystem::path;

  Path at(const std::string& name) const { return pathOf(folder_.path().toStdString()) / name; }
  // The whole content of the folder, so that comparing two of these sets also shows unfinished
  // files left behind under other names.
  std::set<Path> files() const {
    const std::filesystem::directory_iterator all(at(""));
    return {begin(all), end(all)};
  }

  /// A track's audio. Without samples it is silent, and takes no room on the disk.
  Path sound(const std::string& name, int minutes, const std::vector<float>& samples = {}) const {
    File file = File::create(at(name));
    const uint64_t frames = uint64_t(minutes) * 60 * kWorkingRate;
    const WavHeader header = makeWavHeader({}, frames);
    file.write(header.data(), header.size(), 0);
    file.resize(header.size() + frames * kWorkingFrameBytes);
    std::vector<uint8_t> bytes(samples.size() * 3 + 2);
    packSamples(samples.data(), samples.size(), 3, bytes.data());
    for (uint64_t from = 0; from < frames && !samples.empty(); from += samples.size() / kWorkingChannels) {
      // The samples are repeated until the file is full, and the last repeat is cut: 25 seconds of
      // speech fill one minute as 25, 25 and 10.
      const uint64_t count = std::min<uint64_t>(samples.size() / kWorkingChannels, frames - from);
      file.write(bytes.data(), count * kWorkingFrameBytes, header.size() + from * kWorkingFrameBytes);
    }
    return at(name);
  }
  void attach(const QString& id, const Path& sound) {
    Job job;
    // With the file as its own working copy, attach() finds it whole and converts nothing.
    session_.attach(id, id, sound, sound, job);
  }
  void edit(const QString& id, float gain) {
    session_.edit([&](TrackEditor& editor) { editor.edit(id, {.gain = gain}); });
  }
  QJsonObject state() const { return QJsonDocument::fromJson(session_.stateJson()).object(); }
  QJsonObject firstTrack() const { return state()["tracks"].toArray()[0].toObject(); }

  /// Runs `work`, and breaks it off as soon as `isUnderWay`. Gives what became of it.
  template <class Work, class IsUnderWay, class BreakOff>
  static auto broken(Work work, IsUnderWay isUnderWay, BreakOff breakOff) {
    auto outcome = std::async(std::launch::async, std::move(work));
    // Also ends when the work is over before it was seen under way, so a quick result or an early
    // exception can't hang the test. get() then gives the result or throws what the work threw.
    while (!isUnderWay() && outcome.wait_for(std::chrono::seconds(0)) != std::future_status::ready)
      std::this_thread::yield();
    breakOff();
    return outcome.get();
  }

  const TemporaryFolder folder_;
  Multitrack session_;
};

TEST_F(UnderWay, ACancelledImportLeavesNothing) {
  const Path source = sound("source.wav", 30);
  const auto before = files();
  const auto import = session_.startJob(Multitrack::Work::Import);
  EXPECT_THROW(broken([&] { session_.attach("a", "a", source, at("a.working.wav"), *import); },
                      [&] { return import->done() > 0; }, [&] { session_.cancel(Multitrack::Work::Import); }),
               CancelledError);
  EXPECT_EQ(files(), before);
  EXPECT_TRUE(state()["tracks"].toArray().isEmpty());

  // The same names work right after, so nothing of the broken import stands in the way. The 30
  // minutes come back as 1800 seconds.
  session_.attach("a", "a", source, at("a.working.wav"), *session_.startJob(Multitrack::Work::Import));
  EXPECT_EQ(state()["duration"].toDouble(), 30 * 60);
}

TEST_F(UnderWay, ACancelledAutomaticMixKeepsTheEditsMadeMeanwhile) {
  const Path hour = sound("hour.wav", 60);
  for (int i = 0; i < 16; ++i) attach(QString::number(i), hour);
  const auto mix = [&] { return session_.autoMix({}, *session_.startJob(Multitrack::Work::AutoMix)); };
  const auto isUnderWay = [&] {
    const auto job = session_.job(Multitrack::Work::AutoMix);
    // The job is started on the other thread, so there may be none yet when this is first asked.
    return job && job->done() > 0;
  };
  EXPECT_FALSE(broken(mix, isUnderWay, [&] {
    // The edit comes before the cancellation, so it is made while the mix is still being
    // calculated.
    edit("0", 0.5f);
    session_.cancel(Multitrack::Work::AutoMix);
  }));
  EXPECT_EQ(firstTrack()["gain"].toDouble(), 0.5);
  EXPECT_TRUE(firstTrack()["points"].toArray().isEmpty());

  // One track is enough to show that a new run sets points, and it takes far less time than 16.
  session_.edit([](TrackEditor& editor) {
    for (int i = 1; i < 16; ++i) editor.remove(QString::number(i));
  });
  EXPECT_TRUE(mix());
  EXPECT_EQ(firstTrack()["gain"].toDouble(), 0.5);
  EXPECT_FALSE(firstTrack()["points"].toArray().isEmpty());
}

TEST_F(UnderWay, ACancelledMixLeavesTheOneBefore) {
  session_.loadCompressor(builtFile("VST3/Marlisk.vst3").toStdString());
  attach("a", sound("a.wav", 30));
  replaceFile(at("mix.wav"), "before");
  const auto before = files();
  const auto job = session_.startJob(Multitrack::Work::Render);
  EXPECT_THROW(broken([&] { session_.render(at("mix.wav"), *job); }, [&] { return job->done() > 0; },
                      [&] {
                        // render() works on its own copy of the tracks, so this edit doesn't
                        // disturb it, and it has to outlast the cancellation.
                        edit("a", 0.5f);
                        session_.cancelRender();
                      }),
               CancelledError);
  EXPECT_EQ(files(), before);
  EXPECT_EQ(readFile(at("mix.wav")), "before");
  EXPECT_EQ(firstTrack()["gain"].toDouble(), 0.5);

  session_.render(at("mix.wav"), *session_.startJob(Multitrack::Work::Render));
  // A single track without an offset gives a mix of the same length, and so a file of the same
  // size.
  EXPECT_EQ(file_size(at("mix.wav")), file_size(at("a.wav")));
}

TEST_F(UnderWay, ACancelledReductionOfReverbKeepsTheTracksThatAreDone) {
  const std::vector<float> speech = recordedSpeech();
  attach("a", sound("a.wav", 1, speech));
  attach("b", sound("b.wav", 5, speech));
  session_.edit([](TrackEditor& editor) { editor.setReverbLevel({}, 2); });
  const auto reduce = [&] { return session_.reduceReverb(session_.reverbCancellations()); };
  // The tracks are done one after the other, so progress in \"b\" means that the file for \"a\" is
  // finished.
  const auto isInSecondTrack = [&] {
    const auto progress = session_.reverbProgress();
    return progress && progress->id == "b" && progress->fraction > 0;
  };
  EXPECT_FALSE(broken(reduce, isInSecondTrack, [&] { session_.cancelReverb(); }));
  EXPECT_EQ(files(), std::set({at("a.wav"), at("b.wav"), at("a.dereverb_2.cache.wav")}));
  // A cancelled track goes on being pending and isn't counted as failed, so a later call takes it
  // up again.
  EXPECT_EQ(state()["dereverbPending"].toArray(), QJsonArray{"b"});
  EXPECT_TRUE(state()["dereverbFailed"].toObject().isEmpty());
  EXPECT_FALSE(session_.reverbProgress());

  // Nobody needs it any more: that is no cancellation.
  EXPECT_TRUE(broken(reduce, isInSecondTrack,
                     [&] { session_.edit([](TrackEditor& editor) { editor.setReverbLevel("b", 0); }); }));
  // Here follow() cancels the piece because its level has changed. The count of cancellations
  // stays the same, so reduceReverb() goes on to its next round, finds nothing pending and returns
  // true.
  EXPECT_EQ(files(), std::set({at("a.wav"), at("b.wav"), at("a.dereverb_2.cache.wav")}));
  EXPECT_TRUE(state()["dereverbPending"].toArray().isEmpty());
  EXPECT_TRUE(reduce());
}

}  // namespace

}  // namespace engine
