#include "backend/assistant/language/understanding.h"

#include <QDataStream>
#include <QRegularExpression>
#include <cmath>
#include <numeric>

#include "backend/assistant/language/deeds.h"
#include "backend/assistant/learning/learned_wishes.h"
#include "core/values/sentence_end.h"

namespace {

/// So likely a wish must be, and one of several: who isn't understood rather wants to be asked.
constexpr float kSure = 0.8F, kSurePart = 0.7F;

/// What was learned from the examples
struct Learned {
  Classifier wishes, texts, manners;
  QMap<quint64, quint8> examples;  ///< by their content: the wish
  QList<quint32> companions;       ///< the words that go with each wish, in order
};
const Learned& learned();

/// "Relpace" as "replace": a word that no example has, where one is a slip away
QString putRight(const QString& word) {
  constexpr qsizetype kShortest = 4;
  const auto isKnown = [](const QString& word) { return learned().wishes.knows(hintOf(word)); };
  if (word.size() < kShortest || !word[0].isLower() || isKnown(word)) return word;
  for (qsizetype i = 0; i + 1 < word.size(); ++i) {  // Two letters have changed places.
    QString other = word;
    std::swap(other[i], other[i + 1]);
    if (isKnown(other)) return other;
  }
  for (qsizetype i = 1; word.size() > kShortest && i <= word.size(); ++i) {  // One is missing, or too much.
    if (const QString other = QString(word).remove(i, 1); i < word.size() && isKnown(other)) return other;
    for (char16_t letter = u'a'; letter <= u'z'; ++letter)
      if (const QString other = QString(word).insert(i, letter); isKnown(other)) return other;
  }
  return word;
}
/// How likely each wish is for these words
std::vector<float> wishesOf(QStringList signs) {
  for (QString& sign : signs) sign = putRight(sign);
  return learned().wishes(hintsOf(signs));
}

const Learned& learned() {
  static const Learned learned = [] {
    QByteArray bytes = learnedWishes().toByteArray();
    Learned learned;
    learned.wishes = Classifier::readFrom(bytes);
    learned.texts = Classifier::readFrom(bytes);
    learned.manners = Classifier::readFrom(bytes);
    QDataStream rest(bytes);
    rest >> learned.examples >> learned.companions;
    return learned;
  }();
  return learned;
}

/// What stands among the examples is meant as it says there.
std::optional<size_t> exampleWith(const QStringList& signs) {
  const auto example = learned().examples.find(contentOf(signs));
  return example == learned().examples.end() ? std::nullopt : std::optional<size_t>(*example);
}
std::vector<float> wishesBy(const QStringList& signs, bool isPart) {
  const auto example = exampleWith(signs);
  if (!example || (isPart && !isWish(int(*example)))) return wishesOf(signs);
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

/// "Is there music?", and not "can you ...": that wants to have it done.
bool asksAt(const Words& words, int at) {
  while (isAny(words.value(at), {"hm", "hmm", "ok", "okay", "so", "um", "uh", "oh", "well", "and", "but",
                                 "hey", "wait", "now", "lol"}))
    ++at;
  const Word first = words.value(at), next = words.value(at + 1);
  const auto end = std::find_if(words.begin() + std::min<qsizetype>(at, words.size()), words.end(), isEnd);
  return isAny(first, {"is", "are", "was", "were", "did", "does", "am", "how's", "who's", "where's"}) ||
         (first.is("how") && isAny(next, {"do", "does", "can", "could", "would", "should", "to"})) ||
         (isAny(first, {"do", "have"}) && isAny(next, {"i", "we", "you", "they", "anybody"})) ||
         (isAny(first, {"can", "could", "should", "must"}) && isAny(next, {"i", "it", "they"})) ||
         (end != words.end() && end->text == u"?" && !next.is("about") &&
          (isAny(first, {"what", "what's", "which", "who", "why", "how", "do"}) ||
           (isAny(first, {"would", "will"}) && !isAny(next, {"you", "it"}))));
}

bool asksSomething(const Words& words) {
  for (int at = 0; at < words.size(); ++at)
    if ((at == 0 || words[at - 1].kind == Word::Kind::Break) && asksAt(words, at)) return true;
  return false;
}

/// Whether it names a text, an amount or a version. What is only told needs none of them.
bool namesSomething(const QStringList& signs, bool mayCount = false) {
  return std::ranges::any_of(signs, [&](const QString& sign) {
    return sign == u"TEXT" || sign == u"VERSION" || (!mayCount && (sign == u"NUMBER" || sign == u"TIME"));
  });
}

/// One wish or several, with what they go on from
class Request {
 public:
  Request(const QString& request, const KnownRecording& recording)
      : recording_(recording),
        whole_(request, recording),
        words_(whole_.words()),
        signs_(whole_.signs()),
        likely_(wishesOf(signs_)),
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
    if (whole_.isCorrected()) return std::nullopt;
    Read reading = readAnyhow();
    const QList<Step>& before = recording_.last.plan.steps;
    const bool isInstead =
        reading && !reading->steps.isEmpty() && reading->takenBack == 0 && recording_.last.hasChanged &&
        !before.isEmpty() && reading->asked != recording_.last.plan.asked &&  // "No, half of that"
        (isAny(words_[0], {"no", "nope", "sorry"}) || whole_.has({"instead"})) &&
        before.last().is(reading->steps[0].tool) && !before.last().is("switch_composition");
    if (isInstead) reading->takenBack = 1;  // "No, delete the first sentence"
    if (reading && reading->takenBack > 0 && !before.isEmpty() && before.last().is("rename_speaker"))
      for (Step& step : reading->steps)  // He has his old name then.
        if (step.speaker == before.last().arguments["new_speaker"].get<QString>())
          step.speaker = before.last().speaker;
    if (reading && !recording_.last.hasChanged && isNamed(*reading, whole_)) return std::nullopt;
    if (isExample_ || !reading || !isDone(*reading)) return reading;
    return asksSomething(words_) || mayOnlyTell() || isTakenBack() ? std::nullopt : reading;
  }

  /// Whether it may tell of an edit, or wonder about it: what is said and how it is said count alike.
  bool mayOnlyTell() const {
    constexpr float kMost = 3e-3F, kLeast = 1e-4F;
    const auto odds = [&](float likely) { return (likely + kLeast) / (1 - likely + kLeast); };
    return odds(likely_[kRemark] + likely_[kUnwanted]) * odds(learned().manners(mannerOf(signs_))[1]) > kMost;
  }

  /// What is said last holds: "this is funny, so please do not cut it". "But don't change his voice" is a
  /// limit.
  bool isTakenBack() const {
    auto end = int(words_.size());
    while (end > 0 && words_[end - 1].kind == Word::Kind::Break) --end;
    int begin = end;
    while (begin > 0 && words_[begin - 1].kind != Word::Kind::Break) --begin;
    return begin > 0 && !words_[begin].is("but") && wishesOf(said(begin, end).signs())[kUnwanted] > kSure;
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
      const auto part = wishesOf(said(begin, end).signs());
      for (size_t i = 0; i < likely.size(); ++i) likely[i] = std::max(likely[i], part[i]);
    }
    return likely;
  }

