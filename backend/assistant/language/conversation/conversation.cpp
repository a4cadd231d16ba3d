/*
 * Reads a request that follows others, so that "it", "more" or a bare "yes" get their meaning from
 * the last turn and the edits that wait. understandBehind sets up the reading effort, and
 * understandWhole strips hesitations and denials, reads the request as if nothing had been said
 * before and passes both on to readBehind. That one keeps the lone reading where it says enough;
 * otherwise Continued tries its rules in a fixed order, and the first answer wins. A rule answers
 * with a finished meaning or with a fuller request in words, which is read once more.
 */
#include "backend/assistant/language/conversation/conversation.h"

#include <QRegularExpression>
#include <algorithm>

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/conversation/decisions.h"
#include "backend/assistant/language/conversation/follow_up.h"
#include "backend/assistant/language/conversation/last_request.h"
#include "backend/assistant/language/conversation/plain_words.h"
#include "backend/assistant/language/conversation/taking_back.h"
#include "backend/assistant/language/denials.h"
#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/reading_effort.h"
#include "backend/assistant/language/request_part.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/second_thoughts.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words/hesitations.h"
#include "backend/assistant/language/words/spelling.h"
#include "backend/assistant/language/words/written_forms.h"
#include "backend/assistant/tool_names.h"
#include "core/values/level_limits.h"

namespace {

/// A request in words that stand for themselves, or what it comes to.
using Continuation = std::variant<QString, Understanding>;

// The second text is worded as a request, in the same words that decide() hands on for a plain
// yes.
Question askToApply() {
  return whether(QStringLiteral("Shall I apply the edits that wait?"), QStringLiteral("apply the edits"));
}
Question askToDiscard() {
  return whether(QStringLiteral("Shall I discard the edits that wait?"), QStringLiteral("discard the edits"));
}
/// "Apply them", "keep the changes", but not "do it"
bool namesEdits(const QString& request) {
  // One word of the list is enough. "Keep the changes" counts through "changes", since "keep"
  // alone may be about anything.
  return hasAny(
      wordsOf(request),
      "apply accept approve confirm commit discard reject edits edit changes change suggestions cuts");
}

/// What a request asks to do.
std::vector<int> actions() {
  // regrets() and withMore() use these to notice that a request names a deed of its own, and then
  // leave it to other readings.
  return meanings({"remove",  "mute",   "raise",  "reduce", "fix",  "separate", "shorten", "trim",
                   "enhance", "export", "apply",  "reject", "undo", "redo",     "replace", "move",
                   "find",    "keep",   "rename", "read",   "go",   "play"});
}

/// A request held against the last turn. Each rule reads one way to go on: it knows the words that tell so,
/// and leaves the request alone when anything else is said.
class Continued : public FollowUp {
 public:
  using FollowUp::FollowUp;

  /// `mayAdd`: also the same with something else
  std::optional<Continuation> read(bool mayAdd = true) const {
    // Beyond this length no rule is tried: the rules expect short remarks in which nearly each
    // word is accounted for.
    constexpr qsizetype kLongest = 30;                                  ///< in words
    // Who accepts a flaw wants nothing changed, though "too loud" by itself would match a rule for
    // levels further down.
    const bool isAccepted = has("but") && has("ok okay fine alright");  // "Too loud, but that's ok"
    if (words_.isEmpty() || words_.size() > kLongest || isAccepted) return std::nullopt;
    // Comes first: where edits were the last thing shown, "leave the scale in" is about one of
    // them and not about work already done.
    if (const auto decided = areEditsMeant() ? decideWaiting() : std::nullopt) return decided;
    // Praise, "like" and "this" or "that" have to come together. A word that agrees or asks, such
    // as "yes" or "apply", vetoes it, since then something is to be done after all.
    if (has("ok okay fine good great perfect") && has("like") && has("this that") &&
        !has("yes keep take apply accept would i"))
      return Refusal{QStringLiteral("All right, I leave it as it is."), {}};  // "It's ok like this"
    // "Keep it", "keep it after all": what was deleted, or what was done?
    const bool isAfterAll = has("after") && has("all") && words_.size() <= 6;
    // Both readings are open, so it asks and doesn't choose. "Keep it" has exactly two words; with
    // "after all" up to six are allowed.
    if (last_.hasChanged && has("keep") && (isAfterAll || words_.size() == 2))
      return askBack("Shall I take that back?");
    // It asks just where the last turn touched more than one speaker. Where one alone was meant,
    // withOtherSpeaker() further down can move the work to the other.
    if (last_.hasChanged && contrastsSpeakers() &&  // "Only Ann, not Bob", where both were meant
        std::ranges::any_of(last_.steps, [&](const Step& step) {
          return !isSameSpeaker(speakerOf(step), speakerOf(last_.steps.last()));
        }))
      return askBack("Shall I take that back?");
    // A string as the answer is no reply to the user: readAsContinued() reads it again as a
    // request of its own, here a plain "undo".
    if (last_.hasChanged && has("scratch strike") &&
        areAll(words_, "oh no wait scratch strike that it please"))
      return QStringLiteral("undo");
    // Has to stand before the regrets: "and back again" behind a change of versions holds the word
    // "back", which regrets() would take for a wish to undo an edit.
    if (const auto version = toVersionBefore()) return version;
    // Only a clear wish to take something back is met this early. A mere complaint waits until the
    // rules below have had their turn, since "that's too much" may rather ask for a smaller step.
    if ((last_.hasChanged || recording_.waitingEdits > 0) && regrets() == Regret::Asked) return regret();
    // Without `mayAdd` the words are a shortened request, and what is left of a sentence must not
    // pass for a yes or a no.
    if (const auto decided = mayAdd ? decide() : std::nullopt) return decided;
    using Rule = std::optional<Continuation> (Continued::*)() const;
    // The rules read last_.steps.last() without a check, hence the condition. The order matters:
    // the first rule that answers ends the search, so a new rule has to stand behind those that
    // read its words more narrowly.
    if (!last_.steps.isEmpty())
      for (const Rule rule :
           {&Continued::withOtherSpeaker, &Continued::withOtherPlace,   &Continued::withEverywhere,
            &Continued::withOneOfAll,     &Continued::withMoreTime,     &Continued::withNeighbour,
            &Continued::withSentence,     &Continued::withWords,        &Continued::withOtherPart,
            &Continued::withLess,         &Continued::withOtherVersion, &Continued::withOthersNamed,
            &Continued::withOtherWay,     &Continued::withOtherMeasure, &Continued::toThatPlace,
            &Continued::withOtherSwitch,  &Continued::withOtherFormat,  &Continued::withOtherSpelling,
            &Continued::withOtherName,    &Continued::withNextName,     &Continued::withOneInRow,
            &Continued::withVoice,        &Continued::withSamePause,    &Continued::withAnotherPause,
            &Continued::onceMore,         &Continued::withSoughtText,   &Continued::withSaving,
            &Continued::withWhatWasSaid})
        if (const auto continuation = (this->*rule)()) return continuation;
    // Additions come after the rules, because almost any words can be the object of "and ... too".
    if (!last_.steps.isEmpty() && mayAdd) {
      if (const auto other = withOtherWords(*this)) return other;
      if (const auto more = withMore()) return more;
    }
    // What is left may still be a complaint. regret() then mostly asks whether to take the work
    // back.
    return regret();
  }

  /// The request without what is only told, or holds anyway: "bring it back, it sounds dead now", "take it
  /// out, but just the word".
  struct Core {
    QString text;
    bool isLimited = false;
  };
  // Cuts the request at breaks, "but" and "and", and drops the clauses that only remark on
  // something or spare the rest. The flag tells that something was spared, which lets the caller
  // use the text even where no rule knows it.
  Core core() const {
    if (isQuestion()) return {};  // Without its mark it would ask for something.
    QStringList kept;
    bool isLimited = false;
    const auto isEdge = [&](int at) {
      return words_[at].kind == Word::Kind::Break || isOneOf(words_[at], "but and");
    };
    // Runs one past the last word, so that the final clause is closed as well. Empty clauses, as
    // between a comma and "but", are passed over.
    for (int begin = 0, at = 0; at <= words_.size(); ++at) {
      if (at < words_.size() && !isEdge(at)) continue;
      const Span clause = {begin, at};
      begin = at + 1;
      if (clause.begin == clause.end) continue;
      // The first clause that is kept can't spare a rest: "just the word" on its own is what is
      // asked for, and no limit to something said before.
      const bool sparesRest = !kept.isEmpty() && this->sparesRest(clause);
      isLimited |= sparesRest;
      if (!sparesRest && !isRemark(clause)) kept << textOf(clause);
    }
    QString text = kept.join(QStringLiteral(", "));
    // "Take the word out, but leave the rest" is left as "take the word out" and becomes "take it
    // out". Without that, "the word" would have nothing to point to; with "it", the subject of the
    // last turn fills the gap.
    static const QRegularExpression kWord(QStringLiteral("\\bthe words?\\b"));
    if (isLimited && (last_.subject.target || last_.subject.meaning >= 0))
      text.replace(kWord, QStringLiteral("it"));
    return {text, isLimited};
  }

  /// "Take it off again" of "too much, take it off again": what is asked for without what only tells why
  QString withoutTalk() const {
    // Clauses in front of the actual request are dropped when they are reactions. Once something
    // is kept, a reaction goes only if it begins with "i" or "we", because a later clause is more
    // likely to add to the request.
    QStringList kept;
    const QList<Span> clauses = clausesTo(int(words_.size()));
    for (const Span& clause : clauses) {
      const bool isPuzzled =  // "Why did you do that? Put it back"
          words_[clause.begin].is("why") && clause.end != clauses.last().end;
      const bool isTalk = isPuzzled || isBeside(clause) ||
                          ((kept.isEmpty() || isOneOf(words_[clause.begin], "i we")) && isReaction(clause));
      if (!isTalk) kept << textOf(clause);
    }
    // Where nothing was kept, the first clause that is no reaction is taken after all. The test
    // for an empty list is made again for each clause, so it stays at one.
    for (const Span& clause : clauses)  // "The noise can come back a little, it sounds so dead now"
      if (kept.isEmpty() && !isReaction(clause)) kept << textOf(clause);
    return kept.join(QStringLiteral(", "));
  }

  /// "No, do it for Ann" of "undo that and do it for Ann"
  QString behindUndo() const {
    static const int undo = meaning("undo"), joint = meaning("joint"), back = meaning("bringing back");
    // Only the first "undo" or "bring back" counts, since the loop returns as soon as one with
    // words behind it is found. In "undo that and do it for Ann" the end moves over "undo", "that"
    // and "and", and "no, " is put before "do it for Ann", which makes it read as a correction.
    for (int at = 0; at + 1 < words_.size(); ++at) {
      int end = at + std::max(grammar_.length(at, undo), grammar_.length(at, back));
      if (end > at && end < words_.size() && isOneOf(words_[end], "it that this")) ++end;
      if (end == at || end >= words_.size()) continue;
      const int joined = end;
      // Steps over breaks and joining words alike, at least one word at a time so that it can't
      // stand still. Where none of them follows, the words belong to the undo itself and nothing
      // is returned.
      while (end < words_.size() &&
             (words_[end].kind == Word::Kind::Break || grammar_.length(end, joint) > 0))
        end += std::max(1, grammar_.length(end, joint));
      return end > joined && end < words_.size() ? QStringLiteral("no, ") + textOf({end, int(words_.size())})
                                                 : QString();
    }
    return {};
  }

  /// "Only mute Bob", where that was done, and something else, too
  bool isOnlyPart(const Understanding& alone) const {
    // The plan must have fewer steps than the last turn, and each of them must have been among
    // those. insteadOfLast() then takes everything back and does that part alone, so the outcome
    // is the part that was named.
    const Plan* const plan = std::get_if<Plan>(&alone);
    return last_.hasChanged && plan && has("only just") && plan->steps.size() < last_.steps.size() &&
           std::ranges::all_of(
               plan->steps,
               [&](const Step& step) {
                 return changesRecording(step) &&
                        std::ranges::any_of(last_.steps, [&](const Step& one) { return isSame(one, step); });
               });
  }
  /// "Mute Ann instead", "mute Ann instead of Bob", "no, mute Ann", where Bob was muted
  bool replacesLast(const Understanding& alone) const {
    // Three ways lead to yes: "instead" with nothing about whom, "instead of" with the speaker of
    // the last step, or no "instead" but a change of mind and the same tool as before. "Mute Ann
    // instead of Carl", where Bob was muted, is left alone.
    const auto instead = std::ranges::find_if(words_, [](const Word& word) { return word.is("instead"); });
    const Plan* const plan = std::get_if<Plan>(&alone);
    // The new plan must change the recording and stand on its own words. A step that needs a
    // selection, corrects a text or takes up a new name is read with the last turn in view
    // elsewhere.
    if (!last_.hasChanged || plan == nullptr || std::ranges::none_of(plan->steps, changesRecording) ||
        std::ranges::any_of(plan->steps, [&](const Step& step) {
          return meansSelection(step) || isTool(step, {"replace_text"}) ||  // "Instead of Bob, Ann"
                 renamesAgain(step) || std::ranges::any_of(step.places, isOneOfThem);
        }))
      return false;
    // Without "instead" a change of mind is not enough. "No, mute Ann" replaces a muting, but not
    // an export.
    if (instead == words_.end())
      return changesMind() && std::string_view(plan->steps.first().tool) == last_.steps.last().tool;
    // Persons are looked for behind "instead" alone, so that in "mute Ann instead of Bob" it is
    // Bob who is compared with the last speaker.
    const int others = int(instead - words_.begin()) + 1;
    const bool isOfOthers = others < words_.size() && words_[others].is("of");
    const auto named = isOfOthers ? grammar_.personsIn(others, int(words_.size())) : speakers();
    return !isOfOthers || std::ranges::any_of(named, [&](const Grammar::Person& person) {
      return isSameSpeaker(person.name, speakerOf(last_.steps.last()));
    });
  }
  /// "Delete the first one instead": of what went, and no words that are said
  static bool isOneOfThem(const Step::Place& place) {
    // Such a target would be searched for as spoken words, though "the first one" points at
    // something the last turn dealt with.
    return isFreeText(place.target) && wordsOf(place.target.text).last().is("one");
  }
  /// "Call him Vera", "sorry, Vera with a W": whom that name means is called so only now.
  bool renamesAgain(const Step& step) const {
    return isTool(step, {"rename_speaker"}) && step.speaker && isNewName(*step.speaker);
  }
  // Where the last step set no "new_speaker" this is false for whatever name is given.
  bool isNewName(const QString& speaker) const {
    const Json& last = last_.steps.last().arguments;
    return last.contains("new_speaker") && isSameSpeaker(speaker, last["new_speaker"].get<QString>());
  }
  // Puts the steps that take the last turn back in front of the new ones. Where taking back is no
  // plan, it is returned as it is and the new steps are left out. The plan must have at least one
  // step.
  Understanding insteadOfLast(const Plan& plan) const {
    Understanding back = takenBack(last_);
    // The undoing is already in front, so an "undo" that opens the new plan is dropped: sliced(1)
    // leaves it out and sliced(0) keeps all. Otherwise two edits would be undone.
    const bool isAsked = isTool(plan.steps.first(), {"undo"});  // "Undo that, and mute Ann instead"
    if (Plan* const undoing = std::get_if<Plan>(&back))
      *undoing = {undoing->steps + plan.steps.sliced(int(isAsked)), plan.subject};
    return back;
  }

