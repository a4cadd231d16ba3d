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

        /// To be shown next. -1 for none.
        property int row: -1
        property bool staysAtBeginning: true
    }
    // Places the list once it is complete. Left alone, it hides what comes above its first card.
    Timer {
        id: placing

        interval: 0
        onTriggered: {
            if (values.staysAtBeginning) {
                cards.positionViewAtBeginning();
                if (!cards.itemAtIndex(0))
                    return;  // The next card that is made starts this again.
                cards.contentY = cards.originY - cards.topMargin;
                values.staysAtBeginning = false;
            }
            if (values.row >= 0)
                cards.positionViewAtIndex(values.row, ListView.Contain);
            values.row = -1;
        }
    }
    Connections {
        function onRowsAboutToBeInserted() {
            values.staysAtBeginning = values.staysAtBeginning || cards.atYBeginning;
        }
        function onRowsInserted() {
            placing.restart();
        }

        target: rows as QtObject
    }
    ListKeys {
        rows: cards
        onStepped: places => root.account.selection.selectBeside(places, rows)
    }
    CardMenuKey {
        cards: cards.contentItem
        detailPane: root.account.detailPane
    }
    ListView {
        id: cards

        objectName: "podcastList"
        anchors.fill: parent
        topMargin: root.folderId === "" ? 16 : 0
        bottomMargin: 8
        spacing: 2
        clip: true
        reuseItems: !Speech.active  // Rows that wait for their next use would be read, too.
        boundsBehavior: Flickable.StopAtBounds
        model: PodcastRows {
            id: rows

            recordings: root.account.recordings
            multitrack: root.folderId === "" ? root.account.multitrack : null
            folderId: root.folderId
            onSelected: row => {
                values.row = row;
                values.staysAtBeginning = values.staysAtBeginning || row === 0;
                placing.restart();
            }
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
            Component.onCompleted: if (values.staysAtBeginning)
                placing.restart()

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

        HeardRows {
            view: cards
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
            text: root.folderId === "" ? "Import your first audio file to create a recording." : "Drag recordings onto this folder, or import an audio file."
        }
    }
}
