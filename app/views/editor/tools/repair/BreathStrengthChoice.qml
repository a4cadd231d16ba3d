import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
import Orvo.Kit

/// Turns all breaths down by a named strength.
Column {
    id: root

    required property BreathTool breaths

    spacing: 8

    GroupChoice {
        objectName: "breaths.general_reduction"
        label: "Breath control"
        width: root.width
        usable: root.breaths.enabled
        opacity: usable ? 1 : 0.5
        value: root.breaths.strength
        options: [
            {
                value: BreathStrength.Off,
                label: "Off"
            },
            {
                value: BreathStrength.Light,
                label: "Light"
            },
            {
                value: BreathStrength.Medium,
                label: "Med"
            },
            {
                value: BreathStrength.Strong,
                label: "Strong"
            }
        ]
        onChanged: strength => root.breaths.chooseStrength(strength)
    }
    OrvoText {
        objectName: "breaths.level_hint"
        visible: root.breaths.strength === BreathStrength.Mixed
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "Mixed levels"
    }
}
