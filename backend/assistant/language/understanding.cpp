#include "backend/assistant/language/understanding.h"

#include <QDataStream>
#include <QRegularExpression>
#include <cmath>
#include <numeric>

#include "backend/assistant/language/deeds.h"
#include "backend/assistant/language/learned.h"
#include "core/values/sentence_end.h"

namespace {

/// So likely a wish must be, and one of several: who isn't understood rather wants to be asked.
constexpr float kSure = 0.5F, kSurePart = 0.95F;

/// What stands among the examples is meant as it says there.
std::optional<size_t> exampleWith(const QStringList& signs) {
  const auto example = learned().examples.find(contentOf(signs));
  return example == learned().examples.end() ? std::nullopt : std::optional<size_t>(*example);
}
std::vector<float> wishesBy(const QStringList& signs, bool isPart) {
  const auto example = exampleWith(signs);
  if (!example || (isPart && !isWish(int(*example)))) return learned().wishesOf(signs);
  std::vector<float> likely(wishes().size());
  likely[*example] = 1;
  return likely;
}

/// Puts in who was spoken of before.
void nameHim(Target& target, const QString& speaker) {
  if (target.speaker == kHim && !target.text.isEmpty()) target.speaker.clear();  // It tells enough.
  if (target.speaker == kHim && !speaker.isEmpty()) target.speaker = speaker;
  for (QList<Target>* const parts : {&target.ends, &target.near})
    for (Target& part : *parts) nameHim(part, speaker);
}
void nameHim(Reading& reading, const QString& speaker) {
  for (Step& step : reading.steps) {
    if (step.speaker == kHim && !speaker.isEmpty()) step.speaker = speaker;
    for (Step::Place& place : step.places) nameHim(place.target, speaker);
  }
  if (reading.about.speaker == kHim) reading.about.speaker = speaker;
}

bool isEnd(const Word& word) {
  return word.kind == Word::Kind::Break && (word.text == u"\n" || endsSentence(word.text));
}

/// "Is there music?", "don't cut it", and not "can you ...": that wants to have it done, unless it is "can
/// you hear ...".
bool asksAt(const Words& words, int at) {
  while (isAny(words.value(at), {"hm", "hmm", "ok", "okay", "so", "um", "uh", "oh", "well", "and", "but",
                                 "hey", "wait", "now", "lol"}))
    ++at;
  const Word first = words.value(at), next = words.value(at + 1), third = words.value(at + 2);
  const auto end = std::find_if(words.begin() + std::min<qsizetype>(at, words.size()), words.end(), isEnd);
  const bool isModal = isAny(first, {"can", "could", "should", "must", "may", "might", "shall", "will",
                                     "would", "do", "shouldn't", "couldn't", "wouldn't", "can't"});
  if (isAny(next, {"about", "not", "don't"})) return false;  // "How about ..."
  if (isModal && isAny(next, {"you", "u", "we"}))
    return isAny(third, {"hear", "see", "tell", "know", "think", "explain", "say", "recommend", "even"});
  if (isModal && next.is("i")) return !isAny(third, {"have", "get"});
  return isAny(first, {"don't", "never", "is", "are", "was", "were", "did", "does", "am", "how", "how's",
                       "who", "who's", "why", "where's", "what's"}) ||
         (end != words.end() && end->text == u"?" && !next.is("it") &&
          (isModal || isAny(first, {"what", "which", "where", "have", "has", "had", "isn't", "aren't"})));
}

bool asksSomething(const Words& words) {
  for (int at = 0; at < words.size(); ++at)
    if ((at == 0 || words[at - 1].kind == Word::Kind::Break) && asksAt(words, at)) return true;
  return false;
}

/// "My name is Ann": nothing in it asks for anything.
bool onlyTells(const Words& words) {
  const bool isOne = std::ranges::none_of(words, [](const Word& word) { return word.text == u","; });
  return isOne &&
         isAny(words[0], {"my", "the", "this", "that", "it", "he", "she", "there", "they", "speaker"}) &&
         hasAny(words, {"is", "are", "was", "were", "has", "have", "had", "will", "would"}) &&
         !hasAny(words, {"you", "please", "should", "must", "can", "could", "needs", "need", "too"});
}

/// Whether it names a text, an amount or a version. What is only told needs none of them.
bool namesSomething(const QStringList& signs) {
  return std::ranges::any_of(signs, [](const QString& sign) {
    return sign == u"TEXT" || sign == u"VERSION" || sign == u"NUMBER" || sign == u"TIME";
  });
}

/// One wish or several, with what they go on from
class Request {
 public:
  Request(const QString& request, const KnownRecording& recording)
      : recording_(recording),
        request_(request),
        whole_(request, recording),
        words_(whole_.words()),
        signs_(whole_.signs()),
        likely_(learned().wishesOf(signs_)),
        sure_(wishesBy(signs_, false)),
        isExample_(exampleWith(signs_).has_value()) {
    const LastTurn& last = recording.last;
    context_.it = last.plan.about;
    if (!last.speaker.isEmpty()) context_.it.speaker = last.speaker;
    context_.steps = last.plan.steps;
    context_.asked = last.plan.asked;
  }

