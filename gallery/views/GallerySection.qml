import QtQuick
import Orvo.Kit

/// The frame of one section: a file `sections/<Family>Section.qml` with this as its root is shown by itself.
/// Its children are GalleryRows.
Rectangle {
    id: root

    default property alias content: column.data
    property string title

    width: 1000
    implicitHeight: Math.ceil(column.implicitHeight) + 64
    color: Theme.bg0

    Column {
        id: column

        x: 32
        y: 32
        width: parent.width - 64
        spacing: 24

        OrvoText {
            look: TextStyles.headerL
            text: root.title
        }
    }
}
