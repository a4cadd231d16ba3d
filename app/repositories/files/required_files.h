#pragma once

#include <QHash>
#include <QList>

#include "app/models/podcast_asset.h"
#include "core/sqlite/transaction.h"

/// Files in the order in which they came, each id once: a later one takes the earlier one's place.
class AssetList {
 public:
  /// Leaves out what has no id or an unsafe name.
  void put(PodcastAsset asset);
  bool contains(const QString& id) const { return places_.contains(id); }
  const QList<PodcastAsset>& assets() const { return assets_; }

 private:
  QList<PodcastAsset> assets_;
  QHash<QString, qsizetype> places_;
};

enum class RequiredFiles {
  Needed,         ///< What a recording needs here, wanted or not.
  Wanted,         ///< What the recordings need that are wanted on this computer.
  AllReferences,  ///< Every file that a recording names.
};

/// Puts the files of the owner's recordings into the list. An unedited recording needs its first audio
/// version and its transcript; one with a project needs everything that it names.
void putRequiredFiles(Reader& reader, const QString& ownerId, RequiredFiles which, AssetList& list,
                      const std::optional<QString>& onlyRecording = {});

/// The asset of a row with `id`, `recording_id`, `kind` and `extension`. Nothing, and a line in the log, for
/// a kind that this version doesn't know.
std::optional<PodcastAsset> assetFromInventory(const Row& row, const QString& ownerId);
