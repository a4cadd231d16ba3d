import QtQuick
import Orvo.Kit

/// The text field of dialogs and forms. With a `label` it has a floating label and shows what is wrong with
/// its text; without one it is a plain box with a hint.
FieldScope {
    id: root

    property alias text: field.text
    property string label
    property string hint
    /// What is typed here, for people who can't see it.
    property string accessibleName: root.label !== "" ? root.label : root.hint
    property alias inputMethodHints: field.inputMethodHints
    property alias maximumLength: field.maximumLength
    /// Keeps out, or changes, what may not be typed.
    property alias inputFilter: field.validator
    property bool autofocus: false
    /// Takes the text and gives what is wrong with it, or nothing: see `validate()`.
    property var validator: null
    /// What is wrong with the text. Only a field with a label shows it.
    property string errorText
    readonly property bool hasFocus: field.activeFocus

    /// Only what the user did, not a text that was set.
    signal edited(string text)
    signal submitted(string text)

    function selectAll() {
        field.selectAll();
    }
    /// Asks the validator, shows its answer, and says whether the text is good.
    function validate(): bool {
        const check = root.validator;
        if (check)
            root.errorText = check(field.text) ?? "";
        return root.errorText === "";
    }

    implicitWidth: 280
    implicitHeight: values.labelled ? box.y + box.height + (error.visible ? error.height + 4 : 0) : 40
    Component.onCompleted: if (root.autofocus)
        field.forceActiveFocus()

    QtObject {
        id: values

        readonly property bool labelled: root.label !== ""
        readonly property bool floating: field.activeFocus || field.text !== ""
        readonly property color outline: {
            if (!values.labelled)
                return field.activeFocus ? Theme.brandPrimary : Theme.borderDefault;
            if (root.errorText !== "")
                return Theme.error;
            return field.activeFocus ? Theme.textTertiary : Theme.borderDefault;
        }
    }

    Item {
        id: box

        y: values.labelled ? 8 : 0
        width: parent.width
        height: values.labelled ? 44 : 40

        FieldOutline {
            anchors.fill: parent
            color: values.outline
            gapStart: 8
            gapWidth: values.labelled && values.floating ? floatingLabel.width + 8 : 0
        }
        FieldArea {
            anchors.fill: parent
            input: field
        }
        LineInput {
            id: field

            objectName: "field"
            anchors.verticalCenter: parent.verticalCenter
            x: 12
            width: parent.width - 24
            focus: true
            activeFocusOnTab: true
            Accessible.role: Accessible.EditableText
            Accessible.description: root.errorText
            Accessible.name: root.accessibleName
            onTextEdited: root.edited(field.text)
            onAccepted: root.submitted(field.text)
        }
        OrvoText {
            x: 12
            anchors.verticalCenter: parent.verticalCenter
            width: parent.width - 24
            visible: field.text === "" && field.preeditText === "" && (!values.labelled || field.activeFocus)
            color: Theme.textSecondary
            elide: Text.ElideRight
            text: root.hint
        }
        OrvoText {
            id: floatingLabel

            visible: values.labelled
            x: 12
            y: values.floating ? -height / 2 : (box.height - height) / 2
            look: values.floating ? TextStyles.bodyRegularS : TextStyles.bodyRegularM
            color: Theme.textSecondary
            text: root.label

            Behavior on y {
                NumberAnimation {
                    duration: Motion.reduced ? 0 : 150
                    easing.type: Easing.OutCubic
                }
            }
        }
    }
    OrvoText {
        id: error

        visible: values.labelled && root.errorText !== ""
        x: 12
        y: box.y + box.height + 4
        width: parent.width - 24
        wrapMode: Text.Wrap
        maximumLineCount: 2
        elide: Text.ElideRight
        color: Theme.error
        text: root.errorText
    }
}
