/*
 * Carries one request through to its reply. run() gets a plan, from understood() or from what an
 * earlier run left over, and gives its steps to carryOut() in groups. That prepares the calls of a
 * whole group, with places found and questions asked, and then has perform() do them one by one. A
 * TurnEnded thrown on the way ends the turn with its text as the reply. done_ collects what the
 * next request can refer to, and request_ is brought up to date after each group that went
 * through, so that a turn can go on from there.
 */
#include "backend/assistant/turn.h"

#include <QScopeGuard>
#include <algorithm>
#include <cmath>
#include <ranges>

#include "backend/assistant/language/deeds.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/sentence_search.h"
#include "backend/assistant/tool_names.h"
#include "core/values/in_quotes.h"
#include "core/wire/engine_tools.h"

namespace {

/// What "it" means behind a request: the same words wherever they are then, or where they were.
Target nowCalled(const Target& target, const Place& place, bool isGone) {
  constexpr qsizetype kLongest = 500;  ///< Tools tell no more of a place's text.
  // A target stays as it was said if it means every place or has words of its own, and also where
  // the place's text is missing or may be cut short, as that couldn't be found again.
  const bool isFixed = target.isEvery || (target.kind == Target::Kind::Words && !target.text.isEmpty()) ||
                       place.text.isEmpty() || place.text.size() >= kLongest;
  if (isFixed && !isGone) return target;
  Target words = {.kind = Target::Kind::Words, .text = place.text, .isQuoted = true};
  // Deleted words are nowhere to be found, so the spot is kept as an empty span: words from 4200
  // to 4900 ms leave 4200 to 4200.
  if (isGone) words.startMs = words.endMs = qint64(place.startMs);
  return words;
}

/// What another version holds isn't known before it is open.
bool opensVersion(const Step& step) { return step.is("switch_composition") || step.is("create_composition"); }

/// "Undid the last edit." twice as "Undid the last edit, 2 times."
QStringList together(QStringList replies) {
  const QStringList all = replies;
  replies.removeDuplicates();
  for (QString& reply : replies)
    if (const auto count = all.count(reply); count > 1 && reply.endsWith(u'.'))
      reply = QStringLiteral("%1, %2 times.").arg(reply.chopped(1), QString::number(count));
  return replies;
}

/// “My tent had a whole in it” with "hole" for what is like it there. Else the new words alone
QString corrected(const QString& old, const QString& changed) {
  // Each letter of one word strikes out one of the other's, in whatever order. The words are alike
  // if the shared letters make up 30% of both lengths together: "whole" and "hole" share 4, and 40
  // is at least 3 * 9 = 27; "tent" and "hole" share 1, and 10 is less than 24.
  const auto isLike = [](QString one, const QString& other) {  // by their letters
    const qsizetype length = one.size();
    for (const QChar letter : other)
      if (const auto at = one.indexOf(letter, 0, Qt::CaseInsensitive); at >= 0) one.remove(at, 1);
    return 10 * (length - one.size()) >= 3 * (length + other.size());
  };
  QStringList words = old.split(u' ');
  const QStringList others = changed.split(u' ');
  if (words.size() < std::max<qsizetype>(3, 2 * others.size())) return changed;
  auto other = others.begin();
  // Takes the first run of neighbours that are alike word by word. Marks around a word stay, so
  // "whole," turns into "hole,". Without such a run nothing is replaced, and the comparison below
  // gives back the new words alone.
  for (QString& word : std::ranges::search(words, others, isLike)) word.replace(withoutMarks(word), *other++);
  const QString right = words.join(u' ');
  return right.compare(old, Qt::CaseInsensitive) == 0 ? changed : right;
}

/// The arguments of a replacement: the old text as it is said, and the new one written like it
Task<Json> asItFits(Inquiry& inquiry, Json arguments) {
  QString changed = textOf(arguments, "replacement_text");
  const QString wanted = textOf(arguments, "target_text");
  const QList<Place> places = co_await findPlaces(
      inquiry, {.kind = Target::Kind::Words, .text = wanted, .isQuoted = true, .isEvery = true});
  const auto written = [](const Place& place) { return withoutMarks(place.text); };
  const QString old = written(places.first());
  const auto count = std::ranges::count(places, wanted, written);
  if (wanted != wanted.toLower() && count > 0 && count < places.size() && !arguments.contains("occurrence")) {
    // The code "GEAR", and not "Gear Shift"
    if (count > 1)
      throw TurnEnded("That doesn't fit wherever it says " + quoted(old) +
                      ", so I changed nothing. Select the words.");
    // For "GEAR" in the places "gear", "GEAR" and "Gear" the index is 1, and the occurrence, which
    // counts from one, is 2.
    const auto one = std::ranges::find(places, wanted, written) - places.begin();
    arguments.update({{"occurrence", one + 1}, {"replace_all", false}});
    co_return arguments;
  }
  // "It's the club, not the “clap”", "fifty loaves, not “forty”": what stands beside it stays there.
  const auto areBeside = [&](const QString& words) {
    return std::ranges::any_of(
        places, [&](const Place& place) { return place.sentence.contains(words, Qt::CaseInsensitive); });
  };
  // Tries each split of the new text. For "the club" in place of "clap", where the sentence has
  // "the clap", "the" is dropped, or it would stand there twice. For "fifty loaves" in place of
  // "forty", where it has "forty loaves", the rest is dropped.
  for (qsizetype at = changed.indexOf(u' '); at > 0; at = changed.indexOf(u' ', at + 1)) {
    const QString first = changed.first(at), rest = changed.sliced(at + 1);
    if (areBeside(first + u' ' + old)) changed = rest;
    if (areBeside(old + u' ' + rest)) changed = first;
  }
  if (const QString right = corrected(old, changed); right != changed)
    changed = (co_await inquiry.ask({"What shall it say there?", {right, changed}})).text;
  const auto isCapital = [](const Place& place) { return !place.text.isEmpty() && place.text[0].isUpper(); };
  // A target typed in small letters says nothing about capitals, so the new text follows the
  // places: "Sourdoh" becomes "Sourdough" though "sourdough" was typed.
  if (wanted == wanted.toLower() && std::ranges::all_of(places, isCapital))
    changed = changed.left(1).toUpper() + changed.mid(1);
  if (std::ranges::count(places, changed, written) == places.size())  // "sourdoh -> sourdough"
    throw TurnEnded(QStringLiteral("It says %1 already, so I changed nothing.").arg(quoted(changed)));
  arguments.update({{"target_text", old}, {"replacement_text", changed}});
  co_return arguments;
}

}  // namespace

