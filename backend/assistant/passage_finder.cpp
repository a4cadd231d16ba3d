/*
 * Finds the sentences of a recording that a description means. The constructor indexes the
 * recording once: words, topics, marks, events and, last, how likely a passage begins or ends at
 * each place. For a description, understood weighs its words against that index, candidates walks
 * over the possible passages and describes each by a row of numbers, and find lets passageJudge
 * score these rows and sorts by the result. Sentences, words and things are all known by their
 * index, so the parallel lists must grow together.
 */
#include "backend/assistant/passage_finder.h"

#include <QSet>
#include <algorithm>
#include <cmath>
#include <numeric>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/passage_judge.h"

namespace {

/// "Sneezes" and "sneezing" as one
QString rootOf(const QString& word) {
  QString root = stemOf(word);
  // A stem "party" becomes "parti", while "day" stays, as it has only three letters.
  if (root.size() > 3 && root.endsWith(u'y')) root.back() = u'i';
  return root;
}

/// The words of a text, without case and marks
QStringList rootsIn(const QString& text) {
  // The space added to the text closes its last word. An apostrophe neither joins nor ends a word,
  // so "don't" is read as "dont" before it is stemmed. Signs such as ^ and # count as letters,
  // because placesOf gives them a meaning when they stand alone as a phrase.
  QStringList roots;
  QString word;
  for (const QChar letter : text + u' ')
    if (letter.isLetterOrNumber() || letter == u'^' || letter == u'$' || letter == u'#' || letter == u'@' ||
        letter == u'€' || letter == u'?')
      word += letter.toLower();
    else if (letter != u'\'' && letter != u'’' && !word.isEmpty())
      roots << rootOf(std::exchange(word, {}));
  return roots;
}

/// What things are called, and what is said when it is about them
struct Things {
  struct Row {
    QSet<QString> names;
    QStringList said;  ///< words and phrases
  };
  std::vector<Row> rows;
  QHash<QString, std::vector<int>> named, saidBy;  ///< the rows of a word
  QHash<QString, Row> marks;                       ///< "_resume" and the like

  static const Things& all() {
    // Built at the first call and shared by all finders from then on. It is const, so looking up a
    // missing mark gives an empty row and adds nothing.
    static const Things things(passageJudge().things);
    return things;
  }
  explicit Things(const QString& text) {
    for (const QString& line : text.split(u'\n', Qt::SkipEmptyParts)) {
      const QString names = line.section(u':', 0, 0);
      Row row;
      for (const QString& name : names.split(u' ', Qt::SkipEmptyParts)) row.names << rootOf(name);
      for (QString phrase : line.section(u':', 1).split(u' ', Qt::SkipEmptyParts))
        row.said << rootsIn(phrase.replace(u'_', u' ')).join(u' ');
      // Two spellings may come down to one root. Left in twice, the phrase would count double
      // wherever a row's phrases are added up.
      row.said.removeDuplicates();
      // A line of marks gets no row number. Its phrases are copied into the set of names, so that
      // isMarked can look up a root without searching a list.
      if (names.startsWith(u'_')) {
        row.names = {row.said.begin(), row.said.end()};
        marks[names] = row;
        continue;
      }
      const int place = int(rows.size());
      for (const QString& name : std::as_const(row.names)) named[name].push_back(place);
      // Only single words are indexed here, since topics are looked up word by word. Phrases are
      // found through placesOf.
      for (const QString& said : std::as_const(row.said))
        if (!said.contains(u' ')) saidBy[said].push_back(place);
      rows.push_back(row);
    }
  }
  bool isMarked(const char* mark, const QString& root) const {
    return marks[QLatin1StringView(mark)].names.contains(root);
  }
};

template <class All, class One>
bool contains(const All& all, const One& one) {
  return std::ranges::find(all, one) != std::end(all);
}

// Needs a word that isn't empty, since its first letter is read.
bool isNumberWord(const QString& root) {
  static const QSet<QString> numbers = [] {
    QSet<QString> numbers;
    for (const QString& word :
         QStringLiteral("oh zero one two three four five six seven eight nine double triple").split(u' '))
      numbers << rootOf(word);
    return numbers;
  }();
  return root[0].isDigit() || numbers.contains(root);
}

/// What somebody's words stand behind, by their roots
const QString kSays[] = {QStringLiteral("say"), QStringLiteral("said"), QStringLiteral("goe"),
                         QStringLiteral("go")};

/// Rows of `things.txt` that tell of what happens in recordings
constexpr int kEvents = 100;

// Brings a value into the range 0 to 1, with `most` as the full mark: capped(3, 4) is 0.75,
// capped(9, 4) is 1, and anything below zero is 0.
float capped(double value, double most = 1) { return float(std::clamp(value, 0.0, most) / most); }

}  // namespace

/// What a description tells
struct PassageFinder::Asked {
  /// One of its words: where it is said, where the thing is called otherwise, where people speak about it
  struct Term {
    float weight = 0;
    std::array<std::vector<float>, 4> fits;  ///< Said, called, spoken about, touched: for each sentence
    // The best way to fit counts, not the sum of them. A sentence that fully calls the thing by
    // another name gets 0.8, and one that is merely touched gets 0.3 at most.
    float fit(qsizetype at) const {
      const auto place = size_t(at);
      return std::max({fits[0][place], 0.8F * fits[1][place], 0.8F * fits[2][place], 0.3F * fits[3][place]});
    }
  };
  std::vector<Term> terms, anchors;  ///< Anchors: "... after the phone thing"
  std::vector<float> speakers;       ///< whether one of those who are named says it
  std::array<bool, 10> flags = {};   ///< One, long, at the start, at the end, again, first, second, asks, ...
  // 1 if the passage lies behind the anchor, -1 if it lies before it, 0 without an anchor.
  int side = 0;                      ///< of its anchor
  int unknown = 0;                   ///< words that nothing here goes with
  bool isSlip = false;               ///< One is only spelled nearly so.
  float ofEvents = 0;                ///< how much of it is something that happens in recordings
  /// What it has in common with the recording, word for word
  struct Run {
    // Half open: a run within sentence 7 alone has begin 7 and end 8.
    qsizetype begin, end;  ///< sentences
    float length;          ///< in words
    float share;           ///< of the description
  };
  std::vector<Run> runs = {};
  std::vector<int> rows = {};  ///< of `things.txt`, those that are named
};

