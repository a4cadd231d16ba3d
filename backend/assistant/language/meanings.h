#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

/// What phrases mean: for each in lower case the words that stand for it in patterns. Words that tell nothing
/// mean `kCourtesy`.
const QHash<QString, QStringList>& meanings();
/// Also of what only ends in another way: "removing", "ums"
QStringList meaningsOf(const QString& phrase);
inline const QString kCourtesy = QStringLiteral("-");
/// The longest phrase, in words
inline constexpr int kLongestPhrase = 6;

/// "The". Phrases are the same with and without it.
bool isArticle(const QString& word);
/// Words that limit or deny what is asked for
bool isLimiting(const QString& word);
/// Those, and others that are never part of a text without quotation marks
bool endsText(const QString& word);
/// Words that stand beside everything, and tell nothing alone
bool isSmall(const QString& word);
