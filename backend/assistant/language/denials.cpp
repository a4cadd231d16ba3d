#include "backend/assistant/language/denials.h"

#include <QRegularExpression>

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/words/small_words.h"

namespace {

class Denials {
 public:
  Denials(const QString& request, const Grammar& grammar) : request_(request), grammar_(grammar) {}

  std::optional<QString> rest() const {
    if (isTicked()) return QString();
    for (int at = 0; at < size_; ++at) {
      if (!beginsClause(at)) continue;
      if (const int end = std::max({misdirectedTo(at), likedTo(at), doneTo(at)}); end > at)
        return without({0, end});
      if (const int end = std::max({threatTo(at), leftOpenTo(at), supposedTo(at), missedTo(at)}); end > at) {
        int begin = at;
        while (begin > 0 && !isEnd(begin - 1)) --begin;
        return without({begin, end});
      }
      if (const Span told = toldOf(at); !told.isEmpty()) return without(told);
      if (const Span meant = meantAfterAll(at); !meant.isEmpty())
        return request_.mid(words_[meant.begin].begin, words_[meant.end - 1].end - words_[meant.begin].begin);
      const int end = std::max({deniedTo(at), dismissedTo(at), dreamtTo(at), deferredTo(at)});
      if (end <= at) continue;
      int begin = at;  // "Cut the ad, | if my boss agrees": the order waits as well.
      while (deferredTo(at) == end && begin > 0 && !isEnd(begin - 1)) --begin;
      return without({begin, end});
    }
    return std::nullopt;
  }

 private:
  bool isBreak(int at) const { return at >= size_ || words_[at].kind == Word::Kind::Break; }
  bool isEnd(int at) const { return isBreak(at) && (at >= size_ || words_[at].text != u","); }
  bool beginsClause(int at) const {
    return !isBreak(at) &&
           (at == 0 || isBreak(at - 1) || isOneOf(words_[at - 1], "but and so because though"));
  }
  /// "..., | just cut the ad", "..., | I like it"
  bool beginsOther(int at) const {
    return !isBreak(at) && (moods_.isOrder(at) || grammar_.statementAt(at) ||
                            isOneOf(words_[at], "please can could just only instead but so"));
  }

  /// "I never asked you to | delete the welcome": where that ends. "I never said Lisbon" corrects something.
  int deniedTo(int begin) const {
    static const int neverAsked = meaning("never asked");
    constexpr SmallWords between =
        "you we i anybody anyone to that should could must can may had have ought need needed please just go "
        "ahead and for about it";
    const int length = grammar_.length(begin, neverAsked);
    if (length == 0) return begin;
    int verb = begin + length;
    while (!isBreak(verb) && (isOneOf(words_[verb], between) || grammar_.namesSpeaker(verb)) &&
           !(moods_.isOrder(verb) && !isBreak(verb + 1)))
      ++verb;
    const bool isOfSomebody = verb > begin + length && isOneOf(words_[verb - 1], "should must to can");
    if (isBreak(verb) || (!moods_.isOrder(verb) && !isOfSomebody && !words_[verb].key.endsWith(u"ing")))
      return begin;
    return endBehind(verb);
  }
  int endBehind(int at) const {
    while (!isEnd(at) && !words_[at].is("but") && !(isBreak(at) && beginsOther(at + 1))) ++at;
    return at;
  }

  /// "[x] remove ums", "remove ums ✓": an item of a list that is done
  bool isTicked() const {
    static const QRegularExpression kTick(QStringLiteral("\\[x\\]|[✓✔☑✅]"),
                                          QRegularExpression::CaseInsensitiveOption);
    return size_ > 1 && request_.contains(kTick) && !request_.contains(QStringLiteral("[ ]"));
  }
  /// "Shorten the pauses, | or did I do that already?"
  int doneTo(int begin) const {
    int end = begin;
    while (!isBreak(end)) ++end;
    const Words said = words_.mid(begin, end - begin);
    const bool isDone =
        begin > 0 && said.size() > 2 && hasAny(said, "already") && hasAny(said, "gone done did do");
    return isDone &&
                   areAll(
                       said,
                       "oh wait no hm or and did have has i we you they they're it it's is are was were gone "
                       "done do that this them already i've we've you've been")
               ? end
               : begin;
  }

