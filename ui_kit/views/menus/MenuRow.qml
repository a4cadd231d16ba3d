import QtQuick
import Orvo.Kit

/// One row of a menu: a click, Enter or Space chooses it, Tab and the arrow keys reach it.
PressArea {
    id: root

    /// Drawn as if it were hovered: a list's own keys stand on it.
    property bool highlighted: false
    property color hoverColor: Theme.bg2
    property color pressColor: Theme.bg3

    activeFocusOnTab: root.usable || root.activeFocus
    Accessible.onPressAction: root.click()
    onHighlightedChanged: if (root.highlighted)
        Speech.tellFocus(root)

    Rectangle {
        anchors.fill: parent
        radius: 8
        visible: root.usable
        color: root.pressed ? root.pressColor : root.hovered || root.highlighted || root.activeFocus ? root.hoverColor : "transparent"
    }
}
