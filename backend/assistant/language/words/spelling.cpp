/*
 * Works out which known words were meant by misspelled ones. Candidates are words one slip away
 * and, for what English doesn't have, vocabulary that is written much alike; each is weighed by
 * its slip and by how usual it is in requests and in English. A first pass over a request splits
 * or corrects single words, and a second one uses their corrected neighbours to tell apart real
 * words that are mistaken for each other. The helpers at the end ask the same frequencies and
 * slips about loose texts.
 */
#include "backend/assistant/language/words/spelling.h"

#include <cmath>
#include <functional>

#include "backend/assistant/language/words/lexicon.h"
#include "backend/assistant/language/words/recent.h"
#include "backend/assistant/language/words/small_words.h"
#include "backend/speech/english.h"

namespace {

// In letters. Shorter words aren't corrected, no letter is taken out of a word this short, and
// both halves of a split in inTwoWords have at least as many.
constexpr qsizetype kShortest = 3;

const English& english() {
  static const English english;
  return english;
}

/// How often English has a word: 0 for one that it doesn't have.
double frequencyOf(const QString& word) {
  // A frequency up to this counts as none, so that callers can simply compare with 0.
  constexpr double kRarest = 1.01e-7;
  const double frequency = english().frequency(word);
  return frequency > kRarest ? frequency : 0;
}

/// Whether two letters are beside each other on the keyboard
bool areNeighbours(QChar one, QChar other) {
  // One row per letter, in the order of the alphabet. The range check below has to come before the
  // lookup, which would otherwise read outside the table for digits or apostrophes.
  static constexpr const char* kNeighbours[] = {
      "qwsz",   "vghn",  "xdfv",  "serfxc", "wrsdf", "drtgcv", "ftyhvb", "gyujbn", "uojkl",
      "huiknm", "jiolm", "kop",   "njk",    "bhjm",  "ipkl",   "ol",     "wa",     "etdfg",
      "awedzx", "ryfgh", "yihjk", "cfgb",   "qeasd", "zsdc",   "tughj",  "asx"};
  return one >= u'a' && one <= u'z' && QLatin1StringView(kNeighbours[one.unicode() - u'a']).contains(other);
}

/// "Musik", "seperate"
bool soundAlike(QChar one, QChar other) {
  return std::ranges::any_of(
      std::initializer_list<QStringView>{u"cksz", u"uw", u"aeiou"},
      [&](QStringView letters) { return letters.contains(one) && letters.contains(other); });
}

/// All words that are one slip away, with how likely that slip is.
template <typename Visit>
void forEachNear(const QString& written, const Visit& visit) {
  // Factors for the usualness of a word, not probabilities: a letter struck beside the right one
  // costs less than a stray one.
  constexpr double kSwapped = 1, kMissing = 1, kDoubled = 1, kBeside = 0.3, kAlike = 0.1, kAdded = 0.03;
  const qsizetype size = written.size();
  // Changed in place and restored after each slip. A visitor gets this same string every time, so
  // it has to copy what it keeps.
  QString word = written;
  for (qsizetype at = 0; at + 1 < size; ++at) {
    // Swapping equal letters would only give the written word again.
    if (word[at] == word[at + 1]) continue;
    std::swap(word[at], word[at + 1]);
    visit(word, kSwapped);
    std::swap(word[at], word[at + 1]);
  }
  for (qsizetype at = 0; at < size; ++at) {
    const QChar letter = written[at];
    for (char16_t other = u'a'; other <= u'z'; ++other) {
      const bool isBeside = areNeighbours(letter, other);
      if (other == letter || (!isBeside && !soundAlike(letter, other))) continue;
      word[at] = other;
      visit(word, isBeside ? kBeside : kAlike);
    }
    word[at] = letter;
  }
  // Goes up to the size itself, for a letter missing at the end. The inserted "a" is a placeholder
  // that each letter overwrites. Beside an equal letter the same word comes up twice, so visitors
  // must bear duplicates.
  for (qsizetype at = 0; at <= size; ++at) {
    word.insert(at, u'a');
    for (char16_t letter = u'a'; letter <= u'z'; ++letter) {
      word[at] = letter;
      visit(word, kMissing);
    }
    word.remove(at, 1);
  }
  for (qsizetype at = 0; at < size && size > kShortest; ++at) {
    word.remove(at, 1);
    // A letter typed twice is as likely as a swap; one beside its neighbour's key may come from
    // touching two keys at once; others hardly happen.
    const bool isDoubled = at > 0 && written[at] == written[at - 1];
    const bool isBeside = (at > 0 && areNeighbours(written[at], written[at - 1])) ||
                          (at + 1 < size && areNeighbours(written[at], written[at + 1]));
    visit(word, isDoubled ? kDoubled : isBeside ? kAlike : kAdded);
    word.insert(at, written[at]);
  }
}

/// What is heard of a word, so that "dubble" and "double" are the same
QString soundOf(QStringView word) {
  QString sound;
  for (const QChar letter : word) {
    const QChar heard = QStringView(u"aeiouyw").contains(letter) ? u'a'
                        : QStringView(u"ckq").contains(letter)   ? u'k'
                        : letter == u'z'                         ? u's'
                                                                 : letter;
    // Compares what is heard, not what is written, so "ou" folds into one sound as well: "dubble"
    // and "double" both become "dabla".
    if (!sound.endsWith(heard)) sound += heard;
  }
  return sound;
}

/// "Sourdoh": people who write a long word as they hear it slip more than once, but not at its
/// start.
bool isWrittenLike(QStringView written, QStringView word) {
  // Words of five or six letters must also sound the same; from seven on, up to two slips are
  // enough. "Sourdoh" has seven letters and "sourdough" nine, so the difference of two just passes
  // and the sound isn't asked.
  constexpr qsizetype kLong = 7, kHeard = 5;
  constexpr int kMostSlips = 2;
  return written.size() >= kHeard && written[0] == word[0] &&
         std::abs(written.size() - word.size()) <= kMostSlips &&
         (written.size() >= kLong || soundOf(written) == soundOf(word)) &&
         slipsBetween(written, word) <= kMostSlips;
}

/// Knows the words that a request may have.
class Speller {
 public:
  explicit Speller(const QStringList& names)
      : names_(plainText(names.join(u' ')).split(u' ', Qt::SkipEmptyParts)) {
    // Starts from the size before anything is appended, so the new forms don't get another "s" in
    // turn.
    for (qsizetype i = names_.size(); i-- > 0;) names_ << names_[i] + u's';  // "Bobs volume"
  }

