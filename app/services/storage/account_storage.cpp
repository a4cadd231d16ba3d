/*
 * Moves, marks and deletes whole data folders in steps that a later run can take up again.
 * Deleting starts with a rename to a sibling whose name begins with kDiscarded; a worker then
 * removes that tree while the caller goes on, and sweepAccountDiscards looks for trees that stayed
 * behind. Moves and deletions run on workers, while preferences are used in the coroutines
 * themselves. The two functions for older data decide from preferences and database files whether
 * anything is left to do.
 */
#include "app/services/storage/account_storage.h"

#include <QDir>
#include <QDirIterator>
#include <QFile>
#include <QThreadPool>
#include <algorithm>
#include <mutex>

#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/values/new_id.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/wait.h"
#include "core/waiting/worker.h"

namespace {
constexpr auto kRootKey = "storage_root";
constexpr auto kRoot = "app-support";
// An empty file inside the account's folder. It moves along when the folder is renamed aside, so
// folder and mark leave the list of accounts in one step.
constexpr auto kRemovalMarker = ".remove-on-close";
const QString kDiscarded = QStringLiteral(".discarded-");

// An unreadable preference, a missing one and an empty one all give an empty string; callers can't
// tell them apart.
QString textOrNone(const Preferences& preferences, const QString& key) {
  try {
    return preferences.text(key).value_or(QString());
  } catch (const PreferenceError&) {
    return {};
  }
}

// A file that isn't there counts as deleted, so a repeated run passes over what the last one
// managed.
void removeFile(const QString& path) {
  if (QFile::exists(path) && !QFile::remove(path)) throw FileError("The file can't be deleted");
}

// removeRecursively goes on past entries it can't delete, so the exception comes after the rest is
// gone. A missing folder counts as success.
void removeTree(const QString& path) {
  if (!QDir(path).removeRecursively()) throw FileError("Not everything could be deleted");
}

/// At the start the sweep finds folders that are being deleted already, and the two would trip each other.
std::mutex deletingDiscarded;

void moveTo(const QString& from, const QString& to) {
  if (!QDir().rename(from, to)) throw FileError("A file or folder can't be moved");
}

/// The folder under its new name, or nothing when there was none to move aside.
std::optional<QString> moveAside(const QString& folder) {
  const QFileInfo info(folder);
  if (!info.isDir()) return {};
  // The new name lies in the same parent folder, so this is a rename and no copying: "accounts/ab"
  // becomes "accounts/.discarded-<new id>".
  const QString aside = info.absolutePath() + u'/' + kDiscarded + newId();
  moveTo(info.absoluteFilePath(), aside);
  return aside;
}

QStringList accountFolders(const QString& environmentRoot) {
  QStringList folders;
  const QDir accounts(environmentRoot + "/accounts");
  // Folders already renamed aside are no accounts any more; they belong to the sweep.
  for (const QString& name : accounts.entryList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::Hidden))
    if (!name.startsWith(kDiscarded)) folders << accounts.filePath(name);
  return folders;
}

QStringList markedAccountFolders(const QString& environmentRoot) {
  QStringList folders = accountFolders(environmentRoot);
  folders.removeIf([](const QString& folder) { return !QFile::exists(folder + u'/' + kRemovalMarker); });
  return folders;
}

/// Moves one account's data from the environment's root into its own folder, the database last: until then
/// the next start finds it and goes on.
void moveIntoAccount(const QString& root, const QString& target) {
  if (!QDir().mkpath(target)) throw FileError("The account's folder can't be made");
  // A tree that the target already has isn't moved over it. After an interruption, the next run
  // therefore moves only the trees that are still missing there.
  for (const QString& tree : AppPaths::mediaTrees())
    if (QFileInfo(root + u'/' + tree).isDir() && !QFileInfo::exists(target + u'/' + tree))
      moveTo(root + u'/' + tree, target + u'/' + tree);
  // Both lists have the same order, so from[i] and to[i] are the same kind of file. The main
  // database is the last entry, and adoptLegacyLocalData looks for that one.
  const QStringList from = AppPaths::databaseFilesIn(root), to = AppPaths::databaseFilesIn(target);
  for (qsizetype i = 0; i < from.size(); i++)
    if (QFile::exists(from[i])) moveTo(from[i], to[i]);
}
}  // namespace

