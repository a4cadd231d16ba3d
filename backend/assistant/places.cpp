#include "backend/assistant/places.h"

#include <algorithm>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "core/values/in_quotes.h"

namespace {

constexpr double kFarthest = 10'000;  ///< ms: what stands beside something isn't farther away.
constexpr double kEnd = double(Target::kToTheEnd);

const Json kNowhere = {{"unit_span", {0, 0}}};

Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(std::max(0.0, startMs))}, {"end_ms", qint64(endMs)}};
}

QList<Json> listIn(const Json& json, const char* key) {
  const Json* const list = optionalArray(json, key);
  return list ? QList<Json>(list->begin(), list->end()) : QList<Json>();
}

/// "The second", "the last two": nothing where there aren't so many
template <class Item>
QList<Item> chosenOf(const QList<Item>& all, int occurrence, int count) {
  count = std::max(1, count);
  const qsizetype first = occurrence > 0 ? occurrence - 1 : all.size() + occurrence - (count - 1);
  return first < 0 || first + count > all.size() ? QList<Item>() : all.mid(first, count);
}

/// From one sentence to another
struct Run {
  qsizetype first;
  qsizetype last;
};

QList<Run> joined(const QList<Run>& runs) {
  QList<Run> all;
  for (const Run& run : runs) {
    if (!all.isEmpty() && all.last().last + 1 == run.first)
      all.last().last = run.last;
    else
      all << run;
  }
  return all;
}

}  // namespace

Place Places::placeOf(const Json& first, const Json& last) {
  const Json units = {{"unit_span", {first.at("unit_span").at(0), last.at("unit_span").at(1)}}};
  return {.target = units,
          .units = units,
          .text = textOf(first, "text"),
          .startMs = numberOf(first, "start_ms"),
          .endMs = numberOf(last, "end_ms"),
          .speaker = textOf(first, "speaker"),
          .sentence = textOf(first, "sentence")};
}

Task<QList<Place>> Places::find(Target target, Use use) {
  QList<Place> places;
  if (target.kind != Target::Kind::Several) {
    const Found found = co_await candidates(target, use);
    places = co_await choose(found, target, use);
  }
  for (const Target& part : target.kind == Target::Kind::Several ? target.ends : QList<Target>())
    places << co_await find(part, use);
  if (places.isEmpty())
    throw TurnEnded(QStringLiteral("There is nothing of that kind, so I changed nothing."));
  co_return places;
}

Task<Places::Found> Places::candidates(Target target, Use use) {
  switch (target.kind) {
    case Target::Kind::Selection:
      co_return Found{.places = co_await selected(use), .areAll = true};
    case Target::Kind::Time:
      co_return Found{.places = {co_await time(target, use)}};
    case Target::Kind::Between:
      co_return Found{.places = {co_await between(target, use)}};
    case Target::Kind::Everything:
      co_return Found{.places = {co_await everything(use)}};
    case Target::Kind::Several:
      co_return Found{.places = co_await find(target, use), .areAll = true};
    case Target::Kind::Words:
      co_return co_await words(target, use);
    case Target::Kind::Sentences:
    case Target::Kind::Turns:
      break;
  }
  co_return co_await sentences(target, use);
}

