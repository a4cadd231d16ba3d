#include "backend/assistant/turn.h"

#include <QRegularExpression>
#include <algorithm>
#include <cmath>

#include "backend/assistant/language/conversation/decisions.h"
#include "backend/assistant/language/requests/controls.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/language/words/words.h"
#include "backend/assistant/language/words/written_forms.h"
#include "backend/assistant/replies.h"
#include "backend/assistant/tool_names.h"
#include "core/values/in_quotes.h"
#include "core/wire/engine_tools.h"
#include "core/wire/speaker_names.h"

namespace {

constexpr int kMostQuestions = 6;

/// The texts without quotation marks that a plan rests on. One word may well be looked for in vain.
QStringList spokenTexts(const Plan& plan) {
  QStringList texts;
  const auto add = [&](const auto& add, const Target& target, bool isSearched) -> void {
    if (target.kind == Target::Kind::Text && !target.isQuoted && !target.isTopic && !target.text.isEmpty() &&
        (!isSearched || target.text.contains(u' ')))
      texts << target.text;
    for (const Target& end : target.ends) add(add, end, isSearched);
    for (const Target& place : target.near + target.spared) add(add, place, isSearched);
  };
  for (const Step& step : plan.steps) {
    texts << step.spoken;
    const bool isSearched = isReadOnlyTool(QString::fromLatin1(step.tool));
    for (const Step::Place& place : step.places) add(add, place.target, isSearched);
  }
  return texts;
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

/// Which one of so many a typed text means: "the second one please", "the first, no, the last".
std::optional<int> placeIn(const Words& words, int count, bool mayCount) {
  constexpr SmallWords correcting = "no nope wait sorry actually mean meant rather",
                       small = "the one ones option number i just only please thanks that it's take want ok";
  std::optional<int> place;
  bool isCorrected = false, isDenied = false;
  for (int at = 0; at < words.size();) {
    const auto number = mayCount && !words[at].is("one") ? numberAt(words, at) : std::nullopt;
    const auto order = number ? number : ordinalAt(words, at);
    if (!order) {
      isCorrected |= isOneOf(words[at], correcting);
      isDenied |= words[at].is("not");
      if (words[at].kind != Word::Kind::Break && !isOneOf(words[at], correcting) && !words[at].is("not") &&
          !isOneOf(words[at], small))
        return std::nullopt;
      ++at;
      continue;
    }
    if (!isDenied && place && !isCorrected) return std::nullopt;  // "1, 2"
    if (!isDenied) place = int(order->value) + (order->value < 0 ? count : -1);
    isCorrected = isDenied = false;
    at += order->length;
  }
  return place && *place >= 0 && *place < count ? place : std::nullopt;
}

}  // namespace

bool meansAll(const QString& text) {
  const Words words = wordsOf(text);
  return hasAny(words, "all both every each everything") && words.size() <= 5 &&
         std::ranges::all_of(words, [](const Word& word) {
           return isOneOf(word,
                          "all both every each everything of them those these the one please two three");
         });
}

bool declines(const QString& text) {
  // They leave the question, too, and say nothing of edits that wait.
  static const QStringList leaving = {"no thank you", "cancel", "cancel that", "stop",
                                      "never mind",   "nvm",    "nevermind",   "nothing"};
  return (decisionIn(text) == false && !discardsEdits(text)) || leaving.contains(plainText(text)) ||
         isUndecided(text);
}

std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question) {
  const QString said = plainText(text);
  const auto count = int(question.options.size());
  const auto option = [&](int place) {
    return place >= 0 && place < count ? std::optional(Answer{place, {}}) : std::nullopt;
  };
  if (meansAll(text)) return option(int(question.options.indexOf(QLatin1String(kAllOfThem))));
  QList<int> begun;
  for (int i = 0; i < count; ++i) {
    const QString label = plainText(question.options[i]);
    if (label == said) return option(i);
    if (label.section(u' ', 0, 0) == said.section(u' ', 0, 0)) begun << i;
  }
  const Words words = wordsOf(text);
  const int places = count - int(question.options.contains(QLatin1String(kAllOfThem)));
  if (const auto place = placeIn(words, places, !question.takesText && begun.isEmpty()))
    return option(*place);
  const int letter = int(words.size()) - 1;  // "option b"
  if (count > 0 && letter >= 0 && words[letter].key.size() == 1 && words[letter].key[0] >= u'a' &&
      words[letter].key[0] <= u'j' &&
      std::all_of(words.begin(), words.begin() + letter,
                  [](const Word& word) { return isOneOf(word, "the option number"); }))
    return option(words[letter].key[0].unicode() - u'a');
  // "Delete it" for "Delete “Teaser”", and "yes" for the first of two. "Delete breaths" is something else.
  static const QStringList whole = {"it", "that", "this", "them"};
  const bool isShort = words.size() == 1 || (words.size() == 2 && whole.contains(words[1].key));
  if (isShort && begun.size() == 1) return option(begun.first());
  // They answer "Shall I?", and not "which one?".
  const bool isOfDoing = count == 2 && (question.options[1].startsWith(QStringLiteral("No")) ||
                                        question.options[1].startsWith(QStringLiteral("Keep")));
  if (isOfDoing && (decisionIn(text) == true || said == u"ok" || said == u"okay")) return option(0);
  if (isOfDoing && declines(text)) return option(1);
  return std::nullopt;
}

std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question) {
  if (const auto choice = choiceIn(text, question)) return choice;
  if (declines(text) || discardsEdits(text) || (meansAll(text) && !question.takesText)) return std::nullopt;
  const QString said = plainText(text);
  QList<int> named;
  for (int i = 0; i < int(question.options.size()); ++i)
    if (said.size() > 1 && (u' ' + plainText(question.options[i]) + u' ').contains(u' ' + said + u' '))
      named << i;
  if (named.size() == 1) return Answer{named.first(), {}};
  static const QRegularExpression kManner(
      QStringLiteral("^\\s*([Cc]all (him|her|it|them|that|this)|([Hh]is|[Hh]er|[Ii]ts|[Tt]he) name "
                     "is|[Ii]t's(?= [A-Z]))\\s+"));
  if (question.takesText && !said.isEmpty()) return Answer{-1, QString(text).remove(kManner).trimmed()};
  return std::nullopt;
}

// ---- The course of a turn

