#include "packages/desktop_sign_in/uri_scheme.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QStandardPaths>

#include "core/files.h"
#include "core/logger.h"

#ifdef Q_OS_WIN
#include <windows.h>

namespace {

bool createStringKey(const QString& subkey, const QString& name, const QString& data) {
  const std::wstring key = subkey.toStdWString(), value = name.toStdWString(), text = data.toStdWString();
  return RegSetKeyValueW(HKEY_CURRENT_USER, key.c_str(), value.empty() ? nullptr : value.c_str(), REG_SZ,
                         text.c_str(), DWORD((text.size() + 1) * sizeof(wchar_t))) == ERROR_SUCCESS;
}

}  // namespace

bool registerUriScheme(const UriSchemeOptions& options) {
  const QString key = QStringLiteral("SOFTWARE\\Classes\\") + options.scheme;
  const QString program = QDir::toNativeSeparators(QCoreApplication::applicationFilePath());
  const bool all[] = {createStringKey(key, {}, QStringLiteral("URL:") + options.scheme),
                      createStringKey(key, QStringLiteral("URL Protocol"), {}),
                      createStringKey(key + QStringLiteral("\\shell\\open\\command"), {},
                                      QStringLiteral("\"%1\" \"%2\"").arg(program, QStringLiteral("%1")))};
  return all[0] && all[1] && all[2];
}

#else

namespace {

/// Quoted for the Exec line of a desktop file, whose reader also takes "\\" for one backslash.
QString quoted(QString path) {
  for (const char letter : {'\\', '"', '`', '$'})
    path.replace(QLatin1Char(letter), QStringLiteral("\\\\") + QLatin1Char(letter));
  return QLatin1Char('"') + path.replace(QLatin1Char('%'), QLatin1String("%%")) + QLatin1Char('"');
}

}  // namespace

bool registerUriScheme(const UriSchemeOptions& options) {
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
  const QString name = options.scheme + QStringLiteral(".desktop");
  const QStringList lines = {
      QStringLiteral("[Desktop Entry]"),
      QStringLiteral("Type=Application"),
      QStringLiteral("Name=") + options.displayName,
      QStringLiteral("Comment=") + options.description,
      QStringLiteral("Exec=%1 %u").arg(quoted(QCoreApplication::applicationFilePath())),
      QStringLiteral("Icon=") + options.scheme,
      QStringLiteral("Terminal=false"),
      QStringLiteral("Categories=%1;").arg(options.categories),
      QStringLiteral("MimeType=x-scheme-handler/%1;").arg(options.scheme),
      {}};
  const QString file = folder + QLatin1Char('/') + name;
  const QByteArray content = lines.join(QLatin1Char('\n')).toUtf8();
  try {
    if (QFile::exists(file) && readFile(file) == content) return true;  // Known since an earlier start.
    writeFileAtomically(file, content);
  } catch (const FileError& error) {
    AppLogger::warning(QStringLiteral("UriScheme: the desktop file could not be written"), error);
    return false;
  }
  // Both only tell the desktop at once what it would find by itself later.
  QProcess::startDetached(QStringLiteral("update-desktop-database"), {folder});
  QProcess::startDetached(QStringLiteral("xdg-mime"), {QStringLiteral("default"), name,
                                                       QStringLiteral("x-scheme-handler/") + options.scheme});
  return true;
}

#endif
