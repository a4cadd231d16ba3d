/*
 * Keeps the compositions of a material and applies every kind of edit to their unit lists. A
 * committed edit calls begin(), builds a new list and hands it to commit(); a proposal marks units
 * with a group and goes straight to record(), until settled() accepts or rejects it. record()
 * stores the present list and mix as a step before it puts the new list in place. The first
 * committed change to the raw composition, unless it discards proposals, moves what was there into
 * a new one. Corrections of word times and music marks are no steps: they go through the lists of
 * the compositions and histories alike.
 */
#include "engine/edit/editor.h"

#include <atomic>
#include <chrono>
#include <ranges>
#include <set>
#include <unordered_set>

#include "bridge/wire/engine_failures.h"
#include "engine/edit/seam.h"
#include "engine/edit/sound/music_edges.h"
#include "engine/edit/sound/part_shares.h"
#include "engine/edit/unit_search.h"
#include "engine/edit/words/text_replacement.h"
#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr uint64_t kLongestSilence = 24ull * 3600 * 1000;

int64_t now() {
  using namespace std::chrono;
  return duration_cast<seconds>(system_clock::now().time_since_epoch()).count();
}

// The limit is checked before the product is narrowed to 32 bits. With 48 frames to the
// millisecond, 24 hours would be 4,147,200,000 frames, which still fits.
uint32_t silenceFrames(uint64_t milliseconds) {
  if (milliseconds > kLongestSilence) throw EngineError("The silence is too long");
  return uint32_t(milliseconds * kFramesPerMillisecond);
}

/// The silence with another length, in as many parts as it takes to leave what is heard there.
std::vector<Unit> resized(Unit silence, uint32_t frames, std::span<const Editor::Audible> heard) {
  uint64_t loud = 0;
  for (const auto& [start, end] : heard) loud += end - start;
  // With nothing heard in it, or when it grows, the silence stays one unit and just gets the new
  // length. A length of 0 gives no unit at all.
  if (loud == 0 || frames >= silence.frames) {
    silence.frames = frames;
    return frames == 0 ? std::vector<Unit>() : std::vector{silence};
  }
  // The quiet parts share what remains beside the heard ones in proportion. A silence of 1000
  // frames with 300 heard, resized to 500, leaves 200 for 700 quiet frames: a part of 350 becomes
  // 100. When no more than the heard frames are asked for, the quiet parts vanish and the heard
  // ones stay whole.
  const uint64_t quiet = silence.frames - loud, left = frames > loud ? frames - loud : 0;
  std::vector<Unit> parts;
  const auto shorten = [&](uint32_t from, uint32_t to) {
    for (Unit part : partsOf(silence, from, to - from)) {
      part.frames = uint32_t(part.frames * left / quiet);
      if (part.frames > 0) parts.push_back(part);
    }
  };
  uint32_t behind = 0;
  // The heard stretches must be in order, apart from each other and within the silence, as each
  // quiet part reaches from the end of one to the start of the next.
  for (const auto& [start, end] : heard) {
    shorten(behind, start);
    std::ranges::copy(partsOf(silence, start, end - start), std::back_inserter(parts));
    behind = end;
  }
  shorten(behind, silence.frames);
  return parts;
}

// Accepting keeps pending inserts and drops pending deletes; rejecting does the reverse. The flag
// is read before settle() changes the unit.
auto settling(bool accept) {
  return [accept](Unit& unit) {
    const bool stays = unit.is(kPendingInsert) == accept;
    unit.settle();
    return stays ? EditList::Change::Replace : EditList::Change::Drop;
  };
}

/// What a cut leaves of a unit: so much of its beginning and of its end. A word stays one, with the sound on
/// both sides of the cut, while more of it is heard than not; else that is a pause.
std::vector<Unit> restsOf(const Unit& unit, uint32_t head, uint32_t tail, Material& material) {
  std::vector<Unit> rests = partsOf(unit, 0, head);
  std::ranges::copy(partsOf(unit, unit.frames - tail, tail), back_inserter(rests));
  if (rests.empty()) return rests;
  const bool isWord = !unit.is(kSilence) && !unit.is(kImported);
  // Measured against the length the word was born with, so that several cuts add up. Of 1000 born
  // frames, 300 in front and 200 behind are just enough to stay a word. If a later cut leaves 400,
  // the rest becomes a pause.
  if (isWord && 2 * (uint64_t(head) + tail) >= material.bornUnit(unit.id).value_or(unit).frames)
    return {withSoundOf(rests, unit)};
  // Two rests can't share an id, so the second gets a unit of its own. Rests of a word get new
  // ones in any case: the old id belongs to the word, while they are pauses now. The second rest
  // begins no paragraph, as the first stands before it.
  for (size_t i = 0; i < rests.size(); ++i) {
    if (i > 0) rests[i].beginParagraph(false);
    if (isWord) {
      rests[i].text = rests[i].recordedFrames();
      rests[i].set(kSilence, true);
    }
    if (isWord || i > 0) rests[i] = material.addUnit(rests[i]);
  }
  return rests;
}

/// The list with all the sound of a range changed by change(sound): changeSound().
template <class Change>
EditList withSound(const EditList& list, Editor::Range range, Change change) {
  // Comparing each unit with its former self lets a change without effect return the very same
  // list, by which commit() and setGain() know that there is nothing to record.
  return list.changeRange(uint32_t(range.first), uint32_t(range.last) + 1, [&](Unit& unit) {
    const Unit before = unit;
    changeSound(unit, change);
    return unit == before ? EditList::Change::Keep : EditList::Change::Replace;
  });
}

EditList withParagraphStart(const EditList& list, uint32_t index, bool isStart) {
  return list.changeRange(index, index + 1, [=](Unit& unit) {
    if (unit.is(kParagraphStart) == isStart) return EditList::Change::Keep;
    unit.beginParagraph(isStart);
    return EditList::Change::Replace;
  });
}

/// Where a paragraph begins at a place: with the word that stands there, or with the pause before it.
std::optional<uint32_t> paragraphAt(const EditList& list, uint32_t place) {
  // Looks past pauses without a mark, but stops at the first other unit. For a pause and then a
  // marked word the word's index is returned; for a pause and then an unmarked word, nothing.
  for (; place < list.size(); ++place) {
    if (list[place].is(kParagraphStart)) return place;
    if (!list[place].is(kSilence)) break;
  }
  return std::nullopt;
}

/// Before units are taken out: a paragraph that loses its first one begins with what stands there then,
/// unless only a pause is left of it. isTaken(unit, index) is asked for the leaves that mayHoldSome(entry).
template <class MayHoldSome, class IsTaken>
EditList withParagraphsHandedOn(const EditList& list, MayHoldSome mayHoldSome, IsTaken isTaken) {
  // Units whose paragraph state changes, in both directions: those that get the mark of one taken
  // out, and those that give theirs up to a pause before them.
  std::set<uint32_t> marks;  // that change
  bool isInRun = false;
  bool isMarkFree = false;
  struct Heir {
    uint32_t at;
    uint16_t speaker;
  };
  std::optional<Heir> heir;  // a pause: it may be all that is left of its paragraph
  for (const EditList::Entry& entry : list.entries()) {
    const bool mayHold = mayHoldSome(entry);
    if (!mayHold) isInRun = false;
    // Leaves are skipped while nothing in them can be taken and no question is open. A free mark
    // or an undecided pause is carried on into the next leaves, whether these hold taken units or
    // not.
    if (!mayHold && !isMarkFree && !heir) continue;
    uint32_t index = entry.firstIndex;
    for (const Unit& unit : entry.leaf->units) {
      const uint32_t at = index++;
      if (mayHold && isTaken(unit, at)) {
        // A mark becomes free only if no word was taken before it in the same run. Taking just the
        // first words of a paragraph hands its mark on, while a run that begins with words of the
        // paragraph before joins the two, and the mark in its midst is gone.
        isMarkFree |= !isInRun && unit.is(kParagraphStart);
        isInRun |= !unit.is(kSilence);
        continue;
      }
      isInRun = false;
      // The pause that got the mark now begins the paragraph, so a following start by the same
      // speaker gives its own up and both become one.
      if (heir && unit.is(kParagraphStart) && unit.speaker == heir->speaker) marks.insert(at);
      if (std::exchange(isMarkFree, false) && !unit.is(kParagraphStart)) {
        marks.insert(at);
        if (unit.is(kSilence)) heir = {at, unit.speaker};
      }
      if (!heir || unit.is(kSilence)) continue;
      // The next word left is by another speaker, so the pause is all that is left of its turn and
      // doesn't get the mark after all. The end of the list is treated the same way below.
      if (unit.speaker != heir->speaker) marks.erase(heir->at);
      heir.reset();
    }
  }
  if (heir) marks.erase(heir->at);
  if (marks.empty()) return list;
  uint32_t index = *marks.begin();
  // changeRange() calls this for each unit of the range in order, so the counter, which starts at
  // the first mark, names the place of the unit. It has to advance on every call, also for units
  // that are kept.
  return list.changeRange(index, *marks.rbegin() + 1, [&](Unit& unit) {
    if (!marks.contains(index++)) return EditList::Change::Keep;
    unit.handParagraphOn();
    return EditList::Change::Replace;
  });
}

