/*
 * Collects the assets that an account refers to, adds healed audio found on the disk, measures the
 * files present and hands it all to the repository. Once the repository reports the migration
 * complete, a run ends at once.
 */
#include "app/attachments/attachment_migration.h"

#include <QFileInfo>

#include "app/attachments/recordings/recording_local_files.h"
#include "core/waiting/worker.h"

Task<> AttachmentMigration::run() {
  // Copies, so the steps after a wait don't depend on this object.
  const PodcastFilesRepository files = files_;
  const QString root = storageRoot_;
  if (co_await files.migrationComplete()) co_return;
  QList<PodcastAsset> assets = co_await files.getAssets({.allReferences = true});
  QSet<QString> recordings;
  for (const PodcastAsset& asset : assets)
    if (asset.recordingId) recordings.insert(*asset.recordingId);
  QList<PodcastAsset> extra;
  for (const QString& recording : co_await recordingsWithHealedAudio(root)) {
    // Healed audio of a recording that no asset mentions is left out.
    if (!recordings.contains(recording)) continue;
    for (const QString& id : co_await readHealedAudioIds(root, recording))
      extra.append({id, files.ownerId(), recording, PodcastAssetKind::Audio, "wav"});
  }
  co_await files.addExtraAssets(extra);
  assets.append(extra);
  const auto sizes = co_await onWorker([assets, root] {
    QHash<QString, qint64> found;
    for (const PodcastAsset& asset : assets) {
      const QFileInfo file(root + u'/' + asset.filename());
      // A missing file gets no entry, which sets it apart from an empty one of size 0.
      if (file.isFile()) found.insert(asset.filename(), file.size());
    }
    return found;
  });
  co_await files.migrateAttachments(assets, sizes);
}
