import QtQuick
import Orvo.Kit

/// A figure of progress that glides to its newest value and never runs backwards while its key stays.
QtObject {
    id: root

    /// From 0 to 1. Not a number where there is none.
    required property real value
    /// With another key, `shown` is the value at once.
    property string resetKey
    /// Not a number until there was a value.
    readonly property real shown: glide.position

    readonly property NumberAnimation animation: NumberAnimation {
        id: glide

        property real position: NaN
        property string key

        function follow() {
            const next = Math.max(0, Math.min(1, root.value));
            if (glide.key !== root.resetKey || isNaN(glide.position)) {
                glide.stop();
                glide.key = root.resetKey;
                glide.position = glide.to = next;
            } else if (next > glide.to) {
                glide.to = next;
                glide.restart();
            }
        }

        target: glide
        property: "position"
        duration: Motion.reduced ? 0 : 600
        easing.type: Easing.OutCubic
    }
    // With the next frame, so that a value and its key count together.
    readonly property Timer nextFrame: Timer {
        interval: 0
        onTriggered: glide.follow()
    }

    onValueChanged: root.nextFrame.start()
    onResetKeyChanged: root.nextFrame.start()
    Component.onCompleted: glide.follow()
}
