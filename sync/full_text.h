#pragma once

#include "core/sqlite/transaction.h"
#include "sync/schema.h"

/// A full-text table "fts_" + table over columns of a declared table, kept current by triggers on its
/// storage. It holds them as `searchText` gives them, and is asked for the same.
struct FullTextIndex {
  Table table;
  QStringList columns;
  QString tokenizer = "trigram";
  /// An update that leaves all of the columns alone doesn't touch the index.
  bool onlyWhenChanged = false;
  /// Rows whose last column is longer than 20,000 characters are indexed by the database when it is idle:
  /// 600 KB of text would hold up every other write for a third of a second.
  bool longTextLater = false;
};

/// Creates the table and its triggers, and fills it from the rows that are there. Long texts are left for
/// later then, too.
QStringList createFullTextSql(const FullTextIndex& index);
/// Removes both, if they are there.
QStringList dropFullTextSql(const QString& table);

/// Indexes one of the rows that were left for later. False when none waits.
bool indexOneLateText(Transaction& transaction);

/// An index keeps what was deleted until its parts are merged. Merges a little of them, from the start with
/// `begins`. False when nothing is left to merge.
bool mergeFullText(Connection& writer, const QString& table, bool begins);
