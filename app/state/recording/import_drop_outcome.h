#pragma once

#include <QStringList>
#include <QUrl>

/// What was dropped on the window, or chosen.
struct ImportDropOutcome {
  enum Kind { Nothing, OnlyFolders, Unsupported, Accepted, Multiple };
  Kind kind = Nothing;
  QStringList paths = {};  ///< Accepted: one. Multiple: all.

  /// `allowed`: extensions in lower case and without their dot. Empty: those that can be imported.
  static ImportDropOutcome of(const QStringList& paths, const QStringList& allowed = {});
  static ImportDropOutcome ofDrop(const QList<QUrl>& files, const QStringList& allowed = {});
};
