/*
 * Turns requests to delete, keep, move or copy parts of a recording, or to change their speed,
 * into steps. cuttingRequests() pairs patterns with functions that get the matched slots and
 * return a Reading: steps, a question, a refusal, a mere remark, or `fits` false where the words
 * mean something else. Most deletions end in removePart, and what shall be kept goes through
 * keepOnly. Several functions fill a slot in a copy of the match and hand it to another one, so
 * slot names must agree between patterns and code. Where a version is copied first, the order of
 * the steps makes the cut fall on the copy.
 */
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/speech/spoken_kinds.h"

using namespace readings;

namespace {

// Picks the narrowest step that covers what was asked: inside or beside one place, among one
// speaker's words, or through the whole recording. Both removePart and the "everywhere" patterns
// end here, the latter even when the target itself isn't marked as every.
Reading removeEvery(const Target& text) {
  if (text.isThing && !text.isQuoted) return {.fits = false};  // "Delete all versions"
  // With `beside` at 0 the text is looked for in the place itself; otherwise beyond() supplies the
  // stretch on the side that was told. A speaker, where one is named, narrows the step further.
  if (text.near.size() == 1) {  // "Every “you know” before “winter”", "... in the last sentence"
    Step cut = {.tool = "delete_between",
                .places = {{"within", text.beside == 0 ? text.near.front() : beyond(text)}},
                .spoken = {text.text},
                .anyOf = {text.text}};
    if (!text.speaker.isEmpty()) cut.speaker = text.speaker;
    return does(cut, about(text));
  }
  if (!text.speaker.isEmpty())  // `Bob's "you know"s`
    return does({.tool = "delete_between", .speaker = text.speaker, .anyOf = {text.text}},
                {.speaker = text.speaker});
  return does({.tool = "delete_phrases", .arguments = {{"phrases", {text.text}}}, .spoken = {text.text}},
              about(text));
}

/// All before what the episode shall start with, or behind its new end
Reading removeAround(const Match& match, bool isStart) {
  // An explicit "before" or "with" wins over the selection, and the place found in the match comes
  // last. A default Target stands for the selection, here as in the rest of these functions.
  const auto before = match.target("before:Target"), with = match.target("with:Target");
  const Target edge = before                   ? *before
                      : with                   ? *with
                      : match.has("selection") ? Target()
                                               : placeOf(match).target;
  // The recording's own border, as a moment without length. It serves as the outer end when the
  // other end is a text or the selection, whose time isn't known here.
  const Target end = {.kind = Target::Kind::Time,
                      .startMs = isStart ? 0 : Target::kToTheEnd,
                      .endMs = isStart ? 0 : Target::kToTheEnd};
  // An edge has to be one point, a text or the selection. "The first minute" has a start and an
  // end that differ, so it is declined rather than guessing which of them was meant.
  const bool isMoment = edge.kind == Target::Kind::Time && edge.startMs == edge.endMs;
  if (!isMoment && edge.kind != Target::Kind::Text && edge.kind != Target::Kind::Selection)
    return {.fits = false};
  // For a moment the times are enough: starting at 1:00 removes 0 to 60000, ending at 1:00 removes
  // 60000 to the end.
  Target rest = {.kind = Target::Kind::Time,
                 .startMs = isStart ? 0 : edge.endMs,
                 .endMs = isStart ? edge.startMs : Target::kToTheEnd};
  // The ends go in the order of time, so the border comes first for a new start and last for a new
  // end. `leavesEnds` keeps the edge text itself, as in "end after the goodbye"; with "before" the
  // edge goes along with the rest.
  if (!isMoment)
    rest = {.kind = Target::Kind::Between,
            .ends = isStart ? QList<Target>{end, edge} : QList<Target>{edge, end},
            .leavesEnds = !before};  // "It should end before the goodbye"
  return does({.tool = "delete_between", .places = {{"target", rest}}},
              isMoment ? Subject{.place = edge} : about(edge));
}

/// "The sponsor block from ... to ...": a name that tells the editor nothing. "Starter" in "delete starter in
/// the first minute" is what shall go.
bool isPlainName(const QString& text) {
  // At most four words, at least one of which must name a part. Words without a known meaning
  // pass, which lets "sponsor" through, while a known meaning that is neither a part nor filling
  // makes the name tell something, and the answer is false.
  constexpr qsizetype kLongest = 4;
  static const std::vector<int> parts =
      meanings({"by meaning", "passage", "utterance", "turn", "start", "end"});
  static const int filling = meaning("filling");
  const Words words = wordsOf(text);
  bool namesPart = false;
  for (const std::vector<Lexicon::Found>& found : Lexicon::instance().meaningsIn(words)) {
    const auto isAmong = [&](const std::vector<int>& known) {
      return std::ranges::any_of(found, [&](const Lexicon::Found& one) {
        return std::ranges::find(known, one.meaning) != known.end();
      });
    };
    // A word may have several meanings; one that fits is enough for it to count.
    namesPart |= isAmong(parts);
    if (!found.empty() && !isAmong(parts) && !isAmong({filling})) return false;
  }
  return namesPart && words.size() <= kLongest;
}

// Chooses the step that fits the kind of target. The order of the checks matters, since a target
// can satisfy several of them: questions before whole speakers, every mention of a word before
// sentences, and the plain stretch last, for what nothing else has caught.
Reading removePart(const Target& target) {
  // Each part is read on its own, and their steps are strung together. The subject is the whole
  // list, so a later "them" can mean all of it.
  if (target.kind == Target::Kind::Several) {
    Reading all = {.subject = about(target)};
    for (const Target& part : target.ends) {
      const Reading one = removePart(part);
      // A part without steps, be it a question, a refusal or no fit, answers for the whole list.
      // Otherwise the other parts would be cut while this one was silently left out.
      if (one.steps.isEmpty()) return one;
      all.steps << one.steps;
    }
    return all;
  }
  // A moment has no length to cut, so the range is asked for. One marked `isGone` is let through
  // to the steps below.
  if (target.kind == Target::Kind::Time && target.startMs == target.endMs && !target.isGone)
    return asks("From when to when should I cut?", QStringLiteral("delete from %1"));
  if (target.kind == Target::Kind::Everything)
    return {.refusal = QStringLiteral("I won't delete the whole recording.")};
  // Matches only when the whole text is "speaker" and one word, in any case: "Speaker 2" does,
  // "speaker 2 story" doesn't. In quotation marks the same words are something that was said, and
  // stay text.
  static const QRegularExpression kSpeaker(QStringLiteral("^speaker \\w+$"),
                                           QRegularExpression::CaseInsensitiveOption);
  if (!target.isQuoted && kSpeaker.match(target.text).hasMatch())
    return does({.tool = "delete_speaker", .speaker = target.text});
  // Has to come before the next check, which takes every turn of the speaker and would delete all
  // that person says instead of the chosen ones.
  if (target.isTurn && target.isEvery && target.isQuestion)  // "All of Bob's answers"
    return does({.tool = "delete_sentences", .places = {{"targets", target}}}, about(target));
  // Without exceptions the speaker goes as a whole; with some, deletingWithout() builds the step
  // from the same deletion and the parts to spare.
  if (target.isTurn && target.isEvery) {
    const Step all = {.tool = "delete_speaker", .speaker = target.speaker};
    return does(target.spared.isEmpty() ? all : deletingWithout(all, target.spared),
                {.speaker = target.speaker});
  }
  // Repeated words go to removeEvery. Sentences are held back from it, because there the text only
  // describes the sentence and isn't itself what should be deleted.
  if (target.kind == Target::Kind::Text && target.isEvery && !target.isSentence) return removeEvery(target);
  if (target.isSentence)
    return does({.tool = "delete_sentences", .places = {{"targets", target}}}, about(target));
  // One stretch or one mention. Only a text becomes the subject here; for a time or the selection
  // the subject stays empty.
  return does({.tool = "delete_between", .places = {{"target", target}}},
              target.kind == Target::Kind::Text ? about(target) : Subject());
}

// Serves many patterns, from a bare "remove" to "everything without Target". Slots with a meaning
// of their own are handled first; what is left is a target from `Part`, from `Target` or from what
// was spoken of before, and that goes to removePart. makeVersion calls this too, for "a copy
// without ...".
Reading removeTarget(const Match& match) {
  if (match.has("Few")) {
    const Target part = *match.target("Part");
    // "The question in the first minute" isn't that minute.
    const bool isStretch =
        part.kind == Target::Kind::Between || (part.kind == Target::Kind::Time && part.startMs > 0 &&
                                               part.startMs < part.endMs && part.endMs < Target::kToTheEnd);
    // The stretch already settles where to cut, so the words in front may only be a name for it.
    // If they said more, as "starter" does, cutting the whole stretch would remove far too much.
    if (!isStretch || !isPlainName(match.text("Few"))) return {.fits = false};
  }
  // Cutting off at a place removes what lies behind it, which is the same as giving the recording
  // a new end there.
  if (match.has("cutting_off")) return removeAround(match, false);
  // Only the opening clause is read as a deletion here, and only for a topic or a quoted text.
  // Later clauses or vaguer parts are left to other readings.
  if (match.has("but_not")) {  // "Keep the sponsor's name but not the line with the code"
    const Target part = *match.target("Part");
    return match.isFirst && (part.isTopic || part.isQuoted) ? removePart(part) : Reading{.fits = false};
  }
  // These patterns describe the stretch completely, so no further check is needed. `Between` is
  // asked for first and wins if both are there.
  for (const char* stretch : {"Between", "Beyond"})
    if (const auto target = match.target(stretch))
      return does({.tool = "delete_between", .places = {{"target", *target}}});
  // `Text` is moved to `Target` and the function starts over with the copy. Erasing `Text` is what
  // ends the recursion: left in place, it would lead back to this branch without end.
  if (match.has("Text")) {  // "this sentence: ..."
    Match named = match;
    named.slots["Target"] = *match.slot("Text");
    named.slots.erase("Text");
    return removeTarget(named);
  }
  if (match.has("without") && match.has("everything") && !match.isWished)
    return {.fits = false};  // "I'd like the episode without the ad", but not "the episode without the ad"
  const Subject& subject = *match.subject;
  static const int profanity = meaning("profanity");
  // "That word" points at something mentioned before. If the target turns out to be the clause in
  // front, with a swear word in it and no quotation marks, deleting the clause would be wrong, so
  // the match is declined and a shorter one can take over.
  if (match.has("that_word") && !match.has("Part")) {  // "Bob swears once, | lose that word"
    const Slot* const told = match.slot("Target");
    const bool isOfClause =
        told && !told->target.isQuoted &&
        std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(told->text)), [](const auto& found) {
          return std::ranges::find(found, profanity, &Lexicon::Found::meaning) != found.end();
        });
    if (isOfClause) return {.fits = false};
    // With no target of its own and swearing as the subject of this turn, "that word" means the
    // swear words: all of them, or only those of the speaker who was spoken of.
    if (!told && subject.meaning == profanity && !subject.isOfLastTurn)
      return subject.speaker.isEmpty()
                 ? does({.tool = "delete_profanity"})
                 : does({.tool = "delete_between", .speaker = subject.speaker, .anyOf = kSwearWords});
  }
  // "The sentence with the brick, cut that word": which one?
  if (match.has("that_word") && match.has("Target") && match.target("Target")->isSentence)
    return {.fits = false};
  const bool isNamed = match.has("Part") || match.has("Target");  // "The word patience is odd, delete"
  // A bare verb leans on the subject. That needs a target, mentioned in this turn and not in the
  // last one, and no selection that could be meant just as well.
  if (!isNamed && (!subject.target || subject.isOfLastTurn || match.hasSelection)) return {.fits = false};
  // "“Starter” gets on my nerves, remove the word", but not "..., and the word “basically”"
  if (!isNamed && match.has("that_word") && (!match.hasOwnVerb || subject.target->isSentence))
    return {.fits = false};
  // Both branches are sure to hold a value: `isNamed` stands for one of the two slots, and without
  // it the check above has made certain that the subject has a target.
  const Target target = isNamed ? *match.target(match.has("Part") ? "Part" : "Target") : *subject.target;
  // Tells the participle from the order. If an unquoted target ends in a form such as "is" or
  // "got" and the removing word comes behind it, the sentence describes a state. A quoted text may
  // well end in "is", so it is exempt.
  static const QRegularExpression kCopula(QStringLiteral("(^| )(is|are|was|were|got|gets|sounds)$"),
                                          QRegularExpression::CaseInsensitiveOption);
  if (isNamed && !target.isQuoted && kCopula.match(target.text).hasMatch() && match.slot("remove") &&
      match.slot("remove")->begin >= match.slot(match.has("Part") ? "Part" : "Target")->end)
    return {.fits = false};  // "The last word is cut off"
  return removePart(target);
}