  /// "Ann, not Bob": about whom something was done, and no correction of the text
  bool contrastsSpeakers() const {
    return !last_.steps.isEmpty() && !speakerOf(last_.steps.last()).isEmpty() && speakers().size() > 1 &&
           has("not instead");
  }
  /// Whether all that is said was taken for what somebody talks about.
  bool isWhole(const Target& target) const {
    return target.isTopic && target.text == grammar_.textOf(0, int(words_.size()));
  }
  /// Whether it may be about edits that wait: "yes, and ...", "put them in", but not "the ums are awful, get
  /// rid of them" or "should I use them?"
  bool mayDecide(const Understanding& alone) const {
    // A reading that is no plan or that leans on a selection, a stranger or something merely told
    // counts as vague, and a vague one may be a decision unless it names a thing. An opening yes
    // or no, or "forget", outweighs both. A question doesn't decide unless it opens as a request.
    // The words must not be empty.
    const Plan* const plan = std::get_if<Plan>(&alone);
    const auto isTold = [](const Step::Place& place) { return place.target.isTold; };
    const bool isVague = plan == nullptr || std::ranges::any_of(plan->steps, [&](const Step& step) {
                           return meansSelection(step) || isOfStranger(step, recording_) ||
                                  std::ranges::any_of(step.places, isTold);
                         });
    const bool namesThing = grammar_.subjectIn(0, int(words_.size())).meaning >= 0,
               asks = words_.last().text == u"?" && grammar_.length(0, meaning("requesting")) == 0;
    const bool isDecision = isOneOf(words_.first(), "yes yeah yep yup no nope nah") || has("forget");
    return ((isVague && !namesThing) || isDecision) && !asks;
  }
  /// "Take the pause out again": the one that was spoken of, and not all of them
  bool isOfSamePause(const Step& step) const {
    // Read alone, such words give a plan without a place, which would reach all the pauses. True
    // here keeps standsAlone() from settling for that.
    const bool isOfOne =
        !last_.steps.isEmpty() && isTool(last_.steps.last(), {"resize_pause", "insert_pause"});
    return isOfOne && isTool(step, {"shorten_pauses", "delete_silences"}) && step.places.isEmpty() &&
           has("pause gap silence break") && has("the that this");
  }
  /// "The breaths sound odd now, turn that off again": what was done to them, and not the breaths themselves
  bool switchesBack(const Step& step) const {
    // Alone, "turn that off" with the breaths named would start a new treatment. The same thing
    // must have been changed last, and "again" or "back" has to be said, except behind a
    // set_breath_reduction, which is itself a switch.
    const int thing = thingOf(step);
    const bool isSwitched = has("off") && has("turn switch put") && has("it that this");
    return isSwitched && thing >= 0 && last_.hasChanged && thing == thingOf(last_.steps.last()) &&
           (has("again back") || isTool(last_.steps.last(), {"set_breath_reduction"}));
  }
  /// "That's Bob", behind a question about somebody
  bool tellsWhoItIs() const {
    static const int thisIs = meaning("this is");
    return !last_.steps.isEmpty() && isTool(last_.steps.last(), {"find_speaker"}) &&
           begun() < words_.size() && grammar_.length(begun(), thisIs) > 0;
  }
  /// "No, ..." about what was done
  bool contradicts() const {
    // A bare "no" is left out, since it sets nothing against what was done.
    return !last_.steps.isEmpty() && isOneOf(words_.first(), "no not nope") && words_.size() > 1;
  }

 private:
  // ---- Words

  /// "... but just the word", "leave the rest", "the rest is lovely"
  bool sparesRest(const Span& clause) const {
    // There are two ways to spare the rest. Either the clause consists of these words alone and
    // holds "rest", "else", "just" or "only", or it speaks of the rest near its start and says how
    // that is. "The rest is lovely" goes the second way, as "lovely" is no small word.
    constexpr SmallWords small =
        ("just only the that this it word words leave keep rest alone nothing else can stay not as is");
    const Words words = words_.mid(clause.begin, clause.end - clause.begin);
    // first() must not ask for more words than there are, hence the minimum for clauses of one or
    // two words.
    const bool isRest = hasAny(words.first(std::min<qsizetype>(3, words.size())), "rest else");
    return (areAll(words, small) && (isRest || hasAny(words, "just only"))) ||
           (isRest && hasAny(words, "is are was stays"));
  }

  // ---- Decisions

  std::optional<Continuation> decide() const {
    // The value inside the optional is the yes or no, and an empty one means that nothing was
    // decided. Hence `!decision` and `!*decision` below are different questions.
    auto decision = decisionIn(request_);
    if (!decision && recording_.waitingEdits > 0 && refusesEdits(*this)) decision = false;
    // An answer is a last turn that did something but changed nothing. It matters for "drop them"
    // behind "how many ums?", which is about the ums and refuses no edit.
    const bool isOfAnswer = !last_.steps.isEmpty() && !last_.hasChanged;
    // A preview of shorter pauses and a resolved replacement both leave something that can still
    // be done, unless the turn is marked as offering nothing.
    const bool isOffer = !last_.steps.isEmpty() && !last_.offersNothing &&
                         isTool(last_.steps.last(), {"preview_shorten_pauses", "resolve_replace"});
    // Where no decision was recognized, the request is read on its own, and a plan whose single
    // step accepts edits counts as a yes to the offer.
    if (const auto own = isOffer && !decision ? planOf(request_) : std::nullopt)  // "Nice, go for it"
      if (own->steps.size() == 1 && isTool(own->steps[0], {"accept_pending"})) decision = true;
    if (!decision || (has(kBinning) && isOfAnswer)) return std::nullopt;  // "How many ums?", "drop them"
    // A yes to an offer does what was offered and goes before the edits that wait, because the
    // offer was the last thing said.
    if (*decision && isOffer) return Plan{{offered(last_.steps.last())}, last_.subject};
    // Words for throwing away make a no clear enough to be about the edits. Otherwise a no behind
    // a change might mean that change as well as the edits, and the next line asks.
    const bool isClear =  // "Nah, throw those away", "discard the edits"
        (has(kBinning) || has("discard edits")) && recording_.waitingEdits > 0;
    if (!*decision && last_.hasChanged && !isClear) return askBack("Shall I take that back?");
    if (recording_.waitingEdits > 0)
      return *decision ? QStringLiteral("apply the edits") : QStringLiteral("discard the edits");
    // Nothing waits and nothing is offered here. A yes or no is then answered only if there was a
    // reply it can refer to.
    if (last_.reply.isEmpty() || (has("on") && !has("yes yeah sure then"))) return std::nullopt;  // "Go on"
    return Refusal{*decision ? QStringLiteral("No edits wait for your review. Tell me what I can do for you.")
                             : QStringLiteral("All right, I changed nothing."),
                   {}};
  }
  /// Whether the last thing that was shown are edits that wait.
  bool areEditsMeant() const {
    // Either nothing has been said yet while edits wait, or the last change itself produced some.
    // Behind a turn about something else, words like "leave the scale in" are not taken for a
    // decision about them.
    return recording_.waitingEdits > 0 && !isQuestion() &&
           (last_.steps.isEmpty() ||
            (last_.hasChanged && !last_.changes.isEmpty() && last_.changes.last().edits > 0));
  }
  // Approval is tried before sparing a single one. A text to keep that can't be matched to an edit
  // falls through to the last line and isn't refused here.
  std::optional<Continuation> decideWaiting() const {
    if (approvesEdits(request_)) return QStringLiteral("apply the edits");
    if (const auto kept = keptText())
      if (const auto decided = withoutEditOf(*kept)) return decided;
    // With a last turn in place, additions such as "and the ums" are left to withMore(), which
    // knows the verb of that turn.
    return last_.steps.isEmpty() ? withFaults() : std::nullopt;
  }
  /// What shall stay after all: "leave the scale in", "the scale should stay", "don't cut the scale"
  std::optional<Span> keptText() const {
    // Finds the one stretch of words that isn't part of the phrase for keeping, and gives up if
    // anything remains beside it. The caller thus gets only the text that shall stay.
    constexpr SmallWords
        small =
            ("no nope not don't never still rather need want keep leave bring put get back stay stays stayed "
             "remain should must has have can be cut delete remove drop lose touch out after all changed "
             "mind about word too hands off alone untouched spare"),
        removing = "cut delete remove drop lose out", denying = "don't not never";
    const bool isKept = has("keep leave stay stays remain back mind hands spare") ||
                        (has("need want") && !has(denying)),
               isSpared = has(removing) && has(denying);
    // A word for removing decides which test applies. "Cut the scale" has no denial and is out,
    // however many words for keeping stand beside it.
    if (has(removing) ? !isSpared : !isKept && !has("not")) return std::nullopt;
    // "Put", "bring" and "get" without "back" place something somewhere. "Only" and "just" ask for
    // a part, which keeping one edit out doesn't cover.
    if ((has("put bring get") && !has("back")) || has("only just")) return std::nullopt;
    const int begin = firstOther(small, {}, 0);
    if (begin > 0 && isOneOf(words_[begin - 1], "after before"))
      return std::nullopt;   // "Not the one after “winter”"
    const bool isDefinite =  // "The scale", but not "that was a mistake"
        begin < words_.size() && (words_[begin].kind == Word::Kind::Quoted ||
                                  (begin > 0 && isOneOf(words_[begin - 1], "the this his her my our word")));
    if (!isDefinite) return std::nullopt;
    // A quoted text is one word here and is stepped over first. The loop then adds plain words
    // until a small one or a break ends the stretch.
    int end = begin + int(words_[begin].kind == Word::Kind::Quoted);
    while (end < words_.size() && words_[end].kind == Word::Kind::Plain && !isOneOf(words_[end], small) &&
           !isOneOf(words_[end], "in there is"))
      ++end;
    // Nothing but small words may remain once the stretch is counted as known. A second stretch
    // would mean that something else is said too.
    const bool isAll = end > begin && firstOther(small, {{begin, end}}, 0) == words_.size();
    return isAll ? std::optional(Span{begin, end}) : std::nullopt;
  }
  /// Only one that waits can be what deletes it. "The ad" is no word that is said.
  std::optional<Continuation> withoutEditOf(const Span& kept) const {
    // These name a kind of passage and not its words. "Leave the question in" can't be compared
    // with a deleted text the way "leave the scale in" can.
    static const std::vector<int> kinds = meanings({"advertisement", "greeted", "passage", "question",
                                                    "answer", "sentence", "utterance", "start", "end"});
    // `isKnown` says that some meaning of the vocabulary fits within the stretch, `isKind` that it
    // is a kind of passage. Words that are known but no kind belong to another request and are
    // left to it.
    bool isKnown = false, isKind = grammar_.subjectIn(kept.begin, kept.end).meaning >= 0;
    for (int at = kept.begin; at < kept.end; ++at) {
      isKind |= means(at, kinds);
      for (int meaning = 0; meaning < Lexicon::instance().size(); ++meaning)
        isKnown |= grammar_.length(at, meaning) > 0 && at + grammar_.length(at, meaning) <= kept.end;
    }
    if ((isKnown && !isKind) || (isKind && !last_.steps.isEmpty())) return std::nullopt;
    // Which edit a kind refers to can't be told from its words, nor can one be picked where
    // several wait. Both cases end in a question about all of them.
    if (isKind || recording_.waitingEdits > 1) return askToDiscard();
    // The kept text goes along as `wantedBack`, so the step carries the words that the refusal was
    // about.
    return Plan{{{.tool = "reject_pending", .wantedBack = textOf(kept)}}, last_.subject};
  }
  /// "Ok, and now also the ums": there is but one thing to do with them.
  std::optional<Continuation> withFaults() const {
    // Applies before any turn was made. The request must join on to something and consist of
    // nothing but the named flaws and small talk.
    static const std::vector<int> faults = meanings({"filler", "profanity", "repeats"});
    QList<Span> named;
    // Takes the longest match at each place and jumps over it, so that an expression of several
    // words gives one span and its later words aren't counted again.
    for (int at = 0; at < words_.size(); ++at) {
      int length = grammar_.fillersAt(at, int(words_.size())).length;
      for (const int fault : faults) length = std::max(length, grammar_.length(at, fault));
      if (length == 0) continue;
      named.append({at, at + length});
      at += length - 1;
    }
    if (named.isEmpty() || !joins() ||
        !isOnly("and also too well as now next then good great fine nice perfect", named))
      return std::nullopt;
    // Runs from the first span to the end of the last with all words between: "ok, and also the
    // ums and the repeats" comes to "remove ums and the repeats".
    return QStringLiteral("remove ") + textOf({named.first().begin, named.last().end});
  }
  /// "How much would I save ...?", "ok, do it"
  static Step offered(Step step) {
    // Turns a look into the deed it prepared. A resolved replacement has to carry the new text in
    // `told`, which is read without a check.
    if (isTool(step, {"resolve_replace"})) {
      const Json text = step.arguments["target_text"];
      return {.tool = "replace_text", .arguments = {{"target_text", text}, {"replacement_text", *step.told}}};
    }
    // A target of 0 ms means that the pauses go altogether, so the tool becomes delete_silences
    // and the length is erased. A missing length counts as 1 here, which isn't 0 and leads to
    // shorten_pauses. The other arguments are carried over.
    const bool isRemoved = step.arguments.value("target_duration_ms", 1) == 0;
    if (isRemoved) step.arguments.erase("target_duration_ms");
    step.tool = isRemoved ? "delete_silences" : "shorten_pauses";
    return step;
  }
  // The mark as a guess matters to readAsContinued(): a firmer reading of the shortened request
  // may replace such a question, but no other answer.
  static Understanding askBack(const char* prompt, const QString& undoing = QStringLiteral("undo")) {
    Question question = whether(QString::fromLatin1(prompt), undoing);
    question.isGuess = true;
    return question;
  }

  // ---- Taking back

  /// "Wait, I need that", "oh dear, I broke it, can you put it back how it was?"
  std::optional<Continuation> regret() const {
    // Goes from the clearest signs to the weakest: an approved old name, lost text, a bare "undo",
    // a deletion regretted, the regrets in general and last a mere cry. The clear ones give "undo"
    // as words, the weak ones a question.
    constexpr SmallWords cries = ("oops whoops woops ups oopsie damn dammit shit argh crap"),
                         small = ("no not dear god sorry wait help");
    if (approvesOldName()) return QStringLiteral("undo");
    const bool isLost =  // "Where did everything go?"
        isQuestion() && has("where what") && has("everything text words rest half") &&
        has("go gone went happened");
    // Without a recorded change in the last turn it can't be "that" which is taken back, so the
    // question speaks of the last edit.
    if (isLost && last_.changes.isEmpty()) return askBack("Shall I undo the last edit?");
    // Questions go no further, but for those that ask where something missing has gone, which are
    // complaints in the form of a question.
    if (isQuestion() && !(has("what where") && has("missing gone disappeared vanished"))) return std::nullopt;
    constexpr SmallWords undoing =
        ("undo it that this please no not one wait oh ok just rename renaming deletion cut scrap cancel");
    // Exactly one "undo" is wanted, because "undo, undo" asks for more than one step. Behind an
    // undo this isn't taken as a new one here; what follows looks at whether it is regretted.
    const auto undos = std::ranges::count_if(words_, [](const Word& word) { return word.is("undo"); });
    if (undos == 1 && areAll(words_, undoing) && !wasUndo()) return QStringLiteral("undo");
    // Three outcomes: nothing to say about the deletion, a clear wish for what went, or doubt.
    // Only the second undoes at once, the third asks.
    if (const auto isWhatWent = isDeletion() ? wantsWhatWentBack(grammar_, last_) : std::nullopt)
      return *isWhatWent ? std::optional<Continuation>(QStringLiteral("undo"))
                         : askBack("Shall I take that back?");
    // Behind an undo any regret turns into "redo", whether it was asked for or only told. This has
    // to be tested before the rest, which would undo one more edit.
    if (const Regret regret = this->regrets(); regret != Regret::None) {
      if (wasUndo()) return QStringLiteral("redo");
      // Where the last turn changed nothing, the regret can only be about edits that still wait,
      // and it has to be asked for or come with "leave" or "forget".
      if (recording_.waitingEdits > 0 && !last_.hasChanged &&
          (regret == Regret::Asked || has("leave forget")))
        return QStringLiteral("discard the edits");
      if (has("keep leave") && !last_.hasChanged && !last_.steps.isEmpty())  // It wasn't done.
        return Refusal{QStringLiteral("All right, I changed nothing."), {}};
      // A single word is too little to act on, except "revert" and "restore". For the others, and
      // for regrets that are only told, the question below follows.
      if (regret == Regret::Asked && (words_.size() > 1 || has("revert restore")))
        return QStringLiteral("undo");
      return askBack(last_.changes.isEmpty() ? "Shall I undo the last edit?" : "Shall I take that back?");
    }
    // Exclamations with nothing behind them, as in "oh no, oops". They show that something went
    // wrong but not what, so it asks, and only if the last turn changed something.
    const bool isCry = hasAny(words_, "oops whoops woops ups oopsie damn dammit shit argh crap no not");
    return isCry && last_.hasChanged && isOnly(cries, {}, small)
               ? std::optional(askBack("Shall I take that back?"))
               : std::nullopt;
  }
  bool isDeletion() const {
    // Goes by the tool's name: whatever begins with "delete_" counts, and keep_only does as well,
    // since it removes the rest. A deleting tool with another name would have to be added here.
    return last_.hasChanged && !last_.steps.isEmpty() &&
           (std::string_view(last_.steps.last().tool).starts_with("delete_") ||
            isTool(last_.steps.last(), {"keep_only"}));
  }
  bool wasRedo() const { return isTool(last_.steps.last(), {"redo"}); }
  /// "No wait, Speaker 3 was fine", "Draft was a better name"
  bool approvesOldName() const {
    // Praise for a name is a wish to have it back only if that name is the old one. It is known as
    // old by words such as "previous", or because it stands among the steps kept from before the
    // last change.
    if (!last_.hasChanged || last_.changes.isEmpty() || isQuestion() ||
        !has("fine better good right ok okay nicer correct"))
      return false;
    const bool isOfName = isTool(last_.steps.last(), {"rename_speaker", "rename_composition"});
    if (isOfName && has("old previous former first original") && has("name title")) return true;
    // Blanks around both texts make whole words match: "Ann" is found in "no, Ann was fine" but
    // not in "Annie was fine".
    const QString said = u' ' + plainText(request_) + u' ';
    const auto isSaid = [&](const Json& name) {
      return name.is_string() && said.contains(u' ' + plainText(name.get<QString>()) + u' ');
    };
    return std::ranges::any_of(last_.changes.last().before, [&](const Step& step) {
      return isTool(step, {"rename_speaker", "rename_composition"}) &&
             std::ranges::any_of(step.arguments, isSaid);
    });
  }
  bool wasUndo() const {
    // An undo is known by its tool or by the mark on the step, as other steps can take something
    // back, too.
    return !last_.steps.isEmpty() && (last_.steps.last().takesBack || isTool(last_.steps.last(), {"undo"}));
  }

