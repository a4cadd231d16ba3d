// learn_passages THINGS EXAMPLES LEARNED [HELD]: learns how passages are described. With HELD every so many
// recordings are held back, and it tells how many of their descriptions it finds.
#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <cmath>
#include <future>
#include <iostream>
#include <map>
#include <random>

#include "backend/assistant/language/classifier.h"
#include "backend/assistant/passage_finder.h"
#include "core/values/sentence_end.h"

namespace {
PassageJudge learnedSoFar;
}
const PassageJudge& passageJudge() { return learnedSoFar; }

namespace {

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

/// "12.2-14": from the second sentence of line 12 to the last one of line 14
Span spanOf(const QString& text, const Recording& recording) {
  const auto number = [](const QString& part, int at) { return part.section(u'.', at, at).toInt(); };
  const QString first = text.section(u'-', 0, 0).trimmed(), last = text.section(u'-', -1).trimmed();
  const int line = last.contains(u'.') || !text.contains(u'-') || !first.contains(u'.') ? number(last, 0)
                                                                                        : number(last, 0);
  const int begin = std::max(1, number(first, 1));
  // "33.2-4" stays in its line.
  const bool isInLine = text.contains(u'-') && !last.contains(u'.') && number(last, 0) < number(first, 0);
  const auto from = recording.places.find({number(first, 0), begin});
  const auto to = isInLine              ? recording.places.find({number(first, 0), number(last, 0)})
                  : last.contains(u'.') ? recording.places.find({line, number(last, 1)})
                                        : std::prev(recording.places.lower_bound({line + 1, 0}));
  if (from == recording.places.end() || to == recording.places.end() || to->second < from->second) {
    std::cerr << recording.name.toStdString() << ": there is no " << text.toStdString() << '\n';
    return {};
  }
  return {from->second, to->second + 1};
}

std::vector<Recording> recordingsIn(const QString& folder) {
  constexpr double kWord = 350;  ///< ms
  std::vector<Recording> all;
  for (const QString& name : QDir(folder).entryList({"*.txt"}, QDir::Files, QDir::Name)) {
    QFile file(folder + u'/' + name);
    if (!file.open(QIODevice::ReadOnly)) continue;
    double at = 0;
    for (const QString& line : QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts)) {
      if (line.startsWith(u"= ")) {
        all.push_back({line.mid(2)});
        at = 0;
        continue;
      }
      Recording& now = all.back();
      if (line.startsWith(u"> ")) {
        Example example = {line.mid(2).section(u'\t', 0, 0)};
        for (const QString& span : line.section(u'\t', 1).split(QStringLiteral(" / ")))
          if (const Span one = spanOf(span, now); one.second > 0) example.right.push_back(one);
        if (!example.right.empty()) now.examples.push_back(example);
        continue;
      }
      const int number = line.section(u' ', 0, 0).toInt();
      const QString speaker = line.section(u' ', 1).section(u':', 0, 0);
      int sentence = 0;
      bool isNew = true;
      for (const QString& word : line.section(QStringLiteral(": "), 1).split(u' ', Qt::SkipEmptyParts)) {
        if (word.startsWith(u'[')) {
          at += 1000 * word.mid(1).chopped(1).toDouble();
          continue;
        }
        if (isNew) {
          now.places[{number, ++sentence}] = now.spoken.size();
          now.spoken << SpokenSentence{{}, speaker, at, at};
        }
        SpokenSentence& last = now.spoken.last();
        last.text += (last.text.isEmpty() ? QString() : QStringLiteral(" ")) + word;
        last.endMs = at += kWord;
        isNew = endsSentence(word);
      }
    }
  }
  return all;
}

float share(const Span& one, const Span& other) {
  const auto both = std::min(one.second, other.second) - std::max(one.first, other.first);
  return both <= 0
             ? 0
             : float(both) / float(std::max(one.second, other.second) - std::min(one.first, other.first));
}

}  // namespace

/// An example with its candidates: those that are right come first.
struct Lesson {
  std::vector<PassageSigns> signs;
  size_t right = 0;
};

