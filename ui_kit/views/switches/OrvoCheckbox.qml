import QtQuick
import Orvo.Kit

/// A box to tick, with its label. It shows `value` and only asks for a change: the caller sets the new value.
PressArea {
    id: root

    required property bool value
    property string label

    signal changed(bool value)

    implicitWidth: 16 + (root.label === "" ? 0 : 8 + text.implicitWidth)
    implicitHeight: Math.max(16, root.label === "" ? 0 : text.implicitHeight)
    opacity: root.usable ? 1 : 0.5
    Accessible.role: Accessible.CheckBox
    Accessible.name: root.label
    Accessible.checkable: true
    Accessible.checked: root.value
    Accessible.onToggleAction: root.click()
    onClicked: root.changed(!root.value)

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: 16
        height: 16
        radius: 2
        color: root.value ? Theme.brandPrimary : root.hovered ? Theme.bg2 : "transparent"
        border.color: root.value ? Theme.brandPrimary : Theme.borderDefault

        OrvoIcon {
            anchors.centerIn: parent
            visible: root.value
            width: 12
            height: 12
            name: "check"
            color: "white"
        }
    }
    OrvoText {
        id: text

        anchors.verticalCenter: parent.verticalCenter
        x: 24
        visible: root.label !== ""
        look: TextStyles.bodyRegularS
        text: root.label
    }
}
