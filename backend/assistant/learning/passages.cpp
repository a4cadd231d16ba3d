// learn_passages THINGS EXAMPLES LEARNED [HELD]: learns how passages are described. With HELD one of so many
// recordings is held back, and it tells which of their descriptions it finds.
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <cmath>
#include <future>
#include <iostream>
#include <map>
#include <numeric>
#include <random>

#include "backend/assistant/language/classifier.h"
#include "backend/assistant/passage_finder.h"
#include "core/values/sentence_end.h"

namespace {

PassageJudge learnedSoFar;

using Span = std::pair<qsizetype, qsizetype>;
struct Example {
  QString description;
  std::vector<Span> right = {};  ///< None: it is about another recording.
};
struct Recording {
  QString name;
  QList<SpokenSentence> spoken = {};
  std::map<std::pair<int, int>, qsizetype> places = {};  ///< of a sentence, by its line and number
  std::vector<Example> examples = {};
};

/// "12.2-14": from the second sentence of line 12 to the end of line 14; "12.2-3" stays in its line.
Span spanOf(const QString& text, const Recording& recording) {
  const auto part = [](const QString& place, int at) { return place.section(u'.', at, at).toInt(); };
  const QString first = text.section(u'-', 0, 0), last = text.section(u'-', -1);
  const int line = part(first, 0);
  const bool isInLine = text.contains(u'-') && !last.contains(u'.') && part(last, 0) < line;
  const auto from = recording.places.find({line, std::max(1, part(first, 1))}),
             to = isInLine              ? recording.places.find({line, part(last, 0)})
                  : last.contains(u'.') ? recording.places.find({part(last, 0), part(last, 1)})
                                        : std::prev(recording.places.lower_bound({part(last, 0) + 1, 0}));
  if (from == recording.places.end() || to == recording.places.end() || to->second < from->second) {
    std::cerr << recording.name.toStdString() << " has no " << text.toStdString() << '\n';
    std::exit(1);
  }
  return {from->second, to->second + 1};
}

/// "= Name", then its lines, "3 Ann: Hello. [2] You there?", and "> description<tab>5-7 / 5.2-7"
std::vector<Recording> recordingsIn(const QString& folder) {
  constexpr double kWord = 350;  ///< ms
  std::vector<Recording> all;
  double at = 0;
  for (const QString& name : QDir(folder).entryList({"*.txt"}, QDir::Files, QDir::Name)) {
    QFile file(folder + u'/' + name);
    if (!file.open(QIODevice::ReadOnly)) continue;
    for (const QString& line : QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts)) {
      if (line.startsWith(u"= ")) {
        all.push_back({line.mid(2)});
        continue;
      }
      Recording& now = all.back();
      if (line.startsWith(u"> ")) {
        now.examples.push_back({line.mid(2).section(u'\t', 0, 0)});
        for (const QString& span : line.section(u'\t', 1).split(QStringLiteral(" / ")))
          now.examples.back().right.push_back(spanOf(span, now));
        continue;
      }
      int sentence = 0;
      for (const QString& word : line.section(QStringLiteral(": "), 1).split(u' ', Qt::SkipEmptyParts)) {
        if (word.startsWith(u'[')) {
          at += 1000 * word.mid(1).chopped(1).toDouble();
          continue;
        }
        if (sentence == 0 || endsSentence(now.spoken.last().text)) {
          now.places[{line.section(u' ', 0, 0).toInt(), ++sentence}] = now.spoken.size();
          now.spoken << SpokenSentence{{}, line.section(u' ', 1).section(u':', 0, 0), at, at};
        }
        SpokenSentence& last = now.spoken.last();
        last.text += last.text.isEmpty() ? word : u' ' + word;
        last.endMs = at += kWord;
      }
    }
  }
  return all;
}

/// How much two passages have in common
float common(const Span& one, const Span& other) {
  const auto both = std::min(one.second, other.second) - std::max(one.first, other.first);
  return both <= 0
             ? 0
             : float(both) / float(std::max(one.second, other.second) - std::min(one.first, other.first));
}
float common(const Example& example, const Passage& passage) {
  float most = 0;
  for (const Span& right : example.right) most = std::max(most, common(right, {passage.begin, passage.end}));
  return most;
}

