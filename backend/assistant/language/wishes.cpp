#include "backend/assistant/language/wishes.h"

#include "backend/assistant/language/controls.h"
#include "backend/assistant/language/deeds.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"

namespace {

using Kind = Target::Kind;
using Unit = Amount::Unit;
using Does = std::function<Read(const Said&, const Context&)>;

constexpr char kHelp[] = R"(I edit this recording for you. Ask me in plain words, for instance:
- Remove filler words
- Shorten pauses over 2 seconds
- Delete the last sentence
- Replace "two" with "three"
- Make the first speaker louder
- Set the loudness to -16 LUFS
- Export as MP3

Cuts wait until you apply them, and "undo" takes back what I did.)";
constexpr char kSaved[] =
    "Every edit is kept by itself, so there is nothing to save. It is there again when you open the "
    "recording. For a "
    "file to share, say \"Export as MP3\".";

Does calls(const char* tool, const Json& arguments = Json::object()) {
  return [=](const Said&, const Context&) { return does({.tool = tool, .arguments = arguments}); };
}
Does says(const char* text) {
  return [=](const Said&, const Context&) { return Reading{.refusal = QString::fromUtf8(text)}; };
}
Does level(Level level, int sign) {
  return [=](const Said& said, const Context& context) { return levelled(level, sign, said, context); };
}
/// "Too fast", after Bob was made faster, isn't about the player.
Does listened(int sign) {
  return [=](const Said& said, const Context& context) {
    const bool isOther =
        context.steps.value(0).is("change_speed") && !said.has({"play", "player", "playback", "listen"});
    return isOther ? std::nullopt : levelled(Level::Speed, sign, said, context);
  };
}
/// What is done to a part, wherever it is
Does toPart(const Step& step, const char* argument = "target") {
  return [=](const Said& said, const Context& context) -> Read {
    const auto part = partIn(said, context);
    if (!part) return std::nullopt;
    Step one = step;
    one.places = {{argument, *part}};
    return does(one, {.part = part, .speaker = part->speaker});
  };
}

Read removed(const Target& part) {
  const bool areSentences = part.kind == Kind::Sentences || part.kind == Kind::Turns;
  return does({.tool = areSentences ? "delete_sentences" : "delete_between",
               .places = {{areSentences ? "targets" : "target", part}}},
              {.part = part, .speaker = part.speaker});
}

Read removeFillers(const Said& said, const Context&) {
  QStringList words = said.fillers();
  const bool isOther =
      said.has({"voice", "audio", "sound"}) && !said.has({"filler", "fillers", "hesitations"});
  if (words.isEmpty() && isOther) return std::nullopt;  // "Clean up his voice"
  const QStringList speakers = said.speakers();
  const bool isSpared = said.has({"leave", "keep", "except", "stay"});
  for (const QString& text : {plainText(said.text()), plainText(said.other())})
    if (!isSpared && kFillers.contains(text, Qt::CaseInsensitive) && !words.contains(text)) words << text;
  if (speakers.isEmpty()) {
    Step step = {.tool = "delete_fillers"};
    if (!words.isEmpty() && (said.has({"only", "just"}) || !said.has({"filler", "fillers", "hesitations"})))
      step.arguments = {{"words", words}};
    return does(step);
  }
  Reading reading;
  for (const QString& speaker : speakers)
    reading.steps << Step{
        .tool = "delete_phrases",
        .arguments = {{"phrases", words.isEmpty() ? kFillers : words}, {"filler_safe", true}},
        .speaker = speaker};
  reading.about.speaker = speakers.last();
  return reading;
}

Read removeWords(const Said& said, const Context&) {
  Target words = wordsThat(said.text());
  if (words.text.isEmpty()) return std::nullopt;
  words.speaker = said.speakers().value(0);
  words.occurrence = said.place();
  const QString other = said.other();
  if (other.isEmpty() && said.has({"sentence", "line"}) &&
      !said.has({"word", "words", "from", "in", "of", "rest", "keep"}))
    return removed(sentenceAbout(said.text(), said.isQuoted()));
  if (!other.isEmpty()) {                        // "The um before “today”"
    if (said.has({"and"})) return std::nullopt;  // Both
    words.beside = said.has({"before"}) ? -1 : said.has({"after", "behind"}) ? 1 : 0;
    words.near = {words.beside != 0 ? wordsThat(other) : sentenceAbout(other)};
  } else if (const auto area = said.area()) {
    words.near = {*area};
    words.beside = said.areaSide();
  }
  const bool isInOne = said.has({"sentence", "line"}) && !said.has({"rest", "keep"});
  if (isInOne && words.near.isEmpty() && words.speaker.isEmpty()) return std::nullopt;  // In which one?
  const bool isEvery = said.has(
                 {"every", "all", "each", "wherever", "everywhere", "always", "throughout", "anywhere"}),
             isFiller = kFillers.contains(plainText(words.text), Qt::CaseInsensitive);
  if (words.occurrence != 0 || !words.near.isEmpty() || !(isEvery || isFiller)) return removed(words);
  Step step = {.tool = "delete_phrases", .arguments = {{"phrases", QStringList(words.text)}}};
  if (!words.speaker.isEmpty()) step.speaker = words.speaker;
  return does(step, {.part = words});
}

/// "Remove that pause": the one that was just added
Read takePauseBack(const Context& context) {
  const bool isAdded = context.steps.value(0).is("insert_pause") && context.recording.last.hasChanged;
  return isAdded ? Read(Reading{.takenBack = 1}) : std::nullopt;
}

Read removeThis(const Said& said, const Context& context) {
  const Step last = context.steps.value(0);
  const bool isPause = (last.is("insert_pause") || last.is("resize_pause")) &&
                       !context.recording.hasSelection && said.text().isEmpty() && said.place() == 0 &&
                       said.speakers().isEmpty() && !isAboutAd(said);
  if (isPause && said.has({"it", "that", "this"}))  // The pause, and not what is beside it
    return takePauseBack(context);
  const bool isNamed =
      namesPart(said, context) || !said.speakers().isEmpty() || said.hasTimes() ||
      said.has({"these", "those", "them", "next", "after", "before", "previous", "following"});
  const auto part = isNamed ? partIn(said, context) : std::nullopt;  // "..., and then out"
  return part ? removed(*part) : std::nullopt;
}

