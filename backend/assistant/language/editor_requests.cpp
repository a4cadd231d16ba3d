// Requests about the editor: its player, its history, waiting edits, versions, and the export.
#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

// A relative word ("faster", "slower") is passed on as the way to change. A spoken speed turns the
// way into "set", and the number itself travels in fit.
Read setSpeed(const Fit& fit, const Context& context) {
  // The first clause can already see steps here, so isFirst together with hasChanged ties a last
  // step of change_speed to a turn that did change something. Behind another clause, "normal
  // speed" is set like any other value.
  const bool isPaced = context.isFirst && context.recording.last.hasChanged && !context.steps.isEmpty() &&
                       context.steps.last().is("change_speed");
  if (isPaced && fit["to"].number == 1) return Reading{.takenBack = 1};  // "Back to normal speed"
  return changed({.kind = Kind::Level, .level = Level::Speed},
                 fit.has("to") ? QStringLiteral("set") : fit.text("way"), fit, context);
}

// Settles the place first, with later lines overriding earlier ones, and then decides between four
// outcomes: switching the version, plain playback, a jump, or nullopt. The order matters, because
// the checks for plain playback must come before kinds other than Part are turned down.
Read goTo(const Fit& fit, const Context& context) {
  const bool isPlayed = fit.has("play");
  Thing place = context.meant(fit.thing(fit.has("place") ? "place" : "thing"));
  // A clock time beats whatever place was resolved before. Start and end are the same millisecond,
  // so it is a point and not a stretch.
  if (const auto when = qint64(fit.number("clock", 0)); fit.has("clock"))
    place = {.kind = Kind::Part, .part = Target{.kind = Target::Kind::Time, .startMs = when, .endMs = when}};
  if (place.kind == Kind::Pause) place.kind = Kind::Part;  // "Let me hear it"
  // A speaker is no place in the recording, so going to one means going to the first turn of that
  // speaker.
  if (place.level == Level::Speaker)
    place = {.kind = Kind::Part,
             .part = Target{.kind = Target::Kind::Turns, .speaker = place.speaker, .occurrence = 1}};
  // A version is opened only where nothing is to be played. With a play word it goes on to the
  // checks below, which either start playback or decline.
  if (place.kind == Kind::Version && !isPlayed)
    return does({.tool = "switch_composition", .composition = place.version}, place);
  // A default Target stands for the selection, so without a selection it points nowhere. For the
  // other kinds it counts whether the thing slot is an empty Thing.
  const bool isNowhere = place.kind != Kind::Part ? fit.thing("thing") == Thing()  // "Cut it and play it"
                                                  : place.part == Target() && !context.recording.hasSelection;
  // After a delete step, a bare "it" would point at words that were just cut. Playback then simply
  // starts, without a jump.
  const bool isGone = fit.has("thing") && fit.thing("thing") == Thing() && !context.steps.isEmpty() &&
                      QLatin1StringView(context.steps.last().tool).startsWith(QLatin1StringView("delete"));
  // With nowhere to jump to, a spoken speed is the whole request: "play it at double speed" gives
  // the speed change and no set_playback step.
  if (isPlayed && (isNowhere || isGone))
    return fit.has("to") ? setSpeed(fit, context)
                         : does({.tool = "set_playback", .arguments = {{"action", "play"}}});
  if (place.kind != Kind::Part) return std::nullopt;
  // The whole recording can't be jumped to, so it becomes one of its ends: the start at 0, or the
  // end where side is positive.
  if (place.part->kind == Target::Kind::Everything)
    place.part = Target{.kind = Target::Kind::Time,
                        .startMs = place.side > 0 ? -1 : 0,
                        .endMs = place.side > 0 ? Target::kToTheEnd : 0};
  Reading reading = {.about = isPlayed && fit.has("from") ? Thing() : place};  // It goes on behind it.
  // The speed steps are put into the list ahead of the jump. A speed that is merely taken back has
  // no steps, and that reading is returned on its own.
  if (fit.has("to")) {
    const Read speed = setSpeed(fit, context);
    if (!speed || speed->steps.isEmpty()) return speed;
    reading.steps = speed->steps;
  }
  reading.steps << Step{.tool = "go_to_words", .places = {{"target", *place.part}}};
  // The jump and the playback are one step. For "go to" the argument stays out, and the step names
  // just the target.
  if (isPlayed) reading.steps.last().arguments = {{"play", true}};
  return reading;
}

