// Preparations with one microphone per person, through the bridge.
#include <sys/resource.h>

#include <QDir>
#include <QJsonArray>
#include <QJsonDocument>
#include <QJsonObject>
#include <QRegularExpression>
#include <csignal>

#include "bridge/engine_functions.h"
#include "bridge/handles/multitrack_session.h"
#include "bridge/handles/waveform_cache.h"
#include "testing/heard_project.h"
#include "testing/wait_for.h"

namespace {

// Runs multitrack sessions through the bridge, as the editor does, and checks them by their JSON
// state, their saved bytes and the sound files they write. The helpers make a sound, encode it
// with ffmpeg and import it under a short id into a working copy in the test's folder. resultOf
// waits for an answer and throws EngineException if the operation failed; where a test cancels
// something, it keeps the pending answer and asks for it after the cancellation. The mix can't be
// played or rendered before configureDravelor has loaded the compressor.
class MultitrackEngine : public HeardProject {
 protected:
  static MultitrackSession newSession() { return resultOf(MultitrackSession::newInstance()); }

  /// A sound that the tracks are imported from: 16 bits, as it comes.
  QString source(const QString& name, const Samples& samples) const {
    // Raw 32-bit floats with two interleaved channels, which is what the ffmpeg arguments below
    // declare. Each call overwrites source.raw, so it is of use only until ffmpeg has finished.
    write(QStringLiteral("source.raw"),
          {reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size() * sizeof(float))});
    const QString path = folder_.path(name + QStringLiteral(".flac"));
    EXPECT_EQ(
        QProcess::execute(QStringLiteral("ffmpeg"), {"-v", "error", "-y", "-f", "f32le", "-ar", "48000",
                                                     "-ac", "2", "-i", folder_.path("source.raw"), path}),
        0);
    return path;
  }
  // Other names derive from this one: reduced reverb for "a" at level 3 is cached as
  // a.working.dereverb_3.cache.wav.
  QString workingCopy(const QString& id) const { return folder_.path(id + QStringLiteral(".working.wav")); }
  // Returns when the import is complete, and throws if it failed.
  void attach(const MultitrackSession& session, const QString& id, const QString& path) const {
    resultOf(session.attachFile(id, id + QStringLiteral(".flac"), path, workingCopy(id)));
  }
  static QJsonObject stateOf(const MultitrackSession& session) {
    return QJsonDocument::fromJson(resultOf(session.stateJson()).toUtf8()).object();
  }
  static QJsonObject trackOf(const MultitrackSession& session, int number) {
    return stateOf(session)["tracks"].toArray()[number].toObject();
  }
  // A sine of 440 Hz whose peak is the gain. Samples of the two channels alternate, so i / 2 is
  // the frame and both channels get the same value.
  static Samples tone(double seconds, double gain = 0.25) {
    Samples samples(at(seconds));
    for (size_t i = 0; i < samples.size(); ++i)
      samples[i] = float(gain * std::sin(double(i / 2) * 2 * M_PI * 440 / kRate));
    return samples;
  }

  // A valid text without points. An empty text is refused instead.
  const QString none_ = QStringLiteral("[]");
  const QString points_ =
      QStringLiteral(R"([{"time":0.5,"gain":1,"curve":"linear"},{"time":1.25,"gain":0.1,"curve":"smooth"}])");
};

