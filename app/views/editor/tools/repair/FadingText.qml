import QtQuick
import Orvo.Kit

/// A line that fades over into the next one.
Item {
    id: root

    required property string text

    implicitWidth: now.implicitWidth
    implicitHeight: now.implicitHeight
    onTextChanged: {
        before.text = now.text;
        now.text = root.text;
        if (!Motion.reduced)
            fade.restart();
    }

    NumberAnimation {
        id: fade

        target: now
        property: "opacity"
        from: 0
        to: 1
        duration: 220
    }
    OrvoText {
        id: before

        anchors.right: parent.right
        look: now.look
        color: now.color
        opacity: 1 - now.opacity
    }
    OrvoText {
        id: now

        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        Component.onCompleted: now.text = root.text
    }
}
