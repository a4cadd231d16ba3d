#include "backend/assistant/language/near_requests.h"

#include <QSet>
#include <cmath>

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/understanding.h"

namespace {

/// A request as it is offered, and the words that speak for it. {who}, {text} and {version} are filled in.
struct KnownRequest {
  const char* text;
  const char* hints;
};

constexpr KnownRequest kRequests[] = {
    {"Remove filler words", "remove fillers um uh you_know hesitating"},
    {"Remove swear words", "remove profanity dirty"},
    {"Smooth out speech mistakes", "remove repeats twice hesitating"},
    {"Trim the beginning and end", "edges start end pauses shorten lengthy"},
    {"Shorten long pauses", "shorten pauses lengthy"},
    {"Shorten the pause after \"{text}\"", "shorten pauses after lengthy text"},
    {"Delete the sentence about \"{text}\"", "remove unwanted bit sentence text"},
    {"Delete \"{text}\"", "remove unwanted word text"},
    {"Delete everything after \"{text}\"", "remove unwanted after text end"},
    {"Delete this", "this remove unwanted"},
    {"Delete the last sentence", "remove end unwanted"},
    {"Delete everything {who} says", "remove who unwanted"},
    {"Keep only {who}", "keeponly only who goodpart"},
    {"Remove the ad", "remove ad unwanted"},
    {"Move the sentence about \"{text}\" to the start", "move start before text goodpart"},
    {"Move the sentence about \"{text}\" to the end", "move end after text"},
    {"Turn {who} up", "raise who quietish gain tooquiet"},
    {"Turn {who} down", "lower who loud gain tooloud"},
    {"Even out the speakers", "even everyone same differing"},
    {"Make the whole recording louder", "raise everything master quietish tooquiet"},
    {"Make the whole recording quieter", "lower everything master tooloud"},
    {"Turn the player volume down", "lower player tooloud machine"},
    {"Set the loudness to -16 LUFS", "normalise lufsloud standard tooquiet"},
    {"Turn the music down", "lower music tooloud piano"},
    {"Remove the music", "remove music unwanted piano"},
    {"Reduce the background noise", "lower noise remove machine"},
    {"Reduce the breaths", "lower breaths remove gasping"},
    {"Turn on plosive repair", "fix plosives popping"},
    {"Even out the loudness of single words", "even word differing tooquiet"},
    {"Enhance the voices automatically", "enhance velmor everyone dull"},
    {"Turn on spatial audio", "spatial sided"},
    {"Add a pause of 1 second after \"{text}\"", "insert pauses after text breather"},
    {"Make this 10% faster", "this faster lengthy hurry"},
    {"Make this 10% slower", "this slower hasty"},
    {"Play at 1.5x speed", "play speed faster player hurry"},
    {"Play from \"{text}\"", "play goto hear again text where"},
    {"Play from the start", "play start hear"},
    {"Rename {who}", "rename who wrongname"},
    {"Replace \"{text}\"", "replace fix misheard text"},
    {"Undo", "undo earlier"},
    {"Redo", "redo again"},
    {"Apply the edits", "accept edits pleased"},
    {"Discard the edits", "reject edits displeased"},
    {"Open the original version", "goto original version"},
    {"Copy this version", "duplicate version safe"},
    {"Rename this version", "rename version wrongname unwanted"},
    {"What versions do I have?", "listversions version"},
    {"Export as MP3", "export mp3 finished"},
    {"How long is the recording?", "howlong everything"},
    {"How loud is the recording?", "howloud everything"},
    {"Find \"{text}\"", "find where mention text"},
};

/// What is quoted, else what only the recording can explain
QString textIn(const Reader& reader, const QStringList& names) {
  QStringList texts;
  const QStringList known = plainText(names.join(u' ')).split(u' ');
  for (int at = 0; at < reader.size(); ++at) {
    const Word& word = reader.words()[at];
    if (word.kind == Word::Kind::Quoted) return word.text;
    if (word.kind == Word::Kind::Plain && word.key[0].isLetter() && !isSmall(word.key) &&
        meaningsOf(word.key).isEmpty() && !known.contains(withoutPossessive(word.key)))
      texts << withoutPossessive(word.text);
  }
  return texts.size() > 3 ? QString() : texts.join(u' ');
}

struct Near {
  double score;
  QString request;
};

std::vector<Near> nearestTo(const Reader& reader, const KnownRecording& recording, bool isHow) {
  static const QHash<QString, int> uses = [] {
    QHash<QString, int> uses;
    for (const KnownRequest& known : kRequests)
      for (const QString& hint : QString::fromLatin1(known.hints).split(u' ')) ++uses[hint];
    return uses;
  }();
  QStringList speakers;
  for (const QString& name : recording.speakers)
    if (reader.names(name, 0, reader.size())) speakers << name;
  if (isHow && speakers.isEmpty())
    speakers = recording.speakers.first(std::min<qsizetype>(1, recording.speakers.size()));
  const QString text = textIn(reader, recording.speakers);
  std::vector<Near> near;
  for (const KnownRequest& known : kRequests) {
    double score = 0;
    for (const QString& hint : QString::fromLatin1(known.hints).split(u' ')) {
      const double weight = 1 / std::sqrt(double(uses[hint]));
      bool isThere = hint == u"who" ? !speakers.isEmpty() : hint == u"text" && !text.isEmpty();
      for (int at = 0; !isThere && at < reader.size(); ++at)
        isThere = reader.means(at, hint.toLatin1().constData());
      score += isThere ? weight : 0;
    }
    QString request = QString::fromLatin1(known.text);
    const bool isIdle = (request.contains(u" this") && request != u"Rename this version" &&
                         request != u"Copy this version" && !recording.hasSelection) ||
                        (request.endsWith(u"the edits") && recording.waitingEdits == 0) ||
                        (request == u"Undo" && !recording.last.hasChanged);
    if (isIdle) continue;
    if ((request.contains(u"{who}") && speakers.isEmpty()) || (request.contains(u"{text}") && text.isEmpty()))
      continue;
    request.replace(QStringLiteral("{who}"), speakers.value(0)).replace(QStringLiteral("{text}"), text);
    if (score > 0.3) near.push_back({score, request});
  }
  for (size_t i = 0; i < near.size(); ++i) near[i].score -= 1e-6 * double(i);  // Of equal ones the first
  std::ranges::sort(near, std::greater<>(), &Near::score);
  return near;
}

}  // namespace

Understanding nearRequests(const Reader& reader, const KnownRecording& recording) {
  constexpr qsizetype kMost = 4;
  const bool isHow = reader.means(0, "howto");
  Question question = {isHow ? QStringLiteral("You can ask me for it, like this. Shall I do it now?")
                             : QStringLiteral("I'm not sure what you want. Did you mean one of these?")};
  for (const Near& one : nearestTo(reader, recording, isHow))
    if (question.options.size() < kMost) question.options << Question::Option{one.request, one.request};
  if (question.options.isEmpty()) return Refusal{};
  question.options << Question::Option{QStringLiteral("None of these"), {}};
  return question;
}

QStringList actionCatalog() {
  QStringList catalog;
  for (const KnownRequest& known : kRequests)
    if (const QString text = QString::fromLatin1(known.text);
        !text.contains(u'{') && !text.contains(u" this"))
      catalog << text;
  return catalog;
}
