import QtQuick
import Orvo.Kit

/// What floats is drawn on this: a rounded box with a border, over its shadow.
Item {
    id: root

    property alias color: box.color
    property color borderColor: Theme.borderDefault
    property real radius: Theme.tooltipRadius
    property alias shadowColor: shadow.color
    property alias shadowBlur: shadow.blur

    BoxShadow {
        id: shadow

        anchors.fill: parent
        radius: root.radius
        blur: 20
        color: Theme.tooltipShadow
    }
    Rectangle {
        id: box

        anchors.fill: parent
        radius: root.radius
        color: Theme.bg2
        border.color: root.borderColor
    }
}
