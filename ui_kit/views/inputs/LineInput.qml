pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// One line of editable text in one of the design system's styles, as high as that style's line.
TextInput {
    id: root

    property textStyle look: TextStyles.bodyRegularM

    horizontalAlignment: TextInput.AlignLeft  // In each script.
    topPadding: root.look.glyphShift
    height: root.look.lineHeight
    enabled: root.visible  // A field that is hidden gives the focus up, and has it again when it is back.
    font: root.look.font
    color: Theme.textPrimary
    selectionColor: Theme.brandSelection
    selectedTextColor: Theme.textPrimary
    selectByMouse: true
    clip: true
    cursorDelegate: FieldCursor {
        shown: root.cursorVisible
        place: root.cursorRectangle
    }

    HoverHandler {
        cursorShape: Qt.IBeamCursor
    }
}
