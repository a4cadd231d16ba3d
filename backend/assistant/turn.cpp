#include "backend/assistant/turn.h"

#include <algorithm>

#include "backend/assistant/language/understanding.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "backend/speech/spoken_kinds.h"
#include "core/values/in_quotes.h"
#include "core/wire/engine_tools.h"

namespace {

constexpr int kMostQuestions = 6;

QStringList namesIn(const QList<Json>& list, const char* key) {
  QStringList names;
  for (const Json& one : list) names << textOf(one, key);
  return names;
}

/// What each place is for a tool that is used in several
QString placeArgument(const Step& step) {
  const EngineTool* const tool = engineTool(step.tool);
  const bool isWithin =
      step.arguments.contains("replacement_text") ||
      (tool && std::ranges::find(tool->arguments, "within", &ToolArgument::name) != tool->arguments.end());
  return isWithin ? QStringLiteral("within") : QStringLiteral("target");
}

const char* speakerArgument(const Step& step) {
  return step.is("set_speaker_gain") ? "speaker_id"
         : step.is("rename_speaker") ? "old_speaker_name"
         : step.is("set_speaker")    ? "speaker_name"
                                     : "speaker";
}

/// "Do you know him?" says something. Other words are meant wherever they are.
bool isSetOff(const Json& match) {
  const QString text = textOf(match, "text"), sentence = textOf(match, "sentence");
  return !kFillers.contains(withoutMarks(text), Qt::CaseInsensitive) || !text.contains(u' ') ||
         withoutMarks(text) != text || sentence.contains(text + u',') || sentence.startsWith(text);
}

QString ownVoice(const QString& text) {
  return QStringLiteral(
             "Somebody else says %1, and people can only speak in their own voice. I changed nothing.")
      .arg(quoted(text));
}

}  // namespace

Json Turn::Call::argumentsAt(bool areTimesExact) const {
  Json all = arguments;
  for (const Part& part : parts) {
    Json& argument = all[part.argument.toStdString()];
    const Json& target = areTimesExact ? part.place.target : part.place.units;
    if (part.isListed)
      argument.push_back(target);
    else
      argument = target;
  }
  return all;
}

// ---- The course of a turn

Task<QString> Turn::run() {
  const auto self = shared_from_this();
  const LastTurn before = request_.last;
  done_ = before;
  done_.hasChanged = done_.offersNothing = false;
  QStringList reply;
  Plan plan;
  bool hasFailed = false;
  try {
    plan = request_.rest ? *request_.rest : co_await understood();
    for (const Step& step : std::as_const(plan.steps))
      if (!step.is("ask_for_feedback") && !editor_.offers(QString::fromLatin1(step.tool)))
        throw TurnEnded(QStringLiteral("I can't do that with this version of the application."));
    if (!request_.rest) {
      done_.plan = plan;
      done_.speaker = plan.about.speaker;
      plan.steps = co_await withCompositions(plan.steps);
      if (const QList<Step> back = stepsBack(plan); !back.isEmpty()) reply << co_await carryOut(back, plan);
      if (hasEnded_) done_.changes = before.changes;
      isTakingBack_ = false;
    }
    while (!plan.steps.isEmpty() && !hasEnded_) {
      // What another version holds isn't known before it is open.
      const auto opening = std::ranges::find_if(plan.steps, [](const Step& step) {
        return step.is("switch_composition") || step.is("create_composition");
      });
      const qsizetype count = std::min(plan.steps.size(), opening - plan.steps.begin() + 1);
      const QList<Step> next = plan.steps.first(count);
      plan.steps = plan.steps.sliced(count);
      reply << co_await carryOut(next, plan);
    }
  } catch (const TurnEnded& ended) {
    hasFailed = true;
    reply << ended.reply;
  }
  if (plan.takenBack > 0 && request_.rest && !done_.hasChanged && (hasFailed || hasEnded_)) {
    reply = {reply.last()};  // What was taken back for it comes again.
    hasEnded_ = false;
    co_await carryOut(done_.undone, {});
    done_ = before;
    stagedEdits_ = qsizetype(numberOf(co_await inquiry_.state(), "pending_group_count"));
  }
  done_.reply = reply.join(QStringLiteral("\n\n"));
  if (stagedEdits_ > 0) reply << waitsForReview(stagedEdits_);
  co_return reply.join(QStringLiteral("\n\n"));
}

