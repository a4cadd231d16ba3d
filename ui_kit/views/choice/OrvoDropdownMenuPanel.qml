pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The menu of a select box. `items` is a list of { value, label, dotColor, trailingText }, the last two optional.
PopoverBackground {
    id: root

    property var value
    required property var items
    property color hoverColor: Theme.bg2
    property int itemSpacing: 4
    property int minimumWidth: 233
    /// Whether it grows where the texts need it. Otherwise they are cut.
    property bool widens: true

    signal selected(value: var)

    /// Gives the focus to the chosen row, or to the first.
    function takeFocus() {
        const chosen = Array.from(root.items).findIndex(item => item.value === root.value);
        const row = rows.itemAt(Math.max(0, chosen));
        if (row)
            row.forceActiveFocus(Qt.PopupFocusReason);
    }

    padding: 4
    Accessible.role: Accessible.List

    MenuColumn {
        id: column

        readonly property real trailingWidth: Math.ceil(TextStyles.widest(TextStyles.bodyRegularM, Array.from(root.items).map(item => item.trailingText ?? "")))

        implicitWidth: Math.max(root.minimumWidth - 8, root.widens ? column.widest : 0)
        spacing: root.itemSpacing

        Repeater {
            id: rows

            model: root.items

            MenuRow {
                id: row

                required property var modelData
                readonly property bool chosen: row.modelData.value === root.value
                readonly property real endWidth: column.trailingWidth > 0 ? column.trailingWidth + 13 : 0

                objectName: "option" + row.modelData.label
                width: column.width
                implicitWidth: label.x + label.implicitWidth + row.endWidth + 12
                height: 36
                hoverColor: root.hoverColor
                pressColor: root.hoverColor
                Accessible.role: Accessible.ListItem
                Accessible.name: row.modelData.label
                Accessible.selected: row.chosen
                onClicked: root.selected(row.modelData.value)

                OrvoIcon {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    visible: row.chosen
                    name: "check"
                    size: OrvoIconSize.Small
                    color: Theme.brandPrimary
                }
                Rectangle {
                    id: dot

                    x: 36
                    anchors.verticalCenter: parent.verticalCenter
                    visible: !!row.modelData.dotColor
                    width: 8
                    height: 8
                    radius: 4
                    color: row.modelData.dotColor ?? "transparent"
                }
                OrvoText {
                    id: label

                    x: dot.visible ? 52 : 36
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - x - row.endWidth - 12
                    elide: Text.ElideRight
                    text: row.modelData.label
                }
                OrvoText {
                    anchors.right: parent.right
                    anchors.rightMargin: 12
                    anchors.verticalCenter: parent.verticalCenter
                    width: column.trailingWidth + 1
                    color: Theme.textSecondary
                    text: row.modelData.trailingText ?? ""
                }
            }
        }
    }
}
