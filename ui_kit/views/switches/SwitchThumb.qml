import QtQuick
import Orvo.Kit

/// The white circle that slides in a switch.
Item {
    id: root

    /// How far its shadows fall.
    property real elevation: 1

    height: width

    BoxShadow {
        anchors.fill: parent
        radius: width / 2
        blur: 2 * root.elevation
        offsetY: root.elevation
        color: "#0F0A0D12"
    }
    BoxShadow {
        anchors.fill: parent
        radius: width / 2
        blur: 3 * root.elevation
        offsetY: root.elevation
        color: "#1A0A0D12"
    }
    Rectangle {
        anchors.fill: parent
        radius: width / 2
        color: "#FEFEFE"
    }
}
