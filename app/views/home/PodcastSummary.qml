import QtQuick
import Orvo.AppModels
import Orvo.AppState
import Orvo.HomeViews
import Orvo.Kit

/// A ready recording: its title, when it was made and how long it is.
DetailPaneLayout {
    id: root

    required property AccountHolders account
    required property recording recording

    title: root.recording.title
    onBack: root.account.detailPane.pop()

    RecordingMeta {
        id: meta

        x: 12
        account: root.account
        recording: root.recording
    }
    OrvoText {
        anchors.left: meta.right
        anchors.leftMargin: 12
        visible: root.recording.duration > 0
        look: TextStyles.bodyRegularXS
        color: Theme.textSecondary
        text: root.recording.length
    }
}
