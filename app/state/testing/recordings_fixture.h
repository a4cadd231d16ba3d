#pragma once

#include <QDir>

#include "app/state/recording/recording_cubit.h"
#include "app/testing/test_session.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

/// Files of an account that note what is asked of them. Of imports they keep copies in `folder`.
struct NotedFiles : RecordingFiles {
  explicit NotedFiles(QString folder) : folder(std::move(folder)) {}

  const QString folder;
  QStringList calls;
  QString refused;
  QHash<QString, QString> unfinished;
  std::function<void()> deleting = [] {};
  std::optional<SharedResult<>> copied;

  Task<> note(QString call) {
    if (call == refused) throw std::runtime_error("in use");
    calls << call;
    co_return;
  }
  QString storageDirectory() const override { return {}; }
  Task<> stageImport(QString id, QString source, QString extension) override {
    co_await note("stage " + id + " " + QFileInfo(source).fileName().left(6) + " " + extension);
    if (copied) co_await *copied;
    const QString copy = stagedImportFile(id, extension);
    QFile::remove(copy);
    if (!QDir().mkpath(folder) || !QFile::copy(source, copy)) throw std::runtime_error("gone");
    unfinished[id] = copy;
  }
  QString stagedImportFile(const QString& id, const QString& extension) const override {
    return folder + '/' + id + '.' + extension;
  }
  Task<> importUploaded(QString id) override {
    co_await note("uploaded " + id);
    unfinished.remove(id);
  }
  Task<> importFailed(QString id) override {
    co_await note("failed " + id);
    QFile::remove(unfinished.take(id));
  }
  Task<QHash<QString, QString>> unfinishedImports() override { co_return QHash(unfinished); }
  Task<> permanentlyDeleteRecording(QString id) override {
    deleting();
    return note("delete " + id);
  }
  Task<> resetWorkingCopies(QString id) override { return note("reset copies " + id); }
};

/// The library of recordings in a session of its own.
struct Recordings : testing::Test {
  TestSession session;
  std::shared_ptr<NotedFiles> files = std::make_shared<NotedFiles>(session.folder.path("copies"));
  QStringList& calls = files->calls;
  /// Nobody waits for what tells the upload service of a broken upload: it may outlast a test.
  std::shared_ptr<bool> lives = std::make_shared<bool>(true);
  std::shared_ptr<RecordingCubit> library = newLibrary();

  std::shared_ptr<RecordingCubit> newLibrary() {
    return std::make_shared<RecordingCubit>(
        session.cubit, RecordingCubit::Services{
                           .auth = session.auth,
                           .analytics = session.analytics,
                           .maintenance = session.maintenance,
                           .preferences = session.preferences,
                           .clock = session.clock,
                           .uploads = OrvoApiService({.address = [this] { return session.server.url(); },
                                                      .token =
                                                          [this, test = std::weak_ptr(lives)] {
                                                            if (test.expired())
                                                              throw Cancelled("The test is over");
                                                            return session.auth.accessToken();
                                                          },
                                                      .clock = session.clock,
                                                      .random = [] { return 0.0; }}),
                           .files = [this](auto&) { return files; },
                           .clearPendingSaves = [this](QString id) { return files->note("clear " + id); },
                           .newRecordingId = [] { return QStringLiteral("r"); }});
  }
  /// As the end and the next start of the program do.
  void restart() {
    library->close();
    library = newLibrary();
  }
  void connect() {
    session.cubit->db()->status().update([](SyncStatus& status) { status.connected = true; });
  }
  ImportNotes notes() { return {session.preferences, "ann"}; }

  void SetUp() override { OrvoToast::reset(session.clock); }
  void TearDown() override {
    library->close();
    OrvoToast::reset();
  }

  /// Those with an earlier letter are newer.
  void add(const QString& id, RecordingStatus status = RecordingStatus::Ready) {
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, created_at, last_modified) VALUES (?1, 'ann', "
        "?1, ?2, '2026-03-05T11:00:' || (99 - unicode(?1) % 50) || 'Z', '2026-03-05T11:59:00Z')",
        {id, QString::number(codeOf(status))});
  }
  bool shows(const QStringList& ids) {
    return waitFor([&] {
      QStringList shown;
      for (const Recording& recording : library->state().watchedPodcasts) shown << recording.id;
      return shown == ids;
    });
  }
  const Recording& at(size_t index) { return library->state().watchedPodcasts[index]; }
  static QStringList notices() {
    QStringList messages;
    for (const auto& notice : OrvoToast::instance().rows())
      messages << (notice.title.isEmpty() ? notice.message : notice.title);
    return messages;
  }
};