// ---- The course of a turn

Task<QString> Turn::run() {
  // Keeps this turn alive while the coroutine waits, even if its last owner lets go meanwhile. So
  // a Turn has to be held by a shared_ptr.
  const auto self = shared_from_this();
  const LastTurn before = request_.last;
  // It offers nothing until it has ended.
  done_ = {.reply = before.reply, .changes = before.changes, .undone = before.undone, .offersNothing = true};
  QStringList reply;
  Plan plan;
  try {
    plan = request_.rest ? *request_.rest : co_await understood();
    asked_ = request_.rest ? before.plan : plan;
    // Looks at all steps before the first is done, so that a tool that isn't offered doesn't leave
    // half a plan behind.
    for (const Step& step : std::as_const(plan.steps))
      if (!step.is("ask_for_feedback") && !editor_.offers(QString::fromLatin1(step.tool)))
        throw TurnEnded("I can't do that with this version of the application.");
    if (!request_.rest && plan.takenBack > 0) {
      way_ = Way::Back;
      reply << co_await carryOut(stepsBack(plan.takenBack), plan);
      if (hasEnded_) done_.changes = before.changes;
      way_ = Way::Onward;
      isNewChange_ = true;
    }
    // Puts the steps last undone in place of the redo. With [A] and [B, C] undone and the plan
    // [redo, D], the plan becomes B, C, D and [A] is left. With nothing undone the redo stays a
    // step of its own.
    if (plan.steps.value(0).is("redo") && !done_.undone.isEmpty()) {
      way_ = Way::Again;
      plan.steps = done_.undone.takeLast() + plan.steps.sliced(1);
    }
    while (!plan.steps.isEmpty() && !hasEnded_) {
      // A group ends with a step that opens a version: A, switch, B, C gives [A, switch] and [B,
      // C], as places for B can't be looked up sooner. What is left in the plan goes along as the
      // rest to go on with.
      QList<Step> next;
      while (!plan.steps.isEmpty() && (next.isEmpty() || !opensVersion(next.last())))
        next << plan.steps.takeFirst();
      reply << co_await carryOut(next, plan);
    }
  } catch (const TurnEnded& ended) {
    hasEnded_ = true;
    reply << ended.reply;
    if (ended.isThanks) {
      done_ = before;  // What was spoken of still holds.
      if (done_.reply.isEmpty()) done_.reply = ended.reply;
      co_return ended.reply;
    }
  }
  // Applies when the undo went through, as carryOut() has set the rest by then, but what should
  // follow it ended without a change. hasEnded_ is cleared because carryOut() would otherwise
  // perform nothing. If nothing was noted as undone, value(-1) gives no steps.
  if (plan.takenBack > 0 && request_.rest && !done_.hasChanged && hasEnded_) {
    reply = {reply.last()};  // What was taken back for it comes again.
    hasEnded_ = false;
    co_await carryOut(done_.undone.value(done_.undone.size() - 1), {});
    done_ = before;
  }
  // done_ gets the reply without the note about waiting edits that is added below.
  done_.reply = reply.join("\n\n");
  done_.offersNothing = false;
  if (stagedEdits_ > 0) reply << waitsForReview(stagedEdits_);
  co_return reply.join("\n\n");
}

