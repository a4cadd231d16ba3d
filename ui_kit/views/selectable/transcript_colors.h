#pragma once

#include <optional>

#include "ui_kit/tokens/app_colors_ext.h"
#include "ui_kit/views/editor/model/search_hit.h"
#include "ui_kit/views/selectable/layout/line_look.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// What is coloured in the transcript, by the words' places. It changes many times a second and moves
/// nothing.
struct TranscriptColors {
  /// An edit that stands out.
  struct Emphasis {
    EditId edit;
    WordRange corrected;        ///< What the user typed; the rest of its words is only spoken anew.
    bool isCorrection = false;  ///< Then its deleted words don't stand out.
    WordRange run = {};         ///< Only these of its words. Empty: all.
    bool operator==(const Emphasis&) const = default;
  };

  WordRange selection;
  int playhead = -1;  ///< The word under it.
  bool isPlaying = false;
  std::optional<Emphasis> hovered;
  std::optional<Emphasis> active;  ///< The selected group, or the one whose popover is open.
  std::vector<SearchHit> hits;     ///< In the order of the text.
  int activeHit = -1;
  std::vector<WordRange> processing;  ///< Beside the words that say so themselves.
  double pulse = 1;                   ///< Of the words whose sound is being made: 0.4 to 1.
  WordRange undone;                   ///< What the last undo or redo changed.
  double undoneOpacity = 0;
  int hoveredPause = -1;
  std::optional<UnitId> adjustedPause;  ///< Its counter is open.
  std::optional<UnitId> resizedPause;   ///< A pause that shows another length than its own.
  Milliseconds resizedLength{0};
  int shaken = -1;  ///< A word that refuses an edit.
  float shakeDistance = 0;

  /// The lines that touch the height from `top` to `bottom`, placed relative to `top`.
  std::vector<PlacedLine> linesBetween(TranscriptFlow& flow, qreal top, qreal bottom,
                                       const AppColorsExt& roles) const;

 private:
  PlacedLine describe(const TranscriptFlow& flow, int line, const AppColorsExt& roles) const;
};
