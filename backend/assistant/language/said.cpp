#include "backend/assistant/language/said.h"

#include <ranges>

#include "backend/assistant/language/learned.h"
#include "backend/text/spoken_kinds.h"

namespace {

using Unit = Amount::Unit;
using Role = Amount::Role;

constexpr std::initializer_list<const char*> kAll = {"all", "everyone", "everybody", "everything", "anyone"};

struct Measure {
  std::initializer_list<const char*> names;
  Unit unit = Unit::None;
  double worth = 1;
  bool isAlone = false;  ///< It needs no number.
};
const Measure kMeasures[] = {
    {{"db", "dbs", "decibel", "decibels"}, Unit::Decibels},
    {{"percent", "per"}, Unit::Percent},  // "Per cent"
    {{"x", "times"}, Unit::Times},
    {{"quarter", "quarters"}, Unit::Times, 0.25},
    {{"thirds"}, Unit::Times, 1 / 3.0},
    {{"ms", "msec", "millisecond", "milliseconds"}, Unit::Milliseconds},
    {{"s", "sec", "secs", "second", "seconds"}, Unit::Milliseconds, 1000},
    {{"m", "min", "mins", "minute", "minutes"}, Unit::Milliseconds, 60'000},
    {{"h", "hour", "hours"}, Unit::Milliseconds, 3'600'000},
    {{"twice", "double"}, Unit::Times, 2, true},
    {{"halve", "halved", "halving"}, Unit::Half, 0, true},
    {{"bit", "little", "slightly", "touch", "notch", "tad", "somewhat"}, Unit::Little, 0, true},
    {{"lot", "much", "considerably"}, Unit::Lot, 0, true}};

/// What is counted there, or is an amount by itself
const Measure* measureOf(const Word& word, bool isCounted) {
  const auto* const measure = std::ranges::find_if(
      kMeasures, [&](const Measure& one) { return isAny(word, one.names) && (isCounted || one.isAlone); });
  return measure == std::end(kMeasures) ? nullptr : measure;
}

/// "Half of the pauses", "50 % of the ums": that tells which, and not how much. "Half of the bass" does.
bool isShareOfThings(const Words& words, int at) {
  if (!isAny(words[at], {"half", "quarter", "quarters", "thirds", "percent"})) return false;
  const int next = at + 1;
  while (isAny(words.value(++at), {"of", "the", "all", "my", "our", "his", "her", "these", "long"})) continue;
  const QString& thing = words.value(at).key;
  return at > next && thing.endsWith(u's') && !thing.endsWith(u"ss") && !isSmall(words[at]);
}

}  // namespace

Said::Said(const QString& request, const KnownRecording& recording)
    : Said(request, wordsOf(request), {recording.speakers, isCommon}, {recording.compositions, isCommon}) {}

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
  findAmounts();
  findArea();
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
    const bool isWord = words.value(at - 1).is("word") && words.value(at - 2).is("the") && isPlain(at) &&
                        (!isPlain(at + 1) || !isSmall(words[at]));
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
  if (words_[at].is("but") && isAny(words_.value(at - 1), kAll)) return false;  // "Everybody but Ann"
  const bool isNamed =
      std::ranges::find(speakers_, at, &Sign::end) != speakers_.end() &&
      std::ranges::find(speakers_, at + 1, &Sign::begin) != speakers_.end();  // "Ann and Bob"
  return !isNamed && (words_[at].kind == Word::Kind::Break ||
                      isAny(words_[at], {"and", "then", "also", "but", "plus", "because"}));
}

