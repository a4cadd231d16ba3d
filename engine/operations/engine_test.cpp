// The library as the application sees it: through the bridge alone.
#include <gtest/gtest.h>

#include <QDir>
#include <QFile>
#include <QProcess>
#include <cmath>

#include "bridge/change_stream.h"
#include "bridge/engine_bridge.h"
#include "bridge/engine_functions.h"
#include "bridge/transcript/transcript_snapshot.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "core/wire/assistant_schema.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

void connect() {
  if (!EngineBridge::isInitialized())
    resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
}

template <class T>
QString failure(Task<T> task) {
  try {
    resultOf(std::move(task));
  } catch (const EngineException& error) {
    return error.message;
  } catch (const std::exception& error) {
    return QStringLiteral("not a failure of the engine: ") + QString::fromUtf8(error.what());
  }
  return QStringLiteral("no failure");
}

class Engine : public testing::Test {
 protected:
  void SetUp() override { connect(); }

  QString path(const QString& name) const { return folder_.path(name); }

  void run(const QString& program, const QStringList& arguments) const {
    ASSERT_EQ(QProcess::execute(program, arguments), 0) << arguments.join(u' ').toStdString();
  }
  void ffmpeg(const QStringList& arguments) const {
    run(QStringLiteral("ffmpeg"),
        QStringList{QStringLiteral("-v"), QStringLiteral("error"), QStringLiteral("-y")} + arguments);
  }

  /// Spoken words as a WAV file.
  QString speech() const {
    run(QStringLiteral("espeak-ng"), {QStringLiteral("-w"), path(QStringLiteral("speech.wav")),
                                      QStringLiteral("one two three four five six seven eight nine ten")});
    return path(QStringLiteral("speech.wav"));
  }

  /// Ten words of two speakers, each 300 ms long, with 100 ms between them.
  QString transcript() const {
    Transcript transcript{QStringLiteral("en"), 4000, {QStringLiteral("aaaa"), QStringLiteral("bbbb")}, {}};
    for (int i = 0; i < 10; ++i) {
      transcript.words.append({QStringLiteral("w%1").arg(i), i * 400, i * 400 + 300, i / 5, 1});
    }
    QFile file(path(QStringLiteral("transcript.json")));
    EXPECT_TRUE(file.open(QIODevice::WriteOnly));
    file.write(transcript.toFile());
    return file.fileName();
  }

  ImportedRecording import(const QString& audio) const {
    return resultOf(OrvoEditorHandle::importRecording(audio, transcript(), path(QStringLiteral("project")),
                                                      {}, QStringLiteral("audio-1"),
                                                      QStringLiteral("recording-1"), {}));
  }

  Task<OrvoEditorHandle> load(const QString& project, const QString& audio,
                              const WireList<QString>& sounds = {}, const WireList<QString>& units = {},
                              const QString& audioFileId = QStringLiteral("audio-1")) const {
    return OrvoEditorHandle::loadProject(project, audio, path(QStringLiteral("project")), sounds, units, {},
                                         {}, {}, {}, audioFileId, QStringLiteral("recording-1"));
  }

  static QString textOf(const WireList<ApiSpeakerGroup>& groups) {
    QStringList text;
    for (const ApiSpeakerGroup& group : groups)
      text += group.speakerId.value_or(QString()) + ": " + group.text;
    return text.join(QStringLiteral(" | "));
  }
  static QString textOf(const OrvoEditorHandle& project) {
    return textOf(resultOf(project.getSpeakerGroups()));
  }

 private:
  TemporaryFolder folder_;
};

TEST_F(Engine, ImportsEveryFormatAndFindsTheSameAfterSavingAndLoading) {
  const QString spoken = speech();
  for (const char* extension : {"wav", "mp3", "flac", "m4a", "ogg"}) {
    const QString audio = path(QStringLiteral("a.") + extension);
    if (audio != spoken) ffmpeg({QStringLiteral("-i"), spoken, audio});
    const QString working = path(QStringLiteral("working.wav"));
    resultOf(OrvoEditorHandle::normalizeAudioToWorkingWav(audio, working, QStringLiteral("job")));
    const auto metadata = resultOf(OrvoEditorHandle::probeAudioMetadata(working));
    ASSERT_TRUE(metadata);
    EXPECT_EQ(metadata->codec, QStringLiteral("pcm_s24le"));

    const ImportedRecording imported = import(working);
    ASSERT_EQ(imported.savedFiles.size(), 1);
    EXPECT_EQ(textOf(imported.handle), QStringLiteral("aaaa: w0 w1 w2 w3 w4 | bbbb: w5 w6 w7 w8 w9"));
    const double duration = resultOf(imported.handle.getTotalDuration());
    EXPECT_NEAR(duration, *metadata->durationSeconds, 0.001);

    const CommittedEdit edit = resultOf(imported.handle.deleteRangeAndCommit(2, 5, 0));
    ASSERT_EQ(edit.commitId, 1u);
    EXPECT_TRUE(resultOf(imported.handle.hasUnsavedProjectChanges()));
    const auto group = resultOf(imported.handle.textOnlyReplace(0, 0, QStringLiteral("zero")));
    const WireList<SavedFile> saved = resultOf(imported.handle.saveProject());
    EXPECT_FALSE(resultOf(imported.handle.hasUnsavedProjectChanges()));

    const OrvoEditorHandle loaded = resultOf(load(saved.last().path, working));
    EXPECT_EQ(textOf(loaded), textOf(imported.handle));
    EXPECT_EQ(resultOf(loaded.getPendingGroups()).items(),
              resultOf(imported.handle.getPendingGroups()).items());
    EXPECT_EQ(resultOf(loaded.getPendingGroups())[0].groupId, group);
    EXPECT_EQ(resultOf(loaded.getCommits()).items(), resultOf(imported.handle.getCommits()).items());
    EXPECT_EQ(resultOf(loaded.getCommits())[0].createdAt, 0u) << "the original is as old as the recording";
    EXPECT_EQ(resultOf(loaded.getActiveCommitId()), 1u);
    EXPECT_EQ(textOf(resultOf(loaded.getOriginalSpeakerGroups())),
              QStringLiteral("aaaa: w0 w1 w2 w3 w4 | bbbb: w5 w6 w7 w8 w9"));
  }
}

TEST_F(Engine, ToChooseACompositionLeavesNothingToSaveAndIsThereAgainWhenItIsOpened) {
  const QString audio = speech();
  OrvoEditorHandle project = import(audio).handle;
  resultOf(project.deleteRangeAndCommit(2, 2, 0));
  const QString file = resultOf(project.saveProject()).last().path;
  resultOf(project.restoreCommit(0, 1));
  EXPECT_EQ(resultOf(project.getActiveCommitId()), 0u);
  EXPECT_FALSE(resultOf(project.hasUnsavedProjectChanges()));
  resultOf(project.stopStemWorkerAndClose());
  project = resultOf(load(file, audio));
  EXPECT_EQ(resultOf(project.getActiveCommitId()), 0u);
}

TEST_F(Engine, ASoundThatNoSaveHasNamedGoesWhenNothingCanBringItBack) {
  const QString audio = speech();
  const auto sounds = [this](const char* name = "*.wav") {
    return QDir(path(QStringLiteral("project"))).entryList({QString::fromLatin1(name)}, QDir::Files).size();
  };
  OrvoEditorHandle project = import(audio).handle;
  resultOf(project.importBackgroundMusicClip(audio, 0, {}));
  resultOf(project.saveProject());
  resultOf(project.importAudioAsUnitFromPath(audio, QStringLiteral("never used")));
  resultOf(project.importBackgroundMusicClip(audio, 1, {}));
  resultOf(project.undo());
  const QString file = resultOf(project.saveProject()).last().path;
  EXPECT_EQ(sounds("unsaved_*.wav"), 2) << "what a crash leaves is known by its name";
  resultOf(project.stopStemWorkerAndClose());
  EXPECT_TRUE(waitFor([&] { return sounds("unsaved_*.wav") == 1; }));

  // Whoever opens the project again can still have it.
  project = resultOf(load(file, audio));
  resultOf(project.redo());
  EXPECT_EQ(resultOf(project.getBackgroundMusicClips()).size(), 2);
  resultOf(project.undo());
  resultOf(project.saveProject());
  resultOf(project.stopStemWorkerAndClose());
  resultOf(forgetClosedEdits(QStringLiteral("recording-2")));
  EXPECT_EQ(sounds(), 2);
  resultOf(forgetClosedEdits(QStringLiteral("recording-1")));
  EXPECT_EQ(sounds(), 1);

  project = resultOf(load(file, audio));
  auto late = project.importBackgroundMusicClip(audio, 0, {});
  resultOf(project.stopStemWorkerAndClose());
  failure(std::move(late));
  EXPECT_TRUE(waitFor([&] { return sounds() == 1; }));
}

