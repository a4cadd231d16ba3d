/*
 * Tells from someone's words whether the waiting edits are accepted, rejected or left open, by
 * matching word lists and grammar phrases. decisionIn is the basic test: true for a yes, false for
 * a no, nothing as soon as a word falls outside its lists. Verdict splits a follow-up into
 * clauses, asks each of them through decisionOf, which falls back on decisionIn, and merges the
 * answers. understandVerdict turns the merged answer into an accept_pending or reject_pending
 * step, or looks for a decision with a further request behind it. understandDecision instead
 * rewrites a request so that it names the edits and lets understand plan it.
 */
#include "backend/assistant/language/conversation/decisions.h"

#include <QRegularExpression>

#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/step_objects.h"
#include "backend/assistant/language/understanding.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// "Cut the edits" wants them away, "yes, cut it" wants what they cut.
bool cutsEdits(const Words& words) {
  // Only what follows the first "cut" counts, so a mention of edits before it doesn't match.
  // decisionIn and approvesEdits both give up on a match, as they would otherwise take "cut" for a
  // word of agreement.
  const auto cut = std::ranges::find_if(words, [](const Word& word) { return word.is("cut"); });
  return cut != words.end() &&
         hasAny(words.mid(cut - words.begin() + 1), "edits edit changes change cuts suggestions");
}

/// Each clause agrees, refuses, or only tells why. "I haven't decided yet" leaves it open.
class Verdict : FollowUp {
 public:
  // The base is private, so callers outside reach only the readings declared here and
  // areOnlyEditsMeant, which is re-exported below.
  explicit Verdict(const FollowUp& said) : FollowUp(said) {}

  using FollowUp::areOnlyEditsMeant;

