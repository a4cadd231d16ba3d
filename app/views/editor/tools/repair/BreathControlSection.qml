pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools
import Orvo.Kit

/// How much breaths are turned down, the scan that finds them, and the way from one to the next.
Column {
    id: root

    required property BreathTool breaths

    objectName: "effects.breath_control"

    QtObject {
        id: values

        property int mode: root.breaths.strength === BreathStrength.Custom ? EffectsControlsMode.Advanced : EffectsControlsMode.Basic
        // Only how it begins: it never goes back by itself.
        Component.onCompleted: values.mode = values.mode
    }
    Connections {
        target: root.breaths

        function onCustomChosen() {
            values.mode = EffectsControlsMode.Advanced;
        }
    }

    component Line: OrvoText {
        width: root.width
        topPadding: 8 + look.glyphShift
        visible: text !== ""
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
    }

    EffectsSectionHeader {
        width: root.width
        icon: "wind"
        title: "Breath control"
        expandTitle: true
        description: "Quietens and shortens the breaths between phrases. Pick a strength, then keep, soften or remove any single breath in the transcript."

        EffectsModeSwitch {
            objectName: "breaths.custom_toggle"
            Accessible.name: "Breath control settings"
            value: values.mode
            onChanged: mode => values.mode = mode
        }
    }
    Item {
        width: 1
        height: 16
    }
    EffectsCrossFade {
        width: root.width
        showsSecond: values.mode === EffectsControlsMode.Advanced
        first: BreathStrengthChoice {
            breaths: root.breaths
        }
        second: BreathCustomControls {
            breaths: root.breaths
        }
    }
    Lazy {
        width: root.width
        height: implicitHeight
        active: root.breaths.scanning

        BreathScanStatus {
            breaths: root.breaths
        }
    }
    Line {
        text: root.breaths.scanCancelled ? "Scan cancelled. Previous results are kept." : ""
    }
    Line {
        objectName: "breaths.error"
        text: root.breaths.error
    }
    Item {
        width: root.width
        height: retry.height + 8
        visible: root.breaths.canRetryScan

        OrvoButton {
            id: retry

            objectName: "breaths.retry_scan"
            y: 8
            label: "Retry scan"
            size: ButtonSize.Small
            variant: ButtonVariant.Outlined
            usable: root.breaths.enabled
            onClicked: root.breaths.scan()
        }
    }
    Line {
        text: root.breaths.foundNone ? "No breaths found in this composition." : ""
    }
    Lazy {
        width: root.width
        height: implicitHeight
        active: root.breaths.count > 0 && !root.breaths.scanning

        BreathNavigation {
            breaths: root.breaths
        }
    }
}
