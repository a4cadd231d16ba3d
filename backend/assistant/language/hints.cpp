/*
 * Turns the words of a spoken or typed request into signs, and the signs into numeric hints.
 * signsOf comes first: it puts placeholders such as WHO, VERSION, TIME or NUMBER where names and
 * figures stood, and a stem for an ordinary word. The list it returns feeds the rest: contentOf
 * makes one number for the whole request, hintsOf a set of hints for it, and hintsAt the hints for
 * a single place in it. textPartsOf calls hintsAt sign by sign and asks a classifier which signs
 * belong to a text the request quotes without quotation marks. The word sets are kept as stems
 * too, so that signs can be looked up in them.
 */
#include "backend/assistant/language/hints.h"

#include <QSet>
#include <cmath>

namespace {

// Lists are written in whole words but match by stem, so "want" also covers "wanted". The split is
// at single spaces: a piece of a list that lacks its closing space would fuse two words, and a
// double space would add an empty stem.
QSet<QString> stemsOf(const char* words) {
  QSet<QString> stems;
  for (const QString& word : QString::fromLatin1(words).split(u' ')) stems << stemOf(word);
  return stems;
}

/// What tells how something is said
const QSet<QString> kSmall = stemsOf(
    "a about actually after again ago all almost already alright also always am an and any anymore anyway "
    "are aren't as ask at away back be because been before better both but by can can't could did didn't "
    "do does doesn't doing don't done either else enough ever every everyone everything exactly far few "
    "fine first for forget fourth from get glad go going good got great guess had has hasn't hate have "
    "haven't he her him his hold hope how i i'd i'll i'm i've if in instead into is isn't it its just keep "
    "kind know last later leave let like lot love may maybe me mean might mind more much must my myself "
    "need never next nice no nobody none not nothing now of off oh ok okay on once one only or other ought "
    "our out over own perfect perhaps please precisely probably quite rather read ready real right said "
    "same say second see seem shall she should shouldn't since slightly so some somebody someone something "
    "soon sorry still such sure tell than thank that the their them then there there's these they they're "
    "thing think third this those though thought till tiny to today together tomorrow tonight too touch "
    "try two until up us use very wait want was wasn't way we we'll we're well were what when where which "
    "while who why will wish with without won't wonder would wouldn't wrong yeah yep yes yesterday yet you "
    "you're your yup");

/// What limits a request or asks for its opposite: no button goes without it, either.
const QSet<QString> kLimiting = stemsOf(
    "half only except apart else rest other others until till than more less not longest shortest loudest");
/// What picks one, forbids, puts off or takes back, whatever it is about
const QSet<QString> kTurning = stemsOf(
    "first last second third but next previous up down out off back again don't dont doesn't didn't isn't "
    "won't never no nope nah leave unless if or when whenever while yet later tomorrow already yesterday "
    "ago everything maybe perhaps sometimes somewhere elsewhere wait scrap used after before near both on "
    "word all short nobody mean nothing none without stop keep stay paragraph some most few couple");

/// What says something: "Ann and Bob" are one name, and "okay, undo that please" is "undo that".
QStringList wordsIn(const QStringList& signs) {
  // Both sets hold stems because the signs are stems already: "please" arrives as "pleas".
  static const QSet<QString> before =
                                 stemsOf("please pls kindly ok okay hey hi so oh hmm hm um uh well sorry"),
                             behind = stemsOf("please pls thanks thx now for ok okay");
  QStringList words;
  for (qsizetype i = 0; i < signs.size(); ++i) {
    const bool isOther =
        signs[i] == u"and" && signs.value(i + 1) == u"WHO" && !words.isEmpty() && words.last() == u"WHO";
    if (isOther)
      ++i;
    else if (!signs[i].isEmpty())
      words << signs[i];
  }
  while (words.size() > 1 && before.contains(words.first())) words.removeFirst();
  while (words.size() > 1 && behind.contains(words.last())) words.removeLast();
  // Empty signs, which stand for breaks, are gone by now, so callers may look at the first letter
  // of each word. The loops above stop at one word, so a lone "ok" or "thanks" survives.
  return words;
}

// A plural "s" counts only on words longer than three letters, so "Anns" fits "Ann" but "als" does
// not fit "al". An empty key fits nothing.
bool isSame(const Word& word, const Word& wanted) {
  const double count = wanted.key.toDouble();
  const auto number = count > 0 ? numberAt({word}, 0) : std::nullopt;  // "Speaker three"
  return !word.key.isEmpty() &&
         (withoutPossessive(word.key) == wanted.key ||
          (word.key == wanted.key + u's' && word.key.size() > 3) || (number && number->value == count));
}
bool isNear(const Word& word, const Word& wanted) {
  return isSame(word, wanted) || isMisspelled(word.key, wanted.key);
}

/// Which of the names begins there: whole, or as a word that nothing else is called. A slip comes last.
Sign nameAt(const Words& words, int at, const Names& names, const Names& others, const QString& text,
            bool (*isAlike)(const Word&, const Word&) = isSame) {
  // The first call compares with isSame. Only when that finds nothing does the function call
  // itself once more with isNear, whose result stands either way. A sign with its end equal to its
  // start means no name.
  const Word& word = words[at];
  const Words rest = words.sliced(at);
  const auto isCommon = [&] { return names.isCommon ? names.isCommon(word) : word.is("speaker"); };
  // Signals that a word is meant as a name even if it is a common one. A capital counts only after
  // another word with a key, since the first word of a sentence has one anyway.
  const bool isWrittenSo = word.key.endsWith(u"'s") || isAny(words.value(at - 1), "called named") ||
                           (at > 0 && !words[at - 1].key.isEmpty() && word.text[0].isUpper());
  const auto isCalledSo = [&](const Words& name) {
    return std::ranges::any_of(name, [&](const Word& one) { return isAlike(word, one); });
  };
  Sign longest = {at, at};
  for (qsizetype i = 0; i < names.names.size(); ++i) {
    const Words& wanted = names.words[i];
    // A whole name must match from here word for word, and if it is a single common word it also
    // needs isWrittenSo. A part must fit exactly one name among both lists: with "Ann Lee" and
    // "Bob Lee", "Ann" is enough but "Lee" is not.
    const bool isQuoted = word.isQuoted() && names.names[i].compare(word.text, Qt::CaseInsensitive) == 0,
               isWhole = std::ranges::mismatch(rest, wanted, isAlike).in2 == wanted.end() &&
                         (wanted.size() > 1 || isWrittenSo || !isCommon()),
               isPart = isCalledSo(wanted) && word.key[0].isLetter() && !numberAt({word}, 0) && !isCommon() &&
                        std::ranges::count_if(names.words + others.words, isCalledSo) == 1;
    const int end = at + (isWhole ? int(wanted.size()) : int(isQuoted || isPart));
    // Only a longer match replaces the one held, so among equals the name listed first wins.
    if (end > longest.end) longest = {at, end, names.names[i], text, isAlike == isNear};
  }
  return isAlike == isNear || longest.end > at ? longest : nameAt(words, at, names, others, text, isNear);
}

/// "Speaker 3", who has a name by now, or "the first speaker"
Sign speakerAt(const Words& words, int at, const Names& speakers) {
  const auto number = words[at].is("speaker") ? numberAt({words.value(at + 1)}, 0) : std::nullopt,
             place = number ? number : ordinalAt(words, at);
  if (!place) return {at, at};
  // Positive places count from one and negative ones from the end: with four speakers, 3 gives
  // index 2 and -1 gives index 3. Zero gives -1 and is turned down below.
  const int end = at + (number ? 2 : place->length + 1), count = int(speakers.names.size()),
            which = int(place->value) + (place->value < 0 ? count : -1);
  const bool isOne = which >= 0 && which < count && (number || words.value(end - 1).is("speaker"));
  return isOne ? Sign{at, end, speakers.names[which], QStringLiteral("WHO")} : Sign{at, at};
}

}  // namespace

