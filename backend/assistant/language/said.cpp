#include "backend/assistant/language/said.h"

#include <QRegularExpression>
#include <ranges>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/sentence_search.h"
#include "backend/text/spoken_kinds.h"

namespace {

using Unit = Amount::Unit;
using Role = Amount::Role;

constexpr std::string_view kAll = "all everyone everybody everything anyone";

struct Measure {
  std::string_view names;
  Unit unit = Unit::None;
  double worth = 1;
  bool isAlone = false;  ///< It needs no number.
};
const Measure kMeasures[] = {{"db dbs decibel decibels", Unit::Decibels},
                             {"percent per", Unit::Percent},  // "Per cent"
                             {"x times", Unit::Times},
                             {"lufs steps changes edits things"},
                             {"quarter quarters", Unit::Times, 0.25},
                             {"thirds", Unit::Times, 1 / 3.0},
                             {"ms msec millisecond milliseconds", Unit::Milliseconds},
                             {"s sec secs second seconds", Unit::Milliseconds, 1000},
                             {"m min mins minute minutes", Unit::Milliseconds, 60'000},
                             {"h hour hours", Unit::Milliseconds, 3'600'000},
                             {"twice double", Unit::Times, 2, true},
                             {"triple", Unit::Times, 3, true},
                             {"halve halved halving", Unit::Half, 0, true},
                             {"bit little slightly touch notch tad somewhat", Unit::Little, 0, true},
                             {"lot much considerably", Unit::Lot, 0, true}};

/// What is counted there, or is an amount by itself
const Measure* measureOf(const Word& word, bool isCounted) {
  const auto* const measure = std::ranges::find_if(
      kMeasures, [&](const Measure& one) { return isAny(word, one.names) && (isCounted || one.isAlone); });
  return measure == std::end(kMeasures) ? nullptr : measure;
}

/// Where all of it is
constexpr std::string_view kWhole =
    "text transcript recording episode podcast show audio voice speaker's speech between front";

/// What a part may be called
constexpr std::string_view kParts = "sentence line question answer part bit";

/// Whether what comes next tells what something is after, or before
int sideOf(const Word& word) { return int(isAny(word, "after following behind")) - int(word.is("before")); }

/// "Louder than the cars": several things
bool areThings(const Word& thing) {
  return thing.key.endsWith(u's') && !thing.key.contains(u'\'') && !thing.key.endsWith(u"ss") &&
         !isSmall(thing);
}

/// What a number without a unit stands behind, where it tells how much something changes
constexpr std::string_view kChanged =
    "it him her them that this those these volume level gain master player speed loudness exciter sublift "
    "dravelor bass noise music pause pauses gap gaps silence silences set add take back make another raise "
    "lower drop increase lift monitor play playback";

/// "Half of the pauses", "50 % of the ums": that tells which, and not how much. "Half of the bass" does.
bool isShareOfThings(const Words& words, int at) {
  const auto number = numberAt(words, at);  // "At most three of them"
  if (number && words.value(at + number->length).is("of") &&
      isAny(words.value(at + number->length + 1), "them these those"))
    return !ordinalAt(words, at - 1);
  if (!isAny(words[at], "half quarter quarters thirds percent")) return false;
  const int next = at + 1;
  while (isAny(words.value(++at), "of the all my our his her these long")) continue;
  const QString& thing = words.value(at).key;
  return at > next && thing.endsWith(u's') && !thing.endsWith(u"ss") && !isSmall(words[at]);
}

/// "Everything but the ad can go" as "keep only the ad", "keep all but the ad" as "delete the ad"
Words withoutExcept(const Words& words) {
  static constexpr std::string_view
      kKept = "keep keeps stay stays leave remain remains retain preserve",
      kGone = "delete remove cut drop lose go goes out away erase kill gone rid trash chuck kick throw scrap";
  int all = 0, but = 0;
  for (; but < words.size() &&
         (all == 0 || !isAny(words[but], "but except excluding besides apart other isn't"));
       ++but)
    if (isAny(words[but], kAll) || isAny(words[but], "nothing nobody"))
      all = but + 1;
    else if (!isAny(words[but], "of it this in that who else"))
      all = 0;
  int begin = but + 1;
  while (isAny(words.value(begin), "for from than")) ++begin;
  int end = begin;
  while (end < words.size() && words[end].kind != Word::Kind::Break && !isAny(words[end], kKept) &&
         !isAny(words[end], kGone) && !isAny(words[end], "can should must may has could as at"))
    ++end;
  if (end == begin || begin > words.size()) return words;
  bool isKept = false, isGone = false;
  for (int at = 0; at < words.size(); ++at) {
    if (at == all - 1) at = end;  // What stands around it
    const Word word = words.value(at);
    isKept |= isAny(word, kKept);
    isGone |= isAny(word, kGone);
    const bool isOther = word.kind == Word::Kind::Quoted || isAny(word, "as alone up down at not");
    if (isOther || (!word.key.isEmpty() && !isSmall(word) && !isAny(word, kKept) && !isAny(word, kGone)))
      return words;
  }
  if (!isKept && !isGone) return words;
  const bool isNone = isAny(words[all - 1], "nothing nobody"), isOnlyLeft = isGone != isNone;
  Words plain = {{.text = isOnlyLeft ? "keep" : "delete", .key = isOnlyLeft ? "keep" : "delete"}};
  if (isOnlyLeft) plain << Word{.text = "only", .key = "only"};
  return plain + words.sliced(begin, end - begin);
}

/// "The phone number" as one word that does what "the ad" does: each passage that is called by what it is
Words withPassages(Words words) {
  Words all;
  if (words.size() > 1) words.removeIf([](const Word& word) { return word.is("please"); });
  while (words.size() > 2 && words[1].kind == Word::Kind::Break &&
         isAny(words[0], "sorry ah oh hm hmm ok okay well hey um uh"))
    words.remove(0, 2);  // "Sorry, six thousand"
  if (words.size() > 2 && isAny(words[0], "also now then and next") && beginsAsRequest(words[1].text))
    words.removeFirst();  // "Now cut the ad"
  for (int at = 0; at < words.size(); ++at) {
    if (words[at].is("after") && words.value(at + 1).is("all") && words.value(at + 2).key.isEmpty()) {
      ++at;  // "I want it back after all"
      continue;
    }
    const Word &before = words.value(at - 1), next = words.value(at + 1);
    const bool isNamed =
        at == 1 || before.text.endsWith(u"'s") || isAny(before, "the this that our my his her their whole");
    for (const int length : {2, 1}) {
      const QString name = length == 2 ? words[at].key + u' ' + next.key : words[at].key;
      const Word behind = words.value(at + length);
      const bool isPart = behind.key.isEmpty() || isSmall(behind) || isAny(behind, kParts) ||
                          isAny(behind, kWays);  // "Intro music"
      const bool isHis = before.text.endsWith(u"'s") || isAny(before, "his her my their our");
      if (!isNamed || !isPart || !isKindOfPassage(name) || (name == u"number" && !isHis)) continue;
      all << Word{words[at].kind, name, QStringLiteral("ad"), words[at].begin, words[at + length - 1].end};
      at += length;
      break;
    }
    const auto isName = [&](int of) {
      return of < words.size() && !words[of].key.isEmpty() && words[of].text[0].isUpper();
    };
    if (isAny(words.value(at), kAds) && isAny(words.value(at + 1), "for from by") && isName(at + 2)) {
      all << words[at];  // "The ad for Flower Power"
      for (at += 2; isName(at); ++at) all.last().text += u' ' + words[at].text;
    }
    if (at < words.size()) all << words[at];
  }
  return all;
}

}  // namespace

Said::Said(const QString& request, const KnownRecording& recording)
    : Said(request, withoutExcept(withPassages(wordsOf(request))), {recording.speakers, isCommon},
           {recording.compositions, isCommon}) {}

Said::Said(const QString& request, const Words& words, const Names& speakers, const Names& versions)
    : request_(request),
      words_(words),
      knownSpeakers_(speakers),
      knownVersions_(versions),
      signs_(signsOf(words_, speakers, versions, &places_)),
      used_(size_t(words_.size())),
      heard_(used_) {
  for (const Sign& sign : std::as_const(places_)) {
    if (sign.text == u"WHO") speakers_ << sign;
    if (sign.text == u"VERSION") versions_ << sign;
  }
  for (qsizetype i = 1; i < places_.size(); ++i)  // "Ann's phone number" as "the ad"
    if (places_[i - 1].text == u"WHO" && isAt(places_[i].begin, "ad"))
      signs_[i - 1] = places_[i - 1].text = QStringLiteral("the");
  findExcepted();
  for (qsizetype i = 1; i < places_.size(); ++i)  // "Everyone except Ann" are some, as "Bob" is.
    if (exceptEnd_ > 0 && places_[i].begin == exceptBegin_ && isAt(places_[i - 1].begin, kAll))
      signs_[i - 1] = signs_[i] = QString();
  findLimit();
  findAmounts();
  findPlace();
}

QString withQuotes(const QString& request, const QString& spoken) {
  constexpr qsizetype kFewest = 3,
                      kMostWords = 100;  ///< Nobody quotes in longer ones, and it would take long.
  static const QStringList idle = {"first of all ", "on second thought ", "on second thoughts ",
                                   "second thoughts ", "by the way "};
  const Words words = wordsOf(request);
  const auto isPlain = [&](qsizetype at) { return at < words.size() && words[at].kind == Word::Kind::Plain; };
  QString quoted;
  qsizetype copied = 0;
  for (qsizetype at = 0; at < words.size() && words.size() <= kMostWords; ++at) {
    const bool isBeside = isAny(words.value(at - 1), "before after behind") && isPlain(at) &&
                          !isCommon(words[at]) && spoken.contains(u' ' + words[at].key + u' '),
               isWord = isBeside || (words.value(at - 1).is("word") && words.value(at - 2).is("the") &&
                                     isPlain(at) && (!isPlain(at + 1) || !isSmall(words[at])));
    qsizetype end = isWord ? at + 1 : at;
    bool isIdle = false, isSaid = !spoken.isEmpty();
    QString text;
    int special = 0;  ///< Words that requests don't have, or two others
    for (qsizetype next = at; isPlain(next) && (isSaid || next < at + kFewest) && !isIdle; ++next) {
      text += QString(words[next].key).remove(u'\'') + u' ';
      isIdle = idle.contains(text) && words.size() > next + 1;  // It tells nothing, nor a place.
      isSaid = isSaid && spoken.contains(u' ' + text);
      const qsizetype length = next + 1 - at;
      if (!isSmall(words[next])) special += isCommon(words[next]) ? 1 : 2;
      if (isIdle || (isSaid && length >= kFewest && special + int(length > kFewest) > 1)) end = next + 1;
    }
    if (end == at) continue;
    const qsizetype begin = words[at].begin, behind = words[end - 1].end;
    quoted += request.mid(copied, begin - copied);
    if (!isIdle) quoted += u'"' + request.mid(begin, behind - begin) + u'"';
    copied = behind;
    at = end - 1;
  }
  return quoted + request.mid(copied);
}

bool Said::isJoint(int at) const {
  if ((isAt(at, "but") && isAt(at - 1, kAll)) || isAt(at - 2, "between"))  // "Everybody but Ann"
    return false;
  const bool isNamed =
      std::ranges::find(speakers_, at, &Sign::end) != speakers_.end() &&
      std::ranges::find(speakers_, at + 1, &Sign::begin) != speakers_.end();  // "Ann and Bob"
  return !isNamed && (words_[at].kind == Word::Kind::Break || isAt(at, "and then also but plus because"));
}

bool Said::isOfChange(int begin, int end) const {
  const auto isThing = [&](int at) {  // "Episode 12", "my 2 cats", "at 8 pm"
    const Word word = words_.value(at);
    return word.kind == Word::Kind::Plain && !word.key.isEmpty() && !isSmall(word) && !isAny(word, kWays) &&
           !isAny(word, kChanged);
  };
  const auto last = isAt(end, "to and till until") ? numberAt(words_, end + 1) : std::nullopt;
  const Measure* const unit = last ? measureOf(words_.value(end + 1 + last->length), true) : nullptr;
  if (isAt(begin, "half") || isAt(begin - 1, "minute second") ||
      (unit && unit->unit == Unit::Milliseconds))  // "10 to 20 seconds"
    return true;
  int at = begin - 1;
  bool isGoal = false;
  for (; isAt(at,
              "minus plus to by at over above under below than be about around exactly just roughly only a "
              "-> maximum max most");
       --at)
    isGoal |= isAt(at, "to be");
  const bool isAlone = at < 0 || (words_[at].kind == Word::Kind::Break && words_[at].text != u"("),
             isEnd = end == words_.size() || words_[end].kind == Word::Kind::Break || isAt(end, kWays);
  const auto ends = [&](const auto& one) { return one.end == at + 1; };
  return !isThing(end) &&
         (isAlone ? isEnd
                  : (isGoal && !numberAt(words_, at)) || words_[at].kind == Word::Kind::Quoted ||
                        isAt(at, kWays) || isAt(at, kChanged) || std::ranges::any_of(speakers_, ends) ||
                        std::ranges::any_of(amounts_, ends));
}

void Said::findAmounts() {
  const auto word = [&](int at) { return words_.value(at); };
  for (int at = 0; at < words_.size(); ++at) {
    const auto name = std::ranges::find(speakers_, at, &Sign::begin);
    if (name != speakers_.end() || isInLimit(at)) {  // "Speaker 3"
      at = (isInLimit(at) ? limitEnd_ : name->end) - 1;
      continue;
    }
    const auto number = numberAt(words_, at), clock = clockAt(words_, at);
    const bool isCounted = number || isAt(at, "a an another first last");
    int end = at + (number ? number->length : int(isCounted));
    while (isCounted && isAt(end, "a an full whole good more extra of another")) ++end;
    Amount amount = {.begin = at, .end = at + 1};
    if (clock) {
      amount = {
          .number = clock->value, .unit = Unit::Milliseconds, .isMoment = true, .begin = at, .end = at + 1};
    } else if (const Measure* const measure = measureOf(word(end), isCounted)) {
      amount.number = (number ? number->value : 1) * measure->worth;
      amount.unit = measure->unit;
      if (isAt(end + 1, "and") && isAt(end + 3, "half")) {  // "A second and a half"
        amount.number += measure->worth / 2;
        end += 3;
      }
      amount.end = end + 1;
      const int whole = end + 3;  // "A quarter of a minute"
      if (const Measure* const of = measureOf(word(whole), true);
          of && of->unit == Unit::Milliseconds && amount.is(Unit::Times) && isAt(end + 1, "of") &&
          isAt(end + 2, "a an")) {
        amount.number *= of->worth;
        amount.unit = of->unit;
        amount.end = whole + 1;
      }
    } else if (number && isOfChange(at, at + number->length)) {
      amount.isMoment = isAt(at - 1, "minute second") && !isAt(at, "half");  // "Minute two"
      amount.number = number->value * (amount.isMoment ? measureOf(word(at - 1), true)->worth : 1);
      amount.unit = amount.isMoment ? Unit::Milliseconds : isAt(at, "half") ? Unit::Half : Unit::None;
      amount.end = at + number->length;
    } else {
      at += number ? number->length - 1 : 0;
      continue;
    }
    const Word next = word(amount.end);
    const bool isFurther = next.is("too") || isAny(next, kWays);
    amount.isSigned = isAt(at - 1, "minus plus");
    if (isAt(at - 1, "minus")) amount.number = -amount.number;
    amount.isThere = amount.is(Unit::Milliseconds) &&
                     (isAt(at - 1, "is") || (isAt(at - 1, "for") && isAt(at - 2, "silent quiet")) ||
                      isAny(next, "pause silence gap hole break dead") ||
                      (next.is("of") && isAt(amount.end + 1, "nothing silence")));
    int before = at - 1;
    while (isAt(before, "minus plus about around exactly just roughly a only")) --before;
    amount.isChange = isAt(at, "another") || isAt(before, "by add") ||
                      isAny(next, "shorter longer off from more less extra");
    if (isAt(before, "over than above exceeding"))
      amount.role = Role::Over;
    else if (!isFurther && isAt(before, "to at is be under below most maximum max -> with"))
      amount.role = Role::To;
    amount.isMoment |= amount.is(Unit::Milliseconds) && isAt(at - 1, "at");
    amounts_ << amount;
    at = amount.end - 1;
  }
}

int Said::partEnd(int at, int side) const {
  const int begin = at + int(isAt(at, "the each every"));
  const auto name = std::ranges::find(speakers_, begin, &Sign::begin);
  int end = name == speakers_.end() ? begin : name->end;
  const auto place = ordinalAt(words_, end);
  if (place) end += place->length;
  const auto count = place && !isAt(end, "half") ? numberAt(words_, end) : std::nullopt;
  if (count) end += count->length;
  if (place && isAt(end, "half") && measureOf(words_.value(end + 1), true)) ++end;  // "The first half minute"
  const Word word = words_.value(end);
  const Measure* const length = place ? measureOf(word, true) : nullptr;
  const bool isLength = length && length->unit == Unit::Milliseconds,  // "The first 30 seconds"
      isOne = (side != 0 || count) && place && (word.key.isEmpty() || word.is("one")),
             isSpeech = name != speakers_.end() && isAny(word, "part speech") &&  // "5 seconds of Bob's part"
                        measureOf(words_.value(at - 2), true),
             isMoment = side != 0 && clockAt(words_, end),
             isPart = isAny(word, "answer reply turn question") || (!place && isAny(word, kAds)) ||
                      ((end > begin || isAt(at, "each every")) && isAny(word, "sentence line"));
  if (const int told = descriptionEnd(end + 1); told > end + 1) return told;
  if (side == 0 && clockAt(words_, end) && isAt(end + 1, "to and until till") && clockAt(words_, end + 2))
    return end + 3;
  return isLength || isSpeech || isOne || isMoment || isPart || (side != 0 && word.kind == Word::Kind::Quoted)
             ? std::min(end + 1, int(words_.size()))
             : at;
}

void Said::findLimit() {
  for (int at = 0; at < words_.size(); ++at) {
    const int side = sideOf(words_[at]);
    const bool isIn = isAt(at, "in") && isAt(at + 1, "it") &&  // "The ums in it"
                      !hasAny(words_, "with without");
    if ((side == 0 && !isOfEdit(at) && !isAt(at, "in from of within inside during for between")) ||
        isAt(at - 1, "rid front ahead instead"))
      continue;
    int end = isIn || isOfEdit(at) ? std::min(at + 2 + int(isAt(at + 1, "the")), int(words_.size()))
                                   : partEnd(at + 1, side);
    const bool isEnd = isAt(at, "from between") && isAt(end, "to until till and");  // "From the ad to ..."
    if (end == at + 1 || isEnd) continue;
    if (limitEnd_ > 0) {
      hasMoreLimits_ = true;
      return;
    }
    while (isAt(end, "of") && partEnd(end + 1, 0) > end + 1) end = partEnd(end + 1, 0);
    limitBegin_ = limitAt_ = at;
    limitEnd_ = end + int(isAt(end, "only"));
    side_ = side;
    for (; isAt(limitBegin_ - 1, "only but not except excluding"); --limitBegin_)
      isLimitExcept_ |= isAt(limitBegin_ - 1, "not except excluding") ||
                        isAt(limitBegin_ - 2, "everywhere all everything anywhere");
    at = limitEnd_ - 1;
  }
}

Said Said::withoutLimit() const {
  Words words = words_;
  if (exceptEnd_ > 0) {
    const auto all = std::find_if(words.begin(), words.begin() + exceptBegin_,
                                  [](const Word& word) { return isAny(word, "everyone everybody"); });
    if (all != words.begin() + exceptBegin_)
      *all = words[speakers_[0].begin];  // "Everyone but Ann" are some.
  }
  const bool isKnown = side_ != 0 && words_.value(limitEnd_ - 1).kind == Word::Kind::Quoted;
  for (int at = int(words.size()); at-- > 0;)
    if ((isInLimit(at) && !isKnown) || at == countAt_ || (at >= exceptBegin_ && at < exceptEnd_))
      words.removeAt(at);
  return with(words);
}

void Said::findExcepted() {
  for (const Sign& speaker : std::as_const(speakers_)) {
    int at = speaker.begin - 1;
    while (isAt(at, "for from the speaker")) --at;
    const Word word = words_.value(at), before = words_.value(at - 1);
    const bool isMore = exceptEnd_ > 0 && at == exceptEnd_ && word.is("and"),
               isAll = std::any_of(words_.begin() + std::max(0, at - 2), words_.begin() + std::max(0, at),
                                   [](const Word& one) { return isAny(one, kAll); }),
               isBehind = isAt(speaker.end, "excluded excepted aside"),
               isOther = isAny(word, "except excluding besides apart") || (word.is("but") && isAll) ||
                         (isAny(word, "not leave keep") && isAny(before, "but and"));
    if (!isMore && !isOther && !isBehind) continue;
    if (exceptEnd_ == 0) exceptBegin_ = isBehind ? speaker.begin : at - int(isAny(before, "but and"));
    exceptEnd_ = speaker.end + int(isBehind);
    while (isAt(exceptEnd_, "alone as is are in be")) ++exceptEnd_;
    excepted_ << speaker.name;
  }
}

std::optional<Quantity> Said::placeAt(int at) const {
  if (const auto place = ordinalAt(words_, at))  // "The first half" is no sentence.
    return isAt(at + place->length, "half") && !measureOf(words_.value(at + place->length + 1), true)
               ? std::nullopt
               : place;
  const int named = at - 1 - int(isAt(at - 1, "number"));
  const bool isAmount = std::ranges::find(amounts_, at, &Amount::begin) != amounts_.end(),
             isNumbered = isAt(named, "sentence sentences line lines");
  return isNumbered && !isAmount ? numberAt(words_, at) : std::nullopt;
}

void Said::findPlace() {
  for (int at = 0; at < words_.size(); ++at) {
    if (isAt(at, "keep leave") && isAt(at - 1, "but")) break;  // "... but keep the last sentence"
    const bool isVerb = isAt(at, "last") && isAt(at - 1, "should must to can");
    const bool isUnit = std::ranges::any_of(  // "Half a second"
        amounts_, [=](const Amount& amount) { return amount.begin < at && at < amount.end; });
    const auto place = isInLimit(at) || isVerb || isUnit ? std::nullopt : placeAt(at);
    const bool isNext = isAt(at, "one") && isAt(at + 1, "after before");
    const Word end = words_.value(at + 1);
    const bool isGoal = end.key.isEmpty() && !isAt(at - 1, "the and or");
    if (place_ != 0 && place && isGoal) {  // "Put the last sentence first"
      goal_ = int(place->value);
      continue;
    }
    if (place_ != 0 && (place || isNext)) hasMorePlaces_ = true;
    if (place_ == 0 && !place && isAt(at, "sentences lines") && sideOf(words_.value(at + 1)) != 0)
      if (const auto count = numberAt(words_, at - 1)) {  // "The two sentences after ..."
        count_ = int(count->value);
        countAt_ = at - 1;
      }
    if (place_ != 0 || !place) continue;
    place_ = int(place->value);
    placeBegin_ = at;
    placeEnd_ = at + place->length;
    at += place->length - 1;
    if (const auto count = numberAt(words_, at + 1)) count_ = int(count->value);
    int next = placeEnd_;
    while (isAt(next, "and to or till until through -") || words_.value(next).text == u",") ++next;
    if (next > placeEnd_ && !ordinalAt(words_, placeBegin_) && numberAt(words_, next)) hasMorePlaces_ = true;
  }
}

std::optional<std::pair<Said, Said>> Said::eachPlace() const {
  int next = placeEnd_;
  while (isAt(next, "and the")) ++next;
  const bool isNumbered = place_ != 0 && !ordinalAt(words_, placeBegin_);  // "Sentence 3 and 4"
  const auto other = place_ == 0 || next == placeEnd_ ? std::nullopt
                     : isNumbered                     ? numberAt(words_, next)
                                                      : ordinalAt(words_, next);
  if (!other || isInLimit(next)) return std::nullopt;
  return std::pair(with(words_.first(placeEnd_) + words_.sliced(next + other->length)),
                   with(words_.first(placeBegin_) + words_.sliced(next)));
}

bool Said::readAs(int wish) {
  used_.assign(used_.size(), false);
  heard_ = used_;
  if (limitText_.end > 0) limitBegin_ = limitAt_ = limitEnd_ = side_ = 0;
  limitText_ = {};
  texts_[0] = texts_[1] = {};
  QStringList signs;
  for (const Sign& sign : std::as_const(places_)) signs << sign.text;
  const auto ways = textPartsOf(signs, wish, learned().texts);
  const auto known = std::ranges::find_if(
      ways, [&](const TextParts& way) { return learned().examples.value(contentOf(way.signs)) == wish; });
  const bool isExample = known != ways.end();
  const auto& [likely, parts, around] = isExample ? *known : ways[0];
  areTextsSure_ = isExample || ways.size() == 1;
  signs_ = around;
  for (size_t i = 0; i < parts.size(); ++i) {
    const Sign& sign = places_[qsizetype(i)];
    Sign& text = texts_[parts[i] >= TextPart::OtherBegins];
    if (parts[i] != TextPart::None && !isAt(sign.begin, "->"))
      text = {text.end == 0 ? sign.begin : text.begin, sign.end};
  }
  for (Sign& text : texts_)
    for (int at = text.begin + 1; at < text.end; ++at)
      if (isAt(at, "everywhere") || (isAt(at, "in") && isAt(at + 2, "whole entire")))
        text.end = at;       // "Change it to Robert in the whole text"
  for (Sign& text : texts_)  // "Only the last “gold”"
    for (int at = text.begin; at < text.end; ++at)
      if (words_[at].kind == Word::Kind::Quoted) text = {at, at + 1};
  for (const int which : {1, 0})  // It only tells where.
    if (texts_[which].begin < limitEnd_ && texts_[which].end > limitBegin_ && !isOfEdit(limitAt_))
      texts_[which] = which == 0 ? std::exchange(texts_[1], {}) : Sign();
  for (Sign& text : texts_)  // "Change that to ..." names none.
    if (text.end == text.begin + 1 && isAt(text.begin, "that this it them")) text = {};
  if (Sign& other = texts_[1]; other.end > 0 && words_[other.end - 1].kind == Word::Kind::Plain) {
    const bool isName = words_[other.begin].text[0].isUpper();
    const auto goesOn = [=](const Word& word) {
      return word.kind == Word::Kind::Plain && !word.key.isEmpty() && !isSmall(word) &&
             (isName ? word.text[0].isUpper() : !isCommon(word));
    };
    while (isName && other.end - 1 > other.begin && isSmall(words_[other.end - 1]) &&
           words_[other.end - 1].text[0].isLower())
      --other.end;                                        // "It's called Green Fingers now"
    while (goesOn(words_.value(other.end))) ++other.end;  // "40 sq ft"
    const auto isNamed = [&](int at) {
      return std::ranges::any_of(places_, [=](const Sign& sign) {
        return sign.begin <= at && at < sign.end && !sign.name.isEmpty();
      });
    };
    while (isName && other.begin > 1 && goesOn(words_[other.begin - 1]) && !isNamed(other.begin - 1))
      --other.begin;  // "Soup Final"
    areTextsSure_ |= isName && other.end == words_.size();
  }
  const Sign &text = texts_[0], &other = texts_[1];
  if (text.end > 0 && other.begin == text.end + 1 && isAt(text.end, "is was are") &&
      words_[text.begin].kind == Word::Kind::Plain)
    areTextsSure_ = false;  // "This episode is about night trains"
  findTextBeside();
  return isExample;
}

int Said::descriptionEnd(int at) const {
  if (at < 1 || !isAt(at, "where when about with") ||
      !(isAt(at - 1, kParts) ||
        isAt(at - 1,
             "section story moment scene passage says said business thing stuff joke anecdote place")))
    return at;
  const auto isGoal = [&](int to) { return isAt(to, "to") && isAt(to + 2, "start end beginning top"); };
  int end = at + 1;
  while (end < words_.size() && !isJoint(end) && !isGoal(end)) ++end;
  while (isAt(end - 1, kWays) || isAt(end - 1, "out off away please now only")) --end;
  const bool tells = std::ranges::any_of(places_, [&](const Sign& sign) {
    return sign.begin > at && sign.begin < end && sign.name.isEmpty() && !isIdle(words_[sign.begin].key);
  });  // "Where Bob talks" doesn't.
  return tells ? end : at;
}

QString Said::object() const {
  const auto isVerb = [this](int at) {  // "Get rid of", "slow down"
    return beginsAsRequest(words_[at].text) || (isAt(at, "of out down") && beginsAsRequest(words_[0].text));
  };
  int begin = 1;
  while (begin < words_.size() && !(isVerb(begin - 1) && isAt(begin, "the that his her my"))) ++begin;
  int end = ++begin;
  while (end < words_.size() && !words_[end].key.isEmpty() && !isSmall(words_[end]) && !isAt(end, kWays))
    ++end;
  const auto isPart = [](const Word& word) {  // Nobody says those words there.
    return isAny(word, kParts) || word.key[0].isDigit() ||
           isAny(word,
                 "sentences bits parts end recording beginning rest selection words speech stretch section");
  };
  const bool isNone = end <= begin || begin >= words_.size() || hasJoint() ||
                      std::any_of(words_.begin() + begin, words_.begin() + end, isPart);
  return isNone ? QString() : wordsIn({begin, end});
}

Said Said::withDescription() const {
  for (int at = 1; at < words_.size(); ++at) {
    const int end = descriptionEnd(at);
    if (end == at || words_[at + 1].kind == Word::Kind::Quoted) continue;
    const Word &first = words_[at + 1], &last = words_[end - 1];
    Word all = {
        Word::Kind::Quoted, request_.mid(first.begin, last.end - first.begin), {}, first.begin, last.end};
    all.isDescription = true;
    return with(words_.first(at + 1) + Words{all} + words_.sliced(end));
  }
  return *this;
}

std::optional<Said> Said::limitAsSaid() const {
  if (limitEnd_ == 0) return before_ && before_->side() != 0 ? before_->limitAsSaid() : std::nullopt;
  use(limitBegin_, limitEnd_);
  Words words = words_.sliced(limitAt_ + 1, limitEnd_ - limitAt_ - 1);
  if (const Sign& text = limitText_; text.end > 0) {
    const Word &first = words_[text.begin], &last = words_[text.end - 1];
    words.resize(text.begin - limitAt_ - 1);
    words << Word{Word::Kind::Quoted, wordsIn(text), {}, first.begin, last.end};
  }
  Said limit = with(words).withDescription();
  const auto text = std::ranges::find(limit.words_, Word::Kind::Quoted, &Word::kind) - limit.words_.begin();
  if (text < limit.words_.size()) limit.texts_[0] = {int(text), int(text) + 1};
  return limit;
}

void Said::findTextBeside() {
  Sign& text = texts_[texts_[1].end > 0];
  int at = text.begin - 1;
  while (at > 0 && (isAt(at, "the word words one about with where that he she says") || isAt(at, kParts)))
    --at;
  const int side = text.end == 0 || at < 0 ? 0 : sideOf(words_[at]);
  if (side == 0 || limitEnd_ > 0) return;
  limitBegin_ = limitAt_ = at;
  limitEnd_ = text.end;
  side_ = side;
  limitText_ = std::exchange(text, {});
}

QString Said::textAt(int which) const {
  if (texts_[which].end == 0) return before_ ? before_->textAt(which) : QString();
  return wordsIn(texts_[which]);
}

QString Said::wordsIn(const Sign& text) const {
  use(text.begin, text.end);
  if (text.begin < limitEnd_ && text.end > limitBegin_)
    use(limitBegin_, limitBegin_ + 1);  // "The edit about ..."
  const Word &first = words_[text.begin], &last = words_[text.end - 1];
  return text.end == text.begin + 1 ? first.text
                                    : request_.mid(first.begin, last.end - first.begin).remove(u'"');
}

bool Said::isQuoted() const {
  return texts_[0].end == 0
             ? before_ && before_->isQuoted()
             : words_[texts_[0].begin].kind == Word::Kind::Quoted && !words_[texts_[0].begin].isDescription;
}

bool Said::isTextOf(const char* part) const {
  int at = texts_[0].begin - 1;
  while (at > 0 && (isAt(at, "about where with on of the"))) --at;
  return at >= 0 && isAt(at, part) && (heard_[size_t(at)] = true);
}

QString Said::passage() const {
  if (!has(kAds)) return {};
  for (int at = 0; at < words_.size(); ++at)
    if (isAt(at, kAds) && !(limitEnd_ > 0 && isInLimit(at)))
      return isKindOfPassage(words_[at].text) || words_[at].text.contains(u' ') ? words_[at].text
                                                                                : QStringLiteral("ad");
  return {};
}

QStringList Said::speakers() const {
  QStringList speakers;
  int last = 0;
  for (const auto& [begin, end, name, sign, isSlip] : speakers_) {
    if (begin >= exceptBegin_ && begin < exceptEnd_) continue;
    const bool isOther = (ownTexts() > 1 && isInText(begin)) ||  // "Replace Olaf with Bob"
                         isAt(begin - 1, "not than against isn't wasn't asks asked leave") ||
                         isAt(end, "doesn't didn't isn't wasn't") ||
                         isAt(begin - 2, "tagged marked labelled next compared");  // "... as Bob"
    const bool isJoined = std::all_of(words_.begin() + last, words_.begin() + begin, [](const Word& word) {
      return word.text == u"," || isAny(word, "and or 's");
    });
    if (!isOther && !speakers.isEmpty() && !speakers.contains(name) && !isJoined)
      break;  // "Bob up, I can't hear Ann"
    if (!isSlip && (!isOther || !speakers.isEmpty())) use(begin, end);
    if (isOther) continue;  // "Ann, not Bob", "louder than Bob"
    if (!speakers.contains(name)) speakers << name;
    last = end;
  }
  if (speakers.isEmpty() && has("he him his she her")) return {kHim};
  return speakers.isEmpty() && before_ ? before_->speakers() : speakers;
}

QString Said::owner() const {
  for (const Sign& speaker : speakers_) {
    const int next = speaker.end + int(isAt(speaker.end, "says said say asks"));
    if (next != texts_[0].begin || texts_[0].end == 0) continue;
    use(speaker.begin, speaker.end);
    return speaker.name;
  }
  return {};
}

QStringList Said::whom() const {
  QStringList named = speakers();
  if (excepted_.isEmpty()) return named;
  use(exceptBegin_, exceptEnd_);
  if (named.isEmpty()) named = knownSpeakers_.names;
  for (const QString& one : excepted_) named.removeAll(one);
  return named;
}

QStringList Said::versions() const {
  QStringList versions;
  for (const Sign& version : versions_) {
    if (!version.isSlip) use(version.begin, version.end);
    versions << version.name;
  }
  return versions;
}

std::optional<Amount> Said::amount(std::initializer_list<Amount::Unit> units) const {
  const auto rank = [](const Amount& amount) {
    return amount.isThere ? 3 : amount.isVague() ? 2 : int(amount.is(Unit::None));
  };
  const Amount* best = nullptr;
  for (const Amount& amount : amounts_)
    if (!used_[size_t(amount.end - 1)] &&
        (units.size() == 0 || std::ranges::find(units, amount.unit) != units.end()) &&
        (!best || rank(amount) < rank(*best)))
      best = &amount;
  if (!best) return before_ ? before_->amount(units) : std::nullopt;
  for (const Amount& amount : amounts_)  // "There's a three-second hole, make it one"
    if (amount.isThere || &amount == best) use(amount.begin, amount.end);
  return *best;
}

std::optional<Amount> Said::amountOf(Amount::Role role) const {
  if (before_) before_->amountOf(role);
  const auto amount = std::ranges::find(amounts_, role, &Amount::role);
  if (amount == amounts_.end()) return std::nullopt;
  use(amount->begin, amount->end);
  return *amount;
}

QList<Amount> Said::times(bool areMoments) const {
  QList<Amount> times;
  for (const Amount& amount : amounts_)
    if (amount.is(Unit::Milliseconds) && !used_[size_t(amount.end - 1)] && (amount.isMoment || !areMoments)) {
      use(amount.begin, amount.end);
      times << amount;
    }
  return times;
}

std::optional<std::pair<double, double>> Said::range() const {
  for (qsizetype i = 1; i < amounts_.size(); ++i) {
    const Amount &from = amounts_[i - 1], &to = amounts_[i];
    const bool isOneUnit = from.is(Unit::None) || from.isMoment == to.isMoment;
    const double start = from.number * (from.is(Unit::None) ? 1000 : 1);
    const bool areJoined = std::any_of(words_.begin() + from.end,
                                       words_.begin() + std::max(from.end, to.begin), [](const Word& word) {
                                         return isAny(word, "to and till until through thru");
                                       });  // Not "3 seconds off the first minute"
    if (!to.is(Unit::Milliseconds) || !isOneUnit || start >= to.number || !areJoined) continue;
    use(from.begin, from.end);
    use(to.begin, to.end);
    return std::pair(start, to.number);
  }
  return std::nullopt;
}

bool Said::namesHisThing() const {
  if (speakers_.isEmpty() || !words_[speakers_[0].end - 1].key.endsWith(u"'s")) return false;
  const Word thing = words_.value(speakers_[0].end);
  return !thing.key.isEmpty() && (!isSmallWord(thing.key) || ordinalAt(words_, speakers_[0].end)) &&
         !isAny(
             thing,
             "part parts words lines answers turns speech voice bits track talking speaking pace questions");
}

QStringList Said::fillers() const {
  static const QRegularExpression drawnOut(QStringLiteral("([a-z])\\1+"));  // "Ummms"
  QStringList named, spared;
  bool isSpared = false;
  for (int at = 0; at < words_.size(); ++at) {
    isSpared |= isAt(at, "except leave keep not never") ||
                (isAt(at, "but") && !beginsAsRequest(words_.value(at + 1).text));
    isSpared &=
        !isAt(at, "just only") && !beginsAsRequest(words_[at].text) && words_[at].kind != Word::Kind::Break;
    for (const QString& filler : kFillers) {
      const bool isQuoted = words_[at].kind == Word::Kind::Quoted;
      const int end = at + 1 + int(!isQuoted && filler.contains(u' '));
      QString said = isQuoted ? words_[at].text.toLower() : words_[at].key, plain = filler.toLower();
      if (end > at + 1) said += u' ' + words_.value(at + 1).key;
      said.replace(drawnOut, QStringLiteral("\\1"));
      plain.replace(drawnOut, QStringLiteral("\\1"));
      if (said != plain && said != plain + u's') continue;
      use(at, end);
      if (QStringList& these = isSpared ? spared : named; !these.contains(filler)) these << filler;
    }
  }
  if (!named.isEmpty() || spared.isEmpty()) return named.isEmpty() && before_ ? before_->fillers() : named;
  for (const QString& filler : isAt(0, "keep leave") ? QStringList() : kFillers)  // "Not the “you know”s"
    if (!spared.contains(filler)) named << filler;
  return named;
}

bool Said::has(std::string_view words) const {
  bool isThere = false;
  for (int at = 0; at < words_.size(); ++at)
    if (!isInText(at) && isAt(at, words)) isThere = heard_[size_t(at)] = true;
  return isThere;
}

bool Said::names(std::string_view words) const {
  for (int at = 0; at < words_.size(); ++at)
    if (!isInText(at) && isAt(at, words)) return true;
  return false;
}

int Said::way() const {
  static constexpr std::string_view
      kMore =
          "louder longer higher faster raise boost lengthen increase extend prolong stretch widen double "
          "triple",
      kLess = "quieter softer shorter lower slower shorten reduce decrease halve shrink";
  int way = 0;
  for (int at = 0; at < words_.size(); ++at) {
    const Word &word = words_[at], before = words_.value(at - 1), next = words_.value(at + 1);
    int one = int(isAny(word, kMore)) - int(isAny(word, kLess));
    if (isAny(before, "too rather so very awfully terribly"))
      one = int(isAny(word, "quiet soft low faint short")) - int(isAny(word, "loud long high"));
    const auto share = std::ranges::find(amounts_, at - 1, &Amount::end);
    if (before.is("as") && share != amounts_.end())  // "Twice as loud", "half as long"
      one = (int(isAny(word, "loud long fast")) - int(isAny(word, "quiet short slow"))) *
            (share->is(Unit::Half) || share->number < 1 ? -1 : 1);
    const bool isLimit =
        next.is("than") || areThings(next) || isAny(before, "no any not nothing is are gets");
    if (one == 0 || isInText(at) || isLimit) continue;
    if (way == -one) return 0;
    way = one;
  }
  return way;
}

QStringList Said::leftOver(bool withThings) const {
  QStringList left;
  bool isNextUsed = false;  // "Only Ann's", "but only the first one": that slot holds it.
  for (const Sign& sign : std::views::reverse(places_)) {
    const Word& word = words_[sign.begin];
    const bool isLimit = word.is("only") || (word.is("but") && isAt(sign.end, "only")),
               isExcept = exceptEnd_ > 0 && sign.begin == exceptBegin_ && !used_[size_t(sign.begin)];
    if (!isAny(word, "the where in") && !(isLimit && isNextUsed)) isNextUsed = isTaken(sign.begin);
    const bool isSide = sideOf(word) != 0 && !isInText(sign.begin) && !isTaken(sign.begin);
    if (isExcept || isSide || isShareOfThings(words_, sign.begin))
      left << QStringLiteral("all but");  // No wish has that.
    const bool isCut = word.is("off") && isAt(sign.begin - 1, "cut chop");
    const bool isThing =
        withThings && !sign.text.isEmpty() && sign.text[0].isLower() && !isSmallWord(sign.text);
    if ((isThing || turnsRequest(sign.text)) && !isNextUsed && !isCut) left << sign.text;
  }
  return left;
}

bool Said::hasThingAtTime() const {
  const auto isWhere = [this](int begin, int end) {
    const auto isEnd = [](const Word& word) { return word.kind == Word::Kind::Break; };
    const auto first = std::find_if(words_.rend() - begin, words_.rend(), isEnd).base(),
               behind = std::find_if(words_.begin() + end, words_.end(), isEnd);
    return std::any_of(first, words_.begin() + begin, [](const Word& word) { return !isSmall(word); }) &&
           !beginsAsRequest(first->text) && hasAny({behind, words_.end()}, "it that this them those");
  };
  return (limitEnd_ > 0 && isWhere(limitAt_, limitEnd_)) ||
         std::ranges::any_of(amounts_, [&](const Amount& amount) {
           return amount.is(Unit::Milliseconds) && isWhere(amount.begin, amount.end);
         });
}

bool Said::isWholeIn(const QString& label) const {
  const QString there = limitEnd_ > 0 ? limitAsSaid()->text() : QString();
  return std::ranges::all_of(speakers_,
                             [&](const Sign& who) {
                               return label.contains(who.name) || label.contains(u"speaker") ||
                                      label.contains(u"voice");
                             }) &&
         (limitEnd_ == 0 || isInText(limitAt_) || (!there.isEmpty() && label.contains(there))) &&
         (passage().isEmpty() || label.contains(passage())) &&
         std::ranges::all_of(amounts_, [&](const Amount& amount) {
           return !amount.is(Unit::Milliseconds) || label.contains(QString::number(amount.number / 1000)) ||
                  amount.isMoment;
         });
}

bool Said::hasOpenLimit() const {
  const bool isOpenPlace =  // "Every second pause"
      place_ != 0 && !isTaken(placeBegin_) && isAt(placeEnd_, "pause pauses gap gaps silence breath um uh");
  return isOpenPlace || hasMoreLimits_ || (limitEnd_ > 0 && !used_[size_t(limitBegin_)]) ||
         (exceptEnd_ > 0 && !used_[size_t(exceptBegin_)]);
}

bool Said::hasOpenRest() const {
  bool isSpared = false;
  return std::ranges::any_of(places_, [&](const Sign& sign) {
    const Word& word = words_[sign.begin];
    if (isAny(word, "leave keep spare")) isSpared |= isAt(sign.begin - 1, "but and");
    if (word.kind == Word::Kind::Break) isSpared = false;
    return isSpared && !used_[size_t(sign.begin)] && !sign.text.isEmpty() && !isSmallWord(sign.text);
  });
}

bool Said::hasTakenLimits() const {
  return leftOver().isEmpty() && std::ranges::any_of(places_, [&](const Sign& sign) {
           const bool isLimit = turnsRequest(sign.text) || isAt(sign.begin, "twice double") ||
                                sign.text == u"NUMBER" || sign.text == u"TIME";
           return isLimit && isTaken(sign.begin);
         });
}

bool Said::isMoved() const {
  return has(kWays) || has("by another off add take") || (before_ && before_->isMoved());
}

bool Said::hasOnlyDetails() const {
  for (int at = 0; at < words_.size(); ++at)
    if (!used_[size_t(at)] && words_[at].kind != Word::Kind::Break && !ordinalAt(words_, at) &&
        !isAt(at, "by at to the of too one sentence sentences"))
      return false;
  return true;
}

bool Said::hasOnlySmallWords() const {
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    return sign.text.isEmpty() || !sign.text[0].isLower() || isSmallWord(sign.text) ||
           isAt(sign.begin, kAds) || isAt(sign.begin, "make take sentence sentences line part");
  });
}

