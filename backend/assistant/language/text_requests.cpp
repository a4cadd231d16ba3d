// Requests about words that are wrong, and about who speaks.
#include "backend/assistant/language/requests.h"
#include "backend/assistant/language/spelling.h"

namespace {

using Kind = Thing::Kind;

/// A replacement in some of the places where its old text is said
Step onlyAt(Step step, Target words) {
  for (const char* const chosen : {"occurrence", "replace_all"}) step.arguments.erase(chosen);
  words.isEvery = words.occurrence == 0;
  step.places = {{"within", words}};
  return step;
}

/// What stands there now. Of several places all are meant, unless one is named.
Read replace(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("old"));
  const QString changed = fit.text("new");
  if (thing.kind != Kind::Part || changed.isEmpty()) return std::nullopt;
  Target old = *thing.part;
  if (!old.isQuoted) old.text = withoutArticle(old.text);
  // "The episode should be 30 seconds" isn't about that word.
  const bool isName = old.isQuoted || (!old.text.isEmpty() && !old.text[0].isLower());
  const bool isSpeaker = std::ranges::any_of(context.recording.speakers, [&](const QString& name) {
    return plainText(name).startsWith(plainText(old.text).section(u' ', 0, 0));
  });
  if (fit.has("told") && old.kind == Target::Kind::Words && (!isName || (isSpeaker && !old.isQuoted)))
    return std::nullopt;
  const bool isSelection = old.kind == Target::Kind::Selection;
  if (isSelection && context.recording.speakers.contains(changed))
    return std::nullopt;  // Perhaps the speaker is wrong.
  if (!isSelection && old.kind != Target::Kind::Words) return std::nullopt;
  const QString asked = isSelection ? QStringLiteral("this") : u'"' + old.text + u'"';
  // Without quotation marks nobody knows for sure where a longer text ends.
  const qsizetype longer = changed.count(u' ') - old.text.count(u' ');
  if (!fit["new"].isQuoted && (isSelection ? changed.contains(u' ') : longer > 1))
    return Reading{
        .question =
            Question{QStringLiteral("What exactly shall it say there?"),
                     {{u'“' + changed + u'”', QStringLiteral("replace %1 with \"%2\"").arg(asked, changed)}},
                     QStringLiteral("replace %1 with \"%2\"").arg(asked, QString(kBlank))}};
  const bool isHeard = fit.has("voice") && !fit.has("textonly");
  Step step = {.tool = isHeard ? "replace_with_voice" : "replace_text",
               .arguments = {{"replacement_text", changed}}};
  if (isSelection) {
    step.places = {{"within", old}};
    return does(step, thing);
  }
  step.arguments["target_text"] = old.text;
  if (old.occurrence != 0) step.arguments.update({{"occurrence", old.occurrence}, {"replace_all", false}});
  if (fit.has("in")) old.near = {fit.thing("in").part.value_or(Target())};
  if (fit.has("who")) old.speaker = fit.text("who");
  if (!old.speaker.isEmpty() || old.beside != 0)
    step = onlyAt(step, old);
  else if (!old.near.isEmpty())
    step.places = {{"within", old.near[0]}};
  return does(step, {.kind = Kind::Part,
                     .part = Target{.kind = Target::Kind::Words, .text = changed, .isQuoted = true}});
}

Read renameSpeaker(const Fit& fit, const Context& context) {
  const QString who = fit.has("who") ? fit.text("who") : context.speaker,
                name = fit.text(fit.has("changed") ? "changed"
                                : fit.has("named") ? "named"
                                                   : "name");
  if (fit.has("named") && !fit["named"].isQuoted && name[0].isLower())
    return std::nullopt;  // "... is misspelled"
  // "Change speaker 3 to mono"
  if (who.isEmpty() || (fit.has("changed") && !fit["changed"].isQuoted && name[0].isLower()))
    return std::nullopt;
  for (const QString& other : context.recording.speakers)  // "Call Ann Host and Bob Guest"
    if (other != who && plainText(name).contains(plainText(other).section(u' ', 0, 0))) return std::nullopt;
  const bool isUnnamed = who.startsWith(QStringLiteral("Speaker "));
  if ((fit.has("told") && !isUnnamed) || name.contains(u'\'')) return std::nullopt;  // "Bob is calm"
  // "Speaker 3 is deaf"
  if (fit.has("told") && !fit["name"].isQuoted && (name[0].isLower() || isDescribing(name.toLower())))
    return Reading{
        .question = Question{QStringLiteral("Shall I call %1 “%2”?").arg(who, name),
                             {{QStringLiteral("Yes"), QStringLiteral("rename %1 to \"%2\"").arg(who, name)},
                              {QStringLiteral("No"), {}}}}};
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = who},
              {.kind = Kind::Level, .speaker = who, .level = Level::Speaker});
}

