#pragma once

#include <QByteArray>
#include <QString>
#include <QStringList>

#include "core/waiting/task.h"

/// Where the files lie that ship with the program. Lists are places in the order in which to look; nothing
/// here touches the disk, except reading.
class PlatformAssets {
 public:
  /// Beside the running program.
  PlatformAssets();
  explicit PlatformAssets(QString executableFolder) : folder_(std::move(executableFolder)) {}

  static QString engineLibraryName();
  QStringList orvoEditorLibraryCandidates() const;
  /// Of an effect's bundle, such as "Brivel.vst3".
  QStringList vstPluginCandidates(const QString& bundle) const;
  QStringList enhancementModelCandidates() const;
  QStringList musicDetectModelCandidates() const;

  /// The place of a packaged file, for example of "assets/models/models.json".
  QString packaged(const QString& key) const;
  /// Reads a packaged file whole, else the one of that key that is built into the program. Throws FileError.
  Task<QByteArray> read(QString key) const;

 private:
  QString folder_;
};
