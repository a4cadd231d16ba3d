import QtQuick
import Orvo.Kit

/// A thumb up or down.
PressArea {
    id: root

    required property int polarity
    property bool selected: false
    /// Whether it can be pressed: a vote can't be changed.
    property bool active: true

    QtObject {
        id: values

        readonly property bool up: root.polarity === FeedbackThumbPolarity.Positive
    }

    objectName: values.up ? "thumbUp" : "thumbDown"
    implicitWidth: 24
    implicitHeight: 24
    usable: root.active
    Accessible.role: Accessible.Button
    Accessible.name: values.up ? "Good answer" : "Bad answer"
    Accessible.checkable: true
    Accessible.checked: root.selected
    Accessible.onPressAction: root.click()

    OrvoIcon {
        anchors.centerIn: parent
        name: values.up ? "thumbs_up" : "thumbs_down"
        size: OrvoIconSize.Small
        color: root.selected ? Theme.textPrimary : root.hovered ? Theme.textSecondary : Theme.textTertiary
    }
}
