pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorPanels
import Orvo.EditorTools
import Orvo.Kit

/// The macros of the effects. They are locked while the effects can't be used.
Column {
    id: root

    required property SoundTools tools

    spacing: 24

    Lazy {
        width: root.width
        height: implicitHeight
        active: root.tools.effectsUnavailable
        visible: root.tools.effectsUnavailable

        EffectsUnavailableNotice {
            tools: root.tools
        }
    }
    LockedPanelGate {
        width: root.width
        locked: root.tools.effectsUnavailable
        onTapped: root.tools.showEffectsUnavailable()

        SharedVelmorPanel {
            id: knobs

            width: root.width
            subliftKnob: root.tools.velmor.sublift
            exciterKnob: root.tools.velmor.exciter
            dravelorKnob: root.tools.velmor.dravelor
            onSubliftTurned: value => root.tools.velmor.turnSublift(value)
            onExciterTurned: value => root.tools.velmor.turnExciter(value)
            onDravelorTurned: value => root.tools.velmor.turnDravelor(value)
        }
        // Above the knobs: what lies below them hears of no press that they take.
        Item {
            anchors.fill: knobs

            PointHandler {
                onActiveChanged: if (active)
                    root.tools.velmor.takeUp()
            }
        }
    }
}
