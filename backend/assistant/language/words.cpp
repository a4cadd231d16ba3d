/*
 * Splits a request into words that carry a comparable key, and reads numbers, ordinals and clock
 * times out of them. One regular expression, joined from the table of pieces, decides where a word
 * ends, of what kind it is and whether it gets a fixed key; hurried spellings are then replaced by
 * what they mean. The readers take such a list and a position, and give back a value with the
 * number of words it took, or nothing. They compare keys alone, so quoted texts and breaks, whose
 * keys are empty, end a number or a phrase.
 */
#include "backend/assistant/language/words.h"

#include <QHash>
#include <QRegularExpression>

#include "backend/text/number_words.h"

namespace {

// What a request is made of. Of these pieces the first that fits holds; blanks lie between them.
struct Piece {
  std::optional<Word::Kind> kind;  ///< A joint is no word: "p-pop", "Dr. Miller".
  const char* pattern;
  const char* key = nullptr;  ///< how it is read, if not as it was written
};
using enum Word::Kind;
constexpr std::nullopt_t kJoint = std::nullopt;
// The order matters: "w/o" has to come before "w/", and a dash is tried as "to" (5-10), then as
// "minus" (-3), and only then as a joint (p-pop). The last piece takes what is left except blanks.
// Groups inside a pattern must not capture, because the piece is found by the number of its group.
constexpr Piece kPieces[] = {
    {Quoted, R"(["“”„«»][^"“”„«»]*["“”„«»])"},
    {kJoint, R"((?<=["“”„«»'’])s\b)"},  // all the "you know"s
    {Quoted, R"((?<![\p{L}\p{N}])['’‘`´][^\s'’‘`´](?:.*?\S)??['’‘`´](?![\p{L}\p{N}]))"},
    {Plain, R"(\d+(?:[.,:]\d+)*(?:['’]s\b)?|(?<![\p{L}\p{N}])\.\d+)"},
    {Plain, R"((?i:w/o(?:ut)?\b))", "without"},
    {Plain, R"((?i:w/))", "with"},
    {Plain, R"(\p{L}(?:[\p{L}\p{M}\p{N}]|['’‘`´](?=\p{L})|&(?=\p{L}\b)|_(?=\w)|\*+(?=[\p{L}*])|\*{2,})*)"},
    {Plain, R"(→|[-=]>|(?<=[^\d]\s)>(?=\s\D))", "->"},
    {Plain, ">", "over"},
    {Plain, "%", "percent"},
    {Plain, "&", "and"},
    {Plain, "=", "is"},
    {Plain, R"(\+(?=\d))", "plus"},
    {Plain, R"((?<=\d|\ds|\dm|sec|secs|min)[-−–—](?=\d)|(?<=\d\s)[-−–—](?=\s\d))", "to"},
    {Plain, R"([-−–—](?=\.?\d))", "minus"},
    {kJoint, R"((?<=[\p{L}\p{N}])[-−–—+](?=[\p{L}\p{N}])|(?<=\p{L})['’](?=\s)|@(?=\p{L}))"},
    {kJoint, R"((?i:(?<=\bdr|\bmr|\bmrs|\bms|\bprof|\bst))\.|(?<=\b[A-HJ-Z])\.(?= \p{Lu}))"},
    {kJoint, R"((?i:(?<=\bmax|\bmin|\bsec|\bsecs|\bca|\bapprox))\.(?!\s+\p{Lu}))"},
    {Break, R"(\S|\n)"},
};

/// How people write in a hurry, each followed by what it means. The last ones only lose their apostrophe.
constexpr char kHurried[] =
    "his him 's|u you|teh the|evrything everything|ur your|r are|pls please|plz please|thru through|n and|"
    "em them|w with|nvm nevermind|ep episode|shd should|shld should|wld would|cld could|abt about|"
    "b4 before|spk speaker|spkr speaker|ppl people|smth something|devs developers|fx effects|bg background|"
    "ver version|outta out of|wanna want to|gonna going to|gimme give me|lemme let me|don't|doesn't|didn't|"
    "isn't|aren't|wasn't|can't|won't|shouldn't|wouldn't|couldn't|i'd|i'm|i've|that's|there's|what's|"
    "where's|who's|how's|let's|here's|they're|he's|she's|you're";

const QHash<QString, QString> kSpelledOut = [] {
  QHash<QString, QString> words;
  // An entry without a blank is its own meaning, so "dont" leads to "don't", while "wanna" leads
  // to "want to".
  for (const QString& word : QString::fromLatin1(kHurried).split(u'|'))
    words[word.section(u' ', 0, 0).remove(u'\'')] = word.contains(u' ') ? word.section(u' ', 1) : word;
  return words;
}();

/// "1,000" has a thousand, "1,5" one and a half. "Speaker 2's" is 2.
QString digitsOf(QString text) {
  while (!text.back().isDigit()) text.chop(1);
  // Three digits behind the first comma make it a separator of thousands, so "1,500" is 1500 and
  // "1,50" is 1.50.
  if (const qsizetype comma = text.indexOf(u','); comma >= 0)
    text.replace(u',', text.size() - comma == 4 ? QString() : ".");
  // The zero in front lets numberAt know ".5" as digits, since it looks at the first character of
  // the key.
  return text.startsWith(u'.') ? u'0' + text : text;
}

/// Phrases and what they are worth, by their first words. Those between bars mean the same.
using Phrases = QHash<QString, QList<std::pair<QStringList, int>>>;
// The value of a phrase is the index of its entry. An empty entry adds no phrase but takes up an
// index, which shifts the values behind it.
Phrases phrasesOf(const QStringList& all) {
  Phrases phrases;
  for (qsizetype i = 0; i < all.size(); ++i)
    for (const QString& phrase : all[i].split(u'|', Qt::SkipEmptyParts))
      phrases[phrase.section(u' ', 0, 0)].append({phrase.split(u' '), int(i)});
  return phrases;
}
// The first phrase that fits wins, not the longest, so a longer one must be listed before its own
// beginning: "last but one" before "last".
std::optional<Quantity> phraseAt(const Words& words, int at, const Phrases& phrases) {
  for (const auto& [phrase, value] : phrases.value(words.value(at).key))
    if (std::ranges::equal(phrase, words.mid(at, phrase.size()), {}, {}, &Word::key))
      return Quantity{double(value), int(phrase.size())};
  return std::nullopt;
}

/// "twenty five", "a hundred and ten", "one point five"
std::optional<Quantity> spelledAt(const Words& words, int at) {
  double value = 0, room = 100;  // What comes next is less than that.
  int end = at;
  for (int next = at; next < words.size(); ++next) {
    const Word& word = words[next];
    const int own = worthOf(word.key);
    const bool isHundred = word.is("hundred") && value < 10;
    const bool isPassed = next == at ? word.is("a") && words.value(next + 1).is("hundred")
                                     : word.is("and") && value >= 100 && end == next;
    // The end stays where it was, so an "and" with no number behind it isn't counted in the
    // length.
    if (isPassed) continue;
    if (!isHundred && (own < 0 || own >= room)) break;
    // "A hundred and ten": "hundred" has nothing before it and counts once, which gives 100 and
    // room for less than 100; "ten" makes it 110 and leaves no room. The length is 4.
    value = isHundred ? 100 * std::max(value, 1.0) : value + own;
    room = isHundred ? 100 : own >= 20 ? 10 : 0;
    end = next + 1;
  }
  const int digit = end + 1 < words.size() && words[end].is("point") ? worthOf(words[end + 1].key) : -1;
  if (digit >= 0 && digit < 10) return Quantity{value + digit / 10.0, end + 2 - at};  // "Point five"
  return end > at ? std::optional(Quantity{value, end - at}) : std::nullopt;
}

const QRegularExpression kArticle("^(the|an?|my|our) ", QRegularExpression::CaseInsensitiveOption);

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
    // Joints vanish without a break, so the words on both sides become neighbours. Line ends
    // before the first word are dropped.
    if (!piece.kind || (words.isEmpty() && text == u"\n")) continue;
    QStringList keys = {QString()};
    if (piece.kind == Plain) {
      static const QRegularExpression apostrophe("[’‘`´]");
      const QString key = piece.key        ? QString::fromLatin1(piece.key)
                          : text[0] < u'A' ? digitsOf(text)
                                           : text.toLower().replace(apostrophe, "'");
      keys = kSpelledOut.value(key, key).split(u' ');
    } else if (piece.kind == Quoted) {
      // The text loses its marks, but its place in the request still includes them.
      text = text.sliced(1).chopped(1).trimmed();
      if (text.isEmpty()) continue;  // Blanks between two marks name nothing.
    }
    // Words that come from one spelling share its text and place: "want" and "to" both stand where
    // "wanna" was written.
    for (const QString& key : keys)
      words.append({*piece.kind, text, key, match.capturedStart(), match.capturedEnd()});
  }
  return words;
}

