import QtQuick
import Orvo.EditorFrame
import Orvo.EditorModel
import Orvo.Kit

/// Says whether edits are saved, or wait for the network.
Item {
    id: root

    required property SyncSource source
    property editorStrings strings
    /// An upload that runs shows as saving.
    property bool uploadingCountsAsSaving: false

    implicitWidth: values.offline ? offline.implicitWidth : 28
    implicitHeight: 28
    Accessible.role: Accessible.StaticText
    Accessible.name: status.tooltip

    QtObject {
        id: values

        readonly property bool offline: status.visual === SyncVisual.Offline
        readonly property string icon: status.visual === SyncVisual.Pending ? "sync_pending" : status.visual === SyncVisual.Active ? "cloud_upload" : "cloud_check"
    }
    SyncIndicatorState {
        id: status

        source: root.source
        strings: root.strings
        uploadingCountsAsSaving: root.uploadingCountsAsSaving
    }
    OrvoIcon {
        anchors.centerIn: parent
        visible: !values.offline
        name: values.icon
        size: OrvoIconSize.Small
        color: Theme.iconSecondary
    }
    Row {
        id: offline

        anchors.verticalCenter: parent.verticalCenter
        visible: values.offline
        spacing: 4

        OrvoIcon {
            anchors.verticalCenter: parent.verticalCenter
            name: "cloud_off"
            size: OrvoIconSize.Small
            color: Theme.iconSecondary
        }
        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.strings.syncOffline
        }
    }
    HoverTip {
        anchors.fill: parent
        text: status.tooltip
        maxWidth: 200
    }
}
