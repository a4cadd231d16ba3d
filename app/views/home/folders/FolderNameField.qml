import QtQuick
import Orvo.HomeViews
import Orvo.Kit

/// Takes a folder's name in the place of its row. Leaving it keeps the name, Escape drops it.
Rectangle {
    id: root

    property string initialName
    property string hint

    signal named(name: string)
    signal dropped

    implicitHeight: 36
    radius: 8
    color: Theme.sidebarRailRowActive
    border.color: Theme.borderDefault
    Component.onCompleted: {
        field.text = root.initialName;
        field.forceActiveFocus();
        field.selectAll();
    }

    QtObject {
        id: values

        property bool isOver: false

        function end(keep: bool) {
            if (values.isOver)
                return;
            values.isOver = true;
            if (keep && field.text.trim() !== "")
                root.named(field.text.trim());
            else
                root.dropped();
        }
    }
    FocusRegion {
        anchors.fill: parent

        IconBox {
            id: icon

            x: 6
            anchors.verticalCenter: parent.verticalCenter
            icon: "folder"
        }
        LineInput {
            id: field

            objectName: "folderName"
            anchors.left: icon.right
            anchors.leftMargin: 8
            anchors.right: parent.right
            anchors.rightMargin: 8
            anchors.verticalCenter: parent.verticalCenter
            Accessible.name: "Folder name"
            onAccepted: values.end(true)
            Keys.onEscapePressed: values.end(false)
            // Another window that becomes active is no reason to keep the name.
            onActiveFocusChanged: if (!activeFocus && (!focus || Window.active))
                values.end(true)
        }
        OrvoText {
            anchors.fill: field
            visible: field.text === "" && field.preeditText === ""
            color: Theme.textSecondary
            elide: Text.ElideRight
            text: root.hint
        }
    }
}
