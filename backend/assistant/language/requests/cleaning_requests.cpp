/*
 * Turns clauses about filler words, swear words, stammered repeats and pauses into tool steps. A
 * table pairs wordings with handlers; a handler gets the match of one clause and answers with
 * steps, a question to ask back, a refusal, a remark that only leaves a subject behind, or `fits =
 * false` to turn the clause down. What an earlier clause named comes in through `match.subject`,
 * so "Ann's gaps are too long" followed by "shorten them" reaches only Ann's. The pause handlers
 * share the helpers for thresholds and places, and some of them alter the first step afterwards,
 * so they check first that there is one.
 */
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/requests/request_families.h"
#include "backend/speech/spoken_kinds.h"

using namespace readings;

namespace {

/// "Bob's ums drive me mad, take them out": those that he says, and nobody else's. Nothing where this clause
/// names its own.
std::optional<Reading> ofToldSpeaker(const Match& match, const char* thing, const QStringList& words) {
  const Slot* const named = match.slot(thing);
  // The slot must have been filled from an earlier clause. "Cut the ums" after a remark about Bob
  // names its own thing, so it isn't narrowed to him. Without a speaker in the subject there is
  // nobody to narrow it to either, and the caller goes on with its wider reading.
  if (named == nullptr || !named->isNamedBefore || match.subject->speaker.isEmpty()) return std::nullopt;
  // The speaker is handed on as the new subject too, so that a further clause can still refer to
  // him.
  return does({.tool = "delete_between", .speaker = match.subject->speaker, .anyOf = words},
              {.speaker = match.subject->speaker});
}

/// "Too many ums" counts only when nothing else is asked for.
Read callsAlsoForComplaints(const char* tool) {
  // The lambda outlives this call and copies only the pointer, not the characters, so `tool` has
  // to be a string literal or something that lives as long.
  return [=](const Match& match) {
    // This comes before the tool for the whole recording; the other way round, a remark about one
    // speaker would cost everybody their swear words.
    if (auto his = ofToldSpeaker(match, "profanity", kSwearWords)) return *his;
    Reading reading = does({.tool = tool});
    // Slot names in the patterns have underscores ("too_many"), while meanings and matched texts
    // are compared with spaces ("too many").
    reading.isRemark = match.verb == meaning("too many");
    return reading;
  };
}

/// What also says something is a filler only where it is set off. Other words go wherever they are said.
QList<Step> stepsWithout(const QStringList& words) {
  // Equal means the same words in the same order. Then one step without a word list is enough.
  if (words == kFillers) return {{.tool = "delete_fillers"}};
  // With one extra word behind the whole of `kFillers` this is still true: the result is one
  // `delete_fillers` without a list, then one `delete_phrases` for the extra word. With some of
  // the fillers only, the list goes along as "words".
  const bool areAll =  // "The ums and all the other fillers"
      std::ranges::all_of(kFillers, [&](const QString& word) { return words.contains(word); });
  QStringList fillers;
  QList<Step> steps;
  for (const QString& word : words) {
    if (kFillers.contains(word, Qt::CaseInsensitive))
      fillers << word;
    else
      steps << Step{.tool = "delete_phrases", .arguments = {{"phrases", {word}}}, .spoken = {word}};
  }
  // The collected `fillers` are left out when all are meant, since the step without a list stands
  // for them. If no word is a filler, no such step is made, and an empty list of words gives an
  // empty list of steps.
  if (areAll)
    steps.prepend({.tool = "delete_fillers"});
  else if (!fillers.isEmpty())
    steps.prepend({.tool = "delete_fillers", .arguments = {{"words", fillers}}});
  return steps;
}

/// What becomes of a length: "by 30 %" and "to 70 %" leave the same.
double shareLeft(const Match& match, bool isLonger) {
  // The slot is dereferenced unchecked, so call this only where `match.has("Share")`. "By 30 %"
  // gives 1 - 0.3 = 0.7, "to 70 %" gives 70 / 100 = 0.7, and "30 % longer" gives 1.3.
  const Slot& share = *match.slot("Share");
  return share.isGoal ? share.number / 100 : 1 + (isLonger ? share.number : -share.number) / 100;
}

/// "For three seconds": how long something lasts
bool isBehindFor(const Match& match, const Slot& length) {
  // The "for" may be part of the slot or stand just before it. The check of `begin` keeps a slot
  // at the first word from reading in front of the list.
  return (*match.words)[length.begin].is("for") ||
         (length.begin > 0 && (*match.words)[length.begin - 1].is("for"));
}

/// Which pauses are meant: "over two seconds", "there are some over two seconds, shorten them"
std::optional<double> longerThan(const Match& match) {
  // A length in this clause wins over the one that came along with the silences from before.
  // There, 0 means that none was told.
  if (const auto over = match.number("Longer")) return over;
  const Slot* const silence = match.slot("silence");
  return silence && silence->longerThan > 0 ? std::optional(silence->longerThan) : std::nullopt;
}

/// "longer_than_ms" and what it becomes.
Json pauseArguments(const Match& match, QString* remark) {
  const auto over = longerThan(match);
  auto to = match.number("Shortened");
  const bool isByPart = match.has("Share") || match.has("halve");
  // A removal is a shortening to 0, so the rest of the method needs no case of its own for it. It
  // also replaces a length that was read as the new one.
  if (match.has("remove") || match.has("remove|ban")) to = 0;
  const Slot* const longer = match.slot("Longer");
  // "No pause over a second", "... but none under a second"
  const bool isForbidden =  // "Nobody may pause for more than a second"
      match.verb == meaning("ban") || match.has("ban") || match.has("nobody_pauses") ||
      match.has("may_pause");
  // A ban on longer pauses makes the limit the new length as well: "no pause over a second" gives
  // 1000 for both the threshold and the target, so a pause of 3 seconds becomes one second instead
  // of vanishing.
  if (!to && (isForbidden || (longer && longer->isGoal))) to = over;
  // "Every pause by a third" means also the short ones.
  const double longerThan = isByPart ? 0 : to.value_or(0) > 0 ? *to : 1000;
  // Without a told threshold, the new length serves as one: "shorten the pauses to 0.7 seconds"
  // gives 700 and 700, so that a pause below the target isn't a candidate. A target of 0 can't
  // serve like that and falls back to 1000.
  Json arguments = {{"longer_than_ms", whole(over.value_or(longerThan))}};
  if (isByPart) {
    // The tool gets what is taken off, not what is left: "to 70 %" leaves 0.7 and gives 30, "by 30
    // %" gives 30 as well. Halving gives 50.
    arguments["shorten_by_percent"] = whole(match.has("Share") ? 100 * (1 - shareLeft(match, false)) : 50);
  } else {
    // The default of 500 is capped by the threshold: for pauses over 300 ms the target is 300, as
    // a target above it would make some of them longer.
    arguments["target_duration_ms"] = whole(to.value_or(std::min(500.0, over.value_or(500))));
  }
  // Tells the user which values were assumed. `remark` is written only if there were some, so what
  // the caller had in it stays otherwise.
  QStringList taken;
  if (!over && !to && !isByPart) taken << QStringLiteral("pauses over 1 second");
  if (!to && !isByPart) taken << QStringLiteral("half a second as their new length");
  if (!taken.isEmpty()) *remark = QStringLiteral("I took ") + taken.join(QStringLiteral(", and ")) + u'.';
  return arguments;
}

/// "... in Bob's answers"; and "Ann's gaps are too long, shorten them": hers, and nobody else's
void limitToPlace(Step& step, const Match& match) {
  const Target place = placeOf(match).target;
  // A place such as "in Bob's answers" means each of his turns, not one stretch of time, so it
  // becomes a speaker with `isForEachTurn` and no place is set.
  if (hasPlace(match) && place.isTurn && place.isEvery && !place.speaker.isEmpty()) {
    step.speaker = place.speaker;
    step.isForEachTurn = true;
    return;
  }
  if (hasPlace(match)) step.places = {placeOf(match, "within")};
  const Slot* const silence = match.slot("silence");
  const QString& speaker = match.subject->speaker;
  // The speaker of an earlier clause counts only if the silences were named there, and not if the
  // subject is left from the last turn. A place set above stays, so a step can be limited by place
  // and speaker at once.
  if (silence == nullptr || !silence->isNamedBefore || speaker.isEmpty() || match.subject->isOfLastTurn)
    return;
  step.speaker = speaker;
  step.isForEachTurn = true;
}

constexpr double kUsualPause = 500;       // ms
constexpr qint64 kLongestPause = 15'000;  ///< What is longer is a place: "the pauses up to 0:30".

/// "Pauses between 2 and 3 seconds" tells how long they are, not where.
bool isRangeOfLengths(const Match& match) {
  // "Between 2 and 3 seconds" gives 2000 to 3000 and counts as lengths. "From 0:10 to 0:30" ends
  // at 30000, above the limit, and stays a place, as does anything that starts at 0. The pause
  // handlers turn a range of lengths down, because their arguments have one threshold and no upper
  // bound.
  const Target place = placeOf(match).target;
  return hasPlace(match) && place.kind == Target::Kind::Time && place.startMs > 0 &&
         place.endMs <= kLongestPause;
}

// First come the wordings that belong to another rule or only state something, then the change by
// a fixed amount, which is asked back. Only then are the arguments built and checked, and the step
// is limited to a place or speaker last.
Reading shortenPauses(const Match& match) {
  if (isRangeOfLengths(match)) return {.fits = false};
  // "Between “hello” and “welcome” I want one second" is about one pause, "the brick part drags, tighten it"
  // about that part.
  const bool isOfOther = match.subject->isElsewhere || match.subject->pause || match.subject->target;
  if (match.has("tightening") && isOfOther && !hasPlace(match)) return {.fits = false};
  // The verb stands in differently named slots, depending on the pattern that matched, so both
  // names are looked up. "Set" counts as a wish because it tells a length but no direction.
  const bool isWished = !match.has("shorten|fix|lessen|perform") &&
                        (match.text("shorten|fix|lessen|resize|remove|trim|keep|set") == u"set" ||
                         !match.has("shorten|fix|lessen|resize|remove|trim|keep|set"));
  if (isWished && !match.has("Longer") && hasPlace(match) &&
      placeOf(match).target.kind == Target::Kind::Between)
    return {.fits = false};
  const Slot* const length = match.slot("Shortened");
  // The meaning is compared here instead of a slot name, since "remove" can be one alternative in
  // slots of several names.
  const bool isRemoved = std::ranges::any_of(
      match.slots, [](const auto& slot) { return slot.second.meaning == meaning("remove"); });
  if (length && length->isBare && isRemoved) return {.fits = false};  // "Delete pauses under half a second"
  // Just two slots, with the length directly behind the silences and no wish, make a statement.
  // With a verb there would be a third slot, and the length would be a request.
  if (length && length->isBare && match.slots.size() == 2 && match.has("silence") && !match.isWished &&
      length->begin == match.slot("silence")->end)
    return {.fits = false};      // "Pauses under a second are fine"
  // `pauseArguments` knows a common target or a percentage, but no fixed amount to take off each
  // pause. Read as a target, "half a second off" would make them all half a second long.
  if (length && length->isStep)  // "half a second off"
    return asks("I can shorten them all to the same length, or by per cent. To how many seconds?",
                QStringLiteral("shorten the pauses to %1 seconds"));
  Step step = {.tool = "shorten_pauses"};
  step.arguments = pauseArguments(match, &step.remark);
  // This also catches a long target without a threshold: "to 20 seconds" makes 20000 the
  // threshold, above the limit of 15000.
  if (step.arguments["longer_than_ms"].get<qint64>() > kLongestPause) return {.fits = false};
  // "By 100 %" leaves a share of 0 and gives 100, and "to 120 %" gives -20. Both are asked back.
  if (step.arguments.contains("shorten_by_percent") &&
      !isWithin(step.arguments["shorten_by_percent"].get<double>(), 1, 99))
    return asks("By how many per cent? It can be 1 to 99.",
                QStringLiteral("shorten the pauses by %1 percent"));
  limitToPlace(step, match);
  Reading reading = does(step);
  // A complaint carries its step but is marked, so that it can give way to what a later clause
  // asks for.
  reading.isRemark = match.has("lengthy") || match.verb == meaning("too many");
  return reading;
}

Reading deleteSilences(const Match& match) {
  if (isRangeOfLengths(match)) return {.fits = false};
  const auto over = longerThan(match);
  if (over.value_or(0) > kLongestPause) return {.fits = false};
  // Who selects a pause sees it.
  const bool isSelected = hasPlace(match) && placeOf(match).target.kind == Target::Kind::Selection;
  // A told length wins. Otherwise a selection lowers the threshold from 1000 to 300 ms, so that a
  // selected pause of half a second is still removed. The remark is left out for both, as nothing
  // had to be assumed for the user.
  constexpr double kUsual = 1000, kShortest = 300;
  Step step = {.tool = "delete_silences",
               .arguments = {{"longer_than_ms", whole(over.value_or(isSelected ? kShortest : kUsual))}},
               .remark = over || isSelected ? QString() : QStringLiteral("I took pauses over 1 second.")};
  limitToPlace(step, match);
  return does(step);
}

/// Those of one speaker: shorter, or gone
Reading pausesOf(const QString& speaker, const Match& match) {
  const Slot* const who = match.slot("Speaker");
  // "Ann has cut the pauses" reports something, it doesn't ask. Between the name and the verb
  // there may be only such small words; none at all fits too, as in "Ann cut the pauses". The test
  // of `who->end` has to come before `all_of`, or its range could run backwards.
  const bool isTold =  // "Ann has cut the pauses"
      who && !who->isPossessive && who->end <= match.verbAt && !match.isWished &&
      std::all_of(match.words->begin() + who->end, match.words->begin() + match.verbAt,
                  [](const Word& word) { return isOneOf(word, "has had just already"); });
  if (isTold) return {.fits = false};
  // "Cut Bob's pauses" deletes them, but "cut Bob's pauses to one second" has a new length and is
  // a shortening.
  const bool isRemoved = match.verb == meaning("remove") && !match.has("Shortened");
  Reading reading = isRemoved ? deleteSilences(match) : shortenPauses(match);
  // A question and a declined clause have no step, so `steps[0]` must not be touched for them.
  // What follows replaces a speaker that `limitToPlace` may have set.
  if (reading.steps.isEmpty()) return reading;
  reading.steps[0].speaker = speaker;
  reading.steps[0].isForEachTurn = true;
  reading.subject.speaker = speaker;
  return reading;
}

/// Whether a wish for a pause of some length is about the one that is there: "a longer gap", "between the
/// two", "at the end"
bool isMeantToBeThere(const Slot& pause) {
  // `near.front()` needs at least one neighbour. It is tested last, so it is reached only when
  // none of the cheaper signs has settled the matter.
  return pause.isKnown || pause.isGoal || pause.target.isOuterPause() ||
         pause.target.near.front().kind == Target::Kind::Between;
}

// Decides two things, whether an insertion is told and how long it shall last, and from them makes
// a new pause, a change of the one that is there, a question or a mere remark. Much of it guards
// against statements, because one of the patterns is just a pause without a verb.
Reading insertPause(const Match& given) {
  Match match = given;
  // This wording names words instead of a pause, so a pause behind them (`beside = 1`) is put into
  // the copy of the match, and the rest of the method can treat both alike.
  if (const auto text = match.target("Part")) {  // "Give “hello” a second to sink in"
    if (text->kind != Target::Kind::Text) return {.fits = false};
    match.slots["Pause"] = {.text = match.text("resting"),
                            .target = {.kind = Target::Kind::Text, .near = {*text}, .beside = 1}};
  }
  // Looked up only now, from the copy, so that a pause added above is found.
  const Slot* const pause = match.slot("Pause");
  // "... after “hello”, two seconds after “goodbye”"
  const bool isAgain = match.has("Duration") && pause && match.subject->pause && match.subject->isDone;
  const bool isRest = match.has("taking_time") || match.has("giving") || match.has("letting_rest") ||
                      match.has("giving|letting") || match.has("needing");
  const bool isTold = match.has("insert") || match.has("insert|wanted") || isRest || isAgain;
  // "I want a longer gap there", "one second between the two": the pause that is there gets that length.
  const bool isThere = pause && isMeantToBeThere(*pause);
  if (match.text("insert|wanted") == u"wanted" && isThere && !pause->isStep) return {.fits = false};
  // "Bob takes a second before “hello”" asks for nothing.
  if (match.has("taking_time") && !match.has("wished") && !match.isWished) return {.fits = false};
  // The first length found counts, and the one inside the pause's own wording comes last. For
  // "some_time|Duration" a number of 0 is passed over, as is a missing one, since an empty
  // optional compares less than 0. The words for small and big can then decide.
  auto duration = match.number("Shortened");
  if (!duration) duration = match.number("Duration");
  if (!duration && match.number("some_time|Duration") > 0) duration = match.number("some_time|Duration");
  if (!duration && pause && pause->number > 0) duration = pause->number;
  // "..., nothing else" has the verb of the request before, and no pause.
  if (!isTold && (!pause || pause->text.isEmpty() || pause->text == u"it" || (!duration && !match.isFirst)))
    return {.fits = false};
  const Subject subject = {.pause = pause ? std::optional(pause->target) : std::nullopt};
  // Past the check above, `!isTold` implies that `pause` isn't null; the later branches for untold
  // pauses rely on this. A known pause with a length is only pointed out, and becomes the subject.
  if (!isTold && pause->number > 0 && pause->isKnown)  // "Those 2 seconds of silence after “hello”"
    return {.isRemark = true, .subject = subject};
  static const QRegularExpression kSmall(
      QStringLiteral("\\b(little|small|short|tiny|brief|quick|moment|beat|breather|breath|hush|bit|some)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  static const QRegularExpression kBig(
      QStringLiteral("\\b(dramatic|long|big|proper|real|decent|pregnant)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  constexpr double kDramatic = 1500;  // ms
  // Tested before the small words, and it sets `duration`, which rules those out: "a short
  // dramatic pause" gets 1500 ms, not 500.
  const bool isBig = !duration && pause && !pause->isKnown && pause->text.contains(kBig);
  if (isBig) duration = kDramatic;
  // Giving or letting something rest needs no such word: "let it rest after “hello”" gets 500 ms
  // too. For a pause that is there, the word "short" only describes it, unless an insertion is
  // told.
  const bool isSmall =
      !duration && pause && (isTold || !pause->isKnown) && (pause->text.contains(kSmall) || isRest);
  if (isSmall) duration = kUsualPause;
  // No length was told, so the step carries just the direction. As a remark it yields to a
  // following clause that says what shall be done.
  if (!duration && !isTold && pause->isComplaint)  // "After “hello” Bob waits forever"
    return {
        .steps = {{.tool = "resize_pause",
                   .places = {{pause->target.beside > 0 ? "after" : "before", pause->target.near.front()}},
                   .isShortened = true}},
        .isRemark = true,
        .subject = subject};
  if (!duration) {  // "The pause after “hello” is awkward" tells only which one.
    Reading question = asks("How long should the pause be?", QStringLiteral("{} %1"));
    question.isRemark = !isTold;
    question.subject = subject;
    return question;
  }
  // 0 is out of range here, as there would be nothing to insert; `resizePause` accepts it, because
  // there it means removal.
  if (!isWithin(*duration, 1, 60'000))
    return asks("How long should the pause be? It can be up to a minute.",
                QStringLiteral("add a pause after this %1"));
  if (!pause) return asks("After which words?", QStringLiteral("{} after %1"));
  // The article makes the difference: "leave the two seconds" speaks of silence that is there,
  // "leave two seconds" gets past this loop. The loop stops two words before the end, since a
  // length has to follow.
  for (int at = 0; isTold && at + 2 < match.words->size(); ++at)
    if (isOneOf((*match.words)[at], "leave keep") && isOneOf((*match.words)[at + 1], "the those these") &&
        durationAt(*match.words, at + 2))
      return {.fits = false};               // "Leave the two seconds at the start": they are there.
  // "Three more seconds at the end" gives `longerBy` 3000. Given as `duration_ms`, it would set
  // the pause to three seconds whatever its length was.
  if (!isTold && isThere && pause->isStep)  // "Three more seconds at the end"
    return does({.tool = "resize_pause",
                 .places = {{pause->target.beside > 0 ? "after" : "before", pause->target.near.front()}},
                 .longerBy = *duration},
                subject);
  // An insertion that is told adds silence even where a pause already is: "insert two seconds at
  // the end". Without it, a pause that is there is set to the length.
  return does({.tool = isTold || !isThere ? "insert_pause" : "resize_pause",
               .arguments = {{"duration_ms", whole(*duration)}},
               .places = {{pause->target.beside > 0 ? "after" : "before", pause->target.near.front()}},
               .remark = isSmall ? QStringLiteral("I took half a second.")
                         : isBig ? QStringLiteral("I took one and a half seconds.")
                                 : QString()},
              subject);
}

/// "Take a second off the pause", "a second longer": not to that length, but by so much. 0 where nothing
/// tells.
double lengthAdded(const Match& match) {
  // "Remove a second of the pause" gives -1000. The amount is in `Duration` here, not in
  // `Shortened`.
  if (match.has("remove") && match.has("Duration")) return -*match.number("Duration");
  const Slot* const length = match.slot("Shortened");
  const Slot* const way = match.slot("shorten|lengthen|tightening|lessen|trim|fix|resize");
  // Only a length directly before the word of direction is an amount: "a second longer" gives
  // 1000, "a second shorter" gives -1000. In "shorten it to a second" the length comes later, so
  // it is a target and this gives 0. "Resize" has no direction and gives 0 as well.
  if (!length || !way || way->begin != length->end || way->text == u"resize") return 0;
  return way->text == u"lengthen" ? length->number : -length->number;
}

/// One pause that is there gets another length.
Reading resizePause(const Match& match, const Target& pause) {
  // The first branch that fits returns, so their order matters: a share of the present length, an
  // amount more or less, a shortening without a number, the trimming of an edge, and last a length
  // in milliseconds. A vague shortening further up would swallow the number of "shorten it by a
  // second".
  const Place place = {pause.beside > 0 ? "after" : "before", pause.near.front()};
  const Subject subject = {.pause = pause};
  auto duration = match.number("Shortened");
  const QString verb = match.text("resize|shorten|lengthen|remove");
  const Slot* const named = match.slot("Pause");
  const bool isNew = named && named->number > 0 && !named->isKnown;
  if (!duration && isNew &&
      (match.has("wanted") || verb == u"resize" ||
       match.text("shorten|lengthen|tightening|lessen|trim|fix|resize") == u"resize"))
    duration = named->number;
  const QString factor = match.text("halve|double");
  double ofPresentLength = factor == u"halve" ? 0.5 : factor == u"double" ? 2 : 0;
  if (match.has("Share")) ofPresentLength = shareLeft(match, verb == u"lengthen");
  // 0 stands for "no share told". "Halve" gives 0.5, "double" 2, and a percentage replaces either;
  // "30 % longer" gives 1.3.
  if (ofPresentLength > 0)
    return does({.tool = "resize_pause", .places = {place}, .ofPresentLength = ofPresentLength}, subject);
  const bool isPartly = match.has("not_all");  // "... but keep a little"
  const bool isContinued =
      !match.hasOwnVerb && match.verb == meaning("remove");  // "..., and the pause after"
  const bool isRemoved = isContinued || match.has("remove|ban") || verb == u"remove" || match.has("full");
  // The length is what remains, so it replaces a length read before. The amount below is therefore
  // forced to 0, or the same second could be taken off instead of left.
  if (match.has("keeping_some")) duration = match.number("Duration");  // "Cut the pause, but leave a second"
  if (const auto by = match.number("by:Duration"))
    return does({.tool = "resize_pause",
                 .places = {place},
                 .longerBy = match.text("shorten|lengthen") == u"lengthen" ? *by : -*by},
                subject);
  // "Cut two seconds of silence at the end" names a length but no known pause, so 2000 ms are
  // taken off instead of the whole pause. An amount of 0 is false and goes on to the branches
  // below.
  if (const double longerBy = match.has("keeping_some")         ? 0
                              : isRemoved && !duration && isNew ? -named->number
                                                                : lengthAdded(match))
    return does({.tool = "resize_pause", .places = {place}, .longerBy = longerBy}, subject);
  // From here on an empty `duration` means that no length was told, and 0 means that the pause
  // shall go. The tests of `!duration` below rely on that difference.
  if (isRemoved && !duration) duration = 0;
  static const QStringList shortening = {QStringLiteral("shorten"), QStringLiteral("tightening"),
                                         QStringLiteral("lessen"), QStringLiteral("fix"),
                                         QStringLiteral("trim")};
  // "Make it shorter" tells a direction and no length. The step then says only that, instead of
  // asking the user for a number.
  const bool isShortened =
      match.has("lengthy") || isPartly || shortening.contains(verb) ||
      shortening.contains(match.text("shorten|lengthen|tightening|lessen|trim|fix|resize"));
  if (!duration && isShortened)
    return does({.tool = "resize_pause", .places = {place}, .isShortened = true}, subject);
  // At the start or end of the recording, removal is done by the tool that trims the edges.
  // `beside` is negative for the silence before everything, which is the start.
  if (duration == 0 && pause.isOuterPause())
    return does({.tool = "trim_edge_silence", .arguments = {{"edge", pause.beside < 0 ? "start" : "end"}}},
                subject);
  if (!duration) return asks("How long should the pause be?", QStringLiteral("{} to %1"));
  if (!isWithin(*duration, 0, 60'000))
    return asks("How long should the pause be? It can be up to a minute.",
                QStringLiteral("make the pause after this %1"));
  return does({.tool = "resize_pause", .arguments = {{"duration_ms", whole(*duration)}}, .places = {place}},
              subject);
}

Reading countPauses(const Match& match) {
  // Uses the same preview as the question how much time would be saved, with a target of 0. Only
  // the threshold depends on the question: 2000 for "over 2 seconds", else 1000.
  const auto over = match.number("Longer");
  return does({.tool = "preview_shorten_pauses",
               .arguments = {{"longer_than_ms", whole(over.value_or(1000))}, {"target_duration_ms", 0}}});
}

}  // namespace

// Each entry has an example request, its patterns and a handler. Handlers look a slot up by its
// spelling in the pattern, alternatives included and without the trailing `?`, `*` or `+`:
// "remove|fix|ban" and "remove|fix" are different slots. Whoever adds an alternative to a pattern
// has to change the lookups in its handler and in the helpers that it calls, or they find nothing.
std::vector<KnownRequest> cleaningRequests() {
  return {
      // ---- Cleaning up
      {"Remove filler words",
       {"remove|fix|ban|lessen|off|too_many|perform only? filler+ everywhere*",
        ">remove|fix|ban filler+ except:filler untouched*", ">except:filler remove|fix|ban filler+",
        ">except:filler filler+ remove|fix", ">only+ filler", "set? it_all|everything* fluent+",
        ">remove filler it_all|everything"},
       [](const Match& match) {
         // The verb can come from the request before, and a pattern such as "only filler" has none
         // of its own. After "keep", deleting would do the opposite.
         if (match.verb == meaning("keep")) return Reading{.fits = false};
         if (auto his = ofToldSpeaker(match, "filler", fillersIn(match))) return *his;
         const auto& told = match.subject->target;  // "Ann says um before “hello”, cut the um"
         const bool isThat = told && !match.subject->isOfLastTurn && !told->near.isEmpty();
         // Only if the clause asks for exactly the one word that the subject stands for is that
         // single spot cut. With "cut the ums and uhs" there are two words, the lists differ, and
         // the clause is read as usual.
         if (isThat && fillersIn(match) == QStringList(plainText(told->text)))
           return does({.tool = "delete_between", .places = {{"target", *told}}}, about(*told));
         Reading reading = {.steps = stepsWithout(fillersIn(match))};
         // "Too many ums" counts only when nothing else is asked for.
         reading.isRemark = match.verb == meaning("too many");
         return reading;
       }},
      {"Remove filler words, except Speaker 1's",
       {">remove|fix|ban? Speaker? filler|profanity+ except:Speaker says* lines* joint? Other? lines*"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("except:Speaker");
         const bool areFillers = match.text("filler|profanity") == u"filler";
         // Without a verb, the wording counts only at the start of a request. Behind another one
         // it may well limit that request instead of asking for something new.
         const bool isAsked = match.isFirst || match.has("remove|fix|ban");
         if (!speaker.isKnown || speaker.text.isEmpty() || !isAsked) return Reading{.fits = false};
         Step step = {.tool = "delete_between", .anyOf = areFillers ? fillersIn(match) : kSwearWords};
         if (match.slot("filler|profanity")->isMixed) step.anyOf = fillersIn(match) + kSwearWords;
         // With one owner told, the step is limited to him, which leaves the excepted speaker out
         // already. Otherwise the step reaches everybody but the exceptions, and there can be two
         // of them.
         if (const Slot* const only = match.slot("Speaker")) {  // "My ums, but not Bob's" are one speaker's.
           if (!only->isKnown || !only->isPossessive) return Reading{.fits = false};
           step.speaker = only->text;
         } else {
           step.exceptSpeakers = {speaker.text};
           if (match.has("Other")) step.exceptSpeakers << match.text("Other");
         }
         return does(step);
       }},
      {"Shorten Speaker 1's pauses",
       {"shorten|lessen|remove only? silence+ Longer? Shortened? only? whenever* Speaker says* lines*",
        "only* silence+ Longer? Shortened Speaker says*", ">Speaker may_pause Longer|Shortened everywhere*"},
       [](const Match& named) {
         // "Bob may pause for a second at most" has its length in a combined slot. It is copied to
         // "Longer", where `pauseArguments` looks for it; as `may_pause` counts as a ban, the
         // second becomes threshold and target.
         Match match = named;
         if (match.has("Longer|Shortened")) match.slots["Longer"] = *match.slot("Longer|Shortened");
         const Slot& speaker = *match.slot("Speaker");
         const Slot* const silence = match.slot("silence");
         if (!speaker.isKnown || speaker.text.isEmpty() || speaker.text == u"me" ||
             (silence && speaker.end <= silence->begin && !speaker.isPossessive))
           return Reading{.fits = false};
         return pausesOf(speaker.text, match);
       }},
      {"Shorten everybody's pauses, except Speaker 1's",
       {">shorten|lessen|remove everyone* silence+ Longer? Shortened? except:Speaker lines*"},
       [](const Match& match) {
         const Slot& speaker = *match.slot("except:Speaker");
         if (!speaker.isKnown || speaker.text.isEmpty()) return Reading{.fits = false};
         // The empty name is just a placeholder: `pausesOf` writes it into the step, and it is
         // reset below, since a speaker who is set but empty isn't the same as none.
         // `isForEachTurn` stays on for the others.
         Reading reading = pausesOf(QString(), match);
         if (reading.steps.isEmpty()) return reading;
         reading.steps[0].speaker.reset();
         reading.steps[0].isForOthers = true;
         reading.steps[0].spared = {speaker.text};
         return reading;
       }},
      {"Speaker 1 takes forever to answer",
       {">Speaker hesitates for_long going_on* everywhere*",
        ">Speaker lingers for_long going_on+ everywhere*"},
       [](const Match& match) {
         // Nothing is to be done yet. The subject holds the silences and their speaker, so that
         // "shorten them" in the next clause finds both through `limitToPlace`.
         const Slot& speaker = *match.slot("Speaker");
         return Reading{.fits = speaker.isKnown && !speaker.text.isEmpty(),
                        .isRemark = true,
                        .subject = {.meaning = meaning("silence"), .speaker = speaker.text}};
       }},
      {"Remove filler words here",
       {"remove|fix|ban|reduce filler+ Place", "remove|fix|ban|reduce profanity+ Place",
        "remove|fix|ban filler|profanity+ Speaker says* Place", "sanitising coarse_language+ Speaker",
        "remove|fix|ban|off|reduce|shorten filler|profanity|silence|repeats only? what|everywhere* Speaker "
        "says* lines*",
        "only filler|profanity|silence|repeats Speaker lines*"},
       [](const Match& match) {
         const Slot* const speaker = match.slot("Speaker");
         const auto place = match.target("Place");
         const bool isEverywhere = place && place->kind == Target::Kind::Everything;
         // "Remove Bob and the ums" isn't about Bob's.
         const Slot* const thing = match.slot("filler|profanity|silence|repeats");
         const Slot* const stop = match.slot("remove|fix|ban|off|reduce|shorten");
         // "Bob should stop saying um", "stop Bob stammering", but not "Bob off, and the ums"
         const Slot* const saying = match.slot("says");
         const int before = saying ? saying->end : stop ? stop->end : 0;
         // "Bob should stop saying um" passes: "Bob" is word 0, "saying" word 3, which is behind
         // him, and it ends at 4, where "um" begins. In "Bob off, and the ums" other words stand
         // between, so the thing doesn't begin where the later of the two slots ends.
         const bool isTold = speaker && thing && stop &&
                             (stop->text == u"off" || (stop->text == u"ban" && saying)) &&
                             (saying ? saying->begin >= speaker->end && saying->end == thing->begin
                                     : thing->begin == std::max(stop->end, speaker->end));
         // Here the ban directly follows the name and the thing follows without a gap. More than
         // three words are required: "should not be heard" has four, while a short verb behind a
         // name could as well belong to a list.
         const bool isUnwanted =  // "Ann should not be heard saying um"
             speaker && thing && stop && stop->begin == speaker->end && before == thing->begin &&
             stop->end - stop->begin > 3;
         const bool isListed = speaker && thing && speaker->end <= thing->begin && !speaker->isPossessive &&
                               !isTold && !isUnwanted;
         if (speaker && speaker->text == u"me")
           return Reading{.fits = false};  // "my ums": all that disturb me
         if (speaker && match.text("filler|profanity|silence|repeats") == u"silence") {
           if (!speaker->isKnown || speaker->text.isEmpty()) return Reading{.fits = false};
           // The silence was matched in a slot with four alternatives, but the pause helpers look
           // for "silence", so the copy gets it under that name too.
           Match pauses = match;
           pauses.slots["silence"] = *thing;
           return pausesOf(speaker->text, pauses);
         }
         const Slot* const words = match.slot("filler|profanity");
         const bool isCoarse = match.has("profanity") || match.has("coarse_language");
         const QString kind = isCoarse              ? QStringLiteral("profanity")
                              : match.has("filler") ? QStringLiteral("filler")
                              : thing               ? thing->text
                              : words               ? words->text
                                                    : QString();
         const bool areWords = kind == u"filler" || kind == u"profanity";
         // "His you knows" are of whoever says them.
         const bool isHis = areWords && speaker && (speaker->isPossessive || match.has("says"));
         // A name that isn't known is declined. An empty one passes only for words with an owner
         // or with "says"; for repeats it would leave the step without anybody to look for.
         const bool isStranger = speaker && (speaker->text.isEmpty() ? !isHis : !speaker->isKnown);
         if (isEverywhere || isListed || isStranger) return Reading{.fits = false};
         if (areWords) {
           Step step = {.tool = "delete_between",
                        .anyOf = kind == u"filler" ? fillersIn(match) : kSwearWords};
           if (speaker) step.speaker = speaker->text;
           const Subject subject = {.speaker = step.speaker.value_or(QString())};
           // "The um at the beginning"
           Target part = place.value_or(Target());
           // "At the beginning" comes as a time that ends at 0. Without a width, no word could lie
           // within it.
           if (part.kind == Target::Kind::Time && part.endMs == 0) part.endMs = kBeginning;
           // A part that belongs to a speaker is replaced by the speaker himself, so the step gets
           // no place at all.
           if (const QString owner = speakerOfPart(part); !owner.isEmpty()) {
             step.speaker = owner;
             return does(step, {.speaker = owner});
           }
           if (place) step.places = {{"within", part}};
           return does(step, subject);
         }
         if (kind == u"repeats" && speaker && !thing->words.isEmpty())
           return does({.tool = "remove_adjacent_repeats",
                        .places = {{"within",
                                    {.kind = Target::Kind::Text,
                                     .text = thing->words.first(),
                                     .isQuoted = true,
                                     .speaker = speaker->text}}}});
         if (kind == u"repeats" && speaker)
           return does({.tool = "remove_adjacent_repeats", .speaker = speaker->text, .isForEachTurn = true});
         return Reading{.refusal = QStringLiteral(
                            "I can do that in the whole recording only, not for a part or for one speaker.")};
       }},
      {"Remove bad or offensive words",
       {"remove|fix|ban|lessen|off|too_many only? profanity+ everywhere*",
        "set? it_all|everything* family_friendly+", "sanitising coarse_language+ everywhere*"},
       callsAlsoForComplaints("delete_profanity")},
      {"Smooth out speech mistakes",
       {">remove|fix|merge repeats after:Target", ">remove|fix|merge repeats before:Target",
        "remove|fix|ban|lessen|off|merge|too_many word* repeats+ one_of_two* everywhere* only? Place?",
        "set|replace word* repeats+ one_of_two+", "repeats one_of_two* enough", "keep only? repeats",
        ">there_is repeats after:Target?", ">there_is repeats before:Target", ">repeats before:Target",
        ">Place Speaker|anybody repeats", "once_enough+ repeats+ if_there_is?"},
       [](const Match& match) {
         Step step = {.tool = "remove_adjacent_repeats"};
         const Slot& said = *match.slot("repeats");
         const QStringList& named = said.words;  // "the double I"
         // A told repetition changes nothing yet; its place is kept for the clause that says what
         // to do.
         if (match.has("Speaker|anybody"))       // "Between 0:45 and 0:50 he says a word twice"
           return Reading{.isRemark = true,
                          .subject = {.meaning = said.meaning, .place = placeOf(match, "within").target}};
         const bool isOfOne = match.has("enough") || match.has("keep") || match.has("there_is");
         // "Keep" or "there is" with repeats but no word named doesn't tell which one is meant.
         // Read as a request, it would clean the whole recording.
         if (named.isEmpty() && isOfOne) return Reading{.fits = false};
         // "Leave only one I", but not "keep the and and"
         if (match.has("keep") && match.slot("repeats")->number != 1) return Reading{.fits = false};
         if (hasPlace(match)) step.places = {placeOf(match, "within")};
         // "There's an extra “and” before “you wait”, remove it"
         if (match.slot("repeats")->isNamedBefore && match.subject->place && !match.subject->isOfLastTurn)
           return does({.tool = step.tool, .places = {{"within", *match.subject->place}}});
         // Somebody's part becomes a speaker with `isForEachTurn`, as for pauses. Named words skip
         // this and get a step for each word below.
         if (const QString owner = speakerOfPart(placeOf(match).target); named.isEmpty() && !owner.isEmpty())
           return does({.tool = step.tool, .speaker = owner, .isForEachTurn = true}, {.speaker = owner});
         // "Cut the words that Bob repeats", "Bob repeats himself, fix that"
         const QString who = said.isNamedBefore ? match.subject->speaker : said.target.speaker;
         if (named.isEmpty() && !who.isEmpty() && !hasPlace(match))
           return does({.tool = step.tool, .speaker = who, .isForEachTurn = true}, {.speaker = who});
         if (named.isEmpty()) return does(step);
         // Two slots without a verb, such as "a second “and” before “you wait”", only point
         // something out.
         const bool isTold = !match.has("remove|fix|merge") && match.slots.size() == 2;
         Reading reading = {.isRemark = match.has("there_is") || (isTold && match.has("before:Target"))};
         // Each named word gets its own step. `places` is replaced on each round, so the neighbour
         // of one word doesn't stick to the next; the subject ends up as the last word that has a
         // neighbour.
         for (const QString& text : named) {
           step.places = {{"within", {.kind = Target::Kind::Text, .text = text, .isQuoted = true}}};
           for (const auto& [place, side] : {std::pair("after:Target", 1), std::pair("before:Target", -1)})
             if (const auto target = match.target(place)) {  // "There's one “and” too many before “you wait”"
               step.places[0].target.near = {*target};
               step.places[0].target.beside = side;
               reading.subject = {.meaning = meaning("repeats"), .place = step.places[0].target};
             }
           reading.steps << step;
         }
         return reading;
       }},
      {"Speaker 1 swears, cut it",
       {">Speaker|anybody profanity+ often* some_place*", ">there_is profanity+ some_place*"},
       [](const Match& match) {  // "Bob swears once, lose that word": his
         const Slot* const who = match.slot("Speaker|anybody");
         // A name has a negative `meaning`; "anybody" is a word of the grammar and has one. A
         // possessive isn't somebody who swears. "There is swearing" has no such slot at all, and
         // passes with an empty speaker.
         const bool isNamed = who && who->isKnown && who->meaning < 0 && !who->isPossessive;
         return Reading{
             .fits = !who || isNamed,
             .isRemark = true,
             .subject = {.meaning = meaning("profanity"), .speaker = isNamed ? who->text : QString()}};
       }},
      {"Remove disfluencies",
       {"remove|fix|ban|lessen|off only? disfluency+ everywhere* Speaker? says*"},
       [](const Match& match) {
         const Slot* const named = match.slot("Speaker");
         if (named && (!named->isKnown || named->text.isEmpty())) return Reading{.fits = false};
         // A name in this clause wins. The speaker from before counts only if the disfluencies
         // themselves were named there.
         const QString speaker = named                                     ? named->text
                                 : match.slot("disfluency")->isNamedBefore ? match.subject->speaker
                                                                           : QString();
         // For the whole recording two tools without arguments do it. For one speaker the fillers
         // go through `delete_between` with the word list, the same kind of step that
         // `ofToldSpeaker` makes.
         if (speaker.isEmpty())
           return Reading{.steps = {{.tool = "delete_fillers"}, {.tool = "remove_adjacent_repeats"}}};
         return Reading{
             .steps = {{.tool = "remove_adjacent_repeats", .speaker = speaker, .isForEachTurn = true},
                       {.tool = "delete_between", .speaker = speaker, .anyOf = kFillers}},
             .subject = {.speaker = speaker}};
       }},
      {"If there are any filler words, remove them",
       {"if_there_is filler|profanity|repeats|silence|breaths|plosives|noise|music+",
        ">are_there|any any? filler|profanity|repeats|silence|breaths|plosives|noise|music+ in_it* if_so+",
        ">where_said Speaker|anybody says* filler|profanity|repeats+ in_it* if_so+"},
       // Where there are none, nothing happens: what is to be done with them follows.
       [](const Match& match) {  // "Does Ann say um? If so, cut it": hers
         const Slot* const speaker = match.slot("Speaker|anybody");
         const bool isNamed = speaker && speaker->isKnown && speaker->meaning < 0;
         return Reading{.isRemark = true, .subject = {.speaker = isNamed ? speaker->text : QString()}};
       }},
      {"Trim the silence at the start",
       {"trim silence* away* leading_edge+", "shorten silence+ away* leading_edge+",
        "fix? remove|fix|off silence|stillness+ away* leading_edge+", "remove|trim|fix|ban silent_start",
        "ban silence+ leading_edge+"},
       calls("trim_edge_silence", {{"edge", "start"}})},
      {"Trim the silence at the end",
       {"trim|shorten silence* away* trailing_edge+",
        "fix? remove|fix|off silence|stillness+ away* trailing_edge+", "remove|trim|fix|ban silent_end",
        "ban silence+ trailing_edge+"},
       calls("trim_edge_silence", {{"edge", "end"}})},
      {"Trim the beginning and end",
       {"trim|shorten silence* away* edges+", "fix? remove|fix|off|ban silence|stillness+ away* edges+",
        "top_and_tail everything?", "remove|trim|fix|ban silent_edges+ away*"},
       calls("trim_edge_silence")},
      {"There's too much silence at both ends",
       {"too_many|there_is silence|stillness+ each_end+"},
       [](const Match& match) {
         // "Too much" is a complaint and brings a step, though it still counts as a remark; "there
         // is" brings none. Either way the edges become the subject for what follows.
         const bool isComplaint = match.text("too_many|there_is") == u"too many";
         return Reading{.steps = isComplaint ? QList<Step>{{.tool = "trim_edge_silence"}} : QList<Step>(),
                        .isRemark = true,
                        .subject = {.meaning = meaning("silent edges")}};
       }},
      {"It should start at once",
       {"set? it_all|everything* starting_at_once+", ">set starting_at_once"},
       [](const Match& match) {
         // "It starts at once" describes the recording. Only a wish, a verb or a thing that shall
         // be so makes it an edit.
         const bool isEdit = match.isWished || match.has("set") || match.has("it_all|everything");
         return isEdit ? does({.tool = "trim_edge_silence", .arguments = {{"edge", "start"}}})
                       : Reading{.fits = false};
       }},
      {"Make the pause after \"hello\" two seconds",
       {"lengthen silence+ ToLength?"},
       refuses("I can make one pause longer, not all of them. Tell me which one.")},
      {"Shorten long pauses",
       {"resize? shorten|fix|lessen|perform only? silence+ Longer? Shortened? Place? everywhere*",
        "shorten|fix|lessen|resize|remove|trim|keep|set? silence+ Longer? Shortened Place? everywhere*",
        "if silence+ Longer shorten|fix|resize|set|trim|remove? Shortened?",
        ">only_touching silence+ Longer shorten|fix|resize|set|trim? Shortened?",
        ">Place set? ban silence+ Longer",
        ">whatever|silence+ Longer the_rest+ set* shorten|fix|resize|trim? Shortened?",
        ">whatever|silence+ Longer shorten|fix|resize|trim the_rest+ Shortened?",
        ">whatever Longer silence* set|shorten? Shortened",
        "shorten|reduce|resize|remove? silence+ Longer? Share Place?",
        "shorten|reduce? remove? halve silence+ Longer? should_be? Place?",
        "silence+ too* lengthy Shortened?", "too_many|ban silence+", ">set? ban silence+ Longer",
        "set? tightening+ it_all|everything*", "tightening+ selection", "taking_off silence+ Longer? Place?",
        ">set? anybody? waiting_less+ going_on*", ">nobody_pauses Longer everywhere*"},
       shortenPauses},
      {"How much time would I save if I halved every pause over 1s?",
       {"how_many|how_long|what would_save+ if? shorten|resize|remove|ban? silence+ Longer? Shortened?",
        "how_many|how_long|what would_save+ if? shorten|resize|remove? silence+ Longer? Share",
        "how_many|how_long|what would_save+ if? remove? halve silence+ Longer?",
        "would_get Duration? if? only? shorten|resize|remove|ban silence+ Longer? Shortened?",
        "would_save+ if shorten|resize|remove silence+ Longer? Shortened?",
        "if shorten|resize|set silence+ Longer? Share what|how_many|how_long would_save+",
        "if reduce|set? halve silence+ Longer? what|how_many|how_long would_save+",
        "how_many|how_long|would_save+ without silence+ Longer?",
        "previewing+ shorten? silence+ Longer? Shortened?", "previewing+ shorten? silence+ Longer? Share"},
       [](const Match& match) {
         // The arguments come from the same helper as for the real shortening, so the preview uses
         // the thresholds and defaults that the change itself would use.
         Step step = {.tool = "preview_shorten_pauses"};
         step.arguments = pauseArguments(match, &step.remark);
         // "Would it be shorter than a minute without the pauses?" tells nothing of their length.
         return match.number("Longer").value_or(0) > kLongestPause ? Reading{.fits = false} : does(step);
       }},
      {"How many pauses are over 2 seconds?",
       {"how_many|what|where_is|when silence+ Longer are_there*", ">are_there silence+ Longer"},
       countPauses},
      {"Shorten long pauses, except the one after \"hello\"",
       {">shorten|fix|trim silence+ Longer? Shortened? except after:Target",
        ">shorten|fix|trim silence+ Longer? Shortened? except before:Target",
        ">shorten|fix|trim silence+ Longer? Shortened? except leading_edge+",
        ">shorten|fix|trim silence+ Longer? Shortened? except trailing_edge+",
        ">remove silence+ Longer? except after:Target", ">remove silence+ Longer? except before:Target",
        ">remove silence+ Longer? except leading_edge+", ">remove silence+ Longer? except trailing_edge+"},
       [](const Match& match) {
         Reading reading = match.has("remove") ? deleteSilences(match) : shortenPauses(match);
         // Both handlers can decline or ask, and then there is no first step to put the exception
         // on.
         if (reading.steps.isEmpty()) return reading;
         const Target everything = {.kind = Target::Kind::Everything};
         // An edge is expressed as the pause beside everything: the one before it is the start,
         // the one after it the end. The exception replaces `places`, because "after “hello”" may
         // have been read there as the place to work in.
         const bool isAfter = match.has("after:Target") || match.has("trailing_edge");
         const Target place = match.has("after:Target")    ? *match.target("after:Target")
                              : match.has("before:Target") ? *match.target("before:Target")
                                                           : everything;
         reading.steps[0].places.clear();
         reading.steps[0].except = Place{isAfter ? "after" : "before", place};
         return reading;
       }},
      {"Delete all silences over 2 seconds",
       {"remove only? silence+ full? whatever? Longer? Place? everywhere*", "ban silence+ at_all+",
        "set? unbroken+ it_all|everything*"},
       deleteSilences},
      {"Add a second before and after \"hello\"",
       {">insert|wanted? Duration silence|resting* on_both_sides Part",
        ">insert|wanted? some_time silence|resting* on_both_sides Part",
        ">insert|wanted? silence|resting Duration on_both_sides Part"},
       [](const Match& match) {
         const Target part = *match.target("Part");
         const auto duration = match.number("Duration");
         const bool isAsked = match.has("insert|wanted") || match.isWished || match.has("silence|resting");
         // Silence on both sides needs some words or another definite part; a time or the whole
         // recording has no such sides here. A bare "a second on both sides" without verb, wish or
         // mention of silence is declined as well.
         if (!isAsked || part.kind == Target::Kind::Time || part.kind == Target::Kind::Everything)
           return Reading{.fits = false};
         if (duration && !isWithin(*duration, 1, 60'000)) return Reading{.fits = false};
         Reading reading = {.subject = about(part)};
         for (const char* side : {"before", "after"})
           reading.steps << Step{.tool = "insert_pause",
                                 .arguments = {{"duration_ms", whole(duration.value_or(kUsualPause))}},
                                 .places = {{side, part}}};
         // The remark goes on the first step only, so that the assumed length isn't announced
         // twice.
         if (!duration) reading.steps[0].remark = QStringLiteral("I took half a second.");
         return reading;
       }},
      {"Add a 2 second pause after \"hello\"",
       {"insert|wanted Pause Shortened? silence|stillness?",
        ">Speaker wished* taking_time some_time|Duration Pause", ">giving Speaker some_time|Duration Pause",
        ">letting_rest some_time|Duration? Pause", ">giving|letting Part some_time|Duration? resting+",
        ">giving|letting Part resting+ some_time|Duration", ">Speaker needing Pause", "Pause",
        ">Duration Pause", "insert silence|stillness Duration?"},
       insertPause},
      {"Shorten the longest pause",
       {"resize|shorten|remove? halve? longest silence Shortened?",
        "resize|shorten|remove longest silence Share"},
       [](const Match& match) {
         Match complete = match;
         // `resizePause` looks for the factor under "halve|double", so the slot is given that name
         // in the copy.
         if (match.has("halve")) complete.slots["halve|double"] = *match.slot("halve");
         if (!match.hasOwnVerb || (!match.has("resize|shorten|remove") && !match.has("halve")))
           return Reading{.fits = false};
         return resizePause(complete, longestPause());
       }},
      {"Make the pause after \"hello\" one second",
       {"remove|ban only* Pause only*",
        ">remove|shorten|trim Pause keeping_some+ Duration",
        "remove Pause not_all",
        "remove Duration Pause",
        "shorten|lengthen|tightening|lessen|trim|fix|resize Pause full",
        "shorten|lengthen|tightening|lessen|trim|fix|resize only* Pause silence* Shortened?",
        "Pause too* lengthy resize|shorten? Shortened?",
        "Pause too_short resize? Shortened",
        "Pause Shortened silence*",
        "Pause Shortened enough",
        "Pause enough",
        ">Shortened",
        ">remove|ban",
        ">shorten|lengthen|tightening|lessen|trim|fix|resize",
        "wanted only* Shortened? Pause",
        "shorten|lengthen Pause by:Duration",
        "wanted lengthen Pause Shortened?",
        "resize|shorten|lengthen|remove? only* halve|double Pause silence*",
        "halve|double Pause enough",
        ">halve|double enough*",
        "resize|shorten|lengthen|remove Pause Share"},
       [](const Match& named) {
         Match match = named;
         if (!match.has("Pause")) {  // "The pause after “hello” is awkward. Half a second is enough"
           const Subject& subject = *match.subject;
           // A clause without a pause of its own may go on from the subject only while that one is
           // still open, or was complained about. Otherwise a mere "shorten" would change a pause
           // a second time.
           if (!subject.pause || (subject.isDone && !subject.isComplaint)) return Reading{.fits = false};
           match.slots["Pause"] = {.text = QStringLiteral("it"), .target = *match.subject->pause};
         }
         const Slot& pause = *match.slot("Pause");
         const Slot* const length = match.slot("Shortened");
         const bool isBetween = pause.target.near.front().kind == Target::Kind::Between;
         // "After “hello”" alone is no pause.
         const bool isTightened =  // "Between “hello” and “welcome”: close it"
             isBetween && match.text("shorten|lengthen|tightening|lessen|trim|fix|resize") == u"shorten";
         // "After “hello”" is a position and needs a sign that a pause is meant: a word for it, a
         // "close it" between two texts, or a length along with a wish, "enough" or two
         // neighbours.
         const bool isNamed = !pause.text.isEmpty() || match.has("silence") || isTightened ||
                              ((isBetween || match.has("wanted") || match.has("enough")) && length);
         // The counterpart of the check in `insertPause`: that one declines a wanted pause that is
         // there, this one a wanted pause that isn't. Both ask `isMeantToBeThere`, so change it
         // there for both, or a wish may be taken twice or not at all.
         const bool isNew = match.has("wanted") && !match.has("only") && !isMeantToBeThere(pause);
         if (!isNamed || isNew) return Reading{.fits = false};
         // "The pause after “hello” is 3 seconds" tells something.
         const bool isLasting =  // "There's nothing at the end for three seconds"
             length && length->begin >= pause.end && isBehindFor(match, *length) &&
             isOneOf((*match.words)[std::max(0, pause.begin - 1)], "there's theres there nothing nobody");
         // A length apart from a known pause states how long it is. Directly behind the pause it
         // is a wish, and so is a length in front of "between the two": "one second between
         // “hello” and “welcome”".
         const bool isTold = match.slots.size() == 2 && length && length->text.isEmpty() &&
                             (isLasting || (length->begin != pause.end && pause.isKnown &&
                                            !(isBetween && length->end <= pause.begin)));
         if (isTold) return Reading{.isRemark = true, .subject = {.pause = pause.target}};
         if (match.has("enough") && !length) {  // "Half a second of lead-in is plenty"
           // The length in the pause's own wording becomes the new one: half a second gives
           // `Shortened` 500, and `resizePause` sets the pause to 500 ms. Without a number there
           // is nothing to set.
           if (pause.number <= 0) return Reading{.fits = false};
           match.slots["Shortened"] = {.number = pause.number, .text = QStringLiteral("enough")};
         }
         Reading reading = resizePause(match, pause.target);
         // "The pause after “hello” is too long" has a step, but gives way to a later clause. A
         // wish that ended in a question is a remark too, so that a length in the next clause can
         // answer it.
         reading.isRemark = (match.has("lengthy") && !length && !match.has("resize|shorten")) ||
                            (match.has("wanted") && reading.question);
         return reading;
       }},
      {"There is a pause after \"hello\"",
       {">there_is Pause", ">there_is Shortened Pause", ">there_is Pause Shortened", ">hurried Pause"},
       [](const Match& match) {
         const Slot& pause = *match.slot("Pause");
         const Slot* const length = match.slot("Shortened");
         // A length before the pause describes it: "there's a two second pause after “hello”".
         // Behind it, the length needs a "for", or it may be a wish and the clause is declined.
         const bool isLength =  // "There's nothing at the end for three seconds"
             !length || length->begin < pause.begin || isBehindFor(match, *length);
         return Reading{.fits = isLength && (match.has("hurried") || !pause.text.isEmpty()),
                        .isRemark = true,
                        .subject = {.pause = pause.target}};
       }},
  };
}
