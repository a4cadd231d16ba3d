/*
 * Takes out of a request the pieces that ask for nothing, such as reasons and remarks, and gives
 * back the rest. The words are split into pieces at marks and where something new begins; `rest`
 * then judges them from left to right, as a piece may depend on the one before. A piece goes only
 * if its words name nothing to edit and the clause reader finds no wish in it. There is no result
 * if nothing was left out, if nothing would remain, or if a doubt makes leaving out risky. The
 * grammar has to be that of the same request, since its positions are used to cut the text.
 */
#include "backend/assistant/language/asides.h"

#include "backend/assistant/language/clause_reader.h"
#include "backend/assistant/language/grammar/remarks.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/words/small_words.h"

namespace {

class Asides {
 public:
  Asides(const QString& request, const Grammar& grammar, const KnownRecording& recording)
      : request_(request), grammar_(grammar), clauses_(grammar, recording) {}

  std::optional<QString> rest() {
    QString rest;
    // `goesOn` holds at the start, behind an aside and behind mere courtesies. A remark there
    // needs less to be taken for one; behind a piece that stays, it must open like an aside.
    bool isLess = false, goesOn = true;  // "Ladies and gentlemen, ...", "..., lovely man, moved to Spain"
    Span before;
    for (const Span& piece : pieces()) {
      // `exchange` hands over the piece before and remembers this one in the same step, so
      // `before` is also right behind pieces that are left out.
      if (describesAgain(std::exchange(before, piece), piece)) {
        isLess = true;
        continue;
      }
      const int first = behindCourtesies(piece);
      const bool isDoubted =
          isOneOf(words_[piece.end - 1], "if whether");  // "I wonder if | we should cut it"
      // Gives up on the whole request, not just this piece: without the words of doubt, the rest
      // could read like an order.
      if (isDoubted || moods_.isAssumed(piece.end, piece.end) || moods_.disagrees(first, piece.end))
        return std::nullopt;
      const bool isMore =  // "I heard it | and it sounds odd" may be what it is all about.
          !isBreak(piece.begin - 1) && isJoint(piece.begin) && !opensAside(piece.begin);
      const bool isOpened = opensAside(piece.begin);
      // The clause is read last, only for a piece that the tests of its words have let through.
      const bool isAside =
          !isMore && first < piece.end && !moods_.excusesAt(piece.begin) &&
          this->isAside({first, piece.end},
                        isOpened || (goesOn && (isBreak(piece.end) || isJoint(piece.end)))) &&
          !asksForSomething(first, piece.end, isOpened);
      // Without this piece, "you could mute Bob" would stand alone and read like a wish, so the
      // request stays whole.
      if (isAside && isSupposed(piece)) return std::nullopt;
      isLess |= isAside;
      goesOn = isAside || first == piece.end;
      if (isAside) {
        // Keeps what stood before and behind the aside from running together into one clause.
        // Points left over at the end are chopped below.
        if (!rest.isEmpty()) rest += QStringLiteral(". ");
        continue;
      }
      // Nothing stands before the first piece that is kept, so its "so" goes: "It's late, so mute
      // Bob" leaves "mute Bob". A piece that is only this word keeps it.
      const bool isJoined = rest.isEmpty() && isOneOf(words_[piece.begin], "and but so");
      // Copied from the request and not put together from the words, so spelling, quotes and marks
      // stay as they were written.
      const qsizetype begin = words_[piece.begin + int(isJoined && piece.begin + 1 < piece.end)].begin;
      rest += request_.mid(begin, endOf(piece) - begin);
    }
    while (!rest.isEmpty() && (rest.back() == u'.' || rest.back().isSpace())) rest.chop(1);
    return isLess && !rest.isEmpty() ? std::optional(rest) : std::nullopt;
  }

