/*
 * Finds out what a turn needs to know by calling the editor's tools, and asks the user where names
 * leave it open. Reads go through `read` to `call`; the editor's state and the sentences are kept
 * until `call` runs a tool that isn't read-only, so nothing read before an edit is used after it.
 * A turn that can't go on leaves by an exception: TurnEnded with a reply, Cancelled where a
 * question gets no answer, or the question itself while something is only tried. Answers are kept
 * in the request under the question's key.
 */
#include "backend/assistant/inquiry.h"

#include <algorithm>
#include <utility>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/tool_names.h"
#include "core/values/in_quotes.h"

namespace {

QString nameOf(const Json& speaker) { return textOf(speaker, "display_name"); }

}  // namespace

// Fractions of a millisecond are cut off, and only the start is kept from going below 0: from -20
// to 1500.7 gives 0 to 1500.
Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(std::max(0.0, startMs))}, {"end_ms", qint64(endMs)}};
}

// A place from a tool's list is meant as whole units, so target and units are the same here.
Place Place::of(const Json& span) {
  const Json units = {{"unit_span", span.at("unit_span")}};
  return {.target = units,
          .units = units,
          .text = textOf(span, "text"),
          .startMs = numberOf(span, "start_ms"),
          .endMs = numberOf(span, "end_ms"),
          .speaker = textOf(span, "speaker"),
          .sentence = textOf(span, "sentence")};
}

Task<ToolResult> Inquiry::call(QString tool, Json arguments, bool expectsMessageContext) {
  // Forgets before the tool runs, not after: nothing stale is left even if the call throws
  // halfway.
  if (!isReadOnlyTool(tool)) {
    state_.reset();
    sentences_.reset();
  }
  co_return co_await editor_.call(tool, std::move(arguments), expectsMessageContext);
}

Task<Json> Inquiry::read(QString tool, Json arguments) {
  const ToolResult result = co_await call(tool, std::move(arguments));
  // Only the outcome `Ended` stops the turn. With another one the caller gets whatever the result
  // holds.
  if (outcomeOf(result) == ToolOutcome::Ended) throw TurnEnded(describe(tool, result));
  co_return result.result;
}

Task<Json> Inquiry::state() {
  // Where the tool isn't offered, `state_` stays unset and the callers get an empty object, in
  // which they find no speakers and no compositions.
  if (!state_ && editor_.offers("get_editor_state")) state_ = co_await read("get_editor_state");
  co_return state_.value_or(Json::object());
}

Task<QList<Place>> Inquiry::listed(QString tool, const char* list, Json arguments, const char* part,
                                   double endMs) {
  constexpr int kMostAnswers = 400;  ///< They tell all that is said in a hundred hours.
  QList<Place> all;
  for (int answers = 1;; ++answers) {
    const Json found = co_await read(tool, arguments);
    const QList<Json> some = listIn(found, list);
    const double before = all.isEmpty() ? 0 : all.last().endMs;
    for (const Json& one : some) all << Place::of(one);
    // The total is compared with this answer alone: 50 places of a total of 120 mean that another
    // answer is needed. An empty answer ends the list in any case.
    const bool goesOn = found.contains("next_start_ms") || numberOf(found, "total") > double(some.size());
    if (some.isEmpty() || !goesOn) co_return all;
    // The last place must end later than the last one of the answer before, or the same stretch
    // would be asked for again and again.
    if (all.last().endMs <= before || answers == kMostAnswers) throw JsonError("A list of places has no end");
    // Goes on where the last place ended: after one that ends at 60000, the next answer covers
    // 60000 to `endMs`.
    arguments[part] = stretch(all.last().endMs, endMs);
  }
}

Task<QList<Place>> Inquiry::sentences() {
  if (!sentences_) sentences_ = co_await listed("transcript_lines", "lines", Json::object(), "target");
  co_return std::as_const(*sentences_);
}

Task<QString> Inquiry::said() {
  constexpr qsizetype kLongest = 1'000'000;  ///< letters: some fifteen hours. More would take long to search.
  if (!editor_.offers("transcript_lines")) co_return {};
  // There is a space before the first line and behind each one, so that whole words can be looked
  // for with a space on both sides, even at the ends. Apostrophes go: "don't" becomes "dont".
  QString said = " ";
  // The length is checked before a line is added, so the line that crosses the limit is still
  // there as a whole.
  for (const Place& line : co_await sentences())
    if (said.size() <= kLongest) said += plainText(line.text).remove(u'\'') + u' ';
  co_return said;
}

// ---- Who and what there is

Task<KnownRecording> Inquiry::recording() {
  const Json state = co_await this->state();
  const bool isNamed =
      hasAny(wordsOf(request_.text.left(kLongestRequest)), "this here selected selection marked");
  // An old selection only counts if the request points to it: "mute this" does, "mute Bob"
  // doesn't. A new one counts either way.
  KnownRecording recording = {.breathReduction = textOf(state.value("audio", Json()), "breath_reduction"),
                              .hasSelection = selection() && (isNamed || !request_.isSelectionOld),
                              .waitingEdits = int(numberOf(state, "pending_group_count")),
                              .last = request_.last};
  for (const Json& speaker : co_await speakers()) recording.speakers << nameOf(speaker);
  request_.speakers = recording.speakers;
  for (const Json& edit : listIn(state, "pending_groups"))
    recording.cut += textOf(edit, "deleted_text") + u' ';
  for (const Json& one : listIn(state, "compositions")) {
    recording.compositions << textOf(one, "name");
    if (one.value("commit_id", Json()) == state.value("active_commit_id", Json()))
      recording.openComposition = textOf(one, "name");
  }
  co_return recording;
}

