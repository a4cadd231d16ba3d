pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// One segment for each step of an import.
ProgressArea {
    id: root

    /// Each a PipelineStepState.
    required property list<int> steps
    /// How much of the active step is done. While nobody knows, a light sweeps through it.
    property real active: NaN

    value: (Array.from(root.steps).filter(step => step === PipelineStepState.Completed).length + (isNaN(root.active) ? 0 : root.active)) / root.steps.length
    height: 4
    Accessible.role: Accessible.ProgressBar
    Accessible.name: "Import"

    Row {
        spacing: 4

        Repeater {
            model: root.steps.length

            Rectangle {
                id: segment

                required property int index
                readonly property int stepState: root.steps[segment.index]
                readonly property bool isActive: segment.stepState === PipelineStepState.Active

                width: (root.width - 4 * (root.steps.length - 1)) / root.steps.length
                height: 4
                radius: 2
                color: segment.stepState === PipelineStepState.Completed ? Qt.alpha(Theme.brandPrimary, 0.4) : segment.stepState === PipelineStepState.Error ? Theme.error : Theme.bg4
                clip: segment.isActive

                Rectangle {
                    visible: segment.isActive && !isNaN(root.active)
                    width: parent.width * Math.max(0, Math.min(1, root.active))
                    height: 4
                    radius: 2
                    color: Theme.brandPrimary
                }
                Rectangle {
                    id: sweep

                    /// From 0, hidden at the left, to 1, hidden at the right. It rests in the middle.
                    property real way: 0.5

                    visible: segment.isActive && isNaN(root.active)
                    x: sweep.way * (segment.width + width) - width
                    width: 0.35 * segment.width
                    height: 4
                    radius: 2
                    color: Theme.brandPrimary

                    NumberAnimation {
                        target: sweep
                        property: "way"
                        running: sweep.visible && !Motion.reduced
                        from: 0
                        to: 1
                        duration: 1400
                        easing.type: Easing.InOutQuad
                        loops: Animation.Infinite
                    }
                }
            }
        }
    }
}
