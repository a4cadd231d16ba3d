#include "backend/assistant/language/understanding.h"

#include <algorithm>

#include "backend/assistant/language/known_requests.h"
#include "backend/assistant/tool_names.h"

namespace {

constexpr int kClauseCost = 4;
constexpr int kReason = 2, kBackground = 15;  ///< and one for each word
constexpr int kLongestBackground = 15;        ///< in words
constexpr int kMostCuts = 24;
constexpr int kLongestClause = 60;  ///< in words
constexpr qsizetype kExamples = 3;

/// One clause of a request as it was understood.
struct Part {
  int begin = 0;
  int end = 0;
  Reading reading;
  bool isBackground = false;
  const KnownRequest* known = nullptr;
  const KnownRequest* other = nullptr;  ///< Another edit that the same words ask for as well.
};

/// Where one clause may end and the next one begin.
struct Cut {
  int end;
  int next;
};

class Understander {
 public:
  Understander(const QString& request, const KnownRecording& recording)
      : request_(request), grammar_(request, recording) {}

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
  std::optional<std::pair<int, Part>> read(int begin, int end, const Subject& subject) {
    const bool isQuestion = this->isQuestion(begin, end);
    static const int courtesy = Lexicon::instance().meaning("courtesy"),
                     closing = Lexicon::instance().meaning("closing");
    const auto isBreak = [&](int at) { return grammar_.words()[at].kind == Word::Kind::Break; };
    // "Turn Bob up, no, Ann": what was asked for before isn't meant any more.
    static const int correction = Lexicon::instance().meaning("correction");
    if (subject.verb >= 0 && correctsAt(begin, grammar_.length(begin, correction))) return std::nullopt;
    const auto whole = std::pair(begin, end);
    static const int blocking = Lexicon::instance().meaning("blocking");
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      const int length = isBreak(begin) ? 1 : grammar_.length(begin, courtesy);
      isTrimmed = length > 0 && begin + length <= end && grammar_.length(begin, blocking) == 0;
      if (isTrimmed) begin += length;
    }
    for (bool isTrimmed = true; isTrimmed && begin < end;) {
      isTrimmed = false;
      for (int length = std::min(3, end - begin); length > 0 && !isTrimmed; --length) {
        isTrimmed = (length == 1 && isBreak(end - 1)) || grammar_.length(end - length, closing) == length;
        if (isTrimmed) end -= length;
      }
    }
    // "First remove the ums", but not "first minute".
    static const int noun = Lexicon::instance().meaning("ordered");
    if (begin + 1 < end && (grammar_.words()[begin].is("first") || grammar_.words()[begin].is("firstly")) &&
        grammar_.length(begin + 1, noun) == 0 && !numberAt(grammar_.words(), begin + 1) &&
        grammar_.words()[begin + 1].kind == Word::Kind::Plain)
      ++begin;
    if (begin == end) {
      // "again" alone means something, "please" doesn't.
      if (whole.first == whole.second || whole.second - whole.first > 3)
        return std::pair(0, Part{begin, end, {}});
      const auto meant = readExactly(whole.first, whole.second, subject, isQuestion);
      return meant ? meant : std::pair(0, Part{begin, end, {}});
    }
    auto meant = readWithReason(begin, end, subject, isQuestion);
    // "Make Bob louder and Ann 2 dB quieter": behind a request, somebody else's name begins another.
    const bool isNext = subject.verb >= 0 && grammar_.namesSpeaker(whole.first);
    if (!meant && !isQuestion && !isNext && !grammar_.isBlocked(whole.first, whole.second, {}))
      meant = background(whole.first, whole.second);
    return meant;
  }

  /// Not "no music".
  bool correctsAt(int at, int length) const {
    const Words& words = grammar_.words();
    return length > 0 && (!words[at].is("no") || length > 1 || at + 1 == words.size() ||
                          words[at + 1].kind == Word::Kind::Break);
  }

  /// A request, perhaps with its reason: "... because nobody needs them", "... to make it shorter".
  std::optional<std::pair<int, Part>> readWithReason(int begin, int end, const Subject& subject,
                                                     bool isQuestion) {
    auto best = readExactly(begin, end, subject, isQuestion);
    static const int reason = Lexicon::instance().meaning("reason"),
                     limit = Lexicon::instance().meaning("limit");
    for (int at = begin + 1; at < end; ++at) {
      if (grammar_.length(at, reason) == 0) continue;
      auto shorter = readExactly(begin, at, subject, isQuestion);
      if (!shorter) break;
      shorter->first += kReason + end - at;
      if (!best || shorter->first < best->first) best = std::move(shorter);
      break;
    }
    // "Make it snappier by shortening the pauses."
    static const int improving = Lexicon::instance().meaning("improving");
    for (int at = begin + 1; !best && grammar_.length(begin, improving) > 0 && at + 2 < end; ++at) {
      if (grammar_.length(at, limit) > 0 || grammar_.namesPlace(at)) break;
      if (!grammar_.words()[at].is("by") || !grammar_.words()[at + 1].key.endsWith(u"ing")) continue;
      best = readExactly(at + 1, end, subject, isQuestion);
      if (best) best->first += kReason + at - begin;
      break;
    }
    return best;
  }

