import QtQuick
import Orvo.EditorFrame
import Orvo.EditorModel
import Orvo.Kit

/// How loud the output is, left over right, with a mark that stays once it was too loud.
Row {
    id: root

    required property OutputMeterSource source
    property bool playing: false
    property string label: "Mix"
    property string description: "Mix output meter"
    property string tooltip: "Mixed output level · after effects and master gain, before monitor volume\nSample clipping indicator · click to reset"
    /// Also tells the loudness.
    property bool showLoudness: true

    spacing: 8
    Accessible.role: Accessible.Indicator
    Accessible.name: root.description + (meter.clipped ? ", clipping detected" : "")

    OutputMeter {
        id: meter

        source: root.source
        playing: root.playing && root.visible
    }
    Item {
        objectName: "levels"
        width: levels.width
        height: 32

        Row {
            id: levels

            anchors.verticalCenter: parent.verticalCenter
            spacing: 8

            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumXS
                text: root.label
            }
            Column {
                anchors.verticalCenter: parent.verticalCenter
                spacing: 4

                LevelMeterBar {
                    objectName: "meterLeft"
                    width: 104
                    height: 4
                    level: meter.left
                }
                LevelMeterBar {
                    width: 104
                    height: 4
                    level: meter.right
                }
            }
        }
        HoverTip {
            anchors.fill: parent
            text: root.tooltip
        }
    }
    PressArea {
        objectName: "clip"
        width: 24
        height: 32
        tooltip: "Reset clipping indicator"
        tooltipPosition: OrvoTooltipPosition.Top
        Accessible.role: Accessible.Button
        Accessible.name: "Reset clipping indicator"
        Accessible.onPressAction: meter.clearClip()
        onClicked: meter.clearClip()

        Rectangle {
            anchors.centerIn: parent
            width: 8
            height: 8
            radius: 4
            color: meter.clipped ? "#E54248" : Qt.alpha(Theme.textPrimary, 0.2)
        }
    }
    Item {
        anchors.verticalCenter: parent.verticalCenter
        visible: root.showLoudness
        width: 38 + 4 + unit.width
        height: unit.height

        OrvoText {
            objectName: "loudness"
            width: 38
            horizontalAlignment: Text.AlignRight
            look: TextStyles.bodySemiBoldXS
            text: meter.shortTerm
        }
        OrvoText {
            id: unit

            x: 42
            look: TextStyles.bodyRegularXS
            opacity: 0.6
            text: "LUFS"
        }
        HoverTip {
            anchors.fill: parent
            text: "Short-term loudness (last 3 s): " + meter.shortTerm + " LUFS\nThis play so far: " + meter.integrated + " LUFS\nMeasured the same way as export (EBU R128), before export's loudness target is applied"
        }
    }
}