  /// What it wants, if that is clear
  Read read() const {
    const Read reading = readWhole();
    return reading && (isDone(*reading) || !reading->refusal.isEmpty()) ? reading : readBehindTalk(reading);
  }

  /// "She studies it. Put it back.": the last sentence asks by itself, and those before it only talk.
  Read readBehindTalk(const Read& otherwise) const {
    constexpr float kMost = 0.3F;
    const auto end = std::find_if(words_.rbegin() + 1, words_.rend(), isEnd);
    if (end == words_.rend()) return otherwise;
    const Request talk(request_.first(end->end), recording_), last(request_.sliced(end->end), recording_);
    const Read told = talk.readWhole(), asked = last.readWhole();
    const float doubt = talk.likely_[kUnwanted] + talk.likely_[kUnclear] + talk.likely_[kLimited];
    const bool isTalk = !(told && isDone(*told)) && doubt < kMost && !asksSomething(talk.words_) &&
                        !namesSomething(talk.signs_);
    if (!isTalk || !asked || !isDone(*asked)) return otherwise;
    const bool isOfTalk = asked->takenBack == 0 &&  // "The music is awful. Remove it."
                          last.whole_.has({"it", "that", "this", "them", "him", "her", "there"});
    return isOfTalk ? otherwise : asked;
  }

  Read readWhole() const {
    const Part part = readAnyhow();
    Read reading = part.reading;
    if (!reading || (!recording_.last.hasChanged && isNamed(*reading, whole_))) return std::nullopt;
    const Step last = recording_.last.plan.steps.value(recording_.last.plan.steps.size() - 1);
    const bool isInstead =  // "No, delete the first sentence"
        recording_.last.hasChanged && last.is(reading->steps.value(0).tool) &&
        !last.is("switch_composition") &&
        reading->asked != recording_.last.plan.asked &&  // "No, half of that"
        (isAny(words_[0], {"no", "nope", "sorry"}) || whole_.has({"instead"}));
    if (isInstead) reading->takenBack = std::max(1, reading->takenBack);
    if (reading->takenBack > 0 && last.is("rename_speaker"))
      for (Step& step : reading->steps)  // He has his old name then.
        if (step.speaker == last.arguments["new_speaker"].get<QString>()) step.speaker = last.speaker;
    return isDone(*reading) && !isWanted(*reading, std::min(1.0F, part.likely)) ? std::nullopt : reading;
  }

