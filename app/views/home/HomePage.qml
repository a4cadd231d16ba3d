import QtQuick
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit
import Orvo.ShellViews

/// The first screen of a signed-in account: navigation, the list of the shown section, and one item of it.
Rectangle {
    id: root

    required property AccountHolders account

    color: Theme.bg0

    ImportDropTarget {
        id: dropTarget

        anchors.fill: parent
        navColumn: navigation
        imports: root.account.imports
    }
    SearchKey {
        enabled: root.account.sections.hasSearch
        onPressed: root.account.sections.openCommandPalette()
    }
    Row {
        id: navigation

        height: parent.height

        HomeSidebar {
            width: 256
            height: parent.height
            account: root.account
        }
        Line {}
        Rectangle {
            width: 259
            height: parent.height
            color: Theme.bg1

            MiddlePane {
                anchors.fill: parent
                anchors.leftMargin: 11
                account: root.account
                cardDrag: cardDrag
            }
            ImportDropOutline {
                anchors.fill: parent
                shown: dropTarget.region === ImportDropRegion.NavColumn
            }
        }
        Line {}
    }
    DetailPane {
        anchors.left: navigation.right
        anchors.right: parent.right
        height: parent.height
        account: root.account
        filesHover: dropTarget.region === ImportDropRegion.MainContent
    }
    CardDrag {
        id: cardDrag

        account: root.account
    }

    component Line: Rectangle {
        width: 1
        height: parent ? parent.height : 0
        color: ShellDivider.shellDividerColor
    }
}
