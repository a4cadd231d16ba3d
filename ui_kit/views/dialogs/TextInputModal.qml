import QtQuick
import Orvo.Kit

/// Asks for one line of text. It closes its dialog with the text without blanks at its ends, or without an answer.
FocusScope {
    id: root

    required property string title
    required property string label
    property string initialValue
    property string actionText: "Save"
    property string cancelText: "Cancel"
    property bool autofocus: true
    property bool destructive: false
    readonly property bool isQuestion: true

    QtObject {
        id: values

        readonly property string answer: field.text.trim()

        function submit() {
            if (values.answer !== "")
                UIHelpers.close(root, values.answer);
        }
    }

    implicitWidth: 375
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.title

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
            spacing: 16

            DialogTitle {
                width: parent.width
                title: root.title
            }
            OrvoTextField {
                id: field

                property bool selected: false

                objectName: "dialogField"
                width: parent.width
                focus: root.autofocus
                label: root.label
                text: root.initialValue
                autofocus: root.autofocus
                onSubmitted: values.submit()
                onHasFocusChanged: {
                    if (field.selected)
                        return;
                    field.selected = true;
                    field.selectAll();
                }
            }
            Row {
                anchors.right: parent.right
                topPadding: 8
                spacing: 12

                OrvoButton {
                    size: ButtonSize.Small
                    variant: ButtonVariant.Outlined
                    label: root.cancelText
                    onClicked: UIHelpers.close(root)
                }
                OrvoButton {
                    objectName: "dialogSubmit"
                    size: ButtonSize.Small
                    destructive: root.destructive
                    usable: values.answer !== ""
                    label: root.actionText
                    onClicked: values.submit()
                }
            }
        }
    }
}
