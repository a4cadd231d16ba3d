// What is heard with effects is what an export holds, whatever part of it is asked for.
#include <gtest/gtest.h>
#include <sys/resource.h>

#include <QDir>
#include <QProcess>
#include <cmath>
#include <csignal>
#include <semaphore>
#include <thread>

#include "engine/export/audio_export.h"
#include "engine/playback/player.h"
#include "engine/playback/sound_feed.h"
#include "engine/project/project.h"
#include "engine/project/sound_file.h"
#include "testing/built_file.h"
#include "testing/temporary_folder.h"
#include "vst_host/effect.h"

namespace engine {
namespace {

// Told of no display, the framework of the effects takes the first one: maybe another test's.
[[maybe_unused]] const bool noDisplay = qputenv("DISPLAY", "none");

using Samples = std::vector<float>;

// The order counts: reference() gives the first the exciter's settings and the second the
// compressor's.
std::vector<std::filesystem::path> bundles() {
  return {builtFile("VST3/Brivel.vst3").toStdString(), builtFile("VST3/Marlisk.vst3").toStdString()};
}

// The floor turns a difference of 0 into -180 dB instead of minus infinity.
double decibels(double value) { return 20 * std::log10(std::max(value, 1e-9)); }

/// The worst difference, in dBFS, of some frames from those of another sound.
double difference(const Samples& a, size_t from, const Samples& b, size_t at, size_t frames) {
  // Looks at both channels. at() throws where a sound is too short, so a missing end can't pass as
  // equal.
  double worst = 0;
  for (size_t i = 0; i < frames * 2; ++i)
    worst = std::max(worst, double(std::abs(a.at(from * 2 + i) - b.at(at * 2 + i))));
  return decibels(worst);
}

// Sends the same edit three ways: heard() pulls it through a SoundFeed, exported() writes a file
// and reads it back, and reference() runs the plain sound through the effects by hand. All of them
// give interleaved stereo, which difference() compares frame by frame.
class Journey : public testing::Test {
 protected:
  Journey() {
    rack_->beginLoading();
    rack_->load(bundles());
  }

  uint32_t addVoice(Material& material, const char* voice) {
    const QString path = folder_.path(QString::fromLatin1(voice) + QStringLiteral(".wav"));
    // The numbers run from 0 to 1628 and don't repeat, so sound from a wrong place differs. talk()
    // needs at least 77 s of it, because its last unit starts at 72 s and takes 5.
    QString text;
    for (int i = 0; i < 45; ++i)
      text += QStringLiteral("Number %1 is said, clearly and with a loud end! ").arg(i * 37);
    QProcess::execute(QStringLiteral("espeak-ng"),
                      {QStringLiteral("-v"), QString::fromLatin1(voice), QStringLiteral("-w"), path, text});
    const auto sound = openSound(path.toStdString());
    return material.addSource({.frames = sound->frames(), .sound = sound});
  }

  /// 150 s of two people, with a cut, a pause that ends on the first whole minute, music, gains and places.
  Snapshot talk() {
    auto material = std::make_shared<Material>();
    const uint32_t voices[] = {addVoice(*material, "en-us"), addVoice(*material, "en-gb")};
    const uint16_t speakers[] = {material->speakerNumber(QStringLiteral("a")),
                                 material->speakerNumber(QStringLiteral("b"))};
    std::vector<Unit> units;
    for (uint32_t second = 0; second < 150; second += 5) {
      // The voices take turns every 15 s: 0 to 15 is the first, 15 to 30 the second.
      const uint32_t who = second / 15 % 2;
      // The source moves half as fast as the timeline, in whole seconds: units at 0, 5 and 10 s
      // start at 0, 2 and 5 s. So each join is a jump in the voice.
      Unit unit = {.source = voices[who],
                   .start = second / 2 * kWorkingRate,
                   .frames = 5 * kWorkingRate,
                   .speaker = speakers[who]};
      if (second == 55) unit = {.frames = 5 * kWorkingRate, .speaker = speakers[who], .flags = kSilence};
      if (second == 80) unit.gainDb = 3;
      units.push_back(material->addUnit(unit));
    }
    Mix mix;
    mix.masterDb = -3;
    mix.speakerDb = {{speakers[0], -4.0f}, {speakers[1], -2.0f}};
    mix.isSpatial = true;
    mix.speakerAngles = {{speakers[0], -30.0f}, {speakers[1], 45.0f}};
    mix.music = {{.id = QStringLiteral("m"),
                  .source = voices[0],
                  .timelineStart = 70,
                  .sourceIn = 3,
                  .sourceOut = 40,
                  .gainDb = -18}};
    return {EditList::of(units), material, std::make_shared<const Mix>(mix)};
  }

