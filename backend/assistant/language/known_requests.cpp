/*
 * Turns the wordings that requests come in into steps for the editor's tools. The table built by
 * makeRequests() pairs an example request with word patterns and a function. That function gets
 * the Match, whose slots hold what the words of the pattern stood for, and returns a Reading:
 * steps, a question, a refusal, a bare remark, or fits = false where the words match but the sense
 * doesn't. The factories at the top make such functions from a few fixed values, and the larger
 * helpers read slots by name, so a slot's name in a pattern and in the code must be spelled alike.
 * Nothing is edited here, and apart from word lists that are looked up once, no state is kept
 * between requests.
 */
#include "backend/assistant/language/known_requests.h"

#include <QRegularExpression>
#include <cmath>

#include "backend/speech/spoken_kinds.h"
#include "core/values/level_limits.h"

namespace {

// Taken when a request says louder or quieter without a number. The remark in moveFader() spells
// out "3 dB" as text, so a new value here has to be written there, too.
constexpr double kUsualStep = 3;          // dB
// Taken by movePlayer() when no amount is given. Its remark says "10%" in words of its own and
// must be changed together with this value.
constexpr double kUsualPercentStep = 10;  // of the player's volume

using Read = std::function<Reading(const Match&)>;
using Place = Step::Place;

// The format 'g' drops zeros at the end, so that a limit of -60.0 reads "-60" and 1.5 stays "1.5".
// The result goes into prompts and also into requests that are read again, and QString::number()
// writes a point whatever the user's locale is.
QString number(double value) { return QString::number(value, 'g', 6); }

// Rounds to the nearest integer, halves away from zero, and stores an integer rather than a
// fraction: 333.5 becomes 334. shortenPauses() later reads such a value back as a qint64.
Json whole(double value) { return qint64(std::llround(value)); }

// The usual way to answer with a single step. Without a subject the reading carries an empty one.
Reading does(Step step, Subject subject = {}) {
  return {.steps = {std::move(step)}, .subject = std::move(subject)};
}
// Ignores the slots, so it suits patterns in which nothing varies. The arguments are copied into
// the function, but of the tool's name only the pointer is kept: pass a literal or something else
// that lives as long as the table.
Read calls(const char* tool, const Json& arguments = Json::object()) {
  return [=](const Match&) { return does({.tool = tool, .arguments = arguments}); };
}
/// "Too many ums" counts only when nothing else is asked for.
Read callsAlsoForComplaints(const char* tool) {
  // Captures the pointer to the tool's name, not its text, as calls() does. The verb is looked at
  // when the request is read, because one list of patterns serves both "remove the ums" and "too
  // many ums".
  return [=](const Match& match) {
    Reading reading = does({.tool = tool});
    // Meanings are compared as numbers of the lexicon. "Remove the ums" has another verb than "too
    // many", so it stays a request that counts by itself.
    reading.isRemark = match.verb == Lexicon::instance().meaning("too many");
    return reading;
  };
}
// The reason is read as Latin-1 and kept by its pointer. Write it in plain ASCII, since a curly
// quote in UTF-8 would come out as several wrong letters, and let it live as long as the table.
Read refuses(const char* reason) {
  return [=](const Match&) { return Reading{.refusal = QString::fromLatin1(reason)}; };
}
// `completion` is a request with %1 where the answer belongs: to "Whom do you mean?" it is "turn
// up %1". An option pairs the label to show with a whole request of its own. Callers that offer
// nothing but options leave the completion empty.
Reading asks(const char* prompt, const QString& completion, const QList<Question::Option>& options = {}) {
  return {.question = Question{QString::fromLatin1(prompt), options, completion}};
}

// Both limits belong to the range. A value that is not a number fails both comparisons and so
// counts as outside.
bool isWithin(double value, double lowest, double highest) { return value >= lowest && value <= highest; }

/// "Turn off the effects and spatial audio" means both.
bool isOff(const Match& match) {
  // The clause's own word decides first: with "on" in the slot the result is false, whatever
  // match.isOff says. The flag counts only if the clause has neither "on" nor "off" and no "set",
  // which is how the second name in the example above gets switched off as well.
  return match.text("on|off") == u"off" || (!match.has("on|off") && !match.has("set") && match.isOff);
}

/// A switch that is only named is meant to be on.
Read switches(const char* tool) {
  // Sends `enabled` in either case, so that the tool gets a definite state and not a toggle.
  // Saying it twice therefore asks for the same thing twice.
  return [=](const Match& match) { return does({.tool = tool, .arguments = {{"enabled", !isOff(match)}}}); };
}

// Slot names under which a pattern may hold a place, in the order they are tried. They must equal
// the pattern's spelling without its closing mark: "in:Target|selection" and "in:Target" are
// different slots. If a pattern for placeOf() uses a combination that isn't listed here, the place
// is overlooked and the whole recording is taken instead.
constexpr const char* kPlaces[] = {"Place",     "in:Target|Target", "in:Target|selection",
                                   "in:Target", "in:Part",          "Part",
                                   "Target",    "after:Target",     "containing:Target"};
// Gives the first place found, under the name by which the tool expects it: "target", "within" or
// "targets". It can't report that there was none. Callers for which the whole recording would be
// wrong ask hasPlace() first or check for Target::Kind::Everything.
Place placeOf(const Match& match, const char* argument = "target") {
  for (const char* name : kPlaces)
    if (const auto target = match.target(name)) return {argument, *target};
  // The fallback looks just like a place that was named as everything.
  return {argument, {.kind = Target::Kind::Everything}};
}

// Looks at the slots themselves, because the result of placeOf() doesn't tell a missing place from
// a spoken "everything". Callers use it to leave the place out of a step when none was named.
bool hasPlace(const Match& match) {
  return std::ranges::any_of(kPlaces, [&](const char* name) { return match.has(name); });
}

// Leaves the speaker and the meaning of the subject empty; for levels subjectOf() fills those
// instead.
Subject about(const Target& target) { return {.target = target}; }

// ---- Levels

struct Fader {
  // Not just a label: moveFader() treats a bare number differently for the master, never moves the
  // music by a step, and asks for a name at the speaker fader.
  Level level;
  // Gets the level as `gain_db`. For a relative step it gets no such argument; the step then
  // carries `level` and `change`.
  const char* tool;
  const char* name;  ///< as requests call it
  // Upper limit in dB. The lower one, kLowestLevel, is the same for the four faders and also
  // serves as their muted state.
  double loudest = kHighestLevel;
};
// The one fader with an upper limit of its own. The other three keep the default of the struct.
constexpr Fader kMaster = {Level::Master, "set_master_gain", "master", kHighestMasterLevel};
constexpr Fader kSpeaker = {Level::Speaker, "set_speaker_gain", "speaker"};
constexpr Fader kMusic = {Level::Music, "set_background_music_level", "music"};
// The name becomes part of a new request, "set background noise to ...", so it must be something
// that the patterns for this level understand.
constexpr Fader kNoise = {Level::Noise, "set_background_noise_level", "background noise"};

// Music and noise are remembered by their meaning in the lexicon, a speaker by name. For the
// master neither is set, which leaves the subject empty.
Subject subjectOf(const Fader& fader, const QString& speaker) {
  Subject subject = {.speaker = speaker};
  if (fader.level == Level::Music) subject.meaning = Lexicon::instance().meaning("music");
  if (fader.level == Level::Noise) subject.meaning = Lexicon::instance().meaning("noise");
  return subject;
}

// Used when a level is missing or out of range. For a speaker the new request contains the name,
// for the other faders the fixed name from the struct.
Reading askForLevel(const Fader& fader, const QString& speaker) {
  const QString name = speaker.isEmpty() ? QString::fromLatin1(fader.name) : speaker;
  // The limits come from the same constants that setFader() checks, so the prompt can't promise a
  // level that is then turned down.
  const QString prompt =
      QStringLiteral("To how many dB? It can be %1 to %2.").arg(number(kLowestLevel), number(fader.loudest));
  // Both marks are filled in one call, which doesn't look again at what it has put in. So the "%1"
  // that replaces %2 survives as the place of the answer: for the music the result is "set music
  // to %1".
  return {.question = Question{prompt, {}, QStringLiteral("set %1 to %2").arg(name, QStringLiteral("%1"))}};
}

// Sets a definite level, where moveFader() may also ask for a relative one. The limits themselves
// are allowed, so muting with kLowestLevel passes the check.
Reading setFader(const Fader& fader, const QString& speaker, double gainDb) {
  // A level out of range isn't clamped but asked for again. The reading then has a question and no
  // steps, which callers must check before they touch steps[0].
  if (!isWithin(gainDb, kLowestLevel, fader.loudest)) return askForLevel(fader, speaker);
  Step step = {.tool = fader.tool, .arguments = {{"gain_db", gainDb}}};
  // For the other faders the step's speaker stays unset, even if a caller hands over a name.
  if (fader.level == Level::Speaker) step.speaker = speaker;
  return does(step, subjectOf(fader, speaker));
}

/// `direction` is 1 for louder, -1 for quieter and 0 for a level that is given.
Reading moveFader(const Fader& fader, const Match& match, int direction) {
  // Handles levels and changes alike. First the slots for a level are tried, and a definite one
  // ends the search. What is left is a change: its size from "Change" or the usual step, its sign
  // from `direction`. Several checks in between decline numbers that mean something else, so their
  // order matters.
  const QString speaker = fader.level == Level::Speaker ? match.text("Speaker") : QString();
  // The slot can be filled and still have no name, as with "him" when nobody is known to be meant.
  // Only the speaker fader needs a name, so the others skip this.
  if (fader.level == Level::Speaker && speaker.isEmpty())
    return asks("Whom do you mean?",
                direction > 0 ? QStringLiteral("turn up %1") : QStringLiteral("turn down %1"));
  // An empty optional means that no number was given. That differs from 0 and later decides about
  // the usual step, the remark and the demand for a verb.
  auto change = match.number("Change");
  // A pattern fills at most some of these slots. "Gain" and "ToGain" come before "Number", which
  // is the vaguest of them and gets an extra check below.
  for (const char* given : {"Gain", "ToGain", "Number"}) {
    const Slot* const gain = match.slot(given);
    const bool isSigned = gain && (gain->isStep || gain->isBare);  // not "Bob 3"
    // A loose number counts as a level of a speaker, the music or the noise only if it is marked
    // as a step or as bare. For the master this check is skipped, as "master 2" can't be a name.
    // The names are compared as text because comparing the pointers of literals wouldn't be
    // reliable.
    if (gain && !isSigned && fader.level != Level::Master && std::string_view(given) == "Number")
      return {.fits = false};
    constexpr double kQuietestMaster = -6;  // "Master at -16" is about its loudness.
    // The counterpart is in reachLoudness(). "Master at -16" has no unit and -16 <= -6, so it is
    // declined here and taken as LUFS there. "Master at -2" passes here, and is declined there
    // because -2 is above -5. With "dB" said, -16 remains a level.
    if (gain && !gain->hasUnit && fader.level == Level::Master && gain->number <= kQuietestMaster)
      return {.fits = false};
    // The first definite level wins, and a "Change" in the same match is no longer looked at.
    if (gain && !gain->isStep) {
      Reading reading = setFader(fader, speaker, gain->number);
      // "Bob -3 dB" can mean "to -3" or "by -3". A word such as "set" or "volume" settles that it
      // is a level, and without either the reading stays open.
      const bool isOpen = gain->isBare && !match.has("set") && !match.has("volume");
      // If the level was out of range, setFader() has asked a question and there is no steps[0] to
      // write to. The music is left out because a change of it isn't offered below.
      if (isOpen && !reading.steps.isEmpty() && fader.level != Level::Music) {
        // Such a step carries both meanings: `gain_db` from setFader() for the level, and `level`
        // with `change` for the move. The flag tells that just one of them is meant.
        reading.steps[0].level = fader.level;
        reading.steps[0].change = gain->number;
        reading.steps[0].isLevelOrChange = true;
      }
      return reading;
    }
    if (gain) {
      change = gain->number;
      direction = 1;
    }
  }
  // Asks for the slot again because `change` may have come from another one. Without a "Change"
  // slot there is no unit to rely on, so a number below 1 is then declined as well. "By 0.5 dB"
  // has its unit and goes on.
  const Slot* const by = match.slot("Change");
  if (change && std::abs(*change) < 1 && !(by && by->hasUnit))
    return {.fits = false};                                  // "by half" isn't half a dB.
  // Without this check a clause that merely names a speaker would get the usual step of 3 dB,
  // though nobody asked for it.
  if (!change && !match.hasOwnVerb) return {.fits = false};  // "Make Bob 2 dB louder, Ann the same"
  // All the way down has a clear end, the lowest level. All the way up doesn't lead to the loudest
  // level but to a question, so that nobody gets the maximum by accident.
  if (match.has("full"))                                     // "all the way down"
    return direction < 0 ? setFader(fader, speaker, kLowestLevel) : askForLevel(fader, speaker);
  // Whatever gets here is a change, and for the music that always ends in a question, even with a
  // number: "raise the music by 2 dB" asks for a level. The options are requests with a definite
  // level, which return above and so don't ask again.
  if (fader.level == Level::Music)
    return asks("How loud should the music be, in dB? It can be -60 to 6.",
                QStringLiteral("set the music to %1"),
                {{QStringLiteral("-6 dB"), QStringLiteral("set the music to -6 dB")},
                 {QStringLiteral("-12 dB"), QStringLiteral("set the music to -12 dB")},
                 {QStringLiteral("-18 dB"), QStringLiteral("set the music to -18 dB")}});
  // The present level isn't known here, so the step carries the difference. Only the size of the
  // number counts and the verb gives the sign: down "by 3" and down "by -3" both give -3. The
  // remark names the step of 3 dB only if nobody gave a number.
  Step step = {.tool = fader.tool,
               .level = fader.level,
               .change = direction * std::abs(change.value_or(kUsualStep)),
               .remark = change ? QString() : QStringLiteral("I took a step of 3 dB.")};
  if (fader.level == Level::Speaker) step.speaker = speaker;
  Reading reading = does(step, subjectOf(fader, speaker));
  // "Turn up Bob and Ann" becomes two steps that differ in the speaker. The reading holds a copy
  // of the first step, so changing `step` now doesn't affect it.
  if (match.has("Other")) {
    step.speaker = match.text("Other");
    // If the second name isn't a known speaker, the whole reading is declined, including the step
    // for the first one. Doing half of the request would be harder to notice.
    if (step.speaker->isEmpty() || !match.slot("Other")->isKnown) return {.fits = false};
    // The subject stays that of the first speaker.
    reading.steps << step;
  }
  return reading;
}

/// "3 more dB"
Reading moveBy(const Fader& fader, const Match& match, int direction) {
  // Here the number stands behind a word for more or less, so it is a change, though the pattern
  // calls its slot "Number". It is renamed in a copy, since the match itself is const. The pattern
  // must require "Number", because the slot is read without a check.
  Match complete = match;
  complete.slots["Change"] = *match.slot("Number");
  // If the old slot stayed, the loop in moveFader() would find it and could take the 3 of "3 dB
  // more" for the level to set.
  complete.slots.erase("Number");
  return moveFader(fader, complete, direction);
}

// The fader is copied into the function, so it need not outlive this call. With a direction of 0
// the patterns have to supply a level.
Read moves(const Fader& fader, int direction) {
  return [=](const Match& match) { return moveFader(fader, match, direction); };
}
// There is no separate state for muted: the level goes to kLowestLevel. The former level isn't
// recorded in the step, and "unmute" in the table sets 0 dB.
Read mutes(const Fader& fader) {
  return [=](const Match& match) { return setFader(fader, match.text("Speaker"), kLowestLevel); };
}
// Shares moveFader() with the plain requests, so the usual step and the questions are the same.
Read remarks(const Fader& fader, int direction) {
  return [=](const Match& match) {
    Reading reading = moveFader(fader, match, direction);
    // "Bob is too quiet" is a remark. "Bob is 3 dB too quiet" names an amount, which makes it a
    // request in its own right.
    reading.isRemark = !match.has("Change");
    return reading;
  };
}

// For "louder" with nothing to go by. "Make it 2 dB louder" offers "raise the master by 2 dB" and
// completes a typed answer as "raise %1 by 2 dB".
Reading askWhatIsLouder(const Match& match, bool isLouder) {
  const QString verb = isLouder ? QStringLiteral("raise") : QStringLiteral("lower");
  const QString step =
      QStringLiteral(" by %1 dB").arg(number(std::abs(match.number("Change").value_or(kUsualStep))));
  // Without a number the completion leaves the amount out, so that a speaker gets the usual step
  // with its remark. The option for the master always spells the amount out. The player's option
  // never does, as its volume is in per cent and not in dB.
  return asks(
      isLouder ? "What should be louder?" : "What should be quieter?",
      verb + QStringLiteral(" %1") + (match.has("Change") ? step : QString()),
      {{QStringLiteral("The whole recording"), verb + QStringLiteral(" the master") + step},
       {QStringLiteral("The player, for my ears only"), verb + QStringLiteral(" the player volume")}});
}

// Tries a definite level first and a change second. `direction` matters for the change only; the
// patterns that pass 0 all demand an amount, as a direction of 0 would give a change of 0.
Reading movePlayer(const Match& match, int direction) {
  auto percent = match.has("ToPercent") ? match.number("ToPercent") : match.number("Amount");
  // Overrides a number in the same request. The patterns that allow "full" here are about raising
  // the volume.
  if (match.has("full")) percent = 100;
  // A player volume can't be negative, so such a number is declined rather than asked about: it
  // was probably meant for a level in dB.
  if (percent && *percent < 0) return {.fits = false};
  if (percent) {
    // A number between 0 and 1 is read as a part of the whole: "half" comes as 0.5 and gives 50.
    // The limits are left out on purpose: 0 is silence, and 1 means one per cent.
    if (*percent > 0 && *percent < 1)
      return does({.tool = "set_player_volume", .arguments = {{"level_percent", *percent * 100}}});
    if (!isWithin(*percent, 0, 100))
      return asks("To how many per cent? It can be 0 to 100.", QStringLiteral("player volume %1 percent"));
    return does({.tool = "set_player_volume", .arguments = {{"level_percent", *percent}}});
  }
  // The slot for a difference, not for a level. "Lower the player volume by 20%" gives -1 * 20 =
  // -20, and without a number the step is 10 and the remark says so.
  const auto change = match.number("by:Percent|Percent");
  return does({.tool = "set_player_volume",
               .level = Level::Player,
               .change = direction * change.value_or(kUsualPercentStep),
               .remark = change ? QString() : QStringLiteral("I took a step of 10%.")});
}

/// "My headphones are too loud"
Read hearsPlayer(int direction) {
  // A complaint usually gives a direction only. If it has a percentage, as in "my headphones are
  // too loud, 30%", this is the level wanted.
  return [=](const Match& match) {
    Match complete = match;
    // movePlayer() doesn't read this slot. Copied to "Amount" it counts as the new level, and the
    // direction is no longer used.
    if (match.has("to:Percent|Percent")) complete.slots["Amount"] = *match.slot("to:Percent|Percent");
    Reading reading = movePlayer(complete, direction);
    // With a level given the sentence says precisely what to do, so it no longer counts as a mere
    // remark.
    reading.isRemark = !match.has("to:Percent|Percent");
    return reading;
  };
}

// ---- Removing and moving

Reading removeEvery(const Target& text) {
  // A word for a thing of the editor, as in "all versions", isn't text to search for. In quotes
  // the same word is meant literally and gets deleted wherever it is said.
  if (text.isThing && !text.isQuoted) return {.fits = false};  // "Delete all versions"
  return does({.tool = "delete_phrases", .arguments = {{"phrases", {text.text}}}, .spoken = {text.text}},
              about(text));
}

/// All before what the episode shall start with, or behind its new end
Reading removeAround(const Match& match, bool isStart) {
  // Used for both edges: with isStart what lies before the place goes, otherwise what lies behind
  // it. The result is always a cut up to the matching end of the recording.
  const Target edge = placeOf(match).target;
  // A point without length at the very start or the very end. It is needed only for the case of a
  // text below, where the stretch is described by its two ends.
  const Target end = {.kind = Target::Kind::Time,
                      .startMs = isStart ? 0 : Target::kToTheEnd,
                      .endMs = isStart ? 0 : Target::kToTheEnd};
  const bool isMoment = edge.kind == Target::Kind::Time && edge.startMs == edge.endMs;
  // A stretch of time, the selection or everything doesn't say where the edge is. Only a moment or
  // a text does.
  if (!isMoment && edge.kind != Target::Kind::Text) return {.fits = false};
  // For a moment the stretch can be given in numbers: "start at 0:30" cuts from 0 to 30,000 ms,
  // "end at 0:30" from 30,000 ms to the end.
  Target rest = {.kind = Target::Kind::Time,
                 .startMs = isStart ? 0 : edge.endMs,
                 .endMs = isStart ? edge.startMs : Target::kToTheEnd};
  // Where a text lies isn't known here, so the stretch is named by its ends, the earlier one
  // first. leavesEnds keeps the text itself: an episode that shall start with "hello" must not
  // lose its "hello".
  if (!isMoment)
    rest = {.kind = Target::Kind::Between,
            .ends = isStart ? QList<Target>{end, edge} : QList<Target>{edge, end},
            .leavesEnds = true};
  return does({.tool = "delete_between", .places = {{"target", rest}}});
}

/// "The sponsor block from ... to ...": a name that tells the editor nothing
bool isPlainName(const QString& text) {
  // More than four words are likely to say something that matters, so they are never taken for a
  // mere name.
  constexpr qsizetype kLongest = 4;
  // Words that are known to the lexicon but say nothing about where to cut. The numbers of their
  // meanings are looked up at the first call and kept.
  static const std::vector<int> idle = [] {
    std::vector<int> idle;
    for (const char* name : {"filling", "by meaning", "passage", "utterance", "turn"})
      idle.push_back(Lexicon::instance().meaning(name));
    return idle;
  }();
  const Words words = wordsOf(text);
  return words.size() <= kLongest &&
         std::ranges::all_of(Lexicon::instance().meaningsIn(words), [](const auto& meanings) {
           // A word passes if the lexicon doesn't know it or if at least one of its meanings is in
           // the list above. One word with other meanings alone is enough to refuse the name.
           return meanings.empty() || std::ranges::any_of(meanings, [](const Lexicon::Found& found) {
                    return std::ranges::find(idle, found.meaning) != idle.end();
                  });
         });
}

// Sorts out what kind of thing shall go and picks the tool for it. The special slots come first,
// then the checks that decline or ask, and last the tools. The general cut at the end takes
// whatever is left, so a new special case has to stand before it.
Reading removeTarget(const Match& match) {
  if (match.has("Anything")) {
    // "Cut the sponsor block from 1:00 to 2:00" has a name that can be ignored, since the times
    // say it all. That holds only if the place has two different ends and the name is a plain one;
    // otherwise part of the request would be dropped silently.
    const Target part = *match.target("Part");
    const bool isStretch =
        part.kind == Target::Kind::Between || (part.kind == Target::Kind::Time && part.startMs != part.endMs);
    if (!isStretch || !isPlainName(match.text("Anything"))) return {.fits = false};
  }
  // "Cut it off at 0:30" means all that follows, not the moment itself.
  if (match.has("cutting_off")) return removeAround(match, false);
  if (match.has("Between"))
    return does({.tool = "delete_between", .places = {{"target", *match.target("Between")}}});
  if (match.has("Text")) {  // "this sentence: ..."
    // Puts the text where the rest of this method looks for it and starts again. The slot "Text"
    // has to be erased from the copy, or the call would repeat itself without end.
    Match named = match;
    named.slots["Target"] = *match.slot("Text");
    named.slots.erase("Text");
    return removeTarget(named);
  }
  // Read without a check: a pattern that leads here must fill "Part", "Target" or one of the slots
  // handled above.
  const Target target = *match.target(match.has("Part") ? "Part" : "Target");
  // Finds a target whose last word is a form of "to be" or the like. Such a target was cut out of
  // a statement: its verb ended up in the text.
  static const QRegularExpression kCopula(QStringLiteral("(^| )(is|are|was|were|got|gets|sounds)$"),
                                          QRegularExpression::CaseInsensitiveOption);
  // Besides the ending, the word for removing must stand behind the target. In "remove what it is"
  // it stands before, and the request is kept. Quoted text may end as it likes.
  if (!target.isQuoted && kCopula.match(target.text).hasMatch() && match.slot("remove") &&
      match.slot("remove")->begin >= match.slot(match.has("Part") ? "Part" : "Target")->end)
    return {.fits = false};  // "The last word is cut off"
  // A moment has no length, so there would be nothing to cut. The answer should give the stretch:
  // "delete from %1".
  if (target.kind == Target::Kind::Time && target.startMs == target.endMs)
    return asks("From when to when should I cut?", QStringLiteral("delete from %1"));
  if (target.kind == Target::Kind::Everything)
    return {.refusal = QStringLiteral("I won't delete the whole recording.")};
  // "Speaker 2" may arrive as ordinary text. The pattern allows exactly one word behind "speaker",
  // so that longer phrases are still searched for as text.
  static const QRegularExpression kSpeaker(QStringLiteral("^speaker \\w+$"),
                                           QRegularExpression::CaseInsensitiveOption);
  if (!target.isQuoted && kSpeaker.match(target.text).hasMatch())
    return does({.tool = "delete_speaker", .speaker = target.text});
  // Every occurrence goes to another tool than a single one. Sentences are left out here, because
  // "every sentence with hello" has to remove the sentences and not just the word.
  if (target.kind == Target::Kind::Text && target.isEvery && !target.isSentence) return removeEvery(target);
  if (target.isSentence)
    return does({.tool = "delete_sentences", .places = {{"targets", target}}}, about(target));
  // Only a text is remembered as the subject. Times and selections leave none.
  return does({.tool = "delete_between", .places = {{"target", target}}},
              target.kind == Target::Kind::Text ? about(target) : Subject());
}

/// "Keep what is between “hello” and “goodbye”" keeps them, too.
Step keepOnly(Target target) {
  // Can only clear the flag, never set it. It stays if there are two ends of different kinds, such
  // as a time and a text. Between two texts it is cleared, so both are kept, while a cut with the
  // same words would spare them from deletion by leaving the flag set.
  target.leavesEnds &= target.ends.size() == 2 && target.ends[0].kind != target.ends[1].kind;
  return {.tool = "keep_only", .places = {{"targets", target}}};
}

// The name of the argument tells the side on which the target is put: "after" or "before". The
// pattern must contain one of the two slots, as the second is read without a check when the first
// is missing.
Reading moveTarget(const Match& match) {
  const bool isAfter = match.has("after:Target");
  const Target to = *match.target(isAfter ? "after:Target" : "before:Target");
  return does({.tool = "move_between",
               .places = {{"target", *match.target("Target")}, {isAfter ? "after" : "before", to}}});
}

// A swap is done as one move: the second sentence goes before the first. That is a swap only if
// they are neighbours and `first` is the earlier one, which callers have to ensure. Negative
// numbers count from the end, so -2 and -1 are the last two.
Reading swapSentences(int first, int second) {
  const auto sentence = [](int number) {
    return Target{.kind = Target::Kind::Text, .occurrence = number, .isSentence = true};
  };
  return does(
      {.tool = "move_between", .places = {{"target", sentence(second)}, {"before", sentence(first)}}});
}

// The whole recording serves as the anchor: after everything is the end, before everything is the
// start. Two slot names are checked since "to the end" and "comes last" come from patterns of
// different form.
Reading moveToEdge(const Match& match) {
  const bool isEnd = match.has("end|last") || match.has("last");
  const Target edge = {.kind = Target::Kind::Everything};
  return does({.tool = "move_between",
               .places = {{"target", *match.target("Target")}, {isEnd ? "after" : "before", edge}}});
}

// Collects a speed from whichever slot is filled, with 0 for none. Later slots override earlier
// ones. `direction` is 1 for faster and -1 for slower; patterns that set a speed pass 1.
Reading changeSpeed(const Match& match, int direction) {
  double speed = 0;
  if (const Slot* const percent = match.slot("by:Percent|Percent")) {
    constexpr double kMostStep = 50;  // "Slower, 90 %" isn't by 90 %.
    // Tells a difference from a speed. Faster by 10% gives 1.1 and slower by 10% gives 0.9.
    // "Slower, 90%" isn't below 50 and so means a speed of 0.9. For faster, everything up to 100
    // is a difference, so 100% gives 2, while 120% is a speed of 1.2.
    const bool isStep =
        percent->isStep || percent->number < kMostStep || (direction > 0 && percent->number <= 100);
    speed = isStep ? 1 + direction * percent->number / 100 : percent->number / 100;
  }
  // Both names occur in the patterns, depending on whether "to" may be left out. A factor is the
  // speed itself and replaces what a percentage gave.
  for (const char* given : {"to:Factor|Factor", "to:Factor"})
    if (const auto factor = match.number(given)) speed = *factor;
  if (const auto percent = match.number("to:Percent")) speed = *percent / 100;
  const Target target = *match.target("Target");
  // Compared exactly, because 0 is either the untouched start value or a speed of nothing, and
  // both need a question.
  if (speed == 0) return asks("By how many per cent?", QStringLiteral("{} by %1 percent"));
  // The same limits as in setPlaybackSpeed(), though here the recording is changed and there only
  // the playback.
  if (!isWithin(speed, 0.5, 2))
    return asks("How fast? The speed can be 0.5 to 2.",
                QStringLiteral("change the speed of this part to %1"));
  // Rounded to three decimals, so that sums of fractions leave no long tail: 33.33% faster is
  // 1.3333 and becomes 1.333.
  return does({.tool = "change_speed",
               .arguments = {{"speed", std::round(speed * 1000) / 1000}},
               .places = {{"target", target}}},
              about(target));
}

// ---- Pauses

/// "longer_than_ms" and what it becomes.
Json pauseArguments(const Match& match, QString* remark) {
  // Works out which pauses are meant (`over`) and how long they shall be (`to`), both in ms, or by
  // which part they shrink. What had to be assumed is written to `remark`; if nothing was,
  // `remark` is left as it is.
  const auto over = match.number("over:Duration");
  auto to = match.number("to:Duration");
  if (match.has("ToLength")) {  // "over 1 second to 0.5"
    constexpr double kMostSeconds = 10;
    // This slot holds a plain number without a unit. Up to 10 it is read as seconds, above as
    // milliseconds: 0.5 becomes 500, and 300 stays 300.
    to = match.number("ToLength");
    if (*to <= kMostSeconds) *to *= 1000;
  }
  // Patterns name the new length in different ways. The first slot that is filled counts, and a
  // length from "to:Duration" or "ToLength" is not replaced.
  for (const char* part : {"Duration", "should_be:Duration", "at_most:Duration", "lasting:Duration"})
    if (!to) to = match.number(part);
  const auto percent = match.number("by:Percent|Percent");
  // Halving counts as shortening by a part; without a percentage it is 50 below.
  const bool isByPart = percent || match.has("halve");
  // Removing is shortening to 0. It overrides any length found before.
  if (match.has("remove") || match.has("remove|ban")) to = 0;
  // Here the threshold is also the greatest length allowed: pauses over a second become one second
  // long and don't vanish.
  if (!to && match.verb == Lexicon::instance().meaning("ban")) to = over;  // "no pause over a second"
  // "Every pause by a third" means also the short ones.
  const double longerThan = isByPart ? 0 : to.value_or(0) > 0 ? *to : 1000;
  // A threshold that was said always wins. Otherwise "to half a second" gives 500, as shorter
  // pauses needn't change, while "remove the pauses" has a new length of 0 and falls back to 1000.
  // With a threshold of 0 there, every tiny gap between words would be closed.
  Json arguments = {{"longer_than_ms", whole(over.value_or(longerThan))}};
  if (isByPart) {
    // Sent instead of a target length; the two are never in the arguments together.
    // shortenPauses() recognises the case by this key.
    arguments["shorten_by_percent"] = whole(percent.value_or(50));
  } else {
    // The usual new length is 500 ms, but never more than the threshold: for pauses over 300 ms it
    // is 300, as they would get longer otherwise.
    arguments["target_duration_ms"] = whole(to.value_or(std::min(500.0, over.value_or(500))));
  }
  QStringList taken;
  if (!over && !to && !isByPart) taken << QStringLiteral("pauses over 1 second");
  if (!to && !isByPart) taken << QStringLiteral("half a second as their new length");
  if (!taken.isEmpty()) *remark = QStringLiteral("I took ") + taken.join(QStringLiteral(", and ")) + u'.';
  return arguments;
}

constexpr qint64 kLongestPause = 15'000;  ///< What is longer is a place: "the pauses up to 0:30".

/// "Pauses between 2 and 3 seconds" tells how long they are, not where.
bool isRangeOfLengths(const Match& match) {
  // "Between 2 and 3 seconds" arrives as the place 2,000 to 3,000 ms. The start must be above 0,
  // because "the first 10 seconds" starts at 0 and really is a place. An end beyond the limit
  // above also makes it a place.
  const Target place = placeOf(match).target;
  return hasPlace(match) && place.kind == Target::Kind::Time && place.startMs > 0 &&
         place.endMs <= kLongestPause;
}

// Declines what isn't about the length of pauses before it builds the step. Its result may lack
// steps, so callers that change steps[0] afterwards have to check.
Reading shortenPauses(const Match& match) {
  if (isRangeOfLengths(match)) return {.fits = false};
  Step step = {.tool = "shorten_pauses"};
  // The remark is written straight into the step.
  step.arguments = pauseArguments(match, &step.remark);
  // The threshold can also come from a new length, so the check is made on the finished arguments
  // and not on the slot.
  if (step.arguments["longer_than_ms"].get<qint64>() > kLongestPause) return {.fits = false};
  // Shortening by 100% would remove the pauses and by 0% do nothing, so both are asked about. The
  // key is missing if a length was given.
  if (step.arguments.contains("shorten_by_percent") &&
      !isWithin(step.arguments["shorten_by_percent"].get<double>(), 1, 99))
    return asks("By how many per cent? It can be 1 to 99.",
                QStringLiteral("shorten the pauses by %1 percent"));
  // Without a place the argument is left out altogether, rather than sent as the whole recording.
  if (hasPlace(match)) step.places = {placeOf(match, "within")};
  Reading reading = does(step);
  // "The pauses are too long" and "too many pauses" are complaints; "shorten the pauses" is a
  // request, though all of them lead to the same step.
  reading.isRemark = match.has("lengthy") || match.verb == Lexicon::instance().meaning("too many");
  return reading;
}

// Removes pauses completely, where shortenPauses() leaves a rest of them. Both decline the same
// two cases, lengths that look like places and thresholds above 15 seconds.
Reading deleteSilences(const Match& match) {
  if (isRangeOfLengths(match)) return {.fits = false};
  const auto over = match.number("over:Duration");
  if (over.value_or(0) > kLongestPause) return {.fits = false};
  // Who selects a pause sees it.
  const bool isSelected = hasPlace(match) && placeOf(match).target.kind == Target::Kind::Selection;
  // In ms. A selected pause is meant even if it is short, so the threshold drops from 1000 to 300
  // there. A threshold that was said replaces either.
  constexpr double kUsual = 1000, kShortest = 300;
  Step step = {.tool = "delete_silences",
               .arguments = {{"longer_than_ms", whole(over.value_or(isSelected ? kShortest : kUsual))}},
               .remark = over || isSelected ? QString() : QStringLiteral("I took pauses over 1 second.")};
  if (hasPlace(match)) step.places = {placeOf(match, "within")};
  return does(step);
}

// Serves both tools. It collects the place and then a length, relative or in ms, and asks for
// whichever of them is missing. Since the questions come after the checks that decline, a clause
// that doesn't belong here never causes one.
Reading changePause(const Match& match, const char* tool) {
  // Compared as text: `tool` is a plain pointer, and comparing pointers would depend on where the
  // literals are stored.
  const bool isNew = std::string_view(tool) == "insert_pause";
  const bool isAfter = match.has("after:Target");
  // The result may be empty, as the last choice is taken without a check. It is tested further
  // down, after the length.
  auto place = match.target(isAfter                            ? "after:Target"
                            : match.has("in:Target|selection") ? "in:Target|selection"
                            : match.has("selection")           ? "selection"
                                                               : "before:Target");
  // A pause between two places is put before the second one. It ends up as "before" because a
  // pattern with "Between" has no "after:Target".
  if (const auto between = match.target("Between"); between && between->ends.size() == 2)
    place = between->ends[1];
  auto duration = match.number("Duration");
  // In a later clause "the pause after hello" alone rather continues the clause before. It asks
  // for a new pause only with a word for inserting, with a length or as the first clause.
  if (isNew && !match.has("insert") && !duration && !match.isFirst) return {.fits = false};
  for (const char* part : {"to:Duration|Duration", "should_be:Duration"})
    if (!duration) duration = match.number(part);
  const QString factor = match.text("halve|double");
  // 0 means that no relative length was given. Halving is 0.5 and doubling 2.
  double ofPresentLength = factor == u"halve" ? 0.5 : factor == u"double" ? 2 : 0;
  // Lengthening by 20% gives 1.2. Any other verb, or none in this slot, shortens: by 20% it gives
  // 0.8.
  if (const auto percent = match.number("by:Percent|Percent"))
    ofPresentLength =
        1 + (match.text("resize|shorten|lengthen|remove") == u"lengthen" ? *percent : -*percent) / 100;
  // The present length isn't known here, so the factor goes along in the step. Shortening by 100%
  // gives 0 and therefore falls through to the cases of a length below.
  if (place && ofPresentLength > 0)
    return does({.tool = tool,
                 .places = {{isAfter ? "after" : "before", *place}},
                 .ofPresentLength = ofPresentLength});
  // Removing a pause is setting it to 0 ms. This comes after the relative lengths, so "remove half
  // of the pause" has already returned.
  if (match.verb == Lexicon::instance().meaning("remove")) duration = 0;
  if (!duration) return asks("How long should the pause be?", QStringLiteral("{} %1"));
  // A new pause needs at least 1 ms, while an existing one may go down to 0. The upper limit is
  // 60,000 ms for both.
  if (!isWithin(*duration, isNew ? 1 : 0, 60'000))
    return asks(
        "How long should the pause be? It can be up to a minute.",
        isNew ? QStringLiteral("add a pause after this %1") : QStringLiteral("make the pause after this %1"));
  // Asked last, since the length is known by now and the completion can keep the request with it.
  if (!place) return asks("After which words?", QStringLiteral("{} after %1"));
  return does({.tool = tool,
               .arguments = {{"duration_ms", whole(*duration)}},
               .places = {{isAfter ? "after" : "before", *place}}});
}

// ---- Words and speakers

/// Whether a text that nobody has quoted may go on with something else: "summer makes no sense".
bool mayHoldMore(const QString& text, const QString& old) {
  // One word more than the old text is accepted, unless a verb-like word follows the first. For
  // "summer" a replacement "winter makes no sense" has three words more and is doubted at once.
  constexpr qsizetype kMostWordsMore = 1;
  static const int predicate = Lexicon::instance().meaning("predicate");
  const Words words = wordsOf(text);
  const qsizetype more = words.size() - wordsOf(old).size();
  const auto meanings = Lexicon::instance().meaningsIn(words);
  // The order of the tests protects begin() + 1: it is reached only if there are more words than
  // in the old text, hence at least one. The first word is skipped, as a replacement may well
  // begin with such a word.
  return more > kMostWordsMore ||
         (more > 0 && std::any_of(meanings.begin() + 1, meanings.end(), [](const auto& found) {
            return std::ranges::any_of(found,
                                       [](const Lexicon::Found& one) { return one.meaning == predicate; });
          }));
}

/// "Lisbon should be Porto", "2019 should be 2020"
bool areAlike(const QString& one, const QString& other) {
  // Looks at the first characters only, so neither text may be empty. Two capitals suggest two
  // names and two digits two numbers; a mixed pair proves nothing.
  return (one[0].isUpper() && other[0].isUpper()) || (one[0].isDigit() && other[0].isDigit());
}

/// "The episode should be 30 seconds", "the intro should be louder": no text that is to be another one.
bool isOfEditor(const QString& text) {
  // The lexicon's numbers for things that the editor itself handles, looked up once. If a thing is
  // missing here, a sentence about it may be read as a change of text.
  static const std::vector<int> things = [] {
    std::vector<int> things;
    for (const char* name : {"everything", "master", "music", "noise", "speakers", "voices", "silence",
                             "volume", "speed", "breaths", "transcript", "highlight", "composition", "edits"})
      things.push_back(Lexicon::instance().meaning(name));
    return things;
  }();
  // One such word anywhere in the text is enough, so "my loud voice" counts as well as "voice".
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)), [](const auto& meanings) {
    return std::ranges::any_of(meanings, [](const Lexicon::Found& found) {
      return std::ranges::find(things, found.meaning) != things.end();
    });
  });
}

