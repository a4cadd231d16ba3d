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

/// A request that is known, in whatever words it comes. Examples of each stand in `wishes.txt`, under its
/// number.
struct Wish {
  wish::Name name = wish::Nothing;
  /// As it is offered. {text}, {who} and the like are filled with what was said; what stands in brackets is
  /// left out where that is missing.
  const char* label = "";
  std::function<Read(const Said&, const Context&)> read;
  const char* missing = "";  ///< what is asked for where only the last one of the slots is missing
};
const std::vector<Wish>& wishes();

struct Asked {
  int wish = 0;
  std::shared_ptr<const Said> said = {};
};

/// Whether some of these words are gone, and could come back
bool isCut(const QString& text, const KnownRecording& recording);
