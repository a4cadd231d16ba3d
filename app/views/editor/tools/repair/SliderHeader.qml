import QtQuick
import Orvo.EditorFrame
import Orvo.Kit

/// Above a slider: what it is for, and its value.
Item {
    id: root

    property alias label: name.label
    property alias help: name.help
    property string valueText

    height: 24

    EffectsHelpLabel {
        id: name

        anchors.verticalCenter: parent.verticalCenter
    }
    OrvoText {
        objectName: "sliderValue"
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.valueText
    }
}