  bool knows(const QString& word) const { return usesOf(word) > 0; }
  bool hasName(const QString& word) const { return names_.contains(word); }

  /// "sooo", "pleeease"
  QString withoutRepeats(const QString& word) const {
    for (qsizetype at = 2; at < word.size(); ++at) {
      if (word[at] != word[at - 1] || word[at] != word[at - 2]) continue;
      qsizetype behind = at;
      while (behind < word.size() && word[behind] == word[at]) ++behind;
      // For "sooo" the third "o" is at 3: twice is "soo", once is "so".
      const QString twice = word.left(at) + word.mid(behind), once = word.left(at - 1) + word.mid(behind);
      // With neither known, the search goes on in the doubled form. It has one long run less, so
      // this comes to an end.
      return knows(twice) ? twice : knows(once) ? once : withoutRepeats(twice);
    }
    return word;
  }

  /// What may have been meant by a word that isn't known, the likeliest first. One that English has was
  /// hardly a slip.
  QStringList meantBy(const QString& written) const {
    constexpr double kClearly = 3, kOnPurpose = 40, kRare = 1e-6, kTwice = 0.03;
    // A first round only finds out whether a known word is near. If so, even a rare English word
    // may be a slip; if not, any word that English has stays.
    bool mayBeKnown = false;
    forEachNear(written, [&](const QString& word, double) { mayBeKnown |= knows(word); });
    const double frequency = frequencyOf(written);
    if (frequency > (mayBeKnown ? kRare : 0)) return {};
    std::vector<Guess> guesses;
    // The written word competes too, with a strong bonus. Callers ask only about unknown words, so
    // if it ends up among the likeliest, the check for known words below gives up and it stays.
    if (frequency > 0) guesses.push_back({written, kOnPurpose * usualness(0, frequency)});
    forEachNear(written, [&](const QString& word, double likelihood) {
      const int uses = usesOf(word);
      const double frequency = frequencyOf(word);
      if (uses > 0 || frequency > 0) add(guesses, {word, likelihood * usualness(uses, frequency)});
    });
    const QHash<QString, int>& vocabulary = Lexicon::instance().vocabulary();
    // Comparing with the whole vocabulary is left to words that English doesn't have.
    for (auto word = vocabulary.begin(); frequency == 0 && word != vocabulary.end(); ++word)
      if (isWrittenLike(written, word.key()))
        add(guesses, {word.key(), kTwice * usualness(word.value(), frequencyOf(word.key()))});
    if (guesses.empty()) return {};
    std::ranges::sort(guesses, std::greater(), &Guess::likelihood);
    QStringList meant;
    for (const Guess& guess : guesses) {
      // Keeps what is within a factor of three of the best: of 6, 3 and 1 the first two stay, as 1
      // * 3 is less than 6.
      if (guess.likelihood * kClearly < guesses.front().likelihood) break;
      // A likely guess that requests don't know makes the others doubtful, so none is offered.
      if (!knows(guess.word)) return {};
      meant << guess.word;
    }
    return meant;
  }