 private:
  /// "Open the teaser", said by itself. "Thanks for your help" asks for none.
  bool asksForSomething(int begin, int end, bool isOpened) {
    static const Subject nothing;
    // Read with an empty subject, so that nothing said in other pieces helps this one to a
    // meaning.
    const auto part = clauses_.read(begin, end, nothing);
    if (!part || part->second.isBackground || part->second.reading.isRemark) return false;
    const Reading& reading = part->second.reading;
    const bool isLoose =  // "Deadline in ten minutes" puts that word nowhere.
        isOpened && isTool(reading.steps.value(0), {"replace_text"}) &&
        !reading.steps[0].arguments.contains("target_text");
    // A refusal keeps a piece only if it doesn't open like an aside. Steps and questions keep it
    // either way, but for the loose step above.
    return (!isLoose && !reading.steps.isEmpty()) || reading.question ||
           (!isOpened && !reading.refusal.isEmpty());
  }

  /// "You could mute Bob, | nobody would notice": it is no more than a thought.
  bool isSupposed(const Span& piece) const {
    return isOneOf(words_.first(), "you we") && words_.size() > 1 && isOneOf(words_[1], "could might") &&
           hasAny(words_.mid(piece.begin, piece.size()), "would wouldn't he'd she'd they'd nobody'd");
  }

  bool beginsDescription(int at) const {
    // Two words at least must stand before it, and one behind "you know". After words such as
    // "say" or "the", "you know" belongs to what came before.
    return at > 1 && at + 2 < words_.size() && words_[at].is("you") && words_[at + 1].is("know") &&
           isOneOf(words_[at + 2], "the that this") &&
           !isOneOf(words_[at - 1], "say says said every the a his her my any and or of");
  }
  /// "Cut the ad, | you know, the thing with the code": the same in other words, which limit nothing
  bool describesAgain(const Span& before, const Span& piece) {
    // The first piece has nothing before it that it could describe. A limit or a number would
    // change what is asked for, so such a piece has to stay.
    if (before.isEmpty() || !beginsDescription(piece.begin) || restricts(piece) || hasNumber(piece))
      return false;
    for (int at = piece.begin; at < piece.end; ++at)
      if (grammar_.limitsPlace(at) || ordinalAt(words_, at) || words_[at].kind == Word::Kind::Quoted)
        return false;
    static const Subject nothing;
    // What stands before must be a request by itself, each step with exactly one place that is
    // looked for by its topic. Otherwise these words may be needed to find the place.
    const auto told = clauses_.read(before.begin, before.end, nothing);
    return told && !told->second.reading.steps.isEmpty() &&
           std::ranges::all_of(told->second.reading.steps, [](const Step& step) {
             return step.places.size() == 1 && step.places[0].target.isTopic && !step.places[0].target.isTurn;
           });
  }

  // Positions outside the words count as breaks, so a neighbour can be asked about without a
  // check. A loop that skips breaks has to check the size itself, or it would never end.
  bool isBreak(int at) const { return at < 0 || at >= words_.size() || words_[at].kind == Word::Kind::Break; }
  /// With the marks behind it
  qsizetype endOf(const Span& piece) const {
    int next = piece.end;
    while (next < words_.size() && isBreak(next)) ++next;
    return next < words_.size() ? words_[next].begin : request_.size();
  }

