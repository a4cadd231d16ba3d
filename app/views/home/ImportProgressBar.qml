pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// One segment for each step of an import.
Row {
    id: root

    /// Each a PipelineStepState.
    required property list<int> steps
    /// How much of the active step is done. Not a number: nobody knows, and a light sweeps through it.
    property real activeProgress: NaN

    height: 4
    spacing: 4
    Accessible.role: Accessible.ProgressBar

    Repeater {
        model: root.steps.length

        Rectangle {
            id: segment

            required property int index
            readonly property int state_: root.steps[segment.index]
            readonly property bool isActive: segment.state_ === PipelineStepState.Active

            width: (root.width - root.spacing * (root.steps.length - 1)) / root.steps.length
            height: 4
            radius: 2
            color: segment.state_ === PipelineStepState.Completed ? Qt.alpha(Theme.brandPrimary, 0.4) : segment.state_ === PipelineStepState.Error ? Theme.error : Theme.bg4
            clip: segment.isActive

            Rectangle {
                visible: segment.isActive && !isNaN(root.activeProgress)
                width: parent.width * Math.max(0, Math.min(1, root.activeProgress))
                height: 4
                radius: 2
                color: Theme.brandPrimary
            }
            Rectangle {
                id: sweep

                visible: segment.isActive && isNaN(root.activeProgress)
                width: 0.35 * parent.width
                height: 4
                radius: 2
                color: Theme.brandPrimary

                NumberAnimation on x {
                    running: sweep.visible
                    from: -0.35 * segment.width
                    to: segment.width
                    duration: 1400
                    easing.type: Easing.InOutQuad
                    loops: Animation.Infinite
                }
            }
        }
    }
}