  /// "Bob, mute yourself! Sorry, wrong window": all before was said to somebody else.
  int misdirectedTo(int begin) const {
    static const int misdirected = meaning("misdirected");
    int end = begin;
    while (!isBreak(end)) ++end;
    for (int at = begin; at < end; ++at)
      if (grammar_.length(at, misdirected) > 0) return end;
    const Words said = words_.mid(begin, end - begin);  // "..., I was talking to Tom"
    if (begin == 0 && isOneOf(said[0], "shh shhh ssh sssh shush psst hush")) return size_;
    const bool isInRoom =  // "Not so loud, I'm recording", "not so loud, kids"
        begin > 0 && (areAll(said, "i'm we're i we am are recording filming now here right in") &&
                      hasAny(said, "recording filming") && isOneOf(said[0], "i'm we're i we"));
    const bool isCalled = begin > 0 && said.size() == 1 &&
                          isOneOf(said[0], "kids children boys girls honey darling sweetheart mum mom dad");
    if (isInRoom || isCalled) return end;
    constexpr int kLongest = 7;
    const bool isToOther = said.size() > 4 && said.size() <= kLongest && isOneOf(said[0], "i we") &&
                           isOneOf(said[1], "was were") && hasAny(said.mid(2, 2), "talking speaking") &&
                           hasAny(said.mid(3, 2), "to") && !hasAny(said, "at in when about on then");
    return isToOther && end >= size_ - 1 ? end : begin;
  }

  /// "Bob gets louder when he talks about bread, | I love that": no complaint at all
  int likedTo(int begin) const {
    const auto& told = grammar_.statementAt(0);
    if (begin < 2 || !isOneOf(words_[begin], "i we") || !told || told->kind == PlainStatement::Kind::Wish)
      return begin;
    int verb = begin + 1;
    while (!isBreak(verb) && isOneOf(words_[verb], "really quite actually do")) ++verb;
    const bool isLiked = !isBreak(verb) && isOneOf(words_[verb], "love like adore enjoy") &&
                         !isBreak(verb + 1) && isOneOf(words_[verb + 1], "that it this") &&
                         verb + 2 >= size_ - int(isBreak(size_ - 1));
    for (int at = 0; isLiked && at < begin; ++at)
      if (beginsClause(at) && (moods_.isOrder(at) || isOneOf(words_[at], "please can could more less no")))
        return begin;
    return isLiked ? size_ : begin;
  }

