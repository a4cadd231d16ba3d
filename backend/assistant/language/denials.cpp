#include "backend/assistant/language/denials.h"

#include "backend/assistant/language/clauses/moods.h"
#include "backend/assistant/language/words/small_words.h"

namespace {

class Denials {
 public:
  Denials(const QString& request, const Grammar& grammar) : request_(request), grammar_(grammar) {}

  std::optional<QString> rest() const {
    for (int at = 0; at < size_; ++at) {
      if (!beginsClause(at)) continue;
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
    while (!isEnd(verb) && !words_[verb].is("but") && !(isBreak(verb) && beginsOther(verb + 1))) ++verb;
    return verb;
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

std::optional<QString> withoutDenials(const QString& request, const Grammar& grammar) {
  return Denials(request, grammar).rest();
}
