pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppL10n
import Orvo.AssistantViews
import Orvo.Kit

/// What a reply did to the recording, folded up at first.
Column {
    id: root

    required property list<completedEdit> edits
    /// How many of them are in sight already.
    property int revealed: 5

    QtObject {
        id: values

        property bool open: false
        readonly property int shown: Math.min(root.revealed, 5, root.edits.length)
        property real openness: values.open ? 1 : 0

        Behavior on openness {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 260
                easing.type: values.open ? Easing.OutCubic : Easing.InCubic
            }
        }
    }

    visible: values.shown > 0

    PressArea {
        id: trigger

        objectName: "edits"
        width: label.width + 20
        height: 28
        Accessible.role: Accessible.Button
        Accessible.name: "Edits"
        Accessible.onPressAction: click()
        onClicked: values.open = !values.open

        OrvoText {
            id: label

            anchors.verticalCenter: parent.verticalCenter
            color: trigger.hovered ? Theme.textPrimary : Theme.textSecondary
            text: "Edits"
        }
        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            x: label.width + 4
            rotation: 90 * values.openness
            name: "chevron_right"
            size: OrvoIconSize.Small
            color: trigger.hovered ? Theme.textPrimary : Theme.textSecondary
        }
    }
    Item {
        width: parent.width
        height: (card.implicitHeight + 8) * values.openness
        visible: values.openness > 0
        opacity: values.openness
        clip: true

        Lazy {
            id: card

            width: parent.width
            height: implicitHeight
            active: values.openness > 0

            Rectangle {
                implicitHeight: list.height + 24
                radius: 8
                color: Theme.bg2
                border.color: Theme.borderDefault

                Column {
                    id: list

                    x: 12
                    y: 12
                    width: parent.width - 24
                    spacing: 8

                    Item {
                        width: parent.width
                        height: 24

                        OrvoText {
                            anchors.verticalCenter: parent.verticalCenter
                            look: TextStyles.bodyMediumM
                            text: AppLocalizations.assistantEditsCount(root.edits.length)
                        }
                        OrvoIconButton {
                            objectName: "allEdits"
                            anchors.right: parent.right
                            size: OrvoIconButtonSize.Inline
                            icon: "open_in_full"
                            tooltip: "Show all edits"
                            onClicked: AssistantDialogs.showEdits(root.edits)
                        }
                    }
                    Rectangle {
                        width: parent.width
                        height: 1
                        color: Theme.borderDefault
                    }
                    Repeater {
                        model: values.shown

                        CompletedEditItem {
                            required property int index

                            width: list.width
                            edit: root.edits[index]
                        }
                    }
                }
            }
        }
    }
}
