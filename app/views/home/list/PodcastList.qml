pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The cards of the library's recordings, or of one folder's, newest first.
Item {
    id: root

    required property AccountHolders account
    required property CardDrag cardDrag
    property string folderId

    ListView {
        id: cards

        objectName: "podcastList"
        anchors.fill: parent
        topMargin: root.folderId === "" ? 16 : 0
        bottomMargin: 8
        spacing: 2
        clip: true
        reuseItems: true
        boundsBehavior: Flickable.StopAtBounds
        model: PodcastRows {
            id: rows

            recordings: root.account.recordings
            multitrack: root.folderId === "" ? root.account.multitrack : null
            folderId: root.folderId
            onSelected: row => cards.positionViewAtIndex(row, ListView.Contain)
        }
        delegate: Item {
            id: place

            required property recording row
            required property multitrackPreparation preparation
            required property bool isPreparation
            required property bool isMultitrack
            required property bool inSelection

            width: cards.width - 11
            height: childrenRect.height

            Lazy {
                width: place.width
                active: !place.isPreparation

                PodcastCard {
                    account: root.account
                    row: place.row
                    isMultitrack: place.isMultitrack
                    inSelection: place.inSelection
                    list: rows
                    cardDrag: root.cardDrag
                }
            }
            Lazy {
                width: place.width
                active: place.isPreparation

                LibraryPreparationCard {
                    account: root.account
                    preparation: place.preparation
                    isMultitrack: place.isMultitrack
                }
            }
        }

        OrvoScrollbar {
            view: cards
        }
    }
    Column {
        objectName: "noRecordings"
        anchors.verticalCenter: parent.verticalCenter
        x: 12
        width: parent.width - 35
        visible: rows.isEmpty
        spacing: 8

        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.headerM
            text: "No recordings yet"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: "Import your first audio file to create a recording."
        }
    }
}
