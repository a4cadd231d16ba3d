#pragma once

#include <deque>
#include <map>

#include "backend/assistant/language/grammar/grammar.h"

/// What a slot of a pattern has taken.
struct Slot {
  enum class Unit { None, Decibels, Percent, Time };

  int meaning = -1;
  double number = 0;
  QString text = {};
  Target target = {};
  QStringList words = {};     ///< which filler words, or where a word is said again
  double longerThan = 0;      ///< "Them": pauses that are longer, as the clause before told
  QString owner = {};         ///< "Bob's breaths in the ad": of that place, only where he speaks
  bool isKnown = false;       ///< a speaker or composition that is there
  int begin = 0;              ///< Where its words stand in the request,
  int end = 0;                ///< and where they end.
  bool isMixed = false;       ///< It came again with another meaning: "the ums and the swearing"
  bool isLead = false;        ///< what a correction tells first
  bool isNew = false;         ///< a text that isn't said yet
  bool isPossessive = false;  ///< "Bob's"
  bool isStep = false;        ///< "Bob +3 dB" is more than now, "Bob to +3 dB" isn't.
  bool isGoal = false;        ///< "Up to 3", and not "up by 3"
  bool isDifference = false;  ///< "By 3 dB": which way stands elsewhere.
  bool isHalf = false;        ///< "To half", and not "to 0.5"
  Unit unit = Unit::None;
  bool isPlain = false;        ///< "The pauses are 2 seconds", and not "at most 2 seconds"
  bool isBare = false;         ///< "Bob -3 dB" may be either.
  bool isNamedBefore = false;  ///< "Them": the clause before tells what that is.
  bool isComplaint = false;    ///< A pause that is told to be too long: "Bob waits forever"
};

inline Slot textSlot(const QString& text, bool isQuoted) {
  return {.text = text, .target = {.kind = Target::Kind::Text, .text = text, .isQuoted = isQuoted}};
}

/// The words of a clause, spread over a pattern.
struct Match {
  int cost = 0;
  const Subject* subject = nullptr;  ///< what the clause before was about
  int verb = -1;
  bool hasOwnVerb = true;
  bool hasSelection = false;
  bool isFirst = false;       ///< No clause before had a verb.
  bool states = false;        ///< "The music is off": an "is" was skipped.
  bool isWished = false;      ///< "I want it at the end"
  bool isContrasted = false;  ///< "..., but ..."
  bool isOnly = false;        ///< "..., nothing else"
  bool closesAll = false;     ///< Nothing else is said behind it.
  int verbAt = -1;            ///< Where its own verb stands in the request.
  bool isOfOther = false;     ///< "Have her start with ...": somebody else shall do it.
  Hearer hearer = Hearer::Unknown;
  const Words* words = nullptr;  ///< of the request
  QStringList speakers;          ///< those who are there
  std::map<QByteArray, Slot> slots;
  std::vector<std::pair<int, int>> texts;  ///< Where the request names what is said.

  const Slot* slot(const char* name) const {
    const auto found = slots.find(name);
    return found == slots.end() ? nullptr : &found->second;
  }
  bool has(const char* name) const { return slots.contains(name); }
  std::optional<double> number(const char* name) const {
    const Slot* const found = slot(name);
    return found ? std::optional(found->number) : std::nullopt;
  }
  QString text(const char* name) const {
    const Slot* const found = slot(name);
    return found ? found->text : QString();
  }
  std::optional<Target> target(const char* name) const {
    const Slot* const found = slot(name);
    return found ? std::optional(found->target) : std::nullopt;
  }
};

/// A wording: its parts in any order, with nothing left over but words that don't matter.
///
///   "remove filler+"          meanings of the lexicon; "+" may come again, "*" also be missing
///   "set? master to:Decibels" "?" may be missing; a slot may have its own word before it
///   "on|off"                  either; the slot's text is its name
///   ">Speaker says"           in this order only
///
/// "Pause" is one pause: after or before a place, between two, or at an end. Its text is empty where only the
/// place is named, and its number is the length that it has: "the 2 second gap after Lisbon".
///
/// Slots: Target, Part (a target that is no free text), Between ("between ... and ..."), Beyond ("after
/// 1:00", "until “winter”"), Text (what is said), NewText (what shall be), Name (a new one), Speaker,
/// Composition, Duration, Clock, Percent, Decibels, Lufs, Factor, Number, Few (up to four words), Anything;
/// Lead (what a correction tells first: "he lives in Porto"); Where (what the edit is limited to: "under
/// “patience”", "while Bob talks", "just there"); and of pauses, Longer (which ones, by their length: "over 2
/// seconds", "but none under a second") and Shortened (their new length: "to half a second", "1 s max").
/// `Match` knows each part by its text, without its mark.
class Pattern {
 public:
  Pattern(const char* text);