class PassageLearner {
 public:
  /// With those that are easily mistaken for it, as far as that was learned
  static Lesson lessonOf(const PassageFinder& finder, const Example& example, unsigned seed) {
    constexpr size_t kHard = 160, kMost = 320;
    std::mt19937 random(seed);
    Lesson lesson;
    std::vector<std::pair<float, PassageSigns>> others;
    for (const auto& [passage, signs] : finder.candidates(example.description)) {
      const Span span = {passage.begin, passage.end};
      const bool isNone = span.second == 0;
      float most = 0;
      for (const Span& one : example.right) most = std::max(most, share(one, span));
      if (isNone ? example.right.empty() : most == 1)
        lesson.signs.push_back(signs);
      else
        others.emplace_back(isNone ? 1e9F : learnedSoFar(signs), signs);
    }
    lesson.right = lesson.signs.size();
    std::ranges::shuffle(others, random);
    if (!learnedSoFar.views.empty()) {
      const auto hard = others.begin() + std::min(kHard, others.size());
      std::ranges::nth_element(others, hard, std::greater(), &std::pair<float, PassageSigns>::first);
    }
    for (const auto& [score, signs] : others)
      if (lesson.signs.size() < kMost) lesson.signs.push_back(signs);
    return lesson;
  }

  /// The same passage in another talk, or in a part of it
  static Lesson moved(const Recording& from, const Recording& to, const Example& example, const Span& widest,
                      unsigned seed) {
    std::mt19937 random(seed);
    const auto any = [&](qsizetype count) {
      return qsizetype(random() % unsigned(std::max<qsizetype>(1, count)));
    };
    const auto& all = to.spoken;
    qsizetype place = 1 + any(all.size() - 1);
    const bool isAmidTurn = any(5) == 0;
    while (place + 1 < all.size() && !isAmidTurn && all[place].speaker == all[place - 1].speaker) ++place;
    const QList<SpokenSentence> moved = from.spoken.mid(widest.first, widest.second - widest.first);
    const qsizetype first = std::max<qsizetype>(0, place - 2 - any(40)),
                    last = std::min(all.size(), place + 2 + any(40));
    QList<SpokenSentence> spoken = all.mid(first, place - first);
    const double end = all[place - 1].endMs, shift = end - moved[0].startMs + (any(3) == 0 ? 2000 : 0);
    const bool areSame = any(2) == 0;
    QMap<QString, QString> speakers;
    for (SpokenSentence one : moved) {
      one.startMs += shift;
      one.endMs += shift;
      if (areSame) {
        if (!speakers.contains(one.speaker))
          speakers[one.speaker] = all[speakers.size() % 2 == 0 ? place : place - 1].speaker;
        one.speaker = speakers[one.speaker];
      }
      spoken << one;
    }
    const double later = spoken.last().endMs - end + (any(3) == 0 ? 2000 : 0);
    for (SpokenSentence one : all.mid(place, last - place)) {
      one.startMs += later;
      one.endMs += later;
      spoken << one;
    }
    Example there = {example.description};
    for (const Span& one : example.right)
      there.right.push_back(
          {one.first - widest.first + place - first, one.second - widest.first + place - first});
    return lessonOf(PassageFinder(spoken), there, seed);
  }

  /// Where passages begin and end, and where they go on
  static void addBorders(const PassageFinder& finder, const Example& example, std::vector<Lesson>& lessons,
                         unsigned seed) {
    std::mt19937 random(seed);
    const Span& span = example.right[random() % example.right.size()];
    const auto add = [&](qsizetype at, bool isBorder) {
      Lesson lesson = {{finder.borderSigns(at), {}}, 1};
      if (!isBorder) std::swap(lesson.signs[0], lesson.signs[1]);
      lessons.push_back(lesson);
    };
    add(span.first, true);
    add(span.second, true);
    std::vector<qsizetype> inner;
    for (qsizetype at = span.first + 1; at < span.second; ++at) inner.push_back(at);
    std::ranges::shuffle(inner, random);
    for (size_t i = 0; i < std::min<size_t>(inner.size(), 3); ++i) add(inner[i], false);
  }

