import QtQuick
import Orvo.Kit

/// The value of a control beside the hand that moves it. It takes no pointer.
RaisedBox {
    id: root

    property string text

    implicitWidth: Math.ceil(label.implicitWidth) + 34
    implicitHeight: Math.ceil(label.implicitHeight) + 18
    color: Theme.bg3

    OrvoText {
        id: label

        anchors.centerIn: parent
        look: TextStyles.bodyRegularS
        text: root.text
    }
}
