#pragma once

#include <limits>
#include <optional>
#include <vector>

#include "bridge/records/transcript_records.h"
#include "core/values/units.h"

/// Units of an edit by their state indexes, from `first` up to, not including, `end`.
struct UnitRange {
  quint32 first = 0;
  quint32 end = 0;

  /// With the last one included, as operations of the engine count. An index that no transcript has, also a
  /// negative one, stays behind all units.
  static constexpr UnitRange through(quint64 first, quint64 last) {
    constexpr quint64 kBehindAll = std::numeric_limits<quint32>::max();
    return {quint32(std::min(first, kBehindAll)), quint32(std::min(last, kBehindAll - 1) + 1)};
  }
  static constexpr UnitRange at(quint64 index) { return through(index, index); }
  /// Of a range that isn't empty.
  quint32 last() const { return end - 1; }

  quint32 count() const { return end - first; }
  bool isEmpty() const { return end <= first; }
  bool contains(quint32 index) const { return index >= first && index < end; }
  bool operator==(const UnitRange&) const = default;
};

/// A block as snapshots share it, with what stands before each of its units.
struct TranscriptBlock {
  explicit TranscriptBlock(ApiTranscriptBlock record);

  quint32 size() const { return quint32(units.unitIds.size()); }
  bool hasAny(TranscriptFlag flag) const { return allFlags & quint16(flag); }

  template <class T>
  static T valueOf(const WireList<T>& values, quint32 unit) {
    return values.isEmpty() ? T{} : values[unit];
  }
  /// Empty for none.
  QString nameOf(const WireList<quint16>& numbers, quint32 unit) const {
    const quint16 number = valueOf(numbers, unit);
    return number == 0 ? QString() : units.names[number - 1];
  }

  ApiTranscriptBlock units;
  std::vector<quint64> heardFrames;  ///< before each unit, and last those of all
  std::vector<quint32> textStarts;   ///< of each unit, and last the length of all
  std::vector<quint32> runStarts;    ///< units whose speaker or added sound isn't that of the unit before
  quint16 allFlags = 0;              ///< those of any unit
};

/// A word, a silence or an added sound at its place in a snapshot. It refers to that snapshot, which must be
/// kept as long as the unit.
class TranscriptUnit {
 public:
  /// Its present place in the edit, which operations of the engine take.
  quint32 index() const { return place_->firstIndex + offset_; }
  quint64 id() const { return units().unitIds[offset_]; }
  /// Empty for a silence.
  QStringView text() const {
    const quint32 start = block().textStarts[offset_];
    return QStringView(units().text).mid(start, block().textStarts[offset_ + 1] - start);
  }

  // When it is heard. A pending deletion isn't heard: it ends where it starts.
  qint64 startMs() const { return milliseconds(startFrame()); }
  qint64 endMs() const { return milliseconds(endFrame()); }
  TimeRange time() const { return {seconds(startFrame()), seconds(endFrame())}; }
  /// Its own length, also that of a pending deletion.
  qint64 durationMs() const { return milliseconds(TranscriptBlock::valueOf(units().frames, offset_)); }

  bool is(TranscriptFlag flag) const {
    return TranscriptBlock::valueOf(units().flags, offset_) & quint16(flag);
  }
  bool isSilence() const { return is(TranscriptFlag::Silence); }
  bool startsParagraph() const { return is(TranscriptFlag::ParagraphStart); }
  bool isImported() const { return is(TranscriptFlag::Imported); }
  bool isPendingInsert() const { return is(TranscriptFlag::PendingInsert); }
  bool isPendingDelete() const { return is(TranscriptFlag::PendingDelete); }
  /// Music that hasn't been separated plays under it.
  bool hasMusic() const { return is(TranscriptFlag::Music); }
  bool isProcessing() const { return is(TranscriptFlag::Processing); }

  /// The pending edit that it belongs to.
  std::optional<quint64> groupId() const { return idIn(units().groupIds); }
  std::optional<quint64> variantGroupId() const { return idIn(units().variantGroupIds); }
  float gainDb() const { return TranscriptBlock::valueOf(units().gainsDb, offset_); }

  // Each is empty when there is none.
  QString speakerId() const { return block().nameOf(units().speakerIds, offset_); }
  QString importFilename() const { return block().nameOf(units().importFilenames, offset_); }
  /// The title of the topic that it belongs to.
  QString topic() const { return block().nameOf(units().topics, offset_); }

  /// Whether it shows the same as the other one, wherever the two stand.
  bool showsSame(const TranscriptUnit& other) const;
  /// Whether it has the speaker, or belongs to the added sound, of the other one.
  bool belongsTo(const TranscriptUnit& other) const;

 private:
  friend class TranscriptSnapshot;
  friend class TranscriptIterator;
  /// A block and what stands before it.
  struct Place {
    std::shared_ptr<const TranscriptBlock> block;
    quint32 firstIndex = 0;
    quint64 firstFrame = 0;
  };

  TranscriptUnit(const Place* place, quint32 offset) : place_(place), offset_(offset) {}

  static constexpr quint64 kFramesPerMillisecond = 48;
  static qint64 milliseconds(quint64 frames) {
    return qint64((frames + kFramesPerMillisecond / 2) / kFramesPerMillisecond);
  }
  static Seconds seconds(quint64 frames) { return Seconds(double(frames) / (1000 * kFramesPerMillisecond)); }

  const TranscriptBlock& block() const { return *place_->block; }
  const ApiTranscriptBlock& units() const { return block().units; }
  quint64 startFrame() const { return place_->firstFrame + block().heardFrames[offset_]; }
  quint64 endFrame() const { return place_->firstFrame + block().heardFrames[offset_ + 1]; }
  std::optional<quint64> idIn(const WireList<quint64>& ids) const {
    const quint64 id = TranscriptBlock::valueOf(ids, offset_);
    return id == 0 ? std::nullopt : std::optional(id);
  }

  const Place* place_;
  quint32 offset_;
};