  /// Whether an edit is asked for, or it only seems so: what speaks for it must be that much more than what
  /// speaks for a question, or for a remark.
  bool isWanted(const Reading& reading, float likely) const {
    constexpr float kEnough = 13, kEnoughShort = 8, kTells = 0.3F, kManner = 0.25F, kUnclear = 0.6F,
                    kAsks = 5, kOnlyTells = 4, kTakesBack = 7;
    constexpr qsizetype kShort = 3;
    const auto odds = [](float likely) { return std::log((likely + 1e-6F) / (1 - likely + 1e-6F)); };
    const bool takesBack = recording_.last.hasChanged && reading.takenBack == 1 && reading.steps.isEmpty() &&
                           !context_.steps.value(0).is("switch_composition") &&
                           !context_.steps.value(0).is("set_playback_speed");  // Those are no edits.
    const float speaks = odds(likely) + (takesBack ? kTakesBack : 0) -
                         kTells * odds(likely_[kRemark] + likely_[kUnwanted]) -
                         kUnclear * odds(likely_[kUnclear] + likely_[kCant]) -
                         (asksSomething(words_) ? kAsks : 0) - (onlyTells(words_) ? kOnlyTells : 0);
    return signs_.size() <= kShort
               ? speaks > kEnoughShort  // "Delete history" has no manner.
               : speaks - kManner * odds(learned().manners(mannerOf(signs_))[1]) > kEnough;
  }

  bool thanks() const { return whole_.has({"thanks", "thank", "thx", "cheers"}); }

  /// How likely each wish is; of several in one request, each by itself
  std::vector<float> likely() const {
    constexpr float kRather = 0.5F;
    std::vector<float> likely = likely_;
    if (likely[kSeveral] < kRather) return likely;
    for (int begin = 0, end = 0; begin < words_.size(); begin = end + 1) {
      for (end = begin; end < words_.size() && !whole_.isJoint(end);) ++end;
      if (end == begin) continue;
      const auto part = learned().wishesOf(said(begin, end).signs());
      for (size_t i = 0; i < likely.size(); ++i) likely[i] = std::max(likely[i], part[i]);
    }
    return likely;
  }

 private:
  struct Part {
    float likely = 0;
    Read reading = {};  ///< nothing where it isn't clear
  };

  Part readAnyhow() const {
    constexpr float kDoubt = 0.4F;
    if (const Part part = partOf(whole_, sure_, context_); part.reading) return part;
    if (sure_[kLimited] > kDoubt) {  // "..., but only Bob's": a wish that holds its limits has none.
      QStringList rest = signs_;
      rest.removeIf(turnsRequest);
      const Part part = partOf(whole_, wishesBy(rest, true), context_);
      return part.reading && Said(*part.reading->asked->said).leftOver().isEmpty() ? part : Part();
    }
    const float doubt = sure_[kRemark] + sure_[kCant] + sure_[kUnwanted] + sure_[kUnclear] + sure_[kLimited];
    return doubt > kDoubt ? Part() : readParts();  // Taken back, or limited
  }

  /// What it comes to as one of the wishes, if that has a use for all that is named.
  Read readAs(size_t wish, const Said& text, const Context& context) const {
    const auto said = std::make_shared<Said>(text);
    const bool isMore = wish == kAlso || isAny(text.words().value(0), {"now", "and", "also", "then"}),
               isAgain = wish == kAlso || wish == kOnly || wish == kInstead;
    if (!isAgain) said->readAs(int(wish));
    Read reading = isAgain ? readAgain(said, context, !isMore) : wishes()[wish].read(*said, context);
    if (!reading || (isDone(*reading) && !confine(*reading, *said, context)) ||
        !said->isUsed(!isDone(*reading)))
      return std::nullopt;
    if (isDone(*reading) && !isExample_ && turns(*said, int(wish))) return std::nullopt;
    nameHim(*reading, context.it.speaker);
    if (!reading->asked) reading->asked = std::make_shared<const Asked>(Asked{int(wish), said});
    return reading;
  }

  /// Whether a part is only named: nobody said that it shall go.
  static bool isNamed(const Reading& reading, const Said& said) {
    return reading.steps.value(0).deletes() && said.isOnlyName();
  }

  /// Whether anything is done, and not only told
  static bool isDone(const Reading& reading) {
    return reading.takenBack > 0 || !std::ranges::all_of(reading.steps, isHarmless);
  }

  static bool goesWith(const QString& sign, int wish) {
    return std::ranges::binary_search(learned().companions, companionOf(sign, wish));
  }
  /// Whether something is left over that makes another wish of it
  static bool turns(const Said& said, int wish) {
    return std::ranges::any_of(said.leftOver(), [&](const QString& sign) { return !goesWith(sign, wish); });
  }

