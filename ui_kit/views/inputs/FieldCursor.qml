import QtQuick
import Orvo.Kit

/// The text cursor of every field: one pixel wide, in the brand colour.
Rectangle {
    id: root

    required property bool shown
    /// Where the cursor stands: it stays lit while it moves.
    required property rect place

    width: 1
    color: Theme.brandPrimary
    visible: root.shown && blink.lit
    onPlaceChanged: {
        blink.lit = true;
        if (blink.running)
            blink.restart();
    }

    Timer {
        id: blink

        property bool lit: true

        interval: Math.max(1, Application.styleHints.cursorFlashTime / 2)
        repeat: true
        running: root.shown && Application.styleHints.cursorFlashTime > 0
        onTriggered: blink.lit = !blink.lit
    }
}