// Takes off the first listed ending that leaves at least three letters, then one of a doubled last
// consonant: "stopping" becomes "stopp" and then "stop". In "does", "es" would leave two letters,
// so "s" goes instead. Vowels, "s" and "l" stay doubled, as in "tell".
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

// Signs and places get one entry each per step, breaks included, so the same index fits both. The
// places are added to whatever the list already holds.
QStringList signsOf(const Words& words, const Names& speakers, const Names& versions, QList<Sign>* places) {
  QStringList signs;
  for (int at = 0; at < words.size();) {
    const Word& word = words[at];
    const Sign named = nameAt(words, at, speakers, versions, QStringLiteral("WHO")),
               who = named.end > at ? named : speakerAt(words, at, speakers),
               version = nameAt(words, at, versions, speakers, QStringLiteral("VERSION"));
    const auto number = numberAt(words, at);
    // This is what remains if no case below applies. The order of the cases decides between them:
    // a speaker goes before a version, and both before quoted text, times and numbers. "half"
    // stays a word, because limitsRequest looks for it.
    Sign sign = {at, at + 1, {}, stemOf(word.key)};
    if (word.isBreak())
      sign.text = word.text == u"?" || word.text == u"(" ? word.text : QString();
    else if (who.end > at && word.isPlain())
      sign = who;
    else if (version.end > at)
      sign = version;
    else if (word.isQuoted())
      sign.text = QStringLiteral("TEXT");
    else if (clockAt(words, at))
      sign.text = QStringLiteral("TIME");
    else if (number && !word.is("half"))
      sign = {at, at + number->length, {}, QStringLiteral("NUMBER")};
    signs << sign.text;
    if (places) *places << sign;
    at = sign.end;
  }
  return signs;
}

