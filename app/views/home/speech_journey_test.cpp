/*
 * Takes a spoken talk the whole way: upload, transcript, editor, a word replaced by a synthetic
 * voice, and the exported sound. The steps build on each other: the recording must be Ready before
 * its transcript is fetched, an editor needs the back end's address before it can correct, and the
 * back end is shut down last. The program also starts itself once more with SPOKEN_PROJECT set;
 * the same test then just loads the saved project and exports it. Needs ffmpeg with the flite
 * voices.
 */
#include "app/testing/journey.h"
#include "backend/hearing/speech_recognizer.h"
#include "bridge/engine_functions.h"
#include "bridge/token_task.h"
#include "core/files/files.h"

namespace {

/// A talk of two people, whose voices are told apart.
void speakInTurns(const QString& path) {
  // The two voices take turns, which is where the two speakers expected later come from.
  constexpr const char* kTurns[][2] = {
      {"rms",
       "Welcome to the program. Today we talk about the history of the city and the people who live there."},
      {"slt",
       "Thank you for the invitation. I was born beside the river and I have worked here for many years."},
      {"rms",
       "When you were a child there was only a bridge and a small market. What do you remember of it?"},
      {"slt",
       "I remember the noise in the morning and the smell of fresh bread. My father sold apples there."}};
  QStringList arguments = {"-v", "error", "-y"};
  // The text stands in single quotes within the filter's description, so a turn must do without
  // apostrophes.
  for (const auto& [voice, text] : kTurns)
    arguments << "-f" << "lavfi" << "-i" << QString("flite=text='%1':voice=%2").arg(text, voice);
  // n=4 is the number of turns, each being one input. Change both together.
  arguments << "-filter_complex" << "concat=n=4:v=0:a=1" << "-ar" << "44100" << path;
  ASSERT_EQ(QProcess::execute("ffmpeg", arguments), 0);
}

// The first 80 bytes of the file are left out. The export of the other process is cut in the same
// way, so that offsets into both agree.
QByteArray exported(const OrvoEditorHandle& project, std::optional<quint64> composition,
                    const QString& path) {
  resultOf(project.exportNormalized(composition, true, {}, {}, -1, path, ".wav", 48000, 16, 0));
  return readFile(path).mid(80);
}

// A frame is two samples of 16 bits, 4 bytes. Taking the first channel of each third frame turns
// 48000 a second into 16000.
QStringList heardIn(const QByteArray& stereo) {
  SpeechSamples samples;
  const auto* frames = reinterpret_cast<const qint16*>(stereo.constData());
  for (qsizetype i = 0; i < stereo.size() / 4; i += 3) samples.push_back(frames[2 * i]);
  QStringList words;
  for (const SpokenWord& word : SpeechRecognizer::create()->words(samples)) words += word.text;
  return words;
}

// Takes the first word spelled exactly so, and gives its index in the project's state, not its
// place in the group.
std::optional<quint32> indexOfWord(const OrvoEditorHandle& project, const QString& text) {
  for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups()))
    for (const ApiWordEntry& word : group.words)
      if (word.text == text) return quint32(word.stateIndex);
  return std::nullopt;
}

// Runs the task to its end. Empty when it succeeds, so a check for an error code fails then, too.
QString failureOf(Task<std::optional<quint64>> task) {
  try {
    resultOf(std::move(task));
  } catch (const std::exception& error) {
    return QString::fromUtf8(error.what());
  }
  return {};
}

// The selected take counts from 0 but is printed from 1: selected 1 of 3 reads "take 2 of 3". A
// take without a word count throws.
QString textOf(const TtsPreviewStateDto& takes) {
  QStringList counts;
  for (const std::optional<quint32>& count : takes.replacedWordCounts)
    counts += QString::number(count.value());
  return QString("take %1 of %2 for %3 words: %4")
      .arg(takes.selected + 1)
      .arg(takes.count)
      .arg(counts.join(' '), takes.correctionText.value_or("-"));
}

