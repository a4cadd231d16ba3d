/*
 * Turns a remark that sets a wrong wording against a right one, or a voice against a name, into
 * one step for the tools that replace text, rename a speaker or set a speaker. The constructor
 * sorts the words of the sentence once into text, idle words and words that ask for something
 * else. Each read() then starts a fresh Reader over a span of word positions; it must collect
 * texts and persons first, as the readings after that work on those two lists. The readings are
 * tried in a fixed order and the first to answer wins. Where the wording only compares two texts,
 * the answer is a question instead of a step.
 */
#include "backend/assistant/language/requests/contrasts.h"

#include <algorithm>

#include "backend/assistant/language/grammar/hearing.h"
#include "backend/assistant/language/measures.h"
#include "backend/assistant/language/requests/names.h"
#include "backend/assistant/language/requests/readings.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/assistant/language/words/spelling.h"

namespace {

/// Where one of these stands, not everything is to be changed, or not for sure.
constexpr SmallWords kRestricting =
    "if unless except sometimes maybe perhaps or either some keep leave don't partly half between stay stays "
    "stayed "
    "remain remains kept";
/// What begins with one of these tells where or when.
constexpr SmallWords kLimiting =
    "in at on from after before until till during while when whenever where wherever between within once "
    "throughout around near towards";
/// Between a text and what tells of it
constexpr SmallWords kSkipped =
    "a an the word words his her my their just only clearly definitely simply city year code plain season";

/// What stands right before a text, or right behind it, where it is the wrong one or the right one
constexpr char kWrongBefore[] =
    "not|never|no longer|instead of|rather than|in place of|than|wrong|misheard|where i read|i read|"
    "it says|it said|text says|transcript says|script says|captions say|subtitles say|page says|"
    "screen says|you wrote|you put|you've put|you've written|you typed|you have put|you have written|"
    "typed|transcribed as|written as|understood|recognised|recognized|it wrote|look for|find|"
    "search for|there's only|there is only|over|has|it reads|it shows|it heard|software heard|"
    "app heard|computer heard|machine heard|remembers|hates|mend|it has|you have|where it says";
// Phrases are split at "|" and lose their small words in phrasesIn(), so "right word is" is
// compared as "right is". A phrase may stand in a right and in a wrong list: of equal lengths
// neither counts.
constexpr char kRightBefore[] =
    "→|->|=>|should be|should say|should read|should have been|spelling is|right word is|right name "
    "is|correct word is|correct is|must be|must read|hear|hears|heard|i mean|"
    "i meant|saying|he says|she says|he said|she said|man says|woman says|lady says|guy says|"
    "person says|guest says|host says|speaker says|they say|they said|it was|it's|that's|it is|that is|"
    "is definitely|is clearly|to|into|with|as|becomes|become|really|actually|mention|say|put|write|use|"
    "calls it|called it|calls that|begins with|in fact|it must be|he means|she means|he meant|"
    "she meant|make it|make that|type|speak|print|he did say|she did say|supposed to be|ask for|wants|want|"
    "was really|was actually|but|by|prefer|prefers";
// "is definitely" and "is clearly" shrink to a bare "is" here, as their second word is a skipped
// one. So a plain "is" behind a text speaks against it, unless a longer phrase of the right list
// fits.
constexpr char kWrongBehind[] =
    "is wrong|was wrong|are wrong|is off|is incorrect|isn't right|is not right|can't be right|"
    "cannot be right|can't be|isn't|is not|wasn't|was not|should be|should read|should say|"
    "should become|should appear|must be|must become|has to|needs to|becomes|become|to|into|with|->|=>|→|"
    "out|is too|sounds|sound|reads|feels|looks|comes up|has changed|has become|is definitely|is clearly|is "
    "really|"
    "is actually|makes no sense|doesn't sound|is a typo|is a mistake|but|"
    "is not what|isn't what|must turn|should turn|was never";
// These compete with the wrong ones by length: "is right" has two words and beats the bare "is"
// above, while "not" alone loses against a longer phrase.
constexpr char kRightBehind[] =
    "is right|is correct|is enough|is what|is the actual|is the right|is the correct|is the real|"
    "is the proper|is better|fits|would be|would do|would fit|would sound|in|there|instead|that was it|"
    "that's it|it is|rather than|in place of|instead of|for|over|not|must come|should be heard|"
    "he should say|she should say|they should say|he says|she says|he said|she said|is the word|"
    "is nicer|sounds better|sounds right|was right|was what";

using Phrases = std::vector<QStringList>;
// Splits a list into phrases of words, without the small ones. wordsBeside() leaves out the same
// small words, so both sides must go on using kSkipped or phrases stop matching.
Phrases phrasesIn(const char* list) {
  Phrases phrases;
  for (const QString& phrase : QString::fromUtf8(list).split(u'|')) {
    QStringList keys;
    // A phrase of nothing but small words would become an empty list, which longest() never
    // counts, as it asks for more than 0 words.
    for (const Word& word : wordsOf(phrase))
      if (!isOneOf(word, kSkipped)) keys << word.text;
    phrases.push_back(keys);
  }
  return phrases;
}

/// The longest of these phrases that stands somewhere
template <typename Test>
int longest(const Phrases& phrases, const Test& isHere) {
  int longest = 0;
  // Only phrases longer than the best one so far are tested. 0 means that none stands here.
  for (const QStringList& keys : phrases)
    if (int(keys.size()) > longest && isHere(keys)) longest = int(keys.size());
  return longest;
}

/// How many words ask for anything else
int lengthOfOther(const Grammar& grammar, int at, bool isIdle) {
  // The first meanings count for every word, the loose ones only where the word isn't idle,
  // because idle words such as "up" or "rather" are often part of ordinary talk.
  static const std::vector<int> others = meanings({"remove", "ban", "mute", "separate", "trim", "enhance",
                                                   "export", "apply", "reject", "undo", "move", "duplicate",
                                                   "create", "excepting", "composition", "switch"}),
                                // but "you mixed up the voices", "I'd rather hear"
      loose = meanings({"louder", "quieter", "silence", "noise", "music", "play"});
  int longest = 0;
  for (const int other : others) longest = std::max(longest, grammar.length(at, other));
  for (const int other : loose)
    if (!isIdle) longest = std::max(longest, grammar.length(at, other));
  const Words phrase = grammar.words().mid(at, longest);  // "... and his sentence can go"
  // An idle word starts another request only if the phrase found holds one of these plain verbs or
  // directions; otherwise the match is dropped. With nothing found the phrase is empty and the
  // result is 0 as well.
  if (isIdle &&
      !hasAny(phrase, "go goes gone cut delete deleted remove removed out away bin export undo move"))
    return 0;
  // An "of" right behind the phrase turns it into a description of place or origin, so it isn't
  // counted. The bound check covers a phrase that ends the sentence.
  const int next = at + longest;  // "It must come out | of her mouth"
  return next < grammar.words().size() && grammar.words()[next].is("of") ? 0 : longest;
}

}  // namespace

