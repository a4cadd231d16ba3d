#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/lexicon.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/turn.h"
#include "core/values/in_quotes.h"

namespace {

constexpr double kSentencesNearby = 60'000;  // ms

Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(startMs)}, {"end_ms", qint64(endMs)}};
}

QString notSaid(const Target& target) {
  if (target.speaker.isEmpty())
    return QStringLiteral("%1 isn't said in the recording, so I changed nothing.").arg(quoted(target.text));
  return QStringLiteral("%1 doesn't say %2, so I changed nothing.")
      .arg(escapedForMarkdown(target.speaker), quoted(target.text));
}

/// "slips" as "slip", "slipped" and "slipping"
QStringList formsOf(const QString& word) {
  constexpr qsizetype kShortestStem = 3;
  QStringList stems = {word};
  for (const char* ending : {"s", "es", "d", "ed", "ing", "er"})
    if (word.endsWith(QLatin1String(ending)) && word.size() - qsizetype(qstrlen(ending)) >= kShortestStem)
      stems << word.chopped(qsizetype(qstrlen(ending)));
  QStringList forms = stems;
  for (const QString& stem : std::as_const(stems)) {
    forms << stem + u's' << stem + (stem.endsWith(u'e') ? QStringLiteral("d") : QStringLiteral("ed"))
          << stem + QStringLiteral("ing");
    const bool doubles = !QStringView(u"aeiouwxy").contains(stem.back());
    if (doubles)
      forms << stem + stem.back() + QStringLiteral("ed") << stem + stem.back() + QStringLiteral("ing");
  }
  forms.removeDuplicates();
  return forms;
}

/// What a description tells, without "the part where he says".
QStringList tellingWords(const QString& text) {
  static const Lexicon& lexicon = Lexicon::instance();
  static const std::vector<int> idle = {lexicon.meaning("filling"), lexicon.meaning("telling"),
                                        lexicon.meaning("mention"), lexicon.meaning("says"),
                                        lexicon.meaning("about")};
  const Words words = wordsOf(text);
  const auto meanings = lexicon.meaningsIn(words);
  QStringList telling, all;
  for (int at = 0; at < words.size(); ++at) {
    const bool isIdle = std::ranges::any_of(meanings[size_t(at)], [](const Lexicon::Found& found) {
      return found.length == 1 && std::ranges::find(idle, found.meaning) != idle.end();
    });
    if (!isIdle && words[at].key.size() > 2) telling << words[at].key;
    if (!words[at].key.isEmpty()) all << words[at].key;
  }
  return telling.isEmpty() ? all : telling;
}

/// Of these matches, those in a sentence that has one of the words; all, if none has.
void keepSentencesAbout(Json& found, const QString& topic) {
  const QStringList words = tellingWords(topic);
  Json kept = Json::array();
  if (const Json* const matches = optionalArray(found, "matches"))
    for (const Json& match : *matches) {
      const QString sentence = plainText(textOf(match, "sentence"));
      if (std::ranges::any_of(words, [&](const QString& word) { return sentence.contains(word); }))
        kept.push_back(match);
    }
  if (kept.empty()) return;
  found["total"] = kept.size();
  found["matches"] = kept;
}

}  // namespace

Task<Turn::Place> Turn::find(Target target, QString argument) {
  switch (target.kind) {
    case Target::Kind::Selection:
      co_return co_await findSelection(target, argument);
    case Target::Kind::Time:
      co_return co_await findTime(target, argument);
    case Target::Kind::Between:
      co_return co_await findBetween(target);
    case Target::Kind::Everything:
      co_return co_await findEverything(argument);
    case Target::Kind::Text:
      break;
  }
  if (target.isBeforeLongestPause) {
    const Json line = (co_await longestPause()).after;
    if (line.is_null())
      throw Ended(QStringLiteral("The longest pause is at the start. Trim the silence there."));
    const Json span = {{"unit_span", line.value("unit_span", Json())}};
    co_return Place{span, span, textOf(line, "text"), numberOf(line, "start_ms"), numberOf(line, "end_ms")};
  }
  if (target.isTurn) co_return co_await findTurn(target);
  if (target.isTopic) co_return co_await findTopic(target, argument != u"read");
  if (target.text.isEmpty()) co_return co_await findSentences(target);
  const Place place = co_await findText(target);
  co_return target.isSentence ? co_await sentencesAround(place, target.beside) : place;
}

