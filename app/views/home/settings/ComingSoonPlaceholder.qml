import QtQuick
import Orvo.Kit

/// Fills a page that isn't available yet.
Item {
    id: root

    property string title: "Coming Soon"
    property string message: "This feature is currently in development and will be available soon."

    implicitWidth: 640
    implicitHeight: 320

    Column {
        anchors.centerIn: parent
        width: Math.min(400, parent.width - 48)
        spacing: 8

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerM
            text: root.title
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.message
        }
    }
}
