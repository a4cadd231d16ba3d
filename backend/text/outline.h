#pragma once

#include <functional>

#include "core/wire/transcript.h"

/// What a recording is about, told by its key words.
struct Outline {
  QList<SpokenTopic> topics;  ///< None, or at least two; the first begins at the first word.
  QString title;              ///< Empty, like the summary, for few words or when none stands out.
  QString summary;
};

/// Cuts written words where the vocabulary changes, and names the parts by the words that are much more
/// frequent in them than `frequency` says they are in English.
Outline outlineOf(const QList<SpokenWord>& words, const std::function<double(const QString&)>& frequency);
