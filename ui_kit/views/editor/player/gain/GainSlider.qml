import QtQuick
import Orvo.Kit

/// Sets a gain in decibels. It shows what the hand set until the caller gives another one; during a drag the hand
/// is right.
ControlSlider {
    id: root

    property real gainDb: 0

    min: -60
    max: 6
    step: 0.5
    unit: "dB"
    dbCurve: true
    showNotch: true
    notch: 0
    onGainDbChanged: if (!root.dragging)
        root.value = root.gainDb
    onChanged: value => root.value = value
    Component.onCompleted: root.value = root.gainDb
}