  /// What stands between marks, and "remove the ums | as agreed with the bishop"
  QList<Span> pieces() const {
    QList<Span> pieces;
    for (int at = 0; at < words_.size(); ++at) {
      if (isBreak(at)) continue;
      // Begins with one word, so no piece is empty, even where `beginsPiece` holds for that very
      // word.
      Span piece = {at, at + 1};
      while (!isBreak(piece.end) && !beginsPiece(piece.end, piece.end - at)) ++piece.end;
      pieces << piece;
      // The loop adds one again: after a piece from 0 to 3, `at` is 2 and the next piece is looked
      // for from 3 on.
      at = piece.end - 1;
    }
    return pieces;
  }
  /// `before`: how many words of the piece before there are. "Accept my apologies" is one.
  bool beginsPiece(int at, int before) const {
    static const int courtesy = meaning("courtesy");
    // Only a courtesy of several words with an order right behind it begins a piece here; others
    // stay where they are and are skipped by `behindCourtesies`.
    const int polite = before > 1 ? grammar_.length(at, courtesy) : 0;  // "As it's late | you can stop"
    if ((polite > 1 && at + polite < words_.size() && moods_.isOrder(at + polite)) || beginsDescription(at))
      return true;
    // Most of these need two words before them, so that a short opening isn't torn off. "And",
    // "but" and "so" don't, but an order must follow, not a word in "-ing", or a statement behind
    // something that was told.
    return (before > 1 && (opensAside(at) ||
                           (isOneOf(words_[at], "can could would please turn") && moods_.asksForMore(at)) ||
                           grammar_.beginsAnew(at))) ||
           (isOneOf(words_[at], "and but so") && !isBreak(at + 1) &&
            ((moods_.isOrder(at + 1) && !words_[at + 1].key.endsWith(u"ing")) ||
             (grammar_.statementAt(at + 1) && isTold({at - before, at}))));
  }
  bool isJoint(int at) const { return at < words_.size() && isOneOf(words_[at], "and but so"); }
  /// "I heard it on the train | and the pauses are too long": what somebody did before limits no request.
  bool isTold(const Span& piece) const {
    const int first = behindCourtesies(piece);
    return first < piece.end && isOneOf(words_[first], "i we i've we've my our") &&
           grammar_.statementAt(first) && grammar_.statementAt(first)->kind == PlainStatement::Kind::Told;
  }
  bool opensAside(int at) const {
    static const int aside = meaning("aside");
    return grammar_.length(at, aside) > 0 || grammar_.givesReason(at);
  }
  // Gives the first position behind all courtesies, exclamations, reasons and joints, however many
  // follow each other. That is the piece's end if there is nothing else in it, so callers have to
  // compare before they read the word there.
  int behindCourtesies(const Span& piece) const {
    static const int courtesy = meaning("courtesy"), exclaiming = meaning("exclaiming"),
                     reason = meaning("reason");
    int first = piece.begin;
    for (int length = 1; first < piece.end && length > 0; first += length) {
      length = std::max(grammar_.length(first, reason), int(isOneOf(words_[first], "and so but")));
      // Where a statement begins, its words aren't taken for courtesies, or its beginning would be
      // lost.
      if (!grammar_.statementAt(first))
        length = std::max({length, grammar_.length(first, courtesy), grammar_.length(first, exclaiming)});
    }
    // A phrase may reach beyond the piece.
    return std::min(first, piece.end);
  }

  /// `isOpened`: it is said to be one, or goes on with another one, or stands before the request.
  bool isAside(const Span& piece, bool isOpened) const {
    if (piece.begin == 0 && piece.end == 1 && grammar_.isStrange(0)) return false;  // "Tom, ..."
    const auto& statement = grammar_.statementAt(piece.begin);
    const bool isTold = statement && statement->kind == PlainStatement::Kind::Told;
    // A thing that can be edited always keeps the piece in. A place doesn't if the piece tells
    // what somebody did or opens like an aside.
    if (namesThing(piece) || (!isTold && !opensAside(piece.begin) && namesPlace(piece))) return false;
    const bool isLoose = opensAside(piece.begin) || !(restricts(piece) || hasNumber(piece));
    // Without a statement there is less to go by, so all of this must hold; "it" or "that" may
    // point to what shall be edited.
    if (!statement) return isOpened && isLoose && !moods_.isOrder(piece.begin) && !refersBack(piece);
    // A wish is a request unless it only tells the purpose or the reason of one.
    const bool isPurpose = statement->kind != PlainStatement::Kind::Wish ||
                           moods_.isPurpose(piece.begin, piece.end) || isReasonBefore(piece);
    return isPurpose && !(refersBack(piece) && restricts(piece));
  }

  /// "It has to be under a minute, | so shorten the pauses"
  bool isReasonBefore(const Span& piece) const {
    int next = piece.end;
    while (next < words_.size() && isBreak(next)) ++next;
    // An order inside the piece is a request itself, whatever follows it.
    for (int at = piece.begin; at < piece.end; ++at)
      if (moods_.isOrder(at)) return false;
    // A statement behind "so" would only go on telling, and this piece would be no reason for a
    // request.
    return next + 1 < words_.size() && words_[next].is("so") && !grammar_.statementAt(next + 1);
  }

