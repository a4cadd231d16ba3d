pragma ComponentBehavior: Bound

import QtQuick
import Orvo.AssistantViews
import Orvo.Kit

/// The conversation. It stays at its end unless the user scrolls up.
Item {
    id: root

    required property ChatContent content

    signal suggestionTapped(string text)
    signal written(string letter)

    QtObject {
        id: values

        property bool scrolledUp: false
        readonly property real end: Math.max(0, list.contentHeight + list.topMargin + list.bottomMargin - list.height)
        readonly property real offset: list.contentY - list.originY + list.topMargin

        function follow(glides: bool) {
            list.topMargin = root.content.opening ? Math.max(8, (list.height - list.contentHeight) / 2) : 8;
            if (values.scrolledUp || values.end <= 0)
                return;
            glide.stop();
            if (!glides || Motion.reduced)
                return list.positionViewAtEnd();
            glide.to = list.originY - list.topMargin + values.end;
            glide.start();
        }
    }

    ListView {
        id: list

        objectName: "chat"
        anchors.fill: parent
        clip: true
        model: root.content.rows
        currentIndex: -1  // A current row would take the keys from a question.
        spacing: 16
        topMargin: 8
        bottomMargin: 16
        boundsBehavior: Flickable.StopAtBounds
        cacheBuffer: 100
        reuseItems: false
        onContentHeightChanged: settled.restart()
        onHeightChanged: values.follow(false)  // What is read stays beside the composer in a smaller window.
        delegate: ChatRowView {
            width: list.width
            assistant: root.content.assistant
            thinking: root.content.thinking
            onSuggestionTapped: text => root.suggestionTapped(text)
            onWritten: letter => root.written(letter)
        }
    }
    Connections {
        target: root.content

        function onSpoken() {
            values.scrolledUp = false;
            settled.restart();
        }
        function onGrown() {
            settled.restart();
        }
    }
    Timer {  // The list knows its new length only when it has laid out its rows.
        id: settled

        interval: 0
        onTriggered: values.follow(true)
    }
    NumberAnimation {
        id: glide

        target: list
        property: "contentY"
        duration: 300
        easing.type: Easing.OutQuad
        onFinished: if (!values.scrolledUp)
            list.positionViewAtEnd()
    }
    OrvoScrollbar {
        view: list
        onMoved: {
            glide.stop();
            values.scrolledUp = values.end - values.offset > 55;
        }
    }
    ScrollEdgeFade {
        view: list
        trailing: true
        height: 64
        surface: Theme.panelBg
    }
}