// Reads one span and is used once: collect() fills the lists, and mark(), takeLimits() and
// leavePlace() change them or the place afterwards. It holds references into its Contrasts, so it
// mustn't outlive it.
class Contrasts::Reader {
  using Manner = CorrectionWords::Manner;

 public:
  // Positions count words of the whole sentence, and end is the first one behind the span.
  Reader(const Contrasts& all, int begin, int end)
      : all_(all),
        grammar_(all.grammar_),
        words_(all.grammar_.words()),
        here_(all.here_),
        begin_(begin),
        end_(end) {}

  // Gives nothing if the span asks for anything beyond one correction, if no reading answers, or
  // if the reading found doesn't fit.
  std::optional<ToldCorrection> read() {
    if (!collect() || asksForMore()) return std::nullopt;
    // The order matters: narrow readings come before wide ones. A request for an exclamation mark
    // or for an insertion would otherwise be taken by a later reading, and replaced() also changes
    // marks and place, so it comes after those that need neither.
    auto reading = punctuated();
    const bool isExact = reading.has_value();  // No other reading knows such marks.
    if (!reading) reading = inserted();
    if (!reading) reading = replacedHere();
    if (!reading) reading = shortened();
    if (!reading) reading = replaced();
    if (!reading) reading = renamed();
    if (!reading) reading = assigned();
    if (!reading) reading = merged();
    if (!reading) reading = replacedLike();
    // A second try for plain words: texts that only name a place are dropped first. If two texts
    // were there already and none is dropped, mark() adds the same values again, which changes
    // neither their signs nor which one is lower.
    if (!reading && std::ranges::none_of(texts_, &Text::isQuoted) && leavePlace()) reading = replaced();
    if (!reading || !reading->fits) return std::nullopt;
    constexpr int kCost = 8, kPlain = 8, kWordsOfOne = 4;
    const bool areQuoted = std::ranges::all_of(texts_, [](const Text& text) { return text.isQuoted; });
    // The cost grows with doubt and length. Ten words cost 0 + 0 + 10 / 4 = 2 for a punctuation
    // mark, 8 + 0 + 2 = 10 with quoted texts and 8 + 8 + 2 = 18 with plain ones. Without any text,
    // where only persons are named, areQuoted is true and the lower cost holds.
    ToldCorrection told = {
        (isExact ? 0 : kCost) + (areQuoted || isExact ? 0 : kPlain) + (end_ - begin_) / kWordsOfOne,
        *std::move(reading)};
    told.reading.isCorrection = true;
    for (const Text& text : texts_) {  // "I mean flour" asks for it.
      const int begin = text.words.begin;
      const bool isMeant = begin > begin_ + 1 && isOneOf(words_[begin - 1], "mean meant");
      told.texts.push_back({begin - (isMeant ? 2 : 0), text.words.end});
    }
    return told;
  }

 private:
  // A stretch of words that may be the old or the new wording, or a name. The marks stay 0 until
  // replaced() calls mark().
  struct Text {
    Span words;
    bool isQuoted = false;
    int mark = 0;           ///< above 0: the right one, below 0: the wrong one
    bool isMarked = false;  ///< More than a preposition tells so.
  };
  // A speaker of the recording named in the request. The name is the one found by the correction
  // words, which may be longer than the words spoken, such as a full name for a first name.
  struct Somebody {
    Span words;
    QString name;
    bool isDenied = false;  ///< "not Bob", "Bob isn't"
  };

  // Looks at the words of the span alone, wherever they stand in it, those inside plain texts
  // included.
  bool has(SmallWords list) const {
    return std::any_of(words_.begin() + begin_, words_.begin() + end_,
                       [&](const Word& word) { return isOneOf(word, list); });
  }

  bool isText(int at) const { return all_.kinds_[size_t(at)] == Kind::Text; }

  // Walks the span from left to right, so both lists are in spoken order, which replaced() and
  // merged() build on. Known phrases are passed over whole before a single word is judged. False
  // means that something else is asked for, or that nothing was named.
  bool collect() {
    // The number of quotations steers the rest: with two or more, plain words are no texts, and
    // with exactly two, words of place and time are passed over here and read by takeLimits()
    // later.
    const auto quoted = std::count_if(words_.begin() + begin_, words_.begin() + end_,
                                      [](const Word& word) { return word.kind == Word::Kind::Quoted; });
    for (int at = begin_; at < end_;) {
      const Word& word = words_[at];
      const auto& place = here_[at];
      if (word.kind == Word::Kind::Quoted) {
        if (grammar_.repeatAt(at).length > 0) return false;  // "Fix the “I I”"
        takeQuoted(at++);
        continue;
      }
      // A single correction word that the constructor took for text stays text; a longer phrase is
      // always passed over. A phrase that reaches beyond the end of the span isn't used at all.
      const bool isWord = isText(at) && place.length == 1;  // "AL" isn't "all"
      if (place.length > 0 && at + place.length <= end_ && !isWord) {
        // If both the first and the last one are told, the later word wins.
        if (place.manner == Manner::First) occurrence_ = 1;
        if (place.manner == Manner::Last) occurrence_ = -1;
        at += place.length;
        continue;
      }
      const bool isSpelledOut =  // "Should read: Sorry, the mic fell down."
          grammar_.hasSelection() && quoted == 0 && word.text == u":" && at > begin_ && at + 1 < end_ &&
          isOneOf(words_[at - 1], "read reads say says be this that there");
      if (isSpelledOut) {
        // All behind the colon becomes one text that counts as quoted. Breaks at its end are cut
        // off, but those within it stay, as a comma belongs to the sentence. At least one word is
        // kept.
        int last = end_;
        while (last > at + 2 && words_[last - 1].kind == Word::Kind::Break) --last;
        texts_.push_back({{at + 1, last}, true});
        return true;
      }
      // This must come before the test for other requests: "drop the number" is passed over as a
      // whole here, though its first word alone might be taken for an order to remove something.
      if (const int idle = all_.idle_[size_t(at)]; idle > 0 && at + idle <= end_) {
        at += idle;
        continue;
      }
      if (!place.speaker.isEmpty() && place.speaker.end <= end_) {
        at = takePerson(place.speaker);
        continue;
      }
      if (const auto limit = quoted == 2 ? limitAt(at) : std::nullopt) {
        at = limit->end;  // "... in the last 20 seconds"
        continue;
      }
      // One word that asks for something else makes the whole span unfit, so that half of a
      // request isn't carried out as a correction.
      if (all_.kinds_[size_t(at)] == Kind::Other) return false;
      if (!isText(at)) {
        ++at;
        continue;
      }
      int last = at + 1;
      // A text ends before a known phrase or a speaker, even if the next word could be text by
      // itself.
      const auto goesOn = [&](int next) {
        return next < end_ && isText(next) && here_[next].length == 0 && here_[next].speaker.isEmpty();
      };
      // One small word is bridged if text follows it: with "slice" at 3, "of" at 4 and "bread" at
      // 5 the text is 3 up to 6. At the end of a text it stays outside.
      while (goesOn(last) || (last + 1 < end_ && isOneOf(words_[last], "a an of the") && goesOn(last + 1)))
        ++last;
      // The run is passed over in either case, but beside two quotations it is no text, or the
      // count of two that replaced() needs would be spoilt.
      if (quoted < 2) texts_.push_back({{at, last}});
      at = last;
    }
    return !texts_.empty() || !persons_.empty();
  }

