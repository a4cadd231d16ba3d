pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppAssistant
import Orvo.AppEditorPage
import Orvo.AssistantViews
import Orvo.EditorFrame
import Orvo.EditorTools

/// The tools beside the text of an open editor. A tool is offered as soon as its tab has a body.
EditorTabs {
    id: root

    required property EditorPageParts parts
    readonly property EditorAssistantCubit assistant: root.parts.assistant as EditorAssistantCubit

    initialTabId: "assistant"
    feedbackFooter: PanelFeedbackFooter {
        assistant: root.assistant
    }
    onVisibleTabIdChanged: root.assistant?.markEditorPanelViewed(root.visibleTabId)
    Component.onCompleted: root.assistant?.markEditorPanelViewed(root.visibleTabId)
    Component.onDestruction: root.assistant?.markEditorPanelViewed("")

    EditorTab {
        tabId: "assistant"
        icon: "star_ai"
        label: "Jorvie"
        stretches: true
        keepAlive: true
        bodyInset: 8
        glyph: AnimatedTabIcon {
            glyph: TabGlyph.Sparkle
            duration: 700
        }
        badge: AssistantTabUnreadBadge {
            assistant: root.assistant
        }
        headerTrailing: AssistantHeaderTrailing {
            assistant: root.assistant
        }

        EditorAssistantPanel {
            assistant: root.assistant
        }
    }
    SoundTab {
        assistant: root.assistant
        tabId: "mixer"
        icon: "filter_settings_sort"
        label: "Mixer"
        description: "Balance each speaker's level so the whole conversation sits at one comfortable, even volume."
        feedbackQuestion: "How is the mixer working?"
        glyph: AnimatedTabIcon {
            glyph: TabGlyph.Sliders
            duration: 850
        }
        headerTrailing: MixerHeader {
            mixer: root.parts.soundTools.mixer
        }

        MixerPanel {
            mixer: root.parts.soundTools.mixer
        }
    }
    SoundTab {
        assistant: root.assistant
        tabId: "velmor"
        icon: "velmor_aperture"
        label: "VELMOR"
        description: "Add warmth, clarity and broadcast polish to every voice, by hand or on Auto."
        feedbackQuestion: "How is VELMOR sounding?"
        glyph: AnimatedTabIcon {
            glyph: TabGlyph.Aperture
            duration: 850
        }
        headerTrailing: VelmorHeader {
            tools: root.parts.soundTools
        }

        VelmorPanel {
            tools: root.parts.soundTools
        }
    }
    SoundTab {
        assistant: root.assistant
        tabId: "effects"
        icon: "effects_speaker"
        label: "Repair"
        description: "Make every recording sound studio-ready. Smart tools tidy breaths, noise and long pauses for you."
        bodyInset: 8
        feedbackQuestion: "How are the effects working?"
        glyph: AnimatedTabIcon {
            glyph: TabGlyph.SpeakerWaves
            duration: 900
        }

        RepairPanel {
            tools: root.parts.soundTools
        }
    }
    SoundTab {
        assistant: root.assistant
        tabId: "spatial"
        icon: "spatial"
        label: "Spatial"
        description: "Place each speaker around the listener for a natural, immersive stereo picture of the conversation."
        feedbackQuestion: "How is spatial working?"
        glyph: AnimatedTabIcon {
            glyph: TabGlyph.Headphones
            duration: 900
        }
        headerTrailing: PanelResetButton {
            tooltip: "Return every speaker to the centre, 0°."
            usable: root.parts.soundTools.places.canReset
            onClicked: root.parts.soundTools.places.reset()
        }

        SpatialPanel {
            places: root.parts.soundTools.places
        }
    }
}