/// A description and some candidates: those that are right come first.
struct Lesson {
  std::vector<PassageSigns> signs;
  size_t right = 0;
};

qsizetype below(std::mt19937& random, qsizetype count) {
  return qsizetype(random() % unsigned(std::max<qsizetype>(1, count)));
}

}  // namespace

const PassageJudge& passageJudge() { return learnedSoFar; }

class PassageLearner {
 public:
  explicit PassageLearner(std::vector<Recording> recordings, int held)
      : recordings_(std::move(recordings)), held_(held) {}

  void learn() {
    std::vector<Lesson> borders;
    for (size_t at = 0; at < recordings_.size(); ++at)
      if (const PassageFinder finder(recordings_[at].spoken); !isHeld(at))
        for (const Example& example : recordings_[at].examples) addBorders(finder, example, borders);
    learnedSoFar.border = learnedFrom(borders, 1, 12);
    for (const int rounds : {8, 12}) {  // The second time from what was taken for it the first time
      std::vector<std::future<std::vector<Lesson>>> made;
      for (size_t at = 0; at < recordings_.size(); ++at)
        if (!isHeld(at)) made.push_back(std::async(std::launch::async, [this, at] { return lessonsOf(at); }));
      std::vector<Lesson> lessons;
      for (auto& some : made)
        for (Lesson& one : some.get())
          if (one.right > 0) lessons.push_back(std::move(one));
      std::vector<std::future<PassageJudge::View>> views;
      for (unsigned view = 1; view <= kViews; ++view)
        views.push_back(std::async(std::launch::async, learnedFrom, std::cref(lessons), view, rounds));
      learnedSoFar.views.clear();
      for (auto& view : views) learnedSoFar.views.push_back(view.get());
    }
  }

  /// Tells what is found of that which was held back.
  void measure() const {
    constexpr qsizetype kShown = 4;
    int all = 0, right = 0, there = 0, shown = 0;
    for (size_t at = 0; at < recordings_.size(); ++at) {
      const PassageFinder finder(recordings_[at].spoken);
      for (const Example& example : isHeld(at) ? recordings_[at].examples : std::vector<Example>()) {
        const QList<Passage> found = finder.find(example.description, kShown);
        const float fits = common(example, found[0]);
        ++all;
        right += fits == 1;
        there += fits > 0;
        shown += std::ranges::any_of(found, [&](const Passage& one) { return common(example, one) == 1; });
        std::cout << (fits == 1  ? "RIGHT"
                      : fits > 0 ? "BORDER"
                                 : "WRONG")
                  << '\t' << found[0].likely << '\t' << recordings_[at].name.toStdString() << '\t'
                  << example.description.toStdString();
        for (const Passage& one : found)
          std::cout << '\t' << recordings_[at].spoken[one.begin].text.toStdString() << " … "
                    << recordings_[at].spoken[one.end - 1].text.toStdString();
        std::cout << '\n';
      }
    }
    std::cout << "Of " << all << " descriptions " << right << " are found at once, " << shown
              << " among the first " << kShown << ", and " << there << " at the right place.\n";
  }

 private:
  static constexpr unsigned kViews = 4;

  bool isHeld(size_t at) const { return held_ > 0 && at % size_t(held_) == 1; }