// The steps build on each other. Rarity depends on the number of sentences and on where each word
// is said, so everything weighed by it waits until the first loop is through. The borders come
// last because borderSigns reads all the other lists.
PassageFinder::PassageFinder(const QList<SpokenSentence>& spoken) : spoken_(spoken) {
  const Things& things = Things::all();
  for (const SpokenSentence& sentence : spoken) {
    if (!names_.contains(sentence.speaker)) names_[sentence.speaker] = rootsIn(sentence.speaker);
    const QStringList roots = rootsIn(sentence.text);
    const auto at = qsizetype(words_.size());
    Roots words;
    for (const QString& root : roots) {
      // A new word gets the next free number, which is its index in vocabulary_ and in places_
      // alike.
      const int known = roots_.value(root, int(vocabulary_.size()));
      if (known == vocabulary_.size()) {
        roots_[root] = known;
        vocabulary_ << root;
        places_.emplace_back();
      }
      words.push_back(known);
      // Sentences come in order, so a look at the last entry is enough to list each one once. The
      // size of the list is thus the number of sentences that have the word, not how often it is
      // said.
      if (places_[size_t(known)].empty() || places_[size_t(known)].back() != at)
        places_[size_t(known)].push_back(at);
    }
    words_.push_back(words);
    std::vector<int> topics;
    for (const QString& root : roots) {
      if (things.isMarked("_idle", root)) continue;
      for (const auto* rows : {&things.named, &things.saidBy})
        for (const int row : rows->value(root))
          if (!contains(topics, row)) topics.push_back(row);
    }
    topics_.push_back(topics);
    // The spaces at both ends let a phrase match whole words only, at the beginning and the end of
    // the sentence too.
    const QString all = u' ' + roots.join(u' ') + u' ', first = roots.value(0);
    const auto has = [&](const char* mark) {
      return std::ranges::any_of(things.marks[QLatin1StringView(mark)].said,
                                 [&](const QString& phrase) { return all.contains(u' ' + phrase + u' '); });
    };
    // Read by position later: 0 resumes, 1 interrupts, 2 goes on, 3 opens. The first two may stand
    // anywhere in the sentence, the other two must be its first word.
    marks_.push_back({has("_resume"), has("_interrupt"), things.isMarked("_goeson", first),
                      things.isMarked("_opens", first)});
  }
  // A word can link sentences only if at least two of them have it, which is known only now that
  // all have been read.
  for (const Roots& words : words_) {
    Roots telling;
    for (const int word : words)
      if (places_[size_t(word)].size() > 1 && !things.isMarked("_idle", vocabulary_[word]))
        telling.push_back(word);
    telling_.push_back(telling);
  }
  // What happens there, whatever is asked for
  for (size_t row = 0; row < size_t(kEvents); ++row) {
    std::vector<float> fits(words_.size());
    for (const QString& said : things.rows[row].said) {
      // Leaves out signs such as "^" and "?", which would tell of a place or a question instead of
      // an event.
      if (said.size() < 2) continue;
      const auto places = placesOf(said);
      // A phrase of several words, or a word that is also a name of the thing, counts 0.8 times
      // its rarity, other words 0.35 times. Two rare vague words in one sentence thus come to
      // about 0.7, less than one clear word.
      const bool isClear = said.contains(u' ') || things.rows[row].names.contains(said);  // "Goodbye"
      const float rare = (isClear ? 0.8F : 0.35F) * rarity(places.size());
      for (const qsizetype at : places) fits[size_t(at)] = std::min(1.0F, fits[size_t(at)] + rare);
    }
    happens_.push_back(fits);
  }
  int changes = 0;
  for (qsizetype at = 0; at < spoken_.size(); ++at) {
    changes += at == 0 || spoken_[at - 1].speaker != spoken_[at].speaker;
    double all = 0, fresh = 0;
    for (const int word : words_[size_t(at)]) {
      if (things.isMarked("_idle", vocabulary_[word])) continue;
      const auto& places = places_[size_t(word)];
      const double rare = rarity(places.size());
      all += rare;
      // A word is fresh if none of the seven sentences before has it. At sentence 20 a word from
      // sentence 13 is still known, one last said in sentence 12 is fresh again.
      fresh +=
          std::ranges::none_of(places, [&](qsizetype one) { return one < at && one + 8 > at; }) ? rare : 0;
    }
    tells_.push_back(capped(all, 5));
    news_.push_back(capped(fresh, 4));
  }
  // The share of sentences that begin a turn: near 0 for a monologue, 1 if the speaker changes
  // with every sentence. An empty recording gives 0.
  talk_ = float(changes) / float(std::max<qsizetype>(1, spoken_.size()));
  // There is one border more than there are sentences, as the last one lies behind the end. The
  // score is squeezed into 0 to 1; without weights for borders all of them are 0.
  for (qsizetype at = 0; at <= spoken_.size(); ++at)
    borders_.push_back(
        passageJudge().border.empty()
            ? 0
            : 1 / (1 + std::exp(-PassageJudge::scoreBy(passageJudge().border, borderSigns(at)))));
}

// 1 for what is in one sentence, falling towards 0 for what is in all of them. Among 99 sentences
// a word found in 10 gets log(10) / log(100) = 0.5. A count of 0 is taken as 1.
float PassageFinder::rarity(size_t count) const {
  const double all = double(words_.size()) + 1;
  return float(std::log(all / double(std::max<size_t>(count, 1))) / std::log(all));
}

