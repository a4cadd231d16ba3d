#pragma once

#include <QString>

#include "core/state/preferences.h"
#include "core/waiting/task.h"

// Keeps the data folders in order across versions, accounts and crashes. Failures are logged, never thrown,
// so that neither start nor sign-out stops on them. At start, before any account is open, these run in this
// order: resetLegacyRootInstallState, adoptLegacyLocalData, removeMarkedAccounts; then sweepAccountDiscards,
// unwaited.

/// Sets an installation back to its first run when it is older than the present data folder.
Task<> resetLegacyRootInstallState(Preferences& preferences);
/// Moves the data of versions that knew one account only into their owner's folder.
Task<> adoptLegacyLocalData(Preferences& preferences);
/// The preference that names that owner.
QString legacyLocalDataOwnerKey(const QString& environment);

/// The account's folder goes the next time that marked accounts are removed.
Task<> markAccountForRemoval(QString userId);
/// Only while no account is open.
Task<> removeMarkedAccounts();

/// Removes a folder at once from where it is, and then from the disk in the background.
Task<> discardDirectory(QString folder);
/// Deletes what discarding left in a folder.
Task<> sweepDiscarded(QString folder);
/// Deletes what discarding left of any account. Throws when the data folder can't be made.
Task<> sweepAccountDiscards();
/// Discards all media of an account, never its database. Gives whether no file stayed where it was.
Task<bool> wipeLocalMediaTrees(QString storageRoot);

/// Whether a remembered file or folder is there. False when the drive doesn't answer within two seconds.
Task<bool> isReachable(QString path);