  /// "Cut the ad and | you're fired": nobody shall.
  int threatTo(int begin) const {
    constexpr SmallWords whom = "you're you'll i'll i'm he'll she'll we'll they'll we're he's she's",
                         harm =
                             "fired dead kill sue quit scream regret cry die leave hate resign furious toast";
    int end = begin;
    while (!isBreak(end)) ++end;
    return begin > 1 && words_[begin - 1].is("and") && isOneOf(words_[begin], whom) &&
                   hasAny(words_.mid(begin, end - begin), harm)
               ? end
               : begin;
  }
  /// "Hypothetically, cut the ad", "let's say we cut the ad"
  int supposedTo(int begin) const {
    static const int supposing = meaning("supposing");
    if (begin > 0 && !isEnd(begin - 1)) return begin;
    int next = begin + grammar_.length(begin, supposing);
    if (next == begin) return begin;
    while (next < size_ && isBreak(next)) ++next;
    return next < size_ && moods_.isOrder(next) ? endBehind(next) : begin;
  }
  /// "Without ums | it's so much better": where that ends, if nothing is asked for behind it
  int missedTo(int begin) const {
    constexpr int kLongest = 6;  // in words
    if (!words_[begin].is("without") || (begin > 0 && !isEnd(begin - 1))) return begin;
    int told = begin + 2;
    while (!isBreak(told) && told - begin < kLongest && !isOneOf(words_[told], "it it's everything")) ++told;
    if (told >= size_ || !isOneOf(words_[told], "it it's everything") || !grammar_.statementAt(told))
      return begin;
    for (int at = told; at < size_; ++at)
      if (beginsClause(at) && (moods_.isOrder(at) || isOneOf(words_[at], "please so can"))) return begin;
    return size_;
  }
  /// "Help me decide: | the ad in or out": where that ends. It is a question, whatever mark it has.
  int leftOpenTo(int begin) const {
    static constexpr std::pair<SmallWords, SmallWords> kOpposites[] = {
        {"in on up", "out off down"},
        {"keep stay stays leave", "cut delete remove drop lose go goes"},
        {"louder longer faster higher", "quieter softer shorter slower lower"}};
    int end = begin;
    while (!isBreak(end)) ++end;
    for (int at = begin + 1; at + 1 < end; ++at)
      for (const auto& [one, other] : kOpposites)
        if (words_[at].is("or") &&
            ((isOneOf(words_[at - 1], one) && isOneOf(words_[at + 1], other)) ||
             (isOneOf(words_[at - 1], other) && isOneOf(words_[at + 1], one))) &&
            !moods_.isQuestion(begin, end))
          return end;
    return begin;
  }

