#pragma once

#include <QList>
#include <QStringList>

// Which sentences a request means that tells of them by their content: "the part where the mic slipped".

/// A text with its words as they are said, where one or the other is misspelled. Empty where that isn't
/// clear.
QString asSaid(const QString& text, const QStringList& spoken);

/// Whether a passage is called so by what it is, whatever is said there: "phone number", "intro"
bool isKindOfPassage(const QString& name);

/// Of some sentences, those that have most of what a description tells.
struct SentencesAbout {
  QList<qsizetype> places;
  bool isClear = false;  ///< Nothing else can be meant.
  bool isNamed = true;   ///< Each word is one that is said, and none only spelled nearly so.
};
/// `spoken` are all sentences, and `among` the places of those that come into question. A part may be more
/// sentences than the one that has the words: an advertisement is all of it, and may end where its speaker
/// does.
SentencesAbout sentencesAbout(const QString& description, bool isPart, const QStringList& spoken,
                              const QList<qsizetype>& among, const QStringList& speakers = {});
