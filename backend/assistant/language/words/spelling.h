#pragma once

#include <QSet>
#include <QStringList>

#include "backend/assistant/language/words/words.h"

/// The words of a request as they were meant: where the keyboard slipped, their keys are put right ("remvoe",
/// "teh", "theums", "to loud"), but never their texts, which may be new names. A word stays as it is when
/// requests, one of these names or everyday English have it, and when it could as well be something else.
Words meantWords(const QString& request, const QStringList& names = {});
/// A text as it is said, where some of its words are misspelled and exactly one of the words that are said is
/// like each of them. Otherwise empty.
QString asSaid(const QString& text, const QSet<QString>& said);
/// "Checkout" as "check out": the likeliest two words that one is made of. Empty where there are none.
QString inTwoWords(const QString& word);
/// Whether the text has a word that English doesn't have.
bool mayBeMisspelled(const QString& text);
/// Whether English says "very loud", and not only now and then, as with "very rock"
bool isAdjective(const QString& word);
/// Whether English says "very deaf", "a robot" or "the interviewer", as nobody speaks of Tom.
bool isDescribing(const QString& word);