Task<QString> Turn::run() {
  const auto self = shared_from_this();
  done_ = request_.last;
  done_.hasChanged = done_.offersNothing = false;
  QStringList reply;
  bool isInstead = false, hasFailed = false;
  try {
    const Plan plan = co_await understood();
    isInstead = plan.isInstead;
    for (const Step& step : plan.steps)
      if (const QString tool = QString::fromLatin1(step.tool);
          tool != u"ask_for_feedback" && !editor_.offers(tool))
        throw Ended(QStringLiteral("I can't do that with this version of the application."));
    rememberPlan(plan);
    // What follows an undo is looked up in what is there then.
    const auto isUndo = [](const Step& step) {
      return step.takesBack || std::string_view(step.tool) == "undo" || std::string_view(step.tool) == "redo";
    };
    while (request_.done < plan.steps.size() && !hasEnded_) {
      const auto begin = plan.steps.begin() + request_.done;
      auto end = std::find_if_not(begin, plan.steps.end(), isUndo);
      if (end == begin) end = std::find_if(begin, plan.steps.end(), isUndo);
      reply << co_await carryOut({begin, end});
      request_.done = end - plan.steps.begin();
    }
  } catch (const Ended& ended) {
    hasFailed = true;
    reply << ended.reply;
  }
  if ((hasFailed || (hasEnded_ && !done_.hasChanged)) && isInstead && !done_.undone.isEmpty()) {
    reply = {reply.last()};
    co_await carryOut(done_.undone);
    done_ = request_.last;
    stagedEdits_ = qsizetype(numberOf(co_await editorState(), "pending_group_count"));
  }
  done_.reply = reply.join(QStringLiteral("\n\n"));
  if (stagedEdits_ > 0) reply << waitsForReview(stagedEdits_);
  co_return reply.join(QStringLiteral("\n\n"));
}

Task<QString> Turn::carryOut(QList<Step> steps) {
  QList<Call> calls;
  QStringList idle;  // whoever says nothing of the kind; empty for nobody
  bool isFirst = true;
  for (const Step& step : steps) {
    const qsizetype answered = answered_;
    QList<Call> prepared = co_await prepareAll(step, isFirst);
    for (Call& call : prepared) {
      call.step = &step - steps.constData();
      call.answered = answered;
    }
    if (prepared.isEmpty()) idle << step.speaker.value_or(QString());
    prepared.removeIf([&](const Call& call) {  // "Cut all after “scale”, I don't need the goodbye"
      return std::ranges::any_of(calls, [&](const Call& other) { return call.isWithin(other); });
    });
    calls << prepared;
    isFirst &= calls.isEmpty() || isReadOnlyTool(calls.last().tool);
  }
  if (calls.isEmpty()) throw Ended(QStringLiteral("There is nothing of that kind, so I changed nothing."));
  QString reply = co_await perform(co_await withoutIdleSwitches(calls), steps);
  for (const QString& speaker : idle)
    reply += speaker.isEmpty()
                 ? QStringLiteral("\n\nI found nothing else of that kind.")
                 : QStringLiteral("\n\nI found nothing of that kind of %1.").arg(escapedForMarkdown(speaker));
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
    if (answer.option >= 0 && question.options[answer.option].request.isEmpty())
      throw Ended(QStringLiteral("I changed nothing."));
    text = answer.option >= 0 ? question.options[answer.option].request
                              : QString(question.completion).replace(kBlank, answer.text);
  }
  throw Ended(QStringLiteral("I still don't know what to do, so I changed nothing."));
}

Task<Understanding> Turn::meaningOf(QString text) {
  constexpr int kMostReadings = 8;
  const LastTurn& last = request_.last;
  recording_.hasSelection = hasSelection();
  const bool isOfVersion =
      !last.steps.isEmpty() &&
      (last.steps.last().composition || std::string_view(last.steps.last().tool) == "list_compositions");
  const Words words = wordsOf(text);
  const bool mayName =  // "Teaser is now Promo"
      words.size() > 1 && std::any_of(words.begin() + 1, words.end(), [](const Word& word) {
        return word.initial().isUpper() && !word.key.startsWith(u'i');
      });
  if (!isSelfContained(text) || !last.subject.speaker.isEmpty() || isOfVersion || mayName)
    co_await learnNames();
  if (editor_.offers(QStringLiteral("get_editor_state")))
    recording_.waitingEdits = int(numberOf(co_await editorState(), "pending_group_count"));
  if (asksWhatWasDone(text) && !last.reply.isEmpty()) {
    const double waiting = numberOf(co_await editorState(), "pending_group_count");
    throw Ended(waiting > 0 ? last.reply + QStringLiteral("\n\n") + waitsForReview(qsizetype(waiting))
                            : last.reply);
  }
  co_await learnSpelling(text);
  QString unsaid;             // the text that the first reading rests on
  std::optional<Plan> first;  // that reading
  for (int i = 0; i < kMostReadings; ++i) {
    const Understanding meaning = understandBehind(text, last, recording_);
    const Plan* const plan = std::get_if<Plan>(&meaning);
    // What is only looked up, or hardly understood, without the words that nobody says
    const auto isLook = [](const Step& step) { return isReadOnlyTool(QString::fromLatin1(step.tool)); };
    const bool isLess = plan ? std::ranges::all_of(plan->steps, isLook) : !isUnderstood(meaning);
    if (first && isLess && !std::ranges::all_of(first->steps, isLook))
      if (const auto described = co_await asDescribed(*first, unsaid)) co_return withRemembered(*described);
    if (plan == nullptr) {
      if (!isUnderstood(meaning) && !unsaid.isEmpty()) break;
      co_return meaning;
    }
    if (plan->steps.first().takesBack) co_return meaning;  // What is said then isn't known yet.
    for (const Step& step : plan->steps)
      if (!step.wantedBack.isEmpty() && (co_await unsaidOf({step.wantedBack})).isEmpty())
        throw Ended(QStringLiteral("%1 is still in the recording, so I changed nothing.")
                        .arg(quoted(step.wantedBack)));
    const bool namesOne =
        std::ranges::any_of(plan->steps, [](const Step& step) { return step.speaker || step.composition; });
    if (namesOne && recording_.speakers.isEmpty()) {  // "Go to the start and play" is about no version.
      co_await learnNames();
      if (!recording_.speakers.isEmpty()) continue;
    }
    const QStringList texts = spokenTexts(*plan), missing = co_await unsaidOf(texts);
    for (const Step& step : plan->steps)
      if (missing.isEmpty() && step.isOfContrast) {
        const QString changed = textOf(step.arguments, "replacement_text"),
                      old = textOf(step.arguments, "target_text");
        if (!(co_await unsaidOf({changed})).isEmpty()) continue;
        if (plan->steps.size() > 1) co_return Refusal{};
        co_return whether(QStringLiteral("Shall I change “%1” to “%2”?").arg(old, changed),
                          QStringLiteral("change \"%1\" to \"%2\"").arg(old, changed));
      }
    if (missing.isEmpty()) co_return withRemembered(*plan);
    bool isRighted = false;
    for (const QString& wrong : texts)
      if (const QString right =
              missing.contains(plainText(wrong)) ? co_await rightSpelling(wrong) : QString();
          !right.isEmpty() && text.contains(wrong)) {
        text.replace(wrong, right);
        isRighted = true;
      }
    for (const QString& wrong : texts)  // "Twenty nineteen", where "2019" stands
      if (const QString year = withYears(wrong);
          missing.contains(plainText(wrong)) && year != wrong && (co_await unsaidOf({year})).isEmpty()) {
        text = withYears(text);
        isRighted = true;
      }
    if (isRighted) continue;
    if (unsaid.isEmpty()) {
      unsaid = *std::ranges::find_if(texts,
                                     [&](const QString& text) { return missing.contains(plainText(text)); });
      first = *plan;
    }
    const qsizetype known = recording_.unsaid.size();
    recording_.unsaid += QSet<QString>(missing.begin(), missing.end());
    if (recording_.unsaid.size() == known) break;  // It stands in quotation marks: there is no other reading.
  }
  const bool isPlace = first && std::ranges::any_of(first->steps, [&](const Step& step) {
                         return std::ranges::any_of(step.places, [&](const Step::Place& place) {
                           return place.target.kind == Target::Kind::Text && place.target.text == unsaid;
                         });
                       });
  if (isPlace && co_await lineLike(unsaid)) co_return withRemembered(*first);
  if (isPlace)
    if (const auto described = co_await asDescribed(*first, unsaid)) co_return withRemembered(*described);
  throw Ended(QStringLiteral("%1 isn't said in the recording, so I changed nothing.").arg(quoted(unsaid)));
}

