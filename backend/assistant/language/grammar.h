#pragma once

#include <QHash>
#include <QSet>
#include <array>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "backend/assistant/language/request.h"
#include "backend/assistant/language/words.h"

/// What some words of a request stand for.
struct Value {
  double number = 0;
  QString text = {};  ///< as it was written, the unit of the number, or the word of the pattern that was said
  bool isQuoted = false;
  QList<Thing> things = {};

  Thing thing() const { return things.value(0); }
  bool operator==(const Value&) const = default;
};

/// The slots of a pattern, filled.
class Fit {
 public:
  bool has(const char* slot) const { return find(slot) != nullptr; }
  /// An empty value where the slot isn't filled.
  const Value& operator[](const char* slot) const;
  double number(const char* slot, double otherwise) const {
    return has(slot) ? (*this)[slot].number : otherwise;
  }
  QString text(const char* slot) const { return (*this)[slot].text; }
  Thing thing(const char* slot) const { return (*this)[slot].thing(); }
  /// With this slot filled anew
  Fit with(const QString& slot, const Value& value) const;
  bool operator==(const Fit& other) const;

 private:
  struct Bound {
    QString slot;
    Value value;
    std::shared_ptr<const Bound> others;
  };
  const Value* find(const char* slot) const;

  std::shared_ptr<const Bound> bound_;
};

/// A wording, in words that stand for all that mean the same (`meanings.cpp`).
///   remove|trim [{nth}] pauses    either, maybe, and a slot
///   {length:time}                 a slot of another name than its kind
///   {side:before|after}           a slot for the word that was said
///   <raise {who} [{decibels}]>    in any order, also with words between them that only join ("of", "by")
///   <~ howlong [everything]>      and with any others that neither mean nor limit a request: for what
///   changes nothing
/// Kinds of slots are numbers (number, nth, colon), `who` and `version` for those that there are, texts
/// (`said`, `written`, `name`, `why`, `quote`, `topic`, `rest`), and the tables in `parts.cpp` and
/// `quantities.cpp`.
template <class Result>
struct Rule {
  std::string pattern;
  std::function<Result> read;
  int cost = 0;  ///< Of several readings the cheapest holds. Each word that isn't known costs, too.
};
/// A rule for a part of a request. It reads nothing where the slots don't fit together.
using PartRule = Rule<std::optional<Value>(const Fit&)>;
using PartRules = std::vector<PartRule>;

/// A pattern, ready to be matched.
struct Pattern {
  enum class Kind { Word, Choice, Slot, Sequence, Either, AnyOrder };
  Kind kind = Kind::Sequence;
  QString text;  ///< the word, or the slot's kind
  size_t key;    ///< its hash
  QString slot;
  bool isOptional = false;
  bool isRare = false;   ///< a slot that most words can't fill
  bool isLoose = false;  ///< with a tilde
  std::vector<Pattern> parts;

  explicit Pattern(Kind kind = Kind::Sequence, const QString& text = {})
      : kind(kind), text(text), key(qHash(text)) {}
  static Pattern of(const std::string& pattern);
};

/// Holds the words of one request against patterns.
class Reader {
 public:
  Reader(const QString& request, const KnownRecording& recording);

  struct Found {
    int end;
    int cost;
    Fit fit;
  };
  /// All ways in which the pattern explains words from this one on.
  std::vector<Found> match(const Pattern& pattern, int at);
  /// Whether all words that the pattern needs stand somewhere from this one on
  bool mayMatch(const Pattern& pattern, int at) const;

  int size() const { return int(words_.size()); }
  const Words& words() const { return words_; }
  /// All that is meant from this word on
  QSet<QString> meanings(int from) const;
  /// Whether this word has the meaning.
  bool means(int at, const char* meaning) const;
  /// The speakers and the versions that are named from one word to another
  QStringList speakersIn(int begin, int end) const { return named("who", begin, end); }
  QStringList versionsIn(int begin, int end) const { return named("version", begin, end); }
  /// What may be told beside a request
  enum class Telling {
    Plain,      ///< It neither asks for anything nor limits a request.
    Statement,  ///< Behind what it is about: names and numbers may come, too, but nothing else that is meant.
    Any         ///< A whole sentence, whatever it tells
  };
  int endOfRemark(int at, Telling telling = Telling::Plain) const;
  /// "Can you": nobody writes a comma before it.
  bool asksFrom(int at) const;
  /// Whether speakers or things are told of that requests are about.
  bool tellsOfThings(int begin, int end) const {
    return std::find(isThing_.begin() + begin, isThing_.begin() + end, true) != isThing_.begin() + end;
  }
  /// Past courtesies and the like, which ask for nothing
  int pastCourtesies(int at) const;
  QString textOf(int begin, int end) const;

 private:
  static constexpr int kMostEffort = 300'000;
  struct Meaning {
    QString name;
    int end;
    size_t key = qHash(name);
  };
  struct Part {
    int end;
    int cost;
    Value value;
    size_t order = 0;  ///< Of those that cost the same, the first holds.
  };
  using Parts = std::vector<Part>;
  using Starts = std::vector<std::pair<int, int>>;

  void joinParticle(int at);
  std::vector<Found> matchOne(const Pattern& pattern, const Found& from);
  std::vector<Found> matchAll(const std::vector<Pattern>& parts, const Found& from);
  /// Those of the parts that aren't `used`: each once, or not at all where it is optional
  void matchAnyOrder(const Pattern& pattern, unsigned used, const Found& from, std::vector<Found>& found);
  /// Whether the word neither asks for anything nor limits a request
  bool isIdle(int at) const;
  bool isThing(int at) const;
  /// What this slot may hold from this word on.
  const Parts& partsAt(const Pattern& slot, int at);
  void findNames(const QString& kind, const QStringList& names);
  QStringList named(const char* kind, int begin, int end) const;
  bool isFound(const char* kind, int at) const {
    return !found_.at(QString::fromLatin1(kind))[size_t(at)].empty();
  }
  bool isSomething(int begin, int end) const;
  Parts textsAt(const QString& kind, int at) const;
  bool endsName(int at) const;
  /// Where a pattern may go on: there, or past words that tell nothing, with what that costs
  const Starts& startsAt(int at) const;

  const QString request_;
  const Words words_;
  std::vector<std::vector<Meaning>> meanings_;  ///< by word
  /// Where each meaning stands last, or another one with the same remainder: most patterns can't match.
  std::array<int, 1024> latest_;
  std::vector<bool> isIdle_, isThing_;                    ///< by word
  std::map<QString, std::vector<Parts>> found_;           ///< names, numbers and quotes, by kind and word
  mutable std::vector<Starts> starts_;                    ///< by word; empty until it is asked for
  std::vector<std::unordered_map<size_t, Parts>> parts_;  ///< by word and kind of slot
  int effort_ = 0;
};

/// The rules for one kind of slots, by its name
using PartTables = QHash<QString, PartRules>;
const PartTables& partTables();
PartTables quantityTables();