  /// Wishes that come to the same are one.
  Part partOf(const Said& said, const std::vector<float>& likely, const Context& context,
              float least = kSure) const {
    constexpr float kLeast = 0.06F, kGoesOn = 1.3F;
    QList<Part> parts;
    for (size_t wish = 0; wish < wishes().size(); ++wish) {
      if (likely[wish] < kLeast) continue;
      const Read reading = readAs(wish, said, context);
      if (!reading) continue;
      const float likelyOne = likely[wish] * (isFollowUp(int(wish)) && context.asked ? kGoesOn : 1);
      const auto same = std::ranges::find_if(parts, [&](const Part& part) {
        return part.reading->steps == reading->steps && part.reading->takenBack == reading->takenBack &&
               part.reading->refusal == reading->refusal;
      });
      if (same == parts.end())
        parts << Part{likelyOne, reading};
      else
        same->likely += likelyOne;
    }
    const auto best = std::ranges::max_element(parts, {}, &Part::likely);
    return best != parts.end() && best->likely >= least ? *best : Part();
  }

  /// The last wish once more, with what is said now: "and Bob too", "no, 3 dB"
  Read readAgain(const std::shared_ptr<Said>& said, const Context& context, bool isInstead) const {
    if (!context.asked || (isInstead && !recording_.last.hasChanged)) return std::nullopt;
    const bool isRemoved = context.steps.value(0).deletes(),
               isBeside = isRemoved && said->has({"next", "before", "after", "previous"});
    int wish = isBeside ? kPart : context.asked->wish;  // "And the next one"
    const bool isAfter = said->has({"after", "behind"}), isBefore = said->has({"before", "front"});
    bool isSided = false;
    for (const auto& [after, before] : kSides)  // "The same after “checkout”"
      if (wish == after || wish == before) {
        isSided = true;
        if (isAfter != isBefore) wish = isAfter ? after : before;
      }
    if (isInstead && !isSided && (isBeside || isAfter || isBefore)) return std::nullopt;  // "No, after it"
    const Said& before = *context.asked->said;
    for (const char* const way : {"not", "up", "down", "louder", "quieter", "faster", "slower"})
      if (!isInstead && said->has({way}) && !before.has({way})) return std::nullopt;  // "And Bob up"
    said->readAs(wish);
    const bool isPair = !before.text().isEmpty() && !before.other().isEmpty();
    if (isPair && !isInstead && said->ownTexts() == 1) return std::nullopt;  // "And “scale” too": with what?
    if (!isBeside) said->goOnFrom(before);
    const bool isNext = isRemoved && !isInstead && context.isFirst && said->countWithout(before.place());
    Read reading = wishes()[size_t(wish)].read(*said, context);
    if (reading) nameHim(*reading, context.it.speaker);
    const bool isSame = reading && reading->steps == context.steps && isDone(*reading);
    if (!reading || reading->steps.isEmpty() || (isSame && !isNext) || !said->isUsed()) return std::nullopt;
    if (isInstead && !reading->steps[0].is("switch_composition")) reading->takenBack = 1;
    reading->asked = std::make_shared<const Asked>(Asked{wish, said});
    return reading;
  }

  /// "... and Ann by 2 dB", in the same request
  Part goneOn(const Said& text, const Context& context) const {
    constexpr float kLikely = 0.4F;
    constexpr qsizetype kLongest = 8;
    const bool isCalled = text.signs() == QStringList("WHO");  // "Delete that, Bob"
    if (context.isFirst || !context.asked || isCalled || text.signs().size() > kLongest) return {};
    const auto said = std::make_shared<Said>(text);
    const Read reading = readAgain(said, context, false);
    const Said& before = *context.asked->said;
    const bool isPair = before.text().isEmpty() || before.other().isEmpty() || said->ownTexts() == 2;
    return reading && isPair && said->hasOnlyDetails() ? Part{kLikely, reading} : Part();
  }

