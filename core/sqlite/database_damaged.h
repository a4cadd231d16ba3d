#pragma once

#include "core/sqlite/connection.h"

/// The file's pages don't fit together, or it is no database at all. No later attempt can succeed.
struct DatabaseDamaged : DatabaseError {
  using DatabaseError::DatabaseError;
};

/// Puts a database's files aside, as ".damaged", so that a new one can begin there.
void setAside(const QString& path);