/// "All filler words before you remove any": what is searched for by its kind, and not by these words
QStringList wordsOfKindIn(const QString& text) {
  // Gives the whole word list of a kind, or an empty list if the text names none. findText() then
  // searches for any word of the list.
  static const int filler = Lexicon::instance().meaning("filler"),
                   profanity = Lexicon::instance().meaning("profanity");
  for (const auto& found : Lexicon::instance().meaningsIn(wordsOf(text)))
    for (const Lexicon::Found& one : found) {
      // A find of length 1 doesn't count, so that somebody can still look for a single filler as a
      // word. The first longer find decides, and fillers are tested before swear words.
      if (one.length > 1 && one.meaning == filler) return kFillers;
      if (one.length > 1 && one.meaning == profanity) return kSwearWords;
    }
  return {};
}

Reading replaceText(const Match& match, const char* from, const char* to, bool isSpoken) {
  // `from` and `to` are names of slots, as the patterns put the old and the new text in different
  // ones. Both must be filled, since they are read without a check. `isSpoken` says that the new
  // words shall be heard and not just written.
  const Slot* const old = match.slot(from);
  static const QRegularExpression kSpeaker(QStringLiteral("^speaker \\w+$"),
                                           QRegularExpression::CaseInsensitiveOption);
  // "Replace Speaker 2 with Ann" is about a name and not about words that somebody said. This is
  // tested first, before the text is changed in any way.
  if (kSpeaker.match(old->text).hasMatch())
    return does(
        {.tool = "rename_speaker", .arguments = {{"new_speaker", match.text(to)}}, .speaker = old->text});
  if (old->target.isThing && isOfEditor(old->text)) return {.fits = false};  // "Turn my voice into ..."
  const QString only = match.text("only_first|only_last");
  // The slot's text has a space where the pattern has an underscore. "Only first" is 1 and "only
  // last" -1, counted from the end; otherwise the target's own number counts, and 0 means that
  // none was given.
  const int occurrence = only == u"only first" ? 1 : only == u"only last" ? -1 : old->target.occurrence;
  // "Replace the starter with levain" leaves the article where it is.
  static const QRegularExpression kArticle(QStringLiteral("^(the|an?) (?=\\S)"),
                                           QRegularExpression::CaseInsensitiveOption);
  // The article goes only if neither text decides otherwise: with "replace the starter with the
  // levain" both keep theirs, and quoted text is taken literally. The expression wants something
  // behind the article, so that a lone "the" isn't emptied.
  QString text = old->text;
  if (!old->target.isQuoted && !kArticle.match(match.text(to)).hasMatch()) text.remove(kArticle);
  // An unquoted replacement has no clear end, and writing too much into the recording would be
  // bad. So the user sees the text in quotes and can confirm it or type another.
  if (!match.slot(to)->target.isQuoted && mayHoldMore(match.text(to), text)) {
    // Keeps the chosen occurrence in the new request; otherwise the answer to the question would
    // change all of them.
    const QString place = occurrence == 0  ? QString()
                          : occurrence < 0 ? QStringLiteral("the last ")
                                           : QStringLiteral("the %1th ").arg(occurrence);
    // The first arg() fills %1 and %2 in one go and leaves %3. A later arg() fills the lowest mark
    // that is left, so %3 takes either the proposed text or, for the completion, a new "%1" for
    // the answer.
    const QString request = (isSpoken ? QStringLiteral("re-voice %1\"%2\" as \"%3\"")
                                      : QStringLiteral("change %1\"%2\" to \"%3\""))
                                .arg(place, text);
    return {.question = Question{QStringLiteral("What exactly shall it say there?"),
                                 {{u'“' + match.text(to) + u'”', request.arg(match.text(to))}},
                                 request.arg(QStringLiteral("%1"))}};
  }
  // Without an occurrence these two arguments are all that is sent, and neither tool is told to
  // stop after the first place.
  Json arguments = {{"target_text", text}, {"replacement_text", match.text(to)}};
  if (occurrence != 0) {
    // The number alone isn't enough for the written case, which also gets replace_all = false. The
    // tool for a single spoken place doesn't get that argument.
    arguments["occurrence"] = occurrence;
    if (!isSpoken) arguments["replace_all"] = false;
  }
  // Written changes use one tool for one place and for many. Spoken ones have two: one for a
  // chosen occurrence and one without.
  const char* const tool = !isSpoken         ? "replace_text"
                           : occurrence != 0 ? "replace_in_context"
                                             : "replace_with_voice";
  Step step = {.tool = tool, .arguments = arguments};
  // The old words go along separately from the arguments, as in removeEvery(). They are the
  // shortened text, without the article that stays.
  step.spoken = {text};
  return does(step);
}

