import QtQuick
import Orvo.Kit
import Orvo.EditorTimeline

/// The timeline as a thin bar: where the playhead is in the recording. A click or a drag moves it.
CollapsedBarArea {
    id: root

    readonly property real reach: Math.max(root.width - 12, 0) * root.progress

    height: 16
    Accessible.role: Accessible.Slider
    Accessible.name: "Playhead"

    Rectangle {
        y: 6
        width: root.width
        height: 4
        radius: 2
        color: Theme.bg5
    }
    Rectangle {
        y: 6
        width: 6 + root.reach
        height: 4
        radius: 2
        color: Theme.dark ? "#EBEBEB" : "#767676"
    }
    BoxShadow {
        anchors.fill: thumb
        radius: 6
        blur: 20
        color: Theme.tooltipShadow
    }
    Rectangle {
        id: thumb

        x: root.reach
        y: 2
        width: 12
        height: 12
        radius: 6
        color: Theme.dark ? "#FCFCFC" : "#303030"
    }
    // Stands in the window itself, so that nothing around the bar covers it or cuts it off.
    TooltipBox {
        id: bubble

        function place() {
            if (!bubble.visible)
                return;
            const left = Math.max(0, Math.min(root.pointerX - bubble.width / 2, root.width - bubble.width));
            const corner = root.mapToItem(bubble.parent, left, -8 - bubble.height);
            bubble.x = Math.round(corner.x);
            bubble.y = Math.round(corner.y);
        }

        objectName: "barTime"
        parent: root.Window.contentItem
        z: 1
        width: implicitWidth
        height: implicitHeight
        visible: root.visible && root.timeShown
        text: root.time
        onVisibleChanged: bubble.place()
        onWidthChanged: bubble.place()

        Connections {
            target: root
            function onPointerChanged() {
                bubble.place();
            }
        }
    }
}
