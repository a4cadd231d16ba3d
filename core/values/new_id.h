#pragma once

#include <QUuid>

/// A random id that nothing else has: a UUID without braces.
inline QString newId() { return QUuid::createUuid().toString(QUuid::WithoutBraces); }
