import QtQuick
import Orvo.Kit

/// Zooms a timeline: a button for out, a slider from 0 to 100 percent, a button for in.
Item {
    id: root

    required property real percent
    property bool canZoomOut: true
    property bool canZoomIn: true
    property string zoomOutTooltip: "Zoom out"
    property string zoomInTooltip: "Zoom in"
    property color buttonIconColor: Theme.iconPrimary

    signal changed(real percent)
    signal zoomOut
    signal zoomIn

    implicitWidth: row.implicitWidth + 4
    implicitHeight: 28
    Accessible.role: Accessible.Grouping
    Accessible.name: "Timeline zoom"

    component CircleButton: PressArea {
        id: button

        required property string icon
        required property string name
        required property color iconColor

        width: 24
        height: 24
        tooltip: button.name
        tooltipPosition: OrvoTooltipPosition.Top
        Accessible.role: Accessible.Button
        Accessible.name: button.name
        Accessible.onPressAction: button.click()

        Rectangle {
            anchors.fill: parent
            radius: 12
            opacity: button.usable ? 1 : 0.5
            color: button.usable && (button.hovered || button.pressed) ? Theme.bg2 : Theme.bg1

            Behavior on color {
                ColorAnimation {
                    duration: Motion.reduced ? 0 : 100
                }
            }
        }
        OrvoIcon {
            anchors.centerIn: parent
            name: button.icon
            size: OrvoIconSize.Small
            color: button.usable ? button.iconColor : Theme.iconDisabled
        }
    }

    Row {
        id: row

        x: 2
        y: 2
        height: 24
        spacing: 8

        CircleButton {
            objectName: "zoomOut"
            anchors.verticalCenter: parent.verticalCenter
            usable: root.canZoomOut
            icon: "minus"
            name: root.zoomOutTooltip
            iconColor: root.buttonIconColor
            onClicked: root.zoomOut()
        }
        Item {
            id: area

            anchors.verticalCenter: parent.verticalCenter
            width: 96
            height: 24

            OrvoVolumeSlider {
                id: slider

                objectName: "zoomSlider"
                y: -2
                width: 96
                value: root.percent / 100
                label: "Timeline zoom"
                valueText: Math.round(root.percent) + "%"
                maximumValue: 100
                onChanged: value => root.changed(value * 100)
            }
            HoverHandler {
                id: hover
            }
        }
        CircleButton {
            objectName: "zoomIn"
            anchors.verticalCenter: parent.verticalCenter
            usable: root.canZoomIn
            icon: "plus"
            name: root.zoomInTooltip
            iconColor: root.buttonIconColor
            onClicked: root.zoomIn()
        }
    }
    // Stands in the window itself, so that nothing around the control covers it or cuts it off.
    ValueBubble {
        id: bubble

        readonly property real thumb: 6 + 84 * slider.position

        function place() {
            if (!bubble.visible)
                return;
            const above = area.mapToItem(bubble.parent, bubble.thumb, 0);
            bubble.x = Math.round(above.x - bubble.width / 2);
            bubble.y = Math.round(above.y - bubble.height);
        }

        objectName: "zoomBubble"
        parent: root.Window.contentItem
        z: 1
        visible: root.visible && root.enabled && (hover.hovered || slider.dragging)
        text: Math.round(root.percent) + "%"
        onVisibleChanged: bubble.place()
        onThumbChanged: bubble.place()
        onWidthChanged: bubble.place()
    }
}