/// "Play from there": what was spoken of, or what comes before a cut
Read playThere(const Fit&, const Context& context) {
  // In milliseconds: how much is heard ahead of a cut.
  constexpr qint64 kBefore = 3000;
  auto part = context.meant({}).part;
  const bool isCut = !context.steps.isEmpty() &&
                     QLatin1StringView(context.steps.last().tool).startsWith(QLatin1StringView("delete"));
  // Declines where nothing was spoken of, where the default Target has no selection to stand for,
  // and where the cut belongs to this same request.
  if (!part || (part == Target() && !context.recording.hasSelection) || (isCut && !context.isFirst))
    return std::nullopt;
  // The cut words can't be played any more, so the target becomes a stretch of 3000 ms beside
  // them, with -1 for the side before.
  if (isCut) part = Target{.kind = Target::Kind::Time, .endMs = kBefore, .near = {*part}, .beside = -1};
  return does({.tool = "go_to_words", .arguments = {{"play", true}}, .places = {{"target", *part}}});
}

/// "The last two", "three steps"
Read undo(const Fit& fit, const Context& context) {
  const LastTurn& last = context.recording.last;
  // The last turn answered with words alone: neither the assistant nor the user's hand changed
  // anything.
  const bool isNothing = !last.hasChanged && !last.isByHand && !last.reply.isEmpty();
  if (fit.has("back") && isNothing) return std::nullopt;  // It was something else.
  constexpr double kMost = 20;
  // A spoken count wins over "both", and without either it is one step.
  const double count = fit.number("count", fit.has("both") ? 2 : 1);
  // Counts from 1 to 20 are taken back. "Undo 0 steps" and "undo 50 steps" are declined and not
  // clamped, and a fraction loses its decimals: 2.5 becomes 2.
  return count >= 1 && count <= kMost ? Read(Reading{.takenBack = int(count)}) : std::nullopt;
}

/// "Undo the move": only if that was the last change
Read undoDeed(const Fit& fit, const Context& context) {
  const LastTurn& before = context.recording.last;
  // The plan of the last turn says what was changed last only as long as no clause of this request
  // stands in front.
  if (!context.isFirst || !before.hasChanged || before.plan.steps.isEmpty()) return std::nullopt;
  const QString deed = fit.text("deed");
  // The deed is compared with the start of the tool's name. Tools that remove start with "delete",
  // so that word is translated, while "move" or "rename" is compared as it is.
  return QString::fromLatin1(before.plan.steps.last().tool)
                 .startsWith(deed == u"remove" ? QStringLiteral("delete") : deed)
             ? Read(Reading{.takenBack = 1})
             : std::nullopt;
}

/// "Put the ad back": what was changed last, or an edit that waits for its review
Read restore(const Fit& fit, const Context& context) {
  const LastTurn& before = context.recording.last;
  const Thing thing = fit.thing("thing");
  const QString text = thing.part.value_or(Target()).text;
  // Both ways below look at the turn before, so a restore behind another clause is declined.
  if (!context.isFirst) return std::nullopt;
  if (before.hasChanged && before.plan.clause) {
    const Thing last = before.plan.clause->fit.thing("thing");
    // The same words, articles aside, are enough, whatever the kind: "the ad" matches "an ad".
    const bool isSameText =
        last.part && !last.part->text.isEmpty() && withoutArticle(text) == withoutArticle(last.part->text);
    // Without the same text, the thing must agree in kind and level, and in the speaker if one is
    // named. Other text passes only while fewer than two edits wait, since with more it may mean
    // one of the others.
    const bool isLast = thing.kind == last.kind && thing.level == last.level &&
                        (text.isEmpty() || before.waiting.size() < 2) &&
                        (thing.speaker.isEmpty() || thing.speaker == last.speaker);
    // "Keep the ad" needs the same text, because "kept" rules out the looser match. A bare
    // "sentence", "bit" or "word" fits whatever part was changed last.
    if (isSameText || (isLast && !fit.has("kept")) || (fit.has("part") && last.kind == Kind::Part))
      return Reading{.takenBack = 1};
  }
  const QString words = before.waiting.values().join(u' ').toLower();
  // One word that isn't small is enough to find the text among the waiting edits. Which edit it is
  // gets settled by reject_pending, which receives the text as spoken.
  const bool isThere = std::ranges::any_of(plainText(text).split(u' '), [&](const QString& word) {
    return !isSmall(word) && words.contains(word);
  });
  // The empty text needs its own check, because contains() holds for an empty word.
  if (text.isEmpty() || !isThere) return std::nullopt;
  return does({.tool = "reject_pending", .arguments = {{"about", text}}});
}

