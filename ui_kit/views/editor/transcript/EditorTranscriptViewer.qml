pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.EditorTranscript
import Orvo.Kit
import Orvo.Selectable

/// The transcript of one recording: read it, select and edit it, follow its playback, find the way by its topics.
EditorTranscriptViewerArea {
    id: root

    property real textScaleFactor: 1
    property real lineHeight: 1.8
    /// Stands behind the name of a speaker whom somebody is linked to. It gets `contactId`.
    property Component contactBadge
    /// Stands for imported sound. It gets `segment` and tells `imports` where it is dragged.
    property Component importChip
    property real importHeight: 48
    /// Draw an annotation and what opens beside it. Both get `annotation`.
    property Component annotationMarker
    property Component annotationPopover
    /// Changes the volume of selected words.
    property Component volumePanel
    /// The name under which a guided tour finds the rail.
    property string topicRailOnboardingId: "editor.topicRail"

    /// The name of a segment's speaker was clicked.
    signal speakerTapped(segment: transcriptSegment, beside: Item)
    signal speakerUnlinked(segment: transcriptSegment)

    surface: text

    SelectableTranscript {
        id: text

        objectName: "transcriptText"
        anchors.fill: parent
        visible: !root.loading && !root.empty && root.error === ""
        leftPadding: root.columns.left
        rightPadding: root.columns.right
        topPadding: root.topics?.shown ? 16 : 0
        bottomPadding: root.bottomPadding
        textScale: root.textScaleFactor
        lineHeight: root.lineHeight
        importHeight: root.importHeight
        volumePanel: root.volumePanel
        importChip: root.importChip
        head: Item {
            id: head

            property transcriptSegment segment
            readonly property transcriptSpeaker speaker: root.speakersRevision >= 0 ? root.speaker(head.segment.speakerId) : root.speaker("")

            height: 26

            Row {
                x: -4
                y: -1
                spacing: 12

                Row {
                    spacing: 4

                    SpeakerButton {
                        id: name

                        objectName: "speaker" + head.segment.index
                        maximumWidth: head.width - time.width - 16 - (badge.active ? badge.width + 4 : 0)
                        name: head.speaker.name
                        color: head.speaker.color
                        isLinked: head.speaker.contactId !== ""
                        onClicked: root.speakerTapped(head.segment, name)
                        onRemoved: root.speakerUnlinked(head.segment)
                    }
                    Lazy {
                        id: badge

                        anchors.verticalCenter: parent.verticalCenter
                        active: head.speaker.contactId !== ""
                        view: root.contactBadge
                        inputs: ({
                                contactId: head.speaker.contactId
                            })
                    }
                }
                OrvoText {
                    id: time

                    objectName: "time" + head.segment.index
                    anchors.verticalCenter: parent.verticalCenter
                    look: TextStyles.bodyRegularS
                    text: head.segment.timestamp
                }
            }
        }
        marker: root.annotationMarker === null ? null : markers
        onPauseAdjustRequested: word => typed.start(root.adjustPause(word))
    }
    Component {
        id: markers

        AnnotationMarkers {
            annotations: root.annotations
            marker: root.annotationMarker
        }
    }

    // Beside the text

    Item {
        x: root.columns.topics
        width: 140
        height: root.height
        clip: true

        Repeater {
            model: root.topics?.labels.length ?? 0

            Column {
                id: topic

                required property int index
                readonly property topicLabelRow label: root.topics.labels[topic.index]

                y: Math.round(topic.label.top)
                width: parent.width
                leftPadding: 4
                rightPadding: 8
                topPadding: 4
                bottomPadding: 4
                spacing: 2
                onHeightChanged: if (topic.index === 0)
                    root.topics.labelHeight = topic.height

                OrvoText {
                    objectName: "topicLabel" + topic.index
                    width: 128
                    maximumLineCount: 6
                    wrapMode: Text.Wrap
                    elide: Text.ElideRight
                    look: TextStyles.bodySemiBoldS
                    color: Theme.textSecondary
                    text: topic.label.title
                }
                OrvoText {
                    look: TextStyles.bodyRegularXS
                    color: Theme.textSecondary
                    text: topic.label.time
                }
            }
        }
    }
    Lazy {
        x: 4
        y: 16
        width: 24
        height: root.height - 32
        active: root.topics?.shown ?? false

        TopicRail {
            topics: root.topics

            OnboardingTarget {
                stepId: root.topicRailOnboardingId
            }
        }
    }
    OrvoScrollbar {
        x: root.width - width
        height: root.height
        visible: text.visible
        contentLength: text.contentHeight
        viewLength: text.height
        position: text.contentY
        hovered: pointer.hovered
        onMoved: position => root.scrollTo(position)

        HoverHandler {
            id: pointer

            parent: root
        }
    }
    Rectangle {
        x: root.imports?.mark.x ?? 0
        y: root.imports?.mark.y ?? 0
        width: root.imports?.mark.width ?? 0
        height: root.imports?.mark.height ?? 0
        objectName: "dropMark"
        visible: width > 0
        radius: 2
        color: Theme.accent
    }
    PopoverToolbar {
        id: pill

        property bool pointsUp: false

        objectName: "backToPlayhead"
        anchors.horizontalCenter: parent.horizontalCenter
        anchors.bottom: parent.bottom
        anchors.bottomMargin: root.bottomPadding + 16
        opacity: root.playheadDirection === 0 ? 0 : 1
        visible: opacity > 0

        Behavior on opacity {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 150
            }
        }

        items: PopoverToolbarItem {
            icon: pill.pointsUp ? "chevron_up" : "chevron_down"
            label: root.strings.backToPlayhead
            key: "returnToPlayhead"
            onTriggered: root.returnToPlayhead()
        }
    }

    // In place of the text

    Column {
        anchors.centerIn: parent
        visible: root.error !== ""
        spacing: 12

        OrvoIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 48
            height: 48
            name: "warning_circle"
            color: Theme.error
        }
        OrvoText {
            objectName: "transcriptError"
            width: Math.min(implicitWidth, root.width - 48)
            wrapMode: Text.Wrap
            horizontalAlignment: Text.AlignHCenter
            text: root.strings.errorPrefix + " " + root.error
        }
        OrvoButton {
            objectName: "retryTranscript"
            anchors.horizontalCenter: parent.horizontalCenter
            label: root.strings.retry
            onClicked: root.retry()
        }
    }
    OrvoText {
        anchors.centerIn: parent
        visible: !root.loading && root.empty && root.error === ""
        text: root.strings.noTranscriptSegments
    }

    // What opens beside words

    WordPopover {
        place: root.pausePlace
        onLeft: root.resizeAdjustedPause(typed.milliseconds())

        SilenceCounterPopover {
            counter: typed
            onSubmitted: root.resizeAdjustedPause(typed.milliseconds())
            onCancelled: root.resizeAdjustedPause(-1)
        }
    }
    SilenceCounter {
        id: typed
    }
    PickerPopover {
        id: music

        property int word: -1

        offset: Qt.point(0, -8)
        minimumWidth: 285
        maximumWidth: 285
        margin: 8

        MusicDetectedTooltip {
            title: root.strings.musicDetectedTitle
            description: root.strings.musicDetectedDescription
            actionText: root.strings.separateMusic
            onSeparate: {
                music.dismiss();
                root.separateMusic(music.word);
            }
        }
    }
    WordPopover {
        place: root.annotationPopover !== null ? root.annotationPlace : Qt.rect(0, 0, 0, 0)
        tapRegion: true
        onLeft: root.annotations.dismiss(true)

        Lazy {
            view: root.annotationPopover
            inputs: ({
                    annotation: root.annotations.reviewed
                })
        }
    }
    onPlayheadDirectionChanged: if (root.playheadDirection !== 0) // It fades as it was.
        pill.pointsUp = root.playheadDirection < 0
    onMusicTooltipRequested: (word, place) => {
        music.word = word;
        music.targetRect = Qt.rect(place.x, place.y, 0, 0);
        music.show();
    }
    onInteractionBegan: music.dismiss()
}
