#include "backend/assistant/language/near_requests.h"

#include <QSet>
#include <cmath>

#include "backend/assistant/language/meanings.h"
#include "backend/assistant/language/understanding.h"

namespace {

/// A request as it is offered, and what speaks for it: words of the request, and how things are. {who},
/// {text} and {version} are filled in. Without them it isn't offered, nor without what stands in capitals.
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
    {"Delete this", "SELECTED this remove unwanted"},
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
    {"Make this 10% faster", "SELECTED this faster lengthy hurry"},
    {"Make this 10% slower", "SELECTED this slower hasty"},
    {"Make {who} 10% faster", "who faster slow lengthy"},
    {"Make {who} 10% slower", "who slower hasty"},
    {"Play at 1.5x speed", "play speed faster player hurry"},
    {"Play from \"{text}\"", "play goto hear again text where"},
    {"Play from the start", "play start hear"},
    {"Pause", "stopplaying disturbed"},
    {"Rename {who}", "rename who wrongname unnamed"},
    {"This is {who}", "SELECTED who wrongname misheard"},
    {"Replace \"{text}\"", "replace fix misheard text"},
    {"Undo", "CHANGED undo earlier"},
    {"Redo", "redo again"},
    {"Apply the edits", "WAITING accept edits pleased"},
    {"Discard the edits", "WAITING reject edits displeased"},
    {"Open the original version", "goto original version"},
    {"Open {version}", "goto version named"},
    {"Delete {version}", "remove unwanted named"},
    {"Rename {version}", "rename wrongname named"},
    {"Copy this version", "duplicate version safe"},
    {"Rename this version", "rename version wrongname unwanted"},
    {"What versions do I have?", "listversions howmany version"},
    {"Export as MP3", "export mp3 finished"},
    {"Give feedback", "feedback opinion"},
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

/// Known requests, filled in, the nearest first
QStringList nearestTo(const Reader& reader, const KnownRecording& recording, bool isHow) {
  static const QHash<QString, int> uses = [] {
    QHash<QString, int> uses;
    for (const KnownRequest& known : kRequests)
      for (const QString& hint : QString::fromLatin1(known.hints).split(u' ')) ++uses[hint];
    return uses;
  }();
  QString speaker = reader.speakersIn(0, reader.size()).value(0);
  if (isHow && speaker.isEmpty()) speaker = recording.speakers.value(0);
  const QString text = textIn(reader, recording.speakers),
                version = reader.versionsIn(0, reader.size()).value(0);
  const QHash<QString, bool> states = {{"who", !speaker.isEmpty()},
                                       {"text", !text.isEmpty()},
                                       {"named", !version.isEmpty()},
                                       {"unnamed", speaker.startsWith(u"Speaker ")},
                                       {"SELECTED", recording.hasSelection},
                                       {"CHANGED", recording.last.hasChanged},
                                       {"WAITING", recording.waitingEdits > 0}};
  std::vector<std::pair<double, QString>> near;
  for (const KnownRequest& known : kRequests) {
    constexpr double kLeast = 0.3;
    double score = 0;
    bool canBe = true;
    for (const QString& hint : QString::fromLatin1(known.hints).split(u' ')) {
      const bool isThere = states.value(hint) || reader.means(hint);
      score += isThere ? 1 / std::sqrt(double(uses[hint])) : 0;
      canBe &= isThere || hint != hint.toUpper();
    }
    QString request = QString::fromLatin1(known.text);
    for (const auto& [slot, value] :
         {std::pair("{who}", speaker), std::pair("{text}", text), std::pair("{version}", version)}) {
      canBe &= !value.isEmpty() || !request.contains(QLatin1StringView(slot));
      request.replace(QLatin1StringView(slot), value);
    }
    // Of equal ones the first
    if (canBe && score > kLeast) near.emplace_back(1e-6 * double(near.size()) - score, request);
  }
  std::ranges::sort(near);
  QStringList requests;
  for (const auto& [score, request] : near) requests << request;
  return requests;
}

}  // namespace

Understanding nearRequests(const Reader& reader, const KnownRecording& recording) {
  constexpr qsizetype kMost = 5;
  const bool isHow = reader.means(0, "howto");
  Question question = {isHow ? QStringLiteral("You can ask me for it, like this. Shall I do it now?")
                             : QStringLiteral("I'm not sure what you want. Did you mean one of these?")};
  for (const QString& request : nearestTo(reader, recording, isHow).mid(0, kMost))
    question.options << Question::Option{request, request};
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
