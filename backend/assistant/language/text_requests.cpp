// Requests about words that are wrong, and about who speaks.
#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/requests.h"
#include "backend/assistant/language/spelling.h"

namespace {

using Kind = Thing::Kind;

/// "Speaker 3", and nobody's name
bool isUnnamed(const QString& who) { return who.startsWith(u"Speaker "); }

/// A replacement in some of the places where its old text is said
Step onlyAt(Step step, Target words) {
  // From here on the place tells which occurrence is meant, so both arguments go. An occurrence of
  // 0 becomes every place; with 2, isEvery is false and the number in the target decides.
  for (const char* const chosen : {"occurrence", "replace_all"}) step.arguments.erase(chosen);
  words.isEvery = words.occurrence == 0;
  step.places = {{"within", words}};
  return step;
}

/// Without quotation marks nobody knows for sure what a text is.
Read askForText(const Target& old, const QString& text) {
  const bool isSelection = old.kind == Target::Kind::Selection;
  // The new text is filled in last: once %1 is replaced, %2 is the lowest marker left, so
  // request.arg(text) below reaches it. The result has quotation marks around the new text, so
  // choosing it settles where that text begins and ends.
  const QString request = QStringLiteral("replace %1 with \"%2\"")
                              .arg(isSelection ? QStringLiteral("this") : u'"' + old.text + u'"');
  const QString what = isSelection ? QStringLiteral("what is selected") : u'“' + old.text + u'”';
  return offers(QStringLiteral("Shall it say this instead of %1? If not, use quotation marks.").arg(what),
                {{u'“' + text + u'”', request.arg(text)}, {QStringLiteral("No"), {}}});
}

/// "Replace this with I can imagine that. Were you afraid?"
Read replaceWithRest(const Fit& fit, const Context& context) {
  const auto old = context.knownPart(fit, "old");
  // The old part has to be beyond doubt, either the plain default target or words in quotation
  // marks, since the rest of the sentence is taken whole as the new text. Quotation marks in that
  // rest mean that the user has already marked a text, and this reading gives way.
  const bool isClear = old && (*old == Target() || (old->kind == Target::Kind::Words && old->isQuoted));
  return isClear && !fit["rest"].isQuoted && !fit.text("rest").contains(u'"')
             ? askForText(*old, fit.text("rest"))
             : std::nullopt;
}

/// What stands there now. Of several places all are meant, unless one is named.
Read replace(const Fit& fit, const Context& context) {
  const Thing thing = context.meant(fit.thing("old"));
  const QString changed = fit.text("new");
  const auto isSpeaker = [&](const QString& text) {
    // Compares first words only, and by their beginning: "Ann Miller" counts as a speaker where
    // the recording has "Ann Lee", and so does "Ann" where it has "Anna".
    return std::ranges::any_of(context.recording.speakers, [&](const QString& name) {
      return plainText(name).startsWith(plainText(text).section(u' ', 0, 0));
    });
  };
  if (thing.kind != Kind::Part || changed.isEmpty()) return std::nullopt;
  Target old = *thing.part;
  const bool isWhole =  // "The school -> our school", but "replace the starter with culture"
      fit.has("arrow") || withoutArticle(changed) != changed || changed[0].isUpper();
  // For "replace the starter with culture" only "starter" is sought, so the article in the
  // transcript stays. Where the new text brings its own article or starts with a capital, the old
  // article is replaced along with the rest. Quoted text is never shortened.
  if (!old.isQuoted && !isWhole && isArticle(old.text.section(u' ', 0, 0)))
    old.text = withoutArticle(old.text);
  const bool isSelection = old.kind == Target::Kind::Selection;
  // For a selection, an unquoted speaker's name tells who is talking and isn't a new text.
  // Everything else that gets replaced must be words.
  if (isSelection ? !fit["new"].isQuoted && isSpeaker(changed) : old.kind != Target::Kind::Words)
    return std::nullopt;
  // "The episode should be 30 seconds" isn't about that word.
  const bool isName =
      fit["new"].isQuoted ||
      (!old.text.isEmpty() && !old.text[0].isLower() && !isSpeaker(old.text) && fit.text("told") != u"is") ||
      (fit.text("told") == u"set" && changed[0].isUpper() &&
       !changed.contains(u' '));  // "Write Foster instead of faster"
  // Sentences such as "x should be y" may be remarks about the recording. They count as a
  // correction without further checks only if the old text is quoted or selected, or if isName
  // found a sign of a literal text.
  if (fit.has("told") && !isSelection && !old.isQuoted && !isName) {
    const QStringList words = changed.split(u' ');
    const auto isOther = [](const QString& word) { return !word[0].isDigit() && meaningsOf(word).isEmpty(); };
    // At least one word must have no meaning for requests and not begin with a digit, and the
    // others may only be small words. "30 seconds" fails, as "30" begins with a digit and
    // "seconds" is neither small nor free of meaning if the lexicon has it.
    const bool isText =  // "Diary of Samuel", but not "in the middle"
        std::ranges::any_of(words, isOther) &&
        std::ranges::all_of(words, [&](const QString& word) { return isSmall(word) || isOther(word); });
    const bool isTelling = isSmall(old.text.section(u' ', 0, 0));  // "It wrote norm, that should be Nora"
    // Of the doubtful sentences only those with "should be" lead to a question; "is" and the
    // others are left to mean something else.
    if (!isText || isTelling || fit.text("told") != u"shouldbe") return std::nullopt;
    return askForText(old, changed);  // "Hani should be honey"
  }
  // Counts how many more words the new text has. "We start with brad" to "bread" gives 0 - 3 = -3,
  // which is below -2 and leads to a question; "faster" to "much more quickly" gives 2, which is
  // above 1 and does so too. A selection has no such measure, so any unquoted text of several
  // words is asked about.
  const qsizetype longer =
      changed.count(u' ') - old.text.count(u' ');  // Or "“We start with brad” should be bread"
  if (!fit["new"].isQuoted && (isSelection ? changed.contains(u' ') : longer > 1 || longer < -2))
    return askForText(old, changed);
  // "Text only" wins over a wish for the voice if both are said.
  const bool isHeard = fit.has("voice") && !fit.has("textonly");
  Step step = {.tool = isHeard ? "replace_with_voice" : "replace_text",
               .arguments = {{"replacement_text", changed}}};
  // A selection is a place and not a text to look for, so this step gets no target_text, and the
  // occurrence, neighbourhood and speaker below don't apply.
  if (isSelection) {
    step.places = {{"within", old}};
    return does(step, thing);
  }
  step.arguments["target_text"] = old.text;
  if (fit.has("nth")) old.occurrence = int(fit.number("nth", 1));
  // Without a number both arguments stay out. With one, replace_all is switched off so that "the
  // second" doesn't change the others.
  if (old.occurrence != 0) step.arguments.update({{"occurrence", old.occurrence}, {"replace_all", false}});
  if (fit.has("in")) old.near = {fit.thing("in").part.value_or(Target())};
  if (fit.has("who")) old.speaker = fit.text("who");
  // A speaker or a neighbouring position can be told only by a target, so onlyAt moves everything
  // into the place, including an occurrence that was just put into the arguments. A surrounding
  // part alone becomes the place itself, and the occurrence stays an argument.
  if (!old.speaker.isEmpty() || old.beside != 0)
    step = onlyAt(step, old);
  else if (!old.near.isEmpty())
    step.places = {{"within", old.near[0]}};
  // The new words are what a following "it" refers to, since the old ones are gone from there.
  return does(step, {.kind = Kind::Part,
                     .part = Target{.kind = Target::Kind::Words, .text = changed, .isQuoted = true}});
}

Read capitalise(const Fit& fit, const Context& context) {
  const auto part = context.part(fit, "old");
  if (!part || part->text.isEmpty()) return std::nullopt;
  const QString text = withoutArticle(part->text),
                changed = fit.has("letter") ? text.left(1).toUpper() + text.mid(1) : text.toUpper();
  // Passing the text as quoted keeps replace from taking it for a remark or asking about it. With
  // {letter}, "iphone" becomes "Iphone", otherwise "IPHONE".
  return replace(fit.with(QStringLiteral("new"), {.text = changed, .isQuoted = true}), context);
}

/// Two voices of one person have one name.
Read merge(const QString& who, const QString& other) {
  // The order matters: who gives up its name and other keeps it.
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", other}}, .speaker = who},
              {.kind = Kind::Level, .speaker = who, .level = Level::Speaker});
}

