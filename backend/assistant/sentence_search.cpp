#include "backend/assistant/sentence_search.h"

#include <QMap>
#include <QSet>
#include <algorithm>

#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// "slips", "slipped" and "slipping" as "slip"
QString stemOf(QString word) {
  constexpr qsizetype kShortestStem = 3;
  for (const char* ending : {"'s", "s", "ing", "ed", "er", "e"})
    if (word.endsWith(QLatin1String(ending)) && word.size() - qsizetype(qstrlen(ending)) >= kShortestStem)
      word.chop(qsizetype(qstrlen(ending)));
  const bool isDoubled = word.size() > kShortestStem && word.back() == word[word.size() - 2] &&
                         !QStringView(u"aeious").contains(word.back());
  return isDoubled ? word.chopped(1) : word;
}

/// Also of "newbies"
QStringList wordsLike(const QString& word) {
  const QStringList alike = Lexicon::instance().alike(word);
  return alike.isEmpty() && word.endsWith(u's') ? Lexicon::instance().alike(word.chopped(1)) : alike;
}

QStringList wordsIn(const QString& sentence) { return plainText(sentence).split(u' ', Qt::SkipEmptyParts); }

/// Without words that are said beside everything
QStringList contentOf(const QString& text) {
  static const std::vector<int> idle =
      meanings({"filling", "telling", "mention", "says", "narrating", "about", "word"});
  const Words words = meantWords(text);
  const auto meanings = Lexicon::instance().meaningsIn(words);
  QStringList content;
  static const std::vector<std::pair<int, const char*>> kinds = {{meaning("advertisement"), "ad"},
                                                                 {meaning("sent off"), "goodbye"}};
  for (int at = 0; at < words.size(); ++at) {
    int kind = 0;  // "The mid-roll", "the sign-off", but not "the discount code"
    const bool isTold = !Lexicon::instance().saidOf(words[at].key).isEmpty();
    for (const Lexicon::Found& found : meanings[size_t(at)])
      for (const auto& [meant, name] : kinds)
        if (!isTold && found.meaning == meant && found.length > std::max(kind, 1)) {
          if (kind == 0) content << QLatin1String(name);
          kind = found.length;
        }
    at += std::max(0, kind - 1);
    if (kind > 0) continue;
    const bool isIdle = std::ranges::any_of(meanings[size_t(at)], [](const Lexicon::Found& found) {
      return found.length == 1 && std::ranges::find(idle, found.meaning) != idle.end();
    });
    const bool isPronoun =
        isAny(words[at], {"he", "she", "they", "him", "her", "them", "his", "their", "one", "ones"});
    if (!isIdle && !isPronoun && !words[at].key.isEmpty()) content << words[at].key;
  }
  return content;
}

bool isOf(const QString& word, int meaning) {
  return std::ranges::any_of(Lexicon::instance().meaningsIn(wordsOf(word))[0],
                             [&](const Lexicon::Found& found) { return found.meaning == meaning; });
}

}  // namespace

QStringList tellingWords(const QString& text) {
  const QStringList content = contentOf(text);
  return content.isEmpty() ? wordsIn(text) : content;
}

bool isSameWord(const QString& one, const QString& other) {
  return one == other || stemOf(one) == stemOf(other);
}