Task<Plan> Turn::understood() {
  const KnownRecording recording = co_await inquiry_.recording();
  QString text = request_.text;
  for (int asked = 0; asked < kMostQuestions; ++asked) {
    const Understanding understanding = understand(text, recording);
    if (const auto* plan = std::get_if<Plan>(&understanding)) co_return *plan;
    if (const auto* refusal = std::get_if<Refusal>(&understanding))
      throw TurnEnded(refusal->reason.isEmpty()
                          ? QStringLiteral("I didn't understand that, so I changed nothing.")
                          : refusal->reason);
    const auto question = std::get<Question>(understanding);
    AskedQuestion shown = {question.prompt, {}, !question.completion.isEmpty()};
    for (const Question::Option& option : question.options) shown.options << option.label;
    const Answer answer = co_await inquiry_.ask(shown);
    text = answer.option >= 0 ? question.options.value(answer.option).request
                              : QString(question.completion).replace(kBlank, answer.text);
    if (text.isEmpty()) throw TurnEnded(QStringLiteral("I changed nothing."));
  }
  throw TurnEnded(QStringLiteral("I still don't know what to do, so I changed nothing."));
}

Task<QList<Step>> Turn::withCompositions(QList<Step> steps) {
  if (std::ranges::none_of(steps, [](const Step& step) { return step.composition.has_value(); }))
    co_return steps;
  Json open = (co_await inquiry_.compositionCalled({})).at("commit_id");
  QList<Step> all;
  for (Step step : std::as_const(steps)) {
    if (step.composition) {
      const Json composition = co_await inquiry_.compositionCalled(*step.composition);
      const QString name = textOf(composition, "name");
      step.arguments["commit_id"] = composition.at("commit_id");
      if (step.is("delete_composition")) {
        const Answer answer = co_await inquiry_.ask(
            {QStringLiteral("Delete the composition %1? Its edits are gone then.").arg(inQuotes(name)),
             {QStringLiteral("Delete “%1”").arg(name), QStringLiteral("Keep it")}});
        if (answer.option != 0) throw TurnEnded(QStringLiteral("I kept %1.").arg(quoted(name)));
      }
      if (step.is("switch_composition") && steps.size() > 1 && open == step.arguments["commit_id"]) continue;
    }
    if (step.is("switch_composition")) open = step.arguments["commit_id"];
    if (step.is("create_composition") || step.is("duplicate_composition")) open = Json();
    all << step;
  }
  co_return all;
}

Task<QString> Turn::carryOut(QList<Step> steps, Plan rest) {
  QList<Call> calls;
  bool isIdle = false;
  for (const Step& step : std::as_const(steps)) {
    const QList<Call> prepared = co_await prepare(step);
    isIdle |= prepared.isEmpty();
    for (const Call& call : prepared)
      calls.removeIf([&](const Call& other) { return !call.level.isEmpty() && call.level == other.level; });
    calls << prepared;
  }
  if (calls.isEmpty())
    throw TurnEnded(QStringLiteral("There is nothing of that kind, so I changed nothing."));
  QString reply = co_await perform(calls);
  if (isIdle) reply += QStringLiteral("\n\nI found nothing else of that kind.");
  if (!hasEnded_) {
    request_.last = done_;
    inquiry_.goOnWith(rest);
  }
  co_return reply;
}

// ---- A step and its places

