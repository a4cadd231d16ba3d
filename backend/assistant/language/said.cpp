#include "backend/assistant/language/said.h"

#include <QHash>

#include "backend/speech/spoken_kinds.h"

namespace {

using Unit = Amount::Unit;

/// "A", "full", "of": they may stand between a number and its unit.
bool isPassed(const Word& word) {
  return isAny(word, {"a", "an", "full", "whole", "good", "more", "extra", "of", "another"});
}

std::optional<std::pair<Unit, double>> unitOf(const Word& word) {
  static const QHash<QString, std::pair<Unit, double>> units = [] {
    QHash<QString, std::pair<Unit, double>> units;
    const auto add = [&](const char* names, Unit unit, double worth) {
      for (const QString& name : QString::fromLatin1(names).split(u' ')) units[name] = {unit, worth};
    };
    add("db dbs decibel decibels", Unit::Decibels, 1);
    add("percent per", Unit::Percent, 1);  // "Per cent"
    add("x times", Unit::Times, 1);
    add("quarter quarters", Unit::Times, 0.25);
    add("thirds", Unit::Times, 1 / 3.0);
    add("ms msec millisecond milliseconds", Unit::Milliseconds, 1);
    add("s sec secs second seconds", Unit::Milliseconds, 1000);
    add("m min mins minute minutes", Unit::Milliseconds, 60'000);
    add("h hour hours", Unit::Milliseconds, 3'600'000);
    return units;
  }();
  const auto unit = units.find(word.key);
  return unit == units.end() ? std::nullopt : std::optional(*unit);
}

}  // namespace

Said::Said(const QString& request, const KnownNames& known)
    : request_(request),
      words_(wordsOf(request)),
      signs_(signsOf(words_, known.speakers, known.versions, &places_)),
      used_(size_t(words_.size())) {
  const auto named = [&](const Names& all, int begin, int end) {
    const bool isQuoted = words_[begin].kind == Word::Kind::Quoted;
    for (qsizetype i = 0; i < all.names.size(); ++i)
      if ((isQuoted ? all.names[i].compare(words_[begin].text, Qt::CaseInsensitive) == 0
                    : nameAt(words_, begin, {all.words[i]}) == end - begin) &&
          !(all.names.size() > 1 && words_[begin].is("speaker") && !all.names[i].startsWith(u"Speaker")))
        return all.names[i];
    const auto place = numberAt({words_.value(begin + 1)}, 0);
    return all.names.value(place ? qsizetype(place->value) - 1 : 0);
  };
  for (qsizetype i = 0; i < signs_.size(); ++i) {
    const auto [begin, end] = places_[size_t(i)];
    if (signs_[i] == u"WHO") speakers_ << Named{named(known.speakers, begin, end), begin, end};
    if (signs_[i] == u"VERSION") versions_ << Named{named(known.versions, begin, end), begin, end};
  }
  findAmounts();
  findArea();
  findPlace();
}

Said Said::partOf(std::initializer_list<std::pair<int, int>> spans) const {
  Said part;
  part.request_ = request_;
  for (const auto& [from, to] : spans) {
    const int moved = int(part.words_.size()) - from;
    part.words_ << words_.sliced(from, to - from);
    for (size_t i = 0; i < places_.size(); ++i)
      if (const auto& [begin, end] = places_[i]; begin >= from && end <= to) {
        part.places_.emplace_back(begin + moved, end + moved);
        part.signs_ << signs_[qsizetype(i)];
      }
    for (const auto names : {&Said::speakers_, &Said::versions_})
      for (const auto& [name, begin, end] : this->*names)
        if (begin >= from && end <= to) (part.*names) << Named{name, begin + moved, end + moved};
  }
  part.used_.resize(size_t(part.words_.size()));
  part.findAmounts();
  part.findArea();
  part.findPlace();
  return part;
}

bool Said::isJoint(int at) const {
  const bool isNamed = std::ranges::find(speakers_, at, &Named::end) != speakers_.end() &&
                       std::ranges::find(speakers_, at + 1, &Named::begin) != speakers_.end(),
             isBetween =
                 words_[at].is("and") && std::any_of(words_.begin(), words_.begin() + at,
                                                     [](const Word& word) { return word.is("between"); });
  const bool isExcept = words_[at].is("but") && isAny(words_.value(at - 1), {"everyone", "everybody", "all",
                                                                             "everything", "nothing"});
  if (isNamed || isBetween || isExcept) return false;  // "Ann and Bob", "between the ad and the end"
  const bool isOwn =
      std::ranges::find(places_, std::pair(at, at + 1)) != places_.end();  // "Q and A" is a name.
  const auto isSpeed = [&](const Amount& amount) {                         // "Play the ad at double speed"
    return amount.begin == at + 1 && (amount.is(Unit::Times) || words_.value(amount.end).is("speed"));
  };
  return isOwn && (words_[at].kind == Word::Kind::Break ||
                   isAny(words_[at], {"and", "then", "also", "but", "plus", "because"}) ||
                   (words_[at].is("at") && std::ranges::any_of(amounts_, isSpeed)));
}

void Said::findAmounts() {
  const auto word = [&](int at) { return words_.value(at); };
  for (int at = 0; at < words_.size();) {
    const auto name = std::ranges::find(speakers_, at, &Named::begin);
    if (name != speakers_.end()) {  // "Speaker 3"
      at = name->end;
      continue;
    }
    Amount amount = {.begin = at, .end = at + 1};
    const auto number = numberAt(words_, at);
    const auto clock = clockAt(words_, at);
    int end = at + (number                                                     ? number->length
                    : isAny(word(at), {"a", "an", "another", "first", "last"}) ? 1
                                                                               : 0);
    while (end > at && isPassed(word(end))) ++end;
    const auto unit = end > at ? unitOf(word(end)) : std::nullopt;
    const bool isSecond = !number && word(end).is("second") && word(end + 1).is("sentence");
    bool isAmount = true;
    if (clock) {
      amount.number = clock->value;
      amount.unit = Unit::Milliseconds;
      amount.isMoment = true;
    } else if (unit && !isSecond) {
      amount.number = (number ? number->value : 1) * unit->second;
      amount.unit = unit->first;
      if (word(end).is("per")) ++end;
      amount.end = end + 1;
      if (word(end + 1).is("and") && isAny(word(end + 2), {"a", "half"}) &&
          (word(end + 2).is("half") || word(end + 3).is("half"))) {  // "A second and a half"
        amount.number += unit->second / 2;
        amount.end = end + (word(end + 2).is("half") ? 3 : 4);
      }
    } else if (number && word(at).is("half")) {
      amount.unit = Unit::Half;
    } else if (number) {
      const bool isMoment = at > 0 && isAny(word(at - 1), {"minute", "second"});  // "Minute two"
      amount.number = number->value * (isMoment ? word(at - 1).is("minute") ? 60'000 : 1000 : 1);
      amount.unit = isMoment ? Unit::Milliseconds : Unit::None;
      amount.isMoment = isMoment;
      amount.end = at + number->length;
    } else if (isAny(word(at), {"halve", "halved", "halving"})) {
      amount.unit = Unit::Half;
    } else if (isAny(word(at), {"twice", "double"})) {
      amount.number = 2;
      amount.unit = Unit::Times;
    } else if (isAny(word(at), {"bit", "little", "slightly", "touch", "notch", "tad", "somewhat"})) {
      amount.unit = Unit::Little;
    } else if (isAny(word(at), {"lot", "much", "considerably"}) &&
               !isAny(word(at - 1), {"too", "so", "how", "very"})) {
      amount.unit = Unit::Lot;
    } else {
      isAmount = false;
    }
    if (!isAmount) {
      ++at;
      continue;
    }
    const Word& next = word(amount.end);
    amount.isOfOthers =
        amount.is(Unit::None) && next.kind == Word::Kind::Plain && !next.key.isEmpty() &&
        !isAny(next, {"and", "then", "but", "or", "please", "for", "so", "too", "up", "down", "louder",
                      "quieter", "softer", "higher", "lower", "more", "less", "lufs"});
    int before = at - 1;
    amount.isSigned = isAny(word(before), {"minus", "plus"});
    if (word(before).is("minus")) amount.number = -amount.number;
    const bool isFurther = isAny(word(amount.end), {"too", "less", "more", "louder", "quieter", "softer",
                                                    "up", "down", "faster", "slower"});
    while (
        isAny(word(before), {"minus", "plus", "about", "around", "exactly", "just", "roughly", "a", "only"}))
      --before;
    const bool isMost =
        isAny(word(before), {"than"}) && isAny(word(before - 2), {"no", "not"});  // "No longer than"
    amount.isThere = amount.is(Unit::Milliseconds) &&
                     (isAny(next, {"pause", "silence", "gap", "hole", "break", "dead"}) ||
                      (next.is("of") && isAny(word(amount.end + 1), {"nothing", "silence"})));
    amount.isChange = isAny(word(before), {"by", "another", "extra", "add", "more"}) ||
                      word(at).is("another") ||
                      isAny(next, {"shorter", "longer", "off", "from", "more", "less", "extra"});
    if (isAny(word(before), {"over", "than", "above", "exceeding"}) && !isMost)
      amount.role = Amount::Role::Over;
    else if (!isFurther && (isMost || isAny(word(before), {"to", "at", "is", "be", "under", "below", "most",
                                                           "maximum", "max", "->", "with"})))
      amount.role = Amount::Role::To;
    amounts_ << amount;
    at = amount.end;
  }
}

void Said::findArea() {
  for (int at = 0; at < words_.size() && !area_; ++at) {
    const int side = isAny(words_[at], {"after", "following", "behind"}) ? 1
                     : words_[at].is("before")                           ? -1
                                                                         : 0;
    if ((side == 0 && !isAny(words_[at], {"in", "from", "of", "within", "inside", "during"})) ||
        isAny(words_.value(at - 1),
              {"front", "ahead", "instead", "rid", "end", "start", "beginning", "top", "half", "most"}))
      continue;
    int end = at + (words_.value(at + 1).is("the") ? 2 : 1);
    const auto name = std::ranges::find(speakers_, end, &Named::begin);
    if (name != speakers_.end()) end = name->end;
    const auto place = ordinalAt(words_, end);
    if (place) end += place->length;
    const Word word = words_.value(end);
    const bool isAd = isAny(word, kAds), isTurn = isAny(word, {"answer", "reply", "turn"}),
               isQuestion = word.is("question"), isNamed = place || name != speakers_.end(),
               isOne = side != 0 && place && (word.key.isEmpty() || word.is("one")),
               isSentence = isOne || (isNamed && isAny(word, {"sentence", "line"})),
               isRange = isAny(words_.value(end + 1), {"to", "until", "till", "on", "onwards"});
    if (isRange || (isAd ? place.has_value() : !isTurn && !isQuestion && !isSentence)) continue;
    area_ = Target{.kind = isTurn ? Target::Kind::Turns : Target::Kind::Sentences,
                   .text = isAd ? QStringLiteral("ad") : QString(),
                   .isTopic = isAd,
                   .isQuestion = isQuestion,
                   .speaker = name == speakers_.end() ? QString() : name->name,
                   .occurrence = place ? int(place->value) : 0,
                   .count = isAd ? 0 : 1};
    areaBegin_ = at;
    areaEnd_ = std::min(end + 1, int(words_.size()));
    areaSide_ = side;
  }
}

void Said::findPlace() {
  for (int at = 0; at < words_.size(); ++at)
    if (const auto place = ordinalAt(words_, at); place && (at < areaBegin_ || at >= areaEnd_)) {
      const bool isTime = words_[at].is("second") && std::ranges::any_of(amounts_, [&](const Amount& amount) {
                            return amount.begin <= at && at < amount.end;
                          });
      const auto unit = unitOf(words_.value(at + place->length));
      const bool isCounted = unit && unit->first == Unit::Milliseconds && std::abs(place->value) > 1;
      at += place->length - 1;
      if (isTime || isCounted) continue;  // "The third minute"
      if (place_ != 0) {
        hasMorePlaces_ = true;
        continue;
      }
      place_ = int(place->value);
      if (const auto count = numberAt(words_, at + 1);
          count && !unitOf(words_.value(at + 1 + count->length))) {
        count_ = int(count->value);
        use(at + 1, at + 1 + count->length);
      }
    }
  for (int at = 1; place_ != 0 && at + 1 < words_.size(); ++at)  // "The first and the one after it"
    hasMorePlaces_ |=
        words_[at].is("one") && words_[at - 1].is("the") && isAny(words_[at + 1], {"after", "before"});
}

void Said::readAs(int wish, const Classifier& texts) {
  used_.assign(used_.size(), false);
  texts_[0] = texts_[1] = {};
  hasMoreTexts_ = false;
  const auto parts = textPartsOf(signs_, wish, texts);
  for (size_t i = 0; i < parts.size(); ++i) {
    if (parts[i] == TextPart::None || words_[places_[i].first].is("->")) continue;
    const bool isOther = parts[i] >= TextPart::OtherBegins,
               isBegun = parts[i] == TextPart::Begins || parts[i] == TextPart::OtherBegins;
    Text& text = texts_[isOther];
    if (isBegun && text.end > 0) hasMoreTexts_ = true;
    if (text.end == 0) text.begin = places_[i].first;
    if (text.end == 0 || (text.end == places_[i].first && !isBegun)) text.end = places_[i].second;
  }
  for (Text& text : texts_)  // "Change that to ..." names none.
    if ((text.end == text.begin + 1 && isAny(words_[text.begin], {"that", "this", "it", "them"})) ||
        isPart(text))
      text = {};
  for (const Text& text : texts_)  // "After the ad" is told by its text then.
    if (area_ && text.begin < areaEnd_ && text.end > areaBegin_) use(areaBegin_, areaBegin_ + 1);
}

/// "The last sentence", "Ann's question": nobody says these words.
bool Said::isPart(const Text& text) const {
  bool isNamed = false, isPart = false;
  for (size_t i = 0; i < places_.size(); ++i) {
    const int at = places_[i].first;
    if (at < text.begin || at >= text.end) continue;
    const bool isKind = isAny(words_[at], {"sentence", "sentences", "line", "question", "answer"}),
               isWhich = ordinalAt(words_, at) || signs_[qsizetype(i)] == u"WHO";
    isPart |= isKind;
    isNamed |= isWhich || isAny(words_[at], {"question", "answer", "selected", "marked"});
    if (!isKind && !isWhich && !isAny(words_[at], {"the", "very", "selected", "marked"})) return false;
  }
  isPart |= isAny(words_.value(text.end), {"sentence", "sentences", "line"});
  return isPart && isNamed;
}

QStringList Said::signsWithoutTexts() const {
  QStringList signs;
  for (size_t i = 0; i < places_.size(); ++i) {
    const int at = places_[i].first;
    const auto text =
        std::ranges::find_if(texts_, [&](const Text& text) { return text.begin <= at && at < text.end; });
    if (text == std::end(texts_))
      signs << signs_[qsizetype(i)];
    else if (at == text->begin)
      signs << QStringLiteral("TEXT");
  }
  return signs;
}

QString Said::textAt(int which) const {
  const Text& text = texts_[which];
  if (text.end == 0) return before_ ? before_->textAt(which) : QString();
  use(text.begin, text.end);
  if (text.end == text.begin + 1 && words_[text.begin].kind == Word::Kind::Quoted)
    return words_[text.begin].text;
  const qsizetype begin = words_[text.begin].begin;
  return request_.mid(begin, words_[text.end - 1].end - begin).remove(u'"');
}

QString Said::title() const {
  const int which = texts_[1].end > 0 ? 1 : 0;
  auto [begin, end] = texts_[which];
  const auto isPlain = [&](int at) {
    return at > 0 && at < words_.size() && words_[at].kind == Word::Kind::Plain;
  };
  const auto isTitle = [&](int at) {
    if (!isPlain(at) || !words_[at].text[0].isUpper() || words_[at].is("i")) return false;
    const auto sign = std::ranges::find_if(places_, [&](const auto& place) { return place.second > at; });
    return sign == places_.end() ||
           !signs_[sign - places_.begin()].front().isUpper();  // A name that is there
  };
  if (end > 0 && isTitle(begin)) {
    while (isTitle(begin - 1) || (isPlain(begin - 1) && isTitle(begin - 2))) --begin;
    while (isTitle(end) || (isPlain(end) && isTitle(end + 1))) ++end;
    use(begin, end);
    return request_.mid(words_[begin].begin, words_[end - 1].end - words_[begin].begin);
  }
  return textAt(which);
}

bool Said::isQuoted() const {
  return texts_[0].end == 0 ? before_ && before_->isQuoted()
                            : words_[texts_[0].begin].kind == Word::Kind::Quoted;
}

bool Said::mayGoOn() const {
  const int end = texts_[1].end;
  return end > 0 && words_.value(end).kind == Word::Kind::Break &&
         words_[end - 1].kind == Word::Kind::Plain &&
         std::any_of(words_.begin() + end, words_.end(), [](const Word& word) {
           return word.kind != Word::Kind::Break && !isAny(word, {"please", "thanks", "thank", "you"});
         });
}

QStringList Said::speakers() const {
  QStringList speakers;
  int last = 0;
  for (const auto& [name, begin, end] : speakers_) {
    const Word before = words_.value(begin - 1), first = words_.value(begin - 2);
    const bool isOther = isAny(before, {"not", "than", "against", "isn't", "wasn't", "asks", "asked"}) ||
                         isAny(words_.value(end), {"doesn't", "didn't", "isn't", "wasn't"}) ||
                         (first.is("not") && isAny(before, {"of", "by", "for"})) ||
                         (before.is("to") && isAny(first, {"next", "compared", "question"}));
    if (isOther) {  // "Ann, not Bob", "louder than Bob"
      use(begin, end);
      continue;
    }
    const bool isJoined = std::all_of(words_.begin() + last, words_.begin() + begin, [](const Word& word) {
      return word.text == u"," || isAny(word, {"and", "'s"});
    });
    if (!speakers.isEmpty() && !speakers.contains(name) && !isJoined) break;  // "Bob up, I can't hear Ann"
    if (!speakers.contains(name)) speakers << name;
    use(begin, end);
    last = end;
  }
  if (speakers.isEmpty() && has({"he", "him", "his", "she", "her"})) return {kHim};
  return speakers.isEmpty() && before_ ? before_->speakers() : speakers;
}

QStringList Said::versions() const {
  QStringList versions;
  for (const auto& [name, begin, end] : versions_) {
    use(begin, end);
    if (!versions.contains(name)) versions << name;
  }
  return versions;
}

std::optional<Amount> Said::amount(std::initializer_list<Amount::Unit> units) const {
  const auto rank = [](const Amount& amount) {
    return amount.isVague() ? 3 : amount.is(Unit::None) ? 2 : amount.isMoment ? 1 : 0;
  };
  const Amount* best = nullptr;
  for (const Amount& amount : amounts_)
    if (!used_[size_t(amount.begin)] &&
        (units.size() == 0 || std::ranges::find(units, amount.unit) != units.end()) &&
        (!best || rank(amount) < rank(*best)))
      best = &amount;
  if (best) {
    use(best->begin, best->end);
    Amount amount = *best;
    if (const auto last = before_ ? before_->amount(units) : std::nullopt;
        last && amount.role == Amount::Role::Any)
      amount.role = last->role;  // "Set Bob to 1 dB." "No, 3 dB."
    return amount;
  }
  return before_ ? before_->amount(units) : std::nullopt;
}

std::optional<Amount> Said::amountOf(Amount::Role role) const {
  for (const Amount& amount : amounts_)
    if (amount.role == role && !used_[size_t(amount.begin)]) {
      use(amount.begin, amount.end);
      return amount;
    }
  return std::nullopt;
}

void Said::passPresentLength() const {
  const auto there = std::ranges::find_if(amounts_, &Amount::isThere);
  const auto lengths = std::ranges::count(amounts_, Unit::Milliseconds, &Amount::unit);
  if (there != amounts_.end() && lengths > 1)  // "The three-second gap to one second"
    use(there->begin, there->end);
}

QList<Amount> Said::times(bool areMoments) const {
  QList<Amount> times;
  for (const Amount& amount : amounts_)
    if (amount.unit == Unit::Milliseconds && !used_[size_t(amount.begin)] &&
        (amount.isMoment || !areMoments)) {
      use(amount.begin, amount.end);
      times << amount;
    }
  return times;
}

std::optional<std::pair<double, double>> Said::range() const {
  for (qsizetype i = 1; i < amounts_.size(); ++i) {
    const Amount &from = amounts_[i - 1], &to = amounts_[i];
    const bool isJoined = to.begin - from.end <= 3 && !used_[size_t(from.begin)];
    const bool isOneUnit = from.is(Unit::None) || from.isMoment == to.isMoment;
    if (!isJoined || !isOneUnit || !(to.is(Unit::Milliseconds) || (from.isMoment && to.is(Unit::None))))
      continue;
    const double unit = from.is(Unit::None) || to.is(Unit::None) ? 1000 : 1;
    const double start = from.number * (from.is(Unit::None) ? unit : 1),
                 end = to.number * (to.is(Unit::None) ? unit : 1);
    if (start >= end) continue;
    use(from.begin, from.end);
    use(to.begin, to.end);
    return std::pair(start, end);
  }
  return std::nullopt;
}

bool Said::isCorrected() const {
  if (has({"jk", "kidding"})) return true;
  for (int at = 2; at + 1 < words_.size(); ++at) {
    const Word &before = words_[at - 1], &word = words_[at], &next = words_[at + 1];
    const bool isApart = before.kind == Word::Kind::Break;
    if ((word.is("no") && (isAny(next, {"wait", "sorry", "the", "hold", "make", "leave", "i"}) ||
                           (isApart && next.kind == Word::Kind::Break))) ||
        (word.is("i") && next.is("mean")) || (isApart && isAny(word, {"nah", "wait", "scrap", "nope"})) ||
        (word.is("oh") && isAny(next, {"no", "wait"})) || (word.is("never") && next.is("mind")) ||
        (word.is("forget") && isAny(next, {"it", "that"})))
      return true;
  }
  return false;
}

QStringList Said::fillers() const {
  QStringList fillers;
  for (int at = 0; at < words_.size(); ++at) {
    if (isAny(words_[at], {"but", "except", "leave", "keep", "not", "never"})) break;  // Those stay.
    for (const QString& filler : kFillers) {
      const QString word = withoutPossessive(words_[at].key),
                    next = withoutPossessive(words_.value(at + 1).key);
      const auto isSame = [&](const QString& said) {
        return said == filler.toLower() || said == filler.toLower() + u's';
      };
      const int end = at + (filler.contains(u' ') ? 2 : 1);
      if (!isSame(filler.contains(u' ') ? word + u' ' + next : word)) continue;
      use(at, end);
      if (isAny(words_.value(end), {"stay", "stays", "can"})) continue;
      if (!fillers.contains(filler)) fillers << filler;
    }
  }
  return fillers.isEmpty() && before_ ? before_->fillers() : fillers;
}

bool Said::has(std::initializer_list<const char*> words) const {
  return std::ranges::any_of(words_, [&](const Word& word) { return isAny(word, words); });
}

bool Said::isMoved() const {
  return has({"by",     "up",       "down",     "more",   "less",    "louder", "quieter", "softer",
              "higher", "lower",    "raise",    "reduce", "another", "faster", "slower",  "boost",
              "drop",   "increase", "decrease", "cut",    "take",    "off",    "add",     "give"}) ||
         (before_ && before_->isMoved());
}

bool Said::hasOnlyDetails() const {
  for (int at = 0; at < words_.size(); ++at)
    if (!used_[size_t(at)] && words_[at].kind != Word::Kind::Break && !ordinalAt(words_, at) &&
        !isAny(words_[at], {"by", "at", "to", "with", "the", "a", "of", "into", "for", "'s", "sentence",
                            "sentences", "one", "too"}))
      return false;
  return true;
}

QString Said::ownThing() const {
  if (speakers_.isEmpty() || !words_[speakers_[0].end - 1].key.endsWith(u"'s")) return {};
  const Word thing = words_.value(speakers_[0].end);
  const bool isAll =
      isAny(thing, {"part",  "parts",    "words",   "lines",     "sentences", "answers", "answer",
                    "turns", "speech",   "voice",   "bits",      "bit",       "stuff",   "contribution",
                    "side",  "comments", "remarks", "questions", "question",  "last",    "first",
                    "whole", "entire",   "track",   "breaths",   "talking",   "talk",    "speaking",
                    "pace",  "tempo",    "delivery"});
  return thing.key.isEmpty() || isAll || isSmallWord(thing.key) ? QString() : thing.text;
}

bool Said::isThere() const {
  for (int at = 1; at < words_.size(); ++at) {
    const bool isLast = words_.value(at + 1).key.isEmpty() || words_.value(at + 1).is("please");
    if (isLast && (words_[at].is("there") || (words_[at].is("it") && words_[at - 1].is("in")))) return true;
  }
  return false;
}

bool Said::namesOnlyIt() const {
  return std::ranges::all_of(words_, [](const Word& word) {
    return word.kind == Word::Kind::Break || isSmallWord(word.key) ||
           isAny(word,
                 {"it",         "them",     "this",     "these",    "here",   "remove", "delete", "cut",
                  "take",       "turn",     "split",    "separate", "reduce", "lower",  "raise",  "make",
                  "completely", "entirely", "speakers", "quieter",  "louder", "shorter"});
  });
}

bool Said::hasOnlySmallWords() const {
  for (size_t i = 0; i < places_.size(); ++i) {
    const QString& sign = signs_[qsizetype(i)];
    const int at = places_[i].first;
    const bool isPart = ordinalAt(words_, at) || isAny(words_[at], kAds) ||
                        isAny(words_[at], {"make", "take", "sentence", "sentences", "line", "part"});
    if (!used_[size_t(at)] && !sign.isEmpty() && !sign[0].isUpper() && !isSmallWord(sign) && !isPart)
      return false;
  }
  return true;
}

bool Said::isUsed(bool areNumbersTold) const {
  if (hasMoreTexts_ || (area_ && !areNumbersTold && !hasUsedArea())) return false;
  for (int at = 1; at < words_.size(); ++at) {  // "Um, could you ..." names none.
    const bool isSigh = words_[at - 1].kind == Word::Kind::Break &&
                        words_.value(at + 1).kind == Word::Kind::Break && !has({"word", "words"});
    if (isAny(words_[at], {"um", "ums", "uh", "uhs"}) && !isSigh && !used_[size_t(at)]) return false;
  }
  for (size_t i = 0; i < size_t(signs_.size()); ++i) {
    const QString& sign = signs_[qsizetype(i)];
    const auto [begin, end] = places_[i];
    const bool isNumber =
        sign == u"NUMBER" && std::ranges::any_of(amounts_, [&, at = begin](const Amount& amount) {
          return amount.begin == at && !amount.is(Unit::None);
        });
    const bool isName = sign == u"WHO" || sign == u"VERSION" || sign == u"TEXT";
    if ((isName || (!areNumbersTold && (isNumber || sign == u"TIME"))) && !used_[size_t(begin)]) return false;
  }
  return true;
}
