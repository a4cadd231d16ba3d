import QtQuick
import Orvo.EditorPanels

/// The three macros of the effects. They show what they are given: answer a turn with the new value.
Column {
    id: root

    required property velmorKnobData subliftKnob
    required property velmorKnobData exciterKnob
    required property velmorKnobData dravelorKnob

    signal subliftTurned(value: real)
    signal exciterTurned(value: real)
    signal dravelorTurned(value: real)

    spacing: 24

    MacroRow {
        objectName: "sublift"
        width: root.width
        knob: root.subliftKnob
        onTurned: value => root.subliftTurned(value)
    }
    MacroRow {
        objectName: "exciter"
        width: root.width
        knob: root.exciterKnob
        onTurned: value => root.exciterTurned(value)
    }
    MacroRow {
        objectName: "dravelor"
        width: root.width
        knob: root.dravelorKnob
        onTurned: value => root.dravelorTurned(value)
    }
}
