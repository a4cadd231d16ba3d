#include "engine/media/normalise.h"

#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

#include <cmath>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <limits>
#include <string>

#include "engine/media/channel_levels.h"
#include "engine/media/engine_error.h"
#include "engine/media/file.h"
#include "engine/media/media_file.h"
#include "engine/media/wav.h"
#include "testing/temporary_folder.h"

static int syncedFiles = 0;
extern "C" int fsync(int file) {
  struct stat status;
  syncedFiles += fstat(file, &status) == 0 && S_ISREG(status.st_mode);
  return fdatasync(file);
}

namespace engine {
namespace {

using Path = std::filesystem::path;

TEST(PendingFile, IsOnTheDiskBeforeItTakesItsPlace) {
  const TemporaryFolder folder;
  syncedFiles = 0;
  replaceFile(folder.path("p.bin").toStdString(), "cuts");
  EXPECT_EQ(syncedFiles, 1);
}

class Normalise : public testing::Test {
 protected:
  Path file(const std::string& name) const { return Path(folder_.path().toStdString()) / name; }

  void ffmpeg(const std::string& arguments, const Path& output) const {
    const std::string command = "ffmpeg -v error -y " + arguments + " '" + textOf(output) + "'";
    ASSERT_EQ(std::system(command.c_str()), 0) << command;
  }

  /// A sweep on the left and noise on the right: no two moments are alike.
  Path sound(int seconds) const {
    const WavFormat format = {44100, 2, 16};
    const uint64_t frames = uint64_t(seconds) * format.sampleRate;
    const WavHeader header = makeWavHeader(format, frames);
    std::string bytes(header.begin(), header.end());
    uint32_t noise = 1;
    for (uint64_t i = 0; i < frames; ++i) {
      const double time = double(i) / format.sampleRate;
      const auto left = int16_t(16000 * std::sin(6.2832 * (200 + 3 * time) * time));
      noise = noise * 1664525 + 1013904223;
      const auto right = int16_t(int32_t(noise) >> 18);
      for (const int16_t sample : {left, right}) bytes += {char(sample), char(sample >> 8)};
    }
    replaceFile(file("sound.wav"), bytes);
    return file("sound.wav");
  }

  std::string normalised(const Path& input, int threads) const {
    Job job(threads);
    const Path output = file("out.wav");
    normaliseAudio(input, output, job);
    return readFile(output);
  }

  std::string failureOf(const Path& input) const {
    Job job;
    try {
      normaliseAudio(input, file("out.wav"), job);
    } catch (const EngineError& error) {
      EXPECT_FALSE(std::filesystem::exists(file("out.wav")));
      return error.message.toStdString();
    }
    return "";
  }

