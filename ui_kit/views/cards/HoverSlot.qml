import QtQuick
import Orvo.Kit

/// Room at a row's end for something that shows under the pointer. It is made when it first shows.
Item {
    id: root

    default property alias content: lazy.view
    property bool shown: false
    property int gap: 12

    QtObject {
        id: values

        property bool complete: false
    }

    width: root.shown && values.complete ? lazy.width + root.gap : 0
    height: lazy.height
    clip: width < lazy.width + root.gap
    onShownChanged: lazy.active = true
    // Made under the pointer, it opens all the same.
    Component.onCompleted: values.complete = true

    Behavior on width {
        NumberAnimation {
            duration: Motion.reduced ? 0 : 150
            easing.type: Easing.InOutQuad
        }
    }
    Lazy {
        id: lazy

        active: false
        visible: root.width > 0
        x: root.gap
    }
}
