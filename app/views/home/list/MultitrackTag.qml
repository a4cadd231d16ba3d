import QtQuick
import Orvo.Kit

/// Marks what is made of several tracks.
Row {
    objectName: "multitrackTag"
    spacing: 4

    OrvoIcon {
        anchors.verticalCenter: parent.verticalCenter
        width: 12
        height: 12
        name: "media_library"
        color: Theme.textSecondary
    }
    OrvoText {
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: "Multitrack"
    }
}
