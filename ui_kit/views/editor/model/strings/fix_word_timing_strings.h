/*
 * Holds the dialog's texts as a QML value type built from one list of name and text pairs. The
 * list is expanded twice, first into the properties QML reads and then into the QString members
 * behind them, so the two can't drift apart. A new text takes one new X entry and nothing else. A
 * fresh instance carries the English defaults, and single members can be overwritten.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QString>

// clang-format off
#define ORVO_FIX_WORD_TIMING_STRINGS(X) \
  X(title,                  "Adjust") \
  X(save,                   "Save") \
  X(cancel,                 "Cancel") \
  X(confirmSaveTitle,       "Apply adjustments?") \
  X(confirmSaveMessage,     "This will permanently update the selected word timing and volume across all related compositions. This action can't be undone.") \
  X(applyBeforeStepTitle,   "Apply changes?") \
  X(applyBeforeStepMessage, "You have unsaved changes to this word. Applying permanently updates the word start and end in the recording. Neighbouring silences may be adjusted. This cannot be undone with the editor undo stack.") \
  X(applyAction,            "Apply") \
  X(discardAction,          "Discard") \
  X(saveBeforeCloseTitle,   "Save changes?") \
  X(saveBeforeCloseMessage, "You have unsaved changes to this word. Saving permanently updates the word start and end in the recording. Neighbouring silences may be adjusted. This cannot be undone with the editor undo stack.") \
  X(waveformLoadFailed,     "Couldn't load waveform") \
  X(boundariesTitle,        "Boundaries") \
  X(boundariesDescription,  "Drag the boundaries to match where this word starts and ends. Accurate timing creates smoother, natural sound.") \
  X(boundariesLocked,       "Timing can't be adjusted for corrected words. You can still change the volume below.") \
  X(preview,                "Preview") \
  X(previewCutTooltip,      "Preview Cut") \
  X(volumeTitle,            "Volume levelling") \
  X(previewInContextTooltip,"Preview in Context") \
  X(trimStart,              "Trim Start") \
  X(trimEnd,                "Trim End") \
  X(trimStartHint,          "← →") \
  X(trimEndHint,            "← →") \
  X(previousWord,           "Previous word") \
  X(nextWord,               "Next word")
// clang-format on

/// The texts of the dialog that moves a word's borders.
struct FixWordTimingDialogStrings {
  // Gives the struct a meta-object without making it a QObject, so it can still be copied and
  // compared by value.
  Q_GADGET
  QML_VALUE_TYPE(fixWordTimingDialogStrings)
#define X(name, text) Q_PROPERTY(QString name MEMBER name)
  ORVO_FIX_WORD_TIMING_STRINGS(X)
#undef X

 public:
// The text has to be a string literal, because QStringLiteral builds its data at compile time. The
// entry trimEnd, for example, becomes a member trimEnd that starts as "Trim End".
#define X(name, text) QString name = QStringLiteral(text);
  ORVO_FIX_WORD_TIMING_STRINGS(X)
#undef X

  bool operator==(const FixWordTimingDialogStrings&) const = default;
};
