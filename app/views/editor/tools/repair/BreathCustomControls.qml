import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
import Orvo.Kit

/// Which breaths are turned down, and by how much.
Column {
    id: root

    required property BreathTool breaths

    objectName: "breaths.custom"
    spacing: 16

    ControlSlider {
        objectName: "breaths.custom_sensitivity"
        width: root.width
        enabled: root.breaths.enabled
        label: "Breath sensitivity"
        value: root.breaths.sensitivityPercent
        max: 100
        step: 5
        unit: "%"
        fractionDigits: 0
        header: SliderHeader {
            width: root.width
            label: "Sensitivity"
            help: "How many breaths to catch. Higher also catches quieter ones."
            valueText: `${root.breaths.reached} ${root.breaths.reached === 1 ? "breath" : "breaths"} · ${root.breaths.sensitivityPercent}%`
        }
        onChanged: percent => root.breaths.previewSensitivity(percent)
        onChangeEnd: percent => {
            root.breaths.previewSensitivity(percent);
            root.breaths.commitCustom();
        }
    }
    ControlSlider {
        objectName: "breaths.custom_reduction"
        width: root.width
        enabled: root.breaths.enabled
        label: "Breath reduction"
        value: root.breaths.reductionDb
        max: 30
        step: 1
        unit: "dB"
        fractionDigits: 0
        header: SliderHeader {
            width: root.width
            label: "Reduce by"
            help: "How much quieter each breath gets."
            valueText: root.breaths.reductionDb + " dB"
        }
        onChanged: decibels => root.breaths.previewReduction(decibels)
        onChangeEnd: decibels => {
            root.breaths.previewReduction(decibels);
            root.breaths.commitCustom();
        }
    }
}
