/*
 * Sorts out how a request goes on from the one before it: whether it adds to it, replaces it,
 * remarks on it or reacts to it. The checks read one shared word list that the grammar made of the
 * request, and mark parts of it as half-open spans of word indices. Small lists of words and the
 * phrase lengths that the grammar reports decide together, so a length of 0 means that a phrase
 * doesn't begin there. What remains is turned into a plan by understanding text anew, and that
 * plan may be put behind the steps that take the last change back.
 */
#include "backend/assistant/language/conversation/follow_up.h"

#include "backend/assistant/language/conversation/taking_back.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/understanding.h"

// A version has to match a known one as a whole, while part of a speaker's name is enough.
bool isOfStranger(const Step& step, const KnownRecording& recording) {
  const auto isVersion = [&](const QString& known) {
    return plainText(known) == plainText(*step.composition);
  };
  if (step.composition && !step.composition->isEmpty() &&
      std::ranges::none_of(recording.compositions, isVersion))
    return true;
  // The spaces on both sides make it match whole words only: "ann" is found in "ann smith", but
  // not in "joanne". "Me" and names that begin with "speaker" pass without a look at the known
  // speakers.
  const QString name = u' ' + plainText(step.speaker.value_or(QString())) + u' ';
  return step.speaker && name != u" me " && !name.startsWith(u" speaker ") &&
         std::ranges::none_of(recording.speakers, [&](const QString& known) {
           return (u' ' + plainText(known) + u' ').contains(name);
         });
}

bool isFreeText(const Target& target) {
  return target.kind == Target::Kind::Text && !target.text.isEmpty() && !target.isQuoted && !target.isTopic;
}

// Whatever isn't a plan is unclear. In a plan, one open step is enough to make all of it unclear:
// a free text, a selection where nothing is selected, or somebody unknown.
bool isClear(const Understanding& understanding, const KnownRecording& recording) {
  const Plan* const plan = std::get_if<Plan>(&understanding);
  const auto isOpen = [&](const Step::Place& place) {
    const bool isNowhere =
        place.target.kind == Target::Kind::Selection && !recording.hasSelection && !place.orEverything;
    return isFreeText(place.target) || isNowhere;
  };
  return plan && std::ranges::none_of(plan->steps, [&](const Step& step) {
           const bool isOfNothing = step.told && !step.arguments.contains("target_text");
           return isOfNothing || isOfStranger(step, recording) || std::ranges::any_of(step.places, isOpen);
         });
}

bool FollowUp::joins() const {
  const int begin = begun();
  // In "too loud" and "too much" the word tells a degree, so it joins nothing there.
  const auto isToo = [](const Word& word, const Word& next) {
    return word.is("too") && !isQuality(next) && !isOneOf(next, "much many little often");
  };
  const bool isSame =
      has("do") && has("that it so") && has("for with to at in") && !has("undo");  // "Do that for Ann"
  bool isMore = isSame || has("same also") || (words_.size() > 1 && isOneOf(words_.last(), "too next"));
  // Each check looks at the next word, so the loop ends before the last one. A closing "too" is
  // covered above, if it isn't the only word.
  for (int at = 0; at + 1 < words_.size(); ++at)
    isMore |= isToo(words_[at], words_[at + 1]) || (words_[at].is("as") && words_[at + 1].is("well"));
  // Where nothing follows the opening cries, there is no word at that index to look at below.
  if (isMore || begin == words_.size()) return isMore;
  const bool isPlus = words_[begin].is("plus") && words_[begin].text != u"+";
  return isPlus || isOneOf(words_[begin], "and now then next");
}

// These words count wherever they stand, and "too" and "much" needn't be neighbours.
bool FollowUp::corrects() const {
  return has("no not nope wrong meant mean sorry oops instead actually rather") ||
         (has("too") && has("much")) || (has("should") && has("been"));  // "That should have been Bob"
}

