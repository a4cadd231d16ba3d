import QtQuick
import Orvo.Kit

/// A dialog about the program itself: a title, a text and, as its children, buttons at the right. A click beside it
/// doesn't close it.
FocusScope {
    id: root

    default property alias buttons: row.data
    required property string title
    required property string text
    property string note
    /// Whether Escape closes it.
    property bool escapable: true
    property bool closable: false
    /// How dark the window behind it is.
    property real barrier: root.escapable ? 0.4 : 0.6

    implicitWidth: 420
    implicitHeight: surface.implicitHeight
    Accessible.role: Accessible.Dialog
    Accessible.name: root.title
    Accessible.description: root.text
    Keys.onEscapePressed: event => {
        event.accepted = root.escapable;
        if (root.escapable)
            UIHelpers.close(root);
    }

    ModalSurface {
        id: surface

        anchors.fill: parent

        Column {
            Item {
                width: parent.width
                implicitHeight: Math.max(title.implicitHeight, close.visible ? close.height : 0)

                OrvoText {
                    id: title

                    anchors.verticalCenter: parent.verticalCenter
                    width: parent.width - (close.visible ? close.width + 12 : 0)
                    elide: Text.ElideRight
                    look: TextStyles.headerL
                    text: root.title
                }
                OrvoIconButton {
                    id: close

                    objectName: "dialogClose"
                    anchors.right: parent.right
                    anchors.verticalCenter: parent.verticalCenter
                    visible: root.closable
                    icon: "close"
                    tooltip: "Close"
                    onClicked: UIHelpers.close(root)
                }
            }
            OrvoText {
                width: parent.width
                topPadding: look.glyphShift + 16
                wrapMode: Text.Wrap
                text: root.text
            }
            OrvoText {
                visible: root.note !== ""
                width: parent.width
                topPadding: look.glyphShift + 12
                wrapMode: Text.Wrap
                color: Theme.textSecondary
                text: root.note
            }
            Item {
                width: parent.width
                implicitHeight: row.implicitHeight + 24

                Row {
                    id: row

                    anchors.right: parent.right
                    y: 24
                    spacing: 12
                }
            }
        }
    }
}