TEST_F(MultitrackEngine, EveryChangeIsOneStepThatIsSavedAndLoaded) {
  const MultitrackSession session = newSession();
  const QString a = QStringLiteral("a"), b = QStringLiteral("b");
  attach(session, a, source(a, tone(2)));
  attach(session, b, source(b, tone(3)));
  const QString imported = resultOf(session.stateJson());
  // The longer of 2 s and 3 s.
  EXPECT_EQ(stateOf(session)["duration"].toDouble(), 3);
  // An import isn't a step that can be undone.
  EXPECT_FALSE(stateOf(session)["canUndo"].toBool());

  resultOf(session.editTrack(a, 2.5, false, points_, 0.5f));
  resultOf(session.renameTrack(b, QStringLiteral("Ben")));
  resultOf(session.editTrack(b, 0, true, none_, {}));
  const QString edited = resultOf(session.stateJson());
  // Track a now ends at 2.5 + 2 = 4.5 s, after b's 3 s.
  EXPECT_EQ(stateOf(session)["duration"].toDouble(), 4.5);
  EXPECT_EQ(trackOf(session, 0)["points"].toArray(), QJsonDocument::fromJson(points_.toUtf8()).array());
  EXPECT_EQ(trackOf(session, 0)["gain"].toDouble(), 0.5);
  EXPECT_TRUE(trackOf(session, 1)["muted"].toBool());

  // What is only tried out is neither a step nor saved.
  const QByteArray saved = resultOf(session.saveBytes());
  resultOf(session.previewTrack(a, 1, false, none_, 2));
  resultOf(session.setSoloTrack(b));
  // The saved bytes have no trace of the preview or the solo, though both are in force here.
  EXPECT_EQ(resultOf(session.saveBytes()), saved);
  resultOf(session.setSoloTrack({}));
  // Solo had to be switched off for this, but the preview is still there: the state doesn't show
  // it.
  EXPECT_EQ(resultOf(session.stateJson()), edited);

  // Three changes were made, so three steps lead back to the import. Only the tracks are compared,
  // as the rest of the state also tells whether something can be redone.
  for (int i = 0; i < 3; ++i) resultOf(session.undo());
  EXPECT_FALSE(stateOf(session)["canUndo"].toBool());
  EXPECT_EQ(stateOf(session)["tracks"], QJsonDocument::fromJson(imported.toUtf8())["tracks"]);
  for (int i = 0; i < 3; ++i) resultOf(session.redo());
  EXPECT_EQ(resultOf(session.stateJson()), edited);
  resultOf(session.resetAdjustments());
  EXPECT_EQ(trackOf(session, 0)["offset"].toDouble(), 0);
  // The name isn't an adjustment, so the reset leaves it.
  EXPECT_EQ(trackOf(session, 1)["name"].toString(), QStringLiteral("Ben"));

  const MultitrackSession loaded = newSession();
  resultOf(loaded.load(saved));
  // The bytes were saved before the undoing and the reset, so they match the edited state and not
  // the present one.
  EXPECT_EQ(stateOf(loaded)["tracks"], QJsonDocument::fromJson(edited.toUtf8())["tracks"]);
  // A saved project holds no path of this folder, so it doesn't depend on where the files lie.
  EXPECT_FALSE(saved.contains(folder_.path().toUtf8()));
  resultOf(loaded.removeTrack(a));
  EXPECT_EQ(stateOf(loaded)["tracks"].toArray().size(), 1);
  // Removing a track can't be undone.
  EXPECT_FALSE(stateOf(loaded)["canUndo"].toBool());
}

TEST_F(MultitrackEngine, LockedTracksNeverMove) {
  const MultitrackSession session = newSession();
  const QString a = QStringLiteral("a");
  attach(session, a, source(a, tone(1)));
  resultOf(session.editTrack(a, 1, false, none_, 0.5f));
  // Without a gain the old 0.5 stays, so this step does nothing but move the track from 1 to 2.
  resultOf(session.editTrack(a, 2, false, none_, {}));
  resultOf(session.undo());
  // Locks the offset at 1, where the undo has put it.
  resultOf(session.lockTiming());
  EXPECT_FALSE(stateOf(session)["canRedo"].toBool()) << "it would only have moved the track";
  // Takes back the first edit, which set both the offset and the gain. The gain returns to 1, but
  // the offset stays at 1 and doesn't go back to 0.
  resultOf(session.undo());
  EXPECT_EQ(trackOf(session, 0)["offset"].toDouble(), 1);
  EXPECT_EQ(trackOf(session, 0)["gain"].toDouble(), 1);
  resultOf(session.redo());
  // The edit isn't refused for its offset: the rest of it is taken, and neither the 5 here nor the
  // reset's 0 moves the track.
  resultOf(session.editTrack(a, 5, true, none_, {}));
  resultOf(session.resetAdjustments());
  EXPECT_EQ(trackOf(session, 0)["offset"].toDouble(), 1);
  EXPECT_FALSE(trackOf(session, 0)["muted"].toBool());
}