  std::optional<bool> read() const { return read(int(words_.size())); }
  // Reads the words before last, an exclusive end, so that readWithOrder can judge just the part
  // in front of a further request. Nothing means undecided, which callers must keep apart from
  // false, a refusal.
  std::optional<bool> read(int last) const {
    std::optional<bool> verdict;
    QList<Span> reasons;
    bool isOrdered = false;  // "Yes, cut it", and not only "yes"
    // One question mark or "maybe" before last leaves all of it open. Those behind last belong to
    // the next request and don't count.
    if (std::any_of(words_.begin(), words_.begin() + last,
                    [](const Word& word) { return word.text == u"?" || isOneOf(word, "maybe perhaps"); }))
      return std::nullopt;
    for (Span clause : clausesTo(last)) {
      // Has to be noted before the loop below skips the "but" that it looks for.
      const bool isReserved = verdict == true && words_[clause.begin].is("but");
      while (clause.begin < clause.end && isOneOf(words_[clause.begin], "and but so because as since then"))
        ++clause.begin;
      if (clause.isEmpty()) continue;
      // May set verdict to false itself and step over the refusing phrase. What is left of the
      // clause is then read as a reason, and if it agrees instead, the contradiction check below
      // ends undecided.
      clause.begin += refusalBefore(clause, verdict);
      auto decision = decisionOf(clause);
      // "Out" isn't among the agreeing words of decisionIn, so "take it out" is no yes on its own.
      // After a yes it merely repeats what the edits do.
      if (!decision && verdict == true && removesIt(clause)) decision = true;
      // Clauses that contradict each other, as in "yes, no", settle nothing; the later one doesn't
      // win.
      if (decision && verdict && *decision != *verdict) return std::nullopt;
      if (decision) verdict = decision;
      // Remembers that an agreeing clause also named an action. Such a yes clearly means the
      // edits, so its reasons are spared the isOfDecision check further down.
      isOrdered |= decision == true && hasAny(words_.mid(clause.begin, clause.size()),
                                              "do go cut take delete remove apply accept keep change");
      if (decision || isIdle(clause)) continue;
      // "The ums are awful, get rid of them" is about the ums.
      if (!verdict && grammar_.subjectIn(clause.begin, clause.end).meaning >= 0) return std::nullopt;
      if (isReserved) return std::nullopt;  // "Yes, but that's his best tip"
      // Neither a decision nor a courtesy: kept until the final verdict is known, since what
      // counts as a reason differs between agreeing and refusing.
      reasons << clause;
    }
    // A bare "yes" has no reasons, and all_of over an empty list is true, so it stands.
    const bool isReasoned = verdict && std::ranges::all_of(reasons, [&](const Span& reason) {
                              return tellsWhy(reason, *verdict);
                            });
    // "Oh no, I forgot to call the dentist" isn't about the edits.
    const bool isCried = verdict == false && words_.size() > 2 && words_[0].is("oh") && words_[1].is("no") &&
                         words_[2].kind == Word::Kind::Break && !reasons.isEmpty();
    // "Oh no" followed by a break may be a mere cry, so the rest must mention the edits, a word or
    // keeping something for the refusal to hold.
    if (isCried && !hasAny(words_.mid(2),
                           "it that this them he she they word words edit edits cut need needs "
                           "keep leave don't stay stays back"))
      return std::nullopt;
    const auto isForWord = [&](const Span& reason) {  // "People need to hear that word, keep it"
      return hasAny(words_.mid(reason.begin, reason.size()), "need needs important matters love loves hear");
    };
    // decisionIn takes "keep it" as agreeing to the edit, but next to a plea for the word it means
    // keeping the word, so the verdict turns to false. The reasons were already weighed above as
    // reasons to agree, and the turned verdict skips the two checks below.
    if (verdict == true && hasAny(words_, "keep") && std::ranges::any_of(reasons, isForWord)) verdict = false;
    // "Yes, the scale matters": whoever speaks for what would go may not want it to go.
    if (verdict == true && std::ranges::any_of(reasons, [&](const Span& one) { return speaksForWord(one); }))
      return std::nullopt;
    // "Yes, he mentions the scale" may agree with anything.
    if (verdict == true && !isOrdered &&
        !std::ranges::all_of(reasons, [&](const Span& reason) { return isOfDecision(reason); }))
      return std::nullopt;
    // One clause that explains nothing is enough to drop the verdict, as the whole may then be
    // about something else.
    return isReasoned ? verdict : std::nullopt;
  }
  /// "..., it's better that way", "..., nobody needs it", "..., my boss agreed", "..., we're in a hurry"
  bool isOfDecision(const Span& reason) const {
    constexpr SmallWords
        pointing = "it it's that that's this they they're sounds looks",
        judging =
            "good great fine right ok okay perfect boring long silly wrong annoying useless pointless "
            "superfluous "
            "unnecessary enough mean meant want wanted nice clear cleaner too bad weird strange awful",
        denying = "no not nobody none never don't doesn't won't isn't hardly",
        needing =
            "need needs mind minds miss misses care cares notice notices want wants use uses matter matters",
        consenting =
            "agree agrees agreed approve approves approved allowed hurry rush late waiting deadline "
            "confirmed";
    // read() collects no empty clauses, so first() below has a word to look at.
    const Words words = words_.mid(reason.begin, reason.size());
    // Any one of four signs will do: consent or time pressure, a comparison, a denied need
    // ("nobody needs it"), or a judgement that starts with a pointing word ("it's too long"). "He
    // mentions the scale" has none of these.
    return hasAny(words, consenting) || std::ranges::any_of(words, isComparative) ||
           (hasAny(words, denying) && hasAny(words, needing)) ||
           (isOneOf(words.first(), pointing) && hasAny(words, judging));
  }
  bool speaksForWord(const Span& reason) const {
    constexpr SmallWords
        praising =
            "need needs important essential crucial vital useful key matter matters count counts love loves "
            "like likes belongs relevant central favourite favorite",
        denying = "no not nobody none never don't doesn't isn't aren't won't hardly less",
        ofEdits =
            "it it's that this them those these so shorter cut cuts edit edits change changes version result";
    const Words words = words_.mid(reason.begin, reason.size());
    // Praise alone isn't enough. "Nobody needs it" denies the need and "it's good that they like
    // it" points at the edits, so neither speaks for the word; "the scale matters" does.
    return hasAny(words, praising) && !hasAny(words, denying) && !hasAny(words, ofEdits);
  }
  // Looser than read(): one agreeing clause is enough, and contradictions or unexplained clauses
  // elsewhere don't count against it.
  bool mayAgree() const {
    return areOnlyEditsMeant() && !isQuestion() &&
           std::ranges::any_of(clausesTo(int(words_.size())), [&](Span clause) {
             while (clause.begin < clause.end && isOneOf(words_[clause.begin], "then so and")) ++clause.begin;
             return !clause.isEmpty() && decisionOf(clause) == true;
           });
  }
  /// "Oh no, he needs that scale! | Leave it.", but not "no, | I wanted the first one"
  bool refusesAtLast() const {
    const QList<Span> clauses = clausesTo(int(words_.size()));
    // The last clause must refuse by itself, and read() must find the whole a refusal too, so an
    // earlier yes or an unrelated remark still prevents it.
    return !clauses.isEmpty() && decisionOf(clauses.last()) == false && read() == false;
  }
  /// "Undo that. | No, sorry, don't, it's better without"
  bool refusesAtOnce() const {
    constexpr SmallWords refusing = "no nope nah don't leave forget never nevermind actually",
                         others = "was were before other one undo back revert restore only just";
    // It must open with a refusal or hesitation and hold a refusing word somewhere. Words such as
    // "other", "before" or "undo" may point at another change, so they rule it out.
    if (!isOneOf(words_.first(), "no nope nah wait hmm hm oh sorry actually don't never forget leave") ||
        !hasAny(words_, refusing) || hasAny(words_, others) || isQuestion())
      return false;
    for (Span clause : clausesTo(int(words_.size()))) {
      while (clause.begin < clause.end && isOneOf(words_[clause.begin], "and but so because as since then"))
        ++clause.begin;
      // A plain statement about how things are, such as "it's better without", may stand beside
      // the refusal. One in which somebody does something or a speaker is the subject may not, as
      // it could be a new request.
      const bool isTold = !clause.isEmpty() && grammar_.statementAt(clause.begin) &&
                          !grammar_.doesSomething(clause.begin) &&
                          grammar_.subjectIn(clause.begin, clause.end).speaker.isEmpty();
      const bool isLeft = areAll(words_.mid(clause.begin, clause.size()),
                                 "leave keep it them that this out away gone as is like fine good better");
      // Every clause must be accounted for; a single one that fits none of these kinds may carry a
      // request of its own. An empty clause, left when only connectives stood there, is passed
      // over.
      if (!clause.isEmpty() && !isTold && !isLeft && !isIdle(clause) && !decisionOf(clause)) return false;
    }
    return true;
  }
  /// "Don't do that, | take out “...” instead": nothing where no other request stands behind the decision.
  std::optional<Understanding> readWithOrder() const {
    const int size = int(words_.size());
    // Tries the split points from the back, so the shortest request behind a decision is found
    // first. A split that fails any check below moves on to an earlier one.
    for (int next = size - 1; next > 0; --next) {
      const bool isBreak = words_[next - 1].kind == Word::Kind::Break;
      // A request can start after a break or at "and" or "then" itself.
      if (!isBreak && !isOneOf(words_[next], "and then")) continue;
      int order = next;
      // Skips connectives and breaks to the first word of the request. The bound leaves at least
      // one word, so the text given to planOf isn't empty.
      while (order + 1 < size && (words_[order].kind == Word::Kind::Break ||
                                  isOneOf(words_[order], "and then now but afterwards so next")))
        ++order;
      // "Okay, and afterwards ...", "fine, and then ..."
      const int first = next - int(isBreak);
      const bool isLater = std::any_of(words_.begin() + next, words_.begin() + order,
                                       [](const Word& word) { return word.is("afterwards"); });
      // Praise alone, such as "great", is no clear yes to read(), but followed by a break and
      // exactly "and then" it lets the edits pass and moves on. The count order == next + 2 makes
      // sure that nothing else was skipped.
      const bool isNext = isBreak && order == next + 2 && words_[next].is("and") &&
                          words_[next + 1].is("then") &&
                          areAll(words_.mid(0, first),
                                 "fine good great perfect lovely nice right alright "
                                 "excellent wonderful cool that's it's");
      // The || binds tighter than the ?:, so either form of moving on gives true, and otherwise
      // the words before the split must carry a verdict themselves.
      const auto verdict = isNext || (isLater && isIdle({0, first})) ? std::optional(true) : read(next);
      if (!verdict) continue;
      const auto plan = planOf(textOf({order, size}));
      // Without a connective, a request that neither changes the recording nor opens the export
      // may be a look at the edits before deciding. In "yes, play it" order equals next, so the
      // split is dropped; in "fine, and then play it" order has moved past "and then", so the yes
      // counts.
      const bool isLookedAtFirst =  // "Yes, play it", "yes, which word?", but not "fine, and then play it"
          *verdict && order == next && plan && std::ranges::none_of(plan->steps, [](const Step& step) {
            return changesRecording(step) || isTool(step, {"open_export"});
          });
      if (isLookedAtFirst) continue;
      // A request that means the selection or itself accepts, rejects or undoes can't follow a
      // decision here, since its meaning would hang on what that decision leaves.
      const auto isOpen = [&](const Step& step) {
        return meansSelection(step) || isTool(step, {"accept_pending", "reject_pending", "undo"});
      };
      if (!plan || std::ranges::any_of(plan->steps, isOpen)) continue;
      // The decision goes first, so the waiting edits are settled before the new steps, and the
      // subject of the new request is kept.
      return Plan{QList<Step>{{.tool = *verdict ? "accept_pending" : "reject_pending"}} + plan->steps,
                  plan->subject};
    }
    return std::nullopt;
  }

