#include "backend/assistant/language/understanding.h"

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/near_requests.h"
#include "backend/assistant/language/requests.h"
#include "backend/assistant/language/sense.h"
#include "backend/assistant/language/spelling.h"
#include "backend/speech/spoken_kinds.h"

namespace {

struct Table {
  std::vector<RequestRule> rules;
  size_t firstFollowUp = 0;
  size_t firstTopic = 0;
  std::vector<Pattern> patterns;
};

const Table& table() {
  static const Table table = [] {
    Table table;
    const auto add = [&](std::initializer_list<std::vector<RequestRule> (*)()> families) {
      const size_t first = table.rules.size();
      for (const auto family : families) std::ranges::move(family(), std::back_inserter(table.rules));
      return first;
    };
    add({cuttingRequests, soundRequests, textRequests, editorRequests, questions});
    table.firstFollowUp = add({followUps, remarks});
    table.firstTopic = add({topics});
    for (const RequestRule& rule : table.rules) table.patterns.push_back(Pattern::of(rule.pattern));
    return table;
  }();
  return table;
}

/// Splits a request where each side is one that the table knows, or a plain remark.
class Clauses {
 public:
  Clauses(Reader& reader, const KnownRecording& recording) : reader_(reader), recording_(recording) {
    for (size_t row = 0; row < table().rules.size(); ++row)
      if (reader.mayMatch(table().patterns[row], 0)) rows_.push_back(row);
  }

  /// The cheapest reading that holds together, or nothing
  Read read() {
    Sequences all = from(0);
    if (const int begin = pastSeparators(0); begin > 0)
      std::ranges::copy(from(begin), std::back_inserter(all));
    std::ranges::sort(all, {}, &Sequence::cost);  // "And export it", "and the next one"
    for (const Sequence& sequence : all) {
      if (auto reading = meaningOf(sequence)) return reading;
      if (isContradictory_) return std::nullopt;
    }
    return std::nullopt;
  }

 private:
  struct Sequence {
    int cost = 0;
    int ownCost = 0;  ///< of the first clause alone
    std::shared_ptr<const Clause> clause = {};
    std::shared_ptr<const Sequence> rest = {};
  };
  using Sequences = std::vector<Sequence>;

