pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// One item of a toolbar's pill, with the panel that may stand above it.
Item {
    id: root

    required property PopoverToolbarItem item

    QtObject {
        id: values

        readonly property bool ghost: root.item.variant === ButtonVariant.Ghost && !root.item.constructive
        readonly property color hoverColor: Theme.hoverElevation(Theme.bg2)
    }

    implicitWidth: button.width
    implicitHeight: 32

    Rectangle {
        anchors.fill: parent
        visible: values.ghost && button.hovered
        radius: height / 2
        color: values.hoverColor
    }
    OrvoButton {
        id: button

        objectName: root.item.key
        anchors.verticalCenter: parent.verticalCenter
        width: implicitWidth + (values.ghost ? 18 : 0)
        height: values.ghost ? 32 : implicitHeight
        size: ButtonSize.Small
        icon: root.item.icon
        label: root.item.label
        variant: root.item.variant
        foregroundColor: root.item.color
        constructive: root.item.constructive
        compact: root.item.compact
        usable: root.item.enabled
        noShadow: !values.ghost
        tooltip: root.item.tooltipText
        shortcut: root.item.keyBinding
        trailing: chip.text === "" ? null : chip
        onClicked: root.item.triggered()
    }
    OrvoText {
        id: chip

        visible: chip.text !== ""
        padding: 4
        look: TextStyles.bodyRegularS
        color: root.item.enabled ? Theme.textSecondary : Theme.textTertiary
        text: root.item.value
    }
    ToolbarAttachment {
        item: root.item
    }
}
