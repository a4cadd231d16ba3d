#include "engine/edit/words/text_replacement.h"

#include <QRegularExpression>
#include <QStringList>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

/// Units whose sound is one stretch without a seam.
std::vector<std::span<const Unit>> runsOf(std::span<const Unit> units) {
  std::vector<std::span<const Unit>> runs;
  size_t first = 0;
  for (size_t i = 1; i <= units.size(); ++i) {
    const Unit& last = units[i - 1];
    const bool continues =
        i < units.size() && units[i].source == last.source && units[i].speaker == last.speaker &&
        units[i].gainDb == last.gainDb && units[i].start == last.start + last.frames &&
        units[i].recordedFrames() == units[i].frames && last.recordedFrames() == last.frames &&
        !units[i].lacksMiddle() && !last.lacksMiddle();
    if (continues) continue;
    runs.push_back(units.subspan(first, i - first));
    first = i;
  }
  return runs;
}

uint64_t framesOf(std::span<const Unit> units) {
  uint64_t frames = 0;
  for (const Unit& unit : units) frames += unit.frames;
  return frames;
}

qsizetype lettersOf(const QStringList& words) {
  qsizetype letters = 0;
  for (const QString& word : words) letters += word.size();
  return letters;
}

/// Where a run has played so much of its words. A pause belongs to the word before it.
uint64_t placeBehind(std::span<const Unit> run, uint64_t spoken) {
  uint64_t place = 0;
  for (const Unit& unit : run) {
    if (!unit.is(kSilence) && spoken < unit.frames) return place + spoken;
    if (!unit.is(kSilence)) spoken -= unit.frames;
    place += unit.frames;
  }
  return place;
}

}  // namespace

QString TextReplacement::withMarksOf(std::span<const Unit> units, const QString& text) const {
  const auto [first, end] = spokenPart(text);
  if (first == end) return text;
  const QString& firstOld = material_.text(units.front().text);
  const QString& lastOld = material_.text(units.back().text);
  QString marked = text;
  if (end == text.size()) marked += lastOld.mid(spokenPart(lastOld).second);
  if (first == 0) marked.prepend(firstOld.left(spokenPart(firstOld).first));
  return marked;
}

bool TextReplacement::replace(std::span<const Unit> units, const QString& text) {
  static const QRegularExpression kSpace(QStringLiteral("\\s+"));
  QStringList words = text.split(kSpace, Qt::SkipEmptyParts);
  const auto oldWords = std::ranges::count_if(units, [](const Unit& unit) { return !unit.is(kSilence); });
  if (words.isEmpty()) words.resize(oldWords);  // Each loses its text and keeps its sound.
  if (oldWords == words.size()) {
    replaceWordByWord(units, words);
  } else {
    shareSound(units, words);
  }
  return isChanged_;
}

/// Each new word has the sound of the old one, and the silences between them stay.
void TextReplacement::replaceWordByWord(std::span<const Unit> units, const QStringList& words) {
  qsizetype next = 0;
  for (const Unit& unit : units) {
    if (unit.is(kSilence)) {
      units_.push_back(unit);
      continue;
    }
    const QString& word = words[next++];
    if (material_.text(unit.text) == word) {
      units_.push_back(unit);
      continue;
    }
    Unit renamed = unit;
    renamed.text = material_.textNumber(word);
    propose({&unit, 1}, {renamed});
  }
}

/// The words share the sound by their length. A stretch that no word falls on keeps its sound without a text.
void TextReplacement::shareSound(std::span<const Unit> units, const QStringList& words) {
  const double framesPerLetter = double(framesOf(units)) / double(lettersOf(words));
  const auto runs = runsOf(units);
  qsizetype next = 0;
  double wordStart = 0;  // in frames from the first unit
  double runEnd = 0;
  for (const std::span<const Unit> run : runs) {
    const uint64_t frames = framesOf(run);
    runEnd += double(frames);
    const bool isLast = run.end() == units.end();
    if (run.front().is(kSilence) && run.size() == 1 && !isLast) {
      units_.push_back(run.front());
      continue;
    }
    QStringList here;
    while (next < words.size()) {
      const double length = double(words[next].size()) * framesPerLetter;
      if (!isLast && wordStart + length / 2 >= runEnd) break;
      wordStart += length;
      here.append(words[next++]);
    }
    if (here.isEmpty()) here.append(QString());

    const uint64_t letters = std::max<uint64_t>(1, uint64_t(lettersOf(here)));
    uint64_t spoken = 0;
    for (const Unit& unit : run) spoken += unit.is(kSilence) ? 0 : unit.frames;
    const bool holdsPause =
        std::ranges::any_of(run, [](const Unit& unit) { return unit.is(kSilence) || unit.is(kHoldsPause); });
    std::vector<Unit> after;
    uint64_t lettersDone = 0;
    for (const QString& word : here) {
      const uint64_t from = lettersDone == 0 ? 0 : placeBehind(run, spoken * lettersDone / letters);
      lettersDone += uint64_t(word.size());
      const bool isLastWord = word.isEmpty() || lettersDone == letters;
      const uint64_t to = isLastWord ? frames : placeBehind(run, spoken * lettersDone / letters);
      Unit unit = run.front();
      unit.set(kSilence, false);
      unit.set(kHoldsPause, holdsPause);
      unit.start += uint32_t(from);
      unit.frames = uint32_t(to - from);
      unit.text = material_.textNumber(word);
      after.push_back(unit);
    }
    propose(run, std::move(after));
  }
}

void TextReplacement::propose(std::span<const Unit> before, std::vector<Unit> after) {
  isChanged_ = true;
  for (Unit unit : before) {
    unit.propose(group_, kPendingDelete);
    units_.push_back(unit);
  }
  for (Unit unit : after) {
    unit.set(kParagraphStart, false);  // It comes to them when the old words go.
    unit = material_.addUnit(unit);
    unit.propose(group_, kPendingInsert);
    units_.push_back(unit);
  }
}

}  // namespace engine