Task<QList<Place>> Places::choose(Found found, Target target, Use use) {
  constexpr qsizetype kMostOptions = 8;
  const qsizetype count = found.places.size();
  if ((found.isSure || !use.isEdit) && (found.areAll || count == 1)) co_return found.places;
  if (found.areWords && count == 1) {  // "The baking" may be the part about it.
    co_await inquiry_.confirm(QStringLiteral("Do you mean just the words %1?")
                                  .arg(inQuotes(withoutMarks(found.places.first().text))));
    co_return found.places;
  }
  AskedQuestion question = {found.areWords ? QStringLiteral("%1 is said %2 times. Which one do you mean?")
                                                 .arg(inQuotes(target.text), QString::number(count))
                            : count > 1 ? QStringLiteral("Which sentence do you mean?")
                                        : QStringLiteral("Do you mean this sentence?")};
  qsizetype nth = 0;  // among those of one sentence
  for (qsizetype i = 0; i < std::min(count, kMostOptions); ++i) {
    const Place& place = found.places[i];
    nth = i > 0 && found.places[i - 1].sentence == place.sentence ? nth + 1 : 0;
    question.options << clockText(place.startMs) + QStringLiteral("  ") +
                            (found.areWords ? neighbours(place.sentence, withoutMarks(place.text), nth)
                                            : place.sentence);
  }
  if (use.maySeveral && count > 1) question.options << QLatin1String(kAllOfThem);
  if (!found.areWords) question.options << QLatin1String(kNoneOfThem);
  const int chosen = (co_await inquiry_.ask(question)).option;
  if (chosen >= 0 && chosen < std::min(count, kMostOptions)) co_return QList<Place>{found.places[chosen]};
  if (question.options.value(chosen) == QLatin1String(kAllOfThem)) co_return found.places;
  throw TurnEnded(QStringLiteral("I changed nothing. Select the part, or quote its words."));
}

// ---- Times, and what is between two parts

Task<QList<Place>> Places::selected(Use use) {
  if (const auto selection = inquiry_.selection())
    co_return QList<Place>{co_await resolve(stretch(double(selection->startMs), double(selection->endMs)))};
  const Answer answer = co_await inquiry_.ask(
      {QStringLiteral("Which words do you mean? Type them, or select them and ask again."), {}, true});
  // "The first 10 seconds" is an answer, too.
  const KnownRecording recording = co_await inquiry_.recording();
  const Understanding meant = understand(QStringLiteral("delete ") + answer.text, recording);
  const auto* const plan = std::get_if<Plan>(&meant);
  const bool isPart = plan && plan->steps.size() == 1 && plan->steps[0].places.size() == 1 &&
                      plan->steps[0].places[0].target.kind != Target::Kind::Selection;
  const Target part =
      isPart ? plan->steps[0].places[0].target : Target{.kind = Target::Kind::Words, .text = answer.text};
  co_return co_await find(part, use);
}

Task<Place> Places::time(Target target, Use use) {
  double start = double(target.startMs), end = double(target.endMs);
  if (!target.near.isEmpty()) {
    const QList<Place> parts = co_await find(target.near.first(), {.isEdit = use.isEdit});
    const double first = parts.first().startMs, last = parts.last().endMs;
    start = target.beside > 0 ? last : target.beside < 0 ? first - end : start + (start < 0 ? last : first);
    end = target.beside > 0 ? last + end : target.beside < 0 ? first : std::min(last, first + end);
  }
  if (start < 0 || start >= kEnd) {
    const double duration = co_await inquiry_.duration();
    start = start < 0 ? std::max(0.0, duration + start) : duration;
    end = std::min(end, duration);
  }
  if (start != end) co_return co_await resolve(stretch(start, end));
  // A moment: the words next to it.
  for (const double nearby : {1000.0, kFarthest}) {
    const bool isBehind = use.argument == u"after";
    const auto found = co_await resolved(isBehind ? stretch(start - nearby, std::max(start, 1.0))
                                                  : stretch(start, start + nearby));
    if (found) co_return *found;
  }
  throw TurnEnded(QStringLiteral("Nothing is said around %1, so I changed nothing.").arg(clockText(start)));
}

/// Its last unit when something comes after it, its first when something comes before.
Task<Place> Places::everything(Use use) {
  Place place = co_await resolve(stretch(0, kEnd));
  if (use.argument == u"after" || use.argument == u"before") {
    const Json edge = place.units.at("unit_span").at(use.argument == u"after" ? 1 : 0);
    place.target = place.units = {{"unit_span", {edge, edge}}};
  }
  co_return place;
}

Task<Places::Found> Places::endOf(Target end, bool isLast, Use use) {
  if (end.kind == Target::Kind::Everything)
    end = {.kind = Target::Kind::Time, .startMs = isLast ? Target::kToTheEnd : 0};
  if (end.kind != Target::Kind::Time || !end.near.isEmpty()) co_return co_await candidates(end, use);
  double start = double(end.startMs);
  if (start < 0) start = std::max(0.0, co_await inquiry_.duration() + start);
  co_return Found{.places = {{.startMs = start, .endMs = std::max(start, double(end.endMs))}}};
}