  /// "theums": the length of "the". 0 where no blank is missing.
  qsizetype missingBlankIn(const QString& written) const {
    // The least product of both parts' uses, such as 30 * 30. An unknown part makes it 0, so both
    // halves of a split are known words.
    constexpr int kUsual = 900;
    int most = kUsual;
    qsizetype place = 0;
    for (qsizetype at = 1; at + 1 < written.size(); ++at) {
      const int uses = usesOf(written.left(at)) * usesOf(written.mid(at));
      if (uses < most) continue;
      most = uses;
      place = at;
    }
    return place > 0 && frequencyOf(written) == 0 ? place : 0;
  }

 private:
  struct Guess {
    QString word;
    double likelihood;
  };

  /// In requests. Most of them have few words, some of which are rare elsewhere.
  static double usualness(int uses, double frequency) {
    constexpr double kNeverUsed = 0.02, kRarest = 1e-7;
    // The floors keep a zero on one side from wiping out the other. 100 uses at a frequency of
    // 1e-4 give about 1, no uses at the same frequency about 0.014.
    return std::sqrt((uses + kNeverUsed) * std::sqrt(std::max(frequency, kRarest)));
  }

  int usesOf(const QString& word) const {
    // A name counts the same whether or not phrases have it. Numbers and units get their value
    // only where no phrase has them.
    constexpr int kOfName = 10, kOfNumber = 5;
    if (names_.contains(word)) return kOfName;
    const int uses = Lexicon::instance().uses(word);
    return uses == 0 && (isNumber(word) || isUnit(word)) ? kOfNumber : uses;
  }

  static void add(std::vector<Guess>& guesses, Guess guess) {
    for (Guess& other : guesses) {
      // "Pause" and "pauses" are no two things to ask for.
      if (guess.word != other.word && guess.word != other.word + u's' && guess.word + u's' != other.word)
        continue;
      // The likelier form stays, so one word reached by several slips counts once, with its best.
      if (guess.likelihood > other.likelihood) other = guess;
      return;
    }
    guesses.push_back(std::move(guess));
  }

