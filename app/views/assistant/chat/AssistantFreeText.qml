import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// An answer in the user's own words.
Rectangle {
    id: root

    property string placeholder

    signal submitted(string text)

    QtObject {
        id: values

        readonly property string answer: field.text.trim()
    }

    implicitHeight: Math.min(field.implicitHeight, 3 * field.look.lineHeight) + 16
    radius: 8
    color: Theme.bg2
    border.color: Theme.accent
    Component.onCompleted: field.forceActiveFocus()

    function submit() {
        if (values.answer !== "")
            root.submitted(values.answer);
    }

    FieldArea {
        width: view.x + view.width
        height: parent.height
        input: field
    }
    LinesField {
        id: view

        x: 12
        y: 8
        width: parent.width - 52
        height: parent.height - 16
        field: field
        placeholder: root.placeholder

        LinesInput {
            id: field

            objectName: "freeText"
            width: view.width
            Accessible.name: root.placeholder
            Keys.onPressed: event => {
                const isEnter = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                event.accepted = isEnter && !(event.modifiers & Qt.ShiftModifier);
                if (event.accepted)
                    root.submit();
            }
        }
    }
    OrvoIconButton {
        objectName: "sendFreeText"
        x: parent.width - width - 8
        y: parent.height - height - 6
        size: OrvoIconButtonSize.Inline
        icon: "chevron_up"
        tooltip: "Send your answer"
        usable: values.answer !== ""
        onClicked: root.submit()
    }
}