  // A quotation counts as a person only if it is the whole name of a speaker. If the name is just
  // a part of it, it is text. An empty name means no speaker and mustn't match an empty quotation.
  void takeQuoted(int at) {
    const QString name = here_.speakerIn({at, at + 1});
    if (plainText(name) == plainText(words_[at].text) && !name.isEmpty())
      persons_.push_back({{at, at + 1}, name, isDenied(at, at + 1)});
    else
      texts_.push_back({{at, at + 1}, true});
  }

  /// "Ann", but not "Ann Carter", where she is Ann Lee
  int takePerson(Span known) {
    // Capitalised words right behind a known name belong to it. They make it another name, so the
    // whole is kept as text that may serve as a new name. The result is the position behind what
    // was taken.
    int last = known.end;
    while (last < end_ && isText(last) && words_[last].initial().isUpper()) ++last;
    if (last > known.end)
      texts_.push_back({{known.begin, last}});
    else
      persons_.push_back({known, here_.speakerIn(known), isDenied(known.begin, known.end)});
    return last;
  }

  // Looks one word back, two words back and one word ahead. The second word back covers "instead
  // of Bob", where "of" stands between. Each look is kept within the span.
  bool isDenied(int begin, int end) const {
    return (begin > begin_ && isOneOf(words_[begin - 1], "not than isn't wasn't never no")) ||
           (begin > begin_ + 1 && isOneOf(words_[begin - 2], "instead not isn't wasn't no")) ||
           (end < end_ && isOneOf(words_[end], "isn't wasn't didn't doesn't never"));
  }

  /// "Replace “damn” with “hard” and make it fit": more than one thing is asked for.
  bool asksForMore() const {
    // Counting starts behind the last text, so that "and put" between two texts, as in "take
    // “best” out and put “good” in", is no second request. Without texts the whole span is
    // searched.
    int last = begin_;
    for (const Text& text : texts_) last = std::max(last, text.words.end);
    for (int at = last; at + 1 < end_; ++at)
      if (isOneOf(words_[at], "and then also") &&
          isOneOf(words_[at + 1], "make put turn do give add get bring set"))
        return true;
    // This loop runs to the end of the sentence, not of the span: a wish for another way of
    // speaking may stand behind what is read here, and it concerns the same words.
    for (int at = last; at + 1 < words_.size(); ++at)  // "..., with more feeling"
      if (words_[at].is("with") && isOneOf(words_[at + 1], "more less")) return true;
    for (int at = begin_; at + 1 < end_; ++at) {
      // "Ann's um and Bob's uh, out with them"
      if (words_[at].is("out") && words_[at + 1].is("with")) return true;
      // "Take “best” out of her question"
      const bool isTaken = isOneOf(words_[at], "take cut leave") && at + 2 < end_ &&
                           words_[at + 1].kind == Word::Kind::Quoted && words_[at + 2].is("out");
      // Taking something out is a removal, unless one of these words tells that something else
      // comes in its place.
      if (isTaken && !has("put insert instead")) return true;
    }
    return false;
  }

  /// "Wrong flower | in the ad, I mean flour": what names only the place is no text.
  bool leavePlace() {
    static const Subject nothing;
    const auto part = Clause(grammar_, begin_, end_, nothing).partIn();
    // A part that is no sentence can't serve as a place here, and then the texts stay as they are.
    if (!part || !part->target.isSentence) return false;
    std::erase_if(texts_, [&](const Text& text) {
      return text.words.begin >= part->begin && text.words.end <= part->end;
    });
    // Set before the texts are counted. If the count is wrong, read() gives up, so the place isn't
    // used.
    place_ = part->target;
    return texts_.size() == 2;
  }

  /// Where or when something is to be changed, as far as it is told from there on and holds no text
  std::optional<Clause::Named> limitAt(int at) {
    static const Subject nothing;
    if (!isOneOf(words_[at], kLimiting) || here_[at].length > 0) return std::nullopt;
    // The clause is built at the first need and kept, as collect() and takeLimits() ask at many
    // positions of the same span.
    if (!clause_) clause_.emplace(grammar_, begin_, end_, nothing);
    const auto limit = clause_->limitAt(at);
    const int end = limit ? limit->end : at;
    const auto isQuoted = [](const Word& word) { return word.kind == Word::Kind::Quoted; };
    // The word right behind the limit is tested too. A quotation there is what the limit speaks
    // of, and passing over it would lose one of the two texts.
    const int behind = std::min(end + 1, end_);  // "Where I read “hello”"
    return std::any_of(words_.begin() + at, words_.begin() + behind, isQuoted) ? std::nullopt : limit;
  }

