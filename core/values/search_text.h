#pragma once

#include <QString>

/// A text as all searches compare it: without case, and without the accents that nobody types. Each character
/// keeps its place.
QString searchText(QString text);
