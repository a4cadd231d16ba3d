#include "backend/assistant/language/understanding.h"

#include <QRegularExpression>
#include <cmath>
#include <numeric>

#include "backend/assistant/answers.h"
#include "backend/assistant/language/agreement.h"
#include "backend/assistant/language/deeds.h"
#include "backend/assistant/language/labels.h"
#include "backend/assistant/language/learned.h"
#include "backend/assistant/language/rephrasing.h"

namespace {

/// So likely a wish must be, and one of several: who isn't understood rather wants to be asked.
constexpr float kSure = 0.5F, kSurePart = 0.95F;

/// What stands among the examples is meant as it says there.
QList<float> wishesBy(const QStringList& signs) {
  const int example = learned().examples.value(contentOf(signs), wish::Unclear);
  if (example == wish::Unclear) return learned().wishesOf(signs);
  QList<float> likely(wishes().size());
  likely[example] = 1;
  return likely;
}

/// As the likeliest wish to say something else that it is an example of
Said asExample(const Said& said) {
  const QList<float> likely = wishesBy(said.signs());
  std::optional<Said> known;
  float most = 0.001F;
  for (const int wish : {wish::DeleteFromTo, wish::ReplaceText, wish::ReplaceSpoken})
    if (Said one = said; likely[wish] > most && one.readAs(wish)) {
      known = one;
      most = likely[wish];
    }
  Said likeliest = said;
  likeliest.readAs(int(std::ranges::max_element(likely) - likely.begin()));
  return known ? *known : likeliest.ownTexts() == 0 ? said.withDescription() : said;
}

/// Puts in who was spoken of before.
void nameHim(Target& target, const QString& speaker) {
  if (target.speaker == kHim && !target.text.isEmpty()) target.speaker.clear();  // It tells enough.
  if (target.speaker == kHim && !speaker.isEmpty()) target.speaker = speaker;
  for (QList<Target>* const parts : {&target.ends, &target.near})
    for (Target& part : *parts) nameHim(part, speaker);
}
void nameHim(Plan& reading, const QString& speaker) {
  for (Step& step : reading.steps) {
    if (step.speaker == kHim && !speaker.isEmpty()) step.speaker = speaker;
    for (Step::Place& place : step.places) nameHim(place.target, speaker);
  }
  if (reading.about.speaker == kHim) reading.about.speaker = speaker;
}

/// "Is there music?", "don't cut it", "can you hear ...", and not "can you cut ...": that asks for it
bool asksSomething(const Words& words) {
  const bool isAsked = std::ranges::count(words, "?", &Word::text) > 0;
  bool begins = true;
  for (int at = 0; at < words.size(); ++at) {
    const Word &first = words[at], next = words.value(at + 1);
    const bool isOfUs = isAny(next, "you u we"),
               isModal = isAny(
                   first,
                   "can could should must may might shall will would do shouldn't couldn't wouldn't can't"),
               isHeard = isAny(words.value(at + 2), "hear see tell know think explain say recommend");
    if (begins &&
        (isAny(first, "don't never is are was were did does am how how's who who's why where's what's") ||
         (isModal && (isOfUs ? isHeard : isAsked || next.is("i"))) ||
         (isAsked && isAny(first, "what which where have has had isn't aren't still"))))
      return true;
    begins = first.isBreak() ||
             (begins && isAny(first, "hm hmm ok okay so um uh oh well and but or hey wait now lol"));
  }
  return false;
}

/// What is only heard, shown or opened
bool leavesAll(const Step& step) {
  return leavesRecording(step.tool) || step.is("switch_composition") || step.tool.starts_with("set_play");
}

/// "Never mind the ad, remove the ums"
bool hasOrder(const Words& words) {
  return std::ranges::any_of(words,
                             [](const Word& word) { return word.isPlain() && beginsAsRequest(word.text); });
}

/// What asks for the last one once more
bool isAgain(int wish) { return isOneOf(wish, {wish::Also, wish::Only, wish::Instead}); }

/// What is said as this wish, which those who go on from it know then
Read planOf(int wish, const std::shared_ptr<const Said>& said, const Context& context) {
  Read plan = wishes()[wish].read(*said, context);
  if (plan && !plan->asked) plan->asked = std::make_shared<const Asked>(Asked{wish, said});
  return plan;
}

/// What an open request is shown with where a text is missing
const QString kOpen = "…";

/// "Rename this version": to what? Nothing where nothing is missing
std::optional<Question> missing(int wish, const Said& said, const KnownRecording& recording) {
  const Wish& one = wishes()[wish];
  const auto completed = [=](const QString& typed) -> Read {
    const auto whole = std::make_shared<Said>(said);
    whole->readAs(wish);
    if (!typed.isEmpty()) whole->complete(typed);
    return planOf(wish, whole, {.recording = recording, .last = recording.last.plan});
  };
  if (!*one.missing || completed({}) || !completed(kOpen)) return std::nullopt;
  return Question{.prompt = QString::fromUtf8(one.missing), .completed = completed};
}

Refusal leftAsItIs() { return {"All right, I leave it as it is."}; }

/// One wish or several, with what they go on from
class Request {
 public:
  Request(const Said& request, const KnownRecording& recording)
      : recording_(recording),
        whole_(asExample(request)),
        words_(whole_.words()),
        signs_(whole_.signs()),
        sure_(wishesBy(signs_)),
        likely_(std::ranges::max(sure_) < 1 ? sure_ : learned().wishesOf(signs_)) {}