  QStringList names_;
};

/// Words that are written for each other. What stands beside them tells: one of these words, a name ("@"),
/// the end of the sentence (".") or a name at its end ("@.").
struct Confusion {
  const char* written;
  const char* meant;
  // An empty list accepts anything, and both sides have to fit.
  SmallWords before;
  SmallWords behind;
};
// The first row that fits wins.
constexpr Confusion kConfusions[] = {
    {"to", "too", "is are it's its was way far sounds much",
     "loud quiet long short fast slow soft much many noisy"},
    {"its", "it's", "so", ""},
    {"its", "it's", "", "so too very not just really a an the way been like getting only still"},
    {"of", "off", "turn switch turned switched turning switching", ""},
    {"of", "off", "", "."},
    {"form", "from", "", "the my his her here there where now this that @"},
    {"quite", "quiet", "", "."},
    {"quite", "quiet", "too", ""},
    {"here", "hear", "can can't cannot could couldn't barely hardly", ""},
    {"then", "than", "louder quieter softer faster slower longer shorter higher lower more less", "@."},
    {"and", "end", "the very", "."},
    {"tow", "two", "", ""},
    {"lowder", "louder", "", ""},
    {"loader", "louder", "", ""},
    {"were", "where", ".", "is are do does did"},
    {"were", "where", "bit part place sentence section moment passage spot line", ""},
    {"hole", "whole", "the my this", "thing recording episode podcast show file interview conversation"},
    {"al", "all", "", ""},
};

}  // namespace

namespace {

Words spelledRight(const QString& request, const QStringList& names) {
  const Speller speller(names);
  Words words = wordsOf(request);
  const auto isEnd = [&](int at) {
    return at < 0 || at >= words.size() || words[at].kind == Word::Kind::Break;
  };
  // A capital at the start of a sentence tells nothing, and longer words are corrected in spite of
  // one.
  const auto mayBeName = [&](int at) {  // "... is Denis"
    constexpr qsizetype kLongest = 5;
    const QString& text = words[at].text;
    return !isEnd(at - 1) && text.size() > 1 && text.size() <= kLongest && text[0].isUpper() &&
           text[1].isLower();
  };
  for (int at = 0; at < words.size(); ++at) {
    Word& word = words[at];
    if (word.kind != Word::Kind::Plain || word.key.size() < kShortest || word.key[0].isDigit() ||
        speller.knows(word.key))
      continue;
    // Text and key are cut at the same length, so they must be equally long.
    if (const qsizetype length = speller.missingBlankIn(word.key);
        length > 0 && word.key.size() == word.text.size() && !word.key.contains(u'\'')) {
      Word next = word;
      next.text = word.text.mid(length);
      next.key = word.key.mid(length);
      next.begin += length;
      word.text.truncate(length);
      word.key.truncate(length);
      // "theums" at 0 becomes "the" from 0 to 3 and "ums" from 3 on.
      word.end = next.begin;
      word.isGuessed = next.isGuessed = true;
      // Inserting may move the words, so the reference must not be used after this. The second
      // half is known and is skipped.
      words.insert(++at, next);
      continue;
    }
    const bool isPossessive = word.key.endsWith(u"'s");
    const QString written = speller.withoutRepeats(isPossessive ? word.key.chopped(2) : word.key);
    const QStringList meant =
        speller.knows(written) || mayBeName(at) ? QStringList(written) : speller.meantBy(written);
    if (meant.size() == 1) {
      word.key = isPossessive ? meant[0] + QStringLiteral("'s") : meant[0];
      // Dropping repeated letters alone is no guess: "sooo" was already compared as "so".
      word.isGuessed = meant[0] != written;
    } else {
      // None or several: the key stays as written, and the rivals are left for the caller to
      // choose from.
      word.rivals = meant;
    }
  }
  // Needs the first pass to be done, as the neighbours are compared by their corrected keys.
  for (int at = 0; at < words.size(); ++at) {
    const auto fits = [&](int beside, SmallWords list) {
      const QLatin1StringView wanted = list.text();
      if (wanted.isEmpty()) return true;
      // At an end only a plain "." fits. So "louder then" stays, while "louder then Bob" becomes
      // "than" through "@.", which wants a name and the end behind it.
      if (isEnd(beside)) return wanted == QLatin1StringView(".");
      if (wanted.contains(u'@') && speller.hasName(words[beside].key))
        return !wanted.endsWith(u'.') || isEnd(beside + 1);
      return isOneOf(words[beside], list);
    };
    for (const Confusion& confusion : kConfusions)
      if (words[at].is(confusion.written) && fits(at - 1, confusion.before) &&
          fits(at + 1, confusion.behind)) {
        words[at].key = QLatin1StringView(confusion.meant);
        words[at].rivals.clear();
        break;
      }
  }
  return words;
}

}  // namespace