/// "joe miller" as "Joe Miller": whoever types everything small doesn't want that to be shown.
QString asName(QString name) {
  // One capital anywhere shows that case was typed on purpose, so "joe Miller" stays as it is.
  const bool isSmall = name == name.toLower();
  for (qsizetype at = 0; isSmall && at < name.size(); ++at)
    if (at == 0 || name[at - 1] == u' ') name[at] = name[at].toUpper();
  return name;
}

Read renameSpeaker(const Fit& fit, const Context& context) {
  // Without a name in the request, the speaker from the context is meant; if that is empty too,
  // the checks below refuse.
  const QString who = fit.has("who") ? fit.text("who") : context.speaker;
  const bool isQuoted = fit["name"].isQuoted;
  const QString name = isQuoted ? fit.text("name") : asName(fit.text("name"));
  // An unnamed voice that gets the name of somebody already there is joined with them, under their
  // full name: "rename speaker 2 to ann" gives "Ann Lee" if she is in the recording. This comes
  // before the checks below, which would otherwise refuse a name that contains another speaker's.
  for (const QString& other : context.recording.speakers)
    if (isUnnamed(who) && other != who &&
        (plainText(other) == plainText(name) || plainText(other).section(u' ', 0, 0) == plainText(name)))
      return merge(who, other);
  // Looks at the name as it was typed, because asName may have given it capitals by now.
  const bool isLower = !isQuoted && fit.text("name")[0].isLower(),
             isOther =  // "Call Ann Host and Bob Guest"
             std::ranges::any_of(context.recording.speakers, [&](const QString& other) {
               return other != who && plainText(name).contains(plainText(other).section(u' ', 0, 0));
             });
  // "The name Ann is wrong", "change speaker 3 to mono", "Bob is calm"
  if (who.isEmpty() || (!isQuoted && isSmall(fit.text("name").section(u' ', 0, 0))) || isOther ||
      name.contains(u'\'') || (fit.has("changed") && isLower) || (fit.has("told") && !isUnnamed(who)))
    return std::nullopt;
  // Only unnamed speakers get this far with {told}. A small first letter is doubtful unless a
  // second person is named in the same sentence, and a describing word is doubtful in any case.
  // Saying yes sends the name in quotation marks, which doesn't lead back to this question.
  if (fit.has("told") && !isQuoted &&
      ((isLower && !fit.has("second")) || isDescribing(name.toLower())))  // "Speaker 3 is deaf"
    return offers(QStringLiteral("Shall I call %1 “%2”?").arg(who, name),
                  {{QStringLiteral("Yes"), QStringLiteral("rename %1 to \"%2\"").arg(who, name)},
                   {QStringLiteral("No"), {}}});
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = who},
              {.kind = Kind::Level, .speaker = who, .level = Level::Speaker});
}

