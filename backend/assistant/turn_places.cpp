/*
 * Turns what a request says about a passage into unit spans with their times. find chooses a way
 * by the kind of target, and works with findEach, which may give several places; the ways end in
 * resolve, which asks the editor, or in placeOf, which joins what was already read. Literal words
 * go through matchesOf, while sentences, turns and topics are picked from the transcript lines
 * that allLines reads and keeps in lines_. Where several places fit, the user is asked; where none
 * does, Ended carries the reply. Those replies say that nothing was changed, so the lookups have
 * to come before the edits they serve.
 */
#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <numeric>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/words.h"
#include "backend/assistant/language/words/written_forms.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "backend/assistant/turn.h"
#include "backend/speech/spoken_kinds.h"
#include "core/values/in_quotes.h"

namespace {

// sentencesAround reads this far to both sides and sentenceBeside to one, so a neighbouring
// sentence farther off counts as missing. For the last sentences findPassages reads twice this
// from the end.
constexpr double kSentencesNearby = 60'000;  // ms

// Fractions of a millisecond are cut off, not rounded: 1234.9 becomes 1234.
Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(startMs)}, {"end_ms", qint64(endMs)}};
}

// The speaker's name is escaped because the reply is Markdown.
QString notSaid(const Target& target) {
  if (target.speaker.isEmpty())
    return QStringLiteral("%1 isn't said in the recording, so I changed nothing.").arg(quoted(target.text));
  return QStringLiteral("%1 doesn't say %2, so I changed nothing.")
      .arg(escapedForMarkdown(target.speaker), quoted(target.text));
}

// Keeps the order and number of the lines, so a place found in the texts is also the index of its
// line.
QStringList spokenIn(const QList<Json>& lines) {
  QStringList spoken;
  for (const Json& line : lines) spoken << textOf(line, "text");
  return spoken;
}

/// "Where Bob thanks Ann": nobody says her name there.
QString withoutUnsaidNames(const QString& text, const QStringList& speakers, const QList<Json>& lines) {
  // Drops words that belong to a speaker's name unless some line has them. "Bob thanks Ann"
  // becomes "thanks" if neither name is said. If no word would be left, the text stays as it was.
  const QStringList names = plainText(speakers.join(u' ')).split(u' ');
  QStringList said, kept;
  for (const QString& sentence : spokenIn(lines)) said << plainText(sentence).split(u' ');
  for (const QString& word : text.split(u' '))
    if (!names.contains(plainText(word)) || said.contains(plainText(word))) kept << word;
  return kept.isEmpty() ? text : kept.join(u' ');
}

/// "Three times a day", where "twice a day" is said, only puts "three times" in its place.
QString withoutNeighbours(const QString& text, const QString& old, const QString& sentence) {
  // The sentence must be plain text with a space at both ends, or its first and last word are
  // never matched.
  const QStringList words = text.split(u' ', Qt::SkipEmptyParts);
  const qsizetype at = sentence.indexOf(u' ' + old + u' ');
  if (at < 0) return text;
  const QString before = sentence.left(at + 1), after = sentence.mid(at + old.size() + 1);
  // The longest overlap is tried first, and at least one word is left. In " we meet twice a day
  // here " the words after "twice" begin with "a day", so "three times a day" is cut at count 2 to
  // "three times".
  for (qsizetype count = words.size() - 1; count > 0; --count) {
    if (after.startsWith(u' ' + plainText(words.last(count).join(u' ')) + u' '))
      return words.first(words.size() - count).join(u' ');
    if (before.endsWith(u' ' + plainText(words.first(count).join(u' ')) + u' '))
      return words.last(words.size() - count).join(u' ');
  }
  return text;
}

/// "Change lisbon to porto" puts "Porto" there.
QString asCapital(const QString& text, const QString& old, const Json& matches) {
  const auto isCapital = [](const Json& match) {
    const QString said = textOf(match, "text");
    return !said.isEmpty() && said[0].isUpper();
  };
  // A match that doesn't open its sentence has its capital for another reason than its position,
  // so it is taken for a name.
  const auto isName = [](const Json& match) {
    return !textOf(match, "sentence").startsWith(textOf(match, "text"));
  };
  // Whoever typed a capital in either text has chosen the spelling, and it is left alone. The same
  // goes if one match is said in small letters.
  if (text != text.toLower() || old != old.toLower() || !std::ranges::all_of(matches, isCapital)) return text;
  static const QStringList small = {"of", "the", "and", "in", "at", "for", "a", "to"};
  QStringList words = text.split(u' ');
  // For a name all but the small words get a capital, so "new york" becomes "New York". If the
  // matches only open sentences, just the first word does: "New york".
  for (qsizetype i = 0; i < words.size(); ++i)
    if (i == 0 || (std::ranges::any_of(matches, isName) && !small.contains(words[i])))
      words[i] = words[i].left(1).toUpper() + words[i].mid(1);
  return words.join(u' ');
}

/// "Erase long cold winter", where "a long winter" is said: words that are nearly said describe nothing.
bool isNearlySaid(const QString& text, const QStringList& spoken) {
  const QStringList words = plainText(text).split(u' ');
  // Two neighbouring words that are said together are enough. The added spaces keep "old win" from
  // matching in "cold winter", and a single word is never nearly said.
  for (qsizetype at = 0; at + 1 < words.size(); ++at)
    for (const QString& sentence : spoken)
      if ((u' ' + plainText(sentence) + u' ').contains(u' ' + words[at] + u' ' + words[at + 1] + u' '))
        return true;
  return false;
}

/// Questions, answers, or all
QList<qsizetype> sentencesOfKind(const Target& target, const QList<Json>& lines) {
  // Goes through the lines once and remembers who asked last and who answers. After Ann's
  // question, Bob's next two lines are both answers; Ann's line after them ends that. A default
  // Target yields all lines.
  QList<qsizetype> places;
  QString asker, answerer;
  for (qsizetype i = 0; i < lines.size(); ++i) {
    const QString speaker = textOf(lines[i], "speaker");
    const bool isQuestion = textOf(lines[i], "text").endsWith(u'?');
    // As soon as somebody else speaks, the answer is over and the question is used up.
    if (!answerer.isEmpty() && speaker != answerer) asker = answerer = QString();
    const bool isAnswer = !asker.isEmpty() && speaker != asker;
    if (isAnswer) answerer = speaker;
    if (!target.isQuestion || (target.isTurn ? isAnswer : isQuestion)) places << i;
    // Set only after isAnswer was worked out, so a line that answers with a question of its own
    // still counts as an answer.
    if (isQuestion) asker = speaker;
  }
  return places;
}

}  // namespace

/// What one speaker says in a row is one, if that is wanted.
QList<Turn::Run> Turn::runsOf(const QList<qsizetype>& places, const QList<Json>& lines, bool areJoined) {
  QList<Run> runs;
  for (const qsizetype place : places) {
    if (areJoined && !runs.isEmpty() && runs.last().last == place - 1 &&
        textOf(lines[place], "speaker") == textOf(lines[place - 1], "speaker"))
      runs.last().last = place;
    else
      runs << Run{place, place};
  }
  return runs;
}

// A turn's words are counted by the spaces in its lines. findPassages uses this to leave out short
// turns that answer no question.
bool Turn::isGreeting(const Run& turn, const QList<Json>& lines) {
  constexpr qsizetype kLongest = 12;  ///< in words
  qsizetype words = 0;
  for (qsizetype place = turn.first; place <= turn.last; ++place)
    words += textOf(lines[place], "text").count(u' ') + 1;
  return words <= kLongest;
}

