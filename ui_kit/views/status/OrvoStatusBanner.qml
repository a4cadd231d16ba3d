import QtQuick
import Orvo.Kit

/// Says that something needs attention: an icon, a title and a message, and on wish a button, a close button
/// and the progress of a transfer.
Rectangle {
    id: root

    property string icon
    property int iconSize: OrvoIconSize.Small
    property color iconColor: Theme.textSecondary
    required property string title
    required property string message
    /// An OrvoButton. It stands at the right, or below the text where there is little room.
    property Item action: null
    /// An OrvoIconButton.
    property Item closeButton: null
    /// An OrvoTransferProgress.
    property Item progress: null

    implicitWidth: 560
    implicitHeight: Math.max(36, texts.height, values.narrow ? 0 : wideSlot.height) + 48
    radius: 12
    color: Theme.bg1

    QtObject {
        id: values

        readonly property bool narrow: root.width < 400 && root.action !== null
        readonly property real textWidth: root.width - 100 - (root.action !== null && !values.narrow ? wideSlot.width + 16 : 0)
    }

    Rectangle {
        x: 24
        y: 24
        width: 36
        height: 36
        radius: 8
        color: Theme.bg3

        OrvoIcon {
            anchors.centerIn: parent
            name: root.icon
            size: root.iconSize
            color: root.iconColor
        }
    }
    Column {
        id: texts

        x: 76
        y: 24
        width: values.textWidth

        Item {
            width: parent.width
            height: Math.max(title.height, closeSlot.height)

            OrvoText {
                id: title

                anchors.verticalCenter: parent.verticalCenter
                width: parent.width - (root.closeButton ? closeSlot.width + 12 : 0)
                wrapMode: Text.Wrap
                look: TextStyles.bodyMediumM
                text: root.title
            }
            ViewSlot {
                id: closeSlot

                anchors.right: parent.right
                view: root.closeButton
            }
        }
        OrvoText {
            width: parent.width
            topPadding: look.glyphShift + (root.progress ? 8 : 4)
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.message
        }
        Item {
            visible: root.progress !== null
            width: parent.width
            height: progressSlot.height + 8

            ViewSlot {
                id: progressSlot

                y: 8
                view: root.progress
            }
        }
        Item {
            visible: values.narrow
            width: parent.width
            height: narrowSlot.height + 12

            ViewSlot {
                id: narrowSlot

                y: 12
                view: values.narrow ? root.action : null
            }
        }
    }
    ViewSlot {
        id: wideSlot

        anchors.right: parent.right
        anchors.rightMargin: 24
        anchors.verticalCenter: parent.verticalCenter
        view: values.narrow ? null : root.action
    }
    Binding {
        target: root.progress
        property: "width"
        value: texts.width
        when: root.progress !== null
    }
}
