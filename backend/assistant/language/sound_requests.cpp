// Requests about how it sounds: levels, switches and treatments.
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

// Without a named thing, this goes on from what was spoken of. Steps are built by changedEach;
// what is decided here is whether the request may be read so at all.
Read change(const Fit& fit, const Context& context) {
  // Only a bare way such as "shorter" is turned away here. A thing, a goal or an amount with a
  // number says enough to be read as a new change, even right after pauses were shortened.
  if (!fit.has("thing") && !fit.has("to") && fit["by"].number == 0 && !context.steps.isEmpty() &&
      context.steps.last().is("shorten_pauses"))
    return std::nullopt;  // "Shorter" goes on from there.
  // The list holds one empty Thing rather than none, so that there is something to change: "it".
  // It is a copy, so the part put in below doesn't alter the fit.
  QList<Thing> things = fit.has("thing") ? fit["thing"].things : QList<Thing>{{}};
  if (fit.has("where"))  // "The noise down 6 dB between 0:10 and 0:20"
    for (Thing& thing : things) {
      // One thing that isn't noise fails the whole request: of "Bob and the noise down between
      // 0:10 and 0:20", nothing is done, rather than turning Bob down everywhere.
      if (thing.level != Level::Noise) return std::nullopt;
      thing.part = context.meant(fit.thing("where")).part;
    }
  return changedEach(things, fit.text("way"), fit, context);
}

/// Who only names a speaker beside "out" or "gone" may mean something else, and "less than that" goes on.
Read changeMatter(const Fit& fit, const Context& context) {
  // These ways take something away altogether, unless an amount or a goal is said with them: "Bob
  // off" is a removal, "Bob off by 3 dB" is not. Hence isGone looks at the way alone, and
  // isRemoved also at "by" and "to".
  static const QStringList removing = {"remove", "gone", "no", "dontwant", "off"};
  const QString way = fit.text("way");
  const bool isGone = removing.contains(way), isRemoved = isGone && !fit.has("by") && !fit.has("to");
  // "A little" counts as an amount, so isRemoved is false and the checks below wouldn't stop it.
  // It is turned away here, as it is neither a removal nor a clear change of level.
  if (isGone && fit["by"].text == u"little") return std::nullopt;
  for (const Thing& one : fit["thing"].things) {
    const bool isFixed = way == u"fix" && one.kind == Kind::It;  // "There's some hiss, can you clean it up"
    // Only for "fix" is "it" looked up before the checks. In the example it becomes the noise, and
    // as the noise was named in this same request, isIt is false below and the fix goes through.
    // Had "it" been Bob, the request would still be turned down, as a speaker can't be fixed in
    // this way.
    const Thing thing = isFixed ? context.meant(one) : one;
    const bool isIt = one.kind == Kind::It && !(isFixed && context.isOfRequest),
               isAny =
                   isIt || thing.level == Level::Speaker || (way == u"fix" && thing.level == Level::Master);
    // One such thing is enough to drop the request. Speakers and "it" are neither removed nor
    // fixed here, and "it" isn't reduced; the master level can't be removed, and a version only by
    // "remove" itself, not by "gone", "off" or "no".
    if ((isAny && (isRemoved || way == u"fix")) || (isIt && way == u"reduce") ||
        (isRemoved && ((way != u"remove" && thing.kind == Kind::Version) || thing.level == Level::Master)))
      return std::nullopt;
  }
  // The fit goes on as it was: what "it" was found to be above served the checks only.
  return change(fit, context);
}

// Brings things to a goal instead of moving them by an amount. Pauses that the request before has
// just changed are a special case, as a new limit has to start from what was there before that
// change.
Read set(const Fit& fit, const Context& context) {
  Read reading = changedEach(fit["thing"].things, QStringLiteral("set"), fit, context);
  // "Make them 0.3": they are half a second now, and nothing is over one.
  const LastTurn& before = context.recording.last;
  const Thing thing = fit.thing("thing");
  // This holds only while "it" is still what the last plan was about. Sense puts another thing
  // there once a clause names one, and then nothing is taken back. Naming just "the pauses" is as
  // good as naming nothing, but particular pauses are a new request.
  const bool isAnew = before.hasChanged && (thing == Thing() || thing == Thing{.kind = Kind::Pauses}) &&
                      context.it.kind == Kind::Pauses && context.it == before.plan.about;
  // Takes back the last change first, so that the new limit meets the pauses at their former
  // length. Sense::add refuses such a reading where other steps of the request still come before
  // it, since those would be taken back instead.
  if (reading && isAnew) reading->takenBack = 1;
  return reading;
}