TEST_F(MultitrackEngine, BadInputIsRefusedAndChangesNothing) {
  const MultitrackSession session = newSession();
  const QString a = QStringLiteral("a");
  attach(session, a, source(a, tone(1)));
  resultOf(session.editTrack(a, 1, false, points_, {}));
  const QByteArray saved = resultOf(session.saveBytes());

  // A time before the start, values that aren't finite numbers, and a track that doesn't exist.
  EXPECT_THROW(resultOf(session.editTrack(a, -1, false, none_, {})), EngineException);
  EXPECT_THROW(resultOf(session.editTrack(a, NAN, false, none_, {})), EngineException);
  EXPECT_THROW(resultOf(session.editTrack(a, 1, false, none_, INFINITY)), EngineException);
  EXPECT_THROW(resultOf(session.editTrack(QStringLiteral("b"), 1, false, none_, {})), EngineException);
  EXPECT_THROW(resultOf(session.setSoloTrack(QStringLiteral("b"))), EngineException);
  EXPECT_THROW(resultOf(session.setTrackDereverb(a, 5)), EngineException);
  // In turn: no JSON, no list, no object, a missing gain, a time that overflows to infinity, times
  // out of order, a negative gain, an unknown curve, a gain of the wrong type, and text after the
  // list.
  for (const char* points : {"", "{}", "[1]", R"([{"time":1}])", R"([{"time":1e999,"gain":1}])",
                             R"([{"time":2,"gain":1},{"time":1,"gain":1}])", R"([{"time":1,"gain":-1}])",
                             R"([{"time":1,"gain":1,"curve":"round"}])", R"([{"time":1,"gain":[1]}])",
                             R"([{"time":1,"gain":1}] 2)"}) {
    EXPECT_THROW(resultOf(session.previewTrack(a, 1, false, QString::fromUtf8(points), {})), EngineException)
        << points;
  }
  // Flips one bit in every byte and cuts the project at every length from 0 on. Each of these must
  // be noticed and must leave the open tracks as they are, which the comparison after the loop
  // shows.
  for (qsizetype i = 0; i < saved.size(); ++i) {
    QByteArray damaged = saved;
    damaged[i] = char(damaged[i] ^ 0x40);
    EXPECT_THROW(resultOf(session.load(damaged)), EngineException) << i;
    EXPECT_THROW(resultOf(session.load(saved.left(i))), EngineException) << i;
  }
  EXPECT_EQ(resultOf(session.saveBytes()), saved);

  // 100,000 equal bytes that only have the name of a sound file. The failed import may leave
  // neither a working copy nor a track.
  write(QStringLiteral("noise.mp3"), QByteArray(100'000, 'x'));
  EXPECT_THROW(attach(session, QStringLiteral("c"), folder_.path("noise.mp3")), EngineException);
  EXPECT_FALSE(QFile::exists(workingCopy(QStringLiteral("c"))));
  EXPECT_EQ(stateOf(session)["tracks"].toArray().size(), 1);
}

TEST_F(MultitrackEngine, AFullDiskAndACancelledImportLeaveNoFileAndChangeNothing) {
  const MultitrackSession session = newSession();
  const QString a = QStringLiteral("a"), b = QStringLiteral("b");
  const QString path = source(a, recordedSpeech()), mix = folder_.path(QStringLiteral("mix.wav"));
  attach(session, a, path);
  resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));
  resultOf(session.setTrackDereverb(a, 2));
  const QByteArray saved = resultOf(session.saveBytes());
  const auto files = [&] { return QDir(folder_.path()).entryList(QDir::Files); };
  const QStringList before = files();

  // Writing past the limit would otherwise end the process with this signal. When it is ignored
  // the write fails with an error instead, much as on a full disk.
  std::signal(SIGXFSZ, SIG_IGN);
  rlimit usual;
  getrlimit(RLIMIT_FSIZE, &usual);
  // 4 MiB for a single file, less than the working copy of this speech needs. The hard limit stays
  // as it was, so that the usual one can be restored.
  const rlimit small = {4 << 20, usual.rlim_max};
  setrlimit(RLIMIT_FSIZE, &small);
  EXPECT_THROW(attach(session, b, path), EngineException);
  // True although the track failed: false is kept for a cancellation. The failure is listed in the
  // state by track, and the track is no longer pending.
  EXPECT_TRUE(resultOf(session.renderDereverb()));
  EXPECT_TRUE(stateOf(session)["dereverbPending"].toArray().isEmpty());
  EXPECT_FALSE(stateOf(session)["dereverbFailed"][a].toString().isEmpty());
  // Caught by hand because the message matters: it has to name the track as attach called it, its
  // id with ".flac".
  try {
    resultOf(session.render(mix));
    ADD_FAILURE() << "there is no room for it";
  } catch (const EngineException& error) {
    EXPECT_TRUE(error.message.contains(QStringLiteral("a.flac"))) << "the track is named";
  }
  // The limit holds for the whole process, so it is lifted before anything else is written.
  setrlimit(RLIMIT_FSIZE, &usual);
  EXPECT_EQ(files(), before);

  // The answer isn't awaited before the cancellation. The import is known from the call on, so it
  // is cancelled whether or not it has begun.
  auto import = session.attachFile(b, b, path, workingCopy(b));
  session.cancelImport();
  EXPECT_THROW(resultOf(std::move(import)), EngineException);
  EXPECT_EQ(files(), before);
  EXPECT_EQ(resultOf(session.saveBytes()), saved);
  // With the limit gone, the mix first tries the failed reverb reduction again.
  resultOf(session.render(mix));
  EXPECT_TRUE(stateOf(session)["dereverbFailed"].toObject().isEmpty()) << "it was tried again";
  // A single track from 0 on gives a mix of the same length and format as its working copy.
  EXPECT_EQ(QFile(mix).size(), QFile(workingCopy(a)).size());
}

