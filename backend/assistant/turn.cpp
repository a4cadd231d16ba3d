#include "backend/assistant/turn.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "core/values/in_quotes.h"
#include "core/values/level_limits.h"
#include "core/wire/engine_tools.h"
#include "core/wire/speaker_names.h"

namespace {

constexpr int kMostQuestions = 6;
constexpr qsizetype kMostOptions = 10;
constexpr double kSentencesNearby = 60'000;  // ms

/// The turn can't go on. The reply says why.
struct Ended : std::exception {
  explicit Ended(QString reply) : reply(std::move(reply)) {}
  QString reply;
};

Json stretch(double startMs, double endMs) {
  return {{"start_ms", qint64(startMs)}, {"end_ms", qint64(endMs)}};
}

QString withoutArticle(const QString& text) {
  for (const char* article : {"the ", "a ", "an ", "my ", "our "})
    if (text.startsWith(QLatin1String(article), Qt::CaseInsensitive))
      return text.mid(qsizetype(qstrlen(article)));
  return text;
}

/// Some words of a sentence around those that are meant: the text at its `place`, from 0.
QString neighbours(const QString& sentence, const QString& text, qsizetype place = 0) {
  constexpr qsizetype kAround = 30;
  const QRegularExpression words(
      QStringLiteral("(?<!\\w)%1(?!\\w)").arg(QRegularExpression::escape(text)),
      QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
  qsizetype at = 0;
  for (auto found = words.globalMatch(sentence); found.hasNext() && place >= 0; --place)
    at = found.next().capturedStart();
  qsizetype begin = std::max<qsizetype>(0, at - kAround),
            end = std::min(sentence.size(), at + text.size() + kAround);
  while (begin > 0 && !sentence[begin - 1].isSpace()) --begin;
  while (end < sentence.size() && !sentence[end].isSpace()) ++end;
  return (begin > 0 ? QStringLiteral("… ") : QString()) + sentence.mid(begin, end - begin) +
         (end < sentence.size() ? QStringLiteral(" …") : QString());
}

/// The texts without quotation marks that a plan's edits rest on.
QStringList spokenTexts(const Plan& plan) {
  QStringList texts;
  const auto add = [&](const auto& add, const Target& target) -> void {
    if (target.kind == Target::Kind::Text && !target.isQuoted && !target.text.isEmpty()) texts << target.text;
    for (const Target& end : target.ends) add(add, end);
  };
  for (const Step& step : plan.steps) {
    if (isReadOnlyTool(QString::fromLatin1(step.tool))) continue;
    texts << step.spoken;
    for (const Step::Place& place : step.places) add(add, place.target);
  }
  return texts;
}

QString notSaid(const Target& target) {
  if (target.speaker.isEmpty())
    return QStringLiteral("%1 isn't said in the recording, so I changed nothing.").arg(quoted(target.text));
  return QStringLiteral("%1 doesn't say %2, so I changed nothing.")
      .arg(escapedForMarkdown(target.speaker), quoted(target.text));
}

QString refusalText(const Refusal& refusal) {
  if (!refusal.reason.isEmpty()) return refusal.reason;
  QString text = QStringLiteral("I didn't understand that, so I changed nothing.");
  if (refusal.examples.isEmpty()) return text;
  text += QStringLiteral("\n\nHere are some requests that I know:");
  for (qsizetype i = 0; i < refusal.examples.size(); ++i)
    text += QStringLiteral("\n%1. %2").arg(i + 1).arg(refusal.examples[i]);
  return text;
}

}  // namespace

std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question) {
  const QString said = plainText(text);
  const auto count = int(question.options.size());
  const auto option = [&](int place) {
    return place >= 0 && place < count ? std::optional(Answer{place, {}}) : std::nullopt;
  };
  QList<int> begun;
  for (int i = 0; i < count; ++i) {
    const QString label = plainText(question.options[i]);
    if (label == said) return option(i);
    if (label.section(u' ', 0, 0) == said.section(u' ', 0, 0)) begun << i;
  }
  const Words words = wordsOf(text);
  if (count > 0 && words.size() <= 3) {
    int at = 0;
    while (at < words.size() && (words[at].is("the") || words[at].is("option") || words[at].is("number")))
      ++at;
    if (const auto place = ordinalAt(words, at))
      return option(place->value < 0 ? count - 1 : int(place->value) - 1);
    if (words.size() - at == 1 && words[at].key.size() == 1 && words[at].key[0] >= u'a' &&
        words[at].key[0] <= u'j')
      return option(words[at].key[0].unicode() - u'a');
  }
  // "Delete it" for "Delete “Teaser”", and "yes" for the first of two. "Delete breaths" is something else.
  static const QStringList whole = {"it", "that", "this", "them"};
  const bool isShort = words.size() == 1 || (words.size() == 2 && whole.contains(words[1].key));
  if (isShort && begun.size() == 1) return option(begun.first());
  static const QStringList yes = {"yes", "yes please", "yeah", "sure", "ok", "okay", "go ahead", "do it"};
  static const QStringList no = {"no", "no thanks", "don't", "cancel", "never mind", "no don't"};
  if (count == 2 && yes.contains(said)) return option(0);
  if (count == 2 && no.contains(said)) return option(1);
  return std::nullopt;
}

