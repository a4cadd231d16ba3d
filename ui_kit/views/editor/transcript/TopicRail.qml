pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorTranscript
import Orvo.Kit

/// A tick for each topic and each passage in it. One of them tells where the reader is; a click goes to another.
Item {
    id: root

    required property TopicsView topics

    QtObject {
        id: values

        readonly property real rowHeight: 12
        readonly property real length: root.topics.railCount * values.rowHeight
        /// The row that is read stands a third of the way down when not all have room.
        readonly property real offset: values.length > root.height && root.topics.railCurrent >= 0 ? Math.max(0, Math.min(values.length - root.height, values.rowHeight * root.topics.railCurrent - root.height / 3)) : 0
        property int hovered: -1
        readonly property topicRailRow row: root.topics.railRow(values.hovered)
    }

    implicitWidth: 24
    Accessible.role: Accessible.List
    Accessible.name: "Topics"

    Connections {
        function onChanged() {
            if (values.hovered >= root.topics.railCount)
                values.hovered = -1;
        }

        target: root.topics
    }
    ListView {
        id: rows

        readonly property bool isPassedByTab: true  // Topics have keys of their own.

        objectName: "topicRail"
        width: 24
        height: Math.min(root.height, values.length)
        clip: true
        interactive: false
        model: root.topics.railCount
        contentY: values.offset

        Behavior on contentY {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 200
                easing.type: Easing.OutQuad
            }
        }
        delegate: PressArea {
            id: tick

            required property int index
            // The count is told anew with every change of the topics, also when it stays the same.
            readonly property bool isTopic: tick.index < root.topics.railCount && root.topics.isTopic(tick.index)
            readonly property bool isCurrent: tick.index === root.topics.railCurrent || tick.index === root.topics.railTopic

            objectName: "topicRow" + tick.index
            width: 24
            height: values.rowHeight
            cursorShape: Qt.PointingHandCursor
            Accessible.role: Accessible.ListItem
            Accessible.name: root.topics.railRow(tick.index).text
            Accessible.onPressAction: tick.click()
            onHoveredChanged: {
                if (tick.hovered)
                    values.hovered = tick.index;
                else if (values.hovered === tick.index)
                    values.hovered = -1;
            }
            onClicked: {
                values.hovered = -1;
                root.topics.select(tick.index);
            }

            Rectangle {
                anchors.verticalCenter: parent.verticalCenter
                x: tick.isTopic ? 0 : 6
                width: tick.isTopic ? (tick.hovered || tick.index === root.topics.railTopic ? 20 : 16) : tick.hovered ? 12 : 8
                height: 2
                radius: 1
                color: tick.hovered ? Theme.textPrimary : tick.isCurrent ? Theme.textSecondary : Theme.bg6

                Behavior on width {
                    enabled: !Motion.reduced

                    NumberAnimation {
                        duration: 120
                    }
                }
                Behavior on color {
                    enabled: !Motion.reduced

                    ColorAnimation {
                        duration: 120
                    }
                }
            }
        }
    }
    RaisedBox {
        id: tooltip

        objectName: "topicRailTooltip"
        visible: values.hovered >= 0
        x: 28
        y: Math.round(values.rowHeight * (values.hovered + 0.5) - rows.contentY - height / 2)
        width: Math.min(292, 32 + Math.max(heading.implicitWidth, values.row.isTopic ? 0 : passage.implicitWidth))
        height: 24 + heading.height + (values.row.isTopic ? 0 : passage.height + 4)

        Row {
            id: heading

            x: 16
            y: 12
            spacing: 8

            OrvoText {
                id: time

                anchors.verticalCenter: parent.verticalCenter
                look: TextStyles.bodyMediumXS
                text: values.row.time
            }
            OrvoText {
                width: Math.min(implicitWidth, 260 - time.width - 8)
                elide: Text.ElideRight
                look: values.row.isTopic ? TextStyles.bodyRegularS : TextStyles.bodyMediumXS
                color: values.row.isTopic ? Theme.textPrimary : SpeakerPalette.nameOn(Theme.bg2, values.row.speakerColor)
                text: values.row.isTopic ? values.row.text : values.row.speaker
            }
        }
        OrvoText {
            id: passage

            x: 16
            y: heading.y + heading.height + 4
            width: Math.min(implicitWidth, 260)
            visible: !values.row.isTopic
            elide: Text.ElideRight
            look: TextStyles.bodyRegularS
            text: values.row.text
        }
    }
}
