import QtQuick
import Orvo.Kit

/// A small button in the head of a lane. With `isToggle` it stays lit while `active`.
PressArea {
    id: root

    required property string icon
    /// For who can't see it.
    required property string name
    property bool isToggle: false
    property bool active: false
    property color activeColor: Theme.iconPrimary

    implicitHeight: 24
    Accessible.role: Accessible.Button
    Accessible.name: root.name
    Accessible.description: root.tooltip
    Accessible.checkable: root.isToggle
    Accessible.checked: root.active
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: 6
        color: root.usable && root.active ? Qt.alpha(root.activeColor, 0.18) : root.usable && root.hovered ? Theme.bg4 : Theme.bg2

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
    }
    OrvoIcon {
        anchors.centerIn: parent
        name: root.icon
        size: OrvoIconSize.Small
        color: !root.usable ? Theme.iconDisabled : root.active ? root.activeColor : root.hovered ? Theme.iconPrimary : Theme.iconSecondary

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
    }
}