  std::vector<Lesson> lessonsOf(size_t at) const {
    std::mt19937 random{unsigned(at)};
    const Recording& recording = recordings_[at];
    const PassageFinder finder(recording.spoken);
    std::vector<Lesson> lessons;
    const auto other = [&] {
      size_t other = at;
      while (other == at || isHeld(other)) other = size_t(below(random, qsizetype(recordings_.size())));
      return other;
    };
    for (const Example& example : recording.examples) {
      lessons.push_back(lessonOf(finder, example, random));
      static const QRegularExpression places(
          "\\b(first|last|next|second|start|end|after|before|beginning|at)\\b"),
          ads("\\b(ad|advert|sponsor|commercial|advertisement)\\b");
      const Span whole = {std::ranges::min(example.right).first,
                          std::ranges::max(example.right, {}, &Span::second).second};
      const bool isMovable =
          whole.first > 0 && whole.second < recording.spoken.size() && !example.description.contains(places);
      constexpr int kOften = 5, kSeldom = 2;
      const bool isStart = whole.first == 0, isEnd = whole.second == recording.spoken.size();
      for (int i = isStart != isEnd ? kOften : 0; i > 0; --i)  // "The countdown", "the chat afterwards"
        lessons.push_back(moved(recording, recordings_[other()], example, whole, random));
      for (int i = isMovable ? example.description.contains(ads) ? kOften : kSeldom : 0; i > 0; --i)
        lessons.push_back(moved(recording, recordings_[other()], example, whole, random));
    }
    // People also say what is said there.
    static const char* const kWays[] = {"%1",          "where I say %1", "%1", "the bit where %2 says %1",
                                        "the line %1", "%2 saying %1"};
    constexpr int kQuotes = 10, kOthers = 3;
    constexpr qsizetype kLongest = 9;
    static const QRegularExpression marks("[^a-z0-9' ]"), isThing("^(the|my) ");
    for (int i = 0; i < kQuotes; ++i) {
      const auto place = below(random, recording.spoken.size());
      const auto& [text, speaker, start, end] = recording.spoken[place];
      const QString said = text.toLower().remove(marks);
      const auto isSame = [&](const SpokenSentence& one) { return one.text == text; };
      if (said.count(u' ') == 0 || said.count(u' ') >= kLongest || text.endsWith(u'?') ||
          said.contains(isThing) || std::ranges::count_if(recording.spoken, isSame) > 1)
        continue;
      QString quote = QString::fromLatin1(kWays[size_t(i) % std::size(kWays)]);
      quote.replace(QStringLiteral("%1"), said).replace(QStringLiteral("%2"), speaker);
      lessons.push_back(lessonOf(finder, {quote, {{place, place + 1}}}, random));
    }
    // What others are asked for isn't said here.
    const size_t stranger = other();
    const std::vector<Example>& others = recordings_[stranger].examples;
    for (size_t i = 0; i < others.size(); i += kOthers) {  // Whoever is named: that tells nothing.
      const QString speaker = recording.spoken[below(random, recording.spoken.size())].speaker;
      QString description = others[i].description;
      for (const SpokenSentence& one : recordings_[stranger].spoken)
        description.replace(one.speaker, speaker, Qt::CaseInsensitive);
      lessons.push_back(lessonOf(finder, {description}, random));
    }
    return lessons;
  }

  /// With those that are easily mistaken for it, as far as that was learned
  static Lesson lessonOf(const PassageFinder& finder, const Example& example, std::mt19937& random) {
    constexpr size_t kHard = 160, kMost = 320;
    Lesson lesson;
    std::vector<std::pair<float, PassageSigns>> others;
    finder.candidates(example.description, [&](const Passage& passage, const PassageSigns& signs) {
      const bool isNone = passage.end == 0;
      if (isNone ? example.right.empty() : common(example, passage) == 1)
        lesson.signs.push_back(signs);
      else
        others.emplace_back(isNone ? 1e9F : learnedSoFar(signs), signs);
    });
    lesson.right = lesson.signs.size();
    std::ranges::shuffle(others, random);
    if (!learnedSoFar.views.empty())
      std::ranges::nth_element(others, others.begin() + qsizetype(std::min(kHard, others.size())),
                               std::greater(), &std::pair<float, PassageSigns>::first);
    for (const auto& [score, signs] : others)
      if (lesson.signs.size() < kMost) lesson.signs.push_back(signs);
    return lesson;
  }