bool Said::isUsed(bool areNumbersTold) const {
  const bool areTextsUnsure = texts_[1].end > 0 && !areTextsSure_;  // What with what?
  if (!areNumbersTold && (areTextsUnsure || hasOpenLimit())) return false;
  const auto isOpenShare = [&](const Amount& amount) {  // "The first half", "10 %"
    return (amount.is(Unit::Half) || amount.is(Unit::Percent)) && !used_[size_t(amount.begin)];
  };
  if (!areNumbersTold && std::ranges::any_of(amounts_, isOpenShare)) return false;
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    const auto amount = std::ranges::find(amounts_, sign.begin, &Amount::begin);
    const bool isAmount = sign.text == u"TIME" ||
                          (sign.text == u"NUMBER" && amount != amounts_.end() && !amount->is(Unit::None)),
               isFiller = sign.begin > 0 && !heard_[size_t(sign.begin)] &&
                          (isAt(sign.begin, "um ums uh uhs") || isAt(sign.begin, kAds)),
               isText = sign.text == u"TEXT" || !(sign.name.isEmpty() || (sign.isSlip && areNumbersTold));
    const Word& word = words_[sign.begin];
    int before = sign.begin - 1;
    while (isAt(before, "the a my our")) --before;
    const bool isPlace = texts_[0].end > 0 && isAt(before, "in during") && !heard_[size_t(sign.begin)] &&
                         !isAny(word, kWhole),  // "“Thumbs” in the code"
        isOfPart = isAt(before, "of") &&
                   isAt(before - 1, "sentence sentences line lines") &&  // "... of the joke"
                   !isAny(word, kWhole),
               isTopic = !sign.text.isEmpty() && sign.text[0].isLower() && !isSmallWord(sign.text) &&
                         (isPlace || isOfPart || (limitEnd_ > 0 && isAt(before, "about")));
    const bool isStranger = sign.begin > 0 && words_[sign.begin - 1].kind == Word::Kind::Plain &&
                            word.text[0].isUpper() && word.text != word.text.toUpper() &&
                            !isCommon(word),  // "Cut Tom off after ..."
        isSomebody = isAt(before, "of") && isAny(word, "guest host interviewer");
    return used_[size_t(sign.begin)] ||
           !(isText || isFiller || isSomebody || ((isAmount || isStranger || isTopic) && !areNumbersTold));
  });
}
