#include "backend/assistant/turn.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/offers.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "backend/assistant/tool_names.h"
#include "core/values/in_quotes.h"
#include "core/wire/engine_tools.h"

namespace {

constexpr int kMostQuestions = 6;
constexpr qsizetype kLongestTold = 500;  ///< Tools tell no more of a place's text.

const char* speakerArgument(const Step& step) {
  return step.is("set_speaker_gain") ? "speaker_id"
         : step.is("rename_speaker") ? "old_speaker_name"
         : step.is("set_speaker")    ? "speaker_name"
                                     : "speaker";
}

/// What "it" means behind a request: the same words, wherever they are then.
Target nowCalled(const Target& target, const Place& place) {
  const bool isFixed = target.isEvery || (target.kind == Target::Kind::Words && !target.text.isEmpty());
  if (isFixed || place.text.isEmpty() || place.text.size() >= kLongestTold) return target;
  const Target words = {.kind = Target::Kind::Words, .text = place.text, .isQuoted = true};
  if (target.kind != Target::Kind::Sentences && target.kind != Target::Kind::Turns) return words;
  return {.kind = Target::Kind::Sentences, .isEvery = true, .near = {words}};
}

/// What the next ones stood beside
Target goneFrom(const Place& place) {
  const auto at = qint64(place.startMs);
  return {.kind = Target::Kind::Words, .text = place.text, .isQuoted = true, .startMs = at, .endMs = at};
}

/// What another version holds isn't known before it is open.
bool opensVersion(const Step& step) { return step.is("switch_composition") || step.is("create_composition"); }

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
  done_.hasChanged = done_.isByHand = done_.offersNothing = false;
  if (!request_.rest) forgetPlan();
  QStringList reply;
  Plan plan;
  QList<Step> again;  ///< what was done before, and is done anew now
  bool hasFailed = false, isMisread = false, isAnew = false;
  try {
    plan = request_.rest ? *request_.rest : co_await understood();
    for (const Step& step : std::as_const(plan.steps))
      if (!step.is("ask_for_feedback") && !editor_.offers(QString::fromLatin1(step.tool)))
        throw TurnEnded(QStringLiteral("I can't do that with this version of the application."));
    if (!request_.rest) {
      done_.plan = plan;
      done_.speaker = plan.about.speaker;
      if (const QList<Step> back = stepsBack(plan); !back.isEmpty()) reply << co_await carryOut(back, plan);
      if (hasEnded_) done_.changes = before.changes;
      isAnew = plan.takenBack == 1 && !plan.steps.isEmpty();
      if (isAnew) again = done_.undone.value(done_.undone.size() - 1);
      const bool isEdit = std::ranges::any_of(again, [](const Step& step) { return step.is("redo"); });
      const bool hasPlaces =
          std::ranges::any_of(before.plan.steps, [](const Step& step) { return !step.places.isEmpty(); });
      if (isEdit)  // Its places aren't there any more.
        again = hasPlaces ? QList<Step>() : before.plan.steps;
      isTakingBack_ = false;
    }
    while (!plan.steps.isEmpty() && !hasEnded_) {
      const auto opening = std::ranges::find_if(plan.steps, opensVersion);
      const qsizetype count = std::min(plan.steps.size(), opening - plan.steps.begin() + 1);
      const QList<Step> next = plan.steps.first(count);
      plan.steps = plan.steps.sliced(count);
      reply << co_await carryOut(next, plan);
    }
  } catch (const TurnEnded& ended) {
    hasFailed = true;
    reply << ended.reply;
    isMisread = ended.isMisread && !hasEdited_ && !request_.rest && misread_.isEmpty();
    if (!hasEdited_) forgetPlan();
  } catch (const Cancelled&) {  // Left with a question
    if (!hasEdited_) forgetPlan();
    throw;
  }
  if (isThanked_) {
    done_ = before;
    co_return reply.last();
  }
  if (isMisread) {
    misread_ = reply.last();
    levels_.clear();  // None of them was set.
    co_return co_await run();
  }
  if (plan.takenBack > 0 && request_.rest && !done_.hasChanged && (hasFailed || hasEnded_)) {
    reply = {reply.last()};  // What was taken back for it comes again.
    hasEnded_ = false;
    co_await carryOut(done_.undone.value(done_.undone.size() - 1), {});
    done_ = before;
    stagedEdits_ = qsizetype(numberOf(co_await inquiry_.state(), "pending_group_count"));
  }
  // "Undo" after "a bit more" leads to what was there before that.
  if (isAnew && done_.hasChanged && !before.changes.isEmpty()) {
    Change& change = done_.changes.last();
    for (const Step& step : std::as_const(again))
      change.removeIf([&](const Step& back) { return back.is(step.tool) && back.speaker == step.speaker; });
    change << again;
  }
  done_.reply = reply.join(QStringLiteral("\n\n"));
  if (stagedEdits_ > 0) reply << waitsForReview(stagedEdits_);
  co_return reply.join(QStringLiteral("\n\n"));
}

