#include "backend/assistant/language/understanding.h"

#include <algorithm>

#include "backend/assistant/language/known_requests.h"

namespace {

constexpr int kClauseCost = 4;
constexpr int kMostCuts = 24;
constexpr int kLongestClause = 60;  ///< in words
constexpr qsizetype kExamples = 3;

/// One clause of a request as it was understood.
struct Part {
  int begin = 0;
  int end = 0;
  Reading reading;
};

/// Where one clause may end and the next one begin.
struct Cut {
  int end;
  int next;
};

class Understander {
 public:
  explicit Understander(const QString& request) : request_(request), grammar_(request) {}

  Understanding run() {
    if (grammar_.words().isEmpty()) return Refusal{};
    std::vector<Cut> cuts = this->cuts();
    if (cuts.size() > kMostCuts)
      return Refusal{QStringLiteral("That is too much at once. Ask me for one thing after the other."), {}};
    const int size = int(grammar_.words().size());
    cuts.push_back({size, size + 1});

    // The best way to read the words up to each cut.
    struct State {
      int cost = -1;
      std::vector<Part> parts;
      Subject subject;
    };
    std::map<int, State> states = {{0, {.cost = 0}}};
    for (auto state = states.begin(); state != states.end(); ++state) {
      for (const Cut& cut : cuts) {
        if (cut.end < state->first) continue;
        const auto part = read(state->first, cut.end, state->second.subject);
        if (!part) continue;
        State& next = states[cut.next];
        const int cost = state->second.cost + part->first;
        if (next.cost >= 0 && next.cost <= cost) continue;
        next = {cost, state->second.parts, state->second.subject};
        if (part->second.end == part->second.begin) continue;
        next.parts.push_back(part->second);
        const Subject& subject = part->second.reading.subject;
        if (subject.meaning >= 0 || !subject.speaker.isEmpty() || subject.target) next.subject = subject;
        next.subject.verb = subject.verb;
      }
    }
    const auto whole = states.find(size + 1);
    return whole == states.end() ? notUnderstood() : combine(whole->second.parts);
  }

 private:
  std::vector<Cut> cuts() const {
    static const int joint = Lexicon::instance().meaning("joint");
    std::vector<Cut> cuts;
    for (int at = 0; at < grammar_.words().size(); ++at) {
      if (grammar_.words()[at].kind == Word::Kind::Break) {
        cuts.push_back({at, at + 1});
      } else if (const int length = grammar_.length(at, joint)) {
        cuts.push_back({at, at + length});
      }
    }
    return cuts;
  }

