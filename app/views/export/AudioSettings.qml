import QtQuick
import Orvo.AppExport

/// The settings of a sound file. Only the last preset leaves them to the user.
Column {
    id: root

    required property AudioChoices choices

    spacing: 16

    ExportChoice {
        width: parent.width
        label: "Preset"
        value: root.choices.preset
        texts: root.choices.presets
        onChosen: text => root.choices.preset = text
    }
    Grid {
        id: details

        readonly property real half: (width - columnSpacing) / 2

        width: parent.width
        columns: 2
        columnSpacing: 16
        rowSpacing: 16
        enabled: root.choices.custom

        ExportChoice {
            width: details.half
            label: "Sample Rate"
            value: root.choices.sampleRate
            texts: root.choices.sampleRates
            onChosen: text => root.choices.sampleRate = text
        }
        ExportChoice {
            width: details.half
            label: "Audio Format"
            value: root.choices.format
            texts: root.choices.formats
            onChosen: text => root.choices.format = text
        }
        ExportChoice {
            width: details.half
            label: root.choices.mp3 ? "Bitrate" : "Bit Depth"
            value: root.choices.quality
            texts: root.choices.qualities
            onChosen: text => root.choices.quality = text
        }
        ExportChoice {
            width: details.half
            label: "Loudness Level"
            value: root.choices.loudness
            texts: root.choices.loudnessTargets
            onChosen: text => root.choices.loudness = text
        }
    }
}
