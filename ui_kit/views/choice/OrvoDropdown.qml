pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A select box. `items` is a list of { value, label, dotColor, trailingText }, the last two optional. It reports
/// a choice and shows what `value` says.
OrvoDropdownTrigger {
    id: root

    property var value
    required property var items
    property string placeholder
    property color menuBackgroundColor: Theme.bg1
    property color itemHoverColor: Theme.bg2
    /// What is chosen here, for people who can't see the caption beside it.
    property string accessibleName

    signal changed(value: var)

    QtObject {
        id: values

        readonly property var selected: Array.from(root.items).find(item => item.value === root.value)
    }

    implicitWidth: 233
    label: values.selected?.label ?? root.placeholder
    dotColor: values.selected?.dotColor ?? "transparent"
    open: menu.shown
    openBorderColor: root.borderColor
    Accessible.name: root.accessibleName !== "" ? root.accessibleName : root.label
    Accessible.description: root.label
    onClicked: menu.toggle()
    onUsableChanged: if (!root.usable)
        menu.dismiss()
    onVisibleChanged: if (!root.visible)
        menu.dismiss()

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
            widens: !Array.from(root.items).some(item => item.trailingText)
            Component.onCompleted: panel.takeFocus()
            onSelected: value => {
                menu.dismiss();
                root.changed(value);
            }
        }
    }
}