  /// "... in the first minute", "... when I'm done": beside texts in quotation marks other words are none,
  /// but they may tell where something is to be changed. False, where nobody can tell what they limit it to.
  bool takeLimits(bool isOrdered) {
    // Goes through the span once more and turns words of place and time into place_ or
    // occurrence_. It must be called with two texts in the list, as both are read below.
    for (int at = begin_; at < end_;) {
      // Known phrases and idle runs are jumped over whole, so that an "in" or "on" inside one
      // isn't taken for a limit. At least one word is passed, so the loop moves on.
      const int known = std::max({here_[at].length, all_.idle_[size_t(at)], 1});
      if (known > 1 || here_[at].length > 0 || !isOneOf(words_[at], kLimiting)) {
        at += known;
        continue;
      }
      if (at > begin_ && isOneOf(words_[at - 1], "but not")) return false;  // "Everywhere but in the ad"
      if (const auto limit = limitAt(at)) {
        // Two limits may be told if they mean the same place. Two different ones can't both be
        // kept in place_, so the reading is given up.
        if (place_ && *place_ != limit->target) return false;
        place_ = limit->target;
        at = limit->end;
        continue;
      }
      int edge = at + 1;  // "... at the very end"
      while (edge < end_ && isOneOf(words_[edge], "the very")) ++edge;
      if (edge < end_ && isOneOf(words_[at], "at near towards") &&
          isOneOf(words_[edge], "start beginning end")) {
        // "At the very end" means the last occurrence, -1, and "near the start" the first, 1. It
        // doesn't name a place.
        occurrence_ = words_[edge].is("end") ? -1 : 1;
        at = edge + 1;
        continue;
      }
      // Plain words up to the next quotation or break are taken as what the preposition
      // introduces. If a quotation follows at once there are none, and the preposition just joins
      // the texts.
      int end = at + 1;  // of what it introduces
      while (end < end_ && words_[end].kind == Word::Kind::Plain) ++end;
      const bool isLast = at >= std::max(texts_[0].words.end, texts_[1].words.end),
                 isOfText =  // "“Today” in the intro, make it “now”"
                 at > begin_ && words_[at - 1].kind == Word::Kind::Quoted && words_[at].is("in") &&
                 at + 1 < end_ && isOneOf(words_[at + 1], "the his her my our");
      const bool isTold = std::any_of(words_.begin() + at, words_.begin() + end,
                                      [&](const Word& word) { return isText(int(&word - words_.data())); });
      // An unknown limit refuses the reading if it stands behind both texts, if it tells where the
      // quoted text is, or if an order holds text words there. Replacing everywhere would go
      // further than was asked. Anything else is taken for mere talk and passed over.
      if (end > at + 1 && (isLast || isOfText || (isOrdered && isTold))) return false;
      at = end;
    }
    return true;
  }

  /// The words right before a text, or right behind it, without small ones. Another text or a sentence ends
  /// them.
  QStringList wordsBeside(const Text& text, int step) const {
    constexpr qsizetype kMost = 4;
    QStringList keys;
    for (int at = step > 0 ? text.words.end : text.words.begin - 1;
         at >= begin_ && at < end_ && keys.size() < kMost; at += step) {
      const Word& word = words_[at];
      // A comma right behind the text is passed over, so "“flour”, not" still finds its "not".
      // Breaks elsewhere end the words, as they begin another thought.
      const bool isComma = step > 0 && at == text.words.end && word.text == u",";
      if (isComma || isOneOf(word, kSkipped) || ordinalAt(words_, at) ||
          (word.key.endsWith(u"'s") && grammar_.namesSpeaker(at)))
        continue;
      if ((word.kind != Word::Kind::Plain && word.text != u"→") || isText(at)) break;
      // A speaker's name becomes "he", so that "Ann says" matches the phrase "he says" and the
      // lists need no names.
      keys << (grammar_.namesSpeaker(at) ? QStringLiteral("he") : word.key.isEmpty() ? word.text : word.key);
    }
    // Words before the text were gathered backwards and are put into spoken order again, as the
    // phrases are.
    if (step < 0) std::ranges::reverse(keys);
    return keys;
  }

  /// Takes what the words around a text tell of it.
  void mark(Text& text) const {
    constexpr SmallWords weak = "to into with as in for over but by there";
    static const Phrases rightBefore = phrasesIn(kRightBefore), wrongBefore = phrasesIn(kWrongBefore),
                         rightBehind = phrasesIn(kRightBehind), wrongBehind = phrasesIn(kWrongBehind);
    const QStringList before = wordsBeside(text, -1), behind = wordsBeside(text, 1);
    // A phrase before the text has to end right at it, so it is compared from its last word
    // backwards; one behind it has to begin right there.
    const auto isBefore = [&](const QStringList& keys) {
      return keys.size() <= before.size() && std::equal(keys.rbegin(), keys.rend(), before.rbegin());
    };
    const auto isBehind = [&](const QStringList& keys) {
      return keys.size() <= behind.size() && std::equal(keys.begin(), keys.end(), behind.begin());
    };
    const bool isBetter =  // "“Newbies” is friendlier"
        behind.size() > 1 && QStringList({"is", "sounds", "reads", "feels", "looks"}).contains(behind[0]) &&
        behind[1].endsWith(u"er") && isComparative(Word{.key = behind[1]});
    if (isBetter) text.mark += 4;
    // Strong words count four times as much as weak ones, and words before the text twice as much
    // as words behind it: 8 or 2 before, 4 or 1 behind. "Is right" behind a text gives 4, having
    // two words against one for the bare "is".
    const auto take = [&](int right, int wrong, const QString& next, int weight) {
      if (right == wrong) return;
      // A match is weak only if it is a single word and the word next to the text is one of the
      // prepositions. Weak matches can order the two texts but don't set isMarked, which
      // replaced() takes as proof that a correction is meant.
      const bool isWeak = std::max(right, wrong) == 1 && weak.has(next);
      text.mark += (right > wrong ? 1 : -1) * (isWeak ? weight : 4 * weight);
      text.isMarked |= !isWeak;
    };
    take(longest(rightBefore, isBefore), longest(wrongBefore, isBefore), before.value(before.size() - 1), 2);
    take(longest(rightBehind, isBehind), longest(wrongBehind, isBehind), behind.value(0), 1);
  }

  /// "Slip “digital” in before “scale”", "put “[laughs]” behind “brick”"
  std::optional<Reading> inserted() const {
    if (texts_.size() != 2 || !texts_[0].isQuoted || !texts_[1].isQuoted) return std::nullopt;
    int place = texts_[1].words.begin - 1;
    while (place > texts_[0].words.end && isOneOf(words_[place], kSkipped)) --place;
    if (!isOneOf(words_[place], "before after behind") || !has("add put slip insert squeeze write"))
      return std::nullopt;
    const QString added = here_.textOf(texts_[0].words), beside = here_.textOf(texts_[1].words);
    // "Digital" before "scale" gives "digital scale" for "scale"; "[laughs]" behind "brick" gives
    // "brick [laughs]". "After" and "behind" are the same here.
    const QString both = words_[place].is("before") ? added + u' ' + beside : beside + u' ' + added;
    // Without a sign that it is about the spoken words or the transcript, nothing is inserted, as
    // the quotations could name other things.
    if (!hearingIn(grammar_, begin_, end_).isHeard() && !has("word words text transcript"))
      return std::nullopt;
    return readings::does({.tool = "replace_text",
                           .arguments = {{"target_text", beside}, {"replacement_text", both}},
                           .spoken = {beside},
                           .isSure = true});
  }