// Turns the text into a plan, with questions where it is unclear. What is said in the recording is
// fetched only if a first reading fails.
Task<Plan> Turn::understood() {
  constexpr int kMostQuestions = 6;
  KnownRecording recording = co_await inquiry_.recording();
  Understanding meant = understand(request_.text, recording);
  if (!isUnderstood(meant)) {  // What is said there needs no quotation marks.
    recording.said = co_await inquiry_.said();
    meant = understand(request_.text, recording);
  }
  for (int asked = 0; asked < kMostQuestions; ++asked) {
    if (const auto* const plan = std::get_if<Plan>(&meant)) co_return *plan;
    if (const auto* const refusal = std::get_if<Refusal>(&meant)) {
      const QString unclear = "I didn't understand that, so I changed nothing.";
      throw TurnEnded(refusal->reason.isEmpty() ? unclear : refusal->reason, refusal->isThanks);
    }
    const auto question = std::get<Question>(meant);
    const QList<Offer> offers = co_await offersOf(question.options);
    AskedQuestion shown = {question.prompt, {}, question.completed != nullptr};
    for (const Offer& offer : offers) shown.options << offer.label;
    if (shown.options.size() == 1 && !shown.takesText) break;  // "None of these"
    const Answer answer = co_await inquiry_.ask(shown);
    const Offer chosen = offers.value(answer.option);
    if (!chosen.question.isEmpty()) request_.answers[chosen.question] = chosen.answer;
    // An option below 0 means that text was typed. `chosen` is then an empty Offer, whose `meant`
    // must not be followed.
    meant = answer.option >= 0 ? *chosen.meant : completed(question, answer.text);
  }
  throw TurnEnded("I still don't know what to do, so I changed nothing.");
}

// Tries out each option that is a plan, and leaves out those that can't be done. If trying one
// raises a question with few answers, each answer becomes a button of its own, so that one choice
// settles both.
Task<QList<Turn::Offer>> Turn::offersOf(QList<Question::Option> options) {
  constexpr qsizetype kMost = 10;  ///< So many buttons have a letter.
  QList<Offer> offers;
  std::optional<TurnEnded> reason;  ///< why the first one can't be done
  for (const auto& [doing, meant] : std::as_const(options)) {
    const auto* const plan = std::get_if<Plan>(meant.get());
    AskedQuestion next;
    try {
      if (plan) next = co_await questionOf(*plan);
    } catch (const TurnEnded& ended) {
      if (!reason) reason = ended;
      continue;
    }
    // With 8 offers and 3 answers there would be 11 buttons, so the option gets a single one and
    // its question comes later.
    const bool isCut = plan && plan->steps.value(0).is("delete_sentences"),
               isOpen = next.takesText || offers.size() + next.options.size() > kMost;
    QList<Offer> shown;
    for (int i = 0; i < next.options.size() && !isOpen; ++i) {
      const QString &answer = next.options[i], passage = isCut ? answer.section("  ", 1) : QString(),
                    label = passage.isEmpty() ? doing + ": " + answer : "Delete " + inQuotes(passage);
      if (answer != kNoneOfThem) shown << Offer{{label, meant}, next.key(), {i, answer}};
    }
    if (shown.isEmpty()) shown << Offer{{doing, meant}};
    for (const Offer& one : std::as_const(shown))
      if (std::ranges::count(offers, one.label, &Offer::label) == 0) offers << one;
  }
  if (offers.size() == 1 && reason) throw TurnEnded(*reason);  // "None of these"
  co_return offers;
}

