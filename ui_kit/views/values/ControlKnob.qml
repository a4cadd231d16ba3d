import QtQuick
import Orvo.Kit

/// A rotary knob from 0 to 1: drag it to the right or up, or use the arrow keys, Home and End.
ControlKnobArea {
    id: root

    property string label: "Control knob"
    /// What screen readers ask of a slider.
    readonly property real minimumValue: 0
    readonly property real maximumValue: 1
    readonly property real stepSize: 0.01

    implicitWidth: 72
    implicitHeight: 72
    width: 72
    height: 72
    Accessible.role: Accessible.Slider
    Accessible.name: root.label
    Accessible.description: root.snapped.toFixed(2)

    component Glow: KnobGlowPainter {
        anchors.fill: parent
        radius: 25.92
        glowColor: Theme.brandPrimary
        trackColor: Theme.dark ? "#1AFFFFFF" : "#D4D4D8"
    }

    Glow {
        value: root.snapped
        glowLayer: KnobGlowLayer.Behind
    }
    KnobBody {
        id: body

        anchors.centerIn: parent
        width: 51.84
        height: 51.84

        Rectangle {
            anchors.fill: parent
            radius: width / 2
            color: "transparent"
            border.color: root.activeFocus ? Theme.textSecondary : Theme.dark ? "#1F1F1F" : "transparent"
        }
        Item {
            objectName: "pointer"
            anchors.fill: parent
            rotation: root.snapped * 360 + 180

            Item {
                anchors.horizontalCenter: parent.horizontalCenter
                y: 1.875 + body.width * 5 / 69
                width: body.width * 2 / 69
                height: body.width * 10 / 69

                BoxShadow {
                    anchors.fill: parent
                    radius: 1
                    blur: 3
                    offsetY: 1
                    color: "#8A000000"
                }
                Rectangle {
                    anchors.fill: parent
                    radius: width / 2
                    color: "#FEFEFE"
                    antialiasing: true
                }
            }
        }
    }
    Glow {
        value: root.snapped
        glowLayer: KnobGlowLayer.Spill
    }
}
