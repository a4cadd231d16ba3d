#pragma once

#include "core/wire/transcript.h"

/// Of what somebody says about `most` milliseconds, in whole phrases: those with as many different sequences
/// of sounds as there are. A voice that is learnt of them says new words more clearly than one that is learnt
/// of what comes first.
QList<SpokenWord> richSpeech(const QList<SpokenWord>& words, qint64 most);
