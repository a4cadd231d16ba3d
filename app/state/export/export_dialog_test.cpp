/*
 * Drives the export dialog from the press on "Export" to the file on disk, with scripted answers
 * for the file picker and for the question about replacing files. A test sets `answer`, `reply` or
 * `takesProposal`, opens a dialog, picks a type and submits, while the fixture notes what was
 * asked. Submitting returns before the export has ended, so a test waits for a notice or for
 * `isSubmitting` to fall before it looks at the outcome. Several cases change the recording or the
 * dialog while an export is under way, to pin down which state that export goes by.
 */
#include "app/state/export/export_dialog.h"

#include <QDir>

#include "app/state/editing/testing/stored_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "app/testing/exported_file.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

#ifdef Q_OS_LINUX
#include "testing/full_disk.h"
#include "testing/wait_for.h"
#endif

static const QString kCantWrite =
    "The file can't be written there. Choose another folder, or close the program that uses the file.";

/// The dialog's holder, with a person who answers what the system asks.
struct ExportDialogTest : StoredRecording {
  AudioExportService audio{editor, clock};
  CutListExportService timeline{editor, clock};
  std::vector<FileQuestion> asked;
  QString answer;  ///< The chosen path. Empty: the person leaves the dialog.
  // Wins over `answer`: the picker then gives the proposed name inside the test's folder.
  bool takesProposal = false;
  QStringList questions;
  // Unset, the question about replacing is left without an answer, and the older files stay.
  std::optional<QString> reply;
  // The question is noted before it is answered, so `asked` also counts the times when the person
  // leaves the picker.
  std::shared_ptr<void> picker = FilePicker::answerWith([this](const FileQuestion& question) {
    asked.push_back(question);
    if (takesProposal) return QStringList(folder.path(question.name));
    return answer.isEmpty() ? QStringList() : QStringList(answer);
  });
  std::shared_ptr<void> person = UIHelpers::answerWith([this](const QString& title) {
    questions << title;
    return reply;
  });

  void SetUp() override {
    StoredRecording::SetUp();
    ASSERT_TRUE(opens());
  }
  // The default title holds a colon, which file names here may not have: "Talk: one" is proposed
  // as "Talk one" plus the extension.
  std::shared_ptr<ExportDialog> open(std::optional<ExportRange> clip = {}, QString title = "Talk: one") {
    return std::make_shared<ExportDialog>(
        ExportOpening{
            .editing = editing,
            .people = AudioService(
                ContactRepository(account.database()), [] { return std::optional<QString>("ann"); }, "talk"),
            .title = std::move(title),
            .clipRange = clip},
        ExportServices{preferences, audio, timeline});
  }
  // Notices come after work that runs on its own, hence the waiting. An earlier notice with the
  // same text would count too, so a test that expects one twice resets the toasts in between.
  static bool tells(const QString& notice) {
    return waitFor([&] { return notices().contains(notice); });
  }
  QByteArray read(const QString& name) const { return readFile(folder.path(name)); }
  static bool has(const QString& path) { return QFileInfo::exists(path); }
};

TEST_F(ExportDialogTest, WritesOneSoundFileHoweverOftenEnterIsPressed) {
  const auto dialog = open();
  dialog->submitFromEnter();
  dialog->submitFromEnter();
  ASSERT_TRUE(waitFor([&] { return !dialog->isSubmitting(); }));
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].name, "Talk one.mp3");
  EXPECT_FALSE(dialog->whenLeft().isCancelled()) << "the person left the file dialog, not this one";

  // ".2" isn't the wanted extension, so the path becomes "Talk v1.2.mp3". The picker was never
  // asked about that path, which is why the app has to ask about the older file itself.
  answer = folder.path("Talk v1.2");
  writeFileAtomically(answer + ".mp3", "older");
  dialog->submit();
  ASSERT_TRUE(waitFor([&] { return !dialog->isSubmitting(); }));
  EXPECT_EQ(questions, QStringList("Replace existing files?"));
  EXPECT_EQ(read("Talk v1.2.mp3"), "older");

  reply = "Replace";
  dialog->submit();
  ASSERT_TRUE(tells("Export successful!"));
  EXPECT_TRUE(dialog->whenLeft().isCancelled());
  // "older" has five bytes, so this size can only come from a new file.
  EXPECT_GT(read("Talk v1.2.mp3").size(), 10'000);
}

