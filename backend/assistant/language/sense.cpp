#include "backend/assistant/language/sense.h"

#include <utility>

namespace {

/// Puts in who was meant by "him". Whom nobody was spoken of is asked for.
void nameSpeaker(Target& target, const QString& speaker) {
  if (target.speaker == kHim && !(speaker.isEmpty() && target.text.isEmpty())) target.speaker = speaker;
  for (Target& part : target.ends) nameSpeaker(part, speaker);
  for (Target& part : target.near) nameSpeaker(part, speaker);
}
void nameSpeaker(Step& step, const QString& speaker) {
  if (step.speaker == kHim) step.speaker = speaker;
  for (Step::Place& place : step.places) nameSpeaker(place.target, speaker);
}

/// What changes one may change the other.
bool mayTouch(const Thing& changed, const Thing& kept) {
  const bool isLevel = changed.kind == Thing::Kind::Level || changed.kind == Thing::Kind::Speakers;
  const bool areAll = changed.kind == Thing::Kind::Speakers || changed.level == Level::Master;
  if (changed == Thing() || (areAll && kept.level == Level::Speaker)) return true;
  if (!changed.words.isEmpty() && kept.part && kept.part->isQuoted)
    return changed.words.contains(plainText(kept.part->text));
  if (kept.side * changed.side < 0 ||
      (kept.words.size() * changed.words.size() > 0 &&
       std::ranges::none_of(kept.words, [&](const QString& word) { return changed.words.contains(word); })))
    return false;  // The start and the end, the ums and the uhs
  if (changed.kind == Thing::Kind::Part && kept.level == Level::Music) return true;  // It may lie there.
  if (kept.kind == Thing::Kind::Part || changed.kind == Thing::Kind::Part)
    return !isLevel && kept.kind != Thing::Kind::Level;
  const auto isPause = [](const Thing& thing) {
    return thing.kind == Thing::Kind::Pauses || thing.kind == Thing::Kind::Pause ||
           thing.kind == Thing::Kind::Edges;
  };
  if (isPause(changed) && isPause(kept)) return true;
  return changed.kind == kept.kind && changed.level == kept.level &&
         (changed.speaker.isEmpty() || kept.speaker.isEmpty() || changed.speaker == kept.speaker);
}

/// "The last sentence", "the first 4 seconds": of what was spoken of, or of the recording?
bool isRelative(const Step& step) {
  return std::ranges::any_of(step.places, [](const Step::Place& place) {
    const Target& part = place.target;
    const bool isEdge = part.kind == Target::Kind::Time && part.startMs <= 0 &&
                        (part.startMs < 0 || part.endMs < Target::kToTheEnd);
    const bool isWhole = part.near.isEmpty() || part.near[0] == Target{.kind = Target::Kind::Everything};
    return isWhole && part.text.isEmpty() && part.speaker.isEmpty() && (isEdge || part.occurrence != 0);
  });
}

/// "Turn Bob up and turn Bob down"
bool contradict(const QList<Step>& steps) {
  for (const Step& one : steps)
    for (const Step& other : steps)
      if (one.level != Level::None && one.level == other.level && one.change * other.change < 0 &&
          (one.speaker == other.speaker || !one.speaker))
        return true;
  // "Mute Bob and make him louder", "replace a with b and b with a"
  for (qsizetype i = 1; i < steps.size(); ++i)
    for (qsizetype j = 0; j < i; ++j) {
      const Step &one = steps[j], &other = steps[i];
      const QLatin1StringView tool(one.tool);
      const bool isLevel =
          one.is(other.tool) && one.speaker == other.speaker &&
          (tool.endsWith(QLatin1StringView("_gain")) || tool.endsWith(QLatin1StringView("_level")));
      const Json changed = one.arguments.value("replacement_text", Json());
      if ((isLevel && one.level != other.level) ||
          (changed.is_string() && changed == other.arguments.value("target_text", Json())))
        return true;
    }
  return false;
}

/// "Bob is too loud, turn him down by 2 dB", "no dead air! Kill every silence over 2 seconds"
bool isCloser(const Reading& reading, const Reading& before, bool isOfIt) {
  if (before.steps.isEmpty()) return false;
  const Step& last = before.steps.last();
  const bool isOfPauses = last.is("delete_silences") || last.is("shorten_pauses");
  if (before.isComplaint && (reading.takenBack > 0 || isOfIt)) return true;  // "No, put it back"
  const bool isMore =                                                        // "Lower, much lower"
      isOfIt && reading.steps.size() == 1 && last.level != Level::None && !last.remark.isEmpty() &&
      last.level == reading.steps[0].level && last.change * reading.steps[0].change > 0;
  if (isMore) return true;
  return (before.isComplaint || isOfPauses) && reading.steps.size() == 1 && before.steps.size() == 1 &&
         last.is(reading.steps[0].tool) && last.speaker == reading.steps[0].speaker;
}

QLatin1StringView toolOf(const Reading& reading) {
  return QLatin1StringView(reading.steps.isEmpty() ? "" : reading.steps[0].tool);
}
bool isDecision(const Reading& reading) { return toolOf(reading).endsWith(QLatin1StringView("_pending")); }
bool isDenial(const Reading& reading) {
  return reading.isComplaint && reading.steps.size() == 1 && reading.steps[0].is("reject_pending");
}

}  // namespace

