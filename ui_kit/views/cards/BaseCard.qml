import QtQuick
import Orvo.Kit

/// A selectable row of a list: a title, what stands below, before and after it, and a menu.
/// A right click opens the menu; with `showActionsButton` a button for it shows under the pointer.
CardArea {
    id: root

    implicitWidth: 320
    titleItem: title
    underPointer: hover.hovered
    Accessible.role: Accessible.ListItem
    Accessible.name: root.title
    Accessible.selected: root.isSelected
    Accessible.onPressAction: root.click()

    HoverHandler {
        id: hover
    }
    Text {
        id: title

        horizontalAlignment: Text.AlignLeft  // In each script.
        textFormat: Text.PlainText
        lineHeightMode: Text.FixedHeight
        elide: Text.ElideRight
    }
}
