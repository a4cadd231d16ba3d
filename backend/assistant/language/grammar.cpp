#include "backend/assistant/language/grammar.h"

#include <QRegularExpression>
#include <algorithm>
#include <climits>
#include <cmath>

#include "backend/assistant/language/spelling.h"
#include "backend/speech/spoken_kinds.h"

namespace {

// What words cost that a pattern doesn't name. The reading that explains most is the cheapest.
constexpr int kFilling = 2, kBreak = 1, kSentenceEnd = 5;
constexpr int kFreeName = 5, kAnything = 4, kSameVerb = 3, kSameObject = 3;
constexpr int kVague = 3;
constexpr int kStranger = 6;  ///< for a name that the recording doesn't have
constexpr int kLongestName = 8, kLongestSpeaker = 3, kLongestComposition = 5;

int meaning(const char* name) { return Lexicon::instance().meaning(name); }

std::vector<int> meanings(std::initializer_list<const char*> names) {
  std::vector<int> meanings;
  for (const char* name : names) meanings.push_back(meaning(name));
  return meanings;
}

/// What "it" and "them" may be.
const std::vector<int>& things() {
  static const std::vector<int> things = meanings(
      {"filler", "profanity", "repeats", "silence", "breaths", "plosives", "music", "noise", "speakers",
       "master", "plosive repair", "word correction", "word levelling", "auto level", "velmor", "spatial"});
  return things;
}

QString nameOf(int meaning) { return QString::fromLatin1(Lexicon::instance().name(meaning)); }

/// Behind the meanings: some number
int amountMeaning() { return Lexicon::instance().size(); }

/// No text that was written without quotation marks ends so: "... to Tom, by the way".
bool isOpenEnd(const Word& word) {
  return isAny(word, {"the", "a",   "an",   "of", "and",  "or",    "but",     "my",   "our",   "your",
                      "by",  "for", "with", "as", "from", "since", "because", "than", "there", "here"});
}

/// Whether a text in quotation marks has a word twice in a row: "and and you wait"
bool holdsRepeat(const Word& quoted) {
  const QStringList words = plainText(quoted.text).split(u' ');
  return quoted.kind == Word::Kind::Quoted && std::ranges::adjacent_find(words) != words.end();
}

/// "He says some words twice, like I I" is about all of them.
Words withoutExamples(Words words) {
  bool isGeneral = false;
  for (int at = 0; at + 1 < words.size(); ++at) {
    const QString& key = words[at].key;
    isGeneral |= isAny(words[at], {"twice", "double", "doubled"}) || key.startsWith(u"stutter") ||
                 key.startsWith(u"stammer") || key.startsWith(u"repeat");
    const int begin = at + 1 + isAny(words[at], {"such", "for"});
    if (!isGeneral || begin >= words.size() ||
        !isAny(words[begin - 1], {"like", "as", "example", "instance"}))
      continue;
    const bool isPlain =
        begin + 1 < words.size() && !words[begin].key.isEmpty() && words[begin].key == words[begin + 1].key;
    if (!isPlain && !holdsRepeat(words[begin])) continue;
    const int from = at - int(at > 0 && words[at - 1].kind == Word::Kind::Break);
    words.remove(from, begin + 1 + int(isPlain) - from);
  }
  return words;
}

QString withoutPossessive(QString name) {
  for (const char* ending : {"'s", "’s", "'", "’"})
    if (name.endsWith(QString::fromUtf8(ending))) return name.chopped(QString::fromUtf8(ending).size());
  return name;
}

Slot timeSlot(double startMs, double endMs) {
  return {.target = {.kind = Target::Kind::Time, .startMs = qint64(startMs), .endMs = qint64(endMs)}};
}

/// All from there on
Target openFrom(const Target& start) {
  return {.kind = Target::Kind::Between,
          .ends = {start, timeSlot(double(Target::kToTheEnd), double(Target::kToTheEnd)).target}};
}

}  // namespace

// ---- Patterns

Pattern::Pattern(const char* text) {
  static const std::map<QByteArray, QByteArray> shorthands = {
      {"Change", "by:Decibels|Decibels|by:Number"},
      {"ToGain", "to:Decibels|to:Number"},
      {"Gain", "to:Decibels|Decibels|to:Number"},
      {"Amount", "to:Percent|Percent|to:Number"},
      {"ToLength", "to:Duration|to:Number"},
      {"HowMuch",
       "full|a_lot|a_bit|by:Decibels|to:Decibels|Decibels|by:Percent|to:Percent|Percent|by:Number|to:Number|"
       "Number"},
      {"Vaguely", "a_lot|a_bit"},
      {"Tempo", "to:Factor|Factor|to:Percent|Percent"},
      {"Other", "Speaker"},
      {"Format", "mp3|wav|lossless|lossy"},
      {"HowFast", "a_lot|a_bit|by:Percent|to:Percent|Percent|to:Factor|Factor"},
      {"Second", "Composition"},
      {"Place", "in:Part|selection|Between"},
      {"Platform",
       "Spotify|Apple_Podcasts|SoundCloud|Buzzsprout|Libsyn|Amazon_Music|YouTube_Podcasts|Acast|Podbean"}};
  isOrdered_ = *text == '>';
  for (QByteArray part : QByteArray(text + isOrdered_).split(' ')) {
    Part made;
    made.isOptional = part.endsWith('?') || part.endsWith('*');
    made.repeats = part.endsWith('+') || part.endsWith('*');
    if (made.isOptional || made.repeats) part.chop(1);
    made.name = part;
    const auto shorthand = shorthands.find(part);
    for (const QByteArray& choice : (shorthand == shorthands.end() ? part : shorthand->second).split('|'))
      made.choices.push_back(choiceOf(choice));
    for (const int index : made.choices) {
      const Choice& choice = choices()[size_t(index)];
      const bool isAmount = choice.kind == Kind::Decibels || choice.kind == Kind::Percent ||
                            choice.kind == Kind::Lufs || choice.kind == Kind::Number;
      made.needed.push_back(choice.before >= 0 ? choice.before : isAmount ? amountMeaning() : choice.meaning);
    }
    if (!made.isOptional && made.needed.size() == 1 && made.needed[0] >= 0) musts_.push_back(made.needed[0]);
    parts_.push_back(std::move(made));
  }
}

std::vector<Pattern::Choice>& Pattern::choices() {
  static std::vector<Choice> choices;
  return choices;
}

int Pattern::choiceOf(const QByteArray& text) {
  static const std::map<QByteArray, Kind> slots = {
      {"Target", Kind::Target},     {"Part", Kind::Part},
      {"Between", Kind::Between},   {"Text", Kind::Text},
      {"NewText", Kind::NewText},   {"Name", Kind::Name},
      {"Speaker", Kind::Speaker},   {"Composition", Kind::Composition},
      {"Duration", Kind::Duration}, {"Clock", Kind::Clock},
      {"Percent", Kind::Percent},   {"Decibels", Kind::Decibels},
      {"Lufs", Kind::Lufs},         {"Factor", Kind::Factor},
      {"Number", Kind::Number},     {"Few", Kind::Few},
      {"Anything", Kind::Anything}, {"Longer", Kind::Longer},
      {"Lead", Kind::Lead},         {"Shortened", Kind::Shortened},
      {"Pause", Kind::Pause},       {"Where", Kind::Where}};
  const auto colon = text.indexOf(':');
  Choice choice;
  const QByteArray name = text.mid(colon + 1);
  if (colon >= 0) {
    choice.before = meaning(text.left(colon).replace('_', ' '));
    choice.introduced = choiceOf(name);
  }
  if (const auto slot = slots.find(name); slot != slots.end()) {
    choice.kind = slot->second;
  } else {
    choice.meaning = meaning(QByteArray(name).replace('_', ' '));
  }
  const auto known = std::ranges::find(choices(), choice);
  if (known != choices().end()) return int(known - choices().begin());
  choices().push_back(choice);
  return int(choices().size()) - 1;
}

// ---- Spreading words over a pattern

class Clause::Search {
 public:
  Search(Clause& clause, const Pattern& pattern)
      : clause_(clause), parts_(pattern.parts_), isOrdered_(pattern.isOrdered_) {
    // One search after the other uses them, and leaves what it wrote.
    static thread_local std::vector<State> states;
    static thread_local unsigned searches = 0;
    const size_t size = size_t(clause.end_ - clause.begin_ + 1) << parts_.size();
    if (states.size() < size) states.resize(size);
    states_ = states.data();
    search_ = ++searches;
    for (int part = 0; part < std::ssize(parts_); ++part)
      if (clause.mayHave(parts_[size_t(part)])) possible_.push_back(part);
  }

  std::optional<Match> run() {
    const Subject& subject = clause_.subject_;
    int begun = 0;
    int cost = costFrom(clause_.begin_, 0);
    const auto tryWithout = [&](int part, int price) {
      const int without = costFrom(clause_.begin_, 1 << part) + price;
      if (without < cost) begun = 1 << part;
      cost = std::min(cost, without);
    };
    const int verbPart = this->verbPart();
    if (takes(parts_[size_t(verbPart)], subject.verb) && !clause_.states()) tryWithout(verbPart, kSameVerb);
    // "The hum is awful, please remove"
    bool isObject = false;
    for (int part = verbPart + 1; part < std::ssize(parts_); ++part) {
      const int before = cost;
      if (!subject.isOfLastTurn && takes(parts_[size_t(part)], subject.meaning))
        tryWithout(part, kSameObject);
      isObject |= cost < before;
    }
    if (cost >= kImpossible) return std::nullopt;
    Match match = {.cost = cost,
                   .subject = &subject,
                   .verb = subject.verb,
                   .hasOwnVerb = begun == 0 || isObject,
                   .hasSelection = clause_.grammar_.hasSelection_,
                   .isFirst = subject.verb < 0,
                   .isWished = clause_.begin_ > 0 && isAny(clause_.words_[clause_.begin_ - 1],
                                                           {"want", "need", "like", "love", "have", "that"})};
    if (isObject)
      for (size_t part = 1; part < parts_.size(); ++part)
        if (begun >> part == 1)
          match.slots.insert(
              {parts_[part].name,
               {.meaning = subject.meaning, .text = nameOf(subject.meaning), .words = subject.words}});
    bool isBehindCopula = false, isTelling = false;
    // "I'd be glad if Bob were louder", "I want that he is louder"
    const bool isWished =
        clause_.begin_ > 0 && isAny(clause_.words_[clause_.begin_ - 1], {"if", "that", "so"});
    for (int at = clause_.begin_, used = begun; at < clause_.end_;) {
      const State& state = stateOf(at, used);
      // "The music is off", "Bob is clear", "Bob is as loud as Ann"
      static const int evenOut = meaning("even out");
      if (state.part >= 0 && isBehindCopula)
        match.states |= clause_.doesSomething(state.taken->slot.meaning) ||
                        state.taken->slot.meaning == evenOut ||
                        isAny(clause_.words_[at], {"off", "on", "out", "away", "up", "down", "back"});
      // "The pause there is 3 seconds"
      match.states |= state.part >= 0 && isBehindCopula && state.taken->slot.meaning < 0 &&
                      state.taken->slot.number != 0 && state.taken->slot.unit != Slot::Unit::Decibels &&
                      state.taken->slot.unit != Slot::Unit::Time;
      if (state.part >= 0) isBehindCopula = false;
      const auto& told = clause_.grammar_.statementAt(clause_.begin_);  // "The voices sound great"
      match.states |= state.part >= 0 && told && told->verb == at && told->kind == Statement::Kind::State &&
                      !match.isWished && isAny(clause_.words_[at], {"sound", "sounds"});
      // "Bob dropped out", "the ums got removed"
      const bool isPast = clause_.words_[at].key.endsWith(u"ed") && clause_.words_[at].key.size() > 4;
      match.states |= isPast && state.part >= 0 && !match.slots.empty() &&
                      clause_.doesSomething(state.taken->slot.meaning);
      // "Fix “Flower Power”, it's with an ou"
      isTelling |=
          state.part < 0 && !match.slots.empty() && isAny(clause_.words_[at], {"it's", "he's", "she's"});
      match.states |= isTelling && state.part >= 0 && state.taken->slot.isNew;
      if (state.part < 0 && state.next == at + 1)
        isBehindCopula |= !isWished && isAny(clause_.words_[at], {"is", "are", "was", "been", "were"});
      match.states |= isBehindCopula && state.next < clause_.end_ && clause_.words_[state.next].is("at");
      const bool isSet = state.part == 0 && verbPart == 1 && state.taken->slot.meaning >= 0;
      if (isSet && match.verbAt < 0) match.verbAt = at;  // "turned" of "turned up"
      if (state.part == verbPart && state.taken->slot.meaning >= 0) {
        match.verb = state.taken->slot.meaning;
        if (match.verbAt < 0) match.verbAt = at;
      } else if (state.part > verbPart && match.verbAt < 0 && begun == 0 && state.taken->slot.meaning >= 0) {
        match.verb = state.taken->slot.meaning;  // "The first sentence can go"
      }
      if (state.part >= 0) {
        Slot slot = state.taken->slot;
        if (!slot.isNew) slot.begin = at;
        slot.end = state.next;
        const auto [taken, isFirst] = match.slots.insert({parts_[size_t(state.part)].name, slot});
        const bool isOtherAmount =  // "Ann at minus one and Bob at plus one"
            !isFirst && slot.meaning < 0 && slot.number != 0 && taken->second.number != 0 &&
            slot.number != taken->second.number;
        if (isOtherAmount) return std::nullopt;
        if (!isFirst) taken->second.isKnown &= slot.isKnown;
        if (!isFirst) taken->second.isMixed |= slot.meaning != taken->second.meaning;
        if (!isFirst && taken->second.meaning >= 0 && slot.number != 0)
          taken->second = slot;  // "A bit, 2 dB"
        if (!isFirst) taken->second.words += slot.words;
        const Target& target = slot.target;
        static const int voice = meaning("voice");
        if (slot.isLead || slot.meaning == voice) match.texts.push_back({at, state.next});
        if (slot.isNew) {  // "Say tomorrow instead of today", but not "say summer tomorrow".
          static const int blocking = meaning("blocking");
          match.texts.push_back({slot.begin, slot.begin + clause_.length(slot.begin, blocking)});
        } else if ((target.kind == Target::Kind::Text && !target.isTopic) ||
                   target.kind == Target::Kind::Between)
          match.texts.push_back({at, state.next});
        used |= 1 << state.part;
      }
      at = state.next;
    }
    return match;
  }