// Requests that differ only in courtesy get the same number: "Can you undo that" counts as "undo
// that". wordsIn runs again after "can you", as a "please" may have stood behind it. Two hashes
// with different seeds fill the upper and lower 32 bits.
quint64 contentOf(const QStringList& signs) {
  QStringList words = wordsIn(signs);
  words.removeAll(QStringLiteral("?"));
  const bool isAsked = QStringList{"can", "could", "will", "would"}.contains(words.value(0));
  if (isAsked && words.value(1) == u"you")  // "Can you undo that?"
    words = wordsIn(words.sliced(2));
  const QString all = words.join(u' ');
  return quint64(hintOf(all)) << 32 | hintOf(all, 1);
}

// Gathers single words, neighbouring pairs, pairs with one word between them, and pieces of four
// letters. The seed keeps these kinds apart. "undo" becomes "<undo>" and gives "<und", "undo" and
// "ndo>", so a slightly different spelling still shares some hints. Placeholders are in capitals
// and are not cut up.
Hints hintsOf(const QStringList& signs) {
  constexpr int kPiece = 4;
  QStringList words = wordsIn(signs);
  const bool isAsked = words.removeAll(QStringLiteral("?")) > 0;
  Hints hints = {hintOf(isAsked ? QStringLiteral("?") : QStringLiteral("."))};
  // Runs one step past the last word, to pair it with the end mark "$".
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
  std::ranges::sort(hints);  // In any order, and each but once
  // unique drops only equal neighbours, so the sorting has to come first.
  hints.erase(std::unique(hints.begin(), hints.end()), hints.end());
  return hints;
}

// Looks the sign up as it is, so it must be a stem already.
bool isSmallWord(const QString& sign) { return kSmall.contains(sign); }
bool isSmall(const Word& word) { return isSmallWord(stemOf(word.key)); }
bool limitsRequest(const QString& sign) { return kLimiting.contains(stemOf(sign)); }
bool turnsRequest(const QString& sign) { return limitsRequest(sign) || kTurning.contains(stemOf(sign)); }

