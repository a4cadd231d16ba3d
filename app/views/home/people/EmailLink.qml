import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// An address; a click writes to it.
Item {
    id: root

    required property string address

    implicitWidth: icon.width + 4 + text.implicitWidth
    implicitHeight: text.implicitHeight
    Accessible.role: Accessible.Link
    Accessible.name: root.address
    Accessible.onPressAction: ExternalLinks.openMail(root.address)

    OrvoIcon {
        id: icon

        anchors.verticalCenter: text.verticalCenter
        name: "email"
        size: OrvoIconSize.Small
        color: Theme.iconPrimary
    }
    OrvoText {
        id: text

        x: icon.width + 4
        width: root.width - x
        look: TextStyles.bodyRegularS
        elide: Text.ElideRight
        maximumLineCount: 1
        text: root.address
    }
    HoverHandler {
        cursorShape: Qt.PointingHandCursor
    }
    TapHandler {
        onTapped: ExternalLinks.openMail(root.address)
    }
}
