pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorPlayer
import Orvo.Kit

/// How loud the application plays: a button that opens a slider and a switch for silence.
OrvoIconButton {
    id: root

    /// In percent, as the application knows it.
    required property real level
    property string title: "Output volume"
    property string muteLabel: "Mute"
    property string unmuteLabel: "Unmute"

    /// While it changes.
    signal previewed(percent: real)
    /// Keep it.
    signal committed(percent: real)
    /// The level is about to be looked at.
    signal opened

    icon: output.icon
    iconColor: Theme.iconPrimary
    active: panel.shown
    tooltip: panel.shown ? "" : root.title
    tooltipPosition: OrvoTooltipPosition.Top
    Accessible.name: root.title
    Accessible.description: output.text
    onHoveredChanged: if (root.hovered)
        root.opened()
    onUsableChanged: if (!root.usable)
        panel.dismiss()
    onClicked: {
        if (!panel.shown)
            root.opened();
        panel.toggle();
    }

    OutputLevel {
        id: output

        source: root.level
        onChanged: percent => root.previewed(percent)
        onCommitted: percent => root.committed(percent)
    }
    PickerPopover {
        id: panel

        offset: Qt.point(0, -8)
        minimumWidth: 0

        PickerPopoverContent {
            Column {
                padding: 8
                spacing: 4

                OrvoText {
                    objectName: "transport_volume_value"
                    anchors.horizontalCenter: parent.horizontalCenter
                    width: 40
                    look: TextStyles.bodyMediumS
                    horizontalAlignment: Text.AlignHCenter
                    text: output.text
                }
                OrvoVolumeSlider {
                    objectName: "transport_volume_slider"
                    anchors.horizontalCenter: parent.horizontalCenter
                    height: 96
                    axis: Qt.Vertical
                    label: root.title
                    valueText: output.text
                    maximumValue: 100
                    value: output.percent / 100
                    onChanged: value => output.set(value * 100)
                    onChangeEnd: output.commit()
                }
                OrvoIconButton {
                    objectName: "transport_volume_mute"
                    anchors.horizontalCenter: parent.horizontalCenter
                    icon: output.icon
                    iconColor: Theme.iconPrimary
                    tooltip: output.percent > 0 ? root.muteLabel : root.unmuteLabel
                    tooltipPosition: OrvoTooltipPosition.Top
                    onClicked: output.toggleMute()
                }
            }
        }
    }
}
