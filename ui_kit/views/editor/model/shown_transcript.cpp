/*
 * Weaves the removed words of a comparison in among the units of a snapshot, so that one running
 * index covers both. make() works out places, count and segments once; after that stretchAt()
 * leads from a shown index back to its source, and wordsBefore() leads from a unit to its shown
 * index. describe() then lays marks of added words and a dragged deletion over the unit. Copies
 * share one constant Content, and the lazily filled Groups is the only part written later. The
 * lists of removed and added runs must be ordered by place, as they are searched by halves.
 */
#include "ui_kit/views/editor/model/shown_transcript.h"

#include <algorithm>
#include <mutex>
#include <unordered_map>

/// The pending edits of a snapshot. Made by the first reader that asks.
struct ShownTranscript::Groups {
  // What one pending edit covers: its runs of units, in the order pendingRuns() gives them, and
  // what kinds of units they hold.
  struct Group {
    std::vector<UnitRange> units;
    bool hasNewPause = false, hasSpeech = false;
  };

  // The first call sorts all pending runs by group, later ones only look up. They ignore the
  // snapshot then, so a Groups must always be asked with the snapshot it was made for.
  const Group* find(const TranscriptSnapshot& snapshot, GroupId id) {
    std::call_once(made, [&] {
      for (const auto& run : snapshot.pendingRuns()) {
        Group& group = all[{run.groupId}];
        group.units.push_back(run.units);
        for (const TranscriptUnit& unit : snapshot.units(run.units)) {
          // Deleted speech counts too, while a pause counts only when it is inserted. So an edit
          // that shortens a pause and also deletes a word has both flags.
          group.hasSpeech |= !unit.isSilence();
          group.hasNewPause |= unit.isSilence() && run.isInsert;
        }
      }
    });
    // Nothing writes to the map after call_once has returned, so readers on several threads need
    // no lock here, and the pointer stays valid as long as the Groups.
    const auto known = all.find(id);
    return known == all.end() ? nullptr : &known->second;
  }

  std::once_flag made;
  std::unordered_map<GroupId, Group> all;
};

// All that a transcript holds. It is filled before it is shared and is constant from then on,
// which lets copies be compared by pointer first.
struct ShownTranscript::Content {
  TranscriptSnapshot snapshot;
  std::shared_ptr<const TranscriptChanges> changes;
  std::optional<Deletion> deletion;
  // Shown indexes in ascending order, one for each entry of changes->removed at the same position.
  std::vector<int> removedStarts;  // where each run of removed words is shown
  int wordCount = 0;
  // A dragged deletion only marks words and moves none, so withDeletion() goes on sharing these.
  std::shared_ptr<const std::vector<TranscriptSegment>> segments;
  std::shared_ptr<Groups> groups;  // shared by all that show the same snapshot
};

namespace {

Milliseconds milliseconds(Seconds time) { return std::chrono::round<Milliseconds>(time); }

// One shared object for all transcripts without changes, so that differenceFrom() sees by the
// pointer alone that there is nothing to compare.
const std::shared_ptr<const TranscriptChanges>& noChanges() {
  static const auto none = std::make_shared<const TranscriptChanges>();
  return none;
}

/// Some of the units of a speaker's run.
TranscriptSegment segmentOf(const TranscriptSnapshot& snapshot, const TranscriptSnapshot::SpeakerRun& run,
                            qint64 first) {
  TranscriptSegment segment;
  segment.speakerId = run.speakerId;
  // A run that removed words split up gives several segments. Only the first takes the start of
  // the run; a later one starts with its own first unit. All keep the end of the run.
  const bool isBeginning = first == run.units.first;
  segment.start =
      isBeginning ? milliseconds(run.time.start) : Milliseconds(snapshot[quint32(first)].startMs());
  segment.end = milliseconds(run.time.end);
  segment.isImported = run.isImported;
  segment.importFilename = run.importFilename;
  segment.isMusicLocked = run.isMusicLocked;
  return segment;
}

/// Puts removed words among the runs of speakers. They join their own speaker's words beside them.
class Segments {
 public:
  // Walks speaker runs and removed runs side by side, both in order of place. A removed run that
  // stands exactly where one speaker ends and the next begins is left to the next, as `before`
  // must lie below the end.
  Segments(const TranscriptSnapshot& snapshot, const std::vector<TranscriptChanges::Removed>& removed) {
    auto run = removed.begin();
    for (const auto& speaker : snapshot.speakerRuns()) {
      qint64 at = speaker.units.first;
      for (; run != removed.end() && run->before < speaker.units.end; ++run) {
        // Units since the last cut come first. Of two removed runs at the same place the second
        // finds `before` equal to `at`, and so adds no empty segment between them.
        if (run->before > at) add(segmentOf(snapshot, speaker, at), int(run->before - at));
        at = run->before;
        addRemoved(*run);
      }
      if (speaker.units.end > at) add(segmentOf(snapshot, speaker, at), int(speaker.units.end - at));
    }
    // What is left stands behind the last unit, or the snapshot has no speakers at all.
    for (; run != removed.end(); ++run) addRemoved(*run);
  }

