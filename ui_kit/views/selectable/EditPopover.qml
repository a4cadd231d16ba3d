pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// Above an edit: apply it or discard it, and choose among its takes. An applied change can be taken back.
PopoverToolbar {
    id: root

    required property OpenEdit edit

    objectName: "editPopover"
    leading: root.edit.takeCount > 0 ? picker : null
    items: root.edit.appliedChange ? [restore] : [discard, apply]

    PopoverToolbarItem {
        id: restore

        key: "restoreEdit"
        icon: "undo"
        label: root.edit.strings.restore
        variant: ButtonVariant.Secondary
        onTriggered: root.edit.restore()
    }
    PopoverToolbarItem {
        id: discard

        key: "discardEdit"
        icon: "close"
        label: root.edit.strings.discard
        onTriggered: root.edit.discard()
    }
    PopoverToolbarItem {
        id: apply

        key: "applyEdit"
        icon: "check"
        label: root.edit.strings.apply
        variant: ButtonVariant.Secondary
        constructive: true
        onTriggered: root.edit.apply()
    }
    PressArea {
        id: picker

        objectName: "takePicker"
        visible: root.edit.takeCount > 0
        width: row.width
        height: 32
        Accessible.role: Accessible.ButtonMenu
        Accessible.name: label.text
        Accessible.onPressAction: picker.click()
        onClicked: takes.toggle()

        Row {
            id: row

            height: parent.height

            PreviewOrb {
                anchors.verticalCenter: parent.verticalCenter
                width: 24
                height: 24
                seed: root.edit.orbSeed(root.edit.selectedTake)
            }
            Item {
                width: 8
                height: 1
            }
            OrvoText {
                id: label

                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyRegularS
                text: root.edit.takeLabel(root.edit.selectedTake)
            }
            Item {
                width: 2
                height: 1
            }
            OrvoIcon {
                anchors.verticalCenter: parent.verticalCenter
                name: "chevron_down_small"
                color: picker.hovered ? Theme.iconPrimary : Theme.iconSecondary
            }
        }
        PickerPopover {
            id: takes

            offset: Qt.point(0, 4)
            minimumWidth: 265
            maximumWidth: 265
            tapRegion: true
            onClosed: root.edit.stopPlaying()

            TakeList {
                edit: root.edit
            }
        }
    }
}
