pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The entries of an action menu.
PopoverBackground {
    id: root

    required property ActionPopover popover
    required property var entries

    padding: 4
    Accessible.role: Accessible.PopupMenu
    Accessible.name: "Menu"

    Flickable {
        id: scroll

        implicitWidth: column.widest
        implicitHeight: column.implicitHeight
        contentHeight: column.implicitHeight
        clip: contentHeight > height

        OrvoScrollbar {
            view: scroll
        }

        MenuIndexKeys {
            id: quickKeys

            actions: root.entries.map(entry => entry.enabled)
            onTriggered: index => root.popover.activate(index, rows.itemAt(index))
        }
        Column {
            id: column

            property real widest: 0

            width: parent.width
            spacing: 2

            Repeater {
                id: rows

                model: root.entries

                ActionMenuEntry {
                    id: entry

                    width: column.width
                    onClicked: root.popover.activate(entry.index, entry)
                    keys: quickKeys
                    Component.onCompleted: column.widest = Math.max(column.widest, entry.implicitWidth)
                }
            }
        }
    }
}
