import QtQuick
import Orvo.AppExport
import Orvo.Kit

/// The settings of a transcript, most of which only subtitles have.
Column {
    id: root

    required property ExportDialog dialog

    spacing: 20

    ExportChoice {
        width: parent.width
        label: "Format"
        value: root.dialog.subtitles ? "SRT" : "TXT"
        texts: ["TXT", "SRT"]
        onChosen: text => root.dialog.subtitles = text === "SRT"
    }
    Column {
        visible: root.dialog.subtitles
        width: parent.width
        spacing: 4

        Item {
            width: parent.width
            height: words.implicitHeight

            OrvoText {
                id: words

                look: TextStyles.bodyMediumM
                text: "Words on screen"
            }
            OrvoText {
                objectName: "wordsOnScreen"
                anchors.right: parent.right
                text: root.dialog.wordsOnScreen
            }
        }
        OrvoText {
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "The most words a caption shows at once."
        }
        Item {
            width: 1
            height: 4
        }
        ControlSlider {
            objectName: "wordsSlider"
            width: parent.width
            label: "Words on screen"
            min: 4
            max: 16
            step: 1
            value: root.dialog.wordsOnScreen
            onChanged: value => root.dialog.wordsOnScreen = Math.round(value)
        }
    }
    Item {
        visible: root.dialog.subtitles
        width: parent.width
        height: colors.height

        Column {
            id: colors

            width: parent.width - 72
            spacing: 4

            OrvoText {
                look: TextStyles.bodyMediumM
                text: "Include speaker colour"
            }
            OrvoText {
                width: parent.width
                wrapMode: Text.Wrap
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: "Preserve speaker colours from your project and include them in the exported captions."
            }
        }
        OrvoSwitch {
            objectName: "speakerColors"
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            Accessible.name: "Include speaker colour"
            value: root.dialog.speakerColors
            onChanged: value => root.dialog.speakerColors = value
        }
    }
}
