#include "backend/assistant/language/words.h"

#include <QHash>
#include <QRegularExpression>
#include <algorithm>
#include <numeric>
#include <utility>
#include <vector>

namespace {

constexpr QChar kApostrophe = u'\'';

bool isOpening(QChar mark) { return QStringView(u"\"“”„«»").contains(mark); }
bool isApostrophe(QChar letter) { return QStringView(u"'’‘`´").contains(letter); }

/// The end of the text that is quoted from `begin` on; -1 when nothing is.
qsizetype endOfQuote(const QString& request, qsizetype begin) {
  const QChar mark = request[begin];
  if (isOpening(mark)) {
    for (qsizetype at = begin + 1; at < request.size(); ++at)
      if (isOpening(request[at])) return at;
    return -1;
  }
  // 'single' marks, unlike the one in "don't".
  if (!isApostrophe(mark) || (begin > 0 && request[begin - 1].isLetterOrNumber())) return -1;
  for (qsizetype at = begin + 1; at < request.size(); ++at) {
    const bool isInWord = at + 1 < request.size() && request[at + 1].isLetterOrNumber();
    if (isApostrophe(request[at]) && !isInWord) return at;
  }
  return -1;
}

/// As people write in a hurry.
QString spelledOut(const QString& word) {
  static const QHash<QString, QString> words = {{"u", "you"},
                                                {"ur", "your"},
                                                {"r", "are"},
                                                {"pls", "please"},
                                                {"plz", "please"},
                                                {"thru", "through"},
                                                {"n", "and"},
                                                {"dont", "don't"},
                                                {"id", "i'd"},
                                                {"doesnt", "doesn't"},
                                                {"didnt", "didn't"},
                                                {"isnt", "isn't"},
                                                {"arent", "aren't"},
                                                {"wasnt", "wasn't"},
                                                {"cant", "can't"},
                                                {"wont", "won't"},
                                                {"shouldnt", "shouldn't"},
                                                {"wouldnt", "wouldn't"},
                                                {"couldnt", "couldn't"},
                                                {"im", "i'm"},
                                                {"ive", "i've"},
                                                {"thats", "that's"},
                                                {"theres", "there's"},
                                                {"whats", "what's"},
                                                {"wheres", "where's"},
                                                {"whos", "who's"},
                                                {"hows", "how's"},
                                                {"lets", "let's"},
                                                {"heres", "here's"},
                                                {"theyre", "they're"},
                                                {"hes", "he's"},
                                                {"shes", "she's"},
                                                {"youre", "you're"},
                                                {"em", "them"},
                                                {"w", "with"},
                                                {"nvm", "nevermind"},
                                                {"ep", "episode"},
                                                {"outta", "out"},
                                                {"shd", "should"},
                                                {"shld", "should"},
                                                {"wld", "would"},
                                                {"cld", "could"},
                                                {"abt", "about"},
                                                {"b4", "before"},
                                                {"spk", "speaker"},
                                                {"spkr", "speaker"},
                                                {"ppl", "people"},
                                                {"smth", "something"},
                                                {"devs", "developers"},
                                                {"fx", "effects"},
                                                {"bg", "background"},
                                                {"ver", "version"}};
  return words.value(word, word);
}

const QHash<QString, double>& numberNames() {
  static const QHash<QString, double> names = {
      {"zero", 0},     {"one", 1},      {"two", 2},        {"three", 3},     {"four", 4},
      {"five", 5},     {"six", 6},      {"seven", 7},      {"eight", 8},     {"nine", 9},
      {"ten", 10},     {"eleven", 11},  {"twelve", 12},    {"thirteen", 13}, {"fourteen", 14},
      {"fifteen", 15}, {"sixteen", 16}, {"seventeen", 17}, {"eighteen", 18}, {"nineteen", 19},
      {"twenty", 20},  {"thirty", 30},  {"forty", 40},     {"fifty", 50},    {"sixty", 60},
      {"seventy", 70}, {"eighty", 80},  {"ninety", 90}};
  return names;
}

class Splitter {
 public:
  explicit Splitter(const QString& request) : request_(request) {}

