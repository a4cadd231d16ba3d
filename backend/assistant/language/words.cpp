#include "backend/assistant/language/words.h"

#include <QHash>
#include <QRegularExpression>
#include <numeric>
#include <utility>
#include <vector>

namespace {

// What a request is made of. Of these pieces the first that fits holds; blanks lie between them.
struct Piece {
  enum class Kind { Quote, Digits, Letters, Joint, Mark };  ///< A joint tells nothing: "p-pop", "Dr. Miller".
  Kind kind;
  const char* pattern;
  const char* key = nullptr;  ///< how it is read, if not as it was written
};
using enum Piece::Kind;
constexpr Piece kPieces[] = {
    {Quote, R"(["“”„«»][^"“”„«»]*["“”„«»])"},
    {Joint, R"((?<=["“”„«»'’])s\b)"},  // all the "you know"s
    {Quote, R"((?<![\p{L}\p{N}])['’‘`´][^\s'’‘`´](?:.*?\S)??['’‘`´](?![\p{L}\p{N}]))"},
    {Digits, R"(\d+(?:[.,:]\d+)*(?:['’]s\b)?|(?<![\p{L}\p{N}])\.\d+)"},
    {Letters, R"((?i:w/o(?:ut)?\b))", "without"},
    {Letters, R"((?i:w/))", "with"},
    {Letters, R"(\p{L}(?:[\p{L}\p{M}\p{N}]|['’‘`´](?=\p{L})|&(?=\p{L}\b)|_(?=\w)|\*+(?=[\p{L}*])|\*{2,})*)"},
    {Letters, R"(→|[-=]>|(?<=[^\d]\s)>(?=\s\D))", "->"},
    {Letters, ">", "over"},
    {Letters, "%", "percent"},
    {Letters, "&", "and"},
    {Letters, "=", "is"},
    {Letters, R"(\+(?=\d))", "plus"},
    {Letters, R"((?<=\d|\ds|\dm|sec|secs|min)[-−–—](?=\d)|(?<=\d\s)[-−–—](?=\s\d))", "to"},
    {Letters, R"([-−–—](?=\.?\d))", "minus"},
    {Joint, R"((?<=[\p{L}\p{N}])[-−–—+](?=[\p{L}\p{N}])|(?<=\p{L})['’](?=\s)|@(?=\p{L}))"},
    {Joint, R"((?i:(?<=\bdr|\bmr|\bmrs|\bms|\bprof|\bst))\.|(?<=\b[A-HJ-Z])\.(?= \p{Lu}))"},
    {Joint, R"((?i:(?<=\bmax|\bmin|\bsec|\bsecs|\bca|\bapprox))\.(?!\s+\p{Lu}))"},
    {Mark, R"(\S|\n)"},
};

/// How people write in a hurry, each followed by what it means
constexpr char kHurried[] =
    "his him 's|u you|teh the|evrything everything|ur your|r are|pls please|plz please|thru through|n and|em "
    "them|w with|nvm nevermind|ep "
    "episode|"
    "shd should|shld should|wld would|cld could|abt about|b4 before|spk speaker|spkr speaker|ppl people|"
    "smth something|devs developers|fx effects|bg background|ver version|outta out of|wanna want to|"
    "gonna going to|gimme give me|lemme let me";
/// What is also written without its apostrophe
constexpr char kContracted[] =
    "don't doesn't didn't isn't aren't wasn't can't won't shouldn't wouldn't couldn't i'd i'm i've that's "
    "there's what's where's who's how's let's here's they're he's she's you're";

const QHash<QString, QString>& spelledOut() {
  static const QHash<QString, QString> words = [] {
    QHash<QString, QString> words;
    for (const QString& word : QString::fromLatin1(kHurried).split(u'|'))
      words[word.section(u' ', 0, 0)] = word.section(u' ', 1);
    for (const QString& word : QString::fromLatin1(kContracted).split(u' '))
      words[QString(word).remove(u'\'')] = word;
    return words;
  }();
  return words;
}

/// "1,000" has a thousand, "1,5" one and a half. "Speaker 2's" is 2.
QString digitsOf(QString text) {
  while (!text.back().isDigit()) text.chop(1);
  if (const qsizetype comma = text.indexOf(u','); comma >= 0)
    text.replace(u',', text.size() - comma == 4 ? QString() : QStringLiteral("."));
  return text.startsWith(u'.') ? u'0' + text : text;
}

bool has(const Words& words, int at, const QString& phrase) {
  if (at >= words.size() || words[at].key.isEmpty() || words[at].key[0] != phrase[0]) return false;
  for (const QStringView word : qTokenize(phrase, u' '))
    if (at >= words.size() || words[at++].key != word) return false;
  return true;
}

/// The value of one word: "seven", "twenty"; below 0 where it is none
int valueOf(const QString& word) {
  static const QStringList
      small = QStringLiteral(
                  "zero one two three four five six seven eight nine ten eleven twelve thirteen "
                  "fourteen fifteen sixteen seventeen eighteen nineteen")
                  .split(u' '),
      tens = QStringLiteral("twenty thirty forty fifty sixty seventy eighty ninety").split(u' ');
  constexpr int kFirstTen = 2;
  const int ten = int(tens.indexOf(word));
  return ten < 0 ? int(small.indexOf(word)) : (ten + kFirstTen) * 10;
}

/// "twenty five", "a hundred and ten", "one point five"
std::optional<Quantity> spelledAt(const Words& words, int at) {
  double value = 0, room = 100;  // What comes next is less than that.
  int end = at;
  for (int next = at; next < words.size(); ++next) {
    const Word& word = words[next];
    const int own = valueOf(word.key);
    const bool isHundred = word.is("hundred") && value < 10;
    const bool isPassed = next == at ? isAny(word, {"a"}) && has(words, next + 1, QStringLiteral("hundred"))
                                     : word.is("and") && value >= 100 && end == next;
    if (isPassed) continue;
    if (!isHundred && (own < 0 || own >= room)) break;
    value = isHundred ? 100 * std::max(value, 1.0) : value + own;
    room = isHundred ? 100 : own >= 20 ? 10 : 0;
    end = next + 1;
  }
  const bool isBelowOne = end == at && words[at].is("point");  // "Point five"
  if (end == at && !isBelowOne) return std::nullopt;
  if (end + 1 < words.size() && words[end].is("point"))
    if (const int digit = valueOf(words[end + 1].key); digit >= 0 && digit < 10)
      return Quantity{value + digit / 10.0, end + 2 - at};
  if (isBelowOne) return std::nullopt;
  return Quantity{value, end - at};
}

/// How many letters are wrong, missing or too much, or have changed places with the next one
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

}  // namespace

