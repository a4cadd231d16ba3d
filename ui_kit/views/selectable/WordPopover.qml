import QtQuick
import Orvo.Kit

/// Stands above words. When they scroll out of sight it goes, and it comes back with them.
PickerPopover {
    id: root

    /// Where the words stand in the window. Empty while they are out of sight, or there is nothing to show.
    property rect place
    readonly property bool wanted: root.place.width > 0
    property bool hiding: false

    /// The user has closed it.
    signal left

    targetRect: root.place
    offset: Qt.point(0, -8)
    minimumWidth: 0
    margin: 8
    onWantedChanged: {
        root.hiding = !root.wanted;
        if (root.wanted)
            root.show();
        else
            root.dismiss();
        root.hiding = false;
    }
    onClosed: if (!root.hiding)
        root.left()
}