TEST_F(ExportDialogTest, GoesWithItsRecording) {
  const auto dialog = open();
  resultOf(editing->close());
  EXPECT_TRUE(dialog->whenLeft().isCancelled());
}

TEST_F(ExportDialogTest, ExportsFromTheViewInWhichItWasAsked) {
  const auto dialog = open();
  dialog->submit();
  // Follows the submit without any waiting in between. The name asked for must still end in
  // ".mp3": the type is settled at the press, not when the picker opens.
  dialog->setType(ExportTypes::Transcript);  // While the recording still catches up.
  ASSERT_TRUE(waitFor([&] { return !dialog->isSubmitting(); }));
  ASSERT_EQ(asked.size(), 1u);
  EXPECT_EQ(asked[0].name, "Talk one.mp3");
}

TEST_F(ExportDialogTest, WritesTheTranscriptThatWasShownWhenItWasAsked) {
  const auto dialog = open();
  dialog->setType(ExportTypes::Transcript);
  picker = FilePicker::answerWith([&](const FileQuestion& question) {
    // Reopens the dialog under the running export, with a short clip, no title and nobody signed
    // in. The file must still hold the words from before, under the name that was proposed before.
    dialog->reopen({.editing = editing,
                    .people = AudioService(
                        ContactRepository(account.database()), [] { return std::nullopt; }, "talk"),
                    .clipRange = ExportRange{0, 100}});
    return QStringList(folder.path(question.name));
  });
  dialog->submit();
  ASSERT_TRUE(tells("Export successful"));
  EXPECT_TRUE(read("Talk one.txt").contains("w0 w1 w2 w3"));
}

TEST_F(ExportDialogTest, WritesTheSoundThatTheRecordingHasNow) {
  constexpr quint32 kSamples = 4 * 44100;
  // Four seconds of mono silence: 176,400 samples of two bytes each, 352,800 zero bytes after the
  // header. The recording is already open when its audio key changes, so a sound remembered from
  // the opening would be heard in the export.
  writeFileAtomically(AppPaths::attachments() + "/mixed.wav",
                      wavHeader(44100, 1, 16, kSamples) + QByteArray(2 * kSamples, '\0'));
  account.run("UPDATE orvos SET audio_key = 'mixed'");
  const auto dialog = open();
  answer = folder.path("talk.mp3");
  dialog->submit();
  ASSERT_TRUE(tells("Export successful!"));
  // A small limit instead of zero, since MP3 coding is lossy and needn't give back exact silence.
  EXPECT_LT(std::ranges::max(ExportedFile(answer).samples()), 0.01) << "it is silent now";
}

TEST_F(ExportDialogTest, WritesTheEditedWordsAndTellsSoAfterItWasClosed) {
  quint64 word = 0;
  for (const TranscriptUnit& unit : state().transcript)
    if (unit.text() == QLatin1String("w1")) word = unit.index();
  resultOf(erase(word));
  const auto dialog = open();
  dialog->setType(ExportTypes::Transcript);
  answer = folder.path("talk.txt");
  dialog->submit();
  // Closing the dialog must not stop an export that was submitted: both the notice and the file
  // still have to come.
  dialog->close();
  ASSERT_TRUE(tells("Export successful"));
  EXPECT_TRUE(read("talk.txt").contains("w0 w2 w3"));

  OrvoToast::reset(clock);
  const auto second = open();
  second->setType(ExportTypes::Transcript);
  // The folder "nowhere" doesn't exist, so writing fails. The dialog must then stay open, so that
  // the user can choose another place.
  answer = folder.path("nowhere/talk.txt");
  second->submit();
  ASSERT_TRUE(tells(kCantWrite));
  EXPECT_FALSE(second->whenLeft().isCancelled());
}

