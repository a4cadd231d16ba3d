import QtQuick
import Orvo.Kit

/// A notice that something runs: with a spinner, with a bar once there is progress, or with the error that ended it.
ToastSurface {
    id: root

    required property string message
    /// From 0 to 1.
    property real progress: 0
    property bool failed: false
    property bool showCloseButton: true
    property int progressAnimationDuration: 800

    signal closed

    Item {
        id: body

        readonly property bool hasBar: !root.failed && root.progress > 0
        readonly property bool closable: root.showCloseButton || root.failed

        implicitWidth: 328
        implicitHeight: hasBar ? bar.implicitHeight : Math.max(24, text.implicitHeight)

        MiniProgressBar {
            id: bar

            visible: body.hasBar
            width: parent.width - (body.closable ? 36 : 0)
            label: root.message
            value: root.progress
            animationDuration: root.progressAnimationDuration
        }
        ProgressSpinner {
            visible: !body.hasBar && !root.failed
            anchors.verticalCenter: parent.verticalCenter
            size: ProgressSpinnerSize.XSmall
        }
        OrvoIcon {
            visible: root.failed
            anchors.verticalCenter: parent.verticalCenter
            width: 18
            height: 18
            name: Theme.dark ? "error_close" : "error_close_light"
        }
        OrvoText {
            id: text

            visible: !body.hasBar
            anchors.verticalCenter: parent.verticalCenter
            x: root.failed ? 30 : 28
            width: parent.width - x - (body.closable ? 36 : 0)
            wrapMode: Text.Wrap
            maximumLineCount: 2
            elide: Text.ElideRight
            text: root.message
        }
        OrvoButton {
            objectName: "loadingToastClose"
            anchors.right: parent.right
            visible: body.closable
            y: body.hasBar ? 0 : (parent.height - height) / 2
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            icon: "close"
            tooltip: "Close"
            onClicked: root.closed()
        }
    }
}
