import QtQuick
import Orvo.Kit

/// The card of a folder. In `selectionMode` a check stands in place of its icon.
BaseCard {
    id: root

    leading: OrvoIcon {
        visible: !root.selectionMode
        width: visible ? 16 : 0
        name: "folder"
        size: OrvoIconSize.Small
        color: Theme.textSecondary
    }
}
