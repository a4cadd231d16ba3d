import QtQuick

/// Shows controls that can't be used while it is locked. A click on them says why.
Item {
    id: root

    default property alias content: body.data
    property bool locked: true

    signal tapped

    implicitWidth: body.childrenRect.width
    implicitHeight: body.childrenRect.height

    Item {
        id: body

        anchors.fill: parent
        enabled: !root.locked
        opacity: root.locked ? 0.45 : 1
    }
    MouseArea {
        objectName: "lockedGate"
        anchors.fill: parent
        visible: root.locked
        onClicked: root.tapped()
    }
}
