import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// Before anything was said.
Column {
    id: root

    spacing: 8

    AvatarRing {
        anchors.horizontalCenter: parent.horizontalCenter
        width: 40
        height: 40

        OrvoIcon {
            anchors.centerIn: parent
            width: 20
            height: 20
            name: "assistant_mark"
            color: Theme.dark ? Theme.textSoft : Theme.textPrimary
        }
    }
    OrvoText {
        width: root.width
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        look: TextStyles.headerS
        text: "What should we do with this recording?"
    }
    OrvoText {
        width: root.width
        horizontalAlignment: Text.AlignHCenter
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "Tell Jorvie or start from a suggestion below"
    }
}
