import QtQuick

/// A part of the window by which it is moved. A double click makes the window as large as the screen, or as it
/// was before.
Item {
    id: root

    DragHandler {
        target: null
        onActiveChanged: {
            if (active && root.Window.window.visibility !== Window.FullScreen)
                root.Window.window.startSystemMove();
        }
    }
    TapHandler {
        onDoubleTapped: {
            const window = root.Window.window;
            if (window.visibility === Window.Maximized)
                window.showNormal();
            else if (window.visibility !== Window.FullScreen)
                window.showMaximized();
        }
    }
}
