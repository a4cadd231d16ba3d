pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A toolbar's items as a card of rows.
PopoverBackground {
    id: root

    required property ToolbarItems toolbar

    padding: 9 // With the border.

    Column {
        id: column

        readonly property real rowWidth: 48 + Math.ceil(root.toolbar.widestLabel)

        spacing: 4

        Repeater {
            id: rows

            model: root.toolbar.items

            PressArea {
                id: row

                required property PopoverToolbarItem modelData
                required property int index

                objectName: row.modelData.key
                width: column.rowWidth
                height: label.implicitHeight + 16
                usable: row.modelData.enabled
                tooltip: row.modelData.tooltipText
                shortcut: row.modelData.keyBinding
                Accessible.role: Accessible.Button
                Accessible.name: row.modelData.label
                Accessible.onPressAction: row.click()
                onClicked: row.modelData.triggered()

                Rectangle {
                    anchors.fill: parent
                    radius: 8
                    color: Theme.hoverElevation(Theme.bg1)
                    opacity: row.hovered ? 1 : 0

                    Behavior on opacity {
                        enabled: !Motion.reduced

                        NumberAnimation {
                            duration: 80
                        }
                    }
                }
                OrvoIcon {
                    x: 12
                    anchors.verticalCenter: parent.verticalCenter
                    size: OrvoIconSize.Small
                    name: row.modelData.icon
                    color: label.color
                }
                OrvoText {
                    id: label

                    x: 36
                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - 48
                    elide: Text.ElideRight
                    text: row.modelData.label
                    color: row.modelData.enabled ? Theme.textPrimary : Theme.textSecondary
                }
                MenuIndexBadge {
                    keys: root.toolbar
                    index: row.index
                }
                ToolbarAttachment {
                    item: row.modelData
                }
            }
        }
    }
}
