import QtQuick
import Orvo.Kit

/// An icon in the room of an inline icon button, so that it lines up with real ones.
Item {
    id: root

    required property string icon
    property color color: Theme.iconPrimary

    implicitWidth: 24
    implicitHeight: 24

    OrvoIcon {
        anchors.centerIn: parent
        name: root.icon
        size: OrvoIconSize.Small
        color: root.color
    }
}