void Said::findAmounts() {
  const auto word = [&](int at) { return words_.value(at); };
  for (int at = 0; at < words_.size(); ++at) {
    const auto name = std::ranges::find(speakers_, at, &Sign::begin);
    if (name != speakers_.end()) {  // "Speaker 3"
      at = name->end - 1;
      continue;
    }
    const auto number = numberAt(words_, at), clock = clockAt(words_, at);
    const bool isCounted = number || isAny(word(at), {"a", "an", "another", "first", "last"});
    int end = at + (number ? number->length : int(isCounted));
    while (isCounted &&
           isAny(word(end), {"a", "an", "full", "whole", "good", "more", "extra", "of", "another"}))
      ++end;
    Amount amount = {.begin = at, .end = at + 1};
    if (clock) {
      amount = {
          .number = clock->value, .unit = Unit::Milliseconds, .isMoment = true, .begin = at, .end = at + 1};
    } else if (const Measure* const measure = measureOf(word(end), isCounted)) {
      amount.number = (number ? number->value : 1) * measure->worth;
      amount.unit = measure->unit;
      if (word(end + 1).is("and") && word(end + 3).is("half")) {  // "A second and a half"
        amount.number += measure->worth / 2;
        end += 3;
      }
      amount.end = end + 1;
    } else if (number) {
      amount.isMoment = isAny(word(at - 1), {"minute", "second"});  // "Minute two"
      amount.number = number->value * (amount.isMoment ? measureOf(word(at - 1), true)->worth : 1);
      amount.unit = amount.isMoment ? Unit::Milliseconds : word(at).is("half") ? Unit::Half : Unit::None;
      amount.end = at + number->length;
    } else {
      continue;
    }
    const Word next = word(amount.end);
    const bool isFurther = next.is("too") || isAny(next, kWays);
    amount.isSigned = isAny(word(at - 1), {"minus", "plus"});
    if (word(at - 1).is("minus")) amount.number = -amount.number;
    amount.isThere =
        amount.is(Unit::Milliseconds) &&
        (word(at - 1).is("is") || isAny(next, {"pause", "silence", "gap", "hole", "break", "dead"}) ||
         (next.is("of") && isAny(word(amount.end + 1), {"nothing", "silence"})));
    int before = at - 1;
    while (
        isAny(word(before), {"minus", "plus", "about", "around", "exactly", "just", "roughly", "a", "only"}))
      --before;
    amount.isChange =
        word(at).is("another") || isAny(next, {"shorter", "longer", "off", "from", "more", "less", "extra"});
    if (isAny(word(before), {"over", "than", "above", "exceeding"}))
      amount.role = Role::Over;
    else if (!isFurther && isAny(word(before), {"to", "at", "is", "be", "under", "below", "most", "maximum",
                                                "max", "->", "with"}))
      amount.role = Role::To;
    amount.isMoment |= amount.is(Unit::Milliseconds) && word(at - 1).is("at");
    amounts_ << amount;
    at = amount.end - 1;
  }
}

void Said::findArea() {
  for (int at = 0; at < words_.size() && areaEnd_ == 0; ++at) {
    const int side = int(isAny(words_[at], {"after", "following", "behind"})) - int(words_[at].is("before"));
    const bool isOfEdit = isAny(words_.value(at - 1), {"edit", "edits", "change", "changes"}) &&  // Which?
                          isAny(words_[at], {"about", "with", "where", "on", "in", "from", "of"});
    if ((side == 0 && !isOfEdit && !isAny(words_[at], {"in", "from", "of", "within", "inside", "during"})) ||
        isAny(words_.value(at - 1), {"rid", "front", "ahead", "instead"}))
      continue;
    int end = at + (words_.value(at + 1).is("the") ? 2 : 1);
    const int begin = end;
    if (const auto name = std::ranges::find(speakers_, end, &Sign::begin); name != speakers_.end())
      end = name->end;
    const auto place = ordinalAt(words_, end);
    if (place) end += place->length;
    const Word word = words_.value(end);
    const bool isOne = side != 0 && place && (word.key.isEmpty() || word.is("one"));
    if (isOne || isOfEdit || isAny(word, {"answer", "reply", "turn", "question"}) ||
        (!place && isAny(word, kAds)) || (end > begin && isAny(word, {"sentence", "line"})) ||
        (words_[at].is("in") && word.is("it") && !hasAny(words_, {"with", "without"}))) {  // "The ums in it"
      areaBegin_ = at;
      areaEnd_ = std::min(end + 1, int(words_.size()));
      areaSide_ = side;
    }
  }
}