Task<Place> Places::between(Target target, Use use) {
  const Target &from = target.ends.at(0), &to = target.ends.at(1);
  Found first = co_await endOf(from, false, use), last = co_await endOf(to, true, use);
  const auto isBefore = [](const Place& one, const Place& other) {
    return std::pair(one.startMs, one.endMs) < std::pair(other.startMs, other.endMs);
  };
  // "From today to Lisbon": not the "today" behind it
  first.places.removeIf([&](const Place& one) {
    return std::ranges::none_of(last.places, [&](const Place& other) { return isBefore(one, other); });
  });
  const QString nothing = QStringLiteral("Nothing is between them, so I changed nothing.");
  if (first.places.isEmpty()) throw TurnEnded(nothing);
  const Place begin = (co_await choose(first, from, use)).first();
  last.places.removeIf([&](const Place& one) { return !isBefore(begin, one); });
  if (to.kind == Target::Kind::Words && last.places.size() > 1) last.places = {last.places.first()};
  if (last.places.isEmpty()) throw TurnEnded(nothing);
  const Place end = (co_await choose(last, to, use)).last();
  const double startMs = target.leavesEnds ? begin.endMs : begin.startMs,
               endMs = target.leavesEnds ? end.startMs : end.endMs;
  if (target.leavesEnds &&
      (use.argument == u"after" || use.argument == u"before")) {  // the pause between two words
    const auto said = endMs > startMs ? co_await resolved(stretch(startMs, endMs)) : std::nullopt;
    if (said && !plainText(said->text).isEmpty())
      throw TurnEnded(QStringLiteral("Something is said between them, so I changed nothing."));
    co_return use.argument == u"after" ? begin : end;
  }
  if (endMs <= startMs) throw TurnEnded(nothing);
  co_return co_await resolve(stretch(startMs, endMs));
}

// ---- Words

Task<Places::Found> Places::words(Target target, Use use) {
  if (target.text.isEmpty()) co_return Found{.places = {co_await countedWords(target, use)}};
  Found found = {.areAll = target.isEvery || target.occurrence != 0, .areWords = true};
  QList<Json> matches = co_await said({target.text}, target);
  if (matches.isEmpty()) {
    const QString text = co_await asSaid(target.text);
    const bool isShorter = text == withoutArticle(target.text);  // "The baking" may be more than the word.
    if (text != target.text && !(isShorter && target.isQuoted)) matches = co_await said({text}, target);
    found.isSure = !isShorter || !target.near.isEmpty();
  }
  if (matches.isEmpty()) {
    if (!target.near.isEmpty() || target.occurrence != 0)
      throw TurnEnded(notSaid(target.text, target.speaker));
    target.kind = Target::Kind::Sentences;
    target.count = 0;
    found = co_await sentences(target, use);
    found.isSure = false;
    co_return found;
  }
  if (target.occurrence != 0) {
    const QList<Json> chosen = chosenOf(matches, target.occurrence, target.count);
    if (chosen.isEmpty())
      throw TurnEnded(QStringLiteral("%1 is said only %2 times, so I changed nothing.")
                          .arg(quoted(target.text), QString::number(matches.size())));
    matches = chosen;
  }
  for (const Json& match : std::as_const(matches)) found.places << placeOf(match);
  co_return found;
}

