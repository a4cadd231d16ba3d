import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.ShellViews

/// Stands over the window while its user signs in again in the browser.
ShellDialog {
    id: root

    required property LoginCubit login
    readonly property bool isWaiting: root.login.isWaitingForBrowser

    title: "Sign in again"
    text: root.login.browserProblem !== "" ? root.login.browserProblem : "Continue in your browser."
    escapable: false
    onIsWaitingChanged: if (!root.isWaiting)
        UIHelpers.close(root)

    OrvoButton {
        objectName: "cancelSignIn"
        size: ButtonSize.Small
        variant: ButtonVariant.Outlined
        label: "Cancel"
        onClicked: root.login.cancel()
    }
    OrvoButton {
        objectName: "copyAddress"
        size: ButtonSize.Small
        icon: "copy"
        label: "Copy address"
        onClicked: root.login.copyAddress()
    }
}