  /// What it wants, if that is clear: as one wish, or as several, with nothing between them that only talks
  Read read() const {
    Read each;
    for (const Said& one : whole_.eachPlace()) {
      Read reading = Request(one, recording_).read();
      if (each && reading) reading->steps = each->steps + reading->steps;
      each = reading;
      if (!each) break;
    }
    if (each) return each;
    const Part part = partOf(whole_, sure_, context_);
    return wanted(part.reading ? part : readParts());
  }

  /// The likeliest wishes to choose from
  Understanding near(const QString& prompt, float least = 1e-4F) const {
    constexpr char kCantHear[] = "I can't hear the recording: I only know its words, lengths and levels.";
    constexpr qsizetype kMost = 5;
    constexpr float kIdle = 0.85F;
    if (const auto parts = this->parts(); !parts.isEmpty() && likely_[wish::Several] > kSure)
      return Request(whole_.with(words_.first(parts[0].second)), recording_).near(prompt, least);
    const bool asks = asksSomething(words_) && !isAny(words_[0], "don't never"),
               isOfSound = asks || whole_.hasThingAtTime(), areWaiting = recording_.waitingEdits > 0;
    // "Never mind", "Nora did a good job on this one"
    const float idle = likely_[wish::Remark] + likely_[wish::Unwanted] +
                       (areWaiting ? 0 : likely_[wish::Discard] + likely_[wish::Apply]);
    if (!isOfSound && idle > kIdle) return leftAsItIs();
    if (asks) least = std::max(least, kSure);  // Nobody wants to choose what was asked.
    QList<float> guesses = likely_;
    guesses[wish::BringBack] += guesses[wish::Undo] + guesses[wish::Discard];  // One may be named.
    if (!areWaiting) guesses[wish::BringBack] = guesses[wish::Apply] = guesses[wish::Discard] = 0;
    if (recording_.last.undone.isEmpty()) guesses[wish::Redo] = 0;
    std::vector<int> order(guesses.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::sort(order, std::greater(), [&](int wish) { return std::pair(guesses[wish], -wish); });
    const QString told = isOfSound ? QString::fromLatin1(kCantHear) : QString();
    Question question = {told.isEmpty() ? prompt : told + " Shall I do one of these?"};
    int first = 0;  ///< the wish of the first option
    for (const int wish : order) {
      if (guesses[wish] < least || question.options.size() == kMost) break;
      const Read reading = offered(wish);
      const auto open = reading ? std::nullopt : missing(wish, whole_, recording_);
      if (!reading && !open) continue;
      const bool isAnyPart =
          reading && !recording_.hasSelection &&
          std::ranges::count(reading->steps.value(0).places, Target(), &Step::Place::target) > 0;
      const QString label = labelOf(reading ? *reading : *open->completed(kOpen));
      if (isAnyPart || std::ranges::count(question.options, label, &Question::Option::label) > 0) continue;
      if (question.options.isEmpty()) first = wish;
      question.options << Question::Option{
          label, std::make_shared<const Understanding>(reading ? Understanding(*reading) : *open)};
    }
    if (question.options.isEmpty()) return !isOfSound && idle > kSure ? leftAsItIs() : Refusal{told};
    const QStringList left = leftOut(question.options[0].label, first);
    if (told.isEmpty() && left.size() == 1 && beginsAsRequest(words_[0].text))
      question.prompt = "I don't know what to do about “" + left[0] + "”. Shall I do the rest?";
    question.options << noneOfThese();
    return question;
  }
  const QList<float>& likely() const { return likely_; }

 private:
  struct Part {
    float likely = 0;
    Read reading = {};         ///< nothing where it isn't clear
    bool isExplained = false;  ///< There is a use for each word.
  };

  /// What a button does that offers it as this wish: all that was said, or what the wish usually means.
  /// Nothing where it is limited, or turned round, in words that the wish has no use for: that would do more.
  Read offered(int wish) const {
    KnownRecording offering = recording_;
    offering.last.offersNothing = false;  // "Yes" may be to edits that wait: here they are offered.
    const Context context = {.recording = offering, .last = context_.last};
    const auto limits = [=](const QString& sign) { return limitsRequest(sign) && !goesWith(sign, wish); };
    for (const Said& one : {whole_, whole_.with({Word{.kind = Word::Kind::Break}})}) {
      const auto said = std::make_shared<Said>(one);
      said->readAs(wish);
      Read reading = planOf(wish, said, context);
      const bool isLess = reading ? isOtherWay(*reading, *said) || !keepWithin(*reading, *said)
                                  : isOneOf(wish, {wish::DeleteSpeaker, wish::KeepSpeaker});
      if (isLess || std::ranges::any_of(said->leftOver(), limits)) return std::nullopt;
      if (!reading || !isDeed(*reading)) continue;
      nameHim(*reading, context_.last.about.speaker);
      return reading;
    }
    const Read again = isAgain(wish) ? readAs(wish, whole_, context_) : std::nullopt;
    return again && (!whole_.hasJoint() || explains(*again)) ? again : std::nullopt;
  }
  /// How many words are left that don't go with a wish
  static qsizetype strangers(const Said& said, int wish, bool withThings = true) {
    return std::ranges::count_if(said.leftOver(withThings),
                                 [=](const QString& sign) { return !goesWith(sign, wish); });
  }
  static bool explains(const Plan& plan) { return strangers(*plan.asked->said, plan.asked->wish) == 0; }
  /// What is named, and a button neither says nor has a use for
  QStringList leftOut(const QString& label, int wish) const {
    const QString told = plainText(label);
    QStringList left;
    for (const Word& word : words_)
      if (!word.key.isEmpty() && !isSmall(word) && !beginsAsRequest(word.text) &&
          !told.contains(withoutPossessive(word.key)) && !goesWith(stemOf(word.key), wish))
        left << word.text;
    return left;
  }

  /// What is said one after the other, from one word to another
  QList<std::pair<int, int>> parts() const {
    constexpr qsizetype kMost = 8;
    QList<std::pair<int, int>> parts = {{}};
    for (int at = 0; at < words_.size(); ++at) {
      const bool isBreak = words_[at].isBreak();
      if (whole_.isJoint(at) && !isBreak) parts << std::pair(at, at);
      auto& [begin, end] = parts.last();
      end = at + 1;
      if (begin == at && isAny(words_[at], "and then also plus")) begin = end;
      if (isBreak) parts << std::pair(end, end);
    }
    parts.removeIf([](const auto& part) { return part.first == part.second; });
    return parts.size() < 2 || parts.size() > kMost ? QList<std::pair<int, int>>() : parts;
  }

  /// What an edit takes back, and nothing where it only seems to be asked for
  Read wanted(const Part& part) const {
    const Read& reading = part.reading;
    if (!reading || (!recording_.last.hasChanged && isNamed(*reading, whole_))) return std::nullopt;
    const Target gone = reading->steps.value(0).places.value(0).target;
    const bool isByTime = gone.kind == Target::Kind::Time || gone.near.value(0).kind == Target::Kind::Time;
    if (reading->steps.value(0).deletes() && isByTime && whole_.hasThingAtTime()) return std::nullopt;
    return isDone(*reading) && !isWanted(part) ? std::nullopt : reading;
  }

  /// Whether an edit is asked for, or it only seems so. The weights part best the one from the other.
  bool isWanted(const Part& part) const {
    constexpr float kEnough = 23, kEnoughShort = 17, kEnoughExplained = 21.5F, kEnoughOrder = 16.5F,
                    kEnoughParts = 15, kTells = 1.2F, kOther = 1.5F, kAsks = 13.5F, kTakesBack = 15,
                    kLeavesAll = 6, kUnknown = 2, kDoubt = 0.2F, kSureName = 0.75F;
    constexpr qsizetype kShort = 3;
    const Plan& reading = *part.reading;
    const Said& said = *reading.asked->said;
    const QString title = said.title();
    const bool isComplaint = said.names("too") && levelWay(said) != 0,  // "Bob is too quiet"
        isName = reading.steps.value(0).is("rename_speaker") && !title.isEmpty() && title[0].isUpper();
    if ((isComplaint || isName) && part.likely > (isName ? kSureName : kSure) &&
        likely_[wish::Remark] < kDoubt && !signs_.contains(u"?") &&
        !hasAny(words_, "but maybe say says said not") && explains(reading))
      return true;  // What is told can only want that.
    const bool isShort = signs_.size() - signs_.count(QString()) <= kShort,  // Without its full stop
        takesBack =
            !reading.steps.value(0).of.empty() ||  // "Undo the volume change"
            reading.steps.value(0).arguments.contains("about") ||
            (recording_.last.hasChanged && reading.takenBack > 0 && (reading.steps.isEmpty() || isShort) &&
             !leavesAll(context_.last.steps.value(0))),  // Nothing would be.
        editsNothing = std::ranges::all_of(reading.steps, leavesAll) && !isShort,
               isExplained = !whole_.hasJoint() && explains(reading);
    // Whatever the words are that it names: they make it no less clear.
    const bool isOrder = !isShort && said.ownTexts() > 0 && signs_[0] != u"WHO";
    const auto named = isOrder ? learned().wishesOf(said.signs()) : likely_;
    const auto doubt = [&](int wish) { return std::min(likely_[wish], named[wish]); };
    const auto odds = [](float likely) { return std::log((likely + 1e-6F) / (1 - likely + 1e-6F)); };
    const bool isTold =  // "Episode 3 had no pauses"
        !whole_.hasJoint() && (said.ownTexts() == 0 || reading.takenBack == 0) && !hasOrder(words_) &&
        !isAny(words_[0], "can could will undo") &&
        hasAny(words_.mid(0, 4),
               "is are was were am had has have made i i'm we you he she they it's that's there's") &&
        !hasAny(words_, "want like need needs should must please wish enough");
    const float known = takesBack ? kTakesBack : editsNothing ? kLeavesAll : 0;
    const float enough = part.isExplained                  ? kEnoughParts
                         : isShort                         ? kEnoughShort
                         : !isExplained                    ? kEnough
                         : beginsAsRequest(words_[0].text) ? kEnoughOrder
                                                           : kEnoughExplained;
    return odds(std::min(1.0F, part.likely)) - kTells * odds(doubt(wish::Remark) + doubt(wish::Unwanted)) -
               kOther * odds(doubt(wish::Unclear) + doubt(wish::Cant)) + known -
               (asksSomething(words_) || isTold ? kAsks : 0) >
           enough + kUnknown * float(strangers(said, reading.asked->wish));
  }

  /// What it comes to as one of the wishes, if that has a use for all that is named
  Read readAs(int wish, const Said& text, const Context& context) const {
    const auto said = std::make_shared<Said>(text);
    if (!isAgain(wish)) said->readAs(wish);
    Read reading = isAgain(wish) ? readAgain(wish, said, context) : planOf(wish, said, context);
    if (!reading || !keepWithin(*reading, *said) || !said->isUsed(!isDone(*reading)) ||
        !isAsSaid(*reading, *said, context))
      return std::nullopt;
    const Step first = reading->steps.value(0);
    // "Accept my apologies" is about no edit.
    const bool isOther =
        sure_[wish] < 1 && strangers(*said, wish, first.is("accept_pending") || reading->takenBack > 0) > 0;
    if (isDone(*reading) &&
        (isOther || (first.deletes() && !first.composition && said->has("version composition"))))
      return std::nullopt;
    nameHim(*reading, context.last.about.speaker);
    return reading;
  }

  /// Whether a part is only named: nobody said that it shall go.
  static bool isNamed(const Plan& reading, const Said& said) {
    return reading.steps.value(0).deletes() && said.hasOnlySmallWords() &&
           !said.has("out off away without no rid gone go again back up down more less leave keep only stop");
  }

  static bool isDeed(const Plan& reading) { return !reading.steps.isEmpty() || reading.takenBack > 0; }
  /// Whether anything is done, and not only told
  static bool isDone(const Plan& reading) {
    return reading.takenBack > 0 || !std::ranges::all_of(reading.steps, &Step::isRead);
  }

  /// Wishes that come to the same are one.
  Part partOf(const Said& said, const QList<float>& likely, const Context& context,
              float least = kSure) const {
    constexpr float kLeast = 0.06F, kGoesOn = 1.3F, kDoubt = 0.1F, kOtherWay = 0.15F;
    const Words& words = said.words();
    const bool isOrder = beginsAsRequest(words[0].text),
               // What is wanted hangs on no place: "... of Bob's part", "only the first"
        isPlaced = likely[wish::Limited] + likely[wish::Several] > kDoubt;
    auto all = isPlaced ? wishesBy(asExample(said.withoutLimit()).signs()) : likely;
    all[wish::Remark] = isOrder ? 0 : std::min(all[wish::Remark], likely[wish::Remark]);
    if (recording_.last.hasChanged && isAny(words[0], "just only no not") && !hasOrder(words))
      all[wish::Only] += std::exchange(all[wish::Limited], 0);  // "No, just the ums"
    QList<Part> parts;
    for (int wish = 0; wish < wishes().size(); ++wish) {
      const Read reading = all[wish] < kLeast ? std::nullopt : readAs(wish, said, context);
      if (!reading) continue;
      const bool goesOn = isFollowUp(wish) && context.last.asked;
      const float likelyOne = all[wish] * (goesOn ? kGoesOn : 1);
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
    const double change = best->reading->steps.value(0).change;
    for (const Part& other : std::as_const(parts))  // Up, or down?
      if (other.reading->steps.value(0).change != change && other.likely > kOtherWay) return {};
    // An order of which each word is known may be less clear, and is no more and no less than that.
    const bool isKnown = explains(*best->reading);
    if (isKnown && !said.hasJoint()) best->likely += likely[wish::Several];
    if (isKnown && best->reading->takenBack > 0) best->likely += likely[wish::Limited];  // "Undo both"
    return best->likely >= (isOrder && isKnown ? std::min(least, kSure) : least) ? *best : Part();
  }

  /// The last wish once more, with what is said now: "and Bob too", "no, 3 dB"
  Read readAgain(int again, const std::shared_ptr<Said>& said, const Context& context) const {
    const bool isInstead = again != wish::Also && !isAny(said->words().value(0), "now and also then");
    const Plan& last = context.last;
    const Step first = last.steps.value(0);
    if (!last.asked || (isInstead && (!recording_.last.hasChanged || leavesAll(first)))) return std::nullopt;
    const Said& before = *last.asked->said;
    const bool isBeside =  // "And the next one"
        first.deletes() && !said->limit() &&
        (said->has("next previous its") ||
         ((!isInstead || said->names("one sentence line")) && said->has("before after")));
    if (isBeside && said->names("pause gap silence") && last.about.part) {  // "The pause after it"
      Read reading = toPart({.tool = "resize_pause", .arguments = {{"duration_ms", 0}}}, last.about.part,
                            said->names("before previous") ? -1 : 1);
      reading->asked = std::make_shared<const Asked>(Asked{wish::RemovePauses, said});
      return reading;
    }
    const int wish = isBeside ? wish::DeletePart : last.asked->wish, way = levelWay(*said);
    if (!isInstead && way != 0 && way != levelWay(before)) return std::nullopt;  // "And Bob up"
    said->readAs(wish);
    if (!isBeside) said->goOnFrom(before);
    const bool isNext = first.deletes() && !isInstead && said->countWithout(before.place());
    Read reading = planOf(wish, said, context);
    const bool isSame = reading && reading->steps == last.steps && isDone(*reading);
    if (!reading || reading->steps.isEmpty() || (isSame && !isNext)) return std::nullopt;
    if (isInstead) reading->takenBack = 1;
    if (isInstead && first.is("rename_speaker"))  // He is called so again then.
      reading->steps[0].speaker = first.speaker;
    return reading;
  }

  /// "Remove the ums and the ad": what the part before begins with goes for both.
  Words withVerb(const QList<std::pair<int, int>>& parts, qsizetype at, int end) const {
    constexpr qsizetype kMost = 3;
    const auto begins = [](const Word& word) {
      return isAny(word, "the all every any my our his her its both those a these before after");
    };
    const Words part = words_.sliced(parts[at].first, end - parts[at].first);
    while (at > 0 && begins(words_[parts[at].first])) --at;
    const Words before = words_.sliced(parts[at].first, end - parts[at].first);
    const qsizetype verb = std::ranges::find_if(before, begins) - before.begin();
    const bool isThing = begins(part[0]) && verb > 0 && verb <= kMost && !hasOrder(part) &&
                         !hasAny(before, "in during within") && !hasAny(part, kWays) &&
                         !hasAny(part, "is are was can should has have it stay") &&
                         !numberAt(part, int(part.size()) - 1);
    return isThing ? before.first(verb) + part : part;
  }

  /// Several wishes, one after the other: the way of splitting them that is likeliest
  Part readParts() const {
    constexpr float kMaybe = 0.05F, kEach = 0.6F;
    if (whole_.limitsAll() || sure_[wish::Several] < kMaybe) return {};
    const auto parts = this->parts();
    struct Way {
      float likely = 1;
      bool isExplained = true;
      Plan all = {};
      Context context;
    };
    std::vector<std::optional<Way>> ways(size_t(parts.size()) + 1);
    ways[0].emplace(Way{.context = context_});
    for (size_t to = 1; to < ways.size(); ++to)
      for (size_t from = to == ways.size() - 1; from < to; ++from) {
        if (!ways[from]) continue;
        Way way = *ways[from];
        const int end = parts[qsizetype(to) - 1].second;
        const Said said = asExample(whole_.with(withVerb(parts, qsizetype(from), end)));
        const bool isMore = !way.context.isFirst && way.context.last.steps.value(0).deletes();
        const Part part = partOf(said, wishesBy(said.signs()), way.context, kSurePart);
        if (!part.reading || (!isMore && isNamed(*part.reading, said))) continue;  // "The ad and Bob louder"
        way.likely *= kEach * part.likely;
        way.isExplained &= explains(*part.reading) && !leavesAll(part.reading->steps.value(0));
        const bool isLess = ways[to] && way.likely <= ways[to]->likely;
        if (!isLess && add(*part.reading, way.all, way.context)) ways[to].emplace(way);
      }
    return ways.size() > 1 && ways.back()
               ? Part{ways.back()->likely / kEach, ways.back()->all, ways.back()->isExplained}
               : Part();
  }

  /// False where it can't be done together with the others.
  static bool add(const Plan& one, Plan& all, Context& context) {
    if (one.steps.isEmpty() && one.takenBack == 0) return one.asked->wish == wish::Remark;
    if (one.takenBack > 0 && !all.steps.isEmpty()) return false;  // It had to be done before.
    if (one.steps.value(0).is("move_between") && std::ranges::any_of(all.steps, &Step::deletes))
      return false;  // "Cut it and put it at the end" moves it.
    if (all.steps != one.steps) all.steps << one.steps;
    all.takenBack += one.takenBack;
    if (one.about.part) all.about.part = context.last.about.part = one.about.part;
    if (!one.about.speaker.isEmpty()) all.about.speaker = context.last.about.speaker = one.about.speaker;
    context.last.steps = one.steps;
    context.last.asked = all.asked = one.asked;
    context.isFirst = false;
    return true;
  }

  const KnownRecording& recording_;
  const Said whole_;
  const Words& words_;
  const QStringList& signs_;
  const QList<float> sure_;    ///< What stands among the examples is sure.
  const QList<float> likely_;  ///< as the networks see it
  Context context_{.recording = recording_, .last = recording_.last.plan};
};

/// "How do I rename a speaker?"
const QRegularExpression kAskedAbout(
    "^\\W*(((show|tell) me )?how (to|does one|(do|can|could|would|should) (i|you))|"
    "where can i|is there a way to) (?<what>.*)",
    QRegularExpression::CaseInsensitiveOption);

Understanding understoodAs(const QString& text, const KnownRecording& recording) {
  static const QString kUnsure = "I'm not sure what you want. Did you mean one of these?";
  constexpr float kClearly = 0.9F, kRather = 0.5F, kPerhaps = 0.15F, kPerhapsMeant = 0.05F;
  const Said said(text, recording);
  const Words& words = said.words();
  if (words.isEmpty()) return Refusal{};
  if (const QString about = kAskedAbout.match(text).captured("what").remove(u'?'); !about.isEmpty())
    return Request({about, recording}, recording)
        .near("You can ask me for it, like this. Shall I do it now?");
  const Request request(said, recording);
  if (const Read reading = request.read()) {
    if (!reading->steps.isEmpty() || reading->takenBack > 0) return *reading;
    return reading->refusal.isEmpty() ? request.near(kUnsure, kPerhapsMeant)
                                      : Refusal{reading->refusal, said.has("thanks thank thx cheers")};
  }
  if (hasAny(words, "chapter chapters fade fades crossfade reverb echo highlight bookmark"))
    return Refusal{"I can't make chapters, fades or marks, nor soften an echo, so I changed nothing."};
  const QList<float>& likely = request.likely();
  for (int i = 0; i < wishes().size(); ++i) {  // "Rename this version": to what?
    const bool isMeant = likely[i] > kClearly || (likely[i] > kPerhaps && likely[wish::Unclear] > kRather);
    if (const auto question = isMeant ? missing(i, said, recording) : std::nullopt) return *question;
  }
  const bool isEnglish = hasOrder(words) || 3 * std::ranges::count_if(words, isSmall) > words.size();
  if (likely[wish::OtherLanguage] > kRather && !isEnglish)
    return Refusal{"Sorry, I only understand English."};
  const Request last({text.section(" I mean ", -1), recording}, recording);
  return last.near(kUnsure);  // "Louder, no, I mean quieter"
}

/// "What does the ticket cost?": what is said about that. Nothing where nobody asks, or nothing is
Read toldThere(const QString& text, const KnownRecording& recording) {
  const Words words = wordsOf(text);
  Target topic = {.kind = Target::Kind::Sentences, .isTopic = true, .isEvery = true};
  for (const Word& word : words)
    if (!word.key.isEmpty() && !isSmall(word) && recording.said.contains(u' ' + stemOf(word.key)) &&
        signsOf({word}, recording.speakers, QStringList()) != QStringList("WHO"))
      topic.text += word.text + u' ';
  const bool asks = isAny(words.value(0), "what when where who whose which since") && text.endsWith(u'?');
  if (!asks || topic.text.isEmpty()) return std::nullopt;
  return does({.tool = "transcript_lines", .places = {{"target", topic}}});
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

Understanding understand(const QString& asked, const KnownRecording& recording) {
  if (asked.size() > kLongestRequest) return tooLong();
  const QString text = plainly(withQuotes(asked, recording.said));
  const Understanding first = understoodAs(text, recording);
  if (isUnderstood(first)) return first;
  for (const QString& one : otherwise(text, recording))
    if (const Understanding other = understoodAs(one, recording); isUnderstood(other)) return other;
  const Read told = toldThere(text, recording);
  return told ? *told : first;
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

QStringList actionCatalog() {
  return QStringLiteral(
             "Remove filler words|Remove swear words|Smooth out speech mistakes|Trim the beginning and end|"
             "Shorten long pauses|Remove all pauses|Even out the speakers|Even out the loudness of the words|"
             "Make the whole recording louder|Make the whole recording quieter|Set the loudness to -16 LUFS|"
             "Turn the music down|Turn the music up|Remove the music|Put the music on a track of its own|"
             "Reduce the background noise|Remove the background noise|Reduce the breaths|Find the breaths|"
             "Turn on plosive repair|Enhance the voices automatically|Give the voices more bass|"
             "Turn on spatial audio|Delete the first sentence|Delete the last sentence|Remove the ad|"
             "Undo the last edit|Redo|Apply the edits|Discard the edits|Play|Pause|Play from the start|"
             "Play faster|Play slower|Play at normal speed|Turn the player volume up|"
             "Turn the player volume down|Create a new version|Export as MP3|Export the subtitles|"
             "Give feedback")
      .split(u'|');
}