TEST_F(ExportDialogTest, WritesTheSelectedWordsWhateverIsEditedUntilTheFileHasItsName) {
  resultOf(erase(state().transcript.size() - 1));
  const auto dialog = open(ExportRange{400, 700});
  picker = FilePicker::answerWith([&](const FileQuestion&) {
    // A second of silence at the start moves the selected words from 400–700 ms to 1,400–1,700 ms.
    // An export that kept the old times would be silent, which the peak above 0.05 rules out.
    resultOf(
        editing->text().insertSilence(editing->scope(), 0, Milliseconds(1000)));  // Where the words were.
    return QStringList(folder.path("part.mp3"));
  });
  dialog->submit();
  ASSERT_TRUE(tells("Export successful!"));
  EXPECT_GT(std::ranges::max(ExportedFile(folder.path("part.mp3")).samples()), 0.05) << "it isn't silent";

  const auto all = open();
  QString shown = all->length();
  const QString before = shown;
  QObject::connect(all.get(), &CubitBase::stateChanged, all.get(), [&] { shown = all->length(); });
  // Five whole seconds, so that the length reads differently even when it is written without
  // fractions. `shown` changes only if the dialog signals the edit by itself.
  resultOf(editing->text().insertSilence(editing->scope(), 0, Milliseconds(5000)));
  EXPECT_NE(shown, before);
}

TEST_F(ExportDialogTest, SaysThatNothingIsLeftBeforeItAsksForAFile) {
  while (state().transcript.size() > 0) resultOf(erase(0));
  // The test keeps no handle to this dialog, and the notice has to come all the same. The empty
  // `asked` shows that the check runs before the picker.
  open()->submit();
  EXPECT_TRUE(tells("There is nothing to export: everything is deleted"));
  EXPECT_TRUE(asked.empty());
}

TEST_F(ExportDialogTest, NamesThoseWhoSpeakAsTheyAreCalledNow) {
  const Contact ann = Contact::create({.firstName = "Ann", .ownerId = "ann"});
  account.run("INSERT INTO contacts(id, owner_id, first_name) VALUES (?, 'ann', 'Ann')", {ann.id});
  // Ties the voice of the first speaker run to the contact, so the transcript has to begin with
  // her name.
  resultOf(ContactRepository(account.database())
               .nameVoice(state().transcript.speakerRuns()[0].speakerId, "talk", ann.id, "ann"));
  const auto dialog = open();
  dialog->setType(ExportTypes::Transcript);
  answer = folder.path("talk.txt");
  dialog->submit();
  ASSERT_TRUE(tells("Export successful"));
  EXPECT_TRUE(read("talk.txt").startsWith("Ann: "));
}

TEST_F(ExportDialogTest, HasASafeNameForEveryTitle) {
  takesProposal = true;
  // The long title is cut to 106 units, and ".txt" still fits after it. The second has nothing
  // left once slashes, blanks and dots are gone, so the fallback steps in. In the third, the
  // leading dots go after the blanks were tidied, which leaves one blank in front.
  const std::pair<QString, QString> titles[] = {{QString(1000, u'a'), QString(106, u'a') + ".txt"},
                                                {"/ .. /. .", "transcription.txt"},
                                                {"../<b>Bold</b>", " b Bold b.txt"}};
  for (const auto& [title, name] : titles) {
    OrvoToast::reset(clock);
    const auto dialog = open({}, title);
    dialog->setType(ExportTypes::Transcript);
    dialog->submit();
    ASSERT_TRUE(tells("Export successful"));
    EXPECT_EQ(asked.back().name, name);
    EXPECT_FALSE(read(name).isEmpty());
  }
}

#ifdef Q_OS_LINUX
TEST_F(ExportDialogTest, SaysWhenItCantWriteAndLeavesOlderFilesWhole) {
  const std::pair<ExportTypes::Value, QString> kinds[] = {{ExportTypes::Audio, "Talk one.mp3"},
                                                          {ExportTypes::Transcript, "Talk one.txt"},
                                                          {ExportTypes::Timeline, "Talk one.wav"}};
  writeFileAtomically(folder.path("talk.mp4"), "no video");
  // Needed by the timeline alone: its folder already holds "Talk one.wav" on the second try. The
  // other two paths bear their extension already, so the app asks nothing about them.
  reply = "Replace";
  for (const auto& [type, file] : kinds) {
    writeFileAtomically(folder.path(file), "older");
    const auto failsIn = [&](const QString& place, const QString& notice) {
      OrvoToast::reset(clock);
      const auto dialog = open();
      dialog->setType(type);
      if (type == ExportTypes::Timeline)
        dialog->video()->drop({QUrl::fromLocalFile(folder.path("talk.mp4"))});
      // A timeline asks for a folder and names its files itself; the other types ask for a whole
      // path.
      answer = type == ExportTypes::Timeline ? place : place + u'/' + file;
      dialog->submit();
      return tells(notice);
    };
    EXPECT_TRUE(failsIn("/proc",
                        "The file can't be written there. Choose another folder, or close the "
                        "program that uses the file."))
        << file.toStdString() << ": nobody may write there";
    // Made after the "/proc" case and gone at the end of each round, so the next round can write
    // its older file again.
    const FullDisk disk;
    EXPECT_TRUE(failsIn(folder.path(), "Your device ran out of space. Free up space and try again."))
        << file.toStdString();
    EXPECT_EQ(read(file), "older");
  }
}
#endif

