/*
 * Finds which words of the recorded speech a request wants to read differently, and what they
 * should read. correctionIn() sets up a Corrected, whose find() tries four readings in turn: an
 * order with old and new text, "this, not that", two names, and the new text alone. The first that
 * finds something wins. Numbers, days and times are read by valueAt() in request and speech alike,
 * and placeOf() weighs which spoken value is meant. Other words are compared by spelling with
 * likeness(). The last part of a result is its cost, which is higher the less certain the reading
 * is.
 */
#include "backend/assistant/language/corrections.h"

#include <QMap>
#include <cmath>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/learned.h"

namespace {

// Apostrophes go, because the speech is searched for words without them.
QString bareKey(const Word& word) { return QString(word.key).remove(u'\''); }

/// Something that there may be another one of
struct Value {
  // Begin and end are places in the list of words, with end one past the last. The number depends
  // on the kind: an hour with its fraction for Clock, 0 for Monday up to 6 for Sunday for Weekday.
  enum class Kind { Number, Day, Clock, Weekday, Times } kind = Kind::Number;
  int begin = 0, end = 0;
  double number = 0;
};

// Gives 0 for a word that is no ordinal, because indexOf() then gives -1.
double dayOf(const QString& word) {
  static const QStringList days =
      QStringLiteral(
          "first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth "
          "fourteenth fifteenth sixteenth seventeenth eighteenth nineteenth twentieth")
          .split(u' ');
  return word == u"thirtieth" ? 30 : double(days.indexOf(word) + 1);
}

// The order of the cases matters: "three times" and "half nine" also hold plain numbers, so the
// longer forms are tried before those.
std::optional<Value> valueAt(const Words& words, int at) {
  static const QStringList weekdays =
      QStringLiteral("monday tuesday wednesday thursday friday saturday sunday").split(u' ');
  // value() gives an empty word outside the list, so neighbours can be looked at even at both
  // ends.
  const Word word = words.value(at), next = words.value(at + 1);
  if (word.kind != Word::Kind::Plain || word.key.isEmpty()) return std::nullopt;
  const QString key = bareKey(word);
  for (const QString& day : weekdays)
    if (key == day || key == day + u's')
      return Value{Value::Kind::Weekday, at, at + 1, double(weekdays.indexOf(day))};
  // "Half past ten" becomes 10.5 and ends behind the hour. An hour above 12 isn't taken for a time
  // here.
  const bool isPast = isAny(next, "past to") && isAny(word, "half quarter five ten twenty");
  if (const auto hour = isPast ? numberAt(words, at + 2) : std::nullopt; hour && hour->value <= 12)
    return Value{Value::Kind::Clock, at, at + 2 + hour->length, hour->value + (word.is("half") ? 0.5 : 0.25)};
  if (isAny(word, "once twice")) return Value{Value::Kind::Times, at, at + 1, word.is("once") ? 1.0 : 2.0};
  if (const auto times = numberAt(words, at); times && words.value(at + times->length).is("times"))
    return Value{Value::Kind::Times, at, at + times->length + 1, times->value};
  if (word.is("half"))
    if (const auto hour = numberAt(words, at + 1);
        hour && hour->value <= 12 && hour->value >= 1 && !words.value(at + 2).is("a"))
      return Value{Value::Kind::Clock, at, at + 1 + hour->length, hour->value + 0.5};
  if (const double day = dayOf(key); day > 0) return Value{Value::Kind::Day, at, at + 1, day};
  // "Twenty first" is 20 + 1 = 21 and takes up two words.
  if (isAny(word, "twenty thirty") && dayOf(bareKey(next)) > 0)
    return Value{Value::Kind::Day, at, at + 2, (word.is("twenty") ? 20 : 30) + dayOf(bareKey(next))};
  // "One" is often no number, as in "the other one", so it counts just behind words such as "is"
  // or "number". "Half" without an hour isn't a number, either.
  const auto number =
      isAny(word, "half") || (word.is("one") && !isAny(words.value(at - 1), "is its it's be to number"))
          ? std::nullopt
          : numberAt(words, at);
  if (!number) return std::nullopt;
  Value value = {Value::Kind::Number, at, at + number->length, number->value};
  const Word behind = words.value(value.end);
  // "At seven" is a time if a small word, "o'clock" or nothing follows. "At seven pounds" stays a
  // number.
  if (value.number <= 12 && isAny(words.value(at - 1), "at before by till until") &&
      (behind.key.isEmpty() || isSmall(behind) || behind.is("o'clock")))
    return Value{Value::Kind::Clock, at, value.end + int(behind.is("o'clock")), value.number};
  // For "four thousand two hundred and ten", 4 is multiplied to 4000 here, and the 210 that
  // follows is added below, which gives 4210.
  while (isAny(words.value(value.end), "thousand million"))
    value.number *= words[value.end].is("thousand") ? 1000 : 1e6, ++value.end;
  if (value.end > at + number->length)  // "Four thousand two hundred and ten"
    if (const auto rest = numberAt(words, value.end)) value.number += rest->value, value.end += rest->length;
  if (isAny(behind, "st nd rd th")) return Value{Value::Kind::Day, at, value.end + 1, value.number};
  if (isAny(behind, "o'clock oclock am pm"))
    return Value{Value::Kind::Clock, at, value.end + 1, value.number};
  return value;
}

/// How alike two words are spelled, from 0 to 1
double likeness(const QString& one, const QString& other) {
  // Counts the fewest letters to change, add or drop, with a single row of the usual table. "Foot"
  // and "food" differ in one letter of four, which gives 0.75. Upper and lower case differ, so
  // callers that don't care must lower both first.
  std::vector<int> row(size_t(other.size()) + 1);
  for (size_t i = 0; i < row.size(); ++i) row[i] = int(i);
  for (qsizetype i = 0; i < one.size(); ++i) {
    int diagonal = row[0]++;
    for (qsizetype j = 0; j < other.size(); ++j) {
      // Here row[j + 1] still holds the value of the row before, and diagonal the one to the left
      // of that. It has to be saved before it is overwritten.
      const int changed = diagonal + int(one[i] != other[j]);
      diagonal = row[size_t(j) + 1];
      row[size_t(j) + 1] = std::min({changed, row[size_t(j)] + 1, row[size_t(j) + 1] + 1});
    }
  }
  // The 1 keeps two empty words from dividing by zero; they count as equal.
  return 1 - double(row.back()) / double(std::max<qsizetype>(1, std::max(one.size(), other.size())));
}

/// "It's" tells nothing, either.
bool isIdleWord(const Word& word) {
  return isSmall(word) || isAny(word, "it's that's he's she's there's they're i'm what's");
}

constexpr std::string_view kMoney = "quid pounds pound euros euro bucks dollars dollar francs pence cents";
// All words for money count as one unit, so "seven quid" can stand for "nine euros". Others must
// share a stem, as "mile" and "miles" would.
bool isSameUnit(const Word& one, const Word& other) {
  if (one.key.isEmpty() || other.key.isEmpty() || isSmall(one)) return false;
  return (isAny(one, kMoney) && isAny(other, kMoney)) || stemOf(bareKey(one)) == stemOf(bareKey(other));
}

// Holds references to the request, its words and the speech, so it must not outlive them. The
// speech needs single spaces between its words and one at both ends, or isSaid() misses the first
// and the last word.
class Corrected {
 public:
  Corrected(const QString& request, const Words& words, const QString& spoken)
      : request_(request), words_(words), spoken_(spoken) {
    for (const QString& word : spoken.split(u' ', Qt::SkipEmptyParts))
      said_ << Word{.text = word, .key = word};
  }

