// What only makes sense behind another request. It is read like that one, with what is said now in its slots.
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

bool isSpeaker(const Thing& thing) { return thing.kind == Kind::Level && thing.level == Level::Speaker; }

/// Any words, perhaps no part of the recording
bool isText(const Thing& thing) {
  return thing.kind == Kind::Part && thing.part->kind == Target::Kind::Words && !thing.part->isQuoted;
}

// Runs the rule of the last request once more on the changed slots, so a follow-up needs no
// reading of its own. context.last and its rule have to be set.
Read readAnew(const Fit& fit, const Context& context, bool isInstead) {
  const RequestRule* const rule = context.last->rule;
  Read reading = rule->read(fit, context);
  if (!reading) return std::nullopt;
  // The completed request is kept as the clause, not the few words said now, so that the next
  // follow-up finds all the slots filled.
  reading->clause = std::make_shared<const Clause>(Clause{rule, fit});
  // A reading that begins by switching the composition takes nothing back, even when it is said as
  // a correction.
  const bool isOpened = !reading->steps.isEmpty() && reading->steps[0].is("switch_composition");
  if (isInstead && !isOpened) reading->takenBack = 1;
  return reading;
}

/// The same for another speaker, part, thing, amount or text
Read anew(const Fit& fit, const Context& context, bool isInstead) {
  if (!context.last || !context.last->rule) return std::nullopt;
  Fit next = context.last->fit;
  // A slot said now replaces the same slot of the last request. If that one had no such slot, the
  // words can't be its continuation and nothing is read.
  for (const char* const slot : {"by", "to", "old", "new", "name", "what", "place", "on"}) {
    if (!fit.has(slot)) continue;
    if (!next.has(slot)) return std::nullopt;
    next = next.with(QString::fromLatin1(slot), fit[slot]);
  }
  if (fit.has("nth")) {  // "Only the first", of what is said several times
    const char* const slot = next.has("old") ? "old" : "thing";
    Value said = next[slot];
    // Counting needs exactly one thing with words to search for. Several things or an empty text
    // give nothing.
    if (said.things.size() != 1 || !said.things[0].part || said.things[0].part->text.isEmpty())
      return std::nullopt;
    said.things[0].part->occurrence = int(fit.number("nth", 1));
    said.things[0].part->isEvery = false;
    next = next.with(QString::fromLatin1(slot), said);
  }
  if (fit.has("thing")) {
    Value said = fit["thing"];
    if (said.thing().speaker == kHim) {  // "Her too": somebody else than before
      // “Her” is whoever is left without the speaker of the context. With two speakers that is one
      // name; with three, two are left and nothing is read rather than guessed.
      QStringList others = context.recording.speakers;
      others.removeAll(context.speaker);
      if (others.size() != 1) return std::nullopt;
      said.things.first().speaker = others.first();
    }
    const Thing before = next.thing("thing");
    if (const auto& part = said.thing().part;
        before.kind == Kind::Pause && part && part->beside != 0 &&
        part->kind == Target::Kind::Sentences)  // "And the one after “scale”"
      said.things = {{.kind = Kind::Pause, .part = part->near.value(0), .side = part->beside}};
    // Resolved only now, after “him” and the pause beside a sentence have been put in place above.
    const Thing thing = context.meant(said.thing());
    const bool isCorrected =
        !next["new"].text.isEmpty() &&  // "And “julio” too"
        plainText(next["new"].text) != plainText(next.thing("old").part.value_or(Target()).text);
    // Fewer than three spaces, so three words at most: something longer isn't taken for another
    // spelling.
    const bool isOther = thing.kind == Kind::Part && thing.part->kind == Target::Kind::Words &&
                         thing.part->near.isEmpty() && thing.part->text.count(u' ') < 3;
    // Behind a correction, a short text is one more wrong spelling: it goes into “old”, and “new”
    // stays as it was.
    if (isCorrected && isOther) {
      next = next.with(QStringLiteral("old"), said);
    } else if (!next.has("thing")) {
      // The last request had no thing but may have had a speaker in “who”. Only a single speaker
      // can take that place.
      if (!isSpeaker(thing) || !next.has("who") || said.things.size() != 1) return std::nullopt;
      next = next.with(QStringLiteral("who"), {.text = thing.speaker});
    } else {
      const bool areLevels = before.kind == Kind::Level || before.kind == Kind::Speakers;
      // The thing stays and only its owner changes: behind Bob's breaths, “and Ann's” means Ann's
      // breaths, not her level.
      if (isSpeaker(thing) && !areLevels) {  // "And Ann's", where something of somebody else was spoken of
        said.things = {before};
        Thing& owned = said.things.first();
        (before.kind == Kind::Part ? owned.part->speaker : owned.speaker) = thing.speaker;
      }
      // Taken after the block above, which may have replaced the whole list.
      Thing& first = said.things.first();
      // “Every” carries over to plain words only. A quoted text or another kind of part keeps what
      // was said of it now.
      if (first.part && before.part) first.part->isEvery |= before.part->isEvery && isText(first);
      next = next.with(QStringLiteral("thing"), said);
    }
  }
  return readAnew(next, context, isInstead);
}

