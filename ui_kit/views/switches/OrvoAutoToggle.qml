pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The switch for what the application can do by itself. It only asks for a change, and not while it is busy.
PressArea {
    id: root

    required property bool value
    property alias busy: root.loading

    QtObject {
        id: values

        /// From 0, off, to 1, on.
        property real on: root.value ? 1 : 0
        readonly property color white: "#FEFEFE"
        readonly property color foreground: values.blend(Theme.iconSecondary, values.white)

        function between(off: real, on: real): real {
            return off + (on - off) * values.on;
        }
        function blend(off: color, on: color): color {
            return Qt.tint(off, Qt.alpha(on, values.on));
        }

        Behavior on on {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 160
                easing.type: Easing.InOutQuad
            }
        }
    }

    implicitWidth: Math.ceil(label.implicitWidth) + 24 + 12
    implicitHeight: 24
    tooltipMaxWidth: 260
    Accessible.role: Accessible.CheckBox
    Accessible.name: label.text
    Accessible.checkable: true
    Accessible.checked: root.value
    Accessible.onToggleAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Qt.alpha(Theme.bg2, 1 - values.on)
        border.color: Theme.borderSubtle
    }
    Item {
        x: values.between(4, 8)
        y: 4
        width: root.width - 12
        height: 16

        OrvoText {
            id: label

            anchors.verticalCenter: parent.verticalCenter
            x: values.between(parent.width - implicitWidth, 0)
            look: TextStyles.bodyMediumS
            text: "Auto"
        }
        Rectangle {
            x: values.between(0, parent.width - width)
            width: 16
            height: 16
            radius: 8
            color: values.blend(Theme.bg4, Theme.brandPrimary)

            OrvoIcon {
                anchors.centerIn: parent
                visible: !root.busy
                width: 32 / 3
                height: width
                name: "magic_wand"
                color: values.foreground
            }
            Lazy {
                anchors.centerIn: parent
                active: root.busy

                ProgressSpinner {
                    size: ProgressSpinnerSize.XxSmall
                    color: values.foreground
                }
            }
        }
    }
}
