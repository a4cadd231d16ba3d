/*
 * Reads requests in which somebody changes their mind, such as "delete the first sentence, no, the
 * last one", by making one plain request of them and having `understand` read that. The words are
 * scanned for a turn, and the clause behind it is cut into pieces, each with a kind. Pieces take
 * the place of older ones of their kind; where that doesn't work, the clause is tried as a request
 * of its own or as another object of the last verb. Positions are word indices, which become
 * character offsets when text is cut from the request. An empty result leaves the request to the
 * caller, while a `Refusal` says that there was a turn and no reading of it held.
 */
#include "backend/assistant/language/second_thoughts.h"

#include <QRegularExpression>

#include "backend/assistant/language/grammar/grammar.h"
#include "backend/assistant/language/limits.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/understanding.h"
#include "backend/speech/spoken_kinds.h"

namespace {

/// Words that say one thing of a request, and can stand there for others of their kind.
struct Piece : Span {
  // The kind alone decides what may stand for what, so two expressions that shall be exchangeable
  // need the same one. `Order` is an ordinal, `Way` a comparative, and `Text` what fits nowhere
  // else: quoted, capitalised or unknown words.
  enum Kind { Person, Order, Amount, Thing, Passage, Way, Switch, Edge, Side, Format, Text } kind = Text;
  int last = begin;  ///< Where the last one of a list begins: "the ums and | the uhs"
  bool isList() const { return last > begin; }
};

class SecondThoughts {
 public:
  SecondThoughts(const QString& request, const KnownRecording& recording, const Grammar& grammar)
      : request_(request), recording_(recording), grammar_(grammar) {}

  // Openings and courtesies are skipped first, as they include corrections: a "sorry" right at the
  // start turns away from nothing. The search then begins one word later, so a turn has at least
  // one word before it, which `meaningOf` needs for `turn.begin - 1`. The first turn found
  // decides.
  std::optional<Understanding> read() const {
    int begin = 0;
    while (begin < size_ && idle(begin) > 0) begin += idle(begin);
    for (int at = begin + 1; at < size_; ++at)
      if (const auto turn = turnAt(at)) return meaningOf(*turn);
    return std::nullopt;
  }

  /// "The same for Ann, no, for Bob" as "the same for Bob"
  std::optional<QString> inLastWords() const {
    for (int at = 1; at < size_; ++at) {
      const auto turn = turnAt(at);
      if (!turn) continue;
      // In "the same for Ann, no, for Bob" the clause is "for Bob": "for" is a small word and
      // "Bob" a person, so it takes the place of "Ann". With any other word in the clause there is
      // no result, since that word would be lost.
      const Span instead = clauseAt(turn->end);
      if (instead.begin == instead.end || hasAny(words_.first(turn->begin), "not") || !isOfPieces(instead))
        return std::nullopt;
      return exchanged(*turn, instead, piecesIn(instead), true);
    }
    return std::nullopt;
  }

  /// What it is about, without what tells which one: "sentence", "pauses"
  QString noun() const {
    const QList<Piece> pieces = piecesIn({0, size_});
    // Searched from the back, so the last noun counts: in "remove the ums in the last sentence"
    // that is "sentence". The free function `inOtherWords` puts it in for "that one".
    const auto noun = std::find_if(pieces.rbegin(), pieces.rend(), [](const Piece& piece) {
      return piece.kind == Piece::Thing || piece.kind == Piece::Passage;
    });
    return noun == pieces.rend() ? QString() : textOf(*noun);
  }

  /// What stands before this place, with the words behind it in it
  std::optional<QString> inOtherWords(qsizetype place, bool isCorrection) const {
    // The first word at or behind `place` begins the turn, and the marks there belong to it, so
    // the new words start behind the comma that joins both texts. If nothing is behind `place`,
    // the index is `size_`, `instead` stays empty and there is no result.
    const auto behind = std::ranges::find_if(words_, [&](const Word& word) { return word.begin >= place; });
    Turning turn = {{int(behind - words_.begin()), int(behind - words_.begin())}};
    while (turn.end < size_ && isBreak(turn.end)) ++turn.end;
    Span instead = {turn.end, size_};
    while (instead.end > instead.begin && isBreak(instead.end - 1)) --instead.end;
    if (instead.begin == instead.end || turn.begin == 0) return std::nullopt;
    const QList<Piece> wanted = piecesIn(instead);
    for (int at = instead.begin; at < instead.end; ++at)  // "And replace it with levain" says all by itself.
      if (grammar_.doesSomething(at) &&
          std::ranges::none_of(wanted, [&](const Piece& piece) { return piece.has(at); }))
        return std::nullopt;
    // Words that are no pieces can't be exchanged one for one. They may still be a new object as a
    // whole, and then the old verb is kept and everything behind it gives way.
    if (!isOfPieces(instead)) return isObject(instead.begin) ? withOtherObject(turn, instead) : std::nullopt;
    const auto all = exchanged(turn, instead, wanted, false);
    // A correction must be unambiguous. After "remove the ums and the uhs", "the breaths" gives
    // "remove the breaths" for the whole list but "remove the ums and the breaths" for its last
    // member. These differ, so nothing is returned.
    return !isCorrection || all == exchanged(turn, instead, wanted, true) ? all : std::nullopt;
  }

