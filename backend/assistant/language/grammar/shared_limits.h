#pragma once

#include "backend/assistant/language/grammar/grammar.h"

/// One of several edits that a request asks for
struct ListedEdit : Span {
  enum class Reach {
    Everywhere,  ///< It may be limited still.
    Level,       ///< Also, but nobody here can do that.
    Limited,     ///< to a part, or to what one speaker says
    Part,        ///< A part itself is edited.
    File,        ///< an export
    Other
  } reach;
};

/// "Remove the ums and shorten the pauses, but only in the first minute": a limit that stands behind several
/// edits, or before the first one, holds for each of them.
struct SharedLimit {
  QString text;
  QString atEach;  ///< the request with it at each edit
  QString atLast;  ///< The other way to mean it; empty where it can only be meant so.
};

std::optional<SharedLimit> sharedLimitIn(const QString& request, const Grammar& grammar,
                                         const std::vector<ListedEdit>& edits);
