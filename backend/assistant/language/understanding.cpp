#include "backend/assistant/language/understanding.h"

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/near_requests.h"
#include "backend/assistant/language/requests.h"
#include "backend/assistant/language/spelling.h"

namespace {

struct Table {
  std::vector<RequestRule> rules;
  std::vector<Pattern> patterns;
};

const Table& table() {
  static const Table table = [] {
    Table table;
    for (const auto family :
         {cuttingRequests, soundRequests, textRequests, editorRequests, questions, followUps, remarks})
      std::ranges::move(family(), std::back_inserter(table.rules));
    for (const RequestRule& rule : table.rules) table.patterns.push_back(Pattern::of(rule.pattern));
    return table;
  }();
  return table;
}

/// Puts in who was meant by "him". Whom nobody was spoken of is asked for.
void nameSpeaker(Target& target, const QString& speaker) {
  if (target.speaker == kHim && !(speaker.isEmpty() && target.text.isEmpty())) target.speaker = speaker;
  for (Target& part : target.ends) nameSpeaker(part, speaker);
  for (Target& part : target.near) nameSpeaker(part, speaker);
}
void nameSpeaker(Step& step, const QString& speaker) {
  if (step.speaker == kHim) step.speaker = speaker;
  for (Step::Place& place : step.places) nameSpeaker(place.target, speaker);
}

/// What changes one may change the other.
bool mayTouch(const Thing& changed, const Thing& kept) {
  const bool isLevel = changed.kind == Thing::Kind::Level || changed.kind == Thing::Kind::Speakers;
  const bool areAll = changed.kind == Thing::Kind::Speakers || changed.level == Level::Master;
  if (changed == Thing() || (areAll && kept.level == Level::Speaker)) return true;
  if (kept.kind == Thing::Kind::Part || changed.kind == Thing::Kind::Part)
    return !isLevel && kept.kind != Thing::Kind::Level;
  const auto isPause = [](const Thing& thing) {
    return thing.kind == Thing::Kind::Pauses || thing.kind == Thing::Kind::Pause ||
           thing.kind == Thing::Kind::Edges;
  };
  if (isPause(changed) && isPause(kept)) return true;
  return changed.kind == kept.kind && changed.level == kept.level &&
         (changed.speaker.isEmpty() || kept.speaker.isEmpty() || changed.speaker == kept.speaker);
}

/// "Turn Bob up and turn Bob down"
bool contradict(const QList<Step>& steps) {
  for (const Step& one : steps)
    for (const Step& other : steps)
      if (one.level != Level::None && one.level == other.level && one.change * other.change < 0 &&
          (one.speaker == other.speaker || !one.speaker))
        return true;
  // "Mute Bob and make him louder", "replace a with b and b with a"
  for (qsizetype i = 1; i < steps.size(); ++i)
    for (qsizetype j = 0; j < i; ++j) {
      const Step &one = steps[j], &other = steps[i];
      const bool isLevel = one.is(other.tool) && one.speaker == other.speaker && one.is("set_speaker_gain");
      const Json changed = one.arguments.value("replacement_text", Json());
      if ((isLevel && one.level != other.level) ||
          (changed.is_string() && changed == other.arguments.value("target_text", Json())))
        return true;
    }
  return false;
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
    for (const int begin : {0, pastSeparators(0)})  // "And the next one"
      for (const Sequence& sequence : from(begin)) {
        if (auto reading = meaningOf(sequence)) return reading;
        if (isContradictory_) return std::nullopt;
      }
    return std::nullopt;
  }

 private:
  struct Clause {
    const RequestRule* rule;  ///< null for a remark
    Fit fit;
    bool isAsked;  ///< There is a question mark behind it.
  };
  struct Sequence {
    int cost = 0;
    int ownCost = 0;  ///< of the first clause alone
    int order = 0;    ///< Of those that cost the same, the first row holds.
    std::shared_ptr<const Clause> clause = {};
    std::shared_ptr<const Sequence> rest = {};
  };
  using Sequences = std::vector<Sequence>;