  /// "Turn up Ann instead of Bob", "shorten the pauses rather than removing them", without what is not to be
  /// done. "Say Porto instead of Lisbon" is a request as it stands.
  std::optional<Understanding> withoutOthers() const {
    for (int at = 0; at + 2 < size_; ++at) {
      const bool isOthers = (words_[at].is("instead") && words_[at + 1].is("of")) ||
                            (words_[at].is("rather") && words_[at + 1].is("than"));
      if (!isOthers) continue;
      // The first word behind "of" or "than" is taken even if it does something, as "removing"
      // does in "rather than removing them". After that, a mark or the next thing to do ends the
      // part that is left out.
      Span others = {at + 2, at + 2};
      while (!isBreak(others.end) && (others.end == at + 2 || !grammar_.doesSomething(others.end)))
        ++others.end;
      const Span rest = at > 0 ? Span{0, at} : Span{others.end, size_};
      const QList<Piece> named = piecesIn(rest);
      // What is left out must be an alternative to what stays: another deed, or pieces whose kinds
      // are all named in the rest too. In "turn up Ann instead of Bob" both are persons, so
      // "instead of Bob" goes and "turn up Ann" is read.
      const bool isOther =
          words_[others.begin].key.endsWith(u"ing") ||
          std::ranges::all_of(piecesIn(others), [&](const Piece& piece) {
            return std::ranges::any_of(named, [&](const Piece& one) { return one.kind == piece.kind; });
          });
      const auto these = grammar_.personsIn(rest.begin, rest.end),
                 those = grammar_.personsIn(others.begin, others.end);
      const bool isOfName =  // "Just Ann instead of Ann Lee": how she is called
          these.size() == 1 && those.size() == 1 &&
          those[0].name.contains(these[0].name, Qt::CaseInsensitive);
      if (!isOther || isOfName || rest.begin == rest.end) return std::nullopt;
      KnownRecording recording = recording_;
      // With "instead of" in front, the words that are cut out may be the ones that name the
      // subject, as in "instead of removing the pauses, shorten them". It is handed on in a copy
      // of the recording, so that the rest can still refer to it.
      if (at == 0) recording.subject = grammar_.subjectIn(others.begin, others.end);
      QString text = request_;
      text.remove(words_[at].begin, words_[others.end - 1].end - words_[at].begin);
      return understand(text, recording);
    }
    return std::nullopt;
  }

 private:
  /// What somebody says to turn away from the words before: ", er, no, I mean"
  struct Turning : Span {
    bool isClear = false;    ///< It can't mean anything else.
    bool takesBack = false;  ///< Whoever says no more wants nothing done.
    bool isSlight = false;   ///< "Actually": other words instead, but no other request.
  };

  // The end of the request counts as a mark. Lookahead can thus stop without a check of its own,
  // but a loop that skips marks has to test `size_` as well, or it would never end.
  bool isBreak(int at) const { return at >= size_ || words_[at].kind == Word::Kind::Break; }
  // How many words can be skipped here without losing anything: the longest match of these
  // meanings, 1 for a mark, and 0 where something is said. Loops add the result to their position,
  // so 0 must end them.
  int idle(int at) const {
    static const std::vector<int> idle = meanings({"courtesy", "exclaiming", "opening", "correction"});
    int longest = isBreak(at);
    for (const int meaning : idle) longest = std::max(longest, grammar_.length(at, meaning));
    return longest;
  }