// Unlike a correction anywhere in the request, the turning phrase has to come first here, behind
// breaks and hesitation at most. An "also" or "too" anywhere overrules it, as the request then
// adds something.
bool FollowUp::changesMind() const {
  static const std::vector<int> turning = meanings({"correction", "retracting"});
  int at = 0;
  while (at < words_.size() && (words_[at].kind == Word::Kind::Break ||
                                isOneOf(words_[at], "oh ah um uh hm hmm sorry oops wait ok")))
    ++at;
  return at < words_.size() && means(at, turning) && !has("also too");
}

int FollowUp::begun() const {
  static const std::vector<int> cries = meanings({"exclaiming", "courtesy", "closing", "praise"});
  // Fillers can be what somebody talks about, not just hesitation. In "um and uh too" an "and"
  // follows the "um", so nothing is skipped and the result is 0.
  const auto isMeant = [&](int at) {  // "Um and uh too"
    const int end = int(words_.size()), length = grammar_.fillersAt(at, end).length;
    return length > 0 && at + length < end &&
           (isOneOf(words_[at + length], "and or too also as") ||
            (at + length + 1 < end && grammar_.fillersAt(at + length + 1, end).length > 0));
  };
  int at = 0;
  while (at < words_.size() && !isOneOf(words_[at], "and now then next also plus same") && !isMeant(at)) {
    int length = words_[at].kind == Word::Kind::Break;
    for (const int cry : cries) length = std::max(length, grammar_.length(at, cry));
    if (length == 0) break;
    at += length;
  }
  // The result is the number of words where only cries were said, so check it before using it as
  // an index.
  return std::min(at, int(words_.size()));
}

bool FollowUp::has(SmallWords keys) const { return hasAny(words_, keys); }

// Cuts from the request as it was typed, with its marks and capitals. The part must hold at least
// one word, since its last word is read, too.
QString FollowUp::textOf(const Span& part) const {
  const qsizetype begin = words_[part.begin].begin;
  return request_.mid(begin, words_[part.end - 1].end - begin);
}

bool FollowUp::means(int at, const std::vector<int>& any) const {
  return std::ranges::any_of(any, [&](int meaning) { return grammar_.length(at, meaning) > 0; });
}

std::vector<Grammar::Person> FollowUp::speakers() const { return grammar_.personsIn(0, int(words_.size())); }

bool FollowUp::isOnly(SmallWords words, const QList<Span>& parts, SmallWords more) const {
  return firstOther(words, parts, 0, more) == words_.size();
}

// Gives the index of the first word that is neither listed, nor in a part, nor idle, and the
// number of words if there is none. Known words are passed one by one, idle phrases as a whole.
int FollowUp::firstOther(SmallWords words, const QList<Span>& parts, int at, SmallWords more) const {
  while (at < words_.size()) {
    const bool isKnown = isOneOf(words_[at], words) || isOneOf(words_[at], more) ||
                         std::ranges::any_of(parts, [&](const Span& part) { return part.has(at); });
    const int length = isKnown ? 1 : idle(at);
    if (length == 0) break;
    at += length;
  }
  return std::min(at, int(words_.size()));
}

int FollowUp::idle(int at) const {
  static const std::vector<int> idle =
      meanings({"courtesy", "closing", "opening", "exclaiming", "joint", "correction"});
  constexpr SmallWords small =
      ("he he's she she's they they're him her his this these one ones was were been by on go give put "
       "take try use let hm ah ahh aah ohh tiny wee smidge haha wow think thought a an the it that them "
       "those of to in at for with my me i i'm we you is are be it's its that's there now then really very "
       "just quite rather pretty slightly bit little touch tad notch hair fraction make do does get have "
       "has would will should can could want need like quickly actually maybe");
  constexpr SmallWords limits =
      ("all both every each any everybody everyone different only or extra if but same back again some "
       "much half good better");
  if (words_[at].kind == Word::Kind::Break) return 1;
  const bool isLast = at + 1 == words_.size() || words_[at + 1].kind == Word::Kind::Break;
  // At the end of a clause "go" belongs to an amount that is left, so it has to be noticed.
  if (isLast && words_[at].is("go")) return 0;  // "2 more to go"
  int longest = isOneOf(words_[at], small);
  for (const int meaning : idle) longest = std::max(longest, grammar_.length(at, meaning));
  // Such a word changes how much or which things are meant. Standing alone it isn't idle, even if
  // one of the meanings covers it, but a longer phrase that holds it is.
  return longest == 1 && isOneOf(words_[at], limits) ? 0 : longest;
}

