/*
 * Takes one account through broken uploads, a killed process, a back end that lost its data, a
 * second computer and signing out, and checks after each that nothing is missing. The stages build
 * on one another: the recording and the project file made first are what the later ones compare
 * against. For the kill, the test starts its own executable again with an environment variable
 * set, and that second process takes another branch and writes until it is ended. The network runs
 * through a wire that can be cut after a given number of bytes and then mended.
 */
#include <QDirIterator>
#include <QProcess>

#include "app/testing/journey.h"
#include "core/files/files.h"
#include "testing/wait_for.h"

namespace {

constexpr const char* kTalk = "Welcome to the program. Today we talk about the history of the city.";

// Gives the same bytes for the same size on each run, so a file can be compared after its round
// trip. The state wraps at 32 bits, and its top byte is taken because the low bits of such a
// generator repeat quickly; the first byte is 60.
QByteArray noise(qsizetype size) {
  QByteArray bytes(size, 0);
  quint32 state = 1;
  for (char& byte : bytes) byte = char((state = state * 1664525 + 1013904223) >> 24);
  return bytes;
}

/// The program's other life, as a process of its own: without a network, it makes folders in the account
/// until it is killed, and tells of each.
[[noreturn]] void writeUntilKilled(Journey& program) {
  program.endProgram();
  program.backend.reset();
  // The folder and the user id must be in place before the program starts again, so that it opens
  // the parent's account and not the one the fixture set up here.
  AppPaths::setRoots({qEnvironmentVariable("KILLED_DATA"), program.folder.path("cache"), {}});
  program.preferences.setText("id", qEnvironmentVariable("KILLED_USER"));
  program.startProgram();
  for (;;) {
    // A folder is told of after its creation has been confirmed, so the parent never counts one
    // that was still being written. The standard error stream is unbuffered, so a told line isn't
    // lost in the process when it is killed.
    if (!resultOf(program.account->folders()->createFolder("#112233", QString("word ").repeated(200))))
      exit(1);
    fputs("written\n", stderr);
  }
}

/// Runs it on this account. Returns how many folders it had told of when it was killed.
qsizetype killWhileItWrites(const Journey& program, const QString& userId) {
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("KILLED_DATA", program.folder.path("data"));
  environment.insert("KILLED_USER", userId);
  // A killed process can't tidy up, so its temporary files go into this test's folder.
  environment.insert("TMPDIR", program.folder.path());
  QProcess killed;
  killed.setProcessEnvironment(environment);
  killed.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=Journey.AccountData"});
  QByteArray told;
  // Counts in all the text so far, so a line that arrives in two pieces still counts once.
  const auto written = [&] { return (told += killed.readAllStandardError()).count("written\n"); };
  EXPECT_TRUE(waitFor([&] { return written() >= 10; }, 60'000)) << told.toStdString();
  killed.kill();
  killed.waitForFinished();
  // Reads once more after the end, because folders may have been told of between the last look and
  // the kill.
  return written();
}

}  // namespace

TEST_F(Journey, AccountData) {
  if (qEnvironmentVariableIsSet("KILLED_DATA")) writeUntilKilled(*this);

  endProgram();
  const auto wire = layWire();
  startProgram();
  // Leaves the connection down for 200 ms with the event loop running, so the program can notice
  // the break before it is mended.
  const auto isCutAndMended = [&] {
    const bool isCut = waitFor([&] { return wire->isCut(); });
    QTest::qWait(200);
    wire->mend();
    return isCut;
  };
  const auto text = [&](QString sql) {
    return resultOf(session->db()->read([sql](Reader& reader) { return reader.text(sql); }));
  };
  // Puts what must survive into one text for comparing. In SQL, joining with a null gives null,
  // and group_concat skips nulls, so a recording that lacks one of these fields drops out
  // entirely. Folders are sorted by id, so their order can't differ between two databases.
  const auto rows = [&] {
    return text(
               "SELECT group_concat(r.id || r.title || r.status || r.transcript_text || r.orvoproj_file_id "
               "|| "
               "r.transcript_file_id || e.id || e.audio_key || e.created_at) FROM recordings r JOIN orvos e "
               "ON "
               "e.recording_id = r.id") +
           text("SELECT group_concat(id) FROM (SELECT id FROM folders ORDER BY id)");
  };

  // An import whose upload breaks off in the middle.
  const QString wav = folder.path("talk.wav");
  speakToFile(kTalk, wav);
  wire->cutAfterSending(QFileInfo(wav).size() / 2);
  QList<RecordingStatus> steps;
  QObject::connect(&library(), &CubitBase::stateChanged, [&] {
    for (const Recording& recording : library().state().watchedPodcasts)
      if (steps.isEmpty() || steps.last() != recording.status) steps << recording.status;
  });
  auto importing = library().createFromAudioFile(wav);
  EXPECT_TRUE(isCutAndMended());
  const auto id = resultOf(std::move(importing));
  ASSERT_TRUE(id);
  ASSERT_TRUE(becomes(*id, RecordingStatus::Ready));
  // The statuses may only move forward: falling back to an earlier one after the cut would break
  // the sorting.
  EXPECT_TRUE(steps.size() > 1 && std::ranges::is_sorted(steps)) << testing::PrintToString(steps);
  EXPECT_TRUE(resultOf(library().getFullRecording(*id))->transcriptText->contains("history of the city"));
  EXPECT_EQ(readFile(AppPaths::attachments() + '/' + *id + ".wav"), readFile(wav));
  EXPECT_LT(wire->received(), QFileInfo(wav).size()) << "the imported file was downloaded again";

  // An edit whose upload breaks off in the middle.
  const QByteArray project = noise(4'000'000);
  writeFileAtomically(AppPaths::attachments() + "/project.bin", project);
  wire->cutAfterSending(project.size() / 2);
  // The file already lies in the attachments folder under the id and extension given here. The
  // callback points the recording's row at it within the transaction it is handed.
  resultOf(session->state().orvoQueue->saveFile(
      "project", project.size(), PodcastAsset{"project", {}, *id, PodcastAssetKind::Project, "bin"},
      [id](Transaction& transaction, const Attachment&) {
        transaction.run("UPDATE recordings SET orvoproj_file_id = 'project' WHERE id = ?", {*id});
      }));
  EXPECT_TRUE(isCutAndMended());
  ASSERT_TRUE(waitFor([&] { return isAllUploaded(); }, 60'000));

  // Killed while it writes, it has lost nothing that it had confirmed, and all of it still goes up.
  const QString user = *session->getUserId();
  endProgram();
  // Closed before the other process opens the same database.
  resultOf(session->db()->close());
  const qsizetype confirmed = killWhileItWrites(*this, user);
  startProgram();
  EXPECT_EQ(text("PRAGMA integrity_check"), "ok");
  // There may be more folders than were told of: one can be stored just before the kill, with its
  // line still unwritten.
  EXPECT_GE(text("SELECT count(*) FROM folders").toInt(), confirmed);
  EXPECT_EQ(text("SELECT count(*) FROM fts_folders"), text("SELECT count(*) FROM folders"));
  ASSERT_TRUE(waitFor([&] { return isAllUploaded(); }, 60'000));
  const QString known = rows();
  EXPECT_TRUE(known.contains("history of the city"));

  // The back end loses all but the accounts, and gets back what is here.
  const auto stored = [&] {
    QStringList names;
    QDirIterator found(folder.path("backend/objects"), {"*.bin", "*.wav", "*.json"}, QDir::Files,
                       QDirIterator::Subdirectories);
    while (found.hasNext()) names << found.next();
    names.sort();
    return names;
  };
  // Read before the server goes, as the new one must answer at the same port and address for the
  // running program to find it again. The objects are compared by path, not by content.
  const QStringList objects = stored();
  const int port = backend->port();
  const QString address = backend->context().address;
  backend.reset();
  for (const char* lost : {"backend/rows.db", "backend/uploads.db"})
    EXPECT_TRUE(QFile::remove(folder.path(lost)));
  EXPECT_TRUE(QDir(folder.path("backend/objects")).removeRecursively());
  backend = std::make_unique<BackendServer>(folder.path("backend"), port, [&](BackendContext& context) {
    context.address = address;
    return makeBackendServices(context);
  });
  EXPECT_TRUE(waitFor([&] { return stored() == objects && isAllUploaded(); }, 60'000))
      << stored().join(' ').toStdString();
  EXPECT_EQ(rows(), known);

  // Another computer, on which a download breaks off in the middle.
  endProgram();
  AppPaths::setRoots({folder.path("second data"), folder.path("second cache"), {}});
  startProgram();
  // The rows arrive by themselves on the new computer, but no file does until the recording is
  // restored below.
  EXPECT_TRUE(waitFor([&] { return rows() == known; })) << rows().toStdString();
  EXPECT_TRUE(files().isEmpty());
  wire->cutAfterReceiving(project.size() / 2);
  resultOf(session->state().orvoQueue->restore(*id));
  EXPECT_TRUE(isCutAndMended());
  resultOf(session->state().orvoQueue->waitForLocal("attachments/project.bin"));
  resultOf(session->state().orvoQueue->waitForLocal("attachments/" + *id + ".wav"));
  EXPECT_EQ(readFile(AppPaths::attachments() + "/project.bin"), project);
  EXPECT_EQ(readFile(AppPaths::attachments() + '/' + *id + ".wav"), readFile(wav));

  // Taken before signing out, so that the last check looks into the folder this account used.
  const QString accountFolder = AppPaths::storageRoot();
  resultOf(session->signOut({}));
  EXPECT_FALSE(session->isLoggedIn());
  EXPECT_FALSE(QFile::exists(accountFolder + "/attachments/project.bin"));
}