// The preference storage_root is the stamp of a finished reset: with it, this returns at once.
// Otherwise the database files go, then all preferences, and the stamp is written only when
// nothing failed. A new installation takes the same way and is stamped, too.
Task<> resetLegacyRootInstallState(Preferences& preferences) {
  if (textOrNone(preferences, kRootKey) == kRoot) co_return;
  bool complete = true;
  QStringList files;
  try {
    // Throws when the environment's folder can't be made. The list then stays empty and the stamp
    // is withheld.
    files = AppPaths::databaseFilesIn(AppPaths::environmentRoot());
  } catch (const std::exception& error) {
    AppLogger::warning("Could not resolve the database path", error);
    complete = false;
  }
  // Read before the preferences are cleared below, which removes "id" as well.
  const bool hadSession = !textOrNone(preferences, "id").isEmpty();
  if (hadSession || std::ranges::any_of(files, [](const QString& file) { return QFile::exists(file); }))
    AppLogger::warning(
        QStringLiteral("Install state predates the application-support storage root — resetting to first-run "
                       "state. Prior session: %1")
            .arg(hadSession ? "true" : "false"));
  // Unlike &&, &= still runs its right side after a failure, so one file that can't be deleted
  // doesn't keep the others.
  for (const QString& file : files)
    complete &= co_await bestEffort(onWorker([file] { removeFile(file); }),
                                    "Failed to delete pre-app-support-root database");
  for (const QString& key : preferences.keys()) preferences.remove(key);
  if (complete) preferences.setText(kRootKey, kRoot);
  try {
    preferences.flush();
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to clear pre-app-support-root preferences", error);
    // Without this, the stamp would stay set although the cleared preferences couldn't be written,
    // and a later run could skip the reset.
    preferences.remove(kRootKey);
    complete = false;
  }
  if (!complete)
    AppLogger::warning(
        "Storage-root reset incomplete — leaving the marker unstamped so it runs again next launch");
}

// "dev" gives "local_data_owner_id_dev"; an empty environment gives the key without a suffix.
QString legacyLocalDataOwnerKey(const QString& environment) {
  const QString key = QStringLiteral("local_data_owner_id");
  return environment.isEmpty() ? key : key + u'_' + environment;
}

Task<> adoptLegacyLocalData(Preferences& preferences) {
  try {
    const QString root = AppPaths::environmentRoot();
    // Only the main database file counts. As it is moved or deleted last, its absence also means
    // that an earlier run got through the database files.
    if (!QFile::exists(AppPaths::databaseFilesIn(root).last())) co_return;
    const QString ownerKey = legacyLocalDataOwnerKey(AppPaths::environment());
    // The recorded owner comes before the signed-in user, who is asked for only when no owner is
    // recorded.
    QString owner = textOrNone(preferences, ownerKey);
    if (owner.isEmpty()) owner = textOrNone(preferences, "id");
    if (owner.isEmpty()) {
      // Without an owner the data goes. removeFile throws at the first failure, before the main
      // file is reached, so the next start tries again.
      co_await onWorker([root] { std::ranges::for_each(AppPaths::databaseFilesIn(root), removeFile); });
      co_await wipeLocalMediaTrees(root);
      co_return;
    }
    const QString target = AppPaths::accountRoot(owner);
    if (QFile::exists(AppPaths::databaseFilesIn(target).last()))
      co_return AppLogger::warning(
          "Leaving the pre-per-account database in place: its owner already has a database of their own");
    co_await onWorker([root, target] { moveIntoAccount(root, target); });
    // Only after the move has succeeded: a move that broke off needs the same owner at the next
    // start.
    preferences.remove(ownerKey);
  } catch (const std::exception& error) {
    AppLogger::warning("Could not move the pre-per-account database", error);
  }
}

