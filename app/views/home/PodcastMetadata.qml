import QtQuick
import Orvo.Kit

/// The small line below a recording's title: its date and where it belongs.
Row {
    id: root

    required property string date
    property string folderTitle
    property real maximumWidth: Infinity

    spacing: 8

    OrvoText {
        id: date

        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: root.date
    }
    OrvoIcon {
        visible: root.folderTitle !== ""
        anchors.verticalCenter: parent.verticalCenter
        width: 12
        height: 12
        name: "folder"
        color: Theme.textSecondary
    }
    OrvoText {
        visible: root.folderTitle !== ""
        width: Math.min(Math.ceil(implicitWidth), root.maximumWidth - x)
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        elide: Text.ElideRight
        text: root.folderTitle
    }
}