  // Walks over marks, hesitating words and cues from `begin` until a word says something else, and
  // is a turn only if there was a cue. In "delete the first sentence, no, the last one" it begins
  // at word 4, the comma, finds the cue "no" at 5 and ends at 7, behind the second comma. From
  // there `clauseAt` reads what is wanted instead.
  std::optional<Turning> turnAt(int begin) const {
    static const int correction = meaning("correction"), retracting = meaning("retracting");
    constexpr SmallWords hesitating = "um uh er erm hmm hm oh ah well ok okay and but or",
                         slight = "actually better rather";
    Turning turn = {{begin, begin}};
    if (words_[begin].text == u":") return std::nullopt;  // "Delete the sentence: Sorry, I slipped"
    int cues = 0, at = begin;
    while (at < size_) {
      const int back = grammar_.length(at, retracting), corrected = grammar_.length(at, correction);
      const bool isOfOthers =  // "Bob is too quiet, | never mind Ann"
          back > 0 && isOneOf(words_[at], "never nevermind forget") && !isBreak(at + back) &&
          (grammar_.namesSpeaker(at + back) || isOneOf(words_[at + back], "the his her my"));
      if (isOfOthers) return std::nullopt;
      const bool isSlight = isOneOf(words_[at], slight) && (cues > 0 || isBreak(begin));
      const int length = std::max({back, corrected, int(isSlight)});
      const bool isLast =  // "She's Anne, actually. Fix her name": it belongs to what stands before.
          isSlight && cues == 0 && back == 0 && corrected < 2 && at + 1 < size_ &&
          QStringView(u".!?").contains(words_[at + 1].text) && isBreak(at + 1);
      if (isLast) return std::nullopt;
      if (length == 0 && !isBreak(at) && !isOneOf(words_[at], hesitating)) break;
      const bool isAnew = isOneOf(words_[at], "no sorry") && begin == at && saysAnew(at);
      // "No fillers, | no pauses" bans them both, and "keep only Bob, | no Ann" wants her out.
      const bool isBanned = at + 1 < size_ && grammar_.namesSpeaker(at + 1) &&
                            hasAny(words_.first(begin), "only just keep leave");
      // A bare "no" right before a word bans that word, unless an object follows or a phrase is
      // begun anew. So "no pauses" is no turn, but "no the last one" is. Longer cues such as "no
      // wait" have `corrected` above 1 and aren't held up here.
      if (words_[at].is("no") && corrected == 1 && !isBreak(at + 1) &&
          (isBanned || (!isObject(at + 1) && !isAnew)))
        return std::nullopt;
      // "Delete it | no wait", but not "a version with | no Ann"
      if (length > 0 && cues == 0 && !isBreak(begin) && back == 0 && corrected < 2 && !isAnew)
        return std::nullopt;
      // One word of correction is clear if it is "no" or if a mark follows it. The end of the
      // request is such a mark, too, so a last "sorry" counts.
      turn.isClear |=
          back > 0 || corrected > 1 || (corrected > 0 && (isBreak(at + corrected) || words_[at].is("no")));
      turn.takesBack |= back > 0 || (corrected > 0 && isOneOf(words_[at], "no nope nah actually"));
      cues += length > 0;
      at += std::max(1, length);
      // Hesitating words move `at` but not the end of the turn. An "and" behind the last mark
      // therefore stays outside, which is where `goesOn` looks for it, and where the clause
      // begins.
      if (length > 0 || isBreak(at - 1)) turn.end = at;
    }
    // "Volume to 40, for me I mean, | and press play" goes on.
    const bool goesOn = !turn.takesBack && turn.end > 0 && turn.end < size_ && isBreak(turn.end - 1) &&
                        isOneOf(words_[turn.end], "and then also");
    if (cues == 0 || goesOn) return std::nullopt;
    // What is neither clear nor takes anything back is held to more: `otherRequest` then wants a
    // word like "it" or "just" in the clause, `otherObject` isn't tried, and if no reading fits,
    // the outcome is empty and no refusal.
    turn.isSlight = !turn.isClear && !turn.takesBack;
    return turn;
  }

  /// "The first | no the second sentence", "to Marco | no Marcus": whoever bans something doesn't say so.
  bool saysAnew(int no) const {
    constexpr SmallWords begun = "the that this make it not minus from to at in before after until till",
                         others = "say says said or yes with without only just keep leave";
    const int next = no + 1;
    // This is for a "no" or "sorry" in the flow of speech; `turnAt` judges those beside a mark by
    // itself. The test of `next` also keeps the lines below from reading past the last word.
    if (isBreak(no - 1) || isBreak(next) || isOneOf(words_[no - 1], "say says said or yes with the a"))
      return false;
    const bool isSorry = words_[no].is("sorry");  // "Delete sorry the microphone slipped" quotes that.
    if (!isSorry && isOneOf(words_[next], begun)) return true;
    const auto piece = pieceAt(next, size_);
    const bool isOne = piece && (piece->kind == Piece::Person || piece->kind == Piece::Amount ||
                                 piece->kind == Piece::Order || (piece->kind == Piece::Text && !isSorry));
    // Without one of the `begun` words, the new piece has to be of the kind that ends right before
    // the "no": in "to Marco no Marcus" a name follows a name. An earlier "say", "with" or "only"
    // rules that out, because "no" can then be part of what is asked for.
    return isOne && !hasAny(words_.first(no), others) && endsWith(piece->kind, no);
  }
  bool endsWith(Piece::Kind kind, int end) const {
    const QList<Piece> pieces = piecesIn({std::max(0, end - 4), end});
    return !pieces.isEmpty() && pieces.last().end == end && pieces.last().kind == kind;
  }

  /// "The last one", "10 seconds", "Ann", "remove": no "no" stands before these.
  bool isObject(int at) const {
    // `at` must be the index of a word, so callers rule out the end of the request first.
    // Comparatives and words in "-ing" are left out although they may do something, since a "no"
    // before them can ban them.
    constexpr SmallWords small = "the a an not only just make its his her my i that it wait sorry actually";
    return isOneOf(words_[at], small) || words_[at].kind == Word::Kind::Quoted || grammar_.namesSpeaker(at) ||
           numberAt(words_, at) || ordinalAt(words_, at) ||
           (grammar_.doesSomething(at) && !isComparative(words_[at]) && !words_[at].key.endsWith(u"ing"));
  }

