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

/// What a part may be called
constexpr std::string_view kParts = "sentence line question answer part bit";
/// What may be described: "the story where ..."
constexpr std::string_view kDescribed =
    "sentence line question answer part bit section story moment scene passage says said business thing "
    "stuff joke anecdote place";

/// Whether what comes next tells what something is after, or before
int sideOf(const Word& word) { return int(isAny(word, "after following behind")) - int(word.is("before")); }

/// Whether a sign is a word that names or does something
bool tellsMuch(const QString& sign) { return !sign.isEmpty() && sign[0].isLower() && !isSmallWord(sign); }

/// "Louder than the cars": several things
bool areThings(const Word& thing) {
  return thing.key.endsWith(u's') && !thing.key.contains(u'\'') && !isSmall(thing);
}

/// What a number without a unit stands behind, where it tells how much something changes
constexpr std::string_view kChanged =
    "it him her them that this those these volume level gain master player speed loudness exciter sublift "
    "dravelor bass noise music pause pauses gap gaps silence silences set add take back make another raise "
    "lower drop increase lift monitor play playback";

/// "The phone number" as one word that does what "the ad" does: each passage that is called by what it is
Words withPassages(Words words) {
  Words all;
  while (words.size() > 2 && words[1].isBreak() &&
         isAny(words[0], "sorry ah oh hm hmm ok okay well hey um uh"))
    words.remove(0, 2);  // "Sorry, six thousand"
  if (words.size() > 2 && isAny(words[0], "also now then and next please") && beginsAsRequest(words[1].text))
    words.removeFirst();  // "Now cut the ad"
  for (int at = 0; at < words.size(); ++at) {
    const Word before = words.value(at - 1);
    const bool isNamed =
        at == 1 || before.text.endsWith(u"'s") || isAny(before, "the this that our my his her their whole");
    for (const int length : {2, 1}) {
      const Word last = words.value(at + length - 1), behind = words.value(at + length);
      const QString name = length == 2 ? words[at].key + u' ' + last.key : last.key;
      const bool isWhole = behind.key.isEmpty() || isSmall(behind) || isAny(behind, kParts) ||
                           isAny(behind, kWays);  // Not "intro music"
      if (!isNamed || !isWhole || !isKindOfPassage(name)) continue;
      all << Word{words[at].kind, name, "ad", words[at].begin, last.end};
      at += length;
      break;
    }
    if (at < words.size()) all << words[at];
  }
  return all;
}

}  // namespace

Said::Said(const QString& request, const KnownRecording& recording)
    : Said(request, withPassages(wordsOf(request)), {recording.speakers, isCommon},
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
  findExcepted();
  findLimit();
  findAmounts();
  findPlace();
}

QString withQuotes(const QString& request, const QString& spoken) {
  constexpr qsizetype kFewest = 4;
  const QString text = request.section(u' ', 1);
  const bool isSaid = wordsOf(text).size() >= kFewest && beginsAsRequest(request.section(u' ', 0, 0)) &&
                      spoken.contains(u' ' + plainText(text).remove(u'\'') + u' ');
  return isSaid ? request.section(u' ', 0, 0) + QStringLiteral(" \"%1\"").arg(text) : request;
}

bool Said::isOfChange(int begin, int end) const {
  if (isAt(begin, "half")) return true;
  int at = begin - 1;
  bool isGoal = false;
  for (; isAt(at,
              "minus plus to by at over above under below than be about around exactly just roughly only a "
              "-> maximum max most");
       --at)
    isGoal |= isAt(at, "to be");
  const auto ends = [&](const Sign& one) { return one.end == at + 1; };
  if (at < 0 || words_[at].isBreak()) return end == words_.size() || words_[end].isBreak();
  return isGoal || isAt(at, kWays) || isAt(at, kChanged) || std::ranges::any_of(speakers_, ends);
}

