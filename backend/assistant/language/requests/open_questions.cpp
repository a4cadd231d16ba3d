/*
 * Picks one tool call for a question by what it names, and turns an edit into a call that only
 * shows its effect. answerTo first has askedIn cut out the clause that asks; nothing comes back
 * when another clause wants an edit or when the question is how to do one. An OpenQuestion is then
 * built over that span of word positions and tries its topics in a fixed order, with lookUp as the
 * fallback. previewOf works on its own: it takes an edit that has already been read and needs only
 * the words of the request.
 */
#include "backend/assistant/language/requests/open_questions.h"

#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/texts.h"
#include "backend/speech/spoken_kinds.h"

namespace {

// Without one of these words in the request, previewOf gives no preview, even for an edit that it
// could show.
constexpr SmallWords kAmounts =
    "how much many often times places spots save saves saved saving gain win shorter under within fit bring "
    "anything more less time seconds minute minutes";

class OpenQuestion {
 public:
  OpenQuestion(const Grammar& grammar, const Span& range)
      : grammar_(grammar),
        range_(range),
        words_(grammar.words().mid(range.begin, range.end - range.begin)),
        isOfLength_(means({"how long"}) || hasAny(words_, "long length duration takes take lasts seconds") ||
                    (!words_.isEmpty() && words_.last().is("last"))) {}

  /// What it names decides: the words themselves, a setting, a place, somebody, or the whole recording.
  std::optional<Step> answer() const {
    using Answer = std::optional<Step> (OpenQuestion::*)() const;
    // The first topic that yields a step ends the search, so their order matters. "How loud is
    // Ann?" has to reach aboutSpeaker before aboutAll, which would measure the loudness of the
    // whole.
    for (const Answer answer :
         {&OpenQuestion::aboutSavedTime, &OpenQuestion::aboutSelection, &OpenQuestion::aboutText,
          &OpenQuestion::aboutSetting, &OpenQuestion::aboutPlace, &OpenQuestion::aboutSpeaker,
          &OpenQuestion::aboutAll})
      if (auto step = (this->*answer)()) return step;
    // When no topic fits, the text of the asking clause itself goes to lookUp.
    return lookUp(grammar_.textOf(range_.begin, range_.end));
  }

 private:
  // True if one of these meanings starts at some position of the span. Positions count from the
  // start of the request, while words_ holds the span alone and starts at 0, so the two kinds of
  // index mustn't be mixed.
  bool means(std::initializer_list<const char*> names) const {
    const std::vector<int> wanted = meanings(names);
    for (int at = range_.begin; at < range_.end; ++at)
      if (std::ranges::any_of(wanted, [&](int meaning) { return grammar_.length(at, meaning) > 0; }))
        return true;
    return false;
  }

  /// "How much time could we get out of the pauses?"
  std::optional<Step> aboutSavedTime() const {
    if (!means({"silence"}) ||
        !hasAny(words_, "save saves saved saving gain win out shorter under fit bring lose"))
      return std::nullopt;
    constexpr double kUsual = 1000, kUsualLength = 500,
                     kLongest = 15'000;  // ms; what is longer is the episode's
    std::optional<double> over, to;
    // Starts at 1, as the word before a length tells what it is for: "over two seconds" sets
    // `over`, "to half a second" sets `to`.
    for (int at = 1; at < words_.size(); ++at) {
      const auto length = durationAt(words_, at);
      if (!length || length->value > kLongest) continue;
      (isAny(words_[at - 1], {"over", "than", "above", "beyond"}) ? over : to) = length->value;
      // Together with the loop's own step this lands behind the length, so that its later words
      // aren't read as another one.
      at += length->length - 1;
    }
    const auto share = [&] {  // "forty percent off"
      for (int at = 0; at < words_.size(); ++at) {
        if (const auto percent = percentAt(words_, at)) return percent->value;
        if (isAny(words_[at], {"halve", "halved", "halving"})) return 50.0;
      }
      return 0.0;
    }();
    // A share has to lie strictly between 0 and 100. "Forty percent off" gives 40, for pauses from
    // 0 ms on if no `over` is named; anything else falls through to the lengths below.
    if (share > 0 && share < 100)
      return Step{
          .tool = "preview_shorten_pauses",
          .arguments = {{"longer_than_ms", qint64(over.value_or(0))}, {"shorten_by_percent", qint64(share)}}};
    // With no length named, pauses above 1000 ms go to 500. "Over 300 ms" gives 300 and 300, since
    // the minimum keeps the target from exceeding the limit; "over two seconds" gives 2000 and
    // 500; "to 800 ms" alone gives 800 for both.
    return Step{.tool = "preview_shorten_pauses",
                .arguments = {{"longer_than_ms", qint64(over.value_or(to.value_or(kUsual)))},
                              {"target_duration_ms",
                               qint64(to.value_or(std::min(kUsualLength, over.value_or(kUsualLength))))}}};
  }

