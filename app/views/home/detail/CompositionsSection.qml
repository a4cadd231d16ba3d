pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppDetails
import Orvo.EditorPanels
import Orvo.HomeViews
import Orvo.Kit

/// The compositions of a recording: the newest three, or all.
DetailListSection {
    id: root

    required property DetailsCompositions compositions
    /// When the recording was made.
    required property string createdAt

    signal opened(id: string)
    signal exported(id: string)
    signal playPressed(id: string)

    QtObject {
        id: values

        property bool expanded: false
        readonly property int count: root.compositions.list.length
        readonly property bool isLong: values.count > 3
    }
    NameQuestion {
        id: newName

        onAnswered: (id, name) => root.compositions.rename(id, name)
    }

    title: "Compositions"
    count: values.count
    busy: root.compositions.loading
    hint: root.compositions.loadingHint
    itemSpacing: 4
    trailing: Row {
        visible: values.isLong
        spacing: 4

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            text: values.expanded ? "Show less" : "Show more"

            TapHandler {
                onTapped: values.expanded = !values.expanded
            }
        }
        OrvoIconButton {
            objectName: "showAllCompositions"
            anchors.verticalCenter: parent.verticalCenter
            size: OrvoIconButtonSize.Inline
            icon: "chevron_down"
            rotation: values.expanded ? 180 : 0
            Accessible.name: values.expanded ? "Show less" : "Show more"
            onClicked: values.expanded = !values.expanded

            Behavior on rotation {
                enabled: !Motion.reduced

                NumberAnimation {
                    duration: 200
                }
            }
        }
    }
    Repeater {
        model: values.isLong && !values.expanded ? Array.from(root.compositions.list).slice(0, 3) : root.compositions.list

        CompositionCard {
            id: card

            required property detailsComposition modelData
            required property int index

            objectName: "composition " + card.modelData.name
            width: root.width
            title: card.modelData.name
            editedAt: isNaN(card.modelData.createdAt.getTime()) ? new Date(root.createdAt) : card.modelData.createdAt
            durationSeconds: card.modelData.durationSeconds
            isOriginal: card.modelData.isOriginal
            showPlayButton: true
            isPlaying: root.compositions.playingId === card.modelData.id
            playbackSeconds: card.isPlaying ? root.compositions.playedSeconds : 0
            onClicked: root.opened(card.modelData.id)
            onPlayPressed: root.playPressed(card.modelData.id)
            onRenameRequested: newName.ask(card.modelData.id, card.modelData.name)
            onDuplicated: root.compositions.duplicate(card.modelData.id)
            onExported: root.exported(card.modelData.id)
            onDeleted: root.compositions.remove(card.modelData.id)

            OnboardingTarget {
                stepId: card.index === 0 ? "podcast.compositions" : ""
            }
            Rectangle {
                x: 12
                y: -2
                width: root.width - 24
                height: 1
                visible: card.index > 0
                color: Theme.borderDefault
            }
        }
    }
}
