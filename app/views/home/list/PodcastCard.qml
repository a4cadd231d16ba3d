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
    required property bool isMultitrack
    required property bool inSelection
    required property AccountHolders account
    required property PodcastRows list
    required property CardDrag cardDrag

    objectName: "card " + root.row.id
    title: root.row.title
    titleMaxLines: 3
    backgroundColor: Theme.bg1
    isSelected: root.account.navigation.section !== NavigationSection.Multitrack && root.inSelection
    opacity: root.cardDrag.recordingId === root.row.id ? 0.3 : 1
    titleColor: copy.isWanted ? Theme.textPrimary : Theme.textSecondary
    subtitle: [
        PodcastMetadata {
            id: metadata

            // What it is made of is told in any case. Not `visible`: the page may lie below another.
            readonly property bool isTold: root.isMultitrack || !(copy.downloadFailed || copy.restoring)
            readonly property real end: metadata.isTold ? height + 4 : 0

            visible: metadata.isTold
            width: parent ? Math.min(parent.width, menuButton.active ? menuButton.x - root.padding : Infinity) : 0
            height: metadata.isTold ? implicitHeight : 0
            folders: root.account.folders
            recording: root.row
            isMultitrack: root.isMultitrack
        },
        Lazy {
            y: metadata.end
            active: copy.downloadFailed

            OrvoText {
                look: TextStyles.bodyRegularXS
                color: Theme.error
                text: "Download failed"
            }
        },
        Lazy {
            y: metadata.end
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
        id: copyIcon

        readonly property bool isTold: !copy.isComplete && !copy.restoring

        objectName: "copyIcon"
        visible: copyIcon.isTold
        width: copyIcon.isTold ? 16 : 0
        name: copy.downloadFailed ? "cloud_off" : "cloud_download"
        size: OrvoIconSize.Small
        color: Theme.textSecondary
    }
    actions: () => root.account.podcastActions.menuActions(root.row, root, root.list)
    onClicked: root.account.selection.clickRecording(root.row, root.list)

    // In the corner, not beside the title: that would wrap anew and move the cards under the pointer.
    Lazy {
        id: menuButton

        x: root.width - 32
        y: root.height - 30
        active: root.active

        OrvoIconButton {
            id: button

            objectName: "actions"
            icon: "dots_menu"
            hoverColor: root.fill
            Accessible.name: "Actions"
            onClicked: root.toggleMenu(button)
        }
    }
    LocalCopy {
        id: copy

        session: root.account.session
        recording: root.row
    }
    CarryHandler {
        id: drag

        readonly property bool isPressed: root.pressed

        onIsPressedChanged: {
            if (drag.isPressed && !drag.active)
                root.cardDrag.press(root.row, drag.centroid.position, drag.centroid.scenePosition);
            else
                root.cardDrag.release();
        }
        onPickedUp: root.cardDrag.lift()
        onPutDown: root.cardDrag.drop()
        onGivenUp: root.cardDrag.cancel()
        onMoved: at => root.cardDrag.move(at)
        Component.onDestruction: if (drag.isPressed)
            root.cardDrag.cancel()
    }
}