// Occurrences count from 1, or from the end when negative. Of five runs, the last with two
// sentences starts at 5 - 1 - 1 = 3 and takes 3 and 4. Zero gives nothing, so callers check for it
// first.
std::optional<QList<Turn::Run>> Turn::chosenOf(const QList<Run>& runs, const Target& target) {
  const qsizetype count = std::max(1, target.sentences),
                  first = target.occurrence > 0 ? target.occurrence - 1
                                                : runs.size() + target.occurrence - (count - 1);
  return first < 0 || first + count > runs.size() ? std::nullopt : std::optional(runs.mid(first, count));
}

// allLines goes on from this time. One that doesn't lie later would make it read the same lines
// forever.
double Turn::furtherOn(double restMs, double beforeMs) {
  if (restMs <= beforeMs) throw JsonError("The rest of an answer begins before it");
  return restMs;
}

// Spans from the first unit of one line to the last unit of the other, which may be the same line.
// The text is that of the first line alone.
Turn::Place Turn::placeOf(const Json& first, const Json& last) {
  const Json span = {{"unit_span", {first.at("unit_span").at(0), last.at("unit_span").at(1)}}};
  return {span, span, textOf(first, "text"), numberOf(first, "start_ms"), numberOf(last, "end_ms")};
}

// The argument is the name of the tool's argument and changes what is found: "before" and "after"
// want a point to put something at, "read" a passage that isn't edited.
Task<Turn::Place> Turn::find(Target target, QString argument) {
  switch (target.kind) {
    case Target::Kind::Selection:
      co_return co_await findSelection(target, argument);
    case Target::Kind::Time:
      co_return co_await findTime(target, argument);
    case Target::Kind::Between:
      // Something is to be put between two places, so the seam is wanted and not the stretch from
      // one to the other.
      if (argument == u"before") co_return co_await findSeam(target);
      co_return co_await findBetween(target);
    case Target::Kind::Everything:
      co_return co_await findEverything(argument);
    case Target::Kind::Several:
    case Target::Kind::Text:
      break;
  }
  // These special forms come before the plain search for text, because they may have no words of
  // their own to search for.
  if (target.isBeforeLongestPause) {
    const Json line = (co_await longestPause()).after;
    if (line.is_null())
      throw Ended(QStringLiteral("The longest pause is at the start. Trim the silence there."));
    co_return placeOf(line);
  }
  if (target.words > 0) co_return co_await findWords(target);
  if (target.isPause())
    co_return co_await breathBeside(co_await find(target.near.front(), argument), target.beside > 0);
  if (target.kind == Target::Kind::Text && !target.isSentence && !target.isTurn)
    co_return co_await findText(target);
  // Reading is not an edit, so an unsure match needs no question there.
  const QList<Place> places = co_await findEach(target, argument, argument != u"read");
  if (places.size() > 1)
    throw Ended(
        QStringLiteral("These parts don't stand together, so I changed nothing. Ask me for one after "
                       "the other."));
  co_return places.first();
}

// find and findEach call each other, but not in circles: sentences, turns and targets of several
// parts are worked out here, and the rest goes to find.
Task<QList<Turn::Place>> Turn::findEach(Target target, QString argument, bool isEdit) {
  if (target.kind == Target::Kind::Text && (target.isSentence || target.isTurn))
    co_return co_await findPassages(target, isEdit);
  if (target.kind != Target::Kind::Several) co_return QList<Place>{co_await find(target, argument)};
  QList<Place> places;
  for (const Target& part : std::as_const(target.ends)) places << co_await findEach(part, argument, isEdit);
  co_return places;
}

Task<Turn::Place> Turn::findSelection(Target target, QString argument) {
  if (hasSelection()) {
    // The times on the screen are resolved to units first, so the edit covers what the editor
    // finds there.
    const Place place =
        co_await resolve(stretch(double(request_.selection->startMs), double(request_.selection->endMs)));
    co_return target.isSentence ? co_await sentencesAround(place) : place;
  }
  const Answer answer = co_await ask(
      {QStringLiteral("Which words do you mean? Type them, or select them and ask again."), {}, true});
  // "the first 10 seconds" is an answer, too.
  const Understanding meant = understand(QStringLiteral("delete ") + answer.text, recording_);
  // The answer is read as if it were a request to delete, which lets it be a time or a sentence.
  // Another reading than one step with one place is taken as literal words.
  const auto* plan = std::get_if<Plan>(&meant);
  // An answer that means the selection stays literal text too, since looking for a selection would
  // ask the same question again.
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
    // Only the span shrinks to the edge: units 1 to 9 become 9 to 9 for "after". The place's times
    // still cover the whole recording.
    place.target = place.unitSpan = {{"unit_span", {edge, edge}}};
  }
  co_return place;
}

