import QtQuick
import Orvo.Kit

/// Offers to separate the music from the speech where both play together.
PopoverBackground {
    id: root

    property string title
    property string description
    property string actionText

    signal separate

    objectName: "musicDetected"
    padding: 17 // With the border.

    Item {
        implicitWidth: 251
        implicitHeight: column.implicitHeight

        Column {
            id: column

            width: parent.width

            OrvoText {
                width: parent.width
                wrapMode: Text.Wrap
                look: TextStyles.bodyMediumM
                text: root.title
            }
            OrvoText {
                width: parent.width
                topPadding: 8 + look.glyphShift
                bottomPadding: 16 - look.glyphShift
                wrapMode: Text.Wrap
                look: TextStyles.bodyRegularS
                color: Theme.textSecondary
                text: root.description
            }
            OrvoButton {
                objectName: "separateMusic"
                width: parent.width
                size: ButtonSize.Medium
                variant: ButtonVariant.Secondary
                icon: "sparkle_plain"
                label: root.actionText
                onClicked: root.separate()
            }
        }
    }
}