/// "Keep what is between “hello” and “goodbye”" keeps them, too.
Step keepOnly(Target target) {
  // `leavesEnds` survives only for a stretch with two ends of different kinds, say a time and a
  // text, that doesn't reach to the end. Between “hello” and “goodbye” both ends are texts, so the
  // flag is cleared and both stay in.
  target.leavesEnds &=
      !target.reachesEnd && target.ends.size() == 2 && target.ends[0].kind != target.ends[1].kind;
  // An empty target asks for the selection to be kept.
  return {.tool = "keep_only", .places = {{"targets", target}}};
}

// Builds a single move_between step with the part and either an "after" or a "before" place.
// moveToEdge calls this as well, when its match names a neighbour instead of the very edge.
Reading moveTarget(const Match& match) {
  // Here both sides are called `Part`, so the place is copied to the name that the code below
  // looks for. `having_it` has to be erased, or the call would end up here again. Later clauses
  // are declined.
  if (match.has("having_it")) {  // "I'd like to have “hello” before “welcome”", but not "we have ..."
    Match move = match;
    for (const char* side : {"after", "before"})
      if (const Slot* const place = match.slot((QByteArray(side) + ":Part").constData()))
        move.slots[QByteArray(side) + ":Target"] = *place;
    move.slots.erase("having_it");
    return match.isFirst ? moveTarget(move) : Reading{.fits = false};
  }
  // A gap is expressed by its first end: between the second and the third sentence means after the
  // second. So it's that end which must be a text, and there have to be two.
  if (const auto gap = match.target("Between")) {  // "... between the second and the third sentence"
    if (gap->ends.size() != 2 || gap->ends[0].kind != Target::Kind::Text) return {.fits = false};
    const Target part = *match.target("Target");
    return does({.tool = "move_between", .places = {{"target", part}, {"after", gap->ends[0]}}}, about(part));
  }
  const Slot* const comes = match.slot("comes");  // "“Goodbye” comes after “hello”" tells it.
  if (comes && !match.has("set") && !match.isWished && (*match.words)[comes->begin].is("comes"))
    return {.fits = false};
  // "Insert “hello” after “welcome”" wants words that nobody said yet.
  if (match.has("insert") && (match.target("Part")->isQuoted || !match.target("Part")->isSentence))
    return {.fits = false};
  // If there is no "after", the place comes from "ahead of" or "before", and both give a "before"
  // step. The patterns that lead here name at least one of the three.
  const bool isAfter = match.has("after:Target");
  Target to = *match.target(isAfter                      ? "after:Target"
                            : match.has("ahead_of:Part") ? "ahead_of:Part"
                                                         : "before:Target");
  if (to.kind == Target::Kind::Between) return {.fits = false};  // "It can go, from “hello” to “goodbye”"
  to.isThing = false;
  const Target part = *match.target(match.has("Part") ? "Part" : "Target");
  if (part.kind == Target::Kind::Everything) return {.fits = false};  // "It should end after “goodbye”"
  return does({.tool = "move_between", .places = {{"target", part}, {isAfter ? "after" : "before", to}}},
              about(part));
}

/// "The last two sentences", "my question and his answer"
Reading swapParts(const Match& match) {
  // The step needs exactly two parts. They come as a list, as one part with a second slot behind
  // it, or as a pair of sentences that is taken apart below.
  Target parts = *match.target("Part");
  if (match.has("by_word:Target"))
    parts = {.kind = Target::Kind::Several, .ends = {parts, *match.target("by_word:Target")}};
  // Only a pair known by its position can be split; one with a text or a place is left as it is.
  // Counted from the start, occurrence 1 gives sentences 1 and 2. Counted from the end, -1 gives
  // -2 and -1, so the earlier sentence comes first either way.
  if (parts.isSentence && parts.text.isEmpty() && parts.near.isEmpty() && parts.sentences == 2) {
    Target first = parts, second = parts;
    first.sentences = second.sentences = 1;
    (parts.occurrence > 0 ? second : first).occurrence += parts.occurrence > 0 ? 1 : -1;
    parts = {.kind = Target::Kind::Several, .ends = {first, second}};
  }
  // Things that can trade places have clear borders: a quoted text, a sentence or a turn. Times
  // and loose words are declined, as is anything that isn't a pair.
  const auto isPart = [](const Target& part) { return part.isQuoted || part.isSentence || part.isTurn; };
  if (parts.kind != Target::Kind::Several || parts.ends.size() != 2 ||
      !std::ranges::all_of(parts.ends, isPart))
    return {.fits = false};
  return does({.tool = "move_between", .places = {{"target", parts}}, .isSwap = true}, about(parts));
}

// "At the end" more often tells where something is than where it should go. So the match needs
// some sign of a wish, worked out first, before a step is built that puts the part after or before
// everything.
Reading moveToEdge(const Match& match) {
  const bool isSelected = match.hasSelection && match.has("Part") &&  // "This at the very end, please"
                          match.target("Part")->kind == Target::Kind::Selection;
  // "The last sentence first", "make it the last one", but not "take out the um in the opening"
  const auto isNextTo = [&](std::initializer_list<const char*> edges) {
    // The edge must follow the part with at most one word between them. With the part ending at 3,
    // an edge that begins at 3 or 4 counts, one at 5 doesn't.
    const Slot* const part = match.slot("Part");
    return part && std::ranges::any_of(edges, [&](const char* edge) {
             return match.has(edge) && match.slot(edge)->begin <= part->end + 1;
           });
  };
  const bool isTold = isNextTo({"to_the_end", "to_the_start"}),
             isSet = match.has("making") && isNextTo({"to", "end|last", "start|first"});
  // One sign is enough: a wish, the selection, a verb of moving, "comes", or one of the two tests
  // of nearness above.
  const bool isAsked =
      match.isWished || isSelected || match.has("move") || match.has("comes") || isSet || isTold;
  if (!isAsked) return {.fits = false};  // "The question at the end"
  // "To the end, after “goodbye”"
  const auto beside =
      match.has("after:Target") ? match.target("after:Target") : match.target("before:Target");
  // A neighbour usually decides where the part goes, and moveTarget takes over. With "very" and a
  // neighbour that isn't quoted, the edge itself is meant, and the neighbour only describes it.
  const bool isVeryEdge =  // "To the very end, after the goodbye"
      beside && !beside->isQuoted && hasAny(*match.words, "very");
  if (beside && !isVeryEdge) return moveTarget(match);
  const bool isEnd = match.has("end|last") || match.has("to_the_end");
  // The edge is written as the whole recording: after everything is the end, before everything is
  // the start.
  const Target edge = {.kind = Target::Kind::Everything},
               part = *match.target(match.has("Part") ? "Part" : "Target");
  if (part.kind == Target::Kind::Time && part.startMs == part.endMs)
    return {.fits = false};  // "I need three seconds at the end"
  Reading reading =
      does({.tool = "move_between", .places = {{"target", part}, {isEnd ? "after" : "before", edge}}},
           about(part));
  // "The last sentence first: ..." has an edit of its own.
  reading.isRemark = isTold && match.isFirst && !match.subject->hasEdited;
  return reading;
}