  /// Its cost, and what it means. Nothing but courtesies means nothing.
  std::optional<std::pair<int, Part>> read(int begin, int end, const Subject& subject) const {
    static const int courtesy = Lexicon::instance().meaning("courtesy"),
                     closing = Lexicon::instance().meaning("closing");
    const auto isBreak = [&](int at) { return grammar_.words()[at].kind == Word::Kind::Break; };
    const auto whole = std::pair(begin, end);
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      const int length = isBreak(begin) ? 1 : grammar_.length(begin, courtesy);
      isTrimmed = length > 0 && begin + length <= end;
      if (isTrimmed) begin += length;
    }
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      isTrimmed = false;
      for (int length = std::min(3, end - begin); length > 0 && !isTrimmed; --length) {
        isTrimmed = (length == 1 && isBreak(end - 1)) || grammar_.length(end - length, closing) == length;
        if (isTrimmed) end -= length;
      }
    }
    if (begin == end) {
      // "again" alone means something, "please" doesn't.
      if (whole.first == whole.second || whole.second - whole.first > 3)
        return std::pair(0, Part{begin, end, {}});
      const auto meant = readExactly(whole.first, whole.second, subject);
      return meant ? meant : std::pair(0, Part{begin, end, {}});
    }
    return readExactly(begin, end, subject);
  }

  std::optional<std::pair<int, Part>> readExactly(int begin, int end, const Subject& subject) const {
    if (end - begin > kLongestClause) return std::nullopt;
    const std::vector<KnownRequest>& requests = knownRequests();  // A clause must know all patterns.
    Clause clause(grammar_, begin, end, subject);
    std::optional<std::pair<int, Part>> best;
    for (const KnownRequest& known : requests) {
      for (const Pattern& pattern : known.patterns) {
        const auto match = clause.match(pattern);
        if (!match || (best && best->first <= match->cost + kClauseCost) || isGuess(*match)) continue;
        Reading reading = known.read(*match);
        if (!reading.fits) continue;
        reading.subject.verb = match->verb;
        best = {match->cost + kClauseCost, Part{begin, end, std::move(reading)}};
      }
    }
    return best;
  }

  /// Any words at all could be the object of a verb that stands in another clause.
  static bool isGuess(const Match& match) {
    return !match.hasOwnVerb && std::ranges::any_of(match.slots, [](const auto& slot) {
      const Target& target = slot.second.target;
      return target.kind == Target::Kind::Text && !target.isQuoted;
    });
  }

  Understanding combine(const std::vector<Part>& parts) const {
    const bool isMoreThanRemarks =
        std::ranges::any_of(parts, [](const Part& part) { return !part.reading.isRemark; });
    Plan plan;
    for (const Part& part : parts) {
      const Reading& reading = part.reading;
      if (isMoreThanRemarks && reading.isRemark) continue;
      if (!reading.refusal.isEmpty()) return Refusal{reading.refusal, {}};
      if (reading.question) return embedded(*reading.question, part);
      plan.steps += reading.steps;
    }
    if (plan.steps.isEmpty())
      return Refusal{QStringLiteral("I changed nothing. Tell me what I can do for you."), {}};
    return plan;
  }

  /// Requests for one clause become requests for all that was asked.
  Question embedded(Question question, const Part& part) const {
    const Words& words = grammar_.words();
    const qsizetype begin = words[part.begin].begin, end = words[part.end - 1].end;
    const QString clause = request_.mid(begin, end - begin);
    const auto embed = [&](QString text) {
      text.replace(QLatin1String("{}"), clause);
      return request_.left(begin) + text + request_.mid(end);
    };
    for (Question::Option& option : question.options) option.request = embed(option.request);
    if (!question.completion.isEmpty())
      question.completion = embed(question.completion.replace(QLatin1String("%1"), QString(kBlank)));
    return question;
  }

  Understanding notUnderstood() const {
    static const int limit = Lexicon::instance().meaning("limit");
    static const Subject nothing;
    const Clause clause(grammar_, 0, int(grammar_.words().size()), nothing);
    struct Near {
      const KnownRequest* known;
      double score;
      bool isComplete;
    };
    std::vector<Near> near;
    for (const KnownRequest& known : knownRequests()) {
      Near best = {&known, 0, false};
      for (const Pattern& pattern : known.patterns) {
        const auto [there, needed] = clause.nearness(pattern);
        const double score = needed > 0 ? there * there / double(needed) : 0;
        if (score > best.score) best = {&known, score, there == needed && there > 1};
      }
      near.push_back(best);
    }
    std::ranges::sort(near, {}, [](const Near& one) { return std::pair(-one.score, one.known); });
    // All that such a request needs is there, and some words more.
    if (near.front().isComplete && !clause.has(limit)) {
      Question question = {
          QStringLiteral("I didn't understand all of that. Did you mean one of these?"), {}, {}, true};
      for (const Near& one : near)
        if (one.isComplete && question.options.size() < kExamples)
          question.options.append(
              {QString::fromLatin1(one.known->example), QString::fromLatin1(one.known->example)});
      return question;
    }
    Refusal refusal;
    for (const Near& one : near)
      if (refusal.examples.size() < kExamples) refusal.examples << QString::fromLatin1(one.known->example);
    return refusal;
  }

  const QString& request_;
  const Grammar grammar_;
};

}  // namespace

Understanding understand(const QString& request) {
  if (request.size() > kLongestRequest)
    return Refusal{
        QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest), {}};
  return Understander(request).run();
}

QStringList actionCatalog() {
  return {QStringLiteral("Trim the beginning and end"),
          QStringLiteral("Remove filler words"),
          QStringLiteral("Remove bad or offensive words"),
          QStringLiteral("Smooth out speech mistakes"),
          QStringLiteral("Create a short highlight"),
          QStringLiteral("Shorten long pauses"),
          QStringLiteral("Even out the speakers"),
          QStringLiteral("Reduce breaths"),
          QStringLiteral("Enhance the voices automatically"),
          QStringLiteral("Bring it to -16 LUFS"),
          QStringLiteral("What versions do I have?")};
}