/// "The last two words of the first sentence", "the word after Lisbon"
Task<Place> Places::countedWords(Target target, Use use) {
  const QList<Place> parts =
      co_await find(target.near.value(0, {.kind = Target::Kind::Everything}), {.isEdit = use.isEdit});
  double start = parts.first().startMs, end = parts.last().endMs;
  if (target.beside > 0) start = std::exchange(end, end + kFarthest);
  if (target.beside < 0) end = std::exchange(start, start - kFarthest);
  const int occurrence = target.occurrence != 0 ? target.occurrence : target.beside < 0 ? -1 : 1;
  // A tool lists no more units than are in some seconds.
  const Json range = occurrence > 0 ? stretch(start, std::min(end, start + 2 * kFarthest))
                                    : stretch(std::max(start, end - 2 * kFarthest), end);
  QList<Json> all =
      listIn(co_await inquiry_.read(QStringLiteral("inspect_range"), {{"target", range}}), "units");
  all.removeIf([](const Json& unit) { return spokenWords(textOf(unit, "text")).isEmpty(); });
  const QList<Json> chosen = chosenOf(all, occurrence, target.count);
  if (chosen.isEmpty())
    throw TurnEnded(QStringLiteral("I can't tell which words these are, so I changed nothing. Quote them."));
  const Json units = {{"unit_span", {chosen.first().at("unit_id"), chosen.last().at("unit_id")}}};
  QStringList texts;
  for (const Json& unit : chosen) texts << textOf(unit, "text");
  co_return Place{.target = units,
                  .units = units,
                  .text = texts.join(u' '),
                  .startMs = numberOf(chosen.first(), "start_ms"),
                  .endMs = numberOf(chosen.last(), "end_ms")};
}

Task<QString> Places::asSaid(QString text) {
  const QString shorter = withoutArticle(text);
  QStringList spoken;
  for (const Json& line : co_await inquiry_.sentences()) spoken << textOf(line, "text");
  for (const QString& one : {text, shorter, ::asSaid(text, spoken), ::asSaid(shorter, spoken)})
    if (!one.isEmpty() && !sentencesWith(one, spoken).isEmpty()) co_return one;
  co_return text;
}

Task<QList<Json>> Places::said(QStringList texts, Target where) {
  QString speaker;
  if (!where.speaker.isEmpty())
    speaker = textOf(co_await inquiry_.speakerCalled(where.speaker), "embedding_id");
  QList<Place> parts = {{}};
  if (!where.near.isEmpty()) {
    Target near = where.near.first();
    near.isEvery |= near.occurrence == 0;  // Of several such parts, the one that has the words
    parts = co_await find(near, {.isEdit = false});
  }
  QList<Json> all, next;
  for (const Place& near : std::as_const(parts)) {
    std::optional<Place> part = near;
    if (where.beside != 0)
      part = co_await resolved(where.beside > 0 ? stretch(near.endMs, near.endMs + kFarthest)
                                                : stretch(near.startMs - kFarthest, near.startMs));
    for (const QString& text : std::as_const(texts)) {
      QList<Json> matches;
      if (part) matches = co_await matchesIn(text, speaker, *part);
      if (where.beside != 0 && !matches.isEmpty()) {
        constexpr double kNext = 1000;
        matches = {where.beside > 0 ? matches.first() : matches.last()};
        if (where.beside > 0 ? numberOf(matches[0], "start_ms") < near.endMs + kNext
                             : numberOf(matches[0], "end_ms") > near.startMs - kNext)
          next << matches;
      }
      all << matches;
    }
  }
  if (!next.isEmpty()) all = next;  // "The um before today": today may be said often, but once behind an um.
  if (texts.size() == 1 && parts.size() == 1) co_return all;
  std::ranges::sort(all, {}, [](const Json& match) { return numberOf(match, "start_ms"); });
  const auto same =
      std::ranges::unique(all, {}, [](const Json& match) { return match.value("unit_span", Json()); });
  all.erase(same.begin(), same.end());
  co_return all;
}

Task<QList<Json>> Places::matchesIn(QString text, QString speaker, Place part) {
  constexpr qsizetype kMost = 20'000;
  Json wanted = {{"text", text}};
  if (!speaker.isEmpty()) wanted["speaker"] = speaker;
  if (!part.target.is_null()) wanted["within"] = part.target;
  QList<Json> all;
  for (double end = 0;;) {
    const Json found = co_await inquiry_.read(QStringLiteral("find_text"), wanted);
    const QList<Json> matches = listIn(found, "matches");
    all << matches;
    if (matches.isEmpty() || numberOf(found, "total") <= double(matches.size())) co_return all;
    const double next = numberOf(matches.last(), "end_ms");
    if (next <= end || all.size() > kMost) throw JsonError("The places of a text have no end");
    end = next;
    wanted["within"] = stretch(end, part.target.is_null() ? kEnd : part.endMs);
  }
}

