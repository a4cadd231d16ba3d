// Questions about the recording and the editor, which change nothing.
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

// Answers both "whatcanyoudo" and a plain greeting, so it has to read well as a first message too.
constexpr char kHelp[] = R"(I edit this recording for you. Ask me in plain words, for instance:
- Remove filler words
- Shorten pauses over 2 seconds
- Delete the last sentence
- Replace "two" with "three"
- Make the first speaker louder
- Set the loudness to -16 LUFS
- Export as MP3

Cuts wait until you apply them, and "undo" takes back what I did.)";

// Searches either for a kind of thing or for given text. The kind is read from "thing", the text
// from "text", and the speaker, if there is one, narrows the search and the target that the answer
// is about.
Read findText(const Fit& fit, const Context& context) {
  const QStringList words = fit.thing("thing").words;  // "Where are the ums?"
  // A thing that stands for no word, or for several, can't be searched for as one text, so this
  // reading is given up and others may match.
  if (fit.has("thing") && words.size() != 1) return std::nullopt;
  Step step = {.tool = "find_text", .arguments = {{"text", words.isEmpty() ? fit.text("text") : words[0]}}};
  if (fit.has("who")) step.speaker = fit.text("who");
  // Comes after the name, so a pronoun takes the speaker of the conversation even if a name was
  // set just before.
  if (fit.has("him")) step.speaker = context.speaker;
  const QString speaker = step.speaker.value_or(QString());
  if (fit.has("thing")) return does(step, fit.thing("thing"));
  return does(step, {.kind = Kind::Part,
                     .part = Target{.kind = Target::Kind::Words,
                                    .text = fit.text("text"),
                                    .isQuoted = fit["text"].isQuoted,
                                    .speaker = speaker}});
}

// The answer is about the speaker's level and not about a place in the text, so it carries a
// speaker but no part.
Read findSpeaker(const Fit& fit, const Context&) {
  return does({.tool = "find_speaker", .speaker = fit.text("who")},
              {.kind = Kind::Level, .speaker = fit.text("who"), .level = Level::Speaker});
}

// Chooses what to read, from the narrowest to the widest: the first or last turn of a speaker, a
// numbered sentence, a named part, or the whole transcript. The order of the checks matters,
// because the later ones would also accept the earlier requests and drop the edge or the number.
Read readLines(const Fit& fit, const Context& context) {
  if (fit.has("edge"))
    return does({.tool = "transcript_lines",
                 .places = {{"target",
                             {.kind = Target::Kind::Turns,
                              .speaker = fit.text("who"),
                              .occurrence = fit.text("edge") == u"start" ? 1 : -1}}}});
  if (!fit.has("part") && !fit.has("who")) return does({.tool = "read_transcript"});
  if (fit.has("nth"))
    return does({.tool = "transcript_lines",
                 .places = {{"target",
                             {.kind = Target::Kind::Sentences,
                              .speaker = fit.text("who"),
                              .occurrence = int(fit.number("nth", 1))}}}});
  // Without a part that can be resolved the target is everything. A speaker alone then turns that
  // into each of that speaker's turns, and a speaker with a part narrows the part.
  Target target = context.meant(fit.thing("part")).part.value_or(Target{.kind = Target::Kind::Everything});
  if (fit.has("who") && !fit.has("part")) target = {.kind = Target::Kind::Turns, .isEvery = true};
  if (fit.has("who")) target.speaker = fit.text("who");
  // Taken before the target is widened below, so that the reading stays about the exact moment or
  // words and not about the sentence around them.
  const Thing about = {.kind = Kind::Part, .part = target};
  const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
  // A moment is a time whose start and end are equal, so it has no length that could be read. It
  // and single words become the sentences near them.
  if (isMoment || target.kind == Target::Kind::Words)  // They are read as whole sentences.
    target = {.kind = Target::Kind::Sentences, .isEvery = true, .near = {target}};
  return does({.tool = target.kind == Target::Kind::Everything ? "read_transcript" : "transcript_lines",
               .places = {{"target", target}}},
              about);
}

