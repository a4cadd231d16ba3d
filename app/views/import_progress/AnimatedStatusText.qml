import QtQuick
import Orvo.Kit

/// A text that fades over to new words, and whose height follows them.
Item {
    id: root

    required property string text
    property textStyle look: TextStyles.bodyRegularM

    implicitHeight: now.implicitHeight
    clip: heightChange.running
    onTextChanged: if (values.isShown) {
        before.text = now.text;
        change.restart();
        now.text = root.text;
    }
    Component.onCompleted: {
        now.text = root.text;
        values.isShown = true;
    }

    QtObject {
        id: values

        readonly property int changeTime: Motion.reduced ? 0 : 360
        property bool isShown: false
    }
    Behavior on implicitHeight {
        // Only new words move it, not a new width.
        enabled: change.running

        NumberAnimation {
            id: heightChange

            duration: values.changeTime
            easing.type: Easing.OutCubic
        }
    }
    ParallelAnimation {
        id: change

        NumberAnimation {
            target: now
            property: "opacity"
            from: 0
            to: 1
            duration: values.changeTime
            easing.type: Easing.OutCubic
        }
        NumberAnimation {
            target: before
            property: "opacity"
            from: 1
            to: 0
            duration: values.changeTime
            // The way in, backwards: the old words are gone before the new ones can be read.
            easing.type: Easing.OutCubic
        }
    }
    OrvoText {
        id: before

        width: parent.width
        opacity: 0
        visible: opacity > 0
        wrapMode: Text.Wrap
        look: root.look
    }
    OrvoText {
        id: now

        width: parent.width
        wrapMode: Text.Wrap
        look: root.look
    }
}
