#pragma once

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/request.h"

/// "3 dB", "to half a second", "a bit"
struct Amount {
  enum class Unit { None, Decibels, Percent, Times, Milliseconds, Half, Little, Lot };
  enum class Role { Any, To, Over };  ///< "To 3 dB", "over 2 seconds"

  double number = 0;
  Unit unit = Unit::None;
  Role role = Role::Any;
  bool isSigned = false;    ///< "+3 dB"
  bool isMoment = false;    ///< "1:30"
  bool isChange = false;    ///< "By half a second", "half a second shorter"
  bool isThere = false;     ///< "The three-second pause"
  bool isOfThings = false;  ///< "Half of the pauses" tells which, and not how much.
  int begin = 0;            ///< its words
  int end = 0;

  bool is(Unit one) const { return unit == one; }
  bool isTime() const { return unit == Unit::Milliseconds; }
  bool isVague() const { return unit == Unit::Little || unit == Unit::Lot; }
};

inline constexpr std::string_view kAds =
    "ad advert sponsor sponsors sponsored sponsoring sponsor's commercial advertisement ads promo";
inline constexpr std::string_view kWays =
    "up down more less louder quieter softer higher lower faster slower";

/// "Cut the dog ate it" gets quotation marks where that is said just so.
QString withQuotes(const QString& request, const QString& spoken);

/// What a request names: texts, speakers, versions and amounts. Whoever asks for one of them has a use for
/// it, and a request is only done when there is one for all.
class Said {
 public:
  Said(const QString& request, const KnownRecording& recording);
  /// What some of its words say by themselves
  Said with(const Words& words) const { return {request_, words, knownSpeakers_, knownVersions_}; }
  /// "The bit where Nora's phone rings" as "the bit where “…”": what tells of a part is one text
  Said withDescription() const;
  /// "And", "then", a comma: a part may end there.
  bool isJoint(int at) const {
    return !isAt(at - 2, "between") && (words_[at].isBreak() || isAt(at, "and then also but plus because"));
  }
  bool hasJoint() const {
    for (int at = 0; at + 1 < words_.size(); ++at)  // A full stop is none.
      if (isJoint(at)) return true;
    return false;
  }

  const QString& request() const { return request_; }
  const Words& words() const { return words_; }
  const QStringList& signs() const { return signs_; }
  /// Looks at it as at another wish, with the texts that it names then. Whether an example asks for the same.
  bool readAs(int wish);
  /// What isn't said now is as it was said before: "and Bob too".
  void goOnFrom(const Said& before) {
    const auto said = std::make_shared<Said>(before);
    said->used_.assign(said->used_.size(), false);
    if (said->before_) said->goOnFrom(*said->before_);
    before_ = said;
  }
  /// Whether it names nothing else: "and do the same for Bob, please"
  bool hasOnlySmallWords() const;

