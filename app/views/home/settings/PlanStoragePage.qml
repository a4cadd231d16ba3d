import Orvo.HomeViews

/// The settings page "Plan & billing".
DetailPaneLayout {
    ComingSoonPlaceholder {
        anchors.fill: parent
    }
}
