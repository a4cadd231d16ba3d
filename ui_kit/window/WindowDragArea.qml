import QtQuick
import Orvo.Kit

/// A part of the window by which it is moved. A double click makes the window as large as the screen, or as it
/// was before.
Item {
    id: root

    DragHandler {
        target: null
        onActiveChanged: if (active)
            WindowChrome.dragStarted()
    }
    TapHandler {
        id: taps

        onTapped: doubleClick.tapUp(root.mapToGlobal(taps.point.position))
    }
    WindowZoomTapRecognizer {
        id: doubleClick

        onZoom: WindowChrome.zoomRequested()
    }
}
