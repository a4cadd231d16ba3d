import QtQuick
import Orvo.Kit

/// The surface of an anchored picker: it cuts the picker's view off at its edges, and is at most 360 high.
PopoverBackground {
    id: root

    required property Component view
    property real contentWidth: 0

    padding: 1

    Item {
        implicitWidth: root.contentWidth > 0 ? root.contentWidth - 2 : content.implicitWidth
        implicitHeight: Math.min(358, content.implicitHeight)
        clip: true

        Lazy {
            id: content

            anchors.fill: parent
            view: root.view
        }
    }
}
