import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// A row among lettered answers.
TappableLabel {
    id: root

    property string letter
    /// Leaves room for the letter that it hasn't.
    property bool reserveLetterSlot: false
    property bool selected: false

    leading: root.letter !== "" || root.reserveLetterSlot ? 32 : 12
    trailing: root.selected ? 36 : 12
    Accessible.checkable: root.selected
    Accessible.checked: root.selected

    Rectangle {
        z: -1
        anchors.fill: parent
        radius: 8
        color: root.selected || root.pressed ? Theme.bg4 : root.hovered ? Theme.bg3 : Theme.bg2
        border.color: root.selected ? Theme.accent : Theme.borderDefault
    }
    OrvoText {
        x: 12
        y: 6
        width: 12
        color: Theme.textSecondary
        text: root.letter
    }
    OrvoIcon {
        anchors.verticalCenter: parent.verticalCenter
        x: parent.width - 28
        visible: root.selected
        name: "check"
        size: OrvoIconSize.Small
        color: Theme.accent
    }
}