// Gives the sentences in order, each once. The phrase must already consist of roots joined by
// single spaces, as rootsIn makes them. The signs are handled first, because they stand for a kind
// of sentence and aren't looked up as words.
std::vector<qsizetype> PassageFinder::placesOf(const QString& phrase) const {
  const qsizetype count = spoken_.size();
  std::vector<qsizetype> places;
  const auto collect = [&](const auto& isIt) {
    for (qsizetype at = 0; at < count; ++at)
      if (isIt(at)) places.push_back(at);
    return places;
  };
  const auto in = [&](qsizetype at) { return words_[size_t(at)]; };
  if (phrase == u"^") return collect([](qsizetype at) { return at < 4; });
  // The last four sentences: of 100, those with index 96 to 99.
  if (phrase == u"$") return collect([&](qsizetype at) { return at + 5 > count; });
  if (phrase == u"?") return collect([&](qsizetype at) { return spoken_[at].text.endsWith(u'?'); });
  if (phrase == u"€")
    return collect([&](qsizetype at) {
      return spoken_[at].text.contains(u'€') || spoken_[at].text.contains(u'$') ||
             spoken_[at].text.contains(u'£');
    });
  if (phrase == u"@")
    return collect([&](qsizetype at) {
      const QString& text = spoken_[at].text;
      // The first dot counts if it has a letter on both sides, as inside a web address. The full
      // stop at the end of a sentence has nothing behind it.
      const qsizetype dot = text.indexOf(u'.');
      return text.contains(u'@') || text.contains(QStringLiteral(" dot ")) ||
             (dot > 0 && dot + 1 < text.size() && text[dot - 1].isLetter() && text[dot + 1].isLetter());
    });
  if (phrase == u"#")  // A phone number
    return collect([&](qsizetype at) {
      // Counts digits in a row, across words. "Zero seven 1234" gives 1 + 1 + 4 = 6 and is enough;
      // in "1234 and 56" the "and" sets the count back to 0, so it stops at 4 and 2.
      int digits = 0;
      for (const int word : in(at)) {
        const QString& root = vocabulary_[word];
        digits = !isNumberWord(root) ? 0 : digits + (root[0].isDigit() ? int(root.size()) : 1);
        if (digits > 5) return true;
      }
      return false;
    });
  const QStringList parts = phrase.split(u' ');
  Roots wanted;
  for (const QString& part : parts) {
    // If one word of the phrase isn't in the recording at all, the phrase can't be either.
    const auto known = roots_.find(part);
    if (known == roots_.end()) return {};
    wanted.push_back(*known);
  }
  // Only sentences with the first word are searched. The words must follow each other directly
  // within one sentence, so a phrase split between two sentences isn't found.
  for (const qsizetype at : places_[size_t(wanted[0])])
    if (wanted.size() == 1 || !std::ranges::search(words_[size_t(at)], wanted).empty()) places.push_back(at);
  return places;
}

