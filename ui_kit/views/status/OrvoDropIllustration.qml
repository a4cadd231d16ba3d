import QtQuick
import Orvo.Kit

/// Two tilted tiles: what to drop, and that it can be dropped.
Item {
    id: root

    required property string icon
    property real iconStrokeScale: 1

    implicitWidth: 99.598
    implicitHeight: 67.618

    component Tile: Rectangle {
        width: 48
        height: 48
        radius: 6.052
        antialiasing: true
    }

    Tile {
        x: 40.81 + 5.394
        y: 8.83 + 5.394
        rotation: 15
        color: Theme.bg3

        OrvoIcon {
            anchors.centerIn: parent
            smooth: true
            name: root.icon
            strokeScale: root.iconStrokeScale
            color: Theme.iconSecondary
        }
    }
    Tile {
        x: 5.394
        y: 5.394
        rotation: -15
        color: Theme.brandTint

        BoxShadow {
            anchors.fill: parent
            z: -1
            radius: 6
            blur: 2
            color: "#05000000"
        }
        OrvoIcon {
            anchors.centerIn: parent
            smooth: true
            name: "share"
            strokeScale: 0.8
            color: Theme.brandPrimary
        }
    }
}