// Measures a pause from the editor state, a known part by its segments, and anything else by the
// statistics of the transcript.
Read measure(const Fit& fit, const Context& context) {
  // Returns before the context is asked, so that a bare "how long is it" gives the length of the
  // recording and not of the part that was edited last. With a selection the question goes on to
  // that.
  if (fit.thing("thing") == Thing() && !context.recording.hasSelection)
    return does({.tool = "get_transcript_stats"});  // "How long is it now?", after whatever edit
  const Thing thing = context.meant(fit.thing("thing"));
  // The side tells whether the pause lies before (negative) or after its part, and becomes the
  // name of the argument.
  if (thing.kind == Kind::Pause)
    return does({.tool = "get_editor_state",
                 .places = {{thing.side < 0 ? "before" : "after", *thing.part}},
                 .level = Level::Pause},
                thing);
  const auto part = context.knownPart(fit, "thing");
  return part ? does({.tool = "measure_segments", .places = {{"targets", *part}}}, thing)
              : does({.tool = "get_transcript_stats"});
}

// Levels that are settings, such as a speaker's, are read from the editor state. The master level,
// and things that aren't a level, are measured as loudness, for the known part if there is one.
Read howLoud(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  Step step = {.tool = "get_editor_state", .level = thing.level};
  if (thing.level == Level::Speaker) step.speaker = thing.speaker;
  if (thing.kind == Kind::Level && thing.level != Level::Master) {
    Read reading = does(step, thing);
    // A second step is added only if both things have the same kind of level. It is a copy of the
    // first with the other speaker, so the two values can be compared.
    if (const Thing other = fit.thing("other"); other.level == thing.level) {  // "Is Ann louder than Bob?"
      step.speaker = other.speaker;
      reading->steps << step;
    }
    return reading;
  }
  // Starts afresh, because the step built above holds a level and maybe a speaker that don't
  // belong to a measurement.
  step = {.tool = "measure_loudness"};
  if (const auto part = context.knownPart(fit, "thing")) step.places = {{"target", *part}};
  return does(step, {.kind = Kind::Level, .level = Level::Master});
}

// Tells how long the recording would be with shorter pauses, without changing it. "Half" wins over
// a percentage, and that over a target length.
Read savedTime(const Fit& fit, const Context&) {
  // A question that names neither a limit nor a saving has nothing to preview, so it gets the
  // statistics.
  if (!fit.has("over") && !fit.has("saved")) return does({.tool = "get_transcript_stats"});
  // Pauses over one second are meant unless a limit is given. With no amount either, the target
  // length is 0: "how long without pauses over 2 seconds" previews longer_than_ms 2000 and
  // target_duration_ms 0.
  const double over = fit.number("over", 1000);
  Json arguments = {{"longer_than_ms", qint64(over)}};
  if (fit.has("half"))
    arguments["shorten_by_percent"] = 50;
  else if (fit.has("by"))
    arguments["shorten_by_percent"] = int(fit.number("by", 50));
  else
    arguments["target_duration_ms"] = qint64(fit.number("to", 0));
  return does({.tool = "preview_shorten_pauses", .arguments = arguments},
              {.kind = Kind::Pauses, .over = over});
}

/// Behind a request it belongs to that: "... and what Bob answers".
ReadRequest ifFirst(const ReadRequest& read) {
  // The reader is captured by value, so the returned function can outlive the argument it was made
  // from.
  return [=](const Fit& fit, const Context& context) {
    return context.isFirst ? read(fit, context) : std::nullopt;
  };
}

}  // namespace