// Splits the description at "before" or "after" into terms and anchors, and works out for each
// word how well every sentence fits it. Words that fit nowhere are only counted, as unknown. It
// also collects flags, speakers, and runs of words that the recording has in the same order.
PassageFinder::Asked PassageFinder::understood(const QString& description) const {
  const Things& things = Things::all();
  const size_t count = words_.size();
  Asked asked;
  asked.speakers.resize(count);
  QStringList words = rootsIn(description);
  // Signs typed by somebody must not reach placesOf, where a lone "#" would mean a phone number.
  words.removeIf([](const QString& word) { return !word[0].isLetterOrNumber(); });
  // The order is that of Asked::flags, which candidates reads by number. Flag 8 is set further
  // down, when a speaker is named.
  static const char* const kFlags[] = {"_one",    "_long",  "_start",  "_end",
                                       "_retake", "_first", "_second", "_ask"};
  const auto isContent = [&](const QString& word) { return !things.isMarked("_idle", word); };
  // The size of the list means that there is no anchor. Only the first such word that has content
  // behind it counts: in "the joke after the phone thing" side becomes 2, so "joke" is a term and
  // "phone" an anchor.
  qsizetype side = words.size();
  for (qsizetype at = 0; at + 1 < words.size(); ++at) {
    const bool isBehind = QStringList{"aft", "after", "behind", "following"}.contains(words[at]);
    if ((isBehind || words[at] == u"befor" || words[at] == u"before") &&
        std::any_of(words.begin() + at + 1, words.end(), isContent) && side == words.size()) {
      side = at;
      asked.side = isBehind ? 1 : -1;
    }
  }
  const auto isSpeakers = [&](const QString& word) {
    return std::ranges::any_of(names_, [&](const QStringList& name) { return name.contains(word); });
  };
  // "Where Tom says no": else that would be too little.
  const bool hasContent = std::any_of(words.begin(), words.begin() + side, [&](const QString& word) {
    return isContent(word) && !isSpeakers(word);
  });
  const auto says = std::find_first_of(words.rbegin(), words.rend(), std::begin(kSays), std::end(kSays));
  // The index behind the last word of saying, used only if nothing else has content. In "where Tom
  // says no" it is 3, so "no" is searched for even if it is otherwise idle. In other cases it is
  // the size of the list and changes nothing.
  const qsizetype quote = hasContent || says == words.rend() ? words.size() : words.rend() - says;
  // A name alone is searched for as a word. Beside other content it only tells who speaks.
  const bool isOnlyName = !hasContent && quote == words.size() && side == words.size();
  // For each word of the description, how many words up to it match the words spoken last. "Salt
  // the bread" against "we salt the bread" gives 1, 2 and then 3. The counts aren't reset between
  // sentences, so a run may cross from one into the next.
  std::vector<int> before(size_t(words.size())), now(before);
  Roots asNumbers;
  // -1 stands for words that aren't in the recording, and no spoken word has that number.
  for (const QString& word : words) asNumbers.push_back(roots_.value(word, -1));
  for (qsizetype at = 0; at < spoken_.size(); ++at)
    for (size_t i = 0; i < words_[size_t(at)].size(); ++i) {
      const int word = words_[size_t(at)][i];
      std::ranges::fill(now, 0);
      for (size_t j = 0; j < asNumbers.size(); ++j)
        if (asNumbers[j] == word) now[j] = 1 + (j > 0 ? before[j - 1] : 0);
      std::swap(before, now);
      const auto longest = std::ranges::max_element(before);
      if (longest == before.end() || *longest < 2) continue;
      // Walks back to the sentence where the run began. For a run of 5 that ends with the second
      // word of a sentence, 3 words are left for the sentences before; one with 4 words covers
      // them.
      qsizetype begin = at, left = *longest - qsizetype(i) - 1;
      for (; left > 0 && begin > 0; --begin) left -= qsizetype(words_[size_t(begin - 1)].size());
      const Asked::Run run = {begin, at + 1, float(*longest), float(*longest) / float(words.size())};
      // A run grows word by word, so the longer one takes the place of its shorter self. Otherwise
      // lengths 2, 3 and 4 of the same words would stand as three runs.
      if (!asked.runs.empty() && asked.runs.back().end >= at && asked.runs.back().length < run.length)
        asked.runs.back() = run;
      else
        asked.runs.push_back(run);
    }
  float events = 0, all = 0;
  for (qsizetype i = 0; i < words.size(); ++i) {
    const QString& word = words[i];
    // Flags come from the part before the anchor only, and are taken before idle words drop out,
    // since a word that sets a flag may be idle itself.
    if (i < side)
      for (size_t flag = 0; flag < std::size(kFlags); ++flag)
        asked.flags[flag] |= things.isMarked(kFlags[flag], word);
    bool isSpeaker = false;
    for (size_t at = 0; at < count && i < side && isSpeakers(word); ++at)
      if (names_[spoken_[qsizetype(at)].speaker].contains(word)) isSpeaker = asked.speakers[at] = 1;
    asked.flags[8] |= isSpeaker;
    // Idle words pass only behind the word of saying.
    if ((!isContent(word) && i < quote) || (isSpeaker && !isOnlyName)) continue;
    Asked::Term term;
    for (auto& fits : term.fits) fits.resize(count);
    for (const qsizetype at : placesOf(word)) term.fits[0][size_t(at)] = 1;
    // Only a word that is nowhere in the recording is compared with similar ones, so a correct
    // spelling isn't mixed with its neighbours.
    if (!roots_.contains(word))
      for (qsizetype other = 0; other < vocabulary_.size(); ++other) {
        const QString& said = vocabulary_[other];
        const qsizetype shorter = std::min(said.size(), word.size());
        const auto same = std::ranges::mismatch(said, word).in1 - said.begin();
        const bool isSlip = isMisspelled(word, said);
        asked.isSlip |= isSlip;
        // Besides slips, a common beginning counts if it has at least five letters and 70 % of the
        // shorter word. With a shorter word of 8 letters, 6 are enough (60 against 56) and 5 are
        // not.
        if (isSlip || (same >= 5 && 10 * same >= 7 * shorter))
          for (const qsizetype at : places_[size_t(other)]) term.fits[0][size_t(at)] = 0.8F;
      }
    // Adds to one kind of fit wherever the phrase is said, up to 1. Several words together are
    // clearer than one and count half as much again: worth 0.5 and rarity 0.8 give 0.6 for a
    // phrase and 0.4 for a single word. The word itself is left out, as it already counts as said.
    const auto mark = [&](int kind, const QString& phrase, double worth) {
      if (phrase == word) return;
      const auto places = placesOf(phrase);
      const double rare = worth * rarity(places.size()) * (phrase.contains(u' ') ? 1.5 : 1);
      for (const qsizetype at : places) {
        float& fit = term.fits[size_t(kind)][size_t(at)];
        fit = std::min(1.0F, fit + float(rare));
      }
    };
    if (!isSpeaker) {
      // The word names the thing: other names count fully, what is said about it by half.
      for (const int row : things.named.value(word)) {
        for (const QString& name : things.rows[size_t(row)].names) mark(1, name, 1);
        for (const QString& said : things.rows[size_t(row)].said) mark(2, said, 0.5);
      }
      // The word is merely something said about a thing. This goes into the weakest kind, which
      // fit cuts to 0.3, so it stays below the 0.4 asked for in `found`.
      for (const int row : things.saidBy.value(word)) {
        for (const QString& name : things.rows[size_t(row)].names) mark(3, name, 0.6);
        for (const QString& said : things.rows[size_t(row)].said)
          if (!said.contains(u' ')) mark(3, said, 0.25);
      }
    }
    size_t found = 0;
    for (size_t at = 0; at < count; ++at) found += term.fit(qsizetype(at)) > 0.4F;
    size_t touched = 0;
    for (size_t at = 0; at < count; ++at) touched += term.fit(qsizetype(at)) > 0;
    if (touched == 0) {
      asked.unknown += !isSpeaker;
      continue;
    }
    // Rare words weigh more. Among 99 sentences, a word that fits 10 of them gets 0.2 + 0.5 = 0.7,
    // and a speaker's name with as many gets 0.21. One that fits only weakly is taken as rare but
    // cut to 1.2 * 0.4 = 0.48.
    term.weight = (0.2F + rarity(std::max<size_t>(found, 1))) * (isSpeaker ? 0.3F : found == 0 ? 0.4F : 1);
    const auto rows = things.named.value(word);
    asked.rows.insert(asked.rows.end(), rows.begin(), rows.end());
    all += term.weight;
    events += std::ranges::any_of(rows, [](int row) { return row < kEvents; }) ? term.weight : 0;
    (i < side ? asked.terms : asked.anchors).push_back(term);
  }
  asked.ofEvents = all > 0 ? events / all : 0;
  return asked;
}

// Which share of a sentence's words is said again in a range, weighed by rarity: with rarities 1,
// 0.5 and 0.5, the first one alone makes 0.5. The range is cut to the recording, so callers may
// reach past its ends. Fewer than three words tell too little and give 0.
float PassageFinder::shared(const Roots& words, qsizetype begin, qsizetype end) const {
  constexpr size_t kFewest = 3;
  double all = 0, again = 0;
  for (const int word : words) {
    const double rare = rarity(places_[size_t(word)].size());
    all += rare;
    for (qsizetype at = std::max<qsizetype>(begin, 0); at < std::min(end, spoken_.size()); ++at)
      if (contains(words_[size_t(at)], word)) {
        again += rare;
        break;
      }
  }
  return words.size() < kFewest || all == 0 ? 0 : float(again / all);
}

