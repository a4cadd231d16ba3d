import QtQuick
import Orvo.Kit

/// Says a text that changes while one types, once it has come to rest.
Timer {
    id: root

    property string text

    interval: 500
    onTextChanged: root.restart()
    onTriggered: Speech.say(root.text)
}
