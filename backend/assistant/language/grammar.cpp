#include "backend/assistant/language/grammar.h"

#include <QRegularExpression>
#include <algorithm>
#include <numeric>
#include <tuple>

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/spelling.h"

namespace {

/// Slots that hold what can be found in a request before anything is matched, and those for texts of any kind
const QStringList& foundKinds() {
  static const QStringList kinds = {"who", "version", "number", "nth", "colon", "quote"};
  return kinds;
}
const QStringList& textKinds() {
  static const QStringList kinds = {"said", "written", "name", "why", "topic", "content", "rest"};
  return kinds;
}

/// Reads one pattern, from left to right.
class PatternReader {
 public:
  explicit PatternReader(const QString& text) {
    static const QRegularExpression kPieces(
        QStringLiteral("[\\[\\]()|<>]|\\{[^}]*\\}|->|[^\\s\\[\\]()|{}<>]+"));
    for (auto pieces = kPieces.globalMatch(text); pieces.hasNext();) pieces_ << pieces.next().captured();
  }

  /// Either of the alternatives, up to the end or a closing bracket
  Pattern read() {
    Pattern either(Pattern::Kind::Either);
    either.parts.emplace_back();
    for (; at_ < pieces_.size(); ++at_) {
      const QString& piece = pieces_[at_];
      if (piece == u")" || piece == u"]" || piece == u">") break;
      if (piece == u"|") {
        either.parts.emplace_back();
      } else if (piece == u"(" || piece == u"[" || piece == u"<") {
        ++at_;
        Pattern group = read();
        if (piece == u"<") group.kind = Pattern::Kind::AnyOrder;
        group.isLoose = group.parts.size() > 1 && group.parts[0].text == u"~";
        if (group.isLoose) group.parts.erase(group.parts.begin());
        group.isOptional = piece == u"[";
        either.parts.back().parts.push_back(std::move(group));
      } else {
        either.parts.back().parts.push_back(piece.startsWith(u'{') ? slotOf(piece.sliced(1).chopped(1))
                                                                   : Pattern(Pattern::Kind::Word, piece));
      }
    }
    return either.parts.size() == 1 ? std::move(either.parts.front()) : either;
  }

 private:
  static Pattern slotOf(const QString& text) {
    const QString kind = text.section(u':', -1);
    const bool isFound = foundKinds().contains(kind),
               isKind = isFound || textKinds().contains(kind) || partTables().contains(kind);
    Pattern slot(isKind ? Pattern::Kind::Slot : Pattern::Kind::Choice, kind);
    slot.slot = text.section(u':', 0, 0);
    slot.isRare = isFound;
    if (!isKind)
      for (const QString& word : kind.split(u'|')) slot.parts.emplace_back(Pattern::Kind::Word, word);
    return slot;
  }

  QStringList pieces_;
  qsizetype at_ = 0;
};

struct PartTable {
  PartRules rules;
  std::vector<Pattern> patterns;
};
const PartTable* tableOf(const QString& kind) {
  static const std::map<QString, PartTable> tables = [] {
    std::map<QString, PartTable> tables;
    for (const auto& [name, rules] : partTables().asKeyValueRange()) {
      PartTable& table = tables[name];
      table.rules = rules;
      for (const PartRule& rule : table.rules) table.patterns.push_back(Pattern::of(rule.pattern));
    }
    return tables;
  }();
  const auto table = tables.find(kind);
  return table == tables.end() ? nullptr : &table->second;
}

/// "Bob's" as "Bob 's", and "the version's", but not "it's"
Words withOwners(const Words& words, const QStringList& names) {
  constexpr int kEnding = 2;
  const QStringList known =
      wordsOfNames(names) + QStringList{"version", "episode", "player", "music", "noise"};
  Words split;
  for (Word word : words) {
    const QString name = withoutPossessive(word.key);
    const bool isNumber = numberAt({{.key = name}}, 0).has_value();  // "speaker three's"
    if (name.size() + kEnding != word.key.size() || !(known.contains(name) || isNumber)) {
      split << word;
      continue;
    }
    Word ending = word;
    word.key = name;
    word.text.chop(kEnding);
    word.end -= kEnding;
    ending.text = ending.key = QStringLiteral("'s");
    ending.begin = word.end;
    split << word << ending;
  }
  return split;
}

/// "It's", "there's": a statement, at its beginning
bool isBeginning(const Word& word) {
  static const QStringList beginnings = {"it's", "that's", "there's", "he's", "she's", "they're", "i'm"};
  return beginnings.contains(word.key);
}

}  // namespace

