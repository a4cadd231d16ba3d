#pragma once

#include "backend/assistant/language/conversation/follow_up.h"
#include "backend/assistant/language/words/small_words.h"

// What somebody says to edits that wait for a decision, and to questions.

/// What people do with edits that they don't want.
inline constexpr SmallWords kBinning = "drop scrap bin ditch chuck throw toss dump trash discard reject";

/// "Yes, do it", "no thanks", and nothing else
std::optional<bool> decisionIn(const QString& request);
/// "Never mind, it was a silly idea", "fine, do it, Bob won't mind", "approved, now let me hear the end":
/// said of edits that wait, where all of it decides about them, tells why, or asks for something else, too.
std::optional<Understanding> understandVerdict(const FollowUp& said);
/// "Oh no, he needs that scale! Leave it.", "then the tip makes no sense, forget it"
bool refusesEdits(const FollowUp& said);
/// "No, sorry, don't, it's better without": said right behind a request, it takes all of that back.
bool refusesAtOnce(const FollowUp& said);
/// "If it's only that one word, be my guest": it may agree to them.
bool mayAgree(const FollowUp& said);
/// "My boss likes them, put them in", "yes, and then export it", where edits wait for a decision
std::optional<Understanding> understandDecision(const QString& request, const LastTurn& last,
                                                const KnownRecording& recording);
/// "Discard the edits", "reject them": it is about edits that wait, also where something else was asked.
bool discardsEdits(const QString& request);
/// "That's fine like this", "looks right to me": said of edits that wait, it agrees to them.
bool approvesEdits(const QString& request);
/// "Yeah, right", "oh sure": it may say yes, or no.
bool mayBeIronic(const Words& words);
/// "Not so fast, I haven't listened to it": not the playback is too fast.
bool wantsTime(const Words& words);
/// "Whatever you think", "I don't know": it answers no question.
bool isUndecided(const QString& text);