/// Everything before, after or between
Does removeBetween(bool fromStart, bool toEnd) {
  return [=](const Said& said, const Context& context) -> Read {
    const auto edge = [](qint64 at) { return Target{.kind = Kind::Time, .startMs = at, .endMs = at}; };
    Target part = {.kind = Kind::Between, .leavesEnds = fromStart || toEnd || said.has({"between"})};
    if (said.has({"stay", "stays", "remains"})) return std::nullopt;  // "Everything up to “Lisbon” stays"
    if (fromStart || toEnd) {
      const auto spot = spotIn(said, context);
      if (!spot) return std::nullopt;
      part.ends = fromStart ? QList<Target>{edge(0), *spot} : QList<Target>{*spot, edge(Target::kToTheEnd)};
    } else {
      const bool isToEnd = said.other().isEmpty() && said.has({"end"});
      if (said.text().isEmpty() || (said.other().isEmpty() && !isToEnd)) return std::nullopt;
      part.ends = {wordsThat(said.text()), isToEnd ? edge(Target::kToTheEnd) : wordsThat(said.other())};
    }
    return removed(part);
  };
}

Does removeNth(int place) {
  return [=](const Said& said, const Context& context) -> Read {
    const bool isOther =
        said.has({"around", "swap", "order", "reverse", "start", "begin"});  // They change places.
    const bool isBeside = !said.speakers().isEmpty() && said.has({"and"});   // "Bob and the last sentence"
    if (isOther || isBeside || said.hasMorePlaces()) return std::nullopt;    // "The second and the third"
    const auto part = said.place() != 0 || said.area() ? partIn(said, context) : std::nullopt;
    if (!part && said.place() != 0) return std::nullopt;
    return removed(part.value_or(Target{.kind = Kind::Sentences,
                                        .speaker = said.speakers().value(0),
                                        .occurrence = place,
                                        .count = said.count()}));
  };
}

Does removeTime(bool isFirst) {
  return [=](const Said& said, const Context&) -> Read {
    const auto time = said.amount({Unit::Milliseconds});
    if (!time) return std::nullopt;
    return removed(isFirst ? Target{.kind = Kind::Time, .startMs = 0, .endMs = qint64(time->number)}
                           : Target{.kind = Kind::Time, .startMs = -qint64(time->number)});
  };
}

/// Each speaker by himself
Does forSpeakers(const char* tool, const Json& arguments = Json::object()) {
  return [=](const Said& said, const Context&) -> Read {
    if (said.place() != 0 || said.endsWithOwner()) return std::nullopt;  // "Ann's", "Bob's last sentence"
    Reading reading;
    for (const QString& speaker : said.speakers())
      reading.steps << Step{.tool = tool, .arguments = arguments, .speaker = speaker};
    reading.about.speaker = said.speakers().value(0);
    return reading.steps.isEmpty() ? std::nullopt : Read(reading);
  };
}

/// Whether a request to keep something says so: the rest goes.
bool wantsOnly(const Said& said) {
  const bool isLost =
      (said.has({"lose", "remove", "delete", "cut", "drop", "kill"}) && said.has({"stay", "stays"})) ||
      (said.has({"nothing"}) && !said.has({"but", "else", "except"})) ||  // "It's nothing I want to keep"
      (said.has({"in"}) && !said.has({"only", "just", "rest", "else", "but", "except"}));  // "Keep it in"
  return !isLost && said.has({"only", "just", "keep", "rest", "else", "except", "but", "others", "alone",
                              "all", "nothing", "everything", "leave", "down"});
}

Read keepSpeakers(const Said& said, const Context&) {
  Target all = {.kind = Kind::Several};
  for (const QString& speaker : said.speakers())
    all.ends << Target{.kind = Kind::Turns, .speaker = speaker, .isEvery = true};
  if (said.hasOnlySmallWords() && !said.has({"keep", "leave", "want", "stay", "rest", "else", "everything"}))
    return std::nullopt;  // "Only Bob's part" of what?
  const bool isPart =
      said.has({"intro", "introduction", "answer", "question", "story", "joke", "sentence", "line"});
  if (all.ends.isEmpty() || isPart || !wantsOnly(said)) return std::nullopt;
  return does({.tool = "keep_only", .places = {{"targets", all.ends.size() == 1 ? all.ends[0] : all}}});
}

Read keepPart(const Said& said, const Context& context) {
  // "Everything up to “Lisbon”"
  const bool isUpTo = said.other().isEmpty() && said.has({"until", "till", "up", "before", "after"});
  return wantsOnly(said) && !isUpTo ? toPart({.tool = "keep_only"}, "targets")(said, context) : std::nullopt;
}

Does moveTo(int side) {
  return [=](const Said& said, const Context& context) -> Read {
    const QString text = said.text();
    auto part = !text.isEmpty() ? std::optional(sentenceAbout(text, said.isQuoted())) : partIn(said, context);
    const bool isOther = isAboutAd(said) && part && part->count != 0;  // "The ad to the end, after “bye”"
    const bool mayBeCut =
        said.has({"on", "with", "cut", "delete", "remove", "drop", "trim", "write"}) &&
        !said.has({"move", "put", "to", "and"});  // "End with “bye”", "cut the joke at the end"
    const bool isStart = said.has({"start", "beginning", "front", "top", "opening"}),
               isEnd = said.has({"end"});
    if (!part || isOther || mayBeCut || (isStart != isEnd && isEnd == (side < 0))) return std::nullopt;
    if (!text.isEmpty()) part->speaker = said.speakers().value(0);
    return does(
        {.tool = "move_between",
         .places = {{"target", *part}, {side < 0 ? "before" : "after", Target{.kind = Kind::Everything}}}},
        {.part = part});
  };
}

Read moveBeside(const Said& said, const Context& context) {
  const QString text = said.text(), other = said.other();
  const auto area = other.isEmpty() && said.areaSide() != 0 ? said.area() : std::nullopt;
  const bool isPlace = !area && other.isEmpty(),  // "Put this after “brick”"
      isCounted = text.isEmpty() && (said.place() != 0 || said.has({"question", "answer"}));
  if ((isPlace && !context.recording.hasSelection) || said.has({"swap"}) || said.hasMorePlaces())
    return std::nullopt;
  Target part = !text.isEmpty() && !isPlace ? sentenceAbout(text)
                : isCounted                 ? countedPart(said).value_or(Target())
                : isAboutAd(said)           ? sentenceAbout(QStringLiteral("ad"))
                                            : Target();
  if (isCounted && area) {  // Where it goes, and not where it is
    part.near.clear();
    part.beside = 0;
  }
  const Target place = isPlace ? sentenceAbout(text, true) : area ? *area : sentenceAbout(other, true);
  return does(
      {.tool = "move_between",
       .places = {{"target", part}, {said.has({"before", "ahead", "front"}) ? "before" : "after", place}}},
      {.part = part});
}

