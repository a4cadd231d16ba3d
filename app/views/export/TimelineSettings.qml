import QtQuick
import Orvo.AppExport
import Orvo.Kit
import Orvo.ShellViews

/// What a timeline is, and the video that it refers to.
Column {
    id: root

    required property SourceVideo video

    component Explanation: Column {
        id: explanation

        required property string title
        required property string text

        width: parent.width
        spacing: 4

        OrvoText {
            look: TextStyles.bodyMediumM
            text: explanation.title
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: explanation.text
        }
    }

    spacing: 16

    Explanation {
        title: "OpenTimelineIO"
        text: "Export an OpenTimelineIO package for use in compatible post-production and editing workflows."
    }
    LinkText {
        look: TextStyles.bodyRegularS
        color: Theme.brandPrimary
        text: "Learn more about OpenTimelineIO"
        onClicked: ExternalLinks.openOpenTimeline()
    }
    Explanation {
        title: "Source Video"
        text: "Select the original source video to link with your exported timeline when opening it in a video editor."
    }
    DropArea {
        id: dropped

        visible: !root.video.chosen
        width: parent.width
        height: zone.height
        keys: ["text/uri-list"]
        // Never a move: after one the file manager deletes the user's file.
        onEntered: drag => drag.accept(Qt.CopyAction)
        onDropped: drop => {
            drop.accept(Qt.CopyAction);
            root.video.drop(drop.urls);
        }

        OrvoDropZone {
            id: zone

            objectName: "videoDropZone"
            width: parent.width
            verticalPadding: 16
            highlighted: dropped.containsDrag
            icon: "video_camera"
            title: "Select a source video"
            label: "Select a source video"
            canTap: true
            onClicked: root.video.choose()
        }
    }
    Rectangle {
        visible: root.video.chosen
        width: parent.width
        height: 112
        radius: 16
        color: Theme.bg2

        Rectangle {
            id: tile

            x: 12
            y: 12
            width: 40
            height: 40
            radius: 12
            color: Theme.bg3

            OrvoIcon {
                anchors.centerIn: parent
                name: "video_camera"
            }
        }
        OrvoText {
            objectName: "videoName"
            anchors.verticalCenter: tile.verticalCenter
            x: 64
            width: parent.width - 116
            elide: Text.ElideMiddle
            text: root.video.name
        }
        OrvoIconButton {
            objectName: "detachVideo"
            anchors.verticalCenter: tile.verticalCenter
            anchors.right: parent.right
            anchors.rightMargin: 12
            icon: "close"
            tooltip: "Remove video"
            onClicked: root.video.detach()
        }
        Rectangle {
            x: 12
            y: 64
            width: parent.width - 24
            height: 1
            color: Theme.borderSubtle
        }
        OrvoText {
            id: rate

            x: 12
            y: 78
            color: Theme.textSecondary
            text: "Frame rate"
        }
        OrvoText {
            objectName: "frameRate"
            anchors.right: parent.right
            anchors.rightMargin: 12
            y: rate.y
            text: root.video.frameRate
        }
    }
}