TEST_F(MultitrackEngine, AProcessThatIsKilledAmidItsWorkLeavesOnlyWhatIsClearedAway) {
  Samples speech = recordedSpeech(), sound;
  // Five times the speech, so that each file takes long enough to write to be caught half done.
  for (int i = 0; i < 5; ++i) sound.insert(sound.end(), speech.begin(), speech.end());
  const QString id = QStringLiteral("0"), path = source(id, sound);
  // Takes a folder through the import, the reduction of reverb and the mix, so that each kind of
  // file is written once.
  const auto finishes = [&](const QString& folder) {
    const MultitrackSession session = newSession();
    resultOf(session.attachFile(id, id, path, folder + QStringLiteral("/0.working.wav")));
    resultOf(session.setTrackDereverb(id, 1));
    resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));
    resultOf(session.render(folder + QStringLiteral("/0.mix.wav")));
  };
  finishes(folder_.path());
  // The working copy, the reduced one and the mix have the same length and format, so one size
  // serves for all three.
  const qint64 whole = QFile(folder_.path("0.mix.wav")).size();

  // One round for each kind of file, with the kill falling while that one is being written.
  for (const char* unfinished :
       {"*.working.wav.part-*", "*.dereverb_1.cache.wav.part-*", "*.mix.wav.part-*"}) {
    const TemporaryFolder folder;
    QProcess worker;
    // A process of its own, as a kill here would end the test as well.
    worker.start(builtFile("engine/engine_test_saver"),
                 {builtFile("liborvoeditor.so"), path, builtFile("VST3/Marlisk.vst3"), folder.path()});
    const auto halfWritten = [&] {
      QFileInfoList files = QDir(folder.path()).entryInfoList({unfinished}, QDir::Files);
      // From 1 MB on a file counts as half written, so the kill doesn't fall just after it was
      // created.
      files.removeIf([](const QFileInfo& file) { return file.size() < 1'000'000; });
      return files;
    };
    ASSERT_TRUE(waitFor([&] { return !halfWritten().isEmpty(); }, 120'000)) << unfinished;
    worker.kill();
    worker.waitForFinished();
    // Shows that the kill came in time: had the file been finished, it would no longer have its
    // temporary name.
    EXPECT_EQ(halfWritten().size(), 1) << unfinished;
    // Matches names such as 0.mix.wav.part-12-3 or 0.working.dereverb_1.cache.wav.part-12-3.
    static const QRegularExpression rubbish(
        QStringLiteral(R"(^\d\.(working|mix|working\.dereverb_1\.cache)\.wav\.part-\d+-\d+$)"));
    // Whatever has its final name must be complete; a cut-off file is accepted under a temporary
    // name alone.
    const auto areWhole = [&] {
      for (const QFileInfo& file : QDir(folder.path()).entryInfoList(QDir::Files)) {
        if (!rubbish.match(file.fileName()).hasMatch())
          EXPECT_EQ(file.size(), whole) << file.fileName().toStdString() << " beside " << unfinished;
      }
    };
    areWhole();
    // Goes on in the same folder with the leftovers in it, and must again end with whole files.
    finishes(folder.path());
    areWhole();
  }
}

TEST_F(MultitrackEngine, AWorkingCopyIsUsedAgainOnlyIfItIsWhole) {
  const QString a = QStringLiteral("a");
  const QString path = source(a, tone(2));
  const MultitrackSession session = newSession();
  attach(session, a, path);
  const QByteArray saved = resultOf(session.saveBytes()), copy = bytesOf(workingCopy(a));

  // Opens the saved project in a new session, attaches the same source and returns what the
  // working copy then holds.
  const auto opened = [&] {
    const MultitrackSession next = newSession();
    resultOf(next.load(saved));
    attach(next, a, path);
    return bytesOf(workingCopy(a));
  };
  // Half the bytes are missing, so the copy has to be decoded again and comes out equal to the
  // first.
  write(QStringLiteral("a.working.wav"), copy.left(copy.size() / 2));
  EXPECT_EQ(opened(), copy) << "it was cut off";
  attach(newSession(), a, source(QStringLiteral("other"), tone(1)));  // Whole, so it stays as it is.
  EXPECT_EQ(bytesOf(workingCopy(a)), copy);
  QByteArray quiet = copy;
  // One byte is changed and the size stays the same. If the source were decoded again, the old
  // byte would be back.
  quiet[quiet.size() - 1] = 0x11;
  write(QStringLiteral("a.working.wav"), quiet);
  EXPECT_EQ(opened(), quiet) << "nothing is decoded again";
}

TEST_F(MultitrackEngine, WaveformsShowTheTrackAsItWasRecorded) {
  const WaveformCache cache = resultOf(WaveformCache::newInstance(folder_.path(QStringLiteral("peaks"))));
  const MultitrackSession session = newSession();
  resultOf(session.setWaveformCache(cache));
  const QString a = QStringLiteral("a");
  Samples sound = tone(1, 0.5);
  // The second half is silence: one second of tone, then one of nothing.
  sound.resize(at(2));
  attach(session, a, source(a, sound));
  // Moved by 10 s and turned down to nothing. The waveform must show none of this, as it has the
  // track's own time and level.
  resultOf(session.editTrack(a, 10, false, QStringLiteral(R"([{"time":0,"gain":0}])"), 0.5f));
  resultOf(session.setWaveformTracks({a}));

  const auto ready = [&](const QString& id) {
    // Four buckets over 2 s are 0.5 s each: bucket 1 lies in the tone and bucket 3 in the silence.
    auto buckets = resultOf(session.waveform(id, 0, 2, 4));
    while (buckets[0].pending) buckets = resultOf(session.waveform(id, 0, 2, 4));
    return buckets;
  };
  const auto buckets = ready(a);
  ASSERT_EQ(buckets.size(), 4);
  EXPECT_NEAR(buckets[1].maxAmplitude, 0.5, 0.01);
  EXPECT_EQ(buckets[3].maxAmplitude, 0);
  resultOf(session.stopWaveforms());
  // What has been read already outlives the stop.
  EXPECT_EQ(ready(a).items(), buckets.items());

  const QString b = QStringLiteral("b");
  const QString other = source(b, tone(2));
  attach(session, b, other);
  resultOf(session.setWaveformTracks({a, b}));
  ready(b);
  resultOf(session.removeTrack(b));
  // The track is gone, though its id is still in the list of waveform tracks.
  EXPECT_THROW(resultOf(session.waveform(b, 0, 1, 4)), EngineException);
  resultOf(session.setWaveformTracks({a}));
  const MultitrackSession next = newSession();
  resultOf(next.setWaveformCache(cache));
  attach(next, b, other);
  // The second session shares the cache and the working copy of b. Had the peaks stayed in memory,
  // this first answer would be ready, so it must not be asked for repeatedly here.
  EXPECT_TRUE(resultOf(next.waveform(b, 0, 2, 4))[0].pending) << "memory keeps nothing of a removed track";
}

TEST_F(MultitrackEngine, TheAutomaticMixIsOneStepUnlessItIsCancelled) {
  const QString a = QStringLiteral("a"), b = QStringLiteral("b");
  const MultitrackSession session = newSession();
  Samples late = recordedSpeech();
  // 45 s of silence in front, so that b is inactive while a begins to speak.
  late.insert(late.begin(), at(45), 0);
  attach(session, a, source(a, recordedSpeech()));
  attach(session, b, source(b, late));
  const QByteArray before = resultOf(session.saveBytes());

  resultOf(session.prepareAutoMix());
  resultOf(session.cancelAutoMix());
  // The cancellation came between the preparation and the mix, and the mix still heeds it.
  EXPECT_FALSE(resultOf(session.autoMix(true, false)));
  EXPECT_EQ(resultOf(session.saveBytes()), before);

  // Starts a new job in place of the cancelled one, which the next mix would otherwise take over.
  resultOf(session.prepareAutoMix());
  EXPECT_TRUE(resultOf(session.autoMix(false, false)));
  const QJsonArray points = trackOf(session, 1)["points"].toArray();
  ASSERT_FALSE(points.isEmpty());
  // Inactive tracks are turned down to 0.1 here and not muted. The tolerance covers 0.1 being
  // stored as a float.
  EXPECT_NEAR(points[0].toObject()["gain"].toDouble(), 0.1, 1e-6);
  // The first point holds back to the start, so b stays quiet until shortly before its speech at
  // 45 s.
  EXPECT_GT(points[0].toObject()["time"].toDouble(), 44);
  // One undo takes back the whole mix, however many points it set.
  resultOf(session.undo());
  EXPECT_EQ(resultOf(session.saveBytes()), before);
}

TEST_F(MultitrackEngine, PlaysTheMixASoloOrATrackAlone) {
  // Plays into a virtual device, so the meter can be read on a machine without sound hardware.
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  resultOf(setAudioOutputDevice(QStringLiteral("Virtual output")));
  const QString a = QStringLiteral("a"), b = QStringLiteral("b");
  const MultitrackSession session = newSession();
  // Pausing before anything was ever played must not fail.
  resultOf(session.pause());
  EXPECT_FALSE(resultOf(session.isPlaying()));
  attach(session, a, source(a, tone(30, 0.01)));
  EXPECT_THROW(resultOf(session.play(0, {})), EngineException) << "without its compressor";
  resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));

  // Both channels carry the same tone, so the left one checks the lower bound and the right one
  // the upper. It waits, as the meter follows a change with a delay.
  const auto isHeard = [&](float from, float to) {
    return waitFor([&] {
      const MixMeterReading meter = resultOf(session.mixMeter());
      return meter.left > from && meter.right < to;
    });
  };
  resultOf(session.play(11, {}));
  EXPECT_TRUE(resultOf(session.isPlaying()));
  EXPECT_GE(resultOf(session.position()), 11);
  // A single track keeps its level of 0.01, without the gain of the compressor.
  EXPECT_TRUE(isHeard(0.0099f, 0.0101f)) << "there is nothing to blend it with";
  attach(session, b, source(b, tone(5, 0.4)));
  // Places b from 10 s to 15 s, around the playing position, and mutes it.
  resultOf(session.editTrack(b, 10, true, none_, {}));
  // About 0.0126, which is 1.26 times 0.01: the same factor that the test of the rendered mix
  // measures.
  EXPECT_TRUE(isHeard(0.0124f, 0.0128f)) << "the first track, a little louder through the compressor";
  resultOf(session.setSoloTrack(b));
  EXPECT_TRUE(isHeard(0.2f, 1)) << "though it is muted";
  // 0.4 times 0.001 is 0.0004, well inside the range.
  resultOf(session.previewTrack(b, 10, true, none_, 0.001f));
  EXPECT_TRUE(isHeard(0.0001f, 0.001f)) << "what is tried out is heard at once";

  resultOf(session.play(99, b));
  // Played alone, b has its own time from 0 to 5 s, without the offset of 10.
  EXPECT_LT(resultOf(session.position()), 5) << "its own end lies before that";
  // 0.4 times 3 is 1.2, above full scale, so the clipped flag is set.
  resultOf(session.previewTrack(b, 10, true, none_, 3));
  EXPECT_TRUE(waitFor([&] { return resultOf(session.mixMeter()).clipped; }));
  resultOf(session.resetPreview());
  EXPECT_TRUE(isHeard(0.399f, 0.401f)) << "as it was recorded";
  // Reset after the level is back to normal; while the track was still too loud, the flag would
  // have been set again.
  resultOf(session.resetMixClip());
  resultOf(session.pause());
  EXPECT_FALSE(resultOf(session.isPlaying()));
  EXPECT_EQ(resultOf(session.mixMeter()).left, 0);
  EXPECT_FALSE(resultOf(session.mixMeter()).clipped);
  const double paused = resultOf(session.position());
  resultOf(session.play(paused, b));
  EXPECT_GE(resultOf(session.position()), paused);
  // Leaves 0.1 s to play. An end that is reached stops exactly at 5 s and isn't an error.
  resultOf(session.seek(4.9));
  EXPECT_TRUE(waitFor([&] { return !resultOf(session.isPlaying()); })) << "it ends by itself";
  EXPECT_EQ(resultOf(session.position()), 5);
  EXPECT_FALSE(resultOf(session.playbackError()));

  resultOf(session.setSoloTrack({}));
  resultOf(session.play(20, {}));
  // Cuts off the file while it is being played. Playback has to stop and say why, and not go on in
  // silence.
  ASSERT_TRUE(QFile::resize(workingCopy(a), 1000));
  EXPECT_TRUE(waitFor([&] { return !resultOf(session.isPlaying()); }));
  EXPECT_TRUE(resultOf(session.playbackError()));
}

