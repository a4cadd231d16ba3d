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
    // What the scan does and finds has its room beforehand: nothing below moves while a hand is on its way there.
    Item {
        width: root.width
        height: root.breaths.scanning ? 58 : Math.max(58, found.y + found.height)

        Lazy {
            width: parent.width
            height: implicitHeight
            active: root.breaths.scanning

            BreathScanStatus {
                breaths: root.breaths
            }
        }
        Column {
            id: found

            y: 8
            width: parent.width
            visible: !root.breaths.scanning
            spacing: 4

            Item {
                width: parent.width
                height: Math.max(message.height, retry.visible ? retry.height : 0)
                visible: message.text !== "" || retry.visible

                OrvoText {
                    id: message

                    objectName: "breaths.message"
                    width: parent.width - (retry.visible ? retry.width + 8 : 0)
                    wrapMode: Text.Wrap
                    look: TextStyles.bodyRegularS
                    color: Theme.textSecondary
                    text: root.breaths.error || (root.breaths.scanCancelled ? "Scan cancelled. Previous results are kept." : root.breaths.foundNone ? "No breaths found in this composition." : "")
                }
                OrvoButton {
                    id: retry

                    objectName: "breaths.retry_scan"
                    anchors.right: parent.right
                    visible: root.breaths.canRetryScan
                    label: "Retry scan"
                    size: ButtonSize.Small
                    variant: ButtonVariant.Outlined
                    usable: root.breaths.enabled
                    onClicked: root.breaths.scan()
                }
            }
            Lazy {
                width: parent.width
                height: implicitHeight
                active: root.breaths.count > 0 && !root.breaths.scanning

                BreathNavigation {
                    breaths: root.breaths
                }
            }
        }
    }
}
