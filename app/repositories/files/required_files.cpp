/*
 * Works out which files a recording needs from its row and those of its audio versions. One query
 * joins the two, oldest version first, and each row puts its files into an AssetList, which drops
 * unusable entries and keeps each id once. Going the other way, assetFromInventory makes an asset
 * of a stored row.
 */
#include "app/repositories/files/required_files.h"

#include <QFileInfo>
#include <stdexcept>

#include "core/reports/logger.h"

void AssetList::put(PodcastAsset asset) {
  if (asset.id.isEmpty()) return;
  if (!asset.hasSafeName()) return AppLogger::warning("Podcast files: left out a file with an unsafe name");
  if (const auto place = places_.constFind(asset.id); place != places_.cend()) {
    // Entries are replaced or appended but never removed, so the positions in places_ stay right.
    assets_[*place] = std::move(asset);
    return;
  }
  places_.insert(asset.id, assets_.size());
  assets_.append(std::move(asset));
}

void putRequiredFiles(Reader& reader, const QString& ownerId, RequiredFiles which, AssetList& list,
                      const std::optional<QString>& onlyRecording) {
  // Follows the order of the SELECT's columns. Rows are read by position, so both have to change
  // together.
  enum {
    RecordingId,
    Project,
    WorkingState,
    NamedStates,
    ArrangementState,
    DetectorState,
    Transcript,
    AudioKey,
    AudioExt,
    Units
  };
  // IS NOT 1 also lets NULL through, which `<> 1` would not.
  const QString wanted = QStringLiteral(
      " JOIN podcast_sync_intent i ON i.id = r.id AND i.owner_id = r.owner_id AND i.enabled = 1 AND "
      "i.cleanup_pending IS NOT 1 AND i.delete_pending IS NOT 1");
  // The LEFT JOIN keeps a recording without versions, whose transcript is still needed. Sorting by
  // recording first keeps its rows together, which `isFirst` relies on. julianday compares moments
  // however they are written; the text and the id settle ties.
  const QString sql = QStringLiteral(
                          "SELECT r.id, r.orvoproj_file_id, r.working_state_file_id, r.named_states_file_id, "
                          "r.arrangement_state_file_id, r.detector_state_file_id, r.transcript_file_id, "
                          "e.audio_key, e.audio_ext, e.units_file_id FROM recordings r%1 LEFT JOIN orvos e "
                          "ON e.recording_id = r.id AND e.owner_id = r.owner_id WHERE r.owner_id = ?%2 ORDER "
                          "BY r.id, julianday(e.created_at), e.created_at, e.id")
                          .arg(which == RequiredFiles::Wanted ? wanted : QString(),
                               onlyRecording ? QStringLiteral(" AND r.id = ?") : QString());
  SqlValues values{ownerId};
  if (onlyRecording) values << *onlyRecording;
  QString previous;
  reader.each(sql, values, [&](const Row& row) {
    const QString recordingId = row.text(RecordingId);
    const bool isFirst = recordingId != previous;
    previous = recordingId;
    const bool everything = !row.isNull(Project) || which == RequiredFiles::AllReferences;
    const auto put = [&](const QString& id, PodcastAssetKind kind, const QString& extension) {
      list.put({id, ownerId, recordingId, kind, extension});
    };
    // With three versions and no project only the first row passes; with a project all three do.
    if (!row.isNull(AudioKey) && (isFirst || everything)) {
      const QString key = row.text(AudioKey);
      // The key `recordings/x/r.MP3` gives the id `r`.
      put(QFileInfo(key).completeBaseName(), PodcastAssetKind::Audio,
          PodcastAsset::audioExtension(key, row.optionalText(AudioExt)));
    }
    if (everything) put(row.text(Units), PodcastAssetKind::Units, QStringLiteral("bin"));
    // The recording's own columns repeat on each joined row, so they are put only once.
    if (!isFirst) return;
    if (everything)
      for (int column : {Project, WorkingState, NamedStates, ArrangementState, DetectorState})
        put(row.text(column), PodcastAssetKind::Project, QStringLiteral("bin"));
    put(row.text(Transcript), PodcastAssetKind::Transcript, QStringLiteral("json"));
  });
}

std::optional<PodcastAsset> assetFromInventory(const Row& row, const QString& ownerId) {
  try {
    return PodcastAsset{row.text("id"), ownerId, row.optionalText("recording_id"),
                        podcastAssetKindFromName(row.text("kind")), row.text("extension")};
  } catch (const std::invalid_argument& error) {
    AppLogger::warning("Podcast files: left out a file of an unknown kind", error);
    return std::nullopt;
  }
}
