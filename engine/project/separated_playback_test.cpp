// What is rendered beside playback and exports, and heard in them.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <cmath>
#include <csignal>
#include <future>

#include "engine/edit/sound/edit_sound.h"
#include "engine/edit/sound/waveform.h"
#include "engine/playback/sound_feed.h"
#include "engine/stems/stems.h"
#include "testing/built_file.h"
#include "testing/recorded_sound.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

constexpr uint64_t kWindow = LayerFile::kWindow;

// A sine of 100 Hz, the same in both channels, as i / 2 is the number of the frame. From one frame
// to the next it moves by at most 0.1 * 2 * pi * 100 / 48,000 = 0.0013.
std::vector<float> hum() {
  std::vector<float> samples(3 * kWindow * kWorkingChannels);
  for (size_t i = 0; i < samples.size(); ++i)
    samples[i] = 0.1f * float(std::sin(2 * M_PI * 100 * double(i / 2) / kWorkingRate));
  return samples;
}

/// Three windows of a hum and perhaps some of silence, with all of its noise separated.
class SeparatedPlayback : public testing::Test {
 protected:
  // The file gets its full length first and the samples are written into its beginning, so windows
  // beyond them stay silent. Two spare bytes are handed to packSamples and not written.
  explicit SeparatedPlayback(uint64_t windows = 3, const std::vector<float>& samples = hum()) {
    const std::filesystem::path path = folder_.path("sound.wav").toStdString();
    const uint64_t frames = windows * kWindow;
    std::vector<uint8_t> bytes(samples.size() * kWorkingFrameBytes / kWorkingChannels + 2);
    packSamples(samples.data(), samples.size(), 3, bytes.data());
    const WavHeader header = makeWavHeader({}, frames);
    File file = File::create(path);
    file.resize(header.size() + frames * kWorkingFrameBytes);
    file.write(header.data(), header.size(), 0);
    file.write(bytes.data(), bytes.size() - 2, header.size());
    auto material = std::make_shared<Material>();
    material->addSource({.frames = frames, .sound = std::make_shared<WavReader>(path)});
    const Unit unit = material->addUnit({.source = 1, .frames = uint32_t(frames)});
    editor_.emplace(material, EditList::of({&unit, 1}));
    editor_->separateNoise(placesOf(editor_->list(), 0, 1));
  }

  /// Renders what the editor has; the playhead lies in the second window.
  std::shared_ptr<Stems> makeStems(std::function<void()> changed) const {
    // The second function tells where the playhead is, which decides what is rendered first. The
    // stems get the edit as it is now: later changes in the editor do not reach them by
    // themselves.
    auto stems = std::make_shared<Stems>(
        folder_.path("stems").toStdString(),
        Stems::Listener{std::move(changed), [] { return std::optional(placeIn(1, kWindow + 1000)); }});
    stems->setVoiceModel(builtFile("data/packaged/assets/audio_enhancement/orvo-denoise.onnx").toStdString());
    stems->setEdit(editor_->snapshot());
    return stems;
  }
  // Changes the editor alone. A snapshot taken earlier keeps its level, so callers take a new one
  // afterwards.
  void setNoise(float decibels) {
    editor_->changeMix([=](Mix& mix) { mix.levels.noiseDb = decibels; });
  }

  // Declared before the editor, so that the folder is removed only after the editor has gone.
  const TemporaryFolder folder_;
  std::optional<Editor> editor_;
};