  Samples exported(const Snapshot& edit, std::optional<std::pair<uint64_t, uint64_t>> range = {},
                   int threads = 3, bool hasEffects = true) const {
    // Each call writes over the same file, which is why the samples are read into memory before it
    // returns.
    const std::filesystem::path path = folder_.path(QStringLiteral("out.wav")).toStdString();
    Job job(threads);
    exportAudio(edit, {.range = range}, path, job,
                hasEffects ? ExportEffects{rack_, path.parent_path()} : ExportEffects());
    const WavReader reader(path);
    Samples samples(reader.frames() * 2);
    reader.readSamples(samples.data(), 0, reader.frames());
    return samples;
  }

  Samples heard(const Snapshot& edit, uint64_t from) const {
    SoundFeed feed(rack_);
    feed.start(std::make_shared<const EditSound>(edit), double(from), 1);
    Samples samples;
    PlaybackBlock block;
    // Whole blocks are added, so the result may be up to 479 frames longer than the rest of the
    // edit.
    do {
      feed.next(block);
      samples.insert(samples.end(), block.samples.begin(), block.samples.end());
    } while (!block.isLast);
    return samples;
  }

  /// One unbroken run through both effects, after 8 s of silence.
  static Samples reference(const Samples& plain, const Mix& mix) {
    Samples samples(size_t(8 * kWorkingRate) * 2);
    samples.insert(samples.end(), plain.begin(), plain.end());
    // The second effect gets what the first has written back into samples, so their order is part
    // of the result.
    const EffectSettings* settings[] = {&mix.exciter, &mix.compressor};
    for (size_t i = 0; i < 2; ++i) {
      vst_host::Effect effect(vst_host::EffectModule::load(bundles()[i]));
      effect.prepare(kWorkingRate, 480);
      // The exciter has four parameters and the compressor five.
      for (int parameter = 0; parameter < 4 + int(i); ++parameter)
        effect.setParameter(parameter, settings[i]->parameters[size_t(parameter)]);
      for (size_t at = 0; at < samples.size() / 2; at += 480) {
        float left[480], right[480];
        const size_t count = std::min<size_t>(480, samples.size() / 2 - at);
        for (size_t k = 0; k < count; ++k)
          left[k] = samples[2 * (at + k)], right[k] = samples[2 * (at + k) + 1];
        effect.process(left, right, int(count));
        for (size_t k = 0; k < count; ++k)
          samples[2 * (at + k)] = left[k], samples[2 * (at + k) + 1] = right[k];
      }
    }
    // 16 times the rate is 8 s of two channels: exactly the silence that was put in front.
    samples.erase(samples.begin(), samples.begin() + 16 * kWorkingRate);
    for (float& sample : samples) sample *= factorOf(mix.masterDb);
    return samples;
  }

  /// Saves 80 s of a hum that is turned down, and behind it its second part once more, quieter still.
  std::filesystem::path saveHumWithACopy() const {
    const std::filesystem::path folder = folder_.path(QString()).toStdString(), audio = folder / "hum.wav";
    EXPECT_EQ(QProcess::execute(QStringLiteral("ffmpeg"),
                                {"-v", "error", "-f", "lavfi", "-i", "aevalsrc=0.2*sin(600*t):s=48000:d=80",
                                 "-ac", "2", "-c:a", "pcm_s24le", QString::fromStdString(audio.string())}),
              0);
    auto material = std::make_shared<Material>();
    const auto sound = openSound(audio);
    material->addSource({.id = QStringLiteral("recording"), .frames = sound->frames(), .sound = sound});
    std::vector<Unit> units;
    // Eight units of 10 s cover the whole hum. They are marked as silence, so nobody speaks in
    // them.
    for (uint32_t i = 0; i < 8; ++i)
      units.push_back(material->addUnit({.source = 1,
                                         .start = i * 10 * kWorkingRate,
                                         .frames = 10 * kWorkingRate,
                                         .text = 10 * kWorkingRate,
                                         .flags = kSilence}));
    Editor editor(material, EditList::of(units));
    const uint64_t second = units[1].id;
    // The unit from 10 to 20 s is copied behind unit 7 and becomes unit 8, from 80 to 90 s.
    editor.copyUnits(Editor::kRaw, {&second, 1}, 7);
    editor.separateNoise(placesOf(editor.list(), 0, 9));
    // All nine units get -20 dB, and then the copy alone -40. Original and copy share one stretch
    // of the source, so a level kept by source would show up as a wrong one here.
    editor.changeMix([&](Mix& mix) {
      mix.levels.noiseDb = -20;
      setLevel(mix.levels.noise, placesOf(editor.list(), 8, 9), -40);
    });
    const ProjectContent content = {{folder, {}}, std::move(editor), {}};
    // The file written last is the project, which opened() loads.
    return ProjectSave(content).write().last().path.toStdString();
  }
  ProjectContent opened(const std::filesystem::path& project) const {
    return loadProject(project, project.parent_path() / "hum.wav", {}, {project.parent_path(), {}});
  }

