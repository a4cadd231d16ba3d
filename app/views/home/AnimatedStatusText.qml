import QtQuick
import Orvo.Kit

/// A text that fades over to new words, and whose height follows them.
Item {
    id: root

    required property string text
    property textStyle look: TextStyles.bodyRegularM
    readonly property int changeTime: Motion.reduced ? 0 : 360

    implicitHeight: now.implicitHeight
    clip: heightChange.running
    onTextChanged: {
        before.text = now.text;
        now.text = root.text;
        if (before.text !== "")
            change.restart();
    }
    Component.onCompleted: now.text = root.text

    Behavior on implicitHeight {
        NumberAnimation {
            id: heightChange

            duration: root.changeTime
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
            duration: root.changeTime
            easing.type: Easing.OutCubic
        }
        NumberAnimation {
            target: before
            property: "opacity"
            from: 1
            to: 0
            duration: root.changeTime
            easing.type: Easing.InCubic
        }
    }
    OrvoText {
        id: before

        width: parent.width
        opacity: 0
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
