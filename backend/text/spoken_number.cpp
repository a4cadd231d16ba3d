/*
 * Writes the number at the start of a phrase in digits. `numberAt` gives the phrase to a
 * `NumberReader`, whose methods share one position and move it past the parts they accept. `read`
 * has to come first; it sets `isOrdinal` and `isYear`, which `inDigits` needs for the ending and
 * the comma. Only then may a unit be passed and the words be counted.
 */
#include "backend/text/spoken_number.h"

#include <QHash>
#include <QLocale>
#include <optional>

#include "backend/text/number_words.h"

namespace {

struct Value {
  int value = 0;
  bool isOrdinal = false;
};

/// What single words are worth.
const QHash<QString, Value>& values() {
  static const QHash<QString, Value> all = [] {
    QHash<QString, Value> known;
    for (const QString& name : numberWords()) known.insert(name, {worthOf(name), false});
    const auto add = [&](const char* names, int first, int step) {
      for (const QString& name : QString::fromLatin1(names).split(u' ')) {
        known.insert(name, {first, true});
        first += step;
      }
    };
    // No "second", which is a time, too.
    add("third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth "
        "fifteenth sixteenth "
        "seventeenth eighteenth nineteenth",
        3, 1);
    known.insert(QStringLiteral("first"), {1, true});
    add("twentieth thirtieth fortieth fiftieth sixtieth seventieth eightieth ninetieth", 20, 10);
    return known;
  }();
  return all;
}

/// Reads the parts of a phrase, where "twenty-five" has two.
class NumberReader {
 public:
  explicit NumberReader(const QStringList& phrase) {
    for (const QString& word : phrase) {
      parts_ += word.toLower().split(u'-');
      ends_ += parts_.size();
    }
  }

  std::optional<int> read() {
    const auto first = belowHundred();
    if (!first || isOrdinal) return first;
    // "nineteen eighty four" is 19 and 84, so 1984. "nineteen five" is no year, as the second
    // number must be at least 10.
    if (*first >= 13 && *first <= 20 && !isDigits_ && parts_.value(at_) != u"and") {
      const auto year = rest(10);
      isYear = year.has_value();
      if (year) return *first * 100 + *year;
    }
    int value = hundreds(*first);
    if (!isOrdinal && value < 1000 && passes("thousand")) {
      value *= 1000;
      // "two thousand and five" adds 5, and "twelve thousand three hundred" adds 300.
      if (const auto below = rest(1, true)) value += *below;
    }
    // Such a value is written without a comma: "2005", but "2,000".
    isYear = value > 2000 && value < 2100;
    return value;
  }

  bool passes(const char* word) {
    if (parts_.value(at_) != QLatin1String(word)) return false;
    at_++;
    return true;
  }

  /// How many words were read. None when one was read in part.
  qsizetype words() const { return ends_.indexOf(at_) + 1; }

  bool isOrdinal = false;
  bool isYear = false;

 private:
  std::optional<int> belowHundred() {
    const QString part = parts_.value(at_);
    const int digits = part.toInt(&isDigits_);
    // Comparing with the number written anew refuses forms like "015" and "+5".
    if (isDigits_ && digits >= 0 && digits < 1000 && QString::number(digits) == part) return at_++, digits;
    isDigits_ = false;
    const auto own = values().constFind(part);
    if (own == values().cend()) return {};
    at_++;
    isOrdinal = own->isOrdinal;
    const Value next = values().value(parts_.value(at_));
    // "twenty five" is 25, while "twenty twelve" stops at 20 and leaves "twelve" unread.
    if (own->isOrdinal || own->value < 20 || next.value < 1 || next.value > 9) return own->value;
    at_++;
    isOrdinal = next.isOrdinal;
    return own->value + next.value;
  }

  int hundreds(int value) {
    if (value < 1 || value > 99 || !passes("hundred")) return value;
    // "one hundred and five thousand" needs 105 here, so "thousand" may follow what is added.
    return value * 100 + rest(1, false, true).value_or(0);
  }

  /// What is added: "and five". Nothing where another number begins: "one hundred and two hundred".
  std::optional<int> rest(int least, bool mayHaveHundreds = false, bool mayBeThousands = false) {
    const qsizetype before = at_;
    passes("and");
    auto value = belowHundred();
    if (value && mayHaveHundreds) value = hundreds(*value);
    const QString next = parts_.value(at_);
    if (value && *value >= least && !isDigits_ && next != u"hundred" &&
        (mayBeThousands || next != u"thousand"))
      return value;
    // Gives back the "and" as well, and forgets what the refused number was, so the value read
    // before stays a plain one.
    at_ = before;
    isOrdinal = isDigits_ = false;
    return {};
  }

  QStringList parts_;
  QList<qsizetype> ends_;  ///< The parts up to the end of each word.
  qsizetype at_ = 0;
  bool isDigits_ = false;
};

QString inDigits(int value, const NumberReader& reader) {
  const QString digits = reader.isYear ? QString::number(value) : QLocale(QLocale::English).toString(value);
  if (!reader.isOrdinal) return digits;
  // 11, 12 and 13 take "th", also in 112, while 21 takes "st".
  const int last = value / 10 % 10 == 1 ? 0 : value % 10;
  return digits + QLatin1String(last == 1 ? "st" : last == 2 ? "nd" : last == 3 ? "rd" : "th");
}

}  // namespace

WrittenNumber numberAt(const QStringList& phrase) {
  // The phrase must have at least one word.
  const WrittenNumber none{phrase.first(), 1};
  if (!NumberReader(phrase.first(1)).read()) return none;
  NumberReader reader(phrase);
  const auto value = reader.read();
  // In "twenty-something" reading stops inside the word, so `words` is 0 and the word stays as it
  // was.
  if (!value || reader.words() == 0) return none;
  const WrittenNumber number{inDigits(*value, reader), reader.words()};
  if (reader.isOrdinal) return *value < 10 ? none : number;
  // Passing the unit moves the position, so `words` now counts it, too. This comes before the
  // check for small values: "five percent" is "5%".
  if (reader.passes("percent")) return {number.text + u'%', reader.words()};
  if (reader.passes("dollars")) return {u'$' + number.text, reader.words()};
  // Below ten only one word was read, and "5" becomes "five".
  return *value < 10 ? WrittenNumber{numberWords()[*value], 1} : number;
}
