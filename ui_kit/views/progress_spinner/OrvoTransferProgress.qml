import QtQuick
import Orvo.Kit

/// How far a download or an upload got.
Item {
    id: root

    required property string label
    /// From 0 to 1; not a number while nobody knows.
    property real value: NaN
    property string detail
    /// Whether the texts stand above the bar.
    property bool labelFirst: true

    implicitWidth: 240
    implicitHeight: rail.height + 8 + line.height

    Item {
        id: line

        y: root.labelFirst ? 0 : rail.height + 8
        width: parent.width
        height: text.implicitHeight

        OrvoText {
            id: text

            width: parent.width - detail.width
            elide: Text.ElideRight
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.label
        }
        OrvoText {
            id: detail

            anchors.right: parent.right
            look: TextStyles.bodyRegularXS
            color: Theme.textSecondary
            text: root.detail
        }
    }
    ProgressRail {
        id: rail

        y: root.labelFirst ? line.height + 8 : 0
        width: parent.width
        value: root.value
        Accessible.name: root.label
    }
}
