import QtQuick
import Orvo.AppState
import Orvo.Kit

/// Stands on the sign-in page while the browser has the word. When the browser didn't open, it gives the address.
Item {
    id: root

    required property LoginCubit login
    readonly property bool needsHelp: root.login.addressToOpen !== ""

    implicitHeight: lines.height + 16

    Column {
        id: lines

        y: 16
        width: parent.width
        spacing: 8

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.needsHelp ? "Your browser didn't open. Copy the address of the sign-in page and open it there." : "Continue in your browser."
        }
        Row {
            anchors.horizontalCenter: parent.horizontalCenter
            spacing: 8

            OrvoButton {
                objectName: "copyAddress"
                visible: root.needsHelp
                size: ButtonSize.Small
                variant: ButtonVariant.Outlined
                icon: "copy"
                label: "Copy address"
                onClicked: root.login.copyAddress()
            }
            OrvoButton {
                objectName: "cancelSignIn"
                size: ButtonSize.Small
                variant: ButtonVariant.Ghost
                label: "Cancel"
                onClicked: root.login.cancel()
            }
        }
    }
}