/// "Can you clean this up for me?"
Read cleanUp(const Fit&, const Context& context) {
  // Sense clears isFirst with the first clause that yields steps. After "mute Bob", a "fix it" is
  // therefore not answered with this general offer.
  if (!context.isFirst) return std::nullopt;
  QList<Question::Option> options;
  for (const char* const request :
       {"Remove filler words", "Shorten long pauses", "Reduce the background noise", "Even out the speakers",
        "Enhance the voices automatically"})
    options << Question::Option{request, request};
  options << Question::Option{QStringLiteral("Nothing"), {}};
  return offers(QStringLiteral("What shall I begin with?"), options);
}

/// Whatever is said of the amount
ReadRequest changes(const char* way, const char* amount) {
  // The closure copies the two pointers and not the text behind them, so way and amount have to
  // outlive the rules. String literals do.
  return [=](const Fit& fit, const Context& context) {
    return changedEach(fit["thing"].things, QString::fromLatin1(way),
                       fit.with(QStringLiteral("by"), {.text = QString::fromLatin1(amount)}), context);
  };
}

/// "Bob is too loud"
Read complain(const Fit& fit, const Context& context) {
  // Maps each fault to the way that mends it: "too loud" asks for "lower". Every fault that the
  // patterns for complain can catch needs an entry, as value() gives an empty way for others.
  static const QHash<QString, QString> ways = {
      {"loud", "lower"},  {"quietish", "raise"}, {"hardtohear", "raise"}, {"hardlyhear", "raise"},
      {"big", "shorten"}, {"short", "lengthen"}, {"fast", "slower"},      {"slow", "faster"}};
  const QString way = ways.value(fit.text("fault"));
  if (fit.thing("thing").level == Level::Noise && way == u"raise")
    return std::nullopt;  // That is no complaint.
  // A complaint doesn't say how much, so a little is taken. If "turn him down by 2 dB" follows,
  // isCloser in sense.cpp finds the same tool and speaker, and that step replaces this one instead
  // of adding to it.
  Read reading = changedEach(fit["thing"].things, way,
                             fit.with(QStringLiteral("by"), {.text = QStringLiteral("little")}), context);
  if (!reading) return reading;
  reading->isComplaint = true;
  // Sense::add takes "it" and "him" for the next clause from here, so what was meant has to be put
  // in, and not the bare pronoun. With several things, the reading keeps what changedEach gave it.
  if (fit["thing"].things.size() == 1) reading->about = context.meant(fit.thing("thing"));
  return reading;
}

/// "Bob -3 dB": to that level, or by so much?
Read setOrMove(const Fit& fit, const Context& context) {
  // The sign picks the way and also stays in the number: "Bob - 3 dB" gives -3 and "lower", "Bob 3
  // dB" gives 3 and "raise".
  const double by = (fit.has("minus") ? -1 : 1) * fit["by"].number;
  Read reading =
      changedEach(fit["thing"].things, QString::fromLatin1(by < 0 ? "lower" : "raise"),
                  fit.with(QStringLiteral("by"), {.number = by, .text = QStringLiteral("dB")}), context);
  // The steps are built as moves. The mark keeps the other meaning open, that 3 dB is the level to
  // reach.
  if (reading)
    for (Step& step : reading->steps) step.mayBeGoal = true;
  return reading;
}

// Sets the loudness of the whole recording. Nothing is read where "it" may be the selection, where
// this request already spoke of the master level, or where a clause came before and no verb asks
// for anything, as in a bare "-16 LUFS".
Read setLoudness(const Fit& fit, const Context& context) {
  constexpr double kPodcast = -16;
  // "How loud is it? It has to be -16 LUFS" only wants to know.
  if ((context.recording.hasSelection && fit.has("it")) ||
      (context.isOfRequest && context.it.level == Level::Master) || (context.isBegun && !fit.has("verb")))
    return std::nullopt;
  // Both "16 LUFS" and "-16 LUFS" come out as -16. Without a number kPodcast is taken, and the
  // remark tells the user so; the remark spells the number out, so the two must change together.
  const double loudness = -std::abs(fit.number("loudness", kPodcast));  // "16 LUFS" are below 0, too.
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", loudness}},
               .remark = fit.has("loudness") ? QString() : QStringLiteral("I took -16 LUFS.")},
              {.kind = Kind::Level, .level = Level::Master});
}