  /// What is said there; of "the first and the last sentence" both parts tell what they are about.
  Said said(int begin, int end) const {
    int next = end + 1;
    if (words_.value(next).is("the")) ++next;
    const auto place = end > begin ? ordinalAt(words_, end - 1) : std::nullopt,
               other = place ? ordinalAt(words_, next) : place;
    if (!other) return whole_.partOf({{begin, end}});
    const int rest = next + other->length;
    int last = rest;
    while (last < words_.size() && !whole_.isJoint(last)) ++last;
    return whole_.partOf({{begin, end}, {rest, last}});
  }

  /// "Cut", in "cut the ad and the last sentence": it holds for both.
  static QStringList verbOf(const Said& said) {
    const auto isObject = [](const QString& sign) {
      return sign.isEmpty() || sign[0].isUpper() ||
             isAny({.key = sign}, {"the", "all", "every", "first", "second", "third", "last"});
    };
    const QStringList& signs = said.signs();
    return {signs.begin(), std::ranges::find_if(signs, isObject)};
  }

  /// "..., it doesn't lead anywhere": beside a clear wish, what asks for no other one only tells why.
  bool mayBeReason(const Said& said, int begin, int end) const {
    constexpr float kMost = 0.2F;
    const auto wish = std::ranges::max_element(sure_) - sure_.begin();
    const bool isJoined = std::any_of(words_.begin() + begin, words_.begin() + end, [](const Word& word) {
      return isAny(word, {"and", "then", "also", "plus"});
    });
    if (sure_[wish] < kSure || isJoined || namesSomething(said.signs()) || said.place() != 0) return false;
    auto likely = learned().wishesOf(said.signs());
    likely[wish] = likely[kRemark] = 0;
    return std::ranges::max(likely) < kMost;
  }

  /// "Remove “damn”. My mother listens to this.": nobody asked for more than that word.
  static bool tellsOfAll(const Reading& reading, const Said& said) {
    const Step step = reading.steps.value(0);
    return step.deletes() && step.places.isEmpty() &&
           !said.has(
               {"remove", "delete", "cut", "take", "drop", "kill", "lose", "get", "clean", "out", "too"});
  }

  /// Several wishes, one after the other: the way of splitting them that is likeliest
  Part readParts() const {
    constexpr size_t kMost = 8;
    constexpr float kPart = 0.5F, kReason = 0.2F, kMaybe = 0.05F;
    std::vector<int> ends = {0};
    for (int at = 1; at < words_.size() && ends.size() < kMost; ++at)
      if (whole_.isJoint(at) && at > ends.back() + 1) ends.push_back(at);
    ends.push_back(int(words_.size()));
    struct Way {
      float cost = 0;
      Reading all = {};
      Context context;
    };
    std::vector<std::optional<Way>> ways(ends.size());
    ways[0].emplace(Way{.context = context_});
    for (size_t to = 1; to < ends.size(); ++to)
      for (size_t from = 0; from < to; ++from) {
        int begin = ends[from];
        while (begin < ends[to] && whole_.isJoint(begin)) ++begin;
        const bool isWhole = from == 0 && to + 1 == ends.size();
        if (isWhole || !ways[from] || (ways[to] && ways[from]->cost + kPart >= ways[to]->cost)) continue;
        Part part = {1, Reading{}};
        if (begin < ends[to]) {
          const Said said = this->said(begin, ends[to]);
          const Context& context = ways[from]->context;
          part = goneOn(said, context);
          if (!part.reading) part = partOf(said, wishesBy(said.signs(), true), context, kSurePart);
          if (!part.reading && !context.isFirst && words_[begin - 1].is("and") && verbOf(said).isEmpty() &&
              !namesSomething(said.signs()))
            part = partOf(said, learned().wishesOf(verbOf(*context.asked->said) + said.signs()), context);
          if (!part.reading && mayBeReason(said, ends[from], ends[to])) part = {kReason, Reading{}};
          if (part.reading && ways[from]->all.about.part && tellsOfAll(*part.reading, said) &&
              std::any_of(words_.begin() + ends[from], words_.begin() + ends[to], isEnd))
            part = {kReason, Reading{}};
          const bool isMore = !context.isFirst && context.steps.value(0).deletes();
          if (part.reading && !isMore && isNamed(*part.reading, said)) continue;  // "The ad and Bob louder"
        }
        const float cost = ways[from]->cost + kPart - std::log(part.likely);
        if (!part.reading || (ways[to] && cost >= ways[to]->cost)) continue;
        Way way = *ways[from];
        way.cost = cost;
        const bool isOther = !way.all.steps.isEmpty() && !part.reading->steps.isEmpty();
        const bool maySeveral = sure_[kSeveral] > kMaybe || whole_.hasMorePlaces();
        if (isOther && !maySeveral) continue;
        if (add(*part.reading, way.all, way.context)) ways[to].emplace(way);
      }
    const bool isNothing =
        !ways.back() || (ways.back()->all.steps.isEmpty() && ways.back()->all.takenBack == 0);
    return isNothing ? Part() : Part{std::exp(kPart - ways.back()->cost), ways.back()->all};
  }

