import QtQuick
import Orvo.Kit

/// The light row of side panels and small pickers.
ListItemArea {
    id: root

    implicitWidth: 240
    titleItem: title
    subtitleItem: subtitle
    countItem: count
    underPointer: hover.hovered
    Accessible.role: Accessible.ListItem
    Accessible.name: root.title
    Accessible.selected: root.isSelected
    Accessible.onPressAction: root.click()

    component Line: Text {
        horizontalAlignment: Text.AlignLeft  // In each script.
        textFormat: Text.PlainText
        lineHeightMode: Text.FixedHeight
        elide: Text.ElideRight
    }

    HoverHandler {
        id: hover
    }
    Line {
        id: title
    }
    Line {
        id: subtitle
    }
    Line {
        id: count

        objectName: "count"
    }
}
