/*
 * Plays a mix of three steady tones block by block, puts a changed mix in its place before each
 * block, and measures how far the sound jumps from one frame to the next. The files and the rack
 * with the compressor are made once; gains, offsets, volume points and the choice of parts change.
 * Jumps inside a block and at the seam between two blocks are kept apart, since a new mix arrives
 * at the seam.
 */
#include "engine/multitrack/mix_sound.h"

#include <gtest/gtest.h>

#include <random>

#include "engine/playback/sound_feed.h"
#include "testing/built_file.h"
#include "testing/temporary_folder.h"

namespace engine {

namespace {

TEST(MixSound, ChangesWhileItPlaysGlideWithoutAClick) {
  const TemporaryFolder folder;
  std::vector<MixSound::Part> parts;
  for (const double hertz : {110.0, 173.0, 217.0}) {
    constexpr uint64_t kFrames = 5 * kWorkingRate;
    std::vector<float> samples;
    for (uint64_t i = 0; i < kFrames; ++i)
      samples.insert(samples.end(), 2, 0.1f * float(std::sin(2 * M_PI * hertz * double(i) / kWorkingRate)));
    std::string bytes(samples.size() * 3 + 2, 0);
    packSamples(samples.data(), samples.size(), 3, reinterpret_cast<uint8_t*>(bytes.data()));
    const WavHeader header = makeWavHeader({}, kFrames);
    const std::filesystem::path path = folder.path(QString::number(hertz)).toStdString();
    replaceFile(path, std::string(header.begin(), header.end()) + bytes);
    parts.push_back({{.id = "a", .frames = kFrames}, std::make_shared<const WavReader>(path)});
  }
  const auto effects = std::make_shared<EffectRack>();
  effects->loadCompressor(builtFile("VST3/Marlisk.vst3").toStdString());

  SoundFeed feed(effects);
  feed.start(std::make_shared<const MixSound>(parts, 10 * kWorkingRate), kWorkingRate, 1);
  std::mt19937 random(1);
  float last = 0, steepest = 0, steepestBetweenBlocks = 0;
  for (int i = 0; i < 300; ++i) {
    Track& track = parts[random() % parts.size()].track;
    track.gain = float(random() % 3);
    track.offset = double(random() % 100) / 100;
    track.points = std::make_shared<const VolumePoints>(VolumePoints{{0, double(random() % 3)}, {5, 1}});
    std::vector<MixSound::Part> heard = parts;
    // Every seventh round one part is missing, and as 7 % 3 is 1 it is another one each time: part
    // 0 in round 0, part 1 in round 7, part 2 in round 14. The next round brings it back.
    if (i % 7 == 0) heard.erase(heard.begin() + i % 3);
    feed.change(std::make_shared<const MixSound>(heard, 10 * kWorkingRate));
    PlaybackBlock block;
    feed.next(block);
    for (size_t k = 0; k < block.samples.size(); k += 2) {
      float& known = k == 0 ? steepestBetweenBlocks : steepest;
      if (i > 0 || k > 0) known = std::max(known, std::abs(block.samples[k] - last));
      last = block.samples[k];
    }
  }
  // Silence would pass the other two checks, so this one makes sure that there was sound to
  // measure.
  EXPECT_GT(steepest, 0.005);
  EXPECT_LE(steepestBetweenBlocks, steepest);
  EXPECT_LT(steepest, 0.05) << "all tones at their loudest rise by 0.033 in a frame, and fades add a little";
}

}  // namespace

}  // namespace engine
