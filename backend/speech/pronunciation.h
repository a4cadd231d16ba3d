#pragma once

#include <QByteArray>
#include <QString>

/// How a written word is said: "thirty" is "TH ER D IY".
struct SaidWord {
  QByteArray text;
  QByteArray sounds;  ///< In the letters of pocketsphinx' dictionary.
};

/// Of any word: a number, a rare name, an abbreviation. Empty for mere signs. From many threads.
SaidWord saidFor(const QString& written);
