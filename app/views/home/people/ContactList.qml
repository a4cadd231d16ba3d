pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.Kit

/// The account's people as cards.
Item {
    id: root

    required property AccountHolders account

    QtObject {
        id: values

        readonly property var selectedIds: root.account.contacts.selectedContactIds
        readonly property string shownId: values.selectedIds.length > 0 ? values.selectedIds[0] : ""

        onShownIdChanged: placing.restart()
    }
    // Once the list is complete, also when this page opens with somebody further down.
    Timer {
        id: placing

        interval: 0
        onTriggered: {
            const row = root.account.contacts.rowOf(values.shownId);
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

        objectName: "contactList"
        anchors.fill: parent
        topMargin: 16
        bottomMargin: 8
        spacing: 2
        clip: true
        reuseItems: !Speech.active  // Rows that wait for their next use would be read, too.
        boundsBehavior: Flickable.StopAtBounds
        model: root.account.contacts.rows
        delegate: ContactCard {
            id: card

            required property contact row

            objectName: "contact " + card.row.fullName
            width: cards.width - 11
            fullName: card.row.fullName
            jobTitle: card.row.jobTitle
            avatarPath: picture.avatarPath
            avatarColor: ContactLook.avatarColor(card.row)
            backgroundColor: Theme.bg1
            isSelected: values.selectedIds.includes(card.row.id)
            actions: () => root.account.contactActions.listMenuActions(card.row)
            onClicked: root.account.selection.clickContact(card.row)

            WatchedContact {
                id: picture

                contacts: root.account.contacts
                initial: card.row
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
        anchors.centerIn: parent
        visible: cards.count === 0 && root.account.contacts.status === ContactStatus.Success
        spacing: 8

        OrvoIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 48
            height: 48
            name: "user"
            color: Theme.textSecondary
        }
        OrvoText {
            objectName: "noContacts"
            text: "No contacts yet"
        }
    }
}