 private:
  static constexpr int kImpossible = INT_MAX / 2;

  State& stateOf(int at, int used) {
    State& state = states_[(size_t(at - clause_.begin_) << parts_.size()) + size_t(used)];
    if (state.search != search_) state = {.search = search_};
    return state;
  }

  int costFrom(int at, int used) {
    if (const int known = stateOf(at, used).cost; known >= 0) return known;
    if (at == clause_.end_) return stateOf(at, used).cost = isComplete(used) ? 0 : kImpossible;
    State best = {.search = search_, .cost = kImpossible};
    const auto offer = [&](int cost, int next, int part, const Candidate* taken) {
      if (cost >= best.cost) return;
      const int total = cost + costFrom(next, part < 0 ? used : used | 1 << part);
      if (total < best.cost) best = {search_, total, short(next), short(part), taken};
    };
    for (const int part : possible_) {
      if ((used >> part & 1) != 0 && !parts_[size_t(part)].repeats) continue;
      if (isOrdered_ && used >> part > 1) continue;
      for (const int choice : parts_[size_t(part)].choices)
        for (const Candidate& candidate : clause_.candidates(choice, at))
          offer(candidate.cost, candidate.end, part, &candidate);
    }
    if (const Word& word = clause_.words_[at]; word.kind == Word::Kind::Break)
      offer(QStringView(u".!?").contains(word.text) ? kSentenceEnd : kBreak, at + 1, -1, nullptr);
    static const int filling = meaning("filling"), inCopy = meaning("in the copy");
    for (const Lexicon::Found& found : clause_.grammar_.meanings_[size_t(at)]) {
      const bool isInCopy = found.meaning == inCopy && clause_.subject_.isCopied;
      if ((found.meaning == filling || isInCopy) && at + found.length <= clause_.end_)
        offer(isInCopy ? kBreak : kFilling, at + found.length, -1, nullptr);
    }
    return (stateOf(at, used) = best).cost;
  }

  /// "set? raise+ Speaker": what is done is to raise.
  int verbPart() const { return parts_.size() > 1 && parts_[0].isOptional && !parts_[1].isOptional ? 1 : 0; }

  static bool takes(const Pattern::Part& part, int meaning) {
    return meaning >= 0 && !part.isOptional && std::ranges::any_of(part.choices, [&](int choice) {
             return Pattern::choices()[size_t(choice)].meaning == meaning;
           });
  }

  bool isComplete(int used) const {
    for (size_t part = 0; part < parts_.size(); ++part)
      if (!parts_[part].isOptional && (used >> part & 1) == 0) return false;
    return true;
  }

  Clause& clause_;
  const std::vector<Pattern::Part>& parts_;
  const bool isOrdered_;
  State* states_;
  unsigned search_;
  std::vector<int> possible_;  ///< The parts that the clause has words for.
};

Grammar::Grammar(const QString& request, const KnownRecording& recording)
    : request_(request),
      speakerNames_(recording.speakers),
      words_(withoutExamples(meantWords(request, recording.ownWords()))),
      meanings_(Lexicon::instance().meaningsIn(words_)),
      speakers_(namesIn(recording.speakers, recording.unsaid)),
      compositions_(namesIn(recording.compositions)),
      unsaid_(unsaidIn(recording.unsaid)),
      knowsSpeakers_(!recording.speakers.isEmpty()),
      hasSelection_(recording.hasSelection) {
  persons_ = findPersons();
  for (int at = 0; at < words_.size(); ++at) {
    boundaries_.push_back(isBoundary(at));
    amounts_.push_back(numberAt(words_, at) || percentAt(words_, at) || decibelsAt(words_, at));
  }
  for (int at = 0; at < words_.size(); ++at) fillers_.push_back(findFillers(at));
  static const int repeats = meaning("repeats"), filling = meaning("filling"), noise = meaning("noise"),
                   music = meaning("music"), joint = meaning("joint"), often = meaning("often");
  static const int stopDoing = meaning("stop doing"), wildly = meaning("wildly");
  for (int at = 0; at + 2 < words_.size(); ++at)  // "breathes like a diver"
    if (words_[at].is("like") && isAny(words_[at + 1], {"a", "an"}) &&
        words_[at + 2].kind == Word::Kind::Plain)
      meanings_[size_t(at)].push_back({wildly, 3});
  for (int at = 0; at < words_.size(); ++at)  // "Don't level the speakers any more"
    if (words_[at].is("don't"))
      for (int last = at + 1; last < words_.size(); ++last)
        if (words_[last].is("anymore") ||
            (words_[last - 1].is("any") && isAny(words_[last], {"more", "longer"})))
          meanings_[size_t(at)].push_back({stopDoing, 1});
  for (int at = 1; at + 1 < words_.size(); ++at)  // "Take out only the noise"
    if (words_[at].is("only") && (doesSomething(at - 1) || (at > 1 && doesSomething(at - 2))) &&
        std::ranges::any_of(
            things(), [&](int thing) { return length(at + 1 + int(words_[at + 1].is("the")), thing) > 0; }))
      meanings_[size_t(at)].push_back({filling, 1});
  static const int remove = meaning("remove");
  for (int at = 0; at < words_.size(); ++at)  // "We have to go to the ad" removes nothing.
    std::erase_if(meanings_[size_t(at)], [&](const Lexicon::Found& found) {
      const int next = at + found.length;
      return found.meaning == remove && found.length > 1 && next < words_.size() && words_[next].is("to") &&
             words_[next - 1].is("go");
    });
  for (int at = 0; at + 1 < words_.size(); ++at)  // "the dishwasher noise"
    if (words_[at].kind == Word::Kind::Plain && meanings_[size_t(at)].empty() && !numberAt(words_, at) &&
        !ordinalAt(words_, at) && !namesSpeaker(at) &&
        (length(at + 1, noise) > 0 || length(at + 1, music) > 0))
      meanings_[size_t(at)].push_back({filling, 1});
  for (int at = 0; at + 1 < words_.size(); ++at)  // "the damn pauses"
    if (kSwearWords.contains(words_[at].key) &&
        std::ranges::any_of(things(), [&](int thing) { return length(at + 1, thing) > 0; }))
      meanings_[size_t(at)].push_back({filling, 1});
  for (int at = 0; at < words_.size(); ++at) {
    repeats_.push_back(findRepeat(at));
    if (const int length = std::max(repeats_.back().length, repeatedWords(at)); length > 0)
      meanings_[size_t(at)].push_back({repeats, length});
  }
  for (int at = 0; at < words_.size(); ++at) {  // "He repeats and", "here and there"
    const int inner = std::max(length(at, filling), length(at, often)) - 1;
    for (int next = at; next < std::max(at + repeats_[size_t(at)].length, at + inner); ++next)
      if (next > at || repeats_[size_t(at)].length > 0)
        std::erase_if(meanings_[size_t(next)],
                      [](const Lexicon::Found& found) { return found.meaning == joint; });
  }
  for (int at = 0; at < words_.size(); ++at) statements_.push_back(findStatement(at));
  for (int at = 0; at < words_.size(); ++at) reasons_.push_back(findReason(at));
  readVoices();
}

/// "In Bob's voice", "let Ann say it" and "as if Bob said it" are what they are with "his", "him" and "he".
void Grammar::readVoices() {
  static const int voice = meaning("voice");
  const auto isOfVoice = [](const Word& word) {
    return isAny(word, {"voice", "say", "says", "said", "speak", "sound"});
  };
  if (speakers_.empty() || std::ranges::none_of(words_, isOfVoice)) return;
  for (const char* person : {"him", "he"}) {
    Words words;
    std::vector<int> places;
    for (int at = 0; at < words_.size(); at = places.back()) {
      int end = at + 1;
      bool isOwner = false;
      for (const Stretch& name : speakers_) {
        if (name.begin != at || name.end < end) continue;
        const QString& last = words_[name.end - 1].key;
        isOwner = name.hasPlainS || withoutPossessive(last) != last;
        end = name.end;
      }
      words << words_[at];
      if (namesSpeaker(at)) words.last().key = QLatin1String(isOwner ? "his" : person);
      places.push_back(end);
    }
    const auto meanings = Lexicon::instance().meaningsIn(words);
    for (size_t at = 0; at < meanings.size(); ++at)
      for (const Lexicon::Found& found : meanings[at]) {
        const int begin = at == 0 ? 0 : places[at - 1];
        const int length = places[at + size_t(found.length) - 1] - begin;
        if (found.meaning == voice && this->length(begin, voice) < length)
          meanings_[size_t(begin)].push_back({voice, length});
      }
  }
}

/// Whole names, and each of their words: "Ann" is Ann Lee.
std::vector<Grammar::Stretch> Grammar::namesIn(const QStringList& names, const QSet<QString>& unsaid) const {
  static const std::vector<int> owned =
      meanings({"volume", "lines", "too", "own voice", "own sound", "surname", "utterance", "sentence",
                "question", "passage", "filler", "breaths", "plosives", "noise", "pops", "profanity",
                "repeats", "silence", "keep"});
  std::vector<Stretch> found;
  const auto addIfHere = [&](int at, const QStringList& name) {
    const int end = at + int(name.size());
    if (end > words_.size()) return;
    for (int i = 0; i + 1 < name.size(); ++i)
      if (withoutPossessive(words_[at + i].key) != name[i]) return;
    const QString& last = words_[end - 1].key;
    // "Bobs volume", but not "the bills" where Bill speaks.
    const auto ordinal = ordinalAt(words_, end);
    int thing = end + (ordinal ? ordinal->length : 0);
    if (const auto count = ordinal ? numberAt(words_, thing) : std::nullopt) thing += count->length;
    const bool isLast = end == words_.size() || words_[end].kind == Word::Kind::Break;
    const bool isOnly = isLast && at > 0 && isAny(words_[at - 1], {"only", "just", "not", "keep", "leave"});
    const bool hasPlainS = last == name.last() + u's' &&
                           (isOnly || unsaid.contains(last) || std::ranges::any_of(owned, [&](int meaning) {
                              return length(thing, meaning) > 0;
                            }));
    if (hasPlainS || withoutPossessive(last) == name.last()) found.push_back({at, end, hasPlainS});
  };
  for (const QString& name : names) {
    const QStringList words = plainText(name).split(u' ', Qt::SkipEmptyParts);
    if (words.isEmpty() || words.first() == u"speaker") continue;  // Numbers have a way of their own.
    for (int at = 0; at < words_.size(); ++at) {
      addIfHere(at, words);
      if (words.size() == 1) continue;
      for (const QString& word : words)
        if (word.size() > 1) addIfHere(at, {word});
    }
  }
  return found;
}

std::vector<Grammar::Stretch> Grammar::unsaidIn(const QSet<QString>& unsaid) const {
  std::vector<Stretch> found;
  for (const QString& phrase : unsaid) {
    const QStringList words = phrase.split(u' ');
    for (int at = 0; at + words.size() <= words_.size(); ++at)
      if (std::equal(words.begin(), words.end(), words_.begin() + at,
                     [](const QString& text, const Word& word) { return word.key == text; }))
        found.push_back({at, at + int(words.size())});
  }
  return found;
}

