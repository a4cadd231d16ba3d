import QtQuick
import Orvo.Kit

/// The button for a row's menu, which shows while the pointer is over the row.
OrvoIconButton {
    id: root

    required property ListItemArea row

    objectName: "actions"
    visible: root.row.showsButton
    icon: "dots_menu"
    hoverColor: root.row.hoverFill
    Accessible.name: "More options"
    onClicked: root.row.toggleMenu(root)
}
