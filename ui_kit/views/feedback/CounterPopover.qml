import QtQuick
import Orvo.Kit

/// A value between minus and plus, with a button that resets it.
ContentBox {
    id: root

    required property string value
    /// What is counted, for people who can't see the button that it belongs to.
    property string label
    property bool canDecrease: true
    property bool canIncrease: true
    property bool canReset: true
    property string decreaseTooltip
    property string increaseTooltip

    signal decreased
    signal increased
    signal reset

    padding: 5 // With the border.

    data: [
        PointerShield {},
        RaisedBox {
            anchors.fill: parent
            radius: height / 2
            color: Theme.bg1
            borderColor: Theme.borderSubtle
        }
    ]

    Row {
        spacing: 8
        rightPadding: 8

        ControlStepper {
            variant: ControlStepperVariant.Popover
            label: root.label
            valueText: root.value
            canDecrease: root.canDecrease
            canIncrease: root.canIncrease
            decreaseTooltip: root.decreaseTooltip
            increaseTooltip: root.increaseTooltip
            onDecrease: root.decreased()
            onIncrease: root.increased()
        }
        OrvoButton {
            objectName: "counterReset"
            anchors.verticalCenter: parent.verticalCenter
            size: ButtonSize.Small
            variant: ButtonVariant.Ghost
            label: "Reset"
            usable: root.canReset
            onClicked: root.reset()
        }
    }
}
