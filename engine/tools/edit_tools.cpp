/*
 * Turns the assistant's editing tools into plans and hands these to the editor. planEdit() picks a
 * planner by the tool's name; the planner resolves the arguments to stretches or pauses and
 * collects drafts, which say what units to erase and to insert, without changing the edit. Most
 * deletions go through cut() and changes of pauses through resizePause(), and both count what they
 * leave alone because of pending edits or music. stage() proposes the drafts, or explains from
 * those counts why there are none. The drafts hold indices into the list they were planned on, so
 * a plan fits only that list.
 */
#include "engine/tools/edit_tools.h"

#include <algorithm>
#include <cmath>
#include <unordered_map>

#include "engine/tools/phrase_deletion.h"
#include "engine/tools/sound_tools.h"

namespace engine {

namespace {

using Draft = Editor::Draft;

QString counted(size_t count, const char* one, const char* many) {
  return count == 1 ? QStringLiteral("1 ") + QLatin1String(one)
                    : QString::number(count) + u' ' + QLatin1String(many);
}

/// So much of the beginning and of the end of a silence.
std::vector<Unit> endsOf(const Unit& silence, uint64_t head, uint64_t tail) {
  // The two lengths together must not exceed the silence. Of 100 frames, a head of 30 and a tail
  // of 20 leave frames 0 to 30 and 80 to 100.
  std::vector<Unit> ends = partsOf(silence, 0, uint32_t(head));
  std::ranges::copy(partsOf(silence, silence.frames - uint32_t(tail), uint32_t(tail)), back_inserter(ends));
  return ends;
}

/// Whether music that hasn't been separated goes on over a place of the timeline: it would break off there.
bool hasMusicAround(const Snapshot& edit, uint64_t at) {
  const auto isIn = [&](uint64_t frame) {
    const auto music = inside(placesBetween(edit.list, frame, frame + 1), edit.parts->music);
    return !outside(music, edit.parts->separatedMusic).empty();
  };
  // Both neighbouring frames must hold such music. Where it begins or ends at this very place, a
  // cut interrupts nothing.
  return at > 0 && isIn(at - 1) && isIn(at);
}

/// Adds the deletion of a stretch to a draft. Returns false when nothing of it can go.
bool cut(const HeardEdit& edit, const Stretch& stretch, Draft& draft, ToolPlan& plan) {
  // Units that already wait for their deletion are in neither count; waiting counts units of other
  // pending edits.
  uint64_t waiting = 0, free = 0;
  std::vector<Draft::Insertion> rests;
  edit.list().forEach(stretch.first, stretch.last + 1, [&](const Unit& unit, uint32_t index, uint64_t at) {
    if (unit.is(kPendingDelete)) return;
    if (unit.group != 0) {
      ++waiting;
      return;
    }
    ++free;
    if (!unit.is(kSilence)) return;
    // Whole units are erased, so the part of a silence that lies outside the stretch has to be
    // inserted again. With a stretch from 150 to 400 and a silence from 100 to 300, before is 50
    // and behind is 0: the first 50 frames come back.
    const uint64_t before = stretch.start > at ? stretch.start - at : 0;
    const uint64_t behind = at + unit.frames > stretch.end ? at + unit.frames - stretch.end : 0;
    if (before + behind == 0) return;
    rests.push_back({index + 1, endsOf(unit, before, behind)});
  });
  plan.skippedPending += waiting;
  // Only the two edges matter, since music that lies wholly inside goes along. With nothing free
  // the music isn't counted, so the answer names the pending edits as the reason.
  if (free > 0 && (hasMusicAround(edit.edit(), stretch.start) || hasMusicAround(edit.edit(), stretch.end))) {
    ++plan.skippedMusic;
    return false;
  }
  if (free == 0) return false;
  draft.erased.push_back({stretch.first, stretch.last});
  draft.inserted.insert(draft.inserted.end(), rests.begin(), rests.end());
  return true;
}

/// In order, with those that touch joined.
std::vector<Stretch> joined(std::vector<Stretch> stretches) {
  // Sorted by start, so each stretch needs to be compared only with the last run. 0 to 100, 100 to
  // 200 and 150 to 180 become 0 to 200; the maximum keeps the shorter last one from drawing the
  // end back. Without joining, overlapping targets would be cut twice.
  std::ranges::sort(stretches, {}, &Stretch::start);
  std::vector<Stretch> runs;
  for (const Stretch& stretch : stretches) {
    if (runs.empty() || stretch.start > runs.back().end) {
      runs.push_back(stretch);
      continue;
    }
    runs.back().last = std::max(runs.back().last, stretch.last);
    runs.back().end = std::max(runs.back().end, stretch.end);
  }
  return runs;
}

std::vector<Stretch> resolveAll(const HeardEdit& edit, const Json& targets) {
  std::vector<Stretch> stretches;
  for (const Json& target : targets) stretches.push_back(edit.resolve(target));
  return stretches;
}

// Cuts.

ToolPlan deleteBetween(const HeardEdit& edit, const Json& arguments) {
  const Stretch target = edit.resolve(arguments["target"]);
  ToolPlan plan;
  const QString text = edit.textOf(target);
  plan.description =
      text.isEmpty() ? QStringLiteral("Deleted a silence.") : QStringLiteral("Deleted \"%1\".").arg(text);
  addCut(edit, target, plan);
  return plan;
}

/// Whether new words wait in it for their review. Those would stay behind alone.
bool hasWaitingWords(const HeardEdit& edit, const Stretch& stretch) {
  bool isThere = false;
  edit.list().forEach(stretch.first, stretch.last + 1, [&](const Unit& unit, uint32_t, uint64_t) {
    // Waiting silences don't count: only something that is heard would be left behind.
    isThere |= unit.group != 0 && !unit.is(kPendingDelete) && !unit.is(kSilence);
  });
  return isThere;
}

ToolPlan deleteSentences(const HeardEdit& edit, const Json& arguments) {
  ToolPlan plan;
  std::vector<Stretch> sentences;
  for (const Stretch& target : resolveAll(edit, arguments["targets"])) {
    Stretch sentence = edit.sentencesOf(target);
    // The pause behind goes with the sentence; otherwise it would be added to the pause before it.
    if (const auto pause = edit.pauseBehind(sentence.last))
      sentence = edit.between(sentence.first, pause->last);
    // The sentence is left whole and counts as one, however many of its words wait.
    if (hasWaitingWords(edit, sentence))
      ++plan.skippedPending;
    else
      sentences.push_back(sentence);
  }
  // Two targets may lie in the same sentence or in neighbouring ones. They become one passage, and
  // the description counts passages.
  for (const Stretch& run : joined(sentences)) addCut(edit, run, plan);
  plan.description = QStringLiteral("Deleted %1.").arg(counted(plan.drafts.size(), "passage", "passages"));
  return plan;
}

ToolPlan deleteSpeaker(const HeardEdit& edit, const Json& arguments) {
  const std::set<uint16_t> speakers = edit.speakersCalled(requiredString(arguments, "speaker"));
  const auto within = edit.resolve(arguments, "within");
  std::optional<Stretch> turn;
  bool hasWords = false;
  ToolPlan plan;
  // Ends the turn that is being collected. One that consists of silences alone is dropped.
  const auto finish = [&] {
    if (turn && hasWords) addCut(edit, *turn, plan);
    turn.reset();
    hasWords = false;
  };
  edit.list().forEach(within ? within->first : 0, within ? within->last + 1 : edit.list().size(),
                      [&](const Unit& unit, uint32_t index, uint64_t at) {
                        // Passed over without ending the turn, so what lies on both sides of a
                        // pending deletion is cut as one.
                        if (unit.is(kPendingDelete)) return;
                        if (unit.is(kImported) || !speakers.contains(unit.speaker)) return finish();
                        if (!turn) turn = {index, index, at, at};
                        turn->last = index;
                        turn->end = at + unit.frames;
                        hasWords |= !unit.is(kSilence);
                      });
  // The last turn may reach the end of the list, where no other speaker has ended it.
  finish();
  plan.reasonForNothing = QStringLiteral("%1 says nothing there.").arg(edit.labelOf(*speakers.begin()));
  plan.description = QStringLiteral("Deleted %1 of %2.")
                         .arg(counted(plan.drafts.size(), "turn", "turns"), edit.labelOf(*speakers.begin()));
  return plan;
}

ToolPlan keepOnly(const HeardEdit& edit, const Json& arguments) {
  ToolPlan plan;
  const Stretch all = edit.everything();
  // Runs from the end of what was kept last to the start of what is kept next. With units 3 to 4
  // and 8 kept out of 0 to 10, the gaps are 0 to 2, 5 to 7 and 9 to 10.
  Stretch gap = all;
  const auto cutUpTo = [&](uint32_t last, uint64_t end) {
    gap.last = last;
    gap.end = end;
    const auto [word, wordsEnd] = edit.wordsIn(gap);
    // A gap without words stays between two kept stretches, as the pause there. Silence before the
    // first and behind the last goes.
    const bool isPause = word == wordsEnd && gap.start > all.start && end < all.end;  // between what stays
    if (gap.start < gap.end && gap.first <= gap.last && !isPause) addCut(edit, gap, plan);
  };
  // Must be sorted and free of overlaps, or a gap would run backwards.
  for (const Stretch& kept : joined(resolveAll(edit, arguments["targets"]))) {
    // A stretch can begin inside a silence. That unit then belongs to the gap as well, and cut()
    // puts back the part that is kept.
    const bool startsInside = kept.start > edit.list().frameOf(kept.first);
    // When the first unit is kept from its beginning, nothing lies before it, and first - 1 would
    // wrap around.
    if (kept.first > 0 || startsInside) cutUpTo(startsInside ? kept.first : kept.first - 1, kept.start);
    const bool endsInside = kept.end < edit.list().frameOf(kept.last + 1);
    // The two zeros are filled in by cutUpTo() when the gap ends.
    gap = {endsInside ? kept.last : kept.last + 1, 0, kept.end, 0};
  }
  cutUpTo(all.last, all.end);
  plan.reasonForNothing = QStringLiteral("There is nothing else.");
  plan.description = QStringLiteral("Deleted everything else.");
  return plan;
}

/// "Five five one", "bye bye": nobody stutters there.
bool isMeantTwice(const QString& word) {
  static const QStringList words = {"zero",  "oh",    "one",  "two", "three", "four", "five",   "six",
                                    "seven", "eight", "nine", "bye", "no",    "very", "really", "ha"};
  return words.contains(word.toLower()) || (!word.isEmpty() && word[0].isDigit());
}

/// All but the last of up to four words that are said again at once.
ToolPlan removeRepeats(const HeardEdit& edit, const Json& arguments) {
  constexpr size_t kLongest = 4;
  const auto within = edit.resolve(arguments, "within");
  const std::vector<HeardWord>& words = edit.words();
  const auto [from, end] = within ? edit.wordsIn(*within) : std::pair(size_t(0), words.size());
  const auto repeatAt = [&, end = end](size_t at) -> size_t {
    for (size_t length = kLongest; length > 0; --length) {
      if (at + 2 * length > end) continue;
      bool isRepeated = true;
      for (size_t i = at; i < at + length && isRepeated; ++i)
        isRepeated = words[i].facts.word != 0 && words[i].facts.word == words[i + length].facts.word;
      // No sentence may begin inside the two runs, except with their very first word. Somebody who
      // ends a sentence with a word and begins the next with it repeats nothing.
      for (size_t i = at + 1; i < at + 2 * length && isRepeated; ++i) isRepeated = !words[i].startsSentence;
      if (length == 1 && isRepeated)
        isRepeated = !isMeantTwice(edit.textOf(edit.between(words[at].index, words[at].index)));
      if (isRepeated) return length;
    }
    return 0;
  };
  ToolPlan plan;
  for (size_t at = from; at < end;) {
    const size_t length = repeatAt(at);
    // Reaches up to the word that begins the second run, so the pause between the two goes too.
    if (length > 0) addCut(edit, edit.between(words[at].index, words[at + length].index - 1), plan);
    // Goes on with the run that stays, which may be repeated itself: "the the the" gives two cuts
    // and keeps the last word.
    at += std::max<size_t>(1, length);
  }
  plan.reasonForNothing = QStringLiteral("No words are repeated.");
  plan.description = QStringLiteral("Deleted %1.").arg(counted(plan.drafts.size(), "repeat", "repeats"));
  return plan;
}

ToolPlan moveBetween(const HeardEdit& edit, const Json& arguments) {
  const Stretch target = edit.wholeUnits(edit.resolve(arguments["target"]));
  const auto before = edit.resolve(arguments, "before");
  const Stretch place = edit.wholeUnits(before ? *before : edit.resolve(arguments["after"]));
  const char* const name = before ? "before" : "after";
  if (place.first <= target.last && place.last >= target.first)
    throw ToolError(QStringLiteral("\"%1\" must lie outside \"target\".").arg(QLatin1String(name)));
  // The index of the unit that the moved ones will stand before.
  const uint32_t to = before ? place.first : place.last + 1;

  ToolPlan plan;
  plan.kind = StepKind::Paste;
  plan.reasonForNothing = QStringLiteral("It is there already.");
  // For units 3 to 5 both 3 and 6 mean the place where they are already.
  if (to == target.first || to == target.last + 1) return plan;
  Draft draft;
  // Deletion and insertion share one draft, so that neither is proposed without the other. When
  // the deletion isn't possible, nothing is inserted.
  if (!cut(edit, edit.between(target.first, target.last), draft, plan)) return plan;
  std::vector<Unit> units;
  edit.list().forEach(target.first, target.last + 1, [&](const Unit& unit, uint32_t, uint64_t) {
    // Units of pending edits aren't copied; cut() has counted them as skipped.
    if (unit.group == 0) units.push_back(unit);
  });
  // There is a first unit, because cut() returns true only when it found a free one. Its mark
  // would begin a paragraph at the new place.
  units.front().set(kParagraphStart, false);
  draft.inserted.push_back({to, std::move(units)});
  plan.drafts.push_back(std::move(draft));
  plan.description = QStringLiteral("Moved \"%1\".").arg(edit.textOf(target));
  return plan;
}

// Pauses.

struct PauseRule {
  // Either a target or a percentage must be given; with both, the target decides.
  explicit PauseRule(const Json& arguments)
      : longerThan(framesOf(requiredInt(arguments, "longer_than_ms"))),
        target(optionalInt(arguments, "target_duration_ms")),
        percent(optionalInt(arguments, "shorten_by_percent")) {}