/// "Call speaker 1 Ann and speaker 2 Bob"
Read renameBoth(const Fit& fit, const Context& context) {
  // Both halves go through renameSpeaker, the second with {other} and {second} put in place of
  // {who} and {name}. {second} is there in both runs, so names typed in small letters are accepted
  // without a question.
  const Read one = renameSpeaker(fit, context),
             other = renameSpeaker(
                 fit.with(QStringLiteral("who"), fit["other"]).with(QStringLiteral("name"), fit["second"]),
                 context);
  // Both or neither: if one half can't be read or has no steps to take, the other isn't carried
  // out alone.
  if (!one || !other || one->steps.isEmpty() || other->steps.isEmpty()) return std::nullopt;
  return Reading{.steps = one->steps + other->steps, .about = other->about};
}

/// "The guest is called Tom": who that is must be told.
Read nameSomebody(const Fit& fit, const Context& context) {
  const QString name = fit.text("name");
  // "The person is late" has neither a capital nor quotation marks and names nobody.
  if (!fit["name"].isQuoted && !name[0].isUpper()) return std::nullopt;
  QList<Question::Option> options;
  for (const QString& who : context.recording.speakers)
    options << Question::Option{who, QStringLiteral("rename %1 to \"%2\"").arg(who, name)};
  // This has to come before "None of them" is added, or a recording without speakers would get a
  // question with that single answer.
  if (options.isEmpty()) return std::nullopt;
  options << Question::Option{QStringLiteral("None of them"), {}};
  return offers(QStringLiteral("Who is “%1”?").arg(name), options);
}