Task<> markAccountForRemoval(QString userId) {
  try {
    // The path is worked out before the worker starts, because accountRoot reads the static roots
    // of AppPaths.
    co_await onWorker(
        [root = AppPaths::accountRoot(userId)] { writeFileAtomically(root + u'/' + kRemovalMarker, {}); });
  } catch (const std::exception& error) {
    AppLogger::warning("Could not mark account data for removal", error);
  }
}

Task<> removeMarkedAccounts() {
  try {
    const QString root = AppPaths::environmentRoot();
    for (const QString& folder : co_await onWorker([root] { return markedAccountFolders(root); }))
      co_await discardDirectory(folder);
  } catch (const std::exception& error) {
    AppLogger::warning("Could not remove signed-out account data", error);
  }
}

// When the rename succeeds, the old path is free as soon as this returns. A folder that doesn't
// exist leaves both aside and isInPlace unset, and nothing happens.
Task<> discardDirectory(QString folder) {
  std::optional<QString> aside;
  // Carries the failure out of the catch block, since co_await isn't allowed inside one.
  bool isInPlace = false;
  try {
    aside = co_await onWorker([folder] { return moveAside(folder); });
  } catch (const std::exception& error) {
    AppLogger::warning("Could not rename a folder aside; deleting in place", error);
    isInPlace = true;
  }
  if (isInPlace) co_await bestEffort(onWorker([folder] { removeTree(folder); }), "Failed to delete a folder");
  // Not awaited, so the caller doesn't wait for a large tree. If the program ends first, the name
  // still begins with kDiscarded and the sweep finds it.
  if (aside)
    bestEffort(onWorker([path = *aside] {
                 // Whoever gets the lock second finds the tree gone, which removeTree takes as
                 // success.
                 const std::lock_guard alone(deletingDiscarded);
                 removeTree(path);
               }),
               "Deferred delete of a folder failed");
}

Task<> sweepDiscarded(QString folder) {
  co_await bestEffort(
      onWorker([folder] {
        const std::lock_guard alone(deletingDiscarded);
        const QDir inside(folder);
        bool complete = true;
        // Every match is tried before a single exception reports that something was left.
        for (const QString& name : inside.entryList({kDiscarded + "*"}, QDir::Dirs | QDir::Hidden))
          complete &= QDir(inside.filePath(name)).removeRecursively();
        if (!complete) throw FileError("Not everything could be deleted");
      }),
      "Failed to sweep discarded folders");
}

Task<> sweepAccountDiscards() {
  const QString root = AppPaths::environmentRoot();
  const QStringList accounts = co_await onWorker([root] { return accountFolders(root); });
  // Discards can lie on three levels: media of older versions in the root, whole accounts in
  // "accounts", and media trees in each account's folder.
  for (const QString& folder : QStringList{root, root + "/accounts"} + accounts)
    co_await sweepDiscarded(folder);
}

Task<bool> wipeLocalMediaTrees(QString storageRoot) {
  for (const QString& tree : AppPaths::mediaTrees()) co_await discardDirectory(storageRoot + u'/' + tree);
  // Looks only under the original names, so trees renamed aside don't count even while they are
  // still being deleted. Empty folders don't count either.
  co_return co_await onWorker([storageRoot] {
    return std::ranges::none_of(AppPaths::mediaTrees(), [&](const QString& tree) {
      return QDirIterator(storageRoot + u'/' + tree, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories)
          .hasNext();
    });
  });
}

Task<bool> isReachable(QString path) {
  // Never destroyed: it would wait for a drive that never answers.
  static auto* patient = new QThreadPool;
  try {
    // After the two seconds the check may still be stuck in its pool, so the lambda holds its own
    // copy of the path.
    co_return co_await waitAtMost(onWorker([path] { return QFileInfo::exists(path); }, patient),
                                  std::chrono::seconds(2));
  } catch (const TimedOut&) {
  }
  co_return false;
}
