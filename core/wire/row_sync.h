#pragma once

#include <QList>
#include <QString>

#include "core/values/json.h"

/// The key of a row: its table and its id.
struct RowKey {
  QString table;
  QString id;
  bool operator==(const RowKey&) const = default;
};

/// POST /sync: what changed for this account since `after`, and the present state of the rows to settle.
struct SyncRequest {
  QString epoch;  ///< The back end's history that `after` counts in; empty at first.
  qint64 after = 0;
  QList<RowKey> settle;
  int waitSeconds = 0;               ///< How long the answer may wait for a change when there is none.
  std::optional<qint64> files = {};  ///< As last told. None: news of files are no reason to answer.

  Json toJson() const;
  static SyncRequest fromJson(const Json& json);
};

/// Where a row says when somebody edited this column last. All files of a recording's edit share one such
/// time: they stand or fall together. Nobody edited a column without one since the row was made.
std::string editedAt(const std::string& column);
/// Where a row says when it was last written otherwise, as by the back end itself.
constexpr auto kWrittenAt = "written_at";
/// All such times of a row.
Json editTimesOf(const Json& row);
/// The column of a recording that tells which edits are in its project. They come in lines: those of one
/// start of a program, each made of the one before. This is how many there are of each line, as JSON; the
/// project's own line stands last. It changes with the project.
constexpr auto kKnownEdits = "known_edits";
/// The column in which they come along with a whole row, to a back end that lost its own.
constexpr QLatin1String kEditTimes{"edit_times"};

struct SyncedRow {
  RowKey key;
  Json data;  ///< The columns, or null when the row is gone.
};

struct SyncAnswer {
  QString epoch;  ///< Another one than asked for: this is a new history, and the rows begin at its start.
  QList<SyncedRow> rows;
  qint64 next = 0;    ///< What to ask for next. Less than asked for: that time was lost.
  bool more = false;  ///< More rows wait: ask at once.
  /// Another number than before: a file of the account has arrived, which rows may have named long ago.
  qint64 files = 0;
  /// Who asked for what came after an earlier one may have sent rows before the back end's last start.
  qint64 start = 0;

  Json toJson() const;
  static SyncAnswer fromJson(Json json);
};
