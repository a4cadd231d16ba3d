#pragma once

#include <QElapsedTimer>
#include <QThreadPool>
#include <QTimer>
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "sync/database.h"
#include "sync/row_clock.h"

/// What stands behind a Database: one writing connection on a thread of its own, readers beside it, and the
/// watches, which are scheduled on the thread that opened it.
struct Database::Store : std::enable_shared_from_this<Database::Store> {
  struct Watch {
    /// Whether a change of these tables may change its result.
    bool reads(const TableNames& names) const;

    std::function<std::function<void()>(Reader&)> query;
    WatchOptions options;
    TableNames tables;         ///< What the last run read.
    TableNames changed;        ///< What changed while it ran.
    bool failedEarly = false;  ///< Before it told what it reads: any change may mend it.
    bool dirty = true;
    bool running = false;
    bool ended = false;
    qint64 due = 0;
  };

  Store(QString path, Schema schema, const Clock& timeOfDay);
  ~Store();

  // On worker threads.
  void openWriter();
  void read(const std::function<void(Reader&)>& query, TableNames* tables = nullptr);
  void write(const std::function<void(Transaction&)>& change, Origin origin);
  /// Does a part of what takes deleted rows out of the files. True once nothing is left of them.
  bool forgetDeleted();

  // On the thread that opened the database.
  void refuseWhenClosed() const;
  void tablesChanged(const TableNames& names);
  void schedule();
  static Task<> runWatch(std::shared_ptr<Store> store, std::shared_ptr<Watch> watch);
  /// What can wait until nobody writes.
  static Task<> catchUp(std::shared_ptr<Store> store);

  const QString path;
  const Schema schema;
  RowClock rowClock;
  QThreadPool writing;
  QThreadPool reading;
  std::unique_ptr<Connection> writer;
  TableNames changes;  ///< Tables that the running transaction writes.
  /// Where rows were deleted that their full-text index may still have, and whether its merge has begun.
  std::map<std::string, bool> unmerged;
  std::atomic<bool> holdsDeleted = true;  ///< Or may, from an earlier run.

  std::mutex readersLock;
  std::vector<std::unique_ptr<Connection>> readers;

  bool closed = false;
  QElapsedTimer clock;
  QTimer wake;
  QTimer idle;
  bool lateTextWaits = true;
  std::vector<std::shared_ptr<Watch>> watches;
};