 private:
  Read readAnyhow() const {
    constexpr float kDoubt = 0.4F;
    if (const Part part = partOf(whole_, sure_, context_); part.reading) return part.reading;
    if (sure_[kRemark] + sure_[kCant] + sure_[kUnwanted] + sure_[kUnclear] + sure_[kLimited] > kDoubt)
      return std::nullopt;  // Taken back, or limited
    if (Read main = readMain()) return main;
    return readParts();
  }

  struct Part {
    float likely = 0;
    Read reading = {};  ///< nothing where it isn't clear
  };

  /// What it comes to as one of the wishes, if that has a use for all that is named.
  Read readAs(size_t wish, const Said& text, const Context& context) const {
    const auto said = std::make_shared<Said>(text);
    const bool isInstead = wish == kOnly || wish == kInstead;
    if (!isInstead && wish != kAlso) said->readAs(int(wish), learned().texts);
    Read reading = isInstead || wish == kAlso ? readAgain(said, context, isInstead)
                                              : wishes()[wish].read(*said, context);
    if (!reading || (isDone(*reading) && !confine(*reading, *said, context)) ||
        !said->isUsed(!isDone(*reading)))
      return std::nullopt;
    if (isDone(*reading) && !isExample_ && !isExplained(*said, int(wish))) return std::nullopt;
    const bool isUnnamed = needsObject(int(wish)) && said->namesOnlyIt(),  // "Remove it completely"
        isInCopy = said->has({"copy"}) && !isOfVersions(int(wish)) &&
                   !context.steps.value(0).is("duplicate_composition");  // "Delete the ad in the copy"
    const bool isSought =
        said->has({"find", "select", "highlight"}) && !reading->steps.value(0).is("detect_breaths") &&
        !said->has({"delete", "remove", "cut", "and", "then"});  // "Find the sentence about ..."
    if (isDone(*reading) && (isUnnamed || isInCopy || isSought)) return std::nullopt;
    nameHim(*reading, context.it.speaker);
    if (!reading->asked) reading->asked = std::make_shared<const Asked>(Asked{int(wish), said});
    return reading;
  }

