#pragma once

#include <QStringList>
#include <optional>

#include "core/sqlite/connection.h"
#include "core/wire/row_sync.h"

/// A file of an account that no row names any more. A recording's own id counts as that of a file: it is that
/// of its upload, and all else that is kept for it is found by it. So does the id of a voice: what is known
/// of it is kept as long as a recording has it, or a person.
struct UnnamedFile {
  QString owner;
  QString id;
};

/// Which files the rows name, and when those go that none names any more. It is kept in the rows' own
/// database: a row and the fate of its files change in one step, and a restart finds what is left to do.
class NamedFiles {
 public:
  /// Reads all rows when the database is from before it kept this.
  explicit NamedFiles(Connection& rows);

  /// Null columns: the row was deleted for good, and its files go at once.
  void rowChanged(const QString& owner, const RowKey& key, const Json& columns);
  /// These are stored. Those that no row ever named wait for one for a while.
  void stored(const QString& owner, const QStringList& ids);

  std::optional<UnnamedFile> nextToDelete();
  void deleted(const UnnamedFile& file);
  /// It couldn't be deleted: it comes again in an hour.
  void postpone(const UnnamedFile& file);

  void forget(const QString& owner);

 private:
  void readRows();

  Connection& connection_;
};
