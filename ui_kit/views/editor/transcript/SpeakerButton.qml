import QtQuick
import Orvo.Kit

/// Who speaks: a click chooses somebody else. A speaker that somebody is linked to can be unlinked.
PressArea {
    id: root

    required property string name
    required property color color
    property bool isLinked: false
    /// A longer name is cut.
    property real maximumWidth: Infinity

    signal removed

    implicitWidth: row.width + 10
    implicitHeight: label.height + 6
    Accessible.role: Accessible.Button
    Accessible.name: root.name
    Accessible.onPressAction: root.click()

    QtObject {
        id: values

        readonly property bool active: root.hovered || unlink.hovered
        readonly property real spacing: 4
    }
    Rectangle {
        anchors.fill: parent
        visible: values.active
        radius: Theme.chipRadius
        color: root.isLinked ? Theme.bg2 : Theme.bg1
        border.color: Theme.borderDefault
    }
    Item {
        id: row

        x: 5
        y: 3
        width: label.width + (unlink.visible ? values.spacing + unlink.width : 0)
        height: label.height

        OrvoText {
            id: label

            // With room for the button that comes under the pointer.
            width: Math.min(implicitWidth, root.maximumWidth - 10 - (root.isLinked ? unlink.width + values.spacing : 0))
            elide: Text.ElideRight
            look: TextStyles.bodySemiBoldM
            color: SpeakerPalette.nameOn(Theme.bg2, root.color)
            text: root.name
        }
        OrvoIconButton {
            id: unlink

            objectName: "unlinkSpeaker"
            // A positioner would place it only after the click that comes with the pointer.
            x: label.width + values.spacing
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