Task<QList<Json>> Inquiry::speakers() {
  co_return listIn((co_await state()).value("audio", Json()), "speakers");
}

Task<Json> Inquiry::speakerCalled(QString name) {
  constexpr qsizetype kMostOptions = 10;
  // "Him" is handled as an empty name, which lets every speaker through below. With a single
  // speaker there is nothing to ask then.
  if (name == kHim) name.clear();
  QList<Json> found = co_await speakers();
  found.removeIf([&](const Json& speaker) {
    return !name.isEmpty() && textOf(speaker, "embedding_id") != name &&
           nameOf(speaker).compare(name, Qt::CaseInsensitive) != 0;
  });
  // Whoever the editor shows goes first; a new name is looked up in `renamed` only when nobody
  // shown has it.
  if (found.isEmpty() && renamed.contains(name)) co_return renamed[name];
  if (found.isEmpty()) throw TurnEnded("I know no such speaker, so I changed nothing.");
  if (found.size() == 1) co_return found.first();
  found = found.first(std::min(found.size(), kMostOptions));
  AskedQuestion question = {name.isEmpty() ? "Whom do you mean?"
                                           : QStringLiteral("Which %1 do you mean?").arg(inQuotes(name))};
  for (const Json& speaker : std::as_const(found)) {
    question.options << nameOf(speaker);
    if (std::ranges::count(found, nameOf(speaker), nameOf) < 2) continue;
    // Voices of one name are told apart by what they say first.
    const Json heard = co_await read("find_speaker", {{"speaker", textOf(speaker, "embedding_id")}});
    const Json first = listIn(heard, "turns").value(0, Json::object());
    const QString text = neighbours(textOf(first, "text"), {});
    question.options.last() += QStringLiteral(", %1  %2").arg(clockText(numberOf(first, "start_ms")), text);
  }
  // The option's number is an index into `found`, so the options must stay in the same order as
  // the speakers, one for each, and `found` must be shortened before they are made.
  co_return found[(co_await ask(question)).option];
}

Task<Json> Inquiry::compositionCalled(QString name) {
  const Json state = co_await this->state();
  QList<Json> found = listIn(state, "compositions");
  found.removeIf([&](const Json& one) {
    return name.isEmpty() ? optionalInt(one, "commit_id") != optionalInt(state, "active_commit_id")
                          : textOf(one, "name").compare(name, Qt::CaseInsensitive) != 0;
  });
  // Two compositions of one name end the turn just like none: unlike with speakers, nobody is
  // asked.
  if (found.size() == 1) co_return found.first();
  throw TurnEnded("I don't know which composition you mean, so I changed nothing.");
}

// ---- Questions

Task<Answer> Inquiry::ask(AskedQuestion question) {
  // Known answers go first, also while trying. A text that declines ends the turn; another text
  // only counts where the question takes one, else the user is asked again.
  if (const auto known = request_.answers.find(question.key()); known != request_.answers.end()) {
    if (known->option < 0 && declines(known->text)) throw TurnEnded("I changed nothing.");
    if (known->option >= 0 || question.takesText) co_return *known;
  }
  // Thrown before `open` is set, so a mere try leaves the request as it was.
  if (isTrying) throw question;
  // Set before the wait and taken back only once there is an answer: if this ends by an exception,
  // the request still tells which question was left open.
  request_.open = question;
  Json options = Json::array();
  for (qsizetype i = 0; i < question.options.size(); ++i)
    options.push_back({{"id", std::to_string(i)}, {"label", question.options[i]}});
  const Json asked = {{"id", "question"},
                      {"prompt", question.prompt},
                      {"options", options},
                      {"allow_free_text", question.takesText}};
  // Goes to the editor directly and not through `call`, so what was read before is kept.
  const ToolResult result = co_await editor_.call("ask_user", {{"questions", {asked}}}, false);
  const QList<Json> answers = result.error ? QList<Json>() : listIn(result.result, "answers");
  if (answers.isEmpty()) throw Cancelled("no answer");
  // The ids are the options' numbers as text, "0" for the first. Only the first chosen one counts;
  // without a match the free text is read instead.
  const Json chosen = listIn(answers.first(), "selected_option_ids").value(0);
  std::optional<Answer> answer;
  for (int i = 0; i < question.options.size(); ++i)
    if (chosen == std::to_string(i)) answer = Answer{i, question.options[i]};
  if (!answer) answer = answerIn(textOf(answers.first(), "free_text").left(kLongestRequest), question);
  if (!answer) throw TurnEnded("I changed nothing.");
  request_.open.reset();
  request_.answers[question.key()] = *answer;
  co_return *answer;
}

Task<> Inquiry::confirm(QString prompt, QString yes, QString no) {
  if (isTrying) co_return;
  // Agreement has to be the first option: whatever else is answered ends the turn.
  const Answer answer = co_await ask({prompt, {yes, no}});
  if (answer.option != 0) throw TurnEnded("I changed nothing.");
}
