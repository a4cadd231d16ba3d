import QtQuick
import Orvo.Kit

/// Stands in a panel that has no speakers, or none yet.
Item {
    id: root

    property bool isLoading: false

    implicitHeight: (root.isLoading ? spinner.height : text.height) + 48

    ProgressSpinner {
        id: spinner

        objectName: "panelSpinner"
        anchors.centerIn: parent
        visible: root.isLoading
        width: 20
        height: 20
        stroke: 2
    }
    OrvoText {
        id: text

        anchors.centerIn: parent
        visible: !root.isLoading
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: "No speakers detected"
    }
}
