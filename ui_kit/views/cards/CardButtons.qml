pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// What a card shows at its end while the pointer is over it.
Row {
    id: root

    required property CardArea card

    HoverSlot {
        anchors.verticalCenter: parent.verticalCenter
        shown: root.card.active && root.card.hoverMenu !== null
        gap: 8
        content: root.card.hoverMenu
    }
    HoverSlot {
        anchors.verticalCenter: parent.verticalCenter
        // Who hears the screen doesn't come with a pointer.
        shown: (root.card.active || Speech.active) && root.card.offersButton

        OrvoIconButton {
            id: button

            objectName: "actions"
            icon: "dots_menu"
            size: OrvoIconButtonSize.Small
            hoverColor: root.card.fill
            Accessible.name: "More options"
            onClicked: root.card.toggleMenu(button)
        }
    }
}