std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question) {
  if (const auto choice = choiceIn(text, question)) return choice;
  const QString said = plainText(text);
  QList<int> named;
  for (int i = 0; i < int(question.options.size()); ++i)
    if (said.size() > 1 && (u' ' + plainText(question.options[i]) + u' ').contains(u' ' + said + u' '))
      named << i;
  if (named.size() == 1) return Answer{named.first(), {}};
  if (question.takesText && !said.isEmpty()) return Answer{-1, text.trimmed()};
  return std::nullopt;
}

// ---- The course of a turn

Task<QString> Turn::run() {
  const auto self = shared_from_this();
  QString reply;
  try {
    const Plan plan = co_await understood();
    for (const Step& step : plan.steps)
      if (const QString tool = QString::fromLatin1(step.tool);
          tool != u"ask_for_feedback" && !editor_.offers(tool))
        throw Ended(QStringLiteral("I can't do that with this version of the application."));
    QList<Call> calls;
    bool isFirst = true;
    for (const Step& step : plan.steps) {
      calls << co_await prepare(step, isFirst);
      isFirst &= isReadOnlyTool(calls.last().tool);
    }
    reply = co_await perform(calls);
  } catch (const Ended& ended) {
    reply = ended.reply;
  }
  co_return reply;
}

Task<Plan> Turn::understood() {
  QString text = request_.text;
  for (int asked = 0; asked < kMostQuestions; ++asked) {
    const Understanding understanding = co_await meaningOf(text);
    if (const auto* plan = std::get_if<Plan>(&understanding)) co_return *plan;
    if (const auto* refusal = std::get_if<Refusal>(&understanding)) throw Ended(refusalText(*refusal));
    const auto question = std::get<Question>(understanding);
    AskedQuestion shown = {question.prompt, {}, !question.completion.isEmpty()};
    for (const Question::Option& option : question.options) shown.options << option.label;
    const Answer answer = co_await ask(shown);
    text = answer.option >= 0 ? question.options[answer.option].request
                              : QString(question.completion).replace(kBlank, answer.text);
  }
  throw Ended(QStringLiteral("I still don't know what to do, so I changed nothing."));
}

