/*
 * Presents the edit as it would sound with pending deletions gone: its words, pauses, sentences
 * and speakers. JSON targets (unit ids, quoted text, times, or a pair of targets) become stretches
 * of units and frames, and `spanOf` turns a stretch back into JSON that can serve as a target. The
 * word list is built on first use, and phrase search, sentence widening and text all work on
 * positions in it. Code that reads `words_` directly must therefore have gone through `words()` or
 * `wordsIn()` first. Targets that can't be resolved end in a ToolError.
 */
#include "engine/tools/heard_edit.h"

#include <algorithm>

#include "core/values/level_limits.h"
#include "engine/listening/music.h"

namespace engine {

namespace {

// A silence this long starts a new sentence even without a full stop before it.
constexpr uint64_t kSentencePause = kWorkingRate;
constexpr uint64_t kSetOffPause = 150 * kFramesPerMillisecond;  ///< shorter ones are in the middle of speech

// A unit whose deletion is pending counts as gone, yet it keeps its index and frames in the list,
// so loops over units have to skip it.
bool isHeard(const Unit& unit) { return !unit.is(kPendingDelete); }

[[noreturn]] void failNotFound(const QString& what) {
  throw ToolError(QStringLiteral("%1 is not in the transcript.").arg(what));
}

// Covers two cases: an id that the list doesn't know, and a span in which every unit waits to be
// deleted.
[[noreturn]] void failGone() {
  throw ToolError(QStringLiteral("\"unit_span\" names units that are no longer in the edit."));
}

QString quoted(const QString& text) { return u'"' + text.left(100) + u'"'; }

/// Where the recording's sentences end. They still do when the word with the full stop is cut.
class RecordedEnds {
 public:
  // Keeps `edit` by reference, so it must not outlive that list. The ends are read from the
  // original because a cut word may have left the edit altogether.
  RecordedEnds(const EditList& original, const EditList& edit, const AppendOnly<WordFacts>& facts)
      : edit_(edit) {
    original.forEach(0, original.size(), [&](const Unit& unit, uint32_t, uint64_t) {
      if (!unit.is(kSilence) && !unit.is(kImported) && facts[unit.text].endsSentence)
        ends_.push_back({soundOf(unit).start, unit.id});
    });
    // The binary search in `isCutBetween` needs them ordered by their place in the sound.
    std::ranges::sort(ends_);
  }

  /// Whether the sentence that was heard up to `last` ended before `next`, in words that were cut.
  bool isCutBetween(SoundPlace last, SoundPlace next) const {
    // The id 0 lets an end that starts exactly at `last` be found. With `last` at 1000 and `next`
    // at 1500, a full-stop word starting at 1000 lies between them; one starting at 1500 doesn't.
    const auto end = std::ranges::lower_bound(ends_, std::pair(last, 0u));
    if (end == ends_.end() || end->first >= next) return false;
    // Without an index the word has left the edit; with one it may still be waiting for its
    // deletion. Both count as cut.
    const auto index = edit_.indexOf(end->second);
    return !index || !isHeard(edit_[*index]);
  }