 private:
  /// "On second thoughts | he has to say it"
  int refusalBefore(const Span& clause, std::optional<bool>& verdict) const {
    // Looked up on the first call and kept, as in the other methods that use phrase meanings.
    static const int refusing = meaning("refusing");
    const int length = grammar_.length(clause.begin, refusing), next = clause.begin + length;
    // Needs a statement right behind the phrase; a refusal that fills the clause is left to
    // decisionOf. After a yes it does nothing, so the phrase can't overturn it here.
    if (length == 0 || next >= clause.end || !grammar_.statementAt(next) || verdict == true) return 0;
    verdict = false;
    return length;
  }
  /// "Yes, | take it out"
  bool removesIt(const Span& clause) const {
    return areAll(words_.mid(clause.begin, clause.end - clause.begin),
                  "cut take delete remove drop throw lose get rid of it that the word out away please can "
                  "may should must go with");
  }
  std::optional<bool> decisionOf(const Span& clause) const {
    static const int agreeing = meaning("agreeing"), refusing = meaning("refusing");
    // A negated rejection is no consent either, so it must stay open before the lists see its
    // single words.
    for (int at = clause.begin; at + 1 < clause.end; ++at)  // "Don't reject them"
      if (isOneOf(words_[at], "don't not never") && isOneOf(words_[at + 1], kBinning)) return std::nullopt;
    const bool agrees = isAllOf(clause, agreeing), refuses = isAllOf(clause, refusing);
    // A clause made wholly of one kind of phrase is decided at once. One that fits both stays
    // open, and one that fits neither goes to the word lists of decisionIn.
    if (agrees != refuses) return agrees;
    return agrees ? std::nullopt : decisionIn(textOf(clause));
  }
  /// Whether such phrases are all that it says.
  bool isAllOf(const Span& clause, int phrase) const {
    static const std::vector<int> idle = meanings({"courtesy", "closing", "exclaiming", "edits"});
    bool isSaid = false;
    // Walks the clause phrase by phrase: the wanted one first, then the longest idle one, then a
    // single filler word, for which the bool counts as length 1. Anything else fails it, and so
    // does a clause of nothing but idle phrases, because isSaid stays false.
    for (int at = clause.begin; at < clause.end;) {
      int length = grammar_.length(at, phrase);
      isSaid |= length > 0;
      if (length == 0)
        for (const int meaning : idle) length = std::max(length, grammar_.length(at, meaning));
      if (length == 0) length = isOneOf(words_[at], "the that this then with just really very well all");
      if (length == 0) return false;
      at += length;
    }
    return isSaid;
  }
  bool isIdle(const Span& clause) const {
    static const std::vector<int> idle = meanings({"courtesy", "closing", "exclaiming", "correction"});
    // An empty clause is idle as well.
    for (int at = clause.begin; at < clause.end;) {
      int length = 0;
      for (const int meaning : idle) length = std::max(length, grammar_.length(at, meaning));
      if (length == 0) return false;
      at += length;
    }
    return true;
  }
  /// Who refuses may tell what shall stay, and why.
  bool tellsWhy(const Span& clause, bool agrees) const {
    static const int deferring = meaning("deferring");
    if (!agrees && hasAny(words_.mid(clause.begin, clause.size()), "wanted mean meant"))
      return false;  // "Wrong one, I wanted the first": something else instead
    const bool isLeft =
        !agrees && isOneOf(words_[clause.begin], "leave keep spare");  // "..., leave Bob's tip as it is"
    // Telling what shall stay is reason enough and is settled before the checks for delay below.
    // "Leave only the first" asks for a change instead, so it doesn't count.
    if (isLeft && !hasAny(words_.mid(clause.begin, clause.end - clause.begin), "only just")) return true;
    // Agreeing is spoiled by any deferring phrase, refusing by words of delay or condition such as
    // "not yet", since both put the decision off.
    for (int at = clause.begin; at < clause.end; ++at)
      if (agrees ? grammar_.length(at, deferring) > 0
                 : isOneOf(words_[at], "yet wait until before unless if later sure"))
        return false;
    return agrees ? isBeside(clause)
                  : grammar_.statementAt(clause.begin) && !grammar_.doesSomething(clause.begin);
  }
};

}  // namespace

