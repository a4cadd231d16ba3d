#include "backend/assistant/language/wishes.h"

#include <QRegularExpression>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/agreement.h"
#include "backend/assistant/language/deeds.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/sentence_search.h"
#include "backend/text/spoken_kinds.h"

namespace {

using std::bind_front;
using Kind = Target::Kind;
using Unit = Amount::Unit;

constexpr char kHelp[] =
    "I edit this recording for you. Ask me in plain words, such as “Remove filler words” or “Make the first "
    "speaker louder”: “Actions” shows more of them. Cuts wait until you apply them, and “undo” takes back "
    "what I did.";
constexpr char kCalled[] = "What shall it be called?";

/// `isForAll`: the same, whoever is named, but not for some only
auto calls(const Step& step, bool isForAll = false) {
  return [=](const Said& said, const Context& context) -> Read {
    const qsizetype named = isForAll ? said.speakers().size() : 0;
    return named > 1 && named < context.recording.speakers.size() ? std::nullopt : does(step);
  };
}
auto callsThere(const Step& step) {
  return [=](const Said& said, const Context& context) { return toPart(step, partIn(said, context)); };
}
auto says(const char* text) {
  return [=](const Said&, const Context&) { return Plan{.refusal = QString::fromUtf8(text)}; };
}

bool isSelected(const Said& said, const Context& context) {
  return context.recording.hasSelection && said.has("this selection selected");
}

Target speechOf(const QString& speaker) { return {.kind = Kind::Turns, .speaker = speaker, .isEvery = true}; }

Target allWords(const QString& text, const QString& speaker = {}) {
  return {.kind = Kind::Words, .text = text, .isQuoted = true, .speaker = speaker, .isEvery = true};
}

Read removed(const std::optional<Target>& part) {
  const bool areSentences = part && (part->kind == Kind::Sentences || part->kind == Kind::Turns);
  return toPart({.tool = areSentences ? "delete_sentences" : "delete_between"}, part);
}

Read removeFillers(const Said& said, const Context& context) {
  const QStringList words = said.fillers();
  const Json phrases = words.isEmpty() ? kFillers : words;
  const Step each = {.tool = "delete_phrases", .arguments = {{"phrases", phrases}, {"filler_safe", true}}};
  if (!said.whom().isEmpty()) return toSpeakers(each, said, context);
  return does(
      {.tool = "delete_fillers", .arguments = words.isEmpty() ? Json::object() : Json{{"words", words}}});
}

Read removeSwearWords(const Said& said, const Context& context) {
  if (said.whom().isEmpty()) return does({.tool = "delete_profanity"});
  return toSpeakers({.tool = "delete_phrases", .arguments = {{"phrases", kSwearWords}}}, said, context);
}

Read removeRepeats(const Said& said, const Context&) {
  static const QRegularExpression twice("\\b(\\S+(?: \\S+){0,3}) \\1\\b");
  const QString text = plainText(said.text()),
                repeated = twice.match(text).captured();  // "If we if we", not "the repeated “you know”"
  if (said.names("sentences") || (repeated.isEmpty() && text.contains(u' '))) return std::nullopt;
  Step step = {.tool = "remove_adjacent_repeats"};
  if (const QString who = said.speakers().value(0); !who.isEmpty()) step.places = {{"within", speechOf(who)}};
  if (!text.isEmpty() && !said.has("like example"))  // "Stutters like “I I”"
    step.places = {{"within", allWords(repeated.isEmpty() ? text + u' ' + text : repeated)}};
  return does(step);
}

Read removeWords(const Said& said, const Context& context) {
  Target words = wordsThat(said.text());
  if (words.text.isEmpty()) return std::nullopt;
  if (said.names("twice")) return removeRepeats(said, context);      // "Every “and” that is said twice"
  if (!said.isQuoted() && withoutArticle(words.text) != words.text)  // "The kettle" is more than the words.
    return removed(partAbout(words.text, said));
  words.speaker = said.speakers().value(0);
  words.occurrence = said.place();
  if (const QString other = said.other(); !other.isEmpty()) {
    words.near = {sentenceAbout(other)};
  } else if (const auto area = limitIn(said)) {
    words.near = {*area};
    words.beside = said.side();
  }
  const bool areAll = said.has("every all each both wherever everywhere") ||
                      kFillers.contains(plainText(words.text), Qt::CaseInsensitive);
  if (words.occurrence != 0 || !words.near.isEmpty() || !areAll) return removed(words);
  const Step step = {.tool = "delete_phrases", .arguments = {{"phrases", QStringList(words.text)}}};
  return words.speaker.isEmpty() ? does(step, {.part = words}) : toSpeakers(step, said, context);
}

Read removeThis(const Said& said, const Context& context) {
  const bool isNamed = namesPart(said, context) || said.hasTimes() ||
                       said.has("these those them next after before previous following"),
             isPause = context.last.steps.value(0).tool.ends_with("_pause") && said.names("it that") &&
                       !context.recording.hasSelection;  // What is there needn't go.
  return isNamed && !isPause && !said.has("speaker") ? removed(partIn(said, context)) : std::nullopt;
}

Read removeSentence(const Said& said, const Context& context) {
  if (said.isQuoted() || said.side() != 0) return removeThis(said, context);  // "Skip “during a long winter”"
  Target about = partAbout(said.text(), said);
  about.speaker = said.speakers().value(0);
  about.isEvery = said.has("every all each");
  return about.text.isEmpty() ? std::nullopt : removed(about);
}

Read removeSide(int side, const Said& said, const Context& context) {
  if (said.withoutLimit().names("sentence sentences line lines"))
    return removeThis(said, context);  // "The two sentences after ..."
  const auto spot = spotIn(said, context);
  if (!spot || said.side() == -side) return std::nullopt;
  Target part = allBeside(side, *spot);
  if (said.names("from")) part.leavesEnds = false;
  return removed(part);
}

Read removeBetween(const Said& said, const Context& context) {
  const auto part = partIn(said, context);
  return part && part->kind == Kind::Between ? removed(part) : std::nullopt;
}

/// The others go. The pauses between those who stay are theirs.
Read keepSpeakers(const Said& said, const Context& context) {
  QStringList others = context.recording.speakers;
  for (const QString& speaker : said.speakers())
    others.removeAll(speaker == kHim ? context.last.about.speaker : speaker);
  if (said.namesHisThing() || others.isEmpty() || others.size() == context.recording.speakers.size())
    return std::nullopt;
  Plan reading = {.about = {.speaker = said.speakers().value(0)}};
  for (const QString& speaker : std::as_const(others))
    reading.steps << Step{.tool = "delete_speaker", .speaker = speaker};
  return reading;
}

Read keepPart(const Said& said, const Context& context) {
  const bool isRest = said.has("rest else except but other others nothing");
  if (isRest && said.side() != 0)
    return removeSide(said.side(), said, context);  // "The rest after it can go"
  if (!isRest && said.has("cut delete remove lose drop"))
    return removeThis(said, context);  // "Cut only this part"
  return toPart({.tool = "keep_only"}, partIn(said, context));
}

/// To the start or the end of all, or next to other words
Read moved(bool isBeside, int side, const Said& said, const Context& context) {
  const QString text = said.text(),
                passage = said.passage().isEmpty() ? QString() : said.withoutLimit().passage();
  auto there = !isBeside             ? Target{.kind = Kind::Everything}
               : said.side() == side ? limitIn(said)
                                     : std::nullopt;
  if (const QString other = there ? there->text : said.other(); isBeside && !other.isEmpty())
    there = sentenceAbout(other, true);
  auto part = !passage.isEmpty() ? std::optional(sentenceAbout(passage))
              : text.isEmpty()   ? partIn(said, context)
                                 : std::optional(partAbout(text, said));
  said.has("first last");
  const bool areTwo = said.names("question") && said.names("answer");  // "The question and its answer"
  if (!part || !there || areTwo || (isBeside && part->text.isEmpty() && part->occurrence == 0))
    return std::nullopt;
  if (isBeside)
    part->near = {}, part->beside = 0;
  else if (!text.isEmpty())
    part->speaker = said.speakers().value(0);
  const Step last = context.last.steps.value(0);
  const bool isAgain =
      context.recording.last.hasChanged && last.is("move_between") && part == context.last.about.part;
  if (isAgain) part = last.places[0].target;  // "Actually, put it first": from where it was
  Read reading = toPart({.tool = "move_between", .places = {{side < 0 ? "before" : "after", *there}}}, part);
  reading->takenBack = int(isAgain);
  return reading;
}

Read replace(const char* tool, const Said& said, const Context& context) {
  const bool isAgain = said.ownTexts() == 0 && context.last.asked;  // "In Ann's voice, please"
  const Said& named = isAgain ? *context.last.asked->said : said;
  const QString text = named.text(), other = named.other(), speaker = said.speakers().value(0);
  const bool isThis = text.isEmpty() && context.recording.hasSelection;
  if (other.isEmpty() || (text.isEmpty() && !isThis) || (said.place() != 0 && !speaker.isEmpty()) ||
      (!named.isQuoted() && isKindOfPassage(withoutArticle(text))))  // "The price" isn't the word.
    return std::nullopt;
  Step step = {.tool = tool, .arguments = {{"replacement_text", other}}};
  if (!isThis) step.arguments["target_text"] = text;
  if (said.place() != 0) step.arguments.update({{"occurrence", said.place()}, {"replace_all", false}});
  if (isThis || !speaker.isEmpty()) step.places = {{"within", isThis ? Target() : allWords(text, speaker)}};
  Read reading = does(step, {.part = wordsThat(other)});
  if (isAgain && context.recording.last.hasChanged) reading->takenBack = 1;
  return reading;
}

Read renameSpeaker(const Said& said, const Context& context) {
  QString name = said.title();
  if (name.isEmpty() || numberAt(wordsOf(name), 0) || isTalk(name) ||
      hasAny(wordsOf(name), "it's i'm he's she's") || said.names("but could") ||
      (said.names("is") && context.recording.speakers.contains(name)))
    return std::nullopt;
  const QString who = said.speakers().value(0, context.last.about.speaker);
  const QString signs = said.signs().join(u' ');
  const bool isFirst = signs.contains(u"first nam"),
             isLast = signs.contains(u"last nam") || signs.contains(u"family nam") || said.names("surname");
  if ((isFirst || isLast) && !name.contains(u' ') && !who.startsWith(u"Speaker ")) {
    said.place();  // "Ann's surname is Leigh": the rest stays.
    const qsizetype first = who.indexOf(u' '), last = who.lastIndexOf(u' ');
    name = isFirst ? name + (first < 0 ? QString() : who.sliced(first))
                   : (last < 0 ? who : who.first(last)) + u' ' + name;
  }
  return does({.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = who},
              {.speaker = name});
}

Read setSpeaker(const Said& said, const Context& context) {
  const bool isNamed = !said.text().isEmpty() || context.recording.hasSelection;
  const auto part = isNamed ? spotIn(said, context) : std::nullopt;
  const QStringList speakers = said.speakers();
  return speakers.size() == 1 ? toPart({.tool = "set_speaker", .speaker = speakers[0]}, part) : std::nullopt;
}

Read removePauses(const Said& said, const Context& context) {
  if (isAboutOne(said))  // "The pause here"
    return context.recording.hasSelection ? pauseResized(1, said, context) : std::nullopt;
  const auto over = said.amountOf(Amount::Role::Over);
  return does({.tool = "delete_silences",
               .arguments = {{"longer_than_ms",
                              over ? qint64(over->number * (over->is(Unit::None) ? 1000 : 1)) : 1000}}});
}

Read trimEdges(const Said& said, const Context&) {
  Step step = {.tool = "trim_edge_silence"};
  const bool isStart = said.has("start beginning front begin before opening top head"),
             isEnd = said.has("end ending after tail finish");
  said.speakers();  // "Before Ann starts"
  if (isStart != isEnd) step.arguments["edge"] = isStart ? "start" : "end";
  return does(step);
}

Read insertPause(int side, const Said& said, const Context& context) {
  const auto length = said.amount({Unit::Milliseconds});
  const auto spot = spotIn(said, context);
  said.other();  // "Between “brick” and “before we go on”"
  if (said.names("cut remove delete close shorten shorter") || said.signs().join(u' ').contains(u"no paus"))
    return std::nullopt;
  return toPart({.tool = "insert_pause",
                 .arguments = {{"duration_ms", length ? qint64(length->number) : 500}},
                 .remark = length ? QString() : "I took half a second."},
                spot, side);
}

/// One of several edits that wait: "put the brick sentence back", "apply the first one"
Read decideOne(const char* tool, const Said& said, const Context& context) {
  if (const int place = said.place(); place != 0)
    return does({.tool = tool, .arguments = {{"place", place}}});
  QStringList named;  // "The tent sentence"
  for (const Word& word : said.words())
    if (!goesWith(stemOf(word.key), wish::Undo) &&
        !sentencesAbout(word.key, false, {context.recording.cut}, {0}).places.isEmpty())
      said.has(word.key.toStdString()), named << word.text;
  const QString text = context.recording.waitingEdits == 0 ? QString() : said.text(),
                about = named.isEmpty() ? text : named.join(u' ');
  return about.isEmpty() ? std::nullopt : does({.tool = tool, .arguments = {{"about", about}}});
}

Read undo(const Said& said, const Context& context) {
  const LastTurn& last = context.recording.last;
  const Thing thing = thingIn(said);
  const QString who = said.speakers().value(0), speaker = who == kHim ? context.last.about.speaker : who;
  const int count = int(last.changes.size());
  const bool isFirst = said.place() > 0 && context.recording.waitingEdits == 0;  // "The first change"
  const int place = said.place() - (isFirst ? count + 1 : 0);
  const bool isLast = place < 0;  // "Undo the last two things"
  if (const Read one = isLast ? Read() : decideOne("reject_pending", said, context)) return one;
  if (place < -1 || ((thing != Thing::Other || !speaker.isEmpty()) && place == 0 && said.text().isEmpty())) {
    said.fillers();
    if (const Read one = undoNamed(thing, speaker, place, context)) return one;
    if (count > 0) return std::nullopt;
  }
  if (thing == Thing::Other && count > 0 && !said.isQuoted() && said.has("all everything"))
    return Plan{.takenBack = count};
  const auto many = isLast ? std::optional(Amount{.number = double(said.count())})
                    : said.has("times steps changes edits things") ? said.amount({Unit::None, Unit::Times})
                                                                   : std::nullopt;  // "It was forty"
  const bool isUndo = said.has("undo"), isThat = said.has("that it this them"),
             isNothing =  // That changed nothing.
             !last.hasChanged && !last.isByHand && isThat &&
             (last.offersNothing || (!last.reply.isEmpty() && !(isUndo && !context.last.steps.isEmpty())));
  if (isNothing || !said.text().isEmpty()) return std::nullopt;
  const int named = said.has("both") && count != 1 ? 2 : 1;  // One change may have been both.
  return Plan{.takenBack = std::clamp(many ? int(many->number) : named, 1, 20)};
}

/// What was cut, and isn't applied yet: some words, or all
Read bringBack(const Said& said, const Context& context) {
  const bool areAll = context.recording.waitingEdits > 0 && !said.isQuoted() &&
                      said.has("everything all parts cuts passages");
  return areAll ? does({.tool = "reject_pending", .arguments = {{"about", ""}}}) : undo(said, context);
}

/// "Yes" and "no" are only about edits that were offered.
bool isOffered(const KnownRecording& now) { return now.waitingEdits > 0 && !now.last.offersNothing; }

Read accept(const Said& said, const Context& context) {
  if (const Read one = decideOne("accept_pending", said, context)) return one;
  const bool isOrder = said.has("apply accept approve confirm commit");
  return isOrder || isOffered(context.recording) ? does({.tool = "accept_pending"}) : Plan{};
}

Read reject(const Said& said, const Context& context) {
  const KnownRecording& now = context.recording;
  if (const Read one = decideOne("reject_pending", said, context)) return one;
  const bool areAll = said.has("edits changes all suggestions proposals everything");
  if (!areAll && now.last.hasChanged) return Plan{.takenBack = 1};  // Older edits aren't meant.
  const bool areOffered = isOffered(now) && now.last.reply.isEmpty();
  return areAll || areOffered || said.has("discard reject dismiss") ? does({.tool = "reject_pending"})
                                                                    : Plan{};
}

Read whatWasDone(const Said&, const Context& context) {
  const QString& reply = context.recording.last.reply;
  return reply.isEmpty() ? std::nullopt : Read(Plan{.refusal = reply});
}

Read setLoudness(const Said& said, const Context& context) {
  const auto loudness = said.amount({Unit::None, Unit::Decibels});
  if (isSelected(said, context) || said.names("speakers")) return std::nullopt;  // All has one loudness.
  const bool isGain = loudness && std::abs(loudness->number) < 10,  // "Master to -3" is no loudness.
      isPeak = isGain && said.has("normalise normalize normalised normalized peak peaks");
  const double usual = said.has("spotify")    ? -14
                       : said.has("r128 ebu") ? -23
                                              : -16,
               goal = isGain     ? loudness->number
                      : loudness ? -std::abs(loudness->number)
                                 : usual;
  return does({.tool = "set_master_gain",
               .arguments = {{isPeak   ? "peak_db"
                              : isGain ? "gain_db"
                                       : "target_lufs",
                              goal}},
               .remark = isPeak     ? QStringLiteral("That brings the highest peak to %1 dB.").arg(goal)
                         : loudness ? QString()
                                    : QStringLiteral("I took %1 LUFS.").arg(goal)});
}

Read reduceBreaths(const Said& said, const Context& context) {
  const bool isGone = said.has("remove delete out cut without kill rid off");
  const QStringList speakers = said.speakers();
  if (isGone || !speakers.isEmpty()) {
    const Kind all = context.recording.hasSelection ? Kind::Selection : Kind::Everything;
    return does({.tool = "treat_breaths",
                 .arguments = {{"action", isGone ? "remove" : "reduce"}},
                 .places = {{"target", speakers.isEmpty() ? Target{.kind = all} : speechOf(speakers[0])}}});
  }
  const bool isLittle = said.has("light lightly gentle gently slightly bit little"),
             isLot = said.has("strong strongly heavy heavily lot much");
  const char* const level = isLittle ? "light" : isLot ? "strong" : "medium";
  return does({.tool = "set_breath_reduction", .arguments = {{"level", level}}});
}

Read spareBreaths(const Said& said, const Context& context) {
  if (said.has("reduction") && said.has("more stronger")) return reduceBreaths(said, context);
  const bool isLess = QStringList{"medium", "strong", "custom"}.contains(context.recording.breathReduction) &&
                      !said.has("back again restore");
  return does({.tool = "set_breath_reduction", .arguments = {{"level", isLess ? "light" : "off"}}});
}

Read evenWords(const Said& said, const Context& context) {
  if (const auto amount = said.amount({Unit::Percent, Unit::None}))
    return does({.tool = "set_word_levelling_amount", .arguments = {{"percent", amount->number}}});
  if (said.speakers().isEmpty() && !context.recording.hasSelection)
    return does({.tool = "set_word_volume_correction", .arguments = {{"enabled", true}}});
  return toPart({.tool = "correct_loudness"}, partIn(said, context));
}

Read levelPart(const Said& said, const Context& context) {
  return levelled(Level::Part, levelWay(said), said, context);
}

Read enhance(int sign, const Said& said, const Context& context) {
  if (said.hasMoreAmounts()) return std::nullopt;  // "Exciter 40, sublift 20"
  const bool isBass = said.has("bass low lows sublift deep deeper warm warmer warmth"),
             isDense = said.has("compression compressor compress compressed dravelor");
  return levelled(isBass ? Level::Sublift : isDense ? Level::Dravelor : Level::Exciter, sign, said, context);
}

Read separate(const Said& said, const Context&) {
  const bool isNoise = said.has("noise noises hum hiss wind traffic");
  return does({.tool = isNoise ? "separate_background_noise" : "separate_background_music"});
}

Read playNormally(const Said& said, const Context& context) {
  if (context.last.steps.value(0).is("change_speed") && context.recording.last.hasChanged)
    return Plan{.takenBack = 1};
  const auto speed = said.amount({Unit::Times, Unit::None});
  return does({.tool = "set_playback_speed", .arguments = {{"speed", speed ? speed->number : 1}}});
}

Read playFrom(const Said& said, const Context& context) {
  const bool isEnd = !said.limit() && said.text().isEmpty() && said.has("end ending");
  const auto spot = isEnd ? Target{.kind = Kind::Time, .startMs = -10'000} : spotIn(said, context);
  const bool isPlayed = said.has("play hear listen playback start run replay");
  return toPart({.tool = "go_to_words", .arguments = isPlayed ? Json{{"play", true}} : Json::object()}, spot);
}

/// Makes a version, or names one. Only the open one can be copied or renamed.
Read nameVersion(const char* tool, const Said& said, const Context& context) {
  const QString name = said.title(), open = context.recording.openComposition;
  Step step = {.tool = tool};
  if (!name.isEmpty()) step.arguments = {{"name", name}};
  const bool isOfPart =
      said.has("with only based") || (said.names("beginning start end") && !said.words()[0].is("start"));
  if (isOfPart || (name.isEmpty() && !step.is("duplicate_composition"))) return std::nullopt;
  const QString version = step.is("create_composition") ? open : said.versions().value(0, open);
  if (version == open) return does(step);
  return Plan{.steps = {{.tool = "switch_composition", .composition = version}, step}};
}

Read toVersion(const char* tool, const Said& said, const Context&) {
  const QStringList versions = said.versions();
  const bool isNamed = !versions.isEmpty() || said.has("this");
  return isNamed ? does({.tool = tool, .composition = versions.value(0)}) : std::nullopt;
}

Read openExport(const Said& said, const Context& context) {
  Step step = {.tool = "open_export"};
  for (const char* const format : {"mp3", "wav"})
    if (said.has({format})) step.arguments["audio_format"] = format;
  while (said.amount()) continue;  // "48 kHz, 24 bit": that is chosen there.
  if (isSelected(said, context)) step.arguments["selection"] = true;
  return does(step);
}

Read findText(const Said& said, const Context& context) {
  const QString named = said.text().isEmpty() ? said.fillers().value(0) : said.text(),
                text = said.isQuoted() ? named : withoutArticle(named);
  if (text.isEmpty()) return toSpeakers({.tool = "find_speaker"}, said, context);
  const bool isTopic = said.has("sentence line mention mentions mentioned about");
  Target there = isTopic ? sentenceAbout(text, true) : wordsThat(text);
  if (!isTopic && said.fillers().isEmpty()) there.count = 0;  // "Delete it": also the sentence is shown.
  there.speaker = said.speakers().value(0);
  Step step = {.tool = "find_text", .arguments = {{"text", text}}};
  if (!there.speaker.isEmpty()) step.speaker = there.speaker;
  return does(step, {.part = there});
}

Read countThings(const Said& said, const Context& context) {
  said.speakers();
  return said.fillers().size() == 1 ? findText(said, context) : does({.tool = "get_transcript_stats"});
}

Read readPart(const Said& said, const Context& context) {
  auto part = partIn(said, context);
  if (!part) return does({.tool = "read_transcript"});
  if (part->kind == Kind::Words) part->kind = Kind::Sentences, part->isEvery = true;
  return toPart({.tool = "transcript_lines"}, part);
}

Read measured(const Said& said, const Context& context) {
  const bool isPart = isSelected(said, context) || said.place() != 0 || !said.passage().isEmpty();
  return isPart ? toPart({.tool = "measure_segments"}, partIn(said, context))
                : does({.tool = "get_transcript_stats"});
}

Read remark(const Said& said, const Context& context) {
  const bool isThanks = said.has("thanks thank thx cheers");
  return says(isThanks ? "You're welcome." : "All right, I leave it as it is.")(said, context);
}

Read unreadable(const Said&, const Context&) { return std::nullopt; }

}  // namespace

const QList<Wish>& wishes() {
  using namespace wish;
  static const Wish kWishes[] = {
      {{RemoveFillers, RemoveTheirFillers}, removeFillers},
      {{RemoveSwearWords}, removeSwearWords},
      {{RemoveRepeats}, removeRepeats},
      {{DeleteWords}, removeWords},
      {{DeleteSentenceAbout}, removeSentence},
      {{DeleteFromTo}, removeBetween},
      {{DeleteSpeaker}, bind_front(toSpeakers, Step{.tool = "delete_speaker"})},
      {{KeepSpeaker}, keepSpeakers},
      {{Undo}, undo},
      {{Redo}, calls({.tool = "redo"})},
      {{Apply}, accept},
      {{Discard}, reject},
      {{TrimEnds}, trimEdges},
      {{ShortenPauses}, bind_front(pausesShortened, false)},
      {{RemovePauses}, removePauses},
      {{CountPauses}, calls({.tool = "get_transcript_stats"}, true)},
      {{ReplaceText}, bind_front(replace, "replace_text"), "What shall it say instead?"},
      {{ReplaceSpoken}, bind_front(replace, "replace_with_voice"), "What shall be said instead?"},
      {{RenameSpeaker}, renameSpeaker, "What is the right name?"},
      {{SetSpeaker, SaidBySpeaker}, setSpeaker},
      {{LevelSpeakers}, calls({.tool = "set_auto_level", .arguments = {{"enabled", true}}}, true)},
      {{SetLoudness}, setLoudness},
      {{RemoveMusic}, bind_front(levelled, Level::Music, 0)},
      {{RemoveNoise}, bind_front(levelled, Level::Noise, 0)},
      {{ReduceBreaths}, reduceBreaths},
      {{RepairPlosives}, calls({.tool = "set_plosive_repair", .arguments = {{"enabled", true}}}, true)},
      {{EvenWords}, evenWords},
      {{EnhanceVoices}, calls({.tool = "apply_velmor_auto"})},
      {{SpatialAudio}, calls({.tool = "set_spatial", .arguments = {{"enabled", true}}})},
      {{Play}, calls({.tool = "set_playback", .arguments = {{"action", "play"}}})},
      {{PausePlayer}, calls({.tool = "set_playback", .arguments = {{"action", "pause"}}})},
      {{PlayFromWords, PlayFromTime}, playFrom},
      {{PlayFromStart},
       calls({.tool = "go_to_words", .arguments = {{"play", true}}, .places = {{"target", momentAt(0)}}})},
      {{PlayNormally}, playNormally},
      {{NewVersion}, bind_front(nameVersion, "create_composition"), kCalled},
      {{CopyVersion}, bind_front(nameVersion, "duplicate_composition")},
      {{OpenVersion}, bind_front(toVersion, "switch_composition")},
      {{DeleteVersion}, bind_front(toVersion, "delete_composition")},
      {{RenameVersion, RenameThatVersion}, bind_front(nameVersion, "rename_composition"), kCalled},
      {{ListVersions}, calls({.tool = "list_compositions"})},
      {{Export}, openExport},
      {{GiveFeedback}, calls({.tool = "ask_for_feedback"})},
      {{HowLong}, measured},
      {{HowLoud}, calls({.tool = "measure_loudness"})},
      {{WhoSpeaksHowMuch, CountAllWords}, countThings},
      {{FindWords, CountWords, WhoSays}, findText},
      {{WhatIsItAbout},
       calls({.tool = "read_transcript",
              .places = {{"target", {.kind = Kind::Time, .endMs = 60'000}}},
              .remark = "I can't sum it up. It begins like this:"})},
      {{Help}, says(kHelp)},
      {{IsItSaved}, says("Every edit is kept by itself. For a file to share, say “Export as MP3”.")},
      {{Remark}, remark},
      {{Cant},
       says("I can't do that. I can edit this recording, open its export, and turn the music up or down "
            "that “Import Background Music” adds.")},
      {{DeletePart, DeleteThis, DeleteLastSentence, DeleteFirstSentence, DeleteFirstSeconds,
        DeleteLastSeconds, DeleteAd},
       removeThis},
      {{KeepPart, KeepThis}, keepPart},
      {{MuteSpeaker}, bind_front(levelled, Level::Speaker, 0)},
      {{SeparateMusic}, separate},
      {{PartLevel}, levelPart},
      {{SwitchOff},
       says("Please switch that off in the editor's tools. “Undo” takes back what I switched on.")},
      {{ReadPart}, readPart},
      {{SpeakerLevel, WhoIsLouder}, calls({.tool = "get_editor_state"}, true)},
      {{ExportSubtitles}, calls({.tool = "open_export", .remark = "Choose “Transcript” there."})},
      {{PlayPart}, callsThere({.tool = "go_to_words", .arguments = {{"play", true}}})},
      {{FindBreaths}, calls({.tool = "detect_breaths"})},
      {{WhatWasDone}, whatWasDone},
      {{CapPauses}, bind_front(pausesShortened, true)},
      {{DeleteRange}, callsThere({.tool = "delete_between"})},
      {{Several, Limited, OtherLanguage}, unreadable},
      {{SpareBreaths}, spareBreaths},
      {{BringBack}, bringBack},
  };
  /// What goes two ways: up or down, behind or before something
  static const std::tuple<int, int, std::function<Read(int way, const Said&, const Context&)>> kBothWays[] = {
      {DeleteAllAfter, DeleteAllBefore, removeSide},
      {MoveToEnd, MoveToStart, bind_front(moved, false)},
      {MoveAfter, MoveBefore, bind_front(moved, true)},
      {ResizePauseAfter, ResizePauseBefore, pauseResized},
      {AddPauseAfter, AddPauseBefore, insertPause},
      {TurnSpeakerUp, TurnSpeakerDown, bind_front(levelled, Level::Speaker)},
      {Louder, Quieter, bind_front(levelled, Level::Master)},
      {MusicUp, MusicDown, bind_front(levelled, Level::Music)},
      {NoiseUp, NoiseDown, bind_front(levelled, Level::Noise)},
      {PlayFaster, PlaySlower, bind_front(levelled, Level::Speed)},
      {PlayerUp, PlayerDown, bind_front(levelled, Level::Player)},
      {MoreTone, LessTone, enhance},
      {PartFaster, PartSlower, paced},
      {SpeakerFaster, SpeakerSlower, paced},
      {More, Less, further}};
  static const QList<Wish> wishes = [] {
    QList<Wish> wishes(wish::kCount, {.read = says("")});  // Those without a row do nothing.
    for (const Wish& one : kWishes)
      for (const int name : one.names) wishes[name] = one;
    for (const auto& [more, less, read] : kBothWays) {
      wishes[more].read = bind_front(read, 1);
      wishes[less].read = bind_front(read, -1);
    }
    return wishes;
  }();
  return wishes;
}