bool Grammar::isBlocked(int begin, int end, const std::vector<std::pair<int, int>>& texts) const {
  if (isOwnDoing(begin, end)) return true;
  static const int blocking = meaning("blocking"), edges = meaning("edges"), undo = meaning("undo"),
                   precaution = meaning("precaution"), oneOfThem = meaning("one of them"),
                   inFile = meaning("in the file");
  for (int at = begin; at < end; ++at) {
    int length = this->length(at, blocking);
    if (this->length(at, edges) > length || this->length(at, precaution) > length ||
        this->length(at, oneOfThem) > length)
      length = 0;                              // "the silence before I start"
    for (int verb = begin; verb < at; ++verb)  // "bring back what you deleted"
      if (verb + std::max(this->length(verb, undo), this->length(verb, inFile)) >= at + length) length = 0;
    if (at > 0 && words_[at - 1].is("if")) length = 0;  // "If I removed ..." asks.
    if (const int said = at + length;
        length > 0 && said < end && words_[said - 1].is("said") &&
        (words_[said].kind == Word::Kind::Quoted || kSwearWords.contains(words_[said].key) ||
         fillersAt(said, end).length > 0))
      length = 0;                                                                      // "He said damn"
    if (begin > 0 && words_[begin - 1].is("if") && words_[at].is("were")) length = 0;  // "I'd love it if ..."
    const bool isRelative =                                                            // "that thing he said"
        at > begin && length == 2 && words_[at + 1].is("said") &&
        isAny(words_[at - 1],
              {"thing", "what", "that", "where", "when", "part", "bit", "sentence", "line", "words"});
    if (isRelative) length = 0;
    const auto holdsIt = [&](const std::pair<int, int>& text) {
      return text.first <= at && at + length <= text.second;
    };
    if ((length > 0 && at + length <= end && std::ranges::none_of(texts, holdsIt)) ||
        (std::ranges::none_of(texts,
                              [&](const auto& text) { return text.first <= at && at < text.second; }) &&
         (isOnlySome(at, begin, end) || isOneInRow(at, begin, end))))
      return true;
  }
  return false;
}

bool Grammar::isOwnDoing(int begin, int end) const {
  static const int filling = meaning("filling");
  if (end - begin < 2 || !isAny(words_[end - 1], {"myself", "ourselves"})) return false;
  for (int at = begin; at + 1 < end; ++at)  // "I repeat myself"
    for (const Lexicon::Found& found : meanings_[size_t(at)])
      if (found.meaning != filling && at + found.length == end) return false;
  return true;
}

bool Grammar::isOneInRow(int at, int begin, int end) const {
  static const std::vector<int> countable =
      meanings({"filler", "profanity", "repeats", "silence", "breaths", "plosives"});
  const auto place = ordinalAt(words_, at);
  if (!place || at == begin || !isAny(words_[at - 1], {"the", "my", "that"})) return false;
  const int next = at + place->length;
  return next < end && std::ranges::any_of(countable, [&](int meaning) { return length(next, meaning) > 0; });
}

bool Grammar::isOnlySome(int at, int begin, int end) const {
  static const int some = meaning("some"), single = meaning("single"), filling = meaning("filling"),
                   selecting = meaning("selecting"),  // "the short pauses"
      areThere = meaning("are there");
  static const std::vector<int> countable = meanings({"filler", "profanity", "repeats", "silence", "breaths",
                                                      "plosives", "noise", "music"}),
                                doing = meanings(
                                    {"remove", "shorten", "reduce", "fix", "trim", "mute", "lengthen"});
  const auto isOneOf = [&](int place, const std::vector<int>& meanings) {
    return std::ranges::any_of(meanings, [&](int meaning) {
      const int length = this->length(place, meaning);
      return length > 0 && place + length <= end;
    });
  };
  const auto doesSomething = [&] {
    for (int verb = begin; verb < end; ++verb)
      if (isOneOf(verb, doing)) return true;
    return false;
  };
  const auto isBehindThing = [&](int place) {
    for (int thing = begin; thing < place; ++thing)
      for (const int meaning : countable)
        if (length(thing, meaning) > 0 && thing + length(thing, meaning) == place) return true;
    return false;
  };
  // "The ums that are short", "the pauses I like"
  if (length(at, selecting) > 0 && at > begin + 2 && isAny(words_[at - 1], {"is", "are"}) &&
      isAny(words_[at - 2], {"that", "which"}) && isBehindThing(at - 2) && doesSomething())
    return true;
  if (at + 1 < end && isAny(words_[at], {"i", "you", "we", "he", "she", "they"}) &&
      fillersAt(at, end).length == 0 && length(at, filling) < 2 && length(at, areThere) == 0 &&
      !isAny(words_[at - (at > begin)], {"before", "after"}) && isBehindThing(at) && doesSomething())
    return true;
  const bool isHow =  // "the friendly pauses"
      words_[at].key.endsWith(u"ly") && !Lexicon::instance().has(words_[at].key) && at > begin;
  if (isHow && at + 1 < end && isOneOf(at + 1, countable) && doesSomething()) return true;
  static const int filler = meaning("filler"), profanity = meaning("profanity");
  const bool isKind = (words_[at].is("the") && length(at + 1, filler) > 0) || length(at + 1, profanity) > 0;
  const bool isOne = isAny(words_[at], {"the", "that", "one", "a", "an"}) && !isKind &&
                     at + 1 + length(at + 1, single) == end && at + 1 < end;
  int next = at + std::max(length(at, some), length(at, selecting));
  if (next == at && !isOne) return false;
  // "There's some swearing that has to go"
  if (at > 0 && isAny(words_[at - 1], {"there's", "is", "are", "hear", "have", "has", "got"})) return false;
  while (next < end && !isOneOf(next, countable) && length(next, filling) > 0) next += length(next, filling);
  if (next >= end || !isOneOf(next, countable)) return false;
  // "I hear some ums" tells of them all.
  for (int verb = begin; verb < end; ++verb)
    if (verb != at && verb != next && isOneOf(verb, doing)) return true;
  return false;
}

bool Grammar::continuesList(int begin, int end) const {
  static const int filling = meaning("filling"), asking = meaning("asking"), says = meaning("says");
  if (begin >= end) return false;
  if (words_[begin].is("what") && begin + 1 < end && length(begin + 1, asking) == 0) {
    for (int verb = begin + 2; verb < std::min(end, begin + 4); ++verb)
      if (length(verb, says) > 0) return true;
    return false;
  }
  int thing = begin;
  const auto isThing = [&] {
    return std::ranges::any_of(things(), [&](int meaning) { return length(thing, meaning) > 0; });
  };
  while (thing < end && !isThing() && length(thing, filling) > 0) thing += length(thing, filling);
  return thing < end && isThing();
}

bool Grammar::holdsUnsaid(int begin, int end) const {
  return std::ranges::any_of(unsaid_,
                             [&](const Stretch& part) { return part.begin >= begin && part.end <= end; });
}

bool Grammar::isKnown() const {
  static const int highlight = meaning("highlight");  // "Teaser" is also a usual name.
  int known = 0;
  const auto isName = [](const QString& text) {  // "Ann Lee"
    return !text.isEmpty() && std::ranges::all_of(text.split(u' '), [](const QString& word) {
      return !word.isEmpty() && word[0].isUpper();
    });
  };
  for (int at = 0; at < words_.size(); ++at) {
    if (words_[at].kind == Word::Kind::Quoted && isName(words_[at].text)) return false;
    if (!words_[at].isGuessed && Lexicon::instance().has(words_[at].key))  // A misspelled word may be a name.
      for (const Lexicon::Found& found : meanings_[size_t(at)])
        if (found.meaning != highlight) known = std::max(known, at + found.length);
    if (known <= at && words_[at].kind == Word::Kind::Plain && !numberAt(words_, at)) return false;
  }
  return true;
}

bool Grammar::namesSpeaker(int at) const {
  return std::ranges::any_of(speakers_, [&](const Stretch& name) { return name.begin == at; });
}

Grammar::Fillers Grammar::fillersAt(int at, int end) const {
  return at < end && at + fillers_[size_t(at)].length <= end ? fillers_[size_t(at)] : Fillers{};
}

Grammar::Fillers Grammar::findFillers(int at) const {
  static const int filler = meaning("filler"), habit = meaning("habit word"), remove = meaning("remove"),
                   often = meaning("often"), says = meaning("says"), keep = meaning("keep"),
                   except = meaning("except"), joint = meaning("joint");
  if (words_[at].kind == Word::Kind::Quoted) {
    const QString text = plainText(words_[at].text);
    return kFillers.contains(text, Qt::CaseInsensitive) ? Fillers{{text}, 1} : Fillers{};
  }
  if (const int length = this->length(at, filler); length > 0) {
    static const std::pair<QRegularExpression, const char*> sounds[] = {
        {QRegularExpression(QStringLiteral("^(u+h*m+|e+h*m+)($|['’]?s|ming)")), "um"},
        {QRegularExpression(QStringLiteral("^u+h+($|['’]?s|ing)")), "uh"},
        {QRegularExpression(QStringLiteral("^e+r+($|['’]?s|ing)")), "er"},
        {QRegularExpression(QStringLiteral("^e+r+m+($|['’]?s|ing)")), "erm"},
        {QRegularExpression(QStringLiteral("^a+h+($|['’]?s|ing)")), "ah"},
        {QRegularExpression(QStringLiteral("^(h+m+|mhm)($|['’]?s|ing)")), "hmm"}};
    Fillers named = {{}, length};
    for (int word = at; word < at + length; ++word) {
      for (const auto& [sound, name] : sounds)
        if (sound.match(words_[word].key).hasMatch()) named.words << QLatin1String(name);
      if (named.words.isEmpty() && words_[word].key.startsWith(u"hesita")) named.words = kHesitations;
    }
    if (named.words.isEmpty()) named.words = kFillers;
    return named;
  }
  // What also means something must stand for itself: "you knows", "take out you know everywhere".
  const int length = this->length(at, habit);
  if (length == 0) return {};
  const int next = at + length;
  const bool isPlural = words_[next - 1].isPlural;
  bool isObject = at > 0 && (this->length(at - 1, filler) > 0 || ordinalAt(words_, at - 1) ||
                             isAny(words_[at - 1], {"the", "every", "all", "those", "both", "his", "her",
                                                    "my", "any", "and", "or", "a", "an", "one", "that"}));
  for (int before = std::max(0, at - 3); before < at - 1; ++before)  // "um, uh, like, you know"
    isObject |= words_[at - 1].text == u"," && fillers_[size_t(before)].length == at - 1 - before;
  for (int verb = std::max(0, at - 3); verb < at; ++verb)
    for (const int doing : {remove, says, keep, except}) isObject |= verb + this->length(verb, doing) == at;
  const bool isLast = next >= words_.size() || words_[next].kind == Word::Kind::Break ||
                      boundaries_[size_t(next)] || this->length(next, joint) > 0 ||
                      isAny(words_[next], {"or", "out", "away", "things"}) || this->length(next, often) > 0 ||
                      this->length(next, keep) > 0;
  if (!isPlural && !(isObject && isLast)) return {};
  return {{plainText(textOf(at, next))}, length};
}

