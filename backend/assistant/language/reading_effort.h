#pragma once

#include "backend/assistant/language/request.h"

/// Bounds the work that one request makes. What is taken back, told beside it or asked for behind an "undo"
/// is read again without the words before, and so on for all that is left: each such part may double the
/// work. Who says dozens of them must not hold up everybody else.
///
/// One of these lives as long as a reading does. Those that begin meanwhile on the same thread are parts of
/// it.
class ReadingEffort {
 public:
  explicit ReadingEffort(const QString& request);
  ~ReadingEffort();
  Q_DISABLE_COPY_MOVE(ReadingEffort)

  /// What came of the reading doesn't count then.
  static bool isTooMuch();
  /// What is answered instead.
  static Refusal refusal();
};
