pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.WordTiming

/// The word on its waveform: the names of the words above, the strip with the two boundaries below.
Item {
    id: root

    required property WordTimingEdit edit

    QtObject {
        id: values

        readonly property bool ready: !strip.loading && !strip.failed
        readonly property TimingHandleArea active: end.pressed || (end.containsMouse && !start.pressed) ? end : start
    }

    implicitHeight: 78

    Repeater {
        model: strip.labels.length

        Rectangle {
            id: word

            required property int index
            readonly property stripLabel label: strip.labels[word.index]

            x: word.label.x
            width: word.label.width
            height: 26
            radius: 8
            color: "transparent"
            border.color: Theme.borderDefault
            opacity: word.label.opacity

            OrvoText {
                objectName: "wordLabel"
                anchors.verticalCenter: parent.verticalCenter
                x: 4
                width: Math.max(0, parent.width - 8)
                horizontalAlignment: Text.AlignHCenter
                elide: Text.ElideRight
                look: TextStyles.bodyRegularS
                color: word.label.isTarget ? Theme.textPrimary : Theme.textTertiary
                text: word.label.text
            }
        }
    }
    Rectangle {
        y: 30
        width: parent.width
        height: 48
        radius: 8
        color: Theme.bg2

        TimingStripArea {
            id: strip

            objectName: "strip"
            anchors.fill: parent
            visible: values.ready
            edit: root.edit
        }
        ProgressSpinner {
            anchors.centerIn: parent
            visible: strip.loading
            size: ProgressSpinnerSize.Small
        }
        OrvoText {
            anchors.centerIn: parent
            visible: strip.failed
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.edit.strings.waveformLoadFailed
        }
        TimingHandleArea {
            id: start

            objectName: "startHandle"
            visible: values.ready
            start: true
            place: strip.startX
            onSelected: strip.focusHandle(true)
            onMoved: place => strip.moveHandle(true, place)
        }
        TimingHandleArea {
            id: end

            objectName: "endHandle"
            visible: values.ready
            start: false
            place: strip.endX
            onSelected: strip.focusHandle(false)
            onMoved: place => strip.moveHandle(false, place)
        }
    }
    RaisedBox {
        x: Math.round(Math.max(0, Math.min(root.width, values.active.place)) - width / 2)
        y: root.height - 56 - height
        z: 1
        width: tip.width + 32
        height: tip.height + 16
        visible: values.ready && !strip.panning && values.active.active

        Row {
            id: tip

            x: 16
            y: 8
            spacing: 4

            OrvoText {
                look: TextStyles.bodyRegularS
                text: values.active.start ? root.edit.strings.trimStart : root.edit.strings.trimEnd
            }
            OrvoText {
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: values.active.start ? root.edit.strings.trimStartHint : root.edit.strings.trimEndHint
            }
        }
    }
}