  std::vector<TranscriptSegment> take() { return std::move(segments_); }

 private:
  void addRemoved(const TranscriptChanges::Removed& run) {
    // A removed run takes up no time of its own, so it begins and ends where its first word began.
    // It must hold at least one word.
    TranscriptSegment segment;
    segment.speakerId = run.speakerId;
    segment.start = segment.end = run.words.front().start;
    add(std::move(segment), int(run.words.size()));
  }
  void add(TranscriptSegment segment, int count) {
    if (count <= 0) return;
    // Each segment begins where the one before ends, so together they cover the shown words
    // without gaps, which segmentOf() relies on.
    const int start = segments_.empty() ? 0 : segments_.back().words.end;
    // An import stays a segment of its own even between words of the same speaker, since
    // isImport() judges by whole segments.
    const bool joins = !segments_.empty() && !segment.isImported && !segments_.back().isImported &&
                       segment.speakerId == segments_.back().speakerId;
    if (joins) {
      segments_.back().words.end += count;
      // The end of a removed run can lie before the end reached so far, and mustn't pull it back.
      segments_.back().end = std::max(segments_.back().end, segment.end);
      return;
    }
    segment.index = int(segments_.size());
    segment.words = {start, start + count};
    segments_.push_back(std::move(segment));
  }

  std::vector<TranscriptSegment> segments_;
};

/// Something that is shown beside the units, for comparing two versions.
struct Addition {
  qint64 at;
  ChangeId change;
  // Positive for removed words, negative for words marked as added. The sign keeps the two kinds
  // apart in comparisons, and puts a mark ahead of removed words at the same place.
  qint64 count;
  bool operator==(const Addition&) const = default;
};

// Both kinds in one list by place, so that differenceFrom() can strip what is equal from its front
// and its back.
std::vector<Addition> additionsOf(const TranscriptChanges& changes) {
  std::vector<Addition> all;
  for (const auto& run : changes.removed) all.push_back({run.before, run.change(), qint64(run.words.size())});
  for (const auto& added : changes.added)
    all.push_back({added.words.first, added.change, -qint64(added.words.count())});
  std::sort(all.begin(), all.end(), [](const Addition& a, const Addition& b) {
    return std::pair(a.at, a.count) < std::pair(b.at, b.count);
  });
  return all;
}

/// What lies before the next unit that both versions have, from a place on at which they differ.
TranscriptSnapshot::Change differenceAt(const TranscriptSnapshot& older, const TranscriptSnapshot& now,
                                        const TranscriptSnapshot::Change& rest) {
  constexpr quint32 kFarthest = 24;  // An edit of more words than that rarely comes with others.
  // Tries the nearest meeting points first, by the number of units passed over in both versions
  // together. With away = 1 it tries one new unit inserted, then one old unit removed; with away =
  // 2 two inserted, one replaced, two removed. That is 324 pairs at most, so a long rest stays
  // cheap.
  for (quint32 away = 1; away <= kFarthest; ++away) {
    for (quint32 removed = 0; removed <= away; ++removed) {
      const quint32 old = rest.removed.first + removed, fresh = rest.added.first + away - removed;
      if (old < rest.removed.end && fresh < rest.added.end && older[old].showsSame(now[fresh]))
        return {{rest.removed.first, old}, {rest.added.first, fresh}};
    }
  }
  // No meeting point nearby, so the whole rest becomes a single difference, even if equal units
  // lie further on.
  return rest;
}

// Splits the one change between two snapshots into several. Each round cuts off a difference and
// then skips the units that look the same, until nothing is left.
ShownTranscript::Differences differencesOf(const TranscriptSnapshot& older, const TranscriptSnapshot& now) {
  ShownTranscript::Differences differences;
  TranscriptSnapshot::Change rest = now.changeSince(older);
  while (!rest.isEmpty()) {
    const TranscriptSnapshot::Change change = differenceAt(older, now, rest);
    const int start = int(change.added.first);
    // The old end is counted from the new start, as the earlier differences have happened by then.
    // If two words went earlier, an old run 400 to 410 that was removed gives {398, 408, 398}.
    differences.push_back({start, start + int(change.removed.count()), start + int(change.added.count())});
    rest = {{change.removed.end, rest.removed.end}, {change.added.end, rest.added.end}};
    auto old = older.units(rest.removed).begin();
    for (const TranscriptUnit& unit : now.units(rest.added)) {
      // The old side may run out first, so it is checked before `old` is read.
      if (rest.removed.isEmpty() || !old->showsSame(unit)) break;
      ++old, ++rest.removed.first, ++rest.added.first;
    }
  }
  return differences;
}

}  // namespace

