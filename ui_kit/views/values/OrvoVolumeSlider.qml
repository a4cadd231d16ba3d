import QtQuick
import Orvo.Kit

/// A slim slider from 0 to 1, lying or standing: drag it, click on it, turn the wheel or use the arrow keys.
/// Give it a width (or, standing, a height); without one it is 120 pixels long.
VolumeSliderArea {
    id: root

    property string label
    /// The value as a screen reader speaks it.
    property string valueText
    // The scale that people know. Screen readers ask for it by these names.
    property real minimumValue: 0
    property real maximumValue: 1
    readonly property real stepSize: root.step * (root.maximumValue - root.minimumValue)
    readonly property real currentValue: root.minimumValue + root.position * (root.maximumValue - root.minimumValue)

    implicitWidth: values.lying ? 120 : 28
    implicitHeight: values.lying ? 28 : 120
    opacity: root.enabled ? 1 : 0.5
    Accessible.role: Accessible.Slider
    Accessible.name: root.label
    Accessible.description: root.valueText
    Component.onDestruction: root.commit()

    QtObject {
        id: values

        readonly property bool lying: root.axis === Qt.Horizontal
        readonly property real length: values.lying ? root.width : root.height
        readonly property real thumb: root.position * (values.length - 12)
        readonly property real fill: root.position > 0 ? 6 + values.thumb : 0
    }

    Rectangle {
        objectName: "rail"
        x: values.lying ? 0 : 12
        y: values.lying ? 12 : 0
        width: values.lying ? values.length : 4
        height: values.lying ? 4 : values.length
        radius: 4
        color: Theme.bg4
    }
    Rectangle {
        objectName: "fill"
        x: values.lying ? 0 : 12
        y: values.lying ? 12 : values.length - values.fill
        width: values.lying ? values.fill : 4
        height: values.lying ? 4 : values.fill
        radius: 4
        color: Theme.dark ? "#EBEBEB" : "#767676"
    }
    Item {
        objectName: "thumb"
        x: values.lying ? values.thumb : 8
        y: values.lying ? 8 : values.length - 12 - values.thumb
        width: 12
        height: 12

        BoxShadow {
            anchors.fill: parent
            radius: 6
            blur: 20
            color: "#590A0D12"
        }
        Rectangle {
            anchors.fill: parent
            radius: 6
            color: Theme.dark ? "#FCFCFC" : "#303030"
        }
    }
    FocusFrame {
        anchors.margins: 0
        radius: 8
    }
}
