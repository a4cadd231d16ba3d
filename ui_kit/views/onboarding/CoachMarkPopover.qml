import QtQuick
import Orvo.Kit

/// One step of a guided tour. The host measures it, asks CoachMarks where it belongs and hands it the answer.
Item {
    id: root

    required property string title
    required property string body
    /// The name of an icon.
    required property string icon
    property string primaryLabel: "Next"
    property string skipLabel: "Skip tour"
    property int direction: CoachMarkDirection.Above
    property real caretCenter: 0
    property bool showCaret: false

    signal primary
    signal skipped

    implicitWidth: 300
    implicitHeight: Math.ceil(content.height) + 32
    Accessible.role: Accessible.Grouping
    Accessible.name: root.title

    PointerShield {}
    BoxShadow {
        anchors.fill: parent
        radius: 12
    }
    CoachMarkBubble {
        anchors.fill: parent
        direction: root.direction
        caretCenter: root.caretCenter
        showCaret: root.showCaret
        color: Theme.bg1
        borderColor: Theme.borderDefault
    }
    Column {
        id: content

        x: 16
        y: 16
        width: parent.width - 32

        Row {
            width: parent.width
            bottomPadding: 8
            spacing: 8

            Rectangle {
                width: 24
                height: 24
                radius: 4
                color: Theme.brandTint

                OrvoIcon {
                    anchors.centerIn: parent
                    size: OrvoIconSize.Small
                    name: root.icon
                    color: Theme.brandOnSelection
                }
            }
            OrvoText {
                width: parent.width - 32
                wrapMode: Text.Wrap
                look: TextStyles.headerS
                text: root.title
            }
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.body
        }
        Row {
            anchors.right: parent.right
            topPadding: 16
            spacing: 8

            OrvoButton {
                objectName: "coachMarkSkip"
                size: ButtonSize.Small
                variant: ButtonVariant.Ghost
                label: root.skipLabel
                onClicked: root.skipped()
            }
            OrvoButton {
                objectName: "coachMarkPrimary"
                size: ButtonSize.Small
                label: root.primaryLabel
                onClicked: root.primary()
            }
        }
    }
}