  std::optional<Step> aboutSelection() const {
    // Needs a real selection; without one, the word "selected" is left to the later topics.
    if (!grammar_.hasSelection() || (!means({"selection"}) && !hasAny(words_, "select selected")))
      return std::nullopt;
    return Step{.tool = "inspect_range", .places = {{"target", {}}}};
  }

  /// "How often does starter come up?"
  std::optional<Step> aboutText() const {
    for (const Word& word : words_)
      if (word.kind == Word::Kind::Quoted) return aboutWords(word.text, true);
    const Subject subject = grammar_.subjectIn(range_.begin, range_.end);
    static const int filler = meaning("filler"), profanity = meaning("profanity");
    if (subject.meaning == profanity) return Step{.tool = "find_text", .anyOf = kSwearWords};
    // Fillers that are named one by one are searched as named, the bare kind as all of kFillers.
    if (subject.meaning == filler)
      return Step{.tool = "find_text", .anyOf = subject.words.isEmpty() ? kFillers : subject.words};
    // Any other meaning that the grammar knows is no text to search for.
    if (subject.meaning >= 0) return std::nullopt;
    // Takes the first run of plain words that are strange to the grammar and name no speaker. In
    // "How often does starter come up?" that can be "starter". Where nothing is strange, `end`
    // never gets past `at`.
    for (int at = range_.begin; at < range_.end; ++at) {
      int end = at;
      while (end < range_.end && grammar_.words()[end].kind == Word::Kind::Plain && grammar_.isStrange(end) &&
             !grammar_.namesSpeaker(end))
        ++end;
      if (end > at) return aboutWords(grammar_.textOf(at, end), false);
    }
    return std::nullopt;
  }

  // A question of length measures the text instead of finding it. Only unquoted words set orAbout,
  // since quotes give the exact wording.
  Step aboutWords(const QString& text, bool isQuoted) const {
    if (isOfLength_)
      return {.tool = "measure_segments",
              .places = {{"targets", {.kind = Target::Kind::Text, .text = text, .isQuoted = isQuoted}}}};
    return {.tool = "find_text", .arguments = {{"text", text}}, .orAbout = !isQuoted};
  }

  std::optional<Step> aboutSetting() const {
    // Has to come before the list below, which has the breaths too: asking where they are needs
    // detection, asking about their setting only the state.
    if (means({"breaths"}) && hasAny(words_, "any many where hear heard there loud find"))
      return Step{.tool = "detect_breaths"};
    const bool isSetting = means({"breaths", "state", "plosive repair", "word correction", "word levelling",
                                  "auto level", "velmor", "spatial", "noise", "music", "exciter", "sublift"});
    return isSetting ? std::optional(Step{.tool = "get_editor_state"}) : std::nullopt;
  }

  std::optional<Step> aboutPlace() const {
    for (int at = range_.begin; at < range_.end; ++at)  // "Who is speaking one minute in?"
      if (const auto clock = clockAt(grammar_.words(), at)) {
        const int next = at + clock->length;
        const bool isMoment =
            (next < range_.end && isAny(grammar_.words()[next], {"in", "mark"})) ||
            (at > range_.begin && isAny(grammar_.words()[at - 1], {"at", "around", "about"}));
        if (isMoment)
          return Step{.tool = "transcript_lines",
                      .places = {{"target",
                                  {.kind = Target::Kind::Time,
                                   .startMs = qint64(clock->value),
                                   .endMs = qint64(clock->value)}}}};
      }
    static const Subject nothing;
    const auto part = Clause(grammar_, range_.begin, range_.end, nothing).partIn();
    // A default Target is what aboutSelection sends for the selection, and everything is left to
    // aboutAll.
    if (!part || part->target.kind == Target::Kind::Everything || part->target == Target())
      return std::nullopt;
    if (isOfLength_) return Step{.tool = "measure_segments", .places = {{"targets", part->target}}};
    return Step{.tool = "transcript_lines", .places = {{"target", part->target}}};
  }