/// Of whom and what a request may speak.
Task<> Turn::learnNames() {
  if (!recording_.speakers.isEmpty() || !editor_.offers(QStringLiteral("get_editor_state"))) co_return;
  for (const Json& speaker : co_await speakers()) recording_.speakers << textOf(speaker, "display_name");
  const Json state = co_await editorState();
  if (const Json* const compositions = optionalArray(state, "compositions"))
    for (const Json& composition : *compositions) recording_.compositions << textOf(composition, "name");
}

Task<> Turn::learnSpelling(QString text) {
  Json targets = Json::array();
  QStringList doubtful;
  for (const Word& word : meantWords(text, recording_.ownWords())) {
    if (!word.isGuessed && word.rivals.isEmpty()) continue;
    doubtful << word.text.toLower();
    targets.push_back({{"text", word.text}, {"occurrence", 1}});
  }
  if (doubtful.isEmpty() || !editor_.offers(QStringLiteral("resolve_targets"))) co_return;
  const Json found = co_await read(QStringLiteral("resolve_targets"), {{"targets", targets}});
  const Json* const places = optionalArray(found, "targets");
  for (qsizetype i = 0; places && i < std::min(doubtful.size(), qsizetype(places->size())); ++i)
    if (optionalBool((*places)[size_t(i)], "ok") == true) recording_.said << doubtful[i];
}

