import QtQuick

/// Lies under what stands on a floating surface, and keeps clicks, hover and wheel from the views behind it.
MouseArea {
    anchors.fill: parent
    acceptedButtons: Qt.AllButtons
    hoverEnabled: true
    cursorShape: Qt.ArrowCursor
    onWheel: wheel => wheel.accepted = true
}