// The same for one unbroken range; `last` is still part of it. If `first` is beyond `last`, no
// unit counts as taken.
EditList withParagraphsHandedOn(const EditList& list, uint32_t first, uint32_t last) {
  return withParagraphsHandedOn(
      list,
      [=](const EditList::Entry& entry) {
        return entry.firstIndex <= last && entry.firstIndex + entry.leaf->units.size() > first;
      },
      [=](const Unit&, uint32_t index) { return index >= first && index <= last; });
}

/// With the pauses beside some words that would be all that is left of a turn.
Editor::Range withPausesOfTurn(const EditList& list, Editor::Range range) {
  const auto isPause = [&](uint64_t index) { return list[uint32_t(index)].is(kSilence); };
  const auto all = std::views::iota(range.first, range.last + 1);
  // Somebody who takes out nothing but pauses means just these, so the range isn't widened.
  if (std::ranges::all_of(all, isPause)) return range;
  uint64_t first = range.first, end = range.last + 1;
  while (first > 0 && isPause(first - 1)) --first;
  while (end < list.size() && isPause(end)) ++end;
  // A pause goes along when the nearest units that aren't pauses, on both sides of the range, have
  // other speakers or don't exist. If speaker 2 has a word and a pause between words of speaker 1,
  // taking the word takes the pause. For `first` 0 the subtraction wraps to a huge index, which
  // counts as no unit.
  const auto isAlone = [&](uint64_t pause) {
    const auto isOfAnother = [&](uint64_t word) {
      return word >= list.size() || list[uint32_t(word)].speaker != list[uint32_t(pause)].speaker;
    };
    return isOfAnother(first - 1) && isOfAnother(end);
  };
  while (range.first > first && isAlone(range.first - 1)) --range.first;
  while (range.last + 1 < end && isAlone(range.last + 1)) ++range.last;
  return range;
}

}  // namespace

PartClip clipOf(const Snapshot& edit, const QString& id) {
  const auto clips = isNoiseClip(id) ? noiseClipsOf(edit.list, edit.mix->levels)
                                     : musicClipsOf(edit.list, *edit.parts, edit.mix->levels);
  const auto clip = std::ranges::find(clips, id, &PartClip::id);
  // failWithoutClip() must not return, as the iterator is dereferenced right after it.
  if (clip == clips.end()) failWithoutClip(id);
  return *clip;
}

Editor::Editor(std::shared_ptr<Material> material, EditList original) {
  state_.material = std::move(material);
  state_.compositions.push_back({.id = kRaw, .createdAt = now(), .list = original});
  state_.original = std::move(original);
  histories_[kRaw];
}

Editor::Editor(EditorState state) : state_(std::move(state)) {
  for (const Composition& composition : state_.compositions) {
    // The source number divided by kMostSounds tells which copy a sound is. New numbers have to
    // begin above those found in the lists, or a later copy would share its levels with an
    // existing one.
    composition.list.forEach(0, composition.list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
      for (const Unit& sound : unit.sounds())
        nextCopy_ = std::max(nextCopy_, copyAfter(sound.source / kMostSounds));
    });
  }
  for (const Composition& composition : state_.compositions) histories_[composition.id];
  activeIndex_ = indexOfComposition(state_.active);
}

// The upper 32 bits number the editors and the lower ones are left for counting changes, so
// versions counted up from two of these values don't meet within the first 2^32 changes. The
// counter is atomic because editors may be made on several threads.
uint64_t Editor::firstVersion() {
  static std::atomic<uint64_t> editors = 0;
  return ++editors << 32;
}

Snapshot Editor::snapshot() const { return snapshotOf(state_.active); }

Snapshot Editor::snapshotOf(uint64_t id) const {
  const Composition& composition = state_.compositions[indexOfComposition(id)];
  // The version counts changes of the whole editor, so it also grows when another composition was
  // edited.
  return {composition.list, state_.material, composition.mix, composition.id,
          version_,         state_.breaths,  state_.parts,    state_.original};
}

size_t Editor::indexOfComposition(uint64_t id) const {
  for (size_t i = 0; i < state_.compositions.size(); ++i) {
    if (state_.compositions[i].id == id) return i;
  }
  throw EngineError("There is no composition " + std::to_string(id));
}

Editor::Range Editor::checked(Range range) const {
  // Checking the end is enough for both: a start that isn't beyond it lies in the list, too.
  list().checked(range.last);
  if (range.first > range.last) throw EngineError("The range ends before it begins");
  return range;
}

// How an edit takes effect.

const EditList& Editor::begin(uint64_t composition) {
  // Once the raw composition has been separated, a caller may still name it and means the one made
  // from it, as long as that is active. Any other composition is activated first, so edits always
  // work on the active list. The reference is to that list itself: use it before commit() replaces
  // it.
  const bool isMeantForActive =
      composition == state_.active || (composition == kRaw && madeFromRaw_ == state_.active);
  if (!isMeantForActive) activate(composition);
  return list();
}

Editor::Committed Editor::commit(uint64_t composition, StepKind kind, EditList next, uint64_t count) {
  // An edit without effect is recognised by the list being the same object, not by comparing
  // units. It makes no step and doesn't separate the raw composition.
  const bool isChanged = !next.isSame(list());
  if (isChanged) {
    // Discarding proposals may happen in the raw composition itself; other kinds of edit first
    // move its contents to a new one.
    if (kind != StepKind::DiscardEdits) separateFromRaw();
    record(kind, std::move(next), count);
  }
  // Tells the caller where the edit ended up if not in the composition it named: an edit of the
  // raw one that was separated into composition 3 returns 3.
  return {isChanged, state_.active == composition ? std::nullopt : std::optional<uint64_t>(state_.active)};
}

void Editor::record(StepKind kind, EditList next, uint64_t count, uint32_t series) {
  if (compound_ != 0) series = compound_;
  // The order matters: the step takes the list and mix as they still are, then the seams and the
  // music compare the present list with the next one. Only after that may the list be replaced.
  // While a compound is open, its series overrides the one passed in.
  histories_[state_.active].record({nextStep_++, kind, uint32_t(count), series, current()},
                                   beforeOlder_.has_value());
  histories_[state_.active].seams.record(list(), next, state_.original);
  moveMusic(next);
  activeForChange().list = std::move(next);
  ++version_;
}

/// Before the list of the active composition is replaced: added music follows its words.
void Editor::moveMusic(const EditList& next) {
  if (active().mix->music.empty()) return;
  editMix(activeForChange().mix, [&](Mix& mix) { followWords(mix.music, list(), next); });
}

/// What was proposed in the raw composition, and its history, move into a new one.
void Editor::separateFromRaw() {
  if (state_.active != kRaw) return;
  // A copy, as the raw list is reset below and add() may move the compositions in memory. It holds
  // the mix from before its music is moved back to the places in the original.
  const Composition raw = active();
  History history = std::exchange(histories_[kRaw], {});
  moveMusic(state_.original);
  activeForChange().list = state_.original;
  add({.list = raw.list, .mix = raw.mix}, true);
  // The steps go along, so undo still works in the new composition, and the raw one begins again
  // with an empty history. add() has already made the new composition active here.
  histories_[state_.active] = std::move(history);
  madeFromRaw_ = state_.active;
}