  /// What is said of edits in general, or of what is there already
  Span toldOf(int begin) const {
    if (const Span praised = praisedAt(begin); !praised.isEmpty()) return praised;
    const int verb = editToldOf(begin), end = verb > begin ? endBehind(verb) : begin;
    return end > begin && !takesItUp(end) ? Span{begin, end} : Span{begin, begin};
  }
  int editToldOf(int begin) const { return std::max({heardTo(begin), taughtTo(begin), ruledTo(begin)}); }
  /// "I heard you can | remove ums. | Can you do it here?"
  Span meantAfterAll(int begin) const {
    const int verb = editToldOf(begin), end = verb > begin ? endBehind(verb) : begin;
    const auto isAgreement = [&](const Word& word) {
      return word.kind == Word::Kind::Break || word.key == words_[verb].key ||
             isOneOf(
                 word,
                 "so then now please can could would you do it that this them those here try go ahead for "
                 "me and just too also let's thanks");
    };
    return end > begin && end < size_ && takesItUp(end) &&
                   std::all_of(words_.begin() + end, words_.end(), isAgreement)
               ? Span{verb, end}
               : Span{begin, begin};
  }
  /// "..., so do that", "... Can you do it here?"
  bool takesItUp(int at) const {
    bool isOrdered = false, isMeant = false;
    for (; at < size_; ++at) {
      isOrdered |= !isBreak(at) && (moods_.isOrder(at) || isOneOf(words_[at], "do go try please"));
      isMeant |= isOneOf(words_[at], "it that them those these this so ahead");
    }
    return isOrdered && isMeant;
  }
  /// The verb of an edit behind such words; `at` where there is none
  int editBehind(int at, SmallWords between) const {
    int verb = at;
    while (!isBreak(verb) && isOneOf(words_[verb], between) && !grammar_.doesSomething(verb)) ++verb;
    return !isBreak(verb) && moods_.isOrder(verb) ? verb : at;
  }
  /// "I heard you can | remove ums", "a friend says you can | cut pauses", but who says that we can cut the
  /// ad allows it.
  int heardTo(int begin) const {
    constexpr int kLongest = 10;  // in words
    constexpr SmallWords knowing = "heard hear read learned learnt know knew see saw seen noticed discovered",
                         telling = "told tell tells says say said claims claim mentioned mentions",
                         some = "the my our his her their this that it them him all every a an";
    bool isOwn = false, isTold = false;
    for (int at = begin; at < std::min(size_ - 2, begin + kLongest) && !isBreak(at); ++at) {
      isOwn |= isOneOf(words_[at], knowing) && isOneOf(words_[begin], "i i've i'm we we've we're");
      isTold |= isOneOf(words_[at], telling) && !moods_.isOrder(begin);
      if (!(isOwn || isTold) || !isOneOf(words_[at], "you one people") ||
          !isOneOf(words_[at + 1], "can could may"))
        continue;
      const int verb = editBehind(at + 2, "also even just now simply easily actually really");
      const bool isAllowed = !isOwn && verb > at + 1 && verb + 1 < size_ && isOneOf(words_[verb + 1], some);
      return verb > at + 1 && moods_.isOrder(verb) && !isAllowed ? verb : begin;
    }
    return begin;
  }
  /// "The tutorial says I have to | remove the noise first", "they say you should | cut the ums"
  int taughtTo(int begin) const {
    constexpr int kLongest = 7;  // in words
    constexpr SmallWords
        sources =
            "tutorial tutorials manual manuals handbook textbook book books article articles blog blogs "
            "documentation docs internet website websites forum forums reddit youtube google wikipedia video "
            "videos course courses faq readme magazine magazines",
        people = "they people everybody everyone some somebody someone experts",
        teaching =
            "says say said tells tell told recommends recommend recommended suggests suggest suggested "
            "advises advise advised teaches teach taught explains explain claims claim insists insist",
        between =
            "me us that it's best better good important to i we you one they should must can could have has "
            "had need needs ought always first just also simply";
    const bool isGeneral = isOneOf(words_[begin], people);
    bool isSource = isGeneral;
    for (int at = begin; at < std::min(size_ - 1, begin + kLongest) && !isBreak(at); ++at) {
      if (isOneOf(words_[at], sources)) isSource = true;
      if (!isSource || at == begin || !isOneOf(words_[at], teaching)) continue;
      const int next = at + 1 + int(isBreak(at + 1)), verb = editBehind(next, between);
      const Words frame = words_.mid(next, verb - next);
      // "They say it should be louder", "people say we should cut the ad" may be what is wanted.
      const bool isOfAnybody = !isGeneral || hasAny(frame, "you one");
      const bool isTold = !isBreak(verb) && moods_.isOrder(verb) && (verb > next || isBreak(at + 1));
      return isTold && isOfAnybody ? verb : begin;
    }
    return begin;
  }
  /// "A rule of thumb: | shorten the pauses by half", "as a rule, | cut every um"
  int ruledTo(int begin) const {
    constexpr int kLongest = 10;  // in words
    constexpr SmallWords rules = "rule rules advice tip tips motto practice practise principle lesson wisdom",
                         small =
                             "a an as one two my our the first second golden basic general old good best pro "
                             "quick little simple common number of thumb is was always that to you we i "
                             "should here's";
    bool isRule = false;
    int at = begin;
    for (; at < std::min(size_ - 1, begin + kLongest); ++at) {
      const bool isTip =  // "The tip: louder" is one of the recording.
          isOneOf(words_[at], "tip tips lesson advice") && at > begin && words_[at - 1].is("the");
      if (isTip || (isBreak(at) && !isRule)) return begin;
      if (!isBreak(at) && !isOneOf(words_[at], rules) && !isOneOf(words_[at], small)) break;
      isRule |= isOneOf(words_[at], rules);
    }
    return isRule && !isBreak(at) && moods_.isOrder(at) && !words_[at].is("no") ? at : begin;
  }
  /// "No noise at all, great!", "no music? Strange.", "wow, no ums!": with what is said of it
  Span praisedAt(int begin) const {
    constexpr int kLongest = 8;  // in words
    constexpr SmallWords wishing =
        "please pls want wants need needs should must would if unless but then thanks thank from allowed";
    int end = begin;
    while (!isBreak(end)) ++end;
    const Words said = words_.mid(begin, end - begin);
    const Subject subject = grammar_.subjectIn(begin, end);
    const bool isNone =
        isOneOf(said.value(0), "no zero") || (said.value(0).is("not") && isOneOf(said.value(1), "a one any"));
    if (said.size() < 2 || said.size() > kLongest || !isNone || subject.meaning < 0 || hasAny(said, wishing))
      return {begin, begin};
    int next = end;
    while (next < size_ && isBreak(next)) ++next;
    int last = next;
    while (!isBreak(last)) ++last;
    if (next < last && isJudgement({next, last})) return {begin, last};
    if (begin < 2 || !isBreak(begin - 1)) return {begin, begin};
    int first = begin - 1;
    while (first > 0 && isBreak(first)) --first;
    const int judged = first + 1;
    while (first > 0 && !isBreak(first - 1)) --first;
    return isJudgement({first, judged}) ? Span{first, end} : Span{begin, begin};
  }
  bool isJudgement(const Span& clause) const {
    const Words words = words_.mid(clause.begin, clause.size());
    return hasAny(
               words,
               "great strange weird odd wow lovely impressive impressed amazing excellent awesome brilliant "
               "wonderful fantastic unbelievable incredible funny interesting curious surprising surprised "
               "finally phew really why how nice good perfect bravo congratulations beautiful hurray yay") &&
           areAll(
               words,
               "great strange weird odd wow lovely impressive impressed amazing excellent awesome brilliant "
               "wonderful fantastic unbelievable incredible funny interesting curious surprising surprised "
               "finally phew really why how nice good perfect bravo congratulations beautiful hurray yay "
               "that's that is it's it so very quite pretty just i'm we're i am well done job work come oh "
               "hm hmm");
  }