Words wordsOf(const QString& request) {
  static const QRegularExpression pieces = [] {
    QStringList patterns;
    for (const Piece& piece : kPieces) patterns << u'(' + QString::fromUtf8(piece.pattern) + u')';
    return QRegularExpression(patterns.join(u'|'), QRegularExpression::DotMatchesEverythingOption);
  }();
  Words words;
  for (auto found = pieces.globalMatch(request); found.hasNext();) {
    const QRegularExpressionMatch match = found.next();
    const Piece& piece = kPieces[match.lastCapturedIndex() - 1];
    QString text = match.captured();
    const auto add = [&](Word::Kind kind, const QString& key) {
      words.append({kind, text, key, match.capturedStart(), match.capturedEnd()});
    };
    if (piece.kind == Quote) {
      text = text.sliced(1).chopped(1).trimmed();
      if (!text.isEmpty()) add(Word::Kind::Quoted, {});  // Blanks between two marks name nothing.
    } else if (piece.kind == Digits) {
      add(Word::Kind::Plain, digitsOf(text));
    } else if (piece.kind == Letters) {
      static const QRegularExpression apostrophe(QStringLiteral("[’‘`´]"));
      const QString key = piece.key ? QString::fromLatin1(piece.key)
                                    : text.toLower().replace(apostrophe, QStringLiteral("'"));
      for (const QString& one : spelledOut().value(key, key).split(u' ')) add(Word::Kind::Plain, one);
    } else if (piece.kind == Mark && !(words.isEmpty() && text == u"\n")) {
      add(Word::Kind::Break, {});
    }
  }
  return words;
}

