import QtQuick
import Orvo.EditorPlayer
import Orvo.Kit

/// Sets how loud one speaker is.
PopoverBackground {
    id: root

    required property string speakerName
    required property color speakerColor
    property bool isUnassigned: false
    /// The gain in decibels that the speaker has now.
    property alias gainDb: slider.gainDb

    /// While it changes.
    signal previewed(gainDb: real)
    /// Keep it.
    signal committed(gainDb: real)

    /// Shows what holds, whatever the hand has set.
    function show(gainDb: real) {
        slider.show(gainDb);
    }

    padding: 16

    Item {
        implicitWidth: 330
        implicitHeight: slider.implicitHeight

        GainSlider {
            id: slider

            objectName: "speakerGain"
            width: parent.width
            label: root.speakerName + " level"
            header: SpeakerLine {
                width: slider.width
                name: root.speakerName
                speakerColor: root.speakerColor
                isUnlinked: root.isUnassigned
            }
            onChanged: value => root.previewed(value)
            onChangeEnd: value => root.committed(value)
        }
    }
}
