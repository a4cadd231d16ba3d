import QtQuick
import Orvo.Kit

/// A line with a word in its middle.
Item {
    id: root

    property string label: "Suggested actions"

    implicitHeight: text.height

    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: text.x - 8
        height: 1
        color: Theme.borderDefault
    }
    OrvoText {
        id: text

        anchors.horizontalCenter: parent.horizontalCenter
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.label
    }
    Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        x: text.x + text.width + 8
        width: parent.width - x
        height: 1
        color: Theme.borderDefault
    }
}
