import QtQuick
import Orvo.EditorPlayer
import Orvo.Kit

/// How loud the application plays, as a lying slider. Its length is its width.
OrvoVolumeSlider {
    id: root

    /// In percent, as the application knows it. What it says during a drag isn't shown.
    required property real level

    /// While it changes.
    signal previewed(percent: real)
    /// Keep it.
    signal committed(percent: real)

    label: "Output level"
    valueText: output.text
    maximumValue: 100
    value: output.percent / 100
    onChangeStart: output.held = true
    onChanged: value => output.set(value * 100)
    onChangeEnd: {
        output.held = false;
        output.commit();
    }

    OutputLevel {
        id: output

        source: root.level
        onChanged: percent => root.previewed(percent)
        onCommitted: percent => root.committed(percent)
    }
}
