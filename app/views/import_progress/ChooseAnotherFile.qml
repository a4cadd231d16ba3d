import QtQuick
import Orvo.AppL10n
import Orvo.Kit

/// Asks for a file of a kind that can be imported.
Rectangle {
    id: root

    signal chosen

    implicitHeight: column.height + 48
    radius: 16
    color: Theme.bg2

    OrvoDashedBorder {
        anchors.fill: parent
        color: Theme.borderDefault
    }
    Column {
        id: column

        anchors.centerIn: parent
        width: parent.width - 48
        spacing: 4

        OrvoText {
            anchors.horizontalCenter: parent.horizontalCenter
            look: TextStyles.bodyMediumM
            text: "Choose another file"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: ImportFormats.importDropZonePrompt
        }
        Item {
            width: 1
            height: 8
        }
        OrvoButton {
            objectName: "chooseFile"
            anchors.horizontalCenter: parent.horizontalCenter
            label: "Choose file"
            onClicked: root.chosen()
        }
    }
}