  /// "A friend says that Ann is too quiet, but he's deaf, | so never mind him": where that ends
  int dismissedTo(int begin) const {
    if (!isReport(begin)) return begin;
    for (int at = begin + 2; at < size_; ++at) {
      if (!beginsClause(at)) continue;
      if (const int end = dismissal(at); end > at) return goesOnWithIt(end) ? begin : end;
      if (moods_.isOrder(at) || isOneOf(words_[at], "please can could make turn")) return begin;
    }
    return begin;
  }
  /// "My boss wants it out. I don't care, | do it"
  bool goesOnWithIt(int at) const {
    while (at < size_ && (isBreak(at) || isOneOf(words_[at], "but so and just please then"))) ++at;
    return at + 1 < size_ && isOneOf(words_[at], "do go") && isOneOf(words_[at + 1], "it that so ahead this");
  }
  /// "I'd love to cut the ad, but we can't": where that ends. Who doesn't know how to do it wants it done.
  int dreamtTo(int begin) const {
    static const int onlyDreamt = meaning("only dreamt");
    constexpr SmallWords unable = "can't cannot mustn't couldn't won't shouldn't",
                         asking = "how where find know idea sure which see hear manage figure work";
    if (grammar_.length(begin, onlyDreamt) == 0) return begin;
    const bool isWish = hasAny(words_.mid(begin, 2), "wish");
    int but = begin;
    while (but < size_ && !words_[but].is("but") && !isEnd(but)) ++but;
    if (but + 1 >= size_ || !words_[but].is("but") || !grammar_.statementAt(but + 1)) return begin;
    int end = but + 1;
    while (!isBreak(end)) ++end;
    const Words told = words_.mid(but, end - but);
    return (isWish || hasAny(told, unable)) && !hasAny(told, asking) ? end : begin;
  }
  /// "As soon as my boss agrees, delete the ad": nobody here knows when that is, so all of it waits.
  int deferredTo(int begin) const {
    constexpr SmallWords consenting =
        "agree agrees agreed approve approves approved confirm confirms confirmed consent consents consented "
        "sign signs signed pay pays paid";
    const bool isWhen = isOneOf(words_[begin], "once when if until unless") ||
                        (words_[begin].is("as") && hasAny(words_.mid(begin, 2), "soon"));
    for (int at = begin + 1; isWhen && !isBreak(at); ++at) {
      if (isOneOf(words_[at], "you i we")) return begin;  // "If you agree, ..."
      if (isOneOf(words_[at], consenting)) return isBreak(at + 1) ? size_ : begin;
    }
    return begin;
  }
  bool isReport(int begin) const {
    constexpr int kLongest = 7;  // in words
    constexpr SmallWords reporting =
        "say says said think thinks thought find finds found complain complains complained write writes "
        "wrote "
        "tell tells told ask asks asked want wants wanted suggest suggests suggested claim claims claimed "
        "insist insists insisted believe believes feel feels moan moans moaned recommended recommends "
        "reckons "
        "telling saying asking";
    if (isOneOf(words_[begin], "i we you i'd i'm i've") || moods_.isOrder(begin) ||
        moods_.isQuestion(begin, size_))
      return false;
    for (int at = begin + 1; at < begin + kLongest && !isBreak(at); ++at)
      if (isOneOf(words_[at], reporting)) return true;
    return false;
  }
  /// Where it ends if a clause says nothing else.
  int dismissal(int begin) const {
    static const std::vector<int> any = meanings({"dismissing", "retracting"});
    int at = begin;
    bool isSaid = false;
    while (!isBreak(at)) {
      int length = 0;
      for (const int meaning : any) length = std::max(length, grammar_.length(at, meaning));
      isSaid |= length > 0;
      if (length == 0)
        length = isOneOf(words_[at], "but so well and just please simply really though anyway here it that");
      if (length == 0) return begin;
      at += length;
    }
    return isSaid ? std::min(at, size_) : begin;
  }

