pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorModel
import Orvo.Kit

/// Tells of something that takes long, or of a correction that failed, and keeps the pointer from the editor.
Item {
    id: root

    required property EditorNotices notices

    QtObject {
        id: values

        readonly property bool busy: root.notices.busy.shown
        readonly property bool failed: root.notices.failure !== ""
        property bool dismissed: false
        readonly property bool shown: values.busy && !values.dismissed

        // Each time anew.
        onBusyChanged: if (values.busy)
            values.dismissed = false
    }
    PointerShield {
        objectName: "busyShield"
        visible: values.shown && root.notices.busy.blocksInput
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
