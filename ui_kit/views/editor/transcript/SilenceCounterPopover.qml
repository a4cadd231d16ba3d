import QtQuick
import Orvo.EditorTranscript
import Orvo.Kit

/// Lets somebody type or step the length of a pause. A click elsewhere takes it, Escape leaves the pause as it is.
FocusRegion {
    id: root

    required property SilenceCounter counter

    signal submitted
    signal cancelled

    implicitWidth: 118
    implicitHeight: 42
    Accessible.role: Accessible.Dialog
    Accessible.name: "Length of the silence"
    Component.onCompleted: {
        field.text = root.counter.text;
        field.forceActiveFocus();
        field.selectAll();
    }

    component StepButton: OrvoIconButton {
        anchors.verticalCenter: parent.verticalCenter
        size: OrvoIconButtonSize.Inline
        backgroundColor: Theme.bg3
    }

    MouseArea {
        anchors.fill: parent
        onWheel: wheel => root.counter.step(wheel.angleDelta.y > 0 ? 1 : -1)
    }
    RaisedBox {
        anchors.fill: parent
        radius: height / 2
    }
    Connections {
        function onChanged() {
            if (field.text !== root.counter.text)
                field.text = root.counter.text;
        }

        target: root.counter
    }
    Row {
        anchors.centerIn: parent
        height: 24
        spacing: 8

        StepButton {
            objectName: "shorterSilence"
            icon: "minus"
            usable: root.counter.canDecrease
            Accessible.name: "Shorter"
            onClicked: root.counter.step(-1)
        }
        Rectangle {
            width: 38
            height: 26
            anchors.verticalCenter: parent.verticalCenter
            radius: Theme.chipRadius
            color: "transparent"
            border.color: root.counter.valid ? Theme.brandPrimary : Theme.error

            LineInput {
                id: field

                objectName: "silenceLength"
                anchors.centerIn: parent
                width: 28
                look: TextStyles.bodyRegularS
                horizontalAlignment: TextInput.AlignHCenter
                inputMethodHints: Qt.ImhFormattedNumbersOnly
                Accessible.role: Accessible.EditableText
                Accessible.name: "Seconds"
                validator: RegularExpressionValidator {
                    regularExpression: /[0-9.]*/
                }
                onTextChanged: root.counter.text = field.text
                onAccepted: root.submitted()
                Keys.onUpPressed: root.counter.step(1)
                Keys.onDownPressed: root.counter.step(-1)
                Keys.onEscapePressed: root.cancelled()
            }
        }
        StepButton {
            objectName: "longerSilence"
            icon: "plus"
            usable: root.counter.canIncrease
            Accessible.name: "Longer"
            onClicked: root.counter.step(1)
        }
    }
}