/// "Apply the edits", and "discard them" or "yes" where some wait
Read decide(const Fit& fit, const Context& context) {
  // Several patterns lead here, and the slots tell them apart: "edits" for named edits, "answer"
  // for a bare yes or no, "yes" for accepting or keeping. The special cases come first, each
  // returning early. What is left becomes accept_pending or reject_pending.
  const LastTurn& before = context.recording.last;
  const bool areNamed = fit.has("edits"), isAnswer = fit.has("answer");
  const bool isOrder = fit.text("answer") == u"accept" || fit.text("yes") == u"accept";  // "Apply"
  // A clear "apply" counts whenever edits wait. A mere "yes" or "no" doesn't if the last turn
  // offered nothing to agree to.
  const bool doWait = context.recording.waitingEdits > 0 && (isOrder || !before.offersNothing);
  const bool isYes = fit.has("yes") || fit.text("answer") == u"accept" || fit.text("answer") == u"yes";
  // "Keep it" can mean the edit or the words from before it. So it asks back where something was
  // changed or waits, unless the edits are named or what was spoken of is the edits themselves.
  if (const Thing it = context.meant({});
      fit.text("yes") == u"keep" && !areNamed &&
      (before.hasChanged || (context.recording.waitingEdits > 0 && before.reply.isEmpty())) &&
      (context.isFirst || !context.steps.last().is("accept_pending")) && it.kind != Kind::Edits &&
      (fit.has("no") || context.recording.hasSelection || it.part != Target()))
    return offers(QStringLiteral("What shall I keep?"),  // "Cut the last sentence." "No, keep it."
                  {{QStringLiteral("What I edited"), QStringLiteral("apply the edits")},
                   {QStringLiteral("What was there before"), QStringLiteral("undo")}});
  if (fit.has("no") && fit.text("yes") == u"keep" && !before.reply.isEmpty() && !before.hasChanged)
    return Reading{.refusal = QStringLiteral("I changed nothing.")};  // Behind a question
  // Whatever isn't a yes counts as a rejection from here on, including the "nevermind" answer.
  const char* const tool = isYes ? "accept_pending" : "reject_pending";
  if (isAnswer && !isOrder && !context.isFirst && !context.steps.last().is(tool))
    return std::nullopt;     // "Remove the ums. No, don't."
  const bool isAboutOther =  // Behind a question
      !isOrder && !fit.has("all") && !before.reply.isEmpty() && !before.hasChanged;
  // The step is sent although the count is 0, so that an "apply" gets an answer and isn't passed
  // over.
  if (!areNamed && context.recording.waitingEdits == 0 && !context.recording.hasSelection &&
      context.isFirst && isOrder)
    return does({.tool = tool});  // It tells that none wait.
  if (!areNamed && !fit.has("all") && !isYes && doWait && context.isFirst && before.hasChanged)
    return Reading{.isComplaint = isAnswer, .takenBack = 1};  // Older edits aren't meant.
  // With nothing to decide, a bare answer still counts as understood and gives an empty Reading. A
  // longer phrase is declined.
  if (!areNamed && (!doWait || isAboutOther)) return isAnswer ? Read(Reading{}) : std::nullopt;
  Read reading = does({.tool = tool}, areNamed ? Thing{.kind = Kind::Edits} : Thing());
  reading->isComplaint = isAnswer;  // "No, throw them away"
  return reading;
}

Read createVersion(const Fit& fit, const Context&) {
  const Words words = wordsOf(fit.text("name"));
  const auto number = numberAt(words, 0);
  // An unquoted name that is a number from end to end is a count: "two" is declined, while "two
  // drafts" has a word left over and becomes a name.
  if (!fit["name"].isQuoted && number && number->length == words.size())
    return std::nullopt;  // "Two versions"
  return does({.tool = "create_composition", .arguments = {{"name", fit.text("name")}}},
              {.kind = Kind::Version});
}

Read duplicate(const Fit& fit, const Context& context) {
  const bool isText =
      context.meant({}).part.value_or(Target()) != Target();  // "Show me the last answer. Copy that."
  // "Copy that" with a selection or a spoken-of part means text and not the version, so it is
  // declined here.
  if (fit.has("it") && (context.recording.hasSelection || isText)) return std::nullopt;
  Step step = {.tool = "duplicate_composition"};
  if (fit.has("name")) step.arguments = {{"name", fit.text("name")}};
  // The duplicate step carries no version and works on the open one. Any other has to be opened
  // first, and the copy then follows as the second step.
  if (!fit.has("version") || fit.text("version") == context.recording.openComposition)
    return does(step, {.kind = Kind::Version});
  return Reading{.steps = {{.tool = "switch_composition", .composition = fit.text("version")}, step}};
}

