#pragma once

#include <QString>
#include <memory>

#include "core/waiting/task.h"

/// A file in the making, beside the one that it will replace. Nothing else is ever deleted: until `finish`
/// the older file stays as it is, and without it only this one goes.
class UnfinishedFile {
 public:
  explicit UnfinishedFile(const QString& target);

  const QString& path() const { return path_; }
  /// Takes the target's place. Throws FileError.
  Task<> finish() const;

 private:
  QString target_;
  QString path_;
  std::shared_ptr<void> temporary_;
};
