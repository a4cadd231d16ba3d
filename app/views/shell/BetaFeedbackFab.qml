import QtQuick
import Orvo.Kit
import Orvo.ShellViews

/// The small button over every page that leads to the feedback page.
PressArea {
    id: root

    implicitWidth: 32
    implicitHeight: 32
    Accessible.role: Accessible.Button
    Accessible.name: hint.text
    Accessible.onPressAction: root.clicked()
    onClicked: ExternalLinks.openFeedback()

    Rectangle {
        anchors.fill: parent
        radius: 16
        color: root.hovered ? Theme.accentShade : Theme.brandPrimary

        Behavior on color {
            ColorAnimation {
                duration: Motion.reduced ? 0 : 120
            }
        }
    }
    OrvoIcon {
        anchors.centerIn: parent
        size: OrvoIconSize.Small
        name: "thumbs_up"
        color: Theme.onAccent
    }
    // Not the window's own tooltip: this one shows without a wait.
    TooltipBox {
        id: hint

        objectName: "feedbackHint"
        anchors.right: parent.right
        anchors.bottom: parent.top
        anchors.bottomMargin: 8
        visible: root.hovered && !root.pressed
        text: "Share feedback"
    }
}