void Said::findAmounts() {
  for (int at = 0; at < words_.size(); ++at) {
    const auto name = std::ranges::find(speakers_, at, &Sign::begin);
    if (name != speakers_.end() || limit_.has(at)) {  // "Speaker 3"
      at = (limit_.has(at) ? limit_.end : name->end) - 1;
      continue;
    }
    const auto number = numberAt(words_, at), clock = clockAt(words_, at);
    const bool isCounted = number || isAt(at, "a an another first last");
    int end = at + (number ? number->length : int(isCounted));
    while (isCounted && isAt(end, "a an full whole good more extra of another")) ++end;
    Amount amount = {.begin = at, .end = at + 1};
    if (clock) {
      amount.number = clock->value;
      amount.unit = Unit::Milliseconds;
      amount.isMoment = true;
    } else if (const Measure* const measure = measureOf(words_.value(end), isCounted)) {
      amount.number = (number ? number->value : 1) * measure->worth;
      amount.unit = measure->unit;
      if (const Measure* const whole = measureOf(words_.value(end + 3), true);
          whole && isAt(end + 2, "a an")) {  // "A quarter of a minute"
        amount.number *= whole->worth;
        amount.unit = whole->unit;
        end += 3;
      }
      amount.end = end + 1;
    } else if (number && isOfChange(at, at + number->length)) {
      amount.number = number->value;
      amount.unit = isAt(at, "half") ? Unit::Half : Unit::None;
      amount.end = at + number->length;
    } else {
      at += number ? number->length - 1 : 0;
      continue;
    }
    const Word next = words_.value(amount.end);
    const bool isTime = amount.isTime();
    amount.isSigned = isAt(at - 1, "minus plus");
    if (isAt(at - 1, "minus")) amount.number = -amount.number;
    amount.isThere = isTime && (isAt(at - 1, "is the") || isAny(next, "pause silence gap hole break dead"));
    amount.isChange = isAt(at - 1, "by add") || isAny(next, "shorter longer off from more less extra");
    amount.isMoment |= isTime && isAt(at - 1, "at");
    int thing = amount.end + int(next.is("of"));
    while (isAt(thing, "the all my our his her these them long")) ++thing;
    amount.isOfThings =
        !isTime && (isAt(thing - 1, "them") || (thing > amount.end && areThings(words_.value(thing))));
    int before = at - 1;
    while (isAt(before, "minus plus about around exactly just roughly a only")) --before;
    amount.role = isAt(before, "over than above exceeding")                          ? Role::Over
                  : isAt(before, "to at is be under below most maximum max -> with") ? Role::To
                                                                                     : Role::Any;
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
  const auto count = place ? numberAt(words_, end) : std::nullopt;
  if (count && (!isAt(end, "half") || measureOf(words_.value(end + 1), true)))  // "The first half minute"
    end += count->length;
  const Word word = words_.value(end);
  const Measure* const length = place ? measureOf(word, true) : nullptr;
  const bool isLength = length && length->unit == Unit::Milliseconds,  // "The first 30 seconds"
      isOne = (side != 0 || count) && place && word.key.isEmpty(),
             isSpeech = name != speakers_.end() && isAny(word, "part speech") &&  // "5 seconds of Bob's part"
                        measureOf(words_.value(at - 2), true),
             isPart = isAny(word, "answer reply turn question") || (!place && isAny(word, kAds)) ||
                      (end > begin && isAny(word, "sentence line")),
             isText = side != 0 && (word.isQuoted() || clockAt(words_, end));
  if (const int told = descriptionEnd(end + 1); told > end + 1) return told;
  if (side == 0 && clockAt(words_, end) && isAt(end + 1, "to and until till") && clockAt(words_, end + 2))
    return end + 3;
  return isLength || isSpeech || isOne || isPart || isText ? std::min(end + 1, int(words_.size())) : at;
}

void Said::findLimit() {
  for (int at = 0; at < words_.size() && limit_.end == 0; ++at) {
    const int side = sideOf(words_[at]);
    const bool isIn = isAt(at, "in") && isAt(at + 1, "it") &&
                      !hasAny(words_, "with without"),  // "The ums in it"
        isOfEdit = isAt(at - 1, "edit edits change changes") && isAt(at, "about with where on in from of");
    if ((side == 0 && !isOfEdit && !isAt(at, "in from of within inside during for between")) ||
        isAt(at - 1, "rid front ahead instead"))
      continue;
    const int end = isIn ? at + 2 : isOfEdit ? at + 1 : partEnd(at + 1, side);
    if (end == at + 1 && !isOfEdit) continue;
    limitAt_ = at;
    limit_ = {at, end + int(isAt(end, "only"))};
    side_ = side;
    for (int& begin = limit_.begin; isAt(begin - 1, "only but not except excluding"); --begin)
      isLimitExcept_ |=
          isAt(begin - 1, "not except excluding") || isAt(begin - 2, "everywhere all everything anywhere");
  }
}

Said Said::withoutLimit() const {
  Words words = words_;
  for (int at = int(words.size()); at-- > 0;)
    if (limit_.has(at) || except_.has(at)) words.removeAt(at);
  return with(words);
}

void Said::findExcepted() {
  for (const Sign& speaker : std::as_const(speakers_)) {
    int at = speaker.begin - 1;
    while (isAt(at, "for from the")) --at;
    const bool isBut = isAt(at - 1, "but and"), isOther = isAt(at, "except excluding besides apart but") ||
                                                          (isBut && isAt(at, "not leave keep"));
    if (!isOther) continue;
    except_ = {except_.end == 0 ? at - int(isBut) : except_.begin, speaker.end};
    excepted_ << speaker.name;
  }
}

void Said::findPlace() {
  for (int at = 0; at < words_.size() && place_ == 0; ++at) {
    const bool isLength = std::ranges::any_of(amounts_, [=, this](const Amount& one) {  // "One second"
      return one.isTime() && one.begin < at && at < one.end && !isAt(one.end, kParts);
    });
    const int thing = at - 1 - int(isAt(at - 1, "number"));  // "Sentence number 3"
    const auto place = limit_.has(at) || isLength                     ? std::nullopt
                       : isAt(thing, "sentence sentences line lines") ? numberAt(words_, at)
                                                                      : ordinalAt(words_, at);
    const bool areLines = at > 0 && isAt(at, "sentences lines") && sideOf(words_.value(at + 1)) != 0;
    const auto count = place      ? numberAt(words_, at + place->length)
                       : areLines ? numberAt(words_, at - 1)  // "The two sentences after ..."
                                  : std::nullopt;
    if (count) count_ = int(count->value);
    const int end = at + (place ? place->length : 0);  // "The first half" is no sentence.
    if (!place || (isAt(end, "half") && !measureOf(words_.value(end + 1), true))) continue;
    place_ = int(place->value);
    placeAt_ = {at, end};
  }
}

QList<Said> Said::eachPlace() const {
  const bool isNumbered = !ordinalAt(words_, placeAt_.begin);  // "Sentence 3 and 4"
  QList<Words> places;
  int next = placeAt_.begin, end = next;
  while (const auto place = isNumbered ? numberAt(words_, next) : ordinalAt(words_, next)) {
    places << words_.sliced(next, place->length);
    next = end = next + place->length;
    while (isAt(next, "and the") || words_.value(next).text == u",") ++next;
  }
  QList<Said> each;
  for (const Words& place : place_ != 0 && places.size() > 1 ? places : QList<Words>())
    each << with(words_.first(placeAt_.begin) + place + words_.sliced(end));
  return each;
}

bool Said::readAs(int wish) {
  used_.assign(used_.size(), false);
  heard_ = used_;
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
    if (parts[i] != TextPart::None) text = {text.end == 0 ? sign.begin : text.begin, sign.end};
  }
  for (Sign& text : texts_) {
    if (isAt(text.end - 1, "everywhere now")) --text.end;  // "Change it to Robert everywhere"
    for (int at = text.begin; at < text.end; ++at)
      if (words_[at].isQuoted()) text = {at, at + 1};                         // "Only the last “gold”"
    if (text.end == text.begin + 1 && isAt(text.begin, "that this it them"))  // "Change that to ..."
      text = {};
  }
  for (const int which : {1, 0})  // It only tells where.
    if (texts_[which].begin < limit_.end && texts_[which].end > limit_.begin)
      texts_[which] = which == 0 ? std::exchange(texts_[1], {}) : Sign();
  return isExample;
}

