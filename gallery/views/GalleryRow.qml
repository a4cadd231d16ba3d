import QtQuick
import Orvo.Kit

/// One line of a section: what it shows, and the controls side by side.
Row {
    id: root

    default property alias content: flow.data
    property string caption
    property int gap: 16

    width: parent ? parent.width : 0
    spacing: 16

    OrvoText {
        width: 140
        wrapMode: Text.Wrap
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.caption
    }
    Flow {
        id: flow

        width: parent.width - 156
        spacing: root.gap
    }
}
