import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// Stands where the folders will be. A recording that is dropped on it asks for a new folder.
OrvoDashedBorder {
    id: root

    readonly property int changeTime: Motion.reduced ? 0 : 140

    signal createRequested(recordingId: string)

    implicitHeight: rest.height + 32
    radius: 12
    color: drop.containsDrag ? Theme.brandPrimary : Theme.borderDefault

    Rectangle {
        anchors.fill: parent
        z: -1
        radius: 12
        color: Theme.bg1
        opacity: drop.containsDrag ? 1 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: root.changeTime
                easing.type: Easing.OutQuad
            }
        }
    }
    Column {
        id: rest

        x: 16
        y: 16
        width: parent.width - 32
        spacing: 4
        opacity: drop.containsDrag ? 0 : 1
        visible: opacity > 0

        Behavior on opacity {
            NumberAnimation {
                duration: root.changeTime
            }
        }
        Rectangle {
            width: 32
            height: 32
            radius: 8
            color: Theme.sidebarRailRowActive
            border.color: Theme.borderSubtle

            OrvoIcon {
                anchors.centerIn: parent
                name: "folder_plus"
                size: OrvoIconSize.Small
                color: Theme.textSecondary
            }
        }
        Item {
            width: 1
            height: 4
        }
        OrvoText {
            look: TextStyles.bodySemiBoldS
            text: "No folders"
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: "Group recordings by show, client or season."
        }
        Item {
            width: 1
            height: 4
        }
        OrvoButton {
            objectName: "createFirstFolder"
            size: ButtonSize.Small
            variant: ButtonVariant.Secondary
            icon: "plus"
            label: "New folder"
            trailing: OrvoText {
                look: TextStyles.bodyRegularXS
                color: Theme.textSecondary
                text: OrvoShortcuts.of("Ctrl+Shift+N").display
            }
            onClicked: root.createRequested("")
        }
    }
    Column {
        anchors.centerIn: parent
        width: Math.min(200, parent.width - 32)
        spacing: 4
        scale: Math.min(1, (root.height - 16) / height)
        opacity: drop.containsDrag ? 1 : 0
        visible: opacity > 0

        Behavior on opacity {
            NumberAnimation {
                duration: root.changeTime
            }
        }
        OrvoDropIllustration {
            anchors.horizontalCenter: parent.horizontalCenter
            icon: "equalizer"
            iconStrokeScale: 0.8
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.bodySemiBoldS
            text: "Drop to create a folder"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: "The recording moves into a new folder you can name."
        }
    }
    DropArea {
        id: drop

        anchors.fill: parent
        keys: ["recording"]
        onDropped: drop => root.createRequested((drop.source as CardDrag).recordingId)
    }
}