TEST_F(SeparatedPlayback, IsWithoutAClickWhileALevelIsDraggedAndTheNoiseRendered) {
  // These outlive the stems, which are declared later and call back into them. A promise can be
  // fulfilled only once, hence the exact counts in the callback.
  std::promise<void> first, all;
  std::atomic<int> rendered = 0;
  const auto stems = makeStems([&] {
    if (++rendered == 1) first.set_value();
    if (rendered == 3) all.set_value();
  });
  EXPECT_EQ(stems->status().state, Stems::State::Idle) << "it begins paused";

  SoundFeed feed;
  // Across the border between a window that is there and one that is still to come.
  feed.start(std::make_shared<const EditSound>(editor_->snapshot()),
             2 * kWindow - 100 * PlaybackBlock::kFrames, 1);
  // The sound before the first block counts as 0, so a jump at the very start would be noticed
  // too.
  float last = 0, steepest = 0;
  double quietest = 1;
  // Each call moves the level in even steps from close to 0 dB to its target. The next call begins
  // close to 0 again, so between two calls the level leaps, for instance from -10 to -0.2 dB, and
  // that must not click either.
  const auto play = [&](int blocks, float decibels) {
    for (int i = 0; i < blocks; ++i) {
      setNoise(decibels * float(i + 1) / float(blocks));
      Snapshot edit = editor_->snapshot();
      // Takes whatever has been rendered by now, so a window can appear between two blocks.
      edit.layers = stems->layers();
      feed.change(std::make_shared<const EditSound>(edit));
      PlaybackBlock block;
      feed.next(block);
      double power = 0;
      for (size_t frame = 0; frame < PlaybackBlock::kFrames; ++frame) {
        const float sample = block.samples[frame * kWorkingChannels];
        steepest = std::max(steepest, std::abs(sample - last));
        power += double(sample) * sample;
        last = sample;
      }
      quietest = std::min(quietest, power);
    }
  };
  // The first 50 blocks play while nothing is rendered. The border comes after 100, in the midst
  // of the next call.
  play(50, -10);
  stems->setPaused(false);
  first.get_future().wait();
  EXPECT_TRUE(stems->missing(std::vector{PlaceRange{placeIn(1, kWindow), placeIn(1, 2 * kWindow)}}).empty())
      << "what is heard comes first";
  play(100, -20);
  all.get_future().wait();
  play(100, -30);
  // The hum alone reaches 0.0013 from one sample to the next.
  EXPECT_LT(steepest, 0.002) << "hardly more than the hum itself";
  // No block may be wholly silent, as it would be if playback waited for a window.
  EXPECT_GT(quietest, 0);
  EXPECT_EQ(stems->status().state, Stems::State::Complete);
  // At -30 dB the hum of 0.1 is down to about 0.003.
  EXPECT_LT(std::abs(last), 0.01);
}

TEST_F(SeparatedPlayback, WhatACorrectionWaitsForIsRenderedFirst) {
  std::promise<void> first;
  std::atomic<int> rendered = 0;
  const auto stems = makeStems([&] {
    if (++rendered == 1) first.set_value();
  });
  // This lies in the first window while the playhead is in the second, so without the request the
  // other one would come first.
  const uint64_t ticket = stems->request(std::vector{PlaceRange{placeIn(1, 1000), placeIn(1, 2000)}});
  EXPECT_FALSE(stems->isReady(ticket));
  stems->setPaused(false);
  first.get_future().wait();
  EXPECT_TRUE(stems->isReady(ticket));
}

TEST_F(SeparatedPlayback, NoiseIsLookedForWhereItPlays) {
  const auto stems = makeStems([] {});
  const std::vector all = {PlaceRange{placeIn(1, 0), placeIn(1, 3 * kWindow)}};
  Job job;
  // The stems stay paused, so what is there afterwards was rendered by this call. It begins at the
  // playhead and stops at the first window in which it finds something.
  EXPECT_TRUE(stems->hearsBackground(editor_->snapshot(), all, job));
  EXPECT_TRUE(stems->layers()->backgroundOf(1)->has(1)) << "its level is heard as soon as it is moved";
  EXPECT_FALSE(stems->layers()->backgroundOf(1)->has(0)) << "one window tells enough";
}

class LongSeparatedPlayback : public SeparatedPlayback {
 protected:
  // The hum fills three of the sixteen windows; the others are silent.
  LongSeparatedPlayback() : SeparatedPlayback(16) {}
};

TEST_F(LongSeparatedPlayback, NobodyWaitsUntilTheWorkerHasDoneItAll) {
  const auto stems = makeStems([] {});
  stems->setPaused(false);
  // The epoch changes when something has been rendered. Many answers before that show that asking
  // for the status does not wait for the window in progress.
  const uint64_t epoch = stems->status().epoch;
  int answers = 0;
  while (stems->status().epoch == epoch) ++answers;
  EXPECT_GT(answers, 100) << "during a single window";

  setNoise(-30);
  Job job;
  // Needs the first window only. The worker goes on from the playhead, so if this call waited for
  // its turn there, all sixteen would be rendered when it returns.
  const Snapshot start = stems->complete(editor_->snapshot(), 0, 48000, job, "Stopped");
  EXPECT_FALSE(start.layers->backgroundOf(1)->covers(0, editor_->list().frames()))
      << "the window before the playhead would be the worker's last";
}

