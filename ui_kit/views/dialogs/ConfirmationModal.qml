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

    QtObject {
        id: values

        readonly property bool custom: root.actions.length > 0
        readonly property bool stacked: root.actions.length > 2

        function confirm() {
            const first = root.actions.findIndex(action => action.primary);
            if (!values.custom)
                UIHelpers.close(root, true);
            else if (first >= 0)
                UIHelpers.close(root, first);
        }
    }

    implicitWidth: 375
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.title
    Accessible.description: root.description
    Keys.onReturnPressed: values.confirm()
    Keys.onEnterPressed: values.confirm()

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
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
            Item {
                width: parent.width
                implicitHeight: buttons.implicitHeight + 8

                Flow {
                    id: buttons

                    y: 8
                    width: parent.width
                    layoutDirection: values.stacked ? Qt.LeftToRight : Qt.RightToLeft
                    spacing: values.stacked ? 8 : 12

                    Repeater {
                        // From right to left: the last button stands first.
                        model: values.custom ? values.stacked ? root.actions : Array.from(root.actions).reverse() : [
                            {
                                label: root.actionText,
                                primary: true,
                                destructive: root.destructive
                            },
                            {
                                label: root.cancelText
                            }
                        ]

                        OrvoButton {
                            required property var modelData
                            required property int index

                            objectName: "answer" + modelData.label
                            width: values.stacked ? buttons.width : implicitWidth
                            size: ButtonSize.Small
                            variant: modelData.primary ? ButtonVariant.Primary : ButtonVariant.Outlined
                            destructive: modelData.destructive ?? false
                            label: modelData.label
                            onClicked: {
                                if (values.custom)
                                    UIHelpers.close(root, values.stacked ? index : root.actions.length - 1 - index);
                                else
                                    UIHelpers.close(root, index === 0);
                            }
                        }
                    }
                }
            }
        }
    }
}