bool mayAgree(const FollowUp& said) { return Verdict(said).mayAgree(); }

bool refusesEdits(const FollowUp& said) { return Verdict(said).refusesAtLast(); }

bool refusesAtOnce(const FollowUp& said) { return Verdict(said).refusesAtOnce(); }

std::optional<Understanding> understandVerdict(const FollowUp& said) {
  const Verdict verdict(said);
  // Whatever may mean something other than the edits is left undecided. The whole is read as one
  // decision first; the search for a request behind it comes only when that fails.
  if (!verdict.areOnlyEditsMeant()) return std::nullopt;
  if (const auto decision = verdict.read())
    return Plan{{{.tool = *decision ? "accept_pending" : "reject_pending"}}};
  return verdict.readWithOrder();
}

std::optional<bool> decisionIn(const QString& request) {
  constexpr SmallWords
      edits =
          ("it it's that that's them those these this any all both lot whole changes edits cuts suggestions "
           "ones the of"),
      talk =
          ("i i'll i've i'd oh hm hmm ok okay well so just now really actually please thanks thank you at"),
      agreeing =
          ("looks look looked sounds yes yeah yep yup yea ya sure fine good great alright right perfect do "
           "go ahead on then take keep with by me let's apply happy already seen checked replace change for "
           "over are very much exactly what wanted to cut change edit deletion"),
      refusing =
          ("think drop away out off recording episode everything no nope nah not don't do want need like "
           "leave as is they are way how was were alone forget about skip none neither rather get rid back "
           "changed my mind waiting pending with let's keep apply use wait stop hang hold word words "
           "sentence in cut deletion edit");
  const Words words = meantWords(request);
  // The lists of edit words and small talk are allowed on either side. One word beyond them makes
  // the check fail, so a sentence with any other content is never forced into a yes or no.
  const auto areAllIn = [&](SmallWords own, SmallWords more = "") {
    return std::ranges::all_of(words, [&](const Word& word) {
      return word.kind == Word::Kind::Break || isOneOf(word, edits) || isOneOf(word, talk) ||
             isOneOf(word, own) || isOneOf(word, more);
    });
  };
  const bool isThing =
      hasAny(words, "it that that's them those these all both so lot changes edits cuts suggestions");
  const bool agrees = hasAny(words, "yes yeah yep yup yea ya sure") ||
                      (hasAny(words, "go") && hasAny(words, "ahead on")) ||
                      (hasAny(words, "do take keep") && (isThing || hasAny(words, "cut change edit"))) ||
                      (hasAny(words, "fine ok okay good") && hasAny(words, "by for") && hasAny(words, "me"));
  if (words.isEmpty() || cutsEdits(words)) return std::nullopt;
  for (int at = 0; at + 1 < words.size(); ++at)  // "Don't reject them"
    if ((isOneOf(words[at], "don't not never") && isOneOf(words[at + 1], kBinning)) ||
        (words[at].is("neither") && isOneOf(words[at + 1], "is are was were")) ||  // "Neither was this edit"
        (words[at].is("keep") && words[at + 1].is("at")))                          // "Keep at it"
      return std::nullopt;
  // With "to", the speaker may be telling what they wanted rather than consenting, unless a clear
  // yes is there as well.
  const bool isOfSome = hasAny(words, "to") && !hasAny(words, "yes yeah yep");  // "I wanted to keep that"
  if (agrees && !isOfSome && areAllIn(agreeing)) return true;
  const bool isSpared =  // "Leave the word in", "I'd rather keep that word"
      (hasAny(words, "leave") && hasAny(words, "in")) || (hasAny(words, "keep") && hasAny(words, "rather"));
  // A rejecting word or "not" needs something it can refer to, while "no", "don't" or "skip"
  // refuse by themselves. The whole must still consist of refusing words.
  if ((isSpared || hasAny(words, "no nope nah don't forget skip none neither") ||
       ((hasAny(words, kBinning) || hasAny(words, "not")) && (isThing || hasAny(words, "everything")))) &&
      areAllIn(refusing, kBinning))
    return false;
  const bool isLeft =  // "On reflection, leave the sentence as it was"
      hasAny(words, "leave keep") && hasAny(words, "as how") && hasAny(words, "was were");
  // Needs its own, wider list, as "reflection" or "thoughts" would fail the refusal check above.
  if (isLeft &&
      areAllIn(refusing, "on second reflection thought thoughts sentence line part text word words"))
    return false;
  return std::nullopt;
}