  /// The words to the next mark, or to the next thing to do.
  Span clauseAt(int begin) const {
    static const int joint = meaning("joint");
    while (begin < size_ && isBreak(begin)) ++begin;
    int end = begin;
    while (!isBreak(end)) {
      const int next = end + grammar_.length(end, joint);
      // "The last one and remove the ums" ends before "and", because a thing to do follows it. A
      // joint at the very beginning doesn't end the clause: the clause would be empty, and
      // `meaningOf` takes an empty one for the end of the request.
      if (next > end && next < size_ && end > begin && grammar_.doesSomething(next)) break;
      ++end;
    }
    return {begin, end};
  }

  std::optional<Understanding> meaningOf(const Turning& turn) const {
    // The words before the turn are read alone first. If they are neither a plan nor a question,
    // the speaker broke off in the middle, there is nothing complete to change, and only
    // `saidAnew` can join both halves.
    const Understanding before = understand(request_.left(words_[turn.begin - 1].end), recording_);
    const Plan* const plan = std::get_if<Plan>(&before);
    if (plan == nullptr && !std::holds_alternative<Question>(before)) return saidAnew(turn);
    // The readings go from the smallest change to the largest: other pieces, another request,
    // another object. A clause that only gives a reason is skipped and the next one is tried with
    // the same turn, so it still changes the words before that turn. Where the clauses run out, or
    // one says to leave it, a turn that takes back means that nothing is changed.
    for (Span instead = clauseAt(turn.end);; instead = clauseAt(instead.end)) {
      if (instead.begin == instead.end || staysAsItIs(instead))
        return turn.takesBack ? std::optional<Understanding>(nothingChanged()) : std::nullopt;
      if (limitIn(grammar_, instead.begin, instead.end)) return std::nullopt;  // "no, don't touch the pauses"
      if (isOneOf(words_[turn.end < size_ ? turn.end : 0], "what where when who from"))
        if (auto anew = saidAnew(turn)) return anew;
      if (auto exchanged = exchange(turn, instead)) return exchanged;
      if (givesReason(instead)) continue;
      if (auto other = otherRequest(turn, instead, plan)) return other;
      if (auto other = turn.isSlight ? std::nullopt : otherObject(turn, instead)) return other;
      break;
    }
    // "Take out buy a scale, no, weigh everything": all that was quoted
    if (const Span instead = clauseAt(turn.end); turn.isClear && plan && restsOnWords(*plan)) {
      // The verb stays and the new words become its object: "Take out weigh everything". That
      // counts only if the result is again a single edit of spoken words, as the request before
      // the turn was; otherwise the new words meant something else.
      const auto text = instead.begin < instead.end ? withOtherObject(turn, instead) : std::nullopt;
      Understanding other = text ? understand(*text, recording_) : Refusal{};
      if (const Plan* const said = std::get_if<Plan>(&other); said && restsOnWords(*said)) return other;
    }
    if (auto anew = saidAnew(turn)) return anew;
    return turn.isClear ? std::optional<Understanding>(Refusal{}) : std::nullopt;
  }

  /// An edit of words that are only said, without quotation marks
  static bool restsOnWords(const Plan& plan) {
    const QList<Step::Place>& places = plan.steps[0].places;
    return plan.steps.size() == 1 && places.size() == 1 && places[0].target.kind == Target::Kind::Text &&
           !places[0].target.text.isEmpty() && !places[0].target.isSentence && !places[0].target.isTopic;
  }

  /// "Delete what Ann, no sorry, what Speaker 3 says", "minus two no minus three": what begins as the words
  /// before, or is of their kind, stands there for them, and all else is said once.
  std::optional<Understanding> saidAnew(const Turning& turn) const {
    constexpr int kFarthest = 8;  // in words
    const int next = turn.end;
    if (!turn.isClear || next >= size_ || isOneOf(words_[next], "keep leave")) return std::nullopt;
    const auto& statement = grammar_.statementAt(next);  // "The ad, no wait, the noise is awful"
    if (statement && statement->kind != PlainStatement::Kind::Wish) return std::nullopt;
    const auto piece = pieceAt(next, size_);
    // Goes back from the turn to the nearest match, at most eight words and not across a mark. In
    // "delete what Ann, no sorry, what Speaker 3 says" it passes "Ann" and stops at "what", which
    // gives "delete what Speaker 3 says". The nearest match is final: if it makes no plan, none
    // farther back is tried.
    for (int at = turn.begin - 1; at >= std::max(0, turn.begin - kFarthest) && !isBreak(at); --at) {
      const auto old = piece ? pieceAt(at, turn.begin) : std::nullopt;
      const bool isSame = words_[at].kind == Word::Kind::Plain && words_[at].key == words_[next].key;
      if (!isSame && !(old && old->end == turn.begin && old->kind == piece->kind)) continue;
      const QString text = request_.left(words_[at].begin) + request_.mid(words_[next].begin);
      Understanding meaning = understand(text, recording_);
      return std::holds_alternative<Plan>(meaning) ? std::optional(std::move(meaning)) : std::nullopt;
    }
    return insteadOfBegun(turn);
  }
  /// "Go to the, no sorry, play the last sentence"
  std::optional<Understanding> insteadOfBegun(const Turning& turn) const {
    // Everything before the turn is dropped here. That is right only if the new words are an order
    // by themselves and the old ones held a single wish, so a mark or a joint among the old ones
    // ends it.
    static const int joint = meaning("joint");
    static const std::vector<int> verbs = meanings({"play", "go", "find", "rename", "duplicate"});
    const bool isOrder = grammar_.doesSomething(turn.end) || std::ranges::any_of(verbs, [&](int verb) {
                           return grammar_.length(turn.end, verb) > 0;
                         });
    for (int at = 1; at < turn.begin; ++at)  // Something else was asked for, too.
      if (isBreak(at) || grammar_.length(at, joint) > 0) return std::nullopt;
    Understanding meaning =
        isOrder ? understand(request_.mid(words_[turn.end].begin), recording_) : Refusal{};
    return std::holds_alternative<Plan>(meaning) ? std::optional(std::move(meaning)) : std::nullopt;
  }