  /// Whether the clause wants to know something. "Can you ...?" is a request.
  bool isQuestion(int begin, int end) const {
    static const int opening = Lexicon::instance().meaning("opening"),
                     asking = Lexicon::instance().meaning("asking"),
                     requesting = Lexicon::instance().meaning("requesting");
    while (begin < end) {
      const int length =
          grammar_.words()[begin].kind == Word::Kind::Break ? 1 : grammar_.length(begin, opening);
      if (length == 0) break;
      begin += length;
    }
    if (begin >= end) return false;
    const bool asksSomebody = grammar_.words()[begin].is("can") || grammar_.words()[begin].is("could");
    if (asksSomebody && begin + 1 < end && grammar_.namesSpeaker(begin + 1))
      return false;  // "Could Bob be louder?"
    const int request = grammar_.length(begin, requesting);
    if (grammar_.length(begin, asking) > request) return true;
    if (request > 0) return isQuestion(begin + request, end) && grammar_.length(begin + request, asking) > 0;
    return end < grammar_.words().size() && grammar_.words()[end].text == u"?";
  }

  /// "Kids will listen to this", before a request: nothing that restricts it or asks for something else.
  std::optional<std::pair<int, Part>> background(int begin, int end) const {
    static const int telling = Lexicon::instance().meaning("telling"),
                     limit = Lexicon::instance().meaning("limit"),
                     binding = Lexicon::instance().meaning("binding"),
                     joint = Lexicon::instance().meaning("joint");
    static const int courtesy = Lexicon::instance().meaning("courtesy");
    if (end - begin < 2 || end - begin > kLongestBackground || grammar_.length(begin, courtesy) > 0 ||
        (grammar_.length(begin, telling) == 0 && !grammar_.namesSpeaker(begin)))
      return std::nullopt;
    for (int at = begin; at < end; ++at)
      if (grammar_.length(at, limit) > 0 || grammar_.length(at, binding) > 0 ||
          grammar_.length(at, joint) > 0 || grammar_.words()[at].kind != Word::Kind::Plain)
        return std::nullopt;
    Reading reading = {.isRemark = true};
    // "The p in patience pops" isn't about every p.
    const auto isWhere = [&](int at) {
      const Word& word = grammar_.words()[at];
      return std::ranges::any_of(
          std::initializer_list<const char*>{"in", "at", "before", "after", "when", "where", "during",
                                             "between", "on", "this", "that", "here", "first", "last"},
          [&](const char* key) { return word.is(key); });
    };
    bool isGeneral = true;
    for (int at = begin; at < end; ++at) isGeneral &= !isWhere(at);
    if (isGeneral) reading.subject = grammar_.subjectIn(begin, end);
    return std::pair(kBackground + end - begin, Part{begin, end, std::move(reading), true});
  }

  static bool isOtherEdit(const Reading& one, const Reading& other) {
    const auto isOfPlayer = [](const Reading& reading) {
      return std::string_view(reading.steps[0].tool) == "go_to_words";
    };
    return !one.steps.isEmpty() && !other.steps.isEmpty() && !one.isRemark && !other.isRemark &&
           changesSomething(one) && changesSomething(other) && !isOfPlayer(one) && !isOfPlayer(other) &&
           std::string_view(one.steps[0].tool) != other.steps[0].tool;
  }

  static bool changesSomething(const Reading& reading) {
    return reading.question || std::ranges::any_of(reading.steps, [](const Step& step) {
             return !isReadOnlyTool(QString::fromLatin1(step.tool)) &&
                    std::string_view(step.tool) != "detect_breaths";
           });
  }

  std::optional<std::pair<int, Part>> readExactly(int begin, int end, const Subject& subject,
                                                  bool isQuestion) {
    if (end - begin > kLongestClause) return std::nullopt;
    const std::vector<KnownRequest>& requests = knownRequests();  // A clause must know all patterns.
    Clause clause(grammar_, begin, end, subject);
    static const int telling = Lexicon::instance().meaning("telling");
    const bool isTelling = grammar_.length(begin, telling) > 0;
    std::optional<std::pair<int, Part>> best;
    for (const KnownRequest& known : requests) {
      for (const Pattern& pattern : known.patterns) {
        const auto match = clause.match(pattern);
        if (!match || (best && best->first < match->cost + kClauseCost) || isGuess(*match)) continue;
        if (grammar_.isBlocked(begin, end, match->texts)) continue;
        Reading reading = known.read(*match);
        if (!reading.fits || isAddress(begin, end, subject, *match, reading)) continue;
        // "We say um too often" wants to know nothing.
        if (isTelling && !isQuestion && !changesSomething(reading) && !reading.isRemark &&
            reading.refusal.isEmpty())
          continue;
        if (isQuestion && changesSomething(reading)) {
          questioned_ = &known;
          continue;
        }
        if (best && best->first == match->cost + kClauseCost) {
          if (best->second.known != &known && isOtherEdit(best->second.reading, reading))
            best->second.other = &known;
          continue;
        }
        reading.subject.verb = match->verb;
        if (reading.subject.meaning < 0) reading.subject.meaning = grammar_.subjectIn(begin, end).meaning;
        best = {match->cost + kClauseCost, Part{begin, end, std::move(reading), false, &known}};
      }
    }
    return best;
  }