  /// The same passage in another talk, or in a part of it: that shows what belongs to it.
  static Lesson moved(const Recording& from, const Recording& to, const Example& example, const Span& whole,
                      std::mt19937& random) {
    constexpr qsizetype kMostAround = 40;
    constexpr double kPause = 2000;
    const QList<SpokenSentence>& all = to.spoken;
    const bool isAmidTurn = below(random, 5) == 0, areSame = below(random, 2) == 0;
    qsizetype place = 1 + below(random, all.size() - 1);
    while (!isAmidTurn && place + 1 < all.size() && all[place].speaker == all[place - 1].speaker) ++place;
    const bool isStart = whole.first == 0, isEnd = whole.second == from.spoken.size();
    const auto around = [&] { return 1 + below(random, below(random, 3) == 0 ? 3 : kMostAround); };
    const auto find = [&](const char* words, bool isLast) {  // Where somebody greets
      const QRegularExpression greeting(QString::fromLatin1(words),
                                        QRegularExpression::CaseInsensitiveOption);
      qsizetype found = isLast ? all.size() - 1 : 0;
      for (qsizetype at = all.size(); at-- > 0;)
        if (all[at].text.contains(greeting) && (!isLast || found == all.size() - 1)) found = at;
      return found;
    };
    if (isStart) place = find("welcome|hello|good (morning|evening)", false);
    if (isEnd) place = find("bye|night|take care|see you", true) + 1;
    const qsizetype first = isStart ? place : std::max<qsizetype>(0, place - around()),
                    last = isEnd ? place : std::min(all.size(), place + around());
    QList<SpokenSentence> spoken;
    QMap<QString, QString> speakers;
    const auto add = [&](const QList<SpokenSentence>& some, bool isMoved) {
      if (some.isEmpty()) return;
      const double shift =
          (spoken.isEmpty() ? 0 : spoken.last().endMs + (below(random, 3) == 0 ? kPause : 0)) -
          some[0].startMs;
      for (SpokenSentence one : some) {
        one.startMs += shift;
        one.endMs += shift;
        if (isMoved && areSame && !speakers.contains(one.speaker))
          speakers[one.speaker] =
              all[std::clamp<qsizetype>(place - speakers.size() % 2, 0, all.size() - 1)].speaker;
        if (isMoved) one.speaker = speakers.value(one.speaker, one.speaker);
        spoken << one;
      }
    };
    add(all.mid(first, place - first), false);
    add(from.spoken.mid(whole.first, whole.second - whole.first), true);
    add(all.mid(place, last - place), false);
    Example there = {example.description};
    const qsizetype by = place - first - whole.first;
    for (const auto& [begin, end] : example.right) there.right.emplace_back(begin + by, end + by);
    return lessonOf(PassageFinder(spoken), there, random);
  }

  /// Where a passage begins and ends, and where it goes on
  static void addBorders(const PassageFinder& finder, const Example& example, std::vector<Lesson>& lessons) {
    constexpr size_t kInner = 3;
    std::mt19937 random{unsigned(lessons.size())};
    const Span& span = example.right[random() % example.right.size()];
    const auto add = [&](qsizetype at, bool isBorder) {
      Lesson lesson = {{finder.borderSigns(at), {}}, 1};
      if (!isBorder) std::swap(lesson.signs[0], lesson.signs[1]);
      lessons.push_back(lesson);
    };
    add(span.first, true);
    add(span.second, true);
    std::vector<qsizetype> inner(size_t(span.second - span.first - 1));
    std::iota(inner.begin(), inner.end(), span.first + 1);
    std::ranges::shuffle(inner, random);
    for (size_t i = 0; i < std::min(inner.size(), kInner); ++i) add(inner[i], false);
  }

