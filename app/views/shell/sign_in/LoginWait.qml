import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.ShellViews

/// Stands on the sign-in page while the browser has the word.
Item {
    id: root

    required property LoginCubit login

    implicitHeight: lines.height + 16

    Column {
        id: lines

        y: 16
        width: parent.width
        spacing: 8

        OrvoText {
            visible: root.login.browserProblem === ""
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Continue in your browser."
        }
        LoginErrorBanner {
            objectName: "browserProblem"
            visible: root.login.browserProblem !== ""
            width: parent.width
            message: root.login.browserProblem
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            PageButton {
                objectName: "copyAddress"
                size: ButtonSize.Small
                variant: ButtonVariant.Outlined
                icon: "copy"
                label: "Copy address"
                onClicked: root.login.copyAddress()
            }
            PageButton {
                objectName: "cancelSignIn"
                size: ButtonSize.Small
                variant: ButtonVariant.Ghost
                label: "Cancel"
                onClicked: root.login.cancel()
            }
        }
    }
}
