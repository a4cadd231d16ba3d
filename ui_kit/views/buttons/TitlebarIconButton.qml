import QtQuick
import Orvo.Kit

/// The round icon button of title and top bars.
IconButtonArea {
    id: root

    /// One of TitlebarIconButtonSize.
    property int size: TitlebarIconButtonSize.Inline

    diameter: root.size === TitlebarIconButtonSize.Compact ? 28 : 24
    activeFill: false
    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.onPressAction: root.click()
}