  /// As long as it is when the rule doesn't touch it.
  uint64_t lengthOf(const Pause& pause) const {
    // A pause of exactly this length is left as it is.
    if (pause.frames <= longerThan) return pause.frames;
    // 1,000 frames shortened by 30 percent become 700.
    const uint64_t wanted = target
                                ? framesOf(*target)
                                : uint64_t(std::llround(double(pause.frames) * double(100 - *percent) / 100));
    // The rule never lengthens: with a target of 500 frames a pause of 400 stays at 400.
    return std::min(wanted, pause.frames);
  }

  uint64_t longerThan;
  std::optional<qint64> target;
  std::optional<qint64> percent;
};

bool isFree(const Pause& pause) { return pause.waitingUnits == 0 && !pause.hasMusic; }

/// What stays of a pause that gets shorter.
enum class Kept { Ends, Beginning, End };

/// Brings a pause to a length.
void resizePause(const HeardEdit& edit, const Pause& pause, uint64_t frames, ToolPlan& plan,
                 Kept kept = Kept::Ends) {
  if (frames == pause.frames) return;
  // A pause with both pending edits and music counts only as pending, so that it isn't reported
  // twice.
  plan.skippedPending += pause.waitingUnits;
  plan.skippedMusic += pause.hasMusic && pause.waitingUnits == 0;
  if (!isFree(pause)) return;
  std::vector<std::pair<uint32_t, Unit>> silences;
  edit.list().forEach(pause.first, pause.last + 1, [&](const Unit& unit, uint32_t index, uint64_t) {
    if (!unit.is(kPendingDelete)) silences.push_back({index, unit});
  });
  Draft draft;
  // Takes one unit out and puts its successors behind its index. With no units the silence just
  // disappears.
  const auto replace = [&](uint32_t index, std::vector<Unit> units) {
    draft.erased.push_back({index, index});
    if (!units.empty()) draft.inserted.push_back({index + 1, std::move(units)});
  };
  // A single silence gets a new length and stays one unit, where keeping both ends would make two
  // of it. Length 0 goes the other way, since it would leave a unit without frames.
  const bool isOneUnit = silences.size() == 1 && kept == Kept::Ends && frames > 0;
  if (frames > pause.frames || isOneUnit) {
    auto& [index, unit] = silences.back();
    // When the pause gets shorter, the difference wraps around and the sum wraps back: going from
    // 1,000 to 300 adds 2^32 - 700 and gives 300.
    unit.frames += uint32_t(frames - pause.frames);
    replace(index, {unit});
  } else {
    const uint64_t tail = kept == Kept::Ends ? tailOf(uint32_t(frames)) : kept == Kept::End ? frames : 0;
    // Frames before headEnd and from tailStart on stay, counted from the start of the pause. For
    // silences of 400 and 600 frames, a new length of 300 and a tail of 100 these are 200 and 900:
    // the first keeps its first 200 frames, the second its last 100.
    const uint64_t headEnd = frames - tail, tailStart = pause.frames - tail;
    uint64_t at = 0;
    for (const auto& [index, unit] : silences) {
      const uint64_t end = at + unit.frames;
      const uint64_t head = std::clamp(headEnd, at, end) - at, rest = end - std::clamp(tailStart, at, end);
      // A silence that stays whole is not touched.
      if (head + rest < unit.frames) replace(index, endsOf(unit, head, rest));
      at = end;
    }
  }
  plan.drafts.push_back(std::move(draft));
}

ToolPlan shortenPauses(const HeardEdit& edit, const Json& arguments) {
  const PauseRule rule(arguments);
  ToolPlan plan;
  plan.kind = StepKind::ResizeSilence;
  // Pauses that the rule leaves alone add no draft, so the number of drafts is the number of
  // shortened pauses.
  for (const Pause& pause : edit.pauses(edit.resolve(arguments, "within")))
    resizePause(edit, pause, rule.lengthOf(pause), plan);
  plan.reasonForNothing = QStringLiteral("No silent pause is that long.");
  plan.description = QStringLiteral("Shortened %1.").arg(counted(plan.drafts.size(), "pause", "pauses"));
  return plan;
}

ToolPlan deleteSilences(const HeardEdit& edit, const Json& arguments) {
  const uint64_t longerThan = framesOf(optionalInt(arguments, "longer_than_ms").value_or(1000));
  ToolPlan plan;
  for (const Pause& pause : edit.pauses(edit.resolve(arguments, "within")))
    if (pause.frames > longerThan) resizePause(edit, pause, 0, plan);
  plan.reasonForNothing = QStringLiteral("No silence is that long.");
  plan.description = QStringLiteral("Deleted %1.").arg(counted(plan.drafts.size(), "silence", "silences"));
  return plan;
}

ToolPlan trimEdges(const HeardEdit& edit, const Json& arguments) {
  const uint64_t kept = framesOf(optionalInt(arguments, "keep_ms").value_or(250));
  const auto edge = optionalString(arguments, "edge");
  if (edge && edge != u"start" && edge != u"end")
    throw ToolError(QStringLiteral("\"edge\" must be \"start\" or \"end\"."));
  ToolPlan plan;
  plan.reasonForNothing = QStringLiteral("There is no silence to trim.");
  plan.description = edge ? QStringLiteral("Trimmed the silence at the %1.").arg(*edge)
                          : QStringLiteral("Trimmed the silence at the edges.");
  // Without words there is no edge between speech and silence.
  if (edit.words().empty()) return plan;
  const auto trim = [&](const std::optional<Pause>& pause, Kept side) {
    if (pause && pause->frames > kept) resizePause(edit, *pause, kept, plan, side);
  };
  // Without "edge" both conditions hold and both sides are trimmed. What stays of each pause is
  // the part next to the words.
  if (edge != u"end") trim(edit.pauseBefore(edit.words().front().index), Kept::End);
  if (edge != u"start") trim(edit.pauseBehind(edit.words().back().index), Kept::Beginning);
  return plan;
}

/// A place between two units that a call names with "before" or "after".
struct Seam {
  uint32_t index = 0;  ///< of the unit behind it
  std::optional<Pause> pause;
  bool isFilled = false;  ///< no word stands there, but something is heard

