pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A round button with an icon only. See IconButtonArea for its colours, PressArea for its tooltip.
IconButtonArea {
    id: root

    /// One of OrvoIconButtonSize.
    property int size: OrvoIconButtonSize.Inline
    /// Replaces the icon size that belongs to the button's size.
    property int iconSize: root.size === OrvoIconButtonSize.Medium ? OrvoIconSize.Regular : OrvoIconSize.Small
    /// The button is the handle of something that a surrounding DragHandler moves.
    property bool draggable: false

    implicitWidth: [16, 24, 32, 36][root.size]
    implicitHeight: implicitWidth
    cursorShape: root.draggable ? Qt.OpenHandCursor : Qt.ArrowCursor
    Accessible.role: Accessible.Button
    Accessible.name: root.tooltip
    Accessible.onPressAction: if (root.enabled)
        root.clicked()

    Rectangle {
        anchors.fill: parent
        radius: width / 2
        color: root.look.background
        border.color: root.look.border
        border.width: root.bordered ? 1 : 0
    }
    OrvoIcon {
        anchors.centerIn: parent
        visible: !root.loading
        name: root.icon
        size: root.iconSize
        color: root.look.foreground
    }
    Lazy {
        anchors.centerIn: parent
        active: root.loading

        ProgressSpinner {
            size: root.size === OrvoIconButtonSize.Medium ? ProgressSpinnerSize.XSmall : ProgressSpinnerSize.XxSmall
            color: Theme.iconSecondary
        }
    }
}
