pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// The title of an effect. With a description it lights up under the pointer and explains itself.
Item {
    id: root

    required property string icon
    required property string title
    property string description
    /// The title takes all the room that is left.
    property bool expandTitle: false
    /// Stands behind the title.
    default property alias trailing: trailingPlace.data

    implicitWidth: values.taken + Math.ceil(label.implicitWidth)
    implicitHeight: Math.max(24, trailingPlace.height)

    QtObject {
        id: values

        readonly property bool lit: hover.hovered && root.description !== ""
        readonly property real taken: 32 + (trailingPlace.width > 0 ? 8 + trailingPlace.width : 0)
    }
    HoverTip {
        width: trailingPlace.x + trailingPlace.width
        height: root.height
        enabled: root.description !== ""
        above: true
        maxWidth: 293
        text: root.description

        HoverHandler {
            id: hover

            enabled: root.description !== ""
            cursorShape: Qt.WhatsThisCursor
        }
    }
    Rectangle {
        objectName: "effectsIconCircle"
        anchors.verticalCenter: parent.verticalCenter
        width: 24
        height: 24
        radius: 12
        color: values.lit ? Theme.bg3 : "transparent"
        border.color: Theme.borderDefault

        OrvoIcon {
            anchors.centerIn: parent
            name: root.icon
            size: OrvoIconSize.Small
            color: Theme.textPrimary
        }
    }
    OrvoText {
        id: label

        x: 32
        anchors.verticalCenter: parent.verticalCenter
        width: root.expandTitle ? root.width - values.taken : Math.min(Math.ceil(implicitWidth), root.width - values.taken)
        elide: Text.ElideRight
        look: TextStyles.bodyRegularS
        text: root.title
        Accessible.role: Accessible.Heading
        Accessible.name: root.title
        Accessible.description: root.description
    }
    Lazy {
        x: label.x
        y: label.y + label.height - 2
        width: Math.min(label.width, label.contentWidth)
        height: 1
        active: values.lit

        Row {
            objectName: "effectsCue"
            spacing: 2
            clip: true

            Repeater {
                model: Math.ceil(label.contentWidth / 3)

                Rectangle {
                    width: 1
                    height: 1
                    color: Theme.textSecondary
                }
            }
        }
    }
    Item {
        id: trailingPlace

        x: label.x + label.width + 8
        anchors.verticalCenter: parent.verticalCenter
        width: childrenRect.width
        height: childrenRect.height
    }
}
