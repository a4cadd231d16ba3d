import QtQuick
import Orvo.EditorPlayer

/// Sets a gain in decibels. It shows what the hand set until the caller gives another one; during a drag the hand
/// is right.
DecibelSlider {
    id: root

    property real gainDb: 0

    /// Shows what holds, whatever the hand has set. Not during a drag.
    function show(gainDb: real) {
        if (!root.dragging)
            root.value = gainDb;
    }

    onGainDbChanged: root.show(root.gainDb)
    onChanged: value => root.value = value
    Component.onCompleted: root.value = root.gainDb
}
