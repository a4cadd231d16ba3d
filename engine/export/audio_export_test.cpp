/*
 * Makes test sounds with command-line tools, exports them, and checks the length, loudness, peaks
 * or samples of what comes out. A sound usually goes through ffmpeg, edit and exportAudio, then to
 * loudnessOf or WavReader, so the loudness and peaks of a file are judged by ffmpeg's meter and
 * not just by the engine's own. The tests need ffmpeg on the path, and the first one espeak-ng as
 * well. Bare factors in the formulas are radians a second: sin(900*t) is a tone of about 143 Hz.
 */
#include "engine/export/audio_export.h"

#include <gtest/gtest.h>

#include <QProcess>
#include <QUrl>
#include <cmath>

#include "core/values/json.h"
#include "engine/export/cut_list.h"
#include "engine/export/loudness.h"
#include "engine/media/normalise.h"
#include "testing/temporary_folder.h"

namespace engine {
namespace {

// GoogleTest makes a new fixture for each test, so names such as out.wav don't clash between
// tests. Within one test, a later export to the same name replaces the earlier one.
class AudioExports : public testing::Test {
 protected:
  std::filesystem::path file(const QString& name) const { return folder_.path(name).toStdString(); }

  /// Runs the independent decoder and returns what it reports.
  QByteArray ffmpeg(const QString& arguments) const {
    QProcess process;
    process.setWorkingDirectory(folder_.path(QString()));
    // The report of loudnorm is logged at the info level, so a quieter -v would leave loudnessOf
    // nothing to parse. splitCommand cuts at spaces, so a filter has to be written without them.
    // The backslash before a comma keeps ffmpeg from starting a new filter there.
    process.start(QStringLiteral("ffmpeg"),
                  QProcess::splitCommand(QStringLiteral("-v info -y -nostats ") + arguments));
    EXPECT_TRUE(process.waitForFinished()) << arguments.toStdString();
    const QByteArray report = process.readAllStandardError();
    EXPECT_EQ(process.exitCode(), 0) << report.toStdString();
    return report;
  }

  Json loudnessOf(const QString& input) const {
    const QByteArray report = ffmpeg(input + QStringLiteral(" -af loudnorm=print_format=json -f null -"));
    const qsizetype start = report.lastIndexOf('{');
    return parseJson(report.mid(start, report.lastIndexOf('}') + 1 - start));
  }

  /// An edit that is one long unit of the file.
  Snapshot edit(const QString& name) const {
    Job job;
    // Each call writes working.wav anew, so a test should be done with one snapshot before it asks
    // for the next. WithoutATargetKeepTheSoundAsItIs also reads this file, as what its export must
    // equal.
    normaliseAudio(file(name), file(QStringLiteral("working.wav")), job);
    auto material = std::make_shared<Material>();
    auto sound = std::make_shared<WavReader>(file(QStringLiteral("working.wav")));
    const auto frames = uint32_t(sound->frames());
    const uint32_t source = material->addSource({.frames = frames, .sound = sound});
    const Unit unit = material->addUnit({.source = source, .frames = frames});
    return Editor(material, EditList::of({&unit, 1})).snapshot();
  }