  const TemporaryFolder folder_;
  const std::shared_ptr<EffectRack> rack_ = std::make_shared<EffectRack>();
};

TEST_F(Journey, HeardIsExported) {
  // About 0.0003 of full scale.
  constexpr double kSame = -70;
  Snapshot edit = talk();
  struct Knobs {
    float sublift, exciter, dravelor;
  };
  for (const Knobs& knobs : {Knobs{0.6f, 0.55f, 0.5f}, Knobs{1, 1, 1}}) {  // "Auto", and all the way up.
    Mix mix = *edit.mix;
    // The parameters stand in another order than the knobs: the first pair gives 0.6, 0.55, 0.6,
    // 0.5.
    mix.exciter = {true, {0.6f, knobs.exciter, knobs.sublift, 0.5f}};
    const float amount = knobs.dravelor;
    // An amount of 0.5 gives 0.7, 0.5, 0.3, 0.65, 0.5, and an amount of 1 gives 0.4, 0.8, 0.2,
    // 0.8, 1.
    mix.compressor = {
        true, {1 - 0.6f * amount, 0.6f * amount + 0.2f, 0.4f - 0.2f * amount, 0.3f * amount + 0.5f, amount}};
    edit.mix = std::make_shared<const Mix>(mix);
    // reference() applies the master gain itself after the effects, so it has to start from a
    // sound made at 0 dB.
    Mix plainMix = mix;
    plainMix.masterDb = 0;
    Snapshot plainEdit = edit;
    plainEdit.mix = std::make_shared<const Mix>(plainMix);
    Samples plain(plainEdit.list.frames() * 2);
    EditSound(plainEdit).read(0, plain.size() / 2, plain.data());
    const Samples wanted = reference(plain, mix);
    const size_t frames = wanted.size() / 2;
    ASSERT_EQ(frames, 150u * kWorkingRate);
    // If the effects changed next to nothing, the comparisons below would pass without them.
    EXPECT_GT(difference(wanted, 0, plain, 0, frames), -30) << "the effects are heard";

    EXPECT_LT(difference(heard(edit, 0), 0, wanted, 0, frames), kSame);
    // The extra 123 frames put the start off the grid of blocks. Effects begin there with a run-up
    // of 2 s instead of the whole past, so the first 8 s are left out while their state comes to
    // match.
    constexpr size_t kSeek = 37 * kWorkingRate + 123, kLater = 8 * kWorkingRate;
    EXPECT_LT(difference(heard(edit, kSeek), kLater, wanted, kSeek + kLater, frames - kSeek - kLater), kSame);
    const Samples whole = exported(edit);
    EXPECT_LT(difference(whole, 0, wanted, 0, frames), kSame);
    if (amount == 1) EXPECT_TRUE(whole == exported(edit, {}, 1)) << "one thread writes the same";
    // The range starts off the grid, too. At both of its ends kFadeFrames are left out, where a
    // clip needn't equal the whole.
    constexpr size_t kFrom = 50 * kWorkingRate + 77, kTo = 125 * kWorkingRate;
    const Samples clip = exported(edit, std::pair<uint64_t, uint64_t>(kFrom, kTo));
    EXPECT_LT(difference(clip, kFadeFrames, wanted, kFrom + kFadeFrames, kTo - kFrom - 2 * kFadeFrames),
              kSame);
  }
}

TEST_F(Journey, HeardIsExportedAfterARestartAndInACopy) {
  const std::filesystem::path model =
      builtFile("data/packaged/assets/audio_enhancement/orvo-denoise.onnx").toStdString();
  const std::filesystem::path saved = saveHumWithACopy();
  // The project is opened twice. This one makes all the separated sound at once, as the measure
  // for the other, which makes it while it plays.
  Project exporting(opened(saved));
  exporting.setVoiceModel(model);
  Job job(2);
  const Snapshot edit = *exporting.snapshot();
  const Samples wanted =
      exported(exporting.stems()->complete(edit, 0, edit.list.frames(), job, "Cancelled"), {}, 3, false);
  const auto levelAt = [&](size_t second) {
    // A second is 96000 samples, 48000 for each of two channels. The highest sample is enough for
    // a hum that swings evenly around 0.
    return decibels(std::abs(*std::max_element(&wanted[second * 96000], &wanted[(second + 1) * 96000])));
  };
  // 0.2 is -14 dB, so about -34 is expected at 15 s. These two checks make sure that the measure
  // itself holds both levels.
  ASSERT_NEAR(levelAt(15), decibels(0.2) - 20, 5);
  ASSERT_LT(levelAt(85), levelAt(15) - 6);

  // It is played from a page on which nobody has asked for anything to be separated yet.
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  AudioDevices::instance().prefer(QStringLiteral("Virtual output"));
  Project project(opened(saved));
  project.setVoiceModel(model);
  // It counts, so a change that is reported before the loop below waits for it isn't lost.
  std::counting_semaphore<> changes(0);
  project.whenRefreshNeeded([&] { changes.release(); });
  const auto isHeard = [&](size_t from, size_t seconds) {
    Samples samples(seconds * kWorkingRate * 2);
    // Reads the sound that the player holds now, not what the device got, so a part can be checked
    // before playback reaches it.
    project.player().state().sound->read(int64_t(from * kWorkingRate), seconds * kWorkingRate,
                                         samples.data());
    return difference(samples, 0, wanted, from * kWorkingRate, seconds * kWorkingRate) < -100;
  };
  project.play();
  EXPECT_TRUE(isHeard(0, 2)) << "from the first moment on";
  // New sound counts only once refresh was called on this thread, so each round waits for a
  // report, refreshes and looks again.
  while (!isHeard(2, 50)) {  // The rest is there before playback comes to it.
    changes.acquire();
    project.refresh();
  }
  EXPECT_FALSE(isHeard(75, 3)) << "nothing is made that nobody listens to";
  // Lands in the copied unit, so this also checks that it is played at its own level.
  project.seek(81 * kWorkingRate);
  EXPECT_TRUE(isHeard(81, 2));
  project.close();
}

TEST_F(Journey, AnExportHasItsLoudnessAndItsPlaces) {
  Snapshot edit = talk();
  Mix mix = *edit.mix;
  mix.exciter.isEnabled = mix.compressor.isEnabled = true;
  // Music would sound in both channels and spoil the balance that is measured below.
  mix.music.clear();
  edit.mix = std::make_shared<const Mix>(mix);
  const QString path = folder_.path(QStringLiteral("loud.wav"));
  Job job(3);
  exportAudio(edit, {.targetLufs = -16}, path.toStdString(), job,
              {rack_, std::filesystem::path(folder_.path(QString()).toStdString())});
  QProcess ffmpeg;
  // ffmpeg writes its report to the error stream.
  ffmpeg.setProcessChannelMode(QProcess::MergedChannels);
  ffmpeg.start(QStringLiteral("ffmpeg"), {"-nostats", "-i", path, "-af", "ebur128", "-f", "null", "-"});
  ASSERT_TRUE(ffmpeg.waitForFinished(120'000));
  const QString report = QString::fromUtf8(ffmpeg.readAll());
  // The filter also prints running values, so the last "I:" is the one of the final summary. The
  // number stands between it and the L of LUFS.
  EXPECT_NEAR(report.mid(report.lastIndexOf(QStringLiteral("I:")) + 2, 12).section(u'L', 0, 0).toDouble(),
              -16, 0.2);

  const Samples sound = exported(edit, {}, 3, false);
  double left = 0, right = 0;
  // The second voice has 15 to 30 s. A second is left out at either end, clear of the turns.
  for (size_t i = 16 * kWorkingRate; i < 29 * kWorkingRate; ++i) {  // The one at 45 degrees speaks.
    left += double(sound[2 * i]) * sound[2 * i];
    right += double(sound[2 * i + 1]) * sound[2 * i + 1];
  }
  // The right channel carries about 5.8 times the power of the left.
  EXPECT_NEAR(10 * std::log10(right / left), 7.66, 0.05);
}

TEST_F(Journey, AFullDiskFailsTheExportAndLeavesNoFile) {
  Snapshot edit = talk();
  Mix mix = *edit.mix;
  mix.exciter.isEnabled = true;
  edit.mix = std::make_shared<const Mix>(mix);
  // The voices' files are there already. Comparing the whole list also catches a temporary file
  // that is left behind.
  const QStringList before = QDir(folder_.path(QString())).entryList(QDir::Files);
  // By default this signal ends the process. When it is ignored, a write beyond the limit fails
  // with an error instead.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // 4 MiB is far less than 150 s of stereo need. Only the soft limit goes down, so that it can be
  // raised again afterwards.
  const rlimit small = {4 << 20, usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_THROW(exported(edit), EngineError);
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(QDir(folder_.path(QString())).entryList(QDir::Files), before);
}

TEST_F(Journey, ChangesWhileItPlaysMakeNoClickAndNoSilence) {
  Snapshot edit = talk();
  std::vector<std::jthread> exports;
  for (const char* name : {"one.wav", "two.wav"}) {
    // Each thread has its own copy of the edit, so the changes below don't reach it. The rack is
    // shared on purpose: exports and playback use the effects at the same time.
    exports.emplace_back(
        [this, edit, path = std::filesystem::path(folder_.path(QString::fromLatin1(name)).toStdString())] {
          Job job(2);
          exportAudio(edit, {}, path, job, {rack_, path.parent_path()});
        });
  }
  // The plain feed has an empty rack and is never changed. Both move on by a block in each round,
  // so it tells whether somebody speaks in the block that is being checked.
  SoundFeed feed(rack_), plainFeed;
  feed.start(std::make_shared<const EditSound>(edit), 10 * kWorkingRate, 1);
  plainFeed.start(std::make_shared<const EditSound>(edit), 10 * kWorkingRate, 1);
  PlaybackBlock block, plain;
  const auto peak = [](const PlaybackBlock& block) {
    return std::abs(
        *std::ranges::max_element(block.samples, {}, [](float sample) { return std::abs(sample); }));
  };
  float last = 0;
  float steepest = 0, steepestBetweenBlocks = 0;
  for (int i = 0; i < 300; ++i) {
    Mix mix = *edit.mix;
    // The switches change after 10 and after 15 blocks, and together at every 30th. The lines
    // below change a parameter, the gain or the angle without touching a switch.
    if (i % 10 == 0) mix.exciter.isEnabled = !mix.exciter.isEnabled;
    if (i % 15 == 0) mix.compressor.isEnabled = !mix.compressor.isEnabled;
    mix.compressor.parameters[4] = float(i % 10) / 10;
    mix.masterDb = i % 20 < 10 ? -3.0f : -9.0f;
    // Goes from -60 to 60 in steps of 15.
    mix.speakerAngles[1] = float(i % 9 * 15 - 60);
    edit.mix = std::make_shared<const Mix>(mix);
    feed.change(std::make_shared<const EditSound>(edit));
    feed.next(block);
    plainFeed.next(plain);
    // Only a block in which the talk is audible must sound. The limit is 20 dB lower, which leaves
    // room for the master gain and the angle.
    if (peak(plain) > 0.01f) EXPECT_GT(peak(block), 0.001f) << "block " << i;
    for (size_t k = 0; k < block.samples.size(); k += 2) {
      // Changes take effect where a block begins, so the step into its first sample is kept apart
      // from those within.
      float& known = k == 0 ? steepestBetweenBlocks : steepest;
      // The very first sample has none before it.
      if (i > 0 || k > 0) known = std::max(known, std::abs(block.samples[k] - last));
      last = block.samples[k];
    }
  }
  EXPECT_GT(steepest, 0.02) << "somebody speaks";
  // The voice itself sets the limit: a step at a change mustn't be steeper than the steepest
  // within a block.
  EXPECT_LE(steepestBetweenBlocks, steepest);
}

TEST_F(Journey, ChangesWhileADeviceIsOpenEndInNoHang) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  AudioDevices::instance().prefer(QStringLiteral("Virtual output"));
  Snapshot edit = talk();
  Mix mix = *edit.mix;
  Player player(rack_);
  player.setSound(std::make_shared<const EditSound>(edit));
  player.playFrom(70 * kWorkingRate);
  for (int change = 0; change < 300; ++change) {
    // Cycles of 7 and 11 bring the same pair of switches in step again only after 77 changes.
    mix.exciter.isEnabled = change % 7 < 4;
    mix.compressor.parameters[0] = float(change % 10) / 10;
    mix.compressor.isEnabled = change % 11 < 6;
    edit.mix = std::make_shared<const Mix>(mix);
    const double before = player.state().frame;
    player.setSound(std::make_shared<const EditSound>(edit));
    // Waits until the device has taken a block with the new sound. If playback stops, the loop
    // ends too, and the check below fails instead of a hang.
    while (player.state().frame == before && player.state().isPlaying)
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    ASSERT_TRUE(player.state().isPlaying);
  }
  player.close();
}

}  // namespace
}  // namespace engine
