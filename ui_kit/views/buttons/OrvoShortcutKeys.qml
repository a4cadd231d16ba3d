pragma ComponentBehavior: Bound

import QtQuick
import Orvo.Kit

/// A shortcut as a row of key caps.
Row {
    id: root

    required property orvoShortcut shortcut

    spacing: 4

    Repeater {
        model: root.shortcut.keys

        Rectangle {
            id: cap

            required property string modelData

            width: Math.max(20, Math.ceil(name.implicitWidth) + 8)
            height: Math.max(20, name.implicitHeight)
            radius: 4
            color: Theme.bg2
            border.color: Theme.borderSubtle

            OrvoText {
                id: name

                anchors.centerIn: parent
                look: TextStyles.bodyMediumS
                color: Theme.textSecondary
                text: cap.modelData
            }
        }
    }
}