Read cappedPauses(const Said& said, const Context&) {
  if (said.hasAmountOf(Amount::Role::Over) && said.hasMoreAmounts()) return pausesShortened(said);
  const auto most = said.amount();
  if (isAboutOne(said) || !most || most->isVague() || most->is(Unit::Percent)) return std::nullopt;
  const auto length = qint64(most->is(Unit::None) ? 1000 * most->number : most->number);
  return does(
      {.tool = "shorten_pauses", .arguments = {{"longer_than_ms", length}, {"target_duration_ms", length}}});
}

Read removePauses(const Said& said, const Context& context) {
  const bool isSilence =
      said.has({"silence"}) && !said.has({"all", "every", "long", "any"}) && !context.steps.isEmpty();
  if (isAboutOne(said) || isSilence) return takePauseBack(context);
  const auto over = said.amount({Unit::Milliseconds});
  return does(
      {.tool = "delete_silences", .arguments = {{"longer_than_ms", over ? qint64(over->number) : 1000}}});
}

Read trimEdges(const Said& said, const Context&) {
  Step step = {.tool = "trim_edge_silence"};
  const bool isStart = said.has({"start", "beginning", "front", "begin", "before", "opening", "top", "head"}),
             isEnd = said.has({"end", "ending", "after", "tail", "finish"});
  if (isStart && isEnd && said.has({"leave", "not", "but"})) return std::nullopt;
  if (isStart != isEnd && !said.has({"both", "ends", "edges", "either"}))
    step.arguments["edge"] = isStart ? "start" : "end";
  said.passPresentLength();
  auto kept = said.amount({Unit::Milliseconds});
  if (const auto to = kept ? std::nullopt : said.amountOf(Amount::Role::To); to && to->is(Unit::None))
    kept = Amount{.number = 1000 * to->number, .unit = Unit::Milliseconds};
  const bool isGone =
      kept && kept->isThere && said.has({"trim", "cut", "remove", "delete", "there", "there's", "off"});
  if (kept && !isGone) step.arguments["keep_ms"] = qint64(kept->number);
  return does(step);
}

Does insertPause(int side) {
  return [=](const Said& said, const Context& context) -> Read {
    constexpr qint64 kUsual = 500;
    if (said.has({"no", "without", "remove", "leave"})) return std::nullopt;  // "No pause after ..."
    if (said.isThere() && context.steps.value(0).is("go_to_words"))
      return std::nullopt;  // Before it, or after?
    const auto length = said.amount({Unit::Milliseconds});
    auto spot = spotIn(said, context);
    said.other();  // "Between “brick” and “before we go on”"
    const bool isEnd = !spot && said.has({"end"}),
               isEdge = isEnd || (!spot && said.has({"start", "beginning"}));
    if (isEdge) spot = Target{.kind = Kind::Everything};
    if (!spot) return std::nullopt;
    return does({.tool = "insert_pause",
                 .arguments = {{"duration_ms", length ? qint64(length->number) : kUsual}},
                 .places = {{isEdge     ? isEnd ? "after" : "before"
                             : side < 0 ? "before"
                                        : "after",
                             *spot}},
                 .remark = length ? QString() : QStringLiteral("I took half a second.")},
                {.part = spot});
  };
}

Read savedTime(const Said& said, const Context&) {
  const auto over = said.amountOf(Amount::Role::Over);
  const auto to = said.amount();
  Json arguments = {{"longer_than_ms", over ? qint64(over->number) : 1000}};
  if (to && (to->is(Unit::Percent) || to->is(Unit::Half)))
    arguments["shorten_by_percent"] = to->is(Unit::Half) ? 50 : int(to->number);
  else
    arguments["target_duration_ms"] = to ? qint64(to->number) : 0;
  return does({.tool = "preview_shorten_pauses", .arguments = arguments});
}

Does replace(const char* tool) {
  return [=](const Said& said, const Context& context) -> Read {
    const bool isAgain = said.text().isEmpty() && said.other().isEmpty() && context.asked &&
                         !context.asked->said->other().isEmpty();  // "In Ann's voice, please"
    const Said& named = isAgain ? *context.asked->said : said;
    const QString text = named.text(), other = named.other();
    const bool isSelection = context.recording.hasSelection && (text.isEmpty() || other.isEmpty());
    const bool isOneOf =
        (said.has({"one"}) && said.has({"of"})) || said.has({"what"});  // "With what he said"
    if (isOneOf || (said.place() != 0 && !said.speakers().isEmpty()))
      return std::nullopt;  // "Bob's second “starter”"
    const QString changed = isSelection && other.isEmpty() ? text : other;
    const bool isPart = !said.has({"replace", "change", "swap", "instead", "with", "exchange", "not"}) &&
                        text.count(u' ') > changed.count(u' ');
    const bool isNothing =
        !said.isQuoted() && isAny(wordsOf(changed).value(0), {"the", "a"}) && !changed.contains(u' ');
    if (isNothing || changed.isEmpty() || (text.isEmpty() && !isSelection) || isPart)
      return std::nullopt;  // "“Buy a scale” should be a pan"
    Step step = {.tool = tool, .arguments = {{"replacement_text", changed}}};
    if (isSelection) {
      if (said.mayGoOn()) return std::nullopt;
      step.places = {{"within", Target()}};
      return does(step);
    }
    step.arguments["target_text"] = text;
    if (said.place() != 0) step.arguments.update({{"occurrence", said.place()}, {"replace_all", false}});
    if (const QStringList speakers = said.speakers(); !speakers.isEmpty())
      step.places = {{"within", Target{.kind = Kind::Words,
                                       .text = text,
                                       .isQuoted = true,
                                       .speaker = speakers[0],
                                       .isEvery = true}}};
    Read reading = does(step, {.part = wordsThat(changed)});
    if (isAgain && context.recording.last.hasChanged) reading->takenBack = 1;
    return reading;
  };
}