Task<QList<Turn::Call>> Turn::prepare(Step step) {
  if (step.each == Step::Each::Speaker) co_return co_await prepareForEachSpeaker(step);
  if (step.is("find_text")) co_return QList<Call>{co_await search(step)};
  if (step.places.size() == 2 && step.places[1].argument == std::string_view("with"))
    co_return co_await prepareSwap(step);
  const bool isReplaced = step.arguments.contains("replacement_text"),
             isRead = isReadOnlyTool(QString::fromLatin1(step.tool)),
             isEdit = !isRead && !step.is("go_to_words") && !step.is("open_export");
  if (isReplaced && step.arguments.contains("target_text")) {
    step.arguments = co_await asItFits(step.arguments);
    if (step.speaker) step.words = {textOf(step.arguments, "target_text")};
  }
  Call call = {.tool = step.tool, .arguments = step.arguments, .remark = step.remark};
  if (!step.words.isEmpty() || step.each == Step::Each::Turn) {
    for (const char* const chosen : {"occurrence", "replace_all"}) call.arguments.erase(chosen);
    QList<Call> calls;
    for (const Place& place : co_await placesOfEach(step)) {
      call.parts = {{.argument = placeArgument(step), .place = place}};
      calls.prepend(call);
    }
    co_return asOneOfMany(calls);
  }
  QString speaker;
  if (step.speaker && (step.level == Level::None || step.level == Level::Speaker)) {
    const Json one = co_await inquiry_.speakerCalled(*step.speaker);
    speaker = textOf(one, "display_name");
    if (!isReplaced && !(isRead && step.level != Level::None))
      call.arguments[speakerArgument(step)] = one.at("embedding_id");
    if (step.is("set_speaker_gain") || step.level == Level::Speaker) call.speaker = speaker;
    if (step.is("rename_speaker")) inquiry_.learnName(textOf(step.arguments, "new_speaker"), one);
    // "That's Tom talking", where it says Ann
    if (step.is("rename_speaker") && step.speaker->isEmpty() && !speaker.startsWith(u"Speaker "))
      co_await inquiry_.confirm(QStringLiteral("Shall I rename %1 to %2?")
                                    .arg(inQuotes(speaker), inQuotes(textOf(step.arguments, "new_speaker"))));
  }
  QList<Call> calls = {call};
  for (const Step::Place& place : std::as_const(step.places)) {
    Target target = place.target;
    const bool areWords = target.kind == Target::Kind::Words && target.occurrence == 0,
               isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
    target.isEvery |= areWords && !isEdit;  // Whoever goes to them goes on from the first.
    if (step.is("transcript_lines") && (areWords || isMoment))  // They are read as whole sentences.
      target = {.kind = Target::Kind::Sentences, .isEvery = true, .near = {target}};
    const QString argument = isReplaced ? placeArgument(step) : QString::fromLatin1(place.argument);
    const bool isSide = argument == u"before" || argument == u"after";
    const QList<Place> found =
        co_await places_.find(target, {.argument = argument,
                                       .isEdit = isEdit,
                                       .maySeveral = isEdit && !isSide && !step.is("move_between")});
    QList<Call> each;
    for (Call one : std::as_const(calls)) {
      one.restsOnTime |= target.restsOnTime();
      for (const Place& part : found) {
        one.parts << Call::Part{argument, part, place.takesMany(),
                                isSide && target.kind == Target::Kind::Everything};
        if (place.takesMany()) continue;
        each << one;
        one.parts.removeLast();
      }
      if (place.takesMany()) each << one;
    }
    calls = each;
  }
  // From the last to the first. What is moved stays in its order, though.
  if (const Call& one = calls.first();
      isEdit && !one.parts.isEmpty() && (one.parts.last().argument == u"before") == one.parts.last().isEdge)
    std::ranges::reverse(calls);
  if (!isEdit && !isRead) calls = calls.first(1);
  for (Call& one : calls) {
    const Place place = one.parts.value(0).place;
    // "The last two minutes" of one minute
    if (step.is("delete_between") && place.startMs <= 0 && place.endMs >= co_await inquiry_.duration())
      throw TurnEnded(QStringLiteral("That is the whole recording, so I changed nothing."));
    if (isReplaced && !one.arguments.contains("target_text")) {
      if (!speaker.isEmpty() && place.speaker != speaker) throw TurnEnded(ownVoice(place.text));
      one.arguments["target_text"] = place.text;
    }
    if (step.level != Level::None) one = co_await withLevel(one, step);
  }
  co_return asOneOfMany(calls);
}

Task<Json> Turn::asItFits(Json arguments) {
  const QString old = co_await places_.asSaid(textOf(arguments, "target_text"));
  QString changed = textOf(arguments, "replacement_text");
  if (old == changed)  // "sourdoh -> sourdough"
    throw TurnEnded(QStringLiteral("It says %1 already, so I changed nothing.").arg(quoted(changed)));
  const QList<Json> matches = co_await places_.said({old}, {});
  if (matches.isEmpty()) throw TurnEnded(notSaid(old));
  const auto isCapital = [](const Json& match) {
    const QString text = textOf(match, "text");
    return !text.isEmpty() && text[0].isUpper();
  };
  if (old == old.toLower() && !matches.isEmpty() && std::ranges::all_of(matches, isCapital))
    changed = changed.left(1).toUpper() + changed.mid(1);
  arguments["target_text"] = old;
  arguments["replacement_text"] = changed;
  co_return arguments;
}

