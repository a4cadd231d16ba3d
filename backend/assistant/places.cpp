#include "backend/assistant/places.h"

#include <algorithm>
#include <numeric>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "core/values/in_quotes.h"
#include "core/values/sentence_end.h"

namespace {

constexpr double kFarthest = 10'000;  ///< ms: what stands beside something isn't farther away.
constexpr double kEnd = double(Target::kToTheEnd);
constexpr qsizetype kFarthestQuestion = 10;  ///< sentences

Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(std::max(0.0, startMs))}, {"end_ms", qint64(endMs)}};
}

/// Adds the place behind it.
void extend(Place& first, const Place& last) {
  first.units["unit_span"][1] = last.units.at("unit_span").at(1);
  first.target = first.units;
  first.text += u' ' + last.text;
  if (!first.sentence.endsWith(u'…')) first.sentence += QStringLiteral(" …");
  first.endMs = last.endMs;
}

/// All from one to another
Place joined(const QList<Place>& all, qsizetype from, qsizetype to) {
  Place whole = all[from];
  for (qsizetype at = from + 1; at < to; ++at) extend(whole, all[at]);
  return whole;
}

/// What may belong to a sentence, too: all that is said in a row, its question, what the others say to it,
/// and what comes before the next question
QList<Place> aroundOf(const QList<Place>& all, qsizetype at) {
  const auto isOthers = [&](qsizetype place) { return all[place].speaker != all[at].speaker; };
  qsizetype begin = at, end = at + 1;
  while (begin > 0 && !isOthers(begin - 1)) --begin;
  while (end < all.size() && !isOthers(end)) ++end;
  const bool isAnswer = begin > 0 && all[begin - 1].text.endsWith(u'?');
  qsizetype next = end;
  while (!isAnswer && next < all.size() && isOthers(next)) ++next;
  QList<Place> wider;
  if (end - begin > 1) wider << joined(all, begin, end);
  if (isAnswer || next > end) wider << joined(all, begin - int(isAnswer), next);
  const auto asked =
      std::find_if(all.begin() + next, all.begin() + std::min(next + kFarthestQuestion, all.size()),
                   [](const Place& line) { return line.text.endsWith(u'?'); });
  if (!isAnswer && asked - all.begin() > next) wider << joined(all, begin, asked - all.begin());
  return wider;
}

QString missing(const Target& target) {
  const QString speaker = escapedForMarkdown(target.speaker), text = quoted(target.text);
  const bool isText = !target.text.isEmpty() && target.occurrence == 0;
  if (isText && speaker.isEmpty())
    return QStringLiteral("%1 isn't said %2, so I changed nothing.")
        .arg(text, target.near.isEmpty() ? QStringLiteral("in the recording") : QStringLiteral("there"));
  if (!speaker.isEmpty())
    return QStringLiteral("%1 doesn't %2, so I changed nothing.")
        .arg(speaker, isText ? QStringLiteral("say ") + text : QStringLiteral("speak there"));
  return QStringLiteral("There is no such part of the recording, so I changed nothing.");
}

}  // namespace

QString endsOf(const QString& text) {
  constexpr qsizetype kLongest = 10, kFirst = 6, kLast = 3;
  const QStringList words = text.split(u' ');
  return words.size() <= kLongest
             ? text
             : words.first(kFirst).join(u' ') + QStringLiteral(" … ") + words.last(kLast).join(u' ');
}

Task<QList<Place>> Places::find(Target target, Use use) {
  if (settled_ && settled_->first == target) co_return settled_->second;
  if (target.speaker == kHim) target.speaker = textOf(co_await inquiry_.speakerCalled({}), "display_name");
  const Found found = co_await candidates(target, use);
  co_return co_await choose(found, target, use);
}

Task<QList<Place>> Places::passages(Target target) {
  try {
    co_return co_await find(target, {.harm = Use::Harm::None});
  } catch (const TurnEnded&) {
  }
  co_return {};
}

