import QtQuick
import Orvo.Kit

/// A setting that is one of several texts.
Column {
    id: root

    required property string label
    required property string value
    /// A list of strings.
    required property var texts

    signal chosen(text: string)

    spacing: 6
    opacity: root.enabled ? 1 : 0.6

    OrvoText {
        look: TextStyles.bodyRegularS
        color: Theme.textSecondary
        text: root.label
    }
    OrvoDropdown {
        objectName: "choose " + root.label
        width: root.width
        accessibleName: root.label
        value: root.value
        items: Array.from(root.texts).map(text => ({
                    value: text,
                    label: text
                }))
        onChanged: value => root.chosen(value)
    }
}
