import Orvo.HomeViews

/// The settings page "Language".
DetailPaneLayout {
    ComingSoonPlaceholder {
        anchors.fill: parent
    }
}