  /// Whether a part is only named: nobody said that it shall go.
  static bool isNamed(const Reading& reading, const Said& said) {
    return reading.steps.value(0).deletes() && said.isOnlyName();
  }

  /// Whether everything goes that somebody says
  static bool takesAll(const Reading& reading) {
    const Step step = reading.steps.value(0);
    const bool isPlaced = step.deletes() && !step.places.isEmpty();
    return step.is("delete_speaker") ||
           (isPlaced && step.places[0].target.isEvery && step.places[0].target.text.isEmpty());
  }

  /// Whether anything is done, and not only told
  static bool isDone(const Reading& reading) {
    return reading.takenBack > 0 || !std::ranges::all_of(reading.steps, isHarmless);
  }

  /// Whether each of its words goes with that wish
  static bool isExplained(const Said& said, int wish) {
    const auto goesWith = [&](const QString& sign) {
      return std::ranges::binary_search(learned().companions, companionOf(sign, wish));
    };
    return std::ranges::all_of(said.signsWithoutTexts(), [&](const QString& sign) {
      return sign.isEmpty() || !sign[0].isLower() || isSmallWord(sign) || goesWith(sign) ||
             goesWith(putRight(sign)) || isSmallWord(putRight(sign));
    });
  }

  /// Wishes that come to the same are one.
  Part partOf(const Said& said, const std::vector<float>& likely, const Context& context,
              float least = kSure) const {
    constexpr float kLeast = 0.06F, kRather = 0.4F;
    QList<Part> parts;
    float left = 1;
    for (size_t wish = 0; wish < wishes().size(); ++wish) {
      if (likely[wish] < kLeast) continue;
      const Read reading = readAs(wish, said, context);
      float likelyOne = likely[wish];
      if (reading && likelyOne < kSure && reading->asked && reading->asked->said->ownTexts() > 0)
        likelyOne = std::max(likelyOne, wishesOf(reading->asked->said->signsWithoutTexts())[wish]);
      if (!reading && isWish(int(wish))) left -= likely[wish];  // It can't be meant: the others share that.
      if (!reading) continue;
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
    if (best == parts.end()) return {};
    if (best->likely >= kRather) best->likely /= left;
    return best->likely >= least ? *best : Part();
  }

  /// The last wish once more, with what is said now: "and Bob too", "no, 3 dB"
  Read readAgain(const std::shared_ptr<Said>& said, const Context& context, bool isInstead) const {
    if (!context.asked || (isInstead && !recording_.last.hasChanged)) return std::nullopt;
    const bool isRemoved = !context.steps.isEmpty() && context.steps.last().deletes(),
               isBeside = isRemoved && said->has({"next", "before", "after", "previous"});
    const bool isAfter = said->has({"after", "behind"}), isBefore = said->has({"before", "front"});
    if ((isBeside && isAfter && isBefore) || (isInstead && said->has({"other"}))) return std::nullopt;
    if (isInstead && (isAny(said->words()[0], {"then", "and", "also"}) || said->has({"now"}) ||
                      (said->has({"it"}) && (isAfter || isBefore))))
      return std::nullopt;  // "Now the last one"
    for (const char* const way :
         {"not", "other", "opposite", "half", "up", "down", "louder", "quieter", "faster", "slower", "later"})
      if (!isInstead && said->has({way}) && !context.asked->said->has({way}))
        return std::nullopt;                            // "And Bob up"
    int wish = isBeside ? kPart : context.asked->wish;  // "And the next one"
    for (const auto& [after, before] : kSides)          // "The same after “checkout”"
      if (isAfter != isBefore && (wish == after || wish == before)) wish = isAfter ? after : before;
    const auto& before = context.asked->said;
    said->readAs(wish, learned().texts);
    const bool isPair = !before->text().isEmpty() && !before->other().isEmpty(),
               isRenamed = !isPair && !before->other().isEmpty();
    // "And “scale” too": with what? And nobody gets the other one's name.
    if ((isRenamed && said->other().isEmpty()) || (isPair && !isInstead && said->ownTexts() == 1))
      return std::nullopt;
    if (!isBeside) said->goOnFrom(*before);
    const bool isNext = isRemoved && !isInstead && context.isFirst && said->countWithout(before->place());
    Read reading = wishes()[size_t(wish)].read(*said, context);
    const bool isSame = reading && reading->steps == context.steps && isDone(*reading);
    const bool takesMore = reading && takesAll(*reading) && !takesAll({.steps = context.steps});
    if (!reading || takesMore || reading->steps.isEmpty() || (isSame && !isNext) || !said->isUsed())
      return std::nullopt;
    const bool isElsewhere = isBeside || (said->ownTexts() == 0 && before->ownTexts() > 0);
    if (!isInstead && isElsewhere && !said->hasOnlySmallWords())
      return std::nullopt;  // "After the scale, too"
    if (isInstead && !reading->steps[0].is("switch_composition")) reading->takenBack = 1;
    reading->asked = std::make_shared<const Asked>(Asked{wish, said});
    return reading;
  }

  /// "... and Ann by 2 dB", in the same request
  Part goneOn(const Said& text, const Context& context) const {
    constexpr float kLikely = 0.4F;
    constexpr qsizetype kLongest = 8;
    if (context.isFirst || !context.asked || text.signs().size() > kLongest) return {};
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

  /// Where it is clear what is wanted, other names may stand in what is told beside it: "turn Bob down, I
  /// can't hear Ann".
  Read readMain() const {
    constexpr float kCertain = 0.9F, kDoubt = 0.35F;
    const auto wish = size_t(std::ranges::max_element(sure_) - sure_.begin());
    if (sure_[wish] < kSure || sure_[wish] < sure_[kSeveral] || wish >= wishes().size() ||
        (wish >= kRemark && wish <= kUnclear))
      return std::nullopt;
    Said whole = whole_;
    whole.readAs(int(wish), learned().texts);
    const bool isWhole = isExplained(whole, int(wish));
    if (whole.mayGoOn() || (!isWhole && sure_[wish] < kCertain)) return std::nullopt;
    std::vector<Said> parts;
    std::vector<std::vector<float>> likely;
    for (int begin = 0, end = 0; begin < words_.size(); begin = end + 1) {
      for (end = begin; end < words_.size() && !(whole_.isJoint(end) && !words_[end].is("and"));) ++end;
      if (begin == end) continue;
      parts.push_back(said(begin, end));
      likely.push_back(wishesOf(parts.back().signs()));
    }
    Part best;
    size_t main = 0;
    for (size_t i = 0; i < parts.size(); ++i)
      if (likely[i][wish] >= std::max(kSurePart, best.likely))
        if (const Read reading = readAs(wish, parts[i], context_)) {
          best = {likely[i][wish], reading};
          main = i;
        }
    if (!best.reading || best.reading->steps.value(0).is("keep_only")) return std::nullopt;  // All else goes.
    QStringList others = signs_;
    for (const QString& sign : parts[main].signs()) others.removeOne(sign);
    for (size_t i = 0; i < parts.size(); ++i) {
      if (i == main) continue;
      const Read own = partOf(parts[i], likely[i], context_, kSurePart).reading;  // "..., calm the breaths"
      const bool isAnother =
                     own && isDone(*own) && !own->steps.value(0).is(best.reading->steps.value(0).tool),
                 isWhich = parts[i].place() != 0 || parts[i].has({"one", "ones"});  // "..., the one for her"
      const float limits = likely[i][kUnwanted] + likely[i][kLimited] + likely[i][kUnclear];
      if (isAnother || (!isWhole && (isWhich || limits > kDoubt))) return std::nullopt;
    }
    return namesSomething(others) ? std::nullopt : best.reading;
  }

  /// Several wishes, one after the other: the way of splitting them that is likeliest
  Read readParts() const {
    constexpr size_t kMost = 8;
    constexpr float kPart = 0.5F, kMaybe = 0.05F;
    const bool maySeveral = sure_[kSeveral] > kMaybe || (whole_.hasMorePlaces() && !whole_.hasTimes());
    std::vector<int> ends = {0};
    for (int at = 1; at < words_.size() && ends.size() < kMost; ++at)
      if (whole_.isJoint(at) && at > ends.back() + 1 && !(words_[at].is("plus") && numberAt(words_, at + 1)))
        ends.push_back(at);
    ends.push_back(int(words_.size()));
    struct Way {
      float cost = 0;
      Reading all = {};
      Context context;
    };
    std::vector<std::optional<Way>> ways(ends.size());
    ways[0].emplace(Way{.cost = 0, .context = context_});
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
          const bool isMore = !context.isFirst && context.steps.value(0).deletes();
          if (part.reading && part.reading->asked && (!isMore || takesAll(*part.reading)) &&
              isNamed(*part.reading, *part.reading->asked->said))
            continue;  // "The first sentence and Bob louder"
          const bool isTold = part.reading && part.reading->steps.isEmpty() && part.reading->takenBack == 0;
          const bool isAnother = said.place() != 0 || said.has({"one"});  // "And the one after it"
          if (isTold && (namesSomething(said.signs(), true) || isAnother)) continue;
        }
        const float cost = ways[from]->cost + kPart - std::log(part.likely);
        if (!part.reading || (ways[to] && cost >= ways[to]->cost)) continue;
        Way way = *ways[from];
        way.cost = cost;
        if (!way.all.steps.isEmpty() && !part.reading->steps.isEmpty() && !maySeveral) continue;
        if (add(*part.reading, way.all, way.context)) ways[to].emplace(way);
      }
    const bool isNothing =
        !ways.back() || (ways.back()->all.steps.isEmpty() && ways.back()->all.takenBack == 0);
    return isNothing ? std::nullopt : Read(ways.back()->all);
  }

