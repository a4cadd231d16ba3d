#pragma once

#include <QString>

/// A word as people write it: recognisers know no capitals.
QString written(QString spoken);
/// Two texts, with a space where it belongs.
QString joined(const QString& one, const QString& other);