  std::optional<Step> aboutSpeaker() const {
    const auto persons = grammar_.personsIn(range_.begin, range_.end);
    if (persons.empty()) return std::nullopt;
    // Amounts go before loudness, and loudness before finding: "How much louder is Ann?" has
    // "much" and gets the statistics.
    if (isOfLength_ || hasAny(words_, "much many more most less least fast faster slower percent share time"))
      return Step{.tool = "get_transcript_stats"};
    if (hasAny(words_, "loud louder quiet quieter level volume")) return Step{.tool = "get_editor_state"};
    return Step{.tool = "find_speaker", .speaker = persons[0].name};
  }

  std::optional<Step> aboutAll() const {
    if (means({"lufs", "how loud", "loudness"})) return Step{.tool = "measure_loudness"};
    if (means({"composition"})) return Step{.tool = "list_compositions"};
    if (isOfLength_ || means({"silence", "speakers", "count of", "count word"}))
      return Step{.tool = "get_transcript_stats"};
    return means({"transcript"}) ? std::optional(Step{.tool = "read_transcript"}) : std::nullopt;
  }

  const Grammar& grammar_;
  const Span range_;
  const Words words_;
  const bool isOfLength_;
};

/// The clause that asks: what stands beside it only tells why. Nothing where another one asks for an edit.
std::optional<Span> askedIn(const Grammar& grammar) {
  static const int read = meaning("read"), find = meaning("find"), courtesy = meaning("courtesy");
  const Words& words = grammar.words();
  const Moods moods(grammar);
  std::optional<Span> asked;
  std::optional<int> topic;
  for (int begin = 0, end = 0; begin < words.size(); begin = end + 1) {
    for (end = begin; end < words.size() && words[end].kind != Word::Kind::Break; ++end) {
    }
    // Courtesies are skipped, so that the checks below see the first word that counts. A clause of
    // nothing else is passed over.
    int first = begin;
    while (first < end && grammar.length(first, courtesy) > 0) first += grammar.length(first, courtesy);
    if (first >= end) continue;
    // One clause that asks for an edit turns the whole request down, even if a question was found
    // before it.
    if (!moods.isQuestion(begin, end) && grammar.doesSomething(first)) return std::nullopt;
    const bool asks =
        moods.isQuestion(begin, end) || grammar.length(first, read) > 0 || grammar.length(first, find) > 0;
    // Only the first asking clause counts. It is widened back to an earlier topic, so that
    // aboutText finds the quoted word there.
    if (asks && !asked) asked = {topic.value_or(begin), end};
    if (asked && isOneOf(words[first], "such like")) asked->end = end;  // "..., such as bad language?"
    // "“winter”, where is that?"
    if (!asks && !topic && !grammar.statementAt(first)) topic = begin;
  }
  return asked;
}

}  // namespace

std::optional<Step> answerTo(const Grammar& grammar) {
  static const int howTo = meaning("how to");
  const auto asked = askedIn(grammar);
  for (int at = asked ? asked->begin : 0; asked && at < asked->end;
       ++at)  // "How do I delete the last sentence?"
    if (const int length = grammar.length(at, howTo);
        length > 0 && at + length < asked->end && grammar.doesSomething(at + length))
      return std::nullopt;
  return asked ? OpenQuestion(grammar, *asked).answer() : std::nullopt;
}

std::optional<Step> previewOf(const Step& edit, const Grammar& grammar) {
  if (!hasAny(grammar.words(), kAmounts)) return std::nullopt;
  // A copy, so that the arguments of the edit carry over. Its remark belongs to the edit and is
  // dropped.
  Step step = edit;
  step.remark.clear();
  if (isTool(edit, {"shorten_pauses", "delete_silences"})) {
    step.tool = "preview_shorten_pauses";
    // Deleting is shown as shortening to a length of 0.
    if (isTool(edit, {"delete_silences"})) step.arguments["target_duration_ms"] = 0;
    return step;
  }
  if (!isTool(edit, {"replace_text"}) || !edit.arguments.contains("target_text")) return std::nullopt;
  // Nothing is replaced here. replacement_text is read without a check, so an edit with
  // target_text has to have it as well.
  return Step{.tool = "resolve_replace",
              .arguments = {{"target_text", edit.arguments["target_text"]}, {"replace_all", true}},
              .told = edit.arguments["replacement_text"].get<QString>()};
}