 private:
  friend class Clause;
  enum class Kind {
    Meaning,
    Target,
    Part,
    Between,
    Beyond,
    Text,
    NewText,
    Name,
    Speaker,
    Composition,
    Duration,
    Clock,
    Percent,
    Decibels,
    Lufs,
    Factor,
    Number,
    Few,
    Anything,
    Lead,
    Longer,
    Shortened,
    Pause,
    Where
  };
  struct Choice {
    int before = -1;  ///< the meaning that introduces it
    Kind kind = Kind::Meaning;
    int meaning = -1;
    int introduced = -1;  ///< the same without that word
    bool operator==(const Choice&) const = default;
  };
  struct Part {
    QByteArray name;
    std::vector<int> choices;  ///< places in `choices()`
    std::vector<int> needed;   ///< for each choice, the meaning without which it can't be there, or -1
    bool isOptional = false;
    bool repeats = false;
  };
  /// Each kind of choice once, so that what it finds in a clause is known to all patterns.
  static std::vector<Choice>& choices();
  static int choiceOf(const QByteArray& text);

  std::vector<Part> parts_;
  std::vector<int> musts_;  ///< meanings without which it can't fit
  bool isOrdered_ = false;
  bool changesText_ = false;  ///< How that is to be heard or written may be told anywhere.
};

/// Some words of a request, held against patterns.
class Clause {
 public:
  /// Both must outlive it.
  Clause(const Grammar& grammar, int begin, int end, const Subject& subject);

  /// The cheapest way to spread the words over the pattern.
  std::optional<Match> match(const Pattern& pattern) {
    return hasMusts(pattern) ? search(pattern) : std::nullopt;  // Most patterns ask for other words.
  }
  struct Named {
    int begin;
    int end;
    Target target;
  };
  /// "The last ten seconds are garbage", "somebody coughs between 0:10 and 0:12"
  std::optional<Named> partIn();
  /// "In the first minute", "where Bob speaks", "after the ad": what something is limited to there. Words
  /// that may be said somewhere are none.
  std::optional<Named> limitAt(int at);
  /// "There are two empty seconds before I say “welcome”": the one pause that is spoken of
  std::optional<Named> pauseIn();
  /// How many parts of the pattern are there, of how many that it needs.
  std::pair<int, int> nearness(const Pattern& pattern) const;
  bool has(int meaning) const { return present_[size_t(meaning)] != 0; }

 private:
  struct Candidate {
    int end;
    int cost;
    Slot slot;
  };
  using Candidates = std::vector<Candidate>;
  /// The cheapest way to go on from some word.
  struct State {
    unsigned search = 0;  ///< which one wrote it
    int cost = -1;
    short next = 0;
    short part = -1;  ///< -1: the words are skipped
    const Candidate* taken = nullptr;
  };
  class Search;

  // A text without quotation marks may mean anything: what explains more of the words costs less.
  static constexpr int kFreeText = 6, kFreeWord = 1, kLongestText = 25;
  static constexpr int kFilling = 2;         ///< for a word that a pattern does not name
  static constexpr int kBeyondBoundary = 6;  ///< for a free text that goes on there

