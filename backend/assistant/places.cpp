/*
 * Turns a target, such as quoted words, a topic, a turn, a time or what lies between two parts,
 * into places in the edit. `findPlaces` lets `candidates` collect all that may be meant, by the
 * kind of the target, and then `choose` returns them, asks the user or ends the turn. Targets may
 * lie in or beside other targets, so the search calls itself through `around`. How much harm a use
 * can do decides how sure a find must be before it is taken without a question.
 */
#include "backend/assistant/places.h"

#include <algorithm>
#include <numeric>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "core/values/in_quotes.h"

namespace {

using Harm = PlaceUse::Harm;

constexpr double kFarthest = 10'000;  ///< ms: what stands beside something isn't farther away.

/// All that may be meant
struct Found {
  QList<Place> places = {};
  QList<Place> wider = {};  ///< what may belong to the only one
  // If false, `choose` asks even about a single place, unless the use does no harm.
  bool isSure = true;
  bool areAll = false;  ///< All of them are.
  bool areWords = false;
};
// Declared ahead because `between` needs it for its ends, while it calls `between` itself.
Task<Found> candidates(Inquiry& inquiry, Target target, PlaceUse use);

// ---- Where they are in the edit

Task<QList<Place>> resolved(Inquiry& inquiry, Json target) {
  // The result has one place or none. Any answer whose "ok" isn't true, also one without it,
  // counts as not found.
  const Json found = co_await inquiry.read("resolve_targets", {{"targets", {target}}});
  const Json first = listIn(found, "targets").value(0, Json::object());
  if (optionalBool(first, "ok") != true) co_return {};
  Place place = Place::of(first);
  place.target = target;
  co_return QList<Place>{place};
}

// A part without a target stands for the whole recording: then neither "within" nor an end limits
// the search.
Task<QList<Place>> matchesIn(Inquiry& inquiry, QString text, QString speaker, Place part) {
  Json wanted = {{"text", text}};
  if (!speaker.isEmpty()) wanted["speaker"] = speaker;
  if (!part.target.is_null()) wanted["within"] = part.target;
  co_return co_await inquiry.listed("find_text", "matches", wanted, "within",
                                    part.target.is_null() ? kEnd : part.endMs);
}

// ---- Which one is meant

QString missing(const Target& target) {
  // With an occurrence, the words may well be said, only not that often. The text is left out
  // then, so that the reply doesn't claim they are never said.
  const QString text = target.occurrence == 0 ? target.text : QString(),
                who = escapedForMarkdown(target.speaker);
  const QString reason =
      !who.isEmpty()   ? who + (text.isEmpty() ? " doesn't speak there" : " doesn't say " + quoted(text))
      : text.isEmpty() ? "There is no such part"
                       : quoted(text) + " isn't said there";
  return reason + ", so I changed nothing.";
}

// The last step of each search. It never returns an empty list: with nothing found, or nothing
// chosen, it throws `TurnEnded`, and callers rely on that when they take the first or last place.
Task<QList<Place>> choose(Inquiry& inquiry, Found found, Target target, PlaceUse use) {
  constexpr qsizetype kMostOptions = 8;
  const qsizetype count = found.places.size(), shown = std::min(count + found.wider.size(), kMostOptions);
  if (count == 0) throw TurnEnded(missing(target));
  // Several places pass without a question if all of them are wanted or the harm is little, but
  // only when the find is sure. Without harm, even an unsure find passes.
  const bool isClear = found.isSure && (found.areAll || count == 1 || use.harm == Harm::Little);
  if (isClear || use.harm == Harm::None) co_return found.places;
  const QList<Place> places = found.places + found.wider;
  AskedQuestion question = {found.areWords && count > 1
                                ? QStringLiteral("%1 is said %2 times. Which one do you mean?")
                                      .arg(inQuotes(target.text), QString::number(count))
                            : count > 1 ? "Which one do you mean?"
                            : shown > 1 ? "How much of it do you mean?"
                                        : "Do you mean this?"};
  qsizetype nth = 0;  // among those of one sentence
  for (qsizetype i = 0; i < shown; ++i) {
    const Place& place = places[i];
    nth = i > 0 && places[i - 1].sentence == place.sentence ? nth + 1 : 0;
    // The options must stay in the order of `places`, because the answer is used as an index into
    // it. What isn't a place comes behind them.
    question.options << clockText(place.startMs) + "  " +
                            (found.areWords && count > 1
                                 ? neighbours(place.sentence, withoutMarks(place.text), nth)
                                 : endsOf(place.text));
  }
  if (use.isOfWhole() && count > 1) question.options << kAllOfThem;
  question.options << kNoneOfThem;
  const int chosen = (co_await inquiry.ask(question)).option;
  if (chosen < shown) co_return QList<Place>{places[chosen]};
  // This returns all that were found, also those beyond the eight options shown.
  if (question.options[chosen] == kAllOfThem) co_return found.places;
  throw TurnEnded("I changed nothing. Select the part, or quote its words.");
}

/// The parts in or beside which something is
Task<QList<Place>> around(Inquiry& inquiry, Target near, PlaceUse use) {
  constexpr qsizetype kMost = 1000;
  // A deleted part can't be looked up in the edit any more, so its own times have to do.
  if (near.isGone()) co_return {{.startMs = double(near.startMs), .endMs = double(near.endMs)}};
  const QList<Place> parts = co_await findPlaces(inquiry, near, use);
  if (parts.size() > kMost) throw TurnEnded("There are too many of them, so I changed nothing.");
  co_return parts;
}

// ---- Times, and what is between two parts

Task<QList<Place>> selected(Inquiry& inquiry, PlaceUse use) {
  // Without a selection the user types the words, and these go through the whole search again,
  // which may lead to a further question.
  if (const auto selection = inquiry.selection())
    co_return co_await resolved(inquiry, stretch(double(selection->startMs), double(selection->endMs)));
  const Answer answer =
      co_await inquiry.ask({"Which words do you mean? Type them, or select them and ask again.", {}, true});
  co_return co_await findPlaces(inquiry, {.kind = Target::Kind::Words, .text = answer.text}, use);
}

Task<QList<Place>> time(Inquiry& inquiry, Target target, PlaceUse use) {
  double start = double(target.startMs), end = double(target.endMs);
  if (!target.near.isEmpty()) {  // "The first 5 seconds of Bob's answer"
    // The list can't be empty here, since `choose` ends the turn when nothing is found.
    const QList<Place> parts = co_await around(inquiry, target.near.first(), {.harm = use.harm});
    const double from = parts.first().startMs, to = parts.last().endMs, length = end - start;
    // Beside the part, the stretch keeps its length. Within it, times count from its start, or
    // from its end if negative. In a part from 20000 to 50000, 0 to 5000 becomes 20000 to 25000,
    // and a start of -5000 becomes 45000. What reaches out of the part is cut off.
    start = target.beside > 0   ? to
            : target.beside < 0 ? std::max(0.0, from - length)
                                : std::max(from, start + (start < 0 ? to : from));
    end = target.beside == 0 ? std::min(to, end + from) : start + length;
  }
  const Json state = co_await inquiry.state();
  const double duration = 1000 * optionalDouble(state, "duration_seconds").value_or(kEnd);  // With music
  // A negative start counts from the end: -5000 in a recording of 60000 ms is 55000. A stretch
  // wholly behind the end shrinks to a moment at the end.
  start = start < 0 ? std::max(0.0, duration + start) : std::min(start, duration);
  end = std::min(end, duration);
  if (start != end) co_return co_await resolved(inquiry, stretch(start, end));
  QList<Place> found;  // A moment: the words next to it
  // One second is tried first and ten only if nothing is there, so that the nearest words win. For
  // "after" these are the words before the moment, otherwise those that follow it.
  for (const double nearby : {1000.0, kFarthest})
    if (found.isEmpty())
      found =
          co_await resolved(inquiry, use.argument == u"after" ? stretch(start - nearby, std::max(start, 1.0))
                                                              : stretch(start, start + nearby));
  co_return found;
}

Task<QList<Place>> between(Inquiry& inquiry, Target target, PlaceUse use) {
  QList<Found> ends;
  for (const Target& end : std::as_const(target.ends)) {
    // A plain time from the start serves as a border just as it is. One that counts from the end,
    // or belongs to another part, must be worked out first.
    const bool isMoment = end.kind == Target::Kind::Time && end.near.isEmpty() && end.startMs >= 0;
    ends << (isMoment ? Found{.places = {{.startMs = double(end.startMs), .endMs = double(end.endMs)}}}
                      : co_await candidates(inquiry, end, use));
  }
  use.argument.clear();  // Only one can be meant.
  const Place from = (co_await choose(inquiry, ends[0], target.ends[0], use)).first();
  // The second end has to come later than the first, so the first must be chosen before this. With
  // a first end from 5000 to 6000, a candidate from 4000 to 9000 goes, and one from 5000 to 7000
  // stays. If none is left, `choose` ends the turn.
  ends[1].places.removeIf([&](const Place& one) {
    return std::pair(one.startMs, one.endMs) <= std::pair(from.startMs, from.endMs);
  });
  // Of words that are said several times, the next ones behind the first end are meant, without a
  // question.
  if (target.ends[1].kind == Target::Kind::Words) ends[1].places = ends[1].places.mid(0, 1);
  const Place to = (co_await choose(inquiry, ends[1], target.ends[1], use)).last();
  const double start = target.leavesEnds ? from.endMs : from.startMs,
               end = target.leavesEnds ? to.startMs : to.endMs;
  // Ends that touch or overlap leave nothing between them. The empty list then counts as not
  // found.
  co_return end > start ? co_await resolved(inquiry, stretch(start, end)) : QList<Place>();
}

// ---- Words

/// Where a text is said, in order. Of `where` the speaker counts, and what it is in or next to.
Task<QList<Place>> placesOf(Inquiry& inquiry, QString text, Target where, Harm harm) {
  const Json who = where.speaker.isEmpty() ? Json() : co_await inquiry.speakerCalled(where.speaker);
  const QString speaker = textOf(who, "embedding_id");
  if (where.near.isEmpty()) co_return co_await matchesIn(inquiry, text, speaker, {});
  Target near = where.near.first();
  near.isEvery |= near.occurrence == 0;  // Of several such parts, the one that has the words
  QList<Place> all;
  for (const Place& part : co_await around(inquiry, near, {harm})) {
    // For a part from 20000 to 30000, this looks at 30000 to 40000 behind it, or at 10000 to 20000
    // before it.
    const double from = where.beside > 0 ? part.endMs : part.startMs - kFarthest;
    const QList<Place> beside =
        where.beside == 0 ? QList<Place>{part} : co_await resolved(inquiry, stretch(from, from + kFarthest));
    for (const Place& area : beside)
      for (const Place& match : co_await matchesIn(inquiry, text, speaker, area))
        if (where.beside == 0 ||
            (where.beside > 0 ? area.text.startsWith(match.text) : area.text.endsWith(match.text)))
          all << match;
  }
  co_return all;
}

/// The same, also where a text isn't said so: without its article, or with a slip put right. Before an edit
/// that is asked: words that are only spelled nearly so weren't named.
Task<QList<Place>> said(Inquiry& inquiry, Target where, Harm harm) {
  // Each further try runs only if the one before found nothing, so the exact words always win.
  // Quoted words keep their article, but a slip in them may still be put right.
  const QString bare = where.isQuoted ? where.text : withoutArticle(where.text);
  QList<Place> all = co_await placesOf(inquiry, where.text, where, harm);
  if (all.isEmpty() && bare != where.text) all = co_await placesOf(inquiry, bare, where, harm);
  if (!all.isEmpty()) co_return all;
  QStringList spoken;
  for (const Place& line : co_await inquiry.sentences()) spoken << line.text;
  const QString meant = asSaid(bare, spoken);
  if (!meant.isEmpty()) all = co_await placesOf(inquiry, meant, where, harm);
  if (!all.isEmpty() && harm == Harm::Full)
    co_await inquiry.confirm(QStringLiteral("%1 isn't said. Do you mean this?").arg(inQuotes(where.text)),
                             inQuotes(withoutMarks(all.first().text)), kNoneOfThem);
  co_return all;
}

// ---- Sentences

/// Adds the place behind it.
void extend(Place& first, const Place& last) {
  // The start, the speaker and the sentence remain those of the first. The units and the target
  // must change together, because later searches go by the target.
  first.units["unit_span"][1] = last.units.at("unit_span").at(1);
  first.target = first.units;
  first.text += u' ' + last.text;
  first.endMs = last.endMs;
}

/// What each says in a row
QList<Place> turnsIn(const QList<Place>& sentences) {
  // Sentences of Ada, Ada, Max and Ada become three turns. The input must be in the order of the
  // recording, as only neighbours are joined.
  QList<Place> turns;
  for (const Place& sentence : sentences)
    if (!turns.isEmpty() && turns.last().speaker == sentence.speaker)
      extend(turns.last(), sentence);
    else
      turns << sentence;
  return turns;
}

Task<Found> sentences(Inquiry& inquiry, Target target, PlaceUse use) {
  const bool isIntro = target.text == u"intro", isEdge = isIntro || target.text == u"outro";
  // An intro is taken to be the first turn and an outro the last. The whole target is replaced, so
  // a speaker or a part named with it no longer counts.
  if (isEdge) target = {.kind = Target::Kind::Turns, .occurrence = isIntro ? 1 : -1};
  const bool areTurns = (target.kind == Target::Kind::Turns && !target.isEvery) || target.isAnswer;
  QList<Place> all = co_await inquiry.sentences();
  if (areTurns) all = turnsIn(all);
  // Positions in `all`, which itself stays as it is, so that the steps below can still look at the
  // neighbours of what is left.
  QList<qsizetype> meant(all.size());
  std::iota(meant.begin(), meant.end(), 0);
  const auto keep = [&](const auto& isMeant) {
    meant.removeIf([&](qsizetype place) { return !isMeant(all[place]); });
  };
  const auto asks = [](const Place& place) { return place.text.contains(u'?'); };
  if (!target.speaker.isEmpty()) {
    const QString name = textOf(co_await inquiry.speakerCalled(target.speaker), "display_name");
    keep([&](const Place& place) { return place.speaker == name; });
  }
  if (target.isAnswer && target.near.isEmpty()) {  // A greeting is none. Not every question has its mark.
    QList<qsizetype> answers = meant;
    answers.removeIf([&](qsizetype place) { return place == 0 || !asks(all[place - 1]); });
    // With a speaker, the marks are trusted only if they show enough answers. For Bob's third
    // answer with just two behind a question mark, all his turns stay, and the third of them is
    // taken.
    if (target.speaker.isEmpty() || answers.size() >= std::max(2, std::abs(target.occurrence)))
      meant = answers;
  }
  // A question about something keeps its candidates if the recording has no question marks at all.
  // Otherwise this would drop everything.
  if (target.isQuestion && (target.text.isEmpty() || std::ranges::any_of(all, asks))) keep(asks);
  if (!target.near.isEmpty()) {
    const QList<Place> parts = co_await around(inquiry, target.near.first(), {use.harm});
    keep([&](const Place& place) {
      return target.beside > 0   ? place.startMs >= parts.last().endMs
             : target.beside < 0 ? place.endMs <= parts.first().startMs
                                 : place.isIn(parts);
    });
    // Without a number, only the nearest is meant: the first one behind the part, or the last one
    // before it.
    if (target.occurrence == 0) target.occurrence = target.beside;
  }
  Found found = {.isSure = !isEdge || use.harm != Harm::Full,
                 .areAll = target.isEvery || target.occurrence != 0};
  if (!target.text.isEmpty()) {
    QList<Place> matches;
    // The part it is near isn't passed on, because the step above has already sorted by it.
    if (!target.isTopic)
      matches = co_await said(inquiry, {.text = target.text, .speaker = target.speaker}, use.harm);
    if (!matches.isEmpty()) {
      keep([&](const Place& place) { return place.isIn(matches); });
    } else {
      QStringList spoken, speakers;
      for (const Place& place : std::as_const(all)) {
        spoken << place.text;
        speakers << place.speaker;
      }
      const SentencesAbout about = sentencesAbout(target.text, target.count == 0, spoken, meant, speakers);
      meant = about.places;
      // Words that were expected but not found end up here as a mere topic, and are then never
      // sure. Before a full edit, the topic must also be named.
      found.isSure = about.isClear && target.isTopic && (use.harm != Harm::Full || about.isNamed);
    }
  }
  // This counts among what is left, so it must follow the filters, and it must precede the joining
  // below, which makes several sentences one place.
  if (target.occurrence != 0) meant = chosenOf(meant, target.occurrence, target.count);
  if (use.isOfWhole() && !areTurns) {
    const Place one = meant.size() == 1 ? all[meant[0]] : Place();  // All said with it may belong to it.
    found.wider = turnsIn(all);
    // A turn that is just this sentence would offer the same thing twice.
    found.wider.removeIf([&](const Place& turn) { return !turn.isIn({one}) || turn.text == one.text; });
    found.isSure &= !target.isPassage || (meant.size() == 1 && found.wider.isEmpty());
  }
  for (qsizetype i = 0; i < meant.size(); ++i) {
    const Place& place = all[meant[i]];
    // Neighbours become one place, so that `choose` doesn't ask which of them is meant: 3, 4 and 7
    // give two places, 3 to 4 and 7. Unless all are wanted, a change of speaker separates them.
    const bool goesOn = i > 0 && meant[i - 1] + 1 == meant[i] && !areTurns &&
                        (found.areAll || (target.count == 0 && all[meant[i - 1]].speaker == place.speaker));
    if (goesOn)
      extend(found.places.last(), place);
    else
      found.places << place;
  }
  co_return found;
}

Task<Found> words(Inquiry& inquiry, Target target, PlaceUse use) {
  Found found = {.places = co_await said(inquiry, target, use.harm),
                 .areAll = target.isEvery || target.occurrence != 0,
                 .areWords = true};
  if (found.places.isEmpty() && !found.areAll && target.near.isEmpty()) {  // It may tell what is said.
    target.kind = Target::Kind::Sentences;
    target.isTopic = true;
    target.count = 0;
    found = co_await sentences(inquiry, target, use);
    // The words weren't said, so before a full edit the user has to confirm what was found
    // instead.
    found.isSure &= use.harm != Harm::Full;
    co_return found;
  }
  if (target.occurrence != 0) found.places = chosenOf(found.places, target.occurrence, target.count);
  if (target.count == 0 && found.places.size() == 1 && use.isOfWhole()) {
    found.wider = (co_await sentences(inquiry, target, {})).places;
    // A few words out of a longer sentence may stand for all of it, so this is sure only if they
    // are the whole sentence. Otherwise the sentence becomes a further option.
    found.isSure = found.wider.value(0, {}).text == found.places[0].text;
  }
  co_return found;
}

Task<Found> candidates(Inquiry& inquiry, Target target, PlaceUse use) {
  using enum Target::Kind;
  if (target.isGone()) {
    // Something can still be put beside a deleted part, or the part be looked at, by the times it
    // had. Only changing the part itself is refused.
    if (!use.isBeside() && use.harm != Harm::None)
      throw TurnEnded("That is deleted, so I changed nothing. “Undo” brings it back.");
    target.kind = Time;
  }
  // Beside everything means a moment at its end or its start. As both times are equal, `time` then
  // looks for the words next to it.
  if (target.kind == Everything && use.isBeside())
    target.startMs = target.endMs = use.argument == u"after" ? Target::kToTheEnd : 0;
  if (target.kind == Words) co_return co_await words(inquiry, target, use);
  if (target.kind == Sentences || target.kind == Turns) co_return co_await sentences(inquiry, target, use);
  // For these kinds the choice is already made on the way, so `choose` doesn't ask again and only
  // reports when nothing was found.
  co_return Found{.places = target.kind == Between     ? co_await between(inquiry, target, use)
                            : target.kind == Selection ? co_await selected(inquiry, use)
                                                       : co_await time(inquiry, target, use),
                  .areAll = true};
}

}  // namespace

