import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// One numbered edit.
Item {
    id: root

    required property completedEdit edit
    property color color: Theme.textSecondary

    implicitHeight: text.height

    OrvoText {
        width: 24
        color: root.color
        text: root.edit.number + "."
    }
    OrvoText {
        id: text

        x: 24
        width: parent.width - 24
        wrapMode: Text.Wrap
        color: root.color
        text: root.edit.description
    }
}