// Each rule joins patterns with the function that reads them. The names in braces are the keys
// which that function looks up, so renaming a slot here without changing its reader makes the slot
// look absent.
std::vector<RequestRule> questions() {
  return {
      {"(find|thereis|where|did somebody) {thing:kindthing} [in it]|howmany {thing:kindthing} is there|find "
       "[every] [mention] [of] {text:said}|find [where] {who} mention {text:said}|(where|howoften|did) [did] "
       "(somebody|{who}) mention {text:said}|(where|howoften) is [word] {text:said} mention|who mention "
       "{text:said}|(where|howoften) did {text:said} mention|is {text:said} (in it|there|in there)",
       findText},
      {"where [did|is] {who} [talk]|did {who} talk|find {who}", findSpeaker},
      {"what [is] [said] [at|in] {part}|what [did] (somebody|{who}) (say|mention) [in|at|about] {part}|what "
       "did {who} say in {edge:start|end}|what [is] {nth} [bit|sentence|word] [that] {who} say",
       ifFirst(readLines), 1},
      {"read [{part}]|is {part} (in it|there|in there|in|gone)|read what {who} say about {part}|read what "
       "{who} say in {edge:start|end}|<~ (read|find|goto) transcript>|where did {part} (start|begin)|who "
       "(say|mention|talk|is) {part:it}|who [is] talk {part}|what is everything about",
       readLines, 1},
      {"howlong [is] [{thing}|version]|howlong did {thing} (last|take)|howlong did "
       "({who}|every|somebody|everyone) [person|speaker] talk|<~ howlong [everything]>|<~ howmany "
       "(words|word|speakers|everyone|sentence|sentences) [{who}] [talk|say|mention]>|<~ (howlong|howmany) "
       "[did] {who} [talk]>|<~ who (is|talk) [most]>|what speaker talk [the] (most|least)|<~ (talk|say) "
       "(more|most|less|least) [{who}] [{other:who}]>|who talk (more|most|less|least) [{who} or "
       "{other:who}]|<~ (numbers|word count|what speakers)>",
       measure},
      {"howloud [is] [{thing}]|<~ (who|what) is (raise|lower|loud|quietish) [{who}] [or {other:who}]>|what "
       "is gain of {thing}|what gain is {thing} [set] [to|at]|what [is] {thing:control} [at|now|set] [to]|<~ "
       "howloud [everything]>|is {thing} "
       "(raise|lower|loud|quietish) than {other:thing}",
       howLoud},
      {"(howmany|what|find) pauses [is] [there] [over {over:time}]|<~ (howlong|howmany|much) "
       "{saved:save|shorter|time} [if] [without|shorten|remove|{half:halve}] [no|every] (pause|pauses) [over "
       "{over:time}] [is|become] [atmost|under|to] [{to:time}] [by {by:percent}]>",
       savedTime, 1},
      {"<~ (what|which) {who} [say|mention|talk]>", ifFirst(readLines), 3},
      {"(what|which|who|where) [did|is] [{who}] {text:content}",  // "Who repaired the van" may be what is
                                                                  // said.
       ifFirst([](const Fit& fit, const Context& context) {
         // The pattern here takes any text at all, so the search is kept but what it is about is
         // cleared. A later "it" then doesn't point to words that were only guessed.
         Read found = findText(fit, context);
         if (found) found->about = {};
         return found;
       }),
       4},
      {"is (velmor|spatial|autolevel|wordcorrection|repairplosives|breathreduction) (on|off)|<~ [howmany] "
       "(edits|anything) (waiting|pending)>|what [is] (waiting|pending) [for {why}]",
       calls("get_editor_state")},

      {"[find|read] what [did] (somebody|you) [did] [just] (do|replace|step|did|remove|gone) "
       "[to]|whatwasdone",
       [](const Fit&, const Context& context) -> Read {
         // Repeats the last reply as the text of a reading without steps. Before the first reply
         // there is nothing to repeat, and the rule doesn't match.
         const QString& reply = context.recording.last.reply;
         return reply.isEmpty() ? std::nullopt : Read(Reading{.refusal = reply});
       }},
      {"whatcanyoudo", says(kHelp)},
      {"what [is] composition", says("A composition is a version of the recording, with edits of its own. "
                                     "\"Original\" stays as it was recorded.")},
      {"what [did|is] (accept|reject|edits) mean", says("Cuts and corrections wait for your review. “Apply” "
                                                        "keeps them, and “discard” brings back what was "
                                                        "there.")},
      {"what [did|is] (velmor|enhance) [automatically] [mean]",
       says("VELMOR makes voices fuller and clearer. Say \"Enhance the voices\" to turn it on, and \"VELMOR "
            "off\" to turn it off.")},
      {"what [is] lufs", says("LUFS tell how loud a recording is to the ear. Podcasts usually have -16 LUFS. "
                              "\"How loud is it?\" measures yours.")},
      {"[set|is] {who} [is] (host|guest|hosts|guests) [not (host|guest)]|[who|what] is (host|guest)",
       says("Who hosts an episode is set on its page, under “Host & Guests”.")},
      {"thankyou", says("You're welcome."), 5},
      {"(hi|hello|hey)", says(kHelp), 3},
      {"thereis [big] pauses [in it]", savedTime, 5},
      {"issaved", says("Every edit is kept by itself, so there is nothing to save. It is there again when "
                       "you open the recording. For a file to share, say \"Export as MP3\".")},
      {"[howto] [iwant] <(insert|create|get|move|fade) music [{place}]>|(iwant|can i (insert|create)) music "
       "[{place}]|fade (it|music|everything) [{place}]|<~ (fade|duck) [music]>|<(shorten|faster) "
       "music>|music [is] toomuch big",
       says("I can't add, move, shorten or fade music. “Import Background Music” adds a file, among the "
            "tools for "
            "repair, and I can turn it up or down.")},
      {"(translate|summarize|summarise|transcribe) [everything|it|this] [to|into] [{language:name}]",
       says("I can't do that. I can edit this recording, and open its export.")},
  };
}