Pattern Pattern::of(const std::string& pattern) {
  return PatternReader(QString::fromStdString(pattern)).read();
}

const Value* Fit::find(const char* slot) const {
  for (const Bound* bound = bound_.get(); bound; bound = bound->others.get())
    if (bound->slot == QLatin1String(slot)) return &bound->value;
  return nullptr;
}

const Value& Fit::operator[](const char* slot) const {
  static const Value kEmpty;
  const Value* const found = find(slot);
  return found ? *found : kEmpty;
}

bool Fit::operator==(const Fit& other) const {
  const Bound *one = bound_.get(), *same = other.bound_.get();
  for (; one && same && one != same; one = one->others.get(), same = same->others.get())
    if (one->slot != same->slot || one->value != same->value) return false;
  return one == same;
}

Fit Fit::with(const QString& slot, const Value& value) const {
  Fit more;
  more.bound_ = std::make_shared<Bound>(Bound{slot, value, bound_});
  return more;
}

Reader::Reader(const QString& request, const KnownRecording& recording)
    : request_(request),
      words_(withOwners(spelledRight(wordsOf(request), recording.speakers + recording.compositions),
                        recording.speakers)) {
  meanings_.resize(size_t(words_.size()));
  starts_.resize(meanings_.size() + 1);
  parts_.resize(meanings_.size() + 1);
  for (int at = 0; at < size(); ++at) {
    QString phrase;
    for (int end = at + 1; end <= size() && end - at <= kLongestPhrase; ++end) {
      const Word& word = words_[end - 1];
      if (end == at + 1 && (word.text == u"," || word.text == u":" || word.text == u"."))
        meanings_[size_t(at)].push_back({word.text, end});
      if (word.kind != Word::Kind::Plain) break;
      if (end > at + 1 && isArticle(word.key)) continue;
      phrase += phrase.isEmpty() ? word.key : u' ' + word.key;
      if (end == at + 1) meanings_[size_t(at)].push_back({phrase, end});
      // "The um and the uh" are no sighs.
      const int before = at > 0 && isArticle(words_[at - 1].key) ? at - 2 : at - 1;
      const bool isNamed = before > 0 && words_[before].is("and") && isAny(word, {"um", "uh"});
      for (const QString& name : meaningsOf(phrase))
        if ((name != phrase || end > at + 1) && !(isNamed && name == kCourtesy))
          meanings_[size_t(at)].push_back({name, end});
    }
  }
  for (int at = 0; at < size(); ++at) joinParticle(at);
  for (const QString& kind : foundKinds()) found_[kind].resize(parts_.size());
  const auto find = [&](const QString& kind, int at, int length, const Value& value) {
    found_[kind][size_t(at)].push_back({at + length, 0, value});
  };
  findNames(QStringLiteral("who"), recording.speakers);
  findNames(QStringLiteral("version"), recording.compositions);
  for (int at = 0; at < size(); ++at) {
    if (const auto number = numberAt(words_, at))
      find(QStringLiteral("number"), at, number->length, {.number = number->value});
    if (const auto clock = clockAt(words_, at))
      find(QStringLiteral("colon"), at, clock->length, {.number = clock->value});
    if (words_[at].kind == Word::Kind::Quoted)
      find(QStringLiteral("quote"), at, 1, {.text = words_[at].text, .isQuoted = true});
    if (means(at, "him")) find(QStringLiteral("who"), at, 1, {.text = kHim});
    const auto place = words_[at].is("speaker") ? numberAt(words_, at + 1) : std::nullopt;
    if (const QString name = place ? recording.speakers.value(qsizetype(place->value) - 1) : QString();
        !name.isEmpty() && found_["who"][size_t(at)].empty())  // "Speaker 2", who has a name by now
      find(QStringLiteral("who"), at, 1 + place->length, {.text = name});
    const auto nth = ordinalAt(words_, at);
    if (!nth) continue;
    find(QStringLiteral("nth"), at, nth->length, {.number = nth->value});
    const QString name = nth->value > 0 ? recording.speakers.value(qsizetype(nth->value) - 1) : QString();
    if (!name.isEmpty() && means(at + nth->length, "speaker"))  // "The third speaker"
      find(QStringLiteral("who"), at, nth->length + 1, {.text = name});
  }
  latest_.fill(-1);
  const auto isAt = [&](const QString& name, int at) { latest_[qHash(name) % latest_.size()] = at; };
  for (int at = 0; at < size(); ++at) {
    for (const Meaning& meaning : meanings_[size_t(at)]) isAt(meaning.name, at);
    for (const auto& [kind, places] : found_)
      if (!places[size_t(at)].empty()) isAt(kind, at);
    isIdle_.push_back(isIdle(at));
    isThing_.push_back(isThing(at));
  }
}

