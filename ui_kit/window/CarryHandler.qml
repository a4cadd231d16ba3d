import QtQuick
import Orvo.Kit

/// Drags something that stays where it was until the hand puts it down: Escape, another window that takes the focus
/// and the end of the dragged view put nothing down.
DragHandler {
    id: root

    /// From the first pull until it is put down or given up, also when the button stays down.
    property bool carries: false
    readonly property EscapeKey escapeKey: EscapeKey {
        view: root.parent
        enabled: root.carries
        onPressed: root.giveUp()
    }

    signal pickedUp
    signal moved(at: point)
    signal putDown
    signal givenUp

    function giveUp() {
        if (!root.carries)
            return;
        root.carries = false;
        root.givenUp();
    }

    target: null
    onGrabChanged: transition => {
        if (transition === PointerDevice.GrabExclusive) {
            root.carries = true;
            root.pickedUp();
            root.moved(root.centroid.scenePressPosition);
            root.moved(root.centroid.scenePosition);
        } else if (transition === PointerDevice.UngrabExclusive && root.carries && root.parent.Window.active) {
            root.carries = false;
            root.putDown();
        } else if (transition === PointerDevice.UngrabExclusive || transition === PointerDevice.CancelGrabExclusive) {
            root.giveUp();
        }
    }
    // A release forgets the place before it tells of itself.
    onCentroidChanged: if (root.carries && root.active)
        root.moved(root.centroid.scenePosition)
    Component.onDestruction: root.giveUp()
}