TEST_F(SeparatedPlayback, AnExportNeverTakesTheUntreatedSound) {
  const auto stems = makeStems([] {});
  const uint64_t frames = editor_->list().frames();
  Job job;
  // At 0 dB the noise sounds as it was recorded, so there is no layer at all. Only the level set
  // below makes one necessary.
  EXPECT_FALSE(stems->complete(editor_->snapshot(), 0, frames, job, "Stopped").layers->backgroundOf(1))
      << "nothing is rendered that nobody hears";
  setNoise(-30);
  // 48,000 frames lie within the first window, so the second must not be rendered for them.
  const Snapshot part = stems->complete(editor_->snapshot(), 0, 48000, job, "Stopped");
  EXPECT_TRUE(part.layers->backgroundOf(1)->covers(0, kWindow));
  EXPECT_FALSE(part.layers->backgroundOf(1)->has(1));

  Job cancelled;
  cancelled.cancel();
  EXPECT_THROW(stems->complete(editor_->snapshot(), 0, frames, cancelled, "Stopped"), CancelledError);

  // No file may grow any more: as on a full disk.
  rlimit before;
  getrlimit(RLIMIT_FSIZE, &before);
  // By default this signal ends the process. Ignored, it lets the write fail with an error that
  // can be reported.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  // The hard limit stays as it was, since an ordinary process could not raise it again. The limit
  // holds for the whole process until it is put back below.
  const rlimit none = {4096, before.rlim_max};
  setrlimit(RLIMIT_FSIZE, &none);
  EXPECT_THROW(stems->complete(editor_->snapshot(), 0, frames, job, "Stopped"), DiskFullError);
  stems->setPaused(false);
  while (stems->status().state == Stems::State::Filling) std::this_thread::yield();
  EXPECT_EQ(stems->status().state, Stems::State::DiskFull);
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);

  // A full disk is no lasting state: once files may grow again, the same call renders everything.
  const Snapshot whole = stems->complete(editor_->snapshot(), 0, frames, job, "Stopped");
  EXPECT_TRUE(whole.layers->backgroundOf(1)->covers(0, frames));

  editor_->changeMix([](Mix& mix) { mix.levels.repairsPlosives = true; });
  Job repair;
  stems->complete(editor_->snapshot(), 0, frames, repair, "Stopped");
  // This call finishes only the rendering, so the job must leave a part of its progress for what
  // follows.
  EXPECT_LT(repair.fraction(), 1) << "the export itself is still to come";

  // The lane draws what there is of the noise itself.
  const PartClip clip = noiseClipsOf(whole.list, whole.mix->levels).at(0);
  // The editor's own snapshot carries no layers, so there is nothing to draw yet. The one from the
  // stems does.
  EXPECT_EQ(drawNoise(editor_->snapshot(), clip, 40, 41, 1)[0].status, PeakCache::Status::Pending);
  const WaveformSlice drawn = drawNoise(whole, clip, 40, 41, 1)[0];
  EXPECT_EQ(drawn.status, PeakCache::Status::Ready);
  // The noise is drawn with its own height of 0.1, although its level of -30 dB would leave about
  // 0.003.
  EXPECT_NEAR(drawn.high, 0.1, 0.02);
}

/// Somebody speaks over loud music.
class SeparatedMusic : public SeparatedPlayback {
 protected:
  // The samples are made before the base class exists, which is why the function that makes them
  // is static.
  SeparatedMusic() : SeparatedPlayback(2, speechOverMusic()) {}

 private:
  static std::vector<float> speechOverMusic() {
    std::vector<float> samples = recordedSpeech();
    const std::vector<float> music = recordedMusic("macroform-robot_dity", 40);
    // Where the music is shorter, the rest of the speech stays without it.
    for (size_t i = 0; i < std::min(samples.size(), music.size()); ++i) samples[i] += 0.3f * music[i];
    return samples;
  }
};

TEST_F(SeparatedMusic, GoesOnWithoutAClickWhereTwoWindowsMeet) {
  constexpr uint64_t kAround = 480;
  // The windows must fit together whichever is rendered first, so the second one also gets its
  // turn before the first.
  for (const bool isLaterFirst : {false, true}) {
    const auto stems = makeStems([] {});
    setNoise(-30);
    Job job;
    if (isLaterFirst) stems->complete(editor_->snapshot(), kWindow, 2 * kWindow, job, "Stopped");
    const Snapshot edit = stems->complete(editor_->snapshot(), 0, 2 * kWindow, job, "Stopped");
    float samples[2 * kAround * kWorkingChannels];
    edit.layers->backgroundOf(1)->read(samples, kWindow - kAround, 2 * kAround);
    float between = 0, around = 0;
    for (size_t i = kWorkingChannels; i < std::size(samples); ++i) {
      // Compares each sample with that of the same channel one frame earlier. Frame 480 is the
      // first of the later window, so the step into it is the one between the windows.
      float& step = i / kWorkingChannels == kAround ? between : around;
      step = std::max(step, std::abs(samples[i] - samples[i - kWorkingChannels]));
    }
    // Music has steps of its own, so the largest of those nearby is the measure and not a fixed
    // number.
    EXPECT_LE(between, around);
  }
}

}  // namespace
}  // namespace engine
