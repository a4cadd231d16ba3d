pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// One recording in a list. It can be dragged to a folder.
BaseCard {
    id: root

    required property recording row
    required property AccountHolders account
    required property PodcastRows list
    required property CardDrag cardDrag
    property bool showFolder: true

    objectName: "card " + root.row.id
    title: root.row.title
    titleMaxLines: 3
    backgroundColor: Theme.bg1
    isSelected: root.account.navigation.section !== NavigationSection.Multitrack && Array.from(root.account.recordings.selectedPodcastIds).includes(root.row.id)
    opacity: drag.active ? 0.3 : 1
    titleColor: copy.isWanted ? Theme.textPrimary : Theme.textSecondary
    subtitle: [
        PodcastMetadata {
            visible: !copy.downloadFailed && !copy.restoring
            height: visible ? implicitHeight : 0
            maximumWidth: parent ? parent.width : 0
            date: root.row.shortDate
            folderTitle: root.showFolder ? root.account.folders.byId[root.row.folderId]?.title ?? "" : ""
        },
        Lazy {
            active: copy.downloadFailed

            OrvoText {
                look: TextStyles.bodyRegularXS
                color: Theme.error
                text: "Download failed"
            }
        },
        Lazy {
            width: parent ? parent.width : 0
            active: copy.restoring

            OrvoTransferProgress {
                label: "Downloading"
                value: copy.fraction
                detail: isNaN(copy.fraction) ? "" : Math.round(100 * copy.fraction) + "%"
            }
        }
    ]
    trailing: OrvoIcon {
        objectName: "copyIcon"
        visible: !copy.isComplete && !copy.restoring
        width: visible ? 16 : 0
        name: copy.downloadFailed ? "cloud_off" : "cloud_download"
        size: OrvoIconSize.Small
        color: Theme.textSecondary
    }
    showActionsButton: true
    actions: () => root.account.podcastActions.menuActions(root.row, root, root.list)
    onClicked: root.account.selection.clickRecording(root.row, root.list)

    LocalCopy {
        id: copy

        session: root.account.session
        recordingId: root.row.id
    }
    DragHandler {
        id: drag

        target: null
        onActiveChanged: {
            if (active)
                root.cardDrag.start(root.row, root.account.recordings.targetsOf(root.row.id).length, centroid.scenePosition);
            else
                root.cardDrag.end(true);
        }
        onCanceled: root.cardDrag.end(false)
        onCentroidChanged: if (active)
            root.cardDrag.move(centroid.scenePosition)
    }
}
