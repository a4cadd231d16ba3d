/*
 * Finds the sentences of a transcript that a description in plain words means. sentencesAbout()
 * first tries the fixed kinds, such as a phone number, by how they sound, and then scores each
 * sentence by how many words of the description it has, helped by the topics in kTopics. For a
 * part, the best sentences are widened over neighbours of the same topic, and an ad also to where
 * it seems to end. Places are indexes into the list of spoken sentences throughout.
 */
#include "backend/assistant/sentence_search.h"

#include <QHash>
#include <QMap>
#include <QRegularExpression>
#include <QSet>
#include <algorithm>
#include <utility>

#include "backend/assistant/language/hints.h"

namespace {

/// Whoever describes more than that isn't searched for all of it.
constexpr qsizetype kMostWords = 30;
constexpr qsizetype kLongestAd = 8;  ///< sentences behind the last one that sounds like it

// Both tables use it differently. In kTopics names and words are separated by spaces; in kKinds
// names may have several words and are separated by "|", and `said` is a regular expression.
struct Called {
  const char* names;
  const char* said;
};
/// What a part is called by, and the words that are said there
constexpr Called kTopics[] = {
    {"ad advert advertise advertisement commercial sponsor promo promotion plug pitch spot infomercial",
     "sponsored sponsor discount code voucher coupon promo advertisement"},
    {"discount coupon voucher promo", "code discount coupon voucher promo"},
    {"advice tip recommendation", "tip tips advice recommend recommendation"},
    {"mic mike microphone", "microphone mic"},
    {"apology apologise apologize", "sorry apologies apologise apologize pardon"},
    {"greeting greet welcome hello", "welcome hello hi"},
    {"thank gratitude", "thanks thank grateful"},
    {"introduction introduce", "guest joined introduce name"},
    {"goodbye farewell sign-off", "goodbye bye farewell listening tuning watching"},
    {"swear curse profanity", "damn shit fuck fucking bitch bastard asshole crap"}};

/// What a passage is called by what it is, and how that sounds. Intro and outro are told by their place.
constexpr Called kKinds[] = {
    {"phone number|telephone number|mobile number|cell number|number",
     R"((?:\b(?:oh|zero|one|two|three|four|five|six|seven|eight|nine|double|triple)\b\W*|\d[ -]*){5,})"},
    {"email address|mail address", R"(@|\bat\b.*\bdot\b)"},
    {"web address|website|url|link", R"(\bdot [a-z]|[a-z]\.[a-z]|\bwww\b)"},
    {"promo code|discount code|voucher code", R"(\bcode\b)"},
    {"address|home address", R"(\b(?:street|road|lane|avenue|live at)\b)"},
    {"price|prices", R"([$£€]|\b(?:euros?|dollars?|pounds?|francs?|bucks|quid|cents|pence)\b)"},
    {"intro|outro", ""}};

// The plain comparison comes first and saves finding stems for equal words.
bool isSameWord(QStringView one, QStringView other) {
  return one == other || stemOf(one.toString()) == stemOf(other.toString());
}

/// "sponsored" for an "ad". Mostly nothing is known.
QStringList saidOf(const QString& word, bool (*isAlike)(QStringView, QStringView)) {
  // The first row with a matching name wins, so the order of kTopics matters: "promo" stands in
  // two rows and gets the words of the ad.
  for (const auto& [names, said] : kTopics)
    for (const QString& name : QString::fromLatin1(names).split(u' '))
      if (isAlike(word, name)) return QString::fromLatin1(said).split(u' ');
  return {};
}

/// Said beside everything, or in each description
bool isIdle(const QString& word) {
  // The spaces on both sides make it match whole words only: "par" isn't idle although "part" is.
  return QStringLiteral(
             " a an the this that these those it its it's he she they him her them his their we us our i me "
             "my you your one ones is are was were be been has have had having do does did can will would "
             "should to of in on at by for from with about and or but not no so very much many more most "
             "really just only also too where when what who which how while as if then than there here all "
             "any some part bit thing section segment passage moment sentence line word words mention "
             "mentions mentioning mentioned talk talks talking talked tell tells telling told say says "
             "saying said explain explains speak speaks describes describe story whole first second third "
             "last ")
      .contains(u' ' + word + u' ');
}

/// The words of a text as people compare them: without case and punctuation
QStringList spokenWords(const QString& text) { return plainText(text).split(u' ', Qt::SkipEmptyParts); }

}  // namespace

// Gives the text in the spelling of the transcript, or nothing as soon as one word has no
// counterpart or several. A word that is said stands for itself; only others are compared as
// misspellings, so "rivr" becomes "river" if no other spoken word is like it.
QString asSaid(const QString& text, const QStringList& spoken) {
  QSet<QString> said;
  for (const QString& sentence : spoken)
    for (const QString& word : spokenWords(sentence)) said << word;
  QStringList right;
  for (const QString& word : spokenWords(text).mid(0, kMostWords)) {
    QStringList alike;
    for (const QString& other : std::as_const(said))
      if (other == word || (!said.contains(word) && isMisspelled(word, other))) alike << other;
    if (alike.size() != 1) return {};
    right << alike;
  }
  return right.join(u' ');
}

bool isKindOfPassage(const QString& name) {
  return std::ranges::any_of(
      kKinds, [&](const auto& kind) { return QString::fromLatin1(kind.names).split(u'|').contains(name); });
}

