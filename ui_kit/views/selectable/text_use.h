#pragma once

#include <QPointer>

#include "ui_kit/views/selectable/inline_correction.h"
#include "ui_kit/views/selectable/open_edit.h"
#include "ui_kit/views/selectable/selection_menus.h"
#include "ui_kit/views/selectable/text_hand.h"
#include "ui_kit/window/hand.h"

/// Who is at work in the text. All that would move it, or come up over it, without having been asked for asks
/// here whether it may, and waits for `changed()`.
class TextUse : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the transcript")
  Q_PROPERTY(bool aimedAt READ isAimedAt NOTIFY changed)

 public:
  TextUse(const TextHand& hand, const InlineCorrection& correction, const SelectionMenus& menus,
          const OpenEdit& edit);
  void setWindowsHand(Hand* hand);

  /// Nobody is: anything may happen.
  bool isFree() const { return !isAimedAt() && !isEdited() && !edit_.isOpenByHand(); }
  /// A hand moves in the window, so it may be on its way to a word, or it holds one, or has its menu before
  /// it: words that arrive would move them away under it.
  bool isAimedAt() const { return isHeld() || menus_.isShown() || (windowsHand_ && !windowsHand_->isFree()); }
  /// Something is in the hand there.
  bool isHeld() const { return hand_.isPressed() || carriedAt_; }
  /// Words are being retyped, or have their menu.
  bool isEdited() const { return correction_.isOpen() || menus_.isShown(); }

  /// Something is carried over the text, and is there now.
  const std::optional<QPointF>& carriedAt() const { return carriedAt_; }
  void carry(std::optional<QPointF> point);
  /// A key or a menu goes on with the words: the hand has arrived.
  void goOn();

 Q_SIGNALS:
  void changed();

 private:
  const TextHand& hand_;
  const InlineCorrection& correction_;
  const SelectionMenus& menus_;
  const OpenEdit& edit_;
  QPointer<Hand> windowsHand_;
  std::optional<QPointF> carriedAt_;
};