  /// False where it can't be done together with the others.
  static bool add(const Reading& one, Reading& all, Context& context) {
    if (one.steps.isEmpty() && one.takenBack == 0) return !one.asked || one.asked->wish == kRemark;
    const Step next = one.steps.value(0), last = all.steps.value(all.steps.size() - 1);
    const Json changed = next.arguments.value("target_text", Json());
    for (const Step& step : all.steps)  // "Replace “a” with “b” and “b” with “a”"
      if (!changed.is_null() && step.arguments.value("replacement_text", Json()) == changed) return false;
    const bool isFirst = one.takenBack > 0 || next.is("duplicate_composition") || next.is("keep_only");
    if (isFirst && !all.steps.isEmpty()) return false;  // It had to be done before.
    const bool isSame = last.is(next.tool) && last.speaker == next.speaker;
    if (isSame && !last.remark.isEmpty()) all.steps.removeLast();  // "Bob is too quiet, turn him up by 3 dB"
    all.steps << one.steps;
    all.takenBack += one.takenBack;
    if (one.about.part) all.about.part = context.it.part = one.about.part;
    if (next.deletes()) context.it.part.reset();  // "Cut the last sentence and put it first"
    if (!one.about.speaker.isEmpty() && one.about.speaker != kHim)
      all.about.speaker = context.it.speaker = one.about.speaker;
    context.steps = one.steps;
    context.asked = all.asked = one.asked;
    context.isFirst = false;
    return true;
  }