/// "Turn Bob down": the second word of a verb may stand behind what it is about.
void Reader::joinParticle(int at) {
  static const QStringList particles = {"up", "down", "out", "off", "away", "back", "on"};
  constexpr int kFarthest = 12;
  for (int next = at + 1; next < size() && next - at < kFarthest; ++next) {
    if (words_[next].kind == Word::Kind::Break) return;
    const bool isLast = next + 1 == size() || words_[next + 1].kind == Word::Kind::Break;
    const bool isPlace =  // "Put Bob back to 0 dB"
        (words_[next].is("on") && !isLast) || (words_[next].is("back") && means(next + 1, "to"));
    if (!particles.contains(words_[next].key) || isPlace) continue;
    const QStringList names = meaningsOf(words_[at].key + u' ' + words_[next].key);
    if (names.isEmpty()) continue;
    if (next == at + 1) return;  // They stand together.
    std::erase_if(meanings_[size_t(at)], [&](const Meaning& alone) { return alone.end == at + 1; });
    for (const QString& name : names) meanings_[size_t(at)].push_back({name, at + 1});
    meanings_[size_t(next)].push_back({kCourtesy, next + 1});
    return;
  }
}

QSet<QString> Reader::meanings(int from) const {
  QSet<QString> all;
  for (int at = from; at < size(); ++at)
    for (const Meaning& one : meanings_[size_t(at)]) all << one.name;
  return all;
}

bool Reader::means(int at, const char* meaning) const {
  return at < size() &&
         std::ranges::any_of(
             meanings_[size_t(at)], [&](const Meaning& one) { return one.name == QLatin1String(meaning); });
}

QStringList Reader::named(const char* kind, int begin, int end) const {
  QStringList named;
  for (int at = begin; at < end; ++at)
    for (const Part& name : found_.at(QString::fromLatin1(kind))[size_t(at)])
      if (name.value.text != kHim && !named.contains(name.value.text)) named << name.value.text;
  return named;
}

bool Reader::isIdle(int at) const {
  static const QStringList asking = {"remove", "keep",      "gone",   "undo",     "redo",  "reject",
                                     "mute",   "replace",   "faster", "slower",   "raise", "lower",
                                     "others", "nevermind", "every",  "approving"};
  const Word& word = words_[at];
  const bool isFirst = at == 0 || words_[at - 1].kind == Word::Kind::Break,
             isBegun =  // "It's boring", "I'm only checking"
             isFirst ? isBeginning(word) : word.is("only") && isBeginning(words_[at - 1]);
  return word.kind == Word::Kind::Plain && (isBegun || !isLimiting(word.key)) && !isFound("number", at) &&
         !isFound("nth", at) && std::ranges::none_of(meanings_[size_t(at)], [&](const Meaning& one) {
           return asking.contains(one.name) && !(one.name == u"gone" && isAny(word, {"out", "away"}));
         });
}

