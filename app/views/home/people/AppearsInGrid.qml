pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// The recordings in which a person is heard, in one column or two.
Item {
    id: root

    required property AccountHolders account
    required property string contactId

    readonly property int columns: root.width >= 528 ? 2 : 1

    clip: true

    ProgressSpinner {
        anchors.centerIn: parent
        visible: rows.isLoading
    }
    OrvoText {
        objectName: "noAppearances"
        width: parent.width
        visible: rows.isEmpty
        wrapMode: Text.Wrap
        color: Theme.textSecondary
        text: "There are currently no recordings associated with this person. Assign them to a recording to see their appearances listed here."
    }
    ListView {
        id: list

        objectName: "appearances"
        anchors.fill: parent
        bottomMargin: DetailPaneMetrics.bottomRoom
        spacing: 8
        boundsBehavior: Flickable.StopAtBounds
        model: AppearanceRows {
            id: rows

            contacts: root.account.contacts
            contactId: root.contactId
            columns: root.columns
        }
        delegate: Item {
            id: cells

            required property appearanceRow row

            readonly property real cellWidth: root.columns === 2 ? (cells.width - 8) / 2 : cells.width

            width: list.width
            height: Math.max(first.implicitHeight, second.implicitHeight)

            AppearsInCard {
                id: first

                width: cells.cellWidth
                height: cells.height
                account: root.account
                appearance: cells.row.first
            }
            Lazy {
                id: second

                x: cells.cellWidth + 8
                width: cells.cellWidth
                height: cells.height
                active: cells.row.isPair

                AppearsInCard {
                    account: root.account
                    appearance: cells.row.second
                }
            }
        }

        OrvoScrollbar {
            view: list
        }
    }
}