// Shares one empty Content, so content_ is never null and default transcripts are equal by
// pointer.
ShownTranscript::ShownTranscript() {
  static const ShownTranscript empty{TranscriptSnapshot()};
  content_ = empty.content_;
}

// A new snapshot needs a new Groups, since a filled one would answer for the units of another.
ShownTranscript::ShownTranscript(TranscriptSnapshot snapshot)
    : content_(make(std::move(snapshot), noChanges(), std::make_shared<Groups>())) {}

// The snapshot stays, so its Groups can be shared. A dragged deletion isn't carried over: call
// this before withDeletion().
ShownTranscript ShownTranscript::withChanges(std::shared_ptr<const TranscriptChanges> changes) const {
  return ShownTranscript(make(content_->snapshot, std::move(changes), content_->groups));
}

// Copies the pointers in Content and replaces any earlier deletion. The range is in state indexes
// and must lie within the snapshot, as wordsOf() looks up both its ends.
ShownTranscript ShownTranscript::withDeletion(GroupId group, UnitRange words) const {
  auto content = std::make_shared<Content>(*content_);
  content->deletion = Deletion{group, words};
  return ShownTranscript(std::move(content));
}

std::shared_ptr<const ShownTranscript::Content> ShownTranscript::make(
    TranscriptSnapshot snapshot, std::shared_ptr<const TranscriptChanges> changes,
    std::shared_ptr<Groups> groups) {
  auto content = std::make_shared<Content>();
  content->wordCount = int(snapshot.size());
  for (const auto& run : changes->removed) {
    // The count so far, less the number of units, is what earlier runs have put in. With 10 units,
    // two words removed before unit 3 and one before unit 5 start at 3 and 5 + 12 - 10 = 7, and 13
    // words are shown.
    content->removedStarts.push_back(int(run.before) + content->wordCount - int(snapshot.size()));
    content->wordCount += int(run.words.size());
  }
  // Has to come before the moves below, which empty the snapshot and the changes it reads.
  content->segments =
      std::make_shared<const std::vector<TranscriptSegment>>(Segments(snapshot, changes->removed).take());
  content->snapshot = std::move(snapshot);
  content->changes = std::move(changes);
  content->groups = std::move(groups);
  return content;
}

const TranscriptSnapshot& ShownTranscript::snapshot() const { return content_->snapshot; }
int ShownTranscript::wordCount() const { return content_->wordCount; }
const std::vector<TranscriptSegment>& ShownTranscript::segments() const { return *content_->segments; }