std::optional<MessageSelection> Turn::leftAside() const {
  static const QStringList neutral = {"", "accept_pending", "reject_pending", "set_playback"};
  if (neutral.contains(QLatin1StringView(done_.plan.steps.value(0).tool))) return request_.leftAside;
  return inquiry_.hasUsedSelection() ? std::nullopt : request_.selection;
}

Task<Plan> Turn::understood() {
  KnownRecording recording = co_await inquiry_.recording();
  QString text = request_.text;
  std::optional<Question> doubt;
  for (int asked = 0; asked < kMostQuestions; ++asked) {
    const bool isMisread = asked == 0 && !misread_.isEmpty();
    Understanding understanding = doubt       ? *std::exchange(doubt, std::nullopt)
                                  : isMisread ? understandOtherwise(text, recording)
                                              : understand(text, recording);
    if (asked == 0 && !isMisread &&
        !isUnderstood(understanding)) {  // What is said there needs no quotation marks.
      recording.said = co_await inquiry_.said();
      understanding = understand(text, recording);
    }
    if (const auto* plan = std::get_if<Plan>(&understanding)) co_return *plan;
    const auto* const refusal = std::get_if<Refusal>(&understanding);
    isThanked_ = refusal && refusal->isThanks;
    if (refusal)
      throw TurnEnded(isMisread ? misread_
                      : refusal->reason.isEmpty()
                          ? QStringLiteral("I didn't understand that, so I changed nothing.")
                          : refusal->reason);
    auto question = std::get<Question>(understanding);
    if (!question.text.isEmpty() && !co_await places_.isSaid(question.text) &&
        (co_await places_.about(question.text, {})).isEmpty())
      if (const Understanding other = understandOtherwise(text, recording);
          std::holds_alternative<Question>(other))
        question = std::get<Question>(other);
    AskedQuestion shown = {question.prompt, {}, !question.completion.isEmpty()};
    const QList<Offer> offers = co_await offersOf(question, request_.text, recording, places_);
    for (const Offer& offer : offers) shown.options << offer.label;
    const Answer answer = co_await inquiry_.ask(shown);
    const Offer chosen = offers.value(answer.option);
    if (!chosen.places.isEmpty()) places_.settle(chosen.plan->steps[0].places[0].target, chosen.places);
    if (chosen.plan) co_return *chosen.plan;
    text = answer.option >= 0 ? chosen.request : completed(question, answer.text, recording);
    if (answer.option < 0 && !text.isEmpty()) doubt = doubtOf(answer.text, text, recording);
    if (text.isEmpty()) throw TurnEnded(QStringLiteral("I changed nothing."));
  }
  throw TurnEnded(QStringLiteral("I still don't know what to do, so I changed nothing."));
}

Task<QString> Turn::carryOut(QList<Step> steps, Plan rest) {
  QList<Calls> all;
  for (const Step& step : std::as_const(steps)) {
    const Calls calls = co_await prepare(step);
    for (const Call& call : calls)
      for (Calls& others : all)
        others.removeIf(
            [&](const Call& other) { return !call.level.isEmpty() && call.level == other.level; });
    all << calls;
  }
  co_await confirmCuts(all);
  const QString reply = co_await perform(all);
  if (!hasEnded_) {
    request_.last = done_;
    inquiry_.goOnWith(rest);
  }
  co_return reply;
}

