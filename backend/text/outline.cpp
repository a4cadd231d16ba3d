/*
 * Cuts a recording into topics where its vocabulary changes and titles them with their own words.
 * `Terms` first numbers the words that can tell of a topic, then `cuts` picks the cheapest
 * division among the places offered and `keyWords` ranks the words of a range. `outlineOf` offers
 * the places, mostly sentence ends, and asks for key words twice: for each part, and for the whole
 * recording. Positions are word indexes throughout.
 */
#include "backend/text/outline.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <map>
#include <span>

#include "core/values/sentence_end.h"

namespace {

constexpr double kCommon = 3e-4;  // A word more frequent than this says nothing of a topic.
constexpr double kSureWord = 0.3;
constexpr size_t kBlock = 30, kShortestTopic = 250, kLongestTopic = 4000;  // words

/// Frequent in talk and rare in print.
bool isPadding(const QString& word) {
  static const QSet<QString> padding = {"hmm",   "mmhmm", "huh",   "uhhuh",   "yeah",
                                        "yep",   "okay",  "sort",  "gonna",   "wanna",
                                        "guess", "stuff", "maybe", "alright", "basically"};
  return padding.contains(word);
}

QString capitalised(QString text) {
  if (!text.isEmpty()) text[0] = text[0].toUpper();
  return text;
}

/// "a, b and c"
QString listed(const QStringList& words) {
  return words.size() < 2 ? words.join(QString())
                          : words.first(words.size() - 1).join(QStringLiteral(", ")) + " and " + words.last();
}

/// The words that can tell of a topic, by number. "button" and "buttons" are one.
class Terms {
 public:
  static constexpr size_t kNone = size_t(-1);

  Terms(std::span<const SpokenWord> words, const std::function<double(const QString&)>& frequency) {
    QHash<QString, size_t> numbers;
    for (const SpokenWord& word : words) {
      QString written;
      for (const QChar letter : word.text)
        if (letter.isLetter() || letter == u'\'' || letter == u'-') written += letter;
      const QString text = written.toLower();
      const bool isPlain = text.size() > 2 && !text.contains(u'\'') && !text.contains(u'-') &&
                           !isPadding(text) && word.confidence >= kSureWord;
      // A word that isn't plain counts as frequency 1, which is above `kCommon`, so it is skipped
      // below without a lookup.
      const double english = isPlain ? frequency(text) : 1;
      if (english > kCommon) {
        // Skipped words get an entry, too: `ofWord_` must keep the same indexes as the words.
        ofWord_.push_back(kNone);
        continue;
      }
      const QString stem = text.endsWith(u's') ? text.chopped(1) : text;
      if (!numbers.contains(stem)) {
        numbers.insert(stem, terms_.size());
        terms_.push_back({written, english});
      } else if (written == text) {  // It's no name.
        // One spelling in lower case is enough to lose the capital; later ones replace it again,
        // so "hives" may become "hive".
        terms_[numbers[stem]].text = written;
      }
      ofWord_.push_back(numbers[stem]);
      terms_[ofWord_.back()].count++;
      total_++;
    }
  }

