import QtQuick
import Orvo.Kit

/// The box of a notice, around one view.
ContentBox {
    id: root

    property color backgroundColor: Theme.bg2
    property color borderColor: Theme.borderDefault

    padding: 16

    data: [
        BoxShadow {
            anchors.fill: parent
            radius: 12
            blur: 20
            color: "#590A0D12"
        },
        Rectangle {
            anchors.fill: parent
            radius: 12
            color: root.backgroundColor
            border.color: root.borderColor
        }
    ]
}