  /// False where it can't be done together with the others.
  static bool add(const Reading& one, Reading& all, Context& context) {
    const bool isTold = one.steps.isEmpty() && one.takenBack == 0;
    const bool isRemark = one.asked && one.asked->wish == kRemark;
    if (isTold) return !one.asked || isRemark;
    const Json changed = one.steps.isEmpty() ? Json() : one.steps[0].arguments.value("target_text", Json());
    const bool isGone = !all.steps.isEmpty() && all.steps.last().deletes();
    if (isGone && !one.steps.isEmpty() && !one.steps[0].places.isEmpty() && !one.steps[0].is("go_to_words") &&
        one.asked && one.asked->said->has({"it"}))
      return false;                     // "Cut the last sentence and put it first"
    for (const Step& step : all.steps)  // "Replace “a” with “b” and “b” with “a”"
      if (!changed.is_null() && step.arguments.value("replacement_text", Json()) == changed) return false;
    const bool isWhole =
        !one.steps.isEmpty() && (one.steps[0].is("duplicate_composition") || one.steps[0].is("keep_only"));
    const bool isRedo = !one.steps.isEmpty() && one.steps[0].is("redo");
    if (isRedo && all.takenBack > 0) return false;
    if ((one.takenBack > 0 || isWhole) && !all.steps.isEmpty()) return false;  // It had to be done first.
    // "The pauses after “winter” and after “sourdough” to 0.7 s"
    const bool isSame =
        !all.steps.isEmpty() && !one.steps.isEmpty() && all.steps.last().is(one.steps[0].tool);
    if (isSame && all.steps.last().places != one.steps[0].places && !all.steps.last().remark.isEmpty() &&
        one.steps[0].remark.isEmpty())
      return false;
    // "Bob is too quiet, turn him up by 3 dB"
    if (!all.steps.isEmpty() && !one.steps.isEmpty() && all.steps.last().is(one.steps[0].tool) &&
        all.steps.last().speaker == one.steps[0].speaker && !all.steps.last().remark.isEmpty())
      all.steps.removeLast();
    all.steps << one.steps;
    all.takenBack += one.takenBack;
    if (one.about.part) all.about.part = context.it.part = one.about.part;
    if (!one.about.speaker.isEmpty() && one.about.speaker != kHim)
      all.about.speaker = context.it.speaker = one.about.speaker;
    context.steps = one.steps;
    context.asked = all.asked = one.asked;
    context.isFirst = false;
    return true;
  }

