import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.ShellViews

/// The signed-in user's account couldn't be opened: try again, or leave it.
Rectangle {
    id: root

    required property LoginCubit login
    required property string message

    color: Theme.bg0

    Column {
        anchors.centerIn: parent
        width: Math.min(parent.width - 48, 440)
        spacing: 12

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.headerM
            text: "Your account couldn't be opened"
        }
        OrvoText {
            objectName: "accountFailure"
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            color: Theme.textSecondary
            text: root.message
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            topPadding: 12
            spacing: 12

            PageButton {
                objectName: "signOut"
                variant: ButtonVariant.Outlined
                label: "Sign out"
                onClicked: root.login.signOut()
            }
            PageButton {
                objectName: "retry"
                label: "Retry"
                onClicked: root.login.openAccountAgain()
            }
        }
    }
}
