pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools
import Orvo.Kit

Column {
    id: root

    required property RepairTool repair

    spacing: 16

    QtObject {
        id: values

        property int mode: root.repair.wordsLevelled && root.repair.hasWordAmount ? EffectsControlsMode.Advanced : EffectsControlsMode.Basic
        // Only how it begins: it never goes back by itself.
        Component.onCompleted: values.mode = values.mode
    }
    Connections {
        target: root.repair

        function onWordAmountChosen() {
            values.mode = EffectsControlsMode.Advanced;
        }
    }
    EffectsSectionHeader {
        width: root.width
        icon: "volume_full"
        title: "Word levelling"
        expandTitle: true
        description: "Evens out the words that land louder or quieter than the rest, so every phrase sits at a consistent level. Turn it off to put the original volumes back."

        EffectsModeSwitch {
            objectName: "effects.word_volume_correction_custom"
            Accessible.name: "Word levelling settings"
            value: values.mode
            onChanged: mode => values.mode = mode
        }
    }
    EffectsCrossFade {
        width: root.width
        showsSecond: values.mode === EffectsControlsMode.Advanced
        first: OnOffChoice {
            objectName: "effects.word_volume_correction_toggle"
            value: root.repair.wordsLevelled
            label: "Word levelling"
            onChanged: levelled => root.repair.levelWords(levelled)
        }
        second: ControlSlider {
            objectName: "effects.word_volume_correction_amount"
            enabled: root.repair.canLevelWords
            label: "Amount"
            value: root.repair.wordPercent
            min: 10
            max: 100
            step: 5
            unit: "%"
            fractionDigits: 0
            header: SliderHeader {
                width: root.width
                label: "Amount"
                help: "How evenly words are leveled. Lower keeps more of your natural voice."
                valueText: root.repair.wordPercent + "%"
            }
            onChanged: percent => root.repair.previewWordPercent(percent)
            onChangeEnd: percent => root.repair.commitWordPercent(percent)
        }
    }
}