int Said::descriptionEnd(int at) const {
  if (!isAt(at, "where when about with") || !isAt(at - 1, kDescribed)) return at;
  int end = at + 1;
  while (end < words_.size() && !isJoint(end)) ++end;
  return end > at + 1 ? end : at;
}

Said Said::withDescription() const {
  for (int at = 1; at < words_.size(); ++at) {
    const int end = descriptionEnd(at);
    if (end == at || words_[at + 1].isQuoted()) continue;
    const Word &first = words_[at + 1], &last = words_[end - 1];
    const QString text = request_.mid(first.begin, last.end - first.begin);
    const Word all = {Word::Kind::Quoted, text, {}, first.begin, last.end, true};
    return with(words_.first(at + 1) + Words{all} + words_.sliced(end));
  }
  return *this;
}

std::optional<Said> Said::limit() const {
  if (isLimitExcept_) return std::nullopt;
  if (limit_.end == 0) return before_ ? before_->limit() : std::nullopt;
  use(limit_);
  Said limit = with(words_.sliced(limitAt_ + 1, limit_.end - limitAt_ - 1)).withDescription();
  const auto text = std::ranges::find(limit.words_, Word::Kind::Quoted, &Word::kind) - limit.words_.begin();
  if (text < limit.words_.size()) limit.texts_[0] = {int(text), int(text) + 1};
  return limit;
}