/// What another process needs to open the project: its file, audio and folder, and the added sounds.
void exportInAnotherProcess(const QStringList& project, const QString& to) {
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  // exportSavedProject splits this again and goes by position: project, audio, folder, then the
  // two sounds. No path may contain "|".
  environment.insert("SPOKEN_PROJECT", project.join('|'));
  environment.insert("SPOKEN_EXPORT", to);
  QProcess other;
  other.setProcessEnvironment(environment);
  // The filter keeps the other process to this one test, where the variable sends it straight to
  // the export.
  other.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=Journey.Speech"});
  ASSERT_TRUE(other.waitForFinished(60'000));
  ASSERT_EQ(other.exitCode(), 0) << other.readAll().toStdString();
}

void exportSavedProject() {
  const QStringList files = qEnvironmentVariable("SPOKEN_PROJECT").split('|');
  const OrvoEditorHandle project = resultOf(OrvoEditorHandle::loadProject(
      files[0], files[1], files[2], {files[3]}, {files[4]}, {}, {}, {}, {}, "audio", "recording"));
  exported(project, {}, qEnvironmentVariable("SPOKEN_EXPORT"));
}

}  // namespace

TEST_F(Journey, Speech) {
  if (qEnvironmentVariableIsSet("SPOKEN_PROJECT")) return exportSavedProject();
  const QString audio = folder.path("talk.wav");
  speakInTurns(audio);
  const QString id = resultOf(library().createFromAudioFile(audio)).value();
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
  // The importer reads files, so the transcript is downloaded to lie beside the audio.
  const QString transcriptId = resultOf(library().getFullRecording(id))->transcriptFileId.value();
  const QString address =
      resultOf(
          OrvoApiService(uploadSetup()).getPresignDownload("json", transcriptId, PresignType::transcript))
          .download;
  writeFileAtomically(folder.path("talk.json"), resultOf(HttpClient().fetch({.address = address})).body);

  const OrvoEditorHandle project =
      resultOf(OrvoEditorHandle::importRecording(audio, folder.path("talk.json"), folder.path("project"), {},
                                                 "audio", "recording", {}))
          .handle;
  QSet<QString> speakers;
  for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups())) speakers += *group.speakerId;
  EXPECT_EQ(speakers.size(), 2);

  // Every editor handle is set up by itself, the later one too. The token is asked for through a
  // function, so the engine can get a current one when it needs it.
  const auto useBackend = [this](const OrvoEditorHandle& engine) {
    const auto token =
        tokenFrom([this]() -> Task<std::optional<QString>> { co_return co_await auth.accessToken(); });
    resultOf(engine.setTtsConfig(backend->context().address, {}, token, true));
  };
  useBackend(project);
  const auto word = indexOfWord(project, "history");
  ASSERT_TRUE(word);
  // Cancelled while the correction is pending: it has to fail and leave no group behind.
  auto correcting = project.replaceSentences(*word, *word, "weather");
  project.requestInpaintCancel();
  EXPECT_TRUE(failureOf(std::move(correcting)).contains("TTS_CANCELLED"));
  EXPECT_TRUE(resultOf(project.getPendingGroups()).isEmpty());

  // The deletion changes the project under the running correction, whose result would then belong
  // to an older revision and is refused.
  correcting = project.replaceSentences(*word, *word, "weather");
  const quint64 deletion = resultOf(project.deleteRange(*word, *word)).value();
  EXPECT_TRUE(failureOf(std::move(correcting)).contains("STALE_REVISION"));
  // Brings the word back for the correction that counts.
  resultOf(project.rejectGroup(deletion));

  const quint64 group = resultOf(project.replaceSentences(*word, *word, "weather")).value();
  const auto takes = [&] { return resultOf(project.getAllInpaintingPreviews()).value(0); };
  EXPECT_EQ(textOf(takes()), "take 1 of 3 for 1 1 1 words: weather");

  // The second take is heard without a change of the edit, then chosen.
  qputenv("ORVO_VIRTUAL_AUDIO", "1");
  resultOf(setAudioOutputDevice("Virtual output"));
  // Compared after the preview: listening must not make a new version.
  const quint64 version = resultOf(project.getStateVersion());
  // The playhead is set to one second and must be there both during the preview and after it.
  resultOf(project.seekAudio(1));
  const PreviewRange heard = resultOf(project.playInpaintingPreviewVariant(group, 1));
  EXPECT_NEAR(heard.end - heard.start, 1.4, 0.3);
  const PlaybackSnapshot meanwhile = resultOf(project.playbackSnapshot());
  EXPECT_TRUE(meanwhile.isPlaying && meanwhile.isPaused)
      << "the playhead rests, or the menu of takes would close";
  EXPECT_NEAR(meanwhile.positionSeconds, 1, 0.001);
  resultOf(project.endInpaintingPreviewSession(group));
  EXPECT_NEAR(resultOf(project.playbackSnapshot()).positionSeconds, 1, 0.001);
  EXPECT_EQ(resultOf(project.getStateVersion()), version);
  // Choosing a take is a step of its own in the history: undo goes back to take 0, redo to take 1.
  EXPECT_EQ(resultOf(project.selectInpaintingPreview(group, 1)).selected, 1u);
  resultOf(project.undo());
  EXPECT_EQ(takes().selected, 0u);
  resultOf(project.redo());
  EXPECT_EQ(takes().selected, 1u);
  // Adds one take to the three and selects it, so the fourth is what gets saved.
  EXPECT_EQ(textOf(resultOf(project.regenerateInpaintingPreviews(group))),
            "take 4 of 4 for 1 1 1 1 words: weather");
  // A later session has the chosen one, and can get more.
  WireList<SavedFile> saved = resultOf(project.saveProject());
  // The two added sounds come first and the project file last; the indexes below rely on that.
  ASSERT_EQ(saved.size(), 3);
  const OrvoEditorHandle later =
      resultOf(OrvoEditorHandle::loadProject(saved[2].path, audio, folder.path("project"), {saved[0].path},
                                             {saved[1].path}, {}, {}, {}, {}, "audio", "recording"));
  useBackend(later);
  // Of the four takes the chosen one is left, and without its text, hence the "-".
  EXPECT_EQ(textOf(resultOf(later.getAllInpaintingPreviews()).value(0)), "take 1 of 1 for 1 words: -");
  EXPECT_EQ(textOf(resultOf(later.regenerateInpaintingPreviews(group))), "take 2 of 2 for 1 1 words: -");

  resultOf(project.acceptGroup(group));
  EXPECT_TRUE(resultOf(project.getAllInpaintingPreviews()).isEmpty());

  // Saved once more, as the group was accepted after the first save. The sounds of that save still
  // serve.
  const QString result = folder.path("result.wav"), edit = resultOf(project.saveProject()).last().path;
  exportInAnotherProcess({edit, audio, folder.path("project"), saved[0].path, saved[1].path}, result);
  // Composition 0 is the sound to compare with; the other process exports the edited project.
  const QByteArray before = exported(project, 0, folder.path("before.wav")), after = readFile(result).mid(80);
  const QStringList words = heardIn(after.first(6 * 48000 * 4));
  EXPECT_TRUE(words.contains("weather") && !words.contains("history")) << words.join(' ').toStdString();
  // All but the word, and the short fades around it, is as it was.
  const qsizetype start = qsizetype(resultOf(project.getUnitCumulativeStartTime(*word)) * 48000 - 500) * 4;
  EXPECT_TRUE(after.first(start) == before.first(start));
  // What follows a second after that point, counted from the end, because the new word may be
  // longer or shorter and shift it.
  const qsizetype rest = before.size() - start - 48000 * 4;
  EXPECT_TRUE(after.last(rest) == before.last(rest));

  // Without a back end a correction has to fail with its own code.
  backend.reset();
  EXPECT_TRUE(failureOf(project.replaceSentences(*word, *word, "Good")).contains("TTS_OFFLINE"));
}
