import QtQuick
import Orvo.Kit

/// A word that opens something. It is underlined while the pointer is over it or it has the focus.
OrvoText {
    id: root

    signal clicked

    font.underline: hover.hovered || root.activeFocus
    activeFocusOnTab: true
    Accessible.role: Accessible.Link
    Accessible.name: root.text
    Accessible.onPressAction: root.clicked()
    Keys.onReturnPressed: root.clicked()

    HoverHandler {
        id: hover

        cursorShape: Qt.PointingHandCursor
    }
    TapHandler {
        onTapped: root.clicked()
    }
}
