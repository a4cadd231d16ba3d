pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A select box. `items` is a list of { value, label, dotColor, trailingText }, the last two optional. It reports
/// a choice and shows what `value` says.
PressArea {
    id: root

    property var value
    required property var items
    property string placeholder
    property color backgroundColor: Theme.bg2
    property color menuBackgroundColor: Theme.bg1
    property color itemHoverColor: Theme.bg2
    /// What is chosen here, for people who can't see the caption beside it.
    property string accessibleName
    readonly property alias open: menu.shown

    signal changed(value: var)

    QtObject {
        id: values

        readonly property var selected: Array.from(root.items).find(item => item.value === root.value)
        readonly property string text: values.selected ? values.selected.label : root.placeholder
        readonly property color foreground: root.enabled ? Theme.textPrimary : Theme.textTertiary
    }

    implicitWidth: 233
    implicitHeight: 40
    Accessible.role: Accessible.ComboBox
    Accessible.name: root.accessibleName !== "" ? root.accessibleName : values.text
    Accessible.description: values.text
    Accessible.onPressAction: root.clicked()
    onClicked: menu.toggle()

    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.backgroundColor
        border.color: Theme.borderDefault
    }
    Rectangle {
        id: dot

        x: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: !!values.selected?.dotColor
        width: 8
        height: 8
        radius: 4
        color: values.selected?.dotColor ?? "transparent"
    }
    OrvoText {
        x: dot.visible ? 28 : 12
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - x - 44
        elide: Text.ElideRight
        text: values.text
        color: values.foreground
    }
    OrvoIcon {
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        name: menu.shown ? "chevron_up" : "chevron_down"
        color: values.foreground
    }
    PickerPopover {
        id: menu

        standalone: true
        alignment: PickerPopover.TopLeft
        offset: Qt.point(0, 4)
        minimumWidth: root.width

        OrvoDropdownMenuPanel {
            id: panel

            value: root.value
            items: root.items
            backgroundColor: root.menuBackgroundColor
            hoverColor: root.itemHoverColor
            itemSpacing: 2
            minimumWidth: 0
            Component.onCompleted: panel.takeFocus()
            onSelected: value => {
                menu.dismiss();
                root.changed(value);
            }
        }
    }
}