  /// Something that can be edited, somebody who speaks, or what else may be asked for
  bool namesThing(const Span& piece) const {
    // Words for other wishes and for answers to a proposal: a piece with one of them may be what
    // the user is after, even if it names nothing in the recording.
    static const std::vector<int> asking =
        meanings({"retracting", "doubting", "tentative", "undo", "praise", "apply", "reject", "rewriting",
                  "chapters", "elsewhere", "own version", "text size", "new sounds", "formats", "reverb",
                  "recording sound", "advertisement"});
    const Subject subject = grammar_.subjectIn(piece.begin, piece.end);
    if (!subject.speaker.isEmpty() || isThing(subject.meaning)) return true;
    for (int at = piece.begin; at < piece.end; ++at)
      if (words_[at].kind == Word::Kind::Quoted || decibelsAt(words_, at) || isQuality(words_[at]) ||
          isOneOf(words_[at],
                  "keep leave stay stays only except unless instead otherwise rest others ones sound sounds "
                  "sounding") ||
          std::ranges::any_of(asking, [&](int meaning) { return grammar_.length(at, meaning) > 0; }))
        return true;
    return false;
  }
  /// A part of the recording, or how something shall be
  bool namesPlace(const Span& piece) const {
    static const std::vector<int> places = meanings({"composition", "passage", "sentence", "question",
                                                     "utterance", "edges", "start", "end", "another time"});
    // The length keeps short words such as "best" and "test" from passing as superlatives;
    // "loudest" is one.
    for (int at = piece.begin; at < piece.end; ++at)
      if (grammar_.limitsPlace(at) || (words_[at].key.size() > 4 && words_[at].key.endsWith(u"est")) ||
          percentAt(words_, at) || isComparative(words_[at]) ||
          isOneOf(words_[at],
                  "too more less everything nothing else again intro outro middle half part bit") ||
          std::ranges::any_of(places, [&](int meaning) { return grammar_.length(at, meaning) > 0; }))
        return true;
    return false;
  }
  /// "Undo, please, three times"
  bool hasNumber(const Span& piece) const {
    for (int at = piece.begin; at < piece.end; ++at)
      if (numberAt(words_, at)) return true;
    return false;
  }
  bool refersBack(const Span& piece) const {
    // "One" points back at the end of a piece or before a word the grammar knows. Before a strange
    // word it doesn't count.
    for (int at = piece.begin; at < piece.end; ++at)
      if (isOneOf(words_[at], "it it's them that that's those these this there they they're") ||
          (words_[at].is("one") && (at + 1 == piece.end || !grammar_.isStrange(at + 1))))
        return true;
    return false;
  }
  bool restricts(const Span& piece) const {
    static const std::vector<int> restricting = meanings({"limit", "approving", "binding"});
    static const int stating = meaning("stating");
    for (int at = piece.begin; at < piece.end; ++at) {
      const bool isQuoting = at + 2 == piece.end && at > piece.begin &&  // "Every guest says that"
                             isOneOf(words_[at], "say says said") && isOneOf(words_[at + 1], "that it so");
      if (isQuoting) break;
      // Skips the whole phrase, so that a "not" inside it isn't found as a limit. For three words
      // `at` moves on by two, and the loop adds the third.
      if (const int length = grammar_.length(at, stating); length > 1) {  // "It's not that funny"
        at += length - 1;
        continue;
      }
      if (moods_.isRoleTold(at, piece.end)) continue;
      for (const int meaning : restricting)
        if (grammar_.length(at, meaning) > 0) return true;
    }
    return false;
  }

  // Only references: the request and the grammar have to outlive this object.
  const QString& request_;
  const Grammar& grammar_;
  ClauseReader clauses_;
  // This and `words_` are made from `grammar_`, so they have to be declared after it.
  const Moods moods_{grammar_};
  const Words& words_ = grammar_.words();
};

}  // namespace

std::optional<QString> withoutAsides(const QString& request, const Grammar& grammar,
                                     const KnownRecording& recording) {
  return Asides(request, grammar, recording).rest();
}
