import QtQuick
import Orvo.Kit

/// The standard surface of dialogs, around one view.
ContentBox {
    id: root

    padding: 24

    data: RaisedBox {
        anchors.fill: parent
        radius: Theme.cardRadius
        color: Theme.bg1
        borderColor: Theme.dark ? Theme.borderSubtle : Theme.bg1
    }
}
