pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.SearchViews

/// The search over Home: finds recordings, people and folders, and opens them by key or by click. It closes its
/// dialog; with the answer true, to open anew.
FocusScope {
    id: root

    required property AccountHolders account
    /// How dark the window behind it gets.
    readonly property real barrier: 0.54

    implicitWidth: 600
    implicitHeight: Math.min(600, surface.implicitHeight)
    Accessible.role: Accessible.Dialog
    Accessible.name: "Search"

    SearchKey {
        onPressed: UIHelpers.close(root, true)
    }
    ModalSurface {
        id: surface

        anchors.fill: parent
        padding: 8

        SearchPickerBody {
            id: picker

            focus: true
            itemCount: found.count
            hint: "Search recordings, contacts, folders..."
            horizontal: found.kinds.length > 0
            onQueryChanged: root.account.search.search(picker.query)
            onActivated: row => {
                if (!found.isLoading)
                    found.open(row);
            }
            onDismissed: UIHelpers.close(root)
            onMovedSideways: step => found.step(step)

            Item {
                // Also without the header's lines: the field above stays in its place while one types.
                implicitHeight: 480

                Column {
                    id: header

                    x: 8
                    width: parent.width - 16
                    topPadding: 8
                    spacing: 12

                    Row {
                        visible: found.kinds.length > 0
                        spacing: 8

                        Repeater {
                            model: found.kinds

                            OrvoButton {
                                required property int index
                                required property string modelData

                                objectName: "found " + modelData
                                size: ButtonSize.Small
                                variant: index === found.kind ? ButtonVariant.Primary : ButtonVariant.Outlined
                                label: modelData
                                Accessible.checkable: true
                                Accessible.checked: index === found.kind
                                onClicked: found.choose(index)
                            }
                        }
                    }
                    OrvoText {
                        id: heading

                        objectName: "foundHeading"
                        visible: text !== ""
                        look: TextStyles.bodyMediumS
                        color: Theme.textSecondary
                        text: found.hasQuery ? (found.kind < 0 ? "" : found.kinds[found.kind] + " (" + found.count + ")") : found.count > 0 ? "Recent" : ""

                        RestingSpeech {
                            text: !found.hasQuery || found.isLoading ? "" : found.count === 0 ? nothing.text : heading.text
                        }
                    }
                }
                ListView {
                    id: list

                    objectName: "found"
                    anchors.top: header.bottom
                    anchors.topMargin: 8
                    anchors.bottom: parent.bottom
                    width: parent.width
                    visible: !found.isLoading
                    spacing: 2
                    clip: true
                    boundsBehavior: Flickable.StopAtBounds
                    model: FoundItems {
                        id: found

                        account: root.account
                        onOpened: UIHelpers.close(root)
                    }
                    currentIndex: picker.highlightedIndex
                    highlightMoveDuration: Motion.reduced ? 0 : 200
                    highlightMoveVelocity: -1
                    delegate: FoundItemCard {
                        width: list.width
                        contacts: root.account.contacts
                        query: picker.query.trim()
                        isHighlighted: ListView.isCurrentItem
                        onClicked: found.open(index)
                    }

                    OrvoScrollbar {
                        view: list
                    }
                }
                ProgressSpinner {
                    anchors.centerIn: list
                    visible: found.isLoading
                    size: ProgressSpinnerSize.Medium
                }
                Column {
                    objectName: "foundNothing"
                    anchors.centerIn: list
                    width: Math.min(400, parent.width - 48)
                    visible: !found.isLoading && found.count === 0
                    spacing: 8

                    OrvoText {
                        id: nothing

                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        look: TextStyles.headerM
                        text: found.hasQuery ? "No results found" : "Start typing to search"
                    }
                    OrvoText {
                        width: parent.width
                        horizontalAlignment: Text.AlignHCenter
                        wrapMode: Text.Wrap
                        look: TextStyles.bodyRegularS
                        color: Theme.textSecondary
                        text: found.hasQuery ? "We couldn't find anything matching your search. Try another keyword or browse your shows and recordings." : "Search recordings, contacts, and folders"
                    }
                }
            }
        }
    }
}
