#include "backend/assistant/language/hints.h"

#include <QSet>
#include <cmath>

namespace {

/// "removing", "removes", "removed" as "remov"
QString stemOf(QString word) {
  constexpr qsizetype kShortest = 3;
  for (const char* const ending : {"'s", "ing", "ed", "es", "s", "e", "ly"})
    if (word.endsWith(QLatin1StringView(ending)) && word.size() - qsizetype(qstrlen(ending)) >= kShortest) {
      word.chop(qsizetype(qstrlen(ending)));
      break;
    }
  const bool isDoubled = word.size() > kShortest && word.back() == word[word.size() - 2];
  return isDoubled && !QStringView(u"aeiousl").contains(word.back()) ? word.chopped(1) : word;
}

}  // namespace

int nameAt(const Words& words, int at, const QList<Words>& names) {
  int longest = 0;
  if (words[at].kind != Word::Kind::Plain) return 0;
  for (const Words& wanted : names) {
    const auto isSame = [&](int place) {
      const Word& word = words[at + place];
      const auto number = numberAt({word}, 0), other = number ? numberAt({wanted[place]}, 0) : number;
      return withoutPossessive(word.key) == wanted[place].key || isMisspelled(word.key, wanted[place].key) ||
             (other && number->value == other->value);  // "Speaker three"
    };
    int length = 0;
    while (length < wanted.size() && at + length < words.size() &&
           words[at + length].kind == Word::Kind::Plain && isSame(length))
      ++length;
    if (length == wanted.size() || (length == 1 && !wanted[0].is("speaker")))
      longest = std::max(longest, length);
  }
  const bool isCounted = longest == 0 && at + 1 < words.size() && words[at].is("speaker");
  const auto place = isCounted ? numberAt({words[at + 1]}, 0) : std::nullopt;
  return place && place->value >= 1 && place->value <= double(names.size())
             ? 2
             : longest;  // He has a name by now.
}

QStringList signsOf(const Words& words, const QStringList& speakers, const QStringList& versions,
                    std::vector<std::pair<int, int>>* places) {
  QStringList signs;
  QList<Words> speakerWords, versionWords;
  for (const QString& name : speakers) speakerWords << wordsOf(name);
  for (const QString& name : versions) versionWords << wordsOf(name);
  for (int at = 0; at < words.size();) {
    const Word& word = words[at];
    const int who = nameAt(words, at, speakerWords), version = nameAt(words, at, versionWords);
    const auto number = numberAt(words, at);
    if (word.kind == Word::Kind::Quoted)
      signs << QStringLiteral("TEXT");
    else if (word.kind == Word::Kind::Break)
      signs << (word.text == u"?" ? QStringLiteral("?") : QString());
    else if (who > 0)
      signs << QStringLiteral("WHO");
    else if (version > 0)
      signs << QStringLiteral("VERSION");
    else if (clockAt(words, at))
      signs << QStringLiteral("TIME");
    else if (number && !word.is("half"))
      signs << QStringLiteral("NUMBER");
    else
      signs << stemOf(word.key);
    const int length = std::max({1, who, version, number && signs.last() == u"NUMBER" ? number->length : 0});
    if (places) places->emplace_back(at, at + length);
    at += length;
  }
  return signs;
}

quint64 contentOf(const QStringList& signs) {
  QStringList words = signs;
  words.removeAll(QString());
  const QString all = words.join(u' ');
  return quint64(hintOf(all)) << 32 | hintOf(all, 1);
}

Hints hintsOf(const QStringList& signs) {
  constexpr int kPiece = 4;
  QStringList words = signs;
  words.removeAll(QString());
  const bool isAsked = words.removeAll(QStringLiteral("?")) > 0;
  Hints hints = {hintOf(isAsked ? QStringLiteral("?") : QStringLiteral("."))};
  for (qsizetype i = 0; i <= words.size(); ++i) {
    const QString before = i > 0 ? words[i - 1] : QStringLiteral("^"),
                  word = words.value(i, QStringLiteral("$"));
    hints.push_back(hintOf(word, hintOf(before)));
    if (i == words.size()) break;
    hints.push_back(hintOf(word));
    if (i > 1) hints.push_back(hintOf(word, hintOf(words[i - 2], 1)));
    const QString whole = u'<' + word + u'>';
    if (word[0].isLower())
      for (qsizetype j = 0; j + kPiece <= whole.size(); ++j)
        hints.push_back(hintOf(QStringView(whole).sliced(j, kPiece), 2));
  }
  std::ranges::sort(hints);
  hints.erase(std::unique(hints.begin(), hints.end()), hints.end());
  return hints;
}

