pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A label in one line, with the places marked where the query occurs in it.
Item {
    id: root

    required property string text
    property string query
    property textStyle look: TextStyles.bodyMediumM
    property color color: Theme.textPrimary

    implicitWidth: row.implicitWidth
    implicitHeight: root.look.lineHeight
    Accessible.role: Accessible.StaticText
    Accessible.name: root.text

    Row {
        id: row

        Repeater {
            model: SearchMatch.pieces(root.text, root.query)

            Rectangle {
                id: piece

                required property string modelData
                required property int index
                readonly property bool match: piece.index % 2 === 1
                readonly property real room: Math.max(0, root.width - piece.x)

                implicitWidth: label.implicitWidth + 2 * label.x
                width: Math.min(piece.implicitWidth, piece.room)
                height: root.look.lineHeight
                radius: 4
                color: piece.match ? "#F0CE0E" : "transparent"
                opacity: piece.room > 2 * label.x ? 1 : 0

                OrvoText {
                    id: label

                    x: piece.match ? 2 : 0
                    width: piece.width - 2 * x
                    look: root.look
                    color: piece.match ? "#121212" : root.color
                    elide: Text.ElideRight
                    text: piece.modelData
                }
            }
        }
    }
}