Read renameSpeaker(const Said& said, const Context& context) {
  QString name = said.title();
  const QStringList speakers = said.speakers();
  const QString who = speakers.isEmpty() ? context.it.speaker : speakers[0];
  if (name.isEmpty() || name == who || numberAt(wordsOf(name), 0) || said.has({"before", "after", "front"}))
    return std::nullopt;  // "Dr." before it
  const bool isSurname = (said.has({"surname"}) || (said.has({"last", "family"}) && said.has({"name"}))) &&
                         !said.has({"without", "no", "not", "just", "only"});
  if (isSurname && !name.contains(u' ') && !who.isEmpty() && who != kHim && !who.startsWith(u"Speaker "))
    name.prepend(who.section(u' ', 0, 0) + u' ');
  if (name == name.toLower())  // Whoever types everything small doesn't want that to be shown.
    for (qsizetype at = 0; at < name.size(); ++at)
      if (at == 0 || name[at - 1] == u' ') name[at] = name[at].toUpper();
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = who},
              {.speaker = name});
}

Read setSpeaker(const Said& said, const Context& context) {
  const QStringList speakers = said.speakers();
  const QString text = said.text();
  if (speakers.isEmpty() || (text.isEmpty() && !context.recording.hasSelection)) return std::nullopt;
  const bool isSentence = said.has({"sentence", "line", "part", "bit"});
  const Target part = text.isEmpty() ? Target() : isSentence ? sentenceAbout(text) : wordsThat(text);
  return does({.tool = "set_speaker", .places = {{"target", part}}, .speaker = speakers[0]}, {.part = part});
}

Read setLoudness(const Said& said, const Context& context) {
  if (context.recording.hasSelection && said.has({"this"})) return std::nullopt;  // All has one loudness.
  constexpr double kPodcast = -16, kSpotify = -14, kBroadcast = -23;
  const auto loudness = said.amount({Unit::None, Unit::Decibels});
  const double goal = loudness                    ? -std::abs(loudness->number)
                      : said.has({"spotify"})     ? kSpotify
                      : said.has({"r128", "ebu"}) ? kBroadcast
                                                  : kPodcast;
  return does({.tool = "set_master_gain",
               .arguments = {{"target_lufs", goal}},
               .remark = loudness ? QString() : QStringLiteral("I took %1 LUFS.").arg(goal)});
}

Read reduceBreaths(const Said& said, const Context& context) {
  if (!said.text().isEmpty()) return std::nullopt;  // One of them
  const auto by = said.amount({Unit::Decibels});
  if (by)
    return does({.tool = "set_breath_reduction",
                 .arguments = {{"level", "custom"}, {"reduction_db", std::abs(by->number)}}});
  const auto vague = said.amount({Unit::Little, Unit::Lot}), share = said.amount({Unit::Percent, Unit::Half});
  if (share && share->is(Unit::Half)) return std::nullopt;  // There are three strengths, and dB.
  const QStringList speakers = said.speakers();
  const bool isGone = said.has({"remove", "delete", "out", "cut", "without", "kill", "rid"});
  if (isGone || !speakers.isEmpty() || context.recording.hasSelection) {
    const Target where = !speakers.isEmpty()
                             ? Target{.kind = Kind::Turns, .speaker = speakers[0], .isEvery = true}
                         : context.recording.hasSelection ? Target()
                                                          : Target{.kind = Kind::Everything};
    return does({.tool = "treat_breaths",
                 .arguments = {{"action", isGone ? "remove" : "reduce"}},
                 .places = {{"target", where}}});
  }
  const char* const level = said.has({"light", "lightly", "gentle", "gently", "slightly"}) ||
                                    (vague && vague->is(Unit::Little)) ||
                                    (share && share->number > 0 && share->number < 35)
                                ? "light"
                            : said.has({"strong", "strongly", "heavy", "heavily", "way", "maximum"}) ||
                                    vague || (share && share->number > 65)
                                ? "strong"
                                : "medium";
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}});
}

Read repairPlosives(const Said& said, const Context&) {
  const QString text = said.text();
  if (const QStringList speakers = said.speakers(); !speakers.isEmpty() && text.isEmpty())
    return does({.tool = "repair_plosives",
                 .places = {{"target", {.kind = Kind::Turns, .speaker = speakers[0], .isEvery = true}}}});
  if (text.size() < 3) return does({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}});
  return does({.tool = "repair_plosives", .places = {{"target", wordsThat(text)}}});
}

Read evenWords(const Said& said, const Context& context) {
  if (const auto amount = said.amount({Unit::Percent, Unit::None}))
    return does({.tool = "set_word_levelling_amount", .arguments = {{"percent", amount->number}}});
  const bool isPart = !said.text().isEmpty() || context.recording.hasSelection || !said.speakers().isEmpty();
  const auto part = isPart ? partIn(said, context) : std::nullopt;
  return part ? does({.tool = "correct_loudness", .places = {{"target", *part}}})
              : does({.tool = "set_word_volume_correction", .arguments = {{"enabled", true}}});
}

Read enhance(const Said& said, const Context& context) {
  if (said.has({"exciter"}) + said.has({"sublift"}) + said.has({"dravelor"}) > 1) return std::nullopt;
  const int sign = said.has({"less", "reduce", "lower", "down", "off", "fewer"}) ? -1 : 1;
  const Level which = said.has({"bass", "low", "lows", "sublift", "deep", "deeper", "boomy", "warm", "warmer",
                                "warmth", "body"})
                          ? Level::Sublift
                      : said.has({"compression", "compressor", "compress", "compressed", "dravelor"})
                          ? Level::Dravelor
                          : Level::Exciter;
  return levelled(which, sign, said, context);
}

Read spread(const Said& said, const Context&) {
  Step step = {.tool = "set_spatial", .arguments = {{"enabled", true}}};
  const auto amount = said.amount({Unit::Percent});
  if (amount || said.has({"full", "wider", "wide"}))
    step.arguments["spread"] = amount ? std::clamp(amount->number / 100, 0.0, 1.0) : 1.0;
  return does(step);
}

Read playNormally(const Said& said, const Context& context) {
  if (context.recording.last.hasChanged && !context.steps.isEmpty() &&
      context.steps.last().is("change_speed"))
    return Reading{.takenBack = 1};
  const auto speed = said.amount({Unit::Times, Unit::None});
  return does({.tool = "set_playback_speed", .arguments = {{"speed", speed ? speed->number : 1}}});
}

