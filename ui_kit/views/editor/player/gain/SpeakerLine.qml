import QtQuick
import Orvo.Kit

/// A speaker's initials on their colour, and their name.
Row {
    id: root

    required property string name
    required property color speakerColor
    /// Those of the first and the last part of the name, unless they are given.
    property string initials: values.initialsOf(root.name)
    /// Nobody is known for this voice.
    property bool isUnlinked: false
    property color ringColor: "transparent"

    QtObject {
        id: values

        function initialsOf(name: string): string {
            const parts = name.split(/\s+/).filter(part => part !== "").map(part => Array.from(part));
            if (parts.length === 0)
                return "?";
            const letters = parts.length === 1 ? parts[0].slice(0, 2) : [parts[0][0], parts[parts.length - 1][0]];
            return letters.join("").toUpperCase();
        }
    }

    spacing: 8

    Avatar {
        id: avatar

        anchors.verticalCenter: parent.verticalCenter
        initials: root.initials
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