// The keys must be the words that the rule's "what" can catch, apart from "breathreduction", which
// is handled before the lookup. A word added to the rule needs an entry here.
Read doSwitch(const Fit& fit, const Context&) {
  static const std::map<QString, const char*> tools = {{"velmor", "set_velmor"},
                                                       {"spatial", "set_spatial"},
                                                       {"autolevel", "set_auto_level"},
                                                       {"wordcorrection", "set_word_volume_correction"},
                                                       {"repairplosives", "set_plosive_repair"}};
  // "Off" and "no" both count as off, as anything but "on" does.
  const bool isOn = fit.text("on") == u"on";
  // This tool takes a level and not a switch, so plain "on" has to choose one: medium.
  if (fit.text("what") == u"breathreduction")
    return does({.tool = "set_breath_reduction", .arguments = {{"level", isOn ? "medium" : "off"}}},
                {.kind = Kind::Breaths});
  // at() throws for a word that isn't in the map.
  return does({.tool = tools.at(fit.text("what")), .arguments = {{"enabled", isOn}}});
}

// Percent become a share from 0 to 1: 40 gives 0.4, and 150 is cut to 1. Without a number it is
// the full spread. Asking for a spread also switches the effect on.
Read setSpread(const Fit& fit, const Context&) {
  const double spread = std::clamp(fit.number("spread", 100) / 100, 0.0, 1.0);
  return does({.tool = "set_spatial", .arguments = {{"enabled", true}, {"spread", spread}}});
}

// The rules say "heavy" where the tool expects "strong"; light, medium and off are passed on as
// they are.
Read reduceBreaths(const Fit& fit, const Context&) {
  const QString level = fit.text("level") == u"heavy" ? QStringLiteral("strong") : fit.text("level");
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}}, {.kind = Kind::Breaths});
}

/// The speakers, or the words of a part
Read evenOut(const Fit& fit, const Context& context) {
  // Chooses between three tools: the word correction if "it" goes on from that, loudness
  // correction for one known part, and otherwise automatic levels for the speakers.
  const QList<Thing> things = fit["thing"].things;
  // value(0) gives an empty Thing for an empty list, so "even out the speakers", which may catch
  // no thing, is treated like "it" here.
  const bool isIt = things.value(0) == Thing() && !context.isFirst;
  // last() needs a step to be there: Sense::add clears isFirst only for a reading with steps, and
  // stores those in the context at the same time. The same step is handed back, and Sense::add
  // doesn't add a step equal to the last one again.
  if (isIt && context.steps.last().is("set_word_volume_correction")) return does(context.steps.last());
  if (const auto part = context.knownPart(fit, "thing"); part && things.size() == 1)
    return does({.tool = "correct_loudness", .places = {{"target", *part}}},
                {.kind = Kind::Part, .part = part});
  // Everything named must be somebody or something spoken. With "Bob and the music" nothing is
  // read, rather than evening out Bob and silently leaving the music.
  for (const Thing& one : things) {
    const Thing thing = context.meant(one);
    const bool areSpeakers = thing.kind == Kind::Speakers || thing.kind == Kind::Part ||
                             thing.level == Level::Speaker || thing.level == Level::Master;
    if (!areSpeakers) return std::nullopt;
  }
  // The switch names no speaker, so it is the same step whether all speakers or only some were
  // named.
  return does({.tool = "set_auto_level", .arguments = {{"enabled", true}}}, {.kind = Kind::Speakers});
}

}  // namespace