QString Said::textAt(int which) const {
  const Sign& text = texts_[which];
  if (text.end == 0) return before_ ? before_->textAt(which) : QString();
  use(text);
  if (limit_.end == limitAt_ + 1) use(limit_);  // "The edit about ..."
  const Word &first = words_[text.begin], &last = words_[text.end - 1];
  return text.end == text.begin + 1 ? first.text
                                    : request_.mid(first.begin, last.end - first.begin).remove(u'"');
}

bool Said::isQuoted() const {
  const Word& first = words_[texts_[0].begin];
  return texts_[0].end == 0 ? before_ && before_->isQuoted() : first.isQuoted() && !first.isDescription;
}

bool Said::isTextOf(const char* part) const {
  if (texts_[0].end == 0) return before_ && before_->isTextOf(part);
  int at = texts_[0].begin - 1;
  while (isAt(at, "about where with on of the")) --at;
  for (const int one : {at, texts_[0].end - 1, texts_[0].end})  // "The hotel story"
    if (isAt(one, part)) return heard_[size_t(one)] = true;
  return false;
}

QString Said::passage() const {
  const auto kind = std::ranges::find_if(words_, &isKindOfPassage, &Word::text);
  return !has(kAds) ? QString() : kind == words_.end() ? "ad" : kind->text;
}

QStringList Said::speakers() const {
  QStringList speakers;
  int last = 0;
  for (const Sign& one : speakers_) {
    if (except_.has(one.begin)) continue;
    const bool isOther =  // "Ann, not Bob", "louder than Bob"
        isAt(one.begin - 1, "not than against isn't wasn't asks asked leave") ||
        (isAt(one.begin - 1, "to with") && isAt(one.begin - 2, "next compared"));  // "Next to Bob"
    const bool isJoined = std::ranges::all_of(words_.sliced(last, one.begin - last), [](const Word& word) {
      return word.text == u"," || isAny(word, "and or 's");
    });
    if (!isOther && !speakers.isEmpty() && !speakers.contains(one.name) && !isJoined)
      break;  // "Bob up, I can't hear Ann"
    if (!one.isSlip) use(one);
    if (isOther) continue;
    if (!speakers.contains(one.name)) speakers << one.name;
    last = one.end;
  }
  if (speakers.isEmpty() && has("he him his she her")) return {kHim};
  return speakers.isEmpty() && before_ ? before_->speakers() : speakers;
}

