/*
 * Keeps a transcript as a list of shared blocks, each with the index and the frame at which it
 * begins. `updated` builds a new list and reuses known blocks by their id; lookups by index or
 * time search the list by halves, while the run queries go through it block by block.
 * `changeSince` compares block pointers before it looks at units, and `timeNow` and `momentNow`
 * use its result to carry times over from an older snapshot. Nothing here alters content once a
 * snapshot holds it.
 */
#include "bridge/transcript/transcript_snapshot.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "bridge/wire/bridge_errors.h"

TranscriptSnapshot::TranscriptSnapshot() {
  // One content for all empty snapshots, so that `isSame` holds between them.
  static const auto empty = std::make_shared<const Content>();
  content_ = empty;
}

TranscriptSnapshot TranscriptSnapshot::updated(const ApiTranscriptBlocks& reply) const {
  std::unordered_map<quint64, std::shared_ptr<const TranscriptBlock>> blocks;
  blocks.reserve(content_->places.size() + size_t(reply.newBlocks.size()));
  // Known blocks go in first, and `emplace` doesn't replace them. Reusing the pointer is what lets
  // `changeSince` skip unchanged blocks.
  for (const Place& place : content_->places) blocks.emplace(place.block->units.blockId, place.block);
  for (const ApiTranscriptBlock& block : reply.newBlocks)
    blocks.emplace(block.blockId, std::make_shared<const TranscriptBlock>(block));

  auto next = std::make_shared<Content>();
  next->version = reply.version;
  next->places.reserve(size_t(reply.blockIds.size()));
  for (const quint64 id : reply.blockIds) {
    const auto block = blocks.find(id);
    // The id is neither among this snapshot's blocks nor among the new ones, so the reply was made
    // for another snapshot.
    if (block == blocks.end()) throw BridgeError(QStringLiteral("A part of the transcript is missing"));
    // The sums so far are where this block begins, so they may grow only afterwards: blocks of 192
    // and 100 units begin at 0 and 192, and the size becomes 292.
    next->places.push_back({block->second, next->size, next->frames});
    next->size += block->second->size();
    next->frames += block->second->heardFrames.back();
  }
  return TranscriptSnapshot(std::move(next));
}

WireList<quint64> TranscriptSnapshot::blockIds() const {
  WireList<quint64> ids;
  ids.reserve(qsizetype(content_->places.size()));
  for (const Place& place : content_->places) ids.append(place.block->units.blockId);
  return ids;
}

TranscriptIterator TranscriptSnapshot::at(quint32 index) const {
  const std::vector<Place>& places = content_->places;
  // The same position that `++` reaches behind the last unit, so that loops up to `end()` stop.
  if (index >= size()) return TranscriptIterator({places.data() + places.size(), 0});
  // The last block that begins at or before the index: with blocks at 0 and 192, index 200 is unit
  // 8 of the second.
  const auto place = std::ranges::upper_bound(places, index, {}, &Place::firstIndex) - 1;
  return TranscriptIterator({&*place, index - place->firstIndex});
}

TranscriptSnapshot::Units TranscriptSnapshot::units(UnitRange stretch) const {
  // A stretch whose end lies before its start becomes empty; otherwise the loop would miss its end
  // and run on.
  return {at(std::min(stretch.first, stretch.end)), at(stretch.end)};
}

// Goes through the ids block by block, so its cost grows with the transcript.
std::optional<quint32> TranscriptSnapshot::indexOf(quint64 unitId) const {
  for (const Place& place : content_->places) {
    const qsizetype unit = place.block->units.unitIds.indexOf(unitId);
    if (unit >= 0) return place.firstIndex + quint32(unit);
  }
  return std::nullopt;
}

std::optional<quint32> TranscriptSnapshot::indexAt(Seconds time) const {
  // Written as a negation so that NaN is turned away, too.
  if (!(time >= Seconds(0) && time < duration())) return std::nullopt;
  const auto frame = quint64(time.count() * 1000 * TranscriptUnit::kFramesPerMillisecond + 0.5);
  const std::vector<Place>& places = content_->places;
  // Rounding to the nearest frame can reach the end even when the time lies just before it.
  if (frame >= content_->frames) return std::nullopt;
  const auto place = std::ranges::upper_bound(places, frame, {}, &Place::firstFrame) - 1;
  // Units without length are passed over: with bounds 0, 14400, 14400, 28800, frame 14400 belongs
  // to unit 2, not to the empty unit 1. The search for the block treats empty blocks the same way.
  const auto next = std::ranges::upper_bound(place->block->heardFrames, frame - place->firstFrame);
  return place->firstIndex + quint32(next - place->block->heardFrames.begin()) - 1;
}

TimeRange TranscriptSnapshot::timeOf(UnitRange stretch) const {
  const auto timeAt = [this](quint32 index) {
    // An end at or past the last unit has no next unit to take its start from.
    return index < size() ? (*this)[index].time().start : duration();
  };
  return {timeAt(stretch.first), timeAt(stretch.end)};
}

