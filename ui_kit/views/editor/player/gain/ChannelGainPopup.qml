import QtQuick
import Orvo.EditorPlayer
import Orvo.Kit

/// Sets how loud one channel of the mix is, such as the background music.
Item {
    id: root

    required property string label
    /// The name of an icon.
    required property string icon
    /// The gain in decibels that the channel has now.
    property alias gainDb: slider.gainDb

    /// While it changes.
    signal previewed(gainDb: real)
    /// Keep it.
    signal committed(gainDb: real)

    /// Shows what holds, whatever the hand has set.
    function show(gainDb: real) {
        slider.show(gainDb);
    }

    implicitWidth: 312
    implicitHeight: slider.implicitHeight + 24

    GainSlider {
        id: slider

        objectName: "channelGain"
        x: 16
        y: 12
        width: parent.width - 32
        label: root.label + " level"
        header: Row {
            height: 24
            spacing: 12

            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                width: 28
                height: 28
                radius: 14
                color: Theme.bg3

                OrvoIcon {
                    anchors.centerIn: parent
                    name: root.icon
                    size: OrvoIconSize.Small
                    color: Theme.textPrimary
                }
            }
            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumM
                text: root.label
            }
        }
        onChanged: value => root.previewed(value)
        onChangeEnd: value => root.committed(value)
    }
}
