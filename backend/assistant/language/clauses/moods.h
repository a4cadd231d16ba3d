#pragma once

#include "backend/assistant/language/clauses/clause.h"

/// Something that is only said beside a request.
struct Remark {
  std::optional<Clause::Named> part;  ///< a part of the recording that it speaks of
  bool isOfPause;                     ///< That part is the pause there.
  bool isPlain;                       ///< Its words can't be meant otherwise.
};

/// Tells what is asked for from what is only said: the one place that decides it for a whole clause. What
/// shall stay as it is reads limitIn().
class Moods {
 public:
  /// It must outlive this.
  explicit Moods(const Grammar& grammar) : grammar_(grammar) {}

  /// Whether the words want to know something. "Can you ...?" is a request.
  bool isQuestion(int begin, int end) const;
  /// "Can I cut the ums", "can one cut them", "is it possible to cut them": nobody asks for it yet.
  bool asksIfPossible(int begin, int end) const;
  /// "I thought | his name was Rob": nobody says that it is so. These words hold it, or what they stand
  /// behind.
  bool isAssumed(int begin, int end) const;
  /// "I might cut it", "it would be silly to cut it", "sorry for cutting it", "does it also cut the pause?":
  /// what the words before a verb leave of the order that it seems to be.
  bool isOnlySpokenOf(int verb) const;
  /// "Next time | cut the ad", "for the next episode, | cut it"
  bool isForAnotherTime(int verb) const;
  /// "“Bread” is shorter than “cake”": how two texts go together, and not which one is right
  bool comparesTexts(int begin, int end) const;
  /// "Bob is louder, | isn't he?": it makes a question of what stands before.
  bool isTag(int at) const;
  /// "It's only a technical mishap": what something is, and nothing that shall be done
  bool isDescribed(int begin, int end) const;
  /// "Did I ...?", "is it ...?", but not "should I ...?"
  bool asksWhetherSo(int begin, int end) const;
  /// "Kids will listen to this", "they never paid us": nothing that restricts a request or asks for something
  /// else.
  std::optional<Remark> remarkIn(int begin, int end, bool isBehindEdit, bool isBehindMove = false) const;
  /// Where the request itself begins: "The next step is to | remove the ums".
  int behindFrame(int begin, int end) const;
  /// Where a complaint of others begins: "My wife says | Bob is too loud"
  int behindReport(int begin, int end) const;
  /// "I'd still like the code in there", where something else is cut
  bool isWanted(int begin, int end) const;
  /// "Grace wants that sentence gone, | I don't", "cut the ad, | though I still need the code"
  bool disagrees(int begin, int end) const;
  /// Where it begins what others want to have away: "My boss wants | the last sentence gone"
  int behindWish(int begin, int end) const;
  /// "I have to leave in ten minutes": nothing is to be left out.
  bool isLeaving(int begin, int end) const;
  /// "What's the word count, | prof wants it on the cover": no request goes on there.
  bool holdsRemark(int begin, int end) const;
  /// "Bob is really quiet | could you turn him up": a request begins, without a mark before it.
  bool asksForMore(int at) const;
  /// "The hum drives me mad, | but it's part of the room": who says so may want it left.
  bool excusesAt(int at) const;
  /// "It was | just the camera guy": it restricts nothing.
  bool isRoleTold(int at, int end) const;
  /// "Even out the speakers", "normalise to -16"
  bool isOrder(int at) const;
  /// "My eyes are not good", "i dont remember a third person": beside a request that changes nothing it
  /// needn't be understood.
  bool isTalk(int begin, int end) const;
  /// Talk that restricts nothing, so that an edit may stand beside it: "I like hearing people breathe". Only
  /// what is spared already may be nice.
  bool isStory(int begin, int end, bool isSpared) const;
  /// "Bob's answer works | without it": it tells what something does, and wants nothing away.
  bool isWithoutIt(int at, int end) const;
  /// "What year was it? | I need it for the caption": the answer, and no file
  bool needsAnswer(int begin, int end) const;
  /// "Hang on, | back in a minute", "back in the day we used tape"
  bool isAway(int begin, int end) const;
  /// "Back in the day", "back in a minute", "the noise can come back a little", "I'd rather hear more of it":
  /// such words sound like the player, and move nothing there.
  bool isNoMove(int begin, int end) const;
  /// What somebody or something else does or is
  bool isOfOthers(int begin) const;
  /// A speaker, or something that can be edited
  bool namesThing(int begin, int end) const;
  /// "People should laugh", "I want to read along": what it is good for, not what is to be done.
  bool isPurpose(int begin, int end) const;

 private:
  bool isAsked(int end) const;
  /// "Must the ad go?", "could Bob be too quiet?": is it so? Who wishes for it says "could Bob be louder?".
  bool asksIfSo(int begin, int end) const;
  /// "Ann louder?", "a pause after “winter”?", "even them out?": a wish with no more words than it needs
  bool wantsBriefly(int begin, int end) const;
  /// "We lost the sponsor | remove the ad", dictated
  bool isOrderBehindStory(int at) const;
  /// "What comes before it can go"
  bool ordersWhatIsThere(int begin, int end) const;
  /// "Have the episode open with Bob", "have Bob talk slower", but not "have the ums been removed"
  bool isArranged(int begin, int end) const;
  /// "Where people repeat a word | clean that up"
  bool ordersThere(int begin, int end) const;
  /// "When Bob says 2019 it should be 2018"
  bool tellsWhereSaid(int begin, int end) const;
  /// "How many seconds | can we save?", but not "how long is it | can you cut it"
  bool isAskedThere(int verb) const;
  /// "My listeners are old, | but not that old", "I've had coffee | and talk too fast"
  bool isAfterthought(int at, int end) const;

  const Grammar& grammar_;
};
