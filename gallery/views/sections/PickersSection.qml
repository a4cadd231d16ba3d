pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Gallery
import Orvo.Kit

GallerySection {
    id: root

    title: "Search pickers"

    component Folders: PickerPopoverContent {
        id: frame

        property var items: ["Interviews", "Season 1", "Season 2", "Drafts"]
        property bool loading: false
        property string errorMessage
        property bool pinCreate: false
        property bool searchable: true
        readonly property Component create: Component {
            MenuRow {
                implicitHeight: 36

                OrvoText {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    color: Theme.brandPrimary
                    text: "New folder"
                }
            }
        }

        contentWidth: 260
        width: 260
        height: implicitHeight

        SearchPickerList {
            id: picker

            hint: "Search folders"
            showSearchField: frame.searchable
            items: frame.items
            loading: frame.loading
            errorMessage: frame.errorMessage
            pinCreate: frame.pinCreate
            textOf: item => item
            emptyTitle: "No folders yet"
            emptySubtitle: "Create a folder to organise your sessions"
            createDelegate: frame.pinCreate ? frame.create : null
            delegate: MenuRow {
                id: row

                required property string modelData

                width: ListView.view.width
                height: 36
                highlighted: ListView.isCurrentItem

                OrvoText {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    text: row.modelData
                }
            }
        }
    }

    GalleryRow {
        caption: "Folders"

        Folders {}
        Folders {
            pinCreate: true
            searchable: false
        }
        Folders {
            items: []
        }
        Folders {
            loading: true
        }
        Folders {
            errorMessage: "The folders could not be read."
        }
    }
}
