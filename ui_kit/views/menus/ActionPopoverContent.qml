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

    MenuColumn {
        id: column

        MenuIndexKeys {
            id: quickKeys

            actions: root.entries.map(entry => entry.enabled)
            onTriggered: index => root.popover.activate(index, rows.itemAt(index))
        }
        Repeater {
            id: rows

            model: root.entries

            ActionMenuEntry {
                id: entry

                width: column.width
                keys: quickKeys
                onClicked: root.popover.activate(entry.index, entry)
            }
        }
    }
}