SentencesAbout sentencesAbout(const QString& description, bool isPart, const QStringList& spoken,
                              const QList<qsizetype>& among) {
  QList<QStringList> said;
  for (const QString& sentence : spoken) said << wordsIn(sentence);
  QStringList words = contentOf(description);
  QMap<qsizetype, int> found;
  QSet<qsizetype> ofKind;  // sentences of an advertisement
  static const int adPart = meaning("ad part");
  const bool mayBeAd = isPart && words.size() > 1 && isOf(words.last(), adPart);  // "the Flower Power spot"
  if (mayBeAd) words.removeLast();
  for (const QString& word : words) {
    const auto placesOf = [&](const auto& isMeant) {
      QList<qsizetype> places = among;
      places.removeIf([&](qsizetype place) { return std::ranges::none_of(said[place], isMeant); });
      return places;
    };
    QList<qsizetype> places = placesOf([&](const QString& other) { return other == word; });
    const QStringList kind = Lexicon::instance().saidOf(word);
    const auto isOfKind = [&](const QString& other) { return kind.contains(other); };
    if (isPart && !kind.isEmpty()) {
      places = placesOf(isOfKind);
      ofKind += QSet<qsizetype>(places.begin(), places.end());
    }
    if (places.isEmpty()) places = placesOf([&](const QString& other) { return isSameWord(word, other); });
    if (places.isEmpty()) places = placesOf(isOfKind);
    if (places.isEmpty())
      places = placesOf([alike = wordsLike(word)](const QString& other) {
        return std::ranges::any_of(alike, [&](const QString& same) { return isSameWord(same, other); });
      });
    if (places.isEmpty())
      places = placesOf([&](const QString& other) {
        return isMisspelled(word, other) || isMisspelled(word, stemOf(other));
      });
    for (const qsizetype place : std::as_const(places)) ++found[place];
  }
  SentencesAbout about;
  int most = 0, next = 0;
  for (const int count : found)
    if (count > most)
      next = std::exchange(most, count);
    else if (count < most)
      next = std::max(next, count);
  QSet<qsizetype> meant;
  for (const auto& [place, count] : found.asKeyValueRange())
    if (count == most) meant << place;
  // "Where I thank the listeners": of several, one may have the words that mostly tell nothing.
  constexpr qsizetype kLong = 6;
  QSet<qsizetype> closer;
  for (const QString& word : wordsIn(description))
    for (const qsizetype place : std::as_const(meant))
      if (word.size() >= kLong && !words.contains(word) &&
          std::ranges::any_of(said[place], [&](const QString& other) { return isSameWord(word, other); }))
        closer << place;
  if (meant.size() > 1 && !closer.isEmpty()) meant = closer;
  if (mayBeAd) {
    const QStringList kind = Lexicon::instance().saidOf(QStringLiteral("ad"));
    for (const qsizetype place : among)
      if (std::ranges::any_of(said[place], [&](const QString& other) { return kind.contains(other); }))
        ofKind << place;
    if (!std::ranges::all_of(meant, [&](qsizetype place) { return ofKind.contains(place); })) ofKind.clear();
  }
  // "The ad for Flower Power" goes on where nobody says that name.
  for (const qsizetype place : QSet<qsizetype>(meant))
    for (const int side : {-1, 1})
      for (qsizetype beside = place + side; ofKind.contains(place) && ofKind.contains(beside); beside += side)
        meant << beside;
  about.places = meant.values();
  std::ranges::sort(about.places);
  // "The winter when he baked so much": most of it is there, and nowhere else.
  // Not so where two things are told: "the brick and the microphone".
  const bool isAhead = most > 1 && 2 * most > words.size() && next <= most - 2 &&
                       !description.contains(QStringLiteral(" and "), Qt::CaseInsensitive);
  about.isClear = (most > 0 && most == words.size()) || (isAhead && meant.size() == 1);
  return about;
}

qsizetype sentenceLike(const QString& quote, const QStringList& spoken) {
  constexpr double kAlike = 0.7;
  const QStringList words = wordsIn(quote);
  if (words.size() < 3) return -1;
  qsizetype best = -1;
  double most = kAlike;
  for (qsizetype place = 0; place < spoken.size(); ++place) {
    const QStringList said = wordsIn(spoken[place]);
    const auto shared = std::ranges::count_if(words, [&](const QString& word) {
      return std::ranges::any_of(
          said, [&](const QString& other) { return isSameWord(word, other) || isMisspelled(word, other); });
    });
    const double alike = 2.0 * double(shared) / double(words.size() + said.size());
    if (alike > most) best = place;
    most = std::max(most, alike);
  }
  return best;
}
