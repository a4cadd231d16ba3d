/*
 * Runs the saved-files writer against a temporary folder and an account database, and checks what
 * it queues, leaves waiting, gives up and deletes. The fixture turns short names such as "a1*2"
 * into pending files and back, so a case's input and results are plain strings. Its upload queue
 * runs the writer's record step in a transaction and notes the id; it can refuse files, or fire a
 * hook once after the first it takes. The table test sends each rule through the same steps.
 */
#include "app/services/engine/saved_files/editor_saved_files_writer.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/services/storage/app_paths.h"
#include "app/testing/account_database.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "testing/fake_engine.h"

namespace {

const QString recordingId = QStringLiteral("r");

/// An account with one recording. Files are named by their kind and a number: "a1" is session audio, "u1" its
/// units, "x1" units that don't say whose they are; "p", "w", "n", "c", "d" and "r" are the project and its
/// states. "a1*2" was tried twice in vain.
struct SavedFiles : testing::Test {
  SavedFiles() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId("ann");
    // The writer's functions are static, so what it remembers from an earlier test has to be
    // dropped before this one.
    EditorSavedFilesWriter::clearAllPending();
    account.run("INSERT INTO recordings(id, owner_id) VALUES ('r', 'ann')");
    addVersion("original", "2026-01-01T00:00:00Z");
  }

  void addVersion(const QString& audio, const QString& time) {
    account.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, created_at) VALUES (?, 'ann', 'r', ?, ?)",
        {"row of " + audio, audio, time});
  }
  QString path(const QString& name) const { return AppPaths::attachments() + '/' + name; }

  // Splits at spaces, then at '*': "a1*2" gives the id "a1" with two attempts, and a name without
  // '*' gives zero, since the empty rest converts to 0. A first letter that isn't in the map would
  // get a default type without any error.
  PendingSavedFiles files(const QString& names) const {
    static const QMap<QChar, SavedFileType> types = {
        {'a', SavedFileType::sessionAudio},      {'u', SavedFileType::sessionUnits},
        {'x', SavedFileType::sessionUnits},      {'p', SavedFileType::orvoProject},
        {'w', SavedFileType::workingState},      {'n', SavedFileType::namedStates},
        {'c', SavedFileType::compositionStates}, {'d', SavedFileType::detectorState},
        {'r', SavedFileType::arrangementState}};
    PendingSavedFiles files;
    for (const QString& name : names.split(' ', Qt::SkipEmptyParts)) {
      const QString id = name.section('*', 0, 0);
      std::optional<QString> audio;
      // Units name the audio with their own number, so "u1" belongs to "a1"; an "x" file gets
      // none, and the writer has to find its audio.
      if (id[0] == 'a' || id[0] == 'u') audio = 'a' + id.mid(1);
      files.append({{id, types[id[0]], path(id), audio}, name.section('*', 1).toInt()});
    }
    return files;
  }
  static QString names(const PendingSavedFiles& files) {
    QStringList names;
    for (const auto& [file, attempts, isEdit] : files)
      names << file.uuid + (attempts > 0 ? '*' + QString::number(attempts) : QString());
    return names.join(' ');
  }
  QString journalPath() const { return SavedFilesJournal::pathIn(AppPaths::attachments(), recordingId); }
  // A new journal object has read nothing yet, so this answers from the disk and not from the
  // writer's memory.
  QString waiting() const {
    return names(resultOf(SavedFilesJournal().read(AppPaths::attachments(), recordingId)));
  }

  /// "" when everything was kept, "lost" when something was given up, else "left", or "held back" when the
  /// project had to wait for its sound.
  QString save(const QString& fresh, const SavedFilesGeneration& generation) {
    QList<SavedFile> saved;
    for (const auto& pending : files(fresh)) saved << pending.file;
    bool isLost = false;
    const Subscription lost =
        EditorSavedFilesWriter::fileLost().listen([&](const QString&) { isLost = true; });
    // Only this one exception becomes a word; any other leaves save() and fails the test. When
    // something is left, a loss isn't reported.
    try {
      resultOf(EditorSavedFilesWriter::processSavedFiles(saved, generation, {"ann", queueFile}));
      return isLost ? "lost" : "";
    } catch (const SavedFileProcessingException& error) {
      return error.projectPointersHeldBack ? "held back" : "left";
    }
  }
  QString save(const QString& fresh) { return save(fresh, SavedFilesGeneration::capture(recordingId)); }

  // The asset and the callback are taken by value, so they live in the coroutine's frame while it
  // is suspended. The id is noted after the transaction, so `queued` lists only files that were
  // recorded.
  static Task<> queue(SavedFiles& test, PodcastAsset asset, std::function<void(Transaction&)> record) {
    if (test.refused.contains(asset.id)) throw std::runtime_error("no room");
    co_await test.account.database()->write([record](Transaction& transaction) { record(transaction); });
    test.queued << asset.id;
    if (test.afterFirst) std::exchange(test.afterFirst, {})();
  }

  TemporaryFolder folder;
  AccountDatabase account;
  FakeEngine engine;
  QStringList refused, queued;
  std::function<void()> afterFirst;
  // Not a coroutine itself: its captured `this` would then be read from the lambda object after a
  // suspension, when that object may be gone.
  std::function<Task<>(PodcastAsset, qint64, std::function<void(Transaction&)>)> queueFile =
      [this](PodcastAsset asset, qint64, std::function<void(Transaction&)> record) {
        return queue(*this, asset, record);
      };
};