TEST_F(MultitrackEngine, TheMixHasEachTrackAtItsPlaceAndVolume) {
  const QString a = QStringLiteral("a"), b = QStringLiteral("b"), c = QStringLiteral("c");
  const QString mix = folder_.path(QStringLiteral("mix.wav"));
  const MultitrackSession session = newSession();
  attach(session, a, source(a, tone(70, 0.01)));
  attach(session, b, source(b, tone(1, 0.02)));
  attach(session, c, source(c, tone(2, 0.5)));
  // Over the border between two parts; a muted track still counts for the length.
  const double offset = 59.5 + 7 / kRate;
  // Fades out over the whole second of b. Its gain of 0.5 makes a peak of 0.01 out of 0.02, which
  // is why the expected tone below has 0.01.
  resultOf(session.editTrack(b, offset, false, QStringLiteral(R"([{"time":0,"gain":1},{"time":1,"gain":0}])"),
                             0.5f));
  // Muted, but the last to end, at 69.0001 + 2 = 71.0001 s.
  resultOf(session.editTrack(c, 69.0001, true, none_, {}));
  // Solo is for listening: the rendered mix still has a and b and not c.
  resultOf(session.setSoloTrack(c));
  EXPECT_THROW(resultOf(session.render(mix)), EngineException) << "without its compressor";
  resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));
  resultOf(session.render(mix));
  EXPECT_NEAR(resultOf(session.renderProgress()), 71.0001, 1e-4);

  const Samples mixed = decoded(mix);
  // The offset is rounded to a frame: 69.0001 s are 3,312,004.8 frames, so 3,312,005, and c adds
  // 96,000. Each frame has two samples.
  ASSERT_EQ(mixed.size(), 2 * size_t(std::llround(69.0001 * kRate) + 2 * 48000));
  Samples expected = tone(70, 0.01);
  const Samples quiet = tone(1, 0.01);
  for (size_t i = 0; i < quiet.size(); ++i)
    expected[at(offset) + i] += quiet[i] * float(1 - double(i / 2) / kRate);
  // The compressor turns everything up a little; a single frame out of place would leave 300 times as much.
  for (const double second : {0.0, 30.0, 59.4, 59.6, 60.0, 60.4, 69.8}) {
    double both = 0, wanted = 0, heard = 0;
    for (size_t i = at(second); i < at(second + 0.2); ++i) {
      both += double(expected[i]) * mixed[i];
      wanted += double(expected[i]) * expected[i];
      heard += double(mixed[i]) * mixed[i];
    }
    // both / wanted is the gain that fits the expected sound to the mix best; 1.26 is about 2 dB.
    EXPECT_NEAR(both / wanted, 1.26, 0.02) << second;
    // The share of the mix that is no scaled copy of what is expected: 0 if they differ in volume
    // alone.
    EXPECT_LT(1 - both * both / wanted / heard, 1e-5) << second;
  }
  // After a has ended there is just the muted c, so this is silence, for which powerOf gives
  // 1e-30.
  EXPECT_EQ(powerOf(mixed, 70.1, 71), 1e-30);

  // A cancelled mix leaves the one before.
  const QByteArray before = bytesOf(mix);
  // Renders to the same path. The earlier mix must survive byte for byte, so the new one can't be
  // written over it before it is complete.
  auto cancelled = session.render(mix);
  resultOf(session.cancelRender());
  EXPECT_THROW(resultOf(std::move(cancelled)), EngineException);
  EXPECT_EQ(bytesOf(mix), before);
}

