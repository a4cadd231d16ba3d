// What the user answers to a question, chosen or typed.
#pragma once

#include <QStringList>
#include <optional>

/// A question as the user sees it.
struct AskedQuestion {
  QString prompt;
  QStringList options = {};
  bool takesText = false;
};

struct Answer {
  int option = -1;  ///< -1: it was typed
  QString text;     ///< what was chosen, or typed
};

/// Chosen where any number of the places may be meant
inline const QString kAllOfThem = QStringLiteral("All of them");
/// Chosen where none of the places is
inline const QString kNoneOfThem = QStringLiteral("Something else");

/// "All", "both of them"
bool meansAll(const QString& text);
/// "Never mind": behind a question, nothing shall be done.
bool declines(const QString& text);
/// "Night Cut": it is a name, whatever else its words mean.
bool isWrittenAsTitle(const QString& text);
/// "Mute Ann", "Take Two": whatever it is, it begins with what shall be done.
bool beginsAsRequest(const QString& text);
/// "Is he the host?", "no, the other one", "replace gold with silver": nobody wants that for a name, or in
/// the recording.
bool isTalk(const QString& text);
/// Short, written as a title, or quoted: it is what was to be said.
bool isClearlyText(const QString& text);
/// What stands in quotation marks is meant word for word, and without them.
QString withoutQuotes(const QString& text);
/// The option that a typed text chooses, whatever else the same words might ask for: "the first one", "yes".
std::optional<Answer> choiceIn(const QString& text, const AskedQuestion& question);
/// The answer that a typed text gives: an option that it names, or what was to be said.
std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question);
