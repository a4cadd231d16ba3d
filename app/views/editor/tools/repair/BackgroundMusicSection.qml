pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorPlayer

Column {
    id: root

    required property RepairTool repair

    objectName: "effects.background_music_section"
    spacing: 16

    EffectsSectionHeader {
        width: root.width
        icon: "music_note"
        title: "Background music levelling"
        description: "Sets the level of every separated music clip at once, so the music sits where you want it under the voices. For one section, use its timeline clip."
    }
    DecibelSlider {
        objectName: "effects.background_music_slider"
        width: root.width
        visible: root.repair.hasMusic
        label: "Background music level"
        value: root.repair.musicDb
        onChanged: decibels => root.repair.previewMusic(decibels)
        onChangeEnd: decibels => root.repair.commitMusic(decibels)
    }
    Column {
        width: root.width
        visible: !root.repair.hasMusic
        spacing: 8

        EffectsHint {
            objectName: "effects.background_music_empty"
            width: root.width
            text: "There's no background music in this recording yet."
        }
        EditorApplyButton {
            objectName: "effects.import_background_music_button"
            width: root.width
            icon: "plus"
            label: "Import Background Music"
            usable: root.repair.canImport
            onClicked: root.repair.importMusic()
        }
    }
}