  /// "Cut it out, Bob" is said to him. In "remove Ann, Bob" both are meant.
  bool isAddress(int begin, int end, const Subject& subject, const Match& match,
                 const Reading& reading) const {
    if (reading.steps.isEmpty() || std::string_view(reading.steps[0].tool) != "delete_speaker") return false;
    if (!match.hasOwnVerb && subject.speaker.isEmpty()) return true;
    for (int at = begin + 1; at < end; ++at)
      if (grammar_.words()[at - 1].kind == Word::Kind::Break && grammar_.namesSpeaker(at)) return true;
    return false;
  }

  /// Any words at all could be the object of a verb that stands in another clause.
  static bool isGuess(const Match& match) {
    return !match.hasOwnVerb && std::ranges::any_of(match.slots, [](const auto& slot) {
      const Target& target = slot.second.target;
      return target.kind == Target::Kind::Text && !target.isQuoted && !target.text.isEmpty();
    });
  }

  Understanding combine(const std::vector<Part>& parts) const {
    const bool isMoreThanRemarks =
        std::ranges::any_of(parts, [](const Part& part) { return !part.reading.isRemark; });
    const bool isClear =
        std::ranges::any_of(parts, [](const Part& part) { return !part.reading.steps.isEmpty(); });
    Plan plan;
    for (const Part& part : parts) {
      const Reading& reading = part.reading;
      if (reading.isRemark && (isMoreThanRemarks || (isClear && reading.question))) continue;
      if (part.other != nullptr)
        return choice({part.known, part.other}, "That can mean two things. Which one?");
      if (!reading.refusal.isEmpty()) return Refusal{reading.refusal, {}};
      if (reading.question) return embedded(*reading.question, part);
      for (const Step& step : reading.steps)
        if (!repeats(plan.steps, step)) plan.steps << step;
    }
    if (plan.steps.isEmpty() &&
        std::ranges::all_of(parts, [](const Part& part) { return part.isBackground; }))
      return notUnderstood();
    if (plan.steps.isEmpty())
      return Refusal{QStringLiteral("I changed nothing. Tell me what I can do for you."), {}};
    return plan;
  }

  /// Known requests to choose from, as they stand.
  static Question choice(const std::vector<const KnownRequest*>& requests, const char* prompt) {
    Question question = {QString::fromLatin1(prompt), {}, {}, true};
    for (const KnownRequest* const known : requests)
      question.options.append({QString::fromLatin1(known->example), QString::fromLatin1(known->example)});
    return question;
  }

  /// "Nobody needs this, cut it" is one cut. "Undo, undo" is two steps.
  static bool repeats(const QList<Step>& steps, const Step& step) {
    const std::string_view tool = step.tool;
    return tool != "undo" && tool != "redo" && step.level == Level::None &&
           std::ranges::any_of(steps, [&](const Step& other) {
             return tool == other.tool && step.arguments == other.arguments &&
                    step.speaker == other.speaker && step.composition == other.composition &&
                    step.places == other.places;
           });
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
    if (questioned_ != nullptr)
      return Refusal{QStringLiteral("That is a question, so I changed nothing. If you want it done, tell me: "
                                    "“%1”.")
                         .arg(QString::fromLatin1(questioned_->example)),
                     {}};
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
      std::vector<const KnownRequest*> complete;
      for (const Near& one : near)
        if (one.isComplete && std::ssize(complete) < kExamples) complete.push_back(one.known);
      return choice(complete, complete.size() == 1
                                  ? "I didn't understand all of that. Did you mean this?"
                                  : "I didn't understand all of that. Did you mean one of these?");
    }
    Refusal refusal;
    for (const Near& one : near)
      if (refusal.examples.size() < kExamples) refusal.examples << QString::fromLatin1(one.known->example);
    return refusal;
  }

  const QString& request_;
  const Grammar grammar_;
  const KnownRequest* questioned_ = nullptr;  ///< An edit that a question was about.
};

}  // namespace

Understanding understand(const QString& request, const KnownRecording& recording) {
  if (request.size() > kLongestRequest)
    return Refusal{
        QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest), {}};
  return Understander(request, recording).run();
}

bool isSelfContained(const QString& request) {
  if (request.size() > kLongestRequest) return true;
  const Grammar grammar(request, {});
  return grammar.isKnown();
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
