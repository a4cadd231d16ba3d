pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.EditorShell
import Orvo.GalleryShell
import Orvo.Kit

/// The whole editor over a sample recording in the real engine.
Item {
    id: root

    property bool proposesEdits: false

    width: 1440
    height: 900

    GalleryRecording {
        id: recording
    }
    EditorView {
        objectName: "wholeEditor"
        anchors.fill: parent
        document: recording.document
        compositions: recording.compositions
        notices: recording.notices
        sync: recording.sync
        host: recording.host
        transcript: recording.transcript
        timeline: recording.timeline
        meter: OutputLevelMeter {
            source: recording.meter
            playing: true
        }
        pendingEdits: PendingEditsBar {
            total: 3
            currentIndex: 0
            wanted: root.proposesEdits
        }
        tabs: EditorTabs {
            initialTabId: "assistant"
            feedbackFooter: FeedbackThumbsRow {
                id: footer

                property string question
                property string feedbackKey

                label: footer.question
            }

            EditorTab {
                tabId: "assistant"
                icon: "star_ai"
                label: "Jorvie"
                stretches: true
                keepAlive: true
                bodyInset: 8

                Rectangle {
                    radius: 12
                    color: Theme.bg2
                }
            }
            EditorTab {
                tabId: "mixer"
                icon: "volume_full"
                label: "Mixer"
                description: "How loud each voice is."

                Column {
                    spacing: 16

                    Repeater {
                        model: 24

                        ControlSlider {
                            width: 200
                        }
                    }
                }
                feedbackQuestion: "How is the mixer working?"
            }
            EditorTab {
                tabId: "effects"
                icon: "adjust_noise"
                label: "Repair"

                OrvoText {
                    text: "Nothing to repair"
                }
                badge: Item {
                    property bool selected

                    Rectangle {
                        x: 30
                        y: 4
                        width: 6
                        height: 6
                        radius: 3
                        color: Theme.accent
                    }
                }
            }
        }
    }
}
