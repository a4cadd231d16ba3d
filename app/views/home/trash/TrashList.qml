pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// What was deleted and can still come back: recordings, then people.
Item {
    id: root

    required property AccountHolders account

    QtObject {
        id: values

        readonly property var selectedIds: root.account.recordings.selectedPodcastIds.concat(root.account.contacts.selectedContactIds)
    }
    ListView {
        id: cards

        objectName: "trashList"
        anchors.fill: parent
        topMargin: 8
        bottomMargin: 8
        spacing: 2
        clip: true
        boundsBehavior: Flickable.StopAtBounds
        model: root.account.trash.rows
        section.property: "group"
        section.delegate: OrvoText {
            required property string section

            x: 8
            height: implicitHeight + 16
            verticalAlignment: Text.AlignVCenter
            color: Theme.textSecondary
            text: section
        }
        delegate: TrashCard {
            required property trashRow row

            width: cards.width - 11
            account: root.account
            item: row
            isSelected: values.selectedIds.includes(row.isPerson ? row.contact.id : row.recording.id)
        }

        OrvoScrollbar {
            view: cards
        }
    }
    Column {
        objectName: "emptyTrash"
        anchors.verticalCenter: parent.verticalCenter
        x: 12
        width: parent.width - 35
        visible: root.account.trash.isEmpty
        spacing: 8

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.headerM
            text: "No deleted items"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Anything you delete will appear here temporarily before being permanently deleted."
        }
    }
}