QStringList Said::whom() const {
  QStringList named = speakers();
  if (excepted_.isEmpty()) return named;
  use(except_);
  if (named.isEmpty()) named = knownSpeakers_.names;
  for (const QString& one : excepted_) named.removeAll(one);
  return named;
}

QStringList Said::versions() const {
  QStringList versions;
  for (const Sign& version : versions_) {
    if (!version.isSlip) use(version);
    versions << version.name;
  }
  return versions;
}

std::optional<Amount> Said::amount(std::initializer_list<Amount::Unit> units) const {
  constexpr int kNone = 4;
  const auto rank = [&](const Amount& amount) {
    const bool isOther = units.size() > 0 && std::ranges::find(units, amount.unit) == units.end();
    return isOther || amount.isOfThings || used_[size_t(amount.end - 1)] ? kNone
           : amount.isThere                                              ? 3
           : amount.isVague()                                            ? 2
                                                                         : int(amount.is(Unit::None));
  };
  const auto best = std::ranges::min_element(amounts_, {}, rank);
  if (best == amounts_.end() || rank(*best) == kNone) return before_ ? before_->amount(units) : std::nullopt;
  for (const Amount& amount : amounts_)  // "There's a three-second hole, make it one"
    if (amount.isThere || &amount == &*best) use(amount);
  return *best;
}

std::optional<Amount> Said::amountOf(Amount::Role role) const {
  if (before_) before_->amountOf(role);
  const auto amount = std::ranges::find(amounts_, role, &Amount::role);
  if (amount == amounts_.end()) return std::nullopt;
  use(*amount);
  return *amount;
}

QList<Amount> Said::times(bool areMoments) const {
  QList<Amount> times;
  for (const Amount& amount : amounts_)
    if (amount.isTime() && !used_[size_t(amount.end - 1)] && (amount.isMoment || !areMoments)) {
      use(amount);
      times << amount;
    }
  return times;
}

std::optional<std::pair<double, double>> Said::range() const {
  for (qsizetype i = 1; i < amounts_.size(); ++i) {
    const Amount &from = amounts_[i - 1], &to = amounts_[i];
    const bool areJoined =  // Not "3 seconds off the first minute"
        hasAny(words_.sliced(from.end, std::max(0, to.begin - from.end)), "to and till until through thru");
    if (!from.isTime() || !to.isTime() || from.isMoment != to.isMoment || from.number >= to.number ||
        !areJoined)
      continue;
    use(from);
    use(to);
    return std::pair(from.number, to.number);
  }
  return std::nullopt;
}

bool Said::namesHisThing() const {
  if (speakers_.isEmpty() || !words_[speakers_[0].end - 1].key.endsWith(u"'s")) return false;
  const Word thing = words_.value(speakers_[0].end);
  if (thing.key.isEmpty() && !thing.isQuoted()) return !before_;  // "Cut Ann's"
  return !isSmall(thing) && !thing.key.isEmpty() &&
         !isAny(
             thing,
             "part parts words lines answers turns speech voice bits track talking speaking pace questions");
}

QStringList Said::fillers() const {
  static const QRegularExpression drawnOut("([a-z])\\1+");  // "Ummms"
  QStringList named;
  bool isSpared = false;
  for (int at = 0; at < words_.size(); ++at) {
    isSpared |= isAt(at, "but except leave keep not never");
    isSpared &= !beginsAsRequest(words_[at].text) && !words_[at].isBreak();
    for (const QString& filler : kFillers) {
      const bool isQuoted = words_[at].isQuoted();
      const int end = at + 1 + int(!isQuoted && filler.contains(u' '));
      QString said = isQuoted ? words_[at].text.toLower() : words_[at].key;
      if (end > at + 1) said += u' ' + words_.value(at + 1).key;
      const QString plain = filler.toLower().replace(drawnOut, "\\1");
      said.replace(drawnOut, "\\1");
      if (said != plain && said != plain + u's') continue;
      use(Sign{at, end});
      if (!isSpared && !named.contains(filler)) named << filler;
    }
  }
  return named.isEmpty() && before_ ? before_->fillers() : named;
}