/// Of now; 0 where the request doesn't tell. `direction` is 1 for faster, -1 for slower.
double speedIn(const Match& match, int direction) {
  // `Tempo` overrides `HowFast`, and a factor overrides both. An amount given only by a word such
  // as "a bit" has a meaning but no number; it returns 0, and the callers then take a usual step
  // in the direction asked for.
  const Slot* how = match.slot("HowFast");
  for (const char* part : {"Tempo", "to:Factor|Factor"})
    if (match.has(part)) how = match.slot(part);
  if (!how || how->meaning >= 0) return 0;
  // "1.5x" and other numbers without a percent sign are the new speed already.
  if (how->unit != Slot::Unit::Percent) return how->number;
  constexpr double kMostStep = 50;                // "Slower, 90 %" isn't by 90 %.
  // A percentage is either a change or the speed itself. "Faster by 20 %" gives 1 + 0.2 = 1.2, and
  // "slower by 20 %" gives 0.8. "Slower, 90 %" is too large for a step and gives 0.9. "Faster, 80
  // %" still counts as a step, 1.8, since 0.8 would be slower; "faster, 120 %" gives 1.2.
  const bool isStep = how->number < kMostStep ||  // also "faster, like 20 %"
                      (!how->isGoal && (how->isStep || (direction > 0 && how->number <= 100)));
  return isStep && direction != 0 ? 1 + direction * how->number / 100 : how->number / 100;
}

// "Slower" or "faster" wins over "raise" and "reduce". 0 means that the request names no
// direction, so a percentage can only be the speed itself.
int speedDirection(const Match& match) {
  const QString way = match.text("slower|faster");
  if (!way.isEmpty()) return way == u"slower" ? -1 : 1;
  const QString verb = match.text("raise|reduce");
  return verb.isEmpty() ? 0 : verb == u"raise" ? 1 : -1;
}

// Shared by the two functions that change the speed, when the result falls outside of 0.5 to 2.
// The limits in the question have to match the isWithin() checks there.
Reading askForSpeed() {
  return asks("How fast? The speed can be 0.5 to 2.", QStringLiteral("change the speed of this part to %1"));
}

/// Of all that one speaker says
Reading changeSpeedOf(const QString& speaker, const Match& match) {
  // Without an amount this only asks, because it would touch every turn of the speaker. With one
  // it makes a step, and reports the percentage if the amount was only a word.
  const int direction = speedDirection(match);
  const Slot* const how = match.slot("HowFast");
  if (!how) {
    // The same words serve as the question and as the request that goes with it, so they should
    // stay a sentence that the patterns below can read, like "speed up everything Bob says by
    // 10%".
    const QString request =
        QStringLiteral("%1 everything %2 says by %3%")
            .arg(direction < 0 ? QStringLiteral("slow down") : QStringLiteral("speed up"), speaker)
            .arg(kSpeechSteps.usual);
    return {.question = whether(QStringLiteral("Shall I %1?").arg(request), request)};
  }
  double speed = speedIn(match, direction);
  const double step = kSpeechSteps.of(how->text);
  // 0 from speedIn means an amount without a number. The step for that word is then applied in the
  // direction asked for: with 10 and "slower" the speed is 1 - 0.1 = 0.9.
  const bool isVague = speed == 0;
  if (isVague) speed = 1 + direction * step / 100;
  if (!isWithin(speed, 0.5, 2)) return askForSpeed();
  // The place is the whole recording, and the speaker and `isForEachTurn` narrow it to that
  // person's turns. Rounding to three places keeps the odd digits of floating-point arithmetic out
  // of the argument.
  return does({.tool = "change_speed",
               .arguments = {{"speed", std::round(speed * 1000) / 1000}},
               .places = {{"target", {.kind = Target::Kind::Everything}}},
               .speaker = speaker,
               .remark = isVague ? QStringLiteral("I took %1%.").arg(step) : QString(),
               .isForEachTurn = true},
              {.speaker = speaker});
}

/// "The last sentence at 1.25x", but not "the last sentence at 2"
bool namesSpeed(const Match& match) {
  static const QRegularExpression kTimes(QStringLiteral("(x|times|speed)$"));
  return match.has("speed") || match.has("as_fast") || kTimes.match(match.text("HowFast")).hasMatch();
}

/// "The ad is too fast"
Reading complainOfSpeed(const Match& match, const Read& read) {
  // A complaint is read as the opposite wish: "too slow" asks for faster. The slot is set in a
  // copy, and created there if the pattern has none, so that speedDirection finds it. What comes
  // back is marked as a remark and not as an order.
  Match wish = match;
  wish.slots["slower|faster"].text =
      match.text("slow|fast") == u"slow" ? QStringLiteral("faster") : QStringLiteral("slower");
  Reading reading = read(wish);
  reading.isRemark = true;
  return reading;
}

// Decides first whose or which part is meant, then rules out sentences that only look like a
// request for speed, and only then works out the number. The patterns that call the part something
// else copy it to `Target` before they come here.
Reading changeSpeed(const Match& match) {
  const Subject& subject = *match.subject;
  // Only a speaker mentioned in this turn is taken up. One from the last turn is ignored, and the
  // selection or the whole file may be meant instead.
  if (!match.has("Target") && !subject.speaker.isEmpty() &&
      !subject.isOfLastTurn)  // "Bob is slow, make it faster"
    return changeSpeedOf(subject.speaker, match);
  // The whole recording is changed only if the request says so and nothing else could be meant: no
  // selection, no earlier target or place, and no target beyond an empty one.
  const bool isOfAll =  // "Make it 10 % faster for good"
      match.has("in_the_file") && !match.hasSelection && !subject.target && !subject.place &&
      (!match.has("Target") || *match.target("Target") == Target());
  if (!match.has("Target") && !match.hasSelection && !isOfAll) return {.fits = false};
  // The empty fallback stands for the selection; the check above has made sure that there is one.
  const Target target =
      isOfAll ? Target{.kind = Target::Kind::Everything} : match.target("Target").value_or(Target());
  const bool isLength = target.kind == Target::Kind::Time && target.startMs == target.endMs;
  if (isLength) return {.fits = false};  // "Speed it up to one minute"
  const bool isMoved = target.isQuoted && target.beside != 0 && match.has("set");
  if (isMoved) return {.fits = false};  // "Move “hello” after “welcome” and slow it down"
  const bool isNumber =                 // "Change twice to two times"
      target.kind == Target::Kind::Text && !target.isQuoted && factorAt(wordsOf(target.text), 0);
  if (isNumber) return {.fits = false};
  // "Raise" may belong to the next clause, about another quality. If it comes after the pace word
  // with a break or an "and" in between, the two don't make one request, and the longer match is
  // declined.
  const Slot *const pace = match.slot("slower|faster"), *const way = match.slot("raise|reduce");
  const bool isOfLevel =  // "Speed up the ad | and make it louder"
      pace && way && pace->end < way->begin &&
      std::any_of(
          match.words->begin() + pace->end, match.words->begin() + way->begin,
          [](const Word& word) { return word.kind == Word::Kind::Break || word.is("and"); });
  if (isOfLevel) return {.fits = false};
  const int direction = speedDirection(match);
  double speed = speedIn(match, direction);
  const double usual = kSpeechSteps.of(match.text("HowFast"));
  const bool isVague = speed == 0;
  // Neither a number nor a direction leaves nothing to change.
  if (isVague && direction == 0) return {.fits = false};
  // The usual step for the word stands in for the missing number, and the remark below tells which
  // one was taken. The range is checked after this, so it holds for both ways of getting the
  // speed.
  if (isVague) speed = 1 + direction * usual / 100;
  if (!isWithin(speed, 0.5, 2)) return askForSpeed();
  return does({.tool = "change_speed",
               .arguments = {{"speed", std::round(speed * 1000) / 1000}},
               .places = {{"target", target}},
               .remark = isVague ? QStringLiteral("I took %1%.").arg(usual) : QString()},
              about(target));
}

