// Finds the parts of the recording that requests name.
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

/// What is done to a place
struct PlaceUse {
  /// What is only read does no harm in a place that was meant perhaps, and what is only played none in one
  /// of several.
  enum class Harm { None, Little, Full } harm = Harm::Full;
  QString argument = {};  ///< of the tool: a moment is "before" or "after" its neighbours.

  bool isBeside() const { return argument == u"before" || argument == u"after"; }
  /// All that belongs to it is meant, and not only where it is. It can be done in each of several places.
  bool isOfWhole() const { return harm == Harm::Full && !argument.isEmpty() && !isBeside(); }
};

/// Where it isn't clear which place is meant, the user is asked. Throws TurnEnded when there is none.
Task<QList<Place>> findPlaces(Inquiry& inquiry, Target target, PlaceUse use = {});

/// What is left of it now, if that is clear: words that were moved or got another sound are others then.
Task<std::optional<Place>> foundAgain(Inquiry& inquiry, Place place);
/// How long nobody speaks on one side of it, in ms
Task<double> pauseBeside(Inquiry& inquiry, Place place, bool isAfter);