bool Said::has(std::string_view words) const {
  for (int at = 0; at < words_.size(); ++at)
    if (!isInText(at) && isAt(at, words)) heard_[size_t(at)] = true;
  return names(words);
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
    const Word next = words_.value(at + 1);
    const int one = int(isAt(at, kMore)) - int(isAt(at, kLess));
    const bool isLimit = next.is("than") || areThings(next) || isAt(at - 1, "no any not nothing is are gets");
    if (one != 0 && !isLimit) way = one;
  }
  return way;
}

QStringList Said::leftOver(bool withThings) const {
  QStringList left;
  bool isNextUsed = false;  // "Only Ann's", "but only the first one": that slot holds it.
  for (const Sign& sign : std::views::reverse(places_)) {
    const Word& word = words_[sign.begin];
    const bool isHis = namesHisThing() && sign.begin == speakers_[0].end,  // "Ann's greeting"
        isThing = (withThings || isHis) && tellsMuch(sign.text);
    const bool isLimit = word.is("only") || (word.is("but") && isAt(sign.end, "only"));
    if (!isAny(word, "the where in") && !(isLimit && isNextUsed))
      isNextUsed = used_[size_t(sign.begin)] || heard_[size_t(sign.begin)];
    const bool isCut = word.is("off") && isAt(sign.begin - 1, "cut chop");
    if ((isThing || turnsRequest(sign.text)) && !isNextUsed && !isCut) left << sign.text;
  }
  return left;
}

bool Said::hasThingAtTime() const {
  return !beginsAsRequest(words_[0].text) && (limit_.end > 0 || hasTimes()) &&
         hasAny(words_, "it that this them those");
}

bool Said::hasOpenLimit() const {
  return (limit_.end > 0 && !used_[size_t(limit_.begin)]) ||
         (except_.end > 0 && !used_[size_t(except_.begin)]) || (before_ && before_->hasOpenLimit());
}

bool Said::hasOnlySmallWords() const {
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    return !tellsMuch(sign.text) || isAt(sign.begin, kAds) ||
           isAt(sign.begin, "make take sentence sentences line part");
  });
}

bool Said::isUsed(bool areNumbersTold) const {
  const bool areTextsUnsure = texts_[1].end > 0 && !areTextsSure_;  // What with what?
  const auto isOpen = [&](const Amount& amount) {                   // "The first half", "10 %"
    return !used_[size_t(amount.begin)] && !amount.isVague() &&
           (amount.isOfThings || !(amount.is(Unit::None) || amount.is(Unit::Times)));
  };
  if (!areNumbersTold && (areTextsUnsure || hasOpenLimit() || std::ranges::any_of(amounts_, isOpen)))
    return false;
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    const Word& word = words_[sign.begin];
    const bool isFiller = sign.begin > 0 && !heard_[size_t(sign.begin)] &&
                          (isAt(sign.begin, "um ums uh uhs") || isAt(sign.begin, kAds)),
               isText = sign.text == u"TEXT" || (!sign.name.isEmpty() && !(sign.isSlip && areNumbersTold));
    int before = sign.begin - 1;
    while (isAt(before, "the a my our")) --before;
    const bool
        isOfPart = isAt(before, "of") && isAt(before - 1, "sentence sentences line lines breaths"),
        isOther = isAt(before, "and") && before < sign.begin - 1,
        isTopic =  // "“Thumbs” in the code", "the last line of the joke", "the ad and the goodbye"
        (isOfPart || isOther || (texts_[0].end > 0 && isAt(before, "in during"))) &&
        !heard_[size_t(sign.begin)] && tellsMuch(sign.text) &&
        !isAny(word,
               "text transcript recording episode podcast show audio voice speaker's speech between front");
    const bool isStranger = sign.begin > 0 && words_[sign.begin - 1].isPlain() && word.text[0].isUpper() &&
                            word.text != word.text.toUpper() && !isCommon(word);  // "Cut Tom off after ..."
    return used_[size_t(sign.begin)] || !(isText || ((isStranger || isTopic || isFiller) && !areNumbersTold));
  });
}
