import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// The menu in the header of the assistant's tab.
OrvoIconButton {
    id: root

    required property EditorAssistantCubit assistant

    objectName: "assistantOptions"
    size: OrvoIconButtonSize.Inline
    icon: "dots_menu"
    Accessible.name: "Assistant options"
    onClicked: AssistantDialogs.openMenu(root.assistant, root)
}