  std::optional<Correction> find() const {
    if (const auto ordered = asOrdered()) return ordered;
    if (const auto both = withOld()) return both;
    if (const auto names = ofTwoNames()) return names;
    return onlyNew();
  }

 private:
  // The spaces make it match whole words: "art" isn't found in "part".
  bool isSaid(const QString& words) const { return spoken_.contains(u' ' + words + u' '); }
  // Breaks and quotations are left out, so the words on both sides of a comma are joined as if it
  // weren't there.
  QString keysOf(const Words& words, int begin, int end) const {
    QStringList keys;
    for (int at = begin; at < end; ++at)
      if (words[at].kind == Word::Kind::Plain) keys << bareKey(words[at]);
    return keys.join(u' ');
  }
  // Takes the new text from the request itself, as the keys don't keep its spelling. It needs at
  // least one word between begin and end. A possessive ending is cut off.
  QString textOf(int begin, int end) const {
    QString text = request_.mid(words_[begin].begin, words_[end - 1].end - words_[begin].begin).remove(u'"');
    return text.endsWith(u"'s") || text.endsWith(u"’s") ? text.chopped(2) : text;
  }
  // A word that is said without its final "s" isn't strange: with "bank" in the speech, "banks"
  // isn't a new word.
  bool isStrange(int at) const {
    const Word& word = words_[at];
    const QString key = bareKey(word);
    return word.kind == Word::Kind::Plain && !isSmall(word) && !isSaid(key) &&
           !(key.endsWith(u's') && isSaid(key.chopped(1)));
  }