/// "I mixed up the names"
Read swapNames(const Fit& fit, const Context& context) {
  const QStringList& all = context.recording.speakers;
  const bool areNamed = fit.has("who");
  // value() gives an empty name where the list is too short, so reading both comes before the
  // check of the size.
  const QString one = areNamed ? fit.text("who") : all.value(0),
                other = areNamed ? fit.text("other") : all.value(1);
  // Without names, "swap the names" is clear only for exactly two speakers. Placeholders such as
  // "Speaker 3" are no names that could have been mixed up.
  if ((!areNamed && all.size() != 2) || one == other || isUnnamed(one) || isUnnamed(other))
    return std::nullopt;
  return Reading{
      .steps = {{.tool = "rename_speaker", .arguments = {{"new_speaker", other}}, .speaker = one},
                {.tool = "rename_speaker", .arguments = {{"new_speaker", one}}, .speaker = other}}};
}

/// "Call it Final": what was spoken of
Read nameIt(const Fit& fit, const Context& context) {
  const Thing it = context.meant({});
  // "Rename it" with nothing selected and nothing spoken of means the composition. "Call it Final"
  // lacks {renamed}, so it needs a version or a speaker that was spoken of.
  const bool isNothing = fit.has("renamed") && it == Thing{.kind = Kind::Part, .part = Target()} &&
                         !context.recording.hasSelection;
  if (it.kind == Kind::Version || isNothing)
    return does({.tool = "rename_composition", .arguments = {{"name", fit.text("name")}}}, it);
  // Goes through renameSpeaker, so the name is checked, capitalised or merged there as in a direct
  // request.
  return it.level == Level::Speaker
             ? renameSpeaker(fit.with(QStringLiteral("who"), {.text = it.speaker}), context)
             : std::nullopt;
}

/// Who says it: the words were given to somebody else.
Read setSpeaker(const Fit& fit, const Context& context) {
  const auto part = context.part(fit, "part");
  // Fewer than two spaces means at most two words, as in "my name" or "margin girl". With "is",
  // such a short text is more likely a statement than a quotation from the recording; three words
  // or more are accepted.
  const bool isText =  // "My name is Ann", "and “margin girl” is Martin"
      part && part->kind == Target::Kind::Words && part->text.count(u' ') < 2;
  // "He says “patience”. That's Ann."
  if (!part || (isText && fit.has("told")) || (fit.has("that") && context.isBegun)) return std::nullopt;
  // The place tells which words are given away, and the speaker of the step is the one who
  // receives them.
  return does({.tool = "set_speaker", .places = {{"target", *part}}, .speaker = fit.text("who")},
              {.kind = Kind::Part, .part = part});
}

}  // namespace

