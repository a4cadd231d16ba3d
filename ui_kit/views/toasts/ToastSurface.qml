import QtQuick
import Orvo.Kit

/// The box of a notice, around one view.
ContentBox {
    id: root

    property color backgroundColor: Theme.bg2
    property color borderColor: Theme.borderDefault

    padding: 16

    data: RaisedBox {
        anchors.fill: parent
        color: root.backgroundColor
        borderColor: root.borderColor

        PointerShield {}
    }
}
