#pragma once

#include <QMap>

#include "backend/assistant/language/hints.h"
#include "backend/assistant/language/wish_names.h"

struct Learned {
  Classifier wishes[kViews];
  Classifier texts;
  QMap<quint64, quint8> examples;  ///< by their content: the wish
  QList<quint32> companions;       ///< the words that go with each wish, in order

  /// How likely each wish is for these words
  QList<float> wishesOf(const QStringList& signs) const;
};
const Learned& learned();

/// Whether a word is often said with a wish
bool goesWith(const QString& sign, int wish);
/// Whether a word is often said in requests, other than as a name
bool isCommon(const Word& word);
