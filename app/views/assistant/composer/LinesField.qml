import QtQuick
import Orvo.Kit

/// Around a text that is written: scrolls along with its cursor, and says what belongs there while it is empty.
Flickable {
    id: root

    required property LinesInput field
    property string placeholder

    clip: true
    contentHeight: root.field.height
    boundsBehavior: Flickable.StopAtBounds

    Connections {
        target: root.field

        function onCursorRectangleChanged() {
            const cursor = root.field.cursorRectangle;
            root.contentY = Math.max(Math.min(root.contentY, cursor.y), cursor.y + cursor.height - root.height);
        }
    }
    OrvoText {
        visible: root.field.text === "" && root.field.preeditText === ""
        color: Theme.textSecondary
        text: root.placeholder
    }
}