Grammar::Repeat Grammar::findRepeat(int at) const {
  static const int doubled = meaning("doubled"), undo = meaning("undo"), says = meaning("says");
  const int size = int(words_.size());
  const Word& first = words_[at];
  if (first.kind == Word::Kind::Break) return {};
  const bool isQuoted = first.kind == Word::Kind::Quoted;
  const QString text = isQuoted ? plainText(first.text) : first.key;
  const QString twice = text + u' ' + text;
  if (holdsRepeat(first)) return {first.text, 1};
  const bool isSlip = at + 2 < size && first.is("and") && doesSomething(at + 2);  // "... and and mute Bob"
  if (!isQuoted && at + 1 < size && words_[at + 1].key == text && length(at, undo) == 0 && !isSlip)
    return isExample(at + 2) ? Repeat{} : Repeat{twice, 2};
  // Only a small word is said again just where it is: "damn" may come up twice.
  const auto isSmall = [&](int place) {
    static const QStringList small = {"i",   "and", "the", "a",  "an",   "to",   "we",
                                      "you", "he",  "she", "it", "they", "that", "so",
                                      "but", "or",  "of",  "in", "my",   "on",   "for"};
    if (place >= size || words_[place].kind == Word::Kind::Break) return false;
    const bool isPlain = words_[place].kind == Word::Kind::Plain;
    return small.contains(isPlain ? words_[place].key : plainText(words_[place].text));
  };
  // "The double I", "the second and in “and and you wait”"
  const bool isOne = isAny(first, {"one", "a", "an", "second", "extra", "other"});
  int named = at + std::max(length(at, doubled), int(isOne));
  if (named > at && named < size) {
    if (isAny(words_[named], {"extra", "additional", "superfluous"})) ++named;
    if (named < size && words_[named].is("word")) ++named;
    const bool isIntroduced = at == 0 || !isOne || !isAny(first, {"a", "an"}) || named > at + 1;
    int place = named + 1;
    while (place < size && isAny(words_[place], {"too", "many", "of", "them"})) ++place;
    if (isSmall(named) && place + 1 < size && isAny(words_[place], {"in", "from", "of"}) &&
        holdsRepeat(words_[place + 1]))
      return {words_[place + 1].text, place + 2 - at};
    if (length(at, doubled) > 0 && isIntroduced && named < size) {
      if (const Repeat inner = findRepeat(named); inner.length > 0)
        return {inner.text, named + inner.length - at};
      const bool isObject = at > 0 && isAny(words_[at - 1], {"the", "that", "this", "a", "his", "her", "my"});
      const QString again = words_[named].kind == Word::Kind::Quoted ? plainText(words_[named].text)
                            : isObject && isSmall(named)             ? words_[named].key
                                                                     : QString();
      if (!again.isEmpty()) return {again + u' ' + again, named + 1 - at};
    }
  }
  if (!isSmall(at)) return {};
  // "He repeats and"
  const bool isLast = at + 1 == size || words_[at + 1].kind == Word::Kind::Break;
  if (isLast && at > 0 && isAny(words_[at - 1], {"repeats", "repeated", "doubles", "doubled"}))
    return {twice, 1};
  // "The word I is doubled", "he says and two times"
  int next = at + 1;
  while (next < size && isAny(words_[next], {"is", "was", "there", "in", "it", "said", "comes", "gets"}))
    ++next;
  const bool isIntroduced =
      next > at + 1 || isQuoted || (at > 0 && (length(at - 1, says) > 0 || words_[at - 1].is("word")));
  if (!isIntroduced || next >= size) return {};
  if (isAny(words_[next], {"twice", "double", "doubled", "repeated", "duplicated"}))
    return {twice, next + 1 - at};
  if (next + 1 < size && isAny(words_[next], {"two", "2"}) && words_[next + 1].is("times"))
    return {twice, next + 2 - at};
  return {};
}

bool Grammar::isExample(int end) const {
  return end < words_.size() &&
         (words_[end].is("etc") || (end + 1 < words_.size() && words_[end].is("and") &&
                                    isAny(words_[end + 1], {"so", "such", "stuff", "similar"})));
}

int Grammar::repeatedWords(int at) const {
  const int size = int(words_.size());
  if (at + 1 < size && !words_[at].key.isEmpty() && words_[at].key == words_[at + 1].key && isExample(at + 2))
    return 2;
  if (!isAny(words_[at], {"word", "words", "something", "things"})) return 0;
  int next = at + 1;
  while (next < size &&
         isAny(words_[next], {"that", "which", "is",    "are",          "was",  "were",   "get",    "gets",
                              "got",  "come",  "comes", "there",        "in",   "it",     "appear", "appears",
                              "i",    "we",    "he",    "she",          "they", "people", "say",    "says",
                              "said", "are",   "been",  "accidentally", "just", "have",   "has"}))
    ++next;
  if (next >= size || !isAny(words_[next], {"twice", "double", "doubled", "repeated", "duplicated"}))
    return 0;
  return next + 1 - at;
}

bool Grammar::namesPlace(int at) const {
  static const int selection = meaning("selection"), edges = meaning("edges"), sentence = meaning("sentence");
  return length(at, selection) > 0 || length(at, edges) > 0 || length(at, sentence) > 0 ||
         boundaries_[size_t(at)];
}

bool Grammar::isBoundaryNoun(int at) const {
  static const int selection = meaning("selection"), sentence = meaning("sentence");
  return at < words_.size() &&
         (namesSpeaker(at) || std::ranges::count(compositions_, at, &Stretch::begin) > 0 ||
          length(at, selection) > 0 || length(at, sentence) > 0 ||
          isAny(words_[at], {"part", "half", "section", "intro", "outro", "introduction", "beginning",
                             "middle", "end", "start", "question", "answer"}));
}

bool Grammar::isBoundary(int at) const {
  static const int everywhere = meaning("everywhere");
  if (length(at, everywhere) > 0 || isAny(words_[at], {"only"}) || words_[at].key.contains(u':')) return true;
  if (!isAny(words_[at],
             {"in", "at", "during", "within", "from", "by", "for", "until", "after", "before", "over"}))
    return false;
  int next = at + 1;
  while (next < words_.size() && isAny(words_[next], {"the", "about", "around", "another"})) ++next;
  if (durationAt(words_, next) || percentAt(words_, next) || decibelsAt(words_, next)) return true;
  if (isAny(words_[at], {"in", "at", "during", "within", "from"}) && isBoundaryNoun(next)) return true;
  static const std::vector<int> platforms =
      meanings({"Spotify", "Apple Podcasts", "SoundCloud", "Buzzsprout", "Libsyn", "Amazon Music",
                "YouTube Podcasts", "Acast", "Podbean"});
  if (words_[at].is("for") &&
      std::ranges::any_of(platforms, [&](int platform) { return length(next, platform) > 0; }))
    return true;
  const auto place = ordinalAt(words_, next);
  return place && next + place->length < words_.size() &&
         (durationAt(words_, next + place->length) ||
          isAny(words_[next + place->length], {"second", "minute", "hour", "half", "part", "sentence"}));
}

int Grammar::length(int at, int meaning) const {
  int longest = 0;
  if (at >= words_.size()) return 0;
  for (const Lexicon::Found& found : meanings_[size_t(at)])
    if (found.meaning == meaning) longest = std::max(longest, found.length);
  return longest;
}

QString Grammar::textOf(int begin, int end) const {
  const qsizetype start = words_[begin].begin;
  return request_.mid(start, words_[end - 1].end - start);
}

QString Grammar::nameOf(const Stretch& known) const {
  QString name = textOf(known.begin, known.end);
  const auto begin = words_.begin() + known.begin, end = words_.begin() + known.end;
  if (std::any_of(begin, end, [](const Word& word) { return word.isGuessed; })) {
    QStringList keys;
    for (auto word = begin; word != end; ++word) keys << word->key;
    name = keys.join(u' ');
  }
  name = withoutPossessive(name);
  return known.hasPlainS ? name.chopped(1) : name;
}

std::vector<Grammar::Person> Grammar::findPersons() const {
  static const int title = meaning("title");
  std::vector<Person> found;
  const auto isOwner = [&](int end) {  // "Speaker 3's"
    const Word& last = words_[end - 1];
    return request_.mid(last.begin, last.end - last.begin).endsWith(u's', Qt::CaseInsensitive);
  };
  for (const Stretch& one : speakers_) {
    const QString& last = words_[one.end - 1].key;
    found.push_back({{one.begin, one.end}, nameOf(one), one.hasPlainS || withoutPossessive(last) != last});
  }
  for (int at = 0; at + 1 < words_.size(); ++at) {
    if (words_[at].is("speaker")) {
      const int digits = at + 1 + isAny(words_[at + 1], {"number", "no"});
      const auto number = numberAt(words_, digits);
      if (number && number->value == int(number->value))
        found.push_back({{at, digits + number->length},
                         QStringLiteral("Speaker %1").arg(int(number->value)),
                         isOwner(digits + number->length)});
    } else if (const auto place = ordinalAt(words_, at); place && place->value > 0) {
      const int noun = at + place->length;
      const QString key = noun < words_.size() ? withoutPossessive(words_[noun].key) : QString();
      if (QStringList({"speaker", "voice", "person"}).contains(key) || length(noun, title) > 0)
        found.push_back(
            {{at, noun + 1}, QStringLiteral("Speaker %1").arg(int(place->value)), key != words_[noun].key});
    }
  }
  return found;
}

std::vector<Grammar::Person> Grammar::personsIn(int begin, int end) const {
  std::vector<Person> found;
  while (begin < end) {
    const Person* longest = nullptr;
    for (const Person& person : persons_)
      if (person.begin == begin && person.end <= end && (longest == nullptr || person.end > longest->end))
        longest = &person;
    if (longest != nullptr) found.push_back(*longest);
    begin = longest != nullptr ? longest->end : begin + 1;
  }
  return found;
}

int Grammar::roleAt(int at) const {
  static const int title = meaning("title");
  if (at + 1 >= words_.size() || !isAny(words_[at], {"the", "my", "our", "that", "this"})) return 0;
  const int length = this->length(at + 1, title);
  return length > 0 && !namesSpeaker(at + 1 + length) ? 1 + length : 0;
}

Hearer Grammar::hearer() const {
  static const int ownEars = meaning("own ears"), otherEars = meaning("other ears");
  bool isUser = false, areOthers = false;
  for (int at = 0; at < words_.size(); ++at) {
    isUser |= length(at, ownEars) > 0;
    areOthers |= length(at, otherEars) > 0;
  }
  return isUser == areOthers ? Hearer::Unknown : isUser ? Hearer::User : Hearer::Others;
}

QString Grammar::userName() const {
  for (const Stretch& name : speakers_) {
    const int before = name.begin - 1;
    const bool isSelf =
        before >= 0 &&
        (words_[before].is("i'm") || (before > 0 && words_[before].is("am") && words_[before - 1].is("i")));
    if (isSelf) return personsIn(name.begin, name.end).front().name;
  }
  return QStringLiteral("me");
}

Subject Grammar::subjectIn(int begin, int end) const {
  // "In the recording are many pauses", "we both stutter"
  static const int master = meaning("master"), speakers = meaning("speakers");
  Subject subject;
  const auto isVague = [&] {
    return subject.meaning < 0 || subject.meaning == master || subject.meaning == speakers;
  };
  for (int at = begin; at < end; ++at)
    for (const int thing : things())
      if (const int length = this->length(at, thing); isVague() && length > 0 && at + length <= end)
        subject.meaning = thing;
  static const int filler = meaning("filler");
  for (int at = begin; at < end && (subject.meaning < 0 || subject.meaning == filler);) {
    const Fillers named = fillersAt(at, end);
    if (named.length > 0) subject.meaning = filler;
    subject.words += named.words;
    at += std::max(1, named.length);
  }
  static const int repeats = meaning("repeats");
  for (int at = begin; at < end && subject.meaning == repeats; ++at)
    if (const Repeat& again = repeats_[size_t(at)]; again.length > 0 && at + again.length <= end) {
      subject.words << again.text;
      at += again.length - 1;
    }
  for (const Person& person : personsIn(begin, end)) {
    if (subject.speaker.isEmpty()) {
      subject.speaker = person.name;
    } else if (!subject.speaker.contains(person.name, Qt::CaseInsensitive)) {
      // "Ann is drowning out Bob": nobody knows who "her" is, but "them" are both.
      return {.meaning = subject.meaning < 0 ? speakers : subject.meaning};
    }
  }
  return subject;
}

Clause::Clause(const Grammar& grammar, int begin, int end, const Subject& subject)
    : grammar_(grammar),
      words_(grammar.words_),
      begin_(begin),
      end_(end),
      subject_(subject),
      present_(size_t(Lexicon::instance().size()) + 1),
      known_(Pattern::choices().size()),
      texts_(size_t(end - begin)) {
  for (int at = begin; at < end; ++at) {
    for (const Lexicon::Found& found : grammar.meanings_[size_t(at)])
      if (at + found.length <= end) present_[size_t(found.meaning)] = true;
    if (grammar.amounts_[size_t(at)]) present_.back() = true;
  }
  for (const int meaning : {subject.meaning, subject.verb})
    if (meaning >= 0) present_[size_t(meaning)] = true;
  static const int filler = ::meaning("filler"), habit = ::meaning("habit word");
  for (int at = begin; at < end; ++at)
    if (words_[at].kind == Word::Kind::Quoted && grammar.fillersAt(at, end).length > 0)
      present_[size_t(filler)] = true;
  present_[size_t(filler)] |= present_[size_t(habit)];
}

bool Clause::mayHave(const Pattern::Part& part) const {
  return std::ranges::any_of(part.needed,
                             [&](int meaning) { return meaning < 0 || present_[size_t(meaning)] != 0; });
}

std::optional<Match> Clause::match(const Pattern& pattern) {
  for (const int must : pattern.musts_)
    if (present_[size_t(must)] == 0) return std::nullopt;
  for (const Pattern::Part& part : pattern.parts_)
    if (!part.isOptional && !mayHave(part)) return std::nullopt;
  auto match = Search(*this, pattern).run();
  if (match) {
    match->speakers = grammar_.speakerNames_;
    match->hearer = grammar_.hearer();
  }
  return match;
}

