// Records about media files, saved projects and the background detectors.
#pragma once

#include "bridge/wire/wire_types.h"

/// What a media file holds. `codec` is "unknown" when it can't be identified.
struct AudioMetadata {
  quint32 sampleRate = 0;
  quint16 channels = 0;
  QString codec;  // for example "pcm_s24le"
  quint16 bitsPerSample = 0;
  std::optional<double> durationSeconds;

  bool operator==(const AudioMetadata&) const = default;
  WIRE_FIELDS(sampleRate, channels, codec, bitsPerSample, durationSeconds)
};

WIRE_ENUM(SavedFileType, orvoProject, sessionAudio, sessionUnits, workingState, namedStates, arrangementState,
          detectorState, compositionStates)

/// A file that the engine wrote when it saved or imported a project.
struct SavedFile {
  QString uuid;  // the id under which the file is stored
  SavedFileType fileType = SavedFileType::orvoProject;
  QString path;
  std::optional<QString> audioFileId;  // session files: the audio version that they belong to

  bool operator==(const SavedFile&) const = default;
  WIRE_FIELDS(uuid, fileType, path, audioFileId)
};

/// What the background detectors of a project left behind when they finished.
struct DetectorRunResult {
  std::optional<SavedFile> savedFile;
  std::optional<QString> recordingId;

  bool operator==(const DetectorRunResult&) const = default;
  WIRE_FIELDS(savedFile, recordingId)
};

/// How far a working file is.
struct AudioJobProgress {
  quint64 framesDone = 0;
  quint64 framesTotal = 0;

  bool operator==(const AudioJobProgress&) const = default;
  WIRE_FIELDS(framesDone, framesTotal)
};

/// Levels of one channel: highest sample and root mean square, in decibels. The third is always 0.
struct ChannelStatsInfo {
  float statA = 0;
  float statB = 0;
  float statC = 0;

  bool operator==(const ChannelStatsInfo&) const = default;
  WIRE_FIELDS(statA, statB, statC)
};

/// Which channels of a file carry sound.
struct ChannelActivityInfo {
  quint16 channels = 0;
  quint64 totalFrames = 0;  // 0: the file holds no audio
  WireList<ChannelStatsInfo> channelStats;
  std::optional<quint32> liveChannel;  // the one with the sound, when the other is dead
  std::optional<quint32> deadChannel;
  QString layout;   // "all_active", "dead_channel" or "all_dead"
  QString summary;  // the same in words, for the log

  bool operator==(const ChannelActivityInfo&) const = default;
  WIRE_FIELDS(channels, totalFrames, channelStats, liveChannel, deadChannel, layout, summary)
};

/// A stretch of music in an audio file, in seconds.
struct MusicRange {
  double start = 0;
  double end = 0;
  double confidence = 0;

  bool operator==(const MusicRange&) const = default;
  WIRE_FIELDS(start, end, confidence)
};

/// Music found before a recording is opened, so that the import needn't look for it again.
struct PrecomputedMusic {
  QString detectorVersion;
  WireList<MusicRange> ranges;

  bool operator==(const PrecomputedMusic&) const = default;
  WIRE_FIELDS(detectorVersion, ranges)
};

/// How far the conversion of an added sound is; `total` is 0 while it isn't known.
struct ImportProgress {
  quint64 done = 0;
  quint64 total = 0;

  bool operator==(const ImportProgress&) const = default;
  WIRE_FIELDS(done, total)
};

/// The files that a new import into an open project wrote.
struct ReloadedRecording {
  WireList<SavedFile> savedFiles;
  std::optional<DetectorRunResult> detectorResult;

  bool operator==(const ReloadedRecording&) const = default;
  WIRE_FIELDS(savedFiles, detectorResult)
};
