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
#include "backend/assistant/replies.h"
#include "core/values/sentence_end.h"

namespace {

/// So likely a wish must be, and one of several: who isn't understood rather wants to be asked.
constexpr float kSure = 0.5F, kSurePart = 0.95F;

/// What stands among the examples is meant as it says there.
std::vector<float> wishesBy(const QStringList& signs) {
  const auto example = learned().examples.find(contentOf(signs));
  if (example == learned().examples.end()) return learned().wishesOf(signs);
  std::vector<float> likely(wishes().size());
  likely[*example] = 1;
  return likely;
}

/// Where it says which way something goes, it isn't the other one. What is quoted is cut alike in both ways.
std::vector<float> alike(std::vector<float> likely, const Said& said) {
  static constexpr std::pair<int, int> kWays[] = {{wish::TurnSpeakerUp, wish::TurnSpeakerDown},
                                                  {wish::Louder, wish::Quieter},
                                                  {wish::MusicUp, wish::MusicDown},
                                                  {wish::PlayerUp, wish::PlayerDown},
                                                  {wish::SpeakerFaster, wish::SpeakerSlower},
                                                  {wish::PartFaster, wish::PartSlower}};
  if (!said.names("voice voices say says saying speak spoken aloud audio sound sounds hear"))
    likely[wish::ReplaceText] += std::exchange(likely[wish::ReplaceSpoken], 0.0F);
  const int way = said.way();
  for (const auto& [up, down] : kWays)
    if (way != 0)
      likely[size_t(way > 0 ? up : down)] += std::exchange(likely[size_t(way > 0 ? down : up)], 0.0F);
  if (hasAny(said.words(), "sentence sentences line lines about part bit question")) return likely;
  if (std::ranges::any_of(said.words(), [](const Word& word) {
        return word.kind == Word::Kind::Quoted && !word.isDescription;
      }))
    likely[wish::DeleteWords] += std::exchange(likely[wish::DeleteSentenceAbout], 0.0F);
  return likely;
}

/// As the likeliest wish to say something else that it is an example of
Said asExample(const Said& said) {
  const std::vector<float> likely = wishesBy(said.signs());
  Said known = said;
  constexpr float kLeast = 0.001F;
  float most = kLeast;
  for (size_t wish = 0; wish < wishes().size(); ++wish) {
    const QLatin1StringView label(wishes()[wish].label);
    if (likely[wish] <= most || !label.contains(u"{text}") || !label.contains(u"{other}")) continue;
    if (Said one = said; one.readAs(int(wish))) {
      known = one;
      most = likely[wish];
    }
  }
  Said likeliest = said;
  likeliest.readAs(int(std::ranges::max_element(likely) - likely.begin()));
  return most == kLeast && likeliest.ownTexts() == 0 ? said.withDescription() : known;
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

/// "Is there music?", "don't cut it", and not "can you ...": that wants to have it done, unless it is "can
/// you hear ...".
bool asksAt(const Words& words, int at) {
  while (isAny(words.value(at), "hm hmm ok okay so um uh oh well and but or hey wait now lol")) ++at;
  const Word first = words.value(at), next = words.value(at + 1), third = words.value(at + 2);
  const auto end =
      std::find_if(words.begin() + std::min<qsizetype>(at, words.size()), words.end(), [](const Word& word) {
        return word.kind == Word::Kind::Break && (word.text == u"\n" || endsSentence(word.text));
      });
  const bool isModal =
      isAny(first, "can could should must may might shall will would do shouldn't couldn't wouldn't can't");
  if (isModal && isAny(next, "you u we"))
    return isAny(third, "hear see tell know think explain say recommend") ||
           (third.is("even") && !words.value(at + 3).is("out"));
  if (isModal && next.is("i")) return !isAny(third, "have get hear listen");
  return isAny(first, "don't never is are was were did does am how how's who who's why where's what's") ||
         (end != words.end() && end->text == u"?" && !next.is("it") &&
          (isModal || isAny(first, "what which where have has had isn't aren't still")));
}

bool asksSomething(const Words& words) {
  for (int at = 0; at < words.size(); ++at)
    if ((at == 0 || words[at - 1].kind == Word::Kind::Break) && asksAt(words, at)) return true;
  return false;
}

/// What is only heard, shown or opened
bool leavesAll(const Step& step) {
  return step.isRead() || step.is("go_to_words") || step.is("open_export") || step.is("switch_composition") ||
         step.tool.starts_with("set_play");
}

/// "Never mind the ad, remove the ums"
bool hasOrder(const Words& words) {
  return std::ranges::any_of(
      words, [](const Word& word) { return word.kind == Word::Kind::Plain && beginsAsRequest(word.text); });
}

/// Who or what something is told of
constexpr std::string_view kSubjects =
    "i i'm i'd we he she he's she's they it it's that's people nobody everybody there's";

/// One wish or several, with what they go on from
class Request {
 public:
  Request(const Said& request, const KnownRecording& recording)
      : recording_(recording),
        whole_(asExample(request)),
        words_(whole_.words()),
        signs_(whole_.signs()),
        sure_(alike(wishesBy(signs_), whole_)),
        likely_(std::ranges::max(sure_) < 1 ? sure_ : learned().wishesOf(signs_)) {
    if (!recording.last.speaker.isEmpty()) context_.last.about.speaker = recording.last.speaker;
  }

  /// What it wants, if that is clear: as one wish, or as several, with nothing between them that only talks
  Read read() const {
    if (const auto each = whole_.eachPlace()) {
      const Request one(each->first, recording_), other(each->second, recording_);
      Read all = one.read();
      const Read rest = all ? other.read() : std::nullopt;
      if (rest && !rest->steps.isEmpty() && rest->steps[0].tool == all->steps.value(0).tool) {
        all->steps << rest->steps;
        return all;
      }
    }
    const Part part = partOf(whole_, sure_, context_);
    const Read whole = wanted(part);
    if (whole && (isDone(*whole) || !whole->steps.isEmpty() || !whole->refusal.isEmpty())) return whole;
    if (const Read reading = readThere()) return reading;
    if (const Read reading = readAmidTalk(); reading || whole) return reading ? reading : whole;
    if (const Read reading = part.reading ? std::nullopt : wanted(readParts())) return reading;
    return part.reading ? std::nullopt : readAlsoRemoved();
  }

  /// "Also the ums", "and the address, too": behind a cut they go as well, and hesitations always do.
  Read readAlsoRemoved() const {
    if (!recording_.last.hasChanged || likely_[wish::Also] < kSure || hasOrder(words_)) return std::nullopt;
    Words order = words_;
    order.removeIf([](const Word& word) { return isAny(word, "also and too as well same for"); });
    order.prepend({.text = "remove", .key = "remove"});
    const Read reading = Request(whole_.with(order), recording_).read();
    const Step first = reading ? reading->steps.value(0) : Step();
    const Step last = context_.last.steps.value(0);
    const bool isMeant =  // "And Ann" behind a sentence isn't all that she says.
        first.is("delete_fillers") ||
        (first.deletes() && last.deletes() && (!first.is("delete_speaker") || last.is(first.tool)));
    return isMeant ? reading : std::nullopt;
  }

  /// "Remove the ums, the ums in the ad are fine": those stay.
  bool spares(const Request& part) const {
    return hasAny(part.words_, "fine ok okay good great nice funny perfect needed") &&
           std::ranges::any_of(part.signs_, [this](const QString& sign) {
             return !sign.isEmpty() && !isSmallWord(sign) && signs_.count(sign) > 1;
           });
  }

  /// "Never mind the ad, remove the ums": that is left alone, and nothing else is said about it.
  bool isLeftAlone(const Request& part) const {
    return isAny(part.words_[0], "never don't leave forget keep not") && part.signs_.size() > 2 &&
           part.likely_[wish::Unwanted] > kSure && !hasAny(part.words_, "it him her them that anything") &&
           std::ranges::none_of(part.words_, [this](const Word& word) {
             return !isSmall(word) && !beginsAsRequest(word.text) &&
                    std::ranges::count(words_, word.text, &Word::text) > 1;
           });
  }

  /// "The first minute drags, shorten the pauses there"
  Read readThere() const {
    const auto there = std::ranges::find_if(words_, [](const Word& word) { return word.is("there"); });
    const auto end =
        std::find_if(words_.begin(), there, [](const Word& word) { return word.kind == Word::Kind::Break; });
    const Words part =
        end == there || there == words_.end() ? Words() : whole_.partNamed(int(end - words_.begin()));
    if (part.isEmpty()) return std::nullopt;
    Words order(end + 1, there);
    order << Word{.text = "in", .key = "in"};
    return Request(whole_.with(order + part + Words(there + 1, words_.end())), recording_).read();
  }

  /// "He always says “honey”, and my aunt listens to that, so cut it, please."
  Read readAmidTalk() const {
    Words rest;
    Words named;
    for (const auto& [begin, end] : parts(false)) {
      Words part = words_.sliced(begin, end - begin);
      const auto it =
          std::ranges::find_if(part, [](const Word& word) { return isAny(word, "it that this"); });
      if (!named.isEmpty() && it != part.end() && !isAny(part[0], kSubjects)) {
        const qsizetype at = it - part.begin();
        part = part.first(at) + std::exchange(named, {}) + part.sliced(at + 1);
      }
      const Request one(whole_.with(part), recording_);
      if (const Words thing = one.thing(); !thing.isEmpty())
        named = thing;
      else if (!withVerb(begin, end).isEmpty() || !(one.isTalk() || isLeftAlone(one)) ||
               spares(one))  // "The goodbye and the barn"
        rest << part;
    }
    if (rest.isEmpty() || rest.size() == words_.size() || !named.isEmpty()) return std::nullopt;
    Request asked(whole_.with(rest), recording_);
    const QStringList who = whole_.speakers();  // "Bob is too quiet, turn him up"
    const bool isHe = who.size() == 1 && who[0] != kHim;
    if (isHe) asked.context_.last.about.speaker = who[0];
    const Read reading = asked.read();
    const bool isOfTalk =  // "The music is awful. Remove it."
        asked.whole_.has("it that them there") || (!recording_.hasSelection && asked.whole_.has("this")) ||
        (!isHe && asked.whole_.has("him her"));
    const bool isWord = std::ranges::count(asked.signs_, QString()) + 1 >= asked.signs_.size();  // "Yes, ..."
    const bool isClear = reading && isDone(*reading) && !isWord && (!isOfTalk || reading->takenBack > 0);
    return isClear ? reading : std::nullopt;
  }

  /// What is said one after the other, from one word to another; `atJoints`: also behind "and"
  QList<std::pair<int, int>> parts(bool atJoints) const {
    constexpr qsizetype kMost = 8;
    QList<std::pair<int, int>> parts = {{}};
    for (int at = 0; at < words_.size(); ++at) {
      const Word& word = words_[at];
      const bool isSo = word.is("so") && !isAny(words_.value(at - 1), "be is it's are was do and"),
                 isBreak = word.kind == Word::Kind::Break;
      if (isSo || (whole_.isJoint(at) && (atJoints ? !isBreak : isAny(word, "because but"))))
        parts << std::pair(at, at);
      auto& [begin, end] = parts.last();
      end = at + 1;
      if (begin == at && isAny(word, "and then also plus so")) begin = end;
      if (isBreak) parts << std::pair(end, end);
    }
    parts.removeIf([](const auto& part) { return part.first == part.second; });
    return parts.size() < 2 || parts.size() > kMost ? QList<std::pair<int, int>>() : parts;
  }

  /// What is only named, for the next part: "He always says “honey”", "The story about “honey” is dull"
  Words thing() const {
    constexpr qsizetype kMost = 9;
    const auto text = std::ranges::find(words_, Word::Kind::Quoted, &Word::kind);
    const bool isOne =
        text != words_.end() && signs_.size() <= kMost && signs_.count(QStringLiteral("TEXT")) == 1 &&
        !hasOrder(words_) && signs_[0] != u"TEXT" &&
        !hasAny(words_, "after before behind when in on near like where first second third last once");
    const qsizetype at = text - words_.begin();
    const bool isAbout = at > 2 && words_[at - 1].is("about") && isAny(words_[at - 3], "the that this");
    return isOne ? words_.sliced(isAbout ? at - 3 : at, isAbout ? 4 : 1) : Words();
  }

  /// Whether it only tells something, or greets, and neither asks for nor limits anything
  bool isTalk() const {
    constexpr float kMost = 0.3F, kMostly = 0.7F, kClearly = 0.95F;
    constexpr double kLongest = 60'000;         ///< ms. "He mowed for 20 minutes" measures nothing here.
    const auto amount = Said(whole_).amount();  // "3 dB", "half", and not "forty loaves"
    const bool isMeasure =
        amount && !amount->is(Amount::Unit::None) && !amount->isVague() && amount->number <= kLongest;
    float doubt = 0;
    for (const int wish : {wish::Unwanted, wish::Limited, wish::Instead, wish::Only, wish::Undo, wish::Redo,
                           wish::Apply, wish::Discard, wish::BringBack, wish::Several})
      doubt += likely_[size_t(wish)];
    const bool isStatement =  // "The mic was off", and not "the barn story"
        isAny(words_[0], "the a an") && likely_[wish::Remark] > kMost &&
        hasAny(words_, "is was are were has had did can will there over") &&
        std::ranges::none_of(signs_, turnsRequest);
    const bool tells = isStatement || hasAny(words_, kSubjects) || isAny(words_[0], "my mine this");
    const bool isOther = isAny(words_[0], "and then but if when once unless after before") ||
                         hasAny(words_, "no nope wait but though instead except") || words_[0].is("too") ||
                         words_.last().is("too") ||
                         hasAny(words_, "more less louder quieter softer faster slower");
    const bool names = std::ranges::any_of(signs_, [this](const QString& sign) {
      return sign == u"VERSION" || (sign == u"WHO" && likely_[wish::Remark] < kClearly) || sign == u"TEXT" ||
             sign == u"TIME";
    });
    const bool isReason = isAny(words_[0], "otherwise because since sounds") && !hasOrder(words_) &&
                          !signs_.contains(u"TEXT") && !signs_.contains(u"WHO");
    if (isReason) return true;
    const bool isTag = signs_.size() <= 3 && std::ranges::all_of(signs_, [](const QString& sign) {
                         return sign.isEmpty() || sign == u"?" || isSmallWord(sign);
                       });  // "Would you?"
    const bool isTalk = doubt < kMost && (tells || isTag || likely_[wish::Remark] > kMostly) && !isOther &&
                        !asksSomething(words_) && !names && !isMeasure;
    const Read reading =
        isTalk && !isAny(words_[0], "my mine") ? wanted(partOf(whole_, sure_, context_)) : std::nullopt;
    return isTalk && (!reading || !isDone(*reading) || isNamed(*reading, whole_));
  }

  struct Part {
    float likely = 0;
    Read reading = {};         ///< nothing where it isn't clear
    bool isExplained = false;  ///< There is a use for each word.
  };

  /// What an edit takes back, and nothing where it only seems to be asked for
  Read wanted(const Part& part) const {
    const Read& reading = part.reading;
    if (!reading || (!recording_.last.hasChanged && isNamed(*reading, whole_))) return std::nullopt;
    if (reading->steps.value(0).is("change_speed") && whole_.signs().contains(u"percent") &&
        whole_.way() == 0 && !whole_.names("speed pace tempo slow fast quick"))
      return std::nullopt;  // "Ann at 50 %"
    const Target gone = reading->steps.value(0).places.value(0).target;
    const bool isByTime = gone.kind == Target::Kind::Time || gone.near.value(0).kind == Target::Kind::Time;
    if (reading->steps.value(0).deletes() &&
        (((isByTime || gone.kind == Target::Kind::Between) && whole_.hasThingAtTime()) ||
         (isByTime &&  // "From 1:07 to 1:25 it's all advertising"
          !hasOrder(words_) && !whole_.names("go goes bye out off away gone begin start end"))))
      return std::nullopt;
    return isDone(*reading) && !isWanted(part) ? std::nullopt : reading;
  }

  /// Whether an edit is asked for, or it only seems so: a question or a remark needs more that speaks for it.
  /// The weights part best what is asked for from what isn't.
  bool isWanted(const Part& part) const {
    const Plan& reading = *part.reading;
    const float likely = std::min(1.0F, part.likely);
    constexpr float kEnough = 23, kEnoughShort = 17.5F, kOrder = 0.5F, kEnoughExplained = 21.5F,
                    kEnoughOrder = 16.5F, kEnoughParts = 15, kTells = 1.2F, kOther = 1.5F, kAsks = 13.5F,
                    kTakesBack = 15, kLeavesAll = 6;
    constexpr qsizetype kShort = 3;
    const bool isShort = signs_.size() - signs_.count(QString()) <= kShort;  // Without its full stop
    const auto odds = [](float likely) { return std::log((likely + 1e-6F) / (1 - likely + 1e-6F)); };
    const bool isAmount = reading.asked->said->hasOnlyDetails();  // "Half a second"
    const bool isNamedBack = !reading.steps.value(0).of.empty(),  // "Undo the volume change"
        takesBack = isNamedBack || (recording_.last.hasChanged && reading.takenBack > 0 &&
                                    (reading.steps.isEmpty() || isAmount) &&
                                    !leavesAll(context_.last.steps.value(0)));  // Nothing would be.
    const bool editsNothing =
        std::ranges::all_of(reading.steps, leavesAll) && reading.takenBack == 0 && !isShort;
    const bool isExplained = part.isExplained || (!whole_.hasJoint() && explains(reading));
    // Whatever the words are that it names: they make it no less clear.
    const Said& said = *reading.asked->said;
    const bool isOrder = !isShort && said.ownTexts() > 0 && said.words().size() == words_.size() &&
                         signs_[0] != u"WHO" && !isAny(words_[0], kSubjects);
    const auto named = isOrder ? learned().wishesOf(said.signs()) : likely_;
    const auto doubt = [&](int wish) { return std::min(likely_[size_t(wish)], named[size_t(wish)]); };
    return odds(likely) - kTells * odds(doubt(wish::Remark) + doubt(wish::Unwanted)) -
               kOther * odds(doubt(wish::Unclear) + doubt(wish::Cant)) +
               (takesBack      ? kTakesBack
                : editsNothing ? kLeavesAll
                               : 0) -
               (asksSomething(words_) ? kAsks : 0) -
               (part.isExplained ? kEnoughParts
                : isShort        ? kEnoughShort - (signs_[0] == u"WHO" ? 0 : kOrder)
                : isExplained && beginsAsRequest(words_[0].text) ? kEnoughOrder
                : isExplained                                    ? kEnoughExplained
                                                                 : kEnough) >
           0;
  }

  /// How likely each wish is, and which words ask for it
  struct Guess {
    float likely = 0;
    std::shared_ptr<const Said> said = {};
  };
  std::vector<Guess> guesses() const {
    constexpr float kRather = 0.5F, kPartly = 0.3F, kHardly = 0.1F;
    std::vector<Guess> guesses;
    const std::shared_ptr<const Said> whole(std::shared_ptr<void>(), &whole_);  // It outlives them.
    for (const float likely : likely_) guesses.push_back({likely, whole});
    const bool areSeveral = likely_[wish::Several] > kRather;
    for (const bool atJoints : {false, true})
      for (const auto& [begin, end] : parts(atJoints)) {
        if (atJoints && !areSeveral) break;
        const auto said = std::make_shared<const Said>(whole_.with(words_.sliced(begin, end - begin)));
        const Request part(*said, recording_);
        if (part.likely_[wish::Remark] > kRather || isAny(part.words_[0], "never don't")) continue;
        for (size_t i = 0; i < guesses.size(); ++i)
          if (const float likely = part.likely_[i];
              likely > guesses[i].likely && (!atJoints || likely_[i] < kHardly))
            guesses[i] = {std::max(likely_[i], areSeveral ? likely : kPartly * likely), said};
      }
    return guesses;
  }

  /// How likely it is that nothing is wanted, or not just that
  float doubt() const {
    float doubt = 0;
    for (const int other :
         {wish::Remark, wish::Unwanted, wish::Unclear, wish::Cant, wish::Limited, wish::Several})
      doubt += likely_[size_t(other)];
    return doubt;
  }
  /// "Bob is too quiet", "Speaker 3 is Nora": whether what is told can only want that
  bool isClearFrom(const Plan& plan) const {
    constexpr float kMostDoubt = 0.2F, kSureName = 0.75F;
    const Said& said = *plan.asked->said;
    const QString title = said.title();
    const bool isComplaint = said.names("too") && said.way() != 0,
               isName = plan.steps.value(0).is("rename_speaker") && !title.isEmpty() && title[0].isUpper() &&
                        !recording_.hasSelection && said.names("is called named speaker");
    return likely_[size_t(plan.asked->wish)] > (isName ? kSureName : kSure) && doubt() < kMostDoubt &&
           !hasAny(words_, "maybe") && !signs_.contains(u"?") && (isComplaint || isName) &&
           said.leftOver().isEmpty();
  }
  /// Whether one part of it asks for that, and the others only talk
  bool isAskedInPart(const Plan& plan, const Question::Option& option) const {
    const auto wish = size_t(option.wish);
    constexpr float kClearly = 0.9F;
    const Said& asked = *plan.asked->said;
    const bool isName = !asked.title().isEmpty() && asked.title()[0].isUpper() &&
                        !hasAny(words_, "not no actually surname labelled");
    const auto isOpen = [&](const Step& step) {
      return (step.deletes() && !hasOrder(words_)) || step.is("keep_only") || step.is("set_speaker") ||
             (step.is("rename_speaker") && !isName) ||
             (step.tool.starts_with("replace_") && asked.ownTexts() < 2);
    };
    const bool isWhole = whole_.isWholeIn(option.label) && std::ranges::all_of(words_, [&](const Word& word) {
                           return word.kind != Word::Kind::Quoted || option.label.contains(word.text);
                         });
    const bool isInstead = recording_.last.hasChanged && isAny(words_[0], "no nope nah");
    if (!isWhole || isInstead || std::ranges::any_of(plan.steps, isOpen) ||
        std::ranges::any_of(signs_, limitsRequest) ||
        (signs_.contains(u"?") && signs_.indexOf(u"?") + 1 < signs_.size()))
      return false;
    bool isAsked = false;
    for (const auto& [begin, end] : parts(false)) {
      const Request part(whole_.with(words_.sliced(begin, end - begin)), recording_);
      const bool isIt = part.likely_[wish] > kClearly;
      if (!isIt && (part.doubt() - part.likely_[wish::Remark] - part.likely_[wish::Unclear] > kSure))
        return false;
      if (isIt && std::ranges::any_of(part.signs_, limitsRequest)) return false;
      isAsked |= isIt;
    }
    return isAsked && likely_[wish] > kClearly && !asksSomething(words_);
  }
  const Said& said() const { return whole_; }
  const std::vector<float>& likely() const { return likely_; }
  const KnownRecording& recording() const { return recording_; }
  /// Whether it is limited, or turned round, in words that the wish has no use for: a button would do more.
  bool isLess(int wish) const {
    Said said = whole_;
    said.readAs(wish);
    Read reading = wishes()[size_t(wish)].read(said, context_);
    const bool isOther = wish == wish::KeepSpeaker && said.names("delete remove cut") &&
                         !said.names("only just keep but except else");
    if (wish == wish::DeletePart
            ? !goesWith(signs_[0], wish)
            : (isOneOf(wish, {wish::DeleteSpeaker, wish::KeepSpeaker}) || isOther) && !reading)
      return true;
    if (reading && (isOtherWay(*reading, said) || !keepWithin(*reading, said, context_))) return true;
    if (said.hasOpenLimit() || said.hasOpenRest() || !said.times(true).isEmpty())
      return true;  // It would be done elsewhere, too.
    if (reading && reading->takenBack > 0) return !isAsSaid(*reading, said, context_);
    if (reading && std::ranges::all_of(reading->steps, leavesAll)) return false;
    return std::ranges::any_of(said.leftOver(), [&](const QString& sign) {
      return sign == u"all but" ||
             (limitsRequest(sign) && (likely_[wish::Limited] > kSure || !goesWith(sign, wish)));
    });
  }
  /// Whether all words go with what it does
  static bool explains(const Plan& reading) {
    return std::ranges::all_of(reading.asked->said->leftOver(true),
                               [&](const QString& sign) { return goesWith(sign, reading.asked->wish); });
  }
  /// What is named, and a button neither says nor has a use for
  QStringList leftOut(const Question::Option& option) const {
    const Read reading = as(option.wish);
    const QString label = plainText(option.label);
    QStringList left;
    for (const Word& word : words_) {
      const QString sign = signsOf({word}, Names({}), Names({}))[0];
      const bool isTold = word.is("rid") || label.contains(withoutPossessive(word.key)) ||
                          goesWith(sign, option.wish) ||
                          (reading && !reading->asked->said->leftOver(true).contains(sign));
      if (!word.key.isEmpty() && !isSmall(word) && !beginsAsRequest(word.text) && !isTold) left << word.text;
    }
    return left;
  }
  /// As a wish that was chosen
  Read as(int wish) const { return readAs(size_t(wish), whole_, context_); }

 private:
  /// What it comes to as one of the wishes, if that has a use for all that is named.
  Read readAs(size_t wish, const Said& text, const Context& context) const {
    const auto said = std::make_shared<Said>(text);
    const bool isMore = wish == wish::Also || isAny(text.words().value(0), "now and also then"),
               isAgain = wish == wish::Also || wish == wish::Only || wish == wish::Instead;
    if (!isAgain) said->readAs(int(wish));
    Read reading = isAgain ? readAgain(said, context, !isMore) : wishes()[wish].read(*said, context);
    if (reading && !keepWithin(*reading, *said, context)) return std::nullopt;
    if (!reading || !said->isUsed(!isDone(*reading))) return std::nullopt;
    const Step first = reading->steps.value(0);
    if (!isAsSaid(*reading, *said, context) || (isDone(*reading) && said->hasOpenRest())) return std::nullopt;
    if (first.deletes() && !first.composition && said->has("version composition")) return std::nullopt;
    // "Accept my apologies" is about no edit.
    const auto left = said->leftOver(first.is("accept_pending"));
    const auto isOther = [&](const QString& sign) { return !goesWith(sign, int(wish)); };
    if (isDone(*reading) && sure_[wish] < 1 && std::ranges::any_of(left, isOther)) return std::nullopt;
    nameHim(*reading, context.last.about.speaker);
    if (!reading->asked) reading->asked = std::make_shared<const Asked>(Asked{int(wish), said});
    return reading;
  }

  /// Whether a part is only named: nobody said that it shall go.
  static bool isNamed(const Plan& reading, const Said& said) {
    return reading.steps.value(0).deletes() && said.hasOnlySmallWords() &&
           !said.has("out off away without no rid gone go again back up down more less leave keep only stop");
  }

  /// Whether anything is done, and not only told
  static bool isDone(const Plan& reading) {
    return reading.takenBack > 0 || !std::ranges::all_of(reading.steps, &Step::isRead);
  }

  static bool goesWith(const QString& sign, int wish) {
    return std::ranges::binary_search(learned().companions, companionOf(sign, wish));
  }

  /// Wishes that come to the same are one.
  Part partOf(const Said& said, const std::vector<float>& likely, const Context& context,
              float least = kSure) const {
    constexpr float kLeast = 0.06F, kGoesOn = 1.3F, kOnlyGoesOn = 2, kOtherWay = 0.15F;
    constexpr float kDoubt = 0.1F, kOrder = 0.5F;
    // What is wanted hangs on no place: "... of Bob's part", "only the first"
    const bool isPlaced = likely[wish::Limited] + likely[wish::Several] > kDoubt ||
                          (said.isWithin() && std::ranges::max(likely) < 1);
    auto all = alike(isPlaced ? wishesBy(asExample(said.withoutLimit()).signs()) : likely, said);
    all[wish::Remark] =
        beginsAsRequest(said.words()[0].text) ? 0 : std::min(all[wish::Remark], likely[wish::Remark]);
    if (recording_.last.hasChanged && said.hasOnlySmallWords() && !said.names("keep leave want"))
      all[wish::Only] += std::exchange(all[wish::KeepSpeaker], 0);  // "Just Bob's"
    if (recording_.last.hasChanged &&
        (isAny(said.words()[0], "just only no") || (said.words()[0].is("not") && said.hasJoint())) &&
        !hasOrder(said.words()))
      all[wish::Only] += std::exchange(all[wish::Limited], 0);  // "No, just the ums"
    QList<Part> parts;
    for (size_t wish = 0; wish < wishes().size(); ++wish) {
      if (all[wish] < kLeast) continue;
      const Read reading = readAs(wish, said, context);
      if (!reading) continue;
      const bool goesOn = isFollowUp(int(wish)) && context.last.asked,
                 isDetail = goesOn && reading->asked->said->hasOnlyDetails();  // "Half a second"
      const float likelyOne = all[wish] * (isDetail ? kOnlyGoesOn : goesOn ? kGoesOn : 1);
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
    const double change = best == parts.end() ? 0 : best->reading->steps.value(0).change;
    const bool isEitherWay = std::ranges::any_of(parts, [&](const Part& part) {
      return part.reading->steps.value(0).change != change && part.likely > kOtherWay;
    });
    if (isEitherWay) return {};  // Up, or down?
    // Nothing is joined, or limited but by what it has a use for: it is no more and no less than that.
    if (best != parts.end() && !said.hasJoint()) best->likely += likely[wish::Several];
    if (best != parts.end() && best->reading->asked->said->hasTakenLimits())
      best->likely += likely[wish::Limited];
    // An order of which each word is known may be less clear.
    const bool isOrder =
        best != parts.end() && beginsAsRequest(said.words()[0].text) && explains(*best->reading);
    return best != parts.end() && best->likely >= (isOrder ? std::min(least, kOrder) : least) ? *best
                                                                                              : Part();
  }

  /// The last wish once more, with what is said now: "and Bob too", "no, 3 dB"
  Read readAgain(const std::shared_ptr<Said>& said, const Context& context, bool isInstead) const {
    if (!context.last.asked) return std::nullopt;
    if (context.last.steps.value(0).is("find_text") && said->has("delete remove cut lose")) {
      said->readAs(wish::DeletePart);
      return wishes()[wish::DeletePart].read(*said, context);  // "Delete only the first one"
    }
    if (isInstead && (!recording_.last.hasChanged || leavesAll(context.last.steps.value(0))))
      return std::nullopt;
    if (isInstead && isOneOf(context.last.asked->wish, {wish::CopyVersion, wish::NewVersion})) {
      said->readAs(wish::RenameVersion);  // "Actually call it Trailer"
      return wishes()[wish::RenameVersion].read(*said, context);
    }
    const Said& before = *context.last.asked->said;
    const bool isRemoved = context.last.steps.value(0).deletes(),
               isElsewhere =  // "... before 0:10 and after 3:10"
               isRemoved && !context.isFirst && before.side() != 0 && said->side() != 0 && before.limit() &&
               said->limit(),
               isOne = !isInstead || said->names("one sentence line"),  // "No, before “patience”": what?
        isBeside = isRemoved && !isElsewhere &&
                   ((isOne && said->has("before after")) || said->has("next previous its") ||
                    (!context.isFirst && said->has("answer")));                     // "... and the answer"
    if (isBeside && said->names("pause gap silence") && context.last.about.part) {  // "The pause after it"
      const char* const side = said->names("before previous") ? "before" : "after";
      Read reading = does({.tool = "resize_pause",
                           .arguments = {{"duration_ms", 0}},
                           .places = {{side, *context.last.about.part}}});
      reading->asked = std::make_shared<const Asked>(Asked{wish::RemovePauses, said});
      return reading;
    }
    int wish = isBeside ? wish::DeletePart : context.last.asked->wish;  // "And the next one"
    if (isElsewhere && (wish == wish::DeleteAllBefore || wish == wish::DeleteAllAfter))
      wish = said->side() < 0 ? wish::DeleteAllBefore : wish::DeleteAllAfter;
    for (const char* const way : {"not", "up", "down", "louder", "quieter", "faster", "slower"})
      if (!isInstead && said->has(way) && !before.has(way)) return std::nullopt;  // "And Bob up"
    said->readAs(wish);
    const bool isOtherSide = said->has("after behind before front") && said->side() != before.side();
    if (!isBeside && !isElsewhere && isOtherSide) return std::nullopt;  // "No, after it"
    if (!isBeside) said->goOnFrom(before);
    const bool isNext = isRemoved && !isInstead && context.isFirst && said->countWithout(before.place());
    Read reading = wishes()[size_t(wish)].read(*said, context);
    const bool isSame = reading && reading->steps == context.last.steps && isDone(*reading);
    if (!reading || reading->steps.isEmpty() || (isSame && !isNext)) return std::nullopt;
    if (isInstead) reading->takenBack = 1;
    if (isInstead && reading->steps[0].is("rename_speaker"))  // He is called so again then.
      reading->steps[0].speaker = context.last.steps.value(0).speaker;
    reading->asked = std::make_shared<const Asked>(Asked{wish, said});
    return reading;
  }

  /// "Remove the ums and the ad": the verb goes for both. Nothing where more than things is named
  Words withVerb(int begin, int end) const {
    static constexpr std::string_view kArticles = "the all every any my our his her its both those a these";
    constexpr int kLongest = 3;
    const auto begins = [](const Word& word) {
      return isAny(word, kArticles) || (!isSmall(word) && word.key.endsWith(u's'));
    };
    int verb = 0;
    while (verb < begin && !isAny(words_[verb], kArticles)) ++verb;
    if (verb == 0 || verb > kLongest || verb >= begin || isAny(words_[0], kSubjects) ||
        numberAt(words_, end - 1) || ordinalAt(words_, end - 1))  // "... and the last 3"
      return {};
    for (int at = verb; at < end; ++at) {
      if (const int told = whole_.descriptionEnd(at); told > at) at = told;
      if (at >= end) break;
      const bool isThing = begins(words_[at]) || ordinalAt(words_, at) || !isSmall(words_[at]);
      if (!whole_.isJoint(at) && (whole_.isJoint(at - 1) ? !begins(words_[at]) : !isThing)) return {};
    }
    return words_.first(verb) + words_.sliced(begin, end - begin);
  }

  /// Several wishes, one after the other: the way of splitting them that is likeliest
  Part readParts() const {
    constexpr float kDoubt = 0.4F, kMaybe = 0.05F, kEach = 0.6F, kAgain = 0.4F;
    const float doubt = sure_[wish::Remark] + sure_[wish::Cant] + sure_[wish::Unwanted] +
                        sure_[wish::Unclear] + sure_[wish::Limited];
    if (doubt > kDoubt || whole_.limitsAll() || (sure_[wish::Several] < kMaybe && !whole_.hasMorePlaces()))
      return {};
    const auto parts = this->parts(true);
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
        const int begin = parts[qsizetype(from)].first, end = parts[qsizetype(to) - 1].second;
        const Said said = asExample(whole_.with(words_.sliced(begin, end - begin)));
        Part part;
        if (const Words one = withVerb(begin, end); !one.isEmpty()) {
          const Said whole = asExample(whole_.with(one));
          part = partOf(whole, wishesBy(whole.signs()), way.context, kSurePart);
          if (!part.reading || leavesAll(part.reading->steps.value(0))) continue;
        }
        const bool isWhole = part.reading.has_value();
        if (!isWhole && !way.context.isFirst && said.signs() != QStringList("WHO"))  // "... and Ann by 2 dB"
          part = {kAgain, readAs(wish::Also, said, way.context)};
        const bool isBeside =  // "... and the sentence before it"
            said.names("sentence sentences line one") && part.reading &&
            part.reading->steps.value(0).places.value(0).target.beside != 0;
        if (!isWhole && !isBeside && (!part.reading || !part.reading->asked->said->hasOnlyDetails()))
          part = partOf(said, wishesBy(said.signs()), way.context, kSurePart);
        const bool isMore = !way.context.isFirst && way.context.last.steps.value(0).deletes();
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
    const Step next = one.steps.value(0);
    const Json changed = next.arguments.value("target_text", Json());
    for (const Step& step : all.steps)  // "Cut it and put it at the end" moves it.
      if (next.is("move_between") && step.deletes() &&
          (next.places[0].target == Target() || next.places[0].target == step.places.value(0).target))
        return false;
    for (const Step& step : all.steps)  // "The first and the last sentence to half speed": both?
      if (step.is(next.tool) && !step.remark.isEmpty() && next.remark.isEmpty()) return false;
    for (const Step& step : all.steps)  // "Replace “a” with “b” and “b” with “a”"
      if (!changed.is_null() && step.arguments.value("replacement_text", Json()) == changed) return false;
    const bool isFirst = one.takenBack > 0 || next.is("duplicate_composition") || next.is("keep_only") ||
                         next.is("reject_pending");
    const bool isInCopy = all.steps.size() == 1 && all.steps[0].is("duplicate_composition");
    if (isFirst && !all.steps.isEmpty() && !isInCopy) return false;  // It had to be done before.
    all.steps << one.steps;
    all.takenBack += one.takenBack;
    if (one.about.part) all.about.part = context.last.about.part = one.about.part;
    if (!one.about.speaker.isEmpty() && one.about.speaker != kHim)
      all.about.speaker = context.last.about.speaker = one.about.speaker;
    context.last.steps = one.steps;
    context.last.asked = all.asked = one.asked;
    context.isFirst = false;
    return true;
  }

  const KnownRecording& recording_;
  const Said whole_;
  const Words& words_;
  const QStringList& signs_;
  const std::vector<float> sure_;    ///< What stands among the examples is sure.
  const std::vector<float> likely_;  ///< as the networks see it
  Context context_{.recording = recording_, .last = recording_.last.plan};
};

/// A known request with what was said in its slots. Empty where that is missing.
QString filled(int number, Said said, const KnownRecording& recording, const QString& missing = {}) {
  const QString label = QString::fromUtf8(wishes()[size_t(number)].label);
  said.readAs(number);
  const auto level = said.amount({Amount::Unit::None, Amount::Unit::Decibels}),
             own = said.amount({Amount::Unit::Milliseconds});
  const auto limit = said.limit();
  const auto time = limit && !own ? limit->amount({Amount::Unit::Milliseconds}) : own;
  QString speaker = said.speakers().value(0, kHim);
  if (speaker == kHim) speaker = recording.last.speaker;
  if (speaker.isEmpty() && recording.speakers.size() == 1) speaker = recording.speakers[0];
  if (speaker.isEmpty() && (label.startsWith(u"Rename {who}") || label.startsWith(u"Turn {who}")))
    speaker = QStringLiteral("a speaker");
  const auto quoted = [](const QString& text) { return text.isEmpty() ? text : u'"' + text + u'"'; };
  static const QMap<int, QString> places = {{1, "first"}, {2, "second"}, {3, "third"}, {-1, "last"}};
  const QMap<QString, QString> values = {
      {"text", quoted(said.text().isEmpty() && limit ? limit->text() : said.text())},
      {"that", QStringLiteral("that part")},
      {"passage", said.passage()},
      {"louder", levelWay(said) < 0 ? QStringLiteral("quieter") : QStringLiteral("louder")},
      {"fillers", said.fillers().join(QStringLiteral(", "))},
      {"other", said.other().isEmpty() ? missing : quoted(said.other())},
      {"who", speaker},
      {"version",
       said.versions().value(0, label.startsWith(u"Delete") ? QString() : recording.compositions.value(0))},
      {"loudness", level ? QString::number(-std::abs(level->number)) : QStringLiteral("-16")},
      {"place", places.value(said.place())},
      {"tone", said.has(kBass) ? QStringLiteral("bass") : QStringLiteral("treble")},
      {"level", level ? QStringLiteral("%1 dB").arg(std::abs(level->number)) : ""},
      {"time", !time                       ? QString()
               : !time->isMoment           ? QStringLiteral("%1 seconds").arg(time->number / 1000)
               : label.startsWith(u"Play") ? clockText(time->number)
                                           : QString()}};
  return filledIn(label, [&](const QString& slot) { return values.value(slot); });
}

/// "Rename this version": to what? Nothing where nothing is missing
std::optional<Question> missing(int wish, const Said& said, const KnownRecording& recording) {
  const char* const prompt = wishes()[size_t(wish)].missing;
  const QString completion =
      *prompt ? filled(wish, said, recording, u'"' + QString(kBlank) + u'"') : QString();
  if (!completion.contains(kBlank)) return std::nullopt;
  return Question{.prompt = QString::fromUtf8(prompt), .completion = {{}, completion, wish}};
}

/// "How do I rename a speaker?": what is asked about. Empty where nobody asks how
QString askedAbout(const QString& text) {
  static const QRegularExpression how(
      QStringLiteral("^\\W*(((show|tell) me )?how (to|does one|(do|can|could|would|should) (i|you))|"
                     "where can i|is there a way to) "),
      QRegularExpression::CaseInsensitiveOption);
  const auto asked = how.match(text);
  return asked.hasMatch() ? text.sliced(asked.capturedEnd()).remove(u'?') : QString();
}

/// What is told instead: the way, where somebody asks how or where, or that it can't be done
const struct {
  std::string_view todo, things;
  const char* told;
} kTold[] = {
    {"add put insert import get", "music jingle song tune",
     "Open the editor's tools and choose “Import Background Music” there. Then I can turn it up or down."},
    {"join merge combine add import insert put", "recordings recording files file episodes audio",
     "Open one of them, and choose “Import audio” above the text. Then drag the other one to its place."},
    {"where find see get make", "subtitles captions subs",
     "Say “Export the subtitles”, and choose “Transcript” in the export."},
    {"copy repeat duplicate", "start beginning end teaser",
     "I can only move a part. To have it twice, select it, copy it with Ctrl+C, and paste it with Ctrl+V."},
    {{},
     "highlight highlighted highlighting bookmark",
     "I can't mark words, so I changed nothing. I can find them, or play them."},
    {{},
     "chapter chapters fade fades crossfade reverb dereverb echo echoes ess esser sibilance",
     "I can't make chapters or fades, nor soften an echo or an S, so I changed nothing."}};
QString toldAbout(const Words& words) {
  for (const auto& [todo, things, told] : kTold)
    if (hasAny(words, things) &&
        (todo.size() == 0 ||
         ((isAny(words[0], "how where") || isAny(words[0], todo)) && hasAny(words, todo))))
      return QString::fromUtf8(told);
  return {};
}

/// As it is offered, without what may be missing
QString withoutOptions(const char* label) {
  static const QRegularExpression options(QStringLiteral("\\[[^]]*\\]"));
  return QString::fromUtf8(label).remove(options);
}

Refusal leftAsItIs() { return {QStringLiteral("All right, I leave it as it is.")}; }

/// The likeliest wishes to choose from
Understanding near(const Request& request, const QString& prompt, float least = 1e-4F) {
  KnownRecording recording = request.recording();
  if (const QStringList who = request.said().speakers(); who.size() == 1 && who[0] != kHim)
    recording.last.speaker = who[0];  // "Bob is too loud, so lower him"
  constexpr char kCantHear[] = "I can't hear the recording: I only know its words, lengths and levels.";
  constexpr qsizetype kMost = 5;
  constexpr float kLeastShare = 0.1F,  ///< of the likeliest
      kIdle = 0.85F;
  std::vector<Request::Guess> guesses = request.guesses();
  const QString named =
      filled(wish::BringBack, *guesses[wish::BringBack].said, recording).section(u'"', 1, 1);
  guesses[wish::BringBack].likely = isCut(named, recording);  // Who names what is gone wants it back.
  if (recording.last.hasChanged && guesses[wish::Discard].likely > kSure)
    guesses[wish::Undo] = guesses[wish::Discard];
  std::vector<size_t> order(wishes().size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(),
                    [&](size_t wish) { return std::pair(guesses[wish].likely, -int(wish)); });
  const bool isForbidden = isAny(request.said().words()[0], "don't never"),
             isOfSound = (!isForbidden && asksSomething(request.said().words())) ||
                         thingIn(request.said()) == Thing::Unheard || request.said().hasThingAtTime();
  // "Never mind", "Nora did a good job on this one"
  const auto likely = [&](int wish) { return request.likely()[size_t(wish)]; };
  const float idle = likely(wish::Remark) + likely(wish::Unwanted) +
                     (recording.waitingEdits > 0 ? 0 : likely(wish::Discard) + likely(wish::Apply));
  if (!isOfSound && idle > kIdle && !hasOrder(request.said().words())) return leftAsItIs();
  const QString told = isOfSound ? QString::fromLatin1(kCantHear) : QString();
  if (asksSomething(request.said().words())) {  // Nobody wants to choose what was asked.
    least = std::max(least, kSure);
    for (const int wish : {wish::Help, wish::IsItSaved})
      if (const Read answer = likely(wish) > kSure ? request.as(wish) : std::nullopt)
        return Refusal{answer->refusal};
  }
  constexpr float kLeastOfTalk = 0.02F;
  if (const Words& words = request.said().words(); words.size() > 3 && !hasOrder(words))
    least = std::max(least, kLeastOfTalk);
  Question question = {told.isEmpty() ? prompt : told + QStringLiteral(" Shall I do one of these?")};
  for (const size_t wish : order) {
    const float likely = guesses[wish].likely;
    if (likely < least || question.options.size() == kMost) break;
    const QString offer = QString::fromUtf8(wishes()[wish].label);
    const bool isBack = wish == wish::BringBack, hasText = offer.contains(u"{text}") && !isBack,
               canBe =
                   (recording.hasSelection || !offer.contains(u" this") || offer.contains(u"this version")) &&
                   (recording.waitingEdits > 0 || !offer.endsWith(u"the edits"));
    QString label = canBe ? filled(int(wish), *guesses[wish].said, recording) : QString();
    if (canBe && label.isEmpty() && guesses[wish].said.get() != &request.said())
      label = filled(int(wish), request.said(), recording);
    const Read reading = canBe ? request.as(int(wish)) : std::nullopt;
    const bool isPassage = !hasText && reading && reading->steps.value(0).is("delete_sentences");
    const bool isDoing = reading && (!reading->steps.isEmpty() || reading->takenBack > 0),
               isWhole = isDoing && (isPassage || !request.said().hasJoint() || Request::explains(*reading));
    const QString doing = isWhole ? labelOf(*reading, label) : label;
    if (doing.isEmpty() || request.isLess(int(wish))) continue;
    if (!isWhole && (offer.contains(u"{that}") || !guesses[wish].said->isWholeIn(label)))
      continue;  // Which part?
    if (const Said asked(label, recording);
        !isWhole && !missing(int(wish), asked, recording) && !Request(asked, recording).as(int(wish)))
      continue;  // It would only ask the same again.
    if (question.options.isEmpty()) least = std::max(least, kLeastShare * likely);
    if (hasText) question.text = label.section(u'"', 1, 1);
    if (std::ranges::count(question.options, doing, &Question::Option::label) == 0)
      question.options << Question::Option{doing, isWhole ? request.said().request() : label, int(wish),
                                           hasText};
  }
  if (question.options.isEmpty() && told.isEmpty() && likely(wish::Limited) > kSure)
    return Refusal{
        QStringLiteral("I can't keep to all of that, so I changed nothing. Try it in smaller steps.")};
  const bool isLeft = !isOfSound && idle > kSure && !beginsAsRequest(request.said().words()[0].text);
  if (question.options.isEmpty()) return isLeft ? leftAsItIs() : Refusal{told};
  const QStringList left = request.leftOut(question.options[0]);
  if (told.isEmpty() && left.size() == 1 && beginsAsRequest(request.said().words()[0].text))
    question.prompt = QStringLiteral("I don't know what to do about “%1”. Shall I do the rest?").arg(left[0]);
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

/// "How do I move a sentence?": how to ask for it, with a button where nothing is missing
Understanding explained(const QString& text, const KnownRecording& recording) {
  const Request request({text, recording}, recording);
  const std::vector<Request::Guess> guesses = request.guesses();
  const auto known = std::ranges::max_element(guesses, {}, &Request::Guess::likely) - guesses.begin();
  const QString label = withoutOptions(wishes()[size_t(known)].label);
  if (!label.contains(u"{text}"))
    return near(request, QStringLiteral("You can ask me for it, like this. Shall I do it now?"));
  return Refusal{QStringLiteral("You can ask me for it, like this: %1.")
                     .arg(QString(label).replace(QStringLiteral("{text}"), QStringLiteral("“…”")))};
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

namespace {

/// As it stands
Understanding understoodAs(const QString& text, const KnownRecording& recording) {
  static const QString kUnsure = QStringLiteral("I'm not sure what you want. Did you mean one of these?");
  static const QString kMeant = QStringLiteral(" I mean ");  ///< "Louder, no, I mean quieter"
  constexpr float kClearly = 0.9F, kRather = 0.5F, kPerhaps = 0.15F, kPerhapsMeant = 0.05F;
  constexpr qsizetype kFewest = 3;
  const auto isForeign = [](QChar letter) {
    return letter.isLetter() && letter.script() != QChar::Script_Latin;
  };
  if (std::ranges::count_if(text, isForeign) > text.size() / 2)
    return Refusal{QStringLiteral("Sorry, I only understand English.")};
  const Said said(text, recording);
  const Words& words = said.words();
  if (words.isEmpty()) return Refusal{};
  const QString told = toldAbout(words);
  if (!told.isEmpty() && isAny(words[0], "how where")) return Refusal{told};
  if (const QString about = askedAbout(text); !about.isEmpty()) return explained(about, recording);
  const Request request(said, recording);
  if (const Read reading = request.read()) {
    if (reading->steps.isEmpty() && reading->takenBack == 0)
      return reading->refusal.isEmpty() ? near(request, kUnsure, kPerhapsMeant)
                                        : Refusal{reading->refusal, said.has("thanks thank thx cheers")};
    return *reading;
  }
  if (!told.isEmpty()) return Refusal{told};
  const std::vector<Request::Guess> guesses = request.guesses();
  for (size_t i = 0; i < wishes().size(); ++i) {  // "Rename this version": to what?
    const float likely = guesses[i].likely;
    const bool isMeant = likely > kClearly || (likely > kPerhaps && guesses[wish::Unclear].likely > kRather);
    if (const auto question = isMeant ? missing(int(i), *guesses[i].said, recording) : std::nullopt)
      return *question;
  }
  const bool isEnglish = hasOrder(words) || 3 * std::ranges::count_if(words, isSmall) > words.size();
  if (guesses[wish::OtherLanguage].likely > kRather && words.size() >= kFewest && !isEnglish)
    return Refusal{QStringLiteral("Sorry, I only understand English.")};
  const QString meant =
      text.section(kMeant, -1, -1, QString::SectionCaseInsensitiveSeps | QString::SectionSkipEmpty);
  const Request last({meant, recording}, recording);
  const Understanding offered = near(last, kUnsure);
  const auto* const question = std::get_if<Question>(&offered);
  const Understanding first =
      question && !question->options.isEmpty() ? understandAs(question->options[0], recording) : offered;
  if (!isUnderstood(first)) return offered;
  const bool isOnly = question->options.size() == 2 && question->options[0].request == last.said().request();
  return (isOnly && last.isClearFrom(std::get<Plan>(first))) ||
                 last.isAskedInPart(std::get<Plan>(first), question->options[0])
             ? first
             : offered;
}

/// As it stands, or in other words; `others`: so many times they are put into others again
Understanding understoodIn(const QString& asked, const KnownRecording& recording, int others) {
  const QString text = plainly(withQuotes(asked, recording.said), recording.said);
  const Understanding first = understoodAs(text, recording);
  if (isUnderstood(first) || others == 0) return first;
  for (const Rephrased& one : otherwise(text, recording))
    if (const Understanding other = understoodIn(one.request, recording, others - 1); isUnderstood(other))
      if (const Plan& plan = std::get<Plan>(other);
          (!plan.steps.isEmpty() || plan.takenBack > 0) && one.isKeptBy(plan)) {
        if (one.name.isEmpty()) return other;
        return Question{.prompt = QStringLiteral("Who is “%1”?").arg(one.name),
                        .options = {{one.speaker, one.request}, {QStringLiteral("Somebody else"), {}}}};
      }
  static const QRegularExpression tooLong(
      QStringLiteral("\\b(too long|shorter|down to [\\w ]+ minutes?|under [\\w ]+ minutes?)\\b"),
      QRegularExpression::CaseInsensitiveOption);
  const auto* const refusal = std::get_if<Refusal>(&first);
  if (!refusal || !refusal->reason.isEmpty() || !text.contains(tooLong)) return first;
  Question question = {QStringLiteral("What shall go?")};
  for (const int wish : {wish::ShortenPauses, wish::RemoveFillers, wish::TrimEnds}) {
    const QString label = withoutOptions(wishes()[size_t(wish)].label);
    question.options << Question::Option{label, label, wish};
  }
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

}  // namespace

Understanding understand(const QString& asked, const KnownRecording& recording) {
  constexpr int kOthers = 2;  // "Lose her ums, but leave ours"
  return asked.size() > kLongestRequest ? tooLong() : understoodIn(asked, recording, kOthers);
}

Understanding understandAs(const Question::Option& option, const KnownRecording& recording) {
  if (option.wish < 0) return understand(option.request, recording);
  const Said said(option.request, recording);
  const Read reading = Request(said, recording).as(option.wish);
  if (reading && (!reading->steps.isEmpty() || reading->takenBack > 0)) return *reading;
  const auto question = missing(option.wish, said, recording);
  return question ? *question : understand(option.request, recording);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

QStringList actionCatalog() {
  QStringList catalog;
  for (const Wish& wish : wishes()) {
    const QString label = withoutOptions(wish.label)
                              .replace(QStringLiteral("{loudness}"), QStringLiteral("-16"))
                              .replace(QStringLiteral("{tone}"), QStringLiteral("bass"))
                              .replace(QStringLiteral("{passage}"), QStringLiteral("ad"));
    if (!label.isEmpty() && !label.contains(u'{') && !label.contains(u" this") && !label.endsWith(u'?'))
      catalog << label;
  }
  return catalog;
}