  /// "Leave it", "don't"
  bool staysAsItIs(const Span& clause) const {
    const auto limit = limitIn(grammar_, clause.begin, clause.end);
    return (limit && limit->isOfSame) ||
           std::all_of(words_.begin() + clause.begin, words_.begin() + clause.end,
                       [](const Word& word) { return isOneOf(word, "don't do not it that please"); });
  }
  /// "I need that one", "not Bob"
  bool givesReason(const Span& clause) const {
    return words_[clause.begin].is("not") ||
           (grammar_.statementAt(clause.begin) &&
            std::any_of(words_.begin() + clause.begin, words_.begin() + clause.end, [](const Word& word) {
              return isOneOf(word, "it it's that that's them those one him her he's she's");
            }));
  }

  // ---- Another request

  std::optional<Understanding> otherRequest(const Turning& turn, const Span& instead,
                                            const Plan* before) const {
    int verb = instead.begin;
    while (verb < instead.end && idle(verb) > 0) verb += idle(verb);
    const bool isOfSame =
        std::any_of(words_.begin() + instead.begin, words_.begin() + instead.end,
                    [](const Word& word) { return isOneOf(word, "it that them those him her"); });
    if (verb == instead.end || grammar_.statementAt(verb) || words_[verb].key.endsWith(u"ing") ||
        (turn.isSlight &&
         !isOfSame &&  // "Remove the ums. Actually, cut the intro", but "..., just the intro"
         !isOneOf(words_[instead.begin], "just only")))
      return std::nullopt;
    // The earlier plan lends its subject, so that "it" in "or rather mute it" has something to
    // stand for. The request is read from the clause to the very end, with whatever follows the
    // clause.
    KnownRecording recording = recording_;
    if (before) recording.subject = before->subject;
    const QString request = request_.mid(words_[instead.begin].begin);
    Understanding meaning = understand(request, recording);
    const Plan* const plan = std::get_if<Plan>(&meaning);
    const bool isOfPlayer =  // "Delete the swear word, or rather mute it"
        plan && std::ranges::any_of(plan->steps,
                                    [](const Step& step) { return isTool(step, {"set_player_volume"}); });
    if (!isUnderstood(meaning) || (isOfSame && isOfPlayer)) return std::nullopt;
    // "New version called Short, no, call it Long"
    if (before && plan && plan->steps.size() == 1 && isTool(plan->steps[0], {"rename_composition"}) &&
        isTool(before->steps.last(), {"create_composition", "duplicate_composition"})) {
      // The earlier plan is kept and just its name is changed: "New version called Short, no, call
      // it Long" creates one version called Long. Nothing has to be renamed, since no version
      // called Short is made.
      Plan named = *before;
      named.steps.last().arguments["name"] = plan->steps[0].arguments["name"];
      return named;
    }
    // With several wishes before the turn it is open whether the new one replaces them all.
    // "Remove the ums and mute Bob, no, delete the intro" offers "delete the intro" and "Remove
    // the ums and delete the intro".
    const int last = lastRequest(turn.begin);
    if (last == 0) return meaning;
    const QString others = request_.left(words_[last - 1].end);
    return Question{QStringLiteral("What shall I do?"),
                    {{request, request}, {others + u' ' + request, others + u' ' + request}},
                    {}};
  }
  /// Where the last of several things to do begins; 0 for a single one.
  int lastRequest(int end) const {
    static const int joint = meaning("joint");
    for (int at = end - 1; at > 0; --at) {
      // Only the one word before is looked at, so a joint must be exactly one word long here. Word
      // 0 is never tested: 0 means a single request, and `withOtherObject` can start from it just
      // the same.
      const bool isNext = words_[at - 1].kind == Word::Kind::Break || grammar_.length(at - 1, joint) == 1;
      if (isNext && grammar_.doesSomething(at)) return at;
    }
    return 0;
  }

