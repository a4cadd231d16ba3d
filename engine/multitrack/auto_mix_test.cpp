#include "engine/multitrack/auto_mix.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <random>

#include "engine/multitrack/envelope.h"
#include "testing/temporary_folder.h"

namespace engine {

namespace {

constexpr double kRate = kWorkingRate;
using Voice = std::vector<float>;  ///< one channel

Voice voiceOf(const QStringList& files, double level) {
  Voice voice;
  for (const QString& file : files) {
    QProcess program;
    program.start(QStringLiteral("ffmpeg"),
                  {"-v", "error", "-i", QStringLiteral("/usr/share/pocketsphinx/test/data/") + file, "-ac",
                   "1", "-ar", "48000", "-f", "f32le", "-"});
    EXPECT_TRUE(program.waitForFinished(60'000));
    const QByteArray bytes = program.readAllStandardOutput();
    EXPECT_FALSE(bytes.isEmpty()) << file.toStdString();
    const auto* const samples = reinterpret_cast<const float*>(bytes.constData());
    voice.insert(voice.end(), samples, samples + size_t(bytes.size()) / sizeof(float));
  }
  double sum = 0;
  for (const float sample : voice) sum += double(sample) * sample;
  const auto factor = float(level / std::sqrt(sum / double(voice.size())));
  for (float& sample : voice) sample *= factor;
  return voice;
}

/// What a microphone across the table hears: later, and with the first reflections of a room.
Voice acrossTheRoom(const Voice& voice, double decibels) {
  Voice heard(voice.size());
  std::mt19937 random(3);
  double sum = 0;
  std::vector<std::pair<size_t, float>> paths = {{size_t(0.004 * kRate), 1.0f}};
  for (int i = 0; i < 24; ++i) {
    const double delay = 0.008 + 0.25 * double(random() % 1000) / 1000;
    paths.emplace_back(size_t(delay * kRate), float((i % 2 ? 0.5 : -0.5) * std::pow(10, -3 * delay / 0.35)));
  }
  for (const auto& [delay, gain] : paths) sum += double(gain) * gain;
  const auto factor = float(std::pow(10, decibels / 20) / std::sqrt(sum));
  for (const auto& [delay, gain] : paths)
    for (size_t i = delay; i < voice.size(); ++i) heard[i] += voice[i - delay] * gain * factor;
  return heard;
}

/// How much of a voice's power is where `counts(second)`, and how much of that is heard.
struct Heard {
  double all = 0;
  double kept = 0;
  double part() const { return kept / all; }
};

class AutoMix : public testing::Test {
 protected:
  AutoMix() {
    // They take turns, and now and then speak at the same time.
    const Voice a = voiceOf({"librivox/sense_and_sensibility_01_austen_64kb-0870.wav",
                             "librivox/sense_and_sensibility_01_austen_64kb-0880.wav",
                             "librivox/sense_and_sensibility_01_austen_64kb-0930.wav"},
                            0.05);
    const Voice b =
        voiceOf({"cards/001.wav", "cards/002.wav", "cards/003.wav", "cards/004.wav", "cards/005.wav"}, 0.05);
    const size_t aHalf = a.size() / 2, bHalf = b.size() / 2;
    add(0, {a.begin(), a.begin() + ptrdiff_t(aHalf)}, 0.5);
    const double bStart = 0.5 + double(aHalf) / kRate - 0.5;
    add(1, {b.begin(), b.begin() + ptrdiff_t(bHalf)}, bStart);
    const double aStart = bStart + double(bHalf) / kRate + 0.8;
    add(0, {a.begin() + ptrdiff_t(aHalf), a.end()}, aStart);
    add(1, {b.begin() + ptrdiff_t(bHalf), b.end()}, aStart + double(a.size() - aHalf) / kRate + 0.6);
    const size_t frames = std::max(voices_[0].size(), voices_[1].size()) + size_t(kRate);
    for (Voice& voice : voices_) voice.resize(frames);
  }

  void add(size_t speaker, const Voice& part, double second) {
    Voice& voice = voices_[speaker];
    const auto start = size_t(second * kRate);
    voice.resize(std::max(voice.size(), start + part.size()));
    for (size_t i = 0; i < part.size(); ++i) voice[start + i] += part[i];
  }

  Microphone record(const QString& id, const Voice& heard, double gain = 1) const {
    std::mt19937 random(uint32_t(qHash(id, 1)));
    std::normal_distribution<float> hiss(0, 0.0001f);
    Voice samples;
    for (const float sample : heard) samples.insert(samples.end(), 2, float(gain) * (sample + hiss(random)));
    std::vector<uint8_t> bytes(samples.size() * 3 + 2);
    packSamples(samples.data(), samples.size(), 3, bytes.data());
    const std::filesystem::path path = folder_.path(id).toStdString();
    File file = File::create(path);
    const WavHeader header = makeWavHeader({}, heard.size());
    file.write(header.data(), header.size(), 0);
    file.write(bytes.data(), samples.size() * 3, header.size());
    return {id, 0, std::make_shared<const WavReader>(path)};
  }

  /// Both microphones, each with the other voice that much quieter.
  std::vector<Microphone> recordBoth(double bleedDb, double firstGain = 1) const {
    std::vector<Microphone> microphones;
    for (size_t i = 0; i < 2; ++i) {
      Voice heard = acrossTheRoom(voices_[1 - i], bleedDb);
      for (size_t k = 0; k < heard.size(); ++k) heard[k] += voices_[i][k];
      microphones.push_back(record(i == 0 ? "a" : "b", heard, i == 0 ? firstGain : 1));
    }
    return microphones;
  }

  static double powerAt(const Voice& voice, size_t block) {
    double sum = 0;
    for (size_t i = block * 480; i < (block + 1) * 480 && i < voice.size(); ++i)
      sum += double(voice[i]) * voice[i];
    return sum;
  }
  /// Whether a voice rests, with some room around what it says.
  static bool rests(const Voice& voice, size_t block) {
    for (size_t i = block - std::min<size_t>(block, 60); i < block + 60; ++i)
      if (powerAt(voice, i) > 480 * 1e-6) return false;
    return true;
  }

  /// The part of its own voice that a microphone keeps, and the part of the other's that it turns down.
  std::pair<double, double> result(size_t microphone, const VolumePoints& points) const {
    Heard own, bleed;
    Envelope envelope(points);
    const Voice &voice = voices_[microphone], &other = voices_[1 - microphone];
    for (size_t block = 0; block < voice.size() / 480; ++block) {
      const double gain = envelope.at((double(block) + 0.5) / 100);
      const double power = powerAt(voice, block);
      own.all += power;
      own.kept += power * gain;
      if (!rests(voice, block)) continue;
      bleed.all += powerAt(other, block);
      bleed.kept += powerAt(other, block) * gain;
    }
    return {own.part(), 1 - bleed.part()};
  }

  const TemporaryFolder folder_;
  std::array<Voice, 2> voices_;
};

TEST_F(AutoMix, KeepsEachVoiceAtItsOwnMicrophone) {
  struct Case {
    double bleedDb, gain, kept, turnedDown;
  };
  for (const Case& tried : {Case{-18, 1, 0.995, 0.9}, Case{-12, 1, 0.995, 0.9}, Case{-6, 1, 0.995, 0.9},
                            Case{-12, 5.6, 0.995, 0.85}}) {
    Job job;
    const auto changes = autoMix(recordBoth(tried.bleedDb, tried.gain), {}, job);
    for (size_t i = 0; i < 2; ++i) {
      const auto [kept, turnedDown] = result(i, changes[i].second);
      EXPECT_GE(kept, tried.kept) << tried.bleedDb << " dB, gain " << tried.gain << ", microphone " << i;
      EXPECT_GE(turnedDown, tried.turnedDown)
          << tried.bleedDb << " dB, gain " << tried.gain << ", microphone " << i;
    }
  }
}

TEST_F(AutoMix, ASilentGuestAndATrackImportedTwiceDoNoHarm) {
  std::vector<Microphone> microphones = recordBoth(-12);
  microphones.push_back(record("silent", Voice(voices_[0].size())));
  microphones.push_back(microphones[0]);
  Job job;
  const auto changes = autoMix(microphones, {}, job);
  EXPECT_GE(result(0, changes[0].second).first, 0.995);
  EXPECT_GE(result(1, changes[1].second).first, 0.995);
  EXPECT_GE(result(1, changes[1].second).second, 0.9);
}

TEST_F(AutoMix, OnlyAReactionAmidAnothersSpeechIsDropped) {
  const Voice& speaker = voices_[0];
  Voice listener(speaker.size());
  const auto say = [&](double second) {
    for (size_t i = 0; i < size_t(0.4 * kRate); ++i)
      listener[size_t(second * kRate) + i] = 0.1f * float(std::sin(double(i) * 2 * M_PI * 300 / kRate));
  };
  const double lone = double(speaker.size()) / kRate - 0.7;
  say(4);
  say(lone);
  const std::vector<Microphone> microphones = {record("a", speaker), record("b", listener)};
  const auto gainsAt = [&](bool drops) {
    Job job;
    const auto changes = autoMix(microphones, {0.1f, drops}, job);
    Envelope envelope(changes[1].second);
    return std::array{envelope.at(4.2), envelope.at(8), envelope.at(lone + 0.2)};
  };
  EXPECT_EQ(gainsAt(false), (std::array{1.0, double(0.1f), 1.0}));
  EXPECT_EQ(gainsAt(true), (std::array{double(0.1f), double(0.1f), 1.0}));
}

}  // namespace

}  // namespace engine