  /// The longest stretch from there that is said
  int saidFrom(int at) const {
    // A quotation is said as a whole or not at all. In both branches, a result equal to at means
    // that nothing was found.
    if (words_.value(at).kind == Word::Kind::Quoted)
      return isSaid(plainText(words_[at].text).remove(u'\'')) ? at + 1 : at;
    // Stopping at the first failure is enough, since a longer stretch can't be said where its
    // beginning isn't.
    int end = at;
    while (end < words_.size() && words_[end].kind == Word::Kind::Plain &&
           isSaid(keysOf(words_, at, end + 1)))
      ++end;
    return end;
  }
  QString saidIn(int begin, int end) const {
    return words_[begin].kind == Word::Kind::Quoted ? words_[begin].text : keysOf(words_, begin, end);
  }
  /// Where a new text ends that begins there
  int textEnd(int at) const {
    // The first word is taken even if it is one that would end the text later. A quotation is the
    // whole text, whatever follows it.
    int end = at;
    while (end < words_.size() && words_[end].kind != Word::Kind::Break &&
           !(end > at &&
             isAny(words_[end],
                   "in everywhere wherever please both where because so instead at throughout now for and")))
      ++end;
    return words_.value(at).kind == Word::Kind::Quoted ? at + 1 : end;
  }

