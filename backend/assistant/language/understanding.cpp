#include "backend/assistant/language/understanding.h"

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/near_requests.h"
#include "backend/assistant/language/requests.h"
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
  if (!changed.words.isEmpty() && kept.part && kept.part->isQuoted)
    return changed.words.contains(plainText(kept.part->text));
  if (kept.side * changed.side < 0 ||
      (kept.words.size() * changed.words.size() > 0 &&
       std::ranges::none_of(kept.words, [&](const QString& word) { return changed.words.contains(word); })))
    return false;  // The start and the end, the ums and the uhs
  if (changed.kind == Thing::Kind::Part && kept.level == Level::Music) return true;  // It may lie there.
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

/// "The last sentence", "the first 4 seconds": of what was spoken of, or of the recording?
bool isRelative(const Step& step) {
  return std::ranges::any_of(step.places, [](const Step::Place& place) {
    const Target& part = place.target;
    const bool isEdge = part.kind == Target::Kind::Time && part.startMs <= 0 &&
                        (part.startMs < 0 || part.endMs < Target::kToTheEnd);
    const bool isWhole = part.near.isEmpty() || part.near[0] == Target{.kind = Target::Kind::Everything};
    return isWhole && part.text.isEmpty() && part.speaker.isEmpty() && (isEdge || part.occurrence != 0);
  });
}

