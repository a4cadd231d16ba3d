#pragma once

#include <QStringList>

/// Words that are no part of what somebody wants to say, and words that offend.
inline const QStringList kFillers = {"um", "uh", "ah", "er", "erm", "hmm", "you know", "I mean"};
inline const QStringList kSwearWords = {"damn",  "shit",    "fuck",    "fucking",
                                        "bitch", "bastard", "asshole", "crap"};
