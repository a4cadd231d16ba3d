import QtQuick
import Orvo.Kit

/// A remark that can be ticked.
PressArea {
    id: root

    required property string label
    property bool selected: false

    implicitWidth: text.width + 24
    implicitHeight: 28
    Accessible.role: Accessible.CheckBox
    Accessible.name: root.label
    Accessible.checked: root.selected
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: root.selected ? Theme.brandTint : root.hovered ? Theme.bg3 : Theme.bg2
        border.color: root.selected ? Theme.accent : Theme.borderDefault

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
        Behavior on border.color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
    }
    OrvoText {
        id: text

        anchors.centerIn: parent
        look: TextStyles.bodyRegularS
        text: root.label
    }
}