/// "He baked in 2018, not 2019" tells about a person first.
Match withoutSubject(Match match) {
  // Words that can begin a sentence about somebody. The match is taken by value, so that it can be
  // changed and handed back while the caller's stays as it was.
  static const QStringList subjects = {"he",  "she", "we",  "i",    "they", "it",   "my",
                                       "our", "his", "her", "that", "this", "there"};
  Slot& text = match.slots["NewText"];
  QStringList words = text.text.split(u' ');
  // The old text gives the measure: the new one should have as many words.
  const qsizetype count = match.text("not_said:Text").split(u' ').size();
  // Leaves the match alone unless the request has a word for replacing, the new text is unquoted
  // and longer than the old one, and it starts with one of the words above.
  if (!match.has("replace") || text.target.isQuoted || words.size() <= count ||
      !subjects.contains(words.first().toLower()))
    return match;
  // "He baked in 2018" against "2019": the count is 1, so the last word, "2018", remains. The text
  // exists twice, in the slot and in its target, and both have to agree.
  text.text = text.target.text = words.last(count).join(u' ');
  return match;
}

// A word for the voice in the request turns any of these into a spoken change; `isSpoken` is for
// patterns that mean it without saying so.
Read replaces(const char* from, const char* to, bool isSpoken = false) {
  return [=](const Match& match) { return replaceText(match, from, to, isSpoken || match.has("voice")); };
}

/// Whether requests use words of this text.
bool meansSomething(const QString& text) {
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(text)),
                             [](const auto& meanings) { return !meanings.empty(); });
}

/// "Speaker 3 is Dave", also dictated, but not "speaker 3 is missing".
bool looksLikeName(const QString& text) {
  // Reads the first character further down, so the text must not be empty. Both kinds of
  // apostrophe are tested, as typed and corrected text differ in them.
  if (text.contains(u"'s") || text.contains(u"’s")) return false;  // "Bob's friend"
  // A capital is enough. The tests below are for dictated text, which may have none.
  if (text[0].isUpper()) return true;
  static const QStringList describing = {"ing",  "ed",  "ful", "ous", "ble", "ish",
                                         "less", "ive", "ent", "ant", "ic",  "al"};
  // In small letters only one single word passes, and only if the lexicon has no meaning for it
  // and its ending isn't typical of a describing word. So "dave" passes, and "missing" fails
  // because of "ing".
  return !text.contains(u' ') && !meansSomething(text) &&
         std::ranges::none_of(describing, [&](const QString& ending) { return text.endsWith(ending); });
}

Reading renameSpeaker(const Match& match) {
  // "Rename Bob and Ann", "rename Bob's joke"
  const Slot* const known = match.slot("Speaker");
  // A known speaker as the new name means that two people were listed. A possessive in front of an
  // unknown name means something that belongs to the speaker, unless it is about a surname. The
  // speaker may be missing, as in "my name is Ann", hence the test of the pointer.
  if (const Slot* const name = match.slot("Name");
      name && (name->isKnown || (known && known->isPossessive && !match.has("surname"))))
    return {.fits = false};
  if (match.has("replace") && !known->isKnown) return {.fits = false};
  QString name;
  // There is no break, so if several of these slots are filled the last one counts.
  for (const char* part : {"called:Name", "new_name:Name", "new_name:Name|Name", "Name"})
    if (match.has(part)) name = match.text(part);
  // "Ann's last name is Lee" gives the surname only, so the first word of the present name is put
  // before it: "Ann Lee". Somebody still called "Speaker 1" has no first name to keep, and the
  // request is declined.
  if (match.has("surname") && match.text("surname") != u"name") {  // "Ann's last name is Lee"
    const QString given = known->text.section(u' ', 0, 0);
    if (!known->isKnown || given.isEmpty() || given == u"Speaker") return {.fits = false};
    name = given[0].toUpper() + given.mid(1) + u' ' + name;
  }
  // Who is renamed can stand in three places, depending on the form of the sentence. "This is Ann,
  // not Speaker 2" has it behind the "not".
  const QString speaker = match.text(match.has("Speaker")            ? "Speaker"
                                     : match.has("not_said:Speaker") ? "not_said:Speaker"
                                                                     : "new_name:Speaker");
  // The name is known but not whose it is. Filling both marks in one call keeps "%1" for the
  // speaker who will be named in the answer, with the new name already in its quotes.
  if (speaker.isEmpty())
    return asks("Which speaker is that?",
                QStringLiteral("rename %1 to \"%2\"").arg(QStringLiteral("%1"), name));
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = speaker},
              {.speaker = speaker});
}

// The slot "Target" must be there; callers whose patterns lack it put one in. In the step
// `speaker` is the person who shall get the words, not the one who has them now.
Reading setSpeaker(const Match& match) {
  // A slot that is there but has no name, as with "him", is passed over. The first with a name
  // wins.
  for (const char* part : {"Speaker", "new_name:Speaker", "by_person:Speaker"})
    if (match.has(part) && !match.text(part).isEmpty())
      return does({.tool = "set_speaker",
                   .places = {{"target", *match.target("Target")}},
                   .speaker = match.text(part)},
                  {.speaker = match.text(part)});
  return asks("Whose words are they?", QStringLiteral("assign this to %1"));
}

// Sorts out requests that only look like a search, then searches for a whole kind of words or for
// the text itself.
Reading findText(const Match& match) {
  const Slot* const text = match.slot("Text");
  // "How many people came?" could be about anything. With quotes it is clear that the words shall
  // be counted.
  if (match.has("how_many") && !text->target.isQuoted) return {.fits = false};
  const bool isPlain = !text->target.isQuoted;
  if (isPlain && match.has("are_on") && isOfEditor(text->text)) return {.fits = false};  // "Is there music?"
  // "Where are the filler words?" means the words of that kind. The list goes into `anyOf`, and no
  // text is searched for. Quoted text skips this and is taken literally.
  if (const QStringList words = isPlain ? wordsOfKindIn(text->text) : QStringList(); !words.isEmpty())
    return does({.tool = "find_text", .anyOf = words});
  // "Where do we mention the starter?" asks for every starter.
  const bool hasArticle = !text->target.isQuoted && text->text.startsWith(u"the ", Qt::CaseInsensitive);
  // Cuts the four characters of "the " off an unquoted text, so that "the starter" also finds "a
  // starter". The subject further down still has the target as it was said.
  Step step = {.tool = "find_text", .arguments = {{"text", hasArticle ? text->text.mid(4) : text->text}}};
  // "Did Bob say 2018 or 2019?"
  if (!text->target.isQuoted && text->text.contains(u" or "))
    step.anyOf = text->text.split(QStringLiteral(" or "));
  // Narrows the search to one speaker. A meaning of 0 or more marks a general word such as
  // "anybody", which must not be used as a name.
  for (const char* part : {"Speaker", "Speaker|anybody"})
    if (const Slot* const speaker = match.slot(part);
        speaker && speaker->meaning < 0 && !speaker->text.isEmpty())
      step.speaker = speaker->text;
  return does(step, about(text->target));
}

// ---- Breaths

Reading reduceBreaths(const Match& match) {
  // A number leads to the level "custom" and takes precedence over words like "lightly". Without
  // either the user is asked.
  if (const auto reduction = match.number("Change")) {
    // The sign is dropped, because "by 12 dB" and "by -12 dB" both mean less breath. The tool gets
    // a reduction, so a larger number means quieter.
    if (!isWithin(std::abs(*reduction), 0, 30))
      return asks("By how many dB? It can be 0 to 30.", QStringLiteral("reduce breaths by %1 dB"));
    return does({.tool = "set_breath_reduction",
                 .arguments = {{"level", "custom"}, {"reduction_db", std::abs(*reduction)}}});
  }
  // The chosen word itself is the value that the tool gets: "off", "light", "medium" or "strong".
  // The patterns must therefore keep these words.
  const QString level = match.has("off") ? match.text("off") : match.text("light|medium|strong");
  // There is no completion, only three options, each a request with one of the words that are
  // understood above.
  if (level.isEmpty())
    return asks("How much?", {},
                {{QStringLiteral("Lightly"), QStringLiteral("reduce breaths lightly")},
                 {QStringLiteral("Moderately"), QStringLiteral("reduce breaths moderately")},
                 {QStringLiteral("Strongly"), QStringLiteral("reduce breaths strongly")}});
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}});
}

// Some of the patterns allow the place to be left out. placeOf() then gives the whole recording,
// so "remove the breaths" treats all of them.
Read treatsBreaths(const char* action) {
  return [=](const Match& match) {
    return does({.tool = "treat_breaths", .arguments = {{"action", action}}, .places = {placeOf(match)}});
  };
}

// ---- Effects

Reading setEffect(const Match& match) {
  // The word found in this slot is at the same time the argument's key further down, so the names
  // in the pattern can't be changed without changing what is sent.
  const QString knob = match.text("exciter|sublift|dravelor");
  // Slots are tried from the general to the particular, and each later one overrides the earlier.
  // "Off" and "full" come last and beat any number.
  auto amount = match.has("ToPercent") ? match.number("ToPercent") : match.number("Amount");
  for (const char* given : {"Number", "to:Number"})
    if (match.has(given)) amount = match.number(given);
  if (match.has("off") || match.has("remove")) amount = 0;
  if (match.has("full")) amount = 1;
  // Numbers above 1 are taken as per cent: 40 becomes 0.4. Exactly 1 stays as it is and means the
  // full amount, not one per cent.
  if (amount && *amount > 1) *amount /= 100;  // per cent
  // Catches a missing amount, a negative one, and more than 100 per cent, which is still above 1
  // after the division.
  if (!amount || !isWithin(*amount, 0, 1))
    return asks("To how many per cent? It can be 0 to 100.", knob + QStringLiteral(" at %1 percent"));
  // The key comes from a temporary byte array. It lives until this whole expression is done, so it
  // may be used here but must not be stored as a pointer.
  return does({.tool = "set_velmor", .arguments = {{knob.toLatin1().constData(), *amount}}});
}

Reading setSpatial(const Match& match) {
  // The local name hides the function of the same name even in its own initialiser, so the call
  // needs the `::`.
  const bool isOff = ::isOff(match) || match.has("remove");
  Json arguments = {{"enabled", !isOff}};
  // Setting the speakers apart without saying how far means the full spread. A number that was
  // given replaces it two lines below.
  if (match.has("full") || (match.has("speakers") && !match.has("Amount"))) arguments["spread"] = 1;
  const auto amount = match.has("Number") ? match.number("Number") : match.number("Amount");
  // Read as in setEffect(): 60 gives 0.6, 0.6 stays, and 1 is the full width.
  if (amount) arguments["spread"] = *amount > 1 ? *amount / 100 : *amount;
  // The spread is optional. If none was said it isn't sent, and there is nothing to check.
  if (arguments.contains("spread") && !isWithin(arguments["spread"].get<double>(), 0, 1))
    return asks("How wide? It can be 0 to 100 per cent.",
                QStringLiteral("set the spatial spread to %1 percent"));
  return does({.tool = "set_spatial", .arguments = arguments});
}

/// By some per cent from where it is.
Reading moveEffect(const Match& match, int direction) {
  // `direction` is 1 for more and -1 for less. Without a number no usual step is taken, unlike for
  // the levels: the user is asked for the amount to set.
  const QString knob = match.text("exciter|sublift|dravelor");
  const auto change = match.number("by:Percent|Percent");
  if (!change)
    return asks("To how many per cent? It can be 0 to 100.", knob + QStringLiteral(" at %1 percent"));
  // A percentage that isn't marked as a step is the level wanted: "less exciter, 20%" sets 0.2.
  if (!match.slot("by:Percent|Percent")->isStep)  // "less exciter, 20 %"
    return does({.tool = "set_velmor", .arguments = {{knob.toLatin1().constData(), *change / 100}}});
  // The two ways use different units: a level is sent as 0 to 1, but a change in per cent.
  // Lowering by 10% gives a change of -10, not -0.1.
  return does({.tool = "set_velmor",
               .level = knob == u"exciter"   ? Level::Exciter
                        : knob == u"sublift" ? Level::Sublift
                                             : Level::Dravelor,
               .change = direction * *change});
}

