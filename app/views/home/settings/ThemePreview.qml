pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A small picture of the window: its lists, a transcript and the waveform below, in the colours of one theme
/// whichever is on.
Rectangle {
    id: root

    required property bool dark

    QtObject {
        id: tones

        readonly property color side: root.dark ? "#181818" : "#F0F0F0"
        readonly property color line: root.dark ? "#424246" : "#D4D4D8"
        readonly property color text: root.dark ? "#A3A4A8" : "#767676"
        readonly property real unit: root.width / 40
    }

    implicitWidth: 200
    implicitHeight: 200
    radius: 10
    color: root.dark ? "#121212" : "#FEFEFE"

    Rectangle {
        width: 12 * tones.unit
        height: parent.height
        radius: root.radius
        color: tones.side
    }
    Repeater {
        model: [7, 5, 8, 6, 7]

        Bar {
            required property int index
            required property int modelData

            x: 2 * tones.unit
            y: (5 + 4 * index) * tones.unit
            width: modelData * tones.unit
            color: index === 0 ? Theme.brandPrimary : tones.line
        }
    }
    Repeater {
        model: [14, 21, 19, 22, 12]

        Bar {
            required property int index
            required property int modelData

            x: 15 * tones.unit
            y: (5 + 3.5 * index) * tones.unit
            width: modelData * tones.unit
            color: index === 0 ? tones.text : tones.line
        }
    }
    Repeater {
        model: [3, 6, 9, 5, 7, 11, 8, 4, 6, 10, 7, 3, 5, 8, 4]

        Bar {
            required property int index
            required property int modelData

            x: (15 + 1.5 * index) * tones.unit
            y: 31 * tones.unit - height / 2
            width: 0.8 * tones.unit
            height: modelData * tones.unit
            color: index < 6 ? Theme.brandPrimary : tones.line
        }
    }

    component Bar: Rectangle {
        height: 1.4 * tones.unit
        radius: Math.min(width, height) / 2
    }
}
