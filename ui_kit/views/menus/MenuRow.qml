import QtQuick
import Orvo.Kit

/// One row of a menu: a click, Enter or Space chooses it, Tab and the arrow keys reach it.
PressArea {
    id: root

    /// Drawn as if it were hovered: a list's own keys stand on it.
    property bool highlighted: false
    property color hoverColor: Theme.bg2
    property color pressColor: Theme.bg3

    QtObject {
        id: values

        function step(forward: bool) {
            const next = root.nextItemInFocusChain(forward);
            if (next && next.parent === root.parent)
                next.forceActiveFocus(Qt.TabFocusReason);
        }
    }

    activeFocusOnTab: root.usable || root.activeFocus
    Accessible.onPressAction: root.click()
    onHighlightedChanged: if (root.highlighted)
        Speech.tellFocus(root)
    Keys.onReturnPressed: root.click()
    Keys.onEnterPressed: root.click()
    Keys.onSpacePressed: root.click()
    Keys.onDownPressed: values.step(true)
    Keys.onUpPressed: values.step(false)

    Rectangle {
        anchors.fill: parent
        radius: 8
        visible: root.usable
        color: root.pressed ? root.pressColor : root.hovered || root.highlighted || root.activeFocus ? root.hoverColor : "transparent"
    }
}