  /// "Change crap to rubbish", "foot bank should be food bank", "make it eight fifty where I say nine euros"
  std::optional<Correction> asOrdered() const {
    // Refuses an empty side, a single small word as the old text unless it is a value, and a new
    // text equal to the old. Without the second rule, a word such as "it" would be replaced in the
    // speech.
    const auto result = [&](int begin, int end, int other, int last) -> std::optional<Correction> {
      if (end <= begin || last <= other ||
          (end == begin + 1 && isSmall(words_[begin]) && words_[begin].kind == Word::Kind::Plain &&
           !valueAt(words_, begin)))
        return std::nullopt;
      const QString old = saidIn(begin, end),
                    now = words_[other].kind == Word::Kind::Quoted ? words_[other].text : textOf(other, last);
      return plainText(now) == old ? std::nullopt : std::optional(Correction{old, now, 0.1F});
    };
    for (int at = 0; at < words_.size(); ++at) {
      if (words_[at].is("make") && !isAny(words_.value(at - 1), "to i we")) {
        int begin = at + 1;
        while (isAny(words_.value(begin), "the word words my all every both text") &&
               begin + 1 < words_.size())
          ++begin;
        // Begins with the longest stretch, so that a "to" within the spoken words isn't taken for
        // the one before the new text.
        for (int end = saidFrom(begin); end > begin; --end) {
          const bool isTo = isAny(words_.value(end), "to with by into ->");
          if (!isTo && !(words_[at].is("make") && end > begin + 1)) continue;
          const int other = end + int(isTo);
          // Without a word such as "to", the new text must begin with the same word as the old
          // one, and the old one needs two words or more. "Make holy shit holy cow" is split
          // before the second "holy".
          if (!isTo && keysOf(words_, begin, begin + 1) != bareKey(words_.value(other)))
            continue;  // "Holy shit holy cow"
          if (const auto one = result(begin, end, other, textEnd(other))) return one;
        }
      }
      const bool isShould =
          (isAny(words_[at], "should must") && isAny(words_.value(at + 1), "be say read")) ||
          (isAny(words_[at], "has ought") && words_.value(at + 1).is("to") &&
           isAny(words_.value(at + 2), "be say read"));
      if (isShould) {
        const int other = at + (isAny(words_[at], "should must") ? 2 : 3);
        // Goes from five words before up to "should", so the longest old text that is said wins.
        // Units and words such as "louder" or "shorter" behind it speak of the sound or the cut
        // and not of the wording, so those are left alone.
        for (int begin = std::max(0, at - 5); begin < at; ++begin)
          if (saidFrom(begin) >= at && !isSmall(words_[begin]) &&
              std::none_of(words_.begin(), words_.begin() + begin,
                           [](const Word& word) { return isAny(word, "in at after before"); }))
            if (const auto one = result(begin, at, other, textEnd(other));
                one &&
                !hasAny(words_.sliced(other, std::max(0, textEnd(other) - other)),
                        "seconds minutes percent db second minute") &&
                !isAny(words_.value(other),
                       "in louder quieter cut gone removed longer shorter a the there more less"))
              return one;
      }
      if (words_[at].is("where") && isAny(words_.value(at + 2), "say says said")) {
        int begin = at;
        while (begin > 0 && words_[begin - 1].kind != Word::Kind::Break &&
               !isAny(words_[begin - 1], "make it be is it's say write"))
          --begin;
        if (begin > 0 && begin < at && isAny(words_[begin - 1], "it be is it's say write"))
          if (const auto one = result(at + 3, saidFrom(at + 3), begin, at)) return one;
      }
    }
    return std::nullopt;
  }

  /// "Janine isn't her real name, it has to be Julia": a name that is said, and one that isn't
  std::optional<Correction> ofTwoNames() const {
    static constexpr std::string_view kTells = "isn't isnt wrong say write called instead should has";
    // "Isn't" or "wrong" alone could be about anything, so a word such as "name" or "should" is
    // needed as well.
    if (!hasAny(words_, kTells) || !hasAny(words_, "name called should has")) return std::nullopt;
    std::optional<std::pair<int, int>> old, now;
    for (int at = 0; at < words_.size(); ++at) {
      // A capital tells little at the start of a sentence. A common word therefore needs a plain
      // word before it, and the first word of the request counts just where "isn't" follows.
      const auto isName = [&](int one) {
        return one < words_.size() && words_[one].kind == Word::Kind::Plain && !isSmall(words_[one]) &&
               words_[one].text[0].isUpper() &&
               (!isCommon(words_[one]) || (one > 0 && words_[one - 1].kind == Word::Kind::Plain)) &&
               (one > 0 || isAny(words_.value(1), "isn't isnt"));
      };
      if (!isName(at)) continue;
      int end = at + 1;
      while (isName(end)) ++end;
      // What is said is the old name, what isn't is the new one. The same name may come twice, but
      // a second one on either side makes it unclear who is meant, and the reading is given up.
      const bool isNew = !isSaid(keysOf(words_, at, end));
      auto& one = isNew ? now : old;
      if (one && keysOf(words_, one->first, one->second) != keysOf(words_, at, end)) return std::nullopt;
      one = {at, end};
      at = end - 1;
    }
    if (!old || !now) return std::nullopt;
    return Correction{keysOf(words_, old->first, old->second), textOf(now->first, now->second), 0.4F};
  }