bool Clause::states() const {
  for (int at = begin_; at < end_; ++at)
    if (const auto& statement = grammar_.statementAt(at);
        statement && statement->kind != Statement::Kind::Wish && statement->verb < end_)
      return true;
  return false;
}

bool Clause::doesSomething(int meaning) {
  static const std::vector<int> doing =
      meanings({"remove", "ban", "mute", "raise", "reduce", "fix", "separate", "shorten", "trim", "enhance",
                "export", "off", "on", "apply", "reject", "undo", "replace", "move"});
  return std::ranges::find(doing, meaning) != doing.end();
}

int Grammar::doingLength(int at) const {
  int longest = 0;
  if (isAny(words_[at], {"on", "off", "up", "down", "out", "away", "more", "less"})) return 0;
  for (const Lexicon::Found& found : meanings_[size_t(at)])
    if (Clause::doesSomething(found.meaning)) longest = std::max(longest, found.length);
  return longest;
}

std::optional<Clause::Named> Clause::partIn() {
  static const int part = Pattern::choiceOf("Part"), between = meaning("between"), from = meaning("from");
  // "Nothing happens in the first two seconds"
  const bool isSilent =
      begin_ < end_ &&
      isAny(words_[begin_ + int(words_[begin_].is("there's") && begin_ + 1 < end_)], {"nothing", "nobody"});
  for (int at = begin_; at < end_; ++at) {
    const bool isPlace = isSilent && at > begin_ && isAny(words_[at - 1], {"in", "for", "during"});
    if (at > begin_ && !isPlace && length(at, between) == 0 && length(at, from) == 0) continue;
    const Candidate* longest = nullptr;
    for (const Candidate& candidate : candidates(part, at))
      if (longest == nullptr || candidate.end > longest->end) longest = &candidate;
    if (longest == nullptr) continue;
    const Target& target = longest->slot.target;
    const bool isMoment = target.kind == Target::Kind::Time && target.startMs == target.endMs;
    // "Those hesitations drive me mad" is about all of them.
    const bool isOfThing =
        target.kind == Target::Kind::Selection && grammar_.subjectIn(begin_, end_).meaning >= 0;
    if (!isMoment && !isOfThing) return Named{at, longest->end, target};
  }
  // "I'm not happy with the sentence about the brick"
  for (int at = begin_; at < end_; ++at) {
    const Candidate* longest = nullptr;
    for (const Candidate& candidate : passages(at))
      if (candidate.slot.target.isSentence && (longest == nullptr || candidate.end > longest->end))
        longest = &candidate;
    if (longest != nullptr) return Named{at, longest->end, longest->slot.target};
  }
  return std::nullopt;
}

std::pair<int, int> Clause::nearness(const Pattern& pattern) const {
  int there = 0, needed = 0;
  for (const Pattern::Part& part : pattern.parts_) {
    if (part.isOptional) continue;
    ++needed;
    const bool isMeaning = std::ranges::all_of(part.choices, [](int choice) {
      return Pattern::choices()[size_t(choice)].kind == Pattern::Kind::Meaning;
    });
    there += isMeaning && mayHave(part);
  }
  return {there, needed};
}

// ---- Slots

const Clause::Candidates& Clause::candidates(int choice, int at) {
  auto& places = known_[size_t(choice)];
  if (places.empty()) places.resize(size_t(end_ - begin_));
  auto& known = places[size_t(at - begin_)];
  if (!known) known = find(Pattern::choices()[size_t(choice)], at);
  return *known;
}

Clause::Candidates Clause::find(const Pattern::Choice& choice, int at) {
  using Kind = Pattern::Kind;
  Candidates found;
  if (choice.before >= 0) {
    const auto add = [&](int next) {
      if (next < end_) std::ranges::copy(candidates(choice.introduced, next), std::back_inserter(found));
    };
    for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)]) {
      if (phrase.meaning != choice.before || at + phrase.length >= end_) continue;
      static const int except = meaning("except");  // "but only Bob's" excepts the others.
      if (phrase.meaning == except && isAny(words_[at + phrase.length], {"only", "just"})) continue;
      static const int notSaid = meaning("not said");  // "The pauses are not so long" corrects no word.
      if (phrase.meaning == notSaid &&
          isAny(words_[at + phrase.length], {"so", "too", "very", "that", "as", "really", "enough"}))
        continue;
      const bool isVerbatim = choice.kind == Kind::NewText || choice.kind == Kind::Name;
      const int next = isVerbatim
                           ? at + phrase.length
                           : skip(at + phrase.length, {"the", "a", "an", "about", "just", "only", "my"});
      const size_t known = found.size();
      add(next);
      if (next == at + phrase.length) continue;
      static const int word = meaning("word");
      for (size_t i = known; i < found.size() && length(next, word) == 0; ++i) {  // "after the scale"
        Target& target = found[i].slot.target;
        if (target.kind != Target::Kind::Text || target.isQuoted || target.isSentence) continue;
        target.isThing = true;
        found[i].cost += kFilling;
      }
      add(at + phrase.length);
    }
    static const int by = meaning("by");
    for (Candidate& amount : found)  // "Give Bob another 3 dB"
      amount.slot.isStep |= isAny(words_[at], {"another", "extra"});
    if (length(at, by) == 0)
      for (Candidate& amount : found) {
        amount.slot.isStep = amount.slot.isBare = false;
        amount.slot.isGoal = true;
      }
    if (choice.kind == Kind::Name)  // "called" tells that a name follows.
      for (Candidate& name : found) name.cost = std::max(0, name.cost - kFreeName);
    return found;
  }
  const int amount =
      skip(at, {"about", "around", "roughly", "approximately", "maybe", "say", "exactly", "like"});
  const int like = words_[at].is("like") ? at : at - 1;
  const bool isExample =  // "more exciter, like 0.3"
      like > begin_ && words_[like].is("like") && words_[like - 1].kind == Word::Kind::Break;
  const auto addQuantity = [&](const std::optional<Quantity>& quantity) {
    if (quantity && amount + quantity->length <= end_)
      found.push_back({amount + quantity->length, 0, {.number = quantity->value}});
  };
  switch (choice.kind) {
    case Kind::Meaning:
      static const int filler = ::meaning("filler"), repeats = ::meaning("repeats");
      if (choice.meaning == filler) addFillers(found, at);
      for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(at)])
        if (phrase.meaning == choice.meaning && choice.meaning != filler && at + phrase.length <= end_ &&
            !isSelectionKept(at, phrase) && !isPossessed(at, phrase))
          found.push_back(
              {at + phrase.length,
               selectionCost(at, choice.meaning, phrase.length),
               {.meaning = choice.meaning,
                .text = nameOf(choice.meaning),
                .words = phrase.meaning == repeats && phrase.length == grammar_.repeatAt(at).length
                             ? QStringList(grammar_.repeatAt(at).text)
                             : QStringList()}});
      if (choice.meaning == repeats) addOneRepeat(found, at);
      if (choice.meaning == subject_.meaning) {
        static const int silence = ::meaning("silence");
        // "How long is the longest pause?", "shorten it": not all of them
        const bool isOne = (subject_.isOfLastTurn || subject_.pause) && choice.meaning == silence &&
                           isAny(words_[at], {"it", "that", "this"});
        const bool isPronoun =
            (!isOne && isAny(words_[at], {"it", "that", "them", "those", "these", "they"})) ||
            (!isOne && words_[at].is("this") && !grammar_.hasSelection_);
        if (isPronoun || (!subject_.isOfLastTurn && isAny(words_[at], {"everything", "things"})))
          found.push_back(
              {at + 1,
               isPronoun ? 0 : kVague,
               {.meaning = choice.meaning, .text = nameOf(choice.meaning), .words = subject_.words}});
      }
      break;
    case Kind::Target:
      addTargets(found, at);
      break;
    case Kind::Part:
      addTargets(found, at);
      std::erase_if(found, [](const Candidate& candidate) {
        const Target& target = candidate.slot.target;
        return target.kind == Target::Kind::Text && !target.isQuoted && !target.isSentence &&
               !(target.isTurn && target.isQuestion);
      });
      break;
    case Kind::Between: {
      static const int between = meaning("between");
      if (length(at, between) > 0) addStretches(found, at);
      break;
    }
    case Kind::Text:
      addTexts(found, at);
      break;
    case Kind::NewText:
      addNewTexts(found, at);
      break;
    case Kind::Name:
      addNames(found, at, kLongestName);
      break;
    case Kind::Speaker:
      addSpeakers(found, at);
      break;
    case Kind::Composition: {
      static const int original = meaning("original");
      addNames(found, at, kLongestComposition);
      for (Candidate& name : found) {
        name.cost = std::max(0, name.cost - 3) + (grammar_.knowsSpeakers_ ? kStranger : 0);
        name.slot.isKnown = false;
      }
      if (const int length = this->length(at, original); length > 0 && at + length <= end_)
        found.push_back({at + length, 0, {.text = QStringLiteral("Original"), .isKnown = true}});
      for (const Grammar::Stretch& name : grammar_.compositions_)
        if (name.begin == at && name.end <= end_)
          found.push_back({name.end, 0, {.text = grammar_.nameOf(name), .isKnown = true}});
      break;
    }
    case Kind::Duration:
      addQuantity(durationAt(words_, amount));
      break;
    case Kind::Clock:
      addQuantity(clockAt(words_, amount));
      break;
    case Kind::Percent:
      addQuantity(percentAt(words_, amount));
      for (Candidate& percent : found) {
        percent.slot.isStep = at == begin_ || words_[at - 1].kind != Word::Kind::Break;
        percent.slot.unit = Slot::Unit::Percent;
      }
      break;
    case Kind::Decibels:
      addQuantity(decibelsAt(words_, amount));
      for (Candidate& gain : found) {
        gain.slot.isStep = words_[amount].is("plus");
        gain.slot.unit = Slot::Unit::Decibels;
        gain.slot.isBare = words_[amount].is("minus");
      }
      break;
    case Kind::Lufs:
      addQuantity(lufsAt(words_, amount));
      break;
    case Kind::Factor:
      addQuantity(factorAt(words_, amount));
      for (Candidate& factor : found) factor.slot.text = textOf(at, factor.end);
      break;
    case Kind::Number: {
      const int sign = isAny(words_[at], {"minus", "plus"});
      if (const auto number = numberAt(words_, at + sign); number && at + sign + number->length <= end_)
        found.push_back({at + sign + number->length,
                         1,
                         {.number = words_[at].is("minus") ? -number->value : number->value,
                          .isStep = words_[at].is("plus"),
                          .isBare = words_[at].is("minus")}});
      break;
    }
    case Kind::Lead:
      addLeads(found, at);
      break;
    case Kind::Longer:
      addLonger(found, at);
      break;
    case Kind::Shortened:
      addShortened(found, at);
      break;
    case Kind::Pause:
      addPauses(found, at);
      break;
    case Kind::Where:
      addWheres(found, at);
      break;
    case Kind::Few:
    case Kind::Anything:
      constexpr int kFew = 4;
      for (int next = at + 1; next <= (choice.kind == Kind::Few ? std::min(end_, at + kFew) : end_); ++next)
        found.push_back({next, kAnything + next - at, {.text = textOf(at, next)}});
      break;
  }
  for (Candidate& candidate : found)
    if (isExample && candidate.slot.unit != Slot::Unit::Decibels) candidate.slot.isGoal = true;
  return found;
}

/// What "keep this" isn't about where something is selected: the pending edits. And in "delete this and the
/// ums" it isn't where they are.
bool Clause::isSelectionKept(int at, const Lexicon::Found& phrase) const {
  static const int selection = ::meaning("selection");
  if (phrase.meaning == selection && at > begin_ && at + phrase.length + 1 < end_ &&
      words_[at + phrase.length].is("and") && !isAny(words_[at - 1], {"in", "from", "within", "during"}))
    return true;
  static const int those = ::meaning("those");
  return phrase.meaning == those && grammar_.hasSelection_ && at > begin_ && words_[at].is("this") &&
         words_[at - 1].is("keep");
}

/// "Ann's level" levels nobody.
bool Clause::isPossessed(int at, const Lexicon::Found& phrase) const {
  static const int evenOut = ::meaning("even out");
  return phrase.meaning == evenOut && phrase.length == 1 && at > begin_ &&
         std::ranges::any_of(grammar_.speakers_, [&](const Grammar::Stretch& name) {
           const QString& last = words_[name.end - 1].key;
           return name.end == at && (name.hasPlainS || withoutPossessive(last) != last);
         });
}