 private:
  const EditList& edit_;
  std::vector<std::pair<SoundPlace, uint32_t>> ends_;  ///< with the word's id
};

}  // namespace

// An empty list stands for "not built yet". Once filled it is returned as it is, in rising order
// of unit index, which the searches in `wordsIn` rely on.
const std::vector<HeardWord>& HeardEdit::words() const {
  if (!words_.empty()) return words_;
  const AppendOnly<WordFacts>& facts = edit_.material->vocabulary().facts(edit_.material->textCount());
  const RecordedEnds ends(original_, list(), facts);
  words_.reserve(list().size());
  uint64_t pause = 0;
  SoundPlace lastEnd = 0;
  bool startsParagraph = true;
  list().forEach(0, list().size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    // Comes before the check for heard units, so that a paragraph whose first word is cut still
    // starts at the next word heard.
    startsParagraph |= unit.is(kParagraphStart);
    if (!isHeard(unit)) return;
    if (unit.is(kSilence)) {
      // Silences add up until the next word, also across cut words: 100 ms and 80 ms around a cut
      // word make 180 ms, enough to set off the next one.
      pause += unit.frames;
      return;
    }
    // An added sound says nothing, but no phrase reaches across it.
    HeardWord word = {.index = index, .text = unit.text, .speaker = unit.speaker};
    if (!unit.is(kImported)) word.facts = facts[unit.text];
    const HeardWord* const last = words_.empty() ? nullptr : &words_.back();
    const bool isNewTurn = startsParagraph || last == nullptr || last->speaker != word.speaker;
    const PlaceRange sound = soundOf(unit);
    // `isNewTurn` has to be asked first: it is true when there is no last word, which keeps `last`
    // from being dereferenced. The very first word thus starts a sentence, and through that is set
    // off too.
    word.startsSentence = isNewTurn || pause >= kSentencePause || last->facts.endsSentence ||
                          ends.isCutBetween(lastEnd, sound.start);
    word.isSetOff =
        word.startsSentence || pause >= kSetOffPause || last->facts.endsWithMark || word.facts.opensWithMark;
    words_.push_back(word);
    lastEnd = sound.end;
    pause = 0;
    startsParagraph = false;
  });
  return words_;
}

// Gives positions in `words_`, the end excluded. With words at units 2, 5 and 9, the stretch from
// 3 to 9 gives 1 and 3. A stretch without words gives two equal positions.
std::pair<size_t, size_t> HeardEdit::wordsIn(const Stretch& stretch) const {
  const auto first = std::ranges::lower_bound(words(), stretch.first, {}, &HeardWord::index);
  const auto end = std::ranges::upper_bound(words(), stretch.last, {}, &HeardWord::index);
  return {size_t(first - words().begin()), size_t(std::max(first, end) - words().begin())};
}

bool HeardEdit::isPause(const Unit& unit, uint32_t index) const {
  // As long as it isn't separated, its pauses are left out by the tools, which say so.
  return unit.is(kSilence) &&
         (unit.is(kMusic) || !(hasMusicAlone(unit) || hasAddedMusic(index) || wordless_.isIn(index)));
}

/// Music that only goes on there, under the words on both sides, doesn't need the pause.
bool HeardEdit::hasAddedMusic(uint32_t silence) const {
  const std::vector<MusicClip>& music = edit_.mix->music;
  if (music.empty()) return false;
  const uint64_t start = list().frameOf(silence), end = start + list()[silence].heardFrames();
  return std::ranges::any_of(music, [=](const MusicClip& clip) {
    // Overlaps shorter than `kShortestAlone` are passed over, as are clips that miss the silence;
    // adding instead of subtracting avoids an unsigned wrap there. A clip that remains counts if
    // it begins or ends in the silence, or has at least half its length there. For a silence from
    // 100 to 200, a clip from 50 to 240 counts (200 >= 190), one from 0 to 400 doesn't (200 <
    // 400).
    const uint64_t from = frameAt(clip.timelineStart), to = clip.endFrame();
    const uint64_t first = std::max(start, from), last = std::min(end, to);
    if (clip.gainDb <= kLowestLevel || first + uint64_t(listening::kShortestAlone) > last) return false;
    return from >= start || to <= end || 2 * (last - first) >= to - from;
  });
}

bool HeardEdit::hasMusicAlone(const Unit& silence) const {
  const PlaceRange sound = soundOf(silence);
  // The level is read in the middle of each piece of music, so a piece turned down to the lowest
  // level there doesn't count.
  return std::ranges::any_of(inside({&sound, 1}, edit_.parts->musicAlone), [&](const PlaceRange& music) {
    return edit_.mix->levels.musicAt(music.start + music.frames() / 2) > kLowestLevel;
  });
}

// Joins neighbouring silences into one pause. A cut unit between them doesn't end it, but a heard
// word does, and so does a silence that `isPause` rejects.
std::vector<Pause> HeardEdit::pauses(const std::optional<Stretch>& within) const {
  std::vector<Pause> pauses;
  bool isOpen = false;
  const uint32_t from = within ? within->first : 0;
  const uint32_t to = within ? within->last + 1 : list().size();
  list().forEach(from, to, [&](const Unit& unit, uint32_t index, uint64_t) {
    if (!isHeard(unit)) return;
    if (!isPause(unit, index)) {
      isOpen = false;
      return;
    }
    if (!isOpen) pauses.push_back({index, index});
    pauses.back().add(unit, index);
    isOpen = true;
  });
  return pauses;
}

