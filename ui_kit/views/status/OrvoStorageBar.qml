pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// What fills this computer's storage: this program, others, and what is free.
Item {
    id: root

    required property real totalBytes
    required property real freeBytes
    required property real appBytes

    implicitWidth: 320
    implicitHeight: 8
    Accessible.role: Accessible.Graphic
    Accessible.name: "Device storage usage"

    QtObject {
        id: values

        readonly property storageSplit split: StorageSplits.of(root.totalBytes, root.freeBytes, root.appBytes)
        readonly property real used: values.split.app + values.split.other
    }

    // Each part lies on the one before it, so that only the bar's own ends are round.
    component Segment: Item {
        id: segment

        required property real from
        required property real to
        required property color color

        x: segment.from * parent.width
        width: (segment.to - segment.from) * parent.width
        height: 8
        clip: true

        Rectangle {
            x: -segment.x
            width: segment.parent.width
            height: 8
            radius: 4
            color: segment.color
        }
    }

    Segment {
        from: 0
        to: values.split.app
        color: Theme.brandPrimary
    }
    Segment {
        from: values.split.app
        to: values.used
        color: Theme.bg4
    }
    Segment {
        from: values.used
        to: 1
        color: Theme.bg2
    }
}
