pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AppState
import Orvo.Kit

/// One recording or preparation with its room on this computer, and how to free it.
Item {
    id: root

    required property storedItem row
    required property int index
    required property StorageContents contents

    objectName: "stored " + root.row.id
    implicitHeight: card.height + 9

    Rectangle {
        visible: root.index > 0
        x: 12
        width: parent.width - 24
        height: 1
        color: Theme.borderSubtle
    }
    BaseCard {
        id: card

        y: 5
        width: parent.width - 44
        title: root.row.title
        horizontalPadding: 12
        subtitle: OrvoText {
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.row.detail
        }
        trailing: Row {
            spacing: 8

            OrvoText {
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.row.size
            }
            ProgressSpinner {
                visible: root.row.isRemoving
                anchors.verticalCenter: parent.verticalCenter
                size: ProgressSpinnerSize.XSmall
            }
        }
    }
    BurgerMenu {
        objectName: "storedMenu " + root.row.id
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: card.verticalCenter
        groups: root.row.isRemoving ? [] : root.contents.menuOf(root.row.id, root.contents.version)
    }
}
