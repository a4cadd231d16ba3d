pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.MultitrackViews

/// The selected preparation: its tracks, and the way to its page.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    readonly property MultitrackCubit multitrack: root.account.multitrack
    readonly property multitrackPreparation preparation: root.multitrack.selected

    title: [
        DetailTitle {
            visible: !root.multitrack.hasSelected
            height: root.multitrack.hasSelected ? 0 : look.lineHeight
            text: "Prepare your recording"
        },
        InlineEditableText {
            id: name

            objectName: "preparationTitle"
            x: 12
            width: parent ? parent.width - 24 : 0
            visible: root.multitrack.hasSelected
            height: root.multitrack.hasSelected ? implicitHeight : 0
            look: TextStyles.headerXL
            singleParagraph: true
            label: "Title"
            text: root.preparation.title
            onSubmitted: text => root.multitrack.renamePreparation(text)
        }
    ]
    actions: [
        OrvoButton {
            id: setUp

            objectName: "setUpTracks"
            visible: root.multitrack.hasSelected && trackFiles.isKnown && trackFiles.isHere
            label: "Set Up Tracks"
            tooltip: "Set Up Tracks"
            shortcut: OrvoShortcuts.of("Enter")
            usable: root.multitrack.ready && !root.multitrack.saving
            onClicked: MultitrackActions.open(root.account)

            PageKey {
                key: Qt.Key_Return
                onPressed: setUp.click()
            }
        },
        BurgerMenu {
            objectName: "preparationMenu"
            visible: root.multitrack.hasSelected && trackFiles.isKnown && trackFiles.isHere
            actions: () => MultitrackActions.menuOf(root.multitrack, root.account.podcastActions, root.preparation)
        }
    ]

    Connections {
        target: root.multitrack as QtObject

        function onRenameFailed() {
            name.revert();
        }
    }
    PreparationDownload {
        id: trackFiles

        session: root.account.session
        multitrack: root.multitrack
        preparation: root.preparation
    }
    Flickable {
        id: scroll

        anchors.fill: parent
        contentHeight: column.height + DetailPaneMetrics.bottomRoom
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column

            width: parent.width
            spacing: 40

            Column {
                x: 12
                width: parent.width - 24
                spacing: 8

                PreparationStatus {
                    width: parent.width
                    multitrack: root.multitrack
                    showsWork: false
                }
                OrvoText {
                    objectName: "noPreparation"
                    width: parent.width
                    visible: !root.multitrack.hasSelected
                    wrapMode: Text.Wrap
                    text: "Use Import and select multiple audio files to get started."
                }
                Row {
                    visible: root.multitrack.hasSelected
                    spacing: 12

                    OrvoText {
                        look: TextStyles.bodyRegularXS
                        color: Theme.textSecondary
                        text: TimeFormats.shortDate(root.preparation.editedAt)
                    }
                    MultitrackTag {
                        visible: MultitrackActions.sourceNames(root.preparation).length > 1
                    }
                    OrvoText {
                        objectName: "preparationLength"
                        visible: !root.multitrack.waiting && root.multitrack.duration > 0
                        look: TextStyles.bodyRegularXS
                        color: Theme.textSecondary
                        text: TimeFormats.audioTime(root.multitrack.duration)
                    }
                }
            }
            Lazy {
                width: parent.width
                active: root.multitrack.hasSelected

                MultitrackRestoreBar {
                    files: trackFiles

                    MultitrackTracks {
                        account: root.account
                        preparation: root.preparation
                    }
                }
            }
        }
        OrvoScrollbar {
            view: scroll
        }
    }
}
