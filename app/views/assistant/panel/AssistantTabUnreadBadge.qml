import QtQuick
import Orvo.AppAssistant
import Orvo.Kit

/// On the tile of the assistant's tab: replies came while it was hidden.
Item {
    id: root

    required property EditorAssistantCubit assistant
    property bool selected: false

    Rectangle {
        objectName: "assistantUnread"
        x: parent.width - 8 - width
        y: 8
        width: 8
        height: 8
        radius: 4
        visible: !root.selected && root.assistant.unreadCount > 0
        color: Theme.brandPrimary
    }
}
