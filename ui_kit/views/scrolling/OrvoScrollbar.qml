import QtQuick
import Orvo.Kit

/// The scroll bar of every scroll view: `OrvoScrollbar { view: list }` lays itself along the list's edge and
/// lets it scroll by wheel. A view that scrolls by itself gives the three lengths and follows `moved`.
ScrollThumbArea {
    id: root

    property Flickable view
    /// The thumb shows while this is true, and for a moment longer.
    property bool hovered: pointer.hovered

    QtObject {
        id: values

        /// Where the view stands when it shows the beginning.
        readonly property real first: !root.view ? 0 : root.horizontal ? root.view.originX - root.view.leftMargin : root.view.originY - root.view.topMargin
        readonly property int thickness: root.underPointer || root.dragging ? 6 : 4
        readonly property real strength: root.dragging ? (Theme.dark ? 0.75 : 0.6) : root.underPointer ? (Theme.dark ? 0.65 : 0.5) : Theme.dark ? 0.3 : 0.2
        property bool thumbVisible: false
    }

    x: root.view && !root.horizontal ? root.view.width - width : 0
    y: root.view && root.horizontal ? root.view.height - height : 0
    z: 1
    width: root.view && root.horizontal ? root.view.width : 10
    height: root.view && !root.horizontal ? root.view.height : 10
    enabled: root.thumbLength > 0
    contentLength: !root.view ? 0 : root.horizontal ? root.view.leftMargin + root.view.contentWidth + root.view.rightMargin : root.view.topMargin + root.view.contentHeight + root.view.bottomMargin
    viewLength: !root.view ? 0 : root.horizontal ? root.view.width : root.view.height
    position: !root.view ? 0 : (root.horizontal ? root.view.contentX : root.view.contentY) - values.first
    Component.onCompleted: {
        values.thumbVisible = root.hovered;
        if (root.view)
            root.parent = root.view;
    }
    onMoved: position => {
        if (root.view && root.horizontal)
            root.view.contentX = values.first + position;
        else if (root.view)
            root.view.contentY = values.first + position;
    }
    onHoveredChanged: {
        hide.stop();
        if (root.hovered)
            values.thumbVisible = true;
        else
            hide.start();
    }

    WheelScrolling {
        view: root.view
        onScrolled: root.moved(root.position)
    }
    HoverHandler {
        id: pointer

        parent: root.view ? root.view : root
    }
    Timer {
        id: hide

        interval: 600
        onTriggered: values.thumbVisible = false
    }
    Rectangle {
        x: root.horizontal ? root.thumbStart : root.width - width - 2
        y: root.horizontal ? root.height - height - 2 : root.thumbStart
        width: root.horizontal ? root.thumbLength : values.thickness
        height: root.horizontal ? values.thickness : root.thumbLength
        radius: values.thickness / 2
        color: Theme.textPrimary
        opacity: values.thumbVisible || root.dragging ? values.strength : 0

        Behavior on opacity {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 200
            }
        }
    }
}
