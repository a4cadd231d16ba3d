pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit
import Orvo.PeopleViews
import Orvo.SearchViews

/// One hit of the search.
BaseCard {
    id: root

    required property foundItem row
    required property int index
    required property ContactCubit contacts
    property string query

    objectName: "found " + root.row.id
    title: root.row.title
    searchQuery: root.query
    backgroundColor: Theme.bg1
    leading: [
        Lazy {
            active: root.row.kind === FoundKind.Contact

            ContactAvatar {
                contacts: root.contacts
                person: root.row.contact
            }
        },
        Lazy {
            active: root.row.kind === FoundKind.Folder

            OrvoIcon {
                name: "folder"
                size: OrvoIconSize.Small
                color: Theme.textSecondary
            }
        }
    ]
    subtitle: [
        OrvoText {
            visible: root.row.snippet === "" && root.row.date !== ""
            height: visible ? implicitHeight : 0
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.row.date
        },
        SearchSnippet {
            width: parent ? parent.width : 0
            snippet: root.row.snippet
        }
    ]
}
