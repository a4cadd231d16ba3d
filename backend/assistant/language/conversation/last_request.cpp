#include "backend/assistant/language/conversation/last_request.h"

#include "backend/assistant/language/request_part.h"
#include "backend/assistant/language/second_thoughts.h"
#include "backend/assistant/language/step_objects.h"

namespace {

class WithLastRequest : FollowUp {
 public:
  explicit WithLastRequest(const FollowUp& said) : FollowUp(said) {}

  /// "And the second one", "no, the last", "sublift the same"
  std::optional<Understanding> withOtherWords() const {
    const auto wanted = this->wanted();
    if (last_.request.isEmpty() || !wanted || has("undo") || (!joins() && !corrects()) ||
        isTool(last_.steps.last(), {"rename_speaker"}) ||  // Nobody has the old name now.
        givesLengthToNothing())
      return std::nullopt;
    const auto text = inOtherWords(last_.request, textOf(*wanted), recording_, !joins());
    const auto before = text ? planOf(last_.request) : std::nullopt,
               now = text ? planOf(*text) : std::nullopt;
    const auto isAlike = [](const Step& one, const Step& other) {
      return std::string_view(one.tool) == other.tool || isOfSameThing(one, other);
    };
    if (!before || !now || !std::ranges::equal(before->steps, now->steps, isAlike)) return std::nullopt;
    QList<Step> others;
    for (const Step& step : now->steps)
      if (std::ranges::none_of(before->steps, [&](const Step& old) { return isSame(old, step); }))
        others << step;
    if (others.isEmpty()) return std::nullopt;
    const bool isInstead = !joins() || (corrects() && !has("too also well same now"));
    Understanding meaning = doing(others, isInstead);
    if (Plan* const plan = std::get_if<Plan>(&meaning)) plan->request = *text;
    return meaning;
  }
  /// "Only the text", "now make her say it too": what asks for something only together with the last request
  std::optional<Understanding> inOneBreath() const {
    Span own = {begun(), int(words_.size())};
    while (own.begin < own.end && isFrame(own.begin)) ++own.begin;
    if (last_.request.isEmpty() || has("undo") || isQuestion() ||
        (!joins() && !corrects() && !has("only just but leave keep except stay stays")) ||
        own.begin == own.end || givesLengthToNothing() || (isReaction(own) && !has("too well also")) ||
        isRemark(own))
      return std::nullopt;
    if (auto meaning = togetherWith(request_)) return meaning;
    const auto wanted = this->wanted();  // "I meant just Ann's"
    return wanted ? togetherWith((has("only just") ? QStringLiteral("only ") : QString()) + textOf(*wanted))
                  : std::nullopt;
  }

 private:
  /// "Delete all silences over 2 seconds", "make them 1 second": that isn't which ones are deleted.
  bool givesLengthToNothing() const { return isTool(last_.steps.last(), {"delete_silences"}) && has("make"); }
  /// What is said behind the last request, without reactions and remarks: "wrong one, I meant the second",
  /// "and Speaker 3, he's just as loud", "the last one, not the first". Nothing where that is several things.
  std::optional<Span> wanted() const {
    std::optional<Span> wanted;
    for (int begin = 0, end = 0; end <= words_.size(); ++end) {
      if (end < words_.size() && words_[end].kind != Word::Kind::Break && !words_[end].is("but")) continue;
      const Span whole = {begin, end};
      Span clause = whole;
      begin = end + 1;
      while (clause.begin < clause.end && isFrame(clause.begin)) ++clause.begin;
      while (clause.begin < clause.end && isFrame(clause.end - 1)) --clause.end;
      const bool isMissing =  // "Now we have no sponsor"
          clause.begin > whole.begin && clause.begin < clause.end && words_[clause.begin].is("no") &&
          isOneOf(words_[clause.begin - 1], "have has");
      if (isMissing || clause.begin == clause.end || words_[clause.begin].is("not") || isReaction(clause) ||
          (isRemark(whole) && isRemark(clause)))
        continue;
      if (wanted) return std::nullopt;
      wanted = clause;
    }
    return wanted;
  }
  static bool isOfSameThing(const Step& one, const Step& other) {
    return thingOf(one) >= 0 && thingOf(one) == thingOf(other);
  }
  /// Whether it does such a thing as one of these, or is about the same thing.
  static bool isRelated(const Step& step, const QList<Step>& others) {
    const auto kindOf = [](const Step& one) {
      return std::string_view(one.tool).substr(0, std::string_view(one.tool).find('_'));
    };
    return std::ranges::any_of(others, [&](const Step& other) {
      return kindOf(step) == kindOf(other) || isOfSameThing(step, other);
    });
  }
  /// "... and leave the “you know”s": then less is looked for than before.
  static bool seeksAll(const Step& step, const Step& before) {
    return std::ranges::all_of(
        soughtBy(before), [words = soughtBy(step)](const QString& word) { return words.contains(word); });
  }
  /// A place that isn't to be touched at all, or, where something was taken back before anybody could look it
  /// up, words without quotation marks that only this request has
  bool holdsGuess(const Step& step, bool isInstead) const {
    return std::ranges::any_of(step.places, [&](const Step::Place& place) {
      const Target& target = place.target;
      Target all = target;
      all.spared.clear();
      const bool isRemark =  // "Not bad at all"
          !has("but except without") &&
          std::ranges::any_of(target.spared, [](const Target& one) { return one.isTopic; });
      return isRemark || target.spared.contains(all) || target.text.contains(u',') ||
             (isInstead && isFreeText(target) && !plainText(last_.request).contains(plainText(target.text)));
    });
  }
  std::optional<Understanding> togetherWith(const QString& said) const {
    constexpr qsizetype kLongest = 300;  // in characters
    const QString text = last_.request + QStringLiteral(", ") + said;
    if (text.size() > kLongest) return std::nullopt;
    const auto before = planOf(last_.request), now = planOf(text);
    if (!before || !now) return std::nullopt;
    QList<Step> more = now->steps;
    for (const Step& step : before->steps)
      if (const auto same = std::ranges::find_if(more, [&](const Step& one) { return isSame(one, step); });
          same != more.end())
        more.erase(same);
    // "And the uhs" adds to what the old step looks for. "Make her say it, too" has another in its place.
    const bool keepsAll = now->steps.size() - more.size() == before->steps.size(),
               isAdded = joins() &&
                         std::ranges::all_of(before->steps,
                                             [&](const Step& step) {
                                               return std::ranges::any_of(now->steps, [&](const Step& one) {
                                                 return std::string_view(one.tool) == step.tool &&
                                                        seeksAll(one, step);
                                               });
                                             }),
               isInstead = !isAdded && (!keepsAll || corrects());
    const bool isGuess = std::ranges::any_of(more, [&](const Step& step) {
      return !isRelated(step, before->steps) || meansSelection(step) || isOfStranger(step, recording_) ||
             holdsGuess(step, isInstead);
    });
    if ((more.isEmpty() && keepsAll) || isGuess) return std::nullopt;
    Understanding meaning = doing(keepsAll || isAdded ? more : now->steps, isInstead);
    if (Plan* const plan = std::get_if<Plan>(&meaning)) plan->request = text;
    return meaning;
  }
};

}  // namespace

std::optional<Understanding> withOtherWords(const FollowUp& said) {
  return WithLastRequest(said).withOtherWords();
}

std::optional<Understanding> inOneBreath(const FollowUp& said) { return WithLastRequest(said).inOneBreath(); }