  static PassageJudge::View learn(const std::vector<Lesson>& lessons, unsigned seed, int rounds,
                                  size_t together) {
    static const auto env = [](const char* n, float d) { return getenv(n) ? float(atof(getenv(n))) : d; };
    const float kRate = env("RATE", 0.01F), kDecay = env("DECAY", 0.1F), kHidden = env("HIDE", 0.1F);
    const size_t kTogether = together;
    constexpr size_t kCells = PassageJudge::kCells;
    std::mt19937 random(seed);
    std::normal_distribution<float> spread(0, env("SPREAD", 0.05F) + 1e-20F);
    std::uniform_real_distribution<float> chance(0, 1);
    PassageJudge::View weights(PassageJudge::kWeights), slopes(weights.size()), means(weights.size()),
        squares(weights.size());
    for (size_t i = 0; i < kCells * kPassageSigns + kCells; ++i) weights[i] = spread(random);
    // Each sign counts by how unusual it is.
    std::vector<double> sum(kPassageSigns), square(kPassageSigns);
    double all = 0;
    for (const Lesson& lesson : lessons)
      for (const PassageSigns& signs : lesson.signs) {
        ++all;
        for (size_t i = 0; i < kPassageSigns; ++i) sum[i] += signs[i], square[i] += signs[i] * signs[i];
      }
    PassageSigns usual = {}, scale;
    for (size_t i = 0; i < kPassageSigns; ++i) {
      usual[i] = float(sum[i] / all);
      scale[i] =
          1 / std::max(0.03F, float(std::sqrt(std::max(0.0, square[i] / all - sum[i] / all * sum[i] / all))));
    }
    usual.back() = 0;
    scale.back() = 1;
    std::vector<size_t> order(lessons.size());
    std::iota(order.begin(), order.end(), 0);
    int step = 0;
    for (int round = 0; round < rounds; ++round) {
      std::ranges::shuffle(order, random);
      const float rate = kRate * (1 - float(round) / float(rounds)) + 1e-5F;
      for (size_t at = 0; at < order.size(); ++at) {
        const Lesson& lesson = lessons[order[at]];
        PassageSigns shown;
        for (float& one : shown) one = chance(random) < kHidden ? 0 : 1;
        shown.back() = 1;
        std::vector<PassageSigns> signs = lesson.signs;
        for (PassageSigns& one : signs)
          for (size_t i = 0; i < kPassageSigns; ++i) one[i] = (one[i] - usual[i]) * scale[i] * shown[i];
        std::vector<float> scores(signs.size()), cells(signs.size() * kCells);
        for (size_t i = 0; i < signs.size(); ++i)
          scores[i] = PassageJudge::scoreBy(weights, signs[i], &cells[i * kCells]);
        makeShares(scores);
        float right = 1e-9F;
        for (size_t i = 0; i < lesson.right; ++i) right += scores[i];
        for (size_t i = 0; i < signs.size(); ++i) {
          const float slope = scores[i] - (i < lesson.right ? scores[i] / right : 0);
          if (std::abs(slope) < 1e-4F) continue;
          float* const out = &slopes[kCells * kPassageSigns];
          const float* const outWeights = &weights[kCells * kPassageSigns];
          for (size_t j = 0; j < kPassageSigns; ++j) out[kCells + j] += slope * signs[i][j];
          for (size_t cell = 0; cell < kCells; ++cell) {
            const float sum = cells[i * kCells + cell], passes = sum > 0 ? 1 : PassageJudge::kLeak;
            out[cell] += slope * sum * passes;
            const float inner = slope * outWeights[cell] * passes;
            for (size_t j = 0; j < kPassageSigns; ++j)
              slopes[cell * kPassageSigns + j] += inner * signs[i][j];
          }
        }
        if (at % kTogether != kTogether - 1 && at + 1 != order.size()) continue;
        ++step;
        const float first = 1 - std::pow(0.9F, float(step)), second = 1 - std::pow(0.999F, float(step));
        for (size_t i = 0; i < weights.size(); ++i) {
          const float slope = slopes[i] / float(kTogether);
          means[i] = 0.9F * means[i] + 0.1F * slope;
          squares[i] = 0.999F * squares[i] + 0.001F * slope * slope;
          weights[i] -= rate * (means[i] / first / (std::sqrt(squares[i] / second) + 1e-7F)) +
                        rate * kDecay * weights[i];
          slopes[i] = 0;
        }
      }
    }
    for (size_t cell = 0; cell <= kCells; ++cell) {  // As the signs are without that
      float* const own = &weights[cell * kPassageSigns + (cell == kCells ? kCells : 0)];
      for (size_t i = 0; i + 1 < kPassageSigns; ++i) {
        own[i] *= scale[i];
        own[kPassageSigns - 1] -= own[i] * usual[i];
      }
    }
    return weights;
  }
};

