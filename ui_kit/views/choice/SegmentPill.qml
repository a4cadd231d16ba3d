import QtQuick
import Orvo.Kit

/// One choice of a segmented control.
PressArea {
    id: root

    required property var modelData
    property bool selected: false
    /// How much of it the indicator covers, from 0 to 1.
    property real coverage: 0
    property color selectedTextColor
    property color unselectedTextColor

    objectName: "segment" + root.modelData.label
    implicitWidth: Math.ceil(label.implicitWidth) + 20
    implicitHeight: Math.round(label.implicitHeight) + 12
    activeFocusOnTab: root.usable || root.activeFocus
    Accessible.role: Accessible.RadioButton
    Accessible.name: root.modelData.label
    Accessible.checkable: true
    Accessible.checked: root.selected
    Accessible.onPressAction: root.click()

    Rectangle {
        anchors.fill: parent
        radius: height / 2
        color: Theme.textPrimary
        opacity: root.activeFocus ? 0.12 : root.hovered && !root.selected ? 0.04 : 0

        Behavior on opacity {
            NumberAnimation {
                duration: Motion.reduced ? 0 : 200
            }
        }
    }
    OrvoText {
        id: label

        anchors.centerIn: parent
        width: Math.min(implicitWidth, parent.width - 20)
        look: TextStyles.bodyRegularS
        elide: Text.ElideRight
        text: root.modelData.label
        color: root.usable ? Qt.tint(root.unselectedTextColor, Qt.rgba(root.selectedTextColor.r, root.selectedTextColor.g, root.selectedTextColor.b, root.coverage)) : Theme.textTertiary
    }
}