  /// "Delete the ums, no, the last sentence"
  std::optional<Understanding> otherObject(const Turning& turn, const Span& instead) const {
    if (!isObject(instead.begin) || grammar_.statementAt(instead.begin)) return std::nullopt;
    const auto text = withOtherObject(turn, instead);
    Understanding meaning = text ? understand(*text, recording_) : Refusal{};
    return isUnderstood(meaning) ? std::optional(std::move(meaning)) : std::nullopt;
  }
  std::optional<QString> withOtherObject(const Turning& turn, const Span& instead) const {
    // Keeps the text through the last verb and puts the new words right behind it: "Delete the
    // ums, no, the last sentence" becomes "Delete the last sentence". Earlier requests stay, as
    // they stand before that verb. Without a verb before the turn there is nothing to keep.
    int verb = lastRequest(turn.begin);
    while (verb < turn.begin && idle(verb) > 0) verb += idle(verb);
    if (verb >= turn.begin) return std::nullopt;
    const int behind = verb + std::max(1, grammar_.doingLength(verb));
    return request_.left(words_[behind - 1].end) + u' ' + request_.mid(words_[instead.begin].begin);
  }

  // ---- Other words in the same request

  /// "-3 dB", "half a second", and "minute" in "the first minute"; its length in words
  int amountAt(int at) const {
    int length = isOneOf(words_[at], "minute second hour") && at > 0 && ordinalAt(words_, at - 1);
    // A "minus" belongs to the amount: in "minus 3" the number is read one word on, and the length
    // is 1 + 1 = 2. The longest of all readings counts, so that a unit isn't left behind when the
    // amount is exchanged.
    const int number = at + int(words_[at].is("minus"));
    for (const auto& read : {decibelsAt, percentAt, lufsAt, clockAt})
      if (const auto quantity = read(words_, at)) length = std::max(length, quantity->length);
    if (const auto quantity = numberAt(words_, number))
      length = std::max(length, number + quantity->length - at);
    return length == 1 && words_[at].is("one") ? 0 : length;  // "the last one"
  }

  // The first match wins, so the order of these tests matters: persons and amounts come before
  // things, and `Text` is last. A name for the master of more than one word is a `Passage`, while
  // a single word falls through to `levels` and is a `Thing`. `end` keeps the lookups that take it
  // inside the range.
  std::optional<Piece> pieceAt(int at, int end) const {
    static const int speakers = meaning("speakers");
    static const std::vector<int> levels = meanings({"exciter", "sublift", "dravelor", "master"}),
                                  passages = meanings({"sentence", "question", "answer", "advertisement",
                                                       "greeted", "passage"}),
                                  edges = meanings({"start", "end"});
    const Word& word = words_[at];
    const auto lengthOf = [&](const std::vector<int>& any) {
      int length = 0;
      for (const int meaning : any) length = std::max(length, grammar_.length(at, meaning));
      return length;
    };
    const auto piece = [&](Piece::Kind kind, int length) {
      return std::optional(Piece{{at, at + length}, kind});
    };
    for (const Grammar::Person& person : persons_)
      if (person.begin == at) return piece(Piece::Person, person.end - at);
    if (word.is("everyone") || word.is("everybody")) return piece(Piece::Person, 1);
    if (const int length = amountAt(at)) return piece(Piece::Amount, length);
    if (const auto order = ordinalAt(words_, at)) return piece(Piece::Order, order->length);
    if (const int length = grammar_.fillersAt(at, end).length) return piece(Piece::Thing, length);
    static const int master = meaning("master");  // "The whole episode" is a part like others.
    if (const int length = grammar_.length(at, master); length > 1) return piece(Piece::Passage, length);
    if (const int thing = grammar_.subjectIn(at, end).meaning; thing >= 0 && thing != speakers)
      if (const int length = grammar_.length(at, thing)) return piece(Piece::Thing, length);
    if (const int length = lengthOf(levels)) return piece(Piece::Thing, length);
    if (const int length = lengthOf(edges)) return piece(Piece::Edge, length);
    if (const int length = lengthOf(passages)) return piece(Piece::Passage, length);
    if (isComparative(word)) return piece(Piece::Way, 1);
    constexpr std::pair<Piece::Kind, SmallWords> others[] = {
        {Piece::Switch, "on off"}, {Piece::Side, "after before over under"}, {Piece::Format, "mp3 wav"}};
    for (const auto& [kind, keys] : others)
      if (isOneOf(word, keys)) return piece(kind, 1);
    // The first word of a request has its capital anyway, so a capital makes a name only from the
    // second word on.
    const bool isName = at > 0 && word.initial().isUpper();
    const bool isText = word.kind == Word::Kind::Quoted || isName || !Lexicon::instance().has(word.key);
    return isText ? piece(Piece::Text, 1) : std::nullopt;
  }