Task<QList<Turn::Call>> Turn::prepareForEachSpeaker(Step step) {
  const QList<QString> spared = co_await namesOf(step.spared);
  step.each = Step::Each::Once;
  QList<Call> calls;
  for (const Json& speaker : co_await inquiry_.speakers()) {
    if (spared.contains(textOf(speaker, "display_name"))) continue;
    step.speaker = textOf(speaker, "embedding_id");
    calls << co_await prepare(step);
  }
  co_return asOneOfMany(calls);
}

Task<QStringList> Turn::namesOf(QStringList speakers) {
  QStringList names;
  for (const QString& speaker : std::as_const(speakers))
    names << textOf(co_await inquiry_.speakerCalled(speaker), "display_name");
  co_return names;
}

Task<QList<Turn::Call>> Turn::prepareSwap(Step step) {
  QList<Place> places;
  for (const Step::Place& place : std::as_const(step.places))
    places << co_await places_.find(place.target, {.argument = QStringLiteral("target")});
  std::ranges::sort(places, {}, &Place::startMs);
  if (places.size() != 2 || places[0].overlaps(places[1]))
    throw TurnEnded(QStringLiteral("I can only swap two parts, so I changed nothing."));
  const Place &first = places[0], &second = places[1];
  const auto moved = [&](const Place& what, const char* side, const Place& place) {
    return Call{.tool = step.tool,
                .parts = {{.argument = QStringLiteral("target"), .place = what},
                          {.argument = QString::fromLatin1(side), .place = place}}};
  };
  QList<Call> calls = {moved(second, "before", first)};
  const QList<Place> between = co_await places_.find(
      {.kind = Target::Kind::Time, .startMs = qint64(second.startMs), .endMs = qint64(second.startMs)},
      {.argument = QStringLiteral("after")});
  if (!between.first().overlaps(first)) calls << moved(first, "after", between.first());
  co_return calls;
}

Task<QList<Place>> Turn::placesOfEach(Step step) {
  Target where = {.kind = Target::Kind::Turns, .isEvery = true};
  if (!step.places.isEmpty() && step.places[0].target.kind != Target::Kind::Everything)
    where.near = {step.places[0].target};
  const QStringList spared = co_await namesOf(step.spared);
  QList<Place> places;
  if (step.words.isEmpty()) {
    if (step.speaker) where.speaker = (co_await namesOf({*step.speaker})).first();
    places = co_await places_.find(where, {});
  } else {
    if (step.speaker && !step.speaker->isEmpty()) where.speaker = *step.speaker;
    QList<Json> matches = co_await places_.said(step.words, where);
    matches.removeIf([](const Json& match) { return !isSetOff(match); });
    const QStringList saying = namesIn(matches, "speaker");
    // "His you knows": perhaps nobody else says that.
    if (step.speaker && step.speaker->isEmpty() && saying.count(saying.value(0)) < saying.size()) {
      const QString name = (co_await namesOf({QString()})).first();
      matches.removeIf([&](const Json& match) { return textOf(match, "speaker") != name; });
    }
    for (const Json& match : std::as_const(matches)) places << Places::placeOf(match);
    if (const auto nth = optionalInt(step.arguments, "occurrence"))  // "Bob's second “starter”"
      places = places.mid(*nth > 0 ? *nth - 1 : std::max<qint64>(0, places.size() + *nth), 1);
    if (places.isEmpty() && step.arguments.contains("replacement_text"))
      throw TurnEnded(ownVoice(step.words.first()));
  }
  places.removeIf([&](const Place& place) { return spared.contains(place.speaker); });
  co_return places;
}

Task<Turn::Call> Turn::search(Step step) {
  const QStringList texts = step.words.isEmpty() ? QStringList(textOf(step.arguments, "text")) : step.words;
  Target where = {.kind = Target::Kind::Sentences, .text = texts.first(), .isTopic = true, .isEvery = true};
  if (step.speaker) where.speaker = (co_await namesOf({*step.speaker})).first();
  if (!step.places.isEmpty()) where.near = {step.places[0].target};
  const QList<Json> matches = co_await places_.said(texts, where);
  Call call = {.tool = step.tool};
  if (step.speaker) call.arguments = {{"speaker", where.speaker}};
  Json result = {{"matches", matches}, {"total", matches.size()}};
  QString tool = QStringLiteral("find_text");
  if (matches.isEmpty()) {
    try {
      Json lines = Json::array();
      for (const Place& place : co_await places_.find(where, {.isEdit = false}))
        lines.push_back({{"start_ms", place.startMs}, {"speaker", place.speaker}, {"text", place.text}});
      result = {{"lines", lines}};
      tool = QStringLiteral("transcript_lines");
    } catch (const TurnEnded&) {  // Nothing is about it, either.
    }
  }
  rememberSpeaker(result);
  call.answer = describe(tool, {.result = result}, call.arguments);
  co_return call;
}

