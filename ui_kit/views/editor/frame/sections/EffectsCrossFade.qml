import QtQuick
import Orvo.Kit

/// Shows one of two views. When the other one is wanted, they fade into each other and the height follows.
Item {
    id: root

    required property bool showsSecond
    required property Component first
    required property Component second

    implicitHeight: before.implicitHeight + (after.implicitHeight - before.implicitHeight) * values.share
    clip: values.share > 0 && values.share < 1

    QtObject {
        id: values

        /// How much of the second view is there.
        property real share: root.showsSecond ? 1 : 0

        Behavior on share {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 220
                easing.type: Easing.OutCubic
            }
        }
    }
    Lazy {
        id: before

        width: root.width
        height: implicitHeight
        active: values.share < 1
        enabled: !root.showsSecond
        opacity: 1 - values.share
        view: root.first
    }
    Lazy {
        id: after

        width: root.width
        height: implicitHeight
        active: values.share > 0
        enabled: root.showsSecond
        opacity: values.share
        view: root.second
    }
}
