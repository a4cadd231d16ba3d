import QtQuick
import Orvo.Kit

/// A notice's action as a text link.
PressArea {
    id: root

    property alias text: label.text
    property alias color: label.color

    objectName: "toastLink"
    width: label.implicitWidth
    height: label.implicitHeight
    Accessible.role: Accessible.Link
    Accessible.name: root.text
    Accessible.onPressAction: root.click()

    OrvoText {
        id: label
    }
}