  Words split() {
    while (at_ < request_.size()) next();
    return words_;
  }

 private:
  QChar letter(qsizetype offset = 0) const {
    return at_ + offset < request_.size() && at_ + offset >= 0 ? request_[at_ + offset] : QChar();
  }

  /// Where one kind of mark isn't closed, it isn't closed further on either.
  qsizetype quoteEnd() {
    const bool isApostrophe = ::isApostrophe(letter());
    if (!isApostrophe && !isOpening(letter())) return -1;
    bool& isOpenToTheEnd = isApostrophe ? hasNoMoreApostrophes_ : hasNoMoreQuotes_;
    if (isOpenToTheEnd || (isApostrophe && letter(-1).isLetterOrNumber())) return -1;
    const qsizetype end = endOfQuote(request_, at_);
    isOpenToTheEnd = end < 0;
    return end;
  }

  void add(Word::Kind kind, qsizetype length, QString text, QString key) {
    words_.append({kind, std::move(text), std::move(key), at_, at_ + length});
    at_ += length;
  }
  void addPlain(qsizetype length, const char* key = nullptr) {
    const QString text = request_.mid(at_, length);
    add(Word::Kind::Plain, length, text, key ? QString::fromLatin1(key) : text.toLower());
  }

  void next() {
    const QChar now = letter();
    if (now == u'\n' && !words_.isEmpty()) {
      add(Word::Kind::Break, 1, now, {});
    } else if (now.isSpace()) {
      ++at_;
    } else if (const qsizetype end = quoteEnd(); end > at_ + 1) {
      const QString text = request_.mid(at_ + 1, end - at_ - 1).trimmed();
      if (text.isEmpty())  // Blanks between two marks name nothing.
        at_ = end + 1;
      else
        add(Word::Kind::Quoted, end + 1 - at_, text, {});
    } else if (now.isDigit()) {
      number();
    } else if (now.isLetter() || (now == u'@' && letter(1).isLetter() && !letter(-1).isLetterOrNumber())) {
      word();
    } else if (now == u'.' && isAbbreviated()) {
      words_.last().end = ++at_;
    } else {
      sign(now);
    }
  }

  /// "A. Lee", "Dr. Miller": no sentence ends there.
  bool isAbbreviated() const {
    static const QStringList titles = {"Dr", "Mr", "Mrs", "Ms", "Prof", "St"};
    if (words_.isEmpty() || words_.last().end != at_ || letter(1) != u' ' || !letter(2).isUpper())
      return false;
    const QString& text = words_.last().text;
    return titles.contains(text) || (text.size() == 1 && text[0].isUpper() && text != u"I");
  }

  void number() {
    qsizetype length = 1;
    const auto isPart = [&](qsizetype offset) {
      const QChar mark = letter(offset);
      return mark.isDigit() || (QStringView(u".,:").contains(mark) && letter(offset + 1).isDigit());
    };
    while (isPart(length)) ++length;
    const QString text = request_.mid(at_, length);
    QString key = text;
    const bool isSpeaker = !words_.isEmpty() && words_.last().is("speaker");
    if (isApostrophe(letter(length)) && letter(length + 1) == u's') length += 2;  // "speaker 2's"
    if (isSpeaker && letter(length) == u's' && !letter(length + 1).isLetterOrNumber()) ++length;
    // "1,000" has a thousand, "1,5" one and a half.
    if (const qsizetype comma = key.indexOf(u','); comma >= 0)
      key.replace(u',', key.size() - comma == 4 ? QString() : QStringLiteral("."));
    add(Word::Kind::Plain, length, text, key);
  }