const QString kLimits = QStringLiteral("limits");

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
      const QLatin1StringView tool(one.tool);
      const bool isLevel =
          one.is(other.tool) && one.speaker == other.speaker &&
          (tool.endsWith(QLatin1StringView("_gain")) || tool.endsWith(QLatin1StringView("_level")));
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
      const auto clause = std::make_shared<const Clause>(Clause{
          rule, fit, isAsked, isAny(reader_.words()[at], {"are", "is", "was", "were", "does", "did"})});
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
             (at == begin && !isSmall(word.key) && reader_.means(at + 1, "is"));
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
    Reading all;
    Context context = {.recording = recording_,
                       .it = recording_.last.plan.about,
                       .speaker = recording_.last.speaker,
                       .last = recording_.last.plan.clause,
                       .steps = recording_.last.plan.steps};
    Reading before;
    QList<Thing> kept, changed;
    bool isItOpen = false;    ///< Something was told of, and nobody knows whether "it" is that.
    bool isDenied = false;    ///< "No", said of edits that wait
    bool isFollowUp = false;  ///< The clause before only makes sense behind another request.
    bool isNod = false;       ///< "Good. Now ...": that decides about no edits.
    bool isToldOf = false;    ///< Something was told of that may be meant in what follows.
    bool hasLimits = false;   ///< Something was told that may be a condition.
    for (const Sequence* now = &sequence; now != nullptr; now = now->rest.get()) {
      const Clause& clause = *now->clause;
      const bool wasDecision =
          before.isComplaint && !before.steps.isEmpty() &&
          QLatin1StringView(before.steps[0].tool).endsWith(QLatin1StringView("_pending"));
      // "Yes, he mentions the scale", "correct this to Sorry, the mic slipped"
      const bool mayGoOn = context.last && before.clause == context.last && before.clause->fit.has("new") &&
                           !before.clause->fit["new"].isQuoted && before.clause->fit.thing("old") == Thing();
      if (clause.rule == nullptr && (wasDecision || mayGoOn)) return std::nullopt;
      if (clause.rule == nullptr && clause.fit.has("who")) {  // "It" may be something there.
        context.it = {};
        isItOpen = !recording_.hasSelection;
        context.speaker = clause.fit.text("who");
      }
      if (clause.rule == nullptr && clause.fit.has("other") && !context.isOfRequest) {
        context.it = {};
        isItOpen = !recording_.hasSelection;
      }
      // "What about the noise, is it still on?", "and the music, it's too loud"
      const bool isTold = clause.rule == nullptr && before.clause && before.clause->fit.has("thing");
      if (isFollowUp && (clause.isAsked || isTold)) return std::nullopt;
      const bool wasFollowUp = isFollowUp;  // "The long pauses, they're too long": that is no deletion.
      isFollowUp = clause.rule >= &table().rules[table().firstFollowUp] &&
                   clause.rule < &table().rules[table().firstTopic];
      isToldOf |= clause.rule == nullptr && (clause.fit.has("who") || clause.fit.has("other"));
      hasLimits |= clause.rule == nullptr && clause.fit.has("limits");
      if (clause.rule == nullptr) continue;
      context.hasMeantIt = false;
      context.isBegun = now != &sequence;
      Read one = clause.rule->read(clause.fit, context);
      if (!one || (one->isComplaint && (clause.isAsked || wasFollowUp)) || (isItOpen && context.hasMeantIt))
        return std::nullopt;
      if (clause.isQuestion && (one->takenBack > 0 || !std::ranges::all_of(one->steps, isHarmless)))
        return std::nullopt;
      // "The answer about winter is too long, delete the last sentence"
      if (isToldOf && std::ranges::any_of(one->steps, isRelative)) return std::nullopt;
      // "Turn Ann down, and cut this": that isn't all that she says.
      const bool isSomebodyCut =
          context.hasMeantIt && context.it.level == Level::Speaker &&
          (context.isOfRequest || !recording_.hasSelection) &&
          std::ranges::any_of(one->steps, [](const Step& step) {
            return step.is("delete_speaker") || (!step.places.isEmpty() && !isHarmless(step));
          });
      if (isSomebodyCut) return std::nullopt;
      // What was only named must be what this clause is about.
      const bool isSame =
          context.hasMeantIt || (one->about.kind == context.it.kind && one->about.kind != Thing::Kind::Part);
      const bool
          isDecision =  // "From here to there, then apply it all": the first is no topic of the second.
          before.about.kind == Thing::Kind::Part && !one->steps.isEmpty() &&
          QLatin1StringView(one->steps[0].tool).endsWith(QLatin1StringView("_pending"));
      const bool isPlayer =  // "There's a noise at 2:30, can I hear it?"
          before.isTopic && !one->steps.isEmpty() && one->steps[0].is("set_playback");
      if (before.isTopic && (one->isTopic || !isSame || isDecision || isPlayer)) return std::nullopt;
      for (Step& step : one->steps) nameSpeaker(step, context.speaker);
      if (one->kept) kept << *one->kept;
      if (!std::ranges::all_of(one->steps, isHarmless)) changed << one->about;
      const bool isDenial = one->isComplaint && one->steps.size() == 1 && one->steps[0].is("reject_pending");
      // "No, back to normal speed" discards nothing else.
      if (isDenied && !one->steps.isEmpty() && !isDenial) return std::nullopt;
      isDenied |= isDenial;
      if (all.takenBack > 0 && !one->steps.isEmpty() && one->steps[0].is("accept_pending"))
        return std::nullopt;  // "No, that's fine"
      // "Turn Bob down, I can't hear Ann": why, and no request of its own
      const bool isReason =
          clause.fit.text("fault").endsWith(u"hear") && !all.steps.isEmpty() && all.steps.last().change < 0;
      if (isReason) continue;
      const bool isAlone = !now->rest && all.steps.isEmpty() && all.takenBack == 0;
      if (one->question || !one->refusal.isEmpty()) return isAlone ? one : std::nullopt;
      const bool isPlayed =  // "Fine, and play it"
          !one->steps.isEmpty() &&
          (one->steps[0].arguments.value("action", "") == "play" || one->steps[0].is("go_to_words"));
      if (isNod && !one->steps.isEmpty() && !isPlayed && !all.steps.isEmpty()) {
        all.steps.removeLast();
        before.steps.clear();
      }
      isNod =
          clause.fit.text("answer") == u"yes" && one->steps.size() == 1 && one->steps[0].is("accept_pending");
      if (!all.steps.isEmpty() && isCloser(*one, before, context.hasMeantIt && !wasDecision))
        all.steps.removeLast();
      if (one->takenBack > 0 && !all.steps.isEmpty())
        return std::nullopt;  // It would take back what comes first.
      if (all.steps.isEmpty() || one->steps.size() != 1 || all.steps.last() != one->steps[0])
        all.steps << one->steps;
      const bool isAgain = before.isComplaint && before.takenBack > 0 && one->takenBack > 0;
      if (!isAgain) all.takenBack += one->takenBack;  // "No, only the last one"
      if (one->about != Thing()) {
        all.about = context.it = one->about;
        context.isOfRequest = true;
        isItOpen = false;
      }
      if (!one->steps.isEmpty()) {
        context.steps = one->steps;
        context.last = all.clause = one->clause ? one->clause : now->clause;
      }
      context.isFirst &= one->steps.isEmpty();
      if (!one->about.speaker.isEmpty() && one->about.speaker != kHim) context.speaker = one->about.speaker;
      before = *one;
      before.clause = all.clause;
    }
    // Who was renamed is called so from the next request on.
    for (const Step& step : std::as_const(all.steps))
      if (step.is("rename_speaker") && all.about.speaker == step.speaker)
        all.about.speaker = step.arguments.value("new_speaker", QString());
    const bool isMusicKept =
        std::ranges::any_of(kept, [](const Thing& one) { return one.level == Level::Music; }) &&
        std::ranges::any_of(changed, [](const Thing& one) { return one.kind == Thing::Kind::Part; });
    if (isMusicKept)
      return Reading{.refusal =
                         QStringLiteral("What is cut takes the music under it along, so I changed nothing.")};
    const bool isKept = std::ranges::any_of(kept, [&](const Thing& thing) {
      return std::ranges::any_of(changed, [&](const Thing& other) { return mayTouch(other, thing); });
    });
    isContradictory_ = isKept || contradict(all.steps);
    const bool isNothing = (all.steps.isEmpty() && all.takenBack == 0) ||
                           (hasLimits && !(all.takenBack == 0 && std::ranges::all_of(all.steps, isHarmless)));
    return isContradictory_ || before.isTopic || isNothing ? std::nullopt : Read(all);
  }

  /// "Bob is too loud, turn him down by 2 dB", "no dead air! Kill every silence over 2 seconds"
  static bool isCloser(const Reading& reading, const Reading& before, bool isOfIt) {
    if (before.steps.isEmpty()) return false;
    const Step& last = before.steps.last();
    const bool isOfPauses = last.is("delete_silences") || last.is("shorten_pauses");
    if (before.isComplaint && (reading.takenBack > 0 || isOfIt)) return true;  // "No, put it back"
    const bool isMore =                                                        // "Lower, much lower"
        isOfIt && reading.steps.size() == 1 && last.level != Level::None && !last.remark.isEmpty() &&
        last.level == reading.steps[0].level && last.change * reading.steps[0].change > 0;
    if (isMore) return true;
    return (before.isComplaint || isOfPauses) && reading.steps.size() == 1 && before.steps.size() == 1 &&
           last.is(reading.steps[0].tool) && last.speaker == reading.steps[0].speaker;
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
