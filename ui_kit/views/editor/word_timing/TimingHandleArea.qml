import QtQuick
import Orvo.Kit

/// One boundary of the word on the strip: drag it, or click it and use the arrow keys.
MouseArea {
    id: root

    required property bool start
    /// Where the boundary stands on the strip.
    required property real place
    readonly property bool active: root.containsMouse || root.pressed

    signal selected
    /// The boundary is dragged to this place on the strip.
    signal moved(real place)

    x: root.place - (root.start ? 7 : 12)
    width: 19
    height: parent.height
    hoverEnabled: true
    cursorShape: root.pressed ? Qt.ClosedHandCursor : Qt.SizeHorCursor
    preventStealing: true
    Accessible.role: Accessible.Slider
    Accessible.name: root.start ? "target start" : "target end"
    onPressed: root.selected()
    onPositionChanged: event => {
        if (root.pressed)
            root.moved(root.x + event.x);
    }

    Item {
        x: root.start ? 7 : 0
        width: 12
        height: root.height
        visible: root.active
        clip: true

        Rectangle {
            x: root.start ? 0 : -2
            width: 14
            height: parent.height
            radius: 2
            color: Theme.brandPrimary
            opacity: 0.5
        }
    }
}