  void word() {
    const bool isBehindQuote =
        !words_.isEmpty() && words_.last().kind == Word::Kind::Quoted && words_.last().end == at_;
    if (isBehindQuote && letter() == u's' && !letter(1).isLetterOrNumber()) {  // all the "you know"s
      words_.last().isPlural = true;
      ++at_;
      return;
    }
    static const QRegularExpression kWithout(QStringLiteral("\\Gw/(o|out)\\b"),
                                             QRegularExpression::CaseInsensitiveOption);
    if (letter(1) == u'/' && letter().toLower() == u'w') {
      const auto without = kWithout.match(request_, at_);
      return without.hasMatch() ? addPlain(without.capturedLength(), "without") : addPlain(2, "with");
    }
    qsizetype length = 1;
    const auto isPart = [&](qsizetype offset) {
      const QChar mark = letter(offset);
      const bool isHidden =
          mark == u'*' && letter(-1) != u'*' &&  // "d**n"
          (letter(offset + 1) == u'*' || letter(offset + 1).isLetter() || letter(offset - 1) == u'*');
      return mark.isLetterOrNumber() || mark.isMark() || isHidden ||
             (isApostrophe(mark) && letter(offset + 1).isLetter()) ||
             (mark == u'_' && letter(offset + 1).isLetterOrNumber()) ||  // a name: "tom_2"
             (mark == u'&' && offset == 1 && letter(2).isLetter() && !letter(3).isLetter());  // "Q&A"
    };
    while (isPart(length)) ++length;
    const QString text = request_.mid(at_, length);
    const QStringView behind = QStringView(text).mid(1);
    const bool isSide = QStringView(u"LR").contains(text[0]) && !behind.isEmpty() &&
                        std::ranges::all_of(behind, [](QChar mark) { return mark.isDigit(); });
    if (isSide) return addPlain(1, text[0] == u'L' ? "left" : "right");  // "Ann L20"
    QString key = text.toLower().remove(u'@');
    for (QChar& mark : key)
      if (isApostrophe(mark)) mark = kApostrophe;
    if (key == u"wanna") {
      addPlain(4, "want");
      return addPlain(1, "to");
    }
    if (key == u"gimme" || key == u"lemme") {
      addPlain(3, key == u"gimme" ? "give" : "let");
      return addPlain(2, "me");
    }
    if (key == u"knows" && !words_.isEmpty() && words_.last().is("you")) {  // all the you knows
      addPlain(length - 1);
      words_.last().isPlural = true;
      ++at_;
      return;
    }
    key = spelledOut(key);
    if (key.endsWith(u"'s") && numberNames().contains(key.chopped(2))) key.chop(2);  // "speaker two's"
    add(Word::Kind::Plain, length, text, key);
  }

  void sign(QChar now) {
    const bool isTitle = !words_.isEmpty() && words_.last().end == at_ && now == u'.' &&
                         (words_.last().is("mr") || words_.last().is("mrs") || words_.last().is("dr"));
    if (isTitle) {
      ++at_;
      return;
    }
    const bool isBeforeNumber = letter(1).isDigit();
    const bool isBehindNumber = letter(-1).isDigit();
    if (now == u'.' && isBeforeNumber && !letter(-1).isLetterOrNumber()) {  // ".5"
      qsizetype length = 1;
      while (letter(length).isDigit()) ++length;
      return add(Word::Kind::Plain, length, request_.mid(at_, length), u'0' + request_.mid(at_, length));
    }
    if (now == u'→') return addPlain(1, "->");
    if (QStringView(u"-=").contains(now) && letter(1) == u'>') return addPlain(2, "->");
    if (now == u'%') return addPlain(1, "percent");
    if (now == u'&') return addPlain(1, "and");
    const bool isArrow =  // "flower > flour", but "pauses > 2 s"
        now == u'>' && letter(-1).isSpace() && letter(1).isSpace() && letter(2).isLetter() &&
        !words_.isEmpty() && words_.last().kind != Word::Kind::Break && !letter(-2).isDigit();
    if (now == u'>') return addPlain(1, isArrow ? "->" : "over");
    if (now == u'=') return addPlain(1, "is");
    if (now == u'+' && isBeforeNumber) return addPlain(1, "plus");
    static const QStringList shortened = {"max", "min", "approx", "ca", "sec", "secs"};
    const bool endsSentence = letter(1).isSpace() && letter(2).isUpper();  // "2 sec. Then ..."
    if (now == u'.' && !endsSentence && !words_.isEmpty() && words_.last().end == at_ &&
        shortened.contains(words_.last().key)) {
      ++at_;
      return;
    }
    if (now == u'+' && letter(-1).isLetter() && letter(1).isLetter()) {  // "Ctrl+Z"
      ++at_;
      return;
    }
    if (QStringView(u"-−–—").contains(now)) {
      static const QStringList units = {"s", "sec", "secs", "m", "min"};
      const bool isBehindUnit =  // "5s-9s"
          !words_.isEmpty() && words_.last().end == at_ && units.contains(words_.last().key);
      if (isBeforeNumber) return addPlain(1, isBehindNumber || isBehindUnit ? "to" : "minus");
      // "0:30 - 0:45"
      if (letter(-1).isSpace() && letter(1).isSpace() && letter(-2).isDigit() && letter(2).isDigit())
        return addPlain(1, "to");
      // Inside a word it joins two: "p-pop".
      if (letter(-1).isLetterOrNumber() && letter(1).isLetterOrNumber()) {
        ++at_;
        return;
      }
    }
    add(Word::Kind::Break, 1, now, {});
  }

