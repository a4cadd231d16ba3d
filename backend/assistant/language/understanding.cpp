#include "backend/assistant/language/understanding.h"

#include <QDataStream>
#include <QRegularExpression>
#include <cmath>
#include <map>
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
                                 "or", "hey", "wait", "now", "lol"}))
    ++at;
  const Word first = words.value(at), next = words.value(at + 1), third = words.value(at + 2);
  const auto end = std::find_if(words.begin() + std::min<qsizetype>(at, words.size()), words.end(), isEnd);
  const bool isModal = isAny(first, {"can", "could", "should", "must", "may", "might", "shall", "will",
                                     "would", "do", "shouldn't", "couldn't", "wouldn't", "can't"});
  if (isAny(next, {"about", "not", "don't"})) return false;  // "How about ..."
  if (isModal && isAny(next, {"you", "u", "we"}))
    return isAny(third, {"hear", "see", "tell", "know", "think", "explain", "say", "recommend", "even"});
  if (isModal && next.is("i")) return !isAny(third, {"have", "get", "hear", "listen"});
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

/// What is only heard, shown or opened
bool leavesAll(const Step& step) {
  static constexpr std::string_view kTools[] = {"go_to_words", "set_playback",       "switch_composition",
                                                "open_export", "set_playback_speed", "set_player_volume"};
  return isHarmless(step) || std::ranges::find(kTools, step.tool) != std::end(kTools);
}