TEST_F(MultitrackEngine, ATrackThatIsTurnedUpTooFarIsHeldDownAndNotClipped) {
  const QString a = QStringLiteral("a"), mix = folder_.path(QStringLiteral("mix.wav"));
  const MultitrackSession session = newSession();
  const Samples recorded = tone(61, 0.5);  // Over the border between two parts.
  attach(session, a, source(a, recorded));
  // 0.5 times 4 would be a peak of 2, twice full scale.
  resultOf(session.editTrack(a, 0, false, none_, 4));
  resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));
  resultOf(session.render(mix));
  const Samples mixed = decoded(mix);
  ASSERT_EQ(mixed.size(), recorded.size());
  // The peak comes out at 1, so the factor is 2 instead of 4. Each sample is compared because
  // clipping would flatten the peaks while the rest went up fourfold. The first and last 0.1 s are
  // left out.
  for (size_t i = at(0.1); i < at(60.9); ++i) ASSERT_NEAR(mixed[i], 2 * recorded[i], 0.001) << i;
}

TEST_F(MultitrackEngine, TheSoundOfARecordingComesOutAsItWentIn) {
  const QString recorded = QStringLiteral("recorded"), updated = QStringLiteral("updated");
  const QString mix = folder_.path(QStringLiteral("mix.wav"));
  const MultitrackSession session = newSession();
  Samples loud = recordedSpeech();
  for (float& sample : loud) sample *= 8;
  attach(session, recorded, source(recorded, loud));
  resultOf(session.lockTiming());
  resultOf(session.configureDravelor(builtFile("VST3/Marlisk.vst3")));
  resultOf(session.render(mix));
  // The mix is imported as a new recording, and its working copy must equal the first one byte for
  // byte.
  attach(newSession(), updated, mix);
  EXPECT_TRUE(bytesOf(workingCopy(updated)) == bytesOf(workingCopy(recorded)));

  resultOf(session.editTrack(recorded, 0, false, none_, 0.5f));
  resultOf(session.render(mix));
  // Shows that an adjustment does change the file, so that the equality after the reset means
  // something.
  EXPECT_FALSE(bytesOf(mix) == bytesOf(workingCopy(recorded)));
  resultOf(session.resetAdjustments());
  resultOf(session.render(mix));
  EXPECT_TRUE(bytesOf(mix) == bytesOf(workingCopy(recorded)));
}