  QList<Piece> piecesIn(const Span& range) const {
    QList<Piece> pieces;
    for (int at = range.begin; at < range.end;) {
      const auto piece = isBreak(at) ? std::nullopt : pieceAt(at, range.end);
      if (!piece) {
        ++at;
        continue;
      }
      at = piece->end;
      const int from = pieces.isEmpty() ? piece->begin : pieces.last().end;
      const Words between = words_.mid(from, piece->begin - from);
      // "The ums and the uhs" becomes one piece from "ums" to "uhs" with `last` at "uhs", since
      // only "and the" is between them. A comma isn't among the joining words, so "the ums, the
      // uhs" stays two pieces. Neighbouring words of a text or passage grow together as well, but
      // that makes no list.
      const bool isJoined = hasAny(between, "and or") && std::ranges::all_of(between, [](const Word& word) {
                              return isOneOf(word, "and or the a all");
                            });
      const bool isNext = (piece->kind == Piece::Text || piece->kind == Piece::Passage) && between.isEmpty();
      if (!pieces.isEmpty() && pieces.last().kind == piece->kind && (isJoined || isNext)) {
        pieces.last().end = at;
        if (isJoined) pieces.last().last = piece->begin;
      } else {
        pieces << *piece;
      }
    }
    return pieces;
  }

  /// Whether nothing else is said there that means something.
  bool isOfPieces(const Span& range) const {
    constexpr SmallWords small =
        "the a an one ones just only to by in at as with from of for make it that this them him her his my "
        "instead rather please is it's i i'd want wanted like say let's and or all bit";
    // `exchanged` carries over nothing but pieces, so any other word with a meaning would be lost
    // without notice. This has to hold before pieces are exchanged. A mark within the range is
    // neither piece nor small word and makes it false, too.
    const QList<Piece> pieces = piecesIn(range);
    for (int at = range.begin; at < range.end; ++at)
      if (std::ranges::none_of(pieces, [&](const Piece& piece) { return piece.has(at); }) &&
          !isOneOf(words_[at], small))
        return false;
    return true;
  }

  /// "Delete the first sentence, no, the last one": each piece stands there for the last one of its kind.
  std::optional<Understanding> exchange(const Turning& turn, const Span& instead) const {
    if (!isOfPieces(instead)) return std::nullopt;
    const QList<Piece> wanted = piecesIn(instead);
    const bool isOnly = hasAny(words_.mid(instead.begin, instead.end - instead.begin), "only just");
    if (isPartOfOld(turn, instead, wanted, isOnly)) return Refusal{};
    // Both readings fail under the same conditions, so `last` has a value whenever `all` has one.
    // They can differ only where a list stood before the turn and a single piece replaces it.
    const auto all = exchanged(turn, instead, wanted, false), last = exchanged(turn, instead, wanted, true);
    if (!all) return std::nullopt;
    // "Remove the ums and the uhs, no, the breaths"
    if (!isOnly && *all != *last)
      return Question{QStringLiteral("What shall I do?"), {{*all, *all}, {*last, *last}}, {}};
    // "Remove the ums and turn Bob up, no, only the ums"
    const qsizetype end = words_[turn.begin - 1].end;
    // If the exchange changes nothing, the new words repeat a part of the old ones, and doing the
    // old request again would ignore the turn. "Only the ums" is then read by itself, and refused
    // if that isn't understood.
    const bool isSaidAgain = all->left(end) == request_.left(end);
    Understanding meaning =
        understand(isSaidAgain ? request_.mid(words_[instead.begin].begin) : *all, recording_);
    if (isSaidAgain && !isUnderstood(meaning)) return Refusal{};
    return isUnderstood(meaning) ? std::optional(std::move(meaning)) : std::nullopt;
  }
  /// "Cut the ad, no wait, only the second sentence of it": one of the ad's, and not of everything
  bool isPartOfOld(const Turning& turn, const Span& instead, const QList<Piece>& wanted, bool isOnly) const {
    static const int sentence = meaning("sentence");
    const auto isPlace = [](const Piece& piece) {
      return piece.kind == Piece::Order || piece.kind == Piece::Passage;
    };
    const auto hasSentence = [&](const Span& range) {
      for (int at = range.begin; at < range.end; ++at)
        if (grammar_.length(at, sentence) > 0) return true;
      return false;
    };
    if (std::ranges::none_of(wanted, isPlace)) return false;
    for (int at = instead.begin + 1; at < instead.end; ++at)
      if (isOneOf(words_[at - 1], "of in from") && isOneOf(words_[at], "it that them those")) return true;
    // After "cut the ad", "only the second sentence" is one of the ad's. Put in place of the old
    // words it would lose the ad and could mean a sentence anywhere, so `exchange` refuses it.
    const Span old = {0, turn.begin};
    return isOnly && hasSentence(instead) && !hasSentence(old) &&
           std::ranges::any_of(piecesIn(old),
                               [](const Piece& piece) { return piece.kind == Piece::Passage; });
  }
  // The request up to the turn, with each wanted piece in place of the last old one of its kind,
  // and then what follows `instead`; the turn itself drops out. If one kind wasn't named before,
  // there is no result at all. With `isOfLast` a single piece replaces just the last member of a
  // list, but a new list replaces the whole one.
  std::optional<QString> exchanged(const Turning& turn, const Span& instead, const QList<Piece>& wanted,
                                   bool isOfLast) const {
    QList<Piece> said = piecesIn({0, turn.begin});
    std::map<qsizetype, std::pair<qsizetype, QString>, std::greater<>> changes;  // from the last to the first
    for (const Piece& piece : wanted) {
      const auto old =
          std::find_if(said.rbegin(), said.rend(), [&](const Piece& one) { return one.kind == piece.kind; });
      if (old == said.rend()) return std::nullopt;
      if (isOfLast && !piece.isList()) old->begin = old->last;
      Span place = placeFor(piece, *old);
      const auto isOrder = [](const Piece& one) { return one.kind == Piece::Order; };
      // A passage without an ordinal also takes the place of the ordinal right before the old one.
      // "Delete the first sentence, no, the ad" would else become "delete the first ad".
      if (piece.kind == Piece::Passage &&
          std::ranges::none_of(wanted, isOrder))  // "The last sentence", "the ad"
        for (const Piece& order : std::as_const(said))
          if (isOrder(order) && order.end == place.begin) place.begin = order.begin;
      changes[words_[place.begin].begin] = {words_[place.end - 1].end, textOf(piece)};
      // Each old piece gives way once, so two new pieces of a kind need two old ones.
      // `std::next(old).base()` is the forward iterator to the element that `old` points to.
      said.erase(std::next(old).base());
    }
    if (changes.empty()) return std::nullopt;
    const qsizetype end = words_[turn.begin - 1].end;
    QString text = request_.left(end) + request_.mid(words_[instead.end - 1].end);
    // The offsets are counted in `request_`. Replacing from the back leaves the text before each
    // change as it was, so the smaller offsets still fit. All of them lie before `end`, where
    // `text` begins like the request.
    for (const auto& [begin, change] : changes) text.replace(begin, change.first - begin, change.second);
    return text;
  }

