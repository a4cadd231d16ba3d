import QtQuick
import Orvo.EditorModel
import Orvo.EditorPlayer
import Orvo.Kit

/// The editor's transport: topics, speed, play, skips and the time, with the caller's views at both ends.
Item {
    id: root

    required property OrvoAudioPlayerState player
    /// The step of the guided tour that explains the topic buttons.
    property string topicsOnboardingId
    property alias leading: leadingSlot.data
    property alias trailing: transport.trailing

    component TopicButton: OrvoIconButton {
        iconColor: Theme.iconPrimary
        tooltipPosition: OrvoTooltipPosition.Top
    }

    implicitHeight: 28

    PlaybackTransport {
        id: transport

        width: root.width - 8
        height: root.height
        visible: root.player.ready
        isPlaying: root.player.active
        position: root.player.position
        duration: root.player.duration
        skipBackLabel: root.player.strings.skipBack
        skipForwardLabel: root.player.strings.skipForward
        playLabel: root.player.strings.play
        pauseLabel: root.player.strings.pause
        onPlayPause: root.player.playPause()
        onSkipBack: root.player.skipBack()
        onSkipForward: root.player.skipForward()
        leading: [
            Row {
                anchors.verticalCenter: parent?.verticalCenter
                visible: root.player.hasTopics
                spacing: 8

                TopicButton {
                    objectName: "previousTopic"
                    icon: "chevron_double_left"
                    tooltip: root.player.strings.previousTopic
                    shortcut: EditorKeys.of(EditorCommand.PreviousTopic)
                    usable: root.player.hasPreviousTopic
                    onClicked: root.player.goToPreviousTopic()
                }
                TopicButton {
                    objectName: "nextTopic"
                    icon: "chevron_double_right"
                    tooltip: root.player.strings.nextTopic
                    shortcut: EditorKeys.of(EditorCommand.NextTopic)
                    usable: root.player.hasNextTopic
                    onClicked: root.player.goToNextTopic()
                }
                OnboardingTarget {
                    stepId: root.topicsOnboardingId
                }
            },
            TransportValuePill {
                objectName: "speed"
                anchors.verticalCenter: parent?.verticalCenter
                label: root.player.speedLabel
                tooltip: root.player.strings.playbackSpeed
                onClicked: root.player.changeSpeed()
            },
            Row {
                id: leadingSlot

                anchors.verticalCenter: parent?.verticalCenter
                spacing: 8
            }
        ]
    }
}
