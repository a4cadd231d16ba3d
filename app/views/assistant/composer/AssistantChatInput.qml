pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// Where the user writes or says what to do.
FieldScope {
    id: root

    property alias text: field.text
    /// A turn runs.
    required property bool processing

    signal submitted
    signal stopped
    signal actionsRequested

    QtObject {
        id: values

        readonly property bool hasText: field.text.trim() !== ""
        readonly property int action: root.processing && !values.hasText ? 0 : dictation.listening ? 1 : !values.hasText && dictation.available ? 2 : 3
        /// What the button offered when it was pressed: the turn may go on before the release. -1 for none.
        property int pressed: -1
        property real shift

        NumberAnimation on shift {
            from: 0
            to: 1
            duration: 4000
            loops: Animation.Infinite
            running: ring.visible && root.visible && !Motion.reduced
        }
        function act() {
            const action = values.pressed < 0 ? values.action : values.pressed;
            values.pressed = -1;
            [() => root.stopped(), () => dictation.stop(), () => dictation.start(), () => root.submitted()][action]();
        }
    }

    /// Goes on with what somebody began to type elsewhere. False when the key writes nothing.
    function write(event: var): bool {
        const commands = Qt.ControlModifier | Qt.AltModifier | Qt.MetaModifier;
        if ((event.modifiers & commands) || event.text.trim() === "" || event.text < " " || event.text === "\x7f")
            return false;
        field.forceActiveFocus();
        field.insert(field.cursorPosition, event.text);
        return true;
    }

    implicitHeight: view.height + 60
    onProcessingChanged: if (root.processing)
        dictation.stop()

    ComposerDictation {
        id: dictation

        text: field.text
        onDictated: text => {
            field.text = text;
            field.cursorPosition = text.length;
        }
    }
    BoxShadow {
        anchors.fill: parent
        radius: 12
        blur: 15
        offsetY: 4
        color: "#26000000"
    }
    Rectangle {
        anchors.fill: parent
        radius: 12
        color: Theme.bg2
        border.color: Theme.dark ? Theme.borderDefault : Theme.bg2
    }
    AssistantRing {
        id: ring

        anchors.fill: parent
        visible: field.activeFocus
        dark: Theme.dark
        radius: 12
        shift: values.shift
    }
    FieldArea {
        width: parent.width
        height: view.height + 2 * view.y
        input: field
    }
    LinesField {
        id: view

        x: 12
        y: 12
        width: parent.width - 24
        height: Math.min(field.implicitHeight, 5 * field.look.lineHeight)
        field: field
        placeholder: dictation.listening ? "Listening…" : "Describe your edit"

        LinesInput {
            id: field

            objectName: "composer"
            width: view.width
            focus: true
            activeFocusOnTab: true
            Accessible.role: Accessible.EditableText
            Accessible.name: "Describe your edit"
            Keys.onPressed: event => {
                event.accepted = (event.key === Qt.Key_Return || event.key === Qt.Key_Enter) && !(event.modifiers & Qt.ShiftModifier);
                if (event.accepted)
                    root.submitted();
            }

            SpellingMarks {
                id: marks

                anchors.fill: parent
                field: field
            }
            TapHandler {
                acceptedButtons: Qt.RightButton
                onTapped: point => marks.openMenu(point.position)
            }
        }
    }
    OrvoButton {
        objectName: "actions"
        x: 8
        y: parent.height - height - 8
        size: ButtonSize.Small
        variant: ButtonVariant.Ghost
        icon: "magic_wand"
        label: "Actions"
        usable: !root.processing
        onClicked: root.actionsRequested()
    }
    OrvoButton {
        readonly property bool held: pressed

        objectName: "primary"
        x: parent.width - width - 8
        y: parent.height - height - 8
        size: ButtonSize.Small
        variant: values.action === 0 ? ButtonVariant.Secondary : ButtonVariant.Primary
        icon: ["stop", "stop", "microphone", "arrow"][values.action]
        tooltip: ["Stop", "Stop dictation", "Start dictation", root.processing ? "Send after this reply" : ""][values.action]
        Accessible.name: tooltip !== "" ? tooltip : "Send"
        usable: values.action < 3 || values.hasText
        onHeldChanged: if (held)
            values.pressed = values.action
        onClicked: values.act()
    }
}