// How much two groups of sentences have in common, summed over all pairs. A shared word of rarity
// 0.8 and two shared topics make 0.8 + 0.3 = 1.1, which is 0.55 after the cap. Only the lower end
// of the first group and the upper end of the second are cut to the recording, so the first group
// has to be the earlier one. An empty group gives 0.
float PassageFinder::cohesion(std::pair<qsizetype, qsizetype> some,
                              std::pair<qsizetype, qsizetype> others) const {
  double sum = 0;
  for (qsizetype one = std::max<qsizetype>(some.first, 0); one < some.second; ++one)
    for (qsizetype other = others.first; other < std::min(others.second, spoken_.size()); ++other) {
      for (const int word : telling_[size_t(one)])
        if (contains(telling_[size_t(other)], word)) sum += rarity(places_[size_t(word)].size());
      for (const int topic : topics_[size_t(one)]) sum += contains(topics_[size_t(other)], topic) ? 0.15 : 0;
    }
  return capped(sum, 2);
}

// Describes the border in front of sentence `at`, from 0 up to the number of sentences. The small
// helpers answer for places outside the recording too, so that the signs can look a few sentences
// to either side.
PassageSigns PassageFinder::borderSigns(qsizetype at) const {
  const qsizetype count = spoken_.size();
  const auto isTurn = [&](qsizetype at) {
    return at <= 0 || at >= count || spoken_[at - 1].speaker != spoken_[at].speaker;
  };
  const auto in = [&](const auto& values, qsizetype at) {
    return at < 0 || at >= count ? 0.0F : float(values[size_t(at)]);
  };
  const auto asks = [&](qsizetype at) { return at >= 0 && at < count && spoken_[at].text.endsWith(u'?'); };
  const auto mark = [&](qsizetype at, size_t which) {
    return at >= 0 && at < count && marks_[size_t(at)][which];
  };
  const auto length = [&](qsizetype at) {
    return at >= 0 && at < count ? capped(double(words_[size_t(at)].size()), 12) : 0;
  };
  const float turn = isTurn(at), talk = talk_;
  // How many events are touched in sentence `to` but not in `from`, with five as the full mark:
  // two new ones give 0.4. With the places swapped it tells what stops at the border.
  const auto onsets = [&](qsizetype from, qsizetype to) {
    int fresh = 0;
    if (to < 0 || to >= count) return 0.0F;
    for (const int topic : topics_[size_t(to)])
      fresh += topic < kEvents && (from < 0 || from >= count || !contains(topics_[size_t(from)], topic));
    return capped(fresh, 5);
  };
  /// How clearly something happens in a sentence, and not in two others
  const auto change = [&](qsizetype one, qsizetype next, qsizetype third) {
    float most = 0;
    for (const auto& happens : happens_)
      most = std::max(most, in(happens, one) - std::max(in(happens, next), in(happens, third)));
    return most;
  };
  // A sign is known by its position alone, so one put in between shifts the meaning of all behind
  // it. Products with `turn` count only where the speaker changes.
  const float signs[] = {
      turn,
      turn * talk,
      (1 - turn) * talk,
      talk,
      at <= 0 || at >= count ? 1 : capped((spoken_[at].startMs - spoken_[at - 1].endMs) / 1000, 4),
      cohesion({at - 1, at}, {at, at + 1}),
      cohesion({at - 3, at}, {at, at + 3}),
      cohesion({at - 2, at}, {at, at + 1}),
      cohesion({at - 1, at}, {at, at + 2}),
      float(mark(at, 0)),
      float(mark(at - 1, 0)),
      float(mark(at, 1)),
      float(mark(at - 1, 1)),
      float(mark(at, 2)),
      float(mark(at - 1, 2)),
      float(mark(at, 3)),
      float(mark(at - 1, 3)),
      float(mark(at + 1, 0)),
      float(mark(at + 1, 3)),
      float(asks(at - 1)),
      float(asks(at - 1)) * turn,
      float(asks(at)),
      float(asks(at)) * turn,
      float(asks(at - 2)),
      length(at),
      length(at - 1),
      length(at + 1),
      in(tells_, at),
      in(tells_, at - 1),
      in(news_, at),
      in(news_, at - 1),
      in(news_, at + 1),
      in(news_, at) * turn,
      in(news_, at) * (1 - talk),
      onsets(at - 1, at),
      onsets(at - 2, at),
      onsets(at, at - 1),
      onsets(at - 1, at + 1),
      float(at == 0),
      float(at == count),
      float(!isTurn(at - 1) && !turn),
      float(isTurn(at + 1)) * turn,
      float(isTurn(at - 1)) * turn,
      change(at, at - 1, at - 2),
      change(at - 1, at, at + 1),
      change(at, at - 1, at - 2) * turn};
  static_assert(std::size(signs) < kPassageSigns);
  PassageSigns all = {};
  std::ranges::copy(signs, all.begin());
  // The const hash gives out a copy of the row. Binding its member to a reference keeps that copy
  // alive until the end of the function.
  const QStringList& firsts = Things::all().marks[QStringLiteral("_firsts")].said;
  // The first word of the sentence sets one sign of its own behind the fixed ones. Words for which
  // there is no room share the last place but one, since the very last belongs to the constant 1.
  if (at < count && !words_[size_t(at)].empty())
    if (const auto first = firsts.indexOf(vocabulary_[words_[size_t(at)][0]]); first >= 0)
      all[std::min(std::size(signs) + size_t(first), kPassageSigns - 2)] = 1;
  all.back() = 1;
  return all;
}

