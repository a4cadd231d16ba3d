import QtQuick
import Orvo.Kit

/// An icon that fades over into the next one.
Item {
    id: root

    required property string name
    required property color color

    QtObject {
        id: values

        readonly property real smallest: 0.7
        property string leaving
        property string shown
        property real entered: 1
        property real left: 1

        function show() {
            values.leaving = values.shown;
            values.shown = root.name;
            if (values.leaving !== "" && !Motion.reduced)
                change.restart();
        }
    }

    Component.onCompleted: values.show()
    onNameChanged: if (values.shown !== "")
        values.show()

    ParallelAnimation {
        id: change

        NumberAnimation {
            target: values
            property: "entered"
            from: 0
            to: 1
            duration: 200
            easing.type: Easing.OutCubic
        }
        NumberAnimation {
            target: values
            property: "left"
            from: 0
            to: 1
            duration: 200
            easing.type: Easing.InCubic
        }
    }
    OrvoIcon {
        anchors.fill: parent
        smooth: true
        visible: change.running
        name: values.leaving
        color: root.color
        opacity: 1 - values.left
        scale: 1 - (1 - values.smallest) * values.left
    }
    OrvoIcon {
        anchors.fill: parent
        smooth: change.running
        name: values.shown
        color: root.color
        opacity: values.entered
        scale: values.smallest + (1 - values.smallest) * values.entered
    }
}