TEST_F(MultitrackEngine, ReverbIsReducedOnceAndAgainAfterACancellation) {
  const QString a = QStringLiteral("a");
  const QString path = source(a, recordedSpeech());
  const MultitrackSession session = newSession();
  attach(session, a, path);
  // No id sets the level for all tracks.
  resultOf(session.setTrackDereverb({}, 3));
  EXPECT_EQ(stateOf(session)["dereverbPending"].toArray(), QJsonArray{a});
  const QString cache = folder_.path(QStringLiteral("a.working.dereverb_3.cache.wav"));

  auto cancelled = session.renderDereverb();
  // Sent before the answer is awaited, so it may come before the work has begun. It must answer
  // false either way and leave no cache.
  session.cancelDereverb();
  EXPECT_FALSE(resultOf(std::move(cancelled)));
  EXPECT_FALSE(QFile::exists(cache));
  // The earlier cancellation doesn't carry over to a new call.
  EXPECT_TRUE(resultOf(session.renderDereverb()));
  EXPECT_TRUE(stateOf(session)["dereverbPending"].toArray().isEmpty());
  EXPECT_FALSE(session.dereverbProgress());
  EXPECT_EQ(QFile(cache).size(), QFile(workingCopy(a)).size());

  const MultitrackSession loaded = newSession();
  resultOf(loaded.load(resultOf(session.saveBytes())));
  attach(loaded, a, path);
  // The cached file lies beside the working copy and is found when the track is attached, so
  // nothing is reduced twice.
  EXPECT_TRUE(stateOf(loaded)["dereverbPending"].toArray().isEmpty()) << "it is there already";
  resultOf(loaded.setTrackDereverb(a, 0));
  // At level 0 this session no longer needs the cached file, and it is deleted here and not by the
  // change of level.
  resultOf(loaded.pruneDereverb());
  EXPECT_FALSE(QFile::exists(cache));
}

}  // namespace