void Said::findPlace() {
  for (int at = 0; at < words_.size(); ++at) {
    const auto place = at >= areaBegin_ && at < areaEnd_ ? std::nullopt : ordinalAt(words_, at);
    const bool isNext = words_[at].is("one") && isAny(words_.value(at + 1), {"after", "before"});
    if (place_ != 0 && (place || isNext)) hasMorePlaces_ = true;
    if (place_ != 0 || !place) continue;
    place_ = int(place->value);
    placeBegin_ = at;
    placeEnd_ = at + place->length;
    at += place->length - 1;
    if (const auto count = numberAt(words_, at + 1)) count_ = int(count->value);
  }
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
    if (parts[i] != TextPart::None && !words_[sign.begin].is("->"))
      text = {text.end == 0 ? sign.begin : text.begin, sign.end};
  }
  for (Sign& text : texts_)  // "Change that to ..." names none.
    if (text.end == text.begin + 1 && isAny(words_[text.begin], {"that", "this", "it", "them"})) text = {};
  return isExample;
}

QString Said::textAt(int which) const {
  if (texts_[which].end == 0) return before_ ? before_->textAt(which) : QString();
  return wordsIn(texts_[which]);
}

QString Said::wordsIn(const Sign& text) const {
  use(text.begin, text.end);
  if (text.begin < areaEnd_ && text.end > areaBegin_) use(areaBegin_, areaBegin_ + 1);
  const Word &first = words_[text.begin], &last = words_[text.end - 1];
  return text.end == text.begin + 1 ? first.text
                                    : request_.mid(first.begin, last.end - first.begin).remove(u'"');
}

QString Said::described() const {
  static constexpr std::initializer_list<const char*> kBefore = {"where", "about", "say",      "says", "said",
                                                                 "asks",  "asked", "mentions", "tells"};
  for (int at = 0; at < words_.size(); ++at) {
    if (!isAny(words_[at], kBefore)) continue;
    const auto name = std::ranges::find(speakers_, at + 1, &Sign::begin);
    const int begin = name == speakers_.end() ? at + 1 : name->end;
    int end = begin;
    while (end < words_.size() && words_[end].kind == Word::Kind::Plain) ++end;
    if (!std::all_of(words_.begin() + begin, words_.begin() + end,
                     [](const Word& word) { return isSmall(word); }))
      return wordsIn({begin, end});
  }
  return {};
}

bool Said::isQuoted() const {
  return texts_[0].end == 0 ? before_ && before_->isQuoted()
                            : words_[texts_[0].begin].kind == Word::Kind::Quoted;
}

QStringList Said::speakers() const {
  QStringList speakers;
  int last = 0;
  for (const auto& [begin, end, name, sign, isSlip] : speakers_) {
    const bool isOther =
        (ownTexts() > 1 && isInText(begin)) ||  // "Replace Olaf with Bob"
        isAny(words_.value(begin - 1),
              {"not", "than", "against", "isn't", "wasn't", "asks", "asked", "leave"}) ||
        isAny(words_.value(end), {"doesn't", "didn't", "isn't", "wasn't"}) ||
        isAny(words_.value(begin - 2), {"tagged", "marked", "labelled", "next", "compared"});  // "... as Bob"
    const bool isJoined = std::all_of(words_.begin() + last, words_.begin() + begin, [](const Word& word) {
      return word.text == u"," || isAny(word, {"and", "or", "'s"});
    });
    if (!isOther && !speakers.isEmpty() && !speakers.contains(name) && !isJoined)
      break;  // "Bob up, I can't hear Ann"
    if (!isSlip && (!isOther || !speakers.isEmpty())) use(begin, end);
    if (isOther) continue;  // "Ann, not Bob", "louder than Bob"
    if (!speakers.contains(name)) speakers << name;
    last = end;
  }
  if (speakers.isEmpty() && has({"he", "him", "his", "she", "her"})) return {kHim};
  return speakers.isEmpty() && before_ ? before_->speakers() : speakers;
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
  const auto rank = [](const Amount& amount) { return amount.isVague() ? 2 : int(amount.is(Unit::None)); };
  const Amount* best = nullptr;
  for (const Amount& amount : amounts_)
    if (!used_[size_t(amount.end - 1)] &&
        (units.size() == 0 || std::ranges::find(units, amount.unit) != units.end()) &&
        (!best || rank(amount) < rank(*best)))
      best = &amount;
  if (!best) return before_ ? before_->amount(units) : std::nullopt;
  use(best->begin, best->end);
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
    if (!to.is(Unit::Milliseconds) || !isOneUnit || start >= to.number) continue;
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
         !isAny(thing, {"part", "parts", "words", "lines", "answers", "turns", "speech", "voice", "bits",
                        "track", "talking", "speaking", "pace", "questions"});
}

