import QtQuick
import Orvo.Kit

/// A speaker's initials on their colour, and their name.
Row {
    id: root

    required property string name
    required property color speakerColor
    /// Nobody is known for this voice.
    property bool isUnlinked: false
    property color ringColor: "transparent"

    spacing: 8

    Avatar {
        id: avatar

        anchors.verticalCenter: parent.verticalCenter
        name: root.name
        isSpeaker: true
        color: root.speakerColor
        unlinked: root.isUnlinked
        ringColor: root.ringColor
    }
    OrvoText {
        anchors.verticalCenter: parent.verticalCenter
        width: Math.min(implicitWidth, root.width - avatar.width - root.spacing)
        elide: Text.ElideRight
        text: root.name
    }
}
