import QtQuick
import Orvo.AppOpenRecording

/// On the tile of a tool that the assistant changed while nobody saw it.
Item {
    id: root

    required property EditorAssistant assistant
    required property string panelId
    property bool selected

    Rectangle {
        objectName: `editor_tab.${root.panelId}.assistant_change_dot`
        x: parent.width - 8 - width
        y: 8
        width: 8
        height: 8
        radius: 4
        visible: Array.from(root.assistant?.unviewedPanelChanges ?? []).includes(root.panelId)
        color: "#30A763"
    }
}