bool FollowUp::isFrame(int at) const {
  const Word next = at + 1 < words_.size() ? words_[at + 1] : Word();
  return (words_[at].is("the") && next.is("same")) ||
         (words_[at].is("i") && isOneOf(next, "meant mean wanted said only just")) ||
         (has("supposed") && isOneOf(words_[at], "that was supposed to be")) ||
         isOneOf(words_[at],
                 "and also plus same thing goes now then next again too as well please thanks no nope sorry "
                 "meant mean wanted actually only just rather instead do that make it should have been can "
                 "could we you "
                 "let's");
}

bool FollowUp::isQuestion() const {
  // The last word is read only after one was found, so an empty request does no harm here.
  const bool looksBack = has("now before") && words_.last().text == u"?";  // "Louder now?"
  return looksBack || moods_.isQuestion(0, int(words_.size()));
}

// The clause must not be empty, as its first word is read.
bool FollowUp::isRemark(Span clause) const {
  // "Now it sounds dead" is judged like "it sounds dead", while a "now" before other words stays
  // and may introduce a request.
  while (clause.begin + 1 < clause.end && words_[clause.begin].is("now") &&
         isOneOf(words_[clause.begin + 1], "it they he she this that we i i'm it's he's she's they're"))
    ++clause.begin;
  static const std::vector<int> limit = meanings({"limit"}), retracting = meanings({"retracting"});
  const Words words = words_.mid(clause.begin, clause.end - clause.begin);
  const bool isThing = words.size() < 3 && isOneOf(words.first(), "the a an");  // "the text"
  if (isThing || !moods_.isTalk(clause.begin, clause.end) || hasAny(words, "same") ||
      (grammar_.continuesList(clause.begin, clause.end) && !grammar_.statementAt(clause.begin)))
    return false;
  // Talk that holds a number, a limit or a word for taking back can change what is to be done, so
  // it mustn't be passed over as a remark.
  for (int at = clause.begin; at < clause.end; ++at)
    if (isOneOf(words_[at], "but only just except leave keep should stay stays") || numberAt(words_, at) ||
        (means(at, limit) && !grammar_.statementAt(clause.begin)) || means(at, retracting))
      return false;
  return true;
}

// With a break at 2 and `last` at 5 this gives the words 0 to 1 and 3 to 4: a break belongs to no
// clause. A word that begins anew stays, as the first of its clause. Empty clauses are left out,
// so the others can be read from their first word on.
QList<Span> FollowUp::clausesTo(int last) const {
  QList<Span> clauses;
  for (int begin = 0, end = 0; end <= last; ++end) {
    const bool isBreak = end == last || words_[end].kind == Word::Kind::Break;
    if (!isBreak && !grammar_.beginsAnew(end)) continue;
    if (begin < end) clauses.append({begin, end});
    begin = end + int(isBreak);
  }
  return clauses;
}

bool FollowUp::isReaction(const Span& clause) const {
  const Words words = words_.mid(clause.begin, clause.end - clause.begin);
  // A short complaint counts only if the grammar finds no subject in it, since otherwise it may be
  // about something in the recording.
  if (isOneOf(words.first(), "i we") && hasAny(words, "can't cannot") && words.size() < 5 &&
      grammar_.subjectIn(clause.begin, clause.end).meaning < 0)
    return true;  // "I can't follow"
  static const std::vector<int> reactions = meanings(
      {"correction", "retracting", "exclaiming", "courtesy", "closing", "praise", "dislike", "wrong"});
  // Reactions and small words have to cover the clause without a gap. One other word, as in "wrong
  // one, Bob", makes it more than a reaction.
  for (int at = clause.begin; at < clause.end;) {
    int length = isOneOf(words_[at], "too much one that that's was is it this now go on then");
    for (const int reaction : reactions) length = std::max(length, grammar_.length(at, reaction));
    if (length == 0) return false;
    at += length;
  }
  return true;
}

