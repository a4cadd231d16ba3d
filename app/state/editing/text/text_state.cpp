/*
 * Turns a bridge record of takes into the value that the editing state holds.
 */
#include "app/state/editing/text/text_state.h"

PreviewState::PreviewState(const TtsPreviewStateDto& takes)
    : groupId(takes.groupId),
      count(int(takes.count)),
      selected(int(takes.selected)),
      correctionText(takes.correctionText) {
  // A take without a count keeps its place as an empty entry.
  for (const auto& words : takes.replacedWordCounts)
    replacedWordCounts.append(words ? std::optional<int>(*words) : std::nullopt);
}
