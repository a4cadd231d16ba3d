/*
 * Stages a talk between two speakers from recorded sentences, lets each microphone hear the other
 * voice too, and checks which microphone the mix leaves up and whose turn it reports. The
 * fixture's constructor lays out the clean voices and notes the seconds of each turn. Tests turn
 * these into WAV files with record() or recordBoth(), run the mixing code on them, and measure the
 * outcome against the clean voices and noted turns, so both have to stay as the constructor left
 * them.
 */
#include "engine/multitrack/auto_mix.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <random>
#include <set>

#include "engine/multitrack/envelope.h"
#include "engine/multitrack/multitrack.h"
#include "testing/built_file.h"
#include "testing/temporary_folder.h"

namespace engine {

namespace {

constexpr double kRate = kWorkingRate;
using Voice = std::vector<float>;  ///< one channel

/// What somebody says in a file of the test data, at a level of 0.05, without the rest around it.
Voice sentence(const QString& file) {
  QProcess program;
  program.start(QStringLiteral("ffmpeg"),
                {"-v", "error", "-i", QStringLiteral("/usr/share/pocketsphinx/test/data/") + file, "-ac", "1",
                 "-ar", "48000", "-f", "f32le", "-"});
  EXPECT_TRUE(program.waitForFinished(60'000));
  const QByteArray bytes = program.readAllStandardOutput();
  EXPECT_FALSE(bytes.isEmpty()) << file.toStdString();
  const auto* const samples = reinterpret_cast<const float*>(bytes.constData());
  Voice voice(samples, samples + size_t(bytes.size()) / sizeof(float));
  double sum = 0;
  for (const float sample : voice) sum += double(sample) * sample;
  // Scaling comes before trimming, so that the threshold of 0.01 lies about 14 dB below the file's
  // level of 0.05, however loud the recording was.
  const auto factor = float(0.05 / std::sqrt(sum / double(voice.size())));
  for (float& sample : voice) sample *= factor;
  const auto isHeard = [](float sample) { return std::abs(sample) > 0.01f; };
  // base() of the reverse search points just behind the last heard sample, so that sample stays.
  voice.erase(std::find_if(voice.rbegin(), voice.rend(), isHeard).base(), voice.end());
  voice.erase(voice.begin(), std::ranges::find_if(voice, isHeard));
  return voice;
}

/// What a microphone across the table hears: later, and with the echoes of a room that fade by 60 dB in 0.4
/// s.
Voice acrossTheRoom(const Voice& voice) {
  // The fixed seed gives the same room in each run.
  std::mt19937 random(3);
  std::vector<std::pair<size_t, float>> paths = {{size_t(0.004 * kRate), 1.0f}};
  for (int i = 6; i < 400; ++i) {
    const double delay = i / 1000.0 + double(random() % 1000) / 1e6;
    // One echo starts in each millisecond from 6 to 399, with a random sign. At 0.2 s the factor
    // is 10^-1.5, which leaves 0.0032 of the initial 0.1.
    paths.emplace_back(size_t(delay * kRate),
                       float((random() % 2 ? 0.1 : -0.1) * std::pow(10, -3 * delay / 0.4)));
  }
  double sum = 0;
  for (const auto& [delay, gain] : paths) sum += double(gain) * gain;
  // The squares of the gains add up to 1, so the room hardly changes the power of a voice, and the
  // bleed that recordBoth() applies sets its level.
  const auto factor = float(1 / std::sqrt(sum));
  Voice heard(voice.size());
  for (const auto& [delay, gain] : paths)
    for (size_t i = delay; i < voice.size(); ++i) heard[i] += voice[i - delay] * gain * factor;
  return heard;
}

/// The power of a voice, and how much of it is heard.
struct Heard {
  double all = 0;
  double kept = 0;

  void add(double power, double gain) {
    all += power;
    // Power goes with the square of the gain: at a gain of 0.5 a quarter is kept.
    kept += power * gain * gain;
  }
  double part() const { return kept / all; }
};

class AutoMix : public testing::Test {
 protected:
  AutoMix() {
    // They take turns, and interrupt each other for a second.
    const QString a = QStringLiteral("librivox/sense_and_sensibility_01_austen_64kb-%1.wav");
    const QString b = QStringLiteral("cards/%1.wav");
    say(0, 0.5, {a.arg("0870")});
    say(1, -1, {b.arg("001"), b.arg("002")});
    say(0, 0.7, {a.arg("0880"), a.arg("0890")});
    say(1, 0.7, {b.arg("003"), b.arg("004")});
    say(0, -1, {a.arg("0920"), a.arg("0930")});
    say(1, -1, {b.arg("005")});
    // Both voices get the same length, which recordBoth() relies on when it adds them by index. It
    // also leaves a silent second after the last turn.
    for (Voice& voice : voices_) voice.resize(size_t((end_ + 1) * kRate));
  }

  /// Goes on `pause` seconds after the turn before.
  void say(size_t speaker, double pause, const QStringList& files) {
    const double start = end_ + pause;
    Voice& voice = voices_[speaker];
    // Fills the time since this speaker's last turn with silence. That turn must end before
    // `start`, or the resize would cut it off; a negative pause therefore only suits a change of
    // speaker.
    voice.resize(size_t(start * kRate));
    for (const QString& file : files) {
      const Voice said = sentence(file);
      voice.insert(voice.end(), said.begin(), said.end());
      if (file != files.back()) voice.resize(voice.size() + size_t(0.2 * kRate));
    }
    end_ = double(voice.size()) / kRate;
    turns_[speaker].emplace_back(start, end_);
  }

  // Writes a stereo file of 24 bits named after the id, with the same samples on both channels.
  // The hiss is seeded by the id, so microphones differ in it but repeat it in each run. The gain
  // raises the hiss along with the voice, as a preamplifier would.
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
  std::vector<Microphone> recordBoth(double bleedDb, double firstGain = 1) {
    const auto bleed = float(std::pow(10, bleedDb / 20));
    std::vector<Microphone> microphones;
    for (size_t i = 0; i < 2; ++i) {
      Voice& other = across_[1 - i];
      // Computed once per voice and then kept, as adding up some 400 paths for each sample is slow
      // and a test may record at several levels.
      if (other.empty()) other = acrossTheRoom(voices_[1 - i]);
      Voice heard = voices_[i];
      for (size_t k = 0; k < heard.size(); ++k) heard[k] += other[k] * bleed;
      microphones.push_back(record(i == 0 ? "a" : "b", heard, i == 0 ? firstGain : 1));
    }
    return microphones;
  }

  // Blocks have 480 frames, 10 ms at 48 kHz; what lies behind the end counts as silence.
  static double powerAt(const Voice& voice, size_t block) {
    double sum = 0;
    for (size_t i = block * 480; i < (block + 1) * 480 && i < voice.size(); ++i)
      sum += double(voice[i]) * voice[i];
    return sum;
  }
  /// Whether a microphone is meant to be down: its fades around a turn are over.
  bool rests(size_t microphone, double second) const {
    // A turn from 5 to 8 s keeps its microphone from resting between 4.8 and 8.3 s, which leaves
    // room for fading in before it and out after it.
    return std::ranges::none_of(turns_[microphone], [&](const auto& turn) {
      return second > turn.first - 0.2 && second < turn.second + 0.3;
    });
  }

  /// The part of its own voice that a microphone keeps, and the part of the other's that it turns down.
  std::pair<double, double> result(size_t microphone, const VolumePoints& points) const {
    Heard own, bleed;
    Envelope envelope(points);
    const Voice &voice = voices_[microphone], &other = voices_[1 - microphone];
    for (size_t block = 0; block < voice.size() / 480; ++block) {
      // The middle of the block stands for all of it: block 0 is judged at 0.005 s.
      const double second = (double(block) + 0.5) / 100;
      const double gain = envelope.at(second);
      own.add(powerAt(voice, block), gain);
      // Counts only while the microphone should be down. When both speak at once, the other voice
      // is bound to come through, and that is no error.
      if (rests(microphone, second)) bleed.add(powerAt(other, block), gain);
    }
    return {own.part(), 1 - bleed.part()};
  }

  const TemporaryFolder folder_;
  std::array<Voice, 2> voices_;
  std::array<Voice, 2> across_;  ///< the same, as the other microphone hears them
  std::array<std::vector<std::pair<double, double>>, 2> turns_;  ///< from and to which second
  double end_ = 0;
};

TEST_F(AutoMix, KeepsEachVoiceAtItsOwnMicrophone) {
  struct Case {
    double bleedDb, gain, kept, turnedDown;
  };
  // In the last case the first microphone is 5.6 times as loud. The other voice reaches it at 0.25
  // * 5.6 = 1.4 times the level at its own microphone, so comparing loudness alone would pick the
  // wrong one.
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

TEST_F(AutoMix, TheMixTellsWhoseTurnItIs) {
  Multitrack session;
  session.loadCompressor(builtFile("VST3/Marlisk.vst3").toStdString());
  // record() has named each file after its microphone's id, which is how the sound is found again
  // here.
  for (const Microphone& microphone : recordBoth(-12, 2)) {
    const std::filesystem::path sound = folder_.path(microphone.id).toStdString();
    session.attach(microphone.id, microphone.id, sound, sound, *session.startJob(Multitrack::Work::Import));
  }
  const QString mix = folder_.path("mix.wav");
  session.render(mix.toStdString(), *session.startJob(Multitrack::Work::Render));
  EXPECT_EQ(WavReader(mix.toStdString()).frames(), voices_[0].size());

  const std::vector<MicrophoneTurn> turns = microphoneTurnsIn(mix);
  double all = 0, right = 0;
  for (size_t speaker = 0; speaker < 2; ++speaker)
    for (const auto& [start, end] : turns_[speaker])
      for (double second = start; second < end; second += 0.01) {
        // While both speak, either answer could be right, so these moments are left out.
        if (!rests(1 - speaker, second)) continue;
        // Finds the first turn that ends after this moment; a turn that ends exactly then is over.
        // The search needs turns in the order of their ends.
        const auto turn = std::ranges::upper_bound(turns, quint32(second * 1000), {}, &MicrophoneTurn::end);
        right += turn != turns.end() && turn->microphone == speaker;
        ++all;
      }
  EXPECT_GE(right, 0.98 * all);
}

TEST_F(AutoMix, FilesThatFollowOneAnotherAreOneMicrophones) {
  const auto part = [&](size_t voice, double offset) {
    const QString id = QString::number(voice);
    return MixSound::Part{{.id = id, .frames = voices_[voice].size(), .offset = offset},
                          record(id, voices_[voice]).sound};
  };
  // Rounded down to whole seconds, the second file starts less than a second before the first one
  // ends. That overlap falls into the silence the constructor put at the end.
  const double next = std::floor(double(voices_[0].size()) / kRate);
  const auto microphones = [](const std::vector<MixSound::Part>& parts) {
    Job job;
    std::set<quint32> found;
    for (const MicrophoneTurn& turn : microphoneTurns(parts, job)) found.insert(turn.microphone);
    return found;
  };
  EXPECT_EQ(microphones({part(0, 0), part(1, next)}), (std::set<quint32>{0}));
  // Four files make two microphones, numbered 0 and 1 and not by the files' places in the list.
  EXPECT_EQ(microphones({part(0, 0), part(0, next), part(1, 0), part(1, next)}), (std::set<quint32>{0, 1}));
}

TEST_F(AutoMix, ASilentGuestAndATrackImportedTwiceDoNoHarm) {
  std::vector<Microphone> microphones = recordBoth(-12);
  microphones.push_back(record("silent", Voice(voices_[0].size())));
  // The copy shares its id and sound with the first microphone. If it took turns away from the
  // original, the part kept there would fall below the limit.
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
  // The first speaker has finished by then, so this sound of 0.4 s is just as short as the one at
  // 4 s but stands alone. It ends 0.3 s before the recording does.
  const double lone = double(speaker.size()) / kRate - 0.7;
  say(4);
  say(lone);
  const std::vector<Microphone> microphones = {record("a", speaker), record("b", listener)};
  const auto gainsAt = [&](bool drops) {
    Job job;
    const auto changes = autoMix(microphones, {0.1f, drops}, job);
    Envelope envelope(changes[1].second);
    // Looks into the middle of each sound, away from the fades, and at 8 s, where the listener is
    // silent.
    return std::array{envelope.at(4.2), envelope.at(8), envelope.at(lone + 0.2)};
  };
  // The gains are compared exactly, hence double(0.1f), which differs from 0.1.
  EXPECT_EQ(gainsAt(false), (std::array{1.0, double(0.1f), 1.0}));
  EXPECT_EQ(gainsAt(true), (std::array{double(0.1f), double(0.1f), 1.0}));
}

}  // namespace

}  // namespace engine
