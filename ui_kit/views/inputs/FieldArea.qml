import QtQuick

/// The room around a text that is written, behind it: the pointer says that one can type there, and a click begins to.
Item {
    id: root

    required property Item input

    HoverHandler {
        enabled: root.enabled
        cursorShape: Qt.IBeamCursor
    }
    TapHandler {
        onTapped: root.input.forceActiveFocus()
    }
}