  const Sequences& from(int at) {
    if (const auto known = sequences_.find(at); known != sequences_.end()) return known->second;
    constexpr size_t kKept = 6;
    constexpr int kClause = 2, kUnseparated = 3, kRemark = 5, kSure = 0, kPurpose = 2;
    Sequences sequences;
    const auto add = [&](auto& add, int end, int cost, const RequestRule* rule, const Fit& fit,
                         bool mayHavePurpose) -> void {
      if (const int behind = pastPurpose(end); behind > end && mayHavePurpose)
        add(add, behind, cost + kPurpose, rule, fit, false);
      end = reader_.pastCourtesies(end);
      const int next = pastSeparators(end);
      const bool isAsked = end < reader_.size() && reader_.words()[end].text == u"?";
      const auto clause = std::make_shared<const Clause>(Clause{rule, fit, isAsked});
      if (next >= reader_.size()) sequences.push_back({cost + kClause, cost, 0, clause});
      if (next >= reader_.size() || next <= at) return;
      // Where nothing separates them, both must be made of known words alone.
      const bool isSeparate = next > end;
      if (!isSeparate && cost > kSure) return;
      for (const Sequence& rest : from(next))
        if (isSeparate || rest.ownCost <= kSure)
          sequences.push_back({cost + kClause + rest.cost + (isSeparate ? 0 : kUnseparated), cost, 0, clause,
                               std::make_shared<const Sequence>(rest)});
    };
    const Table& known = table();
    for (const size_t row : rows_)
      for (const Reader::Found& found : reader_.match(known.patterns[row], at))
        if (found.end > at)
          add(add, found.end, found.cost + known.rules[row].cost, &known.rules[row], found.fit, true);
    const bool isBegun = at == 0 || reader_.words()[at - 1].kind == Word::Kind::Break;
    if (const int end = isBegun && !reader_.means(at, "joining") ? reader_.endOfRemark(at) : at; end > at + 1)
      add(add, end, kRemark + end - at, nullptr, {}, false);
    for (size_t i = 0; i < sequences.size(); ++i) sequences[i].order = int(i);
    std::ranges::sort(sequences, {}, [](const Sequence& one) { return std::pair(one.cost, one.order); });
    if (sequences.size() > kKept) sequences.resize(kKept);
    return sequences_[at] = std::move(sequences);
  }

  /// "... for a jingle", "... because it's late"
  int pastPurpose(int at) const {
    static const QStringList reasons = {"because", "since", "as"},
                             whose = {"a", "an", "my", "our", "me", "us"};
    const Words& words = reader_.words();
    const bool isReason = at < reader_.size() && reasons.contains(words[at].key);
    const bool isPurpose = at + 1 < reader_.size() && words[at].is("for") &&
                           (whose.contains(words[at + 1].key) || words[at + 1].initial().isUpper());
    return isReason || isPurpose ? reader_.endOfRemark(at + 1) : at;
  }

  /// Past punctuation and "and", "then"
  int pastSeparators(int at) const {
    static const QStringList joining = {"and", "then", "also", "plus", "but", "so", "afterwards", "next"};
    while (at < reader_.size()) {
      const Word& word = reader_.words()[at];
      const int next = reader_.pastCourtesies(at);
      if (word.kind != Word::Kind::Break && !joining.contains(word.key) && next == at) break;
      at = std::max(at + 1, next);
    }
    return at;
  }

