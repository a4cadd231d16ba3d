/*
 * Builds recordings from a transcript with makeEditor and checks where a speaker's turn and a
 * paragraph begin. The first test writes a real sound file, since a turn is moved ahead of its
 * first word only where the source has sound to measure. It then raises one speaker's level and
 * compares what is heard with what was recorded, which shows whose silence is whose. The second
 * needs no sound, only the times and texts of the words.
 */
#include "engine/project/recording.h"

#include <gtest/gtest.h>

#include <cmath>

#include "engine/edit/sound/edit_sound.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

// The time counts from the start of the sound, not from the moment before, so moments must be
// given in ascending order.
struct Moment {
  double until = 0;  ///< seconds
  float amplitude = 0;
};

// A factor of 100 lies between them, which is 40 dB.
constexpr float kVoice = 0.1f, kRoom = 0.001f;

/// A hum of these loudnesses.
Source soundOf(const std::vector<Moment>& moments, const std::filesystem::path& path) {
  // The sign changes every 200 samples, that is 100 frames of two channels. No sample is 0, so
  // each can be divided by later.
  std::vector<float> samples;
  for (const Moment& moment : moments)
    while (double(samples.size()) < moment.until * kWorkingRate * kWorkingChannels)
      samples.push_back(samples.size() / 200 % 2 == 0 ? moment.amplitude : -moment.amplitude);
  // Three bytes for each sample and two to spare, which are cut off again so that the file is as
  // long as its header tells.
  std::string bytes(samples.size() * 3 + 2, 0);
  packSamples(samples.data(), samples.size(), 3, reinterpret_cast<uint8_t*>(bytes.data()));
  bytes.resize(samples.size() * 3);
  const uint64_t frames = samples.size() / kWorkingChannels;
  const WavHeader header = makeWavHeader({}, frames);
  replaceFile(path, std::string(header.begin(), header.end()) + bytes);
  return {.id = QStringLiteral("r"), .frames = frames, .sound = std::make_shared<WavReader>(path)};
}

}  // namespace

TEST(Recording, ASpeakersLevelReachesWhatIsSaidBeforeTheFirstWordThatWasRecognised) {
  const TemporaryFolder folder;
  const Transcript talk = {
      .language = QStringLiteral("en"),
      .duration = 3000,
      .speakers = {QStringLiteral("a"), QStringLiteral("b")},
      .words = {{QStringLiteral("Yes."), 0, 1000, 0}, {QStringLiteral("As"), 2600, 3000, 1}}};
  struct Case {
    const char* what;
    std::vector<Moment> pause;
    double turn;  ///< From here on the second speaker is heard.
  };
  const Case cases[] = {
      {"only the room", {{2.6, kRoom}}, 2.6},
      {"a word that was missed", {{2.2, kRoom}, {2.6, kVoice}}, 2.2},
      {"two of them", {{2, kRoom}, {2.2, kVoice}, {2.3, kRoom}, {2.55, kVoice}, {2.6, kRoom}}, 2},
      {"one of the first speaker's, too", {{1.4, kVoice}, {2.2, kRoom}, {2.6, kVoice}}, 2.2},
      {"a word in the middle", {{1.5, kRoom}, {1.9, kVoice}, {2.6, kRoom}}, 2.6},
      {"music", {{2.6, kVoice / 2}}, 2.6},
  };
  // The pause lies between 1 and 2.6 seconds, and its longest rest decides. With two missed words
  // that is the rest from 1 to 2; the later ones are shorter. Music of one loudness is either all
  // rest or all voice, and both lead to the recognised word.
  for (const Case& each : cases) {
    std::vector<Moment> moments = {{1, kVoice}};
    moments.insert(moments.end(), each.pause.begin(), each.pause.end());
    moments.push_back({3, kVoice});
    const Source source = soundOf(moments, folder.path(QStringLiteral("r.wav")).toStdString());
    Editor editor = makeEditor(source, talk);
    // A turn that begins earlier splits the pause into a silence for each speaker, which makes
    // four units instead of three.
    EXPECT_EQ(editor.list().size(), each.turn < 2.6 ? 4u : 3u) << each.what;
    // Speakers are numbered from 1, so this raises the first one, by 6 dB.
    editor.changeMix([](Mix& mix) { mix.speakerDb[1] = 6; });
    std::vector<float> recorded(source.frames * 2), heard(recorded.size());
    source.sound->readSamples(recorded.data(), 0, source.frames);
    EditSound(editor.snapshot()).read(0, source.frames, heard.data());
    const auto levelAt = [&](double second) {
      const auto sample = size_t(second * kWorkingRate) * 2;
      return 20 * std::log10(heard[sample] / recorded[sample]);
    };
    // The last 0.4 seconds before the turn are left out, as the level passes from 6 to 0 dB there.
    for (double second = 0.1; second < each.turn - 0.4; second += 0.01)
      ASSERT_NEAR(levelAt(second), 6, 0.1) << each.what << ' ' << second;
    for (double second = each.turn; second < 3; second += 0.01)
      ASSERT_NEAR(levelAt(second), 0, 0.1) << each.what << ' ' << second;
    // That passage has to be gradual: a jump of 6 dB would exceed the 1 dB allowed within 30 ms.
    for (double second = 0.1; second < 2.9; second += 0.01)
      ASSERT_LT(std::abs(levelAt(second + 0.03) - levelAt(second)), 1) << each.what << ' ' << second;
  }
}

TEST(Recording, ALongPauseBeginsAParagraphOnlyBetweenSentences) {
  const auto paragraphsOf = [](std::initializer_list<const char*> texts) {
    Transcript talk = {
        .language = QStringLiteral("en"), .duration = 60'000, .speakers = {QStringLiteral("a")}};
    for (const char* text : texts) {
      // Leaves 2.5 seconds between words, more than the two that a paragraph needs, so that only
      // the texts decide.
      const qint64 start = talk.words.size() * 3000;
      talk.words.append({QString::fromLatin1(text), start, start + 500});
    }
    const Editor editor = makeEditor({.id = QStringLiteral("r"), .frames = 60 * kWorkingRate}, talk);
    std::vector<uint32_t> words;
    for (uint32_t i = 0, word = 0; i < editor.list().size(); i++) {
      if (editor.list()[i].is(kSilence)) continue;
      if (editor.list()[i].is(kParagraphStart)) words.push_back(word);
      word++;
    }
    return words;
  };
  // The first word begins a paragraph as the start of a turn, "Come" because a sentence ended
  // before it. Where no word ends a sentence, each long pause counts.
  EXPECT_EQ(paragraphsOf({"A", "rat,", "a", "hybrid.", "Come"}), (std::vector<uint32_t>{0, 4}));
  EXPECT_EQ(paragraphsOf({"without", "signs"}), (std::vector<uint32_t>{0, 1}));
}

}  // namespace engine