  /// Of all ways to cut at `places`, the one whose parts best predict their own words. Returns the parts'
  /// starts.
  std::vector<size_t> cuts(const std::vector<size_t>& places) const {
    std::vector<double> best(places.size(), std::numeric_limits<double>::infinity());
    std::vector<size_t> from(places.size());
    best[0] = 0;
    // What a topic must gain, and how much the whole recording says of each part. A short one has little
    // proof.
    const double price = std::clamp(total_ / 200, 2.0, 20.0), prior = std::clamp(total_ / 10, 1.0, 300.0);
    // `best[b]` is the lowest cost of the words before `places[b]`, and `from[b]` the place where
    // its last part begins. A place that can't be reached stays infinite and so never improves
    // another.
    for (size_t a = 0; a < places.size(); a++) {
      std::vector<int> seen(terms_.size());
      double cost = best[a] + price, count = 0;
      for (size_t b = a + 1; b < places.size() && places[b - 1] - places[a] < kLongestTopic; b++) {
        // Each word costs the negative logarithm of its chance, given the part's words so far.
        // With 400 counted words the prior is 40: a term that occurs 10 times has a chance of 1/40
        // at first and 2/41 the second time, so repeating a word within a part is cheap.
        for (size_t i = places[b - 1]; i < places[b]; i++)
          if (const size_t term = ofWord_[i]; term != kNone && terms_[term].count > 1)
            cost -= std::log((seen[term]++ + prior * terms_[term].count / total_) / (count++ + prior));
        if (places[b] - places[a] >= kShortestTopic && cost < best[b]) best[b] = cost, from[b] = a;
      }
    }
    std::vector<size_t> starts;
    // Each `from[b]` is less than `b`, so the walk back from the end reaches 0.
    for (size_t b = places.size() - 1; b > 0; b = from[b]) starts.insert(starts.begin(), places[from[b]]);
    return starts;
  }

  /// The words of a range that stand out most: against English, and against the rest of the recording.
  QStringList keyWords(size_t first, size_t end, size_t most) const {
    std::map<size_t, double> counts;
    for (size_t i = first; i < end; i++)
      if (ofWord_[i] != kNone) counts[ofWord_[i]]++;
    std::vector<std::pair<double, QString>> ranked;
    for (const auto& [number, count] : counts) {
      const Term& term = terms_[number];
      // Five times in 500 words, with 0.0001 in English, is 100 times the usual: a surprise of
      // 4.6. The score is 5 * 4.6 = 23 if the word occurs nowhere else, and half of it if the
      // recording has it 20 times.
      const double surprise = std::log(count / double(end - first) / term.english);
      if (count >= 2 && surprise > 1)
        ranked.emplace_back(-count * surprise * std::sqrt(count / term.count), term.text);
    }
    // Scores are negative, so the strongest come first.
    std::ranges::sort(ranked);
    QStringList result;
    for (size_t i = 0; i < std::min(most, ranked.size()); i++) result += ranked[i].second;
    return result;
  }

 private:
  struct Term {
    QString text;
    double english = 0;
    double count = 0;
  };
  std::vector<Term> terms_;
  std::vector<size_t> ofWord_;
  double total_ = 0;
};

}  // namespace

Outline outlineOf(const QList<SpokenWord>& words, const std::function<double(const QString&)>& frequency) {
  const auto count = size_t(words.size());
  if (count < kShortestTopic) return {};
  const Terms terms(words, frequency);
  std::vector<size_t> places = {0};
  // A place needs 30 words since the last one at a sentence end, and 120 elsewhere, so long speech
  // without full stops can still be cut.
  for (size_t i = 1; i < count; i++)
    if (i - places.back() >= (endsSentence(words[qsizetype(i) - 1].text) ? kBlock : 4 * kBlock))
      places.push_back(i);
  places.push_back(count);

  Outline outline;
  std::vector<size_t> starts = terms.cuts(places);
  starts.push_back(count);
  for (size_t i = 0; i + 1 < starts.size(); i++) {
    const QString title = capitalised(listed(terms.keyWords(starts[i], starts[i + 1], 3)));
    // A part without a title, or with the title before it, joins the topic before. The first topic
    // starts at 0 even if untitled parts precede it.
    if (!title.isEmpty() && (outline.topics.isEmpty() || outline.topics.last().title != title))
      outline.topics.append({outline.topics.isEmpty() ? 0 : qsizetype(starts[i]), title});
  }
  if (outline.topics.size() < 2) outline.topics.clear();
  if (const QStringList all = terms.keyWords(0, count, 8); all.size() >= 3) {
    outline.title = capitalised(listed(all.first(3)));
    outline.summary = "Key words: " + listed(all) + ".";
  }
  return outline;
}