/// Where nothing is selected, "this" is rather the whole recording, or what was named last.
int Clause::selectionCost(int at, int meaning, int length) const {
  static const int selection = ::meaning("selection"), playback = ::meaning("playback");
  if (meaning == playback && words_[at].is("it") && grammar_.hasSelection_) return kVague;
  static const int those = ::meaning("those");  // "We say um too much, throw those out"
  if (meaning == those && subject_.meaning >= 0) return kVague;
  const bool isVague = length == 1 || words_[at].is("in");
  return meaning == selection && isVague && !grammar_.hasSelection_ ? kVague : 0;
}

int Clause::skip(int at, std::initializer_list<const char*> words) const {
  while (at < end_ && isAny(words_[at], words)) ++at;
  return at;
}

void Clause::addLeads(Candidates& found, int at) const {
  constexpr int kLongest = 8;
  if (isAny(words_[at], {"make", "let", "have", "get", "put", "say", "write", "use", "can"})) return;
  static const int limit = meaning("limit");
  for (int next = at; next < std::min(end_, at + kLongest); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0 || grammar_.doesSomething(next))
      return;
    const bool isDenied = next + 1 < end_ && isAny(words_[next + 1], {"isn't", "wasn't", "not", "aren't"});
    if (isDenied ||
        isAny(words_[next], {"is",    "was",     "are",    "were", "it's", "its",   "thats", "be",   "he's",
                             "she's", "they're", "that's", "in",   "from", "at",    "on",    "with", "it",
                             "him",   "her",     "them",   "says", "said", "wrote", "called"}))
      found.push_back({next + 1, 0, {.text = textOf(at, next + 1), .isLead = true}});
  }
}

void Clause::addFillers(Candidates& found, int at) const {
  static const int filler = meaning("filler");
  QStringList words;
  for (int next = at; next < end_;) {
    const Grammar::Fillers named = grammar_.fillersAt(next, end_);
    if (named.length == 0) return;
    const bool isQuoted = words_[next].kind == Word::Kind::Quoted;
    words += named.words;
    next =
        skip(next + named.length, {"sound", "sounds", "noise", "noises", "word", "words", "thing", "things"});
    found.push_back({next, int(isQuoted), {.meaning = filler, .text = nameOf(filler), .words = words}});
    while (next < end_ && (isAny(words_[next], {"and", "or", "plus"}) || words_[next].text == u"," ||
                           words_[next].text == u"/"))
      ++next;
    next = skip(next, {"all", "every", "the", "those", "these", "any", "his", "her", "my", "our"});
  }
}

void Clause::addOneRepeat(Candidates& found, int at) const {
  static const int repeats = meaning("repeats");
  if (subject_.meaning != repeats || subject_.words.isEmpty()) return;
  const auto place = ordinalAt(words_, at);
  int next = at + (place ? place->length : 0);
  next = skip(next, {"that", "this", "extra"});
  if (next < end_ && words_[next].is("one")) ++next;
  if (next == at) return;
  if (next + 1 < end_ && words_[next].is("of")) next += 2;  // "one of them"
  const QStringList said = plainText(subject_.words.first()).split(u' ');
  if (next < end_ && said.contains(words_[next].key)) ++next;  // "one and is enough"
  found.push_back({next,
                   0,
                   {.meaning = repeats,
                    .number = double(words_[at].is("one")),
                    .text = nameOf(repeats),
                    .words = subject_.words}});
}

/// Words in quotation marks, or some words as they stand there, if they may have been said. Without quotation
/// marks "this" is what is selected, "Bob" who speaks, and "the first" a place.
void Clause::addPlainTexts(Candidates& found, int at) const {
  static const int limit = meaning("limit"), word = meaning("word"), selection = meaning("selection"),
                   joint = meaning("joint");
  if (at >= end_) return;
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    found.back().slot.target.isEvery = words_[at].isPlural;
    return;
  }
  const bool isWhen =  // "before I delete the ad, ..."
      at + 1 < end_ && isAny(words_[at], {"before", "after", "until", "once", "if"}) &&
      isAny(words_[at + 1], {"i", "you", "we"});
  if (isAny(words_[at], {"only", "just", "and", "or"}) || (isWhen && at == begin_)) return;
  const int article = skip(at, {"the"}) - at;
  const auto place = ordinalAt(words_, at + article);
  int cost = kFreeText;
  for (int next = at; next < std::min(end_, at + kLongestText); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    const int size = next + 1 - at;
    const auto isWhole = [&](const Grammar::Stretch& part) {
      return part.begin == at && part.end == next + 1;
    };
    if (grammar_.holdsUnsaid(at, next + 1)) return;
    const bool isBeyond =
        grammar_.boundaries_[size_t(next)] || length(next, joint) > 0 || grammar_.givesReason(next);
    cost += kFreeWord + (next > at && isBeyond ? kBeyondBoundary : 0);
    if (length(at, word) == size || length(at, selection) == size ||
        (size == 1 && isAny(words_[at], {"everything", "anything"})) ||
        (place && article + place->length == size))
      continue;
    if (std::ranges::any_of(grammar_.speakers_, isWhole)) continue;
    if (isOpenEnd(words_[next])) continue;
    if (size == 1 &&
        isAny(words_[at], {"it", "that", "them", "those", "these", "one", "him", "her", "me", "us", "you"}))
      continue;
    found.push_back({next + 1, cost, textSlot(textOf(at, next + 1), false)});
    found.back().slot.target.isEvery = words_[next].isPlural;
    // "Delete the question", "nothing should be deleted": somebody may well say these words, too.
    constexpr int kLongestThing = 3;
    const bool isNamed =
        size > 1 && isAny(words_[at], {"the", "a", "an", "my", "our", "his", "her", "your", "their"});
    found.back().slot.target.isThing = size <= kLongestThing && (isNamed || isOfRequests(at, next + 1)) &&
                                       !kSwearWords.contains(words_[next].key);
  }
}

/// Whether all of these words have a meaning of their own in requests.
bool Clause::isOfRequests(int begin, int end) const {
  static const std::vector<int> idle =
      meanings({"filling", "courtesy", "closing", "opening", "joint", "exclaiming", "telling", "asking",
                "predicate", "being", "wishing", "complaining", "finite", "approving", "connecting"});
  for (int at = begin; at < end; ++at) {
    if (numberAt(words_, at) || isAny(words_[at], {"seconds", "minutes", "hours", "percent"})) continue;
    const bool isKnown = std::ranges::any_of(grammar_.meanings_[size_t(at)], [](const Lexicon::Found& found) {
      return std::ranges::find(idle, found.meaning) == idle.end();
    });
    if (!isKnown) return false;
  }
  return true;
}

/// What shall stand in the text. Nobody can tell whether it is meant: it ends where anything else may begin.
void Clause::addNewTexts(Candidates& found, int at) const {
  static const int limit = meaning("limit"), start = meaning("start"), finish = meaning("end"),
                   joint = meaning("joint"), word = meaning("word"), sentence = meaning("sentence");
  if (const int noun = skip(at, {"the"}), next = noun + length(noun, word);
      next > noun && next < end_ && words_[next].kind == Word::Kind::Quoted)  // "with the word “stone”"
    at = next;
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    return;
  }
  static const int noWords = meaning("no words");  // "with silence", "with something nicer"
  if (length(at, noWords) > 0 || isAny(words_[at], {"that", "it", "this", "them", "so", "say"})) return;
  int cost = kFreeText;
  for (int next = at; next < std::min(end_, at + kLongestText); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    if (next > at && length(next, sentence) > 0) return;  // "with the next sentence"
    if (next > at &&
        (grammar_.boundaries_[size_t(next)] || grammar_.givesReason(next) || grammar_.givesCondition(next)))
      return;
    if (length(at, finish) == next + 1 - at || length(at, start) == next + 1 - at) continue;  // a place
    cost += kFreeWord + (next > at && length(next, joint) > 0 ? kBeyondBoundary : 0);
    if (next > at && isOpenEnd(words_[next])) continue;
    found.push_back({next + 1, cost, textSlot(textOf(at, next + 1), false)});
    found.back().slot.isNew = true;
    found.back().slot.isKnown = std::ranges::any_of(grammar_.speakers_, [&](const Grammar::Stretch& name) {
      return name.begin == at && name.end == next + 1;
    });
    found.back().slot.begin = at;
  }
}

/// The same, with which of several is meant: `the second "starter"`, `every "you know"`.
void Clause::addTexts(Candidates& found, int at) const {
  if (at >= end_) return;
  if (!texts_[size_t(at - begin_)]) {
    Candidates texts;
    addAnyTexts(texts, at);
    if (at > 0 && words_[at - 1].text == u":") addPunctuated(texts, at);  // "Delete this: ..., ..."
    addWithPlace(texts, 0);
    addWithChoice(texts, 0);
    texts_[size_t(at - begin_)] = std::move(texts);
  }
  const Candidates& texts = *texts_[size_t(at - begin_)];
  found.insert(found.end(), texts.begin(), texts.end());
}

void Clause::addAnyTexts(Candidates& found, int at) const {
  static const int every = meaning("every"), occurrence = meaning("occurrence"), word = meaning("word");
  addPlainTexts(found, at);
  static const int replace = meaning("replace");
  const bool isAsked = !subject_.isOfLastTurn || (at > begin_ && length(at - 1, replace) > 0);
  if (at < end_ && words_[at].is("it") && isAsked && subject_.target &&
      subject_.target->kind == Target::Kind::Text &&
      !subject_.target->text.isEmpty())  // "Find “sourdough” and replace it"
    found.push_back({at + 1, 0, {.text = subject_.target->text, .target = *subject_.target}});
  // "He says “you know” twice, take the first one out"
  const int nth = skip(at, {"the"});
  if (const auto place = ordinalAt(words_, nth);
      place && nth + place->length < end_ && words_[nth + place->length].is("one") && subject_.target &&
      subject_.target->kind == Target::Kind::Text && !subject_.target->text.isEmpty()) {
    Target one = *subject_.target;
    one.occurrence = int(place->value);
    one.isEvery = false;
    found.push_back({nth + place->length + 1, 0, {.text = one.text, .target = one}});
  }
  // "Delete every “uh” and “um”"
  if (at == begin_ && subject_.target && subject_.target->isEvery)
    for (Candidate& text : found) text.slot.target.isEvery |= text.slot.target.isQuoted;
  if (at + 1 < end_ && isAny(words_[at], {"the", "a", "an"})) {  // "The scale", where "a scale" is said.
    const qsizetype known = std::ssize(found);
    addPlainTexts(found, at + 1);
    for (qsizetype i = known; i < std::ssize(found); ++i) {
      found[size_t(i)].cost += kFilling;
      Target& text = found[size_t(i)].slot.target;
      text.isThing = !text.isQuoted && !text.isEvery && !kSwearWords.contains(text.text, Qt::CaseInsensitive);
    }
  }
  int next = at;
  bool isEvery = false;
  if (const int length = this->length(next, every)) {
    isEvery = true;
    next += length;
  }
  next = skip(next, {"the", "of"});
  const auto place = ordinalAt(words_, next);
  if (place) next += place->length;
  static const int filling = meaning("filling");
  for (int noun = next; isEvery && noun < end_;
       noun += length(noun, filling)) {  // "all the little “uh” sounds"
    if (words_[noun].kind == Word::Kind::Quoted) next = noun;
    if (length(noun, filling) == 0) break;
  }
  // "the last time Lisbon is mentioned"
  if (place && next + 2 < end_ && words_[next].is("time")) {
    static const int mention = meaning("mention");
    Candidates texts;
    addPlainTexts(texts, next + 1);
    for (Candidate& text : texts) {
      const int verb = length(text.end, mention);
      if (verb == 0 || text.end + verb > end_) continue;
      text.end += verb;
      text.slot.target.occurrence = int(place->value);
      found.push_back(std::move(text));
    }
  }
  next += length(next, occurrence);
  next = skip(next, {"the"});
  const int noun = length(next, word);
  const bool isOfWords = noun > 0 && next + noun < end_;  // "the words the secret"
  if (isOfWords) next += noun;
  if (next >= end_ || next == skip(at, {"the", "of"})) return;  // An article belongs to the text.
  Candidates texts;
  addPlainTexts(texts, next);
  for (Candidate& text : texts) {
    if (place && isOfWords && isAny(words_[next], {"is", "are", "was", "were"})) continue;
    text.slot.target.isThing &= !isOfWords;
    text.slot.target.isEvery |= isEvery;
    text.slot.target.occurrence = place ? int(place->value) : 0;
    // "The first loaf" may be said just so: then all of it is meant.
    const bool isFiller = grammar_.fillersAt(next, end_).length > 0;
    if (place && !text.slot.target.isQuoted && !isFiller) text.cost += kFreeWord * (next - at) + 1;
    found.push_back(std::move(text));
  }
}

