import QtQuick
import Orvo.Kit

/// A section in the sidebar. Selected, it bears the brand's colour.
BaseListItem {
    id: root

    required property string icon
    readonly property color foreground: root.isSelected ? Theme.brandPrimary : Theme.textPrimary

    titleColor: root.foreground
    baseColor: Theme.sidebarRailRowActive
    selectedColor: Theme.bg3
    padding: 6
    leading: IconBox {
        icon: root.icon
        color: root.foreground
    }
}
