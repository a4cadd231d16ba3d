import QtQuick
import Orvo.EditorModel
import Orvo.Kit

/// Steps through the edits that are proposed, and takes or discards all of them. Shown only while there are some.
PopoverToolbar {
    id: root

    required property int total
    /// Counted from 0.
    required property int currentIndex
    property pendingEditsBarStrings strings

    signal previous
    signal next
    signal discardAll
    signal applyAll

    leading: Row {
        spacing: 4

        OrvoIconButton {
            objectName: "pending-edits-previous"
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Small
            icon: "chevron_left"
            tooltip: root.strings.previousEdit
            usable: root.total > 1
            onClicked: root.previous()
        }
        OrvoText {
            objectName: "pending-edits-position"
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyMediumS
            text: root.strings.position(Math.max(1, Math.min(root.currentIndex + 1, root.total)), root.total)
        }
        OrvoIconButton {
            objectName: "pending-edits-next"
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Small
            icon: "chevron_right"
            tooltip: root.strings.nextEdit
            usable: root.total > 1
            onClicked: root.next()
        }
    }
    items: [
        PopoverToolbarItem {
            icon: "close"
            label: root.strings.discardAll
            key: "pending-edits-discard-all"
            onTriggered: root.discardAll()
        },
        PopoverToolbarItem {
            icon: "check"
            label: root.strings.applyAll
            variant: ButtonVariant.Secondary
            key: "pending-edits-apply-all"
            onTriggered: root.applyAll()
        }
    ]
}
