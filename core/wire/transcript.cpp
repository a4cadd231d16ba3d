#include "core/wire/transcript.h"

#include "core/values/json_or_empty.h"

QString Transcript::plainText() const {
  QString result;
  int speaker = -1;
  for (const SpokenWord& word : words) {
    if (word.speaker != speaker) {
      if (!result.isEmpty()) result += '\n';
      result += '[' + speakers[word.speaker] + "]:";
      speaker = word.speaker;
    }
    result += ' ' + word.text;
  }
  return result;
}

QByteArray Transcript::toFile() const {
  Json json = {{"version", 1}, {"language", language}, {"duration", duration}};
  json["speakers"] = Json::array();
  for (const QString& speaker : speakers) json["speakers"].push_back(speaker);
  json["words"] = Json::array();
  for (const SpokenWord& word : words)
    json["words"].push_back(Json::array({word.text, word.start, word.end, word.speaker, word.confidence}));
  if (!topics.isEmpty()) json["topics"] = Json::array();
  for (const SpokenTopic& topic : topics)
    json["topics"].push_back(Json::array({topic.firstWord, topic.title}));
  return toJsonText(json);
}

Transcript Transcript::fromFile(const QByteArray& content) {
  const Json json = parseJson(content);
  if (requiredInt(json, "version") != 1) throw JsonError("a transcript of an unknown version");
  Transcript result{requiredString(json, "language"), requiredInt(json, "duration"), {}, {}};
  for (const Json& speaker : requiredArray(json, "speakers")) {
    if (!speaker.is_string()) throw JsonError("a transcript's speaker is no text");
    result.speakers.append(speaker.get<QString>());
  }
  const Json& words = requiredArray(json, "words");
  result.words.reserve(qsizetype(words.size()));
  for (const Json& word : words) {
    if (!word.is_array() || word.size() < 5 || !word[0].is_string() || !word[1].is_number() ||
        !word[2].is_number() || !word[3].is_number_integer() || !word[4].is_number())
      throw JsonError("a transcript's word is incomplete");
    const SpokenWord read{word[0].get<QString>(), word[1].get<qint64>(), word[2].get<qint64>(),
                          word[3].get<int>(), word[4].get<double>()};
    if (read.speaker < 0 || read.speaker >= result.speakers.size() || read.start < 0 || read.end < read.start)
      throw JsonError("a transcript's word has no speaker or ends before it begins");
    result.words.append(read);
  }
  for (const Json& topic : listIn(json, "topics")) {
    if (!topic.is_array() || topic.size() < 2 || !topic[0].is_number_integer() || !topic[1].is_string())
      throw JsonError("a transcript's topic is incomplete");
    const SpokenTopic read{topic[0].get<qsizetype>(), topic[1].get<QString>()};
    const qsizetype earliest = result.topics.isEmpty() ? 0 : result.topics.last().firstWord + 1;
    if (read.firstWord < earliest || read.firstWord >= result.words.size())
      throw JsonError("a transcript's topic is out of place");
    result.topics.append(read);
  }
  return result;
}