std::optional<Pause> HeardEdit::pauseBeside(uint32_t index, int step) const {
  std::optional<Pause> pause;
  // Stepping back from unit 0 wraps to the largest uint32_t, which fails the size check and ends
  // the loop. The unit at `index` itself isn't looked at.
  while ((index += uint32_t(step)) < list().size()) {
    const Unit& unit = list()[index];
    if (!isHeard(unit)) continue;
    if (!isPause(unit, index)) break;
    if (!pause) pause = {index, index};
    pause->add(unit, index);
  }
  return pause;
}

std::vector<WordFacts> HeardEdit::wordsOf(const QString& phrase) const {
  words();  // The vocabulary knows what it has read.
  return edit_.material->vocabulary().wordsOf(phrase);
}

std::vector<Stretch> HeardEdit::find(const QString& phrase, const std::optional<Stretch>& within) const {
  const std::vector<WordFacts> wanted = wordsOf(phrase);
  std::vector<Stretch> found;
  if (wanted.empty()) return found;
  const auto [first, end] = within ? wordsIn(*within) : std::pair(size_t(0), words().size());
  for (size_t at = first; at + wanted.size() <= end;) {
    size_t next = at;
    size_t matched = 0;
    while (next < end && matched < wanted.size()) {
      const HeardWord& word = words_[next];
      // Punctuation may stand between the words of a match but isn't skipped ahead of the first,
      // so a match begins and ends on wanted words.
      if (matched > 0 && word.isPunctuation()) {
        ++next;
        continue;
      }
      if (word.facts.word != wanted[matched].word) break;
      ++next, ++matched;
    }
    if (matched < wanted.size()) {
      ++at;
      continue;
    }
    found.push_back(between(words_[at].index, words_[next - 1].index));
    // Going on behind the match keeps matches from overlapping: "no no" is found once in "no no
    // no".
    at = next;
  }
  return found;
}

// `last` is included, so the stretch ends in frames where the unit after it begins.
Stretch HeardEdit::between(uint32_t first, uint32_t last) const {
  return {first, last, list().frameOf(first), list().frameOf(last + 1)};
}

Stretch HeardEdit::everything() const {
  // Also keeps `size() - 1` below from wrapping when there are no units.
  if (list().frames() == 0) throw ToolError(QStringLiteral("The recording is empty."));
  return between(0, list().size() - 1);
}

uint32_t HeardEdit::resolveUnit(const Json& id) const {
  const auto index = list().indexOf(id.get<uint64_t>());
  if (!index) failGone();
  return *index;
}

Stretch HeardEdit::resolveText(const Json& target, std::optional<uint32_t> behind) const {
  const auto text = target["text"].get<QString>();
  std::vector<Stretch> matches = find(text);
  const bool isChosen = behind.has_value();
  // What is left starts behind the given unit, and the nearest match is then taken without asking
  // for an occurrence.
  if (behind) std::erase_if(matches, [&](const Stretch& match) { return match.first <= *behind; });
  if (matches.empty()) failNotFound(quoted(text));
  const auto count = qint64(matches.size());
  const std::optional<qint64> occurrence = optionalInt(target, "occurrence");
  if (!occurrence) {
    if (count == 1 || isChosen) return matches.front();
    throw ToolError(QStringLiteral("%1 is said %2 times: \"occurrence\" must tell which is meant.")
                        .arg(quoted(text))
                        .arg(count));
  }
  // Negative numbers count from the end: of 3 matches, -1 gives place 2. An occurrence of 0 gives
  // place 3 and is refused like any other outside the range.
  const qint64 place = *occurrence > 0 ? *occurrence - 1 : count + *occurrence;
  if (place >= 0 && place < count) return matches[size_t(place)];
  throw ToolError(
      QStringLiteral("%1 is said only %2 times: \"occurrence\" must be from 1 to %2, or from -%2 to -1.")
          .arg(quoted(text))
          .arg(count));
}

