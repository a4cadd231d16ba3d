import QtQuick
import Orvo.Kit

/// The strip at the sidebar's top: the search, and room by which the window is moved.
Item {
    id: root

    signal searchRequested

    implicitHeight: 52

    WindowDragArea {
        anchors.fill: parent
        anchors.leftMargin: search.x + search.width
    }
    TitlebarIconButton {
        id: search

        objectName: "search"
        x: 12
        y: (root.height - height) / 2 + (WindowChrome.fullscreen ? 8 : 0)
        size: TitlebarIconButtonSize.Compact
        icon: "search"
        tooltip: "Search"
        shortcut: OrvoShortcuts.of("Ctrl+P")
        onClicked: root.searchRequested()

        OnboardingTarget {
            stepId: "home.search"
        }
    }
}