QString plainText(const QString& text) {
  QStringList words;
  for (const Word& word : wordsOf(text))
    if (word.kind != Word::Kind::Break)
      words << (word.kind == Word::Kind::Quoted ? plainText(word.text) : word.key);
  return words.join(u' ');
}

bool isMisspelled(QStringView word, QStringView right) {
  constexpr qsizetype kShortest = 5;
  return std::min(word.size(), right.size()) >= kShortest && std::abs(word.size() - right.size()) <= 1 &&
         slipsBetween(word, right) <= 1;
}

QString withoutArticle(const QString& text) {
  static const QRegularExpression article(QStringLiteral("^(the|an?|my|our) "),
                                          QRegularExpression::CaseInsensitiveOption);
  return QString(text).remove(article);
}

QString withoutPossessive(const QString& name) {
  const QStringView begin = QStringView(name).chopped(name.endsWith(u's') ? 1 : 0);
  return begin.endsWith(u'\'') || begin.endsWith(u'’') ? begin.chopped(1).toString() : name;
}

std::optional<Quantity> numberAt(const Words& words, int at) {
  if (at >= words.size() || words[at].key.isEmpty()) return std::nullopt;
  const bool isThat =
      words[at].is("one") && at > 0 &&  // "The other one"
      !isAny(words[at - 1], {"by", "to", "of", "up", "down", "minus", "plus", "over", "than", "number",
                             "speaker", "only", "just", "about", "at"}) &&
      !isAny(words.value(at + 1), {"second", "seconds", "sec", "s", "minute", "min", "db", "decibel",
                                   "percent", "point", "half", "and", "hundred", "more"});
  if (isThat) return std::nullopt;
  static const std::pair<QString, double> fractions[] = {{QStringLiteral("half"), 0.5},
                                                         {QStringLiteral("one half"), 0.5},
                                                         {QStringLiteral("three quarters of a"), 0.75}},
                                          additions[] = {{QStringLiteral("and a half"), 0.5},
                                                         {QStringLiteral("and a quarter"), 0.25},
                                                         {QStringLiteral("and three quarters"), 0.75}};
  for (const auto& [phrase, value] : fractions)
    if (has(words, at, phrase)) return Quantity{value, int(phrase.count(u' ')) + 1};
  bool isDigits = words[at].key[0].isDigit();
  const double digits = isDigits ? words[at].key.toDouble(&isDigits) : 0;
  auto number = isDigits ? std::optional(Quantity{digits, 1}) : spelledAt(words, at);
  for (const auto& [phrase, value] : additions)
    if (number && has(words, at + number->length, phrase))
      return Quantity{number->value + value, number->length + int(phrase.count(u' ')) + 1};
  return number;
}

std::optional<Quantity> ordinalAt(const Words& words, int at) {
  static const std::pair<QStringList, int> names[] = {
      {{"last but one", "second to last", "next to last", "one before last", "second last", "penultimate"},
       -2},
      {{"last", "final", "closing"}, -1},
      {{"first", "opening", "initial"}, 1}};
  static const QStringList others = {"second",  "third",  "fourth", "fifth", "sixth",
                                     "seventh", "eighth", "ninth",  "tenth"};
  if (at >= words.size()) return std::nullopt;
  for (const auto& [phrases, value] : names)
    for (const QString& phrase : phrases)
      if (has(words, at, phrase)) return Quantity{double(value), int(phrase.count(u' ')) + 1};
  if (const qsizetype other = others.indexOf(words[at].key); other >= 0) return Quantity{other + 2.0, 1};
  const bool isCounted = at + 1 < words.size() && isAny(words[at + 1], {"st", "nd", "rd", "th"});
  const auto number = isCounted ? numberAt(words, at) : std::nullopt;
  return number ? std::optional(Quantity{number->value, 2}) : std::nullopt;
}

std::optional<Quantity> clockAt(const Words& words, int at) {
  if (at >= words.size() || !words[at].key.contains(u':')) return std::nullopt;
  double seconds = 0;
  for (const QString& part : words[at].key.split(u':')) {
    bool isNumber = false;
    seconds = seconds * 60 + part.toDouble(&isNumber);
    if (!isNumber) return std::nullopt;
  }
  return Quantity{seconds * 1000, 1};
}