TEST_F(SavedFiles, AreKeptTriedAgainGivenUpAndClearedByTheseRules) {
  using Step = std::function<void()>;
  // Holds the clearing that a hook starts. The hook can't wait for it: work on one recording runs
  // in the order of the calls, and the save may still be under way.
  Task<> clearing;
  const Step clear = [&] { clearing = EditorSavedFilesWriter::clearPendingForRecording(recordingId); };
  const Step clearOther = [&] { clearing = EditorSavedFilesWriter::clearPendingForRecording("other"); };
  const Step closeAccount = [] { EditorSavedFilesWriter::clearAllPending(); };
  struct Case {
    const char* rule;
    const char* stashed;  ///< Left by earlier saves.
    const char* fresh;
    const char* gone;     ///< Not on the disk.
    const char* refused;  ///< By the upload queue.
    const char* queued;
    const char* left;  ///< In the journal.
    const char* outcome;
    Step before = {}, afterFirst = {};  ///< Before the save, and once its first file is kept.
    const char* deleted = "";
  };
  // A count rises when a waiting file is found missing. A fresh "a1" that is gone is left as "a1";
  // the next saves make it "a1*1" and "a1*2", and the one after gives it up and lets "p1" through.
  // A refusal by the queue leaves the count alone, and so does audio that units still wait for.
  // "n1" replaces "c0" because both kinds share one place, while "w0" stays and is queued.
  const Case cases[] = {
      {"all is kept, sound first", "", "p1 w1 a1 u1 r1", "", "", "a1 u1 p1 w1", "", ""},
      {"the project and later sound wait for sound", "", "a1 u1 a2 p1", "", "u1", "a1", "u1 a2 p1",
       "held back"},
      {"other files don't wait for the project", "", "p1 w1", "", "p1", "w1", "p1", "left"},
      {"a project that is gone isn't saved", "", "p1 w1", "p1", "", "w1", "p1", "left"},
      {"the one before it is better than none", "p0", "p1", "p1", "", "", "p0", "left"},
      {"new files replace waiting ones in their place", "p0 c0 w0", "p1 n1", "", "", "w0 p1 n1", "", ""},
      {"the same file, saved anew, begins anew", "a1*2", "a1", "a1", "", "", "a1", "held back"},
      {"what is gone gets three tries", "a1", "", "a1", "", "", "a1*1", "held back"},
      {"what is gone gets three tries", "a1*1", "p1", "a1", "", "", "a1*2 p1", "held back"},
      {"a file that was given up holds nothing back", "a1*2", "p1", "a1", "", "p1", "", "lost"},
      {"a project is given up, too", "p1*2", "", "p1", "", "", "", "lost"},
      {"units wait for their audio without a count", "a1 u1*2", "", "a1", "", "", "a1*1 u1*2", "held back"},
      {"units without any audio are given up", "u9*2", "", "", "", "", "", "lost"},
      {"a refusal of the queue may end: no count", "a1*2 p1*2", "", "", "a1", "", "a1*2 p1*2", "held back"},

      {"cleared before: all goes", "w0", "a1 p1", "", "", "", "", "", clear, {}, "w0 a1 p1"},
      {"cleared meanwhile: the rest goes", "", "a1 p1", "", "", "a1", "", "", {}, clear, "p1"},
      {"cleared meanwhile: no loss is told", "a1 a2*2", "", "a2", "", "a1", "", "", {}, clear},
      {"another one was cleared", "", "a1 p1", "", "", "a1 p1", "", "", clearOther, clearOther},
      {"closed before: what waited waits on", "w0", "a1 p1", "", "", "", "w0", "", closeAccount},
      {"closed meanwhile: the rest waits", "", "a1 p1", "", "", "a1", "p1", "", {}, closeAccount},
  };
  for (const Case& test : cases) {
    SCOPED_TRACE(test.rule);
    account.run("DELETE FROM orvos WHERE audio_key != 'original'");
    account.run("UPDATE orvos SET units_file_id = NULL");
    EditorSavedFilesWriter::clearAllPending();
    queued.clear();
    refused = QString(test.refused).split(' ');
    PendingSavedFiles onDisk = files(QString("%1 %2").arg(test.stashed, test.fresh));
    for (const auto& [file, attempts, isEdit] : onDisk) writeFileAtomically(file.path, "content");
    for (const auto& [file, attempts, isEdit] : files(test.gone)) QFile::remove(file.path);
    // From here the list holds only files that exist, so that a file missing from the start isn't
    // later taken for a deleted one.
    erase_if(onDisk, [](const auto& pending) { return !QFile::exists(pending.file.path); });
    resultOf(SavedFilesJournal().write(AppPaths::attachments(), recordingId, files(test.stashed)));
    // Captured before the hook runs, so that a clearing or closing in `before` makes it stale.
    // Captured afterwards, the save would count as new work.
    const auto generation = SavedFilesGeneration::capture(recordingId);
    clearing = nextTurn();
    if (test.before) test.before();
    afterFirst = test.afterFirst;

    EXPECT_EQ(save(test.fresh, generation), test.outcome);
    resultOf(std::move(clearing));
    EXPECT_EQ(queued.join(' '), test.queued);
    EXPECT_EQ(waiting(), test.left);
    EXPECT_EQ(resultOf(EditorSavedFilesWriter::hasPending(recordingId)), *test.left != 0);
    // Drops what is still there; the rest was on the disk before the save and has been deleted
    // since.
    erase_if(onDisk, [](const auto& pending) { return QFile::exists(pending.file.path); });
    EXPECT_EQ(names(onDisk), test.deleted);
  }
}

