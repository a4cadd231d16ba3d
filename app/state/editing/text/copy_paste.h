#pragma once

#include "app/state/editing/edit_controller.h"
#include "app/state/editing/text/speech_paste.h"
#include "ui_kit/views/editor/model/speech_result.h"

class Corrections;
class TextEdits;

/// Copies words with their sound, and pastes them; and has other text spoken where it is pasted.
class CopyPaste : public EditController {
 public:
  CopyPaste(EditSession& session, TextEdits& text, Corrections& corrections)
      : EditController(session), text_(text), corrections_(corrections) {}

  /// Without what is proposed to be deleted. A range that ends before it begins forgets the last copy.
  /// `copyId` is what the clipboard's text is recognised by.
  void copyUnitsForStateRange(UnitRange range, const QString& copyId, const QString& textPreview = {});

  // In place of the range of the indices, or behind a unit. No index: where the playhead is.
  Task<EditResult> pasteCopiedUnitsReplacing(EditScope scope, QList<quint64> indices);
  Task<EditResult> pasteCopiedUnitsAfter(EditScope scope, std::optional<quint64> stateIndex);
  Task<SpeechResult> pasteInpaintReplacing(EditScope scope, QList<quint64> indices, QString text);
  Task<SpeechResult> pasteInpaintAfter(EditScope scope, std::optional<quint64> stateIndex, QString text);

 private:
  enum class Where { Instead, Before, Behind };
  /// `place` is none in an edit that has no units.
  Task<EditResult> paste(EditScope scope, std::optional<UnitRange> place, Where where);
  Task<SpeechResult> speak(EditScope scope, std::function<SpeechPaste()> plan);
  /// How many units stand before what gets no other place: the one under the playhead is the last of them,
  /// but where words have just gone.
  Task<std::optional<quint64>> placeAtPlayhead(EditScope scope) const;

  TextEdits& text_;
  Corrections& corrections_;
};
