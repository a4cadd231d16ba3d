// Records about the units of the edit. A unit is a word, a silence or a stretch of imported audio; its id
// stays while it exists, its state index is its present place in the edit.
#pragma once

#include "bridge/wire/wire_types.h"

/// One unit as the transcript shows it.
struct ApiWordEntry {
  qint64 stateIndex = -1;  // negative: the unit has no place in the edit
  quint64 unitId = 0;
  QString text;
  qint64 startMs = 0;
  qint64 endMs = 0;
  bool isPendingInsert = false;
  bool isPendingDelete = false;
  std::optional<quint64> groupId;  // the pending edit that the unit belongs to
  std::optional<QString> topic;
  bool paragraphStart = false;
  bool isImported = false;
  std::optional<QString> importFilename;
  bool hasMusic = false;
  bool auxiliaryFlag = false;
  WireList<QString> auxiliaryTexts;
  bool isProcessing = false;
  bool isSilence = false;
  qint64 silenceDurationMs = 0;
  float gainDb = 0;
  std::optional<quint64> variantGroupId;

  bool operator==(const ApiWordEntry&) const = default;
  WIRE_FIELDS(stateIndex, unitId, text, startMs, endMs, isPendingInsert, isPendingDelete, groupId, topic,
              paragraphStart, isImported, importFilename, hasMusic, auxiliaryFlag, auxiliaryTexts,
              isProcessing, isSilence, silenceDurationMs, gainDb, variantGroupId)
};

struct ApiMusicBoundary {
  qint32 boundaryIndex = 0;
  bool boundaryFlag = false;

  bool operator==(const ApiMusicBoundary&) const = default;
  WIRE_FIELDS(boundaryIndex, boundaryFlag)
};

/// A run of units of one speaker.
struct ApiSpeakerGroup {
  std::optional<QString> speakerId;
  qint64 startMs = 0;
  qint64 endMs = 0;
  WireList<ApiWordEntry> words;
  QString text;
  WireList<quint64> auxiliaryIds;
  bool isImported = false;
  std::optional<QString> importFilename;
  bool isMusicLocked = false;
  WireList<ApiMusicBoundary> musicBoundaries;
  bool auxiliaryFlag = false;
  WireList<ApiMusicBoundary> auxiliaryMusicBoundaries;

  bool operator==(const ApiSpeakerGroup&) const = default;
  WIRE_FIELDS(speakerId, startMs, endMs, words, text, auxiliaryIds, isImported, importFilename, isMusicLocked,
              musicBoundaries, auxiliaryFlag, auxiliaryMusicBoundaries)
};

WIRE_ENUM(ApiEditStatus, insert, delete_)

struct ApiEdit {
  ApiEditStatus status = ApiEditStatus::insert;
  quint64 groupId = 0;
  QString auxiliaryText;

  bool operator==(const ApiEdit&) const = default;
  WIRE_FIELDS(status, groupId, auxiliaryText)
};

/// One place of the edit; `edit` is there when the unit belongs to a pending edit.
struct ApiUnitState {
  quint64 unitId = 0;
  std::optional<ApiEdit> edit;

  bool operator==(const ApiUnitState&) const = default;
  WIRE_FIELDS(unitId, edit)
};

/// Where a unit's audio comes from. `start` and `end` are seconds in the source file.
struct OrvoUnitInfo {
  std::optional<QString> auxiliaryText;
  double start = 0;
  double end = 0;
  std::optional<QString> speakerId;
  QString audioFileId;
  double durationSeconds = 0;
  bool isSilence = false;
  WireMap attributes;

  bool operator==(const OrvoUnitInfo&) const = default;
  WIRE_FIELDS(auxiliaryText, start, end, speakerId, audioFileId, durationSeconds, isSilence, attributes)
};

/// What a committed edit did. `commitId` is the composition that is current now; absent: unchanged.
struct CommittedEdit {
  double auxiliary = 0;
  std::optional<quint64> commitId;

  bool operator==(const CommittedEdit&) const = default;
  WIRE_FIELDS(auxiliary, commitId)
};

/// A committed edit that tells whether it changed anything.
struct CommittedChange {
  double auxiliary = 0;
  bool changed = false;
  std::optional<quint64> commitId;

  bool operator==(const CommittedChange&) const = default;
  WIRE_FIELDS(auxiliary, changed, commitId)
};

/// The composition that is current after another one was deleted.
struct FallbackCommit {
  std::optional<quint64> commitId;
  double auxiliary = 0;

  bool operator==(const FallbackCommit&) const = default;
  WIRE_FIELDS(commitId, auxiliary)
};

/// A replacement that was checked against what the assistant saw. The context is a JSON object as text.
struct GuardedEdit {
  std::optional<quint64> groupId;
  QString executionContext;

  bool operator==(const GuardedEdit&) const = default;
  WIRE_FIELDS(groupId, executionContext)
};

/// What a unit of a transcript block is, as bits of its flags.
enum class TranscriptFlag : quint16 {
  Silence = 1,
  ParagraphStart = 2,
  Imported = 4,
  PendingInsert = 8,
  PendingDelete = 16,
  Music = 32,  // not separated from the speech yet
  Processing = 64,
};

/// Consecutive units of the transcript. A block never changes: whatever would make its units look different
/// gives them a new block with an id of its own. Each list has a value for every unit, or none at all when
/// all values are 0.
struct ApiTranscriptBlock {
  quint64 blockId = 0;
  WireList<quint64> unitIds;
  WireList<quint32> frames;  // lengths, 48 to the millisecond
  WireList<quint16> flags;
  QString text;  // of all units, one after the other
  WireList<quint32> textLengths;
  WireList<QString> names;  // what the next three lists refer to; 1 is the first
  WireList<quint16> speakerIds;
  WireList<quint16> importFilenames;
  WireList<quint16> topics;    // that the units belong to
  WireList<quint64> groupIds;  // pending edits
  WireList<quint64> variantGroupIds;
  WireList<float> gainsDb;

  bool operator==(const ApiTranscriptBlock&) const = default;
  WIRE_FIELDS(blockId, unitIds, frames, flags, text, textLengths, names, speakerIds, importFilenames, topics,
              groupIds, variantGroupIds, gainsDb)
};

/// The transcript at one version of the edit: its blocks in order, and the content of those that the caller
/// doesn't have.
struct ApiTranscriptBlocks {
  quint64 version = 0;
  WireList<quint64> blockIds;
  WireList<ApiTranscriptBlock> newBlocks;

  bool operator==(const ApiTranscriptBlocks&) const = default;
  WIRE_FIELDS(version, blockIds, newBlocks)
};