Words meantWords(const QString& request, const QStringList& names) {
  // The names belong to the key, since they change what counts as known. Each thread has its own
  // results, so no lock is needed.
  static thread_local Recent<std::pair<QString, QStringList>, Words> recent;
  return recent.of({request, names}, [&] { return spelledRight(request, names); });
}

QString inTwoWords(const QString& word) {
  double likeliest = 0;
  QString apart;
  for (qsizetype at = kShortest; at + kShortest <= word.size(); ++at) {
    // The rarer half decides, so a common word can't carry a meaningless rest. A half that English
    // doesn't have gives 0, which never beats the start value.
    const double likelihood =
        std::min(frequencyOf(word.left(at).toLower()), frequencyOf(word.mid(at).toLower()));
    if (likelihood <= likeliest) continue;
    likeliest = likelihood;
    apart = word.left(at) + u' ' + word.mid(at);
  }
  return apart;
}

bool mayBeMisspelled(const QString& text) {
  // Asks English alone, so names and words known only to requests may count as misspelled. Words
  // of up to three letters never do.
  return std::ranges::any_of(wordsOf(text), [](const Word& word) {
    return word.key.size() > kShortest && !word.key[0].isDigit() && frequencyOf(word.key) == 0;
  });
}

bool isAdjective(const QString& word) {
  constexpr double kUsual = 0.6;
  return english().affinity(QStringLiteral("very"), word) > kUsual;
}

bool isDescribing(const QString& word) {
  // One of these is enough. The bound for "very" is lower than in isAdjective, so what passes
  // there passes here.
  constexpr std::pair<const char*, double> kUsual[] = {{"very", 0.1}, {"a", 3.2}, {"the", 4.5}};
  return std::ranges::any_of(kUsual, [&](const auto& usual) {
    return english().affinity(QLatin1StringView(usual.first), word) > usual.second;
  });
}

QString asSaid(const QString& text, const QSet<QString>& said) {
  QString right = text;
  const Words words = wordsOf(text);
  // From the end, so that a replacement of another length doesn't shift the positions of words
  // still to come.
  for (auto word = words.crbegin(); word != words.crend(); ++word) {
    if (word->kind != Word::Kind::Plain || said.contains(word->key)) continue;
    // A proper English word that isn't said means that the text is about something else.
    if (!mayBeMisspelled(word->text)) return {};
    QSet<QString> alike;
    forEachNear(word->key, [&](const QString& near, double) {
      if (said.contains(near)) alike << near;
    });
    if (alike.isEmpty())
      for (const QString& other : said)
        if (isWrittenLike(word->key, other)) alike << other;
    // The set holds different words, however many slips lead to each. None or several give up on
    // the whole text.
    if (alike.size() != 1) return {};
    right.replace(word->begin, word->end - word->begin, *alike.begin());
  }
  return right == text ? QString() : right;
}
