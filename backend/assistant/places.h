#pragma once

#include "backend/assistant/inquiry.h"

/// A passage as it is shown: where it is long, by its first and last words, so that one sees how far it goes
QString endsOf(const QString& text);

/// "The second", "the last two": nothing where there aren't so many
template <class Item>
QList<Item> chosenOf(const QList<Item>& all, int occurrence, int count = 1) {
  count = std::max(1, count);
  const qsizetype first = occurrence > 0 ? occurrence - 1 : all.size() + occurrence - (count - 1);
  return first < 0 || first + count > all.size() ? QList<Item>() : all.mid(first, count);
}

/// Finds the parts of the recording that requests name. Where it isn't clear which one is meant, the user is
/// asked. Throws TurnEnded when there is none.
class Places {
 public:
  explicit Places(Inquiry& inquiry) : inquiry_(inquiry) {}

  /// What is done to it
  struct Use {
    QString argument = {};  ///< of the tool: a moment is "before" or "after" its neighbours.
    /// What is only read does no harm in a place that was meant perhaps, and what is only played none in one
    /// of several.
    enum class Harm { None, Little, Full } harm = Harm::Full;
    bool maySeveral = false;  ///< It can be done in each place.
    bool isWhole = false;     ///< All that belongs to it is meant, and not only where it is.
    /// What is asked about it where it isn't clear. Of what is only around something else, all that is named
    /// is taken.
    enum class Role { Itself, Removed, Neighbour, Beginning, End, Around } role = Role::Itself;
  };
  Task<QList<Place>> find(Target target, Use use);
  /// All that may be meant, and nobody is asked: empty where there is none.
  Task<QList<Place>> passages(Target target);
  /// It was chosen: whoever looks for it gets these.
  void settle(const Target& target, const QList<Place>& places) { settled_ = {target, places}; }
  /// The sentences about something, if there are any
  Task<QList<Place>> about(QString text, QString speaker);

  /// What is left of it now, if that is clear: words that were moved or got another sound are others then.
  Task<std::optional<Place>> foundAgain(Place place);
  /// How long nobody speaks on one side of it, in ms
  Task<double> pauseBeside(Place place, bool isAfter);

 private:
  /// All that may be meant
  struct Found {
    QList<Place> places = {};
    QList<Place> wider = {};  ///< what may belong to the only one
    bool isSure = true;
    bool isNamed = true;  ///< and not only spelled nearly so
    bool areAll = false;  ///< All of them are.
    bool areWords = false;
  };
  /// The parts in or beside which something is
  Task<QList<Place>> around(Target near, Use::Harm harm, Use::Role role = Use::Role::Itself);
  Task<Found> candidates(Target target, Use use);
  Task<QList<Place>> choose(Found found, Target target, Use use);

  Task<QList<Place>> selected(Use use);
  Task<QList<Place>> time(Target target, Use use);
  Task<QList<Place>> between(Target target, Use use);
  Task<Found> words(Target target, Use use);
  Task<QList<Place>> countedWords(Target target, Use use);
  Task<Found> sentences(Target target, Use use);

  /// Where a text is said, in order. Of `where` the speaker counts, and what it is in or next to. A text that
  /// nobody says so is looked for without its article, and with a slip put right. Before an edit that is
  /// asked: words that are only spelled nearly so weren't named.
  Task<QList<Place>> said(Target where, Use::Harm harm);
  Task<QList<Place>> matchesIn(QString text, QString speaker, Place part);
  /// Words and silences. A tool lists no more of them than are in some seconds.
  Task<QList<Json>> unitsIn(double startMs, double endMs);
  Task<QList<Place>> resolved(Json target);

  Inquiry& inquiry_;
  std::optional<std::pair<Target, QList<Place>>> settled_;
  QMap<QString, QString> meant_;  ///< what the user means by texts that nobody says
};
