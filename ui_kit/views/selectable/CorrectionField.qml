pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// The line of text that stands in place of the words being corrected. It grows with what is typed.
FieldScope {
    id: root

    required property InlineCorrection correction
    property real textScale: 1
    readonly property color accent: root.correction.error === "" ? Theme.brandPrimary : "#9099e8"

    objectName: "correctionField"
    implicitWidth: Math.ceil(Math.max(input.contentWidth, 4)) + 8
    implicitHeight: 26
    width: implicitWidth
    height: implicitHeight
    Component.onCompleted: {
        input.text = root.correction.initialText;
        input.forceActiveFocus();
        if (root.correction.selectsAll)
            input.selectAll();
    }

    // A click doesn't: who corrects a word may listen to it meanwhile.
    FocusKeeper {
        parent: root.Window.contentItem
        anchors.fill: parent
    }
    Connections {
        function onUndoRequested() {
            input.undo();
            input.forceActiveFocus();
        }
        function onRedoRequested() {
            input.redo();
            input.forceActiveFocus();
        }
        function onPasteRequested() {
            input.paste();
        }

        target: root.correction
    }
    PointerShield {}
    Rectangle {
        anchors.fill: parent
        radius: 4
        color: Theme.bg0
        border.width: 1
        border.color: root.accent
    }
    TextInput {
        id: input

        function paste(): void {
            const text = root.correction.clipboardText();
            const before = input.text.slice(0, input.selectionStart);
            // What is selected goes only when the new text can take its place.
            if (text === "" || !root.correction.takesPasted(before + text + input.text.slice(input.selectionEnd)))
                return;
            input.remove(input.selectionStart, input.selectionEnd);
            input.insert(input.cursorPosition, text);
            input.forceActiveFocus();
        }

        objectName: "correctionInput"
        anchors.fill: parent
        anchors.leftMargin: 4
        focus: true
        activeFocusOnTab: true
        horizontalAlignment: TextInput.AlignLeft  // In each script.
        verticalAlignment: TextInput.AlignVCenter
        font.family: TextStyles.transcriptM.font.family
        font.pixelSize: Math.round(TextStyles.transcriptM.font.pixelSize * root.textScale)
        color: Theme.textPrimary
        selectionColor: Theme.brandSelection
        selectedTextColor: Theme.textPrimary
        selectByMouse: true
        cursorDelegate: FieldCursor {
            shown: input.cursorVisible
            place: input.cursorRectangle
            color: root.accent
        }
        Accessible.name: root.correction.strings.correct
        validator: CorrectionValidator {
            text: input.text
            onRefused: pasted => root.correction.explainLimit(pasted)
        }
        onTextChanged: root.correction.text = input.text
        Keys.onReturnPressed: root.correction.submit()
        Keys.onEnterPressed: root.correction.submit()
        Keys.onEscapePressed: root.correction.cancel()
        Keys.onPressed: event => {
            event.accepted = event.matches(StandardKey.Paste);
            if (event.accepted)
                input.paste();
        }

        MouseArea {
            anchors.fill: parent
            acceptedButtons: Qt.RightButton
            onClicked: mouse => FieldMenu.open(input, Qt.point(mouse.x, mouse.y))
        }
    }
}
