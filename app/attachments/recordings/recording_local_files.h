#pragma once

#include <QStringList>

#include "app/repositories/files/podcast_files_repository.h"

// What belongs to a recording in the account's folder beyond the files that its rows name. An id that can't
// be part of a file name has no such files: their names are empty.

/// Lists audio that only the recording's history needs: a JSON list of file ids.
QString healedAudioManifestName(const QString& recordingId);
/// What was saved in the editor and isn't queued yet.
QString pendingSavesJournalName(const QString& recordingId);
Task<QStringList> recordingsWithHealedAudio(QString storageRoot);
/// Empty without a manifest, or with one that can't be read.
Task<QStringList> readHealedAudioIds(QString storageRoot, QString recordingId);
Task<> noteHealedAudio(QString storageRoot, QString recordingId, QString audioId);

/// The files that a recording which goes takes along. What another version of it needs, too, stays with that.
Task<QList<PodcastAsset>> takeOwnFiles(PodcastFilesRepository files, QString recordingId);
/// Deletes every file of these ids in a folder, whatever its extension. Failures are logged.
Task<> deleteAttachmentPayloads(QString folder, QStringList fileIds);

/// Deletes every local file of a recording that is deleted for good, and its audio versions. Each step logs
/// its own failure, and the next one runs.
Task<> purgeLocalFilesForRecording(PodcastFilesRepository files, QString recordingId, QString storageRoot);
