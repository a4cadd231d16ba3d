import QtQuick

/// Room for a view that a control was given, as large as that view. Without one it is not there.
Item {
    id: root

    property Item view

    visible: root.view !== null
    implicitWidth: root.view ? root.view.width : 0
    implicitHeight: root.view ? root.view.height : 0
    children: root.view ? [root.view] : []
}
