// What requests are about: parts of the recording, and the things that are in it.
#include "backend/assistant/language/grammar.h"
#include "backend/assistant/language/meanings.h"

namespace {

using Kind = Target::Kind;
using Read = std::optional<Value>;

// Rules return a list of things even for a single one, so that listOf() can simply join the lists
// of its slots. An empty optional means that the words fit the pattern but make no sense as such.
Read part(const Target& target) { return Value{.things = {{.kind = Thing::Kind::Part, .part = target}}}; }
Read thing(const Thing& thing) { return Value{.things = {thing}}; }

// Times are in milliseconds, and fractions are cut off. A negative start counts back from the end
// of the recording, as edge() uses it for "the last 10 seconds".
Target timeFrom(double start, double end) {
  return {.kind = Kind::Time, .startMs = qint64(start), .endMs = qint64(end)};
}
// `leavesEnds` tells whether the two ends themselves stay out. "From A until B" takes them in,
// "between A and B" doesn't.
Target between(const Target& from, const Target& to, bool leavesEnds = false) {
  return {.kind = Kind::Between, .ends = {from, to}, .leavesEnds = leavesEnds};
}
/// The one directly before the other: what lies between them is behind it.
Target nextTo(Target part, const Target& other) {
  // A part has room for one place only. One that already has its own keeps it, and a time is exact
  // without any.
  if (!part.near.isEmpty() || part.kind == Kind::Time) return part;
  part.near = {other};
  part.beside = -1;
  return part;
}
// Moments without length that stand in for an end that isn't named, as in "everything until" or
// "everything from ... onwards".
const Target kStart = timeFrom(0, 0), kEnd = timeFrom(double(Target::kToTheEnd), double(Target::kToTheEnd));

// A slot with something that is no part, such as a bare "it", gives a default Target rather than a
// failure.
Target partIn(const Fit& fit, const char* slot) { return fit.thing(slot).part.value_or(Target()); }

/// "The first 10 seconds", "5 seconds at the end"
Read edge(const Fit& fit) {
  // "The last minute" has a unit but no length, so the unit becomes the length: 60,000 ms. With
  // "the first 10 seconds" there is no unit, and the length of 10,000 ms is used as it is.
  const double unit = fit.text("unit") == u"minute" ? 60'000 : fit.has("unit") ? 1000 : 0;
  const double length = fit.number("length", unit);
  // 1 is the first and -1 the last. Without an ordinal, the named edge decides.
  const double place = fit.has("nth") ? fit.number("nth", 0) : fit.text("edge") == u"start" ? 1 : -1;
  // Only the two ends can be read here, so "the second minute" gives nothing, and neither does a
  // length of zero.
  if (std::abs(place) != 1 || length <= 0) return std::nullopt;
  return part(place > 0 ? timeFrom(0, length) : timeFrom(-length, double(Target::kToTheEnd)));
}

/// "28 to 37 seconds": the first number has the unit of the other one.
Read fromTo(const Fit& fit) {
  // An end that isn't named is the end of the recording, which is what "after 0:40" and "from 0:40
  // onwards" need.
  const double to = fit.number("to", double(Target::kToTheEnd)),
               unit = fit.text("to").startsWith(u'm') ? 60'000 : 1000;
  // In "28 to 37 seconds" the count 28 becomes 28,000 ms. With "2 to 3 minutes" the unit is
  // 60,000, so the start is 120,000 ms. "Seconds 28 until 37" fills `count` and `seconds`, both
  // times 1000. Without any start it is 0, as for "before 0:40".
  const double from = fit.has("count") ? fit.number("count", 0) * unit : fit.number("from", 0),
               end = fit.has("seconds") ? fit.number("seconds", 0) * 1000 : to;
  // A stretch that is empty or runs backwards, like "from 0:50 to 0:40", is no reading.
  return from < end ? part(timeFrom(from, end)) : std::nullopt;
}

/// "The last two sentences", "Bob's first answer", "the question about the tip"
Read sentences(const Fit& fit) {
  // One reader for many patterns, so each field asks whether its slot was filled. "Bob's first
  // answer" becomes turns of Bob with occurrence 1 and count 1, and an answer without a name
  // belongs to `kHim`. What is quoted is looked for as words, and the rest as a topic. An
  // occurrence of 0 means that no ordinal was said. A "bit" gets count 0, since it names no number
  // of sentences.
  Target target = {.kind = fit.has("answer") ? Kind::Turns : Kind::Sentences,
                   .text = fit.text("about"),
                   .isQuoted = fit["about"].isQuoted,
                   .isTopic = fit.has("about") && !fit["about"].isQuoted,
                   .isQuestion = fit.has("question"),
                   .speaker = fit.has("answer") && !fit.has("who") ? kHim : fit.text("who"),
                   .occurrence = int(fit.number("nth", 0)),
                   .isEvery = fit.has("every"),
                   .count = fit.has("bit") ? 0 : int(fit.number("count", 1))};
  if (fit.has("in")) target.near = {partIn(fit, "in")};
  return part(target);
}

/// "The sourdough part", but not "the quiet parts", which tells how they sound
Read named(const Fit& fit) {
  // Meanings, not spoken words: meaningsOf() turns the last word of the description into these.
  // Only that word is checked, because it is the one directly before "part".
  static const QStringList manners = {"quietish", "loud", "silent", "big", "fast", "slow"};
  const QStringList meant = meaningsOf(fit.text("about").section(u' ', -1));
  const bool tellsHow =
      std::ranges::any_of(meant, [](const QString& meaning) { return manners.contains(meaning); });
  return tellsHow ? std::nullopt : sentences(fit);
}

// "The next two sentences", "the sentence before this", "5 seconds after" some part. For a time,
// `endMs` holds the length, so 5 seconds are 5000, counted from the place and not from the start
// of the recording. Without a named place, `near` still has one entry, a default Target.
Read beside(const Fit& fit) {
  const bool isTime = fit.has("length");
  return part({.kind = isTime ? Kind::Time : Kind::Sentences,
               .count = int(fit.number("count", 1)),
               .endMs = isTime ? qint64(fit.number("length", 0)) : Target::kToTheEnd,
               .near = {partIn(fit, "place")},
               .beside = fit.text("side") == u"before" || fit.text("side") == u"previous" ? -1 : 1});
}

/// "The word basically", "Bob's second “starter”", "every you know", "the last two words"
Read words(const Fit& fit) {
  // A text that is introduced with "the word" or "the sentence" counts as quoted even without
  // quotation marks. "Bit" is too vague for that, so the text after it is quoted only if it really
  // was.
  Target target = {.kind = Kind::Words,
                   .text = fit.text("text"),
                   .isQuoted = fit["text"].isQuoted || (fit.has("word") && fit.text("word") != u"bit"),
                   .speaker = fit.text("who"),
                   .occurrence = int(fit.number("nth", 0)),
                   .isEvery = fit.has("every"),
                   .count = int(fit.number("count", 1))};
  // "The first loaf was a damn brick" is said once, and begins so.
  const bool areSome = target.isEvery && target.text.startsWith(u"other ");  // "Every other um"
  // Such a text would otherwise be searched for as the spoken words "10 seconds". It is left to
  // edge(), which reads it as a time.
  const bool isTime = fit.has("nth") && !target.isQuoted && target.text.left(1) >= u"0" &&
                      target.text.left(1) <= u"9";  // "The first 10 seconds"
  // Unquoted texts after an ordinal may have up to three words. "Loaf was a damn brick" has four
  // spaces, so "first" is taken as part of what was said and not as a count. Quoted texts have no
  // such limit.
  if (areSome || isTime || (fit.has("nth") && !target.isQuoted && target.text.count(u' ') > 2))
    return std::nullopt;
  if (fit.has("in")) target.near = {partIn(fit, "in")};
  // "The last two words" has neither a text nor a place, so it is counted within the whole
  // recording.
  if (target.text.isEmpty() && !fit.has("in")) target.near = {{.kind = Kind::Everything}};
  // Only set when a side is named. "The um before" a part lies beside it, while "the um in" a part
  // lies within.
  if (fit.has("side")) target.beside = fit.text("side") == u"before" ? -1 : 1;
  return part(target);
}

/// All that somebody says
Read turns(const Fit& fit) {
  // Serves both "everything Bob says" and "where Bob talks". Always every turn, narrowed only by
  // the part in `in`.
  Target turns = {.kind = Kind::Turns, .speaker = fit.text("who"), .isEvery = true};
  if (fit.has("in")) turns.near = {partIn(fit, "in")};
  return part(turns);
}

Read ad(const Fit& fit) {
  const QString about = fit.text(fit.has("sponsor") ? "sponsor" : "about");
  // Any word could stand where the sponsor does. A single one in lower case is taken for an
  // ordinary word and not for a name.
  if (fit.has("sponsor") && about[0].isLower() && !about.contains(u' '))
    return std::nullopt;  // "Lift the ad"
  // Without a sponsor or subject, the topic that is searched for is simply "ad".
  return part({.kind = Kind::Sentences,
               .text = about.isEmpty() ? QStringLiteral("ad") : about,
               .isTopic = true,
               .count = 0});
}

/// From one part to another, or to one of the recording's ends
PartRule stretch(const char* pattern, bool leavesEnds) {
  // The rule is called long after this function has returned, so the lambda has to hold
  // `leavesEnds` by value. Either slot may be missing in a pattern, and then the stretch begins or
  // stops at that end of the recording.
  return {pattern, [=](const Fit& fit) {
            return part(between(fit.has("from") ? partIn(fit, "from") : kStart,
                                fit.has("to") ? partIn(fit, "to") : kEnd, leavesEnds));
          }};
}

/// What a table of another kind reads
PartRule any(const char* pattern) {
  // The pattern has to call its slot "any". The value is passed on as it is, with all of its
  // things.
  return {pattern, [](const Fit& fit) { return Read(fit["any"]); }};
}

/// What may follow a thing directly: "the noise between 0:40 and 0:50", "the ums where Bob talks of bread"
PartRules scenes() {
  // These also work for "somebody", which fills no `who` slot and so leaves the speaker open.
  return {{"(from|between) ({from:clock}|{count:number}) (until|and) {to:clock}|from {from:clock} "
           "onwards|after {from:clock}|(until|before) {to:clock}",
           fromTo},
          stretch("(from|between) {from:part} (until|and) {to:part}", false),
          {"(where|while) ({who}|somebody) (mention|talk|say) [about] {about:topic}", sentences},
          {"(where|while) {who} (talk|say)", turns}};
}

// Most rules join several wordings with bars and share one reader, which finds out from the filled
// slots which wording it was. A slot that is renamed in a pattern has to be renamed in its reader,
// too, as they are matched by string. In "from there until ..." the first end is a default Target,
// as no place is named.
PartRules parts() {
  return {
      any("{any:it}"),
      {"thissentence", [](const Fit&) { return thing({.side = 1}); }},
      {"{one:quote} until {other:quote}",
       [](const Fit& fit) {
         const auto words = [&](const char* slot) {
           return Target{.kind = Kind::Words, .text = fit.text(slot), .isQuoted = true};
         };
         // The stretch includes both quotes, as `leavesEnds` stays false.
         return part(between(words("one"), words("other")));
       },
       1},
      {"[everything] from there (until {to:part}|onwards)",
       [](const Fit& fit) { return part(between({}, fit.has("to") ? partIn(fit, "to") : kEnd)); }},
      {"everything", [](const Fit&) { return part({.kind = Kind::Everything}); }},

      {"{nth} ({length:time}|{unit:minute|second})|{length:time} [in|of] {edge:start|end}", edge},
      {"[everything|bit] {scene}", [](const Fit& fit) { return Read(fit["scene"]); }, 1},
      {"[everything|bit] {from:clock} (until|and) {to:clock}|(second|seconds) {count:number} until "
       "{seconds:number}",
       fromTo},
      {"at {clock} [in]|{clock:moment}",
       [](const Fit& fit) { return part(timeFrom(fit.number("clock", 0), fit.number("clock", 0))); }},
      {"(sentence|bit) (at {at:clock}|{at:moment})",
       [](const Fit& fit) {
         // The place is a moment, with the same start and end, and the sentence is looked for
         // there.
         return part({.kind = Kind::Sentences, .near = {timeFrom(fit.number("at", 0), fit.number("at", 0))}});
       }},

      {"[{who} ['s]] {nth} [{count:number}] ({question:question}|{answer:answer}|sentence|sentences) "
       "[(of|from|by) {who:who}] [in {in:part}]",
       sentences},
      {"[{who} ['s]] ({question:question}|{answer:answer}|{bit:bit}|sentence) (about|with|for|where|on|that "
       "[mention]|containing|in which|of) [({who:who}|somebody) [mention|talk] [about]] {about:topic} [in "
       "it]",
       sentences},
      {"[{who} ['s]] {about:topic} ({bit:bit}|sentence)", named, 1},
      {"[{who} ['s]] [{every:every}] {question:question}|{question:question} [that] {who} say|{who} ['s] "
       "{answer:answer}",
       sentences, 1},
      {"sentence {text:quote}",
       [](const Fit& fit) {
         // `isWhole` sets this apart from a sentence that is only about the quote or has it
         // somewhere within.
         return part({.kind = Kind::Sentences, .text = fit.text("text"), .isQuoted = true, .isWhole = true});
       }},
      {"{bit:ad} [for|about|from|with {about:said}] [in it]|{sponsor:name} {bit:ad}", ad},
      {"{side:next|previous} [{count:number}] (sentence|sentences|one|bit)|{side:next|previous} "
       "{count:number}|(sentence|one) "
       "{side:before|after} "
       "[{place:part}]|{length:time} {side:before|after} {place:part}",
       beside},
      {"(everything|what|every|words) [that] {who} (say|mention|talk) [in {in:part}|{in:scene}]|[every] [of] "
       "{who} ['s] (bit|word|sentence|sentences|turns|speech|side)|(bit|words|sentences|turns) (of|from|by) "
       "{who}",
       turns},

      stretch("[everything|bit|sentences] from {from:part} until {to:part}|[everything] from {from:part} "
              "onwards|everything until {to:part}",
              false),
      stretch("[everything|bit|what [is]] between {from:part} and {to:part}|(everything|others|every|what "
              "[is|follows]) after {from:part}|(everything|others|every|what [is|comes]) before {to:part}",
              true),

      {"{every:every} ({who}|somebody) (say|mention) {text:said}|{text:said} only {nth} "
       "[one|time]|[{every:every}] [{who} 's] [{nth}] [{word:word|sentence|bit}] {text:said} [{every:every}] "
       "[{side:before|after} {in:part}]|[{every:every}] {text:quote} (from|of|by) {who}|{nth} "
       "[{count:number}] {word:word} [(of|in) {in:part}]",
       words},
      {"[{nth}] [{word:word}] {text:said} in {in:part}", words, 1},
  };
}

/// "Ums and uhs": the words as they are said
PartRules hesitations() {
  // The pattern contains its own table, so a list can be as long as one likes: "um, uh and you
  // know" gives um, then the words of the rest, which are uh and "you know". The underscore keeps
  // "you_know" one word in the pattern and becomes a space again for the search.
  return {{"{word:um|uh|ah|er|erm|hmm|you_know|i_mean} [(and|, and|,) {hesitations}]", [](const Fit& fit) {
             return thing({.kind = Thing::Kind::Fillers,
                           .words = QStringList(fit.text("word").replace(u'_', u' ')) +
                                    fit.thing("hesitations").words});
           }}};
}

/// What is found all over the recording
PartRules kinds() {
  // For patterns that need no slots: the kind alone says it all, and kindThings() adds whose they
  // are and where.
  const auto is = [](const char* pattern, Thing::Kind kind) {
    return PartRule{pattern, [=](const Fit&) { return thing({.kind = kind}); }};
  };
  return {is("fillers", Thing::Kind::Fillers),
          {"(a|an) {text:um|uh|ah|er|erm|hmm} [{side:before|after} {in:part}]", words},  // One of them
          {"{hesitations}", [](const Fit& fit) { return Read(fit["hesitations"]); }},
          is("profanity", Thing::Kind::Profanity),
          {"repeats [like {example:quote}]|[twice] [word] {quote}",  // The double "I", "and and"
           [](const Fit& fit) -> Read {
             // A quote is an example of a repeat only if it is the same word twice: "and and"
             // passes, "and so" gives nothing. Without a quote, all repeats are meant.
             const QStringList words = plainText(fit.text("quote")).split(u' ');
             if (!fit.has("quote")) return thing({.kind = Thing::Kind::Repeats});
             if (words.size() != 2 || words[0] != words[1]) return std::nullopt;
             const Target said = {
                 .kind = Kind::Words, .text = fit.text("quote"), .isQuoted = true, .isEvery = true};
             return thing({.kind = Thing::Kind::Repeats, .part = said});
           }},
          is("[big] pauses|every pause", Thing::Kind::Pauses),
          is("breaths", Thing::Kind::Breaths),
          is("plosives", Thing::Kind::Plosives)};
}

/// Whose they are, and where
PartRules kindThings() {
  return {
      {"(everything|every) {what:over} {over:time} [of] [pause|pauses]",
       [](const Fit& fit) { return thing({.kind = Thing::Kind::Pauses, .over = fit.number("over", 0)}); }},
      {"[every] [{who} ['s]] {what:kind} [over {over:time}] [(of|from|by) {who:who}|{who:who} (say|make)] "
       "[(in|of) {in:part}|{in:it}|{in:scene}|in there]",
       [](const Fit& fit) -> Read {
         constexpr qint64 kLongPause = 10'000;
         // A copy of what the inner table has read, to which speaker, place and length are added.
         // What isn't named keeps the value it came with.
         Thing what = fit.thing("what");
         if (fit.has("who")) what.speaker = fit.text("who");
         // "In everything" is no limit, so the part stays empty, just as when no place is named.
         if (fit.has("in") && partIn(fit, "in").kind != Kind::Everything) what.part = partIn(fit, "in");
         if (fit.has("over")) what.over = fit.number("over", 0);
         // 2,000 to 3,000 ms ends before 10 seconds and doesn't begin at 0, so it is taken for a
         // length and refused as a place. "Pauses between 0:40 and 0:50" ends too late for that,
         // and "pauses in the first 5 seconds" starts at 0, so both remain places.
         const bool isLength =  // "Pauses between 2 and 3 seconds": how long they are, or where?
             what.kind == Thing::Kind::Pauses && what.part && what.part->kind == Kind::Time &&
             what.part->endMs < kLongPause && what.part->startMs > 0;
         if (isLength) return std::nullopt;
         return thing(what);
       }}};
}

PartRules edges() {
  return {
      {"edges|{side:start|end}", [](const Fit& fit) {
         const QString side = fit.text("side");
         // -1 is the start, 1 the end, and 0 both, as "edges" names no side.
         return thing({.kind = Thing::Kind::Edges, .side = side == u"start" ? -1 : side == u"end" ? 1 : 0});
       }}};
}

/// One pause, or the silence at the ends
PartRules pauses() {
  return {{"[big] (pause|pauses) {side:before|after} {place:part}|[big] (pause|pauses) {side:between} "
           "{place:part} and {next:part}",
           [](const Fit& fit) {
             Target place = partIn(fit, "place");
             // For a pause between "and" and "so", the place becomes the "and" directly before
             // "so". The pause is then the one after it, which is why "between" gets side 1 below,
             // like "after".
             if (fit.has("next")) place = nextTo(place, partIn(fit, "next"));
             return thing(
                 {.kind = Thing::Kind::Pause, .part = place, .side = fit.text("side") == u"before" ? -1 : 1});
           }},
          any("(pause|pauses|quietish bit) (in|of) {any:edge}|{any:edge} (pause|pauses)")};
}

PartRules controls() {
  const auto level = [](const char* pattern, Level level) {
    return PartRule{pattern, [=](const Fit& fit) {
                      // `speaker` is empty for every pattern without a `who` slot, so only the
                      // speaker's level carries a name.
                      Thing what = {.kind = Thing::Kind::Level, .speaker = fit.text("who"), .level = level};
                      // As with kinds, a level in "everything" has no limit and gets no part.
                      // "Everything" as a thing of its own is read twice, as the master level here
                      // and as the whole recording in parts().
                      if (fit.has("in") && partIn(fit, "in").kind != Kind::Everything)
                        what.part = partIn(fit, "in");
                      return thing(what);
                    }};
  };
  return {
      level("{who} [['s] gain]|gain of {who}", Level::Speaker),
      {"everyone ['s] [gain]|gain of (everyone|speakers)",
       [](const Fit&) { return thing({.kind = Thing::Kind::Speakers}); }},
      level("music [gain]", Level::Music),
      {"({first:start|intro|first}|end|outro|last) music [gain]|music (in|of) [very] ({first:start}|end)",
       [](const Fit& fit) {
         // -1 is the music at the start, 1 the music at the end. Music without either is read by
         // the rule above and keeps the default side.
         return thing({.kind = Thing::Kind::Level, .level = Level::Music, .side = fit.has("first") ? -1 : 1});
       }},
      level("noise [gain] [only] [(in|under) everyone|(in|under|for) {in:part}|{in:it}|{in:scene}]",
            Level::Noise),
      level("master|everything [gain]|gain of everything", Level::Master),
      level("player [gain]", Level::Player),
      level("[velmor] exciter", Level::Exciter),
      level("[velmor] sublift", Level::Sublift),
      level("[velmor] dravelor", Level::Dravelor),
      level("levelling [gain|amount]", Level::WordLevelling)};
}

/// All that isn't a part of the recording
PartRules matters() {
  return {
      any("{any:kindthing}|{any:pausing}|{any:control}|{any:it}"),
      {"edits", [](const Fit&) { return thing({.kind = Thing::Kind::Edits}); }},
      {"version [named] {version}|{version} [version]|{original} [version]", [](const Fit& fit) {
         // The first version is found by a fixed name, whatever word was used for it.
         return thing({.kind = Thing::Kind::Version,
                       .version = fit.has("original") ? QStringLiteral("Original") : fit.text("version")});
       }}};
}

/// Whether what is said of one thing could be meant for the next one, too: "the ums of Ann and Bob"
bool areApart(const QList<Thing>& things) {
  // Only neighbours are compared. In "the ums of Ann and Bob" the first thing is limited to Ann
  // and the second is a bare name, so it is unclear whether Bob's ums are meant, and the list is
  // refused. "The ums of Ann and the music" passes, because music can't be whose ums they are.
  for (qsizetype i = 1; i < things.size(); ++i) {
    const Thing &before = things[i - 1], &next = things[i];
    const bool isBare = next.kind == Thing::Kind::Part || next.level == Level::Speaker;
    const bool isScoped = before.kind != Thing::Kind::Part && before.level != Level::Speaker &&
                          (before.part || !before.speaker.isEmpty());
    if (isBare && isScoped) return false;
  }
  return true;
}

/// One thing of this kind, or several
PartRules listOf(const std::string& kind) {
  // The kind is the name of the table that each slot is read with. The patterns end at three
  // things: one, "A and B", or "A, B and C".
  const std::string one = "{one:" + kind + "}", next = "{next:" + kind + "}", other = "{other:" + kind + "}";
  return {{one, [](const Fit& fit) { return Read(fit["one"]); }},
          {one + " (and|, and) " + next + "|" + one + " , " + other + " (and|, and) " + next,
           [](const Fit& fit) {
             // With only two things `other` is empty and adds nothing. The order is the spoken
             // one, which areApart() and the step below rely on.
             QList<Thing> things = fit["one"].things + fit["other"].things + fit["next"].things;
             // Taken as a copy, since the loop changes the list it comes from. Only quotes without
             // a place of their own get the last one's place, so "uh" is limited to Bob here, but
             // "“uh” at the start and “so” from what Bob says" keeps both places.
             if (const auto last = things.last().part; last && last->isQuoted && !last->near.isEmpty())
               for (Thing& thing : things)  // "Delete “uh” and “so” from what Bob says"
                 if (thing.part && thing.part->isQuoted && thing.part->near.isEmpty()) {
                   thing.part->near = last->near;
                   thing.part->beside = last->beside;
                 }
             return areApart(things) ? Read(Value{.things = things}) : std::nullopt;
           },
           1}};
}

/// "The first and the last sentence"
Read twoSentences(const Fit& fit) {
  // Gives two separate things, occurrence 1 and -1 for the first and the last, rather than a
  // stretch from one to the other.
  const auto nth = [&](const char* slot) {
    return Thing{.kind = Thing::Kind::Part,
                 .part = Target{.kind = Kind::Sentences, .occurrence = int(fit.number(slot, 1))}};
  };
  return Value{.things = {nth("nth"), nth("other")}};
}

/// Where something is put: at an end, or beside a part
PartRules places() {
  // `side` is -1 for before and 1 for after, and belongs to the pattern. That is why all wordings
  // for one side share a rule.
  const auto at = [](const char* pattern, int side) {
    return PartRule{
        pattern, [=](const Fit& fit) {
          const double when = fit.number("clock", 0);
          // Ordinals count sentences here, so "after the second one" is behind the second
          // sentence.
          if (fit.has("nth"))
            return thing({.kind = Thing::Kind::Part,
                          .part = Target{.kind = Kind::Sentences, .occurrence = int(fit.number("nth", 1))},
                          .side = side});
          // The order is from the most to the least exact. Between two parts, the place is the
          // first one directly before the next, and side 1 puts it behind that. If only "start" or
          // "end" is said, it is that side of the whole recording.
          const Target place = fit.has("clock")  ? timeFrom(when, when)
                               : fit.has("next") ? nextTo(partIn(fit, "part"), partIn(fit, "next"))
                               : fit.has("part") ? partIn(fit, "part")
                                                 : Target{.kind = Kind::Everything};
          return thing({.kind = Thing::Kind::Part, .part = place, .side = side});
        }};
  };
  return {at("[to|in] start [, before {part}]|first|[to] before ({part} [start]|{nth} [one])", -1),
          at("[to|in] end [, after {part}]|last|[to] after ({part}|{nth} [one])|at {clock}|between {part} "
             "and (what follows|next sentence)|between {part} and {next:part}",
             1)};
}

}  // namespace

