import QtQuick
import Orvo.Kit

/// The surface of an anchored picker: it cuts the picker's view off at its edges, and is at most 360 high.
PopoverBackground {
    id: root

    default property alias view: slot.content
    readonly property alias slot: slot
    property real contentWidth: 0

    padding: 1
    content: Item {
        implicitWidth: root.contentWidth > 0 ? root.contentWidth - 2 : slot.implicitWidth
        implicitHeight: Math.min(358, slot.implicitHeight)

        ContentBox {
            id: slot

            anchors.fill: parent
            clip: true
        }
    }
}