// Each rule pairs a pattern with the function that reads its fit. The names before the colons are
// the keys those functions look up, so a slot renamed in a pattern has to be renamed in its
// reader, too.
std::vector<RequestRule> soundRequests() {
// Pasted between string literals, so the patterns around it must bring their own "|" on either
// side.
#define WAYS "raise|lower|reduce|shorten|lengthen|faster|slower"
  return {
      {"(set|let) {thing:controls} talk [{by:amount}] {way:faster|slower} [{by:amount}]",
       [](const Fit& fit, const Context& context) {  // In the recording, and not only for who listens
         // "Let Bob talk faster" gives no amount, so a little is put in before change reads it.
         const Value by = fit.has("by") ? fit["by"] : Value{.text = QStringLiteral("little")};
         return change(fit.with(QStringLiteral("by"), by), context);
       }},
      {"{thing:matters} to {by:amount} {way:reduce|more}", change},  // "Bob at 2 dB less"
      // Whatever is done to things: "turn Bob up by 3 dB", "pauses down to a second", "no ums"
      {"<{way:remove|" WAYS
       "|more|mute|off|gone|dontwant} {thing:matters} [{by:amount}] [to {to:amount}] [set|iwant|give|insert] "
       "[gain|everyone] [more] [atmost] [too] [({where:scene}|(in|under) {where:part})]>|{thing:controls} "
       "{way:plus} {by:amount}|<{way:insert|give|needs} {thing:controls} {by:amount} [more]>",
       changeMatter},
      {"{way:no} {thing:matters} [iwant|give] [more]", changeMatter,
       2},  // "No, the music" is something else.
      {"{way:remove|dontwant|" WAYS "} {thing:things} [[by] {by:amount}] [to {to:amount}] [only]|[set] "
       "{thing:things} [should] [{by:amount}] {way:" WAYS
       "} [{by:amount}]|can {thing:things} be [{by:amount}] {way:" WAYS
       "}|{thing:part} , {way:remove}|{thing:things} should go|set {thing:things} go|iwant {thing:things} "
       "gone|gone with "
       "{thing:things}|trim {thing:edge} [to {to:amount}]|<{way:faster|slower} {by:percent} [talk]> in "
       "{thing:part}",
       change},
      {"[even] {way:raise|lower|reduce|shorten|lengthen|faster|slower} [{by:amount}]|{by:amount} "
       "{way:raise|lower|shorten|lengthen|faster|slower}",
       change, 1},  // What was spoken of
      {"(set|let) {thing:part} [run|play|talk] [to] {to:speed} (speed|as fast)|[set] speed of {thing:part} "
       "[to] {to:speed}|<{to:speed} speed {thing:it}>",
       changes("faster", "")},
      {"<{how:unmute|usual} {thing:controls} [set] [gain]>",
       [](const Fit& fit, const Context& context) {
         // Both wordings become a goal in dB without a number of its own, and go through set like
         // any other goal.
         Read reading = set(fit.with(QStringLiteral("to"), {.text = QStringLiteral("dB")}), context);
         // The steps would otherwise look alike for "unmute Bob" and "Bob at the usual volume";
         // only the first is marked as unmuting.
         if (reading)
           for (Step& step : reading->steps) step.isUnmuted = fit.text("how") == u"unmute";
         return reading;
       }},
      {"{way:remove}",  // What is selected
       [](const Fit& fit, const Context& context) {
         // A bare "remove" names nothing, so it needs a selection. Behind a clause that already
         // gave steps it might mean something else, and the selection is left alone.
         return context.recording.hasSelection && context.isFirst ? change(fit, context) : std::nullopt;
       }},
      {"{way:fix} {thing:matters}", changeMatter},
      {"fix (everything|it)|wheretostart", cleanUp, 2},
      {"halve {thing:matters}|half {thing:controls}|[set] {thing:matters} half", changes("reduce", "half")},
      {"<{thing:matters} (to|be|should|keep) {to:amount} [set|should] [gain] [only|instead]>|set "
       "{thing:matters} [gain] [about] {to:amount} [long] [instead]|<{thing:controls} {to:percent} [set] "
       "[gain]>|{thing:controls} : {to:amount}",
       set},
      {"{thing:controls} {by:decibels}|{thing:controls} {minus} {by:number}", setOrMove},
      {"{thing:things} [is|talk] toomuch {fault:loud|quietish|big|short|fast|slow} [(under|than|compared to) "
       "({who}|him|me|us|others|everyone|gain) ['s] [gain]]|{thing:things} talk "
       "{fault:loud|quietish|fast|slow}|{thing:things} is {fault:hardtohear}|{fault:hardlyhear} "
       "{thing:controls} [good]|[it] [is] toomuch {fault:loud|quietish} in {thing:control}",
       complain},
      {"{who} is [toomuch] [lot] {way:lower|raise|quietish|loud} than "
       "({other:who}|him|me|us|others|everyone) "
       "[(.|,) (fix|even) it]",
       [](const Fit& fit, const Context&) {
         // Somebody lower than others is offered to be turned up, somebody louder to be turned
         // down: "Bob is louder than Ann" offers "Turn Bob down".
         const bool isLow = fit.text("way") == u"lower" || fit.text("way") == u"quietish";
         // A comparison doesn't say whether one speaker or the balance of all should change, so
         // the user is asked. Sense::take accepts a question only as the last clause, with no
         // steps before it.
         return offers(QStringLiteral("What shall I do?"),
                       {{QStringLiteral("Even out the speakers"), QStringLiteral("even out the speakers")},
                        {QStringLiteral("Turn %1 %2").arg(fit.text("who"), isLow ? "up" : "down"),
                         QStringLiteral("turn %1 %2").arg(fit.text("who"), isLow ? "up" : "down")},
                        {QStringLiteral("Nothing"), {}}});
       }},
      {"{verb:set|bring} loudness [to] [minus] {loudness:number}|<{loudness:lufs} [{verb:normalise|bring}] "
       "[everything|master|{it}] [gain] [raise|lower] [to]>|<~ "
       "{verb:wants} {loudness:lufs} [bring] [{it}]>|normalise [{it}|everything|master] [gain]|<lufsloud "
       "{verb:normalise|bring} [everything|master|{it}] [gain] [to]>",
       setLoudness},
      {"<{what:velmor|spatial|autolevel|wordcorrection|repairplosives|breathreduction} {on:on|off|no} "
       "[set|should]>",
       doSwitch},
      {"<{what:spatial} ({spread:percent}|full|[little] wide) [set] [on] [spread|width]>", setSpread},
      {"[automatically] even [[gain] between] ({thing:things}|speakers) [automatically]|autolevel "
       "(everyone|speakers)|(set {thing:controls}|{thing:controls} should) [about] (even|same "
       "(gain|loud))|set word "
       "in {thing:part} (even|same) [gain|loud]|(even|fix) [uneven] gain [[of] word] [in|of] {thing:part} "
       "[only]|(even|fix uneven) word [in|of] {thing:part} [only]|<even (everyone|speakers|gain) "
       "[everyone|speakers] [same] [set] [it] [is] [loud]>|<same (gain|loud) (everyone|speakers|it) "
       "[normalise|bring|set] [it] [did]>|one [of] [everyone|him|speaker|gain] is [toomuch] (loud|quietish) "
       "[and] [other] [one] [is] [toomuch] (loud|quietish) [[.] (even|fix|set) it "
       "[same|even]]|{thing:things} (isn't|aren't|is not) (even|same) [loud] [.] (even|fix) it",
       evenOut},
      {"<(fix|even) gain [every] word>|<(raise|lower) (quietish|loud) (word|bit) [set] [every]>|word [is] "
       "[toomuch|lot] (quietish|loud|lower|raise) [[and|than] [others|word] [[is] [toomuch] "
       "(quietish|loud)]] [[.] (even|fix|set) (it|[every] word) [more] [even]]",
       [](const Fit&, const Context& context) {
         // With a selection only its words are corrected, once; otherwise the correction is
         // switched on for the recording. evenOut looks for that second step when "even it"
         // follows.
         return context.recording.hasSelection
                    ? does({.tool = "correct_loudness", .places = {{"target", Target()}}})
                    : does({.tool = "set_word_volume_correction", .arguments = {{"enabled", true}}});
       }},
      {"on plosives|plosives on", calls("set_plosive_repair", {{"enabled", true}})},
      {"goto breaths|howmany breaths [is] [there|in there]|thereis [big] breaths [in it]|<find breaths [is] "
       "[where] [{it}]>",
       [](const Fit&, const Context&) { return does({.tool = "detect_breaths"}, {.kind = Kind::Breaths}); }},
      {"<breaths [lower|reduce] {level:light|medium|heavy} [set]>|<breathreduction "
       "{level:light|medium|heavy|off} [set]>",
       reduceBreaths},
      {"<enhance (everyone|everything|gain|it) [set] [automatically]>|enhance|<velmor automatically "
       "[set|on|accept]>",
       calls("apply_velmor_auto")},
      {"<separate music [everyone|gain|track] [separate]>|set music in owntrack",
       calls("separate_background_music")},
      {"<separate noise [everyone|gain|track|layer] [separate]>|set noise in owntrack",
       calls("separate_background_noise")},
  };
#undef WAYS
}
