#include "engine/export/transcript_export.h"

#include "core/values/sentence_end.h"

namespace engine {

namespace {

constexpr uint64_t kPause = kWorkingRate;  ///< a longer one ends a subtitle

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

/// Puts the words together, with a new part wherever isBreak(number of words so far, last, next) says so.
template <class IsBreak, class Write>
uint32_t inParts(const std::vector<Word>& words, IsBreak isBreak, Write write) {
  uint32_t parts = 0;
  for (size_t first = 0, next; first < words.size(); first = next) {
    QString text = words[first].text;
    for (next = first + 1; next < words.size(); ++next) {
      if (isBreak(next - first, words[next - 1], words[next])) break;
      text += u' ' + words[next].text;
    }
    write(++parts, words[first], words[next - 1], text);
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
    const auto isBreak = [](size_t, const Word& last, const Word& next) {
      return next.speaker != last.speaker || next.startsParagraph;
    };
    result.parts =
        inParts(words, isBreak, [&](uint32_t part, const Word& first, const Word&, const QString& text) {
          if (part > 1) result.text += u'\n';
          if (!speakerNames.isEmpty())
            result.text += speakerNames.value(idOf(first), QStringLiteral("Unknown")) + QStringLiteral(": ");
          result.text += text + u'\n';
        });
    return result;
  }

  const size_t most = std::max<size_t>(1, settings.mostWords);
  const auto isBreak = [&](size_t count, const Word& last, const Word& next) {
    return count >= most || next.speaker != last.speaker || next.start - last.end > kPause ||
           (endsSentence(last.text) && count >= most / 2);
  };
  result.parts =
      inParts(words, isBreak, [&](uint32_t part, const Word& first, const Word& last, QString text) {
        const QString id = idOf(first);
        const QString color =
            settings.speakerColors.value(id, settings.speakerColors.value(speakerNames.value(id)));
        if (!color.isEmpty()) text = QStringLiteral("<font color=\"%1\">%2</font>").arg(color, text);
        if (part > 1) result.text += u'\n';
        result.text += QStringLiteral("%1\n%2 --> %3\n").arg(part).arg(timeOf(first.start), timeOf(last.end));
        result.text += text + u'\n';
      });
  return result;
}

}  // namespace engine