Task<Understanding> Turn::meaningOf(QString text) {
  constexpr int kMostReadings = 8;
  recording_.hasSelection = hasSelection();
  if (!isSelfContained(text)) co_await learnNames();
  QString unsaid;  // the text that the first reading rests on
  for (int i = 0; i < kMostReadings; ++i) {
    const Understanding meaning = understand(text, recording_);
    const Plan* const plan = std::get_if<Plan>(&meaning);
    if (plan == nullptr) {
      const auto* const refusal = std::get_if<Refusal>(&meaning);
      if (refusal && refusal->reason.isEmpty() && !unsaid.isEmpty()) break;
      co_return meaning;
    }
    const QStringList texts = spokenTexts(*plan), missing = co_await unsaidOf(texts);
    if (missing.isEmpty()) co_return meaning;
    if (unsaid.isEmpty())
      unsaid = *std::ranges::find_if(texts,
                                     [&](const QString& text) { return missing.contains(plainText(text)); });
    const qsizetype known = recording_.unsaid.size();
    recording_.unsaid += QSet<QString>(missing.begin(), missing.end());
    if (recording_.unsaid.size() == known) break;  // It stands in quotation marks: there is no other reading.
  }
  throw Ended(QStringLiteral("%1 isn't said in the recording, so I changed nothing.").arg(quoted(unsaid)));
}

/// Of whom and what a request may speak.
Task<> Turn::learnNames() {
  if (!recording_.speakers.isEmpty() || !editor_.offers(QStringLiteral("get_editor_state"))) co_return;
  const Json state = co_await editorState();
  const Json* const audio = optionalObject(state, "audio");
  if (const Json* const speakers = audio ? optionalArray(*audio, "speakers") : nullptr)
    for (const Json& speaker : *speakers) recording_.speakers << textOf(speaker, "display_name");
  if (const Json* const compositions = optionalArray(state, "compositions"))
    for (const Json& composition : *compositions) recording_.compositions << textOf(composition, "name");
}

Task<QStringList> Turn::unsaidOf(QStringList texts) {
  QStringList wanted;
  for (const QString& text : texts) {
    const QString plain = plainText(text);
    wanted << plain;
    if (plain.contains(u' ')) wanted << plain.split(u' ');
  }
  wanted.removeDuplicates();
  wanted.removeAll(QString());
  if (wanted.isEmpty()) co_return {};
  Json targets = Json::array();
  for (const QString& text : wanted) targets.push_back({{"text", text}, {"occurrence", 1}});
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", targets}});
  const Json* const places = optionalArray(found, "targets");
  QStringList unsaid;
  for (qsizetype i = 0; places && i < std::min(wanted.size(), qsizetype(places->size())); ++i)
    if (optionalBool((*places)[size_t(i)], "ok") != true) unsaid << wanted[i];
  // A word that is said, but not in any of the texts, tells nothing.
  const bool isMissing =
      std::ranges::any_of(texts, [&](const QString& text) { return unsaid.contains(plainText(text)); });
  co_return isMissing ? unsaid : QStringList();
}

Task<Turn::Call> Turn::prepare(Step step, bool isFirst) {
  Call call = {QString::fromLatin1(step.tool), step.arguments, step.remark};
  if (step.speaker) call.arguments.update(co_await speakerArguments(step));
  if (step.composition) call.arguments.update(co_await compositionArguments(step));
  if (step.level != Level::None) call.arguments = co_await levelArguments(step, call.arguments);
  const bool isOfEngine = engineTool(step.tool) != nullptr;
  for (const Step::Place& place : step.places) {
    const QString argument = QString::fromLatin1(place.argument);
    if (place.orEverything && place.target.kind == Target::Kind::Selection && !hasSelection()) continue;
    if (place.target.isEvery && place.target.isSentence) {
      call.arguments[place.argument] = co_await everyPlaceOf(place.target);
      continue;
    }
    const Place found =
        co_await find(place.target, isReadOnlyTool(call.tool) ? QStringLiteral("read") : argument);
    const bool isEdit = !isReadOnlyTool(call.tool) && call.tool != u"go_to_words";
    if (place.target.isThing && !place.target.isSentence && place.target.occurrence == 0 && isEdit) {
      const Answer answer =
          co_await ask({QStringLiteral("Do you mean just the words %1?").arg(inQuotes(found.text)),
                        {QStringLiteral("Yes"), QStringLiteral("No")},
                        false});
      if (answer.option != 0)
        throw Ended(QStringLiteral("I changed nothing. Quote the words, or select them."));
    }
    call.restsOnTime |= place.target.restsOnTime();
    // Times are exact, but true only until the first edit.
    const Json target = isOfEngine && isFirst ? found.target : found.unitSpan;
    call.arguments[place.argument] = argument.endsWith(u's') ? Json::array({target}) : target;
    if (call.arguments.contains("replacement_text") && !call.arguments.contains("target_text")) {
      call.arguments["target_text"] = found.text;
      call.arguments[place.argument] = found.unitSpan;
    }
  }
  co_return call;
}

