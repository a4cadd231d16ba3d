/*
 * Makes links of one scheme open with this program for the current user. On Windows this takes
 * three registry strings below HKEY_CURRENT_USER; elsewhere it takes a desktop file and a copy of
 * the icon in the user's data folders. There the desktop file is compared with what is on disk
 * first, and the desktop's own tools are started only when it had to be written.
 */
#include "packages/desktop_sign_in/uri_scheme.h"

#include <QCoreApplication>
#include <QDir>
#include <QProcess>
#include <QRegularExpression>
#include <QStandardPaths>

#include "core/files/files.h"
#include "core/reports/logger.h"

#ifdef Q_OS_WIN
#include <windows.h>

namespace {

bool createStringKey(const QString& subkey, const QString& name, const QString& data) {
  const std::wstring key = subkey.toStdWString(), value = name.toStdWString(), text = data.toStdWString();
  // An empty name goes in as null, which sets the key's default value. The size is in bytes and
  // counts the closing zero: "abc" gives (3 + 1) * 2 = 8.
  return RegSetKeyValueW(HKEY_CURRENT_USER, key.c_str(), value.empty() ? nullptr : value.c_str(), REG_SZ,
                         text.c_str(), DWORD((text.size() + 1) * sizeof(wchar_t))) == ERROR_SUCCESS;
}

}  // namespace

bool registerUriScheme(const UriSchemeOptions& options) {
  const QString key = QStringLiteral("SOFTWARE\\Classes\\") + options.scheme;
  const QString program = QDir::toNativeSeparators(QCoreApplication::applicationFilePath());
  // All three are written before the results are looked at, so one failure doesn't keep the others
  // from being tried. The two-argument arg() fills both places in one pass, so the inserted "%1"
  // stays as it is: "C:\a\b.exe" "%1".
  const bool all[] = {createStringKey(key, {}, QStringLiteral("URL:") + options.scheme),
                      createStringKey(key, QStringLiteral("URL Protocol"), {}),
                      createStringKey(key + QStringLiteral("\\shell\\open\\command"), {},
                                      QStringLiteral("\"%1\" \"%2\"").arg(program, QStringLiteral("%1")))};
  return all[0] && all[1] && all[2];
}

#else

namespace {

/// Quoted for the Exec line of a desktop file, whose reader first takes every two backslashes for one. Only
/// where it must be: xdg-open takes the quotes for a part of the program's name.
QString quoted(QString path) {
  static const QRegularExpression reserved(QStringLiteral("[ \t\n\"'\\\\><~|&;$*?#()`%]"));
  if (!path.contains(reserved)) return path;
  // The backslash comes first, or those put before the other letters would be doubled as well.
  for (const QChar letter : {u'\\', u'"', u'`', u'$'}) path.replace(letter, QStringLiteral("\\") + letter);
  // Doubles the backslashes once more for the first reading: a$b becomes a\$b above and a\\$b
  // here. A lone percent sign would begin a field code such as %u.
  path.replace(u'\\', QLatin1String("\\\\")).replace(u'%', QLatin1String("%%"));
  return u'"' + path + u'"';
}

/// False when the file holds this already.
bool update(const QString& file, const QByteArray& content) {
  if (QFile::exists(file) && readFile(file) == content) return false;
  writeFileAtomically(file, content);
  return true;
}

/// Where the desktop finds the program's picture; empty when it has none.
QString installIcon(const UriSchemeOptions& options) {
  // Without a picture the entry keeps an "Icon=" line with nothing after it.
  if (!QFile::exists(options.icon)) return {};
  const QString file = QStandardPaths::writableLocation(QStandardPaths::GenericDataLocation) +
                       QStringLiteral("/icons/%1.png").arg(options.scheme);
  update(file, readFile(options.icon));
  return file;
}

QByteArray desktopEntry(const UriSchemeOptions& options, const QString& icon) {
  const QString starter =
      options.starter.isEmpty() ? QCoreApplication::applicationFilePath() : options.starter;
  const QStringList lines = {QStringLiteral("[Desktop Entry]"),
                             QStringLiteral("Type=Application"),
                             QStringLiteral("Name=") + options.displayName,
                             QStringLiteral("Comment=") + options.description,
                             QStringLiteral("Exec=") + quoted(starter) + QStringLiteral(" %u"),
                             QStringLiteral("Icon=") + icon,
                             QStringLiteral("Terminal=false"),
                             QStringLiteral("Categories=%1;").arg(options.categories),
                             QStringLiteral("MimeType=x-scheme-handler/%1;").arg(options.scheme),
                             {}};
  // " %u" is added outside quoted(), which would double its percent sign. The empty last element
  // ends the file with a newline.
  return lines.join(u'\n').toUtf8();
}

}  // namespace

bool registerUriScheme(const UriSchemeOptions& options) {
  const QString folder = QStandardPaths::writableLocation(QStandardPaths::ApplicationsLocation);
  const QString name = options.scheme + QStringLiteral(".desktop");
  try {
    // The icon goes first because the entry holds its path. Only a changed entry counts here: a
    // new picture under the same path is copied, but the tools below aren't started for it.
    if (!update(folder + u'/' + name, desktopEntry(options, installIcon(options))))
      return true;  // Known since an earlier start.
  } catch (const FileError& error) {
    AppLogger::warning(QStringLiteral("UriScheme: the desktop file could not be written"), error);
    return false;
  }
  // Both only tell the desktop at once what it would find by itself later.
  QProcess::startDetached(QStringLiteral("update-desktop-database"), {folder});
  // Neither process is waited for and neither start is checked, so a system without these tools
  // still counts as registered.
  QProcess::startDetached(QStringLiteral("xdg-mime"), {QStringLiteral("default"), name,
                                                       QStringLiteral("x-scheme-handler/") + options.scheme});
  return true;
}

#endif
