#include "packages/desktop_sign_in/system_browser.h"

#include <QDesktopServices>

#ifdef Q_OS_WIN

Task<bool> openInSystemBrowser(QUrl address) { co_return QDesktopServices::openUrl(address); }

#else
#include <unistd.h>

#include <QProcess>
#include <QStandardPaths>

// Qt starts the same helper, but never looks at what becomes of it.
Task<bool> openInSystemBrowser(QUrl address) {
  const QString helper = QStandardPaths::findExecutable(QStringLiteral("xdg-open"));
  if (helper.isEmpty()) co_return QDesktopServices::openUrl(address);
  // Without an owner and in a session of its own: the browser outlives this program.
  auto* process = new QProcess;
  process->setChildProcessModifier([] { setsid(); });
  process->setStandardOutputFile(QProcess::nullDevice());
  process->setStandardErrorFile(QProcess::nullDevice());
  process->setStandardInputFile(QProcess::nullDevice());
  const SharedResult<bool> opened;
  QObject::connect(process, &QProcess::finished, [opened](int exitCode) { opened.set(exitCode == 0); });
  QObject::connect(process, &QProcess::errorOccurred, [opened] { opened.set(false); });
  process->start(helper, {address.toString(QUrl::FullyEncoded)});
  const bool result = co_await opened;
  process->deleteLater();
  co_return result;
}

#endif