bool Reader::isThing(int at) const {
  static const QStringList things = {"fillers", "profanity", "repeats", "pauses",   "breaths", "plosives",
                                     "noise",   "music",     "ad",      "question", "answer",  "edits",
                                     "um",      "uh",        "mp3",     "wav",      "version", "with"};
  return !named("who", at, at + 1).isEmpty() ||
         std::ranges::any_of(meanings_[size_t(at)],
                             [](const Meaning& one) { return things.contains(one.name); });
}

bool Reader::asksFrom(int at) const {
  return at + 1 < size() && isAny(words_[at], {"can", "could", "would", "will"}) &&
         isAny(words_[at + 1], {"you", "we"});
}

int Reader::endOfRemark(int at, Telling telling) const {
  constexpr int kLongest = 14;
  static const char* const orders[] = {"duplicate", "export",  "insert",   "move",
                                       "separate",  "enhance", "normalise"};
  if (std::ranges::any_of(orders, [&](const char* order) { return means(at, order); })) return at;
  int end = at;
  bool isStatement = telling != Telling::Plain;  // "The noise is from the fridge", but not "the noise"
  static const QStringList ends = {".", "?", "!", "\n"};
  for (; end < size() && words_[end].kind != Word::Kind::Break && !(end > at && asksFrom(end)); ++end) {
    if (telling == Telling::Any) continue;
    const bool isCitation = end + 1 < size() && words_[end + 1].text == u":";  // "Note to self: ..."
    const bool isNaming =                                                      // "Ann is Anna"
        end > at && means(end, "is") && end + 1 < size() && words_[end + 1].initial().isUpper();
    const bool isNumber = isStatement && isFound("number", end);
    const bool isOther = telling == Telling::Statement &&  // "There's an um before today"
                         (means(end, "there") || means(end, "before") || means(end, "after") ||
                          (isThing_[size_t(end)] && !isFound("who", end)));
    if (end - at >= kLongest || isCitation || isNaming || isOther || !(isNumber || isIdle_[size_t(end)]))
      return at;
    isStatement |= end > at ? means(end, "is") || means(end, "did") : isBeginning(words_[end]);
  }
  if (telling == Telling::Any && end < size() && !ends.contains(words_[end].text)) return at;
  return isStatement || !tellsOfThings(at, end) ? end : at;
}

const Reader::Starts& Reader::startsAt(int at) const {
  constexpr int kComma = 1;
  Starts& starts = starts_[size_t(at)];
  if (!starts.empty()) return starts;
  starts = {{at, 0}};
  for (size_t i = 0; i < starts.size(); ++i) {
    const auto [start, cost] = starts[i];
    if (start >= size()) continue;
    const auto add = [&](int next, int more) {
      if (std::ranges::none_of(starts, [&](const auto& other) { return other.first == next; }))
        starts.emplace_back(next, cost + more);
    };
    if (words_[start].text == u"," || words_[start].text == u":") add(start + 1, kComma);
    for (const Meaning& meaning : meanings_[size_t(start)])
      if (meaning.name == kCourtesy) add(meaning.end, 0);
  }
  return starts;
}

int Reader::pastCourtesies(int at) const {
  int farthest = at;
  for (const auto& [start, cost] : startsAt(at))
    if (cost == 0) farthest = std::max(farthest, start);
  return farthest;
}

QString Reader::textOf(int begin, int end) const {
  if (begin >= end) return {};
  if (end == begin + 1 && words_[begin].kind == Word::Kind::Quoted) return words_[begin].text;
  return request_.mid(words_[begin].begin, words_[end - 1].end - words_[begin].begin);
}

bool Reader::mayMatch(const Pattern& pattern, int at) const {
  const auto may = [&](const Pattern& part) { return mayMatch(part, at); };
  if (pattern.isOptional) return true;
  switch (pattern.kind) {
    case Pattern::Kind::Word:
      return latest_[pattern.key % latest_.size()] >= at;
    case Pattern::Kind::Slot:
      return !pattern.isRare || latest_[pattern.key % latest_.size()] >= at;
    case Pattern::Kind::Either:
    case Pattern::Kind::Choice:
      return std::ranges::any_of(pattern.parts, may);
    default:
      return std::ranges::all_of(pattern.parts, may);
  }
}

