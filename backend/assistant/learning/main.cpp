// learn_wishes EXAMPLES LEARNED
#include <QDataStream>
#include <QFile>
#include <QMap>
#include <QRegularExpression>
#include <QSet>
#include <future>
#include <iostream>
#include <numeric>
#include <set>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/wish_names.h"
#include "backend/assistant/learning/learning.h"

namespace {

/// Speakers and versions as they are called in the examples. Others stand in angle brackets.
const QStringList kSpeakers = {"Ann Lee", "Bob", "Speaker 3"}, kVersions = {"Original", "Draft", "Teaser"};
/// Those that name any words that are said: others can take their place.
using namespace wish;
const QList<int> kOfPassages = {
    DeleteWords,   DeleteSentenceAbout, DeleteAllAfter,    DeleteAllBefore, DeleteFromTo,   MoveToStart,
    MoveToEnd,     ResizePauseAfter,    ResizePauseBefore, AddPauseAfter,   AddPauseBefore, ReplaceText,
    ReplaceSpoken, PlayFromWords,       FindWords,         CountWords,      WhoSays,        DeletePart,
    KeepPart,      MoveAfter,           NoiseOfPart,       PartLevel,       SaidBySpeaker,  PlayPart,
    DeleteRange};

/// The wish of a line; -1 where there is none of that name
int wishOf(const QString& line) {
  static const QStringList names =
      QString::fromLatin1(wish::kNames).remove(u'(').remove(u')').split(QStringLiteral(", "));
  return int(names.indexOf(line.section(u'\t', 0, 0)));
}

/// A request with its texts in braces, and those that shall stand there in square brackets
struct Example {
  int wish;
  QStringList signs = {};
  std::vector<TextPart> parts = {};
};

Example exampleOf(int wish, QString text, bool isQuoted) {
  static const QRegularExpression names(QStringLiteral("<([^>]*)>")),
      texts(QStringLiteral("[{\\[]([^}\\]]*)[}\\]]"));
  QStringList speakers = kSpeakers;
  for (auto name = names.globalMatch(text); name.hasNext();) speakers << name.next().captured(1);
  text.remove(u'<').remove(u'>');
  Example example = {.wish = wish};
  const auto add = [&](const QString& piece, TextPart first, TextPart next) {
    const QStringList signs = signsOf(wordsOf(piece), speakers, kVersions);
    for (qsizetype i = 0; i < signs.size(); ++i) example.parts.push_back(i == 0 ? first : next);
    example.signs << signs;
  };
  qsizetype at = 0;
  int count = 0;
  for (auto found = texts.globalMatch(text); found.hasNext(); ++count) {
    const auto one = found.next();
    add(text.mid(at, one.capturedStart() - at), TextPart::None, TextPart::None);
    const bool isOther = one.captured(0).startsWith(u'[') || (count % 2 == 1 && !text.contains(u'['));
    const QString piece = isQuoted ? u'"' + one.captured(1).remove(u'"') + u'"' : one.captured(1);
    add(piece, isOther ? TextPart::OtherBegins : TextPart::Begins,
        isOther ? TextPart::OtherGoesOn : TextPart::GoesOn);
    at = one.capturedEnd();
  }
  add(text.mid(at), TextPart::None, TextPart::None);
  return example;
}

/// What people say, to stand in for the texts of a request: any passage may be named there.
QMap<quint32, QString> passagesIn(const QStringList& lines) {
  constexpr qsizetype kLongest = 12;
  static const QRegularExpression ends(QStringLiteral("[.,;:!?<>{}\\[\\]\"()]+"));
  QMap<quint32, QString> passages;
  for (const QString& line : lines)
    if (wishOf(line) == wish::Remark)
      for (const QString& passage : line.section(u'\t', 1).split(ends, Qt::SkipEmptyParts))
        if (const qsizetype words = passage.trimmed().count(u' ') + 1; words > 1 && words <= kLongest)
          passages[hintOf(passage)] = passage.trimmed();
  return passages;
}
/// The same request about other texts
QString withOthers(const QString& request, const QMap<quint32, QString>& passages) {
  static const QRegularExpression braces(QStringLiteral("[{}]"));
  QStringList pieces = request.split(braces);
  quint32 key = hintOf(request);
  for (qsizetype i = 1; i < pieces.size(); i += 2) {
    const auto passage = passages.lowerBound(key = hintOf(u"next", key));
    pieces[i] = u'{' + (passage == passages.end() ? passages.first() : *passage) + u'}';
  }
  return pieces.join(QString());
}

/// Two wishes in one request
std::vector<Lesson> pairsOf(const std::vector<Example>& examples) {
  static const QStringList joints = {"and", "then", "and then", "also", "", "and", ""};
  QMap<quint64, QStringList> wishes;  // In no order that means something
  for (const Example& example : examples)
    if (isWish(example.wish)) wishes[contentOf(example.signs)] = example.signs;
  const auto goesOn = [](const QStringList& signs) {  // "The hum is awful, take it out" is one wish.
    static const QStringList taken = {"it", "that", "thi", "them", "him", "her", "thos", "thes"};
    return std::ranges::any_of(signs, [](const QString& sign) { return taken.contains(sign); });
  };
  std::vector<Lesson> pairs;
  for (auto one = wishes.begin(), other = std::next(one); other != wishes.end(); one = other++)
    if (const quint64 key = one.key(); key % 5 == 0 && !goesOn(*other))
      pairs.push_back({hintsOf(*one + joints[qsizetype(key / 5 % 7)].split(u' ') + *other), wish::Several});
  return pairs;
}

}  // namespace

