#pragma once

#include <QStringList>

/// A request as an order, where it only tells what would be nice, what is needed no more, or what one is free
/// to do: "the hum could do with softening", "half of that would do", "I'd prefer the ad not to appear". The
/// same text where nothing is said so. `names` are spelled as they are.
QString inDirectWords(const QString& request, const QStringList& names);
/// "The hum behind Ann is distracting, so I'd like it softened" as "I'd like the hum behind Ann softened":
/// where the reason isn't understood, it is enough to know what it is about. The same text where no reason is
/// told.
QString withNamedThing(const QString& request, const QStringList& names);
