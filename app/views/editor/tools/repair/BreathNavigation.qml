import QtQuick
import Orvo.AppSoundTools
import Orvo.Kit

/// Goes from one breath to the next.
Item {
    id: root

    required property BreathTool breaths

    implicitHeight: 24

    Row {
        width: root.width
        height: 24
        spacing: 0

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            width: root.width - current.width - 8 - 24 - 4 - 24
            look: TextStyles.bodyRegularS
            text: "Breaths found"
        }
        PressArea {
            id: current

            objectName: "breaths.current"
            width: position.width + 8
            height: 24
            usable: root.breaths.enabled
            tooltip: "Show breath in transcript"
            Accessible.role: Accessible.Button
            Accessible.name: position.text
            Accessible.onPressAction: current.click()
            onClicked: root.breaths.showCurrent()

            OrvoText {
                id: position

                anchors.centerIn: parent
                look: TextStyles.bodyMediumS
                color: current.hovered ? Theme.textPrimary : Theme.textSecondary
                text: `${root.breaths.currentIndex + 1} / ${root.breaths.count}`
            }
        }
        Item {
            width: 8
            height: 1
        }
        OrvoIconButton {
            objectName: "breaths.previous"
            icon: "chevron_up"
            size: OrvoIconButtonSize.Inline
            tooltip: "Previous breath"
            usable: root.breaths.enabled && root.breaths.currentIndex > 0
            onClicked: root.breaths.step(-1)
        }
        Item {
            width: 4
            height: 1
        }
        OrvoIconButton {
            objectName: "breaths.next"
            icon: "chevron_down"
            size: OrvoIconButtonSize.Inline
            tooltip: "Next breath"
            usable: root.breaths.enabled && root.breaths.currentIndex + 1 < root.breaths.count
            onClicked: root.breaths.step(1)
        }
    }
}
