#pragma once

#include <functional>

#include "backend/assistant/language/said.h"
#include "backend/assistant/language/wish_names.h"

/// What a wish comes to: nothing where something is missing, or doesn't go together.
using Read = std::optional<Plan>;

/// What a wish goes on from.
struct Context {
  const KnownRecording& recording;
  Plan last = {};       ///< what was asked for before
  bool isFirst = true;  ///< and not in the same request
};

/// A request that is known, in whatever words it comes. Its examples stand in `wishes.txt`.
struct Wish {
  QList<int> names = {};
  std::function<Read(const Said&, const Context&)> read;
  const char* missing = "";  ///< what is asked for where only a text is missing that the user may type
};
const QList<Wish>& wishes();

struct Asked {
  int wish = 0;
  std::shared_ptr<const Said> said = {};
};
