import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// The answer to a user who asked for updates, when there is none.
ShellDialog {
    id: root

    title: "You're Up to Date"
    text: "You're using the latest version of the app. Enjoy the newest features, performance improvements, and fixes for the best experience."

    OrvoButton {
        objectName: "continue"
        size: ButtonSize.Small
        label: "Continue"
        onClicked: UIHelpers.close(root)
    }
}
