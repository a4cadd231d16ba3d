pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A large card that says why something can't be opened, with buttons for what to do about it.
Rectangle {
    id: root

    property string icon
    property color iconColor: Theme.brandPrimary
    required property string title
    required property string message
    /// PipelineStatusActions.
    default property list<PipelineStatusAction> actions

    implicitWidth: 640
    implicitHeight: Math.max(tile.height, texts.height) + 80
    radius: 16
    color: Theme.bg1

    Rectangle {
        id: tile

        x: 40
        anchors.verticalCenter: parent.verticalCenter
        width: 112
        height: 112
        radius: 16
        color: Theme.bg2
        border.color: Theme.borderDefault

        OrvoIcon {
            anchors.centerIn: parent
            name: root.icon
            size: OrvoIconSize.Large
            color: root.iconColor
        }
    }
    Column {
        id: texts

        x: 192
        anchors.verticalCenter: parent.verticalCenter
        width: parent.width - 232

        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.headerL
            text: root.title
        }
        OrvoText {
            width: parent.width
            topPadding: look.glyphShift + 8
            wrapMode: Text.Wrap
            color: Theme.textSecondary
            text: root.message
        }
        Item {
            visible: root.actions.length > 0
            width: 1
            height: 22
        }
        Row {
            visible: root.actions.length > 0
            spacing: 12

            Repeater {
                model: root.actions

                OrvoButton {
                    required property PipelineStatusAction modelData

                    variant: ButtonVariant.Outlined
                    label: modelData?.label ?? ""  // A card that goes away loses its actions first.
                    destructive: modelData?.isDestructive ?? false
                    onClicked: modelData.clicked()
                }
            }
        }
    }
}