std::vector<Reader::Found> Reader::match(const Pattern& pattern, int at) {
  std::vector<Found> found;
  if (!mayMatch(pattern, at)) return found;
  for (Found& one : matchOne(pattern, {at, 0, {}}))
    if (one.end > at && std::ranges::none_of(found, [&](const Found& other) {
          return other.end == one.end && other.cost <= one.cost && other.fit == one.fit;
        }))
      found.push_back(std::move(one));
  return found;
}

std::vector<Reader::Found> Reader::matchOne(const Pattern& pattern, const Found& from) {
  std::vector<Found> found;
  if (++effort_ > kMostEffort) return found;  // There are too many ways to read it.
  if (pattern.isOptional) found.push_back(from);
  const auto bind = [&](int end, int cost, const Value& value) {
    found.push_back(
        {end, from.cost + cost, pattern.slot.isEmpty() ? from.fit : from.fit.with(pattern.slot, value)});
  };
  const auto matchWord = [&](const Pattern& word) {
    if (!mayMatch(word, from.end)) return;
    for (const auto& [start, cost] : startsAt(from.end)) {
      if (start >= size()) continue;
      for (const Meaning& meaning : meanings_[size_t(start)])
        if (meaning.key == word.key) bind(meaning.end, cost, {.text = word.text});
    }
  };
  switch (pattern.kind) {
    case Pattern::Kind::Word:
      matchWord(pattern);
      break;
    case Pattern::Kind::Choice:
      for (const Pattern& word : pattern.parts) matchWord(word);
      break;
    case Pattern::Kind::Slot:
      for (const Part& part : partsAt(pattern, from.end)) bind(part.end, part.cost, part.value);
      break;
    case Pattern::Kind::Sequence:
      for (Found& one : matchAll(pattern.parts, from)) found.push_back(std::move(one));
      break;
    case Pattern::Kind::AnyOrder:
      matchAnyOrder(pattern, 0, from, found);
      break;
    case Pattern::Kind::Either:
      for (const Pattern& part : pattern.parts)
        if (mayMatch(part, from.end))
          for (Found& one : matchOne(part, from)) found.push_back(std::move(one));
      break;
  }
  return found;
}

std::vector<Reader::Found> Reader::matchAll(const std::vector<Pattern>& parts, const Found& from) {
  std::vector<Found> found = {from};
  for (const Pattern& part : parts) {
    std::vector<Found> next;
    for (const Found& one : found)
      for (Found& further : matchOne(part, one)) next.push_back(std::move(further));
    found = std::move(next);
    if (found.empty()) break;
  }
  return found;
}

void Reader::matchAnyOrder(const Pattern& pattern, unsigned used, const Found& from,
                           std::vector<Found>& found) {
  constexpr int kJoining = 1, kOther = 2;
  const auto isLeft = [&](size_t part) { return (used & 1u << part) == 0; };
  for (size_t i = 0; i < pattern.parts.size(); ++i)
    if (isLeft(i) && !mayMatch(pattern.parts[i], from.end)) return;
  bool isWhole = used != 0, isPart = false;
  for (size_t i = 0; i < pattern.parts.size(); ++i) {
    if (!isLeft(i)) continue;
    isWhole &= pattern.parts[i].isOptional;
    for (const Found& next : matchOne(pattern.parts[i], from)) {
      if (next.end == from.end) continue;
      isPart = true;
      matchAnyOrder(pattern, used | 1u << i, next, found);
    }
  }
  if (isWhole) found.push_back(from);
  const int next = pattern.isLoose && !isPart ? std::ranges::max(startsAt(from.end)).first : -1;
  for (const auto& [start, cost] : startsAt(from.end)) {
    if (start == size() || ++effort_ > kMostEffort) continue;
    const bool isJoining = used != 0 && means(start, "joining"),
               isOther = start == next && isIdle_[size_t(start)] && !isThing_[size_t(start)];
    if (isJoining || isOther)
      matchAnyOrder(pattern, used, {start + 1, from.cost + cost + (isJoining ? kJoining : kOther), from.fit},
                    found);
  }
}

