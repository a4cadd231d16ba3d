#include "backend/assistant/language/hints.h"

#include <QSet>
#include <array>
#include <cmath>
#include <span>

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

/// What says something: "Ann and Bob" are one name.
QStringList wordsIn(const QStringList& signs) {
  QStringList words;
  for (qsizetype i = 0; i < signs.size(); ++i) {
    const bool isOther =
        signs[i] == u"and" && signs.value(i + 1) == u"WHO" && !words.isEmpty() && words.last() == u"WHO";
    if (isOther)
      ++i;
    else if (!signs[i].isEmpty())
      words << signs[i];
  }
  return words;
}

}  // namespace

int nameAt(const Words& words, int at, const QList<Words>& names) {
  int longest = 0;
  if (words[at].kind != Word::Kind::Plain) return 0;
  for (const Words& wanted : names) {
    const auto isSame = [&](int place) {
      const Word& word = words[at + place];
      const auto number = numberAt({word}, 0), other = number ? numberAt({wanted[place]}, 0) : number;
      return withoutPossessive(word.key) == wanted[place].key ||
             (word.key == wanted[place].key + u's' && word.key.size() > 3) ||
             isMisspelled(word.key, wanted[place].key) ||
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

QStringList signsOf(const Words& words, const Names& speakers, const Names& versions,
                    std::vector<std::pair<int, int>>* places) {
  QStringList signs;
  for (int at = 0; at < words.size();) {
    const Word& word = words[at];
    const int who = nameAt(words, at, speakers.words), version = nameAt(words, at, versions.words);
    const auto number = numberAt(words, at);
    if (word.kind == Word::Kind::Quoted)
      signs << (versions.names.contains(word.text, Qt::CaseInsensitive) ? QStringLiteral("VERSION")
                                                                        : QStringLiteral("TEXT"));
    else if (word.kind == Word::Kind::Break)
      signs << (word.text == u"?" || word.text == u"(" ? word.text : QString());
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
  const QStringList words = wordsIn(signs);
  const QString all = words.join(u' ');
  return quint64(hintOf(all)) << 32 | hintOf(all, 1);
}

Hints hintsOf(const QStringList& signs) {
  constexpr int kPiece = 4;
  QStringList words = wordsIn(signs);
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

bool isSmallWord(const QString& sign) {
  static const QSet<QString> small = [] {
    QSet<QString> small;
    for (const QString& word :
         QStringLiteral(
             "a about after again ago all almost already alright also always am an and any anymore "
             "anyway are aren't as ask at away back be because been before better both but by can can't "
             "could did didn't do does doesn't doing don't done either else enough ever every "
             "everyone everything exactly far few fine first for forget from get glad go going good "
             "got great guess had has hasn't hate have haven't he her here him his hold hope how i "
             "i'd i'll i'm i've if in instead into is isn't it its just keep kind know last later "
             "leave let let's like lot love may maybe me mean might mind more much must my myself need "
             "never next nice no nobody none not nothing now of off oh ok okay on once one only or "
             "other ought our out over own perfect perhaps please precisely probably quite rather read ready "
             "real really right said same say see seem shall she should shouldn't since slightly so some "
             "somebody someone something soon sorry still such sure tell than thank thanks that "
             "that's the their them then there there's these they they're thing think this those "
             "though thought till tiny to touch today together tomorrow tonight too try two until up us use "
             "very "
             "wait want wanted was wasn't way we we'll we're well were what what's when where which "
             "while who why will wish with without won't wonder would wouldn't wrong yeah yep yes yup "
             "yesterday "
             "yet you you're your actually second third fourth")
             .split(u' '))
      small << stemOf(word);
    return small;
  }();
  return small.contains(sign);
}

uint32_t companionOf(const QString& sign, int wish) { return hintOf(sign, uint32_t(wish) + 1); }

Hints mannerOf(const QStringList& signs) {
  constexpr qsizetype kLongest = 4;
  QStringList manner = {QStringLiteral("^")};
  for (const QString& sign : signs) {
    const QString word = sign.isEmpty()                      ? QStringLiteral(",")
                         : sign[0].isUpper()                 ? QStringLiteral("N")
                         : isSmallWord(sign) || sign == u"?" ? sign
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
  constexpr float kAnother = -4;  // Few requests name more than one text, and one that shall be there.
  constexpr size_t kBegun = 4;    // Which of both there are so far, as two bits
  constexpr float kNever = -1e9F, kHopeless = 8;
  struct Way {
    float likely = kNever;
    size_t from = 0;
  };
  std::vector<std::array<Way, kTextParts * kBegun>> ways(size_t(signs.size()) + 1);
  ways[0][0].likely = 0;
  for (qsizetype at = 0; at < signs.size(); ++at) {
    const float best = std::ranges::max(ways[size_t(at)], {}, &Way::likely).likely;
    for (int before = 0; before < kTextParts; ++before) {
      const auto all = std::span(ways[size_t(at)]).subspan(size_t(before) * kBegun, kBegun);
      if (std::ranges::all_of(all, [&](const Way& way) { return way.likely < best - kHopeless; })) continue;
      const auto likely = classifier(hintsAt(signs, at, wish, TextPart(before)));
      for (size_t begun = 0; begun < kBegun; ++begun)
        for (int next = 0; next < kTextParts; ++next) {
          const auto part = TextPart(next);
          const bool goesOn = part == TextPart::GoesOn || part == TextPart::OtherGoesOn;
          if (all[begun].likely == kNever || (goesOn && before != next && before != next - 1)) continue;
          const size_t begins = part == TextPart::Begins ? 1 : part == TextPart::OtherBegins ? 2 : 0;
          const float one = all[begun].likely + std::log(likely[size_t(next)] + 1e-9F) +
                            ((begun & begins) != 0 ? kAnother : 0);
          Way& way = ways[size_t(at) + 1][size_t(next) * kBegun + (begun | begins)];
          if (one > way.likely) way = {one, size_t(before) * kBegun + begun};
        }
    }
  }
  std::vector<TextPart> parts(size_t(signs.size()));
  auto at = size_t(std::ranges::max_element(ways.back(), {}, &Way::likely) - ways.back().begin());
  for (size_t i = parts.size(); i > 0; at = ways[i--][at].from) parts[i - 1] = TextPart(at / kBegun);
  return parts;
}