Task<> Turn::confirmCuts(QList<Calls> steps) {
  constexpr double kMuch = 30'000, kLittle = 5'000;  ///< ms
  double cut = 0;
  QStringList silent;  ///< who says nothing any more
  QList<Place> gone, kept;
  for (const Calls& calls : std::as_const(steps))
    for (const Call& call : calls) {
      if (call.is("delete_speaker")) {
        const Json said = co_await inquiry_.read(QStringLiteral("find_speaker"), call.arguments);
        cut += numberOf(said, "duration_ms");
        if (numberOf(said, "total") > 1)
          silent << textOf(co_await inquiry_.speakerCalled(textOf(call.arguments, "speaker")),
                           "display_name");
      }
      const bool isCut = call.is("delete_between") || call.is("delete_sentences");
      for (const Call::Part& part : call.parts)
        if (isCut || call.is("keep_only")) (isCut ? gone : kept) << part.place;
    }
  const auto within = [](const QList<Place>& places, double start, double end) {
    double sum = 0;
    for (const Place& place : places)
      sum += std::max(0.0, std::min(end, place.endMs) - std::max(start, place.startMs));
    return sum;
  };
  cut += within(gone, 0, Target::kToTheEnd);
  if (!kept.isEmpty())
    cut +=
        1000 * numberOf(co_await inquiry_.state(), "duration_seconds") - within(kept, 0, Target::kToTheEnd);
  if (!kept.isEmpty() || cut > kLittle) {
    QMap<QString, int> cutLines, leftLines;  ///< by speaker
    for (const Json& line : co_await inquiry_.sentences()) {
      const double start = numberOf(line, "start_ms"), end = numberOf(line, "end_ms");
      const bool isCut =
          (within(kept.isEmpty() ? gone : kept, start, end) > (end - start) / 2) == kept.isEmpty();
      ++(isCut ? cutLines : leftLines)[textOf(line, "speaker")];
    }
    for (auto one = cutLines.cbegin(); one != cutLines.cend(); ++one)
      if (*one > 1 && !leftLines.contains(one.key())) silent << one.key();
  }
  if (cut <= kMuch && silent.isEmpty()) co_return;
  const QString whose = silent.isEmpty()
                            ? QString()
                            : QStringLiteral(", all that %1 %2")
                                  .arg(escapedForMarkdown(silent.join(QStringLiteral(" and "))),
                                       silent.size() > 1 ? QStringLiteral("say") : QStringLiteral("says"));
  const Answer answer = co_await inquiry_.ask(
      {QStringLiteral("That cuts %1 s%2. Shall I?").arg(std::lround(cut / 1000)).arg(whose),
       {QStringLiteral("Cut it"), QStringLiteral("Keep it")}});
  if (answer.option != 0) throw TurnEnded(QStringLiteral("I changed nothing."));
}

// ---- A step and its places

Task<Turn::Calls> Turn::prepare(Step step) {
  Calls calls;
  const bool isRemoval = QLatin1StringView(step.tool).startsWith(QLatin1StringView("delete_"));
  if (step.is("set_speaker_gain") && !step.speaker) {
    for (const Json& speaker : co_await inquiry_.speakers()) {
      step.speaker = textOf(speaker, "embedding_id");
      calls << co_await prepare(step);
    }
    co_return calls;
  }
  const bool isRead = isReadOnlyTool(QString::fromLatin1(step.tool)),
             isEdit = !isRead && !step.is("go_to_words") && !step.is("open_export");
  const auto harm = isRead                   ? Places::Use::Harm::None
                    : step.is("go_to_words") ? Places::Use::Harm::Little
                                             : Places::Use::Harm::Full;
  Call call = {.tool = step.tool, .arguments = step.arguments, .remark = step.remark};
  if (step.composition) call.arguments["commit_id"] = co_await compositionOf(step);
  if (step.is("duplicate_composition") && !step.arguments.contains("name"))  // As the window names a copy
    call.arguments["name"] = (co_await inquiry_.recording()).openComposition + QStringLiteral(" (Copy)");
  if (step.arguments.contains("target_text")) call.arguments = co_await asItFits(step.arguments);
  if (step.speaker) {
    const Json speaker = co_await inquiry_.speakerCalled(*step.speaker);
    call.arguments[speakerArgument(step)] = speaker.at("embedding_id");
    if (step.is("set_speaker_gain") || step.level == Level::Speaker)
      call.speaker = textOf(speaker, "display_name");
    if (step.is("rename_speaker"))
      co_await inquiry_.learnName(textOf(step.arguments, "new_speaker"), speaker);
  }
  const bool isOfSome = (step.is("accept_pending") || step.is("reject_pending")) && !call.arguments.empty();
  for (const QString& edit : isOfSome ? co_await editsMeant(call.arguments) : QStringList()) {
    call.arguments = {{"group_id", edit}};
    calls << call;
  }
  if (isOfSome) co_return calls;
  calls = {call};
  for (const Step::Place& place : std::as_const(step.places)) {
    const QString argument = QString::fromLatin1(place.argument);
    const bool isSide = argument == u"before" || argument == u"after";
    const QList<Place> found = co_await places_.find(
        place.target, {argument, harm, isEdit && !isSide && !step.is("move_between"),
                       isRemoval ? Places::Use::Role::Removed : Places::Use::Role::Itself});
    if (done_.plan.about.part == place.target && found.size() == 1)
      done_.plan.about.part = isRemoval ? goneFrom(found.first()) : nowCalled(place.target, found.first());
    Calls each;
    for (Call one : std::as_const(calls)) {
      one.restsOnTime |= place.target.restsOnTime();
      for (const Place& part : found) {
        one.parts << Call::Part{argument, part, place.takesMany(),
                                isSide && place.target.kind == Target::Kind::Everything};
        if (place.takesMany()) continue;
        each << one;
        one.parts.removeLast();
      }
      if (place.takesMany()) each << one;
    }
    calls = each;
  }
  // What is put where it is already, after the other part of a swap
  if (step.is("move_between"))
    calls.removeIf([](const Call& one) { return one.parts[0].place.overlaps(one.parts[1].place); });
  // From the last to the first. What is moved stays in its order, though.
  if (isEdit && !calls.isEmpty() && !calls[0].parts.isEmpty())
    if (const Call::Part& last = calls[0].parts.last(); (last.argument == u"before") == last.isEdge)
      std::ranges::reverse(calls);
  if (!isEdit && !isRead) calls = calls.first(1);
  for (Call& one : calls) {
    if (one.arguments.contains("replacement_text") && !one.arguments.contains("target_text"))
      one.arguments["target_text"] = one.parts.value(0).place.text;
    if (step.level != Level::None) one = co_await withLevel(one, step);
    if (step.side != 0) one.arguments = co_await ofOnePiece(one.arguments, step.side);
    if (step.isUnmuted) one.arguments.update(before(one));
  }
  co_return calls;
}