Read playFrom(const Said& said, const Context& context) {
  const QStringList speakers = said.speakers();
  const bool isPlayed = said.has({"play", "hear", "listen", "playback", "start", "run", "replay"});
  auto spot = spotIn(said, context);
  const bool isCounted = said.place() != 0 || said.has({"question", "answer"});
  if (!speakers.isEmpty() && said.text().isEmpty() && !isCounted)
    spot = Target{.kind = Kind::Turns, .speaker = speakers[0], .occurrence = 1};
  if (!spot) return std::nullopt;
  Step step = {.tool = "go_to_words", .places = {{"target", *spot}}};
  if (isPlayed) step.arguments = {{"play", true}};
  return does(step, {.part = spot});
}

Does named(const char* tool) {
  return [=](const Said& said, const Context&) {
    Step step = {.tool = tool};
    const QString name = said.title();
    if (!name.isEmpty()) step.arguments = {{"name", name}};
    return name.isEmpty() && tool != std::string_view("duplicate_composition") ? std::nullopt : does(step);
  };
}

Does ofVersion(const char* tool) {
  return [=](const Said& said, const Context& context) -> Read {
    const QStringList& all = context.recording.compositions;
    const int place = said.has({"called", "named"}) ? 0 : said.place();  // "The version called Final Mix"
    const QString named = said.versions().value(0),
                  version = named.isEmpty() && place != 0
                                ? all.value(place > 0 ? place - 1 : all.size() + place)
                                : named;
    const bool isOpen = version.isEmpty() && place == 0 && tool == std::string_view("delete_composition");
    return version.isEmpty() && !isOpen ? std::nullopt : does({.tool = tool, .composition = version});
  };
}

Read renameVersion(const Said& said, const Context& context) {
  const QString name = said.title(), version = said.versions().value(0),
                open = context.recording.openComposition;
  const bool isMeant = !version.isEmpty() || said.has({"version", "this", "it", "composition", "episode",
                                                       "title", "name", "one", "show", "recording"});
  if (!version.isEmpty() && said.has({"it"})) return std::nullopt;  // "Call it Teaser 2"
  if (name.isEmpty() || !isMeant) return std::nullopt;              // "Rename Margaret to Maggie"
  const Step step = {.tool = "rename_composition", .arguments = {{"name", name}}};
  if (version.isEmpty() || version == open) return does(step);
  // Only the open one can be renamed. Afterwards the one is open that was.
  return Reading{.steps = {{.tool = "switch_composition", .composition = version},
                           step,
                           {.tool = "switch_composition", .composition = open}}};
}

Read openExport(const Said& said, const Context& context) {
  Step step = {.tool = "open_export"};
  for (const char* const format : {"mp3", "wav"})
    if (said.has({format})) step.arguments["audio_format"] = format;
  if (said.has({"spotify"})) step.arguments["preset"] = "Spotify";
  if (said.has({"apple", "itunes"})) step.arguments["preset"] = "Apple Podcasts";
  if (const auto rate = said.amount({Unit::None})) {
    const bool isRate = rate->number > 63, isHertz = said.has({"khz", "k", "hz"}) || rate->number > 1000;
    if (isHertz)
      step.arguments["sample_rate_hz"] = int(rate->number > 1000 ? rate->number : 1000 * rate->number);
    else if (isRate)
      step.arguments["bitrate_kbps"] = int(rate->number);
    else if (rate->number < 0)
      step.arguments["loudness"] = QStringLiteral("%1 LUFS").arg(rate->number);
    else
      return std::nullopt;
  }
  if (context.recording.hasSelection && said.has({"this", "selection", "selected"}))
    step.arguments["selection"] = true;
  said.text();
  Read reading = does(step);
  const QString version = said.versions().value(0);
  if (!version.isEmpty() && version != context.recording.openComposition)
    reading->steps.prepend({.tool = "switch_composition", .composition = version});
  return reading;
}

Read exportText(const Said& said, const Context& context) {
  Read reading = openExport(said, context);
  if (reading)
    reading->steps.last().remark = QStringLiteral("For text and subtitles choose “Transcript” there.");
  return reading;
}

Read findText(const Said& said, const Context& context) {
  QString text = said.text();
  if (text.isEmpty()) text = said.fillers().value(0);
  if (text.isEmpty() && context.recording.hasSelection)  // "Who said this?"
    return does({.tool = "transcript_lines", .places = {{"target", Target()}}});
  if (text.isEmpty()) return std::nullopt;
  Step step = {.tool = "find_text", .arguments = {{"text", text}}};
  const QStringList speakers = said.speakers();
  if (!speakers.isEmpty()) step.speaker = speakers[0];
  Target there = said.has({"sentence", "line", "mention", "mentions", "mentioned", "about"})
                     ? sentenceAbout(text, true)
                     : wordsThat(text);
  there.speaker = speakers.value(0);
  return does(step, {.part = there});
}

Read findSpeech(const Said& said, const Context& context) {
  const QStringList speakers = said.speakers();
  if (said.text().isEmpty() && !speakers.isEmpty())
    return does({.tool = "find_speaker", .speaker = speakers[0]}, {.speaker = speakers[0]});
  if (isAboutAd(said)) {
    said.text();
    const Target ad = sentenceAbout(QStringLiteral("ad"));
    return does({.tool = "transcript_lines", .places = {{"target", ad}}}, {.part = ad});
  }
  return findText(said, context);
}

Read countThings(const Said& said, const Context& context) {
  if (said.has({"pause", "pauses", "gap", "gaps", "silences"})) return savedTime(said, context);
  if (said.has({"swear", "swearing", "swearwords", "curses", "profanity"}))
    return std::nullopt;  // Not counted
  said.speakers();
  return said.fillers().size() == 1 ? findText(said, context) : does({.tool = "get_transcript_stats"});
}

