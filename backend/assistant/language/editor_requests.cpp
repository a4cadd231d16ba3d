// Requests about the editor: its player, its history, waiting edits, versions, and the export.
#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/requests.h"

namespace {

using Kind = Thing::Kind;
using ReadRequest = std::function<Read(const Fit&, const Context&)>;

ReadRequest calls(const char* tool, const Json& arguments = Json::object()) {
  return [=](const Fit&, const Context&) { return does({.tool = tool, .arguments = arguments}); };
}

Read setSpeed(const Fit& fit, const Context& context);

Read goTo(const Fit& fit, const Context& context) {
  Step step = {.tool = "go_to_words"};
  if (fit.has("play")) step.arguments = {{"play", true}};
  if (fit.has("clock")) {
    const auto when = qint64(fit.number("clock", 0));
    step.places = {{"target", {.kind = Target::Kind::Time, .startMs = when, .endMs = when}}};
    return does(step);
  }
  Thing place = context.meant(fit.has("place") ? fit.thing("place") : fit.thing("thing"));
  if (place.kind == Kind::Level && place.level == Level::Speaker)
    place = {.kind = Kind::Part,
             .part = Target{.kind = Target::Kind::Turns, .speaker = place.speaker, .occurrence = 1}};
  if (place.kind == Kind::Version && !fit.has("play"))
    return does({.tool = "switch_composition", .composition = place.version}, place);
  if (place.kind != Kind::Part) return std::nullopt;
  if (*place.part == Target() && !context.recording.hasSelection && fit.has("play"))
    return does({.tool = "set_playback", .arguments = {{"action", "play"}}});
  const bool isStart = place.side < 0 || place.part->kind == Target::Kind::Everything;
  if (place.part->kind == Target::Kind::Everything)
    place.part = Target{.kind = Target::Kind::Time,
                        .startMs = place.side > 0 ? -1 : 0,
                        .endMs = place.side > 0 ? Target::kToTheEnd : 0};
  else if (place.side != 0 && isStart)
    return std::nullopt;
  step.places = {{"target", *place.part}};
  Read reading = does(step, place);
  if (fit.has("speed")) {
    const Read speed = setSpeed(fit, context);
    if (!speed || speed->steps.isEmpty()) return speed;
    reading->steps = speed->steps + reading->steps;
  }
  return reading;
}

Read setSpeed(const Fit& fit, const Context& context) {
  const Thing speed = {.kind = Kind::Level, .level = Level::Speed};
  if (fit.has("way") && !context.isFirst) return std::nullopt;  // "Replace a with b, a bit slower"
  if (fit.has("way"))
    return moved(speed, fit.text("way") == u"faster" ? Way::Up : Way::Down, nullptr, context);
  if (fit.text("speed") == u"normal")
    return does({.tool = "set_playback_speed", .arguments = {{"speed", 1}}}, speed);
  return moved(speed, Way::To, fit.has("speed") ? &fit["speed"] : nullptr, context);
}

/// "The last two", "three steps"
Read undo(const Fit& fit, const Context&) {
  constexpr double kMost = 20;
  const double count = fit.number("count", 1);
  if (count < 1 || count > kMost) return std::nullopt;
  return Reading{.takenBack = int(count)};
}

Read settle(const char* tool) { return does({.tool = tool}); }

/// "Apply the edits", and "discard them", where some wait
Read settleEdits(const Fit& fit, const Context& context) {
  const bool areNamed = fit.has("edits");
  if (!areNamed && context.recording.waitingEdits == 0) return std::nullopt;
  return settle(fit.has("yes") ? "accept_pending" : "reject_pending");
}

/// "Yes", where edits wait
Read decide(const Fit& fit, const Context& context) {
  if (!context.isFirst) return std::nullopt;  // "Remove the ums. No, don't."
  if (context.recording.waitingEdits == 0 || context.recording.last.offersNothing) return Reading{};
  Read reading = settle(fit.has("yes") ? "accept_pending" : "reject_pending");
  reading->isComplaint = true;  // "No, throw them away"
  return reading;
}

Read createVersion(const Fit& fit, const Context&) {
  if (!fit.has("name"))
    return asks(QStringLiteral("What shall it be called?"),
                QStringLiteral("create a new version called \"%1\"").arg(kBlank));
  return does({.tool = "create_composition", .arguments = {{"name", fit.text("name")}}},
              {.kind = Kind::Version});
}

Read duplicate(const Fit& fit, const Context& context) {
  if (fit.has("it") && context.recording.hasSelection) return std::nullopt;
  Step step = {.tool = "duplicate_composition"};
  if (fit.has("name")) step.arguments = {{"name", fit.text("name")}};
  const QString version = fit.thing("version").version;
  if (fit.has("version") && version.isEmpty()) return std::nullopt;
  if (version.isEmpty() || version == context.recording.openComposition)
    return does(step, {.kind = Kind::Version});
  return Reading{.steps = {{.tool = "switch_composition", .composition = version}, step}};
}

Read renameVersion(const Fit& fit, const Context& context) {
  const Step step = {.tool = "rename_composition", .arguments = {{"name", fit.text("name")}}};
  const QString open = context.recording.openComposition;
  if (!fit.has("version") || fit.text("version") == open) return does(step, {.kind = Kind::Version});
  // Only the open one can be renamed. Afterwards the one is open that was.
  return Reading{.steps = {{.tool = "switch_composition", .composition = fit.text("version")},
                           step,
                           {.tool = "switch_composition", .composition = open}}};
}

Read openExport(const Fit& fit, const Context& context) {
  Step step = {.tool = "open_export"};
  if (fit.has("format")) step.arguments["audio_format"] = fit.text("format");
  if (fit.has("preset"))
    step.arguments["preset"] =
        fit.text("preset") == u"apple" ? QStringLiteral("Apple Podcasts") : QStringLiteral("Spotify");
  if (fit.has("rate")) step.arguments["bitrate_kbps"] = int(fit.number("rate", 0));
  if (fit.has("loudness"))
    step.arguments["loudness"] = QStringLiteral("%1 LUFS").arg(fit.number("loudness", 0));
  if (fit.has("part")) {
    const Thing part = context.meant(fit.thing("part"));
    if (part.kind != Kind::Part) return std::nullopt;
    if (part.part->kind == Target::Kind::Selection && context.recording.hasSelection)
      step.arguments["selection"] = true;
    else if (part.part->kind != Target::Kind::Everything && part.part->kind != Target::Kind::Selection)
      step.places = {{"target", *part.part}};
  }
  return does(step);
}

}  // namespace

