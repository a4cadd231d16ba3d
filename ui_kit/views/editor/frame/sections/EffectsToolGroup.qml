import QtQuick
import Orvo.Kit

/// A framed column of effects.
Rectangle {
    id: root

    default property alias sections: column.data

    implicitHeight: column.implicitHeight + 32
    radius: 20
    color: Theme.bg2

    Column {
        id: column

        x: 16
        y: 16
        width: root.width - 32
        spacing: 24
    }
}
