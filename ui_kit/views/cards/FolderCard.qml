import QtQuick
import Orvo.Kit

/// The card of a folder. In `selectionMode` a check stands in place of its icon.
BaseCard {
    id: root

    leading: OrvoIcon {
        visible: !root.selectionMode
        width: root.selectionMode ? 0 : 16
        name: "folder"
        size: OrvoIconSize.Small
        color: Theme.textSecondary
    }
}
