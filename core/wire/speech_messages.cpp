#include "core/wire/speech_messages.h"

namespace {

constexpr int kBytesPerMs = 32;

Json listOf(const QList<SpokenWord>& words) {
  Json list = Json::array();
  for (const SpokenWord& word : words) list.push_back(Json::array({word.text, word.start, word.end}));
  return list;
}

QByteArray soundFrom(const Json& json) {
  const auto sound = QByteArray::fromBase64Encoding(requiredString(json, "sound").toLatin1(),
                                                    QByteArray::AbortOnBase64DecodingErrors);
  if (!sound || sound.decoded.size() % 2 != 0) throw JsonError("this is no sound");
  return sound.decoded;
}

QList<SpokenWord> wordsFrom(const Json& list, const QByteArray& sound) {
  QList<SpokenWord> words;
  for (const Json& word : list) {
    if (!word.is_array() || word.size() < 3 || !word[0].is_string() || !word[1].is_number_integer() ||
        !word[2].is_number_integer())
      throw JsonError("a spoken word is incomplete");
    words.append({word[0].get<QString>(), word[1].get<qint64>(), word[2].get<qint64>()});
    const SpokenWord& read = words.last();
    // Times are rounded to whole milliseconds.
    if (read.start < 0 || read.end < read.start || read.end > sound.size() / kBytesPerMs + 1)
      throw JsonError("a spoken word lies outside the sound");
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
          {"takes", std::vector(takes.begin(), takes.end())}};
}

SpeechRequest SpeechRequest::fromJson(const Json& json) {
  SpeechRequest result{.before = requiredString(json, "before"),
                       .text = requiredString(json, "text"),
                       .after = requiredString(json, "after"),
                       .sound = soundFrom(json)};
  if ((result.before + result.text + result.after).toUtf8().size() > longestText)
    throw JsonError("the text is too long");
  const Json& neighbours = requiredArray(json, "neighbours");
  if (qsizetype(neighbours.size()) > mostNeighbours || result.sound.size() > longestSound * kBytesPerMs)
    throw JsonError("this is more than can be listened to");
  result.neighbours = wordsFrom(neighbours, result.sound);
  const Json& takes = requiredArray(json, "takes");
  if (takes.empty() || takes.size() > size_t(mostAtOnce)) throw JsonError("no such number of takes");
  for (const Json& take : takes) {
    if (!take.is_number_integer() || take < 0 || take >= mostTakes) throw JsonError("there is no such take");
    result.takes.append(take.get<int>());
  }
  return result;
}

Json SpeechAnswer::toJson() const {
  Json list = Json::array();
  for (const SpokenTake& take : takes)
    list.push_back({{"sound", take.sound.toBase64().toStdString()}, {"words", listOf(take.words)}});
  return {{"takes", list}};
}

SpeechAnswer SpeechAnswer::fromJson(const Json& json) {
  SpeechAnswer result;
  for (const Json& take : requiredArray(json, "takes")) {
    const QByteArray sound = soundFrom(take);
    result.takes.append({sound, wordsFrom(requiredArray(take, "words"), sound)});
  }
  return result;
}
