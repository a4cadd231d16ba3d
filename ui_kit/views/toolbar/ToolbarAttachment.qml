import QtQuick
import Orvo.Kit

/// The panel above the view of a toolbar's item. A press on it is none outside the open popovers.
PopoverRegion {
    id: root

    required property PopoverToolbarItem item

    y: -height - 8
    width: panel.width
    height: panel.height

    PointerShield {}
    Lazy {
        id: panel

        active: root.item.attachmentShown
        view: root.item.attachment
    }
}
