import QtQuick
import Orvo.Kit
import Orvo.Selectable

/// What can be done with a correction. A click on it leaves the focus in the field.
FocusKeeper {
    id: root

    required property InlineCorrection correction

    objectName: "correctionToolbar"
    implicitWidth: row.width + 16
    implicitHeight: 42

    PointerShield {}
    RaisedBox {
        anchors.fill: parent
        radius: height / 2
        borderColor: Theme.bg4
        shadowColor: "#26000000"
        shadowBlur: 15
    }
    Row {
        id: row

        anchors.centerIn: parent
        spacing: 4

        OrvoButton {
            objectName: "submitCorrection"
            anchors.verticalCenter: parent.verticalCenter
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            label: root.correction.strings.correct
            usable: root.correction.canSubmit
            onClicked: root.correction.submit()
        }
        Rectangle {
            anchors.verticalCenter: parent.verticalCenter
            width: 1
            height: 20
            color: Theme.bg4
        }
        // Stays usable: it says why it doesn't work.
        OrvoButton {
            objectName: "submitAll"
            anchors.verticalCenter: parent.verticalCenter
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            label: root.correction.strings.all
            foregroundColor: root.correction.canSubmitAll ? Theme.textPrimary : Theme.textDisabled
            tooltip: root.correction.allTooltip
            tooltipPosition: OrvoTooltipPosition.Top
            tooltipMaxWidth: 220
            onClicked: root.correction.submitAll()
        }
        OrvoCheckbox {
            objectName: "regenerateAudio"
            anchors.verticalCenter: parent.verticalCenter
            label: root.correction.strings.regenerateAudio
            value: root.correction.regenerateAudio
            onChanged: value => root.correction.regenerateAudio = value
        }
        OrvoIconButton {
            objectName: "closeCorrection"
            anchors.verticalCenter: parent.verticalCenter
            icon: "close"
            Accessible.name: "Close"
            onClicked: root.correction.cancel()
        }
    }
}
