// What single edits are about, as people speak of them afterwards: "the ums", "Bob".
#pragma once

#include "backend/assistant/language/request.h"

/// Whether something of this version may be other than before.
bool changesRecording(const Step& step);
/// What an edit changes, as a meaning of the lexicon; -1 where that has none for it.
int thingOf(const Step& step);
/// The words that an edit looks for everywhere: all filler words, "damn"
QStringList soughtBy(const Step& step);
/// The same edit, for these words
Step seeking(Step step, const QStringList& words);
/// All that somebody says, sentence by sentence, so that these parts can stay
Step deletingWithout(const Step& deletion, const QList<Target>& spared);
/// Whom an edit is about; empty for nobody.
QString speakerOf(const Step& step);
/// "Ann" and "Ann Lee"
bool isSameSpeaker(const QString& one, const QString& other);
