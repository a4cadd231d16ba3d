import QtQuick
import Orvo.Kit

/// A pill with a ring in the assistant's colours.
Rectangle {
    id: root

    required property color fill

    radius: height / 2
    gradient: Gradient {
        orientation: Gradient.Horizontal

        GradientStop {
            position: 0
            color: "#D44FAE"
        }
        GradientStop {
            position: 0.5
            color: "#7380FF"
        }
        GradientStop {
            position: 1
            color: "#1B2EE8"
        }
    }

    Rectangle {
        anchors.fill: parent
        anchors.margins: 1
        radius: height / 2
        color: Theme.bg1
    }
    Rectangle {
        anchors.fill: parent
        anchors.margins: 1
        radius: height / 2
        color: root.fill
    }
}