  TemporaryFolder folder_;
};

TEST_F(Normalise, EveryFormatEqualsAnIndependentConversionWithAnyNumberOfThreads) {
  const Path original = sound(45);
  for (const std::string& coding : {"a.wav", "b.flac", "c.mp3", "-c:a aac d.m4a", "-c:a libvorbis e.ogg",
                                    "-ar 48000 -c:a pcm_s24le f.wav", "-c:a libopus g.ogg", "-ar 32000 h.wav",
                                    "-f wav -rf64 always i.wav"}) {
    const size_t space = coding.rfind(' ');
    const Path input = file(space == std::string::npos ? coding : coding.substr(space + 1));
    ffmpeg("-i '" + textOf(original) + "' " + (space == std::string::npos ? "" : coding.substr(0, space)),
           input);
    const Path expected = file("expected.wav");
    ffmpeg("-i '" + textOf(input) + "' -ar 48000 -ac 2 -c:a pcm_s24le", expected);

    const std::string one = normalised(input, 1);
    EXPECT_EQ(one, normalised(input, 3)) << coding;
    const WavReader ours(file("out.wav"));
    const WavReader theirs(expected);
    ASSERT_EQ(ours.frames(), theirs.frames()) << coding;
    std::string a(ours.frames() * kWorkingFrameBytes, 0), b = a;
    ours.read(a.data(), 0, ours.frames());
    theirs.read(b.data(), 0, ours.frames());
    EXPECT_TRUE(a == b) << coding;
  }
}

TEST_F(Normalise, WhatIsCodedBeginsInTimeAlsoWhereItsFileDoesntSayHowLateItIs) {
  for (const std::string name : {"told.mp3", "untold.mp3", "told.m4a", "untold.aac"}) {
    const std::string options = name == "untold.mp3" ? " -write_xing 0" : "";
    ffmpeg("-f lavfi -i \"aevalsrc=0.8*sin(2*PI*1000*t)*gt(t\\,0.5):s=44100:d=2\"" + options, file(name));
    normalised(file(name), 2);
    const WavReader result(file("out.wav"));
    std::vector<float> sound(result.frames() * kWorkingChannels);
    result.readSamples(sound.data(), 0, result.frames());
    const auto tone = std::ranges::find_if(sound, [](float sample) { return std::abs(sample) > 0.1; });
    EXPECT_NEAR(double(tone - sound.begin()) / kWorkingChannels / kFramesPerMillisecond, 500, 1) << name;
  }
}

TEST_F(Normalise, WhatIsOneVoiceSoundsAlikeOnBothSidesAtItsLevel) {
  const std::string tone = "-f lavfi -i \"aevalsrc=0.5*sin(2*PI*440*t)";
  ffmpeg(tone + ":s=48000:d=2\"", file("mono.wav"));
  ffmpeg(tone + "|0.0002*random(0):s=48000:d=2\"", file("left.wav"));
  ffmpeg(tone + "|-0.45*sin(2*PI*440*t):s=48000:d=2\"", file("opposite.wav"));
  ffmpeg("-f lavfi -i \"aevalsrc=0|0|0.5*sin(2*PI*440*t)|0|0|0:c=5.1:s=48000:d=2\"", file("centre.wav"));
  ffmpeg("-f lavfi -i \"aevalsrc=0.2+0.01*sin(2*PI*440*t)|0.1:s=48000:d=2\"", file("offset.wav"));
  for (const auto& [name, peak] : {std::pair("mono.wav", -6.0),
                                   {"left.wav", -6.0},
                                   {"opposite.wav", -6.0},
                                   {"centre.wav", -9.0},
                                   {"offset.wav", -39.9}}) {
    normalised(file(name), 2);
    Job job;
    const ChannelActivity activity = measureChannels(file("out.wav"), job);
    EXPECT_EQ(activity.levels[0], activity.levels[1]) << name;
    EXPECT_EQ(activity.levels[0], activity.together) << name;
    EXPECT_NEAR(activity.peakDecibels(0), peak, 0.1) << name;
    EXPECT_EQ(activity.layout(), ChannelActivity::Layout::AllActive) << name;
  }
  Job job;
  EXPECT_EQ(measureChannels(file("left.wav"), job).liveChannel(), 0u);
}

TEST_F(Normalise, FloatingPointIsMadeQuieterWhereItIsTooLoudForWholeNumbers) {
  for (const char* channels : {"", "|3*sin(2*PI*440*t)"}) {
    ffmpeg(
        std::string("-f lavfi -i \"aevalsrc=4*sin(2*PI*440*t)") + channels + ":s=48000:d=2\" -c:a pcm_f32le",
        file("hot.wav"));
    ffmpeg("-i '" + textOf(file("hot.wav")) + "' -af volume=0.25 -c:a pcm_f32le", file("quiet.wav"));
    const auto average = [&](const char* name) {
      normalised(file(name), 2);
      Job job;
      return measureChannels(file("out.wav"), job).averageDecibels(1);
    };
    EXPECT_NEAR(average("hot.wav"), average("quiet.wav"), 0.01);
  }
}

TEST_F(Normalise, OneBrokenSampleOfFloatingPointChangesNothingElse) {
  ffmpeg("-i '" + textOf(sound(2)) + "' -c:a pcm_f32le", file("whole.wav"));
  const std::string whole = readFile(file("whole.wav"));
  normalised(file("whole.wav"), 1);
  const WavReader before(file("out.wav"));
  std::vector<float> sound(before.frames() * kWorkingChannels), mended = sound;
  before.readSamples(sound.data(), 0, before.frames());
  for (const float value : {36.0f, -1e30f, std::numeric_limits<float>::quiet_NaN()}) {
    std::string broken = whole;
    std::memcpy(&broken[broken.size() - 50'000 * sizeof value], &value, sizeof value);
    replaceFile(file("broken.wav"), broken);
    normalised(file("broken.wav"), 2);
    WavReader(file("out.wav")).readSamples(mended.data(), 0, before.frames());
    for (size_t i = 0; i < sound.size(); ++i) ASSERT_NEAR(mended[i], sound[i], 0.1) << value;
  }
}

TEST_F(Normalise, IntoAnOpenFileWaitsForNoDisk) {
  const Path input = sound(1);
  File copy = File::nameless(folder_.path().toStdString());
  syncedFiles = 0;
  Job job;
  normaliseAudio(input, copy, job);
  EXPECT_EQ(syncedFiles, 0);
  EXPECT_EQ(WavReader(std::move(copy)).frames(), 48000u);
}

TEST_F(Normalise, DamagedEmptyAndForeignFilesGetAClearError) {
  replaceFile(file("empty.wav"), "");
  replaceFile(file("text.wav"), "This is a letter, not a sound. " + std::string(5000, 'x'));
  replaceFile(file("list.m3u8"), "#EXTM3U\n#EXTINF:10,\n/etc/hostname\n");
  ffmpeg("-f lavfi -i testsrc=d=1", file("silent.mp4"));
  ffmpeg("-i '" + textOf(sound(10)) + "'", file("good.flac"));
  std::string damaged = readFile(file("good.flac"));
  for (size_t i = 100; i < damaged.size(); ++i) damaged[i] = char(i * i >> 3);
  replaceFile(file("damaged.flac"), damaged);

  const auto claiming = [&](const char* name, uint32_t rate) {
    ffmpeg("-i '" + textOf(sound(1)) + "' -ac 1 -c:a pcm_u8", file(name));
    std::string bytes = readFile(file(name));
    for (int i = 0; i < 4; ++i)
      bytes[size_t(24 + i)] = char(rate >> 8 * i), bytes[size_t(28 + i)] = bytes[size_t(24 + i)];
    replaceFile(file(name), bytes);
  };
  claiming("slow.wav", 7);
  claiming("endless.wav", 0x7fffffff);
  EXPECT_EQ(failureOf(file("slow.wav")), "No recording has 7 samples a second");
  EXPECT_EQ(failureOf(file("endless.wav")), "No recording has 2147483647 samples a second");

  EXPECT_EQ(failureOf(file("empty.wav")), "The file is empty");
  EXPECT_EQ(failureOf(file("text.wav")), "The file is damaged, or not in a known audio or video format");
  EXPECT_EQ(failureOf(file("list.m3u8")), "The file is damaged, or not in a known audio or video format");
  EXPECT_EQ(failureOf(file("silent.mp4")), "The file has no audio");
  EXPECT_EQ(failureOf(file("damaged.flac")), "The audio can't be decoded: the file is damaged");
  EXPECT_EQ(failureOf(file("none.wav")), "Failed to open the audio file: No such file or directory");
}

TEST_F(Normalise, AWavFileWithoutSamplesStaysEmpty) {
  const WavHeader header = makeWavHeader({}, 0);
  replaceFile(file("a.wav"), std::string(header.begin(), header.end()));
  EXPECT_EQ(MediaFile(file("a.wav")).audioFormat().durationSeconds.value_or(0), 0);
  EXPECT_EQ(normalised(file("a.wav"), 2).size(), kWavHeaderBytes);
}

TEST_F(Normalise, SoundAfterADamagedStretchKeepsItsTime) {
  ffmpeg("-f lavfi -i \"aevalsrc=0.5*sin(2*PI*440*t)*gt(t\\,45):s=44100:d=55\" -b:a 128k", file("a.mp3"));
  std::string bytes = readFile(file("a.mp3"));
  for (size_t i = 16000 * 20; i < 16000 * 25; ++i) bytes[i] = char(i * 7);
  replaceFile(file("a.mp3"), bytes);
  const std::string one = normalised(file("a.mp3"), 1);
  EXPECT_EQ(one, normalised(file("a.mp3"), 3));
}

TEST_F(Normalise, AFileThatChangesItsFormOnTheWayIsReadToTheEnd) {
  const std::string input = "-i '" + textOf(sound(2)) + "' ";
  ffmpeg(input + "-ac 1", file("mono.mp3"));
  ffmpeg(input + "-ac 2", file("stereo.mp3"));
  ffmpeg(input + "-ac 2 -ar 22050", file("low.mp3"));
  replaceFile(file("all.mp3"),
              readFile(file("stereo.mp3")) + readFile(file("mono.mp3")) + readFile(file("low.mp3")));
  normalised(file("all.mp3"), 2);
  EXPECT_GT(WavReader(file("out.wav")).frames(), 5u * kWorkingRate);
}

TEST_F(Normalise, ACancelledConversionLeavesNothingBehind) {
  ffmpeg("-i '" + textOf(sound(10)) + "'", file("a.mp3"));
  Job job;
  job.cancel();
  EXPECT_THROW(normaliseAudio(file("a.mp3"), file("out.wav"), job), CancelledError);
  EXPECT_EQ(std::distance(std::filesystem::directory_iterator(file("")), {}), 2);
}

TEST_F(Normalise, MoreThanFourGigabytesKeepTheirLength) {
  const uint64_t frames = (uint64_t(5) << 30) / kWorkingFrameBytes;
  const WavHeader header = makeWavHeader({}, frames);
  File large = File::create(file("large.wav"));
  large.write(header.data(), header.size(), 0);
  large.resize(kWavHeaderBytes + frames * kWorkingFrameBytes);
  EXPECT_EQ(WavReader(file("large.wav")).frames(), frames);
  const AudioFormat format = MediaFile(file("large.wav")).audioFormat();
  EXPECT_EQ(format.codec, "pcm_s24le");
  EXPECT_NEAR(format.durationSeconds.value(), double(frames) / kWorkingRate, 0.001);
}

TEST_F(Normalise, AVideoWhoseSoundBeginsLaterBeginsWithSilence) {
  ffmpeg(
      "-f lavfi -i testsrc=s=64x64:d=3 -itsoffset 0.75 -f lavfi -i "
      "\"aevalsrc=0.5*sin(880*PI*t):s=44100:d=2\"",
      file("late.mkv"));
  ffmpeg(
      "-f lavfi -i testsrc=s=64x64:d=3 -itsoffset 0.75 -f lavfi -i "
      "\"aevalsrc=0.5*sin(880*PI*t):s=48000:d=2\"",
      file("late.mov"));
  for (const char* name : {"late.mkv", "late.mov"}) {
    Job job;
    normaliseAudio(file(name), file("late.wav"), job);
    const WavReader sound(file("late.wav"));
    EXPECT_NEAR(double(sound.frames()), 2.75 * kWorkingRate, 2000) << name;
    float before[2], tone[2 * kWorkingRate / 440];
    sound.readSamples(before, uint64_t(0.7 * kWorkingRate), 1);
    sound.readSamples(tone, uint64_t(0.8 * kWorkingRate), std::size(tone) / 2);
    EXPECT_EQ(before[0], 0) << name;
    EXPECT_NEAR(std::ranges::max(tone), 0.5, 0.1) << name;
  }
}

TEST_F(Normalise, OfSeveralTracksTheFirstThatIsntSilentIsTaken) {
  ffmpeg(
      "-f lavfi -i testsrc=s=64x64:d=3 -f lavfi -i anullsrc=r=48000:d=3 "
      "-f lavfi -i \"aevalsrc=0.5*sin(880*PI*t):s=48000:d=3\" -f lavfi -i \"aevalsrc=0.1:s=48000:d=3\" "
      "-map 0 -map 1 -map 2 -map 3 -c:a pcm_s16le",
      file("screen.mov"));
  EXPECT_EQ(MediaFile(file("screen.mov")).audioTracks().size(), 3u);
  normalised(file("screen.mov"), 1);
  Job job;
  EXPECT_NEAR(measureChannels(file("out.wav"), job).peakDecibels(0), -6, 0.1);
}

TEST_F(Normalise, AVideoHasTheRateThatItWasMadeFor) {
  const std::string pictures = "-f lavfi -i testsrc=s=64x64:d=4:r=";
  const std::pair<std::string, double> videos[] = {
      {"30", 30},
      {"30000/1001", 30000. / 1001},
      {"15", 15},
      {"30 -vf \"select='mod(n,7)'\" -vsync vfr", 30},
      {"25 -vf \"setpts='PTS+random(0)*0.008/TB'\" -vsync vfr -video_track_timescale 90000", 25}};
  for (const auto& [making, rate] : videos) {
    ffmpeg(pictures + making, file("video.mp4"));
    EXPECT_NEAR(MediaFile(file("video.mp4")).videoFramesPerSecond().value(), rate, 0.001) << making;
  }
}

}  // namespace
}  // namespace engine