int main(int argc, char** argv) {
  QFile things(QString::fromLocal8Bit(argv[argc > 1 ? 1 : 0])),
      learned(QString::fromLocal8Bit(argv[argc > 3 ? 3 : 0]));
  if (argc < 4 || !things.open(QIODevice::ReadOnly)) {
    std::cerr << "learn_passages THINGS EXAMPLES LEARNED [HELD]\n";
    return 1;
  }
  learnedSoFar.things = QString::fromUtf8(things.readAll());
  const int held = argc > 4 ? atoi(argv[4]) : 0;
  std::vector<Recording> recordings = recordingsIn(QString::fromLocal8Bit(argv[2]));
  const size_t own = recordings.size();
  if (argc > 5)
    for (Recording& one : recordingsIn(QString::fromLocal8Bit(argv[5]))) recordings.push_back(std::move(one));
  std::vector<std::unique_ptr<PassageFinder>> finders;
  for (const Recording& one : recordings) finders.push_back(std::make_unique<PassageFinder>(one.spoken));
  const auto isHeld = [&](size_t at) { return at >= own || (held > 0 && at % size_t(held) == 1); };
  std::vector<Lesson> borders;
  for (size_t at = 0; at < recordings.size(); ++at)
    for (const Example& example : recordings[at].examples)
      if (!isHeld(at)) PassageLearner::addBorders(*finders[at], example, borders, unsigned(borders.size()));
  learnedSoFar.border = PassageLearner::learn(borders, 1, 12, 1);
  if (held > 0) {
    std::vector<Lesson> tested;
    for (size_t at = 0; at < recordings.size(); ++at)
      for (const Example& example : recordings[at].examples)
        if (isHeld(at)) PassageLearner::addBorders(*finders[at], example, tested, unsigned(tested.size()));
    for (const auto* some : {&borders, &tested}) {
      size_t right = 0;
      for (const Lesson& one : *some)
        right += PassageJudge::scoreBy(learnedSoFar.border, one.signs[0]) >
                 PassageJudge::scoreBy(learnedSoFar.border, one.signs[1]);
      std::cout << "lessons. Of " << some->size() << " borders " << right << " are told apart\n";
    }
  }
  finders.clear();
  for (const Recording& one : recordings) finders.push_back(std::make_unique<PassageFinder>(one.spoken));
  constexpr unsigned kViews = 4;
  std::vector<Lesson> lessons;
  for (const bool isFirst : {true, false}) {
    lessons.clear();
    std::vector<std::future<std::vector<Lesson>>> made;
    for (size_t at = 0; at < recordings.size(); ++at)
      if (!isHeld(at))
        made.push_back(std::async(std::launch::async, [&, at] {
          std::vector<Lesson> lessons;
          unsigned seed = unsigned(at) * 1000;
          for (const Example& example : recordings[at].examples)
            lessons.push_back(PassageLearner::lessonOf(*finders[at], example, ++seed));
          // People also say what is said there.
          for (size_t i = 0; i < 10; ++i) {
            static const char* const kWays[] = {
                "%1", "where I say %1", "%1", "the bit where %2 says %1", "the line %1", "%2 saying %1"};
            const QList<SpokenSentence>& spoken = recordings[at].spoken;
            const auto place = qsizetype(hintOf(QString::number(i), unsigned(at)) % unsigned(spoken.size()));
            const QString said = spoken[place].text.toLower().remove(QRegularExpression("[^a-z0-9' ]"));
            const auto isIt = [&](const SpokenSentence& one) { return one.text == spoken[place].text; };
            if (said.startsWith(QStringLiteral("the ")) || said.startsWith(QStringLiteral("my ")) ||
                (i % 3 != 1 && spoken[place].text.endsWith(u'?')) || said.count(u' ') < 1 ||
                said.count(u' ') > 8 || std::ranges::count_if(spoken, isIt) > 1)
              continue;
            const Example quote = {
                QString(kWays[i % std::size(kWays)]).replace("%1", said).replace("%2", spoken[place].speaker),
                {{place, place + 1}}};
            lessons.push_back(PassageLearner::lessonOf(*finders[at], quote, ++seed));
          }
          // A passage may stand in any talk: that shows what belongs to it.
          for (const Example& example : recordings[at].examples) {
            static const QRegularExpression hasPlace(
                "\\b(first|last|next|second|start|end|after|before|beginning|at)\\b");
            const Span widest = {std::ranges::min(example.right, {}, &Span::first).first,
                                 std::ranges::max(example.right, {}, &Span::second).second};
            if (widest.first == 0 || widest.second == recordings[at].spoken.size() ||
                widest.second - widest.first < 2 || example.description.contains(hasPlace))
              continue;
            static const QRegularExpression isAd("\\b(ad|advert|sponsor|commercial|advertisement)\\b");
            for (int time = example.description.contains(isAd) ? 0 : 3; time < 5; ++time) {
              const size_t other = hintOf(example.description, ++seed) % own;
              if (other == at || isHeld(other)) continue;
              lessons.push_back(
                  PassageLearner::moved(recordings[at], recordings[other], example, widest, ++seed));
            }
          }
          // What others are asked for isn't said here.
          size_t next = (at + 1) % own;
          if (isHeld(next)) next = (next + 1) % own;
          for (size_t i = 0; i < recordings[next].examples.size(); i += 3) {
            const Example other = {recordings[next].examples[i].description};
            lessons.push_back(PassageLearner::lessonOf(*finders[at], other, ++seed));
          }
          return lessons;
        }));
    for (auto& some : made)
      for (Lesson& one : some.get())
        if (one.right > 0) lessons.push_back(std::move(one));
    std::vector<std::future<PassageJudge::View>> views;
    for (unsigned view = 0; view < kViews; ++view)
      views.push_back(std::async(std::launch::async, PassageLearner::learn, std::cref(lessons), view + 1,
                                 isFirst ? 8 : (getenv("ROUNDS") ? atoi(getenv("ROUNDS")) : 12), 8));
    learnedSoFar.views.clear();
    for (auto& view : views) learnedSoFar.views.push_back(view.get());
  }

  for (const int areHeld : {0, 1, 2}) {
    int all = 0, first = 0, there = 0, offered = 0;
    for (size_t at = 0; at < recordings.size() && held > 0; ++at) {
      if (int(isHeld(at)) + int(at >= own) != areHeld) continue;
      for (const Example& example : recordings[at].examples) {
        const QList<Passage> every = finders[at]->find(example.description, 100000);
        const QList<Passage> found = every.first(std::min<qsizetype>(4, every.size()));
        float near6 = 0;
        for (const Passage& one : every)
          if (share({one.begin, one.end}, {found[0].begin, found[0].end}) >= 0.6F) near6 += one.likely;
        ++all;
        const auto fits = [&](const Passage& one) {
          float most = 0;
          for (const Span& right : example.right) most = std::max(most, share(right, {one.begin, one.end}));
          return most;
        };
        first += fits(found[0]) == 1;
        there += fits(found[0]) > 0;
        offered += std::ranges::any_of(found, [&](const Passage& one) { return fits(one) == 1; });
        if (areHeld)
          std::cout << (fits(found[0]) == 1  ? "RIGHT"
                        : fits(found[0]) > 0 ? "BORDER"
                                             : "WRONG")
                    << '\t' << found[0].likely << '\t' << recordings[at].name.toStdString() << '\t'
                    << example.description.toStdString() << "\t" << near6 << "\t";
        if (areHeld) {
          const Span& r = example.right[0];
          const auto& spoken = recordings[at].spoken;
          std::cout << "WANTED “" << spoken[r.first].text.left(30).toStdString() << "…"
                    << spoken[r.second - 1].text.right(25).toStdString() << "” " << r.second - r.first
                    << " GOT ";
        }
        if (areHeld)
          for (const Passage& one : found) {
            const auto& spoken = recordings[at].spoken;
            std::cout << QString::number(one.likely, 'f', 2).toStdString() << " “"
                      << spoken[one.begin].text.left(30).toStdString() << "…"
                      << spoken[one.end - 1].text.right(25).toStdString() << "” " << one.end - one.begin
                      << " | ";
          }
        if (areHeld) std::cout << '\n';
      }
    }
    if (held > 0)
      std::cout << lessons.size() << " lessons. Of " << all
                << (areHeld == 2   ? " by strangers: first"
                    : areHeld == 1 ? " held back: first"
                                   : " learned: first")
                << " right " << first << ", place right " << there << ", among four " << offered << '\n';
  }
  if (!learned.open(QIODevice::WriteOnly)) return 1;
  QDataStream stream(&learned);
  stream.setFloatingPointPrecision(QDataStream::SinglePrecision);
  QList<QList<float>> weights = {{learnedSoFar.border.begin(), learnedSoFar.border.end()}};
  for (const PassageJudge::View& view : learnedSoFar.views) weights << QList<float>(view.begin(), view.end());
  stream << learnedSoFar.things << weights;
  return 0;
}