  const QString& request_;
  qsizetype at_ = 0;
  bool hasNoMoreQuotes_ = false, hasNoMoreApostrophes_ = false;
  Words words_;
};

const QHash<QString, int>& ordinalNames() {
  static const QHash<QString, int> names = {{"first", 1},   {"second", 2},  {"third", 3},   {"fourth", 4},
                                            {"fifth", 5},   {"sixth", 6},   {"seventh", 7}, {"eighth", 8},
                                            {"ninth", 9},   {"tenth", 10},  {"last", -1},   {"final", -1},
                                            {"opening", 1}, {"initial", 1}, {"closing", -1}};
  return names;
}

bool has(const Words& words, int at, std::initializer_list<const char*> phrase) {
  return at >= 0 && at + int(phrase.size()) <= words.size() &&
         std::ranges::all_of(phrase, [&](const char* word) { return words[at++].is(word); });
}

bool isAny(const Words& words, int at, std::initializer_list<const char*> keys) {
  return at >= 0 && at < words.size() &&
         std::ranges::any_of(keys, [&](const char* key) { return words[at].is(key); });
}

/// "and a half", "and a quarter", "and three quarters"
std::optional<Quantity> fractionBehind(const Words& words, int at) {
  if (has(words, at, {"and", "a", "half"})) return Quantity{0.5, 3};
  if (has(words, at, {"and", "a", "quarter"})) return Quantity{0.25, 3};
  if (has(words, at, {"and", "three", "quarters"})) return Quantity{0.75, 3};
  return std::nullopt;
}

std::optional<double> digitsAt(const Words& words, int at) {
  if (at < 0 || at >= words.size() || words[at].key.isEmpty() || !words[at].key[0].isDigit()) return {};
  bool isNumber = false;
  const double value = words[at].key.toDouble(&isNumber);
  return isNumber ? std::optional(value) : std::nullopt;
}

/// "twenty five", "two hundred"
std::optional<Quantity> spelledAt(const Words& words, int at) {
  const auto nameAt = [&](int place) -> std::optional<double> {
    if (place >= words.size()) return {};
    const auto name = numberNames().find(words[place].key);
    return name == numberNames().end() ? std::nullopt : std::optional(*name);
  };
  int length = 0;
  double value = 0;
  if (const auto first = nameAt(at)) {
    value = *first;
    length = 1;
    const auto next = nameAt(at + 1);
    if (value >= 20 && next && *next >= 1 && *next < 10) {
      value += *next;
      ++length;
    }
  } else if (isAny(words, at, {"a", "an"}) && isAny(words, at + 1, {"hundred", "thousand"})) {
    value = 1;
    length = 1;
  } else {
    return std::nullopt;
  }
  for (const auto& [name, factor] : {std::pair("hundred", 100), std::pair("thousand", 1000)}) {
    if (!isAny(words, at + length, {name})) continue;
    value *= factor;
    ++length;
    const int rest = at + length + isAny(words, at + length, {"and"});
    if (const auto more = nameAt(rest) ? spelledAt(words, rest) : std::nullopt;
        more && more->value < factor) {
      value += more->value;
      length = rest + more->length - at;
    }
  }
  if (isAny(words, at + length, {"point"})) {
    double place = 0.1;
    int digit = at + length + 1;
    for (auto next = nameAt(digit); next && *next < 10; next = nameAt(++digit), place /= 10)
      value += *next * place;
    if (digit > at + length + 1) length = digit - at;
  }
  return Quantity{value, length};
}

struct Unit {
  const char* name;
  double milliseconds;
};
constexpr Unit kUnits[] = {{"ms", 1},          {"msec", 1},         {"millisecond", 1}, {"milliseconds", 1},
                           {"s", 1000},        {"sec", 1000},       {"secs", 1000},     {"second", 1000},
                           {"seconds", 1000},  {"m", 60'000},       {"min", 60'000},    {"mins", 60'000},
                           {"minute", 60'000}, {"minutes", 60'000}, {"h", 3600'000},    {"hour", 3600'000},
                           {"hours", 3600'000}};

std::optional<double> unitAt(const Words& words, int at) {
  for (const Unit& unit : kUnits)
    if (isAny(words, at, {unit.name})) return unit.milliseconds;
  return std::nullopt;
}

/// A number, a sign before it, and one of these words behind it.
std::optional<Quantity> signedWith(const Words& words, int at, std::initializer_list<const char*> units,
                                   bool isUnitNeeded = true) {
  const bool isMinus = isAny(words, at, {"minus", "negative"});
  const int sign = isMinus || isAny(words, at, {"plus"});
  const auto number = numberAt(words, at + sign);
  if (!number) return std::nullopt;
  const int behind = at + sign + number->length;
  const bool hasUnit = isAny(words, behind, units);
  if (!hasUnit && isUnitNeeded) return std::nullopt;
  return Quantity{isMinus ? -number->value : number->value, sign + number->length + hasUnit};
}

}  // namespace

QList<Word> wordsOf(const QString& request) { return Splitter(request).split(); }

QString plainText(const QString& text) {
  QStringList words;
  for (const Word& word : wordsOf(text))
    if (word.kind != Word::Kind::Break)
      words << (word.kind == Word::Kind::Quoted ? plainText(word.text) : word.key);
  return words.join(u' ');
}

int slipsBetween(QStringView word, QStringView right) {
  const auto size = size_t(right.size()) + 1;
  std::vector<int> last, now(size), next(size);  // for each beginning of the right word
  std::iota(now.begin(), now.end(), 0);
  for (qsizetype i = 0; i < word.size(); ++i) {
    next[0] = now[0] + 1;
    for (size_t j = 1; j < size; ++j) {
      const auto at = qsizetype(j) - 1;
      next[j] = std::min({next[j - 1] + 1, now[j] + 1, now[j - 1] + int(word[i] != right[at])});
      if (i > 0 && at > 0 && word[i] == right[at - 1] && word[i - 1] == right[at])
        next[j] = std::min(next[j], last[j - 2] + 1);
    }
    last = std::exchange(now, next);
  }
  return now.back();
}

bool isMisspelled(QStringView word, QStringView right) {
  constexpr qsizetype kShortest = 5;
  return std::min(word.size(), right.size()) >= kShortest && std::abs(word.size() - right.size()) <= 1 &&
         slipsBetween(word, right) <= 1;
}

QString withoutArticle(const QString& text) {
  for (const char* article : {"the ", "a ", "an ", "my ", "our "})
    if (text.startsWith(QLatin1String(article), Qt::CaseInsensitive))
      return text.mid(qsizetype(qstrlen(article)));
  return text;
}

QString withoutPossessive(const QString& name) {
  for (const QStringView ending : {u"'s", u"’s", u"'", u"’"})
    if (name.endsWith(ending)) return name.chopped(ending.size());
  return name;
}

bool isNumber(const QString& word) { return numberNames().contains(word) || ordinalNames().contains(word); }

bool isUnit(const QString& word) {
  return std::ranges::any_of(kUnits, [&](const Unit& unit) { return word == QLatin1StringView(unit.name); });
}

std::optional<Quantity> numberAt(const Words& words, int at) {
  if (isAny(words, at, {"half"})) return Quantity{0.5, 1};
  if (has(words, at, {"three", "quarters", "of", "a"})) return Quantity{0.75, 4};
  if (has(words, at, {"one", "half"})) return Quantity{0.5, 2};
  const auto digits = digitsAt(words, at);
  const auto number = digits ? std::optional(Quantity{*digits, 1}) : spelledAt(words, at);
  if (!number) return std::nullopt;
  const auto fraction = fractionBehind(words, at + number->length);
  if (!fraction) return number;
  return Quantity{number->value + fraction->value, number->length + fraction->length};
}

std::optional<Quantity> ordinalAt(const Words& words, int at) {
  if (at >= words.size()) return std::nullopt;
  if (words[at].is("penultimate")) return Quantity{-2, 1};
  if (isAny(words, at, {"last", "second", "next", "one"})) {
    if (has(words, at, {"last", "but", "one"}) || has(words, at, {"second", "to", "last"}) ||
        has(words, at, {"next", "to", "last"}) || has(words, at, {"one", "before", "last"}))
      return Quantity{-2, 3};
    if (has(words, at, {"second", "last"})) return Quantity{-2, 2};
  }
  const auto name = ordinalNames().find(words[at].key);
  if (name != ordinalNames().end()) return Quantity{double(*name), 1};
  if (const auto digits = digitsAt(words, at); digits && isAny(words, at + 1, {"st", "nd", "rd", "th"}))
    return Quantity{*digits, 2};
  return std::nullopt;
}

std::optional<Quantity> clockAt(const Words& words, int at) {
  if (isAny(words, at, {"minute", "second"})) {                       // "minute two"
    if (at + 1 < words.size() && words[at + 1].key.contains(u':')) {  // "minute 1:30"
      const auto clock = clockAt(words, at + 1);
      return clock ? std::optional(Quantity{clock->value, clock->length + 1}) : std::nullopt;
    }
    const auto number = isAny(words, at + 1, {"half"}) ? std::nullopt : numberAt(words, at + 1);
    if (!number || unitAt(words, at + 1 + number->length)) return std::nullopt;
    return Quantity{number->value * *unitAt(words, at), 1 + number->length};
  }
  if (at >= words.size() || !words[at].key.contains(u':')) return durationAt(words, at);
  double seconds = 0;
  for (const QString& part : words[at].key.split(u':')) {
    bool isNumber = false;
    seconds = seconds * 60 + part.toDouble(&isNumber);
    if (!isNumber) return std::nullopt;
  }
  return Quantity{seconds * 1000, 1};
}

std::optional<Quantity> durationAt(const Words& words, int at) {
  if (at < words.size() && words[at].key.contains(u':')) return clockAt(words, at);
  Quantity total;
  double smallest = 1e12;
  for (;;) {
    int next = at + total.length;
    if (total.length > 0 && isAny(words, next, {"and"})) ++next;
    Quantity part;
    const auto counted =  // "a full three seconds"
        isAny(words, next, {"a"}) && isAny(words, next + 1, {"full", "whole", "good", "solid"})
            ? numberAt(words, next + 2)
            : std::nullopt;
    if (counted) {
      part = {counted->value, counted->length + 2};
    } else if (isAny(words, next, {"half", "quarter"})) {  // "half a second", "a quarter of a second"
      const int article = next + 1 + isAny(words, next + 1, {"of"});
      part = {words[next].is("half") ? 0.5 : 0.25, article + isAny(words, article, {"a", "an"}) - next};
    } else if (isAny(words, next, {"a", "an"}) && isAny(words, next + 1, {"half", "quarter"})) {
      const int article = next + 2 + isAny(words, next + 2, {"of"});
      part = {words[next + 1].is("half") ? 0.5 : 0.25, article + isAny(words, article, {"a", "an"}) - next};
    } else if (const auto number = numberAt(words, next)) {
      part = *number;
    } else if (isAny(words, next, {"a", "an", "another"})) {
      part = {1, 1};
    } else {
      break;
    }
    // "A full second", "2 more seconds"
    if (unitAt(words, next + part.length + 1) &&
        isAny(words, next + part.length, {"full", "whole", "good", "more", "extra"}))
      ++part.length;
    const auto unit = unitAt(words, next + part.length);
    if (!unit || *unit >= smallest) break;
    smallest = *unit;
    int end = next + part.length + 1;
    double value = part.value;
    if (const auto fraction = fractionBehind(words, end)) {  // "a second and a half"
      value += fraction->value;
      end += fraction->length;
    }
    total = {total.value + value * *unit, end - at};
  }
  if (total.length == 0) return std::nullopt;
  // "2 minutes 10"
  const auto seconds = smallest == 60'000 ? digitsAt(words, at + total.length) : std::nullopt;
  if (seconds && *seconds < 60 && !unitAt(words, at + total.length + 1))
    return Quantity{total.value + *seconds * 1000, total.length + 1};
  return total;
}

std::optional<Quantity> percentAt(const Words& words, int at) {
  static const QHash<QString, double> parts = {
      {"third", 100 / 3.0}, {"quarter", 25}, {"fifth", 20}, {"tenth", 10}};
  if (isAny(words, at, {"a", "one"}) && at + 1 < words.size() && parts.contains(words[at + 1].key) &&
      !unitAt(words, at + 2) && !has(words, at + 2, {"of", "a"}))
    return Quantity{parts[words[at + 1].key], 2};  // "by a third"
  if (const auto number = numberAt(words, at)) {
    const int behind = at + number->length;
    if (isAny(words, behind, {"percent"})) return Quantity{number->value, number->length + 1};
    if (has(words, behind, {"per", "cent"})) return Quantity{number->value, number->length + 2};
  }
  return std::nullopt;
}

std::optional<Quantity> decibelsAt(const Words& words, int at) {
  if (isAny(words, at, {"a", "one"}) && isAny(words, at + 1, {"db", "decibel"})) {
    const auto fraction = fractionBehind(words, at + 2);  // "a decibel and a half"
    return fraction ? Quantity{1 + fraction->value, 2 + fraction->length} : Quantity{1, 2};
  }
  if (isAny(words, at, {"half"}) && isAny(words, at + 1, {"a"}) && isAny(words, at + 2, {"db", "decibel"}))
    return Quantity{0.5, 3};
  if (at > 0 && isAny(words, at - 1, {"another"}) && isAny(words, at, {"db", "decibel"})) {
    const auto fraction = fractionBehind(words, at + 1);  // "another decibel and a half"
    return fraction ? Quantity{1 + fraction->value, 1 + fraction->length} : Quantity{1, 1};
  }
  return signedWith(words, at, {"db", "decibel", "decibels", "dbs"});
}

std::optional<Quantity> lufsAt(const Words& words, int at) {
  constexpr double kBroadcast = -23;  // by the standard that European stations go by
  const int standard = at + isAny(words, at, {"ebu"});
  if (isAny(words, standard, {"r", "right"}) && isAny(words, standard + 1, {"128"}))  // "R128"
    return Quantity{kBroadcast, standard + 2 - at};
  auto lufs = signedWith(words, at, {"lufs", "lkfs", "luffs", "integrated"});
  if (lufs && isAny(words, at + lufs->length, {"integrated", "overall"})) ++lufs->length;
  return lufs;
}

std::optional<Quantity> factorAt(const Words& words, int at) {
  if (isAny(words, at, {"double", "twice"})) return Quantity{2, 1};
  if (isAny(words, at, {"normal", "regular", "original", "real"})) return Quantity{1, 1};
  if (has(words, at, {"three", "quarters"})) return Quantity{0.75, 2};
  if (has(words, at, {"two", "thirds"})) return Quantity{2 / 3.0, 2};
  if (const auto number = numberAt(words, at)) {
    const int behind = at + number->length;
    return Quantity{number->value, number->length + isAny(words, behind, {"x", "times"})};
  }
  return std::nullopt;
}
