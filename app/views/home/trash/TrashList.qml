pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// What was deleted and can still come back: recordings, then people.
Item {
    id: root

    required property AccountHolders account

    QtObject {
        id: values

        readonly property var recordingIds: root.account.recordings.selectedPodcastIds
        readonly property var contactIds: root.account.contacts.selectedContactIds
        readonly property string shownId: values.recordingIds[0] ?? values.contactIds[0] ?? ""

        onShownIdChanged: {
            const row = root.account.trash.rowOf(values.shownId);
            if (row >= 0)
                cards.positionViewAtIndex(row, ListView.Contain);
        }
    }
    ListKeys {
        rows: cards
        onStepped: places => root.account.selection.selectBeside(places, null)
    }
    CardMenuKey {
        cards: cards.contentItem
        detailPane: root.account.detailPane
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
        delegate: Column {
            id: place

            required property trashRow row

            width: cards.width - 11

            Item {
                visible: place.row.heading !== ""
                width: parent.width
                height: heading.height + 16

                OrvoText {
                    id: heading

                    x: 12
                    y: 8
                    color: Theme.textSecondary
                    text: place.row.heading
                }
            }
            Lazy {
                width: place.width
                active: place.row.isPreparation

                PreparationCard {
                    objectName: "deleted " + title
                    title: place.row.preparation.title
                    isLocal: true
                    subtitle: OrvoText {
                        look: TextStyles.bodyRegularXS
                        color: Theme.textSecondary
                        text: place.row.deletedAt
                    }
                    actions: () => MultitrackActions.deletedMenuOf(root.account.trash, place.row.preparation)
                }
            }
            TrashCard {
                width: place.width
                visible: !place.row.isPreparation
                account: root.account
                item: place.row
                isSelected: place.row.isPerson ? values.contactIds.includes(place.row.contact.id) : values.recordingIds.includes(place.row.recording.id)
            }
        }

        HeardRows {
            view: cards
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