Read renameVersion(const Fit& fit, const Context& context) {
  if (!fit["name"].isQuoted && fit.text("name").endsWith(u" name"))
    return std::nullopt;  // "Give it a new name"
  const Step step = {.tool = "rename_composition", .arguments = {{"name", fit.text("name")}}};
  // The open version is noted before the steps are built, since the last of them has to lead back
  // to it.
  const QString open = context.recording.openComposition;
  if (!fit.has("version") || fit.text("version") == open) return does(step, {.kind = Kind::Version});
  // Only the open one can be renamed. Afterwards the one is open that was.
  return Reading{.steps = {{.tool = "switch_composition", .composition = fit.text("version")},
                           step,
                           {.tool = "switch_composition", .composition = open}}};
}

// Fills in just the arguments that were spoken; an argument left out isn't set to a default here.
Read openExport(const Fit& fit, const Context& context) {
  Step step = {.tool = "open_export"};
  if (fit.has("format")) step.arguments["audio_format"] = fit.text("format");
  // The pattern lets through "spotify" and "apple" alone, so whatever isn't "apple" is Spotify. A
  // new preset in the pattern needs a case here too.
  if (fit.has("preset"))
    step.arguments["preset"] = fit.text("preset") == u"apple" ? "Apple Podcasts" : "Spotify";
  if (fit.has("rate")) step.arguments["bitrate_kbps"] = int(fit.number("rate", 0));
  // Spoken in kHz, passed on in Hz: 48 becomes 48000.
  if (fit.has("khz")) step.arguments["sample_rate_hz"] = int(1000 * fit.number("khz", 0));
  // The sign is often left out in speech, so "16 LUFS" and "-16 LUFS" both become "-16 LUFS".
  if (fit.has("loudness"))
    step.arguments["loudness"] = QStringLiteral("%1 LUFS").arg(-std::abs(fit.number("loudness", 0)));
  if (fit.has("it") && context.recording.hasSelection) step.arguments["selection"] = true;
  if (fit.has("text")) step.remark = QStringLiteral("For text and subtitles choose “Transcript” there.");
  if (!fit.has("part")) return does(step);
  const bool isAll = fit.thing("part").kind == Kind::It && !context.recording.hasSelection;
  if (isAll) return does(step);  // "Cut the last sentence. Export it."
  const auto part = context.knownPart(fit, "part");
  // Unquoted words behind "export" may be a name for the file and not a passage, so they aren't
  // searched for.
  if (part && part->kind == Target::Kind::Words && !part->isQuoted) return std::nullopt;  // Its name?
  // The default Target means the selection, which is passed as a flag and not as a place.
  if (part && *part != Target())
    step.places = {{"target", *part}};
  else if (part)
    step.arguments["selection"] = true;
  return does(step);
}

// "Start over" can mean steps of very different weight, so nothing is done before the user picks
// one. Each choice carries the request that is sent for it, and "Nothing" carries an empty one.
Read startOver(const Fit&, const Context&) {
  return offers(QStringLiteral("What do you mean?"),
                {{QStringLiteral("Take back the last change"), QStringLiteral("undo")},
                 {QStringLiteral("Discard the edits that wait"), QStringLiteral("discard the edits")},
                 {QStringLiteral("Open the original recording"), QStringLiteral("open the original version")},
                 {QStringLiteral("Nothing"), {}}});
}

}  // namespace

