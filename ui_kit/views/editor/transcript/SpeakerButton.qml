import QtQuick
import Orvo.Kit

/// Who speaks: a click chooses somebody else. A speaker that somebody is linked to can be unlinked.
PressArea {
    id: root

    required property string name
    required property color color
    property bool isLinked: false

    signal removed

    implicitWidth: row.width + 10
    implicitHeight: label.height + 6
    Accessible.role: Accessible.Button
    Accessible.name: root.name
    Accessible.onPressAction: root.click()

    QtObject {
        id: values

        readonly property bool active: root.hovered || unlink.hovered
    }
    Rectangle {
        anchors.fill: parent
        visible: values.active
        radius: Theme.chipRadius
        color: root.isLinked ? Theme.bg2 : Theme.bg1
        border.color: Theme.borderDefault
    }
    Row {
        id: row

        x: 5
        y: 3
        spacing: 4

        OrvoText {
            id: label

            look: TextStyles.bodySemiBoldM
            color: root.color
            text: root.name
        }
        OrvoIconButton {
            id: unlink

            objectName: "unlinkSpeaker"
            anchors.verticalCenter: parent.verticalCenter
            visible: root.isLinked && values.active
            size: OrvoIconButtonSize.Compact
            icon: "close"
            hoverColor: Theme.bg2
            Accessible.name: "Unlink " + root.name
            onClicked: root.removed()
        }
    }
}