Task<QList<Place>> Places::around(Target near, Use::Harm harm, Use::Role role) {
  constexpr qsizetype kMost = 1000;
  const bool isGone = near.kind == Target::Kind::Words && near.endMs != Target::kToTheEnd;
  if (isGone) co_return {{.startMs = double(near.startMs), .endMs = double(near.endMs)}};
  const QList<Place> parts = co_await find(near, {.harm = harm, .role = role});
  if (parts.size() > kMost)
    throw TurnEnded(QStringLiteral("There are too many of them, so I changed nothing."));
  co_return parts;
}

Task<Places::Found> Places::candidates(Target target, Use use) {
  const bool isBehind = use.argument == u"after";
  if (target.kind == Target::Kind::Words && target.endMs != Target::kToTheEnd) {  // They are gone.
    const bool isBeside = isBehind || use.argument == u"before";
    if (!isBeside && use.harm != Use::Harm::None)
      throw TurnEnded(QStringLiteral("That is deleted, so I changed nothing. “Undo” brings it back."));
    target.kind = Target::Kind::Time;
  }
  if (target.kind == Target::Kind::Everything && (isBehind || use.argument == u"before"))
    target.startMs = target.endMs = isBehind ? Target::kToTheEnd : 0;
  switch (target.kind) {
    case Target::Kind::Words:
      co_return co_await words(target, use);
    case Target::Kind::Sentences:
    case Target::Kind::Turns:
      co_return co_await sentences(target, use);
    case Target::Kind::Between:
      co_return Found{.places = co_await between(target, use)};
    case Target::Kind::Selection:
      co_return Found{.places = co_await selected(use), .areAll = true};
    case Target::Kind::Time:
    case Target::Kind::Everything:
      co_return Found{.places = co_await time(target, use)};
    case Target::Kind::Several:
      break;
  }
  Found all = {.areAll = true};
  for (const Target& part : std::as_const(target.ends)) all.places << co_await find(part, use);
  co_return all;
}

Task<QList<Place>> Places::choose(Found found, Target target, Use use) {
  constexpr qsizetype kMostOptions = 8;
  const qsizetype count = found.places.size(), shown = std::min(count + found.wider.size(), kMostOptions);
  if (count == 0) throw TurnEnded(missing(target));
  const bool isClear = use.role == Use::Role::Around ||
                       (found.isSure && (found.areAll || count == 1 || use.harm == Use::Harm::Little));
  if ((isClear && found.isNamed) || use.harm == Use::Harm::None) co_return found.places;
  static constexpr struct {
    const char* which;
    const char* isIt;
  } kQuestions[] = {
      {"do you mean", "Do you mean this?"},           {"shall go", "Shall this go?"},
      {"is it next to", "Is it next to this?"},       {"does it begin with", "Does it begin with this?"},
      {"does it end with", "Does it end with this?"}, {"is it in", "Is it in this?"}};
  const auto& asked = kQuestions[size_t(use.role)];
  const QString which = QLatin1StringView(asked.which);
  AskedQuestion question = {
      found.areWords && count > 1
          ? QStringLiteral("%1 is said %2 times. Which one %3?")
                .arg(inQuotes(meant_.value(target.text, target.text)), QString::number(count), which)
      : count > 1 ? QStringLiteral("Which sentence %1?").arg(which)
      : shown > 1 ? QStringLiteral("How much of it %1?").arg(which)
                  : QString::fromLatin1(asked.isIt)};
  qsizetype nth = 0;  // among those of one sentence
  const QList<Place> places = found.places + found.wider;
  for (qsizetype i = 0; i < shown; ++i) {
    const Place& place = places[i];
    nth = i > 0 && places[i - 1].sentence == place.sentence ? nth + 1 : 0;
    question.options << clockText(place.startMs) + QStringLiteral("  ") +
                            (found.areWords ? neighbours(place.sentence, withoutMarks(place.text), nth)
                                            : endsOf(place.text));
  }
  if (use.maySeveral && count > 1) question.options << kAllOfThem;
  if (!found.areWords || count == 1) question.options << kNoneOfThem;
  const int chosen = (co_await inquiry_.ask(question)).option;
  if (chosen >= 0 && chosen < shown) co_return QList<Place>{places[chosen]};
  if (question.options.value(chosen) == kAllOfThem) co_return found.places;
  throw TurnEnded(QStringLiteral("I changed nothing. Select the part, or quote its words."));
}

// ---- Times, and what is between two parts

