/*
 * Sorts dropped or chosen paths into one of five outcomes. URLs are first reduced to local paths
 * and then take the same route.
 */
#include "app/state/recording/import_drop_outcome.h"

#include <QFileInfo>

#include "app/l10n/import_formats.h"

ImportDropOutcome ImportDropOutcome::of(const QStringList& paths, const QStringList& allowed) {
  QStringList files;
  bool hasFolders = false;
  for (const QString& path : paths) {
    if (QFileInfo(path).isDir())
      hasFolders = true;
    else if (!path.trimmed().isEmpty())
      files << path;
  }
  if (files.isEmpty()) return {hasFolders ? OnlyFolders : Nothing};
  if (files.size() > 1) return {Multiple, files};
  const QString& file = files.first();
  // The suffix is put in lower case first, so "Talk.WAV" matches "wav". Of "a.tar.gz" only "gz"
  // counts.
  const bool isWanted = allowed.isEmpty() ? ImportFormats::isSupported(file)
                                          : allowed.contains(QFileInfo(file).suffix().toLower());
  return {isWanted ? Accepted : Unsupported, files};
}

ImportDropOutcome ImportDropOutcome::ofDrop(const QList<QUrl>& files, const QStringList& allowed) {
  QStringList paths;
  // Web links are skipped, so a drop of nothing else ends as `Nothing`.
  for (const QUrl& file : files)
    if (file.isLocalFile()) paths << file.toLocalFile();
  return of(paths, allowed);
}
