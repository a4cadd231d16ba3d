import QtQuick
import Orvo.Kit

/// The value of a control beside the hand that moves it. It takes no pointer.
Item {
    id: root

    property string text
    property color color: Theme.bg3

    implicitWidth: Math.ceil(label.implicitWidth) + 34
    implicitHeight: Math.ceil(label.implicitHeight) + 18

    BoxShadow {
        anchors.fill: parent
        radius: 12
        blur: 20
        color: "#590A0D12"
    }
    Rectangle {
        anchors.fill: parent
        radius: 12
        color: root.color
        border.color: Theme.borderDefault
    }
    OrvoText {
        id: label

        anchors.centerIn: parent
        look: TextStyles.bodyRegularS
        text: root.text
    }
}
