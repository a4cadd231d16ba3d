import QtQuick
import Orvo.Kit

/// Brings a file into the library. It waits while one is on its way.
BaseListItem {
    id: root

    required property bool isStarting

    signal importRequested

    title: "Import"
    padding: 6
    baseColor: Theme.sidebarRailRowActive
    tooltip: root.isStarting ? "Starting upload…" : "Import recording"
    shortcut: OrvoShortcuts.of("Ctrl+O")
    usable: !root.isStarting
    onClicked: root.importRequested()
    leading: OrvoIconButton {
        readonly property bool isPassedByTab: true  // Its row does the same.

        objectName: "importButton"
        icon: "plus"
        size: OrvoIconButtonSize.Inline
        bordered: true
        active: root.underPointer
        tooltip: root.tooltip
        shortcut: root.shortcut
        loading: root.isStarting
        onClicked: root.importRequested()
    }

    OnboardingTarget {
        stepId: "home.upload"
    }
}
