pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A filtered list, with a row that makes something new out of the typed text if the caller has one. `delegate` is
/// a ListView's: it declares `required property var modelData`, and is highlighted when `ListView.isCurrentItem`.
SearchPickerBody {
    id: root

    required property var items
    required property Component delegate
    /// Gives the text of an item in which one searches.
    required property var textOf
    property bool loading: false
    property string errorMessage
    property string emptyTitle
    property string emptySubtitle
    /// Shows `newText`, and whether `createHighlighted`.
    property Component createDelegate: null
    /// The row for something new is always there, on top. Otherwise only when nothing matches.
    property bool pinCreate: false
    /// Enter makes something new of what matches nothing, also while that row isn't highlighted. With this it picks
    /// the only item that matches, too.
    property bool picksOnlyMatch: false
    readonly property string newText: root.query.trim()
    readonly property bool createHighlighted: values.hasCreate && root.highlightedIndex === 0

    signal selected(item: var)
    signal created(text: string)

    itemCount: values.blocked ? 0 : found.count + values.first
    defaultIndex: root.newText !== "" && found.count <= (root.picksOnlyMatch ? 1 : 0) ? root.itemCount - 1 : -1
    onQueryChanged: list.positionViewAtBeginning()
    onActivated: index => {
        if (index < values.first)
            root.created(root.newText);
        else
            root.selected(found.at(index - values.first));
    }

    Item {
        implicitHeight: list.visible ? list.implicitHeight : message.implicitHeight

        QtObject {
            id: values

            readonly property bool hasCreate: root.createDelegate !== null && (root.pinCreate || root.showSearchField && root.newText !== "" && found.count === 0)
            readonly property int first: values.hasCreate ? 1 : 0
            readonly property bool blocked: root.loading || root.errorMessage !== ""
            readonly property bool empty: !values.blocked && found.count === 0 && !values.hasCreate
        }
        MatchingItems {
            id: found

            items: root.items
            textOf: root.textOf
            query: root.query
        }
        Lazy {
            id: create

            x: 4
            y: list.topPadding
            width: parent.width - 8
            height: implicitHeight
            active: values.hasCreate && !values.blocked
            view: root.createDelegate
        }
        ListView {
            id: list

            readonly property int topPadding: root.showSearchField ? 0 : 4

            visible: !values.blocked && !values.empty
            anchors.fill: parent
            anchors.topMargin: list.topPadding + (create.item ? create.height + 2 : 0)
            anchors.leftMargin: 4
            anchors.rightMargin: 4
            implicitHeight: anchors.topMargin + contentHeight + bottomMargin
            bottomMargin: 4
            spacing: 2
            clip: true
            reuseItems: !Speech.active  // Rows that wait for their next use would be read, too.
            boundsBehavior: Flickable.StopAtBounds
            model: found
            delegate: root.delegate
            currentIndex: Math.max(-1, root.highlightedIndex - values.first)
            highlightMoveDuration: Motion.reduced ? 0 : 200
            highlightMoveVelocity: -1

            HeardRows {
                view: list
            }
            OrvoScrollbar {
                view: list
            }
        }
        Column {
            id: message

            visible: !list.visible
            anchors.centerIn: parent
            width: parent.width - 48
            topPadding: 48
            bottomPadding: 48
            spacing: values.empty ? 8 : 16

            ProgressSpinner {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: root.loading
                size: ProgressSpinnerSize.Medium
            }
            OrvoIcon {
                anchors.horizontalCenter: parent.horizontalCenter
                visible: !root.loading && root.errorMessage !== ""
                width: 48
                height: 48
                name: "warning_circle"
                color: Theme.textSecondary
            }
            OrvoText {
                visible: !root.loading
                width: parent.width
                look: values.empty ? TextStyles.headerM : TextStyles.bodyRegularM
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                text: values.empty ? root.emptyTitle : root.errorMessage
            }
            OrvoText {
                visible: values.empty
                width: parent.width
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                horizontalAlignment: Text.AlignHCenter
                wrapMode: Text.Wrap
                text: root.emptySubtitle
            }
        }
    }
}