  /// "Oslo, not Bergen": the old one is named.
  std::optional<Correction> withOld() const {
    static constexpr std::string_view kStops = "but its it's it who because so can could please and i we";
    // Leaves at least one word on both sides, as the new text usually stands before "not" and the
    // old one has to follow it.
    for (int at = 1; at + 1 < words_.size(); ++at) {
      const bool isInstead = (isAny(words_[at], "instead") && isAny(words_[at + 1], "of")) ||
                             (isAny(words_[at], "rather") && isAny(words_[at + 1], "than"));
      if (!isAny(words_[at], "not") && !isInstead) continue;
      int begin = at + 1 + int(isInstead);
      while (isAny(words_.value(begin), "the a an from in on at of for my") && begin + 1 < words_.size())
        ++begin;
      if (begin >= words_.size() || isAny(words_[begin], "to me")) continue;  // "Not to close it"
      // Goes back over commas and full stops, but not over other breaks, so that "It was Oslo. Not
      // Bergen" is still read as one.
      int first = at;
      while (first > 0 && !(words_[first - 1].kind == Word::Kind::Break && words_[first - 1].text != u"," &&
                            words_[first - 1].text != u"."))
        --first;
      // A value and another one of its kind
      if (const auto old = valueAt(words_, begin)) {
        // The last fitting value before "not" wins, as it stands nearest. Behind the old value,
        // the first one is taken.
        std::optional<Value> now;
        for (int one = first; one < at; ++one)
          if (const auto value = valueAt(words_, one)) {
            if (value->kind == old->kind && value->number != old->number) now = value;
            one = value->end - 1;
          }
        if (!now)  // "Not two, it was three"
          for (int one = old->end; one < words_.size() && !now; ++one)
            if (const auto value = valueAt(words_, one);
                value && value->kind == old->kind && value->number != old->number)
              now = value;
        // Two ordinals below 4, as in "the second, not the first", more likely count things than
        // name dates.
        if (!now || (old->kind == Value::Kind::Day && old->number < 4 && now->number < 4)) continue;
        if (const auto place = placeOf(*old, *now, false)) return place;
        // Once the old text is a value, it isn't tried as words, which could pair it with
        // something of another kind.
        continue;
      }
      // Words: the longest that is said, and what is like it, or strange
      int end = begin;
      // The first word is taken even if it is in kStops. After it, such a word begins a new
      // thought and ends the old text.
      while (end < words_.size() && words_[end].kind == Word::Kind::Plain &&
             !(end > begin && isAny(words_[end], kStops)) && isSaid(keysOf(words_, begin, end + 1)))
        ++end;
      if (words_[begin].kind == Word::Kind::Quoted && isSaid(plainText(words_[begin].text).remove(u'\'')))
        end = begin + 1;
      if (end == begin || (end == begin + 1 && isSmall(words_[begin])) || isAny(words_[begin], "ones one"))
        continue;
      const QString old =
          words_[begin].kind == Word::Kind::Quoted ? words_[begin].text : keysOf(words_, begin, end);
      const int length = end - begin;
      double most = 0;
      QString now;
      bool isSure = false;
      // Tries stretches of up to one word more than the old text has, so "food bank" can replace
      // "foodbank".
      for (int one = first; one < at; ++one)
        for (int size = 1; size <= length + 1 && one + size <= at; ++size) {
          if (std::any_of(words_.begin() + one, words_.begin() + one + size,
                          [](const Word& word) { return word.kind == Word::Kind::Break; }))
            continue;
          const bool isQuoted = words_[one].kind == Word::Kind::Quoted && size == 1;
          const QString text = isQuoted ? words_[one].text : keysOf(words_, one, one + size);
          if (text == old || (!isQuoted && (isIdleWord(words_[one]) || isIdleWord(words_[one + size - 1]))))
            continue;
          bool isNew = isQuoted;
          for (int word = one; word < one + size; ++word) isNew |= isStrange(word);
          // Adds up likeness, newness, nearness and equal length. For "Oslo, not Bergen", with
          // Oslo unsaid, no letter is shared, so it gets 0 + 0.35 + 0.32 for the one comma between
          // + 0.15 = 0.82, which is above the 0.6 needed.
          const double score = 0.7 * likeness(text.toLower(), old.toLower()) + (isNew ? 0.35 : 0) +
                               std::max(0.0, 0.4 - 0.08 * (at - one - size)) + (size == length ? 0.15 : 0);
          if (score > most) most = score, now = isQuoted ? text : textOf(one, one + size), isSure = isNew;
        }
      if (now.isEmpty()) continue;
      // A new text that is neither alike nor a name, number or answer to a quotation may be mere
      // contrast, and costs more.
      const bool isAlike = likeness(now.toLower(), old.toLower()) > 0.3 || now[0].isUpper() ||
                           now[0].isDigit() || words_[begin].kind == Word::Kind::Quoted;
      if (most > 0.6)
        return Correction{old, now, isSure && isAlike ? 0.1F : 0.6F};  // "That was fun, not work"
    }
    return std::nullopt;
  }