bool discardsEdits(const QString& request) {
  // Stricter than a false from decisionIn: a rejecting word and a plural or edit word must both be
  // there, so a bare "no" isn't enough.
  const Words words = meantWords(request);
  return hasAny(words, kBinning) && hasAny(words, "them these those edits edit changes change suggestions") &&
         decisionIn(request) == false;
}

bool approvesEdits(const QString& request) {
  constexpr SmallWords
      small =
          ("it it's that that's this them they they're these those all everything edits changes cuts both i "
           "i'm oh hm hmm ah ok okay well so just now really please thanks thank you yes yeah yep very much "
           "me to for by with is are be the one way like leave keep stay stays can make what how exactly "
           "want wanted looks look sounds sound works cut change edit deletion"),
      liked = "fine good great perfect right lovely nice happy ok okay works cool excellent wonderful",
      agreeing = "agreed approved";
  const Words words = meantWords(request);
  const bool areSmall = std::ranges::all_of(words, [&](const Word& word) {
    return word.kind == Word::Kind::Break || isOneOf(word, small) || isOneOf(word, liked) ||
           isOneOf(word, agreeing);
  });
  // These come before any sign of approval: one unlisted word, a wish to cut the edits themselves
  // or a question mark ends it.
  if (!areSmall || cutsEdits(words) ||
      std::ranges::any_of(words, [](const Word& word) { return word.text == u"?"; }))
    return false;
  const auto says = [&](SmallWords first, SmallWords second) {  // next to each other
    for (int at = 0; at + 1 < words.size(); ++at)
      if (isOneOf(words[at], first) && isOneOf(words[at + 1], second)) return true;
    return false;
  };
  return hasAny(words, agreeing) ||
         (hasAny(words, liked) &&
          (hasAny(words, "cut change edit deletion edits changes cuts") || says("like", "this that it") ||
           says("this that", "way") || says("to by for with", "me"))) ||
         (hasAny(words, "what how") && hasAny(words, "want wanted")) ||
         (says("the", "one way") && hasAny(words, "that's that")) || says("it", "so");
}