Read readPart(const Said& said, const Context& context) {
  auto part = partIn(said, context);
  if (!part) return does({.tool = "read_transcript"});
  const QString speaker = said.speakers().value(0);
  const bool isStart = said.has({"start", "beginning", "first", "begin"}),
             isEnd = said.has({"end", "last", "close"});
  if (part->kind == Kind::Turns && part->isEvery && (isStart || isEnd))
    part = Target{.kind = Kind::Turns, .speaker = speaker, .occurrence = isEnd ? -1 : 1};
  if (part->kind == Kind::Words)
    part = Target{.kind = Kind::Sentences, .text = part->text, .speaker = speaker, .isEvery = true};
  if (part->kind == Kind::Sentences && part->occurrence == 0) part->isEvery = true;
  return does({.tool = "transcript_lines", .places = {{"target", *part}}},
              {.part = part, .speaker = speaker});
}

Read measure(const Said& said, const Context& context) {
  if (said.has({"pause", "gap", "silence", "break"}) && !said.text().isEmpty())
    return does({.tool = "get_editor_state",
                 .places = {{said.has({"before"}) ? "before" : "after", wordsThat(said.text())}},
                 .level = Level::Pause});
  const bool isPart = !said.text().isEmpty() || isAboutAd(said) ||
                      (context.recording.hasSelection && said.has({"this", "selection", "selected"}));
  const auto part = isPart ? partIn(said, context) : std::nullopt;
  return part ? does({.tool = "measure_segments", .places = {{"targets", *part}}}, {.part = part})
              : does({.tool = "get_transcript_stats"});
}

Read tellLevel(const Said& said, const Context&) {
  const QStringList speakers = said.speakers();
  const Level level = !speakers.isEmpty()   ? Level::Speaker
                      : said.has({"music"}) ? Level::Music
                      : said.has({"noise"}) ? Level::Noise
                      : said.has({"player", "playback", "speed", "headphones"})
                          ? said.has({"speed", "fast"}) ? Level::Speed : Level::Player
                      : said.has({"master"}) ? Level::Master
                                             : Level::None;
  Reading reading;
  for (const QString& speaker : speakers)
    reading.steps << Step{.tool = "get_editor_state", .speaker = speaker, .level = level};
  reading.about.speaker = speakers.value(0);
  return speakers.isEmpty() ? does({.tool = "get_editor_state", .level = level}) : Read(reading);
}

Read turnOff(const Said& said, const Context& context) {
  static constexpr std::string_view kBreaths = "set_breath_reduction";
  static constexpr struct {
    const char* tool;
    std::initializer_list<const char*> words;
  } kSwitches[] = {
      {"set_breath_reduction", {"breath", "breaths", "breathing"}},
      {"set_plosive_repair", {"plosive", "plosives", "pops", "pop", "p", "ps"}},
      {"set_spatial", {"spatial", "stereo", "3d", "surround", "left", "right", "spread", "sides"}},
      {"set_word_volume_correction", {"word", "words"}},
      {"set_auto_level",
       {"levelling", "leveling", "level", "balance", "balancing", "auto", "even", "evening"}},
      {"set_velmor",
       {"velmor", "enhancement", "effects", "effect", "enhancing", "enhance", "voice", "voices"}}};
  Reading reading;
  for (const auto& [tool, words] : kSwitches)
    if (said.has(words) && (reading.steps.isEmpty() || said.has({"and"})))
      reading.steps << Step{
          .tool = tool, .arguments = tool == kBreaths ? Json{{"level", "off"}} : Json{{"enabled", false}}};
  if (reading.steps.isEmpty() && !context.steps.isEmpty() &&
      context.steps.last().arguments.value("enabled", false))  // "Turn it off again"
    reading.steps = {{.tool = context.steps.last().tool, .arguments = {{"enabled", false}}}};
  return reading.steps.isEmpty() ? std::nullopt : Read(reading);
}

Read separate(const Said& said, const Context&) {
  return does({.tool = said.has({"music", "song", "tune", "melody", "jingle", "hymn", "track's"})
                           ? "separate_background_music"
                           : "separate_background_noise"});
}

Read lowerNoiseThere(const Said& said, const Context& context) {
  constexpr double kUsual = -6;
  const bool isGone = said.has({"remove", "mute", "out", "kill", "delete", "silence", "off", "no"});
  const auto by = said.amount({Unit::Decibels, Unit::Percent, Unit::Half});
  const auto part = partIn(said, context);
  if (!part) return std::nullopt;
  const double gain = by && by->is(Unit::Decibels) ? -std::abs(by->number)
                      : by                         ? kUsual
                      : isGone                     ? kLowestLevel
                                                   : kUsual;
  return does({.tool = "set_background_noise_range",
               .arguments = {{"gain_db", gain}},
               .places = {{"target", *part}}});
}

/// One of several edits that wait: "put the brick sentence back"
Read rejectOne(const Said& said, const Context& context) {
  const QString text = said.text();
  if (text.isEmpty() || context.recording.last.waiting.isEmpty()) return std::nullopt;
  return does({.tool = "reject_pending", .arguments = {{"about", text}}});
}

/// "Undo the cut", after something else
bool isOfOther(const Said& said, const Context& context) {
  const Step last = context.steps.value(0);
  const bool isCut = said.has({"cut", "deletion", "delete", "removal"}) && !last.deletes(),
             isPart =
                 isAboutAd(said) || said.place() > 0 || said.has({"sentence", "answer", "question", "line"}),
             isThere = !last.places.isEmpty(), isNamed = said.has({"name", "pause", "pauses", "rename"});
  return isCut || (isPart && !isThere) || ((isPart || isNamed) && context.recording.last.changes.size() > 1);
}

Read undo(const Said& said, const Context& context) {
  const LastTurn& last = context.recording.last;
  if (const Read one = rejectOne(said, context)) return one;
  const auto count = said.amount({Unit::None});
  const bool hasOnlyTold =
      !context.steps.isEmpty() && std::ranges::all_of(context.steps, [](const Step& step) {
        return isHarmless(step) || step.is("set_playback") || step.is("go_to_words");
      });
  const bool isNothing =
      !last.hasChanged && !last.isByHand && !last.reply.isEmpty() && !(hasOnlyTold && said.has({"undo"}));
  if (isNothing && said.has({"that", "it", "this", "them"})) return std::nullopt;  // That changed nothing.
  if (isOfOther(said, context)) return std::nullopt;                               // Which one is it?
  return Reading{.takenBack = std::clamp(count ? int(count->number) : said.has({"both"}) ? 2 : 1, 1, 20)};
}

