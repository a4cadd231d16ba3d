import QtQuick
import Orvo.EditorShell
import Orvo.Kit

/// The edge by which the timeline is opened and closed.
MouseArea {
    id: root

    required property TimelineCollapse collapse

    height: 14
    hoverEnabled: true
    preventStealing: true
    cursorShape: Qt.SizeVerCursor
    Accessible.role: Accessible.Button
    Accessible.name: root.collapse.expanded ? "Collapse the timeline" : "Expand the timeline"
    Accessible.onPressAction: root.collapse.toggle()
    onPressed: mouse => hand.press(root.mapToItem(null, mouse.x, mouse.y).y)
    onPositionChanged: mouse => {
        if (root.pressed)
            hand.move(root.mapToItem(null, mouse.x, mouse.y).y);
    }
    onReleased: hand.release()
    onCanceled: hand.release()

    QtObject {
        id: hand

        property real from
        property real last
        property real lastTime
        property real velocity
        property bool drags

        function press(y: real) {
            hand.from = hand.last = y;
            hand.lastTime = Date.now();
            hand.velocity = 0;
            hand.drags = false;
        }
        function move(y: real) {
            if (!hand.drags && Math.abs(y - hand.from) < 4)
                return;
            if (!hand.drags)
                root.collapse.beginDrag(hand.from);
            hand.drags = true;
            const now = Date.now();
            if (now > hand.lastTime)
                hand.velocity = (y - hand.last) * 1000 / (now - hand.lastTime);
            hand.last = y;
            hand.lastTime = now;
            root.collapse.dragTo(y);
        }
        function release() {
            const rested = Date.now() - hand.lastTime > 100;
            if (hand.drags)
                root.collapse.endDrag(rested ? 0 : hand.velocity);
            else
                root.collapse.toggle();
        }
    }
    Rectangle {
        anchors.centerIn: parent
        width: 24
        height: 2
        radius: 2
        color: root.containsMouse || root.pressed ? Theme.iconPrimary : Theme.bg5

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
                easing.type: Easing.OutQuad
            }
        }
    }
}