// Finds the last removed run that starts at or before the index, which must be a shown one. The
// count tells how far the same source goes on, so forEach() searches once for each stretch rather
// than for each word.
ShownTranscript::Stretch ShownTranscript::stretchAt(int index) const {
  const auto& starts = content_->removedStarts;
  const auto next = std::upper_bound(starts.begin(), starts.end(), index);
  const int unitsEnd = next == starts.end() ? wordCount() : *next;
  if (next == starts.begin()) return {nullptr, index, unitsEnd - index};
  const auto& run = content_->changes->removed[next - starts.begin() - 1];
  const int offset = index - *(next - 1);
  const int length = int(run.words.size());
  if (offset < length) return {&run.words[offset], -1, length - offset};
  // Behind a removed run its length is taken off again. With starts 3 and 7, a first run of two
  // words and index 6, the offset is 3, so the unit is 3 + 3 - 2 = 4, with one unit left before
  // the next run.
  return {nullptr, run.before + offset - length, unitsEnd - index};
}

TranscriptWord ShownTranscript::word(int index) const {
  const Stretch stretch = stretchAt(index);
  return stretch.removed ? *stretch.removed : describe(content_->snapshot[quint32(stretch.state)]);
}

// Builds a word from its unit in layers: first the pending edit of the unit, then the mark of an
// added word, then the dragged deletion. Each layer looks at the `edit` the earlier ones left, so
// their order matters.
TranscriptWord ShownTranscript::describe(const TranscriptUnit& unit) const {
  TranscriptWord word;
  word.text = unit.text().toString();
  word.stateIndex = unit.index();
  word.unitId = {unit.id()};
  word.start = Milliseconds(unit.startMs());
  word.end = Milliseconds(unit.endMs());
  word.isSilence = unit.isSilence();
  if (word.isSilence) word.silence = Milliseconds(unit.durationMs());
  if (const auto group = unit.groupId()) word.edit = GroupId{*group};
  if (const auto variant = unit.variantGroupId()) word.variantGroupId = GroupId{*variant};
  word.paragraphStart = unit.startsParagraph();
  word.isPendingInsert = unit.isPendingInsert();
  word.isPendingDelete = unit.isPendingDelete();
  word.hasMusic = unit.hasMusic();
  word.isProcessing = unit.isProcessing();

  if (word.paragraphStart && !content_->changes->removed.empty()) {
    const auto& removed = content_->changes->removed;
    // The step back from here gives the last run at or before the unit. If it stands right before
    // it and has handsParagraphOn set, the unit doesn't start the paragraph.
    const auto behind = std::upper_bound(removed.begin(), removed.end(), word.stateIndex,
                                         [](qint64 state, const auto& run) { return state < run.before; });
    if (behind != removed.begin() && (behind - 1)->before == word.stateIndex)
      word.paragraphStart = !(behind - 1)->handsParagraphOn;
  }
  const auto& added = content_->changes->added;
  // A pending edit wins over a mark, so a unit that has one keeps it.
  if (!added.empty() && !word.edit) {
    const auto mark = std::lower_bound(added.begin(), added.end(), word.stateIndex,
                                       [](const auto& a, qint64 state) { return a.words.end <= state; });
    if (mark != added.end() && mark->words.first <= word.stateIndex) {
      word.edit = mark->change;
      word.isPendingInsert = true;
    }
  }
  if (const auto& deletion = content_->deletion) {
    const bool isInside = word.stateIndex >= deletion->words.first && word.stateIndex < deletion->words.end;
    const bool isOwn = word.edit == EditId(deletion->group);
    // The drag takes in free words and those of its own group, but leaves words of other edits as
    // they are, even inside the range.
    if (isInside && (isOwn || !word.edit)) {
      word.edit = deletion->group;
      word.isPendingDelete = true;
    } else if (isOwn && word.isPendingDelete) {
      // The edit's own deleted words outside the range are given back. Its inserted words aren't
      // pending deletions, and so stay.
      word.edit.reset();
      word.isPendingDelete = false;
    }
  }
  return word;
}

// Runs at the place itself aren't counted. With two words removed before unit 3, wordsBefore(3) is
// 3 and wordsBefore(4) is 6.
int ShownTranscript::wordsBefore(qint64 stateIndex) const {
  int count = int(stateIndex);
  for (const auto& run : content_->changes->removed) {
    if (run.before >= stateIndex) break;
    count += int(run.words.size());
  }
  return count;
}

std::optional<int> ShownTranscript::wordOfState(qint64 stateIndex) const {
  if (stateIndex < 0 || stateIndex >= content_->snapshot.size()) return {};
  // Asking for the next place also counts the words removed right before this unit. In the same
  // example unit 3 is shown at 6 - 1 = 5.
  return wordsBefore(stateIndex + 1) - 1;
}