Task<QList<Place>> Places::selected(Use use) {
  const auto selection = inquiry_.selection(), older = inquiry_.leftAside();
  QList<Place> selected;
  if (const auto& one = selection ? selection : older)
    selected = co_await resolved(stretch(double(one->startMs), double(one->endMs)));
  if (use.role == Use::Role::Neighbour && selected.isEmpty())
    throw TurnEnded(QStringLiteral(
        "I don't know what it is next to, so I changed nothing. Quote that: delete the sentence "
        "after “thanks for having me”."));
  AskedQuestion question = {
      QStringLiteral("Which words do you mean? Type them, or select them and ask again."), {}, true};
  if (!selection && !selected.isEmpty()) question.options << inQuotes(selected.first().text);
  const Answer answer = selection ? Answer{0, {}} : co_await inquiry_.ask(question);
  if (answer.option == 0) {
    inquiry_.useSelection();
    co_return selected;
  }
  // "The first 10 seconds" is an answer, too.
  const Understanding meant =
      understand(QStringLiteral("delete ") + answer.text, co_await inquiry_.recording());
  Target part = {.kind = Target::Kind::Words, .text = answer.text};
  if (meansAll(answer.text)) part = {.kind = Target::Kind::Everything};
  if (const auto* const plan = std::get_if<Plan>(&meant);
      plan && plan->steps.size() == 1 && plan->steps[0].places.size() == 1 &&
      plan->steps[0].places[0].target.kind != Target::Kind::Selection)
    part = plan->steps[0].places[0].target;
  co_return co_await find(part, use);
}

Task<QList<Place>> Places::time(Target target, Use use) {
  double start = double(target.startMs), end = double(target.endMs);
  if (!target.near.isEmpty()) {  // "The first 5 seconds of Bob's answer"
    const QList<Place> parts = co_await around(target.near.first(), use.harm);
    const double from = parts.first().startMs, to = parts.last().endMs, length = end - start;
    start = target.beside > 0   ? to
            : target.beside < 0 ? std::max(0.0, from - length)
                                : std::max(from, start + (start < 0 ? to : from));
    end = target.beside == 0 ? std::min(to, end + from) : start + length;
  }
  const QList<Place> all = co_await resolved(stretch(0, kEnd));
  if (all.isEmpty()) co_return {};
  const Json state = co_await inquiry_.state();
  const double duration =
      std::max(all.first().endMs, 1000 * numberOf(state, "duration_seconds"));  // With music
  start = start < 0 ? std::max(0.0, duration + start) : std::min(start, duration);
  end = std::min(end, duration);
  if (use.harm == Use::Harm::Full && target.kind == Target::Kind::Time && start <= 0 && end >= duration)
    co_return {};  // "The last two minutes" of one minute
  if (start != end) co_return co_await resolved(stretch(start, end));
  QList<Place> found;  // A moment: the words next to it
  for (const double nearby : {1000.0, kFarthest})
    if (found.isEmpty())
      found = co_await resolved(use.argument == u"after" ? stretch(start - nearby, std::max(start, 1.0))
                                                         : stretch(start, start + nearby));
  co_return found;
}

Task<QList<Place>> Places::between(Target target, Use use) {
  QList<Found> ends;
  for (const Target& end : std::as_const(target.ends)) {
    const bool isMoment = end.kind == Target::Kind::Time && end.near.isEmpty() && end.startMs >= 0;
    ends << (isMoment ? Found{.places = {{.startMs = double(end.startMs), .endMs = double(end.endMs)}}}
                      : co_await candidates(end, use));
  }
  const auto isBefore = [](const Place& one, const Place& other) {
    return std::pair(one.startMs, one.endMs) < std::pair(other.startMs, other.endMs);
  };
  // "From today to Lisbon": not the "today" behind it
  ends[0].places.removeIf([&](const Place& one) {
    return std::ranges::none_of(ends[1].places, [&](const Place& other) { return isBefore(one, other); });
  });
  use.role = Use::Role::Beginning;
  const Place from = (co_await choose(ends[0], target.ends[0], use)).first();
  ends[1].places.removeIf([&](const Place& one) { return !isBefore(from, one); });
  if (target.ends[1].kind == Target::Kind::Words) ends[1].places = ends[1].places.first(1);
  use.role = Use::Role::End;
  const Place to = (co_await choose(ends[1], target.ends[1], use)).last();
  const double start = target.leavesEnds ? from.endMs : from.startMs,
               end = target.leavesEnds ? to.startMs : to.endMs;
  co_return end > start ? co_await resolved(stretch(start, end)) : QList<Place>();
}

