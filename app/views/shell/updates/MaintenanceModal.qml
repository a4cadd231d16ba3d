import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// The back end is under maintenance, and stays so for this run of the program.
ShellDialog {
    title: "Under maintenance"
    note: "Tambrel Studio has disconnected until you reopen it. Your edits are saved when you quit."
    escapable: false

    OrvoButton {
        objectName: "quitApp"
        size: ButtonSize.Small
        label: "Quit App"
        onClicked: Window.window.close()
    }
}
