import QtQuick
import Orvo.Kit

/// "Host" or "Guest". With `canToggle` it turns into a switch under the pointer; the caller answers `toggled`
/// by giving the new `isHost`.
PressArea {
    id: root

    required property bool isHost
    property bool canToggle: false

    signal toggled

    implicitWidth: label.implicitWidth + values.left + values.right
    implicitHeight: label.implicitHeight + 8
    onClicked: if (root.canToggle)
        root.toggled()
    Accessible.role: root.canToggle ? Accessible.Button : Accessible.StaticText
    Accessible.name: label.text
    Accessible.onPressAction: root.clicked()

    QtObject {
        id: values

        /// From 0 (no pointer) to 1, and from 0 (guest) to 1 (host).
        property real hover: root.hovered ? 1 : 0
        property real host: root.isHost ? 1 : 0
        readonly property real knob: root.canToggle ? values.hover : 0
        readonly property real left: 8 - 4 * values.knob * (1 - values.host) + 20 * values.knob * (1 - values.host)
        readonly property real right: 8 - 4 * values.knob * values.host + 20 * values.knob * values.host
        readonly property color guestColor: Theme.dark ? Theme.bg2 : Theme.bg3

        function blend(from: color, to: color, t: real): color {
            return Qt.rgba(from.r + (to.r - from.r) * t, from.g + (to.g - from.g) * t, from.b + (to.b - from.b) * t, 1);
        }

        Behavior on hover {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 150
                easing.type: Easing.InOutQuad
            }
        }
        Behavior on host {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 150
                easing.type: Easing.InOutQuad
            }
        }
    }

    BoxShadow {
        anchors.fill: parent
        visible: Theme.dark && values.host < 0.5
        radius: height / 2
    }
    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: {
            const guest = values.blend(values.guestColor, Theme.hoverElevation(values.guestColor), values.hover);
            const host = values.blend(Theme.brandTintStrong, Theme.hoverElevation(Theme.brandTintStrong), values.hover);
            return values.blend(guest, host, values.host);
        }
    }
    OrvoText {
        id: label

        x: values.left
        anchors.verticalCenter: parent.verticalCenter
        look: TextStyles.bodyRegularS
        color: values.blend(Theme.textPrimary, Theme.brandOnSelection, values.host)
        text: values.host > 0.5 ? "Host" : "Guest"
    }
    Item {
        visible: values.knob > 0
        opacity: values.knob
        x: 4 + (root.width - 8 - width) * values.host
        anchors.verticalCenter: parent.verticalCenter
        width: 16
        height: 16

        BoxShadow {
            anchors.fill: parent
            radius: 8
            blur: 4
            offsetY: 1.33
            color: "#290A0D12"
        }
        Rectangle {
            anchors.fill: parent
            radius: 8
            color: "#FEFEFE"
        }
    }
}
