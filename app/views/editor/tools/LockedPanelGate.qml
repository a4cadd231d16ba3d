import QtQuick

/// Shows controls that can't be used now. A click on them says why.
Item {
    id: root

    default property alias content: body.data

    signal tapped

    implicitWidth: body.childrenRect.width
    implicitHeight: body.childrenRect.height

    Item {
        id: body

        anchors.fill: parent
        enabled: false
        opacity: 0.45
    }
    MouseArea {
        anchors.fill: parent
        onClicked: root.tapped()
    }
}