uint64_t Editor::add(Composition composition, bool activate) {
  composition.id = state_.nextComposition++;
  composition.createdAt = now();
  histories_[composition.id];
  // This may move the other compositions in memory: no reference to one of them survives it.
  state_.compositions.push_back(std::move(composition));
  const uint32_t id = state_.compositions.back().id;
  if (activate) {
    // The id and the index of the active composition have to change together, as lookups use
    // either.
    state_.active = id;
    activeIndex_ = state_.compositions.size() - 1;
  }
  ++version_;
  return id;
}

uint32_t Editor::newGroup(const QString& tool) {
  auto& tools = state_.groupTools;
  // Only the first group of a row by the same tool gets an entry. If groups 5 to 7 come from one
  // tool and 8 from another, the keys are 5 and 8, and pendingGroups() finds the tool of 7 at the
  // last key not above it.
  if (tools.empty() || tools.rbegin()->second != tool) tools[state_.nextGroup] = tool;
  return state_.nextGroup++;
}

Editor::NewSilence Editor::newSilence(uint64_t after, uint64_t milliseconds) {
  // A place past the end means the end. The largest 64-bit number wraps to 0 and so means the very
  // beginning, where there is no unit whose speaker the silence could take, and it gets number 0.
  const auto index = uint32_t(std::min<uint64_t>(after + 1, list().size()));
  const uint16_t speaker = index > 0 ? list()[index - 1].speaker : 0;
  return {index, state_.material->addUnit(
                     {.frames = silenceFrames(milliseconds), .speaker = speaker, .flags = kSilence})};
}

/// The units to put into an edit whose other units are `rest`. A unit that is still there is copied; one that
/// was taken out comes back as it was then, or as it was recorded.
EditList Editor::unitsFor(std::span<const uint64_t> unitIds, const EditList& rest, bool asRecorded) {
  UnitSearch here(unitIds), elsewhere(unitIds);
  if (!asRecorded) {
    here.lookIn(list());
    for (const Composition& composition : state_.compositions) elsewhere.lookIn(composition.list);
  }
  const auto lastForm = [&](uint64_t id) {
    // The form in the present list comes first, then the one it had when it was taken out here,
    // then one from any composition. With `asRecorded` no list has been searched and the history
    // isn't asked, which leaves the born unit.
    const Unit* const present = here.find(id);
    const Seams::Taken* const gone = asRecorded ? nullptr : history().seams.taken(id);
    return present != nullptr ? present : gone != nullptr ? &gone->unit : elsewhere.find(id);
  };
  UnitSearch taken(unitIds);
  taken.lookIn(rest);

  std::vector<Unit> units;
  units.reserve(unitIds.size());
  for (const uint64_t id : unitIds) {
    const auto born = state_.material->bornUnit(id);
    if (!born) throw EngineError("There is no unit " + std::to_string(id));
    const Unit* const known = lastForm(id);
    units.push_back(known != nullptr ? *known : *born);
    // A unit may be copied from a pending group, but what is put in here isn't part of that
    // proposal.
    units.back().settle();
  }
  const HeardSounds heard(rest, units);
  std::vector<Copy> copies;
  std::unordered_map<uint32_t, uint32_t> timesPlaced;
  std::map<std::pair<uint32_t, uint32_t>, uint32_t> numbers;  // what shared no place before shares none now
  for (Unit& unit : units) {
    const uint32_t times = timesPlaced[unit.id]++;
    // Of the ids 7, 7, with 7 missing from the rest, the first keeps its id and the second gets a
    // new one. If the rest already has 7, both get new ones.
    const bool isTaken = times > 0 || taken.find(unit.id) != nullptr;
    if (unit.source != 0 && (isTaken || heard.contains(unit))) {
      changeSound(unit, [&, times](Unit& sound) {
        if (sound.source == 0) return;
        const Unit original = sound;
        // Sounds of the same earlier copy that are placed for the same time share one new number.
        // Pasting 7, 8, 7, 8 gives one number to each round, not to each word, so neighbours stay
        // parts of the same copy.
        const auto [number, isNew] = numbers.try_emplace({original.source / kMostSounds, times}, nextCopy_);
        if (isNew) nextCopy_ = copyAfter(nextCopy_);
        sound.source = copyOf(sound.source, number->second);
        copies.push_back({original, sound});
      });
    }
    // Added after its sounds have their new numbers, so that the material knows the unit with the
    // copy's sound. A unit that merely shares its sound with another one keeps its id.
    if (isTaken) unit = state_.material->addUnit(unit);
  }
  copyLevels(copies);
  return EditList::of(units);
}

/// A copy is as loud as what it was made of, until somebody changes one of them.
void Editor::copyLevels(std::span<const Copy> copies) {
  const Mix& now = *active().mix;
  const bool hasLevels =
      !now.levels.noise.isEmpty() || !now.levels.music.isEmpty() || !now.levels.speech.isEmpty();
  // Without levels or treatments there is nothing to carry over, and the mix is left alone.
  if (copies.empty() || (!hasLevels && now.breaths->treatments.empty())) return;
  editMix(activeForChange().mix, [&](Mix& mix) {
    BreathMix breaths = *mix.breaths;
    for (const auto& [original, copy] : copies) {
      const PlaceRange from = soundOf(original), to = soundOf(copy);
      for (auto* const levels : {&mix.levels.noise, &mix.levels.music, &mix.levels.speech}) {
        const auto own = levels->in(from);
        // Copied out first, because clearing and setting below change the container that the range
        // looks into.
        const std::vector copied(own.begin(), own.end());
        levels->clear(to);
        for (const auto& level : copied) {
          // Cut to the original's sound and moved to the copy's. A level at 100 to 200, with the
          // original at 150 to 300 and the copy from 5000 on, lands at 5000 to 5050.
          const PlaceRange range = level.range.within(from);
          levels->set({range.start - from.start + to.start, range.end - from.start + to.start}, level.value);
        }
      }
      auto& treatments = breaths.treatments;
      const auto first = [&](const Unit& unit) {
        return treatments.lower_bound({unit.source, unit.soundStart()});
      };
      const auto end = [&](const Unit& unit) {
        return treatments.lower_bound({unit.source, unit.soundEnd()});
      };
      // Treatments are keyed by source and start frame. The copy's range is emptied first, then
      // filled with those of the original; just the source number differs, the frame stays.
      treatments.erase(first(copy), end(copy));
      const std::map treated(first(original), end(original));
      for (const auto& [key, treatment] : treated) treatments[{copy.source, key.second}] = treatment;
    }
    if (breaths != *mix.breaths) mix.breaths = std::make_shared<const BreathMix>(std::move(breaths));
  });
}

// Committed edits.

Editor::Committed Editor::erase(uint64_t composition, Range range) {
  const EditList& list = begin(composition);
  // The range may grow by pauses here, and the count of the step includes them. Paragraph marks
  // are handed on while the units still stand, which leaves the indices as they are.
  const auto [first, last] = withPausesOfTurn(list, checked(range));
  const EditList next = withParagraphsHandedOn(list, uint32_t(first), uint32_t(last));
  return commit(composition, StepKind::Delete, next.erase(uint32_t(first), uint32_t(last) + 1),
                last - first + 1);
}

