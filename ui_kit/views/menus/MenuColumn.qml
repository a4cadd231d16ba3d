import QtQuick
import Orvo.Kit

/// The rows of a menu, one below the other. It asks for the width of the widest, scrolls where they don't fit,
/// and keeps the one that has the focus in sight.
Flickable {
    id: root

    default property alias rows: column.data
    property alias spacing: column.spacing
    readonly property real widest: Array.from(column.children).reduce((width, row) => Math.max(width, row.implicitWidth), 0)

    implicitWidth: root.widest
    implicitHeight: column.implicitHeight
    contentHeight: column.implicitHeight
    clip: root.contentHeight > root.height
    onHeightChanged: values.showFocused()

    flickableData: [
        QtObject {
            id: values

            readonly property Item focused: root.Window.activeFocusItem

            function showFocused() {
                const row = values.focused;
                if (row?.parent === column)
                    root.contentY = Math.max(0, row.y + row.height - root.height, Math.min(root.contentY, row.y, root.contentHeight - root.height));
            }

            onFocusedChanged: values.showFocused()
        },
        OrvoScrollbar {
            view: root
        },
        Column {
            id: column

            width: root.width
            spacing: 2
        }
    ]
}