/// "Call it Final": what was spoken of
Read nameIt(const Fit& fit, const Context& context) {
  const Thing it = context.meant({});
  const bool isNothing =
      fit.has("renamed") && it.kind == Kind::Part && *it.part == Target() && !context.recording.hasSelection;
  if (it.kind == Kind::Version || isNothing)
    return does({.tool = "rename_composition", .arguments = {{"name", fit.text("name")}}}, it);
  if (it.level != Level::Speaker) return std::nullopt;
  return does(
      {.tool = "rename_speaker", .arguments = {{"new_speaker", fit.text("name")}}, .speaker = it.speaker},
      it);
}

/// Who says it: the words were given to somebody else.
Read setSpeaker(const Fit& fit, const Context& context) {
  if (fit.has("that") && context.isBegun) return std::nullopt;  // "He says “patience”. That's Ann."
  const Thing thing = context.meant(fit.thing("part"));
  const bool isTold = fit.has("told") && !thing.part.value_or(Target()).isQuoted;  // "He said brick!"
  if (thing.kind != Kind::Part || thing.part->kind == Target::Kind::Everything || isTold) return std::nullopt;
  return does({.tool = "set_speaker", .places = {{"target", *thing.part}}, .speaker = fit.text("who")},
              thing);
}

}  // namespace

std::vector<RequestRule> textRequests() {
  return {
      {"replace {old:part} into {new:written} [in {in:part}|{in:it}] [every] "
       "[{voice:voice}|{textonly:textonly}]|{old:part} "
       "{told:shouldbe} {new:written} [every] [{voice:voice}|{textonly:textonly}]|{old:part} -> "
       "{new:written}|[it] (say|shouldbe|it's|its) "
       "{new:written} instead {old:part}|(set|insert|i said) {new:quote} instead {old:part}|not {old:part} "
       "but "
       "{new:written}|use {new:written} (where|every) [somebody] (say|mention) {old:part}",
       replace},
      {"{old:part} intothat {new:written}",
       [](const Fit& fit, const Context& context) -> Read {  // "Change Lisbon to Porto and crumb to crust"
         return !context.steps.isEmpty() && context.steps.last().is("replace_text") ? replace(fit, context)
                                                                                    : std::nullopt;
       }},
      {"{voice:revoice} {old:part} (as|into) {new:written}|(set|let) {who} ['s] [gain] {voice:say} "
       "{new:written} instead "
       "{old:part}|(set|let) {old:part} {voice:say} {new:written}",
       replace},

      {"rename {who} [to|as] {name:name} [instead]|[rename|replace|set] {who} ['s] name (to|shouldbe) "
       "{name:name}|give {who} name {name:name}|{who} -> {name:name}|{who} "
       "(is|shouldbe|should be) called {name:name}|rename [name] [of] {who} to {name:name}|replace [name] "
       "[of] {who} to {changed:name}",
       renameSpeaker},
      {"rename {who}",
       [](const Fit& fit, const Context&) {
         return asks(QStringLiteral("What is the right name?"),
                     QStringLiteral("rename %1 to \"%2\"").arg(fit.text("who"), QString(kBlank)));
       }},
      {"replace {old:quote}",
       [](const Fit& fit, const Context&) {
         return asks(QStringLiteral("What shall it say instead?"),
                     QStringLiteral("replace \"%1\" with \"%2\"").arg(fit.text("old"), QString(kBlank)));
       }},
      {"{renamed:rename} it to {name}|call it {name} [instead]", nameIt},
      {"{who} {told:is} {name:name}|{who} 's name is {named:name}", renameSpeaker, 1},

      {"{part} is {who} [talk]|{that:it's|that's} {who} [talk]|{part} is (said|spoken) by {who}|{part} "
       "belongs to {who}|(set|replace) speaker of {part} to "
       "{who}|assign {part} to {who}|{part} should be assigned to {who}|{who} {told:uttered} {part}",
       setSpeaker},
  };
}
