import QtQuick
import Orvo.Kit

/// A list on a page of the right pane, below its title and the number of its items.
Column {
    id: root

    required property string title
    required property int count
    property bool busy: false
    /// What that waits for.
    property string hint
    /// At the end of the title's line.
    property alias trailing: trailingSlot.data
    property alias itemSpacing: list.spacing
    default property alias items: list.data

    spacing: 24

    Item {
        width: parent.width
        height: Math.max(heading.height, trailingSlot.height)

        Row {
            id: heading

            x: 12
            anchors.verticalCenter: parent.verticalCenter
            spacing: 8

            OrvoText {
                id: name

                look: TextStyles.headerL
                text: root.title
                Accessible.role: Accessible.Heading
            }
            OrvoText {
                objectName: "itemCount"
                visible: root.count > 0
                anchors.baseline: name.baseline
                color: Theme.textSecondary
                text: String(root.count)
            }
            ProgressSpinner {
                visible: root.busy
                anchors.verticalCenter: parent.verticalCenter
                width: 16
                height: 16
            }
        }
        Row {
            id: trailingSlot

            anchors.right: parent.right
            anchors.rightMargin: 12
            anchors.verticalCenter: parent.verticalCenter
        }
    }
    OrvoText {
        objectName: "loadingHint"
        x: 12
        width: parent.width - 24
        visible: text !== ""
        color: Theme.textSecondary
        text: root.hint
    }
    Column {
        id: list

        width: parent.width
        visible: root.count > 0
    }
}
