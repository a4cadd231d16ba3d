#pragma once

#include "sync/schema.h"

/// The statements that make the database's own tables: upload queue, sync state, late full text.
QStringList ownTablesSql();
/// Those that older databases lack. Does nothing where they are there.
QStringList laterTablesSql();
/// When a row of the table was changed last, for tables that note it.
QString changeTime(const Table& table);
/// The declared columns and, for a table that notes changes, `edit_times`: what `editTimesOf` makes of the
/// row that the back end told, and of later edits here. Null: not known.
QList<Column> storedColumns(const Table& table);
/// Whether it is the table of an attachment queue.
bool holdsAttachments(const Table& table);
/// The statements that make one declared table: storage, indexes, view, triggers.
QStringList storageSql(const Table& table);
QStringList indexSql(const Table& table);
QStringList viewSql(const Table& table);
/// Queues the whole row with this id for upload, if there is one.
QString queueRowSql(const Table& table);
/// For a storage table that was made before the column was declared.
QString addColumnSql(const Table& table, const Column& column);