/// "“starter”, but only the second time", "the first “starter”, not the second", "..., only that one"
void Clause::addWithChoice(Candidates& found, size_t known) const {
  static const int thatOne = meaning("that one only");
  for (size_t i = known, count = found.size(); i < count; ++i) {
    const int occurrence = found[i].slot.target.occurrence;
    int next = found[i].end;
    while (next < end_ && (words_[next].kind == Word::Kind::Break || isAny(words_[next], {"but", "and"})))
      ++next;
    const bool isOne = !found[i].slot.target.isEvery && next > found[i].end;
    if (const int length = isOne ? this->length(next, thatOne) : 0; length > 0 && next + length <= end_) {
      found.push_back(found[i]);
      found.back().end = next + length;
      continue;
    }
    const bool isLimited = next < end_ && isAny(words_[next], {"only", "just"});
    const bool isOther = next < end_ && occurrence != 0 && words_[next].is("not");
    if ((!isLimited && !isOther) || next + 1 >= end_) continue;
    next = skip(next + 1, {"the"});
    const auto place = ordinalAt(words_, next);
    if (!place) continue;
    next = skip(next + place->length, {"one", "time", "occurrence", "instance"});
    if (next > end_) continue;
    Candidate chosen = found[i];
    chosen.end = next;
    chosen.slot.target.isEvery = false;
    if (isLimited) chosen.slot.target.occurrence = int(place->value);
    found.push_back(std::move(chosen));
  }
}

void Clause::addTextsOf(const QString& speaker, Candidates& found, int at) const {
  const qsizetype known = std::ssize(found);
  addTexts(found, at);
  addPunctuated(found, at);
  for (qsizetype i = known; i < std::ssize(found); ++i) found[size_t(i)].slot.target.speaker = speaker;
}

int Clause::skipTitle(int at) const {
  static const int title = meaning("title");
  const int noun = skip(at, {"my", "our", "the"});
  const int length = this->length(noun, title);
  if (length > 0 && noun + length < end_) return noun + length;
  // "our technician Max"
  const bool isNamed = noun > at && !words_[at].is("the") && noun + 1 < end_ &&
                       words_[noun].text[0].isLower() && words_[noun + 1].text[0].isUpper();
  return isNamed ? noun + 1 : at;
}

void Clause::addNames(Candidates& found, int at, int longest) const {
  const int first = at;
  at = skipTitle(skip(at, {"just", "simply"}));
  if (at >= end_) return;
  static const int filling = meaning("filling"), limit = meaning("limit"), called = meaning("called"),
                   joint = meaning("joint"), predicate = meaning("predicate"),
                   composition = meaning("composition");
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, 0, textSlot(words_[at].text, true)});
    return;
  }
  const bool isFilling = length(at, filling) > 0 && at + 1 == end_ &&
                         !words_[at].text[0].isUpper();  // Only behind "called" it is a name.
  static const int without = meaning("without"), only = meaning("only");
  // "A version with just the question"
  int before = first - 1;
  while (before > begin_ && isAny(words_[before], {"the", "a", "an"})) --before;
  const auto isBehind = [&](int place, std::initializer_list<const char*> keys) {
    return place >= begin_ && isAny(words_[place], keys);
  };
  const bool isContent = isBehind(before, {"with", "without", "minus"}) ||
                         (isBehind(before, {"just", "only"}) &&
                          isBehind(before - 1, {"with", "version", "copy", "clip", "has", "contains"}));
  if (length(at, without) > 0 || length(at, only) > 0 || isContent) return;
  const bool isOwned = std::ranges::any_of(grammar_.persons_, [&](const Grammar::Person& person) {
    return person.begin == at && person.isPossessive && words_[at].text[0].isLower();
  });
  if (length(at, called) > 0 || isOwned) return;  // "... with bobs best line"
  if (words_[at].text[0].isLower() &&             // not "For Mum"
      isAny(words_[at], {"hers",     "his",     "mine", "and",    "it",   "wrong", "incorrect", "right",
                         "spelled",  "written", "or",   "where",  "when", "what",  "is",        "really",
                         "actually", "just",    "now",  "simply", "for",  "with",  "from",      "of",
                         "about",    "to",      "as",   "into",   "at",   "on",    "in"}))
    return;
  static const int selection = meaning("selection");
  static const int start = meaning("start"), finish = meaning("end");
  // "A new version from the selection", "copy this to the beginning"
  const int selected = std::max({length(at, selection), length(at, start), length(at, finish)});
  const bool isTitled = words_[at].text[0].isUpper() || words_[at].text[0].isDigit();
  for (int next = at + selected; next < std::min(end_, at + longest); ++next) {
    if (words_[next].kind != Word::Kind::Plain || length(next, limit) > 0) return;
    if (next > at && isAny(words_[next], {"is", "are", "was", "were"})) return;
    // "... to Joe and Bob to Robert"
    if (next > at && length(next, joint) > 0 && next + 1 < end_ && grammar_.namesSpeaker(next + 1)) return;
    if (next > at &&
        (grammar_.boundaries_[size_t(next)] || grammar_.givesReason(next) || grammar_.givesCondition(next)))
      return;
    if (isTitled && next > at && next + 1 < end_ && length(next, joint) > 0 &&
        !words_[next + 1].text[0].isUpper())
      return;
    // "Best of Kitchen Radio", but not "Tom sometimes"
    const bool isLower = words_[next].text[0].isLower();
    // but "Episode 12 final" and "Short cut"
    const bool isLast = next == at + 1 && next + 1 == end_ && !grammar_.namesSpeaker(at) &&
                        length(next, filling) == 0 &&
                        (length(next, predicate) == 0 || length(next, composition) > 0);
    const bool isCounted = next > at && words_[next - 1].text[0].isDigit() && next + 1 == end_;
    if (isTitled && isLower && !isCounted && !isLast) continue;
    if (next > at && isOpenEnd(words_[next])) continue;
    found.push_back({next + 1,
                     kFreeName + 2 * (next + 1 - at) + (isFilling ? kVague : 0),
                     {.text = textOf(at, next + 1), .isKnown = next == at && grammar_.namesSpeaker(at)}});
  }
}

void Clause::addKnownSpeakers(Candidates& found, int at) const {
  static const QSet<QString> pronouns = {"him", "her",  "he",   "she",  "his",   "hers",   "my",
                                         "me",  "mine", "they", "them", "their", "speaker"};
  const bool isOne = grammar_.namesSpeaker(at) || pronouns.contains(words_[at].key) ||
                     grammar_.namesSpeaker(skipTitle(at)) || ordinalAt(words_, at);
  if (isOne) addSpeakers(found, at);
}

void Clause::addSpeakers(Candidates& found, int at) const {
  if (const int name = skipTitle(at); name > at && grammar_.namesSpeaker(name))
    return addSpeakers(found, name);
  const bool isPerson = isAny(words_[at], {"him", "her", "he", "she", "his", "hers"});
  if (isPerson || isAny(words_[at], {"he's", "she's"}) ||
      (!subject_.isOfLastTurn && isAny(words_[at], {"them", "they", "their"})))
    found.push_back({at + 1,
                     1,
                     {.text = subject_.speaker,
                      .isKnown = !subject_.speaker.isEmpty(),
                      .isPossessive = isAny(words_[at], {"his", "hers", "their"})}});
  if (const int role = grammar_.roleAt(at);
      role > 0 && at + role <= end_) {  // "My guest" is whom "he" means.
    const QString& last = words_[at + role - 1].key;
    found.push_back({at + role,
                     1,
                     {.text = subject_.speaker,
                      .isKnown = !subject_.speaker.isEmpty(),
                      .isPossessive = withoutPossessive(last) != last}});
  }
  static const int saying = meaning("says");
  const bool isTeller =  // "the last thing I say"
      words_[at].is("i") && at > begin_ && length(at + 1, saying) > 0 &&
      isAny(words_[at - 1], {"what", "thing", "things", "words", "did", "do", "that"});
  static const int speaking = meaning("speaking");
  const bool isSpeaking = words_[at].is("i") && length(at + 1, speaking) > 0;  // "I speak too quietly"
  if (isTeller || isSpeaking || isAny(words_[at], {"me", "my", "mine"}))
    found.push_back(
        {at + 1,
         1,
         {.text = grammar_.userName(), .isKnown = true, .isPossessive = isAny(words_[at], {"my", "mine"})}});
  const bool isSpeakerMeant = !subject_.speaker.isEmpty() && subject_.meaning < 0 && !subject_.target &&
                              !subject_.isOfLastTurn && !subject_.isElsewhere;
  if (words_[at].is("it") && isSpeakerMeant)  // "Bob's voice is too soft, raise it"
    found.push_back({at + 1, 1, {.text = subject_.speaker, .isKnown = true}});
  if (words_[at].kind == Word::Kind::Quoted) {
    found.push_back({at + 1, kFreeName, {.text = words_[at].text}});
    return;
  }
  bool isKnown = false;
  for (const Grammar::Person& person : grammar_.persons_) {
    if (person.begin != at || person.end > end_) continue;
    isKnown = true;
    found.push_back(
        {person.end, 0, {.text = person.name, .isKnown = true, .isPossessive = person.isPossessive}});
  }
  static const int filling = meaning("filling"), limit = meaning("limit"), selection = meaning("selection");
  if (isKnown || length(at, filling) > 0 || length(at, selection) > 0 || grammar_.doesSomething(at) ||
      isAny(words_[at], {"only", "just", "me", "us", "i", "we", "you", "it", "nobody", "nothing", "somebody",
                         "someone", "people", "what", "that"}))
    return;
  int cost = kFreeName + (grammar_.knowsSpeakers_ ? kStranger : 0);
  for (int next = at; next < std::min(end_, at + kLongestSpeaker); ++next) {
    if (grammar_.namesSpeaker(next) || isAny(words_[next], {"where", "when", "nobody"})) return;
    if (words_[next].kind != Word::Kind::Plain || words_[next].text[0].isDigit() || length(next, limit) > 0)
      return;
    // A word that means something else is hardly a name.
    cost += grammar_.meanings_[size_t(next)].empty() ? 1 : 8;
    found.push_back({next + 1, cost, {.text = withoutPossessive(textOf(at, next + 1))}});
  }
}

void Clause::addTargets(Candidates& found, int at) const {
  static const int selection = meaning("selection"), selectedSentence = meaning("selected sentence"),
                   everything = meaning("everything"), where = meaning("where"), says = meaning("says");
  const int start = skip(at, {"the"});
  if (start >= end_) return;
  const auto addMeaning = [&](int from, int meaning, int cost, const Target& target) {
    for (const Lexicon::Found& phrase : grammar_.meanings_[size_t(from)])
      if (phrase.meaning == meaning && from + phrase.length <= end_) {
        const bool isSelected =
            std::any_of(words_.begin() + from, words_.begin() + from + phrase.length, [](const Word& word) {
              return word.key.startsWith(u"select") || word.key.startsWith(u"highlight") ||
                     word.key.startsWith(u"mark");
            });
        found.push_back({from + phrase.length,
                         cost + selectionCost(from, meaning, phrase.length),
                         {.target = isSelected ? Target() : target}});
      }
  };
  // "Find “sourdough”", "play that bit": what was named, where nothing is selected
  const bool isTold = subject_.told && !subject_.target && !grammar_.hasSelection_;
  // "The sentence about the brick is silly, cut that bit"
  const bool isAgain = !grammar_.hasSelection_ && subject_.target && start + 1 < end_ &&
                       isAny(words_[start], {"that", "this"}) &&
                       std::max(length(start, selection), length(start, selectedSentence)) > 1;
  Target named = hasNamed() || isAgain ? *subject_.target : isTold ? *subject_.told : Target();
  named.isThing = named.kind == Target::Kind::Text && !named.isSentence;
  addMeaning(start, selection, 0, named);
  named.isSentence = true;
  named.isThing = false;
  addMeaning(start, selectedSentence, 0, named);
  addMeaning(start, everything, 1, {.kind = Target::Kind::Everything});
  // "Remove that", but "that hum"
  const bool isOfThing =  // "The ums drive me crazy, take them out", "there's a gap after “hello”, cut it"
      subject_.pause || (subject_.meaning >= 0 && !subject_.target &&
                         (isAny(words_[at], {"them", "those"}) || !grammar_.hasSelection_));
  const bool areBoth = hasNamed() && at + 1 == end_ && isAny(words_[at], {"both", "all"});  // "Delete both"
  if (!subject_.isElsewhere && !isOfThing &&
      (areBoth || isAny(words_[at], {"it", "that", "them", "those"})) &&
      grammar_.subjectIn(at + 1, std::min(end_, at + 3)).meaning < 0) {
    Target object = isTold ? *subject_.told : subject_.target.value_or(Target());
    const bool isOne =  // "that one", "that word"
        subject_.target && !grammar_.hasSelection_ && at + 1 < end_ &&
        (words_[at + 1].is("one") ||
         (words_[at + 1].is("word") && !object.isSentence && !subject_.isOfLastTurn));
    object.isEvery |= hasNamed() && object.kind == Target::Kind::Text && !object.isSentence &&
                      object.occurrence == 0 && (areBoth || isAny(words_[at], {"them", "those"}));
    found.push_back({at + 1 + int(isOne), 2, {.target = object}});
  }
  if (const int length = this->length(start, where)) addTexts(found, start + length);
  // "where Bob says", "the part where Ann mentions"
  if (const int clause = skip(start, {"part", "bit", "place", "moment", "spot", "point"});
      clause < end_ && words_[clause].is("where")) {
    for (int verb = clause + 2; verb <= std::min(clause + 3, end_ - 1); ++verb)
      if (const int length = this->length(verb, says))
        addTextsOf(grammar_.subjectIn(clause + 1, verb).speaker, found, verb + length);
  }
  addTexts(found, at);
  std::ranges::copy(passages(at), std::back_inserter(found));
  addNumberedSentences(found, start);
  addTimes(found, start);
  addStretches(found, start);
}

