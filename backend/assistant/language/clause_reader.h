#pragma once

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/request_part.h"
#include "backend/assistant/language/requests/corrections.h"

/// Reads one clause of a request: as something that can be asked for, a correction, a limit, or what is only
/// told beside the request.
class ClauseReader {
 public:
  /// Both must outlive it.
  ClauseReader(const Grammar& grammar, const KnownRecording& recording)
      : grammar_(grammar), corrections_(grammar, recording) {}

  /// An edit that a question is about
  struct Questioned {
    int cost;
    QList<Step> steps;
    int verb;  ///< Where what is to be done begins in the request, as far as it tells,
    int end;   ///< and where it ends.
    const KnownRequest* known;
    QString speaker;
  };
  /// Its cost, and what it means. Nothing but courtesies means nothing.
  std::optional<std::pair<int, Part>> read(int begin, int end, const Subject& subject);
  /// "Don't delete them yet", "no need to cut the ums": it asks for nothing, and excepts nothing.
  bool sparesAt(int begin, int end) const;
  bool beginsWithVerb(int at, int end) const;
  const std::optional<Questioned>& questioned() const { return questioned_; }

 private:
  // ---- The steps of read()

  /// "There's a hum, | like an old fridge"
  bool isLikeness(const Span& clause) const;
  /// "The text is full of ums, | which looks terrible"
  bool describesWhole(const Span& clause) const;
  /// It only says once more, or why, what was asked for.
  bool addsNothing(const Span& clause, const Subject& subject) const;
  /// "..., but leave Ann's"
  std::optional<std::pair<int, Part>> limitAt(const Span& clause, const Subject& subject) const;
  /// "Bob was great, | wasn't he?"
  bool isOnlyTag(const Span& clause) const;
  /// Where the request itself begins: "Hey, can you please | remove the ums"
  int behindOpening(const Span& clause, bool isQuestion) const;
  /// ... and where it ends: "remove the ums | as soon as you can"
  int beforeClosing(int begin, int end) const;
  /// "First | remove the ums", but not "first minute"
  int behindNumber(int begin, int end) const;
  /// "Should “scale” not read “scales”?": it is asked back.
  std::optional<std::pair<int, Part>> proposedIn(const Span& clause, int begin, const Subject& subject,
                                                 bool isQuestion) const;
  /// What somebody puts right there, unless a known request is `meant`, which explains more of it.
  std::optional<std::pair<int, Part>> rightedIn(const Span& clause, int begin, const Subject& subject,
                                                bool isQuestion,
                                                const std::optional<std::pair<int, Part>>& meant) const;
  /// What is `meant`, or else what the clause only tells beside a request.
  std::optional<std::pair<int, Part>> withTold(const Span& clause, const Subject& subject, bool isQuestion,
                                               std::optional<std::pair<int, Part>> meant) const;
  QStringList quotedIn(const Span& clause) const;

  // ---- What its words tell

