// What the next steps of a plan are about, once a step before them has changed it.
#include <QSet>
#include <algorithm>
#include <utility>

#include "backend/assistant/replies.h"
#include "backend/assistant/turn.h"

namespace {

/// All places that a call names, as unit spans
template <typename Do>
void forEachSpan(Json& arguments, const Do& doIt) {
  // An object with a unit_span is handed over whole and by reference, so doIt may replace it. Only
  // arrays are searched further; other objects are not entered.
  for (Json& argument : arguments) {
    if (argument.is_object() && argument.contains("unit_span")) doIt(argument);
    if (argument.is_array()) forEachSpan(argument, doIt);
  }
}

}  // namespace

// Equal spans are told by their JSON text and kept once, in the order of their first use, so the
// editor isn't asked twice about one place.
QList<Json> Turn::spansIn(QList<Call> calls) {
  QSet<QByteArray> known;
  QList<Json> spans;
  for (Call& call : calls)
    forEachSpan(call.arguments, [&](const Json& span) {
      const QByteArray text = toJsonText(span);
      if (!known.contains(text)) spans << span;
      known << text;
    });
  return spans;
}

// There is one entry for each target, in the same order, and an empty one where the editor doesn't
// find it. lookedUpAnew relies on that when it pairs places with spans. 120 targets are asked for
// as 50, 50 and 20.
Task<QList<std::optional<Turn::Place>>> Turn::placesOf(QList<Json> targets) {
  constexpr qsizetype kMostAtOnce = 50;
  QList<std::optional<Place>> places;
  for (qsizetype first = 0; first < targets.size(); first += kMostAtOnce) {
    const QList<Json> some = targets.mid(first, kMostAtOnce);
    const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", some}});
    const Json* const list = optionalArray(found, "targets");
    for (qsizetype i = 0; i < some.size(); ++i) {
      const Json place = list && i < qsizetype(list->size()) ? (*list)[size_t(i)] : Json::object();
      places << (optionalBool(place, "ok") == true
                     ? std::optional(Place{some[i], some[i], textOf(place, "text"),
                                           numberOf(place, "start_ms"), numberOf(place, "end_ms")})
                     : std::nullopt);
    }
  }
  co_return places;
}

// The neighbour is looked up at its present time, so this holds only once the move is done. A
// passage of 2000 ms put before words at 10000 is sought from 8000 to 10000.
Task<Json> Turn::movedBy(Call move) {
  const bool isAfter = move.arguments.contains("after");
  const Place beside = co_await resolve(move.arguments[isAfter ? "after" : "before"]);
  const double length = double(move.endMs - move.startMs.value_or(0)),
               start = isAfter ? beside.endMs : beside.startMs - length;
  const Json stretch = {{"start_ms", qint64(start)}, {"end_ms", qint64(start + length)}};
  co_return Json((co_await resolve(stretch)).unitSpan);
}

// Has to run before the call is done: soundingAnew compares the new length with the one kept here.
// Only spans of other steps that overlap the changed part are kept.
Task<Turn::Sounding> Turn::soundingBefore(Call call, QList<Call> next) {
  next.removeIf([&](const Call& other) { return other.step == call.step; });
  const bool isSoundedAnew = call.tool == u"change_speed" || call.tool == u"repair_plosives";
  const QList<Json> spans = isSoundedAnew ? spansIn(next) : QList<Json>();
  if (spans.isEmpty()) co_return Sounding();
  Sounding sounding = {.changed = co_await resolve(call.arguments["target"])};
  for (const auto& place : co_await placesOf(spans))
    if (place && place->startMs < sounding.changed.endMs && sounding.changed.startMs < place->endMs)
      sounding.later << *place;
  if (!sounding.later.isEmpty())
    sounding.length = numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms");
  co_return sounding;
}

Task<QList<Turn::Call>> Turn::soundingAnew(QList<Call> calls, Sounding before) {
  if (before.later.isEmpty()) co_return calls;
  constexpr double kInside = 5;  // ms: nothing of what stands beside it
  const double added =
      numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms") - before.length;
  const double start = before.changed.startMs, end = before.changed.endMs;
  // Times before the changed part stay, those behind it shift, and those inside move in
  // proportion. If 10000 to 20000 becomes 5000 shorter, 15000 turns into 12500 and 25000 into
  // 20000.
  const auto now = [&](double time) {
    return time <= start ? time : time >= end ? time + added : time + added * (time - start) / (end - start);
  };
  for (const Place& place : std::as_const(before.later)) {
    const auto found = co_await resolved(
        {{"start_ms", qint64(now(place.startMs) + kInside)}, {"end_ms", qint64(now(place.endMs) - kInside)}});
    // Where nothing is found at the new time, the calls keep their old span.
    if (!found) continue;
    for (Call& call : calls)
      forEachSpan(call.arguments, [&](Json& span) {
        if (span == place.unitSpan) span = found->unitSpan;
      });
  }
  co_return calls;
}

// Needs at least one call. Only those of the first step are looked up again, and only if a span of
// theirs is broken while some unit of it is still there.
Task<QList<Turn::Call>> Turn::lookedUpAnew(QList<Call> calls, Step step) {
  const auto next =
      std::ranges::find_if(calls, [&](const Call& call) { return call.step != calls.first().step; });
  const QList<Call> ofStep(calls.begin(), next);
  const bool restsOnTime =
      std::ranges::any_of(step.places, [](const Step::Place& place) { return place.target.restsOnTime(); });
  const QList<Json> spans = spansIn(ofStep);
  if (restsOnTime || spans.isEmpty()) co_return calls;
  const auto places = co_await placesOf(spans);
  QList<Json> ends;  // of those that are no longer whole
  // A span that still resolves adds nothing. For a broken one its first and last unit are asked
  // for separately.
  for (qsizetype i = 0; i < spans.size(); ++i)
    for (const Json& unit : places[i] ? Json::array() : spans[i]["unit_span"])
      ends << Json{{"unit_span", {unit, unit}}};
  const auto left = co_await placesOf(ends);
  if (std::ranges::none_of(left, [](const auto& end) { return end.has_value(); })) co_return calls;
  // The answers given for this step are gone through again, and no new question may be asked
  // meanwhile. Both members are set back before the calls are used.
  const qsizetype answered = std::exchange(answered_, ofStep.first().answered);
  mayAsk_ = false;
  QList<Call> anew;
  try {
    anew = co_await prepareAll(step, false);
  } catch (const Ended&) {  // The editor will say that it isn't there any more.
  }
  mayAsk_ = true;
  answered_ = answered;
  if (anew.isEmpty()) co_return calls;
  // The new calls take over the old step number, because calls are grouped by it.
  for (Call& call : anew) call.step = ofStep.first().step;
  co_return anew + calls.mid(ofStep.size());
}