  /// "“Buy a scale” deserves an exclamation mark"
  std::optional<Reading> punctuated() const {
    static const std::pair<const char*, QChar> marks[] = {
        {"question mark", u'?'}, {"exclamation mark", u'!'}, {"exclamation point", u'!'},
        {"full stop", u'.'},     {"period", u'.'},           {"comma", u','},
        {"semicolon", u';'}};
    if (!has("add put needs wants deserves gets lacks misses missing insert set")) return std::nullopt;
    const Text* text = nullptr;
    for (const Text& one : texts_)
      if (one.isQuoted) text = text ? nullptr : &one;
    // The loop above drops the text again at a second quotation but takes up a third one, so the
    // number is checked as well.
    if (text == nullptr || std::ranges::count_if(texts_, &Text::isQuoted) != 1) return std::nullopt;
    for (const auto& [name, mark] : marks) {
      const QStringList keys = QString::fromLatin1(name).split(u' ');
      // The words of the name must follow one another, so "mark" alone doesn't count. If several
      // marks are named, the first one in the table is taken.
      const bool isNamed = std::search(words_.begin() + begin_, words_.begin() + end_, keys.begin(),
                                       keys.end(), [](const Word& word, const QString& key) {
                                         return word.key == key;
                                       }) != words_.begin() + end_;
      // A mark "before" the quoted words can't be added at their end, so it is left to other
      // readings.
      const bool isBefore = text->words.begin > begin_ && words_[text->words.begin - 1].is("before");
      if (!isNamed || isBefore) continue;
      const QString old = here_.textOf(text->words);
      return readings::does({.tool = "replace_text",
                             .arguments = {{"target_text", old}, {"replacement_text", old + mark}},
                             .spoken = {old},
                             .isSure = true});
    }
    return std::nullopt;
  }

  /// "Here I'd rather hear “Excuse me, the mic fell”", where something is selected
  std::optional<Reading> replacedHere() const {
    const bool isTold = has("say says said saying read reads hear hears heard") &&
                        (has("here this that it") || persons_.empty());
    if (!grammar_.hasSelection() || texts_.size() != 1 || !texts_[0].isQuoted || !isTold) return std::nullopt;
    const QString text = here_.textOf(texts_[0].words);
    // A single quoted word doesn't tell whether the whole selection or one word of it is meant.
    if (!text.contains(u' ')) return std::nullopt;
    return readings::does(
        {.tool = "replace_text", .arguments = {{"replacement_text", text}}, .places = {{"within", {}}}});
  }

  /// "Put new words into her mouth: “My guest is a miller from Lisbon”": what is said there is like it.
  std::optional<Reading> replacedLike() const {
    // Two blanks mean at least three words. Without a selection the new sentence has to lead to
    // the old one, and fewer words tell too little for that.
    constexpr int kShortest = 2;  // blanks
    if (grammar_.hasSelection() || texts_.size() != 1 || !texts_[0].isQuoted ||
        !hearingIn(grammar_, begin_, end_).isAsked)
      return std::nullopt;
    const QString text = here_.textOf(texts_[0].words);
    if (text.count(u' ') < kShortest) return std::nullopt;
    return readings::does({.tool = "replace_text",
                           .arguments = {{"replacement_text", text}},
                           .told = QString(),
                           .isSure = true});
  }

  /// "Just “Ann”, no surname"
  std::optional<Reading> shortened() const {
    static const int surname = meaning("surname");
    bool isWithout = false;
    // The surname must be spoken of as something left out or as hers or his; the check below also
    // wants a word for leaving it out somewhere in the span.
    for (int at = begin_ + 1; at < end_; ++at)
      isWithout |= grammar_.length(at, surname) > 0 &&
                   (isOneOf(words_[at - 1], "no without") || isOneOf(words_[at - 1], "the her his"));
    isWithout &= has("no without drop");
    // Just one text or person may be named, or it wouldn't be clear whose surname is meant.
    if (!isWithout || texts_.size() + persons_.size() != 1) return std::nullopt;
    const Span named = texts_.empty() ? persons_[0].words : texts_[0].words;
    const QString name = here_.textOf(named), speaker = here_.speakerIn(named);
    if (speaker.isEmpty() || !speaker.contains(u' ')) return std::nullopt;
    // If the full name was said, its first word is kept: "Ann Lee" becomes "Ann". If a shorter
    // form was said, that form is the new name. A speaker with a single name has nothing to drop
    // and was refused above.
    return renames(speaker, plainText(name) == plainText(speaker) ? speaker.section(u' ', 0, 0) : name,
                   Naming::Quoted);
  }