// A highlight is a copy with all but one part cut away. Without a place the selection is kept.
Reading makeHighlight(const Match& match) {
  const bool isAddition =
      match.has("own_version") && !match.isFirst && !match.has("set|create|move|duplicate");
  if (isAddition) return {.fits = false};  // "Pull me a soundbite, just “hello”, as its own version"
  // "I'd like a highlight", but not "the highlight is short"
  if (match.slots.size() == 1 && !match.isWished) return {.fits = false};
  const Target target = hasPlace(match) ? placeOf(match).target : Target();
  Step kept = keepOnly(target);
  const Slot* const speaker = match.slot("Speaker");
  // "Everything" would leave the copy as long as the original. With a speaker it means all that
  // this person says, and the target is replaced by the speaker. An unknown or unnamed one is
  // declined.
  if (speaker && target.kind == Target::Kind::Everything) {  // "... from everything Bob says"
    if (!speaker->isKnown || speaker->text.isEmpty()) return {.fits = false};
    kept = {.tool = "keep_only", .speaker = speaker->text};
  }
  // The copy has to come first, so that the deletion falls on it and the recording it was made
  // from stays whole.
  return {.steps = {{.tool = "duplicate_composition", .arguments = {{"name", "Short Highlight"}}}, kept}};
}

/// A new version without something, or with nothing else
Reading makeVersion(const Match& match) {
  // "Create ... without" makes no version, "a copy without" does.
  if (!match.has("composition|highlight") && !match.has("composition") &&
      match.text("create|duplicate") != u"duplicate")
    return {.fits = false};
  // The first step makes the copy, the following ones cut it. What to cut is taken from the first
  // of these that the match has: a speaker, fillers or swearing, something to leave out, or a part
  // to keep.
  Step copy = {.tool = "duplicate_composition"};
  // Some patterns mark the name with "called", others allow it without. Where there is none, the
  // step goes without a name.
  for (const char* name : {"called:Name", "called:Name|Name"})
    if (match.has(name)) copy.arguments["name"] = match.text(name);
  Reading reading = {.steps = {copy}};
  if (const Slot* const speaker = match.slot("Speaker")) {
    // The speaker has to be known by name; a pronoun that leads to nobody must not create a copy
    // with nothing done to it.
    if (!speaker->isKnown || speaker->text.isEmpty()) return {.fits = false};
    reading.steps << Step{.tool = match.has("without") ? "delete_speaker" : "keep_only",
                          .speaker = speaker->text};
  } else if (match.has("filler|profanity")) {
    // The list of words is passed on only if it differs from the usual one, so the plain request
    // leaves the choice to the tool.
    const bool areFillers = match.text("filler|profanity") == u"filler";
    Step cut = {.tool = areFillers ? "delete_fillers" : "delete_profanity"};
    if (const QStringList words = fillersIn(match); areFillers && words != kFillers)
      cut.arguments["words"] = words;
    reading.steps << cut;
  } else if (match.has("without")) {
    // The same slots are read as an ordinary deletion. If it yields a question, a refusal or no
    // fit, that is returned alone and the step for the copy is dropped.
    const Reading removal = removeTarget(match);
    if (removal.steps.isEmpty()) return removal;
    reading.steps << removal.steps;
  } else {
    // Keeping everything would make a plain copy, which isn't what these words ask for.
    const Target target = placeOf(match).target;
    if (target.kind == Target::Kind::Everything) return {.fits = false};
    reading.steps << keepOnly(target);
  }
  return reading;
}

/// "Just the last sentence, nothing else", "Bob alone", "I want Ann and Bob to be heard and nobody else"
Reading keepAlone(const Match& match) {
  // Short sentences like "Bob alone" could be many things. They count only at the start of a
  // request, with nothing taken from the last turn, and if the match closes the request or says
  // "alone".
  const bool isAlone = match.text("only|alone") == u"alone";  // "Bob alone, and call it ..."
  if (!match.isFirst || match.subject->isOfLastTurn || !(match.closesAll || isAlone)) return {.fits = false};
  if (const Slot* const speaker = match.slot("Speaker")) {
    const Slot* const other = match.slot("Other");
    const bool isOwner = speaker->isPossessive && !match.has("lines");  // "Only Bob's": something of his
    // Both names have to be known before anything is deleted around them. A second speaker also
    // needs an explicit "only", since "Bob and Ann" by itself is no order to remove the others.
    const bool areKnown =
        speaker->isKnown && !speaker->text.isEmpty() && !isOwner &&
        (!other || (other->isKnown && !other->text.isEmpty() && (match.isOnly || match.has("only"))));
    const Slot* const says = match.slot("says");
    const bool isTold =  // "Only Bob talks there", but not "only what Bob says"
        says && says->begin == speaker->end && (*match.words)[says->begin].key.endsWith(u's') &&
        speaker->begin > 0 && !isOneOf((*match.words)[speaker->begin - 1], "what everything all that");
    if (!areKnown || isTold) return {.fits = false};
    // Two speakers can't be kept by one keep_only step with a single name, so the request is
    // turned round: every other speaker is deleted.
    if (other) return does({.tool = "delete_speaker", .isForEachSpeaker = true, .isForOthers = true});
    Reading reading = does({.tool = "keep_only", .speaker = speaker->text}, {.speaker = speaker->text});
    // The copy goes in front of the deletion, which then leaves the present version alone.
    if (match.has("own_version")) reading.steps.prepend({.tool = "duplicate_composition"});
    return reading;
  }
  // A moment has nothing to keep, and keeping everything changes nothing. The broader `Target`
  // needs an "only" as well, while `Part` gets by without it.
  const Target part = *match.target(match.has("Part") ? "Part" : "Target");
  const bool isMoment = part.kind == Target::Kind::Time && part.startMs == part.endMs;
  if (isMoment || part.kind == Target::Kind::Everything || (match.has("Target") && !match.isOnly))
    return {.fits = false};
  if (match.has("sufficing"))  // "The first minute is enough", but not "one “you know” is enough"
    return part.kind == Target::Kind::Time ? does(keepOnly(part)) : Reading{.fits = false};
  // Clear words delete the rest at once. A part that is merely named might be meant for listening,
  // and since the other reading removes nearly all of the recording, it asks.
  if (match.isOnly || match.isWished || isAlone) return does(keepOnly(part), about(part));
  return asks("Shall I play that, or delete all the rest?", {},
              {{QStringLiteral("Play it"), QStringLiteral("play {}")},
               {QStringLiteral("Delete the rest"), QStringLiteral("keep {}, nothing else")}});
}

/// One of the speakers that are there, by name or number.
Read onSpeaker(const char* tool) {
  // The returned function captures the pointer and not the text, so `tool` has to outlive it. The
  // string literals passed below do.
  return [=](const Match& match) {
    // If several of these slots are there, the last in the list wins. Each pattern that uses this
    // function must have at least one of them, because the pointer is used without a check.
    const Slot* speaker = nullptr;
    for (const char* part : {"Speaker", "except:Speaker", "by_person:Speaker"})
      if (match.has(part)) speaker = match.slot(part);
    const bool isRole = match.has("without") && speaker->text.isEmpty();  // Whoever is asked knows him.
    if (!isRole && (!speaker->isKnown || speaker->text.isEmpty())) return Reading{.fits = false};
    // The comparison goes through a string view so that it compares the text and not the two
    // pointers.
    if (std::string_view(tool) == "keep_only" && hasAny(*match.words, "instead"))
      return Reading{.fits = false};                            // "Just Ann instead of Ann Lee"
    if (speaker->isPossessive) return Reading{.fits = false};   // "Remove hers": something of her
    if (speaker->isNamedBefore) return Reading{.fits = false};  // "Bob's story is boring, cut it"
    Step step = {.tool = tool, .speaker = speaker->text};
    // A place limits the step to what the speaker says in there.
    if (const auto place = match.target("Place")) step.places = {{"within", *place}};
    return does(step, {.speaker = speaker->text});
  };
}

}  // namespace

