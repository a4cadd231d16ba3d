#pragma once

#include "backend/assistant/language/grammar/grammar.h"

// What a remark is about, so that "it" means that behind it.

/// Whether such a thing can be edited by itself: the noise, but not the whole recording, nor those who speak.
bool isThing(int meaning);

/// "They want -16 LUFS, | so do that": nothing is done about it yet.
bool asksForLoudness(const Subject& before);

/// "“Use the code” is no longer valid", but not "“Use the code” is fine"
std::optional<Target> judgedTextIn(const Grammar& grammar, int begin, int end);
/// "The code has expired, cut that", "he said damn, cut it"
Target toldIn(const Grammar& grammar, int begin, int end);
/// What "it" and "that" mean behind a remark that names no part of the recording.
Subject subjectOfRemark(const Grammar& grammar, int begin, int end);
