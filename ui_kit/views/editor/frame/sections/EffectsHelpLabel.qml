import QtQuick
import Orvo.Kit

/// The name of a control, and a sign that explains it.
Row {
    id: root

    required property string label
    required property string help
    property textStyle look: TextStyles.bodyRegularS

    spacing: 4

    OrvoText {
        anchors.verticalCenter: parent.verticalCenter
        look: root.look
        text: root.label
    }
    OrvoIcon {
        anchors.verticalCenter: parent.verticalCenter
        name: "info_outline"
        size: OrvoIconSize.Small
        color: hover.hovered ? Theme.textPrimary : Theme.iconDisabled
        Accessible.role: Accessible.StaticText
        Accessible.name: root.help

        HoverTip {
            id: tip

            anchors.fill: parent
            above: true
            maxWidth: 240
            text: root.help
        }
        HoverHandler {
            id: hover

            cursorShape: Qt.WhatsThisCursor
        }
        TapHandler {
            onTapped: tip.show()
        }
    }
}