Task<QString> Turn::rightSpelling(QString text) {
  if (!mayBeMisspelled(text)) co_return {};
  QSet<QString> said;
  for (const Json& line : co_await allLines())
    for (const QString& word : plainText(textOf(line, "text")).split(u' ')) said << word;
  co_return asSaid(text, said);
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

Task<QList<Turn::Call>> Turn::prepareAll(Step step, bool isFirst) {
  mayMeanAll_ = false;
  if (step.isForEachSpeaker) co_return co_await prepareForEachSpeaker(step);
  if (step.isSwap) co_return co_await prepareSwap(step.places.first().target);
  if (step.isOpening) co_return co_await prepareOpening(step);
  if (isTool(step, {"delete_sentences", "delete_between"}) && step.places.size() == 1 &&
      std::ranges::any_of(step.places[0].target.spared, &Target::isOfWords))
    co_return co_await prepareAroundWords(step);
  for (qsizetype place = 0; place < step.places.size(); ++place)
    if (step.places[place].target.kind == Target::Kind::Several && !step.places[place].takesMany())
      co_return co_await prepareForEachPart(step, place, isFirst);
  if (std::string_view(step.tool) == "find_text" && step.orAbout && step.anyOf.isEmpty())
    co_await findAbout(step);
  if (std::string_view(step.tool) == "transcript_lines" && !step.places.isEmpty() &&
      step.places[0].target.isTopic) {
    QList<Call> calls;
    for (const Place& place : co_await findPassages(step.places[0].target, false))
      calls << Call{.tool = QString::fromLatin1(step.tool), .arguments = {{"target", place.target}}};
    co_return calls;
  }
  mayMeanAll_ = std::string_view(step.tool) == "delete_between" && step.places.size() == 1 &&
                step.places[0].target.kind == Target::Kind::Text && !step.places[0].target.isSentence;
  const bool isReplaced = step.arguments.contains("replacement_text");
  if (isReplaced) keepToSayer(step);
  const bool isOfOne = step.anyOf.isEmpty() || isReadOnlyTool(QString::fromLatin1(step.tool));
  if (isOfOne && !step.isForEachTurn && !step.except) {
    try {
      co_return QList<Call>{co_await prepare(step, isFirst)};
    } catch (const AllMeant&) {
    }
    const Target text = step.places.takeFirst().target;
    step.anyOf = {text.text};
    if (!text.speaker.isEmpty()) step.speaker = text.speaker;
  }
  const bool isOfTexts = !step.anyOf.isEmpty();
  const char* const argument = isReplaced              ? "within"
                               : isOfTexts             ? "target"
                               : step.places.isEmpty() ? "within"
                                                       : step.places[0].argument;
  QList<Json> places;
  if (isOfTexts) {
    places = co_await placesOfAny(step);
  } else if (step.except) {
    places = co_await stretchesAround(*step.except);
  } else {
    const QStringList speakers =
        step.isForOthers ? co_await othersThan(step.spared) : QStringList(*step.speaker);
    const std::optional<Place> part = co_await partOfTurns(step);
    for (const QString& speaker : speakers)
      for (const Json& turn : co_await turnsOf(speaker)) {
        const double start = numberOf(turn, "start_ms"), end = numberOf(turn, "end_ms");
        const bool isWhole = !part || (part->startMs <= start && end <= part->endMs);
        if (isWhole) places.prepend({{"unit_span", turn.value("unit_span", Json())}});
        if (isWhole || part->endMs <= start || end <= part->startMs) continue;
        const Json both = {{"start_ms", qint64(std::max(start, part->startMs))},
                           {"end_ms", qint64(std::min(end, part->endMs))}};
        if (const auto said = co_await resolved(both)) places.prepend(said->unitSpan);
      }
    if (part && places.isEmpty())
      throw Ended(QStringLiteral("%1 doesn't speak there, so I changed nothing.")
                      .arg(escapedForMarkdown(speakers.join(QStringLiteral(", ")))));
  }
  Json arguments = step.arguments;
  if (step.level != Level::None) arguments = co_await levelArguments(step, arguments);
  if (isReplaced) co_await fitReplacement(step, arguments);
  QList<Call> calls;
  for (const Json& place : places) {
    Call call = {.tool = QString::fromLatin1(step.tool),
                 .arguments = arguments,
                 .remark = calls.isEmpty() ? step.remark : QString(),
                 .isOneOfMany = true};
    call.arguments[argument] = place;
    calls << call;
  }
  co_return calls;
}

/// "Slow Bob down in the ad": the one place where his turns are meant
Task<std::optional<Turn::Place>> Turn::partOfTurns(Step step) {
  if (step.places.isEmpty() || step.places[0].target == Target() ||
      step.places[0].target.kind == Target::Kind::Everything)
    co_return std::nullopt;
  co_return co_await find(step.places[0].target, QStringLiteral("target"));
}

/// "Replace “today” with “now” where Bob speaks": what he says is no one stretch, so each "today" of his is
/// changed by itself.
void Turn::keepToSayer(Step& step) {
  const auto said = std::ranges::find_if(step.places, [](const Step::Place& place) {
    const Target& part = place.target;
    return part.isTurn && part.isEvery && !part.isQuestion && part.text.isEmpty() && part.near.isEmpty() &&
           !part.speaker.isEmpty();
  });
  if (said == step.places.end() || !step.arguments.contains("target_text")) return;
  const QString sayer = said->target.speaker;
  if (step.speaker && !step.speaker->isEmpty() && !isSameSpeaker(*step.speaker, sayer))
    throw Ended(QStringLiteral("People can only speak in their own voice, so I changed nothing."));
  if (step.arguments.contains("occurrence")) {  // "... only the first time in Ann's part"
    said->target = {.kind = Target::Kind::Text,
                    .text = textOf(step.arguments, "target_text"),
                    .isQuoted = true,
                    .speaker = sayer,
                    .occurrence = step.arguments["occurrence"]};
    for (const char* chosen : {"occurrence", "replace_all"}) step.arguments.erase(chosen);
    return;
  }
  step.speaker = sayer;
  step.anyOf = {textOf(step.arguments, "target_text")};
  step.places.erase(said);
}

Task<QList<Turn::Call>> Turn::prepareForEachPart(Step step, qsizetype place, bool isFirst) {
  QList<Target> parts = step.places[place].target.ends;
  if (std::string_view(step.tool) == "go_to_words") parts = {parts.first()};
  // Each comes between that place and the part before it; at an edge, between that part and the edge.
  const Step::Place& there = step.places.last();
  const bool isEdge = there.target.kind == Target::Kind::Everything;
  if (std::string_view(there.argument) == (isEdge ? "before" : "after")) std::ranges::reverse(parts);
  QList<Call> calls;
  for (const Target& part : std::as_const(parts)) {
    step.places[place].target = part;
    calls << co_await prepareAll(step, isFirst && calls.isEmpty());
  }
  co_return calls;
}

Task<QList<Turn::Call>> Turn::prepareSwap(Target parts) {
  QList<Place> places = co_await findEach(parts, QStringLiteral("target"), true);
  std::ranges::sort(places, {}, &Place::startMs);
  if (places.size() != 2 || places[0].endMs > places[1].startMs)
    throw Ended(QStringLiteral("I can only swap two parts, so I changed nothing."));
  const Place &first = places[0], &second = places[1];
  const auto between =
      first.endMs < second.startMs
          ? co_await resolved({{"start_ms", qint64(first.endMs)}, {"end_ms", qint64(second.startMs)}})
          : std::nullopt;
  const QString tool = QStringLiteral("move_between");
  QList<Call> calls = {
      {.tool = tool, .arguments = {{"target", second.unitSpan}, {"before", first.unitSpan}}}};
  if (between && !plainText(between->text).isEmpty())
    calls << Call{.tool = tool, .arguments = {{"target", first.unitSpan}, {"after", between->unitSpan}}};
  co_return calls;
}

Task<QList<Turn::Call>> Turn::prepareAroundWords(Step step) {
  Target all = step.places[0].target;
  QList<Target> texts = all.spared;
  texts.removeIf([](const Target& part) { return !part.isOfWords(); });
  all.spared.removeIf([](const Target& part) { return part.isOfWords(); });
  const QList<Place> passages = co_await findEach(all, QStringLiteral("target"), true);
  const auto overlaps = [](const Place& one, const Place& other) {
    return one.startMs < other.endMs && other.startMs < one.endMs;
  };
  QList<Place> kept;
  for (const Target& text : std::as_const(texts)) {
    const qsizetype before = kept.size();
    for (const Place& passage : passages) {
      const Json found =
          co_await read(QStringLiteral("find_text"), {{"text", text.text}, {"within", passage.unitSpan}});
      for (const Json& match : found.value("matches", Json::array()))
        kept << Place{.startMs = numberOf(match, "start_ms"), .endMs = numberOf(match, "end_ms")};
    }
    if (kept.size() > before) continue;
    kept << co_await findText(text);
    if (std::ranges::none_of(passages, [&](const Place& one) { return overlaps(one, kept.last()); }))
      throw Ended(QStringLiteral("%1 isn't part of that, so I changed nothing.").arg(quoted(text.text)));
  }
  Json whole = Json::array();
  bool isOpen = false;  // The sentence before goes, too.
  QList<Call> calls;
  for (const Json& line : co_await allLines()) {
    const Place sentence = {.startMs = numberOf(line, "start_ms"), .endMs = numberOf(line, "end_ms")};
    const auto isThere = [&](const Place& part) { return overlaps(part, sentence); };
    const Json span = {{"unit_span", line.value("unit_span", Json())}};
    const bool isCut = std::ranges::any_of(passages, isThere), isWhole = std::ranges::none_of(kept, isThere);
    if (isCut && isWhole && isOpen)
      whole.back()["unit_span"][1] = span["unit_span"][1];
    else if (isCut && isWhole)
      whole.push_back(span);
    isOpen = isCut && isWhole;
    if (!isCut || isWhole) continue;
    const Json units = (co_await read(QStringLiteral("inspect_range"), {{"target", span}}))["units"];
    Json cut;  // the ends of what goes between words that stay
    const auto finish = [&] {
      if (!cut.is_null())
        calls << Call{.tool = QStringLiteral("delete_between"),
                      .arguments = {{"target", {{"unit_span", cut}}}}};
      cut = Json();
    };
    for (const Json& unit : units) {
      if (plainText(textOf(unit, "text")).isEmpty()) continue;
      const double middle = (numberOf(unit, "start_ms") + numberOf(unit, "end_ms")) / 2;
      const bool stays = std::ranges::any_of(
          kept, [&](const Place& part) { return part.startMs <= middle && middle <= part.endMs; });
      const Json id = unit.value("unit_id", Json());
      if (stays)
        finish();
      else
        cut = {cut.is_null() ? id : cut[0], id};
    }
    finish();
  }
  if (!whole.empty())
    calls.prepend({.tool = QStringLiteral("delete_sentences"), .arguments = {{"targets", whole}}});
  if (calls.isEmpty()) throw Ended(QStringLiteral("Nothing else is said there, so I changed nothing."));
  co_return calls;
}

Task<QList<Turn::Call>> Turn::prepareOpening(Step step) {
  constexpr double kLeadIn = 0.2;  // of the recording: so much may go without a question.
  const Target target = step.places[0].target;
  const bool isText = target.kind == Target::Kind::Between;
  const Place start = isText ? co_await findEnd(target.ends.last(), target.leavesEnds)
                             : Place{.startMs = double(target.endMs), .endMs = double(target.endMs)};
  const double duration = numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms");
  if (isText && start.startMs > duration * kLeadIn) {
    const Answer answer =
        co_await ask({QStringLiteral("Shall it be moved there, or should all before it go?"),
                      {QStringLiteral("Move it to the start"), QStringLiteral("Delete all before it")},
                      false});
    if (answer.option == 0) {
      const Place moved = co_await sentencesAround(start);
      const Place first = co_await findEverything(QStringLiteral("before"));
      co_return {Call{.tool = QStringLiteral("move_between"),
                      .arguments = {{"target", moved.unitSpan}, {"before", first.unitSpan}}}};
    }
  }
  if (start.startMs <= 0) throw Ended(QStringLiteral("It starts there already, so I changed nothing."));
  const Place rest = co_await resolve({{"start_ms", 0}, {"end_ms", qint64(start.startMs)}});
  co_return {Call{.tool = QString::fromLatin1(step.tool), .arguments = {{"target", rest.target}}}};
}

Task<QStringList> Turn::othersThan(QStringList spared) {
  QStringList ids, others;
  for (const QString& name : std::as_const(spared))
    ids << textOf(co_await speakerCalled(name), "embedding_id");
  for (const Json& speaker : co_await speakers())
    if (!ids.contains(textOf(speaker, "embedding_id"))) others << textOf(speaker, "display_name");
  if (others.isEmpty()) throw Ended(QStringLiteral("There is nobody else, so I changed nothing."));
  co_return others;
}

Task<QList<Turn::Call>> Turn::prepareForEachSpeaker(Step step) {
  QStringList spared;
  for (const QString& name : std::as_const(step.spared))
    spared << textOf(co_await speakerCalled(name), "embedding_id");
  QList<Call> calls;
  for (const Json& speaker : co_await speakers()) {
    const QString id = textOf(speaker, "embedding_id");
    if (spared.contains(id)) continue;
    Call call = {.tool = QString::fromLatin1(step.tool), .arguments = step.arguments, .isOneOfMany = true};
    step.speaker = textOf(speaker, "display_name");
    if (step.level != Level::None) call.arguments = co_await levelArguments(step, call.arguments);
    call.arguments[call.tool == u"delete_speaker" ? "speaker" : "speaker_id"] = id;
    calls << call;
  }
  if (calls.isEmpty()) throw Ended(QStringLiteral("There is nobody else, so I changed nothing."));
  co_return calls;
}

Task<Turn::Call> Turn::prepare(Step step, bool isFirst) {
  Call call = {.tool = QString::fromLatin1(step.tool),
               .arguments = step.arguments,
               .remark = step.remark,
               .takesBack = step.takesBack,
               .anyOf = step.anyOf,
               .extreme = step.extreme};
  if (step.level != Level::None && isReadOnlyTool(call.tool)) {
    call.answer = co_await presentLevelText(step);
    co_return call;
  }
  if (step.speaker) call.arguments.update(co_await speakerArguments(step));
  if (step.composition) call.arguments.update(co_await compositionArguments(step));
  if (step.level != Level::None) call.arguments = co_await levelArguments(step, call.arguments);
  if (call.arguments.contains("replacement_text") && step.places.isEmpty())
    co_await fitReplacement(step, call.arguments);
  if (call.tool == u"duplicate_composition" && !call.arguments.contains("name"))
    if (const QString name = co_await nameOfOpen(); !name.isEmpty())
      call.arguments["name"] = name + QStringLiteral(" copy");
  const bool isOfEngine = engineTool(step.tool) != nullptr;
  for (const Step::Place& place : step.places) {
    const QString argument = QString::fromLatin1(place.argument);
    if (place.orEverything && place.target.kind == Target::Kind::Selection && !hasSelection()) continue;
    const bool isEdit = !isReadOnlyTool(call.tool) && call.tool != u"go_to_words";
    const bool areMany =
        place.target.kind == Target::Kind::Several ||
        (place.target.kind == Target::Kind::Text && (place.target.isSentence || place.target.isTurn));
    if (place.takesMany() && areMany) {
      Json targets = Json::array();
      const auto passages = co_await findEach(place.target, argument, isEdit);
      for (const Place& found : passages) targets.push_back(found.unitSpan);
      if (passages.size() == 1) {
        call.startMs = qint64(passages.first().startMs);
        call.endMs = qint64(passages.first().endMs);
      }
      call.arguments[place.argument] = targets;
      continue;
    }
    const bool isRead = isReadOnlyTool(call.tool) || (!isEdit && place.target.kind == Target::Kind::Text &&
                                                      (place.target.isSentence || place.target.isTurn));
    if (isEdit && place.target.isGone && place.target.beside == 0)
      throw Ended(
          QStringLiteral("That is deleted already. For something else, select its words or quote them."));
    Target wanted = place.target;
    const bool isPlayed = call.tool == u"go_to_words" && wanted.kind == Target::Kind::Text;
    if (isPlayed && wanted.occurrence == 0)
      wanted.occurrence = 1;  // Whoever looks for it goes on from there.
    const Place found = co_await find(wanted, isRead ? QStringLiteral("read") : argument);
    if (argument.startsWith(u"target") || !call.startMs) {
      call.startMs = qint64(found.startMs);
      call.endMs = qint64(found.endMs);
    }
    if (call.tool == u"delete_between" && found.startMs <= 0 &&  // "The last two minutes" of one minute
        found.endMs >= numberOf(co_await read(QStringLiteral("get_transcript_stats")), "duration_ms"))
      throw Ended(QStringLiteral("That is the whole recording, so I changed nothing."));
    if (place.target.isThing && !place.target.isSentence && place.target.occurrence == 0 && isEdit) {
      const Answer answer = co_await ask(
          {QStringLiteral("Do you mean just the words %1?").arg(inQuotes(withoutMarks(found.text))),
           {QStringLiteral("Yes"), QStringLiteral("No")},
           false});
      if (answer.option != 0)
        throw Ended(QStringLiteral("I changed nothing. Quote the words, or select them."));
    }
    if (step.isShortened) {
      constexpr double kUsual = 500;
      const double length = co_await pauseBeside(found, argument == u"after");
      call.arguments["duration_ms"] = qint64(length > kUsual ? kUsual : std::llround(length / 2));
    }
    if (step.longerBy != 0) {
      const double length = co_await pauseBeside(found, argument == u"after");
      call.arguments["duration_ms"] = qint64(std::max(0.0, length + step.longerBy));
    }
    if (step.ofPresentLength > 0) {
      const double length = co_await pauseBeside(found, argument == u"after");
      if (!isEdit) throw Ended(QStringLiteral("That pause takes %1.").arg(lengthText(length)));
      call.arguments["duration_ms"] = qint64(std::llround(length * step.ofPresentLength));
    }
    call.restsOnTime |= place.target.restsOnTime();
    // Times are exact, but true only until the first edit.
    const Json target = isOfEngine && isFirst ? found.target : found.unitSpan;
    call.arguments[place.argument] = place.takesMany() ? Json::array({target}) : target;
    if (call.tool == u"move_between" && place.target.kind == Target::Kind::Everything) call.edge = argument;
    if (call.arguments.contains("replacement_text") && !call.arguments.contains("target_text")) {
      call.arguments["target_text"] = found.text;
      call.arguments[place.argument] = found.unitSpan;
    }
  }
  if (step.speaker && call.arguments.contains("replacement_text")) co_await keepToSpeaker(call.arguments);
  co_return call;
}

/// What is open already needn't be opened for another step, and then left again.
Task<QList<Turn::Call>> Turn::withoutIdleSwitches(QList<Call> calls) {
  const auto isSwitch = [](const Call& call) { return call.tool == u"switch_composition"; };
  if (calls.size() < 2 || std::ranges::none_of(calls, isSwitch)) co_return calls;
  const Json open = (co_await compositionCalled({}))["commit_id"];
  bool isNewOpen = false;  // "New version called Clips, then back to the draft"
  const bool staysOpen = std::ranges::all_of(calls, [&](const Call& call) {
    isNewOpen |= call.tool == u"create_composition" || call.tool == u"duplicate_composition";
    return !isSwitch(call) || (!isNewOpen && call.arguments["commit_id"] == open);
  });
  if (staysOpen) calls.removeIf(isSwitch);
  co_return calls;
}

Task<QString> Turn::perform(QList<Call> calls, QList<Step> steps) {
  const bool restsOnTime = std::ranges::any_of(calls, &Call::restsOnTime);
  QStringList reply;
  qsizetype ofMany = 0;  // Replies about the same edit in several places.
  for (qsizetype step = -1; !calls.isEmpty();) {
    if (hasEdited_ && step >= 0 && calls.first().step != step)
      calls = co_await lookedUpAnew(calls, steps[calls.first().step]);
    Call call = calls.takeFirst();
    step = call.step;
    ToolOutcome outcome = ToolOutcome::Ended;
    if (call.arguments.contains("target_lufs") && call.tool == u"set_master_gain") {
      const Json measured = co_await read(QStringLiteral("measure_loudness"), call.arguments);
      const auto gain = optionalDouble(measured, "gain_db");
      call.arguments = {{"gain_db", gain.value_or(0)}};
      if (!gain) reply << QStringLiteral("There is only silence, so I can't set its loudness.");
      if (!gain) break;
    }
    const bool isRead = isReadOnlyTool(call.tool);
    if (!call.answer.isEmpty()) {
      reply << call.answer;
      continue;
    }
    if (call.extreme != Extreme::None) {
      reply << co_await extremeText(call.extreme);
      continue;
    }
    if (hasEdited_ && !call.edge.isEmpty())
      call.arguments[call.edge.toStdString()] = (co_await findEverything(call.edge)).unitSpan;
    const std::optional<Step> before = co_await putsBack(call);
    const QString owner = co_await ownerOfLevel(call);
    const Sounding sounding = co_await soundingBefore(call, calls);
    ToolResult result = call.anyOf.isEmpty() ? co_await editor_.call(call.tool, call.arguments,
                                                                     restsOnTime && !hasEdited_ && !isRead)
                                             : co_await findAny(call.arguments, call.anyOf);
    if (isRead) result = co_await withNames(result);
    if (call.tool == u"get_transcript_stats") result = co_await withWholeLength(result);
    if (!isRead) {
      hasEdited_ = true;
      editorState_.reset();
      lines_.reset();
    }
    outcome = outcomeOf(result);
    hasEnded_ = outcome == ToolOutcome::Ended;
    if (outcome == ToolOutcome::Done) rememberChange(call, result, before);
    if (isRead) rememberAnswer(result);
    if (outcome == ToolOutcome::Done) calls = co_await soundingAnew(calls, sounding);
    if (outcome == ToolOutcome::Done && call.tool == u"move_between")
      for (Call& next : calls)  // "Move the last sentence to the start and play it"
        if (next.arguments.value("target", Json()) == call.arguments["target"])
          next.arguments["target"] = co_await movedBy(call);
    constexpr qsizetype kMostTold = 5;
    const bool isTold = !call.isOneOfMany || outcome == ToolOutcome::Ended ||
                        (outcome == ToolOutcome::Done && ++ofMany <= kMostTold);
    if (isTold) reply << describe(call.tool, result, call.arguments);
    if (isTold && !owner.isEmpty() && outcome == ToolOutcome::Done)
      reply.last().prepend(escapedForMarkdown(owner) + QStringLiteral(": "));
    if (const bool isLast = calls.isEmpty() || !calls.first().isOneOfMany; call.isOneOfMany && isLast) {
      if (ofMany > kMostTold)
        reply << QStringLiteral("And the same in %1 more places.").arg(ofMany - kMostTold);
      if (ofMany == 0 && outcome != ToolOutcome::Ended) reply << describe(call.tool, result, call.arguments);
      ofMany = 0;
    }
    if (outcome == ToolOutcome::Done && isTold && !call.remark.isEmpty()) reply.last() += u' ' + call.remark;
    stagedEdits_ += stagedEdits(result);
    static const QStringList settling = {"accept_pending", "reject_pending", "undo", "redo"};
    if (outcome == ToolOutcome::Done && settling.contains(call.tool)) stagedEdits_ = 0;
    if (outcome == ToolOutcome::Ended) break;
  }
  if (!calls.isEmpty()) {
    QStringList left;
    for (const Call& call : calls) left << displayNameOf(call.tool).toLower();
    reply << QStringLiteral("I stopped there, and left out: %1.").arg(left.join(QStringLiteral(", ")));
  }
  co_return reply.join(QStringLiteral("\n\n"));
}

Task<ToolResult> Turn::withNames(ToolResult result) {
  const auto hasNumbered = [](const Json& json) {
    return QString::fromStdString(json.dump()).contains(QStringLiteral("Speaker "));
  };
  if (result.error || !hasNumbered(result.result) || !editor_.offers(QStringLiteral("get_editor_state")))
    co_return result;
  QMap<QString, QString> names;  // by what the engine calls them
  const Json stats = co_await read(QStringLiteral("get_transcript_stats"));
  const QList<Json> known = co_await speakers();
  const Json* const counted = optionalArray(stats, "speakers");
  for (size_t i = 0; counted && i < counted->size(); ++i)
    for (const Json& speaker : known)
      if (textOf(speaker, "embedding_id") == textOf((*counted)[i], "id"))
        names[textOf((*counted)[i], "name")] = textOf(speaker, "display_name");
  const auto name = [&](const auto& name, Json& json) -> void {
    for (const char* key : {"speaker", "name"})
      if (const QString called = names.value(textOf(json, key)); !called.isEmpty()) json[key] = called;
    for (Json& part : json)
      if (part.is_structured()) name(name, part);
  };
  name(name, result.result);
  if (QStringList lines = textOf(result.result, "text").split(u'\n'); result.result.contains("text")) {
    for (QString& line : lines)
      if (const QString called = names.value(line.section(u':', 0, 0)); !called.isEmpty())
        line.replace(0, line.indexOf(u':'), called);
    result.result["text"] = lines.join(u'\n');
  }
  co_return result;
}

Task<ToolResult> Turn::withWholeLength(ToolResult stats) {
  if (stats.error || !editor_.offers(QStringLiteral("get_editor_state"))) co_return stats;
  constexpr double kMilliseconds = 1000;
  const double whole = numberOf(co_await editorState(), "duration_seconds") * kMilliseconds;
  if (whole > numberOf(stats.result, "duration_ms")) stats.result["duration_ms"] = whole;
  co_return stats;
}

Task<ToolResult> Turn::findAny(Json arguments, QStringList texts, bool areAllNeeded) {
  std::vector<Json> places;
  double total = 0;
  for (const QString& text : texts) {
    Json wanted = arguments;
    wanted["text"] = text;
    double end = 0;
    for (double left = 1; left > 0;) {
      const Json found = co_await read(QStringLiteral("find_text"), wanted);
      const Json* const matches = optionalArray(found, "matches");
      if (!wanted.contains("within") || arguments.contains("within")) total += numberOf(found, "total");
      if (matches == nullptr || matches->empty()) break;
      places.insert(places.end(), matches->begin(), matches->end());
      left = areAllNeeded ? numberOf(found, "total") - double(matches->size()) : 0;
      if (left > 0 && arguments.contains("within"))
        throw Ended(
            QStringLiteral("There are too many of them, so I changed nothing. Tell me a shorter part."));
      if (left > 0) end = furtherOn(numberOf(matches->back(), "end_ms"), end);
      wanted["within"] = {{"start_ms", qint64(end)}, {"end_ms", qint64(Target::kToTheEnd)}};
    }
  }
  std::ranges::sort(places, {}, [](const Json& place) { return numberOf(place, "start_ms"); });
  co_return ToolResult{.result = {{"matches", places}, {"total", total}}};
}

Task<Answer> Turn::ask(AskedQuestion question) {
  if (answered_ < request_.answers.size()) {
    const Answer& known = request_.answers.at(answered_++);
    if (known.option < 0 && declines(known.text)) throw Ended(QStringLiteral("I changed nothing."));
    co_return known;
  }
  if (!mayAsk_) throw Ended(QStringLiteral("I no longer know what is meant."));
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
  const QString typed = textOf(given, "free_text").left(kLongestRequest);
  if (!answer) answer = answerIn(typed, question);
  if (!answer) throw Ended(QStringLiteral("I changed nothing."));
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

Task<QList<Json>> Turn::speakers() {
  const Json state = co_await editorState();
  const Json* const audio = optionalObject(state, "audio");
  const Json* const speakers = audio ? optionalArray(*audio, "speakers") : nullptr;
  co_return speakers ? QList<Json>(speakers->begin(), speakers->end()) : QList<Json>();
}

// ---- Names and levels

Task<QString> Turn::extremeText(Extreme extreme) {
  if (extreme == Extreme::LongestPause) co_return co_await longestPauseText();
  const bool isOfTalk = extreme == Extreme::MostTalk || extreme == Extreme::LeastTalk,
             isMost = extreme == Extreme::MostTalk || extreme == Extreme::Loudest;
  std::multimap<double, QString> speakers;
  QString figures;
  if (isOfTalk) {
    const QString tool = QStringLiteral("get_transcript_stats");
    const ToolResult stats = co_await withNames({.result = co_await read(tool)});
    if (const Json* const counted = optionalArray(stats.result, "speakers"))
      for (const Json& speaker : *counted)
        speakers.emplace(numberOf(speaker, "duration_ms"), textOf(speaker, "name"));
    figures = describe(tool, stats);
  } else {
    co_await learnNames();
    for (const QString& name : std::as_const(recording_.speakers))
      if (const auto lufs = co_await loudnessOf(name)) {
        speakers.emplace(*lufs, name);
        figures += QStringLiteral("- %1: %2 LUFS\n").arg(escapedForMarkdown(name)).arg(std::round(*lufs));
      }
  }
  if (speakers.empty()) co_return QStringLiteral("Nobody says anything.");
  const QString name = isMost ? speakers.rbegin()->second : speakers.begin()->second;
  done_.subject = {.speaker = name, .isOfLastTurn = true};
  const QString text = isOfTalk ? QStringLiteral("%1 speaks the %2.\n\n%3")
                                : QStringLiteral("%1 is the %2.\n\n%3"),
                which = isOfTalk ? (isMost ? QStringLiteral("most") : QStringLiteral("least"))
                                 : (isMost ? QStringLiteral("loudest") : QStringLiteral("quietest"));
  co_return text.arg(escapedForMarkdown(name), which, figures.trimmed());
}

/// Of the longest turn
Task<std::optional<double>> Turn::loudnessOf(QString speaker) {
  const Json id = (co_await speakerCalled(speaker))["embedding_id"];
  const Json found = co_await read(QStringLiteral("find_speaker"), {{"speaker", id}});
  const Json* const turns = optionalArray(found, "turns");
  if (turns == nullptr || turns->empty()) co_return std::nullopt;
  const Json longest = *std::ranges::max_element(
      *turns, {}, [](const Json& turn) { return numberOf(turn, "end_ms") - numberOf(turn, "start_ms"); });
  const Json measured = co_await read(QStringLiteral("measure_loudness"),
                                      {{"target", {{"unit_span", longest.value("unit_span", Json())}}}});
  co_return optionalDouble(measured, "integrated_lufs");
}

Task<Json> Turn::speakerCalled(QString name) {
  if (name == u"this" && hasSelection()) name = co_await speakerOfSelection();
  if (const auto known = speakers_.constFind(name); known != speakers_.constEnd()) co_return Json(*known);
  const QList<Json> all = co_await speakers();
  if (all.isEmpty()) throw Ended(QStringLiteral("The recording has no speakers, so I changed nothing."));
  QStringList names;
  for (const Json& speaker : all) names << textOf(speaker, "display_name");
  QList<Json> found;
  static const QRegularExpression kNumbered(QStringLiteral("^Speaker \\d+$"));
  if (name == QLatin1String(kUnnamed)) {
    for (const Json& speaker : all)
      if (kNumbered.match(textOf(speaker, "display_name")).hasMatch()) found << speaker;
    name = QString();
  } else {
    for (const qsizetype place : speakersMeantBy(name, names)) found << all[place];
  }
  if (found.size() == 1) co_return Json(speakers_[name] = found.first());
  if (name == u"me" && all.size() == 1) co_return Json(speakers_[name] = all.first());
  const QList<Json> choice = found.isEmpty() ? all : found;
  AskedQuestion question = {
      name == u"me"                       ? QStringLiteral("Which speaker are you?")
      : name.isEmpty() || name == u"them" ? QStringLiteral("Whom do you mean?")
      : found.isEmpty() ? QStringLiteral("I know no speaker called %1. Whom do you mean?").arg(inQuotes(name))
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

Task<QString> Turn::speakerOfSelection() {
  const Place place = co_await findSelection({}, QStringLiteral("read"));
  const Json found = co_await read(QStringLiteral("transcript_lines"), {{"target", place.target}});
  const Json* const lines = optionalArray(found, "lines");
  const QString speaker = lines && !lines->empty() ? textOf(lines->front(), "speaker") : QString();
  co_return speaker;
}

Task<QString> Turn::ownerOfLevel(Call call) {
  if (call.tool != u"set_speaker_gain") co_return {};
  for (const Json& speaker : co_await speakers())
    if (textOf(speaker, "embedding_id") == textOf(call.arguments, "speaker_id"))
      co_return textOf(speaker, "display_name");
  co_return {};
}

Task<Json> Turn::speakerArguments(Step step) {
  if (std::string_view(step.tool) == "rename_speaker" && step.speaker->isEmpty()) {
    step.speaker = co_await speakerOfSelection();
    // "That's Tom talking", where it says Ann: a new name for her would be wrong.
    if (!step.speaker->startsWith(u"Speaker "))
      throw Ended(QStringLiteral("I know no speaker called %1, so I changed nothing.")
                      .arg(quoted(textOf(step.arguments, "new_speaker"))));
  }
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

Task<QString> Turn::nameOfOpen() {
  if (!opened_.isEmpty() || !editor_.offers(QStringLiteral("get_editor_state"))) co_return opened_;
  const Json state = co_await editorState();
  const auto open = optionalInt(state, "active_commit_id");
  if (const Json* const compositions = optionalArray(state, "compositions"))
    for (const Json& composition : *compositions)
      if (open && open == optionalInt(composition, "commit_id")) co_return textOf(composition, "name");
  co_return QString();
}

Task<Json> Turn::compositionCalled(QString name) {
  const Json state = co_await read(QStringLiteral("list_compositions"));
  const Json* const list = optionalArray(state, "compositions");
  if (list == nullptr || list->empty()) throw Ended(QStringLiteral("There are no compositions."));
  if (name.isEmpty()) {
    const auto open = optionalInt(state, "active_commit_id");
    for (const Json& composition : *list)
      if (open && open == optionalInt(composition, "commit_id")) co_return composition;
  }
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
  if (std::string_view(step.tool) == "switch_composition") done_.leftVersion = co_await nameOfOpen();
  const Json composition = co_await compositionCalled(*step.composition);
  opened_ = textOf(composition, "name");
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

/// Where a level is now, if the editor tells it
Task<std::optional<double>> Turn::presentLevel(Step step) {
  const Control control = controlOf(step.level);
  const Json state = co_await editorState();
  std::optional<double> present;
  if (control.level == Level::Speaker) {
    present = optionalDouble(co_await speakerCalled(*step.speaker), control.key);
  } else if (const Json* const group = control.group ? optionalObject(state, control.group) : nullptr) {
    present = optionalDouble(*group, control.key);
  }
  if (!present) co_return std::nullopt;
  co_return std::round(*present * control.scale * 1000) / 1000;
}

Task<QString> Turn::presentLevelText(Step step) {
  const auto present = co_await presentLevel(step);
  const Control& control = controlOf(step.level);
  const QString name = control.level == Level::Speaker
                           ? textOf(co_await speakerCalled(*step.speaker), "display_name")
                           : QString::fromLatin1(control.called);
  if (!present) co_return QStringLiteral("I can't read that level.");
  co_return QStringLiteral("%1 is at %2.")
      .arg(escapedForMarkdown(name[0].toUpper() + name.mid(1)), control.text(*present));
}

Task<Json> Turn::levelArguments(Step step, Json arguments) {
  const Control control = controlOf(step.level);
  const auto present = co_await presentLevel(step);
  double value = present.value_or(0) * (step.factor > 0 ? step.factor : 1) + step.change;
  if (step.isLevelOrChange && present) {
    const bool isSame = *present == 0;
    const int meant =
        isSame
            ? 0
            : (co_await ask(
                   {QStringLiteral("It is at %1 now. What do you want it to be?").arg(control.text(*present)),
                    {control.text(step.change), control.text(value)},
                    false}))
                  .option;
    if (meant == 0) value = step.change;
  }
  if (step.highest && present) {
    if (*present >= *step.highest)
      throw Ended(QStringLiteral("It is at %1 already, so I changed nothing.").arg(control.text(*present)));
    value = std::min(value, *step.highest);
  }
  while (!present || value < control.lowest || value > control.highest) {
    const QString prompt = present
                               ? QStringLiteral("It is at %1 now, and can be %2. To how much?")
                                     .arg(control.text(*present), control.range())
                               : QStringLiteral("I can't read its present level. To how much? It can be %1.")
                                     .arg(control.range());
    const Answer answer = co_await ask({prompt, {}, true});
    const Words words = wordsOf(answer.text);
    const bool isMinus = !words.isEmpty() && words[0].is("minus");
    const auto number = numberAt(words, isMinus);
    if (!number) throw Ended(QStringLiteral("That is no level, so I changed nothing."));
    value = isMinus ? -number->value : number->value;
    if (value >= control.lowest && value <= control.highest) break;
  }
  arguments[control.argument] = value / control.scale;
  co_return arguments;
}
