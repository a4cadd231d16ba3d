pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppEditorPage
import Orvo.EditorFrame
import Orvo.EditorShell
import Orvo.EditorTools
import Orvo.EditorViews
import Orvo.Kit
import Orvo.ShellViews

/// The editor of one recording, over the whole window.
EditorView {
    id: root

    required property EditorPageParts parts
    property AudioView audioView

    signal closed(answer: var)

    document: root.parts.document
    compositions: root.parts.compositions
    notices: root.parts.notices
    sync: root.parts.sync
    host: root.parts.host
    transcript: root.parts.transcript
    timeline: root.parts.timeline
    strings: root.parts.strings
    menuStrings: root.parts.menuStrings
    meter: OutputLevelMeter {
        source: root.parts.meter
        playing: root.parts.playing
    }
    contactBadge: OrvoRoleBadge {
        id: badge

        property string contactId

        objectName: "role " + badge.contactId
        isHost: Array.from(root.parts.hostContactIds).includes(badge.contactId)
        canToggle: true
        onToggled: root.parts.toggleHost(badge.contactId)
    }
    pendingEdits: PendingEditsHost {
        edits: root.parts.pendingEdits
        assistant: root.parts.assistant
        surface: root.viewer?.surface ?? null
    }
    tabs: EditorRightTabs {
        parts: root.parts
    }
    importChip: ImportedAudioChip {
        parts: root.parts
        viewer: root.viewer
    }
    annotationMarker: BreathTranscriptMarker {
        tools: root.parts.soundTools
    }
    annotationPopover: BreathPopover {
        tools: root.parts.soundTools
    }
    viewSwitch: root.audioView !== null ? audioSwitch : null
    onExited: root.closed(null)
    onRefused: AlertSound.play()

    Component {
        id: audioSwitch

        AudioViewSwitch {
            view: root.audioView
        }
    }
    Connections {
        target: root.audioView
        function onLeft(toApp) {
            if (toApp)
                root.leave();
        }
    }

    // It saves, and so closes itself.
    LeaveGuard {
        onAsked: root.leave()
    }
    BreathAnnotations {
        breaths: root.parts.soundTools.breaths
        viewer: root.viewer
    }
}
