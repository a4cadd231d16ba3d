pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A floating bar of actions. Whoever shows it places it and takes it away again.
ToolbarItems {
    id: root

    /// One of PopoverToolbarLayout.
    property int layout: PopoverToolbarLayout.Horizontal

    implicitWidth: Math.max(pill.implicitWidth, card.implicitWidth)
    implicitHeight: Math.max(pill.implicitHeight, card.implicitHeight)
    Accessible.role: Accessible.ToolBar

    PointerShield {}
    Lazy {
        id: pill

        active: root.layout === PopoverToolbarLayout.Horizontal

        ToolbarPill {
            toolbar: root
        }
    }
    Lazy {
        id: card

        active: root.layout === PopoverToolbarLayout.Vertical

        ToolbarCard {
            toolbar: root
        }
    }
}
