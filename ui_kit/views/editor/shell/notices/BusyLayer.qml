pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.Kit

/// Tells of something that takes long, or of a correction that failed, and keeps the pointer from the editor.
Item {
    id: root

    required property EditorNotices notices
    /// Stays usable when the notice spares it.
    property Item spared

    QtObject {
        id: values

        readonly property bool busy: root.notices.busy.shown
        readonly property bool failed: root.notices.failure !== ""
        property bool dismissed: false
        readonly property bool shown: values.busy && !values.dismissed

        function isSpared(place: point): bool {
            if (!root.notices.busy.sparesTool || root.spared === null)
                return false;
            // It may be scrolled out of sight.
            for (let view = root.spared; view !== null; view = view.parent)
                if ((view === root.spared || view.clip) && !view.contains(root.mapToItem(view, place)))
                    return false;
            return root.spared.visible;
        }

        // Each time anew.
        onBusyChanged: if (values.busy)
            values.dismissed = false
    }
    PointerShield {
        objectName: "busyShield"
        visible: values.shown && root.notices.busy.blocksInput
        containmentMask: QtObject {
            function contains(place: point): bool {
                return place.x >= 0 && place.y >= 0 && place.x < root.width && place.y < root.height && !values.isSpared(place);
            }
        }
    }
    Lazy {
        anchors.horizontalCenter: parent.horizontalCenter
        y: 12
        width: implicitWidth
        height: implicitHeight
        active: values.shown || values.failed

        OrvoLoadingToast {
            objectName: "busyNotice"
            message: values.failed ? root.notices.failure : root.notices.busy.label
            failed: values.failed
            progress: root.notices.progress
            showCloseButton: values.failed || root.notices.busy.canCancel
            onClosed: {
                if (values.failed) {
                    root.notices.dismissFailure();
                } else {
                    values.dismissed = true;
                    root.notices.cancel();
                }
            }
        }
    }
}
