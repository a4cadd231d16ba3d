#pragma once

#include "backend/speech/speech_sound.h"

/// Whether a voice without a word, from `start` to `end` in milliseconds of the sound, hesitates: "uh". It
/// stays on one pitch and sounds alike throughout, as words that were missed don't. In doubt it is none: who
/// removes hesitations must not lose a word.
bool isHesitation(SpeechView sound, qint64 start, qint64 end);

/// Whether a voice sounds alike throughout. Where it is known that this is speech and no music, less proves
/// it.
bool staysOnOneSound(SpeechView sound, qint64 start, qint64 end);

/// By how many dB it is quieter for a moment where a voice begins, or ends, than within it.
double breakBefore(SpeechView sound, qint64 start, qint64 end);
double breakBehind(SpeechView sound, qint64 start, qint64 end);

/// Whether a word that was heard there is none: it goes on and on, or lies in digital silence.
bool isNobody(SpeechView sound, qint64 start, qint64 end);
