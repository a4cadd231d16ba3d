#pragma once

#include <QTest>

/// Runs the event loop until the condition holds. False when it didn't within the limit, which a machine that
/// is full doesn't reach.
template <class Condition>
bool waitFor(Condition condition, int milliseconds = 30'000) {
  return QTest::qWaitFor(condition, milliseconds);
}