// Puts all rules into named tables, through which the patterns refer to each other: "{place:part}"
// reads the slot `place` with the table "part", and "{scene}" uses one name for both. A table that
// is renamed here has to be renamed in every pattern that uses it.
const PartTables& partTables() {
  const PartRule it = {"this|it", [](const Fit&) { return thing({}); }};
  // Built once, on the first call, and shared by reference afterwards. The lambda runs right away,
  // so it may refer to the local `it`.
  static const PartTables tables = [&] {
    // Starts from the tables for numbers and times, which the patterns here use. Names have to
    // differ from those, as insert() leaves an entry that exists as it was.
    PartTables tables = quantityTables();
    tables.insert({
        {"part", parts()},
        {"moment", {any("{any:colon}")}},  // What can't be a length
        {"it", {it}},
        {"hesitations", hesitations()},
        {"scene", scenes()},
        {"kind", kinds()},
        {"kindthing", kindThings()},
        {"edge", edges()},
        {"pausing", pauses()},
        {"control", controls()},
        {"matter", matters()},
        {"matters", listOf("matter")},
        {"controls", listOf("control")},
        {"thing", {any("{any:matter}|{any:part}")}},
        {"things", listOf("thing")},
        {"place", places()},
    });
    // Added after the general list rules, because here "sentence" is said only once for both, and
    // "the first" alone is nothing that listOf() could read as a thing.
    tables["things"].push_back({"{nth} [sentence] and {other:nth} (sentence|one)", twoSentences});
    return tables;
  }();
  return tables;
}