Sense::Sense(const KnownRecording& recording)
    : recording_(recording),
      context_{.recording = recording,
               .it = recording.last.plan.about.kind == Thing::Kind::Edits  // They are decided.
                         ? Thing()
                         : recording.last.plan.about,
               .speaker = recording.last.speaker,
               .last = recording.last.plan.clause,
               .steps = recording.last.plan.steps} {}

bool Sense::take(const Clause& clause, bool isLast) {
  const bool wasFollowUp = std::exchange(isFollowUp_, clause.isFollowUp);
  // "What about the noise, is it still on?", "and the music, it's too loud"
  const bool isTold = clause.rule == nullptr && before_.clause && before_.clause->fit.has("thing");
  if (wasFollowUp && (clause.isAsked || isTold)) return false;
  const bool isBegun = std::exchange(context_.isBegun, true);
  if (clause.rule == nullptr) return hear(clause);
  context_.isBegun = isBegun;
  context_.hasMeantIt = false;
  Read one = clause.rule->read(clause.fit, context_);
  context_.isBegun = true;
  // "The long pauses, they're too long": that is no deletion.
  if (!one || (one->isComplaint && (clause.isAsked || wasFollowUp)) || !mayFollow(clause, *one)) return false;
  for (Step& step : one->steps) nameSpeaker(step, context_.speaker);
  if (one->kept) kept_ << *one->kept;
  if (!std::ranges::all_of(one->steps, isHarmless)) changed_ << one->about;
  isDenied_ |= isDenial(*one);
  // "Turn Bob down, I can't hear Ann": why, and no request of its own
  if (clause.fit.text("fault").endsWith(u"hear") && !all_.steps.isEmpty() && all_.steps.last().change < 0)
    return true;
  if (!one->question && one->refusal.isEmpty()) return add(*one, clause);
  answer_ = one;
  return isLast && all_.steps.isEmpty() && all_.takenBack == 0;
}

bool Sense::hear(const Clause& remark) {
  // "Yes, he mentions the scale", "correct this to Sorry, the mic slipped"
  const bool mayGoOn = context_.last && before_.clause == context_.last && before_.clause->fit.has("new") &&
                       !before_.clause->fit["new"].isQuoted && before_.clause->fit.thing("old") == Thing();
  if ((before_.isComplaint && isDecision(before_)) || mayGoOn) return false;
  const bool isOfThings = remark.fit.has("who"), isOfOther = remark.fit.has("other");
  if (isOfThings || (isOfOther && !context_.isOfRequest)) {
    context_.it = {};
    isItOpen_ = !recording_.hasSelection;
  }
  if (isOfThings) context_.speaker = remark.fit.text("who");
  isToldOf_ |= isOfThings || isOfOther;
  hasLimits_ |= remark.fit.has("limits");
  return true;
}

