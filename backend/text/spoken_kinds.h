#pragma once

#include <QStringList>

/// Words that are no part of what somebody wants to say, and words that offend.
inline const QStringList kHesitations = {"um", "uh", "ah", "er", "erm", "hmm"};
inline const QStringList kFillers = kHesitations + QStringList{"you know", "I mean"};
inline const QStringList kSwearWords = {"damn",    "shit",     "fuck",   "fucking", "bitch",    "bastard",
                                        "asshole", "arsehole", "bloody", "crap",    "bullshit", "goddamn"};
