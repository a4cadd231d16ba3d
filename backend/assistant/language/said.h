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
  bool isSigned = false;  ///< "+3 dB"
  bool isMoment = false;  ///< "1:30", "second 20"
  bool isChange = false;  ///< "By half a second", "half a second shorter"
  bool isThere = false;   ///< "The three-second pause"
  int begin = 0;          ///< its words
  int end = 0;

  bool is(Unit one) const { return unit == one; }
  bool isVague() const { return unit == Unit::Little || unit == Unit::Lot; }
};

/// What an advertisement is called
inline constexpr std::initializer_list<const char*> kAds = {
    "ad",        "advert",     "sponsor",       "sponsors", "sponsored", "sponsoring",
    "sponsor's", "commercial", "advertisement", "ads",      "promo"};

/// What asks for deep tones
inline constexpr std::initializer_list<const char*> kBass = {"bass",   "low",  "lows",   "sublift", "deep",
                                                             "deeper", "warm", "warmer", "warmth"};

/// How something changes
inline constexpr std::initializer_list<const char*> kWays = {
    "up", "down", "more", "less", "louder", "quieter", "softer", "higher", "lower", "faster", "slower"};

/// What stands behind "the word", and several words that are said just so there, gets quotation marks.
QString withQuotes(const QString& request, const QString& spoken);

/// What a request names: texts, speakers, versions and amounts. Whoever asks for one of them has a use for
/// it, and a request is only done when there is one for all.
class Said {
 public:
  Said(const QString& request, const KnownRecording& recording);
  /// What some of its words say by themselves
  Said with(const Words& words) const { return {request_, words, knownSpeakers_, knownVersions_}; }
  /// "And", "then", a comma: a part may end there.
  bool isJoint(int at) const;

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
  /// Whether it only names what is used, as "Bob by 3 dB" does.
  bool hasOnlyDetails() const;
  /// Whether it names nothing else: "and do the same for Bob, please"
  bool hasOnlySmallWords() const;

  /// The words of the recording that are named, and what shall be there, or the second ones.
  QString text() const { return textAt(0); }
  QString other() const { return textAt(1); }
  /// A new name
  QString title() const { return textAt(texts_[1].end > 0 ? 1 : 0); }
  int ownTexts() const { return (texts_[0].end > 0) + (texts_[1].end > 0); }
  /// "Where Ann says goodbye", "all that Bob says about the shop": what is told of it
  QString described() const;
  bool isQuoted() const;  ///< Just these words, and no description
  /// "Him" where nobody is named
  QStringList speakers() const;
  QStringList versions() const;
  /// The first one of these units. Without units: any.
  std::optional<Amount> amount(std::initializer_list<Amount::Unit> units = {}) const;
  std::optional<Amount> amountOf(Amount::Role role) const;
  bool hasTimes() const {
    return std::ranges::find(amounts_, Amount::Unit::Milliseconds, &Amount::unit) != amounts_.end();
  }
  bool hasMoreAmounts() const { return amounts_.size() > 1; }
  /// All times, or only those that are no lengths
  QList<Amount> times(bool areMoments = false) const;
  /// "From 0:10 to 0:20", "between second 20 and 30"
  std::optional<std::pair<double, double>> range() const;
  /// Whether an amount is by how much something changes: "3 dB more"
  bool isMoved() const;
  /// "The second", "the last two": 0 where none is named
  int place() const {
    if (place_ != 0) use(placeBegin_, placeEnd_);
    return place_;
  }
  int count() const { return count_; }
  bool hasMorePlaces() const { return hasMorePlaces_; }
  /// The one at that place is gone: "delete the first sentence", "the second one, too"
  bool countWithout(int place) {
    const bool isBehind = place > 0 && place_ > place;
    if (isBehind) --place_;
    return isBehind;
  }
  /// In which part it is: "... in Bob's first answer", "the last word of the second sentence"
  std::optional<Said> area() const {
    use(areaBegin_, areaEnd_);
    return areaEnd_ > 0 ? std::optional(with(words_.sliced(areaBegin_ + 1, areaEnd_ - areaBegin_ - 1)))
                        : std::nullopt;
  }
  /// Whether it is beside that part: 1 after it, -1 before
  int areaSide() const { return areaSide_; }
  /// "Bob's tip" isn't all that he says.
  bool namesHisThing() const;
  /// Also by what was said before: "the second answer", "no, the first one"
  bool isOf(std::initializer_list<const char*> words) const {
    return has(words) ||
           (before_ && !has({"sentence", "line", "answer", "question", "word"}) && before_->isOf(words));
  }
  /// Fillers that are named one by one
  QStringList fillers() const;

  /// Whether one of these words is said. Whoever asks has understood it.
  bool has(std::initializer_list<const char*> words) const;
  /// "Only", "not", "back": what would make another request of it, and nobody asked for. Where nothing need
  /// be named, any thing does.
  QStringList leftOver(bool withThings = false) const;
  /// Whether all that was named had its use
  bool isUsed(bool areNumbersTold = false) const;

 private:
  Said(const QString& request, const Words& words, const Names& speakers, const Names& versions);
  QString textAt(int which) const;
  QString wordsIn(const Sign& text) const;
  void findAmounts();
  void findArea();
  void findPlace();
  void use(int begin, int end) const { std::fill(used_.begin() + begin, used_.begin() + end, true); }

  QString request_;
  Words words_;
  Names knownSpeakers_, knownVersions_;
  QList<Sign> places_;
  QStringList signs_;  ///< their texts
  QList<Sign> speakers_, versions_;
  QList<Amount> amounts_;
  int place_ = 0, count_ = 1, placeBegin_ = 0, placeEnd_ = 0;
  int areaBegin_ = 0, areaEnd_ = 0, areaSide_ = 0;
  bool hasMorePlaces_ = false;  ///< "The second and the third"
  bool isInText(int at) const {
    return std::ranges::any_of(texts_, [&](const Sign& text) { return text.begin <= at && at < text.end; });
  }
  Sign texts_[2];                           ///< `text` and `other`
  bool areTextsSure_ = true;                ///< that they are these
  mutable std::vector<bool> used_, heard_;  ///< by word: what was named, and what was asked for by `has`
  std::shared_ptr<const Said> before_;
};