// Calls `use` first for "nothing of this is there", with an empty passage, and then for each
// passage by its begin and its end. find relies on that order.
void PassageFinder::candidates(const QString& description, const UseCandidate& use) const {
  // Up to 14 sentences may begin and end anywhere. Up to 45 are tried if both ends are changes of
  // speaker. Recordings of more than 400 sentences are thinned out below.
  constexpr qsizetype kLongest = 14, kLongestTurns = 45, kLong = 400;
  const Asked asked = understood(description);
  const qsizetype count = spoken_.size();
  const auto size = size_t(count);
  // One place more than there are sentences: the sums need it to hold the total, and thanks to it
  // the search for the greatest fit has a value even in an empty recording.
  std::vector<float> fits(size + 1), sums(size + 1), anchors(size + 1);
  std::array<std::vector<float>, 4> kinds;
  for (auto& kind : kinds) kind.resize(size);
  // The tiny start values keep the divisions below from dividing by zero when there are no terms
  // or no anchors.
  float weight = 1e-6F, anchorWeight = 1e-6F, whole = 0;
  for (const auto& term : asked.terms) weight += term.weight;
  for (const auto& term : asked.anchors) anchorWeight += term.weight;
  std::array<float, 4> best = {};
  for (qsizetype at = 0; at < count; ++at) {
    const auto place = size_t(at);
    for (const auto& term : asked.terms) {
      fits[place] += term.weight * term.fit(at) / weight;
      for (size_t kind = 0; kind < 4; ++kind)
        kinds[kind][place] += term.weight * term.fits[kind][place] / weight;
    }
    for (const auto& term : asked.anchors) anchors[place] += term.weight * term.fit(at) / anchorWeight;
    // Running sums: what a passage holds is sums[end] - sums[begin], without a loop over its
    // sentences.
    sums[place + 1] = sums[place] + fits[place];
    for (size_t kind = 0; kind < 4; ++kind) best[kind] = std::max(best[kind], kinds[kind][place]);
  }
  // What a passage could cover at best if it had the best sentence for every term. Two terms of
  // equal weight whose best fits are 1 and 0.5 give 0.75. It serves as the measure for `covered`.
  for (const auto& term : asked.terms) {
    float most = 0;
    for (qsizetype at = 0; at < count; ++at) most = std::max(most, term.fit(at));
    whole += term.weight * most / weight;
  }
  const auto of = [&](const std::vector<float>& values, qsizetype at) {
    return at < 0 || at >= count ? 0.0F : values[size_t(at)];
  };
  const auto isTurn = [&](qsizetype at) {
    return at <= 0 || at >= count || spoken_[at - 1].speaker != spoken_[at].speaker;
  };
  const auto pause = [&](qsizetype at) {
    return at <= 0 || at >= count ? 1.0F : capped((spoken_[at].startMs - spoken_[at - 1].endMs) / 1000, 4);
  };
  const auto asks = [&](qsizetype at) { return at >= 0 && at < count && spoken_[at].text.endsWith(u'?'); };
  const auto mark = [&](qsizetype at, size_t which) {
    return at >= 0 && at < count && marks_[size_t(at)][which];
  };
  const auto isShort = [&](qsizetype at) { return at >= 0 && at < count && words_[size_t(at)].size() <= 4; };
  std::vector<float> links(size + 1);
  for (qsizetype at = 1; at < count; ++at) links[size_t(at)] = cohesion({at - 1, at}, {at, at + 1});

  /// How many sentences of the same turn are left on one side
  const auto left = [&](qsizetype at, int side) {
    int more = 0;
    for (; more < 4 && !isTurn(at); at += side) ++more;
    return float(more) / 4;
  };
  // What is said again of the sentences that fit best belongs to them.
  std::vector<float> echoes(size + 1);
  const float mostFits = *std::ranges::max_element(fits);
  for (qsizetype core = 0; core < count && mostFits > 0; ++core) {
    // Several sentences may be a core, namely all with at least 70 % of the best fit.
    if (fits[size_t(core)] < 0.7F * mostFits) continue;
    for (qsizetype at = std::max<qsizetype>(0, core - 12); at < std::min(count, core + 12); ++at) {
      // The core itself gets the full mark. Its neighbours get the rarity of the telling words
      // they share with it.
      double same = at == core ? 2 : 0;
      for (const int word : telling_[size_t(core)])
        if (at != core && contains(telling_[size_t(at)], word)) same += rarity(places_[size_t(word)].size());
      echoes[size_t(at)] = std::max(echoes[size_t(at)], capped(same, 2));
    }
  }
  /// What else happens there
  std::vector<float> others(size + 1);
  // Events that the description names are left out whole, since they are what is wanted there.
  for (int row = 0; row < kEvents; ++row)
    for (size_t at = 0; at < size && !contains(asked.rows, row); ++at)
      others[at] = std::max(others[at], happens_[size_t(row)][at]);
  /// Who comes back to the topic first, behind what fits best
  std::vector<bool> returns(size + 1);
  for (qsizetype core = 0; core < count && mostFits > 0; ++core)
    if (fits[size_t(core)] >= 0.7F * mostFits)
      for (qsizetype at = core; at < std::min(count, core + 14); ++at)
        if (mark(at, 0)) {
          returns[size_t(at)] = true;
          break;
        }
  std::vector<float> echoed(size + 1);
  for (size_t at = 0; at < size; ++at) echoed[at + 1] = echoed[at] + echoes[at];
  // Compared by roots, which is why a cut-down form such as "hi" stands in the list beside "his".
  // The ending "'s" is looked for in the raw text, as rootsIn drops the apostrophe.
  const QString first = rootsIn(description).value(0);
  const bool isThing = QStringList{"the", "my", "our", "hi", "his", "her", "all", "that"}.contains(first) ||
                       description.section(u' ', 0, 0).endsWith(u"'s");
  const bool isOneSentence = rootsIn(description).contains(QStringLiteral("sentenc"));
  const auto& flags = asked.flags;
  const float terms = capped(double(asked.terms.size()), 4), unknown = capped(asked.unknown, 3);
  // The row for "nothing" has 1 in its first place, where passages have 0. The eight values about
  // the description follow in the same places as in the signs of a passage, so both lists must be
  // changed together.
  PassageSigns none = {};
  none[0] = none.back() = 1;
  const float about[] = {best[0], best[1], best[2], best[3],
                         whole,   terms,   unknown, float(asked.terms.empty())};
  std::ranges::copy(about, none.begin() + 1);
  use({}, none);
  // In long recordings only what has something of it, or stands beside what is named
  const bool isLong = count > kLong;
  // Again running sums, here of the sentences that have at least half of the best fit.
  std::vector<int> clear(size + 1);
  for (size_t at = 0; at < size; ++at)
    clear[at + 1] = clear[at] + int(mostFits > 0 && fits[at] >= mostFits / 2);

  for (qsizetype begin = 0; begin < count; ++begin) {
    // All that is kept from here on grows with `end`, one sentence at a time. The updates must
    // therefore stand before every `continue`, or longer passages would miss sentences.
    std::vector<float> seen(asked.terms.size());
    std::array<float, 4> most = {};
    float pauses = 0, weakest = 1, mostAnchor = 0, mostFit = 0;
    float mostBorder = 0, borderSum = 0, mostOther = 0;
    double spokenWords = 0, hits = 0, turns = 1, theirs = 0, resumed = 0;
    for (qsizetype end = begin + 1; end <= std::min(count, begin + kLongestTurns); ++end) {
      const qsizetype last = end - 1, length = end - begin;
      const auto place = size_t(last);
      for (size_t i = 0; i < seen.size(); ++i) seen[i] = std::max(seen[i], asked.terms[i].fit(last));
      for (size_t kind = 0; kind < 4; ++kind) most[kind] = std::max(most[kind], kinds[kind][place]);
      mostAnchor = std::max(mostAnchor, anchors[place]);
      mostFit = std::max(mostFit, fits[place]);
      hits += fits[place] > 0.15F;
      theirs += asked.speakers[place];
      spokenWords += double(words_[place].size());
      // Pauses, links and borders are taken only between the sentences of the passage, so the one
      // before its first sentence doesn't count.
      if (length > 1) {
        pauses = std::max(pauses, pause(last));
        weakest = std::min(weakest, links[place]);
        turns += isTurn(last);
        mostOther = std::max(mostOther, others[place]);
        mostBorder = std::max(mostBorder, borders_[place]);
        borderSum += borders_[place];
      }
      // Counts only sentences with a neighbour on both sides within the passage: at length 3 that
      // is the middle one.
      resumed += length > 2 && marks_[size_t(last - 1)][0];
      if (length > kLongest && !(isTurn(begin) && isTurn(end))) continue;
      if (isOneSentence && length > 1) break;
      const float inside = sums[size_t(end)] - sums[size_t(begin)];
      // How well the three sentences before the passage fit the anchor, fading with distance;
      // `behind` does the same for the three after it. Which one counts is decided by the side of
      // the anchor in the signs below.
      const float near = std::max(
                      {of(anchors, begin - 1), 0.8F * of(anchors, begin - 2), 0.5F * of(anchors, begin - 3)}),
                  behind =
                      std::max({of(anchors, end), 0.8F * of(anchors, end + 1), 0.5F * of(anchors, end + 2)});
      const bool isNamed = clear[size_t(end)] > clear[size_t(begin)] || near + behind > 0.5F;
      // Passages that touch the beginning or the end of the recording are kept in any case.
      if (isLong && !isNamed && begin > 0 && end < count) continue;
      // Each term counts with its best sentence in the passage. With weights 0.6 and 0.2, a
      // passage that has only the first term in full covers 0.75.
      float covered = 0;
      for (size_t i = 0; i < seen.size(); ++i) covered += asked.terms[i].weight * seen[i] / weight;
      // What the runs say about this passage: `quoted` and `tight` grow with a run that lies
      // wholly inside, `exact` needs the very same sentences, and `parted` tells of a run that the
      // passage cuts through. A run of 6 words in a passage of 11 has a `tight` of 6 / 12 = 0.5.
      float quoted = 0, quotedShare = 0, tight = 0, parted = 0, exact = 0;
      for (const Asked::Run& run : asked.runs) {
        const bool isInside = run.begin >= begin && run.end <= end;
        if (isInside) {
          quoted = std::max(quoted, capped(run.length - 1, 5));
          quotedShare = std::max(quotedShare, run.share);
          if (run.begin == begin && run.end == end) exact = std::max(exact, run.share);
          tight = std::max(tight, float(run.length / (spokenWords + 1)) * capped(run.length - 1, 3));
        } else if (run.begin < end && run.end > begin) {
          parted = std::max(parted, capped(run.length - 1, 5));
        }
      }
      // Whether the first sentence is said again in the three sentences behind the passage, or was
      // said in the four before it. Together with the flags for retakes, first and second this
      // tells one attempt from the other.
      const float again = shared(words_[size_t(begin)], end, end + 3),
                  before = shared(words_[size_t(begin)], begin - 4, begin),
                  many = capped(std::log(double(length)), 3.5), share = float(theirs / double(length)),
                  start = float(begin) / float(count), rest = float(end) / float(count);
      // Here too a sign is known by its position. A product with a flag is 0 unless the
      // description sets that flag, so how long, how early or how often repeated a passage is can
      // count differently when it is asked for.
      const float signs[] = {
          0, best[0], best[1], best[2], best[3], whole, terms, unknown, float(asked.terms.empty()),
          // What it is about
          covered, covered / (whole + 0.01F), covered * covered, most[0], most[1], most[2], most[3],
          inside / (sums.back() + 0.01F), inside / float(length), float(hits / double(length)), mostFit,
          of(fits, begin), of(fits, last), of(fits, begin - 1), of(fits, end), of(fits, begin - 2),
          of(fits, end + 1), of(kinds[0], begin), of(kinds[0], last), of(kinds[0], begin - 1),
          of(kinds[0], end), of(kinds[2], begin), of(kinds[2], last), of(kinds[2], begin - 1),
          of(kinds[2], end),
          // How it begins and ends
          float(isTurn(begin)), float(isTurn(end)), pause(begin), pause(end), links[size_t(begin)],
          links[size_t(end)], cohesion({begin - 2, begin}, {end, end + 2}), float(mark(begin, 0)),
          float(mark(last, 0)), float(mark(end, 0)), float(mark(begin, 1)), float(mark(end, 1)),
          float(mark(begin, 2)), float(mark(end, 2)), float(mark(begin, 3)), float(mark(end, 3)),
          float(asks(begin - 1)), float(asks(begin)), float(asks(last)), float(asks(end)),
          float(isShort(begin)), float(isShort(last)), float(isShort(end) && isTurn(end)),
          float(asks(begin - 1) && isTurn(begin)), float(asks(last) && isTurn(end)),
          // How long it is
          float(length == 1), float(length == 2), many, many * many, capped(std::log(spokenWords + 1), 6),
          capped(std::log(turns), 3), pauses, weakest, capped(resumed, 2), float(flags[0]) * many,
          float(flags[1]) * many, float(flags[0]), float(flags[1]),
          float(turns == 1 && isTurn(begin) && isTurn(end)),
          // Who says it, and where
          float(flags[8]), share, float(flags[8]) * of(asked.speakers, begin), float(flags[8] && share == 1),
          float(flags[8] && share == 0), float(begin == 0), float(end == count), start,
          float(flags[2]) * start, float(flags[3]) * (1 - rest), float(flags[2] && begin == 0),
          float(flags[3] && end == count),
          // What it stands beside
          float(asked.side), float(asked.side > 0) * near, float(asked.side < 0) * behind,
          float(asked.side != 0) * mostAnchor,
          // What is said twice
          again, before, float(flags[4]) * again, float(flags[4]) * before, float(flags[5]) * again,
          float(flags[6]) * before, float(flags[4]), float(flags[7]),
          // What it is cut out of
          talk_, left(begin, -1), left(end, 1), of(tells_, begin), of(tells_, last), of(tells_, end),
          of(news_, begin), of(news_, last), of(news_, end), of(news_, begin - 1), of(news_, end + 1),
          // The turns of the talk
          borders_[size_t(begin)], borders_[size_t(end)], mostBorder,
          borders_[size_t(begin)] * borders_[size_t(end)], capped(borderSum, 4),
          borders_[size_t(begin)] - mostBorder, borders_[size_t(end)] - mostBorder,
          // Word for word
          quoted, quotedShare, tight, parted, quotedShare * quotedShare, asked.ofEvents,
          asked.ofEvents * most[2], (echoed[size_t(end)] - echoed[size_t(begin)]) / (echoed.back() + 0.01F),
          (echoed[size_t(end)] - echoed[size_t(begin)]) / float(length), of(echoes, begin), of(echoes, last),
          of(echoes, begin - 1), of(echoes, end), exact, exact * exact, float(returns[size_t(last)]),
          float(returns[size_t(end)]), float(returns[size_t(last)]) * asked.ofEvents,
          float(returns[size_t(end)]) * asked.ofEvents, float(isOneSentence) * float(length == 1),
          float(isThing), float(isThing) * exact, float(isThing) * quotedShare,
          float(isThing) * float(length == 1), float(isThing) * many, of(others, begin), of(others, last),
          of(others, end), of(others, begin - 1), mostOther,
          of(others, last) * (1 - std::min(1.0F, of(fits, last)))};
      // Leaves at least one place free at the back for the constant 1.
      static_assert(std::size(signs) < kPassageSigns);
      PassageSigns one = {};
      std::ranges::copy(signs, one.begin());
      one.back() = 1;
      use({begin, end}, one);
    }
  }
}

