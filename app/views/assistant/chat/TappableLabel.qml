import QtQuick
import Orvo.AppAssistant
import Orvo.AssistantViews
import Orvo.Kit

/// What can be chosen by a click on its text. A click on a speaker's name shows that person instead.
PressArea {
    id: root

    required property string label
    /// The label as it is rendered.
    property string markdown: root.label
    required property EditorAssistantCubit assistant
    property real leading: 12
    property real trailing: 12

    signal chosen

    implicitWidth: Math.ceil(text.implicitWidth) + root.leading + root.trailing
    implicitHeight: text.height + 12
    Accessible.role: Accessible.Button
    Accessible.name: root.label
    Accessible.onPressAction: root.chosen()
    onClicked: {
        const link = pointer.hovered ? text.linkAt(pointer.point.position.x - text.x, pointer.point.position.y - text.y) : "";
        if (link === "")
            root.chosen();
        else
            root.assistant.speakers.openSpeakerLink(link);
    }

    MarkdownText {
        id: text

        x: root.leading
        y: 6
        width: parent.width - root.leading - root.trailing
        enabled: false
        markdown: root.markdown
    }
    HoverHandler {
        id: pointer
    }
}