  static PassageJudge::View learnedFrom(const std::vector<Lesson>& lessons, unsigned seed, int rounds) {
    constexpr float kRate = 0.01F, kDecay = 0.1F, kHidden = 0.1F, kSpread = 0.05F, kSmall = 1e-4F;
    constexpr size_t kTogether = 8, kCells = PassageJudge::kCells, kOut = kCells * kPassageSigns;
    std::mt19937 random(seed);
    std::normal_distribution<float> spread(0, kSpread);
    std::uniform_real_distribution<float> chance(0, 1);
    PassageJudge::View weights(PassageJudge::kWeights), slopes(weights), means(weights), squares(weights);
    for (size_t i = 0; i < kOut + kCells; ++i) weights[i] = spread(random);
    // Each sign counts by how unusual it is.
    std::array<double, kPassageSigns> sums = {}, sumsOfSquares = {};
    double all = 0;
    for (const Lesson& lesson : lessons)
      for (const PassageSigns& signs : lesson.signs) {
        ++all;
        for (size_t i = 0; i < kPassageSigns; ++i) {
          sums[i] += signs[i];
          sumsOfSquares[i] += signs[i] * signs[i];
        }
      }
    PassageSigns usual = {}, scale = {};
    for (size_t i = 0; i + 1 < kPassageSigns; ++i) {
      const double mean = sums[i] / all,
                   spreadOfIt = std::sqrt(std::max(0.0, sumsOfSquares[i] / all - mean * mean));
      usual[i] = float(mean);
      scale[i] = 1 / std::max(0.03F, float(spreadOfIt));
    }
    scale.back() = 1;
    std::vector<size_t> order(lessons.size());
    std::iota(order.begin(), order.end(), 0);
    int step = 0;
    for (int round = 0; round < rounds; ++round) {
      std::ranges::shuffle(order, random);
      const float rate = kRate * (1 - float(round) / float(rounds));
      for (size_t at = 0; at < order.size(); ++at) {
        const Lesson& lesson = lessons[order[at]];
        PassageSigns shown = scale;
        for (size_t i = 0; i + 1 < kPassageSigns; ++i) shown[i] *= chance(random) < kHidden ? 0 : 1;
        std::vector<PassageSigns> signs = lesson.signs;
        for (PassageSigns& one : signs)
          for (size_t i = 0; i < kPassageSigns; ++i) one[i] = (one[i] - usual[i]) * shown[i];
        std::vector<float> scores(signs.size()), cells(signs.size() * kCells);
        for (size_t i = 0; i < signs.size(); ++i)
          scores[i] = PassageJudge::scoreBy(weights, signs[i], &cells[i * kCells]);
        makeShares(scores);
        const float right = std::accumulate(scores.begin(), scores.begin() + qsizetype(lesson.right), 1e-9F);
        for (size_t i = 0; i < signs.size(); ++i) {
          const float slope = scores[i] - (i < lesson.right ? scores[i] / right : 0);
          if (std::abs(slope) < kSmall) continue;
          for (size_t j = 0; j < kPassageSigns; ++j) slopes[kOut + kCells + j] += slope * signs[i][j];
          for (size_t cell = 0; cell < kCells; ++cell) {
            const float sum = cells[i * kCells + cell], passed = sum > 0 ? 1 : PassageJudge::kLeak;
            slopes[kOut + cell] += slope * sum * passed;
            const float inner = slope * weights[kOut + cell] * passed;
            for (size_t j = 0; j < kPassageSigns; ++j)
              slopes[cell * kPassageSigns + j] += inner * signs[i][j];
          }
        }
        if (at % kTogether != kTogether - 1 && at + 1 != order.size()) continue;
        constexpr float kMean = 0.9F, kSquare = 0.999F;
        ++step;
        const float first = 1 - std::pow(kMean, float(step)), second = 1 - std::pow(kSquare, float(step));
        for (size_t i = 0; i < weights.size(); ++i) {
          const float slope = slopes[i] / float(kTogether);
          means[i] = kMean * means[i] + (1 - kMean) * slope;
          squares[i] = kSquare * squares[i] + (1 - kSquare) * slope * slope;
          weights[i] -=
              rate * (means[i] / first / (std::sqrt(squares[i] / second) + 1e-7F) + kDecay * weights[i]);
          slopes[i] = 0;
        }
      }
    }
    for (size_t cell = 0; cell <= kCells; ++cell) {  // For signs as they are
      float* const own = &weights[cell * kPassageSigns + (cell == kCells ? kCells : 0)];
      for (size_t i = 0; i + 1 < kPassageSigns; ++i)
        own[kPassageSigns - 1] -= (own[i] *= scale[i]) * usual[i];
    }
    return weights;
  }

  std::vector<Recording> recordings_;
  int held_;
};

int main(int argc, char** argv) {
  const auto argument = [&](int at) { return QString::fromLocal8Bit(argv[at < argc ? at : 0]); };
  QFile things(argument(1)), learned(argument(3));
  if (argc < 4 || !things.open(QIODevice::ReadOnly) || !learned.open(QIODevice::WriteOnly)) {
    std::cerr << "learn_passages THINGS EXAMPLES LEARNED [HELD]\n";
    return 1;
  }
  learnedSoFar.things = QString::fromUtf8(things.readAll());
  PassageLearner learner(recordingsIn(argument(2)), argument(4).toInt());
  learner.learn();
  if (argc > 4) learner.measure();
  QDataStream stream(&learned);
  stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
  QList<QList<float>> weights = {{learnedSoFar.border.begin(), learnedSoFar.border.end()}};
  for (const PassageJudge::View& view : learnedSoFar.views) weights << QList<float>(view.begin(), view.end());
  stream << learnedSoFar.things << weights;
  return 0;
}