  /// The words of the recording that are named, and what shall be there, or the second ones.
  QString text() const { return textAt(0); }
  QString other() const { return typed_.isEmpty() ? textAt(1) : typed_; }
  /// A new name
  QString title() const { return typed_.isEmpty() ? textAt(texts_[1].end > 0 ? 1 : 0) : typed_; }
  /// Says what it lacked: what shall be there, or a new name.
  void complete(const QString& typed) { typed_ = typed; }
  int ownTexts() const { return (texts_[0].end > 0) + (texts_[1].end > 0); }
  bool isQuoted() const;  ///< Just these words, and no description
  /// "The question about bread" is one.
  bool isTextOf(const char* part) const;
  /// "Ad", "phone number": what a passage is called by what it is. Empty where none is
  QString passage() const;
  /// "Him" where nobody is named
  QStringList speakers() const;
  /// Whom something is done to. "Everyone but Ann": to all others
  QStringList whom() const;
  QStringList versions() const;
  /// The first one of these units. Without units: any.
  std::optional<Amount> amount(std::initializer_list<Amount::Unit> units = {}) const;
  std::optional<Amount> amountOf(Amount::Role role) const;
  bool hasTimes() const { return std::ranges::any_of(amounts_, &Amount::isTime); }
  bool hasMoreAmounts() const { return amounts_.size() > 1; }
  /// All times, or only those that are no lengths
  QList<Amount> times(bool areMoments = false) const;
  /// "From 0:10 to 0:20"
  std::optional<std::pair<double, double>> range() const;
  /// Whether an amount is by how much something changes: "3 dB more"
  bool isMoved() const { return has(kWays) || (before_ && before_->isMoved()); }
  /// "The second", "the last two": 0 where none is named
  int place() const {
    if (place_ == 0 || isInText(placeAt_.begin)) return 0;  // "Instead of 13th"
    use(placeAt_);
    return place_;
  }
  int count() const { return count_; }
  /// The one at that place is gone: "delete the first sentence", "the second one, too"
  bool countWithout(int place) {
    const bool isBehind = place > 0 && place_ > place;
    if (isBehind) --place_;
    return isBehind;
  }
  /// "The first and the last sentence" as "the first sentence" and "the last sentence"
  QList<Said> eachPlace() const;
  /// In which part it is, or next to which: "... in Bob's first answer", "... before 0:30"
  std::optional<Said> limit() const;
  /// Whether nobody has a use for that
  bool hasOpenLimit() const;
  /// "Remove the ums and mute Bob, but only in the first minute"
  bool limitsAll() const { return limit_.end > 0 && isAt(limit_.begin, "but") && hasJoint(); }
  /// What is asked for, wherever that is, and whoever is left out
  Said withoutLimit() const;
  /// Whether it is beside that part: 1 after it, -1 before
  int side() const { return side_ == 0 && before_ ? before_->side() : side_; }
  /// "Bob's tip" isn't all that he says.
  bool namesHisThing() const;
  /// Also by what was said before: "the second answer", "no, the first one"
  bool isOf(std::string_view words) const {
    return has(words) || (before_ && !has("sentence line answer question word") && before_->isOf(words));
  }
  /// Fillers that are named one by one
  QStringList fillers() const;

  /// Whether one of these words is said. Whoever asks has understood it.
  bool has(std::string_view words) const;
  /// The same for those that only look
  bool names(std::string_view words) const;
  /// Above 0 where there shall be more of something, as "louder" and "longer" say; 0: it doesn't say so.
  int way() const;
  /// "Only", "not", "back": what would make another request of it, and nobody asked for. Where nothing need
  /// be named, any thing does.
  QStringList leftOver(bool withThings = false) const;
  /// "A dog barks at 0:30, cut it": whether the time only tells where something is that nobody can find
  bool hasThingAtTime() const;
  /// Whether all that was named had its use
  bool isUsed(bool areNumbersTold = false) const;

 private:
  Said(const QString& request, const Words& words, const Names& speakers, const Names& versions);
  bool isAt(int at, std::string_view words) const {
    return at >= 0 && at < words_.size() && isAny(words_[at], words);
  }
  QString textAt(int which) const;
  /// Who is left out: "everyone except Ann", "... but leave Bob alone"
  void findExcepted();
  /// Whether a number without a unit tells how much something changes: "up 3", "Bob to -2"
  bool isOfChange(int begin, int end) const;
  void findAmounts();
  /// Where that ends which tells of a part: "the bit where Nora's phone rings". `at`: nothing does
  int descriptionEnd(int at) const;
  /// Where the name of a part ends that begins there: "the last minute", "Bob's second answer"
  int partEnd(int at, int side) const;
  void findLimit();
  /// "The third", "sentence 3"
  void findPlace();
  void use(const auto& words) const {
    std::fill(used_.begin() + words.begin, used_.begin() + words.end, true);
  }
  bool isInText(int at) const { return texts_[0].has(at) || texts_[1].has(at); }

  QString request_;
  Words words_;
  Names knownSpeakers_, knownVersions_;
  QList<Sign> places_;
  QStringList signs_;  ///< their texts
  QList<Sign> speakers_, versions_;
  QList<Amount> amounts_;
  int place_ = 0, count_ = 1, side_ = 0;
  Sign placeAt_, limit_, except_;  ///< "The last two", "only in the ad", "but leave Bob alone"
  int limitAt_ = 0;                ///< What is behind that names the limit.
  bool isLimitExcept_ = false;     ///< "... but not in the ad"
  QStringList excepted_;
  Sign texts_[2];  ///< `text` and `other`
  QString typed_;
  bool areTextsSure_ = true;                ///< that they are these
  mutable std::vector<bool> used_, heard_;  ///< by word: what was named, and what was asked for by `has`
  std::shared_ptr<const Said> before_;
};
