// Music, noise and thumps of a recording, through the bridge.
#include "core/wire/speech_messages.h"
#include "testing/heard_project.h"
#include "testing/http_script.h"

namespace {

// Each test mixes a recording from known parts, hands it over with the words heard in it, and
// imports it as a project. The tests mostly judge by the exported sound: the power of a stretch
// after a change against its power in what went in. As the parts are known by themselves, a test
// can also tell what is left of one of them.
class Separated : public HeardProject {
 protected:
  /// Imports what was recorded and separates its music.
  OrvoEditorHandle importWithMusic() const {
    // The search for music runs by itself after the import. Separation builds on what it found, so
    // it has to be awaited before anything is authored.
    const OrvoEditorHandle project = import(musicModel_);
    resultOf(project.setEnhancementModelPath(voiceModel_));
    resultOf(project.awaitDetectors());
    // The upper bound lies beyond any text, so the whole project is covered without asking for its
    // size.
    resultOf(project.authorMusicSeparation(0, UINT64_MAX));
    return project;
  }
  /// Gives the music a level, too. Returns by how many decibels each stretch changed.
  std::function<double(double, double)> levelMusic(const Samples& recorded, double gainDb) const {
    // The export is made and decoded once, here. The returned function owns copies of both sounds,
    // so it stays valid after the project and the caller's samples are gone.
    const OrvoEditorHandle project = importWithMusic();
    resultOf(project.setAllBackgroundMusicGainDb(gainDb));
    return [heard = decoded(exportOf(project)), recorded](double from, double to) {
      return decibels(powerOf(heard, from, to) / powerOf(recorded, from, to));
    };
  }
};

// Repairs thumps by the switch and then by the assistant's tool, and takes both back. What went
// into the mix is known exactly, so subtracting the speech from the export leaves the thumps that
// remain plus any harm done to the speech.
TEST_F(Separated, ThumpsGoAndComeBackWithoutAnotherChange) {
  Samples thumps(at(40));
  // A sine of amplitude A has the power A²/2. With A² = 2 · P · 10^1.5 a thump is therefore about
  // 31.6 times as powerful as the speech, which is 15 dB above it.
  const double loudest = std::sqrt(2 * powerOf(recordedSpeech(), 0, 40) * std::pow(10, 1.5));
  for (const double start : {3.0, 11.0, 19.0, 27.0, 35.0}) addThump(thumps, start, loudest);
  Samples speech = recordedSpeech();
  add(speech, thumps, 0);
  for (float& sample : speech) sample *= 0.5f;  // So that nothing is too loud for the file.
  record(speech, {{830, 40000}});

  const OrvoEditorHandle project = import();
  const QByteArray before = bytesOf(exportOf(project));
  resultOf(project.setPlosiveRepairEnabled(true));
  EXPECT_TRUE(resultOf(project.getEffectsState()).plosiveRepairEnabled);
  const QString repaired = exportOf(project);
  Samples left = decoded(repaired);
  // The mix was halved before it was recorded, so half of the speech has to be taken away here.
  add(left, recordedSpeech(), 0, -0.5f);
  // Halving the amplitude quarters the power, hence the 0.25. The stretch from 3 to 36 s holds all
  // five thumps, the first at 3 s and the last at 35 s.
  EXPECT_GE(decibels(0.25 * powerOf(thumps, 3, 36) / powerOf(left, 3, 36)), 12);
  EXPECT_EQ(bytesOf(exportOf(reopened(project))), bytesOf(repaired)) << "they are looked for again";

  // Of two calls the last one holds, also when the first takes longer.
  const OrvoEditorHandle other = reopened(project);
  // This call is deliberately not awaited before the next one starts. Awaiting it here would let
  // it finish first, and nothing would be overtaken.
  auto overtaken = other.setPlosiveRepairEnabled(true);
  resultOf(other.setPlosiveRepairEnabled(false));
  // The overtaken call reports failure instead of success, so its caller can't believe that the
  // repair is on.
  EXPECT_THROW(resultOf(std::move(overtaken)), EngineException);
  EXPECT_FALSE(resultOf(other.getEffectsState()).plosiveRepairEnabled);

  // The assistant does the same for some words.
  resultOf(project.setPlosiveRepairEnabled(false));
  // The switch was turned off just before, so whatever is repaired in the next export comes from
  // the tool alone.
  const QString words = resultOf(project.executeAssistantTool(
      QStringLiteral(R"({"tool_name": "repair_plosives", "arguments": {"target": {"text": "words"}}})")));
  EXPECT_TRUE(words.contains(QStringLiteral("applied"))) << words.toStdString();
  left = decoded(exportOf(project));
  add(left, recordedSpeech(), 0, -0.5f);
  EXPECT_GE(decibels(0.25 * powerOf(thumps, 3, 36) / powerOf(left, 3, 36)), 12);
  resultOf(project.rejectAllAndCommit(0));
  // Equal bytes show that rejecting leaves no trace of the repair, not even one too faint to hear.
  EXPECT_EQ(bytesOf(exportOf(project)), before);
}

// Takes one project through the separation of music and noise, the levels of both, an export, a
// reopening and the removal of the music. The steps build on each other: later checks rely on the
// levels that earlier ones left behind.
TEST_F(Separated, MusicAndNoiseGetLevelsOfTheirOwn) {
  // An intro, then speech in hiss.
  Samples episode;
  add(episode, recordedMusic("macroform-cold_day", 8), 0, 0.5f);
  add(episode, recordedSpeech(), 8, 0.5f);
  std::mt19937 random(7);
  // The power of noise around zero is the square of its deviation. The root of P · 10^-1.5
  // therefore puts the hiss 15 dB below the speech.
  std::normal_distribution<float> values(0, float(std::sqrt(powerOf(episode, 8, 48) * std::pow(10, -1.5))));
  Samples hiss(at(40));
  for (float& sample : hiss) sample = values(random);
  add(episode, hiss, 8);
  // The first word lies within the intro, as if something had been heard in the music. The gap
  // from 17.5 to 18 s is the pause that is measured further down.
  record(episode, {{1000, 2000}, {8830, 17500}, {18000, 48000}});

  const OrvoEditorHandle project = import(musicModel_);
  resultOf(project.setEnhancementModelPath(voiceModel_));
  const auto detected = resultOf(project.awaitDetectors());
  // The test can't go on without the saved file, as its type is read next and its path is needed
  // for the reopening.
  ASSERT_TRUE(detected && detected->savedFile);
  EXPECT_EQ(detected->savedFile->fileType, SavedFileType::detectorState);
  EXPECT_EQ(detected->recordingId, QStringLiteral("recording"));
  EXPECT_TRUE(resultOf(project.getNoiseReport())->flag);
  const auto hasMusic = [&] { return resultOf(project.getSpeakerGroups())[0].words[1].hasMusic; };
  EXPECT_TRUE(hasMusic());
  const QByteArray before = bytesOf(exportOf(project));

  // Separating changes nothing that is heard, and nothing is separated twice.
  const quint64 end = resultOf(project.getCurrentState()).size();
  EXPECT_EQ(resultOf(project.authorMusicSeparation(0, end)).regionsAuthored, 1u);
  // The same range again authors nothing, since what is separated already is passed over.
  EXPECT_EQ(resultOf(project.authorMusicSeparation(0, end)).regionsAuthored, 0u);
  EXPECT_FALSE(hasMusic());
  EXPECT_FALSE(resultOf(project.hasUnsavedProjectChanges())) << "this is done again at each opening";
  EXPECT_FALSE(resultOf(project.hasBackgroundNoise()));
  EXPECT_GT(resultOf(project.authorNoiseSeparation(0, end)).regionsAuthored, 0u);
  EXPECT_EQ(resultOf(project.authorNoiseSeparation(0, end)).regionsAuthored, 0u);
  EXPECT_TRUE(resultOf(project.hasBackgroundNoise()));
  EXPECT_EQ(bytesOf(exportOf(project)), before);
  // Two calls asked for noise, but the second authored nothing and left no step. One undo
  // therefore takes back all of the noise, and the next finds nothing to undo.
  resultOf(project.undo());
  EXPECT_FALSE(resultOf(project.hasBackgroundNoise()));
  EXPECT_THROW(resultOf(project.undo()), EngineException) << "the music was no step";
  resultOf(project.redo());
  EXPECT_TRUE(resultOf(project.hasBackgroundNoise()));

  const auto music = resultOf(project.getMusicClips());
  ASSERT_EQ(music.size(), 1);
  EXPECT_LT(music[0].start, 1);
  EXPECT_GT(music[0].end, 6);
  // What was only tried out is no level yet.
  resultOf(project.setMusicRangeDbLive(2000, 3000, -6));
  EXPECT_EQ(resultOf(project.getMusicRangeDb(2000, 3000)), 0);
  // The result tells whether anything changed: true for the new level, false when the same level
  // is set again.
  EXPECT_TRUE(resultOf(project.setMusicRangeDb(2000, 3000, -6)));
  EXPECT_FALSE(resultOf(project.setMusicRangeDb(2000, 3000, -6)));
  // A level for 2 to 3 s splits the one clip into three: before it at 0 dB, the second itself at
  // -6 dB, and the rest at 0 dB.
  EXPECT_EQ(resultOf(project.getMusicClips()).size(), 3) << "each has one level";
  const auto clips = resultOf(project.getMusicClips()).items();
  // One level for everything joins the three clips into one. The ids from before the joining must
  // still be good for setting levels, which the loop below relies on.
  resultOf(project.setAllBackgroundMusicGainDb(-12));
  EXPECT_EQ(resultOf(project.getMusicClips()).size(), 1);
  for (qsizetype i = 0; i < clips.size(); ++i)
    resultOf(project.setClipGainDb(clips[i].clipId, i == 1 ? -6 : 0));
  EXPECT_EQ(resultOf(project.getMusicClips()).items(), clips) << "each gets its level back";
  // With the middle back at 0 dB the music is one clip again, so the -20 dB set below by the first
  // clip's id reaches the whole intro.
  EXPECT_TRUE(resultOf(project.setMusicRangeDb(2000, 3000, 0)));
  try {
    // Speech and hiss play at 20 s, long after the intro has ended. The message is checked as well
    // as the type, which is why this isn't a plain EXPECT_THROW.
    resultOf(project.setMusicRangeDb(20000, 21000, -6));
    ADD_FAILURE() << "there is no music";
  } catch (const EngineException& error) {
    EXPECT_EQ(error.message, QStringLiteral("No music plays there"));
  }
  resultOf(project.setClipGainDb(music[0].clipId, -20));
  EXPECT_EQ(resultOf(project.getMusicRangeDb(1000, 2000)), -20);
  resultOf(project.setBackgroundNoiseGlobalDb(-40));
  // This stretch already has -40 dB from the level of all noise, so setting the same value changes
  // nothing and makes no section.
  EXPECT_FALSE(resultOf(project.setBackgroundNoiseRangeDb(20000, 30000, -40)));
  EXPECT_TRUE(resultOf(project.setBackgroundNoiseRangeDb(20000, 30000, 0)));
  const auto sections = resultOf(project.getBackgroundNoiseSections());
  ASSERT_EQ(sections.size(), 1) << "the clips around it have no level of their own";
  EXPECT_EQ(sections[0].gainDb, 0);
  EXPECT_NEAR(sections[0].start, 20, 0.001);
  // Set back to the level of all noise, it follows that again.
  EXPECT_TRUE(resultOf(project.setBackgroundNoiseRangeDb(20000, 30000, -40)));
  EXPECT_TRUE(resultOf(project.getBackgroundNoiseSections()).isEmpty());
  EXPECT_TRUE(resultOf(project.setBackgroundNoiseRangeDb(20000, 30000, 0)));

  const QString levelled = exportOf(project);
  const Samples sound = decoded(levelled);
  // From 3 to 6 s there is nothing but music, so the change in power is the music's level itself,
  // without any voice in the way.
  EXPECT_NEAR(decibels(powerOf(sound, 3, 6) / powerOf(episode, 3, 6)), -20, 0.1);
  // Some of the noise stays in the short gaps of speech.
  EXPECT_LT(decibels(powerOf(sound, 17.55, 17.7) / powerOf(episode, 17.55, 17.7)), -13) << "a pause";
  // The noise between 20 and 30 s was set back to 0 dB, so voice and hiss together must sound as
  // recorded. A second at either end is left out of the measurement.
  EXPECT_NEAR(decibels(powerOf(sound, 21, 29) / powerOf(episode, 21, 29)), 0, 0.01);

  // Another process hears the same, and listens to nothing again.
  const OrvoEditorHandle loaded = reopened(project, detected->savedFile->path, musicModel_);
  const auto again = resultOf(loaded.awaitDetectors());
  EXPECT_TRUE(again && !again->savedFile);
  resultOf(loaded.setEnhancementModelPath(voiceModel_));
  EXPECT_EQ(bytesOf(exportOf(loaded)), bytesOf(levelled));

  resultOf(project.removeClip(music[0].clipId));
  EXPECT_EQ(resultOf(project.authorMusicSeparation(0, end)).regionsAuthored, 0u) << "it stays away";
  // The comparison is exact, so not even a faint remainder of the removed music may be heard.
  EXPECT_EQ(powerOf(decoded(exportOf(project)), 3, 6), 1e-30);
  EXPECT_THROW(resultOf(project.getClipGainDb(music[0].clipId)), EngineException);
}

// Replaces a sentence by a take with or without hiss and measures the noise in a pause of that
// take. The pause holds no speech, so any power there is noise.
TEST_F(Separated, NewSpeechHasTheNoiseOfItsPlace) {
  const Samples voice = recordedSpeech();
  std::mt19937 random(7);
  std::normal_distribution<float> values(0, float(std::sqrt(powerOf(voice, 0, 40) * std::pow(10, -1.5))));
  Samples hiss(voice.size());
  for (float& sample : hiss) sample = values(random);
  Samples episode = hiss;
  add(episode, voice, 0, 0.5f);
  record(episode, {{0, 3000}, {3000, 5000}, {5000, 40000}});
  // Two seconds of it are spoken anew, with the pause at 9.6 s.
  constexpr double kStart = 8.5, kEnd = 10.5, kPause = 9.55, kPauseEnd = 9.7;
  // As much as around it, and as little once that is turned down, or was before.
  for (const auto& [isNoisy, isSeparatedFirst] :
       {std::pair{true, false}, std::pair{false, false}, std::pair{false, true}}) {
    SCOPED_TRACE(isNoisy);
    QByteArray sound;
    // Samples hold two channels in turn. Steps of two take just one of them, which makes the take
    // mono.
    for (size_t i = at(kStart); i < at(kEnd); i += 2) {
      const float speech = i < at(kPause) || i > at(kPauseEnd) ? voice[i] / 2 : 0;
      const auto sample = qint16((speech + (isNoisy ? hiss[i] : 0)) * 32767);
      sound.append(reinterpret_cast<const char*>(&sample), sizeof(sample));
    }
    HttpScript backEnd;
    // The answer carries the same take three times, so the outcome doesn't depend on which of them
    // is used.
    const SpokenTake take = {sound, {{QStringLiteral("new"), 0, 2000}}, 48};
    backEnd.on("POST /api/speech/", {.body = toJsonText(SpeechAnswer{{take, take, take}}.toJson())});

    const OrvoEditorHandle project = import();
    resultOf(project.setEnhancementModelPath(voiceModel_));
    resultOf(project.setTtsConfig(backEnd.url().toString(), QStringLiteral("token"), {}, {}));
    const auto separate = [&] {
      EXPECT_GT(resultOf(project.authorNoiseSeparation(0, UINT64_MAX)).regionsAuthored, 0u);
      resultOf(project.setBackgroundNoiseGlobalDb(-40));
    };
    const auto noiseInPause = [&] {
      const Samples heard = decoded(exportOf(project));
      return decibels(powerOf(heard, 3 + kPause - kStart, 3 + kPauseEnd - kStart) /
                      powerOf(hiss, kPause, kPauseEnd));
    };
    if (isSeparatedFirst) separate();
    resultOf(project.replaceSentences(1, 1, QStringLiteral("new")));
    if (!isSeparatedFirst) {
      // Also the take without hiss must come out with about as much noise as the recording has, or
      // the new sentence would stand out by its silence.
      EXPECT_NEAR(noiseInPause(), 0, 2);
      separate();
    }
    EXPECT_LT(noiseInPause(), -13);
  }
}

// Measures how much music is left while somebody speaks over it. Power alone can't tell that, as
// the voice would count too.
TEST_F(Separated, MusicIsAsQuietUnderAVoiceAsByItself) {
  for (const char* piece : {"macroform-cold_day", "reno_project-system"}) {
    SCOPED_TRACE(piece);
    Samples music, voice, episode;
    add(music, recordedMusic(piece, 28), 0, 0.25f);
    add(voice, recordedSpeech(), 7.2, 0.5f);  // It begins to speak after 0.83 s.
    add(episode, music, 0);
    add(episode, voice, 0);
    record(episode, {{8030, 16700}, {17200, 47000}});
    const OrvoEditorHandle project = importWithMusic();
    const auto clips = resultOf(project.getMusicClips());
    ASSERT_EQ(clips.size(), 1) << "it is one piece";
    EXPECT_NEAR(clips[0].end, 28, 2);
    resultOf(project.setAllBackgroundMusicGainDb(-20));
    const Samples heard = decoded(exportOf(project));
    // How much of the music is left, whatever the voice does.
    const auto level = [&](double from, double to) {
      double both = 0, alone = 0;
      for (size_t i = at(from); i < at(to); ++i) {
        // This projects what is left besides the voice onto the music, so sounds unlike the music
        // hardly count. If a tenth of the music remains, both is 0.1 · alone, and the square of
        // their ratio is 0.01, which is -20 dB.
        both += double(heard[i] - voice[i]) * music[i];
        alone += double(music[i]) * music[i];
      }
      return decibels(both * both / alone / alone);
    };
    EXPECT_NEAR(level(1, 7), -20, 0.5);
    EXPECT_LT(level(9, 25), -10) << "a little stays, so that no end of a word goes";
    // The average over 16 s could hide a short stretch where the music comes through at full
    // level. Half seconds can't.
    for (double second = 5; second < 25; second += 0.5) EXPECT_LT(level(second, second + 0.5), -5) << second;
    EXPECT_LT(decibels(powerOf(heard, 32, 47) / powerOf(voice, 32, 47)), 0.1);
  }
}

// Gives one word a level, then shifts all words by a fraction of a millisecond. Ranges come in
// whole milliseconds and so touch a sliver of the neighbouring word, whose level must not count.
TEST_F(Separated, AWordsLevelIsNotItsNeighbours) {
  record(recordedSpeech(), {{830, 2000}, {2000, 3000}, {3000, 4000}});
  const OrvoEditorHandle project = import();
  EXPECT_TRUE(resultOf(project.setSpeechRangeDb(2000, 3000, 6)));
  // From here on no word begins at a whole millisecond.
  resultOf(project.cutTimeRangeAndCommit(0.1, 0.2007, 0));
  EXPECT_EQ(resultOf(project.getSpeechRangeDb(729, 1899)), 0);
  EXPECT_EQ(resultOf(project.getSpeechRangeDb(1899, 2899)), 6);
  EXPECT_EQ(resultOf(project.getSpeechRangeDb(2899, 3899)), 0);
  EXPECT_TRUE(resultOf(project.setSpeechRangeDb(1899, 2899, 0)));
  EXPECT_FALSE(resultOf(project.setSpeechRangeDb(0, 30000, 0))) << "no splinter of it is left";

  resultOf(project.setEnhancementModelPath(voiceModel_));
  EXPECT_EQ(resultOf(project.authorNoiseSeparation(0, UINT64_MAX)).regionsAuthored, 0u)
      << "nobody hears any noise";
}

TEST_F(Separated, WhatWasHeardCountsWithoutRoomToKeepIt) {
  record(recordedMusic("macroform-cold_day", 8), {{1000, 2000}});
  // Nothing can be written where a file stands in the folder's place.
  const OrvoEditorHandle project = resultOf(
      OrvoEditorHandle::loadProject(saved(import()), audio(), audio(), {}, {}, {}, {}, {}, musicModel_,
                                    QStringLiteral("audio"), QStringLiteral("recording")));
  const auto detected = resultOf(project.awaitDetectors());
  EXPECT_TRUE(detected && !detected->savedFile);
  const auto groups = resultOf(project.getSpeakerGroups());
  EXPECT_TRUE(groups[0].words[0].hasMusic);
  EXPECT_TRUE(groups[0].isMusicLocked) << "there is nothing else";
}

// Music stands at 0 to 8 s and 48 to 56 s with speech between, and must become two clips that
// reach the very ends of the recording.
TEST_F(Separated, MusicThatBeginsOrEndsARecordingHasALevelOfItsOwn) {
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    Samples episode;
    add(episode, recordedMusic(piece, 8), 0, 0.5f);
    add(episode, recordedSpeech(), 8, 0.5f);
    add(episode, recordedMusic(piece, 8), 48, 0.5f);
    record(episode, {{8830, 17500}, {18000, 47900}});
    const OrvoEditorHandle project = import(musicModel_);
    resultOf(project.awaitDetectors());
    EXPECT_EQ(resultOf(project.authorMusicSeparation(0, UINT64_MAX)).regionsAuthored, 2u);
    const auto clips = resultOf(project.getMusicClips());
    ASSERT_EQ(clips.size(), 2);
    EXPECT_LT(clips[0].start, 0.1);
    EXPECT_NEAR(clips[0].end, 8.0, 0.6);
    // The clip may begin between 47.9 s, where the last word ends, and 49.1 s. The quiet start of
    // a piece leaves some doubt about where it begins.
    EXPECT_NEAR(clips[1].start, 48.5, 0.6);
    EXPECT_GT(clips[1].end, 55.9);
  }
}