// Each entry holds an example sentence, the patterns for it, and the function that reads a match.
// A slot with alternatives is looked up by its full name, such as "start|end", so changing a
// pattern means changing the lookups in its function too. The functions may decline, which is why
// broad patterns can stand here beside narrow ones.
std::vector<KnownRequest> cuttingRequests() {
  return {
      // ---- Cutting and moving
      {"Remove everything Speaker 2 says",
       {">remove all_of? Speaker says Place?", ">remove all_of* Speaker lines Place?",
        ">remove all_of* lines by_person:Speaker", ">remove all_of by_person:Speaker",
        ">remove all_of says by_person:Speaker", ">remove all_of says Speaker",
        ">all_of by_person:Speaker remove", ">all_of* Speaker lines Place? remove",
        ">all_of Speaker says Place? remove", ">none_of Speaker lines* says* keep"},
       [](const Match& match) {
         // "Cut the first sentence, Bob says."
         if (!match.hasOwnVerb && !match.has("all_of") && !match.has("none_of"))
           return Reading{.fits = false};
         const bool isTurned =  // "all what says Bob", but not "where we talk about money"
             match.has("says") && match.has("Speaker") &&
             match.slot("says")->begin < match.slot("Speaker")->begin;
         // With the words turned round, only a known name is proof that a speaker was meant at
         // all.
         if (isTurned && !match.slot("Speaker")->isKnown) return Reading{.fits = false};
         // The person is clear to whoever speaks but not to the program, so it asks, with a gap in
         // the request for the name.
         if (match.text("Speaker").isEmpty() && match.text("by_person:Speaker").isEmpty())
           return asks("Whose words should I remove?", QStringLiteral("remove everything %1 says"));
         const QString speaker =
             match.has("Speaker") ? match.text("Speaker") : match.text("by_person:Speaker");
         Step step = {.tool = "delete_speaker", .speaker = speaker};
         const Slot* const lines = match.slot("lines");  // "Ann's part after “hello”" is one of hers.
         // A singular noun together with a place picks out one part of what the speaker says.
         // Deleting all of it inside that place would be something else, so it's declined; "Bob's
         // lines in the first minute" passes.
         const bool isOne =
             lines && lines->end > 0 && lines->end <= match.words->size() &&
             isOneOf((*match.words)[lines->end - 1], "part line turn bit section passage segment");
         if (isOne && hasPlace(match)) return Reading{.fits = false};
         if (hasPlace(match)) step.places = {placeOf(match, "within")};
         return does(step, {.speaker = speaker});
       }},
      {"Remove Speaker 2",
       {">remove Speaker", ">ban Speaker", ">Speaker remove", ">remove|ban Speaker Place",
        ">remove Speaker away* full", ">everything without Speaker lines*", ">set Speaker left_out"},
       onSpeaker("delete_speaker")},
      {"Trim this",
       {">trimming selection"},
       [](const Match&) {
         // "Trim" can mean cutting the selection away or cutting down to it. These are opposites,
         // so neither is done unasked, and each answer carries its own request.
         return asks("Should it go, or all around it?", {},
                     {{QStringLiteral("Delete it"), QStringLiteral("delete this")},
                      {QStringLiteral("Keep only it"), QStringLiteral("keep only this")}});
       }},
      {"Trim the selection",
       {">trimming Part", ">remove|trim|shorten selection|selected_sentence down_to:Target"},
       [](const Match& match) {
         // There is a length or a sentence to shorten, but nothing says which words should go. So
         // this refuses, and declines altogether if the part is no sentence.
         return Reading{.refusal = QStringLiteral(
                            "I can't tell what of it should go. Quote the words, or let me delete all."),
                        .fits = !match.has("Part") || match.target("Part")->isSentence};
       }},
      {"Get the episode down to a minute",
       {">reduce|shorten|even_out master* down_to:Duration"},
       [](const Match& match) {
         static const int master = meaning("master");
         const Subject& subject = *match.subject;  // "The pause is too long, get it down to a second"
         // A pause, a target, a place or another topic mentioned before is what "it" means then.
         // Only without these, or with the whole recording as the topic, is the refusal the right
         // answer.
         const bool isOfOther = subject.pause || subject.target || subject.place ||
                                (subject.meaning >= 0 && subject.meaning != master);
         return Reading{
             .refusal = QStringLiteral(
                 "I can't tell what of it should go. Quote the words, or let me shorten the pauses."),
             .fits = !isOfOther};
       }},
      {"Delete the first 10 seconds",
       {">remove away? Target",
        ">remove only? Target",
        ">remove Target away",
        ">remove Target only",
        ">ban Part",
        ">Target remove",
        ">Target that_word+ remove",
        ">Target remove that_word+",
        ">remove that_word",
        ">remove selected_sentence|selection Text",
        ">cutting_off in:Part",
        ">remove by_meaning it_goes Part",
        ">remove by_meaning Between",
        ">remove Few Part",
        ">keep* no_more Beyond",
        ">keep Text but_not Part",
        ">remove vague_part it_goes* Part",
        ">set Target left_out",
        ">remove Duration Between",
        ">Part off",
        ">everything without Target",
        "remove"},
       removeTarget},
      {"In the first sentence, delete \"hello\"",
       {">in:Part remove only? Text", ">Part remove only? Text", ">in:Part remove only? Target",
        ">Part without Text"},
       [](const Match& match) {
         // Settles the one pattern without a `Text` slot, so the code below can rely on having
         // one. Both parts must be sentences or topics for the inner one to be cut.
         if (match.has("Target")) {  // "In the ad, lose the part with the code"
           const Target part = *match.target("Target"), around = *match.target("in:Part");
           return part.isTopic && around.isSentence ? removePart(part) : Reading{.fits = false};
         }
         Target text = match.slot("Text")->target;
         const bool isNamed = match.has("Part");  // "“Uh, the secret”, lose the uh"
         const Target place = *match.target(isNamed ? "Part" : "in:Part");
         // The quoted part must contain the words to be removed and be more than them. For “Uh,
         // the secret” and "the uh", the article is dropped and "uh" is found in the plain text;
         // if both were equal, nothing would be left to keep.
         const bool isHolding = isNamed && place.isQuoted && plainText(place.text) != plainText(text.text) &&
                                plainText(place.text).contains(plainText(withoutArticle(text.text)));
         const bool isLeftOut =
             match.has("without") && place.isSentence;  // "The brick line without the damn"
         const bool isMoment = place.isTopic && place.text.contains(u':');  // "At 0:37 he laughs, cut that"
         // A part named in front must pass one of the two tests above, one behind "in" has to be a
         // sentence. A text that already has a place of its own is declined, since that would be
         // overwritten next.
         if (!(isNamed ? isHolding || isLeftOut : place.isSentence) || isMoment || !text.near.isEmpty())
           return Reading{.fits = false};
         if (isNamed && !text.isQuoted) text.text = withoutArticle(text.text);
         // Ties the words to this sentence, so the same words elsewhere stay.
         text.near = {place};
         text.isThing = false;
         return does({.tool = "delete_between", .places = {{"target", text}}}, about(text));
       }},
      {"It should only be \"hello\", without the \"welcome\"",
       {">it_all should_be only* Part without Text"},
       [](const Match& match) {
         // `Part` describes the wanted result and yields no step; it only has to be quoted. What
         // the request changes is the text behind "without", and that alone is removed.
         Target text = match.slot("Text")->target;
         if (!match.target("Part")->isQuoted) return Reading{.fits = false};
         if (!text.isQuoted) text.text = withoutArticle(text.text);
         text.isThing = false;
         return removePart(text);
       }},
      {"From \"hello\" to \"goodbye\", delete everything",
       {">Part everything remove", ">Part remove everything"},
       [](const Match& match) {
         // "Everything" needs a stretch that can hold it. With a moment or a single word the
         // sentence means something else.
         const Target part = *match.target("Part");
         const bool isStretch = part.kind == Target::Kind::Between ||
                                (part.kind == Target::Kind::Time && part.startMs != part.endMs);
         return isStretch ? removePart(part) : Reading{.fits = false};
       }},
      {"Make it shorter",
       {"set? shorter+ it_all|everything*"},
       [](const Match& match) {
         // Anything mentioned before, or selected, is what should become shorter. Only without
         // such a thing is the whole recording meant, and then the user has to choose what may go.
         if (match.subject->hasThing() || match.subject->target || match.subject->pause || match.hasSelection)
           return Reading{.fits = false};
         return asks("What may go?", QStringLiteral("delete %1"),
                     {{QStringLiteral("Long pauses"), QStringLiteral("shorten long pauses")},
                      {QStringLiteral("Filler words"), QStringLiteral("remove filler words")}});
       }},
      {"Cut 2 seconds from each end",
       {">remove Duration away* each_end+"},
       [](const Match& match) {
         // The number is used as milliseconds, and a negative start counts from the end. Two
         // seconds give one stretch that ends at 2000 and another that begins at -2000, each in a
         // step of its own.
         const auto length = qint64(*match.number("Duration"));
         Reading reading;
         for (const Target& end : {Target{.kind = Target::Kind::Time, .endMs = length},
                                   Target{.kind = Target::Kind::Time, .startMs = -length}})
           reading.steps << Step{.tool = "delete_between", .places = {{"target", end}}};
         return reading;
       }},
      {"Delete the middle part",
       {">remove|trim|shorten vague_part"},
       [](const Match&) {
         return asks("From when to when should I cut?", QStringLiteral("delete from %1"));
       }},
      {"Take a bit off the end",
       {">remove|trim|shorten some_time|something away* start|end"},
       [](const Match& match) {
         // The edge is known and the length isn't, so the question asks for the length and the
         // request that goes with it already contains the edge.
         return asks("How much shall go there?", match.text("start|end") == u"end"
                                                     ? QStringLiteral("delete the last %1")
                                                     : QStringLiteral("delete the first %1"));
       }},
      {"Take 5 seconds off the end",
       {">remove Duration away* start", ">remove Duration away* end"},
       [](const Match& match) {
         // Five seconds are -5000 to the end, or 0 to 5000 at the start.
         const auto length = qint64(*match.number("Duration"));
         const bool isEnd = match.has("end");
         return does({.tool = "delete_between",
                      .places = {{"target",
                                  {.kind = Target::Kind::Time,
                                   .startMs = isEnd ? -length : 0,
                                   .endMs = isEnd ? Target::kToTheEnd : length}}}});
       }},
      {"Delete \"hello\" in the first minute",
       {">remove Text in:Part"},
       [](const Match& match) {
         // Takes words to be removed throughout a stretch. Sentences and turns are declined,
         // because their text is a description and not something to search for, and a moment is
         // declined for having no inside.
         const Target text = match.slot("Text")->target, part = *match.target("in:Part");
         const bool isStretch = part.kind == Target::Kind::Between ||
                                (part.kind == Target::Kind::Time && part.startMs != part.endMs);
         if (text.kind != Target::Kind::Text || text.isSentence || text.isTurn || !isStretch)
           return Reading{.fits = false};
         // "The um" means the word "um"; the article would keep it from being found. Quoted text
         // is taken letter for letter.
         const QString said = text.isQuoted ? text.text : withoutArticle(text.text);
         return does(
             {.tool = "delete_between", .places = {{"within", part}}, .spoken = {said}, .anyOf = {said}},
             about(text));
       }},
      {"Delete every \"hello\"",
       {">remove|ban Text everywhere+", ">everywhere remove Text", ">everywhere Text remove",
        ">remove everywhere Text", ">remove Target everywhere+", ">Target remove everywhere+",
        ">clean_up Text everywhere*"},
       [](const Match& match) {
         const Target text = match.has("Text") ? match.slot("Text")->target : *match.target("Target");
         // "Everywhere" makes sense for words only. Cleaning up is vaguer than removing, so there
         // the target itself has to say that every mention is meant.
         const bool isOfTopic = text.isSentence || text.isTurn;
         if (text.kind != Target::Kind::Text || isOfTopic || (match.has("clean_up") && !text.isEvery))
           return Reading{.fits = false};
         return removeEvery(text);
       }},
      {"Take this and move it to the end",
       {">taking Target"},
       [](const Match& match) {
         // "Take out basically and damn" takes nothing to put it elsewhere.
         const Slot* const taking = match.slot("taking");
         // Nothing is done yet: this only makes the target the subject, for the "move it" that
         // follows. The target must come straight after the verb, and a first word like "out"
         // shows that the verb was "take out".
         const bool isNext = (!taking || taking->end == match.slot("Target")->begin) &&
                             !isOneOf(wordsOf(match.text("Target")).value(0), "out away off");
         return Reading{.fits = isNext, .isRemark = true, .subject = about(*match.target("Target"))};
       }},
      {"Keep only what Speaker 1 says",
       {">keep only all_of? Speaker says", ">keep only all_of* Speaker lines",
        ">keep all_of* Speaker lines only", ">keep_just all_of? Speaker says",
        ">keep|keep_just|hear_only+ all_of* Speaker lines says* remove everyone_else|the_rest",
        ">keep|keep_just|only+ all_of* Speaker lines says* everyone_else|the_rest remove|going",
        ">keep_just all_of* Speaker lines", ">remove everything except all_of? Speaker says"},
       [](const Match& match) { return does({.tool = "keep_only", .speaker = match.text("Speaker")}); }},
      {"Keep only Speaker 1",
       {">keep only Speaker", ">keep Speaker only", ">only Speaker keep", ">only keep Speaker",
        ">keep_just Speaker", ">remove everything|everyone|speakers|all_of except:Speaker",
        ">everything|everyone|speakers|all_of except:Speaker remove",
        ">keep|keep_just|hear_only+ Speaker remove everyone_else|the_rest",
        ">keep|keep_just|only+ Speaker everyone_else|the_rest remove|going", ">Speaker all_i_need"},
       onSpeaker("keep_only")},
      {"Delete the question, but keep the answer",
       {">sparing_part Part", ">Part stays|fine", ">keep|sparing_part Text", ">Text stays"},
       [](const Match& match) {
         // Gives no step but a part to spare. It exists for a deletion in the same request, so
         // that what is named here is left out of it.
         Target part = *match.target(match.has("Part") ? "Part" : "Text");
         static const QRegularExpression kPlace(  // "... but not in the first minute"
             QStringLiteral(
                 "^(in|at|on|from|for|by|to|with|before|after|until|when|where|while|during|if|yet) "),
             QRegularExpression::CaseInsensitiveOption);
         const bool isSaidFirst =  // "Leave the sponsor's name in, but drop the code"
             match.isContrasted && match.isFirst && !match.subject->hasThing();
         // Loose words count only after an edit, or at the start of a contrast with nothing
         // mentioned before. If they begin with a word of place or time, they tell where something
         // holds and not what to spare.
         if (match.has("Text") &&
             ((!match.subject->hasEdited && !isSaidFirst) || kPlace.match(part.text).hasMatch()))
           return Reading{.fits = false};
         if (match.subject->isCopied && hasAny(wordsOf(part.text), "original old uncut"))
           return Reading{.isRemark = true};  // "Copy it and cut the ad. The old one with the ad stays."
         // Words without quotation marks name what a sentence is about, so the whole sentence is
         // spared. Quoted ones spare just themselves.
         if (match.has("Text")) part.isSentence = part.isTopic = !part.isQuoted;  // "... but keep the brick"
         // Only a text that is a sentence, a turn or plain words can be spared. With "only" the
         // request wants the rest gone, which is for other entries to read.
         return Reading{.fits = part.kind == Target::Kind::Text && !part.isTold && !match.isOnly &&
                                (part.isSentence || part.isTurn || part.isOfWords()),
                        .sparedPart = part};
       }},
      {"Keep only Speaker 1 and Speaker 2",
       {">keep only Speaker joint Other", ">keep Speaker joint Other only", ">keep_just Speaker joint Other",
        ">remove everything|everyone|speakers|all_of except:Speaker joint Other"},
       [](const Match& match) {
         // All speakers but these two will be deleted. If one name were misunderstood, that
         // person's words would go as well, so both have to be known and neither may be a
         // possessive like "Bob's".
         const Slot& one = *match.slot(match.has("Speaker") ? "Speaker" : "except:Speaker");
         const Slot& other = *match.slot("Other");
         const bool areKnown = one.isKnown && other.isKnown && !one.text.isEmpty() && !other.text.isEmpty();
         if (!areKnown || one.isPossessive || other.isPossessive) return Reading{.fits = false};
         return does({.tool = "delete_speaker", .isForEachSpeaker = true, .isForOthers = true});
       }},
      {"I only want to hear Speaker 1",
       {">hear_only Anything"},
       [](const Match& match) {
         const QString part = match.text("Anything");
         return asks("Shall I play that, or delete all the rest?", {},
                     {{QStringLiteral("Play it"), QStringLiteral("play ") + part},
                      {QStringLiteral("Delete the rest"), QStringLiteral("keep only ") + part}});
       }},
      {"Keep only the selection",
       {">keep only Target", ">keep Target only", ">only Target keep", ">only keep Target",
        ">keep_just Target", "remove everything|all_of except:Target",
        ">keep|keep_just|only+ Target remove|going the_rest",
        ">keep|keep_just|only+ Target the_rest remove|going", ">Target keep the_rest remove|going",
        ">remove the_rest keep|keep_just|only+ Target", ">keep it_all? Beyond the_rest remove",
        ">remove the_rest", ">the_rest remove", ">keep Part", ">keep everything Beyond", ">Part all_i_need"},
       [](const Match& match) {
         static const std::vector<int> keeping = meanings({"keep", "keep just", "only"});
         // The last slot of the list that is present wins. None at all means a sentence like
         // "delete the rest", whose meaning depends on what came before.
         const Slot* named = nullptr;
         for (const char* part : {"Target", "except:Target", "Beyond", "Part"})
           if (match.has(part)) named = match.slot(part);
         static const std::vector<int> ending = meanings(
             {"should end", "ends with", "finish", "going out", "starts with", "begin", "coming in"});
         // The new start or end has already removed that rest. This adds no step and passes the
         // subject on unchanged.
         if (named == nullptr &&  // "After “bye” it should end. Cut the rest."
             std::ranges::find(ending, match.subject->verb) != ending.end())
           return Reading{.isRemark = true, .subject = *match.subject};
         // As the first clause it means all but the selection. Later it fits only after a verb of
         // keeping, and without a step, because that clause has done the work already.
         if (named == nullptr)  // "Keep only Bob, the rest can go"
           return match.isFirst
                      ? does(keepOnly({}))
                      : Reading{.fits = std::ranges::find(keeping, match.subject->verb) != keeping.end()};
         const Target& target = named->target;
         if (target.kind == Target::Kind::Everything) return Reading{.fits = false};
         // "Keep the last sentence" may only want it left, "keep everything from “hello” on" wants no more.
         const bool isInside = target.kind == Target::Kind::Time && target.startMs > 0 &&
                               target.startMs < target.endMs && target.endMs < Target::kToTheEnd;
         const bool isStretch = target.kind == Target::Kind::Between || isInside || match.has("everything");
         const bool isNeeded = match.has("all_i_need") && target.kind != Target::Kind::Selection;
         // A plain "keep" deletes nothing unless "only" is said, the part is all that's needed, or
         // it opens the request with a whole stretch. Otherwise "keep the last sentence" would
         // wipe out the recording.
         if (match.has("Part") && !isNeeded && !match.isOnly && !(match.isFirst && isStretch))
           return Reading{.fits = false};
         // "All but the first um" are ums.
         const bool isPlaced = !target.near.isEmpty() && match.has("the_rest"),
                    isWord = (target.occurrence != 0 || isPlaced) && !target.isSentence && !target.isTurn;
         if (isWord && !match.has("except:Target"))  // "Only leave the first “you know” in"
         {
           // For one mention of a word, "the rest" means its other mentions and not the remaining
           // recording. So the word is deleted everywhere except for the occurrence that was
           // named.
           Step others = {.tool = "delete_between",
                          .anyOf = {plainText(target.text)},
                          .exceptOccurrence = target.occurrence};
           for (Target near : target.near) {  // "The “you know” after “twice a day” stays, the other goes"
             // The exception covers the whole sentence around the neighbouring words, which is
             // where the mention to be kept is found.
             near.isSentence = true;
             others.exceptIn << near;
           }
           return does(others, about(target));
         }
         if (isWord && match.has("except:Target")) return Reading{.fits = false};
         return does(keepOnly(target));
       }},
      {"Only Speaker 1, nobody else",
       {">only+ Speaker lines* says* being_heard*",
        ">Speaker lines* says* being_heard* only|alone+ own_version*",
        ">only* Speaker joint Other being_heard+", ">only+ Part", ">Part only|alone+", ">only+ Target",
        ">Part sufficing"},
       keepAlone},
      {"Trim it to the first minute",
       {">remove|trim|shorten everything? down_to:Part", ">crop everything? Part"},
       [](const Match& match) {
         const Target target = *match.target(match.has("Part") ? "Part" : "down_to:Part");
         // A moment can't be what remains, and everything would leave nothing to trim.
         const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
         if (isMoment || target.kind == Target::Kind::Everything) return Reading{.fits = false};
         // For a word, "down to" may mean the word alone or all that leads up to it. The two
         // results differ widely, so the user chooses. Sentences, turns and times go on to be
         // kept.
         const bool isOfWords = target.kind == Target::Kind::Text && !target.isSentence && !target.isTurn;
         if (isOfWords && match.has("down_to:Part"))  // "Cut it back to “goodbye”"
           return asks("Should only that stay, or all up to there?", {},
                       {{QStringLiteral("Only that"), QStringLiteral("keep only \"%1\"").arg(target.text)},
                        {QStringLiteral("All up to there"),
                         QStringLiteral("the episode should end with \"%1\"").arg(target.text)}});
         return does(keepOnly(target));
       }},
      {"The episode should start with \"hello\"",
       {">everything|it_all starts_with Target", ">begin everything in:Target",
        ">begin everything with:Target", ">begin everything Part", ">remove|trim start starts_with Target",
        ">set everything|it_all starts_with Target", ">set everything|it_all begin in:Target",
        ">set everything|it_all opens_with Target", ">set? everything begin selection",
        ">begin everything selection", ">coming_in Target", ">Target starts_there",
        ">everything|it_all started_with Target", ">everything starts_with Speaker",
        ">set everything opens_with Speaker", ">set everything starts_with Speaker"},
       [](const Match& match) {
         // Only used to see which word stands in front of the place; removeAround looks up the
         // place for itself.
         const Slot* const named = match.slot(match.has("Target") ? "Target" : "with:Target");
         if (match.has("coming_in") && match.isOfOther) return Reading{.fits = false};
         // Marks the steps where the named part is to be the opening, which "with" or "on" in
         // front of it shows. At position 0 there is no word in front to look at.
         const auto opening = [&](Reading reading) {  // "Open with the brick story", but not "start at ..."
           const int place = named ? named->begin : 0;
           for (Step& step : reading.steps)
             step.isOpening =
                 match.has("with:Target") ||
                 (place > 0 && isOneOf((*match.words)[place - 1], "with on") && !match.has("remove|trim"));
           return reading;
         };
         const auto target = match.target("Target");  // "Start with the ums" begins nowhere.
         // No target at all passes, since the selection is meant then. Loose words alone aren't a
         // place where something could begin.
         const bool isPart = !target || target->isQuoted || target->isSentence || target->isTurn ||
                             target->kind != Target::Kind::Text;
         // "Started with" also tells what happened, so it needs a wish to count as a request.
         if ((match.has("coming_in") && !isPart) || (match.has("started_with") && !match.isWished))
           return Reading{.fits = false};
         const Slot* const speaker = match.slot("Speaker");
         if (!speaker) return opening(removeAround(match, true));
         if (!speaker->isKnown || speaker->text.isEmpty() || speaker->isPossessive)
           return Reading{.fits = false};
         // A speaker is no place, so the first turn of that speaker takes the role of the target.
         // removeAround then removes all that comes before it.
         Match first = match;  // "The episode should open with Bob"
         first.slots["Target"].target = {
             .kind = Target::Kind::Text, .speaker = speaker->text, .occurrence = 1, .isTurn = true};
         return removeAround(first, true);
       }},
      {"The episode should end with \"goodbye\"",
       {">everything|it_all ends_with Target",
        ">finish everything|it_all in:Target",
        ">finish everything|it_all after:Target",
        ">set everything|it_all ends_with Target",
        ">set everything|it_all finish in:Target",
        ">set everything|it_all finish after:Target",
        ">set everything|it_all closes_with Target",
        ">everything|it_all should_end after:Target",
        ">after:Target everything|it_all* should_end",
        ">finish everything|it_all with:Target",
        ">finish everything Part",
        ">stopping everything in:Target",
        ">stopping everything after:Target",
        ">remove|trim|shorten everything|it_all ends_with Target",
        ">finish everything|it_all before:Target",
        ">everything|it_all should_end before:Target",
        ">set? everything|it_all finish|should_end selection",
        ">finish everything|it_all selection",
        ">going_out Target",
        ">Target ends_there",
        ">everything|it_all ended_with Target"},
       [](const Match& match) {
         // The past form reports how the recording ended, unless it is part of a wish. The other
         // patterns ask for a new end and go straight on.
         return match.has("ended_with") && !match.isWished ? Reading{.fits = false}
                                                           : removeAround(match, false);
       }},
      {"Create a short highlight",
       {"create? highlight Duration? for:Few? precaution*",
        ">create? highlight containing+ Target precaution* for:Few?",
        "create? highlight for:Few? only* in:Target|Target precaution*",
        "create highlight only? Speaker? says? in:Target|Target precaution*", "highlight Place",
        "create? highlight containing:Target",
        "set|create|move|duplicate|save_up? only* Target own_version precaution*"},
       makeHighlight},
      {"Make a version without Speaker 2",
       {">create|duplicate? fresh* composition|highlight* for:Few? without Speaker lines* precaution* "
        "called:Name? "
        "for:Few?",
        ">create|duplicate? fresh* composition|highlight* for:Few? without filler|profanity precaution* "
        "called:Name? "
        "for:Few?",
        ">create|duplicate? fresh* composition|highlight* for:Few? without Target precaution* called:Name? "
        "for:Few?",
        ">create|duplicate? fresh* composition|highlight* containing* only+ Speaker says* lines* precaution* "
        "called:Name? for:Few?",
        ">create|duplicate? fresh* composition|highlight* containing* only+ in:Target|Target precaution* "
        "called:Name? for:Few?",
        ">create|duplicate? fresh* composition called:Name|Name only+ in:Target|Target precaution*",
        ">create|duplicate? fresh* composition called:Name|Name only+ Speaker says* lines* precaution*",
        ">create|duplicate? fresh* composition called:Name|Name without Speaker lines* precaution*",
        ">create|duplicate? fresh* composition called:Name|Name without filler|profanity precaution*",
        ">create|duplicate? fresh* composition called:Name|Name without Target precaution*"},
       makeVersion},
      {"I need the episode without Speaker 2 as a new version",
       {">everything without Speaker as_version", ">everything without filler|profanity as_version",
        ">everything without Target as_version"},
       [](const Match& match) {
         // The empty slot lets the match through the check at the top of makeVersion, which would
         // turn it down for naming no copy.
         Match copy = match;
         copy.slots["composition|highlight"] = {};
         return makeVersion(copy);
       }},
      {"Export it without Speaker 2",
       {">export+ file_word* everything|it_all* Format? without Speaker lines*",
        ">export+ file_word* everything|it_all* Format? without filler|profanity",
        ">export+ file_word* everything|it_all* Format? without Target",
        ">export+ only+ Speaker says* lines* Format?"},
       [](const Match& match) {  // What stays out of the file stays in this version.
         // "Only Bob's voice" may be as long as now, and silent where others talk.
         const Slot* const only = match.has("only") ? match.slot("Speaker") : nullptr;
         // A possessive leaves open whether the others should be cut out or just be silent. The
         // question settles it, and its request uses the bare name, so it doesn't come back here.
         if (only && only->isKnown && only->isPossessive)
           return Reading{
               .question = whether(QStringLiteral("Shall the file have only what %1 says?").arg(only->text),
                                   QStringLiteral("export only %1").arg(only->text))};
         // As for a new version, an empty slot stands in for the word that makes it a copy.
         Match copy = match;
         copy.slots["composition|highlight"] = {};
         Reading reading = makeVersion(copy);
         // Fewer than two steps means a question, a refusal or a copy without any cut. Opening the
         // export then would offer a file that isn't what was asked for.
         if (!reading.fits || reading.steps.size() < 2) return reading;
         // Comes last, so that the export opens on the copy after it has been cut. setFormat() may
         // add to the arguments and returns what there is to remark.
         Step step = {.tool = "open_export"};
         step.remark = setFormat(match, step.arguments);
         reading.steps << step;
         return reading;
       }},
      {"Move \"hello\" before \"welcome\"",
       {">after:Target wanted Part", ">before:Target wanted Part", ">move Target Between",
        ">insert Part after:Target", ">insert Part before:Target", ">having_it Part after:Part",
        ">having_it Part before:Part", ">before:Target wanted|having_it Part", ">move Target after:Target",
        ">move Target before:Target", ">set? Target comes after:Target", ">set? Target comes before:Target",
        ">Part ahead_of:Part"},
       moveTarget},
      {"Move this to the end",
       {">move Target to? end|last after:Target?", ">move Target to? start|first before:Target?",
        ">set? Target comes to? end|last after:Target?", ">set? Target comes to? start|first before:Target?",
        ">move Target to_the_end+", ">move Target to_the_start+", ">Part to? end|last after:Target?",
        ">Part to? start|first before:Target?", ">making Part to? end|last", ">making Part to? start|first",
        ">Part to_the_end", ">set? Part to_the_start"},
       moveToEdge},
      {"Move this",
       {">move Part somewhere_else*"},
       [](const Match& match) {
         // Something is to be moved, but the request doesn't say where. All that is checked is
         // that it really doesn't.
         const Target part = *match.target("Part");

         // A text with a place next to it has probably swallowed the destination. Sentences are
         // exempt, as a place may just help to find them.
         const auto isBeside = [](const Target& text) { return !text.isSentence && !text.near.isEmpty(); };
         const bool isPlaced =  // "Move “hello” before “welcome”"
             isBeside(part) || std::ranges::any_of(part.ends, isBeside) ||
             (!part.isQuoted && hasAny(wordsOf(part.text), "after before behind"));
         if (part.kind == Target::Kind::Everything || isPlaced || !match.hasOwnVerb)
           return Reading{.fits = false};
         // An empty target is the selection, which has no words to repeat, so its request says
         // "this".
         const bool isSelected = part == Target();
         return asks("Where to?", isSelected ? QStringLiteral("move this %1") : QStringLiteral("{} %1"));
       }},
      {"Swap the last two sentences",
       {">swap Part", ">swap Part by_word:Target", ">set? Part swap by_word:Target",
        ">set? Part other_way_round"},
       swapParts},
      {"Speaker 1 talks too slowly",
       {">Speaker speaking|seems* too* slow|fast"},
       [](const Match& match) {
         // The speaker has to be known, because the whole of that person's speech would change.
         const Slot& speaker = *match.slot("Speaker");
         if (!speaker.isKnown || speaker.text.isEmpty()) return Reading{.fits = false};
         Reading reading =
             complainOfSpeed(match, [&](const Match& wish) { return changeSpeedOf(speaker.text, wish); });
         // These patterns carry no amount, so changeSpeedOf returns just a question without a
         // subject. Setting the speaker here lets the next sentence refer to that person.
         reading.subject.speaker = speaker.text;
         return reading;
       }},
      {"Speaker 1 rushes through \"hello\"",
       {">Speaker|anybody rushing Text", ">Speaker|anybody speaking|seems* too* slow|fast Where"},
       [](const Match& match) {
         // Adds no step. It remembers the speaker together with the place, and the entry for
         // slowing a speaker down uses both when "slow him down" follows.
         Target place = *match.target(match.has("Text") ? "Text" : "Where");
         // "At the end" is a moment, and a moment has no speech to change. It is widened to a
         // stretch of kBeginning at that side of the recording, with the negative start counting
         // from the end.
         if (place.kind == Target::Kind::Time && place.startMs == place.endMs) {  // "... at the end"
           if (place.startMs == 0) place.endMs = kBeginning;
           if (place.startMs == Target::kToTheEnd) place.startMs = -kBeginning;
         }
         return Reading{
             .fits = place.isQuoted || place.isSentence || place.kind == Target::Kind::Time,
             .isRemark = true,
             .subject = {.speaker = match.text("Speaker|anybody"), .target = place, .place = place}};
       }},
      {"Slow Speaker 1 down in \"hello\"",
       {">set? slower|faster Speaker HowFast* speed* Where", ">set? Speaker HowFast* slower|faster Where",
        ">set? Speaker says+ Text slower|faster HowFast*", ">set? Speaker says+ Text HowFast+ slower|faster",
        ">set Speaker says+ Text HowFast speed*"},
       [](const Match& match) {
         Target place = match.slot(match.has("Text") ? "Text" : "Where")->target;
         const Slot& speaker = *match.slot("Speaker");
         // The words are looked for among what this speaker says, so the same words by somebody
         // else aren't touched.
         if (match.has("Text")) place.speaker = speaker.text;
         // Without "slower" or "faster", only something that clearly is a speed will do; a bare
         // number could be anything.
         if (match.has("Text") && !match.has("slower|faster") && !namesSpeed(match))
           return Reading{.fits = false};
         // A name was given, but nobody is known by it. An empty name is let through, and the
         // place alone decides then.
         const bool isStranger = !speaker.isKnown && !speaker.text.isEmpty();
         const bool isStretch = place.kind == Target::Kind::Time && place.startMs != place.endMs;
         if (isStranger || (!place.isQuoted && !place.isSentence && !isStretch))
           return Reading{.fits = false};
         if (place.isOfWords()) place.speaker = speaker.text;
         // Hands the place over under the name that changeSpeed reads.
         Match whole = match;
         whole.slots["Target"].target = place;
         Reading reading = changeSpeed(whole);
         // Words carry their speaker in the target already. For a stretch or a described sentence
         // the step itself has to be limited to the speaker's turns.
         if (reading.steps.isEmpty() || place.isOfWords() || speaker.text.isEmpty()) return reading;
         reading.steps[0].speaker = speaker.text;  // Somebody else may speak there, too.
         reading.steps[0].isForEachTurn = true;
         return reading;
       }},
      {"This part is too fast",
       {">Part speaking|seems* too+ slow|fast"},
       [](const Match& match) {
         // complainOfSpeed turns the pace round, and changeSpeed then finds the part as its
         // target.
         Match whole = match;
         whole.slots["Target"] = *match.slot("Part");
         return complainOfSpeed(whole, changeSpeed);
       }},
      {"The last sentence at 1.25x",
       {">Part HowFast speed? in_the_file*", ">Part HowFast as_fast", ">speed HowFast in:Part|Part",
        ">HowFast speed? in:Part|Part in_the_file*", ">set Target HowFast"},
       [](const Match& match) {
         // "It's too fast, make it 90%"
         static const std::vector<int> paces = meanings({"slow", "fast"});
         // "Make it 90%" could be about loudness or anything else. It is taken as a speed only
         // with a word for setting it, right after something was called slow or fast.
         const bool isOfPace = std::ranges::find(paces, match.subject->verb) != paces.end();
         if (!namesSpeed(match) && !(isOfPace && match.has("set"))) return Reading{.fits = false};
         Match whole = match;
         // The part may stand before or after the speed. Either slot ends up as the target.
         for (const char* part : {"Part", "in:Part|Part"})
           if (match.has(part)) whole.slots["Target"] = *match.slot(part);
         return changeSpeed(whole);
       }},
      {"Speed up this part by 10%",
       {"set? slower|faster+ raise|reduce? Target speed* HowFast* in_the_file*",
        "set? slower|faster+ speed* HowFast* in_the_file*",
        "everyone slower|faster+ speed* HowFast* in_the_file+", "say selection slower|faster+ HowFast*",
        "set? raise|reduce+ speed+ Target HowFast* in_the_file*",
        "play slower|faster+ Target speed* HowFast* in_the_file+",
        ">set|reduce|raise speed Target Tempo in_the_file*", ">set Target Tempo speed in_the_file*",
        ">set Target speed Tempo", ">set Target to:Factor|Factor as_fast"},
       changeSpeed},
      {"Slow down everything Speaker 1 says by 10%",
       {"set? slower|faster+ all_of* Speaker says|speaking|lines* HowFast* in_the_file*",
        "set slower|faster|fast+ Speaker says|speaking+ HowFast*",
        ">speed HowFast all_of* Speaker says|speaking|lines", ">HowFast speed+ Speaker",
        ">Speaker HowFast speed+", ">all_of* Speaker says|speaking|lines HowFast speed"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("Speaker");
         const Subject& subject = *match.subject;
         // Place and target were remembered from a complaint about one spot, so only that spot
         // changes. "All of" overrides this and means everything the speaker says.
         if (subject.place && subject.target && !match.has("all_of")) {  // "He rushes through “hello”"
           Match whole = match;
           whole.slots["Target"].target = *subject.target;
           return changeSpeed(whole);
         }
         // A pronoun may stand for somebody named before. With a selection it is left alone, since
         // the selection may be meant.
         const bool isAnybody =  // "Slow her down"
             !match.hasSelection && isOneOf((*match.words)[speaker.begin], "him her them");
         bool isPlaced = false;
         // Looks for words like "at the" ahead of the pronoun. Stopping one short of the speaker
         // keeps both words of the pair in front of it.
         for (int at = 0; at + 1 < speaker.begin; ++at)
           isPlaced |= isOneOf((*match.words)[at], "at in near during") && (*match.words)[at + 1].is("the");
         if (isAnybody && subject.isElsewhere && isPlaced && !speaker.text.isEmpty())
           return Reading{.fits = false};  // "Ann talks too fast at the end, slow her down": only there
         // The person isn't known, but the direction is, so the question asks only for the name
         // and its request carries a step of 15 %.
         if (speaker.text.isEmpty() && match.has("slower|faster") &&
             (match.has("says|speaking|lines") || isAnybody))
           return asks("Whom do you mean?", speedDirection(match) < 0
                                                ? QStringLiteral("slow down everything %1 says by 15%")
                                                : QStringLiteral("speed up everything %1 says by 15%"));
         // "Bob's" without a word for speaking belongs to something of his, and changing all he
         // says would go too far. The name must also be known before changeSpeedOf touches every
         // turn.
         const bool isOwner = speaker.isPossessive && !match.has("says|speaking|lines");
         return speaker.isKnown && !speaker.text.isEmpty() && !isOwner ? changeSpeedOf(speaker.text, match)
                                                                       : Reading{.fits = false};
       }},
  };
}
