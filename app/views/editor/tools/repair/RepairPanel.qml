import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools

/// What tidies the recording: breaths, plosives, words, what lies beneath them, and pauses.
Column {
    id: root

    required property SoundTools tools

    spacing: 8

    EffectsToolGroup {
        width: root.width

        BreathControlSection {
            width: parent.width
            breaths: root.tools.breaths
        }
        PlosiveRepairSection {
            width: parent.width
            repair: root.tools.repair
        }
        WordLevellingSection {
            width: parent.width
            repair: root.tools.repair
        }
    }
    EffectsToolGroup {
        width: root.width

        BackgroundNoiseSection {
            width: parent.width
            repair: root.tools.repair
        }
        BackgroundMusicSection {
            width: parent.width
            repair: root.tools.repair
        }
    }
    EffectsToolGroup {
        width: root.width

        PauseRuleSection {
            width: parent.width
            rule: root.tools.pauses
        }
    }
}
