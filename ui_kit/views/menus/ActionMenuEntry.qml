pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// One entry of an action menu.
MenuRow {
    id: root

    required property actionEntry modelData
    required property int index
    required property MenuIndexKeys keys

    QtObject {
        id: values

        readonly property color foreground: !root.modelData.enabled ? Theme.textTertiary : root.modelData.destructive ? Theme.error : Theme.textPrimary
        readonly property bool hasIcon: root.modelData.icon !== "" || root.modelData.checkColumn
    }

    objectName: "action" + root.modelData.label
    implicitWidth: 12 + (values.hasIcon ? 24 : 0) + label.implicitWidth + (end.implicitWidth > 0 ? end.implicitWidth + end.gap : 0) + 12
    implicitHeight: Math.ceil(label.implicitHeight) + 16
    usable: root.modelData.enabled
    tooltip: root.modelData.enabled ? "" : root.modelData.disabledTooltip
    Accessible.role: Accessible.MenuItem
    Accessible.name: root.modelData.label
    Accessible.checkable: root.modelData.checkColumn
    Accessible.checked: root.modelData.checked

    MenuIndexBadge {
        keys: root.keys
        index: root.index
    }
    OrvoIcon {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: root.modelData.checkColumn ? root.modelData.checked : root.modelData.icon !== ""
        name: root.modelData.checkColumn ? "check" : root.modelData.icon
        size: OrvoIconSize.Small
        color: root.modelData.checkColumn ? Theme.brandPrimary : root.modelData.iconColor.valid ? root.modelData.iconColor : values.foreground
    }
    OrvoText {
        id: label

        x: values.hasIcon ? 36 : 12
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - x - 12 - (end.implicitWidth > 0 ? end.implicitWidth + end.gap : 0)
        look: TextStyles.bodyMediumM
        elide: Text.ElideRight
        text: root.modelData.label
        color: values.foreground
    }
    Row {
        id: end

        readonly property int gap: swatch.visible ? 8 : 16

        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter

        Rectangle {
            id: swatch

            visible: root.modelData.swatch.valid
            width: 16
            height: 16
            radius: 8
            color: root.modelData.swatch
        }
        Lazy {
            active: !swatch.visible && !root.modelData.opensMenu && root.modelData.shortcut.label !== ""

            OrvoShortcutKeys {
                shortcut: root.modelData.shortcut
            }
        }
        OrvoIcon {
            visible: !swatch.visible && root.modelData.opensMenu
            name: "chevron_right"
            size: OrvoIconSize.Small
            color: root.modelData.enabled ? Theme.textSecondary : Theme.textTertiary
        }
    }
}