Task<QStringList> Turn::editsMeant(Json wanted) {
  constexpr qsizetype kMostOptions = 5;
  const QString about = textOf(wanted, "about"), speaker = textOf(wanted, "speaker");
  const int place = int(numberOf(wanted, "place"));
  QList<Json> edits = listIn(co_await inquiry_.state(), "pending_groups");
  const auto isOther = [&](const Json& edit) {
    return (!speaker.isEmpty() && textOf(edit, "speaker_id") != speaker) ||
           (wanted.contains("about") && numberOf(edit, "delete_count") == 0) ||
           (about.isEmpty() && wanted.contains("about") && numberOf(edit, "insert_count") > 0);
  };
  edits.removeIf(isOther);
  if (!about.isEmpty()) {
    QStringList texts;
    QList<qsizetype> all;
    for (const Json& edit : std::as_const(edits)) {
      all << texts.size();
      texts << textOf(edit, "deleted_text");
    }
    QList<Json> meant;
    for (const qsizetype at : sentencesAbout(about, false, texts, all).places) meant << edits[at];
    edits = meant;
  }
  if (const qsizetype at = place > 0 ? place - 1 : edits.size() + place; place != 0)
    edits = edits.mid(std::max<qsizetype>(0, at), at >= 0 && at < edits.size() ? 1 : 0);
  if (edits.isEmpty())
    throw TurnEnded(
        QStringLiteral("I don't know which edit you mean, so I changed nothing. You can apply or discard "
                       "each one in the transcript."),
        true);
  const auto isSame = [&](const Json& edit) {
    return spokenWords(textOf(edit, "deleted_text")) == spokenWords(textOf(edits[0], "deleted_text"));
  };
  if (!about.isEmpty() && !std::ranges::all_of(edits, isSame)) {
    edits = edits.first(std::min(edits.size(), kMostOptions));
    AskedQuestion question = {QStringLiteral("Which one do you mean?")};
    for (const Json& edit : std::as_const(edits))
      question.options << firstWords(textOf(edit, "deleted_text"));
    edits = {edits[std::clamp<qsizetype>((co_await inquiry_.ask(question)).option, 0, edits.size() - 1)]};
  }
  QStringList ids;
  for (const Json& edit : std::as_const(edits)) ids << textOf(edit, "group_id");
  co_return ids;
}

