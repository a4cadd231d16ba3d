import QtQuick
import Orvo.Kit

/// The number by which Ctrl and a digit run an item, over the top left corner of the item in which it stands.
Rectangle {
    id: root

    required property MenuIndexKeys keys
    /// The item's place in the keys' actions.
    required property int index
    readonly property int number: root.keys && root.index < root.keys.numbers.length ? root.keys.numbers[root.index] : 0

    x: -2
    y: -4
    z: 1
    visible: root.number > 0
    width: 16
    height: 16
    radius: 8
    color: Theme.accent

    OrvoText {
        anchors.centerIn: parent
        look: TextStyles.bodyMediumXS
        color: Theme.onAccent
        text: root.number
    }
}
