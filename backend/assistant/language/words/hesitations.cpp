#include "backend/assistant/language/words/hesitations.h"

#include "backend/assistant/language/words/small_words.h"

namespace {

constexpr SmallWords kSounds = "um umm ummm uhm uh uhh uhhh er erm ehm hm hmm hmmm",
                     kNamedSounds = "ums umms uhms uhs ers errs erms ehms hms hmms ah ahs fillers",
                     // What may follow a sound that is named: "the um before today"
    kBehindNoun =
        "and or in from at before after near around behind between during by with on under to until till "
        "when where while whenever wherever that which who he i she we they it here there everywhere twice "
        "once throughout free removal is isn't are was has can must should needs need out away off gone go "
        "goes please "
        "thanks thank too also as sound sounds word words thing only but so then for instead",
                     kSaying = "say says said saying every each any word words de un single",
                     // "Turn it up um please": none of these has an object.
    kBeforeNone =
        "up down off to by like so then but is are was it them me him you i we he she they can could "
        "would will do go make put set turn play what how who if because ok okay well actually maybe please "
        "thanks hey hi hello yes yeah now here there again also";

class Hesitations {
 public:
  explicit Hesitations(const QString& request) : request_(request), words_(wordsOf(request)) {}

  QString removed() const {
    const auto isIdle = [](const Word& word) {
      return word.kind == Word::Kind::Break || isOneOf(word, kSounds) || isOneOf(word, kNamedSounds);
    };
    if (std::ranges::all_of(words_, isIdle)) return request_;
    QString rest = request_;
    for (int at = size_ - 1; at >= 0; --at) {  // From the end, so that all places before stay right.
      if (!isOneOf(words_[at], kSounds) || isNamed(at)) continue;
      const int next = behind(at), begin = next < size_ ? at - saidAgain(at, next) : at;
      const qsizetype from = words_[begin].begin, to = next < size_ ? words_[next].begin : words_[at].end;
      rest.remove(from, to - from);
    }
    return rest.trimmed();
  }

 private:
  bool isBreak(int at) const { return at < 0 || at >= size_ || words_[at].kind == Word::Kind::Break; }
  bool isSound(int at) const {
    return at >= 0 && at < size_ && (isOneOf(words_[at], kSounds) || isOneOf(words_[at], kNamedSounds));
  }
  /// With the comma, where one stands before the sound, too
  int behind(int at) const {
    const bool isSaidAgain =  // "Speaker 3 is | uh he's our technician"
        !isBreak(at - 1) && at + 2 < size_ && isOneOf(words_[at - 1], "is are") &&
        isOneOf(words_[at + 1], "he's she's it's that's they're");
    if (isSaidAgain) return at + 2;
    const bool isApart = isBreak(at - 1) && at + 1 < size_ && words_[at + 1].text == u",";
    return at + 1 + int(isApart);
  }

  /// "There's a | um there's a couple": how many words before the sound stand behind it again
  int saidAgain(int at, int next) const {
    constexpr int kMost = 4;
    for (int count = std::min({kMost, at, size_ - next}); count > 0; --count) {
      const auto isSame = [](const Word& one, const Word& other) {
        return one.kind == Word::Kind::Plain && other.kind == Word::Kind::Plain && one.key == other.key;
      };
      if (std::equal(words_.begin() + at - count, words_.begin() + at, words_.begin() + next, isSame))
        return count;
    }
    return 0;
  }

  bool isNamed(int at) const {
    const int next = at + 1;
    if (isBreak(at - 1)) return isNamedFirst(at);
    const Word& before = words_[at - 1];
    if (isOneOf(before, kSaying)) return true;
    if (isOneOf(before, "and or") && isSound(at - 2)) return isListed(at - 2);  // "um and uh and ..."
    if ((!isBreak(next) && saidAgain(at, next) > 0) || isOneOf(before, "and or")) return false;
    for (int said = next; said < std::min(size_, next + 3); ++said)  // "The um Bob says"
      if (isOneOf(words_[said], "says said")) return true;
    const bool isEnd = isBreak(next);
    if (!isEnd && !isOneOf(words_[next], kBehindNoun)) return false;
    return !isOneOf(before, kBeforeNone) || (isEnd && isOneOf(before, "to by like"));
  }
  /// "um, uh", "um/uh"
  bool isOneOfMarks(int at) const { return words_[at].text == u"," || words_[at].text == u"/"; }
  /// "Ums and | uhs"
  bool isListed(int at) const { return isOneOf(words_[at], kNamedSounds) || isNamed(at); }

  /// At the start, or behind a mark: "um can go", "um and uh too", but not "um can you ..." or "um, uh, ..."
  bool isNamedFirst(int at) const {
    if (at > 1 && isSound(at - 2) && isOneOfMarks(at - 1)) return isListed(at - 2);
    if (at > 0 && words_[at - 1].text == u":") return true;
    int next = at + 1, sounds = 1;
    for (; next + 1 < size_ && isSound(next + 1) && (isOneOfMarks(next) || isOneOf(words_[next], "and or"));
         next += 2)
      ++sounds;
    if (isBreak(next)) return sounds > 1 && next + 1 >= size_;
    const Word verb = next + 1 < size_ ? words_[next + 1] : Word();
    if (isOneOf(words_[next], "can could")) return isOneOf(verb, "go be stay");
    if (isOneOf(words_[next], "is are was has must should needs"))
      return !isOneOf(verb, "there it this that the he she i we you anybody anyone somebody");
    return isOneOf(words_[next], "too as out away off gone everywhere twice in removal remover cleanup") ||
           (words_[next].is("also") && isBreak(next + 1));
  }

  const QString& request_;
  const Words words_;
  const int size_ = int(words_.size());
};

}  // namespace

QString withoutHesitations(const QString& request) { return Hesitations(request).removed(); }