// ---- The player

Reading setPlaybackSpeed(const Match& match) {
  // Tells a factor from a percentage, and a percentage that is a speed from one that is a
  // difference. This affects playback only; changeSpeed() is the counterpart for the recording.
  std::optional<double> speed =
      match.has("Factor") ? match.number("Factor") : match.number("to:Factor|Factor");
  if (!speed) speed = match.number("to:Percent|Percent");
  if (match.has("to:Factor|to:Number")) speed = match.number("to:Factor|to:Number");
  if (speed && match.has("to:Percent|Percent")) {
    *speed /= 100;
    // The words stand in a slot of their own in some patterns and share one in others, so both are
    // checked.
    const bool isSlower = match.has("slower") || match.text("faster|slower") == u"slower";
    const bool isFaster = match.has("faster") || match.text("faster|slower") == u"faster";
    constexpr double kSlowest = 0.5;  // "A bit slower, 5 %"
    // "10% faster" is marked as a step and gives 1.1. "A bit slower, 5%" isn't, but 0.05 would be
    // far too slow for a speed, so it becomes 0.95. "Slower, 80%" is neither and stays 0.8.
    if ((match.slot("to:Percent|Percent")->isStep || *speed < kSlowest) &&
        (isFaster || isSlower))  // "play 10 % faster"
      speed = isFaster ? 1 + *speed : 1 - *speed;
  }
  // A plain "faster" has no number and doesn't change anything by a guessed step; it ends in the
  // question below.
  if (speed && isWithin(*speed, 0.5, 2))
    return does({.tool = "set_playback_speed", .arguments = {{"speed", *speed}}});
  // The limits are named only if a number was given that missed them.
  return asks(speed ? "How fast? The speed can be 0.5 to 2." : "How fast?",
              QStringLiteral("play at %1 speed"),
              {{QStringLiteral("Normal"), QStringLiteral("play at normal speed")},
               {QStringLiteral("1.25x"), QStringLiteral("play at 1.25 speed")},
               {QStringLiteral("1.5x"), QStringLiteral("play at 1.5 speed")},
               {QStringLiteral("2x"), QStringLiteral("play at 2 speed")}});
}

// With `plays` the recording is played from the place, otherwise only the playhead goes there. The
// tool is the same for both.
Read goesTo(bool plays) {
  return [=](const Match& match) {
    const Place place = placeOf(match);
    // Playing everything makes sense, but going to everything doesn't, and it is also what
    // placeOf() returns when no place was understood.
    if (!plays && place.target.kind == Target::Kind::Everything) return Reading{.fits = false};
    return does({.tool = "go_to_words", .arguments = {{"play", plays}}, .places = {place}},
                about(place.target));
  };
}

// ---- Compositions

Read composes(const char* tool, const char* completion = nullptr) {
  // Without a completion the name is optional, as for a copy. With one the user is asked for it.
  // Like the tool's name, the completion is kept as a pointer and has to be a literal.
  return [=](const Match& match) {
    QString name;
    // The last slot that is filled gives the name.
    for (const char* part :
         {"called:Name|Name", "called:Name", "new_name:Name|Name", "new_name:Name", "Name"})
      if (match.has(part)) name = match.text(part);
    // "Call it a day"
    if (match.has("those") && match.has("Name") && !match.slot("Name")->target.isQuoted &&
        !match.text("Name")[0].isUpper())
      return Reading{.fits = false};
    // The prompt is the same for new and renamed versions; the completion makes the difference.
    if (name.isEmpty() && completion)
      return asks("What should it be called?", QString::fromLatin1(completion));
    Json arguments = Json::object();
    // An empty name isn't sent at all, so that the tool can tell it from one that was chosen.
    if (!name.isEmpty()) arguments["name"] = name;
    return does({.tool = tool, .arguments = arguments});
  };
}
Read onComposition(const char* tool) {
  return [=](const Match& match) {
    // "Original" is a fixed name for the untouched version and takes precedence. Otherwise the
    // name comes from the slot that the pattern has; if neither is filled, the text is empty.
    return does({.tool = tool,
                 .composition = match.has("original")      ? QStringLiteral("Original")
                                : match.has("Composition") ? match.text("Composition")
                                                           : match.text("called:Composition")},
                {.isElsewhere = true});
  };
}

/// One that may not be open. Only the open one can be renamed, so that it is opened for a moment.
Reading renameOther(const Match& match) {
  // Only a version that exists can be opened, so an unknown name declines the request instead of
  // starting with a step that must fail.
  const Slot* const composition = match.slot("Composition");
  if (!composition->isKnown) return {.fits = false};
  QString name;
  for (const char* part : {"new_name:Name", "called:Name", "Name"})
    if (match.has(part)) name = match.text(part);
  // The old name is already filled in and "%1" is put back for the new one: for "Draft" the
  // completion is: rename "Draft" to "%1".
  if (name.isEmpty())
    return asks("What should it be called?",
                QStringLiteral("rename \"%1\" to \"%2\"").arg(composition->text, QStringLiteral("%1")));
  // The order matters: rename_composition gets only the new name, so the version to be renamed has
  // to be opened by the step before it.
  return {.steps = {{.tool = "switch_composition", .composition = composition->text},
                    {.tool = "rename_composition", .arguments = {{"name", name}}},
                    {.tool = "switch_composition", .composition = QString()}}};
}

Reading makeHighlight(const Match& match) {
  // A default Target stands for the selection, so without a place the highlight is made of what is
  // selected.
  const Target target = hasPlace(match) ? placeOf(match).target : Target();
  // The copy comes first. keep_only then cuts in the copy; in the other order it would cut the
  // version that was open.
  return {.steps = {{.tool = "duplicate_composition", .arguments = {{"name", "Short Highlight"}}},
                    keepOnly(target)}};
}

// Only opens the export with what was said already filled in. Whatever wasn't mentioned is left
// out of the arguments.
Reading openExport(const Match& match) {
  Json arguments = Json::object();
  if (const QString platform = match.text("Platform"); !platform.isEmpty()) arguments["preset"] = platform;
  const QString format = match.text("mp3|wav");
  if (!format.isEmpty()) arguments["audio_format"] = format;
  // A rate needs the word "kbps" beside it, as a loose number could be anything. For wav it is
  // dropped, because uncompressed audio has no such setting.
  if (const auto rate = match.number("Number"); rate && match.has("kbps") && format != u"wav")
    arguments["bitrate_kbps"] = whole(*rate);
  // Sent as text with its unit, such as "-16 LUFS", unlike in reachLoudness(), which sends a
  // number.
  if (const auto loudness = match.number("to:Lufs|Lufs"))
    arguments["loudness"] = number(*loudness) + QStringLiteral(" LUFS");
  // Two patterns name the slot differently: alone, and as a choice between everything and the
  // selection.
  if (match.has("selection") || match.text("everything|selection") == u"selection")
    arguments["selection"] = true;
  return does({.tool = "open_export", .arguments = arguments});
}

// Uses the master's tool, but with a loudness to reach instead of a gain. A number without a unit
// may belong to moveFader(), so the two have to agree on who takes which.
Reading reachLoudness(const Match& match) {
  std::optional<double> lufs = match.number("to:Lufs|Lufs");
  constexpr double kLoudest = -5;  // "Master at minus two" is a level.
  // A bare number is used if there is one. Whether the unit was said is asked separately below.
  for (const char* bare : {"to:Number", "Number"})
    if (match.has(bare)) lufs = match.number(bare);
  // Without the unit -2 is above -5 and so a level in dB, while -16 is a loudness. With "LUFS"
  // said, any number goes on to the check of the range.
  if (!match.has("to:Lufs|Lufs") && lufs && *lufs > kLoudest) return {.fits = false};
  if (lufs && !isWithin(*lufs, -70, 0))
    return asks("To how many LUFS? It can be -70 to 0.", QStringLiteral("bring it to %1 LUFS"));
  // "Normalise" alone names no goal, so -16 is taken and the remark says so. If this value
  // changes, the text has to change with it.
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", lufs.value_or(-16)}},
               .remark = lufs ? QString() : QStringLiteral("I took -16 LUFS.")});
}

Reading refusePartVolume(const Match& match) {
  // The slot can hold the word for the selection or a target, and its text tells which. Only then
  // is it certain that no name was meant.
  const bool isSelection = match.text("selection|Target") == u"selection";
  const auto part = match.target(match.has("in:Target") ? "in:Target" : "selection|Target");
  // What isn't a place by its form may be a speaker's name.
  const bool isPart =
      isSelection ||
      (part && (part->isSentence || part->kind == Target::Kind::Time || part->kind == Target::Kind::Between));
  // A plain text such as "Bob" isn't refused here, since raising a speaker's volume is possible.
  if (!isPart) return {.fits = false};
  // "This part is too quiet" is only a remark, but "make this part louder" is a request that
  // deserves the refusal by itself.
  return {.refusal = QStringLiteral("I can't change the volume of a part, but you can: select its words, and "
                                    "choose \"Volume\" in their menu."),
          .isRemark = match.has("quiet|loud")};
}

/// "Undo twice"
Read repeats(const char* tool) {
  // Every pattern that uses this must have "Number" or "Factor", as one of them is read without a
  // check.
  return [=](const Match& match) {
    constexpr double kMost = 20;
    const double times = match.has("Number") ? *match.number("Number") : *match.number("Factor");
    const bool isOnce = times == 1 && match.has("Factor");  // "Go back to 1x" is about the speed.
    // Only whole numbers from 1 to 20 make sense as a count. "Undo 1.5" or "undo 300" is declined,
    // and no long list of steps is made.
    if (isOnce || !isWithin(times, 1, kMost) || times != std::floor(times)) return Reading{.fits = false};
    // Round brackets are needed here: they make a list of that many equal steps. "Undo twice"
    // gives two of them, which run one after the other.
    return Reading{.steps = QList<Step>(qsizetype(times), Step{.tool = tool})};
  };
}

// Read as Latin-1 where it is used, so it has to stay plain ASCII.
constexpr char kNoMeaning[] =
    "I can find words, speakers, pauses and times, but I can't judge what is said. Select the part, or quote "
    "its words.";

// Given out through refuses(), as it is an answer without any step. The function keeps a pointer
// to it, which works because the text exists as long as the program.
constexpr char kHelp[] =
    "I edit the recording on request: cut words, times and speakers, shorten pauses, replace words, set "
    "levels, "
    "treat breaths and noise, play, find and count. Try \"Remove filler words\" or \"Cut the first 10 "
    "seconds\".";

/// One of the speakers that are there, by name or number.
Read onSpeaker(const char* tool) {
  // Stricter than the entries for everything that somebody says: those ask when a name is missing,
  // this one declines.
  return [=](const Match& match) {
    const Slot* speaker = nullptr;
    for (const char* part : {"Speaker", "except:Speaker", "by_person:Speaker"})
      if (match.has(part)) speaker = match.slot(part);
    // "Remove hello" has the same form as "remove Bob". Only a known name is a speaker, and
    // anything else has to remain free to be read as words of the recording.
    if (!speaker->isKnown || speaker->text.isEmpty()) return Reading{.fits = false};
    Step step = {.tool = tool, .speaker = speaker->text};
    // With a place the step is limited to what the speaker says there.
    if (const auto place = match.target("Place")) step.places = {{"within", *place}};
    return does(step, {.speaker = speaker->text});
  };
}

// For short forms like "this is Bob", which are too common to end in a question. setSpeaker()
// would ask for the name if it were empty.
Reading setKnownSpeaker(const Match& match) {
  if (!match.slot("Speaker")->isKnown) return {.fits = false};
  return setSpeaker(match);
}

/// "Play this part at 90 % speed" leaves the recording as it is.
Reading playAtSpeed(const Match& match) {
  // Playback speed and place are two tools, so the request becomes two steps. It is declined
  // unless both a fitting speed and a definite part were understood.
  std::optional<double> speed = match.number("to:Factor|Factor");
  if (match.text("to:Factor|Factor") == u"twice") return {.fits = false};  // "Play this twice"
  // Per cent become a factor: 90 gives 0.9. It replaces a factor found before.
  if (const auto percent = match.number("to:Percent|Percent")) speed = *percent / 100;
  const auto part = match.target("Part");
  const bool isPronoun = part && part->kind == Target::Kind::Selection;  // "it": the recording
  if (!speed || !isWithin(*speed, 0.5, 2) || isPronoun) return {.fits = false};
  // The speed is set first, so that the part is heard at it from the start. Patterns with the word
  // for the selection have no "Part", and the default Target then stands for the selection.
  return {.steps = {{.tool = "set_playback_speed", .arguments = {{"speed", *speed}}},
                    {.tool = "go_to_words",
                     .arguments = {{"play", true}},
                     .places = {{"target", part.value_or(Target())}}}}};
}

// Shares the threshold of 1000 ms with shortenPauses() and deleteSilences(), so that a count and
// the edit that may follow are about the same pauses.
Reading countPauses(const Match& match) {
  const auto over = match.number("over:Duration");
  return does({.tool = "preview_shorten_pauses",
               .arguments = {{"longer_than_ms", whole(over.value_or(1000))}, {"target_duration_ms", 0}}});
}

// For requests that name a place instead of the old words: "change this to ...".
Reading replacePart(const Match& match) {
  const Target part = match.has("selection") ? Target() : *match.target("Part");
  // A time or a stretch between two ends isn't accepted, as it needn't fit the limits of words.
  // Plain text is left to replaceText().
  if (part.kind != Target::Kind::Selection && !part.isSentence) return {.fits = false};
  // "Change this to Bob" can mean the speaker or the word if Bob is a known speaker. Each option
  // spells out one of the two as a request; in the second the quotes make clear that it is text.
  if (const Slot& text = *match.slot("with:NewText"); text.isKnown && part.kind == Target::Kind::Selection)
    return {
        .question = Question{
            QStringLiteral("Does %1 speak there, or is that what is said?").arg(text.text),
            {{QStringLiteral("%1 speaks").arg(text.text), QStringLiteral("assign this to %1").arg(text.text)},
             {QStringLiteral("“%1” is said").arg(text.text),
              QStringLiteral("change this to \"%1\"").arg(text.text)}},
            {}}};
  // There is no old text in the arguments. The place in "within" says what is replaced.
  Step step = {.tool = match.has("voice") ? "replace_with_voice" : "replace_text",
               .arguments = {{"replacement_text", match.text("with:NewText")}},
               .places = {{"within", part}}};
  return does(step);
}