  /// "Bring her back", "no, put that back, it's funny", "no, leave it in"
  bool bringsBack() const {
    // Two loops: the first finds "leave it in" behind a deletion, the second finds "bring ...
    // back" for whatever the last step did.
    const bool isCut = std::string_view(last_.steps.last().tool).starts_with("delete_");
    for (int at = 0; at + 2 < words_.size(); ++at)
      if (isCut && isOneOf(words_[at], "leave keep") && isOneOf(words_[at + 2], "in") &&
          isOneOf(words_[at + 1], "it that them him her this those these"))
        return true;
    // Starts at the third word, because a verb and an object have to fit in front of "back".
    for (int back = 2; back < words_.size(); ++back) {
      if (!words_[back].is("back") || hasAny(words_.mid(back), "no not don't leave")) continue;
      // "Back" must close the thought. "Put it back to 5 dB" goes on with something else and is no
      // plain wish to undo.
      const bool isEnd = back + 1 == words_.size() || words_[back + 1].kind == Word::Kind::Break ||
                         isOneOf(words_[back + 1], "in please again") || grammar_.statementAt(back + 1);
      const int object = back - 1;
      // The object has to be of the last turn: a pronoun, a word for loudness if loudness was
      // moved, or the speaker concerned. Behind keep_only another speaker will do as well, since
      // those are the ones who went.
      const bool isOfLast =
          isOneOf(words_[object], "it that them him her this those these change edit cut") ||
          (isOneOf(words_[object], "volume level loudness") &&
           axisOf(last_.steps.last()) == Axis::Loudness) ||
          std::ranges::any_of(speakers(), [&](const Grammar::Person& one) {
            return one.has(object) && (isTool(last_.steps.last(), {"keep_only"}) ||
                                       isSameSpeaker(one.name, speakerOf(last_.steps.last())));
          });
      // Looks for the verb in up to three words in front of the object. For "bring her back" the
      // object is word 1, so that one word, "bring", is looked at.
      if (isEnd && isOfLast &&
          hasAny(words_.mid(std::max(0, object - 3), std::min(3, object)),
                 "bring put get give want need have"))
        return true;
    }
    return false;
  }
  /// "Actually Lisbon was right", "the swear words can stay", "leave the noise how it was"
  bool wantsOldOne() const {
    // A word that it was or stays, a word that this is good, and no denial have to come together
    // before the old state is looked for.
    if (!has("was were stay stays leave") ||
        !has("right fine good better correct ok okay stay stays how as") || has("not isn't wasn't too"))
      return false;
    const QString said = u' ' + plainText(request_) + u' ';
    const int thing = grammar_.subjectIn(0, int(words_.size())).meaning;
    // The old state is known by the text that was replaced, the name a speaker had, or the thing a
    // step dealt with. "Actually Lisbon was right" fits where Lisbon was the target text.
    return std::ranges::any_of(last_.steps, [&](const Step& step) {
      const QString old = plainText(step.arguments.value(
          "target_text", isTool(step, {"rename_speaker"}) ? step.speaker.value_or(QString()) : QString()));
      return (!old.isEmpty() && said.contains(u' ' + old + u' ')) || (thing >= 0 && thing == thingOf(step));
    });
  }

  // Asked is acted on early in read() and mostly comes to an undo. Told has to wait for the other
  // rules and gives a question, or a redo behind an undo.
  enum class Regret { None, Told, Asked };
  /// "That was wrong" only tells so, "put it back" asks for it.
  Regret regrets() const {
    // Words that a regret may hold without pointing to anything else. The loop at the end counts
    // the words outside this list, so a word added here can turn more requests into an undo.
    constexpr SmallWords small =
        ("back restore revert reset return need needed want wanted keep wait hang hold stop no not still oh "
         "actually sorry before earlier previously previous old better liked like prefer preferred nicer how "
         "way as version shouldn't done wrong right mistake accident accidentally broke broken ruined messed "
         "screwed mean meant get bring have had sentence word part bit thing something deleted removed cut "
         "lost did didn't wasn't isn't don't help much more sounded everything normal again i've changed "
         "mind what with without set change pressed hit clicked touched tapped key button half whole all "
         "text "
         "paragraph piece chunk stuff delete wiped interview episode recording show after god last click "
         "undone minute ago ever words sentences good bad supposed happen asked for stupid silly this leave "
         "wants rushed hurried unnatural weird strange worse awful terrible horrible robotic choppy fake "
         "hollow sounds its gone missing disappeared vanished where too taken away give restored returned "
         "there's everything's be mine fault am moment while");
    // Three groups that veto a word outside the list: deeds, places and things. They mean that the
    // request is about something of its own.
    static const std::vector<int> doing = actions(),
                                  places = meanings({"start", "end", "original", "composition", "limit"}),
                                  things = meanings({"silence", "breaths", "music", "noise", "filler",
                                                     "speakers", "plosives", "volume"});
    // The first checks below return None for sentences that hold the right words in another sense.
    // They have to run before the signs are gathered, which look at single words without their
    // order.
    static const int undo = meaning("undo");
    for (int at = 2; at + 1 < words_.size(); ++at)  // "Put it back | and delete the first one instead"
      if (isOneOf(words_[at], "and then") && words_[at - 1].is("back") && grammar_.doesSomething(at + 1) &&
          grammar_.length(at + 1, undo) == 0)
        return Regret::None;
    for (int at = 1; at < words_.size(); ++at)  // "I'm back", "he was wrong"
      if ((words_[at].is("back") && isOneOf(words_[at - 1], "i'm you i my we're")) ||
          (words_[at].is("wrong") && has("he she they")))
        return Regret::None;
    // Holds behind an undo as well: "bring it back" then asks for the work that was just undone,
    // and regret() makes a "redo" of it.
    if ((last_.hasChanged || wasUndo()) && !last_.steps.isEmpty() && bringsBack()) return Regret::Asked;
    // One step and a correction make the wish clear enough to act. With several steps it is open
    // which of them is meant, so it is only told.
    if (last_.hasChanged && wantsOldOne())
      return last_.steps.size() == 1 && (corrects() || has("thought") || (has("leave") && has("as how")))
                 ? Regret::Asked
                 : Regret::Told;
    // Comparisons, playing, a new deletion, a part of something and a reset of everything reach
    // beyond the last turn or ask for less than all of it. Other readings take these.
    if (has("than play read listen") ||
        (isOneOf(words_.first(), "delete remove cut") &&
         has("no wait actually keep")) ||  // "Cut this, no, keep it"
        (has("little bit some half") && has("of off") && !has("gone missing disappeared")) ||
        (has("everything") && has("reset restore revert")))
      return Regret::None;
    // "How it was", "like before", "the way it was"
    bool isAsBefore = false;
    // "Was", "were" or "before" must stand within three words behind "how", "way", "like", "as" or
    // "from", which takes in "how it was" and "the way it was".
    for (int at = 0; at + 1 < words_.size(); ++at)
      isAsBefore |=
          isOneOf(words_[at], "how way like as from") && hasAny(words_.mid(at + 1, 3), "was were before");
    // The subject of the last turn may be named in a regret though it is a thing or a deed, as in
    // "put the music back" where the music was changed.
    const auto isOfLast = [&](int at) {
      return last_.subject.meaning >= 0 && means(at, {last_.subject.meaning});
    };
    bool namesLast = false;
    for (int at = 0; at < words_.size(); ++at) namesLast |= isOfLast(at);
    // Six signs are gathered, and one is enough to go on. They look at words anywhere in the
    // request, so the combinations within each sign keep out everyday uses of "back", "want" or
    // "better".
    const bool isAsked = has("make put want back go leave bring get set have please can could"),
               isReturning = has("back restore restored return returned revert reset") ||
                             (has("normal") && has("again")),
               isWanted =
                   has("need needed want wanted keep") &&
                   (has("wait hang hold still no oh actually sorry") || (has("wanted") && has("keep"))) &&
                   has("it that them this those him her") && !has("like is right fine good"),
               wasBetter =
                   has("better liked preferred prefer nicer") && !has("thanks thank great perfect") &&
                   (isAsBefore || namesLast || has("before old previous earlier with") ||
                    (has("without") && !isDeletion()) ||                        // It is without it now.
                    (isOneOf(words_.first(), "no nope nah") && has("liked"))),  // "No, I liked it flat"
        hasFailed =
            has("wiped undone wrong mistake accident accidentally broke broken ruined messed screwed") ||
            (has("mean meant want like right asked supposed good") && has("didn't don't not wasn't isn't")) ||
            (has("changed") && has("mind")) || (has("shouldn't") && has("done be")) ||
            (has("gone missing disappeared vanished") && !has("want")) || has("stupid") ||
            (last_.hasChanged && has("rushed hurried unnatural weird strange worse awful terrible horrible "
                                     "robotic choppy fake hollow")) ||
            (has("too") && has("much")),
               isAgain = wasUndo() && (has("again redo") || (has("after") && has("all"))) &&
                         has("do want redo forward out");
    if (!(isReturning || (isAsBefore && isAsked) || isWanted || wasBetter || hasFailed || isAgain))
      return Regret::None;
    // "I want the room back": what is gone can be called anything.
    const SmallWords again = isAgain ? SmallWords("redo after all other forward out") : SmallWords("");
    // What was lost can have a name that no list holds, so up to two unknown words are let
    // through, under the conditions in the loop.
    constexpr int kMostOthers = 2;
    int others = 0;
    for (int at = firstOther(small, {}, 0, again); at < words_.size();
         at = firstOther(small, {}, at + 1, again)) {
      if (isAsBefore && isQuality(words_[at])) continue;  // "Back to how loud it was"
      if (isAsBefore && has("from") &&
          isOneOf(words_[at], "from sure sound sounds volume voice voices level"))
        continue;  // "Can I have the sound from before"
      // The first unknown word must follow an article, a possessive or a pronoun; the second may
      // stand behind it freely, as in "the warm room back". A third goes beyond the limit and ends
      // in None.
      const bool isNamed =
          at > 0 && (++others > 1 || isOneOf(words_[at - 1], "the my our that his her it them him"));
      // An unknown word is borne only where something is to return or was better, and the last
      // turn changed something. Numbers, ordinals and places point elsewhere, and so do things and
      // deeds unless they are the subject of the last turn.
      if (!(isReturning || wasBetter) || !last_.hasChanged || !isNamed || others > kMostOthers ||
          numberAt(words_, at) || ordinalAt(words_, at) || means(at, places) ||
          (!isOfLast(at) && (means(at, things) || means(at, doing))))
        return Regret::None;
    }
    const bool isSlip =  // "Oops, I didn't mean to do that"
        has("oops whoops woops oopsie") && has("didn't") && has("mean want");
    const bool isClear = isReturning || (isAsBefore && isAsked) || isWanted || wasBetter || isAgain || isSlip;
    return isClear ? Regret::Asked : Regret::Told;
  }

  /// "Switch to the teaser", "and back again": no edit is taken back.
  std::optional<Continuation> toVersionBefore() const {
    // An empty name is ruled out here. A step of this tool must carry a composition, since it is
    // read without a check.
    const bool isBehindSwitch = !last_.steps.isEmpty() &&
                                isTool(last_.steps.last(), {"switch_composition"}) &&
                                !last_.steps.last().composition->isEmpty();
    if (!isBehindSwitch || !has("back return") || isQuestion() ||
        !isOnly("back return again switch change other previous old version one was were before earlier open "
                "where from"))
      return std::nullopt;
    // The version left behind may be unknown, and then the user picks from the others.
    if (last_.leftVersion.isEmpty()) return askForOtherVersion();
    return Plan{{{.tool = "switch_composition", .composition = last_.leftVersion}}, last_.subject};
  }
  std::optional<Continuation> askForOtherVersion() const {
    // Each option pairs the name shown with a request in words that opens it. The version that the
    // last step dealt with is left out, and without another one there is no question at all.
    Question question = {QStringLiteral("Which one do you mean?"), {}, {}};
    for (const QString& name : recording_.compositions)
      if (!isSameSpeaker(name, *last_.steps.last().composition))
        question.options.append({name, QStringLiteral("open the version \"%1\"").arg(name)});
    return question.options.isEmpty() ? std::nullopt : std::optional<Continuation>(question);
  }

  // ---- The same, but ...

  bool hasOnlyLooked() const {
    // Going to words and playing count as looking, too, which lets onceMore() repeat them without
    // touching the recording.
    return std::ranges::all_of(last_.steps, [](const Step& step) {
      return isReadOnlyTool(QString::fromLatin1(step.tool)) || isTool(step, {"go_to_words", "set_playback"});
    });
  }

  // A speaker is exchanged only where one was set. Filling the empty ones as well would narrow a
  // step, or the place it works on, to somebody who wasn't spoken of.
  static Step ofSpeaker(Step step, const QString& speaker) {
    if (step.speaker) step.speaker = speaker;
    for (Step::Place& place : step.places)
      if (!place.target.speaker.isEmpty()) place.target.speaker = speaker;
    return step;
  }

