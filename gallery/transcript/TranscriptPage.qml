pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.EditorTranscript
import Orvo.GalleryTranscript
import Orvo.Kit

/// The transcript of a sample recording in the real engine, with its keys.
Rectangle {
    id: root

    width: 1080
    height: 720
    color: Theme.bg0

    GalleryTranscript {
        id: recording
    }
    Row {
        id: bar

        x: 16
        y: 12
        spacing: 12

        OrvoButton {
            objectName: "play"
            size: ButtonSize.Small
            icon: recording.playing ? "pause" : "play"
            label: recording.playing ? "Pause" : "Play"
            usable: recording.ready
            onClicked: recording.togglePlayback()
        }
        OrvoButton {
            objectName: "undo"
            size: ButtonSize.Small
            variant: ButtonVariant.Secondary
            icon: "undo"
            label: "Undo"
            onClicked: recording.undo()
        }
        OrvoButton {
            objectName: "redo"
            size: ButtonSize.Small
            variant: ButtonVariant.Secondary
            icon: "redo"
            label: "Redo"
            onClicked: recording.redo()
        }
        OrvoButton {
            objectName: "propose"
            size: ButtonSize.Small
            variant: ButtonVariant.Secondary
            label: "Propose a cut"
            onClicked: recording.proposeDeletion(8, 10)
        }
        OrvoCheckbox {
            id: changes

            objectName: "changes"
            anchors.verticalCenter: parent.verticalCenter
            value: false
            label: "View changes"
            onChanged: value => changes.value = value
        }
        SearchField {
            id: search

            objectName: "search"
            width: 180
        }
        Rectangle {
            objectName: "import"
            anchors.verticalCenter: parent.verticalCenter
            width: 92
            height: 28
            radius: 14
            color: Theme.bg3

            OrvoText {
                anchors.centerIn: parent
                look: TextStyles.bodyMediumS
                text: "Jingle.wav"
            }
            HoverHandler {
                cursorShape: Qt.OpenHandCursor
            }
            CarryHandler {
                onPickedUp: viewer.transcript.imports.start()
                onMoved: at => viewer.transcript.imports.move(at)
                onPutDown: viewer.transcript.imports.drop()
                onGivenUp: viewer.transcript.imports.cancel()
            }
        }
    }
    Lazy {
        id: viewer

        readonly property EditorTranscriptViewer transcript: viewer.item as EditorTranscriptViewer

        active: recording.ready
        y: 56
        width: root.width
        height: root.height - y

        EditorTranscriptViewer {
            objectName: "viewer"
            delegate: recording
            scrollSync: recording.scrollSync
            editorReady: true
            showChanges: changes.value
            searchQuery: search.text
            copyLabel: "Sample"
            importChip: Rectangle {
                id: clip

                property transcriptSegment segment

                height: 48
                radius: 12
                color: Theme.bg2

                OrvoText {
                    x: 16
                    anchors.verticalCenter: parent.verticalCenter
                    text: clip.segment.importFilename
                }
            }
            annotationMarker: Rectangle {
                property annotationMarker annotation

                implicitWidth: 16
                implicitHeight: 16
                radius: 8
                color: Theme.bg4

                OrvoIcon {
                    anchors.centerIn: parent
                    width: 12
                    height: 12
                    name: "wind"
                    color: Theme.iconSecondary
                }
            }
            annotationPopover: PopoverBackground {
                id: review

                property annotationMarker annotation

                OrvoText {
                    objectName: "breathReview"
                    text: review.annotation.label
                }
            }
            Component.onCompleted: recording.serve(this)
        }
    }
}