  QString without(const Span& denied) const {
    int next = denied.end;
    while (next < size_ && (isBreak(next) || isOneOf(words_[next], "but so and"))) ++next;
    QString rest = denied.begin > 0 ? request_.left(words_[denied.begin].begin).trimmed() : QString();
    while (!rest.isEmpty() && !rest.back().isLetterOrNumber() && rest.back() != u'"') rest.chop(1);
    const bool goesOn = next < size_ && (isEnd(next - 1) || beginsOther(next));
    if (goesOn)
      rest += (rest.isEmpty() ? QString() : QStringLiteral(". ")) + request_.mid(words_[next].begin);
    return rest;
  }

  const QString& request_;
  const Grammar& grammar_;
  const Moods moods_{grammar_};
  const Words& words_ = grammar_.words();
  const int size_ = int(words_.size());
};

}  // namespace

std::optional<QString> orderOfOthers(const QString& request) {
  constexpr int kLongest = 10;  // in words
  constexpr SmallWords messages =
                           "mail email letter message comment comments review feedback dm tweet quote notes",
                       saying = "says said say writes wrote sent told tells texted emailed",
                       others =
                           "self boss producer client director where when transcript text captions subtitles "
                           "label word words it";
  if (!request.contains(u':')) return std::nullopt;
  const Words words = wordsOf(request);
  int mark = 0;
  while (mark < words.size() && words[mark].text != u":") ++mark;
  const Words head = words.mid(0, mark);
  const bool isForwarded = head.size() == 1 && isOneOf(head[0], "re fwd fw");
  if (mark + 1 >= words.size() || head.size() > kLongest || hasAny(head, others) ||
      !(isForwarded || (head.size() > 1 && (hasAny(head, messages) || hasAny(head, saying)))))
    return std::nullopt;
  return request.mid(words[mark + 1].begin);
}

std::optional<QString> withoutDenials(const QString& request, const Grammar& grammar) {
  return Denials(request, grammar).rest();
}
