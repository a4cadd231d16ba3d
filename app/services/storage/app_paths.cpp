/*
 * Builds the data paths from two static values, the roots and the active account's id.
 * environmentRoot puts the environment below the support folder, accountRoot adds the account's
 * digest, and storageRoot does so for the active account. Several getters make folders while they
 * answer, so asking for a path can throw FileError. databaseFilesIn and mediaTrees use neither
 * value, and workers call them.
 */
#include "app/services/storage/app_paths.h"

#include <QCryptographicHash>
#include <QDir>
#include <QStandardPaths>
#include <optional>

#include "app/services/storage/working_copies.h"
#include "core/files/files.h"

namespace {
const QString kDatabase = QStringLiteral("rororozeroz.db");

std::optional<AppPaths::Roots>& chosenRoots() {
  static std::optional<AppPaths::Roots> roots;
  return roots;
}

const AppPaths::Roots& roots() {
  auto& chosen = chosenRoots();
  // The system's folders are filled in at the first question and then kept. They depend on the
  // application's name, which has to be set by then.
  if (!chosen)
    chosen = {QStandardPaths::writableLocation(QStandardPaths::AppLocalDataLocation),
              QStandardPaths::writableLocation(QStandardPaths::CacheLocation),
              {}};
  return *chosen;
}

QString& activeAccount() {
  static QString id;
  return id;
}

// mkpath makes missing parents, too, and succeeds when the folder is already there.
QString existing(const QString& folder) {
  if (!QDir().mkpath(folder)) throw FileError("A data folder can't be made");
  return folder;
}

QString digest(const QString& text) {
  return QString::fromLatin1(QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Sha256).toHex());
}

QString inStorageRoot(const QString& name, bool ensureExists) {
  const QString folder = AppPaths::storageRoot() + u'/' + name;
  return ensureExists ? existing(folder) : folder;
}
}  // namespace

void AppPaths::setRoots(Roots roots) { chosenRoots() = std::move(roots); }

QString AppPaths::environment() { return roots().environment; }

void AppPaths::setActiveAccountId(const QString& userId) { activeAccount() = userId; }
QString AppPaths::activeAccountId() { return activeAccount(); }

QString AppPaths::environmentRoot() {
  const QString subtree = environmentSubtree(roots().environment);
  // "dev" gives "<support>/environments/dev", which is made here. An empty environment gives the
  // support folder itself, which isn't.
  return subtree.isEmpty() ? roots().support : existing(roots().support + u'/' + subtree);
}

QString AppPaths::environmentSubtree(const QString& environment) {
  return environment.isEmpty() ? QString() : QStringLiteral("environments/") + environment;
}

// The first 16 of 64 hex digits. An id such as "auth|ann" has a character that Windows forbids in
// file names; a digest has none.
QString AppPaths::accountDirName(const QString& userId) { return digest(userId).left(16); }

QString AppPaths::accountRoot(const QString& userId) {
  return environmentRoot() + QStringLiteral("/accounts/") + accountDirName(userId);
}

QString AppPaths::waveformCacheRoot() { return roots().cache + QStringLiteral("/waveform_peaks"); }
QString AppPaths::waveformCache(const QString& key) { return waveformCacheRoot() + u'/' + digest(key); }

QStringList AppPaths::databaseFilesIn(const QString& folder) {
  const QString file = folder + u'/' + kDatabase;
  return {file + "-wal", file + "-shm", file + "-journal", file};
}

// Both the move of older data and the wipe go through this list, so a media folder that isn't
// named here is passed over by both.
const QStringList& AppPaths::mediaTrees() {
  static const QStringList trees = {"multitrack", "audio_working_copies", "transcripts", "assets",
                                    "attachments"};
  return trees;
}

QString AppPaths::storageRoot() {
  if (activeAccount().isEmpty()) throw NoActiveAccount();
  // Has to come first: otherwise the mkpath in existing would make "accounts" on its way as an
  // ordinary folder.
  makePrivateFolder(environmentRoot() + QStringLiteral("/accounts"));
  return existing(accountRoot(activeAccount()));
}

QString AppPaths::databaseFile() { return storageRoot() + u'/' + kDatabase; }
QString AppPaths::attachments(bool ensureExists) { return inStorageRoot("attachments", ensureExists); }
QString AppPaths::workingCopies(bool ensureExists) {
  return inStorageRoot("audio_working_copies", ensureExists);
}
QString AppPaths::channelProbes() { return channelProbesIn(storageRoot()); }