bool mayBeIronic(const Words& words) {
  // Works on a copy, so that the cry at the start can still be looked up in the original words.
  Words said = words;
  said.removeIf([](const Word& word) {
    return word.kind != Word::Kind::Plain || isOneOf(word, "oh ah ha haha hahaha lol well hm hmm");
  });
  const bool isCry = hasAny(words.first(std::min<qsizetype>(1, words.size())), "oh ha haha");
  // value() gives a default word where none is left, so fewer than two remaining words are no
  // problem.
  const QString first = said.value(0).key, second = said.value(1).key;
  // Exactly two words must remain, as in "yeah, right" or "sure, sure". "Oh, sure" is caught below
  // by its opening cry instead.
  const bool isDoubtful = (isOneOf(said.value(0), "yeah yea ya sure") && said.size() == 2 &&
                           (second == u"right" || second == first));
  return isDoubtful || (isCry && said.size() == 1 && first == u"sure");
}

bool wantsTime(const Words& words) {
  constexpr SmallWords looking =
      "listened listen heard hear read checked check decided decide seen see look looked reviewed review "
      "finished";
  int at = 0;
  // Steps over calls to halt, so that "wait, hey, slow down" is judged from "slow".
  while (at < words.size() && (words[at].kind == Word::Kind::Break ||
                               isOneOf(words[at], "wait hey whoa woah no hold on oh easy stop please")))
    ++at;
  const bool isSlower = at + 2 < words.size() && words[at].is("not") && isOneOf(words[at + 1], "so that") &&
                        isOneOf(words[at + 2], "fast quick quickly");
  if (!isSlower && !(at + 1 < words.size() && words[at].is("slow") && words[at + 1].is("down"))) return false;
  const Words reason = words.mid(at);
  return hasAny(reason, "haven't hasn't yet still first let") && hasAny(reason, looking);
}