// Prepares the plan without performing it, to learn its first question. While isTrying is set, a
// question comes as an exception. An empty result means that nothing needs to be asked.
Task<AskedQuestion> Turn::questionOf(Plan plan) {
  AskedQuestion question;
  inquiry_.isTrying = true;
  // Runs on each way out, a TurnEnded included. Names and levels noted on trial would otherwise
  // count in the real preparation.
  const auto forget = qScopeGuard([this] {
    inquiry_.isTrying = false;
    inquiry_.renamed.clear();
    levels_.clear();
  });
  try {
    for (const Step& step : std::as_const(plan.steps))
      for (const Call& call : co_await prepare(step))
        if (step.is("delete_sentences") && call.found.size() == 1)  // That is clear, and shown.
          question.options = {"  " + endsOf(call.found[0].second.text)};
  } catch (const AskedQuestion& asked) {
    question = asked;
  }
  co_return question;
}

// Prepares each step before performing the first, so that a question or a refusal about the third
// step comes while nothing of the group is done.
Task<QString> Turn::carryOut(QList<Step> steps, Plan rest) {
  QList<Calls> all;
  restsOnTime_ = false;
  for (const Step& step : std::as_const(steps)) {
    all << co_await prepare(step);
    for (const Step::Place& place : step.places) restsOnTime_ |= place.target.restsOnTime();
  }
  co_await confirmCuts(all);
  done_.plan = asked_;  // Nobody goes on from what wasn't done.
  QStringList reply;
  QList<Json> deeds;                     ///< what was done, whoever it was done to
  QList<std::pair<Json, QString>> idle;  ///< why there was nothing to do
  bool hasLeft = false;
  for (qsizetype i = 0; i < all.size(); ++i) {
    // Holds the step's arguments and not the call's, so calls for several speakers share a deed.
    // If one of them had an effect, the reason why another had none isn't told.
    const Json deed = {std::string(steps[i].tool), steps[i].arguments};
    const bool mayBeElsewhere = hasEdited_;  // Places of one step don't touch each other.
    for (const Call& call : std::as_const(all[i])) {
      // After an end the loop goes on without performing, to see whether something was left. A
      // place that isn't found again gives nullopt too, and ends the turn.
      const auto done = hasEnded_ ? std::nullopt : co_await perform(call, mayBeElsewhere);
      hasLeft |= !done;
      hasEnded_ = !done || done->first == ToolOutcome::Ended;
      if (done && done->first == ToolOutcome::NothingToDo)
        idle << std::pair(deed, done->second);
      else if (done)
        deeds << deed, reply << done->second;
    }
  }
  for (const auto& [deed, reason] : std::as_const(idle))
    if (!deeds.contains(deed) && !reply.contains(reason)) reply << reason;
  reply = together(reply);
  if (hasLeft) reply << "I stopped there, and left out the rest.";
  if (!hasEnded_) {
    request_.last = done_;
    request_.rest = rest;
  }
  co_return reply.join("\n\n");
}

