import QtQuick
import Orvo.Kit

/// The three-dots button with a menu. It ends with its dots; their ground, which shows under the pointer, goes on a
/// little. It takes no space when the menu would be empty.
Item {
    id: root

    /// The menu's entries: see ActionItem.
    property alias groups: menu.groups
    property alias shown: menu.shown
    /// Gives `groups` when the menu opens, for entries that depend on more than its page shows.
    property var actions: null

    function show() {
        values.ask();
        menu.show();
    }

    visible: !values.empty
    implicitWidth: values.empty ? 0 : 26
    implicitHeight: values.empty ? 0 : 36
    onActionsChanged: if (root.actions === null)
        menu.groups = []

    QtObject {
        id: values

        readonly property bool empty: root.actions === null && menu.empty

        function ask() {
            const actions = root.actions;
            if (actions !== null)
                menu.groups = actions();
        }
    }

    OrvoIconButton {
        id: button

        objectName: "burger"
        icon: "dots_menu"
        size: OrvoIconButtonSize.Medium
        Accessible.name: "More options"
        onClicked: {
            values.ask();
            menu.toggle();
        }

        ActionPopover {
            id: menu
        }
    }
}