/// What the transcript shows, word by word.
QString shownBy(const WireList<ApiSpeakerGroup>& groups) {
  QString text;
  for (const ApiSpeakerGroup& group : groups) {
    text += QStringLiteral("\n%1 %2 %3:")
                .arg(group.speakerId.value_or(QString()))
                .arg(group.startMs)
                .arg(group.endMs);
    for (const ApiWordEntry& word : group.words) {
      text += QStringLiteral(" [%1 %2 '%3' %4-%5")
                  .arg(word.stateIndex)
                  .arg(word.unitId)
                  .arg(word.text)
                  .arg(word.startMs)
                  .arg(word.endMs);
      text += QStringLiteral(" %1 %2%3%4%5%6 %7 %8]")
                  .arg(word.groupId.value_or(0))
                  .arg(word.isPendingInsert)
                  .arg(word.isPendingDelete)
                  .arg(word.paragraphStart)
                  .arg(word.isImported)
                  .arg(word.isSilence)
                  .arg(word.silenceDurationMs)
                  .arg(word.gainDb);
    }
  }
  return text;
}
QString shownBy(const TranscriptSnapshot& transcript) {
  QString text;
  for (const TranscriptSnapshot::SpeakerRun& run : transcript.speakerRuns()) {
    const TranscriptUnit last = transcript[run.units.end - 1];
    text += QStringLiteral("\n%1 %2 %3:")
                .arg(run.speakerId)
                .arg(transcript[run.units.first].startMs())
                .arg(last.endMs());
    for (const TranscriptUnit& unit : transcript.units(run.units)) {
      text += QStringLiteral(" [%1 %2 '%3' %4-%5")
                  .arg(unit.index())
                  .arg(unit.id())
                  .arg(unit.text())
                  .arg(unit.startMs())
                  .arg(unit.endMs());
      text += QStringLiteral(" %1 %2%3%4%5%6 %7 %8]")
                  .arg(unit.groupId().value_or(0))
                  .arg(unit.isPendingInsert())
                  .arg(unit.isPendingDelete())
                  .arg(unit.startsParagraph())
                  .arg(unit.isImported())
                  .arg(unit.isSilence())
                  .arg(unit.isSilence() ? unit.durationMs() : 0)
                  .arg(unit.gainDb());
    }
  }
  return text;
}

TEST_F(Engine, SendsOnlyTheBlocksOfTheTranscriptThatAnEditMade) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const quint64 jingle = resultOf(project.importAudioAsUnitFromPath(audio, QStringLiteral("jingle")));
  TranscriptSnapshot transcript;
  const auto refresh = [&] {
    const auto reply = resultOf(project.getTranscriptBlocks(transcript.blockIds(), false));
    transcript = transcript.updated(reply);
    EXPECT_EQ(shownBy(transcript), shownBy(resultOf(project.getSpeakerGroups())));
    EXPECT_EQ(transcript.version(), resultOf(project.getStateVersion()));
    return reply.newBlocks.size();
  };
  EXPECT_EQ(refresh(), 1);
  EXPECT_EQ(refresh(), 0);
  const TranscriptSnapshot before = transcript;
  resultOf(project.insertUnitAndCommit(jingle, 3, 0));
  resultOf(project.setUnitGainDb(5, -3));
  resultOf(project.deleteRange(7, 8));
  resultOf(project.textOnlyReplace(1, 2, QStringLiteral("caf\u00e9 \U0001F600")));
  EXPECT_EQ(refresh(), 1);
  EXPECT_EQ(transcript.changeSince(before).removed, (UnitRange{2, 8}));
  const auto original = resultOf(project.getTranscriptBlocks({}, true));
  EXPECT_TRUE(TranscriptSnapshot().updated(original).changeSince(before).isEmpty());
}

TEST_F(Engine, AWordOfMegabytesIsKeptWholeAndShownInPart) {
  const OrvoEditorHandle project = import(speech()).handle;
  const QString word = QStringLiteral("x").repeated(5'000'000);
  resultOf(project.textOnlyReplace(2, 2, word));
  EXPECT_LT(resultOf(project.getTranscriptBlocks({}, false)).newBlocks[0].text.size(), 2'000);
  EXPECT_LT(resultOf(project.getSpeakerGroups())[0].text.size(), 2'000);
  resultOf(project.exportSubtitles({}, QStringLiteral("txt"), path(QStringLiteral("a.txt")), 10, {}, {}));
  EXPECT_TRUE(readFile(path(QStringLiteral("a.txt"))).contains(word.toUtf8()));
}

TEST_F(Engine, OtherTextWaitsForTheDecisionOnWhatIsProposed) {
  const OrvoEditorHandle project = import(speech()).handle;
  const auto deletion = resultOf(project.deleteRange(3, 3));
  const quint64 version = resultOf(project.getStateVersion());
  EXPECT_EQ(resultOf(project.textOnlyReplace(2, 4, QStringLiteral("x"))), std::nullopt);
  EXPECT_EQ(resultOf(project.textOnlyReplaceGuarded(2, 4, QStringLiteral("x"), {})).groupId, std::nullopt);
  EXPECT_EQ(resultOf(project.getStateVersion()), version);
  EXPECT_TRUE(deletion);
}

TEST_F(Engine, AnAddedSoundIsStoredWithItsUnitsAndComesBack) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const quint64 unit = resultOf(project.importAudioAsUnitFromPath(audio, QStringLiteral("jingle")));
  EXPECT_EQ(resultOf(project.saveProject()).size(), 1) << "it is no part of the edit yet";
  resultOf(project.insertUnitAndCommit(unit, 1, 0));
  const WireList<SavedFile> saved = resultOf(project.saveProject());
  ASSERT_EQ(saved.size(), 3);
  EXPECT_EQ(saved[0].fileType, SavedFileType::sessionAudio);
  EXPECT_EQ(saved[1].fileType, SavedFileType::sessionUnits);
  EXPECT_EQ(saved[1].audioFileId, saved[0].uuid);
  EXPECT_EQ(resultOf(project.saveProject()).size(), 1) << "sounds are handed over once";

  const QString moved = path(QStringLiteral("moved.wav"));
  ASSERT_TRUE(QFile::rename(saved[0].path, moved));
  const QString missing = failure(load(saved[2].path, audio));
  EXPECT_EQ(missing, QStringLiteral("Added audio is still syncing: ") + saved[0].uuid);
  const OrvoEditorHandle loaded = resultOf(load(saved[2].path, audio, {moved}, {saved[1].path}));
  const auto groups = resultOf(loaded.getSpeakerGroups());
  EXPECT_EQ(groups[1].importFilename, QStringLiteral("jingle"));
  EXPECT_EQ(resultOf(loaded.saveProject()).size(), 1);
}

TEST_F(Engine, WhatWasDoneBeforeAnotherProjectWasOpenedCanStillBeTakenBack) {
  const QString audio = speech();
  const OrvoEditorHandle first = import(audio).handle;
  const QString all = textOf(first);
  const quint64 copied = resultOf(first.getSpeakerGroups())[0].words[1].unitId;
  resultOf(first.copyUnitsToPositionAndCommit({copied}, 3, 0));
  const QString withCopy = textOf(first);
  resultOf(first.deleteRangeAndCommit(0, 6, 1));
  const QString shorter = textOf(first);
  const WireList<SavedFile> saved = resultOf(first.saveProject());
  resultOf(first.stopStemWorkerAndClose());

  const OrvoEditorHandle again = resultOf(load(saved.last().path, audio));
  EXPECT_EQ(textOf(again), shorter);
  resultOf(again.undo());
  EXPECT_EQ(textOf(again), withCopy);
  // What the file didn't hold can be edited like the rest.
  const quint64 copy = resultOf(again.getSpeakerGroups())[0].words[4].unitId;
  resultOf(again.copyUnitsToPositionAndCommit({copy}, 0, 1));
  for (int i = 0; i < 2; ++i) resultOf(again.undo());
  EXPECT_EQ(textOf(again), all);

  // The file holds another edit than the one that was closed.
  resultOf(again.stopStemWorkerAndClose());
  const OrvoEditorHandle older = resultOf(load(saved.last().path, audio));
  EXPECT_EQ(textOf(older), shorter);
  EXPECT_TRUE(failure(older.undo()).contains(QStringLiteral("Nothing to undo")));
}

TEST_F(Engine, WhatCanBeTakenBackStaysWhenAProjectIsOpenedAgainInItsOwnPlace) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString all = textOf(project);
  resultOf(project.removeBackgroundClip(resultOf(project.importBackgroundMusicClip(audio, 0, {}))));
  resultOf(project.importBackgroundMusicClip(audio, 1, {}));
  const auto musicStart = [&] { return resultOf(project.getBackgroundMusicClips())[0].timelineStart; };
  resultOf(project.deleteRangeAndCommit(0, 4, 0));
  EXPECT_LT(musicStart(), 0.5);
  const QString file = resultOf(project.saveProject()).last().path;
  for (int i = 0; i < 3; ++i)
    resultOf(project.reloadProject(file, audio, path(QStringLiteral("project")), {}, {}, {}, {}, {}, {}, {}));
  resultOf(project.undo());
  EXPECT_EQ(textOf(project), all);
  EXPECT_NEAR(musicStart(), 1, 0.001) << "with the words that it lay under";
  for (int i = 0; i < 2; ++i) resultOf(project.undo());
  EXPECT_EQ(resultOf(project.getBackgroundMusicClips()).size(), 1) << "no save has named it";
}

