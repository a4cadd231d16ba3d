#include "core/wire/speech_messages.h"

namespace {

constexpr int kBytesPerMs = 32, kFullBytesPerMs = 96;  // Of what the back end is to hear.

Json listOf(const QList<SpokenWord>& words) {
  Json list = Json::array();
  for (const SpokenWord& word : words) list.push_back(Json::array({word.text, word.start, word.end}));
  return list;
}

QByteArray soundFrom(const QString& text) {
  const auto sound = QByteArray::fromBase64Encoding(text.toLatin1(), QByteArray::AbortOnBase64DecodingErrors);
  if (!sound || sound.decoded.size() % 2 != 0) throw JsonError("this is no sound");
  return sound.decoded;
}

QList<SpokenWord> wordsFrom(const Json& list, const QByteArray& sound, qint64 bytesPerMs = kBytesPerMs) {
  QList<SpokenWord> words;
  for (const Json& word : list) {
    if (!word.is_array() || word.size() < 3 || !word[0].is_string() || !word[1].is_number_integer() ||
        !word[2].is_number_integer())
      throw JsonError("a spoken word is incomplete");
    words.append({word[0].get<QString>(), word[1].get<qint64>(), word[2].get<qint64>()});
    const SpokenWord& read = words.last();
    const qint64 earliest = words.size() > 1 ? words[words.size() - 2].end : 0;
    // Times are rounded to whole milliseconds.
    if (read.start < earliest || read.end < read.start || read.end > sound.size() / bytesPerMs + 1)
      throw JsonError("a spoken word lies outside the sound, or before its predecessor's end");
  }
  return words;
}

}  // namespace

Json SpeechRequest::toJson() const {
  return {{"before", before},
          {"text", text},
          {"after", after},
          {"sound", sound.toBase64().toStdString()},
          {"neighbours", listOf(neighbours)},
          {"takes", std::vector(takes.begin(), takes.end())},
          {"recording", recording},
          {"speaker", speaker},
          {"place", place},
          {"replaced_start", replaced.first},
          {"replaced_end", replaced.second},
          {"old", old.toBase64().toStdString()},
          {"old_start", oldWords.first},
          {"old_end", oldWords.second}};
}

SpeechRequest SpeechRequest::fromJson(const Json& json) {
  SpeechRequest result{.before = requiredString(json, "before"),
                       .text = requiredString(json, "text"),
                       .after = requiredString(json, "after"),
                       .sound = soundFrom(requiredString(json, "sound"))};
  if ((result.before + result.text + result.after).toUtf8().size() > longestText)
    throw JsonError("the text is too long");
  const Json& neighbours = requiredArray(json, "neighbours");
  if (qsizetype(neighbours.size()) > mostNeighbours || result.sound.size() > longestSound * kBytesPerMs)
    throw JsonError("this is more than can be listened to");
  result.neighbours = wordsFrom(neighbours, result.sound);
  qsizetype letters = 0;
  for (const SpokenWord& word : result.neighbours) letters += word.text.toUtf8().size();
  if (letters > longestText) throw JsonError("the neighbours' text is too long");
  const Json& takes = requiredArray(json, "takes");
  if (takes.size() > size_t(mostAtOnce)) throw JsonError("no such number of takes");
  for (const Json& take : takes) {
    if (!take.is_number_integer() || take < 0 || take >= mostTakes) throw JsonError("there is no such take");
    result.takes.append(take.get<int>());
  }
  result.recording = optionalString(json, "recording").value_or(QString());
  result.speaker = optionalString(json, "speaker").value_or(QString());
  result.place =
      std::clamp<qint64>(optionalInt(json, "place").value_or(0), 0, result.sound.size() / kBytesPerMs);
  result.replaced = {optionalInt(json, "replaced_start").value_or(0),
                     optionalInt(json, "replaced_end").value_or(0)};
  result.old = soundFrom(optionalString(json, "old").value_or(QString()));
  result.oldWords = {optionalInt(json, "old_start").value_or(0), optionalInt(json, "old_end").value_or(0)};
  const auto [start, end] = result.oldWords;
  if (result.old.size() > longestOld * kFullBytesPerMs || start < 0 || end < start ||
      end > result.old.size() / kFullBytesPerMs)
    throw JsonError("the old words lie outside their sound");
  return result;
}

Json SpeechAnswer::toJson() const {
  Json list = Json::array();
  for (const SpokenTake& take : takes)
    list.push_back({{"sound", take.sound.toBase64().toStdString()},
                    {"words", listOf(take.words)},
                    {"samples_per_ms", take.samplesPerMs}});
  return {{"takes", list}};
}

SpeechAnswer SpeechAnswer::fromJson(const Json& json) {
  SpeechAnswer result;
  for (const Json& take : requiredArray(json, "takes")) {
    const QByteArray sound = soundFrom(requiredString(take, "sound"));
    const qint64 samplesPerMs = optionalInt(take, "samples_per_ms").value_or(16);
    if (samplesPerMs != 16 && samplesPerMs != 48) throw JsonError("this is no sound");
    result.takes.append(
        {sound, wordsFrom(requiredArray(take, "words"), sound, 2 * samplesPerMs), int(samplesPerMs)});
  }
  return result;
}