Stretch HeardEdit::resolveTime(uint64_t start, uint64_t end) const {
  end = std::min(end, list().frames());
  if (start >= end)
    throw ToolError(QStringLiteral("\"end_ms\" must be behind \"start_ms\", and both inside the recording."));
  std::optional<Stretch> stretch;
  // `end` is excluded, hence the unit that holds frame `end - 1` is the last one visited. The
  // check above ensures that both frames exist.
  list().forEach(*list().indexAt(start), *list().indexAt(end - 1) + 1,
                 [&](const Unit& unit, uint32_t index, uint64_t from) {
                   if (!isHeard(unit) || unit.frames == 0) return;
                   uint64_t to = from + unit.frames;
                   // Silences are clipped to the times asked for, while a word is taken whole or
                   // not at all, by its middle. A word from 100 to 200 is in when `start` is 150
                   // and out when it is 151.
                   if (unit.is(kSilence)) {
                     from = std::max(from, start);
                     to = std::min(to, end);
                   } else if (const uint64_t middle = (from + to) / 2; middle < start || middle >= end) {
                     return;
                   }
                   if (!stretch) stretch = {index, index, from, to};
                   stretch->last = index;
                   stretch->end = to;
                 });
  if (!stretch)
    throw ToolError(QStringLiteral("No word has its middle between \"start_ms\" and \"end_ms\"."));
  return *stretch;
}

Stretch HeardEdit::resolve(const Json& target) const {
  if (target.contains("unit_span")) {
    // Cut units at both edges are trimmed below; those further in stay part of the stretch.
    uint32_t first = resolveUnit(target["unit_span"][0]), last = resolveUnit(target["unit_span"][1]);
    if (first > last) throw ToolError(QStringLiteral("\"unit_span\" ends before it begins."));
    while (first < last && !isHeard(list()[first])) ++first;
    while (first < last && !isHeard(list()[last])) --last;
    if (!isHeard(list()[first])) failGone();
    return between(first, last);
  }
  if (target.contains("text")) return resolveText(target);
  if (target.contains("start_ms"))
    return resolveTime(framesOf(requiredInt(target, "start_ms")), framesOf(requiredInt(target, "end_ms")));
  // Resolved first, because a "to" given as text without an occurrence means the next match behind
  // it.
  const Stretch from = resolve(target["from"]);
  const Json& end = target["to"];
  const bool isNextMatch = end.contains("text") && !optionalInt(end, "occurrence");
  const Stretch to = isNextMatch ? resolveText(end, from.last) : resolve(end);
  if (to.last < from.first || to.end < from.start)
    throw ToolError(QStringLiteral("\"to\" lies before \"from\"."));
  // "to" may lie within "from", so the larger end wins: units 4 to 9 with 6 to 7 stay 4 to 9.
  return {from.first, std::max(from.last, to.last), from.start, std::max(from.end, to.end)};
}

std::optional<Stretch> HeardEdit::resolve(const Json& arguments, const char* name) const {
  const Json* const target = optionalObject(arguments, name);
  return target == nullptr ? std::nullopt : std::optional(resolve(*target));
}

Stretch HeardEdit::sentencesOf(const Stretch& stretch) const {
  // Widening to the left needs no bounds check, as word 0 always starts a sentence. If sentences
  // start at words 0, 4 and 9, a stretch over words 5 and 6 grows to words 4 to 8.
  auto [first, end] = wordsIn(stretch);
  if (first == end) throw ToolError(QStringLiteral("There are no words in that place."));
  while (!words_[first].startsSentence) --first;
  while (end < words_.size() && !words_[end].startsSentence) ++end;
  return between(words_[first].index, words_[end - 1].index);
}

// Listed in order of first appearance, cut units included, so a pending deletion doesn't renumber
// the speakers.
const std::vector<uint16_t>& HeardEdit::speakers() const {
  if (!speakers_.empty()) return speakers_;
  std::vector<bool> isKnown(edit_.material->speakerCount());
  list().forEach(0, list().size(), [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.speaker == 0 || unit.is(kSilence) || isKnown[unit.speaker]) return;
    isKnown[unit.speaker] = true;
    speakers_.push_back(unit.speaker);
  });
  return speakers_;
}