  /// "Where I read “feed the starter”, the man says “heat the starter”", "look for Lisbon and put Porto
  /// there"
  std::optional<Reading> replaced() {
    if (texts_.size() != 2) return std::nullopt;
    for (Text& text : texts_) mark(text);
    const int first = texts_[0].words.begin, second = texts_[1].words.begin;
    // "It to" right before the second text refers back to the first one, which makes the first the
    // old one whatever the marks say.
    const bool isToldBefore =  // "She says “today” at the end, change it to “now”"
        second > first + 2 && isOneOf(words_[second - 1], "to into") &&
        isOneOf(words_[second - 2], "it that this them");
    // With equal marks nothing tells which of the two is wrong, and a guess could change the right
    // one.
    if (!isToldBefore && texts_[0].mark == texts_[1].mark) return std::nullopt;
    const bool areQuoted = texts_[0].isQuoted && texts_[1].isQuoted;
    const bool isAsked = words_.last().text == u"?";
    const auto isArrow = [](const Word& word) {
      return word.text == u"→" || word.text == u"->" || word.text == u"=>";
    };
    for (int at = begin_ + 1; at < end_; ++at)  // "I need the file for the radio"
      if (words_[at].is("file") && isOneOf(words_[at - 1], "the a this my our")) return std::nullopt;
    // An arrow or one of these verbs makes it an order, which lifts some of the tests below. Plain
    // texts have a list of their own, with words that rarely stand for anything else beside them.
    const bool isOrdered =
        std::any_of(words_.begin() + begin_, words_.begin() + end_, isArrow) ||
        has(areQuoted
                ? SmallWords("replace swap change exchange substitute shorten contract overwrite dub")
                : SmallWords("shorten abbreviate contract exist exists hand handed file filed goes seeing"));
    if (areQuoted && !place_ && !takeLimits(isOrdered)) return std::nullopt;
    // A pair is a span of nothing but the two texts, a few joining words and known phrases. That
    // is taken for a correction without any verb.
    bool isPair = true;  // "AI voice: winter to summer please"
    for (int at = begin_; at < end_;) {
      const auto holds = [&](const Text& text) { return text.words.has(at); };
      const int manner = here_[at].length, idle = all_.idle_[size_t(at)];
      const bool isPart =
          std::ranges::any_of(texts_, holds) || isOneOf(words_[at], "to for into with please");
      isPair &= isPart || manner > 0 || idle > 0;
      at += isPart ? 1 : std::max({1, manner, idle});
    }
    const bool isMarked = texts_[0].isMarked || texts_[1].isMarked;
    // Two plain texts need at least one sign of a correction: an order, a bare pair or a strong
    // mark. Even a strong mark isn't enough below unless a correcting word is there too.
    if (!isOrdered && !isPair && !isMarked && !areQuoted) return std::nullopt;
    constexpr SmallWords correcting =
        "wrong typo mistake should must instead rather hear hears heard mean means meant say "
        "says "
        "said saying wrote written typed put transcribed understood misheard changed enough calls called "
        "becomes "
        "look out";
    constexpr SmallWords wishing =
        "put write make use turn get give let want wants need needs prefer prefers please correct fix "
        "update dub overwrite type print isn't wasn't not never right actually really";
    if (!areQuoted && !isPair && !isOrdered && !has(correcting)) return std::nullopt;
    for (int at = begin_; at + 1 < end_ && !areQuoted; ++at)  // "The client has put the ad first"
      if ((isOneOf(words_[at], "has had") || grammar_.namesSpeaker(at)) && words_[at + 1].is("put"))
        return std::nullopt;
    // "From Monday to Friday" is a range and no replacement, unless a verb orders one.
    const bool isRange =
        first > begin_ && words_[first - 1].is("from") && isOneOf(words_[second - 1], "to until till");
    if ((isAsked && !areQuoted) || (isRange && !isOrdered)) return std::nullopt;
    int place = second - 1;
    while (place > texts_[0].words.end && isOneOf(words_[place], kSkipped)) --place;
    const bool isPlaced =  // "Put a marker on Lisbon"
        !areQuoted && !isOrdered && isOneOf(words_[place], "on onto under beside near around");
    if (isPlaced) return std::nullopt;
    // The lower mark is the old text: -1 against 2 makes the first one old, 8 against -8 the
    // second one.
    const bool isFirstOld = isToldBefore || texts_[0].mark < texts_[1].mark;
    const Text &old = texts_[isFirstOld ? 0 : 1], &changed = texts_[isFirstOld ? 1 : 0];
    // "My boss hates “damn”" tells of no other text.
    const bool isOwnClause =
        changed.words.begin > begin_ && words_[changed.words.begin - 1].kind == Word::Kind::Break;
    // A plain new text needs a mark of its own in its favour. One right behind a break does
    // without, as in "wrong word, flour".
    if (!areQuoted && changed.mark <= 0 && !isOwnClause) return std::nullopt;
    // "The transcript says brick, but it's funny"
    const QString judging = wordsBeside(changed, -1).value(wordsBeside(changed, -1).size() - 1);
    const bool isPraised =  // "The loaf is such a nice story, put it first"
        words_[changed.words.begin].is("such") || isAdjective(words_[changed.words.begin].key);
    if (!changed.isQuoted && (isPraised || isAdjective(words_[changed.words.end - 1].key)) &&
        QStringList({"it's", "that's", "is", "was", "its"}).contains(judging))
      return std::nullopt;
    const bool isAllowed = has("allow allows permit permits enable enables");  // "Allow me to hear the ad"
    if (isAllowed && !areQuoted) return std::nullopt;
    // Passes over small words to find what leads to the old text. After "before" or "behind" it
    // names a place and isn't what is to be changed.
    int before = old.words.begin - 1;
    while (before > begin_ && isOneOf(words_[before], kSkipped)) --before;
    const bool isPlace =  // "The word after “my guest is a”", "put the bread after the welcome"
        before >= begin_ && isOneOf(words_[before], "before after behind");
    if (isPlace) return std::nullopt;
    const QString target = here_.textOf(old.words), replacement = here_.textOf(changed.words);
    // A text that is known not to be said can't be replaced, and replacing a text by itself would
    // do nothing.
    if (all_.recording_.unsaid.contains(plainText(target)) || target == replacement) return std::nullopt;
    const int behind = texts_[0].words.end;
    // Fewer than three words from the verb up to the second text count as a denial. In "“Bread”
    // isn't “cake”" the distance is 1; in "“brick” is shorter than “stone”" it is 3, which is a
    // comparison.
    const bool isStated = behind < second && isOneOf(words_[behind], "is isn't was wasn't"),
               isDenied = isStated && second - behind < 3;  // "“Bread” isn't “cake”"
    // "“Winter” rhymes with “splinter”", "“brick” is shorter than “stone”"
    const bool isOnlyCompared = isPair ? isStated : isDenied || !has(wishing);
    const bool isHabit =  // "People say “flower” for “flour”"
        words_[second - 1].is("for") && has("say says") && !isOneOf(words_[begin_], "say please");
    // Without an order, a habit is always asked about, and a comparison is unless a correcting
    // word is there. Asking keeps a remark about words from changing the recording.
    if (!isOrdered && (isHabit || (isOnlyCompared && !has(correcting))))
      return Reading{.question =
                         whether(QStringLiteral("Shall I change “%1” to “%2”?").arg(target, replacement),
                                 QStringLiteral("change \"%1\" to \"%2\"").arg(target, replacement))};
    Step step = {.tool = "replace_text",
                 .arguments = {{"target_text", target}, {"replacement_text", replacement}},
                 .spoken = {target},
                 .isSure = true,
                 .isOfContrast = !isOrdered || !areQuoted};
    if (!changed.isQuoted) step.told = QString();
    if (place_) step.places = {{"within", *place_}};
    // 0 means that nothing was told and all matches are meant. With a first or last one told,
    // replacing all has to be switched off too.
    if (occurrence_ != 0) step.arguments.update({{"occurrence", occurrence_}, {"replace_all", false}});
    return readings::does(std::move(step), {.target = Target{.kind = Target::Kind::Text, .text = target}});
  }

  /// The name in a text: "our producer Ines"
  QString nameIn(const Text& text) const {
    Span name = text.words;
    while (!text.isQuoted && name.size() > 1 && words_[name.begin].initial().isLower()) ++name.begin;
    const bool isName = text.isQuoted || words_[name.begin].initial().isUpper();
    const QString called = isName ? here_.textOf(name) : QString();
    return called.count(u' ') > 2 ? QString() : called;
  }

  /// The only text that may be a name: beside a quoted one there may be others.
  const Text* nameText() const {
    const auto isQuoted = [](const Text& text) { return text.isQuoted; };
    const auto quoted = std::ranges::find_if(texts_, isQuoted);
    // With a quotation the plain text beside it is ignored, but two quotations or three texts
    // leave it open which is the name.
    if (quoted != texts_.end())
      return std::ranges::count_if(texts_, isQuoted) == 1 && texts_.size() < 3 ? &*quoted : nullptr;
    // "The unknown person at the microphone was Paula from the studio"
    const Text* name = nullptr;
    for (const Text& text : texts_) {
      // A lower-case text after two words like "at the" tells where somebody is, not what they are
      // called. Two texts that remain give no name at all.
      const bool isDescribing = text.words.begin > begin_ + 1 &&
                                isOneOf(words_[text.words.begin - 1], "the a an our my his her") &&
                                isOneOf(words_[text.words.begin - 2], "at from in of with on");
      if (isDescribing && words_[text.words.begin].initial().isLower()) continue;
      if (name != nullptr) return nullptr;
      name = &text;
    }
    return name;
  }

