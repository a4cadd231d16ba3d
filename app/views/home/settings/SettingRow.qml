import QtQuick
import Orvo.Kit

/// A setting: what it is and does, and at the end the control for it. Where there is little room, the control
/// stands below the text.
Item {
    id: root

    default property alias control: controlSlot.data
    property string title
    property string description
    property textStyle titleLook: TextStyles.bodyRegularM

    QtObject {
        id: values

        readonly property bool isNarrow: root.width - controlSlot.width - 24 < 200
    }

    width: parent ? parent.width : 0
    implicitHeight: values.isNarrow ? texts.height + 12 + controlSlot.height : Math.max(texts.height, controlSlot.height)

    Column {
        id: texts

        width: values.isNarrow ? root.width : root.width - controlSlot.width - 24
        y: values.isNarrow ? 0 : (root.height - height) / 2
        spacing: 4

        OrvoText {
            visible: root.title !== ""
            width: parent.width
            wrapMode: Text.Wrap
            look: root.titleLook
            text: root.title
        }
        OrvoText {
            width: parent.width
            wrapMode: Text.Wrap
            look: TextStyles.bodyRegularS
            color: Theme.textSecondary
            text: root.description
        }
    }
    Item {
        id: controlSlot

        width: childrenRect.width
        height: childrenRect.height
        x: values.isNarrow ? 0 : root.width - width
        y: values.isNarrow ? texts.height + 12 : (root.height - height) / 2
    }
}
