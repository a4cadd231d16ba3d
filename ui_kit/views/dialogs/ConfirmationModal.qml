pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A question. It closes its dialog with true or false, or with the place of the chosen action when it was given
/// `actions`: a list of { label, primary, destructive }.
FocusScope {
    id: root

    required property string title
    property string description
    property string actionText
    property string cancelText: "Cancel"
    property bool destructive: false
    property var actions: []
    property bool dismissible: true
    readonly property bool isQuestion: true

    QtObject {
        id: values

        readonly property bool custom: root.actions.length > 0
        readonly property var buttons: values.custom ? Array.from(root.actions) : [
            {
                label: root.cancelText
            },
            {
                label: root.actionText,
                primary: true,
                destructive: root.destructive
            }
        ]
        readonly property bool stacked: values.buttons.length > 2

        function choose(index: int) {
            UIHelpers.close(root, values.custom ? index : index === 1);
        }
        function confirm(event: KeyEvent) {
            const first = values.buttons.findIndex(button => button.primary);
            // An Enter that is still held from before the question is no answer to it.
            if (first >= 0 && !event.isAutoRepeat)
                values.choose(first);
        }
    }

    implicitWidth: 375
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.title
    Accessible.description: root.description
    Keys.onReturnPressed: event => values.confirm(event)
    Keys.onEnterPressed: event => values.confirm(event)

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
            id: column

            spacing: 16

            DialogTitle {
                width: parent.width
                title: root.title
                closable: root.dismissible
            }
            OrvoText {
                width: parent.width
                visible: root.description !== ""
                wrapMode: Text.Wrap
                text: root.description
            }
            Grid {
                id: buttons

                readonly property real rowWidth: Array.from(buttons.children).reduce((width, button) => width + button.implicitWidth, 12)

                anchors.right: parent.right
                topPadding: 8
                columns: values.stacked || buttons.rowWidth > column.width ? 1 : 2
                columnSpacing: 12
                rowSpacing: 8
                horizontalItemAlignment: Grid.AlignRight

                Repeater {
                    model: values.buttons

                    OrvoButton {
                        required property var modelData
                        required property int index

                        objectName: "answer" + modelData.label
                        width: values.stacked ? column.width : Math.min(implicitWidth, column.width)
                        size: ButtonSize.Small
                        variant: modelData.primary ? ButtonVariant.Primary : ButtonVariant.Outlined
                        destructive: modelData.destructive ?? false
                        label: modelData.label
                        onClicked: values.choose(index)
                    }
                }
            }
        }
    }
}