bool Clause::hasNamed() const { return subject_.isOfLastTurn && subject_.target && !grammar_.hasSelection_; }

/// "the first 10 seconds", "0:30 to 1:00", "everything after 1:00", "1:30"
void Clause::addTimes(Candidates& found, int at) const {
  static const int until = meaning("until"), after = meaning("after"), before = meaning("before"),
                   everything = meaning("everything"), from = meaning("from"), start = meaning("start"),
                   finish = meaning("end");
  const auto add = [&](int next, int cost, double startMs, double endMs) {
    if (next <= end_) found.push_back({next, cost, timeSlot(startMs, endMs)});
  };
  // "the first minute" has no number.
  const auto lengthAt = [&](int place) -> std::optional<Quantity> {
    if (const auto duration = durationAt(words_, place)) return duration;
    if (place + 1 < words_.size() && words_[place].is("and")) {  // "the first and the last five seconds"
      const int next = place + 1 + int(words_[place + 1].is("the"));
      const auto other = ordinalAt(words_, next);
      const auto both = other ? durationAt(words_, next + other->length) : std::nullopt;
      return both ? std::optional(Quantity{both->value, 0}) : std::nullopt;
    }
    if (const auto number = numberAt(words_, place)) {  // "the first 15 and the last 10 seconds"
      const int joint = place + number->length;
      const int next = joint + 1 + int(joint + 1 < words_.size() && words_[joint + 1].is("the"));
      const auto other =
          joint < words_.size() && words_[joint].is("and") ? ordinalAt(words_, next) : std::nullopt;
      const auto both = other ? durationAt(words_, next + other->length) : std::nullopt;
      if (both && both->length > 1)
        return Quantity{
            number->value *
                (words_[next + other->length + both->length - 1].key.startsWith(u'm') ? 60e3 : 1e3),
            number->length};
      // "the first 5 seconds and the last 3"
      const bool isLast =
          place + number->length == words_.size() || words_[place + number->length].kind == Word::Kind::Break;
      for (int unit = at - 1; isLast && unit > 1; --unit)
        if (isAny(words_[unit], {"s", "sec", "secs", "seconds", "min", "mins", "minutes"}))
          return Quantity{number->value * (words_[unit].key.startsWith(u'm') ? 60e3 : 1e3), number->length};
    }
    if (place < end_ && isAny(words_[place], {"second", "minute", "hour"})) {
      const double unit = words_[place].is("second") ? 1000 : words_[place].is("minute") ? 60e3 : 3600e3;
      const bool isMore = place + 3 < end_ && words_[place + 1].is("and") && words_[place + 2].is("a") &&
                          words_[place + 3].is("half");
      return isMore ? Quantity{1.5 * unit, 4} : Quantity{unit, 1};
    }
    return std::nullopt;
  };
  if (const auto place = ordinalAt(words_, at); place && (place->value == 1 || place->value == -1)) {
    if (const auto span = lengthAt(at + place->length)) {
      const int next = at + place->length + span->length;
      const int all =
          next + 1 < end_ && words_[next].is("of") && words_[next + 1].is("silence") ? next + 2 : next;
      if (place->value == 1) add(all, 0, 0, span->value);
      if (place->value == -1) add(all, 0, -span->value, Target::kToTheEnd);
    }
  }
  const bool isAll =  // "what comes after ...", "all that follows ..."
      isAny(words_[at], {"what", "what's", "whatever", "whatever's"}) ||
      (words_[at].is("all") && at + 1 < end_ && isAny(words_[at + 1], {"that", "after", "before", "until"}));
  const int all = std::max(length(at, everything), int(isAll));
  const int open = skip(at + all, {"from", "that", "comes", "is", "was", "said", "happens", "follows"});
  if (const int length = this->length(open, after)) {
    const int next = skip(open + length, {"the"});
    if (const auto moment = clockAt(words_, next))
      add(skip(next + moment->length, {"mark"}), 0, moment->value, Target::kToTheEnd);
  }
  if (const int length = std::max(this->length(open, before), all > 0 ? this->length(open, until) : 0)) {
    const int next = skip(open + length, {"the"});
    if (const auto moment = clockAt(words_, next))
      add(skip(next + moment->length, {"mark"}), 0, 0, moment->value);
  }
  // "5 seconds from 0:10 on"
  if (const auto span = durationAt(words_, at); span && at + span->length < end_)
    if (const int length = this->length(at + span->length, from)) {
      const int next = at + span->length + length;
      if (const auto moment = next < end_ ? clockAt(words_, next) : std::nullopt)
        add(skip(next + moment->length, {"on", "onwards"}), 0, moment->value, moment->value + span->value);
    }
  // "everything after “Weigh everything”"
  for (const int side : {after, before, until}) {
    const int length = all > 0 ? this->length(open, side) : 0;
    if (length == 0) continue;
    Candidates texts;
    addPlaces(texts, open + length);
    if (subject_.target &&
        subject_.target->kind == Target::Kind::Text) {  // "Start at X, cut all before that"
      const bool isPronoun =
          open + length < end_ && isAny(words_[open + length], {"it", "that", "this", "there"});
      texts.push_back({open + length + int(isPronoun), 0, {.target = *subject_.target}});
    }
    for (const Candidate& text : texts) {
      const Target edge = timeSlot(side == after ? double(Target::kToTheEnd) : 0,
                                   side == after ? double(Target::kToTheEnd) : 0)
                              .target;
      found.push_back({text.end,
                       text.cost,
                       {.target = {.kind = Target::Kind::Between,
                                   .ends = side == after ? QList<Target>{text.slot.target, edge}
                                                         : QList<Target>{edge, text.slot.target},
                                   .leavesEnds = true,
                                   .reachesEnd = side == until}}});
    }
  }
  if (const int length = this->length(at, from)) {
    const auto moment = clockAt(words_, at + length);
    const int next = moment ? at + length + moment->length : end_;
    if (next < end_ && isAny(words_[next], {"on", "onwards", "onward", "forward", "forwards"}))
      add(next + 1, 0, moment->value, Target::kToTheEnd);
  }
  // A bare length is no place: "a 30 second highlight".
  const int moment = skip(at, {"at", "the", "from", "around", "about"});
  const bool isIntroduced =
      moment < end_ && (words_[moment].key.contains(u':') || isAny(words_[moment], {"minute", "second"}) ||
                        (moment > 0 && isAny(words_[moment - 1], {"at", "the", "from", "to", "until", "after",
                                                                  "before", "around", "about", "past"})));
  if (isIntroduced && !length(moment, start) && !length(moment, finish))
    if (const auto clock = clockAt(words_, moment)) {
      const int next = skip(moment + clock->length, {"mark"});
      const bool isOpen = next < end_ && isAny(words_[next], {"on", "onwards", "onward"});
      if (isOpen) add(next + 1, 1, clock->value, Target::kToTheEnd);
      if (!isOpen) add(next, 1, clock->value, clock->value);
    }
  if (const int length = this->length(at, start)) add(at + length, 6, 0, 0);
}

Clause::Candidates Clause::edges(int at, bool isIntroduced) const {
  static const int start = meaning("start"), finish = meaning("end");
  Candidates found;
  if (at >= end_) return found;
  const int place = skip(at, {"the"});
  if (const int length = this->length(place, start); length > 0 && place + length <= end_)
    found.push_back({place + length, 0, timeSlot(0, 0)});
  if (const int length = this->length(place, finish); length > 0 && place + length <= end_)
    found.push_back({place + length, 0, timeSlot(Target::kToTheEnd, Target::kToTheEnd)});
  if (const auto clock = clockAt(words_, place); clock && place + clock->length <= end_)
    found.push_back({skip(place + clock->length, {"in", "mark"}), 0, timeSlot(clock->value, clock->value)});
  if (isIntroduced)
    addPlaces(found, at);
  else
    addTexts(found, at);
  return found;
}

/// "from X to Y", "between X and Y", and without such a word only where the ends are clear
void Clause::addStretches(Candidates& found, int at) const {
  static const int from = meaning("from"), between = meaning("between"), until = meaning("until"),
                   every = meaning("everything"), start = meaning("start");
  int begin = skip(at, {"the"});
  if (length(begin, start) == 0) begin = at;
  if (const int length = this->length(begin, every); length > 0 && this->length(begin + length, from))
    begin += length;
  const int isBetween = length(begin, between);
  const int introduction = std::max(isBetween, length(begin, from));
  begin += introduction;
  if (begin >= end_) return;
  // "Everything starting at “that is all”"
  const bool isOpen = introduction > 0 && isBetween == 0 &&
                      std::any_of(words_.begin() + at, words_.begin() + begin, [](const Word& word) {
                        return isAny(word, {"starting", "beginning", "since"});
                      });
  for (const Candidate& first : edges(begin, introduction > 0)) {
    if (introduction == 0 && first.cost > 0) continue;
    if (isOpen && first.end == end_)
      found.push_back({end_, first.cost, {.target = openFrom(first.slot.target)}});
    if (first.end < end_ && introduction > 0 && isAny(words_[first.end], {"on", "onwards", "onward"})) {
      found.push_back({first.end + 1, first.cost, {.target = openFrom(first.slot.target)}});
    }
    const int joint = first.end >= end_ ? 0
                      : isBetween > 0   ? int(words_[first.end].is("and"))
                                        : length(first.end, until);
    if (joint == 0) continue;
    for (const Candidate& last : edges(first.end + joint, introduction > 0)) {
      const Target& one = first.slot.target;
      const Target& other = last.slot.target;
      const bool areTimes = one.kind == Target::Kind::Time && other.kind == Target::Kind::Time;
      if (areTimes && one.startMs > other.endMs) continue;  // "... over 2 seconds to half a second"
      const bool isOpening =                                // "the beginning up to “hello”"
          one == timeSlot(0, 0).target && other.kind == Target::Kind::Text && length(begin, start) > 0;
      if (introduction == 0 && one.kind != other.kind && !isOpening)
        continue;  // "the pause after “hello” to half a second"
      const Target target =
          areTimes ? Target{.kind = Target::Kind::Time, .startMs = one.startMs, .endMs = other.endMs}
                   : Target{.kind = Target::Kind::Between,
                            .ends = {one, other},
                            .leavesEnds = isBetween > 0 || isOpening,
                            .reachesEnd = isOpening};
      found.push_back({last.end, std::max(0, first.cost + last.cost - kFreeText), {.target = target}});
    }
  }
  // "10 to 20 seconds", "seconds 10 to 20"
  if (isAny(words_[begin], {"second", "seconds"})) {
    const auto first = numberAt(words_, begin + 1);
    const int joint = first ? length(begin + 1 + first->length, until) : 0;
    const auto last = joint > 0 ? numberAt(words_, begin + 1 + first->length + joint) : std::nullopt;
    if (const int next = last ? begin + 1 + first->length + joint + last->length : end_ + 1; next <= end_)
      found.push_back({next, 0, timeSlot(first->value * 1000, last->value * 1000)});
  }
  const auto number = numberAt(words_, begin);
  const int behind = number ? begin + number->length : end_;
  const int joint = behind >= end_  ? 0
                    : isBetween > 0 ? int(words_[behind].is("and"))
                                    : length(behind, until);
  const auto seconds = joint > 0 ? durationAt(words_, begin + number->length + joint) : std::nullopt;
  if (!seconds || seconds->length < 2) return;
  const int next = begin + number->length + joint + seconds->length;
  const double unit = words_[next - 1].key.startsWith(u'm') ? 60e3 : 1000;
  if (next <= end_) found.push_back({next, 0, timeSlot(number->value * unit, seconds->value)});
}