const Reader::Parts& Reader::partsAt(const Pattern& slot, int at) {
  const QString& kind = slot.text;
  // A table that begins with itself finds nothing there.
  const auto [known, isNew] = parts_[size_t(at)].try_emplace(slot.key);
  if (!isNew) return known->second;
  Parts parts;
  if (const PartTable* const table = tableOf(kind)) {
    for (size_t row = 0; row < table->rules.size(); ++row)
      for (const Found& found : match(table->patterns[row], at))
        if (auto value = table->rules[row].read(found.fit); value)
          parts.push_back({found.end, found.cost + table->rules[row].cost, std::move(*value), parts.size()});
  } else {
    const auto found = found_.find(kind);
    for (const auto& [start, cost] : startsAt(at)) {
      // "Thanks for listening" begins with a courtesy, and is said so.
      static const QStringList passed = {"please", "just",     "only",   "the", "a", "an",
                                         "now",    "actually", "really", ",",   ":"};
      const bool isPassed = std::all_of(
          words_.begin() + at, words_.begin() + std::min(start, size()),
          [](const Word& word) { return passed.contains(word.key) || passed.contains(word.text); });
      if (start >= size() || (found == found_.end() && !isPassed)) continue;
      for (const Part& part : found == found_.end() ? textsAt(kind, start) : found->second[size_t(start)])
        parts.push_back({part.end, part.cost + cost, part.value, parts.size()});
    }
  }
  // Of what ends at the same word, the cheapest readings
  constexpr size_t kKept = 2;
  std::ranges::sort(parts, {}, [](const Part& part) { return std::tuple(part.end, part.cost, part.order); });
  Parts kept;
  for (Part& part : parts)
    if (kept.size() < kKept || kept[kept.size() - kKept].end != part.end) kept.push_back(std::move(part));
  return parts_[size_t(at)][slot.key] = std::move(kept);
}

/// "Ann Lee", "Ann", "speaker three"
void Reader::findNames(const QString& kind, const QStringList& names) {
  QStringList firstNames;
  for (const QString& name : names) firstNames << plainText(name).section(u' ', 0, 0);
  for (const QString& name : names) {
    const Words wanted = wordsOf(name);
    const auto isSame = [&](const Word& said, int place) {
      const QString& meant = wanted[place].key;
      if (said.key == meant || said.key == meant + u's') return true;  // "bobs volume"
      const auto number = numberAt({said}, 0), other = number ? numberAt(wanted, place) : number;
      return other && number->value == other->value;
    };
    for (int at = 0; at < size(); ++at) {
      const bool isQuoted =
          words_[at].kind == Word::Kind::Quoted && plainText(words_[at].text) == plainText(name);
      int length = 0;
      while (length < wanted.size() && at + length < size() && !words_[at + length].key.isEmpty() &&
             isSame(words_[at + length], length))
        ++length;
      const bool isWhole = length == wanted.size() && length > 0;
      const bool isFirst = length == 1 && !wanted[0].is("speaker") && firstNames.count(wanted[0].key) == 1;
      if (isQuoted || isWhole || isFirst)
        found_[kind][size_t(at)].push_back(
            {at + (isQuoted ? 1 : length), 0, {.text = name, .isQuoted = isQuoted}});
    }
  }
}

/// Who has a name, and what is no word that is said: "Bob", "the background noise"
bool Reader::isSomething(int begin, int end) const {
  static const QStringList sounds = {"music", "noise", "pauses", "breaths", "plosives", "start", "end"};
  while (begin < end && isArticle(words_[begin].key)) ++begin;
  if (begin > 0 && end == begin + 1 && isArticle(words_[begin - 1].key) && means(begin, "remove"))
    return true;  // "Play it from the cut"
  return std::ranges::any_of(found_.at(QStringLiteral("who"))[size_t(begin)],
                             [&](const Part& name) { return name.end == end; }) ||
         std::ranges::any_of(meanings_[size_t(begin)],
                             [&](const Meaning& one) { return one.end == end && sounds.contains(one.name); });
}

