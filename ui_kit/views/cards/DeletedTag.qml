import QtQuick
import Orvo.Kit

/// Marks a card whose thing is in the trash.
Rectangle {
    width: text.implicitWidth + 16
    height: text.implicitHeight + 4
    radius: height / 2
    color: Theme.bg2

    OrvoText {
        id: text

        anchors.centerIn: parent
        look: TextStyles.bodyRegularS
        text: "Deleted"
    }
}