/// Another computer, which knows of no undo here, has found that nobody needs it.
TEST_F(Engine, ASoundWhoseFileIsGoneComesBackWithAnUndo) {
  const QString audio = speech();
  OrvoEditorHandle project = import(audio).handle;
  const quint64 jingle = resultOf(project.importAudioAsUnitFromPath(audio, QStringLiteral("jingle")));
  resultOf(project.insertUnitAndCommit(jingle, 1, 0));
  const QString file = resultOf(project.saveProject()).first().path, with = textOf(project);
  const auto isSavedAnew = [&] {
    return resultOf(project.saveProject()).first().path == file && QFile::exists(file);
  };
  ASSERT_TRUE(QFile::remove(file));
  resultOf(project.deleteRangeAndCommit(0, 0, 0));
  EXPECT_TRUE(isSavedAnew()) << "while the project is open";

  resultOf(project.undo());
  resultOf(project.undo());
  const QString without = resultOf(project.saveProject()).last().path;
  resultOf(project.stopStemWorkerAndClose());
  ASSERT_TRUE(QFile::remove(file));
  project = resultOf(load(without, audio));
  resultOf(project.redo());
  EXPECT_EQ(textOf(project), with);
  EXPECT_TRUE(isSavedAnew());
}

TEST_F(Engine, ALoadThatFailsForASoundLeavesWhatCanBeTakenBackToTheNextOne) {
  const QString audio = speech();
  OrvoEditorHandle project = import(audio).handle;
  const quint64 jingle = resultOf(project.importAudioAsUnitFromPath(audio, QStringLiteral("jingle")));
  resultOf(project.insertUnitAndCommit(jingle, 1, 0));
  const QString with = textOf(project);
  // No save has named this one: only what can be taken back leads to it.
  resultOf(project.removeBackgroundClip(resultOf(project.importBackgroundMusicClip(audio, 0, {}))));
  resultOf(project.deleteRangeAndCommit(2, 4, 1));
  const WireList<SavedFile> saved = resultOf(project.saveProject());
  resultOf(project.stopStemWorkerAndClose());

  const QString file = saved.first().path, away = path(QStringLiteral("away.wav"));
  ASSERT_TRUE(QFile::rename(file, away));
  for (int i = 0; i < 2; ++i)
    EXPECT_TRUE(failure(load(saved.last().path, audio)).contains(QStringLiteral("still syncing")));
  ASSERT_TRUE(QFile::rename(away, file));
  project = resultOf(load(saved.last().path, audio));
  resultOf(project.undo());
  EXPECT_EQ(textOf(project), with);
  resultOf(project.undo());
  EXPECT_EQ(resultOf(project.getBackgroundMusicClips()).size(), 1);
  resultOf(project.stopStemWorkerAndClose());
}

TEST_F(Engine, AProcessThatIsKilledWhileSavingLeavesWholeProjects) {
  const QString audio = speech();
  QStringList saved;
  for (int round = 0; round < 6; ++round) {
    QProcess saver;
    saver.start(builtFile("engine/engine_test_saver"),
                {builtFile("liborvoeditor.so"), audio, transcript(), path(QStringLiteral("project"))});
    // Let it save a few times, then end it in the middle of what it does.
    while (saver.bytesAvailable() < 200 * (round + 1)) ASSERT_TRUE(saver.waitForReadyRead());
    saver.kill();
    saver.waitForFinished();
    saved += QString::fromUtf8(saver.readAllStandardOutput()).split(u'\n', Qt::SkipEmptyParts);
  }
  const QDir folder(path(QStringLiteral("project")));
  const QStringList files = folder.entryList({QStringLiteral("*.bin")});
  EXPECT_GE(files.size(), saved.size());
  for (const QString& file : files)
    EXPECT_EQ(failure(load(folder.filePath(file), audio)), QStringLiteral("no failure"));
  for (const QString& file : saved) EXPECT_TRUE(QFile::exists(file));
}

TEST_F(Engine, WhatIsNoProjectGetsAClearErrorWithoutAPath) {
  const QString audio = speech();
  const QString saved = import(audio).savedFiles[0].path;
  QFile file(saved);
  ASSERT_TRUE(file.open(QIODevice::ReadOnly));
  const QByteArray content = file.readAll();
  const auto written = [&](const QByteArray& bytes) {
    QFile changed(path(QStringLiteral("changed.bin")));
    EXPECT_TRUE(changed.open(QIODevice::WriteOnly));
    changed.write(bytes);
    return changed.fileName();
  };
  QByteArray damaged = content;
  damaged[damaged.size() / 2] = char(~damaged[damaged.size() / 2]);
  QByteArray later = content;
  later[11] = 99;

  EXPECT_EQ(failure(load(written(damaged), audio)),
            QStringLiteral("The project file is damaged: it can't be deserialized"));
  EXPECT_EQ(failure(load(written(content.left(content.size() / 2)), audio)),
            QStringLiteral("The project file is damaged: it can't be deserialized"));
  EXPECT_EQ(failure(load(written(later), audio)),
            QStringLiteral("The project file was written by a later version: 99"));
  EXPECT_EQ(failure(load(written({}), audio)),
            QStringLiteral("The project file is damaged: it can't be deserialized"));
  EXPECT_EQ(failure(load(path(QStringLiteral("none.bin")), audio)),
            QStringLiteral("The project file was not found"));
  EXPECT_EQ(failure(load(saved, path(QStringLiteral("none.wav")))),
            QStringLiteral("The audio file was not found"));
}

TEST_F(Engine, WhatNeedsAModelSaysSoAndReadsStayNeutral) {
  const OrvoEditorHandle project = import(speech()).handle;
  EXPECT_FALSE(resultOf(project.musicDetectionPending()));
  EXPECT_EQ(resultOf(project.awaitDetectors()), std::nullopt);
  EXPECT_TRUE(resultOf(project.breathScanNeeded()));
  EXPECT_EQ(failure(project.scanBreaths(QString(), 0)),
            QStringLiteral("Breath detection is not available: its model is not installed"));
  EXPECT_EQ(resultOf(project.getStemCacheStatus()).state, StemCacheState::blockedNoModel);
  EXPECT_TRUE(failure(project.authorMusicSeparation(0, 3)).contains(u"its model is not installed"));
  EXPECT_EQ(failure(project.replaceSentences(0, 0, QStringLiteral("one"))),
            QStringLiteral("No back end is known that could speak"));
}

TEST_F(Engine, FindsMusicInAFileBeforeItIsOpened) {
  const QString audio = path(QStringLiteral("intro.wav"));
  ffmpeg(
      {"-f", "g722", "-ss", "10", "-i", "/usr/share/asterisk/moh/macroform-cold_day.g722", "-t", "8", audio});
  const QString model = builtFile("data/packaged/assets/music_detect/orvo-music-detect.onnx");
  resultOf(warmMusicDetector(model));
  const PrecomputedMusic music = resultOf(detectMusicForAudio(audio, model));
  EXPECT_EQ(music.detectorVersion.size(), 64) << "the model's digest";
  ASSERT_EQ(music.ranges.size(), 1);
  EXPECT_NEAR(music.ranges[0].start, 0, 1);
  EXPECT_NEAR(music.ranges[0].end, 8, 1);
  EXPECT_EQ(failure(detectMusicForAudio(audio, transcript())),
            QStringLiteral("The model is not of orvo-music-parameters-8"));
}

