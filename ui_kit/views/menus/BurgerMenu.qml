import QtQuick
import Orvo.Kit

/// The three-dots button with a menu. It takes no space when the menu would be empty.
Item {
    id: root

    /// The menu's entries: see ActionItem.
    property alias groups: menu.groups
    property alias shown: menu.shown

    function show() {
        menu.show();
    }

    visible: !menu.empty
    implicitWidth: menu.empty ? 0 : 36
    implicitHeight: menu.empty ? 0 : 36

    OrvoIconButton {
        id: button

        objectName: "burger"
        icon: "dots_menu"
        size: OrvoIconButtonSize.Medium
        Accessible.name: "More options"
        onClicked: menu.toggle()

        ActionPopover {
            id: menu
        }
    }
}
