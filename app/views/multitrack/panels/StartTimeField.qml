import QtQuick
import Orvo.Kit
import Orvo.MultitrackViews

/// Where one track starts, to be typed or stepped.
Column {
    id: root

    required property string name
    /// In seconds.
    required property real offset

    /// What is wrong with the text. The start stays as it was.
    readonly property string problem: values.problem

    signal offsetWanted(seconds: real)
    signal focused

    QtObject {
        id: values

        property string problem

        function submit() {
            if (!root.enabled)
                return;
            values.problem = TrackValues.startProblem(field.text);
            const seconds = TrackValues.startOf(field.text);
            if (values.problem === "" && !TrackValues.isSameStart(seconds, root.offset))
                root.offsetWanted(seconds);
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
            anchors.right: box.left
            anchors.rightMargin: 4
            anchors.verticalCenter: parent.verticalCenter
            icon: "minus"
            usable: root.enabled && root.offset > 0
            tooltip: "Start 10 ms earlier (Shift: 100 ms)"
            onClicked: values.nudge(-1)
        }
        FocusRegion {
            id: box

            anchors.right: later.left
            anchors.rightMargin: 4
            width: 80
            height: 40

            Rectangle {
                anchors.fill: parent
                radius: 8
                color: "transparent"
                border.color: values.problem !== "" ? Theme.error : field.activeFocus ? Theme.brandPrimary : Theme.borderDefault
            }
            FieldArea {
                anchors.fill: parent
                input: field
            }
            LineInput {
                id: field

                objectName: "start-field"
                anchors.verticalCenter: parent.verticalCenter
                x: 8
                width: parent.width - 16
                horizontalAlignment: TextInput.AlignHCenter
                activeFocusOnTab: true
                inputMethodHints: Qt.ImhFormattedNumbersOnly
                onTextEdited: values.problem = TrackValues.startProblem(field.text)
                // What can't be used is typed anew at once.
                onAccepted: values.problem === "" ? field.focus = false : field.selectAll()
                onActiveFocusChanged: {
                    if (field.activeFocus)
                        root.focused();
                    else if (!field.focus || Window.active)
                        values.submit();
                }
                Accessible.role: Accessible.EditableText
                Accessible.name: root.name + ": start time in seconds"
                Accessible.description: values.problem
            }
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
            usable: root.enabled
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