bool Sense::mayFollow(const Clause& clause, const Reading& one) const {
  const bool isChange = one.takenBack > 0 || !std::ranges::all_of(one.steps, isHarmless);
  // "Are they equally loud?"
  if ((isItOpen_ && context_.hasMeantIt) || (clause.isQuestion && isChange)) return false;
  // "The answer about winter is too long, delete the last sentence"
  if (isToldOf_ && std::ranges::any_of(one.steps, isRelative)) return false;
  // "Turn Ann down, and cut this": that isn't all that she says.
  const bool isSomebody = context_.hasMeantIt && context_.it.level == Level::Speaker &&
                          (context_.isOfRequest || !recording_.hasSelection);
  if (isSomebody && std::ranges::any_of(one.steps, [](const Step& step) {
        return step.is("delete_speaker") || (!step.places.isEmpty() && !isHarmless(step));
      }))
    return false;
  if (before_.isTopic) {  // What was only named must be what this clause is about.
    const bool isPart = before_.about.kind == Thing::Kind::Part,
               isSame = context_.hasMeantIt ||
                        (one.about.kind == context_.it.kind && one.about.kind != Thing::Kind::Part);
    // "From here to there, then apply it all", "there's a noise at 2:30, can I hear it?"
    if (one.isTopic || !isSame || (isPart && isDecision(one)) || toolOf(one) == u"set_playback") return false;
  }
  // "No, back to normal speed" discards nothing else.
  if (isDenied_ && !one.steps.isEmpty() && !isDenial(one)) return false;
  return all_.takenBack == 0 || toolOf(one) != u"accept_pending";  // "No, that's fine"
}

bool Sense::add(const Reading& one, const Clause& clause) {
  const bool wasDecision = before_.isComplaint && isDecision(before_),
             isPlayed =  // "Fine, and play it"
             !one.steps.isEmpty() &&
             (one.steps[0].arguments.value("action", "") == "play" || one.steps[0].is("go_to_words"));
  if (isNod_ && !one.steps.isEmpty() && !isPlayed && !all_.steps.isEmpty()) {
    all_.steps.removeLast();
    before_.steps.clear();
  }
  isNod_ = clause.fit.text("answer") == u"yes" && one.steps.size() == 1 && one.steps[0].is("accept_pending");
  if (!all_.steps.isEmpty() && isCloser(one, before_, context_.hasMeantIt && !wasDecision))
    all_.steps.removeLast();
  if (one.takenBack > 0 && !all_.steps.isEmpty()) return false;  // It would take back what comes first.
  if (all_.steps.isEmpty() || one.steps.size() != 1 || all_.steps.last() != one.steps[0])
    all_.steps << one.steps;
  const bool isFurther =  // "No, half of that": of what is there
      one.isComplaint && !one.steps.isEmpty() && one.steps[0].level != Level::None && before_.isComplaint;
  if (isFurther) all_.takenBack -= before_.takenBack;
  const bool isAgain = before_.isComplaint && before_.takenBack > 0 && one.takenBack > 0;
  if (!isAgain) all_.takenBack += one.takenBack;  // "No, only the last one"
  if (one.about != Thing()) {
    all_.about = context_.it = one.about;
    context_.isOfRequest = true;
    isItOpen_ = false;
  }
  if (!one.steps.isEmpty()) {
    context_.steps = one.steps;
    context_.last = all_.clause = one.clause ? one.clause : std::make_shared<const Clause>(clause);
  }
  context_.isFirst &= one.steps.isEmpty();
  if (!one.about.speaker.isEmpty() && one.about.speaker != kHim) context_.speaker = one.about.speaker;
  before_ = one;
  before_.clause = all_.clause;
  return true;
}

Read Sense::all() {
  if (answer_) return answer_;
  // Who was renamed is called so from the next request on.
  for (const Step& step : std::as_const(all_.steps))
    if (step.is("rename_speaker") && all_.about.speaker == step.speaker)
      all_.about.speaker = step.arguments.value("new_speaker", QString());
  const auto isKept = [&](const Thing& thing) {
    return std::ranges::any_of(changed_, [&](const Thing& other) { return mayTouch(other, thing); });
  };
  for (const Thing& thing : std::as_const(kept_))
    if (thing.level == Level::Music && isKept(thing) && changed_.last().kind == Thing::Kind::Part)
      return Reading{.refusal =
                         QStringLiteral("What is cut takes the music under it along, so I changed nothing.")};
  isContradictory_ = std::ranges::any_of(kept_, isKept) || contradict(all_.steps);
  const bool areHarmless = all_.takenBack == 0 && std::ranges::all_of(all_.steps, isHarmless),
             isNothing = (all_.steps.isEmpty() && all_.takenBack == 0) || (hasLimits_ && !areHarmless);
  return isContradictory_ || before_.isTopic || isNothing ? std::nullopt : Read(all_);
}