QString endsOf(const QString& text) {
  // Ten words are shown in full. Of eleven, the first six and the last three remain, and the two
  // between them become the ellipsis.
  constexpr qsizetype kLongest = 10, kFirst = 6, kLast = 3;
  const QStringList words = text.split(u' ');
  return words.size() <= kLongest ? text
                                  : words.first(kFirst).join(u' ') + " … " + words.last(kLast).join(u' ');
}

Task<QList<Place>> findPlaces(Inquiry& inquiry, Target target, PlaceUse use) {
  // This must come before the search, which compares speakers by name and doesn't know the
  // placeholder.
  if (target.speaker == kHim) target.speaker = textOf(co_await inquiry.speakerCalled({}), "display_name");
  const Found found = co_await candidates(inquiry, target, use);
  co_return co_await choose(inquiry, found, target, use);
}

Task<std::optional<Place>> foundAgain(Inquiry& inquiry, Place place) {
  // The units are tried first, and the text only if they lead nowhere. Text that is said more than
  // once gives nothing, since it can't tell which of them was meant.
  QList<Place> found = co_await resolved(inquiry, place.units);
  if (found.isEmpty() && !place.text.isEmpty()) found = co_await matchesIn(inquiry, place.text, {}, {});
  co_return found.size() == 1 ? std::optional(found.first()) : std::nullopt;
}

Task<double> pauseBeside(Inquiry& inquiry, Place place, bool isAfter) {
  constexpr double kMost = 2 * kFarthest;  ///< A tool lists no more than is in some seconds.
  const Json range = isAfter ? stretch(place.endMs - 1, place.endMs + kMost)
                             : stretch(place.startMs - kMost, place.startMs + 1);
  if ((co_await resolved(inquiry, range)).isEmpty()) co_return 0.0;
  const Json there = co_await inquiry.read("inspect_range", {{"target", range}});
  QList<Json> units = listIn(there, "units");
  // The walk has to start next to the place, so what lies before it is read backwards.
  if (!isAfter) std::ranges::reverse(units);
  double length = 0;
  for (const Json& unit : std::as_const(units)) {
    // Only silence without a gap counts: 200 ms and 300 ms followed by a word make 500, whatever
    // silence comes after that word.
    if (optionalBool(unit, "is_silence") != true) break;
    length += numberOf(unit, "end_ms") - numberOf(unit, "start_ms");
  }
  co_return length;
}
