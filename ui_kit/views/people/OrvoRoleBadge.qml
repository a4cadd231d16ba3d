import QtQuick
import Orvo.Kit

/// "Host" or "Guest". With `canToggle` it turns into a switch under the pointer; the caller answers `toggled`
/// by giving the new `isHost`.
Item {
    id: root

    required property bool isHost
    property bool canToggle: false

    signal toggled

    QtObject {
        id: values

        /// From 0 (no pointer) to 1, and from 0 (guest) to 1 (host).
        property real hover: pointer.hovered || press.hovered ? 1 : 0
        property real host: root.isHost ? 1 : 0
        /// How much of the knob shows, and how much room it takes at each end.
        readonly property real knob: root.canToggle ? values.hover : 0
        readonly property real knobLeft: values.knob * (1 - values.host)
        readonly property real knobRight: values.knob * values.host
        readonly property color guestColor: values.hovered(Theme.dark ? Theme.bg2 : Theme.bg3)
        readonly property color hostColor: values.hovered(Theme.brandTintStrong)

        function hovered(rest: color): color {
            return Qt.tint(rest, Qt.alpha(Theme.hoverElevation(rest), values.hover));
        }

        Behavior on hover {
            Slide {}
        }
        Behavior on host {
            Slide {}
        }
    }

    implicitWidth: label.implicitWidth + 16 + 16 * values.knob
    implicitHeight: label.implicitHeight + 8
    Accessible.role: root.canToggle ? Accessible.Button : Accessible.StaticText
    Accessible.name: label.text
    Accessible.onPressAction: if (root.canToggle)
        root.toggled()

    component Slide: NumberAnimation {
        duration: Motion.reduced ? 0 : 150
        easing.type: Easing.InOutQuad
    }

    HoverHandler {
        id: pointer
    }
    PressArea {
        id: press

        anchors.fill: parent
        visible: root.canToggle
        onClicked: root.toggled()
    }
    BoxShadow {
        anchors.fill: parent
        visible: Theme.dark && values.host < 0.5
        radius: height / 2
    }
    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Qt.tint(values.guestColor, Qt.alpha(values.hostColor, values.host))
    }
    OrvoText {
        id: label

        x: 8 + 16 * values.knobLeft
        anchors.verticalCenter: parent.verticalCenter
        look: TextStyles.bodyRegularS
        color: Qt.tint(Theme.textPrimary, Qt.alpha(Theme.brandOnSelection, values.host))
        text: values.host > 0.5 ? "Host" : "Guest"
    }
    SwitchThumb {
        readonly property real first: 8 - 4 * values.knobLeft
        readonly property real last: root.width - width - 8 + 4 * values.knobRight

        objectName: "knob"
        visible: values.knob > 0
        opacity: values.knob
        x: first + (last - first) * values.host
        anchors.verticalCenter: parent.verticalCenter
        width: 16
        elevation: 4 / 3
    }
}
