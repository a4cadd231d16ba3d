pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A recording in which a person is heard, with their part in it and who else is there.
Rectangle {
    id: root

    required property AccountHolders account
    required property contactAppearance appearance

    readonly property recording recording: root.appearance.recording

    objectName: "appearance " + root.recording.title
    implicitHeight: column.implicitHeight + 32
    radius: 8
    color: hover.hovered || menu.shown ? Theme.hoverElevation(Theme.bg2) : Theme.bg2
    Accessible.role: Accessible.ListItem
    Accessible.name: root.recording.title
    Accessible.onPressAction: root.account.detailPane.pushRecording(root.recording)

    HoverHandler {
        id: hover

        cursorShape: Qt.PointingHandCursor
    }
    TapHandler {
        onTapped: root.account.detailPane.pushRecording(root.recording)
    }
    TapHandler {
        acceptedButtons: Qt.RightButton
        onTapped: menu.open()
    }
    Column {
        id: column

        x: 16
        y: 16
        width: parent.width - 32
        spacing: 12

        Item {
            width: parent.width
            height: 24

            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                width: role.x - 8
                elide: Text.ElideRight
                maximumLineCount: 1
                text: root.recording.title
            }
            Rectangle {
                id: role

                x: parent.width - width - (dots.visible ? dots.width + 8 : 0)
                anchors.verticalCenter: parent.verticalCenter
                width: label.implicitWidth + 16
                height: label.implicitHeight + 4
                radius: height / 2
                color: Theme.bg4

                OrvoText {
                    id: label

                    objectName: "roleLabel"
                    anchors.centerIn: parent
                    look: TextStyles.bodyMediumXS
                    text: root.appearance.isHost ? "Host" : "Guest"
                }
            }
            OrvoIconButton {
                id: dots

                objectName: "appearanceActions"
                anchors.right: parent.right
                visible: hover.hovered || menu.shown
                icon: "dots_menu"
                size: OrvoIconButtonSize.Inline
                Accessible.name: "Actions"
                onClicked: menu.shown ? menu.dismiss() : menu.open()

                ActionPopover {
                    id: menu

                    function open() {
                        menu.groups = root.account.podcastActions.menuActions(root.recording, root);
                        menu.show();
                    }
                }
            }
        }
        PodcastMetadata {
            width: parent.width
            folders: root.account.folders
            recording: root.recording
        }
        OrvoText {
            width: parent.width
            visible: text !== ""
            look: TextStyles.bodyRegularS
            wrapMode: Text.Wrap
            elide: Text.ElideRight
            maximumLineCount: 2
            text: root.recording.summary
        }
        Item {
            width: parent.width
            height: 24
            visible: root.appearance.othersLabel !== ""

            // The first person lies on top.
            Repeater {
                model: root.appearance.others

                Rectangle {
                    id: ring

                    required property int index
                    required property contact modelData

                    visible: ring.index < 3
                    x: 18 * ring.index
                    z: -ring.index
                    width: 24
                    height: 24
                    radius: 12
                    color: root.color

                    Avatar {
                        anchors.centerIn: parent
                        size: AvatarSize.Sm
                        name: ring.modelData.displayName
                        color: ContactLook.avatarColor(ring.modelData)
                    }
                }
            }
            OrvoText {
                x: 18 * Math.min(3, root.appearance.others.length) + 14
                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - x
                look: TextStyles.bodyRegularXS
                color: Theme.textSecondary
                elide: Text.ElideRight
                maximumLineCount: 1
                text: root.appearance.othersLabel
            }
        }
    }
}