TEST_F(ExportDialogTest, AsksBeforeATimelineReplacesFiles) {
  const auto dialog = open();
  dialog->setType(ExportTypes::Timeline);
  // Without a source video the export ends before the user is asked for a folder.
  dialog->submit();
  ASSERT_TRUE(tells("Pick the original video file first"));
  EXPECT_TRUE(asked.empty());

  writeFileAtomically(folder.path("talk.MP4"), "no video");
  dialog->video()->drop({QUrl::fromLocalFile(folder.path("talk.MP4"))});
  answer = folder.path();
  writeFileAtomically(folder.path("Talk one.wav"), "the user's");
  dialog->submit();
  ASSERT_TRUE(waitFor([&] { return !dialog->isSubmitting(); }));
  EXPECT_EQ(questions, QStringList("Replace existing files?"));
  EXPECT_EQ(read("Talk one.wav"), "the user's");

  reply = "Replace";
  dialog->submit();
  ASSERT_TRUE(tells("Timeline exported (1 clip)"));
  EXPECT_TRUE(read("Talk one.otio").contains("talk.MP4"));

  // The next dialog finds the video again, and says when it has gone.
  const auto next = open();
  // The video is found again asynchronously, so the test waits for that before it reads the name
  // and removes the file.
  resultOf(next->video()->restore());
  EXPECT_EQ(next->video()->name(), "talk.MP4");
  next->setType(ExportTypes::Timeline);
  QFile::remove(folder.path("talk.MP4"));
  next->submit();
  EXPECT_TRUE(tells("Timeline export failed"));
}

TEST_F(ExportDialogTest, TakesOverWhatIsNewWhileItIsOpen) {
  const auto dialog = open();
  dialog->setType(ExportTypes::Transcript);
  ExportOpening next{
      .editing = editing,
      .people = AudioService(
          ContactRepository(account.database()), [] { return std::optional<QString>("ann"); }, "talk"),
      .title = "Renamed",
      .request = ExportRequest{.nonce = 1, .preset = "YouTube Podcasts"}};
  // The request's preset belongs to sound, so the dialog leaves the transcript view. The user has
  // written no name yet, so the new title moves in.
  dialog->reopen(next);
  EXPECT_EQ(dialog->type(), ExportTypes::Audio);
  EXPECT_EQ(dialog->audio()->preset(), "YouTube Podcasts");
  EXPECT_EQ(dialog->fileName(), "Renamed");

  dialog->setFileName("Mine");
  next.title = "Again";
  next.clipRange = ExportRange{0, 1000};
  // "Mine" was written by the user and outlasts the new title.
  dialog->reopen(next);
  EXPECT_EQ(dialog->fileName(), "Mine");
  dialog->setType(ExportTypes::Timeline);
  EXPECT_EQ(dialog->type(), ExportTypes::Audio) << "a selection is exported as sound only";
}

/// A recording in which nobody speaks.
struct ExportWithoutWords : ExportDialogTest {
  void SetUp() override {
    // Calls the grandparent's setup, not the parent's: that one would open the recording before
    // the transcript without words is in place.
    StoredRecording::SetUp();
    writeFileAtomically(AppPaths::storageRoot() + "/transcripts/r.json",
                        Transcript{"en", 4000, {}, {}}.toFile());
    ASSERT_TRUE(opens());
  }
};

TEST_F(ExportWithoutWords, WritesTheSound) {
  answer = folder.path("Rain.mp3");
  // No words from the start isn't the same as all words deleted: here the sound is exported, there
  // a notice refuses.
  open()->submit();
  ASSERT_TRUE(tells("Export successful!"));
  EXPECT_GT(read("Rain.mp3").size(), 10'000);
}
