/*
 * Kills the program again and again while it edits, and checks what the next start finds. The test
 * prepares a recording with many words, then runs its own executable as a child that deletes a
 * word per step and reports each edit and save on stderr. The parent reads these lines, kills the
 * child at a moment that varies with the round, and carries the last reported counts into the next
 * round. As words are only ever deleted, the count at opening shows which edits survived.
 */
#include <QProcess>

#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/open_recording/open_recording.h"
#include "app/testing/journey.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

constexpr int kWords = 2500;
constexpr int kSecondsToASave = 60;

/// Short ones, so that there are enough to delete one a second.
void writeManyWords(const Recording& recording) {
  // The words follow each other without gaps: word 3 runs from 12 to 16, and the last one ends at
  // 10000, which is also the transcript's length.
  Transcript transcript{"en", kWords * 4, {"aaaa"}, {}};
  for (int i = 0; i < kWords; i++)
    transcript.words.append({QStringLiteral("w%1").arg(i), i * 4, i * 4 + 4, 0, 1});
  writeFileAtomically(
      AppPaths::storageRoot() + "/transcripts/" + recording.transcriptFileId.value_or(recording.id) + ".json",
      transcript.toFile());
}

// One event per line. The space after its name is what the parent searches for, so a name must not
// end in another one's.
void tell(const char* what, quint32 words) { fprintf(stderr, "%s %u\n", what, words); }

/// The program's other life, as a process of its own: it opens the recording and deletes a word a second, on
/// a clock that stands still while it saves. It tells how many words there are after each step.
[[noreturn]] void editUntilKilled(Journey& program) {
  program.goOnWith(qEnvironmentVariable("KILLED_DATA"), qEnvironmentVariable("KILLED_BACKEND"));
  TestClock clock;
  const auto recording = resultOf(program.library().getFullRecording(qEnvironmentVariable("KILLED_ID")));
  const auto open =
      OpenRecording::create(program.session, *recording,
                            {.analytics = program.analytics, .quitSaves = program.saves, .clock = clock});
  QObject::connect(open.get(), &OpenRecording::editorOutdated, [] { tell("outdated", 0); });
  const std::shared_ptr<TranscriptEditCubit> editing = open->editing();
  const auto words = [&] { return editing->state().transcript.size(); };
  if (!waitFor([&] { return words() > 0 && !editing->state().project.isAnalyzingAudio; }, 60'000)) exit(1);
  tell("opened", words());
  for (int unsaved = 1;; unsaved++) {
    // Index 0 is deleted each time, so every step lowers the count by exactly one.
    if (resultOf(editing->text().deleteAtIndices(editing->scope(), {0})).result != EditResult::Applied)
      exit(1);
    tell("edited", words());
    // Told before the clock moves, so that the parent can aim its kill at the save which the
    // sixtieth second brings.
    if (unsaved == kSecondsToASave) tell("saving", words());
    clock.advance(1s);
    if (unsaved < kSecondsToASave) continue;
    if (!waitFor([&] { return !editing->saver().hasUnsavedChanges(); }, 60'000)) exit(1);
    tell("saved", words());
    // The loop's increment makes this 1 for the next edit.
    unsaved = 0;
  }
}

struct Killed {
  /// The number behind the last line that begins so.
  int last(const QByteArray& what) const {
    // Gives -1 when the child never told of such an event, which the caller takes as no news.
    const qsizetype line = told.lastIndexOf(what + ' ');
    return line < 0 ? -1 : told.mid(line + what.size() + 1).split('\n')[0].toInt();
  }
  QByteArray told;
};

}  // namespace

TEST_F(Journey, KilledWhileEditing) {
  if (qEnvironmentVariableIsSet("KILLED_DATA")) editUntilKilled(*this);

  speakToFile(
      "Welcome to the program. Today we talk about the history of the city, and of all who built it. "
      "Then we listen to somebody who has lived there for eighty years.",
      folder.path("talk.wav"));
  const QString id = resultOf(library().createFromAudioFile(folder.path("talk.wav"))).value();
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
  const auto& files = session->state().recordingAttachmentSyncService;
  ASSERT_TRUE(waitFor([&] { return resultOf(files->getSnapshot(id)).filesReady; }));
  writeManyWords(*resultOf(library().getFullRecording(id)));
  const auto database = session->db();
  endProgram();
  resultOf(database->close());

  // An upload can be seen on it.
  const QString address = backend->context().address;
  const auto wire = layWire();

  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("KILLED_DATA", folder.path("data"));
  environment.insert("KILLED_BACKEND", address);
  environment.insert("KILLED_ID", id);
  environment.insert("TMPDIR", folder.path());
  // Nothing is deleted yet, so the first life has to open with the full 2500 words, give or take
  // the one edit allowed below.
  int edited = kWords, saved = kWords;
  for (int round = 0; round <= 20; round++) {
    QProcess program;
    program.setProcessEnvironment(environment);
    program.setProcessChannelMode(QProcess::MergedChannels);
    program.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=Journey.KilledWhileEditing"});
    Killed life;
    const auto tells = [&](const QByteArray& what, int times) {
      // Also ends when the child does, so that a crash doesn't cost the whole wait. A true result
      // therefore doesn't prove that the line came.
      return waitFor(
          [&] {
            life.told += program.readAll();
            return life.told.count(what + ' ') >= times || program.state() == QProcess::NotRunning;
          },
          120'000);
    };
    ASSERT_TRUE(tells("opened", 1) && life.last("opened") > 0)
        << (life.told + program.readAll()).toStdString() << program.exitCode();
    // All that was saved is there. The last edit or save may have ended without being told of.
    EXPECT_LE(life.last("opened"), saved) << "after life " << round;
    // With 2440 as the last edit told, 2439 is possible: one more deletion may have been saved
    // before it could be reported.
    EXPECT_GE(life.last("opened"), edited - 1) << "after life " << round;
    // At most a minute of edits may be lost, so after 2440 no more than 2500 words may be back.
    EXPECT_LE(life.last("opened"), edited + kSecondsToASave) << "after life " << round;
    // A child that is killed before it tells anything leaves these as the next round's bounds.
    edited = saved = life.last("opened");

    switch (round % 4) {
      // Asks for 1, 9, 17 and up to 41 edits, all short of the sixtieth that brings a save.
      case 0:
        tells("edited", 1 + round * 2);
        break;
      case 1:  // Somewhere in a save.
        tells("saving", 1);
        // The wait grows from 1 to 17 milliseconds over the rounds, so the kill lands at different
        // points of the save.
        QTest::qWait(round);
        break;
      case 2:  // In the upload of what was saved.
        tells("saved", 1);
        wire->cutAfterSending(1000 * round);
        EXPECT_TRUE(waitFor([&] { return wire->isCut(); }, 60'000));
        break;
      case 3:
        tells("saved", 1);
        // The count includes the sixty edits before the save, so round 3 waits for 63 and has
        // three newer ones at stake.
        tells("edited", kSecondsToASave + round);
        break;
    }
    program.kill();
    program.waitForFinished();
    // Lines written just before the kill may still be in the pipe, and the bounds depend on the
    // last of them.
    life.told += program.readAll();
    wire->mend();
    EXPECT_FALSE(life.told.contains("outdated")) << "it was taken for another device's";
    edited = life.last("edited") < 0 ? edited : life.last("edited");
    saved = life.last("saved") < 0 ? saved : life.last("saved");
  }
}