// Quoted text is split again in its turn, so its case and punctuation go, too.
QString plainText(const QString& text) {
  QStringList words;
  for (const Word& word : wordsOf(text))
    if (!word.isBreak()) words << (word.isQuoted() ? plainText(word.text) : word.key);
  return words.join(u' ');
}

bool isMisspelled(QStringView word, QStringView right) {
  constexpr qsizetype kShortest = 5;
  if (std::min(word.size(), right.size()) < kShortest) return false;
  // What both have in common is cut off in front, then at the end. "sponser" and "sponsor" leave
  // "e" and "o", one slip; "spnosor" leaves "no" against "on", which are swapped. Equal words
  // leave nothing and pass as well.
  for (; !word.isEmpty() && right.startsWith(word.front()); right = right.sliced(1)) word = word.sliced(1);
  for (; !word.isEmpty() && right.endsWith(word.back()); right.chop(1)) word.chop(1);
  const bool areSwapped = word.size() == 2 && right == QString(word[1]) + word[0];
  return areSwapped || std::max(word.size(), right.size()) <= 1;
}

QString withoutArticle(const QString& text) { return QString(text).remove(kArticle); }

QString withoutPossessive(const QString& name) {
  // "Bob's" and "James'" both lose their ending, while "James" has no apostrophe before the "s"
  // and comes back whole.
  const QStringView begin = QStringView(name).chopped(name.endsWith(u's') ? 1 : 0);
  return begin.endsWith(u'\'') || begin.endsWith(u'’') ? begin.chopped(1).toString() : name;
}