  /// "Not 10 seconds but 5": the unit stays.
  Span placeFor(const Piece& piece, const Piece& old) const {
    const auto numberOf = [&](const Piece& amount) {
      const int sign = words_[amount.begin].is("minus");
      const auto number = numberAt(words_, amount.begin + sign);
      return number ? sign + number->length : 0;
    };
    const int number = piece.kind == Piece::Amount ? numberOf(piece) : 0;
    // Only a new amount that is a bare number leaves the old unit alone: for "5" after "10
    // seconds" just "10" is replaced, which gives "5 seconds". "5 minutes" has 2 words but a
    // number of 1, so it replaces the old amount whole.
    if (number == 0 || number < piece.end - piece.begin || numberOf(old) == 0) return old;
    return {old.begin, old.begin + numberOf(old)};
  }
  QString textOf(const Span& part) const {
    const qsizetype begin = words_[part.begin].begin;
    return request_.mid(begin, words_[part.end - 1].end - begin);
  }

  const QString& request_;
  const KnownRecording& recording_;
  const Grammar& grammar_;
  // Members are initialised in the order of their declaration, so `grammar_` has to stay above
  // these three, and `size_` above `persons_`.
  const Words& words_ = grammar_.words();
  const int size_ = int(words_.size());
  const std::vector<Grammar::Person> persons_ = grammar_.personsIn(0, size_);
};

}  // namespace

// `grammar` must have been made from this very `request`: the offsets of its words are used to cut
// the request's text.
std::optional<Understanding> understandSecondThoughts(const QString& request, const KnownRecording& recording,
                                                      const Grammar& grammar) {
  return SecondThoughts(request, recording, grammar).read();
}

std::optional<Understanding> understandWithoutOthers(const QString& request, const KnownRecording& recording,
                                                     const Grammar& grammar) {
  return SecondThoughts(request, recording, grammar).withoutOthers();
}

std::optional<QString> inOtherWords(const QString& request, const QString& words,
                                    const KnownRecording& recording, bool isCorrection) {
  // Only a "one" or "ones" straight behind "the", "that" or "those" is replaced, and the
  // lookbehind leaves that word in place. After "delete the first sentence", "that one" becomes
  // "that sentence", while "the last one" stays and is read as an ordinal.
  static const QRegularExpression kOne(QStringLiteral("\\b(?<=the |that |those )ones?\\b"));
  const QString noun = SecondThoughts(request, recording, Grammar(request, recording)).noun();
  const QString text =
      request + QStringLiteral(", ") + (noun.isEmpty() ? words : QString(words).replace(kOne, noun));
  // `request.size()` is the offset of the comma that was put in, which is where the new words are
  // parted from the old. The object keeps references to the temporary `Grammar`, which lives until
  // this statement ends, so the object must not be stored for later.
  return SecondThoughts(text, recording, Grammar(text, recording)).inOtherWords(request.size(), isCorrection);
}

std::optional<QString> inLastWords(const QString& request, const KnownRecording& recording,
                                   const Grammar& grammar) {
  return SecondThoughts(request, recording, grammar).inLastWords();
}
