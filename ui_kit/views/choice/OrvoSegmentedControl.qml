pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A row of choices with an indicator that glides to the chosen one. `options` is a list of
/// { value, label, enabled }, the last optional. It reports a choice and shows what `value` says.
Item {
    id: root

    /// What is chosen here, for people who can't see it.
    required property string label
    property var value
    required property var options
    /// Unlike a disabled one it keeps the focus while nothing can be chosen.
    property bool usable: true
    property color indicatorColor: Theme.segmentedSelectedBg
    property color trackColor: Theme.segmentedTrackBg
    property color selectedTextColor: Theme.textPrimary
    property color unselectedTextColor: Theme.textSecondary

    signal changed(value: var)

    QtObject {
        id: values

        readonly property int chosen: Array.from(root.options).findIndex(option => option.value === root.value)
        property vector2d from
        property vector2d target
        property bool shown: false
        property real progress: 1
        readonly property real widest: Math.ceil(TextStyles.widest(TextStyles.bodyRegularS, Array.from(root.options).map(option => option.label)))
        readonly property vector2d span: SelectionGlide.span(values.from, values.target, values.progress)

        function follow() {
            const next = Qt.vector2d(values.chosen, values.chosen + 1);
            glide.stop();
            if (values.chosen >= 0) {
                values.from = values.shown ? values.span : next;
                values.target = next;
                if (values.shown)
                    glide.start();
            }
            values.shown = values.chosen >= 0;
        }
        onChosenChanged: values.follow()
    }

    implicitWidth: (values.widest + 22) * root.options.length + 2
    implicitHeight: row.implicitHeight + 4
    Accessible.role: Accessible.Grouping
    Accessible.name: root.label
    Component.onCompleted: if (!values.shown)
        values.follow()

    NumberAnimation {
        id: glide

        target: values
        property: "progress"
        from: 0
        to: 1
        duration: Motion.reduced ? 0 : 320
    }
    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: root.trackColor
    }
    Rectangle {
        readonly property real pitch: (root.width - 2) / Math.max(1, root.options.length)

        objectName: "orvo_segmented_indicator"
        x: 2 + values.span.x * pitch
        y: 2
        width: Math.max(0, (values.span.y - values.span.x) * pitch - 2)
        height: parent.height - 4
        radius: height / 2
        color: root.indicatorColor
        opacity: values.shown ? 1 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 200
            }
        }
    }
    Row {
        id: row

        x: 2
        y: 2
        spacing: 2

        Repeater {
            model: root.options

            SegmentPill {
                required property int index

                width: (root.width - 2) / root.options.length - 2
                usable: root.usable && (modelData.enabled ?? true)
                selected: index === values.chosen
                coverage: values.shown ? Math.max(0, Math.min(values.span.y, index + 1) - Math.max(values.span.x, index)) : 0
                selectedTextColor: root.selectedTextColor
                unselectedTextColor: root.unselectedTextColor
                onClicked: root.changed(modelData.value)
            }
        }
    }
}
