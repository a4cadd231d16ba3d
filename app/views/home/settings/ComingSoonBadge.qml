import QtQuick
import Orvo.Kit

/// Marks the entry of a page that isn't available yet.
Rectangle {
    id: root

    implicitWidth: label.implicitWidth + 12
    implicitHeight: label.implicitHeight + 4
    radius: height / 2
    color: Qt.alpha(Theme.brandOnSelection, 0.08)
    border.color: Theme.brandOnSelection
    Accessible.role: Accessible.StaticText
    Accessible.name: label.text

    OrvoText {
        id: label

        anchors.centerIn: parent
        look: TextStyles.bodyRegularXS
        color: Theme.brandOnSelection
        text: "Soon"
    }
}
