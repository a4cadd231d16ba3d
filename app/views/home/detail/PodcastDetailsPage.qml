pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppDetails
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A ready recording: what it is called and about, how far its sound is on this computer, and the way into the
/// editor.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    required property recording initial

    edgeToEdgeBody: true
    title: InlineEditableText {
        id: title

        objectName: "title"
        label: "Title"
        x: 12
        width: parent ? parent.width - 24 : 0
        look: TextStyles.headerXL
        singleParagraph: true
        minLines: 1
        maxLines: 4  // The page keeps its room.
        text: details.recording.title
        onSubmitted: text => details.rename(text)
    }
    actions: [
        OrvoButton {
            objectName: "cancelDownload"
            visible: details.body === DetailsBody.LocalAudio
            variant: ButtonVariant.Ghost
            label: details.localAudio.isPreparing ? "Cancel" : "Cancel download"
            onClicked: details.cancelDownload()
        },
        // It has its place before it comes: a hand that is faster would rename the recording, or press "Cancel"
        // and so remove the local copy.
        Item {
            visible: !details.recording.isDeleted && (details.canEdit || details.body === DetailsBody.Loading || details.body === DetailsBody.LocalAudio)
            implicitWidth: edit.implicitWidth
            implicitHeight: edit.implicitHeight

            OrvoButton {
                id: edit

                objectName: "edit"
                visible: details.canEdit || details.isBeingUpdated
                loading: details.isBeingUpdated && !details.canEdit
                label: "Edit"
                tooltip: "Edit"
                shortcut: OrvoShortcuts.of("Enter")
                onClicked: details.edit()

                PageKey {
                    enabled: details.canEdit
                    key: Qt.Key_Return
                    onPressed: details.edit()
                }
                OnboardingTarget {
                    stepId: "home.editPodcast"
                }
            }
        },
        BurgerMenu {
            id: menu

            actions: details.recording.isDeleted ? null : () => root.account.podcastActions.menuActions(details.recording, menu)

            PageKey {
                // The menu of several that are selected is that of their cards.
                enabled: root.canGoBack || root.account.recordings.selectedPodcastIds.length < 2
                key: Qt.Key_Menu
                onPressed: menu.show()
            }
        }
    ]
    banner: DeletedRecordingBanner {
        width: root.width
        account: root.account
        deleted: details.recording
    }
    onBack: root.account.detailPane.pop()

    Flickable {
        id: scroll

        anchors.fill: parent
        contentHeight: column.height + DetailPaneMetrics.bottomRoom
        boundsBehavior: Flickable.StopAtBounds
        clip: true

        Column {
            id: column

            x: root.contentLeft
            width: Math.round(root.contentMaxWidth)
            spacing: 40

            PodcastMetadata {
                x: 12
                width: parent.width - 24
                folders: root.account.folders
                recording: details.recording
            }
            Lazy {
                width: parent.width
                active: !cards.shown && details.foreignLanguage !== ""

                LanguageNoticeBanner {
                    recording: details
                }
            }
            InlineEditableText {
                id: summary

                objectName: "summary"
                x: 12
                width: parent.width - 24
                placeholder: "Add a description..."
                allowEmpty: true
                text: details.recording.summary
                onSubmitted: text => details.describe(text)
            }
            Lazy {
                width: parent.width
                active: details.uploadFailed

                OrvoStatusBanner {
                    icon: "local_drive"
                    title: "Changes could not upload"
                    message: "A file is larger than the upload limit. Your local copy is safe. Retry after the limit changes or save a smaller version."
                    action: OrvoButton {
                        variant: ButtonVariant.Secondary
                        label: "Retry"
                        onClicked: details.retryUploads()
                    }
                }
            }
            Column {
                id: cards

                readonly property bool shown: details.body !== DetailsBody.Editable && details.body !== DetailsBody.Loading

                width: parent.width
                spacing: 12

                DetailsStatusCards {
                    width: parent.width
                    details: details
                }
                Lazy {
                    width: parent.width
                    active: cards.shown && details.foreignLanguage !== ""

                    LanguageNoticeBanner {
                        recording: details
                    }
                }
            }
            CompositionsSection {
                width: parent.width
                visible: details.body === DetailsBody.Editable || details.body === DetailsBody.Loading
                compositions: details.compositions
                createdAt: details.recording.createdAt
                onOpened: id => details.edit(id)
                onExported: id => details.exportComposition(id)
                onPlayPressed: id => details.togglePlayback(id)
            }
            HostsAndGuests {
                width: parent.width
                visible: (details.body === DetailsBody.Editable || details.body === DetailsBody.Loading) && details.compositions.list.length > 0 && !(isEmpty && details.recording.isDeleted)
                account: root.account
                recordingId: details.recording.id
                people: details.people
                onEditRequested: details.edit()
            }
            LinkedMultitrackSection {
                width: parent.width
                account: root.account
                recordingId: details.recording.id
                offersDownload: details.canEdit
                onAboutToPlay: details.pause()
                onOpened: preparation => details.openTracks(preparation)
            }
        }
        OrvoScrollbar {
            view: scroll
        }
    }
    // Last, so that it ends after the views that it feeds.
    RecordingDetails {
        id: details

        account: root.account
        initial: root.initial
        onUpdateFailed: {
            title.revert();
            summary.revert();
        }
    }
}
