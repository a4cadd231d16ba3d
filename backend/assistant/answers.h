// What the user answers to a question, chosen or typed.
#pragma once

#include "backend/assistant/language/request.h"

/// A question as the user sees it.
struct AskedQuestion {
  QString prompt;
  QStringList options = {};
  bool takesText = false;

  /// "Which sentence shall go?" may be asked of several: its options tell which question it is.
  QString key() const { return (QStringList(prompt) + options).join(u'\n'); }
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
/// "Mute Ann", "Take Two": whatever it is, it begins with what shall be done.
bool beginsAsRequest(const QString& text);
/// "Is he the host?", "no, the other one", "replace gold with silver": nobody wants that for a name, or in
/// the recording.
bool isTalk(const QString& text);
/// The answer that a typed text gives: an option that it names, or what was to be said.
std::optional<Answer> answerIn(const QString& text, const AskedQuestion& question);
/// The same of a text that may ask for something else instead: nothing then. Whom it may be about is known.
std::optional<Answer> answerOrRequestIn(const QString& text, const AskedQuestion& question,
                                        const QStringList& speakers);
/// What a text comes to that was typed for what a request lacked
Understanding completed(const Question& question, const QString& text);
