#pragma once

#include "backend/assistant/language/requests.h"

/// Told beside a request, and may be a condition of it
inline const QString kLimits = QStringLiteral("limits");

/// What the clauses of a request come to, one after the other: each may go on from those before it, and from
/// the request before.
class Sense {
 public:
  explicit Sense(const KnownRecording& recording);

  /// False where it doesn't go together with the others: then they aren't read so.
  bool take(const Clause& clause, bool isLast);
  /// Nothing where they come to nothing, or contradict each other.
  Read all();
  bool isContradictory() const { return isContradictory_; }

 private:
  /// A remark: "it" and "him" may be something there.
  bool hear(const Clause& remark);
  bool mayFollow(const Clause& clause, const Reading& one) const;
  bool add(const Reading& one, const Clause& clause);

  const KnownRecording& recording_;
  Context context_;
  Reading all_;
  Reading before_;  ///< the clause before
  Read answer_;     ///< A question, or why it can't be done
  QList<Thing> kept_, changed_;
  bool isItOpen_ = false;    ///< Something was told of, and nobody knows whether "it" is that.
  bool isToldOf_ = false;    ///< Something was told of that may be meant in what follows.
  bool hasLimits_ = false;   ///< Something was told that may be a condition.
  bool isFollowUp_ = false;  ///< The clause before only makes sense behind another request.
  bool isDenied_ = false;    ///< "No", said of edits that wait
  bool isNod_ = false;       ///< "Good. Now ...": that decides about no edits.
  bool isContradictory_ = false;
};