// ---- Words

Task<Places::Found> Places::words(Target target, Use use) {
  if (target.text.isEmpty()) co_return Found{.places = co_await countedWords(target, use)};
  Found found = {.places = co_await said(target, use.harm),
                 .areAll = target.isEvery || target.occurrence != 0,
                 .areWords = true};
  if (found.places.isEmpty() && !found.areAll && target.near.isEmpty()) {  // It may tell what is said.
    target.kind = Target::Kind::Sentences;
    target.isTopic = true;
    target.count = 0;
    found = co_await sentences(target, use);
    found.isSure &= use.harm != Use::Harm::Full;
    co_return found;
  }
  if (target.occurrence != 0) found.places = chosenOf(found.places, target.occurrence, target.count);
  // What is done to "the baking" may be meant for more than the word.
  const bool isSide = use.argument == u"before" || use.argument == u"after";
  found.isSure = isSide || !target.near.isEmpty() || found.places.isEmpty() ||
                 spokenWords(found.places[0].text).size() >= spokenWords(target.text).size();
  co_return found;
}

/// "The last two words of the first sentence"
Task<QList<Place>> Places::countedWords(Target target, Use use) {
  const QList<Place> parts =
      co_await around(target.near.value(0, {.kind = Target::Kind::Everything}), use.harm);
  const double start = parts.first().startMs, end = parts.last().endMs;
  QList<Json> units = target.occurrence > 0 ? co_await unitsIn(start, std::min(end, start + 2 * kFarthest))
                                            : co_await unitsIn(std::max(start, end - 2 * kFarthest), end);
  units.removeIf([](const Json& unit) { return spokenWords(textOf(unit, "text")).isEmpty(); });
  units = chosenOf(units, target.occurrence, target.count);
  if (units.isEmpty()) co_return {};
  co_return co_await resolved({{"unit_span", {units.first().at("unit_id"), units.last().at("unit_id")}}});
}

Task<QList<Place>> Places::said(Target where, Use::Harm harm) {
  QString speaker;
  if (!where.speaker.isEmpty())
    speaker = textOf(co_await inquiry_.speakerCalled(where.speaker), "embedding_id");
  QList<Place> areas = {{}};
  if (!where.near.isEmpty()) {
    areas.clear();
    Target near = where.near.first();
    near.isEvery |= near.occurrence == 0;  // Of several such parts, the one that has the words
    for (const Place& part : co_await around(near, harm, Use::Role::Around))
      if (where.beside == 0)
        areas << part;
      else
        areas << co_await resolved(where.beside > 0 ? stretch(part.endMs, part.endMs + kFarthest)
                                                    : stretch(part.startMs - kFarthest, part.startMs));
  }
  const QString named = std::exchange(where.text, meant_.value(where.text, where.text));
  QStringList texts = {where.text}, spoken;
  if (const QString shorter = withoutArticle(where.text); !where.isQuoted && shorter != where.text)
    texts << shorter;
  for (const bool isPutRight : {false, true}) {
    if (isPutRight)
      for (const Place& line : co_await inquiry_.sentences()) spoken << line.text;
    for (QString text : std::as_const(texts)) {
      if (isPutRight) text = asSaid(text, spoken);
      QList<Place> all;
      for (const Place& area : std::as_const(areas)) {
        if (text.isEmpty()) break;
        for (const Place& match : co_await matchesIn(text, speaker, area))
          if (where.beside == 0 ||
              (where.beside > 0 ? area.text.startsWith(match.text) : area.text.endsWith(match.text)))
            all << match;
      }
      if (all.isEmpty()) continue;
      if (isPutRight && harm == Use::Harm::Full) {
        meant_[named] = withoutMarks(all.first().text);
        co_await inquiry_.confirm(QStringLiteral("%1 isn't said. Do you mean this?").arg(inQuotes(named)),
                                  inQuotes(meant_[named]), kNoneOfThem);
      }
      co_return all;
    }
  }
  co_return {};
}

