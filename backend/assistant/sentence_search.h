#pragma once

#include <QList>
#include <QStringList>

// Which sentences a request means that tells of them by their content: "the part where the mic slipped".

/// What a description tells, without "the part where he says". All of it, where that is nothing.
QStringList tellingWords(const QString& text);

/// Whether two words are the same in another form: "slips" and "slipping".
bool isSameWord(const QString& one, const QString& other);

/// Of some sentences, those that have most of what a description tells.
struct SentencesAbout {
  QList<qsizetype> places;
  bool isClear = false;  ///< Nothing else can be meant.
};
/// `spoken` are all sentences, and `among` the places of those that come into question. A part may be more
/// sentences than the one that has the words: an advertisement is all of it.
SentencesAbout sentencesAbout(const QString& description, bool isPart, const QStringList& spoken,
                              const QList<qsizetype>& among);

/// The sentence that somebody quoted from memory; -1 for none: "thank you for having me" is "thanks for
/// having me".
qsizetype sentenceLike(const QString& quote, const QStringList& spoken);
