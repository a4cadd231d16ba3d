import QtQuick
import Orvo.AppExport
import Orvo.Kit

/// The file that will be written: its name, which can be changed, and what it will be like.
Rectangle {
    id: root

    required property ExportDialog dialog
    required property string icon

    implicitHeight: 92
    radius: 16
    color: Theme.bg2

    Rectangle {
        id: tile

        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: 48
        height: 48
        radius: 12
        color: Theme.bg3

        OrvoIcon {
            anchors.centerIn: parent
            name: root.icon
        }
    }
    OrvoTextField {
        x: 72
        y: 12
        width: parent.width - 84
        objectName: "exportFileName"
        focus: true
        inputMethodHints: Qt.ImhNoAutoUppercase
        maximumLength: 106
        accessibleName: "File name"
        hint: root.dialog.defaultFileName
        text: root.dialog.fileName
        onEdited: text => root.dialog.fileName = text
    }
    Row {
        x: 84
        y: 60
        spacing: 8

        Repeater {
            model: root.dialog.facts

            Row {
                id: fact

                required property string modelData
                required property int index

                spacing: 8

                Rectangle {
                    visible: fact.index > 0
                    anchors.verticalCenter: parent.verticalCenter
                    width: 3
                    height: 3
                    radius: 1.5
                    color: Theme.textTertiary
                }
                OrvoText {
                    objectName: "exportFact" + fact.index
                    look: TextStyles.bodyRegularS
                    color: Theme.textSecondary
                    text: fact.modelData
                }
            }
        }
    }
}