// ---- Sentences

Task<Places::Found> Places::sentences(Target target, Use use) {
  const QList<Json> lines = co_await inquiry_.sentences();
  const bool areTurns = target.kind == Target::Kind::Turns;
  const auto placeOfRun = [&](const Run& run) { return placeOf(lines[run.first], lines[run.last]); };
  QList<Run> runs;
  for (qsizetype i = 0; i < lines.size(); ++i) {
    if (areTurns && i > 0 && textOf(lines[i], "speaker") == textOf(lines[i - 1], "speaker"))
      runs.last().last = i;
    else
      runs << Run{i, i};
  }
  if (!target.speaker.isEmpty()) {
    const QString name = textOf(co_await inquiry_.speakerCalled(target.speaker), "display_name");
    const QList<Json> all = co_await inquiry_.speakers();
    if (std::ranges::count(all, name, [](const Json& one) { return textOf(one, "display_name"); }) > 1)
      throw TurnEnded(
          QStringLiteral("Several speakers are called %1, so I changed nothing. Select the words.")
              .arg(escapedForMarkdown(name)));
    runs.removeIf([&](const Run& run) { return textOf(lines[run.first], "speaker") != name; });
  }
  if (target.isQuestion)
    runs.removeIf([&](const Run& run) {
      return std::none_of(lines.begin() + run.first, lines.begin() + run.last + 1,
                          [](const Json& line) { return textOf(line, "text").endsWith(u'?'); });
    });
  Found found = {.areAll = target.isEvery};
  QList<Place> parts;
  if (!target.near.isEmpty()) {
    constexpr qsizetype kMost = 1000;
    parts = co_await find(target.near.first(), {.isEdit = use.isEdit});
    if (parts.size() > kMost)
      throw TurnEnded(QStringLiteral("There are too many of them, so I changed nothing."));
    runs.removeIf([&](const Run& run) {
      const Place place = placeOfRun(run);
      if (target.beside > 0) return place.startMs < parts.last().endMs;
      if (target.beside < 0) return place.endMs > parts.first().startMs;
      return std::ranges::none_of(parts, [&](const Place& part) { return part.overlaps(place); });
    });
    if (target.occurrence == 0) target.occurrence = target.beside;
    found.areAll |= target.near.first().kind == Target::Kind::Selection;
  }
  if (!target.text.isEmpty()) {
    QList<qsizetype> among;
    for (const Run& run : std::as_const(runs))
      for (qsizetype place = run.first; place <= run.last; ++place) among << place;
    const SentencesAbout meant = co_await linesWith(target, among);
    found.isSure = meant.isClear;
    runs.removeIf([&](const Run& run) {
      const auto next = std::ranges::lower_bound(meant.places, run.first);
      return next == meant.places.end() || *next > run.last;
    });
  }
  if (target.count == 0 && found.isSure) runs = joined(runs);
  if (target.occurrence != 0) {
    runs = chosenOf(runs, target.occurrence, target.count);
    found.areAll = true;
  }
  if (runs.isEmpty())
    throw TurnEnded(target.speaker.isEmpty() || parts.isEmpty()
                        ? QStringLiteral("There is no such sentence, so I changed nothing.")
                        : QStringLiteral("%1 doesn't speak there, so I changed nothing.")
                              .arg(escapedForMarkdown(target.speaker)));
  if (found.areAll && !areTurns) runs = joined(runs);
  for (const Run& run : std::as_const(runs)) {
    Place place = placeOfRun(run);
    place.sentence = place.text + (run.last > run.first ? QStringLiteral(" …") : QString());
    for (qsizetype line = run.first + 1; line <= run.last; ++line)
      place.text += u' ' + textOf(lines[line], "text");
    const bool isCut = areTurns && target.isEvery && target.beside == 0 && !parts.isEmpty();
    if (!isCut) found.places << place;
    for (const Place& part : isCut ? std::as_const(parts) : QList<Place>()) {
      const bool isWhole = part.startMs <= place.startMs && place.endMs <= part.endMs;
      const auto inside = isWhole ? std::optional(place)
                                  : co_await resolved(stretch(std::max(place.startMs, part.startMs),
                                                              std::min(place.endMs, part.endMs)));
      if (inside && part.overlaps(place)) found.places << *inside;
    }
  }
  co_return found;
}