Read forMore(const Fit& fit, const Context& context) { return anew(fit, context, false); }

/// "The uhs", after a request for the ums
Read alone(const Fit& fit, const Context& context) {
  const Thing thing = fit.thing("thing");
  // A single filler word may be no more than a sigh, so it doesn't repeat the last request.
  const bool isSigh = thing.kind == Kind::Fillers && thing.words.size() == 1;  // "Hmm."
  return context.isFirst && !isText(thing) && !isSigh ? anew(fit, context, false) : std::nullopt;
}

/// What was done last is taken back first.
Read instead(const Fit& fit, const Context& context) {
  // Without a change there is nothing to replace, and free text behind “no” or “sorry” may be mere
  // talk.
  const bool isKnown = context.recording.last.hasChanged && !isText(fit.thing("thing"));
  return isKnown ? anew(fit, context, true) : std::nullopt;
}

/// "No, 3 dB"
Read corrected(const Fit& fit, const Context& context) {
  if (!context.last) return std::nullopt;
  // A length in ms is a target, and so is any amount where the last request had a “to”. Otherwise
  // the amount is a difference and goes into “by”. If the last request lacks the chosen slot, anew
  // gives nothing.
  const bool isLength = fit["amount"].text == u"ms" || context.last->fit.has("to");
  return instead(fit.with(isLength ? QStringLiteral("to") : QStringLiteral("by"), fit["amount"]), context);
}

