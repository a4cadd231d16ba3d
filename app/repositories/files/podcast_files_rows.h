#pragma once

#include "app/repositories/files/podcast_files_repository.h"

// What the files of PodcastFilesRepository share. Nobody else includes it.

/// In `remote_safe`: an earlier version's file, of which it is yet to be checked whether the cloud holds it.
inline constexpr int kUnverifiedFile = -1;

/// The files that the owner's recordings need, then the extra ones.
QList<PodcastAsset> neededAssets(Reader& reader, const QString& ownerId,
                                 const PodcastAssetFilter& filter = {});

/// Writes a recording's sync intent anew. False when it waits for its permanent deletion.
bool setIntent(Transaction& transaction, const QString& owner, const QString& recording, bool enabled,
               bool cleanupPending = false);

/// What was taken out of the trash since its deletion began stays, whoever recovered it.
void spareRecovered(Transaction& transaction, const QString& owner);