TEST_F(Engine, WhatWasCancelledSaysThatAndNothingElse) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const quint64 generation = project.getBreathScanGeneration();
  project.cancelBreathScan(generation);
  EXPECT_EQ(failure(project.scanBreaths(QString(), generation)), QStringLiteral("Breath scan cancelled"));
  const quint64 next = project.getBreathScanGeneration();
  project.cancelBreathScan(generation);
  EXPECT_TRUE(failure(project.scanBreaths(QString(), next)).contains(u"not installed"))
      << "a late cancel is for the old scan";

  // These may be done before the cancel arrives: then they are tried again.
  EXPECT_TRUE(waitFor([&] {
    auto correcting = project.replaceSentences(0, 0, QStringLiteral("one"));
    project.requestInpaintCancel();
    return failure(std::move(correcting)) == QStringLiteral("TTS_CANCELLED");
  }));
  EXPECT_TRUE(waitFor([&] {
    auto probing = OrvoEditorHandle::probeChannelActivity(audio, QStringLiteral("probe"));
    OrvoEditorHandle::cancelAudioJob(QStringLiteral("probe"));
    return failure(std::move(probing)).contains(u"Audio probe cancelled");
  })) << "no answer would pass for a file without sound";
}

TEST_F(Engine, ATopicLastsAsLongAsOneOfItsWords) {
  const QString audio = speech();
  Transcript words = Transcript::fromFile(readFile(transcript()));
  words.topics = {{0, QStringLiteral("Bees")}, {4, QStringLiteral("Trains")}};
  writeFileAtomically(path(QStringLiteral("topics.json")), words.toFile());
  const auto imported = resultOf(OrvoEditorHandle::importRecording(
      audio, path(QStringLiteral("topics.json")), path(QStringLiteral("project")), {}, {}, {}, {}));
  const auto topicsOf = [](const OrvoEditorHandle& project) {
    QStringList topics;
    for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups()))
      for (const ApiWordEntry& word : group.words)
        if (word.topic) topics += word.text + u' ' + *word.topic;
    QStringList same;
    const TranscriptSnapshot snapshot =
        TranscriptSnapshot().updated(resultOf(project.getTranscriptBlocks({}, false)));
    for (const TranscriptSnapshot::Topic& topic : snapshot.topics())
      same += snapshot[topic.first].text().toString() + u' ' + topic.title;
    EXPECT_EQ(topics, same);
    return topics.join(u'|');
  };
  const OrvoEditorHandle& project = imported.handle;
  EXPECT_EQ(topicsOf(project), QStringLiteral("w0 Bees|w4 Trains"));
  resultOf(project.deleteRange(8, 8));
  EXPECT_EQ(topicsOf(project), QStringLiteral("w0 Bees|w5 Trains"));
  resultOf(project.deleteRangeAndCommit(0, 7, 0));
  const OrvoEditorHandle loaded = resultOf(load(resultOf(project.saveProject()).last().path, audio));
  EXPECT_EQ(topicsOf(loaded), QStringLiteral("w5 Trains"));
}

TEST_F(Engine, AnUnknownCodecIsProbedAsSuchAndNotConverted) {
  const QString audio = speech();
  QFile file(audio);
  ASSERT_TRUE(file.open(QIODevice::ReadWrite));
  file.seek(20);  // the format tag
  file.write("\x34\x77");
  file.close();
  EXPECT_EQ(resultOf(OrvoEditorHandle::probeAudioMetadata(audio)).value().codec, QStringLiteral("unknown"));
  EXPECT_EQ(failure(OrvoEditorHandle::normalizeAudioToWorkingWav(audio, path(QStringLiteral("out.wav")), {})),
            QStringLiteral("The audio is coded in an unknown way"));
}

TEST_F(Engine, WhatIsDraggedIsDrawnButNoPartOfTheProject) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString clip = resultOf(project.importBackgroundMusicClip(audio, 0, {}));
  resultOf(project.setBackgroundClipTrim(clip, 0, 1, 0));  // The words end behind it.
  resultOf(project.saveProject());
  const auto firstWord = [&] { return resultOf(project.getWaveformForTimelineRange(0, 0.2, 1))[0]; };
  ASSERT_TRUE(waitFor([&] { return !firstWord().pending; }));
  const double recorded = firstWord().maxAmplitude;
  const auto drawnDb = [&] { return std::round(20 * std::log10(firstWord().maxAmplitude / recorded)); };
  const double duration = resultOf(project.getTotalDuration());
  const QString speaker = QStringLiteral("aaaa");

  resultOf(project.setSpeakerGainLive(speaker, -6));
  resultOf(project.setBackgroundClipGainDbLive(clip, -6));
  resultOf(project.setUnitGainDbLive(0, -3));
  resultOf(project.setTargetWordPreviewRange(0, 0, 0.25));
  EXPECT_EQ(drawnDb(), -9);
  EXPECT_NEAR(resultOf(project.getTotalDuration()), duration - 0.05, 1e-6);
  resultOf(project.clearTargetWordPreview());
  EXPECT_EQ(drawnDb(), -9) << "a word's timing and its gain are tried out side by side";
  EXPECT_EQ(resultOf(project.getTotalDuration()), duration);
  EXPECT_FALSE(resultOf(project.hasUnsavedProjectChanges()));
  EXPECT_EQ(resultOf(project.getSpeakerGain(speaker)), 0);
  EXPECT_EQ(resultOf(project.getBackgroundClipGainDb(clip)), 0);

  resultOf(project.setSpeakerGain(speaker, -2));
  resultOf(project.setUnitGainDb(0, -1));
  EXPECT_EQ(drawnDb(), -3) << "what is set takes the place of what was dragged";
  resultOf(project.undo());
  EXPECT_EQ(drawnDb(), -2);
}

TEST_F(Engine, WordLevellingIsPartOfTheEditUndoneWithItAndKeptByTheProject) {
  const QString audio = path(QStringLiteral("tone.wav"));
  ffmpeg({QStringLiteral("-f"), QStringLiteral("lavfi"), QStringLiteral("-i"), QStringLiteral("sine=d=4"),
          QStringLiteral("-af"), QStringLiteral("volume=0.5:enable='between(t,1.6,1.9)'"), audio});
  const ImportedRecording imported = import(audio);
  const OrvoEditorHandle& project = imported.handle;
  const auto levelling = [](const OrvoEditorHandle& of) { return resultOf(of.getWordLevelling()); };
  EXPECT_EQ(levelling(project), WordLevelling());

  auto asked = project.setWordLevelling(true, 1.0f, 0);
  resultOf(project.deleteRangeAndCommit(0, 1, 0));  // While the words are measured.
  EXPECT_EQ(resultOf(std::move(asked)).commitId, 1u);
  EXPECT_EQ(project.getWordLevelingProgress(), 1);
  const WordLevelling wanted{true, 1.0f};
  EXPECT_EQ(levelling(project), wanted);
  const QString file = resultOf(project.saveProject()).last().path;
  EXPECT_EQ(levelling(resultOf(load(file, audio))), wanted);

  resultOf(project.setWordLevelling(false, {}, 1));
  EXPECT_EQ(levelling(project), WordLevelling());
  resultOf(project.undo());
  EXPECT_EQ(levelling(project), wanted);
  EXPECT_EQ(failure(project.setWordLevelling(true, 1.5f, 1)),
            QStringLiteral("The amount must be from 0 to 1"));
}

TEST_F(Engine, LevelledSpeakersStaySoInTheProjectUntilAFaderMovesOrTheSoundIsReplaced) {
  const QString audio = path(QStringLiteral("tone.wav")), ann = QStringLiteral("aaaa"),
                ben = QStringLiteral("bbbb");
  ffmpeg({QStringLiteral("-f"), QStringLiteral("lavfi"), QStringLiteral("-i"), QStringLiteral("sine=d=8"),
          QStringLiteral("-af"), QStringLiteral("volume=0.5:enable='gte(t,4)'"), audio});
  const Transcript talk{"en", 8000, {ann, ben}, {{"one", 0, 4000, 0, 1}, {"two", 4000, 8000, 1, 1}}};
  writeFileAtomically(path(QStringLiteral("talk.json")), talk.toFile());
  const OrvoEditorHandle project =
      resultOf(OrvoEditorHandle::importRecording(
                   audio, path(QStringLiteral("talk.json")), path(QStringLiteral("project")), {},
                   QStringLiteral("audio-1"), QStringLiteral("recording-1"), {}))
          .handle;
  const auto gains = [&](const OrvoEditorHandle& of) {
    return QList<double>{resultOf(of.getSpeakerGain(ann)), resultOf(of.getSpeakerGain(ben))};
  };
  resultOf(project.setSpeakerGain(ann, -1));
  EXPECT_TRUE(resultOf(project.setSpeakerLevelling(true)));
  const QList<double> levelled = gains(project);
  EXPECT_NEAR(levelled[1] - levelled[0], 6, 0.2);
  EXPECT_FALSE(resultOf(project.setSpeakerLevelling(true))) << "they are";

  const QString file = resultOf(project.saveProject()).last().path;
  const OrvoEditorHandle opened = resultOf(load(file, audio));
  EXPECT_TRUE(resultOf(opened.getSpeakerLevelling()));
  EXPECT_EQ(gains(opened), levelled);
  EXPECT_TRUE(resultOf(opened.setSpeakerLevelling(false)));
  EXPECT_FALSE(resultOf(opened.getSpeakerLevelling()));
  EXPECT_EQ(gains(opened), (QList<double>{-1, 0})) << "as before";

  resultOf(opened.setSpeakerLevelling(true));
  resultOf(opened.setSpeakerGain(ben, -2));
  EXPECT_FALSE(resultOf(opened.getSpeakerLevelling()));
  resultOf(opened.setSpeakerLevelling(false));
  EXPECT_EQ(gains(opened), (QList<double>{levelled[0], -2}));

  const OrvoEditorHandle replaced = resultOf(load(file, audio, {}, {}, QStringLiteral("audio-2")));
  EXPECT_FALSE(resultOf(replaced.getSpeakerLevelling())) << "they were, in the sound before";
  EXPECT_EQ(gains(replaced), levelled);
}

