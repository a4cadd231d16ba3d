pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// What stands above the list of the storage page: the disk, who uses it, and the button that frees the most.
Column {
    id: root

    required property StorageContents contents

    leftPadding: 12
    rightPadding: 12
    bottomPadding: 12
    spacing: 16

    QtObject {
        id: values

        readonly property real width: root.width - 24
        readonly property list<color> legend: [Theme.brandPrimary, Theme.bg4, Theme.bg2]
    }
    Item {
        width: values.width
        height: texts.height

        IconTile {
            id: tile

            icon: "local_drive"
        }
        Column {
            id: texts

            anchors.left: tile.right
            anchors.leftMargin: 12
            anchors.right: refresh.left
            anchors.rightMargin: 12

            OrvoText {
                objectName: "freeSpace"
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.headerL
                text: root.contents.freeText
            }
            OrvoText {
                width: parent.width
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.contents.totalText
            }
        }
        OrvoIconButton {
            id: refresh

            objectName: "refreshStorage"
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Inline
            icon: "refresh"
            tooltip: "Refresh"
            usable: !root.contents.busy
            loading: root.contents.refreshing
            onClicked: root.contents.refresh()
        }
    }
    Lazy {
        width: values.width
        active: root.contents.totalBytes > 0

        OrvoStorageBar {
            totalBytes: root.contents.totalBytes
            freeBytes: root.contents.freeBytes
            appBytes: root.contents.appBytes
        }
    }
    Flow {
        width: values.width
        spacing: 16

        Repeater {
            model: root.contents.legend

            Row {
                id: item

                required property int index
                required property string modelData

                spacing: 6

                Rectangle {
                    anchors.verticalCenter: parent.verticalCenter
                    width: 8
                    height: 8
                    radius: 4
                    color: values.legend[item.index]
                }
                OrvoText {
                    look: TextStyles.bodyRegularXS
                    color: Theme.textSecondary
                    text: item.modelData
                }
            }
        }
    }
    Flow {
        width: values.width
        topPadding: 24
        spacing: 12

        OrvoText {
            width: Math.min(implicitWidth, values.width)
            wrapMode: Text.Wrap
            look: TextStyles.headerL
            text: "Recordings Stored on This Device"
            Accessible.role: Accessible.Heading
        }
        Row {
            spacing: 12

            OrvoText {
                objectName: "storedCount"
                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.contents.countText
            }
            OrvoButton {
                objectName: "removeAllCopies"
                size: ButtonSize.Small
                variant: ButtonVariant.Secondary
                label: "Remove All"
                usable: !root.contents.busy && !root.contents.isEmpty
                loading: root.contents.removing
                onClicked: root.contents.removeAll()
            }
        }
    }
    OrvoText {
        visible: root.contents.removing
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "Removing local copies…"
        Accessible.role: Accessible.Notification
        Accessible.name: text
    }
    Column {
        objectName: "nothingStored"
        visible: root.contents.isEmpty && !root.contents.removing
        width: values.width
        topPadding: 32
        spacing: 8

        IconTile {
            anchors.horizontalCenter: parent.horizontalCenter
            icon: "cloud_download"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.bodyMediumM
            text: "Nothing stored on this PC"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Every recording in your library is preview only right now. Open a recording and choose Download when you want to play, edit or export it."
        }
    }
}