Editor::Committed Editor::cutTime(uint64_t composition, double startSeconds, double endSeconds) {
  EditList list = begin(composition);
  const uint64_t start = frameAt(startSeconds);
  const uint64_t end = std::min(frameAt(endSeconds), list.frames());
  // An empty cut still goes through commit(): the same list makes no step, but the caller gets the
  // usual answer.
  if (start >= end) return commit(composition, StepKind::Delete, list, 0);
  const uint32_t first = list.indexAt(start).value();
  const uint32_t last = list.indexAt(end - 1).value();

  // What is left of the units at both ends of the cut.
  const auto before = uint32_t(start - list.frameOf(first));
  // If a unit begins at 100 and has 50 frames, a cut from 120 to 140 leaves 20 before and 10
  // after. With a single unit both rests come from the same call; with several, the first gives
  // its beginning and the last its end.
  const auto after = uint32_t(list.frameOf(last) + list[last].frames - end);
  std::vector<Unit> rests = restsOf(list[first], before, first == last ? after : 0, *state_.material);
  // Who cuts from inside a word across a paragraph's border joins the two.
  const bool startsInWord = before > 0 && !rests.front().is(kSilence);
  // Units of which something is left aren't counted as taken, so the range shrinks by one at each
  // such end. Nothing has to be handed on when a single unit keeps its end.
  if (!startsInWord && (after == 0 || last > first))
    list = withParagraphsHandedOn(list, before > 0 ? first + 1 : first, after > 0 ? last - 1 : last);
  // Taken from the list as it is now: the last unit may just have been given the mark of a
  // paragraph whose beginning was cut.
  if (last > first) std::ranges::copy(restsOf(list[last], 0, after, *state_.material), back_inserter(rests));
  return commit(composition, StepKind::Delete, list.splice(first, last + 1, EditList::of(rests)),
                last - first + 1);
}

Editor::Committed Editor::replaceWithUnits(uint64_t composition, Range range,
                                           std::span<const uint64_t> unitIds) {
  const EditList& list = begin(composition);
  const auto [first, last] = checked(range);
  // The copies are made against the list without the range, so a unit of the range can be put back
  // under its own id and with its own sound.
  const EditList rest = list.erase(uint32_t(first), uint32_t(last) + 1);
  EditList next = rest.insert(uint32_t(first), unitsFor(unitIds, rest));
  // What stands in the place of a paragraph's first word begins it now.
  const auto before = paragraphAt(list, uint32_t(first));
  // The index check covers a replacement by nothing at the end of the list, where no unit is left
  // to take the mark.
  if (before && before <= last && first < next.size()) next = withParagraphStart(next, uint32_t(first), true);
  return commit(composition, StepKind::Paste, next, unitIds.size());
}

Editor::Committed Editor::resetRange(uint64_t composition, Range range, std::span<const uint64_t> unitIds) {
  const EditList& list = begin(composition);
  const auto [first, last] = checked(range);
  bool hasPending = false;
  list.forEach(uint32_t(first), uint32_t(last) + 1,
               [&](const Unit& unit, uint32_t, uint64_t) { hasPending |= unit.group != 0; });
  // Refused before anything changes: the units put in are settled, so the proposal would lose a
  // part of itself.
  if (hasPending) throw EngineError("The range has pending edits");
  const EditList rest = list.erase(uint32_t(first), uint32_t(last) + 1);
  return commit(composition, StepKind::Replace, rest.insert(uint32_t(first), unitsFor(unitIds, rest, true)),
                unitIds.size());
}

Editor::Committed Editor::put(uint64_t composition, const EditList& list, uint64_t at, EditList units) {
  const auto index = uint32_t(std::min<uint64_t>(at, list.size()));
  // Stays true only if there is a unit before the place and everything put in is a pause. At the
  // very beginning there is nobody whose speaker the pauses could take.
  bool isPause = index > 0;
  units.forEach(0, units.size(), [&](const Unit& unit, uint32_t, uint64_t) { isPause &= unit.is(kSilence); });
  if (isPause)  // It goes on with whoever speaks before it: alone it is no paragraph.
    units = units.changeRange(0, units.size(), [speaker = list[index - 1].speaker](Unit& unit) {
      changeSound(unit, [=](Unit& sound) { sound.speaker = speaker; });
      unit.beginParagraph(false);
      return EditList::Change::Replace;
    });
  EditList next = list.insert(index, units);
  if (paragraphAt(units, 0) && paragraphAt(list, index))
    next = withParagraphsBack(next, index, index + units.size(), state_.original, history().seams);
  return commit(composition, StepKind::Paste, next, units.size());
}

Editor::Committed Editor::restoreWords(uint64_t composition, std::span<const uint64_t> words, uint64_t first,
                                       uint64_t end) {
  EditList next = begin(composition);
  const auto at = uint32_t(std::min<uint64_t>(first, next.size()));
  // The end is held between the start and the size, so a reversed range becomes empty and the
  // difference below can't wrap.
  const auto behind = uint32_t(std::clamp<uint64_t>(end, at, next.size()));
  if (behind > at) next = withParagraphsHandedOn(next, at, behind - 1);
  next = healed(next, at, behind, words, state_.original, history().seams,
                [this](std::span<const uint64_t> ids, const EditList& rest) { return unitsFor(ids, rest); });
  // With no words to bring back, the edit only takes out what stands in the range, and it is
  // recorded as a deletion.
  return words.empty() ? commit(composition, StepKind::Delete, next, behind - at)
                       : commit(composition, StepKind::Paste, next, words.size());
}

Editor::Committed Editor::copyUnits(uint64_t composition, std::span<const uint64_t> unitIds, uint64_t after) {
  const EditList& list = begin(composition);
  // The whole list counts as the rest here, so an id that is present gets a new unit and a copy of
  // its sound.
  EditList units = unitsFor(unitIds, list);
  // Within a paragraph they go on with it.
  const auto at = uint32_t(std::min<uint64_t>(after + 1, list.size()));
  const auto opening = paragraphAt(units, 0);
  if (at < list.size() && !paragraphAt(list, at) && opening)
    units = units.changeRange(*opening, *opening + 1, [](Unit& unit) {
      unit.handParagraphOn();
      return EditList::Change::Replace;
    });
  return put(composition, list, after + 1, units);
}

Editor::Committed Editor::insertUnits(uint64_t composition, std::span<const uint64_t> unitIds, uint64_t at) {
  const EditList& list = begin(composition);
  return put(composition, list, at, unitsFor(unitIds, list));
}

Editor::Committed Editor::moveUnit(uint64_t composition, uint64_t unitId, uint64_t to) {
  const EditList& list = begin(composition);
  const auto from = list.indexOf(unitId);
  if (!from) throw EngineError("The unit is not part of the edit");
  const EditList rest = list.erase(*from, *from + 1);
  // `to` counts places in the list that still has the unit. From 2 to 5 it goes in at 4 of the
  // rest; from 2 to 1 it goes in at 1. Both 2 and 3 mean where it is, so the list stays the same
  // and no step is made.
  const auto index = uint32_t(std::min<uint64_t>(to > *from ? to - 1 : to, rest.size()));
  const EditList next = index == *from ? list : rest.insert(index, list.slice(*from, *from + 1));
  return commit(composition, StepKind::Other, next, 1);
}

Editor::Committed Editor::removeUnit(uint64_t composition, uint64_t unitId) {
  const EditList& list = begin(composition);
  // begin() has to come before the search, so that the index belongs to the list that erase() will
  // work on. Through erase() the pauses beside the unit may go, too.
  const auto index = list.indexOf(unitId);
  if (!index) throw EngineError("The unit is not part of the edit");
  return erase(composition, {*index, *index});
}

Editor::Committed Editor::assignSpeaker(uint64_t composition, Range range, const QString& speakerId) {
  const EditList& list = begin(composition);
  const auto [first, last] = checked(range);
  const uint16_t speaker = state_.material->speakerNumber(speakerId);
  const EditList next = withSound(list, range, [=](Unit& sound) { sound.speaker = speaker; });
  return commit(composition, StepKind::Other, next, last - first + 1);
}

Editor::Committed Editor::setParagraphStart(uint64_t composition, uint64_t index, bool isStart) {
  const EditList& list = begin(composition);
  return commit(composition, StepKind::Other, withParagraphStart(list, list.checked(index), isStart), 1);
}

Editor::Committed Editor::addSilence(uint64_t composition, uint64_t after, uint64_t milliseconds) {
  const EditList& list = begin(composition);
  // Returns before newSilence(), so that no unit is added to the material for a silence without
  // length.
  if (milliseconds == 0) return commit(composition, StepKind::InsertSilence, list, 0);
  const auto [index, unit] = newSilence(after, milliseconds);
  return commit(composition, StepKind::InsertSilence, list.insert(index, EditList::of({&unit, 1})), 1);
}

