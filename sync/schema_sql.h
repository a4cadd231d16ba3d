#pragma once

#include "sync/schema.h"

/// The statements that make the database's own tables: upload queue, sync state, late full text.
QStringList ownTablesSql();
/// The statements that make one declared table: storage, indexes, view, triggers.
QStringList storageSql(const Table& table);
QStringList indexSql(const Table& table);
QStringList viewSql(const Table& table);
