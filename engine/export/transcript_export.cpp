#include "engine/export/transcript_export.h"

#include "core/values/sentence_end.h"

namespace engine {

namespace {

constexpr uint64_t kPause = kWorkingRate;     ///< a longer one ends a subtitle
constexpr uint64_t kShortest = kWorkingRate;  ///< a subtitle stays for so long, unless the next one comes

struct Word {
  QString text;
  uint16_t speaker = 0;
  uint64_t start = 0;
  uint64_t end = 0;
  bool startsParagraph = false;
};

std::vector<Word> wordsOf(const Snapshot& edit, const TranscriptExport& settings) {
  const auto [from, to] = settings.range.value_or(std::pair<uint64_t, uint64_t>(0, UINT64_MAX));
  std::vector<Word> words;
  bool startsParagraph = false;
  edit.list.forEach(0, edit.list.size(), [&](const Unit& unit, uint32_t, uint64_t start) {
    const uint64_t end = start + unit.heardFrames();
    startsParagraph |= unit.is(kParagraphStart);
    if (unit.is(kPendingDelete) || unit.is(kSilence) || unit.is(kImported) || start < from || start >= to)
      return;
    const QString text =
        edit.material->text(unit.text).simplified();  // A line break would begin another part.
    if (text.isEmpty()) return;
    words.push_back({text, unit.speaker, start - from, std::min(end, to) - from, startsParagraph});
    startsParagraph = false;
  });
  return words;
}

QString timeOf(uint64_t frame) {
  const uint64_t milliseconds = millisecondsOf(frame);
  return QStringLiteral("%1:%2:%3,%4")
      .arg(milliseconds / 3'600'000, 2, 10, QLatin1Char('0'))
      .arg(milliseconds / 60'000 % 60, 2, 10, QLatin1Char('0'))
      .arg(milliseconds / 1000 % 60, 2, 10, QLatin1Char('0'))
      .arg(milliseconds % 1000, 3, 10, QLatin1Char('0'));
}

/// Behind which words a paragraph ends.
std::vector<size_t> paragraphEnds(const std::vector<Word>& words) {
  std::vector<size_t> ends;
  for (size_t end = 1; end <= words.size(); ++end)
    if (end == words.size() || words[end].speaker != words[end - 1].speaker || words[end].startsParagraph)
      ends.push_back(end);
  return ends;
}

/// Behind which words a subtitle ends: at a pause, at the end of a sentence, or where a long one is shared
/// evenly. So each has at least half of the most words, if as many are said at once: who reads has time for
/// it.
std::vector<size_t> subtitleEnds(const std::vector<Word>& words, size_t most) {
  const size_t fewest = std::max<size_t>(1, most / 2);
  const auto goesOn = [&](size_t next) {
    return next < words.size() && words[next].speaker == words[next - 1].speaker &&
           words[next].start - words[next - 1].end <= kPause;
  };
  std::vector<size_t> ends;
  for (size_t first = 0; first < words.size();) {
    size_t pause = first + 1;
    while (goesOn(pause)) ++pause;
    while (first < pause) {
      size_t end = first + fewest;
      while (end + fewest <= pause && !endsSentence(words[end - 1].text)) ++end;
      if (end + fewest > pause) end = pause;
      const size_t count = end - first, parts = (count + most - 1) / most;
      for (size_t part = 1; part <= parts; ++part) ends.push_back(first + count * part / parts);
      first = end;
    }
  }
  return ends;
}

/// Puts the words together, and writes each part: its number, its first word, the one behind it, its text.
template <class Write>
uint32_t inParts(const std::vector<Word>& words, const std::vector<size_t>& ends, Write write) {
  uint32_t parts = 0;
  for (size_t first = 0; const size_t end : ends) {
    QString text = words[first].text;
    for (size_t i = first + 1; i < end; ++i) text += u' ' + words[i].text;
    write(++parts, first, end, text);
    first = end;
  }
  return parts;
}

}  // namespace

ExportedTranscript exportTranscript(const Snapshot& edit, const QMap<QString, QString>& speakerNames,
                                    const TranscriptExport& settings) {
  const std::vector<Word> words = wordsOf(edit, settings);
  const auto idOf = [&](const Word& word) {
    return edit.material->speaker(word.speaker).value_or(QString());
  };
  ExportedTranscript result;

  if (settings.format == TranscriptExport::Format::Text) {
    result.parts =
        inParts(words, paragraphEnds(words), [&](uint32_t part, size_t first, size_t, const QString& text) {
          if (part > 1) result.text += u'\n';
          if (!speakerNames.isEmpty())
            result.text +=
                speakerNames.value(idOf(words[first]), QStringLiteral("Unknown")) + QStringLiteral(": ");
          result.text += text + u'\n';
        });
    return result;
  }

  const auto [from, to] = settings.range.value_or(std::pair<uint64_t, uint64_t>(0, UINT64_MAX));
  const uint64_t length = std::min(edit.frames(), to) - from;
  const std::vector<size_t> ends = subtitleEnds(words, std::max<size_t>(1, settings.mostWords));
  result.parts = inParts(words, ends, [&](uint32_t part, size_t first, size_t end, QString text) {
    const uint64_t start = words[first].start, next = end < words.size() ? words[end].start : length;
    const uint64_t until = std::max(words[end - 1].end, std::min(start + kShortest, next));
    const QString id = idOf(words[first]);
    const QString color =
        settings.speakerColors.value(id, settings.speakerColors.value(speakerNames.value(id)));
    if (!color.isEmpty()) text = QStringLiteral("<font color=\"%1\">%2</font>").arg(color, text);
    if (part > 1) result.text += u'\n';
    result.text += QStringLiteral("%1\n%2 --> %3\n").arg(part).arg(timeOf(start), timeOf(until));
    result.text += text + u'\n';
  });
  return result;
}

}  // namespace engine