  /// "Remove the ums, the noise is ok": it tells something, and has no part in the request before.
  bool states() const;
  bool hasMusts(const Pattern& pattern) const {
    return std::ranges::all_of(pattern.musts_, [&](int must) { return has(must); });
  }
  std::optional<Match> search(const Pattern& pattern);
  bool mayHave(const Pattern::Part& part) const;
  bool mayHave(int needed) const { return needed < 0 || has(needed); }
  const Candidates& candidates(int choice, int at);
  Candidates find(const Pattern::Choice& choice, int at);
  bool isAboutOne() const;
  void addLeads(Candidates& found, int at) const;
  void addLonger(Candidates& found, int at) const;
  void addShortened(Candidates& found, int at) const;
  // One pause, in pauses.cpp
  struct PauseName {
    int end = 0;
    double length = 0;      ///< in ms, as far as it is told
    bool isThat = false;    ///< "the gap", and not "a gap"
    bool isMore = false;    ///< "2 more seconds of silence"
    bool isLonger = false;  ///< "a longer gap": than the one that is there
    bool isLong = false;    ///< "Bob waits forever": that is why it is named.
  };
  int lingeringAt(int at, bool* isLong) const;
  std::optional<PauseName> pauseNameAt(int at) const;
  const Candidates& pausePlacesAt(int at);
  Candidates findPausePlaces(int at);
  void addPauses(Candidates& found, int at);
  // A part, or all that one speaker says, in local_edits.cpp
  void addWheres(Candidates& found, int at);
  void addWheresOfParts(Candidates& found, int at);
  void addWheresOfSpeakers(Candidates& found, int at, int begin) const;
  bool doesSomethingThere(int verb) const;
  /// "The ums, uhs and you knows"
  void addFillers(Candidates& found, int at) const;
  /// "He says and and, take one out"
  void addOneRepeat(Candidates& found, int at) const;
  const Candidates& texts(int at) const;
  void addTexts(Candidates& found, int at) const;
  int pronounAt(int at) const;
  void addAnyTexts(Candidates& found, int at) const;
  void addTextsWhenSaid(Candidates& found, int at) const;
  void addWithChoice(Candidates& found, size_t known) const;
  void addWithSpared(Candidates& found) const;
  void addWithPlace(Candidates& found, size_t known) const;
  void addAtEnd(Candidates& found, Candidate text) const;
  /// Those that one speaker says; all, without a name.
  void addTextsOf(const QString& speaker, Candidates& found, int at) const;
  bool isOfRequests(int at) const;
  void addPlainTexts(Candidates& found, int at) const;
  bool changesNext(int joint) const;
  void addNewTexts(Candidates& found, int at) const;
  void addNames(Candidates& found, int at, int longest) const;
  /// Those who are there only, which is soon known
  void addKnownSpeakers(Candidates& found, int at) const;
  void addSpeakers(Candidates& found, int at) const;
  const Candidates& targets(int at) const;
  Candidates findTargets(int at) const;
  /// "The first and the last sentence", "my question and his answer"
  void addSeveral(Candidates& found) const;
  // Parts of what is said by their descriptions, in passages.cpp
  struct Passage;
  std::optional<Quantity> countAt(int at) const;
  void choose(Passage& passage) const;
  std::vector<Passage> passagesBegunAt(int at) const;
  const Candidates& passages(int at) const;
  Candidates findPassages(int at) const;
  bool isOneOfSentences(int at) const;
  bool meansNamed(int at) const;
  void addNoun(const Passage& begun, Candidates& found) const;
  void addTails(const Passage& named, Candidates& found) const;
  void addAllOfSpeaker(Candidates& found, int at) const;
  void addNamedAgain(Candidates& found) const;
  void addPunctuated(Candidates& found, int at) const;
  void addTopics(Passage passage, int at, Candidates& found) const;
  void addNumberedSentences(Candidates& found, int at) const;
  void addCountedWords(Candidates& found, int at) const;
  void addSentencesByNumber(Candidates& found, int at) const;
  void addTimes(Candidates& found, int at) const;
  void addStretches(Candidates& found, int at) const;
  void addLengthsBeside(Candidates& found, int at) const;
  void addBeyond(Candidates& found, int at) const;
  /// An end of a stretch: words, a moment, the start or end of everything.
  Candidates edges(int at, bool isIntroduced) const;
  /// Words, a part that is told, or where somebody begins to speak
  void addPlaces(Candidates& found, int at) const;
  void addPlacesOfSpeakers(Candidates& found, int at) const;
  /// "Until | Ann asks about the tip": the sentence in which she does
  void addDoings(Candidates& found, int at) const;
  void addWhatSomebodyDoes(Candidates& found, int at) const;
  /// "While | the microphone slips": the sentence in which it does
  void addHappenings(Candidates& found, int at) const;
  /// Whether the turn before named a part, and nothing is selected now.
  bool hasNamed() const;
  bool isPossessed(int at, const Lexicon::Found& phrase) const;
  bool isSelectionKept(int at, const Lexicon::Found& phrase) const;
  QString sayerIn(int begin, int end) const;
  bool isStepAt(int at) const;
  int selectionCost(int at, int meaning, int length) const;
  int skip(int at, SmallWords words) const;
  /// "My guest Bob" is Bob.
  int skipTitle(int at) const;

  int length(int at, int meaning) const { return grammar_.length(at, meaning); }
  QString textOf(int from, int to) const { return grammar_.textOf(from, to); }

  const Grammar& grammar_;
  const Words& words_;
  const int begin_;
  const int end_;
  const Subject& subject_;

  std::vector<char> present_;                             ///< By meaning; the last for any number.
  std::vector<std::vector<const Candidates*>> known_;     ///< By choice and place.
  std::deque<Candidates> found_;                          ///< What they point at.
  mutable std::vector<std::optional<Candidates>> texts_;  ///< Free texts, by place: many choices have some.
  mutable std::vector<std::optional<Candidates>> passages_;  ///< By place.
  mutable std::vector<std::optional<Candidates>> targets_;   ///< By place.
  std::vector<std::optional<Candidates>> pausePlaces_;       ///< By place.
};