  const Sequences& from(int at) {
    if (const auto known = sequences_.find(at); known != sequences_.end()) return known->second;
    if (at >= reader_.size()) return sequences_[at];
    constexpr size_t kKept = 12;
    constexpr int kClause = 2, kUnseparated = 3, kRemark = 5, kAnyRemark = 15, kSure = 0, kTopic = 4;
    Sequences sequences;
    const auto keep = [&](const Sequence& one) {  // Of those that cost the same, the first row holds.
      sequences.insert(std::ranges::upper_bound(sequences, one.cost, {}, &Sequence::cost), one);
    };
    const auto add = [&](auto& add, int end, int cost, const RequestRule* rule, const Fit& fit,
                         bool mayHavePurpose) -> void {
      const bool isTopic = rule >= &table().rules[table().firstTopic] && rule <= &table().rules.back();
      if (const auto [behind, own] = pastPurpose(end); behind > end && mayHavePurpose && !isTopic)
        add(add, behind, cost + own, rule, fit, false);
      const bool isAsking = reader_.asksFrom(end);
      end = reader_.pastCourtesies(end);
      const int next = pastSeparators(end);
      const bool isAsked = end < reader_.size() && reader_.words()[end].text == u"?";
      if (reader_.words()[at].is("when") && !isAsked && next < reader_.size()) return;  // A condition
      const auto clause = std::make_shared<const Clause>(
          Clause{rule, fit, isAsked, isAny(reader_.words()[at], {"are", "is", "was", "were", "does", "did"}),
                 rule >= &table().rules[table().firstFollowUp] && rule < &table().rules[table().firstTopic]});
      if (next >= reader_.size() && !isTopic) keep({cost + kClause, cost, clause});
      if (next >= reader_.size() || next <= at) return;
      // Where nothing separates them, both must be made of known words alone.
      const bool isSeparate = next > end || (isAsking && (cost <= kSure || rule == nullptr || isTopic)) ||
                              (cost <= kSure && isTelling(next));
      if (!isSeparate && cost > (isTopic ? kTopic : kSure)) return;  // "Too many gaps make them shorter"
      for (const Sequence& rest : from(next))
        if (isSeparate || rest.ownCost <= kSure)
          keep({cost + kClause + rest.cost + (isSeparate ? 0 : kUnseparated), cost, clause,
                std::make_shared<const Sequence>(rest)});
    };
    const Table& known = table();
    for (const size_t row : rows_)
      for (const Reader::Found& found : reader_.match(known.patterns[row], at))
        // "Hmm, no" speaks of no hesitations, and "the pause" is no order.
        if (row >= known.firstFollowUp ? !kFillers.contains(plainText(reader_.textOf(at, found.end)))
                                       : !isNoun(at, found.end) && mayHold(known.rules[row], found.fit))
          add(add, found.end, found.cost + known.rules[row].cost, &known.rules[row], found.fit, true);
    int begin = at;
    while (begin > 0 && reader_.means(begin - 1, "-")) --begin;
    const bool isBegun =
        (begin == 0 || reader_.words()[begin - 1].kind == Word::Kind::Break || isTelling(at)) &&
        (reader_.words()[at].is("it") || !reader_.means(at, "joining")) &&
        !isAny(reader_.words()[at], {"before", "after"});  // That tells where.
    if (const int end = isBegun ? reader_.endOfRemark(at) : at; end > at + 1) {
      // "It should be -14 LUFS, what do we have?" only wants to know.
      const bool isAsking = isAny(reader_.words()[at], {"what", "how"}) && end < reader_.size() &&
                            reader_.words()[end].text == u"?";
      const Fit told = thingsIn(at, end);
      add(add, end, kRemark + end - at, nullptr, isAsking ? told.with(kLimits, {}) : told, false);
    }
    static const QStringList ends = {".", "?", "!", "\n"};
    const bool isSentence = begin == 0 || ends.contains(reader_.words()[begin - 1].text);
    if (const int any = reader_.endOfRemark(at, Reader::Telling::Any); isSentence && any > at + 1)
      add(add, any, kAnyRemark + any - at, nullptr, thingsIn(at, any).with(kLimits, {}), false);
    if (sequences.size() > kKept) sequences.resize(kKept);
    return sequences_[at] = std::move(sequences);
  }

  /// "The" and a single word, or "the cut": no order
  bool isNoun(int begin, int end) const {
    if (begin > 0 && reader_.words()[begin - 1].is("the")) --begin;
    return reader_.words()[begin].is("the") && (end == begin + 2 || reader_.means(begin + 1, "remove"));
  }

  /// Whether its slots fit together. What "it" is isn't known yet.
  bool mayHold(const RequestRule& rule, const Fit& fit) const {
    const Context context = {.recording = recording_};
    return rule.read(fit, context) || context.hasMeantIt;
  }

  /// What is told of: something else than before, or one of the things that requests are about, and which
  /// speaker
  Fit thingsIn(int begin, int end) const {
    if (isAny(reader_.words()[begin], {"and", "but", "so"})) ++begin;
    const auto isNaming = [&](int at) {  // "The room echoes", "Berlin is wrong", but not "it's loud"
      const Word& word = reader_.words()[at];
      return isArticle(word.key) || isAny(word, {"his", "her", "my", "our", "their"}) ||
             (at == begin && !isSmall(word.key) &&
              (reader_.means(at + 1, "is") || reader_.means(at + 1, "say")));
    };
    const bool isOther = isNaming(begin) || (begin > 0 && isNaming(begin - 1));
    if (!reader_.tellsOfThings(begin, end)) return isOther ? Fit().with(QStringLiteral("other"), {}) : Fit();
    const QStringList speakers = reader_.speakersIn(begin, end);
    return Fit().with(QStringLiteral("who"), {.text = speakers.size() == 1 ? speakers[0] : QString()});
  }

