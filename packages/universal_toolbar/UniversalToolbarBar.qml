pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit
import Orvo.Toolbar

/// The menu bar inside the window. It takes no room in full screen and while there are no menus.
FocusKeeper {
    id: root

    property color backgroundColor: Theme.bg0
    property color dividerColor: Theme.borderDefault
    property color foregroundColor: Theme.textPrimary
    property color disabledForegroundColor: Theme.textTertiary
    property color hoverColor: Theme.bg2
    property color menuBackgroundColor: Theme.bg1
    property color menuBorderColor: Theme.borderDefault
    property textStyle look: TextStyles.bodyRegularS

    visible: !UniversalToolbar.fullscreen && UniversalToolbar.menuCount > 0
    implicitHeight: visible ? row.height + 5 : 0
    Accessible.role: Accessible.MenuBar
    Accessible.name: "Menu"

    ToolbarCascades {
        id: cascades

        bar: root
    }
    Rectangle {
        anchors.fill: parent
        color: root.backgroundColor
    }
    Rectangle {
        anchors.bottom: parent.bottom
        width: parent.width
        height: 1
        color: root.dividerColor
    }
    PopoverRegion {
        anchors.fill: parent
    }
    Row {
        id: row

        x: 4
        y: 2

        Repeater {
            model: UniversalToolbar.menuCount

            PressArea {
                id: title

                required property int index
                readonly property string label: UniversalToolbar.menuCount > title.index ? UniversalToolbar.titleAt(title.index) : ""

                objectName: "toolbarTitle" + title.index
                implicitWidth: text.implicitWidth + 16
                implicitHeight: 26
                Accessible.role: Accessible.MenuItem
                Accessible.name: UniversalToolbar.plain(title.label)
                Accessible.onPressAction: title.clicked()
                onClicked: cascades.clickTitle(title.index)
                onPointerChanged: if (title.hovered)
                    cascades.hoverTitle(title.index)

                Rectangle {
                    anchors.fill: parent
                    radius: 4
                    visible: title.hovered || cascades.openIndex === title.index
                    color: root.hoverColor
                }
                OrvoText {
                    id: text

                    anchors.centerIn: parent
                    look: root.look
                    color: root.foregroundColor
                    textFormat: Text.StyledText
                    text: UniversalToolbar.styled(title.label, UniversalToolbar.showsAccessKeys)
                    Accessible.ignored: true
                }
            }
        }
    }
}