TEST_F(Separated, MusicThatAVoiceFollowsOnStaysAsQuietAsItWasMade) {
  for (const char* piece : {"macroform-the_simplicity", "reno_project-system"}) {
    SCOPED_TRACE(piece);
    Samples episode;
    add(episode, recordedMusic(piece, 8), 0, 0.5f);
    add(episode, recordedSpeech(), 7.2, 0.5f);                      // It begins to speak after 0.83 s.
    record(episode, {{700, 1000}, {8030, 16700}, {17200, 47000}});  // A word was heard in the music.
    const auto change = levelMusic(episode, -60);
    // The word heard at 0.7 to 1 s keeps some of the sound around it, so less is asked of the
    // first two seconds than of the rest.
    EXPECT_LT(change(0, 2), -15);
    EXPECT_LT(change(2, 7.7), -50);
    EXPECT_NEAR(change(8.03, 9), 0, 0.1);
  }
}

// A short word follows directly on the music, before the longer speech begins at 9.23 s. It must
// keep its level although it stands so close to the music.
TEST_F(Separated, WhatTheTextSaysIsSpokenIsNoMusic) {
  const Samples word = decodeRecording(
      QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/vm-goodbye.g722"), 0.03, 0.8);
  for (const char* piece : {"macroform-cold_day", "macroform-robot_dity"}) {
    SCOPED_TRACE(piece);
    Samples episode;
    add(episode, recordedMusic(piece, 8), 0, 0.5f);
    add(episode, word, 8, 0.5f);
    add(episode, recordedSpeech(), 8.4, 0.5f);  // It begins to speak after 0.83 s.
    record(episode, {{8000, 8750}, {9230, 17900}, {18400, 48200}});
    const auto change = levelMusic(episode, -20);
    EXPECT_NEAR(change(0, 7.5), -20, 0.1);
    EXPECT_NEAR(change(8, 8.75), 0, 0.1);
  }
}

/// However loud the music is, and whatever it sounds like.
TEST_F(Separated, NoWordOfTheTextGoesWithTheMusic) {
  for (const char* piece : kRecordedMusic) {
    SCOPED_TRACE(piece);
    // Somebody counts, with a pause behind each word.
    Samples voice(at(30));
    QList<std::pair<int, int>> words;
    for (int number = 1; number <= 7; ++number) {
      const Samples word = decodeRecording(
          QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/digits/%1.g722").arg(number), 0, 2);
      // The numbers begin at 3, 7, 11 and so on up to 27 s. Each takes at most 2 s, so at least 2
      // s of music alone follow before the next.
      const double start = 4 * number - 1;
      add(voice, word, start, 0.5f);
      words.append({int(1000 * start), int(1000 * start + double(word.size()) / 2 / kRate * 1000)});
    }
    Samples episode = voice;
    const Samples music = recordedMusic(piece, 30);
    // The music gets half the power of the first number, about 3 dB less, whatever the piece. The
    // root turns the ratio of powers into a factor for samples.
    add(episode, music, 0, float(std::sqrt(0.5 * powerOf(voice, 3, 3.5) / powerOf(music, 0, 30))));
    record(episode, words);
    const auto change = levelMusic(episode, -60);
    for (const auto& [start, end] : words) {
      EXPECT_GT(change(start / 1000.0, end / 1000.0), -10) << start;
      // This second ends half a second before the word, so it lies in the pause. Without it the
      // test would also pass if no music were turned down at all.
      EXPECT_LT(change(start / 1000.0 - 1.5, start / 1000.0 - 0.5), -6) << start;
    }
  }
}

// Music starts after a voice and ends 0.8, 0.1 or 0 s before the next one. Its level has to change
// gradually at both ends, also where hardly any room is left for that.
TEST_F(Separated, TheLevelOfMusicComesAndGoesWithoutAJump) {
  for (const auto& [start, pause] : {std::pair{5.07, 0.8}, {5.4, 0.1}, {5.22, 0.0}}) {
    SCOPED_TRACE(start);
    const double end = start + 6, speech = end + pause;
    Samples episode;
    add(episode,
        decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/demo-instruct.g722"), 0.83,
                        4),
        0, 0.5f);
    add(episode, recordedMusic("macroform-cold_day", 6), start, 0.5f);
    add(episode, recordedSpeech(), speech - 0.83, 0.5f);
    std::mt19937 random(7);
    std::uniform_real_distribution<float> room(-0.0005f, 0.0005f);
    // Without this faint noise some stretches would be digital silence, and a ratio of powers
    // would mean nothing there.
    for (float& sample : episode) sample += room(random);
    record(episode, {{0, 4000}, {int(speech * 1000), int(speech * 1000) + 8600}});
    const auto change = levelMusic(episode, -20);
    EXPECT_NEAR(change(start + 0.3, end - 0.3), -20, 0.5);
    EXPECT_NEAR(change(speech, speech + 3), 0, 0.1);
    // Neighbouring stretches of 20 ms may differ by at most 6 dB, so the way from 0 to -20 dB
    // takes several of them. Inside this loop at is a time in seconds and hides the function of
    // that name.
    for (double at = 3.5; at < speech + 1; at += 0.02)
      ASSERT_NEAR(change(at, at + 0.02), change(at + 0.02, at + 0.04), 6) << at;
  }
}

// Alternates a voice with excerpts of music. Each part is placed by the length of the episode so
// far, so the order of the calls decides where everything lies.
TEST_F(Separated, AnInstrumentThatSoundsLikeAVoiceIsMusic) {
  Samples episode;
  QList<std::pair<int, int>> words;
  const auto now = [&] { return double(episode.size()) / 2 / kRate; };
  const auto talk = [&] {
    const double start = now();
    add(episode,
        decodeRecording(QStringLiteral("/usr/share/asterisk/sounds/en_US_f_Allison/demo-instruct.g722"), 0.83,
                        8.6),
        start, 0.5f);
    words.append({int(start * 1000), int(now() * 1000)});
  };
  std::vector<std::pair<double, double>> pieces;
  for (const auto& [piece, from, seconds] : {std::tuple{"reno_project-system", 86, 5},
                                             {"macroform-the_simplicity", 91, 6},
                                             {"macroform-the_simplicity", 201, 12},
                                             {"manolo_camp-morning_coffee", 4, 3},
                                             {"macroform-cold_day", 55, 5}}) {
    talk();
    const double start = now() + 0.3;
    add(episode,
        decodeRecording(QStringLiteral("/usr/share/asterisk/moh/%1.g722").arg(QLatin1String(piece)), from,
                        seconds),
        start, 0.5f);
    // Only the piece of 12 s gets a word that was heard by mistake, 2.3 s after its start. It has
    // to be turned down like the others all the same.
    if (seconds > 10)
      words.append({int(start * 1000) + 2300, int(start * 1000) + 2600});  // heard in the music
    pieces.emplace_back(start, now());
  }
  // The last piece needs a voice behind it too, as the four seconds after each piece are checked
  // below.
  talk();
  record(episode, words);
  const auto change = levelMusic(episode, -20);
  for (const auto& [start, end] : pieces) {
    EXPECT_NEAR(change(start + 0.6, end - 0.3), -20, 1) << start;
    EXPECT_NEAR(change(end + 0.3, end + 4), 0, 0.1) << end;
  }
}

// Stops the search before it has found anything, then asks for its result. Stopping must not count
// as having finished: the later call still has to find the music.
TEST_F(Separated, WhoeverComesBackToARecordingHearsItsMusic) {
  record(recordedMusic("macroform-cold_day", 8), {{1000, 2000}});
  const OrvoEditorHandle project = import(musicModel_);
  EXPECT_TRUE(resultOf(project.quiesceDetectors(60'000)));
  EXPECT_FALSE(resultOf(project.getSpeakerGroups())[0].words[0].hasMusic);
  EXPECT_TRUE(resultOf(project.awaitDetectors()));
  EXPECT_TRUE(resultOf(project.getSpeakerGroups())[0].words[0].hasMusic);
}

TEST_F(Separated, ASearchThatFailedHasntFoundThatThereIsNoMusic) {
  record(recordedSpeech(), {{830, 2000}});
  write(QStringLiteral("broken.onnx"), "no model");
  const OrvoEditorHandle project = import(folder_.path(QStringLiteral("broken.onnx")));
  EXPECT_FALSE(resultOf(project.awaitDetectors()));
  // An answer of zero regions would claim that the recording has no music. As nobody could look,
  // the call has to fail instead.
  EXPECT_THROW(resultOf(project.authorMusicSeparation(0, 2)), BridgeError);
}

}  // namespace
