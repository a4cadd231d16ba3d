pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPanels
import Orvo.Kit

/// A composition: its title, when it was edited, a play button and its menu.
BaseCard {
    id: root

    /// A date, or nothing.
    property var editedAt
    property real durationSeconds: 0
    /// The first one can only be copied and exported.
    property bool isOriginal: false
    property bool showPlayButton: false
    property bool isPlaying: false
    property real playbackSeconds: 0

    signal playPressed
    signal renameRequested
    signal duplicated
    signal exported
    signal deleted

    QtObject {
        id: values

        readonly property var copying: [
            {
                icon: "copy",
                label: "Duplicate",
                onTap: () => root.duplicated()
            },
            {
                icon: "arrow_right",
                label: "Export",
                onTap: () => root.exported()
            }
        ]
        readonly property var changing: [
            {
                icon: "edit",
                label: "Rename",
                onTap: () => root.renameRequested()
            },
            ...values.copying,
            {
                icon: "trash",
                label: "Delete",
                onTap: () => root.deleted()
            }
        ]
    }

    showActionsButton: true
    actions: () => [root.isOriginal ? values.copying : values.changing]
    subtitle: Lazy {
        active: !!root.editedAt
        width: implicitWidth
        height: implicitHeight

        OrvoText {
            id: editedAtText

            property date now: new Date()

            objectName: "editedAt"
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: TimeFormats.editedAt(root.editedAt, now)

            Timer {
                interval: 60000
                running: editedAtText.visible
                repeat: true
                triggeredOnStart: true
                onTriggered: editedAtText.now = new Date()
            }

            HoverTip {
                anchors.fill: parent
                text: TimeFormats.fullDateTime(root.editedAt)
            }
        }
    }
    trailing: Lazy {
        active: root.showPlayButton
        width: implicitWidth
        height: implicitHeight

        PillPlayButton {
            objectName: "playComposition"
            isPlaying: root.isPlaying
            durationSeconds: root.isPlaying ? root.playbackSeconds : root.durationSeconds
            onClicked: root.playPressed()
        }
    }
}