// Too strict an answer here merely leaves the clause to be read as part of the request, but too
// lax a one drops something that was asked for. So the clause has to pass one of three tests: a
// given reason or likeness, a statement about people in general, or a remark without any binding
// word.
bool FollowUp::isBeside(Span clause) const {
  static const int reason = meaning("reason");
  const int because = std::max(grammar_.length(clause.begin, reason),
                               int(isOneOf(words_[clause.begin], "so because otherwise")));
  clause.begin += because;
  const auto restricts = [&](const Word& word) {
    return word.kind != Word::Kind::Plain ||
           isOneOf(word, "but only just except leave keep should not don't");
  };
  const bool isLikeness =  // "..., like nobody has lungs"
      clause.size() > 2 && isOneOf(words_[clause.begin], "like") && grammar_.statementAt(clause.begin + 1);
  if (isLikeness) ++clause.begin;
  // Behind "because" or "like" a statement of plain words is enough, and the stricter word list at
  // the end isn't applied.
  if ((because > 0 || isLikeness) && clause.begin < clause.end && grammar_.statementAt(clause.begin) &&
      std::none_of(words_.begin() + clause.begin, words_.begin() + clause.end, restricts))
    return true;
  // This has to come before the last check, which turns down "again", "too" and "also". Two words
  // are kept at least.
  while (clause.end - clause.begin > 2 &&
         isOneOf(words_[clause.end - 1], "there here now first anyway anyhow though again also too"))
    --clause.end;
  static const std::vector<int> binding = meanings({"keep", "approving"});
  static const int exclaiming = meaning("exclaiming");
  const bool isOfPeople =  // "Nobody can use that code any longer"
      clause.size() > 2 && isOneOf(words_[clause.begin], "nobody people everybody everyone listeners") &&
      grammar_.statementAt(clause.begin) &&
      std::none_of(words_.begin() + clause.begin, words_.begin() + clause.end, restricts);
  if (isOfPeople) return true;
  // A lone "because" leaves nothing behind it, and a remark can't be judged without a first word.
  if (clause.isEmpty() || !isRemark(clause)) return false;
  if (!grammar_.statementAt(clause.begin) && wayIn(words_.mid(clause.begin, clause.size())))
    return false;                                             // "A bit less"
  // The check starts behind the cry, so that an "ok" in front can't be taken for approval of
  // something.
  const int cry = grammar_.length(clause.begin, exclaiming);  // "Ok that's creepy"
  for (int at = clause.begin + cry; at < clause.end; ++at)
    if (words_[at].kind != Word::Kind::Plain || ordinalAt(words_, at) || means(at, binding) ||
        isOneOf(words_[at], "should must only just else ones says again too also"))
      return false;
  return true;
}

// A place that may also mean everything needs no selection, so it doesn't count.
bool FollowUp::meansSelection(const Step& step) const {
  return !recording_.hasSelection && std::ranges::any_of(step.places, [](const Step::Place& place) {
    return place.target.kind == Target::Kind::Selection && !place.orEverything;
  });
}

std::optional<Plan> FollowUp::planOf(const QString& request) const {
  KnownRecording recording = recording_;
  // Without the subject, the text is understood by its own words. Plans of the last request and of
  // a changed one can then be compared step by step.
  recording.subject = {};
  const Understanding understanding = understand(request, recording);
  const Plan* const plan = std::get_if<Plan>(&understanding);
  return plan ? std::optional(*plan) : std::nullopt;
}

// If the last turn changed nothing, there is nothing to take back and the steps stand alone. If
// taking back gives no plan, its answer is returned and the new steps are dropped.
Understanding FollowUp::doing(const QList<Step>& steps, bool isInstead) const {
  if (!isInstead || !last_.hasChanged) return Plan{steps, last_.subject};
  Understanding back = takenBack(last_);
  // The steps that take back come first, so the new ones work on what was there before the last
  // change.
  if (Plan* const plan = std::get_if<Plan>(&back)) *plan = {plan->steps + steps, last_.subject, true};
  return back;
}
