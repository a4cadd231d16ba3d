import QtQuick
import Orvo.Kit

/// What the user said.
Rectangle {
    id: root

    required property string message

    implicitHeight: text.height + 16
    radius: 8
    color: Theme.bg2
    border.color: Theme.assistantStroke

    LinesInput {
        id: text

        x: 12
        y: 8
        width: parent.width - 24
        readOnly: true
        text: root.message
        Accessible.role: Accessible.Paragraph
        Accessible.name: "You: " + root.message
    }
}
