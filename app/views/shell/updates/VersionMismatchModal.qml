import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// This version can't go on: only a newer one can.
ShellDialog {
    title: "Update available"
    text: "A new version of the app is required to continue. Please update now to access the latest features, improvements, and important fixes."
    escapable: false

    OrvoButton {
        objectName: "closeApp"
        size: ButtonSize.Small
        variant: ButtonVariant.Outlined
        label: "Close App"
        onClicked: Window.window.close()
    }
    OrvoButton {
        objectName: "downloadUpdate"
        size: ButtonSize.Small
        label: "Download Update"
        onClicked: ExternalLinks.openDownloadPage()
    }
}
