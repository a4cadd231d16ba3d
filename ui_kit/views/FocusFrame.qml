import QtQuick
import Orvo.Kit

/// Stands around the view in which it is while that has the focus.
Rectangle {
    id: root

    anchors.fill: parent
    anchors.margins: -3
    visible: root.parent.activeFocus
    radius: Math.min(height / 2, 20)
    color: "transparent"
    border.color: Theme.textSecondary
}