  /// What is said where that value stands; nothing where it isn't clear which one
  std::optional<Correction> placeOf(const std::optional<Value>& old, const Value& now, bool isGuess) const {
    struct Candidate {
      Value value;
      double score;
    };
    QList<Candidate> all;
    QMap<QString, int> counts;
    for (const Word& word : said_) ++counts[word.key];
    const Word unit = words_.value(now.end), before = words_.value(now.begin - 1),
               oldUnit = old ? words_.value(old->end) : Word();
    for (int at = 0; at < said_.size(); ++at) {
      const auto value = valueAt(said_, at);
      if (!value) continue;
      at = value->end - 1;
      // Speech often has just "seven" where the request says "at eight", so a plain number up to
      // 12 may stand for a time as long as no old value was named.
      const bool isClock =
          now.kind == Value::Kind::Clock && value->kind == Value::Kind::Number && value->number <= 12 && !old;
      // A value equal to the new one needs no correction. With an old value given, just that
      // number counts.
      if ((value->kind != now.kind && !isClock) || value->number == now.number ||
          (old && value->number != old->number))
        continue;
      const Word next = said_.value(value->end), last = said_.value(value->begin - 1);
      double score = now.kind == Value::Kind::Number ? 0 : isClock ? 0.3 : 1.5;
      if (isSameUnit(unit, next) || isSameUnit(oldUnit, next) || isSameUnit(unit, last)) score += 3;
      // Takes off half a point for each power of ten between the two, and one point at most: 7
      // against 70 loses 0.5, 7 against 7000 loses 1.
      if (value->number > 0 && now.number > 0)
        score -= 0.5 * std::min(2.0, std::abs(std::log10(value->number / now.number)));
      if (!isSmall(before) && bareKey(before) == last.key) score += 2;
      const QString digits = bareKey(words_[now.begin]),
                    other = said_[value->begin].key;  // Telephone numbers
      // Long numbers of the same length are compared digit by digit: 120 and 130 share two of
      // three, which adds 2.
      if (digits.size() > 2 && digits.size() == other.size() && digits[0].isDigit() && other[0].isDigit())
        score += 3 * likeness(digits, other);
      constexpr int kNear = 14;
      for (int one = 0; one < words_.size(); ++one) {
        const Word& word = words_[one];
        // The new value and the word behind it are passed over, since the unit was weighed above.
        if (word.kind != Word::Kind::Plain || isSmall(word) || (one >= now.begin && one <= now.end)) continue;
        const QString stem = stemOf(bareKey(word)), name = bareKey(word);
        // Words of the request that also stand near the value speak for that place. A rarer word
        // adds 2, a common one 0.4, divided by the root of how often it is said: 2 becomes 1 for a
        // word said four times. The break lets a word count once for a place.
        const double weight = isCommon(word) ? 0.4 : 2;
        for (int near = std::max(0, value->begin - kNear);
             near < std::min<int>(int(said_.size()), value->end + kNear); ++near)
          if (stemOf(said_[near].key) == stem || name == said_[near].key + u's') {
            score += weight / std::sqrt(double(counts[said_[near].key]));
            break;
          }
      }
      all << Candidate{*value, score};
    }
    if (all.isEmpty()) return std::nullopt;
    std::ranges::sort(all, std::greater(), &Candidate::score);
    const Candidate best = all[0];
    // The rival is the best place with another number. Several places with the same number don't
    // compete, as they give the same old text.
    const auto other = std::ranges::find_if(
        all, [&](const Candidate& one) { return one.value.number != best.value.number; });
    // A guess needs 1.5 points and a lead of 0.7: with 3.2 against 2.8 nothing is returned. Where
    // the old value was named, the best place is taken without this test.
    if (isGuess && (best.score < 1.5 || (other != all.end() && other->score > best.score - 0.7)))
      return std::nullopt;
    QString text = keysOf(said_, best.value.begin, best.value.end), right = textOf(now.begin, now.end);
    // Where the same number is said about something else, what stands beside it tells which one.
    const Word next = said_.value(best.value.end);
    const bool areOthers =
        std::ranges::any_of(all,
                            [&](const Candidate& one) {
                              return one.value.number == best.value.number && one.score < best.score - 1;
                            }) ||
        spoken_.count(u' ' + text + u' ') > std::ranges::count_if(all, [&](const Candidate& one) {
          return one.value.number == best.value.number;
        });
    // The word behind goes into both texts, so the replacement keeps it: "nine" to "seven" becomes
    // "nine euros" to "seven euros".
    if (areOthers && !next.key.isEmpty()) {
      text += u' ' + next.key;
      right += u' ' + next.key;
    }
    return Correction{text, right, isGuess ? 0.45F : 0.1F};
  }

