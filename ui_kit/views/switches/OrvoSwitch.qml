import QtQuick
import Orvo.Kit

/// An on/off switch. It shows `value` and only asks for a change: the caller sets the new value.
PressArea {
    id: root

    required property bool value
    property color activeColor: Theme.accent

    signal changed(bool value)

    implicitWidth: 48
    implicitHeight: 24
    Accessible.role: Accessible.CheckBox
    Accessible.checkable: true
    Accessible.checked: root.value
    Accessible.onToggleAction: root.click()
    onClicked: root.changed(!root.value)

    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.value ? root.activeColor : Theme.bg3

        Behavior on color {
            enabled: !Motion.reduced

            ColorAnimation {
                duration: 150
                easing.type: Easing.InOutQuad
            }
        }
    }
    SwitchThumb {
        // On whole pixels: at 1.5 one end would be rounded in and the other out.
        x: root.value ? root.width - width - 2 : 2
        y: 2
        width: 20

        Behavior on x {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 150
                easing.type: Easing.InOutQuad
            }
        }
    }
}