Task<Turn::Place> Turn::findTime(Target target, QString argument) {
  if (!target.near.isEmpty()) {  // "The two seconds before “welcome”"
    const Place words = co_await find(target.near.front(), QStringLiteral("target"));
    // Beside words, endMs holds a length and not a time. Two seconds before words at 5000 is the
    // stretch from 3000 to 5000.
    const double length = double(target.endMs);
    co_return co_await resolve(target.beside > 0
                                   ? stretch(words.endMs, words.endMs + length)
                                   : stretch(std::max(0.0, words.startMs - length), words.startMs));
  }
  double start = double(target.startMs), end = double(target.endMs);
  if (target.isFromPlayhead) {
    const Json state = co_await editorState();
    const Json* const player = optionalObject(state, "player");
    const double now = player ? numberOf(*player, "position_seconds") * 1000 : 0;
    // Start is an offset from the playhead here, and the result is a moment, not a stretch.
    start = end = std::max(0.0, now + start);
  }
  // A negative start counts from the end: -10000 in a recording of 600000 ms is 590000. The end is
  // left as it is.
  if (start < 0)
    start =
        std::max(0.0, start + numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms"));
  if (target.beside != 0) co_return co_await sentenceBeside(start, end, target.beside);
  // Two different times are a stretch and are resolved as such. What follows deals with a moment
  // alone.
  if (start != end) co_return co_await resolve(stretch(start, end));
  if (argument == u"read") co_return co_await sentencesAround({.startMs = start, .endMs = start + 1});
  // A moment: the words next to it.
  for (const double nearby : {1000.0, 10'000.0}) {
    // "After" needs words that end by then, so it looks back; other arguments look ahead. One
    // second is tried before ten, to take no more than needed. At the very start the stretch is
    // kept 1 ms long, as an empty one would hold nothing.
    const Json around = argument == u"after" ? stretch(std::max(0.0, start - nearby), std::max(start, 1.0))
                                             : stretch(start, start + nearby);
    if (const auto found = co_await resolved(around)) co_return *found;
  }
  throw Ended(QStringLiteral("Nothing is said around %1, so I changed nothing.").arg(clockText(start)));
}

/// From the start of one to the end of the next match of the other.
Task<Turn::Place> Turn::findBetween(Target target) {
  // The first end is narrowed by the second before it is looked up, which may spare the user a
  // question.
  const Target to = target.ends[1], from = co_await oneBefore(target.ends[0], to);
  const bool isFromText = from.kind != Target::Kind::Time;
  const Place first = isFromText ? co_await findEnd(from, target.leavesEnds)
                                 : Place{.startMs = double(from.startMs), .endMs = double(from.startMs)};
  // When the ends stay, the stretch runs from the end of the first to the start of the last. With
  // 1000 to 1500 and 4000 to 4500 that is 1500 to 4000; when they go too, it is 1000 to 4500.
  const double startMs = target.leavesEnds ? first.endMs : first.startMs;
  if (to.kind == Target::Kind::Time) co_return co_await resolve(stretch(startMs, double(to.endMs)));
  // These ends aren't plain words that the editor could search for after the first one, so they
  // are found on their own.
  const bool isPart =
      to.kind == Target::Kind::Selection || to.isSentence || to.isTurn || (to.isThing && target.leavesEnds);
  double endMs = 0;
  if (!isFromText || isPart) {
    const Place last = co_await findEnd(to, target.leavesEnds);
    endMs = target.leavesEnds ? last.startMs : last.endMs;
  } else {
    Json last = {{"text", to.text}};
    if (to.occurrence != 0) last["occurrence"] = to.occurrence;
    // The editor gets the first place as a span and the second as words, so it can match the
    // second in relation to the first.
    const Place whole = co_await resolve({{"from", first.unitSpan}, {"to", last}});
    if (!target.leavesEnds) co_return whole;
    const Json ends =
        co_await read(QStringLiteral("find_text"), {{"text", to.text}, {"within", whole.unitSpan}});
    const Json* const matches = optionalArray(ends, "matches");
    // The last match in the stretch is the end that was meant, as the stretch closes with it.
    // Without a match endMs stays 0, and the check below ends the turn.
    if (matches && !matches->empty()) endMs = numberOf(matches->back(), "start_ms");
  }
  if (endMs <= startMs) throw Ended(QStringLiteral("Nothing is between them, so I changed nothing."));
  co_return co_await resolve(stretch(startMs, endMs));
}

/// "From today to Lisbon": of several, the only one before the other end
Task<Target> Turn::oneBefore(Target text, Target end) {
  // Only bare words are narrowed. An occurrence, a speaker or a neighbour already says which one
  // is meant.
  const auto isPlain = [](const Target& one) {
    return one.kind == Target::Kind::Text && one.occurrence == 0 && !one.isSentence && !one.isTurn &&
           one.speaker.isEmpty() && one.near.isEmpty();
  };
  if (!isPlain(text) || !isPlain(end)) co_return text;
  const Json starts = co_await matchesOf(text), ends = co_await matchesOf(end);
  const Json *const first = optionalArray(starts, "matches"), *const last = optionalArray(ends, "matches");
  if (!first || !last || first->size() < 2 || last->empty()) co_return text;
  // Counts the starts that are over before the last match of the end begins. With "today" at 5 s
  // and 50 s and "Lisbon" at 20 s there is one, so the first is taken. With several the target
  // stays open, and the user may be asked.
  const auto before = std::ranges::count_if(*first, [&](const Json& match) {
    return numberOf(match, "end_ms") <= numberOf(last->back(), "start_ms");
  });
  if (before == 1) text.occurrence = 1;
  co_return text;
}

// A thing that stays is kept with its whole sentence, not just with the words that name it.
Task<Turn::Place> Turn::findEnd(Target end, bool stays) {
  if (end.kind == Target::Kind::Selection || end.isSentence || end.isTurn)
    co_return co_await find(end, QStringLiteral("target"));
  const Place words = co_await findText(end);
  co_return end.isThing&& stays ? co_await sentencesAround(words) : words;
}

/// The second of two places, where nothing is said between them
Task<Turn::Place> Turn::findSeam(Target target) {
  constexpr double kLongest = 60'000;
  const QString argument = QStringLiteral("before");
  const Place first = co_await find(target.ends[0], argument);
  Target next = target.ends[1];
  // Bare words are looked for in the minute after the first place, and the nearest match is taken.
  // So a word that is said often needs no question here.
  if (next.kind == Target::Kind::Text && !next.isSentence && !next.isTurn && next.occurrence == 0) {
    const Json found =
        co_await read(QStringLiteral("find_text"),
                      {{"text", next.text}, {"within", stretch(first.endMs, first.endMs + kLongest)}});
    if (const Json* const matches = optionalArray(found, "matches"); matches && !matches->empty()) {
      const Json& match = matches->front();
      co_return co_await neighbour(first, placeOf(match));
    }
  }
  co_return co_await neighbour(first, co_await find(next, argument));
}

// Gives back the second place once it is clear that it follows the first with at most silence
// between. Places that touch are fine; overlapping or reversed ones are refused.
Task<Turn::Place> Turn::neighbour(Place first, Place last) {
  const bool isApart = last.startMs > first.endMs;
  const auto between = isApart ? co_await resolved(stretch(first.endMs, last.startMs)) : std::nullopt;
  if (last.startMs < first.endMs || (between && !plainText(between->text).isEmpty()))
    throw Ended(QStringLiteral("Something is said between them, so I changed nothing."));
  co_return last;
}

// Goes from strict to loose: the editor's own match, then all matches, then the words without
// their article, and at last a sentence that is like them.
Task<Turn::Place> Turn::findText(Target target) {
  Json wanted = {{"text", target.text}};
  if (target.occurrence != 0) wanted["occurrence"] = target.occurrence;
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", {wanted}}});
  const bool isAnywhere = target.speaker.isEmpty() && target.near.isEmpty();
  // The direct answer knows nothing of a speaker or a neighbour, so it counts only if neither was
  // given.
  const Json* const targets = isAnywhere ? optionalArray(found, "targets") : nullptr;
  if (targets && !targets->empty() && optionalBool(targets->front(), "ok") == true)
    co_return placeOf(targets->front());

  const Json all = co_await matchesOf(target);
  const Json* const matches = optionalArray(all, "matches");
  const double total = numberOf(all, "total");
  if (matches == nullptr || matches->empty()) {
    const QString shorter = withoutArticle(target.text);
    if (target.isQuoted || shorter == target.text) co_return co_await findQuoted(target);
    // The text gets shorter with each round, so this ends. Quoted words are never shortened.
    target.text = shorter;
    co_return co_await findText(target);
  }
  if (!isAnywhere) {
    const qsizetype count = std::ssize(*matches);
    // Occurrences are counted here because matchesOf has narrowed the list. Of four matches, -1 is
    // index 3 and 1 is index 0.
    const qsizetype place = target.occurrence < 0 ? count + target.occurrence : target.occurrence - 1;
    if (count == 1 && target.occurrence == 0) co_return placeOf(matches->front());
    // Unless the list is complete, an index counted from its end would point at the wrong match.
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
    // Matches in the same sentence are numbered 0, 1, 2, so each option can show the words around
    // its own one. Another sentence starts at 0 again.
    place = std::exchange(before, sentence) == sentence ? place + 1 : 0;
    if (question.options.size() < kMostOptions)
      question.options << clockText(numberOf(match, "start_ms")) + QStringLiteral("  ") +
                              neighbours(sentence, target.text, place);
  }
  if (mayMeanAll_) {
    // The last match gives way, so there are never more than kMostOptions.
    if (question.options.size() == kMostOptions) question.options.removeLast();
    question.options << QLatin1String(kAllOfThem);
  }
  const Answer answer = co_await ask(question);
  // The callers expect one place, so this answer leaves by an exception.
  if (mayMeanAll_ && answer.option == question.options.size() - 1) throw AllMeant();
  // Options were added in the order of the matches, so the number of an option is the index of its
  // match.
  co_return placeOf((*matches)[size_t(std::clamp<qsizetype>(answer.option, 0, question.options.size() - 1))]);
}

Task<Turn::Place> Turn::findWords(Target target) {
  constexpr size_t kMostUnits = 200;  // More aren't listed.
  const Place part = co_await find(target.near.front(), QStringLiteral("target"));
  const Json found = co_await read(QStringLiteral("inspect_range"), {{"target", part.unitSpan}});
  const Json* const units = optionalArray(found, "units");
  QList<Json> words;
  // Units without words, such as silences, would spoil the count and are left out.
  for (size_t i = 0; units && i < units->size(); ++i)
    if (!plainText(textOf((*units)[i], "text")).isEmpty()) words << (*units)[i];
  // Of ten words, the last two start at 10 - 1 - 1 = 8.
  const qsizetype first =
      target.occurrence > 0 ? target.occurrence - 1 : words.size() + target.occurrence - (target.words - 1);
  // A full list may lack its end, so counting from behind can't be relied on. Counting from the
  // front still can.
  const bool isCut = units && units->size() >= kMostUnits && target.occurrence < 0;
  if (isCut || first < 0 || first + target.words > words.size())
    throw Ended(QStringLiteral("I can't tell which words these are, so I changed nothing. Quote them."));
  const Json &from = words[first], &to = words[first + target.words - 1];
  const Json span = {{"unit_span", {from.value("unit_id", Json()), to.value("unit_id", Json())}}};
  QStringList texts;
  for (const Json& word : words.mid(first, target.words)) texts << textOf(word, "text");
  co_return Place{span, span, texts.join(u' '), numberOf(from, "start_ms"), numberOf(to, "end_ms")};
}

// Empty where no sentence is similar enough.
Task<std::optional<Json>> Turn::lineLike(QString quote) {
  const QList<Json> lines = co_await allLines();
  const qsizetype place = sentenceLike(quote, spokenIn(lines));
  co_return place < 0 ? std::nullopt : std::optional(lines[place]);
}

Task<Turn::Place> Turn::findQuoted(Target target) {
  const bool isAnywhere = target.speaker.isEmpty() && target.near.isEmpty();
  // The similar sentence is sought in the whole recording, so it would ignore a speaker or a
  // neighbour. With either given, nothing is offered.
  const auto found = isAnywhere ? co_await lineLike(target.text) : std::nullopt;
  if (!found) throw Ended(notSaid(target));
  const Json& line = *found;
  // A sentence that is merely similar is never taken without asking.
  const Answer answer =
      co_await ask({QStringLiteral("Do you mean this sentence?"),
                    {clockText(numberOf(line, "start_ms")) + QStringLiteral("  ") + textOf(line, "text"),
                     QStringLiteral("Something else")},
                    false});
  if (answer.option != 0) throw Ended(notSaid(target));
  co_return placeOf(line);
}

// Changes the step only if the words are nowhere said while some sentences are about them.
// Otherwise it goes on as it came.
Task<> Turn::findAbout(Step& step) {
  const QString text = textOf(step.arguments, "text");
  const Json found = co_await matchesOf({.text = text, .speaker = step.speaker.value_or(QString())});
  if (numberOf(found, "total") > 0) co_return;
  const QList<Json> lines = co_await allLines();
  QList<qsizetype> all(lines.size());
  std::iota(all.begin(), all.end(), 0);
  if (step.speaker) {  // "Did Bob mention Lisbon?"
    const QStringList labels = co_await labelsOf(*step.speaker);
    all.removeIf([&](qsizetype line) { return !labels.contains(textOf(lines[line], "speaker")); });
  }
  if (sentencesAbout(text, false, spokenIn(lines), all).places.isEmpty()) co_return;
  // The whole step is replaced, so arguments it had are gone. As a topic with isEvery set, it
  // lists all such sentences without a question.
  step = {.tool = "transcript_lines",
          .places = {{"target",
                      {.kind = Target::Kind::Text,
                       .text = text,
                       .speaker = step.speaker.value_or(QString()),
                       .isEvery = true,
                       .isSentence = true,
                       .isTopic = true}}}};
}

// Reads words that aren't said as a description of what is said. Empty means that they can't be
// one, or that no target in the plan has them.
Task<std::optional<Plan>> Turn::asDescribed(Plan plan, QString text) {
  const bool isThing =
      withoutArticle(text) != text || hasAny(wordsOf(text).first(1), "his her their that this");
  const QList<Json> lines = co_await allLines();
  QList<qsizetype> all(lines.size());
  std::iota(all.begin(), all.end(), 0);
  // With an article or a word such as "his" the text names a thing and may be short. Without one
  // it needs two telling words, and none of its word pairs may be said.
  if ((!isThing && (tellingWords(text).size() < 2 || isNearlySaid(text, spokenIn(lines)))) ||
      sentencesAbout(text, true, spokenIn(lines), all).places.isEmpty())
    co_return std::nullopt;
  bool isDescribed = false;
  for (Step& step : plan.steps) {
    // A replacement needs the exact words that it replaces, so a description is no use to it.
    if (step.arguments.contains("replacement_text")) continue;
    // The lambda gets itself as an argument, as it can't name itself. It goes into the ends first,
    // so both sides of "from ... to ..." are reached.
    const auto describe = [&](const auto& describe, Target& target) -> void {
      for (Target& end : target.ends) describe(describe, end);
      if (target.kind != Target::Kind::Text || target.text != text || target.isQuoted ||
          !target.near.isEmpty())
        return;
      target.isSentence = target.isTopic = target.isTold = isDescribed = true;
      target.isThing = false;
      // Zero stands for as many sentences as the topic takes: findPassages then joins neighbouring
      // ones into a passage.
      target.sentences = 0;
    };
    for (Step::Place& place : step.places) {
      describe(describe, place.target);
      // Here the place itself is the description, not one of its ends, so there are no two sides
      // to delete between.
      if (isTool(step, {"delete_between"}) && place.target.isTopic && place.target.text == text) {
        step.tool = "delete_sentences";
        place.argument = "targets";
      }
    }
  }
  co_return isDescribed ? std::optional(plan) : std::nullopt;
}

Task<> Turn::fitReplacement(Step step, Json& arguments) {
  const QString changed = textOf(arguments, "replacement_text");
  // "It should be sourdough" doesn't say what is wrong, so the words most like it are looked up.
  if (!arguments.contains("target_text")) arguments["target_text"] = co_await textLike(changed);
  const QString wrong = textOf(arguments, "target_text");
  if (std::string_view(step.tool) == "replace_text" && wrong == changed)  // "sourdoh -> sourdough"
    throw Ended(QStringLiteral("It says %1 already, so I changed nothing.").arg(quoted(changed)));
  if (!step.told && !step.isHere) co_return;
  Json wanted = {{"text", wrong}};
  // The selection limits the search only if the wrong words are in it. Otherwise the limit is
  // dropped, and the whole recording is searched.
  if (step.isHere && hasSelection()) {
    const Place selected = co_await findSelection({}, QStringLiteral("read"));
    wanted["within"] = selected.unitSpan;
    const Json here = co_await read(QStringLiteral("find_text"), wanted);
    if (numberOf(here, "total") > 0) arguments["within"] = selected.unitSpan;
    if (numberOf(here, "total") == 0) wanted.erase("within");
  }
  const Json found = co_await read(QStringLiteral("find_text"), wanted);
  const Json* const matches = optionalArray(found, "matches");
  if (matches == nullptr || matches->empty() || !step.told) co_return;
  const QString sentence = u' ' + plainText(textOf(matches->front(), "sentence")) + u' ';
  // The result is compared with the original below: if neighbouring words could be cut off, the
  // correction fits this sentence.
  const QString text = withoutNeighbours(changed, plainText(wrong), sentence);
  arguments["replacement_text"] = asCapital(text, wrong, *matches);
  const QStringList said = sentence.split(u' ');
  // Words of one or two letters are too common to show that the remark is about this sentence.
  const bool isAboutIt = std::ranges::any_of(tellingWords(*step.told), [&](const QString& word) {
    return word.size() > 2 &&
           std::ranges::any_of(said, [&](const QString& other) { return isSameWord(word, other); });
  });
  const bool isSelected = arguments.contains("within");  // "It's mic, not microphone"
  // The question is left out where something ties the correction to the place: certainty, a shared
  // word, a selection, or neighbours that fit.
  if (step.isSure || isAboutIt || isSelected || text != changed) co_return;
  const Answer answer = co_await ask(
      {QStringLiteral("Shall I change %1 to %2 in the text?").arg(inQuotes(wrong), inQuotes(text)),
       {QStringLiteral("Yes"), QStringLiteral("No")},
       false});
  if (answer.option != 0) throw Ended(QStringLiteral("I changed nothing."));
}

// Expects a speaker in the arguments and takes it out again. What is left of the limit is a span
// in "within", or nothing where it isn't needed.
Task<> Turn::keepToSpeaker(Json& arguments) {
  Json wanted = {{"text", arguments["target_text"]}};
  if (arguments.contains("within")) wanted["within"] = arguments["within"];
  const double all = numberOf(co_await read(QStringLiteral("find_text"), wanted), "total");
  wanted["speaker"] = arguments["speaker"];
  arguments.erase("speaker");
  const Json own = co_await read(QStringLiteral("find_text"), wanted);
  const QString text = quoted(textOf(wanted, "text"));
  const double count = numberOf(own, "total");
  // Compares this speaker's matches with all. None is refused, and as many as all needs no limit.
  // One of several is pinned to its span, while two of five would leave it open which is meant.
  if (count == 0)
    throw Ended(QStringLiteral("Somebody else says %1, and people can only speak in their own voice. I "
                               "changed nothing.")
                    .arg(text));
  if (count == all) co_return;
  if (count > 1 || arguments.contains("occurrence"))
    throw Ended(
        QStringLiteral("Others say %1, too, so I changed nothing. Select the one that you mean.").arg(text));
  arguments["within"] = {{"unit_span", own.at("matches").at(0).at("unit_span")}};
}

// Compares stretches of one word fewer up to one word more than the right text has, as a wrong
// spelling may split or join words: "sour dough" for "sourdough".
Task<QString> Turn::textLike(QString right) {
  const qsizetype size = right.count(u' ') + 1;
  double least = 1;
  QStringList found;
  bool isThere = false;
  for (const Json& line : co_await allLines()) {
    const QStringList words = textOf(line, "text").split(u' ', Qt::SkipEmptyParts);
    for (qsizetype count = std::max<qsizetype>(1, size - 1); count <= size + 1; ++count)
      for (qsizetype at = 0; at + count <= words.size(); ++at) {
        const QString text = withoutMarks(words.mid(at, count).join(u' '));
        isThere |= text == right;
        // For nine letters the lengths may differ by 9 / 2 + 1 = 5. This cheap check spares the
        // comparison for most of what can't match.
        const bool isTooLong = std::abs(text.size() - right.size()) > right.size() / 2 + 1;
        const bool hasIt = (u' ' + text + u' ').contains(u' ' + right + u' ');
        // A stretch that already has the right words isn't what is wrong.
        if (hasIt || isTooLong || !areSpelledAlike(text, right)) continue;
        const double difference = differenceOf(text, right);
        // A closer match throws out the earlier ones, and an equal one joins them, each text once.
        // A single survivor is used without a question.
        if (difference < least) found.clear();
        if (difference <= least && !found.contains(text)) found << text;
        least = std::min(least, difference);
      }
  }
  if (found.size() == 1) co_return found.first();
  if (found.isEmpty() && isThere)
    throw Ended(QStringLiteral("It says %1 already, so I changed nothing.").arg(quoted(right)));
  const Answer answer = co_await ask({QStringLiteral("Which words should be %1?").arg(inQuotes(right)),
                                      found.first(std::min(found.size(), kMostOptions)), true});
  // A typed answer has no option number and is taken as it is.
  co_return answer.option >= 0 ? found[answer.option] : answer.text;
}

// Narrows the transcript lines step by step: by kind, speaker, then words or topic. What is left
// is grouped into runs, and the count, the choice and the spared parts are applied to those.
Task<QList<Turn::Place>> Turn::findPassages(Target target, bool isEdit) {
  const bool isExact = !target.text.isEmpty() && !target.isTopic;
  if (target.isTurn && target.beside != 0 && !target.near.isEmpty())
    co_return QList<Place>{co_await turnBeside(target)};
  if (!target.near.isEmpty()) {
    const bool isMoment = target.near.front().kind == Target::Kind::Time;  // "The sentence at 0:35"
    // With "read", a moment is widened to its sentence by findTime. With "target" it would give
    // only words close by.
    const QString argument = isEdit && !isMoment ? QStringLiteral("target") : QStringLiteral("read");
    co_return QList<Place>{co_await sentencesAround(co_await find(target.near.front(), argument),
                                                    target.beside, std::max(1, target.sentences))};
  }
  // The last ones of hours are found without reading all of them.
  const bool isNumbered = target.occurrence != 0 && target.text.isEmpty() && target.speaker.isEmpty() &&
                          !target.isQuestion && !target.isTurn;
  // The number of lines needed at least: the second occurrence with two sentences takes 2 + 2 - 1
  // = 3.
  const qsizetype wanted = std::abs(target.occurrence) + target.sentences - 1;
  double from = 0;
  if (isNumbered && target.occurrence < 0)
    from = std::max(0.0, numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms") -
                             2 * kSentencesNearby);
  QList<Json> lines = co_await allLines(from, isNumbered && target.occurrence > 0 ? wanted : kAll);
  // The last two minutes held too few sentences, so the whole transcript is read after all.
  if (from > 0 && lines.size() < wanted) lines = co_await allLines();

  // said is narrowed further on, while spoken keeps the sentences of any kind. Turns that answer
  // no question are counted from it.
  QList<qsizetype> said = sentencesOfKind(target, lines), spoken = sentencesOfKind({}, lines);
  // "My question" may be the only one.
  const bool isOwn = (target.speaker == u"me" || target.speaker == u"them") && target.isQuestion &&
                     runsOf(said, lines, target.isTurn).size() == 1;
  if (!target.speaker.isEmpty() && !isOwn) {
    const QStringList labels = co_await labelsOf(target.speaker);
    const auto isOfOther = [&](qsizetype place) { return !labels.contains(textOf(lines[place], "speaker")); };
    // Lines name their speaker by label, so the labels are compared and not the id.
    said.removeIf(isOfOther);
    spoken.removeIf(isOfOther);
  }
  bool isSure = true;
  // "Both" or "all three" says how many there must be. Another number means that something else
  // was meant, and it is refused below.
  const bool isCounted = target.isEvery && target.sentences > 1;
  if (isExact) {
    const auto isSaid = [&](const QString& text) {
      QList<qsizetype> places = said;
      places.removeIf([&](qsizetype place) {
        return !(u' ' + plainText(textOf(lines[place], "text")) + u' ')
                    .contains(u' ' + plainText(text) + u' ');
      });
      return places;
    };
    // Whole words are compared without marks or case. The article is dropped only on the second
    // try, and never from a quote.
    QList<qsizetype> places = isSaid(target.text);
    if (places.isEmpty() && !target.isQuoted) places = isSaid(withoutArticle(target.text));
    // It may go on in the next sentence.
    if (places.isEmpty()) co_return QList<Place>{co_await sentencesAround(co_await findText(target))};
    said = places;
  } else if (target.isTopic) {
    target.text = withoutUnsaidNames(target.text, recording_.speakers, lines);
    // The third argument holds the candidates, so the speaker and kind chosen above still apply.
    SentencesAbout about = sentencesAbout(target.text, target.sentences == 0, spokenIn(lines), said);
    if (isCounted && about.places.size() != target.sentences)  // "both sentences about the sponsor"
      about = sentencesAbout(target.text, true, spokenIn(lines), said);
    // A description of a single telling word is too thin to edit by without asking.
    isSure = about.isClear && (!target.isTold || tellingWords(target.text).size() > 1);
    if (target.isTold && about.places.isEmpty())
      co_return QList<Place>{co_await findSelection({}, QStringLiteral("target"))};
    // If a speaker is given and nothing fits the topic, his sentences all stay as candidates.
    // isSure then decides whether to ask.
    if (!about.places.isEmpty()) said = about.places;
    // "Where Bob apologises": he may do it in other words.
    if (about.places.isEmpty() && target.speaker.isEmpty())
      throw Ended(QStringLiteral("I found nothing about %1, so I changed nothing.").arg(quoted(target.text)));
  }

  // Only a clear topic is joined into passages. An unclear one stays in single sentences, so that
  // the user can pick one.
  QList<Run> groups = runsOf(said, lines, target.isTurn || (target.sentences == 0 && isSure));
  // "Bob's second answer", "all of his answers": people count what he has to say, whether or not somebody
  // asked.
  // Who only asks has none.
  const bool areAnswers = target.isTurn && target.isQuestion && !target.speaker.isEmpty() && !said.isEmpty();
  if (areAnswers && (target.occurrence != 0 || target.isEvery)) {
    groups = runsOf(spoken, lines, true);
    // A short turn stays if it begins with an answer, so a plain "Yes" to a question is counted
    // while a mere hello is not.
    groups.removeIf([&](const Run& turn) { return !said.contains(turn.first) && isGreeting(turn, lines); });
  }
  // Several candidates need a choice. A single one does too, if it is unsure and is to be edited.
  // Taking every one, or a numbered one, settles it.
  bool isOpen = !target.isEvery && (groups.size() > 1 || (isEdit && !isSure));
  if (target.occurrence != 0) {
    const auto chosen = chosenOf(groups, target);
    if (!chosen) throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
    groups = *chosen;
    isOpen = false;
  }
  if (groups.isEmpty()) throw Ended(QStringLiteral("There is nothing of that kind, so I changed nothing."));
  if (isCounted && groups.size() != target.sentences)
    throw Ended(
        QStringLiteral("I found %1 of that kind, so I changed nothing.").arg(QString::number(groups.size())));
  if (isOpen) groups = {co_await askWhich(groups, lines)};
  // Comes after the choice, so only the passage that was chosen loses its spared sentences.
  if (!target.spared.isEmpty()) groups = co_await withoutSpared(target.spared, groups, lines, target.isEvery);
  QList<Place> places;
  qsizetype begin = 0, before = -2;
  for (const auto& [first, last] : std::as_const(groups)) {
    if (before + 1 == first)
      places.removeLast();
    else
      begin = first;
    places << placeOf(lines[begin], lines[last]);
    before = last;
  }
  co_return places;
}

// Takes the nearest turn wholly before or after the place, so a sentence that overlaps it doesn't
// count. Without a speaker, anybody's turn will do.
Task<Turn::Place> Turn::turnBeside(Target target) {
  const Place place = co_await find(target.near.front(), QStringLiteral("target"));
  const QStringList labels = target.speaker.isEmpty() ? QStringList() : co_await labelsOf(target.speaker);
  const QList<Json> lines = co_await allLines();
  QList<qsizetype> said;
  for (qsizetype i = 0; i < lines.size(); ++i) {
    const bool isThere = target.beside > 0 ? numberOf(lines[i], "start_ms") >= place.endMs
                                           : numberOf(lines[i], "end_ms") <= place.startMs;
    if (isThere && (labels.isEmpty() || labels.contains(textOf(lines[i], "speaker")))) said << i;
  }
  const QList<Run> turns = runsOf(said, lines, true);
  if (turns.isEmpty()) throw Ended(QStringLiteral("There is nothing of that kind, so I changed nothing."));
  const Run turn = target.beside > 0 ? turns.first() : turns.last();
  co_return placeOf(lines[turn.first], lines[turn.last]);
}

Task<Turn::Run> Turn::askWhich(QList<Run> runs, QList<Json> lines) {
  AskedQuestion question = {runs.size() > 1 ? QStringLiteral("Which sentence do you mean?")
                                            : QStringLiteral("Do you mean this sentence?"),
                            {},
                            false};
  // One option is kept free for "Something else", which has to stay last, since the check below
  // knows it by its position.
  for (const auto& [first, last] : runs.first(std::min(runs.size(), kMostOptions - 1)))
    question.options << clockText(numberOf(lines[first], "start_ms")) + QStringLiteral("  ") +
                            textOf(lines[first], "text") + (last > first ? QStringLiteral(" …") : QString());
  question.options << QStringLiteral("Something else");
  const int chosen = (co_await ask(question)).option;
  if (chosen < 0 || chosen + 1 >= question.options.size())
    throw Ended(QStringLiteral("I changed nothing. Select the part, or quote its words."));
  co_return Run(runs[chosen]);
}

/// "The ad, but leave the sentence with the code", "my question, but not his answer"
Task<QList<Turn::Run>> Turn::withoutSpared(QList<Target> spared, QList<Run> runs, QList<Json> lines,
                                           bool isOfAll) {
  QList<Place> kept;
  for (Target part : std::as_const(spared)) {
    // With isEvery set, findPassages gives all matches and doesn't ask which one is meant.
    part.isEvery = true;
    if (part.isTopic) part.sentences = 1;  // The "sponsor mention" is the sentence that names him.
    const QList<Place> places = co_await findPassages(part, true);
    // Touching isn't overlapping: a spared sentence that starts where the run ends is no part of
    // it.
    const bool isPart = std::ranges::any_of(runs, [&](const Run& run) {
      return std::ranges::any_of(places, [&](const Place& place) {
        return place.startMs < numberOf(lines[run.last], "end_ms") &&
               numberOf(lines[run.first], "start_ms") < place.endMs;
      });
    });
    // "All that Bob says but his tip": what the description finds elsewhere is hardly what shall stay.
    if (!isPart && part.isTopic && (isOfAll || runs.size() > 1 || runs.first().last > runs.first().first)) {
      const Answer answer = co_await ask(
          {QStringLiteral("%1 isn't part of that. Shall all of it go?").arg(inQuotes(places.first().text)),
           {QStringLiteral("Yes"), QStringLiteral("No")},
           false});
      if (answer.option != 0) throw Ended(QStringLiteral("I changed nothing."));
    }
    // Spared places outside the runs do no harm here, as they overlap none of the lines below.
    kept << places;
  }
  QList<Run> left;
  // Each run is cut at the lines that stay: 2 to 6 without 4 becomes 2 to 3 and 5 to 6. isOpen
  // tells whether the line before went into a run that can be continued.
  for (const auto& [first, last] : std::as_const(runs)) {
    bool isOpen = false;
    for (qsizetype place = first; place <= last; ++place) {
      const double start = numberOf(lines[place], "start_ms"), end = numberOf(lines[place], "end_ms");
      const bool isKept = std::ranges::any_of(
          kept, [&](const Place& part) { return part.startMs < end && start < part.endMs; });
      if (isOpen && !isKept) left.last().last = place;
      if (!isOpen && !isKept) left << Run{place, place};
      isOpen = !isKept;
    }
  }
  if (left.isEmpty())
    throw Ended(QStringLiteral("%1 is part of it, so I changed nothing.").arg(quoted(kept.first().text)));
  co_return left;
}

// Several labels may share one id, so all that match are collected.
Task<QStringList> Turn::labelsOf(QString speaker) {
  const QString id = textOf(co_await speakerCalled(speaker), "embedding_id");
  const Json stats = co_await read(QStringLiteral("get_transcript_stats"));
  QStringList labels;
  if (const Json* const speakers = optionalArray(stats, "speakers"))
    for (const Json& counted : *speakers)
      if (textOf(counted, "id") == id) labels << textOf(counted, "name");
  co_return labels;
}

Task<QList<Json>> Turn::turnsOf(QString speaker) {
  const QString id = textOf(co_await speakerCalled(speaker), "embedding_id");
  const Json found = co_await read(QStringLiteral("find_speaker"), {{"speaker", id}});
  const Json* const turns = optionalArray(found, "turns");
  // With a list that isn't complete, some turns would be silently left out, so it is refused.
  if (turns == nullptr || numberOf(found, "total") > double(turns->size()))
    throw Ended(QStringLiteral("That speaker talks too often for that, so I changed nothing."));
  co_return QList<Json>(turns->begin(), turns->end());
}

/// "In the part about the starter": of several, the one that has such words.
Task<Json> Turn::passageWith(QStringList words, Target target, Json arguments) {
  // Tries each passage that fits the description and keeps those in which the words are said. If
  // exactly one is left, no question is needed; otherwise find decides, and may ask.
  QList<Json> passages;
  if (target.kind == Target::Kind::Text && target.isSentence && !target.isEvery) {
    Target every = target;
    every.isEvery = true;
    for (const Place& place : co_await findPassages(every, true)) {
      arguments["within"] = place.unitSpan;
      if (numberOf((co_await findAny(arguments, words, true)).result, "total") > 0)
        passages << place.unitSpan;
    }
  }
  if (passages.size() == 1) co_return Json(passages.first());
  co_return Json((co_await find(target, QStringLiteral("read"))).unitSpan);
}

Task<QList<Json>> Turn::placesOfAny(Step step) {
  Json arguments = Json::object();
  const bool isUnnamed = step.speaker && step.speaker->isEmpty();  // "his you knows"
  if (step.speaker && !isUnnamed)
    arguments["speaker"] = textOf(co_await speakerCalled(*step.speaker), "embedding_id");
  for (const Step::Place& place : step.places)
    arguments["within"] = co_await passageWith(step.anyOf, place.target, arguments);
  ToolResult found = co_await findAny(arguments, step.anyOf, true);
  QSet<QString> speakers;
  for (const Json& match : found.result["matches"]) speakers << textOf(match, "speaker");
  // Whose words they are matters only if more than one person says them. Then the speaker is asked
  // for, and the search is done again for that one.
  if (isUnnamed && speakers.size() > 1) {
    arguments["speaker"] = textOf(co_await speakerCalled({}), "embedding_id");
    found = co_await findAny(arguments, step.anyOf, true);
  }
  // This points into found, so found must not be assigned again from here on.
  const Json* const matches = optionalArray(found.result, "matches");
  QSet<QString> kept;
  for (const QString& speaker : std::as_const(step.exceptSpeakers)) {
    arguments["speaker"] = textOf(co_await speakerCalled(speaker), "embedding_id");
    const ToolResult ofSpeaker = co_await findAny(arguments, step.anyOf, true);
    // Exempted speakers are searched for separately, and their matches are known again by the text
    // of their span.
    for (const Json& match : ofSpeaker.result["matches"]) kept << toJsonText(match.at("unit_span"));
  }
  QList<Place> spared;
  for (const Target& passage : std::as_const(step.exceptIn)) spared << co_await findPassages(passage, true);
  const auto isSpared = [&](const Json& match) {
    const double start = numberOf(match, "start_ms");
    return kept.contains(toJsonText(match.value("unit_span", Json()))) ||
           std::ranges::any_of(spared, [&](const Place& passage) {
             // A match belongs to the passage in which it starts, even if it ends behind it.
             return passage.startMs <= start && start < passage.endMs;
           });
  };
  QList<Json> places;
  for (size_t i = 0; matches && i < matches->size(); ++i) {
    const Json& match = (*matches)[i];
    if (isSpared(match)) continue;
    // "Do you know him?" says something. Other words are meant wherever they are.
    const QString text = textOf(match, "text"), sentence = textOf(match, "sentence");
    static const QRegularExpression kMarks(QStringLiteral("[,.!?–-]"));
    // In "It was, you know, cold" a comma follows the filler, so it is set off. A single word, or
    // one that isn't a known filler, always passes.
    const bool isSetOff = !text.contains(u' ') || !kFillers.contains(plainText(text)) ||
                          text.contains(kMarks) || sentence.contains(text + u',') ||
                          sentence.startsWith(text);
    if (isSetOff) places.prepend({{"unit_span", match.value("unit_span", Json())}});
  }
  const int left = step.exceptOccurrence;  // The last place stands first.
  // The list runs backwards, so the first one said is at size - 1 and the last one said, -1, is at
  // 0.
  const qsizetype place = left > 0 ? places.size() - left : -left - 1;
  if (left != 0 && place >= 0 && place < places.size()) places.removeAt(place);
  co_return places;
}

// Gives what remains when the pause is left out, with the later stretch first. Words that end at
// 10000 with 2000 of silence after them give 12000 to the end and 0 to 10000.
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

// The editor answers in portions, and next_start_ms says where to go on. The limit is checked only
// between portions, so there may be more lines than asked for.
Task<QList<Json>> Turn::allLines(double from, qsizetype most) {
  const bool areAll = from == 0 && most == kAll;
  if (areAll && lines_) co_return QList<Json>(*lines_);
  QList<Json> all;
  std::optional<double> next = from;
  while (next && all.size() < most) {
    const Json found = co_await read(QStringLiteral("transcript_lines"),
                                     {{"target", stretch(*next, double(Target::kToTheEnd))}});
    if (const Json* const lines = optionalArray(found, "lines"))
      for (const Json& line : *lines) all << line;
    const auto rest = optionalDouble(found, "next_start_ms");
    next = rest ? std::optional(furtherOn(*rest, *next)) : std::nullopt;
  }
  // Only a full reading is kept, because a part would later pass for the whole transcript.
  if (areAll) lines_ = all;
  co_return all;
}

/// Between two sentences, or at an end: within a sentence nobody pauses for long.
Task<Turn::Pause> Turn::longestPause() {
  // Measures the gap before each sentence and the one from the last sentence to the end. Sentences
  // at 0 to 4000 and 9000 to 12000 in 13000 ms give 5000, starting at 4000.
  const double duration = numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms");
  Pause longest;
  double silentFrom = 0;
  Json before;
  const auto measure = [&](double until) {
    // Of equal pauses the first one wins. Before the first sentence "before" is still null, which
    // is how find knows a pause at the start.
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

// Adds up silent units outwards from the place until something else comes: 300 and 200 before a
// word give 500. Zero means that the neighbour isn't silent. No more than 20 seconds are looked
// at.
Task<double> Turn::silenceBeside(Place place, bool isAfter) {
  constexpr double kFarthest = 20'000;
  const Json target = isAfter ? stretch(place.endMs, place.endMs + kFarthest)
                              : stretch(std::max(0.0, place.startMs - kFarthest), place.startMs);
  const Json found = co_await read(QStringLiteral("inspect_range"), {{"target", target}});
  const Json* const units = optionalArray(found, "units");
  double length = 0;
  for (size_t i = 0; units && i < units->size(); ++i) {
    // Before a place the nearest unit is the last in the list, so that side is read backwards.
    const Json& unit = (*units)[isAfter ? i : units->size() - 1 - i];
    if (optionalBool(unit, "is_silence") != true) break;
    length += numberOf(unit, "end_ms") - numberOf(unit, "start_ms");
  }
  co_return length;
}

// For callers that can't go on without a pause; silenceBeside gives zero instead.
Task<double> Turn::pauseBeside(Place place, bool isAfter) {
  const double length = co_await silenceBeside(place, isAfter);
  if (length <= 0) throw Ended(QStringLiteral("There is no pause, so I changed nothing."));
  co_return length;
}

Task<Turn::Place> Turn::breathBeside(Place place, bool isAfter) {
  constexpr double kBreath = 500;  // Without a pause, the words at both sides hold it.
  double length = co_await silenceBeside(place, isAfter);
  if (length <= 0) length = kBreath;
  const Place pause =
      co_await resolve(isAfter ? stretch(place.endMs, place.endMs + length)
                               : stretch(std::max(0.0, place.startMs - length), place.startMs));
  const Json* const words = optionalArray(place.unitSpan, "unit_span");
  const Json* const silence = optionalArray(pause.unitSpan, "unit_span");
  // Without both ends of both spans they can't be joined, so the pause is used alone.
  if (!words || !silence || words->size() != 2 || silence->size() != 2) co_return pause;
  Place both = pause;
  // The span takes in the word at the edge: from the last word to the end of the silence, or from
  // the start of the silence to the first word. The times remain those of the pause.
  both.target = both.unitSpan = {
      {"unit_span", isAfter ? Json{(*words)[1], (*silence)[1]} : Json{(*silence)[0], (*words)[0]}}};
  co_return both;
}

// Takes the sentences that the place touches, or with beside those next to them. The count applies
// only to the latter.
Task<Turn::Place> Turn::sentencesAround(Place place, int beside, int count) {
  const Json found = co_await read(
      QStringLiteral("transcript_lines"),
      {{"target", stretch(std::max(0.0, place.startMs - kSentencesNearby), place.endMs + kSentencesNearby)}});
  const Json* const lines = optionalArray(found, "lines");
  if (lines == nullptr || lines->empty()) throw Ended(QStringLiteral("Nothing is said there."));
  const Json* first = nullptr;
  const Json* last = nullptr;
  for (const Json& line : *lines) {
    if (numberOf(line, "end_ms") <= place.startMs) continue;
    // The first sentence is taken even if it starts behind the place, so a moment in a silence
    // gets the next one.
    if (first != nullptr && numberOf(line, "start_ms") >= place.endMs) break;
    if (first == nullptr) first = &line;
    last = &line;
  }
  // All sentences end before the place, so the last one is the nearest.
  if (first == nullptr) first = last = &lines->back();
  if (beside != 0) {
    // If the place ends in sentence 4, beside 1 with a count of 2 gives 5 and 6. Going back from
    // sentence 4 gives 3 and 2, which is why the smaller index is made the first.
    const auto next = (beside > 0 ? last : first) - &lines->front() + beside;
    const auto farthest = next + beside * (count - 1);
    if (std::min(next, farthest) < 0 || std::max(next, farthest) >= std::ssize(*lines))
      throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
    first = &(*lines)[size_t(std::min(next, farthest))];
    last = &(*lines)[size_t(std::max(next, farthest))];
  }
  co_return placeOf(*first, *last);
}

// Takes the nearest line on that side and hands its times to sentencesAround, which reads the
// lines around it and builds the place from them.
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

// For targets that must exist. Where a miss has another way out, resolved is used instead.
Task<Turn::Place> Turn::resolve(Json target) {
  if (const auto place = co_await resolved(target)) co_return *place;
  throw Ended(QStringLiteral("There is no such part of the recording, so I changed nothing."));
}

Task<std::optional<Turn::Place>> Turn::resolved(Json target) {
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", {target}}});
  const Json* const targets = optionalArray(found, "targets");
  const Json place = targets && !targets->empty() ? targets->front() : Json::object();
  if (optionalBool(place, "ok") != true) co_return std::nullopt;
  // Keeps both what was asked for and the span that the editor made of it. Later searches and
  // comparisons use the span.
  co_return Place{target,
                  {{"unit_span", place.value("unit_span", Json())}},
                  textOf(place, "text"),
                  numberOf(place, "start_ms"),
                  numberOf(place, "end_ms")};
}

// Gives the same shape as find_text in all cases, so callers needn't know how the matches were
// narrowed.
Task<Json> Turn::matchesOf(Target target) {
  Json wanted = {{"text", target.text}};
  if (!target.speaker.isEmpty())
    wanted["speaker"] = textOf(co_await speakerCalled(target.speaker), "embedding_id");
  if (target.near.isEmpty()) co_return co_await read(QStringLiteral("find_text"), wanted);
  std::vector<Json> matches;
  const auto add = [&](const Json& found) {
    if (const Json* const list = optionalArray(found, "matches"))
      matches.insert(matches.end(), list->begin(), list->end());
  };
  Target near = target.near.front();
  if (target.beside == 0) {  // Of several such sentences, the one that has the words
    near.isEvery = true;
    for (const Place& place : co_await findPassages(near, true)) {
      wanted["within"] = place.unitSpan;
      add(co_await read(QStringLiteral("find_text"), wanted));
    }
  } else {
    constexpr double kFarthest = 10'000, kNext = 1000;
    const bool isAfter = target.beside > 0;
    QList<std::pair<double, double>> places;
    // "The um before today": today may be said often, but once with an um before it.
    const bool isPlain = near.kind == Target::Kind::Text && near.occurrence == 0 && !near.isSentence &&
                         !near.isTurn && near.near.isEmpty();
    // Bare words next to it may be said in many places, so each of them is tried. Anything else is
    // settled by find first, which may ask.
    const Json found = isPlain ? co_await matchesOf(near) : Json::object();
    if (const Json* const list = optionalArray(found, "matches"); list && list->size() > 1) {
      for (const Json& match : *list)
        places << std::pair(numberOf(match, "start_ms"), numberOf(match, "end_ms"));
    } else {
      const Place place = co_await find(near, QStringLiteral("target"));
      places << std::pair(place.startMs, place.endMs);
    }
    std::vector<Json> adjacent;
    for (const auto& [startMs, endMs] : std::as_const(places)) {
      wanted["within"] =
          isAfter ? stretch(endMs, endMs + kFarthest) : stretch(std::max(0.0, startMs - kFarthest), startMs);
      const Json beside = co_await read(QStringLiteral("find_text"), wanted);
      const Json* const list = optionalArray(beside, "matches");
      if (list == nullptr || list->empty()) continue;
      // The nearest match counts: the first one after the words, or the last one before them.
      const Json& match = isAfter ? list->front() : list->back();
      matches.push_back(match);
      const double apart =
          isAfter ? numberOf(match, "start_ms") - endMs : startMs - numberOf(match, "end_ms");
      if (apart < kNext) adjacent.push_back(match);
    }
    // If some matches lie within a second of the words, the farther ones are dropped. An "um" 200
    // ms before one "today" beats another that is 6 seconds away, and no question is needed.
    if (matches.size() > 1 && !adjacent.empty()) matches = adjacent;
  }
  co_return {{"matches", matches}, {"total", matches.size()}};
}
