import QtQuick
import Orvo.Kit

/// A select box without its menu, for callers that place the menu themselves.
PressArea {
    id: root

    property string label
    /// A dot of this colour stands before the label.
    property color dotColor: "transparent"
    property bool open: false
    property color backgroundColor: Theme.bg2
    property color borderColor: Theme.borderDefault
    property color openBorderColor: Theme.brandPrimary
    /// The texts that it may show: it asks for the width of the longest.
    property var labels: [root.label]

    implicitWidth: Math.ceil(TextStyles.widest(TextStyles.bodyRegularM, root.labels)) + 62
    implicitHeight: 40
    Accessible.role: Accessible.ComboBox
    Accessible.name: root.label
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.backgroundColor
        border.color: root.open ? root.openBorderColor : root.borderColor
    }
    Rectangle {
        id: dot

        x: 12
        anchors.verticalCenter: parent.verticalCenter
        visible: root.dotColor.a > 0
        width: 8
        height: 8
        radius: 4
        color: root.dotColor
    }
    OrvoText {
        id: text

        x: dot.visible ? 28 : 12
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - x - 44
        elide: Text.ElideRight
        text: root.label
        color: root.usable ? Theme.textPrimary : Theme.textTertiary
    }
    OrvoIcon {
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        name: root.open ? "chevron_up" : "chevron_down"
        color: text.color
    }
}