  const KnownRecording& recording_;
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
  const Wish& wish = wishes()[size_t(number)];
  Said said(request, recording);
  said.readAs(number, learned().texts);
  QString label = QString::fromUtf8(wish.label);
  const auto loudness = said.amount({Amount::Unit::None, Amount::Unit::Decibels});  // Others may use it, too.
  static const QMap<int, QString> places = {{1, "first"}, {2, "second"}, {3, "third"}, {-1, "last"}};
  said.readAs(number, learned().texts);
  const auto time = said.amount({Amount::Unit::Milliseconds});
  const auto level =
      loudness && (!loudness->is(Amount::Unit::None) || !loudness->isOfOthers) ? loudness : std::nullopt;
  QString speaker = said.speakers().value(0, kHim);
  if (speaker == kHim) speaker = recording.last.speaker;
  if (speaker.isEmpty() && recording.speakers.size() == 1) speaker = recording.speakers[0];
  const bool isAsked = label.startsWith(u"Rename {who}") || label.startsWith(u"Turn {who}");
  if (speaker.isEmpty() && isAsked) speaker = QStringLiteral("a speaker");
  const std::pair<const char*, QString> values[] = {
      {"{text}", said.text().isEmpty() ? QString() : u'"' + said.text() + u'"'},
      {"{other}", said.other().isEmpty() ? missing : u'"' + said.other() + u'"'},
      {"{who}", speaker},
      {"{version}", said.versions().value(0, recording.compositions.value(0))},
      {"{loudness}", loudness ? QString::number(-std::abs(loudness->number)) : QStringLiteral("-16")},
      {"{place}", places.value(said.place())},
      {"{level}", level ? QStringLiteral("%1 dB").arg(std::abs(level->number)) : QString()},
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

/// "How do I rename a speaker?", "is there a way to ...": how many words ask that
int asksHow(const Words& words) {
  const auto is = [&](int at, std::initializer_list<const char*> any) { return isAny(words.value(at), any); };
  if (is(0, {"show", "tell"}) && is(1, {"me"}) && is(2, {"how"})) return is(3, {"to"}) ? 4 : 5;
  const bool isAsked = is(0, {"how"}) && is(1, {"do", "does", "can", "could", "would", "should"}) &&
                       is(2, {"i", "we", "you", "one"});
  if (isAsked || (is(0, {"where"}) && is(1, {"can"}) && is(2, {"i"}))) return 3;
  if (is(0, {"how"}) && is(1, {"to"})) return 2;
  return is(0, {"is"}) && is(1, {"there"}) && is(2, {"a"}) && is(3, {"way"}) ? 5 : 0;
}

/// The likeliest wishes to choose from
Understanding near(const QString& request, const KnownRecording& recording, const std::vector<float>& likely,
                   bool mayHaveText, bool isHow = false, float atLeast = 0) {
  constexpr qsizetype kMost = 5;
  constexpr float kLeast = 0.0003F, kLeastShare = 0.1F;  ///< the latter of the likeliest
  std::vector<int> order(likely.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(), [&](int wish) { return std::pair(likely[size_t(wish)], -wish); });
  Question question = {
      isHow         ? QStringLiteral("You can ask me for it, like this. Shall I do it now?")
      : mayHaveText ? QStringLiteral("I'm not sure what you want. Did you mean one of these?")
                    : QStringLiteral("That isn't said in the recording now. Did you mean one of these?")};
  float least = std::max(kLeast, atLeast);
  for (const int wish : order) {
    if (likely[size_t(wish)] < least || question.options.size() == kMost) break;
    if (size_t(wish) >= wishes().size()) continue;
    const QString known = QString::fromUtf8(wishes()[size_t(wish)].label);
    const bool canBe =
        !known.isEmpty() && (mayHaveText || !known.contains(u"{text}")) &&
        (recording.hasSelection || !known.contains(u" this") || known.contains(u"this version")) &&
        (recording.waitingEdits > 0 || !known.endsWith(u"the edits"));
    if (const QString label = canBe ? filled(wish, request, recording) : QString(); !label.isEmpty()) {
      question.options << Question::Option{label, label};
      if (known.contains(u"{text}")) question.text = label.section(u'"', 1, 1);
    }
    if (question.options.size() == 1) least = std::max(least, kLeastShare * likely[size_t(wish)]);
  }
  const auto known = std::ranges::find_if(
      order, [&](int wish) { return size_t(wish) < wishes().size() && *wishes()[size_t(wish)].label; });
  const QString label = QString::fromUtf8(wishes()[size_t(*known)].label);
  if (isHow && label.contains(u"{text}")) {  // "How do I move a sentence?" Which one, isn't said yet.
    static const QRegularExpression options(QStringLiteral("\\[[^]]*\\]"));
    const QString request = QString(label).remove(options);
    return Question{
        .prompt = QStringLiteral("You can ask me for it, like this: %1. Which words shall it be?")
                      .arg(QString(request).replace(QStringLiteral("{text}"), QStringLiteral("“…”"))),
        .completion = QString(request).replace(QStringLiteral("{text}"), u'"' + QString(kBlank) + u'"')};
  }
  if (question.options.isEmpty()) return Refusal{};
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

Understanding understand(const QString& text, const KnownRecording& recording) {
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
  if (const int how = asksHow(words); how > 0 && how < words.size()) {
    const QString rest = text.sliced(words[how].begin).remove(u'?');
    const std::vector<float> likely = Request(rest, recording).likely();
    if (likely[kCant] > kRather)
      return Refusal{wishes()[kCant].read(Said(rest, recording), {recording})->refusal};
    if (const Understanding known = near(rest, recording, likely, true, true);
        std::holds_alternative<Question>(known) || !std::get<Refusal>(known).reason.isEmpty())
      return known;
  }
  const Request request(text, recording);
  if (const Read reading = request.read()) {
    if (reading->steps.isEmpty() && reading->takenBack == 0)
      return reading->refusal.isEmpty() ? near(text, recording, request.likely(), true, false, kPerhapsMeant)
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
  return near(text, recording, likely, true);
}

Understanding understandOtherwise(const QString& text, const KnownRecording& recording) {
  return near(text, recording, Request(text, recording).likely(), false);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

QStringList actionCatalog() {
  QStringList catalog;
  for (const Wish& wish : wishes()) {
    static const QRegularExpression options(QStringLiteral("\\[[^]]*\\]"));
    const QString label = QString::fromUtf8(wish.label)
                              .remove(options)
                              .replace(QStringLiteral("{loudness}"), QStringLiteral("-16"));
    if (!label.isEmpty() && !label.contains(u'{') && !label.contains(u" this") && !label.endsWith(u'?'))
      catalog << label;
  }
  return catalog;
}