Editor::Committed Editor::resizeSilence(uint64_t composition, uint64_t index, uint64_t milliseconds,
                                        std::span<const Audible> heard) {
  const EditList& list = begin(composition);
  const uint32_t at = list.checked(index);
  if (!list[at].is(kSilence)) throw EngineError("Only a silence can be resized");
  if (list[at].is(kPendingDelete)) throw EngineError("The silence is no longer there");
  return commit(composition, StepKind::ResizeSilence,
                withPauseInParts(list, at, resized(list[at], silenceFrames(milliseconds), heard)), 1);
}

EditList Editor::withPauseInParts(const EditList& list, uint32_t pause, std::vector<Unit> parts) const {
  // An unchanged pause returns the same list, so that no step comes of it. Otherwise the first
  // part keeps the id and the paragraph mark, and the others become units of their own.
  if (parts.size() == 1 && parts.front() == list[pause]) return list;
  for (size_t i = 1; i < parts.size(); ++i) {
    parts[i].set(kParagraphStart, false);
    parts[i] = state_.material->addUnit(parts[i]);
  }
  return list.splice(pause, pause + 1, EditList::of(parts));
}

// Breaths.

Editor::Committed Editor::commitBreaths(uint64_t composition, EditList next, BreathMix breaths) {
  // Other than commit(), this also counts a change of the treatments alone, with the list
  // untouched.
  if (next.isSame(list()) && breaths == *active().mix->breaths)
    return {false, state_.active == composition ? std::nullopt : std::optional<uint64_t>(state_.active)};
  separateFromRaw();
  // Recorded before the treatments change, because the step stores the present mix: that is what
  // undo brings back.
  record(StepKind::Other, std::move(next), 1);
  editMix(activeForChange().mix,
          [&](Mix& mix) { mix.breaths = std::make_shared<const BreathMix>(std::move(breaths)); });
  return {true, state_.active == composition ? std::nullopt : std::optional<uint64_t>(state_.active)};
}

/// A pause that lacks its middle becomes two, so that something can be cut from one of them.
EditList Editor::withPauseInParts(const EditList& list, BreathPlace& place) const {
  const Unit& pause = list[place.first];
  const EditList next = withPauseInParts(list, place.first, partsOf(pause, 0, pause.frames));
  // The split moves indices and frames, so the breath is looked up again in the two places where
  // its pause can be now. Matching source and breath tell it from others there.
  for (const BreathPlace& found : placesOfBreaths(next, *state_.breaths)) {
    if (found.source == place.source && found.breath == place.breath &&
        (found.first == place.first || found.first == place.first + 1)) {
      place = found;
      break;
    }
  }
  return next;
}

Editor::Committed Editor::treatBreath(uint64_t composition, BreathPlace place, uint32_t frames,
                                      const BreathMix::Treatment& treatment) {
  begin(composition);
  EditList next = list();
  // The place was found in an earlier list. The index may still exist but name another unit, which
  // the id reveals.
  if (next.at(place.first).id != place.unitId) throw EngineError("This breath is no longer part of the edit");
  if (frames != place.frames && next[place.first].lacksMiddle()) next = withPauseInParts(next, place);
  if (frames != place.frames) {
    // Only a new length touches the units, and only there does it matter whether the breath is
    // whole and settled. The treatment alone can change without this.
    if (!place.isWhole || place.isPending) throw EngineError("Another edit has changed this breath");
    // The pause as it was recorded, then what is left of it on both sides of the cut.
    Unit before = next.at(place.first);
    const Unit last = next.at(place.last);
    // The frames from the start of the first piece to the start of the last. With pieces at 1000
    // and at 1500, the latter 300 long, 500 come before it and the pause is 800 long again. For a
    // single piece this is 0 and nothing changes.
    const uint32_t hidden = last.start - before.start;
    before.frames = hidden + last.frames;
    before.text = hidden + last.text;
    std::vector<Unit> units = {before};
    if (frames < place.allFrames()) {
      // The cut is taken from the middle. Of a breath at 1200 with 400 frames, 100 are to stay:
      // the cut goes from 1250 to 1550 and leaves 50 at either end. An odd frame goes to the end.
      const uint32_t cutStart = place.start + frames / 2;
      const uint32_t cutEnd = cutStart + place.allFrames() - frames;
      Unit after = before;
      units[0].crop(0, cutStart - before.start);
      units[0].text = units[0].frames;
      after.crop(cutEnd - before.start, before.frames - (cutEnd - before.start));
      after.set(kParagraphStart, false);
      after.id = last.id;
      // A breath that was already cut keeps the unit behind the cut under its id; a first cut
      // needs a new one. With the full length asked for, this is skipped and the pause is one unit
      // again.
      units.push_back(place.first == place.last ? state_.material->addUnit(after) : after);
    }
    next = next.splice(place.first, place.last + 1, EditList::of(units));
  }
  BreathMix breaths = *active().mix->breaths;
  const BreathMix::Key key = {place.source, place.breath.start};
  // The default is kept as a missing entry, so that going back to it makes the map equal to one
  // that never had it, and commitBreaths() can see that nothing changed.
  if (treatment == BreathMix::Treatment()) {
    breaths.treatments.erase(key);
  } else {
    breaths.treatments[key] = treatment;
  }
  return commitBreaths(composition, std::move(next), std::move(breaths));
}

void Editor::setBreaths(const FoundBreaths& found) {
  FoundBreaths next = *state_.breaths;
  // Replaces the breaths of the sources that were searched and keeps those of the others. It makes
  // no step, but a new version.
  for (const auto& [source, breaths] : found) next[source] = breaths;
  if (next == *state_.breaths) return;
  state_.breaths = std::make_shared<const FoundBreaths>(std::move(next));
  ++version_;
}

Editor::Committed Editor::levelWords(uint64_t composition, std::shared_ptr<const WordLevels> levels) {
  begin(composition);
  const bool isChanged = levels || active().mix->words;
  if (isChanged) {
    separateFromRaw();
    changeMix([&](Mix& mix) { mix.words = std::move(levels); });
  }
  return {isChanged, state_.active == composition ? std::nullopt : std::optional<uint64_t>(state_.active)};
}

// Proposed edits.

Editor::GroupId Editor::proposeErase(Range range) {
  const auto [first, last] = checked(range);
  // The number is only looked up here and taken by newGroup() once a unit has been marked, so a
  // proposal without effect uses none up. Units of another pending group are passed over and not
  // counted.
  const uint32_t group = state_.nextGroup;
  uint64_t count = 0;
  const EditList next = list().changeRange(uint32_t(first), uint32_t(last) + 1, [&](Unit& unit) {
    if (unit.group != 0) return EditList::Change::Keep;
    unit.propose(group, kPendingDelete);
    ++count;
    return EditList::Change::Replace;
  });
  if (count == 0) return std::nullopt;
  newGroup(QStringLiteral("delete_range"));
  record(StepKind::Delete, next, count);
  return group;
}

Editor::GroupId Editor::proposeSilence(uint64_t after, uint64_t milliseconds) {
  if (milliseconds == 0) return std::nullopt;
  auto [index, unit] = newSilence(after, milliseconds);
  const uint32_t group = newGroup(QStringLiteral("insert_silence"));
  // Marked after it was added to the material, which so knows the silence without its pending
  // state. The other proposals keep to the same order.
  unit.propose(group, kPendingInsert);
  record(StepKind::InsertSilence, list().insert(index, EditList::of({&unit, 1})), 1);
  return group;
}

Editor::GroupId Editor::proposeSilenceSize(uint64_t index, uint64_t milliseconds) {
  const uint32_t at = list().checked(index);
  Unit before = list()[at];
  if (!before.is(kSilence)) throw EngineError("Only a silence can be resized");
  if (before.group != 0) throw EngineError("The silence is part of a pending edit");
  Unit after = before;
  after.frames = silenceFrames(milliseconds);
  if (after.frames == before.frames) return std::nullopt;
  const uint32_t group = newGroup(QStringLiteral("resize_silence"));
  // Old and new silence stand side by side until the group is settled: accepting drops the first,
  // rejecting the second. For a length of 0 there is just the deletion.
  before.propose(group, kPendingDelete);
  std::vector<Unit> units = {before};
  if (after.frames > 0) {
    after.set(kParagraphStart, false);  // It comes to it when the other one goes.
    after = state_.material->addUnit(after);
    after.propose(group, kPendingInsert);
    units.push_back(after);
  }
  record(StepKind::ResizeSilence, list().splice(at, at + 1, EditList::of(units)), 1);
  return group;
}

