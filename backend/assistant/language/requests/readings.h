#pragma once

#include <QRegularExpression>
#include <cmath>

#include "backend/assistant/language/requests/known_requests.h"
#include "backend/speech/spoken_kinds.h"

/// What the families of requests have in common: how a match becomes a reading.
namespace readings {

inline constexpr double kUsualStep = 3;       // dB
inline constexpr double kLoudestTarget = -5;  ///< LUFS. "Master at minus two" is a level.

using Read = std::function<Reading(const Match&)>;
using Place = Step::Place;

inline constexpr qint64 kBeginning = 15'000;  ///< ms: "the noise at the beginning"

inline QString number(double value) { return QString::number(value, 'g', 6); }

inline Json whole(double value) { return qint64(std::llround(value)); }

/// One step that is complete
inline Reading does(Step step, Subject subject = {}) {
  return {.steps = {std::move(step)}, .subject = std::move(subject)};
}

inline Read calls(const char* tool, const Json& arguments = Json::object()) {
  return [=](const Match&) { return does({.tool = tool, .arguments = arguments}); };
}

/// Nobody here can do it.
inline Read refuses(const char* reason) {
  return [=](const Match&) { return Reading{.refusal = QString::fromLatin1(reason)}; };
}

/// Something is still to be said. `completion` has "%1" for it.
inline Reading asks(const char* prompt, const QString& completion,
                    const QList<Question::Option>& options = {}) {
  return {.question = Question{QString::fromLatin1(prompt), options, completion}};
}

inline Reading shallI(const char* prompt, const char* request) {
  return {.question = whether(QString::fromLatin1(prompt), QString::fromLatin1(request))};
}

inline bool isWithin(double value, double lowest, double highest) {
  return value >= lowest && value <= highest;
}

inline constexpr const char* kPlaces[] = {
    "Place", "in:Target|Target", "in:Target|selection", "in:Target",         "in:Part",
    "Part",  "Target",           "after:Target",        "containing:Target", "from:Target"};

/// Where it is to be done; everywhere, if the request names no place
inline Place placeOf(const Match& match, const char* argument = "target") {
  for (const char* name : kPlaces)
    if (const auto target = match.target(name)) return {argument, *target};
  return {argument, {.kind = Target::Kind::Everything}};
}

inline bool hasPlace(const Match& match) {
  return std::ranges::any_of(kPlaces, [&](const char* name) { return match.has(name); });
}

/// Which filler words a request names. All of them, if it tells only their kind.
inline QStringList fillersIn(const Match& match) {
  QStringList words;
  for (const auto& [name, slot] : match.slots)
    if (!name.startsWith("except:")) words += slot.words;
  for (const auto& [name, slot] : match.slots)
    if (name.startsWith("except:"))
      for (const QString& word : slot.words) words.removeAll(word);
  words.removeDuplicates();
  return words.isEmpty() ? kFillers : words;
}

/// The format that a request names, with a remark where it follows from something else
inline QString setFormat(const Match& match, Json& arguments) {
  const QString format = match.text("Format");
  const bool isLossless = format == u"lossless" || (format.isEmpty() && match.has("quality"));
  if (isLossless || format == u"wav") arguments["audio_format"] = "wav";
  if (format == u"mp3") arguments["audio_format"] = "mp3";
  return isLossless ? QStringLiteral("I took WAV, which loses nothing.") : QString();
}

/// Whose words a part is: "Bob's part", "Bob's answers". Empty where it is more limited than that.
inline QString speakerOfPart(const Target& part) {
  return part.isTurn && part.occurrence == 0 && part.text.isEmpty() ? part.speaker : QString();
}

/// Words that are too quiet or too loud get their speaker's usual level. More isn't possible there.
inline Reading levelPart(Target part) {
  if (part.kind == Target::Kind::Time && part.startMs == 0 && part.endMs == 0) part.endMs = kBeginning;
  return does({.tool = "correct_loudness",
               .places = {{"target", part}},
               .remark = QStringLiteral("I brought it to the level that is usual for who speaks there.")},
              {.meaning = meaning("loudness"), .place = part});
}

/// All from the place on next to which some words are, or up to there: "every “you know” before “winter”"
inline Target beyond(const Target& text) {
  const Target& place = text.near.front();
  const bool isAfter = text.beside > 0;
  const qint64 end = isAfter ? Target::kToTheEnd : 0;
  const Target edge = {.kind = Target::Kind::Time, .startMs = end, .endMs = end};
  return {.kind = Target::Kind::Between,
          .ends = isAfter ? QList<Target>{place, edge} : QList<Target>{edge, place},
          .leavesEnds = true};
}

inline Target longestPause() {
  return {.kind = Target::Kind::Text,
          .near = {{.kind = Target::Kind::Text, .isBeforeLongestPause = true}},
          .beside = 1};
}

/// "10 % more exciter", "by 10 %": that much more or less than now, and not how much there shall be. `way` is
/// where it says which of them.
inline bool isDifference(const Match& match, const Slot& amount, const Slot* way) {
  return (way && way->begin == amount.end) || isAny((*match.words)[amount.begin], {"by", "another", "extra"});
}

inline Subject about(const Target& target) { return {.target = target}; }
inline Subject about(const char* meaning) { return {.meaning = Lexicon::instance().meaning(meaning)}; }

}  // namespace readings