Task<Json> Turn::asItFits(Json arguments) {
  QString changed = textOf(arguments, "replacement_text");
  const QString wanted = textOf(arguments, "target_text");
  const bool hasArticle = withoutArticle(wanted) != wanted;
  const QList<Place> places = co_await places_.find(
      {.kind = Target::Kind::Words, .text = wanted, .isQuoted = !hasArticle, .isEvery = true}, {});
  const QString old = withoutMarks(places.first().text);
  if (hasArticle && withoutArticle(old) == old) changed = withoutArticle(changed);  // It stays as it is said.
  const auto isThere = [&](const QString& text) {
    const auto count = std::ranges::count_if(
        places, [&](const Place& place) { return place.sentence.contains(text, Qt::CaseInsensitive); });
    if (count > 0 && count < places.size())
      throw TurnEnded(
          QStringLiteral("That doesn't fit wherever it says %1, so I changed nothing. Select the words.")
              .arg(quoted(old)));
    return count > 0;
  };
  // "It's the club, not the “clap”", "fifty loaves, not “forty”": what stands beside it stays there.
  for (qsizetype at = changed.indexOf(u' '); at > 0; at = changed.indexOf(u' ', at + 1)) {
    const QString first = changed.first(at), rest = changed.sliced(at + 1);
    const bool isBefore = isThere(first + u' ' + old);
    if (!isBefore && !isThere(old + u' ' + rest)) continue;
    changed = isBefore ? rest : first;
    at = -1;
  }
  const auto isCapital = [](const Place& place) { return !place.text.isEmpty() && place.text[0].isUpper(); };
  if (wanted == wanted.toLower() && std::ranges::all_of(places, isCapital))
    changed = changed.left(1).toUpper() + changed.mid(1);
  const auto isWrittenSo = [](const QString& text) {
    return [text](const Place& place) { return withoutMarks(place.text) == text; };
  };
  // "“Years” should be “Yes”": not "ten years"
  if (std::ranges::count_if(places, isWrittenSo(wanted)) == 1 && places.size() > 1 &&
      wanted != wanted.toLower() && !arguments.contains("occurrence"))
    arguments.update(
        {{"occurrence", 1 + (std::ranges::find_if(places, isWrittenSo(wanted)) - places.begin())},
         {"replace_all", false}});
  if (std::ranges::all_of(places, isWrittenSo(changed)))  // "sourdoh -> sourdough"
    throw TurnEnded(QStringLiteral("It says %1 already, so I changed nothing.").arg(quoted(changed)));
  arguments["target_text"] = old;
  arguments["replacement_text"] = changed;
  co_return arguments;
}

Task<Json> Turn::compositionOf(Step step) {
  const Json composition = co_await inquiry_.compositionCalled(*step.composition);
  const QString name = textOf(composition, "name");
  if (step.is("delete_composition")) {
    const Answer answer = co_await inquiry_.ask(
        {QStringLiteral("Delete the composition %1? Its edits are gone then.").arg(inQuotes(name)),
         {QStringLiteral("Delete “%1”").arg(name), QStringLiteral("Keep it")}});
    if (answer.option != 0) throw TurnEnded(QStringLiteral("I kept %1.").arg(quoted(name)));
  }
  co_return composition.at("commit_id");
}

// ---- What is done

Task<std::optional<Turn::Call>> Turn::lookedUpAnew(Call call) {
  for (Call::Part& part : call.parts) {
    const std::optional<Place> now =
        part.isEdge ? (co_await places_.find({.kind = Target::Kind::Everything}, {part.argument})).first()
                    : co_await places_.foundAgain(part.place);
    if (!now) co_return std::nullopt;
    part.place = *now;
  }
  co_return call;
}

