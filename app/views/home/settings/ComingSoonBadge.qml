import QtQuick
import Orvo.Kit

/// Marks the entry of a page that isn't available yet.
Rectangle {
    id: root

    implicitWidth: label.implicitWidth + 12
    implicitHeight: label.implicitHeight + 4
    radius: height / 2
    color: Qt.alpha(Theme.brandPrimary, 0.08)
    border.color: Theme.brandPrimary
    Accessible.role: Accessible.StaticText
    Accessible.name: label.text

    OrvoText {
        id: label

        anchors.centerIn: parent
        look: TextStyles.bodyRegularXS
        color: Theme.brandPrimary
        text: "Soon"
    }
}