// Asks before a cut of more than 30 s, or one that silences somebody with more than one sentence.
// How much keep_only and delete_speaker cut can't be read off their places, so they get the full
// count at once; other cuts are let through if they name 5 s or less.
Task<> Turn::confirmCuts(QList<Calls> steps) {
  constexpr double kMuch = 30'000, kLittle = 5'000;  ///< ms
  const double length = 1000 * numberOf(co_await inquiry_.state(), "duration_seconds");
  Calls cuts;
  double named = 0, cut = 0;
  for (const Call& call : steps | std::views::join) {
    const bool isUnknown = call.is("keep_only") || call.is("delete_speaker");
    if (!isUnknown && !call.is("delete_between") && !call.is("delete_sentences")) continue;
    cuts << call;
    if (isUnknown) named = kMuch;
    for (const auto& [argument, place] : call.found) named += place.endMs - place.startMs;
  }
  if (named <= kLittle) co_return;
  QMap<QString, int> all, left;  ///< sentences by speaker
  const QList<Place> lines = co_await inquiry_.sentences();
  for (qsizetype i = 0; i < lines.size(); ++i) {  // Each with the pause behind it
    const QString& speaker = lines[i].speaker;
    const double begin = i > 0 ? lines[i].startMs : 0,
                 end = i + 1 < lines.size() ? lines[i + 1].startMs : length;
    double gone = 0;
    for (const Call& call : std::as_const(cuts)) {
      // A call without places takes the whole sentence. Otherwise the overlap counts: a place from
      // 13 to 20 s covers 1 s of a sentence from 10 to 14 s, and with keep_only the other 3 s are
      // what goes.
      double there = call.found.isEmpty() ? end - begin : 0;
      for (const auto& [argument, place] : call.found)
        there += std::max(0.0, std::min(end, place.endMs) - std::max(begin, place.startMs));
      if (call.is("keep_only")) there = end - begin - there;
      if (!call.is("delete_speaker") || speaker == textOf(call.who, "display_name"))
        gone = std::max(gone, there);
    }
    cut += gone;
    ++all[speaker];
    // `gone` is the largest share of one call, not the sum, so that cuts over the same stretch
    // don't count twice. A sentence counts as left if less than half of it goes: losing 1.9 of 4 s
    // leaves it, losing 2 s doesn't.
    left[speaker] += 2 * gone < end - begin;
  }
  QStringList silent;  ///< who says nothing any more
  for (const auto& [speaker, count] : all.asKeyValueRange())
    if (count > 1 && left[speaker] == 0) silent << speaker;
  if (cut <= kMuch && silent.isEmpty()) co_return;
  const QString seconds = QStringLiteral("%1 s").arg(std::lround(cut / 1000));
  QString prompt = "That cuts " + seconds;
  if (!silent.isEmpty())
    prompt +=
        QStringLiteral(", with all that %1 %2").arg(silent.join(" and "), silent.size() > 1 ? "say" : "says");
  co_await inquiry_.confirm(prompt + ". Shall I?", "Cut " + seconds);
}

// ---- A step and its places

