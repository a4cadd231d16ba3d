/*
 * A spoken film is taken through the editor by mouse and keyboard: menus, playback, search, edits,
 * copies of a composition, and a restart that must bring back the last edit. The edited
 * composition is then exported as sound, a selection, subtitles, plain text and a timeline. A
 * snapshot of the transcript taken before the exports is the measure for their lengths, words and
 * times, and the original transcript tells which sounds and pictures must be missing. The exports
 * therefore come after the last edit, and the comparisons after the last export.
 */
#include "app/start/testing/window_journey.h"
#include "app/testing/exported_file.h"
#include "core/values/json.h"

namespace in_the_window {

namespace {

// The picture is a test pattern and the sound synthesized speech; the pattern has no end, so
// `-shortest` stops the film with the speech. Its 30 pictures a second are what the timeline
// checks count in. The text stands in single quotes within the filter and must contain none.
void film(const QString& text, const QString& path) {
  QProcess program;
  program.start("ffmpeg",
                {"-v", "error", "-y", "-f", "lavfi", "-i", "testsrc=size=320x180:rate=30", "-f", "lavfi",
                 "-i", "flite=text='" + text + "':voice=rms", "-ar", "44100", "-shortest", path});
  ASSERT_TRUE(program.waitForFinished(60'000) && program.exitCode() == 0);
}

/// The sound of a word, by its time in the film.
std::vector<float> soundOf(const std::vector<float>& film, const TimeRange& time) {
  // A time behind the end of the film gives the end, so the part becomes shorter or empty instead
  // of reaching past the samples.
  const auto at = [&](Seconds when) {
    return film.begin() + std::min(qsizetype(film.size()), qsizetype(when.count() * ExportedFile::kRate));
  };
  return {at(time.start), at(time.end)};
}

}  // namespace

TEST_F(Journey, EditAndExport) {
  const QString talk = folder.path("talk.mp4"), exports = folder.path("exports/"),
                cuts = folder.path("timeline/");
  film("Welcome to the program. Today we talk about the history of the city.", talk);
  QDir().mkpath(exports);
  QDir().mkpath(cuts);
  openWindow();
  ASSERT_TRUE(createAccount());
  drop(talk, QPoint(900, 400));
  ASSERT_TRUE(says("title", "talk"));
  ASSERT_TRUE(edits());

  // The window's menu is the editor's now.
  QStringList asked;
  {
    // The empty answer chooses no file, so the question is counted and nothing else is opened.
    const auto person = FilePicker::answerWith([&](const FileQuestion& question) {
      asked << question.title;
      return QStringList();
    });
    view->key(Qt::Key_O, Qt::ControlModifier);
    EXPECT_TRUE(view->waitFor([&] { return asked.size() == 1; }));
  }
  view->key(Qt::Key_Equal, Qt::ControlModifier);
  EXPECT_EQ(holders->transcriptFontSize()->fontSize(), 18);
  view->key(Qt::Key_V, Qt::AltModifier);
  shootBoth("menu");
  view->key(Qt::Key_R);
  EXPECT_EQ(holders->transcriptFontSize()->fontSize(), 16);

  // Space plays, and the marked word moves.
  view->click(at(0));
  const auto marked = [&] { return surface()->colors().playhead; };
  // The mark has to be at the first word before playback starts, or reaching the fourth would
  // prove no movement.
  ASSERT_TRUE(view->waitFor([&] { return marked() == 0; }));
  view->key(Qt::Key_Space);
  EXPECT_TRUE(view->waitFor([&] { return marked() >= 3; }, 20'000));
  view->key(Qt::Key_Space);
  EXPECT_TRUE(view->waitFor([&] { return !openEditor()->player()->isActive(); }));

  view->click("openSearch");
  write("transcriptSearch", "city");
  EXPECT_TRUE(view->waitFor([&] { return openEditor()->search()->count() == 1; }));
  shootBoth("search");
  view->key(Qt::Key_Escape);
  ASSERT_TRUE(view->waitFor([&] { return !view->find("transcriptSearch"); }));

  // Edits, one of them taken back and made again from the menu.
  const auto chooseInMenu = [&](Qt::Key menu, Qt::Key entry) {
    view->key(menu, Qt::AltModifier);
    view->key(entry);
  };
  view->doubleClick(at(wordAt("history")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("history", false));
  chooseInMenu(Qt::Key_E, Qt::Key_U);
  ASSERT_TRUE(reads("history"));
  chooseInMenu(Qt::Key_E, Qt::Key_R);
  ASSERT_TRUE(reads("history", false));
  // Typing over a selected word opens the correction. After Return the text has "speak", but
  // "talk" is required to be gone only once the edit is applied.
  view->doubleClick(at(wordAt("talk")));
  view->type("speak");
  ASSERT_TRUE(shows("correctionInput"));
  view->key(Qt::Key_Return);
  ASSERT_TRUE(reads("speak"));
  view->rightClick(at(wordAt("speak")));
  view->click("applyEdit");
  ASSERT_TRUE(reads("talk", false));

  // The composition gets a copy with a name of its own; the recording stays as it was.
  const auto compositions = [&] {
    return openEditor()->property("compositions").value<EditorCompositions*>();
  };
  const auto onComposition = [&](const QString& action) {
    view->click("composition");
    view->rightClick("composition" + compositions()->activeId());
    view->click("action" + action);
  };
  // Kept to compare with the copy after other compositions were shown and chosen again.
  const QString edited = text();
  onComposition("Duplicate");
  ASSERT_TRUE(view->waitFor([&] { return compositions()->activeName().endsWith("(Copy)"); }, 20'000));
  onComposition("Rename");
  write("dialogField", "Short");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(view->waitFor([&] { return compositions()->activeName() == "Short"; }, 20'000));
  view->click("composition");
  shootBoth("compositions");
  view->click("composition0");
  ASSERT_TRUE(reads("history") && reads("talk"));
  EXPECT_EQ(compositions()->activeName(), "Original");
  // The copy is found by its new name, because its id isn't known here. The result is empty if no
  // composition has that name.
  const QString short_ = [&] {
    for (const EditorComposition& each : compositions()->list())
      if (each.name == "Short") return each.id;
    return QString();
  }();
  view->click("composition");
  view->click("composition" + short_);
  ASSERT_TRUE(view->waitFor([&] { return text() == edited; }, 20'000));
  const auto* back = openEditor()->findChild<QQuickItem*>("back");
  view->click(back->mapToScene(back->boundingRect().center()).toPoint());
  ASSERT_TRUE(view->waitFor([&] { return !view->find("viewer"); }, 20'000));

  // Another edit, and the window is closed at once.
  ASSERT_TRUE(edits());
  view->doubleClick(at(wordAt("city")));
  view->key(Qt::Key_Delete);
  ASSERT_TRUE(reads("city", false));
  const QString last = text();
  // The save is awaited before the window and the backend go, so the program started next can find
  // the last edit.
  resultOf(QuitSaveFlusher::instance().flushAll());
  closeWindow();
  backend.reset();
  startProgram();
  openWindow();
  // An empty folder is opened so that the recording is out of sight and its edit button gone. The
  // menu of recent recordings must then bring it back by itself.
  view->click("createFirstFolder");
  write("folderName", "Elsewhere");
  view->key(Qt::Key_Return);
  view->click("folder Elsewhere");
  ASSERT_TRUE(shows("folderTitle") && view->waitFor([&] { return !view->find("edit"); }));
  chooseInMenu(Qt::Key_F, Qt::Key_R);
  shootBoth("recent");
  view->key(Qt::Key_Return);
  ASSERT_TRUE(edits());
  EXPECT_EQ(compositions()->activeName(), "Short");
  EXPECT_EQ(text(), last);

  // Everything is exported.
  QString written;
  // Remembers the path of the latest export for `finished`. A question for a file to open is
  // answered with the film and leaves that path alone.
  const auto person = FilePicker::answerWith([&](const FileQuestion& question) {
    if (question.kind == FileQuestion::Open) return QStringList(talk);
    written = question.kind == FileQuestion::Folder ? cuts : exports + question.name;
    return QStringList(written);
  });
  // The kind is chosen by the place of the click across the control: 0.2 is used for sound, 0.5
  // for text and subtitles, 0.8 for the timeline.
  const auto open = [&](double kind) {
    EXPECT_TRUE(view->waitFor([&] { return isFree(view->find("export")); }, 10'000));
    view->click("export");
    EXPECT_TRUE(shows("exportType"));
    const QQuickItem* kinds = view->item("exportType");
    view->click(kinds->mapToScene({kinds->width() * kind, kinds->height() / 2}).toPoint());
  };
  const auto choose = [&](const QString& setting, const QString& option) {
    view->click("choose " + setting);
    view->click("option" + option);
  };
  const auto finished = [&] {
    EXPECT_TRUE(view->waitFor([&] { return !view->find("exportType") && QFile::exists(written); }, 60'000));
    return ExportedFile(written);
  };
  auto* words = openEditor()->property("transcript").value<TranscriptViewerDelegate*>();
  // Nothing is edited from here on, so this one snapshot holds for every export below.
  const TranscriptSnapshot edit = words->transcript();
  const double length = edit.duration().count();

  open(0.2);
  shootAtAllSizes("export");
  view->click("startExport");
  const ExportedFile mp3 = finished();
  open(0.2);
  choose("Preset", "SoundCloud");
  view->click("startExport");
  const ExportedFile wav = finished();
  view->doubleClick(at(wordAt("program")));
  view->key(Qt::Key_E, Qt::ControlModifier | Qt::ShiftModifier);
  ASSERT_TRUE(shows("clipNote"));
  view->key(Qt::Key_Return);
  const ExportedFile selection = finished();
  open(0.5);
  choose("Format", "SRT");
  view->click("startExport");
  const ExportedFile subtitles = finished();
  open(0.5);
  view->click("startExport");
  finished();
  // Copied, because the next export overwrites `written`.
  const QString plain = written;
  open(0.8);
  view->click("videoDropZone");
  // The rate comes from the dropped film, so the export starts only after it has been read.
  ASSERT_TRUE(view->waitFor([&] { return view->item("frameRate")->property("text") == "30 fps"; }));
  view->click("startExport");
  finished();
  const auto bundle = [&](const char* ending) {
    const QStringList found = QDir(cuts).entryList({QString("*") + ending});
    return found.isEmpty() ? QString() : cuts + found.first();
  };
  // The answer for a timeline is a folder that exists from the start, so `finished` doesn't show
  // that its files are written. This waits for one of them.
  ASSERT_TRUE(view->waitFor([&] { return !bundle("READ ME.txt").isEmpty(); }, 60'000));

  EXPECT_EQ(mp3.format().codec, "mp3");
  EXPECT_EQ(mp3.format().sampleRate, 44100);
  EXPECT_EQ(mp3.format().kilobits, 128);
  // An MP3 consists of frames of 1152 samples, about 26 ms at 44100 Hz, so its length can be off
  // by a frame or two. The WAV file is held to a millisecond.
  EXPECT_NEAR(mp3.format().seconds, length, 0.06);
  EXPECT_NEAR(mp3.loudness(), -16, 0.2);
  EXPECT_EQ(wav.format().codec, "pcm_s24le");
  EXPECT_EQ(wav.format().sampleRate, 48000);
  EXPECT_NEAR(wav.format().seconds, length, 0.001);
  EXPECT_NEAR(wav.loudness(), -14, 0.2);

  // Only the deleted words are gone.
  const auto isGone = [](const TranscriptUnit& word) {
    return word.text().startsWith(u"history") || word.text().startsWith(u"city");
  };
  const TranscriptSnapshot original = resultOf(words->getOriginalTranscript());
  const std::vector<float> filmed = ExportedFile(talk).samples(), sound = wav.samples(), loud = mp3.samples();
  // Checks both directions: a deleted word must not be found in either export, and any other word
  // must be.
  for (const TranscriptUnit& word : original) {
    if (word.isSilence()) continue;
    const auto part = soundOf(filmed, word.time());
    for (const auto& exported : {sound, loud})
      EXPECT_EQ(likeness(part, exported) < 0.7, isGone(word)) << word.text().toString().toStdString();
  }

  // Both lists leave out silences and share their indexes, so a text found in one leads to its
  // time in the other.
  QStringList left;
  std::vector<TranscriptUnit> spoken;
  for (const TranscriptUnit& word : edit)
    if (!word.isSilence()) {
      spoken.push_back(word);
      left << word.text().toString();
    }
  // Line breaks and runs of spaces count as one space, and something may stand before the words.
  EXPECT_TRUE(QString::fromUtf8(readFile(plain)).simplified().endsWith(left.join(u' ')));
  // Runs on through all captions. If the first has three words, it must start with word 0 and end
  // with word 2, and the second starts at word 3. The final count shows that no word is missing at
  // the end.
  size_t next = 0;
  for (const ExportedFile::Caption& caption : subtitles.captions()) {
    EXPECT_EQ(caption.start.count(), spoken.at(next).startMs());
    for (const QString& word : caption.text.split(u' ')) EXPECT_EQ(word, left.value(qsizetype(next++)));
    EXPECT_EQ(caption.end.count(), spoken.at(next - 1).endMs());
  }
  EXPECT_EQ(next, spoken.size());

  // The pattern has to match the whole entry, hence the rest after "program" for its punctuation.
  const auto show = spoken.at(size_t(left.indexOf(QRegularExpression("program.*"))));
  EXPECT_NEAR(selection.format().seconds, show.time().length().count(), 0.06);

  // The timeline has the pictures of the words that are left.
  const Json timeline = parseJson(readFile(bundle(".otio")));
  const Json& tracks = timeline["tracks"]["children"];
  const double whole = ExportedFile(bundle(".wav")).format().seconds;
  std::vector<TimeRange> clips;
  ASSERT_EQ(tracks.size(), 2u);
  for (const Json& track : tracks) {
    Seconds all(0);
    for (const Json& item : track["children"]) {
      const Json& range = item["source_range"];
      EXPECT_EQ(range["duration"]["rate"], 30);
      // Values are in pictures: 45 of them are 1.5 seconds.
      const Seconds start(range["start_time"]["value"].get<double>() / 30),
          duration(range["duration"]["value"].get<double>() / 30);
      // Gaps count towards the length of a track but show nothing, so they aren't collected.
      if (track["kind"] == "Video" && item["OTIO_SCHEMA"] == "Clip.1")
        clips.push_back({start, start + duration});
      all += duration;
    }
    // Both tracks must be as long as the sound beside them, give or take one picture.
    EXPECT_NEAR(all.count(), whole, 1 / 30.);
  }
  for (const TranscriptUnit& word : original) {
    if (word.isSilence()) continue;
    // Cuts fall on whole pictures and may miss the edge of a word slightly, so its middle decides
    // whether it is shown.
    const Seconds middle = (word.time().start + word.time().end) / 2;
    EXPECT_EQ(std::ranges::none_of(clips, [&](const TimeRange& clip) { return clip.contains(middle); }),
              isGone(word))
        << word.text().toString().toStdString();
  }
  leaveEditor();
}

}  // namespace in_the_window
