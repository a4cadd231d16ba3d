import QtQuick
import Orvo.Kit

/// The room around a line of text, behind it: the pointer says that one can type there, and a click begins to.
Item {
    id: root

    required property LineInput input

    HoverHandler {
        enabled: root.enabled
        cursorShape: Qt.IBeamCursor
    }
    TapHandler {
        onTapped: root.input.forceActiveFocus()
    }
}
