import QtQuick
import Orvo.EditorPanels
import Orvo.Kit

/// One macro: its knob, name, value and what it does.
Item {
    id: root

    required property velmorKnobData knob

    signal turned(value: real)

    implicitHeight: Math.max(dial.height, texts.height)

    ControlKnob {
        id: dial

        anchors.verticalCenter: parent.verticalCenter
        label: root.knob.title
        value: root.knob.value
        onChanged: value => root.turned(value)
    }
    Column {
        id: texts

        anchors.left: dial.right
        anchors.leftMargin: 24
        anchors.right: parent.right
        anchors.verticalCenter: parent.verticalCenter
        spacing: 4

        Row {
            spacing: 8

            OrvoText {
                anchors.verticalCenter: parent.verticalCenter
                width: Math.min(implicitWidth, texts.width - pill.width - 8)
                look: TextStyles.bodyMediumM
                elide: Text.ElideRight
                text: root.knob.title
            }
            Rectangle {
                id: pill

                width: percent.width + 16
                height: percent.height + 12
                radius: height / 2
                color: Theme.bg2

                OrvoText {
                    id: percent

                    objectName: "percent"
                    x: 8
                    y: 6
                    look: TextStyles.bodyRegularS
                    text: Math.round(Math.max(0, Math.min(1, root.knob.value)) * 100) + "%"
                }
            }
        }
        OrvoText {
            width: parent.width
            visible: text !== ""
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            wrapMode: Text.Wrap
            text: root.knob.description
        }
    }
}
