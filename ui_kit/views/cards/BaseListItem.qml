pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The light row of side panels and small pickers.
PressArea {
    id: root

    required property string title
    property textStyle titleStyle: TextStyles.bodyRegularM
    property color titleColor: Theme.textPrimary
    property string subtitle
    property alias leading: leadingSlot.data
    property alias trailing: trailingSlot.data
    /// Shown at the end when it is at least 1 and nothing else stands there.
    property int count: 0
    property bool isSelected: false
    property color selectedColor: Theme.bg4
    /// The surface on which the row lies.
    property color baseColor: Theme.bg0
    property int padding: 8
    property int horizontalPadding: root.padding
    property int radius: 8
    /// The menu's entries, group by group, or a function that returns them.
    property alias actions: menu.actions
    property bool actionsEnabled: true


    implicitWidth: 240
    implicitHeight: Math.max(leadingSlot.height, column.height, 20) + 2 * root.padding
    Accessible.role: Accessible.ListItem
    Accessible.name: root.title
    Accessible.selected: root.isSelected
    Accessible.onPressAction: root.clicked()

    QtObject {
        id: values

        readonly property bool offersMenu: root.actionsEnabled && menu.offered
        readonly property bool showsMenu: values.offersMenu && (hover.hovered || menu.shown)
        readonly property color hoverFill: Theme.hoverElevation(root.baseColor)
        readonly property bool hasTrailing: trailingSlot.width > 0
        readonly property bool showsCount: !values.hasTrailing && root.count > 0
    }

    HoverHandler {
        id: hover
    }
    TapHandler {
        acceptedButtons: Qt.RightButton
        enabled: values.offersMenu
        onTapped: point => menu.openAt(root, point.scenePosition)
    }
    CardMenu {
        id: menu
    }
    Rectangle {
        anchors.fill: parent
        radius: root.radius
        color: root.isSelected ? root.selectedColor : hover.hovered ? values.hoverFill : "transparent"
    }
    Item {
        id: leadingSlot

        x: root.horizontalPadding
        anchors.verticalCenter: parent.verticalCenter
        width: childrenRect.width
        height: childrenRect.height
    }
    Column {
        id: column

        anchors.verticalCenter: parent.verticalCenter
        x: leadingSlot.x + leadingSlot.width + 8
        width: root.width - root.horizontalPadding - end.width - x
        spacing: 2

        OrvoText {
            width: parent.width
            look: root.titleStyle
            color: root.titleColor
            elide: Text.ElideRight
            text: root.title
        }
        OrvoText {
            visible: root.subtitle !== ""
            width: parent.width
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            elide: Text.ElideRight
            text: root.subtitle
        }
    }
    Item {
        id: end

        anchors.right: parent.right
        anchors.rightMargin: root.horizontalPadding
        anchors.verticalCenter: parent.verticalCenter
        width: values.showsMenu ? 24 : values.hasTrailing ? trailingSlot.width : values.showsCount ? number.implicitWidth : 0
        height: 24

        Item {
            id: trailingSlot

            visible: !values.showsMenu
            anchors.verticalCenter: parent.verticalCenter
            width: childrenRect.width
            height: childrenRect.height
        }
        OrvoText {
            id: number

            objectName: "count"
            visible: values.showsCount && !values.showsMenu
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.count
        }
        HoverSlot {
            anchors.right: parent.right
            shown: values.showsMenu
            gap: 0

            OrvoIconButton {
                id: button

                objectName: "actions"
                icon: "dots_menu"
                size: OrvoIconButtonSize.Inline
                hoverColor: values.hoverFill
                onClicked: menu.toggleBelow(button)
            }
        }
    }
}
