pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// Editable text in one of the design system's styles, its lines as high as that style's.
TextEdit {
    id: root

    property textStyle look: TextStyles.bodyRegularM

    horizontalAlignment: TextEdit.AlignLeft  // In each script.
    // A fixed line height sets the letters at four fifths of it; here they stand where OrvoText sets them.
    topPadding: root.look.glyphShift + metrics.ascent - 0.8 * root.look.lineHeight
    enabled: root.visible  // A field that is hidden gives the focus up, and has it again when it is back.
    font: root.look.font
    color: Theme.textPrimary
    selectionColor: Theme.brandSelection
    selectedTextColor: Theme.textPrimary
    selectByMouse: true
    textFormat: TextEdit.PlainText
    wrapMode: TextEdit.Wrap
    cursorDelegate: FieldCursor {
        shown: root.cursorVisible
        place: root.cursorRectangle
    }

    FontMetrics {
        id: metrics

        font: root.look.font
    }
    LineHeight {
        document: root.textDocument
        value: root.look.lineHeight
    }
}
