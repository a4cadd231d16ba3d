import QtQuick
import Orvo.Kit

/// The round icon button of title and top bars.
IconButtonArea {
    id: root

    /// One of TitlebarIconButtonSize.
    property int size: TitlebarIconButtonSize.Inline

    implicitWidth: root.size === TitlebarIconButtonSize.Compact ? 28 : 24
    implicitHeight: implicitWidth
    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.onPressAction: if (root.enabled)
        root.clicked()

    Rectangle {
        anchors.fill: parent
        radius: width / 2
        color: root.look.background
        visible: root.hovered
    }
    OrvoIcon {
        anchors.centerIn: parent
        name: root.icon
        size: OrvoIconSize.Small
        color: root.look.foreground
    }
}