Editor::GroupId Editor::proposeText(Range range, const QString& text, bool keepsMarks) {
  auto [first, last] = checked(range);
  while (first < last && list()[uint32_t(first)].is(kSilence)) ++first;
  while (first < last && list()[uint32_t(last)].is(kSilence)) --last;
  std::vector<Unit> units;
  bool hasPending = false;
  list().forEach(uint32_t(first), uint32_t(last) + 1, [&](const Unit& unit, uint32_t, uint64_t) {
    hasPending |= unit.group != 0;
    units.push_back(unit);
  });
  if (hasPending) return std::nullopt;
  // The pauses at both ends have been trimmed down to one unit at least, so a pause in front means
  // that the range has nothing else.
  if (units.front().is(kSilence)) throw EngineError("There are no words to replace");
  // Gets the number that newGroup() will give out below. No other group may be made in between, or
  // the units would carry the wrong one.
  TextReplacement replacement(*state_.material, state_.nextGroup);
  const QString written = keepsMarks ? replacement.withMarksOf(units, text) : text;
  if (!replacement.replace(units, written)) return std::nullopt;
  const uint32_t group = newGroup(QStringLiteral("replace_text"));
  const EditList next = list().splice(uint32_t(first), uint32_t(last) + 1, EditList::of(replacement.units()));
  record(StepKind::Replace, next, units.size());
  return group;
}

std::vector<uint64_t> Editor::propose(const QString& tool, std::span<const Draft> drafts, StepKind kind,
                                      uint32_t compound) {
  /// A part to take out, or, with units, a place to put them in.
  struct Part {
    uint32_t first = 0;
    uint32_t last = 0;
    uint32_t group = 0;
    const std::vector<Unit>* units = nullptr;
    size_t order = 0;
  };
  std::vector<Part> erased, inserted;
  std::vector<uint64_t> groups;
  uint64_t count = 0;
  for (const Draft& draft : drafts) {
    const uint32_t group = newGroup(tool);
    groups.push_back(group);
    for (const auto& [first, last] : draft.erased) {
      erased.push_back({first, last, group});
      count += last - first + 1;
    }
    for (const Draft::Insertion& insertion : draft.inserted) {
      inserted.push_back({insertion.before, insertion.before, group, &insertion.units, inserted.size()});
      count += insertion.units.size();
    }
  }
  if (groups.empty()) return groups;
  const auto isBefore = [](const Part& a, const Part& b) {
    // Insertions at the same place stay in the order in which the drafts gave them.
    return std::tie(a.first, a.order) < std::tie(b.first, b.order);
  };
  std::ranges::sort(erased, isBefore);
  std::ranges::sort(inserted, isBefore);

  // Whether the same group takes out something that begins earlier and reaches up to the place.
  // With 4 to 6 taken out and units put in at 7 it does; units put in at 4 stand before the
  // deletion and take no place.
  const auto takesAPlace = [&](const Part& part) {
    const auto next = std::ranges::lower_bound(erased, part.first, {}, &Part::first);
    if (next == erased.begin()) return false;
    const Part& before = *std::prev(next);
    return before.group == part.group && before.last + 1 >= part.first;
  };
  auto nextErased = erased.begin();
  auto nextInserted = inserted.begin();
  const auto insertBefore = [&](uint32_t index, std::vector<Unit>& units) {
    const size_t before = units.size();
    // Both lists are sorted and the indices come in rising order, so each pointer only moves
    // forward and every insertion lands right before its unit.
    for (; nextInserted != inserted.end() && nextInserted->first <= index; ++nextInserted) {
      const size_t first = units.size();
      for (Unit unit : *nextInserted->units) {
        unit.settle();
        // What begins a paragraph does so until it goes, and then hands that on.
        if (units.size() == first && takesAPlace(*nextInserted)) unit.set(kParagraphStart, false);
        unit = state_.material->addUnit(unit);
        unit.propose(nextInserted->group, kPendingInsert);
        units.push_back(unit);
      }
    }
    return units.size() > before;
  };
  const uint32_t from = std::min(erased.empty() ? UINT32_MAX : erased.front().first,
                                 inserted.empty() ? UINT32_MAX : inserted.front().first);
  // Leaves outside these bounds are shared as they are. An insertion needs the unit it stands
  // before to be visited, hence the one more.
  uint32_t to = inserted.empty() ? 0 : inserted.back().first + 1;
  for (const Part& part : erased) to = std::max(to, part.last + 1);
  EditList next = list().rewriteRange(from, to, [&](Unit unit, uint32_t index, std::vector<Unit>& units) {
    bool isChanged = insertBefore(index, units);
    while (nextErased != erased.end() && nextErased->last < index) ++nextErased;
    // A unit that is already pending stays in its earlier group. The parts to take out mustn't
    // overlap, as just one of them is looked at for each unit.
    if (nextErased != erased.end() && nextErased->first <= index && unit.group == 0) {
      unit.propose(nextErased->group, kPendingDelete);
      isChanged = true;
    }
    units.push_back(unit);
    return isChanged;
  });
  // Insertions at or past the end have no unit before which they could be met, so the largest
  // index lets all the remaining ones through.
  if (std::vector<Unit> atEnd; insertBefore(UINT32_MAX, atEnd))
    next = next.insert(next.size(), EditList::of(atEnd));
  record(kind, std::move(next), count, compound);
  return groups;
}

void Editor::replaceProposed(Range range, std::vector<Unit> units, StepKind kind) {
  const auto [first, last] = checked(range);
  const uint32_t group = list()[uint32_t(first)].group;
  // The old units vanish at once instead of being settled, so nothing hands their paragraph mark
  // on; the first new unit gets it here.
  if (!units.empty()) units.front().set(kParagraphStart, list()[uint32_t(first)].is(kParagraphStart));
  for (Unit& unit : units) {
    unit.settle();
    unit = state_.material->addUnit(unit);
    unit.propose(group, kPendingInsert);
  }
  record(kind, list().splice(uint32_t(first), uint32_t(last) + 1, EditList::of(units)), units.size());
}

// Pending groups.

std::vector<Editor::PendingGroup> Editor::pendingGroups() const {
  std::vector<PendingGroup> groups;
  std::map<uint32_t, size_t> places;
  for (const EditList::Entry& entry : list().entries()) {
    if (!entry.leaf->hasGroups()) continue;
    for (const Unit& unit : entry.leaf->units) {
      if (unit.group == 0) continue;
      // Groups are listed in the order in which their first units stand in the edit, not by
      // number; the map remembers where each one is.
      const auto [place, isNew] = places.try_emplace(unit.group, groups.size());
      if (isNew) {
        const auto next = state_.groupTools.upper_bound(unit.group);
        groups.push_back(
            {unit.group, next == state_.groupTools.begin() ? QString() : std::prev(next)->second});
      }
      ++(unit.is(kPendingInsert) ? groups[place->second].inserts : groups[place->second].deletes);
    }
  }
  return groups;
}

bool Editor::hasPendingGroups() const {
  return std::ranges::any_of(list().entries(),
                             [](const EditList::Entry& entry) { return entry.leaf->hasGroups(); });
}

EditList Editor::settled(Range groups, bool accept) const {
  // Limited rather than cut off: 4294967297 would otherwise become 1 and settle a group nobody
  // asked for.
  const auto lowest = uint32_t(std::min<uint64_t>(groups.first, UINT32_MAX));
  const auto highest = uint32_t(std::min<uint64_t>(groups.last, UINT32_MAX));
  const EditList next = withParagraphsHandedOn(
      list(),
      [=](const EditList::Entry& entry) {
        return entry.leaf->lowestGroup <= highest && entry.leaf->highestGroup >= lowest;
      },
      [=](const Unit& unit, uint32_t) {
        // Names just the units that settling() will drop: the deletions when accepting, the
        // insertions when rejecting. Both tests have to agree, or marks would be handed on by
        // units that stay.
        return unit.group >= lowest && unit.group <= highest && unit.group != 0 &&
               unit.is(kPendingDelete) == accept;
      });
  return next.changeGroups(lowest, highest, settling(accept));
}

