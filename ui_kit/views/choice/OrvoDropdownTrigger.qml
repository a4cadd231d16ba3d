import QtQuick
import Orvo.Kit

/// A select box without its menu, for callers that place the menu themselves.
PressArea {
    id: root

    required property string label
    property bool open: false
    property color backgroundColor: Theme.bg2
    property color borderColor: Theme.borderDefault
    /// The texts that it may show: it asks for the width of the longest.
    property var labels: [root.label]

    implicitWidth: Math.ceil(TextStyles.widest(TextStyles.bodyRegularM, root.labels)) + 62
    implicitHeight: 40
    Accessible.role: Accessible.ComboBox
    Accessible.name: root.label
    Accessible.onPressAction: root.clicked()

    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.backgroundColor
        border.color: root.open ? Theme.brandPrimary : root.borderColor
    }
    OrvoText {
        x: 12
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - 56
        elide: Text.ElideRight
        text: root.label
    }
    OrvoIcon {
        anchors.right: parent.right
        anchors.rightMargin: 12
        anchors.verticalCenter: parent.verticalCenter
        name: root.open ? "chevron_up" : "chevron_down"
        color: Theme.textPrimary
    }
}
