import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// A text that can be asked for with a click.
TappableLabel {
    id: root

    property bool selected: false

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: 8
        color: root.selected ? Theme.brandTint : root.pressed ? Theme.bg4 : root.hovered ? Theme.bg3 : Theme.bg2
        border.color: Theme.dark ? Theme.borderDefault : Theme.borderSubtle
    }
}
