/*
 * Opens the home page in a driven window over the account that AccountInUse sets up. Tests write
 * rows into the session's database with the helpers that add, then ask the page through the view,
 * polling until it has caught up. Files dragged from the desktop are imitated by events sent to
 * the window, where a drop has to follow a hover.
 */
#pragma once

#include <QMimeData>

#include "app/testing/account_in_use.h"
#include "app/testing/notices.h"
#include "testing/print_text.h"
#include "testing/shoot_both.h"

/// Home in a window, for an account whose rows the test writes.
struct HomeWindow : AccountInUse {
  // Is given a bare pointer to the account. As a member of the derived class it is destroyed
  // before the account of the base.
  std::unique_ptr<ViewDriver> view;

  explicit HomeWindow(
      std::shared_ptr<LocalAudioNormalizer> normalizer = std::make_shared<NoAudioNormalizer>())
      : AccountInUse(std::move(normalizer)) {
    view = std::make_unique<ViewDriver>("HomeViews", "HomePage",
                                        QVariantMap{{"account", QVariant::fromValue(account.get())}},
                                        QSize(1300, 768));
  }

  /// Newest first: "1", "2", ...
  void add(const QString& id, const QString& title, RecordingStatus status = RecordingStatus::Ready,
           const QString& folder = {}) {
    // The id is also a number that sets the day: "1" gives 2026-03-09, "2" gives 2026-03-08. So
    // ids go from "1" to "9". An empty folder is stored as NULL.
    session.run(
        "INSERT INTO recordings(id, owner_id, title, status, folder_id, duration, created_at, last_modified) "
        "VALUES (?1, 'ann', ?2, ?3, ?4, 2530, '2026-03-0' || (10 - ?1) || 'T10:00:00Z', ?5)",
        {id, title, QString::number(codeOf(status)), folder.isEmpty() ? SqlValue() : SqlValue(folder),
         storedNow()});
  }
  /// Newest first: "r1", "r2", ... They belong to the folders "f0" to "f49".
  void addMany(int count) {
    // Each row is an hour older than the one before, and "r50" is in "f0" again. Every third title
    // is long. The first row comes without a test of the count, so 0 still writes one. The folders
    // themselves are not added here.
    session.run(
        "WITH RECURSIVE n(i) AS (SELECT 1 UNION ALL SELECT i + 1 FROM n WHERE i < ?) "
        "INSERT INTO recordings(id, owner_id, title, status, folder_id, duration, created_at) "
        "SELECT 'r' || i, 'ann', 'Interview ' || i || iif(i % 3, '', ' about the boats of the old harbour'), "
        "'600', "
        "'f' || (i % 50), 3600, strftime('%Y-%m-%dT%H:%M:%SZ', 1770000000 - 3600 * i, 'unixepoch') FROM n",
        {count});
  }
  void addTracks(const QString& id, const QString& editedAt = QStringLiteral("2026-01-01T00:00:00Z")) {
    const MultitrackPreparation tracks{
        .title = "Tracks", .editedAt = editedAt, .revisionId = "r", .project = {"project", 1}};
    session.run("INSERT INTO multitrack_preparations(id, owner_id, document) VALUES (?, 'ann', ?)",
                {id, tracks.document()});
  }
  // Folders share one creation time, so it can't tell their order.
  void addFolder(const QString& id, const QString& title) {
    session.run(
        "INSERT INTO folders(id, owner_id, title, icon, color, created_at) VALUES (?, 'ann', ?, 'folder', "
        "'#8B5CF6', '2026-01-01')",
        {id, title});
  }
  // Gives "1:- 2:Harbour season", for instance. A dash also stands for a folder that has no row.
  // The inner ORDER BY sets the order of the parts.
  QString foldersOfRecordings() {
    return session.text(
        "SELECT group_concat(r.id || ':' || ifnull(f.title, '-'), ' ') FROM (SELECT * FROM recordings ORDER "
        "BY "
        "id) r LEFT JOIN folders f ON f.id = r.folder_id");
  }
  bool shows(const QString& title) {
    return view->waitFor([&] {
      const QQuickItem* shown = view->find("title");
      return shown && shown->property("text") == title;
    });
  }
  bool lists(const QString& id) {
    return view->waitFor([&] { return view->find("card " + id); });
  }
  /// Saves the page, for people to look at.
  void shootBoth(const QString& name) {
    // Gives the page time to settle before the picture.
    QTest::qWait(400);
    shootPage(*view, name);
  }
  /// Files from the desktop, over the window and then let go.
  void hover(const QStringList& paths, QPoint at) {
    QList<QUrl> urls;
    for (const QString& path : paths) urls << QUrl::fromLocalFile(path);
    dragged.setUrls(urls);
    QDragEnterEvent enter(at, Qt::CopyAction, &dragged, Qt::LeftButton, {});
    QCoreApplication::sendEvent(&view->window(), &enter);
  }
  /// What the desktop is told to do with them, when it proposes a move.
  Qt::DropAction drop(const QStringList& paths, QPoint at) {
    // A window takes a drop after a drag has entered it, so the hover comes first.
    hover(paths, at);
    QDropEvent drop(at, Qt::CopyAction | Qt::MoveAction, &dragged, Qt::LeftButton, Qt::ShiftModifier);
    QCoreApplication::sendEvent(&view->window(), &drop);
    return drop.dropAction();
  }
  // The drag events just point to this, so it has to outlive the call to hover.
  QMimeData dragged;
};
