#pragma once

#include "backend/assistant/inquiry.h"
#include "backend/assistant/sentence_search.h"

/// A part of the recording that was found
struct Place {
  Json target;  ///< just as it was meant
  Json units;   ///< whole ones, which outlast edits
  QString text = {};
  double startMs = 0;
  double endMs = 0;
  QString speaker = {};
  QString sentence = {};  ///< the one that has the words

  bool overlaps(const Place& other) const { return startMs < other.endMs && other.startMs < endMs; }
};

/// Finds the parts of the recording that requests name. Where it isn't clear which one is meant, the user is
/// asked. Throws TurnEnded when there is none.
class Places {
 public:
  explicit Places(Inquiry& inquiry) : inquiry_(inquiry) {}

  /// What is done to it
  struct Use {
    QString argument = {};    ///< of the tool: a moment is "before" or "after" its neighbours.
    bool isEdit = true;       ///< Others do no harm in a place that was only meant perhaps.
    bool maySeveral = false;  ///< It can be done in each place.
  };
  Task<QList<Place>> find(Target target, Use use);
  /// Where one of some texts is said, in order: spans with their "sentence". Of `where` only the speaker
  /// counts, and what it is in or next to.
  Task<QList<Json>> said(QStringList texts, Target where);

  /// How a text is said that nobody says so: without its article, or with a slip put right. Else the text
  /// itself.
  Task<QString> asSaid(QString text);

  /// What is left of it now, if that is clear: words that were moved or got another sound are others then.
  Task<std::optional<Place>> foundAgain(Place place);
  /// How long nobody speaks on one side of it, in ms
  Task<double> pauseBeside(Place place, bool isAfter);
  static Place placeOf(const Json& first, const Json& last);
  static Place placeOf(const Json& found) { return placeOf(found, found); }

 private:
  /// All that may be meant
  struct Found {
    QList<Place> places = {};
    bool isSure = true;
    bool areAll = false;  ///< All of them are.
    bool areWords = false;
  };
  Task<Found> candidates(Target target, Use use);
  Task<QList<Place>> choose(Found found, Target target, Use use);

  Task<QList<Place>> selected(Use use);
  Task<Place> time(Target target, Use use);
  Task<Place> everything(Use use);
  Task<Place> between(Target target, Use use);
  Task<Found> endOf(Target end, bool isLast, Use use);
  Task<Found> words(Target target, Use use);
  Task<Place> countedWords(Target target, Use use);
  Task<Found> sentences(Target target, Use use);
  /// Of some sentences, those that have a text or are about it
  Task<SentencesAbout> linesWith(Target target, QList<qsizetype> among);

  Task<QList<Json>> matchesIn(QString text, QString speaker, Place part);
  Task<Place> resolve(Json target);
  Task<std::optional<Place>> resolved(Json target);

  Inquiry& inquiry_;
};