/// Who or what something is told of
constexpr std::initializer_list<const char*> kSubjects = {
    "i",    "i'm", "i'd",  "we",     "he",     "she",    "he's",      "she's",
    "they", "it",  "it's", "that's", "people", "nobody", "everybody", "there's"};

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
    return reading && (isDone(*reading) || !reading->refusal.isEmpty()) ? reading : readAmongTalk(reading);
  }

  /// "Mine took ten days, so cut “two weeks”, please.": one part asks by itself, and the others only talk.
  Read readAmongTalk(const Read& otherwise) const {
    const QStringList parts = this->parts(false);
    if (parts.isEmpty()) return otherwise;
    static const QRegularExpression it(QStringLiteral("\\b(it|that|this)\\b"));
    QStringList named;  ///< "He says “honey”, take it out.", "The bit about honey, cut it."
    for (const QString& part : parts)
      if (const QString text = Request(part, recording_).thing(); !text.isEmpty()) named << text;
    if (named.size() > 1) return otherwise;
    Read asked;
    for (const QString& part : parts) {
      const Request talk(part, recording_);
      if (!talk.thing().isEmpty()) continue;
      QString meant = part;
      if (const auto found = it.match(part); !named.isEmpty() && found.hasMatch())
        meant.replace(found.capturedStart(), found.capturedLength(), named[0]);
      const Request one(meant, recording_);
      const bool isWord = std::ranges::count(one.signs_, QString()) + 1 >= one.signs_.size();  // "Yes, ..."
      const Read reading = isWord ? std::nullopt : one.readWhole();
      if (!reading || !isDone(*reading) || isNamed(*reading, one.whole_)) {
        if (talk.isTalk()) continue;
        return otherwise;
      }
      const bool isOfTalk = reading->takenBack == 0 &&  // "The music is awful. Remove it."
                            one.whole_.has({"it", "that", "this", "them", "him", "her", "there"});
      if (asked || isOfTalk) return otherwise;
      asked = reading;
    }
    return asked;
  }

  /// What is said one after the other, where there is more than one; `atJoints`: also behind "and"
  QStringList parts(bool atJoints) const {
    constexpr qsizetype kMost = 8;
    QStringList parts = {{}};
    for (int at = 0; at < words_.size(); ++at) {
      const Word& word = words_[at];
      const bool isSo = word.is("so") &&
                        !isAny(words_.value(at - 1), {"be", "is", "it's", "are", "was", "do", "and"}),
                 isBreak = word.kind == Word::Kind::Break;
      if (isSo || isAny(word, {"because", "but"}) || (atJoints && !isBreak && whole_.isJoint(at)))
        parts << QString();
      if (parts.last().isEmpty() && isAny(word, {"and", "then", "also", "plus", "so"})) continue;
      const qsizetype end = at + 1 < words_.size() ? words_[at + 1].begin : request_.size();
      parts.last() += request_.mid(word.begin, end - word.begin);
      if (isBreak) parts << QString();
    }
    parts.removeIf([](const QString& part) { return wordsOf(part).isEmpty(); });
    return parts.size() < 2 || parts.size() > kMost ? QStringList() : parts;
  }

  /// What is only named, for the next part: "He always says “honey”", "That long bit about honey"
  QString thing() const {
    constexpr qsizetype kMost = 7;
    const qsizetype text = signs_.indexOf(QStringLiteral("TEXT"));
    if (text > 0 && signs_.size() <= kMost && signs_.count(QStringLiteral("TEXT")) == 1 &&
        (signs_[0] == u"WHO" || isAny(words_[0], kSubjects)))
      return hasAny(words_, {"after", "before", "behind", "when", "in", "on", "near", "like", "where"})
                 ? QString()
                 : u'"' + words_[whole_.wordAt(text)].text + u'"';
    const bool isPart = isAny(words_[0], {"the", "that", "this", "those", "his", "her"}) &&
                        hasAny(words_, {"bit", "part", "sentence", "line", "question", "answer", "story",
                                        "passage", "joke"}) &&
                        !hasAny(words_, {"is", "are", "was", "has", "can", "could", "should", "must", "does",
                                         "did", "sounds", "goes"});
    return isPart ? request_
                        .first(words_.last().begin +
                               (words_.last().kind == Word::Kind::Break ? 0 : words_.last().text.size()))
                        .trimmed()
                  : QString();
  }

  /// Whether it only tells something, or greets, and neither asks for nor limits anything
  bool isTalk() const {
    constexpr float kMost = 0.3F, kMostly = 0.7F;
    float doubt = 0;
    for (const int wish : {kUnwanted, kLimited, kInstead, kOnly, kUndo, kRedo, kApply, kDiscard, kBringBack})
      doubt += likely_[size_t(wish)];
    const bool tells = hasAny(words_, kSubjects) || isAny(words_[0], {"my", "mine", "this"});
    const bool isOther =
        isAny(words_[0], {"and", "then", "but", "if", "when", "once", "unless", "after", "before"}) ||
        hasAny(words_, {"no", "nope", "wait", "but", "though", "too", "instead", "except"}) ||
        hasAny(words_, {"more", "less", "louder", "quieter", "softer", "faster", "slower"}) ||
        hasAny(words_, kAds);
    const bool names = std::ranges::any_of(signs_, [](const QString& sign) {
      return sign == u"VERSION" || sign == u"WHO" || sign == u"TEXT" || sign == u"TIME";
    });
    const bool isTag = signs_.size() <= 3 && std::ranges::all_of(signs_, [](const QString& sign) {
                         return sign.isEmpty() || sign == u"?" || isSmallWord(sign);
                       });  // "Would you?"
    return doubt < kMost && (tells || isTag || likely_[kRemark] > kMostly) && !isOther &&
           !asksSomething(words_) && !isAddressed() && !names && !whole_.namesMeasure();
  }

  /// "Could you ...", and not "would you?" alone
  bool isAddressed() const {
    constexpr int kTag = 3;
    for (int at = 0; at + kTag < words_.size(); ++at)
      if (isAny(words_[at], {"can", "could", "would", "will"}) && words_[at + 1].is("you")) return true;
    return false;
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

  /// Whether an edit is asked for, or it only seems so: a question or a remark needs more that speaks for it.
  /// The weights part best what is asked for from what isn't.
  bool isWanted(const Reading& reading, float likely) const { return wantedBy(reading, likely) > 0; }
  float wantedBy(const Reading& reading, float likely) const {
    constexpr float kEnough = 22.5F, kEnoughShort = 17.5F, kTells = 1.2F, kOther = 1.5F, kAsks = 13.5F,
                    kOnlyTells = 9.4F, kTakesBack = 15, kLeavesAll = 6;
    constexpr qsizetype kShort = 3;
    const auto odds = [](float likely) { return std::log((likely + 1e-6F) / (1 - likely + 1e-6F)); };
    const bool isAmount =  // "Half a second"
        whole_.namesMeasure() && reading.asked && reading.asked->said->hasOnlyDetails();
    const bool takesBack = recording_.last.hasChanged && reading.takenBack == 1 &&
                           (reading.steps.isEmpty() || isAmount) &&
                           !leavesAll(context_.steps.value(0));  // Nothing would be taken back.
    const bool isAsked =
        words_.last().text == u"?" && !hasAny(words_, {"you", "i", "we", "please"});  // "Playing?"
    const bool editsNothing = std::ranges::all_of(reading.steps, leavesAll) && reading.takenBack == 0 &&
                              !isAsked && signs_.size() > kShort;
    return odds(likely) - kTells * odds(likely_[kRemark] + likely_[kUnwanted]) -
           kOther * odds(likely_[kUnclear] + likely_[kCant]) +
           (takesBack      ? kTakesBack
            : editsNothing ? kLeavesAll
                           : 0) -
           (asksSomething(words_) ? kAsks : 0) - (onlyTells(words_) ? kOnlyTells : 0) -
           (signs_.size() <= kShort ? kEnoughShort : kEnough);
  }

  bool thanks() const { return whole_.has({"thanks", "thank", "thx", "cheers"}); }

  /// How likely each wish is, and which words ask for it
  struct Guess {
    float likely = 0;
    QString text;
  };
  std::vector<Guess> guesses() const {
    constexpr float kRather = 0.5F, kPart = 0.3F, kHardly = 0.1F;
    std::vector<Guess> guesses;
    for (const float likely : likely_) guesses.push_back({likely, request_});
    const bool areSeveral = likely_[kSeveral] > kRather;
    for (const bool atJoints : {false, true}) {
      if (atJoints && !areSeveral) break;
      for (const QString& text : parts(atJoints)) {
        const Request part(text, recording_);
        if (part.likely_[kRemark] > kRather) continue;
        for (size_t i = 0; i < guesses.size(); ++i) {
          const float whole = likely_[i], likely = part.likely_[i];
          if (atJoints ? whole < kHardly && likely > guesses[i].likely
                       : likely > std::max(whole, guesses[i].likely))
            guesses[i] = {std::max(whole, areSeveral ? likely : kPart * likely), text};
        }
      }
    }
    return guesses;
  }

  const QString& text() const { return request_; }
  /// Whether it is limited, or turned round, in words that the wish has no use for: a button would do more.
  bool isLess(int wish) const {
    Said said = whole_;
    said.readAs(wish);
    const Read reading = wishes()[size_t(wish)].read(said, context_);
    if (reading && (reading->takenBack > 0 || std::ranges::all_of(reading->steps, leavesAll))) return false;
    return std::ranges::any_of(said.leftOver(), [&](const QString& sign) {
      return limitsRequest(sign) && (likely_[kLimited] > kSure || !goesWith(sign, wish));
    });
  }
  /// As a wish that was chosen
  Read as(int wish) const { return readAs(size_t(wish), whole_, context_); }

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
    const Step first = reading->steps.value(0);
    if (first.deletes() && !first.composition && said->has({"version", "composition"})) return std::nullopt;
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
    constexpr float kLeast = 0.06F, kGoesOn = 1.3F, kOtherWay = 0.15F;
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
    const auto goes = [](const Part& part) { return part.reading->steps.value(0).change; };
    const bool isEitherWay = best != parts.end() && std::ranges::any_of(parts, [&](const Part& part) {
                               return goes(part) != goes(*best) && part.likely > kOtherWay;
                             });
    if (isEitherWay) return {};  // Up, or down?
    return best != parts.end() && best->likely >= least ? *best : Part();
  }

  /// The last wish once more, with what is said now: "and Bob too", "no, 3 dB"
  Read readAgain(const std::shared_ptr<Said>& said, const Context& context, bool isInstead) const {
    if (!context.asked) return std::nullopt;
    if (context.steps.value(0).is("find_text") && said->has({"delete", "remove", "cut", "lose"})) {
      said->readAs(kPart);
      return wishes()[kPart].read(*said, context);  // "Delete only the first one"
    }
    if (isInstead && !recording_.last.hasChanged) return std::nullopt;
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
          const bool isBoth = context.steps.value(0).deletes() && said.signs().contains(u"TEXT");
          if (!part.reading && !context.isFirst && verbOf(said).isEmpty() &&
              (isBoth || (words_[begin - 1].is("and") && !namesSomething(said.signs()))))
            part = partOf(said, learned().wishesOf(verbOf(*context.asked->said) + said.signs()), context);
          if (!part.reading && mayBeReason(said, ends[from], ends[to])) part = {kReason, Reading{}};
          if (part.reading && ways[from]->all.about.part && tellsOfAll(*part.reading, said) &&
              std::any_of(words_.begin() + ends[from], words_.begin() + ends[to], isEnd))
            part = {kReason, Reading{}};
          const bool isLimit =
                         begin > 0 && words_[begin - 1].is("but") && said.has({"keep", "leave", "don't"}),
                     agrees = part.reading && part.reading->steps.value(0).is("accept_pending") &&
                              said.signs().size() == 1;
          if (isLimit || agrees) continue;  // "..., but keep the balance", "Yes, he mentions it"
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
QString filled(int number, Said said, const KnownRecording& recording, const QString& missing = {}) {
  QString label = QString::fromUtf8(wishes()[size_t(number)].label);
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
      {"{tone}", said.has(kBass) ? QStringLiteral("bass") : QStringLiteral("treble")},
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
/// What can't be done, by the words that only it has
constexpr struct {
  std::initializer_list<const char*> names;
  const char* reason;
} kMissing[] = {
    {{"chapter", "chapters"}, "I can't make chapters, so I changed nothing."},
    {{"reverb", "dereverb", "echo", "echoes"}, "I can't take the room's echo away, so I changed nothing."},
    {{"fade", "fades", "crossfade"}, "I can't fade sound in or out, so I changed nothing."},
    {{"ess", "esser", "sibilance"}, "I can't soften an S, so I changed nothing. I can repair plosives."}};
QString reasonAgainst(const Words& words) {
  for (const auto& [names, reason] : kMissing)
    if (hasAny(words, names)) return QString::fromUtf8(reason);
  return {};
}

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
Understanding near(const Request& request, const KnownRecording& recording, const QString& prompt,
                   bool mayHaveText = true, float least = 0) {
  constexpr qsizetype kMost = 5;
  constexpr float kLeast = 0.0001F, kLeastShare = 0.1F;  ///< the latter of the likeliest
  std::vector<Request::Guess> guesses = request.guesses();
  std::map<QString, Said> known;  // To read them takes long.
  const auto said = [&](const QString& text) {
    return known.try_emplace(text, text, recording).first->second;
  };
  if (isCut(filled(kBringBack, said(guesses[kBringBack].text), recording).section(u'"', 1, 1), recording))
    guesses[kBringBack].likely = 1;  // Who names what is gone wants it back.
  else
    guesses[kBringBack].likely = 0;
  std::vector<size_t> order(wishes().size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::sort(order, std::greater(),
                    [&](size_t wish) { return std::pair(guesses[wish].likely, -int(wish)); });
  Question question = {prompt};
  least = std::max(kLeast, least);
  for (const size_t wish : order) {
    const float likely = guesses[wish].likely;
    if (likely < least || question.options.size() == kMost) break;
    const QString offer = QString::fromUtf8(wishes()[wish].label);
    if (request.isLess(int(wish))) continue;
    const bool hasText = offer.contains(u"{text}"), isBack = wish == kBringBack,
               canBe =
                   (mayHaveText || !hasText || isBack) &&
                   (recording.hasSelection || !offer.contains(u" this") || offer.contains(u"this version")) &&
                   (recording.waitingEdits > 0 || !offer.endsWith(u"the edits"));
    QString label = canBe ? filled(int(wish), said(guesses[wish].text), recording) : QString();
    if (canBe && label.isEmpty()) label = filled(int(wish), said(request.text()), recording);
    if (label.isEmpty()) continue;
    if (question.options.isEmpty()) least = std::max(least, kLeastShare * likely);
    question.options << Question::Option{label, label, int(wish)};
    if (hasText && !isBack) question.text = label.section(u'"', 1, 1);
  }
  if (question.options.isEmpty()) return Refusal{};
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

/// "How do I move a sentence?": how to ask for it, and a button that does it
Understanding explained(const QString& text, const KnownRecording& recording) {
  const Request request(text, recording);
  const std::vector<Request::Guess> guesses = request.guesses();
  const auto known = std::ranges::max_element(wishes(), {}, [&](const Wish& wish) {
    return *wish.label ? guesses[size_t(&wish - wishes().data())].likely : 0;
  });
  const QString label = withoutOptions(known->label);
  if (guesses[kCant].likely > 0.5F)
    return Refusal{wishes()[kCant].read(Said(text, recording), {recording})->refusal};
  if (!label.contains(u"{text}"))
    return near(request, recording, QStringLiteral("You can ask me for it, like this. Shall I do it now?"));
  return Question{
      // Which one, isn't said yet.
      .prompt = QStringLiteral("You can ask me for it, like this: %1. Which words shall it be?")
                    .arg(QString(label).replace(QStringLiteral("{text}"), QStringLiteral("“…”"))),
      .completion = QString(label).replace(QStringLiteral("{text}"), u'"' + QString(kBlank) + u'"')};
}

Plan planOf(const Reading& reading) {
  return {reading.steps, reading.about, reading.asked, reading.takenBack};
}

}  // namespace

Refusal tooLong() {
  return {QStringLiteral("That is too long for me. Please use up to %1 characters.").arg(kLongestRequest)};
}

Understanding understand(const QString& asked, const KnownRecording& recording) {
  static const QString kUnsure = QStringLiteral("I'm not sure what you want. Did you mean one of these?");
  static const QString kMeant = QStringLiteral(" I mean ");  ///< "Louder, no, I mean quieter"
  constexpr float kRather = 0.5F, kPerhaps = 0.15F, kPerhapsMeant = 0.05F;
  constexpr qsizetype kFewest = 3;
  if (asked.size() > kLongestRequest) return tooLong();
  const QString text = withQuotes(asked, recording.said);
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
      return reading->refusal.isEmpty() ? near(request, recording, kUnsure, true, kPerhapsMeant)
                                        : Refusal{reading->refusal, request.thanks()};
    return planOf(*reading);
  }
  if (const QString reason = reasonAgainst(words); !reason.isEmpty()) return Refusal{reason};
  const std::vector<Request::Guess> guesses = request.guesses();
  for (size_t i = 0; i < wishes().size(); ++i) {  // "Rename this version": to what?
    const float likely = guesses[i].likely;
    const bool isMeant = likely > kRather || (likely > kPerhaps && guesses[kUnclear].likely > kRather);
    const QString completion =
        isMeant && *wishes()[i].missing
            ? filled(int(i), {guesses[i].text, recording}, recording, u'"' + QString(kBlank) + u'"')
            : QString();
    if (completion.contains(kBlank))
      return Question{.prompt = QString::fromUtf8(wishes()[i].missing), .completion = completion};
  }
  if (guesses[kOtherLanguage].likely > kRather && words.size() >= kFewest)
    return Refusal{QStringLiteral("Sorry, I only understand English.")};
  const QString meant = text.section(kMeant, -1, -1, QString::SectionCaseInsensitiveSeps);
  const bool isCorrected = meant != text && !wordsOf(meant).isEmpty();
  return isCorrected ? near(Request(meant, recording), recording, kUnsure)
                     : near(request, recording, kUnsure);
}

Understanding understandOtherwise(const QString& text, const KnownRecording& recording) {
  return near(Request(text, recording), recording,
              QStringLiteral("That isn't said in the recording now. Did you mean one of these?"), false);
}

Understanding understandAs(const Question::Option& option, const KnownRecording& recording) {
  const Read reading = option.wish < 0 ? std::nullopt : Request(option.request, recording).as(option.wish);
  const bool isClear = reading && (!reading->steps.isEmpty() || reading->takenBack > 0);
  return isClear ? planOf(*reading) : understand(option.request, recording);
}

bool isUnderstood(const Understanding& understanding) { return std::holds_alternative<Plan>(understanding); }

QStringList actionCatalog() {
  QStringList catalog;
  for (const Wish& wish : wishes()) {
    const QString label = withoutOptions(wish.label)
                              .replace(QStringLiteral("{loudness}"), QStringLiteral("-16"))
                              .replace(QStringLiteral("{tone}"), QStringLiteral("bass"));
    if (!label.isEmpty() && !label.contains(u'{') && !label.contains(u" this") && !label.endsWith(u'?'))
      catalog << label;
  }
  return catalog;
}