TEST_F(Engine, AReloadThatFailsKeepsTheOpenProjectAndOneThatWorksEndsWhatWasPlanned) {
  const QString audio = speech();
  const ImportedRecording imported = import(audio);
  const OrvoEditorHandle& project = imported.handle;
  const auto reload = [&](const QString& file) {
    return project.reloadProject(file, audio, path(QStringLiteral("project")), {}, {}, {}, {}, {},
                                 QStringLiteral("audio-2"), {});
  };
  const QString planned =
      resultOf(project.textOnlyReplaceGuarded(0, 0, QStringLiteral("w0"), {})).executionContext;
  resultOf(project.deleteRangeAndCommit(0, 9, 0));
  EXPECT_EQ(failure(reload(path(QStringLiteral("none.bin")))),
            QStringLiteral("The project file was not found"));
  EXPECT_EQ(textOf(project), QStringLiteral("bbbb: w5 w6 w7 w8 w9"));

  resultOf(reload(imported.savedFiles[0].path));
  EXPECT_EQ(textOf(project), QStringLiteral("aaaa: w0 w1 w2 w3 w4 | bbbb: w5 w6 w7 w8 w9"));
  const quint64 first = resultOf(project.currentUnits())[0];
  EXPECT_EQ(resultOf(project.getUnitInfo(first)).audioFileId, QStringLiteral("audio-2"))
      << "it would be drawn with the waveform of the audio before";
  EXPECT_TRUE(failure(project.textOnlyReplaceGuarded(0, 0, QStringLiteral("one"), planned))
                  .contains(u"STALE_REVISION"));
  resultOf(project.stopStemWorkerAndClose());
  EXPECT_EQ(failure(project.currentUnits()), QStringLiteral("The project is closed"));
}

TEST_F(Engine, DrawsTheEditedTimelineFromASharedCache) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const WaveformCache cache = resultOf(WaveformCache::newInstance(path(QStringLiteral("peaks"))));
  int changes = 0;
  ChangeStream stream = cache.changes();
  stream.listen([&](quint64) { ++changes; });
  resultOf(project.setWaveformCache(cache));
  const double duration = resultOf(project.getTotalDuration());
  resultOf(project.getWaveformForTimelineRange(0, duration, 8));
  EXPECT_TRUE(waitFor([&] { return changes > 0; }));

  const auto whole = resultOf(project.getWaveformForTimelineRange(0, 2 * duration, 16));
  EXPECT_FALSE(whole[1].pending);
  EXPECT_GT(whole[1].maxAmplitude, 0.1);
  EXPECT_EQ(whole[15].maxAmplitude, 0) << "past the end it is quiet, not unknown";
  EXPECT_FALSE(whole[15].pending || whole[15].failed);
  resultOf(project.setSpeakerGain(QStringLiteral("aaaa"), -20));
  EXPECT_NEAR(resultOf(project.getWaveformForTimelineRange(0, 2 * duration, 16))[1].maxAmplitude,
              whole[1].maxAmplitude / 10, 0.001);
}

TEST_F(Engine, TakesNoGainThatIsNoNumber) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString clip = resultOf(project.importBackgroundMusicClip(audio, 0, {}));
  const quint64 version = resultOf(project.getStateVersion());
  const QString ann = QStringLiteral("aaaa"),
                refusal = QStringLiteral("The gain is not a number of decibels");
  for (const double gain : {std::nan(""), HUGE_VAL, -HUGE_VAL, 1e300}) {
    EXPECT_EQ(failure(project.setMasterGainDb(float(gain))), refusal);
    EXPECT_EQ(failure(project.setSpeakerGain(ann, gain)), refusal);
    EXPECT_EQ(failure(project.setUnitGainDb(0, float(gain))), refusal);
    EXPECT_EQ(failure(project.setBackgroundClipGainDb(clip, gain)), refusal);
    EXPECT_EQ(failure(project.setAllBackgroundMusicGainDb(gain)), refusal);
    resultOf(project.setSpeakerGainLive(ann, gain));
    resultOf(project.setUnitGainDbLive(0, float(gain)));
    resultOf(project.setBackgroundClipGainDbLive(clip, gain));
  }
  EXPECT_FALSE(failure(project.repositionBackgroundClip(clip, HUGE_VAL)).contains(u"no failure"));
  EXPECT_EQ(resultOf(project.getStateVersion()), version);
}

TEST_F(Engine, KeepsEffectsAndPlacesWithTheComposition) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString brivel = builtFile("VST3/Brivel.vst3"), marlisk = builtFile("VST3/Marlisk.vst3");
  EXPECT_TRUE(
      failure(project.initVstHostsManaged({brivel, path(QStringLiteral("None.vst3"))})).contains(u"None"));
  EXPECT_EQ(failure(project.listVstParamsForHost(1)), QStringLiteral("The effects are not available"));
  EXPECT_EQ(resultOf(project.initVstHostsManaged({brivel, marlisk})).size(), 2);
  EXPECT_EQ(resultOf(project.listVstParamsForHost(1))[6].name, QStringLiteral("Bypass"));

  // What the application writes at each opening.
  const quint64 version = resultOf(project.getStateVersion());
  const std::vector<float> resting[] = {{0.6f, 0, 0, 0.5f}, {1, 0.2f, 0.4000001f, 0.5f, 0}};
  for (quint64 host = 0; host < 2; ++host) {
    for (quint64 i = 0; i < resting[host].size(); ++i)
      resultOf(project.setVstParamForHost(host, i, resting[host][i]));
    resultOf(project.setVstBypassForHost(host, true));
  }
  resultOf(project.setVstParamForHost(1, 6, 1));
  EXPECT_EQ(resultOf(project.getStateVersion()), version);

  for (const auto& [host, index, value] : std::vector<std::tuple<quint64, quint64, float>>{
           {2, 0, 0.5f}, {0, 4, 0.5f}, {1, 5, 0.5f}, {1, 7, 0.5f}, {0, 0, 1.1f}, {0, 0, std::nanf("")}}) {
    EXPECT_FALSE(failure(project.setVstParamForHost(host, index, value)).contains(u"no failure"));
  }
  const QString ann = QStringLiteral("aaaa");
  EXPECT_FALSE(failure(project.setSpeakerSpatial(ann, 61)).contains(u"no failure"));
  EXPECT_FALSE(failure(project.setSpeakerSpatial(ann, std::nan(""))).contains(u"no failure"));
  const QString nobody = QStringLiteral("nobody"),
                unknown = QStringLiteral("The project has no such speaker");
  EXPECT_EQ(failure(project.setSpeakerSpatial(nobody, 15)), unknown);
  EXPECT_EQ(failure(project.setSpeakerGain(nobody, -3)), unknown);
  resultOf(project.setSpeakerGainLive(nobody, -3));
  resultOf(project.setSpeakerSpatialLive(ann, 30));
  EXPECT_EQ(resultOf(project.getStateVersion()), version);

  resultOf(project.setVstParamForHost(1, 6, 0));
  resultOf(project.setVstParamForHost(0, 1, 0.75f));
  resultOf(project.setSpeakerSpatial(ann, -45));
  EXPECT_TRUE(resultOf(project.canEnableSpatial()));
  resultOf(project.setSpatialEnabled(true));
  resultOf(project.duplicateCommitInPlace(0, QStringLiteral("other")));
  resultOf(project.setVstBypassForHost(1, true));
  const OrvoEditorHandle loaded = resultOf(load(resultOf(project.saveProject()).last().path, audio));
  EXPECT_FALSE(resultOf(loaded.getEffectsState()).compressorEnabled);
  resultOf(loaded.restoreCommit(0, 1));
  EXPECT_TRUE(resultOf(loaded.getEffectsState()).compressorEnabled);
  EXPECT_EQ(resultOf(loaded.getEffectsState()).exciterParam2, 0.75f);
  EXPECT_TRUE(resultOf(loaded.isSpatialEnabled()));
  EXPECT_EQ(resultOf(loaded.getSpeakerSpatial(ann)).angle, -45);
}