  Read meaningOf(const Sequence& sequence) {
    Reading all;
    Context context = {.recording = recording_,
                       .it = recording_.last.plan.about,
                       .speaker = recording_.last.speaker,
                       .steps = recording_.last.plan.steps};
    bool wasComplaint = false, wasTopic = false, wasDecision = false;
    QList<Thing> kept, changed;
    for (const Sequence* now = &sequence; now != nullptr; now = now->rest.get()) {
      const Clause& clause = *now->clause;
      if (clause.rule == nullptr && wasDecision) return std::nullopt;  // "Yes, he mentions the scale"
      if (clause.rule == nullptr) continue;
      context.hasMeantIt = false;
      context.isBegun = now != &sequence;
      Read one = clause.rule->read(clause.fit, context);
#ifdef SHOW_RULES
      if (qEnvironmentVariableIsSet("SHOW"))
        fprintf(stderr, "  [%d] %s -> %s\n", sequence.cost, clause.rule->pattern.substr(0, 90).c_str(),
                one ? one->steps.isEmpty() ? "-" : one->steps[0].tool : "none");
#endif
      if (!one || (one->isComplaint && clause.isAsked) ||
          (wasTopic && !context.hasMeantIt &&
           (one->about.kind != context.it.kind || one->about.kind == Thing::Kind::Part)) ||
          (wasTopic && one->isTopic))
        return std::nullopt;
      for (Step& step : one->steps) nameSpeaker(step, context.speaker);
      if (one->kept) kept << *one->kept;
      if (!one->steps.isEmpty()) changed << one->about;
      wasTopic = one->isTopic;
      wasDecision = one->isComplaint && !one->steps.isEmpty() &&
                    QLatin1StringView(one->steps[0].tool).endsWith(QLatin1StringView("_pending"));
      const bool isAlone = !now->rest && all.steps.isEmpty() && all.takenBack == 0;
      if (one->question || !one->refusal.isEmpty()) return isAlone ? one : std::nullopt;
      if (wasComplaint && one->takenBack > 0) all.steps.removeLast();  // "No, put it back"
      if (one->takenBack > 0 && !all.steps.isEmpty())
        return std::nullopt;  // It would take back what comes first.
      // "Bob is too loud, turn him down by 2 dB"
      if (wasComplaint && !one->steps.isEmpty() && !all.steps.isEmpty() &&
          all.steps.last().is(one->steps[0].tool) && all.steps.last().speaker == one->steps[0].speaker)
        all.steps.removeLast();
      // "No dead air! Kill every silence over 2 seconds"
      const bool isCloser = !all.steps.isEmpty() && one->steps.size() == 1 &&
                            all.steps.last().is(one->steps[0].tool) &&
                            (one->steps[0].is("delete_silences") || one->steps[0].is("shorten_pauses"));
      if (isCloser) all.steps.removeLast();
      if (all.steps.isEmpty() || one->steps.size() != 1 || all.steps.last() != one->steps[0])
        all.steps << one->steps;
      all.takenBack += one->takenBack;
      wasComplaint = one->isComplaint;
      if (one->about != Thing()) {
        all.about = context.it = one->about;
        context.isOfRequest = true;
      }
      if (!one->steps.isEmpty()) context.steps = one->steps;
      context.isFirst &= one->steps.isEmpty();
      if (!one->about.speaker.isEmpty() && one->about.speaker != kHim) context.speaker = one->about.speaker;
    }
    // Who was renamed is called so from the next request on.
    for (const Step& step : std::as_const(all.steps))
      if (step.is("rename_speaker") && all.about.speaker == step.speaker)
        all.about.speaker = step.arguments.value("new_speaker", QString());
    const bool isKept = std::ranges::any_of(kept, [&](const Thing& thing) {
      return std::ranges::any_of(changed, [&](const Thing& other) { return mayTouch(other, thing); });
    });
    isContradictory_ = isKept || contradict(all.steps);
    return isContradictory_ || wasTopic || (all.steps.isEmpty() && all.takenBack == 0) ? std::nullopt
                                                                                       : Read(all);
  }

  Reader& reader_;
  const KnownRecording& recording_;
  std::vector<size_t> rows_;  ///< of the table, which may stand in this request
  std::map<int, Sequences> sequences_;
  bool isContradictory_ = false;  ///< It was understood, and can't be done.
};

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
    return Plan{reading->steps, reading->about, reading->takenBack};
  }
  if (!isEnglish(reader.words())) return Refusal{QStringLiteral("Sorry, I only understand English.")};
  return nearRequests(reader, recording);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }
