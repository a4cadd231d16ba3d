pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Toolbar

/// An opened menu of the menu bar.
FocusKeeper {
    id: root

    required property ToolbarCascade cascade
    required property color foregroundColor
    required property color disabledForegroundColor
    required property color hoverColor
    required property color menuBackgroundColor
    required property color menuBorderColor
    required property textStyle look

    implicitWidth: column.widest
    implicitHeight: column.implicitHeight + 8
    Accessible.role: Accessible.PopupMenu
    Accessible.name: "Menu"

    BoxShadow {
        anchors.fill: parent
        radius: 8
    }
    Rectangle {
        anchors.fill: parent
        radius: 8
        color: root.menuBackgroundColor
        border.color: root.menuBorderColor
    }
    Flickable {
        id: scroll

        anchors.fill: parent
        anchors.topMargin: 4
        anchors.bottomMargin: 4
        contentHeight: column.implicitHeight
        clip: contentHeight > height

        OrvoScrollbar {
            view: scroll
        }
        Column {
            id: column

            property real widest: 0

            width: scroll.width

            Repeater {
                model: root.cascade.items.length

                PressArea {
                    id: item

                    required property int index
                    readonly property toolbarItem entry: root.cascade.items[item.index]
                    readonly property color foreground: item.entry.enabled ? root.foregroundColor : root.disabledForegroundColor
                    readonly property int gap: item.entry.startsGroup ? 9 : 0
                    readonly property bool highlighted: root.cascade.highlighted === item.index

                    objectName: "toolbarItem" + item.index
                    width: column.width
                    implicitWidth: 44 + label.implicitWidth + (item.entry.opensMenu ? 14 : accelerator.implicitWidth)
                    implicitHeight: item.gap + 30
                    usable: item.entry.enabled
                    Accessible.role: Accessible.MenuItem
                    Accessible.name: UniversalToolbar.plain(item.entry.label)
                    Accessible.onPressAction: item.clicked()
                    onHighlightedChanged: if (item.highlighted)
                        Speech.tellFocus(item)
                    onClicked: root.cascade.click(item.index)
                    onPointerChanged: if (item.hovered)
                        root.cascade.hover(item.index)
                    Component.onCompleted: column.widest = Math.max(column.widest, item.implicitWidth)

                    Rectangle {
                        y: 4
                        width: parent.width
                        height: 1
                        visible: item.entry.startsGroup
                        color: root.menuBorderColor
                    }
                    Rectangle {
                        x: 4
                        y: item.gap
                        width: parent.width - 8
                        height: 30
                        radius: 4
                        visible: item.highlighted && item.entry.enabled
                        color: root.hoverColor
                    }
                    OrvoText {
                        id: label

                        x: 12
                        y: item.gap + (30 - height) / 2
                        look: root.look
                        color: item.foreground
                        textFormat: Text.StyledText
                        text: UniversalToolbar.styled(item.entry.label, UniversalToolbar.showsAccessKeys)
                        Accessible.ignored: true
                    }
                    OrvoText {
                        id: accelerator

                        anchors.right: parent.right
                        anchors.rightMargin: 12
                        y: label.y
                        look: root.look
                        color: root.disabledForegroundColor
                        text: item.entry.accelerator
                    }
                    OrvoIcon {
                        anchors.right: parent.right
                        anchors.rightMargin: 8
                        y: item.gap + (30 - height) / 2
                        visible: item.entry.opensMenu
                        name: "chevron_right"
                        size: OrvoIconSize.Small
                        color: item.foreground
                    }
                }
            }
        }
    }
}