  /// "It's seven quid now", "spelled Milbrook": the old one is what stands there.
  std::optional<Correction> onlyNew() const {
    static constexpr std::string_view kTells =
        "its is it's its are was were should now has have changed wrong actually spelled spelt spelling "
        "change correct moved starts begins fix make put write ends with read new be 's";
    if (!hasAny(words_, kTells)) return std::nullopt;
    // Tells whether the request is about spelling, also by "with an e" or "one word". That lowers
    // what likeness is needed, and the cost.
    const bool isSpelling =
        hasAny(words_, "spelled spelt spelling spell letter hyphen typo misheard text transcript") ||
        std::ranges::adjacent_find(words_,
                                   [](const Word& one, const Word& next) {
                                     return one.is("with") && isAny(next, "a an one two");
                                   }) != words_.end() ||
        std::ranges::adjacent_find(words_, [](const Word& one, const Word& next) {
          return one.is("one") && next.is("word");
        }) != words_.end();
    Correction best;
    double most = 0, second = 0;
    for (int at = 0; at < words_.size(); ++at) {
      if (words_[at].kind != Word::Kind::Plain || bareKey(words_[at]).size() < 3 || !isStrange(at) ||
          isCommon(words_[at]))
        continue;
      // Compared without possessive and apostrophe, as the speech is written. The new text itself
      // comes from textOf() with its capitals.
      const QString right = withoutPossessive(words_[at].key).remove(u'\'');
      QMap<QString, int> seen;
      // Also tries pairs of spoken words, as one word may have been heard as two. At the last word
      // the pair shrinks to that word, which is then skipped as already seen.
      for (int one = 0; one < said_.size(); ++one)
        for (const int length : {1, 2}) {
          const QString text = keysOf(said_, one, std::min<int>(one + length, int(said_.size())));
          if (seen[text]++ > 0 || (length == 1 && isSmall(said_[one]))) continue;
          // A lower-case word with the same stem is most likely another form of what was said and
          // no correction, unless spelling is the subject.
          if (!isSpelling && words_[at].text[0].isLower() && stemOf(text) == stemOf(right)) continue;
          // A pair loses 0.3 unless it is the new word with a space in it. "Mill brook" against
          // "milbrook" has 0.89 and keeps 0.59, which is enough just for a request about spelling.
          const double score = likeness(QString(text).remove(u' '), right) -
                               (length == 2 && QString(text).remove(u' ') != right ? 0.3 : 0);
          if (score > most)
            second = most, most = score, best = {text, textOf(at, at + 1), 0};
          else
            second = std::max(second, score);
        }
    }
    // The lead over the runner-up keeps two equally good matches from being settled by their
    // order.
    if (most >= (isSpelling ? 0.5 : 0.7) && most - second > 0.05) {
      best.cost = isSpelling ? 0.1F : best.now[0].isUpper() ? 0.5F : 0.7F;
      return best;
    }
    // No word was close enough, so a value may be the new text. Of several that find a place, the
    // last one wins.
    std::optional<Correction> found;
    const auto isStop = [](const Word& word) { return word.kind == Word::Kind::Break && word.text != u","; };
    for (int at = 0; at < words_.size(); ++at)
      if (const auto value = valueAt(words_, at)) {
        at = value->end - 1;
        const Word unit = words_.value(value->end);
        // A value already said with the same word behind it is just quoted. A low ordinal before
        // an unsaid word, such as "the second clip", counts things in the recording.
        const bool isSaidSo = !unit.key.isEmpty() && isSaid(keysOf(words_, value->begin, value->end + 1)),
                   isOrder = value->kind == Value::Kind::Day && value->number <= 5 &&
                             !spoken_.contains(u' ' + bareKey(unit) + u' '),
                   isAsked =
                       std::find_if(words_.begin() + value->end, words_.end(), isStop) != words_.end() &&
                       std::find_if(words_.begin() + value->end, words_.end(), isStop)->text == u"?";
        if (isSaidSo || isOrder ||
            (value->kind == Value::Kind::Day && value->number <= 5 && (unit.key.isEmpty() || isSmall(unit))))
          continue;
        // A question such as "was it seven?" asks for no change unless it has a word such as "fix"
        // in it.
        if (isAsked && !hasAny(words_, "change fix correct put")) continue;
        // Seconds, decibels and percent mostly belong to orders about length and level, so they
        // need a word such as "change" to be taken as text.
        if (isAny(words_.value(value->end), "second seconds sec secs minute minutes db decibels percent") &&
            !hasAny(words_, "now change says"))
          continue;
        if (auto one = placeOf(std::nullopt, *value, true)) {
          const bool isClear =
              hasAny(words_, "now should wrong changed fix correct change actually new instead not") ||
              isAny(words_.value(value->begin - 1), "it's its is") ||
              isAny(words_.value(value->begin - 2), "it's its is");
          // Hearsay costs 0.25 more: "she thinks it's seven" gets 0.35 + 0.25 = 0.6.
          one->cost = (isClear ? 0.35F : 0.55F) +
                      (hasAny(words_, "reckons thinks thought think guess believes says said") ? 0.25F : 0);
          found = one;
        }
      }
    return found;
  }

  const QString& request_;
  const Words& words_;
  const QString& spoken_;
  Words said_;
};

}  // namespace

std::optional<Correction> correctionIn(const QString& request, const Words& words, const QString& spoken) {
  // The speech is gone through again for many words of the request, so a very long one gets no
  // correction at all.
  constexpr qsizetype kMostSaid = 200'000;
  if (spoken.size() > kMostSaid) return std::nullopt;
  return Corrected(request, words, spoken).find();
}