TEST_F(Engine, KeepsAddedMusicWithItsTrimAndLevel) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString clip = resultOf(project.importBackgroundMusicClip(audio, 1.5, QStringLiteral("theme")));
  resultOf(project.setBackgroundClipTrim(clip, 0.5, 1, 2));
  resultOf(project.setAllBackgroundMusicGainDb(-12));
  const QString copy = resultOf(project.duplicateBackgroundClip(clip));
  resultOf(project.removeBackgroundClip(clip));
  EXPECT_EQ(failure(project.getBackgroundClipGainDb(clip)), QStringLiteral("Clip '%1' not found").arg(clip));

  const WireList<SavedFile> saved = resultOf(project.saveProject());
  ASSERT_EQ(saved.size(), 3);
  const OrvoEditorHandle loaded = resultOf(load(saved.last().path, audio));
  const auto clips = resultOf(loaded.getBackgroundMusicClips());
  ASSERT_EQ(clips.size(), 1);
  EXPECT_EQ(clips[0].clipId, copy);
  EXPECT_EQ(clips[0].timelineStart, 2.5);
  EXPECT_EQ(clips[0].timelineEnd, 3.0);
  EXPECT_EQ(resultOf(loaded.getBackgroundClipGainDb(copy)), -12);
}

TEST_F(Engine, AddsMusicWhereItWasAskedForWhileTheEditGoesOn) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const double start = resultOf(project.getUnitCumulativeStartTime(4));
  auto music = project.importBackgroundMusicClip(audio, start, {});
  resultOf(project.deleteRangeAndCommit(0, 1, 0));
  resultOf(std::move(music));
  EXPECT_NEAR(resultOf(project.getBackgroundMusicClips())[0].timelineStart,
              resultOf(project.getUnitCumulativeStartTime(2)), 0.001);
}

TEST_F(Engine, AddsMusicBesideOtherMusic) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const double length = resultOf(project.getTotalDuration());
  const auto add = [&](double start) {
    return resultOf(project.importBackgroundMusicClip(audio, start, {}));
  };
  const QStringList added = {add(1), add(1 + length), add(1.5)};
  QMap<QString, double> starts;
  for (const auto& clip : resultOf(project.getBackgroundMusicClips()))
    starts[clip.clipId] = clip.timelineStart;
  EXPECT_EQ(starts[added[0]], 1);
  EXPECT_NEAR(starts[added[2]], 1 + length, 0.001) << "behind the piece in which it was asked for";
  EXPECT_NEAR(starts[added[1]], 1 + 2 * length, 0.001) << "what it would cover moves on";
}

TEST_F(Engine, TakesBackWhatWasDoneWithMusicLikeAnyEdit) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const auto music = [&] { return resultOf(project.getBackgroundMusicClips()).items(); };
  const auto newestStep = [&] { return resultOf(project.getHistoryJournal()).undoEntries.first().entryId; };
  const QString theme = resultOf(project.importBackgroundMusicClip(audio, 1, QStringLiteral("theme")));
  EXPECT_EQ(resultOf(project.getCommits()).size(), 1) << "music makes no composition";
  resultOf(project.undo());
  EXPECT_TRUE(music().isEmpty());
  resultOf(project.redo());

  const QString all = textOf(project);
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"import", [&] { resultOf(project.importBackgroundMusicClip(audio, 0.9, {})); }},
      {"duplicate", [&] { resultOf(project.duplicateBackgroundClip(theme)); }},
      {"delete", [&] { resultOf(project.removeBackgroundClip(theme)); }},
      {"move", [&] { resultOf(project.repositionBackgroundClip(theme, 2)); }},
      {"trim", [&] { resultOf(project.setBackgroundClipTrim(theme, 0.25, 0.75, 1.25)); }},
      {"level", [&] { resultOf(project.setBackgroundClipGainDb(theme, -6)); }}};
  for (const auto& [what, change] : changes) {
    SCOPED_TRACE(what);
    const auto recorded = music();
    resultOf(project.deleteRangeAndCommit(0, 0, 0));
    const qint64 cut = newestStep();
    const QString shorter = textOf(project);
    const auto before = music();
    change();
    const qint64 step = newestStep();
    const auto changed = music();
    EXPECT_NE(changed, before);
    resultOf(project.deleteRangeAndCommit(0, 0, 1));
    const QString shortest = textOf(project);
    const auto moved = music();

    resultOf(project.undo());
    EXPECT_EQ(music(), changed);
    resultOf(project.undo());
    EXPECT_EQ(music(), before);
    EXPECT_EQ(textOf(project), shorter) << "only the music is taken back";
    for (int i = 0; i < 2; ++i) resultOf(project.redo());
    EXPECT_EQ(music(), moved);

    // One of them, from under the later ones.
    resultOf(project.undoStep(step));
    EXPECT_EQ(textOf(project), shortest);
    EXPECT_EQ(music().size(), before.size());
    EXPECT_EQ(resultOf(project.getBackgroundClipGainDb(theme)), 0);
    resultOf(project.redo());
    EXPECT_EQ(music(), moved);
    resultOf(project.undoStep(cut));
    EXPECT_EQ(music().size(), changed.size()) << "what was done with the music later stays";
    while (resultOf(project.getHistoryJournal()).undoEntries.size() > 1) resultOf(project.undo());
    EXPECT_EQ(textOf(project), all);
    EXPECT_EQ(music(), recorded);
  }
}

TEST_F(Engine, AnUndoTakesBackTheLevelThatWasSetLast) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const QString music = resultOf(project.importBackgroundMusicClip(audio, 0, {}));
  const auto levels = [&] {
    return std::pair<double, double>(resultOf(project.getBackgroundClipGainDb(music)),
                                     resultOf(project.getMasterGainDb()));
  };
  resultOf(project.setAllBackgroundMusicGainDb(-12));
  resultOf(project.setMasterGainDb(-3));
  resultOf(project.setMusicLevels({{{music, -6}, {QStringLiteral("gone"), -9}}}));
  EXPECT_EQ(levels(), std::pair(-6., -3.));
  for (const auto& before : {std::pair(-12., -3.), std::pair(-12., 0.), std::pair(0., 0.)}) {
    resultOf(project.undo());
    EXPECT_EQ(levels(), before);
  }
}

/// What a tool answers.
Json callTool(const OrvoEditorHandle& project, const char* tool, const Json& arguments,
              const Json& expected = {}) {
  Json request = {{"tool_call_id", "1"}, {"tool_name", tool}, {"arguments", arguments}};
  if (!expected.is_null()) request["expected_context"] = expected;
  return parseJson(resultOf(project.executeAssistantTool(QString::fromUtf8(toJsonText(request)))).toUtf8());
}

TEST_F(Engine, RunsToolsInTheContextThatTheAssistantKnows) {
  const OrvoEditorHandle project = import(speech()).handle;
  const Json read = callTool(project, "find_text", {{"text", "w1"}});
  const Json context = read["execution_context"];
  EXPECT_EQ(context["composition_id"], "0");
  const Json target = {{"target", {{"unit_span", read["result"]["matches"][0]["unit_span"]}}}};
  const Json staged = callTool(project, "delete_between", target, context);
  EXPECT_EQ(staged["result"]["group_ids"].size(), 1u) << staged;
  EXPECT_EQ(resultOf(project.getPendingGroups())[0].toolName, QStringLiteral("delete_between"));
  EXPECT_NE(staged["execution_context"]["revision"], context["revision"]);
  EXPECT_EQ(staged["execution_context"]["execution_session_id"], context["execution_session_id"]);

  const Json stale = callTool(project, "resolve_targets", {{"targets", {target["target"]}}}, context);
  EXPECT_EQ(stale["result"]["error"]["kind"], "stale_revision");
  EXPECT_TRUE(stale["error"].get<QString>().startsWith(u"STALE_REVISION: "));
  EXPECT_FALSE(stale.contains("execution_context"));
  EXPECT_NE(callTool(import(speech()).handle, "get_transcript_stats",
                     {})["execution_context"]["execution_session_id"],
            context["execution_session_id"]);
}