  /// "Keep “hello” | and delete the rest": that is one request.
  bool removesRest(int joint) const;
  /// "Keep the last sentence | and nothing else"
  bool keepsNothingElse(int begin) const;
  /// "She is shouting when she says “hello”" puts nothing right.
  bool tellsWhenSaid(int begin, int end) const;
  /// "Um swap the last two", but not "um and uh out"
  bool hesitatesAt(int begin, int end) const;
  /// "The last you know", "every right", "Spider Man"
  bool isNamed(int at, int end, int begin) const;
  /// "I need it as an MP3 | by Friday", but not "replace Thursday | by Friday"
  bool isDeadline(int begin, int at, int end) const;
  /// "1. Remove the ums", "um, remove the pauses", "first, ..."
  bool opensList(int begin, int end) const;
  /// "Shorten the pauses, | but not so much that it sounds rushed"
  bool warns(int begin, int end, const Subject& subject) const;
  /// "I don't need the ums, remove them", "It was 2018, not 2019, correct that"
  bool restates(int begin, int end, const Subject& subject) const;
  /// "No silence anywhere, | not even between sentences": the same once more
  bool stresses(const Span& clause, const Subject& subject) const;
  /// "Slow the ad down, | only the ad"
  bool restatesOnly(int begin, int end, const Subject& subject) const;
  /// Not "no music".
  bool correctsAt(int at, int length) const;
  /// A request, perhaps with its reason: "... because nobody needs them", "... to make it shorter".
  std::optional<std::pair<int, Part>> readWithReason(int begin, int end, const Subject& subject,
                                                     bool isQuestion);
  /// "Cut it down to 30 seconds": nobody knows which ones.
  static bool keepsMoment(const Reading& reading);
  /// "Only twice. Leave them.": that something may stay wants nothing else away.
  bool leavesOnly(int begin, int end, const Reading& reading) const;
  /// "... | so slow it down", "... | and remove the ums"
  bool holdsNextOrder(int begin, int end) const;
  /// "Why do people | cut this", "how much did we save", "now that it's gone, is ... ok?": nobody asks for an
  /// edit there.
  bool isWithinQuestion(int begin) const;
  /// "Why is there such a gap after “hello”?" beside a request
  bool complainsIn(int begin, int end) const;
  /// "What's that buzzing? | Make it stop": nobody wants an answer.
  bool pointsAtSound(int begin, int end) const;
  Reading aboutRemark(int begin, int end) const;
  /// "Ann is Anna, Bob is Rob", "Speaker 3 is Jonas our sound guy"
  bool isRenamed(int begin, int end) const;
  /// "Everyone says Bob | so leave it"
  bool endsWithLimit(int begin, int end) const;
  /// It counts only beside a request.
  std::optional<std::pair<int, Part>> background(int begin, int end, const Subject& before) const;
  /// "The first minute is all noise | and ums, cut it": only more of what is told
  bool isOnlyMore(int joint) const;
  /// "The music under the ad is too loud", "the ad is followed by noise": "it" needn't be that part. "The ad
  /// is all noise" is about it.
  bool namesOther(const Clause::Named& part, int begin, int end) const;
  static bool isOtherEdit(const Reading& one, const Reading& other);
  /// Or asks how high it shall be
  static bool setsLevel(const Reading& reading);
  /// Words without quotation marks may always be said.
  static bool restsOnText(const Reading& reading);
  /// "Turn it up, then remove the ums, and cut the end": more than any request has.
  bool holdsOrders(int begin, int end) const;
  std::optional<std::pair<int, Part>> readExactly(int begin, int end, const Subject& subject,
                                                  bool isQuestion);
  /// "He breathes in before “hello”. Soften that breath": it is known which one.
  std::vector<std::pair<int, int>> withNamedOne(const Match& match, const Reading& reading, int begin,
                                                int end) const;
  /// Whether the words only look like that request, and tell something.
  bool isOnlyTold(int begin, int end, const Subject& subject, const Match& match, const Reading& reading,
                  bool isQuestion) const;
  /// "Find the ad | and mute it": that part, and not the player
  bool isOfPartHeard(int begin, int end, const Subject& subject, const Reading& reading) const;
  /// "Bob is too loud, | and that's wrong": that, and not the last edit
  bool judgesRemark(int at) const;
  /// "Cut the ad from | the teaser": it is there, and not to be made.
  bool isInOther(int at) const;
  /// "When I upload it, ..."
  bool tellsWhen(int begin, const Match& match) const;
  /// "Remove the first three seconds, there's just noise": they go, and not only the noise in them.
  bool tellsWhy(const Match& match) const;
  /// "Did I cut the ums?", "is Bob too quiet?": what shows whether the edit was done, or is needed.
  static std::optional<Step> lookAt(const Step& edit, bool isComplaint);
  /// "Ums? No."
  static bool isDenied(const Match& match, int begin, int end);
  /// "There's an um there, remove it" isn't about all of them.
  bool namesOne(int begin, int end) const;
  /// "Remove the ums and Bob", "cut the ums, Ann's too": not only the ums of that one.
  bool isOfMore(int begin, const Match& match, const Reading& reading) const;
  /// "Cut it out, Bob" is said to him. In "remove Ann, Bob" both are meant.
  bool isAddress(int begin, int end, const Subject& subject, const Match& match,
                 const Reading& reading) const;
  /// Any word at all could be the object of a verb that stands in another clause, but hardly several that are
  /// said so.
  static bool isGuess(const Match& match);
  /// "It would be wrong to set Ann | and Bob to 0": nothing was asked for Ann, and so nothing is for Bob.
  bool isHalfOfPair(int begin, const Subject& subject) const;
  /// "You're useless"
  bool judgesMe(int begin, int end) const;
  void rememberQuestioned(Questioned questioned);

  const Grammar& grammar_;
  const Moods moods_{grammar_};
  const RequestedCorrections corrections_;
  std::optional<Questioned> questioned_;
};
