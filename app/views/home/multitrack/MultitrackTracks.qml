pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppMultitrack
import Orvo.AppState
import Orvo.EditorPanels
import Orvo.HomeViews
import Orvo.Kit

/// The tracks of a preparation: their names, and once it is open when they start and how they sound.
DetailListSection {
    id: root

    required property AccountHolders account
    required property multitrackPreparation preparation
    readonly property MultitrackCubit multitrack: root.account.multitrack

    /// A track is about to be heard.
    signal aboutToPlay

    QtObject {
        id: values

        readonly property bool isOpen: root.multitrack.selected.id === root.preparation.id && root.multitrack.tracks.length > 0
        readonly property var names: MultitrackActions.sourceNames(root.preparation)
    }

    title: "Tracks"
    count: values.isOpen ? root.multitrack.tracks.length : values.names.length
    busy: root.multitrack.waiting && root.multitrack.selected.id === root.preparation.id

    Repeater {
        model: values.isOpen ? [] : values.names

        BaseCard {
            required property string modelData

            width: root.width
            title: modelData
        }
    }
    Repeater {
        model: values.isOpen ? root.multitrack.tracks : []

        BaseCard {
            id: card

            required property preparationTrack modelData
            readonly property bool plays: root.multitrack.playing && root.multitrack.playbackTrackId === card.modelData.id

            objectName: "track " + card.modelData.name
            width: root.width
            title: card.modelData.name
            subtitle: OrvoText {
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: "Starts at " + TimeFormats.audioTime(card.modelData.offset) + (card.modelData.muted ? " · Muted" : "")
            }
            trailing: PillPlayButton {
                objectName: "preparation-play-" + card.modelData.id
                durationSeconds: card.plays ? root.multitrack.position : card.modelData.duration
                isPlaying: card.plays
                usable: root.multitrack.ready
                onClicked: {
                    root.aboutToPlay();
                    MultitrackActions.togglePlayback(root.multitrack, card.modelData.id);
                }
            }
        }
    }
}
