import QtQuick
import Orvo.Kit
import Orvo.TourViews

/// One step of a tour: the window is dimmed but for one view, and a bubble beside it says what it is for. A click
/// anywhere else goes on.
Item {
    id: root

    required property OnboardingArea area

    QtObject {
        id: values

        readonly property rect hole: {
            const lit = root.area.spotlight;
            const left = Math.max(0, lit.x - 6), top = Math.max(0, lit.y - 6);
            return Qt.rect(left, top, Math.min(root.width, lit.x + lit.width + 6) - left, Math.min(root.height, lit.y + lit.height + 6) - top);
        }
        /// Wide enough to reach every corner from anywhere.
        readonly property int reach: Math.ceil(root.width + root.height)
        readonly property coachMarkPlacement place: CoachMarks.place(root.area.spotlight, Qt.size(bubble.width, bubble.height), root.area.direction, Qt.size(root.width, root.height))
    }

    clip: true

    PointerShield {
        onClicked: root.area.advance()
    }
    // The dimmed rest is this rectangle's border, and its inner corners are the hole's.
    Rectangle {
        x: values.hole.x - values.reach
        y: values.hole.y - values.reach
        width: values.hole.width + 2 * values.reach
        height: values.hole.height + 2 * values.reach
        radius: values.reach + 8
        color: "transparent"
        border.width: values.reach
        border.color: Theme.scrim
    }
    CoachMarkPopover {
        id: bubble

        objectName: "coachMark"
        x: Math.round(values.place.offset.x)
        y: Math.round(values.place.offset.y)
        width: implicitWidth
        height: implicitHeight
        title: root.area.title
        body: root.area.body
        icon: root.area.icon
        direction: values.place.direction
        caretCenter: values.place.caretCenter
        showCaret: values.place.showCaret
        primaryLabel: root.area.isLast ? "Done" : "Next"
        onPrimary: root.area.advance()
        onSkipped: root.area.tours.skipTour()
    }
}