/// "A bit more", "2 dB more", "too much"
Read further(const Fit& fit, const Context& context) {
  if (context.steps.isEmpty()) return std::nullopt;
  Step step = context.steps.last();
  const Value& amount = fit["amount"];
  // “Little” and “lot” are no figures: they only scale the last change below.
  const bool isNamed = fit.has("amount") && amount.text != u"little" && amount.text != u"lot";
  step.remark.clear();
  if (step.is("shorten_pauses") && step.arguments.contains("target_duration_ms") && !isNamed &&
      !fit.has("back")) {
    const auto target = step.arguments["target_duration_ms"].get<qint64>();
    // Half as long or half as long again: 500 ms become 250, or 750 with “longer”. Whole numbers,
    // so 301 becomes 150.
    step.arguments["target_duration_ms"] = fit.has("longer") ? 3 * target / 2 : target / 2;
    Read reading = does(step, {.kind = Kind::Pauses});
    reading->takenBack = context.recording.last.hasChanged && context.isFirst ? 1 : 0;  // The same ones
    reading->isComplaint = true;
    reading->clause = context.last;
    return reading;
  }
  if (fit.has("longer")) return std::nullopt;
  // The last step moved no level by an amount that could be repeated, so the new amount is applied
  // to the thing itself.
  if (step.level == Level::None && fit.has("amount") && context.last && context.last->fit.has("thing"))
    return changed(context.last->fit.thing("thing"), QStringLiteral("more"),
                   Fit().with(QStringLiteral("by"), amount), context);  // Behind "Bob to 0 dB"
  if (step.level == Level::None) return std::nullopt;
  // “Minus” is down whatever came before. Otherwise the direction of the last change goes on, and
  // “back” reverses it.
  const double way = fit.has("minus") ? -1 : (step.change < 0 ? -1 : 1) * (fit.has("back") ? -1 : 1);
  // A named amount counts as it is, “back” or “little” is half the last change, and anything else
  // repeats it in full. Behind +3 dB, “half of it” gives 1.5 with the way -1, so -1.5 dB.
  const double by = isNamed                                       ? std::abs(amount.number)
                    : fit.has("back") || amount.text == u"little" ? std::abs(step.change) / 2
                                                                  : std::abs(step.change);
  if (by == 0) return std::nullopt;
  // Only the new difference, not the sum with the last one, since the earlier step stays done.
  step.change = way * by;
  Read reading = does(step, context.recording.last.plan.about);
  reading->clause = context.last;
  reading->isComplaint = true;  // "Too much, half of that"
  return reading;
}

/// "With his voice, please", where only the text was changed
Read spokenToo(const Fit& fit, const Context& context) {
  // Needs a request that put in new text and really changed something; otherwise there are no
  // words to be spoken.
  if (!context.last || !context.last->fit.has("new") || !context.recording.last.hasChanged)
    return std::nullopt;
  // The text replacement is read again with a voice, and the one without is taken back through
  // isInstead. “Who” is added only if it was said.
  const Fit spoken = context.last->fit.with(QStringLiteral("voice"), fit["voice"]);
  return readAnew(fit.has("who") ? spoken.with(QStringLiteral("who"), fit["who"]) : spoken, context, true);
}

}  // namespace

// The slot names in these patterns are what the functions above look up, so both have to change
// together. “Back” and “longer” only matter by being there; their words aren't read.
std::vector<RequestRule> followUps() {
  return {
      {"[and] {thing:things} too|(same|redo) (for|with|to|on) {thing:things}|(and|also) {thing:things}|do "
       "[same] (for|with|to) {thing:things}|(what|how) about {thing:things}",
       forMore, 2},
      {"{thing:things}", alone, 3},
      {"{thing:controls} by {by:amount}|{old:part} intothat "
       "{new:written}|<it "
       "{on:on|off}>|{what:velmor|spatial|autolevel|wordcorrection|repairplosives|breathreduction}",
       forMore, 1},
      {"(no|sorry|i meant|not that|not {who}) [,] [i meant] ({thing}|{name}|[there] {place}) [i meant]|only "
       "({thing}|{nth} [one])|{thing} instead [{other:thing}]",
       instead, 2},
      {"(to|no|better|rather|only|i meant|set [it|pause|pauses] [to]|with) {amount} [instead]|{amount} "
       "(instead|isenough)|[little] (shorten|lengthen) [,] {amount}",
       corrected, 2},
      {"[set it] [{amount}] {longer:lengthen}|{minus} {amount}|plus {amount}|{amount:number} more "
       "decibels|{amount} more [overall]|[{amount}] "
       "shorten|(more|again|further)|[set it] even (more|raise|lower|shorten)|more [{amount}]|still toomuch "
       "(loud|quietish|big)",
       further, 2},
      {"[it's|that's] {back:toomuch} [for {who}]|[{amount}] {back:less} [strong|than it]|[only] {back:half} "
       "of "
       "it [isenough]|not (so|that) {back:much|fast|slow|loud}|{amount} {back}",
       further, 2},
      {"[say it] ({voice}|[in|with] {who} 's {voice})", spokenToo, 2},
  };
}