Task<Turn::Place> Turn::findSelection(Target target, QString argument) {
  if (hasSelection()) {
    const Place place =
        co_await resolve(stretch(double(request_.selection->startMs), double(request_.selection->endMs)));
    co_return target.isSentence ? co_await sentencesAround(place) : place;
  }
  const Answer answer = co_await ask(
      {QStringLiteral("Which words do you mean? Type them, or select them and ask again."), {}, true});
  // "the first 10 seconds" is an answer, too.
  const Understanding meant = understand(QStringLiteral("delete ") + answer.text, recording_);
  const auto* plan = std::get_if<Plan>(&meant);
  Target other = {.kind = Target::Kind::Text, .text = answer.text};
  if (plan != nullptr && plan->steps.size() == 1 && plan->steps[0].places.size() == 1 &&
      plan->steps[0].places[0].target.kind != Target::Kind::Selection)
    other = plan->steps[0].places[0].target;
  co_return co_await find(other, argument);
}

/// Its last unit when something comes after it, its first when something comes before.
Task<Turn::Place> Turn::findEverything(QString argument) {
  Place place = co_await resolve(stretch(0, double(Target::kToTheEnd)));
  const Json* const span = optionalArray(place.unitSpan, "unit_span");
  const bool isAfter = argument == u"after";
  if ((isAfter || argument == u"before") && span && span->size() == 2) {
    const Json edge = (*span)[isAfter ? 1 : 0];
    place.target = place.unitSpan = {{"unit_span", {edge, edge}}};
  }
  co_return place;
}