Read accept(const Said& said, const Context& context) {
  const KnownRecording& now = context.recording;
  const bool isOrder = said.has({"apply", "accept", "approve", "confirm", "commit"});
  if (!isOrder && now.last.offersNothing && now.waitingEdits > 0) return std::nullopt;
  if (!isOrder && now.waitingEdits == 0) return Reading{};
  return does({.tool = "accept_pending"});
}

Read reject(const Said& said, const Context& context) {
  const KnownRecording& now = context.recording;
  if (const Read one = rejectOne(said, context)) return one;
  const bool areAll = said.has({"edits", "changes", "all", "suggestions", "proposals", "everything"});
  if (areAll) return does({.tool = "reject_pending"});
  if (isOfOther(said, context)) return std::nullopt;
  if (now.last.hasChanged) return Reading{.takenBack = 1};  // Older edits aren't meant.
  const bool isOrder = said.has({"discard", "reject", "dismiss"});
  if (!isOrder && (now.waitingEdits == 0 || now.last.offersNothing || !now.last.reply.isEmpty()))
    return Reading{};
  return does({.tool = "reject_pending"});
}

Read whatWasDone(const Said&, const Context& context) {
  const QString& reply = context.recording.last.reply;
  return reply.isEmpty() ? std::nullopt : Read(Reading{.refusal = reply});
}

Read remark(const Said& said, const Context&) {
  return Reading{.refusal = said.has({"thanks", "thank", "thx", "cheers"})
                                ? QStringLiteral("You're welcome.")
                                : QStringLiteral("I changed nothing.")};
}

Read cant(const Said& said, const Context&) {
  return Reading{
      .refusal =
          said.has({"music", "jingle", "song"})
              ? QStringLiteral("I can't add, move, shorten or fade music. “Import Background Music” adds a "
                               "file, and I can turn it up or down.")
              : QStringLiteral("I can't do that. I can edit this recording, and open its export.")};
}

Read nothing(const Said&, const Context&) { return Reading{}; }
Read unreadable(const Said&, const Context&) { return std::nullopt; }

}  // namespace