EditList Editor::settled(uint64_t group, bool accept) const {
  EditList next = settled({group, group}, accept);
  if (next.isSame(list())) throw EngineError("There is no pending edit " + std::to_string(group));
  return next;
}

void Editor::settleGroup(uint64_t group, bool accept) {
  // Goes past commit(), so it stays in the active composition, even the raw one. The overload
  // below may move an accepted group into a new composition.
  record(accept ? StepKind::Replace : StepKind::DiscardEdits, settled(group, accept), 1);
}

Editor::Committed Editor::settleGroup(uint64_t composition, uint64_t group, bool accept) {
  begin(composition);
  return commit(composition, accept ? StepKind::Replace : StepKind::DiscardEdits, settled(group, accept), 1);
}

Editor::Committed Editor::settleAll(uint64_t composition, bool accept) {
  begin(composition);
  // Begins at 1 because group 0 stands for units that aren't pending.
  const EditList next = settled({1, UINT32_MAX}, accept);
  return commit(composition, accept ? StepKind::AssistantApplyAll : StepKind::DiscardEdits, next, 1);
}

// Compositions.

uint64_t Editor::createComposition(const std::optional<QString>& name) {
  if (state_.active == kRaw) {
    separateFromRaw();
    // Now it is a composition in its own right: an edit that names the raw one must reach the raw
    // one again.
    madeFromRaw_.reset();
    activeForChange().name = name;
    return state_.active;
  }
  return add({.name = name, .list = list(), .mix = active().mix}, true);
}

uint64_t Editor::duplicate(uint64_t composition, const QString& name, bool activate) {
  const Composition& source = state_.compositions[indexOfComposition(composition)];
  return add({.name = name, .list = source.list, .mix = source.mix}, activate);
}

void Editor::rename(uint64_t composition, const QString& name) {
  state_.compositions[indexOfComposition(composition)].name = name;
  ++version_;
}

void Editor::activate(uint64_t composition) {
  // An unknown id throws here, before anything has changed.
  activeIndex_ = indexOfComposition(composition);
  state_.active = uint32_t(composition);
  madeFromRaw_.reset();
  ++version_;
}

uint64_t Editor::remove(uint64_t composition) {
  if (composition == kRaw) throw EngineError("The original can't be deleted");
  const size_t index = indexOfComposition(composition);
  const uint32_t active = state_.active;
  state_.compositions.erase(state_.compositions.begin() + ptrdiff_t(index));
  histories_.erase(uint32_t(composition));
  // The raw composition must stand first: as it can't be removed, there is always one before the
  // removed one. Activating is needed even if the active one stays, since its index may have
  // moved.
  activate(active == composition ? state_.compositions[index - 1].id : active);
  return state_.active;
}

// History.

History::Edit Editor::current() const { return {list(), active().mix}; }

void Editor::resume(Past past) {
  std::vector<EditList> lists;
  for (const auto& [id, history] : past.histories)
    for (const auto* steps : {&history.undoSteps(), &history.redoSteps()})
      for (const History::Step& step : *steps) lists.push_back(step.other.list);
  // Lists that only undo and redo steps hold are given to the material as well, before the
  // histories that can bring them back are taken over.
  state_.material->restoreUnits(state_.material->unitCount() - 1, lists);
  histories_ = std::move(past.histories);
  nextStep_ = past.nextStep;
  nextSeries_ = past.nextSeries;
  // Past steps may hold copies that no present list shows; their numbers mustn't be given out
  // again.
  nextCopy_ = std::max(nextCopy_, past.nextCopy);
  // Where its words come back, the music that lay under them does, too, and paragraphs begin as they did.
  for (Composition& composition : state_.compositions) {
    const auto before = std::ranges::find(past.compositions, composition.id, &Composition::id);
    if (before == past.compositions.end()) continue;
    composition.list = before->list;
    composition.mix = before->mix;
  }
}

void Editor::continueCompound(int64_t step) {
  const uint32_t series = nextSeries_++;
  // Joins the series of the given step if the history finds it, else the new one. Until
  // endCompound(), whatever is recorded belongs to it.
  compound_ = histories_[state_.active].continueStep(step, series).value_or(series);
  beforeOlder_ = current();
}

void Editor::endCompound() {
  compound_ = 0;
  // The exchange also ends the state, so a second call without a new compound does nothing.
  if (const auto before = std::exchange(beforeOlder_, std::nullopt))
    histories_[state_.active].arrived(*before, current());
}

void Editor::undo() {
  // The present state is passed in so that the history can offer it for redo. If there is no step,
  // the edit throws before the composition is touched.
  auto edit = histories_[state_.active].undo(current());
  if (!edit) throw EngineError(kNothingToUndo);
  take(std::move(*edit));
}

void Editor::undo(int64_t step) {
  auto edit = histories_[state_.active].undo(current(), step);
  if (!edit) throw EngineError(kNothingToUndo);
  take(std::move(*edit));
}

void Editor::redo() {
  auto edit = histories_[state_.active].redo(current());
  if (!edit) throw EngineError(kNothingToRedo);
  take(std::move(*edit));
}

void Editor::take(History::Edit edit) {
  // List and mix are replaced together: places of music and levels fit the list they were stored
  // with.
  activeForChange().list = std::move(edit.list);
  activeForChange().mix = std::move(edit.mix);
  ++version_;
}

// Speakers, gains, added sounds.

uint32_t Editor::nameSpeakers(const QMap<QString, QString>& names) {
  uint32_t changed = 0;
  const QMap<QString, QString> before = std::exchange(state_.speakerNames, names);
  // Counts new and altered names, then those that are gone. From 1: x, 2: y to 1: z, 3: w that
  // makes 3.
  for (const QString& id : names.keys()) changed += !before.contains(id) || before[id] != names[id];
  for (const QString& id : before.keys()) changed += !names.contains(id);
  if (changed > 0) ++version_;
  return changed;
}

void Editor::setGain(Range range, float gainDb) {
  const auto [first, last] = checked(range);
  const EditList next = withSound(list(), range, [=](Unit& sound) { sound.gainDb = gainDb; });
  if (!next.isSame(list())) record(StepKind::Other, next, last - first + 1);
}

WordTiming::Bounds Editor::timingBounds(uint64_t index) const {
  WordTiming::Bounds bounds = WordTiming::boundsOf(list(), state_.original, list().checked(index));
  // Without a neighbour that sets a limit, the word can reach to the end of its source.
  if (!bounds.latestEnd) bounds.latestEnd = state_.material->source(list()[uint32_t(index)].source).frames;
  return bounds;
}

WordTiming Editor::retime(uint64_t index, double startSeconds, double endSeconds) {
  const uint64_t soundEnd = state_.material->source(list().at(index).source).frames;
  WordTiming timing(list(), state_.original, uint32_t(index), frameAt(startSeconds),
                    std::min(frameAt(endSeconds), soundEnd));
  // Every list that can come back is corrected, with the original, the histories and the material.
  // This makes no step, and undoing an earlier one doesn't bring the old times back.
  for (Composition& composition : state_.compositions) composition.list = timing.apply(composition.list);
  state_.original = timing.apply(state_.original);
  for (auto& [id, history] : histories_) history.correct(timing);
  state_.material->correctUnits(timing);
  // The sound is where it was, but words begin elsewhere.
  changeMixes([](Mix& mix) {
    for (MusicClip& clip : mix.music) clip.anchors.clear();
  });
  ++version_;
  return timing;
}

// Music and noise.

namespace {

/// Marks the units with music that hasn't been separated. Lists share most of their leaves: each is looked at
/// once.
class MusicMarks {
 public:
  explicit MusicMarks(const SoundParts& parts) : parts_(parts) {}

  void apply(Unit& unit) const { unit.set(kMusic, hasMusic(unit)); }

