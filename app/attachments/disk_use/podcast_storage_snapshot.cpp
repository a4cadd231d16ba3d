/*
 * Turns a snapshot into the list of what takes room: the bytes of preparations are first summed by
 * recording, then added to the recording's copy, and a preparation without a listed recording gets
 * an entry of its own.
 */
#include "app/attachments/disk_use/podcast_storage_snapshot.h"

#include <algorithm>

QList<LocalStorageEntry> PodcastStorageSnapshot::localEntries() const {
  QHash<QString, qint64> ofRecording;
  for (const MultitrackPreparation& preparation : preparations)
    if (preparation.recordingId)
      ofRecording[*preparation.recordingId] += multitrackBytes.value(preparation.id);

  QList<LocalStorageEntry> entries;
  QSet<QString> known;
  for (const Recording& recording : recordings) {
    known.insert(recording.id);
    const qint64 multitrack = ofRecording.value(recording.id);
    const PodcastLocalCopy copy = copies.value(recording.id);
    if (multitrack > 0 || copy.isPresent())
      entries.append(
          {recording.id, recording.title, recording.createdAt, multitrack + copy.bytes, recording});
  }
  for (const MultitrackPreparation& preparation : preparations) {
    const qint64 bytes = multitrackBytes.value(preparation.id);
    // A preparation whose recording is listed was counted above; adding it again would double its
    // bytes in localBytes().
    if (bytes > 0 && !(preparation.recordingId && known.contains(*preparation.recordingId)))
      entries.append({preparation.id, preparation.title, preparation.editedAt, bytes, {}, preparation});
  }
  // Dates are compared as text, so their text order must be that of time.
  std::ranges::sort(entries, std::ranges::greater(), &LocalStorageEntry::date);
  return entries;
}

qint64 PodcastStorageSnapshot::localBytes() const {
  qint64 bytes = 0;
  for (const LocalStorageEntry& entry : localEntries()) bytes += entry.bytes;
  return bytes;
}
