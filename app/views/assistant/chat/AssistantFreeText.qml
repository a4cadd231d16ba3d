import QtQuick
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

    Flickable {
        id: view

        x: 12
        y: 8
        width: parent.width - 52
        height: parent.height - 16
        clip: true
        contentHeight: field.height
        boundsBehavior: Flickable.StopAtBounds

        LinesInput {
            id: field

            objectName: "freeText"
            width: view.width
            Accessible.name: root.placeholder
            Keys.onPressed: event => {
                event.accepted = event.key === Qt.Key_Return || event.key === Qt.Key_Enter;
                if (event.accepted)
                    root.submit();
            }
            onCursorRectangleChanged: {
                const bottom = cursorRectangle.y + cursorRectangle.height;
                view.contentY = Math.max(Math.min(view.contentY, cursorRectangle.y), bottom - view.height);
            }
        }
    }
    OrvoText {
        x: 12
        y: 8
        visible: field.text === "" && field.preeditText === ""
        color: Theme.textSecondary
        text: root.placeholder
    }
    OrvoIconButton {
        objectName: "sendFreeText"
        x: parent.width - width - 8
        y: parent.height - height - 6
        size: OrvoIconButtonSize.Inline
        icon: "chevron_up"
        tooltip: "Send your answer"
        enabled: values.answer !== ""
        onClicked: root.submit()
    }
}
