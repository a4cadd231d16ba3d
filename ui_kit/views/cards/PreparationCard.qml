import QtQuick
import Orvo.Kit

/// The card of a multitrack preparation. `isLocal`: its files are on this computer.
BaseCard {
    id: root

    required property bool isLocal

    titleMaxLines: 3
    titleColor: root.isLocal ? Theme.textPrimary : Theme.textSecondary
    backgroundColor: Theme.bg1
    trailing: OrvoIcon {
        visible: !root.isLocal
        width: root.isLocal ? 0 : 16
        name: "cloud_download"
        size: OrvoIconSize.Small
        color: Theme.textSecondary
    }
}