  /// "The same for Ann", "no, I meant Ann", "now do that for everybody else"
  std::optional<Continuation> withOtherSpeaker() const {
    // Works in four stages: who is named, whether the other words say nothing more, which steps of
    // the last turn to repeat, and for whom. It gives up at the first doubt, so that other rules
    // get their chance.
    constexpr SmallWords
        small =
            ("no not nope said wanted person meant mean sorry wrong instead actually rather and same thing "
             "too as well for what about how either speaker speakers people voices guests goes applies "
             "needs talking speaking wants up down louder quieter one deserves gets treatment"),
        others = ("others other rest else everyone everybody of all one two");
    const std::vector<Grammar::Person> named = speakers();
    QList<Span> parts;
    for (const Grammar::Person& one : named) parts << one;
    const bool isOfOne = has("him her") && has("too also") && words_.size() <= 4;  // "Her too": who is that?
    // "The others" counts only where nobody is named. A name together with "other" is taken for
    // that person.
    const bool isOfOthers = named.empty() && (has("others rest else") || isOfOne ||
                                              (has("other") && has("speakers voices people guests one two")));
    if (tellsWhoItIs() || has("undo") || (has("said") && !has("i")))
      return std::nullopt;  // "Ann said the same"
    if (std::ranges::any_of(named, [&](const Grammar::Person& one) { return isNewName(one.name); }))
      return std::nullopt;                                 // "Call him Vera", "sorry, Vera with a W"
    const bool isAbout = has("about") && has("what how");  // "What about Ann?"
    // Questions such as "how long does Ann talk?" may be followed by "and Bob?", itself a
    // question. Hence a last turn that only read something allows question marks and more filler
    // words.
    const bool areRead = std::ranges::all_of(
        last_.steps, [](const Step& step) { return isReadOnlyTool(QString::fromLatin1(step.tool)); });
    const SmallWords more = isOfOthers ? others
                            : areRead  ? SmallWords("many much of are does have has long often say says")
                                       : SmallWords("");
    // It takes somebody to do it for and a sign that the request goes on from the last. Each
    // remaining word has to be one of the lists or a name, or something else was said.
    if ((isQuestion() && !isAbout && !areRead) || (named.empty() && !isOfOthers) ||
        !(corrects() || joins() || has("for what how")) || !isOnly(small, parts, more))
      return std::nullopt;
    // "That was Bob as well", "put Bob instead of Ann"
    const bool isWhoSaidIt = isTool(last_.steps.last(), {"set_speaker"}) && corrects();
    if ((has("is was are") && !has("it wrong wanted meant") && !areRead && !isWhoSaidIt) ||
        (has("instead") && has("of")) ||
        (!corrects() && (has("that's was") || isTool(last_.steps.last(), {"rename_speaker"}))))
      return std::nullopt;
    // Steps that took something back are left out: after "undo that and mute Ann", "the same for
    // Bob" means the muting. The last speaker found in the steps is the one who has been served.
    QList<Step> steps;
    QString speaker = last_.subject.speaker;
    for (const Step& step : last_.steps) {
      if (step.takesBack) continue;
      steps << step;
      if (!speakerOf(step).isEmpty()) speaker = speakerOf(step);
    }
    // The speaker of the last turn is dropped, so "Bob, not Ann" behind Ann's muting leaves Bob. A
    // name said twice is taken once.
    QStringList wanted;
    for (const Grammar::Person& one : named)
      if (!isSameSpeaker(one.name, speaker) && !wanted.contains(one.name)) wanted << one.name;
    for (const QString& one : recording_.speakers)
      if (isOfOthers && !isSameSpeaker(one, speaker)) wanted << one;
    if ((speaker.isEmpty() && !areRead) || wanted.isEmpty() || steps.isEmpty()) return std::nullopt;
    // "The other one" is clear with two speakers. With more of them each option repeats the
    // request with a name in it.
    if (isOfOthers && (has("one") || isOfOne) && wanted.size() > 1) {  // "The other one, too"
      Question question = {QStringLiteral("Whom do you mean?"), {}, {}};
      for (const QString& one : std::as_const(wanted))
        question.options.append({one, QStringLiteral("the same for %1").arg(one)});
      return question;
    }
    // Each step must be about a speaker, or the work as a whole wasn't done for one person and
    // can't be handed to another. For turns that only read something that is no hindrance.
    const bool areOfOne =
        std::ranges::none_of(steps, [](const Step& step) { return speakerOf(step).isEmpty(); });
    if (!areOfOne && !areRead) return std::nullopt;
    // All steps are repeated for one speaker before the next has a turn, which keeps their order
    // within a person.
    QList<Step> all;
    for (const QString& one : std::as_const(wanted))
      for (const Step& step : std::as_const(steps)) all << ofSpeaker(step, one);
    if (!areOfOne) all = steps;  // It told of them all.
    Understanding meaning = doing(all, corrects());
    // The next "him" or "her" is then the first of the new speakers and no longer the old one.
    if (Plan* const plan = std::get_if<Plan>(&meaning))
      plan->subject = {.speaker = wanted.first(), .isOfLastTurn = true};
    return meaning;
  }

  /// "Wrong one, I wanted the first", "and the second one", "the same at the end", "no, the other one"
  std::optional<Continuation> withOtherPlace() const {
    constexpr SmallWords small =
        ("no not nope wrong wanted meant mean sorry instead actually rather and too as well same sentence "
         "word pause silence time line other start beginning front end finish delete remove cut");
    Step step = last_.steps.last();
    // The text is kept apart for "both" and "every": behind the deletion of one occurrence, these
    // ask for a new request that names the text and takes each of them.
    const QString cut =
        isTool(step, {"delete_between"}) && step.places.size() == 1 ? step.places[0].target.text : QString();
    if (has("both every all") && !cut.isEmpty() && !isQuestion() &&
        isOnly(small, {}, "both every all them of those one others"))
      return QStringLiteral("delete every \"%1\"").arg(cut);
    if (!corrects() && !joins()) return std::nullopt;
    if (step.composition && has("other") && isOnly(small)) return askForOtherVersion();
    // The words of the open version's own name are passed over, so that it may be mentioned beside
    // the wanted one. A name has to match a word in full and must not be the version that is open.
    if (isTool(step, {"switch_composition"})) {  // "No, the original"
      const QStringList open = plainText(*step.composition).split(u' ', Qt::SkipEmptyParts);
      QList<Span> names;
      for (int at = 0; at < words_.size(); ++at)
        if (open.contains(words_[at].key)) names << Span{at, at + 1};
      for (const QString& name : recording_.compositions)
        for (int at = 0; at < words_.size(); ++at)
          if (words_[at].key == plainText(name) && !isSameSpeaker(name, *step.composition) &&
              isOnly(small, names + QList<Span>{{at, at + 1}})) {
            step.composition = name;
            return Plan{{step}, last_.subject};
          }
    }
    // Only the edge is exchanged, the tool and its other arguments stay. The same edge once more
    // is no other place and is left to the next rules.
    if (step.arguments.contains("edge") && has("start beginning front end finish") && isOnly(small)) {
      const char* const edge = has("end finish") ? "end" : "start";
      if (step.arguments["edge"] == edge) return std::nullopt;
      step.arguments["edge"] = edge;
      return doing({step}, corrects());
    }
    // A move to the start or end is written as before or after everything, so the other end needs
    // just the other argument name.
    if (isTool(step, {"move_between"}) && step.places.size() == 2 &&
        has("start beginning front end finish") && step.places[1].target.kind == Target::Kind::Everything &&
        corrects() && isOnly(small)) {
      step.places[1].argument = has("end finish") ? "after" : "before";
      return doing({step}, true);
    }
    // An occurrence of 0 means that none was singled out. Positive ones count from the front,
    // negative ones from the end.
    if (step.places.isEmpty() || step.places[0].target.occurrence == 0) return std::nullopt;
    Target& target = step.places[0].target;
    const int before = target.occurrence;
    const int shift = has("one") && before != 0 ? int(has("after next")) - int(has("before previous")) : 0;
    // "I meant the one before"
    if (shift != 0 && corrects() && before + shift != 0 &&
        isOnly("no not meant mean sorry oops one before previous after next wrong")) {
      // The sum was checked not to be 0, as there is nothing in front of the first and nothing
      // behind the last.
      target.occurrence += shift;
      return doing({step}, true);
    }
    const bool isGone = !corrects() && last_.subject.target && last_.subject.target->isGone;
    // With two of them and one gone, the other needs no count any more, so 0 takes the one that is
    // left.
    if (has("other") && isGone && isOnly(small)) {  // The one that is left
      target.occurrence = 0;
      return doing({step});
    }
    // Ordinals are all counted as known, but the first that differs from the old one is wanted:
    // "not the first, the second" leads to 2 where 1 was done.
    QList<Span> known;
    std::optional<int> occurrence;
    for (int at = 0; at < words_.size(); ++at) {
      if (const auto place = ordinalAt(words_, at)) {
        known.append({at, at + place->length});
        if (int(place->value) != before && !occurrence) occurrence = int(place->value);
      }
      const bool isSameText = words_[at].kind == Word::Kind::Quoted &&  // '... the first "thanks"'
                              plainText(words_[at].text) == plainText(target.text);
      if (isSameText) known.append({at, at + 1});
    }
    if (!occurrence || !isOnly(small, known)) return std::nullopt;
    // Where the first is gone, the second is the first.
    target.occurrence = *occurrence;
    // An occurrence is counted in the text as it is now. If the first went and "the second one,
    // too" is said, 2 becomes 1. From the end, -2 becomes -1 where -1 went. In a correction the
    // first comes back, so the count stays.
    if (isGone && before > 0 && *occurrence > before) --target.occurrence;
    if (isGone && before < 0 && *occurrence < before) ++target.occurrence;
    return doing({step}, corrects());
  }

  /// "Now the same in the teaser"
  std::optional<Continuation> withOtherVersion() const {
    // Steps with a version or a time of their own don't fit another version, and steps that change
    // nothing needn't be carried over. One such step is enough to give up.
    const auto isPlaced = [](const Step& step) {
      return step.composition || !changesRecording(step) ||
             std::ranges::any_of(step.places,
                                 [](const Step::Place& place) { return place.target.restsOnTime(); });
    };
    if (!has("same") || isQuestion() || std::ranges::any_of(last_.steps, isPlaced)) return std::nullopt;
    // The switch goes in front of the old steps, since these work on the version that is open.
    for (int at = 0; at < words_.size(); ++at)
      if (const int length = grammar_.compositionLength(at);
          length > 0 && isOnly("same thing also too in version and now", {{at, at + length}}))
        return Plan{QList<Step>{{.tool = "switch_composition", .composition = textOf({at, at + length})}} +
                        last_.steps,
                    last_.subject};
    return std::nullopt;
  }
  /// "Lower the others instead", where one was made louder
  std::optional<Continuation> withOthersNamed() const {
    static const QRegularExpression kOthers(
        QStringLiteral("\\b(all )?the (others|rest)\\b|\\b(everybody|everyone) else\\b"),
        QRegularExpression::CaseInsensitiveOption);
    // The request itself is read again with the names put in. Where the last step had no speaker,
    // "the others" would be others than nobody.
    const QString speaker = speakerOf(last_.steps.last());
    if (speaker.isEmpty() || !request_.contains(kOthers) || !wayIn(words_) || isQuestion())
      return std::nullopt;
    QStringList others = recording_.speakers;
    others.removeIf([&](const QString& one) { return isSameSpeaker(one, speaker); });
    QString text = request_;
    // With Ann, Bob and Cleo, and Ann done last, "lower the others instead" turns into "lower Bob
    // and Cleo". "Instead" is removed from the text and is looked up again below, to take the old
    // work back.
    text.replace(kOthers, others.join(QStringLiteral(" and ")));
    text.remove(QRegularExpression(QStringLiteral("\\binstead\\b")));
    const auto plan = others.isEmpty() ? std::nullopt : planOf(text);
    // Each step needs a speaker. Otherwise the names weren't understood as persons and the whole
    // recording would be changed.
    if (!plan || !std::ranges::all_of(plan->steps, [](const Step& step) { return step.speaker.has_value(); }))
      return std::nullopt;
    return doing(plan->steps, has("instead") || changesMind());
  }
  /// "The same for the part about the sponsor", "Ann's welcome, too"
  std::optional<Continuation> withOtherPart() const {
    Step step = last_.steps.last();
    const bool isOfPart =
        isTool(step, {"treat_breaths", "repair_plosives", "change_speed", "correct_loudness",
                      "set_background_noise_range", "delete_sentences"});
    // A pause counts only with a fixed length, since that length is what is carried to the other
    // pause.
    const bool isPause = isTool(step, {"resize_pause"}) && step.arguments.contains("duration_ms");
    if ((!isOfPart && !isPause) || step.places.size() != 1 || isQuestion() ||
        !(has("same") || has("too also well")))
      return std::nullopt;
    // Narrows the request from both sides to the words for the place. Framing words and a
    // preposition go in front, framing words and breaks at the end.
    Span part = {begun(), int(words_.size())};
    while (part.begin < part.end && isFrame(part.begin)) ++part.begin;
    while (part.begin < part.end && isOneOf(words_[part.begin], "for with on to at")) ++part.begin;
    while (part.begin < part.end && (isFrame(part.end - 1) || words_[part.end - 1].kind == Word::Kind::Break))
      --part.end;
    if (part.isEmpty()) return std::nullopt;
    // A pause is put into words again, with its length in seconds: 1500 ms gives "make ... 1.5
    // seconds". The result counts only if it is read as a pause again.
    if (isPause) {
      const auto resized = planOf(QStringLiteral("make %1 %2 seconds")
                                      .arg(textOf(part))
                                      .arg(step.arguments["duration_ms"].get<double>() / 1000));
      return resized && isTool(resized->steps.first(), {"resize_pause"})
                 ? std::optional<Continuation>(*resized)
                 : std::nullopt;
    }
    // "Play" is only a vehicle: it makes the words be read as a place. Of that plan the target
    // alone is used, put into the old step; nothing is played.
    const auto played = planOf(QStringLiteral("play ") + textOf(part));
    if (!played || !isTool(played->steps.first(), {"go_to_words"}) || !isClear(*played, recording_))
      return std::nullopt;
    const Target& target = played->steps.first().places[0].target;
    // The whole recording is no other part, and the same place again would do the work twice.
    if (target.kind == Target::Kind::Everything || target == step.places[0].target) return std::nullopt;
    step.places[0].target = target;
    return doing({step});
  }
  /// "Everywhere, please", "the whole episode needs it", where it was done in one part
  std::optional<Continuation> withEverywhere() const {
    // Needs a single step of a known thing that was limited to a place. A denial or "but" would
    // turn the meaning round.
    static const int everywhere = meaning("everywhere"), everything = meaning("everything");
    const int thing = thingOf(last_.steps.last());
    if (thing < 0 || last_.steps.size() != 1 || last_.steps[0].places.isEmpty() ||
        last_.steps[0].places[0].target.kind == Target::Kind::Everything || has("not don't leave but"))
      return std::nullopt;
    QList<Span> named;
    for (int at = 0; at < words_.size(); ++at)
      if (const int length = std::max(grammar_.length(at, everywhere), grammar_.length(at, everything)))
        named.append({at, at + length});
    if (named.isEmpty() ||
        !isOnly("why only there the whole needs wants gets too also same thing not just", named))
      return std::nullopt;
    // The request is made anew from the name of the thing, which leaves out the place. Details of
    // the old step aren't carried over.
    const auto plan = planOf(QStringLiteral("treat the ") + nameOf(thing));
    return plan ? std::optional<Continuation>(*plan) : std::nullopt;
  }
  /// "Just the first one", where all of them went
  std::optional<Continuation> withOneOfAll() const {
    // Two shapes of "all of them" are accepted: one text that was sought, or a place marked as
    // each occurrence.
    const Step& step = last_.steps.last();
    const QStringList sought = soughtBy(step);
    const bool isOfOne = step.places.size() == 1 && step.places[0].target.isEvery;
    if (!last_.hasChanged || !has("only just") || (sought.size() != 1 && !isOfOne) || isQuestion())
      return std::nullopt;
    // The ordinal must be the only thing said beside the small words. The deletion of all is
    // replaced by that of one, with the same text and speaker.
    for (int at = 0; at < words_.size(); ++at)
      if (const auto place = ordinalAt(words_, at);
          place && isOnly("no one only just not all said delete remove cut", {{at, at + place->length}}))
        return doing({{.tool = "delete_between",
                       .places = {{"target",
                                   {.kind = Target::Kind::Text,
                                    .text = isOfOne ? step.places[0].target.text : sought.first(),
                                    .isQuoted = true,
                                    .speaker = speakerOf(step),
                                    .occurrence = int(place->value)}}}}},
                     true);
    return std::nullopt;
  }

  /// "Cut another second off", where the first or the last one went
  std::optional<Continuation> withMoreTime() const {
    Step step = last_.steps.last();
    Target* const target = step.places.isEmpty() ? nullptr : &step.places[0].target;
    // The cut must touch the beginning or the end of the recording, or "another second" could lie
    // on either side of it.
    const bool isAtEdge = target && isTool(step, {"delete_between"}) && target->kind == Target::Kind::Time &&
                          (target->startMs == 0 || target->endMs == Target::kToTheEnd);
    if (!isAtEdge || !has("another more") || isQuestion()) return std::nullopt;
    const auto amount = amountIn(words_);
    // "Another second" holds no number, so the word itself stands for an amount of one.
    const bool isSecond = !amount && has("second");
    if ((!isSecond && (!amount || amount->kind != Amount::Duration)) ||
        !isOnly("another more second off cut drop delete remove away and",
                amount ? QList<Span>{*amount} : QList<Span>()))
      return std::nullopt;
    const qint64 length = isSecond ? 1000 : qint64(amount->value);
    // The cut is widened and done in place of the old one. Where 0 to 5000 ms went, "another
    // second" makes it 0 to 6000. At the end the start moves earlier by the same amount, and the
    // end mark stays.
    if (target->startMs == 0)
      target->endMs += length;
    else
      target->startMs -= length;
    return doing({step}, true);
  }

