pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.EditorPlayer
import Orvo.Kit
import Orvo.MultitrackViews

/// Play and skips of a preparation, how loud it is, and the zoom of its timeline.
Item {
    id: root

    required property AccountHolders account
    required property MultitrackViewport view
    required property bool interactive

    signal playPause

    implicitHeight: 28

    PlaybackTransport {
        id: row

        readonly property MultitrackCubit multitrack: root.account.multitrack

        // Never so narrow that its parts lie over each other.
        width: Math.max(660, root.width)
        scale: root.width / width
        transformOrigin: Item.Left
        isPlaying: row.multitrack.playing
        position: root.view.playhead
        duration: root.view.duration
        canPlay: root.interactive
        skipBackLabel: "Back 5 seconds"
        skipForwardLabel: "Forward 5 seconds"
        onPlayPause: root.playPause()
        onSkipBack: row.multitrack.seek(Math.max(0, row.multitrack.position - 5))
        onSkipForward: row.multitrack.seek(Math.min(root.view.duration, row.multitrack.position + 5))
        leading: [
            Lazy {
                anchors.verticalCenter: parent?.verticalCenter
                width: implicitWidth
                height: implicitHeight
                active: root.account.audioSettings !== null

                TransportVolumeButton {
                    objectName: "monitorVolume"
                    level: root.account.audioSettings.levelPercent
                    usable: root.account.audioSettings.status === AudioSettingsStatus.Ready
                    title: "Monitor volume"
                    onPreviewed: percent => root.account.audioSettings.previewLevel(percent)
                    onCommitted: percent => root.account.audioSettings.commitLevel(percent)
                }
            },
            MixOutputMeter {
                anchors.verticalCenter: parent?.verticalCenter
                multitrack: row.multitrack
            }
        ]
        trailing: ZoomSliderControl {
            anchors.verticalCenter: parent?.verticalCenter
            enabled: root.interactive
            percent: root.view.zoomPercent
            canZoomIn: root.view.canZoomIn
            canZoomOut: root.view.canZoomOut
            onChanged: percent => root.view.zoomTo(percent)
            onZoomIn: root.view.zoomIn()
            onZoomOut: root.view.zoomOut()
        }
    }
}