bool isUndecided(const QString& text) {
  constexpr SmallWords small =
      ("whatever whichever you i we think choose decide pick like want don't dont know care mind no idea not "
       "sure dunno up to doesn't matter any either anything later now maybe hmm hm um uh what it the one is "
       "fine really please just surprise me best");
  const Words words = wordsOf(text);
  // All words must be small ones and one must show indecision: "you decide" passes, while "the
  // one" alone might be a choice and doesn't.
  return !words.isEmpty() && areAll(words, small) &&
         hasAny(words,
                "whatever whichever choose decide pick know care idea sure dunno matter any either "
                "anything later now hmm hm what surprise") &&
         !hasAny(words, "want");
}

std::optional<Understanding> understandDecision(const QString& request, const LastTurn& last,
                                                const KnownRecording& recording) {
  static const QRegularExpression kYes(QStringLiteral("^([^.!]{2,45}?)[,.!]? and (then )?"),
                                       QRegularExpression::CaseInsensitiveOption),
      kThem(
          QStringLiteral(
              "\\b(all of (them|these|those|it|that)|them|(these|those)(?= (out|away|off|and|then)\\b|\\W*$))"
              "\\b"),
          QRegularExpression::CaseInsensitiveOption);
  const auto isDecision = [](const Step& step) { return isTool(step, {"accept_pending", "reject_pending"}); };
  const QRegularExpressionMatch yes = kYes.match(request);
  // The lazy group takes the shortest lead of 2 to 45 characters before " and ". In "Yes, and then
  // play it" it is "Yes", and the match covers "Yes, and then ", so the text becomes "apply the
  // edits, and play it".
  const auto decision = yes.hasMatch() ? decisionIn(yes.captured(1)) : std::nullopt;
  QString text = request;
  if (decision)
    text.replace(
        0, yes.capturedLength(),
        *decision ? QStringLiteral("apply the edits, and ") : QStringLiteral("discard the edits, and "));
  else
    text.replace(kThem, QStringLiteral("the edits"));
  // "How many ums?", "take them out", and "yes" to another level decide nothing.
  const bool isOfEdits =
      last.steps.isEmpty() || (last.hasChanged && !last.changes.isEmpty() && last.changes.last().edits > 0);
  // Text that no rewriting touched holds no reference to settle here. Without waiting edits there
  // is nothing to decide, and with a selection "them" may mean what is selected.
  if (text == request || !isOfEdits || recording.waitingEdits == 0 || recording.hasSelection)
    return std::nullopt;
  const Understanding meaning = understand(text, recording);
  const Plan* const plan = std::get_if<Plan>(&meaning);
  // The rewriting is only a guess, so the plan counts just when its first step really is a
  // decision.
  if (plan == nullptr || !isDecision(plan->steps.first())) return std::nullopt;
  const bool isAccepted = isTool(plan->steps.first(), {"accept_pending"});
  // A decision in the lead is clear by itself. Otherwise accepting needs a request without
  // negation or words of removal, and rejecting needs a last turn without steps, since "them"
  // could mean what that turn dealt with.
  const bool isClear =
      decision ||
      (isAccepted ? !hasAny(wordsOf(request), "no not never don't can't won't out off down away back")
                  : last.steps.isEmpty());
  return isClear ? std::optional(meaning) : std::nullopt;
}