  EditList apply(const EditList& list) {
    std::vector<std::shared_ptr<const EditList::Leaf>> leaves;
    bool isChanged = false;
    for (const EditList::Entry& entry : list.entries()) {
      leaves.push_back(marked(entry.leaf));
      isChanged |= leaves.back() != entry.leaf;
    }
    return isChanged ? EditList::ofLeaves(leaves) : list;
  }

 private:
  bool hasMusic(const Unit& unit) const {
    return std::ranges::any_of(unit.sounds(), [this](const Unit& piece) {
      const PlaceRange sound = recorded(soundOf(piece));
      return std::ranges::any_of(parts_.music.in(sound), [&](const auto& music) {
        // Just the music within the piece has to be separated. With music at 100 to 300 and a
        // piece at 0 to 200, covering 100 to 200 is enough.
        return !parts_.separatedMusic.covers(music.range.within(sound));
      });
    });
  }

  std::shared_ptr<const EditList::Leaf> marked(const std::shared_ptr<const EditList::Leaf>& leaf) {
    // An entry with an old leaf has been worked out before. Otherwise it starts with the leaf as
    // its own result, which stays so if every mark is already right.
    auto& [old, next] = leaves_[leaf.get()];
    if (old) return next;
    old = next = leaf;
    const auto isMarked = [this](const Unit& unit) { return unit.is(kMusic) == hasMusic(unit); };
    if (std::ranges::all_of(leaf->units, isMarked)) return next;
    std::vector<Unit> units = leaf->units;
    for (Unit& unit : units) apply(unit);
    next = std::make_shared<const EditList::Leaf>(std::move(units));
    return next;
  }

  const SoundParts& parts_;
  /// Each with its old leaf, so that no other gets the same address.
  std::unordered_map<const EditList::Leaf*,
                     std::pair<std::shared_ptr<const EditList::Leaf>, std::shared_ptr<const EditList::Leaf>>>
      leaves_;
};

}  // namespace

void Editor::setParts(SoundParts parts) {
  if (parts == *state_.parts) return;
  const auto before = std::exchange(state_.parts, std::make_shared<const SoundParts>(std::move(parts)));
  ++version_;
  // The marks rest on these two alone, so other changes of the parts leave the lists as they are.
  if (before->music == state_.parts->music && before->separatedMusic == state_.parts->separatedMusic) return;
  // One object for all lists: a leaf that several of them share is replaced by the same new leaf
  // everywhere, so they go on sharing it.
  MusicMarks marks(*state_.parts);
  state_.original = marks.apply(state_.original);
  for (Composition& composition : state_.compositions) composition.list = marks.apply(composition.list);
  for (auto& [id, history] : histories_) history.correct(marks);
  state_.material->correctUnits(marks);
}

void Editor::setMusic(uint32_t source, std::span<const PlaceRange> music, std::span<const PlaceRange> alone) {
  SoundParts parts = *state_.parts;
  const PlaceRange sound = {placeIn(source, 0), placeIn(source + 1, 0)};
  // Levels rest on what was separated, maybe by an earlier version, which heard music elsewhere.
  const auto hasLevels = [](const Composition& composition) {
    const Mix& mix = *composition.mix;
    return !mix.levels.isPlain() || !mix.speakerDb.empty() || mix.words;
  };
  // Once music of this source is separated and any composition has levels, the new findings are
  // ignored altogether.
  if (!parts.separatedMusic.in(sound).empty() && std::ranges::any_of(state_.compositions, hasLevels)) return;
  parts.music.clear(sound);
  parts.musicAlone.clear(sound);
  for (const PlaceRange& range : music) parts.music.set(range, {});
  for (const PlaceRange& range : alone) parts.musicAlone.set(range, {});
  // A search that came before the music was known has taken some of it for breaths.
  if (const auto found = state_.breaths->find(source); found != state_.breaths->end()) {
    std::vector<Breath> breaths = found->second;
    std::erase_if(breaths, [&](const Breath& breath) {
      return !parts.music.in({placeIn(source, breath.start), placeIn(source, breath.end)}).empty();
    });
    setBreaths({{source, std::move(breaths)}});
  }
  setParts(std::move(parts));
}

uint32_t Editor::separateMusic(std::span<const PlaceRange> places) {
  const SoundParts& before = *state_.parts;
  SoundParts parts = before;
  uint32_t count = 0;
  for (const auto& music : before.music.all()) {
    // Touching is enough, but the whole stretch is separated: a place at 150 to 160 in music at
    // 100 to 300 means all of 100 to 300. Stretches that are already covered aren't counted again.
    const bool isMeant = std::ranges::any_of(
        places, [&](const PlaceRange& place) { return music.range.within(recorded(place)).frames() > 0; });
    if (!isMeant || before.separatedMusic.covers(music.range)) continue;
    ++count;
    parts.separatedMusic.set(music.range, {});
    // An earlier version may have heard it elsewhere.
    parts.wordless.clear(music.range);
    parts.glides.clear({music.range.start - kMusicGlide, music.range.end + kMusicGlide});
    for (const auto& alone : before.musicAlone.in(music.range)) parts.wordless.set(alone.range, {});
  }
  layMusicEdges(parts, state_.original, *state_.material);
  // `before` refers to the parts that are replaced here and mustn't be used after this. The step
  // below reads the clips from the new ones.
  setParts(std::move(parts));
  changeMixes([this](Mix& mix) {
    for (const auto& clip : state_.parts->clips.all()) mix.levels.separatedNoise.clear(clip.range);
  });
  return count;
}

std::vector<PlaceRange> Editor::unseparatedNoise(std::span<const PlaceRange> places) const {
  const PartLevels& levels = active().mix->levels;
  std::vector<PlaceRange> found = outside(outside(places, state_.parts->clips), levels.separatedNoise);
  for (const PlaceRange& noise : inside(places, levels.separatedNoise)) {
    // Noise that was separated but is set to removed counts as not separated, too, cut to the
    // places asked for.
    for (const auto& level : levels.noise.in(noise))
      if (level.value == PartLevels::kRemoved) found.push_back(level.range.within(noise));
  }
  return found;
}

uint32_t Editor::separateNoise(std::span<const PlaceRange> places) {
  const std::vector<PlaceRange> noises = unseparatedNoise(places);
  const auto separate = [&](Mix& mix) {
    for (const PlaceRange& noise : noises) {
      // Separation is noted for the recorded sound, the level for the place itself, which may be a
      // copy. Clearing the level also takes away a removal, by which unseparatedNoise() would find
      // the place again.
      mix.levels.separatedNoise.set(recorded(noise), {});
      mix.levels.noise.clear(noise);
    }
  };
  changeMix(separate, StepKind::SeparateNoise);
  return uint32_t(noises.size());
}

void Editor::separateNoiseAsIn(const Unit& word, uint32_t speech) {
  const SoundPlace beside = soundOf(word).start;
  const PlaceRange all = {placeIn(speech, 0), placeIn(speech, state_.material->source(speech).frames)};
  changeMixes([&](Mix& mix) {
    PartLevels& levels = mix.levels;
    // Each mix decides for itself: where the noise at the word isn't separated, the new speech is
    // left alone. Else its whole length counts as separated and takes over the level at the word's
    // start, if there is one.
    if (levels.separatedNoise.at(recorded(beside)) == nullptr) return;
    levels.separatedNoise.set(all, {});
    if (const float* const level = levels.noise.at(beside)) levels.noise.set(all, *level);
  });
}

Unit Editor::addSound(Source source) {
  // A unit counts its frames in 32 bits, so a longer sound is refused before anything is added to
  // the material.
  if (source.frames > UINT32_MAX) throw EngineError("The sound is longer than 24 hours");
  const auto frames = uint32_t(source.frames);
  // The name is read before the source is moved away in the next line. The unit returned is known
  // to the material but stands in no list yet; placing it is up to the caller.
  const uint32_t text = state_.material->textNumber(source.name);
  const uint32_t number = state_.material->addSource(std::move(source));
  return state_.material->addUnit({.source = number, .frames = frames, .text = text, .flags = kImported});
}

}  // namespace engine
