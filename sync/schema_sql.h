#pragma once

#include "sync/schema.h"

/// The statements that make the database's own tables: upload queue, sync state, late full text.
QStringList ownTablesSql();
/// Those that older databases lack. Does nothing where they are there.
QStringList laterTablesSql();
/// The declared columns and, for a synced table, `edit_times`: what `editTimesOf` makes of the row that the
/// back end told. Null: not known.
QList<Column> storedColumns(const Table& table);
/// Whether it is the table of an attachment queue.
bool holdsAttachments(const Table& table);
/// The statements that make one declared table: storage, indexes, view, triggers.
QStringList storageSql(const Table& table);
QStringList indexSql(const Table& table);
QStringList viewSql(const Table& table);
/// Queues the whole row with this id for upload, if there is one, with the times that were told of it.
QString queueRowSql(const Table& table);
QString queueDeletionSql(const Table& table);
/// For a storage table that was made before the column was declared.
QString addColumnSql(const Table& table, const Column& column);