std::optional<int> ShownTranscript::wordOfUnit(UnitId unit) const {
  const auto state = content_->snapshot.indexOf(unit.value);
  return state ? wordOfState(*state) : std::nullopt;
}

// Finds the first word by its unit, then compares the stretch of the same length word by word. An
// inserted word shifts the rest and so makes the ids differ. Only id, text and pending deletion
// count; a change of music or of the edit alone doesn't matter.
std::optional<WordRange> ShownTranscript::find(WordRange words, const ShownTranscript& older) const {
  if (content_ == older.content_) return words;
  const auto start = words.isEmpty() ? std::nullopt : wordOfUnit(older.word(words.start).unitId);
  if (!start || *start + words.length() > wordCount()) return {};
  std::vector<TranscriptWord> before;
  before.reserve(size_t(words.length()));
  older.forEach(words, [&](const TranscriptWord& word, int) { before.push_back(word); });
  const WordRange now{*start, *start + words.length()};
  bool isSame = true;
  forEach(now, [&](const TranscriptWord& word, int index) {
    const TranscriptWord& was = before[size_t(index - now.start)];
    isSame &=
        word.unitId == was.unitId && word.text == was.text && word.isPendingDelete == was.isPendingDelete;
  });
  return isSame ? std::optional(now) : std::nullopt;
}

// Cuts removed words off both ends, as they have no state index. Those in the middle don't matter,
// since the range runs from first to last unit.
std::optional<UnitRange> ShownTranscript::statesOf(WordRange words) const {
  words = {std::max(words.start, 0), std::min(words.end, wordCount())};
  while (!words.isEmpty() && stretchAt(words.start).removed) ++words.start;
  while (!words.isEmpty() && stretchAt(words.end - 1).removed) --words.end;
  if (words.isEmpty()) return {};
  return UnitRange::through(stretchAt(words.start).state, stretchAt(words.end - 1).state);
}

// For a change, the removed runs come first and the added ones after them, so the result needn't
// be in order of place.
std::vector<WordRange> ShownTranscript::wordsOf(EditId edit) const {
  std::vector<WordRange> found;
  if (const auto* change = std::get_if<ChangeId>(&edit)) {
    for (size_t i = 0; i < content_->removedStarts.size(); ++i)
      if (const auto& run = content_->changes->removed[i]; run.change() == *change)
        found.push_back({content_->removedStarts[i], content_->removedStarts[i] + int(run.words.size())});
    for (const auto& added : content_->changes->added)
      if (added.change == *change)
        found.push_back({*wordOfState(added.words.first), *wordOfState(added.words.last()) + 1});
    return found;
  }
  const GroupId group = std::get<GroupId>(edit);
  // While a deletion is dragged, its range stands in for all that the snapshot has for the group.
  if (content_->deletion && content_->deletion->group == group) {
    const UnitRange words = content_->deletion->words;
    return {{*wordOfState(words.first), *wordOfState(words.last()) + 1}};
  }
  if (const auto* known = content_->groups->find(content_->snapshot, group))
    for (const UnitRange& units : known->units)
      found.push_back({*wordOfState(units.first), *wordOfState(units.last()) + 1});
  return found;
}

bool ShownTranscript::setsOnlyPauses(GroupId group) const {
  const auto* known = content_->groups->find(content_->snapshot, group);
  // A new pause is required, so an edit that only deletes a pause gives false, as does an unknown
  // group.
  return known && known->hasNewPause && !known->hasSpeech;
}

int ShownTranscript::segmentOf(int word) const {
  const auto next =
      std::upper_bound(segments().begin(), segments().end(), word,
                       [](int at, const TranscriptSegment& segment) { return at < segment.words.start; });
  // Gives 0 also when there are no segments, so the result is an index only if there is at least
  // one.
  return std::max(0, int(next - segments().begin()) - 1);
}

bool ShownTranscript::isImport(WordRange words) const {
  if (words.isEmpty()) return false;
  const TranscriptSegment& segment = segments()[segmentOf(words.start)];
  return segment.isImported && words.end <= segment.words.end;
}