// `among` limits which sentences are searched. `speakers` may be empty; otherwise it needs an
// entry for each sentence in `spoken`, as both are read with the same index.
SentencesAbout sentencesAbout(const QString& description, bool isPart, const QStringList& spoken,
                              const QList<qsizetype>& among, const QStringList& speakers) {
  for (const auto& [names, said] : kKinds) {
    if (!QString::fromLatin1(names).split(u'|').contains(description)) continue;
    const QRegularExpression sound(QString::fromUtf8(said), QRegularExpression::CaseInsensitiveOption);
    QList<qsizetype> places = among;
    places.removeIf([&](qsizetype place) { return !spoken[place].contains(sound); });
    // If no sentence sounds like that kind, its name is searched for as ordinary words below.
    if (places.isEmpty()) continue;
    const QString rest = QString(spoken[places[0]]).remove(sound);  // Another one needn't go, too.
    // The second value is true only for a single sentence in which nothing else sounds like a
    // kind. "Call 555 1234 or go to www" fails: without the number, "www" is still there.
    return {places, places.size() == 1 && std::ranges::none_of(kKinds, [&](const auto& kind) {
                      return *kind.said && rest.contains(QRegularExpression(QString::fromUtf8(kind.said)));
                    })};
  }
  QStringList words = spokenWords(description).mid(0, kMostWords);
  words.removeIf(isIdle);
  static const QRegularExpression advertises(
      "\\b(brought to you|supported by|short break|(percent|euros|dollars|pounds|bucks) off|"
      "pays? for (our|this|all)|for the price of|free (delivery|shipping|trial))\\b|% off");
  QHash<QString, QSet<qsizetype>> saying;  // the sentences that have a word
  for (const qsizetype place : among) {
    for (const QString& word : spokenWords(spoken[place])) saying[word] << place;
    // Files typical phrases of ads under a word from the ad topic, so that they are found where
    // nobody says "sponsored".
    if (spoken[place].contains(advertises)) saying["sponsored"] << place;
  }
  const auto placesOf = [&](const auto& isMeant) {
    QSet<qsizetype> all;
    for (const auto& [word, places] : saying.asKeyValueRange())
      if (isMeant(word)) all += places;
    return all;
  };
  QMap<qsizetype, int> found;
  QSet<qsizetype> ofTopic, meant;
  SentencesAbout about;
  bool isAd = false;
  for (const QString& word : std::as_const(words)) {
    QSet<qsizetype> places;
    // Misspellings are tried only when the exact round has found nothing.
    for (const auto isAlike : {isSameWord, isMisspelled}) {
      if (!places.isEmpty()) break;
      const QStringList topic = saidOf(word, isAlike);
      const auto isOfTopic = [&](const QString& other) { return topic.contains(other); };
      // For a part the topic goes before the word itself: "ad" means where sponsors are named, not
      // where somebody says "ad". Otherwise the topic is the last resort.
      if (isPart) ofTopic += places = placesOf(isOfTopic);
      isAd |= isPart && topic.contains("sponsored");
      if (places.isEmpty()) places = placesOf([&](const QString& other) { return isAlike(word, other); });
      if (places.isEmpty()) places = placesOf(isOfTopic);
      // One word that is found only as a misspelling makes this false for good; a word found
      // nowhere doesn't.
      about.isNamed &= places.isEmpty() || isAlike == isSameWord;
    }
    // A sentence gets one point for a word of the description, however often it says it.
    for (const qsizetype place : std::as_const(places)) ++found[place];
  }
  const int most = found.isEmpty() ? 0 : std::ranges::max(found);
  for (const auto& [place, count] : found.asKeyValueRange())
    if (count == most) meant << place;
  // "The ad for Flower Power" goes on where nobody says that name, and over some sentences in its midst.
  const qsizetype farthest = isAd ? 3 : 2;
  // Walks both ways from each best sentence, over a copy because `meant` grows meanwhile. With an
  // ad at 10 and topic sentences at 13 and 17, the gap of 3 is filled up to 13; 17 is 4 further on
  // and stays out.
  for (const qsizetype place : QSet<qsizetype>(meant))
    for (const int side : {-1, 1})
      for (qsizetype last = place, next = place; std::abs(next - last) <= farthest; next += side)
        if (ofTopic.contains(next))
          while (last != next) meant << (last += side);
  // An ad ends where somebody leads back, or with what they say in a row where that is nearly over.
  if (const auto last = std::ranges::max_element(ofTopic);
      isAd && last != ofTopic.end() && meant.contains(*last)) {
    // `end` is one behind the passage, so leadsBack() looks at the last sentence taken in, at
    // first the topic's own.
    qsizetype end = *last + 1;
    const auto leadsBack = [&] { return spoken[end - 1].contains("back to"); };
    const auto goesOn = [&] {
      return end < spoken.size() && !spoken[end].contains(u'?') &&
             (speakers.isEmpty() || speakers[end] == speakers[*last]);
    };
    while (goesOn() && end <= *last + kLongestAd && !leadsBack()) ++end;
    // If the last topic sentence is 20 and its speaker goes on to 22, `end` is 23 and 21 and 22
    // are added. If they go on to 24 without "back to", nothing is.
    if (leadsBack() || (!speakers.isEmpty() && !goesOn() && end <= *last + farthest))
      for (qsizetype place = *last + 1; place < end; ++place) meant << place;
  }
  // A QSet has no order, so the places are sorted for whoever reads them as a passage.
  about.places = meant.values();
  std::ranges::sort(about.places);
  // "The winter when he baked so much": most of it is there, and nowhere else.
  const bool isAhead = most > 1 && 2 * most > words.size() && about.places.size() == 1;
  // Clear if one sentence has all the words, or more than half of them and is the only place: 3 of
  // 5 is enough, 2 of 5 isn't. A description of idle words alone finds nothing and is never clear.
  about.isClear = most > 0 && (most >= words.size() || isAhead);
  return about;
}
