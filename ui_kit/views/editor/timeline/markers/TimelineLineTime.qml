import QtQuick
import Orvo.EditorTimeline

/// The time of a line in a timeline. It stands at the line's right, and where the view ends at its left.
TimelineTimestampChip {
    id: root

    /// The line's middle in the view, and half of its width.
    required property real lineX
    required property real half
    /// The width of the view.
    required property real room
    /// Its left and right edge in the view.
    readonly property point span: Qt.point(values.left, values.left + root.width)

    x: values.left

    QtObject {
        id: values

        readonly property real beside: root.half + 4
        readonly property bool fits: root.lineX + values.beside + root.width <= root.room
        readonly property real left: values.fits ? root.lineX + values.beside : root.lineX - values.beside - root.width
    }
}
