pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// Switches a recording between its text and its tracks. A click glides to the other side and asks for it with
/// `flipped`; the caller answers with `settle`, which puts the knob where `audio` says, or with `refuse`, which
/// lets it glide back.
Rectangle {
    id: root

    /// The tracks are shown.
    required property bool audio
    property string transcriptTooltip: "Transcript view"
    property string audioTooltip: "Audio view"

    signal flipped

    function refuse() {
        if (!values.flipping)
            return;
        glide.stop();
        values.flipping = false;
        back.restart();
    }
    function settle() {
        glide.stop();
        back.stop();
        values.flipping = false;
        values.knob = root.audio ? 1 : 0;
    }
    function flip() {
        if (values.flipping)
            return;
        values.flipping = true;
        back.stop();
        glide.restart();
    }

    objectName: "multitrack_view_toggle"
    implicitWidth: 78
    implicitHeight: 32
    radius: 16
    color: Theme.segmentedTrackBg
    opacity: root.enabled ? 1 : 0.5
    onAudioChanged: if (!values.flipping)
        root.settle()
    Component.onCompleted: root.settle()

    QtObject {
        id: values

        /// 0 on the text's side, 1 on that of the tracks.
        property real knob: 0
        property bool flipping: false
        // The edge in front moves first.
        readonly property real trailing: values.ease((values.knob - 0.2) / 0.8)
        readonly property real leading: values.ease(values.knob / 0.8)

        function ease(share: real): real {
            const at = Math.max(0, Math.min(1, share));
            return at < 0.5 ? 4 * at ** 3 : 1 - (2 - 2 * at) ** 3 / 2;
        }
    }
    NumberAnimation {
        id: glide

        target: values
        property: "knob"
        to: root.audio ? 0 : 1
        duration: Motion.reduced ? 0 : 320
        onFinished: if (values.flipping)
            root.flipped()
    }
    NumberAnimation {
        id: back

        target: values
        property: "knob"
        to: root.audio ? 1 : 0
        duration: glide.duration
    }
    Rectangle {
        objectName: "multitrack_view_toggle_highlight"
        x: 2 + 38 * values.trailing
        y: 2
        width: 36 + 38 * (values.leading - values.trailing)
        height: 28
        radius: 14
        color: Theme.segmentedSelectedBg
    }
    component Side: PressArea {
        id: side

        required property string icon
        /// How far the knob is on this side.
        required property real share

        y: 2
        width: 36
        height: 28
        tooltipMaxWidth: 240
        Accessible.role: Accessible.RadioButton
        Accessible.name: side.tooltip
        Accessible.checkable: true
        Accessible.checked: side.share > 0.5
        Accessible.onPressAction: if (side.share <= 0.5)
            root.flip()
        onClicked: root.flip()

        Rectangle {
            anchors.fill: parent
            radius: 14
            color: Theme.bg4
            opacity: root.enabled && side.hovered && side.share < 0.5 ? 1 : 0

            Behavior on opacity {
                NumberAnimation {
                    duration: Motion.reduced ? 0 : 200
                }
            }
        }
        OrvoIcon {
            anchors.centerIn: parent
            name: side.icon
            size: OrvoIconSize.Small
            color: side.share > 0.5 ? Theme.iconPrimary : Theme.iconSecondary
        }
    }
    Side {
        objectName: "multitrack_view_toggle_podcast"
        x: 2
        icon: "transcript_lines"
        tooltip: root.transcriptTooltip
        share: 1 - values.knob
    }
    Side {
        objectName: "multitrack_view_toggle_multitrack"
        x: 40
        icon: "equalizer_bars"
        tooltip: root.audioTooltip
        share: values.knob
    }
}
