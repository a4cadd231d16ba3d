pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorPlayer

Column {
    id: root

    required property RepairTool repair

    objectName: "effects.background_noise_section"
    spacing: 16

    EffectsSectionHeader {
        width: root.width
        icon: "volume_leveling"
        title: "Background noise levelling"
        description: "Once the noise has been separated from the voices, sets how loud it sits underneath them — from its natural level down to silent."
    }
    // The panel below stays under the pointer that separates.
    Item {
        width: root.width
        height: Math.max(level.height, hint.height + separation.spacing + button.height)

        DecibelSlider {
            id: level

            objectName: "effects.background_noise_slider"
            width: root.width
            visible: root.repair.noiseSeparated
            label: "Background noise level"
            value: root.repair.noiseDb
            onChanged: decibels => root.repair.previewNoise(decibels)
            onChangeEnd: decibels => root.repair.commitNoise(decibels)
        }
        Column {
            id: separation

            width: root.width
            visible: !root.repair.noiseSeparated
            spacing: 8

            EffectsHint {
                id: hint

                objectName: "effects.background_noise_hint"
                width: root.width
                text: !root.repair.foundNoNoise ? "Separate the background noise first to set its level." : root.repair.hasMusic ? "The level of the music sets that of the noise, too." : "No background noise was found that anybody would hear."
            }
            EditorApplyButton {
                id: button

                objectName: "effects.reduce_background_noise_button"
                width: root.width
                icon: "star_ai"
                label: "Apply Separation"
                usable: root.repair.canSeparate
                onClicked: root.repair.separate()
            }
        }
    }
}