Task<Turn::Calls> Turn::prepare(Step step) {
  // Turns a step into calls that can be performed: names become ids, places are found, and
  // speakers and places get calls of their own.
  const bool isRead = step.isRead(), isEdit = !leavesRecording(step.tool);
  Call call = {step};
  if (step.composition) {
    const Json version = co_await inquiry_.compositionCalled(*step.composition);
    const QString name = inQuotes(textOf(version, "name"));
    if (step.deletes())
      co_await inquiry_.confirm(
          QStringLiteral("Delete the composition %1? Its edits are gone then.").arg(name), "Delete " + name);
    call.arguments["commit_id"] = version.at("commit_id");
  }
  if (step.is("duplicate_composition") && !step.arguments.contains("name"))  // As the window names a copy
    call.arguments["name"] = textOf(co_await inquiry_.compositionCalled({}), "name") + " (Copy)";
  if (step.arguments.contains("target_text")) call.arguments = co_await asItFits(inquiry_, step.arguments);
  Calls calls = {call};
  if (step.speaker || step.is("set_speaker_gain")) {  // Everybody's where nobody is named
    const QList<Json> speakers = step.speaker ? QList<Json>{co_await inquiry_.speakerCalled(*step.speaker)}
                                              : co_await inquiry_.speakers();
    calls.clear();
    for (const Json& speaker : speakers) {
      call.who = speaker;
      call.arguments[step.is("rename_speaker")       ? "old_speaker_name"
                     : step.tool.starts_with("set_") ? "speaker_name"
                                                     : "speaker"] = speaker.at("embedding_id");
      calls << call;
    }
    // The next steps of the group are prepared before this one is done, and may use the new name
    // already.
    if (step.is("rename_speaker")) inquiry_.renamed[textOf(step.arguments, "new_speaker")] = speakers.first();
  }
  if ((step.is("accept_pending") || step.is("reject_pending")) && !call.arguments.empty())
    co_return co_await decisions(call);
  for (const Step::Place& place : std::as_const(step.places)) {
    const PlaceUse use = {.harm = isRead                   ? PlaceUse::Harm::None
                                  : step.is("go_to_words") ? PlaceUse::Harm::Little
                                                           : PlaceUse::Harm::Full,
                          .argument = QString::fromLatin1(place.argument)};
    const QList<Place> found = co_await findPlaces(inquiry_, place.target, use);
    if (asked_.about.part == place.target && found.size() == 1)
      asked_.about.part = nowCalled(place.target, found.first(), step.deletes());
    // Pairs each call with each place. Two speakers and three places give 6 calls, or 2 calls with
    // three places each if the argument takes many. Without removeLast() the second call would
    // keep the first one's place.
    Calls each;
    for (Call one : std::as_const(calls))
      for (const Place& part : found) {
        one.found << std::pair(place.argument, part);
        if (!place.takesMany() || &part == &found.last()) each << one;
        if (!place.takesMany()) one.found.removeLast();
      }
    calls = each;
  }
  // From the last to the first, unless the next one shall stand behind the one before
  if (isEdit && (step.places.isEmpty() || step.places.last().argument != "before"))
    std::ranges::reverse(calls);
  if (!isEdit && !isRead) calls = calls.first(1);
  for (Call& one : calls) {
    if (one.arguments.contains("replacement_text") && !one.arguments.contains("target_text"))
      one.arguments["target_text"] = one.found.value(0).second.text;
    if (step.level != Level::None) one = co_await withLevel(one);
    if (step.side != 0) one.arguments = co_await ofOnePiece(one.arguments, step.side);
  }
  co_return calls;
}

// Narrows the waiting edits down to those meant, by group id, by words or by place, and gives one
// call for each. If none is left the turn ends, rather than decide about all of them.
Task<Turn::Calls> Turn::decisions(Call call) {
  constexpr qsizetype kMostOptions = 5;
  const QString about = textOf(call.arguments, "about");
  const Json* const ids = optionalArray(call.arguments, "edits");
  const auto textIn = [](const Json& edit) { return textOf(edit, "deleted_text"); };
  QList<Json> edits = listIn(co_await inquiry_.state(), "pending_groups");
  edits.removeIf([&](const Json& edit) {
    if (ids) return std::ranges::find(*ids, edit.value("group_id", Json())) == ids->end();
    if (!about.isEmpty()) return sentencesAbout(about, false, {textIn(edit)}, {0}).places.isEmpty();
    // What a replacement took comes back with its own words only.
    return call.arguments.contains("about") && (textIn(edit).isEmpty() || numberOf(edit, "insert_count") > 0);
  });
  if (const int place = int(numberOf(call.arguments, "place")); place != 0) edits = chosenOf(edits, place);
  if (edits.isEmpty())
    throw TurnEnded(
        "I don't know which edit you mean, so I changed nothing. Please choose it in the transcript.");
  // Edits with the same text are decided together: two cuts of "um" raise no question.
  const auto isOther = [&](const Json& edit) { return textIn(edit) != textIn(edits[0]); };
  if (!about.isEmpty() && std::ranges::any_of(edits, isOther)) {
    AskedQuestion which = {"Which one do you mean?"};
    for (const Json& edit : edits.first(std::min(edits.size(), kMostOptions)))
      which.options << inQuotes(endsOf(textIn(edit)));
    edits = {edits[(co_await inquiry_.ask(which)).option]};
  }
  Calls calls;
  for (const Json& edit : std::as_const(edits)) {
    // The group id replaces the other arguments. perform() tells by it that a single edit is
    // decided.
    call.arguments = {{"group_id", edit.value("group_id", Json())}};
    calls << call;
  }
  co_return calls;
}