  Seam(const HeardEdit& edit, const Json& arguments) {
    const auto before = edit.resolve(arguments, "before");
    const Stretch target = edit.wholeUnits(before ? *before : edit.resolve(arguments["after"]));
    const std::vector<HeardWord>& words = edit.words();
    const auto [first, end] = edit.wordsIn(target);
    if (first < end) {  // The silences at its edge are part of the pause there.
      const uint32_t word = before ? words[first].index : words[end - 1].index;
      index = before ? word : word + 1;
      pause = before ? edit.pauseBefore(word) : edit.pauseBehind(word);
    } else {
      index = before ? target.first : target.last + 1;
      // A target without words lies in the pause behind the last word before it. When no word
      // comes before, UINT32_MAX stands in place of that word's index.
      pause = first > 0 ? edit.pauseBehind(words[first - 1].index) : edit.pauseBehind(UINT32_MAX);
    }
    const auto isSilence = [&](uint32_t unit) {
      return unit < edit.list().size() && edit.list()[unit].is(kSilence) &&
             !edit.list()[unit].is(kPendingDelete);
    };
    // A silence touches the place and yet there is no pause: something else must sound during it.
    isFilled = !pause && (isSilence(index) || (index > 0 && isSilence(index - 1)));
  }
};

void insertSilence(const HeardEdit& edit, uint32_t before, uint64_t frames, ToolPlan& plan) {
  // Takes over the speaker of the unit before it, so it doesn't break up that speaker's turn in
  // deleteSpeaker(). At the very beginning it is 0.
  const uint16_t speaker = before > 0 ? edit.list()[before - 1].speaker : 0;
  const Unit silence = {.frames = uint32_t(frames), .speaker = speaker, .flags = kSilence};
  plan.drafts.push_back({.inserted = {{before, {silence}}}});
}

ToolPlan insertPause(const HeardEdit& edit, const Json& arguments) {
  const qint64 duration = requiredInt(arguments, "duration_ms");
  ToolPlan plan;
  plan.kind = StepKind::InsertSilence;
  // Adds to a pause that is there already; resizeOnePause() is the one that sets its length.
  insertSilence(edit, Seam(edit, arguments).index, framesOf(duration), plan);
  plan.description = QStringLiteral("Added a pause of %1 s.").arg(double(duration) / 1000);
  return plan;
}

ToolPlan resizeOnePause(const HeardEdit& edit, const Json& arguments) {
  const qint64 duration = requiredInt(arguments, "duration_ms");
  const Seam seam(edit, arguments);
  ToolPlan plan;
  plan.kind = StepKind::ResizeSilence;
  plan.reasonForNothing = QStringLiteral("The pause is that long already.");
  plan.description = QStringLiteral("Changed a pause to %1 s.").arg(double(duration) / 1000);
  // A pause is resized, a silence with sound is refused, and between words that touch a new
  // silence is inserted. Without a pause and with a duration of 0 the plan stays empty, and its
  // reason is true as it stands.
  if (seam.pause) {
    resizePause(edit, *seam.pause, framesOf(duration), plan);
  } else if (seam.isFilled) {
    plan.reasonForNothing = QStringLiteral("That is no pause: something is heard there.");
  } else if (duration > 0) {
    insertSilence(edit, seam.index, framesOf(duration), plan);
  }
  return plan;
}

ToolPlan changeSpeed(const HeardEdit& edit, const Json& arguments) {
  return planPace(edit, edit.wholeUnits(edit.resolve(arguments["target"])),
                  requiredDouble(arguments, "speed"));
}

}  // namespace

// Even when no draft is added, the plan's counts of skipped places may have grown; stage() takes
// its reason from them.
void addCut(const HeardEdit& edit, const Stretch& stretch, ToolPlan& plan) {
  Draft draft;
  if (cut(edit, stretch, draft, plan)) plan.drafts.push_back(std::move(draft));
}

// Uses the same rule and the same test for free pauses as shortenPauses(), but only adds up and
// makes no drafts.
ShortenedPauses previewShortenPauses(const HeardEdit& edit, const Json& arguments) {
  const PauseRule rule(arguments);
  const auto within = edit.resolve(arguments, "within");
  ShortenedPauses shortened;
  for (const Pause& pause : edit.pauses(within)) {
    const uint64_t length = rule.lengthOf(pause);
    if (length == pause.frames) continue;
    shortened.sounding += pause.hasMusic;
    if (!isFree(pause)) continue;
    ++shortened.count;
    shortened.removedFrames += pause.frames - length;
  }
  // Silences during which something is heard are not among the pauses. This second pass counts
  // those that the rule would have shortened, one unit at a time.
  edit.list().forEach(within ? within->first : 0, within ? within->last + 1 : edit.list().size(),
                      [&](const Unit& unit, uint32_t index, uint64_t) {
                        const Pause silence = {.frames = unit.heardFrames()};
                        if (unit.is(kSilence) && rule.lengthOf(silence) < silence.frames)
                          shortened.sounding += !edit.isPause(unit, index);
                      });
  return shortened;
}

ToolPlan planEdit(std::string_view tool, const HeardEdit& edit, const Json& arguments) {
  using Plan = ToolPlan (*)(const HeardEdit&, const Json&);
  static const std::unordered_map<std::string_view, Plan> plans = {
      {"delete_phrases", deletePhrases},   {"remove_adjacent_repeats", removeRepeats},
      {"delete_between", deleteBetween},   {"delete_sentences", deleteSentences},
      {"delete_speaker", deleteSpeaker},   {"keep_only", keepOnly},
      {"move_between", moveBetween},       {"shorten_pauses", shortenPauses},
      {"delete_silences", deleteSilences}, {"trim_edge_silence", trimEdges},
      {"insert_pause", insertPause},       {"resize_pause", resizeOnePause},
      {"change_speed", changeSpeed}};
  // Throws std::out_of_range for a name that isn't in the table, so callers may pass only these
  // tools.
  return plans.at(tool)(edit, arguments);
}

Json stage(Editor& editor, std::string_view tool, const ToolPlan& plan) {
  Json result = plan.details;
  // Told also when the plan is applied: a part of it may have been skipped.
  if (plan.skippedPending > 0) result["skipped_pending"] = plan.skippedPending;
  if (plan.skippedMusic > 0) result["music_skipped"] = plan.skippedMusic;
  if (plan.drafts.empty()) {
    const bool isBlocked = plan.skippedPending + plan.skippedMusic > 0;
    result["status"] = isBlocked ? "blocked" : "nothing_to_do";
    // Music is named first when both kinds were skipped.
    result["reason"] =
        plan.skippedMusic > 0
            ? QStringLiteral("Music was heard there. It must be separated before that can be edited.")
        : isBlocked ? QStringLiteral("That place has pending edits. Apply or discard them first.")
                    : plan.reasonForNothing;
    return result;
  }
  // Signed, because most of these tools make the edit shorter and the difference is then negative.
  // It is taken before propose(), which changes the list.
  const auto before = int64_t(editor.list().frames());
  const QString name =
      plan.groupName.isEmpty() ? QString::fromLatin1(tool.data(), qsizetype(tool.size())) : plan.groupName;
  Json groups = Json::array();
  // The ids are sent as text, since many JSON readers hold numbers as doubles, which are exact
  // only up to 2^53.
  for (const uint64_t group : editor.propose(name, plan.drafts, plan.kind))
    groups.push_back(std::to_string(group));
  const int64_t change = int64_t(editor.list().frames()) - before;
  result["status"] = "applied";
  result["staged"] = true;
  result["group_ids"] = std::move(groups);
  result["description"] = plan.description;
  result["duration_change_ms"] = std::llround(double(change) / kFramesPerMillisecond);
  return result;
}

}  // namespace engine
