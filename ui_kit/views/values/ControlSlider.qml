import QtQuick
import Orvo.Kit

/// A slider over a range of numbers: drag it, click on its track, or use the arrow keys, Home and End.
/// Its track is a level meter.
ControlSliderArea {
    id: root

    property string label: "Control slider"
    /// From 0 to 1. NaN shows an empty track.
    property alias level: track.level
    /// Shown above the track, in a line 24 pixels high.
    property alias header: headerRow.data
    // The names under which screen readers ask for the range.
    readonly property real minimumValue: root.min
    readonly property real maximumValue: root.max
    readonly property real stepSize: root.step

    implicitWidth: 200
    implicitHeight: (values.hasHeader ? 36 : 0) + 12
    Accessible.role: Accessible.Slider
    Accessible.name: root.label
    Accessible.description: root.valueText
    Component.onDestruction: root.endGesture()

    QtObject {
        id: values

        readonly property bool hasHeader: headerRow.children.length > 0
        readonly property real travel: root.width - 20
        readonly property bool showTip: root.enabled && (handleHover.hovered || root.dragging)
        readonly property color notchColor: !root.atNotch ? Theme.bg4 : Theme.dark ? Theme.textPrimary : Theme.textDisabled
    }

    Row {
        id: headerRow

        width: parent.width
        height: 24
    }
    Item {
        id: trackArea

        y: root.height - 12
        width: parent.width
        height: 12

        LevelMeterBar {
            id: track

            y: 4
            width: parent.width
        }
        Item {
            visible: root.showNotch && root.enabled
            x: Math.max(0, Math.min(root.width, root.notchPosition * values.travel + 10)) - 1

            Rectangle {
                width: 2
                height: 12
                radius: 1
                color: values.notchColor
            }
            Rectangle {
                y: -2
                width: 2
                height: 2
                radius: 1
                color: values.notchColor
            }
            Rectangle {
                y: 12
                width: 2
                height: 2
                radius: 1
                color: values.notchColor
            }
        }
        Item {
            id: handle

            objectName: "handle"
            x: Math.max(0, Math.min(values.travel, root.position * values.travel))
            width: 20
            height: 12

            BoxShadow {
                anchors.fill: parent
                radius: 6
            }
            Rectangle {
                anchors.fill: parent
                radius: 6
                color: Theme.dark ? Theme.textPrimary : "#FCFCFC"
                border.width: Theme.dark ? 0 : 1
                border.color: Theme.textSecondary
            }
            HoverHandler {
                id: handleHover
            }
        }
        ValueBubble {
            objectName: "valueTip"
            visible: values.showTip
            x: Math.max(0, Math.min(root.width - width, handle.x + 10 - width / 2))
            y: -6 - height
            text: root.valueText
        }
    }
    FocusFrame {
        anchors.margins: -6
        radius: 8
    }
}