  const KnownRecording& recording_;
  const QString request_;
  const Said whole_;
  const Words& words_;
  const QStringList& signs_;
  const std::vector<float> likely_;
  const std::vector<float> sure_;
  const bool isExample_;
  Context context_{.recording = recording_};
};

/// A known request with what was said in its slots. Empty where that is missing.
QString filled(int number, const QString& request, const KnownRecording& recording,
               const QString& missing = {}) {
  QString label = QString::fromUtf8(wishes()[size_t(number)].label);
  Said said(request, recording);
  said.readAs(number);
  const auto level = said.amount({Amount::Unit::None, Amount::Unit::Decibels}),
             time = said.amount({Amount::Unit::Milliseconds});
  QString speaker = said.speakers().value(0, kHim);
  if (speaker == kHim) speaker = recording.last.speaker;
  if (speaker.isEmpty() && recording.speakers.size() == 1) speaker = recording.speakers[0];
  if (speaker.isEmpty() && (label.startsWith(u"Rename {who}") || label.startsWith(u"Turn {who}")))
    speaker = QStringLiteral("a speaker");
  const auto quoted = [](const QString& text) { return text.isEmpty() ? text : u'"' + text + u'"'; };
  static const QMap<int, QString> places = {{1, "first"}, {2, "second"}, {3, "third"}, {-1, "last"}};
  const std::pair<const char*, QString> values[] = {
      {"{text}", quoted(said.text())},
      {"{other}", said.other().isEmpty() ? missing : quoted(said.other())},
      {"{who}", speaker},
      {"{version}", said.versions().value(0, recording.compositions.value(0))},
      {"{loudness}", level ? QString::number(-std::abs(level->number)) : QStringLiteral("-16")},
      {"{place}", places.value(said.place())},
      {"{level}", level ? QStringLiteral("%1 dB").arg(std::abs(level->number)) : ""},
      {"{time}", time ? QStringLiteral("%1 seconds").arg(time->number / 1000) : QString()}};
  for (const auto& [slot, value] : values) {
    if (const qsizetype at = label.indexOf(QLatin1StringView(slot)), option = label.lastIndexOf(u'[', at);
        at >= 0 && option >= 0 && value.isEmpty())
      label.remove(option, label.indexOf(u']', option) + 1 - option);
    if (!value.isEmpty()) label.replace(QLatin1StringView(slot), value);
  }
  label.remove(u'[').remove(u']');
  return label.contains(u'{') ? QString() : label;
}

/// "How do I rename a speaker?": how many words ask that
int asksHow(const Words& words) {
  static const QStringList phrases = {"show me how to", "tell me how to", "how do i",    "how do you",
                                      "how can i",      "how could i",    "how would i", "how should i",
                                      "how does one",   "where can i",    "how to",      "is there a way to"};
  for (const QString& phrase : phrases) {
    const QStringList asked = phrase.split(u' ');
    if (std::ranges::equal(asked, words.first(std::min(asked.size(), words.size())), {}, {}, &Word::key))
      return int(asked.size());
  }
  return 0;
}

/// What the editor's own buttons do: the way, where somebody asks how or where
struct Way {
  std::initializer_list<const char*> todo;
  std::initializer_list<const char*> thing;
  const char* way;
};
const Way kWays[] = {
    {{"add", "put", "insert", "import", "get"},
     {"music", "jingle", "song", "tune"},
     "Open the editor's tools and choose “Import Background Music” there. Then I can turn it up or down."},
    {{"join", "merge", "combine", "add", "import", "insert", "put"},
     {"recordings", "recording", "files", "file", "episodes", "audio"},
     "Open one of them, and choose “Import audio” above the text. Then drag the other one to its place."},
    {{"where", "find", "see", "get", "make"},
     {"subtitles", "captions", "subs"},
     "Say “Export the subtitles”, and choose “Transcript” in the export."}};
QString wayTo(const Words& words) {
  for (const Way& one : kWays)
    if (isAny(words[0], {"how", "where"}) && hasAny(words, one.todo) && hasAny(words, one.thing))
      return QString::fromUtf8(one.way);
  return {};
}

/// As it is offered, without what may be missing
QString withoutOptions(const char* label) {
  static const QRegularExpression options(QStringLiteral("\\[[^]]*\\]"));
  return QString::fromUtf8(label).remove(options);
}

/// The likeliest wishes to choose from
Understanding near(const QString& request, const KnownRecording& recording, const std::vector<float>& likely,
                   const QString& prompt, bool mayHaveText = true, float least = 0) {
  constexpr qsizetype kMost = 5;
  constexpr float kLeast = 0.0003F, kLeastShare = 0.1F;  ///< the latter of the likeliest
  std::vector<size_t> order(wishes().size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(), [&](size_t wish) { return std::pair(likely[wish], -int(wish)); });
  Question question = {prompt};
  least = std::max(kLeast, least);
  for (const size_t wish : order) {
    if (likely[wish] < least || question.options.size() == kMost) break;
    const QString known = QString::fromUtf8(wishes()[wish].label);
    const bool hasText = known.contains(u"{text}"),
               canBe =
                   (mayHaveText || !hasText) &&
                   (recording.hasSelection || !known.contains(u" this") || known.contains(u"this version")) &&
                   (recording.waitingEdits > 0 || !known.endsWith(u"the edits"));
    const QString label = canBe ? filled(int(wish), request, recording) : QString();
    if (label.isEmpty()) continue;
    if (question.options.isEmpty()) least = std::max(least, kLeastShare * likely[wish]);
    question.options << Question::Option{label, label};
    if (hasText) question.text = label.section(u'"', 1, 1);
  }
  if (question.options.isEmpty()) return Refusal{};
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

/// "How do I move a sentence?": how to ask for it, and a button that does it
Understanding explained(const QString& request, const KnownRecording& recording) {
  const std::vector<float> likely = Request(request, recording).likely();
  const auto known = std::ranges::max_element(wishes(), {}, [&](const Wish& wish) {
    return *wish.label ? likely[size_t(&wish - wishes().data())] : 0;
  });
  const QString label = withoutOptions(known->label);
  if (likely[kCant] > 0.5F)
    return Refusal{wishes()[kCant].read(Said(request, recording), {recording})->refusal};
  if (!label.contains(u"{text}"))
    return near(request, recording, likely,
                QStringLiteral("You can ask me for it, like this. Shall I do it now?"));
  return Question{
      // Which one, isn't said yet.
      .prompt = QStringLiteral("You can ask me for it, like this: %1. Which words shall it be?")
                    .arg(QString(label).replace(QStringLiteral("{text}"), QStringLiteral("“…”"))),
      .completion = QString(label).replace(QStringLiteral("{text}"), u'"' + QString(kBlank) + u'"')};
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

Understanding understand(const QString& text, const KnownRecording& recording) {
  static const QString kUnsure = QStringLiteral("I'm not sure what you want. Did you mean one of these?");
  constexpr float kRather = 0.5F, kPerhaps = 0.15F, kPerhapsMeant = 0.05F;
  constexpr qsizetype kFewest = 3;
  if (text.size() > kLongestRequest) return tooLong();
  const auto isForeign = [](QChar letter) {
    return letter.isLetter() && letter.script() != QChar::Script_Latin;
  };
  if (std::ranges::count_if(text, isForeign) > text.size() / 2)
    return Refusal{QStringLiteral("Sorry, I only understand English.")};
  const Words words = wordsOf(text);
  if (words.isEmpty()) return Refusal{};
  if (const QString way = wayTo(words); !way.isEmpty()) return Refusal{way};
  if (const int how = asksHow(words); how > 0 && how < words.size())
    return explained(text.sliced(words[how].begin).remove(u'?'), recording);
  const Request request(text, recording);
  if (const Read reading = request.read()) {
    if (reading->steps.isEmpty() && reading->takenBack == 0)
      return reading->refusal.isEmpty()
                 ? near(text, recording, request.likely(), kUnsure, true, kPerhapsMeant)
                 : Refusal{reading->refusal, request.thanks()};
    return Plan{reading->steps, reading->about, reading->asked, reading->takenBack};
  }
  const std::vector<float> likely = request.likely();
  for (size_t i = 0; i < wishes().size(); ++i) {  // "Rename this version": to what?
    const bool isMeant = likely[i] > kRather || (likely[i] > kPerhaps && likely[kUnclear] > kRather);
    const QString completion = isMeant && *wishes()[i].missing
                                   ? filled(int(i), text, recording, u'"' + QString(kBlank) + u'"')
                                   : QString();
    if (completion.contains(kBlank))
      return Question{.prompt = QString::fromUtf8(wishes()[i].missing), .completion = completion};
  }
  if (likely[kOtherLanguage] > kRather && words.size() >= kFewest)
    return Refusal{QStringLiteral("Sorry, I only understand English.")};
  return near(text, recording, likely, kUnsure);
}

Understanding understandOtherwise(const QString& text, const KnownRecording& recording) {
  return near(text, recording, Request(text, recording).likely(),
              QStringLiteral("That isn't said in the recording now. Did you mean one of these?"), false);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

QStringList actionCatalog() {
  QStringList catalog;
  for (const Wish& wish : wishes()) {
    const QString label =
        withoutOptions(wish.label).replace(QStringLiteral("{loudness}"), QStringLiteral("-16"));
    if (!label.isEmpty() && !label.contains(u'{') && !label.contains(u" this") && !label.endsWith(u'?'))
      catalog << label;
  }
  return catalog;
}