// Pairs sentence patterns with the functions that read them. A name in braces is the slot a
// function asks fit for, as in {way:faster|slower} and fit.text("way"), so a slot must be renamed
// on both sides. Texts behind offers() and asks() are requests themselves and have to stay
// readable by these patterns.
std::vector<RequestRule> editorRequests() {
  return {
      {"isplaying", calls("get_editor_state")},
      {"[may] play [it] [from] [before] [it] (remove|bit|there)", playThere},
      {"play [player|everything]", calls("set_playback", {{"action", "play"}})},
      {"[may] stopplaying [player|speed|it]", calls("set_playback", {{"action", "pause"}})},
      {"[may] {play:play} [it|everything] [{from:in}] ({place}|{thing}) [(in|with) {to:speed} speed]|goto "
       "[in] ({place}|{thing}) [and {play:play} [it]]|(goto|come) there|(goto|{play:play}) [in] "
       "{clock}|{play:start} "
       "in {clock}",
       goTo},
      {"<(play|speed|hear) {way:faster|slower} [may] [it|everything] [{by:amount}] [only] "
       "[player]>|<(play|speed) {to:speed} [speed|as fast] [slower|faster] [set|goto] [everything|it]>|goto "
       "{to:speed} speed [in player]|set player [back] [to] {to:speed} speed",
       setSpeed, 1},

      {"undo {both:both} [of] [step|it]|[no] {both:both} back|[no] undo [step] [too]|[no] undo {back:it} "
       "[too]|[no] ({back:putback} "
       "[it|step]|back)|undo "
       "{nth} "
       "[{count:number}] [step|one]|undo "
       "{count:number} step|undo {count:factor}",
       undo, 1},
      {"undo {deed:move|replace|rename|remove}", undoDeed, 1},
      {"(undo|putback) ({thing}|{part:sentence|bit|word})|(set|move) {thing} (undo|putback)|[no] {kept:keep} "
       "{thing:part}",
       restore, 1},
      {"[no] redo [step|last step]", calls("redo")},
      {"[yes] <{yes:accept} ({edits}|{it}|every|everything) [every]>|[no] <remove {edits} [every]>|[no] "
       "<(reject|scrap) "
       "({edits}|{all:allofit}|{it}|{all:every|everything}) [{all:every}]>|{edits} [is] {yes}|[yes] "
       "{yes:keep} "
       "{all:both|everything}|[yes] {yes:keep} [every] "
       "({edits}|{it})|[yes] {yes:accept|keep} [every|it] {edits:remove|move|replace}",
       decide},
      {"[no] (reject|scrap) it one",  // "That one", of several
       [](const Fit&, const Context& context) {
         // With one edit waiting or none, "that one" leaves no choice to offer, so the rule
         // declines.
         return context.recording.waitingEdits < 2
                    ? std::nullopt
                    : offers(QStringLiteral(
                                 "Several edits wait. You can discard each one in the transcript, or all:"),
                             {{QStringLiteral("Discard all"), QStringLiteral("discard the edits")},
                              {QStringLiteral("Nothing"), {}}});
       }},
      {"{no:no} {yes:keep} {it}", decide, 3},
      {"{answer:accept|yes|reject|nevermind|no}|no {answer:reject}|yes {answer:accept}", decide, 2},
      {"startover|<~ bymistake (remove|gone)>", startOver},

      {"create [create] [empty] version ([.] named {name}|(for|:) {name}|{name:quote})|create {name} version",
       createVersion},
      {"create [create] [empty] version", asks("What shall it be called?", "create a new version called ")},
      {"export [{it}|everything|version] [as] create version [[.] named {name}]|duplicate "
       "[another|new|{nth}] [version|{it}|everything|{version}] [version] [[.] named {name}]",
       duplicate},
      {"rename (version|{version} [version]) (to|as|->) {name}|rename everything [to] {name:quote}|rename "
       "{version} {name:quote} "
       "[instead]|(rename|give) version [name] {name}|version ['s] name (is|shouldbe) {name}",
       renameVersion},
      {"rename version", asks("What shall it be called?", "rename this version to ")},
      {"rename {version}", asks("What shall it be called?", "rename {version} to ")},
      {"export version named {name}",  // "Save this version as Final"
       [](const Fit& fit, const Context&) {
         // The quotes mark the name as one piece when the chosen request is read again.
         // renameVersion, for one, doesn't turn down a quoted name that ends in "name".
         const QString name = u'"' + fit.text("name") + u'"';
         return offers(
             QStringLiteral("What do you mean?"),
             {{QStringLiteral("Rename this version"), QStringLiteral("rename this version to ") + name},
              {QStringLiteral("Copy this version"), QStringLiteral("copy this version and call it ") + name},
              {QStringLiteral("Export a file"), QStringLiteral("export")}});
       }},
      {"remove version", asks("Which one shall go?", "delete the version "), 1},
      {"listversions", calls("list_compositions")},

      {"[may] <export [everything|{it}|version|gain|{text:transcript|subtitles}] [{format:mp3|wav}] [file] "
       "[{rate:number} kbps] [{khz:number} khz] [{preset:spotify|apple} [preset]] [{loudness:lufs}]>|export "
       "[everything|{it}|version] (as|for) {called:name}|export {part} [as "
       "{format:mp3|wav}]|<{format:mp3|wav} [get|export] [everything|it|version] [file] "
       "[{rate:number} [kbps]] [{preset:spotify|apple}]>|<~ (goto|where) export>|<{text:transcript|words} "
       "[in] file [get|iwant]>|<{text:subtitles} [get|create|export] [in] [file] [everything|it|version]>",
       openExport},
      {"[howto] <feedback [give|get] [everything|it|edits] [assistant]>|thereis feedback|feedback {rest}",
       calls("ask_for_feedback")},
  };
}
