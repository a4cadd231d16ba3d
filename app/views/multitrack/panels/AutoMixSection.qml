pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit
import Orvo.MultitrackViews

/// Turns microphones down by itself while nobody speaks into them.
Column {
    id: root

    required property MixTools tools
    required property bool editable

    spacing: 16

    QtObject {
        id: values

        // As long as the page is there.
        property bool muteInactive: false
        property bool keepShortReactions: false

        function count(tracks: int): string {
            return tracks + (tracks === 1 ? " track" : " tracks");
        }
    }
    Item {
        width: parent.width
        height: heading.height

        EffectsSectionHeader {
            id: heading

            objectName: "auto-mix-heading"
            width: parent.width - (applied.visible ? applied.implicitWidth + 8 : 0)
            icon: "magic_wand"
            title: "Auto-mix"
        }
        OrvoText {
            id: applied

            objectName: "auto-mix-applied"
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            visible: root.tools.appliedTracks > 0
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Applied · " + values.count(root.tools.appliedTracks)
        }
    }
    EffectsHint {
        width: parent.width
        text: "Turns each mic down while that person isn’t talking, so only the voice speaking comes through cleanly."
    }
    Column {
        width: parent.width
        spacing: 8

        OrvoText {
            look: TextStyles.bodyRegularS
            text: "When the microphone is quiet"
        }
        PanelChoice {
            objectName: "auto-mix-mute-inactive"
            label: "When the microphone is quiet"
            width: parent.width
            value: values.muteInactive
            options: [
                {
                    value: false,
                    label: "Turn down 20 dB"
                },
                {
                    value: true,
                    label: "Mute"
                }
            ]
            onChanged: value => values.muteInactive = value
        }
    }
    Column {
        width: parent.width
        spacing: 8

        EffectsHelpLabel {
            label: "Keep short reactions"
            help: "Leaves a quick “mm-hm” or “yeah” at full volume instead of turning it down."
        }
        PanelChoice {
            objectName: "auto-mix-keep-short-reactions"
            label: "Keep short reactions"
            width: parent.width
            value: values.keepShortReactions
            options: [
                {
                    value: false,
                    label: "Off"
                },
                {
                    value: true,
                    label: "On"
                }
            ]
            onChanged: value => values.keepShortReactions = value
        }
    }
    EditorApplyButton {
        id: apply

        readonly property bool again: root.tools.appliedTracks > 0

        objectName: "auto-mix"
        width: parent.width
        icon: "star_ai"
        label: apply.again ? "Apply Again" : "Apply"
        usable: root.editable && !root.tools.mixing && root.tools.audibleTracks > 0
        tooltipPosition: OrvoTooltipPosition.Top
        tooltipMaxWidth: 260
        tooltip: !root.tools.hasVolumePoints ? "Sets volume points on every track, turning each mic down while that person isn’t talking. Undo removes them." : apply.again ? "Mixes again with these settings, replacing the current volume points. Undo brings them back." : "Replaces the volume points already on your tracks with a fresh mix. Undo brings them back."
        onClicked: root.tools.autoMix(values.muteInactive, values.keepShortReactions)
    }
    Lazy {
        width: parent.width
        active: root.tools.mixing

        MiniProgressBar {
            objectName: "auto-mix-progress"
            label: "Finding who’s talking…"
            leadingDetail: values.count(root.tools.audibleTracks)
            trailingDetail: root.tools.elapsed
            action: CancelProgress {
                objectName: "auto-mix-cancel"
                cancelling: root.tools.cancellingMix
                onClicked: root.tools.cancelAutoMix()
            }
        }
    }
}
