import QtQuick
import Orvo.Kit

/// The first line of a dialog: its title, and the button that closes it without an answer.
Item {
    id: root

    required property string title
    property bool closable: true

    implicitHeight: Math.max(text.implicitHeight, 36)

    OrvoText {
        id: text

        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - (root.closable ? 48 : 0)
        look: TextStyles.headerL
        wrapMode: Text.Wrap
        text: root.title
    }
    OrvoButton {
        objectName: "dialogClose"
        anchors.right: parent.right
        visible: root.closable
        variant: ButtonVariant.Ghost
        icon: "close"
        Accessible.name: "Close"
        onClicked: UIHelpers.close(root)
    }
}
