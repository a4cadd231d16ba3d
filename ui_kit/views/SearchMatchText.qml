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

    implicitWidth: SearchMatch.widthOf(root.text, root.query, root.look.font)
    implicitHeight: root.look.lineHeight
    Accessible.role: Accessible.StaticText
    Accessible.name: root.text

    Row {
        Repeater {
            model: SearchMatch.pieces(root.text, root.query, root.look.font, root.width)

            OrvoText {
                id: piece

                required property string modelData
                required property int index
                readonly property bool match: piece.index % 2 === 1

                leftPadding: piece.match ? SearchMatch.padding : 0
                rightPadding: leftPadding
                look: root.look
                color: piece.match ? "#121212" : root.color
                text: piece.modelData

                Rectangle {
                    anchors.fill: parent
                    z: -1
                    visible: piece.match
                    radius: 4
                    color: "#F0CE0E"
                }
            }
        }
    }
}
