import QtQuick
import Orvo.EditorModel
import Orvo.EditorPlayer
import Orvo.EditorShell
import Orvo.Kit

/// Changes how loud speech, noise and music are in some words.
PickerPopoverContent {
    id: root

    required property LevelTargets targets
    required property EditorDocument document
    /// As SelectionMenus gives it.
    property var volumeSpan
    property transcriptMenuStrings strings

    contentWidth: 306
    slot.padding: 12

    Column {
        objectName: "selection_volume_adjust_panel"
        spacing: 12

        QtObject {
            id: values

            readonly property var labels: [root.strings.speech, root.strings.noise, root.strings.music]
            readonly property string label: values.labels[adjust.layer]
        }
        VolumeAdjust {
            id: adjust

            targets: root.targets
            document: root.document
            volumeSpan: root.volumeSpan
        }
        Row {
            visible: adjust.layers.length < 2
            height: 28
            spacing: 12

            Rectangle {
                width: 28
                height: 28
                radius: 14
                color: Theme.bg3

                OrvoIcon {
                    anchors.centerIn: parent
                    name: "volume_full"
                    size: OrvoIconSize.Small
                    color: Theme.textPrimary
                }
            }
            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumM
                text: values.label
            }
        }
        OrvoSegmentedControl {
            objectName: "volumeLayers"
            label: root.strings.volume
            width: parent.width
            visible: adjust.layers.length > 1
            options: Array.from(adjust.layers).map(layer => ({
                        value: layer,
                        label: values.labels[layer]
                    }))
            value: adjust.layer
            onChanged: layer => adjust.layer = layer
        }
        DecibelSlider {
            objectName: "selectionVolume"
            width: parent.width
            label: values.label + " level"
            value: adjust.level
            onChanged: value => adjust.set(value)
            onChangeEnd: value => adjust.commit(value)
        }
        OrvoButton {
            objectName: "selection_volume_preview"
            size: ButtonSize.Small
            variant: ButtonVariant.Outlined
            icon: adjust.previewing ? "pause" : "play"
            label: root.strings.preview
            tooltip: root.strings.previewInContext
            onClicked: adjust.togglePreview()
        }
    }
}