// ---- What is done

Task<std::optional<Turn::Call>> Turn::lookedUpAnew(Call call) {
  for (Call::Part& part : call.parts) {
    const std::optional<Place> now =
        part.isEdge
            ? (co_await places_.find({.kind = Target::Kind::Everything}, {.argument = part.argument})).first()
            : co_await places_.foundAgain(part.place);
    if (!now) co_return std::nullopt;
    part.place = *now;
  }
  co_return call;
}

Task<QString> Turn::perform(QList<Call> calls) {
  constexpr qsizetype kMostTold = 5;
  const bool restsOnTime = std::ranges::any_of(calls, &Call::restsOnTime);
  QStringList reply;
  qsizetype ofMany = 0;    // Replies about the same edit in several places
  bool isAnother = false;  // of those places: the others are still there.
  while (!calls.isEmpty() && !hasEnded_) {
    Call call = calls.first();
    const QString tool = QString::fromLatin1(call.tool);
    if (hasEdited_ && !call.parts.isEmpty() && !isAnother) {
      const auto now = co_await lookedUpAnew(call);
      if (!now) break;
      call = *now;
    }
    calls.removeFirst();
    if (!call.answer.isEmpty()) {
      reply << call.answer;
      continue;
    }
    if (call.is("set_master_gain") && call.arguments.contains("target_lufs")) {
      const auto gain = optionalDouble(
          co_await inquiry_.read(QStringLiteral("measure_loudness"), call.arguments), "gain_db");
      if (!gain) throw TurnEnded(QStringLiteral("There is only silence, so I can't set its loudness."));
      call.arguments = {{"gain_db", *gain}};
    }
    const bool isRead = isReadOnlyTool(tool);
    const auto back = co_await putsBack(call);
    const Json arguments = call.argumentsAt(!hasEdited_ && engineTool(call.tool) != nullptr);
    ToolResult result = co_await inquiry_.call(tool, arguments, restsOnTime && !hasEdited_ && !isRead);
    hasEdited_ |= !isRead;
    if (call.is("get_transcript_stats")) {  // Added music may go on after the last word.
      const double whole = numberOf(co_await inquiry_.state(), "duration_seconds") * 1000;
      if (whole > numberOf(result.result, "duration_ms")) result.result["duration_ms"] = whole;
    }
    const ToolOutcome outcome = outcomeOf(result);
    const bool isDone = outcome == ToolOutcome::Done;
    hasEnded_ = outcome == ToolOutcome::Ended;
    if (isDone && (call.is("accept_pending") || call.is("reject_pending"))) done_.changes.clear();
    if (isDone && back) remember(*back);
    if (isRead) rememberSpeaker(result.result);
    static const QStringList settling = {"accept_pending", "reject_pending", "undo", "redo"};
    stagedEdits_ = isDone && settling.contains(tool) ? 0 : stagedEdits_ + stagedEdits(result);

    const bool isLast = calls.isEmpty() || !calls.first().isOneOfMany;
    ofMany += call.isOneOfMany && isDone;
    if (!call.isOneOfMany || hasEnded_ || (isDone && ofMany <= kMostTold) || (isLast && ofMany == 0)) {
      reply << describe(tool, result, arguments);
      if (isDone && !call.speaker.isEmpty())
        reply.last().prepend(escapedForMarkdown(call.speaker) + QStringLiteral(": "));
      if (isDone && !call.remark.isEmpty() && ofMany <= 1) reply.last() += u' ' + call.remark;
    }
    if (isLast && ofMany > kMostTold)
      reply << QStringLiteral("And the same in %1 more places.").arg(ofMany - kMostTold);
    if (isLast) ofMany = 0;
    isAnother = !isLast && call.isOneOfMany;
  }
  if (!calls.isEmpty()) {
    hasEnded_ = true;
    QStringList left;
    for (const Call& call : std::as_const(calls))
      left << displayNameOf(QString::fromLatin1(call.tool)).toLower();
    left.removeDuplicates();
    reply << QStringLiteral("I stopped there, and left out: %1.").arg(left.join(QStringLiteral(", ")));
  }
  co_return reply.join(QStringLiteral("\n\n"));
}
