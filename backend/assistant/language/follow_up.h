#pragma once

#include <QString>
#include <QStringList>
#include <optional>

/// The last request of a conversation that was done.
struct LastRequest {
  QString text;
  QString reply;
  int edits = 0;     ///< How many steps of the history can take it back.
  int settings = 0;  ///< Levels, names and switches that it has changed: the history doesn't hold them.
};

/// A request that only goes on from the one before, in words that stand for themselves: behind "Make Bob 3 dB
/// louder", "the same for Ann" is "Make Ann 3 dB louder", and "no, I meant Ann" takes the first back as well.
/// Nothing when it doesn't.
std::optional<QString> followUp(const QString& request, const LastRequest& last, const QStringList& speakers);

/// What takes back a request that only moved one level by some amount: the same, the other way round.
std::optional<QString> levelTakenBack(const LastRequest& last);

/// "What did you just do?", "did it work?"
bool asksWhatWasDone(const QString& request);