std::optional<TimeRange> TranscriptSnapshot::timeNow(const TimeRange& time,
                                                     const TranscriptSnapshot& older) const {
  if (isSame(older)) return time;
  const auto first = time.isEmpty() ? std::nullopt : older.indexAt(time.start);
  if (!first) return std::nullopt;
  // The unit that begins where the time ends isn't in it.
  const quint32 last =
      std::max(*first, older.indexAt(time.end - TranscriptUnit::seconds(1)).value_or(older.size() - 1));

  const Change change = changeSince(older);
  std::unordered_map<quint64, quint32> added;
  // Ids are needed only for units inside the change, so the map stays empty when the time doesn't
  // touch it.
  if (last >= change.removed.first && *first < change.removed.end)
    for (const TranscriptUnit& unit : units(change.added)) added.emplace(unit.id(), unit.index());
  // Where an old unit is heard now: before the change at the same index, inside it wherever its id
  // turned up again, behind it shifted. Nothing when it is gone or takes no time here.
  const auto heardNow = [&](const TranscriptUnit& unit) -> std::optional<TimeRange> {
    quint32 index = unit.index();
    if (change.removed.contains(index)) {
      const auto found = added.find(unit.id());
      if (found == added.end()) return std::nullopt;
      index = found->second;
    } else if (index >= change.removed.end) {
      // The difference may be negative; unsigned wrap-around still gives the right index. With
      // removed 10 to 12 and added 10 to 11, unit 20 becomes 19.
      index += change.added.end - change.removed.end;
    }
    const TimeRange heard = (*this)[index].time();
    return heard.isEmpty() ? std::nullopt : std::optional(heard);
  };

  // Each end stays in its unit, or goes to the next one that is left.
  std::optional<Seconds> start, end;
  for (quint32 i = *first; i <= last && !start; ++i) {
    // A start 0.1 s into a unit that has moved from 2.0 to 5.0 becomes 5.1, but no later than the
    // unit's new end. If that unit is gone, the next one left counts from its beginning.
    if (const auto heard = heardNow(older[i]))
      start = i == *first ? std::min(heard->end, heard->start + (time.start - older[i].time().start))
                          : heard->start;
  }
  // Tests before it decrements, so that the count down can't wrap when the first unit is 0.
  for (quint32 i = last + 1; i-- > *first && !end;) {
    if (const auto heard = heardNow(older[i]))
      end = i == last ? std::min(heard->end, heard->start + (time.end - older[i].time().start)) : heard->end;
  }
  // Units that changed their order can put the end before the start.
  if (!start || !end || *end <= *start) return std::nullopt;
  return TimeRange{*start, *end};
}

Seconds TranscriptSnapshot::momentNow(Seconds time, const TranscriptSnapshot& older) const {
  // Behind the end the distance to it is kept: 10.5 in a transcript of 10 s becomes 12.5 when it
  // now lasts 12 s.
  if (time >= older.duration()) return std::max(Seconds(0), time + duration() - older.duration());
  // Asking for all that follows makes `timeNow` move on to the next sound that is left.
  const auto rest = timeNow({time, older.duration()}, older);
  return rest ? rest->start : std::min(time, duration());
}

std::vector<TranscriptSnapshot::SpeakerRun> TranscriptSnapshot::speakerRuns() const {
  std::vector<SpeakerRun> runs;
  bool hasMusic = false;
  // Closes the run before and opens one that reaches to the end for now, so the last run needs no
  // closing.
  const auto begin = [&](const TranscriptUnit& unit) {
    const Seconds start = unit.time().start;
    if (!runs.empty()) {
      runs.back().units.end = unit.index();
      runs.back().time.end = start;
    }
    runs.push_back({.units = {unit.index(), size()},
                    .time = {start, duration()},
                    .speakerId = unit.speakerId(),
                    .importFilename = unit.importFilename(),
                    .isImported = unit.isImported()});
  };
  for (const Place& place : content_->places) {
    const TranscriptUnit first(&place, 0);
    // A block knows only the run starts within itself, so its first unit is compared with the last
    // unit of the block before.
    const bool continues =
        &place != content_->places.data() && first.belongsTo({&place - 1, (&place - 1)->block->size() - 1});
    if (!continues) begin(first);
    for (const quint32 unit : place.block->runStarts) begin({&place, unit});
    hasMusic |= place.block->hasAny(TranscriptFlag::Music);
  }
  // Without music in any block every run stays unlocked, and the second pass over the units is
  // spared.
  if (!hasMusic) return runs;
  for (SpeakerRun& run : runs) {
    bool isHeard = false, isOutside = false;
    for (const TranscriptUnit& unit : units(run.units)) {
      if (unit.isPendingDelete()) continue;
      isHeard = true;
      isOutside |= !unit.hasMusic();
    }
    // Pending deletions have no say: a run is locked when at least one other unit is left and all
    // of those have music.
    run.isMusicLocked = isHeard && !isOutside;
  }
  return runs;
}