  /// "And the next sentence", "the same for the sentence before that", "next one"
  std::optional<Continuation> withNeighbour() const {
    constexpr SmallWords small =
        "same thing next following previous after before sentence line too as well also cut delete remove "
        "drop out not play read";
    // 1 for forward, -1 for backward, and 0 where neither or both are said, which ends the rule.
    const int way = int(has("next following after")) - int(has("previous before"));
    Step step = last_.steps.last();
    if (way == 0 || step.places.isEmpty() || step.places[0].target.kind != Target::Kind::Text ||
        (isQuestion() && !hasOnlyLooked()) || !has("one sentence line") || !isOnly(small))
      return std::nullopt;
    Target& target = step.places[0].target;
    const bool isGone = !corrects() && last_.subject.target && last_.subject.target->isGone;
    // With occurrence -1 gone, "the one before" has way -1 and a product of 1: the same step again
    // reaches it, as it is the last now. For "the one after" the product is -1, and nothing is
    // there.
    if (isGone) {  // Where the last is gone, the one before it is the last. Others are beside that place.
      if (target.occurrence * way <= 0) return std::nullopt;
    } else if (target.occurrence == 0) {
      // Without a count the neighbour can't be numbered, so the old target is handed over as the
      // place beside which the sentence lies.
      target = {.kind = Target::Kind::Text, .isSentence = true, .near = {target}, .beside = way};
    } else if ((target.occurrence += way) == 0) {
      return std::nullopt;
    }
    return doing({step}, corrects());
  }

  /// "The whole sentence, please", where some words of it were cut
  std::optional<Continuation> withSentence() const {
    const Step& step = last_.steps.last();
    // Either tool may have cut the words, but at a single place, from which the sentence is found.
    // Places without a text, such as a time, are left alone.
    const bool isCut = isTool(step, {"delete_between", "delete_phrases"}) && step.places.size() == 1;
    if (!isCut || isFreeOfText(step) || has("that's it's is") || !has("whole entire full complete") ||
        !has("sentence line") ||
        !isOnly("more whole entire full complete sentence line gone out delete remove cut"))
      return std::nullopt;
    // Keeps the text, speaker and occurrence of the cut and widens it to the sentence. The old cut
    // is replaced, because the words have to be there for the sentence to be found by them.
    Target target = step.places[0].target;
    target.isSentence = true;
    return doing({{.tool = "delete_sentences", .places = {{"targets", target}}}}, true);
  }
  /// "Not the whole sentence, just “from Lisbon”", where all of it went
  std::optional<Continuation> withWords() const {
    if (!last_.hasChanged || !isTool(last_.steps.last(), {"delete_sentences"}) || !has("not") ||
        !has("whole entire full complete") || has("that's it's is") || isQuestion())
      return std::nullopt;
    const auto isQuoted = [](const Word& word) { return word.kind == Word::Kind::Quoted; };
    const int quoted = int(std::ranges::find_if(words_, isQuoted) - words_.begin());
    // The words to delete have to be quoted and stand alone. If they can't be told apart from the
    // rest, too much has still gone, so it offers to take that back.
    if (quoted == words_.size() ||
        !isOnly("not whole entire full complete sentence line only part word words delete remove cut",
                {{quoted, quoted + 1}}))
      return askBack("Shall I take that back?");
    const Target text = {.kind = Target::Kind::Text, .text = words_[quoted].text, .isQuoted = true};
    return doing({{.tool = "delete_between", .places = {{"target", text}}}}, true);
  }
  static bool isFreeOfText(const Step& step) { return step.places[0].target.text.isEmpty(); }

  /// "How long is the longest pause?", "make it 1 second"
  std::optional<Continuation> withSamePause() const {
    // Writes the name of the pause into the request in place of "it" or "the pause". The reading
    // of length and direction is thus left to the ordinary grammar.
    const Step& step = last_.steps.last();
    const bool isOfOne = isTool(step, {"inspect_range", "resize_pause", "insert_pause"}) &&
                         step.places.size() == 1 && !step.places[0].target.text.isEmpty();
    constexpr SmallWords changing =
        ("make shorten lengthen remove delete cut trim halve double longer shorter set half down to much as "
         "long short pause gap silence break out again away");
    const auto length = amountIn(words_);
    constexpr double kLongest = 10'000;  // "Cut it to 45 seconds" is about the episode.
    if ((length && (length->kind != Amount::Duration || length->value > kLongest)) ||
        (!isOfOne && step.extreme != Extreme::LongestPause) ||
        !has("make shorten lengthen remove delete cut trim halve double set take be") ||
        !isOnly(changing, length ? QList<Span>{*length} : QList<Span>()))
      return std::nullopt;
    const auto isPause = [](const Word& word) { return isOneOf(word, "pause gap silence break"); };
    // With a noun, the word in front of it is replaced along with it: "the pause" as a whole.
    // Without one, the first pronoun is taken. "A pause" is refused, as it is none that was spoken
    // of.
    const auto noun = std::ranges::find_if(words_, isPause);
    const auto pronoun =
        noun != words_.end() && noun != words_.begin()
            ? noun - 1
            : std::ranges::find_if(words_, [](const Word& word) { return isOneOf(word, "it that this"); });
    if (pronoun == words_.end() || !isOneOf(*pronoun, "it that this the")) return std::nullopt;
    const QString name = step.extreme == Extreme::LongestPause
                             ? QStringLiteral("the longest pause")
                             : QStringLiteral("the pause %1 \"%2\"")
                                   .arg(QLatin1String(step.places[0].argument), step.places[0].target.text);
    // An inserted pause that shall go is best undone. Words such as "to", "down" or "half" ask for
    // a shorter one and not for none.
    if (isTool(step, {"insert_pause"}) && !length && has("take remove delete cut") && !has("to down half"))
      return QStringLiteral("undo");  // "Take it out again"
    const qsizetype end = noun != words_.end() ? noun->end : pronoun->end;
    // The positions are those of the original text. Behind a question about the longest pause,
    // "make it 1 second" becomes "make the longest pause 1 second".
    return request_.left(pronoun->begin) + name + request_.mid(end);
  }

  /// "Add a second of silence after “winter”", "put another one after “patience”"
  std::optional<Continuation> withAnotherPause() const {
    // The lookahead demands a place behind "another one", so that "another" before a noun, as in
    // "another sentence", isn't touched.
    static const QRegularExpression kAnother(
        QStringLiteral("\\b(?:(?:another|a second|a further)(?: one)?|one more|the same(?: one| again)?|one)"
                       "(?= (?:just |right |directly )?(?:after|before|between|at)\\b)"),
        QRegularExpression::CaseInsensitiveOption);
    const Step& step = last_.steps.last();
    if (!isTool(step, {"insert_pause"}) || !step.arguments.contains("duration_ms") || isQuestion())
      return std::nullopt;
    QString text = request_;
    // With a last pause of 1000 ms, "put another one after “patience”" becomes "put a pause of 1
    // seconds after “patience”".
    text.replace(
        kAnother,
        QStringLiteral("a pause of %1 seconds").arg(step.arguments["duration_ms"].get<double>() / 1000));
    // Nothing was replaced, so no further pause is asked for. The request is left to the next
    // rules.
    if (text == request_) return std::nullopt;
    // "And another one before “winter”" has no verb, and a pause without one would not be a
    // request.
    if (!has("put add insert make place")) text.prepend(QStringLiteral("add "));
    const auto plan = planOf(text);
    return plan && isTool(plan->steps.first(), {"insert_pause"}) ? std::optional<Continuation>(text)
                                                                 : std::nullopt;
  }

  /// "Play the last sentence", "again"
  std::optional<Continuation> onceMore() const {
    // Undo, redo and copying can be repeated and counted. Looking can be repeated, too. Other
    // edits are kept out, since "again" might then mean doing or undoing them.
    const bool isCounted =
        isTool(last_.steps.last(), {"undo", "redo", "duplicate_composition"}) || last_.steps.last().takesBack;
    const SmallWords steps =
        "next before step steps back two three change edit copy make and too undo redo further take that "
        "even go";
    // Behind an undo, "again" alone may well ask for the undone work, which regret() sees to. With
    // "and" in front it asks for one more step back.
    if ((!hasOnlyLooked() && !isCounted) ||
        !has(isCounted && !isOneOf(words_.first(), "and")
                 ? SmallWords("more next before another further")
                 : SmallWords("again repeat more next before another")) ||
        !isOnly("again repeat once more one time play read say another from there", {},
                isCounted ? steps : SmallWords("")) ||
        (has("more") && !has("once one two three")))
      return std::nullopt;
    // The same steps as before, with the subject unchanged, so that "it" goes on meaning the same.
    if (!isCounted) return Plan{last_.steps, last_.subject};
    const bool isCopy = isTool(last_.steps.last(), {"duplicate_composition"});
    const Step again = isCopy ? last_.steps.last() : Step{.tool = wasRedo() ? "redo" : "undo"};
    // "Two more" gives a list of two equal steps, "three" one of three. Without a number it is a
    // single one.
    return Plan{QList<Step>(has("two") ? 2 : has("three") ? 3 : 1, again), last_.subject};
  }

  /// "How many pauses are over a second?", "how much time would that save?"
  std::optional<Continuation> withSaving() const {
    constexpr double kUsual = 500;  // ms
    Step step = last_.steps.last();
    if (!isTool(step, {"preview_shorten_pauses"}) || !isQuestion() || !has("save gain shorter"))
      return std::nullopt;
    // The earlier question may have only counted pauses. To tell what is saved a target length is
    // needed, so 500 ms stands in where none was given.
    if (!step.arguments.contains("target_duration_ms")) step.arguments["target_duration_ms"] = qint64(kUsual);
    return Plan{{step}, last_.subject};
  }

  /// "How often do we say “starter”?", "it should be levain", "change them all to levain", "take out the
  /// second one"
  std::optional<Continuation> withSoughtText() const {
    // The patterns replace a way of pointing at the sought text by that text in quotes. They are
    // tried one after another, and a later one is applied only if the text is still unchanged.
    static const QRegularExpression kOneOfThem(
        QStringLiteral("\\b(?:the )?(first|second|third|fourth|last) (one|of (those|them|these))\\b"),
        QRegularExpression::CaseInsensitiveOption),
        kAll(QStringLiteral("\\b(all of (them|those|these)|them all|(them|those|these)(?= (in)?to ))"),
             QRegularExpression::CaseInsensitiveOption),
        kWord(QStringLiteral("\\b(that|this|the) (word|phrase|expression|term)\\b"),
              QRegularExpression::CaseInsensitiveOption),
        kMake(QStringLiteral("^(.*\\b)?make (it|that)(?= [^ ]+$)"),
              QRegularExpression::CaseInsensitiveOption);
    const Step& step = last_.steps.last();
    // The text comes from one of three places: the argument of the search, a single alternative,
    // or the target of a jump that was looked for as words and not as a topic.
    QString sought = step.arguments.value("text", QString());
    if (sought.isEmpty() && step.anyOf.size() == 1) sought = step.anyOf.first();
    if (isTool(step, {"go_to_words"}) && step.places[0].target.kind == Target::Kind::Text &&
        !step.places[0].target.isTopic)  // "Go to the word “damn”"
      sought = step.places[0].target.text;
    if (!isTool(step, {"find_text", "go_to_words"}) || sought.isEmpty() || isQuestion()) return std::nullopt;
    const QString quoted = u'"' + sought + u'"';
    // The quoted text is added as what is not right: "it should be Porto" behind a search for
    // "Lisbon" becomes 'it should be Porto, not "Lisbon"'. The ordinary reading then finds both
    // old and new word in it.
    const QString righted = request_ + QStringLiteral(", not ") + quoted;      // "It should be Porto"
    // Behind a question about a person, "that's my dad" is an answer and must not replace the word
    // that was looked for.
    const bool isOfText = !hasAny(wordsOf(last_.request), "who who's whose");  // "That's my dad"
    const auto correction = isOfText && has("it it's that that's") && has("should must wrong it's that's")
                                ? planOf(righted)
                                : std::nullopt;
    if (correction && isTool(correction->steps.first(), {"replace_text"})) return righted;
    // A search that also took in the topic may have shown passages without the word, so pointing
    // at "the second one" wouldn't be a count of that word.
    if (step.orAbout) return std::nullopt;
    const QString speaker = speakerOf(step),
                  whose = speaker.isEmpty() ? QStringLiteral("the ") : speaker + QStringLiteral("'s ");
    QString text = request_;
    // "Take out the second one" becomes 'take out the second "starter"', or "Ann's second" where
    // the search was for Ann. Her name keeps the count within what she says.
    text.replace(kOneOfThem, whose + QStringLiteral("\\1 ") + quoted);
    // 'Change them all to levain' becomes 'change every "starter" to levain'. With a speaker this
    // is skipped, as the new words would reach everybody's.
    if (text == request_ && speaker.isEmpty()) text.replace(kAll, QStringLiteral("every ") + quoted);
    if (text == request_) text.replace(kWord, quoted);
    if (text == request_) text.replace(kMake, QStringLiteral("change %1 to").arg(quoted));
    // The new text is handed on only if it can be read as a plan. Otherwise the request is left as
    // it was said.
    return text != request_ && planOf(text) ? std::optional<Continuation>(text) : std::nullopt;
  }

  /// "What does Speaker 3 say?", "delete it"
  std::optional<Continuation> withWhatWasSaid() const {
    const Step& step = last_.steps.last();
    const std::vector<Grammar::Person> named = speakers();
    if (tellsWhoItIs() && step.speaker && step.speaker->startsWith(u"Speaker ") && named.size() == 1 &&
        !isQuestion())  // "That's actually Bob"
      return whether(QStringLiteral("Shall I give %1 all that %2 says?").arg(named[0].name, *step.speaker),
                     QStringLiteral("%1 is %2").arg(*step.speaker, named[0].name));
    // The rest must be nothing but words for removing a line. The speaker is taken from the
    // search, and the step covers that speaker as a whole.
    if (!isTool(step, {"find_speaker"}) || !step.speaker || isQuestion() ||
        !isOnly("delete remove cut out away sentence line bit"))
      return std::nullopt;
    if (!has("delete remove cut") || !has("it that this")) return std::nullopt;
    return Plan{{{.tool = "delete_speaker", .speaker = step.speaker}}, last_.subject};
  }

  /// "Actually, leave the pauses": as they were, or as they are now?
  std::optional<Continuation> withLess() const {
    constexpr SmallWords small =
        ("no not actually wait sorry leave keep alone in there as is don't touch rather");
    if (!last_.hasChanged || !has("leave keep don't not") || isQuestion()) return std::nullopt;
    // Looks for the thing of each step among the words, so that any part of a longer turn can be
    // named, not just the last one.
    for (const Step& step : last_.steps)
      for (int at = 0; at < words_.size(); ++at)
        if (const int length = grammar_.length(at, thingOf(step));
            length > 0 && isOnly(small, {{at, at + length}}))
          return askBack("Shall I take that back?", last_.steps.size() > 1
                                                        ? QStringLiteral("undo ") + textOf({at, at + length})
                                                        : QStringLiteral("undo"));
    return std::nullopt;
  }

  // ---- More, less, and how much

  /// "I meant down", "no, the other way round"
  std::optional<Continuation> withOtherWay() const {
    constexpr SmallWords small =
        ("no not sorry meant mean rather wrong direction other way round around opposite down up louder "
         "quieter higher lower");
    const auto way = wayIn(words_);
    // The steps are copied, as their change is altered below. What only took something back has no
    // direction to turn.
    QList<Step> steps;
    for (const Step& step : last_.steps)
      if (!step.takesBack) steps << step;
    const bool isOther = (has("way direction") && has("other wrong")) || has("opposite") ||
                         (has("meant") && way && !steps.isEmpty() && steps.last().change != 0 &&
                          (way->kind == Way::Up) == (steps.last().change < 0));
    if (!isOther || isQuestion() || !isOnly(small)) return std::nullopt;
    for (Step& step : steps) {
      // One step without an amount of change spoils the whole, because turning the others alone
      // would leave a mixture.
      if (step.change == 0) return askBack("Shall I take that back?");
      // The change comes on top of the last one. After +3 dB it is -6 dB, which ends 3 dB below
      // the level at the start.
      step.change *= -2;  // as far the other way
      step.remark.clear();
    }
    return steps.isEmpty() ? std::nullopt : std::optional(doing(steps));
  }

