pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools
import Orvo.Kit

/// Shortens all long pauses at once, by a rule.
Column {
    id: root

    required property PauseRuleTool rule

    objectName: "effects.pause_rule_section"
    spacing: 16
    Component.onCompleted: root.rule.beginShowing()
    Component.onDestruction: root.rule.endShowing()

    component RuleName: OrvoText {
        anchors.verticalCenter: parent.verticalCenter
        look: TextStyles.bodyRegularS
        color: root.rule.enabled ? Theme.textPrimary : Theme.textDisabled
    }
    component ValueStepper: ControlStepper {
        anchors.right: parent.right
        background: EffectsGroupColors.track
        hoverColor: EffectsGroupColors.selection
        minValueWidth: 44
    }

    EffectsSectionHeader {
        width: root.width
        icon: "clock"
        title: "Long pauses"
        expandTitle: true
        description: "Finds every pause longer than the length you set and shortens them all at once."

        FadingText {
            objectName: "pausesFound"
            text: root.rule.foundText
        }
    }
    Column {
        width: root.width
        spacing: 8

        Item {
            width: root.width
            height: 28

            RuleName {
                text: "Longer than"
            }
            ValueStepper {
                objectName: "effects.pause_rule_longer_than"
                label: "Longer than"
                valueText: root.rule.longerThanText
                canDecrease: root.rule.enabled && root.rule.canLowerThreshold
                canIncrease: root.rule.enabled && root.rule.canRaiseThreshold
                onDecrease: root.rule.stepThreshold(-1)
                onIncrease: root.rule.stepThreshold(1)
            }
        }
        Item {
            width: root.width
            height: 28

            RuleName {
                id: amountName

                text: root.rule.byPercent ? "Shorten by" : "Shorten to"
            }
            EffectsIconSwitch {
                objectName: "effects.pause_rule_mode"
                Accessible.name: "How pauses are shortened"
                anchors.right: amount.left
                anchors.rightMargin: 8
                enabled: root.rule.enabled
                value: root.rule.byPercent
                first: ({
                        value: false,
                        icon: "pause_unit_seconds",
                        label: "Fixed length"
                    })
                second: ({
                        value: true,
                        icon: "pause_unit_percent",
                        label: "Percentage"
                    })
                onChanged: byPercent => root.rule.byPercent = byPercent
            }
            ValueStepper {
                id: amount

                objectName: root.rule.byPercent ? "effects.pause_rule_percent" : "effects.pause_rule_target"
                label: amountName.text
                valueText: root.rule.amountText
                canDecrease: root.rule.enabled && root.rule.canLowerAmount
                canIncrease: root.rule.enabled && root.rule.canRaiseAmount
                onDecrease: root.rule.stepAmount(-1)
                onIncrease: root.rule.stepAmount(1)
            }
        }
    }
    EffectsCrossFade {
        width: root.width
        showsSecond: root.rule.foundNone
        first: EditorApplyButton {
            objectName: "effects.pause_rule_apply"
            label: "Shorten All Pauses"
            usable: root.rule.canApply
            tooltip: root.rule.savesText
            tooltipPosition: OrvoTooltipPosition.Top
            onClicked: root.rule.apply()
        }
        second: NoPausesFound {
            rule: root.rule
        }
    }
}
