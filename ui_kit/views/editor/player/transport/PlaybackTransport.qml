import QtQuick
import Orvo.EditorModel
import Orvo.EditorPlayer
import Orvo.Kit

/// Play, skips and the time, with the caller's views at both ends. The play button stands in the middle, as long as there is room.
Item {
    id: root

    property bool isPlaying: false
    required property real position
    required property real duration
    /// Otherwise the buttons do nothing.
    property bool canPlay: true
    property string skipBackLabel: "Skip back 15s"
    property string skipForwardLabel: "Skip forward 15s"
    property string playLabel: "Play"
    property string pauseLabel: "Pause"
    property alias leading: leadingSlot.data
    property alias trailing: trailingSlot.data

    signal playPause
    signal skipBack
    signal skipForward

    component TransportButton: OrvoIconButton {
        anchors.verticalCenter: parent?.verticalCenter
        iconSize: OrvoIconSize.Regular
        iconColor: Theme.iconPrimary
        tooltipPosition: OrvoTooltipPosition.Top
    }

    implicitHeight: 28

    Row {
        id: leadingSlot

        anchors.verticalCenter: parent.verticalCenter
        spacing: 8
    }
    TransportButton {
        id: back

        objectName: "skipBack"
        anchors.right: play.left
        anchors.rightMargin: 4
        icon: "skip_back_fill"
        usable: root.canPlay
        tooltip: root.skipBackLabel
        onClicked: root.skipBack()
    }
    TransportButton {
        id: play

        objectName: "playPause"
        x: Math.max(Math.min((parent.width - width) / 2, trailingSlot.x - 8 - time.width - 8 - forward.width - 4 - width), leadingSlot.width + 8 + back.width + 4)
        icon: root.isPlaying ? "pause" : "play_bold"
        usable: root.canPlay
        tooltip: root.isPlaying ? root.pauseLabel : root.playLabel
        shortcut: EditorKeys.of(EditorCommand.TogglePlayback)
        onClicked: root.playPause()
    }
    TransportButton {
        id: forward

        objectName: "skipForward"
        anchors.left: play.right
        anchors.leftMargin: 4
        icon: "skip_forward_fill"
        usable: root.canPlay
        tooltip: root.skipForwardLabel
        onClicked: root.skipForward()
    }
    TimelineTimeCounter {
        id: time

        objectName: "playedTime"
        anchors.left: forward.right
        anchors.leftMargin: 8
        anchors.verticalCenter: parent.verticalCenter
        position: root.position
        duration: root.duration
    }
    Row {
        id: trailingSlot

        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        spacing: 8
    }
}
