import QtQuick
import Orvo.Kit

/// A part of the window by which it is moved. A double click makes the window as large as the screen, or as it
/// was before.
MouseArea {
    id: root

    /// It was clicked, and the window stayed where it is.
    signal tapped

    onPressed: mouse => {
        press.position = Qt.point(mouse.x, mouse.y);
        press.isDrag = false;
    }
    // Not a DragHandler: after the system's move, that one takes the pointer's return for another drag.
    onPositionChanged: mouse => {
        if (press.isDrag || Math.hypot(mouse.x - press.position.x, mouse.y - press.position.y) <= root.drag.threshold)
            return;
        press.isDrag = true;
        WindowChrome.dragStarted();
    }
    onReleased: mouse => {
        if (press.isDrag)
            return;
        root.tapped();
        doubleClick.tapUp(root.mapToGlobal(mouse.x, mouse.y));
    }

    QtObject {
        id: press

        property point position
        property bool isDrag: false
    }
    WindowZoomTapRecognizer {
        id: doubleClick

        onZoom: WindowChrome.zoomRequested()
    }
}