Task<QList<Place>> Places::matchesIn(QString text, QString speaker, Place part) {
  constexpr qsizetype kMost = 20'000;
  Json wanted = {{"text", text}};
  if (!speaker.isEmpty()) wanted["speaker"] = speaker;
  if (!part.target.is_null()) wanted["within"] = part.target;
  QList<Place> all;
  for (double end = 0;;) {
    const Json found = co_await inquiry_.read(QStringLiteral("find_text"), wanted);
    const QList<Json> matches = listIn(found, "matches");
    for (const Json& match : matches) all << Place::of(match);
    if (matches.isEmpty() || numberOf(found, "total") <= double(matches.size())) co_return all;
    const double next = all.last().endMs;
    if (next <= end || all.size() > kMost) throw JsonError("The places of a text have no end");
    end = next;
    wanted["within"] = stretch(end, part.target.is_null() ? kEnd : part.endMs);
  }
}

// ---- Sentences

Task<QList<Place>> Places::about(QString text, QString speaker) {
  co_return co_await passages(
      {.kind = Target::Kind::Sentences, .text = text, .isTopic = true, .speaker = speaker, .isEvery = true});
}

Task<Places::Found> Places::sentences(Target target, Use use) {
  constexpr double kShortest = 900;  ///< ms
  const bool isIntro = target.text == u"intro", isEdge = isIntro || target.text == u"outro";
  if (isEdge) target = {.kind = Target::Kind::Turns, .occurrence = isIntro ? 1 : -1};
  const bool areTurns = target.kind == Target::Kind::Turns || target.isAnswer;
  QList<Place> all;
  const QList<Place> lines = co_await inquiry_.sentences();
  const bool isPunctuated = std::ranges::any_of(lines, endsSentence, &Place::text);
  for (Place place : lines) {
    place.sentence = place.text;
    const bool isSpeakers = !all.isEmpty() && all.last().speaker == place.speaker;
    // A line may end with a pause in a sentence. One that ends without is a whole one.
    const double pause = all.isEmpty() ? 0 : place.startMs - all.last().endMs;
    const bool isPaused = isPunctuated && isSpeakers && pause > kShortest && pause < kFarthest / 5 &&
                          !endsSentence(all.last().text) && !place.text.isEmpty() && place.text[0].isLower();
    if (isSpeakers && (areTurns || isPaused))
      extend(all.last(), place);
    else
      all << place;
    if (isPaused) all.last().sentence = all.last().text;
  }
  QList<qsizetype> meant(all.size());
  std::iota(meant.begin(), meant.end(), 0);
  const auto keep = [&](const auto& isMeant) {
    meant.removeIf([&](qsizetype place) { return !isMeant(all[place]); });
  };
  if (!target.speaker.isEmpty()) {
    const QString name = co_await inquiry_.onlyNameOf(target.speaker);
    keep([&](const Place& place) { return place.speaker == name; });
  }
  const auto asks = [](const Place& place) { return place.text.contains(u'?'); };
  if (target.isAnswer && target.near.isEmpty()) {  // A greeting is none. Not every question has its mark.
    QList<qsizetype> answers = meant;
    answers.removeIf([&](qsizetype place) { return place == 0 || !asks(all[place - 1]); });
    if (target.speaker.isEmpty() || answers.size() >= std::max(2, std::abs(target.occurrence)))
      meant = answers;
  }
  if (target.isQuestion && (target.text.isEmpty() || std::ranges::any_of(all, asks))) keep(asks);
  QList<Place> parts;
  if (!target.near.isEmpty()) {
    parts = co_await around(target.near.first(), use.harm,
                            target.beside != 0 ? Use::Role::Neighbour : Use::Role::Itself);
    keep([&](const Place& place) {
      return target.beside > 0 ? place.startMs >= parts.last().endMs
             : target.beside < 0
                 ? place.endMs <= parts.first().startMs
                 : std::ranges::any_of(parts, [&](const Place& part) { return part.overlaps(place); });
    });
    if (target.occurrence == 0) target.occurrence = target.beside;
  }
  const bool isInSelection = !parts.isEmpty() && target.near.first().kind == Target::Kind::Selection;
  Found found = {.isSure = !isEdge || use.harm != Use::Harm::Full,
                 .areAll = target.isEvery || target.occurrence != 0 || isInSelection};
  if (!target.text.isEmpty()) {
    QList<Place> matches;
    if (!target.isTopic) matches = co_await said({.text = target.text, .speaker = target.speaker}, use.harm);
    if (!matches.isEmpty()) {
      keep([&](const Place& place) {
        return std::ranges::any_of(matches, [&](const Place& match) { return match.overlaps(place); });
      });
    } else {
      QStringList spoken, speakers;
      for (const Place& place : std::as_const(all)) {
        spoken << place.text;
        speakers << place.speaker;
      }
      const SentencesAbout about = sentencesAbout(target.text, target.count == 0, spoken, meant, speakers);
      meant = about.places;
      found.isSure = about.isClear && target.isTopic && !(target.isNamed && use.harm == Use::Harm::Full);
      found.isNamed = about.isNamed || use.harm != Use::Harm::Full;
    }
    if (target.isPassage && !use.isWhole && use.role == Use::Role::Itself && use.argument.isEmpty() &&
        meant.size() == 1)  // "The last sentence of the story about ..."
      if (const QList<Place> wider = aroundOf(all, meant[0]); !wider.isEmpty()) {
        found.places = {wider[0]};
        co_return found;
      }
    if (use.isWhole && use.harm == Use::Harm::Full) {
      found.isSure &= !target.isPassage;
      if (meant.size() == 1) found.wider = aroundOf(all, meant[0]);
    }
  }
  if (target.occurrence != 0) meant = chosenOf(meant, target.occurrence, target.count);
  const bool areJoined = !areTurns && (found.areAll || (target.count == 0 && found.isSure));
  for (qsizetype i = 0; i < meant.size(); ++i) {
    const Place& place = all[meant[i]];
    const bool goesOn =
        i > 0 && meant[i - 1] + 1 == meant[i] && (found.areAll || all[meant[i - 1]].speaker == place.speaker);
    if (areJoined && goesOn) {
      extend(found.places.last(), place);
    } else if (!areTurns || !target.isEvery || parts.isEmpty()) {
      found.places << place;
    } else {  // "Everything Bob says in the first minute"
      for (const Place& part : std::as_const(parts))
        if (part.overlaps(place))
          found.places << co_await resolved(
              stretch(std::max(place.startMs, part.startMs), std::min(place.endMs, part.endMs)));
    }
  }
  co_return found;
}