// "p1" is no edit, is refused, and is kept from the journal after the writer's memory was dropped,
// so the flag has to survive on the disk. The row then names the project but shows '-' for
// last_modified, until the edit "p2" sets a time.
TEST_F(SavedFiles, OfAnOpeningNameNoTimeOfAnEditAlsoWhenTheyHadToWait) {
  const SavedFile project{"p1", SavedFileType::orvoProject, path("p1"), {}};
  const SavedFilesAccount ann{"ann", queueFile};
  for (const char* name : {"p1", "p2"}) writeFileAtomically(path(name), "content");
  refused = QStringList("p1");
  EXPECT_THROW(resultOf(EditorSavedFilesWriter::processSavedFiles(
                   {project}, SavedFilesGeneration::capture(recordingId), ann, {}, false)),
               SavedFileProcessingException);
  EditorSavedFilesWriter::clearAllPending();  // As when the program ends.
  refused.clear();
  resultOf(EditorSavedFilesWriter::keepWhatWaits(ann));
  EXPECT_EQ(account.row("SELECT orvoproj_file_id, last_modified FROM recordings"), "p1 -");
  EXPECT_EQ(save("p2"), "");
  EXPECT_NE(account.row("SELECT last_modified FROM recordings"), "-");
}

TEST_F(SavedFiles, GetTheirPlacesInTheAccountsRows) {
  for (const char* name : {"a1", "a2", "x1", "x2", "u1", "p1", "c1", "d1"})
    writeFileAtomically(path(name), "content");
  const QString versions = "SELECT audio_key, units_file_id FROM orvos ORDER BY created_at";

  EXPECT_EQ(save("a1 x1 p1 c1 d1"), "");
  EXPECT_EQ(account.row(versions), "original -|a1 x1");
  EXPECT_EQ(account.row("SELECT orvoproj_file_id, named_states_file_id, detector_state_file_id, "
                        "working_state_file_id FROM recordings"),
            "p1 c1 d1 -");
  // "a1" already has its row and "x1" its place, so only "a2" is added, and "x2" goes to it
  // although "x1" comes last.
  EXPECT_EQ(save("a1 a2 x2 x1"), "") << "once more, as after a crash";
  EXPECT_EQ(account.row(versions), "original -|a1 x1|a2 x2");
  // "u1" names "a1", so it replaces "x1" there and leaves the later version alone.
  EXPECT_EQ(save("u1"), "") << "these say whose they are";
  EXPECT_EQ(account.row(versions), "original -|a1 u1|a2 x2");
}

TEST_F(SavedFiles, ADamagedJournalIsSetAsideAndUnknownEntriesAreSkipped) {
  // The version isn't compared, so 2 is read like 1; the unknown type and the bare number drop
  // out, and "a1" remains.
  writeFileAtomically(journalPath(),
                      R"({"version":2,"files":[{"uuid":"a1","fileType":"sessionAudio","path":"/a"},
                                         {"uuid":"b","fileType":"later","path":"/b"}, 7]})");
  EXPECT_EQ(waiting(), "a1");
  writeFileAtomically(journalPath(), "{");
  EXPECT_FALSE(resultOf(EditorSavedFilesWriter::hasPending(recordingId)));
  EXPECT_TRUE(QFile::exists(journalPath() + ".corrupt"));
}

TEST_F(SavedFiles, ClearingDeletesNothingOutsideTheAccountsFolder) {
  const QString outside = folder.path("support/outside.wav"), inside = path("a1");
  for (const QString& file : {outside, inside}) writeFileAtomically(file, "content");
  PendingSavedFiles pending = files("a0 a2 a1");
  // One path starts in the folder but climbs out by its ".." parts, the other names the outside
  // file directly. Both come before "a1", whose deletion shows that clearing goes on past them.
  pending[0].file.path = path("../../../outside.wav");
  pending[1].file.path = outside;
  resultOf(SavedFilesJournal().write(AppPaths::attachments(), recordingId, pending));
  resultOf(EditorSavedFilesWriter::clearPendingForRecording(recordingId));
  EXPECT_TRUE(QFile::exists(outside));
  EXPECT_FALSE(QFile::exists(inside));
  EXPECT_FALSE(QFile::exists(journalPath()));
}

}  // namespace
