import QtQuick
import Orvo.Kit

/// The assistant can't be reached.
Item {
    id: root

    required property string message

    signal retried

    Column {
        anchors.centerIn: parent
        width: parent.width - 32
        spacing: 8

        OrvoIcon {
            anchors.horizontalCenter: parent.horizontalCenter
            width: 48
            height: 48
            name: "error"
            color: Theme.error
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.bodySemiBoldM
            color: Theme.error
            text: "Connection failed"
        }
        OrvoText {
            width: parent.width
            horizontalAlignment: Text.AlignHCenter
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.message !== "" ? root.message : "Unknown error"
        }
        OrvoButton {
            objectName: "retry"
            anchors.horizontalCenter: parent.horizontalCenter
            label: "Retry"
            onClicked: root.retried()
        }
    }
}