std::optional<Quantity> numberAt(const Words& words, int at) {
  if (at >= words.size() || words[at].key.isEmpty()) return std::nullopt;
  const bool isThat =
      words[at].is("one") && at > 0 &&  // "The other one"
      !isAny(words[at - 1], "by to of up down minus plus over than number speaker only just about at") &&
      !isAny(words.value(at + 1),
             "second seconds sec s minute min db decibel percent point half and hundred more");
  if (isThat) return std::nullopt;
  // Values count quarters, less one: "half" has index 1 and gives (1 + 1) / 4. These are tried
  // before whole numbers, or "one half" would end after "one".
  static const Phrases quarters = phrasesOf({{}, "half|one half", "three quarters of a"}),
                       more = phrasesOf({"and a quarter", "and a half", "and three quarters"});
  if (const auto share = phraseAt(words, at, quarters))
    return Quantity{(share->value + 1) / 4, share->length};
  bool isDigits = words[at].key[0].isDigit();
  const double digits = isDigits ? words[at].key.toDouble(&isDigits) : 0;
  const auto number = isDigits ? std::optional(Quantity{digits, 1}) : spelledAt(words, at);
  // "Two and a half" is 2 with a length of 1, then 0.5 with a length of 3: together 2.5 in four
  // words.
  const auto share = number ? phraseAt(words, at + number->length, more) : std::nullopt;
  return share ? Quantity{number->value + (share->value + 1) / 4, number->length + share->length} : number;
}

std::optional<Quantity> ordinalAt(const Words& words, int at) {
  constexpr int kNone = 2;  ///< what stands before the first one: the last ones
  // Index less two is the place: "last but one" is 0 - 2, "first" 3 - 2. The empty entry keeps 0
  // free, as no place has that number.
  static const Phrases ordinals =
      phrasesOf({"last but one|second to last|next to last|one before last|second last|penultimate",
                 "last|final|closing", "", "first|opening|initial", "second", "third", "fourth", "fifth",
                 "sixth", "seventh", "eighth", "ninth", "tenth"});
  if (const auto place = phraseAt(words, at, ordinals)) return Quantity{place->value - kNone, place->length};
  // "2nd" was split into "2" and "nd", hence the look at the next word and the length of 2.
  const bool isCounted = isAny(words.value(at + 1), "st nd rd th");
  const auto number = isCounted ? numberAt(words, at) : std::nullopt;
  return number ? std::optional(Quantity{number->value, 2}) : std::nullopt;
}

std::optional<Quantity> clockAt(const Words& words, int at) {
  if (at >= words.size() || !words[at].key.contains(u':')) return std::nullopt;
  double seconds = 0;
  for (const QString& part : words[at].key.split(u':')) {
    bool isNumber = false;
    // Each further part makes those before it worth 60 times as much: "1:30" is 1 * 60 + 30 = 90
    // seconds, or 90000 milliseconds, and "1:02:03" is 3723 seconds.
    seconds = seconds * 60 + part.toDouble(&isNumber);
    if (!isNumber) return std::nullopt;
  }
  return Quantity{seconds * 1000, 1};
}
