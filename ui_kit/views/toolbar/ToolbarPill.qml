pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A toolbar's items as a pill of buttons.
Item {
    id: root

    required property ToolbarItems toolbar

    implicitWidth: row.width + 2 * row.x
    implicitHeight: row.height + 2 * row.y

    component Divider: Rectangle {
        anchors.verticalCenter: parent.verticalCenter
        width: 1
        height: 20
        color: Theme.bg4
    }
    component Gap: Item {
        anchors.verticalCenter: parent.verticalCenter
        width: root.toolbar.showDividers ? 9 : 4
        height: 32

        Divider {
            x: 4
            visible: root.toolbar.showDividers
        }
    }
    component Outer: Item {
        property alias view: slot.view

        anchors.verticalCenter: parent.verticalCenter
        visible: slot.view !== null
        width: slot.width + 8
        height: slot.height

        ViewSlot {
            id: slot

            x: 4
        }
    }

    RaisedBox {
        anchors.fill: parent
        radius: height / 2
        borderColor: Theme.bg4
        shadowColor: "#26000000"
        shadowBlur: 15
    }
    Row {
        id: row

        // Inside the border and the padding.
        x: 5
        y: 5
        height: Math.max(32, implicitHeight)

        Outer {
            view: root.toolbar.leading
        }
        Divider {
            visible: root.toolbar.leading !== null
        }
        Item {
            visible: root.toolbar.leading !== null
            width: 8
            height: 1
        }
        Repeater {
            model: root.toolbar.items

            Row {
                id: cell

                required property PopoverToolbarItem modelData
                required property int index

                anchors.verticalCenter: row.verticalCenter

                Gap {
                    visible: cell.index > 0
                }
                ToolbarButton {
                    item: cell.modelData

                    MenuIndexBadge {
                        keys: root.toolbar
                        index: cell.index
                    }
                }
            }
        }
        Gap {
            visible: root.toolbar.trailing !== null && (root.toolbar.items.length > 0 || root.toolbar.leading !== null)
        }
        Outer {
            view: root.toolbar.trailing
        }
    }
}