Task<SentencesAbout> Places::linesWith(Target target, QList<qsizetype> among) {
  const QList<Json> lines = co_await inquiry_.sentences();
  QStringList spoken;
  for (const Json& line : lines) spoken << textOf(line, "text");
  if (!target.isTopic) {
    SentencesAbout found = {.places = sentencesWith(target.text, spoken), .isClear = true};
    if (found.places.isEmpty()) {  // It may go on in the next sentence.
      const Place match =
          placeOf((co_await said({target.text}, {.speaker = target.speaker})).value(0, kNowhere));
      for (const qsizetype place : std::as_const(among))
        if (match.startMs < numberOf(lines[place], "end_ms") &&
            numberOf(lines[place], "start_ms") < match.endMs)
          found.places << place;
    }
    found.places.removeIf([&](qsizetype place) { return !std::ranges::binary_search(among, place); });
    if (!found.places.isEmpty()) co_return found;
    if (const qsizetype like = sentenceLike(target.text, spoken); among.contains(like))
      co_return SentencesAbout{.places = {like}};
    if (target.isQuoted) throw TurnEnded(notSaid(target.text, target.speaker));
  }
  SentencesAbout about = sentencesAbout(target.text, target.count == 0, spoken, among);
  if (about.places.isEmpty()) throw TurnEnded(notSaid(target.text, target.speaker));
  about.isClear &= target.isTopic;
  co_return about;
}

// ---- Where they are in the edit

Task<Place> Places::resolve(Json target) {
  if (const auto place = co_await resolved(target)) co_return *place;
  throw TurnEnded(QStringLiteral("There is no such part of the recording, so I changed nothing."));
}

Task<std::optional<Place>> Places::resolved(Json target) {
  const Json found = co_await inquiry_.read(QStringLiteral("resolve_targets"), {{"targets", {target}}});
  const QList<Json> targets = listIn(found, "targets");
  if (targets.isEmpty() || optionalBool(targets.first(), "ok") != true) co_return std::nullopt;
  Place place = placeOf(targets.first());
  place.target = target;
  co_return place;
}

Task<std::optional<Place>> Places::foundAgain(Place place) {
  if (const auto there = co_await resolved(place.units)) co_return there;
  QStringList words = place.text.split(u' ', Qt::SkipEmptyParts);
  if (words.isEmpty()) co_return std::nullopt;
  if (const QList<Json> whole = co_await matchesIn(words.join(u' '), {}, {}); !whole.isEmpty())
    co_return whole.size() == 1 ? std::optional(placeOf(whole.first())) : std::nullopt;
  // Some words may be gone from one of its ends. The other end is still there.
  constexpr int kMostGone = 10;
  for (const int end : {1, 0}) {
    QStringList left = words;
    for (int gone = 0; gone < kMostGone && left.size() > 1; ++gone) {
      end == 1 ? left.removeFirst() : left.removeLast();
      for (const Json& match : co_await matchesIn(left.join(u' '), {}, {}))
        if (match.at("unit_span").at(end) == place.units.at("unit_span").at(end)) co_return placeOf(match);
    }
  }
  co_return std::nullopt;
}

Task<double> Places::pauseBeside(Place place, bool isAfter) {
  const Json range = isAfter ? stretch(place.endMs, place.endMs + 2 * kFarthest)
                             : stretch(place.startMs - 2 * kFarthest, place.startMs);
  QList<Json> units;
  if (co_await resolved(range))
    units = listIn(co_await inquiry_.read(QStringLiteral("inspect_range"), {{"target", range}}), "units");
  if (!isAfter) std::ranges::reverse(units);
  double length = 0;
  for (const Json& unit : std::as_const(units)) {
    if (optionalBool(unit, "is_silence") != true) break;
    length += numberOf(unit, "end_ms") - numberOf(unit, "start_ms");
  }
  if (length <= 0) throw TurnEnded(QStringLiteral("There is no pause, so I changed nothing."));
  co_return length;
}