std::vector<RequestRule> editorRequests() {
  return {
      {"play [player|everything]", calls("set_playback", {{"action", "play"}})},
      {"stopplaying [player]|pauses", calls("set_playback", {{"action", "pause"}})},
      {"{play:play} [it|everything] [in] ({place:place}|{thing}) [(in|with) {speed} "
       "speed]|(goto|{play:play}) [in] "
       "{clock}|goto ({place:place}|{thing}|{thing:there}) [and {play:play} [it]]",
       goTo},
      {"<(play|speed) {speed:speed} [speed] [slower|faster] [set|goto] [everything|it]>|goto {speed:normal} "
       "speed [in player]|<(play|speed|player) {way:faster|slower} "
       "[everything|it] [little] [{speed}]>|<{way:faster|slower} [it] [little] [still] [and]>",
       setSpeed, 1},

      {"[no] undo [it|step]|undo {nth} [{count:number}] step|undo {count:number} step|undo {count:factor}|go "
       "back {count:number} step",
       undo},
      {"redo [step|last step]|go [one] step onwards", calls("redo")},
      {"<{yes:accept} ({edits}|it|every|everything) [every]>|<reject ({edits}|it|every|everything) "
       "[every]>|{edits} [is] "
       "{yes:yes}",
       settleEdits},
      {"{yes:accept|yes}|reject|nevermind|no", decide, 2},
      {"startover",
       [](const Fit&, const Context&) -> Read {
         return Reading{
             .question = Question{
                 QStringLiteral("What do you mean?"),
                 {{QStringLiteral("Take back the last change"), QStringLiteral("undo")},
                  {QStringLiteral("Discard the edits that wait"), QStringLiteral("discard the edits")},
                  {QStringLiteral("Open the original recording"),
                   QStringLiteral("open the original version")},
                  {QStringLiteral("Nothing"), {}}}}};
       }},

      {"create [create] [empty] version [named {name}|{name:quote}]|create {name} version", createVersion},
      {"duplicate [version|{it}|everything|{version:thing}] [named {name}]|create duplicate [named {name}]",
       duplicate},
      {"rename (version|{version}) (to|as|->) {name}|(rename|give) version [name] {name}|version ['s] name "
       "(is|shouldbe) {name}",
       renameVersion},
      {"rename version",
       [](const Fit&, const Context&) {
         return asks(QStringLiteral("What shall it be called?"),
                     QStringLiteral("rename this version to \"%1\"").arg(kBlank));
       }},
      {"remove version",
       [](const Fit&, const Context& context) {
         return does({.tool = "delete_composition", .composition = context.it.version});
       }},
      {"listversions|howmany version [is|have|got] [somebody]", calls("list_compositions")},

      {"<export [everything|it|version] [{format:mp3|wav}] [file] [{rate:number} kbps] "
       "[{preset:spotify|apple} [preset]] "
       "[{loudness:lufs}]>|<{format:mp3|wav} [get|export] [everything|it|version] [file] [{rate:number} "
       "[kbps]] "
       "[{preset:spotify|apple}]>|export {part} [as {format:mp3|wav}]|<~ (goto|where) export>",
       openExport},
      {"give [you] feedback|feedback", calls("ask_for_feedback")},
  };
}
