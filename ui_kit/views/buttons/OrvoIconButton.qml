import QtQuick
import Orvo.Kit

/// A round button with an icon only. See IconButtonArea for its looks, PressArea for its tooltip.
OrvoIconButtonArea {
    id: root

    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.onPressAction: root.click()
}
