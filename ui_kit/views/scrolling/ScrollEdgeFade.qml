import QtQuick
import Orvo.Kit

/// Lets a list fade into the surface at an edge behind which more of it lies. It stands beside the list.
Rectangle {
    id: root

    required property Flickable view
    /// The lower edge, not the upper one.
    property bool trailing: false
    property color surface: Theme.bg1

    QtObject {
        id: values

        readonly property real maximum: root.view.contentHeight - root.view.height
        readonly property real offset: root.view.contentY - root.view.originY
    }

    x: root.view.x
    y: root.view.y + (root.trailing ? root.view.height - height : 0)
    width: root.view.width
    height: 32
    visible: opacity > 0
    opacity: root.trailing ? ScrollFades.trailing(height, values.maximum, values.offset) : ScrollFades.leading(height, values.maximum, values.offset)
    gradient: Gradient {
        GradientStop {
            position: 0
            color: Qt.alpha(root.surface, root.trailing ? 0 : 1)
        }
        GradientStop {
            position: 1
            color: Qt.alpha(root.surface, root.trailing ? 1 : 0)
        }
    }
}