uint32_t companionOf(const QString& sign, int wish) { return hintOf(sign, uint32_t(wish) + 1); }

// The result depends on the part given to the sign before, so signs have to be read from left to
// right. The two arrays are paired by index, and that index goes into the hint: add to both alike,
// and expect moved pairs to give other hints.
Hints hintsAt(const QStringList& signs, qsizetype at, int wish, TextPart before) {
  const auto sign = [&](qsizetype place) -> QStringView {
    return place < 0 ? u"^" : place >= signs.size() ? u"$" : QStringView(signs[place]);
  };
  const uint32_t word = hintOf(sign(at)), last = hintOf(sign(at - 1)), next = hintOf(sign(at + 1)),
                 earlier = hintOf(sign(at - 2)), behind = hintOf(sign(at + 2)),
                 kind = hintOf(u"k", uint32_t(wish) + 1), part = hintOf(u"p", uint32_t(before) + 1);
  // Each stands by itself, or with another.
  const uint32_t all[] = {word, last, next, last, next, last, word, kind,
                          kind, kind, kind, part, part, part, part},
                 others[] = {0, 0, 0, earlier, behind, word, next, 0, last, next, word, 0, word, kind, next};
  Hints hints;
  for (uint32_t place = 0; place < std::size(all); ++place)  // The same words elsewhere are another hint.
    hints.push_back((all[place] * 31 + others[place]) * 2654435761U + place + 1);
  return hints;
}

// Reads the signs from left to right, keeping a few ways at once, and returns them with the
// likeliest first. Each way holds one part per sign. No signs give a single empty way.
std::vector<TextParts> textPartsOf(const QStringList& signs, int wish, const Classifier& classifier) {
  constexpr size_t kMost = 3;  // Of so many ways of reading what comes before, the likeliest goes on.
  // Likelihoods are summed as logarithms, so 1.4 means a way about four times less likely than the
  // best is dropped.
  constexpr float kHopeless = 1.4F;
  std::vector<TextParts> ways = {{}};
  for (qsizetype at = 0; at < signs.size(); ++at) {
    std::vector<TextParts> longer;
    for (const TextParts& way : ways) {
      const TextPart before = way.parts.empty() ? TextPart::None : way.parts.back();
      // The classifier must return at least kTextParts values, indexed by part.
      const auto likely = classifier(hintsAt(signs, at, wish, before));
      for (int next = 0; next < kTextParts; ++next) {
        const auto part = TextPart(next);
        const bool begins = part == TextPart::Begins || part == TextPart::OtherBegins;
        // A way can hold one text and one other text, as in replacing one with the other, but not
        // two beginnings of the same kind.
        if (begins && std::ranges::count(way.parts, part) > 0) continue;
        // The tiny addend keeps the logarithm finite when the classifier returns zero.
        longer.push_back({way.likely + std::log(likely[size_t(next)] + 1e-9F), way.parts, way.signs});
        longer.back().parts.push_back(part);
      }
    }
    std::ranges::sort(longer, std::greater(), &TextParts::likely);
    // The best way is never below its own limit, so the loop that follows stops there at the
    // latest and leaves at least one.
    longer.resize(std::min(longer.size(), kMost));
    while (longer.back().likely < longer[0].likely - kHopeless) longer.pop_back();
    ways = std::move(longer);
    // Builds the request as it reads around the texts: a text becomes a single TEXT where it
    // begins, and its further words vanish. Words that turn a request stay whatever their part, so
    // a "sometimes" taken for text is still seen.
    for (auto& [likely, parts, around] : ways)
      if (parts.back() == TextPart::None || turnsRequest(signs[at]))
        around << signs[at];  // "Replace winter with summer sometimes"
      else if (parts.back() == TextPart::Begins || parts.back() == TextPart::OtherBegins)
        around << QStringLiteral("TEXT");
  }
  return ways;
}