// An entry has an example, its patterns and the function that reads the match. A slot is named as
// the pattern writes it, without a closing ?, * or +, and a group like "shorten|lessen|remove" is
// one slot whose text is the alternative that was said. What a pattern makes optional must be
// tested with has() before it is read; what it demands may be read at once. If one function serves
// several patterns, it has to cope with the slots of each.
std::vector<KnownRequest> makeRequests() {
  return {
      // ---- Cleaning up
      {"Remove filler words",
       {"remove|fix|ban|lessen|too_many|perform only? filler+ everywhere*"},
       callsAlsoForComplaints("delete_fillers")},
      {"Remove filler words, but leave \"you know\"",
       {">remove|fix filler+ except:Text", ">remove|fix filler+ keep Text"},
       [](const Match& match) {
         // With "keep" the words that stay are in "Text", otherwise behind the word for "except".
         // They are brought into plain form, to be compared with the list.
         const QString kept = plainText(match.text(match.has("keep") ? "Text" : "except:Text"));
         // A copy, so that the common list isn't changed. The tool gets what is left of it as
         // `words`.
         QStringList words = kFillers;
         // removeAll() tells how many entries it took out. If it is 0, the exception isn't a
         // filler word, and removing the full list would ignore what was asked.
         if (words.removeAll(kept) == 0) return Reading{.fits = false};
         return does({.tool = "delete_fillers", .arguments = {{"words", words}}});
       }},
      {"Shorten Speaker 1's pauses",
       {"shorten|lessen|remove only? silence+ over:Duration? ToLength? only? Speaker says* lines*"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("Speaker");
         // Besides a known name, the order counts: a speaker who stands before the pauses must be
         // in the possessive, as in "Bob's pauses". Otherwise the sentence may list the two side
         // by side.
         if (!speaker.isKnown || speaker.text.isEmpty() || speaker.text == u"me" ||
             (speaker.end <= match.slot("silence")->begin && !speaker.isPossessive))
           return Reading{.fits = false};
         // "Remove Bob's pauses to 0.5" names a length that shall remain, so it is a case for
         // shortening.
         const bool isRemoved = match.text("shorten|lessen|remove") == u"remove" && !match.has("ToLength");
         Reading reading = isRemoved ? deleteSilences(match) : shortenPauses(match);
         // Both helpers may decline or ask, and then there is no step to which a speaker could be
         // added.
         if (reading.steps.isEmpty()) return reading;
         reading.steps[0].speaker = speaker.text;
         // Needed because a pause belongs to a speaker only within a turn. The step is to be done
         // for each of the speaker's turns.
         reading.steps[0].isForEachTurn = true;
         return reading;
       }},
      {"Remove filler words here",
       {"remove|fix|ban|reduce filler+ Place", "remove|fix|ban|reduce profanity+ Place",
        "remove|fix|ban|reduce|shorten filler|profanity|silence|breaths|repeats+ only? Speaker says* lines*",
        "remove|fix|ban|reduce noise+ only? Speaker lines* only?"},
       [](const Match& match) {
         // Decides for one place or one speaker whether the wish can be fulfilled. Fillers, swear
         // words and repeats can be, the rest is refused. Requests that turn out to be about the
         // whole recording are declined here, since other entries cover them.
         const Slot* const speaker = match.slot("Speaker");
         const auto place = match.target("Place");
         const bool isEverywhere = place && place->kind == Target::Kind::Everything;
         // "Remove Bob and the ums" isn't about Bob's.
         const Slot* const thing = match.slot("filler|profanity|silence|breaths|repeats");
         // The speaker ends before the thing begins and has no possessive: that is a list of two
         // things to remove.
         const bool isListed = speaker && thing && speaker->end <= thing->begin && !speaker->isPossessive;
         if (speaker && speaker->text == u"me")
           return Reading{.fits = false};  // "my ums": all that disturb me
         if (isEverywhere || isListed || (speaker && (!speaker->isKnown || speaker->text.isEmpty())))
           return Reading{.fits = false};
         // The patterns name the thing in three ways: a slot for fillers, one for swear words, and
         // one for a choice of five, whose text is then the kind. The pattern for noise has none
         // of them, so the kind stays empty and leads to the refusal.
         const QString kind = match.has("profanity") ? QStringLiteral("profanity")
                              : match.has("filler")  ? QStringLiteral("filler")
                              : thing                ? thing->text
                                                     : QString();
         if (kind == u"filler" || kind == u"profanity") {
           // The tools for the whole recording aren't used here. The words go as `anyOf` to the
           // general cut, which can be limited by a speaker and by a place.
           Step step = {.tool = "delete_between", .anyOf = kind == u"filler" ? kFillers : kSwearWords};
           if (speaker) step.speaker = speaker->text;
           const Subject subject = {.speaker = step.speaker.value_or(QString())};
           // "The um at the beginning"
           constexpr qint64 kBeginning = 15'000;
           Target part = place.value_or(Target());
           // "At the beginning" is a moment at 0 without length, in which no word could lie. It is
           // widened to the first 15 seconds.
           if (part.kind == Target::Kind::Time && part.endMs == 0) part.endMs = kBeginning;
           if (place) step.places = {{"within", part}};
           return does(step, subject);
         }
         // Repeats are looked for turn by turn, so that a word which one speaker says after
         // another isn't taken for one.
         if (kind == u"repeats" && speaker)
           return does({.tool = "remove_adjacent_repeats", .speaker = speaker->text, .isForEachTurn = true});
         return Reading{.refusal = QStringLiteral(
                            "I can do that in the whole recording only, not for a part or for one speaker.")};
       }},
      {"Remove bad or offensive words",
       {"remove|fix|ban|lessen|too_many only? profanity+ everywhere*",
        "set? it_all|everything* family_friendly+"},
       callsAlsoForComplaints("delete_profanity")},
      {"Remove the doubled \"and\"",
       {">remove|fix doubled Text"},
       [](const Match& match) {
         // The doubled "and" is found as the text "and and". The step is limited to that text, so
         // other repeats stay.
         Target twice = match.slot("Text")->target;
         // Without quotes it isn't clear which word is meant, and doubling a longer phrase would
         // find nothing.
         if (!twice.isQuoted) return Reading{.fits = false};
         twice.text += u' ' + twice.text;
         return does({.tool = "remove_adjacent_repeats", .places = {{"within", twice}}});
       }},
      {"Smooth out speech mistakes",
       {"remove|fix|ban|lessen|too_many word* repeats+ everywhere* Place?"},
       [](const Match& match) {
         // Without a place the whole recording is worked through; the argument is left out then.
         Step step = {.tool = "remove_adjacent_repeats"};
         if (hasPlace(match)) step.places = {placeOf(match, "within")};
         return does(step);
       }},
      {"Trim the silence at the start",
       {"trim|shorten silence* away* leading_edge+", "fix? remove|fix silence+ away* leading_edge+",
        "remove|trim|fix|ban silent_start", "ban silence+ leading_edge+"},
       calls("trim_edge_silence", {{"edge", "start"}})},
      {"Trim the silence at the end",
       {"trim|shorten silence* away* trailing_edge+", "fix? remove|fix silence+ away* trailing_edge+",
        "remove|trim|fix|ban silent_end", "ban silence+ trailing_edge+"},
       calls("trim_edge_silence", {{"edge", "end"}})},
      {"Trim the beginning and end",
       {"trim|shorten silence* away* edges+", "fix? remove|fix silence+ away* edges+",
        "top_and_tail everything?", "remove|trim|fix|ban silent_edges+"},
       calls("trim_edge_silence")},
      {"Make the pause after \"hello\" two seconds",
       {"lengthen silence+ ToLength?"},
       refuses("I can make one pause longer, not all of them. Tell me which one.")},
      {"Shorten long pauses",
       {"shorten|fix|lessen only? silence+ over:Duration? ToLength? Place? everywhere*",
        "shorten|reduce? silence+ over:Duration? by:Percent|Percent Place?",
        "shorten|reduce? remove? halve silence+ over:Duration? Place?",
        ">resize silence+ over:Duration Duration", ">silence+ to:Duration", ">resize silence+ Duration",
        "keep? silence+ over:Duration? should_be:Duration", "silence+ over:Duration? should_be? halve",
        "silence+ too* lengthy", "too_many|ban silence+",
        "resize|remove silence+ over:Duration? to:Duration Place?",
        "resize|remove silence+ over:Duration? by:Percent|Percent Place?", ">set? ban silence+ over:Duration",
        ">ban silence+ lasting:Duration",
        "shorten|fix|trim|keep|resize? silence+ at_most:Duration everywhere*",
        "shorten|fix|trim|keep|resize? silence+ Duration at_most", "set? tightening+ it_all|everything*",
        ">set? silence+ shorten Duration", "tightening+ selection"},
       shortenPauses},
      {"How much time would I save if I halved every pause over 1s?",
       {"how_many|how_long|what would_save+ if? shorten silence+ over:Duration? ToLength?",
        "how_many|how_long|what would_save+ if? shorten? silence+ over:Duration? by:Percent|Percent",
        "how_many|how_long|what would_save+ if? remove? halve silence+ over:Duration?",
        "how_many|how_long|what would_save+ if? resize? silence+ over:Duration? to:Duration|Duration",
        "how_many|how_long|what would_save+ if? remove|ban silence+ over:Duration?",
        "would_save+ if? remove|ban silence+ over:Duration?"},
       [](const Match& match) {
         Step step = {.tool = "preview_shorten_pauses"};
         // The same arguments as for the real edit, so that the time announced is the time saved
         // if the request follows.
         step.arguments = pauseArguments(match, &step.remark);
         // "Would it be shorter than a minute without the pauses?" tells nothing of their length.
         return match.number("over:Duration").value_or(0) > kLongestPause ? Reading{.fits = false}
                                                                          : does(step);
       }},
      {"How many pauses are over 2 seconds?",
       {"how_many silence+ over:Duration are_there*", "are_there silence+ over:Duration"},
       countPauses},
      {"Shorten long pauses, except the one after \"hello\"",
       {">shorten|fix|trim silence+ over:Duration? ToLength? except after:Target",
        ">shorten|fix|trim silence+ over:Duration? ToLength? except before:Target",
        ">shorten|fix|trim silence+ over:Duration? ToLength? except leading_edge+",
        ">shorten|fix|trim silence+ over:Duration? ToLength? except trailing_edge+",
        ">remove silence+ over:Duration? except after:Target",
        ">remove silence+ over:Duration? except before:Target",
        ">remove silence+ over:Duration? except leading_edge+",
        ">remove silence+ over:Duration? except trailing_edge+"},
       [](const Match& match) {
         // The exception is added afterwards, which allows the same two helpers to be used as
         // without one.
         Reading reading = match.has("remove") ? deleteSilences(match) : shortenPauses(match);
         if (reading.steps.isEmpty()) return reading;
         // The outer pauses are named by the whole recording: the one at the start lies before
         // everything, the one at the end after everything.
         const Target everything = {.kind = Target::Kind::Everything};
         const bool isAfter = match.has("after:Target") || match.has("trailing_edge");
         const Target place = match.has("after:Target")    ? *match.target("after:Target")
                              : match.has("before:Target") ? *match.target("before:Target")
                                                           : everything;
         // "after:Target" is among the names in kPlaces, so the helper has taken the exception for
         // the place to work in. Without clearing it, just the spot that shall be spared would be
         // edited.
         reading.steps[0].places.clear();
         reading.steps[0].except = Place{isAfter ? "after" : "before", place};
         return reading;
       }},
      {"Delete all silences over 2 seconds",
       {"remove only? silence+ over:Duration? Place? everywhere*"},
       deleteSilences},
      {"Leave the pauses as they are",
       {"keep filler|profanity|repeats|silence|breaths|plosives|noise|music|speakers|Speaker|everything+ "
        "untouched",
        "keep filler|profanity|repeats|silence|breaths|plosives+", "keep the_rest",
        ">filler|profanity|repeats|silence|breaths+ fine+ untouched*"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         // Fits but has no steps: the request is understood, and nothing is to be done. It needs a
         // verb of its own and, if a speaker is named, a known one.
         return Reading{.fits = match.hasOwnVerb && (speaker == nullptr || speaker->isKnown)};
       }},
      {"Add a 2 second pause after \"hello\"",
       {"silence|stillness Duration selection", "silence|stillness Duration after:Target",
        "silence|stillness Duration before:Target", "silence|stillness Duration Between",
        "insert silence|stillness Duration? after:Target", "insert silence|stillness Duration? before:Target",
        "insert silence|stillness Duration?", "insert silence|stillness Duration? in:Target|selection",
        "insert Duration after:Target", "insert Duration before:Target", ">silence after:Target",
        ">silence before:Target", "insert silence|stillness Duration? Between"},
       [](const Match& match) { return changePause(match, "insert_pause"); }},
      {"Add a 2 second pause at the end",
       {"insert silence|stillness Duration start", "insert silence|stillness Duration end"},
       [](const Match& match) {
         // Unlike the entry before, this has no text as an anchor. The whole recording takes that
         // part, with the new pause on its outer side.
         const char* const side = match.has("end") ? "after" : "before";
         return does({.tool = "insert_pause",
                      .arguments = {{"duration_ms", whole(*match.number("Duration"))}},
                      .places = {{side, {.kind = Target::Kind::Everything}}}});
       }},
      {"Shorten the longest pause",
       {"resize|shorten|remove? halve? longest silence to:Duration|Duration?",
        "resize|shorten|remove longest silence by:Percent|Percent"},
       [](const Match& match) {
         Match complete = match;
         // Gives changePause() a place it can read: the words before the longest pause, whose
         // position isn't known yet. The pause after them is the one that is changed.
         complete.slots["after:Target"].target = {.kind = Target::Kind::Text, .isBeforeLongestPause = true};
         // The pattern calls the slot "halve", while changePause() looks for "halve|double". The
         // copy makes up for the difference.
         if (match.has("halve")) complete.slots["halve|double"] = *match.slot("halve");
         // "The longest pause" alone says nothing about what to do. Without a verb, or a word for
         // halving, the request is declined.
         if (!match.hasOwnVerb || (!match.has("resize|shorten|remove") && !match.has("halve")))
           return Reading{.fits = false};
         return changePause(complete, "resize_pause");
       }},
      {"Make the pause after \"hello\" one second",
       {"remove silence after:Target",
        "remove silence before:Target",
        "resize|shorten silence after:Target Duration enough",
        "resize|shorten silence before:Target Duration enough",
        "silence after:Target too* lengthy resize Duration",
        "silence after:Target too_short resize Duration",
        "silence before:Target too_short resize Duration",
        "silence before:Target too* lengthy resize Duration",
        "silence after:Target should_be:Duration",
        "silence before:Target should_be:Duration",
        "silence after:Target lengthy+ shorten?",
        "silence before:Target lengthy+ shorten?",
        "resize|shorten|lengthen silence after:Target to:Duration|Duration?",
        "resize|shorten|lengthen silence before:Target to:Duration|Duration?",
        "keep only silence Duration after:Target",
        "keep only silence Duration before:Target",
        "resize|shorten|lengthen|remove? halve|double silence after:Target",
        "resize|shorten|lengthen|remove? halve|double silence before:Target",
        "resize|shorten|lengthen|remove silence after:Target by:Percent|Percent",
        "resize|shorten|lengthen|remove silence before:Target by:Percent|Percent"},
       [](const Match& match) { return changePause(match, "resize_pause"); }},

      // ---- Cutting and moving
      {"Remove everything Speaker 2 says",
       {">remove all_of? Speaker says", ">remove all_of* Speaker lines",
        ">remove all_of* lines by_person:Speaker", ">remove all_of by_person:Speaker",
        ">remove all_of says by_person:Speaker", ">all_of by_person:Speaker remove",
        ">all_of* Speaker lines remove", ">all_of Speaker says remove"},
       [](const Match& match) {
         // "Cut the first sentence, Bob says."
         if (!match.hasOwnVerb && !match.has("all_of")) return Reading{.fits = false};
         // An empty name means a pronoun that points to nobody known. The answer is put into a
         // request that comes back to this entry with a name.
         if (match.text("Speaker").isEmpty() && match.text("by_person:Speaker").isEmpty())
           return asks("Whose words should I remove?", QStringLiteral("remove everything %1 says"));
         const QString speaker =
             match.has("Speaker") ? match.text("Speaker") : match.text("by_person:Speaker");
         return does({.tool = "delete_speaker", .speaker = speaker}, {.speaker = speaker});
       }},
      {"Remove Speaker 2",
       {">remove Speaker", ">ban Speaker", ">Speaker remove", ">remove|ban Speaker Place"},
       onSpeaker("delete_speaker")},
      {"Trim this",
       {">trimming selection"},
       [](const Match&) {
         // To trim something can mean to cut it or to cut around it. As these are opposites, the
         // user chooses; there is no completion for a free answer.
         return asks("Should it go, or all around it?", {},
                     {{QStringLiteral("Delete it"), QStringLiteral("delete this")},
                      {QStringLiteral("Keep only it"), QStringLiteral("keep only this")}});
       }},
      {"Delete the first 10 seconds",
       {">remove away? Target", ">remove only? Target", ">remove Target away", ">remove Target only",
        ">ban Part", ">Target remove", ">remove selected_sentence|selection Text", ">cutting_off in:Part",
        ">remove by_meaning it_goes Part", ">remove by_meaning Between", ">remove Anything Part"},
       removeTarget},
      {"Take 5 seconds off the end",
       {">remove Duration away* start", ">remove Duration away* end"},
       [](const Match& match) {
         const auto length = qint64(*match.number("Duration"));
         const bool isEnd = match.has("end");
         // A negative start counts from the end: 5 seconds off the end are -5,000 ms up to the
         // end, off the start 0 to 5,000 ms.
         return does({.tool = "delete_between",
                      .places = {{"target",
                                  {.kind = Target::Kind::Time,
                                   .startMs = isEnd ? -length : 0,
                                   .endMs = isEnd ? Target::kToTheEnd : length}}}});
       }},
      {"Delete every \"hello\"",
       {">remove Text everywhere+", ">everywhere remove Text", ">remove everywhere Text",
        ">remove Target everywhere+", ">clean_up Text everywhere*"},
       [](const Match& match) {
         const Target text = match.has("Text") ? match.slot("Text")->target : *match.target("Target");
         // Whole sentences or turns aren't phrases. They need another tool, which removeTarget()
         // chooses.
         const bool isOfTopic = text.isSentence || text.isTurn;
         // After a vague verb like "clean up" the text must be marked as meant everywhere.
         // Otherwise "clean up the intro" would delete a word.
         if (text.kind != Target::Kind::Text || isOfTopic || (match.has("clean_up") && !text.isEvery))
           return Reading{.fits = false};
         return removeEvery(text);
       }},
      {"Take this and move it to the end",
       {">taking Target"},
       [](const Match& match) {
         // Does nothing by itself. It leaves its target as the subject, to which "it" in "move it
         // to the end" can then refer.
         return Reading{.isRemark = true, .subject = about(*match.target("Target"))};
       }},
      {"Keep only what Speaker 1 says",
       {">keep only all_of? Speaker says", ">keep only all_of* Speaker lines",
        ">keep all_of* Speaker lines only", ">keep_just all_of? Speaker says",
        ">keep_just all_of* Speaker lines", ">remove everything except all_of? Speaker says"},
       [](const Match& match) { return does({.tool = "keep_only", .speaker = match.text("Speaker")}); }},
      {"Keep only Speaker 1",
       {">keep only Speaker", ">keep Speaker only", ">only Speaker keep", ">only keep Speaker",
        ">keep_just Speaker", ">remove everything|speakers except:Speaker"},
       onSpeaker("keep_only")},
      {"Keep only the selection",
       {">keep only Target", ">keep only Target remove the_rest", ">keep only Target the_rest remove",
        ">keep Target only", ">only Target keep", ">only keep Target", ">keep_just Target",
        ">remove everything|all_of except:Target", ">everything|all_of except:Target remove",
        ">keep Target remove the_rest", ">remove the_rest keep Target", ">remove the_rest only Target",
        ">keep_just Target remove the_rest", ">keep_just Target the_rest remove",
        ">keep Target the_rest remove", ">only Target remove the_rest", ">the_rest remove",
        ">remove the_rest"},
       [](const Match& match) {
         // Only the rest was mentioned. As the first clause that means to keep the selection, for
         // which the empty target stands. In a later clause the one before has already said what
         // stays, so an empty reading that fits adds nothing.
         if (!match.has("Target") && !match.has("except:Target"))
           return match.isFirst ? does(keepOnly({})) : Reading{};  // "Keep only Bob, the rest can go"
         const Target target = match.has("Target") ? *match.target("Target") : *match.target("except:Target");
         // To keep everything would change nothing, so the request must have meant something else.
         if (target.kind == Target::Kind::Everything) return Reading{.fits = false};
         // "All but the first um" are ums.
         if (target.occurrence != 0 && !target.isSentence && !match.has("Target"))
           return Reading{.fits = false};
         // keepOnly() also settles whether the ends of a stretch stay in.
         return does(keepOnly(target));
       }},
      {"Trim it to the first minute",
       {">remove|trim|shorten everything? down_to:Part", ">crop everything? Part"},
       [](const Match& match) {
         const Target target = *match.target(match.has("Part") ? "Part" : "down_to:Part");
         const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
         // "Trim it to 0:30" names a moment, which has no length that could be kept. "The first
         // minute" does: from 0 to 60,000 ms.
         if (isMoment || target.kind == Target::Kind::Everything) return Reading{.fits = false};
         return does(keepOnly(target));
       }},
      {"The episode should start with \"hello\"",
       {">everything|it_all starts_with Target", ">begin everything in:Target",
        ">set everything|it_all starts_with Target", ">set everything|it_all begin in:Target"},
       [](const Match& match) { return removeAround(match, true); }},
      {"The episode should end with \"goodbye\"",
       {">everything|it_all ends_with Target", ">finish everything|it_all in:Target",
        ">finish everything|it_all after:Target", ">set everything|it_all ends_with Target",
        ">set everything|it_all finish in:Target", ">set everything|it_all finish after:Target"},
       [](const Match& match) { return removeAround(match, false); }},
      {"Create a short highlight",
       {"create highlight Duration?", "create highlight in:Target|Target", "highlight Place",
        "create? highlight containing:Target"},
       makeHighlight},
      {"Move \"hello\" before \"welcome\"",
       {">move Target after:Target", ">move Target before:Target", ">set? Target comes after:Target",
        ">set? Target comes before:Target"},
       moveTarget},
      {"Move this to the end",
       {">move Target to? end|last", ">move Target to? start|first", ">Target comes last",
        ">Target comes first"},
       moveToEdge},
      {"Swap the last two sentences",
       {">swap Part"},
       [](const Match& match) {
         const Target part = *match.target("Part");
         // The two sentences must be named by position alone and not by words that they contain.
         const bool isPair = part.isSentence && part.text.isEmpty() && part.sentences == 2;
         if (!isPair) return Reading{.fits = false};
         // The first two are 1 and 2, the last two -2 and -1. In both cases the next number is the
         // later sentence, as swapSentences() requires.
         const int first = part.occurrence > 0 ? 1 : -2;
         return swapSentences(first, first + 1);
       }},
      {"Swap the first and the second sentence",
       {">swap Part joint Target"},
       [](const Match& match) {
         // Two sentences named one by one. Both need a number and no text, so that their order can
         // be told without looking at the recording.
         const Target one = *match.target("Part"), other = *match.target("Target");
         const bool areNumbered = one.isSentence && other.isSentence && one.occurrence != 0 &&
                                  other.occurrence != 0 && one.text.isEmpty() && other.text.isEmpty();
         // One move swaps neighbours only. For the first and the third sentence it would leave the
         // second in the wrong place, so they are declined.
         if (!areNumbered || std::abs(one.occurrence - other.occurrence) != 1) return Reading{.fits = false};
         // "The second and the first" must give the same result as the other way round.
         return swapSentences(std::min(one.occurrence, other.occurrence),
                              std::max(one.occurrence, other.occurrence));
       }},
      {"Speed up this part by 10%",
       {"faster raise? Target by:Percent|Percent?", "faster Target to:Factor|Factor",
        "set? Target to:Factor|Factor as_fast"},
       [](const Match& match) { return changeSpeed(match, 1); }},
      {"Slow down this part by 10%",
       {"slower reduce? Target by:Percent|Percent?", "slower Target to:Factor|Factor"},
       [](const Match& match) { return changeSpeed(match, -1); }},
      {"Change the speed of this part to 1.2",
       {">set speed Target to:Factor|Factor", ">set speed Target to:Percent",
        ">reduce|raise speed Target to:Factor|Factor", ">reduce|raise speed Target to:Percent",
        ">set Target to:Percent speed", ">set Target to:Factor speed", ">set Target to:Factor|Factor speed",
        ">set Target speed to:Percent"},
       [](const Match& match) { return changeSpeed(match, 1); }},

      // ---- Words and speakers
      {"Change \"hello\" to \"welcome\"",
       {">replace Text with:NewText everywhere* voice? in_writing*",
        ">replace Text with:NewText only_first|only_last", ">rename Text with:NewText in_writing+",
        ">replace Text everywhere with:NewText", ">everywhere replace Text with:NewText",
        ">word? Text replace with:NewText everywhere*", ">replace Text should_be:NewText",
        ">replace Text this_is:NewText", ">Text wrong this_is:NewText",
        ">replace? transcript? not_said:Text rather:NewText", ">replace|set Text NewText",
        ">Text arrow:NewText everywhere*", ">Text should_be:NewText everywhere* voice?",
        ">everywhere? it_says Text should_be:NewText everywhere* voice?",
        ">word? Text wrong should_be:NewText everywhere*", ">set Text become:NewText everywhere* voice?"},
       [](const Match& match) {
         if (match.has("NewText")) {
           // Old and new text simply follow each other here, with no word like "with" between
           // them. That is clear only if both are quoted and nothing stands in between.
           const bool areQuoted =
               match.slot("Text")->target.isQuoted && match.slot("NewText")->target.isQuoted;
           // 'Change the “and” in “and and”' puts nothing in its place.
           if (!areQuoted || match.slot("Text")->end != match.slot("NewText")->begin)
             return Reading{.fits = false};
           return replaceText(match, "Text", "NewText", false);
         }
         if (match.has("not_said:Text")) return replaceText(match, "not_said:Text", "rather:NewText", false);
         // "Fix “Flower Power”, it's with an ou"
         const Slot* const said = match.slot("this_is:NewText");
         // With "this is" and no quotes the two must look alike, both names or both numbers.
         // Otherwise the sentence is likely a statement.
         if (said && !said->target.isQuoted && !areAlike(match.text("Text"), said->text))
           return Reading{.fits = false};
         // "X should be Y" without a verb for changing may describe a wish for the editor as well
         // as a text. The following tests apply to that form only.
         const bool isTold = match.has("should_be:NewText") && !match.has("replace") && !match.has("it_says");
         // Any sign that text is meant skips the doubts: quotes on either side, "everywhere",
         // "word", or two texts that look alike.
         if (isTold && !match.slot("Text")->target.isQuoted &&
             !match.slot("should_be:NewText")->target.isQuoted && !match.has("everywhere") &&
             !match.has("word") && !areAlike(match.text("Text"), match.text("should_be:NewText"))) {
           // A digit at the start or a number in words makes it an amount. "The episode should be
           // 30 seconds" is then declined and can be read as a length.
           const bool isAmount = match.text("should_be:NewText")[0].isDigit() ||
                                 numberAt(wordsOf(match.text("should_be:NewText")), 0).has_value();
           if (isOfEditor(match.text("Text")) || isAmount) return Reading{.fits = false};
           // Both texts are quoted in the new request, which settles the question for good: on a
           // "Yes" it isn't asked a second time.
           const QString change = QStringLiteral("change \"%1\" to \"%2\"")
                                      .arg(match.text("Text"), match.text("should_be:NewText"));
           return Reading{.question = Question{
                              QStringLiteral("Shall I change the text?"),
                              {{QStringLiteral("Yes"), change}, {QStringLiteral("No"), QStringLiteral("no")}},
                              {}}};
         }
         // The new text lies in the slot of the pattern that matched. The last name is used
         // without a test, so a new pattern with another slot must be added before it.
         return replaceText(match, "Text",
                            match.has("arrow:NewText")     ? "arrow:NewText"
                            : match.has("with:NewText")    ? "with:NewText"
                            : match.has("become:NewText")  ? "become:NewText"
                            : match.has("this_is:NewText") ? "this_is:NewText"
                                                           : "should_be:NewText",
                            match.has("voice"));
       }},
      {"Change this to \"welcome\"",
       {">replace selection with:NewText voice?", ">replace Part with:NewText voice?"},
       replacePart},
      {"Substitute \"welcome\" for \"hello\"",
       {">substitute NewText for_word:Text everywhere*"},
       replaces("for_word:Text", "NewText")},
      {"Substitute \"hello\" with \"welcome\"",
       {">substitute Text by_word:NewText everywhere* voice?"},
       replaces("Text", "by_word:NewText")},
      {"Say \"welcome\" instead of \"hello\"",
       {">transcript? say|write_down NewText instead_of:Text everywhere* voice?",
        ">instead_of:Text say|write_down NewText everywhere* voice?", ">NewText instead_of:Text"},
       [](const Match& match) {
         // "X instead of Y" without a verb may just be part of a sentence. Quotes around the new
         // text make it a request.
         if (!match.has("say|write_down") && !match.slot("NewText")->target.isQuoted)
           return Reading{.fits = false};
         return replaceText(match, "instead_of:Text", "NewText", match.has("voice"));
       }},
      {"It should say \"welcome\", not \"hello\"",
       {">replace? word* this_is? is? should_be? NewText not_said:Text everywhere*",
        ">NewText not_said:Text replace+ transcript? in_writing*"},
       [](const Match& given) {
         // Cuts a leading "he" and the like off the new text first, because the checks and the
         // replacement below need the bare words.
         const Match match = withoutSubject(given);
         // "The ums, not the pauses" is about something else.
         for (const char* text : {"NewText", "not_said:Text"})
           if (!match.slot(text)->target.isQuoted && meansSomething(match.text(text)))
             return Reading{.fits = false};
         // Written only: the sentence is a correction of the transcript.
         return replaceText(match, "not_said:Text", "NewText", false);
       }},
      {"Make him say \"welcome\" instead of \"hello\"",
       {">set anybody say:NewText instead_of:Text voice?", ">set? Speaker say:NewText instead_of:Text voice?",
        ">set? Speaker say:NewText not_said:Text voice?", ">voice say:NewText instead_of:Text"},
       [](const Match& match) {
         // A pronoun has an empty name and passes. A name that belongs to no speaker shows that
         // the sentence was read wrongly.
         if (const Slot* const speaker = match.slot("Speaker");
             speaker && !speaker->isKnown && !speaker->text.isEmpty())
           return Reading{.fits = false};
         return replaceText(match, match.has("not_said:Text") ? "not_said:Text" : "instead_of:Text",
                            "say:NewText", true);
       }},
      {"Re-voice \"hello\" as \"welcome\"",
       {">revoice Text with:NewText"},
       replaces("Text", "with:NewText", true)},
      {"Make the first \"hello\" say \"welcome\" in his voice",
       {">set Text say:NewText voice?", ">Text say:NewText voice"},
       replaces("Text", "say:NewText", true)},
      {"Speaker 1 is Ann",
       {">Speaker is Name"},
       [](const Match& match) {
         // "The weather is nice" is no request.
         const Slot& name = *match.slot("Name");
         // Only speakers who still have a numbered name can be named by a plain "is". For anybody
         // else the sentence is too likely to be a statement.
         if (!match.text("Speaker").startsWith(u"Speaker ") ||
             (!name.target.isQuoted && !looksLikeName(name.text)))
           return Reading{.fits = false};
         if (name.text[0].isDigit()) return Reading{.fits = false};
         // A name in small letters was probably dictated, so the user confirms it. The request
         // behind "Yes" has it in quotes and is unmistakable.
         if (!name.target.isQuoted && !name.text[0].isUpper())
           return Reading{.question = Question{
                              QStringLiteral("Is “%1” the name of %2?").arg(name.text, match.text("Speaker")),
                              {{QStringLiteral("Yes"),
                                QStringLiteral("rename %1 to \"%2\"").arg(match.text("Speaker"), name.text)},
                               {QStringLiteral("No"), QStringLiteral("no")}},
                              {}}};
         return does({.tool = "rename_speaker",
                      .arguments = {{"new_speaker", name.text}},
                      .speaker = match.text("Speaker")});
       }},
      {"Speaker 3 is Speaker 2",
       {">Speaker is Speaker|anybody also?"},
       [](const Match& match) {
         const Slot& voice = *match.slot("Speaker");
         const Slot& person = *match.slot("Speaker|anybody");
         // Both have to exist, and the second must be a person rather than a word for anybody,
         // whose meaning is 0 or more.
         const bool areKnown =
             voice.isKnown && person.isKnown && !person.text.isEmpty() && person.meaning < 0;
         if (!areKnown || !voice.text.startsWith(u"Speaker ")) return Reading{.fits = false};
         // Joins two voices that are one person. Here `speaker` is the voice whose turns are meant
         // and `speaker_name` the person who gets them. In setSpeaker() it is the other way round:
         // there `speaker` is the new one.
         return does({.tool = "set_speaker",
                      .arguments = {{"speaker_name", person.text}},
                      .places = {{"target", {}}},
                      .speaker = voice.text,
                      .isForEachTurn = true});
       }},
      {"Speaker 1 is called Ann",
       {">Speaker called:Name", ">rename Speaker new_name:Name", ">rename Speaker Name",
        ">set speaker_word Speaker new_name:Name", ">set|replace Speaker name_word new_name:Name",
        ">set|replace name_word Speaker new_name:Name", ">set Speaker name_word Name",
        ">assign name_word Name new_name:Speaker", ">Speaker should_be called:Name",
        ">replace Speaker new_name:Name", ">Speaker spells name_word Name",
        ">set|replace my_name new_name:Name", ">my_name is Name", ">this_is Name not_said:Speaker",
        ">Speaker surname is Name not_said:Anything?", ">Speaker surname should_be? Name not_said:Anything?"},
       renameSpeaker},
      {"This is Speaker 2 talking",
       {">Place Speaker speaking not_said:Speaker?", ">Speaker speaking selection not_said:Speaker?",
        ">Speaker says selection not_said:Speaker?", ">selection says by_person:Speaker not_said:Speaker?",
        ">assign speaker_word? Target new_name:Speaker", ">set speaker_word Target new_name:Speaker"},
       [](const Match& match) {
         Match complete = match;
         // setSpeaker() reads "Target" without a check, so the slot has to be filled. It gets the
         // place that was named, or an empty slot whose target stands for the selection.
         if (!match.has("Target"))
           complete.slots["Target"] = match.has("Place") ? *match.slot("Place") : Slot();
         return setSpeaker(complete);
       }},
      {"This is Speaker 2",
       {">this_is Speaker speaking* selection? not_said:Speaker?", ">this_is Speaker lines",
        ">set|replace speaker_word new_name:Speaker",
        ">selection|selected_sentence is Speaker speaking* not_said:Speaker?",
        ">speaker_word selection|selected_sentence is Speaker", ">set Speaker speaker_word selection",
        ">selection|selected_sentence belongs_to Speaker not_said:Speaker?",
        ">this_isn't Speaker|anybody this_is? Speaker speaking*"},
       [](const Match& match) {
         Match complete = match;
         complete.slots["Target"] = Slot();
         // setKnownSpeaker() reads "Speaker" without a check, but one of the patterns has the name
         // in another slot.
         if (match.has("new_name:Speaker")) complete.slots["Speaker"] = *match.slot("new_name:Speaker");
         return setKnownSpeaker(complete);
       }},

      // ---- Reading
      {"Is there music?",
       {"are_there music+ everything*", "are_there other_sounds+ everything*"},
       refuses("I can't tell: I know the words, speakers, pauses and levels, but not what else is to be "
               "heard. \"Separate the music\" puts music on its own layer.")},
      {"Where do we mention \"hello\"?",
       {">where_said mention Text", ">where_said Speaker|anybody mention Text", ">find Text",
        ">how_many Text", ">find where_said mention Text", ">find? where_said Text mention",
        ">are_on word? Text in_it|everywhere", ">find? mention+ Text", ">where_is Text",
        ">what Speaker|anybody mention Text", ">where_said Text everywhere"},
       findText},
      {"How many filler words are there?",
       {"how_many filler|profanity+ are_there* Speaker? says*", ">any filler|profanity+ in_it*",
        "are_there filler|profanity+ in_it*", "where_said|when|who anybody|Speaker? says* filler|profanity+",
        "how_many anybody|Speaker says* filler|profanity+", "find filler|profanity+"},
       [](const Match& match) {
         const Slot& kind = *match.slot("filler|profanity");
         if (kind.end == 0 && !match.has("find"))
           return Reading{.fits = false};  // "There are many ums, do something"
         const bool areFillers = kind.text == u"filler";
         // One search for any word of the list, instead of one for each word.
         Step step = {.tool = "find_text", .anyOf = areFillers ? kFillers : kSwearWords};
         // Takes known names only. A general word like "anybody" leaves the search open to all
         // speakers.
         for (const char* part : {"Speaker", "anybody|Speaker"})
           if (const Slot* const speaker = match.slot(part);
               speaker && speaker->isKnown && !speaker->text.isEmpty())
             step.speaker = speaker->text;
         return does(step);
       }},
      {"Where is the longest pause?",
       {"where_is|what|how_long|when|find|read? longest+ silence+ are_there*", ">where_is silence",
        ">find silence"},
       [](const Match&) { return does({.tool = "transcript_lines", .wantsLongestPause = true}); }},
      {"How long is the pause after \"hello\"?",
       {"how_long silence after:Target", "how_long silence before:Target"},
       [](const Match& match) {
         const bool isAfter = match.has("after:Target");
         // The pause is named by the words beside it, as in changePause(). The factor of 1 stands
         // for its present length, unchanged.
         return does({.tool = "inspect_range",
                      .places = {{isAfter ? "after" : "before",
                                  *match.target(isAfter ? "after:Target" : "before:Target")}},
                      .ofPresentLength = 1});
       }},
      {"When does Speaker 1 speak?",
       {">who Speaker", ">when Speaker says", ">when says Speaker", ">find all_of? Speaker lines",
        ">what lines Speaker says", ">find all_of Speaker says", ">what Speaker says",
        ">read all_of Speaker says", ">read Speaker lines", ">when Speaker speaking"},
       [](const Match& match) {
         // "Who is Bob?" can be answered if Bob is a speaker. Other names may belong to people who
         // are only talked about.
         if (match.has("who") && !match.slot("Speaker")->isKnown) return Reading{.fits = false};
         return does({.tool = "find_speaker", .speaker = match.text("Speaker")},
                     {.speaker = match.text("Speaker")});
       }},
      {"Read me the first 15 seconds",
       {"read+ transcript? Part|selection", "read transcript? Target", "read+ transcript",
        ">transcript in:Part|Part"},
       [](const Match& match) {
         Step step = {.tool = "read_transcript"};
         // Without any of these places the step has no target, and the whole transcript is read.
         for (const char* part : {"Part|selection", "Target", "in:Part|Part"})
           if (const auto place = match.target(part)) step.places = {{"target", *place}};
         return does(step);
       }},
      {"What is said at 0:30?",
       {">read|find? what anybody? said in:Target|Target", ">what in:Target", ">read what in:Part",
        ">what Part", ">what said Part", ">what Speaker says in:Part", ">what transcript Part",
        ">what sentence? comes after:Target", ">what said after:Target", ">are_on Speaker speaking in:Part",
        ">what anybody? said end", ">what anybody? said start", ">how_does everything|it_all begin",
        ">how_does everything|it_all finish"},
       [](const Match& match) {
         // "Part" is preferred over the order in kPlaces; the other patterns go through placeOf().
         Place place = match.has("Part") ? Place{"target", *match.target("Part")} : placeOf(match);
         if (match.has("after:Target")) {
           // What comes after the words is shown as a whole sentence, and a `beside` of 1 means
           // the one that follows.
           place.target.isSentence = true;
           place.target.beside = 1;
         }
         const bool isEnd = match.has("end") || match.has("finish");
         // The start and the end of the episode become its first and its last sentence: 1 counts
         // from the front, -1 from the back.
         if (isEnd || match.has("start") || match.has("begin"))
           place.target = {.kind = Target::Kind::Text, .occurrence = isEnd ? -1 : 1, .isSentence = true};
         // Without a place the question would be about the whole episode, which is no place to
         // look up.
         if (place.target.kind == Target::Kind::Everything) return Reading{.fits = false};
         const bool isSelection = place.target.kind == Target::Kind::Selection;
         return does({.tool = isSelection ? "inspect_range" : "transcript_lines", .places = {place}});
       }},
      {"How many words are there?",
       {"how_many count_of+ speaking* are_there* everything?", "read? how_many count_of Speaker says*",
        "find|read speakers+", "read|what? count_word count_of? everything?",
        "how_long are_there* everything?", "read|what how_long everything?", "who speaking* most+ Speaker*",
        "where_said Speaker speaking most+ Speaker*", ">how_long|how_many Speaker speaking most Speaker",
        "how_long|how_many|when speaking* most+", "how_long|when? who speaking+ are_there* everything?",
        "count_of+ most* are_there* everything?", "what count_of+ everything?", "who are_there everything?",
        "are_on it_all|everything over:Duration", "are_on it_all|everything should_be:Duration",
        "how_many|how_long silence+ are_there* takes*"},
       calls("get_transcript_stats")},
      {"What's in the selection?",
       {">what Place", ">what selection", ">who speaking Place", "what word+ selected_word|selection"},
       [](const Match& match) {
         // Patterns with the word "selection" fill no "Place". The empty target stands for the
         // selection there.
         const Place place = match.has("Place") ? placeOf(match) : Place{"target", {}};
         return does({.tool = "inspect_range", .places = {place}});
       }},
      {"How long is this part?",
       {"how_long Target takes?", "how_long between? Target"},
       [](const Match& match) {
         const Place place = placeOf(match, "targets");
         const Slot* const part = match.slot("Target");  // "How long is this?"
         // "How long is this?" takes one word for the target and gives nothing definite. If
         // nothing is selected either, the episode is meant, and its statistics have the answer.
         const bool isNothing =
             place.target == Target() && !match.hasSelection && part->end - part->begin == 1;
         if (isNothing || place.target.kind == Target::Kind::Everything)
           return does({.tool = "get_transcript_stats"});
         return does({.tool = "measure_segments", .places = {place}});
       }},
      {"How loud is the episode?",
       {"read|find|what? how_loud+ are_there? volume* everything? lufs* Platform?",
        "read|find? how_loud+ Part lufs*", "read|find|what|how_many volume+ lufs everything?",
        "read|find|what|how_many lufs everything?", "lufs", "how_loud+ lufs* it_all"},
       [](const Match& match) {
         Step step = {.tool = "measure_loudness"};
         // Everything is the same as no place at all, so the argument is sent for a real part
         // only.
         if (const auto part = match.target("Part"); part && part->kind != Target::Kind::Everything)
           step.places = {{"target", *part, true}};
         return does(step);
       }},
      {"How many places would change if I replaced \"hello\" with \"welcome\"?",
       {">how_many would_change+ if? replace Text with:NewText",
        ">how_many would_change Text would_change NewText",
        ">if replace Text with:NewText how_many would_change+"},
       [](const Match& match) {
         // The new text isn't needed: how many places would change depends on the old one alone.
         return does({.tool = "resolve_replace",
                      .arguments = {{"target_text", match.text("Text")}, {"replace_all", true}}});
       }},
      {"What are the current settings?",
       {"what|read|find|how_many state+ are_there*", "are_there state+",
        "what how_loud|volume Speaker volume? state?", "what volume+ master|music+ state?",
        "how_loud Speaker", ">are_on Speaker mute|loud|quiet", ">are_on Speaker louder|quieter than Speaker",
        "are_on+ music on|off", "what this_composition name_word|called", "what Speaker state+"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         // With a name that isn't a speaker's the question is about something else, and the state
         // of the editor couldn't answer it.
         const bool isNobody = speaker && (!speaker->isKnown || speaker->text.isEmpty());
         return isNobody ? Reading{.fits = false} : does({.tool = "get_editor_state"});
       }},

      // ---- Levels
      {"Bring it to -14 LUFS",
       {"set|normalise|raise|reduce master|volume|it_all* to:Lufs|Lufs loud? Platform?",
        "normalise master|volume", "normalise", "normalise master|volume? to:Number", "loudness+ to:Number",
        "set|raise|reduce? master* loudness+ Number", "set? lufs Number", "set? master+ Number",
        "set|normalise? it_all|everything* podcast_loud+ Platform? to:Lufs|Lufs?",
        "master|volume* to:Lufs|Lufs loud?"},
       reachLoudness},
      {"Raise the master by 2 dB",
       {"set? raise+ master+ volume? full? Change?", "set? raise+ master+ volume? ToGain"},
       moves(kMaster, 1)},
      {"Lower the master by 2 dB",
       {"set? reduce+ master+ volume? full? Change?", "set? reduce+ master+ volume? ToGain",
        "lower_by master+ volume? Change"},
       moves(kMaster, -1)},
      {"Set the master to -2 dB",
       {"set? master+ volume? Gain", "set? master+ volume? Number"},
       moves(kMaster, 0)},
      {"The episode is too quiet",
       {">master+ seems? too+ quiet master* Change?", ">too+ quiet master+ raise* Change"},
       remarks(kMaster, 1)},
      {"The episode is too loud",
       {">master+ seems? too+ loud master* Change?", ">too+ loud master+ reduce* Change"},
       remarks(kMaster, -1)},
      {"Turn Speaker 1 up by 3 dB",
       {"set? raise+ Speaker volume* full? Change?", ">raise Speaker joint Other raise* volume* Change?",
        ">set Speaker joint Other raise+ volume* Change?", "set? raise+ Speaker volume* ToGain"},
       moves(kSpeaker, 1)},
      {"Turn Speaker 1 down by 3 dB",
       {"set? reduce+ Speaker volume* full? Change?", ">reduce Speaker joint Other reduce* volume* Change?",
        ">set Speaker joint Other reduce+ volume* Change?", "set? reduce+ Speaker volume* ToGain",
        "lower_by Speaker volume* Change"},
       moves(kSpeaker, -1)},
      {"Set Speaker 1 to -3 dB",
       {"set? Speaker volume* Gain", "set? Speaker volume* Number"},
       moves(kSpeaker, 0)},
      {"Speaker 1's volume",
       {">set? Speaker volume"},
       [](const Match& match) {
         if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty())
           return Reading{.fits = false};
         // The request names a volume but no level, so the user is asked for one in dB.
         return askForLevel(kSpeaker, match.text("Speaker"));
       }},
      {"Give Speaker 1 3 dB more",
       {"set? raise+ Speaker volume* Number decibel?"},
       [](const Match& match) { return moveBy(kSpeaker, match, 1); }},
      {"Give Speaker 1 3 dB less",
       {"set? reduce+ Speaker volume* Number decibel?"},
       [](const Match& match) { return moveBy(kSpeaker, match, -1); }},
      {"Unmute Speaker 2",
       {"unmute Speaker"},
       [](const Match& match) { return setFader(kSpeaker, match.text("Speaker"), 0); }},
      {"Turn Speaker 1 up by 10%",
       {"set? raise|reduce+ Speaker volume* by:Percent|Percent"},
       [](const Match& match) {
         if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty())
           return Reading{.fits = false};
         // Speakers' levels are in dB, so a percentage isn't converted. The question asks for the
         // level instead.
         return askForLevel(kSpeaker, match.text("Speaker"));
       }},
      {"Mute Speaker 2", {"mute|turning_off Speaker"}, mutes(kSpeaker)},
      {"Speaker 1 is too quiet",
       {">Speaker speaking* volume? seems? too* quiet Change? raise*",
        ">Speaker volume? seems? Change too+ quiet", ">hard_to_hear Speaker too* quiet*"},
       remarks(kSpeaker, 1)},
      {"Speaker 1 is too loud",
       {">Speaker speaking* volume? seems? too* loud Change? reduce*",
        ">Speaker volume? seems? Change too+ loud"},
       remarks(kSpeaker, -1)},
      {"Reset the levels",
       {"reset speakers* volume|loudness+ edits* everywhere*"},
       [](const Match&) {
         // The wish names nobody, and there is no step here that resets all levels at once. An
         // answer such as "Bob" becomes "set Bob to 0 dB".
         return asks(
             "Whose level should go back to 0 dB?", QStringLiteral("set %1 to 0 dB"),
             {{QStringLiteral("That of the whole recording"), QStringLiteral("set the master to 0 dB")}});
       }},
      {"Speaker 1 is drowning out Speaker 2",
       {">Speaker drowns speakers|Speaker"},
       [](const Match& match) {
         // The louder one, who is named first, is turned down by the usual step. The other one's
         // level isn't touched.
         Reading reading = moveFader(kSpeaker, match, -1);
         reading.isRemark = true;
         reading.subject = {};  // Nobody knows who "her" is.
         return reading;
       }},
      {"Raise the music",
       {"set? raise+ music+ volume? full? Change?", "set? raise+ music+ volume? ToGain"},
       moves(kMusic, 1)},
      {"Lower the music",
       {"set? reduce+ music+ volume? full? Change?", "set? reduce+ music+ volume? ToGain"},
       moves(kMusic, -1)},
      {"Set the music to -12 dB",
       {"set? music+ volume? Gain", "set? music+ volume? Number"},
       moves(kMusic, 0)},
      {"Mute the music", {"mute|remove|ban music+", "set? off music+"}, mutes(kMusic)},
      {"The music is too loud",
       {"music+ volume? seems? too* loud|intrusive", ">too|too_many music+"},
       remarks(kMusic, -1)},
      {"Raise the background noise by 3 dB",
       {"set? raise+ noise+ volume? full? Change?", "set? raise+ noise+ volume? ToGain"},
       moves(kNoise, 1)},
      {"Lower the background noise by 10 dB",
       {"set? reduce+ noise+ volume? full? Change?", "set? reduce+ noise+ volume? ToGain",
        "lower_by noise+ volume? Change", "set off noise+ Change"},
       moves(kNoise, -1)},
      {"Set the background noise to -20 dB",
       {"set? noise+ volume? Gain", "set? noise+ volume? Number"},
       moves(kNoise, 0)},
      {"Remove the background noise",
       {"mute|remove|fix|ban noise+", "set? off noise+", "denoise everything?", "fix background"},
       mutes(kNoise)},
      {"There's a hiss on Speaker 1's microphone",
       {"noise+ Speaker volume"},
       [](const Match& match) {
         if (!match.slot("Speaker")->isKnown || match.text("Speaker").isEmpty())
           return Reading{.fits = false};
         // The noise can't be removed for one microphone, so the offer is for the whole recording.
         // The "Yes" is a request from this very table.
         Reading reading = asks("Shall I remove the background noise of the whole recording?", {},
                                {{QStringLiteral("Yes"), QStringLiteral("remove the background noise")},
                                 {QStringLiteral("No"), QStringLiteral("no")}});
         reading.isRemark = true;
         return reading;
       }},
      {"The background noise is too loud",
       {"noise+ volume? seems? too* loud|unpleasant|intrusive", ">too|too_many noise+"},
       remarks(kNoise, -1)},
      {"Turn noise reduction on",
       {"set? noise_reduction on|off?", "remove noise_reduction"},
       [](const Match& match) {
         const bool isOff = ::isOff(match) || match.has("remove");
         // Noise reduction and noise level run in opposite directions: switched on it takes the
         // noise to the lowest level, switched off it puts it back to 0 dB.
         return does(
             {.tool = "set_background_noise_level", .arguments = {{"gain_db", isOff ? 0 : kLowestLevel}}},
             subjectOf(kNoise, {}));
       }},
      {"Noise reduction at 50%",
       {"set? noise_reduction Amount"},
       [](const Match&) { return askForLevel(kNoise, {}); }},
      {"Mute the noise under the selection",
       {"mute|remove|fix|ban noise+ Place", "denoise Place", "set? reduce|raise? noise+ Place Gain",
        "set? reduce noise+ Place Change"},
       [](const Match& match) {
         // The whole recording has a level of its own for the noise, set by another tool.
         if (placeOf(match).target.kind == Target::Kind::Everything) return Reading{.fits = false};
         auto gain = match.number("Gain");
         // "By 10 dB" gives a gain of -10 whatever sign was said, since the patterns with a change
         // are about reducing.
         if (const auto change = match.number("Change")) gain = -std::abs(*change);
         if (gain && !isWithin(*gain, kLowestLevel, kHighestLevel))
           return asks("To how many dB? It can be -60 to 6.",
                       QStringLiteral("set the noise in this part to %1"));
         // Without a number the noise in that place is muted.
         return does({.tool = "set_background_noise_range",
                      .arguments = {{"gain_db", gain.value_or(kLowestLevel)}},
                      .places = {placeOf(match)}});
       }},
      {"Separate the music",
       {"set? separate music+ layer*", "layering music+ layer+", "set? music+ own_track"},
       [](const Match&) { return does({.tool = "separate_background_music"}, subjectOf(kMusic, {})); }},
      {"Put the background noise on its own layer",
       {"set? separate noise+ layer*", "layering noise+ layer+", "set? noise+ own_track"},
       [](const Match&) { return does({.tool = "separate_background_noise"}, subjectOf(kNoise, {})); }},
      {"Even out the speakers",
       {"set? even_out+ speakers+ volume*", ">even_out+ Speaker Speaker+ volume*",
        ">set Speaker Speaker+ volume* even_out+ volume*",
        ">Speaker Speaker+ wished+ volume* even_out+ volume*", ">set Speaker even_out+ Speaker+ volume*",
        "set? auto_level on|off? speakers*", "on|off auto_level", "stop_doing auto_level speakers*",
        "stop_doing even_out speakers"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         // If names are given, the first must be a known speaker. The setting itself applies to
         // the speakers together, so no name is passed on.
         if (speaker && !speaker->isKnown) return Reading{.fits = false};
         // "Stop evening out" has no word for off in its slot, so the verb is checked in addition.
         const bool isOff = ::isOff(match) || match.has("stop_doing");
         return does({.tool = "set_auto_level", .arguments = {{"enabled", !isOff}}});
       }},
      {"The speakers aren't equally loud",
       {"speakers|Speaker+ volume* uneven+", ">Speaker is too* louder|quieter than Speaker"},
       [](const Match& match) {
         // The pattern that compares two speakers names the slot differently from the one for
         // speakers in general.
         const Slot* const speaker = match.slot(match.has("than") ? "Speaker" : "speakers|Speaker");
         const bool isTold =  // not "vary Bob"
             !match.has("uneven") || speaker->begin <= match.slot("uneven")->begin;
         // A meaning below 0 marks a name, which has to be known. Words like "the speakers" have a
         // meaning and need no such check.
         if ((speaker->meaning < 0 && !speaker->isKnown) || !isTold) return Reading{.fits = false};
         return Reading{.steps = {{.tool = "set_auto_level", .arguments = {{"enabled", true}}}},
                        .isRemark = true,
                        .subject = {.speaker = match.has("than") ? speaker->text : QString()}};
       }},
      {"Fix the loudness of this part",
       {"fix|even_out loudness+ everywhere* Place?", "fix|even_out loudness+ Part", "even_out Part|selection",
        "loudness+ everywhere* Place? uneven+", ">voices volume? uneven+"},
       [](const Match& match) {
         // Looks for a place in three ways and falls back on the selection, for which the empty
         // target stands. Only with "everywhere" does the step go without any place.
         Step step = {.tool = "correct_loudness"};
         if (const auto part = match.target("Part|selection"))
           step.places = {{"target", *part}};
         else if (hasPlace(match))
           step.places = {placeOf(match)};
         else if (!match.has("everywhere"))
           step.places = {{"target", {}, true}};
         Reading reading = does(step);
         reading.isRemark = match.has("uneven");
         return reading;
       }},

      // ---- Treatments
      {"Fix the plosive on \"hello\"",
       {"fix|remove|reduce plosives+ in:Target|selection"},
       [](const Match& match) {
         const Place place = placeOf(match);
         // If the place turns out to be everything, a setting does the work for the whole
         // recording. Otherwise only the plosives there are repaired.
         if (place.target.kind == Target::Kind::Everything)
           return does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}});
         return does({.tool = "repair_plosives", .places = {place}});
       }},
      {"Turn plosive repair on",
       {"set? plosive_repair on|off?", "fix|remove|reduce|ban|too_many plosives+ everywhere*"},
       switches("set_plosive_repair")},
      {"The p's are popping",
       {"popping_ps"},
       [](const Match&) {
         return Reading{.steps = {{.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}},
                        .isRemark = true};
       }},
      {"Switch off word volume correction",
       {"set? word_correction on|off?", "set? word_levelling on|off"},
       switches("set_word_volume_correction")},
      {"Set word levelling to 60%",
       {"set|raise|reduce? word_levelling|word_correction Amount"},
       [](const Match& match) {
         double percent = *match.number("Amount");
         // 0.5 becomes 50. Exactly 1 isn't multiplied, falls below the lower limit of 10 and leads
         // to the question.
         if (percent < 1) percent *= 100;  // "to a half"
         if (!isWithin(percent, 10, 100))
           return asks("To how many per cent? It can be 10 to 100.",
                       QStringLiteral("set word levelling to %1 percent"));
         return does({.tool = "set_word_levelling_amount", .arguments = {{"percent", percent}}});
       }},
      {"Find the breaths",
       {"find breaths+", "how_many breaths+ are_there*", "are_there breaths+"},
       calls("detect_breaths")},
      {"Reduce breaths lightly",
       {"reduce|remove|fix|set? breaths+ only? light|medium|strong everywhere*", "set? breath_control off",
        "set? reduce|fix|too_many breaths+ Change?", "set breaths+"},
       reduceBreaths},
      {"The breathing is too loud",
       {">breaths+ too* loud|intrusive", ">Speaker breaths+ too* loud|intrusive"},
       [](const Match& match) {
         Reading reading = reduceBreaths(match);
         // No level was named, so this normally ends in a question. As a remark it gives way if
         // the user says more.
         reading.isRemark = true;
         return reading;
       }},
      {"Remove the breaths in this part",
       {"remove|mute|ban breaths+ in:Target|selection?"},
       treatsBreaths("remove")},
      {"Reduce the breaths in this part",
       {"reduce breaths+ in:Target|selection", ">breaths+ in:Target|selection too+ loud"},
       treatsBreaths("reduce")},
      {"Make the breaths in this part louder",
       {"set? raise breaths+ in:Target|selection?"},
       treatsBreaths("increase_volume")},
      {"Shorten the breaths in this part",
       {"shorten breaths+ in:Target|selection?"},
       treatsBreaths("reduce_length")},
      {"Lengthen the breaths in this part",
       {"lengthen breaths+ in:Target|selection?"},
       treatsBreaths("increase_length")},
      {"Restore the breaths in this part",
       {"set? restore+ breaths+ in:Target|selection?"},
       treatsBreaths("restore")},
      {"Keep the breaths in this part", {"keep breaths+ in:Target|selection"}, treatsBreaths("keep")},
      {"Reset the breaths in this part", {"reset breaths+ in:Target|selection"}, treatsBreaths("reset")},
      {"Raise the exciter by 10%",
       {"set? raise+ exciter|sublift|dravelor by:Percent|Percent?"},
       [](const Match& match) { return moveEffect(match, 1); }},
      {"Lower the exciter by 10%",
       {"set? reduce+ exciter|sublift|dravelor by:Percent|Percent?"},
       [](const Match& match) { return moveEffect(match, -1); }},
      {"Exciter at 40%",
       {"set? raise|reduce exciter|sublift|dravelor to:Number",
        "set? raise? reduce? exciter|sublift|dravelor ToPercent", "set? exciter|sublift|dravelor Amount?",
        "set? exciter|sublift|dravelor Number", "set? exciter|sublift|dravelor off",
        "remove exciter|sublift|dravelor", "set? exciter|sublift|dravelor full"},
       setEffect},
      {"Turn the effects off",
       {"set? velmor+ on|off", "remove velmor+", "velmor+"},
       [](const Match& match) {
         // The effects' name alone isn't a request. It becomes one by "on", "off" or "remove", or
         // if the match is marked as off, as in a list that begins with "turn off".
         if (!match.has("on|off") && !match.has("remove") && !match.isOff) return Reading{.fits = false};
         const bool isOff = match.has("remove") || ::isOff(match);
         return does({.tool = "set_velmor", .arguments = {{"enabled", !isOff}}});
       }},
      {"Reset the effects", {"set? reset+ velmor+"}, calls("set_velmor", {{"reset", true}})},
      {"Enhance the voices automatically",
       {"enhance voices* everything? automatically*", "set|on? automatically+ enhance|velmor+ voices*",
        "set? velmor_auto on? voices*", "set? voices+ enhance+"},
       calls("apply_velmor_auto")},
      {"Clean up the sound",
       {"fix voices|everything+", "set? better+ voices|everything+"},
       [](const Match&) {
         Reading reading =
             asks("What should I clean up?", {},
                  {{QStringLiteral("The background noise"), QStringLiteral("remove the background noise")},
                   {QStringLiteral("Filler words"), QStringLiteral("remove filler words")},
                   {QStringLiteral("The voices"), QStringLiteral("enhance the voices automatically")}});
         reading.isRemark = true;  // "Make it clean, no swearing" says what.
         return reading;
       }},
      {"Turn on spatial audio with full spread",
       {"set? spatial on|off? spread? full?", "set? spatial on|off? spread? Amount",
        "set? spatial on|off? spread Number", "set? spread+ speakers full? Amount?", "set? spread+ Amount",
        "remove spatial"},
       setSpatial},

      {"Is plosive repair on?",
       {"plosive_repair|spatial|velmor|word_correction|auto_level|noise_reduction on|off",
        "are_on+ exciter|sublift|dravelor on|off"},
       calls("get_editor_state")},

      // ---- The player
      {"Play from \"hello\"", {">play in:Target|Target", ">play selection"}, goesTo(true)},
      {"Play the end",
       {">play end"},
       [](const Match&) {
         // In ms, and negative, so it is counted from the end: "play the end" starts 10 seconds
         // before it.
         constexpr qint64 kLast = -10'000;
         return does({.tool = "go_to_words",
                      .arguments = {{"play", true}},
                      .places = {{"target", {.kind = Target::Kind::Time, .startMs = kLast}}}});
       }},
      {"Play this part at 0.9 speed",
       {">play selection speed? to:Percent|Percent speed?", ">play selection speed? to:Factor|Factor speed?",
        ">play Part speed? to:Percent|Percent speed?", ">play Part speed? to:Factor|Factor speed?"},
       playAtSpeed},
      {"Go to 1:30",
       {">go in:Target|Target", ">go new_name:Target", ">go to? end"},
       [](const Match& match) {
         Match complete = match;
         if (match.has("new_name:Target")) complete.slots["Target"] = *match.slot("new_name:Target");
         if (match.has("end"))
           complete.slots["Target"].target = {.kind = Target::Kind::Time, .startMs = -1000};
         return goesTo(false)(complete);
       }},
      {"Go back 10 seconds",
       {">back_by Duration", ">ahead_by Duration"},
       [](const Match& match) {
         const auto by = qint64(*match.number("Duration")) * (match.has("back_by") ? -1 : 1);
         // Start and end are the same moment, given as a distance from the playhead: 10 seconds
         // back is -10,000. Without isFromPlayhead a negative time would count from the end of the
         // recording.
         return does(
             {.tool = "go_to_words",
              .arguments = {{"play", false}},
              .places = {
                  {"target",
                   {.kind = Target::Kind::Time, .startMs = by, .endMs = by, .isFromPlayhead = true}}}});
       }},
      {"Play", {"play playback?", "resume playback?"}, calls("set_playback", {{"action", "play"}})},
      {"Pause", {"pause_playback playback? a_moment?"}, calls("set_playback", {{"action", "pause"}})},
      {"Stop", {"stop_playback playback?"}, calls("set_playback", {{"action", "stop"}})},
      {"Play at 1.5x speed",
       {"play|set? speed playback? to:Factor|Factor",
        "play|set? speed playback? to:Percent|Percent",
        "play to:Factor|Factor",
        "play|playback to:Percent|Percent",
        "play playback? Factor as_fast",
        "Factor as_fast",
        "play playback? faster",
        "play playback? slower",
        "faster",
        "slower",
        "faster playback",
        "slower playback",
        "faster|slower playback to:Factor|Factor",
        "set playback to:Factor|to:Number",
        "set faster playback?",
        "set slower playback?",
        "faster|slower playback speed? to:Factor|Factor",
        "reduce|raise playback speed to:Factor|Factor",
        "faster|slower playback speed? to:Percent|Percent",
        "reduce|raise playback speed to:Percent|Percent"},
       setPlaybackSpeed},
      {"Player volume 50%",
       {"set? player_volume|volume Amount", "set? volume+ player_volume Amount",
        "set? raise|reduce player_volume ToPercent", "set? raise|reduce volume ToPercent"},
       [](const Match& match) { return movePlayer(match, 0); }},
      {"Raise the player volume",
       {"set? raise volume* player_volume+ by:Percent|Percent?", "set? raise player_volume+ full",
        ">hard_to_hear player_volume"},
       [](const Match& match) { return movePlayer(match, 1); }},
      {"Lower the player volume",
       {"set? reduce volume* player_volume+ by:Percent|Percent?"},
       [](const Match& match) { return movePlayer(match, -1); }},
      {"The player is too quiet",
       {">player_volume+ too* quiet to:Percent|Percent?", ">it_all? too+ quiet player_volume"},
       hearsPlayer(1)},
      {"The player is too loud",
       {">player_volume+ too* loud to:Percent|Percent?", ">it_all? too+ loud player_volume"},
       hearsPlayer(-1)},
      {"Mute the player",
       {"mute player_volume|playback"},
       calls("set_player_volume", {{"level_percent", 0}})},

      // ---- Pending edits and history
      {"Apply the edits",
       {"praise? apply edits|those+", "save_up edits", "apply_alone"},
       calls("accept_pending")},
      {"Discard the edits",
       {"reject_alone", "reject", "reject edits|those+", "remove edits+", "unwanted edits+"},
       calls("reject_pending")},
      {"Delete this",
       {"remove"},
       [](const Match& match) {
         // If it is known what is meant, asking would be wrong here, and the request is left to
         // other readings.
         if (match.knowsObject) return Reading{.fits = false};
         return asks("What should I delete?", QStringLiteral("delete %1"));
       }},
      {"Bring it back",
       {"bringing_back"},
       [](const Match&) {
         // "Bring it back" can mean either direction in the history, and guessing wrong would lose
         // another edit. It counts as a remark, so a clearer request beside it wins.
         Reading reading = asks("Undo the last edit, or redo what was undone?", {},
                                {{QStringLiteral("Undo"), QStringLiteral("undo")},
                                 {QStringLiteral("Redo"), QStringLiteral("redo")}});
         reading.isRemark = true;
         return reading;
       }},
      {"Undo everything",
       {"undo_all"},
       [](const Match&) {
         // Could throw away a lot of work, so it never acts at once. The options go from the
         // smallest step back to the largest.
         return asks("How far shall I go back?", {},
                     {{QStringLiteral("Only the last edit"), QStringLiteral("undo")},
                      {QStringLiteral("The edits that wait for review"), QStringLiteral("discard the edits")},
                      {QStringLiteral("Open the original version"), QStringLiteral("open the original")}});
       }},
      {"Undo", {"undo last_edit*", "undo last"}, calls("undo")},
      {"Undo the last 3 edits", {"undo last? Number last_edit*", "undo last_edit* Factor"}, repeats("undo")},
      {"Redo", {"redo last_edit*", "restore last_edit+ undone"}, calls("redo")},
      {"Redo 3 edits", {"redo last? Number last_edit*", "redo last_edit* Factor"}, repeats("redo")},
      {"Looks good",
       {"praise+ edits|those*", "dislike edits|those|selection+"},
       [](const Match&) { return Reading{.isRemark = true}; }},

      // ---- Compositions
      {"Go back to the original",
       {">switch to? Composition composition?", ">switch composition Composition",
        ">switch composition called:Composition", "find original"},
       onComposition("switch_composition")},
      {"What versions do I have?",
       {"what|find|read|how_many composition+ are_there*", "which_open"},
       calls("list_compositions")},
      {"How long is the version \"Final Cut\"?",
       {">how_long composition? Composition composition?"},
       [](const Match& match) {
         if (!match.slot("Composition")->isKnown && !match.slot("Composition")->target.isQuoted)
           return Reading{.fits = false};
         // The list of versions has the answer, so the name is only checked and not passed on.
         return does({.tool = "list_compositions"});
       }},
      {"Play the version \"Final Cut\"",
       {">play composition? Composition composition?"},
       [](const Match& match) {
         if (!match.slot("Composition")->isKnown && !match.slot("Composition")->target.isQuoted)
           return Reading{.fits = false};
         // Playing works on the version that is open, hence the switch before it.
         return Reading{.steps = {{.tool = "switch_composition", .composition = match.text("Composition")},
                                  {.tool = "set_playback", .arguments = {{"action", "play"}}}}};
       }},
      {"New composition called Final Cut",
       {">create? fresh composition called:Name|Name?", ">create composition called:Name|Name?",
        ">create called:Name"},
       composes("create_composition", "new composition called \"%1\"")},
      {"Make a version without Speaker 2",
       {">create? fresh* composition without Speaker called:Name?",
        ">create? fresh* composition only Speaker says* lines* called:Name?"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("Speaker");
         if (!speaker.isKnown || speaker.text.isEmpty()) return Reading{.fits = false};
         // The removal is done in a copy, so that the present version keeps its speakers. The copy
         // must be the first step for that.
         Step copy = {.tool = "duplicate_composition"};
         if (match.has("called:Name")) copy.arguments["name"] = match.text("called:Name");
         // The two patterns say opposite things: "without Bob" deletes the speaker, "only Bob"
         // keeps nobody else.
         return Reading{.steps = {copy,
                                  {.tool = match.has("only") ? "keep_only" : "delete_speaker",
                                   .speaker = speaker.text}}};
       }},
      {"Make a version without filler words",
       {">create? fresh* composition without filler|profanity called:Name?"},
       [](const Match& match) {
         Step copy = {.tool = "duplicate_composition"};
         if (match.has("called:Name")) copy.arguments["name"] = match.text("called:Name");
         const bool areFillers = match.text("filler|profanity") == u"filler";
         // The copy comes first here, too. The second step has no further arguments and cleans the
         // copy from start to end.
         return Reading{.steps = {copy, {.tool = areFillers ? "delete_fillers" : "delete_profanity"}}};
       }},
      {"Rename this version to \"Final Cut\"",
       {">rename this_composition new_name:Name|Name?", ">rename those new_name:Name", ">rename those Name",
        ">set name_word this_composition new_name:Name", ">set this_composition name_word new_name:Name",
        ">set this_composition name_word Name", ">this_composition should_be? called:Name",
        ">this_composition name_word should_be|is Name"},
       composes("rename_composition", "rename this version to \"%1\"")},
      {"Rename \"Draft\" to \"Final Cut\"",
       {">rename Composition composition? new_name:Name?", ">rename composition Composition new_name:Name?",
        ">rename|assign Composition composition? name_word? Name",
        ">Composition composition? should_be? called:Name",
        ">set|replace|assign name_word Composition composition? new_name:Name",
        ">set|replace Composition composition? name_word new_name:Name"},
       renameOther},
      {"Duplicate this version",
       {">duplicate this_composition? called:Name?", ">duplicate this_composition|it_all? new_name:Name"},
       composes("duplicate_composition")},
      {"Duplicate the version \"Final Cut\"",
       {">duplicate composition? Composition composition? called:Name?"},
       [](const Match& match) {
         const Slot& composition = *match.slot("Composition");
         if (!composition.isKnown && !composition.target.isQuoted) return Reading{.fits = false};
         Step copy = {.tool = "duplicate_composition"};
         if (match.has("called:Name")) copy.arguments["name"] = match.text("called:Name");
         // duplicate_composition gets no source, only a name for the copy, so the version to be
         // copied has to be opened first.
         return Reading{.steps = {{.tool = "switch_composition", .composition = composition.text}, copy}};
       }},
      {"Delete the composition \"Final Cut\"",
       {">remove Composition composition", ">remove composition Composition",
        ">remove composition called:Composition"},
       onComposition("delete_composition")},
      {"Delete \"Final Cut\"",
       {">remove Composition"},
       [](const Match& match) {
         const Slot& composition = *match.slot("Composition");
         // In quotes the text may just as well be words of the recording. Here, where the word for
         // a version isn't said, only an unquoted name that is known counts.
         if (!composition.isKnown || composition.target.isQuoted) return Reading{.fits = false};
         return does({.tool = "delete_composition", .composition = composition.text});
       }},
      {"Export an mp3 for Spotify",
       {"export+ file_word* only? selection? everything|it_all* mp3|wav? on? Platform? to:Lufs|Lufs?",
        "export+ file_word* everything? selection? mp3|wav? Platform? Number kbps",
        "create file_word* mp3|wav everything|selection?",
        "create file_word* mp3|wav everything? Number kbps",
        "file_word* mp3|wav everything|selection? on? Platform?", "file_word* mp3|wav Number kbps",
        "create file_word+ mp3|wav? Platform"},
       openExport},
      {"Export the version \"Final Cut\" as an mp3",
       {">export composition? Composition composition? mp3|wav?"},
       [](const Match& match) {
         const Slot& composition = *match.slot("Composition");
         if (!composition.isKnown && !composition.target.isQuoted) return Reading{.fits = false};
         Step step = {.tool = "open_export"};
         if (match.has("mp3|wav")) step.arguments["audio_format"] = match.text("mp3|wav");
         // The export is opened for the version that is open, so the switch comes first. A format
         // is sent only if one was named.
         return Reading{.steps = {{.tool = "switch_composition", .composition = composition.text}, step}};
       }},
      {"Export the first minute as an mp3",
       {"export+ only? Part mp3|wav?"},
       [](const Match& match) {
         const Target part = *match.target("Part");
         // The selection and the whole recording are covered by openExport(), which has arguments
         // for them. This entry is for other parts.
         if (part.kind == Target::Kind::Everything || part == Target()) return Reading{.fits = false};
         Step step = {.tool = "open_export", .places = {{"target", part}}};
         if (match.has("mp3|wav")) step.arguments["audio_format"] = match.text("mp3|wav");
         return does(step);
       }},
      {"Export the transcript as text",
       {"export|create|set|insert? transcript text_file", "export transcript",
        "export|create|set|insert? subtitles+", "set? transcript text_file",
        "export|create|set|insert text_file"},
       [](const Match&) {
         // The format isn't chosen by an argument, so the remark tells the user what to pick
         // there.
         return does({.tool = "open_export",
                      .remark = QStringLiteral("Choose the transcript there: it can be text or subtitles.")});
       }},
      {"I'd like to give feedback",
       {"give feedback", "feedback", "when feedback"},
       calls("ask_for_feedback")},

      {"What can you do?", {"help"}, refuses(kHelp)},

      {"Make it louder",
       {"set? louder+ volume? playback? Change?"},
       [](const Match& match) {
         // Asks only if nothing tells what should be louder. With a known object the clause
         // belongs to it.
         return match.knowsObject ? Reading{.fits = false} : askWhatIsLouder(match, true);
       }},
      {"Make it quieter",
       {"set? quieter+ volume? playback? Change?"},
       [](const Match& match) {
         return match.knowsObject ? Reading{.fits = false} : askWhatIsLouder(match, false);
       }},

      {"Bleep \"hello\"",
       {">bleeping word* Text", ">bleeping profanity+"},
       [](const Match& match) {
         const Slot* const text = match.slot("Text");
         // An unquoted text of several words is doubtful, unless the word for "word" introduces
         // it. A single word is accepted as it is.
         if (match.text("bleeping").isEmpty() ||
             (text && !text->target.isQuoted && !match.has("word") && text->text.contains(u' ')))
           return Reading{.fits = false};
         // Cutting is offered instead, as a request in the wording of other entries. The text is
         // quoted, so that it is searched for literally.
         const QString request = text ? QStringLiteral("delete \"%1\"").arg(text->text)
                                      : QStringLiteral("remove bad or offensive words");
         return Reading{.question = Question{
                            QStringLiteral("I can't bleep or mute single words. Shall I cut them?"),
                            {{QStringLiteral("Yes"), request}, {QStringLiteral("No"), QStringLiteral("no")}},
                            {}}};
       }},

      // ---- What nobody here can do
      {"Make this part louder",
       {"set? raise|reduce+ volume? selection|Target Change?",
        "set? raise|reduce+ volume? selection|Target ToGain", "set? volume? selection|Target Gain",
        "mute selection|Target", "selection|Target too+ quiet|loud",
        "set? raise|reduce+ music|Speaker volume? in:Target Change?", "mute music|Speaker in:Target"},
       refusePartVolume},
      {"Remove off-topic parts",
       {"remove|fix|find|keep|only|trim|move|create|set|read* by_meaning+ in:Target?",
        "Anything? by_meaning+ Anything?"},
       [](const Match& match) {
         // "What's between 0:28 and 0:36 is advertising, remove it" says where.
         static const QRegularExpression kPlace(QStringLiteral("\\d:\\d|[\"“”]"));
         // A time such as "0:28" or any quote shows that the user has said where, so the refusal
         // would be wrong.
         const bool isPlaced = match.text("Anything").contains(kPlace);
         return isPlaced ? Reading{.fits = false} : Reading{.refusal = QString::fromLatin1(kNoMeaning)};
       }},
      {"Summarise the episode",
       {"Anything? rewriting+ Anything?"},
       refuses("I can't write texts or say things in other words. I edit the recording as it is.")},
      {"Add a chapter",
       {"Anything? chapters+ Anything?"},
       refuses("There are no chapters here, and I can't make any.")},
      {"Send it by email",
       {"Anything? elsewhere+ Anything?"},
       refuses("I can't do that. I can edit this recording, and open its export.")},
      {"Slow down Speaker 1",
       {"slower|faster+ Speaker", ">Speaker speaking too* slower|faster"},
       [](const Match& match) {
         // For somebody who isn't a speaker the refusal would make no sense, since a part can be
         // made slower.
         if (!match.slot("Speaker")->isKnown) return Reading{.fits = false};
         return Reading{.refusal =
                            QStringLiteral("I can't change how fast one speaker talks. Select a part, and "
                                           "I can make that slower or faster.")};
       }},
      {"Translate it to Spanish", {"Anything? translation+ Anything?"}, refuses("I can't translate.")},
      {"Cut the cough from 0:10 to 0:12",
       {">remove|mute other_sounds+ in:Part|Part", ">other_sounds+ in:Part|Part remove"},
       [](const Match& match) {
         const Target part = *match.target("in:Part|Part");
         // With two different times the sound needn't be found: the stretch is cut, and whatever
         // is said there goes with it. A moment isn't enough for that.
         const bool isRange = part.kind == Target::Kind::Time && part.startMs != part.endMs;
         return isRange ? does({.tool = "delete_between", .places = {{"target", part}}})
                        : Reading{.fits = false};
       }},
      {"Remove the coughs",
       {"remove|mute|reduce|fix|ban|trim|shorten other_sounds+ Place?",
        "remove|mute|reduce|fix|ban other_sounds+ in:Target",
        "remove|mute|reduce|fix|ban Speaker other_sounds+"},
       refuses("I can't find sounds of that kind. Select the place, or tell me from when to when it is.")},
      {"Reduce the echo",
       {"remove|fix|set? reduce? reverb+ in:Target|Target?", "everything|it_all|speakers* reverb+"},
       refuses(
           "I can't reduce echo myself, but the audio view can: look for \"Room reverb reduction\" there.")},
      {"Add sound effects",
       {"insert|create|set new_sounds+ Anything?", "insert music+ Anything?"},
       refuses("I can't make new sounds. You can import an audio file into the recording.")},
  };
}

}  // namespace

// The only way to the table from outside. The reference stays valid until the program ends.
const std::vector<KnownRequest>& knownRequests() {
  // Built at the first call and once only, even if several threads ask at the same time, as the
  // language guarantees for local statics.
  static const std::vector<KnownRequest> requests = makeRequests();
  return requests;
}
