#pragma once

#include <QTemporaryDir>

/// A fresh folder for one test, removed with everything in it at the end.
class TemporaryFolder {
 public:
  QString path(const QString& name = {}) const {
    return name.isEmpty() ? folder_.path() : folder_.filePath(name);
  }

 private:
  QTemporaryDir folder_;
};
