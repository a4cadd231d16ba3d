// Questions about the recording and the editor, which change nothing.
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;

Read findText(const Fit& fit, const Context& context) {
  Step step = {.tool = "find_text", .arguments = {{"text", fit.text("text")}}};
  if (fit.has("who")) step.speaker = fit.text("who");
  if (fit.has("him")) step.speaker = context.speaker;
  return does(step,
              {.kind = Kind::Part, .part = Target{.kind = Target::Kind::Words, .text = fit.text("text")}});
}

Read findSpeaker(const Fit& fit, const Context&) {
  return does({.tool = "find_speaker", .speaker = fit.text("who")},
              {.kind = Kind::Level, .speaker = fit.text("who"), .level = Level::Speaker});
}

Read readLines(const Fit& fit, const Context& context) {
  if (fit.has("edge"))
    return does({.tool = "transcript_lines",
                 .places = {{"target",
                             {.kind = Target::Kind::Turns,
                              .speaker = fit.text("who"),
                              .occurrence = fit.text("edge") == u"start" ? 1 : -1}}}});
  if (!fit.has("part") && !fit.has("who")) return does({.tool = "read_transcript"});
  Target target = context.meant(fit.thing("part")).part.value_or(Target{.kind = Target::Kind::Everything});
  if (fit.has("who") && !fit.has("part")) target = {.kind = Target::Kind::Turns, .isEvery = true};
  if (fit.has("who")) target.speaker = fit.text("who");
  const Thing about = {.kind = Kind::Part, .part = target};
  const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
  if (isMoment || target.kind == Target::Kind::Words)  // They are read as whole sentences.
    target = {.kind = Target::Kind::Sentences, .isEvery = true, .near = {target}};
  return does({.tool = target.kind == Target::Kind::Everything ? "read_transcript" : "transcript_lines",
               .places = {{"target", target}}},
              about);
}

Read measure(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  if (thing.kind == Kind::Pause)
    return does({.tool = "get_editor_state",
                 .places = {{thing.side < 0 ? "before" : "after", *thing.part}},
                 .level = Level::Pause},
                thing);
  const bool isPart = thing.kind == Kind::Part && thing.part->kind != Target::Kind::Everything &&
                      (thing.part->kind != Target::Kind::Selection || context.recording.hasSelection);
  if (!isPart) return does({.tool = "get_transcript_stats"});
  return does({.tool = "measure_segments", .places = {{"targets", *thing.part}}}, thing);
}

Read howLoud(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("thing"));
  if (thing.kind == Kind::Level && thing.level != Level::Master) {
    Step step = {.tool = "get_editor_state", .level = thing.level};
    if (thing.level == Level::Speaker) step.speaker = thing.speaker;
    return does(step, thing);
  }
  Step step = {.tool = "measure_loudness"};
  if (thing.kind == Kind::Part && thing.part->kind != Target::Kind::Everything &&
      (thing.part->kind != Target::Kind::Selection || context.recording.hasSelection))
    step.places = {{"target", *thing.part}};
  return does(step, {.kind = Kind::Level, .level = Level::Master});
}

Read savedTime(const Fit& fit, const Context&) {
  if (!fit.has("over") && !fit.has("saved")) return does({.tool = "get_transcript_stats"});
  const double over = fit.number("over", 1000);
  Json arguments = {{"longer_than_ms", qint64(over)}};
  if (fit.has("by"))
    arguments["shorten_by_percent"] = fit.number("by", 50);
  else
    arguments["target_duration_ms"] = qint64(fit.number("to", 0));
  return does({.tool = "preview_shorten_pauses", .arguments = arguments},
              {.kind = Kind::Pauses, .over = over});
}

std::function<Read(const Fit&, const Context&)> calls(const char* tool) {
  return [=](const Fit&, const Context&) { return does({.tool = tool}); };
}
std::function<Read(const Fit&, const Context&)> says(const char* text) {
  return [=](const Fit&, const Context&) { return refuses(text); };
}

}  // namespace

std::vector<RequestRule> questions() {
  return {
      {"find [every] [mention] [of] {text:said}|find [where] {who} mention {text:said}|(where|howoften|did) "
       "[did] (somebody|{who}) mention "
       "{text:said}|(where|howoften) "
       "is [word] {text:said} mention|who mention {text:said}|(where|howoften) did {text:said} mention|is "
       "{text:said} (in it|there|in there)",
       findText},
      {"where [did|is] {who} [talk]|did {who} talk|find {who}", findSpeaker},
      {"read [{part}]|what did {who} say|what is in {part}|what is [said] [at|in] {part}|what [did] "
       "(somebody|{who}) "
       "(say|mention) [in|at|about] {part}|what did "
       "{who} say in {edge:start|end}|read what {who} say in {edge:start|end}|<~ (read|find|goto) "
       "transcript>|where did {part} (start|begin)",
       readLines, 1},
      {"howlong [is] [{thing}]|howlong did ({who}|every|somebody|everyone) [person|speaker] talk|<~ howlong "
       "{who} talk>|howlong did {thing} "
       "(last|take)|<~ howlong [everything]>|<~ howmany (words|word|speakers|everyone|sentence|sentences) "
       "[{who}] [talk|say|mention]>|<~ who (is|talk) [most]>|<~ "
       "numbers>|<~ word count>|<~ (talk|say) (more|most|less|least)>|who talk (more|most|less|least) [{who} "
       "or {other:who}]|<~ what speakers named>",
       measure},
      {"howloud [is] [{thing}]|what [is] {thing:control} [at|now|set] [to]|what is gain of {thing}|<~ "
       "howloud "
       "[everything]>",
       howLoud},
      {"howmany pauses [is] [there] [over {over:time}]|<~ (howlong|howmany|much) {saved:save|shorter|time} "
       "[if] [without|shorten] pauses "
       "[over {over:time}] [to {to:time}] [by {by:percent}]>",
       savedTime, 1},
      {"is (velmor|spatial|autolevel|wordcorrection|repairplosives|breathreduction) (on|off)|<~ [howmany] "
       "edits "
       "(waiting|pending)>",
       calls("get_editor_state")},

      {"what did you [just] (do|change)|what have you done",
       [](const Fit&, const Context& context) -> Read {
         if (context.recording.last.reply.isEmpty()) return std::nullopt;
         return Reading{.refusal = context.recording.last.reply};
       }},
      {"whatcanyoudo", says("I edit this recording for you. Ask me in plain words, for instance:\n- Remove "
                            "filler words\n- Shorten pauses "
                            "over 2 seconds\n- Delete the last sentence\n- Replace \"two\" with \"three\"\n- "
                            "Make the first speaker "
                            "louder\n- Set the loudness to -16 LUFS\n- Export as MP3\n\nCuts wait until you "
                            "apply them, and \"undo\" "
                            "takes back what I did.")},
      {"issaved", says("Every edit is kept by itself, so there is nothing to save. It is there again when "
                       "you open the recording. "
                       "For a file to share, say \"Export as MP3\".")},
      {"(translate|summarize|summarise|transcribe) [everything|it|this] [to|into] [{language:name}]",
       says("I can't do that. I can edit this recording, and open its export.")},
  };
}