Task<Turn::Place> Turn::findTime(Target target, QString argument) {
  double start = double(target.startMs), end = double(target.endMs);
  if (target.isFromPlayhead) {
    const Json state = co_await editorState();
    const Json* const player = optionalObject(state, "player");
    const double now = player ? numberOf(*player, "position_seconds") * 1000 : 0;
    start = end = std::max(0.0, now + start);
  }
  if (start < 0)
    start =
        std::max(0.0, start + numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms"));
  if (target.beside != 0) co_return co_await sentenceBeside(start, end, target.beside);
  if (start != end) co_return co_await resolve(stretch(start, end));
  if (argument == u"read") co_return co_await sentencesAround({.startMs = start, .endMs = start + 1});
  // A moment: the words next to it.
  for (const double nearby : {1000.0, 10'000.0}) {
    const Json around = argument == u"after" ? stretch(std::max(0.0, start - nearby), std::max(start, 1.0))
                                             : stretch(start, start + nearby);
    if (const auto found = co_await resolved(around)) co_return *found;
  }
  throw Ended(QStringLiteral("Nothing is said around %1, so I changed nothing.").arg(clockText(start)));
}

/// From the start of one to the end of the next match of the other.
Task<Turn::Place> Turn::findBetween(Target target) {
  const Target from = target.ends[0], to = target.ends[1];
  if (target.leavesEnds && from.kind != to.kind) {  // One end is a text that stays.
    const bool isAfter = from.kind == Target::Kind::Text;
    const Place edge = co_await findText(isAfter ? from : to);
    co_return co_await resolve(isAfter ? stretch(edge.endMs, double(Target::kToTheEnd))
                                       : stretch(0, edge.startMs));
  }
  const bool isFromText = from.kind == Target::Kind::Text;
  const Place first = isFromText ? co_await findText(from) : Place{.startMs = double(from.startMs)};
  if (to.kind != Target::Kind::Text) co_return co_await resolve(stretch(first.startMs, double(to.endMs)));
  if (!isFromText) co_return co_await resolve(stretch(first.startMs, (co_await findText(to)).endMs));
  Json last = {{"text", to.text}};
  if (to.occurrence != 0) last["occurrence"] = to.occurrence;
  const Place whole = co_await resolve({{"from", first.unitSpan}, {"to", last}});
  if (!target.leavesEnds) co_return whole;
  const Json ends =
      co_await read(QStringLiteral("find_text"), {{"text", to.text}, {"within", whole.unitSpan}});
  const Json* const matches = optionalArray(ends, "matches");
  const double endMs = matches && !matches->empty() ? numberOf(matches->back(), "start_ms") : 0;
  if (endMs <= first.endMs) throw Ended(QStringLiteral("Nothing is between them, so I changed nothing."));
  co_return co_await resolve(stretch(first.endMs, endMs));
}

Task<Turn::Place> Turn::findText(Target target) {
  Json wanted = {{"text", target.text}};
  if (target.occurrence != 0) wanted["occurrence"] = target.occurrence;
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", {wanted}}});
  const Json* const targets = target.speaker.isEmpty() ? optionalArray(found, "targets") : nullptr;
  const auto placeOf = [](const Json& span) {
    const Json unitSpan = {{"unit_span", span.value("unit_span", Json())}};
    return Place{unitSpan, unitSpan, textOf(span, "text"), numberOf(span, "start_ms"),
                 numberOf(span, "end_ms")};
  };
  if (targets && !targets->empty() && optionalBool(targets->front(), "ok") == true)
    co_return placeOf(targets->front());

  Json all = co_await matchesOf(target);
  if (!target.inSentenceAbout.isEmpty()) keepSentencesAbout(all, target.inSentenceAbout);
  const Json* const matches = optionalArray(all, "matches");
  const double total = numberOf(all, "total");
  if (matches == nullptr || matches->empty()) {
    const QString shorter = withoutArticle(target.text);
    if (target.isQuoted || shorter == target.text) throw Ended(notSaid(target));
    target.text = shorter;
    co_return co_await findText(target);
  }
  if (!target.speaker.isEmpty() || !target.inSentenceAbout.isEmpty()) {
    const qsizetype count = std::ssize(*matches);
    const qsizetype place = target.occurrence < 0 ? count + target.occurrence : target.occurrence - 1;
    if (count == 1 && target.occurrence == 0) co_return placeOf(matches->front());
    if (target.occurrence != 0 && total == count && place >= 0 && place < count)
      co_return placeOf((*matches)[size_t(place)]);
  }
  if (target.occurrence != 0)
    throw Ended(QStringLiteral("%1 is said only %2 times, so I changed nothing.")
                    .arg(quoted(target.text), QString::number(total)));
  AskedQuestion question = {QStringLiteral("%1 is said %2 times. Which one do you mean?")
                                .arg(inQuotes(target.text), QString::number(total)),
                            {},
                            false};
  QString before;
  qsizetype place = 0;  // among those of one sentence
  for (const Json& match : *matches) {
    const QString sentence = textOf(match, "sentence");
    place = std::exchange(before, sentence) == sentence ? place + 1 : 0;
    if (question.options.size() < kMostOptions)
      question.options << clockText(numberOf(match, "start_ms")) + QStringLiteral("  ") +
                              neighbours(sentence, target.text, place);
  }
  const Answer answer = co_await ask(question);
  co_return placeOf((*matches)[size_t(std::clamp<qsizetype>(answer.option, 0, question.options.size() - 1))]);
}

Task<Turn::Place> Turn::findSentences(Target target) {
  if (target.sentences == 1) co_return co_await findSentence(target.occurrence, target.speaker);
  const bool isAtStart = target.occurrence > 0;
  const Place first = co_await findSentence(isAtStart ? 1 : -target.sentences);
  const Place last = co_await findSentence(isAtStart ? target.sentences : -1);
  co_return co_await sentencesAround({.startMs = first.startMs, .endMs = last.endMs});
}

Task<Turn::Place> Turn::findSentence(int number, QString speaker) {
  // The last ones of hours are found without reading all of them.
  double from = 0;
  if (number < 0 && speaker.isEmpty())
    from = std::max(0.0, numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms") -
                             2 * kSentencesNearby);
  const QList<Json> lines = co_await allLines(speaker, from, number < 0 ? kAll : number);
  const qsizetype place = number < 0 ? lines.size() + number : number - 1;
  if (place < 0 || place >= lines.size())
    throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
  const Json& line = lines[place];
  const Json span = {{"unit_span", line.value("unit_span", Json())}};
  co_return Place{span, span, textOf(line, "text"), numberOf(line, "start_ms"), numberOf(line, "end_ms")};
}

Task<Turn::Place> Turn::findTurn(Target target) {
  const Json speaker = co_await speakerCalled(target.speaker);
  const Json found =
      co_await read(QStringLiteral("find_speaker"), {{"speaker", textOf(speaker, "embedding_id")}});
  const Json* const turns = optionalArray(found, "turns");
  const double total = numberOf(found, "total");
  const double place = target.occurrence < 0 ? total + target.occurrence : target.occurrence - 1;
  if (turns == nullptr || place < 0 || place >= double(turns->size()))
    throw Ended(
        QStringLiteral("I can't tell which part that is, so I changed nothing. Select it, or quote "
                       "its words."));
  const Json& turn = (*turns)[size_t(place)];
  const Json span = {{"unit_span", turn.value("unit_span", Json())}};
  co_return Place{span, span, textOf(turn, "text"), numberOf(turn, "start_ms"), numberOf(turn, "end_ms")};
}

Task<QList<Json>> Turn::turnsOf(QString speaker) {
  const QString id = textOf(co_await speakerCalled(speaker), "embedding_id");
  const Json found = co_await read(QStringLiteral("find_speaker"), {{"speaker", id}});
  const Json* const turns = optionalArray(found, "turns");
  if (turns == nullptr || numberOf(found, "total") > double(turns->size()))
    throw Ended(QStringLiteral("That speaker talks too often for that, so I changed nothing."));
  QList<Json> places;
  for (const Json& turn : *turns) places.prepend({{"unit_span", turn.value("unit_span", Json())}});
  co_return places;
}

Task<QList<Json>> Turn::placesOfAny(Step step) {
  Json arguments = Json::object();
  const bool isUnnamed = step.speaker && step.speaker->isEmpty();  // "his you knows"
  if (step.speaker && !isUnnamed)
    arguments["speaker"] = textOf(co_await speakerCalled(*step.speaker), "embedding_id");
  for (const Step::Place& place : step.places)
    arguments["within"] = (co_await find(place.target, QStringLiteral("read"))).unitSpan;
  ToolResult found = co_await findAny(arguments, step.anyOf);
  QSet<QString> speakers;
  for (const Json& match : found.result["matches"]) speakers << textOf(match, "speaker");
  if (isUnnamed && speakers.size() > 1) {
    arguments["speaker"] = textOf(co_await speakerCalled({}), "embedding_id");
    found = co_await findAny(arguments, step.anyOf);
  }
  const Json* const matches = optionalArray(found.result, "matches");
  QSet<QString> kept;
  if (!step.exceptSpeaker.isEmpty()) {
    arguments["speaker"] = textOf(co_await speakerCalled(step.exceptSpeaker), "embedding_id");
    const ToolResult ofSpeaker = co_await findAny(arguments, step.anyOf);
    for (const Json& match : ofSpeaker.result["matches"]) kept << toJsonText(match["unit_span"]);
  }
  QList<Json> places;
  for (size_t i = 0; matches && i < matches->size(); ++i) {
    const Json& match = (*matches)[i];
    if (kept.contains(toJsonText(match.value("unit_span", Json())))) continue;
    // "Do you know him?" says something.
    const QString text = textOf(match, "text"), sentence = textOf(match, "sentence");
    static const QRegularExpression kMarks(QStringLiteral("[,.!?–-]"));
    const bool isSetOff = !text.contains(u' ') || text.contains(kMarks) || sentence.contains(text + u',') ||
                          sentence.startsWith(text);
    if (isSetOff) places.prepend({{"unit_span", match.value("unit_span", Json())}});
  }
  co_return places;
}

Task<QList<Json>> Turn::stretchesAround(Step::Place pause) {
  const bool isAfter = std::string_view(pause.argument) == "after";
  const Place place = co_await find(pause.target, QString::fromLatin1(pause.argument));
  if (pause.target.kind == Target::Kind::Everything) {  // from the first word to the last
    const QList<Json> lines = co_await allLines();
    if (lines.isEmpty()) co_return {};
    const double start = isAfter ? 0 : numberOf(lines.first(), "start_ms");
    const double end = isAfter ? numberOf(lines.last(), "end_ms") : double(Target::kToTheEnd);
    co_return QList<Json>{stretch(start, end)};
  }
  const double length = co_await pauseBeside(place, isAfter);
  const double start = isAfter ? place.endMs : place.startMs - length;
  co_return QList<Json>{stretch(start + length, double(Target::kToTheEnd)), stretch(0, start)};
}

Task<QList<QStringList>> Turn::saidFormsOf(QStringList words) {
  Json targets = Json::array();
  QList<QStringList> forms;
  for (const QString& word : words) {
    forms << formsOf(word);
    for (const QString& form : forms.last()) targets.push_back({{"text", form}, {"occurrence", 1}});
  }
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", targets}});
  const Json* const places = optionalArray(found, "targets");
  size_t at = 0;
  for (QStringList& ofWord : forms)
    ofWord.removeIf([&](const QString&) {
      const bool isSaid = places && at < places->size() && optionalBool((*places)[at], "ok") == true;
      ++at;
      return !isSaid;
    });
  co_return forms;
}

Task<Turn::Place> Turn::findTopic(Target target, bool isEdit) {
  struct Sentence {
    Json match;
    QSet<qsizetype> words;  ///< of the topic
  };
  QMap<QString, Sentence> sentences;
  constexpr qsizetype kMostWords = 6;
  const QList<QStringList> words = co_await saidFormsOf(tellingWords(target.text).mid(0, kMostWords));
  for (qsizetype word = 0; word < words.size(); ++word)
    for (const QString& form : words[word]) {
      const Json found = co_await matchesOf({.text = form, .speaker = target.speaker});
      const Json* const matches = optionalArray(found, "matches");
      if (matches == nullptr) continue;
      for (const Json& match : *matches) {
        Sentence& sentence = sentences[textOf(match, "sentence")];
        if (sentence.words.isEmpty()) sentence.match = match;
        sentence.words << word;
      }
    }
  qsizetype most = 0;
  for (const Sentence& sentence : std::as_const(sentences)) most = std::max(most, sentence.words.size());
  QList<Json> best;
  for (const Sentence& sentence : std::as_const(sentences))
    if (sentence.words.size() == most) best << sentence.match;
  if (best.isEmpty() && !target.speaker.isEmpty())  // "where Bob apologises": he may do it in other words.
    best = co_await allLines(target.speaker);
  if (best.isEmpty())
    throw Ended(QStringLiteral("I found nothing about %1, so I changed nothing.").arg(quoted(target.text)));
  std::ranges::sort(best, {}, [](const Json& match) { return numberOf(match, "start_ms"); });
  qsizetype chosen = 0;
  if (best.size() > 1 || isEdit) {
    AskedQuestion question = {best.size() > 1 ? QStringLiteral("Which sentence do you mean?")
                                              : QStringLiteral("Do you mean this sentence?"),
                              {},
                              false};
    for (const Json& match : best.first(std::min(best.size(), kMostOptions - 1)))
      question.options << clockText(numberOf(match, "start_ms")) + QStringLiteral("  ") +
                              (match.contains("sentence") ? textOf(match, "sentence")
                                                          : textOf(match, "text"));
    question.options << QStringLiteral("Something else");
    chosen = (co_await ask(question)).option;
    if (chosen < 0 || chosen + 1 >= question.options.size())
      throw Ended(QStringLiteral("I changed nothing. Select the part, or quote its words."));
  }
  const Json& match = best[chosen];
  co_return co_await sentencesAround(
      {.startMs = numberOf(match, "start_ms"), .endMs = numberOf(match, "end_ms")});
}

Task<QList<Json>> Turn::allLines(QString speaker, double from, qsizetype most) {
  QList<Json> all, turns;
  if (!speaker.isEmpty()) {
    const QString id = textOf(co_await speakerCalled(speaker), "embedding_id");
    const Json found = co_await read(QStringLiteral("find_speaker"), {{"speaker", id}});
    if (const Json* const list = optionalArray(found, "turns"))
      for (const Json& turn : *list) turns << turn;
    if (numberOf(found, "total") > double(turns.size()))
      throw Ended(QStringLiteral("That speaker talks too often for that, so I changed nothing."));
  }
  const auto isMeant = [&](const Json& line) {
    const double middle = (numberOf(line, "start_ms") + numberOf(line, "end_ms")) / 2;
    return speaker.isEmpty() || std::ranges::any_of(turns, [&](const Json& turn) {
             return numberOf(turn, "start_ms") <= middle && middle <= numberOf(turn, "end_ms");
           });
  };
  std::optional<double> next = from;
  while (next && all.size() < most) {
    const Json found = co_await read(QStringLiteral("transcript_lines"),
                                     {{"target", stretch(*next, double(Target::kToTheEnd))}});
    if (const Json* const lines = optionalArray(found, "lines"))
      for (const Json& line : *lines)
        if (isMeant(line)) all << line;
    next = optionalDouble(found, "next_start_ms");
  }
  co_return all;
}

/// Between two sentences, or at an end: within a sentence nobody pauses for long.
Task<Turn::Pause> Turn::longestPause() {
  const double duration = numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms");
  Pause longest;
  double silentFrom = 0;
  Json before;
  const auto measure = [&](double until) {
    if (until - silentFrom > longest.length) longest = {silentFrom, until - silentFrom, before};
  };
  for (const Json& line : co_await allLines()) {
    measure(numberOf(line, "start_ms"));
    silentFrom = numberOf(line, "end_ms");
    before = line;
  }
  measure(duration);
  co_return longest;
}

Task<QString> Turn::longestPauseText() {
  const Pause pause = co_await longestPause();
  if (pause.length <= 0) co_return QStringLiteral("There is no pause.");
  const QString before = textOf(pause.after, "text");
  co_return QStringLiteral("The longest pause takes %1. It begins at %2%3.")
      .arg(lengthText(pause.length), clockText(pause.startMs),
           before.isEmpty() ? QString() : QStringLiteral(", after %1").arg(quoted(before)));
}

Task<double> Turn::pauseBeside(Place place, bool isAfter) {
  constexpr double kFarthest = 20'000;
  const Json target = isAfter ? stretch(place.endMs, place.endMs + kFarthest)
                              : stretch(std::max(0.0, place.startMs - kFarthest), place.startMs);
  const Json found = co_await read(QStringLiteral("inspect_range"), {{"target", target}});
  const Json* const units = optionalArray(found, "units");
  double length = 0;
  for (size_t i = 0; units && i < units->size(); ++i) {
    const Json& unit = (*units)[isAfter ? i : units->size() - 1 - i];
    if (optionalBool(unit, "is_silence") != true) break;
    length += numberOf(unit, "end_ms") - numberOf(unit, "start_ms");
  }
  if (length <= 0) throw Ended(QStringLiteral("There is no pause, so I changed nothing."));
  co_return length;
}

Task<Turn::Place> Turn::sentencesAround(Place place, int beside) {
  const Json found = co_await read(
      QStringLiteral("transcript_lines"),
      {{"target", stretch(std::max(0.0, place.startMs - kSentencesNearby), place.endMs + kSentencesNearby)}});
  const Json* const lines = optionalArray(found, "lines");
  if (lines == nullptr || lines->empty()) throw Ended(QStringLiteral("Nothing is said there."));
  const Json* first = nullptr;
  const Json* last = nullptr;
  for (const Json& line : *lines) {
    if (numberOf(line, "end_ms") <= place.startMs) continue;
    if (first != nullptr && numberOf(line, "start_ms") >= place.endMs) break;
    if (first == nullptr) first = &line;
    last = &line;
  }
  if (first == nullptr) first = last = &lines->back();
  if (beside != 0) {
    const auto next = (beside > 0 ? last : first) - &lines->front() + beside;
    if (next < 0 || next >= std::ssize(*lines))
      throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
    first = last = &(*lines)[size_t(next)];
  }
  const Json* const from = optionalArray(*first, "unit_span");
  const Json* const to = optionalArray(*last, "unit_span");
  if (!from || !to || from->size() != 2 || to->size() != 2)
    throw Ended(QStringLiteral("Nothing is said there."));
  const Json span = {{"unit_span", {(*from)[0], (*to)[1]}}};
  co_return Place{span, span, textOf(*first, "text"), numberOf(*first, "start_ms"),
                  numberOf(*last, "end_ms")};
}

Task<Turn::Place> Turn::sentenceBeside(double startMs, double endMs, int side) {
  const Json found = co_await read(
      QStringLiteral("transcript_lines"),
      {{"target", side > 0 ? stretch(endMs, endMs + kSentencesNearby)
                           : stretch(std::max(0.0, startMs - kSentencesNearby), std::max(startMs, 1.0))}});
  const Json* const lines = optionalArray(found, "lines");
  if (lines == nullptr || lines->empty())
    throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
  const Json& line = side > 0 ? lines->front() : lines->back();
  co_return co_await sentencesAround(
      {.startMs = numberOf(line, "start_ms"), .endMs = numberOf(line, "end_ms")});
}

Task<Turn::Place> Turn::resolve(Json target) {
  if (const auto place = co_await resolved(target)) co_return *place;
  throw Ended(QStringLiteral("There is no such part of the recording, so I changed nothing."));
}

Task<std::optional<Turn::Place>> Turn::resolved(Json target) {
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", {target}}});
  const Json* const targets = optionalArray(found, "targets");
  const Json place = targets && !targets->empty() ? targets->front() : Json::object();
  if (optionalBool(place, "ok") != true) co_return std::nullopt;
  co_return Place{target,
                  {{"unit_span", place.value("unit_span", Json())}},
                  textOf(place, "text"),
                  numberOf(place, "start_ms"),
                  numberOf(place, "end_ms")};
}

Task<Json> Turn::matchesOf(Target target) {
  Json wanted = {{"text", target.text}};
  if (!target.speaker.isEmpty())
    wanted["speaker"] = textOf(co_await speakerCalled(target.speaker), "embedding_id");
  co_return co_await read(QStringLiteral("find_text"), wanted);
}

Task<Json> Turn::everyPlaceOf(Target target) {
  constexpr double kMost = 1000;
  const QString text = target.text;
  const Json found = co_await matchesOf(target);
  const double total = numberOf(found, "total");
  if (total == 0) throw Ended(notSaid(target));
  if (total > kMost)
    throw Ended(QStringLiteral("%1 is said %2 times. That is too much for me.")
                    .arg(quoted(text), QString::number(total)));
  Json targets = Json::array();
  if (!target.speaker.isEmpty()) {
    const Json* const matches = optionalArray(found, "matches");
    if (matches == nullptr || double(matches->size()) < total)
      throw Ended(QStringLiteral("%1 is said %2 times. That is too much for me.")
                      .arg(quoted(text), QString::number(total)));
    for (const Json& match : *matches) targets.push_back({{"unit_span", match.value("unit_span", Json())}});
    co_return targets;
  }
  for (int occurrence = 1; occurrence <= int(total); ++occurrence)
    targets.push_back({{"text", text}, {"occurrence", occurrence}});
  co_return targets;
}