TEST_F(Engine, AnswersWhateverTheAssistantSends) {
  const OrvoEditorHandle project = import(speech()).handle;
  const quint64 version = resultOf(project.getStateVersion());
  const QString deep = QString(100'000, u'[');
  for (const QString& request :
       {QString(), QStringLiteral("[]"), QStringLiteral("{\"tool_name\": 5}"), deep,
        QStringLiteral("{\"tool_name\": \"delete_between\", \"arguments\": {\"target\": ") + deep,
        QStringLiteral("{\"tool_name\": \"delete_between\", \"arguments\": 7}"),
        QStringLiteral("{\"tool_name\": \"find_text\", \"arguments\": {\"text\": \"\\ud800\"}}")}) {
    const Json reply = parseJson(resultOf(project.executeAssistantTool(request)).toUtf8());
    EXPECT_FALSE(optionalString(reply, "error").value_or(QString()).isEmpty()) << reply;
    EXPECT_EQ(reply["result"], Json::object());
  }
  EXPECT_EQ(resultOf(project.getStateVersion()), version);
}

TEST_F(Engine, ToolsThatMakeSoundKeepTheWords) {
  const QString audio = path(QStringLiteral("tones.wav"));  // 0.2 s at the start of every second word.
  ffmpeg({QStringLiteral("-f"), QStringLiteral("lavfi"), QStringLiteral("-i"),
          QStringLiteral("aevalsrc=0.5*lt(mod(t\\,0.8)\\,0.2)*sin(2*PI*1000*t):d=4"), audio});
  const OrvoEditorHandle project = import(audio).handle;
  const QString before = textOf(project);
  const double duration = resultOf(project.getTotalDuration());
  const Json changed =
      callTool(project, "change_speed",
               {{"target", {{"from", {{"text", "w2"}}}, {"to", {{"text", "w7"}}}}}, {"speed", 2}});
  ASSERT_EQ(changed["result"]["group_ids"].size(), 1u) << changed;
  EXPECT_NEAR(resultOf(project.getTotalDuration()), duration - 1.15, 0.001);
  resultOf(project.acceptAllAndCommit(0));
  EXPECT_EQ(textOf(project), before);
  for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups())) EXPECT_FALSE(group.isImported);
  const OrvoEditorHandle loaded = resultOf(load(resultOf(project.saveProject()).last().path, audio));
  EXPECT_EQ(textOf(loaded), before);

  // The tones come with their words: w4 begins 0.4 s after w2 now.
  const auto levelAt = [&](double seconds) {
    QList<ApiWaveformBucket> drawn;
    EXPECT_TRUE(waitFor([&] {
      drawn = resultOf(loaded.getWaveformForTimelineRange(seconds, seconds + 0.03, 1));
      return !drawn[0].pending;
    }));
    return drawn[0].maxAmplitude;
  };
  EXPECT_LT(levelAt(1.15), 0.05);
  EXPECT_GT(levelAt(1.23), 0.2);
  EXPECT_LT(levelAt(1.32), 0.05);
  EXPECT_GT(levelAt(1.63), 0.2);

  const Json loudness = callTool(project, "measure_loudness", {{"target_lufs", -20}})["result"];
  EXPECT_NEAR(loudness["gain_db"].get<double>(), -20 - loudness["integrated_lufs"].get<double>(), 0.11);
  EXPECT_LT(loudness["true_peak_db"], 0);
  EXPECT_EQ(callTool(project, "repair_plosives", {{"target", {{"text", "w2"}}}})["result"]["status"],
            "nothing_to_do");
}

TEST_F(Engine, ACancelledToolStagesNothing) {
  const OrvoEditorHandle project = import(speech()).handle;
  const Json cancelled = {{"status", "cancelled"}, {"left_staged", false}};
  // It may be done before the cancel arrives: then it is tried again.
  EXPECT_TRUE(waitFor([&] {
    auto changing = project.executeAssistantTool(QStringLiteral(
        R"({"tool_name": "correct_loudness", "arguments": {"target": {"start_ms": 0, "end_ms": 4000}}})"));
    project.requestStagingCancel();
    const Json result = parseJson(resultOf(std::move(changing)).toUtf8())["result"];
    if (result == cancelled) return true;
    resultOf(project.rejectAllAndCommit(0));
    return false;
  }));
  EXPECT_FALSE(resultOf(project.hasPendingEdits()));
  EXPECT_EQ(callTool(project, "delete_phrases", {{"phrases", {"w3"}}})["result"]["status"], "applied");
}

/// The assistant's commands to a project.
class Commands {
 public:
  explicit Commands(const OrvoEditorHandle& project) : project_(project) {}

  Json send(const char* action, const char* operation = nullptr, const Json& more = Json::object()) const {
    Json command = {{"action", action}, {"recording_id", "../r"}};
    if (operation != nullptr) command["operation_id"] = operation;
    command.update(more);
    return parseJson(resultOf(project_.assistantCommand(QString::fromUtf8(toJsonText(command)))).toUtf8());
  }
  Json begin(const char* operation, const char* tool, const char* arguments = "{}") const {
    const Json command = {{"tool_name", tool},
                          {"execution_session_id", send("context")["execution_session_id"]},
                          {"arguments_json", arguments},
                          {"arguments_hash", assistantHashOf(QString::fromLatin1(arguments))}};
    return send("begin", operation, {{"command", command}, {"mutation", true}});
  }
  static Json receipt(const char* result) {
    return {{"receipt", {{"tool_call_id", "1"}, {"result", {{"done", result}}}, {"error", nullptr}}}};
  }

 private:
  const OrvoEditorHandle& project_;
};

TEST_F(Engine, RunsEachCommandOfTheAssistantOnceAndKnowsItAfterARestart) {
  const QString audio = speech();
  const OrvoEditorHandle project = import(audio).handle;
  const Commands commands(project);
  EXPECT_EQ(commands.send("protocol")["schema_hash"].get<QString>(), assistantSchemaHash());
  const Json begun = commands.begin("cut", "delete_between");
  EXPECT_EQ(begun["admitted"], true);
  EXPECT_EQ(begun["before_context"], commands.send("context"));
  EXPECT_FALSE(commands.begin("cut", "delete_between").contains("admitted"));
  EXPECT_EQ(commands.begin("cut", "keep_only")["error"]["kind"], "operation_conflict");
  resultOf(project.deleteRangeAndCommit(0, 1, 0));
  EXPECT_EQ(commands.send("complete", "cut", Commands::receipt("cut"))["state"], "saving");
  EXPECT_EQ(commands.send("persisted", "cut")["state"], "saving") << "the edit isn't saved yet";
  const WireList<SavedFile> saved = resultOf(project.saveProject());
  EXPECT_EQ(commands.send("persisted", "cut")["state"], "completed");

  commands.begin("play", "play");
  EXPECT_EQ(commands.send("complete", "play", Commands::receipt("play"))["state"], "completed")
      << "what changes nothing needs no save";
  commands.begin("lost", "move_between");
  EXPECT_EQ(commands.send("observe", "lost", Commands::receipt("?"))["last_observation"]["result"]["done"],
            "?");
  commands.begin("killed", "keep_only");
  EXPECT_EQ(commands.send("complete", "none", Commands::receipt("none")), Json::object());

  const OrvoEditorHandle loaded = resultOf(load(saved.last().path, audio));
  const Commands later(loaded);
  const Json receipts = later.send("outbox")["receipts"];
  ASSERT_EQ(receipts.size(), 2u);
  EXPECT_EQ(receipts[0]["operation_id"], "cut");
  EXPECT_EQ(receipts[1]["result"]["done"], "play");
  later.send("ack", "cut");
  EXPECT_EQ(later.send("outbox")["receipts"].size(), 1u);
  EXPECT_EQ(later.begin("cut", "delete_between")["receipt"], receipts[0]);
  for (const char* operation : {"lost", "killed"}) {
    EXPECT_EQ(later.send("status", operation)["state"], "unknown") << operation;
    EXPECT_EQ(later.send("complete", operation, Commands::receipt("late"))["state"], "unknown");
  }
  EXPECT_EQ(later.begin("../../x", "play")["error"]["kind"], "invalid_command");
  EXPECT_EQ(later.send("begin", "new", {{"command", {{"tool_name", "play"}}}})["error"]["kind"],
            "invalid_command");
  EXPECT_EQ(later.send("status", "new"), Json::object());
}