QStringList Said::fillers() const {
  QStringList fillers;
  for (int at = 0; at < words_.size(); ++at) {
    if (isAny(words_[at], {"but", "except", "leave", "keep", "not", "never"})) break;  // Those stay.
    for (const QString& filler : kFillers) {
      const int end = at + 1 + int(filler.count(u' '));
      const QString said = end == at + 1 ? words_[at].key : words_[at].key + u' ' + words_.value(at + 1).key;
      if (said != filler.toLower() && said != filler.toLower() + u's') continue;
      use(at, end);
      if (!fillers.contains(filler)) fillers << filler;
    }
  }
  return fillers.isEmpty() && before_ ? before_->fillers() : fillers;
}

bool Said::has(std::initializer_list<const char*> words) const {
  bool isThere = false;
  for (int at = 0; at < words_.size(); ++at)
    if (!isInText(at) && isAny(words_[at], words)) isThere = heard_[size_t(at)] = true;
  return isThere;
}

QStringList Said::leftOver(bool withThings) const {
  QStringList left;
  bool isNextUsed = false;  // "Only Ann's", "but only the first one": that slot holds it.
  for (const Sign& sign : std::views::reverse(places_)) {
    const Word& word = words_[sign.begin];
    const bool isLimit = word.is("only") || (word.is("but") && words_.value(sign.end).is("only")),
               isExcept = isAny(word, {"but", "except"}) && isAny(words_.value(sign.begin - 1), kAll);
    if (!isAny(word, {"the", "where", "in"}) && !(isLimit && isNextUsed))
      isNextUsed = used_[size_t(sign.begin)] || heard_[size_t(sign.begin)];
    if ((isExcept && !isNextUsed) || isShareOfThings(words_, sign.begin))
      left << QStringLiteral("all but");  // No wish has that.
    const bool isThing =
        withThings && !sign.text.isEmpty() && sign.text[0].isLower() && !isSmallWord(sign.text);
    if ((isThing || turnsRequest(sign.text)) && !isNextUsed) left << sign.text;
  }
  return left;
}

bool Said::isMoved() const {
  return has(kWays) || has({"by", "another", "off", "add", "take"}) || (before_ && before_->isMoved());
}

bool Said::hasOnlyDetails() const {
  for (int at = 0; at < words_.size(); ++at)
    if (!used_[size_t(at)] && words_[at].kind != Word::Kind::Break && !ordinalAt(words_, at) &&
        !isAny(words_[at], {"by", "at", "to", "the", "of", "too", "one", "sentence", "sentences"}))
      return false;
  return true;
}

bool Said::hasOnlySmallWords() const {
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    return sign.text.isEmpty() || !sign.text[0].isLower() || isSmallWord(sign.text) ||
           isAny(words_[sign.begin], kAds) ||
           isAny(words_[sign.begin], {"make", "take", "sentence", "sentences", "line", "part"});
  });
}

bool Said::isUsed(bool areNumbersTold) const {
  const bool areTextsUnsure = texts_[1].end > 0 && !areTextsSure_;  // What with what?
  if (!areNumbersTold && (areTextsUnsure || (areaEnd_ > 0 && !used_[size_t(areaBegin_)]))) return false;
  return std::ranges::all_of(places_, [&](const Sign& sign) {
    const auto amount = std::ranges::find(amounts_, sign.begin, &Amount::begin);
    const bool isAmount = sign.text == u"NUMBER" && amount != amounts_.end() && !amount->is(Unit::None),
               isFiller = sign.begin > 0 && isAny(words_[sign.begin], {"um", "ums", "uh", "uhs"}),
               isText = sign.text == u"TEXT" || !(sign.name.isEmpty() || (sign.isSlip && areNumbersTold));
    const Word& word = words_[sign.begin];
    const bool isStranger = sign.begin > 0 && words_[sign.begin - 1].kind == Word::Kind::Plain &&
                            word.text[0].isUpper() && word.text != word.text.toUpper() &&
                            !isCommon(word);  // "Cut Tom off after ..."
    return used_[size_t(sign.begin)] ||
           !(isText || isFiller || ((isAmount || isStranger) && !areNumbersTold));
  });
}
