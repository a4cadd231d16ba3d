#pragma once

#include <QList>
#include <QRegularExpression>
#include <QStringList>

// What a request may call a passage, and its words

/// The words of a text as people compare them: without case and punctuation.
QStringList spokenWords(const QString& text);

/// A text with its words as they are said, where one or the other is misspelled. Empty where that isn't
/// clear.
QString asSaid(const QString& text, const QStringList& spoken);

/// Said beside everything, or in each description
bool isIdle(const QString& word);
/// Whether a passage is called so by what it is, whatever is said there: "phone number", "intro"
bool isKindOfPassage(const QString& name);
/// How that sounds. Empty where it isn't told by its sound
QRegularExpression soundOfKind(const QString& name);
