/*
 * Shows a file or its folder by starting the system's file manager as a separate process. A
 * FileReveal builds the command line for one platform, `revealInFileManager` chooses between file
 * and folder, and the runner passed to it executes the command. When the run throws or a trusted
 * exit code isn't 0, this is logged and the answer is false.
 */
#include "app/services/files/file_reveal.h"

#include <QDir>
#include <QFileInfo>
#include <QProcess>

#include "core/reports/logger.h"

namespace {

/// The blank at the end makes the process runner put the path into quotes, as the explorer needs it.
QString forceQuotes(const QString& path) { return QDir::toNativeSeparators(path) + QLatin1Char(' '); }

}  // namespace

const FileReveal FileReveal::windows = {
    .revealFileCommand =
        [](const QString& file) {
          return QStringList{QStringLiteral("explorer"), QStringLiteral("/select,"), forceQuotes(file)};
        },
    .openDirectoryCommand =
        [](const QString& folder) { return QStringList{QStringLiteral("explorer"), forceQuotes(folder)}; },
    .trustsExitCode = false};

const FileReveal FileReveal::freedesktop = {
    .revealFileCommand =
        [](const QString& file) {
          // xdg-open would open the file itself in its default application, so it gets the folder
          // instead, and the file isn't selected there.
          return QStringList{QStringLiteral("xdg-open"), QFileInfo(file).absolutePath()};
        },
    .openDirectoryCommand =
        [](const QString& folder) { return QStringList{QStringLiteral("xdg-open"), folder}; },
    .trustsExitCode = true};

// Both sets of commands exist on every platform, so either can be passed in explicitly; only this
// default depends on the system.
const FileReveal& FileReveal::system() {
#ifdef Q_OS_WIN
  return windows;
#else
  return freedesktop;
#endif
}

Task<int> runProcess(QStringList command) {
  QProcess process;
  // A file manager that writes into a pipe of this program would end soon after it.
  process.setStandardOutputFile(QProcess::nullDevice());
  process.setStandardErrorFile(QProcess::nullDevice());
  SharedResult<> ended;
  QObject::connect(&process, &QProcess::finished, [ended] { ended.set(); });
  // `finished` isn't emitted when the start fails, so without this the wait below would never end.
  // Other errors are passed over, since a program that crashes still emits `finished`.
  QObject::connect(&process, &QProcess::errorOccurred, [ended](QProcess::ProcessError error) {
    if (error == QProcess::FailedToStart) ended.set();
  });
  // The command must not be empty. What remains after this are the arguments.
  const QString program = command.takeFirst();
  process.start(program, command);
  co_await ended;
  co_await nextTurn();  // Out of the signal: the process must not go inside it.
  if (process.error() == QProcess::FailedToStart)
    throw std::runtime_error(program.toStdString() + " couldn't be started");
  co_return process.exitCode();
}

Task<bool> revealInFileManager(QString path, const FileReveal& reveal, RunProcess run) {
  const QFileInfo file(path);
  QStringList command;
  // False for a folder too, so a path that names a folder opens the one above it.
  if (file.isFile()) {
    command = reveal.revealFileCommand(path);
  } else if (QFileInfo(file.absolutePath()).isDir()) {
    command = reveal.openDirectoryCommand(file.absolutePath());
  } else {
    AppLogger::warning(QStringLiteral("FileReveal: nothing is left to show"));
    co_return false;
  }
  try {
    const int exitCode = co_await run(command);
    // With exit code 1 the explorer still counts as having worked, while xdg-open leads to the
    // warning and to false.
    if (!reveal.trustsExitCode || exitCode == 0) co_return true;
    AppLogger::warning(QStringLiteral("FileReveal: the file manager exited with %1").arg(exitCode));
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("FileReveal: could not open the file manager"), error);
  }
  co_return false;
}