// Gives at most `most` passages, the likeliest first; `most` must not be negative.
QList<Passage> PassageFinder::find(const QString& description, qsizetype most) const {
  QList<Passage> passages;
  std::vector<float> scores;
  candidates(description, [&](const Passage& passage, const PassageSigns& signs) {
    passages << passage;
    scores.push_back(passageJudge()(signs));
  });
  // The shares are made while "nothing" is still among the scores, so that it competes with the
  // passages. Only then is its entry dropped; it is the first one, even in an empty recording.
  makeShares(scores);
  for (qsizetype i = 0; i < passages.size(); ++i) passages[i].likely = scores[size_t(i)];
  passages.removeFirst();
  std::ranges::sort(passages, std::greater(), &Passage::likely);
  return passages.first(std::min(most, passages.size()));
}

float PassageFinder::isThere(const QString& description) const {
  float all = 0;
  // No recording has that many passages, as n sentences have n * (n + 1) / 2 at most, so find
  // leaves none out.
  for (const Passage& one : find(description, spoken_.size() * spoken_.size() + 1)) all += one.likely;
  return all;
}

// Works without the judge: only single sentences are compared, by their weighted fit to the terms,
// and anchors play no part. If the best one has 0.8, all above 0.6 are given, in the order of the
// recording. The sums aren't divided by the weights, since they are only compared with each other.
QList<qsizetype> PassageFinder::mentions(const QString& description) const {
  constexpr float kNearly = 0.75F;
  const Asked asked = understood(description);
  std::vector<float> fits(words_.size());
  for (size_t at = 0; at < fits.size(); ++at)
    for (const auto& term : asked.terms) fits[at] += term.weight * term.fit(qsizetype(at));
  const float most = fits.empty() ? 0 : std::ranges::max(fits);
  QList<qsizetype> places;
  for (size_t at = 0; at < fits.size(); ++at)
    if (most > 0 && fits[at] > kNearly * most) places << qsizetype(at);
  return places;
}

// Needs no recording. A single word passes if it is neither idle, nor one of the listed first
// words, nor ends in "ly"; a longer text needs at least one word that names a known thing.
bool PassageFinder::isThing(const QString& text) {
  const Things& things = Things::all();
  const QStringList words = rootsIn(text);
  const bool isNoun = words.size() == 1 && !text.endsWith(u"ly") && !things.isMarked("_idle", words[0]) &&
                      !things.isMarked("_firsts", words[0]);
  return isNoun ||
         std::ranges::any_of(words, [&](const QString& word) { return things.named.contains(word); });
}

// Goes through the whole understanding. A slip can show up only for a word that the recording
// doesn't have.
bool PassageFinder::hasSlip(const QString& description) const { return understood(description).isSlip; }
