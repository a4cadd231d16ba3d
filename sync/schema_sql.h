#pragma once

#include "sync/schema.h"

/// The statements that make the database's own tables: upload queue, sync state, late full text.
QStringList ownTablesSql();
/// Those that older databases lack. Does nothing where they are there.
QStringList laterTablesSql();
/// The statements that make one declared table: storage, indexes, view, triggers.
QStringList storageSql(const Table& table);
QStringList indexSql(const Table& table);
QStringList viewSql(const Table& table);
/// Queues the whole row with this id for upload, if there is one.
QString queueRowSql(const Table& table);
/// For a storage table that was made before the column was declared.
QString addColumnSql(const Table& table, const Column& column);