Hints mannerOf(const QStringList& signs) {
  static const QStringList small =
      QStringLiteral(
          "a about after again ago all almost already alright also always am an and any anymore anyway are "
          "aren't as ask at "
          "away back be becaus been before better but by can can't could did didn't do doe does doesn't "
          "doing don't done either "
          "else enough ever every everyth exact far few fin fine first for forget from get glad go going "
          "good got great guess ha had has hasn't "
          "hat have haven't he he' her here him his hold how i i'd i'll i'm i've if in instead into is isn't "
          "it it' its just keep kind know last "
          "lat later leav leave let let' lik like lot love mayb maybe me mean might mind mor more much must "
          "my myself need nev never next "
          "nice no nobod nobody non none not noth nothing now of off oh ok okay on onc once one onl only or "
          "other ought our out over own "
          "perfect perhap perhaps pleas please quit rather read ready real really right said same say see "
          "seem shall she should shouldn't sinc since so some "
          "someth something somebod somebody soon sorry still such sur sure tell than thank thanks that "
          "that' the their them then there there' these they they'r thing think this "
          "those though thought til to today together tomorrow tonight too try two until up us use very wait "
          "want wanted was wasn't way we we'r we'll well "
          "were what what' when where which while who why will wish with without won't wonder would wouldn't "
          "wrong yes yesterday yet you you'r your "
          "actual actually probabl probably hop hope second third fourth")
          .split(u' ');
  static const QSet<QString> known(small.begin(), small.end());
  constexpr qsizetype kLongest = 4;
  QStringList manner = {QStringLiteral("^")};
  for (const QString& sign : signs) {
    const QString word = sign.isEmpty()                         ? QStringLiteral(",")
                         : sign[0].isUpper()                    ? QStringLiteral("N")
                         : known.contains(sign) || sign == u"?" ? sign
                                                                : QStringLiteral("x");
    if (word != u"x" || manner.last() != u"x") manner << word;
  }
  manner << QStringLiteral("$");
  Hints hints;
  for (qsizetype i = 0; i < manner.size(); ++i) {
    uint32_t hint = 0;
    for (qsizetype at = i; at < std::min(i + kLongest, manner.size()); ++at)
      hints.push_back(hint = hintOf(manner[at], hint));
  }
  std::ranges::sort(hints);
  hints.erase(std::unique(hints.begin(), hints.end()), hints.end());
  return hints;
}

Hints hintsAt(const QStringList& signs, qsizetype at, int wish, TextPart before) {
  const auto sign = [&](qsizetype place) -> QStringView {
    return place < 0 ? u"^" : place >= signs.size() ? u"$" : QStringView(signs[place]);
  };
  const uint32_t word = hintOf(sign(at)), last = hintOf(sign(at - 1)), next = hintOf(sign(at + 1)),
                 kind = hintOf(u"k", uint32_t(wish) + 1), part = hintOf(u"p", uint32_t(before) + 1);
  const std::pair<uint32_t, uint32_t> all[] = {{word, 0},
                                               {last, 0},
                                               {next, 0},
                                               {last, hintOf(sign(at - 2))},
                                               {next, hintOf(sign(at + 2))},
                                               {last, word},
                                               {word, next},
                                               {kind, 0},
                                               {kind, last},
                                               {kind, next},
                                               {kind, word},
                                               {part, 0},
                                               {part, word},
                                               {part, kind},
                                               {part, next}};
  Hints hints;
  for (uint32_t place = 0; const auto& [one, other] : all)
    hints.push_back((one * 31 + other) * 2654435761U +
                    ++place);  // The same words elsewhere are another hint.
  return hints;
}

std::vector<TextPart> textPartsOf(const QStringList& signs, int wish, const Classifier& classifier) {
  struct Way {
    float likely = 0;
    std::vector<TextPart> parts;
  };
  std::vector<Way> ways(1);
  for (qsizetype at = 0; at < signs.size(); ++at) {
    std::vector<Way> next(kTextParts);
    for (const Way& way : ways) {
      const TextPart before = way.parts.empty() ? TextPart::None : way.parts.back();
      if (at > 0 && way.parts.empty()) continue;
      const auto likely = classifier(hintsAt(signs, at, wish, before));
      for (int i = 0; i < kTextParts; ++i) {
        const auto part = TextPart(i);
        const bool isOpen = part == TextPart::GoesOn
                                ? before == TextPart::Begins || before == TextPart::GoesOn
                            : part == TextPart::OtherGoesOn
                                ? before == TextPart::OtherBegins || before == TextPart::OtherGoesOn
                                : true;
        const float all = way.likely + std::log(likely[size_t(i)] + 1e-9F);
        if (!isOpen || (!next[size_t(i)].parts.empty() && next[size_t(i)].likely >= all)) continue;
        next[size_t(i)] = {all, way.parts};
        next[size_t(i)].parts.push_back(part);
      }
    }
    ways = std::move(next);
  }
  Way best = {-1e9F, {}};
  for (const Way& way : ways)
    if (!way.parts.empty() && way.likely > best.likely) best = way;
  return best.parts;
}
