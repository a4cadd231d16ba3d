import QtQuick
import Orvo.Kit
import Orvo.MultitrackViews

/// Where one track starts, to be typed or stepped.
Column {
    id: root

    required property string name
    /// In seconds.
    required property real offset

    signal offsetWanted(seconds: real)
    signal focused

    QtObject {
        id: values

        property string problem

        function submit() {
            values.problem = TrackValues.startProblem(field.text);
            if (values.problem === "" && !TrackValues.isSameStart(Number(field.text), root.offset))
                root.offsetWanted(Number(field.text));
        }
        function nudge(direction: int) {
            const seconds = TrackValues.nudged(root.offset, direction);
            if (!TrackValues.isSameStart(seconds, root.offset))
                root.offsetWanted(seconds);
        }
        function show() {
            values.problem = "";
            field.text = TrackValues.startText(root.offset);
        }
    }

    spacing: 4
    onOffsetChanged: values.show()
    Component.onCompleted: values.show()

    Item {
        width: parent.width
        height: 40

        OrvoText {
            anchors.verticalCenter: parent.verticalCenter
            width: earlier.x - 8
            elide: Text.ElideRight
            maximumLineCount: 1
            color: root.enabled ? Theme.textPrimary : Theme.textSecondary
            text: root.name
        }
        OrvoIconButton {
            id: earlier

            objectName: "start-earlier"
            anchors.right: field.left
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
            icon: "minus"
            enabled: root.enabled && root.offset > 0
            tooltip: "Start 10 ms earlier (Shift: 100 ms)"
            onClicked: values.nudge(-1)
        }
        OrvoTextField {
            id: field

            objectName: "start-field"
            anchors.right: later.left
            anchors.rightMargin: 4
            width: 80
            height: 40
            inputMethodHints: Qt.ImhFormattedNumbersOnly
            errorText: ""
            onEdited: text => values.problem = TrackValues.startProblem(text)
            onSubmitted: field.focus = false
            onHasFocusChanged: {
                if (field.hasFocus)
                    root.focused();
                else
                    values.submit();
            }
            Accessible.name: root.name + ": start time in seconds"

            HoverTip {
                anchors.fill: parent
                text: values.problem !== "" ? values.problem : "Start time in seconds"
            }
        }
        OrvoIconButton {
            id: later

            objectName: "start-later"
            anchors.right: parent.right
            anchors.verticalCenter: parent.verticalCenter
            icon: "plus"
            enabled: root.enabled
            tooltip: "Start 10 ms later (Shift: 100 ms)"
            onClicked: values.nudge(1)
        }
    }
    OrvoText {
        objectName: "start-problem"
        width: parent.width
        visible: values.problem !== ""
        look: TextStyles.bodyRegularS
        color: Theme.error
        text: values.problem
    }
}
