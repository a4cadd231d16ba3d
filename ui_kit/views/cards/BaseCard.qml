pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A selectable row of a list: a title, what stands below, before and after it, and a menu.
/// A right click opens the menu; with `showActionsButton` a button for it shows under the pointer.
PressArea {
    id: root

    required property string title
    property int titleMaxLines: 1
    property textStyle titleStyle: TextStyles.bodyMediumM
    property color titleColor: Theme.textPrimary
    /// Its matches are marked in the title, which then is one line.
    property string searchQuery
    property alias subtitle: subtitleSlot.data
    property alias leading: leadingSlot.data
    property alias trailing: trailingSlot.data
    /// A menu button of the caller's own, made and shown when the pointer comes.
    property Component hoverMenu: null

    property bool isSelected: false
    /// The keyboard's place or the current item: drawn like a selection.
    property bool isHighlighted: false
    /// A selected card shows a check in place of a fill.
    property bool selectionMode: false
    property bool isDeleted: false
    property int padding: 12
    property int horizontalPadding: root.padding
    /// The surface on which the card lies.
    property color backgroundColor: Theme.bg0

    /// The menu's entries, group by group, or a function that returns them: long lists then make them only
    /// for the card whose menu opens.
    property alias actions: menu.actions
    property bool showActionsButton: false
    readonly property bool active: values.hovered || menu.shown

    signal hoverChanged(bool hovered)

    implicitWidth: 320
    implicitHeight: row.height + 2 * root.padding
    Accessible.role: Accessible.ListItem
    Accessible.name: root.title
    Accessible.selected: root.isSelected
    Accessible.onPressAction: root.clicked()

    QtObject {
        id: values

        readonly property bool hovered: hover.hovered
        readonly property bool marked: (root.isSelected || root.isHighlighted) && !root.selectionMode
        readonly property color hoverFill: Theme.hoverElevation(root.backgroundColor)
        readonly property color fill: values.marked ? Theme.brandTint : root.active ? values.hoverFill : "transparent"
        readonly property bool hasLeading: leadingSlot.width > 0
        readonly property bool hasTrailing: trailingSlot.width > 0
        readonly property color titleColor: root.isDeleted ? Theme.textSecondary : root.titleColor
        readonly property bool offersButton: root.showActionsButton && menu.offered
    }

    HoverHandler {
        id: hover

        onHoveredChanged: root.hoverChanged(root.active)
    }
    TapHandler {
        acceptedButtons: Qt.RightButton
        enabled: menu.offered
        onTapped: point => menu.openAt(root, point.scenePosition)
    }
    CardMenu {
        id: menu
    }
    Rectangle {
        anchors.fill: parent
        radius: 8
        color: values.fill
    }
    Item {
        id: row

        x: root.horizontalPadding
        y: root.padding
        width: parent.width - 2 * root.horizontalPadding
        height: Math.max(column.height, leadingSlot.height, trailingSlot.height, values.offersButton ? 32 : 0)

        OrvoIcon {
            id: check

            visible: root.selectionMode && root.isSelected
            anchors.verticalCenter: parent.verticalCenter
            name: "check"
            size: OrvoIconSize.Small
            color: Theme.brandPrimary
        }
        Item {
            id: leadingSlot

            x: root.selectionMode ? 24 : 0
            anchors.verticalCenter: parent.verticalCenter
            width: childrenRect.width
            height: childrenRect.height
        }
        Column {
            id: column

            anchors.verticalCenter: parent.verticalCenter
            x: leadingSlot.x + (values.hasLeading ? leadingSlot.width + 12 : 0)
            width: ends.x - x - (values.hasTrailing ? 12 : 0)
            spacing: values.hasLeading ? 4 : 8

            Item {
                width: parent.width
                height: plainTitle.visible ? plainTitle.height : root.titleStyle.lineHeight

                OrvoText {
                    id: plainTitle

                    visible: root.searchQuery === ""
                    width: Math.min(Math.ceil(implicitWidth), parent.width - (root.isDeleted ? deleted.width + 8 : 0))
                    look: root.titleStyle
                    color: values.titleColor
                    maximumLineCount: root.titleMaxLines
                    wrapMode: root.titleMaxLines > 1 ? Text.Wrap : Text.NoWrap
                    elide: Text.ElideRight
                    text: root.title
                }
                Lazy {
                    active: root.searchQuery !== ""
                    width: parent.width - (root.isDeleted ? deleted.width + 8 : 0)

                    SearchMatchText {
                        text: root.title
                        query: root.searchQuery
                        look: root.titleStyle
                        color: values.titleColor
                    }
                }
                Lazy {
                    id: deleted

                    active: root.isDeleted
                    x: root.searchQuery === "" ? plainTitle.width + 8 : parent.width - width
                    anchors.verticalCenter: parent.verticalCenter

                    Rectangle {
                        implicitWidth: tag.implicitWidth + 16
                        implicitHeight: tag.implicitHeight + 4
                        radius: height / 2
                        color: Theme.bg2

                        OrvoText {
                            id: tag

                            anchors.centerIn: parent
                            look: TextStyles.bodyRegularS
                            text: "Deleted"
                        }
                    }
                }
            }
            Item {
                id: subtitleSlot

                width: parent.width
                height: childrenRect.height
            }
        }
        Row {
            id: ends

            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter

            Item {
                id: trailingSlot

                anchors.verticalCenter: parent.verticalCenter
                width: childrenRect.width
                height: childrenRect.height
            }
            HoverSlot {
                anchors.verticalCenter: parent.verticalCenter
                shown: root.active && root.hoverMenu !== null
                gap: 8
                content: root.hoverMenu
            }
            HoverSlot {
                anchors.verticalCenter: parent.verticalCenter
                shown: root.active && values.offersButton

                OrvoIconButton {
                    id: button

                    objectName: "actions"
                    icon: "dots_menu"
                    size: OrvoIconButtonSize.Small
                    hoverColor: values.fill
                    onClicked: menu.toggleBelow(button)
                }
            }
        }
    }
}