int main(int argc, char** argv) {
  QFile file(QString::fromLocal8Bit(argv[argc > 1 ? 1 : 0])),
      learned(QString::fromLocal8Bit(argv[argc > 2 ? 2 : 0]));
  if (argc != 3 || !file.open(QIODevice::ReadOnly) || !learned.open(QIODevice::WriteOnly)) {
    std::cerr << "learn_wishes EXAMPLES LEARNED\n";
    return 1;
  }
  std::vector<Example> examples, others;
  const QStringList lines = QString::fromUtf8(file.readAll()).split(u'\n', Qt::SkipEmptyParts);
  const auto passages = passagesIn(lines);
  for (const QString& line : lines) {
    const int wish = wishOf(line);
    if (wish < 0) return std::cerr << "No wish is called so: " << line.toStdString() << '\n', 1;
    const QString text = line.section(u'\t', 1);
    examples.push_back(exampleOf(wish, text, false));
    if (text.contains(u'{') || text.contains(u'[')) examples.push_back(exampleOf(wish, text, true));
    if (kOfPassages.contains(wish) && text.contains(u'{'))
      others.push_back(exampleOf(wish, withOthers(text, passages), false));
  }
  std::vector<Lesson> wishes = pairsOf(examples), texts;
  for (const Example& example : examples) wishes.push_back({hintsOf(example.signs), example.wish});
  for (const auto* some : {&examples, &others})
    for (const Example& example : *some) {
      TextPart before = TextPart::None;
      for (size_t i = 0; i < example.parts.size(); ++i) {
        texts.push_back({hintsAt(example.signs, qsizetype(i), example.wish, before), int(example.parts[i])});
        before = example.parts[i];
      }
    }
  std::vector<std::future<Classifier>> views;
  for (int view = 0; view < kViews; ++view)
    views.push_back(std::async(std::launch::async, [&, view] {
      return Learning(wishes, wish::kCount, 96, uint64_t(view)).learned();
    }));
  QDataStream stream(&learned);
  for (auto& view : views) stream << view.get();
  stream << Learning(texts, kTextParts, 12).learned();
  QMap<quint64, QMap<int, int>> meanings;
  for (const Example& example : examples) ++meanings[contentOf(example.signs)][example.wish];
  QMap<quint64, quint8> known;
  constexpr int kClear = 5;  // With one name they may want this, and with another one that.
  for (auto one = meanings.cbegin(); one != meanings.cend(); ++one) {
    const int most = std::ranges::max(*one), all = std::accumulate(one->begin(), one->end(), 0);
    if (most >= kClear * (all - most)) known.insert(one.key(), quint8(one->key(most)));
  }
  std::map<int, int> counts;                          ///< of examples, by wish
  std::map<std::pair<int, QString>, int> companions;  ///< those that have a word; 0: of all wishes
  for (const Example& example : examples) {
    ++counts[example.wish];
    QSet<QString> words;
    for (size_t i = 0; i < example.parts.size(); ++i)
      if (example.parts[i] == TextPart::None) words << example.signs[qsizetype(i)];
    for (const QString& word : words)
      for (const int wish : {0, example.wish}) ++companions[{wish, word}];
  }
  constexpr int kCommon = 10;
  constexpr double kUsual = 0.015;
  std::set<quint32> usual;
  for (const auto& [companion, count] : companions) {
    const auto& [wish, word] = companion;
    if (count >= (wish == 0 ? kCommon : turnsRequest(word) ? kUsual * counts[wish] : 1))
      usual.insert(companionOf(word, wish));
  }
  stream << known << QList<quint32>(usual.begin(), usual.end());
  return 0;
}