// Gathers all that looks different into one stretch, first in places among the units and only at
// the end in shown words. `start` counts places from the front and `tail` those untouched at the
// back, so both hold for either version. If units 4 and 5 of 10 are new, start is 4 and tail 11 -
// 6 = 5; an older version of 9 units then ends its part at 10 - 5 = 5.
ShownTranscript::Difference ShownTranscript::differenceFrom(const ShownTranscript& older) const {
  const Content& before = *older.content_;
  const Content& now = *content_;
  if (&before == &now) return {};
  const auto change = now.snapshot.changeSince(before.snapshot);
  qint64 start = change.added.first;
  // Counted from the end, which lies one place behind the last unit: removed words may stand there.
  qint64 tail = change.isEmpty() ? qint64(now.snapshot.size()) + 1 - start
                                 : qint64(now.snapshot.size()) + 1 - change.added.end;
  bool isSame = change.isEmpty();
  // Widens the stretch to take in the places from first to last, both included. While nothing
  // differs yet, start and tail mean nothing and are replaced instead.
  const auto include = [&](const Content& content, qint64 first, qint64 last) {
    const qint64 places = qint64(content.snapshot.size()) + 1;
    start = isSame ? first : std::min(start, first);
    tail = isSame ? places - last - 1 : std::min(tail, places - last - 1);
    isSame = false;
  };

  if (before.changes != now.changes) {
    const auto old = additionsOf(*before.changes);
    const auto fresh = additionsOf(*now.changes);
    const size_t shorter = std::min(old.size(), fresh.size());
    size_t front = 0;
    while (front < shorter && old[front] == fresh[front]) ++front;
    size_t back = 0;
    // Additions behind a change of the units have shifted with them, so they are compared from the
    // back with this shift.
    const qint64 moved = qint64(now.snapshot.size()) - qint64(before.snapshot.size());
    const auto isMoved = [&](Addition a, const Addition& b) {
      a.at += moved;
      return a == b;
    };
    while (back < shorter - front && isMoved(old[old.size() - 1 - back], fresh[fresh.size() - 1 - back]))
      ++back;
    const auto includeAll = [&](const Content& content, const std::vector<Addition>& all) {
      // Removed words take up just the place they stand at, whereas a mark covers its units: a
      // count of -3 reaches from `at` to at + 2.
      for (size_t i = front; i + back < all.size(); ++i)
        include(content, all[i].at, all[i].at + std::max<qint64>(0, -all[i].count - 1));
    };
    includeAll(before, old);
    includeAll(now, fresh);
  }
  // An equal range can cover other units once the snapshot has changed, so the deletion is
  // compared anew. The group's own units are included as well, for describe() gives back those
  // outside the range.
  if (before.deletion != now.deletion || !now.snapshot.isSame(before.snapshot)) {
    for (const Content* content : {&before, &now}) {
      if (!content->deletion) continue;
      include(*content, content->deletion->words.first, content->deletion->words.last());
      for (const Content* own : {&before, &now})
        if (const auto* group = own->groups->find(own->snapshot, content->deletion->group))
          for (const UnitRange& units : group->units) include(*own, units.first, units.last());
    }
  }
  if (isSame) return {};
  const auto end = [&](const ShownTranscript& transcript) {
    // The two sides can overlap, for instance where a word was removed beside an equal one, so the
    // end is kept from falling before the start.
    const qint64 place = std::max(start, qint64(transcript.content_->snapshot.size()) + 1 - tail);
    return place > transcript.content_->snapshot.size() ? transcript.wordCount()
                                                        : transcript.wordsBefore(place);
  };
  // Nothing differs before `start`, so this index holds for both versions.
  const int first = wordsBefore(start);
  return {first, std::max(first, end(older)), std::max(first, end(*this))};
}

ShownTranscript::Differences ShownTranscript::differencesFrom(const ShownTranscript& older) const {
  const auto isPlain = [](const Content& content) { return content.changes->isEmpty() && !content.deletion; };
  // differencesOf() compares units alone and takes their indexes for shown ones. That holds only
  // without removed words, marks and a dragged deletion; otherwise one covering difference has to
  // do.
  if (!isPlain(*older.content_) || !isPlain(*content_)) {
    const Difference difference = differenceFrom(older);
    return difference.isEmpty() ? Differences() : Differences{difference};
  }
  return differencesOf(older.snapshot(), snapshot());
}