 private:
  TemporaryFolder folder_;
};

// Each round of the loop takes another mix of format, rate, depth and target. The bangs start at
// 0, 3, 6 seconds and the claps at 2, 5, 8, so they don't fall together. amix adds them without
// scaling, which leaves their peaks far above the speech.
TEST_F(AudioExports, HaveTheirLengthLoudnessAndCeiling) {
  // Speech with loud bangs and claps in it: only a limiter gets it to its loudness.
  QProcess::execute(QStringLiteral("espeak-ng"),
                    {QStringLiteral("-w"), QString::fromStdString(file(QStringLiteral("voice.wav")).string()),
                     QStringLiteral("A long talk needs a good start, a clear middle, and an end.")});
  ffmpeg(
      QStringLiteral("-stream_loop -1 -i voice.wav -f lavfi -i "
                     "aevalsrc=0.9*sin(900*t)*lt(mod(t\\,3)\\,0.02):s=48000 -f lavfi -i "
                     "aevalsrc=4*(random(0)-0.5)*exp(-200*mod(t+1\\,3)):s=48000 -filter_complex "
                     "[0]volume=-12dB[a];[a][1][2]amix=3:normalize=0 -t 35.123 loud.wav"));
  const Snapshot plain = edit(QStringLiteral("loud.wav"));
  Snapshot spatial = plain;
  spatial.mix = std::make_shared<const Mix>(Mix{.isSpatial = true, .speakerAngles = {{0, 45}}});
  for (const auto& [sound, settings] : {
           std::pair(plain, AudioExport{.targetLufs = -16}),
           {plain, {.format = AudioExport::Format::Mp3, .targetLufs = -14}},
           {plain,
            {.format = AudioExport::Format::Mp3, .sampleRate = 44100, .kilobits = 128, .targetLufs = -16}},
           {spatial, {.format = AudioExport::Format::Mp3, .kilobits = 128, .targetLufs = -14}},
           {plain, {.sampleRate = 44100, .bitsPerSample = 16, .targetLufs = -23}},
           {plain, {.sampleRate = 44100, .targetLufs = -14}},
       }) {
    const QString name =
        settings.format == AudioExport::Format::Wav ? QStringLiteral("out.wav") : QStringLiteral("out.mp3");
    SCOPED_TRACE(name.toStdString() + " " + std::to_string(settings.sampleRate));
    Job job;
    const ExportedAudio result = exportAudio(sound, settings, file(name), job);
    EXPECT_NEAR(result.resultLufs, *settings.targetLufs, 0.1);
    EXPECT_EQ(job.fraction(), 1);
    const Json loudness = loudnessOf(QStringLiteral("-i ") + name);
    // ffmpeg's figure gets a little more room than the export's own, as it comes from another
    // meter, is rounded, and is taken after the coding.
    EXPECT_NEAR(requiredString(loudness, "input_i").toDouble(), *settings.targetLufs, 0.15);
    EXPECT_LE(requiredString(loudness, "input_tp").toDouble(), -1);
    // Decoding lets WavReader count the frames of both formats. 1685904 frames at 48000 make
    // 1548924.3 at 44100, so that file must hold 1548925. An MP3 frame has 1152 samples, so such a
    // count comes out only if the decoder learns how much padding to drop.
    ffmpeg(QStringLiteral("-i ") + name + QStringLiteral(" -c:a pcm_s24le decoded.wav"));
    EXPECT_EQ(WavReader(file(QStringLiteral("decoded.wav"))).frames(),
              std::ceil(double(sound.list.frames()) * settings.sampleRate / kWorkingRate));
  }
}

// Close to half the rate, a wave can rise far above the samples that describe it, so a limiter
// that looked at samples alone would let it pass the ceiling. At 44100 the conversion also removes
// what lies above 22050 Hz, which changes the peaks once more.
TEST_F(AudioExports, KeepTheirCeilingWithNoiseNearHalfTheirRate) {
  ffmpeg(
      QStringLiteral("-f lavfi -i anoisesrc=c=pink:r=48000:a=0.3:seed=5 -f lavfi -i "
                     "aevalsrc=4*(random(0)-0.5)*exp(-100*mod(t+0.2\\,0.25)):s=48000 -filter_complex "
                     "[1]highpass=f=16000,highpass=f=16000[b];[0][b]amix=2:normalize=0 -t 20 hiss.wav"));
  const Snapshot sound = edit(QStringLiteral("hiss.wav"));
  for (const uint32_t rate : {48000u, 44100u}) {
    Job job;
    exportAudio(sound, {.sampleRate = rate, .targetLufs = -12}, file(QStringLiteral("out.wav")), job);
    const Json loudness = loudnessOf(QStringLiteral("-i out.wav"));
    EXPECT_LE(requiredString(loudness, "input_tp").toDouble(), -1) << rate;
  }
}

// The whistle at 23000 Hz has four times the power of the tone but doesn't fit into a file at
// 44100. If it were counted in the measurement, the gain would come out at least 7 dB too low, and
// the file would be too quiet by as much.
TEST_F(AudioExports, HaveTheirLoudnessWithoutWhatIsTooHighForTheirFile) {
  ffmpeg(
      QStringLiteral("-f lavfi -i aevalsrc=0.05*sin(3000*t)+0.1*sin(2*PI*23000*t):s=48000:d=10 -c:a "
                     "pcm_s24le whistle.wav"));
  const Snapshot sound = edit(QStringLiteral("whistle.wav"));
  for (const auto& [name, settings] : {
           std::pair(QStringLiteral("out.wav"), AudioExport{.sampleRate = 44100, .targetLufs = -16}),
           {QStringLiteral("out.mp3"), {.format = AudioExport::Format::Mp3, .targetLufs = -16}},
       }) {
    Job job;
    const ExportedAudio result = exportAudio(sound, settings, file(name), job);
    EXPECT_NEAR(result.resultLufs, -16, 0.1) << name.toStdString();
    const Json loudness = loudnessOf(QStringLiteral("-i ") + name);
    EXPECT_NEAR(requiredString(loudness, "input_i").toDouble(), -16, 0.15) << name.toStdString();
  }
}

// The soft tone peaks 44 dB below full scale while the thumps nearly reach it. The target can be
// met only if the gain follows the soft sound and the limiter holds down the six thumps.
TEST_F(AudioExports, BringSoftSoundUpBetweenLoudThumps) {
  ffmpeg(
      QStringLiteral("-f lavfi -i aevalsrc=0.006*sin(3000*t)*gt(mod(t\\,2)\\,0.4)"
                     "+0.98*sin(565*t)*exp(-30*mod(t\\,7)):s=48000:d=42 -c:a pcm_s24le thumps.wav"));
  Job job;
  const ExportedAudio result = exportAudio(edit(QStringLiteral("thumps.wav")), {.targetLufs = -14},
                                           file(QStringLiteral("out.wav")), job);
  EXPECT_NEAR(result.resultLufs, -14, 0.1);
}

// The rumble lies at about 18 Hz, where loudness hardly counts it but peaks do. It doesn't pause,
// so a higher gain would mostly be taken back by the limiter: the export has to stop short of its
// target.
TEST_F(AudioExports, GetNoLouderThanTheirCeilingLets) {
  ffmpeg(
      QStringLiteral("-f lavfi -i aevalsrc=0.05*sin(3000*t)+0.4*sin(113*t):s=48000:d=10 -c:a pcm_s24le "
                     "rumble.wav"));
  Job job;
  const ExportedAudio result = exportAudio(edit(QStringLiteral("rumble.wav")), {.targetLufs = -14},
                                           file(QStringLiteral("out.wav")), job);
  EXPECT_LT(result.resultLufs, -15);
  EXPECT_LT(result.gainDb, 20) << "more would only bring up the pauses";
}

// Loudness is measured in blocks of 0.4 seconds, and this sound lasts 0.3. There is no loudness to
// aim at, but the ceiling must hold all the same. It gets 0.1 dB of room because lossy coding
// shifts the peaks a little.
TEST_F(AudioExports, KeepTheirCeilingWhereTheyAreTooShortToBeMeasured) {
  ffmpeg(QStringLiteral("-f lavfi -i anoisesrc=d=0.3:r=48000:a=1:seed=5 -ac 2 -c:a pcm_s24le short.wav"));
  Job job;
  exportAudio(edit(QStringLiteral("short.wav")),
              {.format = AudioExport::Format::Mp3, .kilobits = 128, .targetLufs = -16},
              file(QStringLiteral("out.mp3")), job);
  const Json loudness = loudnessOf(QStringLiteral("-i out.mp3"));
  EXPECT_LE(requiredString(loudness, "input_tp").toDouble(), -0.9);
}

// Claps come only between 200 and 230 seconds of a sound of 610, so the coding can push just a few
// places over the ceiling.
TEST_F(AudioExports, AreCodedOnceWhereFewMomentsAreTooLoud) {
  ffmpeg(
      QStringLiteral("-f lavfi -i aevalsrc=0.1*sin(900*t)*lt(t\\,300):s=48000 -f lavfi -i "
                     "aevalsrc=4*(random(0)-0.5)*exp(-200*mod(t\\,3))*between(t\\,200\\,230):s=48000 "
                     "-filter_complex [1]lowpass=f=16000[b];[0][b]amix=2:normalize=0 -t 610 claps.wav"));
  const Snapshot sound = edit(QStringLiteral("claps.wav"));
  Job job;
  exportAudio(sound, {.format = AudioExport::Format::Mp3, .kilobits = 128, .targetLufs = -16},
              file(QStringLiteral("out.mp3")), job);
  // The total counts the frames of all passes. Three times the length leaves no room for coding
  // the whole sound again.
  EXPECT_EQ(job.total(), 3 * sound.list.frames()) << "measured twice at most, and written";
  // The window from 195 to 235 seconds covers all the claps with some margin.
  const Json loudness = loudnessOf(QStringLiteral("-ss 195 -t 40 -i out.mp3"));
  EXPECT_LT(requiredString(loudness, "input_tp").toDouble(), -0.9);
}

// The level steps through 0, -40 and -80 dB, three seconds each, so the gates of the measurement
// have something to leave out. Both functions get the same sound and may differ by no more than
// rounding.
TEST_F(AudioExports, AreMeasuredAsTheLibraryOfTheStandardMeasures) {
  // Loud, quiet and no sound in turn, over the borders of what threads take.
  ffmpeg(
      QStringLiteral("-f lavfi -i anoisesrc=d=95:c=pink:r=48000:seed=5 -f lavfi -i "
                     "aevalsrc=pow(10\\,-2*mod(floor(t/3)\\,3)):s=48000:d=95 -filter_complex "
                     "[0][1]amultiply -ac 2 noise.wav"));
  const Snapshot noise = edit(QStringLiteral("noise.wav"));
  const ExportSound sound = {.edit = EditSound(noise), .frames = int64_t(noise.list.frames())};
  Job job;
  const double lufs = measureLoudness(sound, job);
  EXPECT_LT(lufs, -10);
  EXPECT_NEAR(lufs, measureLoudnessAndPeak(sound, job).lufs, 1e-7);
}

TEST_F(AudioExports, HaveNoSeamWhereThePartsOfAnMp3FileMeet) {
  ffmpeg(QStringLiteral("-f lavfi -i aevalsrc=0.4*sin(1500*t)+0.2*sin(4000*t):s=48000:d=130 tone.wav"));
  const Snapshot sound = edit(QStringLiteral("tone.wav"));
  for (const uint32_t rate : {48000u, 44100u}) {
    Job job;
    exportAudio(sound, {.format = AudioExport::Format::Mp3, .sampleRate = rate, .kilobits = 320},
                file(QStringLiteral("out.mp3")), job);
    ffmpeg(QStringLiteral("-i out.mp3 -ar 48000 -ac 2 -c:a pcm_s24le decoded.wav"));
    const WavReader result(file(QStringLiteral("decoded.wav")));
    double worst = 0;
    std::vector<float> samples(2 * kWorkingRate);
    // The first and the last second are left out, as the coding may blur the sound where it starts
    // and stops.
    for (uint32_t second = 1; second < 129; ++second) {
      result.readSamples(samples.data(), uint64_t(second) * kWorkingRate, kWorkingRate);
      for (uint32_t i = 0; i < kWorkingRate; ++i) {
        // The time counts from the start of the file and not of the second, so an offset that
        // creeps in at one seam stays visible in all that follows.
        const double time = second + double(i) / kWorkingRate;
        worst = std::max(
            worst, std::abs(samples[2 * i] - 0.4 * std::sin(1500 * time) - 0.2 * std::sin(4000 * time)));
      }
    }
    EXPECT_LT(worst, 0.01) << rate;
  }
}

// The range is the second from 1 to 2, cut out of running sound, so readPlain fades both of its
// ends. The comparison skips 4000 frames at either end to keep clear of the fades and expects the
// rest to be equal byte for byte.
TEST_F(AudioExports, WithoutATargetKeepTheSoundAsItIs) {
  ffmpeg(QStringLiteral("-f lavfi -i anoisesrc=d=3:r=48000:seed=5 -ac 2 -c:a pcm_s24le noise.wav"));
  const Snapshot sound = edit(QStringLiteral("noise.wav"));
  Job job;
  exportAudio(sound, {.range = std::pair(kWorkingRate, 2 * kWorkingRate)}, file(QStringLiteral("out.wav")),
              job);
  const WavReader before(file(QStringLiteral("working.wav")));
  const WavReader after(file(QStringLiteral("out.wav")));
  ASSERT_EQ(after.frames(), kWorkingRate);
  std::vector<uint8_t> expected(40000 * kWorkingFrameBytes), written(expected.size());
  before.read(expected.data(), kWorkingRate + 4000, 40000);
  after.read(written.data(), 4000, 40000);
  EXPECT_EQ(written, expected);
}

// The job is cancelled before it starts, so the export must give up without having touched the
// file that was there.
TEST_F(AudioExports, LeaveTheOldFileWhenTheyAreCancelled) {
  ffmpeg(QStringLiteral("-f lavfi -i sine=d=3:r=48000 tone.wav"));
  const Snapshot sound = edit(QStringLiteral("tone.wav"));
  replaceFile(file(QStringLiteral("out.wav")), "old");
  Job job;
  job.cancel();
  EXPECT_THROW(exportAudio(sound, {}, file(QStringLiteral("out.wav")), job), CancelledError);
  EXPECT_EQ(readFile(file(QStringLiteral("out.wav"))), "old");
}

// Not even root can create a file in /proc. No progress may be made by then: a target that can't
// be written has to be noticed before the long measuring starts.
TEST_F(AudioExports, FailAtOnceWhereNobodyMayWrite) {
  ffmpeg(QStringLiteral("-f lavfi -i sine=d=3:r=48000 tone.wav"));
  Job job;
  EXPECT_THROW(exportAudio(edit(QStringLiteral("tone.wav")), {.targetLufs = -16}, "/proc/out.wav", job),
               EngineError);
  EXPECT_EQ(job.done(), 0u);
}

// 6 dB nearly double the tone from 0.9 to 1.8. The export has to turn it down even though no
// loudness was asked for.
TEST_F(AudioExports, WithoutATargetTurnDownWhatNoFileCanHold) {
  ffmpeg(QStringLiteral("-f lavfi -i aevalsrc=0.9*sin(1000*t):s=48000:d=2 tone.wav"));
  Snapshot sound = edit(QStringLiteral("tone.wav"));
  Mix mix;
  mix.masterDb = 6;
  sound.mix = std::make_shared<const Mix>(mix);
  Job job;
  exportAudio(sound, {}, file(QStringLiteral("out.wav")), job);
  const WavReader after(file(QStringLiteral("out.wav")));
  std::vector<float> samples(2 * kWorkingRate);
  after.readSamples(samples.data(), kWorkingRate / 2, kWorkingRate);
  int clipped = 0;
  // Clipping leaves flat tops, where neighbouring samples of the left channel are equal. A tone of
  // 1.8 cut off at 1 would be flat for about 30000 of the 48000 frames, while a round one has
  // equal neighbours only by chance.
  for (size_t i = 2; i < samples.size(); i += 2)
    clipped += std::abs(samples[i]) > 0.99 && samples[i] == samples[i - 2];
  EXPECT_LT(clipped, 10) << "the tone stays round";
  // The tone must not be turned down further than it needs, either.
  EXPECT_GT(*std::ranges::max_element(samples), 0.95);

  ffmpeg(QStringLiteral("-f lavfi -i anoisesrc=d=5:r=48000:seed=5 noise.wav"));
  exportAudio(edit(QStringLiteral("noise.wav")), {.format = AudioExport::Format::Mp3},
              file(QStringLiteral("out.mp3")), job);
  const Json loudness = loudnessOf(QStringLiteral("-i out.mp3"));
  EXPECT_LE(requiredString(loudness, "input_tp").toDouble(), 0) << "nor what no player can";
}

// In a link, a bare # would start a fragment, ? a query and % an escape. The test resolves the
// link as a reader of the timeline would and expects the very same file name.
TEST_F(AudioExports, AreFoundByTheirTimelineWhateverTheyAreCalled) {
  ffmpeg(QStringLiteral("-f lavfi -i sine=d=1:r=48000 tone.wav"));
  const QString name = QStringLiteral("Episode #5: 50 % more?.wav");
  const CutList list = makeCutList(edit(QStringLiteral("tone.wav")), 25, QStringLiteral("/video.mp4"), name);
  const Json timeline = parseJson(list.timeline);
  // The second track is the audio, and the edited sound is its first clip.
  const Json& sound = timeline["tracks"]["children"][1]["children"][0];
  const QString link = QString::fromStdString(sound["media_reference"]["target_url"].get<std::string>());
  EXPECT_EQ(QUrl(QStringLiteral("file:///")).resolved(QUrl(link)).toLocalFile(), u'/' + name);
}

}  // namespace
}  // namespace engine
