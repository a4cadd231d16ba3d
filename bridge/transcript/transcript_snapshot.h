#pragma once

#include <iterator>
#include <memory>

#include "bridge/transcript/transcript_unit.h"

/// Goes through the units of a snapshot in their order.
class TranscriptIterator {
 public:
  using iterator_category = std::input_iterator_tag;
  using value_type = TranscriptUnit;
  using difference_type = std::ptrdiff_t;
  using pointer = const TranscriptUnit*;
  using reference = const TranscriptUnit&;

  reference operator*() const { return unit_; }
  pointer operator->() const { return &unit_; }
  TranscriptIterator& operator++() {
    if (++unit_.offset_ == unit_.block().size()) unit_ = {unit_.place_ + 1, 0};
    return *this;
  }
  TranscriptIterator& operator--() {
    if (unit_.offset_ == 0) unit_ = {unit_.place_ - 1, (unit_.place_ - 1)->block->size()};
    --unit_.offset_;
    return *this;
  }
  bool operator==(const TranscriptIterator& other) const {
    return unit_.place_ == other.unit_.place_ && unit_.offset_ == other.unit_.offset_;
  }

 private:
  friend class TranscriptSnapshot;
  explicit TranscriptIterator(TranscriptUnit unit) : unit_(unit) {}

  TranscriptUnit unit_;
};

/// The transcript at one moment: an immutable value that all its readers share. A copy is a pointer; any
/// thread may read it. An edit makes a new one, which shares all blocks that the edit didn't touch:
///
///   const ApiTranscriptBlocks reply = co_await engine.getTranscriptBlocks(snapshot.blockIds(), false);
///   const TranscriptSnapshot next = snapshot.updated(reply);
///   const TranscriptSnapshot::Change change = next.changeSince(snapshot);
///
/// Tests and the gallery make one without an engine: see transcript_builder.h.
class TranscriptSnapshot {
 public:
  /// Without units.
  TranscriptSnapshot();

  /// The snapshot that the engine answered with when it was asked with this one's `blockIds()`. Throws
  /// `BridgeError` when the answer belongs to another one.
  TranscriptSnapshot updated(const ApiTranscriptBlocks& reply) const;
  WireList<quint64> blockIds() const;

  /// The engine's version of the edit.
  quint64 version() const { return content_->version; }
  bool isSame(const TranscriptSnapshot& other) const { return content_ == other.content_; }
  bool isEmpty() const { return size() == 0; }
  quint32 size() const { return content_->size; }
  Seconds duration() const { return TranscriptUnit::seconds(content_->frames); }

  // Units. An index must be below size().
  TranscriptUnit operator[](quint32 index) const { return *at(index); }
  TranscriptIterator begin() const { return TranscriptIterator({content_->places.data(), 0}); }
  TranscriptIterator end() const { return at(size()); }
  struct Units {
    TranscriptIterator begin() const { return first; }
    TranscriptIterator end() const { return last; }
    TranscriptIterator first, last;
  };
  /// For `for (const TranscriptUnit& unit : snapshot.units(stretch))`. What lies past the end is left out.
  Units units(UnitRange stretch) const;

  std::optional<quint32> indexOf(quint64 unitId) const;
  /// The unit that is heard at a time; none before the start and past the end.
  std::optional<quint32> indexAt(Seconds time) const;
  /// From the start of the first unit to the end of the last.
  TimeRange timeOf(UnitRange stretch) const;
  /// When the sound is heard here that was heard at this time in an older snapshot. What is left of it
  /// counts; nothing when all of it is gone.
  std::optional<TimeRange> timeNow(const TimeRange& time, const TranscriptSnapshot& older) const;
  /// The same for a moment. One whose sound is gone leads to what follows it.
  Seconds momentNow(Seconds time, const TranscriptSnapshot& older) const;

  /// Consecutive units of one speaker, or of one added sound.
  struct SpeakerRun {
    UnitRange units;
    TimeRange time;
    QString speakerId;       ///< empty: not known
    QString importFilename;  ///< of an added sound
    bool isImported = false;
    bool isMusicLocked = false;  ///< music that hasn't been separated plays under all of it

    bool operator==(const SpeakerRun&) const = default;
  };
  /// All units, in order.
  std::vector<SpeakerRun> speakerRuns() const;

  /// Consecutive units of one speaker run that one pending edit inserts, or deletes.
  struct PendingRun {
    quint64 groupId = 0;
    bool isInsert = false;
    UnitRange units;

    bool operator==(const PendingRun&) const = default;
  };
  std::vector<PendingRun> pendingRuns() const;
  std::vector<PendingRun> pendingRuns(quint64 groupId) const;

  /// Consecutive units under which music plays that hasn't been separated. A pending deletion ends none.
  std::vector<UnitRange> musicRanges() const;
  /// Consecutive units of added sounds, each sound for itself.
  std::vector<UnitRange> importedStretches() const;

  struct Topic {
    QString title;
    quint32 first = 0;  ///< the first of its units that isn't a pending deletion

    bool operator==(const Topic&) const = default;
  };
  /// In the order in which they begin.
  std::vector<Topic> topics() const;

  /// What differs from an older snapshot: `removed` there has given way to `added` here, and all units before
  /// and behind show the same. Places and times behind it may have moved.
  struct Change {
    UnitRange removed;
    UnitRange added;

    bool isEmpty() const { return removed.isEmpty() && added.isEmpty(); }
    bool operator==(const Change&) const = default;
  };
  Change changeSince(const TranscriptSnapshot& older) const;

 private:
  using Place = TranscriptUnit::Place;
  struct Content {
    quint64 version = 0;
    std::vector<Place> places;
    quint32 size = 0;
    quint64 frames = 0;
  };

  explicit TranscriptSnapshot(std::shared_ptr<const Content> content) : content_(std::move(content)) {}
  TranscriptIterator at(quint32 index) const;

  std::shared_ptr<const Content> content_;
};