// Each rule pairs a pattern with the function that reads its match. In a pattern, | separates
// alternatives, square brackets hold what may be left out, and {name:kind} keeps a part under a
// name that the function asks for with fit.text or fit.has. Renaming such a part therefore means
// changing its function too. Parts like {told}, {voice} and {textonly} are there to tell the
// function how something was said, which decides between acting, asking and refusing.
std::vector<RequestRule> textRequests() {
  return {
      {"[in {in:part} [,]|{textonly}] replace {old:part} ((.|,) [it] shouldbe|into) {new:written} [[but] "
       "only {nth} [one|time]] [[but] [only] in {in:part}|{in:it}] [every] [{voice}|{textonly}|and (set|let) "
       "{who} ['s] [gain] {voice:say} it [too]|(in|with) {who} 's [own] {voice:gain}|(in|with) {voice:gain} "
       "of {who} [too]]|[everything|transcript|it|{who}] (say|wrote) {old:part} [but|.] [it] shouldbe "
       "{new:written}|{told:topic} (is|it's) {new:written} instead {old:part}|{old:part} {told:shouldbe} "
       "{new:written} [every] [{voice}|{textonly}]|[[i] think] (it|transcript|somebody|{who}) (say|said) "
       "{old:part} [is wrong] [but|.|,] [it|somebody|{who}] {told:say|said|it's|is|was} "
       "{new:quote}|{old:part} [is wrong] [but|.|,] [it] {told:it's|is|was} {new:quote}|{old:part} is wrong "
       "[.|,] {told:it's|shouldbe} {new:written}|{old:part} {arrow:->} {new:written}|([it] "
       "(say|shouldbe|it's|its)|{told:set}) {new:written} [there] instead {old:part} [[.] "
       "{textonly}]|[{textonly}] [,] (set|insert|i said) {new:quote} instead {old:part}|not {old:part} but "
       "{new:written}|it's not {old:part} [,|.] {told:it's} {new:quote}|{told:set} {old:it} "
       "{new:quote}|(set|insert) {new:written} {old:it}|use {new:written} (where|every) [somebody] "
       "(say|mention) {old:part}",
       replace},
      {"replace one of {old:quote} into {new:written}",  // Which one is asked, or all.
       [](const Fit& fit, const Context&) {
         // Has neither an occurrence nor isEvery, which leaves open which place is meant. The rule
         // for a bare "replace" with a quotation, further down, starts a request of this form for
         // the user to complete.
         const Target one = {.kind = Target::Kind::Words, .text = fit.text("old"), .isQuoted = true};
         return does(
             {.tool = "replace_text",
              .arguments = {{"replacement_text", fit.text("new")}, {"target_text", one.text}},
              .places = {{"within", one}}},
             {.kind = Kind::Part,
              .part = Target{.kind = Target::Kind::Words, .text = fit.text("new"), .isQuoted = true}});
       }},
      {"replace {old:part} into {rest}", replaceWithRest, 6},
      {"[set] {old:part} in capitals [in transcript]|[textonly] [set] {old:part} with capital {letter:said}",
       capitalise},
      {"{voice:revoice} {old:part} (as|into) {new:written} [{voice}]|(set|let) {old:part} {voice:say} "
       "{new:written}|(set|let) {who} ['s] [gain] {voice:say} {new:written} (instead|where [it] say) "
       "{old:part} [{voice}|in {his:who} 's [own] gain]|{who} should {voice:say} {new:written} instead "
       "{old:part} "
       "[{voice}|in {his:who} 's [own] gain]|{voice:revoice} {new:quote} [in {who} 's voice] instead "
       "{old:part}",
       replace},
      {"replace {old:quote}", asks("What shall it say instead?", "replace one of \"{old}\" with ")},

      {"rename {who} [to|as] {name} [instead]|give {who} name {name}|rename [name] [of] {who} to "
       "{name}|[rename|replace|set] {who} ['s] name (to|shouldbe) {name}|{who} -> {name}|{who} "
       "(is|shouldbe|should be) called {name}|{who} [name] spelled {name}|{changed:replace} [name] [of] "
       "{who} to {name}",
       renameSpeaker},
      {"(rename|call) {who} [to|as] {name} [and|,] {other:who} [to|as] {second:name}|{who} {told:is} {name} "
       "[and|,] [and] {other:who} is {second:name}",
       renameBoth},
      {"{who} {told:is} {name}|{who} 's name {changed:is} {name}", renameSpeaker, 1},
      {"(merge|combine) {who} (and|with|into) {other:who}|{who} (and|with) {other:who} is same "
       "(person|speaker)",
       [](const Fit& fit, const Context&) -> Read {
         const QString who = fit.text("who"), other = fit.text("other");
         // Exactly one of the two must be unnamed. With two real names or two placeholders,
         // nothing tells which should stay.
         if (isUnnamed(who) == isUnnamed(other)) return std::nullopt;
         // The real name stays, whichever was said first: "merge Ann with speaker 2" and "merge
         // speaker 2 with Ann" both leave "Ann".
         return isUnnamed(who) ? merge(who, other) : merge(other, who);
       }},
      {"rename {who}", asks("What is the right name?", "rename {who} to ")},
      {"person (is|named|is named) {name}|person 's name is {name}", nameSomebody, 1},
      {"swap [speaker] (name|names) [of] [speakers|everyone|{who} and {other:who}]|names [of] [speakers] "
       "[is] (swapped|reversed|mixed up)|(swap|mix) (name|names) [up]|{who} is {other:who}",
       swapNames, 1},
      {"{renamed:rename} it to {name}|call it {name} [instead]", nameIt},

      {"{part} {told:is} {who} ['s|talk] [instead ({not:who}|{other:said}) ['s]]|{that:it's|that's|shouldbe} "
       "{who} [talk]|{part} is (said|spoken) by {who} [instead [by] {not:who}]|it is {who} [who] (say|talk) "
       "{part}|{who} (say|said) {part:it} [[,] instead {not:who}]|{who} (say|said) {part} [,] instead "
       "{not:who}|{part} belongs to {who}|(set|replace) speaker of {part} to {who}|set speaker to {who} "
       "{part:it}|assign {part} to {who}|{part} should be assigned to {who}",
       setSpeaker},
  };
}