  /// "A bit more", "still too loud", "too much, half of it", "make it 5 dB"
  std::optional<Continuation> withOtherMeasure() const {
    // Decides first what is an amount, then whether it is a goal or a step, and then works out
    // each step of the last turn anew. Words that explain themselves otherwise, such as names, are
    // gathered in `known`.
    constexpr SmallWords small =
        ("double not no way far still too so as less more much half enough even further again another plus "
         "by increase raise boost decrease reduce set halve others twice instead needs rather better step "
         "notch than once isn't aren't bring some back only can't cannot hear barely hardly full halfway "
         "drastic extreme radical dramatic amount say come room");
    // "Back" usually asks for all of it and belongs to the regrets. With a part, as in "bring some
    // of it back", it is a measure and stays here.
    const bool isPartly = (has("little bit some half") && (has("of") || has("come let"))) || has("halfway");
    for (int at = 0; at + 1 < words_.size(); ++at)
      if (words_[at].is("more") && isOneOf(words_[at + 1], "pauses gaps")) return std::nullopt;
    QList<Span> known;
    if (isQuestion() || (has("back") && !isPartly && !amountIn(words_)) ||
        (has("would") && has("too")) ||  // "6 dB would be too much"
        has("first last take i'm my mine"))
      return std::nullopt;
    // "5 instead of 3", "5, not 3"
    const auto others =
        std::ranges::find_if(words_, [](const Word& word) { return isOneOf(word, "instead than not"); });
    // The amount in front of "instead", "than" or "not" is preferred. If the request as a whole
    // gives another one, that is the old value and is merely passed over.
    auto amount = amountIn(words_.first(others - words_.begin()));
    if (const auto old = amountIn(words_); old && amount && old->begin != amount->begin)
      known << *old;
    else
      amount = old;
    // Naming the speaker of the last step adds nothing. Anybody else makes it a request about
    // another person, which isn't this rule's.
    for (const Grammar::Person& speaker : speakers()) {  // "Bob needs another 2 dB"
      if (!isSameSpeaker(speaker.name, speakerOf(last_.steps.last()))) return std::nullopt;
      known << speaker;
    }
    if (amount) known << *amount;
    for (int at = 0; amount && has("was is") && at < amount->begin; ++at)  // "40 was too much, try 20"
      if (const auto old = numberAt(words_, at)) known.append({at, at + old->length});
    QList<Step> last;
    // Steps that took something back are skipped, the others are brought into a form whose value
    // can be set.
    for (const Step& step : last_.steps)
      if (!step.takesBack) last << settable(step);
    if (last.isEmpty()) return std::nullopt;
    const auto axis = axisOf(last.last());
    // In a turn about lengths, "pauses" is part of the same matter. Elsewhere the word names
    // something new and stops the rule.
    for (int at = 0; at < words_.size(); ++at)
      if (axis == Axis::Length && isOneOf(words_[at], "pauses gaps")) known.append({at, at + 1});
    static const int filling = meaning("filling");
    const int thing = thingOf(last.last());
    // Naming the thing of the last step is allowed, and together with "still" it is enough to ask
    // for the same once more, even without "more" or "less".
    bool namesThing = false;
    for (int at = 0; at < words_.size(); ++at)  // "Let some of the noise back in"
      if (const int length = grammar_.length(at, thing); length > 0) {
        known.append({at, at + length});
        namesThing = true;
      }
    for (int at = 0; at < words_.size(); ++at) {
      if (isComparative(words_[at]) || isQuality(words_[at])) known.append({at, at + 1});
      if (const int length = grammar_.length(at, filling); length > 1) known.append({at, at + length});
    }
    // A bare number for a speed is a factor to be set, though "faster" beside it would make other
    // amounts a step.
    const bool isSpeed = axis == Axis::Speed && amount && amount->kind == Amount::Number;
    const bool isTo = amount && (!isStep(*amount) || isSpeed);
    static const std::vector<int> talking = meanings({"courtesy", "opening", "closing"});
    // Gathers the words that may tell a direction. Polite phrases are skipped with all their
    // words, and so is an amount that is a goal, whose own words could pass for "more" or "half".
    Words rest;  // "Half a second" has no "half", and "one more thing" no "more".
    for (int at = 0, end = 0; at < words_.size(); ++at) {
      for (const int talk : talking)
        if (const int length = grammar_.length(at, talk); length > 1) end = std::max(end, at + length);
      if (at >= end && !(isTo && amount->has(at))) rest << words_[at];
    }
    auto way = wayIn(rest);
    if (!way && namesThing && has("still")) way = Way{Way::Again};  // "They're still puffing"
    // There must be a goal or a direction, and no word may be left unexplained.
    if ((!isTo && !way) || !isOnly(small, known)) return std::nullopt;
    // The steps that stand for the time before the last change. moved() gets them along, so that
    // "half of it" can be measured from there; without a change the list is empty.
    const QList<Step> before =
        last_.hasChanged && !last_.changes.isEmpty() ? last_.changes.last().before : QList<Step>();
    QList<Step> steps;
    for (const Step& step : std::as_const(last)) {
      // A goal sets the value, a direction moves it. If the goal would lead the other way than the
      // words say, it was a step after all: at -10 dB, "a bit more, 1 dB" can't be a wish for less
      // or for a leap.
      auto other = isTo ? setTo(step, *amount) : moved(step, *way, amount, before);
      if (isTo && way && other && !has("only just") && !agree(step, *other, moved(step, *way, {}, before)))
        other = moved(step, *way, amount, before);  // "A bit more, 1 dB"
      // All steps or none: a turn that can be followed only in part is left to other readings.
      if (!other) return std::nullopt;
      steps << *other;
      // A proposal that wasn't carried out is changed in size and not added to. A planned -3 with
      // "make it 5" becomes -5: copysign keeps the direction.
      if (isTo && !last_.hasChanged && step.change != 0)  // It hasn't been done yet.
        steps.last().change = std::copysign(amount->value, step.change);
    }
    // These are done in place of the last step, not on top of it. A second insert_pause, for one,
    // would add to the first and not correct it.
    const bool isInstead = isTool(
        steps.last(), {"insert_pause", "resize_pause", "shorten_pauses", "change_speed", "treat_breaths"});
    return doing(steps, isInstead);
  }

  /// "2 dB more", but not "a bit less, 30%" or "only 2 dB up", which tell how much it shall be
  bool isStep(const Amount& amount) const {
    // Looks at the clause around the amount alone. In "a bit less, 30%" the comma separates "less"
    // from the number, so 30% is a goal. In "2 dB more" both stand together, and it is a step.
    int begin = amount.begin, end = amount.end;
    while (begin > 0 && words_[begin - 1].kind != Word::Kind::Break) --begin;
    while (end < words_.size() && words_[end].kind != Word::Kind::Break) ++end;
    const Words clause = words_.mid(begin, end - begin);
    return (hasAny(clause, "more less another further plus") && !hasAny(clause, "than like")) ||
           (std::ranges::any_of(clause, isComparative) && !hasAny(clause, "only just"));
  }

  // ---- Switches, formats and names

  /// "Where do we mention the scale?", "go there"
  std::optional<Continuation> toThatPlace() const {
    const Step& step = last_.steps.last();
    // The subject comes first. Where there is none, the place a question was about serves, but not
    // that of an edit, whose place may look different now.
    std::optional<Target> place = last_.subject.target;
    if (!place && isReadOnlyTool(QString::fromLatin1(step.tool)) && !step.places.isEmpty())
      place = step.places[0].target;
    if (!place || !has("there") || !has("go take jump bring show play start") || isQuestion() ||
        !isOnly("jump show play playing start from"))
      return std::nullopt;
    // The old place is gone to, and it is played only if a word for playing is said.
    return Plan{{{.tool = "go_to_words",
                  .arguments = {{"play", has("play playing start")}},
                  .places = {{"target", *place}}}},
                last_.subject};
  }

  /// "Turn it off again", "stop"
  std::optional<Continuation> withOtherSwitch() const {
    constexpr SmallWords small = ("turn switch back again on off stop");
    Step step = last_.steps.last();
    // A small amount turns "back" or "down" into a measure, which isn't a matter of on and off.
    if (isQuestion() || !isOnly(small) || has("little bit some touch tad half")) return std::nullopt;
    if (has("stop") && step.arguments.contains("play"))  // Who stops what plays may want to go on there.
      return Plan{{{.tool = "set_playback", .arguments = {{"action", "pause"}}}}, last_.subject};
    const bool isOn = has("on"), isOff = has("off");
    // Equal means that both or neither are said, and then there is nothing to switch.
    if (isOn == isOff || !has("turn switch put again back")) return std::nullopt;
    if (step.arguments.contains("enabled")) {
      // The arguments are replaced as a whole, so settings that came with the first request aren't
      // sent again.
      step.arguments = {{"enabled", isOn}};
    } else if (isOff && isTool(step, {"set_breath_reduction"})) {
      // This tool has levels and no switch. "Off" is one of them, while "on" wouldn't tell which
      // to take.
      step.arguments = {{"level", "off"}};
    } else {
      return last_.hasChanged && has("again back") ? std::optional<Continuation>(QStringLiteral("undo"))
                                                   : std::nullopt;
    }
    return Plan{{step}, last_.subject};
  }

  /// "No, as wav", "medium, please", "with his voice please"
  std::optional<Continuation> withOtherFormat() const {
    constexpr SmallWords small = ("no not as mean meant rather instead say better set");
    // A row names a tool, the argument to exchange and the words it can take. One more tool with a
    // fixed choice needs just another row.
    struct Choice {
      const char* tool;
      const char* argument;
      SmallWords values;
    };
    static constexpr Choice choices[] = {{"open_export", "audio_format", "mp3 wav"},
                                         {"set_breath_reduction", "level", "light medium strong"}};
    Step step = last_.steps.last();
    for (const auto& [tool, argument, values] : choices)
      if (isTool(step, {tool}) && isOnly(small, {}, values))
        for (const Word& word : words_)
          if (isOneOf(word, values) && step.arguments.value(argument, QString()) != word.key) {
            step.arguments = {{argument, word.key}};
            return Plan{{step}, last_.subject};
          }
    // Known formats that the export doesn't write. Naming them gets an explanation, where
    // otherwise the word would be foreign to each rule.
    constexpr SmallWords unknown = "flac ogg aac m4a aiff opus wma";
    if (isTool(step, {"open_export"}) && has(unknown) && isOnly(small, {}, unknown))
      return Refusal{QStringLiteral("The export writes MP3 or WAV files. Which one shall it be?"), {}};
    return std::nullopt;
  }

  /// "With a capital F, please": the text or name that was put there
  std::optional<Continuation> withOtherSpelling() const {
    Step step = last_.steps.last();
    const bool isName = isTool(step, {"rename_speaker"});
    const char* const key = isName ? "new_speaker" : "replacement_text";
    const QString old = step.arguments.value(key, QString());
    // An empty old text ends the loop at once, since there is nothing to spell otherwise.
    for (int at = 0; at < words_.size() && !old.isEmpty(); ++at) {
      const auto spelling = spellingAt(words_, at, int(words_.size()));
      if (!spelling || !isOnly("no sorry but written spelled", {{at, at + spelling->length}})) continue;
      // Where the spelling can't be applied, or changes nothing, the request is left alone instead
      // of doing the same work again.
      const QString text = spelling->applied(old).value_or(old);
      if (text == old) return std::nullopt;
      step.arguments[key] = text;
      // The speaker already goes by the name just given, so that one is to be renamed now.
      if (isName) step.speaker = old;
      // A name is changed once more on top of the last step. A replaced text is done anew, as its
      // target has to be the original words.
      return doing({step}, !isName);
    }
    return std::nullopt;
  }

  /// "No, Tim", "it's Thom with an h", "call it backup"
  std::optional<Continuation> withOtherName() const {
    // Strips the request to the one stretch of words that can be the new name or text. Then it
    // needs a reason to believe in it: a word of correction, "call it", or a likeness to the old
    // one.
    constexpr SmallWords
        small =
            ("no not hm hmm um uh oh sorry i mean meant instead actually rather wait oops wrong its it's it "
             "is his her the name spelled spelt written to should be please called him them that this now "
             "and ok okay with without an a was after all"),
        ending = ("please thanks now ok okay pls too");
    Step step = last_.steps.last();
    const char* key = nullptr;
    // Looks for the argument that held the text. A version that was made without a name has none,
    // and the rule goes on without an old text.
    for (const char* name : {"new_speaker", "replacement_text", "name"})
      if (step.arguments.contains(name)) key = name;
    const bool isComposition =
        isTool(step, {"create_composition", "duplicate_composition", "rename_composition"});
    const auto calling =
        std::ranges::find_if(words_, [](const Word& word) { return isOneOf(word, "call name title"); });
    const bool isCalled = isComposition && calling != words_.end() && calling + 1 != words_.end() &&
                          isOneOf(calling[1], "it this that") &&
                          !(calling + 2 != words_.end() && isOneOf(calling[2], "a an"));  // "Call it a day"
    // Words that hint at a spelling or correction. Without one of these or "call it", a lone word
    // isn't taken for a name.
    const bool isCorrected = corrects() || has("wait its it's spelled spelt written is should with");
    if ((key == nullptr && !isComposition) || (!isCalled && !isCorrected) || isQuestion())
      return std::nullopt;
    const QString old = key ? step.arguments[key].get<QString>() : QString();
    // Politeness and breaks at the end don't belong to the name.
    int end = int(words_.size());
    while (end > 0 && (words_[end - 1].kind == Word::Kind::Break || isOneOf(words_[end - 1], ending))) --end;
    // "Thom with an h" ends before "with". It takes a last word of at most two letters and at most
    // four words in all, so that "Tea with Milk" keeps its end.
    for (int at = 1; at + 1 < end; ++at)  // "... with an h"
      if (isOneOf(words_[at], "with without") && words_[end - 1].key.size() <= 2 && end - at <= 4) end = at;
    Span other;  // The words that aren't small, in one piece, but for the old ones.
    for (int at = 0; at < end; ++at) {
      const bool isQuoted = words_[at].kind == Word::Kind::Quoted, isBegun = other.end > 0;
      // Passed over are breaks, single letters, small words and the old text itself. The old text
      // counts again if a number or a capitalized word follows, because "Final 2" behind "Final"
      // is a new name. Once a name begins behind "call it", small words belong to it.
      const bool isSmall =
          !isQuoted && (words_[at].kind == Word::Kind::Break ||
                        (words_[at].key.size() == 1 && words_[at].key[0].isLetter()) ||
                        (plainText(words_[at].text) == plainText(old) &&
                         !(at + 1 < end &&  // but "Final 2", "Vera Miller"
                           (numberAt(words_, at + 1) || words_[at + 1].initial().isUpper()))) ||
                        (!(isCalled && isBegun) && isOneOf(words_[at], small)) ||
                        (isCalled && !isBegun && isOneOf(words_[at], "call name title one version copy")));
      if (isSmall) continue;
      // A second stretch apart from the first means that more is said than a name.
      if (isBegun && other.end != at) return std::nullopt;
      if (!isBegun) other.begin = at;
      other.end = at + 1;
    }
    // "Call it" announces a name, so up to five words are allowed. Otherwise it is three, to keep
    // whole sentences out.
    const int longest = isCalled ? 5 : 3, size = other.end - other.begin;
    const bool hasQuotes = std::any_of(words_.begin() + other.begin, words_.begin() + other.end,
                                       [](const Word& word) { return word.kind == Word::Kind::Quoted; });
    if (other.end == 0 || size > longest || (hasQuotes && size > 1)) return std::nullopt;
    const bool isQuoted = words_[other.begin].kind == Word::Kind::Quoted;
    // Quotes give the text as it stands, plain words are put together from the request.
    QString text = isQuoted ? words_[other.begin].text : textOf(other);
    // "No, it was “baker” after all"
    if (plainText(text) == plainText(step.arguments.value("target_text", QString())))
      return QStringLiteral("undo");
    // "Thom" behind "Tom" is alike: the same first letter, a difference of one in length where two
    // are allowed, one word, and none of the vocabulary.
    const bool isAlike = !old.isEmpty() && !text.contains(u' ') && !Lexicon::instance().has(text) &&
                         text[0].toLower() == old[0].toLower() && std::abs(text.size() - old.size()) <= 2;
    const bool isNamed =
        isCalled || isAlike || has("no not nope sorry name his her he she him called meant mean actually");
    // A speaker who exists under that name is another person and no new spelling. The name given
    // last doesn't count as such.
    const bool isSpeaker = std::ranges::any_of(speakers(), [&](const Grammar::Person& name) {
      return name.begin == other.begin && !isNewName(name.name);
    });
    if (!isNamed || isSpeaker || (isQuoted && text.count(u' ') > 1)) return std::nullopt;
    if (!isQuoted && !isCalled && text[0].isLower() && !isAlike)
      return std::nullopt;  // "Sorry, wrong window"
    // A likely misspelling takes over the capital of the old text, as quick typing tends to drop
    // it.
    if (isAlike && old[0].isUpper()) text[0] = text[0].toUpper();
    // Creating or copying can't be repeated to correct a name, as there would be one version more.
    // The version is renamed instead.
    if (isComposition)
      return Plan{{{.tool = "rename_composition", .arguments = {{"name", text}}}}, last_.subject};
    step.arguments[key] = text;
    if (!isTool(step, {"rename_speaker"})) return doing({step}, true);
    // The person is called by the name given last, so the renaming has to start from there, and
    // the new name becomes the subject.
    step.speaker = old;
    return Plan{{step}, {.speaker = text, .isOfLastTurn = true}};
  }

