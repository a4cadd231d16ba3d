#pragma once

#include <QString>
#include <QStringList>
#include <stdexcept>

/// Asked for an account's folder before any account was opened.
struct NoActiveAccount : std::logic_error {
  NoActiveAccount() : std::logic_error("No account is active, so there is no storage root") {}
};

/// Where the application keeps its data: the one place that knows. Every account has a folder of its own,
/// named by a digest of its user's id. Used on the user-interface thread.
class AppPaths {
 public:
  struct Roots {
    QString support;      ///< The application's data folder.
    QString cache;        ///< The application's cache folder.
    QString environment;  ///< Name of the build environment; empty for the real one.
  };
  /// At start, before anything else here is called. Without it, the folders are the system's for this
  /// program.
  static void setRoots(Roots roots);
  static QString environment();

  /// The user whose database is open. It stays until another account is opened.
  static void setActiveAccountId(const QString& userId);
  static QString activeAccountId();

  // ---- Without an account

  static QString environmentRoot();
  /// "environments/dev"; empty for the real one.
  static QString environmentSubtree(const QString& environment);
  static QString accountDirName(const QString& userId);
  static QString accountRoot(const QString& userId);
  static QString waveformCacheRoot();
  static QString waveformCache(const QString& key);
  /// The database file and those beside it, the main one last: the order in which to delete or move them.
  static QStringList databaseFilesIn(const QString& folder);
  /// The folders of an account's media, by name.
  static const QStringList& mediaTrees();

  // ---- Of the active account. Without one they throw NoActiveAccount.

  /// Made when it isn't there.
  static QString storageRoot();
  static QString databaseFile();
  static QString attachments(bool ensureExists = false);
  static QString workingCopies(bool ensureExists = false);
  static QString channelProbes();
};
