pragma ComponentBehavior: Bound

import QtQuick
import Orvo.EditorFrame
import Orvo.Kit

/// Chooses between two icons. An option is `{value, icon, label}`. It shows `value` and only asks for a change.
Rectangle {
    id: root

    required property var value
    required property var first
    required property var second

    signal changed(value: var)

    implicitWidth: 54
    implicitHeight: 28
    radius: height / 2
    color: EffectsGroupColors.track
    opacity: root.enabled ? 1 : 0.4
    Accessible.role: Accessible.Grouping

    Rectangle {
        objectName: "thumb"
        x: root.value === root.first.value ? 2 : 28
        y: 2
        width: 24
        height: 24
        radius: 12
        color: EffectsGroupColors.selection

        Behavior on x {
            enabled: !Motion.reduced

            NumberAnimation {
                duration: 220
                easing.type: Easing.OutCubic
            }
        }
    }
    Repeater {
        model: [root.first, root.second]

        PressArea {
            id: option

            required property var modelData
            required property int index
            readonly property bool selected: option.modelData.value === root.value

            objectName: "option" + option.modelData.label
            x: 2 + 26 * option.index
            y: 2
            width: 24
            height: 24
            tooltip: option.modelData.label
            cursorShape: root.enabled && !option.selected ? Qt.PointingHandCursor : Qt.ArrowCursor
            Accessible.role: Accessible.RadioButton
            Accessible.name: option.modelData.label
            Accessible.checkable: true
            Accessible.checked: option.selected
            Accessible.onPressAction: option.click()
            onClicked: {
                if (!option.selected)
                    root.changed(option.modelData.value);
            }

            OrvoIcon {
                anchors.centerIn: parent
                name: option.modelData.icon
                size: OrvoIconSize.Small
                color: option.selected ? Theme.textPrimary : Theme.textSecondary

                Behavior on color {
                    enabled: !Motion.reduced

                    ColorAnimation {
                        duration: 220
                    }
                }
            }
        }
    }
}
