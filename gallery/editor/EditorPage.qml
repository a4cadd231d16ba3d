pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPlayer
import Orvo.EditorTimeline
import Orvo.GalleryEditor
import Orvo.Kit

/// The editor's views over a sample recording in the real engine.
Rectangle {
    id: root

    width: 1240
    height: 520
    color: Theme.bg0

    GalleryEditor {
        id: editor
    }
    OrvoButton {
        objectName: "collapse"
        x: 16
        y: 16
        variant: ButtonVariant.Secondary
        label: lanes.collapsed ? "Expand" : "Collapse"
        onClicked: lanes.collapsed = !lanes.collapsed
    }
    OrvoAudioPlayer {
        x: 16
        y: lanes.y - height - 12
        width: root.width - 32
        player: editor.player
        leading: TransportVolumeButton {
            objectName: "volume"
            level: editor.volume
            onPreviewed: percent => editor.volume = percent
        }
        trailing: ZoomSliderControl {
            percent: editor.zoomPercent(lanes.zoom, root.width)
            onChanged: percent => lanes.zoom = editor.pixelsPerSecondAt(percent, root.width)
            onZoomIn: lanes.zoomBy(1.25)
            onZoomOut: lanes.zoomBy(0.8)
        }
    }
    Lazy {
        id: lanes

        property bool collapsed: false
        property real zoom: 10
        property real progress: collapsed ? 0 : 1

        function zoomBy(factor: real) {
            const bounds = [editor.pixelsPerSecondAt(0, root.width), editor.pixelsPerSecondAt(100, root.width)];
            lanes.zoom = Math.max(bounds[0], Math.min(bounds[1], lanes.zoom * factor));
        }

        Behavior on progress {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 200
            }
        }

        active: editor.ready
        y: root.height - height
        width: root.width
        height: implicitHeight
        onActiveChanged: lanes.zoom = editor.firstPixelsPerSecond(root.width)

        VideoTimeline {
            objectName: "timeline"
            timeline: editor
            scrollSync: editor.scrollSync
            pixelsPerSecond: lanes.zoom
            progress: lanes.progress
            onZoomIn: lanes.zoomBy(1.25)
            onZoomOut: lanes.zoomBy(0.8)
        }
    }
}