Task<QString> Turn::perform(QList<Call> calls) {
  const bool restsOnTime = std::ranges::any_of(calls, &Call::restsOnTime);
  bool hasEdited = false;
  QStringList reply;
  while (!calls.isEmpty()) {
    Call call = calls.takeFirst();
    ToolOutcome outcome = ToolOutcome::Ended;
    if (call.arguments.contains("target_lufs") && call.tool == u"set_master_gain") {
      const Json measured = co_await read(QStringLiteral("measure_loudness"), call.arguments);
      const auto gain = optionalDouble(measured, "gain_db");
      call.arguments = {{"gain_db", gain.value_or(0)}};
      if (!gain) reply << QStringLiteral("There is only silence, so I can't set its loudness.");
      if (!gain) break;
    }
    const bool isRead = isReadOnlyTool(call.tool);
    const ToolResult result =
        co_await editor_.call(call.tool, call.arguments, restsOnTime && !hasEdited && !isRead);
    hasEdited |= !isRead;
    outcome = outcomeOf(result);
    reply << describe(call.tool, result, call.arguments);
    if (outcome == ToolOutcome::Done && !call.remark.isEmpty()) reply.last() += u' ' + call.remark;
    stagedEdits_ += stagedEdits(result);
    static const QStringList settling = {"accept_pending", "reject_pending", "undo", "redo"};
    if (outcome == ToolOutcome::Done && settling.contains(call.tool)) stagedEdits_ = 0;
    if (outcome == ToolOutcome::Ended) break;
  }
  if (stagedEdits_ > 0) reply << waitsForReview(stagedEdits_);
  if (!calls.isEmpty()) {
    QStringList left;
    for (const Call& call : calls) left << displayNameOf(call.tool).toLower();
    reply << QStringLiteral("I stopped there, and left out: %1.").arg(left.join(QStringLiteral(", ")));
  }
  co_return reply.join(QStringLiteral("\n\n"));
}

Task<Answer> Turn::ask(AskedQuestion question) {
  if (answered_ < request_.answers.size()) co_return request_.answers.at(answered_++);
  openQuestion_ = question;
  Json options = Json::array();
  for (qsizetype i = 0; i < question.options.size(); ++i)
    options.push_back({{"id", std::to_string(i)}, {"label", question.options[i]}});
  const ToolResult result = co_await editor_.call(QStringLiteral("ask_user"),
                                                  {{"questions",
                                                    {{{"id", "question"},
                                                      {"prompt", question.prompt},
                                                      {"options", options},
                                                      {"allow_free_text", question.takesText}}}}},
                                                  false);
  const Json* const answers = result.error ? nullptr : optionalArray(result.result, "answers");
  if (answers == nullptr || answers->empty()) throw Cancelled(QStringLiteral("no answer"));
  const Json& given = answers->front();
  std::optional<Answer> answer;
  if (const Json* const selected = optionalArray(given, "selected_option_ids");
      selected && !selected->empty()) {
    bool isNumber = false;
    const int option = selected->front().is_string() ? selected->front().get<QString>().toInt(&isNumber) : -1;
    if (isNumber && option >= 0 && option < question.options.size()) answer = Answer{option, {}};
  }
  if (!answer) answer = answerIn(textOf(given, "free_text").left(kLongestRequest), question);
  if (!answer) throw Cancelled(QStringLiteral("no answer"));
  openQuestion_.reset();
  request_.answers << *answer;
  ++answered_;
  co_return *answer;
}

