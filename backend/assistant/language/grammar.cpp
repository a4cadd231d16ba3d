#include "backend/assistant/language/grammar.h"

#include <QRegularExpression>
#include <algorithm>
#include <numeric>
#include <tuple>

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/spelling.h"

namespace {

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
    Pattern slot(Pattern::Kind::Slot, text.section(u':', -1));
    slot.slot = text.section(u':', 0, 0);
    for (const QString& word : slot.text.split(u'|')) slot.parts.emplace_back(Pattern::Kind::Word, word);
    return slot;
  }

  QStringList pieces_;
  qsizetype at_ = 0;
};

using ReadQuantity = std::optional<Quantity> (*)(const Words&, int);
const QHash<QString, ReadQuantity>& quantities() {
  static const QHash<QString, ReadQuantity> readers = {
      {"number", numberAt},     {"nth", ordinalAt},     {"time", durationAt}, {"clock", clockAt},
      {"decibels", decibelsAt}, {"percent", percentAt}, {"lufs", lufsAt},     {"factor", factorAt}};
  return readers;
}
ReadQuantity quantityOf(const QString& kind) { return quantities().value(kind); }

bool isText(const QString& kind) {
  static const QStringList kinds = {"said", "written", "name", "why", "quote", "topic"};
  return kinds.contains(kind);
}