  /// "Name tag for Bob: João", "add the family name Silva to Bob", "put “Dr.” before Ann's name"
  std::optional<Reading> renamed() const {
    static const int surname = meaning("surname");
    const Text* const named = nameText();
    if (named == nullptr || hearingIn(grammar_, begin_, end_).isHeard()) return std::nullopt;
    const Text& text = *named;
    QString name = nameIn(text);
    if (name.isEmpty()) return std::nullopt;
    if (persons_.empty()) {  // "Our producer Ines said that", where that is selected
      const bool isTold = has("said says talking speaking speaks voice") && has("this that here");
      if (!grammar_.hasSelection() || text.isQuoted || !isTold) return std::nullopt;
      return readings::does(
          {.tool = "rename_speaker", .arguments = {{"new_speaker", name}}, .speaker = QString()});
    }
    // The first person stands for all, as the others are compared with this name below.
    const Somebody& who = persons_[0];
    const Word before = text.words.begin > begin_ ? words_[text.words.begin - 1] : Word();
    // "Bob goes by train"
    const bool isThing = !text.isQuoted && words_[text.words.begin].initial().isLower() &&
                         words_[who.words.begin].initial().isUpper();
    const bool isShownAs =
        before.text == u"=" || (before.is("be") && text.isQuoted) ||
        (before.is("as") && has("show shown display displayed listed appear appears down")) ||
        (before.is("be") && has("wants wishes prefers")) || (before.is("by") && has("go goes") && !isThing) ||
        before.is("prefers");
    // The text may end the span, so the position is held at the last word of it.
    const int between = std::min(text.words.end, end_ - 1);  // "Put “Dr.” in front of Ann's name"
    const bool isAdded = has("add put") && text.words.end < who.words.begin &&
                         (isOneOf(words_[between], "before after behind") || has("front"));
    // Any of these tells that the name is meant. A speaker still without a name needs no further
    // sign, since naming is the likeliest wish.
    const bool isOfName =
        isShownAs || (text.isQuoted && isAdded) || who.name == QLatin1String(kUnnamed) ||
        has("name names alias identity surname label labels tag spelled spelt abbreviated nickname initials "
            "unprofessional "
            "anonymise anonymize pseudonym married divorced") ||
        (text.isQuoted && has("show shows appear appears would reads looks better nicer clearer"));
    // "Ann says the name Lisbon", "the label is by Tom"
    const bool isOther = has("say says said saying speak speaks pronounce pronounces hear") ||
                         (!isShownAs && isOneOf(before, "by from in at with about of like on"));
    if (!isOfName || isOther ||
        std::ranges::any_of(persons_, [&](const Somebody& one) { return one.name != who.name; }))
      return std::nullopt;
    bool isFamily = false;
    for (int at = begin_; at < end_; ++at) isFamily |= grammar_.length(at, surname) > 0;
    // A surname alone is put behind the first name: "Silva" makes "Bob Jones" into "Bob Silva". An
    // addition keeps the whole name: "Dr." before "Ann Lee" gives "Dr. Ann Lee". The surname goes
    // first, so that it replaces the old one and isn't added to it.
    if (isFamily && !name.contains(u' '))
      name.prepend(who.name.section(u' ', 0, 0) + u' ');
    else if (isAdded && (words_[between].is("before") || has("front")))
      name += u' ' + who.name;
    else if (isAdded && isOneOf(words_[between], "after behind"))
      name.prepend(who.name + u' ');
    return renames(who.name, name, text.isQuoted ? Naming::Quoted : Naming::Called);
  }

  /// Who is named and not denied, if it is but one
  const Somebody* meant() const {
    const Somebody* meant = nullptr;
    for (const Somebody& one : persons_) {
      if (one.isDenied) continue;
      if (meant && meant->name != one.name) return nullptr;
      meant = &one;
    }
    return meant;
  }

  /// "“Welcome to Kitchen Radio” is our station voice, mark it as Jingle": it is asked who that is.
  std::optional<Reading> assignedToStranger() const {
    if (!has("voice speaker guest tag mark label said read says") ||
        hearingIn(grammar_, begin_, end_).isHeard())
      return std::nullopt;
    const Text *words = nullptr, *name = nullptr;
    for (const Text& text : texts_) {
      // A capital isn't enough: the name must begin the span or follow a break or one of these
      // joining words. If several fit, the last one is taken.
      const bool isName =
          !text.isQuoted && words_[text.words.begin].initial().isUpper() &&
          (text.words.begin == begin_ || isOneOf(words_[text.words.begin - 1], "as it called by was is") ||
           words_[text.words.begin - 1].kind == Word::Kind::Break);
      if (text.isQuoted) words = words ? nullptr : &text;
      if (isName) name = &text;
    }
    if (words == nullptr || name == nullptr || !here_.textOf(words->words).contains(u' '))
      return std::nullopt;
    const Target said = {.kind = Target::Kind::Text, .text = here_.textOf(words->words), .isQuoted = true};
    return readings::does(
        {.tool = "set_speaker", .places = {{"target", said}}, .speaker = here_.textOf(name->words)});
  }

  /// "“Weigh everything”: credit Ann with it", "you mixed up the voices at “buy a scale”, Ann said that"
  std::optional<Reading> assigned() const {
    // Null if nobody is left or if two remain. The words around the name are then not looked at,
    // and the reading ends below, or goes on to strangers if nobody was named.
    const Somebody* const who = meant();
    if (persons_.empty()) return assignedToStranger();
    const Word before = who && who->words.begin > begin_ ? words_[who->words.begin - 1] : Word();
    // A name alone doesn't tell that words are to be given to somebody. One of these signs has to
    // be there; two persons are one too, as in "Ann, not Bob".
    const bool isOfSpeaker =
        (before.is("to") && has("hand give")) || (isOneOf(before, "it's that's is was") && has("speaker")) ||
        (isOneOf(before, "is was") && has("person voice one")) ||
        (who && who->words.end < end_ && isOneOf(words_[who->words.end], "is was") && has("one who")) ||
        (grammar_.hasSelection() && texts_.empty() && has("speaker") && has("here this that")) ||
        has("credit credited attribute attributed assign speakers voices mixed confused") ||
        persons_.size() > 1;
    if (who == nullptr || !isOfSpeaker || hearingIn(grammar_, begin_, end_).isHeard()) return std::nullopt;
    Target words;
    const bool isHere = grammar_.hasSelection() && texts_.empty() &&  // "Ann is talking, not Bob"
                        has("said says talking speaking speaker voice this that here it's that's");
    // With a selection the target stays empty, and no words have to be found.
    if (isHere) {
    } else if (texts_.size() == 1 && texts_[0].isQuoted) {
      words = {.kind = Target::Kind::Text, .text = here_.textOf(texts_[0].words), .isQuoted = true};
    } else {  // "The last line isn't Ann's but Bob's"
      static const Subject nothing;
      const auto part = Clause(grammar_, begin_, end_, nothing).partIn();
      const bool isDenied = std::ranges::any_of(persons_, &Somebody::isDenied);
      // Without a quotation the place has to be a sentence that the clause names, one person must
      // be denied, and all texts must lie within that place. A text outside it would be something
      // the step leaves out.
      const bool holdsAll = std::ranges::all_of(texts_, [&](const Text& text) {
        return part && text.words.begin >= part->begin && text.words.end <= part->end;
      });
      if (!part || !isDenied || !holdsAll || !part->target.isSentence) return std::nullopt;
      words = part->target;
    }
    return readings::does({.tool = "set_speaker", .places = {{"target", words}}, .speaker = who->name},
                          {.speaker = who->name, .target = words});
  }

