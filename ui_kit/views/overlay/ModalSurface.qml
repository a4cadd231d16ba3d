import QtQuick
import Orvo.Kit

/// The standard surface of dialogs, around one view.
ContentBox {
    id: root

    padding: 24

    data: [
        BoxShadow {
            anchors.fill: parent
            radius: 16
            blur: 20
            color: "#590A0D12"
        },
        Rectangle {
            anchors.fill: parent
            radius: 16
            color: Theme.bg1
            border.color: Theme.dark ? Theme.borderSubtle : "transparent"
        }
    ]
}