Task<QString> Turn::perform(QList<Calls> steps) {
  constexpr qsizetype kMostTold = 5;
  restsOnTime_ = std::ranges::any_of(
      steps, [](const Calls& calls) { return std::ranges::any_of(calls, &Call::restsOnTime); });
  QStringList reply, left;
  QList<Place> removed;
  for (const Calls& calls : std::as_const(steps)) {
    const bool mayBeElsewhere = hasEdited_;  // Places of one step don't touch each other.
    QStringList done, idle, failed;
    for (const Call& call : calls) {
      const auto now = mayBeElsewhere && !hasEnded_ ? co_await lookedUpAnew(call) : std::optional(call);
      const bool isRemoval = QLatin1StringView(call.tool).startsWith(u"delete_");
      const bool isGone = isRemoval && !now && std::ranges::any_of(call.parts, [&](const Call::Part& part) {
                            return std::ranges::any_of(
                                removed, [&](const Place& place) { return place.overlaps(part.place); });
                          });
      for (const Call::Part& part : call.parts)
        if (isRemoval) removed << part.place;
      if (isGone) continue;  // "Remove the ad, from ... to ..."
      if (hasEnded_ || !now) {
        hasEnded_ = true;
        left << displayNameOf(QString::fromLatin1(call.tool)).toLower();
        continue;
      }
      const auto [outcome, told] = co_await perform(*now);
      hasEnded_ = outcome == ToolOutcome::Ended;
      (hasEnded_ ? failed : outcome == ToolOutcome::Done ? done : idle) << told;
    }
    if (done.isEmpty() && failed.isEmpty()) done = idle.first(std::min<qsizetype>(1, idle.size()));
    done.removeDuplicates();
    if (const qsizetype more = done.size() - kMostTold; more > 0)
      done = done.first(kMostTold) << QStringLiteral("And the same in %1 more places.").arg(more);
    reply << done << failed;
  }
  left.removeDuplicates();
  if (!left.isEmpty())
    reply << QStringLiteral("I stopped there, and left out: %1.").arg(left.join(QStringLiteral(", ")));
  co_return reply.join(QStringLiteral("\n\n"));
}

Task<std::pair<ToolOutcome, QString>> Turn::perform(Call call) {
  if (!call.answer.isEmpty()) co_return std::pair(ToolOutcome::Done, call.answer);
  if (call.is("set_master_gain") && call.arguments.contains("target_lufs")) {
    const Json measured = co_await inquiry_.read(QStringLiteral("measure_loudness"), call.arguments);
    const auto gain = optionalDouble(measured, "gain_db");
    if (!gain) throw TurnEnded(QStringLiteral("There is only silence, so I can't set its loudness."));
    call.arguments = {{"gain_db", *gain}};
  }
  QString tool = QString::fromLatin1(call.tool);
  const bool isRead = isReadOnlyTool(tool);
  const auto back = co_await putsBack(call);
  const Json before = call.is("undo") ? co_await inquiry_.state() : Json();
  const Json arguments = call.argumentsAt(!hasEdited_ && engineTool(call.tool) != nullptr);
  ToolResult result = co_await inquiry_.call(tool, arguments, restsOnTime_ && !hasEdited_ && !isRead);
  hasEdited_ |= !isRead;
  const ToolOutcome outcome = outcomeOf(result);
  const bool isDone = outcome == ToolOutcome::Done;
  static const QStringList settling = {"accept_pending", "reject_pending", "undo", "redo"};
  const bool isDecision = isDone && settling.first(2).contains(tool) && !arguments.contains("group_id");
  if (isDecision) done_.changes.clear();
  if (isDone && back) remember(*back);
  if (isDone && call.is("undo")) co_await undoWhatWasApplied(before);
  isBehindDecision_ = isDone && call.is("accept_pending");
  stagedEdits_ = isDone && settling.contains(tool) ? 0 : stagedEdits_ + stagedEdits(result);
  const bool isOne = isDone && arguments.contains("group_id");  // Others may still wait.
  if (isOne) stagedEdits_ = qsizetype(numberOf(co_await inquiry_.state(), "pending_group_count"));
  if (isDone && call.is("find_text") &&
      numberOf(result.result, "total") == 0) {  // Something may be about it.
    Json lines = Json::array();
    for (const Place& place : co_await places_.about(textOf(arguments, "text"), textOf(arguments, "speaker")))
      lines.push_back({{"start_ms", place.startMs}, {"speaker", place.speaker}, {"text", place.text}});
    if (!lines.empty()) {
      tool = QStringLiteral("transcript_lines");
      result.result = {{"lines", lines}};
    }
  }
  if (isRead) rememberSpeaker(result.result);
  QString told = !isOne                      ? describe(tool, result, arguments)
                 : call.is("accept_pending") ? QStringLiteral("I applied that edit.")
                                             : QStringLiteral("I took that edit back.");
  if (isDone && numberOf(result.result, "skipped_pending") > 0)
    told += QStringLiteral(" Where edits wait for your review, I left all as it was.");
  if (isDone && !call.speaker.isEmpty())
    told.prepend(escapedForMarkdown(call.speaker) + QStringLiteral(": "));
  if (isDone && !call.remark.isEmpty()) told += u' ' + call.remark;
  co_return std::pair(outcome, told);
}