TEST_F(Engine, TheAssistantUndoesOnlyWhatItSaw) {
  const OrvoEditorHandle project = import(speech()).handle;
  const auto travel = [&](bool isRedo, const Json& context) {
    return parseJson(
        resultOf(project.assistantHistoryAction(isRedo, QString::fromUtf8(toJsonText(context)))).toUtf8());
  };
  const Json first = Commands(project).send("context");
  EXPECT_EQ(travel(false, first)["changed"], false);
  resultOf(project.deleteRangeAndCommit(0, 1, 0));
  EXPECT_TRUE(failure(project.assistantHistoryAction(false, QString::fromUtf8(toJsonText(first))))
                  .startsWith(u"STALE_REVISION"));
  const Json undone = travel(false, Commands(project).send("context"));
  EXPECT_EQ(undone["changed"], true);
  EXPECT_EQ(undone["commit_id"], "1");
  EXPECT_EQ(travel(true, undone["execution_context"])["changed"], true);
}

TEST_F(Engine, RefusesAnEditThatTheAssistantPlannedForAnOlderState) {
  const OrvoEditorHandle project = import(speech()).handle;
  const GuardedEdit first = resultOf(project.textOnlyReplaceGuarded(0, 0, QStringLiteral("one"), {}));
  EXPECT_TRUE(first.groupId);
  resultOf(project.insertSilenceAndCommit(3, 100, 0));
  EXPECT_TRUE(failure(project.textOnlyReplaceGuarded(2, 2, QStringLiteral("two"), first.executionContext))
                  .contains(QStringLiteral("STALE_REVISION")));
  EXPECT_EQ(failure(project.redo()), QStringLiteral("Nothing to redo"));
}

TEST_F(Engine, PlaysTheEditAndTellsWhatIsHeard) {
  const OrvoEditorHandle project = import(speech()).handle;
  qunsetenv("ORVO_VIRTUAL_AUDIO");
  if (!resultOf(audioOutputStatus()).available) {
    EXPECT_EQ(failure(project.playAudio()), QStringLiteral("Audio output not available"));
  }
  EXPECT_EQ(resultOf(project.getOutputMeter()).integratedLufs, std::nullopt);
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  resultOf(setAudioOutputDevice(QStringLiteral("Virtual output")));
  resultOf(project.playAudioFromUnitIndex(2));
  const PlaybackSnapshot begun = resultOf(project.playbackSnapshot());
  EXPECT_TRUE(begun.isPlaying);
  EXPECT_GE(begun.positionSeconds, 0.4);
  float loudest = 0;
  EXPECT_TRUE(waitFor([&] {
    for (const ApiSpeakerAmplitude& speaker : resultOf(project.getSpeakerAmplitudes())) {
      if (speaker.speakerId == QStringLiteral("aaaa")) loudest = std::max(loudest, speaker.amplitude);
    }
    return resultOf(project.playbackSnapshot()).currentUnitIndex > 4u;
  }));
  EXPECT_GT(loudest, 0.1);
  EXPECT_TRUE(resultOf(project.getOutputMeter()).integratedLufs);

  resultOf(project.setPlaybackSpeed(1.5));
  resultOf(project.pauseAudio());
  const PlaybackSnapshot paused = resultOf(project.playbackSnapshot());
  EXPECT_TRUE(paused.isPaused && !paused.isPlaying);
  EXPECT_EQ(paused.speed, 1.5);
  EXPECT_EQ(resultOf(project.getPlaybackPosition()), paused.positionSeconds);
  resultOf(project.stopAudio());
  EXPECT_EQ(resultOf(project.playbackSnapshot()).positionSeconds, 0);

  const quint64 jingle = resultOf(
      project.importAudioAsUnitFromPath(path(QStringLiteral("speech.wav")), QStringLiteral("jingle")));
  resultOf(project.insertUnitAndCommit(jingle, 2, 0));
  const auto segments = resultOf(project.getPlayerTimeline());
  ASSERT_EQ(segments.size(), 3);
  EXPECT_EQ(segments[1].importFilename, QStringLiteral("jingle"));
  EXPECT_EQ(segments[1].end, segments[2].start);
  ASSERT_EQ(segments[2].speakerSpans.size(), 2);
  EXPECT_EQ(segments[2].speakerSpans[1].speakerId, QStringLiteral("bbbb"));
}

TEST_F(Engine, ExportsACompositionWhileTheEditGoesOn) {
  const OrvoEditorHandle project = import(speech()).handle;
  const double whole = resultOf(project.getTotalDuration());
  const QString audio = path(QStringLiteral("out.mp3"));
  auto exporting =
      project.exportNormalized(0, true, {}, -16, -1, audio, QStringLiteral(".mp3"), 44100, 0, 128);
  resultOf(project.deleteRangeAndCommit(2, 6, 0));
  const NormalizedExportSource result = resultOf(std::move(exporting));
  EXPECT_NEAR(result.durationSeconds, whole, 0.001) << "the original is exported, not the edit";
  EXPECT_NEAR(result.resultLufs, -16, 0.1);
  EXPECT_EQ(resultOf(project.getExportProgress()), 1);
  EXPECT_EQ(resultOf(OrvoEditorHandle::probeAudioMetadata(audio))->sampleRate, 44100u);

  resultOf(project.insertSilenceAndCommit(0, 3'600'000, 1));  // Long enough to be cancelled.
  exporting = project.exportNormalized({}, true, {}, -16, -1, audio, QStringLiteral(".mp3"), 44100, 0, 128);
  project.cancelExportRender();
  EXPECT_EQ(failure(std::move(exporting)), QStringLiteral("Export render cancelled"));
  EXPECT_TRUE(QFile::exists(audio)) << "the earlier one stays";
  resultOf(project.undo());

  resultOf(project.saveProject());
  resultOf(project.updateSpeakerDisplayNames(QStringLiteral(R"({"aaaa": "Ann"})")));
  EXPECT_FALSE(resultOf(project.hasUnsavedProjectChanges())) << "names come again with each load";
  const QString text = path(QStringLiteral("out.txt"));
  EXPECT_EQ(resultOf(project.exportSubtitles({}, QStringLiteral("txt"), text, 10, {}, {})), 2u);
  QFile written(text);
  ASSERT_TRUE(written.open(QIODevice::ReadOnly));
  EXPECT_EQ(written.readAll().toStdString(), "Ann: w0 w4\n\nUnknown: w5 w6 w7 w8 w9\n");
  EXPECT_EQ(resultOf(project.updateSpeakerDisplayNames(QStringLiteral("{}"))), 1u) << "she isn't linked now";
  resultOf(project.exportSubtitles({}, QStringLiteral("txt"), text, 10, {}, {}));
  QFile again(text);
  ASSERT_TRUE(again.open(QIODevice::ReadOnly));
  EXPECT_FALSE(again.readAll().contains("Ann"));
  const CutListExportResult cuts = resultOf(project.exportCutList(
      {}, 30, QStringLiteral("/film.mp4"), QStringLiteral("a.wav"), path(QStringLiteral("out.otio"))));
  EXPECT_EQ(cuts.clipCount, 2u);
  EXPECT_EQ(cuts.gapCount, 0u);
  EXPECT_EQ(resultOf(project.exportCutList(0, 30, QStringLiteral("/film.mp4"), QStringLiteral("a.wav"),
                                           path(QStringLiteral("out.otio"))))
                .clipCount,
            1u)
      << "the original, though the edit is open";
}

TEST_F(Engine, AnExportNeverHasSilenceInPlaceOfSoundThatWentMissing) {
  const QString audio = path(QStringLiteral("working.wav"));
  resultOf(OrvoEditorHandle::normalizeAudioToWorkingWav(speech(), audio, QStringLiteral("job")));
  const OrvoEditorHandle project = import(audio).handle;
  ASSERT_TRUE(QFile::resize(audio, 100'000));
  const QString out = path(QStringLiteral("out.wav"));
  EXPECT_EQ(
      failure(project.exportNormalized({}, true, {}, {}, -1, out, QStringLiteral(".wav"), 48000, 24, 0)),
      QStringLiteral("The audio file was cut off while it was open"));
  EXPECT_FALSE(QFile::exists(out));
}

TEST_F(Engine, TellsOutputDevicesAndFreeSpace) {
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  const AudioOutputStatusInfo status = resultOf(audioOutputStatus());
  EXPECT_TRUE(status.available);
  const QString device = status.devices.last().name;
  resultOf(setAudioOutputDevice(device));
  resultOf(setAudioOutputLevel(device, 40));
  const AudioOutputStatusInfo chosen = resultOf(audioOutputStatus());
  EXPECT_EQ(chosen.activeDevice, device);
  EXPECT_EQ(chosen.levelPercent, 40);
  EXPECT_FALSE(chosen.followSystem);
  const StorageVolumeUsage usage = resultOf(storageVolumeUsage(path(QStringLiteral("not/there/yet")), {}));
  EXPECT_GT(usage.freeBytes, 0u);
  EXPECT_GE(usage.totalBytes, usage.freeBytes);
}

}  // namespace