  /// "Who speaks?", "call the third one Jenny"
  std::optional<Continuation> withOneInRow() const {
    if (!isTool(last_.steps.last(), {"get_transcript_stats", "transcript_lines"}) ||
        !has("call name rename label"))
      return std::nullopt;
    // Starts at the second word, because "the" has to stand before the ordinal.
    for (int at = 1; at < words_.size(); ++at) {
      const auto place = ordinalAt(words_, at);
      const int noun = place ? at + place->length : at;
      if (!place || noun >= words_.size() || !words_[noun].is("one") || !words_[at - 1].is("the")) continue;
      // The list counts from 0, so "the third one" takes index 2. Outside the list value() gives
      // an empty name, which ends the rule.
      const QString name = recording_.speakers.value(qsizetype(place->value) - 1);
      if (name.isEmpty()) return std::nullopt;
      // The words from "the" to "one" give way to the speaker's name, and the rest of the request
      // keeps its text.
      return request_.left(words_[at - 1].begin) + name + request_.mid(words_[noun].end);
    }
    return std::nullopt;
  }

  /// "And Ann Lee to Interviewer"
  std::optional<Continuation> withNextName() const {
    const bool isOfSpeaker = isTool(last_.steps.last(), {"rename_speaker"});
    if (!isOfSpeaker && !isTool(last_.steps.last(), {"replace_text", "replace_with_voice"}))
      return std::nullopt;
    const int size = int(words_.size());
    // At least one joining word is needed, or the words might be the start of a new request.
    int begin = 0;
    while (begin < size && isOneOf(words_[begin], "and also plus then")) ++begin;
    int joint = begin + 1;
    // "Is" joins an old name to a new one only where the first is a known speaker. Behind a
    // changed text it is an ordinary word.
    const bool isNamed = isOfSpeaker && begin < size && grammar_.namesSpeaker(begin);  // "And Bob is Robert"
    // Searches from the second word of the name on, so an empty old name can't arise.
    while (joint < size &&
           !isOneOf(words_[joint], isNamed ? SmallWords("to into as is") : SmallWords("to into as")))
      ++joint;
    // There must be something behind the joint, and the old name has at most three words. With
    // "is", what follows must also be likely as a name.
    if (begin == 0 || joint + 1 >= size || joint - begin > 3 || isQuestion() ||
        (words_[joint].is("is") && likelihoodOfName(textOf({joint + 1, size}), Naming::Told) !=
                                       Likelihood::Yes))  // "And Bob is annoyed"
      return std::nullopt;
    // "And Ann Lee to Interviewer" becomes "rename Ann Lee to Interviewer". Behind a replacement
    // the verb is "change".
    return QStringLiteral("%1 %2 to %3")
        .arg(isOfSpeaker ? QStringLiteral("rename") : QStringLiteral("change"), textOf({begin, joint}),
             textOf({joint + 1, size}));
  }

  /// "No, I mean make him say it too", "in his voice, please"
  std::optional<Continuation> withVoice() const {
    // The replaced text and the new one are handed along, so that they may be mentioned in the
    // request without counting as something else.
    Step step = last_.steps.last();
    if (!isTool(step, {"replace_text"})) return std::nullopt;
    QStringList texts;
    for (const char* text : {"target_text", "replacement_text"})
      texts << step.arguments.value(text, QString());
    const int size = int(words_.size());
    if (!tellsOnlyOfHearing(grammar_, 0, size, texts)) return std::nullopt;
    step.beHeard(hearingIn(grammar_, 0, size).speaker);
    // The written replacement gives way to one that is heard as well, with the same two texts.
    return doing({step}, true);
  }

  // ---- The same with something else

  const char* verb() const {
    // Gives the verb under which something more can be added, or null where the last step has
    // none, which ends withMore(). A new tool that can be continued by "and ..." needs a line
    // here.
    const Step& step = last_.steps.last();
    if (std::string_view(step.tool).starts_with("delete_") ||
        isTool(step, {"remove_adjacent_repeats", "trim_edge_silence"}))
      return "delete";
    if (isTool(step, {"shorten_pauses"})) return "shorten";
    if (isTool(step, {"find_text", "find_speaker"})) return "find";
    if (isTool(step, {"keep_only"})) return "keep only";
    // A gain set to the lowest level is a muting. Without a gain the default of 0 is compared,
    // which gives null.
    return step.arguments.value("gain_db", 0.0) == kLowestLevel ? "mute" : nullptr;
  }

  /// "And the last 5 seconds", "uhs too", "same with basically"
  std::optional<Continuation> withMore() const {
    // Three lists: what may stand before the object, what may stand behind it, and what can't
    // begin an object because it opens a sentence.
    constexpr SmallWords
        before = ("and also plus same treatment ditto likewise with for now then next oh ok okay thing do"),
        behind = ("next too also well as please can must should needs has to go out"),
        others =
            ("i you he she it we they what how why when where who which is are does did can could thanks "
             "thank yes no hello bye great cool nice good sorry everything all everybody everyone else one "
             "there that's it's i'm don't not only just will would should let's let make if");
    static const std::vector<int> doing = actions();
    Span object = {0, int(words_.size())};
    const auto isIdle = [&](int at, SmallWords idle) {
      return words_[at].kind == Word::Kind::Break || isOneOf(words_[at], idle);
    };
    // Narrows the request from both ends until the object is left.
    object.begin = begun();
    while (object.begin < object.end && isIdle(object.begin, before)) ++object.begin;
    static const int closing = meaning("closing");
    const auto closingAt = [&](int at) {  // "... while you're at it"
      // Such a phrase has to have more than two words and reach up to the end. Shorter ones could
      // be part of the object.
      const int length = grammar_.length(at, closing);
      return length > 2 && at + length == object.end;
    };
    for (int at = object.begin + 1; at < object.end; ++at)
      if (closingAt(at)) object.end = at;
    while (object.end > object.begin && isIdle(object.end - 1, behind)) --object.end;
    constexpr int kLongestObject = 8;
    const bool isSame = has("same") && !has("with for at");  // "The same as last time"
    // Something must have been trimmed off at one end, as a bare object isn't said to be an
    // addition. "Same" without "with", "for" or "at" compares and doesn't add.
    if (verb() == nullptr || isQuestion() || !joins() || isSame || object.begin == object.end ||
        object.end - object.begin > kLongestObject || isOneOf(words_[object.begin], others) ||
        !(object.begin > 0 || object.end < words_.size()))
      return std::nullopt;
    // A break, a verb of its own, a version or a statement within the object shows a request or a
    // remark of its own.
    for (int at = object.begin; at < object.end; ++at)
      if (words_[at].kind == Word::Kind::Break || means(at, doing) || grammar_.compositionLength(at) > 0 ||
          hasAny({words_[at]},
                 "is are was were that's it's should aren't isn't off speaks sounds sound have has"))
        return std::nullopt;
    const bool isSpeaker = std::ranges::any_of(speakers(), [&](const Grammar::Person& name) {
      return name.begin == object.begin && name.end == object.end;
    });
    if (isSpeaker) return std::nullopt;  // "Ann too" isn't about all that she says.
    // The verb of the last turn and the object make a full request: behind a deletion, "and the
    // last 5 seconds" is read as the deletion of those seconds.
    return QLatin1String(verb()) + u' ' + objectText(object);
  }

