#pragma once

#include <functional>
#include <span>
#include <vector>

#include "engine/edit/edit_list.h"

namespace engine {

/// Gives units by their ids as they were last, for an edit whose other units are `rest`.
using UnitsFor = std::function<EditList(std::span<const uint64_t> unitIds, const EditList& rest)>;

/// What an edit is, what it was before, the latest first, what else was made of the recording, and at last
/// that.
struct Edits {
  std::vector<EditList> lists;
  size_t steps = 0;  ///< so many of them are one step older than the one before
};

/// The list with words back that were taken out, in place of the units from `first` up to `end`. Without
/// words only these are gone.
///
/// What stands beside each other again is as it was when it last stood so: the pauses between two words, the
/// side that one lost to a cut there, and the paragraph that begins there. What somebody has set since stays.
EditList healed(const EditList& list, uint32_t first, uint32_t end, std::span<const uint64_t> words,
                const Edits& edits, const UnitsFor& unitsFor);

/// The list with the paragraphs that begin behind units which have come to a place.
EditList withParagraphsBack(const EditList& list, uint32_t at, const Edits& edits);

}  // namespace engine