// ---- Where they are in the edit

Task<QList<Place>> Places::resolved(Json target) {
  const Json found = co_await inquiry_.read(QStringLiteral("resolve_targets"), {{"targets", {target}}});
  const QList<Json> targets = listIn(found, "targets");
  if (targets.isEmpty() || optionalBool(targets.first(), "ok") != true) co_return {};
  Place place = Place::of(targets.first());
  place.target = target;
  co_return QList<Place>{place};
}

Task<std::optional<Place>> Places::foundAgain(Place place) {
  QList<Place> found = co_await resolved(place.units);
  if (found.isEmpty() && !place.text.isEmpty()) found = co_await matchesIn(place.text, {}, {});
  co_return found.size() == 1 ? std::optional(found.first()) : std::nullopt;
}

Task<QList<Json>> Places::unitsIn(double startMs, double endMs) {
  const Json range = {{"target", stretch(startMs, endMs)}};
  if ((co_await resolved(range["target"])).isEmpty()) co_return {};
  co_return listIn(co_await inquiry_.read(QStringLiteral("inspect_range"), range), "units");
}

Task<double> Places::pauseBeside(Place place, bool isAfter) {
  QList<Json> units = isAfter ? co_await unitsIn(place.endMs - 1, place.endMs + 2 * kFarthest)
                              : co_await unitsIn(place.startMs - 2 * kFarthest, place.startMs + 1);
  if (!isAfter) std::ranges::reverse(units);
  double length = 0;
  for (const Json& unit : std::as_const(units)) {
    if (optionalBool(unit, "is_silence") != true) break;
    length += numberOf(unit, "end_ms") - numberOf(unit, "start_ms");
  }
  co_return length;
}
