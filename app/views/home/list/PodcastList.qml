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

    QtObject {
        id: values

        /// Waits for the list's height.
        property int row: -1
        property bool isAtBeginning: false

        function show(row: int) {
            values.row = cards.height > 0 ? -1 : row;
            if (cards.height <= 0 || row < 0)
                return;
            cards.forceLayout();  // A row that isn't laid out yet would become the first.
            cards.positionViewAtIndex(row, ListView.Contain);
        }
        function showBeginning() {
            cards.forceLayout();
            cards.contentY = cards.originY - cards.topMargin;
        }
    }
    // A list keeps its place: what is new would stay hidden above it.
    Connections {
        function onRowsAboutToBeInserted(parent: var, first: int) {
            values.isAtBeginning = first === 0 && cards.count > 0 && cards.atYBeginning;
        }
        function onRowsInserted() {
            if (values.isAtBeginning)
                Qt.callLater(values.showBeginning);
        }

        target: rows
    }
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
        onHeightChanged: values.show(values.row)
        model: PodcastRows {
            id: rows

            recordings: root.account.recordings
            multitrack: root.folderId === "" ? root.account.multitrack : null
            folderId: root.folderId
            onSelected: row => values.show(row)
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