/// "Full talk", but not "Final please"
bool Reader::endsName(int at) const {
  const bool isLast = at + 1 == size() || words_[at + 1].kind == Word::Kind::Break;
  return isLast && !means(at, "-") && !means(at, "too") && !means(at, "instead");
}

/// Texts that nobody knows before: what is said, or shall stand there
Reader::Parts Reader::textsAt(const QString& kind, int at) const {
  constexpr int kText = 1, kWord = 2, kKnownWord = 5, kLongest = 14, kLongestContent = 6;
  if (kind == u"why") {
    const int end = endOfRemark(at, Telling::Statement);
    constexpr int kToldWord = 3;  // More than it costs to be part of what comes before
    return end > at ? Parts{{end, kToldWord * (end - at), {.text = textOf(at, end)}}} : Parts();
  }
  const bool isQuote = words_[at].kind == Word::Kind::Quoted;
  if (kind == u"rest" && !(isQuote && at + 1 == size()))
    return {{size(), kText * (size() - at), {.text = textOf(at, size())}}};
  if (isQuote) return {{at + 1, 0, {.text = words_[at].text, .isQuoted = true}}};
  // "Goodbye for now" may end before or behind the last word.
  static const QStringList joints = {"with", "at", "so", "to", "by"},
                           vague = {"please", "now", "then", "well", "so", "right", "really", "actually"};
  const bool isName = kind == u"name";
  if (means(at, "undo") || means(at, "others") || (words_[at].is("the") && means(at + 1, "others")))
    return {};  // "The rest of the sentence"
  if (words_[at].is("from") || (at == 0 && isAny(words_[at], {"and", "then", "also"})))
    return {};  // "And Norway to Finland"
  Parts parts;
  int cost = kText;
  bool isTelling = false;
  for (int end = at; end < size() && end - at < (kind == u"content" ? kLongestContent : kLongest); ++end) {
    const Word& word = words_[end];
    const bool isOther =
        (word.is("so") && end + 1 < size() &&
         isAny(words_[end + 1], {"i", "we", "that", "they", "people"})) ||
        (kind == u"said" && word.is("what") && means(end + 1, "come")) ||  // "What comes before"
        (kind == u"topic" && joints.contains(word.key)) ||
        (kind == u"content" && (isThing_[size_t(end)] || means(end, "speaker"))) ||
        (isName && word.initial().isLower() && end > at && isSmall(word.key) && !endsName(end));
    const bool isJoined =  // "Tom and turn him up", but "Rock and Roll"
        word.is("and") && kind != u"said" && end + 1 < size() && !words_[end + 1].initial().isUpper();
    if (word.kind != Word::Kind::Plain || endsText(word.key) || isOther || isJoined) break;
    isTelling |= !isSmall(word.key);
    cost += isArticle(word.key)                  ? 0
            : isName && word.initial().isUpper() ? 1
            : meanings_[size_t(end)].size() > 1  ? kKnownWord
                                                 : kWord;
    const bool isDoubtful =
        end + 2 < size() && words_[end + 2].kind == Word::Kind::Plain && vague.contains(words_[end + 1].key);
    // "My name is on our", "eighty years old", but "basically the second time"
    static const QStringList bound = {"my", "our", "your",  "those", "these", "the", "a",
                                      "an", "old", "whole", "both",  "some",  "any", "very"};
    const bool isBroken = end + 1 < size() && bound.contains(words_[end + 1].key) &&
                          !isFound("nth", end + 2) && !isFound("number", end + 1),
               isAnd = word.is("and") && end + 1 < size(),
               isBeforeAnd = end + 2 == size() && words_[end + 1].is("and");  // "Not brick and"
    const bool isOpen = isAnd || isBeforeAnd || isDoubtful || isBroken;
    if (isTelling && !(kind == u"said" && isSomething(at, end + 1)) && !isOpen)
      parts.push_back({end + 1, cost, {.text = textOf(at, end + 1)}});
  }
  return parts;
}
