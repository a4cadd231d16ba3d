#pragma once

#include <QString>
#include <set>
#include <string_view>

/// A transcript's text names who speaks before what they say: "[", the id of their voice, and "]". This is
/// the length of the id with which the text behind a "[" begins; 0 when that is no marker. Ids have no
/// blanks, and nothing that JSON would have to escape.
template <class Letter>
constexpr size_t speakerIdLength(std::basic_string_view<Letter> text) {
  constexpr size_t kLongest = 100;
  const size_t end = text.substr(0, kLongest + 1).find(Letter(']'));
  if (end == text.npos) return 0;
  for (const Letter letter : text.substr(0, end)) {
    const auto code = std::make_unsigned_t<Letter>(letter);
    if (code <= ' ' || code == 0x7F || code == '"' || code == '\\' || code == '[') return 0;
  }
  return end;
}
inline qsizetype speakerIdLength(QStringView text) {
  return qsizetype(speakerIdLength(std::u16string_view(text.utf16(), size_t(text.size()))));
}

/// A voice has one id in all recordings. This is that of the voice in one of them, so that it can be somebody
/// else's there.
inline QString speakerIn(const QString& recordingId, const QString& voice) {
  return voice + QLatin1Char(' ') + recordingId;
}
inline QString voiceOf(const QString& speaker) { return speaker.section(QLatin1Char(' '), 0, 0); }

/// The ids of all voices that a transcript's text names.
inline std::set<std::string_view> speakerIdsIn(std::string_view text) {
  std::set<std::string_view> ids;
  for (size_t open = text.find('['); open != text.npos; open = text.find('[', open + 1)) {
    const std::string_view rest = text.substr(open + 1);
    if (const size_t length = speakerIdLength(rest)) ids.insert(rest.substr(0, length));
  }
  return ids;
}
