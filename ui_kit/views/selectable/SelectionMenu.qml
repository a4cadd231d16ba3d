pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// What the menu above selected words holds: its toolbar, or the volume panel.
Item {
    id: root

    required property SelectionMenus menus
    property Component volumePanel

    implicitWidth: toolbar.active ? toolbar.implicitWidth : panel.implicitWidth
    implicitHeight: toolbar.active ? toolbar.implicitHeight : panel.implicitHeight

    Lazy {
        id: toolbar

        active: root.menus.volumeSpan === undefined

        PopoverToolbar {
            id: bar

            objectName: "selectionMenu"
            enableIndexKeys: true
            showDividers: true
            trailing: root.menus.hasMore ? more : null
            Component.onCompleted: root.menus.fill(bar)

            OrvoButton {
                id: more

                objectName: "more"
                visible: root.menus.hasMore
                size: ButtonSize.Small
                variant: root.menus.moreShown ? ButtonVariant.Secondary : ButtonVariant.Ghost
                icon: "dots_menu"
                tooltip: root.menus.strings.moreOptions
                Accessible.name: root.menus.strings.moreOptions
                onClicked: root.menus.showMore(more)
            }
        }
    }
    Lazy {
        id: panel

        inputs: root.menus.volumeSpan === undefined ? ({}) : ({
                volumeSpan: root.menus.volumeSpan
            })
        active: "volumeSpan" in panel.inputs
        view: root.volumePanel
    }
}
