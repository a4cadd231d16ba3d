#pragma once

#include "backend/assistant/language/request.h"

/// Something that a conversation has changed, so that it can be put back.
struct Change {
  int edits = 0;              ///< steps of the history
  QList<Step> before = {};    ///< What sets levels, names and switches as they were: no history holds them.
  bool isForGood = false;     ///< Nobody knows how it was.
  bool isOfSameTurn = false;  ///< One request did it together with the change before.
};

/// What the turn before was about: all that a request may go on from.
struct LastTurn {
  QString request = {};        ///< What asks for it without the turns before, as far as something does.
  QList<Step> steps = {};      ///< what was asked for
  Subject subject = {};        ///< what "it" and "him" mean now
  QString reply = {};          ///< what it came to
  bool hasChanged = false;     ///< The latest change is its own.
  QList<Change> changes = {};  ///< of the whole conversation, the latest last
  QList<Step> undone = {};     ///< What does again what it took back.
  QString leftVersion = {};    ///< the one that was open before it opened another
  bool offersNothing = false;  ///< Stopped, or left with a question: "yes" agrees to no edit.
};

/// Reads a request behind the last turn, and behind the edits that wait for a decision: "the same for Ann",
/// "a bit more", "no, the first one", "yes, take them". What stands for itself is read so.
Understanding understandBehind(const QString& request, const LastTurn& last, KnownRecording recording);

/// "What did you just do?", "did it work?", "are they gone now?"
bool asksWhatWasDone(const QString& request);
