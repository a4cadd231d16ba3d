import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// Fills the window while the user has to wait.
Rectangle {
    id: root

    required property string title
    required property string message

    color: Theme.bg0
    Accessible.role: Accessible.Notification
    Accessible.name: root.title
    Accessible.description: root.message

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width - 48, 440)

        LoadingMark {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 48
            height: 48
            color: Theme.textPrimary

            NumberAnimation on progress {
                from: 0
                to: 1
                duration: 1100
                loops: Animation.Infinite
                running: root.visible && !Motion.reduced
            }
        }
        OrvoText {
            width: parent.width
            topPadding: look.glyphShift + 24
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerM
            text: root.title
        }
        OrvoText {
            objectName: "loadingMessage"
            width: parent.width
            topPadding: look.glyphShift + 8
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            color: Theme.textSecondary
            text: root.message
        }
    }
}
