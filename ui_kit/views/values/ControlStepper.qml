import QtQuick
import Orvo.Kit

/// A value between a minus and a plus button.
Rectangle {
    id: root

    required property string valueText
    property int variant: ControlStepperVariant.Filled
    property bool canDecrease: true
    property bool canIncrease: true
    property real minValueWidth: 32
    property color background: values.popover ? Theme.bg2 : values.filled ? (Theme.dark ? Theme.bg3 : Theme.bg4) : Theme.bg1
    property color hoverColor: values.filled ? Theme.bg6 : Theme.bg4
    property string decreaseTooltip
    property string increaseTooltip
    property string label

    signal decrease
    signal increase

    implicitWidth: row.implicitWidth + 2 * values.padding
    implicitHeight: 24 + 2 * values.padding
    radius: height / 2
    color: root.background
    Accessible.role: Accessible.Grouping
    Accessible.name: root.label

    QtObject {
        id: values

        readonly property bool popover: root.variant === ControlStepperVariant.Popover
        readonly property bool filled: root.variant === ControlStepperVariant.Filled
        readonly property int padding: values.popover ? 4 : 2
    }

    component StepButton: PressArea {
        id: button

        required property string icon
        required property string fallbackName
        required property color hoverColor

        width: 24
        height: 24
        tooltipPosition: OrvoTooltipPosition.Top
        Accessible.role: Accessible.Button
        Accessible.name: button.tooltip !== "" ? button.tooltip : button.fallbackName
        Accessible.onPressAction: button.click()

        Rectangle {
            anchors.fill: parent
            radius: 12
            color: button.hoverColor
            opacity: button.hovered ? 1 : 0

            Behavior on opacity {
                NumberAnimation {
                    duration: Motion.reduced ? 0 : 100
                }
            }
        }
        OrvoIcon {
            anchors.centerIn: parent
            name: button.icon
            size: OrvoIconSize.Small
            color: button.usable ? Theme.iconPrimary : Theme.iconDisabled
        }
    }

    Row {
        id: row

        anchors.centerIn: parent
        spacing: values.popover ? 2 : 8

        StepButton {
            objectName: "decrease"
            usable: root.canDecrease
            icon: "minus"
            fallbackName: "Decrease"
            hoverColor: root.hoverColor
            tooltip: root.decreaseTooltip
            onClicked: root.decrease()
        }
        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            leftPadding: values.popover ? 4 : 0
            rightPadding: leftPadding
            width: Math.max(root.minValueWidth + 2 * leftPadding, implicitWidth)
            horizontalAlignment: Text.AlignHCenter
            look: TextStyles.bodyMediumS
            text: root.valueText
        }
        StepButton {
            objectName: "increase"
            usable: root.canIncrease
            icon: "plus"
            fallbackName: "Increase"
            hoverColor: root.hoverColor
            tooltip: root.increaseTooltip
            onClicked: root.increase()
        }
    }
}