  /// "There's no third speaker, it's Ann", "everything labelled Speaker 3 goes under Ann"
  std::optional<Reading> merged() const {
    if (!texts_.empty() || grammar_.hasSelection() || persons_.size() != 2) return std::nullopt;
    const auto isNumbered = [](const Somebody& one) {
      return one.name.startsWith(u"Speaker ") || one.name == QLatin1String(kUnnamed);
    };
    const Somebody &first = persons_[0], &second = persons_[1];
    // If both are numbered, the known one still has a number; if neither is, the unknown one has a
    // name. Both cases are refused below, so the order in which the two were named doesn't matter.
    const Somebody& known = isNumbered(first) ? second : first;
    const Somebody& unknown = isNumbered(first) ? first : second;
    const bool isTold = known.words.begin > begin_ &&
                        isOneOf(words_[known.words.begin - 1], "is was it's that's really actually under");
    // At most two words may stand between the two, and nothing but a break may follow the known
    // one. If the number ends at 6, the name must begin at 7 or 8.
    const bool isOne =  // "One speaker too many, the third is Bob", but not "... is Bob's friend"
        known.words.begin > unknown.words.end && known.words.begin <= unknown.words.end + 2 &&
        (known.words.end == end_ || words_[known.words.end].kind == Word::Kind::Break);
    const bool isSame = isOne || unknown.isDenied || (has("everything all") && has("under"));
    if (isNumbered(known) || !isNumbered(unknown) || known.isDenied || !isTold || !isSame)
      return std::nullopt;
    // Here the speaker of the step is the one who gives up the turns, and the one who gets them is
    // in the arguments. In assigned() the speaker of the step is the one who gets the words.
    return readings::does({.tool = "set_speaker",
                           .arguments = {{"speaker_name", known.name}},
                           .places = {{"target", {}}},
                           .speaker = unknown.name,
                           .isForEachTurn = true});
  }

  const Contrasts& all_;
  const Grammar& grammar_;
  const Words& words_;
  const CorrectionWords& here_;
  const int begin_;
  const int end_;
  // In the order they were spoken; leavePlace() may take some out but keeps that order.
  std::vector<Text> texts_;
  std::vector<Somebody> persons_;
  std::optional<Clause> clause_;
  // Set by leavePlace() or takeLimits(); while it is empty, the change isn't limited to a place.
  std::optional<Target> place_;
  // 1 for the first, -1 for the last, 0 if neither was told.
  int occurrence_ = 0;
};

// Puts one entry per word into idle_ and kinds_, so both share their positions with the words of
// the grammar. That is done once, however many spans are read.
Contrasts::Contrasts(const Grammar& grammar, const CorrectionWords& here, const KnownRecording& recording)
    : grammar_(grammar), here_(here), recording_(recording) {
  static const std::vector<int> idle = meanings({"courtesy", "closing", "exclaiming"});
  static const int audience = meaning("audience");
  const Words& words = grammar.words();
  for (int at = 0; at < words.size(); ++at) {
    int length = 0;
    for (const int phrase : idle) length = std::max(length, grammar.length(at, phrase));
    const bool isShortening =  // "Drop the number", "without the surname"
        at + 2 < words.size() && isOneOf(words[at], "drop remove lose omit without") &&
        isOneOf(words[at + 1], "the her his") && isOneOf(words[at + 2], "number surname");
    if (isShortening) length = 3;
    // An idle phrase of one word is stored as 0, so that the word is still judged by its kind;
    // longer ones are passed over whole. A break counts as one.
    idle_.push_back(words[at].kind == Word::Kind::Break ? 1 : length > 1 ? length : 0);
    const bool isPlain = words[at].kind == Word::Kind::Plain && words[at].initial().isLetterOrNumber();
    const bool isFirst = at == 0 || words[at - 1].kind == Word::Kind::Break;
    const bool isTitled = !isFirst && words[at].initial().isUpper() && words[at].text.size() > 1 &&
                          !words[at].key.startsWith(u"i'");  // "Call her Host", and "AL" isn't "all"
    const QString written = isPlain ? grammar.textOf(at, at + 1) : QString();
    const bool isInitials = words[at].isGuessed && written == written.toUpper();
    const bool isSomebody =  // "My boss hates “damn”"
        at > 0 && words[at - 1].is("my") && grammar.length(at, audience) > 0;
    // A plain word is text if its capitals say so or if it isn't one of the words found around
    // corrections. Capitals win over that list, but a person after "my" isn't text unless written
    // large.
    const bool isText =
        isPlain && (isTitled || isInitials || (!CorrectionWords::isAround(words[at]) && !isSomebody));
    const bool isLikeness =  // "as if", "I don't like"
        (at > 0 && words[at].is("if") && words[at - 1].is("as")) ||
        (words[at].is("don't") && at + 1 < words.size() && isOneOf(words[at + 1], "like want"));
    const bool isOther =
        isPlain && ((isOneOf(words[at], kRestricting) && !isLikeness) || decibelsAt(words, at) ||
                    percentAt(words, at) || (numberAt(words, at) && durationAt(words, at)) ||
                    lengthOfOther(grammar, at, !isText) > int(!isText));
    // Another request goes before text, as collect() has to stop at it.
    kinds_.push_back(isOther ? Kind::Other : isText ? Kind::Text : Kind::Idle);
  }
}

// A new Reader for each span keeps marks, place and occurrence of one span out of the next. An
// empty span gives nothing, since no text or person is collected.
std::optional<ToldCorrection> Contrasts::read(int begin, int end) const {
  return Reader(*this, begin, end).read();
}