std::vector<TranscriptSnapshot::PendingRun> TranscriptSnapshot::pendingRuns() const {
  std::vector<PendingRun> runs;
  std::optional<TranscriptUnit> last;
  for (const Place& place : content_->places) {
    if (!place.block->hasAny(TranscriptFlag::PendingInsert) &&
        !place.block->hasAny(TranscriptFlag::PendingDelete))
      continue;
    for (quint32 i = 0; i < place.block->size(); ++i) {
      const TranscriptUnit unit(&place, i);
      const auto group = unit.groupId();
      if (!group) continue;
      // `last` isn't reset at ordinary units or skipped blocks; the test for neighbouring indexes
      // ends the run there. A deletion and an insertion of one group make two runs.
      const bool continues = last && last->index() + 1 == unit.index() && last->groupId() == group &&
                             last->isPendingInsert() == unit.isPendingInsert() && last->belongsTo(unit);
      if (!continues) runs.push_back({*group, unit.isPendingInsert(), {unit.index(), unit.index()}});
      runs.back().units.end = unit.index() + 1;
      last = unit;
    }
  }
  return runs;
}

std::vector<TranscriptSnapshot::PendingRun> TranscriptSnapshot::pendingRuns(quint64 groupId) const {
  std::vector<PendingRun> runs = pendingRuns();
  std::erase_if(runs, [=](const PendingRun& run) { return run.groupId != groupId; });
  return runs;
}

std::vector<UnitRange> TranscriptSnapshot::musicRanges() const {
  std::vector<UnitRange> ranges;
  bool isOpen = false;
  for (const Place& place : content_->places) {
    if (!place.block->hasAny(TranscriptFlag::Music)) {
      // A block without music ends the range only if something in it is heard.
      isOpen &= place.block->heardFrames.back() == 0;
      continue;
    }
    for (quint32 i = 0; i < place.block->size(); ++i) {
      const TranscriptUnit unit(&place, i);
      // Leaves the range open: music at 3 and 5 with a pending deletion at 4 gives one range, 3 to
      // 6.
      if (unit.isPendingDelete()) continue;
      if (unit.hasMusic()) {
        if (!isOpen) ranges.push_back({unit.index(), unit.index()});
        ranges.back().end = unit.index() + 1;
      }
      isOpen = unit.hasMusic();
    }
  }
  return ranges;
}

std::vector<UnitRange> TranscriptSnapshot::importedStretches() const {
  std::vector<UnitRange> stretches;
  for (const SpeakerRun& run : speakerRuns()) {
    if (run.isImported) stretches.push_back(run.units);
  }
  return stretches;
}

std::vector<TranscriptSnapshot::Topic> TranscriptSnapshot::topics() const {
  std::vector<Topic> topics;
  std::unordered_set<QString> known;
  for (const Place& place : content_->places) {
    if (place.block->units.topics.isEmpty()) continue;
    // Starts anew for each block, as topic numbers refer to the block's own names. `known`
    // compares the titles across blocks, so a topic that returns isn't listed twice.
    quint16 last = 0;
    for (quint32 i = 0; i < place.block->size(); ++i) {
      const TranscriptUnit unit(&place, i);
      const quint16 topic = place.block->units.topics[i];
      if (topic == last || topic == 0 || unit.isPendingDelete()) continue;
      last = topic;
      if (known.insert(unit.topic()).second) topics.push_back({unit.topic(), unit.index()});
    }
  }
  return topics;
}

TranscriptSnapshot::Change TranscriptSnapshot::changeSince(const TranscriptSnapshot& older) const {
  // Most blocks are shared, from both ends up to the change.
  const std::vector<Place>& before = older.content_->places;
  const std::vector<Place>& after = content_->places;
  const size_t shorter = std::min(before.size(), after.size());
  size_t front = 0;
  while (front < shorter && before[front].block == after[front].block) ++front;
  size_t back = 0;
  // The limit keeps a block that already counted at the front from counting again at the back.
  while (back < shorter - front &&
         before[before.size() - 1 - back].block == after[after.size() - 1 - back].block)
    ++back;
  const auto startOf = [](const Content& content, size_t place) {
    // A place behind the last block stands for the end of the transcript.
    return place < content.places.size() ? content.places[place].firstIndex : content.size;
  };
  Change change = {{startOf(*older.content_, front), startOf(*older.content_, before.size() - back)},
                   {startOf(*content_, front), startOf(*content_, after.size() - back)}};

  TranscriptIterator old = older.at(change.removed.first);
  TranscriptIterator fresh = at(change.added.first);
  // Narrows the change from blocks to units. When one unit is inserted at 50 in a block of 192,
  // this stops at 50 and the loop from the back leaves removed 50 to 50 and added 50 to 51.
  while (!change.removed.isEmpty() && !change.added.isEmpty() && old->showsSame(*fresh)) {
    ++change.removed.first, ++change.added.first;
    ++old, ++fresh;
  }
  old = older.at(change.removed.end);
  fresh = at(change.added.end);
  // Both ranges must still hold a unit, or the same unit would be matched from both sides.
  while (!change.removed.isEmpty() && !change.added.isEmpty() && (--old)->showsSame(*--fresh))
    --change.removed.end, --change.added.end;
  return change;
}
