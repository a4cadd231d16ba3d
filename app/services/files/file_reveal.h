#pragma once

#include <QStringList>
#include <functional>
#include <optional>

#include "core/waiting/task.h"

/// The commands that show files in the system's file manager. The program comes first, its arguments follow.
struct FileReveal {
  std::function<QStringList(const QString& file)> revealFileCommand;
  std::function<QStringList(const QString& folder)> openDirectoryCommand;
  /// Whether the program's exit code tells of failures. The Windows explorer's doesn't.
  bool trustsExitCode;

  /// This system's.
  static const FileReveal& system();
  static const FileReveal windows, freedesktop;
};

/// Runs a command and gives its exit code at its end. Throws when it can't be started.
using RunProcess = std::function<Task<int>(QStringList command)>;
/// What it starts may outlast this program.
Task<int> runProcess(QStringList command);

/// Shows the file in the system's file manager, or its folder when the file is gone. False when neither is
/// there or the file manager failed.
Task<bool> revealInFileManager(QString path, const FileReveal& reveal = FileReveal::system(),
                               RunProcess run = runProcess);
