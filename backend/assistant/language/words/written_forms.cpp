#include "backend/assistant/language/words/written_forms.h"

#include <numeric>

#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

QString lettersOf(const QString& text) {
  QString letters;
  for (const QChar letter : text)
    if (letter.isLetterOrNumber()) letters += letter.toLower();
  return letters;
}

}  // namespace

double differenceOf(const QString& one, const QString& other) {
  const QString from = lettersOf(one), to = lettersOf(other);
  if (from.isEmpty() || to.isEmpty()) return 1;
  // How many letters must be put in, left out or changed.
  std::vector<int> row(size_t(to.size()) + 1);
  std::iota(row.begin(), row.end(), 0);
  for (qsizetype i = 0; i < from.size(); ++i) {
    int diagonal = std::exchange(row[0], int(i) + 1);
    for (size_t j = 1; j < row.size(); ++j) {
      const int changed = diagonal + int(from[i] != to[qsizetype(j) - 1]);
      diagonal = std::exchange(row[j], std::min({row[j] + 1, row[j - 1] + 1, changed}));
    }
  }
  return double(row.back()) / double(std::max(from.size(), to.size()));
}

bool areSpelledAlike(const QString& one, const QString& other) {
  constexpr double kMost = 0.34;
  constexpr qsizetype kShortest = 4;  // "to" isn't like "Tom".
  const double difference = differenceOf(one, other);
  return difference == 0 || (difference <= kMost && std::max(one.size(), other.size()) >= kShortest);
}

std::optional<QString> Spelling::applied(const QString& text) const {
  switch (kind) {
    case Kind::Capital:
      return text[0].toUpper() + text.mid(1);
    case Kind::Capitals:
      return text.toUpper();
    case Kind::Small:
      return text.toLower();
    case Kind::Together:
      return QString(text).remove(u' ');
    case Kind::Hyphen:
      if (text.contains(u' ') || text.contains(u'-')) return QString(text).replace(u' ', u'-');
      if (const QString apart = inTwoWords(text); !apart.isEmpty()) return QString(apart).replace(u' ', u'-');
      return std::nullopt;
    case Kind::Word:
      return word;
    case Kind::Apart:
    case Kind::Letters:
      return std::nullopt;
  }
  return std::nullopt;
}

std::optional<Spelling> spellingAt(const Words& words, int at, int end) {
  using Kind = Spelling::Kind;
  int next = at;
  const auto is = [&](std::initializer_list<const char*> keys) {
    return next < end && isAny(words[next], keys);
  };
  const auto skip = [&](std::initializer_list<const char*> keys) {
    const int from = next;
    while (is(keys)) ++next;
    return next > from;
  };
  const auto letters = [&] {
    int count = 0;
    while (next < end && words[next].kind == Word::Kind::Plain &&
           words[next].text.section(u'\'', 0, 0).size() == 1 && words[next].text[0].isLetter()) {
      ++next;
      ++count;
    }
    return count;
  };
  const auto found = [&](Kind kind) { return Spelling{kind, next - at}; };

  constexpr int kShortestWord = 3;
  if (const int count = letters(); count >= kShortestWord) {
    Spelling spelling = found(Kind::Word);
    for (int letter = at; letter < next; ++letter) spelling.word += words[letter].text.toLower();
    return spelling;
  }
  next = at;
  const bool isIntroduced =
      skip({"with", "in", "as", "has", "have", "having", "starts", "starting", "written", "spelled", "and",
            "needs", "wants", "deserves", "gets", "takes", "missing", "lacks", "add"});
  skip({"a", "an", "the", "all", "its"});
  if (skip({"capitals", "caps", "uppercase"})) return found(Kind::Capitals);
  if (skip({"capitalised", "capitalized", "capitalise", "capitalize"})) return found(Kind::Capital);
  if (skip({"lowercase"})) return found(Kind::Small);
  if (is({"upper", "lower"}) && next + 1 < end && words[next + 1].is("case")) {
    const Kind kind = words[next].is("upper") ? Kind::Capitals : Kind::Small;
    next += 2;
    return found(kind);
  }
  if (isIntroduced && is({"capital", "big", "small"})) {
    const bool isSmall = words[next++].is("small");
    if (skip({"letters"})) return found(isSmall ? Kind::Small : Kind::Capitals);
    if (letters() + int(skip({"letter"})) == 0 && isSmall) return std::nullopt;
    return found(isSmall ? Kind::Small : Kind::Capital);
  }
  if (is({"one", "1", "two", "2", "separate"}) && next + 1 < end &&
      isAny(words[next + 1], {"word", "words"})) {
    const Kind kind = is({"one", "1"}) ? Kind::Together : Kind::Apart;
    next += 2;
    const bool isLast =
        next >= end || words[next].kind == Word::Kind::Break || isAny(words[next], {"please", "and"});
    return isIntroduced || isLast ? std::optional(found(kind)) : std::nullopt;  // not "one word they shout"
  }
  if (isIntroduced && skip({"hyphen", "dash"})) return found(Kind::Hyphen);
  if (isIntroduced && skip({"space", "gap"})) return found(Kind::Apart);
  skip({"two", "2", "double", "one", "another"});
  if (next > at && next < end && words[next].is("s") && words[next - 1].initial().isDigit())
    return std::nullopt;  // "Pad the end with 2 s"
  const bool isShort =    // "with ou", but not "2 dB"
      next < end && words[next].kind == Word::Kind::Plain && words[next].key.size() == 2 &&
      !Lexicon::instance().has(words[next].key);
  if (!isIntroduced || (letters() == 0 && !(isShort && next++ < end))) return std::nullopt;
  const int letter = next;
  skip({"in", "at"});
  skip({"the", "it"});
  if (!skip({"end", "start", "beginning", "front", "middle"}) && next != letter + 2) next = letter;
  return found(Kind::Letters);
}

QString withYears(const QString& text) {
  QString written = text;
  const Words words = wordsOf(text);
  for (int at = int(words.size()) - 2; at >= 0; --at) {
    if (!isAny(words[at], {"eighteen", "nineteen", "twenty"})) continue;
    const auto century = numberAt(words.mid(at, 1), 0), year = numberAt(words, at + 1);
    const bool isYear = year && year->value >= 10 && year->value < 100 && !words[at + 1].key[0].isDigit();
    if (!isYear) continue;
    const qsizetype begin = words[at].begin, end = words[at + year->length].end;
    written.replace(begin, end - begin, QString::number(int(100 * century->value + year->value)));
  }
  return written;
}