Task<Json> Turn::read(QString tool, Json arguments) {
  const ToolResult result = co_await editor_.call(tool, std::move(arguments), false);
  if (outcomeOf(result) == ToolOutcome::Ended) throw Ended(describe(tool, result));
  co_return result.result;
}

Task<Json> Turn::editorState() {
  if (!editorState_) editorState_ = co_await read(QStringLiteral("get_editor_state"));
  co_return std::as_const(*editorState_);
}

// ---- Parts of the recording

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
  if (target.text.isEmpty()) co_return co_await findSentences(target);
  const Place place = co_await findText(target);
  co_return target.isSentence ? co_await sentencesAround(place) : place;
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
  if (start < 0)
    start =
        std::max(0.0, start + numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms"));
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

  const Json all = co_await matchesOf(target);
  const Json* const matches = optionalArray(all, "matches");
  const double total = numberOf(all, "total");
  if (matches == nullptr || matches->empty()) {
    const QString shorter = withoutArticle(target.text);
    if (target.isQuoted || shorter == target.text) throw Ended(notSaid(target));
    target.text = shorter;
    co_return co_await findText(target);
  }
  if (!target.speaker.isEmpty()) {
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
  if (target.sentences == 1) co_return co_await findSentence(target.occurrence);
  const bool isAtStart = target.occurrence > 0;
  const Place first = co_await findSentence(isAtStart ? 1 : -target.sentences);
  const Place last = co_await findSentence(isAtStart ? target.sentences : -1);
  co_return co_await sentencesAround({.startMs = first.startMs, .endMs = last.endMs});
}

Task<Turn::Place> Turn::findSentence(int number) {
  Json arguments = Json::object();
  if (number < 0) {
    const double duration = numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms");
    arguments["target"] = stretch(std::max(0.0, duration - 2 * kSentencesNearby), double(Target::kToTheEnd));
  }
  const Json found = co_await read(QStringLiteral("transcript_lines"), arguments);
  const Json* const lines = optionalArray(found, "lines");
  const qsizetype count = lines ? qsizetype(lines->size()) : 0;
  const qsizetype place = number < 0 ? count + number : number - 1;
  if (place < 0 || place >= count)
    throw Ended(QStringLiteral("There is no such sentence, so I changed nothing."));
  const Json& line = (*lines)[size_t(place)];
  const Json span = {{"unit_span", line.value("unit_span", Json())}};
  co_return Place{span, span, textOf(line, "text"), numberOf(line, "start_ms"), numberOf(line, "end_ms")};
}

Task<Turn::Place> Turn::sentencesAround(Place place) {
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
  const Json* const from = optionalArray(*first, "unit_span");
  const Json* const to = optionalArray(*last, "unit_span");
  if (!from || !to || from->size() != 2 || to->size() != 2)
    throw Ended(QStringLiteral("Nothing is said there."));
  const Json span = {{"unit_span", {(*from)[0], (*to)[1]}}};
  co_return Place{span, span, textOf(*first, "text"), numberOf(*first, "start_ms"),
                  numberOf(*last, "end_ms")};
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

// ---- Names and levels

Task<Json> Turn::speakerCalled(QString name) {
  if (const auto known = speakers_.constFind(name); known != speakers_.constEnd()) co_return Json(*known);
  const Json state = co_await editorState();
  const Json* const audio = optionalObject(state, "audio");
  const Json* const speakers = audio ? optionalArray(*audio, "speakers") : nullptr;
  if (speakers == nullptr || speakers->empty())
    throw Ended(QStringLiteral("The recording has no speakers, so I changed nothing."));
  const QList<Json> all(speakers->begin(), speakers->end());
  QStringList names;
  for (const Json& speaker : all) names << textOf(speaker, "display_name");
  QList<Json> found;
  for (const qsizetype place : speakersMeantBy(name, names)) found << all[place];
  if (found.size() == 1) co_return Json(speakers_[name] = found.first());
  const QList<Json> choice = found.isEmpty() ? all : found;
  AskedQuestion question = {
      found.isEmpty() ? QStringLiteral("I know no speaker called %1. Whom do you mean?").arg(inQuotes(name))
                      : QStringLiteral("Which %1 do you mean?").arg(inQuotes(name)),
      {},
      false};
  const auto nameOf = [](const Json& speaker) { return textOf(speaker, "display_name"); };
  for (const Json& speaker : choice.first(std::min(choice.size(), kMostOptions))) {
    question.options << nameOf(speaker);
    if (std::ranges::count(choice, nameOf(speaker), nameOf) < 2) continue;
    // Voices of one name are told apart by what they say first.
    const Json heard =
        co_await read(QStringLiteral("find_speaker"), {{"speaker", textOf(speaker, "embedding_id")}});
    if (const Json* const turns = optionalArray(heard, "turns"); turns && !turns->empty())
      question.options.last() += QStringLiteral(", %1  %2")
                                     .arg(clockText(numberOf(turns->front(), "start_ms")),
                                          neighbours(textOf(turns->front(), "text"), {}));
  }
  const int option = (co_await ask(question)).option;
  co_return Json(speakers_[name] = choice[std::clamp<qsizetype>(option, 0, choice.size() - 1)]);
}

Task<Json> Turn::speakerArguments(Step step) {
  const Json speaker = co_await speakerCalled(*step.speaker);
  // Tools get the id: several may share a name.
  const QString id = textOf(speaker, "embedding_id"), name = textOf(speaker, "display_name");
  const std::string_view tool = step.tool;
  if (tool == "set_speaker_gain") co_return {{"speaker_id", id}};
  if (tool == "rename_speaker") co_return {{"old_speaker_name", id}};
  if (tool == "set_speaker") co_return {{"speaker_name", id}};
  if (tool != "keep_only") co_return {{"speaker", id}};
  const Json turns = co_await read(QStringLiteral("find_speaker"), {{"speaker", id}});
  const Json* const list = optionalArray(turns, "turns");
  if (list == nullptr || list->empty())
    throw Ended(QStringLiteral("%1 says nothing, so I changed nothing.").arg(escapedForMarkdown(name)));
  if (numberOf(turns, "total") > double(list->size()))
    throw Ended(
        QStringLiteral("%1 speaks too often for that, so I changed nothing. Remove the others one by one.")
            .arg(escapedForMarkdown(name)));
  Json targets = Json::array();
  for (const Json& turn : *list) targets.push_back({{"unit_span", turn.value("unit_span", Json())}});
  co_return {{"targets", targets}};
}

Task<Json> Turn::compositionCalled(QString name) {
  const Json state = co_await read(QStringLiteral("list_compositions"));
  const Json* const list = optionalArray(state, "compositions");
  if (list == nullptr || list->empty()) throw Ended(QStringLiteral("There are no compositions."));
  const QString wanted = plainText(withoutArticle(name));
  QList<Json> exact, similar, all;
  for (const Json& composition : *list) {
    const QString label = plainText(textOf(composition, "name"));
    const bool isOriginal = wanted == u"original" && optionalBool(composition, "is_raw") == true;
    all << composition;
    if (label == wanted || isOriginal) exact << composition;
    if ((u' ' + label + u' ').contains(u' ' + wanted + u' ')) similar << composition;
  }
  const QList<Json> found = exact.isEmpty() ? similar : exact;
  if (found.size() == 1) co_return found.first();
  const QList<Json> choice = found.isEmpty() ? all : found;
  AskedQuestion question = {
      found.isEmpty()
          ? QStringLiteral("There is no composition called %1. Which one do you mean?").arg(inQuotes(name))
          : QStringLiteral("Which one do you mean?"),
      {},
      false};
  for (const Json& composition : choice.first(std::min(choice.size(), kMostOptions)))
    question.options << textOf(composition, "name");
  co_return choice[std::clamp<qsizetype>((co_await ask(question)).option, 0, choice.size() - 1)];
}

Task<Json> Turn::compositionArguments(Step step) {
  const Json composition = co_await compositionCalled(*step.composition);
  if (std::string_view(step.tool) == "delete_composition") {
    const QString name = textOf(composition, "name");
    const Answer answer = co_await ask(
        {QStringLiteral("Delete the composition %1? Its edits are gone then.").arg(inQuotes(name)),
         {QStringLiteral("Delete “%1”").arg(name), QStringLiteral("Keep it")},
         false});
    if (answer.option != 0) throw Ended(QStringLiteral("I kept %1.").arg(quoted(name)));
  }
  co_return {{"commit_id", composition.value("commit_id", Json())}};
}

Task<Json> Turn::levelArguments(Step step, Json arguments) {
  const Json state = co_await editorState();
  const auto in = [&](const char* part, const char* key) {
    const Json* const found = optionalObject(state, part);
    return found ? optionalDouble(*found, key) : std::nullopt;
  };
  std::optional<double> present;
  double lowest = kLowestLevel, highest = kHighestLevel;
  const char* knob = nullptr;  // of the effects, from 0 to 1
  switch (step.level) {
    case Level::Master:
      present = in("audio", "master_gain_db");
      highest = kHighestMasterLevel;
      break;
    case Level::Speaker:
      present = optionalDouble(co_await speakerCalled(*step.speaker), "gain_db");
      break;
    case Level::Noise:
      present = in("separation", "background_noise_gain_db");
      break;
    case Level::Player:
      present = in("player", "volume_percent");
      lowest = 0;
      highest = 100;
      break;
    case Level::Exciter:
      knob = "exciter";
      break;
    case Level::Sublift:
      knob = "sublift";
      break;
    case Level::Dravelor:
      knob = "dravelor";
      break;
    case Level::Music:
    case Level::None:
      break;
  }
  if (knob != nullptr) {
    present = in("audio", (std::string(knob) + "_amount").c_str());
    if (present) *present = std::round(*present * 1000) / 10;
    lowest = 0;
    highest = 100;
  }
  const bool isPercent = knob != nullptr || step.level == Level::Player;
  const char* const key = knob != nullptr ? knob : isPercent ? "level_percent" : "gain_db";
  const QString unit = isPercent ? QStringLiteral("%") : QStringLiteral(" dB");
  double value = present.value_or(0) + step.change;
  if (step.isLevelOrChange && present) {
    const auto inDecibels = [](double gain) { return QStringLiteral("%1 dB").arg(gain); };
    const bool isSame = *present == 0;
    const int meant =
        isSame
            ? 0
            : (co_await ask(
                   {QStringLiteral("It is at %1 now. What do you want it to be?").arg(inDecibels(*present)),
                    {inDecibels(step.change), inDecibels(value)},
                    false}))
                  .option;
    if (meant == 0) value = step.change;
  }
  while (!present || value < lowest || value > highest) {
    const QString prompt =
        present ? QStringLiteral("It is at %1%2 now, and can be %3 to %4. To how much?")
                      .arg(*present)
                      .arg(unit)
                      .arg(lowest)
                      .arg(highest)
                : QStringLiteral("I can't read its present level. To how much? It can be %1 to %2.")
                      .arg(lowest)
                      .arg(highest);
    const Answer answer = co_await ask({prompt, {}, true});
    const Words words = wordsOf(answer.text);
    const bool isMinus = !words.isEmpty() && words[0].is("minus");
    const auto number = numberAt(words, isMinus);
    if (!number) throw Ended(QStringLiteral("That is no level, so I changed nothing."));
    value = isMinus ? -number->value : number->value;
    if (value >= lowest && value <= highest) break;
  }
  arguments[key] = knob != nullptr ? value / 100 : value;
  co_return arguments;
}