const std::vector<Wish>& wishes() {
  static const std::vector<Wish> wishes = {
      {"", nothing},
      {"Remove filler words", removeFillers},
      {"Remove swear words",
       [](const Said& said, const Context&) -> Read {
         const QStringList speakers = said.speakers();
         if (said.place() != 0) return std::nullopt;  // "The second swear word"
         return speakers.isEmpty() ? does({.tool = "delete_profanity"})
                                   : does({.tool = "delete_phrases",
                                           .arguments = {{"phrases", kSwearWords}},
                                           .speaker = speakers[0]});
       }},
      {"Smooth out speech mistakes",
       [](const Said& said, const Context&) -> Read {
         const QStringList words = plainText(said.text()).split(u' ');
         if (said.place() != 0) return std::nullopt;  // "The second “you know”"
         Step step = {.tool = "remove_adjacent_repeats"};
         if (const QStringList speakers = said.speakers(); !speakers.isEmpty())
           step.places = {{"within", {.kind = Kind::Turns, .speaker = speakers[0], .isEvery = true}}};
         if (const auto range = said.range())
           step.places = {
               {"within",
                {.kind = Kind::Time, .startMs = qint64(range->first), .endMs = qint64(range->second)}}};
         const bool isOne = words.size() == 1 && !words[0].isEmpty();  // "The second “and”"
         if (isOne || (words.size() == 2 && words[0] == words[1] && said.other().isEmpty())) {
           Target repeated = wordsThat(words[0] + u' ' + words[0]);
           repeated.isEvery = true;
           step.places = {{"within", repeated}};
         } else if (said.isQuoted()) {
           return std::nullopt;  // "The repeated “you know”"
         }
         return does(step);
       }},
      {"Delete[ the {place}] {text}", removeWords},
      {"Delete the sentence about {text}",
       [](const Said& said, const Context& context) -> Read {
         Target about = sentenceAbout(said.text(), said.isQuoted());
         about.speaker = said.speakers().value(0);
         const bool areWords = said.isQuoted() && !said.has({"sentence", "line", "part", "bit", "passage",
                                                             "section", "question", "one", "phrase"});
         if (areWords) return removeWords(said, context);  // "He can skip “during a long winter”"
         return about.text.isEmpty() ? std::nullopt : removed(about);
       }},
      {"Delete everything after {text}", removeBetween(false, true)},
      {"Delete everything before {text}", removeBetween(true, false)},
      {"Delete everything from {text} to {other}", removeBetween(false, false)},
      {"Delete this", removeThis},
      {"Delete the last sentence", removeNth(-1)},
      {"Delete the first sentence", removeNth(1)},
      {"Delete the first {time}", removeTime(true)},
      {"Delete the last {time}", removeTime(false)},
      {"Delete everything {who} says", forSpeakers("delete_speaker")},
      {"Keep only {who}", keepSpeakers},
      {"Keep only this", keepPart},
      {"Remove the ad",
       [](const Said& said, const Context&) -> Read {
         said.text();
         const Target ad = sentenceAbout(QStringLiteral("ad"));
         if (said.has({"word", "words"})) return std::nullopt;
         const bool isPart = said.has({"sentence", "sentences", "line", "lines"});
         if (said.place() != 0 && (!isAboutAd(said) || (!isPart && std::abs(said.place()) > 1)))
           return std::nullopt;  // Another one
         if (said.place() != 0 && isPart)
           return removed(
               {.kind = Kind::Sentences, .occurrence = said.place(), .count = said.count(), .near = {ad}});
         return said.has({"after", "before", "next"}) ? std::nullopt : removed(ad);
       }},
      {"Move the sentence about {text} to the start", moveTo(-1)},
      {"Move the sentence about {text} to the end", moveTo(1)},
      {"Undo", undo},  // 20
      {"Redo", calls("redo")},
      {"Apply the edits", accept},
      {"Discard the edits", reject},
      {"Trim the beginning and end", trimEdges},
      {"Shorten long pauses[ to {time}]",
       [](const Said& said, const Context&) { return pausesShortened(said); }},
      {"Remove all pauses", removePauses},
      {"Shorten the pause after {text}[ to {time}]",
       [](const Said& said, const Context& context) { return pauseResized(1, said, context); }},
      {"Shorten the pause before {text}[ to {time}]",
       [](const Said& said, const Context& context) { return pauseResized(-1, said, context); }},
      {"Add a pause[ of {time}] after {text}", insertPause(1)},
      {"Add a pause[ of {time}] before {text}", insertPause(-1)},  // 30
      {"How much time would shorter pauses save?", savedTime},
      {"Replace {text}[ with {other}]", replace("replace_text"), "What shall it say instead?"},
      {"Replace {text}[ with {other}] in the speaker's voice", replace("replace_with_voice"),
       "What shall be said instead?"},
      {"Rename {who}[ to {other}]", renameSpeaker, "What is the right name?"},
      {"This is {who}", setSpeaker},
      {"Turn {who} up[ by {level}]", level(Level::Speaker, 1)},
      {"Turn {who} down[ by {level}]", level(Level::Speaker, -1)},
      {"Even out the speakers",
       [](const Said& said, const Context&) {
         said.speakers();
         return does({.tool = "set_auto_level", .arguments = {{"enabled", true}}});
       }},
      {"Make the whole recording louder[ by {level}]", level(Level::Master, 1)},
      {"Make the whole recording quieter[ by {level}]", level(Level::Master, -1)},  // 40
      {"Set the loudness to {loudness} LUFS", setLoudness},
      {"Turn the music down[ by {level}]", level(Level::Music, -1)},
      {"Turn the music up[ by {level}]", level(Level::Music, 1)},
      {"Remove the music", level(Level::Music, 0)},
      {"Reduce the background noise[ by {level}]", level(Level::Noise, -1)},
      {"Remove the background noise", level(Level::Noise, 0)},
      {"Reduce the breaths", reduceBreaths},
      {"Turn on plosive repair", repairPlosives},
      {"Even out the loudness of the words", evenWords},
      {"Enhance the voices automatically", calls("apply_velmor_auto")},  // 50
      {"Turn on spatial audio", spread},
      {"Make {who} 10% faster",
       [](const Said& said, const Context& context) { return paced(1, said, context); }},
      {"Make {who} 10% slower",
       [](const Said& said, const Context& context) { return paced(-1, said, context); }},
      {"Make this 10% faster",
       [](const Said& said, const Context& context) { return paced(1, said, context); }},
      {"Make this 10% slower",
       [](const Said& said, const Context& context) { return paced(-1, said, context); }},
      {"Play",
       [](const Said& said, const Context& context) {
         return said.has({"there"}) ? playFrom(said, context)
                                    : does({.tool = "set_playback", .arguments = {{"action", "play"}}});
       }},
      {"Pause", calls("set_playback", {{"action", "pause"}})},
      {"Play from {text}", playFrom},
      {"Play from the start",
       [](const Said&, const Context&) {
         return does({.tool = "go_to_words",
                      .arguments = {{"play", true}},
                      .places = {{"target", {.kind = Kind::Time, .startMs = 0, .endMs = 0}}}});
       }},
      {"Play from {time}", playFrom},  // 60
      {"Play faster", listened(1)},
      {"Play slower", listened(-1)},
      {"Play at normal speed", playNormally},
      {"Turn the player volume up", level(Level::Player, 1)},
      {"Turn the player volume down", level(Level::Player, -1)},
      {"Create a new version[ called {other}]", named("create_composition"), "What shall it be called?"},
      {"Copy this version[ as {other}]",
       [](const Said& said, const Context& context) {
         Read copy = named("duplicate_composition")(said, context);
         const QString version = said.versions().value(0);
         if (!version.isEmpty() && version != context.recording.openComposition)
           copy->steps.prepend({.tool = "switch_composition", .composition = version});
         return copy;
       }},
      {"Open {version}", ofVersion("switch_composition")},
      {"Delete {version}", ofVersion("delete_composition")},
      {"Rename this version[ to {other}]", renameVersion, "What shall it be called?"},  // 70
      {"Which versions are there?", calls("list_compositions")},
      {"Export as MP3", openExport},
      {"Give feedback", calls("ask_for_feedback")},
      {"How long is the recording?", measure},
      {"How loud is the recording?",
       [](const Said& said, const Context& context) {
         const bool isThis = context.recording.hasSelection && said.has({"this", "selection"});
         const auto part = said.text().isEmpty() && !isThis ? std::nullopt : partIn(said, context);
         return part ? does({.tool = "measure_loudness", .places = {{"target", *part}}})
                     : does({.tool = "measure_loudness"});
       }},
      {"Who speaks how much?",
       [](const Said& said, const Context&) {
         said.speakers();
         return does({.tool = "get_transcript_stats"});
       }},
      {"Where is {text} said?", findSpeech},
      {"How often is {text} said?", findText},
      {"Who says {text}?", findText},
      {"What is the recording about?", calls("read_transcript")},  // 80
      {"How many words are there?", countThings},
      {"What can you do?", says(kHelp)},
      {"Is my work saved?", says(kSaved)},
      {"", remark},
      {"", cant},
      {"", nothing},
      {"", nothing},
      {"", removeThis},
      {"", keepPart},
      {"", moveBeside},  // 90
      {"Remove {who}'s filler words", removeFillers},
      {"Mute {who}", level(Level::Speaker, 0)},
      {"Put the music on a track of its own", separate},
      {"", lowerNoiseThere},
      {"",
       [](const Said& said, const Context& context) -> Read {
         return namesPart(said, context) ? toPart({.tool = "correct_loudness"})(said, context) : std::nullopt;
       }},
      {"", turnOff},
      {"Give the voices more treble", enhance},
      {"", readPart},
      {"How loud is {who} set?", tellLevel},
      {"Export the subtitles", exportText},  // 100
      {"{who} said {text}", setSpeaker},
      {"Rename {version} to {other}", renameVersion},
      {"", toPart({.tool = "go_to_words", .arguments = {{"play", true}}})},
      {"Who is louder?", tellLevel},
      {"Find the breaths", calls("detect_breaths")},
      {"", [](const Said& said, const Context& context) { return further(true, said, context); }},
      {"", [](const Said& said, const Context& context) { return further(false, said, context); }},
      {"", nothing},
      {"", nothing},
      {"", whatWasDone},  // 110
      {"", cappedPauses},
      {"", toPart({.tool = "delete_between"})},
      {"", nothing},
      {"", unreadable},  // Several wishes, one that is limited, and other languages
      {"", unreadable},
      {"", unreadable},
  };
  return wishes;
}

bool isHarmless(const Step& step) { return isReadOnlyTool(QString::fromLatin1(step.tool)); }
