/*
 * Proposes new text for a row of units, while their sound stays. replace() compares the number of
 * words: if it is the same, each word is renamed in place. Otherwise shareSound() deals the words
 * out to seamless runs of sound, and replaceAll() divides each share by letters. The result
 * gathers in units_ in its order, with kept units copied and changed ones added by propose().
 */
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
  // Goes one step past the last unit, which closes the last run.
  for (size_t i = 1; i <= units.size(); ++i) {
    const Unit& last = units[i - 1];
    const bool continues =
        i < units.size() && units[i].source == last.source && units[i].speaker == last.speaker &&
        units[i].gainDb == last.gainDb && units[i].pace() == last.pace() && units[i].isSoft == last.isSoft &&
        units[i].start == last.start + last.frames && units[i].recordedFrames() == units[i].frames &&
        last.recordedFrames() == last.frames && units[i].isOneStretch() && last.isOneStretch();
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
    // Goes on over a pause when a word is just used up. With a word of 100, a pause of 50 and a
    // word of 80, 100 spoken frames lead to 150, and 130 lead to 180.
    if (!unit.is(kSilence) && spoken < unit.frames) return place + spoken;
    if (!unit.is(kSilence)) spoken -= unit.frames;
    place += unit.frames;
  }
  return place;
}

std::vector<Unit> soundBetween(std::span<const Unit> units, uint64_t from, uint64_t to) {
  std::vector<Unit> sound;
  uint64_t start = 0;
  for (const Unit& unit : units) {
    const uint64_t first = std::max(from, start), end = std::min(to, start + unit.frames);
    if (first < end)
      std::ranges::copy(partsOf(unit, uint32_t(first - start), uint32_t(end - first)), back_inserter(sound));
    start += unit.frames;
  }
  return sound;
}

}  // namespace

QString TextReplacement::withMarksOf(std::span<const Unit> units, const QString& text) const {
  const auto [first, end] = spokenPart(text);
  if (first == end) return text;
  // The first and last unit must be words, since the text field of a silence holds a number of
  // frames.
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
  // The equal count sends them through replaceWordByWord(), with an empty text for each.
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
    // Stays in range because replace() comes here only with as many texts as there are words.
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

/// Each stretch of the sound goes to the words that fall on it by their length. One that none falls on goes
/// to the word before it, with the pause between them: no sound stays behind without its word.
void TextReplacement::shareSound(std::span<const Unit> units, const QStringList& words) {
  struct Share {
    size_t first = 0, end = 0;  ///< of the units
    QStringList words;
  };
  std::vector<Share> shares;
  // There is at least one letter here: an empty text was either given the old number of words or
  // had none to replace.
  const double framesPerLetter = double(framesOf(units)) / double(lettersOf(words));
  qsizetype next = 0;
  double wordStart = 0;  // in frames from the first unit
  double runEnd = 0;
  for (const std::span<const Unit> run : runsOf(units)) {
    const auto first = size_t(run.data() - units.data()), end = first + run.size();
    const bool isLast = end == units.size();
    runEnd += double(framesOf(run));
    // A pause on its own gets no words. It stays between two shares, or joins the one before it if
    // the next run gets none either.
    if (run.front().is(kSilence) && run.size() == 1 && !isLast) continue;
    QStringList here;
    while (next < words.size()) {
      const double length = double(words[next].size()) * framesPerLetter;
      // A word belongs to the run in which its middle falls. At 100 frames a letter and a run that
      // ends at 450, a word of four letters has its middle at 200 and stays; one of three behind
      // it has it at 550 and goes on. The last run takes all that are left.
      if (!isLast && wordStart + length / 2 >= runEnd) break;
      wordStart += length;
      here.append(words[next++]);
    }
    if (!here.isEmpty()) {
      // The first share begins at unit 0, so it also takes the runs ahead of it that got no word.
      shares.push_back({shares.empty() ? 0 : first, end, here});
    } else if (!shares.empty()) {
      shares.back().end = end;
    }
  }
  size_t done = 0;
  for (const Share& share : shares) {
    std::ranges::copy(units.subspan(done, share.first - done), back_inserter(units_));  // pauses
    replaceAll(units.subspan(share.first, share.end - share.first), share.words);
    done = share.end;
  }
}

void TextReplacement::replaceAll(std::span<const Unit> units, const QStringList& words) {
  const auto letters = uint64_t(lettersOf(words));
  uint64_t spoken = 0;
  for (const Unit& unit : units) spoken += unit.is(kSilence) ? 0 : unit.frames;
  std::vector<Unit> after;
  uint64_t lettersDone = 0, from = 0;
  for (const QString& word : words) {
    lettersDone += uint64_t(word.size());
    const bool isLast = lettersDone == letters;
    // Counts from the beginning each time, so that rounding doesn't add up: of 900 spoken frames,
    // words of two and four letters get 300 and 600. The last one takes everything up to the end,
    // with any closing pause.
    const uint64_t to = isLast ? framesOf(units) : placeBehind(units, spoken * lettersDone / letters);
    const std::vector<Unit> sound = soundBetween(units, from, to);
    Unit unit = withSoundOf(sound, units.front());
    unit.text = material_.textNumber(word);
    // The new word starts as a copy of the first unit, whose flag says nothing about music under
    // the others.
    unit.set(kMusic, std::ranges::any_of(sound, [](const Unit& part) { return part.is(kMusic); }));
    after.push_back(unit);
    from = to;
  }
  propose(units, std::move(after));
}

// The old units stay in place, marked as deleted, and the new ones follow directly. Both carry the
// same group, which ties them together as one pending edit.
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