// ---- What is done

Task<std::optional<Turn::Outcome>> Turn::perform(Call call, bool elsewhere) {
  Json& arguments = call.arguments;
  for (const auto& [name, place] : std::as_const(call.found)) {
    const auto now = elsewhere ? co_await foundAgain(inquiry_, place) : std::optional(place);
    if (!now) co_return std::nullopt;
    // Before the first edit times are just as they were meant.
    const Json target = hasEdited_ || !engineTool(call.tool) ? now->units : now->target;
    // The argument's name decides its shape: one that ends in s gets a list, others a single
    // place.
    if (name.ends_with('s'))
      arguments[name].push_back(target);
    else
      arguments[name] = target;
  }
  const auto peak = optionalDouble(arguments, "peak_db");
  if (call.is("set_master_gain") && !arguments.contains("gain_db")) {
    // A peak goal is measured as if it were a loudness, then corrected by how far the peak lies
    // above the loudness. With a goal of -1, a loudness of -20 and a peak of -5, a gain of 19 less
    // 15 leaves 4, which lifts the peak to -1.
    const Json goal = {{"target_lufs", peak ? *peak : numberOf(arguments, "target_lufs")}},
               measured = co_await inquiry_.read("measure_loudness", goal);
    const auto gain = optionalDouble(measured, "gain_db");
    if (!gain) throw TurnEnded("There is only silence, so I can't set its loudness.");
    const double above = numberOf(measured, "true_peak_db") - numberOf(measured, "integrated_lufs");
    arguments = {{"gain_db", *gain - (peak ? above : 0)}};
  }
  QString tool = QString::fromLatin1(call.tool);
  const bool isRead = isReadOnlyTool(tool), isOne = arguments.contains("group_id");  // Others may wait.
  const Json before = isRead ? Json() : co_await inquiry_.state();
  ToolResult result = co_await inquiry_.call(tool, arguments, restsOnTime_ && !hasEdited_ && !isRead);
  // Set whatever came of the call, so places are looked for again even after one that failed.
  hasEdited_ |= !isRead;
  const ToolOutcome outcome = outcomeOf(result);
  stagedEdits_ += stagedEdits(result);
  if (outcome != ToolOutcome::Done) co_return Outcome(outcome, describe(tool, result));
  if (!isRead) co_await remember(call, before, result.result);
  // run() tells how many edits wait. After a decision about all of them, an undo or a redo, that
  // count no longer holds.
  if (!isOne && (tool.endsWith(u"_pending") || call.is("undo") || call.is("redo"))) stagedEdits_ = 0;
  if (call.is("find_text") && numberOf(result.result, "total") == 0) {  // Something may be about it.
    // The words themselves weren't found, so sentences about them are looked for, and told like
    // lines of the transcript. If there are none and no speaker was named, the empty result of
    // find_text is told.
    Target about = sentenceAbout(textOf(arguments, "text"));
    about.speaker = textOf(arguments, "speaker");
    about.isEvery = true;
    Json lines = Json::array();
    try {
      for (const Place& place : co_await findPlaces(inquiry_, about, {.harm = PlaceUse::Harm::None}))
        lines.push_back({{"start_ms", place.startMs}, {"speaker", place.speaker}, {"text", place.text}});
    } catch (const TurnEnded&) {  // Nothing is.
    }
    if (lines.empty() && !about.speaker.isEmpty())
      co_return Outcome(outcome, "That speaker doesn't say that.");
    if (!lines.empty()) tool = "transcript_lines", result.result = {{"lines", lines}};
  }
  QString told = !isOne                      ? describe(tool, result)
                 : call.is("accept_pending") ? "I applied that edit."
                                             : "I took that edit back.";
  if (numberOf(result.result, "skipped_pending") > 0)
    told += " Where edits wait for your review, I left all as it was.";
  if (call.is("set_speaker_gain")) told.prepend(escapedForMarkdown(textOf(call.who, "display_name")) + ": ");
  if (!call.remark.isEmpty()) told = isRead ? call.remark + "\n\n" + told : told + u' ' + call.remark;
  co_return Outcome(outcome, told);
}