  /// "... for a jingle", "... so that I can try it", "... before I go on", and what they cost: "for" may
  /// belong to what stands before it.
  std::pair<int, int> pastPurpose(int from) const {
    constexpr int kSurely = 1, kMaybe = 6;
    static const QStringList sure = {"because", "since", "so"}, maybe = {"as", "for"};
    for (int last = reader_.pastCourtesies(from), at = from; at <= last && at < reader_.size(); ++at) {
      const Word& word = reader_.words()[at];
      const bool isBefore =
          word.is("before") && at + 1 < reader_.size() && isAny(reader_.words()[at + 1], {"i", "we"});
      const bool isMaybe = at == from && maybe.contains(word.key);
      if (!isBefore && !isMaybe && !sure.contains(word.key)) continue;
      if (reader_.means(at + 1, "fast")) break;  // "Twice as fast"
      int end = reader_.endOfRemark(at + 1);
      if (end <= at + 1 && !isMaybe) end = reader_.endOfRemark(at + 1, Reader::Telling::Statement);
      if (end <= at + 1) break;
      return {end, (end - at) * (isMaybe ? kMaybe : kSurely)};
    }
    return {from, 0};
  }

  /// In a hurry nobody writes a comma: "turn it up i can't hear them". But "the pauses i like" are some of
  /// them.
  bool isTelling(int at) const {
    return at > 0 && isAny(reader_.words()[at], {"i", "i'm", "we", "we're", "my"}) &&
           isAny(reader_.words()[at - 1],
                 {"up", "down", "out", "off", "away", "it", "him", "her", "them", "louder", "quieter",
                  "faster", "slower", "speed", "now", "please", "bit"});
  }

  /// Past punctuation and "and", "then"
  int pastSeparators(int at) const {
    static const QStringList joining = {"and", "then", "also", "plus", "but", "so", "afterwards", "next"};
    while (at < reader_.size()) {
      const Word& word = reader_.words()[at];
      const int next = reader_.pastCourtesies(at);
      const bool isPurpose = word.is("so") && at + 1 < reader_.size() && reader_.means(at + 1, "somebody");
      if (isPurpose) break;  // "So people hear Ann"
      if (word.kind != Word::Kind::Break && !joining.contains(word.key) && next == at) break;
      at = std::max(at + 1, next);
    }
    return at;
  }

  Read meaningOf(const Sequence& sequence) {
    Sense sense(recording_);
    for (const Sequence* now = &sequence; now != nullptr; now = now->rest.get())
      if (!sense.take(*now->clause, !now->rest)) return std::nullopt;
    const Read all = sense.all();
    isContradictory_ = sense.isContradictory();
    return all;
  }

  Reader& reader_;
  const KnownRecording& recording_;
  std::vector<size_t> rows_;  ///< of the table, which may stand in this request
  std::map<int, Sequences> sequences_;
  bool isContradictory_ = false;  ///< It was understood, and can't be done.
};

/// Nobody knows where a long text ends that has no quotation marks.
bool isGuess(const Target& part, int words) {
  return (!part.isQuoted && !part.text.isEmpty() && part.text.count(u' ') + 1 > words) ||
         std::ranges::any_of(part.near + part.ends, [=](const Target& one) { return isGuess(one, words); });
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

Understanding understand(const QString& request, const KnownRecording& recording) {
  if (request.size() > kLongestRequest) return tooLong();
  Reader reader(request, recording);
  if (reader.size() > 0 && isArticle(reader.words().last().key)) return Refusal{};  // "Delete the"
  if (const Read reading = Clauses(reader, recording).read()) {
    if (reading->question) return *reading->question;
    if (!reading->refusal.isEmpty()) return Refusal{reading->refusal};
    return Plan{reading->steps, reading->about, reading->clause, reading->takenBack};
  }
  if (!isEnglish(reader.words())) return Refusal{QStringLiteral("Sorry, I only understand English.")};
  return nearRequests(reader, recording);
}

Understanding understandOtherwise(const QString& request, const KnownRecording& recording) {
  Reader reader(request, recording);
  return nearRequests(reader, recording, false);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

bool isSure(const Understanding& understanding, int words) {
  const auto* const plan = std::get_if<Plan>(&understanding);
  return plan && std::ranges::none_of(plan->steps, [&](const Step& step) {
           return std::ranges::any_of(step.places,
                                      [&](const Step::Place& place) { return isGuess(place.target, words); });
         });
}
