import QtQuick
import Orvo.AppState
import Orvo.Kit

/// What a preparation is busy with, and what failed last.
Column {
    id: root

    required property MultitrackCubit multitrack
    property bool showsWork: true

    spacing: 8

    Row {
        visible: root.showsWork && root.multitrack.message !== "" && (root.multitrack.busy || root.multitrack.waiting)
        spacing: 8

        OrvoText {
            objectName: "preparationMessage"
            anchors.verticalCenter: parent.verticalCenter
            text: root.multitrack.message
        }
        OrvoButton {
            objectName: "cancelRender"
            anchors.verticalCenter: parent.verticalCenter
            visible: root.multitrack.task === MultitrackTask.Rendering
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            label: "Cancel"
            onClicked: root.multitrack.cancelRender()
        }
    }
    OrvoText {
        objectName: "preparationError"
        width: root.width
        visible: root.multitrack.error !== ""
        wrapMode: Text.Wrap
        color: Theme.error
        text: root.multitrack.error
    }
}