/// "Bob's" as "Bob 's", and "the version's", but not "it's"
Words withOwners(const Words& words, const QStringList& names) {
  constexpr int kEnding = 2;
  const QStringList known =
      plainText(names.join(u' ')).split(u' ') + QStringList{"version", "episode", "player"};
  Words split;
  for (Word word : words) {
    const QString name = withoutPossessive(word.key);
    if (word.kind != Word::Kind::Plain || name.size() + kEnding != word.key.size() || !known.contains(name)) {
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

Reader::Reader(const QString& request, const KnownRecording& recording)
    : request_(request),
      recording_(recording),
      words_(withOwners(spelledRight(wordsOf(request), recording.speakers + recording.compositions),
                        recording.speakers)) {
  meanings_.resize(size_t(words_.size()));
  for (int at = 0; at < size(); ++at) {
    QString phrase;
    for (int end = at + 1; end <= size() && end - at <= kLongestPhrase; ++end) {
      const Word& word = words_[end - 1];
      if (end == at + 1 && (word.text == u"," || word.text == u":"))
        meanings_[size_t(at)].push_back({word.text, end});
      if (word.kind != Word::Kind::Plain) break;
      if (end > at + 1 && isArticle(word.key)) continue;
      phrase += phrase.isEmpty() ? word.key : u' ' + word.key;
      if (end == at + 1) meanings_[size_t(at)].push_back({phrase, end});
      for (const QString& name : ::meanings().value(phrase))
        if (name != phrase || end > at + 1) meanings_[size_t(at)].push_back({name, end});
    }
  }
  for (int at = 0; at < size(); ++at) joinParticle(at);
  for (int at = 0; at < size(); ++at)
    for (const Meaning& meaning : meanings_[size_t(at)]) last_[meaning.name] = at;
  for (const auto& [kind, read] : quantities().asKeyValueRange())
    for (int at = 0; at < size(); ++at)
      if (read(words_, at)) last_[kind] = at;
  for (int at = 0; at <= size(); ++at) starts_.push_back(findStarts(at));
}

/// "Turn Bob down": the second word of a verb may stand behind what it is about.
void Reader::joinParticle(int at) {
  static const QStringList particles = {"up", "down", "out", "off", "away", "back", "on"};
  constexpr int kFarthest = 12;
  for (int next = at + 1; next < size() && next - at < kFarthest; ++next) {
    if (words_[next].kind == Word::Kind::Break) return;
    const bool isLast = next + 1 == size() || words_[next + 1].kind == Word::Kind::Break;
    if (!particles.contains(words_[next].key) || (words_[next].is("on") && !isLast)) continue;
    const QStringList names = ::meanings().value(words_[at].key + u' ' + words_[next].key);
    if (names.isEmpty()) continue;
    if (next == at + 1) return;  // They stand together.
    std::erase_if(meanings_[size_t(at)], [&](const Meaning& alone) { return alone.end == at + 1; });
    for (const QString& name : names) meanings_[size_t(at)].push_back({name, at + 1});
    meanings_[size_t(next)].push_back({kCourtesy, next + 1});
    return;
  }
}

bool Reader::means(int at, const char* meaning) const {
  return at < size() &&
         std::ranges::any_of(
             meanings_[size_t(at)], [&](const Meaning& one) { return one.name == QLatin1String(meaning); });
}

bool Reader::names(const QString& name) const {
  for (int at = 0; at < size(); ++at)
    if (!namesAt({name}, at).empty()) return true;
  return false;
}

bool Reader::isPlain(int at) const {
  static const QStringList telling = {
      "remove",  "keep",   "gone",    "undo",     "redo",      "reject", "mute",     "fillers", "profanity",
      "repeats", "pauses", "breaths", "plosives", "noise",     "music",  "ad",       "others",  "question",
      "answer",  "edits",  "um",      "uh",       "mp3",       "wav",    "version",  "every",   "replace",
      "faster",  "slower", "raise",   "lower",    "nevermind", "with",   "approving"};
  // "It's boring", "there's a hum"
  static const QStringList begun = {"it's", "that's", "there's", "he's", "she's", "they're"};
  const Word& word = words_[at];
  const bool isBegun = begun.contains(word.key) && (at == 0 || words_[at - 1].kind == Word::Kind::Break);
  return word.kind == Word::Kind::Plain && (isBegun || !isLimiting(word.key)) && !numberAt(words_, at) &&
         !ordinalAt(words_, at) && (means(at, "him") || namesAt(recording_.speakers, at).empty()) &&
         std::ranges::none_of(meanings_[size_t(at)],
                              [](const Meaning& one) { return telling.contains(one.name); });
}

int Reader::endOfRemark(int at) const {
  constexpr int kLongest = 14;
  int end = at;
  for (; end < size() && words_[end].kind != Word::Kind::Break; ++end) {
    const bool isCitation = end + 1 < size() && words_[end + 1].text == u":";  // "Note to self: ..."
    if (end - at >= kLongest || isCitation || !isPlain(end)) return at;
  }
  return end;
}

Reader::Starts Reader::findStarts(int at) const {
  constexpr int kComma = 1;
  Starts starts = {{at, 0}};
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
  if (pattern.isOptional) return true;
  const auto may = [&](const Pattern& part) { return mayMatch(part, at); };
  switch (pattern.kind) {
    case Pattern::Kind::Word:
      return last_.value(pattern.text, -1) >= at;
    case Pattern::Kind::Slot:
      return quantityOf(pattern.text) ? last_.value(pattern.text, -1) >= at
                                      : pattern.parts.size() < 2 || std::ranges::any_of(pattern.parts, may);
    case Pattern::Kind::Either:
      return std::ranges::any_of(pattern.parts, may);
    case Pattern::Kind::Sequence:
    case Pattern::Kind::AnyOrder:
      return std::ranges::all_of(pattern.parts, may);
  }
  return true;
}

std::vector<Reader::Found> Reader::match(const Pattern& pattern, int at) {
  return mayMatch(pattern, at) ? matchOne(pattern, {at, 0, {}}) : std::vector<Found>();
}

std::vector<Reader::Found> Reader::matchOne(const Pattern& pattern, const Found& from) {
  std::vector<Found> found;
  if (++effort_ > kMostEffort) return found;
  if (pattern.isOptional) found.push_back(from);
  const auto bind = [&](int end, int cost, const Value& value) {
    Found next = {end, from.cost + cost, from.fit};
    if (!pattern.slot.isEmpty())
      next.fit.bound_ = std::make_shared<Fit::Bound>(Fit::Bound{pattern.slot, value, from.fit.bound_});
    found.push_back(std::move(next));
  };
  const auto matchWord = [&](const QString& word) {
    for (const auto& [start, cost] : startsAt(from.end)) {
      if (start >= size()) continue;
      for (const Meaning& meaning : meanings_[size_t(start)])
        if (meaning.name == word) bind(meaning.end, cost, {.text = word});
    }
  };
  switch (pattern.kind) {
    case Pattern::Kind::Word:
      matchWord(pattern.text);
      break;
    case Pattern::Kind::Slot: {
      const bool isKind = quantityOf(pattern.text) || isText(pattern.text) || partTable(pattern.text) ||
                          pattern.text == u"who" || pattern.text == u"version";
      if (isKind)
        for (const Part& part : partsAt(pattern.text, from.end)) bind(part.end, part.cost, part.value);
      else
        for (const Pattern& word : pattern.parts) matchWord(word.text);
      break;
    }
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
  const std::vector<Pattern>& parts = pattern.parts;
  for (size_t i = 0; i < parts.size(); ++i)
    if (!(used & 1u << i) && !mayMatch(parts[i], from.end)) return;
  bool isWhole = true;
  for (size_t i = 0; i < parts.size(); ++i) {
    if (used & 1u << i) continue;
    isWhole &= parts[i].isOptional;
    for (const Found& next : matchOne(parts[i], from))
      if (next.end > from.end) matchAnyOrder(pattern, used | 1u << i, next, found);
  }
  if (isWhole && used != 0) found.push_back(from);
  if (used == 0 && !pattern.isLoose) return;
  for (const auto& [start, cost] : startsAt(from.end)) {
    const bool isJoining = used != 0 && means(start, "joining");
    if ((isJoining || (pattern.isLoose && start < size() && isPlain(start))) && ++effort_ < kMostEffort)
      matchAnyOrder(pattern, used, {start + 1, from.cost + cost + (isJoining ? kJoining : kOther), from.fit},
                    found);
  }
}

const Reader::Parts& Reader::partsAt(const QString& kind, int at) {
  const auto key = std::pair(kind, at);
  if (const auto known = parts_.find(key); known != parts_.end()) return known->second;
  parts_[key];  // A table that begins with itself finds nothing there.
  Parts parts;
  if (const PartTable* const table = partTable(kind)) {
    for (size_t row = 0; row < table->rules.size(); ++row)
      for (const Found& found : match(table->patterns[row], at))
        if (auto value = table->rules[row].read(found.fit))
          parts.push_back({found.end, found.cost + table->rules[row].cost, std::move(*value)});
  } else {
    for (const auto& [start, cost] : startsAt(at)) {
      // "Thanks for listening" begins with a courtesy, and is said so.
      static const QStringList passed = {"please", "just", "only", "the", "a", "an", ",", ":"};
      const bool isPassed = std::all_of(
          words_.begin() + at, words_.begin() + std::min(start, size()),
          [](const Word& word) { return passed.contains(word.key) || passed.contains(word.text); });
      if (start >= size() || (isText(kind) && !isPassed)) continue;
      Parts here = quantityOf(kind)     ? quantitiesAt(kind, start)
                   : kind == u"who"     ? namesAt(recording_.speakers, start)
                   : kind == u"version" ? namesAt(recording_.compositions, start)
                                        : textsAt(kind, start);
      for (Part& part : here) {
        part.cost += cost;
        parts.push_back(std::move(part));
      }
    }
  }
  // Of what ends at the same word, the cheapest readings
  constexpr size_t kKept = 4;
  std::vector<size_t> order(parts.size());
  std::iota(order.begin(), order.end(), size_t(0));
  std::ranges::sort(order, {},
                    [&](size_t part) { return std::tuple(parts[part].end, parts[part].cost, part); });
  Parts kept;
  for (const size_t part : order)
    if (kept.size() < kKept || kept[kept.size() - kKept].end != parts[part].end)
      kept.push_back(std::move(parts[part]));
  return parts_[key] = std::move(kept);
}

Reader::Parts Reader::quantitiesAt(const QString& kind, int at) const {
  const auto quantity = quantityOf(kind)(words_, at);
  if (!quantity) return {};
  return {{at + quantity->length, 0, {.number = quantity->value, .text = textOf(at, at + quantity->length)}}};
}

/// "Ann Lee", "Ann", "speaker three", "the third speaker"
Reader::Parts Reader::namesAt(const QStringList& names, int at) const {
  Parts parts;
  if (&names == &recording_.speakers && means(at, "him")) parts.push_back({at + 1, 0, {.text = kHim}});
  if (const auto nth = ordinalAt(words_, at); nth && means(at + nth->length, "speaker"))
    if (const QString name = names.value(qsizetype(nth->value) - 1); nth->value > 0 && !name.isEmpty())
      parts.push_back({at + nth->length + 1, 0, {.text = name}});
  for (const QString& name : names) {
    const Words wanted = wordsOf(name);
    int length = 0;
    const auto isSame = [&](int place) {
      const Word &said = words_[at + place], &meant = wanted[place];
      const auto number = numberAt(words_, at + place), other = numberAt(wanted, place);
      return said.key == meant.key || said.key == meant.key + u's' ||
             (number && other && number->value == other->value);
    };
    while (length < wanted.size() && at + length < size() && !words_[at + length].key.isEmpty() &&
           isSame(length))
      ++length;
    const bool isWhole = length == wanted.size() && length > 0;
    const bool isFirst = length == 1 && !wanted[0].is("speaker") &&
                         std::ranges::count_if(names, [&](const QString& other) {
                           return plainText(other).section(u' ', 0, 0) == wanted[0].key;
                         }) == 1;
    if (words_[at].kind == Word::Kind::Quoted && plainText(words_[at].text) == plainText(name))
      parts.push_back({at + 1, 0, {.text = name, .isQuoted = true}});
    else if (isWhole || isFirst)
      parts.push_back({at + length, 0, {.text = name}});
  }
  return parts;
}

/// Texts that nobody knows before: what is said, or shall stand there
Reader::Parts Reader::textsAt(const QString& kind, int at) const {
  constexpr int kText = 1, kWord = 2, kKnownWord = 5, kLongestSaid = 14, kLongestNew = 8, kLongestTopic = 6;
  if (words_[at].kind == Word::Kind::Quoted)
    return {{at + 1, 0, {.text = words_[at].text, .isQuoted = true}}};
  Parts parts;
  if (kind == u"quote") return parts;
  int cost = kText;
  const int longest = kind == u"said" ? kLongestSaid : kind == u"topic" ? kLongestTopic : kLongestNew;
  static const QStringList joints = {"with", "at", "so", "to", "by"},
                           owners = {"my",    "our",   "your",  "his",  "her",
                                     "their", "these", "those", "this", "that"};
  if (kind == u"why") {
    const int end = endOfRemark(at);
    return end > at ? Parts{{end, kText, {.text = textOf(at, end)}}} : Parts();
  }
  bool isTelling = false;
  for (int end = at; end < size() && end - at < longest; ++end) {
    const Word& word = words_[end];
    const bool isJoined =  // "Tom and turn him up", but "Rock and Roll"
        word.is("and") &&
        (end == at || (kind != u"said" && !(end + 1 < size() && words_[end + 1].initial().isUpper())));
    const bool isOther = (kind == u"topic" && (joints.contains(word.key) || numberAt(words_, end))) ||
                         (kind == u"name" && word.initial().isLower() && end > at && isSmall(word.key));
    if (word.kind != Word::Kind::Plain || isLimiting(word.key) || isJoined || isOther) break;
    isTelling |= !isSmall(word.key);
    const bool isName = kind == u"name" && word.initial().isUpper();
    cost += isArticle(word.key) || owners.contains(word.key) ? 0
            : isName                                         ? 1
            : meanings_[size_t(end)].size() > 1              ? kKnownWord
                                                             : kWord;
    // "Goodbye for now" may end before or behind the last word.
    static const QStringList vague = {"please", "now", "then", "well", "so", "right", "really", "actually"};
    const bool isDoubtful = end + 2 < size() && vague.contains(words_[end + 1].key);
    if (isTelling && !word.is("and") && !isDoubtful)
      parts.push_back({end + 1, cost, {.text = textOf(at, end + 1)}});
  }
  return parts;
}
