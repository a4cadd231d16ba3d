/*
 * Checks where the level of separated music begins and ends, and what counts as one piece of it or
 * one stretch of speech. The first test writes noise to a sound file, lays words and music over it
 * through an Editor, and compares what EditSound gives with the recording, window by window. The
 * other two read no samples: they only look at the stretches that come out.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <random>

#include "engine/edit/sound/edit_sound.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

struct Times {
  double from = 0;
  double to = 0;

  // The end is left out, so stretches that follow each other share no moment.
  bool contains(double second) const { return from <= second && second < to; }
  PlaceRange in(uint32_t source) const {
    return {placeIn(source, frameAt(from)), placeIn(source, frameAt(to))};
  }
};

/// A room in which something is heard now and then.
std::shared_ptr<const WavReader> noise(const TemporaryFolder& folder, const std::vector<Times>& heard,
                                       double seconds) {
  const std::filesystem::path path = folder.path(QStringLiteral("noise.wav")).toStdString();
  const uint64_t frames = frameAt(seconds);
  const WavHeader header = makeWavHeader({}, frames);
  std::string bytes(header.begin(), header.end());
  // Seeded the same way each time, so every run hears the same noise.
  std::minstd_rand random;
  for (uint64_t frame = 0; frame < frames; ++frame) {
    const bool isHeard =
        std::ranges::any_of(heard, [&](const Times& times) { return times.contains(secondsOf(frame)); });
    // Out of 2^23, so an eighth of full scale against a 2048th, about 48 dB less. That is quiet
    // enough to pass for a pause beside the music, but not zero, so that levelOf() has a power to
    // divide by.
    const int32_t loudest = isHeard ? 1 << 20 : 1 << 12;
    const int32_t sample = int32_t(random() % uint32_t(2 * loudest)) - loudest;
    // The lower three bytes of a little-endian number are the 24-bit sample; the values are small
    // enough to keep their sign. Both channels get the same.
    for (int channel = 0; channel < 2; ++channel) bytes.append(reinterpret_cast<const char*>(&sample), 3);
  }
  replaceFile(path, bytes);
  return std::make_shared<WavReader>(path);
}

/// How much louder or quieter a stretch of an edit is than it was recorded, in decibels.
double levelOf(const EditSound& edit, const WavReader& sound, uint64_t frame, size_t frames) {
  std::vector<float> recorded(frames * 2), heard(frames * 2);
  sound.readSamples(recorded.data(), frame, frames);
  edit.read(int64_t(frame), frames, heard.data());
  const auto powerOf = [](const std::vector<float>& samples) {
    return std::inner_product(samples.begin(), samples.end(), samples.begin(), 0.0);
  };
  // Of powers, hence 10 and not 20: samples at a tenth have a hundredth of the power, which is -20
  // dB.
  return 10 * std::log10(powerOf(heard) / powerOf(recorded));
}

/// A voice, a piece of music, a short word, another piece and a voice again. By ear, the music goes on under
/// the word.
TEST(MusicEdges, APieceIsQuietFromOneEndToTheOtherAndAWordBesideItAsItWas) {
  struct Case {
    const char* word;
    double pause;             ///< on both sides of it
    double written;           ///< so much of it stands in the text
    double touchedMusic = 0;  ///< in which the level comes and goes
  };
  // The word lasts 0.6 s in each case. Only where it touches the music is there no pause for the
  // level to change in, so 0.3 s of the music itself are allowed for that.
  for (const auto& [name, pause, written, touched] : {Case{"in a pause", 0.5, 0.6},
                                                      {"that touches the music", 0, 0.6, 0.3},
                                                      {"that the text lacks", 0.5, 0},
                                                      {"that ends too early in the text", 0.5, 0.2}}) {
    SCOPED_TRACE(name);
    // With a pause of 0.5 s: voice 0 to 2, music 2.5 to 6.5, word 7 to 7.6, music 8.1 to 12.1,
    // voice 12.6 to 14.6.
    const Times before = {0, 2}, piece = {2.5, 6.5}, word = {piece.to + pause, piece.to + pause + 0.6},
                other = {word.to + pause, word.to + pause + 4}, after = {other.to + 0.5, other.to + 2.5};
    const TemporaryFolder folder;
    const auto sound = noise(folder, {before, piece, word, other, after}, after.to);
    auto material = std::make_shared<Material>();
    const uint32_t source = material->addSource({.frames = sound->frames(), .sound = sound});
    std::vector<Unit> units;
    double end = 0;
    const auto add = [&](double to, uint16_t flags) {
      // Each unit begins where the last one ended, so the edit has no gap against the recording. A
      // word that the text lacks comes out empty and is left out; the silence after it then covers
      // its sound.
      const PlaceRange place = Times{std::exchange(end, to), to}.in(source);
      if (place.frames() == 0) return;
      units.push_back(material->addUnit({.source = source,
                                         .start = uint32_t(place.start - placeIn(source, 0)),
                                         .frames = uint32_t(place.frames()),
                                         .text = flags ? uint32_t(place.frames()) : 0,
                                         .flags = flags}));
    };
    // The silence up to a word, then the word as far as it is written.
    for (const Times& text : {before, {word.from, word.from + written}, after}) {
      add(text.from, kSilence);
      add(text.to, 0);
    }
    Editor editor(material, EditList::of(units));
    const PlaceRange music = Times{piece.from, other.to}.in(source);
    // The stretches in which music plays alone reach up to 0.3 s into the pause, but not into the
    // word: with no pause there is nothing to add.
    const double late = std::min(0.3, pause);  // Its ends aren't heard exactly.
    const std::array alone = {Times{piece.from, piece.to + late}.in(source),
                              Times{other.from - late, other.to}.in(source)};
    // Somebody may have heard less of it before.
    const PlaceRange less = Times{piece.from + 0.2, piece.to - 0.2}.in(source);
    // First a shorter piece, then all of it, so the second round has to replace what the first one
    // left behind.
    for (const auto& [whole, parts] : {std::pair{less, std::span(&less, 1)}, {music, std::span(alone)}}) {
      editor.setMusic(source, {&whole, 1}, parts);
      ASSERT_EQ(editor.separateMusic({&whole, 1}), 1u);
    }
    // The stretch runs across the word between the pieces, too, which nevertheless has to stay at
    // 0 dB below.
    editor.changeMix([&](Mix& mix) { setLevel(mix.levels.music, {&music, 1}, -20); });

    const EditSound edit(editor.snapshot());
    constexpr uint64_t kWindow = kWorkingRate / 50;
    double last = 0;
    for (uint64_t frame = 0; frame + kWindow <= edit.frames(); frame += kWindow) {
      // The middle of a window of 20 ms decides which stretch it belongs to. Windows in the pauses
      // and in the touched music are only checked for jumps.
      const double level = levelOf(edit, *sound, frame, kWindow), middle = secondsOf(frame + kWindow / 2);
      if (before.contains(middle) || word.contains(middle) || after.contains(middle))
        ASSERT_NEAR(level, 0, 0.1) << middle;
      if (Times{piece.from, piece.to - touched}.contains(middle) ||
          Times{other.from + touched, other.to}.contains(middle))
        ASSERT_NEAR(level, -20, 0.1) << middle;
      // At most 3 dB from one window to the next, so the 20 dB need at least 7 windows, or 140 ms.
      // The first is compared with 0 dB, as the edit begins with a voice.
      ASSERT_NEAR(level, last, 3) << "a jump at " << middle;
      last = level;
    }
  }
}

TEST(MusicEdges, MusicThatAVoiceDrownsForAWhileIsOnePiece) {
  // On either side of the 20 s that joinMusic() lets be lost between two pieces: music to 30 s and
  // from 46 s is one clip, music to 30 s and from 55 s is two.
  for (const auto& [pause, pieces] : {std::pair{16.0, 1u}, {25.0, 2u}}) {
    auto material = std::make_shared<Material>();
    // Without a sound: only the lengths matter here.
    const uint32_t source = material->addSource({.frames = frameAt(90)});
    const uint32_t text = material->textNumber(QStringLiteral("words"));
    Editor editor(material, EditList::of(std::vector{material->addUnit(
                                {.source = source, .frames = uint32_t(frameAt(90)), .text = text})}));
    const std::array music = {Times{0, 30}.in(source), Times{30 + pause, 90}.in(source)};
    // No stretch is given in which the music plays alone, as one text lies over all 90 s.
    editor.setMusic(source, music, {});
    editor.separateMusic(music);
    EXPECT_EQ(editor.state().parts->clips.all().size(), pieces) << pause;
  }
}

TEST(SpokenWords, AreOneUntilAPauseOrAHesitation) {
  Material material;
  const uint32_t source = material.addSource({.frames = 400});
  std::vector<Unit> units;
  for (const char* text : {"\"Hello,", "world!\"", "um,", "And\u2026"}) {
    // Four words end to end, 100 frames each, so no pause parts them.
    units.push_back(material.addUnit({.source = source,
                                      .start = uint32_t(units.size()) * 100,
                                      .frames = 100,
                                      .text = material.textNumber(QString::fromUtf8(text))}));
  }
  const PlaceRange hello = {placeIn(source, 0), placeIn(source, 200)},
                   last = {placeIn(source, 300), placeIn(source, 400)};
  // The first two make one stretch from 0 to 200 in spite of their quotation and punctuation
  // marks. The hesitation from 200 to 300 is left out, comma and all, and so the last word stands
  // by itself.
  EXPECT_EQ(spokenIn(EditList::of(units), material).all(),
            (std::vector<MarkedStretches::Stretch>{{hello}, {last}}));
}

}  // namespace
}  // namespace engine