  /// Words that mean nothing else in requests are what is said.
  QString objectText(const Span& object) const {
    // Chooses between three wordings: a place beside what is gone, each occurrence of a quoted
    // word, or the plain words, with quotes if they have no meaning as a command.
    static const QRegularExpression kOne(QStringLiteral("\\bone\\b"));
    static const QRegularExpression kBehind(
        QStringLiteral("^(?:the|that) (.+?)(?: right| just| directly)? (?:behind|after) (?:it|that|this)$"),
        QRegularExpression::CaseInsensitiveOption);
    // What is gone can't be found by its text any longer. The neighbour is therefore named by its
    // relation to "that", which the subject of the last turn fills.
    if (last_.subject.target && last_.subject.target->isGone &&
        (words_[object.begin].is("the") || kBehind.match(textOf(object)).hasMatch())) {
      // "The one before that" becomes "the sentence before that", and "the one right behind it"
      // becomes "the sentence after that". The order of the two replacements matters, as the
      // second keeps what the first has put in.
      const QString text = textOf(object)
                               .replace(kOne, QStringLiteral("sentence"))  // "the one before that"
                               .replace(kBehind, QStringLiteral("the \\1 after that"));
      // "The one after" ends with the relation, so " that" is added to give it something to relate
      // to.
      return isOneOf(words_[object.end - 1], "before after") ? text + QStringLiteral(" that") : text;
    }
    static const std::vector<int> things =
        meanings({"filler", "profanity", "repeats", "silence", "breaths", "plosives", "music", "noise",
                  "sentence", "start", "end", "edges", "selection"});
    // The last step worked on a thing in general and not at a place, so a quoted word behind it is
    // meant in general, too.
    const bool wasOfAll = last_.steps.last().places.isEmpty() && thingOf(last_.steps.last()) >= 0;
    if (const int last = object.end - 1;
        wasOfAll && words_[last].kind == Word::Kind::Quoted &&
        (last == object.begin || isOneOf(words_[last - 1], "the those his her")))
      return QStringLiteral("every \"%1\"").arg(words_[last].text);  // "The “you know”s, too"
    // Leading articles go, but at least one word is kept.
    int begin = object.begin;
    while (begin + 1 < object.end && isOneOf(words_[begin], "the word a")) ++begin;
    // Quoting is right only if no word is a thing, a number, an ordinal or a duration. With
    // quotes, "the last 5 seconds" would be searched for as spoken words.
    bool isSaid = true;
    for (int at = begin; at < object.end; ++at)
      isSaid &= words_[at].kind == Word::Kind::Plain && !means(at, things) && !numberAt(words_, at) &&
                !ordinalAt(words_, at) && !durationAt(words_, at);
    if (!isSaid || isOneOf(words_[object.end - 1], "the a an")) return textOf({begin, object.end});
    // A plural or a last step without a place asks for each occurrence: behind the removal of all
    // fillers, "same with basically" gives 'every "basically"'.
    const bool isEvery = words_[object.end - 1].isPlural || last_.steps.last().places.isEmpty();
    return (isEvery ? QStringLiteral("every \"%1\"") : QStringLiteral("\"%1\""))
        .arg(textOf({begin, object.end}));
  }
};

/// Whether a request says all that it needs. Words that are looked for as they stand, and a bare "go on", may
/// be about the last turn.
bool standsAlone(const Continued& said, const Understanding& meaning, const LastTurn& last,
                 const KnownRecording& recording) {
  // A false here isn't a refusal. It sends the request on to be read with the last turn as well,
  // and `alone` stays what readAsContinued() may fall back on.
  const Plan* const plan = std::get_if<Plan>(&meaning);
  if (plan == nullptr || said.joins() || said.contradicts() || said.tellsWhoItIs() ||
      said.contrastsSpeakers())
    return false;

  // A single open step is enough to look at the last turn, since the steps of a plan aren't judged
  // apart.
  return std::ranges::none_of(plan->steps, [&](const Step& step) {
    const auto isFree = [](const Step::Place& place) { return isFreeText(place.target); };
    const auto isAll = [&](const Step::Place& place) {  // "Actually Lisbon was right" is no question.
      return said.isWhole(place.target);
    };
    const bool isOpen = std::ranges::any_of(step.places, isFree) || said.meansSelection(step) ||
                        (last.hasChanged && std::ranges::any_of(step.places, isAll));
    // `spoken` is the text to be replaced. Where there is none and no place either, `changed` is
    // the new text, which may be another spelling of what the last step put in.
    const QString spoken = plainText(step.arguments.value("target_text", QString())),
                  changed =
                      step.places.isEmpty() ? step.arguments.value("replacement_text", QString()) : QString();
    const auto isMeant = [&](const Json& text) {  // "Thom, not Tom", "Thom with an h"
      return text.is_string() && (spoken.isEmpty() ? areSpelledAlike(text.get<QString>(), changed)
                                                   : plainText(text.get<QString>()) == spoken);
    };
    // A text that the last step already has among its arguments, or nearly so, shows that it is
    // being corrected there and not looked up anew in the recording.
    const bool isOfName = !last.steps.isEmpty() && std::ranges::any_of(last.steps.last().arguments, isMeant);
    const bool isSpelled =  // "Karl with K"
        !spoken.isEmpty() && !last.steps.isEmpty() && isTool(last.steps.last(), {"rename_speaker"});
    // Read alone, "make that 5 instead of 3" replaces a spoken "3". Behind a step with a level,
    // the number is rather its value.
    const bool isOfLevel =  // "Make that 5 instead of 3"
        !spoken.isEmpty() && !last.steps.isEmpty() &&
        ((numberAt(wordsOf(spoken), 0) && axisOf(last.steps.last())) || factorAt(wordsOf(spoken), 0));
    // The tools named last are understood without context, but each can be meant for the last
    // turn: "play" may repeat it, and "undo" may have to become something more exact.
    return isOpen || isOfName || said.isOfSamePause(step) || isSpelled || isOfLevel ||
           said.switchesBack(step) || isOfStranger(step, recording) ||
           isTool(step, {"apply_velmor_auto",  // "It sounds dead now"
                         "accept_pending", "reject_pending", "undo", "redo", "set_playback",
                         "set_playback_speed", "set_player_volume", "find_text"});
  });
}

// Declared ahead because the functions below read parts of a request through it, and it calls them
// in turn.
Understanding readBehind(const QString& request, const LastTurn& last, const KnownRecording& recording);

/// What a request means where "it" and "more" are of the last turn
Understanding readAsContinued(const QString& request, const Continued& whole, const Understanding& alone,
                              const Grammar& grammar, const LastTurn& last, KnownRecording recording) {
  // `recording` is a copy, so the subject set here serves this reading alone and the caller's
  // stays as it was.
  recording.subject = last.subject;
  if (!last.steps.isEmpty() && isTool(last.steps.last(), {"insert_pause"}))
    recording.subject.target.reset();  // "Take that away again": not the word beside the pause
  // With a selection, "it" is what is selected. Of the last subject the speaker alone is kept, for
  // "him" and "her".
  if (recording.hasSelection) recording.subject = {.speaker = last.subject.speaker, .isOfLastTurn = true};
  // "Remove the ums", "delete that": not the ums once more
  static const std::vector<int> lasting = meanings({"music", "noise"});
  // A thing that was dealt with is forgotten as a subject, so that "that" doesn't treat it a
  // second time. Music and noise remain in the recording and can be spoken of again.
  if (last.hasChanged && std::ranges::find(lasting, last.subject.meaning) == lasting.end())
    recording.subject.meaning = -1;
  // The whole request is tried first, with the right to decide and to add. The shortened one below
  // gets less freedom.
  auto continuation = Continued(request, grammar, last, recording).read();
  const auto isGuess = [](const std::optional<Continuation>& read) {
    const auto* const meaning = read ? std::get_if<Understanding>(&*read) : nullptr;
    const auto* const question = meaning ? std::get_if<Question>(meaning) : nullptr;
    return question && question->isGuess;
  };
  // Only if the whole gave nothing or a mere guess is its core tried, and only if that is shorter.
  // A firm answer replaces the guess, another guess doesn't.
  const auto [text, isLimited] = whole.core();
  if ((!continuation || isGuess(continuation)) && !text.isEmpty() &&
      wordsOf(text).size() < wordsOf(request).size()) {
    auto rest = Continued(text, Grammar(text, recording), last, recording).read(false);
    if (rest && !isGuess(rest)) continuation = std::move(rest);
    // No rule knew the core, but it was limited on purpose, so its own words are read as the
    // request.
    if (!continuation && isLimited && !last.steps.isEmpty()) continuation = text;
  }
  // A finished meaning is returned at once. A string goes on and is read like a request.
  if (continuation && std::holds_alternative<Understanding>(*continuation))
    return std::get<Understanding>(*continuation);
  // With no continuation and no subject from the last turn, reading again would give what `alone`
  // already holds.
  const bool isFirst = !continuation && !recording.subject.isOfLastTurn;  // Nothing was said before.
  const Understanding behind =
      isFirst ? alone : understand(continuation ? std::get<QString>(*continuation) : request, recording);
  const Plan* const plan = std::get_if<Plan>(&behind);
  // "Does anybody mention Lisbon?", "replace that with Porto": the word, and not what is said about it
  static const int replace = meaning("replace");
  // "Replace" said in so many words makes a replacement credible below, even where the subject is
  // a whole sentence.
  bool isOrdered = false;
  for (int at = 0; at < grammar.words().size(); ++at) isOrdered |= grammar.length(at, replace) > 0;
  // Who adds something to what was removed doesn't remove all that somebody says, and "crop it" is about more
  // than the words that were looked for.
  const bool isTooMuch =
      plan && !last.steps.isEmpty() && !isTool(last.steps.last(), {"delete_speaker"}) &&
      std::ranges::any_of(plan->steps, [&](const Step& step) {
        const bool isOfTopic =  // "Where do we talk about the starter?", "that's the whole sentence"
            isTool(step, {"replace_text"}) && last.subject.target && last.subject.target->isSentence &&
            !(isOrdered && withoutArticle(step.arguments.value("target_text", QString())) ==
                               withoutArticle(last.subject.target->text));
        // keep_only reaches beyond the last turn, and delete_speaker out of an addition would take
        // all that somebody says. One such step makes the reading fall back on `alone`.
        return isOfTopic || isTool(step, {"keep_only"}) || (continuation && isTool(step, {"delete_speaker"}));
      });
  // Clear is a plan without a stranger, that is, without somebody the recording doesn't know.
  const bool isClear = plan && std::ranges::none_of(plan->steps, [&](const Step& step) {
                         return isOfStranger(step, recording);
                       });
  const auto* const refusal = std::get_if<Refusal>(&alone);
  // The reading with the last turn wins if a rule led to it, if it is clear, or if the lone one
  // was refused without a reason. Otherwise the lone one stands.
  return !isTooMuch && (continuation || isClear || (refusal && refusal->reason.isEmpty())) ? behind : alone;
}

/// What a part of a request asks for, where the other words only tell why
std::optional<Understanding> readInPart(const QString& request, const Continued& whole, const LastTurn& last,
                                        const KnownRecording& recording) {
  const QString part = last.steps.isEmpty() ? QString() : whole.withoutTalk();
  // Equal texts end here. Otherwise the same words would go through readBehind() and arrive at
  // this place again.
  if (part.isEmpty() || plainText(part) == plainText(request)) return std::nullopt;
  Understanding meaning = readBehind(part, last, recording);
  // Only a plan counts, since a question about a part of the request would hide a better answer to
  // the whole.
  return std::holds_alternative<Plan>(meaning) ? std::optional(std::move(meaning)) : std::nullopt;
}

/// "Put it back and delete the first one instead": what is asked for behind that is done as well.
std::optional<Understanding> readBehindUndo(const Continued& whole, const LastTurn& last,
                                            const KnownRecording& recording) {
  // The words come with "no, " in front, so the reading may have taken the last turn back already.
  // If it has, it is returned as it is; if not, insteadOfLast() puts the undoing before it.
  const Understanding meaning = readBehind(whole.behindUndo(), last, recording);
  const Plan* const plan = std::get_if<Plan>(&meaning);
  if (plan == nullptr) return std::nullopt;
  const bool takesBack = std::ranges::any_of(
      plan->steps, [](const Step& step) { return step.takesBack || isTool(step, {"undo"}); });
  return takesBack ? meaning : whole.insteadOfLast(*plan);
}

/// `alone`: what the request means where nothing was said before.
Understanding readBehind(const QString& request, const Grammar& grammar, const Understanding& alone,
                         const LastTurn& last, const KnownRecording& recording) {
  // Runs from the surest reading to the vaguest and returns at the first that fits, so the order
  // of the lines below decides between them.
  if (request.size() > kLongestRequest) return alone;
  const Continued whole(request, grammar, last, recording);
  if (grammar.words().isEmpty() || Moods(grammar).isAway(0, int(grammar.words().size()))) return alone;
  // Taking back a part goes before the verdicts and before the whole, which would otherwise undo
  // more than was named.
  if (const auto inPart = last.hasChanged ? takenBackInPart(grammar, last) : std::nullopt) return *inPart;
  if (const auto decided = understandVerdict(whole)) return *decided;
  // Both tests are true only for a plan, which is what makes std::get possible here.
  if (whole.replacesLast(alone) || whole.isOnlyPart(alone)) return whole.insteadOfLast(std::get<Plan>(alone));
  // A request that may be about the edits is offered to the decisions before it is allowed to
  // stand alone.
  if (const auto decision =
          whole.mayDecide(alone) ? understandDecision(request, last, recording) : std::nullopt)
    return *decision;
  if (standsAlone(whole, alone, last, recording)) return alone;
  const bool takesBack = last.hasChanged && !whole.behindUndo().isEmpty();
  // Where the lone reading is no plan, the undo and what is asked for behind it are read apart and
  // joined again.
  if (takesBack && !std::holds_alternative<Plan>(alone))
    if (auto instead = readBehindUndo(whole, last, recording)) return *std::move(instead);
  // The request is put into the words of the last one, and only if it can't be understood by
  // itself. Behind an undo that is skipped, as those words are what was taken back.
  if (const auto text = takesBack ? std::nullopt : inLastWords(request, recording, grammar);
      text && !isUnderstood(alone))
    return readBehind(*text, last, recording);

  const Understanding meaning = readAsContinued(request, whole, alone, grammar, last, recording);
  // A plan is taken as it is. For a question or a refusal two more readings are tried, and
  // `meaning` is the answer if they find nothing.
  if (std::holds_alternative<Plan>(meaning)) return meaning;
  if (const auto together = inOneBreath(whole)) return *together;
  const auto inPart = readInPart(request, whole, last, recording);
  return inPart ? *inPart : meaning;
}

Understanding readBehind(const QString& request, const LastTurn& last, const KnownRecording& recording) {
  // The readings call one another with new texts. Each asks here whether the effort is used up
  // before it builds a grammar, and a refusal ends the chain.
  const ReadingEffort effort(request);
  if (ReadingEffort::isTooMuch()) return ReadingEffort::refusal();
  return readBehind(request, Grammar(request, recording), understand(request, recording), last, recording);
}

/// "Way over the top, give him half of that": other words say the same, and what only tells why says nothing.
std::optional<Understanding> readInPlainWords(const QString& request, const LastTurn& last,
                                              const KnownRecording& recording) {
  // Without a last turn or edits that wait, there is nothing that shorter words could refer to.
  if ((last.steps.isEmpty() && recording.waitingEdits == 0) || request.size() > kLongestRequest)
    return std::nullopt;
  const Grammar grammar(request, recording);
  const QString plain = inPlainWords(request, grammar).value_or(request);
  // The core is taken from the plain wording, so both ways of simplifying add up.
  const QString core = Continued(plain, Grammar(plain, recording), last, recording).withoutTalk();
  // "Yes, I see it, but I haven't decided yet", "the ums are awful, get rid of them"
  const bool mayDecide =
      !hasAny(grammar.words(), "yet wait before until unless if later decide decided think") &&
      grammar.subjectIn(0, int(grammar.words().size())).meaning < 0;
  // "Yes, he mentions the scale" may agree with anything, "good, do it, ..." may not.
  const bool mayAccept =
      mayDecide && hasAny(wordsOf(core), "do go cut take delete remove apply accept keep change");
  // A yes or no that is left over when the reasons are cut away may never have been one. Accepting
  // therefore needs a word for doing something in the core, and refusing needs that no thing is
  // named and no doubt is told.
  const auto decides = [&](const Step& step) {
    return isTool(step, {"accept_pending"}) ? !mayAccept : isTool(step, {"reject_pending"}) && !mayDecide;
  };
  // The plain wording is tried first, as it still says all that was said. Texts that are empty or
  // equal to the request were read before or say nothing.
  for (const QString& text : {plain, core}) {
    if (text.isEmpty() || plainText(text) == plainText(request)) continue;
    Understanding meaning = readBehind(text, last, recording);
    // std::get relies on isClear() holding for plans alone. The limits on decisions concern the
    // core only.
    if (isClear(meaning, recording) &&
        (text == plain || std::ranges::none_of(std::get<Plan>(meaning).steps, decides)))
      return meaning;
  }
  return std::nullopt;
}

/// "And the sentence before it, | but not the one after": nobody asked for that one. Empty where nothing else
/// is said, and nothing where no neighbour is spared.
std::optional<QString> withoutSparedNeighbour(const QString& request) {
  static const QRegularExpression kSpared(
      QStringLiteral(
          "^(.*?)(?:[,;.]\\s*|\\s+|^)(?:but|just|and|though)\\s+(?:not|leave|keep|don't\\s+\\w+)"
          "\\s+the\\s+(?:(?:next|previous|following)(?:\\s+(?:one|sentence|line))?|"
          "(?:one|sentence|line|bit|part)(?:\\s+(?:right|just|directly))?\\s+"
          "(?:after|before|behind)(?:\\s+(?:it|that|this))?)(?:\\s+(?:in|alone|there))?\\s*[.!]*$"),
      QRegularExpression::CaseInsensitiveOption);
  // The first group is what stands before the sparing words: "and the sentence before it, but not
  // the one after" leaves "and the sentence before it". A bare "but not the one after" leaves an
  // empty text, which the caller treats as nothing to do.
  const auto match = kSpared.match(request);
  const QString wanted = match.captured(1);
  const bool isOfNeighbours =  // "All that Bob says, but not the one after" leaves something out.
      wanted.isEmpty() || hasAny(wordsOf(wanted), "before after next previous following");
  return match.hasMatch() && isOfNeighbours ? std::optional(wanted) : std::nullopt;
}

/// "Undo that. No, sorry, don't": what was done stays.
bool retractsUndo(const QString& request, const LastTurn& last, const KnownRecording& recording) {
  const Words words = wordsOf(request);
  if (!last.hasChanged || !hasAny(words, "undo back revert restore return")) return false;
  for (int mark = 1; mark + 1 < words.size(); ++mark) {
    // Of several breaks in a row the last one counts, since the rest has to begin with a word.
    if (words[mark].kind != Word::Kind::Break || words[mark + 1].kind == Word::Kind::Break) continue;
    const QString rest = request.mid(words[mark + 1].begin);
    const ReadingEffort effort(rest);
    if (ReadingEffort::isTooMuch()) return false;
    if (!refusesAtOnce(FollowUp(rest, Grammar(rest, recording), last, recording))) continue;
    // Only now is the first part read with the last turn, as this costs more than the test for a
    // refusal.
    const Understanding before = readBehind(request.left(words[mark].begin), last, recording);
    const Plan* const plan = std::get_if<Plan>(&before);
    return plan && std::ranges::all_of(plan->steps, [](const Step& step) {
             return step.takesBack || isTool(step, {"undo"});
           });
  }
  return false;
}

// Goes through the ways in which nothing is asked for, then reads, and in the end checks any step
// that would decide about edits. The recording is taken by value because the call below hands it
// on.
Understanding understandWhole(const QString& said, const LastTurn& last, KnownRecording recording) {
  const QString whole = withoutHesitations(said);
  const auto wanted = last.steps.isEmpty() ? std::nullopt : withoutSparedNeighbour(whole);
  // The whole request only spared a neighbour, so there is nothing to do and no reason to give.
  if (wanted && wanted->isEmpty()) return Refusal{};
  const QString request = wanted.value_or(whole);
  // `shared` owns the grammar and has to live as long as the reference to it.
  const auto shared = Grammar::of(request, recording);
  const Grammar& grammar = *shared;
  if (wantsTime(grammar.words()))
    return recording.waitingEdits == 0
               ? nothingChanged()
               : Refusal{QStringLiteral("Take your time. The edits wait until you apply or discard them."),
                         {}};
  // Praise that may be meant the other way must not apply edits, so it asks.
  if (recording.waitingEdits > 0 && mayBeIronic(grammar.words())) return askToApply();
  // A denied part is cut out and the rest is read from the start, with all checks again. An empty
  // rest means that nothing but denials was said.
  if (const auto rest = withoutDenials(request, grammar)) {
    if (!rest->isEmpty()) return understandWhole(*rest, last, std::move(recording));
    static const int neverAsked = meaning("never asked"), misdirected = meaning("misdirected");
    bool isDenied = false;  // "I never asked for that" is about what was done.
    // Gone through word by word, because the phrase may begin anywhere. Only if something was done
    // does it lead to a question; otherwise nothing has changed and that is the answer.
    for (int at = 0; at < grammar.words().size(); ++at)
      isDenied |= std::max(grammar.length(at, neverAsked), grammar.length(at, misdirected)) > 0;
    return isDenied && last.hasChanged
               ? whether(QStringLiteral("Shall I take that back?"), QStringLiteral("undo"))
               : Understanding(nothingChanged());
  }
  // Must come before the request is read as a whole, where "undo" would be found and carried out
  // despite the "don't" behind it.
  if (retractsUndo(request, last, recording)) return nothingChanged();
  const Understanding alone = understand(request, recording);
  Understanding meaning = readBehind(request, grammar, alone, last, recording);
  // "The same" can look clear and yet depend on the last turn, so it is tried in plain words even
  // where the meaning is clear.
  const bool isOfLast = !last.steps.isEmpty() && meansTheSame(grammar);
  if (auto plainer = isClear(meaning, recording) && !isOfLast ? std::nullopt
                                                              : readInPlainWords(request, last, recording))
    meaning = *std::move(plainer);
  // Not understood, but perhaps a yes: a question costs less than applying edits by mistake.
  if (!isUnderstood(meaning) && mayAgree(FollowUp(request, grammar, last, recording))) return askToApply();
  Plan* const plan = std::get_if<Plan>(&meaning);
  // "I'm happy with it, export it", where nothing waits
  if (plan && plan->steps.size() > 1 && recording.waitingEdits == 0 &&
      !hasAny(wordsOf(request), "apply accept approve confirm commit"))
    plan->steps.removeIf([](const Step& step) { return isTool(step, {"accept_pending"}); });
  // The last turn offered nothing, so a bare "do it" may have been meant otherwise. Unless the
  // edits are named, the decision is asked for before any step of the plan is done.
  if (plan && last.offersNothing && !namesEdits(request))
    for (const Step& step : plan->steps) {
      if (isTool(step, {"accept_pending"})) return askToApply();
      if (isTool(step, {"reject_pending"})) return askToDiscard();
    }
  // A request that is already noted on the plan is kept.
  if (plan == nullptr || !plan->request.isEmpty()) return meaning;
  const Plan* const same = std::get_if<Plan>(&alone);
  // The words are noted only if the last turn added nothing to them, that is, if the steps are the
  // same as in the lone reading. Words such as "the same for Ann" would mean little without what
  // came before.
  if (same && std::ranges::equal(plan->steps, same->steps, isSame)) plan->request = request;
  return meaning;
}

}  // namespace

Understanding understandBehind(const QString& request, const LastTurn& last, KnownRecording recording) {
  // Set up here so that all nested readings of this request count towards it.
  const ReadingEffort effort(request);
  Understanding meaning = understandWhole(request, last, std::move(recording));
  // Asked once more at the end: when the effort ran out on the way, the meaning may rest on
  // readings that were cut short, and the refusal replaces it.
  return ReadingEffort::isTooMuch() ? ReadingEffort::refusal() : std::move(meaning);
}

// Three conditions: a question word among the first two words, no word outside the list, and one
// that speaks of something done. "Did it work?" passes, while "did Ann laugh?" fails by the words
// that aren't listed.
bool asksWhatWasDone(const QString& request) {
  constexpr SmallWords small =
      ("did do done doing work worked gone change changed remove removed delete deleted cut edit edited "
       "finished ready happened save saved successful successfully shorten shortened undo undone what which "
       "exactly you have has is are was were it that this they them those all now just there already "
       "everything finally how much many time seconds so tell me go went well fine been i we and ok okay "
       "really any out");
  const Words words = meantWords(request);
  // The check of the size comes first, since first(2) needs two words.
  const bool isAsked =
      words.size() > 1 && hasAny(words.first(2), "what what's did is are was were have has how tell");
  return isAsked && areAll(words, small) &&
         hasAny(words, "did done gone worked finished happened removed deleted saved ready changed");
}