QString HeardEdit::labelOf(uint16_t speaker) const {
  const QString name = speakerNames_.value(edit_.material->speaker(speaker).value_or(QString())).trimmed();
  if (!name.isEmpty()) return name;
  // The number is the place in `speakers()`, not the id: with ids 3 and 1 in that order, id 1
  // becomes "Speaker 2".
  const auto place = std::ranges::find(speakers(), speaker);
  return place == speakers_.end() ? QStringLiteral("Unknown")
                                  : QStringLiteral("Speaker %1").arg(place - speakers_.begin() + 1);
}

std::set<uint16_t> HeardEdit::speakersCalled(const QString& name) const {
  const QString wanted = name.trimmed();
  std::set<uint16_t> called;
  for (const uint16_t speaker : speakers()) {
    // An exact match with the material's own name for a speaker wins alone, even over labels
    // gathered before. Labels can be shared, so they may yield several speakers.
    if (edit_.material->speaker(speaker) == wanted) return {speaker};
    if (labelOf(speaker).compare(wanted, Qt::CaseInsensitive) == 0) called.insert(speaker);
  }
  // Tried only if no label fits, so that a speaker who has been given a name can still be called
  // by number.
  for (size_t i = 0; called.empty() && i < speakers_.size(); ++i) {
    if (wanted.compare(QStringLiteral("Speaker %1").arg(i + 1), Qt::CaseInsensitive) == 0)
      called.insert(speakers_[i]);
  }
  if (!called.empty()) return called;
  QStringList labels;
  for (const uint16_t speaker : speakers()) labels += labelOf(speaker);
  throw ToolError(QStringLiteral("\"speaker\" must be one of: %1.").arg(labels.join(QStringLiteral(", "))));
}

QString HeardEdit::textOf(const Stretch& stretch) const {
  const auto [first, end] = wordsIn(stretch);
  QString text;
  for (size_t i = first; i < end && text.size() <= kLongestText; ++i) {
    const QString& word = edit_.material->text(words_[i].text);
    if (list()[words_[i].index].is(kImported) || word.isEmpty()) continue;
    if (!text.isEmpty()) text += u' ';
    text += word;
  }
  if (text.size() <= kLongestText) return text;
  text.truncate(kLongestText);
  // The cut may fall inside a surrogate pair, and half a character must not remain.
  if (text.back().isHighSurrogate()) text.chop(1);
  return text;
}

// A stretch found by time can begin or end inside a silence. An edge unit stays if at least half
// of it is inside: of a silence from 0 to 100, a start at 50 keeps it and one at 60 drops it. At
// least one unit is left, and the frames stay as they were.
Stretch HeardEdit::wholeUnits(const Stretch& stretch) const {
  Stretch whole = stretch;
  const auto isMostlyInside = [&](uint32_t index) {
    const uint64_t from = list().frameOf(index);
    const uint64_t to = from + list()[index].heardFrames();
    return 2 * (std::min(to, stretch.end) - std::max(from, stretch.start)) >= to - from;
  };
  if (whole.first < whole.last && !isMostlyInside(whole.first)) ++whole.first;
  if (whole.first < whole.last && !isMostlyInside(whole.last)) --whole.last;
  while (whole.first < whole.last && !isHeard(list()[whole.first])) ++whole.first;
  while (whole.first < whole.last && !isHeard(list()[whole.last])) --whole.last;
  return whole;
}

Json HeardEdit::spanOf(const Stretch& stretch) const {
  // The ids name whole units, while the times below keep the exact stretch, so the two can differ
  // at the edges.
  const Stretch whole = wholeUnits(stretch);
  const auto [first, end] = wordsIn(whole);
  return {{"unit_span", {list()[whole.first].id, list()[whole.last].id}},
          {"start_ms", millisecondsOf(stretch.start)},
          {"end_ms", millisecondsOf(stretch.end)},
          {"speaker", labelOf(first < end ? words_[first].speaker : list()[whole.first].speaker)},
          {"text", textOf(whole)}};
}

}  // namespace engine
